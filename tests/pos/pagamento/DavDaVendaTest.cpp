/*
 * Drives a whole sale made from one sales document, DAV 5, through the till, and checks what is
 * left on the server. A usual test picks the document up with importa, closes it with paga, sends
 * it with ExportaMovimento, then reads the document's state through dav or its delivery through
 * entrega. The tests vary what happens between those steps: edits by others, a second till, lost
 * connections, restarts, cancellations and returns. Export has to come before any check of nvenda,
 * since that column stays empty until the sale reaches the server.
 */
#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/DavPreVenda.h"
#include "pos/itens/Restauracao.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/support/TesteComPagamento.h"
#include "sales/Cancelamento.h"
#include "sales/Carga.h"
#include "sales/Devolucao.h"
#include "sales/dav/Entrega.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

using testing::ElementsAre;

/// DAV 5: ten coffees and two olive oils, issued.
class DavDaVenda : public TesteComPagamento {
protected:
    DavDaVenda()
    {
        // The total agrees with the lines: 10 x 10 + 2 x 20 = 140. The expected payment rows of
        // "DN 140,00" rest on it, so a change of quantity or price here has to be carried into
        // them.
        banco.executaRoteiro(R"(
            INSERT INTO davpre (codigo, codoff, davop, resp, reptante, codfil, posicao, total)
            VALUES (5, 5, 2, 1, 10, 1, 'E', 140);
            INSERT INTO davpre_i (codigo, seq, codprod, quant, unitario) VALUES (5, 1, 1, 10, 10), (5, 2, 2, 2, 20))");
    }

    void importa()
    {
        // The handler is set first because the selection form opens inside ImportaDavPreVenda,
        // which would otherwise find nobody to type the document's number.
        tela::aoAbrir<TFormPreVendaSelect>([](auto&) { tela::digita("5\n"); });
        ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    }

    int paga()
    {
        // Taken before the sale is closed, so that callers can still look up or cancel this sale
        // by its till number once the next one begins.
        const int numero = venda.numero;
        venda.condicao = CondicaoPagto::AVista;
        IniciaPagamento(pdv);
        pago.ValorDN = venda.total;
        fecha();
        return numero;
    }

    /// Everything is to be delivered: six coffees have been, and the rest waits in two trips.
    void entregaEmParte()
    {
        tEntrega entrega = EntregaDoDav(banco, 5);
        entrega.entregaTodos(true);
        GravaEntrega(banco, entrega);
        banco.executaRoteiro(R"(
            INSERT INTO at_rneio (codigo) VALUES (1), (2);
            INSERT INTO at_rneioi (codigo, pedido, tipo) VALUES (1, 1, 'E'), (2, 1, 'E');
            INSERT INTO entrega_p (codigo, seq, qt, posicao, romaneio)
            VALUES (1, 1, 6, 'F', 1), (1, 1, 4, 'A', 2), (1, 2, 2, 'A', 2);
            SELECT 1)");
        ve_AtuPosicaoEntrega(banco, 1);
    }

    /// Its position, each line's quantity to deliver, its trips, and how many manifests have it.
    QString entrega()
    {
        // "A 10+2 FAA2" reads as a delivery in position A, ten and two to deliver, one trip in F
        // and two in A, and two manifest rows. Trips are ordered by id, so the letters follow the
        // order in which entregaEmParte inserted them.
        return central(R"(
            SELECT posicao || ' ' || (SELECT string_agg(qtentregar::int::text, '+' ORDER BY seq) FROM entrega_i)
                   || ' ' || (SELECT string_agg(posicao, '' ORDER BY id) FROM entrega_p)
                   || (SELECT count(*) FROM at_rneioi) FROM entrega)");
    }

    // A document without a sale shows 0: "F0" is one closed but not yet tied to a sale on the
    // server, "F2" one tied to sale 2.
    QString dav() { return central("SELECT posicao || coalesce(nvenda, 0) FROM davpre"); }
};

TEST_F(DavDaVenda, OneOnTermsDoesNotTellTheCashierThatCashWasAgreed)
{
    // The two columns disagree on purpose: pagtodn alone would speak for cash, and condicao 'P'
    // has to outweigh it.
    banco.ExecutaSQL("UPDATE davpre SET pagtodn = '1', condicao = 'P'");
    importa();
    EXPECT_FALSE(*EspeciesDoDav(pdv).de(Especie::dinheiro));
}

TEST_F(DavDaVenda, F8TakesCashForOneAgreedOnTermsOnlyIfToldTo)
{
    importa();
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_Escape); });
    FinalizaEmDinheiro(pdv);

    ReiniciaPDV(pdv);
    // Changed before the document is picked up again, because the sale carries the terms it had at
    // that moment.
    banco.ExecutaSQL("UPDATE davpre SET condicao = 'P'");
    importa();
    // The second round restores the sale after a restart, which shows that the agreed terms are
    // kept with the pending sale and not just in memory.
    for (const bool religado : {false, true}) {
        if (religado) {
            ReiniciaPDV(pdv);
            operador.responde("Deseja restaurar", true);
            OfereceRestauracao(pdv);
        }
        // Stands in for the operator within this round, answering with Enter alone. The question
        // about terms must then lead to the plan form, not to the cash form. The usual operator is
        // back once the block ends.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::aoAbrir<TFormPlanoVenda>([](auto&) { tela::tecla(Qt::Key_Escape); });
        FinalizaEmDinheiro(pdv);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("combinada a prazo"))) << "after a power cut: " << religado;
    }
    operador.responde("combinada a prazo", true);
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
    operador.responde("Confirma emissão do comprovante?", false);
    FinalizaEmDinheiro(pdv);
    EXPECT_THAT(linhasDe(base.venda.ultima()->codigo), ElementsAre("DN 140,00"));
}

TEST_F(DavDaVenda, EnterSendsToTheKitchenOnlyWhatTheTillAddedToATablesOrder)
{
    GravaConfig("BarRestCompCozinha", "TRUE");
    configuraPDV("ECF_SPOOL2", "cozinha.prn");
    for (const int sobremesas : {0, 1}) {
        // The round before sold the document, so it is opened again by hand for the next one.
        banco.ExecutaSQL("UPDATE davpre SET posicao = 'E', vndcodoff = NULL");
        ASSERT_TRUE(CarregaDavPreNaTela(pdv, vnd_CarregaDavPre(banco, 5)));
        if (sobremesas > 0)
            vende({"3"});
        // Removed after the dessert was added and just before closing, so that a file found
        // afterwards can come from the closing alone.
        deleteFile2(pasta + "cozinha.prn");
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        venda.condicao = CondicaoPagto::AVista;
        IniciaPagamento(pdv);
        pago.ValorDN = venda.total;
        FinalizaVendaPDV(pdv);
        EXPECT_EQ(QFile::exists(pasta + "cozinha.prn"), sobremesas > 0);
    }
}

TEST_F(DavDaVenda, OneThatIsNoLongerWhatWasPickedUpIsRefusedBeforeThePayment)
{
    const struct {
        const char* mudanca;
        const char* recusa;
    } casos[] = {{"UPDATE davpre SET posicao = 'F', vndcodfil = 1, vndncaixa = 2, vndcodoff = 1", "em outra venda"},
                 {"UPDATE davpre SET posicao = 'C'", "cancelado"},
                 {"UPDATE davpre SET resp = 2", "alterado"},
                 {"UPDATE davpre_i SET quant = 11 WHERE seq = 1", "alterado"},
                 {"UPDATE davpre SET obs = 'CORRIGIDA', posicao = 'A'", nullptr}};
    importa();
    // Each change is made after the pick-up, as someone else would make it. The last one alters
    // just the note and a position still open to sale, so payment must start.
    for (const auto& [mudanca, recusa] : casos) {
        banco.ExecutaSQL(mudanca);
        if (recusa)
            EXPECT_THAT(falhaDe([&] { IniciaPagamento(pdv); }), Contem(recusa));
        else
            EXPECT_NO_THROW(IniciaPagamento(pdv));
        // Puts back what was picked up, so each case is judged by its own change. The till and
        // branch of the first case stay in the row; without vndcodoff they don't count as another
        // sale.
        banco.executaRoteiro(
            "UPDATE davpre SET posicao = 'E', resp = 1, vndcodoff = NULL; UPDATE davpre_i SET quant = 10 "
            "WHERE seq = 1");
    }

    // The way out for the cashier: take the old lines off and pick the document up again. The sale
    // then has the new quantity, 11 x 10 + 2 x 20 = 150.
    banco.ExecutaSQL("UPDATE davpre_i SET quant = 11 WHERE seq = 1");
    CancelaItem(pdv, 1);
    CancelaItem(pdv, 2);
    importa();
    EXPECT_EQ(venda.subtotal, 150_rs);
    paga();
    EXPECT_EQ(dav(), "F0");
}

TEST_F(DavDaVenda, OneChangedOrReplacedDuringThePaymentIsSoldAsItWasAndTheCashierIsTold)
{
    // The first change adds 5 x 12.90 = 64.50, hence the 204,50 in the message. The null case is a
    // change that touches neither lines nor total, and the cashier is told nothing.
    const struct {
        const char* mudanca;
        const char* aviso;
    } casos[] = {{"INSERT INTO davpre_i (codigo, seq, codprod, quant, unitario) VALUES (5, 3, 3, 5, 12.9);"
                  "UPDATE davpre SET total = 204.5",
                  "O documento nº 5 foi alterado durante o pagamento, e soma agora R$ 204,50. "
                  "Venda à parte só o que foi acrescentado. O que saiu dele volta em Venda, Devolução."},
                 {"UPDATE davpre SET posicao = 'L'",
                  "O documento nº 5 foi substituído durante o pagamento. O novo ainda tem o que já foi pago."},
                 {"UPDATE davpre SET obs = 'CORRIGIDA'", nullptr}};
    for (const auto& [mudanca, aviso] : casos) {
        ASSERT_TRUE(CarregaDavPreNaTela(pdv, vnd_CarregaDavPre(banco, 5)));
        const int numero = venda.numero;
        venda.condicao = CondicaoPagto::AVista;
        IniciaPagamento(pdv);
        // Falls after IniciaPagamento, whose check would have refused it, and before the closing,
        // where the customer is already paying and the sale goes through at 140.
        banco.executaRoteiro(mudanca);
        pago.ValorDN = venda.total;
        // Messages pile up over the cases, so just those said during this closing are compared.
        const qsizetype ditas = operador.mensagens.size();
        fecha();
        EXPECT_EQ(operador.mensagens.mid(ditas), aviso ? QStringList(aviso) : QStringList());
        EXPECT_EQ(dav(), "F0");
        EXPECT_THAT(linhasDe(numero), ElementsAre("DN 140,00"));
        banco.executaRoteiro("UPDATE davpre SET posicao = 'E', total = 140, vndcodoff = NULL;"
                             "DELETE FROM davpre_i WHERE seq = 3");
    }
}

TEST_F(DavDaVenda, SoldAtTwoTillsItStaysWithTheFirstWhichTheSecondCannotReopen)
{
    importa();
    DefineStatusConexao(Conexao::OffLine);
    const int numero = paga();
    Banco outroCaixa(banco.endereco());
    // The second till closes the document on the server while the first one's sale is still
    // waiting off line, so at export the document already has an owner.
    FinalizaDavs(outroCaixa, {5}, {.codfil = 1, .ncaixa = 2, .numero = numero, .coo = numero}, 0);
    DefineStatusConexao(Conexao::OnLine);
    ExportaMovimento(caixa, true);
    // The sale that arrives late is kept but marked, and the document stays with till 2.
    EXPECT_THAT(linhas("SELECT davvendido FROM venda"), ElementsAre("1"));

    // One given up at the other till before, and exported only now.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codfil) VALUES (99, 1);
        WITH linha AS (INSERT INTO razaloja (codigo, codfil, movto, processo) VALUES (1, 1, 'VE', '99') RETURNING chavepri)
        INSERT INTO razaloja_dav SELECT chavepri, 5 FROM linha)");
    CancelaVenda(banco, 99, 1, {});
    EXPECT_THAT(linhas("SELECT posicao, vndncaixa, nvenda FROM davpre"), ElementsAre("F|2|"));

    // Cancelling the marked sale must not open the document again either, since it belongs to till
    // 2.
    ASSERT_TRUE(CancelaVendaOffLine(pdv, numero, "engano"));
    ExportaMovimento(caixa, true);
    EXPECT_THAT(linhas("SELECT posicao, vndncaixa, nvenda FROM davpre"), ElementsAre("F|2|"));
}

TEST_F(DavDaVenda, OneWhoseSaleTheOfficeCancelledBelongsToTheSaleOfItThatArrivesLater)
{
    importa();
    DefineStatusConexao(Conexao::OffLine);
    paga();
    DefineStatusConexao(Conexao::OnLine);
    ASSERT_TRUE(banco.reconecta());
    // The document is still tied to sale 900, which is cancelled, so the sale now exported may
    // take it over and isn't marked as sold twice.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, cancelado) VALUES (900, localtimestamp);
        UPDATE davpre SET posicao = 'F', nvenda = 900, vndcodfil = 1, vndncaixa = 2, vndcodoff = 1)");
    ExportaMovimento(caixa, true);
    EXPECT_THAT(linhas("SELECT d.posicao, v.davvendido FROM davpre d JOIN venda v ON v.codigo = d.nvenda "
                       "WHERE v.cancelado IS NULL"),
                ElementsAre("F|0"));
}

TEST_F(DavDaVenda, SoldTwiceItStaysWithTheSaleThatIsNotCancelled)
{
    for (const bool noEscritorio : {false, true}) {
        // Both rounds start from an open document without owner, whatever the round before left.
        banco.executaRoteiro("UPDATE davpre SET posicao = 'V', nvenda = NULL, vndcodoff = NULL; SELECT 1");
        importa();
        DefineStatusConexao(Conexao::OffLine);
        paga();
        DefineStatusConexao(Conexao::OnLine);
        ASSERT_TRUE(banco.reconecta());
        // The server hasn't heard of the sale made off line, so the same document can be loaded
        // and sold a second time.
        ASSERT_TRUE(CarregaDavPreNaTela(pdv, vnd_CarregaDavPre(banco, 5)));
        const int numero = paga();
        ExportaMovimento(caixa, true);
        // Both sales leave in the same export and get consecutive codes, so the first of them is
        // segunda - 1.
        const int segunda = banco.escalar("SELECT nvenda FROM davpre").inteiro();
        if (noEscritorio)
            CancelaVenda(banco, segunda, 1, {});
        else
            ASSERT_TRUE(CancelaVendaOffLine(pdv, numero, "engano"));
        ExportaMovimento(caixa, true);
        // With the second sale cancelled, at the till or in the office, the document passes to the
        // first, whose mark is cleared as well.
        EXPECT_EQ(dav(), QString("F%1").arg(segunda - 1));
        EXPECT_THAT(linhas({"SELECT davvendido FROM venda WHERE codigo = $1", {segunda - 1}}), ElementsAre("0"));
    }
}

TEST_F(DavDaVenda, OnePickedUpByMistakeStaysOpenAndOnePaidWronglyIsPickedUpAgain)
{
    importa();
    // With both of its lines taken off, nothing of the document is in the sale, which goes on with
    // another product and must leave the document at "E0".
    CancelaItem(pdv, 1);
    CancelaItem(pdv, 2);
    vende({"3"});
    paga();
    ExportaMovimento(caixa, true);
    EXPECT_EQ(dav(), "E0");

    importa();
    const int numero = paga();
    ExportaMovimento(caixa, true);
    EXPECT_EQ(dav(), "F2");
    ASSERT_TRUE(CancelaVendaOffLine(pdv, numero, "cartao errado"));
    // The document is open again as soon as the till cancels, without another export; the next
    // sale can pick it up at once.
    EXPECT_EQ(dav(), "E0");
    importa();
    paga();
    ExportaMovimento(caixa, true);
    EXPECT_EQ(dav(), "F3");
    // Sales 1 and 3 are the ones left, and neither counts as a second sale of the document.
    EXPECT_THAT(linhas("SELECT davvendido FROM venda WHERE cancelado IS NULL"), ElementsAre("0", "0"));
}

TEST_F(DavDaVenda, ItsRepresentativeVehicleAndSupervisorReachTheSaleEvenAfterAPowerCutAndWhoeverPays)
{
    configura("Servico", "TRUE");
    configura("ServCtrl", "1");
    banco.ExecutaSQL("INSERT INTO itemse (codigo, pessoa, modelo, placa) VALUES (7, 2, 'GOL', 'ABC1D23')");
    banco.ExecutaSQL("UPDATE davpre SET itemse = 7, codsup = 9");
    importa();
    // Plays the power cut: the sale in memory is dropped and has to come back from what the till
    // had stored.
    caixa.limpaVenda();
    operador.responde("Deseja restaurar", true);
    OfereceRestauracao(pdv);
    CancelaItem(pdv, 2);
    tela::aoAbrir<TFormPlanoVenda>([](auto&) {
        EXPECT_EQ(tela::texto("edtItemSe"), "GOL ABC1D23");
        // Changing who pays must not clear the vehicle, though it is registered to person 2.
        tela::preenche("edtCliente", "999999");
        EXPECT_EQ(tela::texto("edtItemSe"), "GOL ABC1D23");
        tela::tecla(Qt::Key_F7);
    });
    ASSERT_TRUE(TFormPlanoVenda(pdv).exibe());
    paga();
    ExportaMovimento(caixa, true);
    EXPECT_THAT(linhas("SELECT reptante, itemse, resp, codsup FROM at_pedido JOIN venda USING (codigo) "
                       "ORDER BY codigo DESC LIMIT 1"),
                ElementsAre("10|7|999999|9"));
    // The supervisor of the document, 9, must not pass for one who released the line's
    // cancellation.
    EXPECT_THAT(linhas("SELECT codsup FROM prodcave ORDER BY nvenda DESC LIMIT 1"), ElementsAre("0"))
        << "nobody released the cancellation";
}

TEST_F(DavDaVenda, ItsDeliveryHoldsWhatTheSaleStillHas)
{
    entregaEmParte();
    EXPECT_EQ(entrega(), "A 10+2 FAA2");
    importa();
    // Sets the olive oils' trip to C and their quantity to 0. Manifest 2 stays, as it still
    // carries the trip of four coffees.
    CancelaItem(pdv, 2);
    const int numero = paga();
    ExportaMovimento(caixa, true);
    EXPECT_EQ(entrega(), "A 10+0 FAC2") << "the till took the olive oils off";

    const int vendida = banco.escalar("SELECT nvenda FROM davpre").inteiro();
    const auto devolve = [&](Currency quant) {
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, vendida);
        RegistraItemDevolucao(devolucao, {.codProd = 1, .quant = quant});
        return FinalizaDevolucao(banco, devolucao, {.dinheiro = TotalItensDevolucao(devolucao)});
    };
    // Ten less three leaves seven, of which six are delivered. Just one is still to go, so the
    // trip of four is cancelled and, with nothing left on it, manifest 2 drops out of the count.
    const int devolucao = devolve(3);
    EXPECT_EQ(entrega(), "B 7+0 FCC1") << "a trip of four is too much for the one left";
    // Undoing the return brings the trip back but not its manifest: the count stays at 1 from here
    // on.
    CancelaDevolucao(banco, devolucao);
    EXPECT_EQ(entrega(), "A 10+0 FAC1");
    const int tudo = devolve(10);
    EXPECT_EQ(entrega(), "C 0+0 FCC1");
    CancelaDevolucao(banco, tudo);

    ASSERT_TRUE(CancelaVendaOffLine(pdv, numero, "cartao errado"));
    ExportaMovimento(caixa, true);
    // The till's cancellation reopens the document, and its delivery returns to all that was
    // ordered, olive oils included. The six already delivered stay in F, and the operator is told
    // of them.
    EXPECT_EQ(dav() + ' ' + entrega(), "E0 A 10+2 FAA1");
    EXPECT_TRUE(operador.viu("Já foram entregues ao cliente:\n   6"));
}

TEST_F(DavDaVenda, ASaleLeftPendingByAnEarlierVersionKeepsItsDelivery)
{
    entregaEmParte();
    importa();
    // Leaves the sale tied to its document but its lines to none. The missing link mustn't be read
    // as lines taken off, which would turn 10+2 into 0+0.
    base.itens.alteraOnde(&ItemDbf::nvenda, venda.numero, [](ItemDbf& item) { item.ndavpre = 0; });
    paga();
    ExportaMovimento(caixa, true);
    EXPECT_EQ(dav() + ' ' + entrega(), "F1 A 10+2 FAA2");
}

TEST_F(DavDaVenda, ASaleCancelledInTheOfficeKeepsTheTripsMadeAndItsDavGetsNoDelivery)
{
    entregaEmParte();
    importa();
    paga();
    ExportaMovimento(caixa, true);
    const ValoresAEstornar valores = CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT(valores.entregues, ElementsAre(Contem("6")));
    // Unlike a cancellation at the till, this one leaves the document with sale 1. Trips still to
    // be made go to C, the one made stays in F.
    EXPECT_EQ(dav() + ' ' + entrega(), "F1 C 10+2 FCC1");
    // With the rows gone, EntregaDoDav would have to create a delivery anew, which it must refuse
    // for a cancelled sale.
    banco.ExecutaSQL("DELETE FROM entrega_i");
    banco.ExecutaSQL("DELETE FROM entrega");
    EXPECT_THAT(falhaDe([&] { EntregaDoDav(banco, 5); }), Contem("A venda deste DAV foi cancelada"));
}

TEST_F(DavDaVenda, LotsThatItLacksAreAskedBeforeItsFirstLineAndMayShareOne)
{
    RegistraTelasDeEstoque();
    configura("EST_LOTE", "TRUE");
    configura("EstLoteVencidoBloquear", "TRUE");
    configura("Dav_AtuEstDep", "TRUE");
    // A lot whose last day is today already counts as expired here, and so needs the release set
    // up below.
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date WHERE codigo = 1");
    banco.ExecutaSQL("UPDATE davpre_i SET codprod = 9, quant = 12, unitario = 3.33 WHERE seq = 1");
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::tecla(Qt::Key_Escape); });
    // Giving up on the lots abandons the whole pick-up: no operation may stay open with half of
    // the document in it.
    EXPECT_THROW(importa(), Abortado);
    EXPECT_FALSE(OperacaoEmAndamento(caixa));
    tela::aoAbrir<TFormEstInformaLote>([&](auto&) {
        EXPECT_TRUE(itensDaVenda().empty());
        tela::tecla(Qt::Key_Up);
        tela::digita("10\n");
        tela::tecla(Qt::Key_Down);
        operador.liberara("Lote vencido em", 1);
        tela::digita("\n\n");
    });
    importa();
    ASSERT_EQ(itensDaVenda().size(), 3u);
    EXPECT_EQ(std::pair(itensDaVenda()[0].lote, itensDaVenda()[1].lote), std::pair(1, 2));
    EXPECT_EQ(itensDaVenda()[0].subtotal + itensDaVenda()[1].subtotal, 39.96_rs);

    paga();
    ExportaMovimento(caixa, true);
    // A shop without a deposit sells them from the store.
    const Sql saldos("SELECT qtl, qtd FROM estqt WHERE codprod = 9 ORDER BY lote");
    // Lot 1 is used up and lot 2 goes from 20 to 18; the cancellation gives back ten and two.
    EXPECT_THAT(linhas(saldos), ElementsAre("0|0", "18|0"));
    CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT(linhas(saldos), ElementsAre("10|0", "20|0"));
}
