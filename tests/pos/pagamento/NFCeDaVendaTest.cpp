/*
 * Closes and cancels sales on a till that issues NFC-e, with SefazDeTeste playing the tax
 * authority. The tests set how the authority answers or whether it can be reached, run the sale,
 * and compare three views of the result: the till's own tables, the notes the authority holds and
 * the messages shown to the operator. The recurring concern is that sale, payment and note agree,
 * including which note number is used, voided or left free. Numbering depends on earlier sales,
 * exported events and nfce.ini, so the order of steps within a test matters.
 */
#include "app/dispositivos/CriaDispositivos.h"
#include "core/Configuracao.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/Credito.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/FormTransacoes.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/cliente/FormClienteVenda.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/DocumentoFiscal.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/support/TesteComPagamento.h"
#include "support/Tela.h"
#include "till_state/RotinasCaixa.h"

using testing::ElementsAre;

// Each test starts with the till in NFC-e mode on series 1, set up to use the test authority.
class NFCeDaVenda : public TesteComPagamento {
protected:
    NFCeDaVenda()
    {
        sefaz.configuraCaixa(banco);
        publica();
        configura("EcfTipoEmissaoFiscal", "4");
        caixa.ModoNFCe = true;
        caixa.serieNFCe = 1;
    }

    // Sells 20 + 30 with 5 of discount for 45, paid with 50 in cash, and returns the sale's
    // number, which is not the note's. The DANFE question is answered in advance with no, so
    // nothing is printed for it.
    int vendeComNota()
    {
        const int numero = abreVenda({20, 30});
        venda.descAcres = -5;
        venda.total = 45;
        pago.ValorDN = 50;
        operador.responde("DANFE", false);
        FinalizaVendaPDV(pdv);
        return numero;
    }

    SefazDeTeste sefaz;
};

// The 5 of discount is 10% of 50 and is spread over the items: 20 becomes 18 and 30 becomes 27.
// The note reports the 50 handed over and 5 of change, while the sale's own line keeps the net 45.
TEST_F(NFCeDaVenda, TheNoteCarriesTheDiscountAndTheChangeUnderTheNextNumber)
{
    EXPECT_EQ(ProximoNumeroNFCe(caixa, 500), 500) << "a series brought from another program";
    EXPECT_THAT(linhasDe(vendeComNota()), ElementsAre("DN 45,00"));
    // Exporting the first sale must not restart the numbering: the second note still gets number
    // 2.
    ExportaMovimento(caixa, true);
    vendeComNota();
    const auto notas = sefaz.notas();
    ASSERT_EQ(notas.size(), 2);
    EXPECT_EQ(notas[1].numero, 2);
    for (const char* trecho : {"<vBC>18.00", "<vBC>27.00", "<vNF>45.00", "<vPag>50.00", "<vTroco>5.00", "Operador: 2."})
        EXPECT_TRUE(notas[1].xml.contains(trecho)) << trecho;

    // With the local sales gone, the next number comes from what was exported. Note 1 was, so the
    // answer is 2; the 900 belongs to store 2 and is ignored.
    base.venda.apaga(base.venda.todas());
    banco.insere("eventos_nfce", {{"codvnd", 900}, {"codfil", 2}, {"serie", 1}, {"numero", 900}});
    EXPECT_EQ(ProximoNumeroNFCe(caixa, 1), 2) << "the other store's numbers are its own";
    EXPECT_THAT(falhaDe([&] { ProximoNumeroNFCe(caixa, 200); }),
                testing::AllOf(Contem("série 1 é 2, e o configurado é 200"), Contem("nfce.ini COO=2")));
    // Off-line, the exported numbers cannot be consulted, so the configured 200 is accepted where
    // it was refused a moment ago.
    DefineStatusConexao(Conexao::OffLine);
    EXPECT_EQ(ProximoNumeroNFCe(caixa, 200), 200);
}

// A box holds 500 screws at 0,02, or 10,00, and 25,5% off makes 7,45. One screw then costs 7,45 /
// 500 = 0,0149, so the unit price needs four decimals; with two, the product would no longer match
// the total.
TEST_F(NFCeDaVenda, ABoxOfScrewsIsNotedAtWhatAScrewCosts)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    banco.executaRoteiro("UPDATE estoque SET venda = 0.02 WHERE codigo = 8;"
                         "UPDATE estcod SET fator = 500, difvenda = -25.5 WHERE ean = '17899900000087'");
    publica();
    vende({"17899900000087"});
    venda.condicao = CondicaoPagto::AVista;
    ZeraTotaisEspecies(caixa);
    pago.ValorDN = 7.45_rs;
    operador.responde("DANFE", false);
    FinalizaVendaPDV(pdv);
    const QString xml = sefaz.notas().value(0).xml;
    for (const char* trecho : {"<vUnCom>0.0149<", "<vProd>7.45<", "<vOutro>0.00<", "<vNF>7.45<"})
        EXPECT_THAT(xml, Contem(trecho));
}

// A credit of 100 pays a sale of 80 and leaves 20. The balance slip is due whether or not the note
// is authorised, and the roll is emptied each round so the first slip cannot satisfy the second
// check.
TEST_F(NFCeDaVenda, TheCustomerTakesAPaperOfWhatIsLeftOfHisStoreCredit)
{
    for (const bool recusada : {false, true}) {
        bobina.limpa();
        abreVenda({80});
        pago.CreditosVenda = {
            {.numero = NovoCreditoCliente(banco, {.cliente = 1, .valor = 100}), .cliente = 1, .valor = 100}};
        pago.ValorCR = 100;
        recusada ? sefaz.rejeita(778) : operador.responde("DANFE", false);
        FinalizaVendaPDV(pdv);
        EXPECT_THAT(bobina.texto(), testing::AllOf(Contem("SALDO DE CREDITO"), Contem("1.MARIA"), Contem("20,00")));
    }
}

// Status 539 means that the number belongs to some other note, so this sale does not count as its
// use. The configured number may then jump to 200, which is refused after an authorised note 1.
// The same holds once the sale has been exported and deleted locally.
TEST_F(NFCeDaVenda, NumbersThatAnotherProgramUsedAreLeftBehind)
{
    vendeComNota();
    base.venda.alteraOnde(&VendaDbf::nfce_num, 1, [](VendaDbf& linha) { linha.nfce_cstat = "539"; });
    EXPECT_EQ(ProximoNumeroNFCe(caixa, 2), 2);
    EXPECT_EQ(ProximoNumeroNFCe(caixa, 200), 200);
    ExportaMovimento(caixa, true);
    base.venda.apaga(base.venda.todas());
    EXPECT_EQ(ProximoNumeroNFCe(caixa, 200), 200);
}

// The configured 200 clashes with the expected 2, so the sale is closed without a number. Exactly
// two messages must appear: the reason, and the sale it happened to.
TEST_F(NFCeDaVenda, ASaleThatGotNoNumberIsNamedBecauseNoListWillNameIt)
{
    vendeComNota();
    GravaNfceIni("COO", "200");
    const QString numero = QString::number(abreVenda({10}));
    pago.ValorDN = 10;
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("nfce.ini COO=2"), Contem("A venda nº " + numero + " ficou sem NFC-e")));
}

// Environment, series and number are changed between two sales without reopening the till. The
// next note must follow the file at once, and the file must then hold 2 as the number to come.
TEST_F(NFCeDaVenda, AShopGoesIntoProductionWithItsTillsOpen)
{
    vendeComNota();
    NfceIni().grava({{"Ambiente", "Producao"}, {"Serie", "2"}, {"COO", "1"}});
    vendeComNota();
    const NotaNaSefaz nota = sefaz.notas().value(1);
    EXPECT_EQ(std::tuple(nota.serie, nota.numero, LeNfceIni("COO")), std::tuple(2, 1, "2"));
    EXPECT_THAT(nota.xml, Contem("<tpAmb>1"));
}

// The limit is exclusive: 10.000,00 passes without a buyer and 10.000,01 does not. It applies to
// the final total, so 9.900 with a 3% surcharge, 10.197, is refused as well.
TEST_F(NFCeDaVenda, ANoteAboveTenThousandReaisNamesItsBuyerBeforeAnyPayment)
{
    const CondicoesDaVenda semNome{.plano = 1};
    abreVenda({10'000});
    DefineCondicoesDaVenda(pdv, semNome);
    DescartaVendaAberta(pdv, "Desistiu");
    abreVenda({9'900});
    configura("PdvAcresAuto", "3");
    EXPECT_THAT(falhaDe([&] { DefineCondicoesDaVenda(pdv, semNome); }), Contem("Informe-o")) << "with the surcharge";
    configura("PdvAcresAuto", "0");
    DescartaVendaAberta(pdv, "Desistiu");
    const int numero = abreVenda({10'000.01_rs});
    EXPECT_THAT(falhaDe([&] { DefineCondicoesDaVenda(pdv, semNome); }), Contem("Informe-o antes do pagamento."));
    // Naming a registered customer is not enough when the record has no document; the message then
    // points at the record.
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '', limite = 99999 WHERE codigo = 1");
    EXPECT_THAT(falhaDe([&] { DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = 1}, .plano = 1}); }),
                Contem("O cadastro de MARIA APARECIDA SOUZA não tem um válido."));

    // The quick cash route asks for the buyer first and opens the payment dialog only after a
    // valid CPF has been given.
    tela::aoAbrir<TFormClienteVenda>([](auto&) {
        tela::preenche("edtCpfCgc", "52998224725");
        tela::tecla(Qt::Key_F7);
    });
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
    operador.responde("DANFE", false);
    FinalizaEmDinheiro(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("DN 10.000,01"));
    EXPECT_THAT(sefaz.notas().value(0).xml, Contem("<CPF>52998224725"));
}

TEST_F(NFCeDaVenda, ASaleTakenUpInAnotherMonthNamesTheMonthOfItsNote)
{
    // Moves the till's clock and the authority's together. The authority gets an offset in seconds
    // from the current time, so the offset is written before the till's clock is adjusted.
    const auto vai = [&](const QDateTime& quando) {
        GravaArquivo(sefaz.arquivo("relogio"), QByteArray::number(QDateTime::currentDateTime().secsTo(quando)));
        AjustaRelogio(quando);
    };
    // Subtracting the day of the month from today gives the last day of the previous month. It is
    // computed once, before the clock moves, so both rounds use the same date.
    const QDate ultimo = Hoje().addDays(-Hoje().day());
    for (const bool outroMes : {false, true}) {
        vai(QDateTime(ultimo, QTime(23, 50)));
        abreVenda({20});
        pago.ValorDN = 20;
        AtualizaDataHoraMovimento(caixa);
        // Records the closing without going on to issue the note, which leaves the sale as an
        // interruption would.
        GravaFechamento(pdv);
        caixa.limpaVenda();
        // Five minutes after the sale it is still the same month; 15 minutes more makes it 00:10
        // on the first of the next, and only then is the month mentioned.
        vai(QDateTime(ultimo, QTime(23, 55)).addSecs(outroMes ? 15 * 60 : 0));
        operador.responde("DANFE", false);
        ConcluiFechamentoInterrompido(pdv);
        EXPECT_THAT(operador.mensagens.takeFirst(), Contem("Ela está paga e será concluída agora."));
        EXPECT_EQ(operador.mensagens.join(u'\n'),
                  outroMes ? QString("A venda é de %1, mas a nota pertence aos arquivos fiscais de %2.")
                                 .arg(ultimo.toString("dd/MM/yyyy"), Hoje().toString("MM/yyyy"))
                           : "");
    }
}

// Item 2 is a service, marked by the unit SE. Of the 5 of discount, 2 falls on the product and 3
// on the service, so the note shows 18,00 both as its total and as its payment.
TEST_F(NFCeDaVenda, AServiceStaysOutOfTheNoteWithItsShareOfTheDiscount)
{
    base.itens.alteraOnde(&ItemDbf::nvenda, abreVenda({20, 30}), [](ItemDbf& item) {
        item.basenfce = item.subtotal;
        item.un = item.item == 2 ? "SE" : "UN";
    });
    venda.descAcres = -5;
    venda.total = pago.ValorDN = 45;
    operador.responde("DANFE", false);
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(sefaz.notas().value(0).xml, testing::AllOf(Contem("<vNF>18.00"), Contem("<vPag>18.00")));

    // A sale made up of services alone takes no note number and closes without any message.
    base.itens.alteraOnde(&ItemDbf::nvenda, abreVenda({20}), [](ItemDbf& item) { item.un = "SE"; });
    pago.ValorDN = 20;
    fecha();
    EXPECT_EQ(base.venda.ultima()->nfce_num, 0) << "nothing is left for a note to say";
    EXPECT_THAT(operador.mensagens, testing::IsEmpty());
}

// Cash already received cannot be undone by a rejection, so that sale stays recorded without a
// note. A card charge can be reversed, so there the sale is cancelled and nothing remains charged
// or pending.
TEST_F(NFCeDaVenda, ARejectedNoteKeepsACashSaleAndUndoesACardOne)
{
    CartoesDeTeste cartoes(caixa, Operadora::Discado);
    DialogosTefDeTeste dialogos;
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    sefaz.rejeita(778);

    int numero = abreVenda({50});
    pago.ValorDN = 50;
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("DN 50,00"));
    EXPECT_THAT(operador.mensagens.last(), Contem("está gravada, sem NFC-e: não a repita."));

    numero = abreVenda({50});
    FinalizaVendaPDV(pdv, "CT");
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("-CT 50,00"));
    // Nothing charged, nothing pending, and one sale closed: the cash one.
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente(), encerradas), std::tuple(0, 0, 1));
    // The undone card sale had taken number 2, which is voided. Number 1 stays with the cash sale,
    // whose note may still be sent.
    EXPECT_THAT(sefaz.numerosInutilizados(), ElementsAre(2));
    EXPECT_THAT(linhas("SELECT codoff FROM venda WHERE cancelado IS NOT NULL"), ElementsAre(QString::number(numero)))
        << "the server hears of it at once";
    EXPECT_EQ(operador.mensagens.filter("não a repita").size(), 1);

    // Under 539 the message has to differ from the one for 778, because sending the same note
    // again would not help.
    sefaz.rejeita(539);
    abreVenda({50});
    pago.ValorDN = 50;
    FinalizaVendaPDV(pdv);
    EXPECT_THAT(operador.mensagens.last(), Contem("ficou sem NFC-e.")) << "F5 would not send it";
}

// The signed debt slip is printed in both rounds. It carries the note's key only when the note was
// authorised; a rejected key must not reach the paper.
TEST_F(NFCeDaVenda, WhoeverBuysOnAccountSignsForItWithOrWithoutTheNote)
{
    configura("PDVMSGCC", "RECONHECO E PAGAREI.");
    for (const bool recusada : {false, true}) {
        recusada ? sefaz.rejeita(778) : sefaz.normal();
        bobina.limpa();
        const int numero = abreVenda({80});
        aPrazo(1);
        ASSERT_TRUE(RecebeEmCarteira(caixa, ParcelasPropostas(caixa)));
        if (!recusada)
            operador.responde("DANFE", false);
        operador.responde("para o cliente assinar:\nConfirma emissão da 1ª via do comprovante?", true);
        FinalizaVendaPDV(pdv);
        const QString chave = base.venda.localiza(&VendaDbf::codigo, numero)->nfce_chave;
        EXPECT_THAT(bobina.texto(), Contem("VALOR DO DEBITO:  R$ 80,00"));
        EXPECT_EQ(bobina.texto().contains(chave), !recusada) << chave.toStdString();
    }
}

// An authorised note has to be cancelled at the authority before its sale is. If the authority
// refuses, does not answer or cannot be reached, the sale stays as it was.
TEST_F(NFCeDaVenda, ASaleIsCancelledOnlyWithItsNote)
{
    const int autorizada = vendeComNota();
    sefaz.rejeita(501);
    // The till may not have heard yet that the authority has it.
    for (const char* cStat : {"000", "100"}) {
        base.venda.alteraOnde(&VendaDbf::codigo, autorizada, [&](VendaDbf& linha) { linha.nfce_cstat = cStat; });
        EXPECT_FALSE(CancelaVendaOffLine(pdv, autorizada, "Desistiu")) << cStat;
    }
    sefaz.foraDoAr();
    EXPECT_THAT(falhaDe([&] { CancelaVendaOffLine(pdv, autorizada, "Desistiu"); }),
                testing::AllOf(Contem("A SEFAZ não respondeu."), Contem("não está confirmada")));
    sefaz.normal();
    sefaz.internet(false);
    EXPECT_FALSE(CancelaVendaOffLine(pdv, autorizada, "Desistiu"));
    EXPECT_THAT(linhasDe(autorizada), ElementsAre("DN 45,00"));

    // Both are sold with no internet, as notes 2 and 3. The first is cancelled while still
    // disconnected, the second once the authority answers normally.
    const int emContingencia = vendeComNota();
    const int naoEnviada = vendeComNota();
    EXPECT_TRUE(CancelaVendaOffLine(pdv, emContingencia, "Desistiu"));

    sefaz.internet(true);
    for (const char* modo : {"down", "paused", "garbage", "status-only"}) {
        // The sale is made before the failure is switched on, so it is the cancellation that meets
        // each kind of bad answer.
        const int semResposta = vendeComNota();
        sefaz.modo(modo);
        EXPECT_TRUE(CancelaVendaOffLine(pdv, semResposta, "Desistiu")) << modo;
    }
    sefaz.normal();
    EXPECT_TRUE(CancelaVendaOffLine(pdv, naoEnviada, "Desistiu"));
    // Number 3 is the one cancelled with the service working, and so far the only one voided
    // there.
    EXPECT_THAT(sefaz.numerosInutilizados(), ElementsAre(3));
    EXPECT_TRUE(CancelaVendaOffLine(pdv, autorizada, QString(40, 'x')));
    EXPECT_TRUE(sefaz.notas()[0].cancelada);
    // The 40-character reason is cut to 25 in the till's movement record.
    EXPECT_EQ(base.movpdv.localiza(&MovpdvDbf::codigo, autorizada)->motivo, QString(25, 'x'));

    AvisaCancelamentoInterrompido(caixa);
    EXPECT_FALSE(operador.viu("interrompido"));
    // Sets the mark of a cancellation that began and did not finish. The notice depends on this
    // mark, so nothing is said before it is written.
    base.GravaUltreg("CANCELANFCE", autorizada);
    AvisaCancelamentoInterrompido(caixa);
    EXPECT_TRUE(operador.viu("interrompido durante o cancelamento"));

    // A denied note, or a number that another note has, needs no agreement.
    sefaz.internet(false);
    for (const char* cStat : {"302", "539"}) {
        const int semEfeito = vendeComNota();
        base.venda.alteraOnde(&VendaDbf::codigo, semEfeito, [&](VendaDbf& linha) { linha.nfce_cstat = cStat; });
        EXPECT_TRUE(CancelaVendaOffLine(pdv, semEfeito, "Desistiu"));
    }
}

// Sells one note in production and one in testing, then cancels them from the list, newest first.
// A production note is refused while the till issues in testing.
TEST_F(NFCeDaVenda, ANoteIsCancelledOnlyWhereItsOwnAuthorityIsAsked)
{
    // Moves down abaixo rows before pressing F9. Pass false for pedeMotivo when the refusal must
    // come before any reason is asked.
    const auto cancelaPelaLista = [&](int abaixo, bool pedeMotivo = true) {
        tela::aoAbrir<TFormTransacoes>([&](auto&) {
            for (int linha = 0; linha < abaixo; ++linha)
                tela::tecla(Qt::Key_Down);
            if (pedeMotivo)
                tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("Treino do caixa\n"); });
            tela::tecla(Qt::Key_F9);
            tela::tecla(Qt::Key_Escape);
        });
        MostraTransacoes(pdv);
    };
    GravaNfceIni("Ambiente", "Producao");
    vendeComNota();
    GravaNfceIni("Ambiente", "Homologacao");
    vendeComNota();
    cancelaPelaLista(1, false);
    EXPECT_EQ(operador.mensagens.last(), "Esta NFC-e é de produção, e este computador emite em homologação.");

    GravaNfceIni("Ambiente", "Producao");
    // The testing note on top is cancelled as a sale only: production neither cancels a note nor
    // voids a number for it.
    cancelaPelaLista(0);
    EXPECT_THAT(operador.mensagens.last(), Contem("Cancelamento de venda confirmado."));
    EXPECT_FALSE(sefaz.notas()[0].cancelada || sefaz.notas()[1].cancelada);
    EXPECT_THAT(sefaz.numerosInutilizados(), testing::IsEmpty());
    // The cancelled sale keeps its row at the top, so the production note is still one row down.
    cancelaPelaLista(1);
    EXPECT_TRUE(sefaz.notas()[0].cancelada);
    EXPECT_THAT(linhas("SELECT codigo FROM venda WHERE cancelado IS NULL"), testing::IsEmpty());
}

// Exporting a sale does not take it off the list: its note can still be shown, printed and
// cancelled there. The cancellation also reaches the exported data, where the sale is marked and
// its event registers C.
TEST_F(NFCeDaVenda, TheTransactionsShowAnExportedNoteAgainAndCancelIt)
{
    vendeComNota();
    ExportaMovimento(caixa, true);
    tela::aoAbrir<TFormTransacoes>([&](auto&) {
        EXPECT_TRUE(tela::linhas("dbGrid").value(0).endsWith("|1 Autorizada|Sim"));
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::Key_F8);
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("Cliente desistiu\n"); });
        tela::tecla(Qt::Key_F9);
        EXPECT_THAT(tela::linhas("dbGrid").value(0),
                    Contem("|Venda cancelada|45,00|Dinheiro|Cliente desistiu|1 Cancelada|"));
        tela::tecla(Qt::Key_Escape);
    });
    MostraTransacoes(pdv);
    EXPECT_EQ(impressos.registros.size(), 2);
    EXPECT_TRUE(sefaz.notas()[0].cancelada);
    EXPECT_THAT(linhas("SELECT cancelado IS NOT NULL, registro FROM venda JOIN eventos_nfce ON codvnd = venda.codigo"),
                ElementsAre("t|C"));
}
