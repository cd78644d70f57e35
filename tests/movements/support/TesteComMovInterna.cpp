/*
 * Builds the ground on which the movement tests stand: an emptied table of movement types, helpers
 * that make a type and a movement of it, and readers that give balances and ledger rows as text. A
 * test goes from novo to inclui and then compares saldo and razao. When it ends, TearDown runs the
 * reconciling query over the whole database.
 */
#include "movements/support/TesteComMovInterna.h"

#include "movements/forms/RegistroDeTelas.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "stock/forms/RegistroDeTelas.h"

// Ledger rows count as positive and balances as negative, so a pair that agrees cancels out:
// entries of 100 and -4 against a qtl of 96 sum to 0. Either side without its partner leaves a
// remainder. A razalocdep row with no razaloja row counts as 1, since sum would otherwise pass
// over its null.
Sql SqlSaldosForaDoRazao()
{
    return R"(
        SELECT codigo, codfil, lugar, sum(quant) FROM (
            SELECT codigo, codfil, concat_ws('/', tipo, lote, grade, cor) AS lugar, quant FROM razaloja
            UNION ALL SELECT codprod, codfil, concat_ws('/', 'L', lote, grade, cor), -qtl FROM estqt
            UNION ALL SELECT codprod, codfil, concat_ws('/', 'D', lote, grade, cor), -qtd FROM estqt
            UNION ALL SELECT codigo, codfil, locdep::text, coalesce(quant, 1) FROM razalocdep LEFT JOIN razaloja USING (chavepri)
            UNION ALL SELECT codprod, codfil, codloc::text, -quantd FROM estlocqt) parcela
        GROUP BY 1, 2, 3 HAVING sum(quant) <> 0)";
}

TesteComMovInterna::TesteComMovInterna(int produtos)
    : TesteComLoja(produtos)
{
    RegistraTelasDeEstoque();
    RegistraTelasDeMovimentacao();
    banco.executaRoteiro("DELETE FROM movintu; DELETE FROM movint");
}

void TesteComMovInterna::TearDown()
{
    EXPECT_THAT(linhas(SqlSaldosForaDoRazao()), testing::IsEmpty());
}

int TesteComMovInterna::criaTipo(const Atribuicoes& colunas)
{
    // The code is the row count plus one, which is unique as long as no type is deleted between
    // calls: with 1 gone from 1, 2 and 3, the next would be 3 again.
    const int codigo = banco
                           .escalar("INSERT INTO movint (codigo, nome, movto, preco, status) "
                                    "SELECT count(*) + 1, 'USO PROPRIO', 'S', 'V', 'F' FROM movint RETURNING codigo")
                           .inteiro();
    if (!colunas.empty())
        banco.atualiza("movint", colunas, {"codigo = $1", {codigo}});
    return codigo;
}

MovInterna TesteComMovInterna::novo(const Atribuicoes& tipo, const ItensMovInterna& itens)
{
    // The type is read back from the database, so the movement sees the columns just overridden.
    // Each call registers another type.
    return {.tipo = CarregaTipoMovInterna(banco, criaTipo(tipo)), .resp = 1, .itens = itens};
}

void TesteComMovInterna::inclui(MovInterna& movimento, const QString& digitado, Currency quant)
{
    const b_CheckCadEstoque produto = est_PesquisaProduto(banco, PedidoDeProdutoDe(movimento, digitado)).value();
    IncluiItemMovInterna(banco, movimento,
                         {.produto = produto, .quant = quant, .unitario = PrecoProposto(banco, movimento, produto)});
}

QString TesteComMovInterna::saldo(int produto, int filial)
{
    // A sum without grouping gives one row even when nothing matches, so first() has a row to take
    // for a product without balances.
    return linhas({"SELECT sum(qtl), sum(qtd) FROM estqt WHERE codprod = $1 AND codfil = $2", {produto, filial}})
        .first();
}

QStringList TesteComMovInterna::razao(int numero)
{
    return linhas({"SELECT movto, codigo, quant, unitario, tipo, info FROM razaloja "
                   "WHERE processo = $1 AND movto IN ('MI', 'MP', 'MIX', 'XX') ORDER BY chavepri",
                   {QString::number(numero)}});
}

void TesteComMovInterna::abreSegundaLoja()
{
    banco.ExecutaSQL(
        "INSERT INTO filiais (codigo, nome, cnpj, cidade) VALUES (2, 'LOJA DA BARRA', '11.222.333/0002-62', 2927408)");
    SessaoAtual().multiLojas = true;
}

void TesteComMovInterna::mudaParaLoja(int filial)
{
    // The branch is loaded from its row, so abreSegundaLoja must come before a move to branch 2.
    SessaoAtual().filial = CarregaFilial(banco, filial).value();
}
