/*
 * Drives the product registry through its keys and fields as a user would, and checks what it
 * shows, what it says and what reaches the database. A test usually sets options with liga or
 * GravaConfig, opens a product with abre, and saves with salva or salvaNovo. Answers to questions,
 * typed codes and the handlers of further windows are queued beforehand, since the key that opens
 * a window runs until the window is closed. aviso takes a message off the operator's list, so an
 * empty list at the end means that nothing else was said.
 */
#include "products/support/TesteDoCadastro.h"

#include "core/Sessao.h"
#include "platform/Arquivos.h"
#include "products/cadastro/PainelDoProduto.h"
#include "products/forms/RegistroDeTelas.h"
#include "products/forms/cadastro/FormRegEstoqueCodbar.h"
#include "products/forms/cadastro/FormsDeTributos.h"
#include "products/forms/cadastro/FormsDeVariacoes.h"
#include "products/forms/precos/FormPrecificacaoItem.h"
#include "products/forms/precos/FormsDeFaixas.h"
#include "products/forms/precos/FormsDePromocao.h"
#include "products/forms/precos/TelasDePrecos.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeEtiquetas.h"
#include "stock/TelasDeMovimentacao.h"
#include "stock/TelasDeProdutos.h"
#include "support/EtiquetasDeTamanho.h"
#include "support/IdasEVoltas.h"
#include "support/SoTeclaEnter.h"

#include <QFileDialog>

#include <future>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class CadastroDeProdutos : public TesteDoCadastro {
protected:
    // Registered before the key that opens the file dialog, which would otherwise wait for an
    // answer.
    static void escolhera(const QString& caminho)
    {
        tela::aoAbrir<QFileDialog>([=](auto&) {
            tela::controle<QLineEdit>("fileNameEdit").setText(caminho);
            tela::digita("\n");
        });
    }

    // The barcode is queued first: F5 asks for it before the new product's name can be typed.
    void inclui(const QString& codBarras, const QString& nome)
    {
        digitara(codBarras);
        tela::tecla(Qt::Key_F5);
        tela::digita(nome);
    }

    /// Saves a new product, and gives up the next one, which the registry starts by itself.
    void salvaNovo()
    {
        // The empty code answers the question for the next product, which opens during the save;
        // F6 then cancels that one.
        digitara("");
        salva();
        tela::tecla(Qt::Key_F6);
    }
};

TEST_F(CadastroDeProdutos, AtADistanceAProductWithMoreCodesWaitsForTheServerNoMore)
{
    CaboDeRede cabo(endereco);
    abre(1);
    // Counts the round trips to the server of one reload, with the product's three references set
    // to the given code.
    const auto idas = [&](int codigo) {
        banco.atualiza("estoque", {{"similar", codigo}, {"planocontaent", codigo}, {"planocontasaida", codigo}},
                       "codigo = 1");
        // This first reload is left out of the count, so that what is fetched just once does not
        // weigh in.
        tela::tecla(Qt::Key_F10);
        return ContaIdasEVoltas(banco, cabo, [] { tela::tecla(Qt::Key_F10); }).todas;
    };
    // With 1 there are three more references to name than with 0, yet the reload must wait no more
    // often.
    EXPECT_EQ(idas(1), idas(0));
}

TEST_F(CadastroDeProdutos, ANewProductGetsItsCodeBarcodeAndDefaults)
{
    liga({"EstNoBalanca", "Est_GeraEanAuto"});
    abre(1);
    // Three answers end up queued for one F5: the first two are refused, the second for being the
    // same code with a leading zero, and the empty one starts the product.
    digitara("7899900000011");
    digitara("07899900000011");
    inclui("", "PACOCA ROLHA");
    for (int vez = 0; vez < 2; ++vez)
        EXPECT_EQ(aviso(), "Código de Barras já cadastrado no item 1.CAFE TORRADO SERRA AZUL 250G.");
    tela::tecla(Qt::Key_F11);
    EXPECT_EQ(aviso(),
              "Função indisponível no modo inserção.\nSalve o produto antes (F7). Se outra inclusão começar, cancele-a "
              "(F6) e tecle F11.");
    // A margin of 75 % on a cost of 2.00 suggests 3.50. The price typed is the same, so the profit
    // is 1.50.
    tela::preenche("edtCusto", "2\n");
    tela::preenche("edtLucro", "75\n3,5\n");
    EXPECT_EQ(tela::texto("GetLucro"), "1,50");
    EXPECT_EQ(tela::texto("GetVendaSugerida"), "3,50");
    salvaNovo();

    // The generated barcode is a valid EAN-13: its digits at odd places add up to 6 and those at
    // even places to 0, so the check digit is 4.
    EXPECT_THAT(linhas("SELECT e.codigo, ean, nome, e.un, tipo, venda, custo, icms_sai, aliquota, ippt, iat, origem, "
                       "fatorc, descitem, situacao, usrultvnd, useratu, codfil_aux "
                       "FROM estoque e JOIN estcod USING (codigo) WHERE codigo > 200"),
                ElementsAre("201|3000201000004|PACOCA ROLHA|UN|00|3.5|2|T|35|T|A|0|1|1|A|2|2|1"));
    EXPECT_TRUE(integro(201));
    EXPECT_EQ(tela::texto("edtCodigo"), "201");
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

TEST_F(CadastroDeProdutos, TheShopsLabelOfASizeFindsItsProductAndIsNoBarcodeForAnother)
{
    LigaEtiquetasDeTamanho();
    const QString etiqueta = est_MontaCodBarGradeCor({.codigo = 10, .grade = 2, .cor = 1});
    abre(1);
    digitara(etiqueta);
    tela::tecla(Qt::CTRL | Qt::Key_F2);
    EXPECT_EQ(tela::texto("edtCodigo"), "10");
    // As the barcode of a new product the same label is refused twice, at the question before the
    // name and again at the save.
    digitara(etiqueta);
    inclui("", "BONE");
    EXPECT_THAT(aviso(), Contem("já cadastrado no item 10.CAMISETA"));
    tela::preenche("getCodbar", etiqueta);
    salva();
    EXPECT_THAT(aviso(), Contem("Já existe um item"));
}

TEST_F(CadastroDeProdutos, ANewProductsBarcodeIsCheckedAndAScaleItemTakesItsCode)
{
    liga({"Est_GradeCor"});
    SessaoAtual().usuario.direitos.proibe("nOutAtribGradeCor");
    abre(1);
    inclui("f7|x", "PRESUNTO");
    salva();
    EXPECT_THAT(aviso(), Contem("Caracter inválido"));
    tela::preenche("getCodbar", "7899900000028");
    salva();
    EXPECT_THAT(aviso(), Contem("Já existe um item"));
    tela::preenche("getCodbar", "abc1");
    salvaNovo();

    // A space ticks the scale box, and the code 555 gives way to the product's own, 202, which is
    // what ends up as its barcode.
    inclui("555", "MORTADELA");
    tela::preenche("edtBalanca", " ");
    salvaNovo();
    EXPECT_THAT(linhas("SELECT codigo, ean FROM estcod JOIN estinc USING (codigo) WHERE codigo > 200 ORDER BY 1"),
                ElementsAre("201|ABC1", "202|202"));
    EXPECT_THAT(operador.mensagens, IsEmpty());

    // With room for two digits in the scale's labels, product 203 no longer fits.
    GravaConfig({{"CALCBALANCA", "0"}, {"CodProdBalanca2", "3"}});
    inclui("", "QUEIJO");
    tela::preenche("edtBalanca", " ");
    salvaNovo();
    EXPECT_EQ(aviso(), "O código 203 não cabe nas etiquetas da balança, que levam 2 dígitos.");
}

TEST_F(CadastroDeProdutos, EnterInTheNameLeavesTheBarcodeThatWasScanned)
{
    abre(1);
    for (const QString lido : {"7891234567895", ""}) {
        // Enter after the name has to go on to the subgroup, which takes the 1. If it stopped at
        // the barcode, the 1 would replace the scanned code.
        inclui(lido, "CADERNO 96 FOLHAS\n1\n");
        EXPECT_EQ(tela::texto("getCodbar"), lido);
        EXPECT_EQ(tela::texto("edtNomeSub"), "MERCEARIA");
        salvaNovo();
    }
    EXPECT_THAT(
        linhas("SELECT e.codigo, subgrupo, ean FROM estoque e LEFT JOIN estcod USING (codigo) WHERE codigo > 200"),
        ElementsAre("201|1|7891234567895", "202|1|"));

    inclui("", "LAPIS\t");
    EXPECT_EQ(tela::foco(), "getCodbar");
}

TEST_F(CadastroDeProdutos, GoodsSavedWithoutTheNcmThatEachSaleNeedsAreNamedAtOnce)
{
    GravaConfig("EcfTipoEmissaoFiscal", "4");
    liga({"EstEmbalagemPorItem"});
    abre(1);
    inclui("", "BOLO DE MILHO");
    tela::preenche("edtPisCof", "1\n");
    // The message about the NCM has to come after the packages window, so none may be there while
    // that is open.
    tela::aoAbrir<TFormRegEstoqueCodbar>([&](auto&) {
        EXPECT_THAT(operador.mensagens, IsEmpty()) << "after this window it would be forgotten";
        tela::tecla(Qt::Key_Escape);
    });
    salva();
    EXPECT_THAT(aviso(),
                testing::AllOf(Contem("está sem o NCM"), Contem("use a unidade SE."), testing::Not(Contem("PIS"))));
    // F4 must edit the product just saved, though the save of a new product otherwise starts
    // another.
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(tela::texto("edtNome"), "BOLO DE MILHO") << "the NCM goes to the product that lacks it";
    tela::preenche("edtCodNcm", "19059090\n");
    salva();
    EXPECT_EQ(linhas("SELECT codncm FROM estoque WHERE codigo = 201"), QStringList{"19059090"});
    EXPECT_EQ(aviso(), "");

    // The changes pile up on the same row. The second case still has the seven-digit NCM and so
    // gets both complaints; the third mends the NCM and leaves the missing class.
    const std::pair<const char*, const char*> casos[] = {
        {"codncm = '1905909'", "O produto foi salvo, mas o NCM dele, 1905909, não tem 8 dígitos"},
        {"piscof = 0",
         "não tem 8 dígitos, e a venda ficaria sem NFC-e.\n"
         "Corrija o NCM no Cadastro de Produtos (F4, Tributação): ele está na nota do fornecedor.\n\n"
         "Além disso, está sem o código de PIS/COFINS"},
        {"codncm = '19059090'", "O produto foi salvo, mas está sem o código de PIS/COFINS"},
        {"piscof = 1", ""},
        {"codncm = '', tipo = '09'", ""},
        {"tipo = '07'", ""},
    };
    for (const auto& [mudanca, esperado] : casos) {
        banco.executaRoteiro(QString("UPDATE estoque SET %1 WHERE codigo = 201").arg(mudanca));
        AvisaSeFaltaNcm(banco, 201);
        const QString dito = aviso();
        // contains would accept anything for an empty text, so a case without a message is checked
        // apart.
        EXPECT_TRUE(*esperado ? dito.contains(esperado) : dito.isEmpty()) << mudanca << ": " << dito.toStdString();
    }
}

TEST_F(CadastroDeProdutos, InASimplesShopAProductSavedWithOnlyItsPriceHasThePisCofinsClassOfItsInvoices)
{
    RegistraTelasDeProdutos();
    GravaConfig("EcfTipoEmissaoFiscal", "4");
    SessaoAtual().filial.enquadFisco = 1;
    const QString arquivo = PastaTemp() + "regest.ini";
    GravaLinhas(arquivo, {"[REG]", "NOME=BALA DE MEL", "CODNCM=17049020", "EAN=7891234567895", "CUSTO=0,0875"});
    // AbreTela runs the whole window, so what is done in it is registered first.
    tela::aoAbrir<TFormRegEstoque>([&](auto&) {
        EXPECT_EQ(tela::texto("edtCusto"), "0,0875");
        tela::preenche("edtVenda", "0,20\n");
        salva();
    });
    AbreTela(TelaCadastroProduto{.codigo = -1, .ArquivoCadastroInicial = arquivo});
    EXPECT_THAT(linhas("SELECT p.saida FROM estoque e JOIN piscof p ON p.codigo = e.piscof WHERE e.codigo = 201"),
                ElementsAre("07"));
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

TEST_F(CadastroDeProdutos, WhatIsWrongIsRefusedAndNothingIsWritten)
{
    liga({"Est_FatorMultiplo", "EST_LOTE"});
    // Taken by growing prefixes below: each longer one satisfies the check that stopped the one
    // before and meets the next.
    const QList<std::pair<QString, QString>> glp{
        {"edtCodANP", "210203001"}, {"edtDescANP", "GLP"}, {"edtpGLP", "100"}, {"edtUN", "KG"}};
    // The same space in boxLote turns lots on for product 1 and off for product 9, which already
    // has them, so both refusals are met.
    const struct {
        QList<std::pair<QString, QString>> campos;
        const char* recusa;
        int produto = 1;
    } casos[] = {
        {{{"edtQuantMax", "5"}}, "Quantidade Mínima não pode ser maior"},
        {{{"edtMultiplo", "1,5"}}, "múltiplos decimais"},
        {{{"edtNome", ""}}, "Favor informar o campo \"Descrição\"."},
        {{{"edtUN", "G"}, {"edtBalanca", " "}}, "Item de balança"},
        {{{"boxLote", " "}}, "para ativação do controle por lote.\nConte 0 em Retaguarda, Estoque, Balanço"},
        {{{"boxLote", " "}}, "para desativação do controle por lote", 9},
        {glp.first(1), "Descrição ANP"},
        {glp.first(2), "igual 100%"},
        {glp.first(3), "Unidae de medida"},
        {glp, "Valor de partida"},
    };
    // Whole rows are compared at the end, so a refused save that wrote any column at all would
    // show.
    const QStringList antes = linhas("SELECT * FROM estoque WHERE codigo IN (1, 9) ORDER BY codigo");
    for (const auto& caso : casos) {
        abre(caso.produto);
        tela::tecla(Qt::Key_F4);
        for (const auto& [campo, texto] : caso.campos)
            tela::preenche(campo, texto);
        salva();
        EXPECT_THAT(aviso(), Contem(caso.recusa));
    }
    // The last case left the window in editing, so the code can still be changed: 123 is too
    // short, and clearing it lets the focus move on.
    tela::preenche("edtCodANP", "123\n");
    EXPECT_THAT(aviso(), Contem("9 digitos"));
    tela::preenche("edtCodANP", "\n");
    EXPECT_EQ(tela::foco(), "edtDescANP");
    EXPECT_EQ(linhas("SELECT * FROM estoque WHERE codigo IN (1, 9) ORDER BY codigo"), antes);
}

TEST_F(CadastroDeProdutos, OnlyAProductThatNothingNamesIsDeleted)
{
    // Without their ledger rows, products 4, 11, 12 and 13 are no longer held by movement. Product
    // 4 is then named by a document, while 1 keeps its movement.
    banco.executaRoteiro(R"(DELETE FROM razaloja WHERE codigo IN (4, 11, 12, 13);
                            INSERT INTO movint_tmp (codigo, codprod) VALUES (1, 4))");
    for (const auto& [produto, recusa] :
         {std::pair{1, "movimentação"}, {4, "documento"}, {11, "outro produto"}, {12, ""}, {13, ""}}) {
        abre(produto);
        operador.responde("Confirma exclusão", true);
        tela::tecla(Qt::Key_F3);
        // Looked at before aviso, which takes the message away. An empty text stands for a
        // deletion that goes through in silence.
        EXPECT_EQ(operador.mensagens.isEmpty(), *recusa == 0) << produto;
        EXPECT_THAT(aviso(), Contem(recusa));
    }
    // The two deleted products, 12 and 13, must be gone from the four tables alike; the refused
    // three keep their rows.
    for (const char* tabela : {"codigo FROM estoque", "codigo FROM estcod", "codigo FROM estinc", "codprod FROM estqt"})
        EXPECT_THAT(
            linhas(
                Sql(QString("SELECT * FROM (SELECT %1) t (c) WHERE c IN (1, 4, 11, 12, 13) ORDER BY 1").arg(tabela))),
            ElementsAre("1", "4", "11"));
    EXPECT_THAT(linhas("SELECT codigo FROM itp UNION SELECT codprod FROM est_precoporquant"), IsEmpty());
    EXPECT_EQ(LeLogCad(banco, "estoque", 13).first().campo, "Exclusão");
}

TEST_F(CadastroDeProdutos, ANewPriceIsRememberedAndOfferedToTheSimilarProducts)
{
    liga({"AtTabPreco", "ECFPRECODIFERENCIADO"});
    int tabelas = 0;
    RegistraTela<TelaPrecosPorTabela>([&](const auto&) {
        // By the time this window opens the quantity prices must already follow the new price:
        // 30.00 less 10 % is 27, less 20 % is 24.
        ++tabelas;
        EXPECT_THAT(linhas("SELECT max(valor) FROM est_precoporquant"), ElementsAre("27"))
            << "the tills sell meanwhile";
    });
    banco.ExecutaSQL("UPDATE est_precoporquant SET codprod = 21");
    abre(21);
    tela::tecla(Qt::Key_F4);
    EXPECT_TRUE(tela::controle<QLineEdit>("edtCusto").isReadOnly());
    Foca(&tela::controle("edtCusto"));
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("não tem permissão"));
    tela::preenche("edtVenda", "30");
    operador.responde("Confirma operação", true);
    operador.responde("possui 2 produtos similares", true);
    operador.responde("Confirma a operação", true);
    tela::tecla(Qt::Key_F7);

    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE \"similar\" = 1"), ElementsAre("30", "30", "30"));
    EXPECT_TRUE(integro(21) && integro(22) && integro(23));
    EXPECT_THAT(linhas("SELECT valor FROM est_precoporquant ORDER BY quant"), ElementsAre("27", "24"));
    tela::tecla(Qt::ALT | Qt::Key_V);
    EXPECT_THAT(aviso(), testing::AllOf(Contem("Preço Atual de R$30,00"), Contem("Preço Anterior:  R$27,89")));

    tela::tecla(Qt::Key_F4);
    operador.responde("Confirma operação", true);
    operador.responde("similares", false);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(tabelas, 1);
    EXPECT_THAT(linhas("SELECT ultvenda FROM estoque WHERE codigo = 21"), ElementsAre("27.89"));
    em<TFormRegLogCad>(Qt::CTRL | Qt::Key_F11, [] {
        EXPECT_THAT(tela::linhas("dbGrid").join('\n'), Contem("Preço|27,89|30,00"));
        tela::tecla(Qt::Key_Escape);
    });
}

TEST_F(CadastroDeProdutos, EnterAloneGivesNoPriceBelowTheCostNorToTheSimilarProducts)
{
    // The cost lies between the two prices tried: 1.99 is below 12.60 and 19.90 above it.
    banco.ExecutaSQL("UPDATE estoque SET custo = 12.6, venda = 18.9 WHERE codigo = 1");
    const Sql similares = "SELECT venda FROM estoque WHERE \"similar\" = 1 ORDER BY codigo";
    const QStringList antes = linhas(similares);
    SoTeclaEnter enter;
    // Saves a change with an operator who just presses Enter, and gives the questions that came
    // up. That operator is in use until emUso goes out of scope.
    const auto salvaComEnter = [&](const QString& campo, const QString& digitado) {
        enter.perguntas.clear();
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F4);
        tela::preenche(campo, digitado);
        tela::tecla(Qt::Key_F7);
        return enter.perguntas;
    };
    abre(1);
    // Enter refuses here, so 18.90 stays, whereas the ordinary question below is accepted by it.
    EXPECT_THAT(salvaComEnter("edtVenda", "1,99"), ElementsAre(testing::AllOf(Contem("R$ 1,99"), Contem("R$ 12,60"))));
    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo = 1"), ElementsAre("18.9"));
    EXPECT_THAT(salvaComEnter("edtVenda", "19,90"), ElementsAre("Confirma operação realizada neste registro?"));
    EXPECT_THAT(linhas("SELECT venda FROM estoque WHERE codigo = 1"), ElementsAre("19.9"));

    abre(22);
    // A mere change of name also asks about the similar products, and Enter must not hand them
    // this price.
    EXPECT_THAT(salvaComEnter("edtNome", "ARROZ TIPO 1"), testing::Contains(Contem("custar R$ 25,09")));
    EXPECT_EQ(linhas(similares), antes);
}

TEST_F(CadastroDeProdutos, GoodsSoldByTheKiloAreWeighedUnlessTheyComeInAPacket)
{
    // The columns are the code scanned at the question, the unit, a code typed afterwards and
    // whether the scale box ends up ticked. The kilo ticks it when there is no barcode; a code
    // typed later unticks it again.
    const std::tuple<const char*, const char*, const char*, bool> casos[] = {
        {"", "kg", "", true},
        {"", "un", "", false},
        {"7890000000017", "kg", "", false},
        {"", "kg", "7890000000017", false},
    };
    abre(1);
    for (const auto& [lido, un, digitado, pesado] : casos) {
        inclui(lido, "MACA FUJI");
        tela::preenche("edtUN", QString(un) + "\n");
        if (*digitado)
            tela::preenche("getCodbar", digitado);
        EXPECT_EQ(tela::controle<QCheckBox>("edtBalanca").isChecked(), pesado) << lido << un << digitado;
        operador.responde("Deseja descartá-las?", true);
        tela::tecla(Qt::Key_F6);
    }

    inclui("", "MACA FUJI");
    tela::preenche("edtUN", "kg\n");
    salvaNovo();
    EXPECT_THAT(linhas("SELECT e.codigo, balanca, ean FROM estoque e JOIN estcod USING (codigo) WHERE e.codigo > 200"),
                ElementsAre("201|1|201"));
}

TEST_F(CadastroDeProdutos, ANewSacksBarcodeThatWouldSellOneKiloIsSaidBeforeThePackages)
{
    liga({"EstEmbalagemPorItem"});
    abre(1);
    for (const auto& [lido, un, dito] :
         {std::tuple{"7890000000017", "kg", true}, {"7890000000024", "un", false}, {"", "kg", false}}) {
        inclui(lido, "RACAO");
        tela::preenche("edtUN", QString(un) + "\n");
        // Drops what was said so far, so that antes holds just what the save says.
        aviso();
        QString antes;
        tela::aoAbrir<TFormRegEstoqueCodbar>([&](auto&) {
            // Read while the packages window is open, which proves that the warning came before
            // it.
            antes = aviso();
            tela::tecla(Qt::Key_Escape);
        });
        salvaNovo();
        EXPECT_EQ(antes.startsWith("Cada leitura do código de barras vende 1 KG."), dito) << lido << un;
    }
}

TEST_F(CadastroDeProdutos, AKindSetRightBringsBackTheStockThatTheWrongOneSetAside)
{
    const auto salvaComo = [&](const QString& tipo) {
        tela::tecla(Qt::Key_F4);
        ComboBoxLocate(&tela::controle<TCombo>("boxTipo"), tipo);
        salva();
    };
    const auto vende = [&](const QString& lugar) {
        // Sells one unit from the place given: L lowers qtl and D lowers qtd.
        est_LancaEstoque(banco, {.codigo = 1, .movto = "VE", .quant = -1, .tipo = lugar});
    };
    // Stock that has been set aside is kept under the negative code, -1 for product 1.
    const Sql saldos = "SELECT codprod, qtl, qtd FROM estqt WHERE codprod IN (1, -1)";
    abre(1);
    salvaComo("07");
    salvaComo("00");
    EXPECT_THAT(linhas(saldos), ElementsAre("1|100|0"));
    salvaComo("07");
    // Sold while the stock is set aside, the two units leave the balance at 100. They are taken
    // off when the kind becomes 00 again, which gives 99 and -1.
    vende("L");
    vende("D");
    EXPECT_THAT(linhas(saldos), ElementsAre("-1|100|0"));
    salvaComo("08");
    EXPECT_THAT(linhas(saldos), ElementsAre("-1|100|0"));
    salvaComo("00");
    EXPECT_THAT(linhas(saldos), ElementsAre("1|99|-1"));
    vende("L");
    EXPECT_THAT(linhas(saldos), ElementsAre("1|98|-1"));
}

TEST_F(CadastroDeProdutos, TwoWorkstationsChangeDifferentFieldsAndBothStand)
{
    abre(16);
    tela::tecla(Qt::Key_F4);
    tela::digita("FRETE");
    // A second connection plays the other workstation, changing the price after this one began to
    // edit.
    Banco outra(endereco);
    est_AtualizaPrecoVenda(outra, {.codigo = 16, .venda = 17});
    // Writes the changed name alone: the price of 17 and the previous one, 15, are the other
    // workstation's.
    salva();
    EXPECT_THAT(linhas("SELECT nome, venda, ultvenda, tipo FROM estoque WHERE codigo = 16"),
                ElementsAre("FRETE|17|15|09"));
    EXPECT_TRUE(integro(16));
}

TEST_F(CadastroDeProdutos, AProductKeptByLotStaysSoWhereLotsAreSwitchedOff)
{
    // The lot option is not turned on in this test, yet product 9 has to keep its lot mark; the
    // copy made from it starts without.
    abre(9);
    tela::tecla(Qt::Key_F4);
    tela::digita("VACINA");
    salva();
    // Both the confirmation and the empty barcode are queued before Ctrl+D, which asks for them.
    operador.responde("Deseja copiar produto: VACINA", true);
    digitara("");
    tela::tecla(Qt::CTRL | Qt::Key_D);
    salvaNovo();
    EXPECT_THAT(linhas("SELECT nome, lote FROM estoque WHERE nome LIKE 'VACINA%' ORDER BY codigo"),
                ElementsAre("VACINA|1", "VACINA(COPIADO)|0"));
}

TEST_F(CadastroDeProdutos, OfTwoWorkstationsThatGiveOneBarcodeOneIsRefused)
{
    Banco outra(endereco);
    // Keeps the barcode taken but uncommitted, so that the second workstation has to wait.
    Transacao primeira(outra);
    EXPECT_FALSE(IncluiCodBarrasSeLivre(outra, 1, {.ean = "777"}));
    // It needs a thread and a connection of its own, because the call blocks until the first
    // transaction ends.
    auto segunda = std::async(std::launch::async, [this] {
        Banco terceira(endereco);
        Transacao transacao(terceira);
        const auto dono = IncluiCodBarrasSeLivre(terceira, 2, {.ean = "777"});
        transacao.confirma();
        return dono ? dono->produto : 0;
    });
    // Confirming before the other session is waiting would test nothing but two saves in a row.
    // The server shows the wait on the advisory lock.
    tela::espera([&] {
        return banco
            .linha("SELECT 1 FROM pg_stat_activity WHERE wait_event = 'advisory' AND datname = current_database()")
            .has_value();
    });
    primeira.confirma();
    // The second learns that product 1 has the code; 0 would mean that it had been given.
    EXPECT_EQ(segunda.get(), 1);
    EXPECT_THAT(linhas("SELECT codigo FROM estcod WHERE ean = '777'"), ElementsAre("1"));
}

TEST_F(CadastroDeProdutos, WithPricesByStoreTheTaxGoesToTheStoresRowAndThePriceIsLocked)
{
    liga({"CompraCustoPorFilial"});
    // The store's row has 12.00 and the product's own 10.00, so what is shown tells them apart.
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, venda, icms_sai) VALUES (1, 1, 12, 'T')");
    abre(1);
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(tela::texto("edtVenda"), "12,00");
    EXPECT_FALSE(tela::controle("edtVenda").isEnabled());
    tela::preenche("edtTribSai", "S");
    tela::preenche("edtCodCest", "1709600\n2\n");
    salva();
    EXPECT_EQ(tela::texto("BarraStatus"), "Registro 1 salvo.");
    inclui("", "NOVO");
    tela::preenche("edtVenda", "5\n");
    salvaNovo();
    // Product 1 keeps its two prices and has its tax changed in the store's row. The new product,
    // whose price could be typed, gets 5 in both places.
    EXPECT_THAT(linhas("SELECT codigo, a.venda, e.venda, a.icms_sai, a.aliquota, codcest FROM estoque_aux a "
                       "JOIN estoque e USING (codigo) ORDER BY 1"),
                ElementsAre("1|12|10|F|2|1709600", "201|5|5|T|35|"));
    EXPECT_TRUE(integro(1));
}

TEST_F(CadastroDeProdutos, SavingANameLeavesTheTaxThatTheStoreGotMeanwhile)
{
    liga({"CompraCustoPorFilial"});
    abre(1);
    tela::tecla(Qt::Key_F4);
    tela::digita("CAFE");
    Banco outra(endereco);
    // The tax changes while the name is being edited; the save must not put back the values loaded
    // before.
    est_AtualizaCampos(outra, {1}, {{"icms_sai", "F"}, {"aliquota", 2}});
    salva();
    EXPECT_THAT(linhas("SELECT nome, icms_sai, aliquota FROM function_estoque_auxiliar(1) WHERE codigo = 1"),
                ElementsAre("CAFE|F|2"));
    EXPECT_TRUE(integro(1));
}

TEST_F(CadastroDeProdutos, AStoresNewPriceLeadsToItsTablesAndPackagesAndMovesTheQuantityPricesOnce)
{
    RegistraTelasDeProdutos();
    liga({"CompraCustoPorFilial", "AtTabPreco", "EstEmbalagemPorItem", "ECFPRECODIFERENCIADO"});
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL')");
    abre(12);
    // Opened and given up once, the dialog must leave nothing behind that would move the prices
    // twice.
    em<TFormPrecificacaoItem>(Qt::CTRL | Qt::Key_L, [] { tela::tecla(Qt::Key_Escape); });
    em<TFormPrecificacaoItem>(Qt::CTRL | Qt::Key_L, [&] {
        tela::preenche("edtVenda", "4\n");
        // The packages window is awaited from within the tables window, so the order of the two is
        // checked as well.
        tela::aoAbrir<TFormRegEstoqueTabpreco>([](auto&) {
            EXPECT_EQ(tela::texto("edtVenda"), "R$ 4,00");
            tela::aoAbrir<TFormRegEstoqueCodbar>([](auto&) {
                EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|4,00|")));
                tela::tecla(Qt::Key_Escape);
            });
            tela::tecla(Qt::Key_Escape);
        });
        processa();
    });
    EXPECT_EQ(tela::texto("edtVenda"), "4,00");
    EXPECT_THAT(linhas("SELECT venda FROM estoque_aux WHERE codigo = 12 ORDER BY codfil"), ElementsAre("4", "3"));
    // One entry for a quantity price shows that it moved once: 4.00 less 10 % is 3.60 and less 20
    // % is 3.20.
    EXPECT_THAT(linhas("SELECT vatu FROM logcad WHERE tabela = 'PRECODIF' ORDER BY id"),
                ElementsAre("De '2,70' para '3,60'", "De '2,40' para '3,20'"));
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

TEST_F(CadastroDeProdutos, WhatThePricingDialogsSaveShowsAtOnce)
{
    RegistraTelasDeProdutos();
    liga({"MODATACADO", "AtTabPreco", "ECFPRECODIFERENCIADO", "Est_ComissaoPorDesc"});
    const QString periodo = "01012000\n08\n31122099\n18\n";
    abre(12);
    em<TFormPrecificacaoItem>(Qt::CTRL | Qt::Key_Q, [&] {
        tela::preenche("edtVenda", "4\n");
        processa();
    });
    EXPECT_EQ(tela::texto("edtVenda") + " " + tela::texto("edtUltVenda"), "4,00 3,00");
    EXPECT_TRUE(integro(12));

    em<TFormRegEstoquePromocItem>(Qt::CTRL | Qt::Key_R, [&] {
        tela::digita("3,5\n" + periodo);
        processa();
    });
    EXPECT_EQ(tela::texto("GetPrecoPraticado"), "3,50");
    banco.ExecutaSQL("UPDATE ipromoc SET dtlancto = '2000-01-01'");

    em<TFormRegEstoqueTabpreco>(Qt::CTRL | Qt::Key_T, [&] {
        tela::tecla(Qt::Key_F4);
        // Without its last Enter, so that F7 is pressed from the last field of the period.
        tela::digita("4\n3,8\n" + periodo.chopped(1));
        // From 6 units on, 4.00 less 10 % gives 3.60, which beats the promotion's 3.80; the save
        // has to ask.
        operador.responde("A partir de 6, custa R$ 3,60 sem a promoção.", true);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_THAT(tela::texto("edtPromocao"), Contem("tabelamento(s) em Promoção:  1"));

    em<TFormRegEst_PrecoDiferenciado>(Qt::CTRL | Qt::Key_U, [&] {
        EXPECT_THAT(aviso(), Contem("promoção ativa"));
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("6,00|3,60|10%", "12,00|3,20|20%"));
        tela::tecla(Qt::Key_Escape);
    });
    em<TFormRegEst_ComissaoPorDesconto>(Qt::CTRL | Qt::Key_M, [] {
        EXPECT_EQ(tela::texto("lblCodigo") + " " + tela::texto("lblVenda"), "12 4,00");
        tela::tecla(Qt::Key_Escape);
    });

    GravaConfig("AtTabPreco", "FALSE");
    EXPECT_THAT(PromocaoNoCadastro(banco, 12).texto, Contem("R$3,50")) << "the shop's own goes first";
}

TEST_F(CadastroDeProdutos, TheDisplayFollowsKindPromotionClassAndIndex)
{
    liga({"Est_Indexador", "CompraDeduzCreditoPrecific"});
    banco.executaRoteiro(R"(UPDATE estoque SET tipo = '01', fatorc = 5 WHERE codigo = 9;
                            UPDATE estoque SET custo = 100, venda = 100, pesol = 2 WHERE codigo = 2;
                            UPDATE estoque SET natrecpiscof = 121 WHERE codigo = 1;
                            INSERT INTO indexador VALUES (1, 'OURO', 10, '1'))");
    abre(9);
    // The balance of 30 and the cost of 2.19 are shown by the factor of 5: 30 / 5 is 6 and 2.19 x
    // 5 is 10.95.
    EXPECT_EQ(tela::texto("edtQtl"), "6,000");
    EXPECT_EQ(tela::texto("lblCustoMPrima"), "Aquisição R$ 10,95");
    form->localiza(11);
    EXPECT_THAT(tela::texto("edtPromocao"), Contem("por R$6,49"));
    EXPECT_EQ(tela::texto("edtGrupo"), "Grupo: 1.ALIMENTOS");
    EXPECT_EQ(tela::texto("edtEstgenNome"), "CACAU E SUAS PREPARACOES");
    EXPECT_TRUE(EstaOculto(&tela::controle("edtNatRecPisCof")));
    form->localiza(1);
    EXPECT_FALSE(EstaOculto(&tela::controle("edtNatRecPisCof")));
    EXPECT_EQ(tela::texto("edtNatRecPisCofDesc"), "CESTA BASICA");
    form->localiza(2);
    // Cost and price are both 100.00, so this profit is made up of the tax credits alone.
    EXPECT_EQ(tela::texto("GetLucro"), "27,25");

    tela::tecla(Qt::Key_F4);
    salva();
    EXPECT_EQ(aviso(), "Favor informar o campo \"Cód.Indexador\".");
    tela::digita("1\n1,5\n");
    // The index at 10, times the 1.5 typed, times the weight of 2.
    EXPECT_EQ(tela::texto("edtVarCompraValor"), "30,00");
    EXPECT_EQ(tela::texto("edtMultiplicador"), "16,00");
}

TEST_F(CadastroDeProdutos, TheSuggestedPriceTakesOffOnlyTheTaxCreditsThatTheStoreHas)
{
    liga({"CompraDeduzCreditoPrecific"});
    // A cost of 10.00 with a margin of 50 % gives 15.00. Under regime 3 the 18 % of ICMS comes off
    // the cost first: 8.20 with the same margin is 12.30.
    for (const auto& [regime, sugerido] : {std::pair(1, 15_rs), {3, 12.3_rs}}) {
        SessaoAtual().filial.enquadFisco = regime;
        EXPECT_EQ(CalculaIndicadores(banco, {.custo = 10, .margem = 50, .tributado = true, .icms = 18}).sugerido,
                  sugerido);
    }
}

TEST_F(CadastroDeProdutos, AnOpenerFillsANewProductFromAFile)
{
    RegistraTelasDeProdutos();
    const QString arquivo = PastaTemp() + "regest.ini";
    int produto = 200;
    // SEM GTIN in the file means no barcode, so Enter after the name stops at the barcode field;
    // with a code it goes on to the subgroup.
    for (const auto& [ean, depoisDoNome] : {std::pair{"SEM GTIN", "getCodbar"}, {"7891234567895", "edtSubgrupo"}}) {
        GravaLinhas(arquivo,
                    {"[REG]", "NOME=PÃO DE MEL", "UN=PC", "CODNCM=19052090", "CODCEST=1705000", "ESTGEN=19",
                     QString("EAN=") + ean, "CUSTO=1,25"});
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            tela::digita("\n");
            EXPECT_EQ(tela::foco(), depoisDoNome);
            salva();
        });
        EXPECT_EQ(AbreTela(TelaCadastroProduto{.codigo = -1, .ArquivoCadastroInicial = arquivo}), ++produto);
    }
    EXPECT_THAT(
        linhas("SELECT nome, e.un, codncm, codcest, estgen, custo, ean FROM estoque e "
               "LEFT JOIN estcod USING (codigo) WHERE codigo > 200 ORDER BY codigo"),
        ElementsAre("PÃO DE MEL|PC|19052090|1705000|19|1.25|", "PÃO DE MEL|PC|19052090|1705000|19|1.25|7891234567895"));
    EXPECT_FALSE(QFile::exists(arquivo));

    SessaoAtual().usuario.direitos.proibe("NCADESTCAD");
    EXPECT_THAT(falhaDe([] { AbreTela(TelaCadastroProduto{}); }), Contem("Área Restrita"));
}

TEST_F(CadastroDeProdutos, ANewProductsNcmSaysWhetherItHasLotsOrIsExempt)
{
    RegistraTelasDeProdutos();
    liga({"EST_LOTE"});
    const auto mostrado = [] {
        return tela::controle<TCombo>("edtTribSai").currentText()
            + (tela::controle<QCheckBox>("boxLote").isChecked() ? ", por lote" : "");
    };
    // The third and fourth cases differ in the regime alone: the same NCM is exempt in one and
    // taxed in the other.
    const struct {
        int regime;
        const char *ncm, *esperado;
    } casos[] = {{1, "30049099", "Tributado, por lote"},
                 {1, "30059090", "Tributado"},
                 {1, "49019900", "Isento"},
                 {3, "49019900", "Tributado"}};
    for (const auto& [regime, ncm, esperado] : casos) {
        SCOPED_TRACE(ncm);
        SessaoAtual().filial.enquadFisco = regime;
        GravaLinhas(PastaTemp() + "regest.ini", {"[REG]", "NOME=NOVO", QString("CODNCM=") + ncm, "EAN=SEM GTIN"});
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            EXPECT_EQ(mostrado(), esperado);
            tela::tecla(Qt::Key_Escape);
        });
        AbreTela(TelaCadastroProduto{.codigo = -1, .ArquivoCadastroInicial = PastaTemp() + "regest.ini"});
    }

    SessaoAtual().filial.enquadFisco = 1;
    abre(1);
    inclui("", "XAROPE");
    tela::preenche("edtCodNcm", "30049099\n");
    EXPECT_EQ(mostrado(), "Tributado, por lote");
    // From here on the user's own choice rules: another NCM that asks for lots must not tick the
    // box again.
    tela::controle<QCheckBox>("boxLote").setChecked(false);
    tela::preenche("edtCodNcm", "30039099\n");
    EXPECT_EQ(mostrado(), "Tributado") << "it was unticked by hand";
    // An exemption that came with the NCM goes away with it, while the tax chosen by hand below
    // stays put.
    tela::preenche("edtCodNcm", "49019900\n");
    EXPECT_EQ(mostrado(), "Isento");
    tela::preenche("edtCodNcm", "48201000\n");
    EXPECT_EQ(mostrado(), "Tributado");
    tela::controle<TCombo>("edtTribSai").setCurrentText("Subst. Tributária");
    tela::preenche("edtCodNcm", "49019900\n");
    EXPECT_EQ(mostrado(), "Subst. Tributária");
}

TEST_F(CadastroDeProdutos, ACopyTakesTheSourcesDataAndNoBalance)
{
    // Unlike the default of 0, so a copy that skipped the origin would be noticed.
    banco.ExecutaSQL("UPDATE estoque SET origem = '2' WHERE codigo = 3");
    abre(1);
    digitara("78999000000%5");
    tela::tecla(Qt::CTRL | Qt::Key_F2);
    form->localiza(3);
    operador.responde("Deseja copiar produto: CERVEJA", true);
    digitara("123");
    tela::tecla(Qt::CTRL | Qt::Key_D);
    salvaNovo();
    const char* colunas =
        "SELECT subgrupo, fornec, un, quantm, custo, lucro, venda, codncm, piscof, codcest, aliquota, "
        "icms_sai, origem FROM estoque WHERE codigo = $1";
    EXPECT_EQ(linhas({colunas, {201}}), linhas({colunas, {3}}));
    EXPECT_THAT(tela::texto("edtNome"), Contem("1L(COPIADO)"));
    EXPECT_EQ(tela::texto("edtQtl"), "0,000");

    // The _ stands for one character, as in LIKE: 7899900000028 fits with a 2 there, and is
    // product 2's.
    digitara("78999000000_8");
    tela::tecla(Qt::CTRL | Qt::Key_F2);
    EXPECT_EQ(tela::texto("edtCodigo"), "2");
}

TEST_F(CadastroDeProdutos, TheChosenPhotoBecomesTheOnlyOne)
{
    QImage imagem(60, 40, QImage::Format_RGB32);
    imagem.fill(Qt::darkRed);
    // Saved with its extension in capitals, the photo still has to be kept as .jpeg.
    imagem.save(pasta + "nova.JPEG", "jpg");
    const QString fotos = tConfig::PastaImagens();
    GravaArquivo(fotos + "ITEM_1.jpg", "antiga");
    abre(1);
    tela::tecla(Qt::ALT | Qt::Key_F);
    EXPECT_THAT(aviso(), Contem("precisa estar em inserção ou edição"));
    const auto escolhe = [](const QString& arquivo) {
        tela::tecla(Qt::Key_F4);
        escolhera(arquivo);
        tela::tecla(Qt::ALT | Qt::Key_F);
    };
    escolhe(pasta + "nova.JPEG");
    // Answering no keeps the edit open, with F7 still enabled; yes ends it. The old photo must be
    // there afterwards.
    for (const bool descarta : {false, true}) {
        operador.responde("Deseja descartá-las?", descarta);
        tela::tecla(Qt::Key_F6);
        EXPECT_NE(tela::controle("bF7").isEnabled(), descarta);
    }
    EXPECT_THAT(ListaArquivos(fotos, "*"), ElementsAre(fotos + "ITEM_1.jpg"));
    // The second time the chosen photo is the product's own file. Removing the old photo before
    // reading the new one would lose it.
    for (const QString& arquivo : {pasta + "nova.JPEG", fotos + "ITEM_1.jpeg"}) {
        escolhe(arquivo);
        salva();
        ASSERT_THAT(ListaArquivos(fotos, "*"), ElementsAre(fotos + "ITEM_1.jpeg"));
        EXPECT_EQ(LeArquivo(fotos + "ITEM_1.jpeg"), LeArquivo(pasta + "nova.JPEG"));
    }
}

TEST_F(CadastroDeProdutos, TheWebShopsFileKeepsItsFiveColumns)
{
    // A semicolon and quotes in the name would break the columns if they were not escaped.
    banco.ExecutaSQL(R"(UPDATE estoque SET nome = 'PÃO; "ESPECIAL"', prodweb = '1' WHERE codigo = 9)");
    abre(1);
    // Giving the dialog up must write nothing, neither at the root nor in the current folder,
    // where an empty path would lead.
    em<QFileDialog>(Qt::CTRL | Qt::Key_W, [] { tela::tecla(Qt::Key_Escape); });
    EXPECT_FALSE(QFile::exists("/produtosecommerce.csv") || QFile::exists("produtosecommerce.csv"));
    escolhera(pasta);
    tela::tecla(Qt::CTRL | Qt::Key_W);
    const Execucao leitura = Executa(
        "python3",
        {"-X", "utf8", "-c",
         "import csv, sys\nfor r in csv.reader(open(sys.argv[1], encoding='cp1252'), delimiter=';'): print(*r, sep='|')",
         pasta + "produtosecommerce.csv"});
    EXPECT_EQ(
        leitura.saida,
        "CODIGO|NOME|QUANT|CUSTO|VENDA\n9|PÃO; \"ESPECIAL\"|30|2,19|3,5\n24|ARROZ INTEGRAL BOM SABOR 1KG|100|4,93|7,89\n");
}

TEST_F(CadastroDeProdutos, RepeatedAuxiliaryCodesAreShownAndTheSaveGoesOn)
{
    liga({"EstCodAux", "EstCodAuxAlertRepeat"});
    banco.ExecutaSQL("UPDATE estoque SET codaux2 = 'A1' WHERE codigo = 5");
    abre(1);
    tela::tecla(Qt::Key_F4);
    // The line break moves from the first auxiliary code to the second, so both are A1, which
    // product 5 already has as its second.
    tela::preenche("edtCodAux1", "A1\nA1");
    tela::aoAbrir<TFormRegEstoque_CriticaCodAuxRepetido>([](auto&) {
        EXPECT_THAT(tela::linhas("gridAux2"), ElementsAre("5|LIVRO RECEITAS DA FAZENDA|UN"));
        tela::tecla(Qt::Key_Escape);
    });
    salva();
    EXPECT_THAT(linhas("SELECT codaux1, codaux2 FROM estoque WHERE codigo = 1"), ElementsAre("A1|A1"));
}

// Replaces a screen by one that notes its name and product, and gives an empty answer. abertas is
// held by reference and filled while the test runs.
template <class Tela>
void anota(QStringList& abertas, const QString& nome)
{
    RegistraTela<Tela>([&abertas, nome](const Tela& tela) {
        abertas << nome + QString::number(tela.produto);
        return typename Tela::Resposta();
    });
}

TEST_F(CadastroDeProdutos, WithEverythingOnItFitsAndItsKeysReachTheOtherScreens)
{
    liga({"Est_InfoLoc", "EstInfoFornecItem", "Est_InfoFabricItem", "EstCtrlConsumoItem", "Est_FatorMultiplo",
          "EstCodAux", "Est_SitVnd", "SELINK", "ESTDESCRESUMIDO", "MODATACADO", "ECFPRECODIFERENCIADO",
          "Est_ComissaoPorDesc", "CompraCustoPorFilial", "EstArtigo", "Est_Indexador", "AtTabPreco", "EstComissaoItem",
          "Est_GradeCor", "EST_LOTE"});
    GravaConfig("TipoIntegracaoFiscal", "1");
    SessaoAtual().multiLojas = true;
    banco.ExecutaSQL("UPDATE estoque SET curva_abc = 'A' WHERE codigo = 3");
    QStringList abertas;
    anota<TelaPrecificacaoItem>(abertas, "precificacao");
    anota<TelaPromocaoItem>(abertas, "promocao");
    anota<TelaPrecosPorTabela>(abertas, "tabela");
    anota<TelaPrecosPorQuantidade>(abertas, "quantidade");
    anota<TelaComissaoPorDesconto>(abertas, "comissao");
    anota<TelaComposicao>(abertas, "composicao");
    anota<TelaHistoricoCustos>(abertas, "custos");
    abre(3);
    for (int pagina = 0; pagina < 4; ++pagina) {
        tela::fotografa(*form, "TFormRegEstoque-completo-" + QString::number(pagina));
        tela::tecla(Qt::CTRL | Qt::Key_PageDown);
    }
    EXPECT_LE(form->minimumSizeHint().width(), 1016);
    EXPECT_LE(form->minimumSizeHint().height(), 730);

    // The shortcuts are in the order of the list expected below, since abertas keeps the order of
    // opening.
    for (const Qt::Key letra : {Qt::Key_Q, Qt::Key_R, Qt::Key_T, Qt::Key_U, Qt::Key_M, Qt::Key_O, Qt::Key_H})
        tela::tecla(Qt::CTRL | letra);
    SessaoAtual().usuario.direitos.proibe("MCOMHISTCUSTO");
    tela::tecla(Qt::CTRL | Qt::Key_Y);
    EXPECT_EQ(aviso(), "Acesso indisponível.");
    // While editing, Ctrl+Q must open nothing: precificacao3 is expected once, from the loop
    // above.
    tela::tecla(Qt::Key_F4);
    tela::tecla(Qt::CTRL | Qt::Key_Q);
    EXPECT_THAT(
        abertas,
        ElementsAre("precificacao3", "promocao3", "tabela3", "quantidade3", "comissao3", "composicao3", "custos3"));
}

} // namespace
