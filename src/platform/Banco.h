#pragma once

#include "platform/Erro.h"
#include "platform/Resultado.h"
#include "platform/Sql.h"

#include <chrono>
#include <functional>
#include <memory>

struct pg_conn;

/// The server refused a statement. The statement, without its values, is also written to `sql.err`.
class ErroSQL : public Erro {
public:
    ErroSQL(const QString& motivo, const QString& instrucao, QString estado);

    /// The server's own words, without the statement.
    const QString& motivo() const { return m_motivo; }
    /// What to tell the operator without the statement: what the refusal means to the shop, or else the server's words.
    QString explicacao() const;
    /// Without its values.
    const QString& instrucao() const { return m_instrucao; }
    /// The five-character SQLSTATE.
    const QString& estado() const { return m_estado; }
    /// A deadlock with another till: the same transaction may well succeed when run again.
    bool conflito() const { return m_estado == "40P01" || m_estado == "40001"; }
    /// Another workstation held a lock for longer than `LimiteDeEspera` allows.
    bool ocupado() const { return m_estado == "55P03"; }

private:
    QString m_motivo;
    QString m_instrucao;
    QString m_estado;
};

/// The server cannot be reached, or stopped answering. The connection is closed, and its open transaction is lost.
class ConexaoPerdida : public Erro {
public:
    explicit ConexaoPerdida(const QString& detalhe = {});
};

/// Where a database is. What is left empty, and always the password, follows PostgreSQL's conventions: the PG*
/// environment variables and the password file.
struct EnderecoBanco {
    QString servidor;
    QString porta;
    QString nome;
    QString usuario;
};

/// One connection to PostgreSQL. A statement may take 600 seconds on a live server; a dead one is noticed within 5.
class Banco {
public:
    Banco() = default;
    explicit Banco(const EnderecoBanco& endereco) { conecta(endereco); }

    /// Throws `ConexaoPerdida` on failure, keeping the address for `reconecta`.
    void conecta(const EnderecoBanco& endereco);
    /// Whether the connection is open or could be opened again. It never reopens under a transaction.
    bool reconecta();
    void fecha();
    bool conectado() const { return m_conexao != nullptr; }
    bool emTransacao() const { return m_nivel > 0; }
    /// Whether a transaction is open that may hold locks which others wait for.
    bool emTransacaoDeEscrita() const { return emTransacao() && !m_soLeitura; }
    const EnderecoBanco& endereco() const { return m_endereco; }

    Resultado AbreSQL(const Sql& consulta);
    Resultado AbreSQL(const char* texto, Parametros parametros) { return AbreSQL({texto, std::move(parametros)}); }

    /// Returns how many rows it wrote.
    int ExecutaSQL(const Sql& instrucao) { return AbreSQL(instrucao).afetadas(); }
    int ExecutaSQL(const char* texto, Parametros parametros) { return ExecutaSQL({texto, std::move(parametros)}); }

    /// The first row, when there is one.
    std::optional<Linha> linha(const Sql& consulta) { return AbreSQL(consulta).primeira(); }
    std::optional<Linha> linha(const char* texto, Parametros parametros)
    {
        return linha({texto, std::move(parametros)});
    }

    /// The first value of the first row; NULL when there is no row.
    Celula escalar(const Sql& consulta);
    Celula escalar(const char* texto, Parametros parametros) { return escalar({texto, std::move(parametros)}); }

    void insere(const QString& tabela, const Atribuicoes& valores) { ExecutaSQL(SqlInsere(tabela, valores)); }
    int atualiza(const QString& tabela, const Atribuicoes& valores, const Sql& condicao);

    /// A write whose answer is not needed. Inside a transaction it travels with the next statement that is waited for,
    /// the commit at the latest, and a failure of it is thrown from there. Outside one it runs at once.
    void enfileira(const Sql& instrucao);
    void enfileira(const char* texto, Parametros parametros) { enfileira({texto, std::move(parametros)}); }

    /// Runs the statements in order, waiting for the server once.
    std::vector<Resultado> AbreVarias(const std::vector<Sql>& consultas);

    /// Runs once the outermost transaction has been committed or undone. It must not throw.
    void aoEncerrarTransacao(std::function<void()> acao) { m_aoEncerrar.push_back(std::move(acao)); }

    /// For work whose operator can wait for the server: after `novaTentativa`, a lost connection is opened again by the
    /// next statement that no transaction holds. If the connection was lost in a commit that the server did carry out,
    /// that statement fails and says so, so that nobody saves the same thing twice.
    bool reabreAoTentar = false;
    /// The operator has acted again.
    void novaTentativa() { m_podeReabrir = reabreAoTentar; }

    /// Several statements of our own, without parameters, such as a schema file.
    void executaRoteiro(const QString& roteiro);

    /// Told of each statement before it is sent, transaction control included.
    std::function<void(const QString& instrucao)> aoExecutar;

private:
    friend class Transacao;
    friend class LimiteDeEspera;
    struct Encerra {
        void operator()(pg_conn* conexao) const;
    };

    std::vector<Resultado> enviaFila();
    bool faltaONumeroDaTransacao() const;
    Resultado recebe(const QString& instrucao, std::optional<ErroSQL>& falha);
    void exigeConexao();
    void esclareceCommit();
    void encerraTransacao();
    void aguardaResposta();
    bool servidorResponde() const;
    [[noreturn]] void perdeConexao(const QString& detalhe);

    EnderecoBanco m_endereco;
    std::unique_ptr<pg_conn, Encerra> m_conexao;
    int m_nivel = 0;
    bool m_soLeitura = false;
    std::vector<Sql> m_fila;
    qint64 m_enviadas = 0; ///< How many statements have left the queue, so that a scope knows whether its own did.
    std::chrono::milliseconds m_limiteDeEspera{};
    std::chrono::milliseconds m_limiteNoServidor{};
    std::vector<std::function<void()>> m_aoEncerrar;
    bool m_podeReabrir = false;
    QString m_transacao; ///< The server's number of the open transaction, once it has written.
    QString m_emCommit;  ///< The server's number of the transaction whose commit has not been answered.
};

/// A transaction for the length of a scope; leaving the scope without `confirma` undoes its work.
/// Scopes nest: only the outermost commits, and an inner one that fails leaves the outer one usable.
class Transacao {
public:
    /// `Retrato` only reads, and sees the database as it stood at its first statement. It holds nobody up.
    enum class Modo { Escrita, Retrato };

    explicit Transacao(Banco& banco, Modo modo = Modo::Escrita);
    ~Transacao();
    Transacao(const Transacao&) = delete;
    Transacao& operator=(const Transacao&) = delete;

    void confirma();
    /// Confirms an inner scope without waiting for the server: a failure of what it queued is then the outer scope's.
    /// The outermost scope commits as usual.
    void confirmaComAExterna();

private:
    Banco& m_banco;
    const bool m_externa;
    qint64 m_inicio = 0; ///< Its first statement's place among all those of the connection.
    bool m_aberta = true;
};

/// For the length of a scope, a statement that waits longer than this for a lock fails as `ErroSQL::ocupado`.
/// It holds for the transactions that begin inside the scope.
class LimiteDeEspera {
public:
    LimiteDeEspera(Banco& banco, std::chrono::milliseconds limite);
    ~LimiteDeEspera();
    LimiteDeEspera(const LimiteDeEspera&) = delete;
    LimiteDeEspera& operator=(const LimiteDeEspera&) = delete;

private:
    Banco& m_banco;
    const std::chrono::milliseconds m_anterior;
};
