/*
 * Signs XML, posts SOAP envelopes and downloads files, opening the certificate and the TLS
 * connection on first need and keeping them for later calls. Each is stored beside a copy of the
 * settings it came from, and a difference from the current settings renews it on the next use.
 * Sending asks for the connection, which asks for an unexpired credential, which loads the
 * certificate if needed. A change of certificate drops the connection, since that one identifies
 * the shop by the old certificate.
 */
#include "nfce/document/IDfeServidor.h"

#include "core/RespostaAguardada.h"
#include "nfce/document/TextosXml.h"
#include "platform/Arquivos.h"
#include "platform/AssinaturaXml.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

void exigeHttps(const QString& url)
{
    if (!url.startsWith("https://", Qt::CaseInsensitive))
        throw ErroRede(FalhaRede::Recusada, "O endereço deve começar com https:// (" + url + ").");
}

/// States name the result element in different ways, and a reply that holds a status must never be thrown away.
bool trazResultado(NoXml corpo, const QString& resultTag, const QString& targetNamespace)
{
    const NoXml resultado = corpo.filho(nullptr);
    // One of three signs is enough: a cStat, the expected tag, or a child in the service's
    // namespace.
    return corpo.busca("cStat") || corpo.busca(resultTag.toUtf8())
        || (resultado && resultado.espacoDeNomes() == targetNamespace);
}

void confereResposta(int status, const QString& resposta, const QString& resultTag, const QString& targetNamespace)
{
    const auto documento = DocumentoXml::tenta(resposta.trimmed());
    const NoXml corpo = documento ? documento->raiz().filho("Body") : NoXml();
    // A fault is looked for first, then a result, and only then the status, so a reply with a
    // result is accepted even under HTTP 500.
    if (const NoXml falha = corpo.filho("Fault")) {
        // SOAP 1.2 puts the cause in Reason and SOAP 1.1 in faultstring, so the sum holds
        // whichever is present.
        const QString motivo = falha.valor("Reason") + falha.valor("faultstring");
        throw ErroRespostaSoap("O servidor da SEFAZ recusou a requisição: " + motivo.simplified().left(300));
    }
    if (documento && trazResultado(corpo ? corpo : documento->raiz(), resultTag, targetNamespace))
        return;
    if (status == 403)
        throw ErroRede(FalhaRede::NaoConfiavel, "O servidor da SEFAZ não aceitou o certificado da loja (HTTP 403).");
    throw ErroRespostaSoap(QString("O servidor da SEFAZ enviou uma resposta ilegível (HTTP %1).").arg(status));
}

} // namespace

IDfeServidor::IDfeServidor(const QString& pastaDeCertificados)
    : m_certificados(pastaDeCertificados)
{
}

void IDfeServidor::PrepareCertificate()
{
    if (CertificateSettings.Kind == ckSmartCard) {
        throw Erro("Certificados A3 (cartão ou token) não são aceitos neste sistema. "
                   "Instale um certificado A1 (arquivo .pfx).");
    }
    // Found before anything is replaced: if this throws, the previous credential and connection
    // stay.
    const Credencial atual = localizaCredencial();
    if (m_credencial && m_credencial->certificado.nativo() != atual.certificado.nativo())
        m_conexao.reset();
    m_credencial = atual;
    m_origemDaCredencial = CertificateSettings;
}

QStringList IDfeServidor::ListCertificates()
{
    return m_certificados.nomes();
}

QDateTime IDfeServidor::CertificateExpiry()
{
    return credencial().certificado.validoAte();
}

QString IDfeServidor::GetCertificateHash()
{
    return credencial().certificado.impressaoDigital();
}

void IDfeServidor::SetCertificateHash(const QString& hash)
{
    m_hash = hash;
    // The hash is not part of CertificateSettings, so credencial() would not notice the change;
    // dropping the credential forces a reload. The connection goes too, because PrepareCertificate
    // then has no old certificate to compare with the new one.
    m_credencial.reset();
    m_conexao.reset();
}

QString IDfeServidor::SignXml(const QString& xml, const QString& id)
{
    return AssinaXml(xml, SignatureSettings.SignedElement, id, credencialEmVigor());
}

QString IDfeServidor::SendSoap(const QString& url, const QString& envelope, const QString& soapAction,
                               const QString& resultTag, const QString& targetNamespace)
{
    exigeHttps(url);
    const QString& tipo = HttpSettings.ContentType;
    // The action follows as one more parameter of the type, so a semicolon is added only when the
    // configured type does not end in one.
    const QString cabecalho =
        "Content-Type: " + tipo + (tipo.endsWith(';') ? "" : ";") + "action=\"" + soapAction + '"';
    Http& http = conexao();
    const RespostaHttp resposta = RespostaAguardada([&] { return http.post(url, envelope.toUtf8(), {cabecalho}); });
    const QString texto = DecodificaTexto(resposta.corpo);
    confereResposta(resposta.status, texto, resultTag, targetNamespace);
    return texto;
}

void IDfeServidor::DownloadFile(const QString& url, const QString& destino)
{
    exigeHttps(url);
    // A connection of its own, without the shop's certificate; the one kept for the authority is
    // not disturbed.
    Http http(opcoesDeRede());
    const RespostaHttp resposta = RespostaAguardada([&] { return http.get(url); });
    // Tested before writing, so an error page does not replace the destination.
    if (!resposta.sucesso())
        throw Erro(QString("Não foi possível baixar %1 (HTTP %2).").arg(url, QString::number(resposta.status)));
    GravaArquivo(destino, resposta.corpo);
}

Credencial IDfeServidor::localizaCredencial()
{
    // A path wins over both the hash and the name, and the listener is not called for it.
    if (!CertificateSettings.Path.isEmpty())
        return m_certificados.abre(CertificateSettings.Path, CertificateSettings.Password);

    const QString procurado = m_hash.isEmpty() ? CertificateSettings.Name : m_hash;
    // The listener receives a copy, so what it writes there does not change the search.
    if (QString nome = CertificateSettings.Name; OnCheckCertificate)
        OnCheckCertificate(nome);
    if (procurado.trimmed().isEmpty())
        throw Erro("Nenhum certificado digital foi configurado.");
    const auto achada =
        m_hash.isEmpty() ? m_certificados.porNome(procurado) : m_certificados.porImpressaoDigital(m_hash);
    if (!achada)
        throw Erro(QString("O certificado digital \"%1\" não está instalado neste computador.").arg(procurado));
    return *achada;
}

const Credencial& IDfeServidor::credencial()
{
    if (!m_credencial || m_origemDaCredencial != CertificateSettings)
        PrepareCertificate();
    return *m_credencial;
}

const Credencial& IDfeServidor::credencialEmVigor()
{
    const Certificado& certificado = credencial().certificado;
    // Tested on each use, since a certificate held between sales can expire meanwhile.
    if (certificado.validoAte() < Agora()) {
        throw Erro(QString("O certificado digital \"%1\" venceu em %2. Instale um certificado válido.")
                       .arg(certificado.titular(), FormataDataHora(certificado.validoAte())));
    }
    return *m_credencial;
}

OpcoesRede IDfeServidor::opcoesDeRede() const
{
    OpcoesRede opcoes{.arquivoCA = HttpSettings.CaFile,
                      .proxy = HttpSettings.Proxy,
                      .usuarioProxy = HttpSettings.User,
                      .senhaProxy = HttpSettings.Password};
    if (HttpSettings.TimeOut > 0) {
        opcoes.limiteTotal = std::chrono::milliseconds(HttpSettings.TimeOut);
        // Connecting may not take longer than the whole request: a TimeOut of 5000 keeps both
        // limits within 5 seconds.
        opcoes.limiteConexao = std::min(opcoes.limiteConexao, opcoes.limiteTotal);
    }
    return opcoes;
}

Http& IDfeServidor::conexao()
{
    // Must come before the test of m_conexao: loading a different certificate here resets the
    // connection, which is then rebuilt with the new one.
    const Credencial& loja = credencialEmVigor();
    if (!m_conexao || m_origemDaConexao != HttpSettings) {
        OpcoesRede opcoes = opcoesDeRede();
        opcoes.certificadoPem = loja.cadeiaPem();
        opcoes.chavePem = loja.chave.pemPrivada();
        m_conexao.emplace(opcoes);
        m_origemDaConexao = HttpSettings;
    }
    return *m_conexao;
}
