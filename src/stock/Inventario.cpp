/*
 * Builds the stock register for the end of a given day. Rows from `usp_Inventario` are merged into
 * lines by product, or also by size, colour and lot when these are kept apart, with store and
 * deposit added up separately. Merging compares neighbours, so rows of one line must arrive
 * together.
 */
#include "stock/Inventario.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "stock/Estoque.h"
#include "stock/Locais.h"

namespace {

tEst_Inventario linhaZerada(const Linha& saldo, bool separa)
{
    // Zeroed keys make all rows of a product alike, which is what merges them.
    return {.codigo = saldo["codigo"].inteiro(),
            .ativo = saldo["situacao"].texto() == SituacaoProduto::ativo,
            .un = saldo["un"].texto().trimmed(),
            .ct = saldo["ct"].valor(),
            .grade = separa ? saldo["grade"].inteiro() : 0,
            .cor = separa ? saldo["cor"].inteiro() : 0,
            .lote = separa ? saldo["lote"].inteiro() : 0};
}

auto chaveDe(const tEst_Inventario& linha)
{
    // The tuple holds references, so it must not outlive the line.
    return std::tie(linha.codigo, linha.grade, linha.cor, linha.lote);
}

} // namespace

QList<tEst_Inventario> est_GeraInventario(Banco& banco, const PedidoDeInventario& pedido)
{
    const QString aguarde = "Aguarde, processando Inventário...";
    const StatusEmCurso status(aguarde);
    const Resultado saldos = banco.AbreSQL("SELECT * FROM usp_Inventario($1, $2, $3, $4)",
                                           {QDateTime(pedido.data, QTime(23, 59, 59)),
                                            pedido.soDaFilialAtual || FiltrarPorFilial() ? CodFilialAtual() : 0,
                                            pedido.agrupTipo, tConfig::CompraCustoPorFilial()});
    const bool separa = pedido.porGradeCor && tConfig::EstGradeCor();

    QList<tEst_Inventario> inventario;
    int percentual = 0;
    for (int i = 0; i < saldos.tamanho(); ++i) {
        // 1LL keeps the product from overflowing an int, and the message is refreshed only when
        // the whole percentage rises.
        if (const int feito = int((i + 1LL) * 100 / saldos.tamanho()); feito > percentual)
            MsgStatus(aguarde, percentual = feito);
        const Linha saldo = saldos[i];
        // The first row is tested before `last()`, which needs a list that is not empty.
        if (const auto nova = linhaZerada(saldo, separa); i == 0 || chaveDe(nova) != chaveDe(inventario.last()))
            inventario << nova;
        tEst_Inventario& linha = inventario.last();
        (saldo["tipo"].texto() == Estoque::loja ? linha.qtl : linha.qtd) += saldo["qt"].valor();
        linha.data = std::max(linha.data, saldo["data"].dataHora());
    }
    // Negatives are cut after the merging, and by place: -3 in the store and 5 in the deposit give
    // 5, not 2.
    for (tEst_Inventario& linha : inventario) {
        if (!pedido.incluiNaoPositivos) {
            linha.qtl = std::max(linha.qtl, Currency(0));
            linha.qtd = std::max(linha.qtd, Currency(0));
        }
        linha.qt = linha.qtl + linha.qtd;
    }
    MsgStatus("Registro de Inventário concluido.");
    return inventario;
}
