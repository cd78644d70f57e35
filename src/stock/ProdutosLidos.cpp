/*
 * Resolves codes, barcodes and the shop's own labels to products, many per query.
 * `est_PegaProdutos` is the common lookup, and the functions for scanned texts turn a label into a
 * product code before calling it. A label and a supplier's barcode can look alike, so each path
 * settles that conflict in favour of the barcode's owner. `est_ProdutosLidos` does so by order,
 * trying labels only for texts that found nothing.
 */
#include "stock/ProdutosLidos.h"

#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "stock/CodBarras.h"

namespace {

// Longer texts are looked up as barcodes, so "123456" is a code and "1234567" a barcode.
constexpr int maiorCodigoInterno = 6;

/// By the label; only those of a product, a size and a colour that all exist.
QHash<QString, int> produtosDasEtiquetas(Banco& banco, const QStringList& lidos)
{
    // The four lists run in parallel: the same position in each describes one label, and `unnest`
    // joins them back into rows. They must grow together.
    QStringList etiquetas;
    QList<int> produtos, grades, cores;
    for (const QString& lido : lidos) {
        const tEst_CodbarGradeCor item = est_DecodificaCodBarGradeCor(lido);
        if (item.codigo == 0)
            continue;
        etiquetas << lido;
        produtos << item.codigo;
        grades << item.grade;
        cores << item.cor;
    }
    QHash<QString, int> existentes;
    if (etiquetas.isEmpty())
        return existentes;
    // The inner joins drop a label whose product, size or colour is not registered. The text goes
    // along so that the answer can be keyed by it.
    for (const Linha& linha :
         banco.AbreSQL("SELECT lida.* FROM unnest($1::text[], $2::int[], $3::int[], $4::int[]) "
                       "  AS lida (etiqueta, produto, grade, cor) JOIN estoque e ON e.codigo = lida.produto "
                       "JOIN grade g ON g.codigo = lida.grade JOIN cor c ON c.codigo = lida.cor",
                       {etiquetas, produtos, grades, cores}))
        existentes[linha["etiqueta"].texto()] = linha["produto"].inteiro();
    return existentes;
}

} // namespace

std::vector<std::optional<ProdutoLocalizado>> est_PegaProdutos(Banco& banco,
                                                               const std::vector<CodigoDeProduto>& procura)
{
    // One place per request, in the same order; those skipped or not found stay empty.
    std::vector<std::optional<ProdutoLocalizado>> produtos(procura.size());
    QList<int> indices, codigos;
    QStringList eans;
    for (int indice = 0; indice < std::ssize(procura); ++indice) {
        const QString codBarras = procura[indice].codBarras.trimmed().toUpper();
        if (codBarras.isEmpty() && procura[indice].codigo == 0)
            continue;
        // Each equivalent form of the barcode becomes a row under the same index. A search by code
        // alone needs at least one form back for the empty barcode, or it would add no row.
        for (const QString& ean : CodBarrasEquivalentes(codBarras)) {
            indices << indice;
            codigos << procura[indice].codigo;
            eans << ean;
        }
    }
    if (indices.isEmpty())
        return produtos;
    // `forma` numbers the rows in the order they were added, and DISTINCT ON keeps the first that
    // found a product for each index. If forms 1 and 2 of a request both find one, form 1 wins.
    for (const Linha& linha : banco.AbreSQL("SELECT DISTINCT ON (indice) indice, p.* "
                                            "FROM unnest($1::int[], $2::int[], $3::text[]) WITH ORDINALITY "
                                            "  AS pedido (indice, codigo, ean, forma), "
                                            "LATERAL usp_PegaProduto(pedido.codigo, pedido.ean, $4) p "
                                            "ORDER BY indice, forma",
                                            {indices, codigos, eans, CodFilialAtual()}))
        produtos[linha["indice"].inteiro()] = ProdutoLocalizado{.codigo = linha["codigo"].inteiro(),
                                                                .nome = linha["nome"].texto().trimmed(),
                                                                .un = linha["un"].texto().trimmed(),
                                                                .ean = linha["ean"].texto(),
                                                                .quantL = linha["quantl"].valor(),
                                                                .quantD = linha["quantd"].valor()};
    return produtos;
}

tEst_CodbarGradeCor est_EtiquetaLida(Banco& banco, const QString& lido)
{
    const tEst_CodbarGradeCor item = est_DecodificaCodBarGradeCor(lido);
    if (item.codigo == 0)
        return {};
    // The label stands when no product owns the text as a barcode, or when the owner is the same
    // product.
    const auto dono = est_PegaProduto(banco, {.codBarras = lido});
    return dono && dono->codigo != item.codigo ? tEst_CodbarGradeCor() : item;
}

std::optional<ProdutoLocalizado> est_ProdutoLido(Banco& banco, CodigoDeProduto procura)
{
    const QString lido = procura.codBarras.trimmed();
    // A label whose size or colour does not exist sets the code to 0, which leaves only the
    // barcode to search by.
    if (est_EtiquetaLida(banco, lido).codigo != 0)
        procura.codigo = produtosDasEtiquetas(banco, {lido}).value(lido);
    return est_PegaProduto(banco, procura);
}

QHash<QString, ProdutoLocalizado> est_ProdutosLidos(Banco& banco, const QStringList& lidos)
{
    QHash<QString, ProdutoLocalizado> produtos;
    // Looks the texts up in one batch and files each product found under its text, relying on
    // answers and texts sharing their positions.
    const auto acha = [&](const QStringList& textos, const auto& codigoDe) {
        std::vector<CodigoDeProduto> procura;
        for (const QString& texto : textos)
            procura.push_back(codigoDe(texto));
        const auto achados = est_PegaProdutos(banco, procura);
        for (qsizetype indice = 0; indice < textos.size(); ++indice) {
            if (achados[indice])
                produtos[textos[indice]] = *achados[indice];
        }
    };
    acha(lidos, [](const QString& lido) {
        return lido.size() <= maiorCodigoInterno ? CodigoDeProduto{.codigo = StrToInt2(lido)}
                                                 : CodigoDeProduto{.codBarras = lido};
    });
    // A supplier's barcode may begin as the shop's own labels do, so those come last.
    QStringList restantes = lidos;
    // Texts already found are left out, so a label cannot replace a barcode's product.
    restantes.removeIf([&](const QString& lido) { return produtos.contains(lido); });
    const QHash<QString, int> dasEtiquetas = produtosDasEtiquetas(banco, restantes);
    // The search goes by product code but the key stays the label, so labels of two sizes of one
    // product give two entries.
    acha(dasEtiquetas.keys(), [&](const QString& lido) { return CodigoDeProduto{.codigo = dasEtiquetas[lido]}; });
    return produtos;
}
