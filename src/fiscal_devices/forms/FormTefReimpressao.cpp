#include "fiscal_devices/forms/FormTefReimpressao.h"

TFormTefReimpressao::TFormTefReimpressao(ClienteTef* tef)
    : TFormPadraoECF("TEF - Reimpressão")
    , m_tef(tef)
{
    monta({
        {"Via de impressão", rGroupViaImpressao},
        {"Reimprimir Último Cupom", rGroupUltimoCupom},
        {"Número de Controle", edtNumControle},
    });
    edtNumControle->hide();
    aoMudar(rGroupUltimoCupom, [this] { edtNumControle->setVisible(!doUltimo()); });
}

void TFormTefReimpressao::btnF7Click()
{
    const auto controle = doUltimo() ? std::nullopt : std::optional(edtNumControle->text());
    if (ExigeClienteTef(m_tef).reimprime(controle, ViaTef(rGroupViaImpressao->indice() + 1)))
        conclui();
}
