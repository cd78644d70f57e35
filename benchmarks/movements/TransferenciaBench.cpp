/*
 * Times the recording and printing of transfers of 200 and 2,000 items, then single stock counts,
 * in a shop of 200,000 products with recent sales. The constructor turns on the warehouse setting
 * and loads the sales before anything is measured.
 */
#include "core/Configuracao.h"
#include "movements/Balanco.h"
#include "movements/Transferencia.h"
#include "support/Medicao.h"
#include "support/TesteComLoja.h"

namespace {

class EstoqueGrande : public TesteComLoja {
protected:
    EstoqueGrande()
        : TesteComLoja(200'000)
    {
        GravaConfig("EST_ESTOQUEDEPOSITO", "TRUE");
        // vez from 1 to 9 dates one sale of each product from nine days ago to yesterday.
        banco.ExecutaSQL("INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant) SELECT codigo, 1, "
                         "current_date - 10 + vez, 'VE', codigo, -1 FROM generate_series(1, 9) vez, estoque");
        banco.ExecutaSQL("ANALYZE");
    }

    double gravacaoEImpressao(int itens)
    {
        Transferencia transferencia;
        // Steps of 50 keep the products distinct: 2,000 items end at code 99,971.
        for (int i = 0; i < itens; ++i)
            transferencia.itens.push_back({.origem = "Loja", .destino = "Depósito", .codigo = 21 + i * 50, .quant = 1});
        const Tempos tempos(3, [&](int) {
            Transacao transacao(banco);
            const int numero = GravaTransferencia(banco, transferencia).first();
            // Confirmed before printing, so every run leaves a transfer of its own.
            transacao.confirma();
            RelatSimples(banco, numero);
        });
        return tempos.mediana();
    }
};

TEST_F(EstoqueGrande, TransfersAndCounts)
{
    const double curta = gravacaoEImpressao(200), longa = gravacaoEImpressao(2000);
    FiguraAte("transfer_2000_items", longa, "ms", 20'000);
    FiguraAte("transfer_2000_over_200_items", longa / curta, "x", 15);

    // Counts a different product each time, from 100 to 119.
    const Tempos contagem(20,
                          [&](int vez) { LancaBalanco(banco, {.produto = 100 + vez, .lugar = "Loja", .quant = 97}); });
    FiguraAte("stock_count_median", contagem.mediana(), "ms", 100);
}

} // namespace
