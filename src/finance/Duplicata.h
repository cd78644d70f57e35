#pragma once

#include "core/Sessao.h"
#include "finance/Pessoa.h"
#include "platform/relatorio/Impresso.h"

/// The promissory invoice that a customer signs for a credit sale.
struct tDuplicata {
    struct Parcela {
        bool paga = false;
        QDate vencto; ///< None for a down payment.
        Currency valor;
        Currency aberto; ///< What is still to be paid of it.
    };

    int numero = 0;
    Currency valor;
    QDate emissao;
    QDate vencto;
    tMdlPessoa sacado;
    QList<Parcela> parcelas; ///< The first ten are printed.
    tContribuinte emitente = DadosEmpresa();

    void SetSacado(const tMdlPessoa& pessoa) { sacado = pessoa; }
    /// The duplicata falls due with its latest instalment. One that isn't paid is owed whole, unless told otherwise.
    void AdicionaParcela(bool paga, QDate venctoParcela, Currency valorParcela, std::optional<Currency> aberto = {});
    /// What was paid at the till.
    void AdicionaEntrada(Currency valorPago) { parcelas << Parcela{true, {}, valorPago}; }

    Impresso monta() const;
    void Emite(bool visualizar) const;
    void Visualizar() const { Emite(true); }
    void Imprimir() const { Emite(false); }
};

/// The duplicata of a sale of the central database.
void ImprimeDuplicataVenda(Banco& banco, int venda, bool visualizar);
