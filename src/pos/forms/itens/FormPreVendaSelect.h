#pragma once

#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "pos/itens/DavPreVenda.h"

/// Chooses a DAV or a pre-sale, by its number or from the list; or marks several pre-sales to merge.
class TFormPreVendaSelect : public TFormPadraoECF {
public:
    explicit TFormPreVendaSelect(const TelaPreVendaSelect& pedido);

    QList<int> resposta() const { return m_escolhidos; }

private:
    void btnF7Click() override;
    bool localiza(int numero);
    void vaiAoNumeroDigitado();
    void escolhe();

    const bool m_varios;
    const std::function<std::vector<DocumentoEmAberto>(int)> m_busca;
    QList<int> m_escolhidos;
    TEditCodigo* edtNumero = cria<TEditCodigo>("edtNumero");
    tGrade<DocumentoEmAberto>* grid = cria<tGrade<DocumentoEmAberto>>("grid");
};
