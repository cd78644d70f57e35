#pragma once

#include "devices/support/BobinaDeTeste.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "till_state/support/TesteComCaixa.h"

/// An off-line till with a receipt printer and a card client, in the middle of sale 7, of 100.00.
class TesteComTef : public TesteComCaixaSemBanco {
protected:
    explicit TesteComTef(Operadora operadora);

    void novaVenda(int numero);
    /// Writes the sale's card row, as its closing would.
    void gravaVenda(const QString& movto = "VE");
    /// Prints and confirms, or undoes when the document or the receipts failed; answers whether the payment stands.
    bool conclui(bool documentoEmitido);
    /// Loses all that the program had in memory, and starts it again.
    void reinicia();
    /// The return to idle; answers the sales that it had cancelled.
    QList<int> recupera();

    BobinaDeTeste bobina;
    CartoesDeTeste cartoes;
    DialogosTefDeTeste dialogos;
    std::unique_ptr<ClienteTef> tef;
    EstadoPagamento& pago = caixa.pagamento;
};
