/*
 * Flattens the contents of controls into a list of texts, so that two lists taken at different
 * moments can be compared, and asks before changes are abandoned.
 */
#include "core/forms/Retrato.h"

#include "core/Operador.h"
#include "core/forms/Grade.h"
#include "core/forms/Valores.h"

#include <QPushButton>

QStringList Retrato(const QWidgetList& controles)
{
    QStringList valores;
    for (const QWidget* controle : controles) {
        const auto* grade = dynamic_cast<const GradeBase*>(controle);
        // Push buttons hold no entry and are left out. A grid gives its cells in the loop below,
        // which does not run for other controls.
        if (!grade && !qobject_cast<const QPushButton*>(controle))
            valores << ValorDoControle(controle).texto();
        for (int linha = 0; grade && linha < grade->quantidade(); ++linha) {
            for (int coluna = 0; coluna < std::ssize(grade->formatos()); ++coluna)
                valores << grade->texto(linha, coluna);
        }
    }
    return valores;
}

bool ConfirmaAbandono(const QString& oQue)
{
    return PerguntaDefNao("Tem certeza de que deseja abandonar " + oQue + '?');
}
