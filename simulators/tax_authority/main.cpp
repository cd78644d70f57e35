/*
 * Runs the authority's simulator from the command line until the event loop ends. The address file
 * tells other programs that it is ready: the old one goes first, and the new one is written only
 * once the server is listening. An `Erro` during startup ends the program with status 1.
 */
#include "platform/Arquivos.h"
#include "simulators/tax_authority/Simulador.h"

int main(int argc, char** argv)
{
    QCoreApplication programa(argc, argv);
    QCommandLineParser linha;
    linha.setApplicationDescription(
        "Stands in for a state's NFC-e services on this machine. Once it is serving, it prints its address and writes "
        "it to FOLDER/endereco.");
    linha.addHelpOption();
    linha.addPositionalArgument("FOLDER", "Where it keeps its certificates and its notes; made when missing.");
    linha.addOptions(
        {{"port", "A free one when left out.", "number", "0"},
         {"name", "The shop that its certificate is made for.", "name", "MERCADO BOA COMPRA LTDA"},
         {"cnpj", "That shop's CNPJ.", "digits", "11222333000181"},
         {"production", "Answers a till that is in production too. Only for tests: such notes are worth nothing."}});
    linha.process(programa);
    // `showHelp` exits the process, so the folder can be taken below without another check.
    if (linha.positionalArguments().size() != 1)
        linha.showHelp(2);

    try {
        // The final slash matters, since file names are appended to the folder by plain
        // concatenation.
        const QString pasta = QDir(linha.positionalArguments().first()).absolutePath() + u'/';
        // Otherwise a program waiting for this file could read the address of an earlier run.
        QFile::remove(pasta + "endereco");
        Simulador simulador(pasta, Cadastro::abre(pasta, linha.value("name"), linha.value("cnpj")),
                            qEnvironmentVariable("NFE_ESQUEMAS"),
                            linha.isSet("production") ? Simulador::Ambientes::Todos
                                                      : Simulador::Ambientes::SoHomologacao);
        // Text that is not a valid port number converts to 0 and so also gets a free port.
        const QByteArray endereco = simulador.inicia(linha.value("port").toUShort()).toLatin1() + '\n';
        GravaArquivo(pasta + "endereco", endereco);
        QTextStream(stdout) << endereco;
        return programa.exec();
    } catch (const Erro& erro) {
        QTextStream(stderr) << "pdv-tax-authority: " << erro.mensagem() << '\n';
        return 1;
    }
}
