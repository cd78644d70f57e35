/*
 * Makes HTTP requests with libcurl and returns the status, the body and the final address. `get`,
 * `post` and `submete` prepare the one `Transferidor`, set what is particular to them and meet in
 * `executa`, which adds headers and cookies and runs the transfer. Redirects are turned on here
 * for `get` and `submete`, not for `post`.
 */
#include "platform/Http.h"

#include <QUrl>

#include <curl/curl.h>

namespace {

void segueRedirecionamentos(CURL* curl, const QString& endereco)
{
    curl_easy_setopt(curl, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(curl, CURLOPT_MAXREDIRS, 5L);
    // Keeps a request that began over TLS from being redirected to plain `http:`.
    if (endereco.startsWith("https:", Qt::CaseInsensitive))
        curl_easy_setopt(curl, CURLOPT_REDIR_PROTOCOLS_STR, "https");
}

} // namespace

Http::Http(OpcoesRede opcoes)
    : m_transferidor(std::move(opcoes), "http,https")
{
}

RespostaHttp Http::get(const QString& endereco, const QStringList& cabecalhos)
{
    CURL* curl = m_transferidor.prepara(endereco.toUtf8());
    segueRedirecionamentos(curl, endereco);
    return executa(curl, cabecalhos);
}

RespostaHttp Http::post(const QString& endereco, const QByteArray& corpo, const QStringList& cabecalhos)
{
    CURL* curl = m_transferidor.prepara(endereco.toUtf8());
    curl_easy_setopt(curl, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(corpo.size()));
    // libcurl keeps this pointer without copying, so `corpo` must live until `executa` returns.
    // The size is set apart because the body may hold zero bytes.
    curl_easy_setopt(curl, CURLOPT_POSTFIELDS, corpo.constData());
    // An empty `Expect:` stops libcurl from announcing a large body and waiting for the server's
    // go-ahead.
    return executa(curl, cabecalhos + QStringList{"Expect:"});
}

RespostaHttp Http::submete(const QString& endereco, const QMap<QString, QString>& campos)
{
    QByteArrayList pares;
    // Encoding before the join keeps `&` and `=` inside a value as data: "x&y" in field `a` gives
    // `a=x%26y`.
    for (const auto& [nome, valor] : campos.asKeyValueRange())
        pares << QUrl::toPercentEncoding(nome) + '=' + QUrl::toPercentEncoding(valor);
    CURL* curl = m_transferidor.prepara(endereco.toUtf8());
    // The joined text is a temporary, so libcurl must take its own copy, unlike in `post`.
    curl_easy_setopt(curl, CURLOPT_COPYPOSTFIELDS, pares.join('&').constData());
    segueRedirecionamentos(curl, endereco);
    return executa(curl, {"Expect:"});
}

RespostaHttp Http::executa(void* curl, const QStringList& cabecalhos)
{
    curl_slist* lista = nullptr;
    // libcurl uses the list without copying it, so it is freed only when this function ends, by
    // return or by throw. The capture is by reference because appending sets `lista` later.
    const auto libera = qScopeGuard([&] { curl_slist_free_all(lista); });
    for (const QString& cabecalho : cabecalhos) {
        // A line break inside a header would start another one.
        if (cabecalho.contains(u'\r') || cabecalho.contains(u'\n'))
            throw ErroRede(FalhaRede::Recusada, "Cabeçalho HTTP inválido.");
        lista = curl_slist_append(lista, qUtf8Printable(cabecalho));
    }
    curl_easy_setopt(curl, CURLOPT_HTTPHEADER, lista);
    // Servers that ask for the client's certificate by renegotiation cannot do so over HTTP/2.
    curl_easy_setopt(curl, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    // An empty cookie turns the cookies on. An empty CURLOPT_COOKIEFILE would too, but leaks a little at each request.
    if (m_comCookies)
        curl_easy_setopt(curl, CURLOPT_COOKIELIST, "");

    QByteArray corpo = m_transferidor.executa();
    long status = 0;
    curl_easy_getinfo(curl, CURLINFO_RESPONSE_CODE, &status);
    const char* endereco = nullptr;
    // After redirects this is the last address reached. The text belongs to the curl handle, so
    // the answer takes a copy.
    curl_easy_getinfo(curl, CURLINFO_EFFECTIVE_URL, &endereco);
    return {.status = static_cast<int>(status), .corpo = std::move(corpo), .endereco = QString::fromUtf8(endereco)};
}
