/*
 * Installs the store's certificate, its security code, or both, then publishes the package. The
 * arguments are checked first, and the secrets are read before the transaction opens, so it never
 * waits for someone to type.
 */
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
    // 0 stands for "no code asked for"; the range starts at 1, so no given number can be mistaken
    // for it.
    const int idDoCsc = argumentos.tem("csc-id") ? argumentos.inteiro("csc-id", 1, 999'999) : 0;
    if (arquivos.size() > 1 || (arquivos.isEmpty() && idDoCsc == 0))
        throw ErroDeUso("Informe um arquivo .pfx, --csc-id, ou os dois.");

    Banco& banco = AbreInstalacao();
    const QByteArray pkcs12 = arquivos.isEmpty() ? QByteArray() : LeArquivo(arquivos.first());
    const QString senha = arquivos.isEmpty() ? QString() : PedeSenha("Senha do certificado");
    // From standard input the password is the first line and the code the second; with no file,
    // the code is the first.
    const QString csc = idDoCsc == 0 ? QString() : PedeSenha("Código de segurança (CSC)");

    Transacao transacao(banco);
    if (idDoCsc != 0)
        GravaCodigoDeSeguranca(banco, CodFilialAtual(), idDoCsc, csc);
    if (!arquivos.isEmpty()) {
        const Certificado certificado = InstalaCertificadoDaLoja(banco, CodFilialAtual(), pkcs12, senha);
        Escreve("Instalado: " + certificado.titular() + ", válido até " + FormataData(certificado.validoAte().date())
                + u'.');
    }
    transacao.confirma();
    // Published after the commit, so the package is built from settled data.
    Escreve("Publicado em " + PublicaPacoteOffLine(banco, CodFilialAtual()));
}

} // namespace

Comando ComandoCertificate()
{
    return {.nome = "certificate",
            .resumo = "Instala nesta máquina o certificado da loja para a NFC-e, e o código de segurança.",
            .sintaxe = "[ARQUIVO.pfx]",
            .posicionais = Comando::quaisquer,
            .opcoes = {{"csc-id", "O número do código de segurança (CSC), que é pedido depois da senha.", "número"}},
            .executa = certificate};
}
