#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "fiscal_files/TabelasOnLine.h"

Comando ComandoTaxTables()
{
    return {
        .nome = "tax-tables",
        .resumo = "Fetches the fiscal rules and the approximate taxes by NCM from the support server.",
        .executa = [](const Argumentos&) {
            Banco& banco = AbreInstalacao();
            AtualizaRegrasFiscais(banco);
            AtualizaTabelaIbpt(banco);
            Escreve(
                "The fiscal rules and the approximate taxes are up to date. Publish them to the tills with \"pdv-admin publish\".");
        }};
}
