#pragma once

#include "sales_list/ListaDeVendas.h"
#include "support/TesteComLoja.h"

/// The demonstration shop with sales as the export leaves them.
class TesteComVendas : public TesteComLoja {
protected:
    /// Two coffees at 10.00 and a beer at 30.00, 5.00 off, paid in cash at register 1, today. Its till number is its
    /// code plus 500; it has no NFC-e unless given that note's number.
    void gravaVenda(int codigo, int nfce = 0);

    static FiltroDeVendas deHoje();
    /// The codes of the sales that the filter finds.
    QList<int> codigos(const FiltroDeVendas& filtro);
    /// The rows of a query, each with its values joined by "|".
    QStringList tabela(const Sql& consulta);
    Currency saldo(int produto);
};
