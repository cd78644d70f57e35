/*
 * Aborts unless a name ends in ".txt", ignoring case and surrounding spaces.
 */
#include "fiscal_files/NomeDoArquivo.h"

#include "core/Operador.h"

void ExigeArquivoDeTexto(const QString& arquivo)
{
    if (!arquivo.trimmed().endsWith(".txt", Qt::CaseInsensitive))
        AbortaComMsg("O nome do arquivo deve terminar em \".TXT\".");
}
