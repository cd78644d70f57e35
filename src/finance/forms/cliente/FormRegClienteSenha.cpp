/*
 * Shows a three-field dialog that checks the current, new and repeated passwords against the
 * stored one, then asks for confirmation before it concludes.
 */
#include "finance/forms/cliente/FormRegClienteSenha.h"

#include "finance/cliente/SenhaCliente.h"

TFormRegClienteSenha::TFormRegClienteSenha(QString guardada)
    : TFormPadrao("Senha de Liberação de Compra do Cliente", "Use somente números, no mínimo quatro.")
    , m_guardada(std::move(guardada))
{
    monta({{"Senha Atual:", edtAtual}, {"Nova Senha:", edtS1}, {"Confirmação:", edtS2}});
    botaoPrincipal("btnF7", "Salvar", [this] { salva(); });
    botaoFechar("btnCancelar", "Cancelar");
}

void TFormRegClienteSenha::salva()
{
    ConfereTrocaDeSenha({.atual = edtAtual->text(), .nova = edtS1->text(), .confirmacao = edtS2->text()}, m_guardada);
    // Answering no skips conclui and keeps what was typed.
    if (PerguntaSimNao("Confirma procedimento?"))
        conclui();
}
