/*
 * Decides whether the sales and internal movements behind an invoice still allow it to be sent.
 * ExigeVendasDaNota checks the sales first, then the quantities declared against what is still
 * sold, and last the internal movements, and ends the operation at the first obstacle. The two
 * listing functions supply the facts and judge nothing, and nothing is written.
 */
#include "nfe/envio/VendasDaNota.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/CStat.h"
#include "nfe/envio/Situacao.h"
#include "platform/Formatos.h"
#include "sales/MercadoriaDeVolta.h"
#include "stock/Lancamento.h"
#include "stock/NomesDeProdutos.h"

namespace {

/// What the invoice states more of than its sales still have, but for that of a coupon, which repeats it.
QString declaradoAMais(Banco& banco, int nota)
{
    // Keyed by product code, so that the keys give the products to name and the values the remark
    // for each.
    QHash<int, QString> aMais;
    for (const MercadoriaDeVolta& item : MercadoriasDeVolta(banco, {nota})) {
        if (!item.cupom)
            aMais[item.produto.codigo] =
                "a nota tem " + CurrToStr(item.declarada) + ", e ficaram " + CurrToStr(item.ficou);
    }
    return aMais.isEmpty() ? QString() : est_NomesDeProdutos(banco, aMais.keys(), aMais);
}

} // namespace

QList<VendaDaNota> VendasDaNota(Banco& banco, int nota)
{
    QList<VendaDaNota> vendas;
    // The outer joins keep a sale that has no customer or order record. The other customer's name
    // is filled only for an order whose customer differs from the invoice's; if either is null,
    // the comparison is not true and the name stays empty.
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
        // An event's cStat outweighs the number: with an event, the sale is free of an NFC-e only
        // if that cStat has no effect. Without one, number 0 means free and number 15 means not.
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
    // Does not come back, since AbortaComMsg ends the operation. The reason brings its own
    // punctuation, ComoDescartarNota starts a new line without a full stop, and the stop is added
    // after the optional ending.
    const auto recusa = [&](const QString& motivo, const QString& depois = {}) {
        AbortaComMsg("A NF-e não pode ser enviada: " + motivo + ComoDescartarNota(banco, nota) + depois + ".");
    };
    for (const VendaDaNota& venda : VendasDaNota(banco, nota)) {
        // Tested before the customer, so a cancelled order that also changed hands is refused as
        // cancelled.
        if (venda.cancelada)
            recusa(venda.nome() + (venda.pedido ? " foi cancelado." : " foi cancelada."));
        if (!venda.outroCliente.isEmpty())
            recusa(venda.nome() + " é agora de outro cliente, " + venda.outroCliente + ".",
                   " e gere outra para o pedido");
    }
    if (const QString aMais = declaradoAMais(banco, nota); !aMais.isEmpty())
        recusa("ela declara mais do que ficou vendido:" + aMais, " e gere outra para o que ficou");
    for (const MovimentoDaNota& movimento : MovimentosDaNota(banco, nota)) {
        if (movimento.estornado)
            recusa("a Movimentação Interna nº " + QString::number(movimento.numero) + " foi estornada.");
    }
}
