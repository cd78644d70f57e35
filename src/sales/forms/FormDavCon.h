#pragma once

#include "core/forms/FormConsultaModulos.h"
#include "sales/dav/ListaDeDavs.h"

/// The store's DAVs, from where they are entered, printed, replicated, delivered and cancelled.
class TFormDavCon : public TFormConsultaModulos {
public:
    TFormDavCon();

private:
    void btnPesquisarClick() override;
    void descreveCampos(DescricoesDeCampos& campos) override;
    void tQryAfterOpen() override;
    void btnPrintClick() override;
    void novo() override;

    void montaPesquisa();
    void montaAcoes();
    /// A button that works on the current DAV, and then reads the list again.
    TBotao* acao(const QString& nome, const QString& rotulo, QKeyCombination tecla, std::function<void(int dav)> faz);
    FiltroDav filtro() const { return FiltroDav(boxFiltro->currentData().toInt()); }
    void boxFiltroClick();
    void edtCodFiltroExit();
    void replica();
    static void replicaDav(int dav);
    void mudaSituacao(int dav);

    const bool m_edita;
    Sql m_consulta;
    TBotao* btnF7 = nullptr;
    TEditDate* edtDt1 = cria<TEditDate>("edtDt1");
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2");
    TCombo* boxPosicao = cria<TCombo>("boxPosicao");
    TCombo* boxFiltro = cria<TCombo>("boxFiltro");
    TAlignEdit* edtCodFiltro = cria<TAlignEdit>("edtCodFiltro", {.numerico = true});
    TVisor* edtNomeFiltro = cria<TVisor>("edtNomeFiltro");
    TEditNum* edtV1 = cria<TEditNum>("edtV1");
    TEditNum* edtV2 = cria<TEditNum>("edtV2");
};
