/*
 * Exercises the life of a DAV against a real database: saving, reloading, repricing, stock
 * shortages, printing, deliveries and cost reporting. Tests usually build a document in memory,
 * save it, and then read the tables back as rows joined with "|", so the expectations pin what is
 * stored and not just what the objects hold. Operator dialogs and printed pages are captured by
 * the fixture, so an answer has to be queued before the call that asks for it. Several tests
 * change rows directly through SQL to put a saved document in a state that the in-memory copy does
 * not know about.
 */
#include "sales/dav/Dav.h"

#include "core/Configuracao.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/TelasDeVendas.h"
#include "sales/TrocaDePlano.h"
#include "sales/dav/EmissaoDav.h"
#include "sales/dav/Entrega.h"
#include "sales/dav/LancamentoDav.h"
#include "sales/dav/ListaDeDavs.h"
#include "sales/dav/RelatoriosDeDavs.h"
#include "sales/support/TesteDeVendas.h"
#include "stock/FiltroDeProdutos.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::Not;

class Dav : public TesteDeVendas {
protected:
    // Returns the document after saving, so callers can use the codigo and codOff that
    // vnd_GravaDav filled in through its reference parameter.
    tve_Venda gravado(const QList<NovoItem>& itens = {ItemDe(1, 2, 10)})
    {
        tve_Venda dav = documento("DAV", itens);
        vnd_GravaDav(banco, dav);
        return dav;
    }
};

TEST_F(Dav, ComesBackWithItsPackageTotalAndEmployees)
{
    NovoItem caixa = ItemDe(8, 3, 10);
    // Three packages of 12 are stored as 36 units. The unit price 10 / 12 rounds to 0.83, and 36 x
    // 0.83 = 29.88, so the missing 0.12 goes to descacres to keep the line at 30.
    caixa.fator = 12;
    NovoItem parafusos = ItemDe(9, 1, 7.45_rs);
    // 7.45 / 500 = 0.0149 needs four decimals. Rounded to cents it would be 0.01 and the line
    // would be far off; with four it multiplies back to exactly 7.45 and needs no adjustment.
    parafusos.fator = 500;
    tve_Venda dav = documento("DAV", {caixa, ItemDe(16, 1, 15), parafusos});
    dav.itens[1].funcionarios = {{.funario = 1, .fracao = "1/2"}, {.funario = 2, .funario2 = 3}};
    vnd_GravaDav(banco, dav);
    // Set behind the document's back, so the load and second save below prove that nvenda survives
    // a round trip, and that saving again neither repeats lines nor shifts the package rounding.
    banco.ExecutaSQL("UPDATE davpre SET nvenda = 9");
    dav = vnd_CarregaDavPre(banco, dav.codigo);
    vnd_GravaDav(banco, dav);

    EXPECT_THAT(linhas("SELECT quant, unitario, descacres FROM davpre_i ORDER BY seq"),
                ElementsAre("36|0.83|0.12", "1|15|0", "500|0.0149|0"));
    EXPECT_THAT(linhas("SELECT codoff, total, nvenda FROM davpre"), ElementsAre("1|52.45|9"));
    dav = vnd_CarregaDavPre(banco, dav.codigo);
    ASSERT_EQ(dav.itens.size(), 3);
    ASSERT_EQ(dav.itens[1].funcionarios.size(), 2);
    EXPECT_EQ(dav.itens[1].funcionarios[1].nFun2, "DIEGO TAVARES");
}

TEST_F(Dav, ASavedPackageIsRepricedAsOneWhateverTheSearchFilter)
{
    GravaConfig({{"AtTabPreco", "TRUE"}, {"EstEmbalagemPorItem", "TRUE"}});
    banco.ExecutaSQL("UPDATE estoque SET venda = 4.01 WHERE codigo = 8");
    tve_Venda dav = documento("DAV", {});
    vnd_CarregaPlano(banco, dav, 1);
    // Two packages of 12 at 43.31 each: the line must come back as 24 units with the total still 2
    // x 43.31 = 86.62.
    IncluiItemNoDav(banco, dav, *est_PesquisaProduto(banco, {.texto = "17899900000087"}),
                    {.quant = 2, .unitario = 43.31_rs, .precoCad = 43.31_rs});
    vnd_TotalizaVenda(dav);
    vnd_GravaDav(banco, dav);
    dav = vnd_CarregaDavPre(banco, dav.codigo);
    EXPECT_EQ(std::tuple(dav.itens[0].quant, dav.total), std::tuple(24, 86.62_rs));

    // Leaves a subgroup filter in the search memory, which is shared state. Repricing has to find
    // the product by its package barcode even when the operator's last search was narrowed.
    MemoriaDaPesquisaAtual().filtro = {.tipo = FiltroDeProdutos::Tipo::Subgrupo, .codigo = 10};
    RegistraTela<TelaEscolhePlano>([](const auto&) { return 4; });
    operador.responde("Confirma alteração do plano", true);
    vnd_AlteraPlano(banco, dav, false);
    // The filter outlives the document, so it is cleared here before anything else searches for
    // products.
    est_DesativaFiltroPesquisa();
    EXPECT_EQ(std::tuple(dav.itens[0].quant, dav.itens[0].unitario, dav.total), std::tuple(24, 3.97_rs, 95.26_rs));
    vnd_GravaDav(banco, dav);
    // The new package price is 47.63, so the line is worth 95.26. Per unit that is 47.63 / 12 =
    // 3.97 rounded, and 24 x 3.97 = 95.28, which leaves -0.02 in descacres.
    EXPECT_THAT(linhas("SELECT quant, unitario, descacres, eanemb, fatorean, precoean FROM davpre_i"),
                ElementsAre("24|3.97|-0.02|17899900000087|12|47.63"));
}

TEST_F(Dav, WhatMayNotBeSavedIsRefusedAndTakesNoNumber)
{
    // Prepares what the cases run into: an inactive employee, a customer with a title 90 days
    // overdue, an open PRE holding comanda 4, and a finished DAV.
    banco.executaRoteiro(R"(
        UPDATE at_funario SET inativo = '1' WHERE codigo = 3;
        INSERT INTO receber (codigo, resp, vencto, valor, valorab) VALUES (900, 2, current_date - 90, 5, 5);
        INSERT INTO davpre (codigo, codoff, operacao, comanda, codfil, posicao)
        VALUES (50, 7, 'PRE', 4, 1, 'A'), (51, 8, 'DAV', 0, 1, 'F'))");
    // Each case pairs a fragment of the expected refusal with the one change that provokes it on
    // an otherwise valid document.
    const std::pair<const char*, std::function<void(tve_Venda&)>> casos[] = {
        {"Verificação do Cadastro", [](tve_Venda& v) { v.plano.modalidade = "P", v.pessoa.codigo = 3; }},
        {"Posição Financeira", [](tve_Venda& v) { v.plano.modalidade = "P", v.pessoa.codigo = 2; }},
        {"a Condição à vista", [](tve_Venda& v) { v.plano = {}, v.condicao = "P", v.pessoa.codigo = 3; }},
        {"Item não encontrado", [](tve_Venda& v) { v.itens.clear(); }},
        {"validade", [](tve_Venda& v) { v.davOp.dtValid = true, v.dtValid = v.data.date().addDays(-1); }},
        {"registro nº 7", [](tve_Venda& v) { v.operacao = "PRE", v.comanda = 4; }},
        {"CPF/CNPJ", [](tve_Venda& v) { v.pessoa = {}; }},
        {"Vendedor Inativo", [](tve_Venda& v) { v.vendor.codigo = 3; }},
        {"já Finalizado", [](tve_Venda& v) { v.codigo = 51; }},
        {"somente para DAV Emitido", [](tve_Venda& v) { v.davReplicado = 51; }},
    };
    for (const auto& [recusa, altera] : casos) {
        tve_Venda dav = documento("DAV", {ItemDe(1, 1, 10)});
        altera(dav);
        EXPECT_THAT(falhaDe([&] { vnd_GravaDav(banco, dav); }), Contem(recusa));
        EXPECT_EQ(dav.codOff, 0);
    }
    EXPECT_THAT(falhaDe([&] { vnd_CancelaDav(banco, 51, 1); }), Contem("apenas para DAV"));
    // Ten refusals came before, yet the first good save gets number 1, so none of them used one
    // up. The rows inserted above with 7 and 8 do not push the numbering either.
    EXPECT_EQ(gravado().codOff, 1);
}

TEST_F(Dav, OneFinishedWhileBeingEditedIsNeverReopened)
{
    GravaConfig("AtivaSeTempoTamanho", "TRUE");
    tve_Venda dav = gravado();
    banco.ExecutaSQL("UPDATE davpre SET posicao = 'F'");
    // The copy in memory was saved while still open, so the refusal must come from the position
    // stored in the database.
    EXPECT_THAT(falhaDe([&] { vnd_GravaDav(banco, dav); }), Contem("já Finalizado"));
    // Once reloaded, the copy knows it is finished; saving it is accepted and must leave the
    // position at F.
    dav = vnd_CarregaDavPre(banco, dav.codigo);
    vnd_GravaDav(banco, dav);
    EXPECT_THAT(linhas("SELECT posicao FROM davpre"), ElementsAre("F"));
}

TEST_F(Dav, ItsOperationSaysWhatBecomesOfAnItemShortOfStock)
{
    tve_Venda dav = documento("DAV", {});
    // All calls add to the same document, so the stock already taken by earlier lines counts
    // against the later ones. The result is a copy of the line at the index IncluiItemNoDav
    // returned.
    const auto inclui = [&](TratEstoque tratamento, const char* tipo = "00", int quant = 2) {
        dav.davOp.tratEstoque = tratamento;
        const b_CheckCadEstoque produto{
            .codigo = 8, .nome = "GUARANA", .un = "CX", .tipo = tipo, .qtl = 20, .fatorEan = 12};
        return dav.itens.value(IncluiItemNoDav(banco, dav, produto, {.quant = quant, .unitario = 40, .precoCad = 40}));
    };
    // One package takes 12 of the 20 in stock. A second would fit alone, but 12 + 12 = 24 exceeds
    // 20, so the next call is refused.
    EXPECT_EQ(inclui(TratEstoque::Recusa, "00", 1).total, 40_rs);
    EXPECT_THAT(falhaDe([&] { inclui(TratEstoque::Recusa, "00", 1); }), Contem("indisponível"));
    EXPECT_THAT(falhaDe([&] { inclui(TratEstoque::Recusa); }), Contem("indisponível"));
    // Tipo 09 is accepted under the same Recusa treatment, however short the stock is.
    EXPECT_EQ(inclui(TratEstoque::Recusa, "09").total, 80_rs);
    operador.liberara("indisponível", 1);
    // The shortage is let through by employee 1, whose code stays on the line as the record of the
    // release.
    EXPECT_EQ(inclui(TratEstoque::Supervisor).codSup, 1);
    EXPECT_TRUE(inclui(TratEstoque::Marca).semEstoque);
}

TEST_F(Dav, AReleasedShortageIsAskedAboutAgainInAReplica)
{
    tve_Venda dav = documento("DAV", {ItemDe(2, 9999, 20)});
    // A release on the line silences the shortage check for this document, but it must not be
    // carried into a replica, which is a new commitment of stock.
    dav.itens[0].codSup = 1;
    EXPECT_TRUE(ItensSemEstoque(banco, dav).linhas().isEmpty());
    tve_Venda replica = ReplicaDoDav(banco, dav);
    EXPECT_EQ(ItensSemEstoque(banco, replica).linhas().size(), 1);
}

TEST_F(Dav, IsIssuedOnlyOnceSomethingWasPrinted)
{
    // Forty lines are enough to spill onto a second page, which the page size check at the end
    // depends on.
    const int dav = gravado(QList<NovoItem>(40, ItemDe(1, 1, 10))).codigo;
    operador.escolhera("DAV nº 0000000001", OpcaoEscolhida{0});
    // None of the next three attempts yields paper: the operator's answer at the first prompt,
    // then no custom layout registered, then a layout that cannot be run. The position must
    // therefore stay at A.
    ImprimirDav(banco, dav, {});
    GravaConfig("OpPrintDav", "4");
    ImprimirDav(banco, dav, {});
    EXPECT_TRUE(operador.viu("emissão personalizada"));
    banco.ExecutaSQL("INSERT INTO etiq_cad (codigo, tabela) VALUES (90, 'D')");
    EXPECT_THAT(falhaDe([&] { ImprimirDav(banco, dav, {}); }), Contem("Indisponivel"));
    EXPECT_THAT(linhas("SELECT posicao FROM davpre"), ElementsAre("A"));

    GravaConfig("OpPrintDav", "3");
    ImprimirDav(banco, dav, {.visualizar = false, .vias = 2});
    EXPECT_THAT(linhas("SELECT posicao FROM davpre"), ElementsAre("E"));
    EXPECT_EQ(impressos.registros.last().destino->copias, 2);
    ASSERT_GT(impressos.ultimo().paginas.size(), 1);
    // Checks the second page, since a size applied to the first one alone would go unnoticed. 148
    // x 210 mm is A5.
    EXPECT_EQ(impressos.ultimo().paginas[1].tamanho, QSizeF(148, 210));
    EXPECT_THAT(impressos.texto(), Contem("RUA DAS ACACIAS, 120 - JARDIM PAULISTA"));
}

TEST_F(Dav, ItsPaperNamesTheVehicleAndWhatTheTillWillAdd)
{
    GravaConfig({{"OpPrintDav", "2"}, {"Servico", "TRUE"}, {"ServCtrl", "1"}});
    banco.ExecutaSQL("INSERT INTO itemse (codigo, modelo, placa) VALUES (5, 'SEDAN', 'ABC-1D23')");
    const int dav = gravado({ItemDe(1, 10, 10)}).codigo;
    // Prints again on each call, so every expectation sees the paper for the current rows and
    // configuration.
    const auto impresso = [&] {
        ImprimirDav(banco, dav, {});
        return impressos.texto();
    };
    EXPECT_THAT(impresso(), AllOf(Not(Contem("VEÍCULO")), Not(Contem("serviço"))));

    banco.ExecutaSQL("UPDATE davpre SET itemse = 5");
    GravaConfig("PdvAcresAuto", "10");
    // Ten units at 10 make 100, and the 10% in PdvAcresAuto brings the printed figure to 110,00.
    EXPECT_THAT(impresso(),
                AllOf(Contem("\nVEÍCULO: ABC-1D23 - SEDAN\n"), Contem("Com o serviço de 10%: R$ 110,00\nÉ vedada")));

    // The till adds none to these.
    const std::pair<const char*, const char*> casos[] = {
        {"UPDATE davpre SET descacres = -5, total = 95", "UPDATE davpre SET descacres = 0, total = 100"},
        {"UPDATE clisegto SET descvnd = 3", "UPDATE clisegto SET descvnd = 0"},
        {"UPDATE davpre SET posicao = 'F'", "UPDATE davpre SET posicao = 'E'"},
    };
    // Each change is undone before the next, so a missing service line can only come from the case
    // being tried. The last undo restores E because the document has already been printed.
    for (const auto& [altera, desfaz] : casos) {
        banco.ExecutaSQL(altera);
        EXPECT_THAT(impresso(), Not(Contem("serviço"))) << altera;
        banco.ExecutaSQL(desfaz);
    }
    GravaConfig("BarRestPerguntaSeTemAcres", "TRUE");
    EXPECT_THAT(impresso(), Not(Contem("serviço")));
}

TEST_F(Dav, TheLayoutIsTheOperationsOwnOrElseTheOneChosen)
{
    GravaConfig("OpPrintDav", "4");
    QList<int> usados;
    RegistraTela<TelaImprimeLayoutDav>([&](const auto& tela) { usados << tela.layout; });
    banco.ExecutaSQL("INSERT INTO etiq_cad (codigo, nome, tabela, flagbloqpreview) "
                     "VALUES (90, 'A', 'D', '0'), (91, 'B', 'D', '1')");
    const int dav = gravado().codigo;
    // Index 1 picks the second layout, 91.
    operador.escolhera("emissão do DAV", OpcaoEscolhida{1});
    ImprimirDav(banco, dav, {});
    banco.ExecutaSQL("UPDATE davop SET codrelat = 91");
    ImprimirDav(banco, dav, {});
    // The operation still names 91, but that layout has flagbloqpreview set, so a restricted print
    // has to fall to 90.
    ImprimirDav(banco, dav, {.restrito = true});
    EXPECT_THAT(usados, ElementsAre(91, 91, 90));
}

TEST_F(Dav, ACancelledLineLeavesThePendingDelivery)
{
    tve_Venda dav = gravado({ItemDe(1, 4, 10), ItemDe(2, 1, 20), ItemDe(1, 4, 10)});
    tEntrega entrega = EntregaDoDav(banco, dav.codigo);
    entrega.entregaTodos(true);
    GravaEntrega(banco, entrega);

    // Pending starts at 4 + 1 + 4 = 9. Cancelling line by line leaves 5, then 4, then 0, and only
    // the empty delivery turns to C.
    const std::pair<int, const char*> passos[] = {{1, "B|5"}, {2, "B|4"}, {3, "C|0"}};
    for (const auto& [seq, aEntregar] : passos) {
        ASSERT_TRUE(vnd_CancelaItem(banco, dav, seq, false));
        vnd_GravaDav(banco, dav);
        EXPECT_THAT(linhas("SELECT posicao, sum(qtentregar) FROM entrega JOIN entrega_i USING (codigo) GROUP BY 1"),
                    ElementsAre(aEntregar));
    }
    EXPECT_TRUE(operador.viu("a entrega do item será cancelada"));
}

TEST_F(Dav, HasOneDeliveryWhichTheLinesAddedLaterJoin)
{
    tve_Venda dav = gravado({ItemDe(1, 4, 10)});
    const tEntrega entrega = EntregaDoDav(banco, dav.codigo);
    GravaEntrega(banco, entrega);
    EXPECT_THAT(falhaDe([&] { GravaEntrega(banco, entrega); }), Contem("já foi lançada"));

    vnd_IncluiItem(dav, ItemDe(1, 4, 10));
    vnd_TotalizaVenda(dav);
    // Saved twice to show that the added line joins the delivery once and is not repeated by a
    // later save.
    for (int vez = 0; vez < 2; ++vez)
        vnd_GravaDav(banco, dav);
    EXPECT_THAT(linhas("SELECT codigo, seq, codprod, qtfonte, qtentregar FROM entrega_i ORDER BY seq"),
                ElementsAre("1|1|1|4|0", "1|2|1|4|0"));

    const int cancelado = gravado().codigo;
    // Opened before the cancellation, so the refusal has to be decided when the delivery is
    // written, from the stored state of the DAV.
    const tEntrega aberta = EntregaDoDav(banco, cancelado);
    vnd_CancelaDav(banco, cancelado, 1);
    EXPECT_THAT(falhaDe([&] { GravaEntrega(banco, aberta); }), Contem("cancelado"));
}

TEST_F(Dav, ReplacingAllItsGoodsKeepsTheDelivery)
{
    tve_Venda dav = gravado({ItemDe(1, 4, 10)});
    GravaEntrega(banco, EntregaDoDav(banco, dav.codigo));
    // Cancelling the only line would empty the delivery and cancel it. The replacement arrives in
    // the same save, so the delivery must be judged after both changes and stay at N.
    ASSERT_TRUE(vnd_CancelaItem(banco, dav, 1, false));
    vnd_IncluiItem(dav, ItemDe(2, 3, 20));
    vnd_TotalizaVenda(dav);
    vnd_GravaDav(banco, dav);
    EXPECT_THAT(linhas("SELECT posicao, codprod, qtfonte FROM entrega JOIN entrega_i USING (codigo) WHERE qtfonte > 0"),
                ElementsAre("N|2|3"));
}

TEST_F(Dav, OneChangedSinceItWasOpenedIsNotSavedOverButAPrintStopsNobody)
{
    const int dav = gravado().codigo;
    const std::function<void()> mudancas[] = {
        [&] {
            // A second connection to the same database plays another user editing the document.
            Banco colega(banco.endereco());
            tve_Venda outra = vnd_CarregaDavPre(colega, dav);
            vnd_IncluiItem(outra, ItemDe(2, 1, 20));
            vnd_GravaDav(colega, outra);
        },
        [&] {
            operador.responde("Confirma atualização", true);
            MudaPosicaoDoDav(banco, dav, "P");
        },
    };
    for (const auto& muda : mudancas) {
        // The version is taken before the load. In the opposite order, a change made between the
        // two would pass for one already seen.
        const VersaoDeDocumento aberto(banco, TipoDeDocumento::Dav, dav);
        tve_Venda minha = vnd_CarregaDavPre(banco, dav);
        muda();
        EXPECT_THROW(vnd_GravaDav(banco, minha, aberto), Abortado);
        EXPECT_TRUE(operador.viu("foi alterado por"));
        // The first change brought the document to two lines, and the refused copy holds one; a
        // count of 2 shows that nothing was written over.
        EXPECT_THAT(linhas("SELECT count(*) FROM davpre_i"), ElementsAre("2"));
    }

    banco.ExecutaSQL("UPDATE davpre SET posicao = 'A'");
    const VersaoDeDocumento aberto(banco, TipoDeDocumento::Dav, dav);
    tve_Venda minha = vnd_CarregaDavPre(banco, dav);
    // Printing also moves the stored position, but it does not count as an edit. The save goes
    // through and must keep E, although the copy was loaded with A.
    AtuPosicaoEmitido(banco, dav);
    vnd_GravaDav(banco, minha, aberto);
    EXPECT_THAT(linhas("SELECT posicao FROM davpre"), ElementsAre("E"));
}

TEST_F(Dav, TheCostReportSharesTheWholeDiscountAmongTheLinesThatStand)
{
    tve_Venda dav = documento("DAV", QList<NovoItem>(4, ItemDe(1, 1, 10)));
    ASSERT_TRUE(vnd_CancelaItem(banco, dav, 3, false));
    // Three standing lines of 10 make 30, less 1 gives 29. The discount splits into 0,33, 0,33 and
    // 0,34, the last cent going to one line so the shares add up to 1,00; the cancelled line gets
    // none.
    dav.total -= 1;
    vnd_GravaDav(banco, dav);
    RelatComparativoCusto(banco, dav.codigo);
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("-0,34"), Contem("-1,00"), Contem("29,00"), Contem("Mrg. Venda: 35,34%")));

    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, custo) VALUES (1, 1, 9)");
    RelatComparativoCusto(banco, dav.codigo);
    // Three units at the store's cost of 9 make 27, and (29 - 27) / 29 = 6,90%.
    EXPECT_THAT(impressos.texto(), Contem("Mrg. Venda: 6,90%")) << "at the store's own cost";
}

TEST_F(Dav, OrderedGoodsGetADeliveryOfTheirOwnAndThePositionFollowsTheProgrammings)
{
    const int dav = gravado({ItemDe(1, 4, 10), ItemDe(2, 1, 20)}).codigo;
    banco.ExecutaSQL("UPDATE davpre_i SET encomenda = 'S' WHERE seq = 2");
    // One call writes two deliveries: the ordered line goes to its own, at position E, and the
    // other stays in a normal one.
    GravaEntrega(banco, EntregaDoDav(banco, dav));
    EXPECT_THAT(linhas("SELECT codigo, posicao, codprod FROM entrega JOIN entrega_i USING (codigo) ORDER BY 1"),
                ElementsAre("1|N|1", "2|E|2"));

    // The steps build on each other. Of the programmings, the open one decides A while it lasts,
    // and the cancelled 9 is ignored. With 1 + 2 = 3 finished, the pending 3 are covered and the
    // delivery is F. Returning everything cancels it, and undoing the return does not bring it
    // back.
    const std::pair<const char*, const char*> passos[] = {
        {"UPDATE entrega_i SET qtentregar = 3", "B"},
        {"INSERT INTO entrega_p (codigo, seq, qt, posicao) VALUES (1, 1, 1, 'F'), (1, 1, 2, 'A'), (1, 1, 9, 'C')", "A"},
        {"UPDATE entrega_p SET posicao = 'F' WHERE posicao = 'A'", "F"},
        {"UPDATE entrega_i SET qtdevolvida = qtfonte", "C"},
        {"UPDATE entrega_i SET qtdevolvida = 0", "C"},
    };
    for (const auto& [mudanca, posicao] : passos) {
        banco.ExecutaSQL(mudanca);
        ve_AtuPosicaoEntrega(banco, 1);
        EXPECT_THAT(linhas("SELECT posicao FROM entrega WHERE codigo = 1"), ElementsAre(posicao)) << mudanca;
    }
}

TEST_F(Dav, OrderedGoodsAreCancelledOneRecordAtATime)
{
    banco.ExecutaSQL("INSERT INTO estencomenda (codigo, codprod) VALUES (1, 1), (2, 1)");
    // Both records are for the same product, so the update must go by the record's codigo: only 2
    // becomes C, with employee 3 noted as the one who did it.
    ve_AtuStatusEncomenda(banco, 2, 3);
    EXPECT_THAT(linhas("SELECT status, useratu FROM estencomenda ORDER BY codigo"), ElementsAre("P|0", "C|3"));
}
