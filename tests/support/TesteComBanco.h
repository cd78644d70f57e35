#pragma once

#include "core/Dados.h"
#include "support/Teste.h"

/// A database that tests are cloned from. It is prepared once, by the first test of the run that asks for it.
struct ModeloDeBanco {
    QString nome;
    std::function<void(Banco&)> prepara;
};

/// A test with a database of its own on the private cluster, to which the program is connected and on-line.
class TesteComBanco : public Teste {
protected:
    /// Without a model the database is empty.
    explicit TesteComBanco(const ModeloDeBanco& modelo = {});
    ~TesteComBanco() override;

    /// The query's rows, each as its values joined by "|", decimals without needless zeros: {"DN|45.5", "CH|10"}.
    QStringList linhas(const Sql& consulta);

    const EnderecoBanco endereco; ///< For opening other tills' connections.
    Banco& banco = BancoCentral();
};
