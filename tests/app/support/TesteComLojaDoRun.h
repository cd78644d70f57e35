#pragma once

#include "app/forms/Aplicacao.h"
#include "support/TesteComBanco.h"

#include <QProcess>

/// A test on the shop that `./run` opens, with all of its sample documents and its simulators. The supervisor has
/// logged in.
class TesteComLojaDoRun : public TesteComBanco {
protected:
    void SetUp() override;
    void TearDown() override { fechaALoja(); }

    /// The arguments with which `env` opens the shop and runs that command in place of the till.
    QStringList abrindoALoja(const QStringList& comando) const;
    /// Stops the simulators. The shop may then be opened again.
    void fechaALoja();

    const QString pastaDoCaixa = pasta + "caixa/";
    Aplicacao programa;

private:
    QProcess m_loja;
};
