#include "core/forms/MemoriaDeCampos.h"

#include "core/forms/Arranjo.h"
#include "core/forms/Controles.h"
#include "core/forms/Valores.h"
#include "platform/Ini.h"

#include <QLineEdit>

namespace {

const QString secao = "CAMPOS";

Ini memoriaDe(const QString& nome)
{
    return Ini(PastaTemp() + nome + ".inf");
}

/// The entries in their order, since one may clear those after it, and then the names shown beside codes.
QWidgetList lembrados(QWidget* painel)
{
    QWidgetList controles = ControlesEmOrdem(painel);
    for (QLabel* rotulo : painel->findChildren<QLabel*>()) {
        if (dynamic_cast<TVisor*>(rotulo))
            controles << rotulo;
    }
    controles.removeIf([](QWidget* controle) {
        const auto* edit = qobject_cast<QLineEdit*>(controle);
        return controle->objectName().isEmpty() || qobject_cast<QPushButton*>(controle)
            || (edit && edit->echoMode() != QLineEdit::Normal);
    });
    return controles;
}

} // namespace

void GuardarDadosInfo(QWidget* painel, const QString& nome)
{
    Ini memoria = memoriaDe(nome);
    for (const QWidget* controle : lembrados(painel)) {
        // Two items of a list may begin with the same letter, which is all of it that `ValorDoControle` gives.
        const auto* combo = qobject_cast<const QComboBox*>(controle);
        memoria.grava(secao, controle->objectName(), combo ? combo->currentText() : ValorDoControle(controle).texto());
    }
    memoria.salva(Leitores::SoODono);
}

void RecuperarDadosInfo(QWidget* painel, const QString& nome)
{
    const Ini memoria = memoriaDe(nome);
    for (QWidget* controle : lembrados(painel)) {
        if (!EstaOculto(controle) && memoria.tem(secao, controle->objectName()))
            PreencheControle(controle, Celula(memoria.le(secao, controle->objectName()).toUtf8()));
    }
}
