/*
 * Runs the tax-classification provider from the command line, with its token, table and address
 * all in one folder. An `Erro` while preparing the folder or opening the port is printed and ends
 * the program with status 1.
 */
#include "platform/Arquivos.h"
#include "platform/Erro.h"
#include "simulators/tax_classification/Provedor.h"

int main(int argc, char** argv)
{
    QCoreApplication programa(argc, argv);
    QCommandLineParser linha;
    linha.setApplicationDescription("Stands in for a tax-classification provider on this machine. Once it is serving, "
                                    "it writes its address to FOLDER/endereco.");
    linha.addHelpOption();
    linha.addPositionalArgument("FOLDER", "Holds its token and its table, tributacoes.csv; made when missing.");
    linha.addOptions({{"port", "A free one when left out.", "number", "0"},
                      {"client", "The one client that it knows.", "number", "1"}});
    linha.process(programa);
    if (linha.positionalArguments().size() != 1)
        linha.showHelp(2);

    try {
        // `Provedor` appends file names directly to this, so it must end in a slash.
        const QString pasta = QDir(linha.positionalArguments().first()).absolutePath() + u'/';
        Provedor provedor(pasta, linha.value("client"));
        // `inicia` returns only once the port is open, so whoever finds the address here can
        // already connect.
        GravaArquivo(pasta + "endereco", provedor.inicia(linha.value("port").toUShort()).toLatin1() + '\n');
        return programa.exec();
    } catch (const Erro& erro) {
        QTextStream(stderr) << "pdv-tax-classification: " << erro.mensagem() << '\n';
        return 1;
    }
}
