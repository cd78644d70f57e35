#pragma once

#include "core/forms/FormPadraoECF.h"
#include "till_state/Caixa.h"

/// Where a supervisor types code and password to release an operation at the till.
class TFormLiberacaoSupervisorECF : public TFormPadraoECF {
public:
    explicit TFormLiberacaoSupervisorECF(PedidoLiberacao pedido);

    /// Shows the dialog; nothing when it is closed without a release. This is what `Caixa::pedeLiberacao` takes.
    static std::optional<Liberacao> pede(const PedidoLiberacao& pedido);

private:
    void btnF7Click() override;

    const PedidoLiberacao m_pedido;
    TRotulo* lblMsg = cria<TRotulo>("lblMsg", m_pedido.mensagem);
    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 4, .numerico = true});
    TAlignEdit* edtSenha = cria<TAlignEdit>("edtSenha", {.senha = true});
    TEditNum* edtValor = cria<TEditNum>("edtValor");
};
