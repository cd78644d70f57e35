#pragma once

#include <QString>

class QComboBox;
class QLineEdit;

/// Fills the box with the four tax situations.
void fisco_CarregaComboTributo(QComboBox* caixa);

/// Fills the box with the reasons for an ICMS relief under the tax code, and selects none.
void CarregaMotivoDesoneracao(QComboBox* caixa, const QString& codigo);

/// Accepts a blank or a valid tax code. For any other it warns, shows the legend, and clears and focuses the field.
bool fisco_ValidaCodTributario(QLineEdit* campo, int regime = 0);
