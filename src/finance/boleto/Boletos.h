#pragma once

#include "core/Impressao.h"
#include "finance/boleto/FichaDoBoleto.h"

/// Boletos prepared for one printing. A new one is registered at once, in the caller's transaction if there is one,
/// so print after the commit. A missing account, or a bank without a layout, throws and registers nothing.
class tBoletos {
public:
    explicit tBoletos(Banco& banco)
        : m_banco(banco)
    {
    }

    /// A new boleto is drawn on that account, or on the store's when it is 0.
    /// A reprint keeps the account and the number that it was registered with.
    void GeraBoleto(int conta, int receber, bool reimpressao);

    /// Replaces those prepared by one for each open receivable on account of a sale; answers whether there is any.
    bool GeraBoletosProcesso(int conta, int processo);

    /// Prepares a new one for each open receivable on account of a sale that has none, and answers how many. They are
    /// drawn on the account of the sale's earlier boletos, or else on the one that its customer prefers.
    int GeraBoletosQueFaltam(int processo);

    /// Only with `ATIVABANCOPREF` on: a reprint, or a new one on the customer's preferred account.
    /// A receivable that is paid, or owed by cheque or card, gets none. Answers whether any is prepared.
    bool GeraBoletoReceber(int receber);

    /// Previews a registered boleto, unless it was cancelled or paid.
    void ReimprimeBoleto(const QString& nossoNumero, int conta);

    /// Previews or prints those prepared, if any, and forgets them.
    void ImprimeBoletos(bool visualizar, const DestinoImpressao& destino = {});

private:
    void preparaRegistrado(int receber, int conta, const QString& nossoNumero);

    Banco& m_banco;
    QList<TituloBoleto> m_preparados;
};

/// Whether the receivable, or any of them, has a boleto that is not cancelled.
bool ReceberPossuiBoleto(Banco& banco, int receber);
bool AlgumPossuiBoleto(Banco& banco, const QList<int>& receber);

/// The account's next our-number. No other till can draw one until the caller's transaction ends.
QString ProximoNossoNumero(Banco& banco, const ContaCobranca& conta);

/// Records the boleto and renames its receivable to "BO-". A number already used is replaced by the next one.
void RegistraBoleto(Banco& banco, TituloBoleto& titulo);

/// Boletos follow their debt: call this before the receivables that meet the condition are cancelled, or get another
/// value or customer. It cancels their boletos, keeping the values of that moment, and once the caller's transaction is
/// committed it names them, as the bank may still charge them, and says what to do next. Returns how many it cancelled.
int BoletoReceberAlterado(Banco& banco, const Sql& recebiveis, const QString& oQueFazer = {});

/// Cancels a boleto known only by its number, which is unique within an account.
void CancelaNossoNumero(Banco& banco, int conta, const QString& nossoNumero);
