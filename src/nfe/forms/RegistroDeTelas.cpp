/*
 * Answers a request for a TelaNotaFiscal by running TFormFisco_NfReg with it.
 */
#include "nfe/forms/RegistroDeTelas.h"

#include "core/Telas.h"
#include "nfe/forms/FormFisco_NfReg.h"

void RegistraTelasDeNotasFiscais()
{
    RegistraTela<TelaNotaFiscal>([](const TelaNotaFiscal& pedido) { return TFormFisco_NfReg(pedido).executa(); });
}
