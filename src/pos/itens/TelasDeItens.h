#pragma once

#include "core/Telas.h"
#include "sales/Descontos.h"
#include "till_state/Caixa.h"

// The dialogs that item entry opens. Each answers nothing when the cashier gives up.

struct GradeCorDoItem {
    int grade = 0;
    int cor = 0;
    QString nomeGrade;
    QString nomeCor;
};

/// One of these rows of the off-line product table.
struct TelaEscolheProdutoOffLine {
    using Resposta = std::optional<EstcodDbf>;
    Caixa& caixa;
    const std::vector<EstcodDbf>& produtos;
};

/// One of the sizes and colours that the central stock has for a product.
struct TelaSelectGradeCor {
    using Resposta = std::optional<GradeCorDoItem>;
    Caixa& caixa;
    int produto = 0;
};

/// A size and a colour, typed.
struct TelaInfoGradeCor {
    using Resposta = std::optional<GradeCorDoItem>;
    Caixa& caixa;
};

/// The weight of a product, at a till without a scale.
struct TelaInformaPeso {
    using Resposta = std::optional<Currency>;
    QString produto;
    QString un; ///< What the weight is typed in.
};

/// It answers the line's discount (negative) or surcharge, in money.
struct TelaDescontoItem {
    using Resposta = std::optional<Currency>;
    QString produto;
    ValoresDoItem valores;
    bool acrescimo = false; ///< Which of the two the cashier asked for.
};

/// The employee who performs a service, among those of the off-line store.
struct TelaFuncionarioOffLine {
    using Resposta = std::optional<int>;
    Caixa& caixa;
};
