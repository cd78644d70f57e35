#pragma once

#include "core/forms/FormConsultaFiltrada.h"
#include "sales/dav/ListaDeDavs.h"

/// The store's DAVs, from where they are entered, printed, replicated, delivered and cancelled.
class TFormDavCon : public TFormConsultaFiltrada {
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
    /// A list left open past midnight also finds what was saved since, unless the end of its period was typed.
    void acompanhaODia();
    void replica();
    static void replicaDav(int dav);
    void mudaSituacao(int dav);

    const bool m_edita;
    Sql m_consulta;
    QDate m_fimProposto = edtDt2->Data(); ///< Invalid once another was typed.
    TBotao* btnF7 = nullptr;
    TCombo* boxPosicao = cria<TCombo>("boxPosicao");
    TAlignEdit* edtCodFiltro = cria<TAlignEdit>("edtCodFiltro", {.numerico = true, .codigo = true});
    TVisor* edtNomeFiltro = cria<TVisor>("edtNomeFiltro");
};
