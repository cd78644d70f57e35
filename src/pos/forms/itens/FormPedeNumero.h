#pragma once

#include "core/forms/FormPadraoECF.h"

struct PedidoDeNumero {
    QString titulo;
    QString subtitulo;
    QString rotulo;
    int decimais = 0;
    Currency sugerido;
};

/// Asks for one number, such as a weight or an item's. Enter confirms.
class TFormPedeNumero : public TFormPadraoECF {
public:
    explicit TFormPedeNumero(const PedidoDeNumero& pedido);

    Currency valor() const { return edtValor->Valor(); }

private:
    void btnF7Click() override;

    TEditNum* edtValor = cria<TEditNum>("edtValor", {.maximo = 99'999});
};

std::optional<Currency> PedeNumero(const PedidoDeNumero& pedido);
