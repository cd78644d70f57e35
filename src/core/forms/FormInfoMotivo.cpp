/*
 * Takes the reason as a single line, limited to the caller's length, and offers it through
 * `motivo` after the button or Enter confirms.
 */
#include "core/forms/FormInfoMotivo.h"

TFormInfoMotivo::TFormInfoMotivo(int maximo)
    : TFormPadrao("Cancelamento de Registro")
{
    edtMotivo->setMaxLength(maximo);
    edtMotivo->setMinimumWidth(LarguraDe(edtMotivo, 50));
    monta({{"Motivo:", edtMotivo}});
    botaoPrincipal("btnF7", "Confirmar", [this] { conclui(); });
    botaoFechar("btnCancelar", "Cancelar");
    aoTeclar(edtMotivo, Qt::Key_Return, [this] { conclui(); });
}
