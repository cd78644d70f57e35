#include "nfe/envio/VendasDaNota.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/CStat.h"
#include "platform/Formatos.h"
#include "sales/Devolucao.h"
#include "stock/Lancamento.h"
#include "stock/NomesDeProdutos.h"

namespace {

/// What the invoice states more of than its sales still have. Only goods that came back or lost a line count, since
/// other items may have been typed in the invoice, and not in that of a coupon, which repeats it. Sums are compared, as
/// the sales' lines are invoiced together, less what a quantity in packages loses to its four decimals.
QString declaradoAMais(Banco& banco, int nota)
{
    QHash<int, QString> aMais;
    for (const Linha& produto : banco.AbreSQL(Sql(R"(
        WITH vendido AS (
            SELECT r.codigo, CASE WHEN linha_de_venda(r) THEN -r.quant ELSE 0 END AS quant, linha_de_venda(r) AS fica,)")
                                              + DevolvidoDoMovimento("f.codvnd", "r.chavepri")
                                              + Sql(R"(AS devolvida
            FROM fc_nfref f JOIN razaloja r ON r.processo = f.codvnd::text AND r.movto IN ('VE', 'VE-')
            WHERE f.codnf = $1 AND f.tipo = 'V')
        SELECT v.codigo, v.quant, n.quant AS declarada
        FROM (SELECT codigo, sum(quant - devolvida) AS quant FROM vendido GROUP BY codigo
              HAVING bool_or(devolvida <> 0 OR NOT fica)) v
        JOIN (SELECT i.codprod, sum(i.quant * f.fator) AS quant, sum(0.00005 * f.fator) AS arredondado,
                     bool_or(i.cfop IN (5929, 6929)) AS cupom
              FROM fc_nfi i CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f
              WHERE i.codigo = $1 GROUP BY i.codprod) n ON n.codprod = v.codigo
        WHERE NOT n.cupom AND n.quant - n.arredondado > v.quant)",
                                                    {nota}))) {
        aMais[produto["codigo"].inteiro()] = "a nota tem " + CurrToStr(produto["declarada"].valor()) + ", e ficaram "
            + CurrToStr(produto["quant"].valor());
    }
    return aMais.isEmpty() ? QString() : est_NomesDeProdutos(banco, aMais.keys(), aMais);
}

} // namespace

QList<VendaDaNota> VendasDaNota(Banco& banco, int nota)
{
    QList<VendaDaNota> vendas;
    for (const Linha& linha : banco.AbreSQL(R"(
        SELECT numero_da_venda(v, (SELECT min(coo) FROM fc_ecfops WHERE codvnd = v.codigo AND coo > 0), $2) AS numero,
               v.flagvnd = 'PE' AS pedido, v.cancelado IS NOT NULL AS cancelada, p.posicao = 'F' AS fechado,
               v.nfce_num, (SELECT max(cstat) FROM eventos_nfce WHERE codvnd = v.codigo) AS cstat,
               EXISTS (SELECT FROM fc_ecfops WHERE codvnd = v.codigo AND coo > 0) AS cupom,
               CASE WHEN v.flagvnd = 'PE' AND v.resp <> n.resp THEN c.nome END AS outrocliente
        FROM fc_nfref r JOIN fc_nf n ON n.codigo = r.codnf JOIN venda v ON v.codigo = r.codvnd
        LEFT JOIN cliente c ON c.codigo = v.resp LEFT JOIN at_pedido p ON p.codigo = v.codigo
        WHERE r.codnf = $1 AND r.tipo = 'V' ORDER BY v.codigo)",
                                            {nota, tConfig::EcfInformarNumInterno()})) {
        const QString cStat = linha["cstat"].texto().trimmed();
        const bool semNFCe = cStat.isEmpty() ? linha["nfce_num"].inteiro() == 0 : CStatSemEfeito(cStat);
        vendas << VendaDaNota{.pedido = linha["pedido"].logico(),
                              .numero = linha["numero"].inteiro(),
                              .cancelada = linha["cancelada"].logico(),
                              .fechado = linha["fechado"].logico(),
                              .semOutroDocumento = semNFCe && !linha["cupom"].logico() && !linha["pedido"].logico(),
                              .outroCliente = linha["outrocliente"].texto().trimmed()};
    }
    return vendas;
}

QList<MovimentoDaNota> MovimentosDaNota(Banco& banco, int nota)
{
    QList<MovimentoDaNota> movimentos;
    for (const Linha& linha :
         banco.AbreSQL("SELECT codvnd, bool_and(movto = $3) AS estornado "
                       "FROM fc_nfref r JOIN razaloja z ON z.processo = r.codvnd::text "
                       "WHERE codnf = $1 AND r.tipo = 'M' AND movto IN ($2, $3) GROUP BY codvnd ORDER BY codvnd",
                       {nota, MovtoInterno::lancado, MovtoInterno::estornado}))
        movimentos << MovimentoDaNota{linha["codvnd"].inteiro(), linha["estornado"].logico()};
    return movimentos;
}

void ExigeVendasDaNota(Banco& banco, int nota)
{
    const QString recusa = "A NF-e não pode ser enviada: ";
    const QString saida = "\nVerifique a situação da NF-e e, se ela não foi autorizada, inutilize o seu número";
    for (const VendaDaNota& venda : VendasDaNota(banco, nota)) {
        if (venda.cancelada)
            AbortaComMsg(recusa + venda.nome() + (venda.pedido ? " foi cancelado." : " foi cancelada.") + saida + ".");
        if (!venda.outroCliente.isEmpty())
            AbortaComMsg(recusa + venda.nome() + " é agora de outro cliente, " + venda.outroCliente + "." + saida
                         + " e gere outra para o pedido.");
    }
    if (const QString aMais = declaradoAMais(banco, nota); !aMais.isEmpty()) {
        AbortaComMsg(recusa + "ela declara mais do que ficou vendido:" + aMais + saida
                     + " e gere outra para o que ficou.");
    }
    for (const MovimentoDaNota& movimento : MovimentosDaNota(banco, nota)) {
        if (movimento.estornado)
            AbortaComMsg(recusa + "a Movimentação Interna nº " + QString::number(movimento.numero) + " foi estornada."
                         + saida + ".");
    }
}
