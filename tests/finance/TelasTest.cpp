/*
 * Drives the finance screens by keyboard against a test shop's database, then checks what the
 * operator was told and which rows were left behind. Keys are handled while they are pressed, so
 * the order matters: first queue the answers in `operador` and the `tela::aoAbrir` handlers for
 * screens about to open, then press the key, then read the message with `aviso()` and the tables
 * with `linhas()`. Handlers registered together serve successive openings. Several tests write to
 * the database while a screen is open, to show how its save treats rows changed in the meantime.
 */
#include "finance/Telas.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/CtrlFinanc.h"
#include "finance/cliente/CadastroCliente.h"
#include "finance/cliente/SenhaCliente.h"
#include "finance/forms/CtrlChequeReg.h"
#include "finance/forms/TelasFinanceiras.h"
#include "finance/forms/cliente/FormAT_VendorAdicAFV.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "finance/forms/cliente/FormRegClienteEnderecos.h"
#include "finance/forms/cliente/FormRegClienteSenha.h"
#include "finance/forms/cliente/FormRegSelectVeiculo.h"
#include "finance/support/Titulos.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Each test stores its configuration first and only then builds the screen, so the fixture
// registers the screens but leaves `cadastro` empty.
class TelasFinanceiras : public TesteComLoja {
protected:
    TelasFinanceiras() { RegistraTelasFinanceiras(); }

    void confirma(QKeyCombination tecla, const QString& pergunta)
    {
        // The answer goes in before the key because the question is asked while the key is still
        // being handled.
        operador.responde(pergunta, true);
        tela::tecla(tecla);
    }

    void salva() { confirma(Qt::Key_F7, "Confirma operação"); }
    // Takes the newest message off the list, so one message cannot satisfy two checks. With no
    // message it gives an empty string, which makes the caller's comparison fail instead of
    // reading from an empty list.
    QString aviso() { return operador.mensagens.isEmpty() ? QString() : operador.mensagens.takeLast(); }

    /// Browses the registry, standing on that person.
    void abreCadastro(const QString& nome)
    {
        // `emplace` destroys the screen of an earlier call before building the next, so a test may
        // call this repeatedly and each time start from a fresh registry.
        tela::mostra(cadastro.emplace());
        tela::aoAbrir<TFormConsulta>([=](auto&) { tela::digita(nome + "\n"); });
        tela::tecla(Qt::Key_F2);
    }

    void escolhe(QKeyCombination tecla, int opcao)
    {
        // Queued before the key, as in `confirma`; `opcao` counts from zero.
        operador.escolhera("", OpcaoEscolhida{opcao, {}});
        tela::tecla(tecla);
    }

    std::optional<TFormRegCliente> cadastro;
};

TEST_F(TelasFinanceiras, ACustomerIsRegisteredByKeysAndARefusedCpfLosesNothing)
{
    // The limit and the segment are not typed below; they reach the saved row from here, as 300
    // and 1.
    GravaConfig({{"CADCIDADE", "3550308"}, {"LimiteInicialCadPessoa", "300"}, {"SegtoPadrao", "1"}});
    tela::aoAbrir<TFormRegCliente>([&](TFormRegCliente& form) {
        // The last digit is one too high for a valid check digit (…725 is the valid number). The
        // refusal must keep the focus on the field, so that the next digits typed replace it.
        tela::digita("rita lopes\n\n\n52998224726\n");
        EXPECT_THAT(aviso(), Contem("inválido"));
        EXPECT_EQ(tela::foco(), "edtCpfCgc");

        tela::digita("12345670916\n\n\nrua azul\n12\n\ncentro\n\n01001000\n\n1140001234\n\n\n\nRita@Casa.example\n");
        // Saving a document that already belongs to someone first opens a list with its owner,
        // here customer 1, and gives the message once that list is closed. The handler therefore
        // has to be in place before `salva()`.
        tela::aoAbrir<TFormConsulta>([](auto&) {
            EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre("1|MARIA APARECIDA SOUZA"));
            tela::tecla(Qt::Key_Escape);
        });
        salva();
        EXPECT_EQ(aviso(), "Cliente já cadastrado com CPF/CNPJ informado.");
        // Typed without moving the focus: the refused save has put it back on the document, and
        // the other fields keep what was entered.
        tela::digita("52998224725\n");
        tela::fotografa(form, "cliente-principal");

        tela::tecla(Qt::CTRL | Qt::Key_PageDown);
        tela::fotografa(form, "cliente-credito");
        tela::tecla(Qt::CTRL | Qt::Key_PageDown);
        operador.responde("Dados OK?", true);
        tela::digita("davi lopes\n11144477735\n");
        operador.responde("inclusão de referência", true);
        tela::digita("\n\nC\nloja azul\n1150001111\n");
        tela::fotografa(form, "cliente-outros");
        salva();
    });
    // `CheckForm` returns something to call, which is empty when the user lacks the right. The
    // second pair of parentheses runs the screen, with the handler above doing the typing, and
    // returns the new customer's code.
    EXPECT_EQ(TFormRegCliente::CheckForm()(), 101);
    EXPECT_THAT(
        linhas("SELECT nome, cpfcgc, endereco, numero, municipio, cep, email, limite, segto, tpcad, posicao, useratu "
               "FROM cliente WHERE codigo = 101"),
        ElementsAre("RITA LOPES|529.982.247-25|RUA AZUL|12|3550308|01.001-000|rita@casa.example|300|1|C|L|2"));
    EXPECT_THAT(linhas("SELECT nome, liberado FROM clidep WHERE resp = 101"), ElementsAre("DAVI LOPES|S"));
    EXPECT_THAT(linhas("SELECT resp, tipo, nome FROM cliref"), ElementsAre("101|C|LOJA AZUL"));
}

TEST_F(TelasFinanceiras, ANewCustomersLimitIsReadAsOwnersWriteIt)
{
    // A point followed by three digits separates thousands, while one followed by two digits marks
    // decimals: "1.000" and "1000.00" are both one thousand. Currency signs, words and spaces are
    // ignored.
    for (const char* mil : {"1.000", "1000,00", "1000.00", "1.000,00", "R$ 1.000,00", "1 000 reais"}) {
        GravaConfig("LimiteInicialCadPessoa", mil);
        // Code -1 opens the screen on a new record, which is where the initial limit is filled in.
        tela::mostra(cadastro.emplace(-1));
        EXPECT_EQ(tela::texto("edtLimite"), "1.000") << mil;
    }
}

TEST_F(TelasFinanceiras, ACustomerTypedOverWhoStandsForAllWithoutRegistrationIsAskedAbout)
{
    GravaConfig({{"PessoaSemCPF", "TRUE"}, {"Dav_validarEndereco", "TRUE"}});
    // Code 999999 is the record used for customers without registration; here a real person's name
    // and CPF have been typed over it.
    banco.ExecutaSQL("UPDATE cliente SET nome = 'RITA', cpfcgc = '529.982.247-25' WHERE codigo = 999999");
    tela::mostra(cadastro.emplace());
    ASSERT_EQ(tela::texto("edtNome"), "RITA");
    // Answering no leaves the fields locked; only the yes further down opens the record for
    // editing.
    operador.responde("use F5.\nDeseja alterá-lo?", false);
    tela::tecla(Qt::Key_F4);
    EXPECT_FALSE(tela::controle("edtNome").isEnabled());
    operador.responde("use F5.\nDeseja alterá-lo?", true);
    tela::tecla(Qt::Key_F4);
    tela::digita("consumidor final\n");
    // With this same configuration an ordinary person must give the document and the whole
    // address. This record is saved with neither.
    tela::preenche("edtCpfCgc", "");
    salva();
    EXPECT_THAT(linhas("SELECT nome, cpfcgc FROM cliente WHERE codigo = 999999"), ElementsAre("CONSUMIDOR FINAL|"));
}

TEST_F(TelasFinanceiras, NeitherF6NorEscDropsANewDependantUnasked)
{
    abreCadastro("maria");
    tela::tecla(Qt::Key_F4);
    tela::tecla(Qt::CTRL | Qt::Key_PageUp);
    operador.responde("Dados OK?", true);
    tela::digita("davi lopes\n11144477735\n");
    // The first element is written as `std::pair` to give the list its type, and the second
    // converts to it. Both questions are answered no, so the unsaved dependant must still be in
    // the grid after each key.
    for (const auto& [tecla, pergunta] :
         {std::pair(Qt::Key_F6, "Deseja descartá-las?"), {Qt::Key_Escape, "Deseja sair assim mesmo?"}}) {
        operador.responde(pergunta, false);
        tela::tecla(tecla);
        EXPECT_THAT(tela::linhas("gridDependentes"), ElementsAre(Contem("LUCAS"), Contem("DAVI LOPES")));
    }
}

TEST_F(TelasFinanceiras, TheCustomerAndItsDependantsAreSavedTogetherOrNotAtAll)
{
    // The constraint accepts only 'S', so a dependant switched to 'N' makes the save fail at the
    // dependants, after the customer's own change is under way.
    banco.executaRoteiro(
        "ALTER TABLE clidep ADD CONSTRAINT defeito CHECK (liberado = 'S'); INSERT INTO cliref VALUES (1, 1, 'P', 'TIA')");
    abreCadastro("maria");
    tela::tecla(Qt::Key_F4);
    EXPECT_TRUE(tela::controle<QLineEdit>("edtCpfCgc").isReadOnly());
    tela::digita("maria souza\n");
    tela::tecla(Qt::CTRL | Qt::Key_PageUp);
    // Switches the dependant's `liberado` from S to N, the value the constraint rejects. The next
    // key removes the reference, so three tables have a change pending.
    confirma(Qt::CTRL | Qt::Key_L, "alternancia");
    confirma(Qt::CTRL | Qt::Key_G, "\"TIA\"");
    // Reads one value from each of the three tables in a single row, so a partial save would show
    // as a mix of old and new.
    const auto guardado = [&] {
        return linhas(
            "SELECT c.nome, d.liberado, (SELECT count(*) FROM cliref) FROM cliente c JOIN clidep d ON d.resp = c.codigo");
    };

    salva();
    EXPECT_THAT(aviso(), Contem("Não foi possível salvar os dependentes"));
    EXPECT_THAT(guardado(), ElementsAre("MARIA APARECIDA SOUZA|S|1"));

    // The same screen is saved again with nothing retyped, which proves that the failed attempt
    // kept the pending edits as well as the old rows.
    banco.ExecutaSQL("ALTER TABLE clidep DROP CONSTRAINT defeito");
    salva();
    EXPECT_THAT(guardado(), ElementsAre("MARIA SOUZA|N|0"));
    tela::tecla(Qt::CTRL | Qt::Key_U);
    EXPECT_THAT(aviso(), Contem(" por 2."));
}

TEST_F(TelasFinanceiras, ASupplierNeedsItsDocumentsAndItsQuotationPasswordIsHashed)
{
    tela::mostra(cadastro.emplace(-1));
    tela::digita("moinho\n\nF\n");
    salva();
    EXPECT_EQ(aviso(), "Favor informar o campo \"CPF/CNPJ\".\nSe ele não o deu, digite 000.000.000-00.");
    // Eleven digits make the supplier a person, taken for a rural producer. The fourteen digits
    // typed next make it a company: the hint goes away and the birth date is disabled.
    tela::digita("00000000000\n");
    EXPECT_THAT(tela::texto("BarraStatus"), Contem("De produtor rural"));
    tela::preenche("edtCpfCgc", "11444777000161\n");
    EXPECT_EQ(tela::texto("BarraStatus"), "Incluindo um novo registro.");
    tela::digita("123\n");
    EXPECT_FALSE(tela::controle("edtNascimento").isEnabled());
    // Each refused save reports one problem and leaves the focus on its field, so the next
    // `digita` goes straight into it. The "123" typed earlier is only objected to once the city is
    // filled in.
    salva();
    EXPECT_EQ(aviso(), "Favor informar o campo \"Município\".");
    tela::digita("3550308\n");
    salva();
    EXPECT_EQ(aviso(), "Inscrição Estadual informada é inválida.");
    tela::digita("isento\n");
    tela::preenche("edtSenhaCot", "12a");
    salva();
    EXPECT_THAT(aviso(), Contem("deve ser numérico"));
    tela::digita("987");
    salva();
    // The stored value is tested through `ConfereSenhaCliente`, since it is not the password as
    // typed.
    EXPECT_TRUE(ConfereSenhaCliente(
        "987", banco.escalar("SELECT senhacot FROM cliente WHERE nome = 'MOINHO' AND tpcad = 'F'").texto()));
}

TEST_F(TelasFinanceiras, PeopleLoadedWithOneCpfAreStillChanged)
{
    // Two customers now share one CPF. A new customer would be refused for that, but changing one
    // who is already registered must still work.
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = (SELECT cpfcgc FROM cliente WHERE codigo = 1) WHERE codigo = 2");
    tela::mostra(cadastro.emplace(1));
    tela::preenche("edtNome", "maria bloqueada\n");
    salva();
    EXPECT_THAT(linhas("SELECT nome FROM cliente WHERE codigo = 1"), ElementsAre("MARIA BLOQUEADA"));
}

TEST_F(TelasFinanceiras, AShopMayRequireTheDocumentAndTheWholeAddress)
{
    GravaConfig({{"PessoaSemCPF", "TRUE"}, {"Dav_validarEndereco", "TRUE"}});
    tela::mostra(cadastro.emplace(-1));
    tela::digita("rita\n");
    // Listed in the order in which the save asks for them. Each pass saves, reads which field is
    // missing and types its value where the focus was left; the save after the loop is the first
    // to succeed.
    const std::pair<const char*, const char*> faltas[] = {
        {"CPF/CNPJ", "52998224725"}, {"Endereço", "rua azul"},    {"Número", "12"},
        {"Município", "3550308"},    {"Bairro", "centro"},        {"Referência", "praca"},
        {"Telefone", "1140001234"},  {"Telefone2", "1140005678"}, {"CEP", "01001000"}};
    for (const auto& [campo, valor] : faltas) {
        salva();
        EXPECT_THAT(aviso(), Contem(campo));
        tela::digita(valor);
    }
    salva();
    EXPECT_THAT(linhas("SELECT numero, fone2 FROM cliente WHERE nome = 'RITA'"), ElementsAre("12|1140005678"));
}

TEST_F(TelasFinanceiras, OnlyAPersonWithoutDebtsOrDocumentsIsDeleted)
{
    LancaTitulo(banco, {.valor = 10_rs, .resp = 1});
    for (const char* nome : {"maria", "consumidor", "pagafacil"}) {
        abreCadastro(nome);
        tela::tecla(Qt::Key_F3);
        EXPECT_THAT(aviso(), Contem("Não é possível excluir")) << nome;
    }
    abreCadastro("joao");
    // A second connection, so that its sale is recorded independently of whatever the screen is
    // doing on `banco`.
    Banco outra(endereco);
    // The sale is slipped in as the first DELETE is issued, after the screen's own checks and the
    // operator's answer. `vendeu` lives inside the lambda and limits this to one insertion, as
    // code 900 can be used only once.
    banco.aoExecutar = [&, vendeu = false](const QString& instrucao) mutable {
        if (instrucao.startsWith("DELETE") && !std::exchange(vendeu, true))
            outra.ExecutaSQL("INSERT INTO venda (codigo, resp) VALUES (900, 2)");
    };
    confirma(Qt::Key_F3, "Confirma exclusão?");
    EXPECT_THAT(aviso(), Contem("Não é possível excluir")) << "somebody sold to him while the question was answered";
    // The hook refers to the local `outra`, so it must not stay in `banco` beyond this test.
    banco.aoExecutar = nullptr;
    outra.ExecutaSQL("DELETE FROM venda WHERE codigo = 900");
    confirma(Qt::Key_F3, "Confirma exclusão?");
    EXPECT_THAT(linhas("SELECT codigo FROM cliente WHERE codigo IN (1, 2) ORDER BY 1"), ElementsAre("1"));
}

TEST_F(TelasFinanceiras, InWholesaleTheRouteOrderIsUniqueAndOpenVisitsHoldTheSeller)
{
    GravaConfig({{"MODATACADO", "TRUE"}, {"AFVAtivo", "TRUE"}, {"Servico", "TRUE"}, {"ServCtrl", "1"}});
    SessaoAtual().multiLojas = true;
    // Customers 1 to 3 take route orders 1 to 3, which makes 4 the next free one. Customer 1 also
    // has an open visit, which ties him to seller 1.
    banco.executaRoteiro(R"(INSERT INTO at_rota VALUES (1, 'ZONA SUL');
        UPDATE cliente SET at_rota = 1, ordembarque = codigo, at_funario = 1 WHERE codigo <= 3;
        INSERT INTO at_visita VALUES (1); INSERT INTO at_visitai VALUES (1, 1); INSERT INTO itemse VALUES (4, 1, 0, 'FURGAO'))");
    tela::mostra(cadastro.emplace(1));
    tela::preenche("edtAt_Funario", "2\n");
    EXPECT_THAT(aviso(), Contem("alterar o vendedor 1 enquanto"));
    EXPECT_EQ(tela::texto("lblFunario"), "CARLOS MENDES");
    // Order 2 belongs to customer 2 on the same route, so the screen names him and offers 4
    // instead.
    tela::preenche("edtOrdEmbarque", "2\n");
    EXPECT_THAT(aviso(), Contem("Embarque. 2.JOAO CARLOS PEREIRA"));
    EXPECT_EQ(tela::texto("edtOrdEmbarque"), "4");
    tela::fotografa(*cadastro, "cliente-atacado");

    tela::aoAbrir<TFormConsulta>([](auto&) {
        EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("4|FURGAO")));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_S);

    tela::aoAbrir<TFormAT_VendorAdicAFV>([&](auto&) {
        confirma(Qt::Key_F7, "Dados OK?");
        EXPECT_THAT(aviso(), Contem("ao menos um"));
        // The second 2 is refused as a repetition, and the 3 is accepted.
        tela::digita("2\n\n2\n\n3\n\n");
        EXPECT_EQ(aviso(), "Registro já lançado.");
        confirma(Qt::Key_F3, "exclusão");
        // Vendor 9 is added behind the open list. Neither this save nor the one on the next
        // opening may remove it, because the list on screen did not know of it at the time.
        banco.ExecutaSQL("INSERT INTO at_funario_vendoradicafv VALUES (1, 9)");
        confirma(Qt::Key_F7, "Dados OK?");
    });
    tela::tecla(Qt::CTRL | Qt::Key_N);
    // Removes one vendor and adds 2 before a single save, so removals and additions have to work
    // together.
    tela::aoAbrir<TFormAT_VendorAdicAFV>([&](auto&) {
        confirma(Qt::Key_F3, "exclusão");
        tela::digita("2\n\n");
        confirma(Qt::Key_F7, "Dados OK?");
    });
    tela::tecla(Qt::CTRL | Qt::Key_N);
    EXPECT_THAT(linhas("SELECT codcliente, codvendor FROM at_funario_vendoradicafv ORDER BY 2"),
                ElementsAre("1|2", "1|9"));
}

TEST_F(TelasFinanceiras, ThePurchasePasswordIsSetLoggedAndTakenAway)
{
    abreCadastro("maria");
    tela::aoAbrir<TFormRegClienteSenha>([&](auto&) {
        tela::digita("\n2468\n2468");
        confirma(Qt::Key_F7, "Confirma procedimento?");
    });
    escolhe(Qt::Key_F9, 0);
    EXPECT_TRUE(ConfereSenhaCliente("2468", SenhaGuardadaDoCliente(banco, 1)));

    // Two things are asked here, the menu option and then a confirmation naming the customer. Both
    // must be queued before F9, so `escolhe`, which presses the key itself, cannot be used.
    operador.escolhera("Senha", OpcaoEscolhida{1, {}});
    confirma(Qt::Key_F9, "\n1.MARIA");
    escolhe(Qt::Key_F9, 1);
    EXPECT_THAT(aviso(), Contem("já se encontra sem Senha"));

    tela::aoAbrir<TFormPadrao>([](auto&) {
        // One line for setting the password and one for removing it, both by user 2. The refused
        // second removal leaves no line.
        EXPECT_THAT(tela::linhas("dbGrid"), ElementsAre(Contem("|Implementação|2."), Contem("|Desbloqueio|2.")));
        tela::tecla(Qt::Key_Escape);
    });
    escolhe(Qt::Key_F9, 2);
}

TEST_F(TelasFinanceiras, CancellingAnAddressKeepsThoseNotSavedYet)
{
    // Takes its code from the same sequence as the application, so it does not clash with the
    // address the screen adds later and sorts before it.
    banco.ExecutaSQL(
        "INSERT INTO cliend (codigo, resp, tipo, endereco, municipio) VALUES (usp_PegaNumero('CLIEND'), 1, 'Z', 'SITIO', 3550308)");
    abreCadastro("maria");
    tela::aoAbrir<TFormRegClienteEnderecos>([&](auto& form) {
        tela::digita("E\nrua nova\n5\n\nlapa\n3550308\n05069000\n\n");
        // The cursor is still in the entry fields, so no address is selected and nothing is
        // cancelled.
        tela::tecla(Qt::Key_F3);
        EXPECT_EQ(aviso(), "Favor selecionar o endereço a ser cancelado.");
        Foca(&tela::controle("grid"));
        tela::tecla(Qt::Key_Up);
        confirma(Qt::Key_F3, "Zna.Rural - SITIO");
        // Cancelling is written at once, while the new address is not in the table yet: one row
        // comes back, not two. The new one must survive in the grid until F7.
        EXPECT_THAT(linhas("SELECT posicao FROM cliend"), ElementsAre("C"));
        tela::fotografa(form, "cliente-enderecos");
        tela::tecla(Qt::Key_Tab);
        confirma(Qt::Key_F4, "re-ativação");
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::CTRL | Qt::Key_E);
    EXPECT_THAT(linhas("SELECT tipo, endereco, cep, posicao FROM cliend ORDER BY codigo"),
                ElementsAre("Z|SITIO||F", "E|RUA NOVA|05.069-000|F"));
}

TEST_F(TelasFinanceiras, ACarriersVehiclesChangeAsTheListDidAndKeepWhatOthersAdded)
{
    GravaConfig("At_VincularVeiculoTransp", "TRUE");
    // Carrier 9 starts with vehicle 1 only; 2 is free and 3 belongs to carrier 8.
    banco.ExecutaSQL(
        "INSERT INTO veiculotransporte (codigo, modelo, codtransportadora) VALUES (1, 'TOCO', 9), (2, 'VAN', NULL), (3, 'BAU', 8)");
    abreCadastro("rota certa");
    tela::aoAbrir<TFormRegSelectVeiculo>([&](auto&) {
        tela::digita("1\n\n");
        EXPECT_EQ(aviso(), " Registro já informado!");
        tela::tecla(Qt::Key_F3);
        tela::digita("2\n\n");
        // Vehicle 3 passes to carrier 9 while the list is open. The save applies only the changes
        // made in the list, 1 out and 2 in; rewriting the whole set would free vehicle 3 again.
        banco.ExecutaSQL("UPDATE veiculotransporte SET codtransportadora = 9 WHERE codigo = 3");
        confirma(Qt::Key_F7, "Dados OK?");
    });
    tela::tecla(Qt::CTRL | Qt::Key_T);
    EXPECT_THAT(linhas("SELECT coalesce(codtransportadora, 0) FROM veiculotransporte ORDER BY codigo"),
                ElementsAre("0", "9", "9"));
}

TEST_F(TelasFinanceiras, TheRegistryFindsACustomerByDependantAndOpensASuppliersPayables)
{
    std::optional<TelaExtratoFinanceiro> pedido;
    // Replaces the statement screen with a recorder, so the test sees what was requested without
    // opening it.
    RegistraTela<TelaExtratoFinanceiro>([&](const auto& extrato) { pedido = extrato; });
    abreCadastro("vale verde");
    escolhe(Qt::Key_F8, 0);
    EXPECT_TRUE(pedido && pedido->pessoa == 7 && pedido->tipo == TipoFinanc::Pagar);

    // The dependant is found by CPF or by name, and the accent in "lúcas" does not prevent a match
    // with LUCAS. Starting from another person each time shows that reaching customer 1 is due to
    // the search.
    for (const char* dependente : {"67890125402\n", "lúcas\n"}) {
        abreCadastro("vale verde");
        tela::aoAbrir<TFormPedeTexto>([=](auto&) { tela::digita(dependente); });
        tela::tecla(Qt::CTRL | Qt::Key_D);
        tela::tecla(Qt::Key_PageDown);
        EXPECT_EQ(tela::texto("edtCodigo"), "1") << dependente;
    }

    tela::aoAbrir<TFormPadrao>([](auto&) {
        tela::digita("Paga no dia 5");
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::CTRL | Qt::Key_O);
    EXPECT_EQ(ObservacoesDoCliente(banco, 1), "Paga no dia 5");

    tela::aoAbrir<TFormPadrao>([&](auto&) {
        // Plays another station: it passes the text it had read and the new one. False means that
        // it was saved, and the open screen now holds an outdated text.
        EXPECT_FALSE(GravaObservacoesDoCliente(banco, 1, "Paga no dia 5", "Paga no dia 10"));
        tela::digita(", em dinheiro");
        tela::tecla(Qt::Key_F7);
    });
    // Serves the second opening: after the conflict the editor comes back with the stored text
    // followed by the operator's, so neither is lost. Escape then keeps what the other station
    // saved.
    tela::aoAbrir<TFormPadrao>([&](auto&) {
        EXPECT_THAT(aviso(), Contem("alteradas em outra estação"));
        EXPECT_EQ(tela::controle<QPlainTextEdit>("edtObs").toPlainText(), "Paga no dia 10\nPaga no dia 5, em dinheiro");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::CTRL | Qt::Key_O);
    EXPECT_EQ(ObservacoesDoCliente(banco, 1), "Paga no dia 10");

    // Without the right, `CheckForm` has nothing to call and opening the screen by request fails
    // with a message.
    SessaoAtual().usuario.direitos.proibe("NCADCLI");
    EXPECT_FALSE(TFormRegCliente::CheckForm());
    EXPECT_THAT(falhaDe([] { AbreTela(TelaCadastroCliente{}); }), Contem("Área Restrita"));
}

TEST_F(TelasFinanceiras, ChequesAreTypedUntilTheyReachTheSettlement)
{
    tCtrlFinanc controle(banco);
    const int titulo = LancaTitulo(banco, {.valor = 150_rs});
    controle.Extrato(1, "AB", Hoje());
    controle.SelecionaItem(titulo, true);

    // Leaving the cheques with Escape abandons the settlement by exception and shows no message.
    // The title stays selected, so `Quitar` can be called again below.
    tela::aoAbrir<Tf_CtrlChequeReg>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_THROW(controle.Quitar({.origem = "E", .cheque = 150_rs}), Abortado);
    EXPECT_THAT(operador.mensagens, IsEmpty());

    tela::aoAbrir<Tf_CtrlChequeReg>([&](auto& form) {
        // A cheque of 200 against a movement of 150 is refused on finishing and has to be removed
        // before going on.
        tela::digita("341\n123\n4567\n8\n77\n\n31122099\n200\n12345670916\n\n\n\n");
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(aviso(), Contem("não confere com o valor do movimento")) << "it is too much";
        confirma(Qt::Key_F3, "Confirma exclusão?");

        tela::digita("341\n123\n4567\n8\n77\n\n31122099\n100\n12345670916\n\n\n\n");
        // The value proposed for the next cheque is what remains: 150 - 100 = 50.
        EXPECT_EQ(tela::texto("edtValor"), "50,00");
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(aviso(), Contem("não confere com o valor do movimento"));

        // The empty value accepts the proposed 50. Since "0123" counts as the same as "123", this
        // is the first cheque again; changing its number to 78 makes it a different one.
        tela::digita("341\n0123\n4567\n8\n77\n\n31122099\n\n12345670916\n\n\n\n");
        EXPECT_EQ(aviso(), "Cheque já lançado.");
        tela::fotografa(form, "cheques");
        tela::preenche("edtNumero", "78");
        confirma(Qt::Key_F5, "Deseja finalizar");
    });
    // The cheques now add up to 100 + 50 = 150, so the settlement goes through and records one
    // receivable for each.
    controle.Quitar({.origem = "E", .cheque = 150_rs});
    EXPECT_THAT(linhas("SELECT docto, valor, conta FROM receber JOIN chrec ON codreceber = codigo ORDER BY codigo"),
                ElementsAre("CH-000077|100|4567-8", "CH-000078|50|4567-8"));
}

} // namespace
