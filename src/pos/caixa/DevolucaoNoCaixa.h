#pragma once

#include "pos/Pdv.h"
#include "sales/Devolucao.h"

/// The central sale that a till of this store made under that number, the latest if there are several; 0 for none. With
/// 0 for the till, this store's closed order of that number.
int LocalizaVendaDoCaixa(Banco& banco, int ncaixa, int numero);
/// The same by what the customer's paper shows: the NFC-e's series and number, or the till and its coupon's COO.
int LocalizaVendaPelaNota(Banco& banco, int serie, int nota);
int LocalizaVendaPeloCupom(Banco& banco, int ncaixa, int coo);

/// By which the cashier tells a sale from others.
struct IdentidadeDaVenda {
    QDateTime data;
    QString cliente;
    int ncaixa = 0; ///< 0 for an order.
    int numero = 0; ///< At its till, or the order's.
    int nota = 0;   ///< Of its NFC-e; 0 for none.
    int serie = 0;
    int coo = 0; ///< Of its fiscal coupon; 0 for none.
};
IdentidadeDaVenda IdentificaVenda(Banco& banco, int venda);
/// Other stores' standing sales whose NFC-e has the same number and series as this sale's: the customer's paper may be
/// of one of them. "2.MERCADO EXEMPLO, de 03/03/2027, de R$ 69,90"
QStringList VendasDeNotaIgual(Banco& banco, int venda);

/// This store's latest standing sales at the tills and closed orders, for the operator to choose from. Its first column
/// is the key.
Resultado VendasParaDevolucao(Banco& banco);
/// The most that are listed.
inline constexpr int maximoDeVendasListadas = 2000;
/// "Dinheiro 20,00 + Carteira 80,00"
QString PagamentoDaVenda(Banco& banco, int venda);
/// How much of it was paid in that species.
Currency PagoDaVendaEm(Banco& banco, int venda, const QString& especie);
/// What speaks against cash for these goods, a line each; empty when nothing does. Whoever owes for the sale, or had
/// his debt for it cancelled or waived, has rarely paid for what comes back. Without the sale it is all that he owes.
QString AvisoDoQueNaoFoiPago(Banco& banco, const Devolucao& devolucao);
/// Whether store credit would be a gift too: a debt for these goods was cancelled or waived, and the customer was not
/// charged as much anew.
bool CreditoSeriaGanho(Banco& banco, const Devolucao& devolucao);

/// What these goods bore of a surcharge on the whole sale, such as a card's fee; 0 for none.
Currency AcrescimoDevolvido(const Devolucao& devolucao);

/// The lines rung up in return mode. When they come from a DAV that names a sale, they are checked against it and
/// take its prices.
Devolucao DevolucaoDosItensLancados(Pdv& pdv);

enum class Reembolso { Dinheiro, Credito };

/// Takes the goods back, pays for them and prints the receipt; the caller then returns to idle.
///
/// The server commits first, and the drawer opens only once the till's own rows are on disk. So when anything stops
/// in between, the customer was not paid: `AcertaDevolucaoPendente` cancels the central return, and it is made again.
void EfetuaDevolucao(Pdv& pdv, const Devolucao& devolucao, Reembolso reembolso);

/// Cancels the central return that this till began and never paid, if any. It does nothing off-line.
void AcertaDevolucaoPendente(Caixa& caixa);

/// The receipt of a return that is in the off-line store.
void ImprimeDevolucao(Caixa& caixa, int movimento);
