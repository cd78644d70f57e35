/*
 * Works directly on the caller's DistribuicaoDeLotes: the grid shows its lots, and its selecionado
 * carries the current row both ways. Refresh rebuilds columns and rows, at the opening and after a
 * lot is registered. Choosing a row or pressing F7 leads to processaF7, where finaliza may still
 * refuse.
 */
#include "stock/forms/FormEstInformaLote.h"

#include "stock/TelasDeEstoque.h"
#include "stock/forms/FormEstInformaLoteReg.h"

#include <QScopeGuard>

TFormEstInformaLote::TFormEstInformaLote(DistribuicaoDeLotes& lotes)
    : TFormReparteQuantidade("Definições de Lote",
                             {.codigo = lotes.produto().codigo,
                              .nome = lotes.produto().nome,
                              .un = lotes.produto().un,
                              .quant = lotes.quant(),
                              .reparte = lotes.reparte(),
                              .contagem = lotes.contagem()},
                             lotes.lotes, lotes.ateOSaldo() ? &LoteOferecido::saldo : nullptr, &LoteOferecido::livre)
    , m_lotes(lotes)
{
    // Only a line that isn't an exit may register a new lot here.
    if (!lotes.saida())
        botao("btnF5", "Incluir", [this] { btnF5Click(); });
    botao("btnCtrlE", "Saldo nas Filiais", [this] {
        btnCtrlEClick();
    })->setToolTip("Ctrl+E - Saldo em estoque nas Filiais.");
    Refresh();
}

// The columns depend on the lots: validity and confirmed quantity appear once a lot has one. A new
// lot can therefore add a column, and redrawing the rows alone would miss it.
void TFormEstInformaLote::Refresh()
{
    const auto algum = [this](auto condicao) { return std::ranges::any_of(m_lotes.lotes, condicao); };
    std::vector<tGrade<LoteOferecido>::Coluna> colunas{{"Descrição", &LoteOferecido::nome}};
    if (algum([](const LoteOferecido& lote) { return lote.dtValid.isValid(); }))
        colunas.push_back({"Validade", &LoteOferecido::dtValid, 11});
    if (m_lotes.saida())
        colunas.push_back({"Estoque", &LoteOferecido::saldo, 10, decimaisDeQuantidade});
    if (m_lotes.reparte())
        colunas.push_back({"Qt.Lançado", &LoteOferecido::quant, 10, decimaisDeQuantidade});
    colunas.push_back({"Mostruário", &LoteOferecido::bloqueado, 9});
    if (algum([](const LoteOferecido& lote) { return lote.confirmado != 0; }))
        colunas.push_back({"Confirmado", &LoteOferecido::confirmado, 10, decimaisDeQuantidade});
    grid->DefineColunas(colunas);
    exibeItens(m_lotes.selecionado);
    if (grid->Vazia())
        Status(m_lotes.semLote());
}

void TFormEstInformaLote::escolheLinha()
{
    if (!PerguntaSimNao("Dados OK?"))
        return;
    // The quantity must be given before F7 is repeated, or btnF7Click would come back here and ask
    // again. For a line of 10, the sum goes from 0 to 10, equals the line's quantity and lets the
    // base go on.
    lanca(m_lotes.quant());
    btnF7Click();
}

void TFormEstInformaLote::btnF7Click()
{
    if (grid->Vazia())
        AbortaComMsg(m_lotes.semLote());
    // Where one lot takes the whole quantity, there is no other way to give it.
    if (!m_lotes.reparte() && QtLancado(m_lotes.lotes) != m_lotes.quant())
        return escolheLinha();
    TFormReparteQuantidade::btnF7Click();
}

void TFormEstInformaLote::processaF7()
{
    // A refusal takes the quantity off the lot, and may select another.
    const auto reexibe = qScopeGuard([this] { exibeItens(m_lotes.selecionado); });
    // finaliza gets no index, so the row must be noted first. The guard above also runs when
    // finaliza throws.
    m_lotes.selecionado = grid->indiceAtual();
    m_lotes.finaliza();
}

void TFormEstInformaLote::btnF5Click()
{
    if (TFormEstInformaLoteReg(m_lotes).exibe()) {
        // Cleared before Refresh, which may write the notice about having no lots again.
        Status({});
        Refresh();
    }
    grid->setFocus();
}

void TFormEstInformaLote::btnCtrlEClick()
{
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    AbreTela(TelaSaldoGradeCor{.produto = m_lotes.produto().codigo, .comHistorico = false});
}
