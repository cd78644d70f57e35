/*
 * Answers HTTP requests over TLS with whatever the `atende` callback returns for them. Each
 * accepted socket keeps its own buffer: `le` adds what has arrived, takes a complete request off
 * the front, attaches the client's certificate and schedules the reply. Both callbacks must be set
 * before the first connection, since calling an empty `std::function` throws.
 */
#include "simulators/tax_authority/ServidorHttps.h"

#include <QSslKey>
#include <QSslSocket>

namespace {

/// Takes one request off the front, once all of it has come.
std::optional<PedidoHttp> extraiPedido(QByteArray& recebido)
{
    // Nothing leaves the buffer until the whole request is there, so a partial one is simply
    // parsed again at the next read. With `fim` at 200 and a Content-Length of 50, the request
    // ends at byte 254.
    const qsizetype fim = recebido.indexOf("\r\n\r\n");
    if (fim < 0)
        return std::nullopt;
    QStringList linhas = QString::fromLatin1(recebido.left(fim)).split("\r\n");
    PedidoHttp pedido{.caminho = linhas.takeFirst().section(u' ', 1, 1)};
    for (const QString& linha : linhas)
        pedido.cabecalhos[linha.section(u':', 0, 0).toLower()] = linha.section(u':', 1).trimmed();
    const qsizetype tamanho = pedido.cabecalhos.value("content-length").toUInt();
    if (recebido.size() < fim + 4 + tamanho)
        return std::nullopt;
    pedido.corpo = recebido.mid(fim + 4, tamanho);
    recebido.remove(0, fim + 4 + tamanho);
    return pedido;
}

// A lost reply still announces the full length of its body but sends none of it, and closing then
// flushes the headers first.
void escreve(QSslSocket* conexao, const RespostaDoServidor& resposta)
{
    const QByteArrayList linhas{"HTTP/1.1 " + QByteArray::number(resposta.status) + " ",
                                "Content-Type: " + resposta.tipo,
                                "Content-Length: " + QByteArray::number(resposta.corpo.size())};
    const QByteArray cabecalho = (linhas + resposta.cabecalhos).join("\r\n") + "\r\n\r\n";
    conexao->write(resposta.perdida ? cabecalho : cabecalho + resposta.corpo);
    if (resposta.perdida)
        conexao->disconnectFromHost();
}

} // namespace

ServidorHttps::ServidorHttps(const Credencial& credencial)
{
    m_tls.setLocalCertificate(QSslCertificate(credencial.certificado.pem()));
    m_tls.setPrivateKey(QSslKey(credencial.chave.pemPrivada(), QSsl::Rsa));
    m_tls.setCaCertificates({});
    // Each service judges the certificate itself, as the archive service needs none.
    m_tls.setPeerVerifyMode(QSslSocket::QueryPeer);
}

void ServidorHttps::incomingConnection(qintptr descritor)
{
    auto* conexao = new QSslSocket(this);
    conexao->setSocketDescriptor(descritor);
    connect(conexao, &QSslSocket::disconnected, conexao, &QObject::deleteLater);
    if (foraDoAr())
        return conexao->abort();
    conexao->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    conexao->setSslConfiguration(m_tls);
    connect(conexao, &QSslSocket::readyRead, conexao,
            [this, conexao, recebido = QByteArray()]() mutable { le(conexao, recebido); });
    conexao->startServerEncryption();
}

void ServidorHttps::le(QSslSocket* conexao, QByteArray& recebido)
{
    // Asked again here because connections stay open: one accepted earlier is cut at its next
    // data.
    if (foraDoAr())
        return conexao->abort();
    recebido += conexao->readAll();
    auto pedido = extraiPedido(recebido);
    if (!pedido)
        return;
    if (const QSslCertificate certificado = conexao->peerCertificate(); !certificado.isNull())
        pedido->cliente = Certificado::deDer(certificado.toDer());
    const RespostaDoServidor resposta = atende(*pedido);
    // With the socket as context, the timer is dropped if the client leaves during the delay, so
    // `conexao` never dangles.
    QTimer::singleShot(resposta.atrasoMs, conexao, [=] { escreve(conexao, resposta); });
}
