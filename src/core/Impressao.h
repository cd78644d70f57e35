#pragma once

#include "platform/Erro.h"
#include "platform/relatorio/Impresso.h"

struct DestinoImpressao {
    QString impressora; ///< A system printer's name; empty for the default one.
    int copias = 1;
    bool perguntar = false; ///< Lets the operator choose the printer first, or give up.
};

/// Where finished documents go: the preview window and the system's printers in the program, a recorder in tests.
class SaidaDeImpressos {
public:
    virtual ~SaidaDeImpressos() = default;

    virtual void visualiza(const Impresso& impresso) = 0;
    virtual void imprime(const Impresso& impresso, const DestinoImpressao& destino) = 0;
    virtual void enviaBytes(const QByteArray& bytes, const QString& impressora) = 0;
    virtual QStringList impressoras() = 0;
};

/// Makes an outlet the current one for the length of a scope.
class UsaSaidaDeImpressos {
public:
    explicit UsaSaidaDeImpressos(SaidaDeImpressos& saida);
    ~UsaSaidaDeImpressos();
    UsaSaidaDeImpressos(const UsaSaidaDeImpressos&) = delete;
    UsaSaidaDeImpressos& operator=(const UsaSaidaDeImpressos&) = delete;

private:
    SaidaDeImpressos* m_anterior;
};

/// Closes the status window and shows the document, from where it can be printed or saved; returns when it is closed.
void VisualizarRelatorio(const Impresso& impresso);

/// Prints without a preview. A printer that is missing or refuses the job throws `Erro`.
void ImprimirDireto(const Impresso& impresso, const DestinoImpressao& destino = {});

/// Sends a printer its own commands, past its driver. An empty name is the default printer.
void EnviaBytesImpressora(const QByteArray& bytes, const QString& impressora);

QStringList ImpressorasInstaladas();

/// What an outlet throws for a printer that is not installed.
Erro ImpressoraAusente(const QString& nome);

/// The document's title as a file name without extension: "tabela-de-precos".
QString NomeDeArquivoPara(const Impresso& impresso);
