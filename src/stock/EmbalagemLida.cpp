/*
 * Turns the barcode that found a product into a package unit and factor, and words the question
 * asked when a typed quantity may count packages; without a barcode, the default factor 1 keeps
 * that question away.
 */
#include "stock/EmbalagemLida.h"

#include "platform/Formatos.h"
#include "stock/LinhasDeProduto.h"
#include "stock/PrecoDoCodBarras.h"

QString EmbalagemLida::duvida(Currency quant, const QString& unDoProduto) const
{
    // With fator 12, a typed 3 asks about 36, while 2.5 asks nothing.
    if (fator == 1 || quant == 0 || quant != TruncToCurr(0, quant))
        return {};
    return QString("Lançar %1 %2? Contados em %3, seriam %1 x %4 = %5.")
        .arg(fCurrStr(3, quant), unDoProduto.trimmed(), un, fCurrStr(3, fator), fCurrStr(3, quant * fator));
}

EmbalagemLida est_EmbalagemLida(Banco& banco, const ProdutoLocalizado& produto)
{
    const auto linha = produto.ean.isEmpty() ? std::nullopt : LinhaDoProduto(banco, {produto.codigo, produto.ean});
    if (!linha || !linha->tem("fatorean"))
        return {};
    const QString un = (*linha)["unean"].texto().trimmed();
    return {un.isEmpty() ? "embalagens" : un, FatorDaEmbalagem((*linha)["fatorean"].valor())};
}
