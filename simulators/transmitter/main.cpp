/*
 * Sets up the simulator for one folder and then polls it for requests until the parent process
 * ends.
 */
#include "platform/Erro.h"
#include "simulators/transmitter/Transmissor.h"

#include <QThread>

#include <unistd.h>

int main(int argc, char** argv)
{
    // Taken at the start, because the parent's id changes once that process has ended.
    const pid_t pai = getppid();
    QCoreApplication programa(argc, argv);
    QCommandLineParser linha;
    linha.setApplicationDescription(
        "Stands in for an NF-e transmitter and the tax authority behind it, in homologation. Once it is watching "
        "FOLDER/envio it writes FOLDER/pronto. It runs until the process that started it ends.");
    linha.addHelpOption();
    linha.addPositionalArgument("FOLDER",
                                "Where it keeps its folders, its certificates and its notes; made when missing.");
    linha.addOptions({{"name", "The shop that its certificate is made for.", "name", "MERCADO BOA COMPRA LTDA"},
                      {"cnpj", "That shop's CNPJ.", "digits", "11222333000181"}});
    linha.process(programa);
    if (linha.positionalArguments().size() != 1)
        linha.showHelp(2);

    // The slash is needed, since paths are made by appending to this text.
    const QString pasta = QDir(linha.positionalArguments().first()).absolutePath() + u'/';
    std::optional<Cadastro> cadastro;
    std::optional<Transmissor> transmissor;
    for (; getppid() == pai; QThread::msleep(20)) {
        try {
            if (!transmissor) {
                // Comes first because the `Transmissor` constructor reads the certificate from
                // sefaz/.
                cadastro = Cadastro::abre(pasta + "sefaz/", linha.value("name"), linha.value("cnpj"));
                transmissor.emplace(pasta, *cadastro, qEnvironmentVariable("NFE_ESQUEMAS"));
            }
            transmissor->atende();
        } catch (const Erro& erro) {
            QTextStream(stderr) << "pdv-transmitter: " << erro.mensagem() << '\n';
            // A failed setup ends the program; a later error is only reported, and the next pass
            // goes on with the same transmitter.
            if (!transmissor)
                return 1;
        }
    }
}
