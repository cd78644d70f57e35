/*
 * Gathers stateless helpers for XML queries, text, hashes and files, plus two jobs that keep
 * state: writing logs and validating against XSD schemas. The XML queries parse their text anew on
 * each call and answer with something empty when it does not parse. Text leaves for disk as UTF-8
 * through `WriteTextFile`, which `SaveXmlFile` and `SaveLog` build on. Both validators hand a
 * routine to `valida`, which records the faults and throws, and take their compiled schema from
 * the cache in `esquemaDe`.
 */
#include "nfce/document/IDfeUtilitarios.h"

#include "platform/Arquivos.h"
#include "platform/Digest.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/Zip.h"

#include <QFileInfo>
#include <QRegularExpression>

namespace {

// Compatibility decomposition puts the base letter first, so "ç" gives "c" and "º" gives "o". A
// letter whose base is not ASCII, such as "ß", comes back unchanged.
QChar semAcento(QChar letra)
{
    if (letra.unicode() < 0x80 || !letra.isLetter())
        return letra;
    const QChar base = QString(letra).normalized(QString::NormalizationForm_KD).front();
    return base.unicode() < 0x80 ? base : letra;
}

} // namespace

std::optional<QString> IDfeUtilitarios::XPathValue(const QString& xml, const QString& xpath, FormaDoNo forma,
                                                   const PrefixosXml& prefixos)
{
    // The parentheses make [1] pick the first node of the whole result. Without them,
    // "//det/prod[1]" would give the first prod of each det.
    const QStringList achados = XPathList(xml, '(' + xpath + ")[1]", forma, prefixos);
    return achados.isEmpty() ? std::nullopt : std::optional(achados.first());
}

QStringList IDfeUtilitarios::XPathList(const QString& xml, const QString& xpath, FormaDoNo forma,
                                       const PrefixosXml& prefixos)
{
    QStringList achados;
    if (const auto documento = LeXmlAvulso(xml)) {
        for (const NoXml no : documento->xpath(xpath, prefixos))
            achados << (forma == FormaDoNo::Valor ? no.texto() : no.xml());
    }
    return achados;
}

QString IDfeUtilitarios::TagValue(const QString& tag, const QString& xml, const QString& tagPai, int indice)
{
    const auto documento = LeXmlAvulso(xml);
    if (!documento)
        return {};
    const NoXml pai = tagPai.isEmpty() ? documento->raiz() : documento->raiz().busca(tagPai.toUtf8());
    const std::vector<NoXml> achados = pai.buscaTodos(tag.toUtf8());
    // A negative index counts as 0, and one past the last match gives an empty text.
    const size_t posicao = std::max(indice, 0);
    return posicao < achados.size() ? achados[posicao].texto() : QString();
}

QString IDfeUtilitarios::RootNamespace(const QString& xml)
{
    const auto documento = LeXmlAvulso(xml);
    return documento ? documento->raiz().espacoDeNomes() : QString();
}

QString IDfeUtilitarios::CompactXml(const QString& xml)
{
    // Only blanks that fill the whole gap between ">" and "<" go, so blanks inside a value stay,
    // but an element holding nothing else comes out empty. Blanks in signed content count in its
    // digest, so compact before signing, not after.
    static const QRegularExpression entreTags(R"(>\s+<)");
    return xml.trimmed().replace(entreTags, "><");
}

QString IDfeUtilitarios::LoadXmlText(const QString& texto)
{
    if (!LeXmlAvulso(texto))
        throw ErroXml("O texto informado não é um XML válido.");
    // A text that parsed has a "<", so the search cannot fail here, and whatever stands before
    // that first "<" is dropped.
    return texto.mid(texto.indexOf('<')).trimmed();
}

bool IDfeUtilitarios::IsNumeric(const QString& texto)
{
    return SoTemDigitos(texto);
}

QString IDfeUtilitarios::PadZeros(const QString& texto, int largura)
{
    // Never cuts: "42" at width 5 gives "00042", while "123456" at width 5 stays whole.
    return texto.rightJustified(largura, '0');
}

QString IDfeUtilitarios::StripAccents(const QString& texto)
{
    // Passing the text as its own list makes each of its characters a listed one.
    return RemoveAccents(texto, texto);
}

QString IDfeUtilitarios::RemoveAccents(const QString& texto, const QString& caracteres)
{
    QString resultado = texto;
    for (QChar& letra : resultado) {
        // Each letter is swapped for exactly one other, so the length and the positions in the
        // text do not change.
        if (letra.unicode() >= 0x80 && caracteres.contains(letra))
            letra = semAcento(letra);
    }
    return resultado;
}

QString IDfeUtilitarios::Sha1Hex(const QString& texto)
{
    // 40 uppercase hexadecimal digits. The QR code's hash relies on both the length and the case.
    return Sha1(texto.toUtf8()).toHex().toUpper();
}

QString IDfeUtilitarios::HashCsrt(const QString& csrtEChave)
{
    // Base64 of the 20 raw bytes of the digest, 28 characters, and not of its hexadecimal form.
    return Sha1(csrtEChave.toUtf8()).toBase64();
}

QByteArray IDfeUtilitarios::Compress(const QString& texto)
{
    return CompactaGzip(texto.toUtf8());
}

QString IDfeUtilitarios::Base64Encode(const QByteArray& bytes)
{
    return bytes.toBase64();
}

QByteArray IDfeUtilitarios::Base64Decode(const QString& texto)
{
    // By default Qt skips characters outside the Base64 alphabet, so line breaks within the text
    // do no harm.
    return QByteArray::fromBase64(texto.toLatin1());
}

QString IDfeUtilitarios::ReadTextFile(const QString& arquivo)
{
    return DecodificaTexto(LeArquivo(arquivo));
}

void IDfeUtilitarios::WriteTextFile(const QString& texto, const QString& arquivo)
{
    GravaArquivo(arquivo, texto.toUtf8());
}

void IDfeUtilitarios::SaveXmlFile(const QString& xml, const QString& arquivo)
{
    // The declaration can promise UTF-8 because `WriteTextFile` encodes the text that way.
    WriteTextFile(xml.startsWith("<?xml") ? xml : "<?xml version=\"1.0\" encoding=\"UTF-8\"?>" + xml, arquivo);
}

void IDfeUtilitarios::AppendLine(const QString& linha, const QString& arquivo)
{
    AcrescentaArquivo(arquivo, (linha + "\r\n").toUtf8());
}

QString IDfeUtilitarios::SpecialFolder()
{
    return PastaTemp();
}

QString IDfeUtilitarios::MakeLogName(const QString& tipo, const QString& id)
{
    static const QRegularExpression proibidos("[^0-9A-Za-z_-]");
    // Sets apart names made within the same millisecond; only its last three digits enter the
    // name.
    static int sequencia = 0;
    QStringList partes{Agora().toString("yyyyMMddhhmmsszzz") + ComZeros(3, ++sequencia % 1000), id, tipo};
    // An empty id or kind is dropped, so that it leaves no doubled hyphen.
    partes.removeAll("");
    // The filter runs before the extension is added, or it would take the dot too. It also strips
    // slashes from the id and the kind: id "12/3" with kind "ped" ends the name in "-123-ped.xml".
    return partes.join('-').remove(proibidos) + ".xml";
}

QString IDfeUtilitarios::SaveLog(const QString& conteudo, const QString& tipo, const QString& pasta,
                                 const QString& arquivo, const QString& id) const
{
    if (!m_registrando)
        return {};
    // Only the file name of `arquivo` counts: "a/b.xml" is written as "b.xml" in `pasta`.
    const QString caminho =
        IncluiBarraFinal(pasta) + (arquivo.isEmpty() ? MakeLogName(tipo, id) : QFileInfo(arquivo).fileName());
    WriteTextFile(conteudo, caminho);
    // Called after the write, so the listener can already open the file.
    if (OnLog)
        OnLog(tipo, id, caminho);
    return caminho;
}

void IDfeUtilitarios::ValidateByXsd(const QString& xml, const QString& espacoDeNomes, const QString& xsd)
{
    valida([&] {
        const DocumentoXml documento(xml);
        // The namespace is checked before the schema is fetched, so a document of another kind
        // gets this one clear message and no schema is compiled for it.
        if (documento.raiz().espacoDeNomes() != espacoDeNomes)
            return QStringList{"O XML não pertence ao espaço de nomes " + espacoDeNomes + '.'};
        return esquemaDe(xsd).erros(documento.raiz());
    });
}

void IDfeUtilitarios::ValidateBySchemaLocation(const QString& xml, const QString& pasta)
{
    // The attribute holds pairs of namespace and location. `simplified` turns line breaks into
    // single blanks, so the last word is the last location: "urn:x dir/nota.xsd" leads to
    // "nota.xsd" in `pasta`.
    valida([&] {
        const DocumentoXml documento(xml);
        // Only the file's name is taken from the document: it never chooses a folder or a server.
        const QString local = documento.raiz().atributo("schemaLocation").simplified().section(' ', -1);
        return esquemaDe(IncluiBarraFinal(pasta) + QFileInfo(local).fileName()).erros(documento.raiz());
    });
}

// The cache key is the path as given. The reference points into the map, whose entries do not move
// when others are added, but a recompilation of the same path overwrites what it refers to.
const EsquemaXml& IDfeUtilitarios::esquemaDe(const QString& xsd)
{
    const QDateTime data = QFileInfo(xsd).lastModified();
    auto compilado = m_esquemas.find(xsd);
    // Compares for difference, not for a later date, so putting an older schema back also
    // recompiles. The new schema is built before the map is touched: if that throws, the old entry
    // stays.
    if (compilado == m_esquemas.end() || compilado->second.dataDoArquivo != data)
        compilado = m_esquemas.insert_or_assign(xsd, EsquemaCompilado{data, EsquemaXml(xsd)}).first;
    return compilado->second.esquema;
}

// Runs one validation and keeps its outcome for `LastValidationErrors`. An `ErroXml` thrown on the
// way is recorded like a list of schema faults, so callers see one kind of failure. An empty text
// means valid, and a valid document thereby clears the faults of the one before.
void IDfeUtilitarios::valida(const std::function<QStringList()>& errosDoXml)
{
    try {
        m_errosDeValidacao = errosDoXml().join('\n');
    } catch (const ErroXml& erro) {
        m_errosDeValidacao = erro.mensagem();
    }
    if (!m_errosDeValidacao.isEmpty())
        throw ErroXml("O XML não confere com o esquema:\n" + m_errosDeValidacao);
}
