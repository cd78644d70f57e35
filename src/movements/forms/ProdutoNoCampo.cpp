#include "movements/forms/ProdutoNoCampo.h"

#include "core/Dados.h"
#include "movements/Balanco.h"

QString CodigoDoProdutoLido(TAlignEdit* campo, EmbalagemLida* embalagem)
{
    const QString texto = campo->texto();
    if (texto.isEmpty())
        return {};
    const auto produto = ProdutoPeloCodigo(BancoCentral(), texto);
    if (!produto)
        return texto;
    campo->SetInteiro(produto->codigo);
    // Left once more, the field has the product's code, which no longer tells the package.
    if (embalagem && !produto->ean.isEmpty())
        *embalagem = est_EmbalagemLida(BancoCentral(), *produto);
    return produto->nome;
}
