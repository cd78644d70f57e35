/*
 * Checks reading, querying, validating and signing XML, and the certificates that the signatures
 * need. Documents are mostly literals, while schemas, keys and archives go through files in the
 * test's own folder. Where the format belongs to others, an outside program takes one side:
 * xmlsec1 verifies what AssinaXml signs, and openssl writes the archive that Credencial::dePkcs12
 * opens.
 */
#include "platform/Arquivos.h"
#include "platform/AssinaturaXml.h"
#include "platform/EsquemaXml.h"
#include "support/Teste.h"

using Xml = Teste;

TEST_F(Xml, QueriesDecodeTextAndKeepInheritedNamespaces)
{
    const DocumentoXml documento(QByteArray("<?xml version='1.0' encoding='ISO-8859-1'?><a xmlns='urn:x'>"
                                            "<b n='1'><c>P\xE3o &amp; Cia</c></b><b n='2'/></a>"));
    EXPECT_EQ(documento.raiz().valor("c"), "Pão & Cia");
    // A child that does not exist still answers further queries, and ends in an empty text instead
    // of an error.
    EXPECT_EQ(documento.raiz().filho("ausente").filho("c").texto(), "");
    // The namespace was declared on the parent, so the child must carry it when it is written out
    // alone.
    EXPECT_EQ(documento.raiz().filho("b").xml(), "<b xmlns=\"urn:x\" n=\"1\"><c>Pão &amp; Cia</c></b>");
    EXPECT_EQ(documento.xpath("//x:b/@n", {{"x", "urn:x"}}).at(1).texto(), "2");
    EXPECT_THROW(documento.xpath("//["), ErroXml);

    // A QString is decoded already, so the encoding that the declaration names must not be applied
    // to it a second time.
    EXPECT_EQ(DocumentoXml(QString("<?xml version='1.0' encoding='ISO-8859-1'?><a>ç</a>")).raiz().texto(), "ç");
    // Decoding goes over the text once: &amp;lt; ends as &lt; and not as a bare sign. An unknown
    // entity stays as it was.
    EXPECT_EQ(DesescapaXml("&amp;lt; &#231;&#xE3;o &x;"), "&lt; ção &x;");
    // The tag ab merely begins with the same letter, and the last a is never closed, so neither
    // gives a piece.
    EXPECT_EQ(TrechosXml("<ab/><a  x='1'>1</a><a>2</a><a>", "a"), QStringList({"<a  x='1'>1</a>", "<a>2</a>"}));
}

TEST_F(Xml, NoEntityIsEverLoaded)
{
    GravaArquivo(pasta + "segredo", "123");
    const QString ataque = "<!DOCTYPE a [<!ENTITY s SYSTEM 'file://" + pasta + "segredo'>]><a>&s;</a>";
    EXPECT_THAT(falhaDe([&] { DocumentoXml{ataque}; }), Contem("DOCTYPE"));
    EXPECT_FALSE(DocumentoXml::tenta(""));
    EXPECT_FALSE(DocumentoXml::tenta("<a><b></a>"));
}

TEST_F(Xml, ASchemaIncludesLocalFilesOnly)
{
    const auto esquema = [](const QByteArray& corpo) -> QByteArray {
        return "<schema xmlns='http://www.w3.org/2001/XMLSchema'>" + corpo + "</schema>";
    };
    // The space and the accents in the folder's name must survive on the way to the include of the
    // neighbouring file.
    const QString esquemas = pasta + "pasta com acentuação/";
    GravaArquivo(esquemas + "tipos.xsd", esquema("<element name='n' type='int'/>"));
    GravaArquivo(esquemas + "nota.xsd", esquema("<include schemaLocation='tipos.xsd'/>"));
    GravaArquivo(esquemas + "rede.xsd", esquema("<include schemaLocation='http://127.0.0.1:9/tipos.xsd'/>"));

    const EsquemaXml nota(esquemas + "nota.xsd");
    EXPECT_EQ(nota.erros(DocumentoXml(QString("<n>1</n>")).raiz()), QStringList());
    EXPECT_THAT(nota.erros(DocumentoXml(QString("<n>um</n>")).raiz()).join(' '), Contem("'um'"));
    EXPECT_THROW(EsquemaXml(esquemas + "rede.xsd"), ErroXml);
}

TEST_F(Xml, ASignatureHoldsUntilTheSignedElementChanges)
{
    const Credencial loja = Credencial::emite({.titular = "LOJA"});
    // The double space before Id and the escaped ampersand must come out untouched, as the
    // startsWith below checks: the signature is inserted and the text around it is not rewritten.
    const QString inicio = "<lote xmlns='urn:x' xmlns:y='urn:y'><doc><inf  Id='A1'><v>Pão &amp; Cia</v><w/></inf>";
    const QString assinado = AssinaXml(inicio + "</doc><doc/></lote>", "inf", "A1", loja);
    EXPECT_TRUE(assinado.startsWith(inicio + "<Signature "));

    GravaArquivo(pasta + "a.xml", assinado.toUtf8());
    GravaArquivo(pasta + "loja.pem", loja.certificado.pem());
    // Without a DTD, xmlsec1 has to be told which attribute of inf is the identifier that the
    // signature refers to.
    const Execucao conferencia =
        Executa("xmlsec1", {"--verify", "--trusted-pem", pasta + "loja.pem", "--id-attr:Id", "inf", pasta + "a.xml"});
    EXPECT_EQ(conferencia.codigo, 0) << qPrintable(conferencia.erros);

    const auto assinante = [](const QString& xml) {
        return ConfereAssinaturaXml(DocumentoXml(xml).raiz().busca("inf"));
    };
    EXPECT_EQ(assinante(assinado).value().titular(), "LOJA");
    EXPECT_FALSE(assinante(QString(assinado).replace("Cia", "Filhos")));
    // A document without a signature gives the same empty answer as one with a broken signature.
    EXPECT_FALSE(assinante(inicio + "</doc></lote>"));
    EXPECT_THAT(falhaDe([&] { AssinaXml(assinado, "inf", "B2", loja); }), Contem("B2"));
}

TEST_F(Xml, ACertificateFileInTheOlderCiphersOpensWithItsPasswordOnly)
{
    const Credencial autoridade = Credencial::emite({.titular = "AC", .autoridade = true});
    const Credencial loja = Credencial::emite({.titular = "AÇAÍ LTDA:11222333000181"}, &autoridade);
    const Execucao exportacao =
        Executa("openssl", {"pkcs12", "-export", "-legacy", "-passout", "pass:abc", "-out", pasta + "a1.pfx"},
                loja.chave.pemPrivada() + loja.cadeiaPem());
    ASSERT_EQ(exportacao.codigo, 0) << qPrintable(exportacao.erros);

    const Credencial lida = Credencial::dePkcs12(LeArquivo(pasta + "a1.pfx"), "abc");
    EXPECT_EQ(lida.certificado.titular(), "AÇAÍ LTDA:11222333000181");
    EXPECT_TRUE(lida.certificado.emitidoPor(lida.cadeia.at(0)));
    const ChaveRsa publica = ChaveRsa::dePemPublica(loja.chave.pemPublica());
    EXPECT_TRUE(publica.confere("dados", lida.chave.assina("dados", ResumoRsa::Md5), ResumoRsa::Md5));
    EXPECT_FALSE(publica.confere("outros", lida.chave.assina("dados", ResumoRsa::Md5), ResumoRsa::Md5));
    // A wrong password and a file of another kind must be told apart in the message.
    EXPECT_THAT(falhaDe([&] { Credencial::dePkcs12(loja.pkcs12("abc"), "abd"); }), Contem("senha"));
    EXPECT_THAT(falhaDe([&] { Credencial::dePkcs12("lixo", "abc"); }), Contem("PKCS#12"));
}
