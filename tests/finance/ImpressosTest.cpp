/*
 * Checks the text of the printed credit papers: the duplicata of a sale or an order, the payment
 * book and the boleto. Each test writes the sale, payments and titles into the tables, prints, and
 * looks for fragments in the text that the fixture's impressos captured. That text is the latest
 * printout's, so it has to be examined before the next one. Expected fragments often span line
 * breaks, which also pins the order of the lines and shows that nothing slipped in between.
 */
#include "core/Configuracao.h"
#include "finance/Carne.h"
#include "finance/Duplicata.h"
#include "finance/boleto/Boletos.h"
#include "finance/support/Titulos.h"
#include "support/TesteComLoja.h"

using testing::AllOf;
using testing::Not;

namespace {

using ImpressosDoCrediario = TesteComLoja;

TEST_F(ImpressosDoCrediario, TheDuplicataListsOnlyThisSalesPaymentsAndEachChequeOnce)
{
    // The sale's 1350 are 100 + 50 + 1200. The RE movement shares the number 8 but is not of the
    // sale, so its 77 must not appear.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codoff, data, resp, valor) VALUES (8, 123, '2026-03-01 10:00', 4, 1350);
        INSERT INTO movpdv (movto, processo, especie, valor)
        VALUES ('VE', 8, 'DN', 100), ('VE', 8, 'CH', 50), ('VE', 8, 'CC', 1200), ('RE', 8, 'DN', 77))");
    // This cheque is also the CH payment of 50 above. It has to be listed as an instalment and not
    // a second time as a down payment.
    LancaTitulo(banco, {.valor = 50_rs, .vencto = {2026, 3, 15}, .docto = "CH-000009", .processo = 8});
    const int paga = LancaTitulo(banco, {.valor = 600_rs, .vencto = {2026, 4, 1}, .processo = 8});
    LancaTitulo(banco, {.valor = 600_rs, .vencto = {2026, 5, 1}, .processo = 8});
    const int cancelada = LancaTitulo(banco, {.valor = 88_rs, .processo = 8});
    LancaTitulo(banco, {.valor = 99_rs, .processo = 8, .deQuitacao = true});
    // Marks one instalment paid and one cancelled. The paid one stays on the list with (PG) but
    // leaves the total, 50 + 600 = 650; the cancelled 88 and the 99 that came from a settlement
    // are not listed at all.
    banco.ExecutaSQL(
        "UPDATE receber SET posicao = CASE codigo WHEN $1 THEN 'PG' ELSE 'CA' END WHERE codigo IN ($1, $2)",
        {paga, cancelada});

    ImprimeDuplicataVenda(banco, 8, true);
    EXPECT_THAT(
        impressos.texto(),
        AllOf(
            Contem(
                "PARCELAS A PAGAR: R$ 650,00\n100,00 - Entrada (PG)\n1 - 50,00 - 15/03/2026\n2 - 600,00 - 01/04/2026 (PG)\n"
                "3 - 600,00 - 01/05/2026\nRECONHEÇO"),
            Contem("VENCIMENTO\n01/05/2026"), Contem("INSC. CNPJ:  22.333.444/0001-81      INSC. ESTADUAL:"),
            Contem("MIL TREZENTOS E CINQUENTA REAIS. - -")));
    EXPECT_EQ(falhaDe([&] { ImprimeDuplicataVenda(banco, 9, true); }), "Registro não encontrado.");
}

TEST_F(ImpressosDoCrediario, AnotherStoresDuplicataNamesThatStoreWhateverThisOnesSettings)
{
    banco.executaRoteiro(R"(
        INSERT INTO filiais (codigo, nome, cnpj, cidade) VALUES (2, 'FILIAL NORTE', '11.222.333/0002-62', 3550308);
        INSERT INTO venda (codigo, codoff, data, resp, valor, codfil) VALUES (8, 123, '2026-03-01 10:00', 4, 600, 2))");
    // Settings of the store that prints, while the sale belongs to store 2. Neither the name nor
    // the registration may show up on the other store's paper.
    GravaConfig({{"RazaoSocial", "MERCADO DAQUI"}, {"InscEst", "7777777"}});
    LancaTitulo(banco, {.valor = 600_rs, .vencto = {2026, 4, 1}, .processo = 8});
    ImprimeDuplicataVenda(banco, 8, true);
    EXPECT_THAT(
        impressos.texto(),
        AllOf(Contem("FILIAL NORTE"), Contem("11.222.333/0002-62"), Not(Contem("DAQUI")), Not(Contem("7777777"))));
}

TEST_F(ImpressosDoCrediario, AnOrdersDuplicataShowsItsDownPaymentAndWhatWasPaidAtTheClosingAsPaid)
{
    // The order's 1000 split into 200 of down payment, 300 in cash at the closing and 500 on
    // credit. The first two print as paid, and the 500 come from the title below, not from
    // at_pedpg.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codoff, data, resp, valor, flagvnd) VALUES (8, 55, '2026-03-01 10:00', 4, 1000, 'PE');
        INSERT INTO at_pedido (codigo, entrada) VALUES (8, 200);
        INSERT INTO at_pedpg (codigo, especie, valor) VALUES (8, 'DN', 300), (8, 'CC', 500))");
    LancaTitulo(banco, {.valor = 500_rs, .vencto = {2026, 4, 1}, .processo = 8});
    ImprimeDuplicataVenda(banco, 8, true);
    EXPECT_THAT(
        impressos.texto(),
        Contem(
            "PARCELAS A PAGAR: R$ 500,00\n200,00 - Entrada (PG)\n300,00 - Entrada (PG)\n1 - 500,00 - 01/04/2026\nRECONHEÇO"));
}

TEST_F(ImpressosDoCrediario, AnOrdersDuplicataIsWorthWhatItsInstalmentsCharge)
{
    // The order still says 100 while its credit payment is 80, so the face value and the amount in
    // words have to follow the instalment.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codoff, data, resp, valor, flagvnd) VALUES (8, 55, '2026-03-01 10:00', 4, 100, 'PE');
        INSERT INTO at_pedido (codigo, posicao) VALUES (8, 'F'); INSERT INTO at_pedpg (codigo, especie, valor) VALUES (8, 'CC', 80))");
    LancaTitulo(banco, {.valor = 80_rs, .vencto = {2026, 4, 1}, .processo = 8});
    ImprimeDuplicataVenda(banco, 8, true);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("VALOR R$\n80,00"), Contem("OITENTA REAIS"))) << "after a return";

    // The instalment can also exceed the order: with 113.20 charged against the stored 100, the
    // paper shows 113,20.
    banco.executaRoteiro("DELETE FROM at_pedpg; UPDATE at_pedido SET posicao = 'V'; UPDATE receber SET valor = 113.2");
    ImprimeDuplicataVenda(banco, 8, true);
    EXPECT_THAT(impressos.texto(), Contem("VALOR R$\n113,20")) << "evened out to its invoice";
}

TEST_F(ImpressosDoCrediario, ThePaymentBookHasACouponForEachInstalmentInEitherLayout)
{
    // An empty list is accepted and sends nothing to the printer, not even a blank page.
    ImprimeCarne({}, false);
    EXPECT_TRUE(impressos.registros.isEmpty());

    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,033"}, {"ObsGeralCarne", "Traga este carnê."}});
    QList<ParcelaCarne> parcelas;
    // Five instalments a month apart from 1 March, so the last falls due on 01/08/2026.
    for (int i = 1; i <= 5; ++i)
        parcelas << ParcelaCarne{"CC-000123",       i,       {2026, 3, 1}, QDate(2026, 3, 1).addMonths(i), 1200_rs,
                                 tPessoa(banco, 1), "CARLOS"};

    ImprimeCarne(parcelas, false);
    // Five coupons take two pages, and the amount appears twice for each instalment, 5 x 2 = 10.
    EXPECT_EQ(impressos.ultimo().paginas.size(), 2);
    EXPECT_EQ(impressos.texto().count("1.200,00"), 10);
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("MULTA DE 2%.\nMORA DIÁRIA DE 0,033%.\nTraga este carnê."), Contem("01/08/2026"),
                      Contem("CPF:  123.456.709-16  -  CÓD.:  000001")));

    // A grace period of 0 drops the "APÓS" part, 1 takes the singular "DIA", and a fine of 0
    // leaves just the daily interest. The leading line break in the expected text proves that
    // nothing precedes it on its line.
    for (const auto& [multa, carencia, observacoes] :
         {std::tuple("2", "5", "\nAPÓS 5 DIAS DO VENCIMENTO, CALCULAR MULTA DE 2%.\nMORA DIÁRIA DE 0,033%."),
          {"0", "1", "\nAPÓS 1 DIA DO VENCIMENTO, MORA DIÁRIA DE 0,033%."},
          {"0", "0", "\nMORA DIÁRIA DE 0,033%."}}) {
        GravaConfig({{"RecMulta", multa}, {"RecCarencia", carencia}});
        ImprimeCarne(parcelas, false);
        EXPECT_THAT(impressos.texto(), Contem(observacoes));
    }

    // The other layout needs this setting together with the true argument. It repeats the general
    // note twice for each of the five instalments.
    GravaConfig("CARNECREDIARIO", "TRUE");
    ImprimeCarne(parcelas, true);
    EXPECT_EQ(impressos.texto().count("Traga este carnê."), 10);
    EXPECT_THAT(impressos.texto(), AllOf(Contem("V. Prestação"), Not(Contem("MULTA"))));
}

TEST_F(ImpressosDoCrediario, WhatIsMissingOfAnAddressLeavesNoPunctuation)
{
    // Everything but the street is blank, and the city is NULL. The loop then tries an empty
    // street and a filled one.
    banco.executaRoteiro("INSERT INTO venda (codigo, codoff, data, resp, valor) VALUES (8, 123, '2026-03-01', 1, 600);"
                         "UPDATE cliente SET numero = 0, complem = '', bairro = '', cep = '', municipio = NULL");
    const int titulo = LancaTitulo(banco, {.valor = 600_rs, .processo = 8});
    for (const QString endereco : {"", "RUA DO BOSQUE"}) {
        banco.ExecutaSQL("UPDATE cliente SET endereco = $1", {endereco});
        ImprimeDuplicataVenda(banco, 8, true);
        // The line break right after the street would not match if a comma or dash of a missing
        // part were still printed.
        EXPECT_THAT(impressos.texto(), Contem("ENDEREÇO:  " + endereco + "\nMUNICÍPIO"));
        ImprimeCarne({{"CC-000123", 1, {2026, 3, 1}, {2026, 4, 1}, 600_rs, tPessoa(banco, 1), "CARLOS"}}, true);
        // Whatever follows the last customer code is the address, so after trimming it must equal
        // the street, or be empty without one.
        EXPECT_EQ(impressos.texto().section("CÓD.:  000001", -1).trimmed(), endereco);
    }
    tBoletos boletos(banco);
    // The loop ended with the street filled in, so the boleto is expected to show it alone between
    // the CPF and the authentication line.
    boletos.GeraBoleto(1, titulo, false);
    boletos.ImprimeBoletos(true);
    EXPECT_THAT(impressos.texto(), Contem("CPF: 123.456.709-16\nRUA DO BOSQUE\nAutenticação"));
}

} // namespace
