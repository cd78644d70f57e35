/*
 * Defines the command that opens the installation's database, refreshes the fiscal rules and then
 * the approximate taxes, and tells the user that a separate publish is what takes them to the
 * tills.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "fiscal_files/TabelasOnLine.h"

Comando ComandoTaxTables()
{
    return {
        .nome = "tax-tables",
        .resumo = "Busca no servidor de suporte as regras fiscais e os impostos aproximados por NCM.",
        .executa = [](const Argumentos&) {
            Banco& banco = AbreInstalacao();
            AtualizaRegrasFiscais(banco);
            AtualizaTabelaIbpt(banco);
            Escreve(
                "As regras fiscais e os impostos aproximados estão em dia. Para os caixas, publique-os com \"pdv-admin publish\".");
        }};
}
