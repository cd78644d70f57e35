/*
 * Checks bank slips from the calculation of their digits to the printed page. The Gera calls
 * register a slip in recbo and leave it with the tBoletos object, whose ImprimeBoletos then prints
 * what is waiting. Checks read the tables back as fields joined by "|", and the expected
 * receivable codes follow the order in which LancaTitulo created them, starting at 1. Where
 * account 0 is passed, the account comes from the settings.
 */
#include "core/Configuracao.h"
#include "finance/CtrlFinanc.h"
#include "finance/boleto/Boletos.h"
#include "finance/support/Titulos.h"
#include "support/TesteComLoja.h"

#include <thread>

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

TEST(CodigoDoBoleto, MatchesTheExamplesOfTheBanksManuals)
{
    const auto linhaDe = [](const ContaCobranca& conta, const QString& numero, QDate vencto, Currency valor) {
        return LinhaDigitavel(
            CodigoDeBarrasDoBoleto(conta.nBanco, vencto, valor, IdentificaNoBanco(conta, numero).campoLivre));
    };
    // The last block of the line is the due-date factor and the amount in cents: 37370000000100 is
    // factor 3737 and 0000000100, or R$ 1,00. An amount of zero leaves ten zeros there.
    EXPECT_EQ(LinhaDigitavel(CodigoDeBarrasDoBoleto("001", {2007, 12, 31}, 1_rs, "0500940144816060680935031")),
              "00190.50095 40144.816069 06809.350314 3 37370000000100");
    EXPECT_EQ(linhaDe({.nBanco = "033", .agencia = "1", .cedente = "0282033", .carteira = "102"}, "566612457800",
                      {2003, 5, 15}, 273.71_rs),
              "03399.02827 03356.661243 57800.201022 6 20460000027371");
    EXPECT_EQ(linhaDe({.nBanco = "104", .agencia = "1", .cedente = "0055077", .carteira = "RG"}, "222333777777777",
                      {2006, 8, 23}, 321.12_rs),
              "10490.05505 77222.133348 77777.777713 4 32420000032112");
    EXPECT_EQ(linhaDe({.nBanco = "237", .agencia = "31", .conta = "95279", .carteira = "04"}, "317720028", {2000, 7, 4},
                      0_rs),
              "23790.03102 40031.772003 28009.527905 7 10010000000000");

    const ContaCobranca bradesco{.nBanco = "237", .agencia = "1", .conta = "1", .carteira = "19"};
    // Digits are weighted 2 to 7 from the right, starting again after 7. Wallet 19 with number 1
    // adds up to 2 + 63 + 2 = 67, which leaves 1 when divided by 11; 11 - 1 = 10 has no single
    // digit and is printed as P. Number 2 adds up to 69, leaves 3 and gives 8.
    EXPECT_EQ(IdentificaNoBanco(bradesco, "1").nossoNumero, "19/00000000001-P");
    EXPECT_EQ(IdentificaNoBanco(bradesco, "2").nossoNumero, "19/00000000002-8");
    // The 25 digits are wallet 1, branch 0001, 01, beneficiary 0000019, number 0000021 with its
    // check digit 8, and 001.
    EXPECT_EQ(IdentificaNoBanco({.nBanco = "756", .agencia = "1", .cedente = "19", .carteira = "1"}, "21").campoLivre,
              "1000101000001900000218001");
    // The factor grows by one a day and has four digits, so the day after 9999 it starts again at
    // 1000.
    EXPECT_EQ(FatorVencimento({2025, 2, 21}), 9999);
    EXPECT_EQ(FatorVencimento({2025, 2, 22}), 1000);
}

TEST(CodigoDoBoleto, ASevenDigitBeneficiaryOfBank104FillsItsFieldAndIsPrintedWithItsCheckDigit)
{
    // 123456 weighted 2 to 7 from the right gives 77, which 11 divides, so its check digit is 0
    // and 1234560 is read as six digits plus that one. 1234567 does not end in 0, so it is a
    // seven-digit code; its own sum is 112, which leaves 2 and gives 11 - 2 = 9. In 12345679 that
    // 9 is already written and stays out of the field.
    const std::tuple<QString, QString, QString> casos[] = {
        {"12345679", "1234567", "1234567-9"},
        {"1234567", "1234567", "1234567-9"},
        {"1234560", "1234560", "123456-0"},
        {"00055077", "0055077", "005507-7"},
    };
    for (const auto& [cedente, campo, impresso] : casos) {
        const auto banco = IdentificaNoBanco({.nBanco = "104", .agencia = "1", .cedente = cedente}, "19");
        // The last digit of the free field is its own check digit, left out here to compare the 24
        // before it.
        EXPECT_EQ(banco.campoLivre.chopped(1), campo + "00010004000000019");
        EXPECT_EQ(banco.agenciaCodigo, "0001 / " + impresso);
    }
}

class Boleto : public TesteComLoja {
protected:
    int abreConta(const QString& nBanco, const QString& carteira)
    {
        // Adding 1000 keeps bank 001 from taking code 1, the account that the store already has.
        const int codigo = nBanco.toInt() + 1000;
        banco.ExecutaSQL(R"(INSERT INTO chpagb (codigo, nbanco, agencia, conta, dvconta, infoaux, cedente, carteira)
                            VALUES ($1, $2, '4321', '98765', '4', '7654321', '0055077', $3))",
                         {codigo, nBanco, carteira});
        return codigo;
    }

    QStringList registros() { return linhas("SELECT codrec, banco, nossonum, posicao FROM recbo ORDER BY 1, 2, 3"); }

    tBoletos boletos{banco};
};

TEST_F(Boleto, EachBanksSlipScansBackToTheRegisteredDigits)
{
    const std::pair<QString, QString> contas[] = {
        {"001", "17-019"}, {"33", "101"}, {"104", "RG"}, {"237", "09"}, {"756", "1"}};
    for (const auto& [nBanco, carteira] : contas) {
        const int receber = LancaTitulo(banco, {.valor = 1234.56_rs});
        boletos.GeraBoleto(abreConta(nBanco, carteira), receber, false);
        boletos.ImprimeBoletos(false);

        const Linha registro = *banco.linha("SELECT barras, digitavel FROM recbo WHERE codrec = $1", {receber});
        EXPECT_EQ(registro["barras"].texto().size(), 44);
        EXPECT_EQ(registro["digitavel"].texto().size(), 47);
        // The bar code is decoded from the image of the printed page, so what is compared is the
        // paper and not the value it was drawn from.
        EXPECT_THAT(LeCodigosDeBarras(impressos.imagem(0, 300)), ElementsAre(registro["barras"].texto()));
    }
}

TEST_F(Boleto, ASalesBoletosAreNumberedOnceAndReprintedOnTheirOwnAccount)
{
    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}, {"RecCarencia", "5"}});
    banco.ExecutaSQL(
        "UPDATE cliente SET endereco = 'RUA DOUTOR ANTONIO CARLOS DE OLIVEIRA', "
        "complem = 'AP 1204 EM FRENTE AO POSTO DE SAUDE', bairro = 'CONJUNTO HABITACIONAL SANTA LUZIA' WHERE codigo = 1");
    for (int parcela : {1, 2})
        LancaTitulo(
            banco,
            {.valor = 100_rs, .vencto = {2027, 1, 29}, .docto = "VE-1000123", .parcela = parcela, .processo = 8});
    // A cheque handed over in settlement is not charged by slip: it keeps its CH document and gets
    // no row in recbo.
    LancaTitulo(banco, {.valor = 5_rs, .resp = 2, .docto = "CH-000001", .processo = 8, .deQuitacao = true});
    const auto registrados = ElementsAre("1|1|12345670000000001|A", "2|1|12345670000000002|A");

    EXPECT_TRUE(boletos.GeraBoletosProcesso(0, 8));
    EXPECT_THAT(registros(), registrados);
    EXPECT_THAT(linhas("SELECT docto FROM receber ORDER BY codigo"),
                ElementsAre("BO-1000123", "BO-1000123", "CH-000001"));

    // Asking again with another account registers nothing new; the two slips keep their numbers
    // and are printed on account 1.
    boletos.GeraBoletosProcesso(abreConta("237", "09"), 8);
    boletos.ImprimeBoletos(true);
    // The first call has emptied the waiting list, so the second prints nothing and one job
    // remains.
    boletos.ImprimeBoletos(true);
    EXPECT_THAT(registros(), registrados);
    EXPECT_EQ(impressos.registros.size(), 1);
    EXPECT_EQ(impressos.ultimo().paginas.size(), 2);
    // 2% of R$ 100,00 is R$ 2,00 and 0,33% is R$ 0,33 a day. The fine starts after the due date
    // plus the grace: 29/01 + 5 days = 03/02.
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("001-9"), Contem("000123 2/2"), Contem("Multa de 2,00% (R$2,00) após 03/02/2027"),
                      Contem("R$0,33 por dia"), Contem("1.MARIA APARECIDA SOUZA"), Contem("120 AP 1204 EM"),
                      Contem("SANTA LUZIA\n01.415-000 SAO PAULO-SP")));

    // Dated back so that the later query for today's rows finds just those whose status the
    // cancellations below have changed.
    banco.ExecutaSQL("UPDATE recbo SET dtstatus = current_date - 20");
    BoletoReceberAlterado(banco, "codigo = 1");
    boletos.ReimprimeBoleto("12345670000000001", 1);
    EXPECT_TRUE(operador.viu("Boleto está cancelado."));
    // Numbers repeat between accounts, so a cancellation must match both: account 2 leaves the
    // slip of account 1 alone.
    CancelaNossoNumero(banco, 2, "12345670000000002");
    EXPECT_TRUE(ReceberPossuiBoleto(banco, 2)) << "the same number of another account";
    CancelaNossoNumero(banco, 1, "12345670000000002");
    EXPECT_FALSE(ReceberPossuiBoleto(banco, 2));
    EXPECT_THAT(linhas("SELECT posicao FROM recbo WHERE dtstatus >= current_date"), ElementsAre("C", "C"))
        << "the bank is told of each day's";
    EXPECT_THAT(falhaDe([&] { boletos.ReimprimeBoleto("9", 1); }), Contem("Não foi gerado boleto"));
}

TEST_F(Boleto, RemadeOnesKeepTheSalesNumbersAndAccount)
{
    for (int parcela : {1, 2, 3})
        LancaTitulo(banco, {.valor = 100_rs, .parcela = parcela, .processo = 8});
    boletos.GeraBoletosProcesso(abreConta("237", "09"), 8);
    BoletoReceberAlterado(banco, "processo = 8");
    // The slips of all three instalments were cancelled, but this one is itself cancelled and
    // needs no new slip: two are missing, not three.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA' WHERE parcela = 1");
    tBoletos novos(banco);
    EXPECT_EQ(novos.GeraBoletosQueFaltam(8), 2);
    EXPECT_EQ(tBoletos(banco).GeraBoletosQueFaltam(8), 0);
    novos.ImprimeBoletos(true);
    // No account is passed when remaking, so 237 comes from the slips made before. The numbering
    // still counts three instalments.
    EXPECT_THAT(impressos.texto(), AllOf(Contem("237-2"), Contem("000123 2/3"), Contem("000123 3/3")));
}

TEST_F(Boleto, WhatAChequePaysOrWasPaidIsNotChargedAgain)
{
    GravaConfig("ATIVABANCOPREF", "TRUE");
    const int cheque = LancaTitulo(banco, {.valor = 40_rs, .docto = "CH-000077", .processo = 8});
    const int parcela = LancaTitulo(banco, {.valor = 60_rs, .processo = 8});
    EXPECT_TRUE(boletos.GeraBoletosProcesso(0, 8));
    EXPECT_FALSE(tBoletos(banco).GeraBoletoReceber(cheque));
    // Only receivable 2 has a slip; the cheque, receivable 1, is refused both through the sale and
    // on its own.
    EXPECT_THAT(registros(), ElementsAre("2|1|12345670000000001|A"));

    banco.ExecutaSQL("UPDATE receber SET posicao = 'PG', valorab = 0 WHERE codigo = $1", {parcela});
    // With the instalment paid there is nothing left to charge, and its old slip can no longer be
    // reprinted.
    EXPECT_FALSE(boletos.GeraBoletosProcesso(0, 8));
    boletos.ReimprimeBoleto("12345670000000001", 1);
    EXPECT_TRUE(operador.viu("já foi quitado"));
    EXPECT_THAT(impressos.registros, IsEmpty());
}

TEST_F(Boleto, AnAccountThatCannotCollectIsRefusedAndRegistersNothing)
{
    const int receber = LancaTitulo(banco, {.valor = 10_rs});
    // Leaves account 0 without a default to fall back on, which is what the first refusal needs.
    banco.ExecutaSQL("UPDATE filiais SET bancobol = 0");
    const std::pair<int, QString> recusas[] = {{0, "não informada"},
                                               {55, "55 não encontrada"},
                                               {abreConta("999", "1"), "banco 999"},
                                               {abreConta("237", "123"), "Carteira"}};
    for (const auto& recusa : recusas)
        EXPECT_THAT(falhaDe([&] { boletos.GeraBoleto(recusa.first, receber, false); }), Contem(recusa.second));
    // Called without an account, the failure is told by the return value and not by an exception.
    EXPECT_FALSE(boletos.GeraBoletoReceber(receber));
    EXPECT_THAT(registros(), IsEmpty());
}

TEST_F(Boleto, TwoTillsNeverDrawTheSameNumber)
{
    GravaConfig("ATIVABANCOPREF", "TRUE");
    const int conta = abreConta("237", "09");
    banco.ExecutaSQL("UPDATE cliente SET at_banco = $1", {conta});
    // The numbers are text, and as text '9' comes after '15'. The next one must be 16, from the
    // greatest value, and the cancelled 15 still counts as used.
    banco.ExecutaSQL(
        "INSERT INTO recbo (codrec, banco, nossonum, posicao) VALUES (0, $1, '15', 'C'), (0, $1, '9', 'A')", {conta});
    const int primeiro = LancaTitulo(banco, {.valor = 10_rs});
    const int segundo = LancaTitulo(banco, {.valor = 10_rs});

    Banco outroCaixa(endereco);
    // The other till has drawn 16 and not yet committed, so the second till must wait for it;
    // reading past it would give 16 twice.
    Transacao transacao(outroCaixa);
    tBoletos(outroCaixa).GeraBoletoReceber(primeiro);
    // The commit has to come from another thread because this one is held in GeraBoletoReceber.
    // Declared after the transaction, the thread is joined before the transaction is destroyed.
    std::jthread confirmaDepois([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        transacao.confirma();
    });
    boletos.GeraBoletoReceber(segundo);
    EXPECT_THAT(linhas("SELECT nossonum FROM recbo WHERE codrec > 0 ORDER BY codrec"), ElementsAre("16", "17"));
}

} // namespace
