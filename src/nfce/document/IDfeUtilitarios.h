#pragma once

#include "nfce/document/Configuracoes.h"
#include "nfce/document/TextosXml.h"
#include "platform/EsquemaXml.h"

#include <map>

/// What an XPath query gives of each node: its text, or its XML (an attribute as name="value").
enum class FormaDoNo { Valor, Xml };

/// XML, text and file routines of the NFC-e component, its request logs and its schema validation.
/// Files are UTF-8. A query on a text that is no XML finds nothing.
class IDfeUtilitarios {
public:
    static std::optional<QString> XPathValue(const QString& xml, const QString& xpath,
                                             FormaDoNo forma = FormaDoNo::Valor,
                                             const PrefixosXml& prefixos = PrefixoNFe);
    static QStringList XPathList(const QString& xml, const QString& xpath, FormaDoNo forma = FormaDoNo::Valor,
                                 const PrefixosXml& prefixos = PrefixoNFe);

    /// The decoded text of an element of that local name, within the first parent element when one is named.
    static QString TagValue(const QString& tag, const QString& xml, const QString& tagPai = {}, int indice = 0);
    static QString RootNamespace(const QString& xml);

    /// Without the blanks and line breaks between tags, which the authority refuses.
    static QString CompactXml(const QString& xml);

    /// An XML given inline, less what may precede it; throws when it is no XML.
    static QString LoadXmlText(const QString& texto);

    static bool IsNumeric(const QString& texto);
    static QString PadZeros(const QString& texto, int largura);

    /// Accented letters, "º" and "ª" become plain ones: all of them, or those listed. Nothing else changes.
    static QString StripAccents(const QString& texto);
    static QString RemoveAccents(const QString& texto, const QString& caracteres);

    static QString Sha1Hex(const QString& texto);

    /// Of the technical responsible's code followed by the access key.
    static QString HashCsrt(const QString& csrtEChave);

    static QByteArray Compress(const QString& texto); ///< gzip
    static QString Base64Encode(const QByteArray& bytes);
    static QByteArray Base64Decode(const QString& texto);

    /// A file that is not UTF-8 is read as Windows-1252.
    static QString ReadTextFile(const QString& arquivo);
    static void WriteTextFile(const QString& texto, const QString& arquivo);

    /// As `WriteTextFile`, with an XML declaration put first when there is none.
    static void SaveXmlFile(const QString& xml, const QString& arquivo);
    static void AppendLine(const QString& linha, const QString& arquivo);
    static QString SpecialFolder(); ///< The temporary folder.

    TOnLogEventNFCe OnLog; ///< Told the kind, the id and the full path of each log written.
    void SetLogging(bool ligado) { m_registrando = ligado; }

    /// "<date and time>-<id>-<kind>.xml"; no two calls give the same name.
    static QString MakeLogName(const QString& tipo, const QString& id);

    /// Keeps a request or reply, under a new name when none is given. Answers its path; empty while logging is off.
    QString SaveLog(const QString& conteudo, const QString& tipo, const QString& pasta, const QString& arquivo,
                    const QString& id) const;

    /// Each throws `ErroXml` with the faults found. A schema is compiled once, and again when its file changes.
    void ValidateByXsd(const QString& xml, const QString& espacoDeNomes, const QString& xsd);

    /// The schema is the file in that folder that the root's schemaLocation names.
    void ValidateBySchemaLocation(const QString& xml, const QString& pasta);

    /// The faults that the last validation found, one a line.
    const QString& LastValidationErrors() const { return m_errosDeValidacao; }

private:
    struct EsquemaCompilado {
        QDateTime dataDoArquivo;
        EsquemaXml esquema;
    };

    const EsquemaXml& esquemaDe(const QString& xsd);
    void valida(const std::function<QStringList()>& errosDoXml);

    bool m_registrando = true;
    QString m_errosDeValidacao;
    std::map<QString, EsquemaCompilado> m_esquemas;
};
