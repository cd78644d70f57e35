/*
 * Accepts both spellings, the letter and the number; anything else, even empty, is `Indefinida`.
 */
#include "core/CondicaoPagto.h"

CondicaoPagto CondicaoGravada(const QString& condicao)
{
    if (condicao == Modalidade::aVista || condicao == "1")
        return CondicaoPagto::AVista;
    return condicao == Modalidade::aPrazo || condicao == "2" ? CondicaoPagto::APrazo : CondicaoPagto::Indefinida;
}
