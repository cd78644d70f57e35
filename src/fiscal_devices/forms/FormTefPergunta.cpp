#include "fiscal_devices/forms/FormTefPergunta.h"

TFormTefPergunta::TFormTefPergunta(const QString& titulo, const QString& pergunta)
    : TFormPadrao(titulo)
{
    DefinePapel(this, "caixa");
    monta({memoPergunta, {"Resposta:", edtResposta}});
    setMinimumWidth(560);
    memoPergunta->setPlainText(pergunta);
    memoPergunta->setReadOnly(true);
    botaoPrincipal("btnF7", "Confirmar", [this] { conclui(); });
    botaoFechar("btnCancelar", "Cancelar");
    aoTeclar(edtResposta, Qt::Key_Return, [this] { conclui(); });
}
