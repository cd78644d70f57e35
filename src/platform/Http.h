#pragma once

#include "platform/Rede.h"

#include <QMap>
#include <QStringList>

struct RespostaHttp {
    int status;
    QByteArray corpo;
    QString endereco; ///< Where the answer came from, after any redirection.

    bool sucesso() const { return status >= 200 && status < 300; }
};

/// An HTTP(S) client. Keep it between requests: it reuses its connections, which spares a TLS handshake each time.
/// Any status is an answer; no answer throws `ErroRede`. Headers are whole lines, such as "Content-Type: text/xml".
class Http {
public:
    explicit Http(OpcoesRede opcoes = {});

    /// Follows redirections, but never from HTTPS to HTTP.
    RespostaHttp get(const QString& endereco, const QStringList& cabecalhos = {});
    RespostaHttp post(const QString& endereco, const QByteArray& corpo, const QStringList& cabecalhos = {});
    /// Posts the fields as a browser submits a form, and follows redirections as `get` does.
    RespostaHttp submete(const QString& endereco, const QMap<QString, QString>& campos);

    /// From now on keeps the cookies that servers set, in memory and for this client alone.
    void guardaCookies() { m_comCookies = true; }

private:
    RespostaHttp executa(void* curl, const QStringList& cabecalhos);

    Transferidor m_transferidor;
    bool m_comCookies = false;
};
