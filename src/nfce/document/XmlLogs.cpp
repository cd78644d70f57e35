/*
 * Finds notes, protocols and keys in the logs of requests and replies. The methods first pass
 * their log argument through `LerLog`, which turns a path, a name or a content into text, and then
 * either cut whole elements with `ElementosIntactos` or ask for values by XPath. The key is
 * checked for an Id prefix before a search, since protocols quote the digits alone.
 */
#include "nfce/document/XmlLogs.h"

#include "nfce/document/Caminhos.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/TextosXml.h"

#include <QFileInfo>

namespace {

QString primeiroCom(const QString& chave, const QStringList& elementos)
{
    // The key may stand anywhere inside the element, in either letter case. No match gives an
    // empty string.
    return elementos.filter(chave, Qt::CaseInsensitive).value(0);
}

} // namespace

QString TDfeNFCeXMLLogs::LerLog(const QString& log, const QString& diretorioLog)
{
    // Text with a "<" is taken as the content itself, and the disk is not touched.
    if (log.contains('<'))
        return log.trimmed();
    const QFileInfo nome(log);
    // A relative name loses its folders: "sub/a.xml" is sought as "a.xml" in the log folder.
    const QString arquivo = nome.isAbsolute() ? log : IncluiBarraFinal(diretorioLog) + nome.fileName();
    if (QFileInfo(arquivo).isFile())
        return IDfeUtilitarios::ReadTextFile(arquivo).trimmed();
    // Only a full path must exist. Any other text falls through and is returned as content, so a
    // mistyped name shows up later as a log without the wanted element.
    if (nome.isAbsolute())
        throw EDfeNFCeLogNotFoundException(QString("Arquivo de Log %1 não existe.").arg(log));
    return log.trimmed();
}

QString TDfeNFCeXMLLogs::GetNotaDoLog(const QString& chave, const QString& log, const QString& diretorioLog)
{
    ExigeChaveSemPrefixo<Erro>(chave);
    const QString conteudo = LerLog(log, diretorioLog);
    if (conteudo.isEmpty())
        throw EDfeNFCeCheckParamsException("Arquivo de Log Vazio");
    // By its Id: another note of the lot may quote this key as a reference.
    const QString nota = primeiroCom("NFe" + chave, ElementosIntactos(conteudo, "NFe"));
    if (nota.isEmpty())
        throw EDfeNFCeCheckParamsException("Arquivo Log não contém Chave de NFCe ou é inválido.");
    return nota;
}

QString TDfeNFCeXMLLogs::GetInfProtDoLog(const QString& chave, const QString& log, const QString& diretorioLog)
{
    ExigeChaveSemPrefixo<EDfeNFCeCheckParamsException>(chave);
    return primeiroCom(chave, ElementosIntactos(LerLog(log, diretorioLog), "infProt"));
}

QString TDfeNFCeXMLLogs::GetProtocoloDoLog(const QString& chave, const QString& log, const QString& diretorioLog)
{
    ExigeChaveSemPrefixo<Erro>(chave);
    // The key is checked for its form but does not choose the protocol. Use `GetInfProtDoLog`
    // where the log covers several notes.
    return ElementosIntactos(LerLog(log, diretorioLog), "infProt").value(0);
}

QStringList TDfeNFCeXMLLogs::ChavesPorCStat(const QString& log, int cStat, const QString& diretorioLog)
{
    // A status that could not be read as a number is 0, so it is refused here instead of giving an
    // empty list that looks like an answer.
    if (cStat <= 0)
        throw EDfeNFCeCheckParamsException("O cStat deve ser informado.");
    return IDfeUtilitarios::XPathList(LerLog(log, diretorioLog),
                                      QString(".//nfe:protNFe/nfe:infProt[nfe:cStat = %1]/nfe:chNFe").arg(cStat));
}

QStringList TDfeNFCeXMLLogs::ChavesDoLog(const QString& log, const QString& diretorioLog)
{
    QStringList chaves = IDfeUtilitarios::XPathList(LerLog(log, diretorioLog), ".//nfe:infNFe/@Id");
    // Drops "NFe" from each Id in place and keeps the 44 digits.
    for (QString& id : chaves)
        id = id.mid(3, 44);
    return chaves;
}

QStringList ElementosIntactos(const QString& xml, const QString& tag)
{
    // Cutting the element out of the text keeps the signed characters as they were. The XPath
    // below writes the element anew, so it serves only when the cut finds nothing, as with a
    // prefixed tag.
    const QStringList intactos = TrechosXml(xml, tag);
    if (!intactos.isEmpty())
        return intactos;
    return IDfeUtilitarios::XPathList(xml, "//*[local-name()=\"" + tag + "\"]", FormaDoNo::Xml);
}
