/*
 * Reads and writes two lists that hang from a customer: the dependants in `clidep` and the
 * references in `cliref`, both tied to the customer by `resp`. The load functions copy each row
 * into a struct together with its `codigo`, and the save functions use that code to tell a stored
 * row from a new one. A stored row is touched only when its flag says so, so unmarked rows may be
 * passed back as they are. Neither save opens a transaction, so a caller that wants the whole list
 * saved or none of it has to provide one.
 */
#include "finance/cliente/Dependentes.h"

#include "core/Dados.h"
#include "core/Documentos.h"

QList<Dependente> CarregaDependentesCliente(Banco& banco, int cliente, bool soLiberados)
{
    QList<Dependente> dependentes;
    // With 'S' the CASE yields the unaccented name and sorts by it. With 'N' it yields NULL for
    // each row, so they all tie and `cadastro` and then `codigo` decide the order.
    for (const Linha& linha : banco.AbreSQL("SELECT * FROM usp_CliDep($1, $2) "
                                            "ORDER BY CASE $2 WHEN 'S' THEN sem_acento(nome) END, cadastro, codigo",
                                            {cliente, soLiberados ? "S" : "N"})) {
        dependentes << Dependente{
            .codigo = linha["codigo"].inteiro(),
            .cadastro = linha["cadastro"].dataHora(),
            .nome = linha["nome"].texto(),
            .cpf = linha["cpf"].texto(),
            .liberado = linha["liberado"].texto() == "S",
            .codOp = linha["codop"].inteiro(),
        };
    }
    return dependentes;
}

void GravaDependentesCliente(Banco& banco, int cliente, const QList<Dependente>& dependentes)
{
    for (const Dependente& dependente : dependentes) {
        const char* liberado = dependente.liberado ? "S" : "N";
        // A new dependant takes its release from the inserted row, so `alternado` does not matter
        // to it.
        if (dependente.codigo == 0) {
            banco.insere("clidep",
                         {{"codigo", PegaProximoNumero(banco, "CLIDEP")},
                          {"resp", cliente},
                          {"nome", dependente.nome},
                          {"cpf", dependente.cpf},
                          {"codop", dependente.codOp},
                          {"cadastro", dependente.cadastro},
                          {"liberado", liberado}});
        } else if (dependente.alternado) {
            // Only the release of a stored dependant is written; a changed name or CPF in the
            // struct is not. An unswitched one gets no update, so a release that another user
            // changed meanwhile is kept.
            banco.ExecutaSQL("UPDATE clidep SET liberado = $2 WHERE codigo = $1", {dependente.codigo, liberado});
        }
    }
}

Sql ClientesComDependente(const QString& nomeOuCpf)
{
    // One parameter serves both tests, and `^@` is PostgreSQL's "starts with". The name is
    // compared without accents on both sides, the CPF as it is stored. The IN keeps a customer
    // with several matching dependants from being listed twice.
    return {"cliente.codigo IN (SELECT d.resp FROM clidep d"
            " WHERE sem_acento(d.nome) ^@ sem_acento($1) OR d.cpf ^@ $1)",
            {FormataCPFCNPJ(nomeOuCpf.trimmed())}};
}

QList<Referencia> CarregaReferenciasCliente(Banco& banco, int cliente)
{
    QList<Referencia> referencias;
    // Sorting by the letter puts B first, then C, then P.
    for (const Linha& linha :
         banco.AbreSQL("SELECT * FROM usp_CliRefcia($1) ORDER BY tipo, sem_acento(nome), codigo", {cliente})) {
        referencias << Referencia{
            .codigo = linha["codigo"].inteiro(),
            .tipo = linha["tipo"].texto(),
            .nome = linha["nome"].texto(),
            .fone = linha["fone"].texto(),
        };
    }
    return referencias;
}

void GravaReferenciasCliente(Banco& banco, int cliente, const QList<Referencia>& referencias)
{
    for (const Referencia& referencia : referencias) {
        // Deletion is tested first, so a reference that was added and then marked before any save,
        // still with code 0, is not inserted.
        if (referencia.excluida) {
            banco.ExecutaSQL("DELETE FROM cliref WHERE codigo = $1", {referencia.codigo});
        } else if (referencia.codigo == 0) {
            banco.insere("cliref",
                         {{"codigo", PegaProximoNumero(banco, "CLIREF")},
                          {"resp", cliente},
                          {"tipo", referencia.tipo},
                          {"nome", referencia.nome},
                          {"fone", referencia.fone}});
        }
    }
}
