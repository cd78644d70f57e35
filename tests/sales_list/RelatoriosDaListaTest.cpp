/*
 * Prints the sales reports and checks the text captured in impressos and, for the XML export, the
 * CSV file as well. Most figures come from the sale that gravaVenda writes: 2 x 10 + 30 = 50 of
 * goods, 5 of discount, 45 charged. Tests that need other figures change the rows with SQL before
 * they print.
 */
#include "sales_list/RelatoriosDaLista.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "sales_list/support/TesteComVendas.h"

class RelatoriosDaLista : public TesteComVendas {
protected:
    QString impresso() const { return impressos.texto().simplified(); }
};

TEST_F(RelatoriosDaLista, TheAnalyticListingCountsEachSaleOnce)
{
    gravaVenda(1);
    gravaVenda(2);
    gravaVenda(3);
    banco.ExecutaSQL("UPDATE venda SET cancelado = data WHERE codigo = 3");
    RelatAnaliticoDeVendas(banco, deHoje(), "Listagem Analítica");
    // The cancelled sale is listed like the others but totalled apart: 2 x 50 = 100, less 10, is
    // 90.
    EXPECT_EQ(impresso().count("Total da venda -5,00 45,00"), 3);
    EXPECT_THAT(impresso(),
                Contem("2 Registro(s) -10,00 90,00 Cancelados: 1 Registro(s) -5,00 45,00 "
                       "Total de Itens: 100,00 Desc./Acrés.: -10,00 Total: 90,00"));
}

TEST_F(RelatoriosDaLista, CostsShareTheSalesDiscountEvenWhenNothingWasCharged)
{
    gravaVenda(1);
    banco.ExecutaSQL("UPDATE razaloja SET custo = 8");
    RelatCustosDaVenda(banco, 1);
    EXPECT_THAT(impresso(), Contem("Número: 501 "));
    // The discount of 5 on 50 is 10%, so the line of 20 bears 2. Its 18 less a cost of 2 x 8 = 16
    // leaves 2, which is 11,11% of 18 and 12,50% of 16.
    EXPECT_THAT(impresso(), Contem("2,000 10,00 -2,00 18,00 16,00 2,00 11,11 12,50"));
    EXPECT_THAT(impresso(), Contem("1,000 30,00 -3,00 27,00 8,00 19,00 70,37 237,50"));

    // With goods worth 0 there is no total to share the discount by, and the loss is the whole
    // cost.
    banco.executaRoteiro("UPDATE razaloja SET unitario = 0; UPDATE venda SET valor = 0, descacres = 0, nfce_num = 71");
    RelatCustosDaVenda(banco, 1);
    EXPECT_THAT(impresso(), Contem("Número: 71 "));
    EXPECT_THAT(impresso(), Contem("1,000 0,00 0,00 0,00 8,00 -8,00"));
}

TEST_F(RelatoriosDaLista, ThePaymentBookHasOnlyTheSalesOpenInstalments)
{
    gravaVenda(1);
    banco.ExecutaSQL(
        "INSERT INTO receber (codigo, docto, resp, processo, fprocesso, posicao) VALUES "
        "(901, 'CH-1', 1, 1, NULL, 'AB'), (902, 'VE-1', 1, 1, NULL, 'PG'), (903, 'RE-1', 1, 1, 'F', 'AB')");
    // 901 and 903 are open but do not count for the book, and 902 is paid, so there is nothing to
    // print.
    EXPECT_THAT(falhaDe([&] { ImprimeCarneDaVenda(banco, 1); }), Contem("Registro de débito"));
    banco.ExecutaSQL(
        "UPDATE receber SET posicao = 'AB', valor = 30, valorab = 22.5, vencto = current_date WHERE codigo = 902");
    ImprimeCarneDaVenda(banco, 1);
    EXPECT_THAT(impresso(), Contem("22,50"));
}

TEST_F(RelatoriosDaLista, TheCsvHasTheFilesWithAKeyAndTheListingTheNotesWithoutAFile)
{
    const auto chave = [](int numero) {
        // arg() reads %11 as one marker, so 12345678 remains after it: 25 + 9 + 8 + 2 makes the 44
        // digits of a key.
        return QString("3526121122233300018165001%1112345678").arg(numero, 9, 10, QChar('0')) + "90";
    };
    for (const int venda : {1, 2}) {
        gravaVenda(venda, venda);
        banco.insere("eventos_nfce", {{"codvnd", venda}, {"chave", chave(venda)}, {"cstat", "100"}});
    }
    CriaPasta(pasta + "xmlsUtil");
    GravaLinhas(pasta + "xmlsUtil/" + chave(1) + "-nfce.xml", {});
    GravaLinhas(pasta + "xmlsUtil/lote123.xml", {});

    GeraCsvDeXmls(banco, Hoje(), Hoje());
    // The files are empty, so series and number come from the key in the name; a name without a
    // key is passed over.
    EXPECT_EQ(LeLinhas(pasta + "csvxmls.csv"), QStringList{chave(1) + ";001;000000001"});
    EXPECT_THAT(impresso(), testing::AllOf(Contem(chave(2)), testing::Not(Contem(chave(1)))));
}
