#include "platform/Arquivos.h"
#include "platform/Erro.h"
#include "simulators/invoice_portal/PortalSimulado.h"

int main(int argc, char** argv)
{
    QCoreApplication programa(argc, argv);
    if (programa.arguments().size() != 2 || programa.arguments()[1].startsWith(u'-')) {
        QTextStream(stderr) << "Usage: pdv-invoice-portal FOLDER\n"
                               "Stands in for the national NF-e portal on this machine, showing the invoices of "
                               "FOLDER/notas.\nIt writes its certificate to FOLDER/certificado.pem and, once it is "
                               "serving, its host to FOLDER/endereco.\n";
        return 2;
    }
    try {
        const QString pasta = QDir(programa.arguments()[1]).absolutePath() + u'/';
        QFile::remove(pasta + "endereco");
        const Credencial credencial = Credencial::emite({.titular = "PORTAL SIMULADO", .enderecos = {"127.0.0.1"}});
        GravaArquivo(pasta + "certificado.pem", credencial.certificado.pem());

        PortalSimulado portal(pasta);
        ServidorHttps servidor(credencial);
        servidor.foraDoAr = [] { return false; };
        servidor.atende = [&](const PedidoHttp& pedido) { return portal.atende(pedido); };
        if (!servidor.listen(QHostAddress::LocalHost))
            throw Erro(servidor.errorString());
        const QByteArray host = "127.0.0.1:" + QByteArray::number(servidor.serverPort()) + '\n';
        GravaArquivo(pasta + "endereco", host);
        QTextStream(stdout) << host;
        return programa.exec();
    } catch (const Erro& erro) {
        QTextStream(stderr) << "pdv-invoice-portal: " << erro.mensagem() << '\n';
        return 1;
    }
}
