/*
 * Puts internal stock movements through inclusion, saving, correction, import and reversal, and
 * compares the resulting balances, ledger rows, costs and invoice data. Movements are built in
 * memory, filled directly or by inclui(), and posted by GravaMovInterna(), whose number lets
 * salvo() read the stored document back. That rereading matters, since reversals work on the keys
 * of stored lines and a copy older than the stored document is refused. Races between workstations
 * are played by forked processes that queue behind a product lock held by the parent.
 */
#include "stock/Lancamento.h"
#include "core/Configuracao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "movements/interna/ImportacaoMovInterna.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "movements/interna/NotaMovInterna.h"
#include "movements/support/TesteComMovInterna.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "stock/Precos.h"
#include "stock/TelasDeEstoque.h"

#include <thread>

#include <sys/wait.h>
#include <unistd.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

class LancamentoMovInterna : public TesteComMovInterna {
protected:
    // One text per line, such as "4 CX x12 a 43,2": quantity, unit, factor and price as entered,
    // before conversion to base units.
    static QStringList itensDe(const MovInterna& movimento)
    {
        QStringList itens;
        for (const ItemMovInterna& item : movimento.itens)
            itens << QString("%1 %2 x%3 a %4")
                         .arg(CurrToStr(item.quant), item.un, CurrToStr(item.fator), CurrToStr(item.unitario));
        return itens;
    }

    /// Has two workstations, each a process of its own, start the work together; answers what each was told.
    QStringList emDuasEstacoes(int produto, const std::function<void(Banco&)>& trabalho)
    {
        // The parent holds the lock on the product while both children start, so they meet at the
        // same point. The product has to be one that the work itself locks; otherwise nobody
        // queues and the wait below runs to its limit.
        Transacao largada(banco);
        est_TravaProdutos(banco, {produto});
        QList<pid_t> estacoes;
        for (int estacao = 0; estacao < 2; ++estacao) {
            if (const pid_t filho = fork(); filho != 0) {
                estacoes << filho;
                continue;
            }
            // A PostgreSQL connection cannot be shared by two processes, so each child opens its
            // own and hands it to the work.
            Banco proprio(endereco);
            // The inherited connection, and its transaction, are the parent's.
            new (&banco) Banco;
            QString resposta = "ok";
            try {
                trabalho(proprio);
            } catch (const std::exception& falha) {
                // Prefers the first message shown to the operator and falls back on the text of
                // the exception when there was none.
                resposta = operador.mensagens.value(0, falha.what());
            }
            // The child has its own copy of memory, so its answer reaches the parent through a
            // file named after its index.
            GravaArquivo(pasta + QString::number(estacao), resposta.toUtf8());
            // Ends the child at once, without running destructors or the rest of the test run that
            // it inherited from the parent.
            _exit(0);
        }
        // Watches from a connection outside the open transaction, because within one transaction
        // PostgreSQL keeps showing the first snapshot of pg_stat_activity.
        Banco vigia(endereco);
        const Sql esperando =
            "SELECT count(*) FROM pg_stat_activity WHERE datname = current_database() AND wait_event_type = 'Lock'";
        // Waits until both children are blocked on a lock, for at most 2000 pauses of 10 ms, about
        // 20 seconds. Releasing earlier could let one finish before the other had begun.
        for (int vez = 0; vez < 2000 && vigia.escalar(esperando).inteiro() < 2; ++vez)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        largada.confirma();
        for (const pid_t estacao : estacoes)
            waitpid(estacao, nullptr, 0);
        // Ordered by child, not by who won the lock, so callers compare the answers without regard
        // to order.
        return {LeArquivo(pasta + "0"), LeArquivo(pasta + "1")};
    }

    /// What an inclusion is told that takes too much: the one product or size that is short, with what is asked in all.
    static auto falta(const QString& produto, int pedido, int saldo)
    {
        // Matched in two fragments, which leaves room for other text between the product's name
        // and the figures.
        return testing::AllOf(
            Contem("Quantidade solicitada está indisponível no estoque.\n" + produto),
            Contem(QString(": pedido %1, saldo na loja %2\nSe a mercadoria está aí, finalize a compra")
                       .arg(pedido)
                       .arg(saldo)));
    }
};

TEST_F(LancamentoMovInterna, APackageCountsItsFactorOnce)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    const struct {
        Atribuicoes tipo;
        QString tipoDoProduto;
        QString linha, lancado;
    } casos[] = {
        {{}, "00", "4 CX x12 a 43,2", "MI|8|-48|3.6|L|"},
        {{{"substitem", "1"}}, "00", "2 CX x12 a 43,2", "MI|8|-24|3.6|L|"},
        {{{"preco", "C"}}, "00", "4 CX x12 a 30", "MI|8|-48|2.5|L|"},
        {{{"preco", ""}, {"movto", "E"}}, "00", "4 CX x12 a 0", "MI|8|48|0|L|"},
        {{}, "04", "48 UN x1 a 3,6", "MI|8|-48|3.6|L|"},
    };
    for (const auto& caso : casos) {
        banco.ExecutaSQL("UPDATE estoque SET tipo = $1 WHERE codigo = 8", {caso.tipoDoProduto});
        MovInterna movimento = novo(caso.tipo);
        inclui(movimento, caixaDeGuarana, 2);
        inclui(movimento, caixaDeGuarana, 2);
        EXPECT_THAT(itensDe(movimento), ElementsAre(caso.linha));
        EXPECT_THAT(razao(GravaMovInterna(banco, movimento)), ElementsAre(caso.lancado));
    }
}

TEST_F(LancamentoMovInterna, AnExitMayNotTakeMoreThanTheBalanceInBaseUnits)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    // Leaves 5 of product 8 and 3 of product 1, so 2 boxes ask for 24 against 5.
    GravaMovInterna(banco, novo({}, {{.codigo = 8, .quant = 95}, {.codigo = 1, .quant = 97}}));
    MovInterna saida = novo({{"bloqsemest", "S"}, {"status", "P"}});
    EXPECT_THAT(falhaDe([&] { inclui(saida, caixaDeGuarana, 2); }), falta("GUARANA", 24, 5));
    inclui(saida, "1", 3);
    // The 3 already on the list count too, hence 6 asked against 3. The refused inclusion leaves
    // that line as it was.
    EXPECT_THAT(falhaDe([&] { inclui(saida, "1", 3); }), falta("CAFE", 6, 3));
    EXPECT_THAT(itensDe(saida), ElementsAre("3 UN x1 a 10"));

    // What it has posted, and a line being replaced, are its own to take again.
    saida = salvo(GravaMovInterna(banco, saida));
    // The shelf is now empty, but the 3 this movement posted are added back: 3 + 1 = 4 asked
    // against 3. With substItem on, the new quantity stands alone, so 2 pass and 4 do not.
    EXPECT_THAT(falhaDe([&] { inclui(saida, "1", 1); }), falta("CAFE", 4, 3));
    saida.tipo.substItem = true;
    inclui(saida, "1", 2);
    EXPECT_THAT(falhaDe([&] { inclui(saida, "1", 4); }), falta("CAFE", 4, 3));
}

TEST_F(LancamentoMovInterna, TheShopsOwnTablesHaveNoBalanceAndAreLentAllTheSame)
{
    // The exemption goes by product type, not by movement: product 2 passes with 500, while
    // product 1 in the same movement is still refused.
    banco.ExecutaSQL("UPDATE estoque SET tipo = '08' WHERE codigo = 2");
    MovInterna saida = novo({{"bloqsemest", "S"}});
    inclui(saida, "2", 500);
    EXPECT_THAT(falhaDe([&] { inclui(saida, "1", 500); }), falta("CAFE", 500, 100));
    EXPECT_THAT(itensDe(saida), ElementsAre(Contem("500 UN")));
}

TEST_F(LancamentoMovInterna, SizesAndLotsAreAskedInBaseUnitsAndEachKeepsItsOwnBalance)
{
    GravaConfig(
        {{"EstEmbalagemPorItem", "TRUE"}, {"Est_GradeCor", "TRUE"}, {"Grd_CodInicial", "9"}, {"EST_LOTE", "TRUE"}});
    banco.ExecutaSQL(
        "INSERT INTO estcod (codigo, ean, un, fator) VALUES (10, '17899900000100', 'FD', 6), (9, '17899900000109', 'BJ', 4)");
    RegistraTela<TelaGradeCorComposto>([](const auto& tela) {
        // One pack of factor 6 reaches the size screen as 6 units, to be shared out as 4 and 2.
        EXPECT_EQ(tela.quant, 6);
        return GradesDoItem{{{.grade = 1, .cor = 1, .quant = 4}, {.grade = 2, .cor = 1, .quant = 2}}};
    });
    QList<Currency> oferecido;
    RegistraTela<TelaInformaLote>([&](const auto& tela) {
        // Records the balance the lot screen offers before taking from it: 10 at first, then 6
        // once 4 have been saved.
        oferecido << tela.lotes.lotes.first().saldo;
        tela.lotes.lotes.first().quant = tela.lotes.quant();
        tela.lotes.finaliza();
        return true;
    });
    MovInterna saida = novo({{"bloqsemest", "1"}, {"status", "P"}});
    inclui(saida, "17899900000100", 1);
    // The size that is short is named with its own figures: 4 + 4 = 8 asked against 5, although
    // the product has other sizes in stock.
    EXPECT_THAT(falhaDe([&] { inclui(saida, "17899900000100", 1); }), falta("CAMISETA", 8, 5));
    inclui(saida, "17899900000109", 1);
    // Sizes are kept as single units, while the product with lots keeps its package, 1 BJ of 4.
    EXPECT_THAT(itensDe(saida), ElementsAre("4 UN x1 a 49,9", "2 UN x1 a 49,9", "1 BJ x4 a 14"));

    saida = salvo(GravaMovInterna(banco, saida));
    inclui(saida, "17899900000109", 1);
    EXPECT_THAT(oferecido, ElementsAre(10, 6));
    GravaMovInterna(banco, saida);
    // The lot gave 2 packages of 4, 10 - 8 = 2; the sizes gave 4 and 2 of their 5, leaving 1 and
    // 3.
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE lote = 1 OR (cor = 1 AND grade < 3) ORDER BY codprod, grade"),
                ElementsAre("2", "1", "3"));
    EXPECT_THAT(linhas("SELECT count(*) FROM razaloja_emb"), ElementsAre("1"));
}

TEST_F(LancamentoMovInterna, TheTypedQuantityReachesPriceBreaksAndIsConvertedOnce)
{
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    MovInterna saida = novo({}, {{.codigo = 12, .quant = 4, .precoAntes = 3}});
    const b_CheckCadEstoque agua{.codigo = 12, .venda = 3};
    // The 4 already in the movement join the 2 typed, and 6 reach the lower price. When the line
    // is to be replaced, the 2 count alone and the price stays at 3.
    EXPECT_EQ(PrecoPorQuantidade(banco, saida, agua, 2), 2.70_rs);
    saida.tipo.substItem = true;
    EXPECT_EQ(PrecoPorQuantidade(banco, saida, agua, 2), 3_rs);

    b_CheckCadEstoque farinha{.tipo = "01", .fatorC = 12};
    // The purchase factor turns 2 into 24 while the code read carries no factor of its own. Once
    // it does, the 2 stay packages, or the factor would be applied twice.
    EXPECT_EQ(QuantidadeConvertida(farinha, 2), 24);
    farinha.fatorEan = 12;
    EXPECT_EQ(QuantidadeConvertida(farinha, 2), 2) << "the package says how many it holds";
}

TEST_F(LancamentoMovInterna, AReplacedLineLeavesACountMadeSinceAsItWas)
{
    const QDateTime lancado = Agora().addSecs(-7200);
    MovInterna saida = salvo(GravaMovInterna(
        banco,
        novo({{"status", "P"}, {"substitem", "1"}},
             {{.codigo = 1, .quant = 5, .data = lancado}, {.codigo = 2, .quant = 5, .data = lancado}})));
    // The count comes an hour after the exit and corrects 95 to 97. Product 2 has no count, so its
    // 97 comes from the replaced quantity instead: 100 - 3.
    est_LancaEstoque(banco, {.codigo = 1, .movto = "BL", .data = lancado.addSecs(3600), .quant = 2});
    for (const QString produto : {"1", "2"})
        inclui(saida, produto, 3);
    // Saving a second time shows that the result does not drift when nothing has changed.
    for (int vez = 0; vez < 2; ++vez) {
        GravaMovInterna(banco, saida);
        EXPECT_EQ(saldo(1) + " " + saldo(2), "97|0 97|0") << "it was 3 that had left, as the count of 97 knew";
        saida = salvo(saida.numero);
    }
}

TEST_F(LancamentoMovInterna, APendingReceiptThatACountHadSeenLeavesItAsItWasAlsoWhenCorrectedAndReversed)
{
    const QDateTime enviada = Agora().addSecs(-7200);
    // A count without a difference, dated between the goods' arrival and the entry of their
    // receipt. The 100 it found already included them, so the late receipt adds nothing.
    est_LancaEstoque(banco, {.codigo = 1, .movto = "BL", .data = enviada.addSecs(3600)});
    MovInterna entrada = novo({{"movto", "E"}, {"status", "P"}}, {{.codigo = 1, .quant = 5}});
    entrada.ocorrido = enviada;
    entrada = salvo(GravaMovInterna(banco, entrada));
    // Both corrections also predate the count in effect, so neither the old quantity nor the new
    // one moves the balance.
    for (const int quant : {3, 4}) {
        entrada.itens.first().quant = quant;
        entrada = salvo(GravaMovInterna(banco, entrada));
        EXPECT_EQ(saldo(1), "100|0");
    }
    const qint64 chave = entrada.itens.first().chave;
    // Prepares the operator's answer beforehand, as the reversal asks about the count.
    operador.responde("já foi feito sem a mercadoria?", true);
    EstornaItemMovInterna(banco, entrada, chave, LancamentoJaCorrigido(banco, entrada.numero, chave));
    EXPECT_EQ(saldo(1), "100|0");
}

TEST_F(LancamentoMovInterna, ACountStandsForWhatIsInAReplacedKitAndForALineThatHasItsEqual)
{
    const QDateTime lancado = Agora().addSecs(-7200);
    MovInterna saida = salvo(GravaMovInterna(banco,
                                             novo({{"status", "P"}, {"substitem", "1"}},
                                                  {{.codigo = 13, .quant = 5, .data = lancado},
                                                   {.codigo = 2, .quant = 4, .data = lancado},
                                                   {.codigo = 2, .quant = 3, .data = lancado}})));
    // Counts the kit's components and product 2, but not the kit itself.
    for (const int contado : {1, 11, 2})
        est_LancaEstoque(banco, {.codigo = contado, .movto = "BL", .data = lancado.addSecs(3600)});
    saida.itens.first().quant = 3;
    GravaMovInterna(banco, saida);
    // The kit alone follows the correction, from 95 to 97. Its components stay at the counted 95
    // and 90, and product 2 at 93, since 4 and 3 had left in two lines.
    EXPECT_EQ(saldo(13) + " " + saldo(1) + " " + saldo(11) + " " + saldo(2), "97|0 95|0 90|0 93|0");
}

TEST_F(LancamentoMovInterna, TheInventoryOfItsDayHasAPendingKitsComponentsOnceHoweverOftenItIsSaved)
{
    const QDateTime lancado = Agora().addDays(-5);
    MovInterna saida = novo({{"status", "P"}}, {{.codigo = 13, .quant = 5, .data = lancado}});
    // Each save posts the pending kit afresh. If an earlier posting were still counted on that
    // past day, component 1 would show 90 or less instead of 95, and component 11, two to a kit,
    // 80 or less instead of 90.
    for (int vez = 0; vez < 3; ++vez)
        saida = salvo(GravaMovInterna(banco, saida));
    EXPECT_THAT(
        linhas({"SELECT codigo, qt FROM usp_Inventario($1, 1, 0, false) WHERE codigo IN (1, 11, 13) AND tipo = 'L'",
                {lancado.addDays(1)}}),
        ElementsAre("1|95", "11|90", "13|95"));
}

TEST_F(LancamentoMovInterna, FinishingAPendingOneAgainUndoesEveryRowAtItsOwnStore)
{
    abreSegundaLoja();
    MovInterna pendente =
        salvo(GravaMovInterna(banco, novo({{"status", "P"}}, {{.codigo = 1, .quant = 5}, {.codigo = 2, .quant = 7}})));
    // The correction is made from store 2, yet the old rows must be undone and the new ones posted
    // at store 1, where the movement belongs.
    mudaParaLoja(2);
    pendente.itens.removeLast();
    pendente.itens.first().quant = 3;
    pendente.obs = "REVISTO";
    pendente.resp = 2;
    GravaMovInterna(banco, pendente);

    // One row remains: the 5 became 3, and the removed line gave its 7 back.
    EXPECT_THAT(razao(1), ElementsAre("MI|1|-3|0|L|"));
    EXPECT_EQ(saldo(1) + " " + saldo(2), "97|0 100|0");
    EXPECT_THAT(linhas("SELECT posicao, obs, resp, codfil FROM movintc"), ElementsAre("P|REVISTO|2|1"));

    // Saving over a finished movement is refused, while reversing a line of it still works when
    // the document is read afresh.
    banco.ExecutaSQL("UPDATE movintc SET posicao = 'F'");
    EXPECT_THAT(falhaDe([&] { GravaMovInterna(banco, pendente); }), Contem("posição \"Finalizada\""));
    EstornaItemMovInterna(banco, salvo(1), salvo(1).itens.first().chave);
    EXPECT_EQ(saldo(1), "100|0");
    EXPECT_THAT(salvo(1).itens, IsEmpty());
}

TEST_F(LancamentoMovInterna, WhatAnotherPersonDidMeanwhileIsNeverOverwrittenNorReceivedTwice)
{
    const QString alterado = "Este documento foi alterado por ";
    const int numero =
        GravaMovInterna(banco, novo({{"status", "P"}}, {{.codigo = 1, .quant = 5}, {.codigo = 2, .quant = 7}}));
    // Two copies of the same stored state; the first to change the document makes the other one
    // stale.
    MovInterna maria = salvo(numero), jose = salvo(numero);
    EstornaItemMovInterna(banco, maria, maria.itens.first().chave);
    // Drops the reversed line from her copy too, so that it matches the stored document and her
    // own save goes through.
    maria.itens.removeFirst();
    jose.obs = "CORRIGIDO";
    EXPECT_THAT(falhaDe([&] { GravaMovInterna(banco, jose); }), Contem(alterado));
    GravaMovInterna(banco, maria);
    EXPECT_EQ(saldo(1) + " " + saldo(2), "100|0 93|0");

    abreSegundaLoja();
    const int remessa =
        GravaMovInterna(banco, novo({{"status", "T"}}, {{.codigo = 1, .quant = 5}, {.codigo = 2, .quant = 2}}));
    const MovInterna enviada = salvo(remessa);
    mudaParaLoja(2);
    MovInterna recebimento = novo({{"movto", "E"}});
    ImportarWeb(banco, recebimento, remessa);
    // The sender takes a line back after the receiver has imported it, so the receipt in hand no
    // longer matches the shipment and is refused.
    EstornaItemMovInterna(banco, enviada, enviada.itens.first().chave);
    EXPECT_THAT(falhaDe([&] { GravaMovInterna(banco, recebimento); }), Contem(alterado));
    EXPECT_EQ(AvisoDeEstorno(banco, enviada), "");

    // A new import picks up the shipment as it now stands, and the receipt is accepted. From then
    // on the sender is warned of it, and the sender's old copy can no longer reverse a line.
    ImportarWeb(banco, recebimento, remessa);
    const int recebido = GravaMovInterna(banco, recebimento);
    EXPECT_THAT(AvisoDeEstorno(banco, enviada),
                Contem("recebida pela Movimentação Interna nº " + QString::number(recebido)));
    EXPECT_THAT(falhaDe([&] { EstornaItemMovInterna(banco, enviada, enviada.itens.last().chave); }), Contem(alterado));
}

TEST_F(LancamentoMovInterna, TheBalanceIsCheckedAgainAsItIsPosted)
{
    MovInterna saida = novo({{"bloqsemest", "1"}, {"status", "P"}}, {{.codigo = 1, .quant = 80}});
    // Another sale takes 50 after the line was entered, so the 80 that fitted then exceed the 50
    // left at saving.
    est_LancaEstoque(banco, {.codigo = 1, .movto = "VE", .quant = -50});
    EXPECT_THAT(falhaDe([&] { GravaMovInterna(banco, saida); }), Contem("indisponível no estoque"));
    saida.itens.first().quant = 50;
    saida = salvo(GravaMovInterna(banco, saida));
    // The balance falls to -10, and even with its own 50 back the movement would find just 40.
    // Saving must still pass, because no quantity has grown.
    est_LancaEstoque(banco, {.codigo = 1, .movto = "VE", .quant = -10});
    saida.obs = "o que já saiu não precisa estar lá outra vez";
    EXPECT_NO_THROW(GravaMovInterna(banco, saida));
}

TEST_F(LancamentoMovInterna, OnlyAPriceBecomesTheCostOfTheMovementsStore)
{
    GravaConfig("CompraCustoPorFilial", "TRUE");
    abreSegundaLoja();
    // Product 2 comes without a price, which must not be written as a cost of zero.
    MovInterna entrada = novo({{"movto", "E"}, {"status", "P"}, {"alterarcusto", "1"}},
                              {{.codigo = 1, .quant = 1, .unitario = 3}, {.codigo = 2, .quant = 1}});
    const QString custoDoAzeite = banco.escalar("SELECT trim_scale(custo) FROM estoque WHERE codigo = 2").texto();
    entrada = salvo(GravaMovInterna(banco, entrada));
    EXPECT_EQ(banco.escalar("SELECT trim_scale(custo) FROM estoque WHERE codigo = 2").texto(), custoDoAzeite);
    // The new price is saved while working at store 2, but the cost goes to store 1, which owns
    // the movement.
    mudaParaLoja(2);
    entrada.itens.first().unitario = 4;
    GravaMovInterna(banco, entrada);
    EXPECT_THAT(linhas("SELECT codfil FROM estoque_aux WHERE codigo = 1 AND custo = 4"), ElementsAre("1"));
}

TEST_F(LancamentoMovInterna, ATransferMovesAKitAndLeavesItsComponents)
{
    GravaConfig("EST_ESTOQUEDEPOSITO", "TRUE");
    const int numero = GravaMovInterna(banco, novo({{"transf", "S"}, {"status", "P"}}, {{.codigo = 13, .quant = 4}}));
    // Saving again must not move the kit twice; the ledger still shows one pair of 4 out of the
    // store and 4 into the deposit.
    GravaMovInterna(banco, salvo(numero));
    EXPECT_THAT(razao(numero), ElementsAre("MI|13|-4|0|L|", "MI|13|4|0|D|TRANSF"));
    // The figure before the bar is the store's balance and the one after it the deposit's. The
    // components of the kit stay at 100.
    EXPECT_EQ(saldo(13) + " " + saldo(1), "96|4 100|0");

    EstornaItemMovInterna(banco, salvo(numero), salvo(numero).itens.first().chave);
    // Reversal keeps the original rows, marked XX, and adds rows of opposite sign, so the history
    // remains and the sum is zero.
    EXPECT_THAT(razao(numero),
                ElementsAre("XX|13|-4|0|L|MI-1", "XX|13|4|0|D|MI-1", "MIX|13|4|0|L|MI-1", "MIX|13|-4|0|D|MI-1"));
    EXPECT_EQ(saldo(13) + " " + saldo(1), "100|0 100|0");
}

TEST_F(LancamentoMovInterna, AKitGivesBackWhatItTookWhateverItIsMadeOfNow)
{
    const auto saldos = [this] { return saldo(13) + " " + saldo(1) + " " + saldo(11) + " " + saldo(2); };
    const int pendente =
        GravaMovInterna(banco, novo({{"status", "P"}}, {{.codigo = 13, .quant = 3}, {.codigo = 13, .quant = 1}}));
    // Four kits took 4 of product 1 and 8 of product 11, that is one and two per kit.
    EXPECT_EQ(saldos(), "96|0 96|0 92|0 100|0");
    // From here a kit holds 5 of product 1 and 2 of product 2, and none of product 11.
    banco.executaRoteiro("UPDATE itp SET quant = 5 WHERE codigo = 13 AND codprod = 1;"
                         "UPDATE itp SET codprod = 2 WHERE codigo = 13 AND codprod = 11");
    EstornaItemMovInterna(banco, salvo(pendente), salvo(pendente).itens.first().chave);
    // Undoing the line of 3 gives back 3 and 6 by the old composition: 96 + 3 = 99 and 92 + 6 =
    // 98.
    EXPECT_EQ(saldos(), "99|0 99|0 98|0 100|0");
    GravaMovInterna(banco, salvo(pendente));
    // Saving again undoes the remaining kit by the old composition and posts it by the new: 100 -
    // 5 = 95, product 11 back at 100, and 100 - 2 = 98.
    EXPECT_EQ(saldos(), "99|0 95|0 100|0 98|0");
    EstornaItemMovInterna(banco, salvo(pendente), salvo(pendente).itens.first().chave);
    EXPECT_EQ(saldos(), "100|0 100|0 100|0 100|0");
}

TEST_F(LancamentoMovInterna, AReversedLineGivesBackTheCostThatItReplaced)
{
    // The table name is asked for at each call, because it follows the setting that the loop below
    // switches.
    const auto custo = [this](int produto) {
        return banco
            .escalar(Sql("SELECT trim_scale(custo) FROM") + SqlTabelaEstoqueFilial()
                     + Sql("e WHERE codigo = $1", {produto}))
            .texto();
    };
    const QString doCafe = custo(1), doAzeite = custo(2);
    for (const char* porFilial : {"FALSE", "TRUE"}) {
        GravaConfig("CompraCustoPorFilial", porFilial);
        // A false previous cost. Product 2 comes in at the cost it already has, so restoring from
        // this column would wrongly yield 1.11.
        banco.ExecutaSQL("UPDATE estoque SET custoant = 1.11 WHERE codigo IN (1, 2)");
        MovInterna entrada = novo({{"movto", "E"}, {"status", "P"}, {"alterarcusto", "1"}},
                                  {{.codigo = 1, .quant = 1, .unitario = 3},
                                   {.codigo = 2, .quant = 1, .unitario = Currency::deTexto(doAzeite).value()}});
        entrada = salvo(GravaMovInterna(banco, entrada));
        // A repeated save at the same price must not make 3 the cost to go back to; neither must
        // the later change to 4.
        entrada = salvo(GravaMovInterna(banco, entrada));
        EXPECT_EQ(custo(1), "3");
        entrada.itens.first().unitario = 4;
        entrada = salvo(GravaMovInterna(banco, entrada));
        EXPECT_EQ(custo(1), "4");
        // The document is read again for each reversal, since the one before has changed it; the
        // keys still come from the earlier copy.
        for (int linha = 0; linha < 2; ++linha)
            EstornaItemMovInterna(banco, salvo(entrada.numero), entrada.itens[linha].chave);
        EXPECT_EQ(custo(1) + " " + custo(2), doCafe + " " + doAzeite) << porFilial;
    }

    const MovInterna entrada = salvo(GravaMovInterna(
        banco, novo({{"movto", "E"}, {"alterarcusto", "1"}}, {{.codigo = 1, .quant = 1, .unitario = 3}})));
    // The cost is no longer the 3 this movement set, so its reversal leaves the 5 alone.
    est_AtualizaCusto(banco, 1, 5);
    EstornaItemMovInterna(banco, entrada, entrada.itens.first().chave);
    EXPECT_EQ(custo(1), "5") << "a purchase has come since";
}

TEST_F(LancamentoMovInterna, ALineKeepsItsCounterPostingWithOtherRowsBetween)
{
    GravaConfig({{"EST_ESTOQUEDEPOSITO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}});
    banco.executaRoteiro("INSERT INTO estloc VALUES (3, 'CAMARA', 1), (120, 'GALPAO', 1);"
                         "ALTER TABLE razaloja ALTER chavepri SET INCREMENT BY 5");
    const int numero = GravaMovInterna(
        banco,
        novo({{"transf", "1"}, {"status", "P"}},
             {{.codigo = 1, .quant = 4, .destino = 120}, {.codigo = 1, .quant = 1, .local = 120, .destino = 3}}));
    GravaMovInterna(banco, salvo(numero));
    const MovInterna lido = salvo(numero);
    ASSERT_EQ(lido.itens.size(), 2);
    EXPECT_EQ(std::tuple(lido.itens[0].destino, lido.itens[1].local, lido.itens[1].destino), std::tuple(120, 120, 3));

    EstornaItemMovInterna(banco, lido, lido.itens[1].chave);
    // Without the second line, all 4 are back at point 120 and point 3 holds none.
    EXPECT_THAT(linhas("SELECT codloc, quantd FROM estlocqt ORDER BY 1"), ElementsAre("3|0", "120|4"));

    // With neither point given, origin and destination are equal, which a transfer refuses.
    const MovInterna semPontos = novo({{"transf", "1"}}, {{.codigo = 1, .quant = 4}});
    EXPECT_THAT(falhaDe([&] { GravaMovInterna(banco, semPontos); }), Contem("não pode ser igual a Ponto de Estoque"));
}

TEST_F(LancamentoMovInterna, ABoxReopensAtThePriceItWasEnteredAt)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    const int numero =
        GravaMovInterna(banco,
                        novo({{"preco", "V"}},
                             {{.codigo = 8, .ean = caixaDeGuarana, .quant = 100, .unitario = 10, .fator = 12},
                              {.codigo = 1, .ean = caixaDeGuarana, .quant = 1, .unitario = 19.99_rs, .fator = 7},
                              {.codigo = 2, .quant = 1, .unitario = 1.2345_rs}}));
    QStringList precos;
    for (const ItemMovInterna& item : salvo(numero).itens)
        precos << CurrToStr(item.unitario);
    EXPECT_THAT(precos, ElementsAre("10", "19,99", "1,2345"));
}

TEST_F(LancamentoMovInterna, ACostIsThatOfOneUnitAndIsLoggedOnceWhenItChanges)
{
    // Empties the log, so the rows read below come from this movement alone.
    banco.ExecutaSQL("DELETE FROM logcad");
    GravaMovInterna(
        banco,
        novo({{"movto", "E"}, {"alterarcusto", "1"}},
             {{.codigo = 8, .quant = 1, .unitario = 36, .fator = 12}, {.codigo = 1, .quant = 1, .unitario = 6.25_rs}}));
    // The box of 12 at 36 makes a unit cost of 3. Product 1, entered at 6,25, leaves no row in the
    // log.
    EXPECT_THAT(linhas("SELECT custoant, custo FROM estoque WHERE codigo = 8"), ElementsAre("2.5|3"));
    EXPECT_THAT(linhas("SELECT pk, vant, vatu FROM logcad"), ElementsAre("8|2,50|3,00"));
}

TEST_F(LancamentoMovInterna, ATypeThatCannotBeFinishedLeavesNothing)
{
    banco.ExecutaSQL("INSERT INTO movintu (codigo, coduser, inserir) VALUES (3, 2, '0'), (5, 2, '0')");
    const std::pair<Atribuicoes, QString> casos[] = {
        {{{"transf", "X"}}, "Conteúdo inválido"}, {{{"movto", "T"}}, "Tipo de movimento não identificado"},
        {{{"userchk", "1"}}, "Acesso restrito"},  {{{"userchk", "1"}, {"status", ""}}, "posição inicial"},
        {{{"status", ""}}, "posição inicial"},
    };
    for (const auto& [tipo, recusa] : casos) {
        const MovInterna movimento = novo(tipo, {{.codigo = 1, .quant = 1}});
        // Checking and saving share one call, so a refusal by either satisfies the test.
        EXPECT_THAT(falhaDe([&] {
                        ConfereTipoMovInterna(banco, movimento.tipo);
                        GravaMovInterna(banco, movimento);
                    }),
                    Contem(recusa));
    }
    // Looks at both tables after all the cases, so a header or temporary row left by one of them
    // would show.
    EXPECT_THAT(linhas("SELECT codigo FROM movintc UNION SELECT codigo FROM movint_tmp"), IsEmpty());
}

TEST_F(LancamentoMovInterna, OfTwoWorkstationsReceivingOneShipmentTheSecondIsRefused)
{
    abreSegundaLoja();
    const int remessa = GravaMovInterna(banco, novo({{"status", "T"}}, {{.codigo = 2, .quant = 10}}));
    mudaParaLoja(2);
    MovInterna entrada = novo({{"movto", "E"}});
    // Imported before the fork, so both workstations hold the same receipt, valid when they begin.
    ImportarWeb(banco, entrada, remessa);

    EXPECT_THAT(emDuasEstacoes(2, [&](Banco& estacao) { GravaMovInterna(estacao, entrada); }),
                UnorderedElementsAre("ok", Contem("origem nº 1 já se encontra em posição \"Finalizada\"")));
    EXPECT_EQ(saldo(2, 1) + " " + saldo(2, 2), "90|0 10|0");
    // The shipment and its single receipt point at each other; a second receipt would add a third
    // row.
    EXPECT_THAT(linhas("SELECT codigo, posicao, codorigem FROM movintc ORDER BY 1"), ElementsAre("1|F|2", "2|F|1"));
}

TEST_F(LancamentoMovInterna, TwoWorkstationsReversingOneLineGiveItBackOnce)
{
    const MovInterna saida =
        salvo(GravaMovInterna(banco, novo({}, {{.codigo = 2, .quant = 3}, {.codigo = 2, .quant = 1}})));
    EXPECT_THAT(
        emDuasEstacoes(2, [&](Banco& estacao) { EstornaItemMovInterna(estacao, saida, saida.itens.first().chave); }),
        UnorderedElementsAre("ok", Contem("foi alterado por")));
    // Of the 4 that left, the reversed line returns 3: 96 + 3 = 99, where a double reversal would
    // give 102.
    EXPECT_EQ(saldo(2), "99|0");
}

TEST_F(LancamentoMovInterna, TheInvoiceTakesItsTaxesFromTheTypeAndTheIssuersState)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    abreSegundaLoja();
    QStringList faturados;
    RegistraTela<TelaNotaFiscal>([&](const auto& tela) {
        // Starts over at each invoice, so the list holds the items of the latest one alone.
        faturados.clear();
        for (const tNfeItens& item : tela.geracao.itens)
            faturados << QString("%1 %2 %3 %4% a %5 por %6 UN")
                             .arg(item.codigo)
                             .arg(item.cfop)
                             .arg(item.cst, CurrToStr(item.aliqIcms), CurrToStr(item.unitario), CurrToStr(item.fator));
        return 0;
    });
    MovInterna saida = novo({{"cfoptribe", 5949},
                             {"cfopste", 5405},
                             {"cfoptribi", 6949},
                             {"cfopsti", 6404},
                             {"cst1", "000"},
                             {"cst2", "060"},
                             {"cst4", "041"},
                             {"flagaliqicms", "1"},
                             {"aliqicms", 7}},
                            {{.codigo = 4, .quant = 1, .unitario = 10},
                             {.codigo = 3, .ean = caixaDeGuarana, .quant = 1, .unitario = 30, .fator = 12},
                             {.codigo = 4, .quant = 3, .unitario = 14}});
    saida.resp = 5;
    const int numero = GravaMovInterna(banco, saida);
    GeraNotaMovInterna(banco, numero);
    // The two lines of product 4 are merged at their average price: (1 x 10 + 3 x 14) / 4 = 13.
    // The CFOPs begin with 6, as for an operation between states.
    EXPECT_THAT(faturados, ElementsAre("3 6404 060 0% a 30 por 12 UN", "4 6949 000 7% a 13 por 1 UN"));
    // Having store 2 issue the customer's invoices changes the CFOPs to those beginning with 5,
    // for an operation within the state.
    banco.ExecutaSQL("UPDATE cliente SET codfilnf = 2 WHERE codigo = 5");
    GeraNotaMovInterna(banco, numero);
    EXPECT_THAT(faturados, ElementsAre(Contem("5405"), Contem("5949")));

    const std::pair<const char*, QString> defeitos[] = {
        {"UPDATE movint SET piscof = 999", "PIS/COFINS"},
        {"UPDATE movint SET cfopste = 0", "CFOP para geração"},
        {"UPDATE movint SET cst3 = '40'", "CST/CSOSN"},
        {"UPDATE movintc SET resp = 0", "UF (Estado)"},
    };
    // Defects pile up, since none is undone. Each row therefore also relies on its own refusal
    // being reported while the earlier defects are still there, and reordering the table can break
    // it.
    for (const auto& [defeito, recusa] : defeitos) {
        banco.ExecutaSQL(defeito);
        EXPECT_THAT(falhaDe([&] { GeraNotaMovInterna(banco, numero); }), Contem(recusa));
    }
}

} // namespace
