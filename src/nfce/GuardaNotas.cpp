/*
 * Posts a note's XML to the archive server named in the configuration, and warns the operator when
 * settings are lacking. Both public functions consult the same list of missing settings, so an
 * upload is refused for just the reasons the warning names.
 */
#include "nfce/GuardaNotas.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/RespostaAguardada.h"
#include "nfce/TextosNFCe.h"
#include "nfce/document/IDfeUtilitarios.h"

using namespace std::chrono_literals;

namespace {

QUrl enderecoDoServidor()
{
    return QUrl(LerConfig("GuardaNotasServidor").trimmed());
}

QStringList configuracoesQueFaltam()
{
    QStringList faltam;
    // An empty setting has no scheme, so it is listed here as well.
    if (enderecoDoServidor().scheme() != "https")
        faltam << "GuardaNotasServidor, que começa por https://";
    if (LerConfig("GuardaNotasToken").trimmed().isEmpty())
        faltam << "GuardaNotasToken";
    if (!tConfig::GuardaNotasConfigurada())
        faltam << "EmailGuardaNotas e SenhaGuardaNotas";
    return faltam;
}

} // namespace

void AvisaGuardaNotasIncompleta()
{
    const bool emUso = tConfig::GuardaNotasNFCe() || tConfig::GuardaNotasNFe() || tConfig::GuardaNotasCompras();
    // Stays silent unless at least one of the three kinds of archiving is switched on.
    if (const QStringList faltam = configuracoesQueFaltam(); emUso && !faltam.isEmpty())
        MsgAtencao("As notas não estão sendo enviadas à Guarda de Notas.\nCorrija em config.ini: " + faltam.join(", ")
                   + '.');
}

QString EnviaGuardaNotas(const QString& arquivo)
{
    if (!configuracoesQueFaltam().isEmpty())
        return "Ambiente da Guarda de Notas NÃO CONFIGURADO";
    if (!QFileInfo(arquivo).isFile())
        return "Arquivo não encontrado ao enviar para o ambiente de Guarda de Notas.";

    const QString conta = (tConfig::EmailGuardaNotas() + u':' + tConfig::SenhaGuardaNotas()).toLower();
    const QString endereco = enderecoDoServidor().resolved(QUrl("/api/invoices")).toString();
    const QByteArray nota = IDfeUtilitarios::ReadTextFile(arquivo).remove(u'\r').remove(u'\n').toUtf8();
    // simplified() turns line breaks inside the token into spaces, which keeps the header on one
    // line.
    const QStringList cabecalhos{"Content-Type: application/xml; charset=UTF-8",
                                 "Authorization: Basic " + conta.toUtf8().toBase64(),
                                 "X-Api-Token: " + LerConfig("GuardaNotasToken").simplified()};
    Http http({.limiteTotal = 5s, .arquivoCA = LerConfig("NFCeArquivoCA")});
    const RespostaHttp resposta = RespostaAguardada([&] { return http.post(endereco, nota, cabecalhos); });
    // Extracted before the status is tested, because the error text quotes it too.
    const QString mensagem = ExtraiTag(DecodificaTexto(resposta.corpo), "<message", "</message");
    if (!resposta.sucesso())
        throw Erro(QString("A Guarda de Notas não recebeu o XML (HTTP %1). %2").arg(resposta.status).arg(mensagem));
    return mensagem;
}
