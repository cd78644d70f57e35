/*
 * Checks a person's statement and the actions taken from it. CarregaExtrato sorts the titles into
 * open, paid and other lists, adds the cash sales and the totals, and cancelling takes one of the
 * listed instalments. A loaded statement is a copy of that moment: the tests load it again to see
 * a change, and one keeps an old list on purpose to show that cancelling looks at the database
 * again. Further tests cover deleting a person and spreading a series of instalments.
 */
#include "core/Configuracao.h"
#include "finance/CtrlFinanc.h"
#include "finance/cliente/CadastroCliente.h"
#include "finance/extrato/AcoesDoExtrato.h"
#include "finance/extrato/LancamentoAvulso.h"
#include "finance/support/Titulos.h"
#include "platform/Formatos.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;
using enum TipoFinanc;

namespace {

class ExtratoDaPessoa : public TesteComLoja {
protected:
    ExtratoFinanceiro extrato(const FiltroDoExtrato& filtro = {}) { return CarregaExtrato(banco, Receber, 1, filtro); }

    // The controller settles what is selected in the list it has loaded, so Extrato must come
    // first, then SelecionaItem, then Quitar. The list is that of person 1.
    void paga(int titulo, Currency valor)
    {
        tCtrlFinanc controle(banco);
        controle.Extrato(1, "AB", Hoje());
        controle.SelecionaItem(titulo, true);
        controle.Quitar({.origem = "P", .dinheiro = valor});
    }
};

TEST_F(ExtratoDaPessoa, InvoicesAndPaymentsRepeatNoRowAndASettlementsChequeHasNoSale)
{
    // Sale 5 has two notes of type V and one of type D. The instalment must appear once despite
    // them, with 102, the later of type V; 103 is not shown.
    banco.executaRoteiro(R"(INSERT INTO venda (codigo, resp, clidep) VALUES (5, 1, 1);
        INSERT INTO fc_nf (codigo, numero, resp) VALUES (1, 101, 1), (2, 102, 1), (3, 103, 1);
        INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (1, 5, 'V'), (2, 5, 'V'), (3, 5, 'D'))");
    const int aberto = LancaTitulo(banco, {.valor = 100_rs, .processo = 5});
    const int cancelado = LancaTitulo(banco, {.valor = 80_rs, .parcela = 2, .processo = 5});
    LancaTitulo(banco, {.valor = 25_rs, .docto = "CH-000077", .processo = 5, .deQuitacao = true});
    LancaTitulo(banco, {.valor = 1_rs, .resp = 2, .parcela = 9});
    paga(aberto, 10_rs);
    paga(cancelado, 20_rs);
    paga(cancelado, 30_rs);
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA' WHERE codigo = $1", {cancelado});

    const ExtratoFinanceiro lido = extrato();
    // 10 + 20 + 30: what was paid on a title still counts after the title is cancelled. The
    // cancelled one enters the other total with its full 80.
    EXPECT_EQ(lido.totais.quitado, 60_rs);
    EXPECT_EQ(lido.totais.outros, 80_rs);
    EXPECT_EQ(lido.resumoDosCheques(), "Subtotal de R$ 25,00 em 1 cheque(s) - 0 devolvido.");
    QStringList abertas;
    for (const ParcelaDoExtrato& p : lido.abertas)
        abertas << QString("%1|%2|%3|%4|%5").arg(p.parcela, p.origem, p.dependente).arg(p.venda).arg(p.numeroNf);
    EXPECT_THAT(abertas, ElementsAre("1/2|Venda|LUCAS SOUZA|5|102", "1/1|Quitação||0|0"));
}

TEST_F(ExtratoDaPessoa, CashSalesAddEachPaymentOnceAndTheAverageCountsOnlyMonthsWithSales)
{
    // Sale 2 is cancelled, sale 4 is older than the period, and the RE movement shares a number
    // with sale 1 without being its payment. None of them may enter the sums.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, resp, valor, flagvnd, data, cancelado) VALUES
            (1, 1, 100, 'CF', now(), NULL), (2, 1, 500, 'CF', now(), now()),
            (3, 1, 50, 'PE', now() - interval '3 months', NULL), (4, 1, 900, 'CF', now() - interval '14 months', NULL);
        INSERT INTO movpdv (movto, processo, especie, valor) VALUES
            ('VE', 1, 'DN', 60), ('VE', 1, 'CT', 40), ('RE', 1, 'DN', 7), ('VE', 2, 'DN', 500), ('VE', 4, 'CC', 900);
        INSERT INTO at_pedido (codigo, posicao, entrada) VALUES (3, 'V', 5);
        INSERT INTO at_pedpg (codigo, especie, valor) VALUES (3, 'CR', 20), (3, 'CC', 30), (3, 'DN', 0))");
    EXPECT_EQ(extrato().aVista.size(), 4);
    EXPECT_EQ(extrato().totais.aVista, 125_rs);
    // 100 + 50 = 150 over the two months that had sales gives 75; the empty months between them do
    // not lower it.
    EXPECT_THAT(extrato().tituloDasVendas(), Contem("Total: R$ 150,00 - Média Mensal: R$ 75,00"));
    // With this setting the order's share drops out, leaving the 60 + 40 paid in sale 1.
    GravaConfig("MODATACADO", "TRUE");
    EXPECT_EQ(extrato().totais.aVista, 100_rs);
}

TEST_F(ExtratoDaPessoa, WhoeverIsNotRegisteredHasNoListOfSales)
{
    banco.executaRoteiro("INSERT INTO venda (codigo, resp, valor, flagvnd, data) VALUES (1, 999999, 100, 'CF', now());"
                         "INSERT INTO movpdv (movto, processo, especie, valor) VALUES ('VE', 1, 'DN', 100)");
    // This code is shared by whoever is not registered, so a list would mix the purchases of
    // strangers.
    const ExtratoFinanceiro lido = CarregaExtrato(banco, Receber, 999999);
    EXPECT_TRUE(lido.aVista.isEmpty() && lido.vendasPorMes.isEmpty());
}

TEST_F(ExtratoDaPessoa, APeriodTakesInItsWholeLastDayAndThatOfSettlementNarrowsOnlyThePaidPage)
{
    paga(LancaTitulo(banco, {.valor = 100_rs, .vencto = {2099, 4, 10}}), 10_rs);
    // The status has 40 seconds more than the end of the period used below, to show how finely
    // each date is compared.
    banco.ExecutaSQL("UPDATE receber SET emissao = '2026-03-10 18:30', dtstatus = '2026-03-10 18:30:40'");
    using enum FiltroDoExtrato::Periodo;
    const QDateTime inicio({2026, 3, 1}, {0, 0}), fim({2026, 3, 10}, {18, 30});
    // Issue is compared by day: an end at 17:30 still takes in a title of 18:30. Status is
    // compared by minute: an end at 18:30 takes in 18:30:40, and one at 18:29 does not. The
    // settlement period leaves the open page whole and empties the paid one, as the payment was
    // made today.
    const std::tuple<FiltroDoExtrato, int, int> casos[] = {
        {{Emissao, inicio, fim.addSecs(-3600)}, 1, 1},
        {{Emissao, inicio, fim.addDays(-1)}, 0, 0},
        {{Vencimento, inicio, fim}, 0, 0},
        {{Quitacao, inicio, fim}, 1, 0},
        {{Status, inicio, fim}, 1, 1},
        {{Status, inicio, fim.addSecs(-60)}, 0, 0},
        {{.docto = "VE-000123"}, 1, 1},
        {{.docto = "VE-000124"}, 0, 0},
    };
    for (const auto& [filtro, abertas, quitadas] : casos) {
        EXPECT_EQ(extrato(filtro).abertas.size(), abertas) << int(filtro.periodo);
        EXPECT_EQ(extrato(filtro).quitadas.size(), quitadas) << int(filtro.periodo);
        // 100 - 10 leaves 90 owed, and 1000 - 90 = 910; a filter changes what is listed, not the
        // debt.
        EXPECT_EQ(extrato(filtro).disponivel(1000), 910) << "the customer owes as much whatever is listed";
    }
}

TEST_F(ExtratoDaPessoa, WhatWasPaidByCardOrChequeHasASumOfItsOwn)
{
    const int titulo = LancaTitulo(banco, {.valor = 100_rs});
    banco.ExecutaSQL("INSERT INTO recebido (codigo, valor, transferido, dtquitado) VALUES ($1, 60, 40, current_date)",
                     {titulo});
    const ExtratoFinanceiro lido = extrato();
    // The 40 transferred is shown beside the 60 settled and is not added to it.
    EXPECT_EQ(std::pair(lido.totais.quitado, lido.totais.transferido), std::pair(60_rs, 40_rs));
    EXPECT_THAT(lido.resumoDosQuitados(), Contem("Transf. (cartão, PIX ou cheque): 40,00\nQuitado: 60,00"));
}

TEST_F(ExtratoDaPessoa, WhoeverCancelsAChequeIsToldThatItsDebtStaysPaid)
{
    LancaTitulo(banco, {.valor = 100_rs, .docto = "CH-000077", .processo = 5, .deQuitacao = true});
    // Answering no must stop the cancellation with Abortado before anything is written.
    operador.responde("ninguém deverá os R$ 100,00.", false);
    EXPECT_THROW(CancelaParcela(banco, Receber, extrato().abertas.at(0)), Abortado);
    EXPECT_EQ(extrato().abertas.size(), 1);
}

TEST_F(ExtratoDaPessoa, APayableWithItsPurchasesOwnDiscountIsCancelled)
{
    const int codigo = LancaTitulo(banco, {.valor = 100_rs, .resp = 7, .tipo = Pagar});
    // With a discount of 5, an open amount of 95 means that nothing was paid. Compared with the
    // full 100 it would look like a part payment and be refused.
    banco.ExecutaSQL("UPDATE pagar SET descacres = -5, valorab = 95");
    operador.liberara("Cancelamento de Débito.", 1);
    operador.motivara("nota devolvida");
    CancelaParcela(banco, Pagar, CarregaExtrato(banco, Pagar, 7, {}).abertas.at(0));
    EXPECT_THAT(linhas({"SELECT posicao FROM pagar WHERE codigo = $1", {codigo}}), testing::ElementsAre("CA"));
}

TEST_F(ExtratoDaPessoa, AReceivableWithAFeeIsCancelledButNotOnePaidInPartEvenAfterItWasListed)
{
    ASSERT_TRUE(GravaLancamentoAvulso(banco,
                                      {.docto = "AB-000001",
                                       .resp = 1,
                                       .emissao = Hoje(),
                                       .taxa = 2.50_rs,
                                       .parcelas = {{1, Hoje(), 100}, {2, Hoje(), 100}}}));
    // Taken before the payment on purpose: its second entry still shows the whole amount as open.
    const QList<ParcelaDoExtrato> listadas = extrato().abertas;
    paga(listadas[1].codigo, 40_rs);
    const auto cancela = [&](const ParcelaDoExtrato& parcela) {
        // The authorisation asked for names the document and its open amount, so the expected text
        // is built from the listed instalment.
        operador.liberara("Cancelamento de Débito.|" + parcela.documento + " - R$ " + CurrToStr2(parcela.aberto), 1);
        operador.motivara("lançado por engano");
        CancelaParcela(banco, Receber, parcela);
    };
    for (const ParcelaDoExtrato& parcela : listadas) {
        banco.insere("recbo", {{"codrec", parcela.codigo}, {"banco", 1}, {"nossonum", parcela.codigo}});
    }
    cancela(listadas[0]);
    EXPECT_TRUE(operador.viu(QString("Nosso número: %1").arg(listadas[0].codigo)));
    // Cleared so that the check for cancelled slips below sees only the second attempt.
    operador.mensagens.clear();
    // The old entry no longer agrees with the database and is refused, and its slip must stay
    // active. Loaded again, the same instalment is refused for another reason: it is partly paid.
    EXPECT_THAT(falhaDe([&] { cancela(listadas[1]); }), Contem("alterado ou quitado"));
    EXPECT_FALSE(operador.viu("Boletos cancelados"));
    EXPECT_THAT(linhas("SELECT posicao FROM recbo ORDER BY codrec"), ElementsAre("C", "A"));
    EXPECT_THAT(falhaDe([&] { CancelaParcela(banco, Receber, extrato().abertas.at(0)); }),
                Contem("parcialmente quitada"));
    ASSERT_EQ(extrato().outras.size(), 1);
    EXPECT_EQ(extrato().outras[0].motivo, "lançado por engano");
    EXPECT_TRUE(extrato().outras[0].supervisor.startsWith("1. "));
}

TEST_F(ExtratoDaPessoa, APersonNamedByADocumentIsNotDeleted)
{
    banco.executaRoteiro(R"(INSERT INTO compra (codigo, fornec) VALUES (1, 8);
                            INSERT INTO fc_nf (codigo, resp, transport) VALUES (1, 4, 9);
                            INSERT INTO at_consig (codigo, resp) VALUES (1, 21);
                            INSERT INTO pedido (codigo, fornec, posicao) VALUES (1, 22, 'P'), (2, 25, 'F');
                            INSERT INTO at_orcped (codigo, resp, reptante, posicao)
                                VALUES (1, 23, 26, 'A'), (2, 25, 25, 'C');
                            INSERT INTO at_pedido (codigo, reptante) VALUES (1, 27);
                            INSERT INTO davpre (codigo, reptante) VALUES (1, 28);
                            INSERT INTO movintc (codigo, resp, posicao) VALUES (1, 24, 'T'), (2, 25, 'F'))");
    // Person 25 is named only by documents in positions F and C, which do not hold a person back;
    // the same tables with P, A or T do.
    ExigePessoaSemMovimento(banco, 25);
    for (const int pessoa : {999999, 4, 8, 9, 11, 21, 22, 23, 24, 26, 27, 28}) {
        EXPECT_THAT(falhaDe([&] { DeletaPessoa(banco, pessoa); }), Contem("Não é possível excluir")) << pessoa;
        EXPECT_THAT(falhaDe([&] { ExigePessoaSemMovimento(banco, pessoa); }), Contem("Não é possível excluir"));
    }
}

TEST_F(ExtratoDaPessoa, ASeriesSpreadsItsAmountAndItsDueDates)
{
    const auto geradas = [](const SerieDeParcelas& serie) {
        QStringList parcelas;
        for (const ParcelaAvulsa& parcela : serie.gera())
            parcelas << parcela.vencto.toString("dd/MM ") + parcela.valor.texto(2);
        // A series must accept the instalments it generated itself.
        EXPECT_TRUE(serie.confere(serie.gera()));
        return parcelas;
    };
    // 31/01 plus 30 days is 02/03, as February 2026 has 28 days, and 60 days lead to 01/04.
    // Without dividing, each instalment carries the whole 50.
    EXPECT_THAT(geradas({.parcelas = 2, .emissao = {2026, 1, 31}, .dias = 30, .dividir = false, .valor = 50}),
                ElementsAre("02/03 50.00", "01/04 50.00"));
    // Here `dias` is the day of the month; above 28 it would be missing from some Februaries.
    EXPECT_THAT(falhaDe([&] { geradas({.parcelas = 2, .diaFixo = true, .dias = 29}); }), Contem("dia 28"));
    EXPECT_THAT(falhaDe([&] { geradas({}); }), Contem("utilize a opção \"Avulso\""));
    // These prefixes belong to documents that other modules issue, so a loose entry may not use
    // them.
    for (const char* docto : {"CH-000123", "12-000123", "BO-000123"}) {
        EXPECT_THAT(falhaDe([&] { ConfereDocumentoAvulso(docto); }),
                    testing::AllOf(Contem("módulos específicos"), Contem("como em ND-000123.")));
    }
    EXPECT_THAT(falhaDe([&] { ConfereDocumentoAvulso("AB-"); }), Contem("Documento inválido."));
}

} // namespace
