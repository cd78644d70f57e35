/*
 * Works a registry form on the cliente table by keyboard and compares the rows and the change log
 * that it leaves in the database. The form for the tests lays out two tabs of fields, ties the
 * seller's code to a lookup of the name, and lets a test put its own action into the middle of a
 * save. Answers to questions are prepared before the key that raises them, because the key press
 * runs the whole save.
 */
#include "core/forms/FormReg.h"

#include "core/Configuracao.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class TFormRegDeTeste : public TFormReg {
public:
    // The tests pass 1 to open that record and -1 to begin an insert at once; with the default 0
    // they start the insert with F5.
    explicit TFormRegDeTeste(int codigo = 0)
        : TFormReg("Cadastro de Pessoas", Dados::tPessoa, codigo)
    {
        auto* abas = cria<QTabWidget>("abas");
        auto* edtVendor = cria<TEditCodigo>("edtVendor");
        auto* edtNomeVendor = cria<TVisor>("edtNomeVendor");
        AdicionaAba(abas, "Dados",
                    {
                        EmLinha({{"Código:", cria<TEditCodigo>("edtCodigo")},
                                 {"Nome:", cria<TAlignEdit>("edtNome", {.maiusculas = true})},
                                 {"CEP:", cria<TAlignEdit>("edtCep"), 10}}),
                        EmLinha({{"Vendedor:", edtVendor}, {"Nome do vendedor:", edtNomeVendor}}),
                    });
        AdicionaAba(abas, "Crédito",
                    {EmLinha({{"Limite:", cria<TEditNum>("edtLimite")},
                              {"Senha:", cria<TAlignEdit>("edtSenha", {.senha = true})}})});
        monta({abas});
        ligaBusca(Dados::tFunario, {{"codigo", edtVendor}, {"nome", edtNomeVendor}});
    }

    // Run by ProcGravaFilhos during the save, so that a test can make a statement fail there. By
    // default it does nothing.
    Acao gravaFilhos = [] {};

private:
    void ProcBeforePost() override { ficha().define("codfil", 1); }
    void ProcGravaFilhos() override { gravaFilhos(); }
};

class FormReg : public TesteComLoja {
protected:
    void salva()
    {
        operador.responde("Confirma operação realizada neste registro?", true);
        tela::tecla(Qt::Key_F7);
    }
};

TEST_F(FormReg, InsertsEditsLogsAndDeletesByKeyboardAlone)
{
    TFormRegDeTeste form;
    tela::mostra(form);
    tela::tecla(Qt::Key_F5);
    operador.responde("Confirma operação realizada neste registro?", true);
    // The name is stored in capitals and the eight digits of the CEP as 01.310-100. The last Enter
    // leaves the empty password field and saves, which is why no F7 follows.
    tela::digita("joana d'arc\n01310100\n2\n150,5\n\n");
    const int codigo = form.getUltValorChavePri();
    const Sql gravado("SELECT nome, cep, vendor, limite, codfil, tpcad FROM cliente WHERE codigo = $1", {codigo});
    EXPECT_THAT(linhas(gravado), ElementsAre("JOANA D'ARC|01.310-100|2|150.5|1|C"));

    // The next insert has already begun.
    EXPECT_EQ(tela::foco(), "edtNome");
    EXPECT_EQ(tela::texto("BarraStatus"), QString("Registro %1 salvo.").arg(codigo));
    tela::tecla(Qt::Key_F6);
    tela::tecla(Qt::Key_Home);
    EXPECT_EQ(tela::texto("edtCodigo"), "1");
    // The search finds JOANA D'ARC by pieces of her names, given in another order and in small
    // letters.
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("arc joa\n"); });
    tela::tecla(Qt::Key_F2);
    EXPECT_EQ(tela::texto("edtNomeVendor"), linhas("SELECT nome FROM at_funario WHERE codigo = 2").first());

    tela::tecla(Qt::Key_F4);
    tela::tecla(Qt::CTRL | Qt::Key_P);
    tela::digita("200\nsegredo");
    // Refusing to discard keeps the edit open, so the save that follows still has the 200 and the
    // password.
    operador.responde("Deseja descartá-las?", false);
    tela::tecla(Qt::Key_F6);
    salva();
    EXPECT_THAT(linhas(gravado), ElementsAre("JOANA D'ARC|01.310-100|2|200|1|C"));

    // The newest change comes first. The password is logged as changed, but both its values are
    // masked.
    tela::aoAbrir<TFormRegLogCad>([](auto&) {
        EXPECT_THAT(tela::linhas("dbGrid"),
                    ElementsAre(Contem("|Senha|***|***"), Contem("|Limite|150,50|200,00"), Contem("|Inclusão||")));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F11);

    operador.responde("Confirma exclusão?", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_TRUE(linhas(gravado).isEmpty());
    EXPECT_NE(tela::texto("edtCodigo"), QString::number(codigo));
    EXPECT_TRUE(operador.mensagens.isEmpty());
}

TEST_F(FormReg, AHistoryNamesEachFieldInTheWordsOfTheShop)
{
    banco.ExecutaSQL("SELECT usp_IncluiLogCad('cliente', campo, 1, '1', '2', 1) "
                     "FROM unnest(ARRAY['AT_FUNARIO', 'DIASVND', 'DTULTVND']) campo");
    TFormRegLogCad historico("cliente", 1);
    tela::mostra(historico);
    EXPECT_THAT(tela::linhas("dbGrid"),
                UnorderedElementsAre(Contem("|Vendedor do Cliente|1|2"), Contem("|Dias Prazo|"), Contem("|Última Compra|")));
    // The label depends on the table too: the same column reads "Última Compra" for a client.
    EXPECT_EQ(DescreveCampo("estoque", "dtultvnd").rotulo, "Data do Preço");
}

TEST_F(FormReg, ARefusedSaveWritesNothingAndKeepsWhatWasTyped)
{
    // Both counts come in one row, so a single comparison shows that neither a client nor a log
    // entry was added.
    const Sql contagem = "SELECT (SELECT count(*) FROM cliente), (SELECT count(*) FROM logcad)";
    const QStringList antes = linhas(contagem);
    TFormRegDeTeste form(-1);
    tela::mostra(form);
    salva();
    EXPECT_EQ(operador.mensagens.last(), "Favor informar o campo \"Nome\".");

    tela::digita("ana\n123");
    salva();
    EXPECT_EQ(operador.mensagens.last(), "CEP inválido.");
    EXPECT_EQ(tela::foco(), "edtCep");

    // One Backspace empties the whole CEP, as the empty value in the final row shows.
    tela::tecla(Qt::Key_Backspace);
    // numeric(9, 4) leaves five digits before the decimal point, so this value of thirteen
    // overflows. The error comes while the save is under way, and the counts must still be as
    // before.
    form.gravaFilhos = [&] { banco.ExecutaSQL("SELECT 7891000100103::numeric(9, 4)"); };
    salva();
    EXPECT_EQ(operador.mensagens.last(),
              "Não foi possível processar a solicitação.\n"
              "Um valor, texto ou data informado é maior do que o permitido.");
    EXPECT_EQ(linhas(contagem), antes);

    // The form stays open with ANA still typed, so the same entry can be saved once the action no
    // longer fails.
    operador.responde("não foram salvas", false);
    tela::tecla(Qt::Key_Escape);
    form.gravaFilhos = [] {};
    salva();
    EXPECT_FALSE(form.isVisible());
    EXPECT_THAT(linhas({"SELECT nome, cep FROM cliente WHERE codigo = $1", {form.getUltValorChavePri()}}),
                ElementsAre("ANA|"));
}

TEST_F(FormReg, AnEditLeavesAloneWhatAnotherTillChangedMeanwhile)
{
    TFormRegDeTeste form(1);
    tela::mostra(form);
    // Changed after the form has read the record, which therefore still holds the old limit.
    // Writing back all the fields would undo the 77; only the edited name may be written.
    banco.ExecutaSQL("UPDATE cliente SET limite = 77 WHERE codigo = 1");
    tela::digita("novo nome");
    salva();
    EXPECT_THAT(linhas("SELECT nome, limite FROM cliente WHERE codigo = 1"), ElementsAre("NOVO NOME|77"));
}

TEST_F(FormReg, EnterPassesOverACodeThatTheRecordLacks)
{
    banco.ExecutaSQL("UPDATE cliente SET vendor = NULL WHERE codigo = 1");
    TFormRegDeTeste form(1);
    tela::mostra(form);
    tela::digita("\n\n");
    // A seller that is NULL shows as 0. Enter must pass over it without looking up a code 0, and
    // the save must leave the column NULL and log nothing.
    EXPECT_EQ(tela::foco() + " " + tela::texto("edtVendor"), "edtVendor 0");
    tela::digita("\n");
    salva();
    EXPECT_THAT(linhas("SELECT vendor IS NULL, (SELECT count(*) FROM logcad) FROM cliente WHERE codigo = 1"),
                ElementsAre("t|0"));
}

TEST_F(FormReg, ABranchCannotInsertIntoTheHeadOfficesRegistry)
{
    GravaConfig("QuorCgcOrigem", "99888777000166");
    // The refusal comes from showing the form for an insert, before anything is typed.
    EXPECT_THAT(falhaDe([] { TFormRegDeTeste(-1).exibe(); }), Contem("Solicite o registro a matriz."));
}

} // namespace
