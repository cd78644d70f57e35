/*
 * Declares the dialog for the printer's memory readings, which adds a range of numbers to the
 * dates of its base.
 */
#pragma once

#include "fiscal_devices/forms/FormPaf_Periodo.h"
#include "fiscal_devices/paf/LeiturasFiscais.h"

/// Asks which part of the printer's memory to read, and where to.
class TFormPaf_ParametrosComando : public TFormPaf_Periodo {
public:
    TFormPaf_ParametrosComando(Caixa& caixa, ComandoFiscal comando);

private:
    void btnF7Click() override;
    // Index 1 is the second item of `boxOpcao`, whichever of the two labels it bears.
    bool porNumero() const { return boxOpcao->currentIndex() == 1; }
    void mostraLimites();

    // Must stay above `boxOpcao`: members are initialised in the order of declaration, and that
    // combo's label reads the command.
    const ComandoFiscal m_comando;
    TCombo* const boxOpcao = cria<TCombo>("boxOpcao", {"Data", LeMemoriaFiscal(m_comando) ? "Nº CRZ" : "Nº COO"});
    // The position of an item is its `MetodoDeLeitura` value.
    TCombo* const boxMetodo = cria<TCombo>("boxMetodo", {"Impressão", "Arquivo/Serial"});
    TAlignEdit* const edtCodIni = cria<TAlignEdit>("edtCodIni", {.maximo = 6, .numerico = true});
    TAlignEdit* const edtCodFim = cria<TAlignEdit>("edtCodFim", {.maximo = 6, .numerico = true});
    QWidget* const pnlCodigos =
        Bloco({EmLinha({{"Inicial", edtCodIni, 10}, {"Final", edtCodFim, 10}, ItemDeTela::folga()})});
};

void AbreParametrosComando(Caixa& caixa, ComandoFiscal comando);
