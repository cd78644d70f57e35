/*
 * Converts data sets to the JSON text the report consumes, and back into rows. Writing starts at
 * the tables that are nobody's detail and recurses: each row embeds its details, filtered to the
 * rows that share its link field. Reading recurses the same way but starts from the first table
 * only, and drops the rows that were written merely as placeholders.
 */
#include "nfce/document/danfce/Serializador.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

using Linha = TDfeDataSet::Linha;

QJsonObject DataSetParaJson(const TDfeDataSet& tabela, const QList<Linha>& linhas);

// Works on a copy of the rows, so the filter leaves the detail itself untouched. With masters
// 000000001 and 000000002, the first embeds only the detail rows whose nNF is 000000001.
QJsonObject detalheParaJson(const TDfeDataSet& detalhe, const Linha& mestre)
{
    const QString& ligacao = TDfeDataSet::campoDeLigacao;
    QList<Linha> linhas = detalhe.linhas();
    linhas.removeIf([&](const Linha& linha) { return linha.value(ligacao) != mestre.value(ligacao); });

    QJsonObject objeto = DataSetParaJson(detalhe, linhas);
    objeto["Type"] = "dataset";
    objeto["IndexFieldNames"] = ligacao;
    objeto["MasterFields"] = ligacao;
    return objeto;
}

QJsonObject DataSetParaJson(const TDfeDataSet& tabela, const QList<Linha>& linhas)
{
    QJsonArray itens;
    // A list of one default row stands in for an empty table, so its field names still reach the
    // JSON, as do its details.
    for (const Linha& linha : linhas.isEmpty() ? QList<Linha>(1) : linhas) {
        QJsonArray registro;
        for (const TDfeDataSet::Campo& campo : tabela.campos()) {
            registro << QJsonObject{
                {"Name", campo.nome}, {"Value", linha.value(campo.nome)}, {"Size", campo.tamanho}, {"Type", "string"}};
        }
        for (const TDfeDataSet* detalhe : tabela.detalhes() | std::views::reverse)
            registro << detalheParaJson(*detalhe, linha);
        itens.append(QJsonValue(registro));
    }
    return {{"Items", itens}, {"Name", tabela.nome()}};
}

// Compares addresses, not names: a table counts as a detail only if that very object was attached
// to another one in the list.
bool EhDetalhe(const std::vector<const TDfeDataSet*>& lista, const TDfeDataSet* tabela)
{
    return std::ranges::any_of(lista,
                               [&](const TDfeDataSet* outra) { return std::ranges::count(outra->detalhes(), tabela); });
}

QList<LinhaDoRelatorio> linhasDe(const QJsonValue& tabela)
{
    QList<LinhaDoRelatorio> linhas;
    for (const QJsonValue registro : tabela["Items"].toArray()) {
        LinhaDoRelatorio linha;
        for (const QJsonValue membro : registro.toArray()) {
            const QString nome = membro["Name"].toString();
            if (const QString valor = membro["Value"].toString(); !valor.isEmpty())
                linha.campos[nome] = valor;
            // An ordinary field has no "Items", so the recursion yields nothing for it. For a
            // detail, just the fields of its rows are kept; details nested deeper are not carried
            // over.
            for (const LinhaDoRelatorio& detalhe : linhasDe(membro))
                linha.detalhes[nome] << detalhe.campos;
        }
        // Empty values were never stored, so a placeholder row ends up without fields and is
        // skipped here.
        if (!linha.campos.isEmpty())
            linhas << linha;
    }
    return linhas;
}

} // namespace

QString DataSetsParaJson(const std::vector<const TDfeDataSet*>& lista)
{
    if (lista.empty())
        return {};
    QJsonArray topo;
    for (const TDfeDataSet* tabela : lista) {
        if (!EhDetalhe(lista, tabela))
            topo << DataSetParaJson(*tabela, tabela->linhas());
    }
    return QString::fromUtf8(QJsonDocument(topo).toJson(QJsonDocument::Compact)).replace("/", "\\/");
}

QList<LinhaDoRelatorio> LinhasDoJson(const QString& json)
{
    // Text that does not parse gives an empty array, whose element 0 is undefined, and the result
    // is an empty list rather than an error.
    return linhasDe(QJsonDocument::fromJson(json.toUtf8()).array().at(0));
}
