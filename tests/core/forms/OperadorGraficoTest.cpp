#include "core/forms/OperadorGrafico.h"

#include "core/forms/FormMensagem.h"
#include "support/Tela.h"
#include "support/Teste.h"

using namespace std::chrono_literals;

namespace {

/// Stands for the till: each Enter takes a code and works on it.
class TFormLeitor : public TFormPadrao {
public:
    TFormLeitor()
    {
        monta({edtCodigo});
        aoTeclar(edtCodigo, Qt::Key_Return, [this] {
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

class OperadorNaTela : public Teste {
protected:
    OperadorNaTela() { tela::mostra(form); }

    /// Keys that arrive as the desktop's do: the next time the program looks.
    static void escaneia(const QString& texto)
    {
        QWindow* janela = tela::atual().windowHandle();
        for (const QChar letra : texto) {
            const int tecla = letra == u'\n' ? int(Qt::Key_Enter) : letra.unicode();
            QCoreApplication::postEvent(janela, new QKeyEvent(QEvent::KeyPress, tecla, {}, letra));
        }
    }

    void esperaLeituras(const QStringList& codigos)
    {
        tela::espera([&] { return form.lidos.size() >= codigos.size(); });
        EXPECT_EQ(form.lidos, codigos);
    }

    OperadorGrafico grafico;
    UsaOperador emUso{grafico};
    TFormLeitor form;
};

TEST_F(OperadorNaTela, ScansMadeWhileBusyArriveAfterwardsInOrder)
{
    form.trabalho = [&] {
        const StatusEmCurso status("Aguarde...");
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

TEST_F(OperadorNaTela, AScanMadeBeforeAWarningNeitherAnswersItNorIsLost)
{
    form.trabalho = [&] {
        escaneia("22\n");
        AbortaComMsg("Produto não encontrado.\nConfira o código de barras e tente novamente.");
    };
    tela::aoAbrir<TFormMensagem>([](TFormMensagem& caixa) {
        QApplication::processEvents();
        ASSERT_TRUE(caixa.isVisible());
        tela::digita("\n");
    });
    tela::digita("11\n");
    esperaLeituras({"11", "22"});
}

TEST_F(OperadorNaTela, AScanMadeAsADialogClosesGoesToTheScreenBehindIt)
{
    tela::aoAbrir<TFormLeitor>([](TFormLeitor& dialogo) {
        dialogo.trabalho = [&] {
            escaneia("22\n");
            dialogo.conclui();
        };
        tela::digita("\n");
    });
    TFormLeitor().exibe();
    esperaLeituras({"22"});
}

TEST_F(OperadorNaTela, ADialogThatATimerOpensDuringAWaitTakesKeys)
{
    tela::aoAbrir<TFormPadrao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    QTimer::singleShot(0, [] { TFormPadrao("Aviso").exibe(); });
    Aguarda(10ms);
}

TEST_F(OperadorNaTela, QuestionsAndChoicesAreAnsweredFromTheKeyboard)
{
    const auto responde = [](const QString& teclas) {
        tela::aoAbrir<TFormPadrao>([teclas](auto&) { tela::digita(teclas); });
    };
    responde("\n");
    EXPECT_TRUE(PerguntaSimNao("Confirma?"));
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
    responde("3\n42\n");
    EXPECT_EQ(EscolheOpcao(escolha)->texto, "42");
}

} // namespace
