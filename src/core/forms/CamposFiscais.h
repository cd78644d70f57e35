#pragma once

#include "core/forms/Edits.h"

class QComboBox;

/// The caption of a code of `aliquota`, which is not the rate itself: code 12 may be 19%.
inline const QString rotuloCodAliquota = "Cód. Alíquota:";

/// The rate that such a code stands for, beside it: "19,00 %".
class TVisorAliquota : public TEditNum {
public:
    TVisorAliquota();
};

/// Fills the box with the four tax situations.
void fisco_CarregaComboTributo(QComboBox* caixa);

/// Fills the box with the reasons for an ICMS relief under the tax code, and selects none.
void CarregaMotivoDesoneracao(QComboBox* caixa, const QString& codigo);

/// Accepts a blank or a valid tax code. For any other it warns, shows the legend, and clears and focuses the field.
/// The explanation ends the warning.
bool fisco_ValidaCodTributario(QLineEdit* campo, int regime = 0, const QString& explicacao = {});
