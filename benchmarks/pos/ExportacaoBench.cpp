/*
 * Times ExportaMovimento on backlogs of pending sales and checks how the cost of one sale holds
 * up. custoPorVenda saves the sales at the till and times their export; custoDasLinhas then
 * inserts the rows found in seven tables again into copies, as a yardstick of plain inserts. The
 * second must therefore run after the first, on the same database. One case also moves the
 * connection to a delayed link.
 */
#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "support/CaboDeRede.h"
#include "support/Medicao.h"
#include "till_state/support/TesteComCaixa.h"

class VelocidadeDaExportacao : public TesteComCaixa {
protected:
    /// Milliseconds to export and book one sale, when that many are pending.
    double custoPorVenda(int pendentes, int itens = 10)
    {
        VendaGravada venda{.pagamentos = {{"DN", 10_rs * itens}}};
        for (int produto = 21; produto < 21 + itens; ++produto)
            venda.itens.push_back({produto, 1, 10_rs});
        for (int i = 0; i < pendentes; ++i) {
            // m_nota keeps growing between calls, so no two sales of a test share an nfce.
            ++m_nota;
            venda.nfce = m_nota;
            GravaVendaOffLine(caixa, venda);
        }
        const double custo = Tempos(1, [&](int) { ExportaMovimento(caixa, true); }).mediana() / pendentes;
        // Runs with the clock stopped, so whatever it does stays out of the figure.
        ExportaMovimento(caixa, true);
        return custo;
    }

    /// Milliseconds to write a sale's rows again, one statement a row and one transaction a sale.
    double custoDasLinhas(int vendas)
    {
        std::vector<std::vector<Sql>> porVenda(vendas);
        for (const char* tabela : {"venda", "vendai", "movpdv", "razaloja", "eventos_nfce", "fc_regs", "fc_regsi"}) {
            const QString copia = QString("copia_") + tabela;
            // INCLUDING ALL brings the indexes along, so their upkeep is part of the cost; without
            // identity the copies accept the original values in those columns.
            banco.executaRoteiro(
                QString("CREATE TABLE %1 (LIKE %2 INCLUDING ALL EXCLUDING IDENTITY)").arg(copia, tabela));
            const Resultado linhas = banco.AbreSQL(Sql(QString("SELECT t::text FROM %1 t").arg(tabela)));
            for (int i = 0; i < linhas.tamanho(); ++i) {
                // Deals a table's rows out evenly by position, not by key: with 10000 rows and
                // 1000 sales, row 25 goes to 25 * 1000 / 10000 = 2. An empty table never gets
                // here, so there is no division by zero.
                porVenda[i * vendas / linhas.tamanho()].emplace_back(
                    QString("INSERT INTO %1 SELECT ($1::%1).*").arg(copia), Parametros{linhas[i][0].texto()});
            }
        }
        return Tempos(1,
                      [&](int) {
                          for (const std::vector<Sql>& instrucoes : porVenda) {
                              Transacao transacao(banco);
                              for (const Sql& instrucao : instrucoes)
                                  banco.ExecutaSQL(instrucao);
                              transacao.confirma();
                          }
                      })
                   .mediana()
            / vendas;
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

TEST_F(VelocidadeDaExportacao, ItCostsLittleMoreThanItsRowsAndSuitsADistantServer)
{
    using namespace std::chrono_literals;
    abreCaixa();
    const double exportacao = custoPorVenda(1'000);
    FiguraAte("export.over_plain_inserts", exportacao / custoDasLinhas(1'000), "times", 3);

    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    cabo.atrasa(20ms);
    FiguraAte("export.forty_items_20ms_away", custoPorVenda(1, 40), "ms", 800);
}
