#pragma once

#include "core/forms/FormPadraoECF.h"
#include "pos/forms/cliente/BuscaDeCliente.h"

/// Says who is buying: a customer by code, list or card, or a consumer who only gives a CPF or CNPJ.
class TFormClienteVenda : public TFormPadraoECF {
public:
    TFormClienteVenda(Caixa& caixa, Comprador comprador, const QString& titulo = "Cliente da Venda");

protected:
    void FormShow() override;
    void btnF7Click() override;
    /// Runs when another customer comes into the dialog.
    virtual void clienteMudou() {}
    /// Where the cashier starts, once the customer is known.
    virtual QWidget* campoInicial() { return edtCliente; }

    Comprador comprador() const;
    const ClienteDoCaixa& cliente() const { return m_cliente; }

    Caixa& m_caixa;
    TCombo* edtDependente = cria<TCombo>("edtDependente");

private:
    void trocaCliente(const QString& digitado);
    void mostraCliente(const Comprador& comprador);

    const Comprador m_inicial;
    ClienteDoCaixa m_cliente;
    TAlignEdit* edtCliente = cria<TAlignEdit>("edtCliente", entradaDeCliente);
    TVisor* edtNomeCliente = cria<TVisor>("edtNomeCliente");
    TEditCPFCGC* edtCpfCgc = cria<TEditCPFCGC>("edtCpfCgc");
    TCombo* edtItemSe = cria<TCombo>("edtItemSe");
};
