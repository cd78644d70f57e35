/*
 * Closes orders through the closing form, or through FechamentoPedido directly, and then compares
 * what the tables hold with what the operator saw. A test saves an order, often adds instalments
 * or an invoice by SQL, opens the form on it and types as a clerk would. Answers for the scripted
 * operator and handlers for dialogs have to be registered before the key that brings them up,
 * because that key press runs the whole exchange. The form reads the order when it is built, so
 * tests that change an order's rows by SQL usually open it again. Expected sums follow from
 * quantity times price, less down payment, returns and discounts.
 */
#include "core/Consumidor.h"
#include "core/Usuarios.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"
#include "sales/Cancelamento.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "sales/forms/pedido/FormAt_PedFinal.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/forms/pedido/FormsDePagamento.h"
#include "sales/support/TesteDePedidos.h"
#include "support/Tela.h"

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

// Shared ground for the closing tests: an order with boletos, the keystrokes for a return and for
// F7, and two queries that summarise payments and receivables as text rows.
class FechamentoDePedido : public TesteDePedidos {
protected:
    // emplace destroys the previous form before building the next, so calling this twice with the
    // same order shows what the database holds by then.
    void abre(int venda) { tela::mostra(form.emplace(venda)); }

    /// F7, with what else is asked once it is confirmed.
    void processa(const std::function<void()>& depois = [] {})
    {
        // Queued ahead of the key press, since F7 asks its questions while it is being handled.
        // Whatever depois queues comes after this answer.
        operador.responde("Dados OK?", true);
        depois();
        tela::tecla(Qt::Key_F7);
    }

    // Each newline is an Enter: one leaves the product, one the quantity, and the last takes the
    // line in. A product typed again replaces its earlier return instead of adding to it: 10 and
    // then 2 of a product leaves 2 returned.
    void devolve(const QString& produto, const QString& quant)
    {
        tela::tecla(Qt::Key_F4);
        tela::digita(produto + "\n" + quant + "\n\n");
    }

    /// Ten of product 3 with 30,00 down, billed in three boletos of 90,00, and a settlement's cheque with its number.
    int faturado()
    {
        // 10 x 30,00 less 30,00 down leaves 270,00, or 90,00 in each of three instalments.
        // Swapping the two flags moves the mark from cash to boleto, so that one kind does not
        // stay on beside the other.
        const int venda = gravaPedido({ItemDe(3, 10, 30)}, [](tve_Venda& p) {
            p.entrada = 30;
            p.posicao = "V";
            std::swap(p.pagtoDn, p.pagtoBo);
        });
        // Loaded back so that the instalments are worked out from the order as stored. They have
        // to exist before the boletos, which are generated for the order's receivables.
        const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        GravaReceberPedido(banco, pedido, GeraParcelasCarteira(pedido));
        tBoletos(banco).GeraBoletosProcesso(1, venda);
        // Shares the order's number in processo but has fprocesso 'F', where the order's own
        // instalments have null. Code 900 keeps it last in recebiveis, after instalments 1 to 3.
        banco.ExecutaSQL(R"(INSERT INTO receber (codigo, docto, resp, valor, valorab, processo, fprocesso, codfil)
                            VALUES (900, 'CH-000009', 1, 55, 55, $1, 'F', 1))",
                         {venda});
        return venda;
    }

    // Reads the payments of every order in the table, so a test that closes two orders sees both
    // sets.
    QStringList pagamentos() { return linhas("SELECT especie, valor FROM at_pedpg ORDER BY especie"); }
    // Keeps just the two-letter prefix of the document, so CH-000009 reads as CH. The order by
    // codigo is the order in which the rows were created.
    QStringList recebiveis()
    {
        return linhas("SELECT left(docto, 2), posicao, valor, valorab FROM receber ORDER BY codigo");
    }

    // Belongs to the derived fixture, so it is destroyed before anything that the base fixture
    // holds.
    std::optional<TFormAt_PedFinal> form;
};

// The order is worth 20 x 20,00 = 400,00, a quarter for each kind. Leaving the last dialog must
// undo nothing, because nothing may have been written until then.
TEST_F(FechamentoDePedido, FourSpeciesAreWrittenTogetherOnlyAfterTheLastDialog)
{
    GravaConfig("Ecf_DadosCheque", "TRUE");
    // Two credits of 60,00 are needed because neither covers the 100,00 paid in credit by itself.
    for (int vez = 0; vez < 2; ++vez)
        NovoCreditoCliente(banco, {.cliente = 4, .valor = 60});
    const int venda = gravaPedido({ItemDe(2, 20, 20)});
    // Walks through the cheque and credit dialogs and hands the card dialog to the caller, so that
    // the same path can be abandoned once and completed once.
    const auto ateOCartao = [&](const std::function<void()>& noCartao) {
        tela::aoAbrir<TFormAt_PedPagtoCH>([&](auto&) {
            operador.responde("Confirma lançamento do(s) cheque(s)", true);
            tela::digita("1\n1234\n5678\n9\n42\n" + FormataData(Hoje()) + "\n\n22333444000181\n\n\n");
        });
        tela::aoAbrir<TFormAt_PedPagtoCR>([&](auto&) {
            operador.responde("confere com valor total", true);
            // Credit 1 is typed twice to see the repeat refused. Credit 2 then completes the
            // 100,00.
            tela::digita("1\n\n1\n\n");
            EXPECT_TRUE(operador.viu("Crédito já lançado."));
            tela::preenche("edtCodCredito", "2\n\n");
        });
        tela::aoAbrir<TFormAt_PedPagtoCT>([&](auto&) { noCartao(); });
        processa();
    };
    abre(venda);
    // The empty entry passes over a field, so three kinds get 100,00 each and 100,00 is still
    // lacking. F7 must refuse that and name both sums.
    tela::digita("100\n100\n\n100\n");
    EXPECT_EQ(tela::texto("edtFalta"), "100,00");
    processa();
    EXPECT_TRUE(operador.viu("Foram informados R$ 300,00, e são R$ 400,00 a receber."));
    tela::preenche("edtCT", "100\n");

    ateOCartao([&] {
        // A second connection posts a card sale while the dialog waits for the clerk. Its waits
        // are limited to two seconds, so a closing that kept locks behind its dialogs would make
        // this fail instead of hanging the test.
        Banco caixa(endereco);
        const LimiteDeEspera semFila(caixa, 2s);
        LancaVendaCartao(caixa, {.numero = 77, .data = Hoje().addDays(-1), .admc = 2, .total = 5, .condicao = "1"});
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_TRUE(operador.viu("Pagamento em Cartão não confirmado."));
    EXPECT_THAT(pagamentos(), IsEmpty());
    // The 5,00 belongs to the sale posted by the other connection. The abandoned closing left no
    // payment, no cheque and both credits whole.
    EXPECT_THAT(recebiveis(), ElementsAre("CT|AB|5|5"));
    EXPECT_THAT(linhas("SELECT valorab FROM credito"), ElementsAre("60", "60"));

    // The whole path is typed again, since the dialogs of the abandoned attempt left nothing
    // behind to resume from.
    ateOCartao([&] {
        operador.responde("Valor total da venda atingido", true);
        operador.responde("Dados OK?", true);
        tela::digita("\n1\nA1\n3\n\n\n");
    });
    EXPECT_TRUE(operador.viu("Pedido nº 1 fechado com sucesso."));
    EXPECT_THAT(pagamentos(), ElementsAre("CH|100", "CR|100", "CT|100", "DN|100"));
    // Credits are used up in the order given: 60,00 from the first and 40,00 from the second,
    // which keeps 20,00.
    EXPECT_THAT(linhas("SELECT valorab FROM credito ORDER BY codigo"), ElementsAre("0", "20"));
    // 100,00 in three does not divide evenly. Two instalments take 33,33 and the last takes the
    // leftover cent, so the sum stays 100,00.
    EXPECT_THAT(linhas("SELECT valor, condicao FROM icartao WHERE nvenda = 1 ORDER BY seq"),
                ElementsAre("33.33|P", "33.33|P", "33.34|P"));
    // The join with chrec leaves the cheque alone. Its number is padded to six digits, and the
    // account and its digit, typed apart, are stored as 5678-9.
    EXPECT_THAT(linhas("SELECT docto, refcia, portador, conta FROM receber JOIN chrec ON codreceber = codigo"),
                ElementsAre("CH-000042|PE000001|2|5678-9"));

    // A closed order opens with its recorded payments and without the button that would close it
    // again.
    abre(venda);
    EXPECT_EQ(tela::texto("edtDN"), "100,00");
    EXPECT_FALSE(tela::controle("btnOK").isVisible());
}

// The date is filled in for an order of today and left empty for one of yesterday, when the card
// may have been passed on another day.
TEST_F(FechamentoDePedido, ACardPassedAtTheDeliveryHasItsOwnDayAndIsNotForgotten)
{
    tve_Venda pedido = vnd_CarregaVenda(banco, gravaPedido({ItemDe(2, 1, 20)}));
    for (const int dias : {0, 1}) {
        // Changed in memory alone; the dialog takes the order it is given and not the stored one.
        pedido.data = Agora().addDays(-dias);
        TFormAt_PedPagtoCT cartao(pedido, 20);
        tela::mostra(cartao);
        EXPECT_EQ(tela::controle<TEditDate>("edtData").Data().isValid(), dias == 0);
        tela::preenche("edtAutorizacao", "A1\n");
        // Something typed but not included makes F7 ask. Answering no has to keep the dialog open,
        // or the card would be lost without notice.
        operador.responde("O item A1 foi digitado e não foi incluído.", false);
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(cartao.isVisible());
    }
}

// The order is dated yesterday and belongs to branch 2, so the test can tell the order's day from
// today and the order's branch from another.
TEST_F(FechamentoDePedido, AChequeIsFilledFromItsMagneticLineAndOneDueBeforeItsOrderIsAskedAbout)
{
    GravaConfig("Ecf_DadosCheque", "TRUE");
    const QDate ontem = Hoje().addDays(-1);
    abre(gravaPedido({ItemDe(2, 1, 20)}, [&](tve_Venda& p) {
        std::swap(p.pagtoDn, p.pagtoCh);
        p.data.setDate(ontem);
        p.codFil = 2;
    }));
    tela::aoAbrir<TFormAt_PedPagtoCH>([&](auto&) {
        // The expected row shows how the line is split: 341 and 0123 open the first group as bank
        // and branch, 000456 is the cheque within the second, and the third ends in the account
        // 0000123456 and its digit 7.
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("<34101234<0180004565>700001234567:\n"); });
        tela::tecla(Qt::Key_F2);
        // A due date one year before the order brings the question, and a no sends the clerk back
        // to the date with the rest still filled in.
        operador.responde(FormataData(ontem.addYears(-1)) + " já passou", false);
        tela::digita(FormataData(ontem.addYears(-1)) + "\n\n22333444000181\n\n\n");
        EXPECT_EQ(tela::foco(), "edtVencto");
        operador.responde("Confirma lançamento do(s) cheque(s)", true);
        // Yesterday is past as well, but it is the order's own day, so it is typed with no answer
        // queued for that question.
        tela::preenche("edtVencto", FormataData(ontem) + "\n\n\n\n\n");
    });
    processa();
    // The receivable takes branch 2 from the order.
    EXPECT_THAT(linhas("SELECT docto, banco, agencia, conta, codfil FROM receber JOIN chrec ON codreceber = codigo"),
                ElementsAre("CH-000456|341|0123|0000123456-7|2"));
}

// Goods of 90,00 and a surcharge of 10,00 make 100,00. The freight of 50,00 is shown beside the
// total and stays out of it.
TEST_F(FechamentoDePedido, ASurchargeIsPaidInFullAndASecondClosingWritesNothing)
{
    const int venda = gravaPedido({ItemDe(3, 3, 30)}, [](tve_Venda& p) { p.frete = 50; });
    // Built before the form closes the order, so it holds the order as it was, like a second
    // workstation would.
    FechamentoPedido naOutraEstacao(banco, venda);
    abre(venda);
    EXPECT_EQ(tela::texto("lblFrete"), "Frete, não incluído: 50,00");
    tela::fotografa(*form, "TFormAt_PedFinal-frete");
    tela::digita("100\n");
    tela::preenche("edtDescAcresEsp", "10\n");
    processa();
    // The stale closing must be refused as a whole: its 90,00 may neither join nor replace the
    // 100,00 already recorded.
    EXPECT_THAT(falhaDe([&] {
                    naOutraEstacao.ProcessaFechamento({.valores = {{"DN", 90}}});
                }),
                Contem("foi alterado por"));
    EXPECT_THAT(pagamentos(), ElementsAre("DN|100"));
    EXPECT_THAT(linhas("SELECT posicao, valor, descacres FROM venda JOIN at_pedido USING (codigo)"),
                ElementsAre("F|100|10"));
}

// Returning one of ten units takes 30,00 off the 270,00 in boletos and leaves each at 80,00. The
// cheque with the same process number has to stay at 55,00.
TEST_F(FechamentoDePedido, AReturnLowersTheBoletosAndSparesASettlementOfTheSameNumber)
{
    const int venda = faturado();
    // Moves the instalments to another branch and leaves the settlement where it was, so finding
    // the order's debt cannot depend on the branch.
    banco.ExecutaSQL("UPDATE receber SET codfil = 2 WHERE fprocesso IS NULL");
    // Its customer pays by boleto, whatever its nature became since.
    GravaConfig("NaoPermiteBoletoPedOutros", "TRUE");
    banco.ExecutaSQL("UPDATE at_pedido SET tipo = 'O'");
    abre(venda);
    // The 270,00 comes from boletos that exist already, so the field is locked. The settlement's
    // 55,00 must not turn up as a cheque of this order.
    EXPECT_EQ(std::tuple(tela::texto("edtCC"), tela::texto("edtCH"), tela::controle("edtCC").isEnabled()),
              std::tuple("270,00", "0,00", false));
    tela::aoAbrir<TFormAt_ReceberPedido>([](auto&) {
        // Three rows: the instalments are listed and the settlement is not.
        EXPECT_EQ(tela::linhas("grid").size(), 3);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
    devolve("2", "1");
    EXPECT_TRUE(operador.viu("Item não consta no pedido."));
    // While instalments are open, option 1 takes the return out of the boletos and option 0 turns
    // it into credit.
    operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
    devolve("3", "1");
    // Nine units are 270,00, less the 30,00 already paid down.
    EXPECT_EQ(tela::texto("edtTotalGeral"), "240,00");
    tela::fotografa(*form, "TFormAt_PedFinal-devolucao");
    tela::aoAbrir<TFormAt_PedPagtoCC>([&](auto&) {
        // New boletos need a bank. The first F7 is refused and leaves the cursor on that field;
        // the second goes through.
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("informe o banco referente ao boleto"));
        EXPECT_EQ(tela::foco(), "edtBanco");
        tela::digita("1\n");
        tela::tecla(Qt::Key_F7);
    });
    processa();

    EXPECT_THAT(recebiveis(), ElementsAre("BO|AB|80|80", "BO|AB|80|80", "BO|AB|80|80", "CH|AB|55|55"));
    // A boleto is not rewritten with another value: the three old ones are cancelled and three new
    // ones issued for the same receivables.
    EXPECT_THAT(linhas("SELECT posicao, count(*) FROM recbo GROUP BY 1 ORDER BY 1"), ElementsAre("A|3", "C|3"));
    EXPECT_THAT(linhas("SELECT dinheiro, credito FROM devoluc"), ElementsAre("30|0"));
    EXPECT_THAT(impressos.texto(), Contem("80,00"));
    // 100 in stock, less the ten sold, plus the one returned.
    EXPECT_EQ(saldo(3), 91);
    abre(1);
    EXPECT_EQ(tela::texto("edtFalta"), "30,00");
}

// When an internal movement already brought the goods into stock, returning them here would count
// them twice, so the clerk is asked first.
TEST_F(FechamentoDePedido, GoodsThatAMovementBroughtBackComeBackAgainOnlyWhenSomebodySaysSo)
{
    // Returns four units as customer credit and closes, with the choice queued before the return
    // that prompts it.
    const auto fecha = [&] {
        operador.escolhera("pagamento da devolução", OpcaoEscolhida{0});
        devolve("3", "4");
        processa();
    };
    // Checks that the last message names the invoice and gives back what follows its first line:
    // empty when the notice has no instructions.
    const auto avisoSobreANota = [&] {
        EXPECT_THAT(operador.mensagens.last(), Contem("A NF-e nº 000101"));
        return operador.mensagens.last().section(u'\n', 1);
    };
    const int venda = faturado();
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf) VALUES (8, 101, 'F', 'A', 300),"
                         "  (9, 102, 'F', 'A', 120);"
                         "INSERT INTO fc_nfi (codigo, codprod, quant) VALUES (8, 3, 10);"
                         "INSERT INTO movintc (codigo, tipo, nfvinculado) VALUES (5, 'E', 8)");
    // Invoice 8 is tied to the sale and invoice 9 to movement 5, which in turn points back to
    // invoice 8. That chain is how the closing can tell that the movement concerns this order.
    banco.ExecutaSQL("INSERT INTO fc_nfref VALUES (8, $1, 'V'), (9, 5, 'M')", {venda});
    // Puts the movement's four units into stock, the entry that the question below is about.
    est_LancaEstoque(banco, {.codigo = 3, .movto = "MI", .docto = "5", .quant = 4});
    abre(venda);
    operador.responde(
        "A Movimentação Interna nº 5 já trouxe esta mercadoria de volta. Para baixar o débito aqui, "
        "autorize a NF-e dela e estorne os itens (Retaguarda, Estoque, Abrir Movimentação Interna, F3). Devolver "
        "assim mesmo?",
        false);
    devolve("3", "4");
    // The option of returning as credit is hidden while nothing is being returned, which shows
    // that the refused line was not taken in.
    EXPECT_FALSE(tela::controle("boxCredDev").isVisible());

    // As F3 leaves it.
    banco.executaRoteiro("UPDATE razaloja SET movto = 'XX' WHERE movto = 'MI'");
    fecha();
    // The movement already has its authorised invoice 9, so there is nothing to instruct.
    EXPECT_EQ(avisoSobreANota(), "");
    // Puts the order back to the state before closing and drops its payments so that it can be
    // closed again. With invoice 9 now rejected, the return has no valid invoice and the notice
    // must tell how to make one.
    banco.executaRoteiro(
        "UPDATE at_pedido SET posicao = 'V'; DELETE FROM at_pedpg; UPDATE fc_nf SET nfe_sit = 'R' WHERE codigo = 9");
    abre(venda);
    fecha();
    EXPECT_EQ(avisoSobreANota(),
              "A NF-e da devolução se faz em Retaguarda, Estoque, Movimentação Interna, DEVOLUCAO DE VENDA, com "
              "NF.Vinculado 101.");

    // A company makes that NF-e itself.
    banco.executaRoteiro("UPDATE fc_nf SET contribuinte = '1' WHERE codigo = 8");
    // Asks for the notice directly, without closing, because the order was closed just above.
    FechamentoPedido daEmpresa(banco, venda);
    daEmpresa.devolve({.codProd = 3, .quant = 1});
    EXPECT_THAT(daEmpresa.avisoDaNfe(),
                Contem("\nSe o cliente emitiu a NF-e da devolução, lance-a em Compras. Se não, ela se faz em "
                       "Retaguarda, Estoque, Movimentação Interna, DEVOLUCAO DE VENDA, com NF.Vinculado 101."));
}

// The default offered must be the last choice really made, and a dismissed question must not count
// as one.
TEST_F(FechamentoDePedido, EnterKeepsWhatWasChosenForTheGoodsThatCameBackBefore)
{
    using enum AcertoDaDevolucao;
    FechamentoPedido fechamento(banco, faturado());
    // Answers the question with the given option, or dismisses it when there is none, and reports
    // the resulting settlement.
    const auto tecla = [&](std::optional<OpcaoEscolhida> opcao) {
        operador.escolhera("pagamento da devolução", opcao);
        fechamento.escolheAcerto();
        return fechamento.acerto;
    };
    const auto enter = [&] {
        // Always accepts the default it is offered, so the settlement that comes out reveals which
        // default that was. It replaces the scripted operator until the lambda returns.
        struct : OperadorRoteirizado {
            std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override { return {{escolha.padrao, {}}}; }
        } soEnter;
        const UsaOperador usa(soEnter);
        fechamento.escolheAcerto();
        return fechamento.acerto;
    };
    EXPECT_EQ(enter(), Credito);
    EXPECT_EQ(tecla(OpcaoEscolhida{1}), Boletos);
    EXPECT_EQ(enter(), Boletos);
    // Dismissing the question sets the settlement to cash for now but leaves the earlier choice as
    // the default. Without that, pressing Enter at F7 would pay out cash that nobody asked for.
    EXPECT_EQ(tecla({}), Dinheiro);
    EXPECT_EQ(enter(), Boletos) << "asked again at F7";
    EXPECT_EQ(tecla(OpcaoEscolhida{0}), Credito);
    EXPECT_EQ(enter(), Credito);
}

// Goods sold in boxes of 2,5 square metres should come back in multiples of it. Two is not one,
// and the message proposes the next: 2 x 2,5 = 5.
TEST_F(FechamentoDePedido, LooseTilesComeBackOnlyWhenSomebodySaysSo)
{
    GravaConfig("Est_FatorMultiplo", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET un = 'M2', multiplo = 2.5 WHERE codigo = 3");
    abre(gravaPedido({ItemDe(3, 10, 30)}));
    operador.responde("2,000 M2 não é múltiplo de 2,500. Devolver assim mesmo?\n\n2 x 2,500 = 5,000", false);
    devolve("3", "2");
    // After a no the return is not taken in: the total stays at 300,00 and the cursor goes back to
    // the quantity.
    EXPECT_EQ(tela::foco(), "edtQtProd");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "300,00");
    tela::digita("5\n\n");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "150,00");
    // Ten replaces the five typed before. Added together they would be fifteen, more than the ten
    // sold.
    devolve("3", "10");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "0,00");
}

// With nothing left to charge, lowering the boletos to zero means cancelling them. The 30,00 paid
// down was never in them, so it goes back to the customer separately.
TEST_F(FechamentoDePedido, AllTheGoodsBackInTheBoletosAlsoGiveTheDownPaymentBack)
{
    abre(faturado());
    operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
    devolve("3", "10");
    processa();
    EXPECT_TRUE(operador.viu("Devolva ao cliente R$ 30,00"));
    EXPECT_TRUE(operador.viu("Boletos cancelados, porque o débito mudou: 3."));
    // Cancelled instalments keep their 90,00 as value and as open balance; just the position tells
    // that they are no longer owed.
    EXPECT_THAT(recebiveis(), ElementsAre("BO|CA|90|90", "BO|CA|90|90", "BO|CA|90|90", "CH|AB|55|55"));
}

// A dismissed question makes the settlement cash. With instalments still open, F7 therefore asks
// again, and a second dismissal stops the closing instead of paying out.
TEST_F(FechamentoDePedido, WhileInstalmentsAreOpenAReturnIsNeverPaidBackInCashUnasked)
{
    abre(faturado());
    operador.escolhera("pagamento da devolução", {});
    devolve("3", "1");
    processa([&] { operador.escolhera("pagamento da devolução", {}); });
    EXPECT_THAT(pagamentos(), IsEmpty());
    // Option 0 finally settles it: the unit's 30,00 becomes credit and no cash is handed over.
    processa([&] { operador.escolhera("pagamento da devolução", OpcaoEscolhida{0}); });
    EXPECT_THAT(linhas("SELECT dinheiro, credito FROM devoluc"), ElementsAre("0|30"));
}

// The clerk rebuilds the instalments by hand, and each must fall on a due date that already
// exists, so that it can be matched with its receivable.
TEST_F(FechamentoDePedido, AnAdjustmentShowsTheOpenInstalmentsAndCancelsTheOneDeleted)
{
    GravaConfig("Ecf_AlterarVencto", "TRUE");
    abre(faturado());
    // Gives the three instalments distinct dates, 10, 20 and 30 days ahead. The form opened above
    // does not know them, hence the second opening.
    banco.ExecutaSQL("UPDATE receber SET vencto = current_date + 10 * parcela, portador = 4 WHERE fprocesso IS NULL");
    abre(1);
    operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
    devolve("3", "1");
    const auto vencto = [](int parcela) { return Hoje().addDays(10 * parcela).toString("ddMMyyyy"); };
    tela::aoAbrir<TFormAt_PedPagtoCC>([&](auto&) {
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre(FormataData(Hoje().addDays(10)) + "|80,00|4.BANCO",
                                FormataData(Hoje().addDays(20)) + "|80,00|4.BANCO",
                                FormataData(Hoje().addDays(30)) + "|80,00|4.BANCO"));
        // Each deletion asks for its own confirmation, so one answer is queued for each key.
        for (int vez = 0; vez < 3; ++vez) {
            operador.responde("Confirma exclusão?", true);
            tela::tecla(Qt::Key_F3);
        }
        // Fifty days ahead matches none of the existing due dates, so it is refused.
        tela::digita(vencto(5) + "\n90\n\n\n");
        EXPECT_TRUE(operador.viu("O acerto mantém os vencimentos"));
        // 90,00 and 150,00 make up the 240,00 owed after the return. No instalment is given for
        // the twentieth day.
        tela::preenche("edtVencto", vencto(1) + "\n90\n\n\n");
        tela::preenche("edtVencto", vencto(3) + "\n150\n\n\n");
        tela::preenche("edtBanco", "1\n");
        tela::tecla(Qt::Key_F7);
    });
    processa();
    // Matching goes by due date and not by position: the 150,00 lands on instalment 3, and
    // instalment 2, left without a match, is cancelled at its old 90,00.
    EXPECT_THAT(linhas("SELECT parcela, posicao, valor FROM receber WHERE fprocesso IS NULL ORDER BY 1"),
                ElementsAre("1|AB|90", "2|CA|90", "3|AB|150"));
}

// While a single kind pays the order, its value follows the total by itself. Once the clerk splits
// the payment, the form leaves the split alone.
TEST_F(FechamentoDePedido, TheOnlyKindThatPaysTheOrderFollowsWhatComesBack)
{
    abre(gravaPedido({ItemDe(3, 10, 30)}, [](tve_Venda& p) { std::swap(p.pagtoDn, p.pagtoCc); }));
    const auto valores = [] { return tela::texto("edtDN") + " " + tela::texto("edtCC"); };
    devolve("3", "10");
    EXPECT_EQ(valores(), "0,00 0,00");
    // Two units replace the ten returned before: eight remain, worth 240,00.
    devolve("3", "2");
    EXPECT_EQ(valores(), "0,00 240,00");
    // Taking the return as credit leaves the order charged in full, 300,00, since the customer
    // gets the 60,00 separately.
    tela::clica("boxCredDev");
    EXPECT_EQ(valores(), "0,00 300,00");
    tela::clica("boxCredDev");
    tela::preenche("edtDescAcresEsp", "-10\n");
    // A discount of 10,00 on 300,00 lowers each unit to 29,00, so eight of them are 232,00 and not
    // 230,00.
    EXPECT_EQ(valores(), "0,00 232,00") << "the goods are worth less too";
    tela::preenche("edtDN", "32\n");
    tela::preenche("edtCC", "200\n");
    devolve("3", "3");
    EXPECT_EQ(valores(), "32,00 200,00") << "which of them is less, only the clerk knows";
    // Returns to two units because 32,00 and 200,00 add up to the total for that quantity.
    devolve("3", "2");
    tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) { tela::tecla(Qt::Key_F7); });
    processa();
    EXPECT_THAT(pagamentos(), ElementsAre("CC|200", "DN|32"));
}

// The order has two boxes of twelve at 43,20, so 24 units at 3,60. What a returned quantity means
// depends on the code that was typed or scanned.
TEST_F(FechamentoDePedido, AScannedBoxComesBackWhole)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    const QString caixa = banco.escalar("SELECT ean FROM estcod WHERE codigo = 8 AND fator = 12").texto();
    abre(gravaPedido({ItemDe(8, 2, 43.2_rs)}, [&](tve_Venda& p) {
        p.itens[0].fator = 12;
        p.itens[0].eanEmb = caixa;
        p.itens[0].un = "CX";
    }));
    // The form lists the goods in units, whatever packing they were sold in.
    EXPECT_THAT(tela::linhas("gridItens"), ElementsAre(Contem("|UN|24|")));
    // One box is twelve units, which halves the 86,40.
    devolve(caixa, "1");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "43,20");

    tela::tecla(Qt::Key_F4);
    tela::digita(caixa + "\n");
    EXPECT_EQ(tela::texto("edtUnProd"), "CX");
    tela::fotografa(*form, "TFormAt_PedFinal-caixa");
    // Goes back from the quantity to the product, to check that typing the product's own code
    // drops the box that was scanned first.
    Foca(&tela::controle("edtCodProd"));
    tela::digita("8\n");
    EXPECT_EQ(tela::texto("edtUnProd"), "UN");
    tela::digita("1\n\n");
    // One unit of 3,60 off 86,40. Had the box's factor been kept, twelve units would have come
    // off.
    EXPECT_EQ(tela::texto("edtTotalGeral"), "82,80") << "typed again, a unit";
    // Three units by their own barcode: 86,40 less 10,80.
    devolve(banco.escalar("SELECT ean FROM estcod WHERE codigo = 8 AND fator = 1").texto(), "3");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "75,60") << "a unit's own barcode";
}

// The discount given at entry counts towards the same limits, so splitting a discount between
// entry and closing gains nothing.
TEST_F(FechamentoDePedido, TheClosingsDiscountObeysTheLimitOfTheEntry)
{
    abre(gravaPedido({ItemDe(3, 10, 30)}, [](tve_Venda& p) { p.descAcres = -5; }));
    EXPECT_EQ(tela::texto("edtTotalItens") + tela::texto("edtDescAcres") + " = " + tela::texto("edtTotalGeral"),
              "300,00-5,00 = 295,00");
    const auto fechaCom = [&](
                              const QString& desconto, const QString& dinheiro,
                              const std::function<void()>& depois = [] {}) {
        tela::preenche("edtDN", dinheiro + "\n");
        tela::preenche("edtDescAcresEsp", desconto + "\n");
        processa(depois);
    };
    // 15% of 300,00 is 45,00, and 5,00 was given at entry, which leaves 40,00 here.
    fechaCom("-100", "195");
    EXPECT_TRUE(operador.viu("ultrapassa o limite.\nAo todo, o desconto vai até R$ 45,00 (15%)."
                             "\nJá há R$ 5,00: aqui cabem R$ 40,00."));
    // 11,00 and the earlier 5,00 stay within the 45,00 but pass what the payment plan allows
    // without a release. Supervisor 0 stands for nobody releasing it.
    fechaCom("-11", "284", [&] { operador.liberara("acima do permitido pelo Plano", 0); });
    EXPECT_THAT(pagamentos(), IsEmpty());
    // One real less, 15,00 in all, closes with no release queued.
    fechaCom("-10", "285");
    EXPECT_THAT(pagamentos(), ElementsAre("DN|285"));
}

// Instalments cancelled by a supervisor are a decision already taken, so charging them again has
// to be asked for.
TEST_F(FechamentoDePedido, ADebtThatASupervisorCancelledIsChargedAgainOnlyIfAsked)
{
    const int venda = faturado();
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE fprocesso IS NULL");
    abre(venda);
    EXPECT_EQ(tela::texto("edtCC"), "270,00");
    processa([&] { operador.responde("Deseja cobrar novamente R$ 270,00?", false); });
    // The closing still records the 270,00 as on account, so its payments match the order, while
    // no open receivable is created.
    EXPECT_THAT(pagamentos(), ElementsAre("CC|270"));
    EXPECT_THAT(linhas("SELECT count(*) FROM receber WHERE posicao = 'AB' AND fprocesso IS NULL"), ElementsAre("0"));
}

// A discount of 90,00 on 300,00 is 30%, well past the usual limit, yet it equals the instalment
// that a supervisor cancelled and is accepted with no release queued.
TEST_F(FechamentoDePedido, ADiscountNeedsNoReleaseUpToWhatASupervisorCancelled)
{
    const int venda = faturado();
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE parcela = 3");
    abre(venda);
    EXPECT_EQ(tela::texto("edtCC") + " " + tela::texto("edtFalta"), "180,00 90,00");
    tela::preenche("edtDescAcresEsp", "-90\n");
    processa();
    EXPECT_THAT(pagamentos(), ElementsAre("CC|180"));
    // The 210,00 left are the 180,00 still in boletos and the 30,00 paid down.
    EXPECT_THAT(linhas("SELECT valor, descacres FROM venda"), ElementsAre("210|-90"));
}

// The cancelled 90,00 has to stay out of the boletos while the return and a discount or surcharge
// change the total around it.
TEST_F(FechamentoDePedido, ReturnedGoodsDoNotChargeAgainWhatASupervisorCancelled)
{
    const int venda = faturado();
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA', codsup = 1 WHERE parcela = 3");
    abre(venda);
    operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
    devolve("3", "1");
    // 300,00 less the unit's 30,00 and the 30,00 down is 240,00. Less the cancelled 90,00, the
    // boletos carry 150,00.
    EXPECT_EQ(tela::texto("edtCC") + " " + tela::texto("edtFalta"), "150,00 90,00");
    tela::preenche("edtDescAcresEsp", "-90\n");
    // With the discount each unit is worth 21,00, so 210,00 - 21,00 - 30,00 = 159,00. The discount
    // also takes the place of the cancelled 90,00, and nothing is lacking.
    EXPECT_EQ(tela::texto("edtCC") + " " + tela::texto("edtFalta"), "159,00 0,00") << "the goods are worth less too";
    tela::preenche("edtDescAcresEsp", "30\n");
    // With a surcharge each unit is worth 33,00: 330,00 - 33,00 - 30,00 = 267,00, of which 90,00
    // remains cancelled and 177,00 is charged.
    EXPECT_EQ(tela::texto("edtCC") + " " + tela::texto("edtFalta"), "177,00 90,00");
}

// 50 x 69,90 is 3.495,00. The invoice states 72,00 of substitution on top, which the surcharge
// brings into the boletos.
TEST_F(FechamentoDePedido, ASurchargeIsChargedInTheBoletosThatAReturnLowers)
{
    const int venda = gravaPedido({ItemDe(2, 50, 69.9_rs)}, [](tve_Venda& p) {
        p.posicao = "V";
        std::swap(p.pagtoDn, p.pagtoCc);
    });
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    GravaReceberPedido(banco, pedido, GeraParcelasCarteira(pedido));
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf, vsubst) "
                         "VALUES (8, 101, 'F', 'A', 3567, 72); INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    abre(venda);
    operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
    devolve("2", "1");
    tela::preenche("edtDescAcresEsp", "72\n");
    // 3.567,00 over fifty units is 71,34 each, so one returned unit leaves 3.495,66.
    EXPECT_EQ(tela::texto("edtCC") + " " + tela::texto("edtFalta"), "3.495,66 0,00");
    tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) { tela::tecla(Qt::Key_F7); });
    processa();
    EXPECT_TRUE(operador.viu("Pedido nº 1 fechado com sucesso."));
    // 3.495,66 divides exactly into three instalments of 1.165,22.
    EXPECT_THAT(recebiveis(), ElementsAre("CC|AB|1165.22|1165.22", "CC|AB|1165.22|1165.22", "CC|AB|1165.22|1165.22"));
}

// The goods are worth 100,00, but the order was billed at 113,20 to match its invoice. The closing
// has to propose the difference as a surcharge by itself.
TEST_F(FechamentoDePedido, AnOrderEvenedOutToItsInvoiceIsClosedAtWhatItCharges)
{
    GravaConfig("NFLumarel", "TRUE");
    const int venda = gravaPedido({ItemDe(2, 5, 20)}, [](tve_Venda& p) {
        p.posicao = "V";
        std::swap(p.pagtoDn, p.pagtoBo);
    });
    // A single instalment written directly, instead of the ones the payment plan would give for
    // 100,00.
    GravaReceberPedido(banco, vnd_CarregaVenda(banco, venda), {{Hoje(), 113.2_rs, 1}});
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf, frete) "
                         "VALUES (8, 101, 'F', 'A', 133, 20); INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    abre(venda);
    // The invoice's 133,00 less 20,00 of freight is 113,00, so the billed 113,20 is 0,20 too much
    // and the closing is refused.
    processa();
    EXPECT_TRUE(operador.viu("cancele o débito do pedido no extrato do cliente"));
    EXPECT_FALSE(operador.viu("Se falta entregar mercadoria"));
    // Now the invoice less its freight is exactly 113,20. The form is still open with the values
    // it proposed, and the same F7 goes through.
    banco.ExecutaSQL("UPDATE fc_nf SET totnf = 133.2");
    EXPECT_EQ(tela::texto("edtDescAcresEsp") + " " + tela::texto("edtCC"), "13,20 113,20");
    processa();
    EXPECT_TRUE(operador.viu("use Ctrl+B na lista de pedidos"));
    EXPECT_THAT(linhas("SELECT posicao, valor, descacres FROM venda JOIN at_pedido USING (codigo)"),
                ElementsAre("F|113.2|13.2"));
}

// Ten units at 30,00 with 30,00 off are worth 27,00 each, so two of them give back 54,00 and not
// 60,00.
TEST_F(FechamentoDePedido, GoodsThatComeBackAreWorthWhatTheClosingLeftOfTheirPrice)
{
    const struct {
        AcertoDaDevolucao acerto;
        // totalAPagar is stated before the discount and pago after it: 246,00 - 30,00 = 216,00
        // when the return comes off, 300,00 - 30,00 = 270,00 when it becomes credit.
        Currency total, pago;
        QString devolvido;
    } casos[] = {
        {AcertoDaDevolucao::Dinheiro, 246, 216, "54|0"},
        {AcertoDaDevolucao::Credito, 300, 270, "0|54"},
    };
    for (const auto& caso : casos) {
        const int venda = gravaPedido({ItemDe(3, 10, 30)});
        FechamentoPedido fechamento(banco, venda);
        fechamento.devolve({.codProd = 3, .quant = 2});
        fechamento.acerto = caso.acerto;
        EXPECT_EQ(fechamento.totalAPagar(-30), caso.total);
        fechamento.ProcessaFechamento({.valores = {{"DN", caso.pago}}, .descAcres = -30});
        EXPECT_THAT(linhas({"SELECT dinheiro, credito FROM devoluc WHERE nvenda = $1", {venda}}),
                    ElementsAre(caso.devolvido));
    }
    FechamentoPedido nosBoletos(banco, faturado());
    nosBoletos.devolve({.codProd = 3, .quant = 2});
    nosBoletos.acerto = AcertoDaDevolucao::Boletos;
    // 300,00 - 30,00 of discount - 54,00 returned - 30,00 down is 186,00, plus the 30,00 that this
    // total does not deduct yet.
    EXPECT_EQ(nosBoletos.totalAPagar(-30), 216);
    nosBoletos.devolve({.codProd = 3, .quant = 10});
    // With all ten units back, the total cancels the discount or surcharge exactly, and what goes
    // back to the customer is the down payment in either case.
    for (const Currency descAcres : {-30_rs, 30_rs}) {
        EXPECT_EQ(nosBoletos.totalAPagar(descAcres) + descAcres, 0);
        EXPECT_EQ(nosBoletos.reembolso(descAcres), 30) << "the down payment";
    }
}

// Paid instalments cannot be lowered any more, so the returned unit's 30,00 is given back in cash.
TEST_F(FechamentoDePedido, WhatWasPaidInInstalmentsIsGivenBackInCash)
{
    abre(faturado());
    banco.executaRoteiro("UPDATE receber SET posicao = 'PG', valorab = 0, codfil = 2;"
                         "INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf) VALUES (8, 101, 'F', 'A', 300);"
                         "INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    abre(1);
    devolve("3", "1");
    // The 270,00 already paid stays as it is; the return does not come off it as it would off an
    // open debt.
    EXPECT_EQ(tela::texto("edtTotalGeral"), "270,00");
    processa();
    EXPECT_TRUE(operador.viu("Devolva ao cliente R$ 30,00"));
    EXPECT_TRUE(operador.viu("A NF-e nº 000101"));
    EXPECT_THAT(linhas("SELECT dinheiro, credito FROM devoluc"), ElementsAre("30|0"));
    EXPECT_THAT(pagamentos(), ElementsAre("CC|270"));
}

// An order entered as cash was not checked for credit then, so putting 250,00 of its 270,00 on
// account has to go through that check at the closing.
TEST_F(FechamentoDePedido, AnOrderEnteredAsCashNeedsTheCustomersCreditForAnyOtherPayment)
{
    const int venda = gravaPedido({ItemDe(3, 9, 30)}, [&](tve_Venda& p) { vnd_CarregaCliente(banco, p, 2); });
    abre(venda);
    tela::preenche("edtDN", "20\n");
    tela::preenche("edtCC", "250\n");
    // Queues both the confirmation and the release with the supervisor who is to give it; 0 means
    // that nobody does.
    const auto processaCom = [&](int supervisor) {
        operador.responde("Dados OK?", true);
        operador.liberara("Limite Excedido.", supervisor);
        tela::tecla(Qt::Key_F7);
    };
    processaCom(0);
    EXPECT_TRUE(operador.viu("não confirmada por supervisão"));
    EXPECT_THAT(pagamentos(), IsEmpty());

    Usuario semAlcada = NovoUsuario(7, "JOSE", "1", true);
    // Being a supervisor is not enough: this parameter takes away the right to release a blocked
    // debt.
    semAlcada.direitos.defineParametro("SUPDEBBLOQ", "N");
    GravaUsuario(banco, semAlcada);
    processaCom(7);
    EXPECT_TRUE(operador.viu("Supervisor não autorizado"));

    tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) { tela::tecla(Qt::Key_F7); });
    processaCom(1);
    EXPECT_THAT(pagamentos(), ElementsAre("CC|250", "DN|20"));

    // The limit is raised to 10.000,00 so that the block alone is what asks for a release.
    banco.ExecutaSQL("UPDATE cliente SET posicao = 'B', limite = 10000 WHERE codigo = 2");
    tve_Venda comDesconto = vnd_CarregaVenda(banco, venda);
    comDesconto.codSup = semAlcada.codigo; // Who released its discount.
    operador.liberara("Bloqueado", 0);
    // Whoever released the discount did not thereby release the credit, so LiberaCredito has to
    // ask again.
    EXPECT_THAT(falhaDe([&] { LiberaCredito(comDesconto, AnalisaCliente(banco, comDesconto.pessoa)); }),
                Contem("não confirmada por supervisão"));
}

// Goods sold at sight and then put on account at the closing fall due after the configured 30
// days. An order entered on account keeps the due date that was agreed, here today.
TEST_F(FechamentoDePedido, AnOrderAtSightThatIsPutOnAccountIsNotOverdueTheNextDayUnlessThatWasAgreed)
{
    GravaConfig("PdvNDias", "30");
    banco.executaRoteiro("UPDATE at_planove SET modalidade = 'P', cc = '0', diasprazo = 0 WHERE codigo = 5;"
                         "INSERT INTO at_planove (codigo, nome, modalidade, nparcelas, ndiasparc, cc) "
                         "VALUES (12, 'CHEQUE 0/15/30', 'P', 3, 15, '0')");
    const struct {
        int plano; // 5 asks for money down, and the rest at the delivery.
        // Points at the flag of the kind the order is entered with, so one loop can set any of
        // them.
        bool tve_Venda::*especie;
        // Value of the last instalment and the days until it is due. For plan 12 the first falls
        // in 30 days and the others every 15, so the last is 20,00 in 60 days.
        const char* recebivel;
    } casos[] = {{1, &tve_Venda::pagtoDn, "60|30"},
                 {5, &tve_Venda::pagtoDn, "60|30"},
                 {1, &tve_Venda::pagtoCc, "60|0"},
                 {5, &tve_Venda::pagtoCc, "60|0"},
                 {12, &tve_Venda::pagtoCh, "20|60"}};
    for (const auto& [plano, especie, recebivel] : casos) {
        const int venda = gravaPedido({ItemDe(3, 2, 30)}, [&](tve_Venda& p) {
            vnd_CarregaPlano(banco, p, plano);
            p.dtEntrega = Hoje();
            // For pagtoDn this swaps the flag with itself and leaves the order at sight.
            std::swap(p.pagtoDn, p.*especie);
        });
        abre(venda);
        // Moves the whole 60,00 to the customer's account, whatever kind the order came with.
        tela::preenche("edtDN", "0\n");
        tela::preenche("edtCH", "0\n");
        tela::preenche("edtCC", "60\n");
        tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) {
            EXPECT_TRUE(tela::controle("btnF3").isVisible()) << "another date may be typed";
            tela::tecla(Qt::Key_F7);
        });
        processa();
        // Earlier rounds leave their receivables in the table, so the last row is the one of this
        // round.
        EXPECT_EQ(linhas("SELECT valor, vencto - current_date FROM receber ORDER BY codigo").last(), recebivel)
            << plano;
        if (especie == &tve_Venda::pagtoCc) {
            EXPECT_EQ(GeraParcelasCarteira(vnd_CarregaVenda(banco, venda)).first().Vencto, Hoje()) << "billing agrees";
        }
    }
}

// The invoice sets the ceiling at 113,20. Charging less than it through a discount is another
// matter, but coming down exactly to it needs no release.
TEST_F(FechamentoDePedido, AnOrderIsChargedUpToItsInvoiceAndBroughtDownToItWithoutARelease)
{
    const int venda = gravaPedido({ItemDe(2, 5, 20)});
    // Tied to sale 1, the number of the first order that a test saves.
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf) VALUES (8, 101, 'F', 'A', 113.2);"
                         "INSERT INTO fc_nfi (codigo, codprod, quant) VALUES (8, 2, 5);"
                         "INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    abre(venda);
    // One cent above the invoice is already refused, and the message states that cent.
    tela::preenche("edtDN", "113,21\n");
    tela::preenche("edtDescAcresEsp", "13,21\n");
    processa();
    EXPECT_TRUE(operador.viu("O valor cobrado passa dela em R$ 0,01."));

    // A line typed again at a higher price.
    banco.executaRoteiro("UPDATE razaloja SET unitario = 30 WHERE processo = '1'; UPDATE venda SET valor = 150");
    abre(venda);
    tela::preenche("edtDN", "150\n");
    processa();
    EXPECT_TRUE(
        operador.viu("O valor cobrado passa dela em R$ 36,80.\nSe falta entregar mercadoria, devolva-a com F4"));
    tela::preenche("edtDN", "113,20\n");
    // 36,80 is nearly a quarter of 150,00, yet it is accepted without a release because it lands
    // on the invoice's own total.
    tela::preenche("edtDescAcresEsp", "-36,80\n");
    processa();
    EXPECT_THAT(pagamentos(), ElementsAre("DN|113.2"));
}

// The invoice's 180,00 includes 80,00 of freight, so the goods account for 100,00, the order's
// whole value. No room is left for a surcharge.
TEST_F(FechamentoDePedido, WhoeverChargesTheInvoicesFreightAsASurchargeIsToldWhereElse)
{
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf, frete) "
                         "VALUES (8, 101, 'F', 'A', 180, 80); INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    const int venda = gravaPedido({ItemDe(2, 5, 20)});
    const auto recusaDe = [&](Currency acrescimo) {
        return falhaDe([&] {
            FechamentoPedido(banco, venda).confere({.valores = {{"DN", 100 + acrescimo}}, .descAcres = acrescimo});
        });
    };
    // A surcharge equal to the freight is recognised and explained as such. At 81,00 it no longer
    // matches, and the general advice to take it off appears.
    EXPECT_THAT(recusaDe(80), Contem("A NF-e nº 101 tem R$ 80,00 de frete, que o fechamento não cobra."));
    EXPECT_THAT(recusaDe(81), Contem("retire o acréscimo"));
}

// A discount is excused up to what the invoice shows for the same goods. Goods that the invoice
// does not list must not widen it.
TEST_F(FechamentoDePedido, GoodsTakenOffTheInvoiceExcuseNoDiscount)
{
    // A television at 900,00 isn't on the invoice, and a cable at 100,00 is there at 80,00.
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf) VALUES (8, 101, 'F', 'A', 80);"
                         "INSERT INTO fc_nfi (codigo, codprod, quant) VALUES (8, 1, 1);"
                         "INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    const int venda = gravaPedido({ItemDe(2, 1, 900), ItemDe(1, 1, 100)});
    // Builds a closing afresh for each question, so a return from one case does not reach the
    // next. It tells whether the discount passes with no release queued.
    const auto aceita = [&](bool devolve, Currency desconto) {
        FechamentoPedido fechamento(banco, venda);
        if (devolve)
            fechamento.devolve({.codProd = 2, .quant = 1});
        return Protege([&] { fechamento.libera({.descAcres = desconto}); });
    };
    // Coming from 1.000,00 down to the invoice's 80,00 would give away the television, which the
    // invoice does not list.
    EXPECT_FALSE(aceita(false, -920));
    // The discount is spread over all the goods: 200,00 of 1.000,00 is 20%, which takes the cable
    // from 100,00 to the 80,00 invoiced. With 300,00 it would be 70,00.
    EXPECT_TRUE(aceita(true, -200)) << "the cable's 20%";
    EXPECT_FALSE(aceita(true, -300));

    // Instalments that were evened out to that invoice are no release either.
    GravaConfig("NFLumarel", "TRUE");
    // Billed at 80,00, as in the invoice, to see that the instalments do not excuse the discount
    // where the invoice itself did not.
    GravaReceberPedido(banco, vnd_CarregaVenda(banco, venda), {{Hoje(), 80, 1}});
    EXPECT_FALSE(aceita(false, -920));
    EXPECT_FALSE(aceita(true, -920)) << "which would leave 8,00 to pay for the cable";
    GravaConfig("NFLumarel", "");

    // The earlier instalments go, so that they do not weigh on these cases. The invoice now lists
    // both goods at 800,00, which is 200,00 off their 1.000,00.
    banco.executaRoteiro("DELETE FROM receber; UPDATE fc_nf SET totnf = 800;"
                         "INSERT INTO fc_nfi (codigo, codprod, quant) VALUES (8, 2, 1)");
    for (const bool devolve : {false, true}) {
        EXPECT_TRUE(aceita(devolve, -200)) << "released in the invoice, whatever comes back of its goods";
        EXPECT_FALSE(aceita(devolve, -300));
    }
}

// Half of the 400,00 is on the invoice. Until the undelivered goods are returned, the order would
// charge more than was invoiced.
TEST_F(FechamentoDePedido, AnOrderDeliveredInPartOwesNothingYetWhenTooLittleComesBack)
{
    abre(gravaPedido({ItemDe(2, 20, 20)}, [](tve_Venda& p) { std::swap(p.pagtoDn, p.pagtoCc); }));
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf) VALUES (8, 101, 'F', 'A', 200);"
                         "INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    const auto fechaDevolvendo = [&](const QString& quant) {
        devolve("2", quant);
        tela::aoAbrir<TFormAt_PedPagtoCC>([](auto&) { tela::tecla(Qt::Key_F7); });
        processa();
    };
    // Nine units back leave 220,00 against 200,00 invoiced. The advice is to return the rest, not
    // to cancel a debt, and no receivable may be written.
    fechaDevolvendo("9");
    EXPECT_TRUE(operador.viu("devolva-a com F4 no fechamento"));
    EXPECT_FALSE(operador.viu("extrato do cliente"));
    EXPECT_THAT(recebiveis(), IsEmpty());
    // Ten in place of the nine, which brings the order to exactly 200,00.
    fechaDevolvendo("10");
    EXPECT_THAT(pagamentos(), ElementsAre("CC|200"));
}

// The invoice's 1.102,00 are 1.000,00 of goods, 30,00 of freight and 72,00 of substitution. The
// last may be charged as a surcharge, the freight may not.
TEST_F(FechamentoDePedido, TheSubstitutionThatOnlyTheInvoiceStatesIsNamedAndMayBeChargedAsASurcharge)
{
    const int venda = gravaPedido({ItemDe(2, 50, 20)});
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, totnf, frete, vsubst) "
                         "VALUES (8, 101, 'F', 'A', 1102, 30, 72); INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    abre(venda);
    EXPECT_EQ(tela::texto("lblImpostos"), "Substituição e IPI da NF-e, não incluídos: 72,00");
    tela::fotografa(*form, "fechamento-com-substituicao");
    tela::preenche("edtDN", "1072\n");
    tela::preenche("edtDescAcresEsp", "72\n");
    processa();
    abre(venda);
    // Once the order is closed, the reminder has nothing left to prompt and is hidden.
    EXPECT_FALSE(tela::controle("lblImpostos").isVisible());
}

// The rule holds both at the closing and when the order itself is saved again, and it ends when
// the invoice is rejected.
TEST_F(FechamentoDePedido, AnInvoicedOrderTakesNoSurchargeUnlessItsInvoiceWasRejected)
{
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit) VALUES (8, 101, 'F', 'A');"
                         "INSERT INTO fc_nfref (codnf, codvnd) VALUES (8, 1)");
    FechamentoPedido fechamento(banco, gravaPedido({ItemDe(3, 3, 30)}));
    const PagamentoDoPedido pago{.valores = {{"DN", 100}}, .descAcres = 10};
    EXPECT_THAT(falhaDe([&] { fechamento.ProcessaFechamento(pago); }), Contem("NF-e nº 101"));
    tve_Venda alterado = fechamento.pedido();
    // The inner assignment runs first, so the surcharge becomes 10 and the total grows by the same
    // 10.
    alterado.total += alterado.descAcres = 10;
    EXPECT_THAT(falhaDe([&] {
                    const Transacao transacao(banco);
                    GravaLancamento(banco, alterado, {}, false);
                }),
                Contem("NF-e nº 101"));
    // Even with both settings that allow changes turned on, an authorised invoice keeps the order
    // locked.
    GravaConfig({{"AtAlterPed", "TRUE"}, {"AtAlterPedNFeVinculada", "TRUE"}});
    EXPECT_FALSE(PedidoAlteravel(banco, fechamento.pedido()));
    banco.ExecutaSQL("UPDATE fc_nf SET posicao = 'C', nfe_sit = 'R'");
    EXPECT_TRUE(PedidoAlteravel(banco, fechamento.pedido()));
    // The same closing that was refused now succeeds, so the invoice's state is looked up at each
    // attempt and not kept from the start.
    fechamento.ProcessaFechamento(pago);
    EXPECT_THAT(pagamentos(), ElementsAre("DN|100"));
}

// Adjusting may lower or cancel existing instalments but not add any: four asked for where three
// exist is an error.
TEST_F(FechamentoDePedido, AnAdjustmentCancelsWhatIsLeftOverAndNeverFollowsAPayment)
{
    const int venda = faturado();
    const tParcelaCarteira parcela{Hoje(), 60, 1};
    EXPECT_THAT(falhaDe([&] { AjustaReceberDevolucao(banco, venda, ParcelasCarteira(4, parcela), false); }),
                Contem("mais parcelas"));
    banco.ExecutaSQL("UPDATE venda SET codoff = 1234");
    // Two instalments of 60,00 take over the first two receivables, and the third is cancelled at
    // its old 90,00.
    AjustaReceberDevolucao(banco, venda, ParcelasCarteira(2, parcela), false);
    // The note quotes the order by its codoff, 1234, and not by the internal number.
    EXPECT_THAT(linhas("SELECT obs FROM receber WHERE codigo = 1"), ElementsAre(Contem("devolução no pedido 1234")));
    EXPECT_THAT(recebiveis(), ElementsAre("BO|AB|60|60", "BO|AB|60|60", "BO|CA|90|90", "CH|AB|55|55"));
    // All three boletos are cancelled, including those of the two receivables that stay open,
    // because their value changed.
    EXPECT_THAT(linhas("SELECT codrec FROM recbo WHERE posicao = 'C' ORDER BY 1"), ElementsAre("1", "2", "3"));

    // From here the remaining debt is paid, so an adjustment has nothing open to work on.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'PG', valorab = 0 WHERE codigo IN (1, 2)");
    FechamentoPedido fechamento(banco, venda);
    EXPECT_FALSE(fechamento.aceita("CC"));
    operador.escolhera("pagamento da devolução", OpcaoEscolhida{1});
    fechamento.escolheAcerto();
    // Option 1 gives credit here, while with open instalments it gives boletos. The number is a
    // position among the choices offered, so it changes meaning with them.
    EXPECT_EQ(fechamento.acerto, AcertoDaDevolucao::Credito);
}

// No instalments exist yet, so the return simply changes what they will be worth: 300,00 - 60,00 -
// 30,00 down = 210,00, or 270,00 when it becomes credit.
TEST_F(FechamentoDePedido, AReturnOnAnOpenOrderComesOffTheTotalOrBecomesCredit)
{
    abre(gravaPedido({ItemDe(3, 10, 30)}, [](tve_Venda& p) {
        p.entrada = 30;
        p.dtEntrega = Hoje().addDays(-45);
        std::swap(p.pagtoDn, p.pagtoCc);
    }));
    devolve("3", "2");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "210,00");
    tela::clica("boxCredDev");
    EXPECT_EQ(tela::texto("edtTotalGeral"), "270,00");
    GravaConfig("Ecf_AlterarVencto", "TRUE");
    tela::aoAbrir<TFormAt_PedPagtoCC>([&](auto&) {
        // The delivery was 45 days ago, and 30 days counted from it would already be over, so the
        // first date counts from today.
        const QDate primeiro = Hoje().addDays(30);
        EXPECT_THAT(tela::linhas("grid").value(0), Contem(FormataData(primeiro))) << "the delivery is long past";
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
        // With one of the three deleted, 90,00 is uncovered and the dialog refuses to finish.
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Falta lançar R$ 90,00"));
        operador.responde("já passou", false);
        // Yesterday brings the question, and after a no the list stays at two. The amount is left
        // blank here and below, where the new row takes the 90,00 still lacking.
        tela::digita(Hoje().addDays(-1).toString("ddMMyyyy") + "\n\n\n\n");
        EXPECT_EQ(tela::linhas("grid").size(), 2);
        tela::preenche("edtVencto", primeiro.toString("ddMMyyyy") + "\n\n\n\n");
        EXPECT_EQ(tela::linhas("grid").size(), 3);
        tela::tecla(Qt::Key_F7);
    });
    processa();
    EXPECT_THAT(recebiveis(), ElementsAre("CC|AB|90|90", "CC|AB|90|90", "CC|AB|90|90"));
    EXPECT_THAT(linhas("SELECT resp, valor FROM credito"), ElementsAre("4|60"));
}

// The order is opened for change from within the closing, and the closing must pick up the new
// total afterwards.
TEST_F(FechamentoDePedido, TheClosingFollowsAnOrderChangedFromIt)
{
    GravaConfig("AtAlterPed", "TRUE");
    abre(gravaPedido({ItemDe(3, 3, 30)}));
    tela::aoAbrir<TFormAt_PedLancto>([&](auto&) {
        // Adds one unit of product 1, worth 10,00. The handler for the next dialog is registered
        // before F7 opens it.
        tela::digita("1\n\n1\n\n\n\n");
        tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
            tela::preenche("edtDtEntrega", FormataData(Hoje()) + "\n");
            processa();
        });
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F1);
    // Nobody typed a value: the cash, as the sole kind, went from 90,00 to 100,00 by itself.
    processa();
    EXPECT_THAT(pagamentos(), ElementsAre("DN|100"));
}

// A bonus order charges nothing. Its closing raises the discount to the full 90,00, so the value
// becomes zero, and returned goods give neither cash nor credit.
TEST_F(FechamentoDePedido, ABonusOrderClosesAtZeroWhateverItsDiscountAndReturn)
{
    const int venda = gravaPedido({ItemDe(3, 3, 30)}, [](tve_Venda& p) { p.tipo = "B", p.descAcres = -4; });
    const auto cabecalho = [] { return tela::texto("edtTotalItens") + tela::texto("edtDescAcres"); };
    abre(venda);
    EXPECT_EQ(cabecalho(), "90,00-4,00");
    devolve("3", "1");
    processa();
    abre(venda);
    EXPECT_EQ(cabecalho(), "90,00-90,00");
    EXPECT_THAT(pagamentos(), IsEmpty());
    EXPECT_THAT(linhas("SELECT posicao, valor, descacres FROM venda JOIN at_pedido USING (codigo)"),
                ElementsAre("F|0|-90"));
    EXPECT_THAT(linhas("SELECT dinheiro, credito FROM devoluc"), ElementsAre("0|0"));
}

// Someone without registration cannot be given new debt at the closing, but boletos already issued
// for such an order still count as its payment.
TEST_F(FechamentoDePedido, ACustomerWithoutRegistrationOwesNothingBeyondTheBoletosThatExist)
{
    const auto grava = [this] {
        return gravaPedido({ItemDe(3, 3, 30)}, [this](tve_Venda& p) {
            vnd_CarregaCliente(banco, p, consumidorSemCadastro);
            std::swap(p.pagtoDn, p.pagtoBo);
        });
    };
    abre(grava());
    EXPECT_FALSE(tela::controle("edtCC").isEnabled());
    // Although the order was entered for boleto, none exists yet, so the 90,00 is shown as lacking
    // and has to be paid another way.
    EXPECT_EQ(tela::texto("edtFalta"), "90,00");
    tela::preenche("edtDN", "90\n");
    processa();
    EXPECT_THAT(recebiveis(), IsEmpty());

    const tve_Venda cobrado = vnd_CarregaVenda(banco, grava());
    // Issues the instalments first this time, and the closing then takes their 90,00 as given.
    GravaReceberPedido(banco, cobrado, GeraParcelasCarteira(cobrado));
    abre(cobrado.codigo);
    EXPECT_EQ(tela::texto("edtCC"), "90,00");
    processa();
    // Both orders appear: 90,00 in cash from the first and 90,00 on account from the second. The
    // three receivables all belong to the second.
    EXPECT_THAT(pagamentos(), ElementsAre("CC|90", "DN|90"));
    EXPECT_THAT(recebiveis(), SizeIs(3));
}

// Kinds that the settings rule out are disabled or refused in the form, before the closing is
// attempted.
TEST_F(FechamentoDePedido, MinimumValuesAndTheNatureKeepSpeciesOut)
{
    GravaConfig({{"AtAtivarValorMinCH", "TRUE"},
                 {"AtAtivarValorMinCT", "TRUE"},
                 {"AtPedValorMinCT", "50.00"},
                 {"NaoPermiteBoletoPedOutros", "TRUE"}});
    // The branch asks for 30,00 by card and the setting for 50,00. The refusal of 49,99 shows that
    // the setting's higher value is the one applied.
    banco.ExecutaSQL("UPDATE filiais SET valor_min_ch = 30.01, valor_min_ct = 30");
    abre(gravaPedido({ItemDe(3, 3, 30)}, [](tve_Venda& p) { p.tipo = "O", p.pagtoCc = true; }));
    EXPECT_EQ(
        std::tuple(tela::controle("edtCH").isEnabled(), tela::controle("edtCC").isEnabled(), tela::texto("edtCC")),
        std::tuple(false, true, "90,00"));
    tela::preenche("edtCT", "49,99\n");
    EXPECT_TRUE(operador.viu("em Cartão é de R$ 50,00."));
    // A refused value is taken back to zero instead of being left in the field.
    EXPECT_EQ(tela::texto("edtCT"), "0,00");
    tela::aoAbrir<TFormAt_PedPagtoCC>([&](auto&) {
        // The nature 'O' still allows payment on account but not by boleto, so the box for issuing
        // one is locked.
        EXPECT_FALSE(tela::controle("cbEmitirBoleto").isEnabled());
        tela::tecla(Qt::Key_F7);
    });
    processa();
    EXPECT_THAT(pagamentos(), ElementsAre("CC|90"));
}

// Runs the same dialog with and without the permission to change due dates. Without it, the cursor
// starts in the list and including is locked.
TEST_F(FechamentoDePedido, InstalmentsThatMayNotBeDeletedAreNotOfferedForChange)
{
    banco.ExecutaSQL("UPDATE at_planove SET diasprazo = 30");
    for (const bool trocaParcelas : {false, true}) {
        GravaConfig("Ecf_AlterarVencto", trocaParcelas ? "TRUE" : "");
        abre(gravaPedido({ItemDe(3, 3, 30)}, [](tve_Venda& p) { std::swap(p.pagtoDn, p.pagtoCc); }));
        tela::aoAbrir<TFormAt_PedPagtoCC>([&](auto& dialogo) {
            tela::fotografa(dialogo, "TFormAt_PedPagtoCC");
            EXPECT_EQ(tela::foco(), trocaParcelas ? "edtVencto" : "grid");
            EXPECT_EQ(tela::controle("btnIncluir").isEnabled(), trocaParcelas);
            if (trocaParcelas) {
                // The instalments already cover the whole 90,00, so one more is refused until
                // another is deleted.
                tela::digita(FormataData(Hoje().addDays(5)) + "\n10\n\n\n");
                EXPECT_TRUE(operador.viu("escolha-a na lista e apague-a (F3)"));
            }
            // Leaves the closing unfinished; the next round works on an order of its own.
            tela::tecla(Qt::Key_Escape);
        });
        processa();
    }
}

// The same product left from two locations as two lines, so a return has to choose the line as
// well as the product.
TEST_F(FechamentoDePedido, GoodsComeBackToTheLocationThatTheyLeft)
{
    GravaConfig({{"MODATACADO", "TRUE"},
                 {"EST_ESTOQUEDEPOSITO", "TRUE"},
                 {"EST_QUANTLOC", "TRUE"},
                 {"AtPedirEstoqueDeBaixa", "TRUE"}});
    banco.ExecutaSQL("INSERT INTO estloc (codigo, nome, codfil) VALUES (101, 'CAMARA', 1), (102, 'PATIO', 1)");
    abre(gravaPedido({ItemDe(3, 3, 30), ItemDe(3, 2, 30)}, [](tve_Venda& p) {
        p.itens[0].localDep = "101.CAMARA";
        p.itens[1].localDep = "102.PATIO";
    }));
    devolve("3", "1");
    EXPECT_EQ(tela::texto("edtEstoque"), "101.CAMARA");
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(operador.mensagens, IsEmpty());
    // The return comes off the first line, three units less one at 30,00. The second keeps its two
    // units, also 60,00.
    EXPECT_THAT(tela::linhas("gridItens"), ElementsAre(Contem("|1,000|60,00"), Contem("|0,000|60,00")));

    devolve("3", "9");
    // The cast is to a reference, so it throws if the control is not a combo box. Location 102
    // gave two units, and nine are more than that.
    dynamic_cast<QComboBox&>(tela::controle("edtEstoque")).setCurrentText("102.PATIO");
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(operador.mensagens, SizeIs(1));
    // Corrects the quantity alone; the chosen location must survive the refusal.
    tela::digita("\n2\n");
    EXPECT_EQ(tela::texto("edtEstoque"), "102.PATIO") << "chosen before the quantity was refused";
}

// The 90,00 is paid with a cheque and a customer credit, both gathered in memory. The credit is
// reduced meanwhile, as another workstation might do.
TEST_F(FechamentoDePedido, CreditSpentMeanwhileRefusesTheClosingAndAChequesChangeBecomesCredit)
{
    const int credito = NovoCreditoCliente(banco, {.cliente = 999999, .valor = 60});
    FechamentoPedido fechamento(banco, gravaPedido({ItemDe(3, 3, 30)}));
    PagamentoDoPedido pago{
        .valores = {{"CH", 40}, {"CR", 50}}, .cheque = {.valor = 40}, .credito = {.cliente = 4, .valor = 50}};
    const ChequeDoPedido cheque{{.banco = 1, .agencia = "1", .conta = "2-3", .numero = 4, .valor = 45}};
    pago.cheque.inclui(banco, cheque);
    operador.responde("Confirma lançamento", true);
    // The cheque of 45,00 pays 40,00. Option 1 turns the 5,00 of change into credit, which is
    // written with the closing and not now.
    operador.escolhera("Disponibilidade do Troco", OpcaoEscolhida{1});
    pago.cheque.conclui();
    // Customer 1's credit is refused for customer 4, while that of 999999, included next, is
    // accepted.
    EXPECT_THAT(falhaDe([&] { pago.credito.inclui(banco, NovoCreditoCliente(banco, {.cliente = 1, .valor = 60})); }),
                Contem("outro titular"));
    pago.credito.inclui(banco, credito);

    // 60,00 less 10,01 leaves 49,99, one cent short of the 50,00 needed. The closing checks the
    // balance again and refuses everything, cheque included.
    QuitaCreditoCliente(banco, credito, "01-000001", 10.01_rs);
    EXPECT_THAT(falhaDe([&] { fechamento.ProcessaFechamento(pago); }), Contem("Faltam R$ 0,01"));
    EXPECT_THAT(recebiveis(), IsEmpty());

    banco.ExecutaSQL("UPDATE credito SET valorab = 50");
    // The same payment object is used again once the balance is enough, so a refused closing
    // leaves it fit for another attempt.
    EXPECT_TRUE(fechamento.ProcessaFechamento(pago));
    EXPECT_THAT(linhas("SELECT processo, refcia, valor FROM credito WHERE resp = 4"),
                ElementsAre("PE000001|PE000001|5"));
    // The cheque is now in the database, so a new payment cannot take it a second time.
    EXPECT_THAT(falhaDe([&] { PagamentoEmCheque{.valor = 1}.inclui(banco, cheque); }), Contem("já cadastrado"));
}

// 110 units are sold and the store has 100, so ten are produced. That uses eight of product 15, or
// 0,8 for each unit.
TEST_F(FechamentoDePedido, WhatTheOrdersStoreIsShortOfIsProduced)
{
    GravaConfig("Ecf_ProdAuto", "TRUE");
    // Branch 2 has plenty. It must not count, or nothing would be produced for the order's own
    // branch.
    banco.ExecutaSQL("INSERT INTO estqt (codprod, codfil, qtl) VALUES (14, 2, 500)");
    EXPECT_TRUE(
        FechamentoPedido(banco, gravaPedido({ItemDe(14, 110, 1)})).ProcessaFechamento({.valores = {{"DN", 110}}}));
    const Sql saldos("SELECT codprod, qtl FROM estqt WHERE codprod IN (14, 15) AND codfil = 1 ORDER BY 1");
    EXPECT_THAT(linhas(saldos), ElementsAre("14|0", "15|92"));
    EXPECT_THAT(linhas("SELECT produc FROM venda"), ElementsAre("1"));

    // Cancelling undoes the production as well as the sale: product 14 returns to 100 and product
    // 15 gets its eight back.
    CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT(linhas(saldos), ElementsAre("14|100", "15|100"));
}

// Production runs after the order is closed, so its failure must be reported without undoing the
// closing.
TEST_F(FechamentoDePedido, AnOrderWhoseProductionFailsIsToldAsClosed)
{
    GravaConfig("Ecf_ProdAuto", "TRUE");
    // This constraint rejects any new row, which makes each production fail.
    banco.ExecutaSQL("ALTER TABLE producao ADD CHECK (false)");
    abre(gravaPedido({ItemDe(14, 110, 1)}));
    processa();
    EXPECT_THAT(linhas("SELECT posicao FROM at_pedido"), ElementsAre("F"));
    // The error comes first, and the final message then omits the words about success.
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("producao"), "Pedido nº 1 fechado."));
}

// The ten units leave from a deposit or a location that has none, so all ten are produced there
// although the store has 100.
TEST_F(FechamentoDePedido, WhatADepositOrALocationIsShortOfIsProducedThere)
{
    GravaConfig({{"Ecf_ProdAuto", "TRUE"}, {"EST_ESTOQUEDEPOSITO", "TRUE"}, {"AtPedDep", "TRUE"}});
    // Sums the store and deposit balances across branches and adds a row for each location balance
    // that is not zero. A location left with goods or in debt would thus show up as an extra row.
    const auto saldos = [&] {
        return linhas("SELECT codprod, sum(qtl), sum(qtd) FROM estqt WHERE codprod IN (14, 15) GROUP BY 1 ORDER BY 1")
            + linhas("SELECT codprod, codloc, quantd FROM estlocqt WHERE quantd <> 0");
    };
    const QStringList antes = saldos();
    for (const QString lugar : {"D", "101"}) {
        if (lugar == "101")
            GravaConfig({{"MODATACADO", "TRUE"}, {"EST_QUANTLOC", "TRUE"}, {"AtPedirEstoqueDeBaixa", "TRUE"}});
        const int venda = gravaPedido({ItemDe(14, 10, 1)}, [&](tve_Venda& p) {
            p.estoque = lugar;
            // The deposit is named by the order alone. A location is also written on the item, in
            // the form code, dot, name.
            p.itens[0].localDep = lugar == "D" ? QString() : lugar + ".CAMARA";
        });
        // The order's own rows say where its goods left, whatever is set by now.
        GravaConfig("AtPedDep", "");
        FechamentoPedido(banco, venda).ProcessaFechamento({.valores = {{"DN", 10}}});
        // The store's 100 of product 14 are untouched, and what was produced left again with the
        // sale. Eight of product 15 were used up.
        EXPECT_THAT(saldos(), ElementsAre("14|100|0", "15|92|0")) << lugar.toStdString();
        CancelaVenda(banco, venda, 1, {});
        // The balances must come back exactly, which also gives the second place the same start as
        // the first.
        EXPECT_EQ(saldos(), antes) << lugar.toStdString();
    }
}
