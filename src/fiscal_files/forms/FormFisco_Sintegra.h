/*
 * Holds the fields of the Sintegra screen as members that cria makes while the object is being
 * initialised. They therefore exist when the constructor's body runs, and it has only to lay them
 * out and set their starting values.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"

/// Asks for the period and the records of a Sintegra file, and writes it.
class TFormFisco_Sintegra : public TFormConfRelat2 {
public:
    TFormFisco_Sintegra();

private:
    void ProcessarRelat() override;
    void btnCFOPClick();

    TEditDate* edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Passado);
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Passado);
    // The order matters: ProcessarRelat sends the index plus one as the purpose, so the third
    // choice, index 2, goes out as 3.
    TCombo* boxOp =
        cria<TCombo>("boxOp", {"1.Normal", "2.Retificação Total do Arquivo", "3.Retificação Aditiva de Arquivo"});
    TAlignEdit* edtCaminho = cria<TAlignEdit>("edtCaminho");
    QCheckBox* box50 = cria<QCheckBox>("box50", "Registro 50 :: Entrada/Saída.");
    QCheckBox* box51 = cria<QCheckBox>("box51", "Registro 51 :: Composto por Contribuintes de IPI.");
    QCheckBox* box54 = cria<QCheckBox>("box54", "Registro 54 :: Entrada/Saída - Itens.");
    QCheckBox* box60 = cria<QCheckBox>("box60", "Registro 60 :: Cupons Fiscais.");
    QCheckBox* box60I = cria<QCheckBox>("box60I", "Registro 60I");
    QCheckBox* box60R = cria<QCheckBox>("box60R", "Registro 60R");
    QCheckBox* box61 = cria<QCheckBox>("box61", "Registro 61 :: N.F.Consumidor/Produtor.");
    // The only record that starts unticked; the constructor singles it out.
    QCheckBox* box74 = cria<QCheckBox>("box74", "Registro 74 :: Inventário.");
    QCheckBox* box75 = cria<QCheckBox>("box75", "Registro 75 :: Cadastro Item.");
};
