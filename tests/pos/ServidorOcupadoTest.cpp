/*
 * Checks how a till sells, exports, cancels and prints boletos while another connection holds
 * locks on the central server. The connection escritorio opens a transaction and takes a lock,
 * which lasts as long as its Transacao object, so the end of a block or a reset() marks the moment
 * from which the till can get through. Further tills run as processes with a program folder each.
 * The tests then compare the messages shown, the work still pending on the till and the rows that
 * reached the server.
 */
#include "core/Dados.h"
#include "finance/Credito.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/Telas.h"
#include "pos/support/TesteComPagamento.h"
#include "stock/Lancamento.h"
#include "support/CaboDeRede.h"
#include "support/OutroProcesso.h"
#include "till_state/Modo.h"

#include <QThread>

using testing::ElementsAre;

namespace {

struct CaixaSemImpressos : OperadorRoteirizado {
    bool pergunta(const QString& texto, bool) override
    {
        // Questions about the export get a yes, the one about boletos goes to insiste, and the
        // rest get a no. insiste has to be set before boletos can fail, since calling an empty
        // std::function throws.
        return texto.contains("boletos novamente") ? insiste() : texto.contains("exportação");
    }

    std::function<bool()> insiste;
};

/// Another workstation holds what the till needs, for as long as the test likes.
class ServidorOcupado : public TesteComPagamento {
protected:
    void vendeAVista()
    {
        abreVenda({10});
        pago.ValorDN = 10;
        FinalizaVendaPDV(pdv);
    }

    void vendeAPrazo(bool comBoleto = false)
    {
        abreVenda({30});
        aPrazo(1);
        venda.emitirBoleto = comBoleto;
        // A failed ASSERT_TRUE leaves this function alone; the test that called it carries on.
        ASSERT_TRUE(RecebeEmCarteira(caixa, ParcelasPropostas(caixa)));
        FinalizaVendaPDV(pdv);
    }

    /// Runs that on a till of this number, in a process and a program folder of its own.
    pid_t noCaixa(int numero, const std::function<void()>& operacao)
    {
        const QString outra = pasta + QString("../caixa%1/").arg(numero);
        // Closed first, so that the folder is not copied while this process has its tables open.
        base.FechaTabelasDbf();
        // The folder is copied once for each number. A later call finds the sales that this till
        // made before, and the export steps of the tests rely on that.
        if (!QFileInfo::exists(outra))
            Executa("cp", {"-r", pasta, outra});
        return EmOutroProcesso([=, this] {
            // PDV_DIR has to change before base is built again, so that it opens the tables of the
            // copied folder. Rebuilding it in place keeps its address, so references to it still
            // hold. The process also needs a database connection of its own.
            qputenv("PDV_DIR", outra.toUtf8());
            std::destroy_at(&base);
            std::construct_at(&base);
            banco.reconecta();
            caixa.config.NCAIXA = numero;
            operacao();
            // The test that waits sees just the exit code, so a message, a lost connection or a
            // failed expectation is turned into an error here.
            if (!caixaDaVez.mensagens.isEmpty() || !EstaOnLine() || HasFailure())
                throw Erro("The till was disturbed: " + caixaDaVez.mensagens.join('\n'));
        });
    }

    void nosDoisCaixas(const std::function<void()>& operacao)
    {
        // Both processes are started while the list is built, before the first wait, so the two
        // tills work at the same time.
        for (const pid_t outro : {noCaixa(2, operacao), noCaixa(3, operacao)})
            EXPECT_EQ(SaidaDe(outro), 0);
    }

    CaixaSemImpressos caixaDaVez;
    // Declared after caixaDaVez, which it refers to, and therefore destroyed before it.
    UsaOperador usa{caixaDaVez};
    Banco escritorio{endereco};
};

TEST_F(ServidorOcupado, TillsGoOnSellingInSilenceAndALaterExportBringsEachSaleOnce)
{
    configura("Ecf_ExportarAuto", "TRUE");
    int vendas = 0;
    // Each round holds another lock: product 1, then the sequence VENDA, then RECEBER and MOVPDV
    // together.
    for (const char* trava : {"SELECT usp_TravaProdutos('{1}')", "SELECT usp_TravaSequencia('VENDA')",
                              "SELECT usp_TravaSequencia('RECEBER'), usp_TravaSequencia('MOVPDV')"}) {
        SCOPED_TRACE(trava);
        {
            const Transacao aberta(escritorio);
            escritorio.ExecutaSQL(trava);
            nosDoisCaixas([&] {
                vendeAVista();
                vendeAPrazo();
                vendeAVista();
            });
            // The lock is still held here, so nothing of this round may have arrived and the count
            // is that of the round before.
            EXPECT_EQ(central("SELECT count(*) FROM venda").toInt(), vendas);
        }
        nosDoisCaixas([&] {
            while (!base.processosPendentes().isEmpty())
                ExportaSemInterromper(caixa);
        });
        // Two tills with three sales each make 6, and one sale in three is on credit. After the
        // first round that is 6 sales, 94 units left of 100 and 2 receivables.
        vendas += 6;
        EXPECT_EQ(central("SELECT count(*) FROM venda").toInt(), vendas);
        EXPECT_EQ(central("SELECT 100 - qtl::int FROM estqt WHERE codprod = 1").toInt(), vendas);
        // The left join counts the receivables whose sale exists. Equal counts mean that none
        // points to a missing sale.
        EXPECT_THAT(
            linhas("SELECT count(*), count(v.codigo) FROM receber r LEFT JOIN venda v ON v.codigo = r.processo"),
            ElementsAre(QString("%1|%1").arg(vendas / 3)));
    }
    EXPECT_THAT(linhas("SELECT DISTINCT tipo FROM sys_pdvlog"), ElementsAre("t"));
}

TEST_F(ServidorOcupado, ATillConfirmsWithoutWaitingAndWaitsForGoodsWithoutHoldingUpTheOthers)
{
    vendeAVista();
    ExportaMovimento(caixa, true);
    std::optional<Transacao> aberta(std::in_place, escritorio);
    escritorio.ExecutaSQL("SELECT usp_TravaProdutos('{1}'), usp_TravaSequencia('VENDA')");
    // The sale went to the server before the locks were taken. This second export has to clear it
    // from the pending list although product and sequence are locked, so it must need neither.
    ExportaMovimento(caixa, true);
    EXPECT_THAT(base.processosPendentes(), ElementsAre());

    vendeAVista();
    // The new transaction locks product 1 alone, leaving the sequence free for the check further
    // down.
    aberta.reset();
    aberta.emplace(escritorio);
    est_TravaProdutos(escritorio, {1});
    const pid_t outro = noCaixa(2, [&] {
        while (!base.processosPendentes().isEmpty())
            ExportaSemInterromper(caixa);
    });
    Banco terceiro(endereco);
    // Polls until some connection to this database waits for a lock, which shows that the other
    // till has reached the product. A SELECT without columns still answers a row.
    while (!terceiro.linha(
        "SELECT FROM pg_stat_activity WHERE datname = current_database() AND wait_event_type = 'Lock'", {}))
        QThread::msleep(1);
    // With this limit the next call throws if the waiting till holds the sequence of sales.
    const SemEsperarTravas semEsperar(terceiro, std::chrono::milliseconds(100));
    EXPECT_NO_THROW(PegaProximoNumero(terceiro, "VENDA"));
    // The lock has to go before the wait for the exit code, or the two processes would wait for
    // each other without end.
    aberta.reset();
    EXPECT_EQ(SaidaDe(outro), 0);
}

TEST_F(ServidorOcupado, WhatCannotBePutOffSaysSoAndMayBeTriedAgain)
{
    const int credito = NovoCreditoCliente(banco, {.cliente = consumidorSemCadastro, .valor = 10});
    const auto paga = [&] {
        pago.CreditosVenda = {{.numero = credito, .valor = 10}};
        pago.ValorCR = 10;
        FinalizaVendaPDV(pdv);
    };
    const int numero = abreVenda({10});
    std::optional<Transacao> aberta(std::in_place, escritorio);
    TravaCreditoCliente(escritorio, credito);
    // The credit itself is locked, so this payment is refused at once and the sale stays open for
    // another try.
    EXPECT_THROW(paga(), Abortado);
    EXPECT_THAT(caixaDaVez.mensagens, ElementsAre(Contem("servidor está ocupado")));
    // emplace destroys the first transaction, and with it the lock on the credit, before it opens
    // the next. A locked product alone does not stop the payment.
    aberta.emplace(escritorio);
    est_TravaProdutos(escritorio, {1});
    paga();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CR 10,00"));

    SolicitaExportacao(pdv);
    // The list still holds the message of the refused payment, which mid(1) skips.
    EXPECT_THAT(caixaDaVez.mensagens.mid(1), ElementsAre(Contem("servidor está ocupado")));
    aberta.reset();
    SolicitaExportacao(pdv);
    EXPECT_THAT(linhas("SELECT (SELECT count(*) FROM venda), valorab FROM credito"), ElementsAre("1|0"));
}

TEST_F(ServidorOcupado, BoletosAreTriedAgainForAsLongAsTheCashierLikes)
{
    std::optional<Transacao> aberta;
    // Saying yes also gives up the lock, so the next try succeeds. An empty aberta afterwards
    // shows that the question was asked.
    caixaDaVez.insiste = [&] {
        aberta.reset();
        return true;
    };
    for (const char* trava : {"SELECT usp_TravaProdutos('{1}')", "SELECT FROM chpagb FOR NO KEY UPDATE"}) {
        aberta.emplace(escritorio);
        escritorio.ExecutaSQL(trava);
        vendeAPrazo(true);
        EXPECT_FALSE(aberta) << trava;
    }
    EXPECT_EQ(impressos.registros.size(), 2);

    caixaDaVez.insiste = [] { return false; };
    aberta.emplace(escritorio);
    escritorio.ExecutaSQL("SELECT FROM chpagb FOR NO KEY UPDATE");
    vendeAPrazo(true);
    EXPECT_THAT(
        caixaDaVez.mensagens,
        ElementsAre(Contem("O servidor está ocupado.\nOs boletos não foram emitidos: o cliente deve as parcelas")));
    // The third sale reached the server although its boleto was refused, hence three sales and two
    // boletos.
    EXPECT_THAT(linhas("SELECT (SELECT count(*) FROM venda), count(*) FROM recbo"), ElementsAre("3|2"));
}

TEST_F(ServidorOcupado, WhatTheCashierWaitsForIsExportedBeforeABacklog)
{
    const auto centrais = [&] { return linhas("SELECT codoff, cancelado IS NOT NULL FROM venda ORDER BY codigo"); };
    for (int venda = 1; venda <= 3; ++venda)
        vendeAVista();
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    cabo.atrasa(std::chrono::milliseconds(40));
    vendeAPrazo(true);
    EXPECT_EQ(impressos.registros.size(), 1);
    // Sale 4 is the one with a boleto to print. It overtakes sales 1 to 3, which are still on the
    // till.
    EXPECT_THAT(centrais(), ElementsAre("4|f"));

    caixa.ModoNFCe = true;
    RegistraTela<TelaMotivoDaNFCe>([](const auto&) { return std::optional<QString>("cliente desistiu"); });
    EXPECT_TRUE(SolicitaCancelamentoNFCe(pdv, 2));
    // Cancelling sale 2 brings that sale alone to the server; 1 and 3 go on waiting.
    EXPECT_THAT(centrais(), ElementsAre("4|f", "2|t"));
}

TEST_F(ServidorOcupado, ADavThatTheOfficeHoldsIsFinishedByTheExport)
{
    banco.ExecutaSQL("INSERT INTO davpre (codigo, codfil) VALUES (5, 1)");
    {
        const Transacao aberta(escritorio);
        // The row lock keeps the till from finishing the DAV during the sale, which has to go
        // through in silence. The later export then writes the sale's number into it.
        escritorio.ExecutaSQL("SELECT FROM davpre FOR UPDATE");
        venda.davPre = {5};
        vendeAVista();
    }
    EXPECT_THAT(caixaDaVez.mensagens, ElementsAre());
    ExportaMovimento(caixa, true);
    EXPECT_THAT(linhas("SELECT posicao, nvenda, ecfcoo FROM davpre"), ElementsAre("F|1|1"));
}

TEST_F(ServidorOcupado, AMessageWaitsForTheLocksToBeGivenUp)
{
    // The inner Protege must hold its message back, because the outer transaction still has the
    // product locked. Both messages appear once that has ended, in the order in which they arose,
    // and the outer call answers false.
    EXPECT_FALSE(Protege([&] {
        const Transacao externa(banco);
        est_TravaProdutos(banco, {1});
        Protege([&] {
            const Transacao interna(banco);
            AbortaComMsg("first");
        });
        EXPECT_THAT(caixaDaVez.mensagens, ElementsAre());
        throw Erro("second");
    }));
    EXPECT_THAT(caixaDaVez.mensagens, ElementsAre("first", "second"));
}

} // namespace
