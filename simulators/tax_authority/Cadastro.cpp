#include "simulators/tax_authority/Cadastro.h"

#include "platform/Arquivos.h"

namespace {

/// What a certificate's holder may be long.
constexpr qsizetype tamanhoDoTitular = 64;

void gravaCredencial(const QString& base, const Credencial& credencial)
{
    GravaArquivo(base + ".key", credencial.chave.pemPrivada(), Leitores::SoODono);
    GravaArquivo(base + ".pem", credencial.certificado.pem());
}

Credencial leCredencial(const QString& base)
{
    return {Certificado::dePem(LeArquivo(base + ".pem")), ChaveRsa::dePemPrivada(LeArquivo(base + ".key"))};
}

QByteArray segredoNovo()
{
    return QUuid::createUuid().toByteArray(QUuid::WithoutBraces).toUpper();
}

void cria(const QString& pasta, const QString& titular)
{
    const QDateTime validade = QDateTime::currentDateTime().addYears(5);
    const Credencial raiz =
        Credencial::emite({.titular = "AC SEFAZ SIMULADA", .autoridade = true, .validoAte = validade});
    gravaCredencial(pasta + "autoridade", raiz);
    gravaCredencial(
        pasta + "servidor",
        Credencial::emite({.titular = "SEFAZ SIMULADA", .enderecos = {"127.0.0.1"}, .validoAte = validade}, &raiz));
    const QByteArray senha = segredoNovo();
    GravaArquivo(pasta + "loja.senha", senha + '\n', Leitores::SoODono);
    GravaArquivo(pasta + "loja.pfx",
                 Credencial::emite({.titular = titular, .validoAte = validade}, &raiz).pkcs12(senha),
                 Leitores::SoODono);
    GravaArquivo(pasta + "csc", segredoNovo() + '\n', Leitores::SoODono);
}

} // namespace

Cadastro Cadastro::abre(const QString& pasta, const QString& nomeDaLoja, const QString& cnpj)
{
    // A till takes its certificate by the holder's name, so the shop's real one must never be mistaken for this.
    const QString titular = ("SIMULADO " + nomeDaLoja).left(tamanhoDoTitular - 1 - cnpj.size()) + u':' + cnpj;
    if (!QFileInfo::exists(pasta + "csc"))
        cria(pasta, titular);
    return {leCredencial(pasta + "autoridade"), leCredencial(pasta + "servidor"), LeArquivo(pasta + "csc").trimmed()};
}

QString Cadastro::cnpjDe(const Certificado& certificado) const
{
    const bool valido =
        certificado.emitidoPor(raiz.certificado) && certificado.validoAte() > QDateTime::currentDateTime();
    return valido ? certificado.titular().section(u':', -1) : QString();
}
