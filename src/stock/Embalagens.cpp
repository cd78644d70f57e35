#include "stock/Embalagens.h"

#include "core/Sessao.h"
#include "stock/TelasDeEstoque.h"

namespace {

QList<Embalagem> embalagensDoAcabado(Banco& banco, const QString& embLink)
{
    QList<Embalagem> embalagens;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT m.codigo, m.nome, m.quant, m.fatorprod, e.venda FROM embalagem m JOIN" + SqlTabelaEstoqueFilial()
             + Sql("e ON e.codigo = m.codprod WHERE trim(coalesce(m.emblink, '')) IN ('', $1) ORDER BY m.codigo",
                   {embLink}))) {
        const Currency fator = linha["fatorprod"].valor();
        embalagens << Embalagem{.codigo = linha["codigo"].inteiro(),
                                .nome = linha["nome"].texto().trimmed(),
                                .quant = linha["quant"].valor(),
                                .unitario = linha["venda"].valor(),
                                .fatorProd = fator == 0 ? 1 : fator};
    }
    return embalagens;
}

QList<Embalagem> embalagensPorCodBarras(Banco& banco, int produto)
{
    QList<Embalagem> embalagens;
    for (const Linha& linha :
         banco.AbreSQL("SELECT s.ean, s.un, s.fator, concat_ws(' ', e.nome, s.obs) AS nome, "
                       "  coalesce(emb.venda, e.venda) * (1 + coalesce(emb.difvenda, s.difvenda) / 100) AS venda "
                       "FROM estcod s JOIN"
                       + SqlTabelaEstoqueFilial()
                       + Sql("e ON e.codigo = s.codigo LEFT JOIN estcodemb emb ON emb.ean = s.ean AND emb.codfil = $2 "
                             "WHERE s.codigo = $1 AND s.fator > 0 AND s.un <> '' AND s.inativo IS DISTINCT FROM '1' "
                             "ORDER BY s.ean",
                             {produto, CodFilialAtual()}))) {
        embalagens << Embalagem{.codigo = produto,
                                .nome = linha["nome"].texto().trimmed(),
                                .quant = linha["fator"].valor(),
                                .unitario = linha["venda"].valor(),
                                .un = linha["un"].texto().trimmed(),
                                .ean = linha["ean"].texto().trimmed()};
    }
    return embalagens;
}

std::optional<Embalagem> escolheEntre(const QList<Embalagem>& embalagens)
{
    const auto escolhida = embalagens.isEmpty() ? std::nullopt : AbreTela(TelaEscolheEmbalagem{embalagens});
    return escolhida ? std::optional(embalagens.at(*escolhida)) : std::nullopt;
}

void vendeNaEmbalagem(b_CheckCadEstoque& produto, const Embalagem& embalagem)
{
    produto.nome = embalagem.nome;
    produto.un = embalagem.un;
    produto.ean = embalagem.ean;
    produto.fatorEan = embalagem.quant;
}

} // namespace

void EscolheEmbalagemDoAcabado(Banco& banco, b_CheckCadEstoque& produto)
{
    const auto embalagem = escolheEntre(embalagensDoAcabado(banco, produto.embLink));
    if (!embalagem)
        return;
    produto.codEmbalagem = embalagem->codigo;
    produto.nome += " - " + embalagem->nome;
    for (Currency* preco : {&produto.venda, &produto.vendaPadrao})
        *preco = *preco * embalagem->fatorProd + embalagem->unitario * embalagem->quant;
}

void EscolheEmbalagemPorCodBarras(Banco& banco, b_CheckCadEstoque& produto, const QString& digitado,
                                  Currency descAcresPlano)
{
    QList<Embalagem> embalagens = embalagensPorCodBarras(banco, produto.codigo);
    if (const auto lida = std::ranges::find(embalagens, digitado, &Embalagem::ean); lida != embalagens.end()) {
        const Currency acrescimo = RoundToCurr(2, descAcresPlano * produto.vendaPadrao / 100 / lida->quant);
        vendeNaEmbalagem(produto, *lida);
        produto.venda = lida->quant * (lida->unitario + acrescimo);
        produto.vendaPadrao = lida->quant * lida->unitario;
        return;
    }

    for (Embalagem& embalagem : embalagens)
        embalagem.unitario += RoundToCurr(2, embalagem.unitario * descAcresPlano / 100);
    if (const auto escolhida = escolheEntre(embalagens)) {
        vendeNaEmbalagem(produto, *escolhida);
        produto.codEmbalagem = escolhida->codigo;
        produto.venda = produto.vendaPadrao = escolhida->total();
    }
}
