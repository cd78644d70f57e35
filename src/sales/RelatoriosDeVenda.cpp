/*
 * Reads stored sales and previews them, either as a ranking of the customers who bought one
 * product or as the receipt of one sale. The ranking is summed by the database from the stock
 * ledger; the receipt gets one row for each item and leaves the layout to its form.
 */
#include "sales/RelatoriosDeVenda.h"

#include "core/Configuracao.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "sales/RelatVndImagemCupom.h"
#include "sales/TelasDeVendas.h"
#include "sales/pedido/Pedidos.h"

void RelatMaioresConsumidores(Banco& banco, int produto, QDate inicio, QDate fim)
{
    Listagem listagem{.colunas = {{"Cliente"}, {"Quantidade", TipoColuna::Decimal, 3, true}}};
    // Sales are negative in the ledger, hence the minus before the sum. `processo` is taken as a
    // sale's code only when it is one to nine digits, which always fits an integer; other rows
    // gather under an empty customer. The end is exclusive, so a period up to the 31st includes
    // that whole day. Store 0 stands for all of them.
    for (const Linha& linha :
         banco.AbreSQL(R"(
             SELECT coalesce(v.resp || ' - ' || max(c.nome), '') AS cliente, -sum(r.quant) AS quant
             FROM razaloja r
             LEFT JOIN venda v ON v.codigo = substring(r.processo FROM '^[0-9]{1,9}$')::integer
             LEFT JOIN cliente c ON c.codigo = v.resp
             WHERE r.codigo = $1 AND r.movto = 'VE' AND r.data >= $2 AND coalesce(r.ocorrido, r.data) >= $2
               AND coalesce(r.ocorrido, r.data) < $3 AND $4 IN (0, r.codfil) AND v.cancelado IS NULL
             GROUP BY v.resp ORDER BY quant DESC, v.resp)",
                       {produto, inicio, fim.addDays(1), FiltrarPorFilial() ? CodFilialAtual() : 0}))
        listagem.linhas << QList<ValorListagem>{linha["cliente"].texto(), linha["quant"].valor()};

    const QString nome = banco.escalar("SELECT nome FROM estoque WHERE codigo = $1", {produto}).texto();
    RelatorioDataSet("Relação dos Maiores Consumidores em Vendas - Período: " + FormataData(inicio) + " a "
                         + FormataData(fim) + "\nMercadoria:  " + QString::number(produto) + "  " + nome,
                     listagem);
}

void ImprimeImagemVenda(Banco& banco, int venda)
{
    // The order layout takes over before anything is read, so the check for a missing sale below
    // does not apply to it.
    if (tConfig::AtImpressaoConfiguradaPedido())
        return AbreTela(TelaImprimePedido{venda});

    const StatusEmCurso status("Aguarde, processando...");
    // The outer joins keep a sale that has no order, customer or plan. A sale without lines gives
    // no row and is reported as not found.
    const Resultado itens = banco.AbreSQL(R"(
        SELECT v.codfil, v.data, v.valor, v.descacres, v.cancelado, concat_ws('.', c.codigo, c.nome) AS nomecli, u.nome AS vendor,
               numero_da_venda(v, (SELECT min(coo) FROM fc_ecfops WHERE codvnd = v.codigo AND coo > 0), $2) AS numero,
               v.nfce_num, v.nfce_ser, coalesce(l.nome, v.condicao) AS condicao,
               r.codigo AS codprod, e.nome AS nomeprod, r.quant, r.unitario, r.descacres AS descitem
        FROM venda v
        CROSS JOIN linhas_da_venda(v.codigo) r
        LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN estoque e ON e.codigo = r.codigo
        LEFT JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN at_planove l ON l.codigo = p.planove
        LEFT JOIN at_funario u ON u.codigo = p.funario
        WHERE v.codigo = $1 ORDER BY e.busca, r.chavepri)",
                                          {venda, tConfig::EcfInformarNumInterno()});
    if (itens.vazio())
        AbortaComMsg("Registro não encontrado.");
    // Kept alive until the function ends, and made before the form, whose heading reads the shop's
    // data during construction.
    const NaFilialDoPedido naFilial(banco, itens[0]["codfil"].inteiro());
    VisualizarRelatorio(TFormRelatVndImagemCupom(itens).conclui());
}
