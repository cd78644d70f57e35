#pragma once

#include "finance/Financ.h"
#include "finance/gerencial/ArquivoGerencial.h"

/// An amount put on an account.
struct ValorEmConta {
    ContaGerencial conta;
    Currency valor;

    /// "3.01.00.00.00 - R$ 3,30"; empty for no amount.
    QString texto() const;
};

/// Where one instalment of a settlement is booked.
struct ContasDaParcela {
    int codigo = 0;
    QString docto;
    Currency aberto;
    ContaGerencial conta;
    int centroDeCusto = 0;
    QString nomeDoCentro;
    ValorEmConta desconto, juros, multa;

    Currency alocado() const { return desconto.valor + juros.valor + multa.valor; }
};

/// How a settlement goes into the management ledger.
struct BaixaGerencial {
    MovimentoGerencial movimento;
    Currency descAcres; ///< To be spread over the instalments; negative for a discount.
    QList<ContasDaParcela> parcelas;

    /// Starts from the accounts that the instalments have, with nothing allocated.
    static BaixaGerencial prepara(Banco& banco, const MovimentoGerencial& movimento, const QList<tFinanc>& parcelas,
                                  Currency descAcres);

    bool comDesconto() const { return descAcres < 0; }
    Currency aAlocar() const;
    /// The most that one instalment may take: what it holds now is given back first.
    Currency disponivelPara(int indice) const { return aAlocar() + parcelas[indice].alocado(); }
    /// Gives an instalment its interest and its fine, or its discount in the place of the interest.
    void aloca(int indice, const ValorEmConta& jurosOuDesconto, const ValorEmConta& multa);

    /// Warns and ends the operation while an account, a cost centre or part of the amount is missing.
    void confere() const;
};

/// Warns and ends the operation unless those amounts may be put on those accounts.
void ConfereAlocacao(Banco& banco, const ValorEmConta& jurosOuDesconto, const ValorEmConta& multa, Currency disponivel);

/// Writes the entries of a settlement operation in which that much changed hands. The caller holds the day file's lock.
void quitarGerencial(Banco& banco, const BaixaGerencial& baixa, TipoFinanc tipo, int operacao, Currency pago);
