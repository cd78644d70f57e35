#include "pos/itens/LotesDoDocumento.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/Rateio.h"
#include "stock/Lotes.h"

namespace {

/// One line for each lot, which together come to what the line did.
QList<tve_Itens> repartidoPorLote(tve_Itens item, const QList<b_LoteItem>& lotes)
{
    if (lotes.size() == 1) {
        item.lote = lotes.first().lote;
        return {item};
    }
    QList<Currency> quantidades;
    for (const b_LoteItem& lote : lotes)
        quantidades << lote.quant;
    const QList<Currency> totais = RateiaPeloAcumulado(item.total, quantidades);
    item.unitario = item.unitario / item.fator;
    item.fator = 1;
    QList<tve_Itens> partes;
    for (qsizetype i = 0; i < lotes.size(); ++i) {
        item.lote = lotes[i].lote;
        item.quant = quantidades[i];
        item.total = totais[i];
        item.descAcres = item.total - RoundToCurr(2, item.quant * item.unitario);
        partes << item;
    }
    return partes;
}

} // namespace

void CompletaLotesDoDocumento(Banco& banco, tve_Venda& documento, const ListasDeLancamento& daVenda)
{
    if (!tConfig::EstLote())
        return;
    ListasDeLancamento listas{.ListaLotesProduto = daVenda.ListaLotesProduto};
    const auto semLote = [](const tve_Itens& item) { return item.lote == 0 && !item.cancelado && !item.encomenda; };
    for (const tve_Itens& item : std::as_const(documento.itens)) {
        if (item.lote != 0 && !item.cancelado)
            est_AcumulaLoteItem(listas, {item.codProd, item.lote, item.quantBase()});
    }
    QList<tve_Itens> itens;
    int vez = 0;
    for (const tve_Itens& item : std::as_const(documento.itens)) {
        if (!semLote(item) || !banco.linha("SELECT 1 FROM estoque WHERE codigo = $1 AND lote = '1'", {item.codProd})) {
            itens << item;
            continue;
        }
        const b_CheckCadEstoque produto{.codigo = item.codProd,
                                        .grade = item.grade,
                                        .cor = item.cor,
                                        .nome = item.nome,
                                        .un = item.un,
                                        .lote = true};
        if (!est_SolicitaLote(banco, listas, produto,
                              {.flagQt = tConfig::DavAtuEstDep() ? Estoque::deposito : Estoque::loja,
                               .seq = ++vez,
                               .quant = -item.quantBase(),
                               .vende = true}))
            throw Abortado();
        itens << repartidoPorLote(item, listas.ListaItensLancSeq.value(vez).lotes);
    }
    documento.itens = itens;
}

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
