/*
 * Times a fixed set of jobs against about 250 days of history, adds the older days up to about
 * 2,500, and times the same jobs again. lembra() writes the past straight into the tables with
 * SQL, mede() returns a median in milliseconds under the name of each job, and the test divides
 * the second median by the first. Data grows tenfold between the two rounds, while a job may take
 * at most 1.5 times as long. The manual's questions have no earlier round to compare with, so they
 * are held to a plain limit at the end.
 */
#include "core/Telas.h"
#include "finance/boleto/Boletos.h"
#include "fiscal_files/sintegra/Sintegra.h"
#include "fiscal_files/sped/Sped.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "products/consultas/Historico.h"
#include "sales_list/ListaDeVendas.h"
#include "support/Medicao.h"
#include "support/Perguntas.h"
#include "till_state/support/TesteComCaixa.h"

namespace {

/// A shop whose every day was alike: 200 sales of the same two products, an authorised note each, four purchases of
/// them and twenty boletos.
class HistoriaLonga : public TesteComCaixa {
protected:
    // At 200 sales a day spaced three minutes apart, a day's sales fill ten hours, so none spills
    // into the next date. muitosDias is 2,500.
    static constexpr int vendasPorDia = 200, poucosDias = 250, muitosDias = 10 * poucosDias;

    /// Adds the days that came before, from so many days ago back to so many days ago.
    void lembra(int desde, int ate)
    {
        // n counts sales backwards: n / 200 is the age in days and n % 200 the place within the
        // day, so n = 405 becomes sale 9,999,595, dated two days ago at 00:15. The first day is
        // included and the last is not, which lets lembra(1, 250) and lembra(250, 2500) meet
        // without repeating a code. The other tables draw on the rows returned by the first
        // insert, because parts of one statement cannot see what the others wrote to a table.
        banco.ExecutaSQL(R"(
            WITH v AS (
                INSERT INTO venda (codigo, codoff, data, resp, valor, condicao, nfce_num, nfce_ser, nfce_chv, codfil)
                SELECT 10000000 - n, 10000000 - n, current_date - n / $3::integer + n % $3::integer * interval '3 minutes',
                       CASE WHEN n % 3 = 0 THEN 1 + n % 6 ELSE 999999 END, 30, '1', 10000000 - n, 1,
                       lpad((10000000 - n)::text, 44, '0'), 1
                FROM generate_series($1::integer * $3::integer, $2::integer * $3::integer - 1) n
                RETURNING codigo, data, nfce_num, nfce_chv),
            i AS (
                INSERT INTO vendai (nvenda, seq, codprod, quant, unitario, subtotal, basenfce, cst, aliqicm)
                SELECT codigo, produto, produto, 1, 15, 15, 15, 'T', 18 FROM v, generate_series(1, 2) produto),
            r AS (
                INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario, custo)
                SELECT produto, 1, data, 'VE', codigo::text, -1, 15, 6 FROM v, generate_series(1, 2) produto),
            m AS (
                INSERT INTO movpdv (chavepri, movto, processo, codoff, data, ncaixa, especie, valor, coduser)
                SELECT codigo, 'VE', codigo, codigo, data, 1, 'DN', 30, 2 FROM v),
            l AS (
                INSERT INTO fc_regs (codigo, especie, serie, numero, dtemissao, vcontabil, codfil)
                SELECT codigo, '65', '1', nfce_num, data, 30, 1 FROM v),
            li AS (
                INSERT INTO fc_regsi (codigo, codfisco, tipoop, tipoaliq, basecalc, aliq, tributado)
                SELECT codigo, 5102, '1', 'I', 30, 18, 5.4 FROM v)
            INSERT INTO eventos_nfce (codvnd, codfil, ambiente, chave, numero, serie, datahora, cstat, registro)
            SELECT codigo, 1, 'P', nfce_chv, nfce_num, 1, data, '100', 'V' FROM v)",
                         {desde, ate, vendasPorDia});
        // Four purchases of 50 bring in 200 of each product a day, exactly what the 200 sales take
        // out, so the stock level does not drift as the history gets longer.
        banco.ExecutaSQL(R"(
            INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario, custo)
            SELECT produto, 1, current_date - dia + hora * interval '1 hour', 'CO', '1', 50, 6, 6
            FROM generate_series($1, $2 - 1) dia, generate_series(7, 10) hora, generate_series(1, 2) produto)",
                         {desde, ate});
        // n / 20 is the age in days, so n = 45 is a boleto of two days ago. Codes descend from
        // 10,000,000, as those of the sales do.
        banco.ExecutaSQL(R"(
            INSERT INTO recbo (codrec, banco, nossonum, valor, posicao, remessa, dtstatus)
            SELECT 10000000 - n, 1, lpad((1000000 - n)::text, 10, '0'), 30, 'A', 1, current_date - n / 20
            FROM generate_series($1 * 20, $2 * 20 - 1) n)",
                         {desde, ate});
        // Refreshes the planner's statistics after the bulk load, so that the timings do not
        // depend on when autovacuum runs. PostgreSQL refuses VACUUM inside a transaction block, so
        // lembra() must not be called within one.
        banco.ExecutaSQL("VACUUM ANALYZE");
    }

    // The names are the keys by which the test pairs the two rounds, so both calls must fill in
    // the same ones. The jobs also write as they run: the last one records and exports new sales.
    std::map<QString, double> mede()
    {
        // The 30 dates ending ten days ago lie well inside the shorter history, so both rounds
        // report on the same sales.
        const QDate fim = Hoje().addDays(-10);
        std::map<QString, double> tempos;
        tempos["sped_with_inventory"] =
            Tempos(3, [&](int) {
                const OpcoesSped opcoes{
                    .arquivo = pasta + "sped.txt", .inicio = fim.addDays(-29), .fim = fim, .motivoDoInventario = 5};
                EXPECT_TRUE(GeraSped(banco, opcoes).isEmpty());
            }).mediana();
        tempos["sintegra"] =
            Tempos(3, [&](int) {
                GeraSintegra(banco, {.arquivo = pasta + "sintegra.txt", .inicio = fim.addDays(-29), .fim = fim});
            }).mediana();
        tempos["best_sellers_purchases"] =
            Tempos(50, [&](int) {
                // Nine years reach past the whole history. lembra() gives product 1 four purchases
                // a day, 996 after the first fill and 9,996 after the second, yet 800 lines are
                // expected both times: the length of the answer must not follow the length of the
                // history.
                const FiltroDoHistorico filtro{
                    .produto = 1, .filial = 1, .inicio = Hoje().addYears(-9), .fim = Hoje(), .movto = "CO"};
                EXPECT_EQ(HistoricoDoProduto(banco, filtro).linhas.tamanho(), 800);
            }).mediana();
        tempos["sale_by_number"] =
            Tempos(9, [&](int) {
                const FiltrosDeLista filtros = FiltrosDasVendas();
                // Sale 10,000,000 - 150 * 200 = 9,970,000 is 150 days old, so it exists from the
                // first fill on and falls within the 200 days searched. The filter is found by its
                // title, which must match one in the list exactly, since the result of the search
                // is dereferenced at once.
                const FiltroDeVendas filtro{
                    .inicio = Hoje().addDays(-200),
                    .fim = Hoje(),
                    .escolhido = {*std::ranges::find(filtros, QString("Nº Venda"), &FiltroDeLista::titulo),
                                  10'000'000 - 150 * vendasPorDia}};
                EXPECT_EQ(ListaDeVendas(banco, filtro).size(), 1u);
            }).mediana();
        tempos["twenty_boletos"] = Tempos(5, [&](int) { fazBoletos(20); }).mediana();
        tempos["export_of_a_sale"] =
            Tempos(20, [&](int) {
                // The items, 10 and 20, add up to the payment of 30. Exporting straight after
                // recording leaves one new sale for each run to send.
                GravaVendaOffLine(caixa,
                                  {.itens = {{1, 1, 10}, {2, 1, 20}}, .pagamentos = {{"DN", 30}}, .nfce = ++m_nota});
                ExportaMovimento(caixa, true);
            }).mediana();
        return tempos;
    }

private:
    void fazBoletos(int quantos)
    {
        // One transaction spans the whole batch of boletos, and confirma() is not called on it
        // here.
        const Transacao transacao(banco);
        tBoletos boletos(banco);
        for (int numero = 0; numero < quantos; ++numero) {
            const int codigo = PegaProximoNumero(banco, "RECEBER");
            // The receivable has to exist before GeraBoleto is given its code. The casts settle
            // the parameter's type for both uses, as a number and as text: code 7 makes document
            // CC-7.
            banco.ExecutaSQL("INSERT INTO receber (codigo, docto, resp, vencto, valor, valorab, portador, codfil) "
                             "VALUES ($1::integer, 'CC-' || $1::integer, 1, current_date + 30, 30, 30, 1, 1)",
                             {codigo});
            boletos.GeraBoleto(0, codigo, false);
        }
    }

    // Kept in the fixture so that numbering carries on from one call of mede() to the next and no
    // note number is used twice.
    int m_nota = 0;
};

// The till is opened and the export error screen is turned into a test failure before anything is
// measured, so a failed export shows its detail. The second fill starts where the first stopped
// and adds just the older days.
TEST_F(HistoriaLonga, WhatIsDoneEveryDayDoesNotGrowWithTheYears)
{
    abreCaixa();
    RegistraTela<TelaMsgErroExportacao>([](const auto& tela) { ADD_FAILURE() << tela.detalhe.toStdString(); });
    lembra(1, poucosDias);
    const std::map<QString, double> antes = mede();
    lembra(poucosDias, muitosDias);
    for (const auto& [nome, depois] : mede()) {
        Figura("history." + nome, depois, "ms");
        // at() throws if the first round lacks the name, so a job cannot be compared with nothing.
        FiguraAte("history." + nome + ".ten_times_the_years", depois / antes.at(nome), "times", 1.5);
    }
    // From 364 days ago to today makes 365 dates. One set of arguments serves all the questions.
    const QStringList umAno{"de=" + FormataData(Hoje().addDays(-364)), "ate=hoje", "fornecedor=7", "cliente=1"};
    for (const QString& pergunta : PerguntasDoManual())
        FiguraAte("history.question." + pergunta,
                  Tempos(1, [&](int) { Pergunta(endereco, pergunta, umAno); }).mediana(), "ms", 5000);
}

} // namespace
