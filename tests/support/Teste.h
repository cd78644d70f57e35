#pragma once

#include "platform/Currency.h"
#include "support/GravadorDeImpressos.h"
#include "support/OperadorRoteirizado.h"

#include <QDateTime>
#include <QTemporaryDir>

#include <gmock/gmock.h>

void PrintTo(const QString& texto, std::ostream* saida);
void PrintTo(const QByteArray& bytes, std::ostream* saida);
void PrintTo(const QDate& data, std::ostream* saida);
void PrintTo(const QDateTime& momento, std::ostream* saida);
void PrintTo(const Currency& valor, std::ostream* saida);
void PrintTo(const Fracao& valor, std::ostream* saida);

/// `EXPECT_THAT(texto, Contem("..."))`, for a QString.
MATCHER_P(Contem, trecho, "")
{
    return arg.contains(trecho);
}

/// A test with an empty program folder of its own, a scripted operator and a recorder of what is printed.
class Teste : public testing::Test {
protected:
    Teste();
    ~Teste() override;

    /// Runs an operation that must fail, and gives the error's message, or the warning shown before a silent abort.
    QString falhaDe(const std::function<void()>& operacao);

private:
    QTemporaryDir m_raiz;

protected:
    const QString pasta; ///< The program folder, ending in "/".
    OperadorRoteirizado operador;
    GravadorDeImpressos impressos;

private:
    UsaOperador m_emUso{operador};
    UsaSaidaDeImpressos m_saidaEmUso{impressos};
};

struct Execucao {
    int codigo;
    QString saida;
    QString erros;
};

/// Runs a program to its end: an outside reader such as xmllint, or one of ours through `ProgramaNosso`.
Execucao Executa(const QString& programa, const QStringList& argumentos, const QByteArray& entrada = {});

/// The path of an executable built with the tests, such as "pdv-admin".
QString ProgramaNosso(const QString& nome);
