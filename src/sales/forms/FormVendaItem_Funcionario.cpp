/*
 * Edits who worked on one item of a sale, with a first and perhaps a second employee in each row.
 * The item's list is copied into the grid and the item itself is not changed; the caller reads the
 * outcome from funcionarios() after exibe(). Two equal groups of fields feed the grid through
 * inclui, which also runs at the end for a share typed but not yet added.
 */
#include "sales/forms/FormVendaItem_Funcionario.h"

#include "core/forms/FormConsulta.h"
#include "sales/Buscas.h"

TFormVendaItem_Funcionario::TFormVendaItem_Funcionario(const tve_Itens& item)
    : TFormRegLancto("Funcionários", true)
{
    SetTitulo("Funcionários", item.nome);
    monta({montaCampos("Funcionário:", m_primeiro, false), montaCampos("2º Funcionário:", m_segundo, true),
           EmLinha({ItemDeTela::folga(), criaBotao("btnIncluir", "Incluir", [this] { inclui(); })}), grid});
    using Parte = const tve_ItensFunc&;
    grid->DefineColunas({{"Funcionário", &tve_ItensFunc::nFun},
                         {"Fração", &tve_ItensFunc::fracao, 6},
                         {"Início", [](Parte p) { return p.dtIniFracao.date(); }, 10},
                         {"Fim", [](Parte p) { return p.dtFimFracao.date(); }, 10},
                         {"2º Funcionário", &tve_ItensFunc::nFun2},
                         {"Fração", &tve_ItensFunc::fracao2, 6},
                         {"Início", [](Parte p) { return p.dtIniFracao2.date(); }, 10},
                         {"Fim", [](Parte p) { return p.dtFimFracao2.date(); }, 10}});
    grid->DefineLinhas(item.funcionarios);
    SetNoTransaction();
    // An empty list is a valid answer: it leaves the item with no employees.
    SetSalvarComGridVazio();
    SetTamanho(1010, 520);
    // What is scanned meanwhile at the till is the customer's next item.
    for (QWidget* campo : edits())
        campo->setProperty("aceitaLeitura", false);
    // Comes last so that the snapshot includes the rows loaded above.
    guardaRetrato();
}

// The suffix keeps the control names of the two groups apart, as in edtFracao and edtFracao2.
TFormVendaItem_Funcionario::Campos TFormVendaItem_Funcionario::criaCampos(const QString& sufixo)
{
    return {cria<TEditCodigo>("edtFunario" + sufixo), cria<TVisor>("edtNome" + sufixo),
            cria<TAlignEdit>("edtFracao" + sufixo, {.maximo = 10}), cria<TEditDate>("edtDtIni" + sufixo),
            cria<TEditDate>("edtDtFim" + sufixo)};
}

QLayout* TFormVendaItem_Funcionario::montaCampos(const QString& rotulo, const Campos& campos, bool opcional)
{
    // campos is captured by value: the parameter's reference ends with this call, but the pointers
    // in it are needed each time the field is left. A blank optional employee just clears the
    // name, while a typed name still goes to the search.
    aoSair(campos.codigo, [campos, opcional] {
        if (opcional && campos.codigo->inteiro() == 0 && campos.codigo->nome().isEmpty())
            campos.nome->clear();
        else
            SQL_Browser(Dados::tFunario, {{"codigo", campos.codigo}, {"nome", campos.nome}},
                        {.filtro = VendedoresAtivos()});
    });
    return EmLinha({{rotulo, campos.codigo},
                    {"Nome:", campos.nome},
                    {"Fração:", campos.fracao, 8},
                    {"Início:", campos.inicio},
                    {"Fim:", campos.fim}});
}

// Only the first employee is required. A second one left blank is stored with code 0.
void TFormVendaItem_Funcionario::inclui()
{
    VerificaEdits({m_primeiro.codigo});
    grid->AdicionaLinha({.funario = m_primeiro.codigo->inteiro(),
                         .nFun = m_primeiro.nome->text(),
                         .fracao = m_primeiro.fracao->texto(),
                         .funario2 = m_segundo.codigo->inteiro(),
                         .nFun2 = m_segundo.nome->text(),
                         .fracao2 = m_segundo.fracao->texto(),
                         .dtIniFracao = m_primeiro.inicio->Data().startOfDay(),
                         .dtFimFracao = m_primeiro.fim->Data().startOfDay(),
                         .dtIniFracao2 = m_segundo.inicio->Data().startOfDay(),
                         .dtFimFracao2 = m_segundo.fim->Data().startOfDay()});
    LimparCampos();
    FocusPrin();
}

// Adds the share still in the fields, so a single employee needs no click on Incluir. Without a
// first employee, what stands in the second group is not added.
void TFormVendaItem_Funcionario::procSubProcesso()
{
    if (m_primeiro.codigo->inteiro() != 0)
        inclui();
}
