/*
 * Collects what a card refund needs and passes it to the TEF client, closing when the client
 * reports success.
 */
#include "fiscal_devices/forms/FormTefEstorno.h"

#include "core/Configuracao.h"

TFormTefEstorno::TFormTefEstorno(ClienteTef* tef)
    : TFormPadraoECF("TEF - Estorno")
    , m_tef(tef)
{
    monta({
        {"Número de Controle", edtNumControle},
        {"Senha Administrativa:", edtSenhaAdmCancelamento},
        {"Valor:", edtValor},
    });
    // The password is shown for Cappta and the value for Scope; hidden fields still go into the
    // request as they are.
    edtSenhaAdmCancelamento->setVisible(tConfig::EcfTefOperadora() == operadoraCappta);
    edtValor->setVisible(tConfig::EcfTefOperadora() == operadoraScope);
}

void TFormTefEstorno::btnF7Click()
{
    const PedidoEstorno pedido{
        .controle = edtNumControle->text(),
        .senha = edtSenhaAdmCancelamento->text(),
        .valor = edtValor->Valor(),
    };
    if (ExigeClienteTef(m_tef).estorna(pedido))
        conclui();
}
