/*
 * Drives the finance screens by typed text and function keys, then checks what they show, what
 * they print and which rows they leave in the database. The tests run on one fixture, which enters
 * two debts of the same customer before each test, so most amounts below derive from 100,00
 * overdue and 50,00 not overdue. Answers to questions and handlers for dialogs are set up first,
 * and the key that brings them up comes after. Handlers are nested where one dialog opens another.
 * Some tests change rows by SQL between two keys, to show what a screen does when its data has
 * moved on.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "finance/Credito.h"
#include "finance/Telas.h"
#include "finance/boleto/Boletos.h"
#include "finance/forms/CtrlChequeReg.h"
#include "finance/forms/TelasFinanceiras.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "finance/forms/extrato/FormFinancFiltroExtrato.h"
#include "finance/forms/extrato/FormFinancQuitacaoLtReg.h"
#include "finance/forms/extrato/FormFinancRegAvulso.h"
#include "finance/forms/gerencial/DialogosDaBaixa.h"
#include "finance/forms/gerencial/FormGr_MovtoArqReg.h"
#include "finance/support/Gerencial.h"
#include "finance/support/Titulos.h"
#include "platform/Formatos.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;
using enum TipoFinanc;

namespace {

// Each test gets a fresh fixture, so codes restart: the two debts of the constructor are
// receivables 1 and 2, and the first settlement is number 1. Tests rely on these codes in their
// SQL, so an extra debt entered here would shift them.
class TelasDoExtrato : public TesteComLoja {
protected:
    TelasDoExtrato()
    {
        RegistraTelasFinanceiras();
        entraComo(1);
        // These rates give the charges used throughout. The 100,00 debt is ten days late: 2% is
        // 2,00, and 0,33% for each of 10 days is 3,30, so it stands at 105,30. With the 50,00 that
        // carries no charge, the customer owes 155,30.
        GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}, {"PORTCC", "1"}});
        LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-10), .processo = 5});
        // Shares process 5 with the first debt, so a sale with code 5, or boletos issued for
        // process 5, concern both instalments.
        LancaTitulo(banco, {.valor = 50_rs, .parcela = 2, .processo = 5});
    }

    // Removes the message it returns, so a second call gives the one before it, or an empty text
    // when none is left. An empty result is how the tests state that a step had no complaint.
    QString aviso() { return operador.mensagens.isEmpty() ? QString() : operador.mensagens.takeLast(); }

    // Gives only the last message. A key that raised none returns an older unread message if there
    // is one, so a test has to read each expected message before it checks for an empty text.
    QString avisoDe(QKeyCombination tecla)
    {
        tela::tecla(tecla);
        return aviso();
    }

    /// Confirms a dialog, and gives what it had to say.
    QString processa()
    {
        // The answer has to be waiting before F7, because the question comes up while the key is
        // still being handled.
        operador.responde("Dados OK?", true);
        return avisoDe(Qt::Key_F7);
    }

    // The handler has to be registered before the key, which opens the list and returns only once
    // it has closed. It captures by copy, so that it holds its own text whenever it runs.
    void escolheNaLista(QKeyCombination tecla, const QString& texto)
    {
        tela::aoAbrir<TFormConsulta>([=](auto&) { tela::digita(texto + "\n"); });
        tela::tecla(tecla);
    }

    // Works on the tab control of the statement. Tab 0 holds the open debts, tab 1 the settled
    // ones and tab 5 the cash sales.
    void vaiParaAba(int indice) { tela::controle<QTabWidget>("pgControl").setCurrentIndex(indice); }
    QString aba(int indice) { return tela::controle<QTabWidget>("pgControl").tabText(indice); }

    // Fills the person and the day of the settlement, then passes the next field with a blank
    // Enter, which loads the list. Nothing is selected yet: F6 toggles the current row and F8
    // takes them all.
    void pesquisa(int pessoa) { tela::digita(QString("%1\n%2\n\n").arg(pessoa).arg(hoje)); }

    // Computed when the fixture is built. A test that moves the clock with AjustaRelogio still has
    // the former day here, and therefore writes its own dates.
    const QString hoje = Hoje().toString("ddMMyyyy");
    const QKeyCombination imprimir = Qt::CTRL | Qt::Key_P;
};

// Follows one settlement through its whole life: refused halfway, posted to the ledger, consulted
// from the statement, printed and undone. The later steps rest on operation 0001 and on the ledger
// rows of the earlier ones, so their order matters.
TEST_F(TelasDoExtrato, ADebtIsSettledIntoTheLedgerShownAndReopenedByCancellingTheDayFile)
{
    PreparaGerencial(banco);
    AbreArquivoDoDia(banco);
    GravaConfig({{"GrBaixaAutoPergunta", "TRUE"}, {"GrCodigoContaEcf", "3"}});
    // Only the second instalment has an account and a cost centre beforehand. The dialog must
    // therefore still ask for those of the first, and keep 6 and 1 for the second.
    banco.ExecutaSQL("UPDATE receber SET grconta = 6, grcentrocusto = 1 WHERE parcela = 2");

    TFormFinancQuitacaoLtReg quitacao(Receber);
    tela::mostra(quitacao);
    pesquisa(1);
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(tela::texto("edtValorTot"), "155,30");
    tela::preenche("edtDinheiro", "155,30\n");
    tela::fotografa(quitacao, "quitacao-em-lote");

    // Leaving the question without a choice cancels the whole settlement, not just its ledger
    // part: the count of zero proves that nothing was written before the question.
    operador.escolhera("Deseja fazer baixa no Gerencial?", std::nullopt);
    EXPECT_EQ(avisoDe(Qt::Key_F7), "Operação Cancelada!");
    EXPECT_EQ(linhas("SELECT count(*) FROM recebido"), QStringList{"0"});

    operador.escolhera("Deseja fazer baixa no Gerencial?", OpcaoEscolhida{0, {}});
    operador.escolhera("1 movimento encontrado", OpcaoEscolhida{0, {}});
    // F7 is pressed after each step on purpose, as the dialog names one missing thing at a time:
    // first the account, then the cost centre, then the surcharge that has not been posted.
    tela::aoAbrir<TFormFinancGrSelecionaConta>([&](auto&) {
        EXPECT_THAT(processa(), Contem("Insira a conta para todos os registros!\nFalta em "));
        escolheNaLista(Qt::Key_F2, "vendas");
        EXPECT_THAT(processa(), Contem("Insira centro de custo para todos os registros!\nFalta em "));
        escolheNaLista(Qt::Key_F3, "loja");
        EXPECT_THAT(processa(), Contem("Faça lançamento de todo o valor"));
        tela::aoAbrir<TFormFinancGrSelecionaContaAcrescimoDesconto>([&](auto&) {
            tela::digita("j\n\n");
            EXPECT_THAT(processa(), Contem("\"Juros/Acréscimo\""));
            // The surcharge of 5,30 has to be spread in full: 3,30 as interest and 2 as fine. The
            // label then reads 0,00 left to post, and only then does F7 let the outer dialog
            // close.
            tela::digita("3,30\n\n303000000\n2\n");
            EXPECT_EQ(processa(), "");
        });
        tela::tecla(Qt::Key_F4);
        EXPECT_EQ(tela::texto("lblTotalDescAcres"), "Acréscimo: 0,00 a lançar");
        EXPECT_EQ(processa(), "");
    });
    EXPECT_EQ(avisoDe(Qt::Key_F7), "");
    EXPECT_EQ(tela::foco(), "edtResp");
    // The form is ready for another person after saving, so the number of the operation is given
    // in the status bar and not in a message that would need an answer.
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("Quitação nº 0001 gravada"));
    // The 5,30 is shared in proportion to the debts, not charged to the late one alone: 5,30 x 100
    // / 150 is 3,53, and the remaining 1,77 goes to the 50,00. The join to recop has no condition,
    // which works because there is a single operation.
    EXPECT_THAT(
        linhas("SELECT descacres, localop, grconta FROM recebido JOIN receber USING (codigo), recop ORDER BY 1"),
        ElementsAre("1.77|L|6", "3.53|L|6"));
    // In the ledger the debts go at face value, with interest and fine in rows of their own: 100 +
    // 3,30 + 2 + 50 is the 155,30 received.
    EXPECT_THAT(
        linhas("SELECT movto, valor, conta1, conta2, cntcusto, historico FROM gr_arqi ORDER BY seq"),
        ElementsAre("C|100|3|6|1|VENDAS", "C|3.3|3|7|1|JUROS ENCARGOS", "C|2|3|8|1|MULTA ATRASO", "C|50|3|6|1|VENDAS"));

    tela::tecla(Qt::Key_Escape);
    TFormFinancExtrato extrato(Receber, 1);
    tela::mostra(extrato);
    vaiParaAba(1);
    tela::fotografa(extrato, "extrato-quitados");
    tela::aoAbrir<TFormFinancQuitacaoLtReg>([&](auto& form) {
        EXPECT_EQ(form.windowTitle(), "Quitação de Documentos nº 0001 :: Baixa Gerencial Automatizada");
        // The amounts are face value plus share of the surcharge, 100,00 + 3,53 and 50,00 + 1,77,
        // so the two rows add up to the total of 155,30.
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|100,00|103,53|"), Contem("|50,00|51,77|")));
        EXPECT_EQ(tela::texto("edtValorTot"), "155,30");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F4);
    tela::tecla(imprimir);
    EXPECT_THAT(TextoDoPdf(impressos.ultimo().pdf()), Contem("155,30"));

    TFormGr_MovtoArqReg arquivos;
    tela::mostra(arquivos);
    // Cancelling the day file also undoes the settlement posted to it. Both debts are open again
    // at their face value, without the 3,53 and 1,77, and the operation stays on record with
    // position C.
    operador.responde("Confirma cancelamento?", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(tela::texto("edtPosicao"), "Cancelado");
    EXPECT_THAT(linhas("SELECT r.posicao, valorab, o.posicao FROM receber r, recop o ORDER BY r.codigo"),
                ElementsAre("AB|100|C", "AB|50|C"));
    // A cancelled file can still be opened for editing, but the day is locked and the focus goes
    // straight to the remarks.
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(tela::foco(), "edtObs");
    EXPECT_FALSE(tela::controle("edtDiario").isEnabled());
}

TEST_F(TelasDoExtrato, ThePrintedStatementHasEveryStoresDebtsAndNamesNoStore)
{
    SessaoAtual().multiLojas = true;
    // Builds a new statement on each call, so the second print reads the dependant inserted after
    // the first.
    const auto impresso = [&] {
        TFormFinancExtrato extrato(Receber, 1);
        tela::mostra(extrato);
        tela::tecla(imprimir);
        return impressos.texto();
    };
    // With several stores switched on, the heading must not name the current one, since the list
    // is not limited to it. The dependant column is left out while no sale has one.
    EXPECT_THAT(impresso(),
                testing::AllOf(Contem("Posição:  "), testing::Not(Contem(" por " + PegaFilialAtual().nome)),
                               testing::Not(Contem("Dependente"))));

    // Sale 5 is the process of both debts, which is how the dependant reaches the statement.
    // Without that link the column would stay hidden.
    banco.executaRoteiro("INSERT INTO clidep (codigo, resp, nome) VALUES (90, 1, 'OBRA RUA DAS FLORES');"
                         "INSERT INTO venda (codigo, resp, clidep) VALUES (5, 1, 90)");
    EXPECT_THAT(impresso(), testing::AllOf(Contem("Dependente"), Contem("OBRA")));
}

// A limit of zero means that none was set. Subtracting the debt from it would show a negative
// amount available, so the screen hides that field and the print drops it, while still saying that
// the 0,00 is no limit.
TEST_F(TelasDoExtrato, WithoutALimitNothingReadsAsIfTheCustomerCouldBuyNothing)
{
    banco.ExecutaSQL("UPDATE cliente SET limite = 0 WHERE codigo = 1");
    TFormFinancExtrato extrato(Receber, 1);
    tela::mostra(extrato);
    tela::fotografa(extrato, "extrato-sem-limite");
    EXPECT_EQ(tela::texto("edtLimite"), "Sem limite");
    EXPECT_FALSE(tela::controle("edtDisp").isVisible());
    tela::tecla(imprimir);
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("Limite:  0,00 (sem limite) ::"), testing::Not(Contem("Disponível"))));
}

// Covers the two ways in which a settlement fails to find its day file by itself: there is none
// open, or there are several. The closed file of 12/05/2020 is inserted so that an earlier day can
// be refused.
TEST_F(TelasDoExtrato, WithoutADayFileOneIsOpenedAndAmongSeveralTheMarkedRowGivesTheAccount)
{
    PreparaGerencial(banco);
    GravaConfig("GrContaFixa", "TRUE");
    LancaTitulo(banco, {.valor = 123.44_rs, .resp = 7, .tipo = Pagar});
    banco.ExecutaSQL("UPDATE pagar SET grconta = 5, grcentrocusto = 1");
    banco.ExecutaSQL("INSERT INTO gr_arq (codigo, diario, posicao, codfil) VALUES (90, '2020-05-12', 'F', 1)");
    TFormFinancQuitacaoLtReg quitacao(Pagar);
    tela::mostra(quitacao);
    pesquisa(7);
    tela::digita("\n");
    // The second entry of the box makes the typed number a percentage: 10% of 123,44 is 12,34,
    // which leaves 111,10. As an amount, -10 would have left 113,44.
    tela::controle<QComboBox>("boxDescAcres").setCurrentIndex(1);
    tela::preenche("edtDescAcres", "-10\n");
    EXPECT_EQ(tela::texto("edtValorTot"), "111,10");

    // The message is read inside the handler because it is raised before this form opens. What the
    // user does here is only to create the file, hence the request afterwards to settle again.
    tela::aoAbrir<TFormGr_MovtoArqReg>([&](auto& form) {
        EXPECT_EQ(aviso(),
                  "Não existe movimento aberto do dia!\nNa tela a seguir, inclua (F5) o do diário "
                      + FormataData(Hoje()) + '.');
        // Answers a different question from processa, so it has to queue its own text.
        const auto salva = [&] {
            operador.responde("Confirma operação", true);
            return avisoDe(Qt::Key_F7);
        };
        tela::tecla(Qt::Key_F5);
        // 10/05/2020 falls before the closed file of 12/05/2020. A file cannot be opened behind a
        // period that is already closed.
        tela::digita("10052020\n");
        EXPECT_THAT(salva(), Contem("período posterior já encerrado"));
        tela::preenche("edtDiario", hoje + "\n");
        EXPECT_EQ(salva(), "Favor selecionar a conta fixa para movimentação.");
        // 1.01.00.00.00 is a group of the chart and takes no postings. The account below it,
        // 1.01.01.00.00, is accepted.
        tela::digita("101000000\n");
        EXPECT_THAT(aviso(), Contem("por Conta Analítica"));
        tela::digita("101010000\t");
        tela::fotografa(form, "arquivo-gerencial");
        EXPECT_EQ(salva(), "");
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_EQ(avisoDe(Qt::Key_F7), "Finalize o processo novamente!");

    // A second open file makes the choice ambiguous, so the next F7 asks which one to use instead
    // of taking the first.
    AbreArquivoDoDia(banco, "");
    tela::aoAbrir<TFormFinacQuitacaoGrBaixa>([&](auto&) {
        EXPECT_EQ(processa(), "Selecione algum movimento!");
        // Enter marks the first row. Marking another is refused while that one stands, so the
        // settlement can never be posted to two files.
        tela::digita("\n");
        tela::tecla(Qt::Key_Down);
        EXPECT_EQ(avisoDe(Qt::Key_Return), "Já existe movimento selecionado!");
        escolheNaLista(Qt::Key_F2, "banco");
        tela::aoAbrir<TFormFinancGrSelecionaConta>([&](auto&) {
            tela::aoAbrir<TFormFinancGrSelecionaContaAcrescimoDesconto>([&](auto&) {
                tela::digita("j\n\n12,34\n");
                processa();
            });
            tela::tecla(Qt::Key_F4);
            processa();
        });
        processa();
    });
    tela::tecla(Qt::Key_F7);
    // The bill is posted in full as a debit and the discount as a credit of its own: 123,44 -
    // 12,34 is the 111,10 paid. Both rows are in file 1, the one that was marked.
    EXPECT_THAT(linhas("SELECT codigo, conta1, movto, valor, historico FROM gr_arqi ORDER BY seq"),
                ElementsAre("1|3|D|123.44|FORNECEDORES", "1|3|C|12.34|DESCONTO ENCARGOS"));
}

TEST_F(TelasDoExtrato, BearersChangeWithTheSettlementOrAfterItAndItsChequesAreShown)
{
    TFormFinancQuitacaoLtReg quitacao(Receber);
    tela::mostra(quitacao);
    EXPECT_THAT(avisoDe(Qt::Key_F2), Contem("\"Pessoa\""));
    pesquisa(1);
    EXPECT_EQ(avisoDe(Qt::Key_F7), "Registro não selecionado.");
    tela::tecla(Qt::Key_F8);
    // The first pass answers yes and gives both debts to the cheque bearer. The second answers no,
    // so only the current row moves on to the bank. Nothing is stored until the settlement.
    for (const auto& [portador, todos] : {std::pair{"cheques", true}, {"banco", false}}) {
        operador.responde("todos os documentos SELECIONADOS", todos);
        escolheNaLista(Qt::Key_F9, portador);
    }
    // Enter after 55,30 moves to the cheque field, which takes the other 100. Any value there
    // makes F7 ask for the details of the cheque.
    tela::preenche("edtDinheiro", "55,30\n100\n");
    tela::aoAbrir<Tf_CtrlChequeReg>([&](auto&) {
        operador.responde("Deseja finalizar", true);
        tela::digita("341\n123\n4567\n8\n77\n\n31122099\n100\n12345670916\n\n\n\n");
    });
    tela::tecla(Qt::Key_F7);
    // The notes go from the stored bearer to the final one. The first debt reads CARTEIRA to
    // BANCO, without the passage through CHEQUES, because the change is written only once, with
    // the settlement.
    EXPECT_THAT(linhas("SELECT portador, obs FROM receber WHERE posicao = 'PG' ORDER BY codigo"),
                ElementsAre("4|- Portador alterado de 1.CARTEIRA para 4.BANCO",
                            "2|- Portador alterado de 1.CARTEIRA para 2.CHEQUES"));

    // Receivable 3 is the debt that the cheque left behind. The card row is tied to operation 1 as
    // well, so that the consultation further down has one document of each kind.
    banco.ExecutaSQL(
        "INSERT INTO icartao (seq, codreceber, autorizacao, valor, codop_dopaf) VALUES (1, 3, '99', 8, 1)");
    tela::tecla(Qt::Key_Escape);
    TFormFinancExtrato extrato(Receber, 1);
    tela::mostra(extrato);
    EXPECT_THAT(avisoDe(Qt::Key_F9), Contem("apenas para documentos quitados"));
    {
        // Cancelling the cheque's debt would leave 100,00 owed by nobody, so Enter alone must not
        // do it: the tab still counts one open debt afterwards. The braces limit the replacement,
        // as later steps answer through the usual operator again.
        SoTeclaEnter enter;
        const UsaOperador emUso(enter);
        tela::tecla(Qt::Key_F3);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("ninguém deverá os R$ 100,00.")));
    }
    EXPECT_EQ(aba(0), "Aberto (1)");
    vaiParaAba(1);
    // The cheque of 100,00 splits into 48,23 and 51,77. The first debt, worth 103,53 with its
    // surcharge, took the cash: 51,77 + 3,53 is the 55,30 shown as settled in the panel.
    EXPECT_THAT(tela::linhas("gridPG"), ElementsAre(Contem("|100,00|51,77|48,23|"), Contem("|50,00|0,00|51,77|")));
    tela::fotografa(extrato, "extrato-transferidos");
    EXPECT_THAT(tela::texto("pnlPG"), Contem("Transf. (cartão, PIX ou cheque): 100,00\nQuitado: 55,30"));
    tela::tecla(imprimir);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("Transf."), Contem("100,00")));
    // Once a debt is settled, changing its bearer needs a permission, granted here by user 1. The
    // new note is added after the old one and starts from BANCO, the bearer stored by then.
    operador.liberara("Alterar portador", 1);
    escolheNaLista(Qt::Key_F9, "cartoes");
    EXPECT_THAT(tela::linhas("gridPG").first(), Contem("para 4.BANCO - Portador alterado de 4.BANCO para 3.CARTOES"));
    tela::aoAbrir<TFormFinancQuitacaoLtReg>([&](auto& form) {
        EXPECT_THAT(tela::linhas("gridTransf"), ElementsAre(Contem("CH-000077"), Contem("CT-99/1")));
        EXPECT_EQ(tela::texto("edtCheque") + " " + tela::texto("edtOutros"), "100,00 8,00");
        tela::fotografa(form, "quitacao-consulta");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F4);

    // Payables number their operations separately. Operation 1 exists on both sides here, and the
    // cheque and card of the receivable one must not turn up in the other.
    banco.executaRoteiro(R"(INSERT INTO pagar (codigo, resp) VALUES (1, 7); INSERT INTO pagop (codigo) VALUES (1);
                            INSERT INTO pago (codigo, codop) VALUES (1, 1))");
    EXPECT_THAT(CarregaOperacaoDeQuitacao(banco, Pagar, 1).transferidos, IsEmpty());
}

TEST_F(TelasDoExtrato, AnInstalmentPaidMeanwhileRefusesTheSettlementAndTheListIsLoadedAgain)
{
    TFormFinancQuitacaoLtReg quitacao(Receber);
    tela::mostra(quitacao);
    pesquisa(1);
    tela::tecla(Qt::Key_F8);
    tela::preenche("edtDinheiro", "155,30\n");
    // Plays the part of another till that settles the first instalment while this list is on
    // screen. The rows already selected are then out of date.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'PG', valorab = 0 WHERE parcela = 1");
    EXPECT_THAT(avisoDe(Qt::Key_F7), Contem("Refaça a consulta."));
    // The refusal reloads the list by itself: only the second instalment is left and nothing is
    // selected. The final query has one row, which shows that the refused attempt wrote nothing.
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("VE-000123/2")));
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(tela::texto("edtValorTot"), "50,00");
    tela::preenche("edtDinheiro", "50\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT valor FROM recebido"), ElementsAre("50"));
}

TEST_F(TelasDoExtrato, SeveralBillsAreAskedAboutBeforeTheyArePaidAndSoIsWhatStaysOpen)
{
    for (int parcela : {1, 2})
        LancaTitulo(banco, {.valor = 1000_rs, .resp = 7, .parcela = parcela, .tipo = Pagar});
    const auto pagas = [&] { return linhas("SELECT count(*) FROM pagar WHERE posicao = 'PG'").first(); };
    TFormFinancQuitacaoLtReg contas(Pagar);
    tela::mostra(contas);
    pesquisa(7);
    tela::tecla(Qt::Key_F8);
    operador.responde("Serão quitados 2 documentos, no total de R$ 2.000,00.", false);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(pagas(), "0");
    // F8 had selected both bills, so F6 takes the current one out and leaves one to pay. The
    // question about several bills is therefore not raised.
    tela::tecla(Qt::Key_F6);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(pagas(), "1") << "a single bill asks nothing";

    TFormFinancQuitacaoLtReg debitos(Receber);
    tela::mostra(debitos);
    pesquisa(1);
    tela::tecla(Qt::Key_F6);
    tela::preenche("edtDinheiro", "100\n");
    // The first debt is worth 105,30 with its charges, so 100 leaves 5,30 open. Answering no must
    // leave no receipt at all, not a partial one.
    operador.responde("Ficarão em aberto R$ 5,30.", false);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT valor FROM recebido"), IsEmpty());
}

TEST_F(TelasDoExtrato, APartPaymentCancelsTheDebtsBoletoAndNamesItAndAWholeOneMayBeTheBoletosOwn)
{
    tBoletos(banco).GeraBoletosProcesso(0, 5);
    TFormFinancQuitacaoLtReg quitacao(Receber);
    tela::mostra(quitacao);
    pesquisa(1);
    tela::tecla(Qt::Key_F8);
    // No Enter follows the amount, so the focus stays in the cash field and its hint is still in
    // the status bar for the next check.
    tela::preenche("edtDinheiro", "145,30");
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("Suprimento"));
    operador.responde("Ficarão em aberto R$ 10,00.", true);
    const QString avisado = avisoDe(Qt::Key_F7);
    // 145,30 pays the 105,30 whole and leaves 10,00 of the second debt open. That one's boleto
    // still asks for 50, so it is cancelled. The first stays registered with nothing open, because
    // the money may have come through that very boleto.
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM recbo ORDER BY codrec"), ElementsAre("A|0", "C|50"));
    EXPECT_THAT(avisado,
                testing::AllOf(Contem("Boletos cancelados, porque o débito mudou: 1."),
                               Contem("Nosso número: 12345670000000002")));
    // The form cannot tell whether the customer paid at the bank or at the till, so for the debt
    // paid whole it leaves a reminder in the status bar instead of cancelling.
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("MARIA APARECIDA SOUZA. Se o boleto não foi pago no banco"));
}

// A cheque rules out that the money came through a boleto, so both are cancelled although the
// debts are paid whole, and the reminder of the previous test does not appear.
TEST_F(TelasDoExtrato, ADebtPaidByChequeLeavesNoBoletoForTheBankToCharge)
{
    tBoletos(banco).GeraBoletosProcesso(0, 5);
    TFormFinancQuitacaoLtReg quitacao(Receber);
    tela::mostra(quitacao);
    pesquisa(1);
    tela::tecla(Qt::Key_F8);
    tela::preenche("edtCheque", "155,30\n");
    tela::aoAbrir<Tf_CtrlChequeReg>([&](auto&) {
        operador.responde("Deseja finalizar", true);
        tela::digita("341\n123\n4567\n8\n77\n\n31122099\n155,30\n12345670916\n\n\n\n");
    });
    EXPECT_THAT(avisoDe(Qt::Key_F7), Contem("Boletos cancelados, porque o débito mudou: 2."));
    EXPECT_THAT(linhas("SELECT posicao FROM recbo"), ElementsAre("C", "C"));
    EXPECT_THAT(tela::texto("BarraStatus"), testing::Not(Contem("boleto")));
}

TEST_F(TelasDoExtrato, ACardThatLeftNoDocumentCountsInTheSettlementAsLongAsItStands)
{
    tCtrlFinanc controle(banco);
    // The statement is loaded first because the selection works on its items, and the settlement
    // on what was selected.
    controle.Extrato(1, PosicaoFinanc::aberta, Hoje());
    controle.SelecionaItem(1, true);
    const int operacao = controle.Quitar({.origem = OrigemDaQuitacao::caixa, .outros = 105.30_rs});
    // Reads the operation from the database on each call, so the last check sees the reversal. The
    // amount counts under outros although no card document exists, and drops to zero once the
    // operation is reversed.
    const auto lida = [&] { return CarregaOperacaoDeQuitacao(banco, Receber, operacao); };
    EXPECT_EQ(lida().outros, 105.30_rs);
    EXPECT_EQ(lida().total(), 105.30_rs);
    controle.Estorna(operacao, Receber);
    EXPECT_EQ(lida().total(), 0_rs);
}

TEST_F(TelasDoExtrato, AnOpenDebtWasPaidOnNoDayAndLastInPartOnItsOwn)
{
    // Gives both debts the same due date in the future, so neither is late.
    banco.ExecutaSQL("UPDATE receber SET vencto = $1", {Hoje().addDays(30)});
    banco.ExecutaSQL("INSERT INTO recebido (codigo, dtquitado) VALUES (2, $1)", {Hoje().addDays(-3)});
    QuitacaoEmLote lote(banco, Receber);
    lote.Carrega(1, Hoje());
    QList<QDate> dias;
    // Two dates for each row: the day of full settlement, empty while the debt is open, and that
    // of the last payment. Only debt 2 has a partial payment, so the other row must not borrow its
    // date.
    for (int i = 0; i < lote.quantidade(); ++i)
        dias << lote.linha(i).dtQuitado << lote.linha(i).ultimaQuitacao;
    EXPECT_THAT(dias, ElementsAre(QDate(), QDate(), QDate(), Hoje().addDays(-3)));
}

TEST_F(TelasDoExtrato, WhoeverIsRegisteredForABillIsASupplier)
{
    // Takes a temporary form, which lives until the whole call is over, so it can be shown and
    // used inside. The kind of person is read in the innermost dialog and carried out by
    // reference.
    const auto registra = [](TFormPadrao&& form) {
        QString relacao;
        tela::mostra(form);
        tela::aoAbrir<TFormConsulta>([&](auto&) {
            tela::aoAbrir<TFormRegCliente>([&](auto&) {
                relacao = tela::texto("boxTpCad");
                tela::tecla(Qt::Key_F6);
            });
            tela::tecla(Qt::Key_F5);
            tela::tecla(Qt::Key_Escape);
        });
        // Enter on an empty person opens the search list, and F5 in that list the registration.
        // The side on which the form works decides the kind proposed: supplier for bills, customer
        // for receivables.
        tela::preenche("edtResp", "\n");
        return relacao;
    };
    EXPECT_EQ(registra(TFormFinancRegAvulso(Pagar)), "Fornecedor");
    EXPECT_EQ(registra(TFormFinancExtrato(Pagar)), "Fornecedor");
    EXPECT_EQ(registra(TFormFinancExtrato(Receber)), "Cliente");
}

TEST_F(TelasDoExtrato, ACustomerIsFoundWithoutAccentsOrByTelephoneAndNeverTakenUnseen)
{
    banco.executaRoteiro("UPDATE cliente SET nome = 'JOÃO BATISTA' WHERE codigo = 2;"
                         "UPDATE cliente SET nome = 'ADAIR JOSÉ' WHERE codigo = 4;"
                         "UPDATE cliente SET nome = 'JOSÉ LIMA' WHERE codigo = 5");
    TFormFinancExtrato extrato(Receber);
    tela::mostra(extrato);
    // The search list opens from the empty person field, where naLista acts on it. Escape at the
    // end takes the statement back to that field, so the same form serves the next search.
    const auto acha = [&](const std::function<void()>& naLista) {
        tela::aoAbrir<TFormConsulta>([&](auto&) { naLista(); });
        operador.responde("Dados OK?", true);
        tela::digita("\n");
        const QString nome = tela::texto("edtNome");
        tela::tecla(Qt::Key_Escape);
        return nome;
    };
    EXPECT_EQ(acha([] { tela::digita("joao\n"); }), "JOÃO BATISTA");
    // Typing without the accent finds the names that have it, wherever the word stands in them.
    // With two matches the list waits for a choice, and the second row is taken.
    EXPECT_EQ(acha([] {
                  tela::digita("jose\n");
                  EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("ADAIR JOSÉ"), Contem("JOSÉ LIMA")));
                  tela::tecla(Qt::Key_Down);
                  tela::digita("\n");
              }),
              "JOSÉ LIMA");
    EXPECT_EQ(acha([] {
                  tela::aoAbrir<TFormConsultaDispFields>([](auto&) {
                      auto& campos = tela::controle<QListWidget>("lstCampos");
                      campos.setCurrentItem(campos.findItems("Telefone", Qt::MatchExactly).first());
                      tela::digita(" ");
                      tela::tecla(Qt::Key_F7);
                  });
                  tela::tecla(Qt::Key_F4);
                  // F2 steps through the search fields in turn. The telephone has to be ticked in
                  // the dialog above first, or the loop would never reach it and the test would
                  // not end.
                  while (tela::texto("boxCampo") != "Telefone")
                      tela::tecla(Qt::Key_F2);
                  tela::preenche("edtPesquisa", "3000-1001\n");
              }),
              "MARIA APARECIDA SOUZA");
}

TEST_F(TelasDoExtrato, TheStatementTotalsPrintsFiltersAndLeadsToTheSale)
{
    // Sale 7 is worth 150 + 310 x 2 = 770, the amount its order shows in cash besides the 40 paid
    // on entry. Sale 5 is the process of the debts, and invoice 8 refers to it.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, resp, valor, flagvnd, data)
        SELECT m, 1, 150 + 310 * (m % 5), 'PE', now() - m * interval '1 month' FROM generate_series(1, 12) m;
        INSERT INTO at_pedido (codigo, posicao, entrada) VALUES (7, 'F', 40);
        INSERT INTO at_pedpg (codigo, especie, valor) VALUES (7, 'DN', 770);
        INSERT INTO fc_nf (codigo, numero, resp) VALUES (8, 101, 1);
        INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (8, 5, 'V');
        INSERT INTO recbo (codrec, banco, nossonum) VALUES (1, 1, '4321');
        INSERT INTO obs VALUES (7, 'Ligar antes de cobrar.'); UPDATE cliente SET obs = 7 WHERE codigo = 1)");
    QStringList abertos;
    // These handlers stand in for the sale, order and invoice screens and only note which record
    // was asked for, so the test can check where each key leads.
    RegistraTela<TelaVendaOuPedido>([&](const auto& pedido) { abertos << "venda " + QString::number(pedido.venda); });
    RegistraTela<TelaFechamentoPedido>(
        [&](const auto& pedido) { abertos << "pedido " + QString::number(pedido.venda); });
    RegistraTela<TelaNotaFiscal>([&](const auto& pedido) {
        abertos << "nota " + QString::number(pedido.codigo);
        return 0;
    });

    TFormFinancExtrato extrato(Receber);
    tela::mostra(extrato);
    // Refusing the person found returns to the field, without loading anything.
    operador.responde("Dados OK?", false);
    tela::digita("2\n");
    EXPECT_EQ(tela::foco(), "edtResp");
    operador.responde("Dados OK?", true);
    tela::digita("1\n");
    // The totals include the charges: 105,30 overdue and 50,00 to fall due. The 844,70 available
    // is the limit of 1.000,00 less those 155,30.
    EXPECT_EQ(tela::texto("edtVencido"), "105,30");
    EXPECT_EQ(tela::texto("edtQuitado"), "0,00");
    EXPECT_EQ(tela::texto("edtVencer"), "50,00");
    EXPECT_EQ(tela::texto("edtDisp"), "844,70");
    EXPECT_EQ(tela::texto("memoObs"), "Ligar antes de cobrar.");
    tela::fotografa(extrato, "extrato-abertos");
    tela::tecla(imprimir);
    const QString impresso = TextoDoPdf(impressos.ultimo().pdf());
    for (const char* trecho : {"150,00", "5,30", "155,30", "844,70", "NÃO INFORMADO", "ABERTO (2)"})
        EXPECT_THAT(impresso, Contem(trecho));

    EXPECT_EQ(avisoDe(Qt::Key_F4), "nao encontrado\nNão há pagamento parcial.");
    // The first row prints as 12,50, which is 11 plus the surcharge of 1,50, with 30,00
    // transferred. The second has no settlement date and must not be printed.
    banco.ExecutaSQL("INSERT INTO recebido (codigo, valor, descacres, transferido, dtquitado) "
                     "VALUES (1, 11, 1.5, 30, current_date), (1, 0, 0, 99, NULL)");
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("12,50"), Contem("30,00"), testing::Not(Contem("99,00"))));
    tela::aoAbrir<TFormConsulta>([](auto&) {
        EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("4321|Aberto|CONTA COBRANCA")));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F8);
    tela::tecla(Qt::Key_F10);
    tela::tecla(Qt::Key_F11);
    vaiParaAba(5);
    // On this tab F10 opens the order instead of the sale, and F11 has no invoice to open for it,
    // which the message says.
    EXPECT_THAT(tela::linhas("gridAVista"),
                testing::UnorderedElementsAre(Contem("|Dinheiro|770,00|"), Contem("|Dinheiro|40,00|")));
    tela::tecla(Qt::Key_F10);
    EXPECT_THAT(abertos, ElementsAre("venda 5", "nota 8", "pedido 7"));
    EXPECT_THAT(avisoDe(Qt::Key_F11), Contem("A venda não tem NF-e: veja-a com F10."));
    vaiParaAba(6);
    tela::fotografa(extrato, "extrato-vendas");

    tela::aoAbrir<TFormFinancFiltroExtrato>([&](auto&) {
        // The range from today back to 01/01/2020 is refused and the dialog stays open, so the end
        // date can be corrected without typing the rest again.
        tela::digita("V\n" + hoje + "\n\n01012020\n\n");
        EXPECT_EQ(processa(), "Data inicial não pode ser maior que final.");
        tela::preenche("edtDt2", hoje + "\n");
        tela::controle<QComboBox>("cbFiltro").setCurrentIndex(1);
        tela::preenche("edtDocto", "ve123\n");
        EXPECT_EQ(processa(), "");
    });
    tela::tecla(Qt::Key_F6);
    EXPECT_EQ(aba(0), "Aberto (1)");
    tela::aoAbrir<TFormFinancRegAvulso>([&](auto&) {
        // The new debt does not match the filter, yet the tab goes from 1 to 3: the entry clears
        // the filter, and the two original debts are back with the new one.
        tela::digita("\nab1\n1\n\n" + hoje + "\n" + hoje + "\n100\n2,50\n");
        processa();
    });
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(aba(0), "Aberto (3)");

    tela::tecla(Qt::Key_Escape);
    EXPECT_EQ(aba(0), "Aberto");
    EXPECT_EQ(tela::foco(), "edtResp");
}

TEST_F(TelasDoExtrato, WhoeverIsTypedByNameOwesTheDebtAndItsDueDateIsTheNearest)
{
    // Early January is chosen because a date typed without its year is ambiguous then. From
    // 04/01/2027, 20/12 lies 15 days back in 2026 but 350 days ahead in 2027, so the nearest is
    // 2026.
    AjustaRelogio(QDateTime({2027, 1, 4}, {10, 0}));
    TFormFinancRegAvulso avulso(Receber);
    tela::mostra(avulso);
    tela::digita("\nnd7\n1\n");
    // Letters in the person field start a search by name, and the list still has to be confirmed
    // even if it holds a single person.
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
    tela::digita("maria\n");
    tela::preenche("edtEmissao", "18/12\n");
    tela::preenche("edtVencto", "20/12\n");
    tela::preenche("edtValor", "75\n");
    EXPECT_EQ(processa(), "");
    EXPECT_THAT(linhas("SELECT resp, vencto::date, valor FROM receber WHERE docto = 'ND-000007'"),
                ElementsAre("1|2026-12-20|75"));
}

TEST_F(TelasDoExtrato, ADebtSettledByMistakeIsChargedAgainFromTheStatement)
{
    {
        TFormFinancQuitacaoLtReg quitacao(Receber);
        tela::mostra(quitacao);
        pesquisa(1);
        tela::tecla(Qt::Key_F6);
        // Takes the total from the screen, so the debt is paid in full with its charges and no
        // question about a remainder comes up.
        tela::preenche("edtDinheiro", tela::texto("edtValorTot") + "\n");
        EXPECT_EQ(avisoDe(Qt::Key_F7), "");
    }
    TFormFinancExtrato extrato(Receber, 1);
    tela::mostra(extrato);
    tela::aoAbrir<TFormFinancRegAvulso>([&](auto&) {
        const QString vencto = Hoje().addDays(-10).toString("ddMMyyyy");
        // Same document and instalment as the settled debt. This is accepted because that one is
        // no longer open, and the new debt starts at 100 while the old row stays settled.
        tela::digita("\nve123\n1\n\n" + vencto + "\n" + vencto + "\n100\n\n");
        EXPECT_EQ(processa(), "");
    });
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(
        linhas("SELECT docto, posicao, valorab, current_date - vencto FROM receber WHERE parcela = 1 ORDER BY codigo"),
        ElementsAre("VE-000123|PG|0|10", "VE-000123|AB|100|10"));
}

TEST_F(TelasDoExtrato, WhatIsTypedFromAStatementStaysUntilItIsSaved)
{
    TFormFinancRegAvulso avulso(Receber, 1);
    tela::mostra(avulso);
    tela::digita("\nve123\n1\n\n" + hoje + "\n" + hoje + "\n100\n\n");
    // Saying no keeps the form and its fields. The next attempt is refused because instalment 1 of
    // the document is still open, and again nothing typed is lost.
    operador.responde("Dados OK?", false);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(processa(), "Documento já cadastrado.");
    ASSERT_TRUE(avulso.isVisible());
    EXPECT_EQ(tela::texto("edtValor"), "100,00");
    tela::preenche("edtDocto", "ve124\n");
    EXPECT_EQ(processa(), "");
    // Opened for a given customer, the form closes once it has saved. Opened without one, it stays
    // for the next entry.
    EXPECT_FALSE(avulso.isVisible());
}

TEST_F(TelasDoExtrato, ABillThatTheStoreHasUnderAnotherDocumentIsNotOwedAgainByEnterAlone)
{
    AjustaRelogio(QDateTime({2027, 1, 11}, {15, 0}));
    const auto tem = [&](const QString& docto, QDate vencto) {
        return LancaTitulo(banco,
                           {.valor = 600_rs, .vencto = vencto, .resp = 7, .docto = docto, .parcela = 1, .tipo = Pagar});
    };
    const int paga = tem("55-000777", {2027, 1, 10});
    // Runs before the second bill is entered, so it settles only the first. The bill now stands at
    // 610 with a discount of 10: what was paid is still 600, and that is the value a new entry is
    // compared with.
    banco.ExecutaSQL("UPDATE pagar SET posicao = 'PG', valorab = 0, valor = 610, descacres = -10");
    banco.insere("pago", {{"codigo", paga}, {"valor", 600}, {"dtquitado", QDate(2027, 1, 11)}});
    tem("NF-000800", {2027, 1, 20});

    // Answers as somebody who only presses Enter, and records the questions. A question that
    // protects against a double entry must therefore have refusal as its default.
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    TFormFinancRegAvulso avulso(Pagar);
    tela::mostra(avulso);
    const auto lanca = [&](const QString& docto, const QString& vencto) {
        // The questions are cleared for each entry, so the returned text holds just those of this
        // one, in the order they were asked.
        enter.perguntas.clear();
        tela::preenche("edtDocto", docto + "\n1\n7\n\n02012027\n" + vencto + "\n600\n");
        tela::tecla(Qt::Key_F7);
        return enter.perguntas.join(u'|');
    };
    EXPECT_EQ(lanca("nf777", "10012027"),
              "Dados OK?|55-000777/1, com este vencimento e valor, foi paga em 11/01/2027. Lançar outra?");
    EXPECT_EQ(tela::texto("edtDocto"), "NF-000777") << "it can still be corrected";
    EXPECT_EQ(lanca("nf801", "20012027"),
              "Dados OK?|NF-000800/1, com este vencimento e valor, está em aberto. Lançar outra?");
    // The same document still open is refused outright, without asking, unlike a bill with another
    // number but equal supplier, due date and value.
    EXPECT_EQ(lanca("nf800", "20012027"), "Dados OK?") << "refused as ever";
    EXPECT_EQ(enter.mensagens.value(0), "Documento já cadastrado.");
    EXPECT_THAT(linhas("SELECT codigo FROM pagar"), SizeIs(2));

    // A different due date makes it another bill, and a cancelled one does not count as a match.
    // These two entries bring the rows from 2 to 4.
    EXPECT_EQ(lanca("nf777", "10022027"), "Dados OK?") << "next month's";
    banco.ExecutaSQL("UPDATE pagar SET posicao = 'CA' WHERE docto = 'NF-000800'");
    EXPECT_EQ(lanca("nf801", "20012027"), "Dados OK?") << "the other one is cancelled";
    EXPECT_THAT(linhas("SELECT codigo FROM pagar"), SizeIs(4));
}

TEST_F(TelasDoExtrato, HowAnEntrysValueWasSpreadIsForgottenAndASuppliersCreditIsNoDebt)
{
    TFormFinancRegAvulso avulso(Pagar);
    tela::mostra(avulso);
    const auto serie = [&](const QString& docto, int parcelas, int opcao, const QString& valor) {
        tela::controle<QComboBox>("boxLancto").setCurrentIndex(1);
        tela::preenche("edtDocto", docto + '\n' + QString::number(parcelas) + "\n7\n\n15012026\n");
        tela::preenche("edtVenctoParam", "30\n");
        // An option of 0 leaves the box untouched. This is what lets the second series show
        // whether the choice of the first one was reset after saving.
        if (opcao != 0)
            tela::controle<QComboBox>("boxValorOp").setCurrentIndex(opcao);
        tela::preenche("edtValorParam", valor + "\n");
        tela::tecla(Qt::Key_F5);
        return processa();
    };
    // Option 1 repeats the value in each instalment: 2 x 900 is 1800. The next series divides its
    // value, so three instalments add up to 2400 and not to 7200.
    EXPECT_EQ(serie("al1", 2, 1, "900"), "");
    EXPECT_EQ(serie("nf2", 3, 0, "2400"), "");
    EXPECT_THAT(linhas("SELECT docto, sum(valor) FROM pagar GROUP BY 1 ORDER BY 1"),
                ElementsAre("AL-000001|1800", "NF-000002|2400"));

    const QString recusa = "Crédito de fornecedor entra como desconto, em Retaguarda, Financeiro, Quitação a Pagar.\n"
                           "Ele se digita com o sinal de menos.";
    EXPECT_EQ(serie("nf3", 1, 0, "-150"), recusa);
    // A single entry refuses the negative value as a series does, and puts the focus back on the
    // value. The five rows at the end are the 2 + 3 instalments saved above.
    tela::controle<QComboBox>("boxLancto").setCurrentIndex(0);
    tela::preenche("edtVencto", "20012026\n-150\n");
    EXPECT_EQ(processa(), recusa);
    EXPECT_EQ(tela::foco(), "edtValor");
    EXPECT_THAT(linhas("SELECT codigo FROM pagar"), SizeIs(5));
}

TEST_F(TelasDoExtrato, WhatTheShopWaivesIsNoLongerOwed)
{
    TFormFinancQuitacaoLtReg quitacao(Receber);
    tela::mostra(quitacao);
    pesquisa(1);
    tela::tecla(Qt::Key_F6);
    tela::preenche("edtDinheiro", "100\n");
    operador.responde("Ficarão em aberto R$ 5,30.\nPara dispensá-los, tecle Não e diminua o acréscimo.", false);
    tela::tecla(Qt::Key_F7);
    // Waiving is done by lowering the surcharge. With 0 instead of 5,30 the debt is worth exactly
    // 100,00, the cash already typed covers it, and nothing stays open.
    tela::preenche("edtDescAcres", "0\n");
    EXPECT_EQ(avisoDe(Qt::Key_F7), "");
    EXPECT_EQ(ChecaCreditoCliente(banco, 1).vencido, 0_rs);

    // Of the other debt 20,00 are paid, and the shop gives up the rest.
    pesquisa(1);
    tela::tecla(Qt::Key_F6);
    tela::preenche("edtDinheiro", "20\n");
    operador.responde("Ficarão em aberto R$ 30,00.\nDeseja continuar?", true);
    EXPECT_EQ(avisoDe(Qt::Key_F7), "");
    {
        TFormFinancExtrato extrato(Receber, 1);
        tela::mostra(extrato);
        // A debt paid in part cannot be cancelled, as its payment would lose its debt. The message
        // works out the alternative from the 30,00 still open: 0,01 paid and 29,99 of discount.
        EXPECT_EQ(
            avisoDe(Qt::Key_F3),
            "Nota parcialmente quitada não pode ser cancelada.\n"
            "Para baixar o resto, quite R$ 0,01 com desconto de R$ 29,99.\nO desconto se digita com o sinal de menos.");
    }
    tela::mostra(quitacao);
    pesquisa(1);
    tela::tecla(Qt::Key_F6);
    // A discount of the full 30,00 would leave nothing to pay, hence the refusal. The next lines
    // carry out what the statement advised, and the debt ends settled.
    tela::preenche("edtDescAcres", "-30\n");
    EXPECT_THAT(avisoDe(Qt::Key_F7), Contem("O desconto deve deixar ao menos R$ 0,01 a pagar."));
    tela::preenche("edtDescAcres", "-29,99\n0,01\n");
    EXPECT_EQ(avisoDe(Qt::Key_F7), "");
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber"), ElementsAre("PG|0", "PG|0"));
}

TEST_F(TelasDoExtrato, AnAccountIsFoundByItsName)
{
    PreparaGerencial(banco);
    banco.ExecutaSQL("INSERT INTO gr_placon (codigo, conta, nome, movto) VALUES "
                     "(20, '2.03.00.00.00', 'ALUGUEL', 'D'), (21, '2.04.00.00.00', 'SALARIOS', 'D'), "
                     "(22, '2.05.00.00.00', '13º SALARIO', 'D')");
    TFormFinancRegAvulso avulso(Pagar);
    tela::mostra(avulso);
    // Leaves the field with Tab, which starts the search, and accepts the row found. It returns
    // the field's text, which by then is the formatted code of the account and no longer the name.
    const auto acha = [](const QString& campo, const QString& digitado) {
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
        tela::preenche(campo, digitado + "\t");
        return tela::texto(campo);
    };
    EXPECT_EQ(acha("edtGrConta", "salarios"), "2.04.00.00.00");
    EXPECT_EQ(tela::texto("edtNomeConta"), "SALARIOS");
    // The text begins with digits but is a name, so it must not be taken for an incomplete code.
    EXPECT_EQ(acha("edtGrConta", "13º sal"), "2.05.00.00.00");
    // Whole codes are accepted with or without dots, and with blanks around them. No list is
    // expected here, so no handler is registered.
    for (const auto& [digitado, conta] : {std::pair("203000000", "2.03.00.00.00"),
                                          {"2.04.00.00.00 ", "2.04.00.00.00"},
                                          {" 203000000", "2.03.00.00.00"}}) {
        tela::preenche("edtGrConta", QString(digitado) + "\n");
        EXPECT_EQ(tela::texto("edtGrConta"), conta);
    }
    tela::aoAbrir<TFormConsulta>([](auto&) {
        EXPECT_EQ(tela::texto("edtPesquisa"), "2.04");
        tela::digita("\n"); // Nothing is found, so nothing is taken.
        tela::tecla(Qt::Key_Escape);
    });
    // An incomplete code opens the list with the text already dotted. Since nothing is chosen
    // there, the name stays empty instead of keeping that of the previous account.
    tela::preenche("edtGrConta", "204\t");
    EXPECT_EQ(tela::texto("edtNomeConta"), "");
    tela::tecla(Qt::Key_Escape);

    TFormFinancGrSelecionaContaAcrescimoDesconto desconto(true, 5_rs);
    tela::mostra(desconto);
    EXPECT_EQ(acha("edtConta3", "encargos"), "3.02.00.00.00");
    tela::tecla(Qt::Key_Escape);

    TFormGr_MovtoArqReg arquivos;
    tela::mostra(arquivos);
    tela::tecla(Qt::Key_F5);
    tela::clica("boxCntFixo");
    EXPECT_EQ(acha("edtCntFixo", "banco"), "1.01.02.00.00");
}

TEST_F(TelasDoExtrato, ADayFileRefusesAnAccountThatWouldFailEachSettlement)
{
    PreparaGerencial(banco);
    // This account is entered without movto, which is what the second case of the loop is refused
    // for. The first case is a group of the chart.
    banco.ExecutaSQL("INSERT INTO gr_placon (codigo, conta, nome) VALUES (20, '1.02.00.00.00', 'COFRE')");
    TFormGr_MovtoArqReg arquivos;
    tela::mostra(arquivos);
    tela::tecla(Qt::Key_F5);
    tela::clica("boxCntFixo");
    for (const auto& [conta, recusa] :
         {std::pair("100000000", "por Conta Analítica"), {"102000000", "deve conter um movimento"}}) {
        tela::preenche("edtCntFixo", QString(conta) + "\t");
        EXPECT_THAT(aviso(), Contem(recusa));
        EXPECT_EQ(tela::texto("edtCntFixo_Nome"), "");
    }
    // Nothing is then posted to the file.
    GravaConfig("GrBaixaAutomatizada", "FALSE");
    // With the automatic posting turned off, the same group that was refused above is accepted,
    // since the rule only protects postings.
    tela::preenche("edtCntFixo", "100000000\t");
    EXPECT_EQ(tela::texto("edtCntFixo_Nome"), "ATIVO");
}

TEST_F(TelasDoExtrato, EachRightHidesItsButton)
{
    const std::tuple<TipoFinanc, const char*, const char*> casos[] = {
        {Receber, "nFinancCancelReceber", "btnF3"},
        {Pagar, "nFinancCancelPagar", "btnF3"},
        {Receber, "nFinancAlterarPortadorReceberQuitado", "btnAltPortador"},
        {Receber, "nPrintPermExtratoReceber", "btnPrint"},
        {Pagar, "nPrintPermExtratoPagar", "btnPrint"},
        {Receber, "NCADCLI", "btnEditCli"},
    };
    for (const auto& [tipo, direito, botao] : casos) {
        // Finding the button first proves that its name is right. Otherwise the later check for
        // its absence would pass for a misspelt name too.
        EXPECT_TRUE(TFormFinancExtrato(tipo).findChild<QWidget*>(botao)) << direito;
        Usuario usuario = *CarregaUsuario(banco, 1);
        usuario.direitos.proibe(direito);
        GravaUsuario(banco, usuario);
        // The user logs in again so that the session has the rights just stored. Those withdrawn
        // in earlier rounds stay withdrawn, and the payable side still has its F3 after the
        // receivable side lost it.
        entraComo(1);
        EXPECT_FALSE(TFormFinancExtrato(tipo).findChild<QWidget*>(botao)) << direito;
    }
    EXPECT_FALSE(TFormFinancExtrato(Receber).findChild<QWidget*>("btnRegAvulso")) << "without the finance menu";
    entraComo(2);
    TFormFinancExtrato doCaixa(Receber, 1);
    tela::mostra(doCaixa);
    // The button exists for this user but is disabled, unlike those above, which are not created
    // at all.
    EXPECT_FALSE(tela::controle("btnF3").isEnabled());
}

TEST_F(TelasDoExtrato, ASuppliersStatementHasNoBoletosAndDeletesOnlyWithItsFlag)
{
    LancaTitulo(banco, {.valor = 900_rs, .resp = 7, .tipo = Pagar});
    // This boleto belongs to receivable 1. A search by code alone could show it for a bill with
    // the same code, so F8 must refuse on the payable side.
    banco.ExecutaSQL("INSERT INTO recbo (codrec) VALUES (1)");
    EXPECT_FALSE(TFormFinancExtrato(Pagar).findChild<QWidget*>("btnDel"));
    AcessaFlagDB(banco, "RAZADEL_1", "1");
    TFormFinancExtrato extrato(Pagar, 7);
    tela::mostra(extrato);
    EXPECT_EQ(avisoDe(Qt::Key_F8), "Registro não encontrado.\nSó há boletos em contas a receber.");
    tela::fotografa(extrato, "extrato-fornecedor");
    operador.responde("Deseja deletar os dados?", true);
    tela::clica("btnDel");
    EXPECT_THAT(aviso(), Contem("Não é possível excluir"));
    // Purchases and orders still pointed to supplier 7, which is why the first deletion failed.
    // Once they point to 8, both the bill and the supplier go.
    banco.executaRoteiro("UPDATE compra SET fornec = 8; UPDATE pedido SET fornec = 8");
    operador.responde("Deseja deletar os dados?", true);
    tela::clica("btnDel");
    EXPECT_THAT(linhas("SELECT codigo FROM pagar UNION ALL SELECT codigo FROM cliente WHERE codigo = 7"), IsEmpty());
}

TEST_F(TelasDoExtrato, ASeriesIsEnteredWholeOrNotAtAll)
{
    PreparaGerencial(banco);
    // Only instalment 2 of the document exists beforehand, so a series of three collides in its
    // middle. That is what shows whether the first one would be left behind.
    LancaTitulo(banco, {.valor = 5_rs, .resp = 7, .docto = "NF-000010", .parcela = 2, .tipo = Pagar});
    TFormFinancRegAvulso avulso(Pagar);
    tela::mostra(avulso);
    tela::digita("\nnf10\n");
    EXPECT_THAT(tela::foco() + tela::texto("BarraStatus"),
                Contem("edtParcelaPara dividir o valor em parcelas, escolha"));
    tela::controle("boxLancto").setFocus();
    tela::digita("M\nnf10\n3\n7\n\n15012026\n5\n");
    tela::preenche("edtGrConta", "201000000\n");
    tela::preenche("edtGrConta", "101000000\n");
    EXPECT_EQ(aviso(), "O lançamento só pode ser realizado em Conta Analítica.");
    // Nothing was generated yet, so the instalments do not add up to the declared value, and the
    // form says how to get them.
    EXPECT_THAT(processa(), Contem("não confere com o valor declarado.\nGere as parcelas com F5."));

    tela::digita("F\n");
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("no mês seguinte"));
    tela::digita("10\n\n100\n\n");
    // Each instalment is 100 / 3 rounded to 33,33, and the last takes the cent left over. Entered
    // on 15/01/2026 with day 10, the first falls in February, the month after the entry.
    EXPECT_THAT(tela::linhas("grid"), ElementsAre("1|10/02/2026|33,33", "2|10/03/2026|33,33", "3|10/04/2026|33,34"));
    tela::fotografa(avulso, "lancamento-misto");
    tela::aoAbrir<TFormFinancRegAvulsoEdit>([&](auto&) {
        // 10/01/2026 lies before the entry date of 15/01/2026. The credit rule holds here too, so
        // a negative value cannot come in through the editing of one instalment.
        tela::digita("10012026\n40\n");
        EXPECT_EQ(processa(), "Emissão não pode ser maior que vencimento.");
        tela::preenche("edtVencto", "10022026\n-40\n");
        EXPECT_THAT(processa(), Contem("Crédito de fornecedor"));
        tela::preenche("edtValor", "40\n");
        processa();
    });
    tela::tecla(Qt::Key_Return);
    // With 40,00 in one instalment the sum no longer matches the declared 100,00. F5 then
    // generates them anew, discarding the edit.
    EXPECT_THAT(processa(), Contem("não confere"));
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(processa(), "Documento já cadastrado.");
    // Still only the row entered at the start: the clash on instalment 2 kept 1 and 3 out as well.
    EXPECT_THAT(linhas("SELECT codigo FROM pagar"), SizeIs(1));

    tela::preenche("edtDocto", "aluguel\n");
    EXPECT_THAT(processa(), Contem("Informe duas letras e um número, como em AL-000003."));
    tela::preenche("edtDocto", "nf11\n");
    EXPECT_EQ(processa(), "");
    // The account is 0 because the last one typed was refused as a group. The 5 typed after the
    // entry date comes back in protesto, the same for each instalment.
    EXPECT_THAT(linhas("SELECT parcela, valorab, protesto, portador, grconta, codfil FROM pagar "
                       "WHERE docto = 'NF-000011' ORDER BY codigo"),
                ElementsAre("1|33.33|5|1|0|1", "2|33.33|5|1|0|1", "3|33.34|5|1|0|1"));
    // After saving, the form keeps the two letters of the document, so the next one needs only its
    // number.
    EXPECT_EQ(tela::texto("edtDocto"), "NF");
}

} // namespace
