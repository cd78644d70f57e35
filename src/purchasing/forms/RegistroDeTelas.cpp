#include "purchasing/forms/RegistroDeTelas.h"

#include "purchasing/forms/FormCompraRecebimentoChecaPedido.h"
#include "stock/TelasDeCompras.h"

void RegistraTelasDeCompras()
{
    RegistraTela<TelaChecaPedido>([](const auto& tela) { TFormCompraRecebimentoChecaPedido(tela).exibe(); });
}
