/*
 * Rebuilds an invoice's XML from the text of a web page that lists it as a numbered outline, and
 * offers helpers to read tags and text from HTML. The page is reduced to trimmed lines, the part
 * between two marker lines is cut out, and each line becomes an attribute, an element or a group.
 * The outline's numbers prove that no line is missing, and the access key proves that it is the
 * wanted invoice. Any doubt gives an empty result instead of a partial XML.
 */
#include "purchasing/xml/PaginaDoPortal.h"

#include "platform/Xml.h"

#include <QRegularExpression>
#include <QXmlStreamWriter>

namespace {

constexpr auto semCaixa = QRegularExpression::CaseInsensitiveOption;

/// Follows the numbers of an outline, "1", "1.1", "1.2", "2", so that a line that was lost is noticed.
class Numeracao {
public:
    /// How many open groups end before the line of that number; nothing when it is not the next.
    std::optional<int> avanca(const QString& numero)
    {
        // The count of levels tells how many groups have closed. With "1" open and "1.2" just read
        // the counts are 1 and 2; "2" has one level, so one group ends, the counts shrink to 1,
        // and that goes up to 2. A level deeper than the open groups is refused.
        const qsizetype nivel = numero.count(u'.') + 1;
        if (nivel > m_contagem.size())
            return std::nullopt;
        const int encerrados = int(m_contagem.size() - nivel);
        m_contagem.resize(nivel);
        ++m_contagem.last();
        QStringList esperado;
        for (const int parte : std::as_const(m_contagem))
            esperado << QString::number(parte);
        // The counters have already moved when this fails, so a mismatch ends the reading; there
        // is no going on from it.
        return esperado.join(u'.') == numero ? std::optional(encerrados) : std::nullopt;
    }

    // Starts at 0 because avanca adds one before it compares, so the first child must be number 1.
    void abreGrupo() { m_contagem << 0; }

private:
    QList<int> m_contagem{0};
};

std::optional<QByteArray> montaXml(const QStringList& linhas)
{
    // "1.1 @versao: 4.00" is an attribute, "1.2 mod: 55" an element, and "1.3 ide", with no colon,
    // opens a group. A colon with nothing after it still makes an empty element.
    static const QRegularExpression formato(R"(^(\d+(?:\.\d+)*) (@?)([A-Za-z]\w*)(:\s*(.*))?$)");
    QByteArray xml;
    QXmlStreamWriter escritor(&xml);
    escritor.writeStartDocument();
    escritor.writeStartElement("nfeProc");
    escritor.writeDefaultNamespace("http://www.portalfiscal.inf.br/nfe");
    Numeracao numeracao;
    for (const QString& linha : linhas) {
        const QRegularExpressionMatch campo = formato.match(linha);
        const auto encerrados = campo.hasMatch() ? numeracao.avanca(campo.captured(1)) : std::nullopt;
        if (!encerrados)
            return std::nullopt;
        // The finished groups are closed before the line is written, or it would land inside the
        // last of them.
        for (int i = 0; i < *encerrados; ++i)
            escritor.writeEndElement();

        const QString nome = campo.captured(3), valor = DesescapaXml(campo.captured(5));
        if (campo.capturedLength(2) > 0) {
            // The writer takes attributes only right after a start tag, so they have to come
            // before the group's other lines.
            escritor.writeAttribute(nome, valor);
        } else if (campo.capturedLength(4) > 0) {
            escritor.writeTextElement(nome, valor);
        } else {
            escritor.writeStartElement(nome);
            numeracao.abreGrupo();
        }
    }
    // Also closes the groups that are still open, nfeProc included.
    escritor.writeEndDocument();
    return xml;
}

} // namespace

QList<QMap<QString, QString>> ElementosDaPagina(const QString& html, const QString& tag)
{
    static const QRegularExpression atributo(R"(([\w-]+)\s*=\s*(["'])(.*?)\2)");
    QList<QMap<QString, QString>> elementos;
    // The blank after the name keeps a longer tag name from matching, and leaves out a tag with no
    // attributes.
    for (const auto& elemento : QRegularExpression("<" + tag + "\\s[^<>]*>", semCaixa).globalMatch(html)) {
        QMap<QString, QString>& atributos = elementos.emplace_back();
        for (const auto& par : atributo.globalMatch(elemento.captured()))
            atributos[par.captured(1).toLower()] = DesescapaXml(par.captured(3));
    }
    return elementos;
}

QString StripHTML(QString texto)
{
    static const QRegularExpression tag("<[^<>]*>");
    return texto.remove(tag);
}

QStringList TextoDaPagina(const QString& html)
{
    static const QRegularExpression restoDeScript("function|document|[{}]");
    // Without a body tag indexOf gives -1, which becomes 0, and the whole page is used.
    const QString corpo = html.mid(std::max<qsizetype>(0, html.indexOf("<body", 0, Qt::CaseInsensitive)));
    QStringList linhas;
    for (const QString& linha : StripHTML(corpo).remove("&nbsp;", Qt::CaseInsensitive).split(u'\n')) {
        if (!linha.trimmed().isEmpty() && !linha.contains(restoDeScript))
            linhas << linha.trimmed();
    }
    return linhas;
}

std::optional<QByteArray> ConvertePaginaEmXml(const QStringList& linhas, const QString& chave)
{
    // A missing start marker gives -1 + 1 = 0, and a missing end one gives -1, which is below any
    // valid start; both are refused, as is an end that comes before the start.
    const qsizetype inicio = linhas.indexOf("Dados da NF-e") + 1;
    const qsizetype fim = linhas.indexOf("Fim dos dados da NF-e");
    if (inicio == 0 || fim < inicio)
        return std::nullopt;
    const auto xml = montaXml(linhas.mid(inicio, fim - inicio));
    const auto documento = xml ? DocumentoXml::tenta(QString::fromUtf8(*xml)) : std::nullopt;
    // The rebuilt text must parse as XML and carry the requested key in its protocol, so the page
    // of another invoice is not accepted.
    if (!documento || documento->raiz().filho("protNFe").valor("chNFe") != chave)
        return std::nullopt;
    return xml;
}
