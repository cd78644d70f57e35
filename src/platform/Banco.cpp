#include "platform/Banco.h"

#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/MesmaConexao.h"
#include "platform/Rede.h"
#include "platform/Relogio.h"
#include "platform/TransacaoDesfeita.h"

#include <QTimeZone>

#include <libpq-fe.h>
#include <poll.h>

namespace {

/// After this long without a word, a second connection asks whether the server is still there.
constexpr int silencioToleradoMs = 1500;

/// Has the server drop a till that lost its power or its cable within 20 seconds. Left to the system's two hours, the
/// locks of that till's open transaction would hold up every other one.
constexpr auto vigiaDoServidor =
    " -c tcp_keepalives_idle=5 -c tcp_keepalives_interval=3 -c tcp_keepalives_count=5 -c tcp_user_timeout=20000";

/// Times are stored as local ones, so those that the server stamps must be in this machine's zone, whatever its own.
QByteArray fusoHorario()
{
    static const QByteArray fuso = QTimeZone::systemTimeZoneId();
    return fuso.contains('/') ? " -c TimeZone=" + fuso : QByteArray();
}

/// "require" where the server is another machine: whoever takes its address on the network, and isn't it, is then never
/// sent the password. What the environment says goes before this.
QByteArray vinculoDoCanal(const QString& servidor)
{
    return ServidorDestaMaquina(servidor) || !qEnvironmentVariableIsEmpty("PGCHANNELBINDING") ? QByteArray()
                                                                                              : "require";
}

/// Calls one of libpq's routines that take the connection's settings as two lists.
template <class Rotina>
auto comAjustes(const EnderecoBanco& endereco, Rotina rotina)
{
    const std::pair<const char*, QByteArray> ajustes[] = {
        {"host", endereco.servidor.toUtf8()},
        {"port", endereco.porta.toUtf8()},
        {"dbname", endereco.nome.toUtf8()},
        {"user", endereco.usuario.toUtf8()},
        {"channel_binding", vinculoDoCanal(endereco.servidor)},
        {"application_name", "pdv"},
        {"client_encoding", "UTF8"},
        {"connect_timeout", "3"},
        {"keepalives_idle", "2"},
        {"keepalives_interval", "1"},
        {"keepalives_count", "3"},
        {"options",
         "-c statement_timeout=600s -c DateStyle=ISO -c client_min_messages=error -c jit=off" + fusoHorario()
             + vigiaDoServidor},
    };
    std::vector<const char*> nomes;
    std::vector<const char*> valores;
    for (const auto& [nome, valor] : ajustes) {
        nomes.push_back(nome);
        valores.push_back(valor.constData());
    }
    nomes.push_back(nullptr);
    valores.push_back(nullptr);
    return rotina(nomes.data(), valores.data(), 0);
}

QString campoDoErro(const PGresult* resposta, int campo)
{
    return QString::fromUtf8(PQresultErrorField(resposta, campo));
}

QString comInstrucao(const QString& motivo, const QString& instrucao)
{
    return "Instrução SQL - " + motivo + "\n--\n" + instrucao.simplified().left(1000);
}

void registraFalha(const ErroSQL& erro)
{
    try {
        const QString texto = comInstrucao(erro.motivo(), erro.instrucao());
        AcrescentaArquivo(PastaTemp() + "sql.err", (FormataDataHora(Agora()) + u' ' + texto + "\n\n").toUtf8());
    } catch (const Erro&) {
        // A log that cannot be written must not hide the failure it was to record.
    }
}

void relata(const std::optional<ErroSQL>& falha)
{
    if (!falha)
        return;
    registraFalha(*falha);
    throw *falha;
}

bool envia(PGconn* conexao, const Sql& instrucao)
{
    std::vector<const char*> valores;
    for (const Parametro& parametro : instrucao.parametros())
        valores.push_back(parametro.dados());
    return PQsendQueryParams(conexao, instrucao.texto().toUtf8().constData(), static_cast<int>(valores.size()), nullptr,
                             valores.data(), nullptr, nullptr, 0);
}

bool escreve(const Sql& instrucao)
{
    const QString texto = instrucao.texto().trimmed();
    return texto.startsWith("INSERT") || texto.startsWith("UPDATE") || texto.startsWith("DELETE");
}

/// Whether these only begin and end scopes, which neither writes nor fails.
bool soEscopos(const std::vector<Sql>& fila)
{
    return std::ranges::all_of(fila, [](const Sql& instrucao) {
        const QString& texto = instrucao.texto();
        return texto.startsWith("BEGIN") || texto.startsWith("SAVEPOINT") || texto.startsWith("RELEASE");
    });
}

/// Whether the server is known to be gone, without asking it: it closed the connection, or keepalives found nobody.
bool morreuSemUso(PGconn* conexao)
{
    pollfd ponta{.fd = PQsocket(conexao), .events = POLLRDHUP};
    return poll(&ponta, 1, 0) > 0;
}

/// Whether another connection would do as well.
bool substituivel(const Banco& banco)
{
    return !banco.emTransacao() && !MesmaConexao::exigidaPor(banco);
}

/// Each scope has its own, so that undoing one that never began cannot undo the one around it.
Sql pontoDeRetorno(qint64 inicio)
{
    return Sql("escopo" + QString::number(inicio));
}

/// What a refusal means to the shop, whichever the statement was; empty for any other.
QString significadoDe(const QString& estado)
{
    static const QString valorGrande = "Um valor, texto ou data informado é maior do que o permitido.";
    static const QString conflito = "Outra estação gravava os mesmos registros.\nTente novamente.";
    static const QHash<QString, QString> significados{
        {"22001", valorGrande},
        {"22003", valorGrande},
        {"22008", valorGrande},
        {"40001", conflito},
        {"40P01", conflito},
        {"53100", "O disco do servidor está cheio.\nLibere espaço nele e tente novamente."},
        {"55P03", "O servidor está ocupado. Tente novamente em instantes."},
        {"57014", "O servidor demorou demais.\nTente novamente."},
    };
    return significados.value(estado);
}

/// What our own routines raise is already worded for the operator.
QString mensagemDaFalha(const QString& motivo, const QString& instrucao, const QString& estado)
{
    const QString significado = estado == "P0001" ? motivo : significadoDe(estado);
    return significado.isEmpty() ? comInstrucao(motivo, instrucao) : significado;
}

} // namespace

ErroSQL::ErroSQL(const QString& motivo, const QString& instrucao, QString estado)
    : Erro(mensagemDaFalha(motivo, instrucao, estado))
    , m_motivo(motivo)
    , m_instrucao(instrucao)
    , m_estado(std::move(estado))
{
}

QString ErroSQL::explicacao() const
{
    const QString significado = significadoDe(m_estado);
    return significado.isEmpty() ? m_motivo : significado;
}

ConexaoPerdida::ConexaoPerdida(const QString& detalhe)
    : Erro(("Falha na conexão com a Base de Dados.\n" + detalhe).trimmed())
{
}

void Banco::Encerra::operator()(pg_conn* conexao) const
{
    PQfinish(conexao);
}

void Banco::conecta(const EnderecoBanco& endereco)
{
    if (emTransacao())
        throw ConexaoPerdida("Há uma transação em andamento.");
    m_endereco = endereco;
    m_limiteNoServidor = {};
    m_conexao.reset(comAjustes(m_endereco, PQconnectdbParams));
    if (PQstatus(m_conexao.get()) != CONNECTION_OK || PQsetnonblocking(m_conexao.get(), 1) != 0)
        perdeConexao(PQerrorMessage(m_conexao.get()));
}

void Banco::fecha()
{
    m_conexao.reset();
    m_podeReabrir = false;
}

bool Banco::reconecta()
{
    if (!substituivel(*this))
        return conectado();
    const bool tentativa = std::exchange(m_podeReabrir, false);
    const auto responde = [this] {
        try {
            ExecutaSQL("");
            return true;
        } catch (const ConexaoPerdida&) {
            return false;
        }
    };
    try {
        if (!conectado() || morreuSemUso(m_conexao.get()) || !responde())
            conecta(m_endereco);
    } catch (const ConexaoPerdida&) {
        return false;
    }
    // Its first statement is still to hear of a commit in doubt.
    m_podeReabrir = tentativa;
    return true;
}

Resultado Banco::AbreSQL(const Sql& consulta)
{
    m_fila.push_back(consulta);
    return enviaFila().back();
}

std::vector<Resultado> Banco::AbreVarias(const std::vector<Sql>& consultas)
{
    m_fila.insert(m_fila.end(), consultas.begin(), consultas.end());
    const std::vector<Resultado> todos = enviaFila();
    return {todos.end() - std::ssize(consultas), todos.end()};
}

void Banco::enfileira(const Sql& instrucao)
{
    m_fila.push_back(instrucao);
    if (!emTransacao())
        enviaFila();
}

Celula Banco::escalar(const Sql& consulta)
{
    const auto primeira = linha(consulta);
    return primeira ? (*primeira)[0] : Celula();
}

int Banco::atualiza(const QString& tabela, const Atribuicoes& valores, const Sql& condicao)
{
    return ExecutaSQL(SqlAtualiza(tabela, valores, condicao));
}

void Banco::executaRoteiro(const QString& roteiro)
{
    enviaFila();
    if (aoExecutar)
        aoExecutar(roteiro);
    exigeConexao();
    if (!PQsendQuery(m_conexao.get(), roteiro.toUtf8().constData()))
        perdeConexao(PQerrorMessage(m_conexao.get()));
    std::optional<ErroSQL> falha;
    recebe(roteiro, falha);
    relata(falha);
}

std::vector<Resultado> Banco::enviaFila()
{
    // Written outside a transaction, nobody could tell later whether it had reached the server.
    if (reabreAoTentar && !emTransacao() && std::ranges::any_of(m_fila, escreve)) {
        const std::vector<Sql> escritas = std::exchange(m_fila, {});
        Transacao transacao(*this);
        const std::vector<Resultado> resultados = AbreVarias(escritas);
        transacao.confirma();
        return resultados;
    }
    std::vector<Sql> fila = std::exchange(m_fila, {});
    m_enviadas += std::ssize(fila);
    if (fila.empty())
        return {};
    if (aoExecutar)
        for (const Sql& instrucao : fila)
            aoExecutar(instrucao.texto());
    exigeConexao();
    // A commit in doubt is asked for by this number, which travels with the statements before it.
    const bool numera = faltaONumeroDaTransacao() && fila.back().texto() != "COMMIT";
    if (numera)
        fila.push_back(Sql("SELECT pg_current_xact_id_if_assigned()"));

    PGconn* conexao = m_conexao.get();
    const auto exige = [&](bool conseguiu) {
        if (!conseguiu)
            perdeConexao(PQerrorMessage(conexao));
    };
    std::optional<ErroSQL> falha;
    // The limit changes only between transactions and in a step of its own, where no rollback takes the change back.
    const bool mudaLimite = m_limiteDeEspera != m_limiteNoServidor && PQtransactionStatus(conexao) == PQTRANS_IDLE;
    const Sql limite("SELECT set_config('lock_timeout', $1, false)", {static_cast<int>(m_limiteDeEspera.count())});

    exige(PQenterPipelineMode(conexao));
    if (mudaLimite)
        exige(envia(conexao, limite) && PQpipelineSync(conexao));
    for (const Sql& instrucao : fila)
        exige(envia(conexao, instrucao));
    exige(PQpipelineSync(conexao));

    const auto recebeSincronia = [&] {
        aguardaResposta();
        PQclear(PQgetResult(conexao));
    };
    if (mudaLimite) {
        recebe(limite.texto(), falha);
        recebeSincronia();
        m_limiteNoServidor = m_limiteDeEspera;
    }
    std::vector<Resultado> resultados;
    for (const Sql& instrucao : fila)
        resultados.push_back(recebe(instrucao.texto(), falha));
    // Outside a transaction the commit happens here, and a deferred constraint may still refuse it.
    aguardaResposta();
    if (PGresult* fim = PQgetResult(conexao); PQresultStatus(fim) == PGRES_PIPELINE_SYNC) {
        PQclear(fim);
    } else {
        const Resultado recusa(fim);
        const QString motivo = campoDoErro(fim, PG_DIAG_MESSAGE_PRIMARY);
        if (!fim || campoDoErro(fim, PG_DIAG_SEVERITY_NONLOCALIZED) != "ERROR")
            perdeConexao(motivo);
        falha.emplace(motivo, fila.back().texto(), campoDoErro(fim, PG_DIAG_SQLSTATE));
        recebe({}, falha);
        recebeSincronia();
    }
    exige(PQexitPipelineMode(conexao));
    relata(falha);
    if (numera) {
        m_transacao = resultados.back().primeira().value()[0].texto();
        resultados.pop_back();
    }
    return resultados;
}

bool Banco::faltaONumeroDaTransacao() const
{
    return reabreAoTentar && emTransacaoDeEscrita() && m_transacao.isEmpty();
}

/// The answer to one statement or script. The first refusal is kept: the server skips what was sent after it.
Resultado Banco::recebe(const QString& instrucao, std::optional<ErroSQL>& falha)
{
    Resultado ultimo;
    for (;;) {
        aguardaResposta();
        PGresult* resposta = PQgetResult(m_conexao.get());
        if (!resposta)
            return ultimo;
        ultimo = Resultado(resposta);
        if (PQresultStatus(resposta) != PGRES_FATAL_ERROR)
            continue;
        const QString motivo = campoDoErro(resposta, PG_DIAG_MESSAGE_PRIMARY);
        if (campoDoErro(resposta, PG_DIAG_SEVERITY_NONLOCALIZED) != "ERROR")
            perdeConexao(motivo);
        if (!falha)
            falha.emplace(motivo, instrucao, campoDoErro(resposta, PG_DIAG_SQLSTATE));
    }
}

void Banco::exigeConexao()
{
    // Nothing has been sent on it since, so nothing can be done twice.
    if (substituivel(*this) && morreuSemUso(m_conexao.get()))
        conecta(m_endereco);
    if (reabreAoTentar && substituivel(*this) && std::exchange(m_podeReabrir, false)) {
        if (!conectado())
            conecta(m_endereco);
        // Also when somebody else has opened the connection again: the operator may be about to save once more.
        esclareceCommit();
    }
    if (!conectado())
        throw ConexaoPerdida();
}

void Banco::esclareceCommit()
{
    if (m_emCommit.isEmpty())
        return;
    QString fim;
    try {
        const auto pergunta = [&] { return escalar("SELECT pg_xact_status($1::text::xid8)", {m_emCommit}).texto(); };
        fim = pergunta();
        for (int vezes = 10; fim == "in progress" && vezes > 0; --vezes) {
            ExecutaSQL("SELECT pg_sleep(0.1)");
            fim = pergunta();
        }
    } catch (const ErroSQL&) {
        // A server that was restored from a copy has never heard of it.
    }
    if (fim == "in progress") {
        // Asked again at the next attempt.
        fecha();
        throw Erro("O servidor ainda está concluindo a gravação anterior.\nAguarde alguns segundos e tente novamente.");
    }
    m_emCommit.clear();
    if (fim == "committed")
        throw Erro("A conexão já voltou, e o que estava sendo gravado quando ela caiu foi gravado.\n"
                   "Confira antes de repetir a operação.");
}

void Banco::encerraTransacao()
{
    if (--m_nivel > 0)
        return;
    for (const auto& acao : std::exchange(m_aoEncerrar, {}))
        acao();
}

void Banco::aguardaResposta()
{
    PGconn* conexao = m_conexao.get();
    for (;;) {
        const int porEnviar = PQflush(conexao);
        if (porEnviar < 0)
            perdeConexao(PQerrorMessage(conexao));
        if (porEnviar == 0 && !PQisBusy(conexao))
            return;

        pollfd espera{.fd = PQsocket(conexao), .events = static_cast<short>(porEnviar ? POLLIN | POLLOUT : POLLIN)};
        if (poll(&espera, 1, silencioToleradoMs) == 0 && !servidorResponde())
            perdeConexao("O servidor parou de responder.");
        if (!PQconsumeInput(conexao))
            perdeConexao(PQerrorMessage(conexao));
    }
}

bool Banco::servidorResponde() const
{
    return comAjustes(m_endereco, PQpingParams) != PQPING_NO_RESPONSE;
}

void Banco::perdeConexao(const QString& detalhe)
{
    fecha();
    // The driver breaks and indents its text for a terminal.
    throw ConexaoPerdida(detalhe.simplified());
}

Transacao::Transacao(Banco& banco, Modo modo)
    : m_banco(banco)
    , m_externa(!banco.emTransacao())
{
    m_banco.exigeConexao();
    m_inicio = banco.m_enviadas + std::ssize(banco.m_fila);
    if (m_externa) {
        m_banco.m_soLeitura = modo == Modo::Retrato;
        m_banco.m_transacao.clear();
    }
    ++m_banco.m_nivel;
    if (!m_externa)
        m_banco.enfileira("SAVEPOINT" + pontoDeRetorno(m_inicio));
    else if (m_banco.m_soLeitura)
        m_banco.enfileira("BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY");
    else
        m_banco.enfileira("BEGIN");
}

Transacao::~Transacao()
{
    if (!m_aberta)
        return;
    const qint64 naFila = m_inicio - m_banco.m_enviadas;
    m_banco.m_fila.erase(m_banco.m_fila.begin() + std::max<qint64>(naFila, 0), m_banco.m_fila.end());
    try {
        // A scope whose first statement never left has nothing to undo on the server.
        if (naFila < 0)
            m_banco.executaRoteiro(
                m_externa ? "ROLLBACK" : QString("ROLLBACK TO %1; RELEASE %1").arg(pontoDeRetorno(m_inicio).texto()));
    } catch (const ErroSQL&) {
        // A queued statement of an outer scope failed before this one's savepoint: the outer scope stays failed.
        if (m_externa)
            m_banco.fecha();
    } catch (const std::exception&) {
        // Closing is the one sure way left to undo the work.
        m_banco.fecha();
    }
    m_banco.encerraTransacao();
}

void Transacao::confirma()
{
    // After a failed statement that someone caught, the server would answer COMMIT with a silent rollback.
    if (PQtransactionStatus(m_banco.m_conexao.get()) == PQTRANS_INERROR)
        throw Erro(TextoDaTransacaoDesfeita());
    // With every answer in, its end travels with the next statement.
    if (!m_externa && soEscopos(m_banco.m_fila))
        return confirmaComAExterna();
    // Any other commit, such as the export's after the till went back on-line, leaves one in doubt to be told of.
    const bool anotada = m_externa && m_banco.reabreAoTentar;
    if (anotada) {
        // What is still queued may be its first write, and a failure that somebody caught kept the number back.
        if (m_banco.faltaONumeroDaTransacao() && (m_banco.m_enviadas > m_inicio || !soEscopos(m_banco.m_fila)))
            m_banco.ExecutaSQL("");
        m_banco.m_emCommit = m_banco.m_transacao;
    }
    m_banco.ExecutaSQL(m_externa ? Sql("COMMIT") : "RELEASE" + pontoDeRetorno(m_inicio));
    if (anotada)
        m_banco.m_emCommit.clear();
    m_aberta = false;
    m_banco.encerraTransacao();
}

void Transacao::confirmaComAExterna()
{
    if (m_externa)
        return confirma();
    m_banco.enfileira("RELEASE" + pontoDeRetorno(m_inicio));
    m_aberta = false;
    m_banco.encerraTransacao();
}

LimiteDeEspera::LimiteDeEspera(Banco& banco, std::chrono::milliseconds limite)
    : m_banco(banco)
    , m_anterior(banco.m_limiteDeEspera)
{
    // A shorter limit around it holds on.
    if (m_anterior.count() == 0 || limite < m_anterior)
        banco.m_limiteDeEspera = limite;
}

LimiteDeEspera::~LimiteDeEspera()
{
    m_banco.m_limiteDeEspera = m_anterior;
}
