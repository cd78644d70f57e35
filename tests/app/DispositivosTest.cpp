/*
 * Works a till at the counter with simulated card operators, cheque printing and a fiscal printer,
 * and checks that charges, receipts and the printer's counters agree with the sales. A test
 * installs the till, opens it, types a sale and pays through dialogs whose handlers are set up
 * before they appear. Shifted clocks and restarts put a midnight or a stop in the middle of the
 * work. Many of the fiscal printer's tests finish with a Z reduction, an export and a
 * reconciliation of the store, in that order.
 */
#include "app/support/Conciliacao.h"
#include "app/support/TesteNoBalcao.h"
#include "fiscal_devices/Simuladores.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"
#include "fiscal_devices/forms/FormTefEstorno.h"
#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "fiscal_devices/forms/FormTefFormaParcelamento.h"
#include "fiscal_devices/forms/FormTefReimpressao.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCH.h"
#include "simulators/devices/CapptaSimulado.h"

using testing::ElementsAre;

namespace {

class DispositivosNoCaixa : public TesteNoBalcao {
protected:
    /// Each start takes the server's time again.
    void abre(int diasAtras = 0)
    {
        ASSERT_NO_FATAL_FAILURE(liga(1));
        // The shift has to follow liga, which would undo it. A later liga(1) in the same test
        // therefore lands on the real day, so that diasAtras = 1 and a restart make one night
        // pass.
        AjustaRelogio(Agora().addDays(-diasAtras));
        confirmara<TFormAbertura>("50");
        menu("mAbertura");
    }

    void abreComEcf(Operadora operadora, int diasAtras = 0)
    {
        instalaComEcf(1, operadora);
        abre(diasAtras);
    }

    /// Rings a sale of 20.00 up just before midnight.
    static void viraODiaNoMeioDaVenda()
    {
        // Hoje() follows the shifted clock. After abre(1) this is 23:59 of yesterday, and
        // restoring the clock brings the till to today with the sale still unpaid.
        AjustaRelogio({Hoje(), QTime(23, 59)});
        tela::digita("2\n");
        RestauraRelogio();
    }

    Caixa& caixa() { return programa->pdv().caixa; }
    // The cast is unchecked, so this may be used just where the till was installed through
    // abreComEcf.
    EcfVirtual& ecf() { return static_cast<EcfVirtual&>(Ecf(caixa())); }
    Currency cobrado() const { return cartoes.front().cobrado(); }
    /// Tears off what the receipt printer has printed.
    QString bobina() const
    {
        const QString arquivo = pastaDo(1) + "recibos.txt";
        const QString texto = QString::fromLatin1(LeArquivo(arquivo).replace('\0', ""));
        // Emptying the file makes the next call return what was printed since this one. Tests also
        // call bobina() and drop its result, to keep earlier slips out of a count.
        GravaArquivo(arquivo, {});
        return texto;
    }

    /// The file exchange has no dialog of ours.
    static void passaCartao() { tela::digita("5"); }

    void estorna(const QString& teclas)
    {
        confirmara<TFormTefEstorno>(teclas);
        menu("mTefEstorno");
    }

    /// After the Z reduction, the printer's totals are those of the sales that stand.
    void reduzEConcilia()
    {
        // The sales must be reduced and exported, and the program closed, before the database, the
        // till's folder and the authority's notes are compared. Afterwards programa is empty, so
        // caixa() and ecf() can no longer be used.
        menu("mReducaoZ");
        menu("mExportar");
        programa.reset();
        ConciliaLoja(banco, {pastaDo(1)}, sefaz);
    }
};

} // namespace

TEST_F(DispositivosNoCaixa, ACapptaPaymentIsReprintedAndReversedFromTheMenu)
{
    instalaComNFCe(1, Operadora::Cappta);
    abre();
    tela::digita("2\n");
    paga({}, {especie<TFormTefFormaPagto>("5", "1")});
    EXPECT_EQ(cobrado(), 20_rs);
    bobina();

    confirmara<TFormTefReimpressao>();
    menu("mTefReimpressao");
    // The original slips were torn off above, so the two found here are the copies of the reprint.
    EXPECT_EQ(bobina().count("VENDA DEBITO"), 2);

    estorna(QString("1\n") + CapptaSimulado::senhaAdministrativa);
    EXPECT_EQ(bobina().count("ESTORNO DE DEBITO"), 2);
    EXPECT_EQ(cobrado(), 0_rs);
    viu({});
}

TEST_F(DispositivosNoCaixa, AScopePaymentInInstalmentsIsReversedFromTheMenu)
{
    instalaComNFCe(1, Operadora::Scope);
    abre();
    tela::digita("2\n");
    // The handlers are nested in the order in which the dialogs open: the 5 brings up the form of
    // payment, its 2 asks for the instalments, which are answered with 3, and F7 then confirms.
    paga({}, {[] {
             tela::aoAbrir<TFormTefFormaPagto>([](auto&) {
                 confirmara<TFormTefFormaParcelamento>("3");
                 tela::digita("2");
                 tela::tecla(Qt::Key_F7);
             });
             tela::digita("5");
         }});
    EXPECT_EQ(cobrado(), 20_rs);
    // 20.00 does not divide evenly by 3, so the sum shows whether a cent went missing among the
    // instalments.
    EXPECT_THAT(linhas("SELECT sum(valor) FROM icartao"), ElementsAre("20"));
    EXPECT_THAT(bobina(), Contem("PARCELAS 03"));

    estorna("1\n20");
    EXPECT_THAT(bobina(), Contem("ESTORNO DE CREDITO"));
    EXPECT_EQ(cobrado(), 0_rs);
    viu({});
}

TEST_F(DispositivosNoCaixa, AChequeIsFilledInApprovedAndReprintedFromTheManagersMenu)
{
    instalaComNFCe(1, Operadora::Discado);
    LeGravaIniPDV("TEFCHQ", "TRUE");
    LeGravaIniPDV("PRINTCHEQUE", "BEMADP32");
    LeGravaIniPDV("PRINTCHEQUEPORTA", "COM2");
    LeGravaIniPDV("Simuladores", "TEF,CHEQUE");
    abre();
    tela::digita("2\n");
    balconista.responde("Cheque impresso", true);
    paga({.cliente = 2, .plano = 2}, {[] {
             // Of the values typed here, 5678, 9 and 101 must turn up in the operator's request as
             // fields 036, 037 and 038, which is checked below.
             tela::aoAbrir<TFormPagtoCH>([](auto&) { tela::digita("1\n1234\n5678\n9\n101\n\n\n52998224725\n\n"); });
             tela::digita("4");
         }});
    EXPECT_THAT(LeLinhas(PastaDosSimuladores() + "cheques.txt"), ElementsAre(Contem("001;20,00;;")));
    EXPECT_THAT(cartoes.front().pedidos(), Contem("036-000 = 5678\n037-000 = 9\n038-000 = 101\n"));
    bobina();

    menu("menuFuncTef");
    EXPECT_EQ(bobina().count("VIA COMPLETA"), 2);
    // The reprint must not charge a second time.
    EXPECT_EQ(cobrado(), 20_rs);
    viu({"Insira o documento"});
}

TEST_F(DispositivosNoCaixa, AStopDuringTheCardsLinkedReceiptLeavesItsCouponStanding)
{
    abreComEcf(Operadora::Discado);
    vendeEmDinheiro("2\n");
    // Prints on a receipt linked to the coupon just issued, by its coo and its value of 20.00,
    // without the rest of a card payment. The restart that follows stands for the stop.
    ASSERT_TRUE(ImprimeTextoEcf(caixa(), TextoNuloEcf, "Dinheiro", ecf().memoria().coo, 20));

    ASSERT_NO_FATAL_FAILURE(liga(1));
    EXPECT_FALSE(ecf().memoria().cupom.cancelado);
    tela::digita("1\n");
    paga({}, {passaCartao});
    // One is the receipt started by hand above, the other that of the card payment just made.
    EXPECT_EQ(ecf().memoria().cdc, 2);
    viu({});
    reduzEConcilia();
    // count() passes over nulls, so 2 means that the interrupted receipt was given an ending time
    // as well.
    EXPECT_THAT(linhas("SELECT count(dthorafinal) FROM fc_ecfops WHERE flagop = 'CC'"), ElementsAre("2"));
}

TEST_F(DispositivosNoCaixa, ASaleInterruptedOvernightIsRestoredAfterTheReductionThatItsCouponDoesNotHoldBack)
{
    abreComEcf(Operadora::Cappta, 1);
    vendeEmDinheiro("2\n");
    tela::digita("1\n");
    balconista.responde("restaurar", true);
    ASSERT_NO_FATAL_FAILURE(liga(1));
    viu({"Aguardando Redução Z.", "Aguardando Redução Z.", "AGUARDANDO A EMISSÃO"});

    menu("mReducaoZ");
    EXPECT_EQ(ecf().memoria().crz, 1);
    menu("mExportar");
    EXPECT_EQ(caixa().letreiro.unica, "Caixa Disponível") << "or the cashier would close today as well";
    balconista.responde("restaurar", true);
    // This first 4 brings the question up and the interrupted sale back, which is paid as the 10
    // expected below. The second 4 rings up a sale of its own, for 12.
    vendeEmDinheiro("4\n");
    viu({"Aguardando Redução Z.", "exportação concluído", "foi restaurada"});
    vendeEmDinheiro("4\n");
    reduzEConcilia();
    EXPECT_THAT(linhas("SELECT valor FROM venda WHERE cancelado IS NULL ORDER BY codigo"),
                ElementsAre("20", "10", "12"));
}

TEST_F(DispositivosNoCaixa, ACouponClosedJustBeforeAStopStandsWithItsSaleTheNextDay)
{
    abreComEcf(Operadora::Discado, 1);
    tela::digita("2\n");
    paga({}, {passaCartao});
    // As if neither the coupon's end nor the sale's had reached the disk.
    BaseOffLine& base = caixa().dmECF;
    // The coupon's row is found by the sale's coo and loses its date, and the last record goes
    // back to FECHANDO with the sale's code. The restart has to work out from these that the
    // coupon was issued.
    const MovpdvDbf venda = *base.movpdv.ultima();
    base.ecfop.alteraOnde(&EcfOpDbf::coo, venda.coo, [](EcfOpDbf& cupom) { cupom.data = {}; });
    base.GravaUltreg("FECHANDO", venda.codigo);

    ASSERT_NO_FATAL_FAILURE(liga(1));
    viu({"Aguardando Redução Z.", "o seu cupom foi emitido"});
    menu("mReducaoZ");
    menu("mExportar");
    viu({"Aguardando Redução Z.", "exportação concluído"});
    // The printer refuses the cancellation here, after the reduction, so the sale must stand too
    // and its card stay charged.
    menu("mCancelaUltimaVenda");
    viu({"O ECF não cancelou o cupom fiscal.\nA venda não foi cancelada."});
    EXPECT_EQ(cobrado(), 20_rs);
    vendeEmDinheiro("1\n");
    reduzEConcilia();
}

TEST_F(DispositivosNoCaixa, ACouponPaidAfterMidnightBelongsToTheDayBeforeAndTheTillThenAsksForItsReduction)
{
    abreComEcf(Operadora::Discado, 1);
    viraODiaNoMeioDaVenda();
    paga({}, {passaCartao});
    EXPECT_EQ(cobrado(), 20_rs);
    tela::digita("1\n");
    viu({"Aguardando Redução Z.", "AGUARDANDO A EMISSÃO"});

    menu("mReducaoZ");
    vendeEmDinheiro("1\n");
    reduzEConcilia();
    // The days are counted back from today: the sale begun at 23:59 and paid after midnight is
    // dated one day ago, the one after the reduction today.
    EXPECT_THAT(linhas("SELECT current_date - data::date || ': ' || valor::int FROM venda ORDER BY codigo"),
                ElementsAre("1: 20", "0: 10"));
}

TEST_F(DispositivosNoCaixa, ASalePaidAfterMidnightGetsANoteOfTheNewDay)
{
    instalaComNFCe(1, Operadora::Cappta);
    abre(1);
    viraODiaNoMeioDaVenda();
    paga({}, {especie<TFormTefFormaPagto>("5", "1")});
    vendeEmDinheiro("1\n");
    viu({});
    menu("mExportar");
    programa.reset();
    ConciliaLoja(banco, {pastaDo(1)}, sefaz);
    EXPECT_THAT(linhas("SELECT current_date - data::date FROM venda ORDER BY codigo"), ElementsAre("1", "0"));
    // The first note belongs to the sale that is dated yesterday, yet it must state the day on
    // which it was issued.
    EXPECT_THAT(QString(sefaz.notas().front().xml), Contem("<dhEmi>" + Hoje().toString(Qt::ISODate)));
}

TEST_F(DispositivosNoCaixa, ACouponWhoseFirstItemWasRefusedIsNotTakenForTheLastSales)
{
    abreComEcf(Operadora::Cappta);
    vendeEmDinheiro("2\n");
    // Staged three times, to be followed in turn by a cancellation, a cash withdrawal and a Z
    // reduction. None of these may mistake the coupon left behind for that of the sale of 20.00
    // before it.
    const auto recusaOPrimeiroItem = [&] {
        ecf().provocaPassageira(FalhaEcf::SemPapel, 1);
        tela::digita("1\n");
    };
    recusaOPrimeiroItem();
    menu("mCancelaUltimaVenda");
    viu({"Falha no lançamento do item", "A venda não foi cancelada."});

    recusaOPrimeiroItem();
    confirmara<TFormSangria>("5\nCofre");
    menu("mSangria");
    viu({"Falha no lançamento do item"});

    recusaOPrimeiroItem();
    reduzEConcilia();
}

TEST_F(DispositivosNoCaixa, TheCardSlipsOfACancelledCouponAreNotGivenToTheNextCustomer)
{
    abreComEcf(Operadora::Cappta);
    tela::digita("2\n");
    // The paper runs out while the coupon is being closed, after the card has passed. Answering no
    // to the question gives the coupon up, and the charge with it.
    ecf().provocaPassageira(FalhaEcf::SemPapel);
    balconista.responde("Não foi possível encerrar o cupom", false);
    paga({}, {especie<TFormTefFormaPagto>("5", "1")});
    viu({"o cliente não será cobrado"});

    vendeEmDinheiro("1\n");
    EXPECT_THAT(ecf().fita().texto(), testing::Not(Contem("VIA DO CLIENTE")));
}

TEST_F(DispositivosNoCaixa, AnInstalmentIsPaidByCardOnTheFiscalPrinter)
{
    abreComEcf(Operadora::Discado);
    tela::digita("3*3\n");
    paga({.cliente = 1, .plano = 3}, {especie<TFormPagtoCC>("6")});
    tela::aoAbrir<TFormRecebimento>([](auto&) {
        tela::digita("1\n\n");
        // Set up before the F7 below, which opens the payment that it answers.
        pagara({passaCartao});
        tela::tecla(Qt::Key_F7);
    });
    menu("mRecebimento");
    viu({});
    EXPECT_EQ(cobrado(), 30_rs);
    EXPECT_THAT(ecf().fita().texto(), testing::AllOf(Contem("VALOR: 30,00"), Contem("TOTAL QUITADO")));
    reduzEConcilia();
}

TEST_F(DispositivosNoCaixa, TheFiscalMenuAtTheLoginGivesItsFilesAndLeavesAnInterruptedSaleToBeRestored)
{
    abreComEcf(Operadora::Cappta);
    tela::digita("2\n");
    programa.reset();
    // The login runs inside parte(), so its handler must be in place before the program is built.
    // F1 opens the fiscal menu from there, and the keys after it sign the operator in.
    tela::aoAbrir<TFormLoginPaf>([this](auto&) {
        tela::aoAbrir<TFormPaf_MenuFiscal>([](auto&) { tela::digita("e"); });
        tela::tecla(Qt::Key_F1);
        tela::digita("2\n" + senhaDaLoja + "\n");
    });
    balconista.responde("restaurar", true);
    ASSERT_TRUE(programa.emplace().parte());
    EXPECT_TRUE(EadConfere(pastaDo(1) + "tabprod.txt"));

    // No item is typed, because the restored sale already holds its own. The single value of 20
    // below shows that it was neither lost nor doubled.
    vendeEmDinheiro({});
    viu({"gerado com sucesso"});
    reduzEConcilia();
    EXPECT_THAT(linhas("SELECT valor FROM venda WHERE cancelado IS NULL"), ElementsAre("20"));
}
