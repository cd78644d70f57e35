/*
 * Exercises the whole life of an NF-e, from sending to correction, cancellation, voiding and
 * printing, against a test transmitter that works through folders of files and whose mode decides
 * which step fails, is refused or goes unanswered. The tests save a note, set a mode, run the
 * operation, then compare the messages shown to the operator, the note's row and the transmitter's
 * own record of what was authorised. The rule running through them is that a note without a
 * definite answer stays pending and keeps its key, so that a later try finds out what happened
 * instead of issuing a second note. Modes and settings stay in force until changed, so each step
 * depends on the ones before it in its test.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/fiscal/SituacaoNFe.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfe/envio/Cancelamento.h"
#include "nfe/envio/CartaDeCorrecao.h"
#include "nfe/envio/Danfe.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "nfe/envio/Situacao.h"
#include "nfe/support/TesteDeEnvio.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "support/CaboDeRede.h"

#include <QScopedValueRollback>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// The one reason given for cancellations and most voidings; these tests care about the outcome,
// not about its text.
const PerguntaDeTexto motivo = [](const QString&) { return "erro"; };
const QString semResposta = "não respondeu no tempo esperado";
const QString jaEmUso = "NF-e já em uso.\nEla já foi autorizada, cancelada, inutilizada ou denegada.";

/// Does something at the moment when the program starts to wait for an answer.
class OperadorAtento : public OperadorRoteirizado {
public:
    void status(const Andamento& andamento) override
    {
        // The action is emptied before it runs, so it happens once, even if it causes further
        // statuses that contain the same text. An empty acao afterwards is therefore proof that
        // the moment came.
        if (andamento.texto.contains(trecho) && acao)
            std::exchange(acao, {})();
    }

    QString trecho;
    std::function<void()> acao;
};

// Gives the tests short forms that take a note's code and read its key and protocol from the
// database at the moment of the call, so they follow whatever the last sending recorded. In
// estado(), the first part is nfe_sit, empty while the note is pending, and the third stays empty
// when the booking did not go through.
class EnvioDaNFe : public TesteDeEnvio {
protected:
    bool cancela(int nota) { return CancelaNFe(banco, coluna(nota, "nfe_key"), coluna(nota, "nfe_protid"), motivo); }
    int consulta(int nota) { return ConsultaSituacaoNFe(banco, coluna(nota, "nfe_key"), true); }
    // With no messages the index is -1, for which value() gives an empty string, so a missing
    // message fails the comparison instead of reading outside the list.
    QString ultima() const { return operador.mensagens.value(operador.mensagens.size() - 1); }

    /// Runs the operation in that mode. Only the wait whose status has that text is short, so that a slow machine
    /// cannot make an earlier one fail.
    QStringList comSilencio(const QString& modo, const QString& espera, const std::function<void()>& operacao)
    {
        transmissor.modo(modo);
        OperadorAtento atento;
        atento.trecho = espera;
        // The limit is shortened only once the awaited step has begun. Setting it before the
        // operation would shorten the earlier waits too.
        atento.acao = [] { GravaConfig("NfeTimeOut", "500"); };
        const UsaOperador emUso(atento);
        Protege(operacao);
        // Both the limit and the mode go back before returning, so the caller's next operation
        // meets a transmitter that answers.
        GravaConfig("NfeTimeOut", "");
        transmissor.normal();
        // These are the messages of the temporary operator. The fixture's operador does not
        // receive them, so ultima() says nothing about this run.
        return atento.mensagens;
    }
};

TEST_F(EnvioDaNFe, AnInvoiceIsAuthorisedBookedCorrectedAndCancelled)
{
    // The quotation mark and the space check that the address reaches the DANFE program whole, as
    // one argument, further down.
    banco.ExecutaSQL("UPDATE cliente SET email = 'a\" b@casa.example'");
    const int nota = GravaNotaParaEnvio(banco);
    ASSERT_TRUE(ProcessaNFe(banco, nota, {.imprimeDanfe = true}));
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("Ambiente:  HOMOLOGAÇÃO"), "NF-e nº 1 autorizada."));
    const QString chave = coluna(nota, "nfe_key");
    EXPECT_THAT(transmissor.autorizadas(), ElementsAre(chave));
    EXPECT_THAT(linhas("SELECT nfe_sit, nfe_lot, length(nfe_rec), length(nfe_protid) FROM fc_nf"),
                ElementsAre("A|1|15|15"));
    EXPECT_THAT(linhas("SELECT codfisco, basecalc, tributado FROM fc_regsi"), ElementsAre("5102|100|18"));
    // The authorised XML is filed by month, so a note of March 2024 would be under
    // Autorizados/202403/.
    const QString xml = transmissor.backup() + "Autorizados/" + Hoje().toString("yyyyMM/") + chave + "-procNFe.xml";
    EXPECT_THAT(transmissor.danfes(1)[0],
                ElementsAre("ok", "Arquivo=" + xml, "Visualizar=1", "Imprimir=0", "Email=a\" b@casa.example"));
    // A second sending of an authorised note must fail before it can produce another note.
    EXPECT_EQ(falhaDe([&] { ProcessaNFe(banco, nota); }), jaEmUso);

    transmissor.modo("paused");
    // 108 says that the service is paused, which is no statement about the note, so its state must
    // stay as it was.
    EXPECT_EQ(consulta(nota), 108);
    EXPECT_EQ(estado(nota), "A|F|F");

    transmissor.liga();
    // The text is 16 characters long as typed but 14 without the outer spaces, so it falls below
    // the minimum of 15 only if it is trimmed before being counted.
    EXPECT_THAT(falhaDe([&] { EnviaCCe(banco, nota, " 14 caracteres. "); }), Contem("15 caracteres"));
    EXPECT_TRUE(EnviaCCe(banco, nota, "A primeira correção."));
    EXPECT_TRUE(EnviaCCe(banco, nota, "A segunda correção."));
    // Each accepted correction takes the next sequence number of the same key, here 01 and then
    // 02.
    EXPECT_THAT(transmissor.assentos("corrected"), ElementsAre(chave + "-01", chave + "-02"));
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("A segunda correção."), Contem("Nº 000000001"), Contem("MARIA")));
    // The bar code is read back from the printed image, which proves that the paper carries this
    // note's key and not merely something that looks like a bar code.
    EXPECT_THAT(LeCodigosDeBarras(impressos.imagem()), ElementsAre(chave));

    EXPECT_TRUE(cancela(nota));
    EXPECT_THAT(ultima(), Contem("Estado: SP\n    Motivo: 101.Cancelamento"));
    EXPECT_EQ(consulta(nota), 101);
    EXPECT_EQ(estado(nota), "C|C|C");
    EXPECT_EQ(falhaDe([&] { ProcessaNFe(banco, nota); }), jaEmUso);
    // The cancelled note no longer takes corrections; the refusal comes from the authority as code
    // 580, so it arrives as a message and a false result.
    EXPECT_FALSE(EnviaCCe(banco, nota, "Uma terceira correção."));
    EXPECT_THAT(ultima(), Contem("Código de Retorno da SEFAZ:  580"));
}

TEST_F(EnvioDaNFe, ARejectedInvoiceGoesAgainUnlessItsSaleHasAnother)
{
    const int nota = GravaNotaParaEnvio(banco);
    const int outra = GravaNotaParaEnvio(banco);
    // Both notes belong to sale 7. In fc_nfref, 'V' links a note to a sale and 'M' to an internal
    // movement.
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, 7, 'V'), ($2, 7, 'V')", {nota, outra});
    transmissor.modo("reject 778");
    EXPECT_TRUE(ProcessaNFe(banco, nota));
    EXPECT_THAT(ultima(),
                testing::AllOf(Contem("Falha na emissão da NF-e.\n778 - Rejeição"), Contem("processe-a de novo")));
    EXPECT_EQ(estado(nota), "R|C|");
    transmissor.modo("reject 321");
    EXPECT_TRUE(ProcessaNFe(banco, GravaNotaParaEnvio(banco)));
    EXPECT_THAT(ultima(), Contem("com a nota original em NF.Vinculado."));

    transmissor.normal();
    // The rejection released the sale, and outra, though never sent, now holds it. Sending nota as
    // well could give the sale two invoices, so it is stopped until the other link is gone.
    EXPECT_THAT(falhaDe([&] { ProcessaNFe(banco, nota); }), Contem("já vinculada"));
    banco.ExecutaSQL("DELETE FROM fc_nfref WHERE codnf = $1", {outra});
    // The batch was handed over but its answer is lost, so the note may exist at the authority. It
    // goes from rejected back to pending and must hold the sale again.
    comSilencio("drop batch", "do Lote", [&] { ProcessaNFe(banco, nota); });
    EXPECT_EQ(estado(nota), "|F|");
    EXPECT_EQ(fisco_NfVinculada(banco, {7}), nota) << "the sale could get a second invoice";
    EXPECT_TRUE(ProcessaNFe(banco, nota));
    EXPECT_EQ(estado(nota), "A|F|F");
}

TEST_F(EnvioDaNFe, AnInvoiceOfWhatWasCancelledOrChangedHandsIsNotSent)
{
    // The operator is shown codoff, not codigo: sale 7 appears as order 12 and sale 8 as sale 71.
    banco.executaRoteiro("INSERT INTO venda (codigo, codoff, flagvnd, resp) VALUES (7, 12, 'PE', 1), (8, 71, 'CF', 1)");
    const int doPedido = GravaNotaParaEnvio(banco), daVenda = GravaNotaParaEnvio(banco);
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, 7, 'V'), ($2, 8, 'V')", {doPedido, daVenda});
    // A rejection first, so that the checks below are also made on a note that goes again; daVenda
    // covers the one sent for the first time.
    transmissor.modo("reject 778");
    ProcessaNFe(banco, doPedido);
    transmissor.normal();

    banco.ExecutaSQL("UPDATE venda SET resp = 4");
    EXPECT_THAT(falhaDe([&] { ProcessaNFe(banco, doPedido); }),
                Contem("Pedido de Venda n° 12 é agora de outro cliente, RESTAURANTE SABOR DA TERRA LTDA."));
    // The customer is put back in the same statement, so the cancellation is the only obstacle
    // left and the message must name it.
    banco.ExecutaSQL("UPDATE venda SET resp = 1, cancelado = localtimestamp");
    EXPECT_THAT(falhaDe([&] { ProcessaNFe(banco, doPedido); }), Contem("Pedido de Venda n° 12 foi cancelado."));
    EXPECT_THAT(falhaDe([&] { ProcessaNFe(banco, daVenda); }), Contem("Venda n° 71 foi cancelada."));
    EXPECT_THAT(transmissor.autorizadas(), IsEmpty());

    banco.ExecutaSQL("UPDATE venda SET cancelado = NULL");
    ProcessaNFe(banco, doPedido);
    EXPECT_TRUE(cancela(doPedido));
    EXPECT_TRUE(operador.viu("Esta NF-e é do Pedido de Venda n° 12."));

    const int doMovimento = GravaNotaParaEnvio(banco);
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, 5, 'M')", {doMovimento});
    // Neither row has exactly 'MI', so movement 5 counts as reversed. 'MIX' is there to catch a
    // comparison by prefix, which would take it for a standing movement.
    banco.ExecutaSQL("INSERT INTO razaloja (codigo, processo, movto) VALUES (1, '5', 'XX'), (1, '5', 'MIX')");
    EXPECT_THAT(falhaDe([&] { ProcessaNFe(banco, doMovimento); }), Contem("Movimentação Interna nº 5 foi estornada."));
    // One 'MI' row is enough for the movement to stand, even beside the other two.
    banco.ExecutaSQL("INSERT INTO razaloja (codigo, processo, movto) VALUES (2, '5', 'MI')");
    EXPECT_TRUE(ProcessaNFe(banco, doMovimento));
    // The movement is reversed after the note was authorised, so cancelling the note leaves
    // nothing to warn about.
    banco.ExecutaSQL("UPDATE razaloja SET movto = 'XX' WHERE movto = 'MI'");
    EXPECT_TRUE(cancela(doMovimento));
    EXPECT_FALSE(operador.viu("Esta NF-e é da Movimentação")) << "its goods are back";

    const int porEnviar = GravaNotaParaEnvio(banco);
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, 6, 'M')", {porEnviar});
    banco.ExecutaSQL("INSERT INTO razaloja (codigo, processo, movto) VALUES (1, '6', 'MI')");
    // Voiding a number gives the same warning as cancelling when the movement still stands.
    EXPECT_TRUE(InutilizaNumeracaoNFe(banco, porEnviar, [](auto) { return "Era outra quantidade"; }));
    EXPECT_TRUE(operador.viu("Esta NF-e é da Movimentação Interna nº 6."));
}

TEST_F(EnvioDaNFe, WhoeverCancelsAnInvoiceIsToldHowItsSaleGetsAnother)
{
    // The four sales differ in what decides the warning: an order at position 'V' or 'F' in
    // at_pedido, and a sale whose NFC-e event is 101 or 100. Sale 9 is named by its nfce_num, 5,
    // and not by its codoff, 71.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, codoff, flagvnd, resp, nfce_num) VALUES (7, 12, 'PE', 1, 0), (8, 13, 'PE', 1, 0),
            (9, 71, 'NF', 1, 5), (10, 72, 'NF', 1, 6);
        INSERT INTO at_pedido (codigo, posicao) VALUES (7, 'V'), (8, 'F');
        INSERT INTO eventos_nfce (codvnd, cstat) VALUES (9, '101'), (10, '100'))");
    const std::pair<int, QString> casos[] = {
        {7, "Pedido de Venda n° 12.\nCancelá-la não cancela o pedido: ele continua faturado"},
        {8,
         "Pedido de Venda n° 13.\nCancelá-la não cancela o pedido: ele continua fechado e cobrado. Em Retaguarda, Vendas, Pedidos"},
        {9, "Venda n° 5.\nCancelá-la não cancela a venda, que ficará sem documento fiscal."},
        {10, ""},
    };
    for (const auto& [venda, aviso] : casos) {
        const int nota = GravaNotaParaEnvio(banco);
        banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, $2, 'V')", {nota, venda});
        ASSERT_TRUE(ProcessaNFe(banco, nota));
        // A refused cancellation must point to the other way out, the return invoice, and leave
        // the note fit to be cancelled below.
        transmissor.modo("reject 501");
        EXPECT_FALSE(cancela(nota));
        EXPECT_THAT(ultima(), Contem("A mercadoria volta pela NF-e da devolução"));
        transmissor.normal();
        // Drops what the refused attempt showed, so the checks below judge the accepted
        // cancellation alone.
        operador.mensagens.clear();
        EXPECT_TRUE(cancela(nota));
        EXPECT_EQ(operador.viu("Esta NF-e é"), !aviso.isEmpty());
        EXPECT_TRUE(aviso.isEmpty() || operador.viu(aviso)) << operador.mensagens.join(u'\n').toStdString();
    }
}

TEST_F(EnvioDaNFe, OnlyTheAuthoritysWordChangesTheSituation)
{
    const struct {
        const char* modo;
        // What ProcessaNFe returns. True does not mean authorised: a denied note gives true as
        // well, and so does code 999, which leaves the note pending.
        bool concluido;
        const char* mensagem;
        // The expected state shows which answers are final. Codes 225 and 999 and the pause leave
        // the note pending, a denial closes it, and an error at the protocol step still ends with
        // the note authorised.
        const char* estado;
    } casos[]{
        {"error key", false, "Falha na obtenção da Chave da NF-e.\nDetalhes: \n\nFalha provocada", "|F|"},
        {"error batch", false, "Número de Lote", "|F|"},
        {"error receipt", false, "número do Recibo", "|F|"},
        {"error protocol", true, "número do Protocolo", "A|F|F"},
        {"paused", false, "108 - Serviço Paralisado", "|F|"},
        {"reject 225", false, "225 - ", "|F|"},
        {"reject 999", true, "999 - ", "|F|"},
        {"deny", true, "302 - Uso Denegado", "D|C|"},
    };
    for (const auto& caso : casos) {
        SCOPED_TRACE(caso.modo);
        const int nota = GravaNotaParaEnvio(banco);
        transmissor.modo(caso.modo);
        EXPECT_EQ(ProcessaNFe(banco, nota), caso.concluido);
        EXPECT_THAT(ultima(), Contem(caso.mensagem));
        EXPECT_EQ(estado(nota), caso.estado);
        // Only what the transmitter itself refused can be corrected.
        const bool ficouAqui = QStringList{"error key", "error batch"}.contains(caso.modo);
        // The environment is filled in once the batch has been handed over, so an empty one tells
        // a note that never left from one whose answer is missing.
        EXPECT_EQ(coluna(nota, "ambiente"), ficouAqui ? "" : "H");
        if (QString(caso.estado) == "|F|") {
            EXPECT_EQ(banco.escalar(Sql("SELECT " + SituacaoNFe::naLista + " FROM fc_nf n WHERE codigo = $1", {nota}))
                          .texto(),
                      ficouAqui ? "Não enviada" : "Sem resposta");
            // A pending note cannot be cancelled, and the advice depends on how far it got: void
            // the number if it never left, otherwise ask for its situation first.
            EXPECT_THAT(falhaDe([&] { cancela(nota); }),
                        Contem(ficouAqui ? "\nInutilize o número da NF-e." : "\nVerifique a situação da NF-e e"));
        }
    }

    transmissor.modo("error query");
    // Codes 2 and 3 are used as the second and third notes of the loop, so adding or reordering
    // cases above changes which notes these checks touch.
    EXPECT_EQ(consulta(2), -1);
    // A note that already has a key is asked about before it is sent again. When that query fails,
    // the sending stops, because going on blindly could duplicate the note.
    EXPECT_FALSE(ProcessaNFe(banco, 2));
    EXPECT_THAT(ultima(), Contem("Falha ao consultar a situação da NF-e.\nFalha provocada"));
    transmissor.normal();
    // 217 says that the authority does not know the key. That settles a pending note as rejected,
    // free to be sent again.
    EXPECT_EQ(consulta(2), 217);
    EXPECT_EQ(estado(2), "R|C|");
    // The same 217 must not undo a note already recorded as authorised.
    banco.ExecutaSQL("UPDATE fc_nf SET nfe_sit = 'A' WHERE codigo = 3");
    EXPECT_EQ(consulta(3), 217);
    EXPECT_EQ(estado(3), "A|F|");
}

TEST_F(EnvioDaNFe, SilenceAtAnyStepEndsWithOneAuthorisedNote)
{
    // Each mode is paired with the text of the status shown while waiting at the step it breaks,
    // which is where comSilencio shortens the limit. A wrong pairing would leave that wait at its
    // normal length.
    const std::pair<const char*, const char*> casos[]{
        {"stopped", "da Chave"},       {"silent key", "da Chave"},          {"drop key", "da Chave"},
        {"silent batch", "do Lote"},   {"drop batch", "do Lote"},           {"silent receipt", "do Recibo"},
        {"drop receipt", "do Recibo"}, {"silent protocol", "do Protocolo"}, {"drop protocol", "do Protocolo"}};
    int emitidas = 0;
    for (const auto& [modo, espera] : casos) {
        SCOPED_TRACE(modo);
        const int nota = GravaNotaParaEnvio(banco);
        EXPECT_THAT(comSilencio(modo, espera, [&] { ProcessaNFe(banco, nota); }),
                    testing::Contains(Contem(semResposta)));
        // A request left in the folder could be picked up after the program gave up on it, so
        // giving up must also remove it.
        EXPECT_THAT(ListaArquivos(transmissor.envio(), "*"), IsEmpty());
        // After the protocol's silence, the sending's own query has usually found the note already.
        if (estado(nota) == "|F|") {
            // A stopped transmitter took nothing, so the note never left; in the other modes it
            // may have.
            EXPECT_EQ(coluna(nota, "ambiente"), QString(modo) == "stopped" ? "" : "H");
            // From another store's workstation.
            const QScopedValueRollback loja(SessaoAtual().filial.cnpj, QString("11444777000161"));
            EXPECT_TRUE(ProcessaNFe(banco, nota));
        }
        EXPECT_EQ(estado(nota), "A|F|F");
        // Exactly one more authorised note per case, whether or not a retry was needed. It is an
        // ASSERT because the next line takes the last element, which an empty list does not have.
        ASSERT_THAT(transmissor.autorizadas(), SizeIs(++emitidas));
        // The key in the database must be the one that was authorised, or the note could be
        // neither printed nor cancelled later.
        EXPECT_EQ(transmissor.autorizadas().last(), coluna(nota, "nfe_key"));
        EmitirDANFE(banco, coluna(nota, "nfe_key"));
        EXPECT_EQ(transmissor.danfes(emitidas).last()[0], "ok");
    }
}

TEST_F(EnvioDaNFe, ARejectionThatNamesTheEarlierKeyRecordsThatNote)
{
    const int nota = GravaNotaParaEnvio(banco);
    // Leaves the note pending under its first key, with the batch already delivered.
    comSilencio("drop receipt", "do Recibo", [&] { ProcessaNFe(banco, nota); });
    const QString primeira = coluna(nota, "nfe_key");

    // The query gets there ahead of the note.
    OperadorAtento atento;
    atento.trecho = "Processando retorno";
    atento.acao = [&] {
        // Plants an answer of 217 where the transmitter's reply to the query is expected. The
        // program then believes that the first key is unknown and sends the note again, so only
        // the authority's rejection can lead it back to the earlier note.
        GravaArquivo(transmissor.retorno() + primeira + "-sit.xml",
                     "<retConsSitNFe><cStat>217</cStat></retConsSitNFe>");
    };
    const UsaOperador emUso(atento);
    EXPECT_TRUE(ProcessaNFe(banco, nota));
    EXPECT_THAT(atento.mensagens, IsEmpty());
    EXPECT_EQ(estado(nota), "A|F|F");
    // The key of the second attempt must not remain in the row, since the note that exists is the
    // first one.
    EXPECT_EQ(coluna(nota, "nfe_key"), primeira);
    EXPECT_THAT(transmissor.autorizadas(), ElementsAre(primeira));
}

TEST_F(EnvioDaNFe, WhileOneWorkstationSendsAnotherCanNeitherSendNorSave)
{
    const int nota = GravaNotaParaEnvio(banco);
    // A second connection plays the other workstation, because a lock held by a connection would
    // not stop that same connection.
    Banco outra(endereco);
    // Does what saving a note does first: inside a transaction, requires that nobody is sending
    // it. It throws when somebody is.
    const auto salva = [&] {
        Transacao transacao(outra);
        ExigeNotaForaDeEnvio(outra, nota);
    };
    OperadorAtento atento;
    atento.trecho = "do Recibo";
    atento.acao = [&] {
        // The exclusion does not rest on an open transaction, which would otherwise last as long
        // as the wait for the authority.
        EXPECT_FALSE(banco.emTransacao());
        // Messages of the second workstation go to the fixture's operator while these calls run,
        // then atento takes over again.
        const UsaOperador daOutra(operador);
        EXPECT_THAT(falhaDe([&] { ProcessaNFe(outra, nota); }), Contem("em outra estação"));
        EXPECT_THAT(falhaDe([&] { ConsultaSituacaoNFe(outra, coluna(nota, "nfe_key"), false); }),
                    Contem("em outra estação"));
        EXPECT_THAT(falhaDe(salva), Contem("está sendo enviada"));
    };
    {
        const UsaOperador emUso(atento);
        EXPECT_TRUE(ProcessaNFe(banco, nota));
    }
    // Without this, a wait that never came would skip every check inside the action and the test
    // would still pass.
    EXPECT_FALSE(atento.acao);
    // Once the sending is over the note is free again, so this must not throw.
    salva();
    EXPECT_EQ(falhaDe([&] { ProcessaNFe(outra, nota); }), jaEmUso);
    EXPECT_THAT(transmissor.autorizadas(), SizeIs(1));
}

TEST_F(EnvioDaNFe, ASendingDoesNotGoOnWithoutItsLockAndTheNextTryRecordsTheNote)
{
    const int nota = GravaNotaParaEnvio(banco);
    CaboDeRede cabo(endereco);
    // The connection now runs through the simulated cable, so that the test can break it in the
    // middle of a sending.
    banco.conecta(cabo.endereco());
    OperadorAtento atento;
    atento.trecho = "do Recibo";
    // The break comes while the receipt is awaited, after the batch was delivered. The lock goes
    // with the connection, and another workstation could take the note, so the sending must stop
    // with an exception rather than reconnect and carry on.
    atento.acao = [&] { cabo.fica(CaboDeRede::Estado::Pisca); };
    {
        const UsaOperador emUso(atento);
        EXPECT_THROW(ProcessaNFe(banco, nota), ConexaoPerdida);
    }
    ASSERT_TRUE(banco.reconecta());
    EXPECT_EQ(estado(nota), "|F|");

    // This break comes before the sending has taken its lock, so reconnecting loses nothing and
    // the operation may proceed.
    cabo.fica(CaboDeRede::Estado::Pisca);
    EXPECT_TRUE(ProcessaNFe(banco, nota)) << "nothing was held yet";
    EXPECT_EQ(estado(nota), "A|F|F");
    // Two tries, one note: the second records what the first had set in motion.
    EXPECT_THAT(transmissor.autorizadas(), SizeIs(1));
}

TEST_F(EnvioDaNFe, AFailedBookingLeavesTheNoteAuthorised)
{
    // A check that is false for every row makes any booking in fc_regs fail, while the rest of the
    // database goes on working.
    banco.ExecutaSQL("ALTER TABLE fc_regs ADD CHECK (false)");
    // The authorisation must survive the failed booking, because the authority has already granted
    // it. Only the third part of the state, which a booked note has as F, stays empty.
    EXPECT_EQ(estado(autorizada()), "A|F|");
    EXPECT_THAT(ultima(), Contem("não foi escriturada"));
}

TEST_F(EnvioDaNFe, ARefusedCancellationOrVoidingChangesNothing)
{
    const int emitida = autorizada();
    const int pendente = GravaNotaParaEnvio(banco);
    for (const auto& [modo, mensagem] :
         {std::pair{"reject 501", "501 - "}, {"paused", "108 - "}, {"error cancel", "provocada"}}) {
        transmissor.modo(modo);
        EXPECT_FALSE(cancela(emitida));
        EXPECT_THAT(ultima(), Contem(mensagem));
        // Turns "error cancel" into "error void" so that the same table serves both operations;
        // the other modes contain no "cancel" and stay as they are.
        transmissor.modo(QString(modo).replace("cancel", "void"));
        // Otherwise a voiding that showed nothing would pass on the message left by the
        // cancellation.
        operador.mensagens.clear();
        EXPECT_FALSE(InutilizaNumeracaoNFe(banco, pendente, motivo));
        EXPECT_THAT(ultima(), Contem(mensagem));
    }
    transmissor.normal();
    // With the transmitter answering normally, it is the authority that refuses, with 241, to void
    // the number of an authorised note.
    EXPECT_FALSE(InutilizaNumeracaoNFe(banco, emitida, motivo));
    EXPECT_THAT(ultima(), Contem("241 - "));
    EXPECT_EQ(estado(emitida), "A|F|F");
    EXPECT_EQ(estado(pendente), "|F|");
}

TEST_F(EnvioDaNFe, WhatTheAuthorityDidWithoutAnsweringIsRecordedAtTheNextTry)
{
    const int emitida = autorizada();
    const int pendente = GravaNotaParaEnvio(banco);
    const auto semRetorno = [&](const char* modo, const std::function<void()>& operacao) {
        // Exactly one message is expected: the lost answer must not be followed by a claim of
        // success or by a second error.
        EXPECT_THAT(comSilencio(modo, "Aguardando", operacao), ElementsAre(Contem(semResposta)));
    };
    semRetorno("drop letter", [&] { EnviaCCe(banco, emitida, "Uma correção perdida."); });
    EXPECT_TRUE(EnviaCCe(banco, emitida, "A correção que vale."));
    // Only the correction that was answered is kept; the lost one leaves no row behind.
    EXPECT_THAT(linhas("SELECT xcorrecao FROM fc_cce"), ElementsAre("A correção que vale."));

    semRetorno("drop cancel", [&] { cancela(emitida); });
    // The authority may have cancelled the note, but without its answer the row still says
    // authorised. The next try records the cancellation.
    EXPECT_EQ(estado(emitida), "A|F|F");
    EXPECT_TRUE(cancela(emitida));
    EXPECT_EQ(estado(emitida), "C|C|C");

    // Asked once more, a transmitter that is silent by now takes nothing back.
    const int aceita = autorizada();
    // Here the cancellation itself is answered and only the query after it meets silence. The
    // result must stay true, with the success message alone.
    EXPECT_THAT(comSilencio("silent query", "Consulta", [&] { EXPECT_TRUE(cancela(aceita)); }),
                ElementsAre("A NF-e foi cancelada na SEFAZ."));
    EXPECT_EQ(estado(aceita), "C|C|C");

    semRetorno("silent void", [&] { InutilizaNumeracaoNFe(banco, pendente, motivo); });
    EXPECT_TRUE(InutilizaNumeracaoNFe(banco, pendente, motivo));
    EXPECT_EQ(estado(pendente), "I|C|");
}

TEST_F(EnvioDaNFe, ANumberIsVoidedForTheInvoicesOwnBranch)
{
    banco.ExecutaSQL("INSERT INTO filiais (codigo, cnpj, cidade) VALUES (2, '11.222.333/0002-62', 3106200)");
    // The note belongs to branch 2 although the session does not change, so the folder and the
    // voiding must both follow the note's branch.
    const int nota = GravaNotaParaEnvio(banco, {{}}, {{"codfil", 2}});
    // The #cnpj mark is replaced by the digits of the branch's CNPJ: 11.222.333/0002-62 becomes
    // 11222333000262.
    GravaConfig("NfeEnvio", transmissor.arquivo("#cnpj"));
    EXPECT_THAT(falhaDe([&] { InutilizaNumeracaoNFe(banco, nota, motivo); }),
                Contem("Não foi possível carregar o ambiente"));
    EXPECT_TRUE(operador.viu("inválido.\n'" + transmissor.arquivo("11222333000262") + "'"));

    // Until now the folder did not exist, hence the failure above. The link makes it lead to the
    // folder that the transmitter watches.
    QFile::link(transmissor.envio(), transmissor.arquivo("11222333000262"));
    EXPECT_TRUE(InutilizaNumeracaoNFe(banco, nota, motivo));
    EXPECT_THAT(transmissor.assentos("voided"),
                ElementsAre("31" + Hoje().toString("yy") + "1122233300026255001000000001000000001"));
    EXPECT_THAT(linhas("SELECT nfe_sit, ambiente FROM fc_nf"), ElementsAre("I|H"));
}

TEST_F(EnvioDaNFe, TheDanfeProgramStartsOnlyWithItsXml)
{
    // An invoice has no key before it is sent.
    EmitirDANFE(banco, {});
    EXPECT_EQ(ultima(), "Não é possível emitir o DANFE.\nSó uma NF-e autorizada tem DANFE.");
    const QString chave = coluna(autorizada(), "nfe_key");
    // The search goes into the subfolders because the file lies in that of its month.
    const QString xml = ListaArquivos(transmissor.backup(), "*-procNFe.xml", Subpastas::Sim).value(0);
    QFile::remove(xml);
    // With somenteAviso the missing file is reported as a message, and no exception reaches the
    // caller.
    EmitirDANFE(banco, chave, {.somenteAviso = true});
    EXPECT_THAT(ultima(), Contem("XML da NF-e não encontrado."));
    // Its data was refused after it had got its key.
    transmissor.modo("error batch");
    const int recusada = GravaNotaParaEnvio(banco);
    ProcessaNFe(banco, recusada);
    EXPECT_THAT(falhaDe([&] { EmitirDANFE(banco, coluna(recusada, "nfe_key")); }),
                Contem("Só uma NF-e autorizada tem DANFE."));

    // The file exists again but holds no authorised note. Its presence is enough to start the
    // program, which then refuses the content itself.
    GravaArquivo(xml, "<NFe/>");
    // The printer's name is passed on without its outer spaces.
    EmitirDANFE(banco, chave, {.visualizar = false, .imprimir = true, .impressora = " Laser 2 "});
    EXPECT_THAT(transmissor.danfes(1),
                ElementsAre(ElementsAre("failed: not an authorised note", "Arquivo=" + xml, "Visualizar=0",
                                        "Imprimir=1", "Impressora=Laser 2")));
    GravaConfig("NfeUnidanfe", "");
    EXPECT_THAT(falhaDe([&] { EmitirDANFE(banco, chave); }), Contem("não configurado ou inválido."));
}

TEST_F(EnvioDaNFe, ALateNoteIsArchivedFromTheMonthOfItsIssue)
{
    const SefazDeTeste guarda;
    // The account and token written here must agree with the settings below, or the archive would
    // not accept the file.
    GravaLinhas(guarda.arquivo("guarda/conta"), {"a@b:s", "t"});
    GravaConfig({{"GuardaNotasNFe", "TRUE"},
                 {"GuardaNotasServidor", guarda.endereco()},
                 {"GuardaNotasToken", "t"},
                 {"NFCeArquivoCA", guarda.arquivo("autoridade.pem")},
                 {"EmailGuardaNotas", "a@b"},
                 {"SenhaGuardaNotas", "s"}});
    // The issue date is worked out before the clock moves. Done the other way round, it would fall
    // in the new month and the note would not be late.
    const int nota = GravaNotaParaEnvio(banco, {{}}, {{"emissao", Hoje().addDays(-2)}});
    AjustaRelogio(Agora().addMonths(1));
    EXPECT_TRUE(ProcessaNFe(banco, nota));
    // 150 is an authorisation granted after the deadline. It must count as authorised like any
    // other, and the note must still be booked.
    EXPECT_EQ(consulta(nota), 150);
    EXPECT_EQ(estado(nota), "A|F|F");
    // The note was issued in one month and authorised in another, so the XML reaches the archive
    // only if it is looked for under the right month.
    EXPECT_THAT(ListaArquivos(guarda.arquivo("guarda"), "*.xml"), SizeIs(1));
}

} // namespace
