/*
 * Judges an operation under way by item number, subtotal and return mode.
 */
#include "pos/Pdv.h"

Pdv::Pdv(Caixa& caixa)
    : caixa(caixa)
{
}

bool OperacaoEmAndamento(const Caixa& caixa)
{
    return caixa.venda.proximoItem > 1 || caixa.venda.subtotal != 0 || caixa.venda.modoDevolucao;
}
