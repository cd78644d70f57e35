#pragma once

#include <QString>

class Banco;

/// Finds out what became of a transaction whose connection was lost between its commit and the answer.
class GravacaoEmDuvida {
public:
    /// Inside the transaction, just before its commit. A workstation saves one document of a kind at a time.
    void marca(Banco& banco, const QString& tipo);
    /// The outcome is known.
    void esquece() { m_marca.clear(); }
    /// Whether a marked transaction of unknown outcome was committed. It waits for one that the server still has open.
    bool foiGravada(Banco& banco);

private:
    QString m_flag;
    QString m_marca;
};
