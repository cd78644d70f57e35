/*
 * Drives the sales screens for DAVs, the quotes and orders of this program, by keyboard, and
 * compares what reaches the screen, the printed pages and the database. A test opens a form or the
 * list, scripts the answers that the operator will give, sends keys, then reads tables back as
 * rows joined by "|". Dialogs open inside the key press that causes them, so a script given to
 * tela::aoAbrir or to the operator has to be registered before that key. The clock, configuration,
 * session rights and operator are replaced as each case needs, and the same DAV often passes
 * through entry, issue, editing, replication and cancellation within one test.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Buscas.h"
#include "sales/TelasDeVendas.h"
#include "sales/dav/Dav.h"
#include "sales/dav/EmissaoDav.h"
#include "sales/dav/ListaDeDavs.h"
#include "sales/forms/FormDavCon.h"
#include "sales/forms/FormDavReg.h"
#include "sales/forms/FormItensSemEstoque.h"
#include "sales/forms/FormRegItemSe.h"
#include "sales/forms/FormVendaItem_Funcionario.h"
#include "sales/forms/FormVndEntregaReg.h"
#include "sales/forms/RegistroDeTelas.h"
#include "sales/support/TesteDeVendas.h"
#include "stock/forms/FormEstInformaGradeCor.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"

using testing::ElementsAre;
using testing::SizeIs;

// Shared starting point for these tests. It holds the list form and the configuration that the
// cases override with GravaConfig when they need something else. The letters seen in
// davpre.posicao are A for a DAV just saved, E once issued, L once a replica has replaced it and F
// when finalized.
class TelasDeDav : public TesteDeVendas {
protected:
    TelasDeDav()
    {
        // Screens are opened through a registry, so without this call a key that should open a
        // sales form would have nothing registered to open. Tests that reach stock forms must also
        // call RegistraTelasDeEstoque.
        RegistraTelasDeVendas();
        GravaConfig(
            {{"Ecf_PlanoVeAtivo", "TRUE"}, {"PdvDescMaxVnd", "30"}, {"PdvDescMaxItem", "10"}, {"Dav_Entrega", "TRUE"}});
    }

    /// The list, on an issued DAV of 4 x 10.00 with 5.00 off.
    void abreLista()
    {
        // 4 x 10,00 gives 40,00, and taking 5 off the total after the plan is loaded leaves 35,00
        // with descacres -5. That is the "-5|35" that many expectations below start from.
        tve_Venda dav = documento("DAV", {ItemDe(1, 4, 10)});
        vnd_CarregaPlano(banco, dav, 1);
        dav.total -= 5;
        vnd_GravaDav(banco, dav);
        // Uses the code that the save has put into dav. Moving the DAV to position E matters
        // because replication is refused for one that is still open.
        AtuPosicaoEmitido(banco, dav.codigo);
        tela::mostra(lista.emplace());
        // Ctrl+F runs the search, which fills the grid and puts the cursor on a DAV. Tests that
        // want to change a filter first press Escape to leave the results.
        tela::tecla(Qt::CTRL | Qt::Key_F);
    }

    // One string per DAV in order of internal code, for example "1|E|-5|35": number, position,
    // discount as a negative value, total. The first column is codoff, the number people see, and
    // it can differ from codigo.
    QStringList davs() { return linhas("SELECT codoff, posicao, descacres, total FROM davpre ORDER BY codigo"); }

    // Being optional, it lets emplace destroy the open list and build a new one, which is how a
    // test gets the defaults that a freshly opened list takes from the clock or the session.
    std::optional<TFormDavCon> lista;
};

// Follows one DAV from typing to paper, then replicates it from the list, checking that the
// discount of 10,00 survives both steps and that replicated values are not added twice.
TEST_F(TelasDeDav, ADavIsEnteredByKeyboardPrintedAndReplicatedWithItsDiscount)
{
    GravaConfig({{"OpPrintDav", "2"}, {"Ecf_Vendor", "TRUE"}, {"Dav_ComandaAuto", "TRUE"}});
    AcessaFlagDB(banco, "VIASDAV", "2");
    PegaProximoNumero(banco, "DAVPRE"); // The internal number runs ahead of the one that the till finds it by.
    tela::mostra(lista.emplace());
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        tela::digita("1\n\n1\n2\nPARA PRESENTE\n1\n"); // Operation, validity, customer, seller, note, plan.
        // The form "2*5" means quantity 2 of product 5, here 80,00 in total. The line typed after
        // it is cancelled with F3 below, so it appears on paper as cancelled without counting in
        // the total.
        tela::digita("2*5\n\n\n\n\n\n");
        tela::digita("1\n3\n\n\n\n\n");
        operador.responde("item nº 002", true);
        tela::tecla(Qt::Key_F3);
        tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
        tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
        // 12,5% is 10,00 over the 80,00 left after the cancellation. The expected text therefore
        // also proves that the cancelled line is out of the base of the percentage.
        operador.liberara("Desc. Aplicado: 12,5%", 1);
        tela::digita("p10\n\n");
        EXPECT_EQ(tela::texto("edtTotalPlano"), "70,00");
        EXPECT_THAT(tela::texto("BarraStatus"), Contem("1 Registros confirmados"));
        tela::fotografa(tela::atual(), "dav-lancado");
        // The release was for the customer it was asked for.
        tela::preenche("edtResp", "4\n");
        operador.liberara("Desc. Aplicado: 12,5%", 1);
        operador.responde("Confirma emissão do DAV?", true);
        tela::tecla(Qt::Key_F7);
        // An empty grid shows that F7 saved the DAV and prepared the form for the next one instead
        // of closing it, which is why Escape follows.
        EXPECT_THAT(tela::linhas("grid"), ElementsAre());
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(impressos.ultimo().paginas[0].tamanho, QSizeF(210, 297));
    // Two copies come from the VIASDAV flag set at the start of the test.
    EXPECT_EQ(impressos.ultimo().vias, 2);
    const QString folha = TextoDoPdf(impressos.ultimo().pdf()).simplified();
    EXPECT_THAT(folha, testing::AllOf(Contem("80,00 -10,00 0,00 70,00"), Contem("[Cancelado]"), Contem("2.BEATRIZ")));

    tela::tecla(Qt::CTRL | Qt::Key_F);
    operador.responde("Confirma replicação", true);
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        EXPECT_EQ(tela::texto("edtTotalPlano"), "70,00");
        operador.liberara("Desc. Aplicado: 12,5%", 1);
        // Refusing the issue still saves the replica, but leaves it in position A, while the first
        // DAV, whose issue was confirmed, could be replicated.
        operador.responde("Confirma emissão do DAV?", false);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(davs(), ElementsAre("1|L|-10|70", "2|A|-10|70"));
    EXPECT_TRUE(operador.viu("Número DAV decorrente:  2."));
    // Leaving the form by Escape after the save must not create or announce a third DAV.
    EXPECT_FALSE(operador.viu("Número DAV decorrente:  3."));
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("DAV já replicado."));
    // The replaced DAV is reported apart from the total: 70,00 and 70,00, where adding both would
    // give the 140,00 that the printed list must not contain.
    EXPECT_EQ(tela::texto("BarraStatus").simplified(),
              "Total em 1 registro(s): 70,00 Replicados em 1 registro(s): 70,00");
    tela::clica("btnPrint");
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("1 Registro(s) em ORCAMENTO - A VISTA"), Contem("Replicados: 1 Registro(s)"),
                               testing::Not(Contem("140,00"))));
}

// The form stays open overnight. Emission must follow the clock at the moment of F7, and validity
// counts from it: 31/12/2026 plus 10 days is 10/01/2027.
TEST_F(TelasDeDav, OneForNobodyInParticularIsOfTheDayOnWhichItIsFinished)
{
    // Typed there by somebody whom the program had asked for one.
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '529.982.247-25' WHERE codigo = 999999");
    AjustaRelogio(QDateTime(QDate(2026, 12, 30), QTime(18, 0)));
    TFormDavReg form;
    tela::mostra(form);
    // Operation 1 asks for a validity, so the empty answers here are validity, customer and note.
    // The empty customer becomes 999999, and the document number stored in that record must
    // neither show in the form nor be printed.
    tela::digita("1\n\n\n\n1\n");
    EXPECT_EQ(tela::texto("edtNome") + tela::texto("edtCpfCgc"), "CONSUMIDOR FINAL");
    tela::digita("2\n\n\n\n\n\n");
    AjustaRelogio(QDateTime(QDate(2026, 12, 31), QTime(8, 0)));
    // Picks the entry at index 1 of the print choice, counting from 0, where index 0 is not to
    // issue. Passing std::nullopt, as most other tests do, dismisses the choice and leaves the DAV
    // saved without issuing it.
    operador.escolhera("DAV nº", OpcaoEscolhida{1});
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("31/12/2026 08:00"), testing::Not(Contem("529.982"))));
    EXPECT_THAT(linhas("SELECT resp, emissao::date, dtvalid FROM davpre"), ElementsAre("999999|2026-12-31|2027-01-10"));
}

// The missing document is reported as soon as the customer is chosen, yet the choice stays and
// typing goes on. Saving is what is blocked, so the same message comes a second time on F7 and
// davpre remains empty.
TEST_F(TelasDeDav, WhoeverHasNoCpfIsNamedBeforeTheFirstLineAndServedOnceSomebodyHasTypedIt)
{
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '' WHERE codigo = 2");
    const QString falta = "Não é possível finalizar um DAV sem registro de CPF/CNPJ.\nFavor atualizar o cadastro.\n"
                          "Ou use o cliente 999999, com o nome em Observação.";
    TFormDavReg form;
    tela::mostra(form);
    tela::digita("2\n2\n");
    EXPECT_THAT(operador.mensagens, ElementsAre(falta));
    EXPECT_EQ(tela::texto("edtResp") + " " + tela::foco(), "2 edtObs") << "the choice stands";
    tela::digita("\n1\n2\n\n\n\n\n\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens, ElementsAre(falta, falta));
    EXPECT_THAT(davs(), ElementsAre());

    // The record is corrected behind the open form. The next F7 succeeds without the customer
    // being typed again, so the check has to read the customer anew on saving rather than trust
    // what was loaded earlier.
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '234.567.810-08' WHERE codigo = 2");
    operador.escolhera("DAV nº", std::nullopt);
    tela::tecla(Qt::Key_F7);
    operador.mensagens.clear();
    tela::digita("2\n\nJOSE DA ESQUINA\n1\n2\n\n\n\n\n\n");
    EXPECT_THAT(operador.mensagens, ElementsAre());
    operador.escolhera("DAV nº", std::nullopt);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT resp, obs FROM davpre ORDER BY codigo"), ElementsAre("2|", "999999|JOSE DA ESQUINA"));
    // For customer 999999 the list shows the note in place of the registered name. Index 1 is the
    // second DAV saved.
    EXPECT_EQ(banco.AbreSQL(ConsultaDeDavs({.inicio = Hoje(), .fim = Hoje()}))[1]["nome"].texto(),
              "999999.JOSE DA ESQUINA");
}

// One open amount seven days overdue blocks the save. The loop tries both ways out that the
// message offers: the first pass changes to plan 1 and keeps operation 2, the second changes to
// operation 1 and keeps plan 2, giving "2|1" and "1|2".
TEST_F(TelasDeDav, AnOverdueCustomersOrderIsSavedAtSightOrAsAQuote)
{
    banco.ExecutaSQL(
        "INSERT INTO receber (codigo, resp, vencto, valor, valorab) VALUES (900, 2, current_date - 7, 5, 5)");
    TFormDavReg form;
    tela::mostra(form);
    for (const bool aVista : {true, false}) {
        tela::digita("2\n2\n\n2\n2\n\n\n\n\n\n");
        // Clears what the previous pass and the choice of customer left, so that the comparison
        // sees the answer to F7 alone.
        operador.mensagens.clear();
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(
            operador.mensagens,
            ElementsAre("Solicite Supervisão para análise cadastral do cliente.\n\n    - Posição Financeira.\n\n"
                        "Ou use outra Operação, ou um plano à vista."));
        if (aVista) {
            // Replaces the plan picker with a function that returns plan 1, so F6 changes the plan
            // without a window being opened.
            RegistraTela<TelaEscolhePlano>([](const auto&) { return 1; });
            tela::tecla(Qt::Key_F6);
        } else {
            tela::preenche("edtOp", "1\n");
        }
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(operador.viu("concluído com êxito.\nQuem cobra é o caixa, em Venda, Importar DAV."), !aVista);
    }
    EXPECT_THAT(linhas("SELECT davop, planove FROM davpre ORDER BY codigo"), ElementsAre("2|1", "1|2"));
}

// The configuration changes to a price table that doesn't exist while a DAV is being typed. Saving
// doesn't depend on it, but starting the next DAV does, so the form must report the failure and
// close with the first DAV already stored.
TEST_F(TelasDeDav, WhenTheNextOneCannotBeginTheFormClosesAndLeavesTheOneSaved)
{
    GravaConfig({{"AtTabPreco", "TRUE"}, {"AtCodDefaultTabela", "1"}});
    TFormDavReg form;
    tela::mostra(form);
    tela::digita("2\n1\n\n1\n2\n\n\n\n\n\n");
    GravaConfig("AtCodDefaultTabela", "99");
    operador.escolhera("DAV nº", std::nullopt);
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("Plano de Venda do código 99 não encontrado."));
    EXPECT_FALSE(form.isVisible());
    EXPECT_THAT(davs(), ElementsAre("1|A|0|20"));
}

// Opens the same DAV by F6, which only shows it and hides the save button, and then by F7, which
// edits it because Dav_AlterarEmitido is on.
TEST_F(TelasDeDav, AnIssuedDavIsSavedWhenEditedButNeverWhenViewedOrWithARefusedDiscount)
{
    GravaConfig("Dav_AlterarEmitido", "TRUE");
    abreLista();
    // The validity is moved to 20 days ago so that the save also has to renew it, which shows
    // later as 10 days from today.
    banco.ExecutaSQL("UPDATE davpre SET davop = 1, dtvalid = current_date - 20");
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        EXPECT_EQ(tela::texto("edtTotalPlano"), "35,00");
        EXPECT_FALSE(tela::controle("btnF7").isVisible());
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);

    tela::aoAbrir<TFormDavReg>([&](auto&) {
        tela::preenche("edtCodProd", "2\n\n\n10\n\n\n");
        tela::preenche("edtDesc", "50\n");
        tela::tecla(Qt::Key_F7);
        // Read while the form is still open: the refused discount must have stopped the whole
        // save, including the line just added.
        EXPECT_THAT(davs(), ElementsAre("1|E|-5|35"));
        tela::preenche("edtDesc", "0");
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F7);
    // 40,00 plus product 2 at 20,00 less its 10% is 58,00. The general discount was set back to 0,
    // and the position stays E because the DAV had already been issued.
    EXPECT_THAT(davs(), ElementsAre("1|E|0|58"));
    EXPECT_THAT(linhas("SELECT dtvalid - current_date FROM davpre"), ElementsAre("10"));
    banco.ExecutaSQL("UPDATE davpre SET posicao = 'F'");
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("já Finalizado"));
}

// Changing the customer of a stored DAV asks first. The test covers Enter alone, an explicit yes
// and a DAV that belonged to customer 999999, which changes hands without a question.
TEST_F(TelasDeDav, AStoredQuoteStaysWithItsCustomerUnlessSomebodySaysOtherwise)
{
    GravaConfig("Dav_AlterarEmitido", "TRUE");
    abreLista();
    const QString pergunta = "Este DAV é de MARIA APARECIDA SOUZA. Para outro cliente, feche-o e inclua outro na "
                             "lista (F5). Passar este para JOAO CARLOS PEREIRA?";
    // Opens the stored DAV for editing, runs the given steps and saves it. The steps run before
    // the answer to the print choice is scripted, so an operator that they replace must be
    // restored by the time they return.
    const auto edita = [&](const std::function<void()>& roteiro) {
        tela::aoAbrir<TFormDavReg>([&](auto&) {
            roteiro();
            operador.escolhera("DAV nº", std::nullopt);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
    };
    const auto dono = [&] { return linhas("SELECT resp FROM davpre").join(u' '); };
    edita([&] {
        // This operator answers with the default, as somebody who just presses Enter. UsaOperador
        // puts it in use until the end of the block, after which the scripted one answers again.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        tela::preenche("edtResp", "2\n");
        EXPECT_EQ(tela::texto("edtResp") + " " + tela::texto("edtNome"), "1 MARIA APARECIDA SOUZA");
        // Without Enter the customer is still pending in the box when F7 arrives. F7 has to settle
        // it first, so the question comes a second time and that save is abandoned.
        tela::preenche("edtResp", "2");
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(enter.perguntas, ElementsAre(pergunta, pergunta)) << "and what was meant for him is not saved";
    });
    EXPECT_EQ(dono(), "1");
    edita([&] {
        operador.responde(pergunta, true);
        tela::preenche("edtResp", "2\n");
    });
    EXPECT_EQ(dono(), "2");
    banco.ExecutaSQL("UPDATE davpre SET resp = 999999");
    edita([&] { tela::preenche("edtResp", "1\n"); });
    EXPECT_EQ(dono(), "1") << "a table that was nobody's";
}

// A replica replaces the DAV it came from, so giving it to another customer would end a quote that
// the first one could still use. The question is expected for an issued DAV, and not for one whose
// sale was cancelled.
TEST_F(TelasDeDav, AReplicaAsksBeforeAnotherCustomerEndsAQuoteThatCouldStillBeSold)
{
    abreLista();
    // Declared outside the helper so that its questions add up over both replicas. The final count
    // of 1 proves that the second asked nothing.
    SoTeclaEnter enter;
    const auto replicaPara = [&](const QString& cliente) {
        operador.responde("Confirma replicação", true);
        tela::aoAbrir<TFormDavReg>([&](auto&) {
            {
                // The inner block limits this operator to the change of customer. The print choice
                // after it is answered by the scripted operator.
                const UsaOperador usa(enter);
                tela::preenche("edtResp", cliente + "\n");
            }
            operador.escolhera("DAV nº", std::nullopt);
            tela::tecla(Qt::Key_F7);
            // The next one is nobody's yet.
            tela::preenche("edtResp", "1\n2\n");
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F7);
    };
    const auto donos = [&] { return linhas("SELECT posicao, resp FROM davpre ORDER BY codigo"); };
    replicaPara("2");
    EXPECT_THAT(enter.perguntas, ElementsAre(Contem("Este DAV é de MARIA APARECIDA SOUZA.")));
    EXPECT_THAT(donos(), ElementsAre("L|1", "A|1"));

    banco.executaRoteiro("INSERT INTO venda (codigo, cancelado) VALUES (9, localtimestamp);"
                         "UPDATE davpre SET posicao = 'F', nvenda = 9 WHERE codigo = 2");
    tela::mostra(lista.emplace());
    tela::tecla(Qt::CTRL | Qt::Key_F);
    // Goes down to the second DAV, the finalized one. The first is already in position L and
    // cannot be replicated again.
    tela::tecla(Qt::Key_Down);
    replicaPara("2");
    EXPECT_THAT(enter.perguntas, SizeIs(1)) << "the till doesn't sell it any more";
    EXPECT_THAT(donos(), ElementsAre("L|1", "L|1", "A|2"));
}

// Choosing a car also brings its owner. Car 4 belongs to customer 2, so typing its plate raises
// the question about passing the DAV on, and a no must undo both: customer 1 and car 3 remain.
TEST_F(TelasDeDav, AQuoteThatStaysWithItsCustomerKeepsHisCarToo)
{
    GravaConfig({{"Dav_AlterarEmitido", "TRUE"}, {"Servico", "TRUE"}, {"ServCtrl", "1"}});
    banco.ExecutaSQL(
        "INSERT INTO itemse (codigo, modelo, placa, pessoa) VALUES (3, 'FURGAO', '', 1), (4, 'SEDAN', 'ABC-1D23', 2)");
    abreLista();
    banco.ExecutaSQL("UPDATE davpre SET itemse = 3");
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        operador.responde("Passar este para JOAO CARLOS PEREIRA?", false);
        // The plate opens the search window, where F7 takes the car found.
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_F7); });
        tela::preenche("edtItemSe", "abc1d23\n");
        EXPECT_EQ(tela::texto("edtItemSe") + " " + tela::texto("edtItemSeNome"), "3 FURGAO");
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT resp, itemse FROM davpre"), ElementsAre("1|3"));
}

// At 00:20 a newly opened list still starts on the day before, so the DAV saved at 23:50 is found.
// At 06:00 a new list starts on the current day.
TEST_F(TelasDeDav, TheNightsTablesAreListedUntilTheMorning)
{
    AjustaRelogio(QDateTime(QDate(2026, 12, 30), QTime(23, 50)));
    tve_Venda mesa = documento("DAV", {ItemDe(1, 4, 10)});
    vnd_GravaDav(banco, mesa);
    AjustaRelogio(QDateTime(QDate(2026, 12, 31), QTime(0, 20)));
    tela::mostra(lista.emplace());
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("40,00")));
    AjustaRelogio(QDateTime(QDate(2026, 12, 31), QTime(6, 0)));
    tela::mostra(lista.emplace());
    EXPECT_EQ(tela::texto("edtDt1"), "31/12/2026");
}

// One list form is kept open while the clock passes two midnights. Its end date moves with the
// clock, both on refresh and on a new search, while its start remains on the Friday, so the counts
// go 1, 2, 3.
TEST_F(TelasDeDav, AListLeftOpenPastMidnightGoesOnToTheNewDayUnlessItsEndWasTyped)
{
    const auto grava = [&](const QDateTime& quando) {
        AjustaRelogio(quando);
        tve_Venda mesa = documento("DAV", {ItemDe(1, 4, 10)});
        vnd_GravaDav(banco, mesa);
    };
    const QDate sexta(2027, 1, 8);
    grava({sexta, QTime(23, 0)});
    tela::mostra(lista.emplace());
    tela::tecla(Qt::CTRL | Qt::Key_F);
    grava({sexta.addDays(1), QTime(0, 10)});
    tela::tecla(Qt::CTRL | Qt::Key_R);
    EXPECT_THAT(tela::linhas("dbGrid"), SizeIs(2));
    tela::tecla(Qt::Key_Escape);
    grava({sexta.addDays(2), QTime(0, 10)});
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(tela::linhas("dbGrid"), SizeIs(3));
    tela::tecla(Qt::Key_Escape);
    // Once the end is typed as the Saturday it is kept, although the clock is already on Sunday:
    // the third DAV drops out and 2 remain.
    tela::preenche("edtDt2", "09012027\n");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(tela::linhas("dbGrid"), SizeIs(2));
}

// Product 14 has a zero balance, yet neither the short stock window nor a supervisor is scripted,
// and codsup must end as 0.
TEST_F(TelasDeDav, WhatIsMadeAsItIsSoldIsNeverShortAndALineIsTypedRightAfterOneWasCancelled)
{
    GravaConfig("Ecf_ProdAuto", "TRUE");
    banco.executaRoteiro("UPDATE estqt SET qtl = 0 WHERE codprod = 14; UPDATE davop SET tratestoque = 3");
    TFormDavReg form;
    tela::mostra(form);
    tela::digita("2\n1\n\n1\n50*14\n\n\n\n\n\n");
    // Moves to the line in the grid so that F3 cancels it. The next code is typed without going
    // back to its box, which checks that the focus returns there by itself.
    tela::tecla(Qt::Key_Down);
    operador.responde("item nº 001", true);
    tela::tecla(Qt::Key_F3);
    tela::digita("40*14\n\n\n\n\n\n");
    operador.escolhera("DAV nº", std::nullopt);
    tela::tecla(Qt::Key_F7);
    // In davpre_i the letter F marks the line that stands, so the cancelled one of 50 is left out
    // and the line of 40 is the single result.
    EXPECT_THAT(linhas("SELECT quant, codsup FROM davpre_i WHERE posicao = 'F'"), ElementsAre("40|0"));
}

// While sale 9 stands, the finalized DAV cannot be replicated. Once the sale is cancelled, F7 on
// the list must start a replica, even with Dav_AlterarEmitido making F7 edit other DAVs.
TEST_F(TelasDeDav, ADavWhoseSaleWasCancelledIsReplicatedEvenWhereOthersAreEdited)
{
    GravaConfig("Dav_AlterarEmitido", "TRUE");
    abreLista();
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo) VALUES (9);
        UPDATE davpre SET posicao = 'F', nvenda = 9;
        INSERT INTO entrega (codigo, davpre, posicao) VALUES (1, 1, 'F'), (2, 1, 'B'))");
    EXPECT_EQ(falhaDe([&] { ConfirmaReplicacao(banco, 1); }), "Replicação permitida somente para DAV Emitido.");
    banco.ExecutaSQL("UPDATE venda SET cancelado = localtimestamp");
    operador.responde("substitui este, que é encerrado com a sua entrega cancelada.", true);
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        EXPECT_EQ(tela::texto("edtPosicao"), "Replicação");
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(davs(), ElementsAre("1|L|-5|35", "2|A|-5|35"));
    // Replacing the DAV cancels its delivery that was in position B, which becomes C. The one
    // already in F is left as it was.
    EXPECT_THAT(linhas("SELECT posicao FROM entrega ORDER BY codigo"), ElementsAre("F", "C"));
}

// With nothing listed, F7 asks for a number. Giving the first DAV number 70 while its internal
// code is 1 tells the two apart: 70 is found, 1 is not, and 2 is found but was not issued.
TEST_F(TelasDeDav, FromAnEmptyListADavIsReplicatedByTheNumberOnItsPaper)
{
    abreLista();
    banco.ExecutaSQL("UPDATE davpre SET codoff = 70");
    tve_Venda outro = documento("DAV", {ItemDe(1, 1, 10)});
    vnd_GravaDav(banco, outro);
    tela::tecla(Qt::Key_Escape);
    const auto replica = [](const QString& numero) {
        tela::aoAbrir<TFormPedeTexto>([&](auto&) { tela::digita(numero + "\n"); });
        tela::tecla(Qt::Key_F7);
    };
    operador.responde("Número:  70\n", false);
    replica("70");
    replica("1");
    replica("2");
    EXPECT_THAT(operador.mensagens,
                ElementsAre("Registro de DAV nº 1 não encontrado.",
                            "Replicação permitida somente para DAV Emitido.\nImprima-o antes (F8)."));
}

// The original keeps its validity of 20 days ago and the replica gets today plus 10. A validity
// that ends today has not passed, so ReplicaDoDav must copy it unchanged.
TEST_F(TelasDeDav, AReplicaOfAQuoteWhoseValidityPassedIsValidFromTodayAndAnyOtherKeepsIt)
{
    abreLista();
    banco.ExecutaSQL(
        "UPDATE davpre SET davop = 1, emissao = emissao - interval '30 days', dtvalid = current_date - 20");
    operador.responde("Confirma replicação", true);
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT posicao, dtvalid - current_date FROM davpre ORDER BY codigo"),
                ElementsAre("L|-20", "A|10"));
    banco.ExecutaSQL("UPDATE davpre SET dtvalid = current_date WHERE codigo = 2");
    EXPECT_EQ(ReplicaDoDav(banco, vnd_CarregaDavPre(banco, 2)).dtValid, Hoje());
}

// Editing a DAV after its validity offers today's prices, and yes is the default answer. The test
// also covers a refusal, a validity that ends today, prices that are already current and a DAV
// that was sold.
TEST_F(TelasDeDav, EnterAloneGivesALateQuoteTodaysPricesAndItsOldDiscounts)
{
    AjustaRelogio(QDateTime({2027, 1, 12}, {9, 0}));
    GravaConfig("Dav_AlterarEmitido", "TRUE");
    banco.ExecutaSQL("UPDATE davop SET dtvalid = '1', diasvalid = 10 WHERE codigo = 2");
    // The second has no price today, and the third costs less than its discount.
    tve_Venda dav = documento("DAV", {ItemDe(1, 100, 41.9_rs, {-10}), ItemDe(2, 1, 20), ItemDe(3, 1, 30, {-25})});
    vnd_CarregaPlano(banco, dav, 1);
    dav.total -= 5;
    dav.dtValid = Hoje();
    vnd_GravaDav(banco, dav);
    // At today's prices the first line becomes 100 x 46,90 - 10 = 4.680. The second has price 0
    // and keeps 20, the third would fall below its discount and keeps 30 - 25, so the total is
    // 4.705 - 5 = 4.700.
    banco.executaRoteiro("UPDATE estoque SET venda = CASE codigo WHEN 1 THEN 46.9 WHEN 2 THEN 0 ELSE 20 END;"
                         "UPDATE davpre SET posicao = 'E'");
    tela::mostra(lista.emplace());
    tela::tecla(Qt::CTRL | Qt::Key_F);
    // Sets the validity, then opens and saves the DAV by F7 alone, returning the row stored. The
    // operator passed in must be the one in use at that moment, since it is the one that will
    // receive the print choice.
    const auto abreESalva = [&](OperadorRoteirizado& vendedor, const QDate& validade) {
        vendedor.escolhera("DAV nº", std::nullopt);
        banco.ExecutaSQL("UPDATE davpre SET dtvalid = $1", {validade});
        tela::aoAbrir<TFormDavReg>([&](auto&) { tela::tecla(Qt::Key_F7); });
        tela::tecla(Qt::Key_F7);
        return linhas("SELECT total, descacres, dtvalid FROM davpre").first();
    };
    const QDate passada(2027, 1, 8);
    operador.responde("A validade terminou em 08/01/2027. Hoje são 4.700,00, e não 4.200,00. Atualizar os preços?",
                      false);
    // Refusing the prices still renews the validity, to 12/01 plus 10 days.
    EXPECT_EQ(abreESalva(operador, passada), "4200|-5|2027-01-22");
    SoTeclaEnter enter;
    const UsaOperador emUso(enter);
    // The last day still counts as valid, so the date is kept and no question is asked.
    EXPECT_EQ(abreESalva(enter, Hoje()), "4200|-5|2027-01-12");
    EXPECT_EQ(abreESalva(enter, passada), "4700|-5|2027-01-22");
    EXPECT_THAT(linhas("SELECT unitario, descacres FROM davpre_i ORDER BY seq"),
                ElementsAre("46.9|-10", "20|0", "30|-25"));
    EXPECT_THAT(enter.perguntas, SizeIs(1));
    EXPECT_EQ(abreESalva(enter, passada), "4700|-5|2027-01-22");
    EXPECT_THAT(enter.perguntas, SizeIs(1)) << "it has today's prices";
    GravaConfig("AtivaSeTempoTamanho", "TRUE");
    banco.executaRoteiro("UPDATE estoque SET venda = 50; UPDATE davpre SET posicao = 'F'");
    // The DAV is in position F and every product now costs 50. It is still saved, as the renewed
    // validity shows, but the prices agreed in the sale must not move.
    EXPECT_EQ(abreESalva(enter, passada), "4700|-5|2027-01-22") << "it was sold at these";
}

// The wording of the print choice depends on whether an issued DAV may still be edited, so that
// the seller knows the effect before choosing.
TEST_F(TelasDeDav, TheChoiceOfPrintSaysWhetherTheDavCanBeChangedAfterwards)
{
    // Keeps the options it was offered and then dismisses the choice. Since nothing is issued, the
    // same DAV can be offered again after the configuration changes.
    struct Leitor : OperadorRoteirizado {
        std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override
        {
            opcoes = escolha.opcoes;
            return std::nullopt;
        }
        QStringList opcoes;
    } leitor;
    const UsaOperador usa(leitor);
    tve_Venda dav = documento("DAV", {ItemDe(1, 4, 10)});
    vnd_GravaDav(banco, dav);
    EmiteDavGravado(banco, dav);
    EXPECT_THAT(leitor.opcoes,
                ElementsAre("&1.Não emitir o DAV.", Contem("A4 (Não permitindo edição no DAV)."),
                            Contem("A5 (Não permitindo edição no DAV).")));
    GravaConfig("Dav_AlterarEmitido", "TRUE");
    EmiteDavGravado(banco, dav);
    EXPECT_THAT(leitor.opcoes,
                ElementsAre("&1.Não emitir o DAV, permitindo a edição posterior.", Contem("A4."), Contem("A5.")));
}

// Changing the price table rebuilds the prices of lines already typed. Each of the three lines
// carries something different that has to survive it: a size and colour, a lot, and a package with
// a note.
TEST_F(TelasDeDav, LinesKeepTheirSizeLotPackageAndNoteThroughAChangeOfPriceTable)
{
    RegistraTelasDeEstoque();
    GravaConfig({{"Est_GradeCor", "TRUE"},
                 {"Grd_CodInicial", "29"},
                 {"EST_LOTE", "TRUE"},
                 {"EstEmbalagemPorItem", "TRUE"},
                 {"Dav_NotaAuxItem", "TRUE"},
                 {"AtTabPreco", "TRUE"},
                 {"AtCodDefaultTabela", "1"}});
    banco.ExecutaSQL("UPDATE davop SET lote = '1'");
    GravaConfig("EstLoteVencidoBloquear", "TRUE");
    // Spreads the validities by code: lot 1 ended two days ago and lot 3 ends today. Picking lot 1
    // therefore needs the supervisor's release scripted below.
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 3 + codigo");
    TFormDavReg form;
    tela::mostra(form);
    tela::digita("2\n1\n\n\n");
    const auto inclui = [](const QString& codigo) { tela::digita(codigo + "\n\n\n\n\n\n"); };

    operador.responde("Confirma seleção?", true);
    tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) { tela::digita("\n"); });
    inclui("10");
    operador.responde("Dados OK?", true);
    operador.liberara("Lote vencido em", 1);
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n"); });
    inclui("4*9");
    // The code on a box of product 8, which enters 12 units at 3,60 each.
    inclui("17899900000087");
    tela::tecla(Qt::Key_Down);
    tela::aoAbrir<TFormPadrao>([](auto&) {
        tela::digita("gelado");
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F2);
    // 49,90 + 4 x 3,50 + 12 x 3,60 = 107,10. The other table is 10% dearer, giving 54,89 + 4 x
    // 3,85 + 12 x 3,96 = 117,81.
    EXPECT_EQ(tela::texto("edtTotalPlano"), "107,10");

    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("tabela\n"); });
    operador.responde("Confirma alteração do plano", true);
    tela::tecla(Qt::Key_F6);
    operador.escolhera("DAV nº", std::nullopt);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT codprod, quant, unitario, descacres, grade, cor, lote, descricao_aux FROM davpre_i "
                       "ORDER BY seq"),
                ElementsAre("10|1|54.89|0|3|1|0|", "9|4|3.85|0|0|0|1|", "8|12|3.96|0|0|0|0|gelado"));
    EXPECT_THAT(linhas("SELECT planove, condicao, total FROM davpre"), ElementsAre("4|P|117.81"));
}

// After the box is read, Enter on the code box left as it stands keeps the box price of 43,20,
// which is 12 x 3,60. Typing the product's own code, 8, must drop the package and show the unit
// price of 4,00.
TEST_F(TelasDeDav, ACodeTypedAfterItsBoxWasScannedMeansUnits)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    TFormDavReg form;
    tela::mostra(form);
    tela::digita("2\n1\n\n1\n17899900000087\n");
    for (const auto& [digitado, preco] : {std::pair{"", "43,20"}, {"8", "4,00"}}) {
        Foca(&tela::controle("edtCodProd"));
        tela::digita(QString(digitado) + '\n');
        EXPECT_EQ(tela::texto("edtUnitario"), preco);
    }
}

// The notice is withdrawn by sending an empty message once the table is chosen. The fallback
// "none" tells an empty second message from one that was never sent.
TEST_F(TelasDeDav, TheNoticeThatAsksForAPriceTableGoesOnceItIsChosen)
{
    GravaConfig("AtTabPreco", "TRUE");
    TFormDavReg form;
    tela::mostra(form);
    EXPECT_EQ(operador.mensagens, QStringList("Selecione a tabela de preço para iniciar."));
    tela::digita("2\n1\n\n1\n");
    EXPECT_EQ(operador.mensagens.value(1, "none"), "");
}

// The price depends on the quantity of the product summed over the lines of the DAV. 5 units alone
// cost 3,00 each, and with 2 more the 7 units cost 2,70 on both lines.
TEST_F(TelasDeDav, EveryLineShowsThePriceOfWhatTheDavHasOfItsProduct)
{
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    banco.ExecutaSQL("UPDATE davop SET tratestoque = 1");
    TFormDavReg form;
    tela::mostra(form);
    tela::digita("2\n1\n\n1\n");
    tela::digita("5*12\n\n\n\n\n\n");
    tela::digita("12\n2\n");
    EXPECT_EQ(tela::texto("edtUnitario") + " " + tela::texto("edtSubtotal"), "2,70 5,40");
    tela::digita("\n\n\n\n");
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|2,70|13,50"), Contem("|2,70|5,40")));
    tela::fotografa(tela::atual(), "dav-por-quantidade");
    operador.responde("item nº 002", true);
    tela::tecla(Qt::Key_F3);
    // Cancelling the second line brings the sum back to 5, so the first must be priced again: 5 x
    // 3,00 is 15,00.
    EXPECT_THAT(tela::linhas("grid")[0], Contem("|3,00|15,00"));
}

// The supervisor's release is not enough by itself: a reason has to be given as well. F9 is tried
// first to show that an issued DAV cannot have its situation changed there.
TEST_F(TelasDeDav, CancellingNeedsASupervisorAndAReasonWhichTheDavThenShows)
{
    abreLista();
    operador.escolhera("Situação", OpcaoEscolhida{1});
    tela::tecla(Qt::Key_F9);
    EXPECT_TRUE(operador.viu("somente para DAV em posição Aberto"));
    // The first pass gives the release but no reason. The check at the top of the second pass then
    // proves that nothing was cancelled.
    for (const std::optional<QString>& motivo : {std::optional<QString>(), std::optional<QString>("DESISTIU")}) {
        EXPECT_THAT(davs(), ElementsAre("1|E|-5|35"));
        operador.liberara("Cancelamento de DAV.", 1);
        operador.motivara(motivo);
        tela::tecla(Qt::Key_F3);
    }
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("Cancelado")));
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        EXPECT_EQ(tela::texto("lblMotivo"), "Motivo: DESISTIU");
        tela::fotografa(tela::atual(), "dav-cancelado");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
}

// The list holds DAV 1 and a second one is typed from it by F5. The release asked for by F3 must
// name number 2, so the cursor has to have moved to the new DAV.
TEST_F(TelasDeDav, TheListStandsOnTheDavJustEnteredAndNamesTheOneToCancel)
{
    abreLista();
    tela::aoAbrir<TFormDavReg>([&](auto&) {
        tela::preenche("edtOp", "1\n");
        tela::preenche("edtResp", "4\n");
        tela::preenche("edtPlanove", "1\n");
        tela::preenche("edtCodProd", "2*5\n\n\n\n\n\n");
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
    operador.liberara("Cancelamento de DAV.|DAV nº 2 - ", 0);
    tela::tecla(Qt::Key_F3);

    // With these session flags on, the printed list names the branch next to the position filter.
    SessaoAtual().multiLojas = SessaoAtual().multiAnalise = true;
    tela::clica("btnPrint");
    EXPECT_THAT(impressos.texto().simplified(), Contem("Posição: Geral por " + PegaFilialAtual().nome));
}

// With no position filter a DAV set pending stays in the grid with its new position. When the list
// is restricted to open ones it leaves the grid, and the operator is told so.
TEST_F(TelasDeDav, ADavSetPendingByHandLeavesAListOfOpenOnesWhichSaysSo)
{
    tve_Venda outro = documento("DAV", {ItemDe(1, 1, 10)});
    vnd_GravaDav(banco, outro);
    abreLista();
    banco.ExecutaSQL("UPDATE davpre SET posicao = 'A'");
    // Acts on the DAV under the cursor. The answer and the choice are scripted anew for each use,
    // as each F9 consumes them.
    const auto adia = [&] {
        operador.escolhera("Situação", OpcaoEscolhida{1});
        operador.responde("?\nEnquanto não voltar a Aberto, o caixa não o encontra para cobrar.", true);
        tela::tecla(Qt::Key_F9);
    };
    adia();
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("Pendente"), Contem("Aberto")));

    banco.ExecutaSQL("UPDATE davpre SET posicao = 'A'");
    tela::tecla(Qt::Key_Escape);
    ComboBoxLocate(&tela::controle<TCombo>("boxPosicao"), "Aberto");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    const QString saiu = "O registro saiu da lista: já não atende à pesquisa.";
    adia();
    // The one that left was the first row, of 10,00. The cursor then stands on the other, so the
    // next use empties the list, and an empty list unlocks its filters again.
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("35,00")));
    adia();
    EXPECT_TRUE(tela::controle("boxPosicao").isEnabled()) << "nothing is listed any more";
    EXPECT_THAT(operador.mensagens, ElementsAre(saiu, saiu));
}

// Runs a table of filters over two DAVs. Each filter is first searched with its field empty, to
// see the request for it, and then filled with a value that matches just the DAV of 35,00.
TEST_F(TelasDeDav, EachFilterOfTheListAsksForWhatItNeedsAndFindsItsDav)
{
    GravaConfig({{"Ecf_Vendor", "TRUE"}, {"AtPedInfoRep", "TRUE"}});
    tve_Venda outro = documento("DAV", {ItemDe(1, 1, 10)});
    vnd_GravaDav(banco, outro);
    abreLista();
    EXPECT_EQ(tela::linhas("dbGrid").size(), 2);
    // Derives the values from the internal code so that the two DAVs differ in each filtered
    // column. For code 2 this gives representative 10 and number 1234567.
    banco.executaRoteiro("UPDATE davpre SET resp = codigo, coduser = codigo, vendor = codigo, reptante = codigo + 8,"
                         "                  codoff = codigo + 1234565");
    const struct {
        QString filtro, campo, digitado, nome;
    } casos[] = {{"Cliente", "edtCodFiltro", "2\n", "JOAO CARLOS PEREIRA"},
                 {"Faixa de Valores", "edtV1", "30\n40\n", ""},
                 {"Número", "edtCodFiltro", "1234567\n", ""},
                 {"Operador", "edtCodFiltro", "2\n", "MARCOS CAIXA"},
                 {"Vendedor", "edtCodFiltro", "2\n", "BEATRIZ ROCHA"},
                 {"Representante", "edtCodFiltro", "10\n", "ROBERTO ALVES REPRESENTACOES"}};
    for (const auto& [filtro, campo, digitado, nome] : casos) {
        tela::tecla(Qt::Key_Escape);
        ComboBoxLocate(&tela::controle<TCombo>("boxFiltro"), filtro);
        tela::tecla(Qt::CTRL | Qt::Key_F);
        // The range filter has two boxes and complains about the first by its own label, while the
        // others use the name of the filter.
        const QString pedido = campo == "edtV1" ? "Valor Inicial" : filtro;
        EXPECT_TRUE(operador.viu("Favor informar o campo \"" + pedido + "\".")) << filtro.toStdString();
        tela::preenche(campo, digitado);
        EXPECT_EQ(tela::texto("edtNomeFiltro"), nome);
        // The name box is shown when the filter resolves a code to a name, so it has to stay
        // hidden for a number or a range of values.
        EXPECT_EQ(tela::controle("edtNomeFiltro").isVisible(), !nome.isEmpty());
        tela::tecla(Qt::CTRL | Qt::Key_F);
        EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("35,00"))) << filtro.toStdString();
    }
}

// A seller parameter of 0 means no restriction and no notice. With 2, the list opens with the
// notice that explains why other DAVs are absent.
TEST_F(TelasDeDav, WhoSeesOnlyHisSellersDavsIsToldWhereTheOthersAre)
{
    for (const char* vendedor : {"0", "2"}) {
        SessaoAtual().usuario.direitos.defineParametro("VENDOR", vendedor);
        tela::mostra(lista.emplace());
        EXPECT_EQ(tela::texto("lblTitle2"),
                  *vendedor == '0' ? ""
                                   : "Só os DAV do seu vendedor. Os outros estão no caixa, em Venda, Importar DAV.");
    }
    tela::fotografa(*lista, "davs-de-um-vendedor");
}

// The list starts with a period of today alone. Seven days before 05/01/2027 is 29/12/2026, so the
// customer filter finds nothing until the start date goes back that far, and the message states
// the period searched.
TEST_F(TelasDeDav, LastWeeksQuoteIsAskedForByItsCustomerInAWiderPeriod)
{
    AjustaRelogio(QDateTime({2027, 1, 5}, {10, 0}));
    abreLista();
    banco.ExecutaSQL("UPDATE davpre SET emissao = emissao - interval '7 days'");
    tela::tecla(Qt::Key_Escape);
    ComboBoxLocate(&tela::controle<TCombo>("boxFiltro"), "Cliente");
    tela::preenche("edtCodFiltro", "1\n");
    EXPECT_EQ(tela::texto("edtNomeFiltro"), "MARIA APARECIDA SOUZA");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(operador.mensagens, ElementsAre("Registro não encontrado.\nPeríodo: 05/01/2027 a 05/01/2027."));
    tela::preenche("edtDt1", "29122026\n");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("35,00")));
}

// Covers the filter by customer, the print of a chosen number of copies and the report with costs,
// all on the 35,00 DAV.
TEST_F(TelasDeDav, TheListFiltersByCustomerAndPrintsTheCopiesAskedAndTheCosts)
{
    SessaoAtual().usuario.direitos.proibe("nOutDesabCustoProd");
    GravaConfig("OpPrintDav", "3");
    abreLista();
    tela::tecla(Qt::Key_Escape);
    tela::controle<TCombo>("boxFiltro").setCurrentText("Cliente");
    tela::preenche("edtCodFiltro", "1\n");
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("1 registro(s):  35,00"));
    // Option 0 with the text "3" asks for three copies, read back from the print destination two
    // lines below.
    operador.escolhera("de R$ 35,00", OpcaoEscolhida{0, "3"});
    tela::tecla(Qt::Key_F8);
    EXPECT_EQ(impressos.registros.last().destino->copias, 3);
    EXPECT_THAT(impressos.texto(), testing::Not(testing::AnyOf(Contem("CANCELADO"), Contem("VÁLIDO ATÉ"))));
    // Neither the mark of a replaced DAV nor a validity was on the first print. Setting both in
    // the table makes them appear, so the print reads the stored DAV again.
    banco.ExecutaSQL("UPDATE davpre SET posicao = 'L', dtvalid = '2027-01-05'");
    operador.escolhera("de R$ 35,00", OpcaoEscolhida{0, "1"});
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(impressos.texto(), testing::AllOf(Contem("PEDIDO - SUBSTITUÍDO"), Contem("VÁLIDO ATÉ: 05/01/2027")));
    banco.ExecutaSQL("UPDATE estoque SET custo = 8 WHERE codigo = 1");
    tela::tecla(Qt::Key_F10);
    // Cost is 4 x 8,00 = 32,00, which leaves 3,00. That is 8,57% of the 35,00 sold and 9,38% of
    // the cost.
    EXPECT_THAT(impressos.texto().simplified(),
                testing::AllOf(Contem("35,00 32,00 3,00 8,57 9,38"), Contem("Mrg. Venda: 8,57% Mrg. Custo: 9,38%")));
    tela::fotografa(*lista, "dav-lista");
    EXPECT_LE(lista->width(), 1024);
}

// The delivery is created from the list and then opened again. The long district name checks that
// it is stored whole.
TEST_F(TelasDeDav, ADeliveryRefusesImpossibleQuantitiesAndKeepsItsPhoneWhenReopened)
{
    const QString bairro = "CONJUNTO HABITACIONAL PREFEITO JOSE DE CARVALHO";
    banco.ExecutaSQL("UPDATE cliente SET bairro = $1", {bairro});
    abreLista();
    tela::aoAbrir<TFormVndEntregaReg>([&](auto&) {
        operador.responde("Nenhum item está marcado para entrega", false);
        tela::tecla(Qt::Key_F7);
        // The quantity is asked again after each refusal, so three scripts are queued and used in
        // order. The DAV has 4 units: 1.000 and -1 are turned down and 3 is accepted.
        for (const char* quant : {"1.000\n", "-1\n", "3\n"})
            tela::aoAbrir<TFormPedeTexto>([quant](auto&) { tela::digita(quant); });
        tela::digita("\n");
        tela::preenche("edtFone", "11999990000");
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::CTRL | Qt::Key_E);
    const Sql entregas = "SELECT posicao, fone, endereco, qtentregar FROM entrega JOIN entrega_i USING (codigo)";
    EXPECT_THAT(linhas(entregas), ElementsAre("B|11999990000|RUA DAS ACACIAS Nº 120|3"));

    tela::aoAbrir<TFormVndEntregaReg>([&](auto&) {
        // Option 1 removes the items from the delivery. The quantity becomes 0 and the position N,
        // but the phone typed the first time remains.
        operador.escolhera("Seleção de Item", OpcaoEscolhida{1});
        tela::tecla(Qt::Key_F6);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::CTRL | Qt::Key_E);
    EXPECT_THAT(linhas(entregas), ElementsAre("N|11999990000|RUA DAS ACACIAS Nº 120|0"));
    EXPECT_THAT(linhas("SELECT bairro FROM entrega"), ElementsAre(bairro));
}

// Types a DAV that starts from the vehicle. Vehicle 3 belongs to customer 4, who is accepted with
// Enter and is stored in resp.
TEST_F(TelasDeDav, AServiceOrderTakesTheVehiclesOwnerItsEmployeesAndASupervisorForShortStock)
{
    GravaConfig({{"Servico", "TRUE"},
                 {"ServCtrl", "1"},
                 {"Ecf_Vendor", "TRUE"},
                 {"AtPedInfoRep", "TRUE"},
                 {"OpDefaultDav", "1"},
                 {"AtTabPreco", "TRUE"},
                 {"AtCodDefaultTabela", "1"},
                 {"Dav_IndicadorDescAcresItem", "TRUE"}});
    banco.executaRoteiro(
        "INSERT INTO itemse (codigo, modelo, pessoa) VALUES (3, 'FURGAO', 4); UPDATE estqt SET qtl = 0 WHERE codprod = 1;"
        "UPDATE davop SET tratestoque = 4 WHERE codigo = 1");
    TFormDavReg form;
    tela::mostra(form);
    // Stops one Enter short of finishing the service line, since that key opens the employee
    // window, whose script is registered first.
    tela::preenche("edtItemSe", "3\n\n1\n10\n\n\n1\n\n\n\n\n\n16\n\n\n\n\n");
    tela::fotografa(form, "dav-servico");
    tela::aoAbrir<TFormVendaItem_Funcionario>([](auto&) {
        tela::digita("2\n100\n");
        tela::tecla(Qt::Key_F7);
    });
    tela::digita("\n");
    // A validity in the past is refused on F7 before the short stock window appears. Otherwise a
    // supervisor would be called for a DAV that cannot be saved yet.
    tela::preenche("edtDtValid", FormataData(Hoje().addDays(-1)) + "\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("Data de validade não pode ser menor que emissão.")) << "before the supervisor is called";
    tela::preenche("edtDtValid", FormataData(Hoje()) + "\n");
    tela::aoAbrir<TFormItensSemEstoque>([&](auto&) {
        EXPECT_EQ(tela::linhas("grid").size(), 1);
        operador.liberara("Saldo em estoque", 1);
        operador.escolhera("DAV nº", std::nullopt);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT davop, resp, itemse, reptante, total FROM davpre"), ElementsAre("1|4|3|10|25"));
    EXPECT_THAT(linhas("SELECT seq, funario, fracao FROM davpre_if"), ElementsAre("2|2|100"));
}

// F6 goes on only when no short line is left. It is refused first with nothing done and again
// after the second line is deleted, and passes once the first is cut to its balance.
TEST_F(TelasDeDav, AnOrdersShortLinesAreCutToTheBalanceOrDeletedBeforeItGoesOn)
{
    tve_Venda pedido = documento("PE", {ItemDe(1, 101, 10), ItemDe(2, 500, 20)});
    tela::aoAbrir<TFormItensSemEstoque>([&](auto&) {
        operador.responde("Confirma exclusão?", true);
        operador.responde("utilizar o saldo", true);
        operador.liberara("Saldo em estoque", 1);
        for (const Qt::Key tecla : {Qt::Key_F6, Qt::Key_Down, Qt::Key_F3, Qt::Key_F6, Qt::Key_F5, Qt::Key_F6})
            tela::tecla(tecla);
    });
    EXPECT_TRUE(vnd_ChecaLiberacaoItensFinal(banco, pedido, {.supervisor = false, .acoes = true}));
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("Nenhuma ação"), Contem("Ainda há item")));
    // 100 units at 10,00: the first line went from 101 to 100 and the second, of 500 units, is
    // gone.
    EXPECT_EQ(pedido.total, 1000_rs);
}

// Calls the search source directly, without a window. The hyphen is ignored on both sides, part of
// a plate is enough, and an empty text must still return the car whose plate is NULL, making 3.
TEST_F(TelasDeDav, ACarIsFoundByItsPlateWithTheHyphenOrWithout)
{
    GravaConfig({{"Servico", "TRUE"}, {"ServCtrl", "1"}});
    banco.ExecutaSQL("INSERT INTO itemse (codigo, modelo, placa) "
                     "VALUES (1, 'FURGAO', 'ABC-1D23'), (2, 'SEDAN', NULL), (3, 'GOL', 'ABC-1234')");
    const FonteDeConsulta carros = ConsultaDaTabela(banco, TabelaDeItensSe());
    for (const auto& [digitado, achados] : {std::pair("abc1d23", 1), {"ABC-1D23", 1}, {"1234", 1}, {"abc", 2}, {"", 3}})
        EXPECT_EQ(carros.pagina({.coluna = carros.colunaDeBusca, .texto = digitado}, 0, 9).size(), achados) << digitado;
}

// Registers a type, then a vehicle of that type, which takes its model name from it. The same form
// is later used for an animal by changing ServCtrl.
TEST_F(TelasDeDav, ALinkedVehicleNeedsItsPlateAndAnAnimalShowsItsAge)
{
    GravaConfig({{"Servico", "TRUE"}, {"ServCtrl", "1"}, {"OsVincularModeloCadastro", "TRUE"}});
    TFormRegItemSeTipo tipo(-1);
    tela::mostra(tipo);
    tela::preenche("edtNome", "FURGAO");
    operador.responde("Confirma", true);
    tela::tecla(Qt::Key_F7);

    TFormRegItemSe veiculo(-1);
    tela::mostra(veiculo);
    tela::preenche("edtCodItemSeTipo", "1\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("\"Cliente\""));
    tela::preenche("edtPessoa", "1\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("A placa é obrigatória!"));
    // Typed with no box named: the refusal must have left the focus on the plate. The hyphen is
    // added when it is stored.
    tela::digita("abc1d23");
    tela::fotografa(veiculo, "veiculo");
    operador.responde("Confirma", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT modelo, placa, sexo, pessoa, codfil FROM itemse"), ElementsAre("FURGAO|ABC-1D23||1|1"));

    banco.ExecutaSQL("INSERT INTO davpre (codigo, itemse) VALUES (900, 1)");
    // Opened without -1, these forms stand on the record already registered, and F3 tries to
    // delete it. Both attempts must fail, since the vehicle is used by a DAV and the type by the
    // vehicle.
    const auto exclui = [&](TFormReg&& cadastro) {
        tela::mostra(cadastro);
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
    };
    exclui(TFormRegItemSe());
    EXPECT_TRUE(operador.viu("Há DAVs ou vendas vinculados a ele."));
    exclui(TFormRegItemSeTipo());
    EXPECT_TRUE(operador.viu("Há cadastros deste tipo."));
    EXPECT_THAT(linhas("SELECT i.codigo, t.codigo FROM itemse i JOIN itemsetipo t ON t.codigo = i.coditemsetipo"),
                ElementsAre("1|1"));

    GravaConfig({{"ServCtrl", "2"}, {"OsVincularModeloCadastro", ""}});
    TFormRegItemSe animal(-1);
    tela::mostra(animal);
    tela::preenche("edtNascimento", FormataData(Hoje().addYears(-3)) + "\n");
    EXPECT_EQ(tela::texto("lblIdade"), "Idade: 3");

    // Without this right the screen must not open at all, so the failure is caught from the call
    // that opens it.
    SessaoAtual().usuario.direitos.proibe("NCADITEMSE");
    EXPECT_THAT(falhaDe([] { AbreTela(TelaCadastroItemSe{-1}); }), Contem("Área Restrita"));
}
