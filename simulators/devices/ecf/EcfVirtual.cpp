/*
 * Simulates a fiscal printer by keeping a persistent memory and a text tape in one folder, and by
 * refusing commands that its phase, its day or a provoked failure rules out. ecf_Inicializa loads
 * the memory and opens the port, without which ecf_Ligado answers false. Printing commands pass
 * podeImprimir or podeAbrirDocumento, change m_memoria, then finish in imprime or
 * encerraDocumento, which save the memory and write the tape. Queries that answer through a file
 * need ecf_SetArqRetorno first, since responde writes there.
 */
#include "simulators/devices/ecf/EcfVirtual.h"

#include "core/Sessao.h"
#include "fiscal_devices/Simuladores.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

const QString arquivoDaMemoria = "memoria.bin";
const QString arquivoDaFalha = "falha.txt";

// Reads the file again at each call, so a failure set by another process takes effect at the next
// command. No file means no failure, and text that is no number becomes 0, which is Nenhuma too.
FalhaEcf falhaEm(const QString& pasta)
{
    const QString arquivo = pasta + arquivoDaFalha;
    return QFileInfo::exists(arquivo) ? FalhaEcf(LeArquivo(arquivo).toInt()) : FalhaEcf::Nenhuma;
}

} // namespace

EcfVirtual::EcfVirtual()
    : m_fita(pasta() + "fita.txt")
{
}

QString EcfVirtual::pasta()
{
    // The closing slash matters, since callers append file names directly.
    return PastaDosSimuladores() + "ecf/";
}

CadastroEcf EcfVirtual::descreve(const MemoriaEcf& memoria)
{
    return {.fabricante = fabricante,
            .numeroDeSerie = memoria.numeroDeSerie,
            .ncaixa = memoria.ncaixa,
            .tipo = "ECF-IF",
            .marca = "PDV",
            .modelo = "ECF VIRTUAL",
            .grandeTotal = memoria.gt};
}

CadastroEcf EcfVirtual::instala(const QString& numeroDeSerie, int ncaixa)
{
    // An existing memory keeps its counters, totals and open document; only the till number and
    // the heading are replaced below.
    MemoriaEcf memoria =
        MemoriaEcf::le(pasta() + arquivoDaMemoria).value_or(MemoriaEcf{.numeroDeSerie = numeroDeSerie});
    if (memoria.numeroDeSerie != numeroDeSerie)
        throw Erro(QString("A pasta \"%1\" já guarda o ECF virtual %2.").arg(pasta(), memoria.numeroDeSerie));
    const tContribuinte empresa = DadosEmpresa();
    memoria.ncaixa = ncaixa;
    memoria.cliche = {FitaEcf::centro(empresa.razaoSocial), FitaEcf::centro(empresa.endereco + ' ' + empresa.numero),
                      FitaEcf::par("CNPJ:" + empresa.cnpj, "IE:" + empresa.inscEst)};
    memoria.grava(pasta() + arquivoDaMemoria);
    return descreve(memoria);
}

void EcfVirtual::provoca(FalhaEcf falha)
{
    GravaArquivo(pasta() + arquivoDaFalha, QByteArray::number(int(falha)));
}

// Counts in this object alone, inside podeImprimir. With depoisDe 2 and vezes 1, two checks pass,
// the third is refused and the fourth passes.
void EcfVirtual::provocaPassageira(FalhaEcf falha, int depoisDe, int vezes)
{
    m_passageira = {falha, depoisDe, vezes};
}

bool EcfVirtual::ecf_Inicializa(const QString& marca, const QString&, const QString& pastaDoPrograma)
{
    const auto memoria = MemoriaEcf::le(pasta() + arquivoDaMemoria);
    m_portaAberta = marca == fabricante && memoria;
    m_memoria = memoria.value_or(MemoriaEcf());
    m_pastaDeRetorno = pastaDoPrograma + "retornoEcf/";
    return m_portaAberta;
}

bool EcfVirtual::ecf_SetUF(const QString& uf)
{
    return m_portaAberta && uf.size() == 2;
}

bool EcfVirtual::ecf_SetHorarioVerao(bool verao)
{
    m_verao = verao;
    return m_portaAberta;
}

// More than a query: on the first call after an outage it prints the notice, which ends a report
// or linked receipt but leaves a coupon open to go on. It also refreshes m_semResposta, which
// ecf_TratarDesligamento reports.
bool EcfVirtual::ecf_Ligado()
{
    const FalhaEcf falha = falhaEm(pasta());
    m_faltouEnergia |= falha == FalhaEcf::Desligada;
    m_semResposta = !m_portaAberta || falha == FalhaEcf::Desligada || falha == FalhaEcf::SemComunicacao;
    if (m_semResposta)
        return false;
    // The exchange comes first so that the flag is cleared even when the printer is idle and there
    // is nothing to print.
    if (std::exchange(m_faltouEnergia, false) && m_memoria.fase != FaseEcf::Livre) {
        const QString aviso = FitaEcf::centro("*** FALTA DE ENERGIA ***");
        emTexto() ? encerraDocumento({aviso}) : imprime({aviso});
    }
    return true;
}

bool EcfVirtual::ecf_SetArqRetorno(const QString& arquivo)
{
    m_arquivoDeRetorno = arquivo;
    return m_portaAberta && !arquivo.isEmpty();
}

bool EcfVirtual::responde(const QMap<QString, QString>& valores)
{
    if (!ecf_Ligado() || m_arquivoDeRetorno.isEmpty())
        return false;
    Ini retorno(m_arquivoDeRetorno);
    for (const auto& [chave, valor] : valores.asKeyValueRange())
        retorno.grava("ECF", chave, valor);
    retorno.salva();
    return true;
}

bool EcfVirtual::ecf_NumeroCaixa()
{
    return responde({{"NUMEROCAIXA", ComZeros(3, m_memoria.ncaixa)}});
}

bool EcfVirtual::ecf_CodigoModeloFiscal()
{
    return responde({{"CodModeloFiscal", "990101"}});
}

bool EcfVirtual::ecf_NumeroUsuario()
{
    return responde({{"NumeroUsuario", "01"}});
}

bool EcfVirtual::ecf_NumeroSerial()
{
    return responde({{"NUMEROSERIE", m_memoria.numeroDeSerie}});
}

bool EcfVirtual::ecf_Modelo()
{
    const CadastroEcf eu = descreve(m_memoria);
    return responde({{"MARCA", eu.marca}, {"MODELO", eu.modelo}, {"TIPO", eu.tipo}});
}

bool EcfVirtual::ecf_IE()
{
    return responde({{"IE", m_inscEst}});
}

bool EcfVirtual::ecf_SetPafMd5(const QString& md5)
{
    static const QRegularExpression formato("^[0-9A-F]{32}$");
    if (!m_portaAberta || !formato.match(md5).hasMatch())
        return false;
    m_md5 = md5;
    return true;
}

bool EcfVirtual::ecf_Bloqueado()
{
    // A closed day stays closed until the date passes it, so a clock set back keeps the printer
    // blocked.
    return ecf_Ligado() && m_memoria.diaReduzido.isValid() && m_memoria.diaReduzido >= Hoje();
}

bool EcfVirtual::ecf_ReducaoZPendente()
{
    return ecf_Ligado() && m_memoria.diaEmMovimento.isValid() && m_memoria.diaEmMovimento < Hoje();
}

QDateTime EcfVirtual::ecf_DataHora()
{
    return ecf_Ligado() ? Agora() : QDateTime();
}

QDateTime EcfVirtual::ecf_UltDataHoraDocumento()
{
    return ecf_Ligado() ? m_memoria.ultimoDocumento : QDateTime();
}

std::optional<Currency> EcfVirtual::ecf_GtAtu()
{
    return ecf_Ligado() ? std::optional(m_memoria.gt) : std::nullopt;
}

bool EcfVirtual::ecf_AbrirGaveta()
{
    if (!ecf_Ligado())
        return false;
    ++m_aberturasDaGaveta;
    return true;
}

// Not a pure test: a call that gets past the power, paper and phase checks uses up one step of a
// pending transient failure, so a command should make it once.
bool EcfVirtual::podeImprimir(FaseEcf fase)
{
    if (!ecf_Ligado() || falhaEm(pasta()) == FalhaEcf::SemPapel || m_memoria.fase != fase)
        return false;
    if (m_passageira.vezes == 0 || m_passageira.depoisDe-- > 0)
        return true;
    --m_passageira.vezes;
    // Lack of paper still leaves the printer answering; the other failures look like silence until
    // the next ecf_Ligado.
    m_semResposta = m_passageira.falha != FalhaEcf::SemPapel;
    m_faltouEnergia = m_passageira.falha == FalhaEcf::Desligada;
    return false;
}

bool EcfVirtual::podeAbrirDocumento()
{
    return !ecf_Bloqueado() && !ecf_ReducaoZPendente() && podeImprimir(FaseEcf::Livre);
}

// Clears what could be cancelled or linked, so a caller that needs either sets it again
// afterwards. The new COO is saved only by the imprime or encerraDocumento that must follow.
void EcfVirtual::abreDocumento(const QString& titulo, const QString& contadores)
{
    m_memoria.cupomCancelavel = false;
    m_memoria.cooVinculavel = 0;
    m_memoria.ultimoDocumento = Agora();
    m_fita.corta();
    m_fita.imprime(m_memoria.cliche
                   + QStringList{FitaEcf::regua(),
                                 FitaEcf::par(FormataDataHora(m_memoria.ultimoDocumento) + (m_verao ? "V" : ""),
                                              contadores + " COO:" + ComZeros(6, ++m_memoria.coo)),
                                 FitaEcf::centro(titulo)});
}

bool EcfVirtual::imprime(const QStringList& textos)
{
    m_memoria.grava(pasta() + arquivoDaMemoria);
    m_fita.imprime(textos);
    return true;
}

bool EcfVirtual::encerraDocumento(QStringList textos)
{
    m_memoria.fase = FaseEcf::Livre;
    m_memoria.ultimoDocumento = Agora();
    return imprime(
        textos << FitaEcf::regua() << FitaEcf::centro("ECF VIRTUAL - SEM VALOR FISCAL")
               << FitaEcf::par("FAB:" + m_memoria.numeroDeSerie, FormataDataHora(m_memoria.ultimoDocumento)));
}

void EcfVirtual::iniciaMovimento()
{
    if (!m_memoria.diaEmMovimento.isValid())
        m_memoria.diaEmMovimento = Hoje();
}
