/*
 * Turns the bar-separated lines of a note into XML elements, driven by a table that maps each line
 * tag to a pattern of field names. The constructor of `LinhasDaNota` checks every line against
 * that table and pairs values with names, so unknown tags and wrong counts are refused before any
 * line is taken. After that a single cursor moves forward as `campos` or `xml` takes lines, and a
 * tag out of turn throws. `xml` renders through `Elementos`, where the recursive `monta` decides
 * which optional parts stay and which required one is missing.
 */
#include "simulators/transmitter/Leiaute.h"

#include "platform/Xml.h"

namespace {

/// A tag's fields, written as a pattern of `Elementos`, and the element that holds them when it has its own.
struct Registro {
    // The order of the names is both the order of the columns in the text file and that of the
    // elements in the XML.
    QString padrao;
    // When empty, `xml` returns the elements bare and the caller has to put them in place.
    QString grupo;
};

const QHash<QString, Registro>& leiaute()
{
    // These fragments are joined to other names as plain text, so the spaces at their ends keep
    // two names from running together.
    static const QString proprio = " vBC pICMS vICMS ";
    static const QString fcp = " [vBCFCP pFCP vFCP] ";
    // The inner bracket may be absent while the rest is present. Wrapped in a further "[ ]", as in
    // N10, the whole fragment may be absent.
    static const QString st = " modBCST pMVAST? pRedBCST? vBCST pICMSST vICMSST [vBCFCPST pFCPST vFCPST] ";
    static const QString retido = " [vBCSTRet pST vICMSSubstituto? vICMSSTRet] [vBCFCPSTRet pFCPSTRet vFCPSTRet]";
    static const QString desonerado = " [vICMSDeson motDesICMS]";
    // The bracket is left open on purpose: each pattern that uses this must close it. N10 first
    // puts `fcp` inside, while N10h closes it at once.
    static const QString outros = " [modBC vBC pRedBC? pICMS vICMS ";
    static const QString endereco = "xLgr nro xCpl? xBairro cMun xMun UF";
    static const Registro nfe{"refNFe"};
    static const Registro papel{"cUF AAMM CNPJ mod serie nNF", "refNF"};
    static const Registro cupom{"mod nECF nCOO", "refECF"};
    static const QHash<QString, Registro> registros{
        {"NOTA FISCAL", {"quantidade"}},
        {"A", {"versao Id"}},
        {"B",
         {"cUF cNF natOp mod serie nNF dhEmi dhSaiEnt? tpNF idDest cMunFG tpImp tpEmis cDV tpAmb finNFe indFinal "
          "indPres procEmi verProc [dhCont xJust]"}},
        {"BA02", nfe},
        {"B13", nfe},
        {"BA03", papel},
        {"B14", papel},
        {"BA20", cupom},
        {"B20j", cupom},
        {"C", {"xNome xFant IE IEST IM CNAE CRT"}},
        {"C02", {"CNPJ"}},
        {"C05", {endereco + " CEP cPais? xPais? fone?", "enderEmit"}},
        {"E", {"xNome indIEDest IE ISUF IM email"}},
        {"E02", {"CNPJ"}},
        {"E03", {"CPF"}},
        {"E05", {endereco + " CEP? cPais? xPais? fone?", "enderDest"}},
        {"G", {endereco}},
        {"G02", {"CNPJ"}},
        {"G02a", {"CPF"}},
        {"H", {"nItem infAdProd"}},
        {"I",
         {"cProd cEAN xProd NCM NVE? [CEST indEscala? CNPJFab?] cBenef? EXTIPI? CFOP uCom qCom vUnCom vProd "
          "cEANTrib uTrib qTrib vUnTrib vFrete? vSeg? vDesc? vOutro? indTot xPed? nItemPed? nFCI?"}},
        {"LA", {"cProdANP descANP pGLP? pGNn? pGNi? vPart? CODIF? qTemp? UFCons", "comb"}},
        {"M", {"vTotTrib?"}},
        {"N", {}},
        {"N02", {"orig CST modBC" + proprio + "[pFCP vFCP]", "ICMS00"}},
        {"N03", {"orig CST modBC" + proprio + fcp + st, "ICMS10"}},
        {"N04", {"orig CST modBC pRedBC" + proprio + fcp + desonerado, "ICMS20"}},
        {"N06", {"orig CST" + desonerado, "ICMS40"}},
        {"N07", {"orig CST modBC pRedBC? vBC pICMS vICMSOp pDif vICMSDif vICMS" + fcp, "ICMS51"}},
        {"N08", {"orig CST" + retido, "ICMS60"}},
        {"N09", {"orig CST modBC pRedBC" + proprio + fcp + st + desonerado, "ICMS70"}},
        {"N10", {"orig CST" + outros + fcp + "] [" + st + "]" + desonerado, "ICMS90"}},
        {"N10b", {"orig CST vBCSTRet vICMSSTRet vBCSTDest vICMSSTDest", "ICMSST"}},
        {"N10c", {"orig CSOSN pCredSN vCredICMSSN", "ICMSSN101"}},
        {"N10d", {"orig CSOSN", "ICMSSN102"}},
        {"N10e", {"orig CSOSN" + st + "pCredSN vCredICMSSN", "ICMSSN201"}},
        {"N10f", {"orig CSOSN" + st, "ICMSSN202"}},
        {"N10g", {"orig CSOSN" + retido, "ICMSSN500"}},
        {"N10h", {"orig CSOSN" + outros + "] [" + st + "] [pCredSN vCredICMSSN]", "ICMSSN900"}},
        {"NA",
         {"vBCUFDest vBCFCPUFDest? pFCPUFDest? pICMSUFDest pICMSInter pICMSInterPart vFCPUFDest? vICMSUFDest "
          "vICMSUFRemet",
          "ICMSUFDest"}},
        {"O", {"CNPJProd? cSelo? qSelo? cEnq"}},
        {"O07", {"CST vIPI"}},
        {"O08", {"CST", "IPINT"}},
        {"O10", {"vBC pIPI"}},
        {"O11", {"qUnid vUnid"}},
        {"Q", {}},
        {"Q02", {"CST vBC pPIS vPIS", "PISAliq"}},
        {"Q03", {"CST qBCProd vAliqProd vPIS", "PISQtde"}},
        {"Q04", {"CST", "PISNT"}},
        {"Q05", {"CST vPIS"}},
        {"Q07", {"vBC pPIS"}},
        {"S", {}},
        {"S02", {"CST vBC pCOFINS vCOFINS", "COFINSAliq"}},
        {"S03", {"CST qBCProd vAliqProd vCOFINS", "COFINSQtde"}},
        {"S04", {"CST", "COFINSNT"}},
        {"S05", {"CST vCOFINS"}},
        {"S07", {"vBC pCOFINS"}},
        {"W", {}},
        {"W02",
         {"vBC vICMS vICMSDeson vFCP vFCPUFDest vICMSUFDest vICMSUFRemet vBCST vST vFCPST vFCPSTRet vProd vFrete "
          "vSeg vDesc vII vIPI vIPIDevol vPIS vCOFINS vOutro vNF vTotTrib"}},
        {"X", {"modFrete"}},
        {"X03", {"xNome? IE? xEnder? xMun? UF?"}},
        {"X04", {"CNPJ"}},
        {"X05", {"CPF"}},
        {"X18", {"placa UF? RNTC?", "veicTransp"}},
        {"X26", {"qVol? esp? marca? nVol? pesoL? pesoB?", "vol"}},
        {"Y", {}},
        {"Y02", {"nFat vOrig vDesc vLiq", "fat"}},
        {"Y07", {"nDup dVenc vDup", "dup"}},
        {"YA", {"tPag vPag", "detPag"}},
        {"Z", {"infAdFisco? infCpl?", "infAdic"}},
    };
    return registros;
}

// Makes each bracket a symbol of its own, however it is spaced, and leaves "?" on its name: "[vBC
// pST?]" gives "[", "vBC", "pST?", "]".
QStringList simbolos(QString padrao)
{
    return padrao.replace("[", " [ ").replace("]", " ] ").split(u' ', Qt::SkipEmptyParts);
}

// The bare names, one for each column. An optional field still needs its column in the line, even
// when it is empty.
QStringList nomes(QString padrao)
{
    return padrao.remove(u'[').remove(u']').remove(u'?').split(u' ', Qt::SkipEmptyParts);
}

struct Trecho {
    QString xml;
    // True when at least one field inside is neither empty nor zero.
    bool temValor = false;
    // The first required element found empty. It becomes an error only if this part is kept.
    QString faltante;
};

/// Up to the end of the pattern, or of the bracket that is open.
Trecho monta(QStringList& simbolos, const Campos& campos)
{
    // Matches "", "0" and "0.00", but not "0.10".
    static const QRegularExpression vazioOuZero(R"(^(0+(\.0+)?)?$)");
    Trecho todo;
    // The list is shared with the recursive calls: each takes symbols up to its own "]", and the
    // caller goes on from there.
    while (!simbolos.isEmpty()) {
        const QString simbolo = simbolos.takeFirst();
        if (simbolo == "]")
            break;
        Trecho parte;
        if (simbolo == "[") {
            parte = monta(simbolos, campos);
        } else {
            const QString nome = simbolo.section(u'?', 0, 0);
            const QString valor = campos.value(nome);
            // Zero and empty differ here: "0.00" in a required field is written out and is not
            // missing, though it does not count as a value that would keep an optional part.
            parte = {Grupo(nome, EscapaXml(valor)), !vazioOuZero.match(valor).hasMatch(), valor.isEmpty() ? nome : ""};
        }
        // Dropping a part also drops its `faltante`, so required names inside an unused bracket
        // are no error. For "[vBCFCP pFCP vFCP]", the values 0.00, empty, 0.00 leave nothing,
        // while 100.00, empty, 2.00 keep the bracket and report pFCP as missing.
        if (!parte.temValor && (simbolo == "[" || simbolo.endsWith(u'?')))
            continue;
        todo.xml += parte.xml;
        todo.temValor |= parte.temValor;
        if (todo.faltante.isEmpty())
            todo.faltante = parte.faltante;
    }
    return todo;
}

} // namespace

QString Elementos(const QString& padrao, const Campos& campos)
{
    // `monta` empties the list that it reads.
    QStringList restantes = simbolos(padrao);
    const Trecho trecho = monta(restantes, campos);
    // Checked only at the outermost level, because an inner bracket with a missing name may still
    // be dropped.
    if (!trecho.faltante.isEmpty())
        throw Erro("Campo obrigatório não informado: " + trecho.faltante + ".");
    return trecho.xml;
}

// The content goes in as it stands, since it may itself be elements. Plain text must go through
// `EscapaXml` first.
QString Grupo(const QString& tag, const QString& conteudo)
{
    return conteudo.isEmpty() ? QString() : u'<' + tag + u'>' + conteudo + "</" + tag + u'>';
}

LinhasDaNota::LinhasDaNota(const QStringList& linhas)
{
    for (const QString& texto : linhas) {
        QStringList valores = texto.trimmed().split(u'|');
        Linha linha{valores.takeFirst()};
        // Counts from 1 in the list received, so blank lines that the caller has already removed
        // are not counted.
        const QString lugar = QString("Linha %1: ").arg(m_linhas.size() + 1);
        if (!leiaute().contains(linha.tag))
            throw Erro(lugar + "tag desconhecida '" + linha.tag + "'.");
        // One closing bar is allowed, and only one is removed. "H|1||" gives "1" and an empty
        // infAdProd, but "H|1|" gives a single value and is refused, so an empty last field needs
        // its own bar.
        if (!valores.isEmpty() && valores.last().isEmpty())
            valores.removeLast();
        const QStringList esperados = nomes(leiaute()[linha.tag].padrao);
        // Equal sizes are what make the pairing by index below valid.
        if (valores.size() != esperados.size())
            throw Erro(
                lugar
                + QString("%1 tem %2 campos, e não %3.").arg(linha.tag).arg(esperados.size()).arg(valores.size()));
        for (qsizetype i = 0; i < valores.size(); ++i)
            linha.campos[esperados[i]] = valores[i].trimmed();
        m_linhas << linha;
    }
}

Campos LinhasDaNota::campos(const QStringList& tags)
{
    // At the end `proxima` is empty and matches no tag, so this also stops the cursor from running
    // past the list.
    if (!vem(tags))
        foraDeOrdem(tags.join(" ou "));
    return m_linhas[m_atual++].campos;
}

QString LinhasDaNota::xml(const QStringList& tags)
{
    // Looked up before `campos`, which moves the cursor to the following line. If the tag is not
    // one of those wanted, `campos` throws before this is used.
    const Registro registro = leiaute().value(proxima());
    const Campos valores = campos(tags);
    const QString elementos = Elementos(registro.padrao, valores);
    return registro.grupo.isEmpty() ? elementos : Grupo(registro.grupo, elementos);
}

void LinhasDaNota::exigeFim() const
{
    if (m_atual < m_linhas.size())
        foraDeOrdem("o fim do arquivo");
}

// At the end of the file the tag is shown as ''.
void LinhasDaNota::foraDeOrdem(const QString& esperado) const
{
    throw Erro(QString("Linha %1: '%2' fora de ordem; esperado %3.").arg(m_atual + 1).arg(proxima(), esperado));
}

// An unknown tag gives an empty pattern. The group's name is not part of the result.
QString PadraoDe(const QString& tag)
{
    return leiaute().value(tag).padrao;
}
