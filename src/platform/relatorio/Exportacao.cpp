/*
 * Writes a title, heading lines, a table and closing lines as RTF or as a zipped spreadsheet
 * package. Both outputs put the column titles in as a first row and size the columns by their
 * longest text. The RTF side escapes the text and shares the paper's width among the columns; the
 * spreadsheet side numbers rows and cells, then wraps the sheet in the parts that lead a reader to
 * it. Each row must hold at least one cell for each column.
 */
#include "platform/relatorio/Exportacao.h"

#include "platform/Formatos.h"
#include "platform/Zip.h"

namespace {

using LinhaDeCelulas = QList<ValorListagem>;

// A value that is none of these types, such as an empty one, gives an empty text.
QString textoDe(const ValorListagem& valor, int decimais = 2)
{
    if (const auto* texto = std::get_if<QString>(&valor))
        return *texto;
    if (const auto* inteiro = std::get_if<qint64>(&valor))
        return QString::number(*inteiro);
    if (const auto* quantia = std::get_if<Currency>(&valor))
        return CurrToStr2(*quantia, decimais);
    if (const auto* data = std::get_if<QDate>(&valor))
        return FormataData(*data);
    const auto* momento = std::get_if<QDateTime>(&valor);
    return momento ? FormataDataHora(*momento) : QString();
}

LinhaDeCelulas titulosDe(const Listagem& tabela)
{
    LinhaDeCelulas titulos;
    for (const ColunaListagem& coluna : tabela.colunas)
        titulos << coluna.titulo;
    return titulos;
}

/// In characters.
QList<int> largurasDe(const Listagem& tabela)
{
    QList<int> larguras(tabela.colunas.size());
    // The titles are measured with the rows, so one longer than its data still fits; a longest
    // text of 8 characters gives 10.
    for (const LinhaDeCelulas& linha : QList<LinhaDeCelulas>{titulosDe(tabela)} + tabela.linhas) {
        for (qsizetype i = 0; i < larguras.size(); ++i)
            larguras[i] = std::max<int>(larguras[i], textoDe(linha.at(i), tabela.colunas[i].decimais).size() + 2);
    }
    return larguras;
}

QByteArray emRtf(const QString& texto)
{
    QByteArray rtf;
    for (const QChar letra : texto) {
        const char16_t codigo = letra.unicode();
        if (codigo == u'\n')
            rtf += "\\line ";
        else if (codigo > 0xff)
            rtf += "\\u" + QByteArray::number(short(codigo)) + '?';
        else if (codigo > 0x7e || codigo == u'\\' || codigo == u'{' || codigo == u'}')
            rtf += "\\'" + QByteArray::number(codigo, 16);
        else if (codigo >= u' ')
            rtf += char(codigo);
    }
    return rtf;
}

// Each line starts with \pard, which clears the paragraph's settings; after a table, this takes
// the text out of the cells.
QByteArray paragrafosRtf(const QStringList& linhas)
{
    QByteArray rtf;
    for (const QString& linha : linhas)
        rtf += "\\pard " + emRtf(linha) + "\\par\n";
    return rtf;
}

QByteArray tabelaRtf(const Listagem& tabela)
{
    constexpr int larguraUtil = 10'772; // A4 less its margins, in twentieths of a point.
    const QList<int> larguras = largurasDe(tabela);
    const int total = std::accumulate(larguras.begin(), larguras.end(), 0);
    QByteArray limites;
    int ocupado = 0;
    // RTF wants right edges, not widths, so the widths are added up before scaling. Widths of 10
    // and 30 give edges at 2693 and 10772, and the last edge always meets the usable width.
    for (const int largura : larguras)
        limites += "\\clbrdrb\\brdrs\\cellx" + QByteArray::number(larguraUtil * (ocupado += largura) / total);

    QByteArray rtf;
    // Every row repeats the edges, since RTF keeps them by row. The braces hold the titles' bold
    // within its cell.
    const auto escreve = [&](const LinhaDeCelulas& linha, const char* estilo) {
        rtf += "\\trowd\\trgaph60" + limites + '\n';
        for (qsizetype i = 0; i < larguras.size(); ++i) {
            const ColunaListagem& coluna = tabela.colunas[i];
            const bool numero = coluna.tipo == TipoColuna::Inteiro || coluna.tipo == TipoColuna::Decimal;
            rtf += QByteArray("\\pard\\intbl") + (numero ? "\\qr{" : "\\ql{") + estilo
                + emRtf(textoDe(linha.at(i), coluna.decimais)) + "}\\cell\n";
        }
        rtf += "\\row\n";
    };
    escreve(titulosDe(tabela), "\\b ");
    for (const LinhaDeCelulas& linha : tabela.linhas)
        escreve(linha, "");
    return rtf;
}

// Integers and Currency become numeric cells; everything else, dates included, goes in as text.
QString celulaDePlanilha(const QString& endereco, const ValorListagem& valor)
{
    static const QRegularExpression proibidosEmXml("[\\x00-\\x08\\x0b\\x0c\\x0e-\\x1f]");
    const auto* quantia = std::get_if<Currency>(&valor);
    if (quantia || std::holds_alternative<qint64>(valor))
        return QString(R"(<c r="%1"><v>%2</v></c>)").arg(endereco, quantia ? quantia->texto() : textoDe(valor));
    // Characters that XML forbids are removed, as one would spoil the whole sheet. Both arguments
    // go in by a single call, so a "%1" within the text stays as it is.
    return QString(R"(<c r="%1" t="inlineStr"><is><t>%2</t></is></c>)")
        .arg(endereco, textoDe(valor).remove(proibidosEmXml).toHtmlEscaped());
}

// These letters have no zero, hence the minus one: 25 is Z, 26 is AA, 701 is ZZ and 702 is AAA.
QString letrasDaColuna(int indice)
{
    return (indice < 26 ? QString() : letrasDaColuna(indice / 26 - 1)) + QChar(u'A' + indice % 26);
}

QString conteudoDaFolha(const DocumentoExportavel& documento)
{
    QList<LinhaDeCelulas> linhas;
    const auto acrescenta = [&](const QStringList& textos) {
        for (const QString& texto : textos)
            linhas << LinhaDeCelulas{texto};
    };
    // A row's number is its place in this list: with two heading lines, the blank row is 4 and the
    // column titles are row 5.
    acrescenta(QStringList{documento.titulo} + documento.cabecalho + QStringList{""});
    linhas << titulosDe(documento.tabela) << documento.tabela.linhas;
    acrescenta(QStringList{""} + documento.rodape);

    QString xml = "<cols>";
    int coluna = 0;
    for (const int largura : largurasDe(documento.tabela))
        xml += QString(R"(<col min="%1" max="%1" width="%2" customWidth="1"/>)").arg(++coluna).arg(largura + 2);
    xml += "</cols><sheetData>";
    for (qsizetype i = 0; i < linhas.size(); ++i) {
        const QString numero = QString::number(i + 1);
        xml += "<row r=\"" + numero + "\">";
        for (int j = 0; j < linhas[i].size(); ++j)
            xml += celulaDePlanilha(letrasDaColuna(j) + numero, linhas[i][j]);
        xml += "</row>";
    }
    return xml + "</sheetData>";
}

} // namespace

QByteArray ParaRtf(const DocumentoExportavel& documento)
{
    // Paper less both margins, 11906 - 2 * 567, is the 10772 that tabelaRtf shares out, so they
    // must change together. Code page 1252 gives emRtf's two-digit escapes their meaning.
    return "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl{\\f0\\fswiss Arial;}}\n"
           "\\paperw11906\\paperh16838\\margl567\\margr567\\margt567\\margb567\\fs18\n\\pard{\\b\\fs26 "
        + emRtf(documento.titulo) + "}\\par\n" + paragrafosRtf(documento.cabecalho + QStringList{""})
        + tabelaRtf(documento.tabela) + paragrafosRtf(QStringList{""} + documento.rodape) + "}\n";
}

QByteArray ParaPlanilha(const DocumentoExportavel& documento)
{
    const QString esquemas = "http://schemas.openxmlformats.org/";
    const auto parte = [&](const QString& raiz, const QString& esquema, const QString& conteudo) {
        return QString(R"(<?xml version="1.0" encoding="UTF-8" standalone="yes"?><%1 xmlns="%2">%3</%1>)")
            .arg(raiz, esquemas + esquema, conteudo)
            .toUtf8();
    };
    const QString vinculos = esquemas + "officeDocument/2006/relationships";
    // Each of these parts holds a single link, so rId1 serves in both. Targets are relative to the
    // folder of the part that owns them, hence no "xl/" in the workbook's.
    const auto vinculo = [&](const QString& tipo, const QString& alvo) {
        return parte("Relationships", "package/2006/relationships",
                     QString(R"(<Relationship Id="rId1" Type="%1/%2" Target="%3"/>)").arg(vinculos, tipo, alvo));
    };
    const QString tipos =
        QString(R"(<Default Extension="rels" ContentType="%1-package.relationships+xml"/>)"
                R"(<Override PartName="/xl/workbook.xml" ContentType="%1-%2.sheet.main+xml"/>)"
                R"(<Override PartName="/xl/worksheets/sheet1.xml" ContentType="%1-%2.worksheet+xml"/>)")
            .arg("application/vnd.openxmlformats", "officedocument.spreadsheetml");
    const QString folhas =
        QString(R"(<sheets><sheet xmlns:r="%1" name="Documento" sheetId="1" r:id="rId1"/></sheets>)").arg(vinculos);
    return CompactaZip({
        {"[Content_Types].xml", parte("Types", "package/2006/content-types", tipos)},
        {"_rels/.rels", vinculo("officeDocument", "xl/workbook.xml")},
        {"xl/workbook.xml", parte("workbook", "spreadsheetml/2006/main", folhas)},
        {"xl/_rels/workbook.xml.rels", vinculo("worksheet", "worksheets/sheet1.xml")},
        {"xl/worksheets/sheet1.xml", parte("worksheet", "spreadsheetml/2006/main", conteudoDaFolha(documento))},
    });
}
