/*
 * Prints several kinds of till receipt from sales kept in the test's own tables and compares the
 * text that reaches the simulated paper. The fixture builds sale 7 in its constructor; the tests
 * add the rows their receipt needs, print through caixa, then read the roll, a spool file,
 * impressos or the fiscal tape, depending on the printer configured. Failures are read from what
 * the operator was shown. Settings and printers chosen on the way stay in force until the test
 * ends, so the order of the steps matters.
 */
#include "app/dispositivos/CriaDispositivos.h"
#include "core/fiscal/CStat.h"
#include "devices/ImpressoraComprovante.h"
#include "devices/support/BobinaDeTeste.h"
#include "fiscal_devices/Simuladores.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "fiscal_devices/recibos/ComprovantesVenda.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Arquivos.h"
#include "till_state/RotinasCaixa.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::Not;

namespace {

/// Sale 7, to customer 1: 2 x 10.00 less 1.50 each, a cancelled item, and 0.355 x 39.90.
class Comprovantes : public TesteComCaixa {
protected:
    Comprovantes()
    {
        configura("ECF_DADOSCABECALHO", "TRUE");
        configura("Ecf_ImpressaoEspecies", "TRUE");
        // The member bobina is already constructed when this body runs, so the printer is
        // configured with the test roll in place.
        ConfiguraImpressoraComprovante();
        // One unit at 10.00 with a discount of 1.50 leaves 8.50. The same row goes in twice, which
        // gives a receipt a pair to merge.
        const ItemDbf cafe{.nvenda = 7,
                           .item = 1,
                           .codigo = 1,
                           .ean = "7891000100103",
                           .nome = "CAFÉ TORRADO E MOÍDO EXTRA FORTE PACOTE 500G",
                           .un = "UN",
                           .quant = 1,
                           .venda = 10,
                           .descto = -1.5_rs,
                           .subtotal = 8.5_rs};
        base.itens.inclui(cafe);
        // The negative item number marks the cancelled line; it has no subtotal and stays out of
        // the sale's value.
        base.itens.inclui({.nvenda = 7, .item = -2, .codigo = 3, .nome = "DESISTIU", .quant = 1, .venda = 5});
        // 0.355 x 39.90 = 14.1645, kept as 14.16. The sale is therefore 8.50 + 8.50 + 14.16 =
        // 31.16.
        base.itens.inclui({.nvenda = 7,
                           .item = 3,
                           .codigo = 2,
                           .nome = "QUEIJO",
                           .un = "KG",
                           .quant = 0.355_rs,
                           .venda = 39.90_rs,
                           .subtotal = 14.16_rs});
        base.itens.inclui(cafe);
        base.venda.inclui({.codigo = 7, .resp = 1, .valor = 31.16_rs});
        base.movpdv.inclui({.codigo = 7, .movto = "VE", .ncaixa = 1, .especie = "DN", .valor = 31.16_rs, .coo = 7});
    }

    BobinaDeTeste bobina;
};

// The two equal coffee rows become one line of 2,000 with the discounts added up, 20.00 - 3.00 =
// 17.00, and the cheese, stored as item 3, is printed as 002.
TEST_F(Comprovantes, TheVoucherMergesLinesAndShowsTheChange)
{
    caixa.venda.numero = 7;
    // 50.00 in cash against 31.16 gives the change of 18,84.
    caixa.pagamento.ValorDN = 50;
    base.receber.inclui({.codigo = 7, .docto = "VE-000007", .parcela = 1, .vencto = {2027, 1, 25}, .valor = 10});
    // Of these three cheques just 901 is still to clear: 902 was returned, by the chrec row below,
    // and 903 is paid with nothing open. Hence 70,00 and not 100,00.
    banco.ExecutaSQL(R"(INSERT INTO receber (codigo, docto, resp, posicao, valorab) VALUES
        (901, 'CH-000001', 1, 'AB', 70), (902, 'CH-000002', 1, 'AB', 30), (903, 'CH-000003', 1, 'PG', 0))");
    banco.ExecutaSQL("INSERT INTO chrec (codreceber, devoluc) VALUES (902, 'S')");
    // The callback's 120 is what comes out as DEB/TOT, whatever the receivable rows add up to.
    ImprimeOrcamentoVenda(caixa, 7, [](int) { return 120_rs; });

    EXPECT_THAT(bobina.texto(),
                AllOf(Contem("001 7891000100103 CAFE TORRADO"),
                      Contem("\n  2,000 x 10,00 - 3,00 = 17,00\n002  QUEIJO\n"), Contem("  0,355 x 39,90 = 14,16"),
                      Contem("Troco........:     18,84\nDEB/TOT......:    120,00\nInclui cheques a compensar: 70,00\n"),
                      Contem("Cliente: MARIA APARECIDA SOUZA\nRUA DAS ACACIAS\nJARDIM PAULISTA - "),
                      Contem("VE-000007/01  25/01/2027      10,00"), Contem("CNPJ: "), Not(Contem("DESISTIU"))));
    for (const QString& linha : bobina.linhas())
        EXPECT_LE(linha.size(), 47) << linha.toStdString();
    EXPECT_TRUE(bobina.bytes().endsWith(bobina.corte + "\r\n"));
}

// While sale 8 is under way, a voucher of sale 7 takes its payment from the stored cash movement
// of 31.16, not from caixa.pagamento, and shows neither the current customer nor the credit
// balance.
TEST_F(Comprovantes, AReprintNeitherShowsNorTouchesTheSaleUnderWay)
{
    caixa.venda.numero = 8;
    caixa.venda.cliente.nome = "OUTRO";
    caixa.pagamento.saldoCredito = {.numero = 5, .cliente = 2, .valor = 15};
    ImprimeOrcamentoVenda(caixa, 7);
    EXPECT_THAT(bobina.texto(), AllOf(Contem("Dinheiro.....:     31,16"), Not(Contem("OUTRO")), Not(Contem("SALDO"))));
    // Reading the stored payment must leave the totals of the current sale at zero.
    EXPECT_EQ(TotalEspeciesPagto(caixa.pagamento), 0_rs);

    // Sale 7 is now the current one, so the holder of the credit balance may appear, but in just
    // one of the two vouchers.
    caixa.venda.numero = 7;
    ImprimeOrcamentoVenda(caixa, 7);
    ImprimeOrcamentoVenda(caixa, 7);
    EXPECT_EQ(bobina.texto().count("2.JOAO CARLOS PEREIRA"), 1);
    EXPECT_EQ(falhaDe([&] { ImprimeOrcamentoVenda(caixa, 99); }), "Registro não encontrado.");
}

// ECF_SPOOL2 names the kitchen's file while the till's own printer stays configured. A kitchen
// order has to switch to that file and then leave the till's printer as it found it.
TEST_F(Comprovantes, TheKitchenOrderGoesToItsOwnPrinterAndGivesTheOtherBack)
{
    configuraPDV("ECF_SPOOL2", "cozinha.prn");
    ImprimeComprovanteCozinha(caixa, 7);
    // There is no sale 99: the operator is warned and nothing is added to the file, so the count
    // stays at 1.
    ImprimeComprovanteCozinha(caixa, 99);
    EXPECT_TRUE(operador.viu("Falha na emissão do comprovante da Cozinha."));
    const auto pedidos = [&] { return LeArquivo(pasta + "cozinha.prn").count("    0,355 KG"); };
    EXPECT_EQ(pedidos(), 1);

    // The exchange receipt, printed right after a kitchen order, shows that the roll is back in
    // use. It lists quantities without prices.
    ImprimeComprovanteTroca(caixa, 7);
    EXPECT_THAT(bobina.texto(),
                AllOf(Contem("TROCA Cx: 01 No.: 000007"), Contem("\n  2,000\n"), Contem("Cliente.: 1. MARIA"),
                      Not(Contem("39,90")), Not(Contem("COZINHA"))));

    // With these two settings the till's receipts are read through impressos instead of the roll,
    // yet the kitchen order still lands in its file, as the second one.
    configuraPDV("MODOIMP", "W");
    configuraPDV("ECF_IMPRESSORA", "bobina");
    ImprimeComprovanteCozinha(caixa, 7);
    EXPECT_EQ(pedidos(), 2);
    ImprimeComprovanteTroca(caixa, 7);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("TROCA Cx: 01"), Not(Contem("COZINHA"))));
}

// Numbers must not be split where a line wraps. The second line of the note has exactly 47
// characters up to NUMERO, the full width of the paper, so 1204 moves whole to the next line.
TEST_F(Comprovantes, TheDriverReadsEachNumberWhole)
{
    base.entrega.inclui({.nvenda = 7,
                         .resp = 1,
                         .endereco = "AVENIDA PRESIDENTE CASTELO BRANC N. 1550",
                         .bairro = "CENTRO",
                         .obs = "PORTAO AZUL\nTOCAR NO APARTAMENTO DA VIZINHA, QUE E O NUMERO 1204",
                         .tel1 = "(11) 93000-1001",
                         .tel2 = "(11) 93000-1002 R.2"});
    // The NFC-e number and series are printed even while the document has the contingency status.
    base.venda.alteraOnde(&VendaDbf::codigo, 7, [](VendaDbf& venda) {
        venda.nfce_num = 123456789;
        venda.nfce_ser = 3;
        venda.nfce_cstat = cStatContingencia;
    });
    ImprimeComprovanteEntrega(caixa, 7);
    EXPECT_THAT(bobina.texto(),
                AllOf(Contem("\nBairro: CENTRO\nEndereco:\nAVENIDA PRESIDENTE CASTELO BRANC N. 1550\n"),
                      Contem("\nTelefone(s):\n(11) 93000-1001 - (11) 93000-1002 R.2\n"),
                      Contem("\nObservacao: PORTAO AZUL\n"), Contem(" NUMERO\n1204\n"),
                      Contem("\nNumero: 01/000007 - NFC-e 123456789, serie 3\n")));
    configuraPDV("ECF_SPOOL2", "cozinha.prn");
    ImprimeComprovanteCozinha(caixa, 7);
    EXPECT_TRUE(LeArquivo(pasta + "cozinha.prn").contains("NFC-e 123456789, serie 3\r\n"));
}

// The same five calls run first on the roll and then on the virtual fiscal printer, and one
// matcher judges both texts.
TEST_F(Comprovantes, DeliveryReturnAndStatementComeOutOnEitherPrinter)
{
    base.entrega.inclui({.nvenda = 7, .resp = 1, .endereco = "RUA DAS ACACIAS, 120"});
    banco.ExecutaSQL("DELETE FROM receber");
    // VE-000002 has nothing open and is left out of the statement, VE-1000003 has amounts wide
    // enough to crowd the columns, and CH-000004 gives the 59,90 of cheques to clear.
    banco.ExecutaSQL(R"(INSERT INTO receber (codigo, docto, resp, posicao, vencto, valor, valorab) VALUES
        (1, 'VE-000001', 1, 'AB', '2027-01-10', 50, 20), (2, 'VE-000002', 1, 'QU', '2027-01-11', 70, 0),
        (3, 'VE-1000003', 1, 'AB', '2027-01-12', 123456.78, 123456.78),
        (4, 'CH-000004', 1, 'AB', '2027-01-13', 59.90, 59.90))");
    banco.ExecutaSQL("INSERT INTO credito (codigo, resp, valor, valorab, codfil) VALUES (1, 1, 120, 120, 1)");
    // Unit prices have four decimals here: 500 x 0.0149 = 7.45 and, for the next item, 100 x
    // 0.1684 = 16.84, together the 24.29 of the movement.
    base.itens.inclui({.nvenda = 8, .item = 1, .un = "UN", .quant = 500, .venda = 0.0149_rs, .subtotal = 7.45_rs});
    // Of a box that was sold for 84,21.
    base.itens.inclui({.nvenda = 8, .item = 2, .un = "UN", .quant = 100, .venda = 0.1684_rs, .subtotal = 16.84_rs});
    base.movpdv.inclui({.codigo = 8, .movto = "DV", .ncaixa = 1, .especie = "TC", .valor = -24.29_rs});
    const auto imprime = [&] {
        ImprimeComprovanteEntrega(caixa, 7);
        EXPECT_TRUE(ImprimeComprovanteDevolucao(caixa, 7, {.cliente = 1, .credito = 12}));
        EXPECT_TRUE(ImprimeComprovanteDevolucao(caixa, 8, {.cliente = 1}));
        ImprimeExtratoCliente(caixa, 1);
        AcionaGaveta(caixa);
    };
    // The return receipt turns the stored sign: the 31.16 of sale 7 comes out as DN: -31,16 and
    // the -24.29 of sale 8 as TC: 24,29. The coffee rows are not merged here.
    const auto completo =
        AllOf(Contem("01/000007"), Contem("ACACIAS, 120"), Not(Contem("Observa")), Contem("DITO: 12"),
              Contem("1 UN x 10,00 - 1,50 = 8,50"), Contem("500 UN x 0,0149 = 7,45"), Contem("100 UN x 0,1684 = 16,84"),
              Contem("TOTAL:  31,16"), Contem("DN: -31,16"), Contem("TC: 24,29\n    Cr"),
              Contem("dito da loja, para compras: 24,29"), Contem("VE-000001/01  10/01/2027      50,00       20,00"),
              Not(Contem("VE-000002")), Contem("VE-1000003/01 12/01/2027 123.456,78  123.456,78"),
              Contem("Inclui cheques a compensar: 59,90"), Contem("dito da loja: 120,00"));
    imprime();
    EXPECT_THAT(bobina.texto(), completo);

    const QByteArray antes = bobina.bytes();
    // From here on caixa prints on the fiscal printer, so neither the bytes on the roll nor its
    // drawer count of 1 may change.
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    imprime();
    EXPECT_THAT(ecf.fita().texto(), completo);
    EXPECT_EQ(bobina.bytes(), antes);
    EXPECT_EQ(bobina.aberturasDaGaveta(), 1);

    EcfVirtual::provoca(FalhaEcf::SemPapel);
    ImprimeComprovanteEntrega(caixa, 7);
    EXPECT_TRUE(operador.viu("Verifique a impressora fiscal."));
}

// Two rows under code 9 make one movement, which both functions print with its kinds of payment.
// The roll is cut just once for the two calls.
TEST_F(Comprovantes, ACashMovementListsItsRows)
{
    // The first element names its type, so that the braced second one can be taken as the same
    // kind of pair.
    for (const auto& [especie, valor] : {std::pair("DN", -1200_rs), {"CH", -30_rs}})
        base.movpdv.inclui(
            {.codigo = 9, .controle = 3, .movto = "SA", .ncaixa = 1, .especie = especie, .valor = valor});
    ImprimeComprovanteMovimento(caixa, 9);
    ImprimeComprovanteMovimentoSQL(caixa, 9);
    EXPECT_THAT(bobina.texto(),
                AllOf(Contem("SANGRIA - No 000009"), Contem("Motivo: Nao Informado."),
                      Contem("DN: -1.200,00\nCH: -30,00"), Contem("CAIXA: 1 | CONTROLE: 3"),
                      Contem("Dinheiro = -1.200,00\nCheque = -30,00")));
    EXPECT_EQ(bobina.cortes(), 1);
    // No movement has code 10: the operator gets the cause and then the failure, and no other
    // message.
    ImprimeComprovanteMovimento(caixa, 10);
    EXPECT_THAT(operador.mensagens,
                ElementsAre("Transação número 0010 não encontrada.", "Falha na emissão do comprovante."));
}

using DispositivosDoCaixa = TesteComCaixaSemBanco;

// Naming a device in the settings is not enough. Without an entry in Simuladores the cheque is
// refused with a message and caixa.visor stays null.
TEST_F(DispositivosDoCaixa, TheChequePrinterAndTheDisplayAreSimulatedOnlyWhenAsked)
{
    const BobinaDeTeste bobina;
    DialogosTefDeTeste dialogos;
    EXPECT_FALSE(TemImpressoraCheque());
    configuraPDV("PRINTCHEQUE", "BemaDP32");
    configuraPDV("PRINTCHEQUEPORTA", "COM2");
    configuraPDV("PDVTECLADO", "GERTEC 44 DIS");
    ChequeVenda cheque{.banco = 1, .valor = 1234.5_rs, .vencimento = {2027, 1, 5}};
    // The temporary Dispositivos lives until the end of the full expression, which keeps the
    // pointer from get() valid during the call.
    EXPECT_FALSE(ImprimirCheque(CriaDispositivos(caixa, dialogos).impressoraCheque.get(), cheque));
    EXPECT_TRUE(operador.viu("não está disponível"));
    EXPECT_FALSE(caixa.visor);

    configuraPDV("Simuladores", "cheque; teclado");
    // Kept in a variable because it owns the cheque printer used by the calls below.
    const Dispositivos dispositivos = CriaDispositivos(caixa, dialogos);
    EXPECT_THAT(SimuladoresEmUso(caixa), ElementsAre("CHEQUE", "TECLADO"));
    EXPECT_TRUE(ImprimirCheque(dispositivos.impressoraCheque.get(), cheque));
    cheque.banco = 999;
    EXPECT_THAT(falhaDe([&] { ImprimirCheque(dispositivos.impressoraCheque.get(), cheque); }),
                Contem("Banco não encontrado"));
    // The bank is padded to three digits and the date is written as ddMMyyyy, so 5 January 2027
    // becomes 05012027. The refused bank 999 leaves no line.
    EXPECT_THAT(LeLinhas(PastaDosSimuladores() + "cheques.txt"), ElementsAre("001;1.234,50;;;05012027;"));
    MostraMensagemPDV(caixa, "TROCO", "18,84");
    EXPECT_THAT(LeLinhas(PastaDosSimuladores() + "visor.txt"), ElementsAre(Contem("TROCO"), Contem("18,84")));
}

} // namespace
