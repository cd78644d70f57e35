#include "pos/itens/CupomDaVenda.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/TipoDeItem.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "stock/Produtos.h"

#include <QScopedValueRollback>

bool VendaNoEcf(const Caixa& caixa)
{
    return !caixa.ecf.EcfDesligado && !caixa.venda.modoDevolucao;
}

void ConfereEcfParaItem(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (!VendaNoEcf(caixa))
        return;
    // A printer started now must not return the till to idle: the customer and the price table are already chosen.
    const QScopedValueRollback<std::function<void()>> semReinicio(caixa.ecf.reiniciaPDV, {});
    PercebeReducaoPendente(caixa);
    if (!VerificaArquivoAuxiliarEcf(caixa, caixa.venda.proximoItem == 1))
        throw Abortado();
    if (!caixa.ecf.EcfDisponivel)
        AbortaComMsg(caixa.ecf.MsgSituacaoEcf);
    // Nor can it tell after the next coupon whether the last one was cancelled.
    if (caixa.ecf.CooDocumentoAtual == 0)
        ConcluiCancelamentoInterrompido(caixa);
}

void VendeItemNoEcf(Pdv& pdv, ItemDbf& item)
{
    Caixa& caixa = pdv.caixa;
    if (!VendaNoEcf(caixa))
        return;
    const bool peloEan = est_CodificacaoItem() != CodificacaoItem::Codigo && !item.ean.isEmpty();
    const bool arredonda = item.subtotal - item.descto == RoundToCurr(2, item.quant * item.venda);
    // The printer takes prices in cents, so what a finer price misses goes into the line's discount or surcharge.
    const Currency unitario = RoundToCurr(2, item.venda);
    const Currency bruto = arredonda ? RoundToCurr(2, item.quant * unitario) : TruncToCurr(2, item.quant * unitario);
    caixa.venda.ItemEcf = {.codigo = peloEan ? item.ean : QString::number(item.codigo),
                           .nome = item.nome,
                           .un = item.un,
                           .cst = item.cst,
                           .aliquota = item.icms,
                           .quant = item.quant,
                           .unitario = unitario,
                           .descAcres = item.subtotal - bruto,
                           .arredonda = arredonda,
                           .servico = tConfig::Servico() && item.tipo == TipoDeItem::servico,
                           .numero = item.item};
    // The sale counts the item only once it is on disk.
    const QScopedValueRollback subtotal(caixa.venda.subtotal);
    const Currency anterior = caixa.venda.subtotal;
    if (!OperacaoCupomEcf(caixa, OperacaoEcf::RegistraItem))
        AbortaComMsg("Falha no lançamento do item no ECF.");
    // A printer that rounds in its own way would not close a coupon of another total.
    item.subtotal = caixa.venda.subtotal - anterior;
}

void CancelaItemNoEcf(Pdv& pdv, int numero)
{
    if (VendaNoEcf(pdv.caixa) && !Ecf(pdv.caixa).ecf_CancelaItemGenerico(numero))
        AbortaComMsg("Falha no cancelamento do item no ECF.");
}

void CancelaCupomDaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (VendaNoEcf(caixa) && caixa.ecf.CooDocumentoAtual != 0 && !CancelaCupomEcf(caixa))
        AbortaComMsg("Falha no cancelamento do cupom no ECF.");
}
