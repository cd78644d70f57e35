/*
 * Turns a note written as tagged text lines into the XML of an NF-e, along with its access key and
 * environment. One `LinhasDaNota` is shared by all the functions, and each takes its lines from
 * where the one before stopped, so their calls must follow the order of the text. Where the XML
 * wants another order, what was read is held in a variable and placed later. Reads are kept in
 * separate statements because C++ doesn't fix the order in which the operands of `+` are
 * evaluated.
 */
#include "simulators/transmitter/Conversao.h"

#include "platform/Xml.h"
#include "simulators/tax_authority/Conferencia.h"
#include "simulators/transmitter/Leiaute.h"

namespace {

constexpr int maximoDeItens = 990;

/// Fills in the random code and the check digit, and answers the key.
QString completaChave(Campos& ide, const QString& cnpj)
{
    // The upper bound is excluded, so the code has eight digits with no padding needed. A code
    // that came in the text is kept.
    if (ide["cNF"].isEmpty())
        ide["cNF"] = QString::number(QRandomGenerator::global()->bounded(10'000'000, 100'000'000));
    // An emission date starting "2024-05" gives "2405", series 1 gives "001" and number 123 gives
    // "000000123".
    const QString inicio = ide["cUF"] + ide["dhEmi"].mid(2, 2) + ide["dhEmi"].mid(5, 2) + cnpj + ide["mod"]
        + ide["serie"].rightJustified(3, u'0') + ide["nNF"].rightJustified(9, u'0') + ide["tpEmis"] + ide["cNF"];
    // Tries the ten digits against the same check that the authority's simulator has, instead of
    // working the digit out here. The one that fits stays in `ide`, so the group written later
    // agrees with the key.
    for (int digito = 0; digito <= 9; ++digito) {
        ide["cDV"] = QString::number(digito);
        if (DigitoDaChaveConfere(inicio + ide["cDV"]))
            return inicio + ide["cDV"];
    }
    throw Erro("Os campos do grupo B e o CNPJ não formam uma chave de acesso.");
}

/// Each line with one of the tags, in an element of that name when one is given.
QString repetidas(LinhasDaNota& linhas, const QStringList& tags, const QString& grupo = {})
{
    QString xml;
    // Ends because `linhas.xml` takes the line that `vem` has just seen.
    while (linhas.vem(tags))
        xml += grupo.isEmpty() ? linhas.xml(tags) : Grupo(grupo, linhas.xml(tags));
    return xml;
}

// The "E" line comes first, but its fields are split in the XML: the name goes before the address,
// and the rest after it.
QString destinatario(LinhasDaNota& linhas)
{
    const Campos pessoa = linhas.campos({"E"});
    QString xml = linhas.xml({"E02", "E03"}) + Elementos("xNome", pessoa);
    xml += linhas.xml({"E05"});
    return Grupo("dest", xml + Elementos("indIEDest IE? ISUF? IM? email?", pessoa));
}

QString entrega(LinhasDaNota& linhas)
{
    if (!linhas.vem({"G"}))
        return {};
    // The text brings the address before the identification and the XML wants it after, so it is
    // read first and appended last.
    const QString endereco = linhas.xml({"G"});
    return Grupo("entrega", linhas.xml({"G02", "G02a"}) + endereco);
}

/// A line with the code and the tax, followed by one with what the tax was worked out from.
QString tributoEmDuasLinhas(LinhasDaNota& linhas, const QString& tag, const QStringList& calculos, const QString& valor)
{
    // The first line's fields go on both sides of the second's: the code before them, the tax's
    // value after.
    const Campos tributo = linhas.campos({tag});
    return Elementos("CST", tributo) + linhas.xml(calculos) + Elementos(valor, tributo);
}

QString ipi(LinhasDaNota& linhas)
{
    if (!linhas.vem({"O"}))
        return {};
    QString xml = linhas.xml({"O"});
    // An O08 line stands alone, while O07 opens a taxed group that goes on with O10 or O11.
    xml += linhas.vem({"O08"}) ? linhas.xml({"O08"})
                               : Grupo("IPITrib", tributoEmDuasLinhas(linhas, "O07", {"O10", "O11"}, "vIPI"));
    return Grupo("IPI", xml);
}

QString contribuicao(LinhasDaNota& linhas, const QString& tag, const QString& nome)
{
    // With "Q" and "PIS", a Q05 line makes a `PISOutr` group that ends in `vPIS`, and otherwise
    // one of Q02, Q03 or Q04 is taken. "S" and "COFINS" work alike.
    linhas.campos({tag});
    if (!linhas.vem({tag + "05"}))
        return Grupo(nome, linhas.xml({tag + "02", tag + "03", tag + "04"}));
    return Grupo(nome, Grupo(nome + "Outr", tributoEmDuasLinhas(linhas, tag + "05", {tag + "07"}, u'v' + nome)));
}

QString item(LinhasDaNota& linhas)
{
    // Held until the end, because `infAdProd` comes on the item's first line but closes the `det`
    // element.
    const Campos cabecalho = linhas.campos({"H"});
    QString produto = linhas.xml({"I"});
    produto += linhas.xmlSeHouver({"LA"});
    QString imposto = linhas.xmlSeHouver({"M"});
    // This line only opens the group; it is read to step past it, and its fields are not used.
    linhas.campos({"N"});
    imposto += Grupo("ICMS",
                     linhas.xml({"N02", "N03", "N04", "N06", "N07", "N08", "N09", "N10", "N10b", "N10c", "N10d", "N10e",
                                 "N10f", "N10g", "N10h"}));
    imposto += ipi(linhas);
    imposto += contribuicao(linhas, "Q", "PIS");
    imposto += contribuicao(linhas, "S", "COFINS");
    imposto += linhas.xmlSeHouver({"NA"});
    return "<det nItem=\"" + EscapaXml(cabecalho["nItem"]) + "\">" + Grupo("prod", produto) + Grupo("imposto", imposto)
        + Elementos("infAdProd?", cabecalho) + "</det>";
}

QString itens(LinhasDaNota& linhas)
{
    QString xml = item(linhas);
    // Counting starts at 2 because one item has already been read, so the 990th passes and the
    // 991st throws.
    for (int quantos = 2; linhas.vem({"H"}); ++quantos) {
        if (quantos > maximoDeItens)
            throw Erro(QString("A nota tem mais de %1 itens.").arg(maximoDeItens));
        xml += item(linhas);
    }
    return xml;
}

QString totais(LinhasDaNota& linhas)
{
    linhas.campos({"W"});
    return Grupo(
        "total",
        Grupo("ICMSTot",
              Elementos("vBC vICMS vICMSDeson vFCPUFDest? vICMSUFDest? vICMSUFRemet? vFCP vBCST vST vFCPST "
                        "vFCPSTRet vProd vFrete vSeg vDesc vII vIPI vIPIDevol vPIS vCOFINS vOutro vNF vTotTrib?",
                        linhas.campos({"W02"}))));
}

QString transporte(LinhasDaNota& linhas)
{
    QString xml = linhas.xml({"X"});
    if (linhas.vem({"X03"})) {
        // The carrier's own fields come after its identification in the XML but before it in the
        // text.
        const QString transportador = linhas.xml({"X03"});
        xml += Grupo("transporta", linhas.xmlSeHouver({"X04", "X05"}) + transportador);
    }
    xml += linhas.xmlSeHouver({"X18"});
    return Grupo("transp", xml + repetidas(linhas, {"X26"}));
}

QString cobrancaEPagamento(LinhasDaNota& linhas)
{
    linhas.campos({"Y"});
    QString cobranca = linhas.xmlSeHouver({"Y02"});
    cobranca += repetidas(linhas, {"Y07"});
    // The first payment line is read without asking whether it is there, and only further ones are
    // optional.
    QString pagamento = linhas.xml({"YA"});
    pagamento += repetidas(linhas, {"YA"});
    return Grupo("cobr", cobranca) + Grupo("pag", pagamento);
}

} // namespace

NotaConvertida ConverteNota(const QStringList& texto)
{
    LinhasDaNota linhas(texto);
    const QString quantidade = linhas.campos({"NOTA FISCAL"})["quantidade"];
    // The "A" line is read only if the quantity is 1, and `||` guarantees that it is read second.
    if (quantidade != "1" || linhas.campos({"A"})["versao"] != "4.00")
        throw Erro("O arquivo deve trazer uma só nota, no leiaute 4.00.");

    // Kept as fields and not written yet: the key also needs the CNPJ from line C02, and
    // `completaChave` fills in `cNF` and `cDV` here before the group is built.
    Campos ide = linhas.campos({"B"});
    const QString referencias = repetidas(linhas, {"BA02", "B13", "BA03", "B14", "BA20", "B20j"}, "NFref");
    const Campos emitente = linhas.campos({"C"});
    const Campos cnpj = linhas.campos({"C02"});
    const QString chave = completaChave(ide, cnpj["CNPJ"]);

    QString xml = Grupo("ide", Elementos(PadraoDe("B"), ide) + referencias);
    // The issuer's address sits between two runs of fields from the same "C" line.
    xml += Grupo("emit",
                 Elementos("CNPJ", cnpj) + Elementos("xNome xFant?", emitente) + linhas.xml({"C05"})
                     + Elementos("IE IEST? [IM CNAE?] CRT", emitente));
    // The order of this list is both the order of reading and the order of the groups in the XML,
    // so it can't be changed for one alone.
    for (const auto grupo : {destinatario, entrega, itens, totais, transporte, cobrancaEPagamento})
        xml += grupo(linhas);
    xml += linhas.xmlSeHouver({"Z"});
    linhas.exigeFim();
    return {chave, ide["tpAmb"],
            "<NFe xmlns=\"" + espacoDaNFe + "\"><infNFe versao=\"4.00\" Id=\"NFe" + chave + "\">" + xml
                + "</infNFe></NFe>"};
}
