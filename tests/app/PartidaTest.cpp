/*
 * Starts the till program and checks who gets in, what a failed start tells the operator, and how
 * a second copy or a supervisor's release behaves. Each test says beforehand what to type when a
 * dialog opens, because the call that opens it returns only once the dialog is done. The messages
 * are then compared in the order in which they appeared.
 */
#include "app/forms/Aplicacao.h"
#include "app/forms/FormSplash.h"
#include "core/Configuracao.h"
#include "core/InstanciaUnica.h"
#include "core/Sessao.h"
#include "core/forms/FormIdentificacao.h"
#include "platform/Arquivos.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;

class Partida : public TesteComLoja {
protected:
    Partida()
    {
        // The session outlives a single test, so it is emptied here; otherwise an earlier login
        // could pass for this one's.
        SessaoAtual() = {};
        LeGravaIniPDV("Ecf_Modelo", "NENHUM");
    }

    Aplicacao aplicacao;
};

TEST_F(Partida, OnlyAnActiveUserWithTheRightPasswordGetsIn)
{
    Usuario afastado = *CarregaUsuario(banco, LojaDemonstracao::supervisor);
    afastado.direitos.defineAtivo(false);
    GravaUsuario(banco, afastado);

    // Cashier 2 fails on the password, supervisor 1 on having just been made inactive, and then 2
    // gets in. Each refusal leaves one message and the same dialog open.
    tela::aoAbrir<TFormLogin>([](auto&) {
        tela::digita("2\nerrada\n");
        tela::preenche("edtCodigo", "1\n" + senhaDaLoja + "\n");
        tela::preenche("edtCodigo", "2\n" + senhaDaLoja + "\n");
    });
    EXPECT_TRUE(aplicacao.parte());

    EXPECT_THAT(operador.mensagens, ElementsAre("Senha ou Operador inválido.", Contem("inativo")));
    EXPECT_EQ(CodUsuarioLogado(), LojaDemonstracao::caixa);
    EXPECT_EQ(DadosEmpresa().cidade, "SAO PAULO");
}

TEST_F(Partida, ABrokenConfigurationSaysWhatToDo)
{
    // The length is given because of the zero byte: without it the array would end after the seven
    // characters of "[CONFIG".
    GravaArquivo(ArquivoDeConfiguracao(), QByteArray("[CONFIG\0\xff=\n=", 12));
    EXPECT_FALSE(aplicacao.parte());
    EXPECT_THAT(operador.mensagens, ElementsAre(testing::AllOf(Contem("danificado"), Contem("pdv-admin"))));
}

TEST_F(Partida, WithNeitherServerNorPackageItSaysSoAndEnds)
{
    GravaConfig("BancoServidor", pasta);
    qputenv("PATHSERVIDOR", (pasta + "rede").toUtf8());
    EXPECT_FALSE(aplicacao.parte());
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("pasta compartilhada"),
                            testing::AllOf(Contem("Falha na conexão"), testing::Not(Contem("failed"))),
                            Contem("arquivos off-line")));
}

TEST_F(Partida, ASecondStartCallsTheFirstForward)
{
    TFormSplash splash;
    splash.etapa("Lendo a configuração...");
    tela::fotografa(splash, "TFormSplash");

    InstanciaUnica primeira;
    bool chamada = false;
    primeira.aoChamar([&] { chamada = true; });
    EXPECT_EQ(Executa(ProgramaNosso("pdv"), {}).codigo, 0);
    // The call may arrive after the second process has ended, so it is waited for.
    tela::espera([&] { return chamada; });
}

TEST_F(Partida, OnlyASupervisorReleases)
{
    TFormLiberacaoSupervisor form("Desconto acima do permitido.|Máximo: 10%");
    tela::aoAbrir<TFormLiberacaoSupervisor>([](auto&) {
        // A cashier's right password gets the same answer as a wrong one.
        tela::digita("2\n" + senhaDaLoja + "\n");
        tela::preenche("edtCodigo", "1\n" + senhaDaLoja + "\n");
    });
    EXPECT_TRUE(form.exibe());
    EXPECT_EQ(form.codigo(), LojaDemonstracao::supervisor);
    EXPECT_THAT(operador.mensagens, ElementsAre("Senha ou Operador inválido."));
}
