#pragma once

#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/forms/cliente/FormClienteVenda.h"

#include <QCheckBox>

/// The step before the payment: customer, plan or condition, instalments and seller. It opens on a plain cash sale,
/// which F7 alone confirms. In a sale that has its customer it starts at the plan or condition or, on terms, at whose
/// debt it is to be. Terms chosen here go by there once before they are confirmed.
class TFormPlanoVenda : public TFormClienteVenda {
public:
    explicit TFormPlanoVenda(Pdv& pdv)
        : TFormPlanoVenda(pdv, CondicoesPropostas(pdv))
    {
    }

private:
    TFormPlanoVenda(Pdv& pdv, const CondicoesDaVenda& proposta);
    void FormShow() override;
    void btnF7Click() override;
    void clienteMudou() override;
    QWidget* campoInicial() override;
    bool FormKeyDown(QKeyCombination tecla) override;

    QWidget* campoDoPrazo();
    bool faltaDependente() const;
    const PlanoveDbf* plano() const;
    bool aPrazo() const;
    void planoMudou();
    void mostraPrazo();
    void mostraVendedor(int vendedor);
    void buscaVendedor();

    Pdv& m_pdv;
    std::vector<PlanoveDbf> m_planos;
    TrazidoPeloCliente m_trazido;   ///< By the customer shown.
    bool m_viuDependentes = false;  ///< Of the customer shown.
    bool m_prazoConfirmado = false; ///< By the F7 that then stopped at them.
    TCombo* edtPlano = cria<TCombo>("edtPlano");
    TGrupoOpcoes* edtCondicao =
        cria<TGrupoOpcoes>("edtCondicao", {.itens = {"1. À Vista", "2. A Prazo"}, .colunas = 2});
    TAlignEdit* edtParcelas = cria<TAlignEdit>("edtParcelas", {.maximo = 2, .numerico = true});
    TAlignEdit* edtSenha = cria<TAlignEdit>("edtSenha", {.senha = true});
    QCheckBox* edtBoleto = cria<QCheckBox>("edtBoleto", "Emitir boleto");
    TEditCodigo* edtVendedor = cria<TEditCodigo>("edtVendedor");
    TVisor* edtNomeVendedor = cria<TVisor>("edtNomeVendedor");
    TAlignEdit* edtNumInterno = cria<TAlignEdit>("edtNumInterno", {.maximo = 6, .numerico = true});
};
