/*
 * Keeps the XML files of the notes on the till and in an archive on the shared folder, and moves
 * them from the first to the second. Contingency notes lie under their bare key, recipient files
 * by month once archived. Lookups try the till before the archive, and the archive is passed over
 * while the shared folder is out of reach. A file is copied before its source is removed, and
 * clearing by number or by key spares an authorised note until its recipient file is found.
 */
#include "nfce/ArquivosNFCe.h"

#include "core/Operador.h"
#include "core/PastaCompartilhada.h"
#include "nfce/ConfiguracaoNFCe.h"
#include "nfce/TextosNFCe.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"

#include <QDirIterator>
#include <QElapsedTimer>

namespace {

const QString transferidos = "transferidos/";
constexpr int esperaDasNotasMs = 500;

QString primeiroQueExiste(const QStringList& arquivos)
{
    const auto achado =
        std::ranges::find_if(arquivos, [](const QString& arquivo) { return QFileInfo(arquivo).isFile(); });
    return achado == arquivos.end() ? QString() : *achado;
}

QStringList pastasDeContingencia()
{
    QStringList pastas{PastaContingencia()};
    if (const QString backup = PastaBackup(); !backup.isEmpty())
        pastas << backup + "Contingencia/";
    return pastas;
}

QStringList copiasDeContingencia(const QString& chave)
{
    QStringList copias;
    // A key that is not numeric yields no paths at all.
    for (const QString& pasta : IDfeUtilitarios::IsNumeric(chave) ? pastasDeContingencia() : QStringList())
        copias << pasta + chave + ".xml";
    return copias;
}

QString copiaTransferida(const QString& chave)
{
    return PastaContingencia() + transferidos + chave + ".xml";
}

/// The part of a key that only one authorised note may have: CNPJ, model, series and number.
QString numeroDaChave(const QString& chave)
{
    // Skips six digits, the state with the year and month, and takes 14 + 2 + 3 + 9 = 28. The
    // digits after these, such as the emission type, may differ between two keys of one number.
    // Six characters or fewer give an empty text.
    return chave.mid(6, 28);
}

/// Never over a file that is there; answers whether the folder has it afterwards.
bool copiaPara(const QString& pasta, const QString& arquivo)
{
    const QString destino = pasta + QFileInfo(arquivo).fileName();
    try {
        if (!QFileInfo::exists(destino))
            GravaArquivo(destino, LeArquivo(arquivo));
        return true;
    } catch (const Erro&) {
        // The source stays, and the next transfer tries again.
        return false;
    }
}

/// The archive did not take a file, and would hardly take the next.
struct ArquivoMortoRecusou {};

void arquiva(const QString& arquivo, const QString& pasta)
{
    const QFileInfo origem(arquivo);
    const QString destino = pasta + origem.fileName();
    if (QFileInfo::exists(destino))
        return;
    // Read outside the `try`, so an unreadable source surfaces as `Erro` and costs only this file.
    // A failed write becomes `ArquivoMortoRecusou`, which `tenta` does not catch, and so ends the
    // whole transfer.
    const QByteArray conteudo = LeArquivo(arquivo);
    try {
        GravaArquivo(destino, conteudo);
    } catch (const Erro&) {
        throw ArquivoMortoRecusou();
    }
    // The source goes only once its copy lies in `transferidos/`, where `RecuperaNotaTransferida`
    // and `ArquivoDoDestinatario` look.
    if (copiaPara(origem.path() + u'/' + transferidos, arquivo))
        QFile::remove(arquivo);
}

QString mesDoXml(const QString& xml)
{
    static const QRegularExpression anoEMes(R"(^\d{4}-\d\d)");
    // The issue date is tried first, so a note issued in one month and received in the next is
    // filed under the first. Its key carries that month too, and `TemXmlDoDestinatario` searches
    // by the key.
    for (const QString tag : {"dhEmi", "dhRecbto", "dhRegEvento", "dhEvento"}) {
        if (const auto mes = anoEMes.match(ExtraiTag(xml, u'<' + tag, "</" + tag).trimmed()); mes.hasMatch())
            return mes.captured();
    }
    return {};
}

void TransfereXml(const QString& arquivo, const QString& backup)
{
    if (const QString mes = mesDoXml(IDfeUtilitarios::ReadTextFile(arquivo)); !mes.isEmpty())
        arquiva(arquivo, backup + mes + u'/');
}

} // namespace

QString PastaContingencia()
{
    return PastaNFCe() + "Contingencia/";
}

QString PastaXmlDestinatario()
{
    return PastaNFCe() + "XmlDestinatario/";
}

QString PastaBackup()
{
    const QString onLine = PastaCompartilhadaPresente();
    return onLine.isEmpty() ? QString() : onLine + "nfce_bak/";
}

void PreparaPastaNFCe()
{
    const QString embutidos = ":/nfce/";
    CriaPasta(PastaContingencia());
    for (const QString& arquivo :
         ListaArquivos(embutidos, "*.ini") + ListaArquivos(embutidos + "Esquemas", "*", Subpastas::Sim)) {
        // `:/nfce/Esquemas/a.xsd` becomes `Esquemas/a.xsd` in the till's folder. A file already
        // there is kept as it is.
        const QString destino = PastaNFCe() + arquivo.mid(embutidos.size());
        if (!QFileInfo::exists(destino))
            GravaArquivo(destino, LeArquivo(arquivo));
    }
}

QString ArquivoDeContingencia(const QString& chave)
{
    return primeiroQueExiste(copiasDeContingencia(chave.trimmed()));
}

void GuardaNotaAssinada(const QString& chave, const QString& xml)
{
    // The name must stay the key plus `.xml`, which is what `copiasDeContingencia` looks for.
    IDfeUtilitarios::WriteTextFile(xml, PastaContingencia() + chave + ".xml");
}

bool RecuperaNotaTransferida(const QString& chave)
{
    const QString copia = copiaTransferida(chave.trimmed());
    return QFileInfo(copia).isFile() && copiaPara(PastaContingencia(), copia);
}

void ApagaCopiasDeContingencia(const QString& chave)
{
    // The copy in `transferidos/` goes too, or `RecuperaNotaTransferida` could bring a settled
    // note back.
    for (const QString& copia : copiasDeContingencia(chave.trimmed()) + QStringList(copiaTransferida(chave.trimmed())))
        QFile::remove(copia);
}

void ApagaCopiasPelaChave(const QString& enviada, const QString& autorizada)
{
    if (enviada != autorizada)
        ApagaCopiasDeContingencia(enviada);
    if (TemXmlDoDestinatario(autorizada))
        ApagaCopiasDeContingencia(autorizada);
}

void ApagaCopiasDoNumero(const QString& chaveAutorizada)
{
    const QString numero = numeroDaChave(chaveAutorizada);
    // An empty number would make the pattern below match every XML file.
    if (numero.isEmpty())
        return;
    const bool completa = TemXmlDoDestinatario(chaveAutorizada);
    for (const QString& pasta : pastasDeContingencia()) {
        for (const QString& copia : ListaArquivos(pasta, '*' + numero + "*.xml")) {
            const QString chave = QFileInfo(copia).completeBaseName();
            // The pattern finds the digits anywhere in the name, so their position is checked
            // here.
            if (numeroDaChave(chave) == numero && (completa || chave != chaveAutorizada))
                QFile::remove(copia);
        }
    }
}

QString ArquivoDoDestinatario(const QString& nome, const QString& mes)
{
    QStringList lugares{PastaXmlDestinatario() + nome, PastaXmlDestinatario() + transferidos + nome};
    if (const QString backup = PastaBackup(); !backup.isEmpty())
        lugares << backup + mes + u'/' + nome << backup + mes + "/cancelados/" + nome;
    return primeiroQueExiste(lugares);
}

bool TemXmlDoDestinatario(const QString& chave)
{
    return !ArquivoDoDestinatario(chave + "-nfce.xml", MesDaChave(chave)).isEmpty();
}

bool NotaEnviadaDaqui(const QString& chave)
{
    const QString pasta = PastaXmlDestinatario();
    const QString nome = chave + "-nfce.xml";
    // The archive is not searched, since a file there does not tell which till sent it.
    return !primeiroQueExiste({pasta + chave, pasta + nome, pasta + transferidos + nome}).isEmpty();
}

void GuardaResposta(const QString& resposta)
{
    // It must not cost us what the authority has just said.
    try {
        IDfeUtilitarios::WriteTextFile(resposta, PastaNFCe() + "Resp.xml");
    } catch (const Erro& erro) {
        MostraNotificacao(erro.mensagem());
    }
}

QString MesDaChave(const QString& chave)
{
    // A key that begins with 352612 gives "2026-12".
    return "20" + chave.mid(2, 2) + u'-' + chave.mid(4, 2);
}

QString AvisoDeOutroMes(const QString& chave, const QDateTime& venda)
{
    const QDate mes = QDate::fromString(MesDaChave(chave), "yyyy-MM");
    // A month parsed alone gives its first day, so the sale's date is moved to the first of its
    // month: day 17 goes back 16 days.
    if (!mes.isValid() || mes == venda.date().addDays(1 - venda.date().day()))
        return {};
    return QString("A venda é de %1, mas a nota pertence aos arquivos fiscais de %2.")
        .arg(FormataData(venda.date()), mes.toString("MM/yyyy"));
}

bool TransfereXmlsDoCaixa(bool todos)
{
    const QString backup = PastaBackup();
    if (backup.isEmpty())
        return true;
    bool lidos = true;
    // A file that cannot be read stays, and holds up no other.
    const auto tenta = [&](const auto& transfere) {
        try {
            transfere();
        } catch (const Erro&) {
            lidos = false;
        }
    };
    try {
        // The office may look for a pending note as soon as its sale arrives.
        for (const QString& arquivo : ListaArquivos(PastaContingencia(), "*.xml"))
            tenta([&] { arquiva(arquivo, backup + "Contingencia/"); });
        QElapsedTimer desde;
        desde.start();
        QDirIterator notas(PastaXmlDestinatario(), {"*.xml"}, QDir::Files);
        // The clock is read between files, so one already begun is finished. `next()` runs before
        // the attempt, so a file that stays behind does not hold up the loop.
        while (notas.hasNext() && (todos || !desde.hasExpired(esperaDasNotasMs)))
            tenta([&, nota = notas.next()] { TransfereXml(nota, backup); });
    } catch (const ArquivoMortoRecusou&) {
        DeixaPastaCompartilhada();
        return false;
    }
    // True says only that nothing failed: notes may remain because the time ran out or because
    // they have no date.
    return lidos;
}

// `mes` must name the month folder where the note was archived. The cancellation is copied from
// the till, and its original remains there.
void ArquivaCancelamento(const QString& chave, const QString& mes)
{
    const QString backup = PastaBackup();
    if (backup.isEmpty())
        return;
    const QString cancelados = backup + mes + "/cancelados/";
    const QString nota = backup + mes + u'/' + chave + "-nfce.xml";
    if (copiaPara(cancelados, nota))
        QFile::remove(nota);
    copiaPara(cancelados, PastaXmlDestinatario() + chave + "-caneve.xml");
}
