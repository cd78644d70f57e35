/*
 * Exercises bulk settlements that post entries to a ledger file, and the cancelling of that file,
 * which takes them back. The fixture opens a file for the day, registers a cheque screen and
 * answers the ledger's dialogs through DialogosAutomaticos. A test creates titles with
 * LancaTitulo, takes QuitacaoEmLote from loading through selection to finaliza, and compares the
 * rows left in the tables, their columns joined by a bar. The file has to be open before a ledger
 * settlement, since the dialogs pick one from the open files. Hooks and a second connection change
 * the data in the middle of a settlement.
 */
#include "finance/support/Gerencial.h"
#include "core/Configuracao.h"
#include "finance/Telas.h"
#include "finance/extrato/LancamentoAvulso.h"
#include "finance/extrato/QuitacaoEmLote.h"
#include "finance/support/Titulos.h"
#include "support/SoTeclaEnter.h"
#include "support/TesteComLoja.h"

#include <thread>

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using enum TipoFinanc;

namespace {

/// Takes the first open file, and puts every instalment on account 6 and the whole difference on the first, account 7.
struct DialogosAutomaticos : DialogosDaBaixa {
    void abreArquivosGerenciais() override {}
    std::optional<MovimentoGerencial> selecionarMovimentoGerencial(const QList<MovimentoGerencial>& abertos) override
    {
        // QList::first needs a non-empty list, which holds because the fixture has opened a file,
        // and a test that cancels it opens another before settling through the ledger again.
        return abertos.first();
    }
    bool selecionarContaReceber(BaixaGerencial& baixa) override
    {
        for (ContasDaParcela& parcela : baixa.parcelas)
            parcela.conta = {.codigo = 6};
        // Allocates the whole difference to instalment 0 and leaves the fine's share empty, so
        // nothing remains for the other instalments.
        baixa.aloca(0, {{.codigo = 7}, baixa.aAlocar()}, {});
        // Runs with the accounts already filled in and the settlement not yet written, the moment
        // at which a test can change the database behind the dialog's back.
        if (antesDeConfirmar)
            antesDeConfirmar();
        return true;
    }

    // Empty by default, and tested before the call; assigning nullptr turns the hook off again.
    std::function<void()> antesDeConfirmar;
};

/// Has an answer of its own about the ledger, or none for Esc.
class EnterDepoisDoGerencial : public SoTeclaEnter {
public:
    explicit EnterDepoisDoGerencial(std::optional<int> noGerencial)
        : m_noGerencial(noGerencial)
    {
    }
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override
    {
        // Records the title even when the answer is Esc, so that a test can compare which
        // questions came up and in what order.
        perguntas << escolha.titulo;
        // The optional is tested, not the number in it: option 0 is a real answer and must not
        // turn into Esc.
        return m_noGerencial ? std::optional(OpcaoEscolhida{*m_noGerencial}) : std::nullopt;
    }

private:
    const std::optional<int> m_noGerencial;
};

class Gerencial : public TesteComLoja {
protected:
    Gerencial()
    {
        PreparaGerencial(banco);
        arquivo = AbreArquivoDoDia(banco, "");
        // Hands over one cheque for exactly the amount asked, so the cheques agree with the
        // settlement. Its number 77 gives the receivable it creates the document CH-000077.
        RegistraTela<TelaLancamentoCheques>([](const TelaLancamentoCheques& pedido) {
            return QList<tCheque>{{.banco = 341, .numero = 77, .valor = pedido.valor}};
        });
    }

    // Settles everything open for person 1 (receivables) or person 7 (payables) and returns the
    // operation's number. Passing another connection makes the settlement come from a second
    // workstation.
    int quitaTudo(TipoFinanc tipo, const PagamentoDoLote& pagamento, Banco& conexao = BancoCentral())
    {
        QuitacaoEmLote lote(conexao, tipo);
        // The list is loaded before anything is selected, because the selection is made on the
        // loaded rows.
        lote.Carrega(tipo == Receber ? 1 : 7, Hoje());
        lote.selecionaTodas();
        return lote.finaliza(pagamento, dialogos);
    }

    int quitaForaDoArquivo(const PagamentoDoLote& pagamento)
    {
        // With this setting off the settlement writes no ledger entry. It goes back to TRUE
        // afterwards because the same test may settle into the file again.
        GravaConfig("GrBaixaAutomatizada", "FALSE");
        const int operacao = quitaTudo(Receber, pagamento);
        GravaConfig("GrBaixaAutomatizada", "TRUE");
        return operacao;
    }

    /// Runs the second while another workstation has done the first and not yet committed.
    void emDisputa(const std::function<void(Banco&)>& primeira, const std::function<void()>& segunda)
    {
        Banco outro(endereco);
        Transacao transacao(outro);
        primeira(outro);
        // Declared last, so it is destroyed first: its destructor joins the thread before the
        // transaction and the connection go away. The 300 ms give the second settlement time to
        // start and run into the uncommitted one.
        const std::jthread confirmaDepois([&] {
            std::this_thread::sleep_for(300ms);
            transacao.confirma();
        });
        segunda();
    }

    DialogosAutomaticos dialogos;
    int arquivo = 0;
};

TEST_F(Gerencial, AnAccountIsSyntheticOnlyWhenTheNextBeginsWithItsPrefix)
{
    EXPECT_THAT(ContasAnaliticas(banco, "codigo <= 5"), ElementsAre("1.01.01.00.00", "1.01.02.00.00", "2.01.00.00.00"));
    // With these accounts inactive, the default call no longer sees anything below 1.00.00.00.00,
    // which therefore counts as analytic. The empty condition brings the inactive ones back, and
    // the first analytic account is 1.01.01.00.00 again.
    banco.ExecutaSQL("UPDATE gr_placon SET inativar = 1 WHERE codigo IN (2, 3, 4, 9)");
    EXPECT_EQ(ContasAnaliticas(banco).first(), "1.00.00.00.00");
    EXPECT_EQ(ContasAnaliticas(banco, {}).first(), "1.01.01.00.00");
}

TEST_F(Gerencial, AnAllocationIsRefusedUntilItsAccountsAndAmountsAgree)
{
    const ContaGerencial analitica{.conta = "3.02.00.00.00"}, sintetica{.conta = "1.01.00.00.00"};
    // The total to allocate is 10. A negative amount gets the same message as zero, an account
    // without an amount and an amount without an account are refused separately, and 6 + 4.01 =
    // 10.01 exceeds the total by one cent.
    const std::tuple<ValorEmConta, ValorEmConta, const char*> casos[] = {
        {{sintetica, 6}, {}, "Conta Analítica"},
        {{analitica, -1}, {}, "O valor não pode ser zero!"},
        {{analitica, 6}, {sintetica, 4}, "Conta Analítica"},
        {{analitica, 6}, {analitica, 0}, "Preencha o valor de multa!"},
        {{analitica, 6}, {{}, 4}, "Preencha uma conta de multa!"},
        {{analitica, 6}, {analitica, 4.01_rs}, "maiores que o total"},
    };
    for (const auto& caso : casos)
        EXPECT_THAT(falhaDe([&] { ConfereAlocacao(banco, get<0>(caso), get<1>(caso), 10); }), Contem(get<2>(caso)));

    BaixaGerencial baixa{.descAcres = 10, .parcelas = {{}, {}}};
    baixa.aloca(0, {analitica, 6}, {analitica, 4});
    // An instalment's own allocation does not count against it: instalment 0 holds 6 + 4 and may
    // still redistribute all 10, while instalment 1 finds 10 - 10 = 0.
    EXPECT_EQ(baixa.disponivelPara(0), 10_rs);
    EXPECT_EQ(baixa.disponivelPara(1), 0_rs);
}

TEST_F(Gerencial, CancellingAFileReopensItsPayableAndLeavesTheReceivablesOperationOfTheSameNumber)
{
    LancaTitulo(banco, {.valor = 40_rs});
    LancaTitulo(banco, {.valor = 100_rs, .resp = 7, .tipo = Pagar});
    EXPECT_EQ(quitaForaDoArquivo({.dinheiro = 40_rs}), 1);
    // Receivables and payables number their operations separately, so both settlements get number
    // 1. Cancelling must therefore go by the type as well as the number.
    EXPECT_EQ(quitaTudo(Pagar, {.descAcres = DescAcresDoLote(100_rs, -10_rs, true)}), 1);
    // The payable enters as a debit of 100, and its discount as a separate credit of 10 that has
    // no operation of its own and points to entry 1 through id_vinc.
    EXPECT_THAT(linhas("SELECT seq, movto, valor, flagdesc, codquitacao, id_vinc FROM gr_arqi ORDER BY seq"),
                ElementsAre("1|D|100|0|1|0", "2|C|10|1|0|1"));
    EXPECT_THAT(linhas("SELECT posicao, grconta FROM pagar"), ElementsAre("PG|6"));

    CancelaLoteGerencial(banco, arquivo);
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM pagar"), ElementsAre("AB|100"));
    EXPECT_THAT(linhas("SELECT r.posicao, o.posicao, o.localop FROM receber r, recop o"), ElementsAre("PG|F|P"));
    // The first cancelling closed the file for good, and a second one is refused because the file
    // is no longer open.
    EXPECT_THAT(falhaDe([&] { CancelaLoteGerencial(banco, arquivo); }), Contem("somente a lotes em \"Aberto\""));
}

TEST_F(Gerencial, AFileWhoseChequeWasPaidElsewhereStandsAndOneHoldingBothIsUndone)
{
    LancaTitulo(banco, {.valor = 100_rs});
    quitaTudo(Receber, {.cheque = 100_rs});
    // The first settlement turned the debt into the receivable CH-000077; this one pays that
    // cheque outside the file. Undoing the file would have to cancel a cheque that has been paid,
    // hence the refusal.
    const int deFora = quitaForaDoArquivo({.dinheiro = 100_rs});
    EXPECT_THAT(falhaDe([&] { CancelaLoteGerencial(banco, arquivo); }), Contem("CH-000077"));
    // UNION ALL keeps both PG rows; a plain UNION would merge them and hide one of the two titles.
    EXPECT_THAT(linhas("SELECT posicao FROM receber UNION ALL SELECT posicao FROM gr_arq"),
                ElementsAre("PG", "PG", "A"));

    tCtrlFinanc(banco).Estorna(deFora, Receber);
    // Now the cheque is paid inside the same file, so cancelling can undo both operations: the
    // debt reopens with 100 and the cheque is cancelled.
    quitaTudo(Receber, {.dinheiro = 100_rs});
    CancelaLoteGerencial(banco, arquivo);
    EXPECT_THAT(linhas("SELECT docto, posicao, valorab FROM receber ORDER BY codigo"),
                ElementsAre("VE-000123|AB|100", "CH-000077|CA|100"));
}

TEST_F(Gerencial, ADebtPaidSinceStaysPaidWhenAPaymentOfItsInterestIsUndone)
{
    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}});
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-10)});
    operador.responde("Ficarão em aberto R$ 100,00.", true);
    // Ten days late at 2% plus 0.33% a day makes 2.00 + 3.30 = 5.30, so this payment covers the
    // surcharge alone and leaves the 100 open. The other payment settles those, and undoing the
    // 5.30 must not reopen them.
    quitaTudo(Receber, {.descAcres = 5.30_rs, .dinheiro = 5.30_rs});
    quitaForaDoArquivo({.dinheiro = 100_rs});
    CancelaLoteGerencial(banco, arquivo);
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber"), ElementsAre("PG|0"));
}

TEST_F(Gerencial, AnEntryWithoutAnOperationUndoesOnlyTheLedgersOwnPayment)
{
    LancaTitulo(banco, {.valor = 50_rs});
    LancaTitulo(banco, {.valor = 30_rs});
    // Both entries belong to file 1 and carry no operation, but the second title's payment has
    // processo 9. Only the first payment matches the file, so only the first title reopens.
    banco.executaRoteiro(R"(UPDATE receber SET posicao = 'PG', valorab = 0;
        INSERT INTO recebido (codigo, valor, flagprocess, processo) VALUES (1, 50, 'GE', 1), (2, 30, 'GE', 9);
        INSERT INTO gr_arqi (codigo, seq, movto, codfinanc) VALUES (1, 1, 'C', 1), (1, 2, 'C', 2))");
    CancelaLoteGerencial(banco, arquivo);
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber ORDER BY codigo"), ElementsAre("AB|50", "PG|0"));
    EXPECT_THAT(linhas("SELECT codigo FROM recebido"), ElementsAre("2"));
}

TEST_F(Gerencial, AnAttemptThatStopsWritesNothingAndLeavesTheFineAndInterestAsComputed)
{
    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}});
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-10)});
    LancaTitulo(banco, {.valor = 150_rs});
    // One lote serves all the attempts, which proves that a refused finaliza leaves it fit for
    // another try.
    QuitacaoEmLote lote(banco, Receber);
    EXPECT_THAT(falhaDe([&] { lote.Carrega(1, Hoje().addDays(1)); }), Contem("maior que data atual"));
    lote.Carrega(1, Hoje());
    // Selects the second row, the 150 that are not late. The late first row stays out, so its
    // surcharge must survive every attempt.
    lote.alternaSelecao(1);
    const auto recusa = [&](const PagamentoDoLote& pagamento) {
        return falhaDe([&] { lote.finaliza(pagamento, dialogos); });
    };
    EXPECT_THAT(recusa({.dinheiro = 100_rs, .cheque = 50.01_rs}), Contem("Informado: R$ 150,01"));
    // A difference without any payment has to be refused before the dialogs open, so reaching the
    // hook is itself a failure.
    dialogos.antesDeConfirmar = [] { ADD_FAILURE() << "accounts asked for a settlement without its payment"; };
    EXPECT_THAT(recusa({.descAcres = 9_rs}), Contem("não informado"));
    // Changes the open amount after the lote was loaded. 150 + 9 = 159 is the right payment, so
    // the refusal can come only from the title no longer matching.
    dialogos.antesDeConfirmar = [&] { banco.ExecutaSQL("UPDATE receber SET valorab = 149 WHERE codigo = 2"); };
    EXPECT_THAT(recusa({.descAcres = 9_rs, .dinheiro = 159_rs}), Contem("alterado ou quitado"));
    banco.ExecutaSQL("UPDATE receber SET valorab = 150 WHERE codigo = 2");
    dialogos.antesDeConfirmar = [&] { CancelaLoteGerencial(banco, arquivo); };
    EXPECT_THAT(recusa({.dinheiro = 150_rs}), Contem("não está mais aberto"));
    EXPECT_THAT(linhas("SELECT codigo FROM recop UNION ALL SELECT codigo FROM gr_arqi"), IsEmpty());
    EXPECT_EQ(lote.linha(0).juros, 5.30_rs);

    // The previous attempt cancelled the file, so a new one has to be open before the lote can
    // settle.
    AbreArquivoDoDia(banco, "");
    dialogos.antesDeConfirmar = nullptr;
    operador.responde("Ficarão em aberto R$ 50,00.", true);
    lote.finaliza({.dinheiro = 100_rs}, dialogos);
    EXPECT_THAT(linhas("SELECT valor FROM gr_arqi"), ElementsAre("100"));
}

TEST_F(Gerencial, ASettlementAsksOnceBeforeAnyChequeAndEnterAloneNeitherPaysSeveralBillsNorLeavesARest)
{
    const QString doGerencial = "Deseja fazer baixa no Gerencial?", cheques = "Cheques",
                  varias = "Serão quitados 3 documentos, no total de R$ 300,00.\nDeseja continuar?",
                  resto = "Ficarão em aberto R$ 40,00.\nDeseja continuar?",
                  semSinal = ", com R$ 10,00 de acréscimo.\nUm desconto se digita com o sinal de menos.\n"
                             "Deseja continuar?",
                  taxa = "Ficarão em aberto R$ 40,00.\nSe é a taxa do cartão, tecle Não e digite-a em "
                         "\"Desc. (-) / Acrésc.\", com o sinal de menos.\nDeseja continuar?";
    // The questions depend on the number of bills, a positive difference and a rest left open: 200
    // + 60 against 300 leaves 40. A CT document adds the hint about the card's fee.
    const struct {
        TipoFinanc tipo;
        int documentos;
        PagamentoDoLote pagamento;
        QString pergunta, comDialogos; ///< The second when the ledger's dialogs list the bills.
        QString docto = "VE-000123";
    } casos[] = {
        {Pagar, 1, {}, "", ""},
        {Pagar, 3, {}, varias, ""},
        {Pagar, 1, {.descAcres = 10}, "Serão pagos R$ 110,00" + semSinal, ""},
        {Pagar, 1, {.descAcres = -10}, "", ""},
        {Pagar, 3, {.descAcres = 10}, "Serão quitados 3 documentos, no total de R$ 310,00" + semSinal, ""},
        {Receber, 1, {.dinheiro = 100}, "", ""},
        {Receber, 3, {.dinheiro = 200, .cheque = 100}, "", ""},
        {Receber, 1, {.dinheiro = 60}, resto, resto},
        {Receber, 3, {.dinheiro = 200, .cheque = 60}, resto, resto},
        {Receber, 3, {.dinheiro = 260}, taxa, taxa, "CT-000123"},
    };
    const struct {
        const char *ligado, *pergunta;
        std::optional<int> resposta;
    } gerencial[] = {
        {"FALSE", "TRUE", {}}, {"TRUE", "FALSE", {}}, {"TRUE", "TRUE", 0}, {"TRUE", "TRUE", 1}, {"TRUE", "TRUE", {}}};
    // Runs all ten cases under five ledger situations: switched off, on without asking, and on
    // with the answers 0, 1 and Esc.
    for (const auto& [ligado, pergunta, resposta] : gerencial) {
        GravaConfig({{"GrBaixaAutomatizada", ligado}, {"GrBaixaAutoPergunta", pergunta}});
        const bool perguntado = ConfigLigada("GrBaixaAutomatizada") && ConfigLigada("GrBaixaAutoPergunta");
        const bool desistiu = perguntado && !resposta;
        // Answer 1 settles without the ledger. An empty answer also differs from 1, but then
        // desistiu is true and this value is not consulted.
        const bool comDialogos = ConfigLigada("GrBaixaAutomatizada") && resposta != 1;
        for (const auto& caso : casos) {
            banco.executaRoteiro("DELETE FROM receber; DELETE FROM pagar");
            for (int parcela = 1; parcela <= caso.documentos; ++parcela)
                LancaTitulo(banco,
                            {.valor = 100,
                             .resp = caso.tipo == Pagar ? 7 : 1,
                             .docto = caso.docto,
                             .parcela = parcela,
                             .tipo = caso.tipo});
            const QString daQuitacao = desistiu ? "" : comDialogos ? caso.comDialogos : caso.pergunta;
            // Enter alone does not confirm a settlement question, so a case goes through exactly
            // when no such question is expected and the ledger's was not left with Esc.
            const bool quita = !desistiu && daQuitacao.isEmpty();
            QStringList esperadas{perguntado ? doGerencial : "", daQuitacao,
                                  quita && caso.pagamento.cheque > 0 ? cheques : ""};
            // Drops the placeholders of questions that do not apply; what remains keeps the order
            // ledger, settlement, cheques.
            esperadas.removeAll("");

            EnterDepoisDoGerencial enter(resposta);
            const UsaOperador emUso(enter);
            // Registered again for each case because it notes the cheque screen in that case's own
            // enter.
            RegistraTela<TelaLancamentoCheques>([&](const TelaLancamentoCheques& pedido) {
                enter.perguntas << cheques;
                return QList<tCheque>{{.banco = 341, .numero = 77, .valor = pedido.valor}};
            });
            EXPECT_EQ(Protege([&] { quitaTudo(caso.tipo, caso.pagamento); }), quita);
            EXPECT_EQ(enter.perguntas, esperadas) << caso.documentos << ligado << pergunta;
        }
    }
}

TEST_F(Gerencial, ASettlementWritesOnlyTheBearerThatWasChosenInIt)
{
    for (const int parcela : {1, 2})
        LancaTitulo(banco, {.valor = 10_rs, .parcela = parcela});
    QuitacaoEmLote lote(banco, Receber);
    lote.Carrega(1, Hoje());
    lote.selecionaTodas();
    lote.trocaPortador(0, 3, false);
    // Another user changes bearer and note after the lote was loaded. The first title gets the
    // chosen bearer 3, with the note extended and naming the loaded bearer 1; the second keeps
    // both changes, since nothing was chosen for it.
    banco.ExecutaSQL("UPDATE receber SET portador = 2, obs = 'Só à tarde.'");
    lote.finaliza({.dinheiro = 20_rs}, dialogos);
    EXPECT_THAT(linhas("SELECT portador, obs FROM receber ORDER BY codigo"),
                ElementsAre(Contem("3|Só à tarde. - Portador alterado de 1."), "2|Só à tarde."));
}

TEST_F(Gerencial, OnlyATillsSettlementWritesTheTillsAccount)
{
    // The setting holds a code followed by a description, and the code 3 is what gets written.
    GravaConfig("GrCodigoContaEcf", "3 - VENDAS");
    tCtrlFinanc controle(banco);
    for (const char* origem : {"E", "P"}) {
        const int titulo = LancaTitulo(banco, {.valor = 10_rs});
        controle.Extrato(1, "AB", Hoje());
        controle.SelecionaItem(titulo, true);
        // Index 0 is the title just created, as the one from the previous round is already paid.
        // Origin E replaces this account 6 by the till's 3, while P keeps it.
        controle.itens()[0].grConta = 6;
        controle.Quitar({.origem = origem, .dinheiro = 10_rs});
    }
    EXPECT_THAT(linhas("SELECT grconta FROM receber ORDER BY codigo"), ElementsAre("3", "6"));
}

TEST_F(Gerencial, TwoWorkstationsNeverShareAnEntryNumberNorEnterOneDocumentTwice)
{
    LancaTitulo(banco, {.valor = 40_rs});
    LancaTitulo(banco, {.valor = 100_rs, .resp = 7, .tipo = Pagar});
    // The second settlement starts while the first has an uncommitted entry, and still has to end
    // up with number 2 instead of taking 1 as well.
    emDisputa([&](Banco& outro) { quitaTudo(Pagar, {}, outro); }, [&] { quitaTudo(Receber, {.dinheiro = 40_rs}); });
    EXPECT_THAT(linhas("SELECT seq, movto FROM gr_arqi ORDER BY seq"), ElementsAre("1|D", "2|C"));

    const LancamentoAvulso conta{.docto = "AB-000001", .resp = 1, .emissao = Hoje(), .parcelas = {{1, Hoje(), 10}}};
    // The same document is written from both connections: the first call reports success, the
    // second returns false without adding a row.
    emDisputa([&](Banco& outro) { EXPECT_TRUE(GravaLancamentoAvulso(outro, conta)); },
              [&] { EXPECT_FALSE(GravaLancamentoAvulso(banco, conta)); });
    EXPECT_THAT(linhas("SELECT count(*) FROM receber WHERE docto = 'AB-000001'"), ElementsAre("1"));
}

} // namespace
