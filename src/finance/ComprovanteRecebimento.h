#pragma once

#include "platform/Banco.h"

/// What was handed over in one species.
struct EspecieRecebida {
    QString especie; ///< DN, CH, CT...
    Currency valor;
};

/// The customer's receipt of a settlement, on the receipt printer. The caller gives the species, because the till's
/// rows reach the central database only later. A failure is shown and goes no further: the settlement stands.
void ImprimeComprovanteRecebimento(Banco& banco, int operacao, const QList<EspecieRecebida>& especies);
