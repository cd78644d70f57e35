#pragma once

#include "pos/Pdv.h"

/// One sale, return, receipt or cash operation of the off-line store.
struct TransacaoDoCaixa {
    MovpdvDbf origem; ///< Its first row.
    VendaDbf venda;   ///< Empty for what is neither a sale nor a return.
    Currency valor;
    QStringList especies;
    bool finalizada = true;
    bool exportada = true;

    bool vendaValida() const { return origem.movto == MovtoCaixa::venda && finalizada; }
    /// "Venda", "Sangria"...
    QString tipo() const;
    /// "Dinheiro, Crédito loja"
    QString nomesDasEspecies() const;
    /// What the tax authority made of its NFC-e; empty without one.
    QString situacaoDaNFCe() const;
};

/// Newest first: those of one cash period, or with 0 all that the till still keeps.
std::vector<TransacaoDoCaixa> TransacoesDoCaixa(Caixa& caixa, int controle);

enum class Reimpressao { Comprovante, Troca, Entrega, Cozinha };

/// Prints a receipt again, where this till prints. One that the transaction does not have ends with a warning.
void ReimprimeTransacao(Caixa& caixa, const TransacaoDoCaixa& transacao, Reimpressao qual);
