#include "pos/exportacao/Exportacao.h"

#include "core/Dados.h"
#include "core/PastaCompartilhada.h"
#include "core/ServidorOcupado.h"
#include "core/Telas.h"
#include "nfce/NFCe.h"
#include "pos/caixa/DevolucaoNoCaixa.h"
#include "pos/exportacao/DocumentosEcf.h"
#include "pos/exportacao/LogPdv.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/exportacao/ReducoesZ.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "till_state/FechamentoEmCurso.h"
#include "till_state/Manutencao.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

#include <QElapsedTimer>

using namespace std::chrono_literals;

namespace {

constexpr auto tipoDoLog = "exportacao";
constexpr int tentativasAposConflito = 3;
constexpr int processosPorAviso = 25;
constexpr auto esperaPorTrava = 500ms;
constexpr auto esperaPorTravaNaFila = 100ms;
constexpr int esperaDaFilaMs = 150;
constexpr int esperaSemEnvioMs = 500;

void exportaInsistindo(Caixa& caixa, const tProcesso& processo)
{
    for (int tentativa = 1;; ++tentativa) {
        try {
            return ExportaVenda(caixa, processo);
        } catch (const ErroSQL& erro) {
            if (!erro.conflito() || tentativa == tentativasAposConflito)
                throw;
        }
    }
}

QList<int> numerosDoCaixa(BaseOffLine& base)
{
    QList<int> numeros;
    for (const ValorDbf& numero : base.movpdv.distintos(base.movpdv.colunaDe(&MovpdvDbf::ncaixa)))
        numeros << std::get<int>(numero);
    return numeros;
}

void avisaDaFalha(Caixa& caixa, int codigo, const QString& motivo)
{
    MsgStatus({});
    AbreTela(TelaMsgErroExportacao{QString("Movimento nº %1.\n%2").arg(codigo).arg(motivo).trimmed()});
    MostraMensagemPDV(caixa, "FALHA NA EXPORTAÇÃO", "CONTACTE O SUPORTE");
    try {
        RegistraLogPdv(caixa.banco,
                       {.tipo = tipoDoLog,
                        .ok = false,
                        .caixa = caixa.config.NCAIXA,
                        .serie = caixa.serieNFCe,
                        .pendente = caixa.dmECF.pendenteDesde()});
    } catch (const Erro&) {
        // The caller must get the export's own failure.
    }
}

/// False when the process is still being written at the till.
bool exportaProcesso(Caixa& caixa, int codigo, bool jaEnviado)
{
    try {
        const tProcesso processo = CarregaProcessoOffLine(caixa.dmECF, codigo);
        const bool sendoRegistrado = codigo == caixa.venda.numero && processo.naoFinalizado();
        // A closing that was left unfinished may still give the sale its note, or cancel it.
        if (sendoRegistrado || codigo == FechamentoEmCurso(caixa.dmECF))
            return false;
        if (!jaEnviado || !ConfirmaEnviado(caixa, processo))
            exportaInsistindo(caixa, processo);
        return true;
    } catch (const ConexaoPerdida&) {
        throw;
    } catch (const Erro& erro) {
        if (ServidorOcupado(erro))
            throw;
        avisaDaFalha(caixa, codigo, erro.mensagem());
        throw Abortado(erro.mensagem());
    } catch (const Abortado& falha) {
        avisaDaFalha(caixa, codigo, falha.mensagem());
        throw;
    }
}

/// The server counts an annulled sale in its customer's limit and store credit until it is exported, so it goes first.
QList<int> naOrdemDeEnvio(BaseOffLine& base, QList<int> pendentes, int esperada)
{
    for (const int primeira : {base.LeUltreg(registroDaAnulada), esperada}) {
        if (const qsizetype posicao = pendentes.indexOf(primeira); posicao > 0)
            pendentes.move(posicao, 0);
    }
    return pendentes;
}

/// The last of those that were sent with all before them.
int ultimoSemLacuna(const QList<int>& pendentes, const QSet<int>& enviados)
{
    const auto falta = std::ranges::find_if_not(pendentes, [&](int codigo) { return enviados.contains(codigo); });
    return falta == pendentes.begin() ? 0 : *std::prev(falta);
}

/// Answers whether nothing was left for a later export.
bool ExportaMovpdv(Caixa& caixa, FilaNoCaixa fila, int esperada)
{
    // Before the sales: the office makes another note for a pending one whose file it cannot find.
    if (caixa.ModoNFCe && !tNFCe::TransfereXmls(EsperaPastaCompartilhada::emCurso()))
        MostraNotificacao("Não foi possível gravar na pasta compartilhada.\nAs NFC-e permanecem neste caixa.");
    ExportaEcfOp(caixa.banco, caixa.dmECF);
    const QList<int> pendentes = caixa.dmECF.processosPendentes();
    const QList<int> processos = naOrdemDeEnvio(caixa.dmECF, pendentes, esperada);
    QSet<int> enviados;
    // Also after a failure, which leaves only the later ones behind.
    const auto anota =
        qScopeGuard([&] { Protege([&] { caixa.dmECF.anotaEnvio(ultimoSemLacuna(pendentes, enviados)); }); });
    // A confirmation hardly counts: with a distant server the backlog would grow by every other sale.
    const int jaEnviado = caixa.dmECF.LeUltreg("ENVIADO");
    bool tentouNovo = false;
    QElapsedTimer desde;
    desde.start();
    for (int i = 0; i < pendentes.size(); ++i) {
        if (fila == FilaNoCaixa::Sim && i > 0 && desde.hasExpired(tentouNovo ? esperaDaFilaMs : esperaSemEnvioMs))
            return false;
        if (i % processosPorAviso == processosPorAviso - 1)
            MsgStatus("Aguarde, exportando movimento...", 100 * i / pendentes.size());
        const bool naFila = fila == FilaNoCaixa::Sim && processos[i] != esperada;
        const SemEsperarTravas semEsperar(caixa.banco, naFila ? esperaPorTravaNaFila : esperaPorTrava);
        const bool novo = processos[i] > jaEnviado;
        tentouNovo |= novo;
        if (exportaProcesso(caixa, processos[i], !novo))
            enviados << processos[i];
    }
    return true;
}

} // namespace

bool HaPorExportar(Caixa& caixa)
{
    const int emFechamento = FechamentoEmCurso(caixa.dmECF);
    return std::ranges::any_of(
        caixa.dmECF.movpdv.onde(&MovpdvDbf::chavepri, MovpdvDbf::pendente),
        [&](const MovpdvDbf& linha) { return linha.codigo != emFechamento && PorExportar(caixa, linha); });
}

bool PorExportar(Caixa& caixa, const MovpdvDbf& linha)
{
    // A cancelled sale may be older than what was sent since, and nobody notes that its cancellation was.
    return linha.chavepri == MovpdvDbf::pendente
        && (linha.movto == MovtoCaixa::vendaCancelada || linha.codigo > caixa.dmECF.LeUltreg("ENVIADO"));
}

void ExportaMovimento(Caixa& caixa, bool recusaOffLine, FilaNoCaixa fila, int esperada)
{
    if (!EstaOnLine()) {
        if (recusaOffLine)
            AbortaComMsg("O terminal se encontra em modo Off-Line.\nNão é possível proceder a exportação.\n"
                         + comoVoltarOnLine);
        return;
    }
    if (!ConectaServidor(caixa))
        throw Abortado();

    const StatusEmCurso status("Aguarde, exportando movimento...");
    const SemEsperarTravas semEsperar(
        caixa.banco, fila == FilaNoCaixa::Sim && esperada == 0 ? esperaPorTravaNaFila : esperaPorTrava);
    try {
        AcertaPendenciasCentrais(caixa);
        AcertaDevolucaoPendente(caixa);
        ExportaReducoesZ(caixa.banco, caixa.dmECF);
        if (ExportaMovpdv(caixa, fila, esperada)) {
            RegistraLogPdv(caixa.banco,
                           {.tipo = tipoDoLog,
                            .ok = true,
                            .caixa = caixa.config.NCAIXA,
                            .serie = caixa.serieNFCe,
                            .numeros = numerosDoCaixa(caixa.dmECF)});
        }
    } catch (const ConexaoPerdida&) {
        // Most callers swallow a failed export, and the next sale must not find the till on-line with no server. Only
        // an export that somebody asked for shows its failure.
        recusaOffLine ? AtivaModoOffLine(caixa) : PassaAoModoOffLine(caixa);
        throw;
    }
    MsgStatus("Aguarde, limpando registro confirmado...");
    LimpaBaseOffLine(caixa.dmECF);
}
