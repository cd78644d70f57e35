#pragma once

#include "core/forms/FormPadraoECF.h"

struct PedidoDeNumero {
    QString titulo;
    QString subtitulo;
    QString rotulo;
    int decimais = 0;
    Currency sugerido;
    std::function<void(Currency)> confere; ///< Ends with a warning when the number won't do, and it is asked again.
};

/// Asks for one number, such as a weight or an item's. Enter confirms.
class TFormPedeNumero : public TFormPadraoECF {
public:
    explicit TFormPedeNumero(const PedidoDeNumero& pedido);

    Currency valor() const { return edtValor->Valor(); }

private:
    void btnF7Click() override;

    const std::function<void(Currency)> m_confere;
    TEditNum* edtValor = cria<TEditNum>("edtValor", {.maximo = 99'999});
};

std::optional<Currency> PedeNumero(const PedidoDeNumero& pedido);
