/*
 * Tells a scanned code from typing by the timestamps of its keys, and takes back what its digits
 * did in a dialog whose control wants no code. Each digit must reach `acompanha` before its window
 * handles it, since that is when the window's state is recorded. On the Enter, `termina` judges
 * the timing and `desfaz` closes what the digits opened and runs the recorded restorers.
 */
#include "core/forms/Leitura.h"

#include "core/forms/Controles.h"
#include "core/forms/Edits.h"
#include "core/forms/Teclado.h"

#include <QAbstractItemView>
#include <QApplication>
#include <QDialog>

#include <span>

namespace {

/// The shortest barcode, the most that a scanner takes to send it, and the most between two of its keys.
constexpr size_t digitosDaLeitura = 8;
constexpr quint64 milissegundosDaLeitura = 500;
constexpr quint64 milissegundosPorTecla = 100;

constexpr const char* aceitaLeitura = "aceitaLeitura";
constexpr const char* marcaDeDigitado = "marcaDeDigitado";

// A popup, such as the open list of a combo box, counts as well, though it need not be modal.
bool emDialogo(const QWidget& controle)
{
    return controle.window()->isModal() || controle.window()->windowType() == Qt::Popup;
}

/// Puts the control back as it is now; nothing for one that shows no answer of the operator.
std::function<void()> voltaDe(QWidget* controle)
{
    // The restorer holds the control weakly: if it was destroyed in the meantime, nothing happens.
    const auto guarda = []<class T>(T* alvo, auto volta) -> std::function<void()> {
        return [alvo = QPointer<T>(alvo), volta] {
            if (alvo)
                volta(*alvo);
        };
    };
    // Tested before the plain line edit. One already modified falls through to the next case,
    // which puts back its text as it was typed rather than its value.
    if (auto* valor = dynamic_cast<TEditNum*>(controle); valor && !valor->isModified())
        return guarda(valor, [antes = valor->Valor()](TEditNum& edit) {
            if (edit.isModified() || edit.Valor() != antes)
                edit.SetValor(antes);
        });
    if (auto* edit = qobject_cast<QLineEdit*>(controle))
        return guarda(edit, [antes = edit->text(), editado = edit->isModified()](QLineEdit& campo) {
            if (campo.text() != antes)
                campo.setText(antes);
            // Must come after `setText`, which clears the modified flag.
            campo.setModified(editado);
        });
    if (auto* memo = qobject_cast<QPlainTextEdit*>(controle))
        return guarda(memo,
                      [antes = memo->toPlainText(), lugar = memo->textCursor().position()](QPlainTextEdit& campo) {
                          if (campo.toPlainText() == antes)
                              return;
                          campo.setPlainText(antes);
                          // `setPlainText` sends the cursor to the start, so it goes back to where
                          // it was in the same text.
                          QTextCursor cursor = campo.textCursor();
                          cursor.setPosition(lugar);
                          campo.setTextCursor(cursor);
                      });
    if (auto* rotulo = qobject_cast<QLabel*>(controle))
        return guarda(rotulo, [antes = rotulo->text()](QLabel& visor) {
            if (visor.text() != antes)
                visor.setText(antes);
        });
    if (auto* combo = qobject_cast<QComboBox*>(controle))
        return guarda(combo, [antes = combo->currentIndex()](QComboBox& lista) { lista.setCurrentIndex(antes); });
    if (auto* grupo = dynamic_cast<TGrupoOpcoes*>(controle))
        return guarda(grupo, [antes = grupo->indice()](TGrupoOpcoes& opcoes) { opcoes.SetIndice(antes); });
    // The persistent index follows its row when others are inserted or removed, and turns invalid
    // if its own row goes; then the current row is left alone.
    if (auto* grade = qobject_cast<QAbstractItemView*>(controle))
        return guarda(grade, [antes = QPersistentModelIndex(grade->currentIndex())](QAbstractItemView& lista) {
            if (antes.isValid() && lista.currentIndex() != antes)
                lista.setCurrentIndex(antes);
        });
    return nullptr;
}

// A `TAlignEdit` has a limit of its own, which counts instead of Qt's.
int maximoDe(const QLineEdit* edit)
{
    const auto* nosso = dynamic_cast<const TAlignEdit*>(edit);
    return nosso ? nosso->Maximo() : edit->maxLength();
}

} // namespace

// Digits of the numeric keypad have the same key codes, so they count too.
bool EhDigito(const QKeyEvent& tecla)
{
    return tecla.key() >= Qt::Key_0 && tecla.key() <= Qt::Key_9;
}

bool EhEnter(const QKeyEvent& tecla)
{
    return tecla.key() == Qt::Key_Return || tecla.key() == Qt::Key_Enter;
}

// A gap of exactly 100 ms still passes. A key stamped before the other does not, and the test for
// that comes first because the subtraction is unsigned.
bool VemDoLeitor(const QKeyEvent& anterior, const QKeyEvent& tecla)
{
    return tecla.timestamp() >= anterior.timestamp()
        && tecla.timestamp() - anterior.timestamp() <= milissegundosPorTecla;
}

bool EncerraLeitura(const std::vector<const QKeyEvent*>& teclas, const QKeyEvent& enter)
{
    // The length is checked first, since taking the last eight of fewer keys is undefined.
    if (!EhEnter(enter) || teclas.size() < digitosDaLeitura)
        return false;
    // Only the last eight digits are judged, so a code of 13 is timed from its sixth digit to the
    // Enter. With keys 30 ms apart that is 240 ms, within the limit; at 100 ms apart it is 800,
    // and counts as typed.
    const auto ultimas = std::span(teclas).last(digitosDaLeitura);
    return std::ranges::all_of(ultimas, [](const QKeyEvent* tecla) { return EhDigito(*tecla); })
        && enter.timestamp() - ultimas.front()->timestamp() <= milissegundosDaLeitura;
}

bool AceitaLeitura(const QWidget* controle)
{
    if (!controle || !emDialogo(*controle))
        return true;
    // An explicit setting wins over what the control's type suggests, so this comes before the
    // type checks.
    if (const QVariant definido = controle->property(aceitaLeitura); definido.isValid())
        return definido.toBool();
    if (const auto* edit = qobject_cast<const QLineEdit*>(controle))
        return !dynamic_cast<const TEditNum*>(edit) && maximoDe(edit) >= int(digitosDaLeitura);
    // What is left, such as a memo, takes codes unless it is one of these.
    return !qobject_cast<const QAbstractButton*>(controle) && !qobject_cast<const QComboBox*>(controle)
        && !qobject_cast<const QAbstractItemView*>(controle) && !dynamic_cast<const TGrupoOpcoes*>(controle);
}

void DefineAceitaLeitura(QWidget* controle)
{
    controle->setProperty(aceitaLeitura, true);
}

void DefineMarcaDeDigitado(QWidget* controle, bool& marca)
{
    // Only the address is stored, and it is read and written through later: the flag must live as
    // long as the control.
    controle->setProperty(marcaDeDigitado, QVariant::fromValue(static_cast<void*>(&marca)));
}

void Leitura::acompanha(const QKeyEvent& digito, QWidget& janela)
{
    // Drops the recorded windows along with the digits, so the next record starts from what the
    // hand typed.
    if (!m_digitos.empty() && !VemDoLeitor(*m_digitos.back(), digito))
        *this = {};
    // Cloned because the event belongs to its sender and may be gone after delivery.
    m_digitos.emplace_back(digito.clone());
    // Each window is recorded once, before its first digit; recording it again would take the
    // digits' own effects for its earlier state.
    if (std::ranges::none_of(m_janelas, [&](const Janela& vista) { return vista.janela == &janela; }))
        m_janelas.push_back(comoEsta(janela));
}

// The pointers are borrowed: they hold until the digits are dropped or taken by `leva`.
std::vector<const QKeyEvent*> Leitura::digitos() const
{
    std::vector<const QKeyEvent*> lidos;
    for (const auto& digito : m_digitos)
        lidos.push_back(digito.get());
    return lidos;
}

Leitura::Fim Leitura::desfaz()
{
    const QWidget* daFrente = JanelaDaVez();
    // Finds the earliest recorded window where a digit met a control that refuses codes. The
    // window in front is judged by its focus now; one behind it by the focus it had before the
    // digits.
    const auto origem = std::ranges::find_if(m_janelas, [daFrente](const Janela& vista) {
        const QWidget* janela = vista.janela;
        return janela && janela->isVisible()
            && !AceitaLeitura(janela == daFrente ? janela->focusWidget() : vista.foco.data());
    });
    if (origem == m_janelas.end())
        return Fim::Aceita;
    const bool abriuOutra = origem->janela != daFrente;
    // Closing one window may bring another forward, so the front is asked for again on each turn.
    for (QWidget* aberta = JanelaDaVez(); aberta && aberta != origem->janela; aberta = JanelaDaVez()) {
        if (auto* dialogo = qobject_cast<QDialog*>(aberta))
            dialogo->done(QDialog::Rejected);
        else
            aberta->close();
        // A window that refuses to close would otherwise keep this loop going forever.
        if (aberta->isVisible())
            break;
    }
    restaura(*origem);
    return abriuOutra ? Fim::JanelaFechada : Fim::Desfeita;
}

Leitura::Janela Leitura::comoEsta(QWidget& janela)
{
    Janela antes{.janela = &janela, .foco = janela.focusWidget(), .campos = {}};
    // The till's own screen and the menus take any code.
    if (!emDialogo(janela))
        return antes;
    for (QWidget* controle : janela.findChildren<QWidget*>()) {
        if (auto volta = voltaDe(controle))
            antes.campos.push_back(std::move(volta));
        // A control without the property gives a null pointer and is skipped. The flag is written
        // back only while its control exists.
        if (auto* marca = static_cast<bool*>(controle->property(marcaDeDigitado).value<void*>()))
            antes.campos.push_back([dono = QPointer(controle), marca, digitado = *marca] {
                if (dono)
                    *marca = digitado;
            });
    }
    return antes;
}

void Leitura::restaura(const Janela& antes)
{
    // Twice, since what one control shows may follow another.
    for (int vez = 0; vez < 2; ++vez) {
        for (const auto& campo : antes.campos)
            campo();
    }
    // A digit on a row may have put an entry in front of the grid, which Esc takes away.
    if (auto* dialogo = qobject_cast<QDialog*>(antes.janela); dialogo && antes.foco && !antes.foco->isEnabled())
        dialogo->reject();
    if (!antes.foco)
        return;
    antes.foco->setFocus();
    // An entry not yet edited gets its whole text selected, so that the next key replaces it.
    if (auto* edit = qobject_cast<QLineEdit*>(antes.foco); edit && !edit->isModified())
        edit->selectAll();
}
