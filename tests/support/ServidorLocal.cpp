/*
 * Starts a Python script as a local server for a test and, for FTP, points the configuration at
 * it. The base constructor makes the certificate, starts the script in its own folder and waits
 * for the port, so endereco is usable once it returns. The FTP class builds on that order: it
 * writes the address to the configuration only afterwards.
 */
#include "support/ServidorLocal.h"

#include "core/Configuracao.h"
#include "core/FtpSuporte.h"
#include "platform/Arquivos.h"
#include "support/Teste.h"

#include <sys/prctl.h>

#include <csignal>

namespace {

// Port 0 lets the system pick a free one, which the script then prints. Its paths are relative, so
// it must run in the server's own folder.
const char* const roteiroFtp = R"(
import logging, os, sys
from pyftpdlib.authorizers import DummyAuthorizer
from pyftpdlib.handlers import FTPHandler, TLS_DTPHandler, TLS_FTPHandler
from pyftpdlib.servers import FTPServer
logging.basicConfig(level=logging.CRITICAL)
class Data(TLS_DTPHandler):
    # libcurl starts the handshake before the transfer command, which this server would take for a hang-up.
    def readable(self): return self._ssl_accepting or super().readable()
TLS_FTPHandler.dtp_handler = Data
handler = TLS_FTPHandler if sys.argv[1] == 'tls' else FTPHandler
handler.certfile, handler.keyfile = os.path.abspath('certificado.pem'), os.path.abspath('chave.pem')
handler.tls_control_required = handler.tls_data_required = True
handler.auth_failed_timeout = 0.01
handler.authorizer = DummyAuthorizer()
os.makedirs('conta/suporte')
handler.authorizer.add_user('loja', 'segredo', 'conta', perm='elradfmw')
server = FTPServer(('127.0.0.1', 0), handler)
print(server.address[1], flush=True)
server.serve_forever()
)";

} // namespace

ServidorLocal::ServidorLocal(const QString& roteiro, const QStringList& argumentos)
{
    // The address stands in subjectAltName because a client that connects by IP looks for it
    // there.
    Executa(
        "openssl",
        QString(
            "req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=local -addext subjectAltName=IP:127.0.0.1")
                .split(u' ')
            << "-keyout" << arquivo("chave.pem") << "-out" << arquivo("certificado.pem"));
    m_processo.setWorkingDirectory(m_pasta.path());
    // Runs in the child before Python starts: should the test process die without its destructors,
    // the kernel kills the server too.
    m_processo.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
    m_processo.start("/usr/bin/python3", QStringList{"-c", roteiro} + argumentos);
    // Waits for a whole line, as part of one could be a cut-off port. A script that ends early or
    // stays silent for 60 seconds ends in the exception, with what it wrote to standard error.
    while (!m_processo.canReadLine()) {
        if (!m_processo.waitForReadyRead(60'000))
            throw Erro("The server did not start: " + m_processo.readAllStandardError());
    }
    m_porta = m_processo.readLine().trimmed();
}

void ServidorLocal::para()
{
    m_processo.kill();
    // The process must be gone before the temporary folder is removed. The destructor calls this
    // again after a test has, which does nothing more.
    m_processo.waitForFinished();
}

ServidorFtp::ServidorFtp(Tls tls)
    : ServidorLocal(roteiroFtp, {tls == Tls::Exigido ? "tls" : "plain"})
{
    GravaConfig({{"FtpServidor", endereco()},
                 {"FtpUsuario", "loja"},
                 {"FtpSenha", "segredo"},
                 {"FtpRaiz", "suporte"},
                 {"FtpSemTls", tls == Tls::Exigido ? "FALSE" : "TRUE"},
                 {"FtpArquivoCA", arquivo("certificado.pem")},
                 {"InternetServidores", endereco()}});
}

ServidorFtp::~ServidorFtp()
{
    // The client lets go while the server still runs, since the base destructor stops it right
    // after this.
    DesconectaFTP();
}
