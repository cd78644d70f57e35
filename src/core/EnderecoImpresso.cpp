/*
 * Turns addresses from several sources into one structure and prints it by a model. The EnderecoDe
 * overloads only copy fields; leaving out empty parts and a house number of 0 is done in texto.
 */
#include "core/EnderecoImpresso.h"

#include <QRegularExpression>

QString EnderecoImpresso::texto(const QString& modelo) const
{
    // Each match is the literal text before a placeholder plus its name, so text after the last
    // placeholder is not printed.
    static const QRegularExpression partes(R"(([^{]*)\{(\w+)\})"), separadorInicial(R"(^[\s,./-]+)");
    const QHash<QString, QString> valores{{"rua", rua},         {"numero", numero == "0" ? QString() : numero},
                                          {"complem", complem}, {"bairro", bairro},
                                          {"cidade", cidade},   {"uf", uf},
                                          {"cep", cep}};
    QString texto;
    for (const QRegularExpressionMatch& parte : partes.globalMatch(modelo)) {
        // A name that isn't in the table gives an empty value and is skipped like a missing part.
        const QString valor = valores[parte.captured(2)].trimmed();
        if (valor.isEmpty())
            continue;
        const QString antes = parte.captured(1);
        // With "{rua} Nº {numero} - {bairro}", number 0 gives "Rua A - Centro"; without the street
        // too, " - " is stripped and "Centro" remains.
        texto += (texto.isEmpty() ? QString(antes).remove(separadorInicial) : antes) + valor;
    }
    return texto;
}

EnderecoImpresso EnderecoDe(const tContribuinte& loja)
{
    return {loja.endereco, loja.numero, loja.complem, loja.bairro, loja.cidade, loja.uf, loja.cep};
}

EnderecoImpresso EnderecoDe(const tMdlFilial& loja)
{
    return {loja.endereco, QString::number(loja.numero), loja.complem, loja.bairro, loja.cidade.nome, loja.cidade.uf,
            loja.cep};
}

EnderecoImpresso EnderecoDe(const Linha& pessoa)
{
    // Queries may select only some of the address columns; one that is absent counts as empty.
    const auto coluna = [&](const char* nome) { return pessoa.tem(nome) ? pessoa[nome].texto() : QString(); };
    return {coluna("endereco"), coluna("numero"), coluna("complem"), coluna("bairro"),
            coluna("cidade"),   coluna("uf"),     coluna("cep")};
}
