#include "pos/Reinicio.h"

#include "core/Operador.h"
#include "offline/Manutencao.h"
#include "offline/RotinasCaixa.h"
#include "platform/Relogio.h"
#include "sales/Descontos.h"

namespace {

void esqueceVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    caixa.limpaVenda();
    pdv.registroVenda = vnd_NovaVenda();
    pdv.registroVenda.limitesPdv = LimitesDescontoDaLoja();
    pdv.ControleRecebimento.Limpa();
    caixa.tela().limpaVenda(StatusCaixaAberto(caixa));
    SomaSubtotalVenda(caixa, 0);
    ExibeDadosCliente(caixa, false);
    DefineTabelaPrecoPDV(caixa, 0);
    AtualizaDataHoraMovimento(caixa);
}

void mostraSituacao(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const EstadoEcf& ecf = caixa.ecf;
    if (!ecf.EcfDesligado && !ecf.EcfDisponivel && !ecf.MsgSituacaoEcf.isEmpty())
        MostraMensagemPDV(caixa, ecf.MsgSituacaoEcf, "TERMINAL DISPONÍVEL APENAS PARA CONSULTA.");
    else if (!StatusCaixaAberto(caixa))
        MostraMensagemPDV(caixa, "CAIXA FECHADO");
    else
        MostraMensagemPDV(caixa, "Caixa Disponível");
}

} // namespace

void ReiniciaPDV(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    MostraMensagemPDV(caixa, "INICIANDO...");
    if (!caixa.config.AlterarDataMovto)
        caixa.dataMovimento = Hoje();
    if (caixa.ecf.EcfDesligado)
        caixa.ecf.CodigoEcf = 0;
    const StatusEmCurso status("AGUARDE...");
    esqueceVenda(pdv);
    VerificaAtualizacaoOffLine(caixa);
    mostraSituacao(pdv);
}
