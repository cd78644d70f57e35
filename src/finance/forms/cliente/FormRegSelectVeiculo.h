/*
 * Declares a dialog that pairs a grid of vehicles with the codes it held when loaded, so that the
 * difference can be saved.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/Grade.h"
#include "finance/cliente/Vinculos.h"

/// Chooses the vehicles of a carrier.
class TFormRegSelectVeiculo : public TFormConfRelat2 {
public:
    explicit TFormRegSelectVeiculo(int transportadora);

private:
    void FormShow() override;
    void ProcessarRelat() override;
    void inclui();

    // Reads the codes off the grid's present rows, in row order.
    QList<int> codigos() const;

    const int m_transportadora;
    // Codes as loaded by FormShow; ProcessarRelat measures changes against them.
    QList<int> m_gravados;
    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* edtModelo = cria<TVisor>("edtModelo");
    TVisor* edtPlaca = cria<TVisor>("edtPlaca");
    TVisor* edtRntrc = cria<TVisor>("edtRntrc");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtCpfCnpj = cria<TVisor>("edtCpfCnpj");
    tGrade<Veiculo>* grid = cria<tGrade<Veiculo>>("grid");
};
