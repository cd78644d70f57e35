#include "platform/NumeroDigitado.h"

QString ComVirgula(QString numero, int decimais)
{
    const qsizetype ponto = numero.lastIndexOf(u'.');
    const qsizetype depois = numero.size() - ponto - 1;
    if (ponto >= 0 && !numero.contains(u',') && !(depois == 3 && decimais < 3))
        numero[ponto] = u',';
    return numero.remove(u'.');
}
