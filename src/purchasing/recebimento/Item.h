#pragma once

#include "purchasing/recebimento/Recebimento.h"
#include "stock/ProdutoAtual.h"

// The rules of typing one line. What they refuse gets a warning and ends the operation.

/// Items are typed only for a supplier whose record will let them be saved: its state is known, its state registration
/// right, and neither that nor its document or address is missing.
void ConfereFornecedorParaItens(const tMdlPessoa& fornecedor);

/// What a new line starts with: the last line's CFOP, and the tax code, rate and location of the current one. The first
/// has the CST of goods under substitution, and no CSOSN; what comes without an invoice has all codes.
ItemDeCompra ItemProposto(const Recebimento& compra, int atual);

/// The product lookup, less the products barred from purchase.
std::optional<b_CheckCadEstoque> PesquisaProdutoDeCompra(Banco& banco, const QString& texto);

/// The measure that a unit stands for, such as "KG" for "QUILOS"; empty for one that is counted.
QString MedidaDaUnidade(const QString& un);
/// Whether a unit is a box or a bale, such as "CX" and "FARDO".
bool UnidadeDeCaixa(const QString& un);
/// Whether an invoice gives a line by the product's own unit, and that is a measure: 102,08 m2 are no 102,08 boxes. It
/// may be registered by the first two letters of the invoice's, as "MT" for "MT2".
bool NaMedidaDoProduto(const QString& unDaNota, const QString& unDoProduto);

/// What a unit of a product should cost, from the least to the most; zeros where nothing tells. What a purchase gave is
/// the cost, unless that is a gift's cent. Else it was typed, perhaps years ago or at a box's price, and two thirds of
/// the product's price tell too, or alone where the cost is no hundredth of it.
struct CustoEsperado {
    Currency menor, maior;
};
CustoEsperado LeCustoEsperado(const Linha& produto);
/// The columns that it reads, of the product `e`.
Sql SqlCustoEsperado();

/// How many stock units the purchase unit of each line has, to propose for it: the factor by which a unit of an
/// imported line would cost the nearest to what it should. These may hold, the surest first: what the invoice taxes, in
/// the measure that the product is kept in; pieces that it taxes, less so of what is bought by ones; what this
/// supplier's last finished line in the same unit had, or 1 for the product's own unit; his last in another unit, or
/// else anyone's in this one; the product's own; 1, but hardly for a box. Where no cost tells, as of a typed line, the
/// surest holds, but the taxed pieces count only of a box. What was bought before the registry's factor was typed says
/// nothing, nor does a line copied from an order in stock units, found by a package's barcode or given back by a
/// customer. With `BloqueiaAlteFatProd` the product's own holds.
QList<Currency> FatoresPropostos(Banco& banco, int fornecedor, const std::vector<ItemDeCompra>& itens);

/// The line with a discount given as an amount. It keeps the percentage, and also the amount when four decimals of a
/// percentage cannot give it, or the subtotal, back to the cent.
ItemDeCompra ComDesconto(ItemDeCompra item, Currency valor);
/// Refuses a discount greater than the goods.
void ConfereDesconto(const ItemDeCompra& item);
/// The line at the price that gives that subtotal after its discount. Where four decimals of a price cannot, it keeps
/// the subtotal too.
ItemDeCompra ComSubtotal(ItemDeCompra item, Currency subtotal);
/// The ICMS base to offer: the line's whole value when fully taxed, else the one it has.
Currency BaseIcmsProposta(const ItemDeCompra& item);
/// A factor as typed; 0 stands for 1.
Currency FatorDigitado(const QString& texto);

/// Refuses a CFOP that is for suppliers of another state than this one's, or that only the entry book has.
void ConfereCfopDoFornecedor(const QString& cfop, const QString& ufDoFornecedor);

/// Whether a line of a product kept by lot must tell its lots. Goods of a closed deposit need not.
bool ExigeLotes(const ItemDeCompra& item);
/// Asks the line's sizes and lots, starting from those it has.
b_ItensLancSeq SolicitaLotesEGrades(Banco& banco, const ItemDeCompra& item, b_CheckCadEstoque produto);

/// Refuses ICMS or IPI figures that the line's tax code does not allow.
void ConfereImpostosDoItem(const ItemDeCompra& item, bool csosn);

/// How a product is taxed when it is sold.
struct TributosDeVenda {
    int produto = 0;
    QString icmsSai;             ///< The tax letter.
    std::optional<int> aliquota; ///< Nothing leaves the rate as it is.
    int pisCof = 0;
};

/// Writes the ICMS and the PIS/COFINS, each unless it is still as it was read.
void GravaTributosDeVenda(Banco& banco, const TributosDeVenda& lidos, const TributosDeVenda& tributos);

/// The product's taxes have just been saved: forgets what its lines had chosen, so that finishing does not undo them,
/// and gives the current line its column of the book. An empty `destino` leaves the column to the booking.
void AplicaTributos(std::vector<ItemDeCompra>& itens, int atual, const QString& destino);
