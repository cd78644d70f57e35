/*
 * Holds the settings side of the component: checked setters, the folders and templates of the
 * chosen manual version, the address files and their refresh, and the helpers that check
 * parameters. Folder settings are kept as given and resolved on use, except the error log folder,
 * which is resolved and created when set. The state and the manual version together decide which
 * templates are found. Access to the server goes through servidor(), which first copies the
 * current properties into it.
 */
#include "nfce/componente/TDfeNFCe.h"

#include "nfce/document/Codigos.h"
#include "nfce/document/Excecoes.h"
#include "platform/Zip.h"

namespace {

constexpr int horasEntreAtualizacoes = 4;
const QString portalDeProducao = "https://www.nfe.fazenda.gov.br/portal/webServices.aspx";
const QString portalDeHomologacao = "https://hom.nfe.fazenda.gov.br/portal/webServices.aspx";

// The slash is added here as well because ResolveCaminhoCompleto adds one only to a folder that
// exists.
QString pastaAbsoluta(const QString& pasta, const QString& padrao)
{
    return IncluiBarraFinal(ResolveCaminhoCompleto(pasta.isEmpty() ? padrao : pasta));
}

// An invalid time, such as that of a missing file, is not recent and so leads to a download. The
// limit is 4 * 3600 = 14400 seconds: 14399 is still recent, 14400 is not.
bool recente(const QDateTime& momento)
{
    return momento.isValid() && momento.secsTo(QDateTime::currentDateTime()) < horasEntreAtualizacoes * 3600;
}

/// The address file inside a published zip, which must name its environment's portal.
QByteArray baixaServidores(IDfeServidor& servidor, const QString& url, const QString& portal)
{
    // Both environments use this one temporary name, which works because each zip is read before
    // the next download starts.
    const QString zip = PastaTemp() + "nfceServidores.zip";
    servidor.DownloadFile(url, zip);
    for (const QByteArray& arquivo : LeZip(LeArquivo(zip))) {
        // Tells the two environments apart, so a test file published under the production name is
        // refused and cannot replace the production addresses.
        if (arquivo.contains("endereco=" + portal.toLatin1()))
            return arquivo;
    }
    throw Erro("O arquivo de servidores baixado de " + url + " não é válido.");
}

} // namespace

TDfeNFCe::TDfeNFCe()
{
    // Both handlers capture this, so the object must stay where it was built; the class forbids
    // copying.
    NomeCertificado.OnTextoAlterado = [this](const QString& nome) {
        if (!nome.isEmpty())
            PrepararCertificado();
    };
    m_utilitarios.OnLog = [this](const QString& tipo, const QString& id, const QString& arquivo) {
        // Looked up at each event, so OnLog may be set or replaced after construction.
        if (OnLog)
            OnLog(tipo, id, arquivo);
    };
}

void TDfeNFCe::SetUF(const QString& sigla)
{
    // A bad code throws before m_uf changes, so the former state remains. "sp" is kept as "SP",
    // which matters because m_uf also names the template folder.
    if (CodigoUF(sigla.toUpper()).isEmpty())
        falha<EDfeNFCeCheckParamsException>(QString("a sigla da UF %1, é inválida.").arg(sigla));
    m_uf = sigla.toUpper();
}

void TDfeNFCe::SetVersaoManual(TVersaoManual versao)
{
    // PastaVersao uses the version as an index into its list of four folders, so a value outside
    // this range must not be stored.
    if (versao < vm50 || versao > vm60)
        falha<EDfeNFCeVersaoManualException>("O componente NFCe só aceita VersaoManual = vm50, vm50a, vm50b ou vm60");
    m_versao = versao;
}

void TDfeNFCe::SetDiretorioLogErro(const QString& pasta)
{
    m_logErro = pastaAbsoluta(pasta, "LogErro/");
    CriaPasta(m_logErro);
}

QString TDfeNFCe::PastaVersao(const QString& caminho) const
{
    // The order must match the TVersaoManual values, counted from 0. A version already in the path
    // is cut off with all that follows it: with vm60, "Templates/vm50a/SP" becomes
    // "Templates/vm60/".
    static const QStringList pastas{"vm50/", "vm50a/", "vm50b/", "vm60/"};
    return DiretorioSemVersao(caminho) + pastas[m_versao];
}

QString TDfeNFCe::PastaTemplatesUF() const
{
    return PastaVersao(pastaAbsoluta(DiretorioTemplates, "Templates/")) + m_uf + u'/';
}

QString TDfeNFCe::LoadTemplate(const QString& nome) const
{
    const QString doEstado = PastaTemplatesUF();
    // The second candidate relies on PastaVersao dropping the state: ".../vm60/SP/" turns back
    // into ".../vm60/". The last one lies in the resources built into the program.
    for (const QString& arquivo : {QFileInfo(nome).isAbsolute() ? nome : doEstado + nome, PastaVersao(doEstado) + nome,
                                   PastaVersao(":/nfce/Templates/") + nome}) {
        if (QFileInfo(arquivo).isFile())
            return IDfeUtilitarios::ReadTextFile(arquivo).trimmed();
    }
    falha<EDfeTemplateNotFoundException>(QString("Arquivo de template não encontrado: %1").arg(doEstado + nome));
}

void TDfeNFCe::UpdateIniServidores()
{
    if (!AtualizarArquivoServidores || EnderecoAtualizacao.isEmpty() || recente(m_ultimaAtualizacao))
        return;
    const QString producao = ResolveCaminhoCompleto(ArquivoServidoresProd);
    const QString homologacao = ResolveCaminhoCompleto(ArquivoServidoresHom);
    // The files' own times still count after a restart, when m_ultimaAtualizacao is unset. One old
    // or missing file is enough to fetch both.
    if (recente(QFileInfo(producao).lastModified()) && recente(QFileInfo(homologacao).lastModified()))
        return;
    // Also after a failure, or a dead address would hold up every sale.
    m_ultimaAtualizacao = QDateTime::currentDateTime();
    try {
        const QString origem = IncluiBarraFinal(EnderecoAtualizacao);
        // Both downloads must succeed before either file is written, so a failure in the second
        // does not leave one new file beside an old one.
        const QByteArray deProducao = baixaServidores(servidor(), origem + "nfceServidoresProd.zip", portalDeProducao);
        const QByteArray deHomologacao =
            baixaServidores(servidor(), origem + "nfceServidoresHom.zip", portalDeHomologacao);
        GravaArquivo(producao, deProducao);
        GravaArquivo(homologacao, deHomologacao);
    } catch (const Erro& erro) {
        // Logged but not thrown, so the caller goes on with the address files already there.
        RegistraSemLancar<EDfeNFCeAddressException>(erro.mensagem(), m_logErro);
    }
}

QStringList TDfeNFCe::ListarCertificados()
{
    return comoFalhaDe<EDfeCertStoreException>([&] { return servidor().ListCertificates(); });
}

QDateTime TDfeNFCe::GetVencimentoCertificado()
{
    return comoFalhaDe<EDfeCertStoreException>([&] { return servidor().CertificateExpiry(); });
}

IDfeServidor& TDfeNFCe::servidor()
{
    // Copied on every call, so a changed property takes effect at the next use. Reading m_servidor
    // directly could act on old settings.
    m_servidor.CertificateSettings = {TipoCertificado, NomeCertificado.Text().trimmed(), CaminhoCertificado,
                                      SenhaCertificado};
    m_servidor.HttpSettings = {
        .CaFile = ArquivoCA, .TimeOut = TimeOut, .Proxy = Proxy, .User = Usuario, .Password = Senha};
    m_servidor.EmailSettings = EmailSettings;
    m_servidor.OnCheckCertificate = OnCheckCertificate;
    return m_servidor;
}

QString TDfeNFCe::pastaLog() const
{
    return pastaAbsoluta(DiretorioLog, "Log/");
}

QString TDfeNFCe::pastaXmlDestinatario() const
{
    return pastaAbsoluta(DiretorioXmlDestinatario, "XmlDestinatario/");
}

QString TDfeNFCe::pastaEsquemas() const
{
    return PastaVersao(pastaAbsoluta(DiretorioEsquemas, "Esquemas/"));
}

QString TDfeNFCe::arquivoServidores() const
{
    return Ambiente == akProducao ? ArquivoServidoresProd : ArquivoServidoresHom;
}

const Ini& TDfeNFCe::servidores(const QString& arquivo)
{
    const QString caminho = ResolveCaminhoCompleto(arquivo);
    if (!QFileInfo(caminho).isFile())
        falha<EDfeFileNotFoundException>(QString("O arquivo de servidores informado não existe: %1").arg(caminho));
    const QByteArray conteudo = LeArquivo(caminho);
    auto lido = m_servidores.find(caminho);
    // The whole contents are compared, not the time, so an edited file is parsed again at the next
    // call. The returned reference points into the map, and the Ini behind it is replaced when
    // that happens.
    if (lido == m_servidores.end() || lido->second.conteudo != conteudo)
        lido = m_servidores.insert_or_assign(caminho, ServidoresLidos{conteudo, Ini(caminho)}).first;
    return lido->second.ini;
}

QString TDfeNFCe::preenche(const QString& modelo, const QStringList& valores) const
{
    return PreencheModelo(LoadTemplate(modelo), valores);
}

QString TDfeNFCe::semAcentos(const QString& texto) const
{
    return IDfeUtilitarios::RemoveAccents(texto, CaracteresRemoverAcentos);
}

void TDfeNFCe::exige(bool condicao, const QString& mensagem) const
{
    if (!condicao)
        falha<EDfeNFCeCheckParamsException>(mensagem);
}

void TDfeNFCe::exigeSemAcento(const QString& valor, const QString& mensagem) const
{
    // Accepts the value only when stripping accents leaves it unchanged. The message needs a %1,
    // which receives the value.
    exige(IDfeUtilitarios::StripAccents(valor) == valor, mensagem.arg(valor));
}
