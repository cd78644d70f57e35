/*
 * Reads the program's embedded SQL scripts as UTF-8 text, singly or by folder.
 */
#include "schema/Roteiros.h"

#include "platform/Arquivos.h"

#include <QDir>

namespace {

const QString raiz = ":/sql/";

} // namespace

Roteiro LeRoteiro(const QString& nome)
{
    return {.nome = nome, .texto = QString::fromUtf8(LeArquivo(raiz + nome))};
}

QList<Roteiro> RoteirosDaPasta(const QString& pasta)
{
    QList<Roteiro> roteiros;
    // Sorting by name lets a numeric prefix, as in "10_nucleo.sql", set the order.
    for (const QString& arquivo : QDir(raiz + pasta).entryList({"*.sql"}, QDir::Files, QDir::Name))
        roteiros << LeRoteiro(pasta + u'/' + arquivo);
    return roteiros;
}
