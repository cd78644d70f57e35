#pragma once

#include "core/forms/Edits.h"

#include <functional>

/// One end of a list's period. The list may be asked for what has happened or for what is still to come, and a date
/// typed without its year means another one then: call `valida` again when that choice changes.
class TEditDataDoPeriodo : public TEditDate {
public:
    std::function<bool()> aVir; ///< Whether the list is asked for what may still come.

    void valida() override
    {
        if (text() != m_completada)
            m_digitada = text();
        TEditDate data(aVir && aVir() ? Proximo : Passado);
        data.setText(m_digitada);
        data.valida();
        m_completada = data.text();
        setText(m_completada);
    }

private:
    QString m_digitada;
    QString m_completada;
};
