#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "platform/dbase/ArquivoDbf.h"

/// A list of numbers shows as blank.
ValorExibido ValorParaExibir(const ValorDbf& valor);

/// Lets the operator pick a row of an off-line table. Screens call it through offline/forms/ConsultaDbf.h.
class TFormConDbf : public TFormPadrao {
public:
    /// Lists the rows at these places.
    TFormConDbf(ArquivoDbf& tabela, const std::vector<int>& registros);

    /// Shows the window; the place of the row confirmed with Enter.
    std::optional<int> escolhe();

private:
    void defineColunas();
    void criaNavegacao();
    void mostraDetalhes();
    void pesquisa(const QString& inicio);
    void selecionaColuna(int coluna);
    bool eventFilter(QObject* alvo, QEvent* evento) override;

    ArquivoDbf& m_tabela;
    std::vector<int> m_colunas; ///< The table's column behind each of the grid's.
    tGrade<int>* dbGrid = cria<tGrade<int>>("dbGrid");
    TVisor* getDescComp = cria<TVisor>("getDescComp");
    QGroupBox* pnlDetalhes = Quadro("Detalhamento", {getDescComp});
};
