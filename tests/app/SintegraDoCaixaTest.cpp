/*
 * Makes one day's sale on a virtual fiscal printer, closes the day, exports it and reads back the
 * signed files that the fiscal menu writes. The order matters: the day must be closed with the Z
 * reduction and exported before a file is asked for. Amounts in the Sintegra file are in cents.
 */
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/paf/Ead.h"
#include "fiscal_devices/paf/VendasPorPeriodo.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "fiscal_files/forms/RegistroDeTelas.h"
#include "fiscal_files/sintegra/Sintegra.h"
#include "fiscal_files/support/LeitorSintegra.h"
#include "fiscal_files/support/LeitorSped.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/support/TesteComPagamento.h"

using testing::ElementsAre;

using SintegraDoCaixa = TesteComPagamento;

TEST_F(SintegraDoCaixa, TheFiscalMenuSignsItsOwnPrintersDay)
{
    RegistraTelasDosArquivosFiscais();
    GaranteChaveEAD();
    LigaEcfVirtual(caixa);
    vende({"2*1", "3"});
    venda.descAcres = -5;
    venda.total = pago.ValorDN = 45;
    FinalizaVendaPDV(pdv);
    EmiteReducaoZ(caixa);
    ExportaMovimento(caixa, true);
    // A second printer, with reduction 77 on the same day. The till's own file must leave it out,
    // while the office's file at the end lists both.
    banco.executaRoteiro(R"(
        INSERT INTO fc_ecf (codigo, serial, ncaixa) VALUES (9, 'ZOUTRA', 9);
        INSERT INTO fc_regs (codigo, especie, serie, numero, codfil) VALUES (90, '2D', 'ECF', 5, 1);
        INSERT INTO fc_regsecf (codigo, codecf, ecfdtmovto, ecfcrz) VALUES (90, 9, now(), 77))");

    GeraVendasPorPeriodo(caixa, {Hoje(), Hoje()}, LeiauteDeVendas::Sintegra);
    // The file's path is known only from the message, where it stands between quotes.
    const QString arquivo = operador.mensagens.last().section(u'"', 1, 1);
    const LeitorSintegra lido(arquivo);
    EXPECT_THAT(lido.campos("60M", "crz bruta"), ElementsAre("1|5000"));
    // The sale is 20 + 30 less 5, so each item bears a tenth: 20 becomes 18 and 30 becomes 27. The
    // tax at 18% is 3.24, on the first item alone.
    EXPECT_THAT(lido.campos("60A", "situacao valor"), ElementsAre("DESC|500", "1800|1800", "F|2700"));
    EXPECT_THAT(lido.campos("60I", "produto valor base icms"), ElementsAre("1|1800|1800|324", "3|2700|0|0"));
    EXPECT_THAT(lido.campos("60R", "produto valor base"), ElementsAre("1|2000|1800"));
    // Seven records of type 60 (one M, three A, two I, one R), two of type 75, and twelve in all.
    EXPECT_THAT(lido.campos("90", "totais"), ElementsAre("600000000775000000029900000012"));
    EXPECT_TRUE(EadConfere(arquivo));

    GeraSintegra(banco, {.arquivo = pasta + "todos.txt", .inicio = Hoje(), .fim = Hoje()});
    EXPECT_THAT(LeitorSintegra(pasta + "todos.txt").campos("60M", "crz"), ElementsAre("1", "77"));
}

TEST_F(SintegraDoCaixa, TheFiscalMenusSpedAccountsForADiscountAsThePrinterDid)
{
    RegistraTelasDosArquivosFiscais();
    GaranteChaveEAD();
    LigaEcfVirtual(caixa);
    vende({"1", "3", "4", "5", "19", "2"});
    // The six items come to 171.90. A discount of 1.07 does not divide evenly among them, so the
    // shares have to be rounded and still add up to 170.83.
    venda.descAcres = -1.07_rs;
    venda.total = pago.ValorDN = 170.83_rs;
    FinalizaVendaPDV(pdv);
    EmiteReducaoZ(caixa);
    ExportaMovimento(caixa, true);

    GeraVendasPorPeriodo(caixa, {Hoje(), Hoje()}, LeiauteDeVendas::Sped);
    EXPECT_TRUE(operador.viu("O arquivo segue o leiaute de 2019"));
    const QString arquivo = operador.mensagens.last().section(u'"', 1, 1);
    const LeitorSped lido(arquivo, LeitorSped::Origem::MenuFiscal);
    EXPECT_THAT(lido.campos("C460", "total"), ElementsAre("170,83"));
    EXPECT_THAT(lido.campos("C470", "item"), ElementsAre("1", "3", "4", "5", "19", "2"));
    EXPECT_TRUE(EadConfere(arquivo));
}
