#pragma once

#include "platform/Banco.h"

// Changing many products at once. A percentage applies to the figure that was listed, so two people who make the same
// change at the same time make it once.

/// A product as the current store saw it when it was listed.
struct ProdutoListado {
    int codigo = 0;
    QString nome;
    Currency custo, lucro, venda;
    QString tributacao; ///< The tax situation, in words.
    Currency aliqIcms;
    QString pisCof; ///< "1.DESCRIPTION"
    QString ncm, cest;
    Currency comissao;
    bool ativo = true;
    Currency novoCusto, novoPreco; ///< Of a finished product: what making a unit costs, and that with its margin.
    bool selecionado = false;
};

/// The active products whose name begins with the text, by name. "%" stands for any text.
QList<ProdutoListado> ListaPorDescricao(Banco& banco, const QString& descricao);
/// In the order given.
QList<ProdutoListado> ListaProdutos(Banco& banco, const QList<int>& codigos);

// Conditions for the lookups.
Sql FiltroDeAtivos();
Sql FiltroDeAcabados(); ///< Active finished products that have a composition.

inline constexpr int digitosDoNcm = 8;
inline constexpr int digitosDoCest = 7;

/// What to change. Whatever is zero or empty stays as it is.
struct Reajuste {
    bool percentual = false; ///< The cost and the price are percentages over the listed ones.
    Currency custo, venda;
    Currency lucro;
    bool recalculaVenda = false; ///< The price is the cost plus the margin.
    QString icmsSai;
    int aliquota = 0, pisCof = 0;
    QString ncm;
    QString cest; ///< Only for products under tax substitution.
    int subgrupo = 0, similar = 0, artigo = 0, linha = 0, colecao = 0, fornecedor = 0, fabricante = 0;
    Currency comissao;
    bool inativa = false;
    std::optional<bool> cestaBasica;
    bool comoSolicitacao = false; ///< Files the changes as requests, and leaves the products as they are.
};

/// Each change in a few words: "venda R$ 8,00", "venda +8%", "inativar".
QStringList DescreveReajuste(const Reajuste& reajuste);

/// Ends the operation with a warning when the NCM or the CEST is incomplete.
void ConfereCodigosFiscais(const Reajuste& reajuste);

/// Those whose price can't be worked out from their cost and margin, as one of the two is missing. It stays.
QList<ProdutoListado> SemVendaPelaMargem(QList<ProdutoListado> produtos, const Reajuste& reajuste);

/// Those that would be sold below their cost from then on.
QList<ProdutoListado> QueVenderaoAbaixoDoCusto(QList<ProdutoListado> produtos, const Reajuste& reajuste);

/// All the products change, or none does: none when somebody has changed a figure that counts here since they were
/// listed.
void AplicaReajuste(Banco& banco, const QList<ProdutoListado>& produtos, const Reajuste& reajuste);

/// The finished products that their compositions make cheaper, each with both prices.
QHash<int, QString> AcabadosMaisBaratos(const QList<ProdutoListado>& produtos);

struct ContaDoReajuste {
    QStringList linhas; ///< Of those that changed, and of those that didn't.
    QList<ProdutoListado> recusados;
};

/// Those whose sale price a percentage is too small to change, even by a cent.
QList<ProdutoListado> ComPrecoDemaisBaixo(QList<ProdutoListado> produtos, const Reajuste& reajuste);

/// Of finished products that were given their new cost, those that cost another one by now: what they are made of came
/// later in the list.
QList<ProdutoListado> QueMudaramDeCusto(Banco& banco, const QList<ProdutoListado>& produtos);

/// Gives finished products their new cost and price, but for those that lack a cost or a margin.
ContaDoReajuste ReajustaAcabados(Banco& banco, const QList<ProdutoListado>& produtos);
