/*
 * Simulated keys drive the off-line lookup grids and the supervisor dialog, and the checks look at
 * the row, release or price that comes back. A scenario that expects a dialog first registers a
 * handler with tela::aoAbrir and then makes the call that opens it, since that call does not
 * return until the dialog is answered. Lookup tests add rows directly to the till's local tables.
 * Release tests change users in the central database, so they must publish again before the
 * off-line pass can see them.
 */
#include "core/Usuarios.h"
#include "offline/forms/ConsultaDbf.h"
#include "offline/forms/FormConDbf.h"
#include "offline/forms/FormConPesqDbf.h"
#include "support/Tela.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/Modo.h"
#include "till_state/forms/FormLiberacaoSupervisorECF.h"
#include "till_state/support/TesteComCaixa.h"

using testing::ElementsAre;

namespace {

class ConsultaOffLine : public TesteComCaixa {
protected:
    /// Types in the grid, which opens the search with the first character, and confirms it.
    static void procura(const QString& texto)
    {
        // The handler has to be registered before the first character is typed, because that
        // keystroke opens the search: for "500", the grid receives "5" and the dialog receives
        // "00" and Enter.
        tela::aoAbrir<TFormConPesqDbf>([=](auto&) { tela::digita(texto.mid(1) + '\n'); });
        tela::digita(texto.left(1));
    }

    // The move is relative to the current column, so the count equals a column index only when the
    // grid starts at its first column.
    static void vaiParaAColuna(int coluna)
    {
        while (coluna-- > 0)
            tela::tecla(Qt::Key_Right);
    }

    TAlignEdit edtCodigo;
    TVisor edtNome;
    TEditNum edtLimite;
    // Maps each column name to the control that receives its value; the controls keep their
    // contents between lookups in the same test.
    const CamposNaTela campos{{"CODIGO", &edtCodigo}, {"NOME", &edtNome}, {"LIMITE", &edtLimite}};
};

TEST_F(ConsultaOffLine, ACodeFillsTheControlsAndEscPicksNobody)
{
    const ClienteDbf cliente = PesquisaDbf(base.cliente, "002", campos).value();
    EXPECT_EQ(std::tuple(edtCodigo.text(), edtNome.text(), edtLimite.Valor()), std::tuple("2", cliente.nome, 200_rs));

    // Code 777 matches nobody, so the message appears and the grid opens; leaving with Esc returns
    // no customer and keeps the "2" from the previous lookup.
    tela::aoAbrir<TFormConDbf>([](auto&) {
        EXPECT_FALSE(tela::controle("pnlDetalhes").isVisible());
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(PesquisaDbf(base.cliente, "777", campos));
    EXPECT_EQ(edtCodigo.text(), "2");
    EXPECT_THAT(operador.mensagens, ElementsAre("Registro não encontrado."));

    // An empty text goes straight to the grid, where searching for 500 stops at customer 999999.
    tela::aoAbrir<TFormConDbf>([](auto&) {
        procura("500");
        tela::digita("\n");
    });
    EXPECT_TRUE(PesquisaDbf(base.cliente, "", campos));
    EXPECT_EQ(edtCodigo.text(), "999999");
}

TEST_F(ConsultaOffLine, ANameTypedForACodeLeavesOnlyThoseWhoHaveIt)
{
    tela::aoAbrir<TFormConDbf>([](auto&) {
        EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
        tela::digita("\n");
    });
    EXPECT_EQ(PesquisaDbf(base.cliente, "souza maria", campos).value().codigo, 1);

    // Both names contain all three typed words, so both rows are listed. Enter is pressed without
    // moving, which proves that the exact match, 108, starts selected although 107 was added
    // first; case and accents do not matter.
    base.cliente.inclui({.codigo = 107, .nome = "ROSA MARIA DA SILVA"});
    base.cliente.inclui({.codigo = 108, .nome = "ROSA MARIA SILVA"});
    tela::aoAbrir<TFormConDbf>([](auto&) {
        EXPECT_EQ(tela::linhas("dbGrid").size(), 2);
        tela::digita("\n");
    });
    EXPECT_EQ(PesquisaDbf(base.cliente, "rosa mária silva", campos).value().codigo, 108) << "has exactly that name";

    EXPECT_FALSE(PesquisaDbf(base.cliente, "ninguem", campos));
    EXPECT_THAT(operador.mensagens, ElementsAre("Registro não encontrado."));
}

TEST_F(ConsultaOffLine, TypingGoesToTheNearestRowOfAnIndexedColumn)
{
    base.estcod.inclui({.codigo = 900, .nome = "Água de coco", .desccomp = "Gelada"});
    tela::aoAbrir<TFormConDbf>([](auto&) {
        procura("agua d");
        EXPECT_EQ(tela::texto("getDescComp"), "Gelada");
        // One column to the right is "Un.", which cannot be searched: F2 only gives the message,
        // and the row already found stays selected.
        vaiParaAColuna(1);
        tela::tecla(Qt::Key_F2);
        tela::digita("\n");
    });
    EXPECT_EQ(ConsultaDbf(base.estcod).value().codigo, 900);
    EXPECT_THAT(operador.mensagens, ElementsAre("Não é possível pequisar pelo campo \"Un.\"."));

    tela::aoAbrir<TFormConDbf>([](auto&) {
        vaiParaAColuna(4);
        procura("0");
        EXPECT_EQ(tela::linhas("dbGrid").size(), 2);
        tela::digita("\n");
    });
    EXPECT_EQ(ConsultaDbfEntre(base.estcod, base.estcod.onde(&EstcodDbf::codigo, 8)).value().fatorean, 12);
}

TEST_F(ConsultaOffLine, TheSearchCompletesADocumentNumberAndPunctuatesACpf)
{
    for (const char* docto : {"AB-000100", "AB-000012", "AB-000001"})
        base.receber.inclui({.docto = docto});
    tela::aoAbrir<TFormConDbf>([](auto&) {
        // The typed "ab-12" must become "AB-000012"; the neighbours 1 and 100 would expose a wrong
        // completion.
        procura("ab-12");
        tela::digita("\n");
    });
    EXPECT_EQ(ConsultaDbf(base.receber).value().docto, "AB-000012");

    const QString cpf = base.cliente.localiza(&ClienteDbf::codigo, 2)->cpfcgc;
    tela::aoAbrir<TFormConDbf>([&](auto&) {
        vaiParaAColuna(2);
        // Only the first seven digits are typed, without dots: a stored 123.456.789-09 would be
        // searched as 1234567, which matches only once the dots are put back.
        procura(QString(cpf).remove('.').left(7));
        tela::digita("\n");
    });
    EXPECT_EQ(ConsultaDbf(base.cliente).value().cpfcgc, cpf);
}

class SupervisorNoCaixa : public TesteComCaixa {
protected:
    SupervisorNoCaixa()
    {
        DefineGanchosDoCaixa({.caixaAberto = [] { return false; }});
        // Replaces the scripted supervisor installed by the CaixaDeTeste constructor, which has
        // already run, so releases go through the real dialog.
        caixa.pedeLiberacao = TFormLiberacaoSupervisorECF::pede;
    }
    // The hooks are not held by the fixture, so they are cleared here to keep them out of later
    // tests.
    ~SupervisorNoCaixa() override { DefineGanchosDoCaixa({}); }

    /// Types into the next dialog, and gives up if it stays open.
    static void digitara(const QString& teclas)
    {
        tela::aoAbrir<TFormLiberacaoSupervisorECF>([=](auto& form) {
            tela::digita(teclas);
            tela::tecla(Qt::Key_F7);
            if (form.isVisible())
                tela::tecla(Qt::Key_Escape);
        });
    }
};

TEST_F(SupervisorNoCaixa, OnlyAnActiveSupervisorsPasswordReleasesOnLineAndOffLineWithTheRegisterClosed)
{
    // Users 3 and 4 are copies of the supervisor and share the password 1234; 4 is copied after 3
    // was changed, so it differs from 3 only in being inactive.
    Usuario outro = CarregaUsuario(banco, LojaDemonstracao::supervisor).value();
    outro.codigo = 3;
    outro.direitos.defineParametro("SUPDEBBLOQ", "N");
    GravaUsuario(banco, outro);
    outro.codigo = 4;
    outro.direitos.defineAtivo(false);
    GravaUsuario(banco, outro);
    publica();

    // Each case holds the code and password typed, the parameter value that forbids the release,
    // and the user expected to release, with 0 for a refusal. User 3 releases without an
    // impediment but is refused under "SUPDEBBLOQ=N".
    const struct {
        QString teclas;
        QString impedimento;
        int libera;
    } casos[] = {
        {"1\n1234", "SUPDEBBLOQ=N", 1}, {"1\n123", "", 0},  {"2\n1234", "", 0}, {"3\n1234", "", 3},
        {"3\n1234", "SUPDEBBLOQ=N", 0}, {"4\n1234", "", 0}, {"9\n1234", "", 0},
    };
    // The first pass is on-line; the step expression switches to off-line before the second and
    // runs once more after it, so the checks below the loop are also off-line.
    for (int modo = 0; modo < 2; ++modo, AtivaModoOffLine(caixa)) {
        for (const auto& caso : casos) {
            operador.mensagens.clear();
            digitara(caso.teclas);
            EXPECT_EQ(LiberacaoSupervisor(caixa, {}, caso.impedimento), caso.libera != 0);
            EXPECT_EQ(caixa.venda.supervisor, caso.libera);
            EXPECT_EQ(operador.viu("Senha ou Operador inválido."), caso.libera == 0);
        }
    }
    // The plain releases above never filled this field; the sale variant records the supervisor in
    // it.
    EXPECT_EQ(caixa.venda.liberacaoSupervisor, 0);
    digitara("3\n1234");
    EXPECT_TRUE(LiberacaoSupervisorVenda(caixa, "Sangria"));
    EXPECT_EQ(caixa.venda.liberacaoSupervisor, 3);
}

TEST_F(SupervisorNoCaixa, APriceReleaseRequiresThePrice)
{
    digitara("1\n1234");
    EXPECT_FALSE(LiberacaoSupervisorComValor(caixa));
    EXPECT_TRUE(operador.viu("\"Valor do Item\""));
    // The third entry is the price, typed with a decimal comma: "7,5" comes back as 7.50.
    digitara("1\n1234\n7,5");
    EXPECT_EQ(LiberacaoSupervisorComValor(caixa, "Liberação de Supervisor para alterar o preço do item."), 7.50_rs);
}

} // namespace
