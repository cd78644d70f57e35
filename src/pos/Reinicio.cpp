#include "pos/Reinicio.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/ServidorOcupado.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "nfce/NFCe.h"
#include "platform/Relogio.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "sales/Descontos.h"
#include "till_state/FechamentoEmCurso.h"
#include "till_state/Manutencao.h"
#include "till_state/RotinasCaixa.h"

namespace {

void verificaEcf(Caixa& caixa)
{
    if (caixa.ecf.EcfDesligado) {
        caixa.ecf.CodigoEcf = 0;
        return;
    }
    if (LeGravaIniUsoEcf("FABRICANTE").trimmed().isEmpty()) {
        caixa.ecf.MsgSituacaoEcf = "DOCUMENTO FISCAL NÃO CONFIGURADO.";
        return;
    }
    MsgStatus("VERIFICANDO ECF...");
    // Whatever cannot be ended now is ended before the next coupon, and must not be taken for it.
    caixa.ecf.CooDocumentoAtual = 0;
    QString& situacao = caixa.ecf.MsgSituacaoEcf;
    const bool jaAvisada = situacao == falhaDeComunicacaoEcf;
    const bool ligada = Ecf(caixa).ecf_Ligado();
    if (ligada) {
        Ecf(caixa).ecf_DestravaImpressora();
        if (jaAvisada)
            situacao.clear();
    } else {
        caixa.ecf.EcfDisponivel = false;
        if (caixa.ecf.CodigoEcf > 0)
            situacao = falhaDeComunicacaoEcf;
    }
    if (caixa.ecf.CodigoEcf < 1 && (ligada || !jaAvisada))
        InicializaEcf(caixa);
    ConcluiCancelamentoInterrompido(caixa);
    OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
}

void esqueceVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    caixa.limpaVenda();
    pdv.registroVenda = vnd_NovaVenda();
    pdv.registroVenda.limitesPdv = LimitesDescontoDaLoja();
    pdv.ControleRecebimento.Limpa();
    // A full disk may leave the tables unreadable, and a paid sale must not stay on the screen.
    bool aberto = true;
    Protege([&] { aberto = caixa.controle() != 0; });
    caixa.tela().limpaVenda(aberto);
    SomaSubtotalVenda(caixa, 0);
    ExibeDadosCliente(caixa, false);
    DefineTabelaPrecoPDV(caixa, 0);
    AtualizaDataHoraMovimento(caixa);
}

/// A table is read and indexed at its first use, which must not be a customer's first item.
void preparaConsultas(BaseOffLine& base)
{
    base.estcod.existe(&EstcodDbf::ean, {});
    base.estcod.existe(&EstcodDbf::codigo, 0);
    base.tabpreco.existe(&TabPrecoDbf::codprod, 0);
    base.ipromoc.existe(&IpromocDbf::codprod, 0);
    base.estsit.existe(&EstsitDbf::codigo, 0);
    base.est_precoporquant.existe(&PrecoPorQuantDbf::codprod, 0);
}

void exportaAoReiniciar(Caixa& caixa)
{
    const int anulada = caixa.dmECF.LeUltreg(registroDaAnulada);
    if (!EstaOnLine() || !(anulada != 0 || caixa.config.Ecf_ExportarAuto))
        return;
    const bool exportado = ExportaSemInterromper(caixa, FilaNoCaixa::Sim);
    // The export passes over a sale that is still being closed.
    if (exportado && anulada != 0 && anulada != FechamentoEmCurso(caixa.dmECF))
        caixa.dmECF.GravaUltreg(registroDaAnulada, 0);
}

} // namespace

void ReiniciaPDV(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    MostraMensagemPDV(caixa, "INICIANDO...");
    const StatusEmCurso status("AGUARDE...");
    // A device that fails is shown; the next customer must still find an empty till.
    Protege([&] { verificaEcf(caixa); });
    if (ClienteTef* tef = pdv.dispositivos.tef.get())
        Protege([&] {
            // A closing that waits for the printer's answer decides on its card too.
            if (caixa.ecf.EcfDesligado || FechamentoEmCurso(caixa.dmECF) == 0)
                tef->recuperaPendencia([&](int venda) { CancelaVendaSemPagamento(pdv, venda); });
        });
    esqueceVenda(pdv);
    Protege([&] { GravaAberturaGavetaPendente(caixa); });
    Protege([&] { exportaAoReiniciar(caixa); });
    Protege([&] { TomaPacotePublicado(caixa); });
    MostraSituacaoDoCaixa(pdv);
}

void MostraSituacaoDoCaixa(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const EstadoEcf& ecf = caixa.ecf;
    if (!ecf.EcfDesligado && !ecf.EcfDisponivel && !ecf.MsgSituacaoEcf.isEmpty())
        MostraMensagemPDV(caixa, ecf.MsgSituacaoEcf, "TERMINAL DISPONÍVEL APENAS PARA CONSULTA.");
    else if (!StatusCaixaAberto(caixa))
        MostraMensagemPDV(caixa, "CAIXA FECHADO");
    else if (caixa.ModoNFCe && tNFCe::EmHomologacao())
        MostraMensagemPDV(caixa, "NFC-e HOMOLOGAÇÃO");
    else
        MostraMensagemPDV(caixa, "Caixa Disponível");
}

void TomaPacotePublicado(Caixa& caixa)
{
    VerificaAtualizacaoOffLine(caixa);
    preparaConsultas(caixa.dmECF);
}

bool ExportaSemInterromper(Caixa& caixa, FilaNoCaixa fila, int esperada)
{
    bool adiado = false;
    try {
        ExportaMovimento(caixa, false, fila, esperada);
    } catch (const std::exception& falha) {
        // The export has shown and logged what it could not send.
        adiado = ServidorOcupado(falha);
    }
    MsgStatus({});
    return !adiado && EstaOnLine();
}
