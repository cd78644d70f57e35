/*
 * Drives the receiving of supplier invoices against a live PostgreSQL database, from the lines and
 * totals of a purchase to the stock, cost, book and order rows that finishing it leaves. The usual
 * path is to build a purchase with nota and item, change it, save it with GravaRecebimento as
 * archived or finished, perhaps reload it with CarregaRecebimento, and then compare what SQL reads
 * back. Answers to the operator's questions are queued before the call that asks them, and
 * refusals are caught as text by falhaDe. Within a test the database keeps what was saved, so
 * purchases saved one after the other take different invoice numbers unless the repetition is what
 * is tested.
 */
#include "fiscal_files/escrituracao/Carga.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "purchasing/HistoricoDeCustos.h"
#include "purchasing/PrecificacaoDaCompra.h"
#include "purchasing/recebimento/Entrada.h"
#include "purchasing/recebimento/Item.h"
#include "purchasing/recebimento/Leitura.h"
#include "purchasing/recebimento/Pedido.h"
#include "purchasing/recebimento/Rateio.h"
#include "purchasing/support/NotaDeFornecedor.h"
#include "purchasing/support/TesteDeCompras.h"
#include "purchasing/xml/NotaDoFornecedor.h"
#include "stock/Inventario.h"
#include "stock/Lancamento.h"
#include "stock/Precificacao.h"
#include "stock/Precos.h"
#include "support/IdasEVoltas.h"
#include "support/SoTeclaEnter.h"

#include <sys/wait.h>
#include <unistd.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

namespace {

// Adds to the purchasing fixture the reads of cost and inventory that several tests share, and the
// means to run jobs in separate processes.
class Recebimentos : public TesteDeCompras {
protected:
    // Answers one row as "current|previous" cost. The second half shows how often the cost was
    // set: two settings in one purchase would leave the first of them as the previous cost.
    QStringList custo(int produto)
    {
        return linhas({"SELECT custo, custoant FROM estoque WHERE codigo = $1", {produto}});
    }

    // Generates the whole inventory of that date and picks one product from it. The product must
    // be in that inventory, because the result of the search is dereferenced directly.
    tEst_Inventario noInventario(int produto, QDate data)
    {
        const auto inventario = est_GeraInventario(banco, {.data = data});
        return *std::ranges::find(inventario, produto, &tEst_Inventario::codigo);
    }

    /// Runs each job on its own workstation, all held at a product's lock and let go together. Answers how many ended.
    int emParalelo(const std::vector<std::function<void()>>& trabalhos)
    {
        // The lock is held on a connection of its own, because banco is closed before the forks. A
        // job has to wait for a database lock, as it does when it touches product 1 or 2; one that
        // ended without waiting would keep the loop below from reaching its count.
        Banco largada(endereco);
        std::optional<Transacao> trava(std::in_place, largada);
        est_TravaProdutos(largada, {1, 2});
        std::vector<pid_t> filhos;
        // Closed before forking so that parent and children don't share one session's socket. Each
        // process then opens its own connection.
        banco.fecha();
        for (const auto& trabalho : trabalhos) {
            if (filhos.emplace_back(fork()) == 0) {
                banco.reconecta();
                // _exit leaves without destructors or exit handlers, so the child doesn't close
                // the lock's connection, which it inherited, nor go on with the parent's test run.
                // The status is 0 only where Protege answers true.
                _exit(Protege(trabalho) ? 0 : 1);
            }
        }
        banco.reconecta();
        // Polls until at least as many sessions of this database wait for a lock as there are
        // jobs. Letting go earlier could let one job finish before another began, and nothing
        // would be contested.
        while (banco
                   .escalar("SELECT count(*) FROM pg_stat_activity WHERE datname = current_database() "
                            "AND wait_event_type = 'Lock'")
                   .inteiro()
               < std::ssize(trabalhos))
            usleep(10'000);
        // Destroying the transaction ends it, and with it the product locks, so the waiting jobs
        // go on together.
        trava.reset();
        return int(std::ranges::count_if(filhos, [](pid_t filho) {
            // The status starts at -1, so a child that waitpid could not report isn't counted as
            // ended well.
            int estado = -1;
            waitpid(filho, &estado, 0);
            return estado == 0;
        }));
    }
};

TEST_F(Recebimentos, GoodsForTheDepositThatNameNoLocationAreAskedForOne)
{
    liga({"EST_ESTOQUEDEPOSITO", "EST_QUANTLOC"});
    banco.ExecutaSQL("INSERT INTO estloc (codigo, codfil, nome) VALUES (3, 1, 'CAMARA')");
    Recebimento compra = nota({item(1, 5, 10), item(2, 5, 10)});
    compra.estoque = "D";
    compra.itens[1].local = "00.INTERNO";
    // The round trip shows that a line without a location comes back without one, rather than with
    // a default, so it can still be asked for.
    compra = CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
    const auto locais = [&] { return compra.itens[0].local + "|" + compra.itens[1].local; };
    EXPECT_EQ(locais(), "|00.INTERNO");

    operador.escolhera("Ponto de Estoque Destino", std::nullopt);
    EXPECT_THAT(falhaDe([&] { InformaPontosDeEstoque(banco, compra); }), Contem("não selecionado"));
    operador.escolhera("Ponto de Estoque Destino", OpcaoEscolhida{1, {}});
    InformaPontosDeEstoque(banco, compra);
    EXPECT_EQ(locais(), "03.CAMARA|00.INTERNO");
}

TEST_F(Recebimentos, SharesAddUpToTheCent)
{
    // Parts must add up to the value exactly. In the first row 3 × 3.33 leaves a cent, which goes
    // to the last of equal weights. In the third the exact shares are 0.6667 and 0.3333, so the
    // spare cent goes to the first. A weight of zero gets nothing.
    const struct {
        Currency valor;
        QList<Currency> pesos, partes;
    } casos[] = {
        {10, {100, 100, 100}, {3.33_rs, 3.33_rs, 3.34_rs}},
        {0.02_rs, {1, 1, 1, 0}, {0, 0.01_rs, 0.01_rs, 0}},
        {1, {2, 1}, {0.67_rs, 0.33_rs}},
        {1, {1'000'000, 0.01_rs}, {1, 0}},
    };
    for (const auto& caso : casos)
        EXPECT_EQ(RateiaEmCentavos(caso.valor, caso.pesos), caso.partes);
    // Weights that add up to zero give no proportion to divide by, so the call refuses them
    // instead of answering zeros.
    EXPECT_THAT(falhaDe([] { RateiaEmCentavos(1, {0, 0}); }), Contem("somam zero"));

    // Three lines of 100 share a discount of 10 as 3.33, 3.33 and 3.34, and the declared total
    // follows to 300 - 10 = 290. A discount of 300, all that the lines are worth, is then refused.
    Recebimento compra = nota({item(1, 1, 100), item(2, 1, 100), item(4, 1, 100)});
    compra.declarado.desconto = 10;
    operador.responde("rateará o desconto", true);
    RateiaDesconto(compra);
    EXPECT_EQ(compra.itens[2].desconto, 3.34_rs);
    EXPECT_EQ(compra.somas().desconto, 10);
    EXPECT_EQ(compra.declarado.total, 290);
    compra.declarado.desconto = 300;
    operador.responde("rateará o desconto", true);
    EXPECT_THAT(falhaDe([&] { RateiaDesconto(compra); }), Contem("superior ao total de itens"));
}

TEST_F(Recebimentos, ATotalTypedFromThePaperStaysAndShowsTheLineThatWasTypedWrongly)
{
    int numero = 0;
    // The member pointer chooses which total is mistyped, so that both run through the same steps
    // with the message that belongs to them.
    for (const auto& [campo, falha] : {std::pair(&TotaisDaCompra::itens, "Valor total de itens não confere."),
                                       {&TotaisDaCompra::total, "Valor total da nota não confere."}}) {
        Recebimento compra = nota({item(1, 5, 10)}, ++numero);
        compra.declarado.*campo = 500;
        // Freight enters the ICMS base: 5 × 10 + 10 = 60, and 12% of 60 is 7.20. With these two
        // right, the refusal can only come from the mistyped 500.
        compra.declarado.frete = 10, compra.declarado.baseIcms = 60, compra.declarado.valorIcms = 7.2_rs;
        // The second pass repeats the checks on the reloaded purchase, since a typed total must
        // survive both the sharing of freight and an archive with its resumption.
        for (int vez = 0; vez < 2; ++vez) {
            operador.responde("rateará o frete", true);
            RateiaFrete(compra);
            EXPECT_EQ(compra.declarado.*campo, 500);
            EXPECT_THAT(falhaDe([&] { finaliza(compra); }), Contem(falha));
            compra = CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
            compra.retomaTotais();
            compra.acompanhaItens();
        }
    }
}

TEST_F(Recebimentos, TotalsThatNobodyTypedFollowTheLinesOfAnInvoiceTypedInSeveralSittings)
{
    // Worth 50 of goods, 2 of IPI and 1 of FCP-ST, so 53 in the invoice's total. The three lines
    // give 150, 6 and 159.
    const auto linha = [](int produto) {
        ItemDeCompra nova = item(produto, 5, 10);
        nova.vIpi = 2;
        nova.fcpSt = 1;
        return nova;
    };
    int numero = 0;
    // The total of the last is what the screen fills in beside a typed freight.
    for (const TotaisDaCompra& digitados : {TotaisDaCompra(), {.itens = 150}, {.frete = 10, .total = 10}}) {
        Recebimento compra = nota({linha(1)}, ++numero);
        compra.declarado = digitados;
        // Emptied so that the totals put in by nota don't count as proposed. What the purchase
        // starts from is then only what the case typed.
        compra.proposto = {};
        for (const int produto : {2, 3}) {
            compra = CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
            // Resumed while the lines are still the ones that were saved; the new line comes
            // after, and acompanhaItens then brings the totals up to it.
            compra.retomaTotais();
            compra.itens.push_back(linha(produto));
            compra.acompanhaItens();
        }
        EXPECT_EQ(compra.declarado.itens, 150);
        EXPECT_EQ(compra.declarado.ipi, 6);
        // 3 × 53 = 159, or 169 with the freight of 10. In the last case the typed total of 10 is
        // only that freight, so it has to grow with the lines instead of being kept.
        EXPECT_EQ(compra.declarado.total, 159 + digitados.frete);
    }
}

TEST_F(Recebimentos, AFullIcmsBaseFollowsWhatIsSharedAndAnyOtherStays)
{
    Recebimento compra = nota({item(1, 1, 100), item(2, 1, 100), item(4, 1, 100)});
    // The three lines differ in one thing: the first has a full base of 100, the second a reduced
    // one, and the third an ICMS amount given by its invoice.
    compra.itens[1].baseIcms = 66.67_rs;
    compra.itens[2].daNota.vIcms = 12;
    compra.declarado.frete = 30;
    compra.declarado.desconto = 60;
    operador.responde("rateará o frete", true);
    RateiaFrete(compra);
    operador.responde("rateará o desconto", true);
    RateiaDesconto(compra);
    QList<Currency> bases;
    std::ranges::transform(compra.itens, std::back_inserter(bases), &ItemDeCompra::baseIcms);
    // Each line gets 10 of freight and 20 of discount, so the full base goes to 100 + 10 - 20 =
    // 90. The reduced base and the one with the invoice's own ICMS stay as they were.
    EXPECT_THAT(bases, ElementsAre(90, 66.67_rs, 100));
}

TEST_F(Recebimentos, AWeighedLineIsWorthTheCentsThatItsInvoiceSays)
{
    // 66.853 × 54.0874 is 3615.9049..., which is cut to 3615.90 both in the purchase and in the
    // book.
    finaliza(nota({item(6, 66.853_rs, 54.0874_rs)}));
    EXPECT_THAT(linhas("SELECT valor, vcontabil FROM compra c JOIN fc_rege ON codvinculado = c.codigo"),
                ElementsAre("3615.9|3615.9"));
}

TEST_F(Recebimentos, ADiscountSharedOverLargeLinesStillFinishes)
{
    // Of the 300, the first line takes 100 and the second 200. As a percentage, 100 of 30,000 is
    // 0.3333..., and four decimals of it give back only 99.99, so on lines this large a percentage
    // alone would miss the cent.
    Recebimento compra = nota({item(1, 1, 30'000), item(2, 1, 60'000)});
    compra.declarado.desconto = 300;
    // 90,000 - 300 = 89,700, and 12% of that is 10,764. The header is exact, so a cent lost on a
    // line would show as a difference when finishing.
    compra.declarado.baseIcms = 89'700;
    compra.declarado.valorIcms = 10'764;
    operador.responde("rateará o desconto", true);
    RateiaDesconto(compra);
    finaliza(CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar)));
    EXPECT_THAT(entradas(), ElementsAre("1|1|29900", "2|1|59800"));
    EXPECT_THAT(linhas("SELECT vcontabil FROM fc_rege"), ElementsAre("89700"));
}

TEST_F(Recebimentos, ALineIsCutToCentsAndItsSubtotalGivesItsPrice)
{
    // 3 × 3.3333 is 9.9999, and the subtotal is cut to 9.99, not rounded to 10.
    EXPECT_EQ(item(1, 3, 3.3333_rs).subtotal(), 9.99_rs);
    // The price is taken upwards: 3 × 3.3334 = 10.0002 is cut to the 10.00 typed, whereas 3.3333
    // would give 9.99.
    EXPECT_EQ(ComSubtotal(item(1, 3, 1), 10).unitario, 3.3334_rs);
    const ItemDeCompra comDesconto = ComDesconto(item(1, 4, 25), 10);
    EXPECT_EQ(comDesconto.daNota, ValoresDaNota());
    EXPECT_EQ(comDesconto.subtotal(), 90);
    // The line's discount is a percentage, so it grows with the price: 10 off 100 is 10%, and 4 ×
    // 50 less 10% is 180.
    EXPECT_EQ(ComSubtotal(comDesconto, 180).unitario, 50);
    // 75 × 6 = 450 less 18.53. That discount is 4.11777...% of the line, so the cents must survive
    // a percentage that doesn't come out even.
    EXPECT_EQ(ComDesconto(item(1, 75, 6), 18.53_rs).subtotal(), 431.47_rs);
    // No price of four decimals gives 1990 for 1200 units: 1.6583 makes 1989.96 and 1.6584 makes
    // 1990.08. The typed subtotal itself has to reach the book, through archiving and reloading,
    // with a discount on the line and without.
    for (int numero = 0; const ItemDeCompra& milheiro : {item(1, 1200, 1), ComDesconto(item(1, 1200, 1), 100)}) {
        ItemDeCompra digitado = ComSubtotal(milheiro, 1990);
        digitado.baseIcms = 1990;
        // Keeping a typed subtotal to the cent must not make the line pass for an imported one.
        EXPECT_FALSE(digitado.importado());
        finaliza(
            CarregaRecebimento(banco, GravaRecebimento(banco, nota({digitado}, ++numero), ModoDeSalvar::Arquivar)));
    }
    EXPECT_THAT(linhas("SELECT vcontabil, (SELECT custo FROM estoque WHERE codigo = 1) FROM fc_rege"),
                ElementsAre("1990|1.66", "1990|1.66"));

    finaliza(nota({item(2, 2, 0.01_rs)}, 3)); // Its ICMS is nothing.

    // 18% of 100 is 18, and deferring 33.33% of it leaves 12.0006, which counts as 12.00.
    ItemDeCompra diferido = item(1, 1, 100);
    diferido.cst = "051";
    diferido.aliqIcms = 18;
    diferido.percDiferimento = 33.33_rs;
    EXPECT_EQ(ItemRevisado({}, diferido).valorIcms(), 12);
}

TEST_F(Recebimentos, AFactorTypedWithAPointKeepsItsDecimals)
{
    // Without a comma the point is the decimal mark, even before three digits: "1.500" is one and
    // a half, not fifteen hundred.
    for (const char* digitado : {"1.5", "1,5", "1.500"})
        EXPECT_EQ(FatorDigitado(digitado), 1.5_rs);
    // With a comma present, the point only groups thousands.
    EXPECT_EQ(FatorDigitado("1.200,00"), 1200);
    EXPECT_THAT(falhaDe([] { FatorDigitado("doze"); }), Contem("inválido"));
}

TEST_F(Recebimentos, TheFirstLineIsOfferedWhatItsDocumentLacksOrItsSuppliersRegimeSays)
{
    // The codes read "CFOP|CST". A model 55 document gets no CFOP proposed, and a CST only where
    // the regime is 3. Model 99 gets both: 5102 for a supplier in SP and 6102 for one in MG, with
    // 102 for regime 1 and 060 for regime 3.
    const struct {
        QString modelo;
        int crt;
        QString uf, codigos;
    } casos[] = {{"55", 1, "SP", "|"},
                 {"55", 3, "SP", "|060"},
                 {"99", 1, "SP", "5102|102"},
                 {"99", 1, "MG", "6102|102"},
                 {"99", 3, "SP", "5102|060"}};
    for (const auto& [modelo, crt, uf, codigos] : casos) {
        Recebimento compra{.modelo = modelo, .crt = crt};
        compra.fornecedor.uf = uf;
        const ItemDeCompra proposto = ItemProposto(compra, 0);
        EXPECT_EQ(proposto.cfop + "|" + proposto.cst, codigos);
    }
}

TEST_F(Recebimentos, TheCfopOfTheEntryIsNotTheInvoices)
{
    // CFOPs of entry begin with 1 or 2 and those of the supplier's outgoing invoice with 5 or 6,
    // within and outside the state. The message offers a code of the matching kind, so 1556 brings
    // up 5102 and 2407 brings up 6102.
    for (const auto& [cfop, daNota] : {std::pair{"1556", "5102"}, {"2407", "6102"}})
        EXPECT_THAT(falhaDe([&] { ConfereCfopDoFornecedor(cfop, "SP"); }),
                    Contem(QString("O CFOP %1 é o de entrada. Informe aqui o da nota, como %2.").arg(cfop, daNota)));
    EXPECT_NO_THROW(ConfereCfopDoFornecedor("5102", "SP"));
}

TEST_F(Recebimentos, EachFaultOfTheDocumentHasItsMessage)
{
    using R = Recebimento;
    // Each function changes a purchase that would otherwise finish, and its text is a part of the
    // message expected. A change may touch two fields when one alone would meet another check
    // first, as with the total of 118 beside a freight of 18.
    const std::pair<std::function<void(R&)>, QString> casos[] = {
        {[](R& c) { c.fornecedor.cidade.clear(); }, "campo(s):\n - Endereço"},
        {[](R& c) { c.emissao = QDate(1999, 12, 31); }, "maior que 01/01/2000"},
        {[](R& c) { c.dtEntrada = Hoje().addDays(-1); }, "menor que emissão"},
        {[](R& c) { c.dtEntrada = Hoje().addDays(1); }, "maior que data atual"},
        {[](R& c) { c.itens.clear(); }, "Item não lançado."},
        {[](R& c) { c.itens[0].codprod = 0; }, "Produto não informado"},
        {[](R& c) { c.modelo = "01", c.numero = 4711, c.serie = "001"; }, "já cadastrado"},
        {[](R& c) { c.modelo = "01", c.serie = "0"; }, "Série inválida"},
        {[](R& c) { c.chave.clear(); }, "\"Chave NF-e\""},
        {[](R& c) { c.chave.chop(1); }, "composta por 44 dígitos"},
        {[](R& c) { c.chave[1] = u'5'; }, "Estado (UF)"},
        {[](R& c) { c.chave = chaveDe(123, "44555666000181"); }, "CPF/CNPJ nº 33.444.555/0001-81"},
        {[](R& c) { c.serie = "2"; }, "para a Série"},
        {[](R& c) { c.numero = 124; }, "Número da Nota"},
        {[](R& c) { c.chave[43] = c.chave[43] == u'1' ? u'2' : u'1'; }, "Módulo 11"},
        {[](R& c) { c.itens[0].cst = "00"; },
         "Item 1.ITEM:\nCST/CSOSN informado no item é desconhecido: 00\nCorrija em "
         "F4, Editar."},
        {[](R& c) { c.crt = 1; }, "Item 1.ITEM:\nCST/CSOSN informado no item é desconhecido: 000\nCorrija em"},
        {[](R& c) { c.itens[0].unitario = 0; }, "Item 1.ITEM:\nHá registro de item com subtotal não confirmado"},
        {[](R& c) { c.itens[0].quant = 0, c.itens[0].daNota.vProd = 100; }, "subtotal não confirmado"},
        {[](R& c) { c.itens[0].cfop = "610"; }, "CFOP é inválido"},
        {[](R& c) { c.itens[0].cfop = "6403"; }, "inválida para o CFOP"},
        {[](R& c) { c.itens[0].cst = "060"; }, "inválida para o CFOP"},
        {[](R& c) { c.itens[0].baseIcms = 99; }, "não pode ser menor que valor do item"},
        {[](R& c) { c.itens[0].aliqIcms = 0; }, "é \"00\" , a Base"},
        {[](R& c) { c.itens[0].cst = "061", c.itens[0].aliqIcms = 0; },
         "O CST \"61\" não é aceito aqui: troque-o em F4, Editar.\nGás e combustível entram como 060, se"},
        {[](R& c) { c.crt = 1, c.itens[0].cst = "061"; }, "Editar.\nGás e combustível entram como 500, se"},
        {[](R& c) { c.declarado.itens = 1; }, "Valor Itens: 1,00\n    Lançado: 100,00"},
        {[](R& c) { c.declarado.desconto = 1; },
         "\"Ratear: Desconto\".\n    Desconto Nota: 1,00\n    Desconto Itens: 0,00"},
        {[](R& c) { c.declarado.outros = 1; }, "não confere. Reparta-o entre os itens pelo botão \"Ratear: Outros\"."},
        {[](R& c) { c.declarado.seguro = 1; }, "\"Ratear: Seguro\""},
        {[](R& c) { c.declarado.baseIcms = 1; }, "Base Cálculo ICMS: 1,00"},
        {[](R& c) { c.declarado.valorIcms = 1; }, "Valor ICMS: 1,00\n    Lançado: 12,00"},
        {[](R& c) { c.declarado.baseSubst = 1; }, "Base Cálculo ST: 1,00"},
        {[](R& c) { c.declarado.valorSubst = 1; }, "Valor ST: 1,00"},
        {[](R& c) { c.declarado.ipi = 1; }, "Valor IPI: 1,00\n    Lançado: 0"},
        {[](R& c) { c.declarado.total = 1; }, "Total: 1,00\n   Lançado: 100,00"},
        {[](R& c) { c.declarado.frete = 18, c.declarado.total = 118; }, "\"Ratear: Frete\".\n    Frete Nota: 18,00"},
        {[](R& c) { c.itens[0].frete = 18; }, "Frete não confere.\n    Frete Nota: 0,00"},
        {[](R& c) { c.declarado.icmsDeson = 3, c.declarado.total = 97; }, "ICMS Deson. Itens: 0,00"},
        {[this](R& c) {
             // The one case refused by the server: the constraint turns away the book row of 100.
             // With the order linked as well, the queries after the loop show that such a failure
             // leaves stock, cost and order as they were.
             c.pedido = pedidoAberto;
             banco.ExecutaSQL("ALTER TABLE fc_rege ADD CHECK (vcontabil = 0)");
         },
         "fc_rege_vcontabil_check"},
    };
    for (const auto& [estraga, mensagem] : casos) {
        // Built anew for each case, so that one change doesn't reach the next.
        Recebimento compra = nota({item(1, 20, 5)});
        estraga(compra);
        EXPECT_THAT(falhaDe([&] { finaliza(compra); }), Contem(mensagem));
    }
    EXPECT_THAT(entradas(), IsEmpty());
    EXPECT_THAT(custo(1), ElementsAre("6.25|0"));
    EXPECT_EQ(posicaoDoPedido(), "A");
    // Only purchase 500, which was there beforehand, is left: a refused purchase doesn't stay
    // behind as a header without postings.
    EXPECT_THAT(linhas("SELECT codigo FROM compra"), ElementsAre("500"));
}

TEST_F(Recebimentos, TheOwnerTooIsToldOfADiscountThatTheBookWouldMiss)
{
    entraComo(1);
    Recebimento compra = nota({item(1, 20, 5)});
    // Header and total agree with each other, 100 - 10 = 90, but no line carries the discount. It
    // is the lines that the book would be written from.
    compra.declarado.desconto = 10;
    compra.declarado.total = 90;
    EXPECT_THAT(falhaDe([&] { finaliza(compra); }), Contem("Desconto Nota: 10,00"));

    compra.modelo = modeloNFCe;
    EXPECT_NO_THROW(finaliza(compra)) << "no book takes it";
}

TEST_F(Recebimentos, TheCreditOfASupplierInTheSimplesIsAcceptedAlsoWhereTheHeaderLeavesItOut)
{
    const auto linha = [](const QString& csosn, Currency base) {
        ItemDeCompra nova = item(1, 200, 5);
        nova.cst = csosn, nova.baseIcms = base, nova.aliqIcms = base > 0 ? 2.56_rs : 0;
        return nova;
    };
    int numero = 0;
    // The lines give a base of 1000 at 2.56%, so 25.60 of credit. A header of zeros in both fields
    // is accepted as leaving the credit out, and one that repeats both amounts is accepted too.
    // Once a base is given, it and its ICMS must agree with the lines.
    for (const auto& [base, icms, falha] : {std::tuple{0_rs, 0_rs, ""},
                                            {1000_rs, 25.6_rs, ""},
                                            {1000_rs, 0_rs, "Valor de ICMS não confere."},
                                            {100_rs, 0_rs, "Base de Cálculo de ICMS não confere."}}) {
        Recebimento compra = nota({linha("101", 1000), linha("102", 0)}, ++numero);
        compra.crt = crtSimples;
        compra.declarado.baseIcms = base, compra.declarado.valorIcms = icms;
        if (*falha)
            EXPECT_THAT(falhaDe([&] { finaliza(compra); }), Contem(falha));
        else
            finaliza(compra);
    }
    // Two rows, for the two accepted purchases. The one whose header was zero books the 1000 and
    // 25.60 of its lines all the same.
    EXPECT_THAT(linhas("SELECT sum(basecalc), sum(tributado) FROM fc_regei GROUP BY codigo"),
                ElementsAre("1000|25.6", "1000|25.6"));
}

TEST_F(Recebimentos, WhatIsBookedDependsOnTheModel)
{
    // Lists issuers whose key is accepted on another supplier's purchase, written with or without
    // punctuation and separated by semicolons. The last purchase of this test depends on it:
    // without the list, such a key is refused for its CNPJ.
    GravaConfig("CompraEmitentesIsentos", "11111111000111;44.555.666/0001-81");
    int numero = 0;
    for (const char* modelo : {"01", "1B", "04", "06", "22", "55", "65", "99"}) {
        Recebimento compra = nota({item(1, 1, 100)}, ++numero);
        compra.modelo = modelo;
        // temChave looks at the model, so the model is set first and a key is kept only where that
        // model has one.
        compra.chave = compra.temChave() ? compra.chave : "";
        compra.icmsRet = 5;
        compra.itens[0].fcpSt = 2;
        compra.itens[0].icmsDeson = 3;
        fechaTotais(compra);
        finaliza(compra);
    }
    Recebimento avulsa = nota({item(1, 1, 100)});
    avulsa.chave = chaveDe(123, "44555666000181");
    finaliza(avulsa);
    // Booked value is 100 + 2 of FCP-ST - 3 of exempted ICMS = 99; the 5 withheld doesn't count.
    // Models 65 and 99 leave no row. The last row, of 100, is the purchase with the listed
    // issuer's key.
    EXPECT_THAT(linhas("SELECT especie, vcontabil FROM fc_rege ORDER BY codigo"),
                ElementsAre("01|99", "1B|99", "04|99", "06|99", "22|99", "55|99", "55|100"));
}

TEST_F(Recebimentos, StockAndCostFollowTheKindOfEntry)
{
    // The line is 2 boxes of 12 at 60, so 24 units at 5 against a registered cost of 6.25. A custo
    // of "5" thus means that the entry set the cost and "6.25" that it left it alone. custoDaLinha
    // is what the purchase's own line keeps, which may be 5 even where the product's cost didn't
    // move.
    const struct {
        QString deposito, cfop;
        std::function<void(Recebimento&)> ajusta;
        QStringList entradas;
        QString custo, custoDaLinha;
    } casos[] = {
        {"0", "6102", {}, {"24|0"}, "5", "5"},
        {"", "6102", [](auto& c) { c.pagto = PagtoCompra::bonificado; }, {"24|0"}, "6.25", "5"},
        {"",
         "6102",
         [](auto& c) {
             // A box at one cent is 0.01 / 12, kept as 0.0008 on the line. Against 6.25 that is a
             // token price, so the product's cost stays. The totals are closed again because the
             // line changed after nota computed them.
             c.itens[0].unitario = 0.01_rs, c.itens[0].baseIcms = 0.02_rs;
             fechaTotais(c);
         },
         {"24|0"},
         "6.25",
         "0.0008"},
        {"", "6102", [](auto& c) { c.naoAtualizaCusto = true; }, {"24|0"}, "6.25", "5"},
        {"", "6102", [](auto& c) { c.naoAtualizaEstoque = true; }, {}, "6.25", "0"},
        {"", "5152", {}, {"24|0"}, "6.25", "5"},
        {"", "5202", {}, {"24|0"}, "6.25", "5"},
        {"TRUE", "5906", {}, {}, "5", "5"},
        {"TRUE", "5905", {}, {"2|1"}, "5", "5"},
    };
    for (int numero = 0; const auto& caso : casos) {
        // The increment does more than label the trace: it also gives the purchase below its
        // invoice number, so it can't be dropped with the trace.
        SCOPED_TRACE(++numero);
        // Puts back what the case before left, so that a cost of 6.25 can only mean that this
        // entry didn't change it.
        banco.executaRoteiro(
            "DELETE FROM razaloja WHERE movto = 'CO'; UPDATE estoque SET custo = 6.25 WHERE codigo = 1");
        GravaConfig("ControleDepFechado", caso.deposito);
        Recebimento compra = nota({item(1, 2, 60)}, numero);
        compra.itens[0].fator = 12;
        compra.itens[0].cfop = caso.cfop;
        if (caso.ajusta)
            caso.ajusta(compra);
        const int codigo = finaliza(compra);
        EXPECT_EQ(entradas("quant, lote"), caso.entradas);
        EXPECT_THAT(linhas({"SELECT e.custo, i.custo FROM icompra i, estoque e WHERE e.codigo = 1 AND i.codigo = $1",
                            {codigo}}),
                    ElementsAre(caso.custo + "|" + caso.custoDaLinha));
        if (!caso.entradas.isEmpty()) {
            // The inventory must show the product's cost also where the entry didn't give it, as
            // with a gift, rather than the price of that entry.
            EXPECT_EQ(noInventario(1, Hoje()).ct, banco.escalar("SELECT custo FROM estoque WHERE codigo = 1").valor());
        }
    }
    // One record although the factor of 12 came in with case after case: only the first of them
    // changed the product, and nothing resets the factor in between.
    EXPECT_THAT(linhas("SELECT vatu FROM logcad WHERE campo ILIKE 'fatorc'"), ElementsAre("12"));
}

TEST_F(Recebimentos, TwiceTheLinesWaitForTheServerNoMoreOften)
{
    CaboDeRede cabo(endereco);
    int numero = 200;
    const auto idas = [&](int linhas) {
        std::vector<ItemDeCompra> itens;
        for (int i = 0; i < linhas; ++i) {
            // Products repeat after 12, so 20 lines already cover all of them and 40 only add
            // lines. The price depends on numero, so the second purchase changes the costs again
            // instead of finding them already set.
            itens.push_back(item(1 + i % 12, 2, 60 + numero));
            itens.back().fator = 12;
        }
        const Recebimento compra = nota(itens, ++numero);
        // Only the save is counted; building the purchase stays outside.
        return ContaIdasEVoltas(banco, cabo, [&] { GravaRecebimento(banco, compra, ModoDeSalvar::Finalizar); });
    };
    const IdasEVoltas vinte = idas(20);
    EXPECT_EQ(idas(40), vinte);
    // Keeps the comparison above from passing on a count that saw nothing.
    EXPECT_GT(vinte.comTravas, 0);
}

TEST_F(Recebimentos, TheInventoryHasAPurchaseFromItsEntryDate)
{
    const QDate entrada = Hoje().addDays(-3);
    const Currency antes = noInventario(1, entrada).qt;
    Recebimento compra = nota({item(1, 20, 7)});
    // The entry lies three days back, so the stock must change from that day on, not from the day
    // of typing: nothing on the day before, 20 more on the day itself and today.
    compra.emissao = compra.dtEntrada = entrada;
    finaliza(compra);
    EXPECT_EQ(noInventario(1, entrada.addDays(-1)).qt, antes);
    EXPECT_EQ(noInventario(1, entrada).qt, antes + 20);
    EXPECT_EQ(noInventario(1, entrada).ct, 7);
    EXPECT_EQ(noInventario(1, Hoje()).qt, antes + 20);
}

TEST_F(Recebimentos, GoodsCountedBeforeTheirInvoiceWasTypedAreNotAddedAgain)
{
    const QDate entrada = Hoje().addDays(-3);
    // Posts a count that finds 20 more than the stock had. The moment and the tipo decide whether
    // the goods of a purchase may already have been in it.
    const auto conta = [&](int produto, QDateTime data, const QString& tipo) {
        est_LancaEstoque(banco, {.codigo = produto, .movto = "BL", .data = data, .quant = 20, .tipo = tipo});
    };
    const auto saldo = [&] { return banco.escalar("SELECT qtl FROM estqt WHERE codprod = 1").valor(); };
    // Product 1 is counted a minute into the day of entry. Product 2 is counted a minute before
    // that day and again now, but under another tipo, so only product 1 can be in doubt.
    conta(1, entrada.startOfDay().addSecs(60), "L");
    conta(2, entrada.startOfDay().addSecs(-60), "L");
    conta(2, Agora(), "D");

    Recebimento compra = nota({item(1, 20, 7), item(2, 20, 7)});
    compra.emissao = compra.dtEntrada = entrada;
    // The text expected starts its list with product 1. Answering yes says that its goods were
    // already counted.
    operador.responde(":\n   1.CAF", true);
    finaliza(compra);
    // 100 at the start plus the 20 that the count found. The purchase is on record and gives the
    // cost of 7, but its 20 units aren't added again. Product 2, with no such count, reaches 100 +
    // 20 + 20 = 140.
    EXPECT_EQ(saldo(), 120);
    EXPECT_EQ(noInventario(1, entrada).qt, 120);
    EXPECT_EQ(noInventario(1, Hoje()).ct, 7);
    EXPECT_EQ(noInventario(2, entrada).qt, 140) << "counted before it came, or elsewhere";

    compra = nota({item(1, 20, 7)}, 124);
    conta(1, Agora(), "L");
    // Answered no, the purchase adds its goods: 120, plus 20 of the new count, plus 20 of this
    // entry make 160.
    operador.responde("já estavam nessas contagens?", false);
    finaliza(compra);
    EXPECT_EQ(saldo(), 160) << "not what the count had";
    EXPECT_THAT(linhas({"SELECT count(*) FROM razaloja WHERE movto = 'CO' AND ocorrido = $1", {Hoje()}}),
                ElementsAre("1"));

    // Their paper is typed today, with today as its day of entry.
    compra = nota({item(3, 20, 7)}, 125);
    // Issued three days ago but entered today. The count falls between the two dates, so the
    // question has to reach back to the issue and not only to the day of entry.
    compra.emissao = entrada;
    conta(3, entrada.startOfDay().addSecs(60), "L");
    operador.responde("desde a emissão", true);
    finaliza(compra);
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 3"), ElementsAre("120"));
}

TEST_F(Recebimentos, EnterAddsTheGoodsToACountOfTheirOwnDayAndLeavesALaterOne)
{
    // Stands in for an operator who accepts the default of each question and keeps the questions
    // asked. UsaOperador puts it in use, so the results below show what the defaults do.
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    const auto conta20 = [&](int produto) {
        // Stock starts at 100, so a difference of -80 is a count of 20.
        est_LancaEstoque(banco, {.codigo = produto, .movto = "BL", .quant = -80});
    };
    const QString hoje = "contado em " + FormataData(Hoje()) + " às ";
    conta20(1);
    finaliza(nota({item(1, 50, 7)}));
    // For a count on the day of entry the default is that the goods weren't in it: 20 + 50 = 70.
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 1"), ElementsAre("70"));
    EXPECT_THAT(enter.perguntas, ElementsAre(AllOf(Contem("\n   1.CAF"), Contem(hoje), Not(Contem("Se só algumas")))));

    conta20(2);
    conta20(3);
    Recebimento compra = nota({item(2, 50, 7), item(3, 50, 7)}, 124);
    compra.emissao = compra.dtEntrada = Hoje().addDays(-2);
    finaliza(compra);
    // Here the count came two days after the entry, and the default is that the goods were in it,
    // so both stay at 20. Only this question carries the advice about goods that were partly
    // counted.
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod IN (2, 3)"), ElementsAre("20", "20"));
    EXPECT_THAT(enter.perguntas.last(),
                AllOf(Contem(hoje), Contem("Se só algumas estavam, responda Não e conte essas de novo.")));
}

TEST_F(Recebimentos, AReopenedPurchaseNamesItsGoodsThatHaveNoPrice)
{
    // Products 1 and 2 have no sale price, but the type given to product 2 keeps it out of the
    // notice, and product 3 has a price. All three already cost the 7 of the purchase, so the
    // notice can't come from a change of cost.
    banco.executaRoteiro(
        "UPDATE estoque SET venda = 0, custo = 7 WHERE codigo IN (1, 2);"
        "UPDATE estoque SET tipo = '07' WHERE codigo = 2; UPDATE estoque SET custo = 7 WHERE codigo = 3");
    AvisaDosPrecosARever(banco, finaliza(nota({item(1, 5, 7), item(2, 5, 7), item(3, 5, 7)})));
    EXPECT_THAT(operador.mensagens,
                ElementsAre("Estes produtos estão sem preço de venda:\n   1.CAFE TORRADO SERRA AZUL 250G: custo 7,00"
                            "\n\nDefina seus preços em Retaguarda, Produtos, Precificação Avulsa."));
}

TEST_F(Recebimentos, AProductOnSeveralLinesHasItsCostSetOnceAndOnlyAtThisStore)
{
    liga({"CompraCustoPorFilial", "BloqueiaAlteFatProd"});
    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL')");
    // 24 units at 5 and 6 units at 7, with a freight of 30 shared over 30 units, 1 each. The lines
    // therefore cost 6 and 8.
    Recebimento compra = nota({item(1, 2, 60), item(1, 6, 7)});
    compra.itens[0].fator = 12;
    compra.itens[1].cstVenda = "F";
    compra.freteC = 30;
    compra.rateioFrete = RateioFrete::quantidade;
    finaliza(compra);

    // The later line gives the cost, 8. The previous cost is 6.25 and not 6, which shows that the
    // two lines set it once.
    EXPECT_THAT(custo(1), ElementsAre("8|6.25"));
    // The other store gets a row that holds the old cost, so the change at store 1 doesn't reach
    // it.
    EXPECT_THAT(linhas("SELECT codfil, custo, icms_sai FROM estoque_aux WHERE codigo = 1 ORDER BY 1"),
                ElementsAre("1|8|F", "2|6.25|"));
    EXPECT_THAT(linhas("SELECT 1 FROM logcad WHERE campo ILIKE 'fatorc'"), IsEmpty());
    const auto historico = HistoricoDeCustos(banco, {.produto = 1});
    ASSERT_EQ(historico.size(), 1u);
    EXPECT_EQ(historico[0].quant, 30);
    // The history joins both lines: (2 × 60 + 6 × 7) / 30 = 162 / 30 = 5.40, with the freight of 1
    // beside it in outros.
    EXPECT_EQ(historico[0].preco, 5.40_rs);
    EXPECT_EQ(historico[0].outros, 1);
    EXPECT_THAT(HistoricoDeCustos(banco, {.produto = 1, .porFilial = true, .mes = QDate(2019, 3, 1)}), IsEmpty());
}

TEST_F(Recebimentos, ACancelledSaleIsNeitherAProductsLastNorCounted)
{
    const QDate mes(Hoje().year(), Hoje().month(), 1);
    const QDateTime antes = mes.startOfDay(), depois = antes.addSecs(60);
    // One sale at the first instant of the month, and a cancelled one a minute later that would
    // otherwise be both the last sale and 5 more units sold.
    for (const auto& [venda, data] : {std::pair(1, antes), {2, depois}}) {
        banco.ExecutaSQL("INSERT INTO venda (codigo, codfil, data, cancelado) VALUES ($1, 1, $2, $3)",
                         {venda, data, venda == 2 ? std::optional(depois) : std::nullopt});
        banco.ExecutaSQL("INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant) "
                         "VALUES (1, 1, $2, 'VE', $1, -5)",
                         {QString::number(venda), data});
    }
    const VendasDoProduto vendas = CarregaVendasDoProduto(banco, 1, mes);
    EXPECT_EQ(std::pair(vendas.ultima, vendas.quantNoMes), std::pair(antes, Currency(5)));
    EXPECT_EQ(CarregaVendasDoProduto(banco, 1, {}).ultima, antes);

    // A sale of the day before, exported after all others.
    banco.executaRoteiro("INSERT INTO venda (codigo, codfil) VALUES (3, 1);"
                         "INSERT INTO razaloja (codigo, codfil, data, ocorrido, movto, processo) "
                         "SELECT 1, 1, data + interval '1 hour', data - interval '1 day', 'VE', '3' FROM razaloja "
                         "WHERE movto = 'VE' AND processo = '1'");
    // The new row has the later data but an earlier ocorrido. The last sale goes by when it
    // occurred, so it stays the same.
    EXPECT_EQ(CarregaVendasDoProduto(banco, 1, {}).ultima, antes);
    banco.ExecutaSQL("DELETE FROM razaloja WHERE movto = 'VE' AND processo = '3'");

    // One second moves the sale across the turn of the month: this month then has 0 and the one
    // before has the 5.
    banco.ExecutaSQL("UPDATE razaloja SET ocorrido = data - interval '1 second' WHERE movto = 'VE' AND codigo = 1");
    EXPECT_EQ(CarregaVendasDoProduto(banco, 1, {}).ultima, antes.addSecs(-1));
    EXPECT_EQ(CarregaVendasDoProduto(banco, 1, mes).quantNoMes, 0);
    EXPECT_EQ(CarregaVendasDoProduto(banco, 1, mes.addMonths(-1)).quantNoMes, 5);
}

TEST_F(Recebimentos, LotsAndSizesArePostedOnceInPairs)
{
    liga({"EST_LOTE", "Est_GradeCor"});
    banco.ExecutaSQL("UPDATE estoque SET lote = '1' WHERE codigo = 10");
    Recebimento compra = nota({item(10, 10, 20), item(1, 1, 5)});
    // A reference into the purchase, so the lots and sizes set below are what the next finaliza
    // sees. It holds only while the list of lines isn't resized.
    b_ItensLancSeq& partes = compra.itens[0].partes;
    EXPECT_THAT(falhaDe([&] { finaliza(compra); }),
                Contem("Lote não informado para o item 10.ITEM.\nTecle F4 e, nele, F7."));
    // 6 + 4 covers the 10 units, so the check passes on to the sizes. These are refused first when
    // empty and then when they add up to 5.
    partes.lotes = {{.lote = 1, .quant = 6}, {.lote = 2, .quant = 4}};
    EXPECT_THAT(falhaDe([&] { finaliza(compra); }),
                Contem("Grade/Cor não informado para o item 10.ITEM.\nTecle F4 e, nele, F7."));
    partes.gradesCor = {{.grade = 1, .cor = 1, .quant = 5}};
    EXPECT_THAT(falhaDe([&] { finaliza(compra); }), Contem("Grade/Cor (5) não confere"));
    partes.gradesCor << b_GradesCorItem{.grade = 2, .cor = 1, .quant = 5};
    finaliza(compra);
    // Lots of 6 and 4 are laid against sizes of 5 and 5. Size 1 takes 5 from lot 1, and size 2
    // takes the 1 that is left there and 4 from lot 2. The sums by lot and by size both hold, and
    // no unit is posted twice.
    EXPECT_THAT(entradas("codigo, quant, lote, grade"), ElementsAre("10|5|1|1", "10|1|1|2", "10|4|2|2", "1|1|0|0"));

    compra.numero = 124;
    compra.chave = chaveDe(124);
    const int codigo = GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar);
    // With lot 2 gone from its table, the reloaded purchase has only the 6 of lot 1 for 10 units,
    // and is refused instead of being posted short.
    banco.ExecutaSQL("DELETE FROM estlote WHERE codigo = 2");
    EXPECT_THAT(falhaDe([&] { finaliza(CarregaRecebimento(banco, codigo)); }), Contem("Lote (6) não confere"));
}

TEST_F(Recebimentos, ARefusalOfTheServerNamesTheItemAndUndoesAll)
{
    // The constraint turns away the entry of product 2 alone. Product 1 could be posted, so the
    // empty list at the end shows that the two stand or fall together.
    banco.ExecutaSQL("ALTER TABLE razaloja ADD CHECK (movto <> 'CO' OR codigo <> 2)");
    falhaDe([&] { finaliza(nota({item(1, 1, 5), item(2, 1, 5)})); });
    EXPECT_THAT(operador.mensagens,
                ElementsAre("Falha a atualizar o estoque ou custo de 2.ITEM.",
                            AllOf(Contem("Falha no processamento da transação atual.\n"), Contem("razaloja_check"))));
    EXPECT_THAT(entradas(), IsEmpty());
}

TEST_F(Recebimentos, ACarcassYieldsItsPartsOnlyWhenItEntersStock)
{
    liga({"EstRendimentoBovino"});
    banco.ExecutaSQL("INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento) VALUES (6, 7, 100)");
    // The first purchase doesn't enter stock and must leave no yield. The only 'RA' row is from
    // the second: 100% of 10 units.
    Recebimento semEstoque = nota({item(6, 10, 20)}, 1);
    semEstoque.naoAtualizaEstoque = true;
    finaliza(semEstoque);
    ImprimeAbatesDaCompra(banco, finaliza(nota({item(6, 10, 20)}, 2)));
    EXPECT_THAT(linhas("SELECT codigo, quant FROM razaloja WHERE movto = 'RA'"), ElementsAre("7|10"));
    EXPECT_THAT(impressos.texto(), Contem("55-000000002"));
}

TEST_F(Recebimentos, CutsCostWhatTheirCarcassDoesAndAGiftLeavesThemTheirCost)
{
    liga({"EstRendimentoBovino"});
    // The carcass, product 6, yields 70% of product 7 and 30% of product 1, and both take their
    // cost from it. Their costs of 11 and 10 make a second change of cost in one purchase visible.
    banco.executaRoteiro("INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, flagatucusto) "
                         "VALUES (6, 7, 70, '1'), (6, 1, 30, '1');"
                         "UPDATE estoque SET custo = 11, custoant = 10 WHERE codigo IN (1, 7)");
    Recebimento comFrete = nota({item(6, 10, 19), item(6, 10, 19), item(1, 1, 60)}, 1);
    // 42 over 10 + 10 + 1 units is 2 each, so the carcass costs 19 + 2 = 21 and product 7 costs
    // the same.
    comFrete.freteC = 42;
    comFrete.rateioFrete = RateioFrete::quantidade;
    finaliza(comFrete);
    EXPECT_THAT(custo(6) + custo(7), ElementsAre(Contem("21|"), "21|11"));
    // Product 1 is both a cut and a line of its own. Its own price wins, 60 + 2 = 62, and the
    // previous 11 shows that the carcass's 21 wasn't written in between.
    EXPECT_THAT(custo(1), ElementsAre("62|11")) << "bought as it is, too";

    Recebimento brinde = nota({item(6, 10, 1)}, 2);
    brinde.pagto = PagtoCompra::bonificado;
    finaliza(brinde);
    EXPECT_THAT(custo(7), ElementsAre("21|11"));
    // The newest postings, last first: the carcass at the gift's price of 1, and the cuts at the
    // costs that they already had, 21 and 62.
    EXPECT_THAT(
        linhas("SELECT codigo, unitario FROM razaloja WHERE movto IN ('RA', 'PA') ORDER BY chavepri DESC LIMIT 3"),
        ElementsAre("6|1", "7|21", "1|62"));

    Recebimento atrasada = nota({item(6, 10, 18)}, 3);
    // Moves the first purchase nine days back, so that the one dated yesterday comes after it.
    // Only the gift is newer, and a gift doesn't hold on to the cost.
    banco.ExecutaSQL("UPDATE compra SET dtentrada = dtentrada - interval '9 days' WHERE refcia = '55-000000001'");
    atrasada.emissao = atrasada.dtEntrada = Hoje().addDays(-1);
    finaliza(atrasada);
    EXPECT_THAT(custo(7), ElementsAre("18|21")) << "the newer purchase was a gift";
}

TEST_F(Recebimentos, AnImportedLineKeepsItsInvoicesAmounts)
{
    // 1200 × 1.6583 is 1989.96 and 12% of 1990 is 238.80, but the invoice says 1990 and 238.79.
    // The amounts in daNota must win over those worked out again from price and rate.
    ItemDeCompra cafe = item(1, 1200, 1.6583_rs);
    cafe.baseIcms = 1990;
    cafe.daNota = {.vProd = 1990, .vDesc = 0, .vIcms = 238.79_rs, .vSt = 0};
    ItemDeCompra caro = item(3, 1, 30'000);
    // Here too the percentages only come close: 0.3333% of 30,000 is 99.99 against the invoice's
    // 100, and 3.0003% of 40,000 is 1200.12 against 1200.11.
    caro.cfop = "6401", caro.cst = "010", caro.desconto = 0.3333_rs, caro.baseSt = 40'000, caro.aliqSt = 3.0003_rs;
    caro.daNota = {.vProd = 30'000, .vDesc = 100, .vIcms = 3'600, .vSt = 1'200.11_rs};
    ItemDeCompra brinde = item(2, 5, 0);
    brinde.daNota = {.vProd = 0, .vDesc = 0, .vIcms = 0, .vSt = 0};
    // Must pass without a refusal: a line worth nothing is accepted when its invoice says so.
    ConfereImpostosDoItem(brinde, false);

    const int codigo = GravaRecebimento(banco, nota({cafe, caro, brinde}), ModoDeSalvar::Arquivar);
    Recebimento reaberta = CarregaRecebimento(banco, codigo);
    reaberta.declaraSomas();
    // 1990 + 30,000 - 100 + 1200.11. Product 3 enters stock at its share of this, 31,100.11, while
    // the free line leaves product 2 its cost of 12.50.
    EXPECT_EQ(reaberta.declarado.total, 33'090.11_rs);
    finaliza(reaberta);
    EXPECT_THAT(entradas(), ElementsAre("1|1200|1.6583", "3|1|31100.11", "2|5|0"));
    EXPECT_THAT(linhas("SELECT custo FROM estoque WHERE codigo <= 3 ORDER BY codigo"),
                ElementsAre("1.66", "12.5", "31100.11"));
    // The supplier's 6102 is booked as 2102 and 6401 as 2403. The line with ST has no base of its
    // own and goes whole to outros.
    EXPECT_THAT(linhas("SELECT codfisco, basecalc, outros FROM fc_regei ORDER BY 1"),
                ElementsAre("2102|1990|0", "2403|0|31100.11"));

    ItemDeCompra editado = caro;
    editado.fator = 6;
    // The factor has no part in the invoice's amounts, so changing it keeps them all.
    EXPECT_EQ(ItemRevisado(caro, editado).daNota, caro.daNota);
    editado.desconto = 1;
    editado.aliqSt = 4;
    // A new discount and ST rate clear just the amounts that depended on them. The goods and the
    // ICMS stay the invoice's.
    EXPECT_EQ(ItemRevisado(caro, editado).daNota, (ValoresDaNota{.vProd = 30'000, .vIcms = 3'600}));
}

TEST_F(Recebimentos, AnNfceKeepsItsKeyUntilItIsFinished)
{
    Recebimento compra = nota({item(1, 20, 5)});
    compra.modelo = modeloNFCe;
    compra.chave = chaveDe(123, "33444555000181", modeloNFCe);
    const Recebimento arquivada = CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
    EXPECT_EQ(arquivada.chave, compra.chave);
    EXPECT_EQ(CarregaRecebimento(banco, finaliza(arquivada)).chave, "");
}

TEST_F(Recebimentos, TheSuppliersFileIsArchivedWithoutLosingAnother)
{
    const QString destino = pasta + "XmlsCompras/11222333000181/" + QString::number(Hoje().month()) + "/";
    // Three files of one name: the repeated one adds nothing, and the one with other content is
    // kept under its access key, so "nf.xml" still holds the first.
    for (const int numero : {1, 1, 2}) {
        Recebimento compra = nota({}, numero);
        compra.xml = {"nf.xml", QByteArray::number(numero)};
        ArquivaXmlCompra(compra);
    }
    EXPECT_THAT(ListaArquivos(destino, "*"), ElementsAre(destino + chaveDe(2) + ".xml", destino + "nf.xml"));
    EXPECT_EQ(LeArquivo(destino + "nf.xml"), "1");
}

TEST_F(Recebimentos, OnlyAnImportedFileGoesToTheArchiveService)
{
    const SefazDeTeste guarda;
    GravaLinhas(guarda.arquivo("guarda/conta"), {"a@b:s", "t"});
    GravaConfig({{"GuardaNotasCompras", "TRUE"},
                 {"GuardaNotasServidor", guarda.endereco()},
                 {"GuardaNotasToken", "t"},
                 {"NFCeArquivoCA", guarda.arquivo("autoridade.pem")},
                 {"EmailGuardaNotas", "a@b"},
                 {"SenhaGuardaNotas", "s"}});
    // A purchase without an imported file has nothing to send, and the archive's folder stays
    // empty. The sent file is then found there under its key.
    EnviaXmlCompra({});
    EXPECT_THAT(ListaArquivos(guarda.arquivo("guarda"), "*.xml"), IsEmpty());
    EnviaXmlCompra({.xml = {"nf.xml", NotaDeCampinas().xml().toUtf8()}});
    EXPECT_EQ(LeNotaDoFornecedor(guarda.arquivo("guarda/" + NotaDeCampinas().chave() + ".xml")).emitente.nome,
              "ARMAZÉM SÃO JOÃO LTDA");
}

TEST_F(Recebimentos, WhatAnotherPersonChangedInAnArchivedPurchaseIsNotOverwritten)
{
    // Both copies are loaded before either is saved, as by two people who have the same purchase
    // open.
    const Recebimento primeira = CarregaRecebimento(banco, compraArquivada);
    Recebimento segunda = CarregaRecebimento(banco, compraArquivada);
    segunda.itens.push_back(item(1, 1, 5));
    // Saved twice without a reload: the second save must not take the first for somebody else's
    // change, nor store the added line again.
    for (int vezes = 0; vezes < 2; ++vezes)
        GravaRecebimento(banco, segunda, ModoDeSalvar::Arquivar);
    for (const ModoDeSalvar modo : {ModoDeSalvar::Arquivar, ModoDeSalvar::Finalizar}) {
        EXPECT_THAT(falhaDe([&] { GravaRecebimento(banco, primeira, modo); }),
                    Contem("Este documento foi alterado por"));
    }
    EXPECT_THAT(linhas("SELECT codprod FROM icompra ORDER BY seq"), ElementsAre("19", "20", "1"));
}

TEST_F(Recebimentos, FinishingWritesOnlyTheTaxesAndFactorsThatTheBuyerChose)
{
    // The registry has 10 for these products, so a finish that wrote the factors it had merely
    // copied could be told from one that wrote the chosen ones.
    banco.ExecutaSQL("UPDATE estoque SET fatorc = 10 WHERE codigo <= 3");
    Recebimento compra = nota({});
    compra.itens = ItensAReceber(banco, pedidoAberto).itens;
    for (ItemDeCompra& copiado : compra.itens) {
        copiado.cfop = "6102", copiado.cst = "000", copiado.aliqIcms = 12, copiado.baseIcms = copiado.subtotal();
        ItemDeCompra alterado = copiado;
        alterado.fator = 6;
        // Only product 2 goes through ItemRevisado with a new factor, which is how a change by the
        // buyer differs from a value that came with the order.
        if (copiado.codprod == 2)
            copiado = ItemRevisado(copiado, alterado);
    }
    compra.itens.back().cstVenda = "F";
    fechaTotais(compra);
    const Recebimento reaberta = CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
    // The registry changes between archiving and finishing. Product 1 still gets the "F" that the
    // buyer chose, while product 2, with no tax chosen, keeps the newer "I".
    banco.ExecutaSQL("UPDATE estoque SET icms_sai = 'I' WHERE codigo <= 2");
    finaliza(reaberta);
    EXPECT_THAT(linhas("SELECT codigo, fatorc, icms_sai FROM estoque WHERE codigo <= 2 ORDER BY codigo"),
                ElementsAre("1|10|F", "2|6|I"));

    const TributosDeVenda lidos{.produto = 1, .icmsSai = "T", .aliquota = 3, .pisCof = 1};
    TributosDeVenda escolhidos = lidos;
    escolhidos.pisCof = 2;
    // Only the difference between what was read and what was chosen is written. The two agree on
    // "T", so the registry keeps the "F" that it has by now, and only piscof changes.
    GravaTributosDeVenda(banco, lidos, escolhidos);
    EXPECT_THAT(linhas("SELECT icms_sai, piscof FROM estoque WHERE codigo = 1"), ElementsAre("F|2"));
}

TEST_F(Recebimentos, TheBookAndSpedRepeatTheInvoicesIcmsAndItsCfop)
{
    std::vector<ItemDeCompra> itens(3, item(2, 1, 10.04_rs));
    // 12% of 10.04 is 1.2048 and of the sum, 30.12, is 3.61, but the invoice says 1.21 a line. The
    // book must repeat 3 × 1.21 = 3.63.
    for (ItemDeCompra& linha : itens)
        linha.daNota = {.vProd = 10.04_rs, .vDesc = 0, .vIcms = 1.21_rs, .vSt = 0};
    const int codigo = finaliza(nota(itens));
    EXPECT_THAT(linhas("SELECT codfisco, basecalc, tributado FROM fc_regei"), ElementsAre("2102|30.12|3.63"));

    banco.executaRoteiro("UPDATE estoque SET tipo = '07' WHERE codigo = 2; UPDATE cliente SET municipio = "
                         "(SELECT municipio FROM cliente WHERE codigo = 1) WHERE codigo = 7");
    const tEscrit_Registro noSped = Escrit_CarregaCompra(banco, codigo, GerandoSped::Sim);
    // The type of the product and the town of customer 7 were just changed, and the CFOP still
    // comes from the invoice's 6102.
    EXPECT_EQ(noSped.itens[0].cfop, 2102);
    EXPECT_EQ(noSped.vIcms, 3.63_rs);
}

TEST_F(Recebimentos, AnInvoiceTypedFromPaperAndItsFileAreOnePurchase)
{
    for (int numero = 0; const auto& [primeiro, segundo] : {std::pair{"01", "55"}, {"55", "01"}}) {
        Recebimento compra = nota({item(1, 10, 5)}, ++numero);
        compra.modelo = primeiro;
        const int codigo = finaliza(compra);
        Recebimento outra = compra;
        outra.modelo = segundo;
        // The other model and a series written as "001" don't make it a different invoice. The
        // refusal names the entry that exists and its model, whichever of the two was typed first.
        outra.serie = "001";
        EXPECT_THAT(
            falhaDe([&] { finaliza(outra); }),
            Contem(QString("já cadastrado.\nEle está no lançamento nº %1, como %2-").arg(codigo).arg(primeiro)));
        // With 11 units instead of 10 it is a different purchase and is accepted, so each pass
        // posts two entries.
        outra.itens = {item(1, 11, 5)};
        fechaTotais(outra);
        finaliza(outra);
    }
    EXPECT_EQ(entradas().size(), 4);
}

TEST_F(Recebimentos, ALineProposesItsSuppliersOwnFactorUntilTheRegistryIsChanged)
{
    const auto proposto = [&](int fornecedor) { return FatoresPropostos(banco, fornecedor, {{.codprod = 1}}).first(); };
    const auto recebe = [&](int numero, int fornecedor, Currency fator, QDate entrada = Hoje()) {
        // Each call takes a proposal just before setting the factor, so the purchase records both
        // what was offered and what the buyer used.
        Recebimento compra = nota({item(1, 2, 60)}, numero);
        compra.fornecedor = tPessoa(banco, fornecedor);
        compra.modelo = "01";
        compra.emissao = compra.dtEntrada = entrada;
        compra.itens[0].fatorProposto = proposto(fornecedor);
        compra.itens[0].fator = fator;
        return finaliza(compra);
    };
    const auto propostos = [&] { return QList<Currency>{proposto(7), proposto(8)}; };
    recebe(1, 7, 12);
    // Supplier 8 has delivered nothing yet and gets the registry's factor, which the purchase from
    // supplier 7 has set to 12.
    EXPECT_THAT(propostos(), ElementsAre(12, 12));
    recebe(2, 8, 1);
    recebe(3, 8, 6, Hoje().addDays(-20));
    // Supplier 8 now has its own factor, 1. The purchase with 6 was typed later but entered 20
    // days ago, so it doesn't replace it.
    EXPECT_THAT(propostos(), ElementsAre(12, 1));
    // recebe runs first, as an argument, and the update then marks the line it made. Lines with
    // eanemb or emunidades filled in give no proposal, so neither 30 nor 40 shows up.
    banco.ExecutaSQL("UPDATE icompra SET eanemb = '17899900000018', fator = 30 WHERE codigo = $1", {recebe(4, 7, 12)});
    banco.ExecutaSQL("UPDATE icompra SET emunidades = '1' WHERE codigo = $1", {recebe(5, 8, 40)});
    EXPECT_THAT(propostos(), ElementsAre(12, 1));

    banco.ExecutaSQL("UPDATE estoque SET fatorc = 24 WHERE codigo = 1");
    GravaConfig("BloqueiaAlteFatProd", "TRUE");
    EXPECT_THAT(propostos(), ElementsAre(24, 24));
    GravaConfig("BloqueiaAlteFatProd", "");
    // Dated a minute ahead so that it is newer than the purchases just made. A change of the
    // factor in the registry later than a supplier's purchase brings the registry's factor back.
    banco.ExecutaSQL("INSERT INTO logcad (tabela, pk, campo, dtstatus) "
                     "VALUES ('ESTOQUE', 1, 'FATORC', localtimestamp + interval '1 minute')");
    EXPECT_THAT(propostos(), ElementsAre(24, 24));
}

TEST_F(Recebimentos, SavingAnArchivedPurchaseAgainLeavesTheProductsNewerFactor)
{
    Recebimento compra = nota({item(1, 2, 60), item(2, 2, 60)});
    compra.itens[0].fator = 12;
    const char* fatores = "SELECT fatorc FROM estoque WHERE codigo <= 2 ORDER BY codigo";
    const int codigo = GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar);
    EXPECT_THAT(linhas(fatores), ElementsAre("12", "1"));
    banco.ExecutaSQL("UPDATE estoque SET fatorc = 24 WHERE codigo <= 2");
    Recebimento reaberta = CarregaRecebimento(banco, codigo);
    reaberta.itens[1].fator = 6;
    finaliza(reaberta);
    EXPECT_THAT(linhas(fatores), ElementsAre("24", "6"));
}

TEST_F(Recebimentos, AnInvoiceTypedLateLeavesTheCostThatANewerPurchaseGave)
{
    liga({"EstRendimentoBovino"});
    banco.ExecutaSQL("INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, flagatucusto) "
                     "VALUES (6, 7, 100, '1')");
    const QDate antes = Hoje().addDays(-20);
    const auto recebe = [&](int numero, QDate entrada, Currency preco) {
        Recebimento compra = nota({item(1, 10, preco), item(6, 10, preco)}, numero);
        compra.emissao = compra.dtEntrada = entrada;
        return finaliza(compra);
    };
    const auto custos = [&] { return linhas("SELECT custo FROM estoque WHERE codigo IN (1, 6, 7) ORDER BY codigo"); };
    const int nova = recebe(1, Hoje(), 7);
    EXPECT_EQ(noInventario(7, Hoje()).ct, 7);
    const int atrasada = recebe(2, antes, 5);
    EXPECT_THAT(custos(), ElementsAre("7", "7", "7"));
    // The late purchase still keeps its own cost of 5 on its lines, marked with 2 in deucusto,
    // though the products stay at 7.
    EXPECT_THAT(linhas({"SELECT DISTINCT custo, deucusto FROM icompra WHERE codigo = $1", {atrasada}}),
                ElementsAre("5|2"));
    // Past days see the late purchase and today doesn't, so the inventory follows the date of
    // entry and not the order of typing.
    EXPECT_EQ(noInventario(1, antes).ct, 5);
    EXPECT_EQ(noInventario(1, Hoje()).ct, 7);
    tPrecificacao calculo(banco);
    calculo.CalculaPorUltimaCompra(1);
    EXPECT_EQ(calculo.PegaCompra().custo, 7);
    ASSERT_EQ(HistoricoDeCustos(banco, {.produto = 1, .porFilial = true}).size(), 1u);
    EXPECT_EQ(HistoricoDeCustos(banco, {.produto = 1, .porFilial = true})[0].compra, nova);

    // A purchase that gave no cost keeps none, and where stores have their own costs another store's doesn't either.
    banco.ExecutaSQL("UPDATE icompra SET deucusto = '0' WHERE codigo = $1 AND codprod = 1", {nova});
    recebe(3, antes, 4);
    EXPECT_THAT(custos(), ElementsAre("4", "7", "7"));
    liga({"CompraCustoPorFilial"});
    // Moved to another store while costs are kept by store, the newer purchase no longer stands in
    // the way here, and all three products take the 3.
    banco.ExecutaSQL("UPDATE compra SET codfil = 2 WHERE codigo = $1", {nova});
    recebe(4, antes, 3);
    EXPECT_THAT(custos(), ElementsAre("3", "3", "3"));
}

TEST_F(Recebimentos, WhatCameInLastGivesTheCostUnlessItsInvoiceWasForgotten)
{
    struct Compra {
        int emitida, entrou; ///< Days ago.
        Currency preco;
    };
    // Purchases are listed in the order in which they are typed. Day of entry decides first, as in
    // the third case, then the day of issue, as in the second, and then the order of typing. The
    // first case is the exception: issued 25 days ago and entered today, it counts as forgotten
    // and doesn't give the cost.
    const struct {
        const char* nome;
        std::vector<Compra> compras;
        Currency custo;
    } casos[] = {
        {"forgotten, and imported with today as its day of entry", {{3, 3, 10}, {25, 0, 11.5_rs}}, 10},
        {"files imported in one go", {{4, 0, 11}, {1, 0, 12}, {8, 0, 10}}, 12},
        {"some boxes were fetched elsewhere while it was on the road", {{3, 3, 13}, {8, 0, 10}}, 10},
        {"of one day and issue", {{0, 0, 12}, {0, 0, 11}}, 11},
    };
    for (int produto = 0, numero = 0; const auto& [nome, compras, custo] : casos) {
        SCOPED_TRACE(nome);
        // A product to each case, so that purchases of one case don't compete with those of
        // another.
        ++produto;
        for (const auto& [emitida, entrou, preco] : compras) {
            Recebimento compra = nota({item(produto, 10, preco)}, ++numero);
            compra.emissao = Hoje().addDays(-emitida);
            compra.dtEntrada = Hoje().addDays(-entrou);
            finaliza(compra);
        }
        // The registry, the last costs, the history and the inventory must agree on the same
        // purchase.
        EXPECT_EQ(CarregaEstoque(banco, produto).custo, custo);
        EXPECT_EQ(est_UltimosCustos(banco, {produto})[produto].custo, custo);
        EXPECT_EQ(HistoricoDeCustos(banco, {.produto = produto, .porFilial = true}).at(0).custo, custo);
        EXPECT_EQ(noInventario(produto, Hoje()).ct, custo);
    }

    banco.ExecutaSQL("UPDATE icompra SET deucusto = '1'");
    // Puts a cost in the registry and then asks the purchases for theirs, so the two may differ,
    // as for product 3: 13 registered, 10 answered.
    const auto daCompra = [&](int produto, Currency custo) {
        est_AtualizaCusto(banco, produto, custo);
        return est_UltimosCustos(banco, {produto})[produto].custo;
    };
    EXPECT_EQ(daCompra(1, 11.5_rs), 11.5_rs) << "an earlier version took the forgotten invoice's";
    EXPECT_EQ(daCompra(3, 13), 10) << "a typed cost comes from no purchase, though one of long ago had it too";
    banco.ExecutaSQL("UPDATE icompra SET deucusto = '0' WHERE codprod = 2");
    EXPECT_EQ(daCompra(2, 12), 12) << "the newest, where none gave the cost";
}

TEST_F(Recebimentos, GoodsThatLeaveTheCostLeaveTheSuggestedPriceToo)
{
    liga({"CompraDeduzCreditoPrecific"});
    const std::function<void(Recebimento&)> casos[] = {
        [](auto&) {},
        [](auto& c) { c.pagto = PagtoCompra::bonificado; },
        [](auto& c) { c.itens[0].cfop = "5152"; },
        [](auto& c) { c.naoAtualizaCusto = true; },
    };
    // The first purchase, at 10, gives the cost and the suggested price. The ones after it come at
    // 6, so a suggestion still at 14.08 shows that a gift, a 5152 and a purchase told not to
    // change the cost all leave the price alone.
    Currency preco = 10;
    int numero = 0;
    for (const auto& ajusta : casos) {
        Recebimento compra = nota({item(1, 10, preco)}, ++numero);
        ajusta(compra);
        EXPECT_EQ(ProdutosAPrecificar(banco, finaliza(compra)).at(0).sugestao, 14.08_rs) << numero;
        preco = 6;
    }

    liga({"EstRendimentoBovino"});
    banco.ExecutaSQL("INSERT INTO est_rendimento_abate (codigo, codparte, perc_rendimento, flagatucusto) "
                     "VALUES (6, 7, 100, '1')");
    const auto carnes = ProdutosAPrecificar(banco, finaliza(nota({item(6, 10, 20)}, ++numero)));
    ASSERT_EQ(carnes.size(), 2u);
    // The cut's cost comes from the carcass, so the credits deducted from it must come along;
    // otherwise the two suggestions would differ.
    EXPECT_EQ(carnes[0].sugestao, carnes[1].sugestao) << "a cut brought its carcass's credits";
}

TEST_F(Recebimentos, AScrewsCostIsNeverNothing)
{
    finaliza(nota({item(1, 2000, 0.004_rs)}));
    // The cost keeps its decimals below a cent: rounded to cents, 0.004 would be nothing.
    EXPECT_THAT(custo(1), ElementsAre("0.004|6.25"));
    finaliza(nota({item(1, 2000, 0.01_rs)}, 124));
    // A box at one cent left a cost of 6.25 alone in another test. Here the product cost 0.004
    // before, so one cent is a real price and is taken.
    EXPECT_THAT(custo(1), ElementsAre("0.01|0.004")) << "what costs less is no gift at a cent";
}

TEST_F(Recebimentos, TwoWorkstationsPostAnInvoiceOnce)
{
    Recebimento nova = nota({item(1, 10, 5)}), igual = nova;
    // The same invoice under its other model, so the two jobs compete for one document although
    // neither has a saved code.
    igual.modelo = "01";
    EXPECT_EQ(emParalelo({[&] { finaliza(nova); }, [&] { finaliza(igual); }}), 1);

    const Recebimento aberta =
        CarregaRecebimento(banco, GravaRecebimento(banco, nota({item(2, 7, 5)}, 124), ModoDeSalvar::Arquivar));
    // Both processes hold the same archived purchase, read while it was open. The second to get
    // the lock must find it finished and end with an error.
    EXPECT_EQ(emParalelo({[&] { finaliza(aberta); }, [&] { finaliza(aberta); }}), 1);
    falhaDe([&] { GravaRecebimento(banco, aberta, ModoDeSalvar::Arquivar); });
    EXPECT_TRUE(operador.viu("não está mais em aberto"));
    EXPECT_THAT(entradas(), ElementsAre("1|10|5", "2|7|5"));
}

TEST_F(Recebimentos, TwoInvoicesAtOnceCompleteTheOrderWhileATillSells)
{
    // Archives and reloads first, so that the jobs only finish purchases. Both belong to the same
    // order, and whichever ends last must find it complete.
    const auto arquivada = [&](ItemDeCompra linha, int numero) {
        Recebimento compra = nota({linha}, numero);
        compra.pedido = pedidoAberto;
        return CarregaRecebimento(banco, GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
    };
    const Recebimento cafe = arquivada(item(1, 120, 5), 1), azeite = arquivada(item(2, 30, 15), 2);
    const auto vende = [&] {
        for (int venda = 0; venda < 20; ++venda) {
            Transacao transacao(banco);
            // Products are named as 2, 1 here and in the invoice of the last job, while other jobs
            // take them singly. All four must end, so the order in which a caller names products
            // must not lead to a deadlock.
            est_TravaProdutos(banco, {2, 1});
            est_LancaEstoqueEmLote(
                banco, {{.codigo = 2, .movto = "VE", .quant = -1}, {.codigo = 1, .movto = "VE", .quant = -1}});
            transacao.confirma();
        }
    };
    EXPECT_EQ(emParalelo({[&] { finaliza(cafe); }, [&] { finaliza(azeite); }, vende,
                          [&] {
                              finaliza(nota({item(2, 1, 15), item(1, 1, 5)}, 3));
                          }}),
              4);
    EXPECT_EQ(posicaoDoPedido(), "F");
    // From 100 each: 100 + 120 + 1 - 20 = 201 and 100 + 30 + 1 - 20 = 111, so no posting was lost
    // among the four.
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod <= 2 ORDER BY codprod"), ElementsAre("201", "111"));
}

TEST_F(Recebimentos, AnOrderCountsStockUnitsByProduct)
{
    // A second order line for product 1, so that what is received has to be spread over two lines
    // of the same product.
    banco.ExecutaSQL("INSERT INTO ipedido (codigo, codprod, quant, fator, custo) VALUES (500, 1, 10, 1, 5.5)");
    const auto recebe = [&](ItemDeCompra linha, int numero) {
        Recebimento compra = nota({linha}, numero);
        compra.pedido = pedidoAberto;
        return finaliza(compra);
    };
    recebe(item(2, 30, 15), 1);
    recebe(item(1, 120, 5), 2);
    EXPECT_EQ(posicaoDoPedido(), "P");
    // The cancelled purchase would have brought 4 more. It doesn't count as delivered, and the
    // balance stays at the 10 of the new line.
    banco.ExecutaSQL("UPDATE compra SET posicao = 'C' WHERE codigo = $1", {recebe(item(1, 4, 5), 3)});
    const SaldoDoPedido saldo = ItensAReceber(banco, pedidoAberto);
    ASSERT_EQ(saldo.itens.size(), 1u);
    EXPECT_EQ(saldo.itens[0].quant, 10);
    EXPECT_EQ(saldo.itens[0].unitario, 5.5_rs);

    tPedidoCoDao pedido;
    ASSERT_TRUE(pedido.Carrega(banco, pedidoAberto));
    // What was received of product 1 fills its lines in sequence: the first takes all 120, and
    // nothing is left for the second.
    EXPECT_EQ(pedido.cesta.itens[1].quantEntregue, 120);
    EXPECT_EQ(pedido.cesta.itens[2].quantEntregue, 0);
    QStringList restricoes;
    for (const auto& restricao : AnalisaPedido(nota({item(2, 30, 16), item(4, 1, 1)}), pedido))
        restricoes << restricao.restricao.left(30);
    // The invoice costs 16 where the order says 15, brings product 4 that wasn't ordered, and
    // leaves out both order lines of product 1.
    EXPECT_THAT(restricoes,
                ElementsAre("Preço (Ped.15,00 / Rec.16,00).", "Item não consta em Pedido.",
                            "Item consta no pedido mas não ", "Item consta no pedido mas não "));

    ASSERT_TRUE(pedido.Carrega(banco, pedidoAberto, {.comoCopia = true}));
    pedido.cesta.itens[2].excluido = true;
    EXPECT_EQ(pedido.Grava(banco), 501);
    // The copy is saved as a new order without the excluded line: 30 × 15 + 120 × 5 = 1050, over
    // two lines.
    EXPECT_THAT(linhas("SELECT total, count(*), count(grade) FROM pedido JOIN ipedido USING (codigo) "
                       "WHERE codigo = 501 GROUP BY 1"),
                ElementsAre("1050|2|0"));
    EXPECT_FALSE(pedido.Carrega(banco, 999));
}

TEST_F(Recebimentos, MovementsAndPurchasesCompleteAnOrderSizeBySize)
{
    liga({"Est_GradeCor"});
    // The order wants 1 × 6 of size 1 and 4 of size 2. The 4 delivered by movement 802 don't count
    // while it is cancelled, nor does the row of 801, whose movto is 'VE' and not 'MI'.
    banco.executaRoteiro(R"(
        DELETE FROM ipedido;
        INSERT INTO ipedido (codigo, codprod, quant, fator, grade, cor) VALUES (500, 10, 1, 6, 1, 1), (500, 10, 4, 1, 2, 1);
        INSERT INTO movintc (codigo, posicao, npedido) VALUES (801, 'F', 500), (802, 'C', 500);
        INSERT INTO razaloja (codigo, movto, processo, quant, grade, cor)
        VALUES (10, 'MI', '802', 4, 2, 1), (10, 'VE', '801', 4, 2, 1))");
    Recebimento compra = nota({item(10, 10, 20)});
    compra.pedido = pedidoAberto;
    compra.itens[0].partes.gradesCor = {{.grade = 1, .cor = 1, .quant = 10}};
    finaliza(compra);
    const auto posicao = [&] {
        AtualizaPosicaoPedidoCompra(banco, pedidoAberto, EntregasDoPedido::ComprasEMovimentos);
        return posicaoDoPedido();
    };
    // The 10 received in size 1 are 4 more than ordered, but the surplus doesn't make up for size
    // 2, so the order stays partial until movement 802 counts.
    EXPECT_EQ(posicao(), "P");
    banco.ExecutaSQL("UPDATE movintc SET posicao = 'F' WHERE codigo = 802");
    EXPECT_EQ(posicao(), "F");
    tPedidoCoDao pedido;
    pedido.Carrega(banco, pedidoAberto, {.entregas = EntregasDoPedido::ComprasEMovimentos});
    EXPECT_EQ(pedido.cesta.itens[0].quantEntregue, 10);
    EXPECT_EQ(pedido.cesta.itens[1].quantEntregue, 4);
    banco.ExecutaSQL("UPDATE pedido SET posicao = 'C'");
    // Recomputing the position doesn't bring a cancelled order back, even with everything
    // delivered.
    EXPECT_EQ(posicao(), "C");
}

TEST_F(Recebimentos, APriceReachesSimilarProductsOrIsOnlyRequested)
{
    // SIMILAR is a reserved word in PostgreSQL, so the column's name has to be quoted.
    banco.ExecutaSQL(R"(UPDATE estoque SET "similar" = 77 WHERE codigo IN (19, 21))");
    banco.ExecutaSQL("UPDATE icompra SET fator = 0 WHERE codprod = 20");
    auto produtos = ProdutosAPrecificar(banco, compraArquivada);
    // A factor of 0 on a line counts as 1 here, so the quantity isn't multiplied away to nothing.
    EXPECT_EQ(produtos[0].qtEntrada, 20) << "without a factor";
    produtos[1].seuPreco = 70;
    produtos[1].similar = true;
    const Sql precos = "SELECT venda FROM estoque WHERE codigo IN (19, 20, 21) ORDER BY codigo";
    // With the last argument true the prices stay, and two requests are stored instead, for
    // product 19 and its similar 21. With false the 70 is written to both, and product 20 is left
    // alone in either case.
    PrecificaCompra(banco, compraArquivada, produtos, true);
    EXPECT_THAT(linhas(precos), ElementsAre("59.9", "9.8", "27.89"));
    EXPECT_THAT(linhas("SELECT count(*) FROM estarq"), ElementsAre("2"));
    PrecificaCompra(banco, compraArquivada, produtos, false);
    EXPECT_THAT(linhas(precos), ElementsAre("70", "9.8", "70"));

    finaliza(CarregaRecebimento(banco, compraArquivada));
    // Finishing after pricing keeps the mark of who priced the purchase.
    EXPECT_THAT(linhas("SELECT posicao, precificuser > 0 FROM compra"), ElementsAre("F|t"));
}

} // namespace
