#pragma once

#include "finance/boleto/CodigoDoBoleto.h"
#include "platform/relatorio/Impresso.h"

/// Who pays a boleto, or is paid by it.
struct ParteDoBoleto {
    QString nome;
    QString cpfCgc;
    QString endereco;
};

/// Everything that one boleto says.
struct TituloBoleto {
    ContaCobranca conta;
    QString nossoNumero; ///< As registered, without the bank's check digit.
    ParteDoBoleto beneficiario;
    ParteDoBoleto pagador;
    QString numeroDocumento;
    int seuNumero = 0; ///< The receivable.
    Currency valor;
    QDate dataDocumento;
    QDate dataProcessamento;
    QDate vencto;
    QDate jurosApos;
    Currency jurosPorDia;
    QStringList instrucoes;
    QString localPagamento;

    IdentificacaoBancaria noBanco() const { return IdentificaNoBanco(conta, nossoNumero); }
    QString codigoDeBarras() const { return CodigoDeBarrasDoBoleto(conta.nBanco, vencto, valor, noBanco().campoLivre); }
};

/// An A4 page for each: the payer's receipt above the slip that the bank reads.
Impresso MontaBoletos(const QList<TituloBoleto>& titulos);
