/*
 * Drives the internal movement form as a clerk would, by keys and typed text, and checks the grid,
 * messages, ledger, balances, printouts and what other screens are handed. Dialogs open in the
 * middle of a key press, so their answers are set first, through `aoAbrir`, `responde`,
 * `escolheraArquivo` or `operador`, and the key that opens them comes last. The fixture holds one
 * form, which `abre` and `reabre` replace; what has to last from one to the next goes through the
 * database. Where the form adds nothing, the tests call the posting and import functions directly.
 */
#include "support/Tela.h"
#include "core/Configuracao.h"
#include "core/ImpressaoExportavel.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "movements/forms/interna/DialogosMovInterna.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/forms/interna/FormRendimentoBovinoLancto.h"
#include "movements/interna/ImportacaoMovInterna.h"
#include "movements/interna/ImpressaoMovInterna.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "movements/support/TesteComMovInterna.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "purchasing/PedidoCompra.h"
#include "purchasing/forms/FormCompraRecebimentoChecaPedido.h"
#include "purchasing/forms/RegistroDeTelas.h"
#include "purchasing/forms/xml/FormEstAssociaCodProd.h"
#include "stock/Lancamento.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeEstoque.h"
#include "stock/TelasDeEtiquetas.h"
#include "stock/TelasDeMovimentacao.h"
#include "stock/forms/FormArquivoDeTexto.h"
#include "stock/forms/FormEstInformaLote.h"
#include "support/ComVisualizacao.h"
#include "support/EtiquetasDeTamanho.h"
#include "support/ServidorLocal.h"
#include "support/SoTeclaEnter.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

class TelaDeMovInterna : public TesteComMovInterna {
protected:
    /// Opens a new movement of such a type, to that person.
    void abre(const Atribuicoes& tipo = {}, int pessoa = 1)
    {
        // The form of an earlier call is destroyed here, and lines not yet saved go with it. The
        // person is typed before the type, in the order of the fields.
        form.emplace();
        tela::mostra(*form);
        tela::digita(QString("%1\n%2\n").arg(pessoa).arg(criaTipo(tipo)));
    }

    void reabre(int numero)
    {
        form.emplace(numero);
        tela::mostra(*form);
    }

    static void digitaItem(const QString& codigo, const QString& quant)
    {
        // The Enters after the quantity pass over the remaining fields, so the line takes the
        // price that the form proposes, and is then added.
        tela::preenche("edtCodigo", codigo + "\n" + quant + "\n\n\n");
    }

    /// The grid without its last column, the time of entry.
    static QStringList grade()
    {
        // The time differs from run to run, and the tests compare whole lines.
        QStringList itens = tela::linhas("grid");
        for (QString& item : itens)
            item = item.section(u'|', 0, -2);
        return itens;
    }

    static void escolheraArquivo(const QString& arquivo)
    {
        // This only prepares the answer, so it has to be called before the key that opens the file
        // dialog. Calls made in a row serve one dialog each, on which the test with two packages
        // relies.
        tela::aoAbrir<QFileDialog>([=](auto&) {
            tela::controle<QLineEdit>("fileNameEdit").setText(arquivo);
            tela::digita("\n");
        });
    }

    template <class Dialogo>
    static void responde(const QString& teclas)
    {
        tela::aoAbrir<Dialogo>([=](auto&) { tela::digita(teclas); });
    }

    /// `pontos` are what is chosen for the stock points asked for.
    /// `ignora` answers the question about the codes that no product has.
    void importaCsv(const QStringList& conteudo, const std::map<QString, std::optional<OpcaoEscolhida>>& pontos = {},
                    std::optional<bool> ignora = {})
    {
        GravaLinhas(pasta + "itens.csv", QStringList{"codigo;quant;valor"} + conteudo);
        // The F6 at the end opens this dialog, in which F2 picks the file and F7 imports it. The
        // answers are set before F7, which raises the questions. With an empty `ignora` no answer
        // is set for unknown codes.
        tela::aoAbrir<TFormEstMovInterna_ImportCSV>([=, this](auto&) {
            escolheraArquivo(pasta + "itens.csv");
            tela::tecla(Qt::Key_F2);
            operador.responde("Dados OK?", true);
            for (const auto& [pergunta, ponto] : pontos)
                operador.escolhera(pergunta, ponto);
            if (ignora)
                operador.responde("ignorar os itens", *ignora);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F6);
    }

    void importaRemessa(const QString& numero)
    {
        // The answers to this question lead to different sources: 0 to a package file, 1 to a
        // shipment by its number, 2 to the search for another movement.
        operador.escolhera("modelo utilizado", OpcaoEscolhida{1});
        operador.responde("Confirma importação do Movimento nº " + numero, true);
        responde<TFormEstMovInterna_Import>(numero + "\n\n");
        tela::tecla(Qt::Key_F4);
    }

    // Optional, because some tests need no form and others put several in it one after the other.
    // As a member of the derived class it is destroyed before the members of the base fixture.
    std::optional<TFormEstMovInterna> form;
};

TEST_F(TelaDeMovInterna, BoxesAndCansArePostedPrintedInvoicedAndLabelledApart)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET pesob = 0.4 WHERE codigo = 8");
    QStringList entregues;
    // The invoice and label screens are replaced by handlers that write to one list, so the order
    // of its entries also shows that the labels come before the invoice.
    RegistraTela<TelaNotaFiscal>([&](const auto& tela) {
        for (const tNfeItens& item : tela.geracao.itens)
            entregues << CurrToStr(item.quant) + " " + item.unEmb + " a " + CurrToStr(item.unitario);
        return 0;
    });
    RegistraTela<TelaEtiquetasDeProdutos>([&](const auto& tela) {
        for (const t_etiq_RegistrosPre& registro : tela.registros)
            entregues << QString::number(registro.quant) + " etiquetas";
    });
    RegistraTela<TelaEscolheEmbalagem>([](const auto&) { return std::nullopt; });
    abre({{"nfelancto", "1"}, {"etiqitens", "S"}, {"cfoptribe", 5949}, {"cfopste", 5949}, {"vendor", "1"}});
    // Two boxes at 43,20 and three cans at 4,00 make 86,40 + 12,00 = 98,40. The status bar counts
    // a box as one, hence 2 + 3 = 5.
    digitaItem(caixaDeGuarana, "2");
    digitaItem("8", "3");
    EXPECT_EQ(tela::texto("edtTotal"), "98,40");
    EXPECT_EQ(tela::texto("BarraStatus"), "Registros: 2, Quantidade de Produtos: 5");
    // The type wants a seller, so this first F7 stops at the empty field. The second one posts.
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("Vendedor/Funcionário"));
    tela::digita("2\n");
    // Braces, angle brackets, the ampersand and accents need escaping in one or other of the
    // formats exported below.
    tela::preenche("edtObs", "Festa {de} <São> João & cia\n");
    tela::fotografa(*form, "MovInternaComItens");
    operador.responde("Deseja gerar Nota Fiscal", true);
    tela::tecla(Qt::Key_F7);

    // The ledger counts units: a box holds 12, so two are 24 at 43,20 / 12 = 3,60, and the stock
    // falls to 100 - 24 - 3 = 73. Invoice and printout keep the box as it was sold. The 27 cans at
    // 0,4 kg weigh 10,800.
    EXPECT_THAT(razao(1), ElementsAre("MI|8|-24|3.6|L|", "MI|8|-3|4|L|"));
    EXPECT_EQ(saldo(8), "73|0");
    EXPECT_THAT(entregues, ElementsAre("24 etiquetas", "3 etiquetas", "3 UN a 4", "2 CX a 43,2"));
    EXPECT_THAT(grade(), IsEmpty());
    EXPECT_EQ(tela::foco(), "edtResp");
    EXPECT_THAT(TextoDoPdf(impressos.ultimo().pdf()).simplified(),
                AllOf(Contem("MOVIMENTAÇÃO INTERNA Nº 00000001"), Contem("CX 2,000 43,20 86,40"),
                      Contem("UN 3,000 4,00 12,00"), Contem("CPF: 123.456.709-16"), Contem("VENDEDOR: BEATRIZ"),
                      Not(Contem("REPRESENTANTE")), Contem("Peso Bruto: 10,800 KG"), Contem("Total: 98,40")));

    ComVisualizacao saida;
    const UsaSaidaDeImpressos emUso(saida);
    // Both keys ask for a file, and the name is given without an extension; the results are read
    // below as .rtf and .xlsx. Escape closes the preview, for which est_ImprimeMovInterna waits.
    tela::aoAbrir<TFormVisualizaRelatorio>([&](auto&) {
        for (const Qt::Key formato : {Qt::Key_F8, Qt::Key_F9}) {
            escolheraArquivo(pasta + "saida");
            tela::tecla(formato);
        }
        tela::tecla(Qt::Key_Escape);
    });
    est_ImprimeMovInterna(banco, 1);
    EXPECT_THAT(
        Executa("unrtf", {"--html", pasta + "saida.rtf"}).saida,
        AllOf(Contem("Festa {de} &lt;S&atilde;o&gt;"), Contem("<table"), Contem("86,40"), Contem("Total: 98,40")));
    EXPECT_THAT(Executa("xlsx2csv", {pasta + "saida.xlsx"}).saida,
                AllOf(Contem("<São> João & cia"), Contem("8,GUARANA PRIMAVERA LATA 350ML,CX,2"), Contem(",86.4")));
}

TEST_F(TelaDeMovInterna, WhoTypesARawMaterialReadsThatItIsCountedInSacks)
{
    banco.ExecutaSQL("UPDATE estoque SET tipo = '01', fatorc = 25 WHERE codigo = 15");
    abre({{"preco", "C"}});
    tela::digita("15\n");
    EXPECT_TRUE(tela::texto("lblSaldos").startsWith("Digite em embalagens de compra: 1 = 25 "));
    // The 2 is taken as sacks and the field turns it into units, 2 x 25 = 50.
    tela::preenche("edtQuant", "2\n");
    EXPECT_EQ(tela::texto("edtQuant"), "50,0000");
}

TEST_F(TelaDeMovInterna, APendingExitOfHampersIsReplacedAndThenReversed)
{
    const auto saldos = [this] { return saldo(13) + " " + saldo(1) + " " + saldo(11); };
    // With `substitem` a code that is typed again replaces its line, so 5 hampers become 3 and not
    // 8. Each hamper also takes one of product 1 and two of product 11, which leaves 97, 97 and
    // 94.
    abre({{"status", "P"}, {"substitem", "1"}});
    digitaItem("13", "5");
    tela::tecla(Qt::Key_F7);
    tela::tecla(Qt::Key_Escape);

    // Both handlers must be set before AbreTela: the first picks movement 1 in the search, the
    // second works in the form that opens for it.
    responde<TFormPesquisaMovInterna>("1\n\n");
    tela::aoAbrir<TFormEstMovInterna>([](auto&) {
        digitaItem("13", "3");
        tela::tecla(Qt::Key_F7);
    });
    AbreTela(TelaAbreMovInterna{});
    EXPECT_EQ(saldos(), "97|0 97|0 94|0");
    EXPECT_THAT(razao(1), ElementsAre("MI|13|-3|45|L|"));

    reabre(1);
    operador.responde("Confirma estorno de item?", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(saldos(), "100|0 100|0 100|0");
    EXPECT_THAT(grade(), IsEmpty());
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("13|CESTA CAFE DA MANHA|Loja|UN|3|2.")));
    tela::fotografa(*form, "MovInternaEstornada");
}

TEST_F(TelaDeMovInterna, ReversingAMistakeThatACountHasPutRightLeavesTheCount)
{
    // The exit is two hours old and the count one hour old. A count that lies between an exit and
    // its reversal is what raises the question.
    const QDateTime lancado = Agora().addSecs(-7200);
    banco.ExecutaSQL("INSERT INTO movintu (codigo, coduser) VALUES (1, 2)");
    GravaMovInterna(banco,
                    novo({}, {{.codigo = 1, .quant = 5, .data = lancado}, {.codigo = 2, .quant = 5, .data = lancado}}));
    for (const int produto : {1, 2})
        est_LancaEstoque(banco, {.codigo = produto, .movto = "BL", .data = lancado.addSecs(3600), .quant = 5});
    reabre(1);
    // Both products stand at 100 - 5 + 5 = 100. If the exit was a mistake that the count has put
    // right, its reversal adds nothing; otherwise the 5 enter and make 105. Which line each F3
    // takes is left open, so the balances are compared without order.
    for (const bool engano : {true, false}) {
        operador.responde("Confirma estorno de item?", true);
        operador.responde("já contou a mercadoria?", engano);
        tela::tecla(Qt::Key_F3);
    }
    EXPECT_THAT((QStringList{saldo(1), saldo(2)}), testing::UnorderedElementsAre("100|0", "105|0"));
}

TEST_F(TelaDeMovInterna, GoodsLentBeforeACountComeBackWithEnterAlone)
{
    const QDateTime lancado = Agora().addSecs(-7200);
    banco.ExecutaSQL("INSERT INTO movintu (codigo, coduser) VALUES (1, 2)");
    GravaMovInterna(banco, novo({}, {{.codigo = 1, .quant = 5, .data = lancado}}));
    est_LancaEstoque(banco, {.codigo = 1, .movto = "BL", .data = lancado.addSecs(3600)});
    // The count changed nothing, so the balance is still 95. Enter takes the default of each
    // question, which here has to mean that the goods came back after the count: 95 + 5 = 100.
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    reabre(1);
    tela::tecla(Qt::Key_F3);
    EXPECT_THAT(enter.perguntas, testing::Contains(Contem("250G: 5 UN, a linha toda.")));
    EXPECT_THAT(enter.perguntas.last(),
                AllOf(Contem("1.CAFE TORRADO"), Contem("Se ela só voltou depois, responda Não.")));
    EXPECT_EQ(saldo(1), "100|0");
}

TEST_F(TelaDeMovInterna, AFinishedMovementIsOnlyReadAndReversedByGrant)
{
    GravaMovInterna(banco, novo({}, {{.codigo = 1, .quant = 2}}));
    // The form is opened anew for each reading, so that the buttons follow what the database says
    // by then.
    const auto botoes = [this] {
        reabre(1);
        return std::pair(tela::controle("btnF3").isVisible(), tela::controle("btnF7").isVisible());
    };
    EXPECT_EQ(botoes(), std::pair(false, false));
    EXPECT_THAT(tela::texto("lblTitle2"), Contem("não tem a permissão de estornar"));
    // This row lets user 2 reverse movements of type 1. F7 stays hidden because the movement is
    // finished, and cancelling it takes F3 away even from someone with the grant.
    banco.ExecutaSQL("INSERT INTO movintu (codigo, coduser) VALUES (1, 2)");
    EXPECT_EQ(botoes(), std::pair(true, false));
    banco.executaRoteiro("UPDATE movintc SET posicao = 'C'; INSERT INTO motivos VALUES ('MOVINTC', 1, 'ENGANO')");
    EXPECT_EQ(botoes(), std::pair(false, false));
    EXPECT_EQ(tela::texto("lblCancelado"), "Registro Cancelado!  ENGANO");
    tela::fotografa(*form, "MovInternaCancelada");
}

TEST_F(TelaDeMovInterna, AnOpenMovementPostsNothingAndPrintsItsGridBarcodesOrItsLayout)
{
    LigaEtiquetasDeTamanho();
    GravaMovInterna(banco, novo({{"status", "A"}}, {{.codigo = 10, .quant = 2, .grade = 2, .cor = 1}}));
    reabre(1);
    // F7 on an open movement leaves the ledger empty but still prints the labels, with size and
    // colour in them.
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(razao(1), IsEmpty());
    EXPECT_THAT(impressos.texto(), AllOf(Contem("900001002001"), Contem("ALGODAO - M - BRANCO")));

    // Once the type names a layout, the print goes to the layout screen instead. The count of
    // `impressos` stays at the one printout made before.
    banco.ExecutaSQL("UPDATE movint SET relat = 7");
    RegistraTela<TelaImprimeLayout>(
        [&](const auto& tela) { Alo(QString("layout %1 %2 %3").arg(tela.layout).arg(tela.fonte).arg(tela.codigo)); });
    est_ImprimeMovInterna(banco, 1);
    EXPECT_TRUE(operador.viu("layout 7 M 1"));
    EXPECT_EQ(impressos.registros.size(), 1);
}

TEST_F(TelaDeMovInterna, ATransferBetweenPointsNeedsTwoOfThemAndAReturnItsInvoice)
{
    GravaConfig({{"EST_ESTOQUEDEPOSITO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}});
    banco.ExecutaSQL("INSERT INTO estloc VALUES (3, 'CAMARA FRIA', 1)");
    entraComo(1);
    abreSegundaLoja();
    GravaConfig("EstItensVendidosEmMovInterna", "TRUE");
    abre({{"transf", "1"}, {"cfoptribe", 5201}, {"fil", "1"}, {"reptante", "1"}, {"vendor", "1"}}, 7);
    // The type also asks for a store, a representative and a seller, so three more values go in
    // before the goods.
    tela::digita("1\n10\n2\n");
    RegistraTela<TelaSaldoPorLocal>([](const auto&) { return "00.INTERNO"; });
    tela::preenche("edtCodigo", "1\n4\n\n\n\n\n\n\n");
    EXPECT_TRUE(operador.viu("NF.Vinculado"));

    // Each refusal hides the next, so they are put right one by one: month 13, then the state XX,
    // then a destination equal to the origin. The line is added after the last correction.
    tela::preenche("edtUF", "XX\n26\n13\n");
    EXPECT_TRUE(operador.viu("Mês inválido"));
    tela::digita("03\n\n1\n77\t");
    tela::clica("btnIncluir");
    EXPECT_TRUE(operador.viu("Estado inválido!"));
    tela::preenche("edtUF", "MG\n");
    tela::clica("btnIncluir");
    EXPECT_TRUE(operador.viu("não pode ser igual a Ponto de Estoque"));
    tela::controle<QComboBox>("boxEstLocalDest").setCurrentIndex(1);
    tela::clica("btnIncluir");
    tela::fotografa(*form, "MovInternaCompleta");
    // With so many optional fields shown, the form must still be able to shrink to 1016 by 730.
    EXPECT_LE(form->minimumSizeHint().height(), 730);
    EXPECT_LE(form->minimumSizeHint().width(), 1016);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("de 00.INTERNO para 03.CAMARA FRIA"), Contem("SAÍDA - 2.LOJA DA BARRA")));

    reabre(1);
    // The points, the open tab and the fields of the linked invoice have to come back from the
    // database, as this is a new form.
    EXPECT_THAT(grade(), ElementsAre("1|CAFE TORRADO SERRA AZUL 250G|UN|4|10,00|40,00|00.INTERNO|03.CAMARA FRIA"));
    EXPECT_EQ(tela::controle<QTabWidget>("PageCtrlNFeRef").currentIndex(), 2);
    EXPECT_EQ(tela::texto("edtCPFCGC") + " " + tela::texto("edtMesE"), "33444555000181 03");
}

TEST_F(TelaDeMovInterna, AnImportThatNamesNoStockPointsIsAskedForThem)
{
    GravaConfig({{"EST_ESTOQUEDEPOSITO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}, {"ControleDepFechado", "TRUE"}});
    banco.ExecutaSQL("INSERT INTO estloc VALUES (3, 'CAMARA FRIA', 1)");
    abre({{"transf", "1"}});
    // Giving up the choice of a point gives up the import. With both points chosen the line comes
    // in, and the third file gets in without an answer being set.
    importaCsv({"1;4;1"}, {{"Ponto de Estoque", std::nullopt}});
    EXPECT_THAT(grade(), IsEmpty());
    importaCsv({"1;4;1"}, {{"Ponto de Estoque", OpcaoEscolhida{0}}, {"Transf. Recursiva", OpcaoEscolhida{1}}});
    EXPECT_THAT(grade(), ElementsAre(Contem("|00.INTERNO|03.CAMARA FRIA")));
    importaCsv({"2;4;1"});
    tela::tecla(Qt::Key_F7);
    // Product 1 only changed its point and keeps 100|0, while four of product 2 moved from the
    // first figure to the second.
    EXPECT_EQ(saldo(1) + " " + saldo(2), "100|0 96|4");

    // Another movement brings its own.
    abre({{"movto", "E"}});
    operador.escolhera("modelo utilizado", OpcaoEscolhida{2});
    responde<TFormPesquisaMovInterna>("1\n\n");
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(grade(), ElementsAre(Contem("|00.INTERNO")));
}

TEST_F(TelaDeMovInterna, ARotatingTypeIncludesWhatIsReadOrCollectedOnce)
{
    abre({{"lancrotativo", "S"}});
    // This type adds a line as soon as its code is read, and `3*1` means three of product 1. Both
    // readings fall on one line: 1 + 3 = 4.
    tela::digita("1\n3*1\n");
    EXPECT_THAT(grade(), ElementsAre(Contem("|UN|4|10,00|40,00")));

    // A quantity of 0 counts as one, and readings of the same product are added up: 5 + 1 = 6 of
    // product 2.
    GravaLinhas(pasta + "coletor.txt", {"2,5", "7899900000011,0", "2,1"});
    // What was typed stays unless its loss is confirmed. What was read before can be read again.
    escolheraArquivo(pasta + "coletor.txt");
    {
        // Enter alone must keep what was typed. The block ends the use of `enter`, so that the
        // scripted operator answers the next question.
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F5);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("apaga 1 item que foi digitado")));
    }
    EXPECT_THAT(grade(), ElementsAre(Contem("|UN|4|10,00|40,00")));
    escolheraArquivo(pasta + "coletor.txt");
    operador.responde("apaga 1 item que foi digitado", true);
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(grade().size(), 2);
    // No loss is confirmed this time, as only collected lines are replaced. They do not pile up
    // either: it is 1 and 6 again, not 2 and 12.
    escolheraArquivo(pasta + "coletor.txt");
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(grade(), ElementsAre(Contem("250G|UN|1|"), Contem("250ML|UN|6|")));
}

TEST_F(TelaDeMovInterna, ACollectorsFileThatFailsLeavesTheTypedLines)
{
    banco.ExecutaSQL("UPDATE estoque SET situacao = 'I' WHERE codigo = 4");
    abre();
    for (const char* codigo : {"5", "6", "7"})
        digitaItem(codigo, "1");
    const QStringList digitados = grade();
    const auto importa = [&](const QStringList& linhas, bool semEle) {
        GravaLinhas(pasta + "coletor.txt", linhas);
        escolheraArquivo(pasta + "coletor.txt");
        operador.responde("apaga 3 itens que foram digitados", true);
        operador.responde("\nEle está inativo ou não consta no documento vinculado.\nDeseja continuar sem ele?",
                          semEle);
        tela::tecla(Qt::Key_F5);
    };
    // Product 4 is inactive. Products 1 to 3 come before it in the file, and none of them may stay
    // behind when the import is given up.
    importa({"1,1", "2,1", "3,1", "4,1", "8,1"}, false);
    EXPECT_EQ(grade(), digitados);
    // Without its only product the file brings nothing, and that must not cost the typed lines
    // either.
    importa({"4,1"}, true);
    EXPECT_EQ(grade(), digitados);
    importa({"1,1", "4,1", "8,1"}, true);
    EXPECT_THAT(grade(), ElementsAre(Contem("250G|"), Contem("350ML|")));
}

TEST_F(TelaDeMovInterna, ACollectedBoxIsABoxAndIsShownInUnitsBesideABalance)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    abre({{"bloqsemest", "1"}});
    // The 8 after the barcode counts boxes: 8 x 43,20 = 345,60.
    GravaLinhas(pasta + "coletor.txt", {caixaDeGuarana + ",8"});
    escolheraArquivo(pasta + "coletor.txt");
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(grade(), ElementsAre("8|17899900000087|GUARANA PRIMAVERA LATA 350ML|CX|8|43,20|345,60"));

    // A sale made after the collecting leaves 100 - 10 = 90, fewer than the 8 x 12 = 96 cans in
    // the boxes. The check has to compare both in units.
    est_LancaEstoque(banco, {.codigo = 8, .movto = "VE", .quant = -10});
    tela::aoAbrir<TFormEstMovInternaChecaItem>([](auto&) {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("8|GUARANA PRIMAVERA LATA 350ML|UN|96|90"));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
}

TEST_F(TelaDeMovInterna, AnImportedPurchaseBringsItsLotsAndOtherImportsAsk)
{
    GravaConfig({{"EST_LOTE", "TRUE"}, {"ControleDepFechado", "TRUE"}});
    // Purchase 500 is cut down to one line of 12 at 3. The loop below then receives these 12 in
    // two lots, 4 in the first and 8 in the second, and `info` ties them to the purchase.
    banco.executaRoteiro("UPDATE compra SET posicao = 'F' WHERE codigo = 500;"
                         "DELETE FROM icompra WHERE codigo = 500;"
                         "INSERT INTO icompra (codigo, codprod, quant, unitario) VALUES (500, 9, 12, 3)");
    for (const int lote : {1, 2})
        est_LancaEstoque(banco,
                         {.codigo = 9, .movto = "CO", .quant = lote * 4, .lote = lote, .unitario = 3, .info = "500"});
    MovInterna devolucao = novo();
    ImportaItensDaCompra(banco, devolucao, 500);
    QStringList lotes;
    for (const ItemMovInterna& item : devolucao.itens)
        lotes << item.nomeLote + " " + CurrToStr(item.quant);
    EXPECT_THAT(lotes, ElementsAre("L001 4", "L002 8"));
    // The lots of the purchase cover all 12, so there is nothing to ask.
    EXPECT_FALSE(CompletaLotes(banco, devolucao));

    abre();
    importaCsv({"9;20;1"});
    // Lot 1 has the 10 it began with and the 4 from above, so 14 use it up. For the second lot
    // Enter accepts what is missing, 20 - 14 = 6.
    tela::aoAbrir<TFormEstInformaLote>([](auto&) {
        tela::digita("14\n");
        tela::tecla(Qt::Key_Down);
        tela::digita("\n\n");
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT lote, quant FROM razaloja WHERE movto = 'MI' ORDER BY lote"),
                ElementsAre("1|-14", "2|-6"));

    // A box whose units are of two lots is opened.
    est_LancaEstoque(banco, {.codigo = 9, .movto = "CO", .quant = 7, .lote = 1});
    // Lot 1 was empty and now holds just the 7 entered above. The 12 units of the box therefore
    // come from two lots, 7 + 5, and its one line becomes two.
    MovInterna caixa = novo({}, {{.codigo = 9, .ean = caixaDeGuarana, .quant = 1, .unitario = 36, .fator = 12}});
    caixa.importado = true;
    tela::aoAbrir<TFormEstInformaLote>([](auto&) {
        tela::digita("7\n");
        tela::tecla(Qt::Key_Down);
        tela::digita("\n\n");
    });
    EXPECT_TRUE(CompletaLotes(banco, caixa));
    ASSERT_EQ(caixa.itens.size(), 2);
    EXPECT_EQ(caixa.itens[0].unidades(), 7);
    EXPECT_EQ(caixa.itens[1].unidades(), 5);
}

TEST_F(TelaDeMovInterna, WhatACollectorReadMayLieInSeveralLots)
{
    GravaConfig("EST_LOTE", "TRUE");
    abre({{"preco", "C"}});
    GravaLinhas(pasta + "coletor.txt", {"9,25", "1,2"});
    escolheraArquivo(pasta + "coletor.txt");
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(grade().size(), 2);
    // Lot 1 has 10 of the 25 and Enter accepts the other 15 from lot 2. Product 1 is not kept by
    // lot: it is not asked about and is posted with lot 0.
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n\n\n\n"); });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT codigo, lote, quant FROM razaloja WHERE movto = 'MI' ORDER BY 1, 2"),
                ElementsAre("1|0|-2", "9|1|-10", "9|2|-15"));
}

TEST_F(TelaDeMovInterna, ALotThatNoLongerHasWhatIsImportedIsAskedForAgain)
{
    GravaConfig("EST_LOTE", "TRUE");
    // The last statement turns the existing entry of lot 1 into a receipt of purchase 500, so that
    // importing the purchase names this lot.
    banco.executaRoteiro("UPDATE compra SET posicao = 'F' WHERE codigo = 500;"
                         "DELETE FROM icompra WHERE codigo = 500;"
                         "INSERT INTO icompra (codigo, codprod, quant, unitario) VALUES (500, 9, 10, 3);"
                         "UPDATE razaloja SET movto = 'CO', info = '500' WHERE codigo = 9 AND lote = 1");
    // Takes 8 of the 10 in lot 1, and the 2 that remain are what the exits below run into.
    const int perda = GravaMovInterna(banco, novo({}, {{.codigo = 9, .quant = 8, .lote = 1}}));
    const auto lotesDe = [](const MovInterna& movimento) {
        QStringList lotes;
        for (const ItemMovInterna& item : movimento.itens)
            lotes << QString::number(item.lote) + " " + CurrToStr(item.quant);
        return lotes.join(", ");
    };
    // `lotes` is the expected result, a lot and its quantity for each line. A comma in it means
    // two lots, and from that the loop knows that the dialog has to open.
    struct Caso {
        std::function<void(MovInterna&)> importa;
        QString lotes;
        Atribuicoes tipo = {};
        QString negativo = "FALSE";
    };
    const auto outraPerda = [&](MovInterna& movimento) { ImportarMov(banco, movimento, perda, {}); };
    const auto compra = [&](MovInterna& movimento) { ImportaItensDaCompra(banco, movimento, 500); };
    // The loss brings 8 and the purchase 10, both of lot 1, so 6 and 8 of them have to come from
    // lot 2. An entry needs no balance, and with negative lots allowed an exit needs none either:
    // those keep lot 1 for all 8.
    const Caso casos[] = {
        {outraPerda, "1 2, 2 6"},
        {compra, "1 2, 2 8"},
        {outraPerda, "1 8", {{"movto", "E"}}},
        {outraPerda, "1 8", {}, "TRUE"},
    };
    // The setting is written for each case because the last one changes it, and the dialog's
    // handler is set only where the dialog is expected.
    for (const Caso& caso : casos) {
        GravaConfig("Est_LoteNegativo", caso.negativo);
        MovInterna movimento = novo(caso.tipo);
        caso.importa(movimento);
        const bool pede = caso.lotes.contains(", ");
        if (pede)
            tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n\n\n\n"); });
        EXPECT_EQ(CompletaLotes(banco, movimento), pede);
        EXPECT_EQ(lotesDe(movimento), caso.lotes);
        EXPECT_FALSE(CompletaLotes(banco, movimento)) << "each is asked for once";
    }
}

TEST_F(TelaDeMovInterna, EnterAloneWritesOffTheExpiredLotAndShipsTheGoodOne)
{
    GravaConfig("EST_LOTE", "TRUE");
    abreSegundaLoja();
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1");
    const Atribuicoes perda{{"preco", "C"}, {"bloqsemest", "1"}},
        remessa{{"preco", "C"}, {"status", "T"}, {"fil", "1"}};
    const Atribuicoes perdaComNota{{"preco", "C"}, {"nfelancto", "1"}, {"cfoptribe", 5927}, {"cfopste", 5927}};
    const Atribuicoes devolucao{{"preco", "C"}, {"nfelancto", "1"}, {"cfoptribe", 5202}, {"cfopste", 5411}};
    const Atribuicoes transferencia{{"preco", "C"}, {"transf", "1"}};
    // A loss, with or without an invoice, only writes goods off. Shipments, returns, transfers and
    // sales hand them to somebody and must not count as such.
    for (const auto& [tipo, baixa] : {std::pair{perda, true},
                                      {perdaComNota, true},
                                      {remessa, false},
                                      {devolucao, false},
                                      {transferencia, false},
                                      {Atribuicoes{{"preco", "V"}}, false}})
        EXPECT_EQ(CarregaTipoMovInterna(banco, criaTipo(tipo)).soBaixa(), baixa);

    SoTeclaEnter estoquista;
    const UsaOperador aoTeclado(estoquista);
    // Lot 1 has expired. Both types are tried twice, since the lot is asked for in two places: by
    // the form as the line is typed, and by CompletaLotes for an imported movement.
    for (const auto& [tipo, lote] : {std::pair{perda, "L001"}, {remessa, "L002"}}) {
        tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n"); });
        abre(tipo);
        digitaItem("9", "3");
        EXPECT_THAT(grade(), ElementsAre(Contem(lote)));
        form.reset();

        MovInterna importado = novo(tipo, {{.codigo = 9, .quant = 3}});
        importado.importado = true;
        tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n\n"); });
        EXPECT_TRUE(CompletaLotes(banco, importado));
        EXPECT_EQ(importado.itens.at(0).nomeLote, lote);
    }

    MovInterna aoDistribuidor = novo({{"cfoptribe", 5202}, {"cfopste", 5411}, {"cfoptribi", 6202}, {"cfopsti", 6411}},
                                     {{.codigo = 9, .quant = 3}});
    aoDistribuidor.importado = true;
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n\n"); });
    EXPECT_TRUE(CompletaLotes(banco, aoDistribuidor));
    EXPECT_EQ(aoDistribuidor.itens.at(0).nomeLote, "L001") << "he takes back what has expired";
}

TEST_F(TelaDeMovInterna, EnterAloneTakesGoodsBackToTheLotsThatTheirInvoiceSold)
{
    GravaConfig("EST_LOTE", "TRUE");
    // The sale took 4 of each lot. Once its invoice is linked, this decides which lot is proposed,
    // and not the date: lot 1 comes first although it has expired.
    for (const int lote : {1, 2})
        est_LancaEstoque(banco, {.codigo = 9, .movto = "VE", .docto = "70", .quant = -4, .lote = lote});
    banco.executaRoteiro("UPDATE estlote SET dtvalid = current_date - 3 WHERE codigo = 1;"
                         "INSERT INTO fc_nf (codigo, numero, resp, codfil, posicao) VALUES (902, 57, 1, 1, 'F');"
                         "INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (902, 70, 'V');"
                         "INSERT INTO fc_nfi (codigo, codprod) VALUES (902, 9)");
    const Atribuicoes tipo{{"movto", "E"}, {"cfoptribe", 1202}};
    SoTeclaEnter estoquista;
    const UsaOperador aoTeclado(estoquista);
    abre(tipo);
    tela::preenche("edtNumVinculado", "57\n");
    // 3 and 1 fill up the 4 that lot 1 had sold, so the last 2 go to lot 2. The proposal has to
    // take off what the grid already brings back.
    for (const QString& quant : QStringList{"3", "1", "2"}) {
        tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n"); });
        digitaItem("9", quant);
    }
    EXPECT_THAT(grade(), ElementsAre(Contem("L001"), Contem("L002")));

    MovInterna importado = novo(tipo, {{.codigo = 9, .quant = 3}});
    importado.importado = true;
    importado.referencias.vinculado = 902;
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n\n"); });
    EXPECT_TRUE(CompletaLotes(banco, importado));
    EXPECT_EQ(importado.itens.at(0).nomeLote, "L001");
}

TEST_F(TelaDeMovInterna, EnterAloneMakesTheInvoiceOfGoodsThatAreBackAndLeavesTheStock)
{
    banco.executaRoteiro("INSERT INTO venda (codigo, cancelado) VALUES (70, localtimestamp);"
                         "INSERT INTO fc_nf (codigo, numero, resp, codfil, posicao) VALUES (902, 57, 1, 1, 'F');"
                         "INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (902, 70, 'V');"
                         "INSERT INTO fc_nfi (codigo, codprod, quant) VALUES (902, 2, 20)");
    // The exit of the sale and its reversal bring product 2 back to 100 before the movement
    // begins.
    for (const int quant : {-20, 20})
        est_LancaEstoque(banco, {.codigo = 2, .movto = quant < 0 ? "VE" : "VE-", .docto = "70", .quant = quant});
    Currency declarada;
    RegistraTela<TelaNotaFiscal>([&](const auto& tela) {
        // `value(0)` gives an empty item when no line arrives, so the comparison below fails
        // instead of the access.
        declarada = tela.geracao.itens.value(0).quant;
        return 0;
    });
    SoTeclaEnter estoquista;
    const UsaOperador aoTeclado(estoquista);
    abre({{"movto", "E"}, {"nfelancto", "1"}, {"cfoptribe", 1202}, {"cfopste", 1411}});
    tela::preenche("edtNumVinculado", "57\n");
    // Enter says that these are the 20 already back. The invoice must still declare all 20, while
    // the stock stays at 100 and does not become 120.
    digitaItem("2", "20");
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(declarada, 20);
    EXPECT_EQ(saldo(2), "100|0");
}

TEST_F(TelaDeMovInterna, AnOrdersLotsAreAskedForAndThoseGivenBeforeEscStay)
{
    GravaConfig("EST_LOTE", "TRUE");
    RegistraTelasDeCompras();
    // Products 1, 2 and 9 are kept by lot and 3 is not, so three of the four order lines need an
    // answer.
    banco.executaRoteiro("UPDATE estoque SET lote = '1' WHERE codigo IN (1, 2, 9);"
                         "INSERT INTO pedido (codigo, fornec, posicao) VALUES (6, 7, 'A');"
                         "INSERT INTO ipedido (codigo, codprod, quant, fator, custo) "
                         "VALUES (6, 1, 6, 1, 5), (6, 2, 7, 1, 5), (6, 3, 8, 1, 5), (6, 9, 9, 1, 5)");
    QStringList pedidos;
    // How many dialogs are answered before one is given up. With 1 the first is filled in and the
    // second returns false, as Esc would.
    int respostas = 1;
    RegistraTela<TelaInformaLote>([&](const auto& tela) {
        DistribuicaoDeLotes& lotes = tela.lotes;
        pedidos << CurrToStr(lotes.quant());
        if (respostas-- == 0)
            return false;
        // The quantity goes to the selected lot, so the new one has to be registered first. Its
        // name repeats the quantity, by which the last query recognises it.
        lotes.cadastra({.nome = "L" + pedidos.last()});
        lotes.lotes[lotes.selecionado].quant = lotes.quant();
        lotes.finaliza();
        return true;
    });
    abre({{"movto", "E"}});
    responde<TFormPesquisaPedidoCompra>("6\n\n");
    tela::tecla(Qt::Key_F9);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(grade().filter("|L").size(), 1);
    EXPECT_THAT(razao(1), IsEmpty());
    // The line of 6 kept its lot, so only the 7 and the 9 are asked for now. `pedidos` has then
    // seen 6, 7, 7 and 9.
    respostas = 2;
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(pedidos.size(), 4) << "one answered, one given up, two more";
    // The LEFT JOIN keeps product 3, which has no lot, in the result.
    EXPECT_THAT(linhas("SELECT r.codigo, l.nome, r.quant FROM razaloja r LEFT JOIN estlote l ON l.codigo = r.lote "
                       "WHERE movto = 'MI' ORDER BY 1"),
                ElementsAre("1|L6|6", "2|L7|7", "3||8", "9|L9|9"));
}

TEST_F(TelaDeMovInterna, AReturnLeftWithoutItsInvoiceIsOfferedItAgain)
{
    int notas = 0;
    RegistraTela<TelaNotaFiscal>([&](const auto&) { return ++notas, 0; });
    // Saved without the form, this is a movement whose invoice nobody was asked about.
    const int numero = GravaMovInterna(
        banco, novo({{"nfelancto", "1"}, {"cfoptribe", 5949}, {"cfopste", 5949}}, {{.codigo = 1, .quant = 2}}));
    operador.responde("Deseja gerar Nota Fiscal para o lançamento efetuado?", true);
    reabre(numero);
    // The question comes from the event loop after the form is shown, so the test has to wait for
    // it. For the same reason events are processed below before checking that it did not come
    // again.
    tela::espera([&] { return notas == 1; });

    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao) VALUES (8, 101, 'F');"
                         "INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (8, 1, 'M')");
    reabre(numero);
    QCoreApplication::processEvents();
    EXPECT_EQ(notas, 1) << "it has one";
}

TEST_F(TelaDeMovInterna, ImportedLinesWithoutStockAreShownAndMayBeDeleted)
{
    GravaConfig({{"ControleDepFechado", "TRUE"}, {"EST_ESTOQUEDEPOSITO", "TRUE"}});
    abre({{"bloqsemest", "1"}});
    // Whatever no product has is named, and left out only if the clerk says so.
    const QStringList linhas{"1;60;1.000,50", "999999;x;1", "", "6;1.500;2.50", "1;60;1", "18;1;", "SENHA;1;1"};
    for (const bool continua : {false, true}) {
        tela::aoAbrir<TFormArquivoDeTexto>([](auto&) {
            EXPECT_THAT(tela::texto("edtTexto"), Contem("encontrado:\n999999\nlinha 8"));
            tela::tecla(Qt::Key_Escape);
        });
        importaCsv(linhas, {}, continua);
        EXPECT_EQ(grade().size(), continua ? 4 : 0);
    }
    const QStringList importadas = grade();
    EXPECT_THAT(
        importadas,
        ElementsAre(Contem("|60|1.000,50|60.030,00"), Contem("|1,500|2,50|3,75"), Contem("|60|1,00"), Contem("MEL")));
    // One bad quantity refuses the whole file: the good line of product 3 before it must not come
    // in either. 1.5 is refused for product 1, though product 6 was taken in such a part.
    for (const QString& quant : QStringList{"dez", "1.5", "-1", "", "7899900000011", "78912345"}) {
        importaCsv({"3;1;1", "1;" + quant + ";1"});
        EXPECT_EQ(operador.mensagens.last(), "Quantidade inválida na linha 3 do arquivo.");
        EXPECT_EQ(grade(), importadas);
    }

    // Either line of 60 would fit in the stock of 100, but together they are 120, so both are
    // listed along with the product that has none. F3 deletes one of the two.
    tela::aoAbrir<TFormEstMovInternaChecaItem>([this](auto&) {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("UN|60|100|0|100"), Contem("|60|"), Contem("UN|1|0|0|0")));
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    // With one line of 60 left, only the product without stock is still listed, and F4 drops it.
    tela::aoAbrir<TFormEstMovInternaChecaItem>([this](auto&) {
        operador.responde("Confirmar exclusão de todos (1 item sem saldo)?", true);
        tela::tecla(Qt::Key_F4);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(razao(1), IsEmpty());
    // This F7 finds nothing to object to and posts. The price of 1 shows that the line at 1.000,50
    // was the one deleted.
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(razao(1), ElementsAre("MI|6|-1.5|2.5|L|", "MI|1|-60|1|L|"));
}

TEST_F(TelaDeMovInterna, LinesTypedForTheStoreAreCheckedAgainWhenTheDepositIsChosen)
{
    GravaConfig("EST_ESTOQUEDEPOSITO", "TRUE");
    abre({{"bloqsemest", "1"}});
    digitaItem("1", "5");
    // The 5 were fine against the 100 of the store, but the deposit has 0. The balance must
    // therefore be looked at again on F7, not only as a line is typed.
    tela::controle<QComboBox>("boxEstoque").setCurrentIndex(1);
    tela::aoAbrir<TFormEstMovInternaChecaItem>([](auto&) {
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("UN|5|100|0|100")));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(razao(1), IsEmpty());
}

TEST_F(TelaDeMovInterna, ATypeThatNeedsAnOriginAsksUntilAPackageIsRead)
{
    abreSegundaLoja();
    const Atribuicoes tipo{{"movto", "E"}, {"moventprereq", "1"}, {"fil", "1"}, {"importprecocadastro", "1"}};
    // Without an origin the form empties the type and goes back to it. The focus and the text are
    // compared as one string, so the match also means an empty field.
    operador.escolhera("modelo utilizado", std::nullopt);
    abre(tipo);
    EXPECT_TRUE(operador.viu("informe o documento de Origem"));
    EXPECT_EQ(tela::foco() + tela::texto("edtMovto"), "edtMovto");

    // Packs MOV.TXT, given on standard input, into a zip. Names vary in case and the numbering
    // jumps from item 1 to 3; only product 11 reaches the ledger, so the item after the gap is not
    // taken. It is posted at 6,49 and not at 1,5 because the type imports the registered price.
    Executa(
        "python3",
        {"-c",
         "import sys, zipfile; z = zipfile.ZipFile(sys.argv[1], 'w', 8); z.writestr('MOV.TXT', sys.stdin.read()); z.close()",
         pasta + "bom.EXP"},
        "[item_1]\ncodigo=11\nQUANT=2\nUNITARIO=1,5\n[ITEM_3]\nCODIGO=1\nQUANT=1\n[GERAL]\nOBS=DA BARRA\nCODFIL=2\n");
    // The first 60 bytes alone are a zip cut short, which must be refused.
    GravaArquivo(pasta + "ruim.EXP", LeArquivo(pasta + "bom.EXP").left(60));
    // Both choices and both files are set beforehand: after the broken package the form asks again
    // at once, within the same typing of the type.
    for (const char* arquivo : {"ruim.EXP", "bom.EXP"}) {
        operador.escolhera("modelo utilizado", OpcaoEscolhida{0});
        escolheraArquivo(pasta + arquivo);
    }
    tela::digita("1\n");
    EXPECT_TRUE(operador.viu("O arquivo informado possui conteúdo inválido."));
    EXPECT_FALSE(tela::controle("btnIncluir").isEnabled());
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(razao(1), ElementsAre("MI|11|2|6.49|L|"));
    EXPECT_THAT(linhas("SELECT obs, filop FROM movintc"), ElementsAre("DA BARRA|2"));
}

TEST_F(TelaDeMovInterna, AShipmentIsClosedOnlyByTheMovementThatHoldsItsLines)
{
    GravaConfig({{"EstEmbalagemPorItem", "TRUE"}, {"EST_ESTOQUEDEPOSITO", "TRUE"}});
    abreSegundaLoja();
    MovInterna remessa = novo({{"status", "T"}, {"transf", "1"}});
    inclui(remessa, caixaDeGuarana, 2);
    GravaMovInterna(banco, remessa);
    // Tries to fetch shipment 1, leaves the dialog with Escape and returns the last message, which
    // is the reason for the refusal.
    const auto recusada = [this] {
        operador.escolhera("modelo utilizado", OpcaoEscolhida{1});
        tela::aoAbrir<TFormEstMovInterna_Import>([](auto&) {
            tela::digita("1\n\n");
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F4);
        return operador.mensagens.last();
    };
    // The store is still the one that shipped, hence the first refusal. In store 2 an exit is
    // refused next, since a shipment is received by an entry.
    abre({{"movto", "E"}});
    EXPECT_THAT(recusada(), Contem("mesma filial"));

    mudaParaLoja(2);
    abre();
    importaRemessa("1");
    EXPECT_TRUE(operador.viu("tipo de operação seja o mesmo"));
    abre({{"movto", "E"}});
    importaRemessa("1");
    // Copying movement 1 as an ordinary movement replaces the shipment's lines, so saving them
    // must not close it: it remains "T". The two boxes have become 24 units at 43,20 / 12 = 3,60.
    operador.escolhera("modelo utilizado", OpcaoEscolhida{2});
    responde<TFormPesquisaMovInterna>("1\n\n");
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(grade(), ElementsAre("8||GUARANA PRIMAVERA LATA 350ML|UN|24|3,60|86,40"));
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(salvo(1).posicao, "T");

    // This movement stays open and keeps its origin when it is saved and opened again. In the end
    // shipment 1 is finished and points to movement 3, movement 3 points back to 1, and the copy,
    // movement 2, has no origin.
    abre({{"movto", "E"}, {"status", "A"}});
    importaRemessa("1");
    tela::tecla(Qt::Key_F7);
    reabre(3);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT posicao, codorigem FROM movintc ORDER BY codigo"), ElementsAre("F|3", "F|0", "A|1"));
    EXPECT_THAT(impressos.texto(), Contem("Nº MOV. ORIGEM: 00000001"));
    abre({{"movto", "E"}});
    EXPECT_THAT(recusada(), Contem("Posição do Momento nº 1:  \"Finalizada\"."));
}

TEST_F(TelaDeMovInterna, AShipmentShelvedBeforeACountIsNotAddedToItAndNamesItsStoreByNumber)
{
    abreSegundaLoja();
    // All stores get the same name, so only the number can tell them apart.
    banco.ExecutaSQL("UPDATE filiais SET nome = 'MERCADO EXEMPLO LTDA'");
    const QDateTime enviada = Agora().addSecs(-7200);
    const int recebimento = criaTipo({{"movto", "E"}, {"fil", "1"}});
    // Ships 5 from store 1, dated two hours ago, and leaves the receipt unsaved in store 2, which
    // stays the current store. The first shipment is movement 1 and its receipt becomes 2.
    const auto importa = [&](int produto) {
        mudaParaLoja(1);
        const int remessa = GravaMovInterna(banco, novo({{"status", "T"}}, {{.codigo = produto, .quant = 5}}));
        banco.ExecutaSQL("UPDATE movintc SET dtstatus = $1 WHERE codigo = $2", {enviada, remessa});
        mudaParaLoja(2);
        form.emplace();
        tela::mostra(*form);
        tela::digita(QString("1\n%1\n").arg(recebimento));
        importaRemessa(QString::number(remessa));
    };
    const auto conta = [&](int produto, const QDateTime& quando) {
        est_LancaEstoque(banco, {.codigo = produto, .movto = "BL", .data = quando, .quant = 10});
    };
    importa(1);
    conta(1, enviada.addSecs(3600));
    EXPECT_EQ(CarregaRemessa(banco, 1).nomeFilial, "1.MERCADO EXEMPLO LTDA");
    // Yes means that the 5 were among the 10 counted, so the balance stays 10 and does not become
    // 15.
    operador.responde("As mercadorias desta nota já estavam nessas contagens?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(saldo(1, 2), "10|0");
    EXPECT_THAT(impressos.texto(), Contem("ENTRADA - LOJA - 1.MERCADO EXEMPLO LTDA"));

    // They had never come: the count stands when their receipt is reversed, too.
    banco.ExecutaSQL("INSERT INTO movintu (codigo, coduser) VALUES ($1, 2)", {recebimento});
    reabre(2);
    operador.responde("Confirma estorno de item?", true);
    operador.responde("já foi feito sem a mercadoria?", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(saldo(1, 2), "10|0");

    importa(2);
    conta(2, enviada.addSecs(3600));
    // With Enter alone the goods count as new: 10 + 5 = 15. `enter` outlives the block because its
    // questions are read after it.
    SoTeclaEnter enter;
    {
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F7);
    }
    EXPECT_THAT(enter.perguntas, testing::Contains(AllOf(Contem("desde a remessa, em "), Contem("2.AZEITE"))));
    EXPECT_EQ(saldo(2, 2), "15|0");

    importa(4);
    // Moving the clock makes this count later than the import, so F7 has to look for counts again
    // and not rely on what was there when the lines came in.
    AjustaRelogio(Agora().addSecs(3600));
    conta(4, Agora());
    operador.responde("As mercadorias desta nota já estavam nessas contagens?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(saldo(4, 2), "10|0") << "counted while the form was open";

    banco.ExecutaSQL("UPDATE movintc SET posicao = 'T', filop = 1 WHERE codigo = 1");
    EXPECT_THAT(falhaDe([&] { (void)ConfirmaRemessa(CarregaRemessa(banco, 1)); }),
                Contem("está direcionado a \"1.MERCADO EXEMPLO LTDA\"."));
}

TEST_F(TelaDeMovInterna, PurchasesAndOrdersAreImportedAndComparedInStockUnits)
{
    // Quantities are in packages of `fator` units, and prices are per package. Order 5 asks for 10
    // packages, of which purchase 2 has brought 4.
    banco.executaRoteiro(R"(
        INSERT INTO compra (codigo, refcia, fornec, posicao, npedido) VALUES (1, 'NF-000456', 7, 'F', NULL), (2, 'NF-000789', 7, 'F', 5);
        INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario) VALUES (1, 1, 8, 5, 12, 24), (1, 2, 8, 3, 12, 24), (2, 1, 8, 4, 12, 24);
        INSERT INTO pedido (codigo, fornec, posicao) VALUES (5, 7, 'P'), (6, 7, 'A');
        INSERT INTO ipedido (codigo, codprod, quant, fator, custo) VALUES (5, 8, 10, 12, 24), (6, 1, 6, 1, 5), (6, 2, 1, 1, 5))");
    RegistraTelasDeCompras();
    const auto importaPedido = [](const QString& numero) {
        responde<TFormPesquisaPedidoCompra>(numero + "\n\n");
        tela::tecla(Qt::Key_F9);
    };
    abre({{"movto", "E"}});
    responde<TFormPesquisaCompra>("456\n\n");
    responde<TFormConsulta>("\n");
    tela::tecla(Qt::Key_F8);
    // (5 + 3) x 12 = 96 units at 24 / 12 = 2,00, and the two lines of the purchase become one.
    EXPECT_THAT(grade(), ElementsAre(Contem("|UN|96|2,00|192,00")));
    // Only what is still to come is imported, (10 - 4) x 12 = 72 units, and it replaces the lines
    // of the purchase. Saving it completes the order.
    importaPedido("5");
    EXPECT_THAT(grade(), ElementsAre(Contem("|UN|72|2,00|144,00")));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT posicao FROM pedido WHERE codigo = 5"), ElementsAre("F"));

    abre({{"movto", "E"}, {"substitem", "1"}});
    // Order 5 is finished by now and is refused; order 6 is open.
    importaPedido("5");
    EXPECT_TRUE(operador.viu("aberto ou pendente"));
    importaPedido("6");
    // Prepares three kinds of difference: product 2 is deleted, product 1 is typed again as 5 at
    // 10,00 where 6 at 5,00 were ordered, and product 3 was not ordered.
    operador.responde("Confirma exclusão?", true);
    tela::tecla(Qt::Key_F3);
    digitaItem("1", "5");
    digitaItem("3", "1");
    tela::aoAbrir<TFormCompraRecebimentoChecaPedido>([](auto&) {
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre(Contem("|Quantidade (Ped.6,00 / Rec.5,00). Preço (Ped.5,00 / Rec.10,00)."),
                                Contem("|Item não consta em Pedido."), Contem("|Item consta no pedido")));
        tela::tecla(Qt::Key_Escape);
    });
    // No leaves this movement unsaved, so the table below has only the first one, with order 5.
    // Reversing that one's line sets the order back to pending.
    operador.responde("Deseja continuar?", false);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT npedido FROM movintc"), ElementsAre("5"));

    EstornaItemMovInterna(banco, salvo(1), salvo(1).itens.first().chave);
    EXPECT_THAT(linhas("SELECT posicao FROM pedido WHERE codigo = 5"), ElementsAre("P"));
}

TEST_F(TelaDeMovInterna, AReturnFindsItsSuppliersInvoiceAndGoesAtWhatHeCharged)
{
    // Number 456 is on purchases 11 and 13, of which 13 is cancelled, and is also the code of a
    // purchase from another supplier. Product 1 was charged at 5 x 20 - 10 = 90 for 5 x 2 = 10
    // units, so it goes back at 9,00. The freight and the unit that came free do not change that
    // price.
    banco.executaRoteiro(R"(
        INSERT INTO compra (codigo, refcia, fornec, posicao) VALUES (11, '55-000000456', 7, 'F'), (12, '55-000000011', 7, 'F'),
            (13, '55-000000456', 7, 'C'), (456, '55-000000009', 3, 'F');
        INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario, desconto, frete)
        VALUES (11, 1, 1, 5, 2, 20, 10, 30), (11, 2, 1, 1, 1, 0, 0, 0))");
    const Atribuicoes devolucao{
        {"preco", "C"}, {"cfoptribe", 5202}, {"cfopste", 5411}, {"cfoptribi", 6202}, {"cfopsti", 6411}};
    const auto vincula = [](const QString& numero) {
        tela::preenche("edtNumVinculado", numero + "\n");
        return tela::texto("edtNumVinculado");
    };
    abre(devolucao, 7);
    EXPECT_EQ(vincula("456"), "11");
    Foca(&tela::controle("edtNumVinculado"));
    tela::digita("\n");
    EXPECT_EQ(tela::texto("edtNumVinculado"), "11") << "what is shown is a code, not his invoice 11";
    digitaItem("1", "2");
    EXPECT_THAT(grade(), ElementsAre(Contem("|2|9,00|18,00")));

    abre(devolucao, 7);
    EXPECT_EQ(vincula("11"), "12");
    // No invoice of his has number 13 and the purchase with that code is cancelled, so the list
    // opens. Escape there must leave the field empty.
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_EQ(vincula("13"), "") << "it is cancelled, and none was chosen in the list";
    EXPECT_EQ(vincula("500"), "500") << "by its code";
    tela::preenche("edtResp", "3\n");
    EXPECT_EQ(tela::texto("edtNumVinculado") + tela::texto("edtValorNf"), "") << "it was bought from another";
    EXPECT_EQ(vincula("9"), "456");
    // Importing the purchase brings 11 units, 10 charged and one free, all at 9,00.
    responde<TFormPesquisaCompra>("456\n\n");
    responde<TFormConsulta>("\n");
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(grade(), ElementsAre(Contem("|11|9,00|99,00")));

    abre(devolucao, 7);
    // Enter on an unchanged code must keep the 12 already typed. After the invoice is linked, the
    // same pass fetches its price: 12 x 9,00 = 108,00.
    tela::preenche("edtCodigo", "1\n12\n");
    Foca(&tela::controle("edtCodigo"));
    tela::digita("\n");
    EXPECT_EQ(tela::controle<TEditNum>("edtQuant").Valor(), 12) << "the code was only passed over";
    vincula("456");
    Foca(&tela::controle("edtCodigo"));
    tela::digita("\n\n\n\n");
    EXPECT_THAT(grade(), ElementsAre(Contem("|12|9,00|108,00")));
}

TEST_F(TelaDeMovInterna, EnterOnTheEmptyFieldTakesWhatThatPersonBoughtOrSupplied)
{
    banco.executaRoteiro(R"(
        INSERT INTO fc_nf (codigo, numero, resp, operacao, posicao) VALUES
            (901, 61, 1, 'SA', 'F'), (902, 62, 3, 'SA', 'F'), (903, 63, 1, 'EN', 'F'), (904, 64, 1, 'SA', 'C');
        INSERT INTO compra (codigo, refcia, fornec, posicao) VALUES (911, '55-000000071', 7, 'F'), (912, '55-000000072', 8, 'F'))");
    const Atribuicoes deVenda{{"movto", "E"}, {"cfoptribe", 1202}};
    const Atribuicoes deCompra{{"cfoptribe", 5202}, {"cfopste", 5411}, {"cfoptribi", 6202}, {"cfopsti", 6411}};
    struct Caso {
        const char* descricao;
        Atribuicoes tipo;
        int pessoa;
        QString documento;
    };
    // For person 1 a sale can only be 901: 902 is another's, 903 is an entry and 904 is cancelled.
    // Person 4 has none, so everybody's are listed, with 903 on top. Purchases go the same way:
    // 911 for supplier 7, and 912 for somebody who supplied nothing.
    const Caso casos[] = {
        {"neither another's sale nor her earlier return", deVenda, 1, "901"},
        {"what leaves again may have come with an entry", {{"cfoptribe", 5918}}, 1, "903"},
        {"who has none is offered everybody's", deVenda, 4, "903"},
        {"his own purchase", deCompra, 7, "911"},
        {"who supplied none is offered everybody's", deCompra, 1, "912"},
    };
    for (const Caso& caso : casos) {
        SCOPED_TRACE(caso.descricao);
        abre(caso.tipo, caso.pessoa);
        // Enter on the empty field opens the list, and the Enter set for the list takes its first
        // row.
        Foca(&tela::controle("edtNumVinculado"));
        responde<TFormConsulta>("\n");
        tela::digita("\n");
        EXPECT_EQ(tela::texto("edtNfVinculado"), caso.documento);
    }
    abre(deVenda, 1);
    tela::preenche("edtNumVinculado", "62\n");
    EXPECT_EQ(tela::texto("edtNfVinculado"), "902") << "a number that is typed finds anybody's";
}

TEST_F(TelaDeMovInterna, OfTheStoresInvoicesWithOneNumberTheChosenOneStays)
{
    banco.ExecutaSQL("INSERT INTO fc_nf (codigo, numero, resp, codfil, posicao) "
                     "VALUES (901, 57, 1, 2, 'F'), (902, 57, 1, 1, 'F'), (903, 57, 1, 1, 'C'), (904, 58, 1, 1, 'F')");
    abre({{"cfoptribe", 1202}});
    // The cancelled invoice is left out, which leaves one of each store. The second row is taken,
    // so that a choice can be told from a mere default; which of the two it is does not matter.
    tela::aoAbrir<TFormConsulta>([](auto&) {
        EXPECT_EQ(tela::linhas("dbGrid").size(), 2);
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
    });
    tela::preenche("edtNumVinculado", "57\n");
    const QString escolhida = tela::texto("edtNfVinculado");
    EXPECT_THAT(escolhida, testing::AnyOf("901", "902"));
    // Enter on the same number must keep the choice, and no answer is set for a second list.
    // Number 58 is on one invoice only, which is taken directly.
    Foca(&tela::controle("edtNumVinculado"));
    tela::digita("\n");
    EXPECT_EQ(tela::texto("edtNfVinculado") + " " + tela::texto("edtNumVinculado"), escolhida + " 57");
    tela::preenche("edtNumVinculado", "58\n");
    EXPECT_EQ(tela::texto("edtNfVinculado"), "904");
}

TEST_F(TelaDeMovInterna, WhatAnotherStoreSoldComesNetOfReturnsAndCancellations)
{
    GravaConfig("EstItensVendidosEmMovInterna", "TRUE");
    abreSegundaLoja();
    // Five postings in store 2, of which only the 4 of sale 1 count: sale 2 is cancelled, sale 3
    // is a day too late, and product 2 went out and came back. Sale 1 was made at 23:59:30 on the
    // last day asked for, so that day has to count to its end.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, data, cancelado) VALUES (1, '2026-03-05 23:59:30', NULL), (2, '2026-03-05', now()), (3, '2026-03-06', NULL);
        SELECT usp_AtuEstoque(p, localtimestamp, m, v::text, q, 0, 0, 'L', 1, 2, '', -1, 0, 0, 0, false)
        FROM (VALUES (1, 'VE', 1, -4), (1, 'VE', 2, -9), (1, 'VE', 3, -9), (2, 'VE', 1, -1), (2, 'VE-', 1, 1)) l (p, m, v, q))");
    abre();
    operador.responde("Dados OK?", true);
    responde<TFormEstMovInterna_ItensVendidosPorFilial>("010326\n050326\n2\n\n");
    tela::tecla(Qt::Key_F11);
    EXPECT_THAT(grade(), ElementsAre("1|CAFE TORRADO SERRA AZUL 250G|UN|4|6,25|25,00"));
}

TEST_F(TelaDeMovInterna, OrdersComeFromTheSupportServerAndShipmentsGoToIt)
{
    ServidorFtp servidor;
    GravaConfig("QuorCgcOrigem", "11.222.333/0001-81");
    abreSegundaLoja();
    // The folder bears the digits of QuorCgcOrigem, and the name of the file ends in the number of
    // the order.
    const QString daEmpresa = servidor.remoto("clientes/11222333000181/");
    GravaLinhas(daEmpresa + "pedcompra33444555000181_A12.REQ", {"X9;AZEITE DELES;3;12,5"});
    // X9 is the other party's code, and this row leads from it to product 2.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (2, 'F7|X9')");
    RegistraTelasDeCompras();
    tela::aoAbrir<TFormEstAssociaCodProd>([](auto&) { tela::tecla(Qt::Key_F7); });
    // `value` gives an empty text for an index out of range, so this works before there is a
    // message. The result is of use after a search that fails.
    const auto busca = [this](const QString& pedido) {
        responde<TFormPedeTexto>(pedido + "\n");
        tela::tecla(Qt::Key_F10);
        return operador.mensagens.value(operador.mensagens.size() - 1);
    };
    abre({{"fil", "1"}, {"status", "T"}}, 7);
    tela::digita("2\n");
    // ABC is refused before the server is asked, while 13 passes as a number but has no file
    // there.
    EXPECT_EQ(busca("ABC"), "Número do pedido não informado!");
    EXPECT_THAT(busca("13"), Contem("Houve um erro no recebimento."));
    busca("A12");
    EXPECT_EQ(tela::texto("edtObs"), "Doc. de Origem: A12.");
    tela::tecla(Qt::Key_F7);

    reabre(1);
    tela::tecla(Qt::CTRL | Qt::Key_E);
    const QString enviado = daEmpresa + "movint/11222333000181000000000001A11222333000262.txt";
    EXPECT_EQ(LeArquivo(enviado), "2|0|0|12,5|3\r\n");
    // The file already sent stays on disk when the server stops, so it can be loaded below with
    // Ctrl+L. The search that then fails must leave those lines in the grid.
    servidor.para();
    tela::tecla(Qt::CTRL | Qt::Key_E);
    EXPECT_TRUE(operador.viu("Não foi possível enviar o arquivo."));

    abre({{"movto", "E"}});
    escolheraArquivo(enviado);
    tela::tecla(Qt::CTRL | Qt::Key_L);
    EXPECT_THAT(busca("A12"), Contem("Sem comunicação."));
    EXPECT_THAT(grade(), ElementsAre("2|AZEITE DE OLIVA BOM SABOR 250ML|UN|3|12,50|37,50"));
}

TEST_F(TelaDeMovInterna, ASlaughterShowsItsCarcassAndParts)
{
    // The loss comes off first: 5% of 200 is 10, and the remaining 190 are divided into 30%, which
    // is 57, and 70%, which is 133. At a cost of 20 the second part is worth 133 x 20 = 2.660,00.
    banco.executaRoteiro("INSERT INTO est_rendimento_abate VALUES (15, 6, 30, 5, '0'), (15, 7, 70, 5, '1');"
                         "INSERT INTO compra (codigo, refcia, fornec) VALUES (1, 'NF-000456', 7)");
    const int numero =
        est_LancaRendimentoAbate(banco, {.codigo = 15, .fornecedor = 7, .custo = 20, .processo = 1, .quant = 200});
    tela::aoAbrir<TFormRendimentoBovinoLancto>([](auto&) {
        EXPECT_EQ(tela::texto("edtQuant") + " " + tela::texto("edtPerda") + " " + tela::texto("edtrefcia"),
                  "200,000 10,000 NF-000456");
        EXPECT_THAT(tela::linhas("grid"),
                    testing::UnorderedElementsAre(Contem("KG|57,000|"), "7|BANANA PRATA KG|KG|133,000|2.660,00"));
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaMovAbate{numero});
}

} // namespace
