/*
 * Connectivity is judged by asking configured hosts in turn, while links are checked before they
 * reach the desktop's browser. A download link comes from a file fetched by FTP, and then takes
 * the same path as any other address.
 */
#include "core/Internet.h"

#include "core/Configuracao.h"
#include "core/FtpSuporte.h"
#include "core/Operador.h"
#include "platform/Ini.h"
#include "platform/Rede.h"

#include <QDesktopServices>

using namespace std::chrono_literals;

bool TemInternet()
{
    try {
        QStringList servidores = LerConfig("InternetServidores").remove(u' ').split(u';', Qt::SkipEmptyParts);
        if (servidores.isEmpty())
            // Some routers block the public name servers, and with the number first each sale behind one would wait.
            servidores = QStringList{"www.gov.br", "1.1.1.1"};
        // The hosts share the two seconds: two get 1000 ms each, three get 666 ms. The search
        // stops at the first that answers.
        const auto limite = 2000ms / servidores.size();
        return std::ranges::any_of(servidores,
                                   [&](const QString& servidor) { return ServidorAtende(servidor, limite); });
    } catch (const Erro&) {
        return false;
    }
}

void AcessarSite(const QString& endereco)
{
    const QString texto = endereco.trimmed();
    if (texto.isEmpty())
        AbortaComMsg("Site não declarado.");
    const QUrl url(texto.contains(u':') ? texto : "https://" + texto);
    if ((url.scheme() != "http" && url.scheme() != "https") || url.host().isEmpty())
        AbortaComMsg("Endereço de site inválido: " + texto);
    if (!QDesktopServices::openUrl(url))
        AbortaComMsg("Não foi possível abrir o navegador.\nAcesse " + url.toString());
}

void AbreLinkDownload(const QString& chave)
{
    const QString semLink = "Link para download não configurado.";
    if (!FtpConfigurado())
        AbortaComMsg(semLink);
    const QString informacoes = "info.ini";
    // Set before connecting, so that the connection is dropped on each way out, including the
    // exceptions thrown below.
    const auto desconecta = qScopeGuard(DesconectaFTP);
    if (!ConectaFTP() || !RecebeArquivosFTP({informacoes}, {}))
        AbortaComMsg("Não foi possível acessar as informações on-line.\nVerifique a conexão com Internet.");
    const QString link = LerGravarIni(PastaTemp() + informacoes, "DOWNLOAD", chave);
    if (link.isEmpty())
        AbortaComMsg(semLink);
    AcessarSite(link);
}
