/*
 * Closes sales and receipts of debts at the till and checks the rows written, the change, the
 * papers and the cash totals, along with what survives a failure in the middle. Tests open an
 * operation, fill the shared pago by payment kind and finish it through fecha or FinalizaVendaPDV.
 * A sale can end off line and be exported later, while a receipt that loses the server is refused
 * and taken back. For failures, derrubaEm sends the connection through a CaboDeRede that breaks at
 * a chosen statement, and religa mends it.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "finance/Credito.h"
#include "platform/Arquivos.h"
#include "pos/caixa/MovimentosDeCaixa.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/RegistroVenda.h"
#include "pos/pagamento/TotaisFechamento.h"
#include "pos/support/TesteComPagamento.h"
#include "support/CaboDeRede.h"
#include "support/Tela.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

using testing::ElementsAre;
using testing::IsEmpty;

class Fechamento : public TesteComPagamento {
protected:
    int pagaComCredito(Currency valor)
    {
        // Each call creates a fresh credit on the server and adds to pago, so one sale may use
        // several. Assigning pago as a whole afterwards would lose them, so that has to come
        // first.
        const int numero = NovoCreditoCliente(banco, {.cliente = consumidorSemCadastro, .valor = valor});
        pago.CreditosVenda << CreditoVenda{.numero = numero, .valor = valor};
        pago.ValorCR += valor;
        return numero;
    }

    /// Has the cable do that as the next statement beginning so is sent.
    void derrubaEm(CaboDeRede& cabo, const QString& instrucao, CaboDeRede::Estado estado)
    {
        // Statements have to travel through the cable for it to be able to break them, so the
        // connection moves there before the hook is set.
        banco.conecta(cabo.endereco());
        // The hook keeps a reference to the cable, which must therefore outlive its use. Its own
        // flag makes it fire once: later statements with the same beginning pass.
        banco.aoExecutar = [&cabo, instrucao, estado, feito = false](const QString& enviada) mutable {
            if (enviada.startsWith(instrucao) && !std::exchange(feito, true))
                cabo.fica(estado);
        };
    }

    void religa(CaboDeRede& cabo)
    {
        // Taken off before the cable is mended, so that nothing sent afterwards can break it
        // again.
        banco.aoExecutar = nullptr;
        cabo.fica(CaboDeRede::Estado::Ligado);
        DefineStatusConexao(Conexao::OnLine);
    }

    void religaEExporta(CaboDeRede& cabo)
    {
        religa(cabo);
        ExportaMovimento(caixa, true);
    }

    QStringList logs() { return ListaArquivos(PastaSistema() + "log", "log*.txt"); }
};

TEST_F(Fechamento, EachPaymentWritesItsRowsAndItsChange)
{
    struct Caso {
        Currency total;
        PorEspecie<Currency> pago;
        QStringList linhas;
        Currency troco;
    };
    // Change comes out of the cash when there is more cash than change: 50 in cash and 70 in
    // cheque for 80 give back 40 and leave DN 10. Otherwise the cash is kept whole and a negative
    // TR row holds the change. Credit isn't turned into change: it pays what other means but cash
    // leave open, so 45 for a sale of 30 spends 30.
    const Caso casos[] = {
        {80, {.DN = 80}, {"DN 80,00"}, 0},
        {80, {.DN = 100}, {"DN 80,00"}, 20},
        {80, {.CH = 100}, {"CH 100,00", "TR -20,00"}, 20},
        {80, {.DN = 50, .CH = 70}, {"CH 70,00", "DN 10,00"}, 40},
        {80, {.DN = 5, .CH = 90}, {"CH 90,00", "DN 5,00", "TR -15,00"}, 15},
        {30, {.CR = 45}, {"CR 30,00"}, 0},
        {30, {.DN = 10, .CR = 45}, {"CR 30,00", "DN 10,00", "TR -10,00"}, 10},
        {100, {.CR = 80, .CT = 50}, {"CT 50,00", "CR 50,00"}, 0},
        {100, {.DN = 50, .TK = 30, .CR = 40}, {"TK 30,00", "CR 40,00", "DN 30,00"}, 20},
    };
    Currency emDinheiro;
    for (const Caso& caso : casos) {
        const int numero = abreVenda({caso.total});
        // Replaces the payment of the case before, and so has to stand ahead of pagaComCredito,
        // which adds to it.
        pago = {.ValorDN = caso.pago.DN, .ValorTK = caso.pago.TK, .ValorCH = caso.pago.CH, .ValorCT = caso.pago.CT};
        if (caso.pago.CR > 0)
            pagaComCredito(caso.pago.CR);
        fecha();
        EXPECT_EQ(linhasDe(numero), caso.linhas);
        EXPECT_EQ(base.venda.localiza(&VendaDbf::codigo, numero)->troco, caso.troco);
        // May go down: a cheque of 100 for a sale of 80 takes 20 out of the drawer. Over all the
        // cases it comes to 170.
        emDinheiro += caso.pago.DN - caso.troco;
    }
    // What the four credits have left: 45 - 30 twice, 80 - 50, and 40 - 40.
    EXPECT_THAT(linhas("SELECT valorab FROM credito ORDER BY codigo"), ElementsAre("15", "15", "30", "0"));
    EXPECT_EQ(CalculaTotaisFechamento(caixa).especies.DN, emDinheiro);
    EXPECT_EQ(encerradas, std::size(casos));
    EXPECT_EQ(bobina.aberturasDaGaveta(), std::size(casos));
    EXPECT_TRUE(pdv.restauraUltVenda.SemVendaPendente());
}

TEST_F(Fechamento, AShortPaymentClosesNothing)
{
    const int numero = abreVenda({80});
    // One cent short. The sale keeps its number and its NN row, the mark of one not yet paid.
    pago.ValorDN = 79.99_rs;
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("NN 80,00"));
    EXPECT_EQ(venda.numero, numero);
}

TEST_F(Fechamento, TheDiscountIsSpreadOverTheProductsAlone)
{
    struct Caso {
        QList<Currency> produtos;
        Currency servico;
        Currency descAcres;
        QList<Currency> bases;
    };
    // Rounding is carried along the lines, so that the parts add up to the exact amount: 1 over
    // three tens gives 0.33, 0.34 and 0.33. In the third case 50 is half of the 100 sold, so the
    // product falls from 10 to 5 while the service gets no base at all.
    const Caso casos[] = {
        {{20, 30}, 0, -5, {18, 27}},
        {{10, 10, 10}, 0, 1, {10.33_rs, 10.34_rs, 10.33_rs}},
        {{10}, 90, -50, {5, 0}},
        {{0.03_rs, 0.03_rs, 0.03_rs, 0.03_rs, 0.01_rs}, 0, -0.06_rs, {0.02_rs, 0.01_rs, 0.02_rs, 0.01_rs, 0.01_rs}},
        {QList<Currency>(4, 1.99_rs), 0, -0.02_rs, {1.98_rs, 1.99_rs, 1.98_rs, 1.99_rs}},
    };
    for (const Caso& caso : casos) {
        abreVenda(caso.produtos);
        // Written straight to the table, so the subtotal has to be raised by hand below. Its
        // number puts it after the products, where the expected bases have it.
        if (caso.servico > 0)
            base.itens.inclui(
                {.nvenda = venda.numero, .item = 9, .un = "SE", .subtotal = caso.servico, .basenfce = caso.servico});
        venda.subtotal += caso.servico;
        venda.descAcres = caso.descAcres;
        RateiaDescontoItensNFCe(caixa);
        for (qsizetype i = 0; i < caso.bases.size(); ++i)
            EXPECT_EQ(itensDaVenda()[i].basenfce, caso.bases[i]);
        // Empties the sale, so that the next case counts its lines from the first again.
        caixa.limpaVenda();
    }
}

TEST_F(Fechamento, EachLineKeepsWhatTheSalesDocumentSaysOfIt)
{
    const auto gravados = [&] {
        QStringList textos;
        for (const ItemDbf& item : itensDaVenda())
            textos << QStringList{item.codtrib, item.cfop, item.cstsaida, item.aliqpis.texto(2)}.join(u' ');
        return textos;
    };
    abreVenda({100});
    // This line has an origin of 1 and a reduced base, which turn its "T" into 120. The other two
    // cover an "F" line and a service, whose tax code and CFOP stay blank.
    base.itens.alteraOnde(&ItemDbf::nvenda, venda.numero, [](ItemDbf& item) {
        item.cst = "T";
        item.origem = "1";
        item.reducaobasecalculo = 33.33_rs;
        item.cstsaida = "01";
        item.aliqpis = 1.65_rs;
    });
    base.itens.inclui({.nvenda = venda.numero, .item = 2, .un = "UN", .subtotal = 5, .cst = "F", .cstsaida = "04"});
    base.itens.inclui({.nvenda = venda.numero, .item = 3, .un = "SE", .subtotal = 5, .cst = "N", .cstsaida = "08"});
    RateiaDescontoItensNFCe(caixa);
    EXPECT_THAT(gravados(), ElementsAre("120 5102 01 1.65", "060 5405 04 0.00", "  08 0.00"));

    // The session and the till's table both hold the shop's tax regime, so both are changed. The
    // second run has to overwrite what the first one left in the lines.
    SessaoAtual().filial.enquadFisco = 1;
    base.filiais.alteraOnde(&FilialDbf::codigo, CodFilialAtual(), [](FilialDbf& loja) { loja.enquadfisco = 1; });
    RateiaDescontoItensNFCe(caixa);
    EXPECT_THAT(gravados(), ElementsAre("102 5102 49 0.00", "500 5405 49 0.00", "  49 0.00"));
}

TEST_F(Fechamento, ADavsDiscountReplacesTheCustomersAndTheShopsSurcharge)
{
    configura("PdvAcresAuto", "10");
    abreVenda({100});
    venda.cliente.desconto = 3;
    IniciaPagamento(pdv);
    // The shop adds 10 and the customer has 3 off: 100 + 10 - 3 = 107.
    EXPECT_EQ(venda.total, 107);
    venda.descontoDav = 20;
    // Starting the payment again works from the subtotal, not from 107. The document's 20 stands
    // alone, so the total is 80 and not 87.
    IniciaPagamento(pdv);
    EXPECT_EQ(venda.total, 80);
}

TEST_F(Fechamento, AChequesChangeMayBecomeCreditOnlyOnLine)
{
    configura("ECF_TROCOCREDITO", "TRUE");
    int numero = abreVenda({80});
    aPrazo(1);
    RecebeCheques(caixa,
                  {{.banco = 1, .agencia = "12", .conta = "345-6", .numero = 77, .valor = 100, .vencimento = Hoje()}});
    // Prepared before closing, as the question comes up during it. The change of 20 then becomes a
    // TC row and a credit to the customer, where a payout would write TR.
    operador.escolhera("Aplicação do Troco", OpcaoEscolhida{1});
    fecha();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CH 100,00", "TC -20,00"));
    EXPECT_THAT(linhas("SELECT resp, valorab, processo FROM credito"), ElementsAre("1|20|01-000001"));
    EXPECT_THAT(linhas("SELECT docto, valor, conta FROM receber JOIN chrec ON codreceber = codigo"),
                ElementsAre("CH-000077|100|345-6"));
    // No money left the drawer, so the cash total stays at nothing.
    EXPECT_EQ(CalculaTotaisFechamento(caixa).especies.DN, 0);

    // No answer is prepared here: off line the change is paid out as TR without the choice being
    // offered.
    DefineStatusConexao(Conexao::OffLine);
    numero = abreVenda({80});
    pago.ValorCH = 100;
    fecha();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CH 100,00", "TR -20,00"));
}

TEST_F(Fechamento, ASaleOnAccountGetsItsReceivablesAndItsDocuments)
{
    GravaConfig({{"EcfEmitirCarne", "TRUE"},
                 {"EcfEmitirDuplicata", "TRUE"},
                 {"PDVMSGCC", "Reconheco a divida acima."},
                 {"PdvMsgCC_nVias", "2"}});
    abreVenda({150});
    aPrazo(3);
    venda.emitirBoleto = true;
    // Comes before the instalments are proposed, so that they share what the cheque leaves: 150 -
    // 50 = 100, in 33.33, 33.33 and 33.34.
    RecebeCheques(caixa, {{.banco = 1, .numero = 9, .valor = 50, .vencimento = Hoje()}});
    ASSERT_TRUE(RecebeEmCarteira(caixa, ParcelasPropostas(caixa)));
    operador.responde("Confirma emissão do comprovante?", true);
    operador.responde("Carnê", true);
    operador.responde("Duplicata", true);
    FinalizaVendaPDV(pdv);

    // A paper that failed would have left a message, so this has to hold before the papers
    // themselves are read.
    EXPECT_THAT(operador.mensagens, IsEmpty());
    EXPECT_THAT(linhas("SELECT left(docto, 2), valor, processo > 0 FROM receber ORDER BY codigo"),
                ElementsAre("BO|33.33|t", "BO|33.33|t", "BO|33.34|t", "CH|50|t"));
    // Two copies, as PdvMsgCC_nVias asks, each for the 100 on account and not for the whole 150.
    EXPECT_EQ(bobina.texto().count("VALOR DO DEBITO:  R$ 100,00"), 2);
    // Everything after the first copy's amount, and so its list of instalments.
    const QString declaracao = bobina.texto().section("VALOR DO DEBITO:  R$ 100,00", 1);
    EXPECT_THAT(declaracao, Contem("33,34"));
    EXPECT_THAT(declaracao, testing::Not(Contem("CH-"))) << "the rows add up to what he signs for";
    ASSERT_EQ(impressos.registros.size(), 3);
    const QString carne = impressos.registros[0].impresso.texto();
    EXPECT_TRUE(carne.contains("33,34") && !carne.contains("CH-"));
    EXPECT_TRUE(impressos.registros[1].impresso.texto().contains("50,00"));
    EXPECT_THAT(impressos.texto(), Contem("000001 3/3")) << "the cheque isn't a fourth boleto to wait for";
}

TEST_F(Fechamento, APaperThatFailsAfterTheSaleDoesNotHaveItRepeated)
{
    configura("EcfEmitirDuplicata", "TRUE");
    const int numero = abreVenda({90});
    aPrazo(1);
    RecebeEmCarteira(caixa, ParcelasPropostas(caixa));
    // Renamed after the instalments are taken, so that the paper which needs the customer fails
    // while the sale itself is still saved.
    banco.ExecutaSQL("ALTER TABLE cliente RENAME TO clientes");
    operador.responde("Confirma emissão do comprovante?", false);
    operador.responde("Duplicata", true);
    FinalizaVendaPDV(pdv);
    // The message has to say that the sale is recorded, or the cashier might charge the customer
    // twice.
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("A operação está gravada: não a repita.\n")));
    EXPECT_THAT(linhasDe(numero), ElementsAre("CC 90,00"));
}

TEST_F(Fechamento, ASaleOnAccountTakenUpAfterAStopStillGetsItsBoletos)
{
    GravaConfig({{"PdvGerarBoleto", "TRUE"}, {"Ecf_PlanoVeAtivo", "TRUE"}});
    abreVenda({90});
    aPrazo(1);
    ASSERT_TRUE(RecebeEmCarteira(caixa, ParcelasPropostas(caixa)));
    // Saves the closing without what follows it, and clearing the sale then plays the stop.
    // ConcluiFechamentoInterrompido has to find the rest of the work in what was stored, boletos
    // included.
    GravaFechamento(pdv);
    caixa.limpaVenda();
    operador.responde("Confirma emissão do comprovante?", false);
    operador.responde("Deseja emitir o Boleto?", true);
    ConcluiFechamentoInterrompido(pdv);
    EXPECT_THAT(linhas("SELECT left(docto, 2), valor FROM receber"), ElementsAre("BO|90"));
}

TEST_F(Fechamento, OffLineTheBoletosSayThatTheyNeedTheExport)
{
    DefineStatusConexao(Conexao::OffLine);
    configura("EcfEmitirDuplicata", "TRUE");
    abreVenda({90});
    aPrazo(2);
    venda.emitirBoleto = true;
    RecebeEmCarteira(caixa, ParcelasPropostas(caixa));
    operador.responde("Confirma emissão do comprovante?", false);
    operador.responde("Duplicata", true);
    FinalizaVendaPDV(pdv);
    // The customer's name has to come from the till's own table, since the server is out of reach.
    EXPECT_TRUE(impressos.texto().contains(base.cliente.localiza(&ClienteDbf::codigo, 1)->nome));
    EXPECT_TRUE(operador.viu("Os boletos não foram emitidos: o cliente deve as parcelas sem eles"));
    // Doing without the boletos is no failure: the sale still counts as closed.
    EXPECT_EQ(encerradas, 1);
}

TEST_F(Fechamento, ASaleThatFailedOnAccountAndWasPaidInCashLeavesNoDebt)
{
    // A deferred constraint trigger fires at COMMIT, so the save fails at its very last step, with
    // everything else already written in the transaction.
    banco.executaRoteiro(R"(
        INSERT INTO davpre (codigo) VALUES (5), (6);
        CREATE FUNCTION recusa() RETURNS trigger LANGUAGE plpgsql AS $$ BEGIN RAISE 'recusado'; END $$;
        CREATE CONSTRAINT TRIGGER recusa AFTER UPDATE ON davpre INITIALLY DEFERRED FOR EACH ROW EXECUTE FUNCTION recusa())");
    const int numero = abreVenda({100});
    aPrazo(3);
    venda.davPre = {5, 6};
    RecebeEmCarteira(caixa, ParcelasPropostas(caixa));
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    EXPECT_TRUE(operador.viu("Não foi possível finalizar a transação."));
    // The failure puts the till back where it was: the row is NN again, the payment is empty and
    // the sale can still be restored. The cashier may then choose another way to pay.
    EXPECT_THAT(linhasDe(numero), ElementsAre("NN 100,00"));
    EXPECT_EQ(TotalEspeciesPagto(pago), 0);
    EXPECT_FALSE(pdv.restauraUltVenda.SemVendaPendente());

    banco.executaRoteiro("DROP TRIGGER recusa ON davpre");
    pago.ValorDN = 100;
    fecha();
    EXPECT_THAT(linhas("SELECT posicao, ecfcoo FROM davpre"), ElementsAre("F|1", "F|1"));
    ExportaMovimento(caixa, true);
    // The attempt on account must leave no trace in what is exported, nor any debt on the server
    // or at the till.
    EXPECT_THAT(linhas("SELECT especie, valor FROM movpdv"), ElementsAre("DN|100"));
    EXPECT_EQ(central("SELECT count(*) FROM receber"), "0");
    EXPECT_THAT(base.receber.todas(), IsEmpty());
    ASSERT_EQ(logs().size(), 1);
    EXPECT_TRUE(logs()[0].endsWith("_01.txt"));
    // The payment that failed can still be read in the log, with its 100 on account.
    EXPECT_EQ(LeLinhas(logs()[0])[5], "DN=0;TK=0;CR=0;CH=0;CT=0;CC=100");
}

TEST_F(Fechamento, ACreditSpentMeanwhileFailsTheSave)
{
    const int numero = abreVenda({60});
    pagaComCredito(30);
    // The second credit of 50 is added to the payment and then spent elsewhere, which leaves 10.
    // The sale needs 30 + 30 for its 60, so the second falls short.
    QuitaCreditoCliente(banco, pagaComCredito(50), "02-000001", 40);
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    EXPECT_TRUE(operador.viu("já foi utilizado"));
    // The first credit was good for its 30 but stays unspent too, as the save is all or nothing.
    EXPECT_THAT(linhas("SELECT valorab FROM credito ORDER BY codigo"), ElementsAre("30", "10"));
    EXPECT_THAT(linhasDe(numero), ElementsAre("NN 60,00"));
    EXPECT_THAT(base.credito.todas(), IsEmpty());
}

TEST_F(Fechamento, WithTheServerGoneInMidClosingTheSaleEndsOffLineAndCreditIsSpentOnce)
{
    using enum CaboDeRede::Estado;
    struct Caso {
        QString instrucao;
        CaboDeRede::Estado estado;
        bool gravada;
    };
    // Before COMMIT the till knows that nothing was saved, so the closing fails and credit can't
    // be used off line. Once COMMIT is sent it can't tell whether the server has the sale, so it
    // keeps the sale as paid and leaves the rest to the export.
    const Caso casos[] = {
        {"BEGIN", Cortado, false},
        {"SELECT usp_QuitaCredito", PerdeResposta, false},
        {"COMMIT", Cortado, true},
        {"COMMIT", PerdeResposta, true},
    };
    CaboDeRede cabo(endereco);
    for (const Caso& caso : casos) {
        SCOPED_TRACE(caso.instrucao.toStdString());
        const int numero = abreVenda({30});
        const int credito = pagaComCredito(45);
        derrubaEm(cabo, caso.instrucao, caso.estado);
        if (!caso.gravada) {
            EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
            // The failure left the payment empty, so cash alone now pays for the sale.
            pago.ValorDN = 30;
        }
        fecha();
        EXPECT_FALSE(EstaOnLine());
        EXPECT_THAT(linhasDe(numero), ElementsAre(caso.gravada ? "CR 30,00" : "DN 30,00"));
        religaEExporta(cabo);
        // Exporting again must change nothing. The credit stands at 45 - 30 = 15 even where the
        // server had already carried out the COMMIT whose answer was lost.
        ExportaMovimento(caixa, true);
        EXPECT_EQ(banco.escalar("SELECT valorab FROM credito WHERE codigo = $1", {credito}).valor(),
                  caso.gravada ? 15 : 45);
    }
    // One for each case, so none was lost and none was entered twice.
    EXPECT_EQ(central("SELECT count(*) FROM venda WHERE cancelado IS NULL"), "4");
}

TEST_F(Fechamento, APartialReceiptSettlesOnlyWhatWasPaid)
{
    abreRecebimento(100);
    banco.ExecutaSQL("INSERT INTO recbo (codrec, banco, nossonum) SELECT codigo, 1, '7' FROM receber");
    // Refused while nothing has been entered as paid.
    EXPECT_THROW(AceitaRecebimentoParcial(pdv), Abortado);
    pago.ValorDN = 60;
    AceitaRecebimentoParcial(pdv);
    EXPECT_EQ(tela.total, 60);
    FinalizaVendaPDV(pdv);
    // The debt stays open with the 40 that weren't paid.
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber"), ElementsAre("AB|40"));
    const MovpdvDbf linha = *base.movpdv.ultima();
    EXPECT_EQ(linha.movto + linha.especie + linha.motivo, "REDN1.MARIA");
    EXPECT_EQ(QString::number(linha.codop), central("SELECT codigo FROM recop"));
    EXPECT_TRUE(bobina.texto().contains("60,00"));
    EXPECT_THAT(linhas("SELECT posicao FROM recbo"), ElementsAre("C")) << "the bank would charge it again";
    EXPECT_TRUE(operador.viu("Nosso número: 7"));

    CaboDeRede cabo(endereco);
    abreRecebimento(30);
    pago.ValorDN = 30;
    // Breaks the step that withdraws the boleto. The receipt is kept nonetheless, and the cashier
    // is asked to tell the bank.
    derrubaEm(cabo, "UPDATE recbo", CaboDeRede::Estado::Cortado);
    FinalizaVendaPDV(pdv);
    EXPECT_TRUE(operador.viu("Informe ao banco que já foram pagos."));
}

TEST_F(Fechamento, AReceiptWhoseCommitGetsNoAnswerIsTakenBackEitherWay)
{
    CaboDeRede cabo(endereco);
    // In the first round the COMMIT doesn't reach the server, in the second it does and the answer
    // is lost. The till sees the same in both and has to refuse the receipt, which it can't finish
    // off line as it does a sale.
    for (const auto estado : {CaboDeRede::Estado::Cortado, CaboDeRede::Estado::PerdeResposta}) {
        abreRecebimento(100);
        pago.ValorDN = 70;
        pagaComCredito(30);
        derrubaEm(cabo, "COMMIT", estado);
        EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
        EXPECT_THAT(base.movpdv.todas(), IsEmpty());
        caixa.limpaVenda();
        // The export is what undoes on the server a receipt that may have been saved there.
        religaEExporta(cabo);
    }
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber"), ElementsAre("AB|100", "AB|100"));
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM credito"), ElementsAre("AB|30", "AB|30"));
    // One row for two attempts: just the second got as far as being saved, and it was then
    // cancelled.
    EXPECT_THAT(linhas("SELECT posicao FROM recop"), ElementsAre("C"));
    EXPECT_EQ(central("SELECT count(*) FROM movpdv"), "0");
}

TEST_F(Fechamento, WhoeverFollowsTheMessageSavesAReceiptOnceTheServerIsBack)
{
    // Clears the debts already there, so that the check at the end sees this one alone.
    banco.ExecutaSQL("DELETE FROM receber");
    CaboDeRede cabo(endereco);
    abreRecebimento(51.11_rs);
    derrubaEm(cabo, "BEGIN", CaboDeRede::Estado::Cortado);
    // The first attempt fails at the cut. The second fails with the cable already mended, because
    // the till is still off line: going back on line is a step for the cashier, and both times the
    // message has to say so.
    for (int vez = 0; vez < 2; ++vez) {
        operador.mensagens.clear();
        // Entered afresh each time, as a failed attempt leaves the payment empty.
        pago.ValorDN = 51.11_rs;
        EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
        EXPECT_TRUE(operador.viu(comoVoltarOnLine + "\nDepois, tecle F7. Até lá, não desligue o computador"));
        cabo.fica(CaboDeRede::Estado::Ligado);
    }
    operador.responde("Confirma modo de operação On-Line ?", true);
    AlternaModoOffLine(caixa);
    pago.ValorDN = 51.11_rs;
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber"), ElementsAre("PG|0"));
    EXPECT_EQ(base.movpdv.todas().size(), 1u);
}

TEST_F(Fechamento, WhatAReceiptLeftInDoubtIsListedAgainAsSoonAsTheServerIsBack)
{
    banco.ExecutaSQL("DELETE FROM receber");
    CaboDeRede cabo(endereco);
    abreRecebimento(100);
    pago.ValorDN = 100;
    derrubaEm(cabo, "COMMIT", CaboDeRede::Estado::PerdeResposta);
    EXPECT_THROW(FinalizaVendaPDV(pdv), Abortado);
    caixa.limpaVenda();
    // The plain religa, without an export: listing the debts must by itself take back the receipt
    // in doubt, or the debt would be missing as paid.
    religa(cabo);
    tela::aoAbrir<TFormRecebimento>([](auto&) {
        tela::digita("1\n");
        EXPECT_EQ(tela::linhas("gridTitulos").size(), 1);
        tela::tecla(Qt::Key_Escape);
    });
    RecebeTitulos(pdv);
}

TEST_F(Fechamento, TheLastSaleIsCancelledAndLeavesTheCashTotals)
{
    GravaConfig({{"ECF_DADOSFECHTO", "TRUE"}, {"Ecf_DadosFechtoIndic", "TRUE"}, {"Ecf_SupOpVnd", "TRUE"}});
    configura("Ecf_SolicitarMotivoCancelamento", "TRUE");
    abreVenda({10, 15});
    pago.ValorDN = 25;
    fecha();
    const int numero = abreVenda({80});
    pago = {.ValorDN = 30, .ValorTK = 50};
    fecha();

    // A drawer opening after the sale must not get in the way of finding the last sale.
    AbreGaveta(caixa, "Trocar nota");
    // Without a reason the cancellation is given up before anything is written, so the same sale
    // can be cancelled below.
    operador.motivara(std::nullopt);
    EXPECT_THROW(CancelaUltimaVenda(pdv), Abortado);
    supervisor.libera(QString("CANCELAMENTO DA ÚLTIMA VENDA.\nVenda nº %1 - CONSUMIDOR FINAL - R$ 80,00").arg(numero));
    operador.motivara("Cliente desistiu");
    SolicitaCancelamentoUltimaVenda(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("-TK 50,00", "-DN 30,00"));
    EXPECT_EQ(base.movpdv.localiza(&MovpdvDbf::codigo, numero)->codsup, LojaDemonstracao::supervisor);
    EXPECT_EQ(central("SELECT count(cancelado) FROM venda"), "1");
    // A second request must not move on to the sale before, the one of 25, nor cancel this one
    // twice.
    EXPECT_THROW(CancelaUltimaVenda(pdv), Abortado);
    EXPECT_FALSE(CancelaVendaOffLine(pdv, numero, "de novo"));

    GravaMovimentoCaixa(caixa, "SA", "DN", -5);
    caixa.limpaVenda();
    // Left unpaid, to be counted among the sales not finished: 7 + 5 = 12.
    abreVenda({7, 5});
    const TotaisFechamento totais = CalculaTotaisFechamento(caixa);
    // Of the cash, 25 from the first sale less the 5 withdrawn leaves 20. The cancelled sale takes
    // its 30 in cash and 50 in TK back out, and the open one doesn't count yet.
    EXPECT_EQ(std::tuple(totais.especies.DN, totais.especies.TK, totais.vendas, totais.sangrias),
              std::tuple(20, 0, 25, -5));
    // The two items are those of the 10 + 15 sale. The cancelled sale's 80 is shown apart.
    EXPECT_EQ(std::tuple(totais.vendasValidas, totais.quantItens, totais.vendasCanceladas, totais.valorCancelado),
              std::tuple(1, 2, 1, 80));
    EXPECT_EQ(std::tuple(totais.vendasNaoFinalizadas, totais.valorNaoFinalizado), std::tuple(1, 12));
}
