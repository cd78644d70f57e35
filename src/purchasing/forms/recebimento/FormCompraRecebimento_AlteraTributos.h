#pragma once

#include "core/forms/CamposFiscais.h"
#include "core/forms/FormConfRelat2.h"
#include "purchasing/recebimento/Item.h"

/// Corrects how a product being received is taxed when sold, and chooses the book's column for its line.
class TFormCompraRecebimento_AlteraTributos : public TFormConfRelat2 {
public:
    explicit TFormCompraRecebimento_AlteraTributos(int produto);

    TributosDeVenda tributos() const;
    /// A `DestinoFiscal`; empty when it is left to the booking.
    QString destino() const;

private:
    void FormShow() override;
    void ProcessarRelat() override;
    void boxICMS_SAIClick();

    const int m_produto;
    TributosDeVenda m_lidos;
    TCombo* boxICMS_SAI = cria<TCombo>("boxICMS_SAI");
    TAlignEdit* edtAliq = cria<TAlignEdit>("edtAliq", {.maximo = 3, .numerico = true, .codigo = true});
    TVisorAliquota* edtAliqValor = cria<TVisorAliquota>("edtAliqValor");
    TAlignEdit* edtPisCof = cria<TAlignEdit>("edtPisCof", {.maximo = 3, .numerico = true, .codigo = true});
    TVisor* edtPisCofNome = cria<TVisor>("edtPisCofNome");
    TGrupoOpcoes* boxEscrituracao = cria<TGrupoOpcoes>(
        "boxEscrituracao", {.itens = {"1. Tributado", "2. Isento", "3. Outros", "4. Sistema"}, .colunas = 4});
};
