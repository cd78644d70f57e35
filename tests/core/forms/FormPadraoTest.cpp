/*
 * Exercises the base form and its entry fields through one sample form that the fixture shows with
 * the clock fixed in December 2026. Keys and clicks go to the focused window, and the tests then
 * read the shown text, the focus, the typed values and the messages the operator received. Leaving
 * a field is the central event: it completes what was typed, validates it, runs the form's own
 * exit handler and may refuse to let the focus go. Tabs, shortcut keys, the grid and the till
 * dialog are checked around that behaviour.
 */
#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormPadraoECF.h"
#include "platform/Relogio.h"
#include "support/Tela.h"
#include "support/Teste.h"

#include <gtest/gtest-spi.h>

namespace {

struct Item {
    int codigo;
    QString nome;
    Currency quant;
};

// Lays out one field of each kind plus a grid. The exit handler of edtResp accepts only code 7, so
// a test can choose between a refused and an accepted field, and its F3 and Ctrl+A buttons provide
// an action with a visible effect and one that fails.
class TFormDeTeste : public TFormConfRelat2 {
public:
    TFormDeTeste()
        : TFormConfRelat2("Entrega", "Informe quem recebe e quando.")
    {
        monta({
            EmLinha({{"Cliente:", edtResp}, {"Nome:", edtNome}, {"Data:", edtData}}),
            Quadro(
                "Cobrança",
                {
                    EmLinha({{"Frete:", edtFrete}, {"CPF/CNPJ:", edtCpf}, {"Hora:", edtHora}, {"Documento:", edtNota}}),
                    EmLinha({{"Turno:", edtTurno}, {"Referência:", edtReferencia}, edtUrgente}),
                    EmLinha({{"CPF:", edtSoCpf}, {"CNPJ:", edtSoCnpj}}),
                }),
            grid,
        });
        // Each column takes its value from a member of Item. Only the quantity has a function that
        // writes back, which is what lets its cell be edited.
        grid->DefineColunas(
            {{"Código", &Item::codigo, 7},
             {"Descrição", &Item::nome},
             {"Quant.", &Item::quant, 9, 3, [](Item& item, const QString& texto) { item.quant = texto.toInt(); }}});
        // The codes 9, 10 and 100 sort differently as numbers and as text, and the names mix cases
        // and accents, so a sort by value can be told from a plain text one.
        grid->DefineLinhas(QList<Item>{{10, "Óleo", 2}, {9, "arroz", 0.5_rs}, {100, "Pão", 12}});
        aoSair(edtResp, [this] {
            ++saidas;
            // AbortaComMsg leaves the handler, so the name below is filled in only for an accepted
            // code.
            if (edtResp->inteiro() != 7)
                AbortaComMsg("Cliente não encontrado.");
            edtNome->setText("MARIA DA SILVA");
        });
        btnF3 = botao("btnF3", "Apagar", [this] { grid->ExcluiLinha(); });
        botao("btnCtrlA", "Falhar", [] { throw Erro("Sem papel."); });
    }

    using TFormConfRelat2::dica;
    using TFormConfRelat2::Status;

    void ProcessarRelat() override
    {
        // The freight field brings its own wording, since its label on the form is just "Frete:".
        // The message shows it without the colon.
        VerificaEdits({edtResp, edtData, {edtFrete, "Valor do frete:"}});
        conclui();
    }

    int saidas = 0;
    TBotao* btnF3;
    // Declared out of order on purpose: the focus follows the layout.
    TEditNum* edtFrete = cria<TEditNum>("edtFrete", {.moeda = true, .maximo = 5000});
    TEditDate* edtData = cria<TEditDate>("edtData");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TEditCPFCGC* edtCpf = cria<TEditCPFCGC>("edtCpf");
    TEditCPF* edtSoCpf = cria<TEditCPF>("edtSoCpf");
    TEditCGC* edtSoCnpj = cria<TEditCGC>("edtSoCnpj");
    TEditHora* edtHora = cria<TEditHora>("edtHora");
    TEditNota* edtNota = cria<TEditNota>("edtNota");
    TCombo* edtTurno = cria<TCombo>("edtTurno", {"Manhã", "Tarde"});
    TAlignEdit* edtReferencia = cria<TAlignEdit>("edtReferencia", {.maximo = 5, .maiusculas = true});
    QCheckBox* edtUrgente = cria<QCheckBox>("edtUrgente", "Urgente");
    tGrade<Item>* grid = cria<tGrade<Item>>("grid");
};

class FormPadrao : public Teste {
protected:
    FormPadrao()
    {
        // The member form is already built at this point. The fixed date matters later, when a
        // partly typed date is completed from the clock.
        AjustaRelogio(QDateTime({2026, 12, 26}, {10, 0}));
        tela::mostra(form);
    }

    TFormDeTeste form;
};

TEST_F(FormPadrao, AFieldsHintStandsWhileTheCursorIsThereAndLeavesWhatWasWrittenMeanwhile)
{
    QString daData;
    form.dica(form.edtFrete, "Fica fora do total.");
    // The hint is a function, asked again each time the field is entered. While it returns an
    // empty text the bar keeps the form's own status.
    form.dica(form.edtData, [&] { return daData; });
    form.Status("2 registro(s).");
    const auto chegaEm = [&](QWidget* campo) {
        campo->setFocus();
        return tela::texto("BarraStatus");
    };
    EXPECT_EQ(chegaEm(form.edtFrete), "Fica fora do total.");
    EXPECT_EQ(chegaEm(form.edtData), "2 registro(s).");
    daData = "Dia da entrega.";
    // Moves away first, because the new hint is only asked for on arrival.
    chegaEm(form.edtFrete);
    EXPECT_EQ(chegaEm(form.edtData), "Dia da entrega.");
    // Written while a hint is showing, this becomes the text to go back to, so leaving the field
    // shows it and not the older "2 registro(s).".
    form.Status("Gravado.");
    EXPECT_EQ(chegaEm(form.edtResp), "Gravado.");
}

TEST_F(FormPadrao, AFormAsTallAsTheScreenLeavesRoomForItsTitleBar)
{
    TFormDeTeste alta;
    const QRect area = alta.screen()->availableGeometry();
    // The client area leaves exactly 38 pixels free. Centring would put its top 19 down and push
    // part of the title bar off the screen; it has to start all 38 down.
    alta.resize(600, area.height() - 38);
    tela::mostra(alta);
    EXPECT_EQ(alta.geometry().top(), area.top() + 38);
}

TEST_F(FormPadrao, EnterFollowsTheLayoutAndARefusedFieldKeepsTheFocus)
{
    tela::digita("8\n");
    EXPECT_TRUE(operador.viu("Cliente não encontrado."));
    EXPECT_EQ(tela::foco(), "edtResp");

    // The 7 replaces the refused 8. The focus then skips edtNome, which only displays, and reaches
    // edtData although edtFrete is declared before it.
    tela::digita("7\n");
    EXPECT_EQ(tela::texto("edtNome"), "MARIA DA SILVA");
    EXPECT_EQ(tela::foco(), "edtData");
    tela::digita("\t");
    EXPECT_EQ(tela::foco(), "edtFrete");
    // The exit handler ran once for the refused 8 and once for the accepted 7; leaving the date
    // did not run it again.
    EXPECT_EQ(form.saidas, 2);
}

TEST_F(FormPadrao, ConfirmingChecksTheFieldBeingTypedAndThenTheRequiredOnes)
{
    tela::digita("8");
    // F7 does not move the focus, so the field being typed has to be checked explicitly. Pressing
    // it twice shows that a refusal is not remembered as already checked.
    tela::tecla(Qt::Key_F7);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens, testing::ElementsAre("Cliente não encontrado.", "Cliente não encontrado."));

    // A hidden field is not demanded, so the empty date is passed over and the freight is the
    // first one reported missing.
    form.edtData->hide();
    tela::digita("7");
    operador.responde("Dados OK?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(operador.mensagens.last(), "Favor informar o campo \"Valor do frete\".");
    EXPECT_EQ(tela::foco(), "edtFrete");

    tela::digita("12,5");
    operador.responde("Dados OK?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(form.result(), QDialog::Accepted);
}

TEST_F(FormPadrao, ATabIsReachedByTheMouseOnlyOnceTheFieldBeingTypedIsAccepted)
{
    // One tab holds a field that accepts only 35 and the other a field without conditions, so
    // leaving the first can be refused while leaving the second cannot.
    class TFormComAbas : public TFormPadrao {
    public:
        TFormComAbas()
        {
            AdicionaAba(abas, "Taxa", {edtTaxa});
            AdicionaAba(abas, "Nome", {cria<TAlignEdit>("edtNome")});
            monta({abas});
            aoSair(edtTaxa, [this] {
                if (edtTaxa->inteiro() != 35)
                    AbortaComMsg("Alíquota não encontrada.");
            });
        }

        QTabWidget* abas = cria<QTabWidget>("abas");
        TEditCodigo* edtTaxa = cria<TEditCodigo>("edtTaxa");
    } comAbas;
    tela::mostra(comAbas);
    QTabBar* barra = comAbas.abas->tabBar();
    const auto clica = [&](int aba) { QTest::mouseClick(barra, Qt::LeftButton, {}, barra->tabRect(aba).center()); };
    const auto gira = [&](int passo) {
        const QPointF meio = barra->rect().center();
        // One wheel notch is 120 units, and a negative one turns downwards, so a positive step
        // asks for the next tab.
        QWheelEvent roda(meio, barra->mapToGlobal(meio), {}, {0, -120 * passo}, {}, {}, Qt::NoScrollPhase, false);
        QApplication::sendEvent(barra, &roda);
    };
    const auto recusada = [&](const std::function<void()>& gesto) {
        operador.mensagens.clear();
        gesto();
        // Lets queued events run before the check, so that a tab change or a focus move that comes
        // late is still noticed.
        QTest::qWait(1);
        EXPECT_EQ(tela::foco(), "edtTaxa");
        return comAbas.abas->currentIndex() == 0 && operador.viu("Alíquota não encontrada.");
    };
    tela::digita("18");
    EXPECT_TRUE(recusada([&] { clica(1); }));
    EXPECT_TRUE(recusada([&] { clica(1); })) << "and again";
    EXPECT_TRUE(recusada([&] { gira(1); }));
    EXPECT_TRUE(recusada([&] { tela::tecla(Qt::CTRL | Qt::Key_Tab); })) << "nor by the desktop's key for it";

    tela::preenche("edtTaxa", "35");
    clica(1);
    // An accepted field lets the tab change only after pending events have run, so the test waits
    // for it. The wheel turn back is checked at once, because no typed field stands in the way
    // there.
    tela::espera([&] { return comAbas.abas->currentIndex() == 1; });
    gira(-1);
    EXPECT_EQ(comAbas.abas->currentIndex(), 0) << "nothing is being typed";
    tela::preenche("edtTaxa", "35");
    gira(1);
    tela::espera([&] { return comAbas.abas->currentIndex() == 1; });
}

TEST_F(FormPadrao, AKeyWorksOnlyAnAvailableButtonAndAFailureEndsOnlyItsHandler)
{
    EXPECT_EQ(tela::texto("btnCtrlA"), "Ctrl+A - Falhar");
    // The handler throws. The error must end as a message with the form still working, both by key
    // and by click.
    tela::tecla(Qt::CTRL | Qt::Key_A);
    tela::clica("btnCtrlA");
    EXPECT_THAT(operador.mensagens, testing::ElementsAre("Sem papel.", "Sem papel."));

    tela::tecla(Qt::Key_F3);
    form.btnF3->setEnabled(false);
    tela::tecla(Qt::Key_F3);
    // Three rows less the one deleted: the second F3 found its button disabled and did nothing.
    EXPECT_EQ(form.grid->quantidade(), 2);

    tela::tecla(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());
}

TEST_F(FormPadrao, EntriesCompleteOrRefuseWhatIsTyped)
{
    // The last member has a default, so a case that lists three values expects no message at all.
    const struct {
        const char* campo;
        const char* digitado;
        const char* exibido;
        const char* aviso = "";
    } casos[] = {
        {"edtFrete", "1234.567", "R$ 1.234,56"},
        {"edtFrete", "-x,5", "R$ 0,50"},
        {"edtFrete", "50001", "R$ 5.000,00"},
        {"edtData", "5", "05/12/2026"},
        {"edtData", "5/3/27", "05/03/2027"},
        {"edtData", "010180", "01/01/1980"},
        {"edtData", "31022026", "31/02/2026", "A data informada é inválida."},
        {"edtHora", "9:30", "09:30"},
        {"edtHora", "00", "00:00"},
        {"edtHora", "09:5", "09:50"},
        {"edtResp", "12,50", "12", "Cliente não encontrado."},
        {"edtHora", "2460", "24:60", "A hora informada é inválida."},
        {"edtCpf", "52998224725", "529.982.247-25"},
        {"edtCpf", "11.222.333/0001-81", "11.222.333/0001-81"},
        {"edtCpf", "52998224726", "529.982.247-26", "CPF/CNPJ inválido."},
        {"edtCpf", "", ""},
        {"edtSoCpf", "11222333000181", "112.223.330-00", "CPF inválido."},
        {"edtSoCnpj", "52998224725", "52.998.224/725", "CNPJ inválido."},
        {"edtNota", "ve12", "VE-000012"},
        {"edtReferencia", "portão azul", "PORTÃ"},
    };
    form.edtReferencia->setText("a\nb\tc");
    EXPECT_EQ(tela::texto("edtReferencia"), "A B C") << "as a PDF's two lines are pasted";
    EXPECT_EQ(form.edtReferencia->cursorPosition(), 0) << "a long text showed only its end";
    for (const auto& caso : casos) {
        operador.mensagens.clear();
        // The Enter makes the focus leave the field, which is what completes and validates the
        // text.
        tela::preenche(caso.campo, caso.digitado + QString("\n"));
        EXPECT_EQ(tela::texto(caso.campo), caso.exibido);
        EXPECT_EQ(operador.mensagens.join(""), caso.aviso) << caso.digitado;
    }
}

TEST_F(FormPadrao, ADateWithoutItsYearIsInTheOneThatItsFieldMeans)
{
    const struct {
        QDate hoje;
        TEditDate::Periodo periodo;
        const char* digitado;
        QDate data;
    } casos[] = {
        {{2027, 1, 4}, TEditDate::Vencimento, "20/12", {2026, 12, 20}},
        {{2026, 12, 15}, TEditDate::Vencimento, "10/01", {2027, 1, 10}},
        {{2026, 12, 15}, TEditDate::Vencimento, "10/07", {2027, 7, 10}},
        {{2026, 12, 15}, TEditDate::Vencimento, "30/11", {2026, 11, 30}},
        {{2027, 1, 4}, TEditDate::Passado, "01/12", {2026, 12, 1}},
        {{2027, 1, 4}, TEditDate::Passado, "31/01", {2027, 1, 31}},
        {{2026, 12, 15}, TEditDate::Passado, "01/01", {2026, 1, 1}},
        {{2027, 1, 4}, TEditDate::Proximo, "30/12", {2026, 12, 30}},
        {{2026, 12, 30}, TEditDate::Proximo, "02/01", {2027, 1, 2}},
        {{2027, 1, 4}, TEditDate::Vencimento, "20/12/27", {2027, 12, 20}},
        {{2027, 1, 4}, TEditDate::Passado, "20122027", {2027, 12, 20}},
    };
    for (const auto& caso : casos) {
        AjustaRelogio(QDateTime(caso.hoje, {10, 0}));
        TEditDate campo(caso.periodo);
        // The field is never shown or left, so Data() has to work out the year by itself from the
        // text.
        campo.setText(caso.digitado);
        EXPECT_EQ(campo.Data(), caso.data) << caso.digitado << " on " << caso.hoje.toString().toStdString();
    }
}

TEST_F(FormPadrao, AnAmountKeepsItsHiddenDecimalsUntilTypedOver)
{
    // The field shows two decimals but holds four. Passing through without typing must not round
    // the value to what is shown; typing the same 1,23 must.
    form.edtFrete->SetValor(1.2345_rs);
    Foca(form.edtFrete);
    tela::digita("\n");
    EXPECT_EQ(form.edtFrete->Valor(), 1.2345_rs);

    tela::preenche("edtFrete", "1,23");
    EXPECT_EQ(form.edtFrete->Valor(), 1.23_rs);
}

TEST_F(FormPadrao, AClickInAnAmountDoesNotMixWhatItShowsWithWhatIsTyped)
{
    // Covers a click in a field that already has the focus and one that arrives from the grid. The
    // casts give both pointers the common type that the list needs. In either case the 5 replaces
    // the shown zero amount.
    for (QWidget* foco : {static_cast<QWidget*>(form.edtFrete), static_cast<QWidget*>(form.grid)}) {
        form.edtFrete->SetValor(0);
        Foca(foco);
        tela::clica("edtFrete");
        tela::digita("5");
        EXPECT_EQ(form.edtFrete->Valor(), 5) << foco->objectName().toStdString();
    }
    tela::clica("edtFrete");
    tela::tecla(Qt::Key_End);
    // After the second click the caret can be placed, so the 0 is added to the 5 and makes 50.
    tela::digita("0");
    EXPECT_EQ(form.edtFrete->Valor(), 50) << "a second click corrects";

    // Sends a press, a move of the given number of pixels to the left and a release, and returns
    // what ended up selected. One pixel still counts as a click and selects the whole amount;
    // twenty is a drag and selects only a part.
    const auto clicaMovendo = [&](int pontos) {
        form.edtFrete->SetValor(125);
        Foca(form.grid);
        const int meio = form.edtFrete->height() / 2, direita = form.edtFrete->width() - 12;
        const auto envia = [&](QEvent::Type tipo, int x, Qt::MouseButton botao, Qt::MouseButtons apertados) {
            const QPointF onde(x, meio);
            QMouseEvent evento(tipo, onde, form.edtFrete->mapToGlobal(onde), botao, apertados, {});
            QApplication::sendEvent(form.edtFrete, &evento);
        };
        Foca(form.edtFrete);
        envia(QEvent::MouseButtonPress, direita, Qt::LeftButton, Qt::LeftButton);
        envia(QEvent::MouseMove, direita - pontos, Qt::NoButton, Qt::LeftButton);
        envia(QEvent::MouseButtonRelease, direita - pontos, Qt::LeftButton, Qt::NoButton);
        // A selection made through queued events is in place only after this.
        QApplication::processEvents();
        return form.edtFrete->selectedText();
    };
    EXPECT_EQ(clicaMovendo(1), "R$ 125,00") << "a hand is never quite still";
    EXPECT_THAT(clicaMovendo(20), testing::AllOf(testing::Not(""), testing::Not("R$ 125,00")));
}

TEST_F(FormPadrao, ACommaEndsAWholeNumberAndAPointSeparatesThousandsWhereItCan)
{
    const std::tuple<int, const char*, Currency> casos[] = {
        {0, "500,00", 500},     {0, "1.500", 1500},
        {0, "1.500,00", 1500},  {0, "2,5", 2},
        {2, "1.500,00", 1500},  {2, "1.500", 1500},
        {2, "1.50", 1.50_rs},   {2, "12.5", 12.50_rs},
        {3, "1.500", 1.500_rs}, {3, "1.500,25", 1500.25_rs},
        {2, "0.125", 0.12_rs},  {2, "0.004", 0},
        {3, "0.125", 0.125_rs}, {0, "0.5", 0},
    };
    for (const auto& [decimais, digitado, valor] : casos) {
        form.edtFrete->SetDecimais(decimais);
        tela::preenche("edtFrete", digitado);
        EXPECT_EQ(form.edtFrete->Valor(), valor) << decimais << " decimals, " << digitado;
    }

    form.edtFrete->SetDecimais(0);
    form.edtFrete->SetValor(1500);
    Foca(form.edtFrete);
    tela::tecla(Qt::Key_End);
    // The field shows 1.500, so deleting the last digit leaves 1.50. Read as typed text that would
    // be one and a half; it has to be 150.
    tela::tecla(Qt::Key_Backspace);
    EXPECT_EQ(form.edtFrete->Valor(), 150) << "the points that it shows are not typed ones";
}

TEST_F(FormPadrao, AGridSortsByValueEditsACellAndAlwaysHasACurrentRow)
{
    form.grid->Ordena(0);
    EXPECT_THAT(tela::linhas("grid"), testing::ElementsAre("9|arroz|0,500", "10|Óleo|2,000", "100|Pão|12,000"));
    // The order by name ignores case and accents: Pão, Óleo, arroz. A byte order would not place
    // the lower-case and accented names this way.
    form.grid->Ordena(1, Qt::DescendingOrder);
    EXPECT_THAT(tela::linhas("grid"), testing::ElementsAre("100|Pão|12,000", "10|Óleo|2,000", "9|arroz|0,500"));

    Foca(form.grid);
    // End goes to the last column, the editable one, and the typed 15 is written to the current
    // row when Enter ends the edit.
    tela::tecla(Qt::Key_End);
    tela::digita("15\n");
    EXPECT_EQ(form.grid->atual()->quant, 15);

    ASSERT_TRUE(form.grid->Localiza([](const Item& item) { return item.codigo == 9; }));
    // Row 9 is the last in this order, so once it is gone the cursor falls back to the row before
    // it, 10.
    form.grid->ExcluiLinha();
    EXPECT_EQ(form.grid->atual()->codigo, 10);
    // Two rows are left, so the third deletion meets an empty grid and must do nothing. Only then
    // is there no current row.
    for (int vez = 0; vez < 3; ++vez)
        form.grid->ExcluiLinha();
    EXPECT_EQ(form.grid->atual(), nullptr);
}

TEST_F(FormPadrao, ATillDialogConfirmsOnlyWithTheRegisterOpen)
{
    bool aberto = false;
    int menus = 0;
    // The hooks read and change the local variables by reference, so the handler can open the
    // register while the dialog is up.
    DefineGanchosDoCaixa({.caixaAberto = [&] { return aberto; }, .abreMenuFiscal = [&] { ++menus; }});
    tela::aoAbrir<TFormPadraoECF>([&](TFormPadraoECF& dialogo) {
        tela::tecla(Qt::Key_F1);
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Caixa não se encontra aberto."));
        // From here F1 must no longer open the menu, so the count stays at the 1 from the first
        // press.
        dialogo.paf_DesativaMenuFiscal();
        tela::tecla(Qt::Key_F1);
        aberto = true;
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormPadraoECF("Sangria").exibe());
    EXPECT_EQ(menus, 1);
}

TEST_F(FormPadrao, AWindowNobodyExpectedFailsTheTestInsteadOfHangingIt)
{
    // No handler was registered, so the helper has to report a failure that names the window and
    // let exibe return. The macro absorbs that failure and passes only if its text contains the
    // title.
    EXPECT_NONFATAL_FAILURE(TFormPadrao("Surpresa").exibe(), "Surpresa");
}

} // namespace
