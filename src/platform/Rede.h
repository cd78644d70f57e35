#pragma once

#include "platform/Erro.h"

#include <QByteArray>

#include <chrono>
#include <memory>

enum class FalhaRede {
    Inacessivel,   ///< No connection was made: the server saw nothing.
    TempoEsgotado, ///< Connected, but no whole answer came in time: the server may have acted.
    Interrompida,  ///< The connection broke midway: the server may have acted.
    NaoConfiavel,  ///< The server's certificate is not trusted, or ours is unreadable or was refused.
    Recusada,      ///< The address is not allowed, or the server refused the account or the operation.
    NaoEncontrado, ///< The FTP server has no such file or folder.
};

class ErroRede : public Erro {
public:
    ErroRede(FalhaRede falha, const QString& detalhe);

    FalhaRede falha() const { return m_falha; }

private:
    FalhaRede m_falha;
};

/// How to reach a server. Its certificate and name are always checked.
struct OpcoesRede {
    std::chrono::milliseconds limiteConexao{5'000}; ///< Includes the TLS handshake.
    std::chrono::milliseconds limiteTotal{30'000};  ///< For one whole request.
    QString arquivoCA;                              ///< PEM authorities trusted besides the system's.
    QByteArray certificadoPem;                      ///< Our certificate, followed by its chain; empty for none.
    QByteArray chavePem;
    QString proxy; ///< "host:port"; empty follows the environment.
    QString usuarioProxy;
    QString senhaProxy;
};

/// What `Http` and `Ftp` share: one libcurl handle, whose connections stay open between transfers.
class Transferidor {
public:
    Transferidor(OpcoesRede opcoes, const char* protocolos);

    /// Forgets the last transfer's options and gives the handle, set up for this address.
    void* prepara(const QByteArray& endereco);
    /// Runs the prepared transfer and gives what was received. Throws `ErroRede`.
    QByteArray executa();

private:
    struct Encerra {
        void operator()(void* curl) const;
    };

    void configuraTls();

    OpcoesRede m_opcoes;
    const char* m_protocolos;
    std::unique_ptr<void, Encerra> m_curl;
};

/// Whether a server's name, or the folder of its socket, is this machine's.
bool ServidorDestaMaquina(const QString& servidor);

/// Whether something accepts a TCP connection at "host" or "host:port" (443 when left out).
bool ServidorAtende(const QString& servidor, std::chrono::milliseconds limite);
