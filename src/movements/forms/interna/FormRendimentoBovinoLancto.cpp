/*
 * Shows one slaughter without editing it: the carcass with its loss and quantity in the upper
 * fields, and the parts it yielded in the grid. The constructor only lays out the fields and
 * columns and keeps the number; FormShow then loads the slaughter from the central database and
 * fills everything in one pass.
 */
#include "movements/forms/interna/FormRendimentoBovinoLancto.h"

#include "core/Dados.h"
#include "platform/Formatos.h"

TFormRendimentoBovinoLancto::TFormRendimentoBovinoLancto(int numero)
    : TFormRegLancto("Movimentação do Abate Bovino", true)
    , m_numero(numero)
{
    monta({
        EmLinha({{"Número:", edtNumero, 8},
                 {"Data:", edtData, 11},
                 {"Fornecedor:", edtFornecNome},
                 {"NF de Entrada:", edtrefcia, 13}}),
        EmLinha({{"Código:", edtProduto, 8},
                 {"Descrição:", edtNomeProd},
                 {"Perda( KG) .:", edtPerda, 11},
                 {"Quantidade:", edtQuant, 13}}),
        grid,
    });
    SetTamanho(860, 540);
    AcessarVisible({btnF3, btnF7}, false);
    grid->DefineColunas({{"Código", &ItemDoAbate::codigo, 7},
                         {"Descrição", &ItemDoAbate::nome},
                         {"Un.", &ItemDoAbate::un, 4},
                         {"Quantidade", &ItemDoAbate::quant, 11, 3},
                         {"Custo", &ItemDoAbate::total, 12}});
}

void TFormRendimentoBovinoLancto::FormShow()
{
    // A number of 0 or less runs no query and leaves the fields and the grid as the constructor
    // made them.
    if (m_numero <= 0)
        return;
    const MovimentoDeAbate abate = CarregaAbate(BancoCentral(), m_numero);
    edtNumero->setNum(abate.numero);
    edtData->setText(FormataData(abate.data.date()));
    edtFornecNome->setText(abate.fornecedor);
    edtrefcia->setText(abate.refcia);
    edtProduto->setNum(abate.carcaca.codigo);
    edtNomeProd->setText(abate.carcaca.nome);
    edtPerda->setText(CurrToStr2(abate.perda, 3));
    edtQuant->setText(CurrToStr2(abate.carcaca.quant, 3));
    grid->DefineLinhas(abate.partes);
}
