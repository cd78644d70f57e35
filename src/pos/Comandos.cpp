/*
 * Carries out the till's set-up and menu commands, and the work that it does by itself while idle.
 * Most commands check first whether they apply, ask or demand a release, and then run the risky
 * step under `Protege`, so that a failure does not skip what must follow. Several end in
 * `ReiniciaPDV`, which checks the devices and empties the sale. The idle export is split in two:
 * one function says whether it is time, the other sends and says whether to go on.
 */
#include "pos/Comandos.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "fiscal_devices/Simuladores.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_files/NotasPendentes.h"
#include "nfce/ArquivosNFCe.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/exportacao/ReducoesZ.h"
#include "pos/exportacao/Reenvio.h"
#include "pos/itens/DavPreVenda.h"
#include "pos/itens/Liberacoes.h"
#include "pos/pagamento/DocumentoFiscal.h"
#include "pos/pagamento/DuvidasCentrais.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

#include <QProcess>

using namespace std::chrono_literals;

namespace {

void expiraPreVendasAntigas(Caixa& caixa)
{
    MostraMensagemPDV(caixa, "AGUARDE, VERIFICANDO OCORRÊNCIA", "DE PRÉ-VENDAS PENDENTES...");
    // The fiscal day must close whatever the server says.
    Protege([&] { ExpiraPreVendas(caixa.banco, Hoje().addDays(-2)); });
}

void emiteReducaoZ(Caixa& caixa)
{
    if (!VerificaArquivoAuxiliarEcf(caixa, true))
        throw Abortado();
    // Read before the reduction is issued, since it decides on which side of it the old pre-sales
    // expire: after a late one, before one of the day.
    const bool atrasada = Ecf(caixa).ecf_ReducaoZPendente();
    if (!atrasada)
        expiraPreVendasAntigas(caixa);
    EmiteReducaoZ(caixa);
    // A copy, because expiring the pre-sales writes its own message over the result of the
    // reduction.
    const Letreiro conclusao = caixa.letreiro;
    if (atrasada)
        expiraPreVendasAntigas(caixa);
    MostraLetreiro(caixa, conclusao);
}

/// Whether the office cannot send a note kept in contingency, because its file is still here.
bool haNotaPorArquivar(const Caixa& caixa)
{
    // Without a backup folder the answer is no even with files waiting, so they alone do not start
    // an idle export.
    return caixa.ModoNFCe && !ListaArquivos(PastaContingencia(), "*.xml").isEmpty() && !PastaBackup().isEmpty();
}

bool aceitaConexao(const EnderecoBanco& endereco)
{
    // Runs on the probe's thread with a connection of its own. Only a lost connection counts as no
    // answer; another exception is kept in the future and comes out at its `get`.
    try {
        return Banco(endereco).conectado();
    } catch (const ConexaoPerdida&) {
        return false;
    }
}

} // namespace

void ConfiguraCaixa(Pdv& pdv, const QString& primeiroArgumento)
{
    Caixa& caixa = pdv.caixa;
    const QString fabricante = LeGravaIniUsoEcf("FABRICANTE").trimmed();
    caixa.ModoNFCe = fabricante == "NFCE";
    DefineEcfDesligado(caixa, primeiroArgumento);
    // This can only turn the printer off: in other cases what the argument decided stays.
    if (fabricante.isEmpty() && tConfig::EcfTipoEmissaoFiscal() == 5)
        caixa.ecf.EcfDesligado = true;
    Ecf(caixa).set_ConcessaoDF(ConfigLigada("Ecf_ConcessaoDF"));
    if (caixa.ModoNFCe)
        LeSerieDaNFCe(caixa);
}

bool PodeAlternarEcf(const Caixa& caixa)
{
    return ConfigLigada("EcfOFF") && !caixa.ModoNFCe && !OperacaoEmAndamento(caixa);
}

void AlternaEcf(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    // Who wanted to print presses Enter, and the next sales would have no coupon.
    if (!PodeAlternarEcf(caixa)
        || !PerguntaDefNao(QString("Deseja alternar o modelo?\nAs próximas vendas serão feitas %1 a impressora fiscal.")
                               .arg(caixa.ecf.EcfDesligado ? "com" : "sem")))
        return;
    // A refused first item leaves its coupon open, whose number must not pass to the sales made without the printer.
    if (caixa.ecf.CooDocumentoAtual != 0)
        Protege([&] { OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado); });
    // Cleared even when the cancelling failed, for the number belongs to the mode being left.
    caixa.ecf.CooDocumentoAtual = 0;
    caixa.ecf.EcfDesligado = !caixa.ecf.EcfDesligado;
    caixa.ecf.EcfDisponivel = false;
    if (!caixa.ecf.EcfDesligado) {
        // Starts as false, so a check that is interrupted leaves the printer off, just as one that
        // answers no.
        bool conferido = false;
        Protege([&] { conferido = VerificaArquivoAuxiliarEcf(caixa, true); });
        caixa.ecf.EcfDesligado = !conferido;
    }
    ReiniciaPDV(pdv);
}

void ReducaoZ(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (caixa.ModoNFCe)
        return;
    if (ConfigLigada("Ecf_SupOpVnd"))
        ExigeLiberacaoDaVenda(caixa, "Emissão da Redução Z.");
    // The release was for this operation alone and must not stay in the sale.
    caixa.venda.supervisor = caixa.venda.liberacaoSupervisor = 0;
    // A till that waits for an earlier day's can't sell until somebody confirms it.
    const QString efeito = Ecf(caixa).ecf_ReducaoZPendente()
        ? "É a de um dia anterior. Depois dela o caixa volta a vender."
        : "Esta operação bloqueará o ECF até o dia seguinte.";
    // Only a failure restarts the till. After a success the restart would replace the printer's
    // conclusion on the screen with the idle message.
    if (PerguntaDefNao("Confirma emissão da Redução Z ?\nObs.: " + efeito) && !Protege([&] { emiteReducaoZ(caixa); }))
        ReiniciaPDV(pdv);
}

void FuncoesTef(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (!caixa.config.TEF)
        return;
    // The file exchange, which is 0 or 1, has the card manager's own menu.
    if (tConfig::EcfTefOperadora() > 1) {
        // Nothing is under way at the provider here, so the switch returns without restarting the
        // till.
        caixa.pagamento.TefManual = !caixa.pagamento.TefManual;
        return Alo(caixa.pagamento.TefManual ? "Os cartões passam a ser digitados."
                                             : "Os cartões voltam a passar pelo TEF.");
    }
    MostraMensagemPDV(caixa, "ACESSANDO O TEF...");
    if (pdv.dispositivos.tef)
        Protege([&] { pdv.dispositivos.tef->administra(); });
    // Needed even without a card client, to take the waiting message off, and with one to settle
    // what its menu left pending.
    ReiniciaPDV(pdv);
}

void LiberaEstornoTef(Caixa& caixa)
{
    ExigeSupervisor(caixa,
                    {.mensagem = "Liberação de Supervisor para Estorno de Cartão.",
                     .direito = "nSuperEstornaTEF",
                     .semDireito = "Supervisor não autorizado a estornar a operação de TEF.",
                     .recusada = "Não estornar a operação de TEF."});
}

void SolicitaExportacao(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (!PerguntaSimNao("Confirma a exportação do movimento?"))
        return;
    const EsperaPastaCompartilhada pedida;
    // The connection is asked about after the export, which may itself have put the till off-line.
    // Going off-line without an exception therefore does not count as concluded.
    const bool exportado = Protege([&] {
                               OfereceReenvio(caixa);
                               ExportaMovimento(caixa, true);
                           })
        && EstaOnLine();
    MostraSituacaoDoCaixa(pdv);
    if (!exportado)
        return;
    QString notas;
    // A failed count leaves the text empty, and the export is still announced as concluded.
    Protege([&] { notas = AvisoDasNotasPendentes(caixa); });
    Alo("Processo de exportação concluído." + (notas.isEmpty() ? QString() : "\n\n" + notas));
}

QString AvisoDasNotasPendentes(Caixa& caixa)
{
    if (!EstaOnLine() || !caixa.ModoNFCe)
        return {};
    // Limited to the current branch and this till's series, so that notes of other series are not
    // announced as its own.
    const NotasPendentes notas = nfcePendentes(caixa.banco, {.filiais = {CodFilialAtual()}, .serie = caixa.serieNFCe});
    return notas.quantas > 0 ? "Deste caixa: " + notas.texto() + "\nEnvie com F5 em Vendas, Consulta de Vendas."
                             : QString();
}

QString AvisoDasVendasSoAqui(Caixa& caixa)
{
    const auto desde = caixa.dmECF.vendasSoAquiDesde();
    if (!desde)
        return {};
    const QString quais = "as vendas desde " + FormataDataHora(*desde) + " estão somente nele.\n";
    // Both texts end in the same menu. Off-line, the way back on-line comes first, since the
    // export does not conclude without it.
    const QString comoEnviar = EstaOnLine()
        ? "O caixa não exportou tudo: " + quais + "Antes de desligá-lo, use o menu "
        : "O caixa está em modo Off-Line: " + quais + comoVoltarOnLine + "\nDepois, e antes de desligá-lo, use o menu ";
    return comoEnviar + Caminho::exportar + '.';
}

bool HoraDeExportar(Caixa& caixa, std::chrono::seconds ocioso)
{
    // Zero turns the idle export off. With 60 seconds set, 60 idle seconds are not yet enough and
    // 61 are. The tables and the folder are looked at only after the time, the connection and the
    // idle till have been checked.
    const auto espera = caixa.config.PdvTempoOciosoTransfOffLine;
    return espera.count() > 0 && ocioso > espera && EstaOnLine() && !OperacaoEmAndamento(caixa)
        && (HaPorExportar(caixa) || HaDuvidaCentral(caixa.dmECF) || haNotaPorArquivar(caixa)
            || HaReducaoPorExportar(caixa.dmECF));
}

std::optional<bool> SondaDoServidor::atende(const EnderecoBanco& endereco)
{
    // One that is there answers within the first; after the second, nobody came for the answer in time to rely on it.
    constexpr auto espera = 300ms;
    constexpr int validadeMs = 10'000;
    const auto chegou = [&](std::chrono::milliseconds em) {
        return m_resposta.valid() && m_resposta.wait_for(em) == std::future_status::ready;
    };
    // An old answer is dropped only once it has arrived: replacing a future of `std::async` that
    // is still running would block until it ends, the very wait to be avoided. The age counts from
    // the start of the probe, so an answer first asked for 12 seconds later is thrown away and a
    // new probe begins.
    if (!m_resposta.valid() || (m_desde.hasExpired(validadeMs) && chegou(0ms))) {
        // Must be `launch::async`, because a deferred task never becomes ready in `wait_for`. The
        // address is copied for the thread, which may outlast this call.
        m_resposta = std::async(std::launch::async, aceitaConexao, endereco);
        m_desde.start();
    }
    // `get` empties the future, so each answer is given once and the next call starts another
    // probe. When nothing has come within the 300 ms, the same probe stays for the next call.
    return chegou(espera) ? std::optional(m_resposta.get()) : std::nullopt;
}

bool ExportaNaOciosidade(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const auto letreiro = DevolveLetreiro(caixa);
    MostraMensagemPDV(caixa, "AGUARDE", "EXPORTANDO O MOVIMENTO...");
    try {
        ExportaMovimento(caixa, false, FilaNoCaixa::Sim);
        return HaPorExportar(caixa);
    } catch (const std::exception&) {
        // The export has shown and logged what it could not send.
        return false;
    }
}

void AbreSuporteRemoto(Caixa& caixa)
{
    // Quotes keep a path with spaces together: "C:/My Tools/remote.exe" -a, with its quotes, gives
    // the program and one argument.
    QStringList comando = QProcess::splitCommand(LeGravaIniPDV("SuporteRemoto"));
    // Checked before a supervisor is called, and before `takeFirst`, which needs a list that is
    // not empty.
    if (comando.isEmpty())
        AbortaComMsg(
            "O programa de suporte remoto não foi configurado.\nInforme-o na chave SuporteRemoto de \"prn_conf.ini\".");
    ExigeLiberacaoDaVenda(caixa, "Acesso ao Suporte Remoto.");
    caixa.venda.supervisor = caixa.venda.liberacaoSupervisor = 0;
    const QString programa = comando.takeFirst();
    // The program is detached and goes on if the till closes; true means only that it started.
    if (!QProcess::startDetached(programa, comando, PastaSistema()))
        throw Erro("Não foi possível iniciar \"" + programa + "\".");
}

QStringList SimuladosNoCaixa(const Caixa& caixa)
{
    QStringList simulados = SimuladoresEmUso(caixa);
    if (SefazSimulada())
        simulados << "SEFAZ";
    return simulados;
}
