#pragma once

#include "finance/Financ.h"
#include "platform/Relogio.h"

/// An open instalment to put in a test's shop.
struct TituloDeTeste {
    Currency valor;
    QDate vencto = Hoje();
    int resp = 1;
    QString docto = "VE-000123";
    int parcela = 1;
    int processo = 0;
    bool deQuitacao = false; ///< The process is a settlement instead of a sale.
    int portador = 1;
    TipoFinanc tipo = TipoFinanc::Receber;
};

/// Gives its code.
int LancaTitulo(Banco& banco, const TituloDeTeste& titulo);
