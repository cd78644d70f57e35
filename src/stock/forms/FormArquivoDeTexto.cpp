/*
 * Shows a text file in a read-only memo; it is read once, in the constructor, so later changes to
 * it don't appear in an open form.
 */
#include "stock/forms/FormArquivoDeTexto.h"

#include "platform/Arquivos.h"

#include <QFileInfo>

TFormArquivoDeTexto::TFormArquivoDeTexto(const TelaArquivoDeTexto& tela)
    : TFormPadrao(tela.titulo, "Guardado em " + QFileInfo(tela.arquivo).fileName() + ", na pasta do programa.")
{
    auto* edtTexto = cria<TEditMemo>("edtTexto", {.linhas = 14});
    edtTexto->setPlainText(LeLinhas(tela.arquivo).join(u'\n'));
    edtTexto->setReadOnly(true);
    monta({edtTexto});
    botaoFechar();
    SetTamanho(680, 480);
}
