/*
 * Returns the version text that the macro PDV_VERSAO expands to.
 */
#include "platform/Versao.h"

QString VersaoPrograma()
{
    return PDV_VERSAO;
}
