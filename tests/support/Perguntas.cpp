/*
 * Runs the manual's SQL files through psql and splits what it writes into answers, for tests to
 * compare. The rows go to a temporary file while the texts around them stay on standard output,
 * which keeps the two apart without guessing.
 */
#include "support/Perguntas.h"

#include "platform/Arquivos.h"
#include "support/Teste.h"

#include <QCoreApplication>
#include <QRegularExpression>

namespace {

QString pastaDasPerguntas()
{
    return QCoreApplication::applicationDirPath() + "/../../../manual/perguntas/";
}

} // namespace

QStringList Resposta::comandos() const
{
    // Only indented lines count, so a sentence that starts with psql at the margin is left out.
    return textos.split(u'\n').filter(QRegularExpression("^ +psql "));
}

QStringList PerguntasDoManual()
{
    QStringList perguntas;
    for (const QString& arquivo : ListaArquivos(pastaDasPerguntas(), "*.sql")) {
        // A file that opens with this line is no question of its own.
        if (!LeArquivo(arquivo).startsWith("-- Lido pelos outros"))
            perguntas << QFileInfo(arquivo).completeBaseName();
    }
    return perguntas;
}

Resposta Pergunta(const EnderecoBanco& onde, const QString& pergunta, const QStringList& parametros)
{
    const QTemporaryDir pasta;
    const QString respondido = pasta.filePath("resposta.txt");
    // The -C is for env and sets the working folder. For psql, -X skips the user's start-up file
    // and -A turns off alignment, which leaves "|" between the values.
    QStringList argumentos{"-C",
                           pasta.path(),
                           "LC_ALL=C.UTF-8",
                           "psql",
                           "-XA",
                           "-h",
                           onde.servidor,
                           "-o",
                           respondido,
                           "-f",
                           pastaDasPerguntas() + pergunta + ".sql"};
    for (const QString& parametro : parametros)
        argumentos << "-v" << parametro;
    const Execucao execucao = Executa("env", argumentos << onde.nome);
    EXPECT_EQ(execucao.codigo, 0) << pergunta.toStdString();
    EXPECT_EQ(execucao.erros, "") << pergunta.toStdString();

    // Each answer has its columns above it, and how many rows it has below.
    QList<QStringList> respostas{{}};
    // The lines "a|b", "1|2" and "(1 row)" give one list of the first two; the count closes it and
    // opens the next.
    for (const QString& linha : QString::fromUtf8(LeArquivo(respondido)).split(u'\n', Qt::SkipEmptyParts)) {
        static const QRegularExpression fim(R"(^\(\d+ rows?\)$)");
        if (linha.contains(fim))
            respostas << QStringList();
        else
            respostas.last() << linha;
    }
    // The last count has opened a list that nothing follows.
    respostas.removeLast();
    // The first line of each answer holds its column names.
    for (QStringList& resposta : respostas)
        resposta.removeFirst();
    const QStringList primeira = respostas.isEmpty() ? QStringList() : respostas.takeFirst();
    return {.linhas = primeira, .abaixo = respostas, .textos = execucao.saida};
}
