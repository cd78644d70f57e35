#pragma once

#include "support/OperadorRoteirizado.h"

/// An operator who answers every question with Enter, and so takes the answer preselected.
class SoTeclaEnter : public OperadorRoteirizado {
public:
    bool pergunta(const QString& texto, bool padrao) override
    {
        perguntas << texto;
        return padrao;
    }

    QStringList perguntas;
};
