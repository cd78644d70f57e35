/*
 * Drives the invoice list form through simulated keys against a test database, then checks the
 * grid, the operator's messages, the printed text and the stored rows. The tests store notes
 * first, open the form and search, because the grid is read only after a search. Prompts and
 * dialogs are handled by answers and callbacks set up before the key that raises them. The
 * fixture's helpers read one grid column at a time, so a note's situation can be followed through
 * sending, correcting, cancelling and voiding. Other tests cover the filters, the batch command
 * and the user's rights.
 */
#include "core/Configuracao.h"
#include "core/IniPDV.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/forms/FormPedeTexto.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfe/forms/DialogosDaLista.h"
#include "nfe/forms/FormFisco_NfCon.h"
#include "nfe/support/TesteDeEnvio.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

#include <QClipboard>
#include <QFileDialog>
#include <QTest>

using testing::ElementsAre;

namespace {

class TelaDasNotas : public TesteDeEnvio {
protected:
    static void pesquisa() { tela::tecla(Qt::CTRL | Qt::Key_F); }
    // Rows count from zero here, while the notes in these tests are numbered from 1, so vaiPara(1)
    // stands on note 2.
    static void vaiPara(int linha) { tela::controle<GradeBase>("dbGrid").vaiPara(linha); }
    static void escolhe(const QString& combo, const QString& item)
    {
        tela::controle<QComboBox>(combo).setCurrentText(item);
    }

    /// That column of each listed invoice: 1 is the number and 6 the situation.
    static QString listadas(int coluna = 1)
    {
        // Each grid row arrives as one text with its cells parted by bars. A row without a
        // situation still adds an empty entry, so the joined result keeps one place per row, as in
        // "Autorizada,,Rejeitada".
        QStringList valores;
        for (const QString& linha : tela::linhas("dbGrid"))
            valores << linha.section(u'|', coluna, coluna);
        return valores.join(u',');
    }

    /// Opens the NF-e menu and presses an entry's letter.
    static void menu(Qt::Key letra)
    {
        auto& opcoes = tela::controle<QMenu>("popupOp");
        tela::tecla(Qt::Key_F7);
        // ASSERT_TRUE leaves only this helper, which must therefore return void. The calling test
        // goes on after such a failure.
        ASSERT_TRUE(opcoes.isVisible());
        tela::fotografa(opcoes, "TFormFisco_NfCon-menu");
        // The letter is sent to the popup itself and not through tela::tecla, so it reaches the
        // menu entry and not the form below.
        QTest::keyClick(&opcoes, letra);
    }

    // Must be called before the key that opens the text dialog. The text is captured by value
    // because the callback runs after this function has returned, and the added line break presses
    // Enter.
    static void responderaTexto(const QString& texto)
    {
        tela::aoAbrir<TFormPedeTexto>([texto](auto&) { tela::digita(texto + "\n"); });
    }
};

// Three notes of today and one of yesterday are stored, and each case names the notes that must
// remain. Note 4 appears in no result because the form opens with a date range that leaves
// yesterday out. Note 1 is issued in the last seconds of today, which shows that the range reaches
// the end of its final day.
TEST_F(TelaDasNotas, EachFilterFindsItsInvoices)
{
    GravaConfig("MODATACADO", "TRUE");
    GravaNotaParaEnvio(banco, {{}, {{"fatorean", 2}}}, {{"nfe_sit", "A"}, {"emissao", Hoje().endOfDay().addSecs(-1)}});
    // The default row is worth 100,00, so with 50,00 of freight this note totals 150,00. The range
    // 150 to 200 therefore finds it by total but not by items, while note 1, with two rows and
    // 200,00, is found by both. Both limits are inclusive.
    GravaNotaParaEnvio(banco, {{{"codprod", 2}, {"frete", 50}}}, {{"resp", 4}, {"natureza", "Remessa 100%"}});
    GravaNotaParaEnvio(banco, {{}}, {{"nfe_sit", "R"}, {"posicao", "C"}});
    GravaNotaParaEnvio(banco, {{}}, {{"emissao", Hoje().addDays(-1)}});
    // Notes 1 and 3 are tied to order 7 with 'V' and note 2 with 'M'. The order's seller is 2, yet
    // the seller filter must give note 1 alone: note 3 is cancelled and note 2 has the other kind
    // of link.
    banco.executaRoteiro("INSERT INTO at_pedido (codigo, funario) VALUES (7, 2); UPDATE estoque SET pesob = 0.25;"
                         "INSERT INTO fc_nfref VALUES (1, 7, 'V'), (3, 7, 'V'), (2, 7, 'M')");
    TFormFisco_NfCon form;
    tela::mostra(form);
    // The nature is typed as a fragment in capitals with an accent, and must still find "Remessa
    // 100%".
    const struct {
        QString combo, item, campo, digitado, numeros;
    } casos[]{
        {"boxFiltro", "Nenhum", "", "", "1,2,3"},
        {"boxFiltro", "Número", "edtCodigo", "3\n", "3"},
        {"boxFiltro", "Cliente", "edtCodigo", "4\n", "2"},
        {"boxFiltro", "Faixa Valores Itens", "edtV1", "150\n200", "1"},
        {"boxFiltro", "Faixa Valores Total", "edtV1", "150\n200", "1,2"},
        {"boxFiltro", "Nat. de Operação", "edtNatureza", "SSÁ 100%", "2"},
        {"boxFiltro", "Vendedor", "edtCodigo", "2\n", "1"},
        {"boxFiltro", "Mercadoria", "edtCodigo", "1\n", "1,3"},
        {"boxPosicao", "Cancelado", "", "", "3"},
        {"boxSituacao", "Autorizada", "", "", "1"},
        {"boxSituacao", "Não processada", "", "", "2"},
    };
    for (const auto& caso : casos) {
        escolhe(caso.combo, caso.item);
        if (!caso.campo.isEmpty())
            tela::preenche(caso.campo, caso.digitado);
        pesquisa();
        EXPECT_EQ(listadas(), caso.numeros) << caso.item.toStdString();
        if (caso.item == "Mercadoria") {
            tela::fotografa(form, "TFormFisco_NfCon-filtro");
            tela::tecla(Qt::CTRL | Qt::Key_P);
            // The printed totals leave out cancelled note 3, which is counted on a line of its
            // own. Note 1 gives 100,00 + 100,00 = 200,00. Its weight is 10 x 0,25 plus 10 x 2 x
            // 0,25 for the row with factor 2, which makes 7,500.
            EXPECT_THAT(impressos.texto(),
                        testing::AllOf(Contem("Filtro: Mercadoria - 1  CAFE"), Contem("200,00"), Contem("7,500"),
                                       Contem("Cancelados: 1 Registro(s)")));
        }
        tela::tecla(Qt::Key_Escape);
        // Putting the combo back to its first entry keeps this case's choice from narrowing the
        // next one.
        tela::controle<QComboBox>(caso.combo).setCurrentIndex(0);
    }
    tela::preenche("edtDt1", FormataData(Hoje().addDays(1)));
    pesquisa();
    EXPECT_TRUE(operador.viu("Data inicial não pode ser maior que final."));
}

// Follows one note through its life in a fixed order, since each step relies on the situation left
// by the one before: departure date, sending, reprint, queries, two corrections, booking again and
// cancelling.
TEST_F(TelaDasNotas, AnInvoiceIsSentCorrectedAndCancelledFromTheKeyboard)
{
    const int nota = GravaNotaParaEnvio(banco);
    TFormFisco_NfCon form;
    tela::mostra(form);
    pesquisa();

    // Yesterday must be refused, which leaves the dialog open, and today must be accepted, which
    // closes it. The explicit close afterwards ends the dialog in the refused case too. The typed
    // hour 0000 is what is later read back as 00:00:00.
    for (const QDate saida : {Hoje().addDays(-1), Hoje()}) {
        tela::aoAbrir<TFormFisco_NfDtSaida>([&](auto& dialogo) {
            tela::digita(FormataData(saida) + "\n0000");
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
            EXPECT_EQ(dialogo.isVisible(), saida < Hoje());
            dialogo.fecha();
        });
        tela::tecla(Qt::Key_F2);
    }
    EXPECT_EQ(coluna(nota, "dtsaida"), Hoje().toString(Qt::ISODate) + " 00:00:00");

    operador.responde("Confirma geração do arquivo NF-e?", true);
    menu(Qt::Key_P);
    EXPECT_EQ(listadas(6), "Autorizada");
    // No answer is prepared for this second attempt: an authorised note must be turned down with a
    // message.
    menu(Qt::Key_P);
    EXPECT_EQ(operador.mensagens.last(), "NF-e já em uso.\nEla já foi autorizada, cancelada, inutilizada ou denegada.");
    tela::tecla(Qt::CTRL | Qt::Key_P);
    EXPECT_THAT(impressos.texto(), Contem("Autorizada"));
    menu(Qt::Key_D);
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(transmissor.danfes(3).last()[0], "ok");
    menu(Qt::Key_H);
    EXPECT_EQ(QGuiApplication::clipboard()->text(), coluna(nota, "nfe_key"));
    responderaTexto("sp");
    menu(Qt::Key_E);
    EXPECT_THAT(operador.mensagens.last(), Contem("Status:  Serviço em Operação\n    Versão:  SIMULADOR"));
    menu(Qt::Key_S);
    EXPECT_THAT(operador.mensagens.last(), Contem("Motivo: 100.Autorizado"));

    // The second pass types only the addition, yet the printed letter must hold both sentences.
    // The dialog therefore has to open with the earlier correction and the cursor at its end.
    for (const char* acrescimo : {"O peso bruto correto: 12 kg.", " Volumes: 2."}) {
        tela::aoAbrir<TFormFisco_NfCCe>([&](auto&) {
            tela::digita(acrescimo);
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        menu(Qt::Key_R);
    }
    EXPECT_THAT(impressos.texto(), Contem("O peso bruto correto: 12 kg. Volumes: 2."));

    // The booking rows are removed by hand so that F10 has something to rebuild.
    banco.executaRoteiro("DELETE FROM fc_regsi; DELETE FROM fc_regs");
    tela::tecla(Qt::Key_F10);
    EXPECT_EQ(estado(nota), "A|F|F");

    // An empty reason must stop the cancellation with a message and leave the note as it was, so
    // the second pass can ask the same question again and succeed.
    for (const char* motivo : {"", "Pedido desfeito"}) {
        operador.responde(
            "Nota nº 1 - 1.MARIA APARECIDA SOUZA - R$ 100,00\n\nO Registro de Nota Fiscal deve ser cancelado", true);
        responderaTexto(motivo);
        tela::tecla(Qt::Key_F8);
    }
    EXPECT_TRUE(operador.viu("Motivo não informado."));
    EXPECT_EQ(listadas(6), "Cancelada");
}

// The question has to name the note under the cursor, so that nobody ends the wrong one. Note 2
// has 3 units at 10,00, hence the R$ 30,00 in its text. The authorised note is cancelled and the
// unsent one is voided.
TEST_F(TelaDasNotas, TheMenusQuestionsNameTheNoteThatTheyEnd)
{
    autorizada();
    GravaNotaParaEnvio(banco, {{{"quant", 3}}}, {{"resp", 4}});
    TFormFisco_NfCon form;
    tela::mostra(form);
    pesquisa();
    operador.responde("Nota nº 1 - 1.MARIA APARECIDA SOUZA - R$ 100,00\n\nConfirma cancelamento da NF-e ?", true);
    responderaTexto("Pedido desfeito");
    menu(Qt::Key_C);
    vaiPara(1);
    operador.responde("Nota nº 2 - 4.RESTAURANTE SABOR DA TERRA LTDA - R$ 30,00\n\nConfirma inutilização da NF-e ?",
                      true);
    responderaTexto("Digitada duas vezes");
    menu(Qt::Key_I);
    EXPECT_EQ(listadas(6), "Cancelada,Inutilizada");
}

// The note is authorised while the environment is 'H', and the setting changes to "1" only
// afterwards. F8 must then cancel it locally: no "cancelled" entry reaches the transmitter, and
// order 7 no longer counts as having an invoice.
TEST_F(TelaDasNotas, InProductionATrialNoteIsCancelledWithoutTheAuthorityAndFreesItsOrder)
{
    const int nota = autorizada();
    EXPECT_EQ(coluna(nota, "ambiente"), "H");
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, 7, 'V')", {nota});
    GravaConfig("nfeAmbiente", "1");
    TFormFisco_NfCon form;
    tela::mostra(form);
    pesquisa();
    operador.responde("Nota nº 1 - 1.MARIA APARECIDA SOUZA - R$ 100,00\n\nEsta NF-e foi emitida em homologação", true);
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(listadas(6), "Cancelada");
    EXPECT_EQ(fisco_NfVinculada(banco, {7}), 0);
    EXPECT_EQ(transmissor.assentos("cancelled").size(), 0);
}

// The five notes cover an authorised one, a paper one, a rejected one, one without an answer and
// one never sent. Only the last three may be voided: one singly with F8, the other two by the
// batch, which makes the 3 "voided" entries checked at the end.
TEST_F(TelaDasNotas, BatchVoidingTakesOnlyNFeThatTheAuthorityDoesNotHave)
{
    autorizada();
    GravaNotaParaEnvio(banco, {{}}, {{"modelo", "01"}});
    GravaNotaParaEnvio(banco, {{}}, {{"nfe_sit", "R"}, {"posicao", "C"}});
    GravaNotaParaEnvio(banco, {{}}, {{"nfe_key", "35"}, {"ambiente", "H"}});
    GravaNotaParaEnvio(banco, {{}}, {{"nfe_key", "36"}}); // The transmitter refused its data.
    TFormFisco_NfCon form;
    tela::mostra(form);
    pesquisa();

    EXPECT_EQ(listadas(6), "Autorizada,,Rejeitada,Sem resposta,Não enviada");

    vaiPara(4);
    operador.responde("deve ser inutilizado junto a SEFAZ", true);
    responderaTexto("Digitada duas vezes");
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(listadas(6), "Autorizada,,Rejeitada,Sem resposta,Inutilizada");
    tela::fotografa(form, "TFormFisco_NfCon-lista");

    SefazDeTeste servidor;
    servidor.internet(true);
    {
        // The operator that only presses Enter is in force just inside this block. It is declared
        // before the object that installs it, so it is destroyed after it. Both batch questions
        // must be noted and no note may change.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::tecla(Qt::Key_F9);
        tela::tecla(Qt::Key_F3);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("São 2."), Contem("das 5 notas listadas")));
        EXPECT_EQ(listadas(6), "Autorizada,,Rejeitada,Sem resposta,Inutilizada");
    }
    operador.responde("Este comando Inutiliza", true);
    tela::tecla(Qt::Key_F9);
    EXPECT_EQ(listadas(6), "Autorizada,,Inutilizada,Inutilizada,Inutilizada");

    vaiPara(1);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens.last(), Contem("somente para documentos Modelo \"55\""));
    operador.responde("Confirma cancelamento da Nota Fiscal?", true);
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(coluna(2, "posicao"), "C");
    EXPECT_EQ(transmissor.assentos("voided").size(), 3);
}

// The same guard must hold when the batch has just one candidate: pressing Enter is no consent.
TEST_F(TelaDasNotas, EnterAloneVoidsNotEvenASingleNFe)
{
    autorizada();
    GravaNotaParaEnvio(banco);
    SefazDeTeste servidor;
    servidor.internet(true);
    TFormFisco_NfCon form;
    tela::mostra(form);
    pesquisa();
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    tela::tecla(Qt::Key_F9);
    EXPECT_THAT(enter.perguntas, ElementsAre(Contem("São 1.")));
    EXPECT_EQ(listadas(6), "Autorizada,Não enviada");
}

TEST_F(TelaDasNotas, ItOpensInvoicesAndWritesTheGovernmentsFileWithinTheUsersRights)
{
    GravaConfig("NfeVersaoGov", "4.01");
    GravaNotaParaEnvio(banco);
    QStringList abertas;
    RegistraTela<TelaNotaFiscal>([&](const TelaNotaFiscal& pedido) {
        abertas << QString("%1 %2 %3").arg(pedido.codigo).arg(pedido.codEcf).arg(int(pedido.somenteNFe));
        return pedido.codigo == 0 ? GravaNotaParaEnvio(banco) : 0;
    });
    LeGravaIniPDV("MOD02", "0");
    RegistraListaDeNotasFiscais([] { return 3; });
    // The first F6 comes before any search and must open nothing. F5 then asks for a new invoice
    // with the 3 supplied by the registered function, and F6 after the search asks for note 1. The
    // last F5 stores the third note, so the cursor must end on index 2.
    tela::aoAbrir<TFormFisco_NfCon>([&](auto&) {
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::Key_F5);
        pesquisa();
        tela::tecla(Qt::Key_F6);
        EXPECT_THAT(abertas, ElementsAre("0 3 1", "1 0 1"));
        tela::tecla(Qt::Key_F5);
        EXPECT_EQ(tela::controle<GradeBase>("dbGrid").indiceAtual(), 2) << "the new invoice";

        tela::aoAbrir<QFileDialog>([&](auto&) { tela::digita(pasta + "governo\n"); });
        operador.responde("Confirma geração arquivo NFe", true);
        tela::tecla(Qt::Key_F4);
        // The name is typed without an extension, but the file is read back with ".txt". Its third
        // line must carry the version set at the start of the test.
        EXPECT_THAT(LeLinhas(pasta + "governo.txt").value(2), Contem("|0|3|4.01|||"));
        tela::tecla(Qt::Key_Escape);
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaConsultaNotasFiscais{});

    // This is a reference into the session, so the bans act at once there, and they are also saved
    // to the database. The second form is built after that, because the test looks at what it
    // shows when it opens.
    Usuario& usuario = SessaoAtual().usuario;
    for (const char* area : {"nFiscoIncluirNF", "nPrintPermNotaFiscal", "nAcessoRegistrosFiscais"})
        usuario.direitos.proibe(area);
    GravaUsuario(banco, usuario);
    TFormFisco_NfCon form;
    tela::mostra(form);
    for (const char* botao : {"btnF5", "btnPrint", "btnRegs"})
        EXPECT_FALSE(tela::controle(botao).isVisible()) << botao;
    EXPECT_EQ(tela::controle<QComboBox>("boxFiltro").findText("Vendedor"), -1);
}

} // namespace
