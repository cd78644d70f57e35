#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

/// A discount or a surcharge as it is typed: money, or a percentage.
struct DescAcres {
    Currency valor;
    bool percentual = false;

    /// In money, on that amount.
    Currency sobre(Currency base) const { return percentual ? RoundToCurr(2, base * valor / 100) : valor; }
    /// The amount with it.
    Currency aplicadoA(Currency base) const { return RoundToCurr(2, base + sobre(base)); }
    bool operator==(const DescAcres&) const = default;
    DescAcres operator-() const { return {-valor, percentual}; }
};

/// The limits without a plan. A store that allows no discount on the sale allows none on an item.
LimitesDescontoPdv LimitesDescontoDaLoja();

/// The limits under a plan. Plan 0 needs no database and gives the store's; so does an unknown one, after a warning.
[[nodiscard]] LimitesDescontoPdv DefineLimitesDescontoPlano(Banco& banco, int plano);

/// The largest discount, to the cent, that a percentage of the gross amount allows.
Currency DescontoMaximo(Currency bruto, Currency limite);

/// The same on the lines of a document with its totals: what each may have, all together may have, though their cents
/// round up.
Currency DescontoMaximoNosItens(const tve_Venda& venda, Currency limite);

struct LinhaDaGrade {
    Currency quant;
    Currency unitario;
    Currency subtotal;
    bool cancelado = false;
};

/// The discount that a limit, a positive percentage, still allows on a sale after those given on its lines.
Currency TotalizaDescontoPlanoGrade(const QList<LinhaDaGrade>& linhas, Currency limiteDescVnd);

/// What the operator typed for a line. The discount and the surcharge are both positive.
struct ValoresDoItem {
    Currency quant;
    Currency unitario;
    Currency precoCad; ///< The catalogue price.
    DescAcres acrescimo;
    DescAcres desconto;
    bool aceitaDesconto = true;
    bool precoAlterado = false; ///< Set when the price typed became a discount or a surcharge.
};

/// Turns a price other than the catalogue's into a discount or a surcharge on it, and answers the line's total.
Currency CalculaDescAcresItem(ValoresDoItem& valores);

/// Ends the operation unless a line's discount is within its limit or a supervisor releases it.
/// `limiteSubgrupo` is a percentage, 0 for none. Given what a refusal leads to, it is told too.
void ConfereDescontoDoItem(tve_Venda& venda, Currency bruto, Currency liquido, Currency limiteSubgrupo,
                           const QString& consequencia = {});

/// A limit that only a supervisor who holds a right may go beyond.
struct AlcadaDeDesconto {
    QString nome;
    QString direito;

    /// Ends the operation for a supervisor who doesn't hold it.
    void exige(int supervisor) const;
};
inline const AlcadaDeDesconto acimaDoPlano{"Plano", "nSuperPermiteDescAcimaPlano"};

/// Whether a discount (negative) or a surcharge on the whole document is accepted, by a supervisor if need be.
/// It then stands in `total`; `descAcres` is the caller's to set. `anterior` is the part of it that isn't typed now: a
/// refusal says how much still may be.
[[nodiscard]] bool vnd_CheckDescTotal(tve_Venda& venda, DescAcres descAcres, Currency anterior = 0);
