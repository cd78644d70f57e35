/*
 * Checks what changing a sale already saved does to the tables around it, when an item is
 * replaced, the customer or seller changes, or a delivery is recorded. The fixture saves sale 1,
 * with two of product 1 and one of product 3; a test then shapes rows by SQL, makes the change and
 * reads the tables back. Refusals arrive as exceptions whose text falhaDe hands over, and the
 * operator's answers and screens must be set up before the call that asks for them.
 */
#include "sales_list/AlteracaoDaVenda.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/VersaoDeDocumento.h"
#include "sales/Cancelamento.h"
#include "sales/pedido/Carteira.h"
#include "sales_list/EntregaDaVenda.h"
#include "sales_list/support/TesteComVendas.h"
#include "stock/GradeCor.h"
#include "stock/Lancamento.h"
#include "stock/TelasDeEstoque.h"

using testing::ElementsAre;

class VendaAlterada : public TesteComVendas {
protected:
    VendaAlterada() { gravaVenda(1); }

    // The sale is read again on each call. A replacement is listed last, so after a troca the same
    // index may name another item.
    ItemVendido item(int indice) { return CarregaDetalheDaVenda(banco, 1).itens.at(indice); }
    // Takes the old item as the caller read it, so a test can also pass one that has since been
    // replaced.
    void troca(const ItemVendido& antigo, int produto)
    {
        SubstituiItemDaVenda(banco, 1, antigo, {.codigo = produto}, 1);
    }
};

// The replacement has to find its row in vendai by something other than the grid index: the beer
// has index 1, but its row now has seq 3.
TEST_F(VendaAlterada, AReplacedItemStaysInTheLedgerAndNoOtherLineIsHit)
{
    // As after a cancelled first item: the beer is second in the grid, and the coffee is line 2.
    banco.ExecutaSQL("UPDATE vendai SET seq = seq + 1");
    const ItemVendido cerveja = item(1);
    const VersaoDeDocumento antes(banco, TipoDeDocumento::Pedido, 1);
    troca(cerveja, 2);
    // The version was taken before the replacement, so this proves that a replacement counts as a
    // change to the order.
    EXPECT_THROW(antes.confere(banco), Abortado) << "an invoice being entered would state the beer";

    EXPECT_THAT(tabela("SELECT seq, codprod, cst, codtrib, cfop FROM vendai ORDER BY seq"),
                ElementsAre("2|1|T|000|5102", "3|2|T|000|5102"));
    // The beer's own entry stays and is re-marked, and an opposite one is added, so product 3 adds
    // up to zero while product 2 goes out once.
    EXPECT_THAT(tabela("SELECT codigo, movto, info, quant::int FROM razaloja WHERE processo = '1' ORDER BY chavepri"),
                ElementsAre("1|VE||-2", "3|VE-|RET|-1", "2|VE|VENDA|-1", "3|VE-|RET|1"));
    EXPECT_THAT(tabela("SELECT codigo, codsup FROM prodcave"), ElementsAre("3|1"));
    EXPECT_EQ(ListaDeVendas(banco, deHoje()).at(0)["valor"].valor(), 50);
    // The beer read earlier is no longer an item of the sale, so replacing it again must fail.
    EXPECT_THAT(falhaDe([&] { troca(cerveja, 4); }), Contem("Erro ao alterar ítem de venda."));

    // Cancelling must skip the pair of returned entries; otherwise product 3 would end above 100.
    CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT((QList{saldo(1), saldo(2), saldo(3), saldo(4)}), testing::Each(100));
}

// Product 14 is made from product 15 at the moment of sale, so its own balance stays at 100 and
// the material moves instead.
TEST_F(VendaAlterada, WhatIsMadeHereIsMadeWithItsSaleAndUndoneWithIt)
{
    GravaConfig("Ecf_ProdAuto", "TRUE");
    const auto saldos = [&] { return QList{saldo(1), saldo(3), saldo(14), saldo(15)}; };
    troca(item(0), 14);
    // The first replacement went to the end of the list, so item(0) is now product 3. Together
    // they make 2 + 1 loaves at 0.8 each: 100 - 2.4 = 97.6.
    troca(item(0), 14);
    EXPECT_THAT(saldos(), ElementsAre(100, 100, 100, 97.6_rs)) << "three loaves";
    // Index 1 is now the single loaf. Giving back its 0.8 leaves the 1.6 of the other two, hence
    // 98.4.
    troca(item(1), 3);
    EXPECT_THAT(saldos(), ElementsAre(100, 99, 100, 98.4_rs)) << "the share of one";
    CancelaVenda(banco, 1, 1, {});
    EXPECT_THAT(saldos(), testing::Each(100));
}

TEST_F(VendaAlterada, AReplacedItemThatWasOnlyOrderedGivesItsReserveBack)
{
    // The sale left 98 of product 1 and these two bring it to 100. The replacement must add
    // nothing on balance, as 102 would count the goods twice.
    est_LancaEstoque(banco, {.codigo = 1, .movto = "EN", .docto = "1", .quant = 2});
    banco.ExecutaSQL("INSERT INTO estencomenda (codigo, processo, razaloja, codprod, quant) VALUES (1, 1, $1, 1, 2)",
                     {item(0).chavePri});
    troca(item(0), 2);
    EXPECT_THAT((QList{saldo(1), saldo(2)}), ElementsAre(100, 98));
    EXPECT_THAT(tabela("SELECT status FROM estencomenda"), ElementsAre("C"));
}

// The old line is kept, with its undelivered unit moved from qtentregar to qtdevolvida, and the
// new product gets a line of its own to deliver.
TEST_F(VendaAlterada, AReplacementTakesThePlaceOfTheOldGoodsInTheDelivery)
{
    banco.executaRoteiro(R"(
        INSERT INTO davpre (codigo, posicao, nvenda, vndcodoff) VALUES (5, 'F', 1, 1);
        INSERT INTO razaloja_dav SELECT chavepri, 5 FROM razaloja WHERE processo = '1';
        INSERT INTO entrega (codigo, davpre, posicao) VALUES (1, 5, 'B');
        INSERT INTO entrega_i (codigo, seq, codprod, qtfonte, qtentregar) VALUES (1, 1, 1, 2, 0), (1, 2, 3, 1, 1))");
    troca(item(1), 2);
    EXPECT_THAT(tabela("SELECT codprod, qtfonte::int, qtentregar::int, qtdevolvida::int FROM entrega_i ORDER BY seq"),
                ElementsAre("1|2|0|0", "3|1|0|1", "2|1|1|0"));
}

// Items are read without vendai, so item(1) still answers after the row is gone. One missing row
// among others is an error that leaves the stock as it was; a sale with no rows there at all is
// accepted.
TEST_F(VendaAlterada, ALineMissingFromTheTillsRowsUndoesTheReplacementUnlessThereAreNone)
{
    banco.ExecutaSQL("DELETE FROM vendai WHERE codprod = 3");
    EXPECT_THAT(falhaDe([&] { troca(item(1), 2); }), Contem("Erro ao alterar ítem de venda."));
    EXPECT_EQ(saldo(2), 100);

    banco.ExecutaSQL("DELETE FROM vendai");
    troca(item(1), 2);
    EXPECT_EQ(item(1).produto, 2);
}

TEST_F(VendaAlterada, AReturnedItemIsNotPutBackInStockASecondTime)
{
    banco.insere("devoluc", {{"codigo", 7}, {"nvenda", 1}});
    // The return already brought product 3 back to 100, so replacing that line would add it again.
    // The other item of the same sale stays replaceable.
    est_LancaEstoque(banco, {.codigo = 3, .movto = "DV", .docto = "7", .quant = 1});
    EXPECT_THAT(falhaDe([&] { troca(item(1), 2); }), Contem("tem devolução"));
    troca(item(0), 2);
    EXPECT_THAT((QList{saldo(1), saldo(2), saldo(3)}), ElementsAre(100, 98, 100));
}

TEST_F(VendaAlterada, ACountMadeSinceTheSaleMayHaveSeenTheRightGoodsGone)
{
    // The sale moves to two hours ago so that the counts, dated one hour ago, fall between it and
    // the replacement. The formula gives 1 for product 2 and -1 for product 3.
    banco.ExecutaSQL("UPDATE razaloja SET data = data - interval '2 hours' WHERE processo = '1'");
    for (const int produto : {2, 3})
        est_LancaEstoque(banco,
                         {.codigo = produto, .movto = "BL", .data = Agora().addSecs(-3600), .quant = 5 - 2 * produto});
    RegistraTela<TelaPesquisaProduto>([&](const auto&) { return LinhaDoProduto(banco, {.codigo = 2}); });
    // Taken after the counts: once the operator confirms that just the record was wrong, the
    // replacement must leave both balances here.
    const QList contados{saldo(2), saldo(3)};
    operador.liberara("Alterar ítem da venda.", 1);
    operador.responde("Confirma a substituição", true);
    operador.responde("só o registro estava errado?", true);
    EXPECT_TRUE(SolicitaSubstituicaoDeItem(banco, 1, item(1)));
    EXPECT_EQ((QList{saldo(2), saldo(3)}), contados);
}

// The search answers with product 10 alone; size and colour come from the second screen and must
// reach the ledger entry.
TEST_F(VendaAlterada, AReplacementKeptBySizeHasItsSizeAsked)
{
    GravaConfig("Est_GradeCor", "TRUE");
    RegistraTela<TelaPesquisaProduto>([&](const auto&) { return LinhaDoProduto(banco, {.codigo = 10}); });
    RegistraTela<TelaGradeCorReferencia>([](const auto& tela) {
        tela.referencia.finaliza(1);
        return true;
    });
    operador.liberara("Alterar ítem da venda.", 1);
    operador.responde("Confirma a substituição", true);
    EXPECT_TRUE(SolicitaSubstituicaoDeItem(banco, 1, item(0)));
    EXPECT_THAT(tabela("SELECT codigo, grade, cor FROM razaloja WHERE processo = '1' AND grade > 0"),
                ElementsAre("10|3|2"));
}

TEST_F(VendaAlterada, AnInvoicedSaleKeepsItsItems)
{
    banco.executaRoteiro("INSERT INTO fc_nf (codigo, numero, posicao) VALUES (8, 101, 'F');"
                         "INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (8, 1, 'V')");
    // The number 101 is shown padded to six digits. The request refuses first, and the writing
    // checks again because an invoice may appear in between.
    EXPECT_THAT(falhaDe([&] { SolicitaSubstituicaoDeItem(banco, 1, item(0)); }), Contem("000101"));
    EXPECT_THAT(falhaDe([&] { troca(item(0), 2); }), Contem("000101")) << "invoiced while the product was chosen";
}

// Instalment 902, with fprocesso 'F', keeps its customer and seller throughout, while 901 follows
// both changes.
TEST_F(VendaAlterada, InstalmentsFollowTheCustomerAndTheSellerAndEachChangeIsLogged)
{
    banco.executaRoteiro("UPDATE venda SET resp = 1; INSERT INTO receber (codigo, resp, vendor, processo, fprocesso) "
                         "VALUES (901, 1, 2, 1, NULL), (902, 1, 2, 1, 'F')");
    const Sql parcelas("SELECT resp, vendor FROM receber WHERE codigo > 900 ORDER BY codigo");
    AlteraClienteEVendedor(banco, 1, {.cliente = 2});
    EXPECT_THAT(tabela(parcelas), ElementsAre("2|2", "1|2"));

    banco.insere("at_pedido", {{"codigo", 1}, {"funario", 2}});
    AlteraClienteEVendedor(banco, 1, {.cliente = 2, .vendedor = 3});
    // Repeating the same values must log nothing, so just two rows are expected below: the
    // customer from 1 to 2 and the seller from 2 to 3.
    AlteraClienteEVendedor(banco, 1, {.cliente = 2, .vendedor = 3});
    EXPECT_THAT(tabela(parcelas), ElementsAre("2|3", "1|2"));
    EXPECT_THAT(tabela("SELECT registro, anterior, atual, usuario FROM logvnd1 ORDER BY 1"),
                ElementsAre("C|1|2|2", "V|2|3|2"));
}

// A standing invoice blocks a new customer but not a new seller. Once it is cancelled, the open 50
// still blocks a customer that does not exist, and the accepted change also clears clidep.
TEST_F(VendaAlterada, AnotherCustomerIsRefusedWhereAnInvoiceStandsOrNobodyWouldOwe)
{
    banco.executaRoteiro("UPDATE venda SET resp = 1, clidep = 5; INSERT INTO at_pedido (codigo, funario) VALUES (1, 2);"
                         "INSERT INTO receber (codigo, resp, processo, valorab) VALUES (901, 1, 1, 50);"
                         "INSERT INTO fc_nf (codigo, numero, posicao) VALUES (8, 101, 'F');"
                         "INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (8, 1, 'V')");
    EXPECT_THAT(falhaDe([&] { AlteraClienteEVendedor(banco, 1, {.cliente = 2}); }), Contem("Nota Fiscal"));
    AlteraClienteEVendedor(banco, 1, {.vendedor = 3});
    banco.ExecutaSQL("UPDATE fc_nf SET posicao = 'C'");
    EXPECT_THAT(falhaDe([&] { AlteraClienteEVendedor(banco, 1, {.cliente = 999999}); }), Contem("débito em aberto"));
    AlteraClienteEVendedor(banco, 1, {.cliente = 2});
    EXPECT_THAT(tabela("SELECT resp, clidep, funario FROM venda JOIN at_pedido USING (codigo)"), ElementsAre("2|0|3"));
}

TEST_F(VendaAlterada, WhoeverTakesOverADebtIsCheckedAsIfHeHadBought)
{
    banco.executaRoteiro("UPDATE venda SET resp = 1, flagvnd = 'PE', valor = 950; UPDATE cliente SET posicao = 'B' "
                         "WHERE codigo = 2; INSERT INTO at_pedido (codigo, funario) VALUES (1, 2)");
    // Customer 2 is blocked. The first three cases leave him owing, so a supervisor must release
    // the sale; the others ask nobody, and keep or clear the former release.
    const struct {
        // Assignments appended to an UPDATE of at_pedido, after a first UPDATE has put its columns
        // back to their defaults.
        const char* pedido;
        // The posicao of the one instalment, or empty for a sale without any.
        const char* parcela;
        const char* ocorrencia; ///< Empty where nobody is asked.
        int supervisor;         ///< Of the sale, which user 2 had released to the former customer.
    } casos[] = {
        {"posicao = 'A', pagtocc = '1', pagtodn = '0'", "", "Bloqueado", 1},
        {"posicao = 'V', pagtobo = '1', pagtodn = '0'", "", "Bloqueado", 1},
        {"posicao = 'F'", "AB", "Bloqueado", 1},
        {"posicao = 'F'", "QU", "", 2},
        {"posicao = 'A', pagtodn = '1'", "", "", 0},
        {"posicao = 'A', pagtocc = '1', pagtodn = '0', tipo = 'B'", "", "", 0},
    };
    for (const auto& [pedido, parcela, ocorrencia, supervisor] : casos) {
        SCOPED_TRACE(pedido);
        banco.ExecutaSQL("DELETE FROM receber");
        banco.executaRoteiro(
            "UPDATE venda SET resp = 1, codsup = 2; UPDATE at_pedido SET pagtocc = '0', pagtobo = '0', "
            "pagtodn = '0', tipo = 'F'; UPDATE at_pedido SET "
            + QString(pedido));
        if (*parcela)
            banco.insere("receber",
                         {{"codigo", 901}, {"resp", 1}, {"processo", 1}, {"valorab", 950}, {"posicao", parcela}});
        if (*ocorrencia) {
            // Supervisor 0 stands for a refused release: the change must fail and leave the sale
            // with customer 1. The second answer lets it through and is recorded in codsup.
            operador.liberara(ocorrencia, 0);
            EXPECT_THAT(falhaDe([&] { AlteraClienteEVendedor(banco, 1, {.cliente = 2}); }), Contem("por supervisão"));
            EXPECT_THAT(tabela("SELECT resp FROM venda"), ElementsAre("1"));
            operador.liberara(ocorrencia, 1);
        }
        AlteraClienteEVendedor(banco, 1, {.cliente = 2});
        EXPECT_THAT(tabela("SELECT resp, codsup FROM venda"), ElementsAre(QString("2|%1").arg(supervisor)));
    }

    // Without this right the customer can still be changed while nothing is owed, as the last case
    // left it. The open instalment inserted next makes the same kind of change fail.
    SessaoAtual().usuario.direitos.proibe("nOutTrocaVendorVnd");
    AlteraClienteEVendedor(banco, 1, {.cliente = 3});
    banco.insere("receber", {{"codigo", 901}, {"resp", 3}, {"processo", 1}, {"valorab", 950}});
    EXPECT_THAT(falhaDe([&] { AlteraClienteEVendedor(banco, 1, {.cliente = 1}); }), Contem("Área Restrita"));
}

TEST_F(VendaAlterada, BoletosFollowTheirDebtAndThoseAtTheBankAreNamed)
{
    banco.executaRoteiro("UPDATE venda SET resp = 1; "
                         "INSERT INTO receber (codigo, resp, docto, parcela, processo, valor, valorab) "
                         "VALUES (901, 1, 'BO-000001', 1, 1, 50, 50), (902, 1, 'BO-000001', 2, 1, 50, 50)");
    // The order matters: boletos are renewed for each case, but the sale and its instalments carry
    // on from the one before, so cancelling comes last. Naming the same customer touches nothing,
    // and lowering the second instalment from 50 to 30 cancels just its own boleto.
    const std::tuple<std::function<void()>, QStringList, QString> mudancas[] = {
        {[&] { AlteraClienteEVendedor(banco, 1, {.cliente = 1}); }, {"A", "A"}, ""},
        {[&] { AlteraClienteEVendedor(banco, 1, {.cliente = 2}); }, {"C", "C"}, "Nosso número: 71, 72"},
        {[&] {
             AjustaReceberDevolucao(banco, 1, {{Hoje(), 50, 1}, {Hoje(), 30, 1}}, false);
         },
         {"A", "C"},
         "Nosso número: 72"},
        {[&] { CancelaVenda(banco, 1, 1, {}); }, {"C", "C"}, "Nosso número: 71, 72"},
    };
    for (const auto& [muda, posicoes, aviso] : mudancas) {
        banco.executaRoteiro("DELETE FROM recbo; INSERT INTO recbo (codrec, banco, nossonum, remessa) "
                             "VALUES (901, 1, '71', 4), (902, 1, '72', 4)");
        operador.mensagens.clear();
        muda();
        EXPECT_EQ(tabela("SELECT posicao FROM recbo ORDER BY codrec"), posicoes) << aviso.toStdString();
        EXPECT_TRUE(aviso.isEmpty() ? operador.mensagens.isEmpty() : operador.viu(aviso)) << aviso.toStdString();
    }
}

TEST_F(VendaAlterada, TheProposedDeliveryFitsItsColumnsAndAClosedOneIsNotReopened)
{
    banco.executaRoteiro(
        "UPDATE venda SET resp = 1; UPDATE cliente SET endereco = repeat('A', 60), numero = 1234, "
        "complem = repeat('D', 60), bairro = repeat('B', 60), refcia = repeat('C', 100), fone1 = repeat('1', 20) "
        "WHERE codigo = 1");
    EntregaDaVenda entrega = CarregaEntregaDaVenda(banco, 1);
    // The street is cut to 32 characters so that the number survives whole: 32 and the 8 of " Nº
    // 1234" make 40.
    EXPECT_EQ(entrega.endereco, QString(32, u'A') + " Nº 1234");
    GravaEntregaDaVenda(banco, entrega);
    EXPECT_THAT(tabela("SELECT complemento, tel1 FROM venda_ent"),
                ElementsAre(QString(60, u'D') + '|' + QString(20, u'1')));
    // Saving again updates the same delivery, and an absent deliverer is stored as null, which
    // shows as the empty third field.
    entrega.entregador.reset();
    GravaEntregaDaVenda(banco, entrega);
    const Sql gravada("SELECT entrega, e.resp, resp_ent, posicao FROM venda, venda_ent e");
    EXPECT_THAT(tabela(gravada), ElementsAre("S|1||A"));

    banco.ExecutaSQL("UPDATE venda_ent SET posicao = 'F'");
    EXPECT_THAT(falhaDe([&] { GravaEntregaDaVenda(banco, entrega); }), Contem("já foi fechada"));
    EXPECT_THAT(tabela(gravada), ElementsAre("S|1||F"));
}

TEST_F(VendaAlterada, AnOpenDeliveryToTheFormerCustomerGoesToTheNewOneWhoseAddressIsToBeChecked)
{
    // An open delivery to customer 1 moves to customer 2 with a warning to check the address. One
    // addressed to customer 4, or already closed, stays as it is and says nothing.
    const struct {
        int destinatario;
        const char* posicao;
        int depois;
    } casos[] = {{1, "A", 2}, {4, "A", 4}, {1, "F", 1}};
    for (const auto& caso : casos) {
        // The sale goes back to customer 1 on each round, since otherwise the later cases would
        // change nothing.
        banco.ExecutaSQL("UPDATE venda SET resp = 1, entrega = 'S'");
        banco.ExecutaSQL("DELETE FROM venda_ent");
        banco.insere("venda_ent", {{"nvenda", 1}, {"resp", caso.destinatario}, {"posicao", caso.posicao}});
        operador.mensagens.clear();
        AlteraClienteEVendedor(banco, 1, {.cliente = 2});
        EXPECT_EQ(CarregaEntregaDaVenda(banco, 1).destinatario, caso.depois);
        EXPECT_EQ(operador.mensagens,
                  caso.depois == 2 ? QStringList{"Confira o endereço de entrega (Ctrl+E)."} : QStringList());
    }
}
