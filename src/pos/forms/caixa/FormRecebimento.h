#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "pos/forms/cliente/BuscaDeCliente.h"

/// Chooses the instalments that a customer came to pay. Confirmed, it leaves the till ready for the payment form.
class TFormRecebimento : public TFormPadraoECF {
public:
    explicit TFormRecebimento(Pdv& pdv);

private:
    void FormShow() override;
    void btnF7Click() override;
    void buscaCliente(const QString& digitado);
    void seleciona(int indice, bool selecionado);
    void selecionaTodos();
    void mostraTotais();

    Pdv& m_pdv;
    tCtrlFinanc& m_controle = m_pdv.ControleRecebimento;
    /// Takes a code, a card or the beginning of a name.
    TAlignEdit* edtCliente = cria<TAlignEdit>("edtCliente", {.maximo = 60});
    TVisor* edtNomeCliente = cria<TVisor>("edtNomeCliente");
    TVisor* lblCredito = cria<TVisor>("lblCredito", Qt::AlignRight);
    TVisor* lblCheques = cria<TVisor>("lblCheques", Qt::AlignRight);
    TVisor* lblDebito = cria<TVisor>("lblDebito", Qt::AlignRight);
    tGrade<tFinanc>* gridTitulos = cria<tGrade<tFinanc>>("gridTitulos");
    TVisor* lblSelecionado = cria<TVisor>("lblSelecionado", Qt::AlignRight);
    TVisor* lblEncargos = cria<TVisor>("lblEncargos", Qt::AlignRight);
    TVisor* lblTotal = cria<TVisor>("lblTotal", Qt::AlignRight);
};
