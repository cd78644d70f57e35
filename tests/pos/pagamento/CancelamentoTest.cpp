/*
 * Follows a sale after its cancellation: what becomes of its DAV, its credit, its card and its
 * notes, and what the cashier is told to give back. The tests write a sale at the till, cancel it
 * there or in the central database, and call ExportaMovimento at the moment that matters, since
 * much depends on whether the sale or its cancellation has already been exported. The last two
 * tests deal with closings that were interrupted or given up instead.
 */
#include "sales/Cancelamento.h"
#include "core/Dados.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/Credito.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Relogio.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/forms/caixa/FormTransacoes.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/Efetivacao.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/pagamento/Telas.h"
#include "pos/support/TesteComPagamento.h"
#include "pos/support/VendaGravada.h"
#include "support/Tela.h"

using testing::ElementsAre;

class CancelamentoNoCaixa : public TesteComPagamento {
protected:
    // Sells 10.00 in cash against DAV 5 and returns the sale's number. The DAV must stand at "F"
    // afterwards, which the callers take as their starting point.
    int vendeODav()
    {
        venda.davPre = {5};
        const int numero = abreVenda({10});
        pago.ValorDN = 10;
        fecha();
        EXPECT_EQ(posicaoDoDav(), "F");
        return numero;
    }

    // Opens a connection of its own, so it can look at the server while the till is set off-line.
    // The query has no WHERE and relies on there being a single DAV.
    QString posicaoDoDav() { return Banco(endereco).escalar("SELECT posicao FROM davpre").texto(); }
};

// On-line the DAV returns to "E" at once; off-line it stays at "F" until the export brings the
// cancellation over. In the last part the DAV is sold again before the third sale's cancellation
// is exported: that late cancellation must not release it, and it stays with the fourth sale,
// "F|4".
TEST_F(CancelamentoNoCaixa, ASaleCancelledBeforeItsExportGivesItsDavBack)
{
    banco.ExecutaSQL("INSERT INTO davpre (codigo, codfil, posicao) VALUES (5, 1, 'E')");
    EXPECT_TRUE(CancelaVendaOffLine(pdv, vendeODav(), "desistiu"));
    EXPECT_EQ(posicaoDoDav(), "E");

    const int semServidor = vendeODav();
    DefineStatusConexao(Conexao::OffLine);
    EXPECT_TRUE(CancelaVendaOffLine(pdv, semServidor, "desistiu"));
    EXPECT_EQ(posicaoDoDav(), "F");
    DefineStatusConexao(Conexao::OnLine);
    ExportaMovimento(caixa, true);
    EXPECT_EQ(posicaoDoDav(), "E");

    EXPECT_TRUE(CancelaVendaOffLine(pdv, vendeODav(), "desistiu"));
    vendeODav();
    ExportaMovimento(caixa, true);
    EXPECT_THAT(linhas("SELECT posicao, nvenda FROM davpre"), ElementsAre("F|4"));
}

// Each case pays a sale of 3 x 10.00 and goes through three cancellations: at the till in the same
// cash period, at the till in a later one, and in the central database. The cash named is net of
// change: 5.00 received less 20.00 of change means that the customer returns 15.00.
TEST_F(CancelamentoNoCaixa, WhoDoesWhatItSaysLeavesTheDrawerAsItsClosingExpects)
{
    // The %1 stays open until depois() puts in the number of the sale.
    const QString comMotivo = " com o motivo \"Venda nº %1\".";
    const struct {
        std::vector<std::pair<QString, Currency>> pagamentos;
        QString cartao, papeis;
        QString noDia, depois; ///< Of the cash, in the sale's cash period and in any other.
    } casos[] = {
        {.pagamentos = {{"DN", 30_rs}},
         .noDia = "\nDevolva ao cliente R$ 30,00 em dinheiro.",
         .depois = "\nRegistre no caixa que devolver os R$ 30,00 em dinheiro uma \"Sangria\"" + comMotivo},
        {.pagamentos = {{"CT", 25_rs}, {"DN", 5_rs}},
         .cartao = "\nEstorne o cartão de R$ 25,00.",
         .noDia = "\nDevolva ao cliente R$ 5,00 em dinheiro.",
         .depois = "\nRegistre no caixa que devolver os R$ 5,00 em dinheiro uma \"Sangria\"" + comMotivo},
        {.pagamentos = {{"CH", 45_rs}, {"DN", 5_rs}, {"TR", -20_rs}},
         .papeis = "\nDevolva ao cliente os cheques: R$ 45,00.",
         .noDia = "\nReceba do cliente os R$ 15,00 que levou de troco.",
         .depois = "\nRegistre no caixa que receber de volta os R$ 15,00 de troco um \"Suprimento\"" + comMotivo},
        {.pagamentos = {{"TK", 20_rs}, {"CR", 10_rs}}, .papeis = "\nDevolva ao cliente os tickets: R$ 20,00."},
    };
    for (const auto& caso : casos) {
        const auto vende = [&] {
            return GravaVendaOffLine(caixa, {.itens = {{1, 3, 10_rs}}, .pagamentos = caso.pagamentos});
        };
        // A case without cash has no text to fill in, and arg() on an empty string would find no
        // place marker.
        const auto depois = [&](int venda) { return caso.depois.isEmpty() ? QString() : caso.depois.arg(venda); };
        // Compares the whole list and then empties it, so a message too many fails as much as a
        // missing one, and no step sees those of the step before.
        const auto diz = [&](const QStringList& mensagens) {
            EXPECT_EQ(operador.mensagens, mensagens);
            operador.mensagens.clear();
        };
        const QString confirmado = "Cancelamento de venda confirmado.", cancelada = "A venda nº %1 foi cancelada.";
        EXPECT_TRUE(CancelaVendaOffLine(pdv, vende(), "desistiu"));
        ExportaMovimento(caixa, true);
        diz({confirmado + caso.cartao + caso.papeis + caso.noDia});

        // Both sales are made and exported before abreCaixa starts the next cash period, so both
        // are cancelled outside their own.
        const int antiga = vende(), doEscritorio = vende();
        ExportaMovimento(caixa, true);
        abreCaixa();
        EXPECT_TRUE(CancelaVendaOffLine(pdv, antiga, "desistiu"));
        diz({confirmado + caso.cartao + depois(antiga)});
        ExportaMovimento(caixa, true);
        // Cheques and tickets were not in the till's message this time; they are named only when
        // the cancellation is exported. A case without them must stay silent.
        diz(caso.papeis.isEmpty() ? QStringList() : QStringList(cancelada.arg(antiga) + caso.papeis));

        // The central database has its own code for the sale, while the messages go on using the
        // till's number.
        const int central = VendaExportada(caixa, doEscritorio);
        AvisaValoresAEstornar(DocumentoDaVenda(banco, central), CancelaVenda(banco, central, 1, {}));
        const QString aviso = caso.cartao + caso.papeis + depois(doEscritorio);
        diz(aviso.isEmpty() ? QStringList() : QStringList(cancelada.arg(doEscritorio) + aviso));
    }
}

// The credit is created for user 2 and the till's record of its use carries user 9, so giving it
// back must not depend on the two being equal. After the second export the full 30.00 can be
// locked again.
TEST_F(CancelamentoNoCaixa, ACreditSpentUnderAnotherOperatorComesBackWithItsSale)
{
    const int credito = NovoCreditoCliente(banco, {.cliente = 1, .codUser = 2, .processo = "DV-1", .valor = 30_rs});
    const int numero =
        GravaVendaOffLine(caixa, {.cliente = 1, .itens = {{1, 3, 10_rs}}, .pagamentos = {{"CR", 30_rs}}});
    base.credito.inclui({.ncaixa = 1, .nvenda = numero, .coduser = 9, .codcredito = credito, .valor = 30_rs});
    QuitaCreditoCliente(banco, credito, DocumentoDoCaixa(1, numero), 30_rs);
    ExportaMovimento(caixa, true);
    EXPECT_TRUE(CancelaVendaOffLine(pdv, numero, "desistiu"));
    ExportaMovimento(caixa, true);
    EXPECT_EQ(TravaCreditoCliente(banco, credito), 30_rs);
}

// The sale is 40.00 by card and 60.00 on account, of which 25.00 have been received since. The
// messages must therefore name the card's 40.00 and the 25.00, not the 60.00. No export follows
// the window, so the cancellation has to reach the central database by itself.
TEST_F(CancelamentoNoCaixa, F9NamesTheNoteCancelsASaleThatHasNoneInForceAndTellsWhatIsToBeGivenBack)
{
    const int numero = GravaVendaOffLine(
        caixa, {.cliente = 1, .itens = {{1, 10, 10_rs}}, .pagamentos = {{"CT", 40_rs}, {"CC", 60_rs}}});
    base.receber.inclui({.codigo = numero, .docto = "CC-000001", .parcela = 1, .vencto = Hoje(), .valor = 60_rs});
    ExportaMovimento(caixa, true);
    banco.ExecutaSQL("INSERT INTO recebido (codigo, valor, dtquitado) SELECT codigo, 25, now() FROM receber");

    base.venda.alteraOnde(&VendaDbf::codigo, numero, [](VendaDbf& gravada) {
        gravada.nfce_num = 58;
        gravada.nfce_ser = 1;
        gravada.nfce_cstat = "102";
    });

    caixa.ModoNFCe = true;
    RegistraTelasDePagamento();
    // Reactions to windows are registered before MostraTransacoes, which returns only after the
    // keys sent from them have closed everything.
    tela::aoAbrir<TFormPedeTexto>([](auto& form) {
        EXPECT_THAT(tela::texto("lblTitle2"), testing::AllOf(Contem("NFC-e nº 58 - MARIA"), Contem(" - R$ 100,00")));
        tela::fotografa(form, "MotivoDaNFCe");
        tela::digita("cliente desistiu\n");
    });
    configura("Ecf_SupOpVnd", "TRUE");
    supervisor.libera("CANCELAMENTO DE NFC-e.\nNFC-e nº 58 - MARIA");
    tela::aoAbrir<TFormTransacoes>([&](auto&) {
        tela::tecla(Qt::Key_F9);
        tela::tecla(Qt::Key_Escape);
    });
    MostraTransacoes(pdv);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("Estorne o cartão de R$ 40,00."), Contem("recebidos R$ 25,00")));
    EXPECT_THAT(linhas("SELECT cancelado IS NULL FROM venda"), ElementsAre("f"));
}

// The cashier answers no to the warning, so the till's cancellation stops and the payment stays as
// it was written.
TEST_F(CancelamentoNoCaixa, OneThatTheOfficeCancelledMayHaveBeenPaidBackAlready)
{
    const int numero = GravaVendaOffLine(caixa, {.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}});
    ExportaMovimento(caixa, true);
    CancelaVenda(banco, banco.escalar("SELECT codigo FROM venda").inteiro(), 1, {});
    operador.responde("O escritório já cancelou esta venda", false);
    EXPECT_THROW(CancelaUltimaVenda(pdv), Abortado);
    EXPECT_THAT(linhasDe(numero), ElementsAre("DN 10,00"));
}

// On-line the cashier hears of the NF-e beforehand and can decline. Off-line the sale is cancelled
// without that question, and the same sentence about the note comes with the export.
TEST_F(CancelamentoNoCaixa, AnNFeMadeForTheSaleIsNamedBeforeOrElseAfter)
{
    const int numero = GravaVendaOffLine(caixa, {.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}});
    ExportaMovimento(caixa, true);
    // Needs the exported sale, since the note is linked to it by its code in venda.
    banco.executaRoteiro(
        "INSERT INTO fc_nf (codigo, numero, emissao, posicao, nfe_sit) VALUES (1, 12, '2026-03-10', 'F', 'A');"
        "INSERT INTO fc_nfref (codnf, codvnd, tipo) SELECT 1, codigo, 'V' FROM venda");
    const QString nota = "A NF-e nº 000012, de 10/03/2026, está autorizada e continuará valendo.";
    operador.responde(nota, false);
    EXPECT_THROW(CancelaUltimaVenda(pdv), Abortado);

    DefineStatusConexao(Conexao::OffLine);
    EXPECT_TRUE(CancelaUltimaVenda(pdv));
    DefineStatusConexao(Conexao::OnLine);
    ExportaMovimento(caixa, true);
    EXPECT_EQ(operador.mensagens.last(), QString("A venda nº %1 foi cancelada no caixa.\n").arg(numero) + nota);
}

// Stops between the printer's closing of the coupon and the end of the sale, then resumes a day
// later. The sale must be kept, not cancelled, because its coupon was issued.
TEST_F(CancelamentoNoCaixa, ACouponThatThePrinterClosedKeepsItsSaleOnALaterDay)
{
    LigaEcfVirtual(caixa);
    const int numero = abreVenda({45});
    pago.ValorDN = 45;
    GravaFechamento(pdv);
    ASSERT_TRUE(OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom));
    // The till's record of the coupon loses its date, so the resumption cannot go by that record
    // alone.
    base.ecfop.alteraOnde(&EcfOpDbf::coo, venda.coo, [](EcfOpDbf& cupom) { cupom.data = {}; });
    caixa.limpaVenda();

    AjustaRelogio(Agora().addDays(1));
    ConcluiFechamentoInterrompido(pdv);
    EXPECT_TRUE(operador.viu("o seu cupom foi emitido"));
    EXPECT_THAT(linhasDe(numero), ElementsAre("DN 45,00"));
    EXPECT_TRUE(CupomEncerrado(base, *base.movpdv.ultima()));
}

// Giving up at the remark throws Abortado after the 30.00 were typed; the display must then leave
// the payment and return to the second item, the one of 20.00.
TEST_F(CancelamentoNoCaixa, APaymentGivenUpShowsTheLastItemAgain)
{
    abreVenda({10, 20});
    RegistraTela<TelaObservacaoDaVenda>([](const auto&) -> void { throw Abortado(); });
    configura("Ecf_ObsFinalVnd", "TRUE");
    tela::aoAbrir<TFormPadrao>(
        [](auto&) {
            tela::digita("30");
            tela::tecla(Qt::Key_F7);
        },
        tela::Vezes::Todas);
    Protege([&] { FinalizaEmDinheiro(pdv); });
    EXPECT_EQ(tela.letreiros.last(), "ARROZ / 1 UN x 20,00 = 20,00");
}
