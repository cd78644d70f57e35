/*
 * Builds the text of NFC-e notes by setting named fields of a dataset, then signs, wraps and
 * checks that text. `abreNota` begins a note, `item` and `registro` add to it, and `salva` returns
 * it. `assina` turns the infNFe text into the NFe element from which `protocoloDe` and `nfeProcDe`
 * are filled. The building methods share one current note and one item counter, so `abreNota` has
 * to come before the others.
 */
#include "nfce/document/support/TesteDeNota.h"

#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

TesteDeNota::TesteDeNota()
{
    usaEsquema(pl_009);
}

void TesteDeNota::usaEsquema(TVersaoEsquema versao)
{
    nota.SetVersaoEsquema(versao);
    nota.SetXMLDicionario(DicionarioEmbutido);
}

void TesteDeNota::preenche(const QString& campos)
{
    // Splits at each semicolon and then at the first equals sign, so a value may hold "=" but not
    // ";". An empty text sets nothing.
    for (const QStringView campo : QStringTokenizer(campos, u';', Qt::SkipEmptyParts)) {
        const qsizetype igual = campo.indexOf('=');
        nota.Campo(campo.left(igual).toLatin1().constData()) = campo.mid(igual + 1).toString();
    }
}

void TesteDeNota::registro(std::string_view parte, const QString& campos)
{
    nota.IncluirParte(parte);
    preenche(campos);
    nota.SalvarParte(parte);
}

void TesteDeNota::abreNota(const QString& campos)
{
    m_itens = 0;
    nota.Incluir();
    nota.Campo("dhEmi_B09") = Agora().toOffsetFromUtc(-3 * 3600).toString(Qt::ISODate);
    preenche("versao_A02=4.00;cUF_B02=35;cNF_B03=1234;natOp_B04=VENDA;mod_B06=65;serie_B07=1;nNF_B08=123;tpNF_B11=1;"
             "idDest_B11a=1;cMunFG_B12=3550308;tpImp_B21=4;tpEmis_B22=1;tpAmb_B24=1;finNFe_B25=1;indFinal_B25a=1;"
             "indPres_B25b=1;procEmi_B26=0;verProc_B27=1.0;CNPJ_C02=11222333000181;xNome_C03=Pão & Cia Ltda;"
             "xLgr_C06=Rua das Flores;nro_C07=100;xBairro_C09=Centro;cMun_C10=3550308;xMun_C11=São Paulo;UF_C12=SP;"
             "CEP_C13=01001000;IE_C17=110042490114;CRT_C21=3;modFrete_X02=9;"
             "vBC_W03=20.00;vICMS_W04=3.60;vProd_W07=20.00;vNF_W16=20.00");
    for (const char* total :
         {"vICMSDeson_W04a", "vFCP_W04h", "vBCST_W05", "vST_W06", "vFCPST_W06a", "vFCPSTRet_W06b", "vFrete_W08",
          "vSeg_W09", "vDesc_W10", "vII_W11", "vIPI_W12", "vIPIDevol_W12a", "vPIS_W13", "vCOFINS_W14", "vOutro_W15"})
        nota.Campo(total) = "0.00";
    // The caller's fields go last and so replace the defaults: "vNF_W16=30.00" overrides the 20.00
    // above.
    preenche(campos);
}

void TesteDeNota::item(const QString& campos)
{
    nota.IncluirItem();
    nota.Campo("nItem_H02") = QString::number(++m_itens);
    preenche("cProd_I02=7;cEAN_I03=SEM GTIN;xProd_I04=Pão de queijo;NCM_I05=19059090;CFOP_I08=5102;uCom_I09=UN;"
             "qCom_I10=2.0000;vUnCom_I10a=5.0000;vProd_I11=10.00;cEANTrib_I12=SEM GTIN;uTrib_I13=UN;qTrib_I14=2.0000;"
             "vUnTrib_I14a=5.0000;indTot_I17b=1;orig_N11=0");
    preenche(campos);
    nota.SalvarItem();
}

QString TesteDeNota::salva()
{
    nota.Salvar();
    return nota.LoteNFCe.last();
}

QString TesteDeNota::notaCompleta(const QString& campos)
{
    abreNota(campos);
    // The two items of 10.00 make the 20.00 that `abreNota` wrote as total, and the payments
    // balance it: 10.00 + 15.00 - 5.00 of change.
    item();
    item();
    registro("YA", "tPag_YA02=03;vPag_YA03=10.00;tpIntegra_YA04a=2");
    registro("YA", "tPag_YA02=01;vPag_YA03=15.00");
    preenche("vTroco_YA09=5.00");
    return salva();
}

QString TesteDeNota::assina(const QString& infNFe)
{
    // The certificate is issued at the first signature and reused while its name stays set. Its
    // PEM is left in the folder for `queixasDoXmlsec`, which therefore needs `assina` to have run.
    if (servidor.CertificateSettings.Name.isEmpty()) {
        const Credencial loja = Credencial::emite({.titular = "PAO E CIA LTDA:11222333000181"});
        servidor.CertificateSettings.Name = PastaDeCertificados().instala(loja.pkcs12("1234"), "1234").titular();
        GravaArquivo(pasta + "loja.pem", loja.certificado.pem());
    }
    QString xml =
        servidor.SignXml("<NFe xmlns=\"" + NamespaceNFe + "\">" + infNFe + "</NFe>", "NFe" + GetChaveDoId(infNFe));
    const QString link = GerarLinkQRCode(DocumentoXml(xml).raiz(), VersaoQRCode::V2, qrCode);
    // The supplement goes between infNFe and the signature, the place that the layout gives it.
    // The signature refers to infNFe by its Id, so adding a sibling afterwards does not break it.
    return xml.insert(xml.lastIndexOf("<Signature "),
                      "<infNFeSupl><qrCode>" + EscapaXml(link)
                          + "</qrCode><urlChave>www.nfce.fazenda.sp.gov.br/consulta</urlChave></infNFeSupl>");
}

QString TesteDeNota::protocoloDe(const QString& assinada, int cStat)
{
    return PreencheModelo("<infProt Id=\"ID135260000000001\"><tpAmb>1</tpAmb><verAplic>SP_1</verAplic><chNFe>%s</chNFe>"
                          "<dhRecbto>2026-03-05T09:20:31-04:00</dhRecbto><nProt>135260000000001</nProt>"
                          "<digVal>%s</digVal><cStat>%s</cStat><xMotivo>Uso &amp; situação</xMotivo></infProt>",
                          {GetChaveDoId(assinada), GetValorTag("DigestValue", assinada), QString::number(cStat)});
}

QString TesteDeNota::nfeProcDe(const QString& assinada, int cStat)
{
    return PreencheModelo(IDfeUtilitarios::ReadTextFile(modelos + "envioxml_dest.xml"),
                          {assinada, protocoloDe(assinada, cStat)});
}

QString TesteDeNota::queixasDoXmllint(const QString& xml, const QString& esquema)
{
    const Execucao leitura = Executa(
        "xmllint", {"--noout", "--schema", qEnvironmentVariable("NFE_ESQUEMAS") + '/' + esquema, "-"}, xml.toUtf8());
    return leitura.codigo == 0 ? QString() : "xmllint: " + leitura.erros;
}

QString TesteDeNota::queixasDoXmlsec(const QString& xml)
{
    // Without a DTD xmlsec1 does not know which attribute is an identifier, so it is told that Id
    // of infNFe is one.
    const Execucao leitura = Executa(
        "xmlsec1", {"--verify", "--trusted-pem", pasta + "loja.pem", "--id-attr:Id", "infNFe", "-"}, xml.toUtf8());
    return leitura.codigo == 0 ? QString() : "xmlsec1: " + leitura.erros;
}
