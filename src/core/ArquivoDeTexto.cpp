#include "core/ArquivoDeTexto.h"

#include "core/Operador.h"

#include <QDesktopServices>
#include <QUrl>

namespace {

std::function<bool(const QString&)> editorAtual = [](const QString& arquivo) {
    return QDesktopServices::openUrl(QUrl::fromLocalFile(arquivo));
};

} // namespace

void AbreArquivoDeTexto(const QString& arquivo)
{
    if (!editorAtual(arquivo))
        MsgAtencao("Não foi possível abrir o editor de textos.\nConsulte o arquivo " + arquivo);
}

void DefineEditorDeTexto(std::function<bool(const QString&)> editor)
{
    editorAtual = std::move(editor);
}
