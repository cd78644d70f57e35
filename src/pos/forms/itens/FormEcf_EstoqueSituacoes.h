#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "pos/itens/SituacaoDoItem.h"

/// Chooses the condition that an item is sold in, and with it its price.
class TFormEcf_EstoqueSituacoes : public TFormPadraoECF {
public:
    explicit TFormEcf_EstoqueSituacoes(const TelaSituacaoDoItem& pedido);

    Currency resposta() const { return listSituacoes->atual()->preco; }

private:
    void FormShow() override;

    tGrade<SituacaoDoItem>* listSituacoes = cria<tGrade<SituacaoDoItem>>("listSituacoes");
};
