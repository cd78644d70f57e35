/*
 * Checks card sales, the credit check, store credit and the reading of cheques. A card sale is
 * split into instalments in receber, which join open ones of the same batch, and is also recorded
 * in icartao. The tests prepare rows through LancaTitulo or plain SQL, call one function at a time
 * and compare the rows or sums that result, so later expectations in a test build on its earlier
 * calls.
 */
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "finance/Cartao.h"
#include "finance/Cheque.h"
#include "finance/Credito.h"
#include "finance/support/Titulos.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;

namespace {

using CartaoECredito = TesteComLoja;

TEST_F(CartaoECredito, CardInstalmentsAddUpInTheOpenReceivableOfTheirBatch)
{
    const auto receber = [&] { return linhas("SELECT docto, parcela, vencto, valor FROM receber ORDER BY codigo"); };
    // The cent left over from 100 / 3 goes to the last instalment. Due dates are 30 days apart,
    // and without a batch the sale's date gives it: 260301.
    VendaCartao venda{.numero = 5, .data = {2026, 3, 1}, .admc = 1, .total = 100_rs, .condicao = "1", .parcelas = 3};
    LancaVendaCartao(banco, venda);
    EXPECT_THAT(
        receber(),
        ElementsAre("CT-260301|1|2026-03-31|33.33", "CT-260301|2|2026-04-30|33.33", "CT-260301|3|2026-05-30|33.34"));

    // The next sale's instalments are 10 each. The first joins the open one, 33.33 + 10 = 43.33;
    // the second finds its match paid and gets a row of its own.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'PG' WHERE parcela = 2");
    venda = {.numero = 9, .data = venda.data, .admc = 1, .total = 20_rs, .condicao = "R", .parcelas = 2};
    LancaVendaCartao(banco, venda);
    EXPECT_THAT(linhas("SELECT parcela, valor FROM receber ORDER BY codigo"),
                ElementsAre("1|43.33", "2|33.33", "3|33.34", "2|10"));
    // The sale's number is kept in nvenda, but with condition R it goes to codop_dopaf.
    EXPECT_THAT(linhas("SELECT DISTINCT condicao, nvenda, codop_dopaf FROM icartao ORDER BY 1"),
                ElementsAre("2|5|0", "R|0|9"));

    // Added to the open instalment, whose code 1 is returned: 43.33 + 5 = 48.33, and the new due
    // date replaces the old.
    EXPECT_EQ(LancaReceberCartao(banco, {.lote = "260301", .admc = 1, .vencto = {2026, 4, 1}, .valor = 5}), 1);
    EXPECT_EQ(receber().first(), "CT-260301|1|2026-04-01|48.33");

    venda.lote = 7;
    LancaVendaCartao(banco, venda);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("lote 7 não foi reconhecida")));
    venda.admc = 99;
    EXPECT_THAT(falhaDe([&] { LancaVendaCartao(banco, venda); }), Contem("correspondente ao código 99."));
}

TEST_F(CartaoECredito, TheSegmentsGraceReplacesTheToleranceInTheCreditCheck)
{
    // With 3 days of tolerance, the title 4 days late counts as overdue and the one 3 days late as
    // still to fall due.
    GravaConfig("RecCarenciaParaBloqueio", "3");
    const int devolvido = LancaTitulo(banco, {.valor = 70_rs, .vencto = Hoje().addDays(-4)});
    LancaTitulo(banco, {.valor = 30_rs, .vencto = Hoje().addDays(-3), .parcela = 2});
    banco.insere("chrec", {{"codreceber", devolvido}, {"cpfcgc", "123.456.709-16"}, {"devoluc", "S"}});

    const CreditoCliente credito = ChecaCreditoCliente(banco, 1);
    EXPECT_EQ(std::tuple(credito.vencido, credito.aVencer, credito.chequesDevolvidos, credito.limite),
              std::tuple(70_rs, 30_rs, 70_rs, 1000_rs));
    EXPECT_EQ(QtdeChequeDevolvidoCpfCgc(banco, "123.456.709-16"), 1);
    EXPECT_EQ(QtdeChequeDevolvidoCpfCgc(banco, "12345670916"), 1);
    EXPECT_EQ(FinancAchaDocto(banco, {.docto = "VE-000123", .parcela = 2, .resp = 1}), 30_rs);
    EXPECT_FALSE(FinancAchaDocto(banco, {.docto = "VE-000123", .parcela = 2, .resp = 2}));

    // The segment's 10 days take the place of the 3, so 4 days late is no longer overdue.
    banco.ExecutaSQL("UPDATE clisegto SET carenciadt = 10");
    EXPECT_EQ(ChecaCreditoCliente(banco, 1).vencido, 0_rs);
    EXPECT_EQ(ChecaCreditoCliente(banco, 3).posicao, "B");
    EXPECT_EQ(ChecaCreditoCliente(banco, 404).aberto(), 0_rs);

    banco.ExecutaSQL("UPDATE clisegto SET carenciadt = 0");
    // Unregistered customers share one code, so debts under it may belong to different people and
    // must not count against whoever is buying.
    banco.ExecutaSQL("UPDATE receber SET resp = $1", {consumidorSemCadastro});
    const CreditoCliente deNinguem = ChecaCreditoCliente(banco, consumidorSemCadastro);
    EXPECT_EQ(deNinguem.aberto() + deNinguem.chequesDevolvidos, 0_rs) << "another stranger's cheque";
}

TEST_F(CartaoECredito, StoreCreditIsPaidOnceItIsUsedUp)
{
    const int credito = NovoCreditoCliente(banco, {.cliente = 1, .codUser = 2, .processo = "DV-1", .valor = 50_rs});
    // 50 - 20 leaves 30. When the rest is used, the open amount reaches zero and the position
    // becomes PG, while the original value stays.
    QuitaCreditoCliente(banco, credito, "10", 20_rs);
    EXPECT_EQ(TravaCreditoCliente(banco, credito), 30_rs);
    QuitaCreditoCliente(banco, credito, "11", 30_rs);
    EXPECT_THAT(linhas("SELECT posicao, valor, valorab FROM credito"), ElementsAre("PG|50|0"));
    EXPECT_THAT(linhas("SELECT operacao, valor FROM creditopg ORDER BY 1"), ElementsAre("10|20", "11|30"));
}

TEST_F(CartaoECredito, AChequesMagneticLineIsTakenApart)
{
    // In the first group, 34101234, come bank 341 and branch 0123; in the second, clearing 018 and
    // number 000456. The last digit of each is not returned.
    const tFinanc_CMC7 lido = LeCMC7(" <34101234<0180004565>700001234567: ");
    EXPECT_THAT((QStringList{lido.banco, lido.agencia, lido.compensacao, lido.numero, lido.conta, lido.digito}),
                ElementsAre("341", "0123", "018", "000456", "0000123456", "7"));
    EXPECT_EQ(falhaDe([] { LeCMC7("123"); }), "Código CMC7 inválido.\n'123'");
}

TEST_F(CartaoECredito, OnlyAMarkedCustomerIsANonContributor)
{
    banco.ExecutaSQL("UPDATE cliente SET naocontribuinte = CASE codigo WHEN 1 THEN '1' ELSE '0' END");
    for (const int cliente : {1, 2, 9999})
        EXPECT_EQ(fisco_ClienteNaoContribuinte(banco, cliente), cliente == 1) << cliente;
}

} // namespace
