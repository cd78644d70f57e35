/*
 * Loads the invoice operations and their tax lines with a single query, then folds the joined rows
 * into a nested list.
 */
#include "fiscal_files/OperacoesNFe.h"

#include "core/Configuracao.h"

NfeOperacoes CarregaOperacoesNFe(Banco& banco)
{
    NfeOperacoes operacoes;
    if (!ConfigLigada("NfeCadOp"))
        return operacoes;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT f.codigo, f.descricao, f.cfop1, f.cfop2, i.seq, i.cst, i.csosn, i.cfop1 AS c1, i.cfop2 AS c2"
             " FROM fc_nfop f LEFT JOIN fc_nfopi i ON i.codigo = f.codigo ORDER BY f.codigo, i.seq")) {
        // A change of code starts a new operation. This relies on the query's order: unsorted rows
        // would split one operation into several.
        if (operacoes.isEmpty() || operacoes.last().codigo != linha["codigo"].inteiro()) {
            operacoes.append({.codigo = linha["codigo"].inteiro(),
                              .descricao = linha["descricao"].texto().trimmed(),
                              .cfop1 = linha["cfop1"].inteiro(),
                              .cfop2 = linha["cfop2"].inteiro()});
        }
        // The left join gives an operation without tax lines one row with a null `seq`, so it
        // stays in the list with no lines.
        if (linha["seq"].inteiro() > 0) {
            operacoes.last().tributos.append({.cst = linha["cst"].texto().trimmed(),
                                              .csosn = linha["csosn"].texto().trimmed(),
                                              .cfop1 = linha["c1"].inteiro(),
                                              .cfop2 = linha["c2"].inteiro()});
        }
    }
    return operacoes;
}
