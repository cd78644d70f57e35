/*
 * Checks that keys from a barcode scanner and keys typed by a person are told apart and each reach
 * the right window. The fixture keeps a reader form on the screen that records each code it takes,
 * and puts the graphical operator in use. A test posts scans with escaneia, while a wait, a
 * question or another dialog is under way, and then looks at what the reader form received. Typed
 * keys go through tela::digita, or through escaneia at a slow pace.
 */
#include "core/forms/OperadorGrafico.h"

#include "core/RespostaAguardada.h"
#include "core/forms/FormInfoMotivo.h"
#include "core/forms/FormMensagem.h"
#include "support/Tela.h"
#include "support/Teste.h"

#include <QRadioButton>
#include <QThread>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

/// Stands for the till: each Enter takes a code and works on it.
class TFormLeitor : public TFormPadrao {
public:
    TFormLeitor()
    {
        monta({edtCodigo});
        aoTeclar(edtCodigo, Qt::Key_Return, [this] {
            // The code is noted and the field cleared before the work starts, so inside the work
            // lidos already counts it and the field is free for the next one.
            lidos << edtCodigo->text();
            edtCodigo->clear();
            if (trabalho)
                std::exchange(trabalho, nullptr)();
        });
    }

    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo");
    QStringList lidos;
    Acao trabalho;
};

/// Asks an amount and a choice, as the payment does.
class TFormPergunta : public TFormPadrao {
public:
    TFormPergunta()
    {
        edtValor->SetValor(12.50_rs);
        monta({edtValor, rgOpcoes});
        botaoPrincipal("btnF7", "Confirmar", [this] { conclui(); });
    }

    // Amount and choice in one text, "12,50|0" while nothing has been touched, so one comparison
    // shows whether a scan altered either.
    QString respostas() const { return edtValor->text() + '|' + QString::number(rgOpcoes->indice()); }

    TEditNum* edtValor = cria<TEditNum>("edtValor");
    TGrupoOpcoes* rgOpcoes = cria<TGrupoOpcoes>("rgOpcoes", {.itens = {"À vista", "A prazo"}});
};

class OperadorNaTela : public Teste {
protected:
    OperadorNaTela() { tela::mostra(form); }

    /// Keys that arrive as the desktop's do: the next time the program looks.
    static void escaneia(const QString& texto, std::chrono::milliseconds porTecla = 10ms)
    {
        // Fixed once for the whole text: the keys go to the window that is current at the call,
        // even if another one opens before they are handled.
        QWindow* janela = tela::atual().windowHandle();
        for (const QChar letra : texto) {
            // For digits, capitals and signs such as * the Qt key code equals the character code.
            // Small letters would not match.
            const int tecla = letra == u'\n' ? int(Qt::Key_Enter) : letra.unicode();
            auto* evento = new QKeyEvent(QEvent::KeyPress, tecla, {}, letra);
            // The pace exists only in the time stamps; nothing here waits. The clock is shared by
            // all the tests and only moves forward, so later keys bear later times.
            evento->setTimestamp(relogio += porTecla.count());
            // The event queue takes ownership of the event and deletes it after delivery.
            QCoreApplication::postEvent(janela, evento);
        }
    }

    void esperaLeituras(const QStringList& codigos)
    {
        // Waits for the number of codes and then compares the whole list, so a wrong order or a
        // code too many also fails.
        tela::espera([&] { return form.lidos.size() >= codigos.size(); });
        EXPECT_EQ(form.lidos, codigos);
    }

    /// Well after the real one, by which keys are typed, so that none of those falls into a scan.
    static inline quint64 relogio = 1'000'000'000;
    // Members are built in this order and destroyed in reverse: emUso needs grafico, and the form
    // lives only while the operator is in use.
    OperadorGrafico grafico;
    UsaOperador emUso{grafico};
    TFormLeitor form;
};

TEST_F(OperadorNaTela, AReasonIsCutToItsLimitAndEscGivesNone)
{
    tela::aoAbrir<TFormInfoMotivo>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_EQ(PedeMotivo(16), std::nullopt);
    // The reply is set up first, because PedeMotivo returns only when its dialog has closed. The
    // first 16 characters end exactly after DESISTIU.
    tela::aoAbrir<TFormInfoMotivo>([](auto&) { tela::digita("CLIENTE DESISTIU DA COMPRA\n"); });
    EXPECT_EQ(PedeMotivo(16), "CLIENTE DESISTIU");
}

TEST_F(OperadorNaTela, ScansMadeWhileBusyArriveAfterwardsInOrder)
{
    form.trabalho = [&] {
        const StatusEmCurso status("Aguarde...");
        // The code 33 is split across the wait: its first digit is posted before Aguarda and the
        // rest after it. It must still arrive as one code, and none may be read until the work
        // ends.
        escaneia("22\n3");
        Aguarda(10ms);
        escaneia("3\n");
        MsgStatus("Transmitindo a nota...", 60);
        EXPECT_EQ(form.lidos.size(), 1);
        for (QWidget* janela : QApplication::topLevelWidgets()) {
            if (janela->objectName() == "Status")
                tela::fotografa(*janela, "Status");
        }
        escaneia("44\n");
    };
    tela::digita("11\n");
    esperaLeituras({"11", "22", "33", "44"});
}

TEST_F(OperadorNaTela, ALongRequestKeepsTheScreenAliveAndScansForLater)
{
    QTimer relogioDaTela;
    int voltas = 0;
    QObject::connect(&relogioDaTela, &QTimer::timeout, [&] { ++voltas; });
    form.trabalho = [&] {
        relogioDaTela.start(20ms);
        escaneia("22\n");
        EXPECT_EQ(RespostaAguardada([] { return RespostaHttp{.status = 200}; }).status, 200);
        // The timer is already running, so no tick means that the quick request returned without
        // the event loop being run.
        EXPECT_EQ(voltas, 0) << "a quick answer changes nothing";
        EXPECT_THROW(RespostaAguardada([]() -> RespostaHttp {
                         // This sleep would stop the timer if it ran on the screen's thread. The
                         // ticks counted below show that it does not, and the error must still
                         // reach the caller.
                         QThread::msleep(1300);
                         throw ErroRede(FalhaRede::TempoEsgotado, "");
                     }),
                     ErroRede);
        EXPECT_GT(voltas, 2);
        EXPECT_EQ(form.lidos.size(), 1);
    };
    tela::digita("11\n");
    esperaLeituras({"11", "22"});
}

TEST_F(OperadorNaTela, AScanMadeBeforeAWarningNeitherAnswersItNorIsLost)
{
    form.trabalho = [&] {
        escaneia("22\n");
        AbortaComMsg("Produto não encontrado.\nConfira o código de barras e tente novamente.");
    };
    tela::aoAbrir<TFormMensagem>([](TFormMensagem& caixa) {
        // Delivers the waiting scan while the warning is open. Its Enter must not close the box;
        // only the typed one below does.
        QApplication::processEvents();
        ASSERT_TRUE(caixa.isVisible());
        tela::digita("\n");
    });
    tela::digita("11\n");
    esperaLeituras({"11", "22"});
}

TEST_F(OperadorNaTela, AScanMadeAtAnOpenQuestionWaitsForTheAnswerButATypedEnterGivesIt)
{
    tela::aoAbrir<TFormMensagem>([&](TFormMensagem& caixa) {
        // The first four digits complete the 789990000 posted before the question opened, giving
        // 7899900000011. The second code is a scan made wholly at the question.
        escaneia("0011\n3*78999004\n");
        QApplication::processEvents();
        ASSERT_TRUE(caixa.isVisible());
        tela::fotografa(caixa, "TFormMensagem-leitura");
        // Too short for a scan, so it counts as typed: N answers no, and the 5 must not turn up in
        // the reader form later.
        escaneia("5N");
        QApplication::processEvents();
    });
    escaneia("789990000");
    EXPECT_FALSE(PerguntaSimNao("Deseja imprimir?"));
    esperaLeituras({"7899900000011", "3*78999004"});

    // Neither case is a scan: the first is quick but has only two digits, the second has eight but
    // comes at a slow 150 ms a key. Their Enter therefore answers yes.
    for (const auto& [teclas, ritmo] : {std::pair("12\n", 10ms), std::pair("12345678\n", 150ms)}) {
        tela::aoAbrir<TFormMensagem>([&](auto&) {
            escaneia(teclas, ritmo);
            QApplication::processEvents();
        });
        EXPECT_TRUE(PerguntaSimNao("Deseja imprimir?"));
    }
    tela::digita("4\n");
    esperaLeituras({"7899900000011", "3*78999004", "4"});
}

TEST_F(OperadorNaTela, AScanMadeAsADialogClosesGoesToTheScreenBehindIt)
{
    tela::aoAbrir<TFormLeitor>([](TFormLeitor& dialogo) {
        dialogo.trabalho = [&] {
            // Posted to the dialog just before it closes. The dialog has its own lidos, so finding
            // 22 in the fixture's form shows that the keys moved on to it.
            escaneia("22\n");
            dialogo.conclui();
        };
        tela::digita("\n");
    });
    TFormLeitor().exibe();
    esperaLeituras({"22"});
}

TEST_F(OperadorNaTela, ASystemDialogThatAClosingOneOpensTakesKeys)
{
    tela::aoAbrir<TFormLeitor>([](TFormLeitor& dialogo) {
        dialogo.trabalho = [&] {
            dialogo.conclui();
            // The outer dialog has concluded, but its handler is still running. If keys were held
            // back at this point, Escape would not reach the inner dialog and exec would not
            // return.
            tela::aoAbrir<QDialog>([](auto&) { tela::tecla(Qt::Key_Escape); });
            QDialog().exec();
        };
        tela::digita("\n");
    });
    EXPECT_TRUE(TFormLeitor().exibe());
}

TEST_F(OperadorNaTela, AScanAnswersNeitherAnAmountNorAChoice)
{
    tela::aoAbrir<TFormPergunta>([](TFormPergunta& pergunta) {
        // The scan is tried with the keyboard on each control in turn, since its digits could
        // change the amount or the choice and its Enter could press the button.
        for (const char* campo : {"edtValor", "rgOpcoes", "btnF7"}) {
            Foca(&tela::controle(campo));
            escaneia("2899900000011\n");
            QApplication::processEvents();
            ASSERT_TRUE(pergunta.isVisible());
            EXPECT_EQ(pergunta.respostas() + '|' + tela::foco(), QString("12,50|0|") + campo);
        }
        // Half an amount stays half an amount.
        tela::preenche("edtValor", "3");
        // Eight digits 2 ms apart are a scan and vanish together with their Enter. The 3 stays as
        // it was, and the 0 typed next makes it 30.
        escaneia("78990000\n", 2ms);
        QApplication::processEvents();
        tela::digita("0");
        EXPECT_EQ(pergunta.edtValor->Valor(), 30);
        escaneia("12345678\n", 150ms);
        QApplication::processEvents();
        // After 30 the slow digits are accepted until the amount has nine, so the final 8 is
        // dropped.
        EXPECT_EQ(pergunta.edtValor->Valor(), 301234567) << "typed, up to what fits";
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormPergunta().exibe());
    // The scans made at this dialog are dropped, not kept for the form behind it.
    EXPECT_TRUE(form.lidos.isEmpty());
}

TEST_F(OperadorNaTela, AWindowThatAScansFirstDigitOpenedCloses)
{
    class TFormComTeclas : public TFormPadrao {
    public:
        TFormComTeclas()
        {
            monta({rgOpcoes});
            // The digit 7 is a shortcut here, so the first digit of a scanned code opens the
            // dialog before the rest can show that it was a scan. Only a confirmed dialog adds to
            // the count.
            botao(
                "btnDesconto", "Desconto", [this] { confirmados += TFormPergunta().exibe(); }, Qt::Key_7);
        }

        TGrupoOpcoes* rgOpcoes = cria<TGrupoOpcoes>("rgOpcoes", {.itens = {"À vista", "A prazo"}});
        int confirmados = 0;
    };
    // Stays in the opened dialog until it disappears without any key from the test.
    const auto ateFechar = [](TFormPergunta& pergunta) { tela::espera([&] { return !pergunta.isVisible(); }); };
    tela::aoAbrir<TFormComTeclas>([&](TFormComTeclas& pagamento) {
        for (const auto ritmo : {2ms, 20ms}) {
            tela::aoAbrir<TFormPergunta>(ateFechar);
            // All of it to this window, as while the desktop has not yet moved the keyboard.
            escaneia("7899900000011\n", ritmo);
            QApplication::processEvents();
            EXPECT_EQ(&tela::atual(), &pagamento);
        }
        tela::aoAbrir<TFormPergunta>([](auto&) {
            tela::digita("5");
            tela::tecla(Qt::Key_F7);
        });
        // A 7 typed alone still works as the shortcut. The count of 1 shows that the dialogs
        // opened by the scans were closed unconfirmed.
        tela::digita("7");
        EXPECT_EQ(pagamento.confirmados, 1);
        tela::tecla(Qt::Key_Escape);
    });
    TFormComTeclas().exibe();
    EXPECT_TRUE(form.lidos.isEmpty());
}

TEST_F(OperadorNaTela, AScanAtAChoiceOfAnItemIsTheNextItem)
{
    form.trabalho = [] {
        // While this object lives, a scan made at the dialog is kept for the reader form as the
        // next item, where the same dialog without it drops the scan.
        const EntradaDeItem item;
        tela::aoAbrir<TFormPergunta>([](TFormPergunta& pergunta) {
            escaneia("7899900000028\n7899900000035\n");
            QApplication::processEvents();
            EXPECT_EQ(pergunta.respostas(), "12,50|0");
            tela::tecla(Qt::Key_F7);
        });
        TFormPergunta().exibe();
    };
    tela::digita("11\n");
    esperaLeituras({"11", "7899900000028", "7899900000035"});
}

TEST_F(OperadorNaTela, ADialogThatATimerOpensDuringAWaitTakesKeys)
{
    tela::aoAbrir<TFormPadrao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    // The timer fires only when Aguarda runs the events, so the dialog opens inside the wait. It
    // must get the Escape although a wait holds keys back, or the wait could not end.
    QTimer::singleShot(0, [] { TFormPadrao("Aviso").exibe(); });
    Aguarda(10ms);
}

TEST_F(OperadorNaTela, ANoticeHidesNoKeyNorField)
{
    struct TFormCheio : TFormPadrao {
        TFormCheio()
        {
            monta({cria<TAlignEdit>("edtNome"), ItemDeTela::folga()});
            botaoFechar();
            SetTamanho(9999, 9999);
        }
    } cheia;
    tela::mostra(cheia);
    MostraNotificacao("Não foi possível gravar na pasta compartilhada.\nAs NFC-e permanecem neste caixa.");
    const QWidgetList janelas = QApplication::topLevelWidgets();
    const auto aviso = std::ranges::find(janelas, QString("Notificacao"), &QWidget::objectName);
    ASSERT_TRUE(aviso != janelas.end() && (*aviso)->isVisible());
    for (const char* nome : {"edtNome", "btnFechar"}) {
        const QWidget& controle = tela::controle(nome);
        // The notice is a window of its own, so the control is turned into screen coordinates
        // before the two are compared.
        EXPECT_FALSE((*aviso)->geometry().intersects({controle.mapToGlobal(QPoint()), controle.size()})) << nome;
    }
    // An empty text takes the notice away.
    MostraNotificacao({});
    EXPECT_FALSE((*aviso)->isVisible());
}

TEST_F(OperadorNaTela, QuestionsAndChoicesAreAnsweredFromTheKeyboard)
{
    const auto responde = [](const QString& teclas) {
        // The keys are captured by copy because the dialog opens after this helper has returned.
        tela::aoAbrir<TFormPadrao>([teclas](auto&) { tela::digita(teclas); });
    };
    responde("\n");
    EXPECT_TRUE(PerguntaSimNao("Confirma?"));
    // The same Enter now means no: each question has its own default answer.
    responde("\n");
    EXPECT_FALSE(PerguntaDefNao("Confirma?"));
    responde("s");
    EXPECT_TRUE(PerguntaDefNao("Confirma o cancelamento da venda?"));

    const Escolha escolha{
        .titulo = "Imprimir", .opcoes = {"Todos", "Somente os abertos", "Por número"}, .padrao = 1, .opcaoComTexto = 2};
    responde("\n");
    EXPECT_EQ(EscolheOpcao(escolha)->indice, 1);
    tela::aoAbrir<TFormEscolheOpcao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_FALSE(EscolheOpcao(escolha));
    tela::aoAbrir<TFormEscolheOpcao>([](TFormEscolheOpcao& form) {
        EXPECT_EQ(form.findChild<QRadioButton*>()->text(), "1.Dinheiro");
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(EscolheOpcao({.titulo = "Troco", .opcoes = {"&1.Dinheiro", "&2.Crédito"}}));
    // The 3 picks the third option, the one that takes a text; Enter leads to its field, and 42 is
    // typed there.
    responde("3\n42\n");
    EXPECT_EQ(EscolheOpcao(escolha)->texto, "42");
    // These options bear their own numbers, 4, 6 and 7. The 2 matches none of them and is passed
    // over, and the 6 picks index 1.
    responde("26\n");
    EXPECT_EQ(
        EscolheOpcao({.titulo = "Tabela de Preço", .opcoes = {"4.A PRAZO", "6.ATACADO", "7.FUNCIONARIO"}})->indice, 1)
        << "by their numbers, of which 2 is none";
    // "Cancelar" has no number, so here the 2 counts by position and picks the second option.
    responde("2\n");
    EXPECT_EQ(EscolheOpcao({.titulo = "Conta", .opcoes = {"1.01.01.00.00 CAIXA", "Cancelar"}})->indice, 1);
}

} // namespace
