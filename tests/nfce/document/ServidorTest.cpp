/*
 * Exercises signing, SOAP transport, schema validation and logging against real files and a real
 * TLS connection. The fixture creates its own authority, which issues the shop's certificate;
 * instala() puts that in the certificate folder, where the server object finds it by name. For
 * SOAP, a small local server trusts the same authority and echoes what it receives, so the reply
 * shows what was sent. A certificate must be installed before signing or sending, and the client
 * must be told to trust the local server before a call can succeed.
 */
#include "nfce/document/IDfeServidor.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Arquivos.h"
#include "support/ServidorLocal.h"
#include "support/Teste.h"

namespace {

// Echo server that demands a client certificate issued by the authority file in its first
// argument. The URL path gives the status to answer with, so /502 yields 502. In the body, TYPE
// becomes the Content-Type received and SHOP the first subject entry of the client certificate.
// Port 0 lets the system pick a free port, which is then printed; without the flush, that line
// could stay buffered while the server runs on.
const QString roteiro = R"(
import http.server, ssl, sys
class Handler(http.server.BaseHTTPRequestHandler):
    def do_POST(self):
        body = self.rfile.read(int(self.headers['Content-Length'])).decode()
        shop = self.connection.getpeercert()['subject'][0][0][1]
        reply = body.replace('TYPE', self.headers['Content-Type']).replace('SHOP', shop).encode()
        self.send_response(int(self.path[1:]))
        self.send_header('Content-Length', len(reply))
        self.end_headers()
        self.wfile.write(reply)
context = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH, cafile=sys.argv[1])
context.load_cert_chain('certificado.pem', 'chave.pem')
context.verify_mode = ssl.CERT_REQUIRED
server = http.server.HTTPServer(('127.0.0.1', 0), Handler)
server.socket = context.wrap_socket(server.socket, server_side=True)
print(server.server_port, flush=True)
server.serve_forever()
)";

class Servidor : public Teste {
protected:
    // The quotes and lower case are deliberate: the certificate is issued to LOJA, and the lookup
    // has to find it in spite of both.
    Servidor() { servidor.CertificateSettings.Name = "\"loja\""; }

    // Issues a certificate for LOJA and installs it, returning it so that tests can compare expiry
    // and fingerprint. It starts a year ago, so a negative count still gives a proper period: -1
    // means valid for a year and expired yesterday.
    Certificado instala(int diasDeValidade)
    {
        const QDateTime agora = QDateTime::currentDateTime();
        const auto loja = Credencial::emite(
            {.titular = "LOJA", .validoDesde = agora.addYears(-1), .validoAte = agora.addDays(diasDeValidade)},
            &autoridade);
        return PastaDeCertificados().instala(loja.pkcs12("senha"), "senha");
    }

    const Credencial autoridade = Credencial::emite({.titular = "AC", .autoridade = true});
    IDfeServidor servidor;
};

} // namespace

TEST_F(Servidor, OnlyAnInstalledCertificateInForceSigns)
{
    const auto assina = [&] { servidor.SignXml("<NFe><infNFe Id=\"A\"></infNFe></NFe>", "A"); };
    EXPECT_THAT(falhaDe(assina), Contem("não está instalado"));

    // The expired certificate is found and its date reported, yet signing is refused. The junk
    // .pfx beside it must not break the search through the folder.
    const Certificado vencido = instala(-1);
    GravaArquivo(PastaDeCertificados::padrao() + "quebrado.pfx", "lixo");
    EXPECT_EQ(servidor.CertificateExpiry(), vencido.validoAte());
    EXPECT_THAT(falhaDe(assina), Contem("venceu em"));

    // Now two certificates for LOJA are installed. The one in force has to win, and the list shows
    // the name once.
    const Certificado renovado = instala(365);
    servidor.PrepareCertificate();
    assina();
    EXPECT_EQ(servidor.ListCertificates(), QStringList{"LOJA"});
    EXPECT_EQ(servidor.GetCertificateHash(), renovado.impressaoDigital());
    // The installed files carry the fingerprint in their names and must not be readable by group
    // or others.
    for (const QString& arquivo : ListaArquivos(PastaDeCertificados::padrao(), renovado.impressaoDigital() + '*'))
        EXPECT_FALSE(QFileInfo(arquivo).permissions() & (QFile::ReadGroup | QFile::ReadOther));

    // A fingerprint set by hand overrides the choice by name, even when it points to the expired
    // certificate while a good one is installed.
    servidor.SetCertificateHash(vencido.impressaoDigital());
    EXPECT_THAT(falhaDe(assina), Contem("venceu em"));
    servidor.CertificateSettings.Kind = ckSmartCard;
    EXPECT_THAT(falhaDe(assina), Contem("A3"));
}

TEST_F(Servidor, SoapGoesOverMutualTlsAndOnlyARealReplyComesBack)
{
    instala(365);
    GravaArquivo(pasta + "ac.pem", autoridade.certificado.pem());
    const ServidorLocal eco(roteiro, {pasta + "ac.pem"});
    // Wraps corpo in a SOAP envelope and puts the wanted status in the URL path, where the echo
    // server reads it.
    const auto envia = [&](const QString& corpo, const QString& status = "200", const QString& protocolo = "https") {
        const QString envelope = "<s:Envelope xmlns:s=\"http://www.w3.org/2003/05/soap-envelope\"><s:Body>" + corpo
            + "</s:Body></s:Envelope>";
        return servidor.SendSoap(protocolo + "://" + eco.endereco() + '/' + status, envelope, "urn:a", "nfeResultMsg",
                                 "urn:n");
    };
    // Fails because the client does not yet trust the local server's certificate. Setting CaFile
    // below takes effect on the same object.
    EXPECT_THROW(envia("<nfeResultMsg/>"), ErroRede);

    servidor.HttpSettings.CaFile = eco.arquivo("certificado.pem");
    // One reply proves three things: accents survive both ways, the shop's certificate was
    // presented, and the SOAP action travels inside the Content-Type.
    EXPECT_THAT(envia("<nfeResultMsg>ação SHOP TYPE</nfeResultMsg>"),
                Contem("ação LOJA application/soap+xml;charset=UTF-8;action=\"urn:a\""));
    // A result element with an unexpected name is still handed back, whereas a fault becomes an
    // error carrying its reason text, even though it came with status 500.
    EXPECT_THAT(envia("<outroNome><cStat>100</cStat></outroNome>"), Contem("100"));
    EXPECT_THAT(
        falhaDe([&] { envia("<s:Fault><s:Reason><s:Text>Ação inválida</s:Text></s:Reason></s:Fault>", "500"); }),
        Contem("Ação inválida"));
    // The unclosed tag makes the envelope malformed, which counts as a bad reply; the plain http
    // call to the TLS port counts as a network error.
    EXPECT_THROW(envia("<html>", "502"), ErroRespostaSoap);
    EXPECT_THROW(envia("<nfeResultMsg/>", "200", "http"), ErroRede);
}

TEST_F(Servidor, ValidationKeepsItsErrorsAndLogsStayInTheirFolder)
{
    IDfeUtilitarios utilitarios;
    // The default namespace is that of XML Schema, so the unprefixed type int is the built-in
    // integer and "um" is invalid.
    GravaArquivo(pasta + "n.xsd",
                 "<schema xmlns='http://www.w3.org/2001/XMLSchema' targetNamespace='urn:n'>"
                 "<element name='n' type='int'/></schema>");
    EXPECT_THROW(utilitarios.ValidateByXsd("<n xmlns='urn:n'>um</n>", "urn:n", pasta + "n.xsd"), ErroXml);
    EXPECT_THAT(utilitarios.LastValidationErrors(), Contem("'um'"));
    // The location names a remote address, but n.xsd is taken from the given folder. Passing also
    // clears the errors kept from the failure above.
    utilitarios.ValidateBySchemaLocation("<n xmlns='urn:n' xmlns:i='http://www.w3.org/2001/XMLSchema-instance' "
                                         "i:schemaLocation='urn:n http://longe/n.xsd'>1</n>",
                                         pasta);
    EXPECT_EQ(utilitarios.LastValidationErrors(), "");

    QStringList avisados;
    utilitarios.OnLog = [&](const QString&, const QString&, const QString& arquivo) { avisados << arquivo; };
    // The same name is used twice and must give two files, not one overwritten. The "../" must not
    // lead out of Log: both files are found there, ending in -1-sit.xml. The third call, with
    // logging off, neither writes nor notifies.
    utilitarios.SaveLog("<a/>", "sit", pasta + "Log", "", "../1");
    utilitarios.SaveLog("<b/>", "sit", pasta + "Log", "", "../1");
    utilitarios.SetLogging(false);
    utilitarios.SaveLog("<c/>", "sit", pasta + "Log", "", "../1");
    EXPECT_EQ(avisados.size(), 2);
    EXPECT_EQ(ListaArquivos(pasta + "Log/", "*-1-sit.xml"), avisados);
}
