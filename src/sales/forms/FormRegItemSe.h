/*
 * Declares the registration forms of the items served and of their types, both built on TFormReg.
 * The first keeps its controls as members, since its methods read and fill them; the second needs
 * none.
 */
#pragma once

#include "core/forms/FormReg.h"

/// The vehicles or animals served.
class TFormRegItemSe : public TFormReg {
public:
    explicit TFormRegItemSe(int codigo = 0);

private:
    // The age is derived from edtNascimento, so the label has to be recalculated here or it would
    // show that of another record.
    void cliDtSetAfterScroll() override { exibeIdade(); }
    void ProcIns() override;
    void ProcAoIniciarF7() override;
    void ProcBeforePost() override;
    void ProcAfterDelete(int codigo) override;
    void exibeIdade();

    // Both flags are fixed for the life of the form. The layout and the checks depend on them, so
    // a changed setting takes effect in the next form opened.
    const bool m_veiculos;
    const bool m_comTipo;
    TVisor* edtCodigo = cria<TVisor>("edtCodigo", Qt::AlignRight);
    TVisor* edtCadastro = cria<TVisor>("edtCadastro");
    TAlignEdit* edtModelo = cria<TAlignEdit>("edtModelo", {.maiusculas = true});
    TAlignEdit* edtFabricante = cria<TAlignEdit>("edtFabricante", {.maiusculas = true});
    TEditCodigo* edtCodItemSeTipo = cria<TEditCodigo>("edtCodItemSeTipo");
    // More than a display: ProcBeforePost copies this name into the record of a vehicle linked to
    // a type.
    TVisor* edtCodItemSeTipo_Nome = cria<TVisor>("edtCodItemSeTipo_Nome");
    TAlignEdit* edtCor = cria<TAlignEdit>("edtCor", {.maiusculas = true});
    TAlignEdit* edtAno = cria<TAlignEdit>("edtAno", {.maximo = 4, .numerico = true});
    TEditMascara* edtPlaca = cria<TEditMascara>("edtPlaca", QString("aaa-aaaa"));
    TAlignEdit* edtChassi = cria<TAlignEdit>("edtChassi", {.maiusculas = true});
    TEditDate* edtNascimento = cria<TEditDate>("edtNascimento");
    TCombo* edtSexo = cria<TCombo>("edtSexo", {"Macho", "Fêmea"});
    TRotulo* lblIdade = cria<TRotulo>("lblIdade");
    TEditCodigo* edtPessoa = cria<TEditCodigo>("edtPessoa");
    TVisor* edtPessoa_Nome = cria<TVisor>("edtPessoa_Nome");
    TVisor* edtFone1 = cria<TVisor>("edtFone1");
    TEditCodigo* edtCodFil = cria<TEditCodigo>("edtCodFil");
    TVisor* edtCodFil_Nome = cria<TVisor>("edtCodFil_Nome");
    TEditMemo* edtObs = cria<TEditMemo>("edtObs");
};

/// The kinds of service that those items are linked to.
class TFormRegItemSeTipo : public TFormReg {
public:
    explicit TFormRegItemSeTipo(int codigo = 0);

private:
    void ProcAfterDelete(int codigo) override;
};
