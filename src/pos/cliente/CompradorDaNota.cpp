/*
 * Decides, before payment, whether a sale's NFC-e would need a buyer's document that it lacks. The
 * note's value is worked out from the sale's items and the discount or surcharge about to apply.
 * The refusal is built on the same test as the query, so the two agree.
 */
#include "pos/cliente/CompradorDaNota.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "nfce/DadosDaNota.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/pagamento/DocumentoFiscal.h"

namespace {

constexpr int maiorNotaSemComprador = 10'000;

/// What the note will charge: the goods, with their share of the discount or surcharge.
Currency valorDaNota(Caixa& caixa, Currency descAcres)
{
    const EstadoVenda& venda = caixa.venda;
    Currency mercadorias;
    for (const ItemDbf& item : ItensValidos(caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero)))
        mercadorias += ServicoForaDaNota(item.tipo, item.un, 0) ? 0 : item.subtotal;
    // Goods of 10,500.00 in a subtotal of 12,000.00, with a discount of 600.00, are charged 10,500
    // × 11,400 / 12,000 = 9,975.00, which needs no buyer. A subtotal of 0 can't be divided by.
    return venda.subtotal == 0 ? mercadorias
                               : RoundToCurr(2, mercadorias * (venda.subtotal + descAcres) / venda.subtotal);
}

} // namespace

bool FaltaCompradorDaNota(Caixa& caixa, Currency descAcres)
{
    const EstadoVenda& venda = caixa.venda;
    // Exactly 10,000.00 still passes. The items are read last, only when the cheaper tests leave
    // the question open.
    return EmiteNFCeNesteCaixa(caixa) && !venda.modoRecebimento && !venda.modoDevolucao
        && !ValidaCPFCNPJ(venda.cliente.cpfcgc) && valorDaNota(caixa, descAcres) > maiorNotaSemComprador;
}

void ExigeCompradorDaNota(Caixa& caixa, Currency descAcres)
{
    if (!FaltaCompradorDaNota(caixa, descAcres))
        return;
    const QString exigencia = "Uma NFC-e acima de R$ 10.000,00 precisa do CPF ou CNPJ do comprador.\n";
    const tConsumidorFinal& cliente = caixa.venda.cliente;
    AbortaComMsg(exigencia
                 + (ClienteCadastrado(cliente.codigo) ? "O cadastro de " + cliente.nome
                            + " não tem um válido.\nPara vender à vista, tecle F5 na venda, apague o código do "
                              "cliente e digite o CPF ou CNPJ."
                                                      : "Informe-o antes do pagamento."));
}
