/*
 * Ties each screen request to the form that answers it. A handler builds its form on the spot and
 * destroys it when the handler ends.
 */
#include "movements/forms/interna/TelasMovInterna.h"

#include "movements/forms/interna/DialogosMovInterna.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/forms/interna/FormRendimentoBovinoLancto.h"
#include "stock/TelasDeMovimentacao.h"

void RegistraTelasDeMovInterna()
{
    RegistraTela<TelaMovInterna>([](const auto& tela) { TFormEstMovInterna(tela.numero).exibe(); });
    RegistraTela<TelaAbreMovInterna>([](const auto&) {
        // A choice of 0 opens nothing.
        if (const int numero = TFormPesquisaMovInterna().escolhe())
            TFormEstMovInterna(numero).exibe();
    });
    RegistraTela<TelaMovAbate>([](const auto& tela) { TFormRendimentoBovinoLancto(tela.numero).exibe(); });
    RegistraTela<TelaItensSemSaldo>([](const auto& tela) {
        // The form is named because its result is read after it closes.
        TFormEstMovInternaChecaItem form(tela);
        form.exibe();
        return form.apagados;
    });
}
