/*
 * Runs the till's export to the central server and checks what arrives. The usual path is to write
 * sales into the till's local tables (`base`), call `exporta`, and read the server's tables
 * through `linhas` or `banco.escalar`. Many cases export again afterwards, because a first run
 * leaves its process pending for the next to confirm, and because a repeat must add nothing.
 * Trouble is brought in by altering local rows, cutting or delaying the network cable, or killing
 * a separate process. The last two cases work with a fiscal printer and the daily reductions it
 * leaves behind.
 */
#include "pos/exportacao/Exportacao.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "finance/Credito.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "nfce/ArquivosNFCe.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "platform/Relogio.h"
#include "pos/Comandos.h"
#include "pos/exportacao/LogPdv.h"
#include "pos/exportacao/Parcelas.h"
#include "pos/forms/exportacao/FormMsgErroExportacao.h"
#include "pos/support/VendaGravada.h"
#include "stock/Inventario.h"
#include "stock/Lancamento.h"
#include "support/CaboDeRede.h"
#include "support/IdasEVoltas.h"
#include "support/OutroProcesso.h"
#include "support/Tela.h"
#include "till_state/Modo.h"

#include <csignal>

using testing::ElementsAre;

// The standard sale of `vendeComTudo` and the totals of `posicaoDe` belong together: an amount
// changed in one must be changed in the other, or the comparisons with `posicao` fail throughout.
class Exportacao : public TesteComCaixa {
protected:
    Exportacao()
    {
        abreCaixa();
        RegistraTelasDaExportacao();
    }

    // With true, an export that finds the till off line fails with a message; with false it
    // returns quietly in the same state, as the first test shows.
    void exporta() { ExportaMovimento(caixa, true); }

    /// Two coffees and four olive oils: 10.00 of store credit, 30.00 on a card and 60.00 on account in two.
    int vendeComTudo()
    {
        // The goods come to 2 x 10 + 4 x 20 = 100, which the three payments of 60, 30 and 10 cover
        // exactly. The note number grows with each call so that two sales in one test never share
        // a note.
        const int venda = GravaVendaOffLine(caixa,
                                            {.cliente = 1,
                                             .itens = {{1, 2, 10_rs}, {2, 4, 20_rs}},
                                             .pagamentos = {{"CC", 60_rs}, {"CT", 30_rs}, {"CR", 10_rs}},
                                             .nfce = ++m_nota});
        // Two instalments of 30 make up the 60 on account.
        for (const int parcela : {1, 2})
            base.receber.inclui(parcelaDe(venda, parcela));
        // Tests that need the server to refuse a sale change `adm` here to 99, a number that the
        // server does not have.
        base.rec_ct.inclui({.codigo = venda, .adm = 1, .autoriza = "A1", .parcela = 1, .valor = 30_rs});
        // The credit is created and spent on the server at the time of the sale, before any
        // export: 25 less 10 leaves 15 open. The export must therefore recognise the spending and
        // not take the 10 again.
        const int credito = NovoCreditoCliente(banco, {.cliente = 1, .valor = 25_rs});
        // The key is built from the sale number padded to six digits, so sale 1 gives 01-000001.
        // `esqueceOsCreditosGastos` finds these payments by the 01- prefix.
        QuitaCreditoCliente(banco, credito, QString("01-%1").arg(venda, 6, 10, QChar('0')), 10_rs);
        base.credito.inclui(
            {.ncaixa = 1, .nvenda = venda, .coduser = CodUsuarioLogado(), .codcredito = credito, .valor = 10_rs});
        return venda;
    }

    // The document number is the same whatever the sale, so instalments of different sales or
    // customers can collide on it, which the test of copied instalments relies on. They fall due
    // after 30 and 60 days.
    static ReceberDbf parcelaDe(int venda, int parcela)
    {
        return {.codigo = venda,
                .docto = "CC-000001",
                .parcela = parcela,
                .vencto = Hoje().addDays(30 * parcela),
                .valor = 30_rs};
    }

    /// As a server does that was restored from a copy of before the sale.
    void esqueceOsCreditosGastos()
    {
        // The update has to come before the delete, since it finds the credits to refill through
        // the payment rows that the delete removes. A credit of 25 with 15 open goes back to 25
        // open.
        banco.executaRoteiro("UPDATE credito c SET valorab = c.valor FROM creditopg p "
                             "WHERE p.codigo = c.codigo AND p.operacao LIKE '01-%';"
                             "DELETE FROM creditopg WHERE operacao LIKE '01-%'");
    }

    /// As another cashier would, after the authority agreed.
    void cancelaNoCaixa(int venda)
    {
        base.venda.alteraOnde(&VendaDbf::codigo, venda, [](VendaDbf& linha) {
            linha.cancelado = Agora();
            linha.nfce_cstat = "135";
        });
        base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda, [](MovpdvDbf& linha) {
            // Going back to the pending mark makes the export pick the movement up again even if
            // it had already been sent. Without it a cancellation after the export would never
            // reach the server.
            linha.chavepri = MovpdvDbf::pendente;
            linha.movto = "VE-";
            linha.coduser = LojaDemonstracao::supervisor;
        });
    }

    /// Standing sales, their movement, debt, card receivables, credit used, notes booked, and coffees gone.
    QString posicao()
    {
        // The order of these columns is the order of the fields in `posicaoDe`. Every part is a
        // total over the whole table, so a row written twice shows up as a wrong number. The last
        // one assumes that product 1 began with 100 in stock.
        return linhas(R"(SELECT (SELECT count(*) FROM venda WHERE cancelado IS NULL),
            (SELECT coalesce(sum(valor), 0) FROM movpdv WHERE movto = 'VE'),
            (SELECT coalesce(sum(valorab), 0) FROM receber WHERE posicao = 'AB' AND resp = 1),
            (SELECT coalesce(sum(valor), 0) FROM icartao WHERE posicao = 'F'),
            (SELECT coalesce(sum(valor - valorab), 0) FROM credito),
            (SELECT count(*) FROM fc_regs WHERE posicao = 'F'),
            (SELECT 100 - sum(qtl) FROM estqt WHERE codprod = 1))")
            .first();
    }

    static QString posicaoDe(int vendas)
    {
        // The first place marker appears twice and is filled both times by the first argument,
        // because there is one booked note for each standing sale. One sale gives
        // 1|100|60|30|10|1|2, and none gives all zeros.
        return QString("%1|%2|%3|%4|%5|%1|%6")
            .arg(vendas)
            .arg(100 * vendas)
            .arg(60 * vendas)
            .arg(30 * vendas)
            .arg(10 * vendas)
            .arg(2 * vendas);
    }

private:
    int m_nota = 0;
};

TEST_F(Exportacao, ASaleMadeOffLineArrivesOnce)
{
    vendeComTudo();
    // The other line is from before these were stored.
    base.itens.alteraOnde(&ItemDbf::codigo, 1, [](ItemDbf& item) {
        item.codtrib = "000";
        item.cfop = "5102";
        item.cstsaida = "01";
    });
    AtivaModoOffLine(caixa);
    EXPECT_THAT(falhaDe([&] { exporta(); }), Contem("modo Off-Line"));
    // The quiet form must neither throw nor send anything while the till is off line; the totals
    // below would show a sale that slipped through.
    ExportaMovimento(caixa, false);

    DefineStatusConexao(Conexao::OnLine);
    exporta();
    // The first run sends the sale and leaves its process pending, and the second confirms it.
    // Only then is the list of pending processes empty, and a sale sent again by mistake would
    // double the totals.
    exporta();

    EXPECT_EQ(posicao(), posicaoDe(1));
    EXPECT_THAT(base.processosPendentes(), ElementsAre());
    EXPECT_THAT(linhas("SELECT seq, codprod, quant, aliquota, subtotal FROM vendai ORDER BY seq"),
                ElementsAre("1|1|2|T1800|20", "2|2|4|T1800|80"));
    // The filter leaves one row because the line of product 2 was stored without tax data and must
    // arrive with nulls, not with made-up values.
    EXPECT_THAT(linhas("SELECT codtrib, cfop, cst_piscofins, aliqpis FROM vendai WHERE codtrib IS NOT NULL"),
                ElementsAre("000|5102|01|0"));
    EXPECT_THAT(linhas("SELECT descricao, tipo FROM sys_pdvlog"), ElementsAre("exportacao|t"));
    EXPECT_THAT(linhas("SELECT codigo FROM cliente WHERE dtultvnd = (SELECT data FROM venda)"), ElementsAre("1"));
}

TEST_F(Exportacao, CancellingPutsEverythingBackBeforeOrAfterTheExport)
{
    const int exportada = vendeComTudo();
    exporta();
    cancelaNoCaixa(exportada);
    // The first sale was exported while still standing and the second is cancelled before the
    // server has heard of it. Both have to end with the same zero totals.
    cancelaNoCaixa(vendeComTudo());
    for (int vez = 0; vez < 3; ++vez)
        exporta();

    EXPECT_EQ(posicao(), posicaoDe(0));
    EXPECT_THAT(linhas("SELECT registro, cstat FROM eventos_nfce"), ElementsAre("C|135", "C|135"));
    // One card receivable remains, that of the sale exported before it was cancelled. The sale
    // that arrived already cancelled creates none.
    EXPECT_THAT(linhas("SELECT count(*), count(DISTINCT nvenda) FROM icartao"), ElementsAre("1|1"));
    EXPECT_THAT(base.processosPendentes(), ElementsAre());

    // The rows are marked as pending once more, so the export meets a cancellation that the server
    // has already carried out. It must not add a third sale.
    cancelaNoCaixa(exportada);
    exporta();
    EXPECT_THAT(linhas("SELECT count(*) FROM venda"), ElementsAre("2")) << "one already cancelled is only confirmed";
}

TEST_F(Exportacao, TheInventoryHasASaleAndItsCancellationFromTheirOwnDays)
{
    // Looks up product 1 in the inventory as it stood the given number of days ago. The result of
    // the search is used without a check, so the product has to be in the inventory.
    const auto cafesHa = [&](int dias) {
        const auto inventario = est_GeraInventario(banco, {.data = Hoje().addDays(-dias)});
        return std::ranges::find(inventario, 1, &tEst_Inventario::codigo)->qt;
    };
    const int venda = vendeComTudo();
    // The movement's own moment is set three days back. The stock must then drop on that day, from
    // 100 to 98, and not on the day of the export.
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda, [](MovpdvDbf& linha) { linha.dtstatus = Agora().addDays(-3); });
    exporta();
    EXPECT_EQ(cafesHa(4), 100);
    EXPECT_EQ(cafesHa(3), 98);

    cancelaNoCaixa(venda);
    // `cancelaNoCaixa` stamps the present moment, so the date of yesterday has to be written after
    // it. The inventory then shows 98 up to two days ago and 100 from yesterday on.
    base.venda.alteraOnde(&VendaDbf::codigo, venda, [](VendaDbf& linha) { linha.cancelado = Agora().addDays(-1); });
    exporta();
    EXPECT_EQ(cafesHa(2), 98);
    EXPECT_EQ(cafesHa(1), 100);
    EXPECT_EQ(cafesHa(0), 100);
    EXPECT_EQ(banco.escalar("SELECT cancelado FROM venda").dataHora().date(), Hoje().addDays(-1));
}

TEST_F(Exportacao, ASaleExportedAfterACountLeavesTheBalanceAsCounted)
{
    // Noon keeps the offsets below, up to three hours back, within the same day. Close to midnight
    // some of them would fall on the day before and change what the cases mean.
    AjustaRelogio({Hoje(), QTime(12, 0)});
    const QDateTime agora = Agora(), ontem = QDateTime(agora.date().addDays(-1), QTime(12, 0));
    // Each case gives the moments of the sale, its cancellation and the count, then the quantity
    // counted and the balance expected after the export. In the first, a sale at 10:00 is already
    // in the 98 counted at 11:00, so 98 stays. In the second, the count of 100 was at 09:00, so
    // the later sale lowers it to 98. In the fourth, the cancellation at 11:30 follows a count of
    // 98 and brings it to 100.
    const struct {
        QDateTime venda, cancelada, contagem;
        Currency contados, saldo;
        bool alteraData = false;
    } casos[] = {
        {agora.addSecs(-7200), {}, agora.addSecs(-3600), 98, 98},
        {agora.addSecs(-7200), {}, agora.addSecs(-10800), 100, 98},
        {agora.addSecs(-7200), agora.addSecs(-5400), agora.addSecs(-3600), 100, 100},
        {agora.addSecs(-7200), agora.addSecs(-1800), agora.addSecs(-3600), 98, 100},
        // The hour of a day that the cashier chose says nothing.
        {agora.addSecs(-7200), {}, agora.addSecs(-3600), 100, 98, true},
        {ontem, {}, ontem.addSecs(3600), 100, 98, true},
        {ontem, ontem.addSecs(60), ontem.addSecs(3600), 100, 100, true},
        {ontem, {}, agora, 98, 98, true},
    };
    for (int i = 0; i < int(std::size(casos)); ++i) {
        SCOPED_TRACE(i);
        const auto& caso = casos[i];
        // Each round starts again from 100 with an empty ledger for product 1, so that counts and
        // sales of earlier cases do not weigh on this one.
        banco.executaRoteiro("DELETE FROM razaloja WHERE codigo = 1; UPDATE estqt SET qtl = 100 WHERE codprod = 1");
        caixa.config.AlterarDataMovto = caso.alteraData;
        const int venda = vendeComTudo();
        if (caso.cancelada.isValid())
            cancelaNoCaixa(venda);
        // Replaces the moment that `cancelaNoCaixa` wrote with that of the case. For a sale that
        // stands, the date is invalid, which leaves it uncancelled.
        base.venda.alteraOnde(&VendaDbf::codigo, venda, [&](VendaDbf& linha) { linha.cancelado = caso.cancelada; });
        base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda, [&](MovpdvDbf& linha) { linha.dtstatus = caso.venda; });
        // The count is booked as a difference from the 100 in stock: 98 counted is an entry of -2.
        // It is on the server before the sale arrives, which is the order under test.
        est_LancaEstoque(
            banco, {.codigo = 1, .movto = "BL", .data = caso.contagem, .quant = caso.contados - 100, .filial = 1});
        exporta();
        EXPECT_EQ(banco.escalar("SELECT qtl FROM estqt WHERE codprod = 1").valor(), caso.saldo);
        EXPECT_EQ(FormataDataHora(banco.escalar("SELECT cancelado FROM venda ORDER BY codigo DESC").dataHora()),
                  FormataDataHora(caso.cancelada));
    }
}

TEST_F(Exportacao, TheOpenSaleWaitsAndAnAbandonedOneGoesAsCancelled)
{
    // A sale whose number is the till's current one is still open, and the export has to pass over
    // it.
    caixa.venda.numero = GravaVendaOffLine(caixa, {.itens = {{1, 3, 10_rs}}, .pagamentos = {{"NN", 30_rs}}});
    exporta();
    EXPECT_THAT(linhas("SELECT codigo FROM venda"), ElementsAre());

    // Once the till lets go of the number, the same sale counts as abandoned. It arrives cancelled
    // at its own moment, with the goods going out and coming back in the ledger.
    caixa.limpaVenda();
    exporta();
    EXPECT_THAT(linhas("SELECT cancelado = data FROM venda"), ElementsAre("t"));
    EXPECT_THAT(linhas("SELECT movto, quant FROM razaloja WHERE movto LIKE 'VE%' ORDER BY chavepri"),
                ElementsAre("VE|-3", "VE-|3"));
}

TEST_F(Exportacao, OnlyThisCustomersCopiedInstalmentIsTakenOver)
{
    const int venda = vendeComTudo();
    // The server already holds instalment 1 under the same document number for two customers. The
    // sale belongs to customer 1, so that customer's row is taken over and instalment 2 is added,
    // making three rows and not four. The row of customer 2 keeps process -1.
    for (const int cliente : {2, 1})
        GravaParcelasCentrais(banco, {parcelaDe(venda, 1)}, {.cliente = cliente, .emissao = Agora(), .filial = 1});
    exporta();
    EXPECT_THAT(linhas("SELECT resp, parcela, processo FROM receber WHERE docto LIKE 'CC%' ORDER BY codigo"),
                ElementsAre("2|1|-1", "1|1|1", "1|2|1"));
}

TEST_F(Exportacao, TwiceTheInstalmentsAreCopiedInAsManyTripsToTheServer)
{
    CaboDeRede cabo(endereco);
    const auto copia = [&](int quantas) {
        std::vector<ReceberDbf> parcelas;
        for (int parcela = 1; parcela <= quantas; ++parcela)
            parcelas.push_back(parcelaDe(1, parcela));
        return ContaIdasEVoltas(banco, cabo, [&] {
            Transacao transacao(banco);
            // The customer number is the number of instalments, so the copies of five and ten
            // belong to different customers and the second does not run into rows of the first.
            GravaParcelasCentrais(banco, parcelas, {.cliente = quantas, .emissao = Agora(), .filial = 1});
            transacao.confirma();
        });
    };
    // Equal counts mean that the instalments travel together. One statement for each would cost
    // the longer copy at least five more trips.
    EXPECT_EQ(copia(5), copia(10));
}

TEST_F(Exportacao, ASaleTakesItsDavsDeliveryOrdersEmployeesAndProductionAlong)
{
    configura("Ecf_Entrega", "TRUE");
    configura("Ecf_ProdAuto", "TRUE");
    // Three are open and the sale names only 7 and 9, so 8 shows that the others are left alone.
    banco.ExecutaSQL("INSERT INTO davpre (codigo) VALUES (7), (8), (9)");
    banco.ExecutaSQL("UPDATE estoque SET selink = 16 WHERE codigo = 1");
    const int venda = GravaVendaOffLine(caixa,
                                        {.itens = {{16, 1, 15_rs}, {1, 2, 10_rs}, {14, 5, 16.90_rs}, {2, 1, 20_rs}},
                                         .pagamentos = {{"DN", 119.50_rs}}});
    base.venda.alteraOnde(&VendaDbf::codigo, venda, [](VendaDbf& linha) { linha.davpres = {7, 9}; });
    base.itens.alteraOnde(&ItemDbf::codigo, 1, [](ItemDbf& item) { item.encomenda = true; });
    // The negative number marks the fourth line as cancelled. The other three come to 15 + 20 +
    // 84.50 = 119.50, which is what was paid, and product 2 stays at 100 in stock.
    base.itens.alteraOnde(&ItemDbf::codigo, 2, [](ItemDbf& item) { item.item = -4; });
    // The employee is attached to the second line, product 1. Since that product is linked to 16,
    // the ledger rows of both must name employee 3.
    base.itens_fu.inclui({.codigo = venda, .seq = 2, .funario = 3});
    base.entrega.inclui({.nvenda = venda, .endereco = "RUA A, 1"});
    exporta();

    EXPECT_THAT(linhas("SELECT codigo FROM davpre WHERE posicao = 'F' AND nvenda = 1 ORDER BY 1"),
                ElementsAre("7", "9"));
    EXPECT_THAT(linhas("SELECT endereco, posicao FROM venda_ent"), ElementsAre("RUA A, 1|A"));
    EXPECT_THAT(linhas("SELECT codprod, quant, status FROM estencomenda"), ElementsAre("1|2|P"));
    EXPECT_THAT(linhas("SELECT r.codigo, funario FROM razaloja_fu JOIN razaloja r ON chavepri = razaloja ORDER BY 1"),
                ElementsAre("1|3", "16|3"));
    EXPECT_THAT(linhas("SELECT codigo FROM prodcave"), ElementsAre("2"));
    // Product 1 stays at 100 because it was ordered and not handed over. Product 14 is made as it
    // is sold, so its five units cancel out and the cost appears as four units less of product 15.
    EXPECT_THAT(linhas("SELECT codprod, qtl FROM estqt WHERE codprod IN (1, 2, 14, 15) ORDER BY 1"),
                ElementsAre("1|100", "2|100", "14|100", "15|96"));
}

TEST_F(Exportacao, NoSizeOrLocationGivenToAProductSinceHoldsASaleBack)
{
    configura("Ecf_ProdAuto", "TRUE");
    configura("Dav_AtuEstDep", "TRUE");
    const int venda =
        GravaVendaOffLine(caixa, {.itens = {{1, 2, 10_rs}, {14, 5, 16.90_rs}}, .pagamentos = {{"DN", 104.50_rs}}});
    base.itens.alteraOnde(&ItemDbf::codigo, 1, [](ItemDbf& item) { item.davpre = true; });
    base.itens.alteraOnde(&ItemDbf::codigo, 14, [](ItemDbf& item) { item.grade = 2, item.cor = 1; });
    // These settings and the new stock rows come after the sale was recorded, so its lines know
    // nothing of them. The export must still find a stock row for each line.
    GravaConfig({{"Est_GradeCor", "TRUE"}, {"EST_ESTOQUEDEPOSITO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}});
    banco.ExecutaSQL(
        "INSERT INTO estqt (codprod, codfil, grade, cor) VALUES (1, 1, 2, 1), (14, 1, 2, 1), (15, 1, 2, 1)");
    exporta();
    // Product 1 leaves the row without a size, and from `qtl` although its line is marked
    // `davpre`. Product 14 was sold in size 2, so its row without a size keeps 100.
    EXPECT_THAT(linhas("SELECT codprod, qtl, qtd FROM estqt WHERE codprod IN (1, 14, 15) AND grade = 0 ORDER BY 1"),
                ElementsAre("1|98|0", "14|100|0", "15|96|0"));
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 14 AND grade = 2"), ElementsAre("0"))
        << "the size that is sold is the one that is made";

    cancelaNoCaixa(venda);
    exporta();
    EXPECT_THAT(linhas("SELECT qtl, qtd FROM estqt WHERE codprod = 1 AND grade = 0"), ElementsAre("100|0"));
}

TEST_F(Exportacao, ADavsGoodsLeaveTheDepositOnlyWhereThereIsOne)
{
    configura("Dav_AtuEstDep", "TRUE");
    for (const QString deposito : {"", "TRUE"}) {
        configura("EST_ESTOQUEDEPOSITO", deposito);
        const int venda = GravaVendaOffLine(caixa, {.itens = {{1, 2, 10_rs}}, .pagamentos = {{"DN", 20_rs}}});
        base.itens.alteraOnde(&ItemDbf::nvenda, venda, [](ItemDbf& item) { item.davpre = true; });
        exporta();
    }
    // One of the two sales takes its goods from the store, 100 - 2 = 98, and the other from the
    // deposit, 0 - 2 = -2. The setting changed in the loop decides which.
    EXPECT_THAT(linhas("SELECT qtl, qtd FROM estqt WHERE codprod = 1"), ElementsAre("98|-2"));
}

TEST_F(Exportacao, ADavsGoodsAreMadeOrderedAndGivenBackInTheDepositThatTheyLeave)
{
    configura("Ecf_ProdAuto", "TRUE");
    configura("Dav_AtuEstDep", "TRUE");
    configura("EST_ESTOQUEDEPOSITO", "TRUE");
    const int venda =
        GravaVendaOffLine(caixa, {.itens = {{1, 2, 10_rs}, {14, 5, 16.90_rs}}, .pagamentos = {{"DN", 104.50_rs}}});
    base.itens.alteraOnde(&ItemDbf::nvenda, venda, [](ItemDbf& item) {
        item.davpre = true;
        item.encomenda = item.codigo == 1;
    });
    const Sql saldos("SELECT codprod, qtl, qtd FROM estqt WHERE codprod IN (1, 14) ORDER BY 1");
    exporta();
    // Making and selling must use the same column. If the five units of product 14 were made in
    // the store but left the deposit, the row would read 105 and -5. Product 1 is on order, so
    // nothing of it moves.
    EXPECT_THAT(linhas(saldos), ElementsAre("1|100|0", "14|100|0"));
    cancelaNoCaixa(venda);
    exporta();
    EXPECT_THAT(linhas(saldos), ElementsAre("1|100|0", "14|100|0"));
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 15"), ElementsAre("100")) << "their flour too";
}

TEST_F(Exportacao, ASettlementOrReturnThatTheRestoredServerLacksIsNamedOnceAndStaysInTheClosing)
{
    const QDateTime agora = Agora();
    // Both settlement numbers exist on the server, but the second belongs to another customer. The
    // movements below are of customer 1, so a number that merely exists is not enough for a match.
    banco.ExecutaSQL("INSERT INTO recop (codigo, resp, codfil) VALUES (1, 1, 1), (2, 2, 1)");
    // The second number went to another return since.
    banco.ExecutaSQL("INSERT INTO devoluc (codigo, emissao, codfil, ncaixa) VALUES (1, $1, 1, 1), (2, $2, 1, 1)",
                     {agora, agora.addSecs(60)});
    const auto movimenta = [&](const QString& movto, int operacao, Currency valor, const QString& especie = "DN") {
        base.movpdv.inclui({.codigo = base.ProximoNumeroUltreg("NVENDA"),
                            .dtstatus = agora,
                            .movto = movto,
                            .ncaixa = 1,
                            .especie = especie,
                            .valor = valor,
                            .motivo = "1.MARIA",
                            .codfil = 1,
                            .codop = operacao});
    };
    // Operation 1 matches on the server, operation 2 exists but belongs to something else, and
    // operation 3 is not there. Settlement and return are tried for each, so two movements arrive
    // and four are reported.
    for (const int operacao : {1, 2, 3}) {
        movimenta("RE", operacao, 50_rs);
        movimenta("DV", operacao, -20_rs);
    }
    movimenta("RE", 4, 50_rs, "CR");
    movimenta("RE", 5, 50_rs, "CT");
    exporta();
    // The second run must not repeat the messages: the four from the loop and the two below it
    // make the six expected.
    exporta();
    EXPECT_THAT(linhas("SELECT movto, processo FROM movpdv ORDER BY chavepri"), ElementsAre("RE|1", "DV|1"));
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("50,00 de 1.MARIA"), Contem("devolução de 20,00"), Contem("50,00 de 1.MARIA"),
                            Contem("um Suprimento de 20,00"), Contem("neste caixa, com o mesmo crédito"),
                            Contem("Lançamento Avulso a Receber, para a administradora")));
    // The three pairs and the two single settlements all stay in the till's own table, since the
    // closing still has to count the refused ones.
    EXPECT_EQ(base.movpdv.todas().size(), 8u);
    EXPECT_THAT(base.processosPendentes(), ElementsAre());
}

TEST_F(Exportacao, StoreCreditThatTheRestoredServerForgotIsSpentAndGivenAgain)
{
    const int venda = vendeComTudo();
    // A negative amount of this kind is credit handed to the customer. The export has to create it
    // on the server as a new credit of 3.
    base.movpdv.inclui({.codigo = venda,
                        .dtstatus = Agora(),
                        .movto = "VE",
                        .ncaixa = 1,
                        .especie = "TC",
                        .valor = -3_rs,
                        .coo = venda,
                        .codfil = 1});
    esqueceOsCreditosGastos();
    exporta();
    exporta();
    // The old credit is again spent down from 25 to 15, and the new one is there once in spite of
    // two exports. Its process carries the key of the sale that gave it.
    EXPECT_THAT(linhas("SELECT valor, valorab, processo FROM credito ORDER BY codigo"),
                ElementsAre("25|15|", "3|3|01-000001"));

    vendeComTudo();
    // This time the credit itself is gone, so there is nothing to spend from. The operator is told
    // the sale, the amount and the credit number, which is 3 because the first sale used up 1 and
    // 2.
    banco.executaRoteiro("DELETE FROM credito; DELETE FROM creditopg");
    exporta();
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("A venda nº 2 foi paga com 10,00 do crédito nº 3")));
}

TEST_F(Exportacao, TheTillKnowsSinceWhenItsSalesAreNowhereElse)
{
    const auto vendeAs = [&](int hora) {
        const int venda = vendeComTudo();
        base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda,
                               [&](MovpdvDbf& linha) { linha.dtstatus = QDateTime(Hoje(), QTime(hora, 0)); });
        return venda;
    };
    vendeAs(8);
    exporta();
    // Both halves must be false: no sale is on the till alone any more, yet the process is still
    // pending.
    EXPECT_FALSE(base.vendasSoAquiDesde() || base.processosPendentes().isEmpty()) << "sent, and not confirmed yet";

    vendeAs(9);
    const int recusada = vendeAs(10);
    vendeAs(11);
    EXPECT_EQ(base.vendasSoAquiDesde()->time().hour(), 9);
    // The sale of 10:00 is refused for its card administrator while the one of 9:00 gets through.
    // The oldest sale held only by the till therefore moves from 9 to 10.
    base.rec_ct.alteraOnde(&RecCtDbf::codigo, recusada, [](RecCtDbf& cartao) { cartao.adm = 99; });
    // The answer to the error window has to be arranged before the export, because the window
    // opens while `exporta` is still running.
    tela::aoAbrir<TFormMsgErroExportacao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_ANY_THROW(exporta());
    EXPECT_EQ(base.vendasSoAquiDesde()->time().hour(), 10);
}

TEST_F(Exportacao, WithCustomersInTheQueueTheRestWaitsForALaterOne)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    for (int venda = 0; venda < 3; ++venda)
        vendeComTudo();
    // With each trip slowed, the export gives way to the waiting customers after one sale. The
    // other two stay for a later run, and an interrupted run writes no log entry.
    cabo.atrasa(std::chrono::milliseconds(40));
    ExportaMovimento(caixa, false, FilaNoCaixa::Sim);
    cabo.atrasa({});
    EXPECT_THAT(linhas("SELECT count(*) FROM venda"), ElementsAre("1"));
    EXPECT_THAT(linhas("SELECT tipo FROM sys_pdvlog"), ElementsAre()) << "it is not done yet";

    exporta();
    EXPECT_EQ(posicao(), posicaoDe(3));
    EXPECT_THAT(linhas("SELECT tipo FROM sys_pdvlog"), ElementsAre("t"));
}

TEST_F(Exportacao, AFailureIsReportedAndLosesNothing)
{
    const int venda = vendeComTudo();
    base.rec_ct.alteraOnde(&RecCtDbf::codigo, venda, [](RecCtDbf& cartao) { cartao.adm = 99; });
    GravaConfig("FtpServidor", "127.0.0.1:1");
    // Arranges for one opening of the error window, so it is called anew before each export that
    // is expected to fail. It checks that the text names the movement as well as the reason.
    const auto esperaNaJanela = [](const QString& motivo) {
        tela::aoAbrir<TFormMsgErroExportacao>([motivo](auto&) {
            EXPECT_THAT(tela::texto("lblDetalhe"), Contem("Movimento nº 1.\n" + motivo));
            tela::tecla(Qt::Key_Escape);
        });
    };

    esperaNaJanela("Instrução SQL - ");
    // The constraint can be added because the server's table is still empty, and then refuses any
    // movement that has a value. The missing card administrator is a problem in this run too, but
    // the statement fails first.
    banco.ExecutaSQL("ALTER TABLE movpdv ADD CONSTRAINT recusa CHECK (valor IS NULL)");
    EXPECT_EQ(falhaDe([&] { exporta(); }), QString()) << "the window gave the reason";
    banco.ExecutaSQL("ALTER TABLE movpdv DROP CONSTRAINT recusa");

    esperaNaJanela("Não foi encontrado o Administrador do Cartão");
    EXPECT_THAT(falhaDe([&] { exporta(); }), Contem("Administrador do Cartão"));
    EXPECT_TRUE(tela.viu("FALHA NA EXPORTAÇÃO"));
    // No movement remains from the failed attempts: a sale goes in whole or not at all, so it can
    // simply be sent again once the cause is gone.
    EXPECT_THAT(linhas("SELECT (SELECT count(*) FROM movpdv), tipo FROM sys_pdvlog"), ElementsAre("0|f"));

    banco.ExecutaSQL("INSERT INTO admc (codigo, nome, resp, ndias) VALUES (99, 'NOVA', 11, 30)");
    // The till gets another number between failure and success. The success must still replace the
    // earlier failure, leaving one log row.
    caixa.config.NCAIXA = 7;
    exporta();
    EXPECT_EQ(posicao(), posicaoDe(1));
    EXPECT_THAT(linhas("SELECT ncaixa, tipo FROM sys_pdvlog"), ElementsAre("7|t")) << "or no SPED would ever come out";
}

TEST_F(Exportacao, ATillsSuccessDoesNotEraseAnothersFailure)
{
    // Two with fiscal printers, which have no series.
    RegistraLogPdv(banco, {.tipo = "EXPORTACAO", .ok = false, .caixa = 1});
    RegistraLogPdv(banco, {.tipo = "EXPORTACAO", .ok = true, .caixa = 2});
    EXPECT_THAT(linhas("SELECT ncaixa, tipo FROM sys_pdvlog ORDER BY 1"), ElementsAre("1|f", "2|t"));
    RegistraLogPdv(banco, {.tipo = "EXPORTACAO", .ok = true, .caixa = 1});
    EXPECT_THAT(linhas("SELECT ncaixa, tipo FROM sys_pdvlog ORDER BY 1"), ElementsAre("1|t", "2|t"));

    // With a series, the series decides which row is replaced. The failure of till 3 disappears
    // under the success of till 4 because both carry series 5, while tills 1 and 2 keep their own
    // rows.
    RegistraLogPdv(banco, {.tipo = "EXPORTACAO", .ok = false, .caixa = 3, .serie = 5});
    RegistraLogPdv(banco, {.tipo = "EXPORTACAO", .ok = true, .caixa = 4, .serie = 5});
    EXPECT_THAT(linhas("SELECT ncaixa, tipo FROM sys_pdvlog ORDER BY 1"), ElementsAre("1|t", "2|t", "4|t"))
        << "a series is one till's, whatever its number";
}

TEST_F(Exportacao, TheConnectionLostAtAnyStatementLeavesEveryRowOnce)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    // Each round adds one sale and cuts the connection one statement later than the round before,
    // so the break falls on every statement of the export in turn.
    for (int ponto = 1;; ++ponto) {
        vendeComTudo();
        int faltam = ponto;
        banco.aoExecutar = [&](const QString&) {
            if (--faltam == 0)
                cabo.fica(CaboDeRede::Estado::PerdeResposta);
        };
        Protege([&] { exporta(); });
        // The hook has to go before the recovery runs. It counts in a local variable that the end
        // of the loop depends on, and it could cut the cable again.
        banco.aoExecutar = nullptr;
        cabo.fica(CaboDeRede::Estado::Ligado);
        // The failure may have left the till off line, and then `exporta` would refuse to run.
        DefineStatusConexao(Conexao::OnLine);
        exporta();
        exporta();
        // These are assertions that leave the test, since the loop has no limit of its own and
        // would otherwise carry on with broken data.
        ASSERT_EQ(posicao(), posicaoDe(ponto));
        ASSERT_THAT(base.processosPendentes(), ElementsAre());
        // A count still above zero means that the export finished before reaching the chosen
        // statement, so no break point is left to try.
        if (faltam > 0)
            break;
    }
}

TEST_F(Exportacao, TheProcessKilledAtAnyStatementLeavesEveryRowOnce)
{
    for (int ponto = 1;; ++ponto) {
        vendeComTudo();
        // Makes the server forget the credit, so that the killed export also passes through the
        // statements that spend it again.
        esqueceOsCreditosGastos();
        // The local tables are closed before the other process starts, so that the two do not work
        // through the same open files.
        base.FechaTabelasDbf();
        const int saida = SaidaDe(EmOutroProcesso([&] {
            banco.aoExecutar = [faltam = ponto](const QString&) mutable {
                // This signal cannot be caught, so nothing gets a chance to tidy up, much as in a
                // power cut. Whatever the next export needs must already be on disk or on the
                // server.
                if (--faltam == 0)
                    raise(SIGKILL);
            };
            exporta();
        }));
        exporta();
        exporta();
        ASSERT_EQ(posicao(), posicaoDe(ponto));
        // An exit code of zero means that the process lived through its whole export, so every
        // statement has had its turn.
        if (saida == 0)
            break;
    }
}

TEST_F(Exportacao, ALongSaleWaitsForTheServerLittleMoreThanAShortOne)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    const auto esperasCom = [&](int itens) {
        VendaGravada venda{.pagamentos = {{"DN", 10_rs * itens}}, .nfce = itens};
        for (int produto = 21; produto < 21 + itens; ++produto)
            venda.itens.push_back({produto, 1, 10_rs});
        GravaVendaOffLine(caixa, venda);
        const int antes = cabo.idasEVoltas();
        exporta();
        const int esperas = cabo.idasEVoltas() - antes;
        // Confirms the sale outside the measurement, so that this work is not charged to the next
        // sale measured.
        exporta();
        return esperas;
    };
    const int curta = esperasCom(1);
    const int longa = esperasCom(40);
    EXPECT_GT(curta, 5) << "the cable counts";
    // The longer sale has 39 more lines and may cost at most four more trips, so the lines cannot
    // be sent one by one.
    EXPECT_LE(longa, curta + 4);
    EXPECT_LE(longa, 30);
    EXPECT_THAT(linhas("SELECT count(*) FROM vendai"), ElementsAre("41"));
}

TEST_F(Exportacao, NotesStayOnTheTillWhileTheSharedFolderIsAwayOrRefusesThem)
{
    caixa.ModoNFCe = true;
    const QString nota = PastaContingencia() + "1.xml";
    const QString rede = pasta + "rede/";
    const auto exportaApos = [&](int minutos) {
        // The clock moves on from where it already stands, so the exports below run about 4, 5, 9
        // and 10 minutes after the first.
        AjustaRelogio(Agora().addSecs(60 * minutos));
        exporta();
    };
    GravaArquivo(nota, "<NFe/>");
    // The emission date inside the file, not the day of the export, decides the monthly folder:
    // this one ends up under 2026-12.
    GravaArquivo(PastaXmlDestinatario() + "2-nfce.xml", "<dhEmi>2026-12-01T10:00:00-03:00</dhEmi>");
    CriaPasta(rede);
    qputenv("PATHSERVIDOR", rede.toUtf8());
    // The folder exists but lacks `config.ini`, so it is taken as away. Nothing is copied into it
    // and the operator is not troubled.
    exporta();
    EXPECT_TRUE(QDir(rede).isEmpty() && operador.mensagens.isEmpty());

    GravaArquivo(rede + "config.ini", "");
    // Now the folder counts as present, but a file occupies the name needed for the archive
    // folder, so storing the notes fails.
    GravaArquivo(rede + "nfce_bak", "a file where the archive should be");
    banco.ExecutaSQL("DELETE FROM sys_pdvlog");
    exportaApos(4);
    EXPECT_THAT(operador.mensagens, ElementsAre()) << "a folder that was away is left alone for some minutes";
    exportaApos(1);
    exportaApos(4);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("pasta compartilhada")));
    EXPECT_TRUE(QFileInfo::exists(nota));
    // Notes that could not be stored do not make the export a failure, and the originals remain on
    // the till for another try.
    EXPECT_THAT(linhas("SELECT tipo FROM sys_pdvlog"), ElementsAre("t"));

    // The notes go first: the office may look for one as soon as its sale arrives, whatever holds up the rest.
    QFile::remove(rede + "nfce_bak");
    const int venda = vendeComTudo();
    base.rec_ct.alteraOnde(&RecCtDbf::codigo, venda, [](RecCtDbf& cartao) { cartao.adm = 99; });
    tela::aoAbrir<TFormMsgErroExportacao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_ANY_THROW(exportaApos(1));
    EXPECT_TRUE(QFileInfo::exists(rede + "nfce_bak/Contingencia/1.xml") && !QFileInfo::exists(nota));
    EXPECT_TRUE(QFileInfo::exists(rede + "nfce_bak/2026-12/2-nfce.xml"));
}

TEST_F(Exportacao, EightTillsExportTheSameProductsAtOnce)
{
    std::vector<pid_t> caixas;
    for (int numero = 1; numero <= 8; ++numero) {
        caixas.push_back(EmOutroProcesso([&] {
            // Each process gets a folder and a till number of its own, so the only thing that the
            // eight share is the server.
            qputenv("PDV_DIR", (pasta + QString::number(numero)).toUtf8());
            Caixa outro(banco);
            outro.config.NCAIXA = numero;
            for (int venda = 0; venda < 10; ++venda) {
                VendaGravada pedido{.itens = {{1, 1, 10_rs}, {2, 1, 20_rs}, {3, 1, 30_rs}},
                                    .pagamentos = {{"DN", 60_rs}}};
                // Changes the order of the products from till to till and from sale to sale: sale
                // 0 of till 1 has 2, 3, 1 and that of till 2 has 3, 1, 2. Exports that locked
                // stock in the order sold could then block each other.
                std::ranges::rotate(pedido.itens, pedido.itens.begin() + (numero + venda) % 3);
                GravaVendaOffLine(outro, pedido);
            }
            // A till that finds the server busy tries again later.
            while (!SeServidorLivre(banco, [&] { ExportaMovimento(outro, true); })) {
            }
        }));
    }
    for (const pid_t outro : caixas)
        EXPECT_EQ(SaidaDe(outro), 0);
    // Eight tills with ten sales of one unit take 80 from 100. The balance and the sum of the
    // ledger must both be 20, since an update lost between tills would set them apart.
    EXPECT_THAT(linhas(R"(SELECT qtl, (SELECT sum(quant) FROM razaloja r WHERE r.codigo = q.codprod) FROM estqt q
                          WHERE codprod <= 3)"),
                ElementsAre("20|20", "20|20", "20|20"));
}

using ExportacaoDoEcf = TesteComEcf;

TEST_F(ExportacaoDoEcf, ADocumentStampedLaterIsUpdatedAndAReductionIsBookedOnce)
{
    // These two sales give the figures at the end: 2 x 10 taxed at 18% is 3.6 on a base of 20, and
    // the 30 of the other goes under `outros`. Together they make the 50 of the note.
    ASSERT_TRUE(vendeNoEcf({.quant = 2, .unitario = 10_rs}));
    ASSERT_TRUE(vendeNoEcf({.cst = "F", .quant = 1, .unitario = 30_rs}));
    ExportaMovimento(caixa, true);
    // The receipt was exported before its final hour was known. The export after `fechaNoEcf` has
    // to fill in that same row.
    EXPECT_THAT(linhas("SELECT dthorafinal IS NULL FROM fc_ecfops WHERE flagop = 'RV'"), ElementsAre("t"));
    fechaNoEcf();
    ExportaMovimento(caixa, true);
    ExportaMovimento(caixa, true);
    caixa.config.PdvTempoOciosoTransfOffLine = std::chrono::minutes(1);
    // An hour is well over the minute set as idle time, so a refusal by `HoraDeExportar` can only
    // mean that there is nothing new to send. The reduction changes that until it has been
    // exported.
    const std::chrono::hours ocioso(1);
    EXPECT_FALSE(HoraDeExportar(caixa, ocioso));
    EmiteReducaoZ(caixa);
    EXPECT_TRUE(HoraDeExportar(caixa, ocioso));
    ExportaMovimento(caixa, true);
    EXPECT_FALSE(HoraDeExportar(caixa, ocioso));
    ExportaMovimento(caixa, true);

    EXPECT_THAT(linhas("SELECT dthorafinal IS NULL FROM fc_ecfops WHERE flagop = 'RV'"), ElementsAre("f"));
    EXPECT_THAT(linhas("SELECT especie, vcontabil FROM fc_regs"), ElementsAre("2D|50"));
    EXPECT_THAT(
        linhas("SELECT codfisco, basecalc, tributado, outros FROM fc_regsi WHERE basecalc + outros > 0 ORDER BY id"),
        ElementsAre("5102|20|3.6|0", "5405|0|0|30"));
}

TEST_F(ExportacaoDoEcf, ADamagedReductionIsRefusedWhole)
{
    const QString arquivo = pasta + "reduc_1.txt";
    const QStringList inteira = {"[REDUCZ]",
                                 "NSERIAL=" + serieDoEcfDeTeste,
                                 "NCAIXA=1",
                                 "DTMOVTO=01/12/2026",
                                 "DTEMISSAO=01/12/2026 22:00:00",
                                 "NREDUC=9",
                                 "GT=10,00",
                                 "TTRIBUTO1=N"};
    // Each entry names the key to damage, the bad value, and a piece of the message that must tell
    // the operator what is wrong.
    const std::tuple<const char*, const char*, const char*> danos[] = {
        {"NSERIAL", "OUTRA", "não cadastrada"},
        {"DTMOVTO", "32/12", "DTMOVTO"},
        {"GT", "1x", "GT"},
        {"NREDUC", "x", "número"},
        {"TTRIBUTO1", "I", "incompleta"},
    };
    for (const auto& [chave, valor, mensagem] : danos) {
        // The file is written whole again before each damage, so that the message can come from
        // one fault alone.
        GravaLinhas(arquivo, inteira);
        LerGravarIni(arquivo, "REDUCZ", chave, valor);
        EXPECT_FALSE(Protege([&] { ExportaMovimento(caixa, true); }));
        // Takes the messages and empties the list in one step, so that the next case sees only its
        // own.
        EXPECT_THAT(std::exchange(operador.mensagens, {}), ElementsAre(Contem(mensagem)));
        // The refusal must come before anything is booked: a reduction with one bad value leaves
        // no note behind, not even a partial one.
        EXPECT_THAT(linhas("SELECT codigo FROM fc_regs"), ElementsAre());
    }
}
