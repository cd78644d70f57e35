/*
 * Turns configured names into paths under the program folder and strips version folders from them.
 * ResolveCaminhoCompleto makes a name absolute and hands it to ResolveCaminho, which adds the
 * final slash to an existing folder.
 */
#include "nfce/document/Caminhos.h"

#include "nfce/document/Excecoes.h"
#include "platform/Arquivos.h"

#include <QFileInfo>

#include <sys/stat.h>

bool DiretorioExiste(const QString& caminho)
{
    struct stat atributos;
    if (stat(QFile::encodeName(caminho), &atributos) == 0)
        return S_ISDIR(atributos.st_mode);
    // Only these errors count as absence; EACCES, for one, answers true.
    return errno != ENOENT && errno != ENOTDIR && errno != ENAMETOOLONG && errno != ENODEV && errno != EHOSTDOWN;
}

QString GetDiretorioAtual()
{
    const QString pasta = PastaSistema();
    if (!DiretorioExiste(pasta))
        throw EDfeNFCeDirNotFoundException("Não foi possível encontrar o Diretório Atual: " + pasta);
    return pasta;
}

QString IncluiBarraFinal(const QString& caminho)
{
    // An empty path stays empty, since a slash alone would mean the root.
    return caminho.isEmpty() || caminho.endsWith('/') ? caminho : caminho + '/';
}

QString ResolveCaminho(const QString& nome)
{
    const QString noPrograma = GetDiretorioAtual() + nome;
    const QString caminho = !QFileInfo(nome).isAbsolute() && QFileInfo::exists(noPrograma) ? noPrograma : nome;
    return DiretorioExiste(caminho) ? IncluiBarraFinal(caminho) : caminho;
}

QString ResolveCaminhoCompleto(const QString& nome)
{
    // Otherwise an empty name would resolve to the program folder itself.
    if (nome.isEmpty())
        return {};
    return ResolveCaminho(QFileInfo(nome).isAbsolute() ? nome : GetDiretorioAtual() + nome);
}

QString DiretorioSemVersao(const QString& caminho)
{
    // The shop may have named a folder above the program after a version too.
    const QString programa = PastaSistema();
    // Starts at the program folder's final slash, so a version directly below it is found: with
    // "/opt/vm50/app/", "/opt/vm50/app/vm60/SP" gives "/opt/vm50/app/".
    const qsizetype inicio = caminho.startsWith(programa) ? programa.size() - 1 : 0;
    for (const char* versao : {"/VM60", "/VM50A", "/VM50B", "/VM50"}) {
        if (const qsizetype corte = caminho.indexOf(versao, inicio, Qt::CaseInsensitive); corte >= 0)
            return caminho.left(corte) + '/';
    }
    return IncluiBarraFinal(caminho);
}
