/*
 * Checks how goods of an invoiced sale get back into stock when two routes may bring the same
 * ones: a return or cancellation of the sale, and an internal movement linked to its NF-e. The
 * helpers share NF-e 902: `vende` ties sales to it, `devolve` takes goods back by sale 70, and
 * `finaliza` saves a movement after looking for goods of it that are back already. A test sells
 * first, then takes back and finalises in the order it is about. It compares balances along the
 * way, so that goods that enter twice, or not at all, show as a wrong figure.
 */
#include "core/Configuracao.h"
#include "movements/support/TesteComMovInterna.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "sales/MercadoriaDeVolta.h"

using testing::ElementsAre;

namespace {

/// A sale whose NF-e is authorised, and goods of it that come back.
class RetornoDeVenda : public TesteComMovInterna {
protected:
    static constexpr int nota = 902;

    RetornoDeVenda()
    {
        banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit) VALUES (902, 57, 'F', 'A')");
    }

    void vende(const QList<LancamentoEstoque>& itens, int venda = 70)
    {
        banco.ExecutaSQL("INSERT INTO venda (codigo, codoff, resp, codfil) VALUES ($1, $1, 1, 1)", {venda});
        banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, $2, 'V')", {nota, venda});
        for (LancamentoEstoque item : itens) {
            banco.ExecutaSQL("INSERT INTO fc_nfi (codigo, codprod, quant) VALUES ($1, $2, $3)",
                             {nota, item.codigo, item.quant});
            // The invoice line above needs the positive quantity, so the copy is changed only
            // after it: from here on it is an exit of that sale, with the sign turned.
            item.movto = MovtoEstoque::venda;
            item.docto = QString::number(venda);
            item.quant = -item.quant;
            est_LancaEstoque(banco, item);
        }
    }

    /// At the till, or as the order is closed.
    void devolve(const ItemDevolvido& item)
    {
        // The sale is fixed at 70, so a test with a second sale returns only goods of the first.
        // The refund is the total of what is registered, which is why registering comes before it.
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, 70);
        RegistraItemDevolucao(devolucao, item);
        FinalizaDevolucao(banco, devolucao, {.dinheiro = TotalItensDevolucao(devolucao)});
    }

    /// F7 of a movement that names the NF-e. It asks about nothing but those goods, and adds them only with that
    /// answer.
    int finaliza(MovInterna movimento, const QString& jaVoltou = {}, bool outraVez = false)
    {
        // The order matters: the link tells JaVoltouComAVenda which sales to look at, the
        // operator's answer must wait before the question is put, and GravaMovInterna reads the
        // result from `jaVoltou`. All of it happens on a copy, so the caller's movement stays as
        // it was.
        movimento.referencias.vinculado = nota;
        if (!jaVoltou.isEmpty())
            operador.responde("já voltou ao estoque com o pedido ou a venda da nota:\n   " + jaVoltou, outraVez);
        movimento.jaVoltou = JaVoltouComAVenda(banco, movimento);
        return GravaMovInterna(banco, movimento);
    }

    MovInterna entrada(const ItensMovInterna& itens, const char* status = "F")
    {
        return novo({{"movto", "E"}, {"status", status}}, itens);
    }

    /// The movement that did, or 0.
    int trouxe(int venda, const QList<ProdutoNaGrade>& produtos = {})
    {
        const auto documento = DocumentoQueTrouxe(banco, venda, produtos);
        return documento ? documento->nome.section(u' ', -1).toInt() : 0;
    }

    // Reverses the first line that the saved movement still has. A reversed line leaves `itens`,
    // so repeated calls work through the movement.
    void estorna(int numero) { EstornaItemMovInterna(banco, salvo(numero), salvo(numero).itens.first().chave); }

    const QString azeite = "2.AZEITE DE OLIVA BOM SABOR 250ML: ";
};

TEST_F(RetornoDeVenda, GoodsThatAreBackWithTheirSaleAreOnlyDocumentedAndLaterOnesEnter)
{
    vende({{.codigo = 2, .quant = 20}});
    devolve({.codProd = 2, .quant = 4});
    EXPECT_EQ(saldo(2), "84|0");

    // The sale left 80 of 100 and the return made them 84. These 4 are posted in and out again, so
    // the movement has its line and the balance does not change. The four are then documented, and
    // the next 2 enter without a question.
    const int documentadas = finaliza(entrada({{.codigo = 2, .quant = 4}}), azeite + "4");
    EXPECT_THAT(razao(documentadas), ElementsAre("MI|2|4|0|L|", "MI|2|-4|0|L|TRANSF"));
    EXPECT_EQ(salvo(documentadas).quantidade(), 4) << "for its NF-e";
    EXPECT_EQ(saldo(2), "84|0");
    finaliza(entrada({{.codigo = 2, .quant = 2}}));
    EXPECT_EQ(saldo(2), "86|0");

    // It was the wrong movement, and is made again, now with a fifth one that the customer has just brought.
    estorna(documentadas);
    EXPECT_EQ(saldo(2), "86|0");
    EXPECT_THAT(listaItensEstornados(banco, documentadas), ElementsAre(testing::Field(&ItemEstornado::quant, 4)));
    // The reversal leaves the four without a document again. Of the 1 + 4 brought here, 4 are back
    // already and one enters: 86 + 1 = 87.
    finaliza(entrada({{.codigo = 2, .quant = 1}, {.codigo = 2, .quant = 4}}), azeite + "4");
    EXPECT_EQ(saldo(2), "87|0");
}

TEST_F(RetornoDeVenda, OnlyTheSizesThatAreBackAreDocumentedWithoutEntering)
{
    GravaConfig({{"Est_GradeCor", "TRUE"}});
    const auto camisetas = [&](int grade, Currency quant) {
        ItensMovInterna itens{{.codigo = 10, .quant = quant, .grade = grade, .cor = 1}};
        NomeiaItens(banco, itens);
        return itens;
    };
    const Sql estoque = "SELECT grade, qtl FROM estqt WHERE codprod = 10 AND cor = 1 AND grade < 3 ORDER BY grade";
    vende({{.codigo = 10, .quant = 5, .grade = 1, .cor = 1}, {.codigo = 10, .quant = 5, .grade = 2, .cor = 1}});
    // The sale had emptied both sizes, so this one piece makes size 1 show 1. It counts as brought
    // for size 1 only.
    const int primeiro = finaliza(entrada(camisetas(1, 1)));
    EXPECT_EQ(trouxe(70, {{10, 1, 1}}), primeiro);
    EXPECT_EQ(trouxe(70, {{10, 2, 1}}), 0);
    devolve({.codProd = 10, .grade = 2, .cor = 1, .quant = 4});
    EXPECT_THAT(linhas(estoque), ElementsAre("1|1", "2|4"));

    finaliza(entrada(camisetas(1, 1)));
    EXPECT_THAT(linhas(estoque), ElementsAre("1|2", "2|4"));
    // Only size 2 came back with the sale, so only its 4 are asked about. The 2 of size 1 enter, 2
    // + 2 = 4, and size 2 stays at 4 until a fifth piece comes.
    finaliza(entrada(camisetas(1, 2) + camisetas(2, 4)), "10.CAMISETA BASICA DE ALGODAO: 4 [M/BRANCO]");
    EXPECT_THAT(linhas(estoque), ElementsAre("1|4", "2|4"));
    finaliza(entrada(camisetas(2, 1)));
    EXPECT_THAT(linhas(estoque), ElementsAre("1|4", "2|5"));
}

TEST_F(RetornoDeVenda, OfTheSalesOfOneNFeACancelledOneIsBackWhole)
{
    vende({{.codigo = 2, .quant = 20}, {.codigo = 1, .quant = 1}});
    vende({{.codigo = 2, .quant = 5}}, 71);
    // Sales 70 and 71 share the NF-e: 100 - 20 - 5 + 20 = 95. Of the 25 brought, the 20 of the
    // cancelled sale are back and the 5 of the other enter.
    CancelaVenda(banco, 70, 0, {});
    EXPECT_EQ(saldo(2), "95|0");
    finaliza(entrada({{.codigo = 2, .quant = 25}}), azeite + "20");
    EXPECT_EQ(saldo(2), "100|0");
}

TEST_F(RetornoDeVenda, AMovementThatCameFirstIsReversedOnceItsNFeStandsAndThenTheSaleTakesTheGoodsBack)
{
    vende({{.codigo = 2, .quant = 20}});
    const int primeiro = finaliza(entrada({{.codigo = 2, .quant = 4}}));
    EXPECT_EQ(trouxe(70, {{2}}), primeiro);
    EXPECT_EQ(trouxe(70, {{1}}), 0);
    vende({{.codigo = 1, .quant = 1}}, 71);
    EXPECT_EQ(trouxe(70), primeiro);
    EXPECT_EQ(trouxe(71), 0) << "those goods were the other sale's";
    // This NF-e is of the movement itself. While it stands, the four remain documented although
    // the movement is reversed, so the two that follow the return enter unasked: 80 + 4 + 2 = 86.
    banco.ExecutaSQL("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit) VALUES (903, 58, 'F', 'A')");
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES (903, $1, 'M')", {primeiro});
    estorna(primeiro);
    EXPECT_EQ(trouxe(70, {{2}}), 0);
    devolve({.codProd = 2, .quant = 4});
    EXPECT_EQ(saldo(2), "84|0");
    finaliza(entrada({{.codigo = 2, .quant = 2}}));
    EXPECT_EQ(saldo(2), "86|0");

    // Without that NF-e nothing documents the four.
    banco.executaRoteiro("UPDATE fc_nf SET posicao = 'C', nfe_sit = 'C' WHERE codigo = 903");
    finaliza(entrada({{.codigo = 2, .quant = 4}}), azeite + "4");
    EXPECT_EQ(saldo(2), "86|0");
}

TEST_F(RetornoDeVenda, APendingMovementKeepsWhatWasAnsweredAndWhatItBroughtItself)
{
    vende({{.codigo = 2, .quant = 20}});
    MovInterna pendente = salvo(finaliza(entrada({{.codigo = 2, .quant = 3}}, "P")));
    devolve({.codProd = 2, .quant = 4});
    EXPECT_EQ(saldo(2), "87|0");
    finaliza(pendente);
    EXPECT_EQ(saldo(2), "87|0") << "its three are others";

    pendente = salvo(pendente.numero);
    // Of these seven, three are the movement's own and four are back with the sale, so No keeps 87
    // however often it is saved. Yes lets the four in, 87 + 4 = 91, and the save after that has
    // nothing left to ask.
    pendente.itens.first().quant = 7;
    for (int vez = 0; vez < 2; ++vez) {
        finaliza(pendente, azeite + "4");
        EXPECT_EQ(saldo(2), "87|0");
        pendente = salvo(pendente.numero);
    }
    finaliza(pendente, azeite + "4", true);
    EXPECT_EQ(saldo(2), "91|0");
    finaliza(salvo(pendente.numero));
    EXPECT_EQ(saldo(2), "91|0");
}

TEST_F(RetornoDeVenda, KitsSizesLotsAndPointsOfTheDepositStayAsTheSaleLeftThem)
{
    GravaConfig(
        {{"EST_ESTOQUEDEPOSITO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}, {"Est_GradeCor", "TRUE"}, {"EST_LOTE", "TRUE"}});
    banco.executaRoteiro("INSERT INTO estloc VALUES (3, 'CAMARA', 1)");
    vende({{.codigo = 13, .quant = 5},
           {.codigo = 10, .quant = 5, .grade = 1, .cor = 1},
           {.codigo = 9, .quant = 5, .lote = 2},
           {.codigo = 1, .quant = 5, .tipo = "3"}});
    // Balances by size, colour and lot are listed together with those by stock point, so that a
    // shift between points shows even if the totals agree.
    const Sql balancos = "SELECT codprod, grade, cor, lote, qtl, qtd FROM estqt WHERE codprod IN (1, 9, 10, 11, 13) "
                         "UNION ALL SELECT codprod, codloc, 0, 0, quantd, 0 FROM estlocqt ORDER BY 1, 2, 3, 4, 5";
    // The comparison with 10 gives 1 as size and colour to the product that has them, and 0 to the
    // others.
    for (const int produto : {13, 10, 9, 1})
        devolve({.codProd = produto, .grade = produto == 10, .cor = produto == 10, .quant = 3});
    const QStringList antes = linhas(balancos);

    const ItensMovInterna itens{{.codigo = 13, .quant = 3},
                                {.codigo = 10, .quant = 3, .grade = 1, .cor = 1},
                                {.codigo = 9, .quant = 3, .lote = 2},
                                {.codigo = 1, .quant = 3, .local = 3}};
    const int numero = finaliza(entrada(itens), "1.CAFE TORRADO SERRA AZUL 250G: 3\n   9.IOGURTE");
    EXPECT_EQ(linhas(balancos), antes);
    EXPECT_THAT(salvo(numero).itens, testing::Each(testing::Field(&ItemMovInterna::destino, 0)));
    for (int item = 0; item < 4; ++item)
        estorna(numero);
    EXPECT_EQ(linhas(balancos), antes);
}

} // namespace
