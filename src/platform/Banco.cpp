#include "platform/Banco.h"

#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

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

/// Calls one of libpq's routines that take the connection's settings as two lists.
template <class Rotina>
auto comAjustes(const EnderecoBanco& endereco, Rotina rotina)
{
    const std::pair<const char*, QByteArray> ajustes[] = {
        {"host", endereco.servidor.toUtf8()},
        {"port", endereco.porta.toUtf8()},
        {"dbname", endereco.nome.toUtf8()},
        {"user", endereco.usuario.toUtf8()},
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

void registraFalha(const ErroSQL& erro)
{
    try {
        AcrescentaArquivo(PastaTemp() + "sql.err",
                          (FormataDataHora(Agora()) + u' ' + erro.mensagem() + "\n\n").toUtf8());
    } catch (const Erro&) {
        // A log that cannot be written must not hide the failure it was to record.
    }
}

/// What our own routines raise is already worded for the operator.
QString mensagemDaFalha(const QString& motivo, const QString& instrucao, const QString& estado)
{
    return estado == "P0001" ? motivo : "Instrução SQL - " + motivo + "\n--\n" + instrucao.simplified().left(1000);
}

} // namespace

ErroSQL::ErroSQL(const QString& motivo, const QString& instrucao, QString estado)
    : Erro(mensagemDaFalha(motivo, instrucao, estado))
    , m_motivo(motivo)
    , m_estado(std::move(estado))
{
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
    m_conexao.reset(comAjustes(m_endereco, PQconnectdbParams));
    if (PQstatus(m_conexao.get()) != CONNECTION_OK || PQsetnonblocking(m_conexao.get(), 1) != 0)
        perdeConexao(PQerrorMessage(m_conexao.get()));
}

bool Banco::reconecta()
{
    if (emTransacao())
        return conectado();
    try {
        // A connection only learns that the server went away by speaking to it.
        ExecutaSQL("");
    } catch (const ConexaoPerdida&) {
        try {
            conecta(m_endereco);
        } catch (const ConexaoPerdida&) {
            return false;
        }
    }
    return true;
}

Resultado Banco::AbreSQL(const Sql& consulta)
{
    std::vector<const char*> valores;
    for (const Parametro& parametro : consulta.parametros())
        valores.push_back(parametro.dados());
    return executa(consulta.texto(), [&] {
        return PQsendQueryParams(m_conexao.get(), consulta.texto().toUtf8().constData(),
                                 static_cast<int>(valores.size()), nullptr, valores.data(), nullptr, nullptr, 0);
    });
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
    executa(roteiro, [&] { return PQsendQuery(m_conexao.get(), roteiro.toUtf8().constData()); });
}

Resultado Banco::executa(const QString& instrucao, const std::function<int()>& envia)
{
    if (aoExecutar)
        aoExecutar(instrucao);
    if (!conectado())
        throw ConexaoPerdida();
    if (!envia())
        perdeConexao(PQerrorMessage(m_conexao.get()));

    Resultado ultimo;
    std::optional<ErroSQL> falha;
    for (;;) {
        aguardaResposta();
        PGresult* resposta = PQgetResult(m_conexao.get());
        if (!resposta)
            break;
        ultimo = Resultado(resposta);
        if (PQresultStatus(resposta) != PGRES_FATAL_ERROR)
            continue;
        const QString motivo = campoDoErro(resposta, PG_DIAG_MESSAGE_PRIMARY);
        if (campoDoErro(resposta, PG_DIAG_SEVERITY_NONLOCALIZED) != "ERROR")
            perdeConexao(motivo);
        falha.emplace(motivo, instrucao, campoDoErro(resposta, PG_DIAG_SQLSTATE));
    }
    if (falha) {
        registraFalha(*falha);
        throw *falha;
    }
    return ultimo;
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
    throw ConexaoPerdida(detalhe);
}

Transacao::Transacao(Banco& banco)
    : m_banco(banco)
    , m_externa(!banco.emTransacao())
{
    m_banco.executaRoteiro(m_externa ? "BEGIN" : "SAVEPOINT escopo");
    ++m_banco.m_nivel;
}

Transacao::~Transacao()
{
    if (!m_aberta)
        return;
    --m_banco.m_nivel;
    try {
        m_banco.executaRoteiro(m_externa ? "ROLLBACK" : "ROLLBACK TO escopo; RELEASE escopo");
    } catch (const std::exception&) {
        // Closing is the one sure way left to undo the work.
        m_banco.fecha();
    }
}

void Transacao::confirma()
{
    // After a failed statement that someone caught, the server would answer COMMIT with a silent rollback.
    if (PQtransactionStatus(m_banco.m_conexao.get()) == PQTRANS_INERROR)
        throw Erro("Falha no processamento da transação atual.");
    m_banco.executaRoteiro(m_externa ? "COMMIT" : "RELEASE escopo");
    m_aberta = false;
    --m_banco.m_nivel;
}
