/*
 * Checks the return of goods at the till, with and without a receipt, and the money or store
 * credit given for them. The fixture's helpers make sales on the till, bring them to the server or
 * write orders there. Some tests then work the return dialog by keys through SolicitaDevolucao;
 * others load a central sale, register items and finalize the return by direct calls. Where
 * SoTeclaEnter stands in for the operator, the test collects the questions asked and shows which
 * payments Enter alone lets through. Results are read from the returns, the stock movements, the
 * credits and the till's cash.
 */
#include "core/forms/FormConsulta.h"
#include "finance/Credito.h"
#include "finance/CtrlFinanc.h"
#include "finance/support/Titulos.h"
#include "platform/Formatos.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/exportacao/FormMsgErroExportacao.h"
#include "pos/forms/itens/FormDescontoItem.h"
#include "pos/itens/LancaProduto.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/TotaisFechamento.h"
#include "pos/support/TesteComPagamento.h"
#include "pos/support/VendaGravada.h"
#include "sales/Carga.h"
#include "sales/Itens.h"
#include "sales/Pedido.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Lancamento.h"
#include "stock/Lancamento.h"
#include "support/CaboDeRede.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "till_state/RotinasCaixa.h"

class Devolucoes : public TesteComPagamento {
protected:
    /// Three of product 1 and one of product 2, for 50.00 less a discount of 10.00.
    int vendeComDesconto()
    {
        const int numero = GravaVendaOffLine(
            caixa, {.cliente = 1, .itens = {{1, 3, 10_rs}, {2, 1, 20_rs}}, .pagamentos = {{"DN", 40_rs}}});
        // 3 x 10.00 and 20.00 make 50.00, and less 10.00 the sale is worth 40.00, or 0.80 for each
        // 1.00 of the items. One unit of product 1 therefore comes back at 8.00 and two at 16.00,
        // the amounts that many tests below expect.
        base.venda.alteraOnde(&VendaDbf::codigo, numero, [](VendaDbf& gravada) {
            gravada.valor = 40_rs;
            gravada.descacres = -10_rs;
        });
        return numero;
    }

    /// Three of product 1 for 30.00, of which customer 1 has paid 10.00.
    int vendeEmCarteira()
    {
        const int numero = GravaVendaOffLine(
            caixa, {.cliente = 1, .itens = {{1, 3, 10_rs}}, .pagamentos = {{"DN", 10_rs}, {"CC", 20_rs}}});
        // The receivable for the 20.00 not yet paid is written separately, under the number of the
        // sale.
        base.receber.inclui({.codigo = numero, .docto = "CC-000001", .parcela = 1, .vencto = Hoje(), .valor = 20_rs});
        return numero;
    }

    // A sale has two numbers here: its own at the till and the code under which the server keeps
    // it. The function answers the second, which the direct calls for returns take.
    int vendaCentral()
    {
        const int numero = vendeComDesconto();
        ExportaMovimento(caixa, true);
        return LocalizaVendaDoCaixa(banco, 1, numero);
    }

    // Loads the sale as it stands now, less what came back before, and stores nothing. A return
    // kept while others are posted can therefore be out of date by the time it is finalized.
    Devolucao umArroz(int vendida)
    {
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, vendida);
        RegistraItemDevolucao(devolucao, {.codProd = 1, .quant = 1});
        return devolucao;
    }

    /// Three of product 2 for 60,00, with 10,00 down. Answers its number.
    int pedidoFechado(const QString& tipo = TipoPedido::faturamento)
    {
        // 20.00 in cash and 30.00 by card cover what remains of 60.00 after the 10.00 down.
        const int codigo = pedidoPagoCom({{"DN", 20_rs}, {"CT", 30_rs}}, 0, tipo);
        return banco.escalar("SELECT codoff FROM venda WHERE codigo = $1", {codigo}).inteiro();
    }

    /// The same. Answers its code.
    int pedidoPagoCom(const ValoresPorEspecie& pago, Currency descAcres, const QString& tipo = TipoPedido::faturamento)
    {
        tve_Venda pedido = NovoPedido(banco);
        vnd_CarregaCliente(banco, pedido, 4);
        vnd_CarregaVendedor(banco, pedido, 1);
        vnd_CarregaPlano(banco, pedido, 3);
        vnd_IncluiItem(
            pedido, {.codProd = 2, .nome = "AZEITE", .un = "UN", .quant = 3, .unitarioTab = 20_rs, .unitario = 20_rs});
        pedido.tipo = tipo;
        pedido.entrada = 10_rs;
        // Totals are taken once item, type and down payment are in, and before the order is
        // stored. The payments come last because they need the code that storing it answers.
        vnd_TotalizaVenda(pedido);
        const int codigo = vnd_GravaPedido(banco, pedido);
        InserePagtoEspecies(banco, codigo, pago, descAcres);
        return codigo;
    }

    /// The whole of a receivable, but for a discount.
    void quita(int codigo, Currency desconto = 0)
    {
        // The receivable has to exist, since the answer is dereferenced unchecked.
        const Linha titulo = *banco.linha("SELECT resp, valorab FROM receber WHERE codigo = $1", {codigo});
        tCtrlFinanc quitacao(banco);
        quitacao.Extrato(titulo["resp"].inteiro(), PosicaoFinanc::aberta, Hoje());
        quitacao.SelecionaItem(codigo, true);
        // The discount goes in with a negative sign, and the cash is the open value less that
        // discount: 20.00 with 19.99 taken off is settled with 0.01.
        quitacao.RateiaDescAcres(-desconto);
        quitacao.Quitar({.origem = OrigemDaQuitacao::porPessoa, .dinheiro = titulo["valorab"].valor() - desconto});
    }

    /// What sales and returns did to product 1.
    QString saiu()
    {
        // The sign is turned, so goods that went out count as positive: three sold and two
        // returned give 1. Internal movements and stock counts are left out.
        return central(
            "SELECT -sum(quant)::int FROM razaloja WHERE codigo = 1 AND left(movto, 2) IN ('VE', 'DV', 'EN')");
    }
    Currency dinheiro() { return CalculaTotaisFechamento(caixa).especies.DN; }
};

TEST_F(Devolucoes, AnItemComesBackByKeysAtWhatItCostAndItsCashRowIsLinked)
{
    const int numero = vendeComDesconto();
    SessaoAtual().multiLojas = true;
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita("99\n");
        EXPECT_TRUE(operador.viu("Se foi de outra loja, devolva lá."));
        // With this setting on, the message for a sale not found also offers F6, the way without a
        // receipt.
        configura("DevSemCupom", "TRUE");
        tela::digita("98\n");
        EXPECT_TRUE(operador.viu("Se foi de outra loja, devolva lá, ou aqui por F6."));
        // 1.000 is taken as a thousand and not as one, so it exceeds the three units sold.
        tela::digita(QString::number(numero) + "\n1.000\n");
        EXPECT_TRUE(operador.viu("Quantidade solicitada ultrapassa ao disponível.\nCAFE"));
        tela::digita("2\n");
        operador.responde("devolução de R$ 16,00 em dinheiro", true);
        tela::tecla(Qt::Key_F7);
    });
    SolicitaDevolucao(pdv);
    ExportaMovimento(caixa, true);

    // The return takes the number after the sale's and books its cash as negative: 40,00 less
    // 16,00 leaves 24,00 in the till.
    EXPECT_EQ(linhasDe(numero + 1), QStringList{"DN -16,00"});
    EXPECT_EQ(dinheiro(), 24_rs);
    EXPECT_EQ(saiu(), "1");
    // The 16 paid by the return and the -16 of its cash row cancel out. Without the link between
    // the two the join would find no row, and the answer would not be 0.
    EXPECT_EQ(
        central(
            "SELECT (d.dinheiro + m.valor)::int FROM devoluc d JOIN movpdv m ON m.processo = d.codigo AND m.movto = 'DV'"),
        "0");
    EXPECT_EQ(bobina.aberturasDaGaveta(), 1);
    EXPECT_THAT(bobina.texto(), Contem("DN: 16,00"));
}

TEST_F(Devolucoes, WhatTheOfficeRefusesToTakeKeepsNoOthersGoodsFromComingBack)
{
    const int cancelada = vendeComDesconto();
    const int numero = vendeComDesconto();
    ExportaMovimento(caixa, true);
    ASSERT_TRUE(CancelaVendaOffLine(pdv, cancelada, "ENGANO"));
    // The constraint comes after the export and after a cancellation that so far exists on the
    // till alone. The server thus holds both sales as valid, and what it refuses is the news of
    // the cancellation.
    banco.ExecutaSQL("ALTER TABLE venda ADD CONSTRAINT recusa CHECK (cancelado IS NULL)");

    tela::aoAbrir<TFormMsgErroExportacao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        for (const int venda : {cancelada, numero}) {
            // A yes stands ready for each sale, so it is the till itself that has to stop the
            // cancelled one.
            operador.responde("devolução de R$ 16,00 em dinheiro", true);
            tela::preenche("edtVenda", QString::number(venda) + '\n');
            tela::digita("2\n");
            tela::tecla(Qt::Key_F7);
        }
    });
    SolicitaDevolucao(pdv);
    EXPECT_TRUE(operador.viu("Não é possível devolver itens de uma venda cancelada.")) << "its money was given back";
    EXPECT_EQ(central("SELECT string_agg(nvenda || ' ' || dinheiro::int, ';') FROM devoluc"),
              QString("%1 16").arg(LocalizaVendaDoCaixa(banco, 1, numero)));
}

TEST_F(Devolucoes, TwoBoxesTypedAsTwoDoNotComeBackAsTwoSquareMetresByEnterAlone)
{
    configura("Est_FatorMultiplo", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET un = 'M2', multiplo = 2.32 WHERE codigo = 1");
    // 25,52 is 11 boxes of 2,32, and at 10,00 a square metre the sale comes to 255,20.
    const int numero = GravaVendaOffLine(
        caixa, {.itens = {{1, Currency(25.52_rs), 10_rs}}, .pagamentos = {{"DN", Currency(255.20_rs)}}});
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + '\n');
        EXPECT_THAT(tela::linhas("gridItens"), testing::ElementsAre(Contem("|M2|")));
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::digita("2\n");
        EXPECT_THAT(
            enter.perguntas,
            testing::ElementsAre("2,000 M2 não é múltiplo de 2,320. Devolver assim mesmo?\n\n2 x 2,320 = 4,640"));
        // Focus and total are joined in one check: the refused quantity leaves the cursor in its
        // field and nothing registered.
        EXPECT_EQ(tela::foco() + tela::texto("lblTotal"), "edtQuant0,00");
        // 4,64 is two boxes, so it is taken without a question. The second question counted below
        // is the confirmation on F7.
        tela::digita("4,64\n");
        EXPECT_EQ(tela::texto("lblTotal"), "46,40");
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(enter.perguntas, testing::SizeIs(2));
    });
    SolicitaDevolucao(pdv);
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + '\n');
        operador.responde("1,500 M2 não é múltiplo de 2,320. Devolver assim mesmo?", true);
        tela::digita("1,5\n");
        // 25,52 less the 4,64 already returned leaves 20,88. The total of 208,80 shows that it
        // replaced the 1,5 typed before and was not added to it.
        tela::digita("20,88\n");
        EXPECT_EQ(tela::texto("lblTotal"), "208,80") << "all that is left asks nothing";
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
}

TEST_F(Devolucoes, ASaleIsFoundByWhatItsPaperShowsAndItsDebtIsTold)
{
    const int numero = GravaVendaOffLine(
        caixa, {.cliente = 1, .itens = {{1, 3, 10_rs}}, .pagamentos = {{"DN", 10_rs}, {"CC", 20_rs}}, .nfce = 77});
    base.receber.inclui({.codigo = numero, .docto = "00-000001", .parcela = 1, .vencto = Hoje(), .valor = 20_rs});
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        // The note's number and series are enough to find the sale. The till's own number and the
        // buyer are then filled in from it.
        tela::preenche("edtNota", "77\n");
        tela::preenche("edtSerie", "1\n");
        EXPECT_EQ(tela::foco(), "gridItens");
        EXPECT_EQ(tela::texto("edtVenda"), QString::number(numero));
        EXPECT_EQ(tela::texto("lblComprador"), "MARIA APARECIDA SOUZA");
        tela::tecla(Qt::Key_F5);
        // With 20,00 still owed, the proposal is credit and not cash. The no keeps the dialog open
        // for the next attempt.
        operador.responde("O cliente ainda deve R$ 20,00 desta venda.\nConfirma a devolução de R$ 30,00 em crédito",
                          false);
        tela::tecla(Qt::Key_F7);

        // Cash is now chosen by hand. The question is asked, but Enter alone does not accept it,
        // and no return is stored.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::preenche("edtReembolso", "1");
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(enter.perguntas, testing::ElementsAre(Contem("em dinheiro")));
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
    EXPECT_EQ(central("SELECT count(*) FROM devoluc"), "0");

    const int vendida = LocalizaVendaDoCaixa(banco, 1, numero);
    banco.ExecutaSQL("INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 450, $1)", {vendida});
    EXPECT_EQ(LocalizaVendaPeloCupom(banco, 1, 450), vendida);
}

TEST_F(Devolucoes, EnterAlonePaysNoCashForGoodsWhoseDebtWasAgreedAnew)
{
    const int numero = vendeEmCarteira();
    ExportaMovimento(caixa, true);
    // The sale's own debt is cancelled, and a new one of the same value takes its place just
    // below.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1");
    const int novo = LancaTitulo(banco, {.valor = 20_rs});
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + '\n');
        tela::tecla(Qt::Key_F5);
        tela::preenche("edtReembolso", "1");
        tela::tecla(Qt::Key_F7);
        tela::preenche("edtReembolso", "2");
        tela::fotografa(tela::atual(), "devolucao_do_renegociado");
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre("R$ 20,00 desta venda foram cancelados ou descontados.\n"
                                     "Confirma a devolução de R$ 30,00 em dinheiro?"));
    const auto devolve = [&](const QString& quantidade) {
        tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
            tela::digita(QString::number(numero) + '\n' + quantidade + '\n');
            tela::tecla(Qt::Key_F7);
        });
        SolicitaDevolucao(pdv);
    };
    // One unit comes back before the new debt is paid and two after it. By Enter alone both end as
    // credit, 10 and 20, with no cash.
    devolve("1");
    quita(novo);
    devolve("2");
    EXPECT_THAT(linhas("SELECT dinheiro, credito FROM devoluc ORDER BY codigo"), testing::ElementsAre("0|10", "0|20"))
        << "whoever has paid the new debt has paid for the goods";
}

/// They come back with an NF-e of their own, which takes them into stock.
TEST_F(Devolucoes, EnterAloneTakesBackNoGoodsWhoseNFeStands)
{
    const int numero = vendeEmCarteira();
    ExportaMovimento(caixa, true);
    // The invoice is tied to the highest sale code, which is that of the sale just exported.
    banco.executaRoteiro(R"(
        INSERT INTO fc_nf (codigo, numero, emissao, posicao, nfe_sit) VALUES (1, 12, '2026-03-10', 'F', 'A');
        INSERT INTO fc_nfref (codnf, codvnd, tipo) SELECT 1, max(codigo), 'V' FROM venda)");
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + "\n1\n");
        tela::tecla(Qt::Key_F7);
        // The movement is posted while the dialog is open. The second question has to mention it,
        // so the warning must be put together anew at each F7.
        banco.ExecutaSQL("INSERT INTO movintc (codigo, tipo, posicao, nfvinculado) VALUES (5, 'E', 'F', 1)");
        est_LancaEstoque(banco, {.codigo = 1, .movto = MovtoInterno::lancado, .docto = "5", .quant = 1});
        tela::preenche("edtReembolso", "1");
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
    const QString aviso =
        "O cliente ainda deve R$ 20,00 desta venda.\n"
        "A NF-e nº 000012, de 10/03/2026, está autorizada e continuará valendo.\n"
        "Se o cliente emitiu a NF-e da devolução, lance-a em Compras. Se não, ela se faz em "
        "Retaguarda, Estoque, Movimentação Interna, DEVOLUCAO DE VENDA. A mercadoria volta com ela, e não aqui também.\n"
        "Abata o valor do que o cliente deve. O que ele já pagou, lance em "
        "Retaguarda, Financeiro, Lançamento Avulso a Pagar.\n";
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre(aviso + "Confirma a devolução de R$ 10,00 em crédito da loja?",
                                     aviso
                                         + "A Movimentação Interna nº 5 já trouxe esta mercadoria de volta.\n"
                                           "Confirma a devolução de R$ 10,00 em dinheiro?"));
    // Two texts are joined here: 3 units still out and 0 returns stored. It is not the number
    // thirty.
    EXPECT_EQ(saiu() + central("SELECT count(*) FROM devoluc"), "30");
}

TEST_F(Devolucoes, EnterAlonePaysNothingForGoodsThatAMovementBroughtBack)
{
    const int numero =
        GravaVendaOffLine(caixa, {.itens = {{1, 3, 10_rs}, {2, 1, 20_rs}}, .pagamentos = {{"DN", 50_rs}}});
    ExportaMovimento(caixa, true);
    // This time the movement names the sale by the key of its receipt, and the same 44 digits are
    // written on both sides. The old events go first, so that one key is left for the sale.
    banco.executaRoteiro(R"(
        DELETE FROM eventos_nfce;
        INSERT INTO eventos_nfce (codvnd, chave) SELECT max(codigo), repeat('35', 22) FROM venda;
        INSERT INTO movintc (codigo, tipo, posicao, nferefavulsas) VALUES (5, 'E', 'F', repeat('35', 22)))");
    // Two of the three units of product 1 are already back in stock by this movement, so another
    // unit of it raises the warning.
    est_LancaEstoque(banco, {.codigo = 1, .movto = MovtoInterno::lancado, .docto = "5", .quant = 2});
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + "\n1\n");
        tela::tecla(Qt::Key_F7);
        tela::fotografa(tela::atual(), "devolucao_do_que_ja_voltou");
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + '\n');
        // Down moves to the second line, product 2, which the movement did not touch. Its 20,00 is
        // therefore paid by Enter alone.
        tela::tecla(Qt::Key_Down);
        tela::digita("1\n");
        tela::tecla(Qt::Key_F7);
    });
    SolicitaDevolucao(pdv);
    EXPECT_THAT(
        enter.perguntas,
        testing::ElementsAre("A Movimentação Interna nº 5 já trouxe esta mercadoria de volta. Antes de devolvê-la "
                             "aqui, autorize a NF-e dela e estorne os itens.\n"
                             "Confirma a devolução de R$ 10,00 em dinheiro?",
                             "Confirma a devolução de R$ 20,00 em dinheiro?"));
    EXPECT_EQ(central("SELECT string_agg(dinheiro::int::text, ';') FROM devoluc"), "20");
}

TEST_F(Devolucoes, EnterAloneGivesNothingForGoodsWhoseDebtWasOnlyCancelledOrWaived)
{
    // Neither an older debt nor another sale's is for these goods, and what was charged anew is waived too.
    LancaTitulo(banco, {.valor = 300_rs});
    const int cancelada = vendeEmCarteira();
    ExportaMovimento(caixa, true);
    // The value spares the debt of 300,00, and the update runs before the second sale exists, so
    // it cancels the first sale's debt alone.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE valor = 20");
    const int descontada = vendeEmCarteira();
    ExportaMovimento(caixa, true);
    // 19.99 off 20.00 means that a single cent was paid. The title of the export just made has the
    // highest code, which is how it is found.
    quita(banco.escalar("SELECT max(codigo) FROM receber").inteiro(), 19.99_rs);
    LancaTitulo(banco, {.valor = 300_rs, .processo = 999});
    quita(LancaTitulo(banco, {.valor = 20_rs}), 19.99_rs);

    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    for (const int numero : {cancelada, descontada}) {
        tela::aoAbrir<TFormDevolucVnd>([=](auto&) {
            tela::digita(QString::number(numero) + '\n');
            tela::tecla(Qt::Key_F5);
            // Asked first with the refund that the dialog proposes, then with cash. Enter accepts
            // neither, which is why Escape is needed to leave and no return is stored.
            tela::tecla(Qt::Key_F7);
            tela::preenche("edtReembolso", "1");
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        SolicitaDevolucao(pdv);
    }
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre("R$ 20,00 desta venda foram cancelados ou descontados.\n"
                                     "Confirma a devolução de R$ 30,00 em crédito da loja?",
                                     Contem("em dinheiro?"),
                                     "R$ 19,99 desta venda foram cancelados ou descontados.\n"
                                     "Confirma a devolução de R$ 30,00 em crédito da loja?",
                                     Contem("em dinheiro?")));
    EXPECT_EQ(central("SELECT count(*) FROM devoluc"), "0");
}

TEST_F(Devolucoes, EnterAloneGivesCashThoughTheCentsOfTheDebtWereTakenOff)
{
    const int numero = vendeEmCarteira();
    ExportaMovimento(caixa, true);
    // 0.99 is taken off and 19.01 paid. Unlike the 19.99 of the test before, this brings no
    // warning, and cash goes through by Enter.
    quita(banco.escalar("SELECT max(codigo) FROM receber").inteiro(), 0.99_rs);
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([=](auto&) {
        tela::digita(QString::number(numero) + "\n1\n");
        tela::tecla(Qt::Key_F7);
    });
    SolicitaDevolucao(pdv);
    EXPECT_THAT(enter.perguntas, testing::ElementsAre("Confirma a devolução de R$ 10,00 em dinheiro?"));
    EXPECT_EQ(central("SELECT dinheiro::int FROM devoluc"), "10");
}

TEST_F(Devolucoes, WhatAnOrdersClosingChargedInPlaceOfACancelledBoletoWasNotWaived)
{
    // cobrado is a further debt charged for the order and settled. avisado is the amount that the
    // warning has to name, and zero stands for no warning.
    struct Caso {
        const char* descricao;
        ValoresPorEspecie pago;
        Currency descAcres = {}, cobrado = {}, avisado = {};
    };
    // After 10.00 down, an order of 60.00 leaves 50.00 to the payments. In each case a debt of
    // 30.00 is cancelled and one of 20.00 is paid, and the rows differ in where the 30.00 went: to
    // cash, a cheque, another debt or a lower price. In the last row CC stands at 50.00 while
    // 20.00 was charged and paid, so 30.00 is reported.
    const Caso casos[] = {
        {.descricao = "paid in cash", .pago = {{"CC", 20}, {"DN", 30}}},
        {.descricao = "paid by a cheque of which no data are kept", .pago = {{"CC", 20}, {"CH", 30}}},
        {.descricao = "charged again", .pago = {{"CC", 50}}, .cobrado = 30},
        {.descricao = "taken off the price", .pago = {{"CC", 20}}, .descAcres = -30},
        {.descricao = "cancelled since", .pago = {{"CC", 50}}, .avisado = 30},
    };
    for (const Caso& caso : casos) {
        SCOPED_TRACE(caso.descricao);
        const int pedido = pedidoPagoCom(caso.pago, caso.descAcres);
        const int cancelada = LancaTitulo(banco, {.valor = 30_rs, .resp = 4, .processo = pedido});
        banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE codigo = $1", {cancelada});
        quita(LancaTitulo(banco, {.valor = 20_rs, .resp = 4, .processo = pedido}));
        if (caso.cobrado > 0)
            quita(LancaTitulo(banco, {.valor = caso.cobrado, .resp = 4, .processo = pedido}));
        EXPECT_EQ(AvisoDoQueNaoFoiPago(banco, {.venda = pedido, .cliente = 4}),
                  caso.avisado > 0 ? "R$ 30,00 desta venda foram cancelados ou descontados.\n" : "");
    }
}

TEST_F(Devolucoes, CashForWhatACardPaidRemindsOfTheReversal)
{
    const int numero =
        GravaVendaOffLine(caixa, {.itens = {{1, 3, 10_rs}}, .pagamentos = {{"DN", 10_rs}, {"CT", 20_rs}}});
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([=](auto&) {
        tela::digita(QString::number(numero) + '\n');
        tela::tecla(Qt::Key_F5);
        tela::fotografa(tela::atual(), "devolucao_do_cartao");
        tela::tecla(Qt::Key_F7);
    });
    SolicitaDevolucao(pdv);
    // The reminder comes with the question but does not hold the payment up: Enter is accepted and
    // the whole 30,00 goes out in cash.
    EXPECT_THAT(
        enter.perguntas,
        testing::ElementsAre("Paga em cartão/PIX: R$ 20,00. O que for estornado nele, lance também em Suprimento.\n"
                             "Confirma a devolução de R$ 30,00 em dinheiro?"));
    EXPECT_EQ(central("SELECT dinheiro::int FROM devoluc"), "30");
}

TEST_F(Devolucoes, CreditForACardsFeeIsTheOtherGoodsFeeToo)
{
    const int numero = GravaVendaOffLine(
        caixa, {.cliente = 1, .itens = {{1, 2, 10_rs}, {2, 1, 20_rs}}, .pagamentos = {{"CT", 46_rs}}});
    // The items cost 40.00 and the fee is 6.00, or 15 per cent. One unit of 10,00 carries 1,50 of
    // it and comes back at 11,50.
    base.venda.alteraOnde(&VendaDbf::codigo, numero, [](VendaDbf& venda) { venda.descacres = 6_rs; });
    const auto devolveUm = [&] {
        // A new operator for each call, so the questions answered belong to that return alone.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::aoAbrir<TFormDevolucVnd>([=](auto&) {
            tela::digita(QString::number(numero) + "\n1\n");
            // Index 1 ends in credit here, while the key 1 typed into the same control in other
            // tests ends in cash. The two ways of counting must not be mixed.
            tela::controle<TGrupoOpcoes>("edtReembolso").SetIndice(1);
            tela::tecla(Qt::Key_F7);
        });
        SolicitaDevolucao(pdv);
        return enter.perguntas;
    };
    EXPECT_THAT(devolveUm(),
                testing::ElementsAre("Inclui R$ 1,50 de acréscimo: numa troca, cobre-o de novo (8) na "
                                     "outra mercadoria.\n"
                                     "Confirma a devolução de R$ 11,50 em crédito da loja?"));
    // Once the shop's automatic surcharge equals the fee, the hint to charge it again by hand is
    // dropped, though the amount stays at 11,50.
    configura("PdvAcresAuto", "15");
    EXPECT_THAT(devolveUm(), testing::ElementsAre("Confirma a devolução de R$ 11,50 em crédito da loja?"));
}

TEST_F(Devolucoes, WhatStoreCreditPaidIsProposedAsStoreCreditAgain)
{
    const int numero =
        GravaVendaOffLine(caixa, {.cliente = 1, .itens = {{1, 3, 10_rs}}, .pagamentos = {{"CR", 30_rs}}});
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::digita(QString::number(numero) + '\n');
        tela::tecla(Qt::Key_F5);
        // No refund was chosen by hand, so the word for credit in the question is the dialog's own
        // proposal.
        operador.responde("Confirma a devolução de R$ 30,00 em crédito", false);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
}

TEST_F(Devolucoes, NothingIsPaidByEnterAloneForANoteThatTwoStoresHave)
{
    const int numero = GravaVendaOffLine(caixa, {.itens = {{1, 3, 10_rs}}, .pagamentos = {{"DN", 30_rs}}, .nfce = 77});
    // Store 2 gets a sale with the same note number and series, so the two fields no longer tell
    // which sale is meant.
    banco.executaRoteiro(R"(
        INSERT INTO filiais (codigo, nome) VALUES (2, 'MERCADO EXEMPLO');
        INSERT INTO venda (codigo, codfil, flagvnd, data, valor, nfce_num, nfce_ser)
        VALUES (900, 2, 'CF', '2027-03-02 10:00', 69.90, 77, 1))");
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([](auto&) {
        // The first Enter carries the typing on from the number to the series.
        tela::preenche("edtNota", "77\n1\n");
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::Key_F7);
        tela::fotografa(tela::atual(), "devolucao_de_nota_repetida");
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre(testing::AllOf(Contem("na loja 2.MERCADO EXEMPLO, de 02/03/2027, de R$ 69,90"),
                                                    Contem("devolva lá"))));
    EXPECT_EQ(central("SELECT count(*) FROM devoluc"), "0");

    // Its own number at the till is no other store's.
    tela::aoAbrir<TFormDevolucVnd>([=](auto&) {
        // Looked up by the till's own number, the same sale raises no doubt, and Enter alone
        // completes its return.
        tela::preenche("edtVenda", QString::number(numero) + '\n');
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::Key_F7);
    });
    SolicitaDevolucao(pdv);
    EXPECT_EQ(central("SELECT count(*) FROM devoluc"), "1");
}

TEST_F(Devolucoes, ASaleChosenFromTheListShowsTheNumberThatFindsIt)
{
    vendeComDesconto();
    const int numero = vendeComDesconto();
    // codinterno is made to differ from the sale's number, so showing the wrong one of the two
    // would fail the check on edtVenda.
    base.venda.alteraOnde(&VendaDbf::codigo, numero, [](VendaDbf& gravada) { gravada.codinterno = 1; });
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
        tela::tecla(Qt::Key_F2);
        EXPECT_EQ(tela::texto("edtVenda"), QString::number(numero));
        tela::tecla(Qt::Key_F5);
        EXPECT_EQ(tela::texto("lblTotal"), "40,00");
        {
            SoTeclaEnter enter;
            const UsaOperador usa(enter);
            // A return of 40,00 is already filled in. Choosing another sale would drop it, so the
            // till asks first, and since Enter does not agree, the total stays as it was.
            tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
            tela::tecla(Qt::Key_F2);
            EXPECT_THAT(enter.perguntas, testing::ElementsAre(Contem("A devolução de R$ 40,00 ainda não foi feita.")));
        }
        EXPECT_EQ(tela::texto("lblTotal"), "40,00");

        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("joao\n"); });
        tela::preenche("edtCliente", "");
        tela::tecla(Qt::Key_F2);
        tela::digita("4\n");
        EXPECT_THAT(tela::texto("edtNomeCliente"), Contem("RESTAURANTE")) << "the digit went to the code found";

        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
        // A name typed where the code belongs opens the search by itself, without F2, so its
        // handler has to be there beforehand.
        tela::preenche("edtCliente", "maria souza\n");
        EXPECT_THAT(tela::texto("edtNomeCliente"), Contem("MARIA"));
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
}

TEST_F(Devolucoes, ASaleTooOldForTheListIsFoundByTheNumberThatTheListAsksFor)
{
    const int numero = vendeComDesconto();
    ExportaMovimento(caixa, true);
    // The series runs from 100001 to 100000 plus the limit, which is exactly as many sales as the
    // list shows. Their higher codes push the first sale off it.
    banco.ExecutaSQL("INSERT INTO venda (codigo, codfil, flagvnd, valor) "
                     "SELECT n, 1, 'CF', 5 FROM generate_series(100001, 100000 + $1) n",
                     {maximoDeVendasListadas});
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::aoAbrir<TFormConsulta>([](auto& lista) {
            EXPECT_EQ(tela::texto("lblTitle1"), "Últimas vendas. Para uma anterior, tecle Esc e digite o número.");
            tela::fotografa(lista, "ultimas_vendas_para_devolucao");
            // The buyer's name finds nothing, which proves that the sale is missing from the list.
            // Its number must still find it.
            tela::digita("maria");
            tela::tecla(Qt::Key_Down);
            EXPECT_THAT(tela::linhas("dbGrid"), testing::IsEmpty());
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F2);
        tela::preenche("edtVenda", QString::number(numero) + "\n");
        EXPECT_EQ(tela::texto("lblComprador"), "MARIA APARECIDA SOUZA");
        tela::tecla(Qt::Key_Escape);
    });
    SolicitaDevolucao(pdv);
}

TEST_F(Devolucoes, AClosedOrderIsFoundByItsOwnNumberAndItsInvoiceIsNamed)
{
    // The order of free goods is made first, so that the highest sale code in the insert below is
    // that of the invoiced one.
    const int bonificado = pedidoFechado(TipoPedido::bonificacao);
    const int numero = pedidoFechado();
    banco.executaRoteiro(R"(
        INSERT INTO fc_nf (codigo, numero, emissao, posicao, nfe_sit) VALUES (1, 12, '2026-03-10', 'F', 'A');
        INSERT INTO fc_nfref (codnf, codvnd, tipo) SELECT 1, max(codigo), 'V' FROM venda)");
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        tela::aoAbrir<TFormConsulta>([&](auto& lista) {
            EXPECT_EQ(tela::linhas("dbGrid").size(), 1) << "free goods earn nothing back";
            EXPECT_THAT(tela::linhas("dbGrid").value(0), Contem("Pedido"));
            tela::fotografa(lista, "vendas_para_devolucao");
            tela::digita("\n");
        });
        tela::tecla(Qt::Key_F2);
        EXPECT_EQ(tela::texto("edtVenda"), QString::number(numero));
        // Orders are looked up under till 0, each by its own number.
        tela::preenche("edtCaixa", "0\n");
        tela::digita(QString::number(bonificado) + "\n");
        EXPECT_EQ(operador.mensagens.last(),
                  "Venda não encontrada.\n"
                  "Um pedido só é devolvido aqui depois de fechado (Retaguarda, Vendas, Pedidos de Venda, F8).");
        tela::preenche("edtVenda", QString::number(numero) + "\n");
        // The 30,00 in cash is the 20,00 paid at closing and the 10,00 down.
        EXPECT_EQ(tela::texto("lblPagamento"), "Dinheiro 30,00 + Cartão 30,00");
        tela::fotografa(tela::atual(), "devolucao_de_pedido");
        tela::digita("1\n");
        operador.responde("A NF-e nº 000012, de 10/03/2026, está autorizada e continuará valendo.", true);
        tela::tecla(Qt::Key_F7);
    });
    SolicitaDevolucao(pdv);
    EXPECT_EQ(central("SELECT sum(quant)::int FROM razaloja WHERE codigo = 2 AND movto = 'DV'"), "1");
}

TEST_F(Devolucoes, ASaleWithAReturnIsCancelledOnlyOffLineAndThenItsGoodsComeBackOnce)
{
    const int vendida = vendaCentral();
    FinalizaDevolucao(banco, umArroz(vendida), {.dinheiro = 8_rs, .ncaixa = 2});
    const int credito = CreditoDaDevolucao(banco, FinalizaDevolucao(banco, umArroz(vendida), {.credito = 8_rs}));
    QuitaCreditoCliente(banco, credito, "02-000009", 3_rs);
    // While the server can be asked, both ways of cancelling see the two returns and refuse.
    EXPECT_THAT(falhaDe([&] { CancelaUltimaVenda(pdv); }), Contem("devolvidos"));
    EXPECT_THAT(falhaDe([&] { SolicitaCancelamentoNFCe(pdv, 1); }), Contem("devolvidos"));

    // Off line the till cannot see the returns and accepts the cancellation, so the conflict has
    // to be settled when the cancellation is exported.
    DefineStatusConexao(Conexao::OffLine);
    ASSERT_TRUE(CancelaUltimaVenda(pdv));
    DefineStatusConexao(Conexao::OnLine);
    ExportaMovimento(caixa, true);
    // Exported twice on purpose: the goods must come back once, and the message must appear once.
    ExportaMovimento(caixa, true);
    EXPECT_EQ(saiu(), "0");
    EXPECT_EQ(TravaCreditoCliente(banco, credito), 0);
    // The customer had 8,00 in cash and had spent 3,00 of the credit, which makes 11,00. The 5,00
    // left on the credit is void.
    EXPECT_EQ(operador.mensagens.filter("o cliente já recebeu R$ 11,00").size(), 1);
}

TEST_F(Devolucoes, RefundsOfALineAddUpToItsPriceAndNothingComesBackTwice)
{
    const int vendida = vendaCentral();
    // 16.67 off 50.00 leaves 33.33, so a unit of 10.00 is worth 6.666 and the three together
    // 20.00. Rounding each alone would pay 6.67 three times, or 20.01. Rounding the running sum
    // gives 6.67, 13.33 and 20.00, hence refunds of 6.67, 6.66 and 6.67.
    banco.ExecutaSQL("UPDATE venda SET descacres = -16.67");
    // Loaded before the other three, so it still counts on a unit that is gone by the time it is
    // finalized. What it was loaded with must not be relied on then.
    const Devolucao ultrapassada = umArroz(vendida);
    QList<Currency> pagos;
    for (int vez = 0; vez < 3; ++vez) {
        const Devolucao devolucao = umArroz(vendida);
        pagos << TotalItensDevolucao(devolucao);
        FinalizaDevolucao(banco, devolucao, {.dinheiro = pagos.last()});
    }
    EXPECT_EQ(pagos, QList({6.67_rs, 6.66_rs, 6.67_rs}));

    const auto finaliza = [&](Currency valor) {
        return falhaDe([&] { FinalizaDevolucao(banco, ultrapassada, {.dinheiro = valor}); });
    };
    EXPECT_THAT(finaliza(7_rs), Contem("não confere com o valor da devolução"));
    EXPECT_THAT(finaliza(6.67_rs), Contem("ultrapassa ao disponível"));
    // The quantity is still exceeded, but a cancelled sale is reported ahead of it.
    banco.ExecutaSQL("UPDATE venda SET cancelado = now()");
    EXPECT_THAT(finaliza(6.67_rs), Contem("venda cancelada"));
    EXPECT_EQ(saiu(), "0");
}

TEST_F(Devolucoes, ACreditLeavesTheDrawerAloneAndGoesWithItsReturnUnlessSpent)
{
    const int vendida = vendaCentral();
    EfetuaDevolucao(pdv, umArroz(vendida), Reembolso::Credito);
    // After the return is made, venda.codop holds its code, from which the credit is found.
    const int devolucao = venda.codop;
    const int credito = CreditoDaDevolucao(banco, devolucao);
    EXPECT_EQ(TravaCreditoCliente(banco, credito), 8_rs);
    EXPECT_THAT(bobina.texto(), Contem("NUM CREDITO: " + QString::number(credito)));
    // The 40,00 of the sale is untouched and the drawer has not opened, since credit moves no
    // cash.
    EXPECT_EQ(std::pair(dinheiro(), bobina.aberturasDaGaveta()), std::pair(40_rs, 0));

    EXPECT_TRUE(CancelaDevolucao(banco, devolucao));
    // Cancelling a second time answers false and must not take the goods out of stock again.
    EXPECT_FALSE(CancelaDevolucao(banco, devolucao));
    EXPECT_EQ(TravaCreditoCliente(banco, credito), 0);
    EXPECT_EQ(saiu(), "3");

    const int outra = FinalizaDevolucao(banco, umArroz(vendida), {.credito = 8_rs});
    // With 1,00 of its credit spent, the return can no longer be cancelled. It stands, and two of
    // the three units remain out.
    QuitaCreditoCliente(banco, CreditoDaDevolucao(banco, outra), "1", 1_rs);
    EXPECT_THAT(falhaDe([&] { CancelaDevolucao(banco, outra); }), Contem("já foi utilizado"));
    EXPECT_EQ(saiu(), "2");
}

TEST_F(Devolucoes, GoodsNeverHandedOverShrinkTheirOrderInsteadOfEnteringTheStockTwice)
{
    const int numero = vendeComDesconto();
    // Product 1 alone is marked as ordered, so its three units never left the stock and saiu stays
    // at 0. The return lowers the order from 3 to 2 instead, and cancelling the return brings it
    // back to 3.
    base.itens.alteraOnde(&ItemDbf::nvenda, numero, [](ItemDbf& item) { item.encomenda = item.codigo == 1; });
    ExportaMovimento(caixa, true);
    const int devolucao = FinalizaDevolucao(banco, umArroz(LocalizaVendaDoCaixa(banco, 1, numero)), {.dinheiro = 8_rs});
    EXPECT_EQ(saiu() + ' ' + central("SELECT quant::int || status FROM estencomenda"), "0 2P");
    CancelaDevolucao(banco, devolucao);
    EXPECT_EQ(saiu() + ' ' + central("SELECT quant::int || status FROM estencomenda"), "0 3P");
}

TEST_F(Devolucoes, AReturnWhoseCommitWasNotHeardIsNotPaidAndIsUndoneOnlyIfItIsOurs)
{
    const int vendida = vendaCentral();
    banco.ExecutaSQL("INSERT INTO davpre (codigo, operacao, posicao) VALUES (700, 'DD', 'E')");
    venda.davPre = {700};
    CaboDeRede cabo(banco.endereco());
    banco.conecta(cabo.endereco());
    for (const auto estado : {CaboDeRede::Estado::PerdeResposta, CaboDeRede::Estado::Cortado}) {
        const Devolucao devolucao = umArroz(vendida);
        // The cable changes state just as the COMMIT is sent, so all the statements before it get
        // through and the till cannot tell whether the return was kept.
        banco.aoExecutar = [&](const QString& instrucao) {
            if (instrucao == "COMMIT")
                cabo.fica(estado);
        };
        EXPECT_THROW(EfetuaDevolucao(pdv, devolucao, Reembolso::Dinheiro), ConexaoPerdida);
        EXPECT_TRUE(operador.viu("Não entregue o valor"));
        // In doubt, nothing is paid: the till's cash is the same and the drawer stayed shut.
        EXPECT_EQ(std::pair(dinheiro(), bobina.aberturasDaGaveta()), std::pair(40_rs, 0));

        // The hook goes before the connection is mended, or the next COMMIT would disturb the
        // cable again.
        banco.aoExecutar = nullptr;
        cabo.fica(CaboDeRede::Estado::Ligado);
        ASSERT_TRUE(banco.reconecta());
        // Till 2 posts a return of the same goods and value before this till settles its doubt.
        // Undoing by likeness instead of by origin would hit the wrong one.
        FinalizaDevolucao(banco, devolucao, {.dinheiro = 8_rs, .ncaixa = 2});
        ExportaMovimento(caixa, true);
    }
    // Till 1 left a single return behind, the one whose COMMIT arrived although its answer was
    // lost, and it was cancelled. The other never reached the server. Both of till 2 stand, so one
    // unit of three is still out.
    EXPECT_EQ(central("SELECT string_agg(ncaixa || posicao, ' ' ORDER BY codigo) FROM devoluc"), "1C 2F 2F");
    EXPECT_EQ(central("SELECT posicao FROM davpre"), "E");
    EXPECT_EQ(saiu(), "1");
}

TEST_F(Devolucoes, ACountStandsWhenAReturnOfBeforeItIsPostedOrUndone)
{
    const int vendida = vendaCentral();
    // The clock moves on an hour before and after each count, so that no other posting shares its
    // time.
    const auto conta = [&](Currency diferenca) {
        AjustaRelogio(Agora().addSecs(3600));
        est_LancaEstoque(banco, {.codigo = 1, .movto = MovtoEstoque::balanco, .quant = diferenca});
        AjustaRelogio(Agora().addSecs(3600));
    };
    const auto saldo = [&] { return central("SELECT qtl::int FROM estqt WHERE codprod = 1"); };
    // Puts the first count on the day after the sale, and the return dated a day back then falls
    // before that count.
    AjustaRelogio(QDateTime(Hoje().addDays(1), QTime(9, 0)));
    conta(0);
    FinalizaDevolucao(banco, umArroz(vendida), {.emissao = Agora().addDays(-1), .dinheiro = 8_rs});
    // 100 less the three sold is 97, which the count confirmed. Goods that came back before it
    // were already counted, so posting their return late must not add one.
    EXPECT_EQ(saldo(), "97");

    // The till stopped before it paid this one.
    base.GravaUltreg("DUVIDA_DEVOL", FinalizaDevolucao(banco, umArroz(vendida), {.dinheiro = 8_rs, .ncaixa = 1}));
    EXPECT_EQ(saldo(), "98");
    // The count takes one off 98 and fixes the stock at 97. Undoing the return posted before it
    // must leave that figure alone.
    conta(-1);
    AcertaDevolucaoPendente(caixa);
    EXPECT_EQ(saldo(), "97");
}

TEST_F(Devolucoes, WithoutAReceiptTheGoodsAreRungUpInReturnMode)
{
    configura("DevSemCupom", "TRUE");
    tela::aoAbrir<TFormDevolucVnd>([](auto&) { tela::tecla(Qt::Key_F6); });
    SolicitaDevolucao(pdv);
    vende({"2*1"});
    // Number and value are copied while the return is still open, for the checks made after it
    // ends.
    const int numero = venda.numero;
    const Currency valor = venda.subtotal;
    tela::aoAbrir<TFormDevolucVnd>([&](auto&) {
        // The 2 chooses credit, which needs a registered customer. The refusal uses up a first
        // yes, so the operator is given another once customer 1 is entered.
        tela::digita("2");
        operador.responde("em crédito", true);
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Informe um cliente cadastrado"));
        tela::digita("1\n");
        operador.responde("em crédito", true);
        tela::tecla(Qt::Key_F7);
    });
    FinalizaOperacao(pdv);

    EXPECT_EQ(linhasDe(numero), QStringList{"TC " + CurrToStr2(-valor)});
    EXPECT_EQ(banco.escalar("SELECT sum(valorab) FROM credito WHERE processo LIKE 'DV%' AND resp = 1").valor(), valor);
    // Two units came in and no sale took them out, so the count is negative.
    EXPECT_EQ(saiu(), "-2");
    EXPECT_FALSE(venda.modoDevolucao);
}

TEST_F(Devolucoes, WithoutAReceiptNobodyIsPaidMoreThanTheGoodsCost)
{
    configura("PdvDescMaxVnd", "10");
    configura("PdvDescMaxItem", "10");
    venda.modoDevolucao = true;
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "A1"); }), Contem("Uma devolução não aceita acréscimo."));
    const auto comPreco = [&](const char* unitario) {
        tela::aoAbrir<TFormDescontoItem>([=](auto&) {
            tela::preenche("edtUnitario", unitario);
            tela::tecla(Qt::Key_F7);
        });
        // Protege turns a refusal into a message, so the test goes on and can see that the
        // subtotal has not moved.
        Protege([&] { LancaProduto(pdv, "D1"); });
    };
    comPreco("19,99");
    EXPECT_EQ(venda.subtotal, 0_rs);
    // 9,00 is 10 per cent below the price of 10,00 and thus within the limit set above, while
    // 19,99 would pay more than the goods cost.
    comPreco("9");
    EXPECT_EQ(venda.subtotal, 9_rs);
}

TEST_F(Devolucoes, WithoutAReceiptADebtorGetsNoCashByEnterAloneAndThePriceIsTheChosenTables)
{
    configura("DevSemCupom", "TRUE");
    configura("AtTabPreco", "TRUE");
    // Of 300 there is 284.90 still open, and the debt belongs to branch 2, so the till must count
    // what is owed to other branches too.
    banco.ExecutaSQL("INSERT INTO receber (codigo, docto, resp, valor, valorab, posicao, codfil) "
                     "VALUES (90, 'CC-1', 1, 300, 284.90, 'AB', 2)");
    DefineTabelaPrecoPDV(caixa, 4);
    tela::aoAbrir<TFormDevolucVnd>([](auto&) { tela::tecla(Qt::Key_F6); });
    SolicitaDevolucao(pdv);
    vende({"1"});
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::aoAbrir<TFormDevolucVnd>([](auto&) {
        tela::preenche("edtCliente", "1\n");
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    FinalizaOperacao(pdv);
    // The price is the 11,00 of table 4. Enter alone does not accept cash for somebody who still
    // owes, and no return is stored.
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre("O cliente ainda deve R$ 284,90.\nConfirma a devolução de R$ 11,00 em dinheiro?"));
    EXPECT_EQ(central("SELECT count(*) FROM devoluc"), "0");
}

TEST_F(Devolucoes, WithoutAReceiptLooseTilesComeBackOnceTheyAreConfirmed)
{
    configura("Est_FatorMultiplo", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET un = 'M2', multiplo = 2.32 WHERE codigo = 1");
    publica();
    venda.modoDevolucao = true;
    const char* pergunta = "2,000 M2 não é múltiplo de 2,320. Devolver assim mesmo?\n\n2 x 2,320 = 4,640";
    {
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        // Enter alone does not confirm a quantity that fills no whole box, and the item must not
        // be left behind in the till's table.
        EXPECT_THROW(LancaProduto(pdv, "2*1"), Abortado);
        EXPECT_THAT(enter.perguntas, testing::ElementsAre(pergunta));
    }
    EXPECT_TRUE(base.itens.onde(&ItemDbf::codigo, 1).empty());
    operador.responde(pergunta, true);
    // The yes given above serves 2*1 alone. 4,64 is two boxes and asks nothing.
    vende({"2*1", "4,64*1"});
    EXPECT_EQ(base.itens.onde(&ItemDbf::codigo, 1).size(), 2);

    // The reset ends the return mode, and the same quantity is now refused outright instead of
    // being put to a question.
    ReiniciaPDV(pdv);
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "2*1"); }), Contem("O item só poderá ser movimentado"));
}

TEST_F(Devolucoes, LinesRungUpFromADavAreHeldToItsSale)
{
    // Ties the lines to a sale made with a discount, so two units are worth 8.00 each, 16.00 in
    // all, and not the 10.00 of the price list.
    pdv.registroVenda.vinculado = vendaCentral();
    venda.modoDevolucao = true;
    vende({"1", "1"});
    EXPECT_EQ(TotalItensDevolucao(DevolucaoDosItensLancados(pdv)), 16_rs);
    // Product 3 is not in that sale. Ringing it up still works; it is turned down when the lines
    // are made into a return.
    vende({"3"});
    EXPECT_THAT(falhaDe([&] { DevolucaoDosItensLancados(pdv); }),
                Contem("Item não encontrado no registro de venda.\nNão é possível efetuar o registro do item "
                       "selecionado.\nCódigo: 3"));
}
