/*
 * Checks price changes applied to a list of products. ListaProdutos reads the products, and
 * AplicaReajuste gets that list with a Reajuste whose filled fields say what to change; the rows,
 * the log and the requests are then compared. The list carries more than codes: it holds the
 * figures the operator saw, and some tests change the database between the reading and the save.
 * The fixture starts with a user who may change costs.
 */
#include "products/precos/Reajuste.h"

#include "core/Configuracao.h"
#include "platform/CampoDeCada.h"
#include "stock/Lancamento.h"
#include "support/ProdutosDaLoja.h"
#include "support/TesteComLoja.h"

#include <thread>

using namespace ProdutosDaLoja;

namespace {

class ReajusteDePrecos : public TesteComLoja {
protected:
    ReajusteDePrecos()
    {
        GravaConfig("EST_ESTOQUEALTERARCUSTOCADASTRO", "TRUE");
        SessaoAtual().usuario.direitos.proibe("nOutDesabCustoProd"); // Listing this one grants it.
    }
    void aplica(const QList<int>& produtos, const Reajuste& reajuste)
    {
        // The list is read right before the change, so tests that use this helper don't meet
        // figures that moved in between.
        AplicaReajuste(banco, ListaProdutos(banco, produtos), reajuste);
    }
    QString valores(int produto)
    {
        return linhas(Sql("SELECT custo, lucro, venda, ultvenda FROM estoque WHERE codigo = $1", {produto}))[0];
    }
};

TEST_F(ReajusteDePrecos, EachFigureChangesOnlyWhenAsked)
{
    // From 8, 60 and 10: -5.55% gives 9.445, stored as 9.45, and 10 becomes ultvenda. A price
    // equal to the current one leaves ultvenda at 9, and falls of 100% or more are ignored. With
    // recalculaVenda the price follows cost and margin: 8 plus 50% is 12, 5 plus 60% is 8.
    const std::pair<Reajuste, const char*> casos[] = {
        {{.percentual = true}, "8|60|10|9"},
        {{.venda = 10}, "8|60|10|9"},
        {{.percentual = true, .custo = 10}, "8.8|60|10|9"},
        {{.percentual = true, .venda = -5.55_rs}, "8|60|9.45|10"},
        {{.percentual = true, .custo = -100, .venda = -150}, "8|60|10|9"},
        {{.custo = 7, .venda = 11}, "7|60|11|10"},
        {{.lucro = 50, .recalculaVenda = true}, "8|50|12|10"},
        {{.custo = 5, .recalculaVenda = true}, "5|60|8|10"},
    };
    for (const auto& [reajuste, esperado] : casos) {
        banco.ExecutaSQL("UPDATE estoque SET custo = 8, lucro = 60, venda = 10, ultvenda = 9 WHERE codigo = 1");
        aplica({cafe}, reajuste);
        EXPECT_EQ(valores(cafe), esperado);
    }
}

TEST_F(ReajusteDePrecos, ARiseBelowACentIsNamed)
{
    banco.executaRoteiro(
        "UPDATE estoque SET venda = 0.08 WHERE codigo = 1; UPDATE estoque SET venda = 0 WHERE codigo = 3");
    const QList<ProdutoListado> produtos = ListaProdutos(banco, {1, 2, 3});
    const auto semMudanca = [&](const Reajuste& reajuste) {
        return CampoDeCada(ComPrecoDemaisBaixo(produtos, reajuste), &ProdutoListado::codigo);
    };
    // 0.08 plus 4% is 0.0832, still 0.08 in cents; plus 10% it is 0.088, so 0.09. Product 3 has no
    // price to raise and isn't named, nor is a product whose fixed new price equals the current
    // one.
    EXPECT_EQ(semMudanca({.percentual = true, .venda = 4}), QList{1});
    EXPECT_EQ(semMudanca({.percentual = true, .venda = 10}), QList<int>());
    EXPECT_EQ(semMudanca({.percentual = true, .custo = 4}), QList<int>());
    EXPECT_EQ(semMudanca({.venda = 0.08_rs}), QList<int>());
}

TEST_F(ReajusteDePrecos, AMarginAloneSaysThatItChangesNoPrice)
{
    for (const auto& [reajuste, esperado] : {std::pair<Reajuste, const char*>{{.lucro = 40}, "40%, sem mudar a venda"},
                                             {{.lucro = 40, .recalculaVenda = true}, "40%, venda pela margem de lucro"},
                                             {{.venda = 9, .lucro = 40}, "venda a R$ 9,00, margem de lucro 40%"}})
        EXPECT_TRUE(DescreveReajuste(reajuste).join(", ").endsWith(esperado)) << esperado;
}

TEST_F(ReajusteDePrecos, CostsAndMarginsAreForThoseWhoMayChangeThem)
{
    // This right works the other way round: libera takes away what the constructor's proibe gave,
    // so costs are refused here. A change of price alone needs neither right.
    SessaoAtual().usuario.direitos.libera("nOutDesabCustoProd");
    SessaoAtual().usuario.direitos.proibe("nEstAlterarMargemLucro");
    EXPECT_THAT(falhaDe([&] { aplica({cafe}, {.custo = 7}); }), Contem("alterar o custo"));
    EXPECT_THAT(falhaDe([&] { aplica({cafe}, {.lucro = 7}); }), Contem("alterar a margem"));
    EXPECT_NO_THROW(aplica({cafe}, {.venda = 11}));
}

TEST_F(ReajusteDePrecos, TheCestGoesOnlyToProductsUnderSubstitutionAfterTheChange)
{
    const auto cests = [&] { return linhas("SELECT codcest FROM estoque WHERE codigo IN (1, 3) ORDER BY codigo"); };
    aplica({cafe, cerveja}, {.cest = "1111111"});
    EXPECT_EQ(cests(), (QStringList{"", "1111111"}));
    // What counts is the taxation after the change: coffee becomes F in the same call and gets the
    // CEST, while beer becomes T and keeps its old CEST, neither given the new one nor emptied.
    aplica({cafe}, {.icmsSai = "F", .cest = "2222222"});
    aplica({cerveja},
           {.icmsSai = "T", .cest = "2222222", .similar = 4, .linha = 2, .inativa = true, .cestaBasica = true});
    EXPECT_EQ(cests(), (QStringList{"2222222", "1111111"}));
    EXPECT_EQ(linhas("SELECT \"similar\", linha, situacao, cesta_basica FROM estoque WHERE codigo = 3")[0], "4|2|I|1");
    EXPECT_EQ(linhas("SELECT pk, campo, vant, vatu FROM logcad ORDER BY id"),
              (QStringList{"3|codcest|0302100|1111111", "1|ICMS_SAI|T|F", "1|codcest||2222222", "3|ICMS_SAI|F|T",
                           "3|similar||4", "3|situacao|A|I"}));
}

TEST_F(ReajusteDePrecos, ARequestOrAFailureChangesNoProduct)
{
    const Sql tudo = "SELECT e::text FROM estoque e ORDER BY codigo";
    const QStringList antes = linhas(tudo);
    aplica({cerveja}, {.percentual = true, .venda = 10, .lucro = 40, .inativa = true, .comoSolicitacao = true});
    // A request stores the price already worked out, 30 plus 10%, in a row without a field name;
    // margin and status go by name.
    EXPECT_EQ(linhas("SELECT flagop, valor, concat(campo, '=', valorcampo) FROM estarq ORDER BY 1, 3"),
              (QStringList{"O|0|lucro=40.0000", "O|0|situacao=I", "V|33|="}));

    // Water costs 3, so the constraint can be added, and its rise to 3.3 breaks it. The failure
    // must undo the coffee, the beer and the log as well.
    banco.ExecutaSQL("ALTER TABLE estoque ADD CHECK (codigo <> 12 OR venda = 3)");
    EXPECT_THAT(falhaDe([&] {
                    aplica({cafe, cerveja, agua}, {.percentual = true, .venda = 10, .lucro = 40});
                }),
                Contem("Falha no processamento da transação atual."));
    EXPECT_EQ(linhas(tudo), antes);
    EXPECT_EQ(linhas("SELECT 1 FROM logcad"), QStringList());
}

TEST_F(ReajusteDePrecos, AStoresPriceIsComparedWithItsOwn)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL')");
    const Sql nasLojas = "SELECT e.venda, e.ultvenda, e.icms_sai FROM filiais f, function_estoque_auxiliar(f.codigo) e "
                         "WHERE e.codigo = 1 ORDER BY f.codigo";
    aplica({cafe}, {.venda = 12, .icmsSai = "T"});
    EXPECT_EQ(linhas(nasLojas), (QStringList{"12|10|T", "10|0|T"}));
    // Store 2 still sells at 10. If its new 12 were compared with store 1's price, which is 12 by
    // now, nothing would seem to change.
    SessaoAtual().filial.codigo = 2;
    EXPECT_EQ(ListaProdutos(banco, {cafe})[0].venda, 10);
    aplica({cafe}, {.venda = 12, .icmsSai = "I"});
    EXPECT_EQ(linhas(nasLojas), (QStringList{"12|10|T", "12|10|I"}));
}

TEST_F(ReajusteDePrecos, WhatAColleagueHasChangedSinceTheListWasReadIsNotPutBack)
{
    const Reajuste maisCinco{.percentual = true, .venda = 5}, peloCusto{.recalculaVenda = true},
        maisCusto{.percentual = true, .custo = 5};
    // The figures compared are those the change relies on: a new price stops a rise in price, a
    // new cost doesn't. 10.5 passes because it is what 5% on the listed 10 gives. Water is in the
    // list so that something changes in the cases that pass; in the refused ones it shows that the
    // rest of the list is left alone too.
    const struct {
        QString mudanca;
        Reajuste reajuste;
        QString aviso;
    } casos[] = {
        {"venda = 15", maisCinco,
         "O preço de CAFE TORRADO SERRA AZUL 250G mudou de 10,00 para 15,00 depois da pesquisa."},
        {"venda = 10.5", maisCinco, ""},
        {"custo = 12, lucro = 70", maisCinco, ""},
        {"custo = 12", maisCusto, "O custo de CAFE TORRADO SERRA AZUL 250G mudou de 8,00 para 12,00"},
        {"custo = 12", peloCusto, "O custo de"},
        {"lucro = 70", peloCusto, "A margem de lucro de"},
    };
    for (const auto& [mudanca, reajuste, aviso] : casos) {
        SCOPED_TRACE(mudanca.toStdString());
        banco.ExecutaSQL("UPDATE estoque SET custo = 8, lucro = 60, venda = 10, ultvenda = 9 WHERE codigo = 1");
        const QList<ProdutoListado> listados = ListaProdutos(banco, {cafe, agua});
        banco.executaRoteiro(QString("UPDATE estoque SET %1 WHERE codigo = 1").arg(mudanca));
        const QStringList antes = linhas("SELECT custo, lucro, venda FROM estoque ORDER BY codigo");
        const auto aplicaOsListados = [&] { AplicaReajuste(banco, listados, reajuste); };
        if (aviso.isEmpty())
            EXPECT_NO_THROW(aplicaOsListados());
        else
            EXPECT_THAT(falhaDe(aplicaOsListados), Contem(aviso));
        EXPECT_EQ(linhas("SELECT custo, lucro, venda FROM estoque ORDER BY codigo") == antes, !aviso.isEmpty());
    }

    const QList<ProdutoListado> acabados = ListaProdutos(banco, {pao});
    // Product 15 goes into the bread, so its new cost makes the listed composition out of date,
    // though the bread's own row hasn't changed.
    banco.ExecutaSQL("UPDATE estoque SET custo = custo + 1 WHERE codigo = 15");
    EXPECT_THAT(falhaDe([&] { ReajustaAcabados(banco, acabados); }), Contem("O custo da composição de PAO FRANCES KG"));
}

TEST_F(ReajusteDePrecos, AFinishedProductWhoseMaterialsCostNothingIsRefused)
{
    banco.ExecutaSQL("UPDATE estoque SET custo = 0 WHERE codigo = 15");
    EXPECT_THAT(ReajustaAcabados(banco, ListaProdutos(banco, {pao})).linhas.last(), Contem("14 produto não alterado"));
    EXPECT_EQ(valores(pao), "10.56|60|16.9|0");
}

TEST_F(ReajusteDePrecos, TwoWorkstationsRaiseAPriceOnceAndNeverDeadlockWithATill)
{
    // The list is read once, so the twenty applications all start from 30 and must end at 33 with
    // a single log row. Its order differs from the till's: locks taken in the order given could
    // leave the two waiting for each other.
    const QList<ProdutoListado> listados = ListaProdutos(banco, {cesta, agua, chocolate, cerveja, cafe});
    const auto reajusta = [&] {
        Banco conexao(endereco);
        for (int vez = 0; vez < 10; ++vez)
            AplicaReajuste(conexao, listados, {.percentual = true, .venda = 10, .lucro = 50});
    };
    const auto exporta = [&] {
        Banco conexao(endereco);
        const QList<int> vendidos{cafe, cesta, cerveja, agua};
        for (int venda = 0; venda < 20; ++venda) {
            Transacao transacao(conexao);
            est_TravaProdutos(conexao, vendidos);
            for (const int produto : vendidos)
                est_LancaEstoque(conexao, {.codigo = produto, .movto = "VE", .quant = -1});
            transacao.confirma();
        }
    };
    {
        // A jthread joins when the block ends, so the figures below are read after the three have
        // finished. The checks sit inside the threads because an exception leaving one would end
        // the whole program.
        const std::jthread uma([&] { EXPECT_NO_THROW(reajusta()); });
        const std::jthread outra([&] { EXPECT_NO_THROW(reajusta()); });
        const std::jthread caixa([&] { EXPECT_NO_THROW(exporta()); });
    }
    EXPECT_EQ(valores(cerveja), "18.75|50|33|30");
    EXPECT_EQ(linhas("SELECT vant, vatu FROM logcad WHERE pk = 3 AND campo = 'VENDA'"), QStringList{"30,00|33,00"});
}

} // namespace
