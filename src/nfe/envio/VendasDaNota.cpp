#include "nfe/envio/VendasDaNota.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "stock/Lancamento.h"

QList<VendaDaNota> VendasDaNota(Banco& banco, int nota)
{
    QList<VendaDaNota> vendas;
    for (const Linha& linha : banco.AbreSQL(R"(
        SELECT numero_da_venda(v, (SELECT min(coo) FROM fc_ecfops WHERE codvnd = v.codigo AND coo > 0), $2) AS numero,
               v.flagvnd = 'PE' AS pedido, v.cancelado IS NOT NULL AS cancelada,
               CASE WHEN v.flagvnd = 'PE' AND v.resp <> n.resp THEN c.nome END AS outrocliente
        FROM fc_nfref r JOIN fc_nf n ON n.codigo = r.codnf JOIN venda v ON v.codigo = r.codvnd
        LEFT JOIN cliente c ON c.codigo = v.resp
        WHERE r.codnf = $1 AND r.tipo = 'V' ORDER BY v.codigo)",
                                            {nota, tConfig::EcfInformarNumInterno()})) {
        vendas << VendaDaNota{.pedido = linha["pedido"].logico(),
                              .numero = linha["numero"].inteiro(),
                              .cancelada = linha["cancelada"].logico(),
                              .outroCliente = linha["outrocliente"].texto().trimmed()};
    }
    return vendas;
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
    const auto estornada = banco.linha("SELECT codvnd FROM fc_nfref r JOIN razaloja z ON z.processo = r.codvnd::text "
                                       "WHERE codnf = $1 AND r.tipo = 'M' AND movto IN ($2, $3) "
                                       "GROUP BY codvnd HAVING bool_and(movto = $3) ORDER BY codvnd",
                                       {nota, MovtoInterno::lancado, MovtoInterno::estornado});
    if (estornada)
        AbortaComMsg(recusa + "a Movimentação Interna nº " + (*estornada)["codvnd"].texto() + " foi estornada." + saida
                     + ".");
}
