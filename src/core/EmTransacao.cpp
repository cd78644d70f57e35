#include "core/EmTransacao.h"

#include "core/Operador.h"

void EmTransacao(Banco& banco, const std::function<void()>& gravacao)
{
    try {
        Transacao transacao(banco);
        gravacao();
        transacao.confirma();
    } catch (const ErroSQL&) {
        MsgAtencao("Falha no processamento da transação atual.");
        throw;
    }
}
