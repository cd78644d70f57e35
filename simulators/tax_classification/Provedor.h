#pragma once

#include <QTcpServer>
#include <QUrlQuery>

/// Stands in for a tax-classification provider, over HTTP on loopback. Its folder holds:
///
///   token            what clients must send; made at the first start
///   tributacoes.csv  what it knows, read again at each query
///   falha            while this holds "500", "lixo" or "silencio", it fails that way
class Provedor {
public:
    Provedor(QString pasta, QString cliente);

    /// Answers its address. Port 0 is a free one.
    QString inicia(quint16 porta);

private:
    struct Resposta {
        int status;
        QString corpo;
    };

    void atende(QTcpSocket& conexao) const;
    Resposta responde(const QUrlQuery& consulta) const;

    const QString m_pasta;
    const QString m_cliente;
    QString m_token;
    QTcpServer m_servidor;
};
