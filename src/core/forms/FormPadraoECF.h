#pragma once

#include "core/forms/FormPadrao.h"

/// What the till's dialogs need to know of the till.
struct GanchosDoCaixa {
    std::function<bool()> caixaAberto;    ///< Without it the register counts as open.
    std::function<void()> abreMenuFiscal; ///< Without it no dialog offers the fiscal menu.
};

void DefineGanchosDoCaixa(GanchosDoCaixa ganchos);

/// The base of the till's dialogs, in larger type: F7 confirms while the cash register is open, F1 is the fiscal menu.
class TFormPadraoECF : public TFormPadrao {
public:
    explicit TFormPadraoECF(const QString& titulo, const QString& subtitulo = {});

    /// Hides the "F1-Menu Fiscal" caption, and with it the key.
    void paf_DesativaMenuFiscal() { lblMenuFiscal->hide(); }

protected:
    /// What F7 does once the register is known to be open. It ends with `conclui` when the dialog is done.
    virtual void btnF7Click() { conclui(); }
    bool FormKeyDown(QKeyCombination tecla) override;

    /// For a dialog that also works with the register closed, such as the one that opens it.
    void dispensaCaixaAberto() { m_exigeCaixaAberto = false; }

    QLabel* const lblMenuFiscal = cria<TRotulo>("lblMenuFiscal", "F1-Menu Fiscal");
    TBotao* const btnF7 = botaoPrincipal("btnF7", "Processar", [this] { confirma(); });
    TBotao* const btnCancelar = botaoFechar("btnCancelar", "Cancelar");

private:
    void confirma();

    bool m_exigeCaixaAberto = true;
};
