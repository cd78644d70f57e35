#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "support/Medicao.h"
#include "till_state/support/TesteComCaixa.h"

class VelocidadeDaExportacao : public TesteComCaixa {
protected:
    /// Milliseconds to export and book one ten-item sale, when that many are pending.
    double custoPorVenda(int pendentes)
    {
        VendaGravada venda{.pagamentos = {{"DN", 100_rs}}};
        for (int produto = 21; produto <= 30; ++produto)
            venda.itens.push_back({produto, 1, 10_rs});
        for (int i = 0; i < pendentes; ++i) {
            ++m_nota;
            venda.nfce = m_nota;
            GravaVendaOffLine(caixa, venda);
        }
        const double custo = Tempos(1, [&](int) { ExportaMovimento(caixa, true); }).mediana() / pendentes;
        ExportaMovimento(caixa, true);
        return custo;
    }

private:
    int m_nota = 0;
};

TEST_F(VelocidadeDaExportacao, ABacklogDoesNotSlowItDown)
{
    abreCaixa();
    Figura("floor.database_round_trip", Tempos(1000, [&](int) { banco.ExecutaSQL("SELECT 1"); }).mediana(), "ms");
    const double comMil = custoPorVenda(1'000);
    FiguraDesde("export.ten_item_sales", 1000 / comMil, "per_s", 50);
    FiguraAte("export.cost_10000_over_1000", custoPorVenda(10'000) / comMil, "times", 1.3);
}
