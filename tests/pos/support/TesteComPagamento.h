#pragma once

#include "devices/support/BobinaDeTeste.h"
#include "pos/support/TesteComPdv.h"

/// A till with the payment's dialogs and a receipt printer. The notice that ends each sale is only counted.
class TesteComPagamento : public TesteComPdv {
protected:
    TesteComPagamento();

    /// Starts a cash sale with an item of each amount, and works its total out.
    int abreVenda(const QList<Currency>& itens);
    /// Makes it a term sale to customer 1.
    void aPrazo(int parcelas);
    /// Starts the receipt of a new instalment of customer 1.
    void abreRecebimento(Currency divida);
    /// Closes a sale that gets no fiscal document, declining its voucher.
    void fecha();

    /// The operation's movement rows, as "DN 45,00".
    QStringList linhasDe(int numero);
    QString central(const char* consulta) { return banco.escalar(consulta).texto(); }

    BobinaDeTeste bobina;
    EstadoVenda& venda = caixa.venda;
    EstadoPagamento& pago = caixa.pagamento;
    int encerradas = 0;
};
