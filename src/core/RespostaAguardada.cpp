/*
 * Runs the request through std::async and polls its future, calling Aguarda between polls after
 * the first second. An exception thrown by the request comes out of get().
 */
#include "core/RespostaAguardada.h"

#include "core/Operador.h"

#include <future>

using namespace std::chrono_literals;

RespostaHttp RespostaAguardada(const std::function<RespostaHttp()>& pedido)
{
    std::future<RespostaHttp> resposta = std::async(std::launch::async, pedido);
    if (resposta.wait_for(1s) != std::future_status::ready) {
        while (resposta.wait_for(40ms) != std::future_status::ready)
            Aguarda(10ms);
    }
    return resposta.get();
}
