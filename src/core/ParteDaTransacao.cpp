/*
 * A part of a larger operation runs in its own `Transacao`, and failures other than a lost
 * connection become a shown message and false.
 */
#include "core/ParteDaTransacao.h"

#include "core/Operador.h"
#include "platform/Banco.h"

bool TentaNaTransacao(Banco& banco, const std::function<void()>& parte)
{
    try {
        Transacao transacao(banco);
        parte();
        transacao.confirma();
        return true;
    } catch (const ConexaoPerdida&) {
        throw;
    } catch (const std::exception&) {
        // The bare throw raises the exception in hand again inside `Protege`, which then shows it
        // as it does any other.
        return Protege([] { throw; });
    }
}
