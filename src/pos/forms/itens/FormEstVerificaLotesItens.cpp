/*
 * Shows the items whose lot is missing or lacks stock, under a text that explains what to do. The
 * dialog only informs: it has a button to close and no answer to give back.
 */
#include "pos/forms/itens/FormEstVerificaLotesItens.h"

TFormEstVerificaLotesItens::TFormEstVerificaLotesItens(const QList<LoteIrregular>& lotes)
    : TFormPadrao("Itens com irregularidade nos Lotes", "Atenção!")
{
    // Quantity and stock are shown with the same decimals, so that the shortfall can be read by
    // comparing the two columns.
    grid->DefineColunas({{"Código", &LoteIrregular::produto, 7},
                         {"Descrição", &LoteIrregular::nome},
                         {"Un.", &LoteIrregular::un, 4},
                         {"Quantidade", &LoteIrregular::quant, 10, decimaisDeQuantidade},
                         {"Lote", &LoteIrregular::lote, 14},
                         {"Estoque", &LoteIrregular::estoque, 10, decimaisDeQuantidade}});
    grid->DefineLinhas(lotes);
    monta({new TRotulo("Foi detectada a tentativa de movimentar o estoque do(s) Item(ns) listado(s) abaixo.\n"
                       "Há irregularidade em cada cadastro, proveniente de lote não informado ou saldo em estoque "
                       "insuficiente.\n"
                       "É necessário que seja feito o reparo no movimento em questão para que o processo seja "
                       "concluído."),
           grid});
    botaoFechar();
    SetTamanho(860, 460);
}
