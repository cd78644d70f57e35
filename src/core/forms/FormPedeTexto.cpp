#include "core/forms/FormPedeTexto.h"

TFormPedeTexto::TFormPedeTexto(const QString& pergunta)
    : TFormPadrao("Atenção")
{
    monta({{pergunta, edtTexto, 44}});
    aoTeclar(edtTexto, Qt::Key_Return, [this] { conclui(); });
    botaoPrincipal("btnF7", "OK", [this] { conclui(); });
    botaoFechar("btnCancelar", "Cancelar");
}

std::optional<QString> PedeTexto(const QString& pergunta)
{
    TFormPedeTexto form(pergunta);
    return form.exibe() ? std::optional(form.texto()) : std::nullopt;
}
