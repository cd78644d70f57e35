/*
 * Picks values out of text by searching for tags, without checking the structure around them.
 * There are two ways in. One loads a file into memory in capitals, then follows a path of names,
 * each name narrowing the text that the next one searches. The other reads a single tag straight
 * from a file, retrying while the file cannot be read, and keeps the text's own case. Both get
 * their lines from the same reader, which settles the character set.
 */
#include "fiscal_files/LeitorXmlFiscal.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

using namespace std::chrono_literals;

namespace {

QStringList linhasDe(const QString& arquivo)
{
    const QByteArray bytes = LeArquivo(arquivo);
    // Bytes that are not valid UTF-8 are read as Windows-1252 instead. The stateless flag makes a
    // character cut off at the end of the file count as an error too. `hasError` has a meaning
    // only after the decoding on the next line.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    QString texto = utf8(bytes);
    // A "\r\n" becomes two breaks, and the empty piece between them is dropped along with blank
    // lines.
    return (utf8.hasError() ? De1252(bytes) : texto).replace(u'\r', u'\n').split(u'\n', Qt::SkipEmptyParts);
}

QString leComInsistencia(const QString& arquivo)
{
    // Up to 59 attempts, each failure followed by half a second, make about 29.5 seconds. The
    // sixtieth stands outside the `try`, so its error reaches the caller.
    for (int tentativa = 1; tentativa < 60; ++tentativa) {
        try {
            return linhasDe(arquivo).join("");
        } catch (const Erro&) {
            Aguarda(500ms);
        }
    }
    return linhasDe(arquivo).join("");
}

std::optional<QString> depoisDe(const QString& texto, const QString& marca,
                                Qt::CaseSensitivity caixa = Qt::CaseSensitive)
{
    // A mark at the very end gives an empty text, which is not the same as no mark at all.
    const qsizetype posicao = texto.indexOf(marca, 0, caixa);
    return posicao < 0 ? std::nullopt : std::optional(texto.mid(posicao + marca.size()));
}

/// In a text already in capitals.
QString semEntidades(const QString& texto)
{
    // The names and the X are in capitals because the whole text is: "&#xe7;" arrives as "&#XE7;".
    // The limits of seven decimal and six hexadecimal digits keep the number within 32 bits.
    static const QRegularExpression entidade(R"(&(?:(AMP|LT|GT|QUOT|APOS)|#(\d{1,7})|#X([0-9A-F]{1,6}));)");
    static const QMap<QString, char32_t> nomeadas{
        {"AMP", U'&'}, {"LT", U'<'}, {"GT", U'>'}, {"QUOT", U'"'}, {"APOS", U'\''}};
    QString decodificado;
    qsizetype lido = 0;
    for (const QRegularExpressionMatch& achado : entidade.globalMatch(texto)) {
        const char32_t numero =
            achado.hasCaptured(2) ? achado.captured(2).toUInt() : achado.captured(3).toUInt(nullptr, 16);
        // For a named entity the number read above is 0 and the table's character wins. For a
        // numeric one the name is empty, so the number is used.
        const char32_t letra = nomeadas.value(achado.captured(1), numero);
        // A number may stand for a small letter, as 231 does for "ç", so the result is put in
        // capitals like the rest. The decoded text is not scanned again: "&AMP;LT;" gives "&LT;",
        // not "<".
        decodificado += texto.mid(lido, achado.capturedStart() - lido) + QString::fromUcs4(&letra, 1).toUpper();
        lido = achado.capturedEnd();
    }
    return decodificado + texto.mid(lido);
}

/// What the name holds, as an element or as a field after "|".
QString recorta(const QString& texto, const QString& nome)
{
    // The element form is tried first. Without a closing tag, everything after the opening one is
    // returned.
    if (const auto resto = depoisDe(texto, u'<' + nome + u'>'))
        return resto->section("</" + nome + u'>', 0, 0);
    const auto resto = depoisDe(texto, u'|' + nome);
    if (!resto)
        return {};
    // A name ending in "|" stands for a whole record. The rest is returned with a leading "|", so
    // that the next name of the path can be found. In "|A|B5|", the name "A|" leaves "|B5|", and
    // then "B" gives "5".
    if (nome.endsWith(u'|'))
        return resto->startsWith(u'|') ? *resto : u'|' + *resto;
    // A field counts only when a "|" closes it; otherwise it is taken as absent.
    return resto->contains(u'|') ? resto->section(u'|', 0, 0) : QString();
}

QString noFormatoBrasileiro(const QString& valor, bool codigoDeProduto)
{
    static const QRegularExpression data(R"(^(\d{4})-(\d\d)-(\d\d)$)");
    static const QRegularExpression decimal(R"(^\d*\.(\d*)$)");
    // Turns "2026-12-24" into "24/12/2026".
    if (data.match(valor).hasMatch())
        return QString(valor).replace(data, R"(\3/\2/\1)");
    const QRegularExpressionMatch numero = decimal.match(valor);
    // A product code such as "12.50" looks like a decimal number but must stay as written. A text
    // that cannot be converted also stays as it is.
    const auto quantia = numero.hasMatch() && !codigoDeProduto ? Currency::deTexto(valor) : std::nullopt;
    // The number keeps as many decimal places as it came with: two for "12.50", three for
    // "12.500".
    return quantia ? CurrToStr2(*quantia, numero.capturedLength(1)) : valor;
}

} // namespace

std::optional<XmlEmMemoria> fisco_CarregaXml(const QString& arquivo, const QString& prefixo)
{
    if (!QFile::exists(arquivo)) {
        MsgAtencao("Arquivo XML informado para carregamento em memória inexistente.");
        return std::nullopt;
    }
    QString texto;
    // Nothing is put between lines, so a tag broken across two of them becomes whole again. With
    // the prefix "|", the start of one line also closes the last field of the line before.
    for (const QString& linha : linhasDe(arquivo))
        texto += prefixo.isEmpty() ? linha : prefixo + linha.trimmed();
    return XmlEmMemoria{texto.toUpper()};
}

QString fisco_LeValorXml(const XmlEmMemoria& xml, const QStringList& caminho)
{
    // Once a name is missing the text is empty, and the remaining names find nothing in it.
    QString valor = xml.texto;
    for (const QString& nome : caminho)
        valor = recorta(valor, nome.toUpper());
    // Entities are decoded only after the last cut. Done earlier, a decoded "<" could be taken for
    // the start of a tag.
    return noFormatoBrasileiro(semEntidades(valor), caminho.contains("CPROD", Qt::CaseInsensitive));
}

QString LerTagXML(const QString& arquivo, const QString& elemento, const LeituraDeTag& leitura)
{
    // The name may come with or without its angle brackets.
    const QString nome = elemento.trimmed().remove(u'<').remove(u'>');
    std::optional<QString> resto = leComInsistencia(arquivo);
    // Each round moves past one more opening tag, so for occurrence 2 the text left is what
    // follows the second.
    for (int i = 0; resto && i < leitura.ocorrencia; ++i)
        resto = depoisDe(*resto, u'<' + nome + u'>', Qt::CaseInsensitive);
    if (!resto)
        return {};
    // The opening tag alone is enough for the file to be deleted. The answer is already in memory,
    // so the order does no harm to the result.
    if (leitura.apagarArquivo)
        deleteFile2(arquivo);
    // Without a closing tag `indexOf` gives -1, and `left(-1)` would return the whole rest. The
    // lower limit of 0 makes the result empty instead.
    return resto->left(std::max<qsizetype>(0, resto->indexOf("</" + nome + u'>', 0, Qt::CaseInsensitive)));
}
