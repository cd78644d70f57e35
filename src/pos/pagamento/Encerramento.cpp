#include "pos/pagamento/Encerramento.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/FalhaDeConexao.h"
#include "core/fiscal/CStat.h"
#include "nfce/ArquivosNFCe.h"
#include "pos/Reinicio.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/ComprovantesDoFechamento.h"
#include "pos/pagamento/DocumentoFiscal.h"
#include "pos/pagamento/Efetivacao.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "pos/pagamento/RegistroVenda.h"
#include "pos/pagamento/RodapeDoCupom.h"
#include "pos/pagamento/Telas.h"
#include "sales/Cancelamento.h"
#include "till_state/FechamentoEmCurso.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// Runs one step; its failure is shown and goes no further.
void tenta(Caixa& caixa, const std::function<void()>& passo,
           const QString& aviso = "Não foi possível encerrar o cupom.")
{
    bool falhaVista = false;
    try {
        passo();
    } catch (const Abortado&) {
    } catch (const Erro& erro) {
        falhaVista = true;
        MsgAtencao(aviso + '\n' + AvisoDaFalha(erro));
    }
    MsgStatus({});
    TravaTeclado(false);
    if (EstaOnLine() && !caixa.banco.conectado())
        falhaVista ? AtivaModoOffLine(caixa) : PassaAoModoOffLine(caixa);
}

/// The same for what follows the document, or a receipt's save: nobody is to repeat it all for a paper that failed.
void tentaDepois(Caixa& caixa, const std::function<void(Caixa&)>& passo)
{
    tenta(
        caixa, [&] { passo(caixa); }, "A operação está gravada: não a repita.");
}

/// Without it the cashier takes the sale for lost, and rings it up again.
void avisaDaNotaQueFalta(int numero, const VendaDbf& venda)
{
    const QString& cStat = venda.nfce_cstat;
    if (CStatAutorizado(cStat) || CStatPendente(cStat))
        return;
    // No list of waiting notes will name it.
    const bool semVolta = venda.nfce_num == 0 || CStatSemEfeito(cStat);
    MsgAtencao(QString(semVolta ? "A venda nº %1 ficou sem NFC-e.\n"
                                  "Gere a sua NF-e em %2 (Ctrl+N), ou cancele-a e venda de novo."
                                : "A venda nº %1 está gravada, sem NFC-e: não a repita.\n"
                                  "A nota é enviada com F5 em %2.")
                   .arg(numero)
                   .arg(Caminho::consultaDeVendas));
}

/// A sale that is taken up days later gets a note of that day.
void avisaDoMesDaNota(Caixa& caixa)
{
    const auto movimento = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, caixa.venda.numero);
    const auto venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, caixa.venda.numero);
    if (!movimento || !venda)
        return;
    if (const QString aviso = AvisoDeOutroMes(venda->nfce_chave, movimento->dtstatus); !aviso.isEmpty())
        MsgAtencao(aviso);
}

QString avisoDeAnulacao(Caixa& caixa, bool cartaoDesfeito)
{
    const QString doCartao = cartaoDesfeito ? "\nO pagamento TEF foi desfeito: o cliente não será cobrado." : "";
    if (caixa.venda.modoRecebimento) {
        return "O recebimento foi cancelado."
            + (cartaoDesfeito ? doCartao : AvisoDeEstornoDoCartao(caixa.pagamento.ValorCT));
    }
    const int numero = caixa.venda.numero;
    return QString("A venda nº %1 foi cancelada.").arg(numero) + doCartao
        + AvisoDaVendaDesfeita(caixa, numero, cartaoDesfeito ? CartaoDaVenda::Desfeito : CartaoDaVenda::Cobrado);
}

} // namespace

void Encerramento::acertaSemImprimir(bool vale)
{
    m_pdv.restauraUltVenda.LimpaPonto();
    if (!vale)
        anula();
    else if (m_tef)
        m_tef->confirma();
    concluiNoDisco(vale);
}

void Encerramento::concluiNoDisco(bool vale)
{
    BaseOffLine& dmECF = m_caixa.dmECF;
    const int numero = m_caixa.venda.numero;
    const VendaDbf venda = dmECF.venda.localiza(&VendaDbf::codigo, numero).value_or(VendaDbf());
    const bool querNota = vale && m_querNota;
    // The status pass knows nothing of a note without a number, so the closing is left to be tried once more.
    if (querNota && venda.nfce_num == 0 && m_notaInterrompida && m_ocasiao == Ocasiao::Normal)
        return;
    if (vale && VendaNaoFinalizada(dmECF, numero))
        ApagaRegistroNaoFinalizado(dmECF, numero);
    EncerraFechamentoEmCurso(dmECF);
    if (querNota)
        avisaDaNotaQueFalta(numero, venda);
}

void Encerramento::executa(const QString& aviso)
{
    Protege([&] { m_pdv.restauraUltVenda.LimpaPonto(); });
    const bool recebimento = m_caixa.venda.modoRecebimento;
    // A sale on the fiscal printer falls with its coupon, so no card is charged before that is closed.
    if (m_tef && (recebimento || m_caixa.ecf.EcfDesligado))
        tenta(m_caixa, [&] {
            const auto letreiro = DevolveLetreiro(m_caixa);
            m_tef->vendaGravada();
        });
    const bool vale = recebimento ? encerraRecebimento() : encerraVenda();
    Protege([&] { concluiNoDisco(vale); });

    if (vale && !recebimento) {
        if (!m_caixa.ecf.EcfDesligado)
            tentaDepois(m_caixa, OfereceDeclaracaoNoEcf);
        tentaDepois(m_caixa, OfereceComprovanteDeTroca);
        tentaDepois(m_caixa, OfereceDocumentosDeCobranca);
        tentaDepois(m_caixa, OfereceComprovanteDeCozinha);
    }
    if (vale && !aviso.isEmpty())
        MsgAtencao(aviso);
    Currency troco;
    if (vale)
        Protege([&] {
            troco = TrocoEmDinheiro(m_caixa);
            AbreTela(TelaVendaEncerrada{m_caixa, troco});
        });
    m_caixa.tela().mostraTrocoAnterior(troco);
    ReiniciaPDV(m_pdv);
}

bool Encerramento::encerraVenda()
{
    const EstadoPagamento& pago = m_caixa.pagamento;
    if (EstaOnLine() && (pago.ValorCC > 0 || pago.ValorCH > 0)) {
        MsgStatus("ATUALIZANDO CONTAS A RECEBER...");
        tenta(m_caixa, [&] { TransfereContasReceber(m_caixa, m_caixa.venda.numero); });
    }
    MsgStatus("PROCESSANDO FECHAMENTO DE CUPOM...");
    bool documentado = false;
    tenta(m_caixa, [&] { documentado = emiteDocumento(MontaRodapeDoCupom(m_caixa)); });

    if (!documentado && !m_caixa.ecf.EcfDesligado) {
        if (anula())
            return false;
        // Only a closed coupon keeps its sale from being cancelled.
        documentado = true;
    }
    ListaTotaisDaVenda(m_caixa);
    // The card may still take the sale down, and its receipt must directly follow the coupon that it is linked to.
    if (!encerraTef(documentado))
        return false;
    // The customer owes, and signs it, also when the note was refused.
    if (m_querNota)
        tentaDepois(m_caixa, [&](Caixa& caixa) { OfereceDeclaracaoDeDebito(caixa, documentado); });
    if (m_caixa.ecf.EcfDesligado)
        tentaDepois(m_caixa, ImprimeSaldoDeCredito);
    tentaDepois(m_caixa, OfereceComprovanteDeEntrega);
    return true;
}

bool Encerramento::emiteDocumento(const QString& infCpl)
{
    if (!m_caixa.ecf.EcfDesligado)
        return FechaCupomDaVenda(m_pdv);
    if (!QuerNFCe(m_caixa)) {
        tentaDepois(m_caixa, OfereceComprovanteDeVenda);
        return true;
    }
    m_querNota = true;
    try {
        if (!EmiteNFCeDaVenda(m_pdv, infCpl))
            return false;
    } catch (const Erro&) {
        m_notaInterrompida = true;
        throw;
    }
    if (m_ocasiao == Ocasiao::Retomada)
        tentaDepois(m_caixa, avisaDoMesDaNota);
    tentaDepois(m_caixa, [&](Caixa& caixa) { OfereceDanfe(caixa, m_pdv.NFCeCaixa); });
    return true;
}

bool Encerramento::encerraRecebimento()
{
    const bool comEcf = !m_caixa.ecf.EcfDesligado;
    tentaDepois(m_caixa, comEcf ? RegistraRecebimentoNoEcf : ImprimeReciboDeQuitacao);
    if (!encerraTef(true))
        return false;
    if (comEcf)
        tentaDepois(m_caixa, OfereceComprovanteDePagamentoEcf);
    tentaDepois(m_caixa, CancelaBoletosDoRecebimento);
    return true;
}

bool Encerramento::encerraTef(bool documentado)
{
    if (!m_tef)
        return true;
    const auto letreiro = DevolveLetreiro(m_caixa);
    const QString seDesistir = m_ocasiao == Ocasiao::Retomada ? ""
        : m_caixa.venda.modoRecebimento                       ? "o recebimento será cancelado."
                                                              : "a venda será cancelada.";
    const bool impressos = (documentado || !m_tef->pendente()) && m_tef->imprimeComprovantes(seDesistir);
    if (!m_tef->pendente())
        return true;
    // The operation goes first: while it stands, so does its payment.
    if (!(impressos || (documentado && m_ocasiao == Ocasiao::Retomada)) && anula())
        return false;
    const StatusEmCurso status("FINALIZANDO TRANSAÇÃO TEF...");
    m_tef->confirma();
    return true;
}

bool Encerramento::anula()
{
    const EstadoVenda& venda = m_caixa.venda;
    const bool desfazCartao = m_tef && m_tef->pendente();
    int& aberto = m_caixa.ecf.CooDocumentoAtual;
    const bool cupomInacabado = !venda.modoRecebimento && aberto != 0 && aberto == venda.coo;
    bool anulada = false;
    Protege([&] {
        if (venda.modoRecebimento)
            AnulaRecebimento(m_caixa);
        anulada = venda.modoRecebimento
            || AnulaVenda(m_pdv, venda.numero, desfazCartao ? "Pagamento TEF desfeito." : "Cupom não encerrado.");
    });
    // Such a sale keeps its "NN" row, and so counts as cancelled even when the disk takes no other mark.
    if (cupomInacabado) {
        aberto = 0;
    } else if (!anulada) {
        MsgAtencao("Não foi possível cancelar a operação.\nEla permanece válida, com o seu pagamento.");
        return false;
    }
    if (desfazCartao) {
        const StatusEmCurso status("CANCELANDO TRANSAÇÃO TEF...");
        m_tef->desfaz();
    }
    MsgAtencao(avisoDeAnulacao(m_caixa, desfazCartao));
    return true;
}
