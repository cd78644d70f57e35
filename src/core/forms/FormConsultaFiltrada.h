#pragma once

#include "core/FiltroDeLista.h"
#include "core/forms/DataDoPeriodo.h"
#include "core/forms/FormConsultaModulos.h"

/// A query screen over a period, narrowed by one filter of the list's table.
class TFormConsultaFiltrada : public TFormConsultaModulos {
protected:
    /// Where a filter asks for anything but a code or two values.
    using OutrosCampos = std::map<FiltroDeLista::Pede, QWidget*>;

    TFormConsultaFiltrada(const QString& titulo, const QString& tabela);

    /// To be called once the controls are laid out. The name is that of what has the code.
    void ofereceFiltros(FiltrosDeLista filtros, TAlignEdit* codigo, TVisor* nome, const OutrosCampos& outros = {});
    /// Opens the screen on one customer's rows.
    void filtraCliente(int cliente);
    FiltroEscolhido filtroEscolhido() const;
    /// Names the period, as what was searched by its number may well lie outside it.
    QString semRegistros() const override;

    TEditDataDoPeriodo* const edtDt1 = cria<TEditDataDoPeriodo>("edtDt1");
    TEditDataDoPeriodo* const edtDt2 = cria<TEditDataDoPeriodo>("edtDt2");
    TCombo* const boxFiltro = cria<TCombo>("boxFiltro");
    TEditNum* const edtV1 = cria<TEditNum>("edtV1");
    TEditNum* const edtV2 = cria<TEditNum>("edtV2");

private:
    const FiltroDeLista& filtro() const { return m_filtros[boxFiltro->currentIndex()]; }
    void boxFiltroClick();
    void edtCodigoExit();

    FiltrosDeLista m_filtros;
    TAlignEdit* m_codigo = nullptr;
    TVisor* m_nome = nullptr;
    OutrosCampos m_campos; ///< The code's among them.
};
