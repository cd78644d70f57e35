/*
 * Answers tax queries over plain HTTP from a semicolon-separated table. The constructor prepares
 * the folder, `inicia` starts listening, and each connection carries one request: `atende` reads
 * it and applies any failure asked for, while `responde` checks the credentials and searches the
 * table. The table and the failure file are read at each request, so edits take effect without a
 * restart, but the token is read only at construction.
 */
#include "simulators/tax_classification/Provedor.h"

#include "platform/Arquivos.h"
#include "platform/Xml.h"

#include <QFileInfo>
#include <QTcpSocket>
#include <QUuid>

namespace {

// The first two literals are one header line, and its names are the keys used by the searches and
// by `segmento`. Rows that start with ";" have no bar code and are found only by other fields. Two
// rows share the NCM 22030000, so a query by it brings two segments, while the CEST 0302103 finds
// just the can.
const QStringList catalogoInicial{
    "ean;ncm;nomeSegmento;descricaoNcm;icmsSaida;icmsCstSaida;icmsSituacao;codCest;piscofinsCstEntrada;"
    "piscofinsCstSaida;piscofinsNatRec",
    "7899900000011;09012100;CAFE DA CESTA BASICA;Cafe torrado, nao descafeinado;7.00;020;Tributado;;73;06;121",
    "7899900000028;15092000;OLEOS E AZEITES;Azeite de oliva extra virgem;18.00;000;Tributado;;50;01;",
    "7899900000035;22030000;CERVEJA EM GARRAFA;Cervejas de malte;20.00;060;Substituido;0302100;70;04;423",
    ";22030000;CERVEJA EM LATA;Cervejas de malte;20.00;060;Substituido;0302103;70;04;423",
    ";18063210;CHOCOLATES;Chocolate em tabletes, nao recheado;18.00;000;Tributado;;50;01;",
    ";18063210;CHOCOLATES COM ST;Chocolate em tabletes, nao recheado;18.00;060;Substituido;1700300;50;01;",
};

using Tributacao = QMap<QString, QString>;

// Pairs each value with the header's name at the same position, so columns may be reordered
// freely. A short row gets empty values for what it lacks, and values beyond the header are
// ignored.
QList<Tributacao> leCatalogo(const QString& arquivo)
{
    const QStringList linhas = LeLinhas(arquivo);
    const QStringList campos = linhas.value(0).split(u';');
    QList<Tributacao> catalogo;
    for (const QString& linha : linhas.mid(1)) {
        Tributacao& tributacao = catalogo.emplace_back();
        for (int indice = 0; indice < campos.size(); ++indice)
            tributacao[campos[indice]] = linha.section(u';', indice, indice);
    }
    return catalogo;
}

// The content is not escaped, because it is often made of other elements; callers escape plain
// text.
QString elemento(const QString& nome, const QString& conteudo)
{
    return u'<' + nome + u'>' + conteudo + "</" + nome + u'>';
}

// A column that the table lacks comes out as an empty element, as looking up a missing key in a
// const map gives an empty string.
QString segmento(const Tributacao& tributacao)
{
    const auto grupo = [&](const QString& nome, const QStringList& campos) {
        QString conteudo;
        for (const QString& campo : campos)
            conteudo += elemento(campo, EscapaXml(tributacao[campo]));
        return elemento(nome, conteudo);
    };
    return elemento("segmento",
                    grupo("detalhes", {"ncm", "nomeSegmento", "descricaoNcm"})
                        + grupo("saida", {"icmsSaida", "icmsCstSaida", "codCest", "icmsSituacao"})
                        + grupo("federal", {"piscofinsCstEntrada", "piscofinsCstSaida", "piscofinsNatRec"}));
}

QString documento(const QString& conteudo)
{
    return R"(<?xml version="1.0" encoding="UTF-8"?>)" + elemento("consulta", conteudo);
}

QString leSeExiste(const QString& arquivo)
{
    return QFileInfo::exists(arquivo) ? QString(LeArquivo(arquivo)).trimmed() : QString();
}

} // namespace

// `m_token` is read through `m_pasta`, so the folder must stay declared before it; the parameter
// is already moved from by then.
Provedor::Provedor(QString pasta, QString cliente)
    : m_pasta(std::move(pasta))
    , m_cliente(std::move(cliente))
    , m_token(leSeExiste(m_pasta + "token"))
{
    // The token is kept from one start to the next, so clients stay configured. Emptying or
    // deleting the file brings a new one at the next start.
    if (m_token.isEmpty()) {
        m_token = QUuid::createUuid().toString(QUuid::Id128);
        GravaArquivo(m_pasta + "token", m_token.toLatin1() + '\n', Leitores::SoODono);
    }
    // Written only when missing, so that changes made to the table survive.
    if (!QFileInfo::exists(m_pasta + "tributacoes.csv"))
        GravaLinhas(m_pasta + "tributacoes.csv", catalogoInicial);
}

QString Provedor::inicia(quint16 porta)
{
    if (!m_servidor.listen(QHostAddress::LocalHost, porta))
        throw Erro(m_servidor.errorString());
    QObject::connect(&m_servidor, &QTcpServer::newConnection, [this] {
        // One signal may stand for several waiting connections, hence the loop.
        while (QTcpSocket* conexao = m_servidor.nextPendingConnection()) {
            QObject::connect(conexao, &QTcpSocket::readyRead, [this, conexao] { atende(*conexao); });
            QObject::connect(conexao, &QTcpSocket::disconnected, conexao, &QObject::deleteLater);
        }
    });
    return QString("http://127.0.0.1:%1/consulta").arg(m_servidor.serverPort());
}

void Provedor::atende(QTcpSocket& conexao) const
{
    // Peeking leaves the bytes in the socket, so a request that comes in pieces is still whole
    // when the blank line arrives.
    if (!conexao.peek(conexao.bytesAvailable()).contains("\r\n\r\n"))
        return;
    // "GET /consulta?ean=1 HTTP/1.1" splits into the method at 0 and the target at 1.
    const QList<QByteArray> pedido = conexao.readAll().split(' ');
    // This stays the answer when the failure file holds "500", which no branch below replaces, and
    // when an `Erro` is thrown.
    Resposta resposta{500, "Internal Server Error"};
    try {
        const QString falha = leSeExiste(m_pasta + "falha");
        // The request has been consumed and the connection stays open, so the client waits until
        // it gives up.
        if (falha == "silencio")
            return;
        if (falha == "lixo")
            resposta = {200, "<consulta><segmento"};
        else if (pedido.first() != "GET")
            resposta = {405, "Method Not Allowed"};
        else if (falha != "500")
            resposta = responde(QUrlQuery(QUrl::fromEncoded(pedido.value(1))));
    } catch (const Erro& erro) {
        QTextStream(stderr) << erro.mensagem() << '\n';
    }
    // The length must count UTF-8 bytes and not characters: "não" has three characters but takes
    // four bytes.
    const QByteArray corpo = resposta.corpo.toUtf8();
    conexao.write("HTTP/1.1 " + QByteArray::number(resposta.status) + " -\r\nContent-Type: text/xml\r\nContent-Length: "
                  + QByteArray::number(corpo.size()) + "\r\nConnection: close\r\n\r\n" + corpo);
    conexao.disconnectFromHost();
}

Provedor::Resposta Provedor::responde(const QUrlQuery& consulta) const
{
    const auto valor = [&](const QString& nome) { return consulta.queryItemValue(nome, QUrl::FullyDecoded); };
    const auto erro = [](const QString& texto) { return documento(elemento("erro", EscapaXml(texto))); };
    if (valor("idCliente") != m_cliente || valor("token") != m_token)
        return {401, erro("Acesso negado ao cliente " + valor("idCliente") + " com a chave " + valor("token") + u'.')};

    static const QMap<QString, QString> campoDoParametro{
        {"ean", "ean"}, {"ncm", "ncm"}, {"codcest", "codCest"}, {"piscofinsNatRec", "piscofinsNatRec"}};
    // The map goes in the order of its keys: codcest, ean, ncm, piscofinsNatRec. The first one
    // with a value decides alone, so a query with both "ean" and "ncm" searches by bar code and
    // ignores the NCM.
    for (const auto& [parametro, campo] : campoDoParametro.toStdMap()) {
        if (valor(parametro).isEmpty())
            continue;
        QString segmentos;
        for (const Tributacao& tributacao : leCatalogo(m_pasta + "tributacoes.csv")) {
            if (tributacao[campo] == valor(parametro))
                segmentos += segmento(tributacao);
        }
        // Finding nothing is still status 200; only the `erro` element tells it from a result.
        return {200, segmentos.isEmpty() ? erro("Produto não encontrado.") : documento(segmentos)};
    }
    return {400, erro("Informe o que consultar.")};
}
