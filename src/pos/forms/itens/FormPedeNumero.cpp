#include "pos/forms/itens/FormPedeNumero.h"

TFormPedeNumero::TFormPedeNumero(const PedidoDeNumero& pedido)
    : TFormPadraoECF(pedido.titulo, pedido.subtitulo)
{
    paf_DesativaMenuFiscal();
    edtValor->SetDecimais(pedido.decimais);
    edtValor->SetValor(pedido.sugerido);
    DefinePapel(edtValor, "total");
    monta({{pedido.rotulo, edtValor, 18}});
    aoTeclar(edtValor, Qt::Key_Return, [this] { btnF7->click(); });
}

void TFormPedeNumero::btnF7Click()
{
    VerificaEdits({edtValor});
    conclui();
}

std::optional<Currency> PedeNumero(const PedidoDeNumero& pedido)
{
    TFormPedeNumero form(pedido);
    return form.exibe() ? std::optional(form.valor()) : std::nullopt;
}
