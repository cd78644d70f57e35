#include "fiscal_devices/paf/Ead.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "platform/ChaveRsa.h"
#include "platform/Digest.h"
#include "platform/Erro.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

/// The EAD record has room for a signature of this size and no other.
constexpr int bitsDaChave = 1024;

ChaveRsa leChave(const QString& arquivo)
{
    if (!QFileInfo::exists(arquivo))
        throw Erro("Arquivo da chave privada para assinatura eletrônica não foi encontrado.");
    try {
        return ChaveRsa::dePemPrivada(LeArquivo(arquivo));
    } catch (const Erro&) {
        throw Erro("Não foi possível ler a chave privada.");
    }
}

} // namespace

void GaranteChaveEAD()
{
    if (!QFileInfo::exists(ArquivoDaChaveEAD()))
        GravaArquivo(ArquivoDaChaveEAD(), ChaveRsa::gera(bitsDaChave).pemPrivada(), Leitores::SoODono);
    GravaArquivo(PastaSistema() + "ead.pub.pem", leChave(ArquivoDaChaveEAD()).pemPublica());
}

QString ArquivoDaChaveEAD()
{
    return PastaSistema() + "ead.pem";
}

bool AplicaRegistroEAD(const QString& arquivo)
{
    const StatusEmCurso status("APLICANDO REGISTRO EAD...");
    try {
        const QString assinatura = AssinaArquivoRSA(ArquivoDaChaveEAD(), arquivo);
        GravaLinhas(arquivo, LeLinhas(arquivo) << "EAD" + assinatura);
        return true;
    } catch (const Erro&) {
        return false;
    }
}

QString AssinaArquivoRSA(const QString& arquivoDaChave, const QString& arquivo)
{
    const ChaveRsa chave = leChave(arquivoDaChave);
    if (!QFileInfo::exists(arquivo))
        throw Erro("Arquivo para ser assinado não foi encontrado.\n'" + arquivo + "'");
    QByteArray texto;
    for (const QString& linha : LeLinhas(arquivo))
        texto += Para1252(linha) + "\r\n";
    return chave.assina(texto, ResumoRsa::Md5).toHex().toUpper();
}

bool PreparaArquivoEAD(const QString& arquivo)
{
    constexpr int linhaCurta = 10;
    try {
        QStringList linhas = LeLinhas(arquivo);
        QStringList mantidas;
        bool noFim = true;
        for (auto linha = linhas.rbegin(); linha != linhas.rend(); ++linha) {
            linha->removeIf([](QChar letra) { return letra < u' '; });
            noFim = noFim && linha->size() <= linhaCurta;
            if (!(noFim && linha->size() < linhaCurta) && !linha->startsWith("EAD"))
                mantidas.prepend(*linha);
        }
        GravaLinhas(arquivo, mantidas);
        return true;
    } catch (const Erro&) {
        return false;
    }
}

QString MD5Arquivo(const QString& arquivo)
{
    try {
        return Md5(LeArquivo(arquivo)).toHex();
    } catch (const Erro&) {
        return Md5({}).toHex();
    }
}
