/*
 * Declares the dialog for a sale's delivery data, which holds the loaded record and the list that
 * ties its text fields to that record.
 */
#pragma once

#include "core/forms/FormConfRelat2.h"
#include "sales_list/EntregaDaVenda.h"

/// The delivery data of a till sale. One that is closed or cancelled can only be read.
class TFormVndEntregaEcf : public TFormConfRelat2 {
public:
    explicit TFormVndEntregaEcf(int venda);

private:
    void FormShow() override;
    void ProcessarRelat() override;
    void edtResp_EntExit(bool abreLista);
    TAlignEdit* criaTexto(const QString& nome, int maximo, QString& dado);

    // m_textos points into this object, so its strings must stay where they are while the form
    // lives.
    EntregaDaVenda m_entrega;
    // Each field with the string it is copied back to on saving. Filled by criaTexto.
    std::vector<std::pair<TAlignEdit*, QString*>> m_textos;
    TVisor* edtCOO = cria<TVisor>("edtCOO");
    TVisor* edtData = cria<TVisor>("edtData");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TEditMemo* edtObs = cria<TEditMemo>("edtObs", {.linhas = 3});
    TAlignEdit* edtResp_Ent = cria<TAlignEdit>("edtResp_Ent", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtNomeEnt = cria<TVisor>("edtNomeEnt");
};
