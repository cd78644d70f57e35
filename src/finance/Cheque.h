#pragma once

#include "platform/Banco.h"
#include "platform/Relogio.h"

/// A cheque as typed at the counter.
struct tCheque {
    static constexpr int digitosDaAgencia = 6;
    static constexpr int digitosDaConta = 14; ///< Without the check digit.

    int banco = 0;
    QString agencia;
    QString conta; ///< With its check digit, after a "-".
    int numero = 0;
    QDate emissao = Hoje();
    QDate vencto = Hoje(); ///< The day it may be cashed.
    Currency valor;
    QString cpfCgc;
    QString refcia;
    QString obs;

    /// "CH-000123", the document of its receivable.
    QString docto() const;

    /// Whether it was already received, and not cancelled since.
    bool Seek(Banco& base) const;
};

/// Whether both are one cheque, typed with or without the leading zeros of its agency and account. It is the comparison
/// by which the server finds a cheque that was already received.
bool MesmoCheque(Banco& base, const tCheque& um, const tCheque& outro);

/// Whether the shop records each cheque, and not only what they come to.
bool RegistraCadaCheque();

/// The cheques that pay one settlement.
struct tCtrlCheque {
    QList<tCheque> cheques;

    void Limpa() { cheques.clear(); }
    Currency GetTotal() const;

    /// Lets the operator type the cheques that make up the amount. Giving up leaves the list as it was.
    void LancaCheques(Currency valor);

    /// Warns and ends the operation when the cheque's dates are crossed, or it is in the list or already received.
    void confereNovo(Banco& banco, const tCheque& novo) const;
};

/// A receivable that a cheque stands behind.
struct ChequeRecebido {
    int codigo = 0;
    QString docto;
    int resp = 0;
    QString nome; ///< The customer's.
    QString posicao;
    QDate emissao;
    QDate vencto;
    Currency valor;
    QString cpfCgc;
    bool devolvido = false;
};

/// Every receivable, cancelled ones too, of the cheque with that number, bank, agency and account.
QList<ChequeRecebido> ListaCheque(Banco& banco, const tCheque& cheque);

/// How many cheques of that holder were returned.
int QtdeChequeDevolvidoCpfCgc(Banco& banco, const QString& cpfCgc);

/// The magnetic line at the foot of a cheque.
struct tFinanc_CMC7 {
    QString banco;
    QString agencia;
    QString compensacao;
    QString numero;
    QString conta;
    QString digito;
};

/// Takes a reader's 34 characters apart; any other length warns and ends the operation.
tFinanc_CMC7 LeCMC7(const QString& linha);
