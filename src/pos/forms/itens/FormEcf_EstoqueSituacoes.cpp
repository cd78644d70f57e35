/*
 * Lists the conditions that an item may be sold in and their prices, calling the cashier with two
 * beeps; the current row gives the answer.
 */
#include "pos/forms/itens/FormEcf_EstoqueSituacoes.h"

#include <QApplication>
#include <QTimer>

using namespace std::chrono_literals;

TFormEcf_EstoqueSituacoes::TFormEcf_EstoqueSituacoes(const TelaSituacaoDoItem& pedido)
    : TFormPadraoECF("Situação de Itens", "Esc mantém o preço normal.")
{
    paf_DesativaMenuFiscal();
    listSituacoes->DefineColunas({{"Situação", &SituacaoDoItem::nome}, {"Preço", &SituacaoDoItem::preco, 12}});
    listSituacoes->DefineLinhas(pedido.situacoes);
    monta({listSituacoes});
    SetTamanho(560, 400);
}

void TFormEcf_EstoqueSituacoes::FormShow()
{
    Foca(listSituacoes);
    QApplication::beep();
    // With the dialog as context, the second beep is dropped if it closes first.
    QTimer::singleShot(300ms, this, &QApplication::beep);
}
