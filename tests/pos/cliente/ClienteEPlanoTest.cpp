/*
 * Drives the till's customer and plan dialogs, the credit checks behind them and the closing of
 * sales, by typing keys as a cashier would. A handler given to tela::aoAbrir runs when that form
 * opens, so it has to be registered before the call that opens it, and handlers nest as the forms
 * do. Answers from the operator and the supervisor are likewise queued ahead of the question.
 * Results are then read from the sale in memory, the main display, the till's own tables or the
 * server's database. Changes made to the server by SQL are followed by publica() where the till's
 * own copy is to agree with them.
 */
#include "core/Sessao.h"
#include "core/Usuarios.h"
#include "core/forms/FormConsulta.h"
#include "finance/cliente/SenhaCliente.h"
#include "finance/support/Titulos.h"
#include "offline/forms/FormConDbf.h"
#include "pos/Reinicio.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/cliente/FormAvisoLimiteExcedido.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/itens/LancaProduto.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/itens/Restauracao.h"
#include "pos/pagamento/Telas.h"
#include "pos/support/TesteComPagamento.h"
#include "sales/ClienteDaVenda.h"
#include "support/Tela.h"
#include "till_state/Modo.h"
#include "till_state/forms/FormLiberacaoSupervisorECF.h"

// The customer codes below stand for the credit situations that the tests choose between. In the
// test bodies, tela:: names the namespace that types keys and reads forms, while tela. reads the
// till's main display; the two can share a name because lookup before :: ignores variables.
class ClienteEPlano : public TesteComPagamento {
protected:
    static constexpr int maria = 1; ///< A limit of 1,000.
    static constexpr int joao = 2;  ///< A limit of 200.
    static constexpr int ana = 3;   ///< Blocked.

    // Must be called before the action that is to be blocked, since it registers a handler and
    // opens nothing itself. The notice has to give the reason and the way out, which is to erase
    // the customer's code. Callers then expect Abortado from the blocked call.
    void esperaBloqueio(const char* motivo)
    {
        // Captured by copy because the handler runs after this function has returned, when a
        // reference to motivo would dangle.
        tela::aoAbrir<TFormAvisoLimiteExcedido>([=](auto&) {
            EXPECT_EQ(tela::texto("lblMotivo"), motivo);
            EXPECT_THAT(tela::texto("lblSaida"), Contem("apague o código dele"));
            tela::tecla(Qt::Key_Escape);
        });
    }
};

// The cash path must not depend on the server, so the result is looked for in the till's own
// table. The sale goes to the unregistered consumer even though a CPF was typed; the document is
// kept beside it.
TEST_F(ClienteEPlano, ACashSaleNeedsOneKeyAndMayTakeACpfEvenWithTheServerGone)
{
    const int numero = abreVenda({45_rs});
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        // The first Enter leaves the customer empty. The CPF then fails on its last digit: the
        // weighted sum of the first ten digits is 225, which leaves 5 when divided by 11, and 11 -
        // 5 = 6, not 7. Focus therefore stays on the field until the right number is entered.
        tela::digita("\n12345670917\n");
        EXPECT_EQ(tela::foco(), "edtCpfCgc");
        tela::preenche("edtCpfCgc", "12345670916");
        // Closed while the dialog is open, so that confirming the terms, paying and recording the
        // sale have to do without the server.
        banco.fecha();
        tela::aoAbrir<TFormFormaPagto>([&](auto&) {
            tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
            operador.responde("Confirma emissão do comprovante?", false);
            tela::digita("1");
        });
        tela::tecla(Qt::Key_F7);
    });
    FinalizaOperacao(pdv);

    const VendaDbf gravada = *base.venda.localiza(&VendaDbf::codigo, numero);
    EXPECT_EQ(gravada.resp, consumidorSemCadastro);
    EXPECT_EQ(gravada.cpfcgc, "12345670916");
    EXPECT_EQ(gravada.condicao, "1");
    EXPECT_EQ(linhasDe(numero), QStringList{"DN 45,00"});
}

// One pass through the dialog with its optional fields switched on. The first F7 fails on the
// password and must leave the sale untouched; the second succeeds with the other fields still as
// typed.
TEST_F(ClienteEPlano, ATermSaleTakesCardPasswordSellerDependantAndTheSupervisorsInstalments)
{
    for (const char* chave : {"Ecf_PlanoVeAtivo", "Ecf_Vendor", "EcfInformarNumInterno", "PdvGerarBoleto"})
        configura(chave, "TRUE");
    GravaSenhaLibCompra(banco, maria, CodificaSenhaCliente("4321"), OperacaoSenha::Implementacao);
    abreVenda({300_rs});
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        EXPECT_EQ(tela::texto("edtPlano"), "1. A VISTA");
        tela::digita(CodBarrasCliente("1") + '\n');
        EXPECT_EQ(tela::texto("edtNomeCliente"), "MARIA APARECIDA SOUZA");
        tela::tecla(Qt::Key_Down);
        tela::digita("\n3\n");
        EXPECT_EQ(tela::texto("edtParcelas"), "3");
        // Enter walks the fields in order: 5 instalments, a wrong password, a space that ticks the
        // boleto, seller 2 and internal number 77. A field added to the dialog or moved within it
        // shifts what these keys reach.
        tela::digita("5\n1111\n \n2\n77");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Senha do cliente não confere."));
        // Still -1, so no part of the terms reaches the sale before the dialog is accepted as a
        // whole.
        EXPECT_EQ(venda.plano.codigo, -1);

        tela::preenche("edtSenha", "4321");
        // The plan proposed 3 instalments and 5 were typed, which takes a release. The second
        // argument is the supervisor who grants it; 0 stands for a refusal, as in the discount
        // test.
        operador.liberara("Parcelamento acima", 1);
        tela::tecla(Qt::Key_F7);
    });
    ASSERT_TRUE(TFormPlanoVenda(pdv).exibe());

    EXPECT_EQ(venda.condicao, CondicaoPagto::APrazo);
    EXPECT_EQ(std::tuple(venda.plano.codigo, venda.nParcelas, venda.dependente, venda.numeroInterno),
              std::tuple(3, 5, 1, 77));
    EXPECT_EQ(venda.nomeVendedor, "BEATRIZ ROCHA");
    EXPECT_TRUE(venda.emitirBoleto);
    // The open sale already counts against the limit: 1,000 - 300 = 700.
    EXPECT_EQ(tela.limiteCliente, "Limite:  1.000,00 | Disponível:  700,00");
}

// Reads the same customer from the server and then from the till's copy, and compares the fields
// as one tuple. A field filled by one source and forgotten in the other makes the tuples differ.
TEST_F(ClienteEPlano, TheServerIsAskedForACustomerOnceAndTellsWhatTheTillsCopyDoes)
{
    constexpr int restaurante = 4;
    GravaSenhaLibCompra(banco, restaurante, CodificaSenhaCliente("4321"), OperacaoSenha::Implementacao);
    banco.ExecutaSQL("UPDATE cliente SET planove = 3, at_funario = 2 WHERE codigo = 4");
    publica();
    const auto le = [&] {
        const ClienteDoCaixa c = CarregaClienteDoCaixa(caixa, restaurante).value();
        return std::tuple(c.nome, c.cpfCgc, c.senha, c.segto, c.descVnd, c.planoHabitual, c.vendedorHabitual);
    };
    int perguntas = 0;
    // The hook counts statements and is taken off right after the reading, so that later ones are
    // not counted. Name, password, segment, plan and seller must come from a single query.
    banco.aoExecutar = [&](const QString&) { ++perguntas; };
    const auto doServidor = le();
    banco.aoExecutar = nullptr;
    EXPECT_EQ(perguntas, 1);
    EXPECT_FALSE(CarregaClienteDoCaixa(caixa, 404));
    AtivaModoOffLine(caixa);
    EXPECT_EQ(doServidor, le());
}

// Items opened by abreVenda add up within the same sale, so the first check sees 150 and the
// second 150 + 50 = 200. The 5 per cent discount is absent at 150 and there at 200. The conditions
// are set again after the items because the discount depends on the total.
TEST_F(ClienteEPlano, TheSegmentGivesItsDiscountFromItsMinimumAndBlocksItsSpecies)
{
    abreVenda({150_rs});
    DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = 4}});
    EXPECT_EQ(venda.cliente.desconto, 0);
    abreVenda({50_rs});
    DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = 4}});
    EXPECT_EQ(venda.cliente.desconto, 5);
    // A change of customer must take the former one's discount away and bring the new one's
    // blocked means of payment.
    DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = 6}});
    EXPECT_EQ(venda.cliente.desconto, 0);
    EXPECT_TRUE(venda.especiesBloqueadas.CH);

    // Empty conditions fall back on the record of the unregistered consumer, so a segment given to
    // that record governs sales without a customer too.
    banco.ExecutaSQL("UPDATE cliente SET segto = 3 WHERE codigo = $1", {consumidorSemCadastro});
    publica();
    abreVenda({50_rs});
    DefineCondicoesDaVenda(pdv, {});
    EXPECT_TRUE(venda.especiesBloqueadas.CH) << "the shop takes no cheques from strangers";
    EXPECT_EQ(venda.cliente.nome, "VENDA A VISTA");
}

// Two items of 150 make 300, and 5 per cent off leaves the 285 expected below. The customer was
// copied when the sale stood at 150, under the discount's minimum, so the discount has to be
// worked out at closing. The seller comes from the cashier's VENDOR parameter, as no one types
// one.
TEST_F(ClienteEPlano, AQuickCashSaleHasItsBuyersDiscountAndDocumentAndTheCashiersSeller)
{
    configura("Ecf_Vendor", "TRUE");
    configura("Ecf_ObsFinalVnd", "TRUE");
    SessaoAtual().usuario.direitos.defineParametro("VENDOR", "2");
    constexpr int restaurante = 4;
    const int numero = abreVenda({150});
    DefineClienteDaVenda(caixa, {.cliente = restaurante});
    const tConsumidorFinal informado = venda.cliente;
    abreVenda({150});
    venda.cliente = informado;
    venda.cliente.cpfcgc.clear(); // Their registration is corrected only now.

    // Tries to close the sale in cash. An empty text leaves the proposed 285,00 as it is, whereas
    // 200 falls 85 short. Protege keeps the failure from ending the test, so the message can be
    // read afterwards and the same sale tried again.
    const auto entrega = [&](const QString& dinheiro) {
        tela::aoAbrir<TFormPagtoDN>([=](auto&) {
            EXPECT_EQ(tela::texto("edtValor"), "285,00");
            tela::digita(dinheiro);
            tela::tecla(Qt::Key_F7);
        });
        Protege([&] { FinalizaEmDinheiro(pdv); });
    };
    entrega("200");
    EXPECT_TRUE(operador.viu("Faltam R$ 85,00"));
    // Giving up at the remarks screen, after the money was accepted, must leave the sale open with
    // its customer. The later registration replaces this one and lets the sale through.
    RegistraTela<TelaObservacaoDaVenda>([](const auto&) -> void { throw Abortado(); });
    entrega({});
    EXPECT_EQ(venda.cliente.codigo, restaurante) << "the sale is still open";
    RegistraTela<TelaObservacaoDaVenda>([](const auto&) {});
    operador.responde("Confirma emissão do comprovante?", false);
    entrega({});

    const VendaDbf gravada = *base.venda.localiza(&VendaDbf::codigo, numero);
    EXPECT_EQ(std::tuple(gravada.resp, gravada.valor, gravada.vendor), std::tuple(consumidorSemCadastro, 285, 2));
    // The document was cleared from the sale above, so the number that reaches the server has to
    // be taken from the customer's registration.
    ExportaMovimento(caixa, true);
    EXPECT_EQ(central("SELECT cpfcgc FROM venda"), "22333444000181");
}

// Seven instalments are refused outright for plan 3, with no release asked. The customer named in
// the same call must not stay on the display, or the cashier would take the sale to be theirs.
TEST_F(ClienteEPlano, ACustomerWhomTheSaleDoesNotGetLeavesTheScreen)
{
    configura("Ecf_PlanoVeAtivo", "TRUE");
    abreVenda({300});
    EXPECT_THAT(
        falhaDe([&] { DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = maria}, .plano = 3, .parcelas = 7}); }),
        Contem("Número de parcelas excede"));
    EXPECT_EQ(std::tuple(tela.clienteVisivel, tela.limiteCliente), std::tuple(false, QString()));
}

// The dialog has to tell a seller and plan brought by the customer from those typed by the
// cashier. The former go when the customer is changed; the latter survive it.
TEST_F(ClienteEPlano, ASellerAndAPlanGoWithTheCustomerWhoBroughtThemAndWhatWasTypedStays)
{
    configura("Ecf_PlanoVeAtivo", "TRUE");
    configura("Ecf_Vendor", "TRUE");
    banco.ExecutaSQL("UPDATE cliente SET planove = 3, at_funario = 2 WHERE codigo = 1");
    abreVenda({50});
    // The Enter makes the dialog look the customer up, so the seller and plan are read after that
    // customer's habits have been applied.
    const auto comCliente = [](const QString& cliente) {
        tela::preenche("edtCliente", cliente + '\n');
        return tela::texto("edtVendedor") + '|' + tela::texto("edtPlano");
    };
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        EXPECT_EQ(tela::foco(), "edtCliente");
        EXPECT_EQ(comCliente("1"), "2|3. CREDIARIO EM 3X");
        EXPECT_EQ(comCliente("2"), "|1. A VISTA");
        tela::preenche("edtVendedor", "1\n");
        tela::preenche("edtPlano", "2");
        // Customer 1 would bring seller 2 and plan 3, but seller 1 and plan 2 were typed and stay.
        EXPECT_EQ(comCliente("1"), "1|2. 30 DIAS");
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(TFormPlanoVenda(pdv).exibe());

    // These are the customer's own habits, now coming from the sale instead of the dialog. They
    // must still count as brought by the customer and leave when customer 2 is entered.
    DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = maria}, .plano = 3, .vendedor = 2, .parcelas = 3});
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        EXPECT_EQ(tela::foco(), "edtPlano");
        EXPECT_EQ(comCliente("2"), "|1. A VISTA") << "also after a payment given up";
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(TFormPlanoVenda(pdv).exibe());
    tela::aoAbrir<TFormClienteVenda>([&](auto&) {
        EXPECT_EQ(tela::foco(), "edtCliente");
        tela::digita("2\n");
        tela::tecla(Qt::Key_F7);
    });
    InformaCliente(pdv);
    const CondicoesDaVenda proposta = CondicoesPropostas(pdv);
    EXPECT_EQ(std::tuple(proposta.comprador.cliente, proposta.vendedor, proposta.plano), std::tuple(joao, 0, 1));
}

// A sale proposed on terms opens at the dependant field, so that the cashier settles whose debt it
// is. Without terms, or once they are confirmed, it opens at the terms. Both rules are run with
// plans switched on and off, since the terms are then typed in different fields.
TEST_F(ClienteEPlano, ADavOnTermsStartsAtWhoseDebtItIsToBeUntilItsTermsAreConfirmed)
{
    for (const bool comPlanos : {false, true}) {
        configura("Ecf_PlanoVeAtivo", comPlanos ? "TRUE" : "FALSE");
        const QString prazo = comPlanos ? "edtPlano" : "edtCondicao";
        abreVenda({50});
        venda.condicao = CondicaoPagto::Indefinida;
        venda.cliente.codigo = maria;
        const auto comecaEm = [&](const QString& campo, const std::function<void()>& roteiro) {
            tela::aoAbrir<TFormPlanoVenda>([=](auto&) {
                EXPECT_EQ(tela::foco(), campo);
                roteiro();
            });
            TFormPlanoVenda(pdv).exibe();
        };
        const auto desiste = [] { tela::tecla(Qt::Key_Escape); };

        comecaEm(prazo, desiste);
        pdv.registroVenda.condicao = "P";
        pdv.registroVenda.plano.codigo = comPlanos ? 2 : 0;
        comecaEm("edtDependente", [&] {
            // A digit typed at the dependant field jumps to the terms, where 1 means cash and
            // instalments no longer apply.
            tela::digita("1");
            EXPECT_EQ(tela::foco(), prazo);
            EXPECT_FALSE(tela::controle("edtParcelas").isEnabled()) << "at sight";
            desiste();
        });
        comecaEm("edtDependente", [] { tela::tecla(Qt::Key_F7); });
        EXPECT_EQ(std::tuple(venda.condicao, venda.dependente), std::tuple(CondicaoPagto::APrazo, 0));
        comecaEm(prazo, desiste);
        // The record still carries the condition "P". Left there, it would make the next round
        // open at the dependant field from the start.
        pdv.registroVenda = vnd_NovaVenda();
        caixa.limpaVenda();
    }
}

// The first F7 on a term sale may stop at the dependant field instead of closing the form; a
// second F7 then closes it. Cash has no debtor to settle and does not stop, nor does customer 2.
// Walking past the field with Enter, as the second case does, is no substitute for the stop.
TEST_F(ClienteEPlano, TermsChosenInTheDialogStopOnceAtWhoseDebtItIsToBe)
{
    const struct {
        int cliente;
        const char* teclas; ///< From the condition on, and then F7.
        bool para;
        int dependente = 0;
    } casos[] = {
        {maria, "2", true},
        {maria, "2\n\n", true, 1},
        {maria, "1", false},
        {joao, "2", false},
    };
    for (const auto& caso : casos) {
        SCOPED_TRACE(std::to_string(caso.cliente) + ": " + caso.teclas);
        abreVenda({50});
        venda.condicao = CondicaoPagto::Indefinida;
        venda.cliente.codigo = caso.cliente;
        tela::aoAbrir<TFormPlanoVenda>([&](auto& form) {
            EXPECT_EQ(tela::foco(), "edtCondicao");
            tela::digita(caso.teclas);
            tela::tecla(Qt::Key_F7);
            // Asserted so that the keys below are not sent to a form in the wrong state. It leaves
            // this handler and not the whole test, which is why the checks after the dialog still
            // run.
            ASSERT_EQ(form.isVisible(), caso.para);
            if (!caso.para)
                return;
            EXPECT_EQ(tela::foco(), "edtDependente");
            // The key must not turn the debt into a cash sale: the condition checked afterwards is
            // still the one chosen first.
            tela::digita("1"); // Cash, for whoever expects the payment form.
            if (caso.dependente > 0)
                tela::tecla(Qt::Key_Down);
            tela::tecla(Qt::Key_F7);
        });
        EXPECT_TRUE(TFormPlanoVenda(pdv).exibe());
        EXPECT_EQ(venda.dependente, caso.dependente);
        EXPECT_EQ(venda.condicao == CondicaoPagto::APrazo, QString(caso.teclas).startsWith('2'));
        caixa.limpaVenda();
    }

    // Another customer has other sites.
    abreVenda({50});
    venda.condicao = CondicaoPagto::Indefinida;
    tela::aoAbrir<TFormPlanoVenda>([&](auto& form) {
        tela::digita("1\n");
        EXPECT_EQ(tela::foco(), "edtDependente");
        // The stop belongs to the customer chosen. The field was already reached for customer 1,
        // but after customer 2 comes in and customer 1 is picked again by name, F7 has to stop
        // there once more.
        tela::preenche("edtCliente", "2\n");
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Return); });
        tela::preenche("edtCliente", "maria souza");
        tela::tecla(Qt::Key_F2);
        EXPECT_EQ(tela::foco(), "edtCondicao");
        tela::digita("2");
        tela::tecla(Qt::Key_F7);
        ASSERT_TRUE(form.isVisible());
        EXPECT_EQ(tela::foco(), "edtDependente");
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormPlanoVenda(pdv).exibe());
}

// Customer 2 is on the sale when a name is typed over the code. If the list is given up, F7 must
// not close the form as though customer 2 had been confirmed. The on-line round comes first,
// because the till stays off line once switched.
TEST_F(ClienteEPlano, ANameTypedForTheCustomersCodeNeverLeavesTheSaleToWhoStoodThere)
{
    abreVenda({20_rs});
    for (const bool offLine : {false, true}) {
        DefineClienteDaVenda(caixa, {.cliente = joao});
        if (offLine) {
            AtivaModoOffLine(caixa);
            supervisor.libera("Solicite Supervisão");
        }
        tela::aoAbrir<TFormClienteVenda>([&](auto& form) {
            // On line the search opens one form, off line another. The key is copied into the
            // handler, which runs after this lambda has returned.
            const auto naLista = [&](Qt::Key tecla) {
                const auto responde = [tecla](auto&) { tela::tecla(tecla); };
                offLine ? tela::aoAbrir<TFormConDbf>(responde) : tela::aoAbrir<TFormConsulta>(responde);
            };
            naLista(Qt::Key_Escape);
            tela::preenche("edtCliente", "maria souza");
            tela::tecla(Qt::Key_F7);
            EXPECT_TRUE(form.isVisible()) << "nobody was chosen";
            // Focus and text are joined into one string: the field edtCliente is active again and
            // shows the former code, 2.
            EXPECT_EQ(tela::foco() + tela::texto("edtCliente"), "edtCliente2");
            naLista(Qt::Key_Return);
            tela::preenche("edtCliente", "maria souza");
            tela::tecla(Qt::Key_F7);
        });
        InformaCliente(pdv);
        EXPECT_EQ(venda.cliente.codigo, maria) << offLine;
    }
}

// A document is searched for as a name would be, through the list. It must leave one row, since
// Enter takes the selected row and a second one could give the sale to someone else.
TEST_F(ClienteEPlano, ACpfOrCnpjTypedForTheCustomersCodeFindsWhoseItIs)
{
    constexpr int restaurante = 4;
    abreVenda({20_rs});
    for (const auto& [documento, dono] : {std::pair("12345670916", maria), {"22333444000181", restaurante}}) {
        tela::aoAbrir<TFormClienteVenda>([=](auto&) {
            tela::aoAbrir<TFormConsulta>([](auto&) {
                EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
                tela::digita("\n");
            });
            tela::preenche("edtCliente", documento);
            tela::tecla(Qt::Key_F7);
        });
        InformaCliente(pdv);
        EXPECT_EQ(venda.cliente.codigo, dono);
    }
}

// Three impediments stand in the way: an overdue debt, the limit and the block. One refusal fails
// the whole check, and the release already granted is not kept on the sale. After three grants the
// next check asks for the limit alone, the release kept on the sale covering the other two.
TEST_F(ClienteEPlano, EveryReleaseMustBeGrantedAndOneGrantedDoesNotCoverALaterRefusal)
{
    LancaTitulo(banco, {.valor = 480_rs, .vencto = Hoje().addDays(-60), .resp = ana});
    supervisor.libera("Débito vencido");
    supervisor.recusa("Limite excedido");
    EXPECT_FALSE(ChecaCreditoClientePDV(caixa, ana, 50_rs));
    EXPECT_EQ(venda.liberacaoSupervisor, 0);

    for (const char* pedido : {"Débito vencido", "Limite excedido", "Está bloqueado no cadastro."})
        supervisor.libera(pedido);
    EXPECT_TRUE(ChecaCreditoClientePDV(caixa, ana, 50_rs));
    EXPECT_EQ(supervisor.pedidos.back().impedimento, "SUPDEBBLOQ=N");

    supervisor.libera("Limite excedido");
    EXPECT_TRUE(ChecaCreditoClientePDV(caixa, ana, 50_rs));
}

// The 250 sale passes customer 2's limit of 200, and the release for that does not carry over to
// customer 3. The refused change leaves customer 2 in place. Off line even customer 1, well within
// 1,000, needs a release.
TEST_F(ClienteEPlano, AReleaseForOneCustomerDoesNotServeAnotherAndOffLineAlwaysNeedsOne)
{
    abreVenda({250_rs});
    supervisor.libera("Limite excedido");
    DefineClienteDaVenda(caixa, {.cliente = joao});
    supervisor.recusa("Solicite liberação de Supervisor.");
    EXPECT_THAT(falhaDe([&] { DefineClienteDaVenda(caixa, {.cliente = ana}); }), Contem("Não foi possível"));
    EXPECT_EQ(venda.cliente.codigo, joao);

    AtivaModoOffLine(caixa);
    supervisor.libera("Caixa Off-Line");
    DefineClienteDaVenda(caixa, {.cliente = maria});
    EXPECT_EQ(venda.cliente.cpfcgc, "12345670916");
}

// The debt is the same throughout; what changes is who released the sale and what the shop allows.
// Supervisor 8 has SUPDEBBLOQ set to N, so that release does not reach the debt and another is
// asked for. With the shop's blocking switches on, no supervisor is asked and the notice ends the
// attempt.
TEST_F(ClienteEPlano, AReleaseForSomethingElseCoversDebtsOnlyIfItsSupervisorMayAndTheShopDoes)
{
    Usuario barrado = NovoUsuario(8, "FISCAL", "1", true);
    barrado.direitos.defineParametro("SUPDEBBLOQ", "N");
    GravaUsuario(banco, barrado);
    LancaTitulo(banco, {.valor = 50_rs, .vencto = Hoje().addDays(-60)});
    abreVenda({10_rs});

    venda.liberacaoSupervisor = LojaDemonstracao::supervisor;
    EXPECT_TRUE(ChecaCreditoClientePDV(caixa, maria, 10_rs));
    venda.liberacaoSupervisor = barrado.codigo;
    supervisor.recusa("Débito vencido");
    EXPECT_FALSE(ChecaCreditoClientePDV(caixa, maria, 10_rs));

    venda.liberacaoSupervisor = LojaDemonstracao::supervisor;
    configura("EcfBloqueioCliVencido", "TRUE");
    esperaBloqueio("Débito vencido: R$ 50,00");
    EXPECT_THROW((void)ChecaCreditoClientePDV(caixa, maria, 10_rs), Abortado);
    configura("EcfBloqueioCliBloq", "TRUE");
    esperaBloqueio("Está bloqueado no cadastro.");
    EXPECT_THROW((void)ChecaCreditoClientePDV(caixa, ana, 10_rs), Abortado);
}

// Restoring must bring back a bare CPF as well as a full set of terms, the latter even after the
// payment form was abandoned. Plan 3 is made to refuse cash, so closing in cash works only if the
// plan is dropped along with the dependant.
TEST_F(ClienteEPlano, AnInterruptedSaleProposesItsCustomerAndTermsAndF8DropsTheTerms)
{
    configura("Ecf_PlanoVeAtivo", "TRUE");
    banco.ExecutaSQL("UPDATE at_planove SET dn = '0' WHERE codigo = 3");
    // A restart followed by a yes to the restoration. The answer is queued before the offer
    // because the question is asked inside that call.
    const auto interrompe = [&] {
        ReiniciaPDV(pdv);
        operador.responde("Deseja restaurar", true);
        OfereceRestauracao(pdv);
    };
    vende({"1"});
    DefineClienteDaVenda(caixa, {.cpfcgc = "12345670916"});
    GravaCabecalhoProvisorio(pdv);
    interrompe();
    EXPECT_EQ(CondicoesPropostas(pdv).comprador.cpfcgc, "12345670916");

    DefineCondicoesDaVenda(pdv, {.comprador = {.cliente = maria, .dependente = 1}, .plano = 3, .parcelas = 3});
    tela::aoAbrir<TFormPlanoVenda>([](auto&) {
        tela::aoAbrir<TFormFormaPagto>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F7);
    });
    FinalizaOperacao(pdv);
    interrompe();
    const CondicoesDaVenda proposta = CondicoesPropostas(pdv);
    EXPECT_EQ(std::tuple(proposta.comprador.cliente, proposta.comprador.dependente, proposta.plano, proposta.parcelas),
              std::tuple(maria, 1, 3, 3));

    DefineCondicoesDaVenda(pdv, proposta);
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
    operador.responde("Confirma emissão do comprovante?", false);
    FinalizaEmDinheiro(pdv);
    const VendaDbf gravada = *base.venda.ultima();
    EXPECT_EQ(std::tuple(gravada.condicao, gravada.tabpreco, gravada.clidep), std::tuple("1", 0, 0));
}

// The limit is 1,000 and 900 is owed, so 100 is left, and 10 per cent of tolerance puts the
// ceiling at 1,100. A purchase of 100 passes, 150 reaches 1,050 and asks the supervisor, and 250
// reaches 1,150 and is blocked. Thirty units at 10 reach 1,200, and the refused first item must
// not leave a sale open.
TEST_F(ClienteEPlano, TheRunningCheckAsksPastTheLimitAndRefusesPastItsTolerance)
{
    configura("PDVPACIMALIMITE", "10");
    LancaTitulo(banco, {.valor = 900_rs, .vencto = Hoje().addDays(10)});
    tela::aoAbrir<TFormClienteVenda>([](auto&) {
        tela::digita("1");
        tela::tecla(Qt::Key_F7);
    });
    InformaCliente(pdv);
    EXPECT_TRUE(AtualizaCreditoVenda(caixa, 100_rs));
    esperaBloqueio("Limite excedido. Disponível: R$ 100,00");
    EXPECT_THROW((void)AtualizaCreditoVenda(caixa, 250_rs), Abortado);
    supervisor.recusa("Limite excedido");
    EXPECT_FALSE(AtualizaCreditoVenda(caixa, 150_rs));

    esperaBloqueio("Limite excedido. Disponível: R$ 100,00");
    EXPECT_THROW(LancaProduto(pdv, "30*1"), Abortado);
    EXPECT_FALSE(OperacaoEmAndamento(caixa));
}

// Follows the advice in the refusal to its end. No tolerance is configured here, so 300 against a
// limit of 200 is put to the supervisor instead of being blocked. With the code erased, the same
// item goes through.
TEST_F(ClienteEPlano, WithoutASupervisorTheSaleGoesOnInCashAsTheRefusalSays)
{
    tela::aoAbrir<TFormClienteVenda>([&](auto&) {
        supervisor.recusa("Está bloqueado no cadastro.");
        tela::digita("3");
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(operador.mensagens.last(), Contem("apague o código dele"));
        tela::preenche("edtCliente", "2");
        tela::tecla(Qt::Key_F7);
    });
    InformaCliente(pdv);
    supervisor.recusa("Limite excedido");
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "30*1"); }), Contem("tecle F5 e apague o código dele"));
    tela::aoAbrir<TFormClienteVenda>([](auto&) {
        tela::preenche("edtCliente", "");
        tela::tecla(Qt::Key_F7);
    });
    InformaCliente(pdv);
    vende({"30*1"});
    EXPECT_EQ(venda.subtotal, 300_rs);
}

TEST_F(ClienteEPlano, TheSupervisorReadsWhatIsLeftOfTheLimit)
{
    // Puts the real release form in place of the queued answers, so that its text can be read. Of
    // the limit of 200, 50 is owed, which leaves 150 for a sale of 200.
    caixa.pedeLiberacao = TFormLiberacaoSupervisorECF::pede;
    LancaTitulo(banco, {.valor = 50_rs, .resp = joao});
    vende({"20*1"});
    tela::aoAbrir<TFormClienteVenda>([](auto&) {
        tela::aoAbrir<TFormLiberacaoSupervisorECF>([](auto&) {
            EXPECT_EQ(tela::texto("lblMsg"), "Limite excedido. Solicite Supervisão.\nDisponível: R$ 150,00");
            tela::tecla(Qt::Key_Escape);
        });
        tela::digita("2");
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    InformaCliente(pdv);
    EXPECT_TRUE(operador.viu("Não foi possível"));
}

// Debts learnt on line remain usable after the connection goes: 100 was left, and a purchase of 60
// leaves 40. A restart loses them, and the display then shows the limit without claiming what is
// available.
TEST_F(ClienteEPlano, OffLineNothingIsSaidToBeLeftOfTheLimitOfACustomerChosenThere)
{
    configura("PDVPACIMALIMITE", "10");
    LancaTitulo(banco, {.valor = 900_rs, .vencto = Hoje().addDays(10)});
    const auto escolheMaria = [&] {
        tela::aoAbrir<TFormClienteVenda>([](auto&) {
            tela::digita("1");
            tela::tecla(Qt::Key_F7);
        });
        InformaCliente(pdv);
    };
    escolheMaria();
    AtivaModoOffLine(caixa);
    EXPECT_TRUE(AtualizaCreditoVenda(caixa, 60_rs));
    EXPECT_EQ(tela.limiteCliente, "Limite:  1.000,00 | Disponível:  40,00") << "known from before";
    for (const char* pedido : {"Limite excedido", "Caixa Off-Line"})
        supervisor.libera(pedido);
    EXPECT_TRUE(AtualizaCreditoVenda(caixa, 150_rs));
    supervisor.libera("Caixa Off-Line");
    escolheMaria();
    EXPECT_EQ(tela.limiteCliente, "Limite:  1.000,00 | Disponível:  100,00") << "released beyond it, and confirmed";
    esperaBloqueio("Limite excedido. Disponível: R$ 100,00");
    EXPECT_THROW((void)AtualizaCreditoVenda(caixa, 500_rs), Abortado);

    ReiniciaPDV(pdv);
    supervisor.libera("Caixa Off-Line");
    escolheMaria();
    EXPECT_TRUE(AtualizaCreditoVenda(caixa, 60_rs));
    EXPECT_EQ(tela.limiteCliente, "Limite:  1.000,00");
    // With the debts unknown, the purchase is measured by itself: 1,200 passes the limit of 1,000
    // even with its 10 per cent of tolerance.
    esperaBloqueio("A compra passa do limite de R$ 1.000,00.");
    EXPECT_THROW((void)AtualizaCreditoVenda(caixa, 1200_rs), Abortado);
}

// Plan 1 allows 10 per cent, or 20 on a sale of 200. A refused discount leaves the total as it
// was, and one within the plan needs no release.
TEST_F(ClienteEPlano, ADiscountStaysWithinThePlansLimitOrASupervisors)
{
    configura("Ecf_PlanoVeAtivo", "TRUE");
    abreVenda({200_rs});
    DefineCondicoesDaVenda(pdv, {.plano = 1});
    tela::aoAbrir<TFormPagtoDesc>([&](auto&) {
        EXPECT_EQ(tela::texto("BarraStatus"), "Sem supervisor, até R$ 20,00.");
        tela::digita("31");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("ultrapassa o limite"));
        tela::preenche("edtPercentual", "20");
        operador.liberara("Desconto acima do permitido pelo Plano", 0);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(venda.total, 200_rs);
        tela::preenche("edtValor", "20\n");
    });
    TFormPagtoDesc(pdv, false).exibe();
    EXPECT_EQ(std::pair(venda.descAcres, venda.total), std::pair(-20_rs, 180_rs));

    operador.liberara("Desconto acima do permitido pelo Plano", 1);
    // A new value replaces the former one: 200 - 40 = 160, not 180 - 40. It also records who
    // released it.
    DefineDescAcresDaVenda(pdv, -40_rs);
    EXPECT_EQ(std::pair(venda.total, venda.supervisor), std::pair(160_rs, 1));
    // A positive value is a surcharge, so the total becomes 205. With 204 already paid, removing
    // the surcharge would bring the total down to 200, below the payment, and is refused.
    DefineDescAcresDaVenda(pdv, 5_rs);
    pago.ValorCT = 204_rs;
    EXPECT_THAT(falhaDe([&] { DefineDescAcresDaVenda(pdv, 0); }), Contem("já foi pago"));
}

// The first round runs on line and the second off line, as the mode is switched at the end of the
// loop body. The old rates for the state are deleted first so that 7 is the one rate to be found.
// An unknown customer gives zero in both modes.
TEST_F(ClienteEPlano, TheInterstateRateIsTheSameOnLineAndOffLine)
{
    constexpr int daBahia = 5;
    banco.ExecutaSQL("DELETE FROM aliquota WHERE estado = 'BA'");
    banco.ExecutaSQL("INSERT INTO aliquota (codigo, estado, interuf) VALUES (900, 'BA', 7)");
    publica();
    for (int modo = 0; modo < 2; ++modo) {
        EXPECT_EQ(PegaAliqInterUFCliente(caixa, daBahia), 7_rs);
        EXPECT_EQ(PegaAliqInterUFCliente(caixa, 404), 0_rs);
        AtivaModoOffLine(caixa);
    }
}
