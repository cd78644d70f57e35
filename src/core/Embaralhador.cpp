#include "core/Embaralhador.h"

namespace {

struct Tabela {
    QStringView claro;
    QStringView embaralhado;
};

// Stored data depends on these: never change them. Small letters keep to themselves because INI keys ignore case,
// and the blank and the marks of INI syntax are in no table.
constexpr Tabela tabelas[] = {
    {u"ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789!#$%&()*+,-./:<>@^_{|}~",
     u"X9OI84BLJ|!<V6M/U@DS{W*.Q%5RP^#F~-+&A203)C$YGNEZ}7T1H>:_,(K"},
    {u"abcdefghijklmnopqrstuvwxyz", u"cnbwkltfsdrpgzyohuvqxjiema"},
};

QString substitui(QString texto, QStringView Tabela::*de, QStringView Tabela::*para, int deslocamento)
{
    for (QChar& letra : texto) {
        for (const Tabela& tabela : tabelas) {
            const qsizetype posicao = (tabela.*de).indexOf(letra);
            if (posicao < 0)
                continue;
            const qsizetype tamanho = tabela.claro.size();
            letra = (tabela.*para)[(posicao + deslocamento % tamanho + tamanho) % tamanho];
            break;
        }
    }
    return texto;
}

} // namespace

QString EmbaralhaTexto(const QString& texto, int deslocamento)
{
    return substitui(texto, &Tabela::claro, &Tabela::embaralhado, deslocamento);
}

QString DesembaralhaTexto(const QString& texto, int deslocamento)
{
    return substitui(texto, &Tabela::embaralhado, &Tabela::claro, -deslocamento);
}
