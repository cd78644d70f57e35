#pragma once

#include "core/FichaDeCadastro.h"

#include <functional>

// The rules of saving and deleting a product.

/// The kinds that the registry offers, each beginning with its code.
QStringList TiposDeItem();
/// The origins of goods, each beginning with its digit.
QStringList OrigensDaMercadoria();

/// What the checks of a save look at, as typed.
struct ProdutoDigitado {
    int codigo = 0; ///< 0 for a new product.
    QString un;
    Currency multiplo, quantM, quantMax;
    bool balanca = false;
    bool lote = false;
    QString codAnp, descAnp;
    Currency pGlp, pGnn, pGni, vlPart;
    QString codBarras; ///< A new product's.
};

/// Throws `CampoRecusado` at the first thing wrong; the barcode's column is "ean".
void ValidaProduto(Banco& banco, const ProdutoDigitado& produto);

/// Completes a record about to be written, inside its transaction: the default rate and PIS/COFINS class and, when the
/// price was changed, who changed it, when and from what. The prices by quantity follow a changed price.
void PreparaFichaDoProduto(Banco& banco, FichaDeCadastro& ficha, bool precoMudou);

/// What is written with the product, in its transaction: who saved it, the store's own row and the check code; for a
/// new one also who created it and its barcode. A new scale item's barcode is its own code.
void GravaFilhosDoProduto(Banco& banco, const FichaDeCadastro& ficha, const QString& codBarras);

/// In the transaction that deleted the product: removes what belonged to it, or throws if anything else names it.
void ExcluiFilhosDoProduto(Banco& banco, int produto);

/// Gives the product's price to all its similar ones, or to none.
void RepassaPrecoAosSimilares(Banco& banco, int produto, Currency venda);

/// Runs writes to a product's own rows as one transaction, with the product locked against other workstations.
void AlteraProduto(Banco& banco, int produto, const std::function<void()>& alteracao);

/// Ends the operation for a user barred from the product registry.
void VerificaAcessoAosProdutos();

/// Warns that a product just saved can't be in an NFC-e, or only without its PIS and COFINS, in a shop whose tills
/// issue one for each sale. False when nothing is missing.
bool AvisaSeFaltaNcm(Banco& banco, int produto);

/// Warns that the labels of the shop's scales have no room for a weighed product's code: cut, it would be another's.
void AvisaSeNaoCabeNaEtiqueta(int produto);

/// The PIS/COFINS class of a product that was given none, outside the normal regime; 0 for none.
int PisCofPadrao(Banco& banco);

/// Whether products of that PIS/COFINS class, with that exit CST, have a revenue nature.
bool PedeNaturezaDaReceita(int pisCof, const QString& cstSaida);

/// What the opener of the registry knows of a new product.
struct CadastroInicial {
    QString nome, un, codNcm, codCest, estGen, ean;
    QString icmsSai; ///< A `SituacaoTributaria`; empty when the opener can't tell.
    int origem = 0;  ///< Of `OrigensDaMercadoria`.
    Currency custo, fatorC;
};

/// Reads the file and deletes it; none when it does not exist.
std::optional<CadastroInicial> ConsomeCadastroInicial(const QString& arquivo);

inline const QStringList extensoesDeFoto{"jpg", "jpeg", "ico"};

/// Makes a copy of the file the product's only photo.
void GravaFotoDoProduto(int produto, const QString& arquivo);

/// Writes the web shop's products to `produtosecommerce.csv` in that folder, and answers the file's path.
QString ExportaProdutosDaLojaVirtual(Banco& banco, const QString& pasta);
