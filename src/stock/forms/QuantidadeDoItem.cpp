/*
 * Settles how many decimals a stock quantity may have, from the product's own setting and, where
 * that says whole, from its unit.
 */
#include "stock/forms/QuantidadeDoItem.h"

#include "core/Dados.h"
#include "stock/ProdutoAtual.h"
#include "stock/Produtos.h"
#include "stock/Saldos.h"

namespace {

int decimaisDoInteiro(const QString& unidade)
{
    return est_CasasDecimaisUnidade(unidade) == 0 ? 0 : 2;
}

} // namespace

int DecimaisNoEstoque(const b_CheckCadEstoque& produto)
{
    const int casas = produto.casasDecimais();
    return casas == 0 ? decimaisDoInteiro(produto.un) : casas;
}

void AjustaAoProduto(TEditNum* quant, int produto)
{
    const bool inteiro = !est_VendidosInteiros(BancoCentral(), {produto}).isEmpty();
    quant->SetDecimais(inteiro ? decimaisDoInteiro(CarregaResumoDoProduto(BancoCentral(), produto).un) : 3);
    // Rounds to the decimals just set, so the order matters: with 0 decimals, 2.3 becomes 2.
    quant->SetValor(RoundToCurr(quant->Decimais(), quant->Valor()));
}
