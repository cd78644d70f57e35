#pragma once

#include "platform/Erro.h"

#include <QCommandLineParser>

#include <functional>
#include <optional>

/// The command line makes no sense; nothing was done.
class ErroDeUso : public Erro {
public:
    using Erro::Erro;
};

/// What followed a command's name. Anything missing or malformed throws `ErroDeUso`.
class Argumentos {
public:
    explicit Argumentos(const QCommandLineParser& linha)
        : m_linha(linha)
    {
    }

    bool tem(const QString& opcao) const { return m_linha.isSet(opcao); }
    /// The option's value, else its default, else empty.
    QString texto(const QString& opcao) const { return m_linha.value(opcao).trimmed(); }
    /// Each value of an option that may be repeated.
    QStringList textos(const QString& opcao) const { return m_linha.values(opcao); }
    QString exigido(const QString& opcao) const;
    int inteiro(const QString& opcao, int minimo, int maximo) const;
    /// An option that takes "yes" or "no"; none when it was not given.
    std::optional<bool> simOuNao(const QString& opcao) const;

    /// The arguments that are no options.
    QStringList posicionais() const { return m_linha.positionalArguments(); }

private:
    const QCommandLineParser& m_linha;
};

/// A whole number within the limits; `oQue` names it in the refusal.
int InteiroEntre(const QString& texto, int minimo, int maximo, const QString& oQue);

/// Splits "KEY=VALUE".
std::pair<QString, QString> ChaveEValor(const QString& atribuicao);

/// One of pdv-admin's commands. Each has a file in comandos/ and a line in Comandos.cpp.
struct Comando {
    QString nome; ///< One word, or two as in "user create".
    QString resumo;
    QString sintaxe;     ///< Its arguments that are no options, as the help shows them.
    int posicionais = 0; ///< How many of those it takes, or `quaisquer`.
    QList<QCommandLineOption> opcoes;
    std::function<void(const Argumentos&)> executa;

    static constexpr int quaisquer = -1;
};
