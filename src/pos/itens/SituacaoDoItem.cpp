#include "pos/itens/SituacaoDoItem.h"

#include "core/Telas.h"
#include "till_state/Modo.h"

std::optional<Currency> SelecionaSituacaoItem(Caixa& caixa, int produto, Currency preco)
{
    QList<SituacaoDoItem> situacoes;
    const auto inclui = [&](const QString& nome, Currency fator) {
        situacoes << SituacaoDoItem{nome, RoundToCurr(2, preco + preco * fator / 100)};
    };
    if (UsaBaseOffLine()) {
        for (const EstsitDbf& linha : caixa.dmECF.estsit.onde(&EstsitDbf::codigo, produto))
            inclui(linha.nome, linha.fatorvnd);
    } else {
        for (const Linha& linha :
             caixa.banco.AbreSQL("SELECT nome, fatorvnd FROM estsit WHERE codigo = $1 ORDER BY nome", {produto}))
            inclui(linha["nome"].texto(), linha["fatorvnd"].valor());
    }
    situacoes.removeIf([](const SituacaoDoItem& situacao) { return situacao.preco <= 0; });
    return situacoes.isEmpty() ? std::nullopt : AbreTela(TelaSituacaoDoItem{situacoes});
}
