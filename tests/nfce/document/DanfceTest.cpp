/*
 * Feeds signed notes and parameter text to a DANFCE component, then reads the result back as text,
 * decoded barcodes or exported files. The fixture signs a note, wraps it in a protocol when it
 * must count as authorised, and hands it to com, which loads the shared component before Imprimir
 * or Visualizar runs. Finished jobs pile up in impressos, so a check on the last record depends on
 * the calls before it. The last two tests bypass the component and exercise the report data, its
 * JSON form and the text helpers directly.
 */
#include "nfce/document/Excecoes.h"
#include "nfce/document/TDfeNFCeDanfce.h"
#include "nfce/document/TextosXml.h"
#include "nfce/document/danfce/Serializador.h"
#include "nfce/document/danfce/Textos.h"
#include "nfce/document/support/TesteDeNota.h"
#include "platform/Arquivos.h"

namespace {

// Has no trailing semicolon, so a test that appends more fields must supply one.
const QString emContingencia = "tpEmis_B22=9;dhCont_B28=2026-03-05T10:00:00-03:00;xJust_B29=Sem conexao com Internet.";

class Danfce : public TesteDeNota {
protected:
    /// The first line that names a parameter holds.
    TDfeNFCeDanfce& com(const QString& xml, const QString& parametros = {})
    {
        // Overwrites the XML and the parameters of the same component, so nothing set by an
        // earlier call in the test carries over.
        danfce.XML = xml;
        // The defaults go last so that a test's own line wins: "ExibirDetalhamento=False" comes
        // before the -1 here and hides the items.
        danfce.Params = parametros + "\r\nVersaoManual=6.0\r\nModeloDanfce=" + ModeloDanfceEmbutido
            + "\r\nExibirDetalhamento=-1\r\nLineDelimiter=|\r\nFraseContingencia=Impresso em contingência";
        return danfce;
    }

    // Collapsing line breaks and runs of blanks lets an expected text span several columns or
    // wrapped lines.
    QString impresso() const { return impressos.texto().simplified(); }
    // The link is escaped inside the XML, while a decoded barcode holds the plain characters, so
    // it is unescaped before comparing.
    static QString linkDe(const QString& xml) { return DesescapaXml(GetValorTag("qrCode", xml)); }

    TDfeNFCeDanfce danfce;
};

} // namespace

TEST_F(Danfce, AnAuthorisedNotePrintsEveryDivisionAndItsOwnQrCode)
{
    // The amounts agree with each other: 1248.66 - 5.00 = 1243.66 to pay, and the payments of
    // 1100.00 + 100.00 + 50.00 = 1250.00 leave 6.34 in change.
    abreNota(
        "CPF_E03=52998224725;xNome_E04=Maria da Silva;xLgr_E06=NAO INFORMADO;nro_E07=1;xBairro_E09=Nao informado;"
        "cMun_E10=3550308;xMun_E11=SAO PAULO;UF_E12=SP;CEP_E13=01226010;indIEDest_E16a=9;vProd_W07=1248.66;vDesc_W10=5.00;"
        "vNF_W16=1243.66;vTotTrib_W16a=310.20;infCpl_Z03=Operador: Ana | Trocas somente em até trinta dias, com "
        "este documento e a embalagem original do produto. | ");
    item();
    item("cProd_I02=7891000100103;xProd_I04=Queijo minas padrão meia cura artesanal da Serra da Canastra;uCom_I09=KG;"
         "qCom_I10=0.3550;vUnCom_I10a=39.9000;vProd_I11=14.16;infAdProd_V01=Lote 12");
    item("xProd_I04=Forno elétrico;qCom_I10=1.0000;vUnCom_I10a=1224.5000;vProd_I11=1224.50");
    registro("YA", "tPag_YA02=03;vPag_YA03=1100.00");
    registro("YA", "tPag_YA02=99;xPag_YA02a=Vale da loja;vPag_YA03=100.00");
    registro("YA", "tPag_YA02=01;vPag_YA03=50.00");
    preenche("vTroco_YA09=6.34");
    const QString assinada = assina(salva());

    // TokenNFCe and ValorTroco contradict the note on purpose. The printed change must stay 6,34
    // and the barcode must stay the note's own link. Status 150 has to pass as authorised.
    com(nfeProcDe(assinada, 150),
        "Impressora=Bobina\r\nQtdeCopias=2\r\nTokenNFCe=OUTRO\r\nParamsAvancados=ValorTroco= 9,99;ValorRecebido= 1.250,00")
        .Imprimir();
    const QString chave = GetChaveDoId(assinada);
    // The key prints in groups of four. The group at offset 4 mixes the month with the start of
    // the CNPJ, so it is taken from the real key. Quantities lose padding zeros (0.3550 becomes
    // 0,355), and payment type 99 prints its own description.
    for (const QString& trecho : QStringList{
             "Pão & Cia Ltda", "CNPJ: 11.222.333/0001-81", "0,355 KG 39,90 14,16", "Lote 12", "Qtde. total de itens 3",
             "Valor total R$ 1.248,66", "Desconto R$ -5,00", "Valor a Pagar R$ 1.243,66",
             "Cartão de Crédito 1.100,00 Vale da loja 100,00", "Valor recebido R$ 1.250,00", "Troco R$ 6,34",
             "www.nfce.fazenda.sp.gov.br/consulta", chave.mid(4, 4) + " 2223 3300 0181 6500 1000 0001 2310 0001",
             "CONSUMIDOR - CPF 529.982.247-25", "NFC-e nº 000000123", "135260000000001",
             "autorização: 05/03/2026 10:20:31", "R$ 310,20", "a embalagem original do produto."})
        EXPECT_THAT(impresso(), Contem(trecho));
    // The district was filled with "Nao informado", which must be dropped, and a normally issued
    // note must not carry the contingency banner.
    EXPECT_THAT(impresso(), testing::Not(testing::AnyOf(Contem("EMITIDA EM"), Contem("informado"))));
    EXPECT_EQ(impressos.registros.last().destino->impressora, "Bobina");
    EXPECT_EQ(impressos.registros.last().destino->copias, 2);
    EXPECT_EQ(impressos.ultimo().paginas.first().tamanho.width(), 80);
    EXPECT_EQ(LeCodigosDeBarras(impressos.imagem()), QStringList{linkDe(assinada)});
}

TEST_F(Danfce, ContingencyHomologationCancellationAndPreviewAreMarked)
{
    const QString pendente = assina(notaCompleta(emContingencia + ";tpAmb_B24=2"));
    com(pendente, "ImprimirTarjaCancelada=1\r\nParamsAvancados=QRCodeLateral=1;IdentificacaoVia=Via Consumidor")
        .Visualizar();
    // A preview is recorded without a destination, unlike the printed job in the test above.
    EXPECT_FALSE(impressos.registros.last().destino);
    for (const char* marca : {"NOTA CANCELADA", "EMITIDA EM CONTINGÊNCIA Pendente de autorização", "SEM VALOR FISCAL"})
        EXPECT_EQ(impresso().count(marca), 2) << marca;
    for (const char* trecho : {"[Sem conexao com Internet.]", "CONSUMIDOR NÃO IDENTIFICADO", "Via Consumidor"})
        EXPECT_THAT(impresso(), Contem(trecho));
    EXPECT_EQ(LeCodigosDeBarras(impressos.imagem()), QStringList{linkDe(pendente)});

    // With a protocol the contingency note is no longer pending, and the cancellation mark goes
    // because the parameters were replaced.
    com(nfeProcDe(pendente), "ExibirDetalhamento=False").Visualizar();
    for (const char* ausente : {"Pendente", "CANCELADA", "Pão de queijo"})
        EXPECT_THAT(impresso(), testing::Not(Contem(ausente)));

    // A normal note without a protocol can be previewed once the business rules are off; Imprimir
    // refuses such a note while they are on.
    com(assina(notaCompleta()), "ValidarRegrasNegocio=0").Visualizar();
    EXPECT_THAT(impresso(), Contem("PREVISÃO DE DANFCE. SEM VALOR FISCAL"));
}

TEST_F(Danfce, EachNoteOfABatchGetsItsPageAndALinkIsBuiltWhenItHasNone)
{
    const QString primeira = assina(notaCompleta());
    const QString segunda = assina(notaCompleta("nNF_B08=124;" + emContingencia));
    // Dropping infNFeSupl leaves the signature intact, since that covers infNFe only, and forces
    // the link to be rebuilt from the URL and token below.
    const QString semLink = QString(segunda).remove(TrechosXml(segunda, "infNFeSupl").first());
    const QString parametros = "URLSefazProd=" + qrCode.urlProducao + "\r\nTokenNFCe=" + qrCode.token;
    // The two documents are simply joined, one with a protocol and one without, under no common
    // root.
    com(nfeProcDe(primeira) + semLink, parametros).Imprimir();
    EXPECT_EQ(impresso().count("Qtde. total de itens 2"), 2);
    EXPECT_EQ(impresso().count("Pão de queijo"), 4);
    EXPECT_EQ(LeCodigosDeBarras(impressos.imagem(0)) + LeCodigosDeBarras(impressos.imagem(1)),
              QStringList({linkDe(primeira), linkDe(segunda)}));

    com(nfeProcDe(primeira), "SalvarComo=" + pasta + "nota.pdf").Imprimir();
    EXPECT_THAT(TextoDoPdf(LeArquivo(pasta + "nota.pdf")), Contem("Valor a Pagar"));
    com(nfeProcDe(primeira), "FormatoExportacao=2\r\nSalvarComo=" + pasta + "nota.png").Imprimir();
    EXPECT_EQ(LeCodigosDeBarras(QImage(pasta + "nota.png")), QStringList{linkDe(primeira)});
    // Saving to a file adds no print job, so only the batch is on record.
    EXPECT_EQ(impressos.registros.size(), 1);
}

TEST_F(Danfce, WhatMayNotBePrintedSaysWhy)
{
    const QString assinada = assina(notaCompleta());
    const QString autorizada = nfeProcDe(assinada);
    GravaArquivo(pasta + "torto.rtm", LeArquivo(ModeloDanfceEmbutido).replace("totais", "totaes"));
    // Rows hold the XML, the extra parameters and a text the error must contain. Fields are
    // altered after signing, yet the message expected is about the field.
    const std::tuple<QString, QString, QString> casos[]{
        {assinada, "", "não é válido para impressão em modo Normal"},
        {nfeProcDe(assinada, 301), "", "Danfce não autorizada"},
        {QString(autorizada).remove("135260000000001"), "", "Número de Protocolo não encontrado."},
        {QString(assinada).replace("<tpEmis>1", "<tpEmis>4"), "", "Protocolo de EPEC não foi informado"},
        {QString(autorizada).replace("<tpImp>4", "<tpImp>1"), "", "Formato de DANFCE desconhecido"},
        {QString(autorizada).replace("<tpImp>4", "<tpImp>5"), "ModeloDanfceMensagemEletronica=m.rtm",
         "m.rtm\" não encontrado."},
        {"", "", "está vazio"},
        {autorizada.left(900), "", "é inválido"},
        {"<NFe><infNFe/></NFe>", "", "nenhuma nota"},
        {autorizada, "VersaoManual=6", "não é suportada"},
        {autorizada, "ModeloDanfce=torto.rtm", "totaes"},
        {autorizada, "ParamsAvancados=ValorTroco=cinco", "cinco"},
        {autorizada, "Impressora=Sumida", "Sumida"},
    };
    for (const auto& [xml, parametros, mensagem] : casos)
        EXPECT_THAT(falhaDe([&] { com(xml, parametros).Imprimir(); }), Contem(mensagem));
    EXPECT_THROW(com(autorizada, "QtdeCopias=duas").Imprimir(), EDfeException);
    // A refusal must come before anything reaches the printer.
    EXPECT_TRUE(impressos.registros.isEmpty());
}

TEST_F(Danfce, TheDataSurviveTheTripThroughJson)
{
    abreNota("tpEmis_B22=5;CNPJ_E02=11222333000181;xLgr_E06=Rua A;UF_E12=RJ;vFrete_W08=1000.00;vOutro_W15=2.50;"
             "infCpl_Z03=a/\"b\"|c;xCampo_Z05=caixa;xTexto_Z06=7;nCOO_BA23=55;nDup_Y08=1;dVenc_Y09=2026-04-05");
    item("CSOSN_N12a=102;CST_Q06=07");
    for (int volume = 0; volume < 3; ++volume)
        registro("VOL", "qVol_X27=1;esp_X28=Caixa;pesoB_X32=1000.500");
    TDfeNFCeDanfceDados dados(vm60);
    dados.Xml = "<NFe xmlns=\"" + NamespaceNFe + "\">" + salva() + "</NFe>";
    dados.ImprimirVolume = true;
    dados.LineDelimiter = "|";
    dados.CarregarNotas("");

    const QString json = DataSetsParaJson({&dados.Dados, &dados.DadosItens});
    // Slash and quotes are escaped, and the "|" delimiter has become a carriage return.
    EXPECT_THAT(json, Contem(R"("a\/\"b\"\rc")"));
    const QJsonArray topo = QJsonDocument::fromJson(json.toUtf8()).array();
    // Two datasets go in but one comes out on top, because the items are nested in their master
    // record.
    ASSERT_EQ(topo.size(), 1);
    const QJsonArray registro = topo[0]["Items"][0].toArray();
    EXPECT_EQ(registro.size(), 112 + 10);
    EXPECT_EQ(registro[114]["Name"].toString(), "DadosPagamentos");
    EXPECT_EQ(registro[114]["Items"].toArray().size(), 1);

    const LinhaDoRelatorio lida = LinhasDoJson(json).first();
    // Freight and other charges are summed, 1000.00 + 2.50, whereas the weight below is 3 x
    // 1000.500 and gets no thousands separator.
    EXPECT_EQ(lida["ValorAcrescimo"], "1.002,5");
    EXPECT_EQ(lida["VolPesoBruto"], "3001,500");
    EXPECT_EQ(lida["ObsContribuinte"].count("Esp.: Caixa"), 3);
    // Reads as 33 for RJ, emission type 5, the recipient's CNPJ, 2000 cents padded to fourteen
    // digits, then 1 and 2. The three digits left of the 36 are checked by length only.
    EXPECT_EQ(lida["CodBarraDadosNFe"].left(33), "335112223330001810000000000200012");
    EXPECT_EQ(lida["CodBarraDadosNFe"].size(), 36);
    EXPECT_EQ(lida.detalhes["DadosItens"].first()["ItemCST"], "102");
    EXPECT_EQ(lida.detalhes["DadosCobranca"].first()["DtVencimento"], "05/04/2026");
    EXPECT_EQ(lida.detalhes["DadosCupomFiscalReferenciado"].first()["NumeroCOOCupomFiscalRef"], "55");
    EXPECT_EQ(lida.detalhes["InfAdicObsFisco"].first()["InfAdicObsFiscoCampo"], "caixa");
    EXPECT_EQ(DataSetsParaJson({}), "");
}

TEST(TextosDoDanfce, AmountsAreBrazilianAndTheBoxOverflowsIntoAContinuation)
{
    EXPECT_EQ(FormatarValor("7654321.098"), "7.654.321,098");
    EXPECT_EQ(FormatarValor("-123.00"), "-123,00");
    // Without a decimal point the text comes back as it is, with no thousands separator.
    EXPECT_EQ(FormatarValor("1500"), "1500");
    // A given number of decimals shortens without rounding the half up, or pads with zeros as in
    // the next line.
    EXPECT_EQ(FormatarValor("12.345", 2), "12,34");
    EXPECT_EQ(FormatarValor("1234.5", 4), "1.234,5000");

    // Width 3 turns "abcdefg" into three lines, the blank line is dropped and "h" fills the
    // fourth. The rest goes to the continuation unwrapped, so "ijklm" stays whole.
    const InfCplQuebrada quebrada = QuebrarInfCpl("abcdefg\r\rh\nijklm", 3, 4);
    EXPECT_EQ(quebrada.caixa, "abc\r\ndef\r\ng\r\nh\r\n");
    EXPECT_EQ(quebrada.continuacao, "CONTINUAÇÃO DAS INFORMAÇÕES COMPLEMENTARES\r\nijklm\r\n");
    // A trailing line break does not count as a second line, so a box of one line is enough.
    EXPECT_EQ(QuebrarInfCpl("a\r\n", 3, 1).continuacao, "");
}
