#include "offline/Manutencao.h"
#include "offline/support/TesteComCaixa.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "support/Medicao.h"

class VelocidadeDaExportacao : public TesteComCaixa {
protected:
    void grava(int vendas)
    {
        VendaGravada venda{.pagamentos = {{"DN", 100_rs}}};
        for (int produto = 21; produto <= 30; ++produto)
            venda.itens.push_back({produto, 1, 10_rs});
        for (int i = 0; i < vendas; ++i) {
            ++m_nota;
            venda.nfce = m_nota;
            GravaVendaOffLine(caixa, venda);
        }
    }

    /// Milliseconds to export and book one ten-item sale, when that many are pending.
    double custoPorVenda(int pendentes)
    {
        grava(pendentes);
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

TEST_F(VelocidadeDaExportacao, ThePurgeAfterEachSaleOfABusyWeek)
{
    abreCaixa();
    // A busy till sells every few seconds, and no two of its sales share a time.
    for (int venda = 0; venda < 6'000; ++venda) {
        AjustaRelogio(Agora().addSecs(5));
        grava(1);
    }
    caixa.dmECF.movpdv.alteraOnde(&MovpdvDbf::chavepri, MovpdvDbf::pendente,
                                  [](MovpdvDbf& linha) { linha.chavepri = linha.codigo; });
    Figura("export.purge_among_6000_sales", Tempos(21, [&](int) { LimpaBaseOffLine(caixa.dmECF); }).mediana(), "ms");
}
