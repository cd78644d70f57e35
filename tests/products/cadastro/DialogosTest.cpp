/*
 * Drives the product screen's dialogs with simulated keys and checks both what they show and what
 * reaches the tables. A typical test seeds rows and switches options on, opens a product, and
 * enters a dialog by its shortcut while a lambda acts inside it; processa then submits the form
 * and linhas reads the result back from SQL. Answers for operador.responde and digitara must be
 * queued before the key that asks for them, whereas aviso is read after the key that caused it.
 */
#include "products/support/TesteDoCadastro.h"

#include "core/Sessao.h"
#include "products/forms/cadastro/FormRegEstoqueCST.h"
#include "products/forms/cadastro/FormRegEstoqueCodbar.h"
#include "products/forms/cadastro/FormsDeTributos.h"
#include "products/forms/cadastro/FormsDeVariacoes.h"
#include "schema/Atualizacao.h"
#include "support/EtiquetasDeTamanho.h"
#include "support/SoTeclaEnter.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using DialogosDoCadastro = TesteDoCadastro;

TEST_F(DialogosDoCadastro, TheUpgradeLeavesAPackageOnlyAPriceOfItsOwn)
{
    // Product 8 sells at 4, so A merely repeats its price while B has one of its own. Setting
    // VERSAO back to 2 makes the upgrade run its later steps over these rows, which empties A's
    // price and keeps B's.
    banco.executaRoteiro("INSERT INTO estcodemb (ean, codfil, codprod, venda) VALUES ('A', 1, 8, 4), ('B', 1, 8, 3.9);"
                         "UPDATE flagdb SET valor = '2' WHERE nome = 'VERSAO'");
    AtualizaBancoDados(banco);
    EXPECT_THAT(linhas("SELECT ean, venda FROM estcodemb ORDER BY ean"), ElementsAre("A|", "B|3.9"));
}

TEST_F(DialogosDoCadastro, BarcodesAreAddedReplicatedDeactivatedAndDeleted)
{
    liga({"EstEmbalagemPorItem", "CompraCustoPorFilial"});
    // Product 2 gets one code stored without its front zero and one stored with it, for the
    // refusals below. The razaloja_emb row counts as a sale of the box and later stops its
    // deletion.
    banco.executaRoteiro(R"(INSERT INTO estcod (codigo, ean) VALUES
                                (8, 'F7|ABC-1'), (2, '76174123456'), (2, '036000291452');
                            INSERT INTO razaloja_emb VALUES (1, '17899900000087'))");
    abre(8);
    em<TFormRegEstoqueCodbar>(Qt::Key_F11, [&] {
        auto& grid = tela::controle<tGrade<CodigoDoProduto>>("grid");
        const auto vaiA = [&](const QString& ean) {
            grid.Localiza([&](const auto& codigo) { return codigo.ean == ean; });
        };
        // The box's 43,20 is 12 units at 4,00 less 10%.
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre(Contem("7899900000080||1|4,00"), "17899900000087|CX|12|43,20|-10,0000%|8,333||Não|Não",
                                testing::AllOf(Contem("ABC-1|"), Contem("DISTRIBUIDORA"))));
        // A front zero makes no difference in either direction: 076174123456 finds the stored
        // 76174123456, and 36000291452 finds 036000291452. A code of this same product gets the
        // shorter message, without an owner's name.
        for (const auto& [codigo, recusa] : {std::pair{"7899900000011", "Código já cadastrado para: \n1 - CAFE"},
                                             {"07899900000011", "Código já cadastrado para: \n1 - CAFE"},
                                             {"076174123456", "Código já cadastrado para: \n2 - AZEITE"},
                                             {"36000291452", "Código já cadastrado para: \n2 - AZEITE"},
                                             {"7899900000080", "Código já cadastrado."},
                                             {"a|b", "Caracter inválido"},
                                             {"f12", "Caracter inválido"}}) {
            tela::preenche("edtCodigo", codigo + QString("\n\n\n"));
            EXPECT_THAT(aviso(), Contem(recusa));
        }
        vaiA("17899900000087");
        // The replica copies the selected box, so the cursor must be on it first. The first code
        // is product 1's and is refused; cx2 is stored in capitals with unit CX, factor 12 and
        // difference -10.
        for (const QString codigo : {"7899900000011", "cx2"}) {
            digitara(codigo);
            operador.responde("Confirmar inserção", true);
            tela::tecla(Qt::CTRL | Qt::Key_D);
        }
        EXPECT_THAT(aviso(), Contem("Código já cadastrado para"));
        EXPECT_THAT(linhas("SELECT ean, un, fator, e.difvenda, venda FROM estcod JOIN estcodemb e USING (ean)"),
                    ElementsAre("CX2|CX|12|-10|"));
        // CX2 goes together with its estcodemb row, as the empty table at the end shows. The box
        // stays because it has a sale, even with a yes queued for it.
        for (const QString codigo : {"CX2", "17899900000087"}) {
            vaiA(codigo);
            operador.responde("Confirma exclusão", true);
            tela::tecla(Qt::Key_F3);
        }
        EXPECT_THAT(aviso(), testing::AllOf(Contem("possui movimento de venda"), Contem("Se for de outro produto")));
        vaiA("F7|ABC-1");
        tela::tecla(Qt::CTRL | Qt::Key_E);
        EXPECT_THAT(aviso(), Contem("tratamento de embalagem"));
        operador.responde("inativar", true);
        tela::tecla(Qt::CTRL | Qt::Key_I);
        // F4 adds a code built from the product's number: 3000008000009 has the 8 in seventh
        // place, and its last digit completes the EAN-13 sum, 3 + 8 + 9 = 20.
        tela::tecla(Qt::Key_F4);
        tela::digita("INTERNO\n\n");
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_THAT(linhas("SELECT ean, inativo FROM estcod WHERE codigo = 8 ORDER BY ean"),
                ElementsAre("17899900000087|0", "3000008000009|0", "7899900000080|0", "F7|ABC-1|1"));
    EXPECT_THAT(linhas("SELECT ean FROM estcodemb"), IsEmpty());
}

TEST_F(DialogosDoCadastro, APackageTurnsADifferenceIntoAPriceAndBack)
{
    liga({"EstEmbalagemPorItem"});
    TFormRegEstoqueCodbar_Embalagem embalagem(12, "7899900000127");
    tela::mostra(embalagem);
    // The fields run unit, factor, difference, price; CompraCustoPorFilial adds the unit price
    // after the factor. Here the unit is blank and the factor 0, and the factor is complained of
    // first.
    tela::digita("\n0\n\n5\n");
    processa();
    EXPECT_THAT(aviso(), Contem("\"Fator\""));
    // Focus is back on the factor. A unit costs 3,00, so 4 x 3,00 x 0,90 = 10,80. Typing 13,20
    // works the other way: 13,20 / 12,00 is a difference of 10.
    tela::digita("4\n-10\n");
    EXPECT_EQ(tela::texto("edtSeuPreco"), "10,80");
    tela::digita("13,2\n");
    EXPECT_EQ(tela::controle<TEditNum>("edtDifVenda").Valor(), 10);
    processa();
    EXPECT_THAT(aviso(), Contem("\"Unidade\""));

    tela::preenche("edtFator", "8"); // Then straight to its price, which is only looked at.
    tela::clica("edtSeuPreco");
    // The price follows the new factor at the same difference: 8 x 3,00 x 1,10 = 26,40. If this
    // Enter took the earlier 13,20 as typed, the difference would be recalculated from it.
    tela::digita("\n");
    EXPECT_EQ(tela::texto("edtSeuPreco"), "26,40");

    tela::preenche("edtFator", "500\n");
    // Against 500 x 3,00 = 1500,00 this is about -99,5033%, which still gives 7,45 back. Rounding
    // one unit to cents first would make it 0,01 and the box 5,00.
    tela::preenche("edtSeuPreco", "7,45\n");
    EXPECT_EQ(tela::texto("edtSeuPreco"), "7,45") << "of screws, at 0,0149 each";
}

TEST_F(DialogosDoCadastro, APackagesPriceMovesOnlyWhenItOrItsUnitsPriceIsTyped)
{
    liga({"EstEmbalagemPorItem", "CompraCustoPorFilial"});
    banco.executaRoteiro("UPDATE estoque SET venda = 3.72 WHERE codigo = 8;"
                         "UPDATE estcod SET obs = 'CAIXA' WHERE fator = 12");
    // The box opens at 12 x 3,72 x 0,90 = 40,176, shown as 40,18. Typing that same figure leaves
    // -10 alone. 40,19 is brought to 40,20, and 40,20 / 44,64 gives -9,9462. In the last case the
    // unit price becomes 4 while the box stays at 40,20, and 40,20 / 48,00 gives -16,25.
    const struct {
        const char* teclas; // From the unit to the price.
        Currency difVenda, preco;
    } casos[] = {{"\n\n\n\n\n", -10, 40.18_rs},
                 {"\n\n\n\n40,18\n", -10, 40.18_rs}, // As after a scan that was taken back.
                 {"\n\n\n\n40,19\n", -9.9462_rs, 40.2_rs},
                 {"\n\n4\n\n\n", -16.25_rs, 40.2_rs}};
    for (const auto& caso : casos) {
        SCOPED_TRACE(caso.teclas);
        // The cases save over the same row, so it is put back each time; otherwise a later one
        // could open at a price other than 40,18.
        banco.executaRoteiro("UPDATE estcod SET difvenda = -10, inativo = '0' WHERE fator = 12; DELETE FROM estcodemb");
        TFormRegEstoqueCodbar_Embalagem embalagem(8, "17899900000087");
        tela::mostra(embalagem);
        EXPECT_EQ(tela::texto("edtSeuPreco"), "40,18");
        tela::digita(caso.teclas);
        // The flag gives the save something to write even where the price does not move.
        tela::clica("edtInativar");
        processa();
        const CodigoDoProduto gravada = CodigoExistente(banco, 8, "17899900000087");
        EXPECT_EQ(std::tuple(gravada.difVenda, RoundToCurr(2, gravada.preco()), gravada.inativo),
                  std::tuple(caso.difVenda, caso.preco, true));
    }
}

TEST_F(DialogosDoCadastro, AScannedPackIsAddedBeforeItsUnitsAreTyped)
{
    liga({"EstEmbalagemPorItem"});
    abre(12);
    em<TFormRegEstoqueCodbar>(Qt::Key_F11, [&] {
        // The scanned code is not in the list yet, so the selection is still 7899900000127.
        // Opening the package form now would edit that one instead.
        tela::digita("17899900000124\n");
        tela::tecla(Qt::CTRL | Qt::Key_E);
        EXPECT_EQ(aviso(), "Inclua antes o código digitado.");
        {
            // Within this block questions go to an operator that just presses Enter and keeps them
            // in perguntas. Both name the selected code, and Enter changes nothing: that code is
            // still there and active at the end.
            SoTeclaEnter enter;
            const UsaOperador emUso(enter);
            tela::tecla(Qt::Key_F3);
            tela::tecla(Qt::CTRL | Qt::Key_I);
            const auto avisa = Contem("Selecionado está 7899900000127");
            EXPECT_THAT(enter.perguntas, ElementsAre(avisa, avisa));
        }
        tela::digita("\n\n\n");
        em<TFormRegEstoqueCodbar_Embalagem>(Qt::CTRL | Qt::Key_E, [&] {
            tela::digita("CX\n6\n\n\nFARDO\n");
            processa();
        });
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_THAT(linhas("SELECT ean, fator, inativo FROM estcod WHERE codigo = 12 ORDER BY ean"),
                ElementsAre("17899900000124|6|0", "7899900000127|1|0"));
}

TEST_F(DialogosDoCadastro, TheFirstBarcodeOfAProductIsAddedBeforeItsUnitsAreTyped)
{
    liga({"EstEmbalagemPorItem"});
    banco.ExecutaSQL("DELETE FROM estcod WHERE codigo = 12");
    abre(12);
    em<TFormRegEstoqueCodbar>(Qt::Key_F11, [&] {
        tela::tecla(Qt::CTRL | Qt::Key_E);
        EXPECT_EQ(aviso(), "Registro não encontrado.");
        // No Enter follows, so the code is still just text in the field. The refusals leave it
        // there with the focus, and the bare Enters after the loop add it.
        tela::digita("17899900000124");
        for (const Qt::Key tecla : {Qt::Key_E, Qt::Key_D, Qt::Key_I}) {
            tela::tecla(Qt::CTRL | tecla);
            EXPECT_EQ(aviso(), "Inclua antes o código digitado.");
            EXPECT_EQ(tela::foco(), "edtCodigo");
        }
        tela::digita("\n\n\n");
        em<TFormRegEstoqueCodbar_Embalagem>(Qt::CTRL | Qt::Key_E, [&] {
            tela::digita("CX\n6\n\n\nFARDO\n");
            processa();
        });
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_THAT(linhas("SELECT ean, fator FROM estcod WHERE codigo = 12"), ElementsAre("17899900000124|6"));
}

TEST_F(DialogosDoCadastro, ABoxBelowTheCostOfItsUnitsIsSavedOnlyByAYes)
{
    liga({"EstEmbalagemPorItem"});
    banco.ExecutaSQL("UPDATE estoque SET custo = 2.8 WHERE codigo = 8");
    banco.ExecutaSQL("UPDATE estcod SET obs = 'CAIXA' WHERE fator = 12");
    const Sql diferenca = "SELECT difvenda FROM estcod WHERE ean = '17899900000087'";
    const QString alerta = "O preço de venda, R$ 3,60, está abaixo do custo, R$ 33,60.";
    SoTeclaEnter enter;
    // Opens the box anew, fills one field and returns what F7 asked. The clear is needed because
    // enter outlives the call and would still hold the previous call's questions.
    const auto comEnter = [&](const QString& campo, const QString& digitado) {
        TFormRegEstoqueCodbar_Embalagem embalagem(8, "17899900000087");
        tela::mostra(embalagem);
        tela::preenche(campo, digitado);
        enter.perguntas.clear();
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F7);
        return enter.perguntas;
    };
    // Both entries mean 3,60, since 48,00 x 0,075 = 3,60, against a cost of 12 x 2,80 = 33,60.
    // Enter on the alert counts as no, so -10 stays.
    for (const auto& [campo, digitado] : {std::pair{"edtSeuPreco", "3,60"}, {"edtDifVenda", "-92,5"}}) {
        EXPECT_THAT(comEnter(campo, digitado), ElementsAre(alerta + "\nDados OK?"));
        EXPECT_THAT(linhas(diferenca), ElementsAre("-10"));
    }
    // 42 is above the cost, so the plain question comes, where Enter counts as yes: 42 / 48 is a
    // difference of -12.5.
    EXPECT_THAT(comEnter("edtSeuPreco", "42"), ElementsAre("Dados OK?"));
    EXPECT_THAT(linhas(diferenca), ElementsAre("-12.5"));

    TFormRegEstoqueCodbar_Embalagem embalagem(8, "17899900000087");
    tela::mostra(embalagem);
    tela::preenche("edtSeuPreco", "3,60");
    operador.responde(alerta, true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas(diferenca), ElementsAre("-92.5"));
    EXPECT_THAT(comEnter("edtObs", "CAIXA"), ElementsAre("Dados OK?")) << "its price is as it was read";
}

TEST_F(DialogosDoCadastro, WhereStoresHaveTheirPricesANewBoxCostsWhatItsPiecesDo)
{
    liga({"EstEmbalagemPorItem", "CompraCustoPorFilial"});
    banco.ExecutaSQL("UPDATE estoque SET venda = 12.9 WHERE codigo = 12");
    TFormRegEstoqueCodbar_Embalagem embalagem(12, "7899900000127");
    tela::mostra(embalagem);
    // The third bare Enter is for the field CompraCustoPorFilial adds. The price shown is 12 x
    // 12,90, and since none was typed, estcodemb gets no figures for this store.
    tela::digita("CX\n12\n\n\n\nCAIXA\n");
    EXPECT_EQ(tela::texto("edtSeuPreco"), "154,80");
    processa();
    EXPECT_THAT(linhas("SELECT fator, c.difvenda, e.difvenda, e.venda FROM estcod c LEFT JOIN estcodemb e USING (ean) "
                       "WHERE ean = '7899900000127'"),
                ElementsAre("12|0||"));
}

TEST_F(DialogosDoCadastro, RatesByStateStartFromTheGeneralOnesAndAreKeptByStore)
{
    liga({"CompraCustoPorFilial"});
    banco.ExecutaSQL("INSERT INTO esticmsinteruf VALUES (1, 'BA', NULL, 7, 2, 0), (1, 'MG', NULL, 12, 0, 0), "
                     "(1, 'MG', 2, 12, 0, 0)");
    abre(1);
    for (int vez = 0; vez < 2; ++vez) {
        em<TFormEstInterEstadualUF>(Qt::CTRL | Qt::Key_J, [&] {
            tela::digita("rj\n12\n2\n40,5\n\n");
            if (vez == 1) {
                EXPECT_EQ(aviso(), "Registro já lançado.");
            } else {
                // The lines are BA, MG and RJ, counted from 0.
                tela::controle<GradeBase>("grid").vaiPara(1);
                operador.responde("Confirma a exclusão.\nEstado: MG", true);
                tela::tecla(Qt::Key_F3);
            }
            EXPECT_THAT(tela::linhas("grid"), ElementsAre("BA|7,00|2,00|0,00", "RJ|12,00|2,00|40,50"));
            processa();
        });
    }
    // Store 1 gets its own BA row while the general one, with no codfil, stays. Deleting MG
    // removed the general row and store 2's as well. PostgreSQL sorts nulls last, hence the order
    // of the two BA rows.
    EXPECT_THAT(linhas("SELECT uf, codfil FROM esticmsinteruf ORDER BY 1, 2"), ElementsAre("BA|1", "BA|", "RJ|1"));
}

TEST_F(DialogosDoCadastro, AStatesRatesDeletedAndTypedAgainAreKept)
{
    banco.ExecutaSQL("INSERT INTO esticmsinteruf VALUES (1, 'BA', NULL, 7, 2, 0)");
    abre(1);
    em<TFormEstInterEstadualUF>(Qt::CTRL | Qt::Key_J, [&] {
        // The state is deleted and typed back with the same figures before a single save. The save
        // must end with BA in the table, not carry out the deletion alone.
        operador.responde("Confirma a exclusão", true);
        tela::tecla(Qt::Key_F3);
        tela::digita("ba\n7\n2\n0\n\n");
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("BA|7,00|2,00|0,00"));
        processa();
    });
    EXPECT_THAT(linhas("SELECT uf, aliqicms FROM esticmsinteruf"), ElementsAre("BA|7"));
}

TEST_F(DialogosDoCadastro, WholesaleCfopsAreKeptAndAllRemovedWhenBlank)
{
    liga({"MODATACADO", "CompraCustoPorFilial"});
    abre(1);
    em<TFormRegEst_CfopAtacado>(Qt::CTRL | Qt::Key_K, [&] {
        tela::digita("5102\n5405\n6102\n6404\n000\n");
        processa();
        EXPECT_THAT(aviso(), Contem("CSOSN do produto"));
        // Focus is on the missing CSOSN after the refusal. The lone 5 picks the IPI entry that
        // starts with it, stored as 50.
        tela::digita("102\n5\n1\n1\n2\n35\n10\n");
        em<TFormRegEstoqueCST>(Qt::Key_F2, [&] {
            tela::tecla(Qt::CTRL | Qt::Key_PageDown);
            tela::preenche("lblCsosn500", "\n");
            EXPECT_THAT(aviso(), Contem("substituído tributário"));
            tela::fotografa(tela::atual(), "TFormRegEstoqueCST-csosn");
            tela::tecla(Qt::CTRL | Qt::Key_PageDown);
            // Leaving by Escape takes nothing over from the picker, so 102 is what gets saved.
            tela::tecla(Qt::Key_Escape);
        });
        processa();
    });
    EXPECT_THAT(
        linhas("SELECT * FROM estcfop ORDER BY codfil"),
        ElementsAre("1|1|5102|5405|6102|6404|000|102|50|1|1|2|35|10", "1||5102|5405|6102|6404|000|102|50|1|1|2|35|10"));
    em<TFormRegEst_CfopAtacado>(Qt::CTRL | Qt::Key_K, [&] {
        EXPECT_EQ(tela::texto("boxCstIPI"), "50.Saída Tributada");
        EXPECT_EQ(tela::texto("edtValorAliqCrt1"), "12,00 %");
        for (const char* cfop : {"edtCfopTribE", "edtCfopStE", "edtCfopTribI", "edtCfopStI"})
            tela::preenche(cfop, "");
        processa();
    });
    EXPECT_THAT(linhas("SELECT * FROM estcfop"), IsEmpty());
    em<TFormRegEst_CfopAtacado>(Qt::CTRL | Qt::Key_K, [&] {
        // This is written while the dialog is open with blank CFOPs. They are still blank on
        // saving, but they were read that way, so the save must not delete the new ones.
        GravaCfopDeAtacado(banco, 1, std::nullopt, {.cfopTribE = 5102, .cst = "000"});
        processa();
    });
    EXPECT_THAT(linhas("SELECT DISTINCT cfoptribe FROM estcfop"), ElementsAre("5102")) << "a colleague typed them";
}

TEST_F(DialogosDoCadastro, InvoiceCfopsLoseTheirFirstDigit)
{
    abre(14);
    em<TFormRegEstoqueConfTributoNF>(Qt::CTRL | Qt::Key_N, [&] {
        EXPECT_EQ(tela::texto("edtCfop"), "");
        // The first CFOP is accepted with a 5 and the second must begin with 6. As the field
        // determines that digit, the table keeps 101 and 102, and the form puts it back on
        // reading.
        tela::digita("000\n5101\n5102");
        processa();
        EXPECT_THAT(aviso(), Contem("começar com 6"));
        tela::digita("6102");
        processa();
    });
    EXPECT_THAT(linhas("SELECT cst, cfop_uf, cfop, rendprod FROM estout WHERE codigo = 14"),
                ElementsAre("000|101|102|10"));
    em<TFormRegEstoqueConfTributoNF>(Qt::CTRL | Qt::Key_N, [] {
        EXPECT_EQ(tela::texto("edtCfop_UF") + tela::texto("edtCfop"), "51016102");
        tela::tecla(Qt::Key_Escape);
    });
}

TEST_F(DialogosDoCadastro, SizesAreTypedScannedCopiedAndSwitchedOffEverywhere)
{
    LigaEtiquetasDeTamanho();
    banco.ExecutaSQL("INSERT INTO estqt (codprod, codfil, grade, cor) VALUES (18, 1, 1, 1), (18, 2, 1, 1)");
    abre(18);
    QStringList salvas;
    em<TFormRegEstoqueConfGradeCor>(Qt::CTRL | Qt::Key_G, [&] {
        tela::tecla(Qt::Key_F3);
        tela::digita("p\n2\n\n");
        // The code holds product, size and colour. Product 10's is rejected as another item's;
        // product 18's names the size and colour typed just before, so it is a repeat.
        for (const int produto : {10, 18}) {
            digitara(est_MontaCodBarGradeCor({produto, 1, 2}));
            tela::tecla(Qt::Key_F2);
        }
        tela::digita("\n");
        EXPECT_THAT(operador.mensagens, ElementsAre("O código inserido é de outro item.", "Registro já lançado."));
        em<TFormConsulta>(Qt::Key_F6, [] { tela::digita("camiseta\n"); });
        salvas = tela::linhas("grid");
        processa();
    });
    EXPECT_EQ(salvas.size(), 6);
    em<TFormRegEstoqueConfGradeCor>(Qt::CTRL | Qt::Key_G, [&] {
        EXPECT_EQ(tela::linhas("grid"), salvas);
        // Answering no keeps the dialog open with the change pending. The second F3 undoes the
        // first, so the last Escape leaves the table as the first visit saved it.
        tela::tecla(Qt::Key_F3);
        operador.responde("abandonar o lançamento", false);
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_F3);
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_THAT(linhas("SELECT codfil, ativo, count(*) FROM estqt WHERE codprod = 18 GROUP BY 1, 2 ORDER BY 1, 2"),
                ElementsAre("1|N|1", "1|S|5", "2|N|1"));
}

TEST_F(DialogosDoCadastro, AKitsComponentsAreReplacedAsAWhole)
{
    abre(13);
    em<TFormRegEstoqueITP>(Qt::CTRL | Qt::Key_I, [&] {
        tela::digita("1\n1\n\n");
        EXPECT_EQ(aviso(), "Item já informado.");
        // Typing the kit's own code, 13, opens the search instead of adding it, so the handler
        // must be registered before those keys.
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::digita("13\n");
        operador.responde("Confirma exclusão", true);
        tela::tecla(Qt::Key_F3);
        tela::preenche("edtCodigo", "6\n0,25\n\n");
        tela::tecla(Qt::Key_F7);
    });
    em<TFormRegEstoqueITP>(Qt::CTRL | Qt::Key_I, [&] {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("90G|UN|2,000"), "6|QUEIJO MUSSARELA KG|KG|0,250"));
        tela::tecla(Qt::Key_Escape);
    });

    // Component 6 now has two rows, so its code no longer tells them apart. The save must drop
    // just the last line read and keep the rest.
    banco.ExecutaSQL("INSERT INTO itp (codigo, codprod, quant) VALUES (13, 6, 0.5)"); // An earlier version's.
    QList<ComponenteDoKit> lidos = CarregaComponentes(banco, 13);
    const std::vector<ComponenteDoKit> ficam(lidos.begin(), lidos.end() - 1);
    GravaComponentes(banco, 13, lidos, ficam);
    EXPECT_EQ(CarregaComponentes(banco, 13), QList(ficam.begin(), ficam.end()));
}

TEST_F(DialogosDoCadastro, ASituationFollowsThePrice)
{
    abre(5);
    tela::tecla(Qt::CTRL | Qt::Key_S);
    EXPECT_THAT(aviso(), Contem("Função não configurada"));
    liga({"Est_SitVnd"});
    banco.ExecutaSQL("UPDATE estoque SET venda = 50 WHERE codigo = 5");
    em<TFormRegEstoqueSituacoes>(Qt::CTRL | Qt::Key_S, [&] {
        tela::tecla(Qt::Key_F5);
        // Typed prices are kept as percentages of the product's: 45 on 50 is -10%, which at 60
        // becomes 54,00. Four situations fit, so E, the fifth, is refused.
        tela::digita("AVARIADO\n45\n\nB\n1\n\nC\n2\n\nD\n3\n\nE\n4\n\n");
        EXPECT_THAT(aviso(), Contem("Limite de cadastro"));
        tela::fotografa(tela::atual(), "TFormRegEstoqueSituacoes-painel");
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_F4);
        tela::digita("B\n\n\n");
        EXPECT_EQ(aviso(), "Registro já lançado.");
        tela::preenche("edtDescricao", "USADO\n25\n\n");
        processa();
    });
    banco.ExecutaSQL("UPDATE estoque SET venda = 60 WHERE codigo = 5");
    em<TFormRegEstoqueSituacoes>(Qt::CTRL | Qt::Key_S, [] {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("AVARIADO|54,00", "B|1,20", "C|2,40", "USADO|30,00"));
        tela::tecla(Qt::Key_Escape);
    });
    // With a price of 0 there is nothing to express the percentage against.
    EXPECT_THAT(falhaDe([&] { GravaSituacoes(banco, 5, 0, {}, {{"X", 1}}); }), Contem("não tem preço"));

    const auto lidas = [&] { return CarregaSituacoes(banco, 5, 60); };
    // Taken before the names are doubled, leaving out C. The first statement turns C into a second
    // B at another price, the second copies B exactly; after either, saving must leave a single B
    // at 1,20.
    const std::vector<SituacaoDoProduto> ficam{lidas()[0], lidas()[1], lidas()[3]};
    for (const char* repete : {"UPDATE estsit SET nome = 'B' WHERE nome = 'C'",
                               "INSERT INTO estsit SELECT * FROM estsit WHERE nome = 'B'"}) {
        banco.ExecutaSQL(repete);
        GravaSituacoes(banco, 5, 60, lidas(), ficam);
        EXPECT_EQ(lidas(), QList(ficam.begin(), ficam.end())) << repete;
    }
}

} // namespace
