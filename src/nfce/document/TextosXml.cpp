/*
 * Takes single values and elements out of XML text in two ways: by XPath, which needs text that
 * parses, and by plain search for literal marks, which does not. The functions for lots and events
 * list the matching elements and pick one by index, counted from 0, so an index past the end reads
 * as empty. The other functions decode file bytes, fill templates and compare a note's digest with
 * its protocol.
 */
#include "nfce/document/TextosXml.h"

#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Texto.h"

#include <QStringDecoder>

namespace {

constexpr int tamanhoDaChave = 44;
// Matching by local name finds the events whatever namespace or prefix they have.
const QString todosInfEvento = "//*[local-name()=\"infEvento\"]";

QString caminhoDe(const QString& nome, EspacoDeNomes espaco)
{
    // "infNFe" becomes ".//nfe:infNFe", or ".//infNFe" for a text without the namespace.
    return (espaco == EspacoDeNomes::NFe ? ".//nfe:" : ".//") + nome;
}

QStringList elementos(const QString& xml, const QString& xpath)
{
    return IDfeUtilitarios::XPathList(xml, xpath, FormaDoNo::Xml);
}

} // namespace

std::optional<DocumentoXml> LeXmlAvulso(const QString& xml)
{
    // Documents set in a row may each bring an XML declaration, which is not allowed inside an
    // element, so these go before any wrapping.
    const QString texto = SemDeclaracoesXml(xml).trimmed();
    if (auto documento = DocumentoXml::tenta(texto))
        return documento;
    // "<a/><b/>" has two roots and fails above, but parses as "<root><a/><b/></root>". Text that
    // does not start with "<" is not wrapped, since plain words would then pass as a document.
    return texto.startsWith('<') ? DocumentoXml::tenta("<root>" + texto + "</root>") : std::nullopt;
}

QString DecodificaTexto(const QByteArray& bytes)
{
    // Without `Stateless`, a sequence cut off at the end would be kept for a next call and not
    // count as an error.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString texto = utf8(bytes);
    return utf8.hasError() ? De1252(bytes) : texto;
}

QString PreencheModelo(const QString& modelo, const QStringList& valores)
{
    // Splitting before filling in is what keeps a "%s" inside a value untouched. "a%sb%s" gives
    // "a", "b" and "", so the single value "1" yields "a1b": missing values read as empty, and
    // surplus ones are ignored.
    const QStringList pedacos = modelo.split("%s");
    QString texto = pedacos.first();
    for (qsizetype i = 1; i < pedacos.size(); ++i)
        texto += valores.value(i - 1) + pedacos[i];
    return texto;
}

QString GetValorTag(const QString& tag, const QString& xml, const QString& tagPai)
{
    const QString texto = tagPai.isEmpty() ? xml : GetValorTag(tagPai, xml);
    // Only a bare "<tag>" matches, so an element with attributes reads as empty. The first closing
    // tag after it ends the value.
    const qsizetype abertura = texto.indexOf('<' + tag + '>');
    const qsizetype fim = texto.indexOf("</" + tag + '>', abertura);
    if (abertura < 0 || fim < 0)
        return {};
    // The 2 stands for "<" and ">". In "<a>5</a>" the opening is at 0, so the value starts at 3
    // and ends before 4.
    const qsizetype inicio = abertura + tag.size() + 2;
    return texto.mid(inicio, fim - inicio);
}

QString GetXmlDoGrupo(const QString& nome, const QString& xml, const QString& delimitadorDeLinha)
{
    const auto documento = LeXmlAvulso(xml);
    QString grupo = documento ? documento->raiz().busca(nome.toUtf8()).xml() : QString();
    grupo.remove(" xmlns=\"" + NamespaceNFe + '"');
    // The delimiter becomes a character reference here and a real carriage return in the decoding
    // below, so this must come first. That decoding also turns "&lt;" into "<", so the result may
    // no longer parse as XML.
    if (!delimitadorDeLinha.isEmpty())
        grupo.replace(delimitadorDeLinha, "&#xD;");
    return DesescapaXml(grupo);
}

QString GetXmlRaiz(const QString& xml)
{
    return elementos(xml, "*").value(0);
}

QString GetInfEvento(const QString& xml, int indice)
{
    return elementos(xml, todosInfEvento).value(indice);
}

int ContaInfEvento(const QString& xml)
{
    return elementos(xml, todosInfEvento).size();
}

QString GetElementoDoLote(int indice, const QString& xml, const QString& nome, EspacoDeNomes espaco)
{
    return elementos(xml, caminhoDe(nome, espaco)).value(indice);
}

QString GetNotaDoLote(int indice, const QString& xml, FormaDaNota forma, EspacoDeNomes espaco)
{
    return GetElementoDoLote(indice, xml, forma == FormaDaNota::NfeProc ? "nfeProc" : "infNFe", espaco);
}

int ContaNotasDoLote(const QString& xml, EspacoDeNomes espaco)
{
    return elementos(xml, caminhoDe("infNFe", espaco)).size();
}

QString GetChaveDoXml(const QString& xml, FormaDaChave forma)
{
    const QString id = IDfeUtilitarios::XPathValue(xml, ".//nfe:infNFe/@Id").value_or("");
    // An Id is "NFe" and the 44 digits, hence the 3. An absent Id stays empty.
    return forma == FormaDaChave::IdInteiro ? id : id.mid(3, tamanhoDaChave);
}

QString GetChaveDoId(const QString& xml)
{
    const QString marca = "Id=\"NFe";
    const qsizetype posicao = xml.indexOf(marca);
    return posicao < 0 ? QString() : xml.mid(posicao + marca.size(), tamanhoDaChave);
}

QString GetIdNota(const QString& xml)
{
    const auto id = IDfeUtilitarios::XPathValue(xml, "//@Id");
    if (!id)
        throw EDfeNFCeException("Campo Id não encontrado para nota fiscal");
    return *id;
}

bool XmlAssinado(const QString& xml)
{
    return xml.contains("<Signature xmlns=\"http://www.w3.org/2000/09/xmldsig#\"");
}

bool DigestConfere(const QString& notaAssinada, const QString& protocolo)
{
    const QString daNota = IDfeUtilitarios::TagValue("DigestValue", notaAssinada).trimmed();
    // Two missing digests would compare as equal, so an unsigned note is ruled out first.
    return !daNota.isEmpty() && daNota == IDfeUtilitarios::TagValue("digVal", protocolo).trimmed();
}

QString ValorDecimalComPonto(QString valor)
{
    // The thousands dots go before the comma turns into a dot; the other way round the decimal
    // point would be lost too. "1.234" has no comma and keeps its dot as the decimal point.
    return valor.contains(',') ? valor.remove('.').replace(',', '.') : valor;
}
