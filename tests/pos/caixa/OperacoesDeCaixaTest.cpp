/*
 * Runs the cash operations of a sales till through its own forms and checks what each one leaves
 * behind. A test queues handlers and answers first, then calls an operation on pdv or caixa; the
 * form that opens runs its handler, which types keys and reads labels. Results are read from the
 * local movpdv rows, the text on bobina, the messages kept by operador and the tables of the
 * central database. These objects are shared by all steps of a test and keep accumulating, so a
 * step that must see only its own output clears them first.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "devices/ImpressoraComprovante.h"
#include "finance/Credito.h"
#include "finance/forms/CtrlChequeReg.h"
#include "finance/support/Titulos.h"
#include "fiscal_devices/recibos/ComprovantesVenda.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Formatos.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/caixa/Recebimento.h"
#include "pos/caixa/Transacoes.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/forms/FormPrin.h"
#include "pos/forms/caixa/FormFechamento.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormTransacoes.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/support/TesteComPagamento.h"
#include "pos/support/VendaGravada.h"
#include "sales/Cancelamento.h"
#include "sales/Descontos.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

class OperacoesDeCaixa : public TesteComPagamento {
protected:
    // Queues the answer to a form that is not open yet, so it has to run before the call that
    // opens Form. The handler outlives this call, which is why it captures the keys by copy. The
    // closing F7 confirms the form, so the keys need no final Enter.
    template <class Form>
    void digitara(const QString& teclas)
    {
        tela::aoAbrir<Form>([=](auto&) {
            tela::digita(teclas);
            tela::tecla(Qt::Key_F7);
        });
    }

    // Writes the test service's settings to the database and publishes them before the register is
    // switched to NFC-e with series 1. Tests call it before recording the sales whose notes they
    // check.
    void emiteNFCe(SefazDeTeste& sefaz)
    {
        sefaz.configuraCaixa(banco);
        publica();
        caixa.ModoNFCe = true;
        caixa.serieNFCe = 1;
    }

    /// Answers what was said on the way.
    QStringList fechaOCaixa()
    {
        // Messages pile up during a test, so clearing them here makes the returned list hold only
        // what this closing said. An empty list therefore means that it had nothing to report.
        operador.mensagens.clear();
        // No amount is typed, so the closing registers the cash as the totals have it, and the
        // question is answered with yes from inside the form, just before F7 raises it.
        tela::aoAbrir<TFormFechamento>([&](auto&) {
            operador.responde("Confirma o fechamento", true);
            tela::tecla(Qt::Key_F7);
        });
        AbreOuFechaCaixa(pdv);
        return operador.mensagens;
    }

    // Turns each local row into "movement kind value" in table order, with a decimal point
    // whatever the screen shows. A cash-out of 30 reads "SA DN -30.00", so one comparison checks
    // order, kind and sign together.
    QStringList movimentos()
    {
        QStringList linhas;
        for (const MovpdvDbf& linha : base.movpdv.todas())
            linhas << linha.movto + ' ' + linha.especie + ' ' + linha.valor.texto(2);
        return linhas;
    }
};

TEST_F(OperacoesDeCaixa, ADayOpensMovesCashAndClosesOnTheTotalsBeforeItsOwnRows)
{
    configura("ECF_DADOSFECHTO", "TRUE");
    configura("Ecf_DadosFechtoIndic", "TRUE");
    // The other tests start on an open register; this one closes it first, to show that a cash-out
    // is refused until the opening has been done.
    StatusCaixaAberto(caixa, 0);
    EXPECT_THAT(falhaDe([&] { SolicitaSangria(pdv); }), Contem("Caixa não se encontra aberto"));
    digitara<TFormAbertura>("100");
    AbreOuFechaCaixa(pdv);
    // Two units at 40,00 make 80,00, split into 50,00 in cash and 30,00 in tickets, so the closing
    // has two kinds to total.
    GravaVendaOffLine(caixa, {.itens = {{1, 2, 40_rs}}, .pagamentos = {{"DN", 50_rs}, {"TK", 30_rs}}});
    digitara<TFormSuprimento>("20\nMoedas");
    SolicitaSuprimento(pdv);
    digitara<TFormSangria>("30\nCofre");
    SolicitaSangria(pdv);
    EXPECT_THAT(bobina.texto(), Contem("MOTIVO: Cofre"));

    bobina.limpa();
    const QDateTime abertura = base.movpdv.todas().front().dtstatus;
    // The closing happens a day after the opening, so the date in the title can only come from the
    // opening row and not from the clock.
    AjustaRelogio(Agora().addDays(1));
    tela::aoAbrir<TFormFechamento>([&](auto&) {
        EXPECT_THAT(tela::texto("lblTitle2"), Contem(", aberto em " + abertura.toString("dd/MM/yyyy HH:mm")));
        // Cash expected: 100 from the opening, 50 from the sale and 20 put in, less 30 taken out,
        // gives 140,00. The ticket part of the sale is kept apart.
        EXPECT_EQ(tela::texto("lblDN"), "140,00");
        tela::digita("138,5\n");
        EXPECT_EQ(tela::texto("lblDiferenca"), "-1,50");
        // The question has to state the difference, 138,50 - 140,00 = -1,50, before it asks for
        // confirmation. The answer is registered ahead of F7 because that key raises the question.
        operador.responde("Foram contados R$ 1,50 a menos que o apurado.\n\nConfirma o fechamento", true);
        tela::tecla(Qt::Key_F7);
    });
    AbreOuFechaCaixa(pdv);

    // The closing row for cash holds the counted 138.50 and not the 140.00 expected, while
    // tickets, which nobody counted, are written as registered.
    EXPECT_EQ(movimentos(),
              QStringList({"AB DN 100.00", "VE DN 50.00", "VE TK 30.00", "SU DN 20.00", "SA DN -30.00", "FE DN 138.50",
                           "FE TK 30.00"}));
    EXPECT_THAT(bobina.texto().simplified(), Contem("Dinheiro 140,00 138,50 -1,50"));
    EXPECT_THAT(bobina.texto().simplified(), Contem("TOTAL 170,00 168,50 -1,50"));
    EXPECT_EQ(caixa.controle(), 0);
    EXPECT_TRUE(tela.viu("CAIXA FECHADO"));
    EXPECT_EQ(central("SELECT count(*) FROM movpdv"), "7");

    // The tape may have run out, and a sale may have been cancelled since.
    bobina.limpa();
    // The opening took number 1 and the sale number 2. Cancelling the sale would take 80,00 off
    // totals worked out afresh, so the unchanged figures below show that the reprint repeats the
    // closing as it was made.
    ASSERT_TRUE(CancelaVendaOffLine(pdv, 2, "desistiu"));
    // The list has the newest transaction first, so front() is the closing.
    ReimprimeTransacao(caixa, TransacoesDoCaixa(caixa, 0).front(), Reimpressao::Comprovante);
    EXPECT_THAT(bobina.texto().simplified(), Contem("TOTAL 170,00 168,50 -1,50"));
}

TEST_F(OperacoesDeCaixa, EnterClosesOnlyOnCountedCashAndThePaperTellsWhenNobodyCountedIt)
{
    GravaVendaOffLine(caixa, {.itens = {{1, 3, 10_rs}}, .pagamentos = {{"DN", 30_rs}}});
    SoTeclaEnter enter;
    tela::aoAbrir<TFormFechamento>([&](auto&) {
        // The operator who only presses Enter stands in until the handler ends, so both F7 presses
        // below are answered by the default button.
        const UsaOperador usa(enter);
        tela::tecla(Qt::Key_F7);
        // takeFirst removes this question from the list, which leaves only the second one for the
        // check after the form has closed. With nothing counted, Enter does not confirm, and the
        // register stays open, as the non-zero controle shows.
        EXPECT_THAT(enter.perguntas.takeFirst(),
                    Contem("O dinheiro não foi contado: serão registrados R$ 30,00, como apurado."));
        EXPECT_NE(caixa.controle(), 0);
        tela::preenche("edtDN", "30");
        tela::tecla(Qt::Key_F7);
    });
    AbreOuFechaCaixa(pdv);
    EXPECT_EQ(enter.perguntas, QStringList{"Confirma o fechamento do caixa?"});
    EXPECT_EQ(movimentos().last(), "FE DN 30.00");
    const QString naoContado = "Dinheiro nao contado: registrado como apurado.";
    EXPECT_FALSE(bobina.texto().contains(naoContado));

    // The tape is not cleared here: the check above has just shown that the notice is not on it,
    // so finding it now ties it to this uncounted closing. The usual operator says yes where Enter
    // alone would not.
    AbreCaixa(caixa, {30_rs});
    fechaOCaixa();
    EXPECT_THAT(bobina.texto(), Contem(naoContado));
}

TEST_F(OperacoesDeCaixa, AShortClosingNamesTheSalesThatTheOfficeCancelled)
{
    const int vendida = GravaVendaOffLine(caixa, {.itens = {{1, 1, 45_rs}}, .pagamentos = {{"CH", 45_rs}}});
    GravaVendaOffLine(caixa, {.itens = {{1, 1, 10_rs}}, .pagamentos = {{"CH", 10_rs}}});
    // The sale must reach the central database before the office can cancel it there.
    // VendaExportada then finds the central sale from the number it had on this register.
    ExportaMovimento(caixa, true);
    Transacao transacao(banco);
    CancelaVenda(banco, VendaExportada(caixa, vendida), 1, "desistiu");
    // The cancellation takes effect for the register's own connection only once the transaction is
    // confirmed, so this comes before the closing.
    transacao.confirma();
    tela::aoAbrir<TFormFechamento>([&](auto&) {
        // The register still counts both sales, 45 + 10 = 55,00, but only 10,00 in cheques is in
        // the drawer. The missing 45,00 equals the cancelled sale, and the question names it so
        // that the operator knows where the difference comes from.
        operador.responde(QString("Foram contados R$ 45,00 a menos que o apurado.\n"
                                  "O escritório cancelou a venda nº %1, de R$ 45,00, que ainda está no apurado.\n\n")
                              .arg(vendida),
                          true);
        tela::preenche("edtCH", "10");
        tela::tecla(Qt::Key_F7);
    });
    AbreOuFechaCaixa(pdv);
    EXPECT_EQ(movimentos().last(), "FE CH 10.00");
}

TEST_F(OperacoesDeCaixa, WhoeverOpensTheRegisterHearsOfTheCertificateOnceADay)
{
    SefazDeTeste sefaz;
    emiteNFCe(sefaz);
    StatusCaixaAberto(caixa, 0);
    // Three days before it expires, the certificate is close enough to its end for the warning to
    // appear.
    AjustaRelogio(pdv.NFCeCaixa.GetDadosCertificado().Vencimento.addDays(-3));
    for (int vez = 0; vez < 2; ++vez) {
        digitara<TFormAbertura>("");
        AbreOuFechaCaixa(pdv);
        // Messages are not cleared between the two rounds, so a count of 1 in the second round
        // proves that reopening on the same day did not repeat the warning.
        EXPECT_EQ(operador.mensagens.filter("O certificado digital da NFC-e vence em").size(), 1);
        FechaCaixa(caixa, {});
    }
}

TEST_F(OperacoesDeCaixa, TheClosingAndTheExportTellHowManyNotesStillWait)
{
    SefazDeTeste sefaz;
    emiteNFCe(sefaz);
    const VendaGravada venda{.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}, .nfce = 7};
    GravaVendaOffLine(caixa, venda);
    // The first sale's note is not waiting, so the closing says nothing. This is the baseline for
    // the notice expected below.
    EXPECT_EQ(fechaOCaixa(), QStringList());

    AbreCaixa(caixa, {});
    // Gives the new sale its own note number and the status "000", which makes the closing count
    // it as pending. Only this row changes, so the notice must say 1 and not 2.
    base.venda.alteraOnde(&VendaDbf::codigo, GravaVendaOffLine(caixa, venda), [](VendaDbf& gravada) {
        gravada.nfce_num = 8;
        gravada.nfce_cstat = "000";
    });
    EXPECT_THAT(fechaOCaixa(), testing::ElementsAre(Contem("Deste caixa: 1 NFC-e pendente desde")));

    operador.responde("Confirma a exportação do movimento?", true);
    SolicitaExportacao(pdv);
    EXPECT_THAT(operador.mensagens.last(),
                Contem("Processo de exportação concluído.\n\nDeste caixa: 1 NFC-e pendente desde"));
}

TEST_F(OperacoesDeCaixa, AClosingOffLineSaysSinceWhenItsSalesAreOnlyHere)
{
    const VendaGravada venda{.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}};
    GravaVendaOffLine(caixa, venda);
    ExportaMovimento(caixa, true);
    // The connection is dropped only after the first sale has been exported. Being off-line is not
    // enough for the notice: some sale must exist only on this register.
    DefineStatusConexao(Conexao::OffLine);
    EXPECT_EQ(fechaOCaixa(), QStringList());

    AbreCaixa(caixa, {});
    AjustaRelogio(Agora().addSecs(3600));
    // The clock moves an hour before the sale and an hour after it, so opening, sale and closing
    // have different times and the notice can match only the time of the first sale not yet
    // exported.
    const QString desde = FormataDataHora(Agora());
    GravaVendaOffLine(caixa, venda);
    AjustaRelogio(Agora().addSecs(3600));
    EXPECT_THAT(fechaOCaixa(),
                testing::ElementsAre(testing::AllOf(
                    Contem("as vendas desde " + desde + " estão somente nele."),
                    Contem("Modo On-Line.\nDepois, e antes de desligá-lo, use o menu Off-Line, Exportar."))));
    operador.responde("Confirma modo de operação On-Line ?", true);
    AlternaModoOffLine(caixa);
    operador.responde("Confirma a exportação do movimento?", true);
    SolicitaExportacao(pdv);
    // Two sales in all: the export brings the second one over and does not send the first again.
    EXPECT_EQ(central("SELECT count(*) FROM movpdv WHERE movto = 'VE'"), "2");
}

TEST_F(OperacoesDeCaixa, SoDoesOneThatTheServerWasTooBusyFor)
{
    GravaVendaOffLine(caixa, {.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}});
    Banco outroCaixa(endereco);
    // Another connection keeps this transaction open, and with it the lock on the sale sequence,
    // until the test ends. The register is on-line, yet its export cannot get through, so the
    // closing gives the same notice as off-line.
    const Transacao aberta(outroCaixa);
    outroCaixa.ExecutaSQL("SELECT usp_TravaSequencia('VENDA')");
    EXPECT_THAT(fechaOCaixa(),
                testing::ElementsAre(testing::AllOf(Contem("estão somente nele."), Contem("Off-Line, Exportar"))));
}

TEST_F(OperacoesDeCaixa, WhoeverLeavesWithTheRegisterOpenIsToldTheSame)
{
    GravaVendaOffLine(caixa, {.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}});
    TFormPrin principal(pdv);
    tela::mostra(principal);
    SoTeclaEnter enter;
    const UsaOperador usa(enter);
    // Closing is tried twice, before and after the export. The first question carries the notice
    // about unsent sales, the second is the bare question, and Enter leaves the window open both
    // times.
    principal.close();
    ExportaMovimento(caixa, true);
    principal.close();
    EXPECT_TRUE(principal.isVisible());
    EXPECT_THAT(enter.perguntas,
                testing::ElementsAre(testing::AllOf(Contem("as vendas desde "), Contem("\n\nDeseja sair do sistema?")),
                                     "Deseja sair do sistema?"));
}

TEST_F(OperacoesDeCaixa, ARefusedCashOutWritesNothingAndAnEmptyPeriodStillLeavesItsRows)
{
    configura("ECF_SUPOP", "TRUE");
    EXPECT_THAT(falhaDe([&] { EfetuaSangria(caixa, {0}); }), Contem("Informe o valor"));
    // The operator accepts a cash-out above the cash in the drawer, so the request gets as far as
    // the supervisor, whose refusal is what stops it. The drawer must not have opened by then.
    operador.responde("maior que o dinheiro", true);
    supervisor.recusa("SANGRIA DE CAIXA: R$ 10,00.");
    EXPECT_THAT(falhaDe([&] { EfetuaSangria(caixa, {10_rs}); }), Contem("Não foi possível"));
    EXPECT_EQ(bobina.aberturasDaGaveta(), 0);

    supervisor.libera("FECHAMENTO");
    FechaCaixa(caixa, {});
    AbreCaixa(caixa, {});
    // A period without movement still gets a closing row, of kind FE and value zero, and the next
    // opening gets its own. Neither refused cash-out appears in the list.
    EXPECT_EQ(movimentos(), QStringList({"FE FE 0.00", "AB DN 0.00"}));
    EXPECT_EQ(base.movpdv.todas().front().codsup, 1);
    // Each period has its own control number, one above the last, and the empty period uses one up
    // as well.
    EXPECT_EQ(base.movpdv.ultima()->controle, base.movpdv.todas().front().controle + 1);

    // Ticket and card amounts are counted where nothing was registered, so the request to the
    // supervisor names them for checking. The paper shows the same as registered 0,00 against the
    // counted value.
    supervisor.libera("FECHAMENTO DE CAIXA.\nConfira: Ticket papel R$ 50,00, Cartão/PIX R$ 1.250,00.");
    FechaCaixa(caixa, {.DN = 10_rs, .TK = 50_rs, .CT = 1250_rs});
    EXPECT_THAT(bobina.texto().simplified(),
                testing::AllOf(Contem(" Cartao/PIX 0,00 1.250,00"), Contem(" Ticket 0,00 50,00")));
}

TEST_F(OperacoesDeCaixa, CashPutInStaysSoWithoutItsPaperAndTheQuestionSaysIt)
{
    // The print folder does not exist, so the paper fails after the cash has been recorded.
    // Answering no to the question gives up the paper only, and the SU row stays.
    configuraPDV("ECF_SPOOL", "pasta/que/falta");
    ConfiguraImpressoraComprovante();
    operador.responde("Respondendo \"Não\", a operação continua registrada", false);
    EfetuaSuprimento(caixa, {30_rs});
    EXPECT_EQ(movimentos().last(), "SU DN 30.00");
}

TEST_F(OperacoesDeCaixa, OnAFiscalPrinterEachOperationHasItsDocument)
{
    // The register is closed before the fiscal printer is attached, so that the opening below also
    // goes through the printer and gets a document.
    StatusCaixaAberto(caixa, 0);
    LigaEcfVirtual(caixa);
    AbreCaixa(caixa, {100_rs});
    EfetuaSangria(caixa, {30_rs});
    // Printer code and document number (coo) lead from each cash row to its fiscal document.
    // value_or supplies a blank record when none is found, so a missing document fails the
    // comparison instead of ending the test.
    for (const MovpdvDbf& linha : base.movpdv.todas())
        EXPECT_EQ(base.LocalizaEcfOp(linha.ecfcod, linha.coo).value_or(EcfOpDbf()).movto, "CN");
    EXPECT_EQ(CalculaTotaisFechamento(caixa).especies.DN, 70_rs);
    FechaCaixa(caixa, {.DN = 70_rs});
    EXPECT_EQ(base.ecfop.ultima()->movto, "RG");
    // The fiscal printer took all the documents, so nothing may have reached the receipt printer.
    EXPECT_EQ(bobina.texto(), "");
}

TEST_F(OperacoesDeCaixa, ADrawerOpenedDuringASaleIsRecordedAfterItUnderItsOwnNumber)
{
    configura("EcfControleGav", "TRUE");
    const int numero = abreVenda({10_rs});
    EXPECT_THAT(falhaDe([&] { SolicitaSangria(pdv); }), Contem("em andamento"));
    // A cash-out has to wait for the sale to end, but the drawer may be opened during it. The
    // check after it confirms that the pending sale is still kept for recovery.
    digitara<TFormAbrirGaveta>("Trocar nota");
    SolicitaAberturaDaGaveta(pdv);
    EXPECT_EQ(bobina.aberturasDaGaveta(), 1);
    EXPECT_FALSE(pdv.restauraUltVenda.SemVendaPendente());

    pago.ValorDN = 10_rs;
    fecha();
    // The drawer row is written only when the sale closes: it comes after the sale's row and takes
    // the next number, so the open sale keeps the number it was given.
    EXPECT_EQ(movimentos(), QStringList({"VE DN 10.00", "GA NN 0.00"}));
    EXPECT_EQ(std::pair(base.movpdv.ultima()->codigo, base.movpdv.ultima()->motivo),
              std::pair(numero + 1, QString("Trocar nota")));
}

TEST_F(OperacoesDeCaixa, TheMovementDateStampsLaterRowsAndTheLockYieldsOnlyToItsOperatorOrASupervisor)
{
    configuraPDV("AlterarDataMovto", "TRUE");
    EXPECT_THAT(falhaDe([&] { DefineDataMovimento(caixa, Hoje().addDays(1)); }), Contem("maior que a data atual"));
    digitara<TFormDataMovto>(Hoje().addDays(-2).toString("ddMMyyyy"));
    AlteraDataMovimento(pdv);
    EfetuaSuprimento(caixa, {5_rs});
    EXPECT_EQ(base.movpdv.ultima()->dtstatus.date(), Hoje().addDays(-2));

    // Today's date follows the calendar, also for the first sale after midnight.
    digitara<TFormDataMovto>(Hoje().toString("ddMMyyyy"));
    AlteraDataMovimento(pdv);
    // Choosing today's date must not pin it. The clock passes midnight after the choice, and the
    // sale's row has to carry the new day.
    AjustaRelogio(Agora().addDays(1));
    abreVenda({10_rs});
    EXPECT_EQ(base.movpdv.ultima()->dtstatus.date(), Hoje());
    // The open sale is dropped so that locking the register and changing operator start with
    // nothing in progress.
    DescartaVendaAberta(pdv, "Teste");

    GravaUsuario(banco, NovoUsuario(7, "OUTRO", "1234", false));
    // Esc and the valid password of user 7, who is neither the logged operator nor a supervisor,
    // leave the lock in place. User 1 releases it, but the logged operator is still number 2:
    // unlocking is not a change of operator, unlike TrocaOperador below.
    tela::aoAbrir<TFormBloqueio>([&](auto& form) {
        tela::tecla(Qt::Key_Escape);
        tela::digita("7\n1234\n");
        EXPECT_TRUE(form.isVisible());
        tela::preenche("edtCodigo", "1\n1234\n");
    });
    BloqueiaCaixa(pdv);
    EXPECT_EQ(CodUsuarioLogado(), 2);

    digitara<TFormLogin>("7\n1234");
    TrocaOperador(pdv);
    EXPECT_EQ(CodUsuarioLogado(), 7);
}

TEST_F(OperacoesDeCaixa, ADiscountOnAReceiptIsHeldToItsLimitWithTheInterestThatItForgives)
{
    // A fine of 5,3% and no interest turn the 100,00 bill, 40 days late, into 105,30. The discount
    // limit is 10% of the bill, 10,00.
    GravaConfig({{"RecMulta", "5,3"}, {"RecJuros", "0"}, {"PdvDescMaxVnd", "10"}});
    banco.ExecutaSQL("DELETE FROM receber");
    const int titulo = LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-40)});
    CarregaTitulosDoCliente(pdv, 1);
    pdv.ControleRecebimento.SelecionaItem(titulo, true);
    IniciaRecebimento(pdv);
    pdv.registroVenda.limitesPdv = LimitesDescontoDaLoja();
    // Opens the form as surcharge or as discount, confirms zero and returns the total that
    // results. The status bar shows 4,70 as the room for a discount: the 10,00 limit less the 5,30
    // fine that a discount also forgives.
    const auto confirmaZero = [&](bool acrescimo) {
        tela::aoAbrir<TFormPagtoDesc>([=](auto&) {
            EXPECT_EQ(tela::texto("BarraStatus"),
                      acrescimo
                          ? ""
                          : "Desconto máximo: R$ 4,70. Para só tirar multa e juros, digite 0 em \"Acréscimo\" (8).");
            tela::preenche("edtValor", "0\n");
        });
        TFormPagtoDesc(pdv, acrescimo).exibe();
        return venda.total;
    };
    // A surcharge replaces the fine, so zero brings the total down to 100,00. The discount of zero
    // comes next to show that the fine then returns.
    EXPECT_EQ(confirmaZero(true), 100_rs) << "no surcharge is none of them";
    EXPECT_EQ(confirmaZero(false), 105.30_rs) << "no discount forgives nothing";
    // A discount of 5,00 with the 5,30 fine forgiven makes 10,30, above the limit of 10,00. The
    // call aborts and the total stays as it was.
    EXPECT_THROW(DefineDescAcresDaVenda(pdv, -5_rs), Abortado);
    EXPECT_TRUE(operador.viu("Ao todo, o desconto vai até R$ 10,00 (10%).\nJá há R$ 5,30: aqui cabem R$ 4,70."));
    EXPECT_EQ(venda.total, 105.30_rs);

    configura("PdvDescMaxVnd", "11");
    // The same 10,30 now fits within 11,00. The 5,00 comes off the original 100,00, not off
    // 105,30, which gives 95,00.
    DefineDescAcresDaVenda(pdv, -5_rs);
    EXPECT_EQ(tela.total, 95_rs);

    // A surcharge takes the place of the interest too.
    configura("ECF_SUPOP", "TRUE");
    pdv.registroVenda.limitesPdv = LimitesDescontoDaLoja();
    // A surcharge of 6,00 exceeds the 5,30 fine it replaces, so nothing is forgiven and no
    // supervisor is needed. One of 0,01 would forgive 5,29, so it is treated as a discount and
    // needs a release.
    DefineDescAcresDaVenda(pdv, 6_rs);
    supervisor.recusa("APLICAÇÃO DE DESCONTO");
    EXPECT_THAT(falhaDe([&] { DefineDescAcresDaVenda(pdv, 0.01_rs); }), Contem("Não foi possível"));
    EXPECT_EQ(venda.total, 106_rs);

    configura("EcfSolicitarSupDescAcresRecebimento", "TRUE");
    // Both entries give away part of the fine, yet one release is queued per round and covers both
    // the form and the discount itself.
    for (const auto& [acrescimo, valor, total] : {std::tuple(true, "2\n", 102_rs), {false, "5\n", 95_rs}}) {
        supervisor.libera("Desc./Acrés. no recebimento");
        tela::aoAbrir<TFormPagtoDesc>([&](auto&) { tela::preenche("edtValor", valor); });
        SolicitaDescontoOuAcrescimo(pdv, acrescimo);
        EXPECT_EQ(venda.total, total) << "one release is enough";
    }
    pago.ValorDN = 50_rs;
    // On a partial receipt the limit follows the money received: 11% of 50,00 is 5,50, less the
    // 5,30 fine leaves 0,20, so the 5,00 discount already given is too much.
    EXPECT_THAT(falhaDe([&] { AceitaRecebimentoParcial(pdv); }), Contem("Recebendo R$ 50,00, ele vai até R$ 0,20."));
}

TEST_F(OperacoesDeCaixa, AReceiptWhoseClosingFailsStaysUntilItIsPaidOrGivenUp)
{
    banco.ExecutaSQL("DELETE FROM receber");
    LancaTitulo(banco, {.valor = 100_rs});
    // The cash handler is queued before "1" is typed, since that key opens the cash form. The
    // amount covers the total, so no F7 follows, unlike the partial payments in the next test.
    const auto paga = [&](auto&) {
        digitara<TFormPagtoDN>("100");
        tela::digita("1");
    };
    const auto recebe = [&] {
        tela::aoAbrir<TFormRecebimento>([&](auto&) {
            tela::digita("1\n\n");
            tela::aoAbrir<TFormFormaPagto>(paga);
            // Changes the bill after it was listed and marked but before it is saved, so the
            // closing fails on its own check. The balance is put back at the end, which lets a
            // later attempt succeed.
            banco.ExecutaSQL("UPDATE receber SET valorab = 99");
            tela::tecla(Qt::Key_F7);
        });
        EXPECT_THROW(RecebeTitulos(pdv), Abortado);
        EXPECT_TRUE(operador.viu("foi alterado ou quitado depois de listado"));
        EXPECT_EQ(caixa.letreiro.inferior, "Tecle F7 para concluí-lo.");
        banco.ExecutaSQL("UPDATE receber SET valorab = 100");
    };
    recebe();
    {
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        // Enter alone does not cancel: the question warns of the 100,00 not saved, and the receipt
        // is still there for FinalizaOperacao below.
        CancelaVendaAberta(pdv);
        EXPECT_THAT(enter.perguntas,
                    testing::ElementsAre(testing::AllOf(Contem("R$ 100,00 não foi salvo"),
                                                        Contem("Confirma o cancelamento do recebimento?"))));
    }
    operador.responde("Deseja desistir", true);
    tela::aoAbrir<TFormFormaPagto>([](auto&) { tela::tecla(Qt::Key_Escape); });
    FinalizaOperacao(pdv);
    EXPECT_FALSE(OperacaoEmAndamento(caixa) || venda.modoRecebimento);

    recebe();
    tela::aoAbrir<TFormFormaPagto>(paga);
    FinalizaOperacao(pdv);
    // The attempts that failed or were given up left no rows, so the one that was paid is the only
    // movement.
    EXPECT_EQ(movimentos(), QStringList{"RE DN 100.00"});
}

TEST_F(OperacoesDeCaixa, AReceiptStaysOpenAfterEscInItsChequeTooLittleMoneyOrABusyServer)
{
    banco.ExecutaSQL("DELETE FROM receber");
    const QList<int> titulos{LancaTitulo(banco, {.valor = 100_rs}),
                             LancaTitulo(banco, {.valor = 100_rs, .parcela = 2})};
    CarregaTitulosDoCliente(pdv, 1);
    for (const int titulo : titulos)
        pdv.ControleRecebimento.SelecionaItem(titulo, true);
    IniciaRecebimento(pdv);
    // Each attempt reopens the payment form and must again find the full 200,00: what an earlier
    // attempt received does not reduce the amount due.
    const auto paga = [&](const std::function<void()>& especie) {
        tela::aoAbrir<TFormFormaPagto>([especie](auto&) {
            EXPECT_EQ(tela::texto("getTotal1"), "200,00");
            especie();
        });
        FinalizaOperacao(pdv);
    };
    const auto emDinheiro = [&](const QString& valor) {
        digitara<TFormPagtoDN>(valor);
        tela::digita("1");
    };
    // Runs an attempt that must abort with the receipt still open, and returns what the operator
    // was told during that attempt only, one message per line.
    const auto continuaAberto = [&](const std::function<void()>& especie) {
        operador.mensagens.clear();
        EXPECT_THROW(paga(especie), Abortado);
        EXPECT_EQ(caixa.letreiro.inferior, "Tecle F7 para concluí-lo.");
        return operador.mensagens.join(u'\n');
    };

    // Confirms the cheque amount and then presses Esc in the cheque's record, so the payment fails
    // at its last step. Both handlers must be in place before "4" opens the first form.
    const auto desisteDoCheque = [&] {
        digitara<TFormPagtoCHSimples>("");
        tela::aoAbrir<Tf_CtrlChequeReg>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::digita("4");
    };
    EXPECT_EQ(continuaAberto(desisteDoCheque), "");
    EXPECT_EQ(AvisoDoRecebimentoNaoSalvo(caixa), "");
    EXPECT_EQ(continuaAberto([&] {
                  emDinheiro("120");
                  desisteDoCheque();
              }),
              "Informe de novo os R$ 120,00 recebidos.");
    // No cash is typed this time, yet the 120,00 from the attempt before is still asked for.
    EXPECT_EQ(continuaAberto(desisteDoCheque), "Informe de novo os R$ 120,00 recebidos.") << "it is in the drawer";
    EXPECT_THAT(AvisoDoRecebimentoNaoSalvo(caixa), Contem("R$ 120,00 não foi salvo"));
    {
        Banco escritorio(endereco);
        const Transacao aberta(escritorio);
        // Another connection holds the bills' rows locked, so saving fails as busy. The reminder
        // now says 150,00: the latest amount replaces the earlier 120,00 and is not added to it.
        // The lock goes when this block ends.
        escritorio.ExecutaSQL("SELECT FROM receber FOR UPDATE");
        EXPECT_THAT(continuaAberto([&] {
                        emDinheiro("150");
                        tela::tecla(Qt::Key_F7);
                    }),
                    testing::AllOf(Contem("servidor está ocupado"), Contem("Informe de novo os R$ 150,00 recebidos.")));
        EXPECT_THAT(AvisoDoRecebimentoNaoSalvo(caixa), Contem("R$ 150,00 não foi salvo"));
    }
    RegistraTelasDePagamento();
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) {
        EXPECT_EQ(tela::texto("lblFalta"), "Recebido: 150,00. Falta: 50,00.");
        tela::fotografa(tela::atual(), "TFormEcf_PressioneOK-parcial");
        tela::digita("\n");
    });
    paga([&] {
        // 100,00 settles just the first bill and leaves nothing for the second, so it is refused.
        // With 150,00 the second gets 50,00 and is left owing the other 50,00.
        emDinheiro("100");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("insuficiente")) << "the second bill would get nothing";
        emDinheiro("150");
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_EQ(movimentos(), QStringList{"RE DN 150.00"});

    abreRecebimento(179.80_rs);
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) {
        EXPECT_FALSE(tela::controle<QWidget>("lblFalta").isVisible()) << "one cent is forgiven";
        tela::digita("\n");
    });
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        // One cent short of 179,80. The receipt closes as paid in full and shows no missing
        // amount.
        emDinheiro("179,79");
        tela::tecla(Qt::Key_F7);
    });
    FinalizaOperacao(pdv);
    // The bill left open is the second one, still owing 50,00; the missing cent did not keep
    // another open.
    EXPECT_EQ(banco.escalar("SELECT count(*) FROM receber WHERE posicao = 'AB'").inteiro(), 1);
}

TEST_F(OperacoesDeCaixa, WhoeverComesToPayIsFoundByName)
{
    banco.ExecutaSQL("DELETE FROM receber");
    LancaTitulo(banco, {.valor = 179.80_rs});
    NovoCreditoCliente(banco, {.cliente = 1, .valor = 120});
    // Expects the search to have narrowed to a single customer and accepts that line with Enter.
    // It serves one opening of the list, so it is queued again before each search.
    const auto soUm = [] {
        tela::aoAbrir<TFormConsulta>([](auto&) {
            EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
            tela::digita("\n");
        });
    };
    tela::aoAbrir<TFormRecebimento>([&](auto&) {
        soUm();
        tela::digita("joao\n");
        EXPECT_TRUE(operador.viu("O cliente JOAO CARLOS PEREIRA não possui títulos em aberto."));
        EXPECT_FALSE(tela::controle<QWidget>("lblCredito").isVisible());
        soUm();
        tela::digita("maria souza");
        tela::tecla(Qt::Key_F2);
        // Focus and debt are joined so that one comparison shows both that the cursor moved on to
        // the bills and that they are the right customer's.
        EXPECT_EQ(tela::foco() + tela::texto("lblDebito"), "gridTitulos179,80");
        EXPECT_TRUE(tela::controle<QWidget>("lblCredito").isVisible());
        EXPECT_FALSE(tela::controle<QWidget>("lblCheques").isVisible());
        EXPECT_EQ(tela::texto("lblCredito"), "120,00") << "what he brought back pays a part";
        tela::fotografa(tela::atual(), "TFormRecebimento-credito");
        // The list opens filtered by "joao", but another name can be searched in it, and the
        // customer chosen there is the one the receipt takes.
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::preenche("edtPesquisa", "ana ferreira\n"); });
        tela::preenche("edtCliente", "joao\n");
        EXPECT_TRUE(operador.viu("O cliente ANA LUCIA FERREIRA não")) << "the list searches everybody";
        tela::tecla(Qt::Key_Escape);
    });
    RecebeTitulos(pdv);
}

TEST_F(OperacoesDeCaixa, AllThatIsToBeReceivedLeavesOutTheChequesThatTheShopHolds)
{
    banco.ExecutaSQL("DELETE FROM receber");
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(5)});
    // The CH- prefix in the document number marks a debt for which the shop already holds a
    // cheque. These count in the debt of 450,00, but 350,00 is shown apart, and F5 marks only the
    // other 100,00.
    LancaTitulo(banco, {.valor = 300_rs, .vencto = Hoje().addDays(30), .docto = "CH-000007"});
    const int noBanco = LancaTitulo(banco, {.valor = 50_rs, .docto = "CH-000008"});
    tela::aoAbrir<TFormRecebimento>([&](auto&) {
        const QString comoMarcar = tela::texto("BarraStatus");
        tela::tecla(Qt::Key_F5);
        EXPECT_EQ(tela::texto("BarraStatus"), comoMarcar) << "nobody's cheques";
        tela::digita("1\n");
        EXPECT_EQ(tela::texto("lblDebito") + " - " + tela::texto("lblCheques"), "450,00 - 350,00") << "he owes 100,00";
        tela::tecla(Qt::Key_F5);
        EXPECT_EQ(tela::texto("lblTotal"), "100,00");
        EXPECT_THAT(tela::texto("BarraStatus"), Contem("Sem os cheques que a loja já tem"));
        tela::fotografa(tela::atual(), "TFormRecebimento-cheques");
        tela::tecla(Qt::Key_F5);
        EXPECT_EQ(tela::texto("lblTotal") + tela::texto("BarraStatus"), "0,00" + comoMarcar);
        // A cheque can still be marked by hand. F5 then adds the 100,00 to it, making 400,00, and
        // a second F5 clears everything, the hand-made mark included.
        tela::tecla(Qt::Key_Down);
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
        EXPECT_EQ(tela::texto("lblTotal"), "300,00");
        for (const char* total : {"400,00", "0,00"}) {
            tela::tecla(Qt::Key_F5);
            EXPECT_EQ(tela::texto("lblTotal"), total);
        }
        tela::tecla(Qt::Key_Escape);
    });
    RecebeTitulos(pdv);

    // Once the cheque is recorded as returned, its 50,00 is owed again, so F5 now marks 100 + 50 =
    // 150,00.
    banco.insere("chrec", {{"codreceber", noBanco}, {"devoluc", "S"}});
    tela::aoAbrir<TFormRecebimento>([](auto&) {
        tela::digita("1\n");
        tela::tecla(Qt::Key_F5);
        EXPECT_EQ(tela::texto("lblTotal"), "150,00");
        tela::tecla(Qt::Key_Escape);
    });
    RecebeTitulos(pdv);
}

TEST_F(OperacoesDeCaixa, TheDeliverySlipIsReprintedAsTheOfficeCorrectedIt)
{
    configura("Ecf_Entrega", "TRUE");
    const int numero =
        GravaVendaOffLine(caixa, {.cliente = 1, .itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}});
    base.entrega.inclui({.nvenda = numero, .resp = 1, .endereco = "RUA ANTIGA, 1"});
    // Clears the tape before each reprint, so the returned text cannot contain an address from an
    // earlier one.
    const auto reimprime = [&] {
        bobina.limpa();
        ReimprimeTransacao(caixa, TransacoesDoCaixa(caixa, 0).front(), Reimpressao::Entrega);
        return bobina.texto();
    };
    const QString original = FormataDataHora(base.movpdv.localiza(&MovpdvDbf::codigo, numero)->dtstatus);
    EXPECT_THAT(reimprime(),
                testing::AllOf(Contem("RUA ANTIGA, 1"), Contem("Venda de " + original + " - pode ser 2a via")));
    bobina.limpa();
    // Printed directly, and not from the list of transactions, the slip carries no second-copy
    // notice.
    ImprimeComprovanteEntrega(caixa, numero);
    EXPECT_THAT(bobina.texto(), testing::Not(Contem("2a via")));
    ExportaMovimento(caixa, true);
    // The office corrects the central record only. On-line the reprint shows the new address;
    // off-line it falls back to the register's own copy, which still has the old one.
    banco.ExecutaSQL("UPDATE venda_ent SET endereco = 'RUA NOVA, 2'");
    EXPECT_THAT(reimprime(), Contem("RUA NOVA, 2"));
    DefineStatusConexao(Conexao::OffLine);
    EXPECT_THAT(reimprime(), Contem("RUA ANTIGA, 1"));
}

TEST_F(OperacoesDeCaixa, ChosenInstalmentsAreReceivedWithTheirFineAndReprintedFromTheTransactions)
{
    configura("RecMulta", "2");
    configura("RecJuros", "0");
    banco.ExecutaSQL("DELETE FROM receber");
    LancaTitulo(banco, {.valor = 100_rs, .vencto = Hoje().addDays(-40)});
    LancaTitulo(banco, {.valor = 60_rs, .vencto = Hoje().addDays(20), .parcela = 2});
    // Takes the steps up to the payment form and leaves the payment to the caller. On the way F7
    // is refused with nothing marked, F6 prints the statement, and Enter marks the first bill,
    // which is 100,00 plus the 2% fine.
    const auto escolhePrimeiro = [&](std::function<void(TFormFormaPagto&)> paga) {
        tela::aoAbrir<TFormRecebimento>([&, paga](auto&) {
            tela::digita("1\n");
            tela::tecla(Qt::Key_F7);
            EXPECT_TRUE(operador.viu("Selecione os títulos"));
            tela::tecla(Qt::Key_F6);
            tela::digita("\n");
            EXPECT_EQ(tela::texto("lblTotal"), "102,00");
            tela::aoAbrir<TFormFormaPagto>(paga);
            tela::tecla(Qt::Key_F7);
        });
        RecebeTitulos(pdv);
    };

    tela::aoAbrir<TFormRecebimento>([&](auto&) {
        // Two more Enters mark both bills. The 50,00 does not even cover the first, at 102,00, so
        // the operator is told to go back and mark fewer; Esc then leaves no receipt in progress.
        tela::digita("1\n\n\n");
        tela::aoAbrir<TFormFormaPagto>([&](auto&) {
            digitara<TFormPagtoDN>("50");
            tela::digita("1");
            tela::tecla(Qt::Key_F7);
            EXPECT_TRUE(operador.viu("tecle Esc, abra de novo Recebimento de Títulos e marque menos títulos."));
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F7);
    });
    RecebeTitulos(pdv);
    EXPECT_FALSE(OperacaoEmAndamento(caixa) || venda.modoRecebimento);

    escolhePrimeiro([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_FALSE(OperacaoEmAndamento(caixa) || venda.modoRecebimento);
    EXPECT_THAT(bobina.texto(), Contem("EXTRATO PARA SIMPLES"));

    escolhePrimeiro([&](auto&) {
        digitara<TFormPagtoDN>("110");
        tela::digita("1");
    });
    // The customer hands over 110,00, but the row records the 102,00 due: the change is not part
    // of the movement.
    EXPECT_EQ(movimentos(), QStringList{"RE DN 102.00"});
    EXPECT_EQ(central("SELECT string_agg(posicao, ' ' ORDER BY parcela) FROM receber"), "PG AB");

    GravaVendaOffLine(caixa, {.itens = {{1, 2, 40_rs}}, .pagamentos = {{"DN", 80_rs}}, .nfce = 7});
    bobina.limpa();
    tela::aoAbrir<TFormTransacoes>([&](auto&) {
        // The sale is the newest transaction and heads the list. F2 and F3 print its two papers;
        // Down then moves to the receipt, which has no use for F9 and whose F2 prints the
        // settlement.
        EXPECT_THAT(tela::linhas("dbGrid").value(0), Contem("|Venda|80,00|Dinheiro|"));
        tela::tecla(Qt::Key_F2);
        tela::tecla(Qt::Key_F3);
        tela::tecla(Qt::Key_Down);
        EXPECT_FALSE(tela::controle("btnF9").isEnabled());
        tela::tecla(Qt::Key_F2);
        tela::tecla(Qt::Key_Escape);
    });
    MostraTransacoes(pdv);
    for (const char* titulo : {"ORCAMENTO DE VENDA", "COMPROVANTE PARA TROCA", "TOTAL QUITADO"})
        EXPECT_THAT(bobina.texto(), Contem(titulo));
}
