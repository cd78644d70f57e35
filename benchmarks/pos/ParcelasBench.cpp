/*
 * Counts the round trips to the server when a sale in ten instalments is exported, by card and on
 * account. vende leaves the sale in the till's base and exporta counts what its export takes; the
 * card sale is exported before the next one is made, so the counts do not mix.
 */
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/support/VendaGravada.h"
#include "support/IdasEVoltas.h"
#include "till_state/support/TesteComCaixa.h"

class VendaEmDezParcelas : public TesteComCaixa {
protected:
    VendaEmDezParcelas() { abreCaixa(); }

    int vende(const QString& especie)
    {
        const int venda =
            GravaVendaOffLine(caixa, {.cliente = 1, .itens = {{1, 10, 10_rs}}, .pagamentos = {{especie, 100_rs}}});
        // A card sale gets one record of 100 with parcela 10, while an on-account sale gets ten
        // records of 10, due one month apart; another especie gets neither.
        if (especie == Especie::cartao)
            base.rec_ct.inclui({.codigo = venda, .adm = 1, .autoriza = "A1", .parcela = 10, .valor = 100_rs});
        for (int parcela = 1; especie == Especie::carteira && parcela <= 10; ++parcela)
            base.receber.inclui({.codigo = venda,
                                 .docto = "VE-000001",
                                 .parcela = parcela,
                                 .vencto = Hoje().addMonths(parcela),
                                 .valor = 10_rs});
        return venda;
    }

    IdasEVoltas exporta()
    {
        return ContaIdasEVoltas(banco, m_cabo, [&] { ExportaMovimento(caixa, true); });
    }

    CaboDeRede m_cabo{endereco};
};

TEST_F(VendaEmDezParcelas, TripsToTheServer)
{
    vende(Especie::cartao);
    FiguraDeIdasEVoltas("sale_by_card_in_10", exporta(), {.todas = 19, .comTravas = 15});
    const int venda = vende(Especie::carteira);
    // Counted apart and before the export, so the trips of this transfer stay out of the export's
    // figure.
    FiguraDeIdasEVoltas("on_account_in_10_before_receipt",
                        ContaIdasEVoltas(banco, m_cabo, [&] { TransfereContasReceber(caixa, venda); }),
                        {.todas = 4, .comTravas = 2});
    FiguraDeIdasEVoltas("sale_on_account_in_10", exporta(), {.todas = 16, .comTravas = 12});
}
