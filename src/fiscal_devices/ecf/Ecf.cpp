/*
 * Starts the till's fiscal printer and keeps in `caixa.ecf` what is learnt about it. InicializaEcf
 * goes through driver, recognition, general data and last Z reduction in that order, since each
 * step uses what the earlier ones set up; apuraSituacao comes last and is what raises
 * `EcfDisponivel`. A step that fails throws, so the rest is skipped and the printer stays
 * unavailable. The smaller functions reach the printer object, read its return file, or lower
 * availability when it fails or owes a reduction.
 */
#include "fiscal_devices/ecf/Ecf.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "offline/Pacote.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "till_state/RotinasCaixa.h"

#include <QCoreApplication>

namespace {

const QString apenasConsulta = "TERMINAL DISPONÍVEL APENAS PARA CONSULTA.";

void ativaDriver(ImpressoraFiscal& ecf, const QString& fabricante)
{
    MsgStatus("ATIVANDO PARÂMETROS DE RECONHECIMENTO DO ECF...");
    if (!ecf.ecf_Inicializa(fabricante, LeGravaIniUsoEcf("SERIAL"), PastaSistema())
        || !ecf.ecf_SetUF(DadosEmpresa().uf))
        AbortaComMsg("Falha na inicialização do ECF.");

    // The match must be exact: with 1020 expected, 1019 and 1021 are both refused.
    if (const int versao = ecf.ecf_DllVersao(); versao != ImpressoraFiscal::versaoEsperada) {
        MsgAtencao(QString("Versão da g32cfi.dll é inválida.\n     Versão Instalada:  %1\n     Versão Esperada:  %2")
                       .arg(versao)
                       .arg(ImpressoraFiscal::versaoEsperada));
        // `exit` only asks the event loop to end and then returns; the exception is what stops the
        // start-up here.
        QCoreApplication::exit(1);
        throw Abortado();
    }
    MsgStatus("CHECANDO CONFIGURAÇÃO HORÁRIO DE VERÃO...");
    ecf.ecf_SetHorarioVerao(tConfig::EcfVerao());
}

void reconhece(Caixa& caixa)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    MsgStatus("VERIFICANDO COMUNICAÇÃO COM ECF...");
    if (!ecf.ecf_Ligado()) {
        AvisaFalhaDoEcf(caixa);
        throw Abortado();
    }

    MsgStatus("CONFIGURANDO PATH RETORNO DO ECF...");
    // Must come before the queries below, which answer true or false and leave their values in
    // this file for LeRetornoEcf.
    if (!ecf.ecf_SetArqRetorno(caixa.ecf.ArquivoRetornoEcf))
        AbortaComMsg("Falha ao configurar arquivo retorno.");

    MsgStatus("AGUARDE RECONHECIMENTO DO ECF...");
    ecf.ecf_TipoMFD();
    if (!ecf.ecf_NumeroCaixa() || !ecf.ecf_CodigoModeloFiscal() || !ecf.ecf_NumeroUsuario()
        || !LeNumeroSerialEcf(caixa)) {
        caixa.ecf.MsgSituacaoEcf = "NÃO FOI POSSÍVEL OBTER INFORMAÇÕES DA ECF.";
        AbortaComMsg("Falha na obtenção dos dados do ECF.");
    }
}

PorEspecie<QString> nomesDasEspecies()
{
    // Starts from a fresh EstadoEcf, not from the till's current names, so a name blanked in the
    // ini goes back to its default at the next start.
    PorEspecie<QString> nomes = EstadoEcf().NomesEspeciesEcf;
    for (const QString& especie : Especie::dePagamento) {
        if (const QString proprio = LeGravaIniUsoEcf("PAGTO" + especie).trimmed(); !proprio.isEmpty())
            *nomes.busca(especie) = proprio;
    }
    return nomes;
}

void carregaDadosGerais(Caixa& caixa)
{
    MsgStatus("OBTENDO DADOS GERAIS DO ECF...");
    caixa.ecf.CodigoModeloFiscalEcf = LeRetornoEcf(caixa, "CodModeloFiscal");
    caixa.ecf.NomesEspeciesEcf = nomesDasEspecies();

    MsgStatus("ATIVANDO NÍVEL DE CONTROLE DA MD5...");
    if (!Ecf(caixa).ecf_SetPafMd5(PafMd5))
        AbortaComMsg("Falha ao estabelecer configuração do PAF-MD5.");

    MsgStatus("VERIFICANDO CÓDIGO INTERNO DO ECF...");
    caixa.ecf.CodigoEcf = CodigoDoEcf(caixa.ecf.NumeroSerieEcf);
    // CodigoDoEcf gives 0 for an unregistered serial number. The code must be known before
    // validaUltimaReducao, which hands it to the driver.
    if (caixa.ecf.CodigoEcf < 1)
        AbortaComMsg("ECF não cadastrado.");
}

void validaUltimaReducao(Caixa& caixa)
{
    try {
        ProcessaUltimaReducaoZ(caixa);
    } catch (const std::exception&) {
        // Only the administrator gets here: for anyone else the failure was shown and the till goes on.
        AbortaComMsg("Não foi possível validar a Última Redução Z.");
    }
}

bool apuraSituacao(Caixa& caixa)
{
    MsgStatus("AGUARDE...");
    EstadoEcf& estado = caixa.ecf;
    const bool bloqueado = Ecf(caixa).ecf_Bloqueado();
    // A blocked printer is the one case that returns false. A pending reduction returns true with
    // `EcfDisponivel` still false, so the result alone does not say that the till can sell.
    if (bloqueado) {
        estado.MsgSituacaoEcf = "IMPRESSORA FISCAL BLOQUEADA ATÉ AS 23:59.";
        MsgAtencao("ECF bloqueado até as 23:59 hr(s).");
    } else if (Ecf(caixa).ecf_ReducaoZPendente()) {
        estado.MsgSituacaoEcf = "AGUARDANDO A EMISSÃO DA REDUÇÃO Z.";
        MsgAtencao("Aguardando Redução Z.");
    } else {
        estado.EcfDisponivel = true;
    }
    if (!estado.EcfDisponivel)
        MostraMensagemPDV(caixa, estado.MsgSituacaoEcf, apenasConsulta);
    return !bloqueado;
}

} // namespace

ImpressoraFiscal& Ecf(Caixa& caixa)
{
    // One object serves any till without a printer; the base class holds no data, so nothing
    // carries over between them.
    static ImpressoraFiscal nenhuma;
    return caixa.ecf.impressora ? *caixa.ecf.impressora : nenhuma;
}

void UsaImpressoraFiscal(Caixa& caixa, std::shared_ptr<ImpressoraFiscal> impressora)
{
    caixa.ecf.impressora = std::move(impressora);
    // The printer is looked up at each call, so the clock follows a later replacement. `caixa` is
    // held by reference and must outlive the clock.
    caixa.relogioEcf = [&caixa] { return Ecf(caixa).ecf_DataHora(); };
}

bool EcfSimulado(const Caixa& caixa)
{
    return caixa.ecf.impressora && caixa.ecf.impressora->simulada();
}

void DefineEcfDesligado(Caixa& caixa, const QString& primeiroArgumento)
{
    caixa.ecf.EcfDesligado = caixa.ModoNFCe || (ConfigLigada("EcfOFF") && primeiroArgumento == "0");
}

void AvisaFalhaDoEcf(Caixa& caixa)
{
    // Only a till with no subtotal and no current document is marked unavailable; during a sale
    // the state stays as it was and just the warning appears.
    if (caixa.venda.subtotal == 0 && caixa.ecf.CooDocumentoAtual == 0) {
        caixa.ecf.EcfDisponivel = false;
        caixa.ecf.MsgSituacaoEcf = falhaDeComunicacaoEcf;
        MostraMensagemPDV(caixa, falhaDeComunicacaoEcf, apenasConsulta);
    }
    MsgAtencao(falhaDeComunicacaoEcf);
}

bool EcfResponde(Caixa& caixa)
{
    // Code 0 means that no start has yet identified a registered printer, so the driver is
    // activated first. The code is not set here, so until InicializaEcf does so each call
    // activates the driver again.
    if (caixa.ecf.CodigoEcf == 0) {
        const StatusEmCurso status("AGUARDE, INICIALIZANDO ECF...");
        ativaDriver(Ecf(caixa), LeGravaIniUsoEcf("FABRICANTE").trimmed());
    }
    return Ecf(caixa).ecf_Ligado();
}

void PercebeReducaoPendente(Caixa& caixa)
{
    // The current document is tested first, so the printer is not queried in the middle of one.
    if (caixa.ecf.CooDocumentoAtual == 0 && Ecf(caixa).ecf_ReducaoZPendente())
        caixa.ecf.EcfDisponivel = false;
}

bool InicializaEcf(Caixa& caixa)
{
    const StatusEmCurso status("AGUARDE, INICIALIZANDO ECF...");
    EstadoEcf& estado = caixa.ecf;
    estado.NumeroSerieEcf.clear();
    estado.MsgSituacaoEcf.clear();
    // Lowered before the first step that can throw, so an aborted restart does not keep the
    // availability of an earlier start.
    estado.EcfDisponivel = false;
    estado.ArquivoRetornoEcf = PastaSistema() + "retornoEcf/meuRetorno.ini";
    estado.ArquivoSaidaEcf = PastaSistema() + "retornoEcf/retorno.txt";

    const QString fabricante = LeGravaIniUsoEcf("FABRICANTE").trimmed();
    if (caixa.ModoNFCe || fabricante == "NFCE")
        return false;

    ativaDriver(Ecf(caixa), fabricante);
    reconhece(caixa);
    carregaDadosGerais(caixa);
    validaUltimaReducao(caixa);

    Ecf(caixa).ecf_IE();
    MsgStatus("INICIALIZANDO NOVA VENDA...");
    // A restart in the middle of a sale must not make the till forget the coupon it has open.
    if (estado.reiniciaPDV && caixa.venda.subtotal == 0)
        estado.reiniciaPDV();

    const bool iniciado = apuraSituacao(caixa);
    const tContribuinte empresa = DadosEmpresa();
    Ecf(caixa).set_ieCnpj(empresa.inscEst, empresa.cnpj);
    return iniciado;
}

bool LeNumeroSerialEcf(Caixa& caixa)
{
    // When the query is refused the file is not read, as it could still hold the number from an
    // earlier one.
    caixa.ecf.NumeroSerieEcf = Ecf(caixa).ecf_NumeroSerial() ? LeRetornoEcf(caixa, "NUMEROSERIE") : QString();
    if (caixa.ecf.NumeroSerieEcf.isEmpty())
        MsgAtencao("Falha na leitura do número serial do ECF.");
    return !caixa.ecf.NumeroSerieEcf.isEmpty();
}

QString LeRetornoEcf(const Caixa& caixa, const QString& chave)
{
    return LerGravarIni(caixa.ecf.ArquivoRetornoEcf, "ECF", chave).trimmed();
}

int CodigoDoEcf(const QString& numeroDeSerie)
{
    return StrToInt2(LerGravarOffLib2("ECF_" + numeroDeSerie));
}
