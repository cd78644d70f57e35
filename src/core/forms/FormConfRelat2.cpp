#include "core/forms/FormConfRelat2.h"

#include "core/Dados.h"

TFormConfRelat2::TFormConfRelat2(const QString& titulo, const QString& subtitulo)
    : TFormPadrao(titulo, subtitulo)
{
}

bool TFormConfRelat2::FormCloseQuery()
{
    return !m_guardado || Retrato(ControlesEmOrdem(pnlCorpo)) == *m_guardado || ConfirmaAbandono();
}

void TFormConfRelat2::btnOkClick()
{
    // Some of these dialogs serve the till off-line; one that needs the database fails at its first statement.
    if (EstaOnLine())
        ReconectaBase();
    if (!m_pergunta.isEmpty() && !(m_padrao ? PerguntaSimNao(m_pergunta) : PerguntaDefNao(m_pergunta)))
        return;
    const StatusEmCurso status("Aguarde, processando...");
    ProcessarRelat();
}
