#pragma once

#include "till_state/Caixa.h"

enum class OperacaoEcf {
    /// Registers `venda.ItemEcf`, opening the coupon for the first one, and leaves the coupon's new subtotal in
    /// `venda.subtotal`. False when no coupon could be opened; a refused item is shown and ends the operation.
    RegistraItem = 3,
    /// Closes the coupon with `venda.total`, the species of `pagamento` and `venda.rodapeCupom`.
    FechaCupom = 4,
    /// Frees the printer of a document that was never finished: a coupon is cancelled, a text is closed. For when no
    /// sale is under way. Always false.
    CancelaInacabado = 10,
};

/// The DAV or pre-sale that a coupon makes good.
struct OrigemDoCupom {
    bool dav = false;
    int numero = 0; ///< 0 for none.
};

/// True at once, with nothing sent to the printer, while `EcfDesligado`.
bool OperacaoCupomEcf(Caixa& caixa, OperacaoEcf operacao, const OrigemDoCupom& origem = {});

/// One payment of the coupon being closed, under the printer's name for it; an amount of 0 or less is skipped.
bool RegistraPagamentoEcf(Caixa& caixa, const QString& forma, Currency valor);

/// Cancels the open coupon, or the last one.
bool CancelaCupomEcf(Caixa& caixa);

/// Takes off the accents that printers lack, and no others; an empty text becomes one blank.
QString RemoveAcentos(QString texto);

/// For a coupon whose closing the register never heard of: asks the printer, and stamps it when it stands there.
/// While it does not answer the operator is asked whether to try again; otherwise the operation ends, for later.
bool RecuperaCupomEncerrado(Caixa& caixa, int ecfcod, int coo, const QDateTime& momentoDaVenda);
