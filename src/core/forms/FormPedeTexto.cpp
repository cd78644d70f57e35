/*
 * Asks one question in a modal dialog and hands back the typed text, or nothing when it closes
 * without being confirmed.
 */
#include "core/forms/FormPedeTexto.h"

TFormPedeTexto::TFormPedeTexto(const QString& pergunta, const QString& sugestao)
    : TFormPadrao("Atenção")
{
    edtTexto->setText(sugestao);
    monta({{pergunta, edtTexto, 44}});
    // Takes the place of Enter's usual move to the next field.
    aoTeclar(edtTexto, Qt::Key_Return, [this] { conclui(); });
    botaoPrincipal("btnF7", "OK", [this] { conclui(); });
    botaoFechar("btnCancelar", "Cancelar");
}

std::optional<QString> PedeTexto(const QString& pergunta, const QString& sugestao)
{
    TFormPedeTexto form(pergunta, sugestao);
    return form.exibe() ? std::optional(form.texto()) : std::nullopt;
}
