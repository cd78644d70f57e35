#pragma once

#include "core/Dados.h"

#include <QStringList>

/// What a file of manual/perguntas answers. A row is its values joined by "|".
struct Resposta {
    QStringList linhas;           ///< Of the answer itself.
    QList<QStringList> abaixo;    ///< Of each answer that follows it.
    QString textos;               ///< What stands above and below them.
    QStringList comandos() const; ///< Those that the texts give to whoever reads them.
};

/// Every question, such as "vendas".
QStringList PerguntasDoManual();

/// Asks one as an owner does, with parameters such as "de=01/12/2026". Whatever `psql` complains of fails the test.
Resposta Pergunta(const EnderecoBanco& onde, const QString& pergunta, const QStringList& parametros = {});
