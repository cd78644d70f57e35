/*
 * Drives the till's coupon and report operations against a virtual fiscal printer and checks that
 * separate records agree: the register rows in base, the printed tape, the totals in the printer's
 * memory and the auxiliary file. A sale starts with vendeNoEcf, which also opens the coupon, and
 * ends with fechaNoEcf or OperacaoCupomEcf; the tests then read those records back. Printer faults
 * and operator answers are set up before the call that meets them. Document numbers run on within
 * a test, so adding or moving a call changes the expected register strings.
 */
#include "fiscal_devices/ecf/Cupom.h"

#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/ComprovantesEcf.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Relogio.h"

using testing::AllOf;
using testing::Not;

namespace {

class CupomEcf : public TesteComEcfSemBanco {
protected:
    /// The register, as "1RV 2CC", with "?" after a document never finished.
    QString registro()
    {
        // An invalid closing date is what marks a row as unfinished, so a coupon still being sold
        // reads "1RV?" and becomes "1RV" once closed.
        QStringList linhas;
        for (const EcfOpDbf& linha : base.ecfop.todas())
            linhas << QString::number(linha.coo) + linha.movto + (linha.data.isValid() ? "" : "?");
        return linhas.join(' ');
    }
};

TEST_F(CupomEcf, TheTillFollowsThePrintersSubtotalAndGrandTotal)
{
    ASSERT_TRUE(vendeNoEcf({.nome = "FEIJÃO", .quant = 2, .unitario = 10}));
    ASSERT_TRUE(vendeNoEcf({.cst = "I", .quant = 0.355_rs, .unitario = 39.90_rs}));
    // 0.355 x 39.99 is 14.19645, which arredonda rounds to 14.20; less the 1.00 discount that
    // leaves 13.20. Truncation would give 13.19, so this line tells the two apart.
    ASSERT_TRUE(vendeNoEcf({.quant = 0.355_rs, .unitario = 39.99_rs, .descAcres = -1, .arredonda = true}));
    EXPECT_EQ(caixa.venda.subtotal, 20 + 14.16_rs + 13.20_rs);
    EXPECT_EQ(registro(), "1RV?");

    // The items add up to 47.36, so closing at 50 makes the coupon carry a surcharge of 2.64.
    caixa.venda.total = 50;
    caixa.pagamento.ValorDN = 50;
    caixa.venda.rodapeCupom = " VOLTE SEMPRE ";
    ASSERT_TRUE(OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom, {.numero = 42}));

    EXPECT_EQ(registro(), "1RV");
    EXPECT_THAT(fita(), Contem("FEIJAO"));
    EXPECT_THAT(fita(), Contem("\nPV0000000042\nVOLTE SEMPRE\n"));
    // The grand total is gross: 20 + 14.16 + 14.20 + 2.64 = 51. The item discount of 1.00 is not
    // taken off here, while the totals by tax rate below are net and give 50.
    EXPECT_EQ(LeGravaIniUsoEcf("GT"), "51");
    EXPECT_EQ(ecf.memoria().totais["T1800"] + ecf.memoria().totais["I"], 50);
    EXPECT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true));
}

TEST_F(CupomEcf, ThePrinterGivesTheChangeOnlyOfCashAlone)
{
    // Each sale is 80. Cash of 100 alone is registered whole, leaving 20 of change to the printer.
    // With a cheque of 30, cash is cut to the 50 still due. In the last case the excess of 15 is
    // more than the 5 in cash, so both amounts stay as tendered.
    const struct {
        Currency dinheiro, cheque;
        TotaisEcf registrado;
    } casos[] = {{100, 0, {{"Dinheiro", 100}}},
                 {100, 30, {{"Dinheiro", 50}, {"Cheque", 30}}},
                 {5, 90, {{"Dinheiro", 5}, {"Cheque", 90}}}};
    for (const auto& caso : casos) {
        vendeNoEcf({.quant = 1, .unitario = 80});
        caixa.pagamento = {.ValorDN = caso.dinheiro, .ValorCH = caso.cheque};
        fechaNoEcf();
        EXPECT_EQ(ecf.memoria().cupom.pagamentos, caso.registrado);
    }
}

TEST_F(CupomEcf, PaperRunningOutInMidCouponPrintsNothingTwice)
{
    vendeNoEcf({.quant = 1, .unitario = 10});
    EcfVirtual::provoca(FalhaEcf::SemPapel);
    EXPECT_EQ(falhaDe([&] { vendeNoEcf({.nome = "CAFE", .quant = 1, .unitario = 5}); }),
              "Falha no lançamento do item no ECF.");
    // A refused item must not reach the till's subtotal, or the till would ask for more than the
    // printer has registered.
    EXPECT_EQ(caixa.venda.subtotal, 10);
    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    vendeNoEcf({.nome = "CAFE", .quant = 1, .unitario = 5});

    // The fault now strikes while closing and passes by itself; one "try again" answer is queued
    // for each of the two prompts.
    ecf.provocaPassageira(FalhaEcf::SemPapel, 1, 2);
    operador.responde("tentar novamente", true);
    operador.responde("tentar novamente", true);
    fechaNoEcf();

    // Neither the item refused earlier nor the retried closing may repeat a line, and the cash
    // total of 10 + 5 shows that the payment was registered once.
    EXPECT_EQ(fita().count("CAFE"), 1);
    EXPECT_EQ(ecf.memoria().totais["$Dinheiro"], 15);
    EXPECT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true));
}

TEST_F(CupomEcf, ACouponLeftOpenByACrashIsCancelledAtTheNextStart)
{
    vendeNoEcf({.quant = 1, .unitario = 10});
    caixa.venda.total = caixa.pagamento.ValorDN = 10;
    ecf.provocaPassageira(FalhaEcf::SemComunicacao);
    // Declining to retry abandons the closing, which leaves the coupon open in the printer.
    operador.responde("Falha na comunicação com impressora fiscal.", false);
    EXPECT_FALSE(OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom));

    // A new printer object and a cleared sale stand for the restarted program: nothing in the
    // till's memory remembers the coupon, yet the printer still holds it and refuses to open
    // another until it is cancelled.
    const auto religada = std::make_shared<EcfVirtual>();
    caixa.limpaVenda();
    caixa.ecf = {.EcfDesligado = false, .impressora = religada};
    ASSERT_TRUE(InicializaEcf(caixa));
    EXPECT_FALSE(religada->ecf_AbreCupom());
    OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);

    // Cancelling a coupon that was never closed turns its own row from RV to NC; no second
    // document is numbered.
    EXPECT_EQ(registro(), "1NC");
    EXPECT_EQ(religada->memoria().totais["CANC_ICM"], 10);
    EXPECT_TRUE(religada->ecf_AbreCupom());
}

TEST_F(CupomEcf, ACouponThatNeverReachedTheRegisterDoesNotBlockThePrinter)
{
    vendeNoEcf({.quant = 1, .unitario = 10});
    fechaNoEcf();
    // Opening the coupon straight on the driver bypasses the till, so document 2 exists in the
    // printer without a register row. The next sale has to cancel it, recorded as 2NC, before it
    // opens document 3.
    ASSERT_TRUE(ecf.ecf_AbreCupom());

    EXPECT_TRUE(vendeNoEcf({.quant = 1, .unitario = 5}));
    EXPECT_EQ(registro(), "1RV 2NC 3RV?");
}

TEST_F(CupomEcf, ASettlementThatThePrinterRefusesIsReported)
{
    EcfVirtual::provoca(FalhaEcf::SemPapel);
    EXPECT_THAT(falhaDe([&] { RecebimentoNaoFiscalEspecie(caixa, "DN", 10); }), Contem("Falha na emissão"));
}

TEST_F(CupomEcf, AnotherSerialOrGrandTotalBlocksTheTill)
{
    for (const auto& [chave, aviso] :
         {std::pair{"NSERIE", "Série Arq. Auxiliar: '7'"}, {"GT", "GT Arq. Auxiliar: 7,00 - Equipamento: 0,00"}}) {
        // The right value is kept and put back because each round needs a matching file to start
        // from, and because the last check shows that the block lifts once the values agree. The
        // printer's grand total is still 0,00 since nothing was sold.
        const QString certo = LeGravaIniUsoEcf(chave);
        LeGravaIniUsoEcf(chave, "7");
        EXPECT_FALSE(VerificaArquivoAuxiliarEcf(caixa, true));
        EXPECT_TRUE(operador.viu(aviso));
        EXPECT_FALSE(caixa.ecf.EcfDisponivel);
        LeGravaIniUsoEcf(chave, certo);
        EXPECT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true));
    }
}

TEST_F(CupomEcf, TheDayEndsWithItsReductionAndCannotBeSkipped)
{
    vendeNoEcf({.quant = 1, .unitario = 10});
    fechaNoEcf();
    AjustaRelogio(Agora().addDays(1));
    // Starting up succeeds, but the till stays unavailable until the pending reduction of the day
    // before is issued.
    EXPECT_TRUE(InicializaEcf(caixa));
    EXPECT_FALSE(caixa.ecf.EcfDisponivel);
    EXPECT_TRUE(operador.viu("Aguardando Redução Z."));
    EXPECT_FALSE(vendeNoEcf({.quant = 1, .unitario = 10}));

    EmiteReducaoZ(caixa);
    ASSERT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true)) << "yesterday's reduction leaves today free";
    // This second reduction closes the current day, after which start-up fails and a third
    // reduction is refused until midnight.
    EmiteReducaoZ(caixa);
    EXPECT_FALSE(InicializaEcf(caixa));
    EXPECT_TRUE(tela.viu("IMPRESSORA FISCAL BLOQUEADA ATÉ AS 23:59."));
    EXPECT_EQ(falhaDe([&] { EmiteReducaoZ(caixa); }), "Falha na emissão da Redução Z.");
    EXPECT_EQ(ArquivosDeReducaoZ().size(), 2) << "off-line, both wait for their movement files";
}

TEST_F(CupomEcf, EachTextIsRegisteredAndLeavesThePrinterFreeForTheNextSale)
{
    vendeNoEcf({.quant = 1, .unitario = 10});
    caixa.pagamento.ValorCT = 10;
    const int coo = fechaNoEcf();
    // A card slip must refer to a coupon paid that way: number 0 is refused, and so is "Cheque",
    // because the coupon was settled through ValorCT.
    EXPECT_FALSE(ImprimeTextoEcf(caixa, TextoNuloEcf, "Cartao", 0, 10));
    EXPECT_FALSE(ImprimeTextoEcf(caixa, TextoNuloEcf, "Cheque", coo, 10));
    ASSERT_TRUE(ImprimeTextoEcf(caixa, TextoNuloEcf, "Cartao", coo, 10));
    EXPECT_TRUE(ImprimeTextoEcf(caixa, "VIA DO CLIENTE"));
    FechaDocumentoEcfAberto(caixa);
    // The coupon is already closed, so its cancellation is a document of its own, 3NC, and row 1
    // stays RV.
    EXPECT_TRUE(CancelaCupomEcf(caixa));
    EXPECT_EQ(ecf.memoria().totais["T1800"], 0);

    EXPECT_TRUE(ImprimeListaGerencialEcf(caixa, " ENTREGA ", {"RUA A"}));
    RecebimentoNaoFiscalEspecie(caixa, "CH", 7);
    EXPECT_TRUE(LeituraXEcf(caixa));
    EXPECT_FALSE(ImprimeTextoEcf(caixa, TextoNuloEcf, TextoNuloEcf));
    // The report cut short by the missing paper still takes number 7 and is registered as
    // finished, so the sale after it can open document 8. The empty text refused above takes no
    // number.
    ecf.provocaPassageira(FalhaEcf::SemPapel, 1, 2);
    EXPECT_FALSE(ImprimeGerencialEcf(caixa, {"A", "B"}));

    EXPECT_TRUE(vendeNoEcf({.quant = 1, .unitario = 10}));
    EXPECT_EQ(registro(), "1RV 2CC 3NC 4RG 5CN 6LX 7RG 8RV?");
    EXPECT_THAT(fita(), Contem("ENTREGA\nRUA A\n2.CAIXA\n"));
}

TEST_F(CupomEcf, VouchersCountOnlyTheItemsThatWereSold)
{
    base.venda.inclui({.codigo = 5, .resp = consumidorSemCadastro, .valor = 18, .descacres = -2});
    base.movpdv.inclui({.codigo = 5, .movto = "VE", .especie = "DN", .valor = 18, .coo = 9, .ecfcod = 1});
    const ItemDbf arroz{.nvenda = 5, .nome = "ARROZ", .un = "UN", .ecfcod = 1, .ecfcoo = 9};
    // The first tuple is spelled out to fix the element types, and the later rows convert to them.
    // A negative number marks a cancelled item: -2 is printed as item 002 cancelled on the sale
    // voucher and left out of the exchange one.
    for (const auto& [numero, nome, quant, unitario, descto, subtotal] :
         {std::tuple(1, "ARROZ", 2_rs, 10_rs, -1_rs, 19_rs),
          {-2, "VINHO", 1, 70, 0, 70},
          {3, "QUEIJO", 0.355_rs, 39.90_rs, 0, 14.16_rs}}) {
        ItemDbf item = arroz;
        item.item = numero;
        item.nome = nome;
        item.quant = quant;
        item.venda = unitario;
        item.descto = descto;
        item.subtotal = subtotal;
        base.itens.inclui(item);
    }

    EXPECT_TRUE(ImprimeComprovanteTrocaEcf(caixa, 5));
    EXPECT_THAT(fita(), AllOf(Contem("TROCA Nº 000009"), Contem("ARROZ"), Not(Contem("VINHO")), Contem("Loja: 1.")));
    EXPECT_TRUE(ImprimeComprovanteVendaEcf(caixa, 5));
    // The subtotal is rebuilt from the sold items, 19.00 + 14.16 = 33.16, without the cancelled 70
    // and regardless of the 18 stored in the sale; the payment line comes from movpdv.
    EXPECT_THAT(fita(),
                AllOf(Contem("ITEM 002 Cancelado"), Contem("2 UN x 10,00 - 1,00 = 19,00"),
                      Contem("Subtotal.....:        33,16"), Contem("Dinheiro:             18,00")));
    EXPECT_FALSE(ImprimeComprovanteTrocaEcf(caixa, 6));
    EXPECT_TRUE(operador.viu("Registro de Venda não encontrado."));
}

TEST_F(CupomEcf, APrinterThatIsUnknownOrHasNoDriverDoesNotStart)
{
    Ecf(caixa).ecf_FecharPortaSerial();
    EXPECT_FALSE(Ecf(caixa).ecf_Ligado());
    EcfVirtual::provoca(FalhaEcf::Desligada);
    EXPECT_THROW(InicializaEcf(caixa), Abortado);
    // The fault is set on the class, not on one printer object, so it has to be cleared before the
    // next cause of failure can be seen alone.
    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    QFile::remove(pasta + "off/offlib.ini");
    EXPECT_EQ(falhaDe([&] { InicializaEcf(caixa); }), "ECF não cadastrado.");
    UsaImpressoraFiscal(caixa, nullptr);
    EXPECT_EQ(falhaDe([&] { InicializaEcf(caixa); }), "Falha na inicialização do ECF.");
    EXPECT_FALSE(EcfSimulado(caixa));
    // This manufacturer setting makes start-up return false quietly, where the two cases above
    // fail with a message.
    LeGravaIniUsoEcf("FABRICANTE", "NFCE");
    EXPECT_FALSE(InicializaEcf(caixa));
}

} // namespace
