/*
 * Formats amounts and breaks long texts into lines for the DANFCE.
 */
#include "nfce/document/danfce/Textos.h"

#include <QStringList>

namespace {

QString comFinsDeLinha(const QStringList& linhas)
{
    return linhas.isEmpty() ? QString() : linhas.join("\r\n") + "\r\n";
}

} // namespace

QString FormatarValor(const QString& valor)
{
    // With no comma the index is -1 and the loop never runs, so "1500" gets no dots. The digit
    // test keeps "-123.00" from becoming "-.123,00".
    QString texto = QString(valor).replace('.', ',');
    for (qsizetype ponto = texto.indexOf(',') - 3; ponto > 0 && texto[ponto - 1].isDigit(); ponto -= 3)
        texto.insert(ponto, '.');
    return texto;
}

QString FormatarValor(const QString& valor, int decimais)
{
    if (valor.isEmpty())
        return {};
    // The added point gives whole numbers a comma to group from: "1500" with two decimals becomes
    // "1.500,00".
    const QString texto = FormatarValor(valor.contains('.') || valor.contains(',') ? valor : valor + '.');
    return texto.leftJustified(texto.indexOf(',') + 1 + decimais, '0', true);
}

InfCplQuebrada QuebrarInfCpl(const QString& texto, int colunas, int linhas)
{
    colunas = std::max(colunas, 1);
    QStringList restantes = LinhasDoTexto(texto);
    QStringList caixa;
    while (!restantes.isEmpty() && caixa.size() < linhas) {
        const QString linha = restantes.takeFirst();
        // The rest goes back to the front, which keeps the order: at 4 columns and 2 lines,
        // "abcdefghij" leaves "ij" for the continuation.
        if (linha.size() > colunas)
            restantes.prepend(linha.mid(colunas));
        if (!linha.isEmpty())
            caixa << linha.left(colunas);
    }
    if (!restantes.isEmpty())
        restantes.prepend("CONTINUAÇÃO DAS INFORMAÇÕES COMPLEMENTARES");
    return {comFinsDeLinha(caixa), comFinsDeLinha(restantes)};
}

QStringList LinhasDoTexto(QString texto)
{
    // CR LF goes first, or it would count as two breaks.
    QStringList linhas = texto.replace("\r\n", "\n").replace('\r', '\n').split('\n');
    if (linhas.last().isEmpty())
        linhas.removeLast();
    return linhas;
}
