/*
 * Lets the operator pick one of the given places and returns its text, ending through AbortaComMsg
 * when nothing is chosen.
 */
#include "stock/PontoDeEstoque.h"

#include "core/Operador.h"

QString est_SolicitaPontoDeEstoque(const QStringList& locais, const QString& titulo)
{
    const auto escolhido = EscolheOpcao({.titulo = titulo, .opcoes = locais});
    if (!escolhido)
        AbortaComMsg("Ponto de Estoque não selecionado ou inválido.");
    return locais.value(escolhido->indice);
}
