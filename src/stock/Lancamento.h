#pragma once

#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "stock/Locais.h"

/// `razaloja.movto`.
namespace MovtoEstoque {
inline const QString venda = "VE", devolucao = "DV", encomenda = "EN", compra = "CO", balanco = "BL";
inline const QString transferencia = "TR", consignacao = "CS", producao = "PS";
inline const QString componente = "IT"; ///< It leaves with its kit.
inline const QString carcaca = "PA", parteDaCarcaca = "RA";
} // namespace MovtoEstoque

/// `razaloja.movto` of an internal movement's rows.
namespace MovtoInterno {
inline const QString lancado = "MI";
inline const QString desfeito = "MP";  ///< Undoes a row of a pending movement, and is then deleted with it.
inline const QString estorno = "MIX";  ///< Reverses a row...
inline const QString estornado = "XX"; ///< ...which becomes this.
/// `razaloja.info` of a row's opposite: at the other place in a transfer, at the same for what had come back before.
inline const QString contrapartida = "TRANSF";
} // namespace MovtoInterno

/// The `movto` that undoes one. Internal movements have their own.
QString MovtoDoEstorno(const QString& movto);

/// One line of the stock ledger. A negative quantity leaves the store.
struct LancamentoEstoque {
    int codigo = 0; ///< The product.
    QString movto;
    QString docto; ///< The document that caused it, such as the sale number.
    QDateTime data = Agora();
    Currency quant; ///< In base units.
    int grade = 0;
    int cor = 0;
    int lote = 0;
    Currency unitario;
    Currency descAcres;           ///< The line's discount (negative) or surcharge.
    QString tipo = Estoque::loja; ///< "L" store, "D" deposit or, with locations, one as "3" or "03.NAME".
    int codUser = CodUsuarioLogado();
    QString info;
    int filial = CodFilialAtual();
    bool semComponentes = false; ///< A kit that only changes place, or goes back to it, moves no component.
    /// The goods have moved already, so it is posted even when it lacks a size or a location that the product has since
    /// been given. So is every reversal.
    bool jaOcorreu = false;
};

/// Posts to the ledger and the balances inside the caller's transaction; returns the ledger key.
/// A kit that leaves other than by a sale, a count or a transfer takes its components with it.
qint64 est_LancaEstoque(Banco& banco, const LancamentoEstoque& lancamento);

/// The same for many lines, in order, waiting for the server a few times in all; returns their keys.
QList<qint64> est_LancaEstoqueEmLote(Banco& banco, const QList<LancamentoEstoque>& lancamentos);

/// What is posted in the rest of the transaction moved on that day: a sale exported later, a purchase typed after it
/// came in. The ledger keeps the moment of posting; the inventory of a date goes by this one.
void est_OcorreuEm(Banco& banco, const QDateTime& momento);

/// Locks the products of a document, with their components and raw materials, until the transaction ends.
///
/// Call it once, with every product, before the first posting: locks are then taken in one order by all tills, and no
/// two can wait for each other. A sequence is a lock too, so draw each one on the same side of this call everywhere:
/// the document's own number before, "ENCOMEND" and "PRODUCAO" after.
void est_TravaProdutos(Banco& banco, const QList<int>& produtos);

/// Waits until nobody else holds the products, and keeps none of them. Call it before the first lock that the tills
/// need, such as the number of a sale or a receivable, or a card's batch: they would all wait for these goods too.
void est_EsperaProdutos(Banco& banco, const QList<int>& produtos);
