/*
 * Puts the question together when OK is pressed, because warning and reminder depend on what was
 * typed, and then lets the base class go on.
 */
#include "products/forms/precos/FormConfPreco.h"

void TFormConfPreco::btnOkClick()
{
    const QString alerta = alertaDoPreco();
    QStringList pergunta{alerta, lembreteDoPreco(), "Dados OK?"};
    // Drops the empty parts, which would leave blank lines in the question.
    pergunta.removeAll({});
    setPergunta(pergunta.join(u'\n'), alerta.isEmpty());
    TFormConfRelat2::btnOkClick();
}
