/*
 * Carries values between form controls and database cells, choosing the treatment by the control's
 * run-time type. Reading goes through one text form, which `ValorDoControle` turns into a cell and
 * `ControleVazio` falls back on. Filling runs the other way, and clearing is filling with a
 * default cell. A null pointer matches no cast, so it reads as empty text and filling it does
 * nothing.
 */
#include "core/forms/Valores.h"

#include "core/Exibicao.h"
#include "core/forms/Controles.h"
#include "core/forms/Edits.h"

#include <QCheckBox>

namespace {

template <class T>
const T* como(const QWidget* controle)
{
    return dynamic_cast<const T*>(controle);
}

template <class T>
T* como(QWidget* controle)
{
    return dynamic_cast<T*>(controle);
}

// The first cast that succeeds decides. A kind that derives from another has to be tested before
// it, or the general branch would take it.
QString textoDe(const QWidget* controle)
{
    if (const auto* numero = como<TEditNum>(controle))
        return numero->Valor().texto();
    if (const auto* data = como<TEditDate>(controle))
        return data->Data().toString(Qt::ISODate);
    if (const auto* hora = como<TEditHora>(controle))
        return hora->Hora().toString(Qt::ISODate);
    if (const auto* edit = como<QLineEdit>(controle))
        return edit->text().trimmed();
    if (const auto* combo = como<QComboBox>(controle))
        return combo->isEditable() ? combo->currentText().trimmed() : CodigoDoCombo(combo);
    if (const auto* caixa = como<QCheckBox>(controle))
        return caixa->isChecked() ? "1" : "0";
    if (const auto* grupo = como<TGrupoOpcoes>(controle))
        return QString::number(grupo->indice());
    if (const auto* memo = como<QPlainTextEdit>(controle))
        return memo->toPlainText().trimmed();
    if (const auto* rotulo = como<QLabel>(controle))
        return rotulo->text().trimmed();
    return {};
}

} // namespace

// Numbers and tick boxes are judged by value, since their text is "0" and not empty. A combo is
// judged by the text it shows, not by its code.
bool ControleVazio(const QWidget* controle)
{
    if (const auto* numero = como<TEditNum>(controle))
        return numero->Valor() == 0;
    if (const auto* caixa = como<QCheckBox>(controle))
        return !caixa->isChecked();
    if (const auto* combo = como<QComboBox>(controle))
        return combo->currentText().trimmed().isEmpty();
    return textoDe(controle).isEmpty();
}

void LimpaControle(QWidget* controle)
{
    PreencheControle(controle, Celula());
}

Celula ValorDoControle(const QWidget* controle)
{
    const QString texto = textoDe(controle);
    // Only a blank date or time becomes the default cell. Other blank controls hand over their
    // empty text.
    const bool semMomento = texto.isEmpty() && (como<TEditDate>(controle) || como<TEditHora>(controle));
    return semMomento ? Celula() : Celula(texto.toUtf8());
}

void PreencheControle(QWidget* controle, const Celula& valor, TipoColuna tipo)
{
    // Called only in the branches that show plain text, so the others skip the formatting.
    const auto texto = [&] { return TextoExibido(ValorParaExibir(valor, tipo)); };
    // Same rule of order as in `textoDe`. A time takes the part after the last blank, so
    // "2026-12-31 14:30:00" and "14:30:00" both give 14:30:00.
    if (auto* numero = como<TEditNum>(controle))
        numero->SetValor(valor.valor());
    else if (auto* data = como<TEditDate>(controle))
        data->SetData(valor.data());
    else if (auto* hora = como<TEditHora>(controle))
        hora->SetHora(QTime::fromString(valor.texto().section(u' ', -1), Qt::ISODate));
    else if (auto* edit = como<QLineEdit>(controle))
        edit->setText(texto());
    else if (auto* combo = como<QComboBox>(controle))
        combo->isEditable() ? combo->setEditText(texto()) : SetCodigoDoCombo(combo, valor.texto());
    else if (auto* caixa = como<QCheckBox>(controle))
        caixa->setChecked(valor.logico());
    else if (auto* grupo = como<TGrupoOpcoes>(controle))
        grupo->SetIndice(valor.inteiro());
    else if (auto* memo = como<QPlainTextEdit>(controle))
        memo->setPlainText(texto());
    else if (auto* rotulo = como<QLabel>(controle))
        rotulo->setText(texto());
}
