/*
 * Prices a product in each condition listed for it and lets the cashier pick one of those prices.
 */
#include "pos/itens/SituacaoDoItem.h"

#include "core/Telas.h"
#include "till_state/CadastrosDoCaixa.h"

std::optional<Currency> SelecionaSituacaoItem(Caixa& caixa, int produto, Currency preco)
{
    QList<SituacaoDoItem> situacoes;
    // The factor is a percentage added to the price: at -20, 50.00 becomes 40.00.
    for (const EstsitDbf& situacao : LinhasDoCadastro(caixa, caixa.dmECF.estsit, produto))
        situacoes << SituacaoDoItem{situacao.nome, RoundToCurr(2, preco + preco * situacao.fatorvnd / 100)};
    situacoes.removeIf([](const SituacaoDoItem& situacao) { return situacao.preco <= 0; });
    return situacoes.isEmpty() ? std::nullopt : AbreTela(TelaSituacaoDoItem{situacoes});
}
