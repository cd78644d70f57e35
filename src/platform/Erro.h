#pragma once

#include <QString>

#include <stdexcept>

/// A failure with a message fit for the operator. It ends the running operation; the program goes on.
class Erro : public std::runtime_error {
public:
    explicit Erro(const QString& mensagem)
        : std::runtime_error(mensagem.toStdString())
    {
    }

    QString mensagem() const { return QString::fromUtf8(what()); }
};

/// Ends the running operation in silence: the operator has already been told, or chose to give up.
class Abortado : public std::exception {
public:
    Abortado() = default;
    explicit Abortado(const QString& mensagem)
        : m_mensagem(mensagem)
    {
    }

    const char* what() const noexcept override { return "Operação abortada."; }
    /// What the operator was told; may be empty.
    QString mensagem() const { return m_mensagem; }

private:
    QString m_mensagem;
};
