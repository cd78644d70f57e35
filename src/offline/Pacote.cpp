/*
 * Moves packages of reference tables from the shared folder to the till. A package goes from the
 * publication folder to the shared `off/`, and from there into the till's own folder, each hop
 * taken only when the stamps in the two `offlib.ini` differ. Stamps are compared for equality and
 * not by date, so an older package put back in the shared folder is installed too. A separate path
 * takes single damaged tables from the package again, without touching the stamp.
 */
#include "offline/Pacote.h"

#include "core/Configuracao.h"
#include "core/IniEmbaralhado.h"
#include "core/Operador.h"
#include "core/PastaCompartilhada.h"
#include "offline/TabelasDoPacote.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

IniEmbaralhado offLib(const QString& pasta)
{
    return {pasta + arquivoDeVersao, "OFF"};
}

QString versaoEm(const QString& pasta)
{
    return offLib(pasta).le(chaveDaVersao).trimmed();
}

bool temVersao(const QString& pasta)
{
    return QFileInfo::exists(pasta + arquivoDeVersao);
}

/// The stamp is read before the package and written after it. Whoever publishes meanwhile, and wherever the power
/// fails, a stamp is never newer than the tables beside it.
void copiaPacote(const QString& origem, const QString& destino,
                 const std::function<void(const QByteArray& pacote, const ConteudoZip& tabelas)>& instala)
{
    const auto chaves = offLib(origem).todos();
    const QByteArray pacote = LeArquivo(origem + arquivoDoPacote);
    // The check runs before `instala` is called, so a damaged package throws while the destination
    // is still untouched.
    instala(pacote, TabelasConferidas(pacote));
    GravaOffLib(destino, chaves);
}

void repassaPacoteRecebido(const QString& origem, const QString& destino)
{
    // Equal stamps also cover the case of both being the same folder. A destination with no stamp
    // of its own receives nothing here.
    if (!temVersao(origem) || !temVersao(destino) || versaoEm(origem) == versaoEm(destino))
        return;
    // The file is passed on as it came; its tables were still checked on the way.
    copiaPacote(origem, destino, [&](const QByteArray& pacote, const ConteudoZip&) {
        GravaArquivo(destino + arquivoDoPacote, pacote, Leitores::SoODono);
    });
}

QString pacoteEm(const QString& compartilhada)
{
    return compartilhada.isEmpty() ? PastaOffLine() : compartilhada + "off/";
}

QString publicacaoEm(const QString& compartilhada)
{
    // The `Dropbox/` folder is used only if it is already there; otherwise publication and pick-up
    // share one folder.
    const QString recebidos = compartilhada + "exportSrv/Dropbox/";
    return !compartilhada.isEmpty() && QFileInfo::exists(recebidos) ? recebidos : pacoteEm(compartilhada);
}

void substituiTabelas(BaseOffLine& base, const ConteudoZip& tabelas)
{
    base.descarrega();
    // The tables are closed before their files are replaced, and open again by themselves on the
    // next use.
    base.FechaTabelasDbf();
    InstalaTabelas(tabelas, base.caminho());
}

} // namespace

QString PastaDePublicacao()
{
    return publicacaoEm(PastaCompartilhadaPresente());
}

QString PastaDoPacote()
{
    return pacoteEm(PastaCompartilhadaPresente());
}

QString LerGravarOffLib(const QString& chave)
{
    return offLib(PastaDePublicacao()).le(chave);
}

QString LerGravarOffLib2(const QString& chave)
{
    return offLib(PastaOffLine()).le(chave);
}

void LerGravarOffLib2(const QString& chave, const QString& valor)
{
    offLib(PastaOffLine()).grava(chave, valor);
}

QString LeVersaoOffLineServidor()
{
    return LerGravarOffLib(chaveDaVersao).trimmed();
}

QString LeVersaoOffLineLocal()
{
    return LerGravarOffLib2(chaveDaVersao).trimmed();
}

QString PublicacaoDoPacoteLocal()
{
    // A stamp "08/01/2027 18:40:12 9c1f" gives "08/01/2027 18:40"; one that does not begin with a
    // date and time gives an empty text.
    static const QRegularExpression momento("^\\d\\d/\\d\\d/\\d{4} \\d\\d:\\d\\d");
    return momento.match(LeVersaoOffLineLocal()).captured();
}

void GravaOffLib(const QString& pasta, const QMap<QString, QString>& chaves)
{
    offLib(pasta).substitui(chaves);
}

ConteudoZip TabelasConferidas(const QByteArray& pacote)
{
    QStringList nomes;
    for (const TabelaDoPacote& tabela : TabelasDoPacote())
        nomes << tabela.nomeDoArquivo();
    const ConteudoZip tabelas = LeZip(pacote, nomes);
    if (tabelas.isEmpty())
        throw Erro("O pacote não contém nenhuma tabela de cadastro.");
    // A package may lack some of the tables. Those are skipped here and, as only what is returned
    // gets installed, the till keeps the files it has for them.
    for (const TabelaDoPacote& tabela : TabelasDoPacote()) {
        if (tabelas.contains(tabela.nomeDoArquivo()))
            FormatoDbf::confere(tabela.nome, tabela.colunas, tabelas[tabela.nomeDoArquivo()]);
    }
    return tabelas;
}

void InstalaTabelas(const ConteudoZip& tabelas, const QString& pasta)
{
    for (auto tabela = tabelas.begin(); tabela != tabelas.end(); ++tabela)
        GravaArquivo(pasta + tabela.key(), tabela.value(), Leitores::SoODono);
}

bool AtualizaArquivosOffLine(BaseOffLine& base)
{
    // One look decides: a folder lost between two would have this till's old package passed on to the others.
    const QString compartilhada = PastaCompartilhadaPresente();
    const QString origem = pacoteEm(compartilhada);
    repassaPacoteRecebido(publicacaoEm(compartilhada), origem);
    // Without a shared folder the source is the till's own `off/`, whose stamp equals itself, so
    // nothing is installed.
    if (!temVersao(origem) || versaoEm(origem) == versaoEm(base.caminho()))
        return false;
    const StatusEmCurso status("Aguarde, atualizando arquivos off-line...");
    copiaPacote(origem, base.caminho(),
                [&](const QByteArray&, const ConteudoZip& tabelas) { substituiTabelas(base, tabelas); });
    return true;
}

void RestauraTabelasDoPacote(BaseOffLine& base)
{
    QStringList suspeitas;
    for (ArquivoDbf* tabela : base.tabelas()) {
        // Only tables that come in the package can be taken from it; a damaged movement table is
        // left as it is.
        const bool deCadastro = std::ranges::count(TabelasDoPacote(), tabela->nome(), &TabelaDoPacote::nome) > 0;
        if (deCadastro && tabela->suspeita())
            suspeitas << tabela->nomeDoArquivo();
    }
    const QString pacote = PastaDoPacote() + arquivoDoPacote;
    if (suspeitas.isEmpty() || !QFileInfo::exists(pacote))
        return;
    ConteudoZip tabelas = TabelasConferidas(LeArquivo(pacote));
    // Sound tables stay out of the set, so they are not replaced by the package's copy. The till's
    // stamp is not rewritten either: if this package is a newer one, `AtualizaArquivosOffLine`
    // still sees a difference and installs it whole.
    tabelas.removeIf([&](ConteudoZip::iterator tabela) { return !suspeitas.contains(tabela.key()); });
    substituiTabelas(base, tabelas);
    if (!tabelas.isEmpty())
        MostraNotificacao("Tabelas off-line restauradas do pacote: " + tabelas.keys().join(", ") + '.');
}
