#pragma once

#include "stock/CodbarGradeCor.h"

#include "platform/Banco.h"

// The shapes that a product comes in: sizes and colours, a kit's components, and the situations it is sold in.

struct GradeCorDoProduto {
    int grade = 0;
    QString nomeGrade;
    int cor = 0;
    QString nomeCor;
    bool ativo = true;

    bool mesmaDe(const GradeCorDoProduto& outra) const { return grade == outra.grade && cor == outra.cor; }
    bool operator==(const GradeCorDoProduto&) const = default;
};

/// Those of the current store.
QList<GradeCorDoProduto> CarregaGradesCor(Banco& banco, int produto);
/// Those of any store, all active: for another product to take.
QList<GradeCorDoProduto> GradesCorParaCopia(Banco& banco, int produto);
/// The size and colour in one of the product's barcodes. Any other text ends the operation.
tEst_CodbarGradeCor LeCodBarGradeCor(int produto, const QString& texto);
/// A new one starts empty at the current store; one that is there is switched on or off at every store. Those that are
/// still as they were read stay as they are.
void GravaGradesCor(Banco& banco, int produto, const QList<GradeCorDoProduto>& lidas,
                    const std::vector<GradeCorDoProduto>& combinacoes);

/// How much of another product goes into one unit of a kit.
struct ComponenteDoKit {
    int codProd = 0;
    QString nome;
    QString un;
    Currency quant;

    bool operator==(const ComponenteDoKit&) const = default;
};

QList<ComponenteDoKit> CarregaComponentes(Banco& banco, int produto);
/// Ends the operation when the component is the kit itself or is in it already.
void ConfereNovoComponente(int produto, const std::vector<ComponenteDoKit>& componentes, int novo);
/// Writes what changed in those that were read.
void GravaComponentes(Banco& banco, int produto, const QList<ComponenteDoKit>& lidos,
                      const std::vector<ComponenteDoKit>& componentes);

struct SituacaoDoProduto {
    QString nome;
    Currency preco;

    bool operator==(const SituacaoDoProduto&) const = default;
};

inline constexpr int maximoDeSituacoes = 4;
inline const QString situacaoRepetida = "Registro já lançado.";
[[noreturn]] void RecusaSituacaoAMais();

// A situation is stored as a percentage over the product's price, `venda`, and so follows it.

QList<SituacaoDoProduto> CarregaSituacoes(Banco& banco, int produto, Currency venda);
/// Writes what changed in those that were read.
void GravaSituacoes(Banco& banco, int produto, Currency venda, const QList<SituacaoDoProduto>& lidas,
                    const std::vector<SituacaoDoProduto>& situacoes);
