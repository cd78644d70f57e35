/*
 * Cuts to their first ten characters, in the files only, the column names that are too long for
 * dBASE.
 */
#include "offline/NomesDbf.h"

#include <QMap>

ColunasDbf ComNomesCurtos(ColunasDbf colunas)
{
    static const QMap<QString, QByteArray> curtos = {
        {"COMPLEMENTO", "COMPLEMENT"}, {"ENQUADFISCO", "ENQUADFISC"},        {"NFCE_DTHORA", "NFCE_DTHOR"},
        {"NFCE_MOTIVO", "NFCE_MOTIV"}, {"REDUCAOBASECALCULO", "REDUCAOBAS"},
    };
    // A column that is not in the map keeps the file name it has.
    for (ColunaDbf& coluna : colunas)
        coluna.nomeNoArquivo = curtos.value(coluna.nome, coluna.nomeNoArquivo);
    return colunas;
}
