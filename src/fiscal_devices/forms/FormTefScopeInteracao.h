#pragma once

#include "core/forms/FormPadrao.h"
#include "fiscal_devices/tef/DialogosTef.h"

/// What the Scope library says to the operator and to the customer, and the entry for what it asks.
class TFormTefScopeInteracao : public TFormPadrao, public InteracaoScope {
public:
    TFormTefScopeInteracao();

    RespostaScope execFormAux(const TelaScope& tela) override;
    RespostaScope espera(std::chrono::milliseconds tempo) override;
    bool visivel() const override { return isVisible(); }
    void esconde() override { hide(); }

private:
    void FormShow() override { Foca(edtColeta); }
    bool FormCloseQuery() override;
    void apresenta(const TelaScope& tela);
    void responde(AcaoScope botao);

    RespostaScope m_resposta;
    TRotulo* memoOperador = cria<TRotulo>("memoOperador");
    TRotulo* memoCliente = cria<TRotulo>("memoCliente");
    TEditMemo* memoMensagem = cria<TEditMemo>("memoMensagem", {.linhas = 8});
    TAlignEdit* edtColeta = cria<TAlignEdit>("edtColeta");
    TBotao* btnProximo = botaoPrincipal(
        "btnProximo", "Confirmar", [this] { responde(AcaoScope::Proximo); }, Qt::Key_Return);
    TBotao* btnEsc = botaoFechar("btnEsc", "Cancelar");
    TBotao* btnCancelar = botaoDeSaida(
        "btnCancelar", "Cancelar", [this] { fecha(); }, Qt::Key_F5);
};
