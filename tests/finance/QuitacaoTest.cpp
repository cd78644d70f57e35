/*
 * Covers settling titles through tCtrlFinanc and reversing the settlement. Extrato loads a
 * person's titles, SelecionaItem marks them by code, RateiaDescAcres spreads a difference, and
 * Quitar writes the payments and returns the operation number that Estorna takes. The list is a
 * snapshot, so it is loaded again after each settlement. Results are read from receber or pagar
 * for the state and open amount, and from recebido for the parts paid. Other tests cover fines and
 * interest, cheques, recurring payables, the receipt and two tills paying the same debt.
 */
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "devices/support/BobinaDeTeste.h"
#include "finance/ComprovanteRecebimento.h"
#include "finance/CtrlFinanc.h"
#include "finance/Telas.h"
#include "finance/support/Titulos.h"
#include "support/TesteComLoja.h"

#include <thread>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class QuitacaoDeTitulos : public TesteComLoja {
protected:
    /// Lists the person's open instalments and selects them all.
    void seleciona(tCtrlFinanc& quem, int pessoa = 1, QDate dia = Hoje())
    {
        quem.Extrato(pessoa, "AB", dia);
        for (int i = 0; i < quem.itens().size(); ++i)
            quem.SelecionaItem(quem.itens()[i].codigo, true);
    }

    void entregaCheques(const QList<tCheque>& cheques)
    {
        // Replaces the cheque screen by one that returns a copy of the list, so later changes to
        // the caller's cheques do not reach it.
        RegistraTela<TelaLancamentoCheques>([cheques](const auto&) { return cheques; });
    }

    // Ordered by code, so the rows come in the order in which the test created the titles.
    QStringList titulos() { return linhas("SELECT docto, posicao, valorab FROM receber ORDER BY codigo"); }

    tCtrlFinanc controle{banco};
    tCheque cheque{.banco = 341, .agencia = "0123", .conta = "4567-8", .numero = 77, .valor = 60_rs};
};

TEST_F(QuitacaoDeTitulos, FineAndInterestFollowTheDaysLate)
{
    const QDate dia(2026, 3, 20);
    // With 100 at 2% and 0.33% a day, ten days cost 2.00 + 3.30 = 5.30. Grace of 9 days does not
    // shorten the interest, grace of 10 waives everything. After a payment six days ago, later
    // than the due date, only 6 x 0.33 = 1.98 is due; one made before the due date leaves 10 x
    // 0.33 = 3.30 without the fine. CT documents and cancelled titles owe nothing.
    const struct {
        int atraso, carencia;
        std::optional<int> pagoHa;
        QString docto = "VE-1", posicao = "AB";
        Currency acrescimo;
    } casos[] = {
        {.atraso = 10, .carencia = 0, .acrescimo = 5.30_rs},
        {.atraso = 10, .carencia = 9, .acrescimo = 5.30_rs},
        {.atraso = 10, .carencia = 10},
        {.atraso = -3, .carencia = 0},
        {.atraso = 10, .carencia = 0, .pagoHa = 6, .acrescimo = 1.98_rs},
        {.atraso = 10, .carencia = 0, .pagoHa = 15, .acrescimo = 3.30_rs},
        {.atraso = 10, .carencia = 0, .docto = "CT-260301"},
        {.atraso = 10, .carencia = 0, .posicao = "CA"},
    };
    for (const auto& caso : casos) {
        // The percent sign typed after the fine is tolerated: "2%" gives the same 2.00 as "2" does
        // elsewhere.
        GravaConfig({{"RecMulta", "2%"}, {"RecJuros", "0,33"}, {"RecCarencia", QString::number(caso.carencia)}});
        const int codigo =
            LancaTitulo(banco, {.valor = 100_rs, .vencto = dia.addDays(-caso.atraso), .docto = caso.docto});
        banco.ExecutaSQL("UPDATE receber SET posicao = $2 WHERE codigo = $1", {codigo, caso.posicao});
        if (caso.pagoHa)
            banco.insere("recebido", {{"codigo", codigo}, {"dtquitado", dia.addDays(-*caso.pagoHa)}});
        EXPECT_EQ(tFinanc::Carrega(banco, TipoFinanc::Receber, codigo, dia).descAcres, caso.acrescimo) << codigo;
    }
    EXPECT_THAT(falhaDe([&] { tFinanc::Carrega(banco, TipoFinanc::Receber, 999, dia); }), Contem("999 não encontrado"));
}

TEST_F(QuitacaoDeTitulos, APartPaymentTakesTheSurchargeFirstAndKeepsTheManagementAccount)
{
    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}});
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-10)});
    banco.ExecutaSQL("UPDATE receber SET grconta = 7");
    seleciona(controle);
    EXPECT_EQ(controle.GetTotalQuitar(), 105.30_rs);

    // The 50 first pay the surcharge of 5.30, and 44.70 go to the principal: 100 - 44.70 = 55.30
    // remain. No new surcharge arises the same day.
    controle.Quitar({.origem = "E", .dinheiro = 50_rs});
    EXPECT_THAT(linhas("SELECT posicao, valorab, grconta FROM receber"), ElementsAre("AB|55.3|7"));
    EXPECT_THAT(linhas("SELECT valor, descacres, transferido FROM recebido"), ElementsAre("44.7|5.3|0"));

    seleciona(controle);
    EXPECT_EQ(controle.GetTotalQuitar(), 55.30_rs);
    // One cent less than the 55.30 still closes the title instead of leaving 0.01 open.
    controle.Quitar({.origem = "E", .dinheiro = 55.29_rs});
    EXPECT_THAT(titulos(), ElementsAre("VE-000123|PG|0"));
}

TEST_F(QuitacaoDeTitulos, TheReceiptShowsWhatWasPaidAndWhatIsLeftAndNeverUndoesTheSettlement)
{
    const BobinaDeTeste bobina;
    LancaTitulo(banco, {.valor = 100_rs, .vencto = {2026, 1, 10}});
    seleciona(controle);
    // Of the 50 paid below, 5.30 are the surcharge and 44.70 principal, which leaves 55.30 of the
    // title open.
    controle.RateiaDescAcres(5.30_rs);
    const int operacao = controle.Quitar({.origem = "E", .dinheiro = 30_rs, .outros = 20_rs});

    // An open cheque counts in the remaining debt, 55.30 + 40 = 95.30, and the receipt also names
    // its 40 separately.
    LancaTitulo(banco, {.valor = 40_rs, .docto = "CH-000077"});
    // The store credit arrives as a negative TC amount, so 35 - 5 + 20 gives the 50 settled, and
    // it prints as a positive 5,00.
    ImprimeComprovanteRecebimento(banco, operacao, {{"DN", 35_rs}, {"TC", -5_rs}, {"CT", 20_rs}});
    EXPECT_THAT(bobina.linhas(),
                testing::IsSupersetOf({"Cliente: MARIA APARECIDA SOUZA", "VE-000123/1  10/01/2026         44,70",
                                       "TOTAL QUITADO:                  50,00", "Cartao:                         20,00",
                                       "Credito da loja, para compras: 5,00", "DEBITO RESTANTE:          95,30",
                                       "Inclui cheques a compensar: 40,00"}));
    EXPECT_EQ(bobina.cortes(), 1);

    // With the connection closed the receipt cannot be built. The error reaches the operator as a
    // message instead of an exception, because the settlement is already written.
    banco.fecha();
    ImprimeComprovanteRecebimento(banco, operacao, {});
    EXPECT_TRUE(operador.viu("Falha na emissão do comprovante de recebimento.\nFalha na conexão"));
}

TEST_F(QuitacaoDeTitulos, GivingUpTheChequesGivesUpTheSettlementAlsoWhenSomeWereTypedBefore)
{
    LancaTitulo(banco, {.valor = 60_rs});
    seleciona(controle);
    // Cheques already in the list must not stand in for the screen's answer: an empty optional
    // means the operator gave up, and Quitar throws Abortado without touching the title.
    controle.cheques().cheques = {cheque};
    RegistraTela<TelaLancamentoCheques>([](const auto&) { return std::optional<QList<tCheque>>(); });
    EXPECT_THROW(controle.Quitar({.origem = "E", .cheque = 60_rs}), Abortado);
    EXPECT_THAT(titulos(), ElementsAre("VE-000123|AB|60"));
}

TEST_F(QuitacaoDeTitulos, CashAndAChequeSettleAndTwoReversalsGiveBackOnce)
{
    LancaTitulo(banco, {.valor = 60_rs});
    LancaTitulo(banco, {.valor = 40_rs, .vencto = Hoje().addDays(30), .parcela = 2});
    entregaCheques({cheque});
    GravaConfig("PORTCH", "2");
    seleciona(controle);

    // The 60 in cheque and 40 of the 50 in cash cover the debt of 100. The first title takes the
    // 40 in cash plus 20 of the cheque, the second 40 of the cheque; transferido holds the
    // cheque's part.
    const int operacao = controle.Quitar({.origem = "E", .dinheiro = 50_rs, .cheque = 60_rs});
    EXPECT_THAT(titulos(), ElementsAre("VE-000123|PG|0", "VE-000123|PG|0", "CH-000077|AB|60"));
    // The bearer of the new cheque title comes from the PORTCH setting.
    EXPECT_THAT(linhas("SELECT portador FROM receber WHERE docto = 'CH-000077'"), ElementsAre("2"));
    EXPECT_THAT(linhas("SELECT valor, transferido FROM recebido ORDER BY codigo"), ElementsAre("40|20", "0|40"));
    // Leading zeros do not distinguish cheques: agency 123 and 0123, or account 004567-8 and
    // 4567-8, find the same one, and entering it again is refused.
    tCheque semZeros = cheque;
    semZeros.agencia = "123";
    cheque.conta = "004567-8";
    EXPECT_TRUE(cheque.Seek(banco) && semZeros.Seek(banco));
    EXPECT_THAT(falhaDe([&] { tCtrlCheque{{cheque}}.confereNovo(banco, semZeros); }), Contem("já lançado"));

    EXPECT_TRUE(controle.Estorna(operacao, TipoFinanc::Receber));
    // Returns false the second time and changes nothing, so the money is not given back twice.
    EXPECT_FALSE(controle.Estorna(operacao, TipoFinanc::Receber));
    EXPECT_THAT(titulos(), ElementsAre("VE-000123|AB|60", "VE-000123|AB|40", "CH-000077|CA|60"));
    // Seek no longer finds the cancelled cheque, though ListaCheque still brings the name of its
    // owner for the same data.
    EXPECT_FALSE(cheque.Seek(banco));
    EXPECT_EQ(ListaCheque(banco, cheque).value(0).nome, "MARIA APARECIDA SOUZA");
}

TEST_F(QuitacaoDeTitulos, AReversalReopensThePrincipalAloneAndNothingOfACancelledSale)
{
    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}});
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-10)});
    // Full payment, a part of the surcharge alone, and one cent short. All must reopen at 100, not
    // 105.30, and the next round must ask 105.30 again, so the reversed payment no longer affects
    // the calculation.
    for (const Quitacao& paga : {Quitacao{.outros = 105.30_rs}, {.dinheiro = 3_rs}, {.dinheiro = 105.29_rs}}) {
        seleciona(controle);
        EXPECT_EQ(controle.GetTotalQuitar(), 105.30_rs);
        controle.Estorna(controle.Quitar(paga), TipoFinanc::Receber);
        EXPECT_THAT(titulos(), ElementsAre("VE-000123|AB|100"));
    }

    seleciona(controle);
    const int operacao = controle.Quitar({.dinheiro = 105.30_rs});
    // Stands for a sale cancelled after the payment: the reversal restores the amount but must not
    // bring the title back to AB.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA'");
    controle.Estorna(operacao, TipoFinanc::Receber);
    EXPECT_THAT(titulos(), ElementsAre("VE-000123|CA|100"));
}

TEST_F(QuitacaoDeTitulos, TwoPaymentsOfOneDebtMayBeReversedInEitherOrder)
{
    GravaConfig({{"RecMulta", "2"}, {"RecJuros", "0,33"}});
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-10)});
    for (const bool aPrimeiraAntes : {false, true}) {
        seleciona(controle);
        // These 3.00 cover part of the 5.30 surcharge, so the second payment is 102.30.
        const int primeira = controle.Quitar({.dinheiro = 3_rs});
        seleciona(controle);
        const int segunda = controle.Quitar({.dinheiro = controle.GetTotalQuitar()});
        controle.Estorna(aPrimeiraAntes ? primeira : segunda, TipoFinanc::Receber);
        // Undoing the first payment alone leaves the debt paid. Undoing the second alone leaves
        // 102.30, the principal plus the 2.30 of surcharge that the first did not cover. With both
        // undone only the principal is open.
        EXPECT_THAT(titulos(), ElementsAre(aPrimeiraAntes ? "VE-000123|PG|0" : "VE-000123|AB|102.3"));
        controle.Estorna(aPrimeiraAntes ? segunda : primeira, TipoFinanc::Receber);
        EXPECT_THAT(titulos(), ElementsAre("VE-000123|AB|100"));
    }
}

TEST_F(QuitacaoDeTitulos, AReversalReopensTheDebtOfWhoeverHasTheSaleByNow)
{
    banco.ExecutaSQL("INSERT INTO venda (codigo, resp, codfil) VALUES (7, 1, 1)");
    // Adding the bool gives instalment 1 to the sale's own title and 2 to the one marked
    // deQuitacao, which stays with person 1 when the sale changes hands.
    for (const bool deQuitacao : {false, true})
        LancaTitulo(banco, {.valor = 50_rs, .parcela = 1 + deQuitacao, .processo = 7, .deQuitacao = deQuitacao});
    banco.ExecutaSQL(
        "INSERT INTO recbo (codrec, banco, nossonum, posicao) SELECT codigo, 1, parcela, 'A' FROM receber");
    // The unidentified consumer, whom a paid sale may be given to, can owe nothing. A boleto is the former customer's.
    for (const auto& [cliente, parcela, boleto] :
         {std::tuple{consumidorSemCadastro, "1|AB|1", "1|A"}, {2, "1|AB|2", "1|C"}}) {
        controle.Extrato(1, "AB", Hoje());
        // Iterates over a copy, so selecting in controle cannot disturb the loop.
        for (const tFinanc& aberta : QList(controle.itens()))
            controle.SelecionaItem(aberta.codigo, true);
        const int operacao = controle.Quitar({.dinheiro = 100_rs});
        // The sale changes owner between payment and reversal. Customer 2 takes over instalment 1
        // and its boleto is cancelled; with the unidentified consumer both stay as they were.
        banco.ExecutaSQL("UPDATE venda SET resp = $1", {cliente});
        controle.Estorna(operacao, TipoFinanc::Receber);
        EXPECT_THAT(linhas("SELECT parcela, posicao, resp FROM receber ORDER BY 1"), ElementsAre(parcela, "2|AB|1"));
        EXPECT_THAT(linhas("SELECT nossonum, posicao FROM recbo ORDER BY 1"), ElementsAre(boleto, "2|A"));
    }
}

TEST_F(QuitacaoDeTitulos, AnAddedInstalmentCountsInTheTotals)
{
    LancaTitulo(banco, {.valor = 50_rs});
    controle.Extrato(1, "AB", Hoje());
    const int outra = LancaTitulo(banco, {.valor = 20_rs, .parcela = 2});
    // The title was created after Extrato, so it is not in the list yet. NovoItem returns its
    // index, 1, and the totals are recalculated before they are read: 50 + 20.
    EXPECT_EQ(controle.NovoItem(tFinanc::Carrega(banco, TipoFinanc::Receber, outra, Hoje())), 1);
    controle.AtualizaTotais();
    EXPECT_EQ(controle.GetTotalAVencer(), 70_rs);
}

TEST_F(QuitacaoDeTitulos, ARefusalWritesNothing)
{
    for (int parcela : {1, 2, 3})
        LancaTitulo(banco, {.valor = 50_rs, .parcela = parcela});
    entregaCheques({cheque});

    controle.Extrato(1, "AB", Hoje());
    EXPECT_EQ(controle.GetTotalAVencer(), 150_rs);
    EXPECT_EQ(controle.GetTotalVencido(), 0);
    EXPECT_THAT(falhaDe([&] { controle.Quitar({.dinheiro = 150_rs}); }), Contem("Soma total de itens não informado"));

    seleciona(controle);
    EXPECT_THAT(falhaDe([&] { controle.Quitar({}); }), Contem("Valor total que será quitado não informado."));
    // 100 would cover two of the three selected titles and leave nothing for the third. A short
    // payment is accepted elsewhere when the last title still receives a part.
    EXPECT_THAT(falhaDe([&] { controle.Quitar({.dinheiro = 100_rs}); }), Contem("insuficiente"));
    // The cheque screen hands over 60 where 150 were announced, so the two totals disagree.
    EXPECT_THAT(falhaDe([&] { controle.Quitar({.cheque = 150_rs}); }), Contem("Total Lançado:  60,00"));
    EXPECT_THAT(falhaDe([&] { controle.SetDataQuitacao(Hoje().addDays(1)); }), Contem("maior que data atual"));
    // An empty result means that no operation was recorded and no open amount moved in any of the
    // attempts.
    EXPECT_THAT(linhas("SELECT codigo FROM recop UNION SELECT codigo FROM receber WHERE valorab <> 50"), IsEmpty());
}

TEST_F(QuitacaoDeTitulos, TheSecondTillWaitsAndIsRefused)
{
    LancaTitulo(banco, {.valor = 60_rs});
    Banco outroCaixa(endereco);
    tCtrlFinanc outro(outroCaixa);
    seleciona(controle);
    // Both tills list the title while it is open, so the second one later pays from a balance that
    // has become outdated.
    seleciona(outro);

    Transacao transacao(outroCaixa);
    outro.Quitar({.origem = "E", .dinheiro = 60_rs});
    // Declared after the transaction, so the thread is joined before the transaction is destroyed.
    // The 200 ms let the other Quitar begin while the payment is still uncommitted.
    std::jthread confirmaDepois([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(200));
        transacao.confirma();
    });
    EXPECT_THAT(falhaDe([&] { controle.Quitar({.origem = "E", .dinheiro = 60_rs}); }), Contem("alterado ou quitado"));
    EXPECT_THAT(linhas("SELECT valor FROM recebido"), ElementsAre("60"));
}

TEST_F(QuitacaoDeTitulos, ADiscountIsSpreadOverTheSelectedOnly)
{
    const int primeiro = LancaTitulo(banco, {.valor = 30_rs});
    const int segundo = LancaTitulo(banco, {.valor = 70_rs});
    LancaTitulo(banco, {.valor = 500_rs});
    controle.Extrato(1, "AB", Hoje());
    controle.SelecionaItem(primeiro, true);
    controle.SelecionaItem(segundo, true);
    EXPECT_FALSE(controle.SelecionaItem(999, true));

    // The discount is shared in proportion to the amounts, 30 and 70, giving -3 and -7. The
    // unselected 500 take no part.
    controle.RateiaDescAcres(-10_rs);
    // Cash beyond the 90 due does not spill over to the unselected title: recebido gets just the
    // two rows.
    controle.Quitar({.origem = "P", .dinheiro = 150_rs});
    EXPECT_THAT(linhas("SELECT valor, descacres FROM recebido ORDER BY codigo"), ElementsAre("30|-3", "70|-7"));
}

TEST_F(QuitacaoDeTitulos, PayingWhatWasAskedLeavesNoCentsOpen)
{
    // 10 over 12 or over 6 does not divide into whole cents: twelve times 0.83 is 9.96. The
    // rounding rest must not keep any instalment open when exactly the total asked is paid.
    for (const auto& [parcelas, ajuste] : {std::pair(12, -10_rs), std::pair(6, 10_rs)}) {
        for (int i = 1; i <= parcelas; ++i)
            LancaTitulo(banco, {.valor = 100_rs, .parcela = i});
        seleciona(controle);
        controle.RateiaDescAcres(ajuste);
        controle.Quitar({.origem = "E", .dinheiro = 100_rs * parcelas + ajuste});
        EXPECT_THAT(linhas("SELECT parcela, valorab FROM receber WHERE posicao = 'AB'"), IsEmpty());
    }
}

TEST_F(QuitacaoDeTitulos, AMonthlyPayableComesBackOnceItIsPaid)
{
    banco.ExecutaSQL("UPDATE portador SET relancpag = '1' WHERE codigo = 4");
    LancaTitulo(banco, {.valor = 900_rs, .vencto = {2026, 1, 31}, .resp = 7, .portador = 4, .tipo = TipoFinanc::Pagar});
    controle.SetTipo(TipoFinanc::Pagar);
    int operacao = 0;
    const auto paga = [&](Currency valor) {
        controle.Extrato(7, "AB", Hoje());
        // Code 1 is the original payable, so the second payment goes to it and not to its
        // successor.
        controle.SelecionaItem(1, true);
        operacao = controle.Quitar({.origem = "P", .dinheiro = valor});
    };
    paga(400_rs);
    // The 400 alone do not bring the next month; these 500 close the title and create one of the
    // full 900, due on 28 February since there is no 31st.
    paga(500_rs);
    const auto umaPorMes = ElementsAre("PG|2026-01-31|0", "AB|2026-02-28|900");
    EXPECT_THAT(linhas("SELECT posicao, vencto, valorab FROM pagar ORDER BY codigo"), umaPorMes);
    controle.Estorna(operacao, TipoFinanc::Pagar);
    // Paying again after the reversal must not create a second February title, so the same two
    // rows are expected.
    paga(500_rs);
    EXPECT_THAT(linhas("SELECT posicao, vencto, valorab FROM pagar ORDER BY codigo"), umaPorMes);
}

TEST_F(QuitacaoDeTitulos, AMonthlyPayableKeepsItsDayThroughShorterMonths)
{
    banco.ExecutaSQL("UPDATE portador SET relancpag = '1' WHERE codigo = 4");
    controle.SetTipo(TipoFinanc::Pagar);
    // The day of the first title survives a short February: 31 goes to 28 and back to 31, and 30
    // back to 30. A series begun on 28 February stays on the 28th. The titles from 2027 meet the
    // leap year 2028, where 29 exists.
    const std::pair<QDate, QString> casos[] = {
        {{2026, 12, 31}, "31/01 28/02 31/03 30/04 31/05"}, {{2026, 12, 30}, "30/01 28/02 30/03 30/04 30/05"},
        {{2026, 12, 28}, "28/01 28/02 28/03 28/04 28/05"}, {{2027, 12, 31}, "31/01 29/02 31/03 30/04 31/05"},
        {{2027, 12, 29}, "29/01 29/02 29/03 29/04 29/05"}, {{2027, 2, 28}, "28/03 28/04 28/05 28/06 28/07"},
        {{2027, 3, 31}, "30/04 31/05 30/06 31/07 31/08"},
    };
    for (const auto& [primeiro, seguintes] : casos) {
        // Leaves no open payable from the previous series, so the query below finds just the
        // successor.
        banco.ExecutaSQL("DELETE FROM pagar");
        int codigo =
            LancaTitulo(banco, {.valor = 900, .vencto = primeiro, .resp = 7, .portador = 4, .tipo = TipoFinanc::Pagar});
        QStringList vencimentos;
        for (int mes = 0; mes < 5; ++mes) {
            controle.Extrato(7, "AB", Hoje());
            controle.SelecionaItem(codigo, true);
            controle.Quitar({.origem = "P", .dinheiro = 900});
            // Each payment must have created the next title; its code is what the following round
            // selects.
            const Linha proxima = *banco.linha("SELECT codigo, vencto FROM pagar WHERE posicao = 'AB'");
            codigo = proxima["codigo"].inteiro();
            vencimentos << proxima["vencto"].data().toString("dd/MM");
        }
        EXPECT_EQ(vencimentos.join(' '), seguintes) << qPrintable(primeiro.toString());
    }
}

TEST_F(QuitacaoDeTitulos, SkippingAnOlderInstalmentTakesASupervisor)
{
    GravaConfig("BloqRecComParcAntAberta", "TRUE");
    const int antigo = LancaTitulo(banco, {.valor = 10_rs, .vencto = {2026, 1, 5}});
    const int novo = LancaTitulo(banco, {.valor = 10_rs, .vencto = {2026, 2, 5}});
    controle.Extrato(1, "AB", Hoje());
    controle.SelecionaItem(novo, true);
    // Prepares the supervisor's refusal, so leaving out the instalment of 5 January makes the
    // check throw.
    operador.liberara("vencimento anterior", 0);
    EXPECT_THAT(falhaDe([&] { ConfereParcelasAnteriores(controle); }), Contem("não confirmado"));
    EXPECT_TRUE(operador.viu("de 05/01/2026")) << "the one that was left out";

    controle.SelecionaItem(antigo, true);
    // With the older one selected too nothing has been skipped, and the check must return without
    // asking.
    ConfereParcelasAnteriores(controle);

    // Asked for, he would pay it twice.
    const int cheque = LancaTitulo(banco, {.valor = 50_rs, .vencto = {2026, 1, 2}, .docto = "CH-000008"});
    const auto recebeOsOutros = [&] {
        controle.Extrato(1, "AB", Hoje());
        for (const int titulo : {antigo, novo})
            controle.SelecionaItem(titulo, true);
        ConfereParcelasAnteriores(controle);
    };
    recebeOsOutros();
    // Marks the cheque as returned by the bank. From then on it is an older open debt like any
    // other, and leaving it out needs the supervisor again.
    banco.insere("chrec", {{"codreceber", cheque}, {"devoluc", "S"}});
    operador.liberara("vencimento anterior", 0);
    EXPECT_THAT(falhaDe(recebeOsOutros), Contem("não confirmado")) << "it came back from the bank";
}

} // namespace
