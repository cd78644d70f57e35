/*
 * Checks how single values are read out of fiscal documents on disk. One path loads a whole XML or
 * text document into memory and then looks up nested names in it, turning out display text. The
 * other, LerTagXML, goes to the disk file at each call, takes one tag by its occurrence and can
 * delete the file afterwards.
 */
#include "fiscal_files/LeitorXmlFiscal.h"

#include "platform/Arquivos.h"
#include "support/Teste.h"

using LeitorXmlFiscal = Teste;

TEST_F(LeitorXmlFiscal, ValuesComeDecodedInCapitalsAndInBrazilianFormat)
{
    // The entity in "&amp;lt;" is escaped twice, so a single decoding leaves "&lt;", which the
    // capitals turn into "&LT;". Decoding twice would give "<".
    GravaArquivo(
        pasta + "nota.xml",
        "<NFe><ide><dEmi>2019-07-26</dEmi><dhEmi>2019-07-26T10:00:00-03:00</dhEmi></ide>\r\n"
        "<emit><xNome>Pão &amp; A&#231;&#xFA;car &amp;lt;</xNome></emit><dest><xNome>Zé</xNome></dest>\n"
        "<det nItem=\"1\"><cProd>123.45</cProd><vProd>1234.5</vProd><vUn>1.2345000000</vUn><vDesc>-1.50</vDesc></det></NFe>");
    const XmlEmMemoria xml = *fisco_CarregaXml(pasta + "nota.xml");
    const std::pair<QStringList, QString> casos[] = {
        {{"ide", "dEmi"}, "26/07/2019"},
        {{"dhEmi"}, "2019-07-26T10:00:00-03:00"},
        {{"emit", "xNome"}, "PÃO & AÇÚCAR &LT;"},
        {{"dest", "xNome"}, "ZÉ"},
        {{"cProd"}, "123.45"},
        {{"vProd"}, "1.234,5"},
        {{"vUn"}, "1,2345000000"},
        {{"vDesc"}, "-1.50"},
        {{"det", "vProd"}, ""},
        {{"ide", "xNome"}, ""},
    };
    for (const auto& [caminho, valor] : casos)
        EXPECT_EQ(fisco_LeValorXml(xml, caminho), valor);

    EXPECT_FALSE(fisco_CarregaXml(pasta + "outra.xml"));
    EXPECT_TRUE(operador.viu("inexistente"));
}

TEST_F(LeitorXmlFiscal, ReadsLinesOfFieldsInWindows1252)
{
    // "Nome:" also stands under "Emitente", so the lookup must start after the "Destinatário" line
    // to reach José.
    GravaLinhas(pasta + "nota.txt", {" Emitente ", "Nome: outro", "Destinatário", "Nome:José", "Fim:1"});
    const XmlEmMemoria texto = *fisco_CarregaXml(pasta + "nota.txt", "|");

    EXPECT_EQ(fisco_LeValorXml(texto, {"Destinatário|", "Nome:"}), "JOSÉ");
    EXPECT_EQ(fisco_LeValorXml(texto, {"Fim:"}), "");
}

TEST_F(LeitorXmlFiscal, AnAnswerIsDeletedOnlyOnceItsElementIsFound)
{
    const QString resposta = pasta + "resposta.xml";
    GravaArquivo(resposta,
                 "<ret><cStat>104</cStat><prot><CSTAT>1\r\n00</CSTAT><xMotivo>Ok</xMotivo><aberto>x</prot></ret>");

    EXPECT_EQ(LerTagXML(resposta, " <xmotivo> "), "Ok");
    EXPECT_EQ(LerTagXML(resposta, "aberto"), "");
    // A third occurrence does not exist, so the file must survive the deletion asked for. The
    // second is found as CSTAT, whatever its case, and loses its line break: "1\r\n00" gives
    // "100".
    EXPECT_EQ(LerTagXML(resposta, "cStat", {.ocorrencia = 3, .apagarArquivo = true}), "");
    EXPECT_EQ(LerTagXML(resposta, "cStat", {.ocorrencia = 2, .apagarArquivo = true}), "100");
    EXPECT_THAT(falhaDe([&] { LerTagXML(resposta, "cStat"); }), Contem("resposta.xml"));
}
