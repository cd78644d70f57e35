/*
 * Drives the price forms as an operator would, by keys and clicks, and compares what they show,
 * say and store. A form is either built and shown by the test, or opened by AbreTela or a key; in
 * the second case its script is handed to aoAbrir beforehand, because it has to run while the form
 * is open. The fixture's operador records messages and gives prepared answers, and SoTeclaEnter
 * takes his place to show what Enter alone would accept. Many promotion tests also set the clock,
 * which decides the proposed period and the price in force.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormReg.h"
#include "platform/Relogio.h"
#include "products/forms/precos/FormEstPrecificacaoManual.h"
#include "products/forms/precos/FormPrecificacaoItem.h"
#include "products/forms/precos/FormsDeFaixas.h"
#include "products/forms/precos/FormsDePromocao.h"
#include "stock/PrecoDeVenda.h"
#include "stock/forms/FormArquivoDeTexto.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

#include <QTabBar>
#include <QTest>

namespace {

using namespace tela;

class TelasDePrecos : public TesteComLoja {
protected:
    TelasDePrecos()
    {
        RegistraTelasDeEstoque();
        RegistraTelasDePrecos();
    }

    void processa()
    {
        // The answer is prepared first, because the question comes up while F7 is still being
        // handled. Part of the text is enough: longer questions that end in these words are
        // answered too.
        operador.responde("Dados OK?", true);
        tecla(Qt::Key_F7);
    }
    /// The message that an action ends in.
    QString aviso(const std::function<void()>& acao)
    {
        // Messages from earlier steps are dropped, so the result is what this action said, and an
        // empty string if it said nothing.
        operador.mensagens.clear();
        acao();
        return operador.mensagens.join(u'\n');
    }
    QString avisoAoProcessar()
    {
        return aviso([&] { processa(); });
    }
    /// What a key asks, with each question answered by Enter.
    static QStringList perguntasDe(Qt::Key qual)
    {
        // Enter gives the answer that the question offers by default, so a question that mustn't
        // be accepted by accident shows itself by saving nothing. The usual operator is back once
        // emUso goes out of scope.
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        tecla(qual);
        return enter.perguntas;
    }
    static QString textos(const QStringList& nomes)
    {
        QStringList lidos;
        for (const QString& nome : nomes)
            lidos << texto(nome);
        return lidos.join(u' ');
    }
    static void escolhe(const QString& combo, int item) { controle<TCombo>(combo).setCurrentIndex(item); }

    void compraAzeite()
    {
        GravaConfig({{"CompraDeduzCreditoPrecific", "TRUE"},
                     {"CompraFormarPrecoVendaComImpostos", "TRUE"},
                     {"EST_ESTOQUEALTERARCUSTOCADASTRO", "TRUE"}});
        SessaoAtual().filial.enquadFisco = 3;
        // Per unit of olive oil: 24 for a box of 12 is 2,00; 5% off is 0,10; the freight of 60
        // goes over the 240 units of both items, 0,25, as it is shared by quantity. That makes
        // 2,15. The ICMS credit is 12% of 228 over 120 units, 0,228, shown as 0,23.
        banco.executaRoteiro(R"(
            INSERT INTO compra (codigo, refcia, dtentrada, fornec, posicao, valor, fretec, ratfretec, codfil)
            VALUES (901, '55-000000123', '2026-03-05', 7, 'F', 600, 60, 'Q', 1);
            INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario, desconto, basecalc, icms)
            VALUES (901, 1, 2, 10, 12, 24, 5, 228, 12), (901, 2, 1, 120, 1, 3, 0, 0, 0);
            UPDATE estoque SET custo = 2.15 WHERE codigo = 2)");
    }
    QString azeite()
    {
        return linhas("SELECT custo, custofixo, lucro, venda, ultvenda FROM estoque WHERE codigo = 2")[0];
    }
};

TEST_F(TelasDePrecos, AnItemIsPricedFromItsLastPurchase)
{
    compraAzeite();
    // With this right listed the cost field is open. The next test doesn't list it and finds the
    // field disabled.
    SessaoAtual().usuario.direitos.proibe("nOutDesabCustoProd");
    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        EXPECT_EQ(textos({"edtNumero", "edtUnitario", "edtDesconto", "edtOutros", "edtCustoLiq", "edtICMSCred",
                          "edtCustoDeduzido", "edtCusto", "lblIcmTable"}),
                  "000123 2,00 0,10 0,25 2,15 (-) 0,23 1,72 1,72 ICMS (18,00%)");
        // The first 10 goes to the cost, and 1000 to the fixed cost, which is refused. The focus
        // stays on that field, so the next 10 and 50 are the fixed cost and the margin, as the row
        // saved at the end shows.
        digita("10\n1000\n");
        EXPECT_THAT(avisoAoProcessar(), Contem("não pode ser superior a 999%"));
        EXPECT_EQ(azeite(), "2.15|0|60|20|0");

        digita("10\n50\n");
        EXPECT_EQ(textos({"edtVendaMinima", "edtSugerido", "edtLucroVendaPer"}), "15,94 23,90 25,5000%");
        EXPECT_EQ(controle("edtLucroVendaPer").property("papel"), "alerta");
        fotografa(atual(), "TFormPrecificacaoItem-com-impostos");
        digita("0\n");
        preenche("edtLucro", "50\n");
        processa();
    });
    // The form gives its caller the saved price, here the one suggested for a fixed cost of 10%
    // and a margin of 50%. The former 20 has moved to ultvenda.
    EXPECT_EQ(AbreTela(TelaPrecificacaoItem{2}), 23.9_rs);
    EXPECT_EQ(azeite(), "10|10|50|23.9|20");
}

TEST_F(TelasDePrecos, TheNetCostARequestAndAPurchasesPriceAreNotSaved)
{
    compraAzeite();
    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        EXPECT_FALSE(controle("edtCusto").isEnabled());
        EXPECT_FALSE(controle("boxArq").isVisible());
        EXPECT_EQ(foco(), "edtVenda") << "a purchase's F6 is there to choose a price";
        preenche("edtLucro", "45\n");
        processa();
    });
    // With naoSalvarVenda the price goes back to the caller and the product keeps 20. The margin
    // of 45 is stored, but the net cost of 1,72 that the form works with is not: custo stays 2.15.
    EXPECT_EQ(AbreTela(TelaPrecificacaoItem{.produto = 2, .naoSalvarVenda = true, .venda = 25}), 25);
    EXPECT_EQ(azeite(), "2.15|0|45|20|0");

    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        digita("70\n22\n");
        clica("boxArq");
        processa();
    });
    AbreTela(TelaPrecificacaoItem{2});
    EXPECT_EQ(azeite(), "2.15|0|45|20|0");
    // A request leaves the product alone and writes one row per figure. Fixed cost and margin go
    // by the name in campo; cost and price have just the flag, C and V, with the number in valor.
    // The net cost, 1.72, is sent here, though the save above left it out.
    EXPECT_EQ(linhas("SELECT coalesce(campo, flagop), coalesce(valorcampo::numeric, valor) FROM estarq ORDER BY 2"),
              (QStringList{"custofixo|0", "C|1.72", "V|22", "lucro|70"}));
}

TEST_F(TelasDePrecos, AScrewIsPricedFromItsLastPurchaseThoughItsCostWasOnceSavedInCents)
{
    compraAzeite();
    // One box of 1000 at 14.90 is 0,0149 each. In cents that would be 0,01, the cost once saved,
    // and the credits would vanish in the rounding, so the form has to start from the purchase and
    // keep four decimals.
    banco.executaRoteiro("UPDATE compra SET fretec = 0; UPDATE estoque SET custo = 0.01 WHERE codigo = 2;"
                         "UPDATE icompra SET quant = 1, fator = 1000, unitario = 14.9, desconto = 0, basecalc = 14.9 "
                         "WHERE codprod = 2");
    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        EXPECT_EQ(textos({"edtCustoLiq", "edtCustoDeduzido", "edtCusto", "edtVendaMinima"}),
                  "0,0149 0,0117 0,0117 0,0161");
        tecla(Qt::Key_Escape);
    });
    AbreTela(TelaPrecificacaoItem{2});
}

TEST_F(TelasDePrecos, APriceInFractionsOfACentStaysUntilAnotherIsTyped)
{
    banco.ExecutaSQL("UPDATE estoque SET custo = 0.02, venda = 0.034 WHERE codigo = 1");
    // The first pass touches the margin alone: the price of 0.034 must come back whole, neither
    // cut to cents nor replaced by a suggestion. The second types 0,04, and that is stored.
    for (const auto& [digitada, venda] : {std::pair("", "0.034"), {"0,04\n", "0.04"}}) {
        aoAbrir<TFormPrecificacaoItem>([&, digitada = digitada](auto&) {
            preenche("edtLucro", "45\n");
            if (*digitada)
                preenche("edtVenda", digitada);
            processa();
        });
        EXPECT_EQ(AbreTela(TelaPrecificacaoItem{1}), Currency::deTexto(QString(venda)));
        EXPECT_EQ(linhas("SELECT lucro, venda FROM estoque WHERE codigo = 1")[0], QString("45|") + venda);
    }
}

TEST_F(TelasDePrecos, WhereStoresHaveTheirOwnCostsAProductIsGivenItsFirstHere)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET custo = 0 WHERE codigo = 14");
    // A cost of 0 leaves the field open even to this user, who may not change costs. Once 0,40 is
    // saved the second pass finds it closed.
    for (const bool primeiro : {true, false}) {
        aoAbrir<TFormPrecificacaoItem>([&](auto&) {
            EXPECT_EQ(controle("edtCusto").isEnabled(), primeiro);
            if (primeiro)
                preenche("edtCusto", "0,40\n");
            processa();
        });
        AbreTela(TelaPrecificacaoItem{14});
    }
    EXPECT_EQ(linhas("SELECT custo FROM function_estoque_auxiliar(1) WHERE codigo = 14"), QStringList{"0.4"});
}

TEST_F(TelasDePrecos, EnterAloneSavesNoPriceBelowTheCost)
{
    compraAzeite();
    SoTeclaEnter dono;
    const UsaOperador aoTeclado(dono);
    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        preenche("edtVenda", "1,50\n");
        tecla(Qt::Key_F7);
        // The price is compared with the net cost shown in the form, 1,72, and not with the 2,15
        // stored in the product. Enter declines, so the form is still open and has to be left with
        // Esc.
        EXPECT_THAT(dono.perguntas, testing::ElementsAre(Contem("R$ 1,50, está abaixo do custo, R$ 1,72")));
        tecla(Qt::Key_Escape);
    });
    AbreTela(TelaPrecificacaoItem{2});
    EXPECT_EQ(azeite(), "2.15|0|60|20|0");
}

TEST_F(TelasDePrecos, WithoutAMarginEnterProposesNoPriceAndWithOneTheSuggested)
{
    banco.ExecutaSQL("UPDATE estoque SET custo = 10, lucro = 0, venda = 0 WHERE codigo = 1");
    const TelaPrecificacaoItem daCompra{.produto = 1, .naoSalvarVenda = true};
    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        EXPECT_EQ(foco(), "edtVenda");
        // Without a margin there is nothing to suggest: Enter leaves the price at 0 instead of
        // proposing the bare cost of 10.
        digita("\n");
        processa();
    });
    EXPECT_EQ(AbreTela(daCompra), 0);
    aoAbrir<TFormPrecificacaoItem>([&](auto&) {
        tecla(Qt::SHIFT | Qt::Key_Backtab);
        EXPECT_EQ(foco(), "edtLucro");
        digita("60\n");
        EXPECT_EQ(textos({"edtSugerido", "edtVenda"}), "16,00 16,00");
        processa();
    });
    EXPECT_EQ(AbreTela(daCompra), 16);
}

TEST_F(TelasDePrecos, ASimplesStoreShowsNoCreditsAndNoTaxes)
{
    compraAzeite();
    // This has to come after compraAzeite, which sets the regime to 3, the one that shows the
    // credits.
    SessaoAtual().filial.enquadFisco = 1;
    SessaoAtual().usuario.direitos.proibe("nEstAlterarMargemLucro");
    TFormPrecificacaoItem form({3});
    mostra(form);
    // Product 3 isn't in the purchase, so there is no number and no date, and the price is worked
    // out from its own row: 18,75 plus 60% is 30,00.
    EXPECT_EQ(textos({"edtNumero", "edtDtEntrada", "edtCusto", "edtSugerido"}), "-- Sem Registro 18,75 30,00");
    EXPECT_FALSE(controle("PnlFormacaoCusto").isVisible() || controle("edtICMVenda").isVisible());
    EXPECT_EQ(foco(), "edtVenda");
    fotografa(form, "TFormPrecificacaoItem-simples");
}

TEST_F(TelasDePrecos, ManyPricesGoUpAtOnceAndQuantityPricesFollow)
{
    GravaConfig({{"ECFPRECODIFERENCIADO", "TRUE"}, {"EstComissaoItem", "TRUE"}});
    TFormEstPrecificacaoManual form;
    mostra(form);
    EXPECT_EQ(avisoAoProcessar(), "Registro não selecionado.");
    EXPECT_EQ(aviso([] { tecla(Qt::Key_F2); }), "Favor informar a descrição.");
    preenche("edtCusto", "99\n");
    // The leading % finds the words anywhere in the name, and the accent in "serrá" makes no
    // difference to the search.
    preenche("edtNome", "%serrá azul 1\n");
    EXPECT_EQ(texto("edtCusto"), "0,00") << "this shop may not change costs";
    EXPECT_THAT(tela::linhas("grid"), testing::ElementsAre(Contem("12|AGUA"), Contem("3|CERVEJA")));
    // F8 marks the whole list and, pressed again, unmarks it. After that Enter marks the first row
    // and F6 the second, and both products change at the end.
    tecla(Qt::Key_F8);
    tecla(Qt::Key_F8);
    EXPECT_EQ(avisoAoProcessar(), "Nenhum registro selecionado!");
    digita("\n");
    tecla(Qt::Key_Down);
    tecla(Qt::Key_F6);

    // While the choice is a fixed value, "30%" is refused and the field emptied, and -3 loses its
    // sign. Only after boxAplic is changed does the 10 typed below mean a percentage.
    EXPECT_THAT(aviso([] { preenche("edtVenda", "30%\n"); }), Contem("\"Percentual sobre o Valor\" em \"Aplicar\""));
    EXPECT_EQ(texto("edtVenda"), "0,00") << "not R$ 30,00 for each product";
    preenche("edtVenda", "-3\n");
    EXPECT_EQ(texto("edtVenda"), "3,00");
    escolhe("boxAplic", 1);
    preenche("edtVenda", "10\n");
    preenche("edtFabricante", "7\n"); // A supplier, who makes his goods.
    preenche("edtSubgrupo", "2\n");
    preenche("edtNCM", "2203000\n");
    form.resize(1016, 736);
    fotografa(form, "TFormEstPrecificacaoManual-preenchido");
    EXPECT_EQ(avisoAoProcessar(), "Código NCM deve ter 8 dígitos.");
    controle<TAlignEdit>("edtNCM").clear();
    clica("boxRecalcVenda");
    EXPECT_THAT(avisoAoProcessar(), Contem("não pode ser informado"));
    EXPECT_EQ(linhas("SELECT 1 FROM estoque WHERE alterado IS NOT NULL"), QStringList());
    clica("boxRecalcVenda");

    EXPECT_EQ(avisoAoProcessar(), "Registros atualizados com sucesso!");
    // 10% takes 30 to 33 and 3 to 3.30. The water's prices by quantity follow its new price at
    // their own discounts: 10% off 3.30 is 2.97, and 20% off is 2.64.
    EXPECT_EQ(linhas("SELECT codigo, venda, ultvenda, subgrupo FROM estoque WHERE alterado IS NOT NULL ORDER BY 1"),
              (QStringList{"3|33|30|2", "12|3.3|3|2"}));
    EXPECT_EQ(linhas("SELECT valor FROM est_precoporquant ORDER BY quant"), (QStringList{"2.97", "2.64"}));
    EXPECT_EQ(textos({"edtVenda", "edtSubgrupo"}), "0,00 % 0");
    EXPECT_EQ(foco(), "boxOp");

    preenche("edtNome", "CAFE\n");
    tecla(Qt::Key_F8);
    preenche("edtVenda", "10\n");
    clica("boxArquivo");
    EXPECT_THAT(avisoAoProcessar(), Contem("só para a Planilha de Solicitações, e não para os produtos."));
}

TEST_F(TelasDePrecos, AnUnknownRateTypedBeforeAClickOnATabIsGivenToNoProduct)
{
    const QStringList antes = linhas("SELECT codigo, aliquota FROM estoque ORDER BY 1");
    TFormEstPrecificacaoManual form;
    mostra(form);
    preenche("edtNome", "%serra azul 1\n");
    tecla(Qt::Key_F8);
    // No Enter follows the 98, so it is the click on the tab that starts the lookup, as the field
    // loses the focus; the lookup's script must be waiting by then. Esc puts the rate back to 0,
    // which means no change: the save writes the subgroup and leaves the rates alone.
    preenche("edtAliq", "98");
    aoAbrir<TFormConsulta>([](auto&) { tecla(Qt::Key_Escape); });
    const auto* abas = form.findChild<QTabWidget*>();
    QTest::mouseClick(abas->tabBar(), Qt::LeftButton, {}, abas->tabBar()->tabRect(1).center());
    tela::espera([&] { return abas->currentIndex() == 1; });
    EXPECT_EQ(texto("edtAliq"), "0");
    preenche("edtSubgrupo", "2\n");
    EXPECT_THAT(avisoAoProcessar(), Contem("sucesso!"));
    EXPECT_EQ(linhas("SELECT codigo, aliquota FROM estoque ORDER BY 1"), antes);
}

TEST_F(TelasDePrecos, TheQuestionNamesEachChangeAndEnterAloneGivesNoneToSeveralProducts)
{
    TFormEstPrecificacaoManual form;
    mostra(form);
    SoTeclaEnter enter;
    // F7 here is a real save whenever Enter is enough to accept it, so the checks on alterado
    // below depend on the order of these calls.
    const auto pergunta = [&] {
        enter.perguntas.clear();
        const UsaOperador emUso(enter);
        tecla(Qt::Key_F7);
        return enter.perguntas.join("");
    };
    preenche("edtNome", "%serra azul 1\n");
    tecla(Qt::Key_F8);
    preenche("edtVenda", "8\n");
    EXPECT_EQ(pergunta(),
              "2 produtos: venda a R$ 8,00.\nSerão vendidos abaixo do custo:\n"
              "   3.CERVEJA ARTESANAL SERRA AZUL 1L\n\nDados OK?");
    // As a percentage the 8 raises both prices and the warning goes. Even so Enter saves nothing
    // while two products are marked; with one of them unmarked, below, it does.
    escolhe("boxAplic", 1);
    preenche("edtVenda", "8\n");
    clica("boxInativa");
    EXPECT_EQ(pergunta(), "2 produtos: venda +8%, inativar.\nDados OK?");
    EXPECT_EQ(linhas("SELECT 1 FROM estoque WHERE alterado IS NOT NULL"), QStringList());

    Foca(&controle("grid"));
    tecla(Qt::Key_F6);
    EXPECT_EQ(pergunta(), "1 produto: venda +8%, inativar.\nDados OK?");
    EXPECT_EQ(linhas("SELECT count(*) FROM estoque WHERE alterado IS NOT NULL"), QStringList{"1"});

    TFormEstPrecificacaoManual outra;
    mostra(outra);
    preenche("edtNome", "AZEITE\n");
    tecla(Qt::Key_F8);
    preenche("edtVenda", "3\n");
    EXPECT_THAT(pergunta(), Contem("1 produto: venda a R$ 3,00.\nSerão vendidos abaixo do custo"));
    EXPECT_EQ(linhas("SELECT count(*) FROM estoque WHERE venda = 3 AND codigo = 2"), QStringList{"0"});
}

TEST_F(TelasDePrecos, EscAsksBeforeItDiscardsWhatF7WouldChange)
{
    TFormEstPrecificacaoManual form;
    mostra(form);
    preenche("edtNome", "%serra azul 1\n");
    escolhe("boxAplic", 1);
    preenche("edtVenda", "8");
    // Esc clears the list without a question as long as F7 would have nothing to change, and
    // products that aren't marked count as nothing.
    EXPECT_THAT(perguntasDe(Qt::Key_Escape), testing::IsEmpty()) << "no product is marked";
    EXPECT_TRUE(tela::linhas("grid").isEmpty());

    preenche("edtNome", "%serra azul 1\n");
    tecla(Qt::Key_F8);
    preenche("edtVenda", "8");
    // Enter declines the save for these two products, so the change is still pending and Esc has
    // to ask. Enter declines that as well, which leaves the value and the marks in place; the yes
    // prepared below then clears the list.
    EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::ElementsAre(Contem("venda +8%")));
    EXPECT_THAT(perguntasDe(Qt::Key_Escape),
                testing::ElementsAre("O reajuste ainda não foi gravado. Deseja descartá-lo?"));
    EXPECT_EQ(texto("edtVenda"), "8,00 %");
    EXPECT_THAT(tela::linhas("grid"), testing::Each(Contem("Sim|")));
    operador.responde("Deseja descartá-lo?", true);
    tecla(Qt::Key_Escape);
    EXPECT_TRUE(tela::linhas("grid").isEmpty());
    EXPECT_EQ(linhas("SELECT 1 FROM estoque WHERE alterado IS NOT NULL"), QStringList());
}

TEST_F(TelasDePrecos, AProductWithoutAMarginIsNamedWhenPricesAreWorkedOutFromIt)
{
    banco.ExecutaSQL("UPDATE estoque SET lucro = CASE codigo WHEN 12 THEN 0 ELSE 50 END WHERE codigo IN (3, 12)");
    TFormEstPrecificacaoManual form;
    mostra(form);
    preenche("edtNome", "%serra azul 1\n");
    tecla(Qt::Key_F8);
    // 18.75 plus 50% is 28.125, stored as 28.13. Water has a margin of 0, which would bring its
    // price down to the bare cost; it keeps 3 and is named instead.
    clica("boxRecalcVenda");
    EXPECT_THAT(avisoAoProcessar(),
                testing::AllOf(Contem("sucesso!"), Contem("1 produto(s) sem margem"), Contem("12.AGUA"),
                               testing::Not(Contem("3.CERVEJA"))));
    EXPECT_EQ(linhas("SELECT venda FROM estoque WHERE codigo IN (3, 12) ORDER BY codigo"), (QStringList{"28.13", "3"}));
}

TEST_F(TelasDePrecos, AFinishedProductCostsItsMaterialsAndItsMakingOverItsYield)
{
    banco.ExecutaSQL("UPDATE estout SET custoprod_op = 30 WHERE codigo = 14");
    TFormEstPrecificacaoManual form;
    mostra(form);
    // With this choice F2 opens a lookup, and no description is asked for. Esc there cancels the
    // search with a message, and F8 accepts it.
    escolhe("boxOp", 2);
    aoAbrir<TFormConsulta>([](auto&) { tecla(Qt::Key_Escape); });
    EXPECT_EQ(aviso([] { tecla(Qt::Key_F2); }), "Solicitação não confirmada.");
    aoAbrir<TFormConsulta>([](auto&) { tecla(Qt::Key_F8); });
    tecla(Qt::Key_F2);
    tecla(Qt::Key_F6);
    // Present and new figures stand side by side: cost 10,56 and 5,40, price 16,90 and 8,64, which
    // is 5,40 plus the margin of 60%. The price falls, so the question names the product and Enter
    // alone doesn't save it.
    EXPECT_THAT(tela::linhas("grid"), testing::Contains("Sim|14|PAO FRANCES KG|10,56|5,40|60,00%|16,90|8,64|Ativo"));
    SoTeclaEnter enter;
    {
        const UsaOperador emUso(enter);
        tecla(Qt::Key_F7);
    }
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre("1 produto: custo e venda pela composição.\nFicarão mais baratos:\n"
                                     "   14.PAO FRANCES KG: de 16,90 para 8,64\n\nDados OK?"));
    EXPECT_EQ(linhas("SELECT venda FROM estoque WHERE codigo = 14"), QStringList{"16.9"});
    aoAbrir<TFormArquivoDeTexto>([](auto&) {
        EXPECT_THAT(texto("edtTexto"), Contem("14 | Preço anterior: 16,90 | Novo Preço: 8,64"));
        tecla(Qt::Key_Escape);
    });
    EXPECT_EQ(avisoAoProcessar(), "Registros atualizados com sucesso!");
    EXPECT_EQ(linhas("SELECT custo, venda, ultvenda FROM estoque WHERE codigo = 14")[0], "5.4|8.64|16.9");

    // With a margin of 0 the composition gives no price to sell at, so the product keeps the one
    // it has and is counted in the message.
    banco.ExecutaSQL("UPDATE estoque SET lucro = 0 WHERE codigo = 14");
    escolhe("boxOp", 2);
    aoAbrir<TFormConsulta>([](auto&) { tecla(Qt::Key_F8); });
    tecla(Qt::Key_F2);
    tecla(Qt::Key_F6);
    aoAbrir<TFormArquivoDeTexto>([](auto&) { tecla(Qt::Key_Escape); });
    EXPECT_THAT(avisoAoProcessar(), Contem("1 produto(s) sem margem de lucro ou sem custo ficaram com o preço"));
}

TEST_F(TelasDePrecos, ABoxOfWhatHasJustBecomeDearerIsNamedToBePricedAgain)
{
    // Product 13 contains 14, and both are priced in the same run. The new cost of 13 still rests
    // on what 14 cost before, so it is out of date once 14 is saved. The second run finds 14
    // settled and has nothing to name.
    banco.executaRoteiro(
        "UPDATE estoque SET tipo = '04', lucro = 60, custo = 1 WHERE codigo IN (13, 14);"
        "INSERT INTO prodcad VALUES (13, 14, 12); INSERT INTO estout (codigo, rendprod) VALUES (13, 1)");
    const auto aplica = [&] {
        escolhe("boxOp", 2);
        aoAbrir<TFormConsulta>([](auto&) { tecla(Qt::Key_F8); });
        tecla(Qt::Key_F2);
        tecla(Qt::Key_F8);
        aoAbrir<TFormArquivoDeTexto>([](auto&) { tecla(Qt::Key_Escape); });
        return avisoAoProcessar();
    };
    TFormEstPrecificacaoManual form;
    mostra(form);
    EXPECT_EQ(
        aplica().section("\n\n", 1),
        "Pesquise e aplique de novo estes, que levam produtos cujo custo só agora mudou:\n   13.CESTA CAFE DA MANHA");
    EXPECT_EQ(aplica(), "Registros atualizados com sucesso!");
}

TEST_F(TelasDePrecos, MassPricingNeedsTheRegistrysRights)
{
    SessaoAtual().usuario.direitos.proibe("NCADESTCAD");
    EXPECT_THAT(falhaDe([] { AbreTela(TelaPrecificacaoAvulsa{}); }), Contem("Restrita"));
}

TEST_F(TelasDePrecos, SavedCommissionsAreCopiedToOtherProducts)
{
    // This older row of product 3 has to disappear: copying replaces the commissions of a product
    // and doesn't add to them.
    banco.ExecutaSQL("INSERT INTO est_comissaopordesc VALUES (3, 50, 1)");
    TFormRegEst_ComissaoPorDesconto form(12);
    mostra(form);
    const auto inclui = [&](const QString& teclas) {
        return aviso([&] {
            preenche("edtPercDesc", teclas);
            tecla(Qt::Key_F5);
        });
    };
    EXPECT_THAT(inclui("0\n3"), Contem("deve ser maior que 0"));
    inclui("5\n3");
    inclui("20\n0,5");
    EXPECT_THAT(inclui("5\n1"), Contem("já informado"));
    // The 10 just included is the current row, so F3 deletes it, and it is missing from both
    // products at the end.
    inclui("10\n2");
    operador.responde("Confirma a exclusão", true);
    tecla(Qt::Key_F3);
    // Copying to others is closed until the rows are saved, because the saved ones are what is
    // copied.
    EXPECT_FALSE(controle("btnAplicarOutros").isEnabled());
    processa();

    // Opened from here, the price form works in another mode: Panel1 is hidden and F7 copies the
    // commissions. The first Esc leaves that mode and empties the list, and the second closes the
    // form.
    aoAbrir<TFormEstPrecificacaoManual>([&](auto&) {
        EXPECT_FALSE(controle("Panel1").isVisible());
        preenche("edtNome", "%serra azul 1\n");
        tecla(Qt::Key_F8);
        EXPECT_EQ(avisoAoProcessar(), "Concluído!");
        tecla(Qt::Key_Escape);
        EXPECT_TRUE(tela::linhas("grid").isEmpty() && controle("Panel1").isVisible());
        tecla(Qt::Key_Escape);
    });
    tecla(Qt::Key_F8);
    EXPECT_EQ(linhas("SELECT * FROM est_comissaopordesc ORDER BY 1, 2"),
              (QStringList{"3|5|3", "3|20|0.5", "12|5|3", "12|20|0.5"}));
}

TEST_F(TelasDePrecos, QuantityPricesAreCheckedLoggedAndAtMostSix)
{
    aoAbrir<TFormRegEst_PrecoDiferenciado>([&](auto&) {
        EXPECT_TRUE(operador.viu("Enquanto houver promoção ativa"));
        // The keys are quantity, price and discount. From a price of 10, a discount of 12,5% gives
        // 8,75, while 101% would give less than 0. The quantities accepted are 2, 3, 4, 5, 6 and
        // 7, so 8 would be a seventh row and meets the limit.
        const std::pair<const char*, const char*> casos[] = {
            {"2\n10,01", "menor que o preço de venda"},
            {"2\n9\n101", "maior que 0"},
            {"1\n9", "maior que 1"},
            {"2\n9", ""},
            {"2\n8", "Quantidade já lançada"},
            {"3\n9", "Preço Unitário já lançado"},
            {"3\n\n12,5", ""},
            {"4\n8", ""},
            {"5\n7", ""},
            {"6\n6", ""},
            {"7\n5", ""},
            {"8\n4", "Limite de cadastro"},
        };
        for (const auto& [teclas, recusa] : casos) {
            const QString dito = aviso([&] {
                preenche("edtQuant", teclas);
                tecla(Qt::Key_F5);
            });
            EXPECT_TRUE(*recusa ? dito.contains(recusa) : dito.isEmpty()) << teclas << ": " << dito.toStdString();
        }
        EXPECT_EQ(linhas("SELECT 1 FROM est_precoporquant WHERE codprod = 1"), QStringList());
        // F3 deletes the last row, 7. The 8 that was refused is still in the fields, so F7 asks
        // about it: the first answer returns to the form, the second drops it and lets the save go
        // on.
        operador.responde("Confirma a exclusão", true);
        tecla(Qt::Key_F3);
        operador.responde("O item 8 foi digitado e não foi incluído", false);
        tecla(Qt::Key_F7);
        operador.responde("foi digitado e não foi incluído", true);
        processa();
    });
    AbreTela(TelaPrecosPorQuantidade{.produto = 1, .promocaoAtiva = true});
    EXPECT_EQ(linhas("SELECT quant, valor, percdesc FROM est_precoporquant WHERE codprod = 1 ORDER BY 1"),
              (QStringList{"2|9|10", "3|8.75|12.5", "4|8|20", "5|7|30", "6|6|40"}));

    TFormRegEst_PrecoDiferenciado form({1});
    mostra(form);
    EXPECT_EQ(tela::linhas("grid").value(1), "3,00|8,75|12,5%");
    aoAbrir<TFormRegLogCad>([](auto&) {
        // Six rows included and one deleted make seven entries. The deleted one is logged too,
        // although it never reached the table of prices.
        EXPECT_THAT(tela::linhas("dbGrid"),
                    testing::AllOf(testing::SizeIs(7), testing::Contains(Contem("Exclusão|'7,00'|'5,00'"))));
        const auto& dbGrid = controle<GradeBase>("dbGrid");
        EXPECT_EQ(std::pair(dbGrid.colunaChamada("Quantidade"), dbGrid.colunaChamada("Preço")), std::pair(3, 4));
        tecla(Qt::Key_Escape);
    });
    tecla(Qt::Key_F9);
}

TEST_F(TelasDePrecos, APromotionReplacesOnlyTheProductsOwnAndItsPeriodIsRemembered)
{
    AjustaRelogio(QDateTime({2027, 6, 15}, {12, 0}));
    // The row for 2030 reads 0|5 below: it belongs to neither store 1 nor store 2, and has to
    // outlive the save.
    banco.executaRoteiro(
        "INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL');"
        "INSERT INTO ipromoc (codprod, promocv, data1, data2) VALUES (11, 5, '2030-01-01', '2030-01-02')");
    // The limit lies an hour after the set clock, so a promotion that the save has ended at the
    // current time drops out of the result.
    const Sql promocoes =
        "SELECT codfil, promocv FROM ipromoc WHERE codprod = 11 AND data2 > '2027-06-15 13:00' ORDER BY 1";
    SessaoAtual().multiLojas = true;
    aoAbrir<TFormRegEstoquePromocItem>([&](auto&) {
        EXPECT_THAT(texto("lblTitle2"), Contem("Vale em todas as lojas."));
        EXPECT_EQ(texto("edtValor"), "6,49");
        EXPECT_THAT(aviso([] { digita("7\n01062027\n903\n"); }), Contem("Hora informada está inválida"));
        preenche("edtH1", "08\n31052027\n18\n");
        EXPECT_THAT(avisoAoProcessar(), Contem("não pode ser maior que final"));
        // 12:00 on the 15th is the very time the clock is set to, so a promotion ending then would
        // be over already.
        preenche("edtDt2", "15062027\n12\n");
        EXPECT_THAT(avisoAoProcessar(), Contem("nunca valeria"));
        EXPECT_EQ(linhas(promocoes), (QStringList{"0|5", "1|6.49"}));
        preenche("edtDt2", "30062027\n18\n");
        processa();
    });
    EXPECT_TRUE(AbreTela(TelaPromocaoItem{11}));
    EXPECT_EQ(linhas(promocoes), (QStringList{"0|5", "1|7", "2|7"}));

    TFormRegEstoquePromocItem outro(1);
    mostra(outro);
    EXPECT_EQ(textos({"edtValor", "edtDt1", "edtH1", "edtDt2", "edtH2"}), "0,00 01/06/2027 08:00 30/06/2027 18:00");
}

/// Rice that costs 18,00 and sells at 24,90, and a clerk who types 10 for "10% off".
class PrecoAbaixoDoCusto : public TelasDePrecos {
protected:
    PrecoAbaixoDoCusto()
    {
        AjustaRelogio(QDateTime({2027, 6, 15}, {12, 0}));
        banco.executaRoteiro("DELETE FROM ipromoc; UPDATE estoque SET custo = 18, venda = 24.9 WHERE codigo = 1");
    }

    /// Enter keeps the price from being saved, and "Sim" saves it.
    void soComSim(const Sql& gravado)
    {
        // gravado must be a query that gives no row before the save and "10" after it. The warning
        // and "Dados OK?" come in one question, so a prepared answer to the warning settles both.
        EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::ElementsAre(alerta + "\nDados OK?"));
        EXPECT_EQ(linhas(gravado), QStringList());
        operador.responde(alerta, true);
        tecla(Qt::Key_F7);
        EXPECT_EQ(linhas(gravado), QStringList{"10"});
    }

    const QString alerta = "O preço de venda, R$ 10,00, está abaixo do custo, R$ 18,00.";
    // The leading line break leaves the price field; what follows is start date and hour, then end
    // date and hour. The clock set above falls inside this period.
    const QString junho = "\n01062027\n08\n30062027\n18\n";
};

TEST_F(PrecoAbaixoDoCusto, APromotionIsSavedOnlyByAYes)
{
    const Sql gravado = "SELECT promocv FROM estoque WHERE codigo = 1 AND promocv > 0";
    TFormRegEstoquePromocItem form(1);
    mostra(form);
    preenche("edtValor", "10" + junho);
    soComSim(gravado);

    // 10 is the price already saved, so keeping it while the end date changes brings no second
    // warning. 22,41 is 10% off 24,90 and above the cost of 18. Enter is enough to save either.
    for (const QString preco : {"10", "22,41"}) {
        TFormRegEstoquePromocItem outra(1);
        mostra(outra);
        preenche("edtValor", preco + "\n");
        preenche("edtDt2", "29062027\n");
        EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::ElementsAre("Dados OK?"));
    }
    EXPECT_EQ(linhas(gravado), QStringList{"22.41"});
}

TEST_F(PrecoAbaixoDoCusto, ATablesPriceAndPromotionAreSavedOnlyByAYes)
{
    TFormRegEstoqueTabpreco form(1);
    mostra(form);
    // Rows count from 0, so this is the fourth table, the one that adds 10% to the product's
    // price.
    controle<GradeBase>("grid").vaiPara(3);
    tecla(Qt::Key_F4);
    preenche("edtPromocv", "10" + junho);
    soComSim("SELECT promocv FROM at_preco WHERE codprod = 1 AND promocv > 0");
    tecla(Qt::Key_F4);
    preenche("edtPrecoTab", "10\n");
    soComSim("SELECT venda FROM at_preco WHERE codprod = 1 AND venda > 0");

    tecla(Qt::Key_F4);
    preenche("edtPrecoTab", "24\n22,41\n");
    EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::IsEmpty());
    EXPECT_EQ(linhas("SELECT venda, promocv FROM at_preco WHERE codprod = 1"), QStringList{"24|22.41"});

    // The product now sells below its cost of 18. Typing the 17,00 that the form already showed
    // asks nothing, yet it is stored as the table's own price.
    banco.ExecutaSQL("UPDATE estoque SET venda = 17 WHERE codigo = 1");
    TFormRegEstoqueTabpreco outra(1);
    mostra(outra);
    tecla(Qt::Key_F4);
    preenche("edtPrecoTab", "17\n");
    EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::IsEmpty()) << "it is the price that was shown";
    EXPECT_EQ(tela::linhas("grid").value(0).section('|', 4, 4), "17,00");
}

TEST_F(TelasDePrecos, APromotionThatLowersNoPriceOrSellsAPackageBelowItsCostIsSavedOnlyByAYes)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    // At 3,10 the package of 12 costs 37,20 less 12.5%, which is 32,55 and below 12 times 2,80,
    // 33,60. At 3,20 it comes to exactly 33,60, which isn't below. The package of 24 at half price
    // would be far below its cost in both cases, but a code that begins with F7| isn't looked at.
    banco.executaRoteiro("DELETE FROM ipromoc; DELETE FROM estcod WHERE codigo = 1;"
                         "UPDATE estoque SET custo = 2.8, venda = 4, descplano = '1' WHERE codigo = 1;"
                         "INSERT INTO estcod (codigo, ean, fator, difvenda) VALUES (1, '789', 1, 0),"
                         "  (1, '17891', 12, -12.5), (1, '27891', 6, -5), (1, 'F7|CX-1', 24, -50)");
    // The table adds 10%, so its price is 4,40. A promotion at 4 lowers that and asks nothing,
    // while in the product's own form it equals the price and brings the warning.
    const struct {
        QString preco, naLoja, naTabela;
    } casos[] = {
        {"10", "A promoção, R$ 10,00, não está abaixo do preço de venda, R$ 4,00.\nDados OK?",
         "A promoção, R$ 10,00, não está abaixo do preço de venda, R$ 4,40.\nDados OK?"},
        {"4", "A promoção, R$ 4,00, não está abaixo do preço de venda, R$ 4,00.\nDados OK?", ""},
        {"3,1", "Embalagem de 12: O preço de venda, R$ 32,55, está abaixo do custo, R$ 33,60.\nDados OK?",
         "Embalagem de 12: O preço de venda, R$ 32,55, está abaixo do custo, R$ 33,60.\nDados OK?"},
        {"3,2", "Dados OK?", ""},
    };
    // No clock is set here, so the period is wide enough to be running whenever the test is.
    const QString periodo = "\n01012020\n08\n31122099\n18\n";
    for (const auto& [preco, naLoja, naTabela] : casos) {
        TFormRegEstoquePromocItem daLoja(1);
        mostra(daLoja);
        preenche("edtValor", preco + periodo);
        EXPECT_EQ(perguntasDe(Qt::Key_F7).join(u'|'), naLoja);
        banco.executaRoteiro("DELETE FROM at_preco; UPDATE estoque SET promocv = 0");
        TFormRegEstoqueTabpreco daTabela(1);
        mostra(daTabela);
        controle<GradeBase>("grid").vaiPara(3);
        tecla(Qt::Key_F4);
        preenche("edtPromocv", preco + periodo);
        EXPECT_EQ(perguntasDe(Qt::Key_F7).join(u'|'), naTabela);
    }
}

TEST_F(TelasDePrecos, APromotionAboveAPriceByQuantityThatItSuspendsNamesTheFirst)
{
    banco.executaRoteiro("UPDATE estoque SET custo = 2, venda = 3.99 WHERE codigo = 1;"
                         "INSERT INTO est_precoporquant VALUES (1, 6, 3.49, 0), (1, 12, 3.29, 0)");
    const auto alerta = [&](Currency preco) { return AlertaDaPromocao(preco, CarregaPromocaoDoItem(banco, 1).bases); };
    EXPECT_EQ(alerta(3.69_rs), "") << "a shop without prices by quantity";
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    EXPECT_EQ(alerta(3.69_rs), "A partir de 6, custa R$ 3,49 sem a promoção.");
    // A promotion equal to a price by quantity isn't above it, so 3,49 passes the price from 6 on
    // and is caught by the one from 12 on.
    EXPECT_EQ(alerta(3.49_rs), "A partir de 12, custa R$ 3,29 sem a promoção.");
    EXPECT_EQ(alerta(3.29_rs), "");
}

TEST_F(PrecoAbaixoDoCusto, APriceByQuantityIsSavedOnlyByAYes)
{
    const auto inclui = [](const QString& teclas) {
        preenche("edtQuant", teclas);
        tecla(Qt::Key_F5);
    };
    const Sql gravado = "SELECT valor FROM est_precoporquant WHERE codprod = 1 ORDER BY quant";
    TFormRegEst_PrecoDiferenciado form({1});
    mostra(form);
    inclui("12\n10");
    soComSim(gravado);

    TFormRegEst_PrecoDiferenciado outro({1});
    mostra(outro);
    // 20 is above the cost of 18, and the 10 saved before isn't asked about again.
    inclui("24\n20");
    EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::ElementsAre("Dados OK?"));
    EXPECT_EQ(linhas(gravado), (QStringList{"10", "20"}));
}

TEST_F(TelasDePrecos, APromotionSaysThatItTakesTheProductsPackagesAlong)
{
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, fator) VALUES (1, 'F7|CX-1', 24)");
    const auto subtitulo = [](int produto) {
        TFormRegEstoquePromocItem promocao(produto);
        mostra(promocao);
        return texto("lblTitle2");
    };
    // Product 8 has packages that follow the promotion, but nothing is said of them until the
    // setting is on. Product 1 gets no such sentence even then, as the code added above begins
    // with F7|.
    EXPECT_THAT(subtitulo(8), testing::Not(Contem("embalagens")));
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    EXPECT_THAT(subtitulo(1), testing::Not(Contem("embalagens")));
    SessaoAtual().multiLojas = true;
    EXPECT_THAT(subtitulo(8), Contem("em todas as lojas. As embalagens acompanham."));
}

TEST_F(TelasDePrecos, ARunningPromotionGoesOnUntilTheNextMonthsBegins)
{
    AjustaRelogio(QDateTime({2026, 12, 30}, {10, 15}));
    banco.ExecutaSQL("DELETE FROM ipromoc");
    banco.ExecutaSQL("UPDATE estoque SET promocv = 0");
    const auto abre = [&](const std::function<void()>& roteiro) {
        aoAbrir<TFormRegEstoquePromocItem>([&](auto&) { roteiro(); });
        return AbreTela(TelaPromocaoItem{11});
    };
    const auto salva = [&](const QString& digitado) {
        EXPECT_TRUE(abre([&] {
            preenche("edtValor", digitado);
            processa();
        }));
    };
    const auto precoEm = [&](const QDate& dia) {
        // The clock is put back after the reading, because the next form takes its idea of today
        // from it.
        AjustaRelogio(QDateTime(dia, {10, 15}));
        const Currency preco = PrecoDoProduto(banco, 11);
        AjustaRelogio(QDateTime({2026, 12, 30}, {10, 15}));
        return preco;
    };
    const QString janeiro = "7\n01012027\n0000\n31012027\n2359\n";
    const auto mostrado = [] { return textos({"edtValor", "edtDt1", "edtH1", "edtDt2", "edtH2"}); };

    abre([&] {
        EXPECT_EQ(mostrado(), "0,00 30/12/2026 00:00 30/12/2026 23:59");
        tecla(Qt::Key_Escape);
    });
    salva("6,49\n01122026\n0000\n31122026\n2359\n");
    salva(janeiro);
    EXPECT_EQ(precoEm({2026, 12, 30}), 6.49_rs);
    EXPECT_EQ(precoEm({2027, 1, 2}), 7);

    // A price of 0 ends first the later one, and then the one that is running.
    salva("0\n");
    EXPECT_EQ(precoEm({2027, 1, 2}), 8);
    abre([&] {
        EXPECT_EQ(mostrado(), "6,49 01/12/2026 00:00 31/12/2026 23:59");
        preenche("edtValor", "0\n");
        processa();
    });
    // The running promotion isn't deleted: its row stays, with the end brought forward to now.
    EXPECT_EQ(linhas("SELECT promocv FROM ipromoc WHERE data2 < '2026-12-30 11:00'"), QStringList{"6.49"})
        << "the labels that still show it are found by this";

    salva("6,49\n01122026\n0000\n31122026\n2359\n");
    salva(janeiro);
    // From 30 December to 10 January it meets both the running promotion and January's. Neither
    // comes back after it, so 5 is the one price left with an end still ahead.
    salva("5\n30122026\n0000\n10012027\n2359\n");
    EXPECT_EQ(linhas("SELECT promocv FROM ipromoc WHERE data2 > '2026-12-30 11:00'"), QStringList{"5"})
        << "it overlaps both";
}

TEST_F(TelasDePrecos, AnEveningsPromotionIsProposedForTheNextEvening)
{
    banco.ExecutaSQL("DELETE FROM ipromoc");
    const auto proposto = [](int produto) {
        TFormRegEstoquePromocItem form(produto);
        mostra(form);
        return textos({"edtValor", "edtDt1", "edtH1", "edtDt2", "edtH2"});
    };
    AjustaRelogio(QDateTime({2026, 12, 30}, {10, 0}));
    TFormRegEstoquePromocItem form(11);
    mostra(form);
    preenche("edtValor", "7\n30122026\n18\n30122026\n21\n");
    processa();
    EXPECT_EQ(proposto(11), "7,00 30/12/2026 18:00 30/12/2026 21:00");
    // The hours stay and the day moves. At 22:00 the evening is over, so the next day is proposed;
    // at 19:00 it isn't, so the same day is. Product 1 gets the period too, though the promotion
    // was typed for 11.
    for (const auto& [agora, dia] : {std::pair{QDateTime({2026, 12, 30}, {22, 0}), "31/12/2026"},
                                     {QDateTime({2027, 1, 2}, {9, 0}), "02/01/2027"},
                                     {QDateTime({2027, 1, 2}, {19, 0}), "02/01/2027"}}) {
        AjustaRelogio(agora);
        for (const int produto : {11, 1})
            EXPECT_EQ(proposto(produto), QString("0,00 %1 18:00 %1 21:00").arg(dia));
    }

    AjustaRelogio(QDateTime({2027, 1, 2}, {9, 0}));
    TFormRegEstoquePromocItem deNovo(11);
    mostra(deNovo);
    // The price alone is typed, so the proposed evening is saved with it: the normal 8 holds at
    // 9:00, and 7 at 19:00.
    preenche("edtValor", "7\n");
    processa();
    EXPECT_EQ(PrecoDoProduto(banco, 11), 8);
    AjustaRelogio(QDateTime({2027, 1, 2}, {19, 0}));
    EXPECT_EQ(PrecoDoProduto(banco, 11), 7);
}

TEST_F(TelasDePrecos, AWeekendsPromotionIsProposedForTheNextWeekendWhichTheQuestionNames)
{
    banco.ExecutaSQL("DELETE FROM ipromoc");
    AjustaRelogio(QDateTime({2026, 12, 26}, {7, 0}));
    TFormRegEstoquePromocItem form(11);
    mostra(form);
    preenche("edtValor", "6,49\n26122026\n08\n27122026\n22\n");
    EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::ElementsAre("Dados OK?"));

    // A period from Saturday to Sunday moves by whole weeks: on Monday the 28th to the coming
    // weekend, and on Sunday the 10th, before 22:00, to the one still going on. The Friday comes
    // last because the clock stays there for the form that follows.
    for (const auto& [agora, periodo] :
         {std::pair{QDateTime({2026, 12, 28}, {9, 0}), "02/01/2027 08:00 03/01/2027 22:00"},
          {QDateTime({2027, 1, 10}, {9, 0}), "09/01/2027 08:00 10/01/2027 22:00"},
          {QDateTime({2027, 1, 1}, {9, 0}), "02/01/2027 08:00 03/01/2027 22:00"}}) {
        AjustaRelogio(agora);
        TFormRegEstoquePromocItem proposta(11);
        mostra(proposta);
        EXPECT_EQ(textos({"edtDt1", "edtH1", "edtDt2", "edtH2"}), periodo);
    }

    TFormRegEstoquePromocItem naSexta(11);
    mostra(naSexta);
    // The extra line breaks accept the proposed days and hours as they stand. The question names
    // them because the promotion won't start until the next day.
    preenche("edtValor", "6,49\n\n\n\n\n");
    EXPECT_THAT(perguntasDe(Qt::Key_F7),
                testing::ElementsAre("De sábado, 02/01 08:00, a domingo, 03/01 22:00.\nDados OK?"));
    EXPECT_EQ(PrecoDoProduto(banco, 11), 8);
    AjustaRelogio(QDateTime({2027, 1, 3}, {21, 0}));
    EXPECT_EQ(PrecoDoProduto(banco, 11), 6.49_rs);

    TFormRegEstoquePromocItem outroPreco(11);
    mostra(outroPreco);
    // It is Sunday at 21:00 and the promotion is running, so a new price would hold for one hour
    // more, which the question points out.
    preenche("edtValor", "6\n");
    EXPECT_THAT(perguntasDe(Qt::Key_F7),
                testing::ElementsAre("Este preço só vale até 03/01/2027 22:00:00: para a próxima promoção, informe as "
                                     "datas dela.\nDados OK?"));
    EXPECT_EQ(PrecoDoProduto(banco, 11), 6) << "Enter saves a price put right";
}

TEST_F(TelasDePrecos, ALaterPromotionNamesItsDaysToWhoeverMeansTheRunningOne)
{
    AjustaRelogio(QDateTime({2026, 6, 15}, {12, 0}));
    banco.ExecutaSQL("UPDATE ipromoc SET data1 = '2026-06-01', data2 = '2026-06-30 23:59'");
    banco.ExecutaSQL("UPDATE estoque SET promocdt1 = '2026-06-01', promocdt2 = '2026-06-30 23:59' WHERE codigo = 11");
    const Currency emCurso = PrecoDoProduto(banco, 11);
    // The cases follow on from each other. The first adds a promotion for Sunday the 21st, and
    // from then on the form shows that one. A price typed alone, or a 0, therefore changes the
    // later promotion, so the question names its days, while the price in force today stays the
    // same.
    for (const auto& [digitado, pergunta] : {std::pair{"6,10\n21062026\n00\n21062026\n2359\n", "Dados OK?"},
                                             {"6,20\n", "De domingo, 21/06 00:00, a domingo, 21/06 23:59.\nDados OK?"},
                                             {"0\n", "De domingo, 21/06 00:00, a domingo, 21/06 23:59.\nDados OK?"}}) {
        TFormRegEstoquePromocItem form(11);
        mostra(form);
        preenche("edtValor", digitado);
        EXPECT_THAT(perguntasDe(Qt::Key_F7), testing::ElementsAre(pergunta)) << digitado;
        EXPECT_EQ(PrecoDoProduto(banco, 11), emCurso);
    }
}

TEST_F(TelasDePrecos, ARunningPromotionIsEndedByItsDateWhichIsNotProposedAgain)
{
    AjustaRelogio(QDateTime({2026, 6, 15}, {12, 0}));
    banco.ExecutaSQL("UPDATE ipromoc SET data1 = '2026-06-01', data2 = '2026-06-30 23:59'");
    banco.ExecutaSQL("UPDATE estoque SET promocdt1 = '2026-06-01', promocdt2 = '2026-06-30 23:59' WHERE codigo = 11");
    aoAbrir<TFormRegEstoquePromocItem>([&](auto&) {
        preenche("edtValor", "6\n");
        // An end before today is a way to end the running promotion, provided the price is left as
        // it was. With a new price it would be a promotion that never holds, and it is refused.
        preenche("edtDt2", "14062026\n");
        EXPECT_THAT(avisoAoProcessar(), Contem("nunca valeria"));
        preenche("edtValor", "6,49\n");
        processa();
    });
    EXPECT_TRUE(AbreTela(TelaPromocaoItem{11}));
    EXPECT_EQ(PrecoDoProduto(banco, 11), 8);

    TFormRegEstoquePromocItem outro(1);
    mostra(outro);
    // The shortened period isn't carried over: another product is offered today alone.
    EXPECT_EQ(textos({"edtDt1", "edtDt2"}), "15/06/2026 15/06/2026");
}

TEST_F(TelasDePrecos, ATablesPriceAndPromotionAreSetAndClearedApart)
{
    AjustaRelogio(QDateTime({2027, 6, 15}, {12, 0}));
    // This promotion belongs to table 3 and must survive what is done to table 4 below.
    banco.ExecutaSQL("INSERT INTO ipromoc (codprod, cod_atpreco, promocv, data1, data2) "
                     "VALUES (1, 3, 9.5, '2027-06-01 08:00', '2027-06-30 18:00')");
    const Sql promocoes = "SELECT cod_atpreco, promocv FROM ipromoc WHERE codprod = 1 ORDER BY 1";
    const auto aPrazo = [] { return tela::linhas("grid").value(3); };
    // The keys start at the price and go on to the promotion, its start date and hour, and its end
    // date and hour. A refusal leaves the edit open, so the next call needs no F4.
    const auto salva = [&](const QString& teclas) {
        return aviso([&] {
            preenche("edtPrecoTab", teclas);
            tecla(Qt::Key_F7);
        });
    };
    TFormRegEstoqueTabpreco form(1);
    mostra(form);
    controle<GradeBase>("grid").vaiPara(3);
    tecla(Qt::Key_F4);
    EXPECT_EQ(texto("edtPrecoTab"), "11,00");
    EXPECT_THAT(salva("0\n0"), Contem("maior que 0"));
    EXPECT_THAT(salva("10,5\n9"), Contem("Data Inicial"));
    EXPECT_THAT(salva("10,5\n9\n01062027\n08\n01062027\n07"), Contem("maior que final"));
    fotografa(form, "TFormRegEstoqueTabpreco-editando");
    // 18:00 on the 14th is before the set clock. It is accepted because the promotion is already
    // running, and its note in edtObs goes. The second 30 sets the promotion up again for the
    // steps below.
    for (const QString fim : {"30", "14", "30"}) {
        salva("10,5\n9\n01062027\n08\n" + fim + "062027\n18");
        EXPECT_EQ(texto("edtObs").isEmpty(), fim == "14") << "a running one may be ended by its date";
        tecla(Qt::Key_F4);
    }
    tecla(Qt::Key_Escape);
    EXPECT_EQ(aPrazo(), "4|TABELA A PRAZO|10,00%|11,00|10,50|9,00");
    EXPECT_THAT(texto("edtObs"), Contem("Promoção: 9,00 entre 01/06/2027 08:00"));

    tecla(Qt::Key_F4);
    preenche("edtPromocv", "1");
    tecla(Qt::Key_Escape);
    operador.responde("TABELA A PRAZO: de R$ 10,50 para R$ 11,00", true);
    // F6 clears the table's own price, so the plan's 11,00 holds again, and the promotion of 9,00
    // is left as it is.
    tecla(Qt::Key_F6);
    EXPECT_EQ(aPrazo(), "4|TABELA A PRAZO|10,00%|11,00|0,00|9,00");
    EXPECT_EQ(linhas(promocoes), (QStringList{"3|9.5", "4|9"}));

    tecla(Qt::Key_F4);
    salva("10,5\n0");
    EXPECT_EQ(linhas(promocoes), QStringList{"3|9.5"});

    // Once over it isn't proposed, and with its own days it is refused.
    const QString emJunho = "\n9\n01062027\n08\n30062027\n18";
    tecla(Qt::Key_F4);
    salva("10,5" + emJunho);
    AjustaRelogio(QDateTime({2027, 7, 15}, {12, 0}));
    TFormRegEstoqueTabpreco emJulho(1);
    mostra(emJulho);
    controle<GradeBase>("grid").vaiPara(3);
    // In July the own price is still there, but the promotion no longer counts. Its dates aren't
    // proposed either, so 9 without dates is refused, and with those of June it would never hold.
    EXPECT_EQ(aPrazo(), "4|TABELA A PRAZO|10,00%|11,00|10,50|0,00");
    tecla(Qt::Key_F4);
    EXPECT_THAT(salva("10,5\n9"), Contem("Data Inicial"));
    EXPECT_THAT(salva("10,5" + emJunho), Contem("nunca valeria"));
    salva("10,6\n0");
    EXPECT_EQ(aPrazo(), "4|TABELA A PRAZO|10,00%|11,00|10,60|0,00");
}

TEST_F(TelasDePrecos, ARunningPromotionThatWasOnlyLookedAtIsNoNewPrice)
{
    banco.executaRoteiro(R"(
        INSERT INTO at_preco (codprod, planove, promocv, promocdt1, promocdt2)
        SELECT codprod, 4, promocv, data1, data2 FROM ipromoc WHERE codprod = 11;
        INSERT INTO ipromoc (codprod, cod_atpreco, promocv, data1, data2)
        SELECT codprod, 4, promocv, data1, data2 FROM ipromoc WHERE codprod = 11)");
    // The ends are read as full times and the promotions as whole rows, so any rewriting shows.
    // The form gives hours and minutes, and a save that rebuilt the end from its fields would drop
    // any seconds.
    const Sql estado = R"(SELECT e.dtultvnd, e.promocdt2::time, p.promocdt2::time,
                                 (SELECT string_agg(i::text, ' ') FROM ipromoc i WHERE codprod = 11)
                          FROM estoque e JOIN at_preco p ON p.codprod = e.codigo WHERE e.codigo = 11)";
    const QStringList antes = linhas(estado);
    TFormRegEstoqueTabpreco naTabela(11);
    mostra(naTabela);
    controle<GradeBase>("grid").vaiPara(3);
    tecla(Qt::Key_F4);
    EXPECT_EQ(textos({"edtPromocv", "edtH2"}), "6,49 23:59");
    digita("\n\n\n\n\n\n");
    tecla(Qt::Key_F7);
    EXPECT_EQ(linhas(estado), antes);

    TFormRegEstoquePromocItem doProduto(11);
    mostra(doProduto);
    digita("\n\n\n\n");
    processa();
    EXPECT_EQ(linhas(estado), antes);
}

TEST_F(TelasDePrecos, APromotionInATableLeavesThePriceAfterItToTheTable)
{
    AjustaRelogio(QDateTime({2027, 6, 15}, {12, 0}));
    TFormRegEstoqueTabpreco form(1);
    mostra(form);
    controle<GradeBase>("grid").vaiPara(3);
    tecla(Qt::Key_F4);
    EXPECT_EQ(texto("edtPrecoTab"), "11,00");
    preenche("edtPromocv", "9\n01062027\n08\n30062027\n18");
    tecla(Qt::Key_F7);
    // The fifth column, the table's own price, stays at 0,00: the 11,00 in the field came from the
    // plan and must not be stored along with the promotion.
    EXPECT_EQ(tela::linhas("grid").value(3), "4|TABELA A PRAZO|10,00%|11,00|0,00|9,00");

    tecla(Qt::Key_F4);
    preenche("edtPromocv", "0");
    tecla(Qt::Key_F7);
    EXPECT_EQ(tela::linhas("grid").value(3), "4|TABELA A PRAZO|10,00%|11,00|0,00|0,00") << "so does its end";
    banco.ExecutaSQL("UPDATE estoque SET venda = 20 WHERE codigo = 1");
    // Having no price of its own, the table follows the product: 20 plus the plan's 10% is 22.
    EXPECT_EQ(PrecoDoProduto(banco, 1, {.codigo = 4, .descAcresI = 10}), 22);
}

TEST_F(TelasDePrecos, OnlyAPriceThatWasTypedIsTheProductsOwnInATable)
{
    TFormRegEstoqueTabpreco form(1);
    mostra(form);
    controle<GradeBase>("grid").vaiPara(3);
    const QString doPlano = "4|TABELA A PRAZO|10,00%|11,00|0,00|0,00";
    // The field shows 11,00 in the three passes; what differs is whether it was typed. The pass
    // that types it comes last, because it leaves an own price behind and the others expect 0,00.
    for (const auto& [teclas, linha] :
         {std::pair{"", doPlano}, {"\n\n", doPlano}, {"11\n", "4|TABELA A PRAZO|10,00%|11,00|11,00|0,00"}}) {
        tecla(Qt::Key_Return);
        EXPECT_EQ(texto("edtPrecoTab"), "11,00");
        EXPECT_EQ(aviso([&] {
                      digita(teclas);
                      tecla(Qt::Key_F7);
                  }),
                  "");
        // The focus has to be back in the grid for the Return of the next pass to open the edit
        // again.
        EXPECT_EQ(foco(), "grid");
        EXPECT_EQ(tela::linhas("grid").value(3), linha);
    }
}

} // namespace
