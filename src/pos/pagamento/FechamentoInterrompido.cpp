/*
 * Finishes a closing that has its number on disk but did not reach its end. The sale is rebuilt in
 * `caixa` from its rows, because the closing code works on the sale in memory, and the kind of the
 * first row decides the path. A sale is confirmed, cancelled or carried on by Encerramento; a
 * receipt is settled here. In both, the card client is told to resume the sale before its payment
 * is settled.
 */
#include "core/Operador.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/Encerramento.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/FechamentoEmCurso.h"
#include "till_state/RotinasCaixa.h"

namespace {

void recarregaPagamento(EstadoPagamento& pago, const std::vector<MovpdvDbf>& linhas, Currency troco)
{
    for (const MovpdvDbf& linha : linhas) {
        const bool doTroco = linha.especie == Especie::troco || linha.especie == Especie::trocoCredito;
        if (const auto valor = ValorPagoEm.de(doTroco ? Especie::dinheiro : linha.especie))
            pago.*(*valor) += linha.valor;
    }
    pago.ValorDN += troco;
    pago.TrocoEfetivado = troco;
}

void recarregaVenda(Caixa& caixa, const VendaDbf& gravada)
{
    EstadoVenda& venda = caixa.venda;
    venda.total = gravada.valor;
    venda.descAcres = gravada.descacres;
    // A discount is stored as negative: 95.00 with -5.00 gives a subtotal of 100.00.
    venda.subtotal = gravada.valor - gravada.descacres;
    venda.cliente = ClienteGravado(caixa.dmECF, gravada);
}

// `linhas` must not be empty. A fiscal printer's coupon decides first, then an undone NFC-e; only
// a sale with neither goes through the whole closing.
void retomaVenda(Pdv& pdv, const std::vector<MovpdvDbf>& linhas)
{
    Caixa& caixa = pdv.caixa;
    const MovpdvDbf& movimento = linhas.front();
    const VendaDbf venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, movimento.codigo).value_or(VendaDbf());
    recarregaVenda(caixa, venda);
    recarregaPagamento(caixa.pagamento, linhas, venda.troco);
    if (pdv.dispositivos.tef)
        pdv.dispositivos.tef->retomaVenda();

    Encerramento encerramento(pdv, Encerramento::Ocasiao::Retomada);
    const QString aviso =
        QString("O programa foi interrompido durante o fechamento da venda nº %1.\n").arg(venda.codigo);
    if (movimento.ecfcod != 0) {
        const bool vale = CupomEncerrado(caixa.dmECF, movimento)
            || RecuperaCupomEncerrado(caixa, movimento.ecfcod, movimento.coo, movimento.dtstatus);
        // Or the cashier would ring it up again.
        if (vale)
            Alo(aviso + "Ela está paga e o seu cupom foi emitido.");
        return encerramento.acertaSemImprimir(vale);
    }
    if (CStatDesfeito(venda.nfce_cstat))
        return encerramento.acertaSemImprimir(false);
    Alo(aviso + "Ela está paga e será concluída agora.");
    // The sale was made without the fiscal printer, whatever the till starts with.
    const bool ecfDesligado = std::exchange(caixa.ecf.EcfDesligado, true);
    // Under Protege, so that a failed closing still reaches the line that restores the flag.
    Protege([&] { encerramento.executa(); });
    caixa.ecf.EcfDesligado = ecfDesligado;
}

void retomaRecebimento(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    std::optional<bool> efetivado;
    Protege([&] { efetivado = RecebimentoEfetivado(caixa); });
    if (efetivado != true) {
        // The card client undoes a payment that no row accounts for.
        ApagaPagamentoGravado(caixa.dmECF, caixa.venda.numero);
    } else if (ClienteTef* tef = pdv.dispositivos.tef.get()) {
        tef->retomaVenda();
        tef->confirma();
    }
    MsgAtencao(QString("O programa foi interrompido durante um recebimento de títulos.\n")
               + (efetivado == true ? "O recebimento foi efetivado." : "O recebimento NÃO foi efetivado: refaça-o."));
    if (efetivado == true)
        Protege([&] { CancelaBoletosDoRecebimento(caixa); });
    // The mark goes last: if the program stops before this, the receipt is taken up again at the
    // next start.
    EncerraFechamentoEmCurso(caixa.dmECF);
}

} // namespace

void ConcluiFechamentoInterrompido(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const int numero = FechamentoEmCurso(caixa.dmECF);
    if (numero == 0 || OperacaoEmAndamento(caixa))
        return;
    const std::vector<MovpdvDbf> linhas = caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, numero);
    // Covers the exits by exception, so that no rebuilt sale is left on the till. The call further
    // down clears it sooner, before the central pending items are dealt with.
    const auto esquece = qScopeGuard([&] { caixa.limpaVenda(); });
    caixa.venda.numero = numero;
    if (linhas.empty() || linhas.front().movto == MovtoCaixa::vendaCancelada)
        EncerraFechamentoEmCurso(caixa.dmECF);
    else if (linhas.front().movto == MovtoCaixa::recebimento)
        retomaRecebimento(pdv);
    else
        retomaVenda(pdv, linhas);
    caixa.limpaVenda();
    TentaAcertarPendenciasCentrais(caixa);
}
