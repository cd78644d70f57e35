#include "core/ArquivoDeTexto.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"

#include <QDesktopServices>
#include <QProcess>
#include <QUrl>

namespace {

/// Qt only knows that the desktop was asked to open the file, not that there is a program for it.
bool haEditor()
{
    QProcess consulta;
    consulta.start("xdg-mime", {"query", "default", "text/plain"});
    return consulta.waitForFinished(3000) && !consulta.readAllStandardOutput().trimmed().isEmpty();
}

std::function<bool(const QString&)> editorAtual = [](const QString& arquivo) {
    return haEditor() && QDesktopServices::openUrl(QUrl::fromLocalFile(arquivo));
};

} // namespace

void AbreArquivoDeTexto(const QString& arquivo)
{
    if (!editorAtual(arquivo))
        MsgAtencao(LeLinhas(arquivo).join(u'\n') + "\n\nArquivo: " + arquivo);
}

void DefineEditorDeTexto(std::function<bool(const QString&)> editor)
{
    editorAtual = std::move(editor);
}
