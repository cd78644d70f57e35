/*
 * Asks a supervisor for code and password, and for a price where the request wants one. `pede`
 * runs the dialog and reads the fields once it was accepted; the F7 handler checks the password
 * against the request's `impedimento` before it concludes.
 */
#include "till_state/forms/FormLiberacaoSupervisorECF.h"

#include "core/Usuarios.h"

TFormLiberacaoSupervisorECF::TFormLiberacaoSupervisorECF(PedidoLiberacao pedido)
    : TFormPadraoECF("SUPERVISOR")
    , m_pedido(std::move(pedido))
{
    setWindowTitle("Atenção");
    paf_DesativaMenuFiscal();
    dispensaCaixaAberto();

    lblMsg->setWordWrap(true);
    lblMsg->setMinimumWidth(520);
    DefinePapel(lblMsg, "alerta");
    edtValor->setMaxLength(14);
    monta({{"Atenção:", lblMsg}, EmLinha({{"Código:", edtCodigo, 6}, {"Liberação:", edtSenha}, {"Valor:", edtValor}})});
    edtValor->setVisible(m_pedido.pedeValor);
}

std::optional<Liberacao> TFormLiberacaoSupervisorECF::pede(const PedidoLiberacao& pedido)
{
    TFormLiberacaoSupervisorECF form(pedido);
    if (!form.exibe())
        return std::nullopt;
    // The price means something only when the request had `pedeValor` set; otherwise its field was
    // hidden.
    return Liberacao{.supervisor = form.edtCodigo->inteiro(), .valor = form.edtValor->Valor()};
}

void TFormLiberacaoSupervisorECF::btnF7Click()
{
    VerificaEdits({{edtCodigo, "Código"}, {edtSenha, "Liberação"}, {edtValor, "Valor do Item"}});
    if (!ConfereSupervisor(edtCodigo->inteiro(), edtSenha->text(), m_pedido.impedimento)) {
        edtSenha->clear();
        recusa(edtSenha, "Senha ou Operador inválido.");
    }
    conclui();
}
