/*
 * Covers the helpers around a note: self-logging exceptions, access keys, municipality and product
 * codes, dates, paths, XML queries, QR code links and settings. The tests are independent of each
 * other and mostly compare a result with a literal worked out beforehand. They share one sample
 * access key and a hash taken from an outside tool. Several depend on the test folder being the
 * program's base directory, which the environment variable PDV_DIR sets.
 */
#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Datas.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/Parametros.h"
#include "nfce/document/QrCode.h"
#include "platform/Arquivos.h"
#include "support/Teste.h"

using Utilitarios = Teste;

namespace {

// Reads as state 52, year and month 0604, CNPJ 33009911002506, model 55, series 012, number
// 000000780, emission type 0, code 26730161 and check digit 5: 44 digits in all.
const QString chave = "52060433009911002506550120000007800267301615";

// Gets the expected hash from the system's sha1sum, so the code under test is not checked against
// itself. The tool prints a file name after the hash, hence the first 40 characters.
QString sha1sum(const QString& texto)
{
    return Executa("sha1sum", {}, texto.toUtf8()).saida.left(40).toUpper();
}

} // namespace

TEST_F(Utilitarios, AnExceptionLogsItselfAndSurvivesALogThatCannotBeWritten)
{
    RegistraSemLancar<EDfeDataSetException>("sem log");
    RegistraSemLancar<EDfeNFCeCheckParamsException>("ação %1");
    RegistraSemLancar<EDfeDataSetFieldNotFoundException>("campo", pasta + "erros/");
    // The pattern has to match the whole file, so it also proves that the first exception left
    // nothing in this log. The literal %1 must come through without being taken for a placeholder.
    EXPECT_THAT(
        LeArquivo(pasta + "nfce_exception.log").toStdString(),
        testing::MatchesRegex(R"(\[[0-9/]{10} [0-9:]{12}\] [0-9]+ - EDfeNFCeCheckParamsException : ação %1..)"));
    EXPECT_THAT(LeArquivo(pasta + "erros/nfceDataSets_exception.log"), Contem("EDfeDataSetFieldNotFoundException"));
    // The folder given here is really the log file written above, so no log can be created in it.
    // The exception must still be built with its own message.
    EXPECT_EQ(EDfeNFCeException("a causa", pasta + "nfce_exception.log/").mensagem(), "a causa");
}

TEST_F(Utilitarios, AnAccessKeyIsBuiltOnlyFromSoundFields)
{
    const DadosDaChave dados{"2006-04-01", "52", "33009911002506", "55", "12", "780", "0", "26730161"};
    EXPECT_EQ(MontaChaveAcessoManual5(dados), chave);
    EXPECT_EQ(MontaChaveAcessoManual4(dados), chave);
    EXPECT_TRUE(ChaveAcessoValida(chave));
    // A wrong check digit gives false, while a key of the wrong length, as in the next check, is
    // an error.
    EXPECT_FALSE(ChaveAcessoValida(chave.chopped(1) + '4'));
    EXPECT_THAT(falhaDe([] { ChaveAcessoValida(chave.chopped(1)); }), Contem("exatamente 44"));
    EXPECT_EQ(MontaIdEvento(1, chave, TipoEvento::Cancelamento), "ID110111" + chave + "01");

    // Each row spoils one field of a fresh copy of the good data. Series 1000 does not fit its
    // three digits, so the key before its check digit grows from 43 to 44.
    const std::tuple<QString DadosDaChave::*, QString, QString> erros[]{
        {&DadosDaChave::CNPJ, "33.009", "número Inteiro"},
        {&DadosDaChave::cNF, "123456789", "excede"},
        {&DadosDaChave::tpEmis, "", "inesperado"},
        {&DadosDaChave::dhEmi, "01/04/06", "Formato inválido"},
        {&DadosDaChave::nNF, "", "são campos obrigatórios"},
        {&DadosDaChave::serie, "1000", "43 dígitos"},
        {&DadosDaChave::nNF, "7a", "43 dígitos"}};
    for (const auto& [campo, valor, mensagem] : erros) {
        DadosDaChave errados = dados;
        errados.*campo = valor;
        EXPECT_THAT(falhaDe([&] { MontaChaveAcessoManual5(errados); }), Contem(mensagem));
    }
}

TEST_F(Utilitarios, CodesDatesAndPaths)
{
    // The check digit comes from weights 1 and 2 with the digits of each product added: 355030
    // gives 3+1+5+0+3+0 = 12, so 8. By that sum 5203939 should end in 0; it is a real code that
    // must be accepted as an exception.
    for (const char* valido : {"3550308", "3304557", "5203939"})
        EXPECT_TRUE(CodigoMunicipioValido(valido)) << valido;
    // An empty code is valid, as are lengths 8, 12, 13 and 14.
    for (const char* gtin : {"", "96385074", "036000291452", "7891000100103", "17891000100100"})
        EXPECT_TRUE(GTINValido(gtin)) << gtin;
    // Neither check may accept these. All zeros and 1234567895 both have a check digit that adds
    // up, so they must fail on other grounds; the latter has ten digits, which is no GTIN length.
    for (const char* invalido : {"3550309", "0000000000000", "1234567895", "789100010010X"})
        EXPECT_FALSE(GTINValido(invalido) || CodigoMunicipioValido(invalido)) << invalido;

    // The offset is dropped without converting the time.
    EXPECT_EQ(DataXmlParaTexto("2026-03-05T10:20:30-03:00"), "05/03/2026 10:20:30");
    EXPECT_EQ(DataXmlParaTexto("2026-03-05"), "05/03/2026");
    EXPECT_EQ(FormataDataHoraXml("05/03/2026 10:20"), "2026-03-05T10:20:00");
    EXPECT_THAT(falhaDe([] { DataXmlParaTexto("2026-xx-05"); }), Contem("mês inválido"));
    EXPECT_THAT(falhaDe([] { ConverteData("2026-02-30"); }), Contem("data inválida"));
    // An instant needs its offset; without one the time is ambiguous and is refused.
    EXPECT_THAT(falhaDe([] { InstanteXml("2026-03-05T10:20:30"); }), Contem("hora inválida"));

    CriaPasta(pasta + "Log");
    EXPECT_EQ(ResolveCaminho("Log"), pasta + "Log/");
    EXPECT_EQ(ResolveCaminho("ausente"), "ausente");
    EXPECT_EQ(ResolveCaminhoCompleto("ausente"), pasta + "ausente");
    EXPECT_EQ(DiretorioSemVersao("/x/Templates/vm50b/SP"), "/x/Templates/");
    // The base directory itself contains a version name here. The cut has to happen after
    // Templates, not at the first vm60 in the path. The variable is shared by the whole process,
    // so it is put back before going on.
    qputenv("PDV_DIR", "/srv/vm60/pdv");
    for (const char* caminho : {"/srv/vm60/pdv/Templates", "/srv/vm60/pdv/Templates/vm50b/SP"})
        EXPECT_EQ(DiretorioSemVersao(caminho), "/srv/vm60/pdv/Templates/");
    qputenv("PDV_DIR", pasta.toUtf8());
    // Fields count from 1. Despite its name, ContaDelimitadores() gives the number of fields: 3
    // for two semicolons.
    EXPECT_EQ(TDfeStringParse::CampoDe(";", "a;b;c", 2), "b");
    TDfeStringParse campos;
    campos.SetTexto("a;;c");
    EXPECT_EQ(campos.ContaDelimitadores(), 3);
    EXPECT_EQ(campos.Campo(3), "c");
    EXPECT_EQ(IDfeUtilitarios::SpecialFolder(), PastaTemp());
}

TEST_F(Utilitarios, XmlTextsAreQueriedWhateverWrapsThem)
{
    const QString nota = "<NFe xmlns=\"" + NamespaceNFe + "\"><infNFe Id=\"NFe" + chave
        + "\"><x>A|B &amp; C</x><y><x>2</x></y></infNFe></NFe>";
    // Two complete documents glued together are not one well-formed XML document, yet the notes
    // must be counted and extracted.
    const QString duas = "<?xml version=\"1.0\"?>" + nota + "\r\n<?xml version=\"1.0\"?>" + nota;
    EXPECT_EQ(ContaNotasDoLote(duas), 2);
    EXPECT_EQ(ContaNotasDoLote(duas, EspacoDeNomes::Nenhum), 0);
    EXPECT_EQ(GetChaveDoXml(GetNotaDoLote(1, duas, FormaDaNota::InfNFe)), chave);
    EXPECT_EQ(GetXmlDoGrupo("x", nota, "|"), "<x>A\rB & C</x>");
    // Naming the parent picks the nested x, where the plain lookup finds the first one.
    EXPECT_EQ(GetValorTag("x", nota, "y"), "2");
    EXPECT_EQ(IDfeUtilitarios::TagValue("x", nota), "A|B & C");
    EXPECT_EQ(IDfeUtilitarios::TagValue("x", "<html>502"), "");
    EXPECT_EQ(IDfeUtilitarios::RootNamespace(nota), NamespaceNFe);
    const QString eventos = "<r><infEvento>1</infEvento><infEvento>2</infEvento></r>";
    EXPECT_EQ(GetXmlRaiz("<?xml version=\"1.0\"?>" + eventos), eventos);
    EXPECT_EQ(ContaInfEvento(eventos), 2);
    EXPECT_THROW(GetIdNota("<a/>"), EDfeNFCeException);
    EXPECT_EQ(IDfeUtilitarios::StripAccents("Nº 1ª AÇÃO &amp; é"), "No 1a ACAO &amp; e");
    // Substituted text is not scanned again, so a value containing %s stays as it is.
    EXPECT_EQ(PreencheModelo("%s-%s", {"%s", "b"}), "%s-b");
}

TEST_F(Utilitarios, TheQrLinkHashesTheTokenAndNeverShowsIt)
{
    // One address ends in a question mark and the other does not; the links must contain exactly
    // one either way.
    ConfiguracaoQRCode loja{
        .urlProducao = "https://p/qr", .urlHomologacao = "https://h/qr?", .idToken = "000002", .token = "SEGREDO"};
    DadosQRCode dados{.chNFe = chave,
                      .nVersao = "2",
                      .cDest = "52998224725",
                      .cnpjEmitente = "11222333000181",
                      .dhEmi = "2026-03-05T10:20:30-03:00",
                      .vNF = "1.234,50",
                      .vICMS = "12.50",
                      .digVal = "ab",
                      .tpAmb = "1",
                      .tpEmis = "1"};
    // Normal emission: key, version, environment and token number without its leading zeros,
    // 000002 becoming 2. The token goes into the hash but not into the link.
    QString texto = chave + "|2|1|2";
    EXPECT_EQ(GerarLinkQRCodeV2(dados, loja), "https://p/qr?p=" + texto + '|' + sha1sum(texto + "SEGREDO"));
    dados.tpEmis = "9";
    // Emission type 9 adds the day from the date, the total and the digest; 1.234,50 is normalised
    // to 1234.50.
    texto = chave + "|2|1|05|1234.50|ab|2";
    EXPECT_EQ(GerarLinkQRCodeV2(dados, loja), "https://p/qr?p=" + texto + '|' + sha1sum(texto + "SEGREDO"));

    dados.nVersao = "100";
    dados.dhEmi = "3230";
    EXPECT_EQ(falhaDe([&] { GerarLinkQRCodeV1(dados, loja); }),
              "Campo digestValue deve conter 56 caracteres para geração do QRCode.");
    dados.digVal.clear();
    texto = "chNFe=" + chave
        + "&nVersao=100&tpAmb=1&cDest=52998224725&dhEmi=3230&vNF=1234.50&vICMS=12.50&digVal=&cIdToken=000002";
    EXPECT_EQ(GerarLinkQRCodeV1(dados, loja), "https://p/qr?" + texto + "&cHashQRCode=" + sha1sum(texto + "SEGREDO"));

    // Without a token the production link is refused, while environment 2 still gets one.
    loja.token.clear();
    EXPECT_THAT(falhaDe([&] { GerarLinkQRCodeV2(dados, loja); }), Contem("CSC"));
    dados.tpAmb = "2";
    EXPECT_TRUE(GerarLinkQRCodeV2(dados, loja).startsWith("https://h/qr?p=" + chave));

    // The schema decides first, qrcode.ini overrides it, and the parameter text overrides the
    // file.
    EXPECT_EQ(EscolheVersaoQRCode(vm60, ""), VersaoQRCode::V2);
    EXPECT_EQ(EscolheVersaoQRCode(vm50b, ""), VersaoQRCode::V1);
    GravaArquivo(pasta + "qrcode.ini", "[modeloqrcode]\nmodelo=100");
    EXPECT_EQ(EscolheVersaoQRCode(vm60, ""), VersaoQRCode::V1);
    EXPECT_EQ(EscolheVersaoQRCode(vm60, "ValorTroco=5;ModeloQrCode=2"), VersaoQRCode::V2);
}

TEST_F(Utilitarios, SettingsRefuseWhatCannotWork)
{
    TDanfceSettings danfce;
    EXPECT_THROW(danfce.SetInfCplMaxCol(49), EDfeNFCeConfigException);
    EXPECT_EQ(danfce.InfCplMaxCol(), 68);

    TDfeIntegrador integrador;
    integrador.SetDiretorioEntrada(pasta.toUpper());
    integrador.Ativar = true;
    EXPECT_THAT(falhaDe([&] { integrador.SetDiretorioEntrada(pasta + "ausente"); }), Contem("Diretório inexistente"));
    // The entry folder differs from this one only in case and still counts as the same. It also
    // shows that the refused change above left the former entry folder in place.
    EXPECT_THAT(falhaDe([&] { integrador.SetDiretorioSaida(pasta); }), Contem("diretórios diferentes"));
}
