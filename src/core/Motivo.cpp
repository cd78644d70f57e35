/*
 * One reason is kept for each pair of table and record code, and the table name is put in capitals
 * both when writing and when reading, so its case does not matter.
 */
#include "core/Motivo.h"

#include "core/Operador.h"

Motivo SolicitaMotivo(int codigo, const QString& tabela)
{
    // Giving up and typing only spaces both become an empty text, which ends the operation.
    const QString texto = PedeMotivo().value_or(QString()).trimmed();
    if (texto.isEmpty())
        throw Erro("Solicitação abortada - Motivo não informado.");
    return {.codigo = codigo, .tabela = tabela, .texto = texto};
}

void GravaMotivo(Banco& banco, const Motivo& motivo)
{
    if (motivo.texto.trimmed().isEmpty())
        return;
    // A second reason for the same record overwrites the first, and a text beyond 300 characters
    // is cut.
    banco.ExecutaSQL(R"(
        INSERT INTO motivos (tabela, codvinculo, motivo) VALUES (upper($1), $2, left($3, 300))
        ON CONFLICT (tabela, codvinculo) DO UPDATE SET motivo = excluded.motivo)",
                     {motivo.tabela, motivo.codigo, motivo.texto.trimmed()});
}

QString PegaMotivo(Banco& banco, int codigo, const QString& tabela)
{
    return banco.escalar("SELECT motivo FROM motivos WHERE tabela = upper($1) AND codvinculo = $2", {tabela, codigo})
        .texto();
}
