#pragma once

#include "platform/Rede.h"

struct ContaFtp {
    QString servidor; ///< "host" or "host:port".
    QString usuario;
    QString senha;
    bool tls = true; ///< Explicit TLS for commands and data; a server without it is refused.
    QString arquivoCA;
};

/// An FTP(S) client. Paths start at the account's folder and cannot climb out of it. Failures throw `ErroRede`.
class Ftp {
public:
    explicit Ftp(ContaFtp conta);

    /// Logs in. The other operations do so too when they need to.
    void conecta();
    void criaPasta(const QString& pasta);
    /// Creates the folders on the way when missing.
    void envia(const QString& caminho, QByteArrayView conteudo);
    QByteArray recebe(const QString& caminho);

private:
    void* prepara(const QString& caminho);

    ContaFtp m_conta;
    Transferidor m_transferidor;
};
