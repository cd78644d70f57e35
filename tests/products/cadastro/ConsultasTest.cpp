/*
 * Runs two screens, the stock history and the yearly product statistics, against a test database,
 * mostly by typing keys and comparing grid text, printouts and notices. A test posts or inserts
 * movements first, then opens the screen. For the history, the steps sit in a callback handed to
 * tela::aoAbrir, which has to be registered before the call that opens the form, and results
 * gathered in captured variables are checked once that call returns. Screens reached by a link are
 * replaced by recorders that keep the request they receive.
 */
#include "products/support/TesteDoCadastro.h"

#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "products/forms/RegistroDeTelas.h"
#include "products/forms/consultas/FormEstEstatist.h"
#include "products/forms/consultas/FormEstHistorico.h"
#include "stock/Lancamento.h"
#include "stock/Saldos.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeMovimentacao.h"
#include "stock/forms/FormRegEstoque_SaldoGradeCor.h"
#include "stock/forms/RegistroDeTelas.h"

using testing::ElementsAre;

namespace {

class ConsultasDoProduto : public TesteDoCadastro {
protected:
    // GoogleTest builds a new fixture for each test, so the product screens are registered before
    // any test body asks for one.
    ConsultasDoProduto() { RegistraTelasDeProdutos(); }

    void lanca(const LancamentoEstoque& lancamento) { est_LancaEstoque(banco, lancamento); }

    // Leaves product 1 at 98: from 100, the sale takes it to 97 and the return brings it back up
    // by one. Tests rely on the sale being posted first, because the history shows a balance per
    // movement.
    void vendeTresEDevolveUm()
    {
        lanca({.codigo = 1, .movto = "VE", .docto = "41", .quant = -3, .unitario = 10, .descAcres = -1.5_rs});
        lanca({.codigo = 1, .movto = "DV", .docto = "42", .quant = 1, .unitario = 10});
    }

    // Reads one column from top to bottom, finding it by name so that a change in column order
    // does not matter. An empty grid gives an empty list. It needs a screen holding a dbGrid, so
    // tests call it inside the opening callback.
    static QStringList coluna(const QString& nome)
    {
        const auto& grade = tela::controle<GradeBase>("dbGrid");
        QStringList textos;
        for (int linha = 0; linha < grade.quantidade(); ++linha)
            textos << grade.texto(linha, grade.colunaChamada(nome));
        return textos;
    }
};

TEST_F(ConsultasDoProduto, TheHistoryShowsEachBalanceAndOpensTheSale)
{
    vendeTresEDevolveUm();
    int aberta = 0;
    RegistraTela<TelaVendaOuPedido>([&](const auto& tela) { aberta = tela.venda; });
    tela::aoAbrir<TFormEstHistorico>([&](auto&) {
        tela::digita("17899900000087\n");
        EXPECT_THAT(tela::texto("edtNome"), Contem("GUARANA"));
        tela::preenche("edtCodigo", "1\n");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        // Rows come newest first: the return, the sale, then the opening 100.
        EXPECT_THAT(coluna("saldo"), ElementsAre("98", "97", "100"));
        // The adjustment belongs to the whole line, not to each unit: 3 x 10 - 1.50 = 28.50, which
        // is 9.50 per unit.
        EXPECT_THAT(tela::linhas("dbGrid")[1], Contem("Venda|41|-3|97|9,50|-28,50|2."));
        // The cursor is on the return, which has no document to show, so only a notice appears.
        // One row down is the sale, and the same key opens number 41.
        tela::tecla(Qt::Key_F6);
        EXPECT_THAT(aviso(), Contem("Não é possível visualizar"));
        tela::tecla(Qt::Key_Down);
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::CTRL | Qt::Key_F1);
        // A period bound that falls on midnight must print as a date alone.
        EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("0001 CAFE TORRADO"), testing::Not(Contem("00:00:00"))));
        tela::fotografa(tela::atual(), "TFormEstHistorico-cafe");

        tela::tecla(Qt::Key_F2);
        tela::preenche("edtDt2", "31129999\n");
        tela::preenche("boxMovto", "B");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        EXPECT_THAT(coluna("saldo"), ElementsAre("100"));
        tela::tecla(Qt::Key_F2);
        tela::preenche("edtDt2", "01011999\n");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        EXPECT_THAT(aviso(), Contem("Data inicial não pode ser maior"));
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaHistoricoEstoque{.filial = 1});
    EXPECT_EQ(aberta, 41);
}

TEST_F(ConsultasDoProduto, ALinkNarrowsTheHistoryAndEachMovementOpensItsDocument)
{
    liga({"EST_LOTE", "Est_GradeCor"});
    // Both purchases share one reference, so the reference alone cannot tell which to open. The
    // movement posted below carries 8 in its info field, and that decides it.
    banco.executaRoteiro(
        R"(INSERT INTO compra (codigo, refcia, posicao) VALUES (7, '55-000000123', 'F'), (8, '55-000000123', 'F');
                            INSERT INTO venda (codigo, flagvnd) VALUES (5, 'PE'))");
    lanca({.codigo = 9, .movto = "VE-", .docto = "5", .quant = 1, .lote = 2});
    lanca({.codigo = 9, .movto = "MI", .docto = "3", .quant = 1, .lote = 2});
    lanca({.codigo = 9, .movto = "CO", .docto = "55-000000123", .quant = 1, .lote = 2, .info = "8"});
    QList<int> abertos;
    RegistraTela<TelaRecebimentoCompra>([&](const auto& tela) { abertos << tela.compra; });
    RegistraTela<TelaMovInterna>([&](const auto& tela) { abertos << tela.numero; });
    tela::aoAbrir<TFormEstHistorico>([&](auto&) {
        EXPECT_THAT(tela::texto("edtNome"), Contem(" - Lote: L002 - Vencimento em "));
        EXPECT_THAT(coluna("saldo"), ElementsAre("23", "22", "21", "20"));
        // Walks from newest to oldest: the purchase opens 8, the internal movement opens 3, and
        // the VE- row yields only the notice checked afterwards. That is why two numbers are
        // recorded for three key presses.
        for (int linha = 0; linha < 3; ++linha) {
            tela::tecla(Qt::Key_F6);
            tela::tecla(Qt::Key_Down);
        }
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaHistoricoEstoque{.produto = 9, .filial = 1, .lote = 2});
    EXPECT_THAT(abertos, ElementsAre(8, 3));
    EXPECT_THAT(aviso(), Contem("Não é possível visualizar"));

    tela::aoAbrir<TFormEstHistorico>([&](auto&) {
        EXPECT_THAT(coluna("grade"), ElementsAre("M", "M"));
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaHistoricoEstoque{.produto = 10, .filial = 1, .grade = 2});
    AbreTela(TelaHistoricoEstoque{.produto = 18, .filial = 1});
    EXPECT_EQ(aviso(), "Registro não encontrado.");
}

TEST_F(ConsultasDoProduto, ABestSellersHistorySaysSinceWhenItHoldsAndStillFindsItsPurchases)
{
    // Inserts straight into the table to control the dates. The 900 hourly sales exceed the 800
    // row limit, and the two purchases are older than all of them.
    banco.executaRoteiro(R"(
        INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant)
        SELECT 1, 1, timestamp '2019-03-01' + n * interval '1 hour', 'VE', n, -1 FROM generate_series(0, 899) n;
        INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant)
        VALUES (1, 1, '2019-01-02', 'CO', '7', 900), (1, 1, '2019-01-02', 'CO-', '8', -1))");
    tela::aoAbrir<TFormEstHistorico>([&](auto&) {
        // The stated start is the sale with n = 101: 101 hours after midnight on 1 March is four
        // days and five hours later.
        EXPECT_EQ(tela::texto("BarraStatus"), "Só os 800 lançamentos mais recentes, desde 05/03/2019 05:00:00.");
        EXPECT_EQ(coluna("processo").first(), "899");
        tela::tecla(Qt::CTRL | Qt::Key_F1);
        EXPECT_THAT(impressos.texto(), Contem("Item entre 05/03/2019 05:00:00 e "));
        tela::fotografa(tela::atual(), "TFormEstHistorico-cortado");

        tela::tecla(Qt::Key_F2);
        tela::preenche("boxMovto", "C");
        tela::tecla(Qt::CTRL | Qt::Key_F);
        // The movement filter has to apply before the row limit, otherwise these old purchases
        // would be cut off. C matches both CO and CO-, and with no cut the printed period goes
        // back to its full start.
        EXPECT_THAT(coluna("processo"), ElementsAre("8", "7"));
        EXPECT_EQ(tela::texto("BarraStatus"), "2 Registro(s).");
        tela::tecla(Qt::CTRL | Qt::Key_F1);
        EXPECT_THAT(impressos.texto(), Contem("Item entre 01/01/2000 e "));
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaHistoricoEstoque{.produto = 1, .filial = 1});
}

TEST_F(ConsultasDoProduto, AHistoryOpenedFromTheBalancesNamesTheStoreWhoseRowsItHolds)
{
    RegistraTelasDeEstoque();
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'LOJA NORTE')");
    CarregaFilialAtual(banco);
    SessaoAtual().modoExecucao = 1;
    lanca({.codigo = 1, .movto = "CO", .docto = "7", .quant = 5, .filial = 2});
    const QString periodo = "entre 01/01/2000 e " + FormataData(Hoje());
    tela::aoAbrir<TFormRegEstoque_SaldoGradeCor>([&](auto&) {
        // Order matters: End goes to the last store's column, and Left then steps from there to
        // the current store. Inside this loop the name coluna means the key and hides the helper
        // method.
        for (const auto& [coluna, loja] : {std::pair(Qt::Key_End, QString("LOJA NORTE")),
                                           std::pair(Qt::Key_Left, PegaFilialAtual().nome.trimmed())}) {
            tela::tecla(coluna);
            tela::aoAbrir<TFormEstHistorico>([&, loja = loja](auto&) {
                tela::tecla(Qt::CTRL | Qt::Key_P);
                EXPECT_THAT(impressos.texto().simplified(), Contem(periodo + " por " + loja + " 0001 CAFE"));
                tela::tecla(Qt::Key_Escape);
            });
            tela::tecla(Qt::Key_F5);
        }
        tela::tecla(Qt::Key_Escape);
    });
    est_ExibeSaldos(1);
}

TEST_F(ConsultasDoProduto, ASaleCountsWhenItWasMadeHoweverLateItWasExported)
{
    // The time in ocorrido decides the month, and data serves only when it is null. November gets
    // -3; December gets -1 from the null row and -5 from the row dated January 2020, making -6.
    banco.executaRoteiro(R"(INSERT INTO razaloja (codigo, codfil, movto, quant, data, ocorrido) VALUES
        (1, 1, 'VE', -3, '2019-12-02', '2019-11-30 23:59'), (1, 1, 'VE', -1, '2019-12-02', NULL),
        (1, 1, 'VE', -5, '2020-01-02', '2019-12-31 23:59'))");
    const EstatisticaDoProduto ano = CalculaEstatistica(banco, 1, 2019);
    EXPECT_EQ(std::pair(ano.meses[10].vendas, ano.meses[11].vendas), std::pair(Currency(-3), Currency(-6)));
    EXPECT_EQ(CalculaEstatistica(banco, 1, 2020).meses.back().vendas, 0);
}

TEST_F(ConsultasDoProduto, TheStatisticsKeepEntriesAndExitsApart)
{
    vendeTresEDevolveUm();
    // Purchase 1 counts 2 x 6 + 3 = 15, since a factor of zero acts as one. Purchase 2, with
    // posicao A, adds nothing.
    banco.executaRoteiro(R"(INSERT INTO movint (codigo, modo) VALUES (91, 'A');
                            INSERT INTO movintc (codigo, movint, posicao) VALUES (1, 91, 'F'), (2, 91, 'F'), (3, 91, 'C');
                            INSERT INTO compra (codigo, emissao, posicao, codfil) VALUES (1, localtimestamp, 'F', 1), (2, localtimestamp, 'A', 1);
                            INSERT INTO icompra (codigo, codprod, quant, fator) VALUES (1, 1, 2, 6), (1, 1, 3, 0), (2, 1, 9, 1))");
    lanca({.codigo = 1, .movto = "MI", .docto = "1", .quant = 5});
    lanca({.codigo = 1, .movto = "MI", .docto = "2", .quant = -5});
    lanca({.codigo = 1, .movto = "MI", .docto = "3", .quant = 7, .tipo = "D"});
    QList<QDate> datas;
    RegistraTela<TelaMaioresConsumidores>([&](const auto& tela) { datas << tela.inicio << tela.fim; });
    RegistraTela<TelaHistoricoCustos>([&](const auto& tela) { datas << tela.mes; });

    TFormEstEstatist estatistica(0);
    tela::mostra(estatistica);
    tela::digita("1\n\n\n");
    // The last figure is the sum of the others: 5 + 15 - 5 - 2 = 13. Sales are net of the return,
    // while internal entries and exits stay in separate columns instead of cancelling out. The
    // movement of 7 is left out. Everything falls in the current month, so the month row and the
    // total row match.
    const QString valores = "|5,000|0,000|15,000|-5,000|0,000|-2,000|13,000";
    EXPECT_EQ(tela::linhas("grid")[Hoje().month() - 1], RetornarMes(Hoje().month()) + valores);
    EXPECT_EQ(tela::linhas("grid").last(), "Total" + valores);
    EXPECT_EQ(tela::texto("edtQuantl"), "98,000");
    tela::digita("\n");
    for (int coluna = 0; coluna < 3; ++coluna)
        tela::tecla(Qt::Key_Left);
    tela::digita("\n");
    const QDate inicio(Hoje().year(), Hoje().month(), 1);
    // The first Enter passes the whole month, first to last day; the second, three columns to the
    // left, passes only its first day.
    EXPECT_THAT(datas, ElementsAre(inicio, inicio.addMonths(1).addDays(-1), inicio));
    tela::tecla(Qt::CTRL | Qt::Key_F1);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem(" - 1.CAFE"), Contem("-2,000")));
    tela::fotografa(estatistica, "TFormEstEstatist-cafe");

    // The first Escape clears the figures and keeps the form open; the second closes it.
    tela::tecla(Qt::Key_Escape);
    EXPECT_THAT(tela::linhas("grid").last(), testing::Not(Contem("5,000")));
    tela::tecla(Qt::Key_Escape);
    EXPECT_FALSE(estatistica.isVisible());
    // The year after 9999 has five digits, yet the calculation must still return a result.
    EXPECT_EQ(CalculaEstatistica(banco, 1, 9999).meses.back().vendas, 0);

    RegistraTelasDeEstoque();
    TFormEstEstatist outra(0);
    tela::mostra(outra);
    // Text typed in place of a code is resolved to the matching product.
    tela::digita("camis\n");
    EXPECT_EQ(tela::texto("edtCodigo"), "10");
}

} // namespace
