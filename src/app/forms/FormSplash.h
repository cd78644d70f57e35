#pragma once

#include "core/forms/Controles.h"

/// What is on the screen while the program starts.
class TFormSplash : public QFrame {
public:
    TFormSplash();

    /// Shows the window with the step under way, painted before it returns.
    void etapa(const QString& texto);

private:
    TRotulo* const lblEtapa = new TRotulo;
};
