/*
 * Builds the XML of a supplier's Brazilian electronic invoice (NF-e) from a plain test structure.
 * The text grows by nesting: items become det blocks, totals are summed from the same item
 * strings, and nfe() joins both with fixed header data and a signature; xml() then adds the
 * protocol and grava() writes the result to disk. Taxes and charges travel as blank-separated
 * "name=value" lists, which campos turns into elements and valorDe searches for amounts. The
 * access key is recomputed from the fields wherever it appears, so the Id, the signature reference
 * and the protocol agree.
 */
#include "purchasing/support/NotaDeFornecedor.h"

#include "core/fiscal/TextosNFe.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "platform/Xml.h"
#include "support/Teste.h"

namespace {

const QString espaco = "http://www.portalfiscal.inf.br/nfe";

// Inserts the content as it stands, because it is often XML already; free text has to be escaped
// by the caller.
QString em(const QString& nome, const QString& conteudo)
{
    return "<" + nome + ">" + conteudo + "</" + nome + ">";
}

/// "a=1 b=2" as elements; "_" stands for a blank.
QString campos(const QString& pares)
{
    QString xml;
    // Skipping empty parts lets callers leave an optional piece blank or end with a space. Only
    // the first "=" divides name from value, so a value may contain more of them.
    for (const QString& par : pares.split(u' ', Qt::SkipEmptyParts))
        xml += em(par.section(u'=', 0, 0), par.section(u'=', 1).replace(u'_', u' '));
    return xml;
}

Currency valorDe(const QString& nome, const ItemDeFornecedor& item)
{
    // The leading blank makes whole names match: " vICMS=" is not found inside " vICMSST=". The
    // IPI list has its own vBC, so it is searched only for vIPI and cannot be mistaken for the
    // ICMS base.
    const QString pares = " " + item.encargos + " " + (nome == "vIPI" ? item.ipi : item.icms);
    // Takes the text after the first match up to the next blank, so "vICMSST=14.54" gives 14.54.
    // Text that yields no amount counts as zero.
    return Currency::deTexto(pares.section(" " + nome + "=", 1).section(u' ', 0, 0)).value_or(0);
}

bool ehServico(const ItemDeFornecedor& item)
{
    return item.icms.startsWith("ISSQN");
}

QString det(const ItemDeFornecedor& item, int numero, bool antiga)
{
    // An item without a code gets an empty element in layout 3.10 and the literal "SEM GTIN"
    // otherwise. That literal contains a blank, so it must go through em; campos would split it.
    const QString ean = !item.cEan.isEmpty() ? item.cEan : antiga ? "" : "SEM GTIN";
    const QString quant = item.quant.texto();
    // With one piece per unit the original text is kept, digits included. Otherwise the price is
    // spread over the pieces: 120.00 for 2 boxes of 12 gives 120 / 24 = 5.00.
    const QString unitarioDaPeca =
        item.pecas == 1 ? item.unitario : Currency(item.vProd / (item.quant * item.pecas)).texto();
    const QString produto = em("cProd", EscapaXml(item.cProd)) + em("cEAN", ean) + em("xProd", EscapaXml(item.xProd))
        + em("NCM", item.ncm) + (item.cest.isEmpty() ? "" : em("CEST", item.cest))
        + campos(QString("CFOP=%1 uCom=%5 qCom=%2 vUnCom=%3 vProd=%4")
                     .arg(item.cfop, quant, item.unitario, item.vProd.texto(2), item.uCom))
        + em("cEANTrib", item.eanPeca.isEmpty() ? ean : item.eanPeca)
        + campos("uTrib=" + item.uTrib + " qTrib=" + Currency(item.quant * item.pecas).texto()
                 + " vUnTrib=" + unitarioDaPeca + " " + item.encargos)
        + em("indTot", item.noTotal ? "1" : "0");
    // The first word of icms names the group element and the rest are its fields.
    const QString grupo = em(item.icms.section(u' ', 0, 0), campos(item.icms.section(u' ', 1)));
    // A service group sits directly under imposto, while the others need the ICMS wrapper. The PIS
    // and COFINS amounts are 1.60% and 7.60% of 10.00, and totais adds the same 0.16 and 0.76 per
    // item, so change them together.
    const QString imposto = (ehServico(item) ? grupo : em("ICMS", grupo))
        + (item.ipi.isEmpty() ? "" : em("IPI", campos("cEnq=999") + em("IPITrib", campos("CST=50 " + item.ipi))))
        + em("PIS", em("PISAliq", campos("CST=01 vBC=10.00 pPIS=1.60 vPIS=0.16")))
        + em("COFINS", em("COFINSAliq", campos("CST=01 vBC=10.00 pCOFINS=7.60 vCOFINS=0.76")));
    return QString("<det nItem=\"%1\">").arg(numero) + em("prod", produto) + em("imposto", imposto) + "</det>";
}

// Sums what the det blocks declare, so the totals follow the item strings. For the two items of
// NotaDeCampinas, vNF is 2190.00 of products + 14.54 of ST + 2.00 of insurance = 2206.54.
QString totais(const NotaDeFornecedor& nota)
{
    QMap<QString, Currency> soma{{"vII", nota.vII}, {"vIPIDevol", nota.vIPIDevol}};
    for (const ItemDeFornecedor& item : nota.itens) {
        for (const char* nome :
             {"vBC", "vICMS", "vICMSDeson", "vBCST", "vFCPST", "vFrete", "vSeg", "vDesc", "vOutro", "vIPI"})
            soma[nome] += valorDe(nome, item);
        soma["vST"] += valorDe("vICMSST", item);
        // An item left out of the total adds zero here, but its taxes and charges are still
        // summed. Indexing creates the key, so vServ exists as soon as one service item is seen.
        soma[ehServico(item) ? "vServ" : "vProd"] += item.noTotal ? item.vProd : 0;
        soma["vPIS"] += 0.16_rs;
        soma["vCOFINS"] += 0.76_rs;
        // The item's own indDeduzDeson decides when present, even against the note's setting; the
        // note's flag applies only to items that don't mention it.
        if (item.icms.contains("indDeduzDeson") ? item.icms.contains("indDeduzDeson=1") : nota.deduzDesoneracao)
            soma["vNF"] -= valorDe("vICMSDeson", item);
    }
    // Reading with value() doesn't insert missing keys. Using operator[] would create vServ and
    // make the ISSQNtot block appear in notes without services.
    for (const char* parte :
         {"vProd", "vST", "vFCPST", "vFrete", "vSeg", "vOutro", "vII", "vIPI", "vIPIDevol", "vServ"})
        soma["vNF"] += soma.value(parte);
    soma["vNF"] -= soma.value("vDesc");

    // The list fixes both which totals are written and their sequence, which the schema of each
    // layout prescribes.
    const QString ordem = nota.versao == "3.10"
        ? "vBC vICMS vICMSDeson vBCST vST vProd vFrete vSeg vDesc vII vIPI vPIS vCOFINS vOutro vNF"
        : "vBC vICMS vICMSDeson vFCP vBCST vST vFCPST vFCPSTRet vProd vFrete vSeg vDesc vII vIPI vIPIDevol vPIS "
          "vCOFINS vOutro vNF";
    QString xml;
    for (const QString& nome : ordem.split(u' '))
        xml += em(nome, soma.value(nome).texto(2));
    const QString servicos = campos("vServ=" + soma.value("vServ").texto(2) + " dCompet=" + DataNFe(nota.emissao));
    return em("total", em("ICMSTot", xml) + (soma.contains("vServ") ? em("ISSQNtot", servicos) : ""));
}

// Only the reference URI varies, and it must name the Id of infNFe. The digest, signature and
// certificate are constant text, not calculated from the note.
QString assinatura(const QString& chave)
{
    const QString dsig = "http://www.w3.org/2000/09/xmldsig#", c14n = "http://www.w3.org/TR/2001/REC-xml-c14n-20010315";
    return QString(R"(<Signature xmlns="%1"><SignedInfo><CanonicalizationMethod Algorithm="%2"/>)"
                   R"(<SignatureMethod Algorithm="%1rsa-sha1"/><Reference URI="#NFe%3"><Transforms>)"
                   R"(<Transform Algorithm="%1enveloped-signature"/><Transform Algorithm="%2"/></Transforms>)"
                   R"(<DigestMethod Algorithm="%1sha1"/><DigestValue>AAAA</DigestValue></Reference></SignedInfo>)"
                   R"(<SignatureValue>AAAA</SignatureValue><KeyInfo><X509Data><X509Certificate>AAAA)"
                   R"(</X509Certificate></X509Data></KeyInfo></Signature>)")
        .arg(dsig, c14n, chave);
}

} // namespace

QString NotaDeFornecedor::chave() const
{
    // Forms 43 digits: 2 + 4 for year and month + 14 + 2 + 3 + 9 + 9, and the check digit makes
    // 44. An 11-digit CPF is padded with three zeros. The fixed parts repeat cUF, mod, tpEmis and
    // cNF from the ide block in nfe(), so they must change together.
    const QString digitos = "35" + emissao.toString("yyMM") + emitente.rightJustified(14, u'0') + "55"
        + ComZeros(3, serie) + ComZeros(9, numero) + "112345678";
    return digitos + CalculaDigitoChaveNFe(digitos);
}

QString NotaDeFornecedor::nfe() const
{
    const bool antiga = versao == "3.10";
    QString referencias;
    for (const QString& referida : referidas)
        referencias += em("NFref", em("refNFe", referida));
    // For newer layouts %1 is empty and leaves a double blank, which campos ignores. cDV is the
    // last digit of the key.
    QString corpo = em("ide",
                       campos(QString("cUF=35 cNF=12345678 natOp=Venda_de_produção %1 mod=55 serie=%2 nNF=%3 "
                                      "dhEmi=%4T08:30:00-03:00 tpNF=1 idDest=1 cMunFG=3509502 tpImp=1 tpEmis=1 cDV=%5 "
                                      "tpAmb=%6 finNFe=1 indFinal=0 indPres=9 procEmi=0 verProc=1.0")
                                  .arg(antiga ? "indPag=1" : "", QString::number(serie), QString::number(numero),
                                       DataNFe(emissao), chave().right(1), QString::number(tpAmb)))
                           + referencias);
    corpo += em("emit",
                em(emitente.size() == 14 ? "CNPJ" : "CPF", emitente) + em("xNome", "Armazém São João Ltda")
                    + em("enderEmit",
                         campos("xLgr=Avenida_das_Amoreiras nro=1200 xBairro=São_Bernardo cMun=3509502 xMun=Campinas "
                                "UF=SP CEP=13030405"))
                    + campos("IE=110042490114 CRT=" + QString::number(crt)));
    corpo += em("dest",
                campos("CNPJ=" + destinatario + " xNome=Mercado_Boa_Compra_Ltda")
                    + em("enderDest",
                         campos("xLgr=Rua_das_Palmeiras nro=100 xBairro=Centro cMun=3550308 xMun=São_Paulo UF=SP "
                                "fone=1130001000"))
                    + campos("indIEDest=1 IE=110042490114 email=Contato@boacompra.example"));
    // The increment comes before the use, so nItem starts at 1.
    for (int numeroDoItem = 0; const ItemDeFornecedor& item : itens)
        corpo += det(item, ++numeroDoItem, antiga);
    corpo += totais(*this) + em("transp", campos("modFrete=9"));
    if (vencimento.isValid())
        corpo += em("cobr", em("dup", campos("nDup=001 dVenc=" + DataNFe(vencimento) + " vDup=100.00")));
    if (!antiga)
        corpo += em("pag", em("detPag", campos("tPag=90 vPag=0.00")));
    // The body is appended after arg() has run, so a percent sign in a product name is not taken
    // as a placeholder.
    return QString(R"(<NFe xmlns="%1"><infNFe Id="NFe%2" versao="%3">)").arg(espaco, chave(), versao) + corpo
        + "</infNFe>" + assinatura(chave()) + "</NFe>";
}

QString NotaDeFornecedor::xml() const
{
    const QString protocolo =
        campos(QString("tpAmb=%4 verAplic=SP1 chNFe=%1 dhRecbto=%2T08:31:00-03:00 "
                       "nProt=135000000000001 cStat=%3")
                   .arg(chave(), DataNFe(emissao), QString::number(cStat), QString::number(tpAmb)))
        + em("xMotivo", xMotivo);
    // One arg() call replaces all markers in a single pass; chained calls would scan the inserted
    // note again and could alter a "%1" in its text.
    return QString(R"(<nfeProc xmlns="%1" versao="%2">%3<protNFe versao="%2">%4</protNFe></nfeProc>)")
        .arg(espaco, versao, nfe(), em("infProt", protocolo));
}

QString NotaDeFornecedor::grava(const QString& arquivo) const
{
    GravaArquivo(arquivo, R"(<?xml version="1.0" encoding="UTF-8"?>)" + xml().toUtf8() + '\n');
    return arquivo;
}

// Returns the validator's messages, or an empty string when the note is valid or when NFE_ESQUEMAS
// is unset and nothing was checked.
QString NotaDeFornecedor::queixasDoEsquema() const
{
    const QString esquemas = qEnvironmentVariable("NFE_ESQUEMAS");
    if (esquemas.isEmpty())
        return {};
    const bool antiga = versao == "3.10";
    // Layout 3.10 is checked as the bare NFe, the other as the whole nfeProc. The "-" makes
    // xmllint read the document from standard input.
    const Execucao leitura =
        Executa("xmllint", {"--noout", "--schema", esquemas + (antiga ? "/nfe_v3.10.xsd" : "/procNFe_v4.00.xsd"), "-"},
                (antiga ? nfe() : xml()).toUtf8());
    // The exit code decides, since xmllint also writes to the error stream on success.
    return leitura.codigo == 0 ? QString() : leitura.erros;
}

NotaDeFornecedor NotaDeCampinas()
{
    // The amounts are consistent and should be changed together. First item: 18% of 1990.00 =
    // 358.20. Second: 200.00 + 2.00 insurance = 202.00, 18% is 36.36; with the 40% margin the ST
    // base is 282.80, and 18% of it less 36.36 leaves 14.54.
    return {.itens = {{.cProd = "CF-250",
                       .quant = 300,
                       .unitario = "6.6333333333",
                       .vProd = 1990,
                       .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=1990.00 pICMS=18.00 vICMS=358.20"},
                      {.cProd = "AB-100",
                       .cEan = "",
                       .xProd = "Cerveja artesanal 1L",
                       .cfop = "5401",
                       .quant = 10,
                       .unitario = "20.00",
                       .vProd = 200,
                       .encargos = "vSeg=2.00",
                       .icms = "ICMS10 orig=0 CST=10 modBC=3 vBC=202.00 pICMS=18.00 vICMS=36.36 modBCST=4 "
                               "pMVAST=40.00 vBCST=282.80 pICMSST=18.00 vICMSST=14.54",
                       .ncm = "22030000",
                       .cest = "0302100"}}};
}
