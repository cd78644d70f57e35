#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Retrato.h"

/// The base of the dialogs that ask for a few values and then do one thing with them.
class TFormConfRelat2 : public TFormPadrao {
public:
    explicit TFormConfRelat2(const QString& titulo, const QString& subtitulo = {});

protected:
    /// The work, run after the question. The dialog stays open unless this calls `conclui`.
    virtual void ProcessarRelat() = 0;

    /// What "Processar" does: reconnects, asks, and runs `ProcessarRelat` under the status window.
    virtual void btnOkClick();

    /// Replaces "Dados OK?"; an empty question asks nothing. The default is the answer that Enter gives.
    void setPergunta(const QString& pergunta, bool padrao = true)
    {
        m_pergunta = pergunta;
        m_padrao = padrao;
    }

    /// For a dialog in which much is typed: from here on, Esc asks if something was changed.
    void guardaRetrato() { m_guardado = Retrato(ControlesEmOrdem(pnlCorpo)); }
    bool FormCloseQuery() override;

    TBotao* const btnOK = botaoPrincipal(
        "btnOK", "Processar", [this] { btnOkClick(); }, Qt::Key_F7);
    TBotao* const btnCancelar = botaoFechar("btnCancelar", "Cancelar");

private:
    QString m_pergunta = "Dados OK?";
    bool m_padrao = true;
    std::optional<QStringList> m_guardado;
};
