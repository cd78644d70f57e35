/*
 * Runs FTP transfers with libcurl through one `Transferidor` that the object keeps. The operations
 * first call `prepara`, which sets the address, account, TLS and time limits, then add their own
 * options and run the transfer. Paths are checked and encoded on their way into the address.
 */
#include "platform/Ftp.h"

#include <curl/curl.h>

using namespace std::chrono_literals;

namespace {

QByteArray caminhoNoEndereco(const QString& caminho)
{
    QByteArray codificado;
    for (const QString& parte : caminho.split(u'/', Qt::SkipEmptyParts)) {
        // A ".." step could climb out of the account's folder, and a server may take a backslash
        // for a separator.
        if (parte == ".." || parte.contains(u'\\'))
            throw ErroRede(FalhaRede::Recusada, "Caminho inválido: " + caminho);
        codificado += '/' + QUrl::toPercentEncoding(parte);
    }
    // The last slash must survive the split, because libcurl takes an address that ends in one for
    // a folder.
    return caminho.endsWith(u'/') ? codificado + '/' : codificado;
}

size_t fornece(char* destino, size_t, size_t capacidade, void* origem)
{
    // The view shrinks by what each call hands over, so once it is empty the result is 0,
    // libcurl's sign for the end of the data.
    auto& restante = *static_cast<QByteArrayView*>(origem);
    const qsizetype tamanho = std::min(restante.size(), static_cast<qsizetype>(capacidade));
    std::copy_n(restante.data(), tamanho, destino);
    restante = restante.sliced(tamanho);
    return tamanho;
}

} // namespace

Ftp::Ftp(ContaFtp conta)
    : m_conta(std::move(conta))
    , m_transferidor({.limiteTotal = 10min, .arquivoCA = m_conta.arquivoCA}, "ftp")
{
}

void* Ftp::prepara(const QString& caminho)
{
    CURL* curl = m_transferidor.prepara("ftp://" + m_conta.servidor.toUtf8() + caminhoNoEndereco(caminho));
    if (!m_conta.usuario.isEmpty()) {
        // libcurl copies these strings, so the temporaries may go at the end of the line.
        curl_easy_setopt(curl, CURLOPT_USERNAME, qUtf8Printable(m_conta.usuario));
        curl_easy_setopt(curl, CURLOPT_PASSWORD, qUtf8Printable(m_conta.senha));
    }
    curl_easy_setopt(curl, CURLOPT_USE_SSL, static_cast<long>(m_conta.tls ? CURLUSESSL_ALL : CURLUSESSL_NONE));
    curl_easy_setopt(curl, CURLOPT_SERVER_RESPONSE_TIMEOUT, 20L);
    // Less than one byte a second for 20 seconds ends the transfer, so a stalled one does not last
    // the full ten minutes.
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(curl, CURLOPT_LOW_SPEED_TIME, 20L);
    return curl;
}

void Ftp::conecta()
{
    // An empty path becomes "/", the folder where the login lands, so there is nothing to create.
    criaPasta({});
}

void Ftp::criaPasta(const QString& pasta)
{
    CURL* curl = prepara(pasta + u'/');
    // Without a body libcurl only logs in and enters the folder, creating missing steps. RETRY
    // enters again if creation fails, as when another client has just made the folder.
    curl_easy_setopt(curl, CURLOPT_NOBODY, 1L);
    curl_easy_setopt(curl, CURLOPT_FTP_CREATE_MISSING_DIRS, static_cast<long>(CURLFTP_CREATE_DIR_RETRY));
    m_transferidor.executa();
}

void Ftp::envia(const QString& caminho, QByteArrayView conteudo)
{
    CURL* curl = prepara(caminho);
    curl_easy_setopt(curl, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(curl, CURLOPT_FTP_CREATE_MISSING_DIRS, static_cast<long>(CURLFTP_CREATE_DIR_RETRY));
    curl_easy_setopt(curl, CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(conteudo.size()));
    curl_easy_setopt(curl, CURLOPT_READFUNCTION, fornece);
    curl_easy_setopt(curl, CURLOPT_READDATA, &conteudo);
    m_transferidor.executa();
}

QByteArray Ftp::recebe(const QString& caminho)
{
    prepara(caminho);
    return m_transferidor.executa();
}
