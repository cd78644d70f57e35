/*
 * Answers the card clients' questions with forms on the screen. Each question builds a form of its
 * own, shows it and reads the answer before the form is destroyed; a dialog that was not confirmed
 * gives an empty result.
 */
#include "fiscal_devices/forms/DialogosTefNaTela.h"

#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "fiscal_devices/forms/FormTefFormaParcelamento.h"
#include "fiscal_devices/forms/FormTefPergunta.h"
#include "fiscal_devices/forms/FormTefScopeInteracao.h"

namespace {

class Formularios : public DialogosTef {
    std::optional<FormaPagtoTef> formaPagto(Currency maximo) override
    {
        TFormTefFormaPagto form(maximo);
        return form.exibe() ? std::optional(form.escolha()) : std::nullopt;
    }

    std::optional<ParcelamentoTef> parcelamento() override
    {
        TFormTefFormaParcelamento form;
        return form.exibe() ? std::optional(form.escolha()) : std::nullopt;
    }

    QString pergunta(const QString& titulo, const QString& texto) override
    {
        TFormTefPergunta form(titulo, texto);
        return form.exibe() ? form.resposta() : QString();
    }

    // The caller owns the form, which is created here but not shown.
    std::unique_ptr<InteracaoScope> interacaoScope() override { return std::make_unique<TFormTefScopeInteracao>(); }
};

} // namespace

DialogosTef& DialogosTefNaTela()
{
    // One shared object, built on the first call; it holds no state between questions.
    static Formularios formularios;
    return formularios;
}
