/*
 * Drives the back office's upkeep of NFC-e notes against SefazDeTeste, a test authority that can
 * be cut off, made to refuse or made to lose its replies. The tests bring sales to a known state,
 * then update, cancel or void them and compare three records: the event in eventos_nfce, the
 * booking in fc_regs and the cancellation on the sale. The operator's answers are queued on
 * operador before the call that asks for them, and what the operator was told is read from
 * operador.mensagens afterwards. A state set on sefaz lasts, so normal() or internet(true) has to
 * end it.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "finance/Cartao.h"
#include "fiscal_devices/paf/Selos.h"
#include "nfce/ConfiguracaoNFCe.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "sales_list/CancelamentoNaRetaguarda.h"
#include "sales_list/support/TesteComVendas.h"

#include <unistd.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;

class NFCeNaRetaguarda : public TesteComVendas {
protected:
    NFCeNaRetaguarda() { sefaz.configuraCaixa(banco); }

    /// The sale's NFC-e is numbered its code plus 70, so that one is never taken for the other.
    void emContingencia(int venda)
    {
        // With the connection off, EmiteNFCe records the note with cstat '000' and does not send
        // it. A failed assertion leaves only this helper, so the calling test would carry on.
        gravaVenda(venda, venda + 70);
        sefaz.internet(false);
        ASSERT_TRUE(tNFCeDao(banco).EmiteNFCe(venda));
        sefaz.internet(true);
    }
    void autorizada(int venda)
    {
        gravaVenda(venda, venda + 70);
        nfce.AtuStatusNFCe(venda);
    }
    void passa() { nfce.AtuStatusNFCe(ListaDeVendas(banco, deHoje())); }
    void cancela(int venda)
    {
        // The supervisor's release and the reason are queued first, since the cancellation asks
        // for them while it runs.
        operador.liberara("Cancelamento de Venda.", 1);
        operador.motivara("Cliente desistiu");
        CancelaVendaNaRetaguarda(banco, nfce, venda);
    }
    /// For each sale: its event's kind, its booking's position, and "X" when it is cancelled.
    QStringList situacao()
    {
        // The left joins keep a sale without event or booking, which then reads "||". The booking
        // is matched by note number alone, so two sales with the same number show the same
        // booking.
        return tabela("SELECT e.registro, l.posicao, CASE WHEN v.cancelado IS NOT NULL THEN 'X' END FROM venda v "
                      "LEFT JOIN eventos_nfce e ON e.codvnd = v.codigo LEFT JOIN fc_regs l ON l.numero = v.nfce_num "
                      "ORDER BY v.codigo");
    }

    SefazDeTeste sefaz;
    tManutencaoNFCe nfce{banco};
};

TEST_F(NFCeNaRetaguarda, ThePassRecordsAndBooksWhatTheAuthorityAlreadyHolds)
{
    autorizada(1);
    autorizada(2);
    ASSERT_TRUE(nfce.CancelarNFCe(2));
    // Puts the records back to what contingency leaves, while the authority still holds note 1 as
    // authorised and note 2 as cancelled. The pass has to learn both by asking; a count of still
    // two notes there shows that nothing was issued again.
    banco.executaRoteiro(
        "UPDATE eventos_nfce SET cstat = '000', registro = 'V'; DELETE FROM fc_regsi; DELETE FROM fc_regs");

    passa();
    EXPECT_THAT(situacao(), ElementsAre("V|F|", "C|C|"));
    EXPECT_THAT(tabela("SELECT cstat FROM eventos_nfce WHERE codvnd = 1"), ElementsAre("100"));
    EXPECT_EQ(sefaz.notas().size(), 2);
}

TEST_F(NFCeNaRetaguarda, WhoeverSendsANoteDoesNotWaitForTheYearsThatTheTillHasNotMoved)
{
    GravaArquivo(pasta + "rede/config.ini", "");
    qputenv("PATHSERVIDOR", (pasta + "rede/").toUtf8());
    const QString antigas = PastaNFCe() + "XmlDestinatario/";
    GravaArquivo(antigas + "0.xml", "<dhEmi>2026-01-02T10:00:00-03:00</dhEmi>");
    // Hard links give 20,000 file names for the price of one file.
    for (int nota = 1; nota < 20'000; ++nota)
        ASSERT_EQ(link(qPrintable(antigas + "0.xml"), qPrintable(antigas + QString::number(nota) + ".xml")), 0);

    autorizada(1);
    EXPECT_THAT(situacao(), ElementsAre("V|F|"));
    // Files in both folders show that one sending moves only part of the backlog, into the month
    // found in dhEmi, and leaves the rest for later.
    EXPECT_FALSE(ListaArquivos(pasta + "rede/nfce_bak/2026-01", "*.xml").isEmpty());
    EXPECT_FALSE(ListaArquivos(antigas, "*.xml").isEmpty());
}

TEST_F(NFCeNaRetaguarda, ThePassTellsOfAStandingNoteWhoseSaleWasCancelled)
{
    autorizada(1);
    banco.executaRoteiro("UPDATE eventos_nfce SET cstat = '000'; UPDATE venda SET cancelado = data");

    // The second pass finds the authorisation already on record.
    for (int vez = 0; vez < 2; ++vez) {
        passa();
        // Taking the messages out makes the second pass give its own warning.
        EXPECT_THAT(std::exchange(operador.mensagens, {}),
                    testing::Contains(Contem("nº 71, série 1, está autorizada, mas a sua venda")));
    }
    EXPECT_TRUE(nfce.CancelarNFCe(1));
    EXPECT_THAT(situacao(), ElementsAre("C|C|X"));
}

TEST_F(NFCeNaRetaguarda, ARejectedNoteIsSentAgainAndACancelledSalesNumberIsVoided)
{
    emContingencia(1);
    sefaz.rejeita(778);
    passa();
    EXPECT_THAT(tabela("SELECT cstat FROM eventos_nfce"), ElementsAre("778"));

    // Five sales, five outcomes: 1 is sent again, 2 has only a number and gets it voided, 3 has a
    // contingency note that is reported and left for the operator, 4 has no number, and 5 is left
    // alone because its till is 7.
    sefaz.normal();
    gravaVenda(2, 72);
    emContingencia(3);
    gravaVenda(4);
    // Its note is in another till.
    gravaVenda(5, 75);
    usp_IncEvento_Nfce(banco, {.venda = 5, .registro = "V", .cStat = "000", .serie = 1, .numero = 75});
    banco.executaRoteiro("UPDATE movpdv SET ncaixa = 7 WHERE processo = 5;"
                         "UPDATE venda SET cancelado = data WHERE codigo IN (2, 3, 5)");
    operador.mensagens.clear();
    passa();
    // value() yields an empty string when the list is empty, so a missing summary fails this check
    // instead of stopping the run.
    EXPECT_EQ(operador.mensagens.value(operador.mensagens.size() - 1), "1 NFC-e autorizada.\n1 NFC-e inutilizada.");
    EXPECT_THAT(situacao(), ElementsAre("V|F|", "I||X", "V||X", "||", "V||X"));
    ASSERT_EQ(sefaz.notas().size(), 1);
    EXPECT_THAT(tabela("SELECT nfce_chv FROM venda WHERE codigo = 1"), ElementsAre(sefaz.notas()[0].chave));
    EXPECT_THAT(sefaz.numerosInutilizados(), ElementsAre(72));

    EXPECT_TRUE(operador.viu("nº 73, série 1, ficou em contingência, e a sua venda foi cancelada"));
    EXPECT_TRUE(nfce.InutilizarNFCe(3));
}

TEST_F(NFCeNaRetaguarda, ASaleWhoseNumberAnotherNoteHasCanStillBeCancelled)
{
    autorizada(1);
    gravaVenda(2, 71);
    // Number 71 is already taken at the authority, so sale 2 is answered with 539 and gets no
    // note.
    nfce.AtuStatusNFCe(2);
    EXPECT_THAT(tabela("SELECT cstat FROM eventos_nfce ORDER BY codvnd"), ElementsAre("100", "539"));
    // Sent again with the other's record lost, it would end with that one's note.
    banco.executaRoteiro("CREATE TABLE outra AS SELECT * FROM eventos_nfce WHERE codvnd = 1;"
                         "DELETE FROM eventos_nfce WHERE codvnd = 1");
    EXPECT_THAT(falhaDe([&] { nfce.AtuStatusNFCe(2); }), Contem("Gere a NF-e da venda (Ctrl+N)"));
    EXPECT_THAT(tabela("SELECT cstat FROM eventos_nfce"), ElementsAre("539"));
    banco.ExecutaSQL("INSERT INTO eventos_nfce SELECT * FROM outra");
    // Sale 2 has no note of its own, so its cancellation must leave the note and the booking of
    // number 71 to sale 1.
    cancela(2);
    EXPECT_FALSE(sefaz.notas()[0].cancelada);
    EXPECT_THAT(tabela("SELECT numero, posicao FROM fc_regs"), ElementsAre("71|F"));
    EXPECT_THAT(tabela("SELECT codigo FROM venda WHERE cancelado IS NOT NULL"), ElementsAre("2"));

    operador.mensagens.clear();
    passa();
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

TEST_F(NFCeNaRetaguarda, OneBadSaleDoesNotHoldThePassBackButADeadAuthorityEndsIt)
{
    gravaVenda(1, 71);
    banco.ExecutaSQL("DELETE FROM vendai WHERE nvenda = 1");
    emContingencia(2);

    sefaz.internet(false);
    // A lost connection, or an authority that is down, throws out of the whole pass and neither
    // sale changes. Once the authority answers, the failure of sale 1, which has no items, is only
    // collected for the summary, under its note number 71, and sale 2 goes through.
    EXPECT_EQ(falhaDe([&] { passa(); }), "Sem conexão com Internet.");
    sefaz.internet(true);
    sefaz.foraDoAr();
    EXPECT_ANY_THROW(passa());
    EXPECT_THAT(situacao(), ElementsAre("||", "V||"));

    sefaz.normal();
    passa();
    EXPECT_TRUE(operador.viu("1 NFC-e sem atualização:\nVenda 71"));
    EXPECT_THAT(situacao(), ElementsAre("||", "V|F|"));
}

TEST_F(NFCeNaRetaguarda, ARefusedCancellationChangesNothingAndAnAcceptedOneUndoesTheSale)
{
    autorizada(1);
    // A refusal must leave no trace: no reason, no change in the records, and saldo(1) still at 98
    // because the sale took 2 of 100.
    sefaz.rejeita(501);
    EXPECT_THAT(falhaDe([&] { cancela(1); }), Contem("A venda não foi cancelada"));
    EXPECT_FALSE(nfce.CancelarNFCe(1));
    EXPECT_THAT(situacao(), ElementsAre("V|F|"));
    EXPECT_THAT(tabela("SELECT motivo FROM motivos"), IsEmpty());
    EXPECT_EQ(saldo(1), 98);

    sefaz.normal();
    cancela(1);
    EXPECT_THAT(situacao(), ElementsAre("C|C|X"));
    EXPECT_TRUE(sefaz.notas()[0].cancelada);
    EXPECT_THAT(tabela("SELECT motivo FROM motivos"), ElementsAre("Cliente desistiu"));
    EXPECT_EQ(falhaDe([&] { cancela(1); }), "Registro de venda já cancelado.");
    // Checked after the second attempt as well, so the 2 units came back just once.
    EXPECT_EQ(saldo(1), 100);
}

TEST_F(NFCeNaRetaguarda, ARefusedCancellationBooksTheEarlierNoteThatItLearntOf)
{
    // The till's first note was authorised and its reply lost, so it kept a second one.
    gravaVenda(1, 71);
    // The authority keeps the note but its answer is lost, so the call throws; the second call,
    // offline, records another note in contingency. The authority now holds a note that the sale's
    // own record does not show.
    sefaz.perdeRespostaECai();
    EXPECT_ANY_THROW((void)tNFCeDao(banco).EmiteNFCe(1));
    sefaz.internet(false);
    ASSERT_TRUE(tNFCeDao(banco).EmiteNFCe(1));
    EXPECT_THAT(situacao(), ElementsAre("V||"));

    sefaz.internet(true);
    sefaz.normal();
    // This one's reply reached no machine.
    autorizada(2);
    banco.executaRoteiro(
        "UPDATE eventos_nfce SET cstat = '000' WHERE codvnd = 2; DELETE FROM fc_regsi; DELETE FROM fc_regs");

    // Too late to cancel.
    GravaArquivo(sefaz.arquivo("relogio"), QByteArray::number(2 * 3600));
    // The authority's clock now runs 7200 seconds, two hours, ahead, and it answers 501. Though
    // both cancellations fail, the authorisations they come across are recorded and booked.
    for (const int venda : {1, 2})
        EXPECT_THAT(falhaDe([&] { cancela(venda); }), Contem("A venda não foi cancelada"));
    EXPECT_TRUE(operador.viu("(cStat 501).\nAs mercadorias voltam no caixa, em Venda, Devolução."));
    EXPECT_THAT(situacao(), ElementsAre("V|F|", "V|F|"));

    // The till cancelled a sale whose note it took for one that was never sent.
    banco.ExecutaSQL("UPDATE venda SET cancelado = now() WHERE codigo = 1");
    EXPECT_FALSE(nfce.CancelarNFCe(1));
    EXPECT_THAT(operador.mensagens.last(), Contem("Peça ao contador a nota de devolução."));
}

TEST_F(NFCeNaRetaguarda, ACancellationWhoseReplyWasLostIsFinishedByTheNextAttempt)
{
    autorizada(1);
    // Only the answer to the cancellation is lost. The sale has to stand until the outcome is
    // known, and the repeat has to accept a note that is already cancelled.
    sefaz.perdeRespostaECai();
    EXPECT_THAT(falhaDe([&] { cancela(1); }), Contem("Repita a operação"));
    EXPECT_THAT(situacao(), ElementsAre("V|F|"));
    sefaz.normal();
    cancela(1);
    EXPECT_THAT(situacao(), ElementsAre("C|C|X"));
}

TEST_F(NFCeNaRetaguarda, ANoteTheAuthorityLacksIsVoidedByItsOwnNumberAndOnlyAtItsStore)
{
    emContingencia(1);
    emContingencia(2);
    autorizada(3);
    emContingencia(4);
    banco.ExecutaSQL("UPDATE venda SET codfil = 2 WHERE codigo = 4");

    // Cancelling the note alone fails with 217, as it never arrived; cancelling the sale voids
    // number 71 instead.
    EXPECT_FALSE(nfce.CancelarNFCe(1));
    EXPECT_TRUE(operador.viu("Rejeição 217"));
    cancela(1);
    EXPECT_TRUE(nfce.InutilizarNFCe(2));
    // A number is voided once: the second request returns false and 72 appears a single time
    // below. Voiding does not cancel the sale, hence "I||" without an X.
    EXPECT_FALSE(nfce.InutilizarNFCe(2));
    EXPECT_THAT(falhaDe([&] { nfce.InutilizarNFCe(3); }), Contem("NFC-e nº 73 não foi inutilizada"));
    EXPECT_THAT(falhaDe([&] { nfce.InutilizarNFCe(4); }), Contem("na filial que fez a venda"));
    EXPECT_THAT(sefaz.numerosInutilizados(), ElementsAre(71, 72));
    EXPECT_THAT(situacao(), ElementsAre("I||X", "I||", "V|F|", "V||"));

    // A note, though, is cancelled from any store of the company.
    banco.ExecutaSQL("UPDATE filiais SET cnpj = '11222333000262'");
    EXPECT_TRUE(nfce.CancelarNFCe(3));
}

TEST_F(NFCeNaRetaguarda, ACouponOrAnExcludedSeriesIsCancelledWithoutTheAuthorityButNotWithoutASupervisor)
{
    gravaVenda(1);
    banco.insere("fc_ecfops", {{"ecfcod", 1}, {"coo", 9}, {"codvnd", 1}});
    emContingencia(2);
    GravaConfig("SeriesForaNFCe", "1");
    // Offline on purpose: either cancellation would fail here if it needed the authority.
    sefaz.internet(false);

    operador.liberara("Cancelamento de Venda.", 0);
    EXPECT_EQ(falhaDe([&] { CancelaVendaNaRetaguarda(banco, nfce, 1); }), "Acesso de supervisão não liberado.");
    cancela(1);
    cancela(2);
    EXPECT_THAT(situacao(), ElementsAre("||X", "V||X"));
    const Linha cupom = *banco.linha("SELECT * FROM venda WHERE codigo = 1");
    // Cancelling changes the row, so the stored signature has to match the new contents.
    EXPECT_EQ(cupom["assinatura"].texto(), AssinaturaDaVenda(cupom));

    Usuario supervisor = *CarregaUsuario(banco, 1);
    supervisor.direitos.proibe("nSuperCancelarVenda");
    GravaUsuario(banco, supervisor);
    operador.liberara("Cancelamento de Venda.", 1);
    // Sale 1 is already cancelled, yet the complaint is about the supervisor: that right is
    // checked first.
    EXPECT_EQ(falhaDe([&] { CancelaVendaNaRetaguarda(banco, nfce, 1); }), "Supervisor não autorizado a cancelar venda");
}

TEST_F(NFCeNaRetaguarda, ANoteIsNeverSentOrVoidedInTheOtherEnvironment)
{
    autorizada(1);
    // Note 1 belongs to the test environment. In production its sale can still be cancelled and
    // its booking becomes 'C', but its event stays 'V' because the note itself is not cancelled.
    GravaNfceIni("Ambiente", "Producao");
    cancela(1);
    emContingencia(2);

    GravaNfceIni("Ambiente", "Homologacao");
    passa();
    // The other way round the sale is held: a production note is neither sent nor voided while the
    // test environment is set, so cancelling fails and nothing changes.
    EXPECT_TRUE(operador.viu("Venda 72: Esta NFC-e é de produção"));
    EXPECT_THAT(falhaDe([&] { cancela(2); }), Contem("Esta NFC-e é de produção"));
    EXPECT_THAT(situacao(), ElementsAre("V|C|X", "V||"));
    EXPECT_THAT(sefaz.numerosInutilizados(), IsEmpty());
}

TEST_F(NFCeNaRetaguarda, ATrialSaleIsCancelledWithoutTheRealNoteThatHasItsNumberNow)
{
    autorizada(1);
    GravaNfceIni("Ambiente", "Producao");
    // The real sale takes number 71 again, and the book has one entry for it. Cancelling the trial
    // sale must leave that entry at 'F'; both rows show it because situacao joins by number.
    gravaVenda(2, 71);
    nfce.AtuStatusNFCe(2);
    cancela(1);
    EXPECT_THAT(situacao(), ElementsAre("V|F|X", "V|F|"));
}

TEST_F(NFCeNaRetaguarda, ACancellationTellsOfTheCardAndOfInstalmentsAlreadyPaid)
{
    gravaVenda(1);
    LancaVendaCartao(banco, {.numero = 1, .data = Hoje(), .admc = 1, .total = 20, .condicao = "1"});
    banco.executaRoteiro("INSERT INTO receber (codigo, docto, valor, valorab, processo) VALUES (90, 'CC-1', 25, 15, 1);"
                         "INSERT INTO recebido (codigo, valor, dtquitado) VALUES (90, 10, now());"
                         // Its register was closed since.
                         "INSERT INTO movpdv (movto, ncaixa, controle, codfil)"
                         " SELECT DISTINCT 'FE', ncaixa, controle, codfil FROM movpdv WHERE processo = 1");
    cancela(1);
    // The 10,00 received is the instalment's 25 less the 15 still open. Card, cash and instalments
    // are told apart because each is given back in its own way.
    EXPECT_TRUE(
        operador.viu("A venda nº 501 foi cancelada.\nEstorne o cartão de R$ 20,00.\nRegistre no caixa que devolver os "
                     "R$ 45,00 em dinheiro uma \"Sangria\" com o motivo \"Venda nº 501\".\n"
                     "Já haviam sido recebidos R$ 10,00 das suas parcelas.\n"
                     "Se devolver dinheiro da gaveta, registre uma \"Sangria\"."));
}

TEST_F(NFCeNaRetaguarda, AnInvoicedSaleIsCancelledOnlyByWhoKnowsThatItsInvoiceStays)
{
    gravaVenda(1);
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, nfe_sit) VALUES (8, 101, 'A');"
                         "INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    operador.responde("continuará valendo", false);
    EXPECT_THROW(CancelaVendaNaRetaguarda(banco, nfce, 1), Abortado);
    operador.responde("continuará valendo", true);
    cancela(1);
    EXPECT_THAT(situacao(), ElementsAre("||X"));
}

TEST_F(NFCeNaRetaguarda, AReceiptThatCameToNothingIsNamedAndSoIsTheMonthOfItsNewNote)
{
    // Starts on the first of the month so that 8 days later, on the 9th, it is still the same
    // month; the second round starts from there and jumps a whole month.
    AjustaRelogio(QDateTime(Hoje().addDays(1 - Hoje().day()), QTime(10, 0)));
    for (const auto& [venda, outroMes] : {std::pair(1, false), std::pair(2, true)}) {
        emContingencia(venda);
        banco.ExecutaSQL("UPDATE venda SET data = $2 WHERE codigo = $1", {venda, Agora()});
        const QDate vendida = Hoje();
        const QDateTime depois = outroMes ? Agora().addMonths(1) : Agora().addDays(8);
        // The authority's clock is stored as an offset in seconds from the real one, the program's
        // as a moment, so both are set from the same value.
        GravaArquivo(sefaz.arquivo("relogio"), QByteArray::number(QDateTime::currentDateTime().secsTo(depois)));
        AjustaRelogio(depois);
        operador.mensagens.clear();
        // The first call brings the refusal, the second issues a new note with another key; each
        // leaves one message.
        nfce.AtuStatusNFCe(venda);
        nfce.AtuStatusNFCe(venda);
        const QString nova = QString("nº %1, série 1, foi emitida de novo, com outra chave e a data de %2.")
                                 .arg(venda + 70)
                                 .arg(Hoje().toString("dd/MM/yyyy"));
        ASSERT_THAT(
            operador.mensagens,
            ElementsAre(AllOf(Contem("(cStat776)"), Contem("F5 de novo emite outra")), Contem(qPrintable(nova))));
        EXPECT_EQ(operador.mensagens[1].contains("A venda é de " + vendida.toString("dd/MM/yyyy")
                                                 + ", mas a nota pertence aos arquivos fiscais de "
                                                 + Hoje().toString("MM/yyyy")),
                  outroMes);
    }
}

TEST_F(NFCeNaRetaguarda, ThePassNamesOnceTheMonthOfANoteSentAfterItsSales)
{
    const auto vai = [&](const QDateTime& quando) {
        GravaArquivo(sefaz.arquivo("relogio"), QByteArray::number(QDateTime::currentDateTime().secsTo(quando)));
        AjustaRelogio(quando);
    };
    // Going back as many days as today's day number lands on the last day of the previous month:
    // from the 10th, 10 days back.
    const QDate ultimo = Hoje().addDays(-Hoje().day());
    vai(QDateTime(ultimo, QTime(23, 50)));
    emContingencia(1);
    for (const int venda : {2, 3})
        gravaVenda(venda, venda + 70);
    banco.ExecutaSQL("UPDATE venda SET data = $1", {Agora()});
    vai(QDateTime(ultimo.addDays(1), QTime(0, 10)));
    // Note 1 got its key before midnight; 2 and 3 are issued at 00:10, in the next month. The
    // warning comes once for the pass, not once per note.
    nfce.AtuStatusNFCe(ListaDeVendas(banco, {.inicio = ultimo, .fim = Hoje()}));
    const QString deOutroMes = QString("A venda é de %1, mas a nota pertence aos arquivos fiscais de %2.")
                                   .arg(ultimo.toString("dd/MM/yyyy"), Hoje().toString("MM/yyyy"));
    EXPECT_THAT(std::exchange(operador.mensagens, {}), ElementsAre("3 NFC-e autorizadas.\n" + deOutroMes));

    vai(QDateTime(ultimo, QTime(23, 50)));
    emContingencia(4);
    banco.ExecutaSQL("UPDATE venda SET data = $1 WHERE codigo = 4", {Agora()});
    vai(QDateTime(ultimo.addDays(1), QTime(0, 10)));
    nfce.AtuStatusNFCe(4);
    EXPECT_THAT(operador.mensagens, IsEmpty()) << "its key is of the sale's month";

    // The trigger makes the booking fail after the note was authorised. The warning about the
    // month has to come even then, because the later pass counts only sale 6 and would not repeat
    // it for sale 5.
    banco.executaRoteiro(R"(
        CREATE FUNCTION recusa() RETURNS trigger LANGUAGE plpgsql AS $$ BEGIN RAISE 'recusado'; END $$;
        CREATE TRIGGER recusa BEFORE INSERT ON fc_regs FOR EACH ROW EXECUTE FUNCTION recusa())");
    for (const int venda : {5, 6})
        gravaVenda(venda, venda + 70);
    banco.ExecutaSQL("UPDATE venda SET data = $1 WHERE codigo > 4", {QDateTime(ultimo, QTime(23, 50))});
    EXPECT_THROW(nfce.AtuStatusNFCe(5), Erro);
    nfce.AtuStatusNFCe(ListaDeVendas(banco, {.inicio = ultimo, .fim = Hoje()}));
    EXPECT_THAT(operador.mensagens,
                ElementsAre(deOutroMes, AllOf(Contem("1 NFC-e autorizada.\n" + deOutroMes), Contem("sem atualização"))))
        << "the next pass takes the note as done, booked or not";
}

TEST_F(NFCeNaRetaguarda, ASaleWithAReturnIsNotCancelled)
{
    autorizada(1);
    banco.insere("devoluc", {{"codigo", 1}, {"nvenda", 1}});
    EXPECT_THAT(falhaDe([&] { CancelaVendaNaRetaguarda(banco, nfce, 1); }), Contem("itens devolvidos"));
    EXPECT_THAT(situacao(), ElementsAre("V|F|"));
}

TEST_F(NFCeNaRetaguarda, TheBookIsRedoneFromWhatIsRecorded)
{
    autorizada(1);
    emContingencia(2);
    banco.executaRoteiro("DELETE FROM fc_regsi; DELETE FROM fc_regs");
    // With the authority down, the book can only be rebuilt from what eventos_nfce holds; the
    // contingency note is not authorised and gets no entry.
    sefaz.foraDoAr();
    nfce.RefazLivroSaida(ListaDeVendas(banco, deHoje()));
    EXPECT_THAT(situacao(), ElementsAre("V|F|", "V||"));
}
