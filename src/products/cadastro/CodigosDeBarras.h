#pragma once

#include "platform/Banco.h"

/// A code that a product is sold or bought under: a barcode, a package's, or a supplier's own code for it.
struct CodigoDoProduto {
    QString ean; ///< As stored. A supplier's is "F", the supplier, "|" and the code.
    QString un;
    Currency fator = 1;
    Currency difVenda; ///< A percentage added to the package's price.
    QString obs;       ///< For a supplier's code, as listed, the supplier's name.
    bool inativo = false;
    bool inativoNoCaixa = false;
    Currency unitario; ///< The price of a unit in it at the current store.

    bool doFornecedor() const { return ean.startsWith(u'F'); }
    /// Without the supplier's mark.
    QString exibido() const { return doFornecedor() ? ean.mid(ean.indexOf(u'|') + 1).trimmed() : ean; }
    Currency precoCheio() const { return fator * unitario; }
    Currency preco() const { return fator * unitario * (1 + difVenda / 100); }
    Currency precoDaUnidade() const { return RoundToCurr(2, unitario * (1 + difVenda / 100)); }
};

inline constexpr int tamanhoDoCodBarras = 80;

/// The shop's own EAN-13 for a product.
QString EanInterno(int produto);

/// A typed code as it is stored. One that would pass for a supplier's throws `CampoRecusado`.
QString CodBarrasDigitado(const QString& texto);

/// As the current store sells them: a code without a price of its own has the product's.
QList<CodigoDoProduto> CodigosDoProduto(Banco& banco, int produto);

/// One of them; without it the operation ends with a warning.
CodigoDoProduto CodigoExistente(Banco& banco, int produto, const QString& ean);

/// The products that have a code like that one, where "%" and "_" are wildcards, by name; or else the one that it
/// stands for.
QList<int> ProdutosPorCodBarras(Banco& banco, const QString& padrao);

struct DonoDoCodigo {
    int produto = 0;
    QString nome;
};

/// Inside the caller's transaction, gives the code to the product; or else answers who has it already. Of two
/// workstations that try the same code, the second waits for the first.
std::optional<DonoDoCodigo> IncluiCodBarrasSeLivre(Banco& banco, int produto, const CodigoDoProduto& codigo);

// These two refuse a code that is in use, and answer it as stored.

QString IncluiCodBarras(Banco& banco, int produto, const QString& digitado, const QString& obs);
/// The new code stands for the same package as that one, at what it costs by now.
QString ReplicaCodBarras(Banco& banco, int produto, const QString& modelo, const QString& digitado);

/// A package that was ever sold is refused.
void ExcluiCodBarras(Banco& banco, int produto, const QString& ean);
/// Keeps it from being offered in orders.
void InativaCodBarras(Banco& banco, int produto, const QString& ean);
/// Writes what is no longer as it was read.
void GravaEmbalagem(Banco& banco, int produto, const CodigoDoProduto& lida, const CodigoDoProduto& embalagem);

struct PrecoAjustado {
    Currency preco;
    Currency difVenda;
};

/// The price nearest to the one wanted at which a unit costs what `est_CustoUnitario` answers, telling the operator
/// when it differs. 0 stands for the full price.
PrecoAjustado AjustaPrecoDaEmbalagem(const CodigoDoProduto& embalagem, Currency desejado);
