#include "stock/forms/QuantidadeDoItem.h"

#include "core/Dados.h"
#include "stock/Produtos.h"

void AjustaAoProduto(TEditNum* quant, int produto)
{
    quant->SetDecimais(est_VendidosInteiros(BancoCentral(), {produto}).isEmpty() ? 3 : 0);
    quant->SetValor(RoundToCurr(quant->Decimais(), quant->Valor()));
}
