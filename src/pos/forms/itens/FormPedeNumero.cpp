/*
 * Opens a window for a single number and returns it, or std::nullopt when the window is left
 * without confirming.
 */
#include "pos/forms/itens/FormPedeNumero.h"

TFormPedeNumero::TFormPedeNumero(const PedidoDeNumero& pedido)
    : TFormPadraoECF(pedido.titulo, pedido.subtitulo)
    , m_confere(pedido.confere)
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
    edtValor->selectAll(); // If it is refused, the next digits replace it.
    // Runs before conclui: the window closes with this number only if the check returns normally.
    // An empty m_confere accepts whatever passed VerificaEdits.
    if (m_confere)
        m_confere(valor());
    conclui();
}

std::optional<Currency> PedeNumero(const PedidoDeNumero& pedido)
{
    TFormPedeNumero form(pedido);
    return form.exibe() ? std::optional(form.valor()) : std::nullopt;
}
