/*
 * Carries out what the buttons of the statement window ask for. An action first checks that the
 * current page suits it, then takes the marked row through parcelaAtual or vendaAtual, and stops
 * with a message if either fails. Those that change data then load the statement again or clear
 * the form, because the rows on the screen are out of date.
 */
#include "finance/forms/extrato/FormFinancExtrato.h"

#include "core/Dados.h"
#include "core/Relatorios.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/forms/FormConsulta.h"
#include "finance/Telas.h"
#include "finance/extrato/AcoesDoExtrato.h"
#include "finance/forms/extrato/FormFinancFiltroExtrato.h"
#include "finance/forms/extrato/FormFinancQuitacaoLtReg.h"
#include "finance/forms/extrato/FormFinancRegAvulso.h"

GradeBase* TFormFinancExtrato::gradeAtual() const
{
    // Finds the grid inside the page instead of keeping a table of pages. The result is null where
    // the page has no table, as on the notes page.
    return dynamic_cast<GradeBase*>(pgControl->currentWidget()->findChild<QTableView*>());
}

const ParcelaDoExtrato* TFormFinancExtrato::parcelaAtual() const
{
    // The cast also fails for a null grid and for grids with other kinds of rows, so both cases
    // end as null.
    const auto* grade = dynamic_cast<GradeDeParcelas*>(gradeAtual());
    return grade ? grade->atual() : nullptr;
}

void TFormFinancExtrato::btnF3Click()
{
    if (!naPagina(tabAB) || !parcelaAtual())
        AbortaComMsg("Cancelamento de documento disponível apenas para documentos em Aberto.");
    CancelaParcela(BancoCentral(), m_tipo, *parcelaAtual());
    // Clears the form instead of reloading, so the cancelled document is no longer there to be
    // acted on.
    Novo();
}

void TFormFinancExtrato::btnF4Click()
{
    const ParcelaDoExtrato* parcela = parcelaAtual();
    if (naPagina(tabPG)) {
        // Operation 0 means that the instalment points to no recorded settlement to open.
        if (!parcela || parcela->operacao == 0)
            AbortaComMsg("Histórico de quitação não informado.");
        TFormFinancQuitacaoLtReg(m_tipo, parcela->operacao).exibe();
    } else if (naPagina(tabAB)) {
        // The open page also works without a marked row: an empty instalment is passed then.
        ImprimePagamentosParciais(BancoCentral(), m_tipo, *m_cabecalho, parcela ? *parcela : ParcelaDoExtrato());
    } else {
        AbortaComMsg("Disponível somente para documento Quitado.");
    }
}

void TFormFinancExtrato::btnAltPortadorClick()
{
    if (!naPagina(tabPG) || !parcelaAtual())
        AbortaComMsg("Operação permitida apenas para documentos quitados.");
    // Zero or a negative result counts as no supervisor, and nothing has been changed at that
    // point.
    if (SolicitaLiberacaoSupervisor("Alterar portador") <= 0)
        AbortaComMsg("Operação abortada. \nSupervisor não informado.");
    // The filter is built from the instalment's present holder.
    const auto portador = EscolheRegistro(Dados::tPort, {.filtro = OutrosPortadores(parcelaAtual()->portador)});
    if (!portador)
        AbortaComMsg("Portador não selecionado");
    AlteraPortador(BancoCentral(), *parcelaAtual(), (*portador)["codigo"].inteiro());
    carrega();
    // carrega ends with the focus on the open instalments, so it is moved back to the paid ones
    // that were being edited.
    Foca(gridPG);
}

void TFormFinancExtrato::btnBoletoClick()
{
    if (!naPagina(tabAB) && !naPagina(tabPG) && !naPagina(tabCA))
        AbortaComMsg("A consulta de boleto está disponível nos registros nas abas Aberto, Quitados e Outros.");
    // Only receivables have boletos: a payable's code would find somebody else's.
    if (!cliente())
        AbortaComMsg("Registro não encontrado.\nSó há boletos em contas a receber.");
    if (!parcelaAtual())
        AbortaComMsg("Registro não encontrado.");
    MostraConsulta(BancoCentral().AbreSQL(BoletosDaParcela(parcelaAtual()->codigo)), "Boletos", "recbo");
}

void TFormFinancExtrato::btnDelClick()
{
    if (!PerguntaDefNao("Deseja deletar os dados?\nA operação não poderá ser desfeita.\nSerão apagados o cadastro de "
                        + (*m_cabecalho)["nome"].texto().trimmed() + " e todos os seus títulos, também os pagos."))
        return;
    // A named local, so the notice lasts until the method ends; a temporary would be gone at once.
    const StatusEmCurso status("Aguarde...");
    // Must come before Novo, which discards the row that pessoa() reads.
    DeletaPessoa(BancoCentral(), pessoa());
    Novo();
}

void TFormFinancExtrato::btnEditCliClick()
{
    AbreTela(TelaCadastroCliente{pessoa()});
    // The header is read again first, since the edit may have changed the limit that carrega uses
    // for the available amount.
    exibeCabecalho(pessoa());
    carrega();
}

void TFormFinancExtrato::btnPrintClick()
{
    if (!naPagina(tabAB) && !naPagina(tabPG) && !naPagina(tabCA) && !naPagina(tabVnd))
        AbortaComMsg("Não é possível imprimir relatório!");
    // The pages let through above all hold a grid, so gradeAtual() is not null here.
    if (gradeAtual()->Vazia())
        AbortaComMsg("Registro para emissão de relatório não encontrado.");
    const StatusEmCurso status("Aguarde, gerando relatório...");
    RelatorioDataSet(lblTitle1->text() + "  - Posição:  " + pgControl->tabText(pgControl->currentIndex()).toUpper()
                         + "\n" + CabecalhoImpresso(m_tipo, *m_cabecalho, m_extrato),
                     ListagemDaPagina(*gradeAtual(), naPagina(tabPG)), LojaNoTitulo::Nenhuma);
}

/// 0 where the marked row has none.
int TFormFinancExtrato::vendaAtual() const
{
    // Cash sales have a grid of their own type, which parcelaAtual does not cover. An empty grid
    // gives 0 before the row is touched.
    if (naPagina(tabPedidos))
        return gridAVista->Vazia() ? 0 : gridAVista->atual()->codigo;
    if (!naPagina(tabAB) && !naPagina(tabPG))
        AbortaComMsg("Não é possível visualizar venda nesta aba!");
    return parcelaAtual() ? parcelaAtual()->venda : 0;
}

void TFormFinancExtrato::btnVisualizaNFClick()
{
    // Comes first because it turns away unsuitable pages; its result only serves the message,
    // which points to F10 when a sale exists without a note.
    const int venda = vendaAtual();
    int nota = 0;
    if (naPagina(tabPedidos))
        nota = gridAVista->Vazia() ? 0 : gridAVista->atual()->chaveNf;
    else if (parcelaAtual())
        nota = parcelaAtual()->chaveNf;
    if (nota == 0)
        AbortaComMsg(QString("Registro não encontrado.")
                     + (venda != 0 ? "\nA venda não tem NF-e: veja-a com F10." : ""));
    AbreTela(TelaNotaFiscal{.codigo = nota});
}

void TFormFinancExtrato::btnVendaClick()
{
    const int venda = vendaAtual();
    if (venda == 0)
        AbortaComMsg("Registro não informado.");
    // The row can be read without another check: on this page a sale other than 0 proves that the
    // grid is not empty.
    if (naPagina(tabPedidos) && gridAVista->atual()->pedido)
        AbreTela(TelaFechamentoPedido{venda});
    else
        AbreTela(TelaVendaOuPedido{venda});
}

void TFormFinancExtrato::btnFiltraExtratoClick()
{
    TFormFinancFiltroExtrato form(m_tipo, pessoa());
    // A cancelled dialog leaves the statement and its present filter untouched.
    if (form.exibe())
        carrega(form.filtro());
}

void TFormFinancExtrato::btnRegAvulsoClick()
{
    TFormFinancRegAvulso(m_tipo, pessoa()).exibe();
    // Reloads whatever the outcome of the dialog, and with a default filter.
    carrega();
}
