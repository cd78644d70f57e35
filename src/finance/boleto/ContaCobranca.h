#pragma once

#include "platform/Banco.h"

/// One of the shop's bank accounts, as the bank knows it for collecting boletos.
struct ContaCobranca {
    int codigo = 0;
    QString nBanco; ///< Three digits.
    QString agencia;
    QString dvAgencia;
    QString conta;
    QString dvConta;
    QString convenio;
    QString cedente; ///< The beneficiary's code, its check digit last.
    QString carteira;
    QString localPag;
    QString instrucao;

    /// Whether agency, account, beneficiary code and carteira are all filled.
    bool completa() const;
};

std::optional<ContaCobranca> CarregaContaCobranca(Banco& banco, int codigo);

/// The account that the receivable's customer prefers; 0 for none.
int BancoPreferencialCliente(Banco& banco, int receber);

/// The account of the receivable's boleto, else its store's; 0 for none.
int BancoBoletoReceber(Banco& banco, int receber);
