/*
 * Runs libcurl transfers on one handle and turns their failures into `ErroRede`. `prepara` must
 * come before each `executa`: it clears the handle and sets address, protocols, time limits, proxy
 * and TLS, after which the caller may add options of its own. `executa` then collects the answer
 * in memory and, on failure, chooses the kind from libcurl's code, its message and whether a
 * connection had been made.
 */
#include "platform/Rede.h"

#include <curl/curl.h>
#include <openssl/x509.h>

namespace {

// 256 × 1,048,576 = 268,435,456 bytes.
constexpr qsizetype maiorResposta = 256 << 20;

QString descricao(FalhaRede falha)
{
    switch (falha) {
    case FalhaRede::Inacessivel:
        return "Não foi possível conectar ao servidor.";
    case FalhaRede::TempoEsgotado:
        return "O servidor não respondeu a tempo.";
    case FalhaRede::Interrompida:
        return "A comunicação com o servidor foi interrompida.";
    case FalhaRede::NaoConfiavel:
        return "Não foi possível estabelecer uma conexão segura com o servidor.";
    case FalhaRede::Recusada:
        return "A solicitação ao servidor foi recusada.";
    case FalhaRede::NaoEncontrado:
        return "Arquivo não encontrado no servidor.";
    }
    return {};
}

size_t acumula(char* dados, size_t, size_t tamanho, void* destino)
{
    auto& recebido = *static_cast<QByteArray*>(destino);
    // Returning another count than was handed over makes libcurl stop with a write error, which
    // `classifica` reports as `Interrompida`. The size is tested before the block is added, so the
    // total may pass the limit by one block.
    if (recebido.size() > maiorResposta)
        return 0;
    recebido.append(dados, static_cast<qsizetype>(tamanho));
    return tamanho;
}

// libcurl calls this when the connection is ready, TLS included, and just before it sends the
// request. As long as the flag is false, no request has gone out.
int marcaConectado(void* conectado, char*, char*, int, int)
{
    *static_cast<bool*>(conectado) = true;
    return CURL_PREREQFUNC_OK;
}

FalhaRede classifica(CURLcode codigo, const QString& detalhe, bool conectou)
{
    switch (codigo) {
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_CERTPROBLEM:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_USE_SSL_FAILED:
        return FalhaRede::NaoConfiavel;
    case CURLE_UNSUPPORTED_PROTOCOL:
    case CURLE_URL_MALFORMAT:
    case CURLE_LOGIN_DENIED:
    case CURLE_UPLOAD_FAILED:
    case CURLE_QUOTE_ERROR:
        return FalhaRede::Recusada;
    case CURLE_REMOTE_FILE_NOT_FOUND:
    case CURLE_REMOTE_ACCESS_DENIED:
        return FalhaRede::NaoEncontrado;
    case CURLE_OPERATION_TIMEDOUT:
        // A time-out while still connecting counts as unreachable, since the server cannot have
        // acted on a request that was not sent.
        return conectou ? FalhaRede::TempoEsgotado : FalhaRede::Inacessivel;
    default:
        // A server turns our certificate down with a TLS alert, which under TLS 1.3 comes only with the first read.
        const bool alerta = detalhe.contains("alert")
            && (codigo == CURLE_SSL_CONNECT_ERROR || detalhe.contains("certificate") || detalhe.contains("unknown ca"));
        if (alerta)
            return FalhaRede::NaoConfiavel;
        return conectou ? FalhaRede::Interrompida : FalhaRede::Inacessivel;
    }
}

void definePem(CURL* curl, CURLoption opcao, QByteArray& pem)
{
    // With the copy flag libcurl keeps its own bytes, so `pem` has to last only for this call.
    curl_blob bloco{pem.data(), static_cast<size_t>(pem.size()), CURL_BLOB_COPY};
    curl_easy_setopt(curl, opcao, &bloco);
}

} // namespace

ErroRede::ErroRede(FalhaRede falha, const QString& detalhe)
    : Erro(descricao(falha) + u'\n' + detalhe)
    , m_falha(falha)
{
}

void Transferidor::Encerra::operator()(void* curl) const
{
    curl_easy_cleanup(curl);
}

// `protocolos` is kept as a pointer, not copied, so it must outlive the object, as a string
// literal does.
Transferidor::Transferidor(OpcoesRede opcoes, const char* protocolos)
    : m_opcoes(std::move(opcoes))
    , m_protocolos(protocolos)
    , m_curl(curl_easy_init())
{
    if (!m_curl)
        throw Erro("Falha ao iniciar a comunicação de rede.");
}

void* Transferidor::prepara(const QByteArray& endereco)
{
    CURL* curl = m_curl.get();
    // The reset clears the options but keeps open connections, so they can still be reused.
    curl_easy_reset(curl);
    // libcurl copies the strings it is given, which is why the temporary ones passed here and
    // below may vanish after each call.
    curl_easy_setopt(curl, CURLOPT_URL, endereco.constData());
    curl_easy_setopt(curl, CURLOPT_PROTOCOLS_STR, m_protocolos);
    curl_easy_setopt(curl, CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(m_opcoes.limiteConexao.count()));
    curl_easy_setopt(curl, CURLOPT_TIMEOUT_MS, static_cast<long>(m_opcoes.limiteTotal.count()));
    // Otherwise a time-out still waits for a name server that does not answer.
    curl_easy_setopt(curl, CURLOPT_QUICK_EXIT, 1L);
    if (!m_opcoes.proxy.isEmpty())
        curl_easy_setopt(curl, CURLOPT_PROXY, qUtf8Printable(m_opcoes.proxy));
    if (!m_opcoes.usuarioProxy.isEmpty()) {
        curl_easy_setopt(curl, CURLOPT_PROXYUSERNAME, qUtf8Printable(m_opcoes.usuarioProxy));
        curl_easy_setopt(curl, CURLOPT_PROXYPASSWORD, qUtf8Printable(m_opcoes.senhaProxy));
    }
    configuraTls();
    return curl;
}

void Transferidor::configuraTls()
{
    CURL* curl = m_curl.get();
    // The system's authorities are looked up one by one in their folder: reading the whole bundle costs every
    // new connection a tenth of a second.
    curl_easy_setopt(curl, CURLOPT_CAPATH, X509_get_default_cert_dir());
    // Null takes away libcurl's default bundle, leaving the folder above as the source of
    // authorities.
    curl_easy_setopt(curl, CURLOPT_CAINFO, m_opcoes.arquivoCA.isEmpty() ? nullptr : qUtf8Printable(m_opcoes.arquivoCA));
    if (!m_opcoes.certificadoPem.isEmpty()) {
        definePem(curl, CURLOPT_SSLCERT_BLOB, m_opcoes.certificadoPem);
        definePem(curl, CURLOPT_SSLKEY_BLOB, m_opcoes.chavePem);
    }
}

QByteArray Transferidor::executa()
{
    CURL* curl = m_curl.get();
    QByteArray recebido;
    char motivo[CURL_ERROR_SIZE] = {};
    bool conectou = false;
    // These options point at local variables, so they hold for this transfer only; `prepara`
    // clears them before the next.
    curl_easy_setopt(curl, CURLOPT_WRITEFUNCTION, acumula);
    curl_easy_setopt(curl, CURLOPT_WRITEDATA, &recebido);
    curl_easy_setopt(curl, CURLOPT_PREREQFUNCTION, marcaConectado);
    curl_easy_setopt(curl, CURLOPT_PREREQDATA, &conectou);
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, motivo);
    const CURLcode codigo = curl_easy_perform(curl);
    // `motivo` ends with this function, but libcurl could still write to it later, for instance
    // while closing the handle.
    curl_easy_setopt(curl, CURLOPT_ERRORBUFFER, nullptr);
    if (codigo == CURLE_OK)
        return recebido;
    // The buffer stays empty when libcurl has nothing to add, and then the general text for the
    // code serves.
    const QString detalhe = QString::fromUtf8(*motivo ? motivo : curl_easy_strerror(codigo));
    throw ErroRede(classifica(codigo, detalhe, conectou), detalhe);
}

bool ServidorDestaMaquina(const QString& servidor)
{
    return servidor.startsWith('/') || QStringList{"", "localhost", "127.0.0.1", "::1"}.contains(servidor);
}

bool ServidorAtende(const QString& servidor, std::chrono::milliseconds limite)
{
    Transferidor transferidor({.limiteConexao = limite, .limiteTotal = limite}, "http");
    CURL* curl = transferidor.prepara("http://" + servidor.toUtf8() + (servidor.contains(u':') ? "" : ":443"));
    // Stops once connected, so no HTTP request is sent.
    curl_easy_setopt(curl, CURLOPT_CONNECT_ONLY, 1L);
    // Calling libcurl directly, rather than `executa`, turns a failure into false instead of an
    // exception.
    return curl_easy_perform(curl) == CURLE_OK;
}
