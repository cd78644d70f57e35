#pragma once

#include "support/TesteComBanco.h"

/// A test on the shop that `./run` opens, with all of its sample documents and its simulators.
class TesteComLojaDoRun : public TesteComBanco {
protected:
    /// The arguments with which `env` opens the shop and runs that command in place of the till.
    QStringList abrindoALoja(const QStringList& comando) const;

    const QString pastaDoCaixa = pasta + "caixa/";
};
