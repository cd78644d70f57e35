#pragma once

#include "platform/Certificado.h"

#include <QSslConfiguration>
#include <QTcpServer>

#include <functional>
#include <optional>

class QSslSocket;

struct PedidoHttp {
    QString caminho;
    QMap<QString, QString> cabecalhos; ///< By their names in small letters.
    QByteArray corpo;
    std::optional<Certificado> cliente;
};

struct RespostaDoServidor {
    int status = 200;
    QByteArray tipo = "application/soap+xml; charset=utf-8";
    QByteArray corpo;
    int atrasoMs = 0;
    bool perdida = false;      ///< The connection breaks after the first bytes.
    QByteArrayList cabecalhos; ///< Further ones, as whole lines.
};

/// HTTP/1.1 over TLS, asking for the client's certificate and keeping connections open.
class ServidorHttps : public QTcpServer {
public:
    explicit ServidorHttps(const Credencial& credencial);

    std::function<RespostaDoServidor(const PedidoHttp&)> atende;
    /// While it answers true, every connection is cut before it is read.
    std::function<bool()> foraDoAr;

private:
    void incomingConnection(qintptr descritor) override;
    void le(QSslSocket* conexao, QByteArray& recebido);

    QSslConfiguration m_tls = QSslConfiguration::defaultConfiguration();
};
