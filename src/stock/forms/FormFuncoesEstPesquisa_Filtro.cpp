/*
 * Edits the filter of the product search: one criterion among group, subgroup and price range,
 * plus a manufacturer and a positive balance. The filter lives in MemoriaDaPesquisaAtual();
 * FormShow() copies it into the controls, and ProcessarRelat() builds a new one from them, checks
 * it and stores it. In between, boxOp1Click() keeps only the fields of the chosen criterion in
 * view. btnF8Click() takes another way out, which switches the filter off without reading the
 * controls.
 */
#include "stock/forms/FormFuncoesEstPesquisa_Filtro.h"

#include "core/Configuracao.h"
#include "core/forms/FormConsulta.h"

using enum FiltroDeProdutos::Tipo;

TFormFuncoesEstPesquisa_Filtro::TFormFuncoesEstPesquisa_Filtro()
    : TFormConfRelat2("Parâmetros de Pesquisa", "Módulo para aplicação de Filtro e Acesso ao Registro.")
{
    QWidget* pnlFabricante = Bloco({EmLinha({{"Fabricante (0 - Geral):", edtFabric, 18}, {"Nome:", edtFabricNome}})});
    monta({
        EmLinha({{"Opcional:", boxOp1, 18},
                 {"Código:", edtCod1, 8},
                 {"Nome:", edtNome1},
                 {"Faixa de Valor:", edtValor1},
                 {"Até:", edtValor2}}),
        pnlFabricante,
        boxEstPositivo,
    });
    // This hides only the panel. FormShow() still fills edtFabric and ProcessarRelat() still reads
    // it, so a stored manufacturer is carried into the new filter.
    pnlFabricante->setVisible(tConfig::EstInfoFabricItem());
    pnlCorpo->setMinimumWidth(LarguraDe(this, 72));
    botao("btnF8", "Desativar Filtro", [this] { btnF8Click(); });

    aoMudar(boxOp1, [this] { boxOp1Click(); });
    aoSair(edtCod1, [this] {
        SQL_Browser(tipo() == Grupo ? Dados::tGrupo : Dados::tSubgrupo, {{"codigo", edtCod1}, {"nome", edtNome1}});
    });
    aoSair(edtFabric, [this] { buscaFabricante(); });
}

void TFormFuncoesEstPesquisa_Filtro::FormShow()
{
    const FiltroDeProdutos& guardado = MemoriaDaPesquisaAtual().filtro;
    // A stored filter that is not active gives way to a default one, so none of its leftover
    // values reach the controls.
    const FiltroDeProdutos filtro = guardado.ativo() ? guardado : FiltroDeProdutos();
    boxOp1->setCurrentIndex(int(filtro.tipo));
    // This has to run before the values below are written, because it clears the four fields of
    // the criterion. Calling it directly also sets their visibility when the index did not change.
    boxOp1Click();
    edtCod1->SetInteiro(filtro.codigo);
    edtNome1->setText(filtro.nome);
    edtValor1->SetValor(filtro.valor1);
    edtValor2->SetValor(filtro.valor2);
    edtFabric->setText(QString::number(filtro.fabricante));
    edtFabricNome->setText(filtro.fabricante > 0 ? filtro.nomeFabricante : " Geral");
    boxEstPositivo->setChecked(filtro.saldoPositivo);
}

void TFormFuncoesEstPesquisa_Filtro::boxOp1Click()
{
    // A code typed for a group means nothing as a subgroup, so a change of criterion starts blank.
    // It also keeps values of hidden fields out of the filter built later.
    for (QWidget* controle : QWidgetList{edtCod1, edtNome1, edtValor1, edtValor2})
        LimpaControle(controle);
    AcessarVisible({edtCod1, edtNome1}, tipo() == Grupo || tipo() == Subgrupo);
    AcessarVisible({edtValor1, edtValor2}, tipo() == FaixaDeValores);
}

void TFormFuncoesEstPesquisa_Filtro::buscaFabricante()
{
    // The comparison is on the text, so only a literal "0" means every manufacturer; an empty
    // field goes to the lookup.
    if (edtFabric->texto() == "0")
        edtFabricNome->setText(" Geral");
    else
        SQL_Browser(Dados::tPessoa, {{"codigo", edtFabric}, {"nome", edtFabricNome}},
                    {.filtro = FiltroDeFabricantes()});
}

void TFormFuncoesEstPesquisa_Filtro::btnF8Click()
{
    if (!PerguntaSimNao("Deseja desativar as opções de filtro?"))
        return;
    est_DesativaFiltroPesquisa();
    conclui();
}

void TFormFuncoesEstPesquisa_Filtro::ProcessarRelat()
{
    const FiltroDeProdutos filtro{.tipo = tipo(),
                                  .codigo = edtCod1->inteiro(),
                                  .nome = edtNome1->text().trimmed(),
                                  .valor1 = edtValor1->Valor(),
                                  .valor2 = edtValor2->Valor(),
                                  .fabricante = edtFabric->inteiro(),
                                  .nomeFabricante = edtFabricNome->text().trimmed(),
                                  .saldoPositivo = boxEstPositivo->isChecked()};
    // Both checks come before the assignment, so one that throws leaves the stored filter as it
    // was and the dialog open.
    filtro.valida();
    VerificaEdits({{edtCod1, boxOp1->currentText()}, {edtFabric, "Fabricante"}});
    MemoriaDaPesquisaAtual().filtro = filtro;
    conclui();
}
