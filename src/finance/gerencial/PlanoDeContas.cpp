/*
 * Turns `gr_placon` rows into accounts and decides which numbers may take an entry. That decision
 * is drawn from the account numbers alone: ContasAnaliticas derives the list, AceitaLancamento
 * tests a number against it, and ExigeContaAnalitica does both with a fresh query.
 */
#include "finance/gerencial/PlanoDeContas.h"

#include "core/Operador.h"

ContaGerencial ContaGerencial::de(const Linha& linha)
{
    return {.codigo = linha["codigo"].inteiro(),
            .conta = linha["conta"].texto().trimmed(),
            .nome = linha["nome"].texto().trimmed(),
            .movto = linha["movto"].texto().trimmed()};
}

QHash<int, ContaGerencial> CarregaPlanoDeContas(Banco& banco)
{
    QHash<int, ContaGerencial> plano;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo, conta, nome, movto FROM gr_placon"))
        plano.insert(linha["codigo"].inteiro(), ContaGerencial::de(linha));
    return plano;
}

Sql ContasAtivas()
{
    return "inativar <> 1";
}

Sql ContasIniciais()
{
    return ContasAtivas().e("conta LIKE '1.%'");
}

QStringList ContasAnaliticas(Banco& banco, const Sql& filtro)
{
    QStringList contas;
    for (const Linha& linha : banco.AbreSQL(Sql("SELECT conta FROM gr_placon") + filtro.comoWhere()))
        contas << linha["conta"].texto().trimmed();
    contas.sort();

    QStringList analiticas;
    for (qsizetype i = 0; i < contas.size(); ++i) {
        // What sub-accounts share is the part before the first ".00", with its dot:
        // "3.01.00.00.00" gives "3.01.", so a following "3.01.01.00.00" makes it synthetic.
        // Sorting puts such a number right after it. The last account is compared with an empty
        // string and stays in.
        const qsizetype fimDoPrefixo = contas[i].indexOf(".00");
        if (fimDoPrefixo < 0 || !contas.value(i + 1).startsWith(contas[i].left(fimDoPrefixo + 1)))
            analiticas << contas[i];
    }
    return analiticas;
}

bool AceitaLancamento(const QStringList& analiticas, const QString& conta)
{
    return conta == contaDeSaldoInicial || analiticas.contains(conta);
}

void ExigeContaAnalitica(Banco& banco, const QString& conta)
{
    if (!AceitaLancamento(ContasAnaliticas(banco), conta))
        AbortaComMsg(avisoDeContaSintetica);
}
