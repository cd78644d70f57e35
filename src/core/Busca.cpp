#include "core/Busca.h"

#include "platform/Texto.h"

Sql NomeComecandoCom(const QString& coluna, const QString& texto)
{
    // Told that only the beginning counts, the server takes the right one of the column's indexes.
    if (!texto.contains(u'%'))
        return Sql(coluna + " ^@ sem_acento($1)", {texto});
    return Sql(coluna + " LIKE sem_acento($1)", {ComecandoCom(texto).replace("\\%", "%")});
}

bool ehNumeroPontuado(const QString& texto)
{
    constexpr int digitosDeUmCodigo = 3;
    return soNumero(texto).size() > digitosDeUmCodigo
        && std::ranges::none_of(texto, [](QChar letra) { return letra.isLetter(); });
}

QString SemPontuacao(const QString& texto)
{
    QString simples = texto;
    return simples.removeIf([](QChar letra) { return !letra.isLetterOrNumber(); });
}
