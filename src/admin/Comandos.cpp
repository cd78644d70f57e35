/*
 * Takes a command line from its words to an exit code. ExecutaAdmin puts a terminal operator in
 * place and hands the words to despacha, which finds the command by name; executa then parses the
 * rest by that command's own options and calls its function. Failures travel as exceptions up to
 * ExecutaAdmin, the one place that turns them into codes.
 */
#include "admin/Comandos.h"

#include "admin/Terminal.h"
#include "platform/Banco.h"
#include "platform/Versao.h"

namespace {

// The order gives the exit codes, from Feito = 0 to SemBanco = 3, which ajudaGeral also spells
// out.
enum Saida { Feito, Falhou, UsoErrado, SemBanco };

/// In the order the help lists them.
QList<Comando> comandos()
{
    // The first match wins in despacha, so a one-word name must not come before a two-word name
    // that begins with that word. Building the list also runs each factory, and some read the
    // configuration for their defaults.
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
    QString ajuda = "Uso: pdv-admin COMANDO [opções]\n"
                    "Instala o banco central e o caixa desta pasta do programa (ou de PDV_DIR).\n\n";
    for (const Comando& comando : comandos())
        ajuda += "  " + comando.nome.leftJustified(16) + comando.resumo + u'\n';
    return ajuda
        + "\n\"pdv-admin COMANDO --help\" lista as opções de um comando. As senhas são pedidas, ou lidas da entrada padrão.\n"
          "Código de saída: 0 feito, 1 recusado ou com falha, 2 comando mal escrito, 3 banco fora de alcance.";
}

void executa(const Comando& comando, const QStringList& argumentos)
{
    QCommandLineParser linha;
    linha.setApplicationDescription(comando.resumo);
    linha.addOptions(comando.opcoes);
    linha.addOption({{"h", "help"}, "Mostra esta ajuda."});
    // parse() skips the first element as the program's name, so the command's name fills that
    // place. Unlike process(), it leaves the errors to us.
    if (!linha.parse(QStringList{comando.nome} + argumentos))
        throw ErroDeUso(linha.unknownOptionNames().isEmpty()
                            ? "Uma opção está sem o valor dela, ou recebeu um que não aceita."
                            : "Opção desconhecida: " + linha.unknownOptionNames().join(", "));

    const QString uso = ("Uso: pdv-admin " + comando.nome + " [opções] " + comando.sintaxe).trimmed();
    // Help comes before the count of arguments, so "ecf fault --help" works without a fault. The
    // first line of Qt's help is its own usage line, which `uso` replaces.
    if (linha.isSet("help"))
        return Escreve(uso + u'\n'
                       + linha.helpText().section(u'\n', 1).trimmed().replace("\nOptions:\n", "\nOpções:\n"));
    if (comando.posicionais != Comando::quaisquer && linha.positionalArguments().size() != comando.posicionais)
        throw ErroDeUso(uso);
    // Argumentos holds a reference to `linha`, so a command must not keep it after returning.
    comando.executa(Argumentos(linha));
}

void despacha(const QStringList& argumentos)
{
    for (const Comando& comando : comandos()) {
        const QStringList palavras = comando.nome.split(u' ');
        // mid() gives a shorter list when there are too few words, which then simply does not
        // match.
        if (argumentos.mid(0, palavras.size()) == palavras)
            return executa(comando, argumentos.mid(palavras.size()));
    }
    if (argumentos.contains("--help") || argumentos.contains("-h"))
        return Escreve(ajudaGeral());
    if (argumentos == QStringList{"--version"})
        return Escreve("pdv-admin " + VersaoPrograma());
    throw ErroDeUso((argumentos.isEmpty() ? "Faltou o comando.\n\n" : "Comando desconhecido.\n\n") + ajudaGeral());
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
    // The specific types must stay above std::exception, which would otherwise catch them and
    // answer 1. Abortado ends with code 1 and no message from here.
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
