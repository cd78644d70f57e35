#pragma once

#include "platform/Erro.h"
#include "platform/Resultado.h"
#include "platform/Sql.h"

#include <functional>
#include <memory>

struct pg_conn;

/// The server refused a statement. The statement, without its values, is also written to `sql.err`.
class ErroSQL : public Erro {
public:
    ErroSQL(const QString& motivo, const QString& instrucao, QString estado);

    /// The server's own words, without the statement.
    const QString& motivo() const { return m_motivo; }
    /// The five-character SQLSTATE.
    const QString& estado() const { return m_estado; }
    /// A deadlock with another till: the same transaction may well succeed when run again.
    bool conflito() const { return m_estado == "40P01" || m_estado == "40001"; }

private:
    QString m_motivo;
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
    void fecha() { m_conexao.reset(); }
    bool conectado() const { return m_conexao != nullptr; }
    bool emTransacao() const { return m_nivel > 0; }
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

    /// Several statements of our own, without parameters, such as a schema file.
    void executaRoteiro(const QString& roteiro);

    /// Told of each statement before it is sent, transaction control included.
    std::function<void(const QString& instrucao)> aoExecutar;

private:
    friend class Transacao;
    struct Encerra {
        void operator()(pg_conn* conexao) const;
    };

    Resultado executa(const QString& instrucao, const std::function<int()>& envia);
    void aguardaResposta();
    bool servidorResponde() const;
    [[noreturn]] void perdeConexao(const QString& detalhe);

    EnderecoBanco m_endereco;
    std::unique_ptr<pg_conn, Encerra> m_conexao;
    int m_nivel = 0;
};

/// A transaction for the length of a scope; leaving the scope without `confirma` undoes its work.
/// Scopes nest: only the outermost commits, and an inner one that fails leaves the outer one usable.
class Transacao {
public:
    explicit Transacao(Banco& banco);
    ~Transacao();
    Transacao(const Transacao&) = delete;
    Transacao& operator=(const Transacao&) = delete;

    void confirma();

private:
    Banco& m_banco;
    const bool m_externa;
    bool m_aberta = true;
};
