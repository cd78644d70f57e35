#include "admin/Comandos.h"

#include "admin/Terminal.h"
#include "platform/Banco.h"
#include "platform/Versao.h"

namespace {

enum Saida { Feito, Falhou, UsoErrado, SemBanco };

/// In the order the help lists them.
QList<Comando> comandos()
{
    return {
        ComandoInit(),         //
        ComandoDemo(),         //
        ComandoConfig(),       //
        ComandoPublish(),      //
        ComandoTaxTables(),    //
        ComandoCertificate(),  //
        ComandoEcfRegister(),  //
        ComandoEcfFault(),     //
        ComandoUserList(),     //
        ComandoUserCreate(),   //
        ComandoUserPassword(), //
        ComandoUserRights(),   //
    };
}

QString ajudaGeral()
{
    QString ajuda = "Usage: pdv-admin COMMAND [options]\n"
                    "Sets up the central database and the till in this program folder (or in PDV_DIR).\n\n";
    for (const Comando& comando : comandos())
        ajuda += "  " + comando.nome.leftJustified(16) + comando.resumo + u'\n';
    return ajuda
        + "\n\"pdv-admin COMMAND --help\" lists a command's options. Passwords are asked for, or read from standard\n"
          "input. Exit codes: 0 done, 1 refused or failed, 2 wrong command line, 3 database out of reach.";
}

void executa(const Comando& comando, const QStringList& argumentos)
{
    QCommandLineParser linha;
    linha.setApplicationDescription(comando.resumo);
    linha.addOptions(comando.opcoes);
    linha.addOption({{"h", "help"}, "Shows this help."});
    if (!linha.parse(QStringList{comando.nome} + argumentos))
        throw ErroDeUso(linha.errorText());

    const QString uso = ("Usage: pdv-admin " + comando.nome + " [options] " + comando.sintaxe).trimmed();
    if (linha.isSet("help"))
        return Escreve(uso + u'\n' + linha.helpText().section(u'\n', 1).trimmed());
    if (comando.posicionais != Comando::quaisquer && linha.positionalArguments().size() != comando.posicionais)
        throw ErroDeUso(uso);
    comando.executa(Argumentos(linha));
}

void despacha(const QStringList& argumentos)
{
    for (const Comando& comando : comandos()) {
        const QStringList palavras = comando.nome.split(u' ');
        if (argumentos.mid(0, palavras.size()) == palavras)
            return executa(comando, argumentos.mid(palavras.size()));
    }
    if (argumentos.contains("--help") || argumentos.contains("-h"))
        return Escreve(ajudaGeral());
    if (argumentos == QStringList{"--version"})
        return Escreve("pdv-admin " + VersaoPrograma());
    throw ErroDeUso((argumentos.isEmpty() ? "No command given.\n\n" : "Unknown command.\n\n") + ajudaGeral());
}

Saida relata(const std::exception& erro, Saida saida)
{
    Avisa("pdv-admin: " + QString::fromUtf8(erro.what()));
    return saida;
}

} // namespace

int ExecutaAdmin(const QStringList& argumentos)
{
    OperadorDeTerminal terminal;
    const UsaOperador emUso(terminal);
    try {
        despacha(argumentos);
        return Feito;
    } catch (const ErroDeUso& erro) {
        return relata(erro, UsoErrado);
    } catch (const ConexaoPerdida& erro) {
        return relata(erro, SemBanco);
    } catch (const Abortado&) {
        return Falhou;
    } catch (const std::exception& erro) {
        return relata(erro, Falhou);
    }
}
