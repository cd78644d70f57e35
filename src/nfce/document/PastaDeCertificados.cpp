/*
 * Keeps PKCS#12 files and their passwords in one folder and finds certificates there by holder or
 * by thumbprint. Each search goes through `instaladas`, which lists the folder afresh and opens
 * each file with `abre`. `abre` reads the file and its password every time but decrypts only when
 * either has changed.
 */
#include "nfce/document/PastaDeCertificados.h"

#include "nfce/document/Caminhos.h"
#include "nfce/document/Excecoes.h"
#include "platform/Arquivos.h"

#include <QFileInfo>

namespace {

QString arquivoDaSenha(const QString& arquivo)
{
    return arquivo + ".senha";
}

QString senhaGuardada(const QString& arquivo)
{
    if (!QFileInfo::exists(arquivoDaSenha(arquivo)))
        return {};
    // Line breaks are removed so that a password file saved by a text editor still works.
    return QString::fromUtf8(LeArquivo(arquivoDaSenha(arquivo))).remove('\r').remove('\n');
}

QString comparavel(QString nome)
{
    return nome.remove('"').trimmed().toUpper();
}

} // namespace

bool MesmoCertificado(const QString& nome, const QString& outro)
{
    return comparavel(nome) == comparavel(outro);
}

QString PastaDeCertificados::padrao()
{
    return PastaSistema() + "NFC-e/Certificados/";
}

PastaDeCertificados::PastaDeCertificados(const QString& pasta)
    : m_pasta(IncluiBarraFinal(pasta))
{
}

Certificado PastaDeCertificados::instala(const QByteArray& pkcs12, const QString& senha) const
{
    // Opening comes first: a wrong password throws before anything is written.
    const Certificado certificado = Credencial::dePkcs12(pkcs12, senha).certificado;
    // The thumbprint as name makes a second installation overwrite the first, while a renewed
    // certificate gets a file of its own.
    const QString arquivo = m_pasta + certificado.impressaoDigital() + ".pfx";
    // The password is written before the certificate, so a search never meets the new .pfx without
    // its password.
    GravaArquivo(arquivoDaSenha(arquivo), senha.toUtf8(), Leitores::SoODono);
    GravaArquivo(arquivo, pkcs12, Leitores::SoODono);
    return certificado;
}

QStringList PastaDeCertificados::nomes()
{
    std::vector<Credencial> credenciais = instaladas();
    std::ranges::stable_sort(credenciais, std::ranges::greater(),
                             [](const Credencial& credencial) { return credencial.certificado.validoAte(); });
    QStringList nomes;
    for (const Credencial& credencial : credenciais)
        nomes << credencial.certificado.titular();
    // Keeps the first of each name, which after the sort is the one that expires last.
    nomes.removeDuplicates();
    return nomes;
}

std::optional<Credencial> PastaDeCertificados::porNome(const QString& nome)
{
    std::optional<Credencial> melhor;
    for (const Credencial& credencial : instaladas()) {
        // On equal expiry dates the first one listed stays.
        if (MesmoCertificado(credencial.certificado.titular(), nome)
            && (!melhor || credencial.certificado.validoAte() > melhor->certificado.validoAte()))
            melhor = credencial;
    }
    return melhor;
}

std::optional<Credencial> PastaDeCertificados::porImpressaoDigital(const QString& impressao)
{
    for (const Credencial& credencial : instaladas()) {
        // Only the thumbprint asked for is put in upper case and stripped of quotes; the
        // certificate's own is compared as it is.
        if (credencial.certificado.impressaoDigital() == comparavel(impressao))
            return credencial;
    }
    return std::nullopt;
}

const Credencial& PastaDeCertificados::abre(const QString& arquivo, const QString& senha)
{
    const QByteArray conteudo = LeArquivo(arquivo);
    const QString senhaEmUso = senha.isEmpty() ? senhaGuardada(arquivo) : senha;
    auto aberta = m_abertas.find(arquivo);
    if (aberta == m_abertas.end() || aberta->second.conteudo != conteudo || aberta->second.senha != senhaEmUso) {
        // If this throws, the map is left as it was and the next call tries again.
        const Aberta nova{conteudo, senhaEmUso, Credencial::dePkcs12(conteudo, senhaEmUso)};
        aberta = m_abertas.insert_or_assign(arquivo, nova).first;
    }
    // The reference points into the cache: opening the same path after a change replaces what it
    // refers to.
    return aberta->second.credencial;
}

std::vector<Credencial> PastaDeCertificados::instaladas()
{
    std::vector<Credencial> credenciais;
    for (const QString& arquivo : ListaArquivos(m_pasta, "*.pfx") + ListaArquivos(m_pasta, "*.p12")) {
        try {
            credenciais.push_back(abre(arquivo));
        } catch (const Erro& erro) {
            // One file that does not open is logged and passed over, so the others remain usable.
            RegistraSemLancar<EDfeCertStoreException>(arquivo + ": " + erro.mensagem());
        }
    }
    return credenciais;
}
