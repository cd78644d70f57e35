#include "offline/forms/FormConPesqDbf.h"

#include <QApplication>
#include <QKeyEvent>

namespace {

constexpr int folgaSobreABarra = 32;

/// The till screen's status bar, when that screen is up.
const QWidget* barraDoCaixa()
{
    for (const QWidget* janela : QApplication::topLevelWidgets()) {
        if (janela->objectName() == "TFormPrin" && janela->isVisible())
            return janela->findChild<QWidget*>("pnlIdentificacao");
    }
    return nullptr;
}

} // namespace

TFormConPesqDbf::TFormConPesqDbf(const ColunaDbf& coluna, const QString& inicio)
    : TFormPadrao("Pesquisa")
    , m_coluna(coluna)
{
    monta({Quadro(" Procurar ", {{coluna.titulo + ':', EdtPesq, std::clamp(coluna.largura, 20, 40)}})});
    TBotao* btnOk = botaoDeSaida(
        "btnOk", "OK", [this] { confirma(); }, Qt::Key_Return);
    DefinePapel(btnOk, "principal");
    for (TBotao* naBarra : {btnOk, botaoFechar("btnCancelar", "Cancelar")})
        naBarra->setFocusPolicy(Qt::NoFocus);

    // As a key, so that the entry's mask and filter apply to it.
    QKeyEvent tecla(QEvent::KeyPress, Qt::Key_unknown, Qt::NoModifier, inicio);
    EdtPesq->event(&tecla);
}

TAlignEdit* TFormConPesqDbf::criaEntrada()
{
    const QString nome = "EdtPesq";
    if (m_coluna.tipo == 'D')
        return cria<TEditDate>(nome);
    if (m_coluna.nome == "DOCTO")
        return cria<TEditNota>(nome);
    if (m_coluna.nome == "CPFCGC")
        return cria<TEditCPFCGC>(nome);
    const bool numerico = m_coluna.tipo == 'N';
    return cria<TAlignEdit>(nome, {.maximo = numerico ? 8 : m_coluna.largura, .numerico = numerico});
}

void TFormConPesqDbf::FormActivate()
{
    EdtPesq->end(false);
    if (const QWidget* barra = barraDoCaixa(); barra && barra->isVisible())
        move(x(), barra->mapToGlobal(QPoint()).y() - folgaSobreABarra - frameGeometry().height());
}

void TFormConPesqDbf::confirma()
{
    // Only a document number is completed: the start of a CPF is no CPF, yet it is good to search by.
    if (dynamic_cast<TEditNota*>(EdtPesq))
        EdtPesq->valida();
    conclui();
}

ValorDbf TFormConPesqDbf::valor() const
{
    if (const auto* data = dynamic_cast<const TEditDate*>(EdtPesq))
        return data->Data();
    return m_coluna.tipo == 'N' ? ValorDbf(EdtPesq->inteiro()) : ValorDbf(EdtPesq->texto());
}
