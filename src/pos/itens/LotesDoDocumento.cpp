#include "pos/itens/LotesDoDocumento.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "stock/Lotes.h"

void ConfereLotesDoDocumento(Banco& banco, const tve_Venda& documento)
{
    if (!tConfig::EstLote() || tConfig::EstLoteNegativo())
        return;
    std::map<std::pair<int, int>, Currency> pedidos;
    for (const tve_Itens& item : documento.itens) {
        if (item.lote > 0 && !item.cancelado && !item.encomenda)
            pedidos[{item.codProd, item.lote}] += item.quantBase();
    }
    QList<LoteIrregular> irregulares;
    for (const auto& [chave, quant] : pedidos) {
        const auto linha = banco.linha(R"(
            SELECT e.nome, e.un,
                   (SELECT sum(CASE WHEN $4 THEN qtd ELSE qtl END) FROM estqt
                    WHERE codprod = $1 AND lote = $2 AND codfil = $3) AS saldo
            FROM estoque e WHERE e.codigo = $1 AND e.lote = '1')",
                                       {chave.first, chave.second, CodFilialAtual(), tConfig::DavAtuEstDep()});
        if (linha && (*linha)["saldo"].valor() < quant) {
            irregulares << LoteIrregular{.produto = chave.first,
                                         .nome = (*linha)["nome"].texto(),
                                         .un = (*linha)["un"].texto(),
                                         .quant = quant,
                                         .lote = est_PegaDadosLote(banco, chave.second).value_or(b_LoteItem()).nome,
                                         .estoque = (*linha)["saldo"].valor()};
        }
    }
    if (irregulares.isEmpty())
        return;
    AbreTela(TelaLotesIrregulares{irregulares});
    throw Abortado();
}
