/*
 * Takes stock balances for the inventory (block H) and the stock position (block K), then writes
 * both. pH001 must precede pK001, which reuses its balances when both fall on the same day. Both
 * register their products with the first store in Lista0140, so that list must be filled
 * beforehand.
 */
#include "core/Operador.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Texto.h"

namespace {

constexpr int inventarioAnual = 1;

/// The last 31 December that the period reaches.
QDate fimDoAno(QDate fimDoPeriodo)
{
    // A period ending on 31 December 2023 gives that same day; one ending on 28 February 2024 also
    // gives 31 December 2023.
    return QDate(fimDoPeriodo.addDays(1).year() - 1, 12, 31);
}

QList<tEst_Inventario> estoqueEm(Banco& banco, QDate dia)
{
    return est_GeraInventario(banco, {.data = dia, .agrupTipo = true, .soDaFilialAtual = true});
}

// Each balance is rounded before being added, and those not above zero are worth nothing, so the
// H005 total equals the sum of the H010 lines.
Currency valorDe(const tEst_Inventario& saldo)
{
    return saldo.qt > 0 ? RoundToCurr(2, saldo.ct * saldo.qt) : 0;
}

bool GerarBlocoK(const GeracaoSped& sped)
{
    return sped.Lista0140.front().blocoK;
}

} // namespace

void pH001(GeracaoSped& sped)
{
    const int motivo = sped.opcoes.motivoDoInventario;
    // The inventory stays empty and its date null, so block H is written without data and pK001
    // takes its own balances.
    if (motivo == 0)
        return;
    sped.dataDoInventario = motivo == inventarioAnual ? fimDoAno(sped.DataFim) : sped.DataFim;
    sped.inventario = estoqueEm(sped.banco, sped.dataDoInventario);
    CadastrosCitados& citados = *sped.Lista0140.front().citados;
    for (tEst_Inventario& saldo : sped.inventario) {
        if (saldo.qt > 0) {
            citados.IncItem(saldo.codigo);
            saldo.un = citados.IncUnidade(saldo.un);
        }
    }
}

void sH001(GeracaoSped& sped)
{
    MsgStatus("Aguarde, efetivando Bloco H (Inventário) ...");
    sped.arquivo.bloco('H', !sped.inventario.isEmpty(), [&] {
        MsgStatus("Aguarde, escriturando Bloco H (Inventário) ...");
        sped.w("H005",
               {sped.dataDoInventario, SomaDe(sped.inventario, valorDe),
                SeExiste(sped.icmsDesde(6), ComZeros(2, sped.opcoes.motivoDoInventario))});
        for (const tEst_Inventario& saldo : sped.inventario) {
            if (saldo.qt > 0)
                sped.w("H010",
                       {saldo.codigo,
                        saldo.un,
                        {saldo.qt, 3},
                        {saldo.ct, 6},
                        valorDe(saldo),
                        "0",
                        "",
                        "",
                        "0",
                        SeExiste(sped.icmsDesde(9), valorDe(saldo))});
        }
    });
}

void pK001(GeracaoSped& sped)
{
    if (!GerarBlocoK(sped))
        return;
    QSet<int> foraDoBloco;
    for (const Linha& produto : sped.banco.AbreSQL(
             "SELECT codigo FROM estoque WHERE tipo NOT IN ('00', '01', '02', '03', '04', '05', '06', '10')"))
        foraDoBloco << produto[0].inteiro();
    // RegK200 is a separate list, so removing products from it leaves the inventory for block H
    // whole.
    sped.RegK200 = sped.dataDoInventario == sped.DataFim ? sped.inventario : estoqueEm(sped.banco, sped.DataFim);
    sped.RegK200.removeIf([&](const tEst_Inventario& saldo) { return foraDoBloco.contains(saldo.codigo); });
    for (const tEst_Inventario& saldo : sped.RegK200)
        sped.Lista0140.front().citados->IncItem(saldo.codigo);
}

void sK001(GeracaoSped& sped)
{
    // Without stock data, ICMS/IPI layouts from 10 on still get the block's opening and closing
    // records; earlier ones get no block K.
    if (!GerarBlocoK(sped) && !sped.icmsDesde(10))
        return;
    sped.arquivo.bloco('K', GerarBlocoK(sped), [&] {
        const CampoSped dia = sped.DataFim;
        sped.w("K100", {sped.DataIni, dia});
        for (const tEst_Inventario& saldo : sped.RegK200)
            sped.w("K200", {dia, saldo.codigo, {saldo.qt, 3}, "0", ""});
    });
}
