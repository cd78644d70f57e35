/*
 * Posts to a local HTTPS server that demands a client certificate, and checks the reply, the reuse
 * of the connection and the kind of failure reported. The script picks its behaviour from the
 * body: "slow" and "drop" provoke failures, and other bodies are echoed.
 */
#include "platform/Http.h"

#include "platform/Arquivos.h"
#include "support/ServidorLocal.h"
#include "support/Teste.h"

using namespace std::chrono_literals;

namespace {

// Asks for a client certificate, and echoes the body, a header and the port that the request came from.
const char* const roteiro = R"(
import http.server, ssl, time
class Handler(http.server.BaseHTTPRequestHandler):
    protocol_version = 'HTTP/1.1'
    def do_POST(self):
        body = self.rfile.read(int(self.headers['Content-Length']))
        if body == b'slow': time.sleep(60)
        if body == b'drop': raise ConnectionError
        body += f" {self.headers['Content-Type']} {self.client_address[1]}".encode()
        self.send_response(500)
        self.send_header('Content-Length', len(body))
        self.end_headers()
        self.wfile.write(body)
context = ssl.create_default_context(ssl.Purpose.CLIENT_AUTH, cafile='certificado.pem')
context.load_cert_chain('certificado.pem', 'chave.pem')
context.verify_mode = ssl.CERT_REQUIRED
server = http.server.ThreadingHTTPServer(('127.0.0.1', 0), Handler)
server.socket = context.wrap_socket(server.socket, server_side=True)
print(server.server_port, flush=True)
server.serve_forever()
)";

class Https : public Teste {
protected:
    // Uses a new Http for each call, so no connection left open by an earlier case can hide a
    // failure.
    std::optional<FalhaRede> falhaCom(const OpcoesRede& opcoes, const QString& endereco, const QByteArray& corpo = "x")
    {
        try {
            Http(opcoes).post(endereco, corpo);
            return std::nullopt;
        } catch (const ErroRede& erro) {
            return erro.falha();
        }
    }

    // Must stay the first member: url and opcoes are initialised from it, and members are
    // initialised in the order of their declaration.
    ServidorLocal servidor{roteiro};
    const QString url = "https://" + servidor.endereco();
    OpcoesRede opcoes{.arquivoCA = servidor.arquivo("certificado.pem"),
                      .certificadoPem = LeArquivo(servidor.arquivo("certificado.pem")),
                      .chavePem = LeArquivo(servidor.arquivo("chave.pem"))};
};

} // namespace

TEST_F(Https, PostsWithOurCertificateOverOneConnection)
{
    Http http(opcoes);
    const RespostaHttp primeira = http.post(url, "nota", {"Content-Type: text/xml"});
    // A status of 500 is still a complete reply, so it is returned and not thrown.
    EXPECT_EQ(primeira.status, 500);
    EXPECT_TRUE(primeira.corpo.startsWith("nota text/xml "));
    // The body ends with the client's port, so two equal bodies mean that the second post used the
    // same connection.
    EXPECT_EQ(http.post(url, "nota", {"Content-Type: text/xml"}).corpo, primeira.corpo);
}

TEST_F(Https, TellsItsFailuresApart)
{
    // Without arquivoCA nothing vouches for the server's own certificate.
    EXPECT_EQ(falhaCom({.certificadoPem = opcoes.certificadoPem, .chavePem = opcoes.chavePem}, url),
              FalhaRede::NaoConfiavel);
    // Same server, but reached by a name that its certificate must not be accepted for.
    EXPECT_EQ(falhaCom(opcoes, QString(url).replace("127.0.0.1", "localhost")), FalhaRede::NaoConfiavel);
    EXPECT_EQ(falhaCom(opcoes, "file:///etc/passwd"), FalhaRede::Recusada);
    EXPECT_EQ(falhaCom(opcoes, url, "drop"), FalhaRede::Interrompida);
    // Far below the 60 seconds that the script sleeps, and set only now so that the cases above
    // keep the default limit.
    opcoes.limiteTotal = 2s;
    EXPECT_EQ(falhaCom(opcoes, url, "slow"), FalhaRede::TempoEsgotado);
    // Comes last, since no other case could run without the server.
    servidor.para();
    EXPECT_EQ(falhaCom(opcoes, url), FalhaRede::Inacessivel);
}
