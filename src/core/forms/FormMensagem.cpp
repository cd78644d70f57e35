/*
 * Builds the message box and the dialog that offers a list of options with an optional text. In
 * the first, the kind settles the window title, the badge, the buttons and which answer of a
 * question has the focus. "Sim" ends in `conclui` and "Não" in `fecha`. Its event filter looks at
 * keys before the base does, so that a code being read cannot answer the message. In the second,
 * the text field follows the chosen option.
 */
#include "core/forms/FormMensagem.h"

#include "core/forms/Teclado.h"

#include <QApplication>

namespace {

/// "&1.Dinheiro" marks the digit that chooses it, which every option has here.
QStringList semMarcaDeAtalho(QStringList opcoes)
{
    // Only a leading mark goes: "&1.Dinheiro" becomes "1.Dinheiro", while an "&" further on stays.
    for (QString& opcao : opcoes) {
        if (opcao.startsWith(u'&'))
            opcao.remove(0, 1);
    }
    return opcoes;
}

QLabel* selo(TipoMensagem tipo)
{
    static const std::map<TipoMensagem, std::pair<const char*, const char*>> selos = {
        {TipoMensagem::Informacao, {"i", "informacao"}},
        {TipoMensagem::Atencao, {"!", "atencao"}},
        {TipoMensagem::Erro, {"×", "erro"}},
        {TipoMensagem::PerguntaSim, {"?", "informacao"}},
        {TipoMensagem::PerguntaNao, {"?", "atencao"}},
    };
    // `at` throws for a kind without an entry, so a new `TipoMensagem` needs one in the map.
    const auto [sinal, cor] = selos.at(tipo);
    auto* rotulo = new QLabel(sinal);
    rotulo->setProperty("selo", cor);
    rotulo->setAlignment(Qt::AlignCenter);
    rotulo->setFixedSize(44, 44);
    return rotulo;
}

} // namespace

TFormMensagem::TFormMensagem(TipoMensagem tipo, const QString& texto)
{
    setWindowTitle(tipo == TipoMensagem::Erro ? "Notificação" : "Atenção");
    auto* linha = new QHBoxLayout;
    linha->setContentsMargins(4, 10, 4, 10);
    linha->setSpacing(18);
    linha->addWidget(selo(tipo), 0, Qt::AlignTop);
    linha->addWidget(mensagem(texto), 1);
    monta({linha});

    if (tipo != TipoMensagem::PerguntaSim && tipo != TipoMensagem::PerguntaNao) {
        botaoPrincipal(
            "btnOK", "OK", [this] { conclui(); }, Qt::Key_Return);
        return;
    }
    // The focus given below lasts, because `prepara` picks a control only when none has it. Enter
    // then clicks that button through `trataEnter`.
    TBotao* btnSim = botaoDeSaida(
        "btnSim", "Sim", [this] { conclui(); }, Qt::Key_S);
    TBotao* btnNao = botaoDeSaida(
        "btnNao", "Não", [this] { fecha(); }, Qt::Key_N);
    (tipo == TipoMensagem::PerguntaSim ? btnSim : btnNao)->setFocus();
}

QWidget* TFormMensagem::mensagem(const QString& texto)
{
    // Fifteen line breaks still make a label; the sixteenth turns the text into a read-only memo
    // that scrolls.
    const bool cabeNaTela = texto.size() < 900 && texto.count(u'\n') < 16;
    if (cabeNaTela) {
        auto* rotulo = cria<TRotulo>("lblMensagem", texto);
        DefinePapel(rotulo, "mensagem");
        rotulo->setWordWrap(true);
        rotulo->setFixedWidth(460);
        // The height of a wrapped label depends on its width, so the room is worked out for the
        // same 460 and reserved.
        rotulo->setMinimumHeight(rotulo->heightForWidth(460));
        return rotulo;
    }
    auto* memo = cria<TEditMemo>("lblMensagem", {.linhas = 18});
    memo->setPlainText(texto);
    memo->setReadOnly(true);
    memo->setMinimumWidth(680);
    return memo;
}

bool TFormMensagem::eventFilter(QObject* alvo, QEvent* evento)
{
    const auto* tecla = evento->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(evento) : nullptr;
    // Keys that are not part of a reading, or not meant for the focused control, take the base's
    // usual path.
    if (!tecla || alvo != focusWidget() || !Teclado::atual() || !Teclado::atual()->retemLeitura(*tecla))
        return TFormPadrao::eventFilter(alvo, evento);
    // Only Enter gives the notice, so that the other characters of the code are dropped silently
    // instead of beeping one by one.
    if (tecla->key() == Qt::Key_Return || tecla->key() == Qt::Key_Enter) {
        Status("O código lido aguarda a resposta a esta mensagem.");
        QApplication::beep();
    }
    return true;
}

TFormEscolheOpcao::TFormEscolheOpcao(const Escolha& escolha)
    : TFormPadrao(escolha.titulo)
    , rgOpcoes(cria<TGrupoOpcoes>("rgOpcoes", {.itens = semMarcaDeAtalho(escolha.opcoes)}))
{
    setWindowTitle("Opções");
    monta({rgOpcoes, edtTexto});
    botaoPrincipal(
        "btnOK", "Confirmar", [this] { conclui(); }, Qt::Key_F7);
    botaoFechar("btnCancelar", "Cancelar");

    const auto mostraTexto = [this, opcao = escolha.opcaoComTexto] {
        edtTexto->setVisible(rgOpcoes->indice() == opcao);
    };
    edtTexto->setText(escolha.texto);
    // With three options, a default of -1 or 3 falls back to the first.
    rgOpcoes->SetIndice(escolha.padrao >= 0 && escolha.padrao < escolha.opcoes.size() ? escolha.padrao : 0);
    // Called by hand once, as `aoMudar` is connected only afterwards and would miss the initial
    // choice.
    mostraTexto();
    aoMudar(rgOpcoes, mostraTexto);
    // With the text on show, the first Enter goes to it and the second confirms.
    aoTeclar(rgOpcoes, Qt::Key_Return, [this] { edtTexto->isVisible() ? Foca(edtTexto) : conclui(); });
    aoTeclar(edtTexto, Qt::Key_Return, [this] { conclui(); });
}
