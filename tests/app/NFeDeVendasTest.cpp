/*
 * Takes stored sales through the step that turns them into an NF-e. The tests check that an NFC-e
 * is cancelled or voided first, that refusals leave it alone, and that items, taxes, discounts and
 * references come out right. The fixture writes sales straight to the database; a test then calls
 * fatura() or presses Ctrl+N in the sales list. Answers, releases and form callbacks must be
 * queued before the key or call that uses them. Results are read back from the invoice tables,
 * from the messages and from the fake SEFAZ.
 */
#include "core/Configuracao.h"
#include "core/Telas.h"
#include "core/fiscal/TextosNFe.h"
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "finance/support/Titulos.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfce/support/VendaDeTeste.h"
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "nfe/support/TesteComNotas.h"
#include "platform/Relogio.h"
#include "sales/Devolucao.h"
#include "sales/TelasDeVendas.h"
#include "sales_list/forms/FormVndConsulta.h"
#include "sales_list/forms/FormVndVenda.h"
#include "sales_list/forms/RegistroDeTelas.h"
#include "stock/Lancamento.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class NFeDeVendas : public TesteComNotas {
protected:
    // Brace lists fill this in order: {2, 2, 20} is product 2, two units at 20 each, so 40 for the
    // line.
    struct Vendido {
        int produto;
        Currency quant, preco;
    };

    NFeDeVendas()
    {
        sefaz.configuraCaixa(banco);
        RegistraTelasDaListaDeVendas();
        // Invoicing asks about a missing transmitter unless this is set, so the tests start with
        // it in place.
        GravaConfig("NfeInstal", "nfe");
    }

    /// As exported, with an NFC-e number that was never sent: its code plus 70.
    void vende(int codigo, int cliente, const QList<Vendido>& vendidos, Currency desconto = 0)
    {
        VendaDeTeste venda{.itens = {}, .troco = 0, .cliente = cliente};
        // Starts below zero by the discount, so that adding the lines leaves the amount paid: 40 +
        // 30 - 7 = 63.
        Currency total = -desconto;
        for (const auto& [produto, quant, preco] : vendidos) {
            ItemDbf& item = venda.itens.emplace_back(VendaDeTeste::cafe(quant, quant * preco));
            item.codigo = produto;
            item.venda = preco;
            total += item.subtotal = quant * preco;
            // The sale takes its goods out of stock under its own code, hence the negative
            // quantity.
            est_LancaEstoque(banco,
                             {.codigo = produto,
                              .movto = "VE",
                              .docto = QString::number(codigo),
                              .quant = -quant,
                              .unitario = preco});
        }
        // The whole discount falls on the last item's NFC-e base, so there must be at least one
        // item. The invoice does not copy this split: for lines of 40 and 30 less 7, the tests
        // expect 4 and 3, in proportion to the lines.
        venda.itens.back().basenfce -= desconto;
        venda.pagamentos = {{"DN", total}};
        venda.grava(banco, codigo);
        // Has to follow grava, whose row it changes. The two offsets show which number an invoice
        // quotes: sale 1 is "Pedido nº 71" while it has an NFC-e number, and "Pedido nº 501" once
        // semNFCe() has cleared it.
        banco.ExecutaSQL(
            "UPDATE venda SET codoff = codigo + 500, nfce_num = codigo + 70, valor = $2, descacres = $3, data = $4 WHERE codigo = $1",
            {codigo, total, -desconto, Agora()});
    }

    void vendeAutorizada(int codigo)
    {
        // Customer 1 pays 2 x 20 + 30 - 7 = 63. The next line sends the NFC-e, which then has to
        // be cancelled and not merely voided.
        vende(codigo, 1, {{2, 2, 20}, {3, 1, 30}}, 7);
        tManutencaoNFCe(banco).AtuStatusNFCe(codigo);
    }

    // Clears every stored sale, so call it after vende(), and again after a later one. Without a
    // number there is no NFC-e to cancel, and the tests prepare no question about one.
    void semNFCe() { banco.ExecutaSQL("UPDATE venda SET nfce_num = NULL, nfce_ser = NULL"); }

    // Queues both halves of a cancellation, the Yes to the question and the release by user 1.
    // Nothing is cancelled until the test starts the invoicing.
    void autorizaCancelamento()
    {
        operador.responde("Deseja cancelar esta NFC-e e gerar uma NF-e?", true);
        operador.liberara("Cancelamento de Venda.", 1);
    }

    /// The next invoice form is finished, and not sent.
    void finalizara()
    {
        operador.responde("Deseja processar a NF-e", false);
        tela::aoAbrir<TFormFisco_NfReg>([](auto&) {
            // F7 saves the invoice, and Escape then closes the form so that whatever opened it can
            // go on.
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
    }

    // Static, so that the lambdas without captures given to falhaDe can call it.
    static void fatura(const QList<int>& vendas) { AbreTela(TelaNFeDeVendas{vendas}); }

    // In order of insertion. Where ICMS is charged, bicms is the line less its discount, as in 40
    // - 4 = 36.
    QStringList itens() { return linhas("SELECT cfop, cst, descto, bicms, aicms FROM fc_nfi ORDER BY id"); }
    // Skips the first 38 characters of obsc, which leaves the reference to the sales and any
    // remark of theirs.
    QStringList notas() { return linhas("SELECT numero, vicms, totnf, substr(obsc, 39) FROM fc_nf ORDER BY codigo"); }

    SefazDeTeste sefaz;
};

TEST_F(NFeDeVendas, TheListCancelsTheNfceAndInvoicesTheSaleOnce)
{
    vendeAutorizada(1);
    banco.ExecutaSQL("UPDATE venda SET obs = 'Levar troco.'");
    TFormVndConsulta lista;
    tela::mostra(lista);
    tela::tecla(Qt::CTRL | Qt::Key_F);
    autorizaCancelamento();
    operador.responde("Deseja processar a NF-e", false);
    tela::aoAbrir<TFormFisco_NfReg>([](TFormFisco_NfReg& form) {
        EXPECT_EQ(tela::texto("edtTotPis") + " " + tela::texto("edtTotCofins"), "0,59 2,74");
        tela::fotografa(form, "NotaDeVenda");
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_N);

    EXPECT_TRUE(sefaz.notas().at(0).cancelada);
    // The discount of 7 is spread by value: 7 x 40 / 70 = 4 and 7 x 30 / 70 = 3. Only the first
    // line is taxed, 36 at 18%, and that makes the note's 6.48.
    EXPECT_THAT(itens(), ElementsAre("5102|000|4|36|18", "5405|060|3|0|0"));
    EXPECT_THAT(notas(), ElementsAre("1|6.48|63|Referente ao Pedido nº 71. Levar troco."));
    // No answer or form callback is queued for this second press, since the sale already has its
    // invoice.
    tela::tecla(Qt::CTRL | Qt::Key_N);
    EXPECT_THAT(
        operador.mensagens,
        ElementsAre(Contem("com êxito"), Contem("Venda: 71\nPara enviá-la ou imprimi-la, use Retaguarda, Fiscal")));
}

TEST_F(NFeDeVendas, AnNfceStandsWhileItsNfeWouldBeRefusedUnlessTheClerkInsists)
{
    vende(1, 5, {{2, 1, 20}});
    tManutencaoNFCe(banco).AtuStatusNFCe(1);
    TFormVndConsulta lista;
    tela::mostra(lista);
    tela::tecla(Qt::CTRL | Qt::Key_F);
    {
        // Until the block ends the operator only presses Enter. That must leave the NFC-e standing
        // and make no invoice.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::tecla(Qt::CTRL | Qt::Key_N);
        EXPECT_THAT(enter.perguntas, ElementsAre("Cancelar a NFC-e assim mesmo?"));
        EXPECT_THAT(enter.mensagens,
                    ElementsAre(AllOf(Contem(" | 2.AZEITE"), Contem("Cadastro de Produtos, Ctrl+J, para a UF BA."))));
    }
    EXPECT_FALSE(sefaz.notas().at(0).cancelada);
    EXPECT_THAT(notas(), IsEmpty());

    // What only the form can put right, such as the PIS of cigarettes.
    banco.executaRoteiro("INSERT INTO esticmsinteruf (codigo, uf, aliqicms) VALUES (2, 'BA', 7);"
                         "UPDATE piscof SET saida = '05'");
    // The missing rate is now there, but PIS code '05' raises a new objection, so the clerk has to
    // insist. The NFC-e is cancelled and stays so, although the form is then abandoned.
    operador.responde("Cancelar a NFC-e assim mesmo?", true);
    autorizaCancelamento();
    operador.responde("deseja abandonar o lançamento", true);
    tela::aoAbrir<TFormFisco_NfReg>([](auto&) { tela::tecla(Qt::Key_Escape); });
    tela::tecla(Qt::CTRL | Qt::Key_N);
    EXPECT_TRUE(sefaz.notas().at(0).cancelada);
    EXPECT_TRUE(operador.viu("CST do PIS não tratado: '05'.\nProduto: 2.AZEITE"));
}

TEST_F(NFeDeVendas, ANoteIsCancelledOnlyByWhoMayCancelItsSale)
{
    vendeAutorizada(1);
    Usuario supervisor = *CarregaUsuario(banco, 1);
    // User 1 gives the release in both attempts below. Without this right, neither Ctrl+N, which
    // cancels as part of invoicing, nor F4, which cancels the NFC-e alone, may go through.
    supervisor.direitos.proibe("nSuperCancelarVenda");
    GravaUsuario(banco, supervisor);
    TFormVndConsulta lista;
    tela::mostra(lista);
    tela::tecla(Qt::CTRL | Qt::Key_F);
    autorizaCancelamento();
    tela::tecla(Qt::CTRL | Qt::Key_N);
    operador.escolhera("", OpcaoEscolhida{3, {}}); // "Cancelamento NFC-e"
    operador.liberara("Cancelamento de Venda.", 1);
    tela::tecla(Qt::Key_F4);
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("não autorizado a cancelar venda"), Contem("não autorizado a cancelar venda")));
    EXPECT_FALSE(sefaz.notas().at(0).cancelada);
}

TEST_F(NFeDeVendas, TheCustomersStatementLeadsToTheSaleAndItsInvoice)
{
    vende(5, 1, {{2, 2, 20}});
    semNFCe();
    LancaTitulo(banco, {.valor = 40, .processo = 5});
    finalizara();
    fatura({5});

    TFormFinancExtrato extrato(TipoFinanc::Receber, 1);
    tela::mostra(extrato);
    QStringList vistos;
    // Each callback is set before its key, because it reads and closes the screen that the key
    // opens. F10 leads to the sale, code 5, and F11 to its invoice, number 1.
    tela::aoAbrir<TFormVndVenda>([&](auto&) {
        vistos << tela::texto("edtCodigo");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F10);
    tela::aoAbrir<TFormFisco_NfReg>([&](auto&) {
        vistos << tela::texto("edtNumero");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F11);
    EXPECT_THAT(vistos, ElementsAre("5", "1"));
}

TEST_F(NFeDeVendas, ASaleOnAccountHasItsDueDatesOnTheInvoiceAndOnePaidByCardHasNone)
{
    const QDate primeiro = Hoje().addDays(30), segundo = Hoje().addDays(60);
    // The two sales are alike, with titles of 15 and 25 that add up to 40; only the prefix of the
    // document differs. The CC titles must give a billing line and one line for each due date, the
    // CT titles none.
    for (const auto& [venda, docto] : {std::pair(1, "CC-000071"), {2, "CT-000072"}}) {
        vende(venda, 1, {{2, 2, 20}});
        LancaTitulo(banco, {.valor = 15, .vencto = primeiro, .docto = docto, .processo = venda});
        LancaTitulo(banco, {.valor = 25, .vencto = segundo, .docto = docto, .parcela = 2, .processo = venda});
    }
    semNFCe();
    TFormVndConsulta lista;
    tela::mostra(lista);
    tela::tecla(Qt::CTRL | Qt::Key_F);
    // Invoices the sale under the grid's cursor and returns the billing lines of the given note,
    // those that begin with Y0. The caller has to know which note comes next: 1, then 2.
    const auto vencimentos = [&](int nota) {
        finalizara();
        tela::tecla(Qt::CTRL | Qt::Key_N);
        return LinhasDaNFe(banco, nota).filter(QRegularExpression("^Y0"));
    };
    EXPECT_THAT(vencimentos(1),
                ElementsAre("Y02|000071|40.00|0.00|40.00|", "Y07|001|" + DataNFe(primeiro) + "|15.00|",
                            "Y07|002|" + DataNFe(segundo) + "|25.00|"));
    tela::controle<GradeBase>("dbGrid").vaiPara(1);
    EXPECT_THAT(vencimentos(2), IsEmpty());
    EXPECT_EQ(notas().size(), 2);
}

TEST_F(NFeDeVendas, SeveralSalesKeepTheirOwnDiscountsAndAVoidingReleasesNoCancellation)
{
    vende(1, 1, {{1, 1, 10}}, 1);
    vendeAutorizada(2);
    // The NFC-e of sale 1 was never sent, so its number 71 is voided on a Yes alone. That of sale
    // 2 was authorised and still needs its own question and release.
    operador.responde("gerar uma NF-e? \nNFC-e nº 71", true);
    autorizaCancelamento();
    finalizara();
    fatura({1, 2});
    EXPECT_THAT(sefaz.numerosInutilizados(), ElementsAre(71));
    // ICMS is 18% of 9 and of 36, so 1.62 + 6.48 = 8.10, and the total is 9 + 63 = 72.
    EXPECT_THAT(notas(), ElementsAre("1|8.1|72|Referente aos Pedidos nº 71 , 72"));

    vendeAutorizada(3);
    vendeAutorizada(4);
    // One question that names both numbers, and one release, cover the two authorised notes.
    operador.responde("gerar uma NF-e? \nNFC-e nº 73, 74", true);
    operador.liberara("Cancelamento de Venda.", 1);
    finalizara();
    fatura({3, 4});
    // Equal products at an equal price are joined in one line: quantity 2 + 2, discount 4 + 4,
    // base 80 - 8 = 72. The untaxed product likewise has 1 + 1 and 3 + 3.
    EXPECT_THAT(linhas("SELECT quant, descto, bicms FROM fc_nfi WHERE codigo = 2 ORDER BY id"),
                ElementsAre("4|8|72", "2|6|0"));
}

TEST_F(NFeDeVendas, NoNfceIsTouchedBeforeEveryCheckAndNoFormOpensWhileOneStands)
{
    vendeAutorizada(1);
    for (const auto& [codigo, cliente] : {std::pair(2, 2), {3, consumidorSemCadastro}, {4, 6}})
        vende(codigo, cliente, {{1, 1, 10}});
    banco.executaRoteiro(
        "UPDATE cliente SET cpfcgc = NULL WHERE codigo = 2; UPDATE venda SET cancelado = localtimestamp WHERE codigo = 4");
    // These refusals come from the sales chosen or their customer. The message quotes the NFC-e
    // number, so sale 2 appears as 2 + 70 = 72.
    EXPECT_THAT(falhaDe([] { fatura({1, 2}); }), Contem("apenas de um cliente.\nA venda nº 72 é de outro."));
    EXPECT_THAT(falhaDe([] { fatura({2}); }), Contem("não tem um CPF ou CNPJ válido."));
    EXPECT_THAT(falhaDe([] { fatura({3}); }), Contem("não tem cliente."));
    EXPECT_EQ(falhaDe([] { fatura({4}); }), "Registro não encontrado.");

    // Each statement spoils the data behind sale 1, and the text beside it is the refusal it must
    // cause. The second spoils several fields, because the message has to list them all. In the
    // fourth the CPF has eleven digits, but its last check digit works out to 6, not 7.
    const std::pair<const char*, const char*> defeitos[] = {
        {"UPDATE cliente SET bairro = ''", "não tem o bairro"},
        {"UPDATE cliente SET cpfcgc = NULL, municipio = 0, endereco = NULL, bairro = NULL",
         "não tem um CPF ou CNPJ válido, nem o endereço, nem o bairro, nem o Estado (UF)."},
        {"UPDATE cliente SET municipio = 0", "O cliente não tem o Estado (UF)"},
        {"UPDATE cliente SET cpfcgc = '123.456.709-17'", "não tem um CPF ou CNPJ válido"},
        {"UPDATE estoque SET piscof = 0", "Tabela de PIS/COFINS não informado"},
    };
    for (const auto& [defeito, recusa] : defeitos) {
        {
            // Holds the defect for this block only, so that the next case starts from good data
            // again.
            Transacao desfeita(banco);
            banco.ExecutaSQL(defeito);
            EXPECT_THROW(fatura({1}), Abortado);
        }
        EXPECT_THAT(operador.mensagens.takeLast(), Contem(recusa));
    }

    {
        GravaConfig("NfeInstal", "");
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        EXPECT_THROW(fatura({1}), Abortado);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("A loja não tem transmissor de NF-e")));
        // Put back because the steps below have to get past this check.
        GravaConfig("NfeInstal", "nfe");
    }
    operador.responde("Deseja cancelar esta NFC-e", false);
    EXPECT_THROW(fatura({1}), Abortado);
    // Now the clerk agrees and the release is given, but the authority refuses. No invoice form
    // may open then, since the sale still has its NFC-e.
    sefaz.rejeita(501);
    autorizaCancelamento();
    EXPECT_THAT(falhaDe([] { fatura({1}); }),
                testing::AllOf(Contem("NFC-e nº 71 não foi cancelada"), Contem("a venda fica só com a NFC-e.")));
    EXPECT_FALSE(sefaz.notas().at(0).cancelada);
    EXPECT_THAT(sefaz.numerosInutilizados(), IsEmpty());

    vende(5, 1, {{1, 1, 10}});
    // Number 75 is the one vende() gave to sale 5, 5 + 70. After this rejection there is nothing
    // of its own to cancel, so only the form is prepared.
    usp_IncEvento_Nfce(banco, {.venda = 5, .registro = "V", .cStat = "539", .serie = 1, .numero = 75});
    finalizara();
    fatura({5});
    // A count of one also shows that none of the attempts above left an invoice behind.
    EXPECT_EQ(notas().size(), 1) << "the number is another note's, and keeps this sale from nothing";
}

TEST_F(NFeDeVendas, AFormLeftWithoutAnInvoiceNamesTheSalesThatHaveNoDocument)
{
    vendeAutorizada(1);
    // Only the first round has an NFC-e to cancel, so the second prepares no question. Both must
    // end in the same warning, because the sale still has no document.
    for (int vez = 0; vez < 2; ++vez) {
        if (vez == 0)
            autorizaCancelamento();
        operador.responde("deseja abandonar o lançamento", true);
        tela::aoAbrir<TFormFisco_NfReg>([](auto&) { tela::tecla(Qt::Key_Escape); });
        fatura({1});
        EXPECT_EQ(operador.mensagens.takeLast(),
                  "Sem documento fiscal: venda nº 71.\nEm Retaguarda, Vendas, Consulta de Vendas, Ctrl+N gera a NF-e.");
    }
    // The abandoned forms stored no note, and the sale can still be invoiced.
    finalizara();
    fatura({1});
    EXPECT_EQ(notas().size(), 1);
}

TEST_F(NFeDeVendas, ANoteThatIsNeverSentHoldsNoInvoiceBackAndACancelledSaleIsNotNamedInOne)
{
    // With series 1 listed here, the unsent numbers of these sales need no voiding, and no
    // question is prepared.
    GravaConfig("SeriesForaNFCe", "1");
    for (const int codigo : {1, 2})
        vende(codigo, 1, {{1, 1, 10}});
    banco.ExecutaSQL("UPDATE venda SET cancelado = localtimestamp WHERE codigo = 2");
    finalizara();
    // Cancelled sale 2 is dropped from the group without an error, whereas a cancelled sale on its
    // own fails. Only sale 1 counts: 10, with 1.80 of ICMS.
    fatura({1, 2});
    EXPECT_THAT(notas(), ElementsAre("1|1.8|10|Referente ao Pedido nº 71."));
    EXPECT_THAT(linhas("SELECT codvnd FROM fc_nfref"), ElementsAre("1"));
}

TEST_F(NFeDeVendas, AServiceIsLeftOutWithItsShareOfTheDiscount)
{
    // Goods of 40 and a service of 60 share the discount of 10. The goods bear 10 x 40 / 100 = 4,
    // which leaves an invoice of 36 with 6.48 of ICMS.
    vende(1, 1, {{1, 4, 10}, {16, 1, 60}}, 10);
    vende(2, 1, {{16, 1, 60}});
    // The unit H is what makes product 16 a service.
    banco.ExecutaSQL("UPDATE estoque SET un = 'H' WHERE codigo = 16");
    semNFCe();
    finalizara();
    fatura({1});
    EXPECT_THAT(notas(), ElementsAre("1|6.48|36|Referente ao Pedido nº 501."));
    EXPECT_THAT(falhaDe([] { fatura({2}); }), Contem("Não há mercadorias a faturar"));
}

TEST_F(NFeDeVendas, GoodsThatCameBackAreInvoicedOnlyWhereACouponHasThem)
{
    for (const int venda : {1, 2}) {
        // The discount of 6 splits into 4 on the 40 and 2 on the 20. Three of the four units of
        // product 1 are then returned.
        vende(venda, 1, {{1, 4, 10}, {2, 1, 20}}, 6);
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
        RegistraItemDevolucao(devolucao, ItemDevolvido{.codProd = 1, .quant = 3});
        FinalizaDevolucao(banco, devolucao, {.credito = TotalItensDevolucao(devolucao)});
    }
    semNFCe();
    banco.executaRoteiro("INSERT INTO fc_ecf (codigo, serial) VALUES (1, 'ECF0001');"
                         "INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 33, 2)");
    for (const int venda : {1, 2}) {
        finalizara();
        fatura({venda});
    }
    // Sale 1 has no coupon and is invoiced for what the customer kept: 1 unit, with a quarter of
    // the discount of 4. Sale 2 must match its coupon, so all 4 units stay, with the whole 4.
    EXPECT_THAT(linhas("SELECT codigo, codprod, quant, descto FROM fc_nfi ORDER BY codigo, codprod"),
                ElementsAre("1|1|1|1", "1|2|1|2", "2|1|4|4", "2|2|1|2"));
}

TEST_F(NFeDeVendas, TheStoreThatSoldIssuesTheInvoice)
{
    abreFilialNaBahia();
    for (const int venda : {1, 2, 3})
        vende(venda, 1, {{1, 1, 10}});
    semNFCe();
    // Sale 1 stays with the first store, so that invoicing it together with sale 2 mixes two
    // stores and is refused.
    banco.executaRoteiro("UPDATE venda SET codfil = 2 WHERE codigo > 1;"
                         "INSERT INTO esticmsinteruf (codigo, uf) VALUES (1, 'SP')");
    EXPECT_THAT(falhaDe([] { fatura({1, 2}); }), Contem("apenas de uma loja"));
    finalizara();
    fatura({2, 3});
    EXPECT_THAT(linhas("SELECT codfil, crt, numero FROM fc_nf"), ElementsAre("2|1|1"));
}

TEST_F(NFeDeVendas, AConsumerInBahiaPaysTheInterstateRateOnlyOnTaxedGoods)
{
    banco.ExecutaSQL("INSERT INTO esticmsinteruf (codigo, uf, aliqicms, aliqfcp) VALUES (2, 'BA', 7, 2)");
    for (const int venda : {1, 2}) {
        vende(venda, 5, {{2, 5, 20}, {4, 1, 12}});
        // Repeated in each round, because the sale just made has an NFC-e number again.
        semNFCe();
        finalizara();
        fatura({venda});
        // Comes after the first invoice, so sale 1 is invoiced under the normal regime and sale 2
        // under the Simples.
        banco.ExecutaSQL("UPDATE filiais SET enquadfisco = 1");
    }
    // Under the normal regime the taxed 100 bears 7% and the exempt 12 nothing. Under the Simples
    // the same goods take codes 102 and 300, with no ICMS.
    EXPECT_THAT(itens(), ElementsAre("6102|000|0|100|7", "6102|040|0|0|0", "6102|102|0|0|0", "6102|300|0|0|0"));
    EXPECT_THAT(notas(), ElementsAre("1|7|112|Referente ao Pedido nº 501.", "2|0|112|Referente ao Pedido nº 502."));
}

TEST_F(NFeDeVendas, ASaleOnAFiscalCouponIsInvoicedWithoutTaxes)
{
    vende(1, 4, {{2, 1, 20}});
    semNFCe();
    banco.executaRoteiro("INSERT INTO fc_ecf (codigo, serial) VALUES (1, 'ECF0001');"
                         "INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 33, 1)");
    finalizara();
    fatura({1});
    // CFOP 5929 is for a sale already registered on a fiscal coupon. The lines therefore charge no
    // ICMS, while the note keeps its value of 20 and quotes the coupon instead of the order.
    EXPECT_THAT(itens(), ElementsAre("5929|090|0|0|0"));
    EXPECT_THAT(notas(), ElementsAre("1|0|20|Referente ao Cupom Fiscal nº 33 da ECF ECF0001."));
}

} // namespace
