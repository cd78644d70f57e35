#pragma once

#include "core/forms/FormPadrao.h"

#include <span>

/// The legend of the CST and CSOSN codes.
class TFormRegEstoqueCST : public TFormPadrao {
public:
    TFormRegEstoqueCST();

    struct Verbete {
        QString texto;
        const char* nota = nullptr; ///< Shown when the line is chosen.
    };

private:
    QWidget* tabela(const QString& titulo, const QString& prefixo, std::span<const Verbete> verbetes);
};
