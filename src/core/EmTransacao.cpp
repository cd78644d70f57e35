/*
 * Runs the caller's writes inside a Transacao, whose scope has ended before an ErroSQL is
 * reported.
 */
#include "core/EmTransacao.h"

#include "platform/TransacaoDesfeita.h"

void EmTransacao(Banco& banco, const std::function<void()>& gravacao)
{
    try {
        Transacao transacao(banco);
        gravacao();
        transacao.confirma();
    } catch (const ErroSQL& erro) {
        RelataTransacaoDesfeita(erro);
    }
}
