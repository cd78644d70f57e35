#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Sessao.h"
#include "nfce/Instalacao.h"
#include "offline/Publicacao.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"

namespace {

void certificate(const Argumentos& argumentos)
{
    const QStringList arquivos = argumentos.posicionais();
    const int idDoCsc = argumentos.tem("csc-id") ? argumentos.inteiro("csc-id", 1, 999'999) : 0;
    if (arquivos.size() > 1 || (arquivos.isEmpty() && idDoCsc == 0))
        throw ErroDeUso("Give one PKCS#12 file, --csc-id, or both.");

    Banco& banco = AbreInstalacao();
    const QByteArray pkcs12 = arquivos.isEmpty() ? QByteArray() : LeArquivo(arquivos.first());
    const QString senha = arquivos.isEmpty() ? QString() : PedeSenha("the certificate's password");
    const QString csc = idDoCsc == 0 ? QString() : PedeSenha("the security code");

    Transacao transacao(banco);
    if (idDoCsc != 0)
        GravaCodigoDeSeguranca(banco, CodFilialAtual(), idDoCsc, csc);
    if (!arquivos.isEmpty()) {
        const Certificado certificado = InstalaCertificadoDaLoja(banco, CodFilialAtual(), pkcs12, senha);
        Escreve("Installed " + certificado.titular() + ", valid until " + FormataData(certificado.validoAte().date())
                + u'.');
    }
    transacao.confirma();
    Escreve("Published in " + PublicaPacoteOffLine(banco, CodFilialAtual()));
}

} // namespace

Comando ComandoCertificate()
{
    return {
        .nome = "certificate",
        .resumo = "Installs the store's NFC-e certificate on this machine, and its security code.",
        .sintaxe = "[FILE.pfx]",
        .posicionais = Comando::quaisquer,
        .opcoes = {{"csc-id", "The id of the security code (CSC), which is asked for after the password.", "number"}},
        .executa = certificate};
}
