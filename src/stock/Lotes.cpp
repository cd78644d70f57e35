/*
 * Reads a lot, has the operator share a line among lots, and registers a lot for a product at the
 * current store. The choice goes through `listas`, which the lot screen's distribution works on,
 * while the registration has a transaction of its own.
 */
#include "stock/Lotes.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "stock/Lancamento.h"
#include "stock/TelasDeEstoque.h"

std::optional<b_LoteItem> est_PegaDadosLote(Banco& banco, int lote)
{
    if (!tConfig::EstLote() || lote == 0)
        return b_LoteItem();
    const auto linha = banco.linha("SELECT nome, dtvalid, flagbloqvenda FROM estlote WHERE codigo = $1", {lote});
    if (!linha)
        return std::nullopt;
    return b_LoteItem{.lote = lote,
                      .nome = (*linha)["nome"].texto().trimmed(),
                      .dtValid = (*linha)["dtvalid"].data(),
                      .bloqueado = (*linha)["flagbloqvenda"].logico()};
}

bool est_SolicitaLote(Banco& banco, ListasDeLancamento& listas, const b_CheckCadEstoque& produto,
                      const PedidoDeLote& pedido)
{
    if (!QStringList{Estoque::loja, Estoque::deposito, "LD"}.contains(pedido.flagQt.trimmed()))
        AbortaComMsg("Parâmetro inválido em \"FlagQt\" em est_SolicitaLote: '" + pedido.flagQt + "'.");
    // Emptied before the early return, so a product not kept by lot does not inherit the lot of
    // the item before. The old number goes on to the distribution.
    const int loteAnterior = std::exchange(listas.LoteAtual, {}).lote;
    if (!produto.lote)
        return true;

    TravaTeclado(false);
    DistribuicaoDeLotes lotes(banco, listas, produto, pedido, loteAnterior);
    return AbreTela(TelaInformaLote{lotes});
}

int est_CadastraLote(Banco& banco, int produto, const b_LoteItem& lote)
{
    const QString nome = lote.nome.trimmed().toUpper();
    Transacao transacao(banco);
    // Locked before the search: a second till registering the same lot for this product waits, and
    // then finds it.
    est_TravaProdutos(banco, {produto});
    // `IS NOT DISTINCT FROM` lets two lots without validity match, which `=` would not. The
    // current store's row sorts first, so a lot present both here and elsewhere counts as already
    // registered.
    const auto existente =
        banco.linha("SELECT l.codigo, q.codfil = $4 AS nesta_filial FROM estlote l JOIN estqt q ON q.lote = l.codigo "
                    "WHERE upper(l.nome) = $1 AND l.dtvalid IS NOT DISTINCT FROM $2 AND q.codprod = $3 "
                    "ORDER BY nesta_filial DESC, l.codigo",
                    {nome, lote.dtValid, produto, CodFilialAtual()});
    const bool jaCadastrado = existente && (*existente)["nesta_filial"].logico();
    const int codigo = existente ? (*existente)["codigo"].inteiro() : PegaProximoNumero(banco, "ESTLOTE");
    if (!existente) {
        banco.insere("estlote",
                     {{"codigo", codigo},
                      {"nome", nome},
                      {"dtvalid", lote.dtValid},
                      {"dtultalt", Agora()},
                      {"useralt", CodUsuarioLogado()},
                      {"flagbloqvenda", lote.bloqueado}});
    }
    // A lot known only at another store keeps its code and gains just this balance row; a new one
    // gets both rows.
    if (!jaCadastrado)
        banco.insere("estqt", {{"codprod", produto}, {"codfil", CodFilialAtual()}, {"lote", codigo}});
    transacao.confirma();

    // Told after the commit, so the product is not locked meanwhile.
    if (jaCadastrado)
        Alo("Lote já cadastrado.");
    return codigo;
}
