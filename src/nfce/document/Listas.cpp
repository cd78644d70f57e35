/*
 * Finds a code among blank-separated ones, comparing whole entries: "1" is not in "10 11".
 */
#include "nfce/document/Listas.h"

bool EstaEntre(const QString& codigo, std::string_view codigos)
{
    bool achado = false;
    ParaCadaNome(codigos, [&](std::string_view outro) {
        achado = achado || codigo == QLatin1StringView(outro.data(), outro.size());
    });
    return achado;
}
