/*
 * Keeps a single FTP connection for the whole program, set up from the configuration at first use.
 * Transfers run through `tenta`, which turns an `Erro` into false, keeps its message and drops the
 * connection, so that the next operation starts on a new one. Changed server or login keys take
 * effect only once the connection has been dropped.
 */
#include "core/FtpSuporte.h"

#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "platform/Ftp.h"
#include "platform/Texto.h"
#include "platform/Zip.h"

namespace {

std::optional<Ftp> conexao;
QString ultimaFalha;

Ftp& servidor()
{
    if (conexao)
        return *conexao;
    if (!FtpConfigurado())
        throw Erro("Servidor FTP de suporte não configurado.");
    return conexao.emplace(ContaFtp{.servidor = LerConfig("FtpServidor"),
                                    .usuario = LerConfig("FtpUsuario"),
                                    .senha = LerConfig("FtpSenha"),
                                    .tls = !ConfigLigada("FtpSemTls"),
                                    .arquivoCA = LerConfig("FtpArquivoCA")});
}

bool tenta(const std::function<void()>& operacao)
{
    try {
        operacao();
        return true;
    } catch (const Erro& erro) {
        // A later success does not clear this, so the message belongs to the latest failure and is
        // of use only right after a false answer.
        ultimaFalha = erro.mensagem();
        DesconectaFTP();
        return false;
    }
}

QString sobARaiz(const QString& pasta)
{
    return LerConfig("FtpRaiz") + u'/' + pasta + u'/';
}

} // namespace

bool FtpConfigurado()
{
    return !LerConfig("FtpServidor").isEmpty();
}

bool ConectaFTP()
{
    DesconectaFTP();
    return tenta([] { servidor().conecta(); });
}

void DesconectaFTP()
{
    conexao.reset();
}

bool CriaPastaFTP(const QString& pasta)
{
    return tenta([&] { servidor().criaPasta(sobARaiz(pasta)); });
}

bool EnviaArquivosFTP(const QStringList& arquivos, const QString& pasta)
{
    return tenta([&] {
        // The first failure ends the loop, and files already sent stay on the server.
        for (const QString& arquivo : arquivos)
            servidor().envia(sobARaiz(pasta) + QFileInfo(arquivo).fileName(), LeArquivo(arquivo));
    });
}

bool RecebeArquivosFTP(const QStringList& nomes, const QString& pasta)
{
    return tenta([&] {
        // Old copies go before the first download, so that after a failure none of them can pass
        // for a new file. A name with a slash would lead to another folder.
        for (const QString& nome : nomes) {
            if (nome.contains(u'/'))
                throw Erro("Nome de arquivo inválido: " + nome);
            deleteFile2(PastaTemp() + nome);
        }
        for (const QString& nome : nomes)
            GravaArquivo(PastaTemp() + nome, servidor().recebe(sobARaiz(pasta) + nome));
    });
}

QString UltimaFalhaFTP()
{
    return ultimaFalha;
}

QString PastaFTPCliente(const QString& documento)
{
    return "clientes/" + soNumero(documento);
}

bool DescompactaArquivo(const QString& arquivo, const QString& subpasta, const QStringList& somente)
{
    try {
        // Not run through `tenta`: a bad archive leaves the FTP connection and its last failure as
        // they are.
        ExtraiZip(arquivo, PastaTemp() + subpasta, somente);
        return true;
    } catch (const Erro&) {
        return false;
    }
}
