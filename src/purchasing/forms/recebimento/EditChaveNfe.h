#pragma once

#include "core/forms/Edits.h"
#include "purchasing/recebimento/Conferencia.h"

/// An invoice's access key. One that is only begun is typed on from where it ends, and a whole key that is scanned or
/// pasted there takes its place.
class TEditChaveNfe : public TAlignEdit {
public:
    void valida() override { setText(ChaveDigitada(text(), m_inicio)); }

    /// Starts the key, which is none until more of it is typed.
    void comeca(const QString& inicio)
    {
        m_proposto = inicio;
        setText(inicio);
    }
    QString chave() const { return text() == m_proposto ? QString() : texto(); }

protected:
    void focusInEvent(QFocusEvent* evento) override
    {
        TAlignEdit::focusInEvent(evento);
        m_inicio = ChaveDigitada(text(), {});
        if (m_inicio.size() < digitosDaChave)
            end(false);
    }

private:
    QString m_inicio;
    QString m_proposto;
};
