/*
 * Checks login, supervisor releases and access rights against a single user, ANA, with code 7. The
 * fixture's lookup reads the direitos member each time it is asked, so a test changes the rights
 * and logs in again without registering the user anew.
 */
#include "core/Embaralhador.h"
#include "core/Sessao.h"
#include "support/Teste.h"

class Usuarios : public Teste {
protected:
    Usuarios()
    {
        direitos.defineSenha("a;b");
        direitos.defineAtivo(true);
        DefineUsuariosOffLine([this](int codigo) {
            // Rebuilding from the stored form puts saving and loading the rights under test in
            // each login.
            const Usuario ana{.codigo = 7, .nome = "ANA", .direitos = Direitos::deGuardado(direitos.guardado())};
            return codigo == ana.codigo ? std::optional(ana) : std::nullopt;
        });
    }

    Direitos direitos;
};

TEST_F(Usuarios, OnlyAnActiveUserWithTheRightPasswordLogsIn)
{
    EXPECT_EQ(AutenticaUsuario(7, "a;b").nome, "ANA");
    // Even after unscrambling the record, the password must not be readable in it.
    EXPECT_THAT(DesembaralhaTexto(direitos.guardado()), testing::Not(Contem("a;b")));
    EXPECT_EQ(falhaDe([] { AutenticaUsuario(7, "a"); }), "Senha ou Operador inválido.");
    // An unknown user gets the same message as a wrong password, so the answer does not tell which
    // codes exist.
    EXPECT_EQ(falhaDe([] { AutenticaUsuario(8, "a;b"); }), "Senha ou Operador inválido.");

    direitos.defineAtivo(false);
    EXPECT_THAT(falhaDe([] { AutenticaUsuario(7, "a;b"); }), Contem("inativo"));

    direitos = {};
    direitos.defineAtivo(true);
    EXPECT_THROW(AutenticaUsuario(7, ""), Erro) << "a record without a password lets nobody in";
}

TEST_F(Usuarios, AReleaseNeedsASupervisorWhoIsNotBarredFromIt)
{
    EXPECT_FALSE(ConfereSupervisor(7, "a;b"));
    direitos.defineSupervisor(true);
    direitos.defineParametro("SUPDEBBLOQ", "N");
    EXPECT_TRUE(ConfereSupervisor(7, "a;b"));
    EXPECT_FALSE(ConfereSupervisor(7, "errada"));
    // The last argument names the setting that bars this release. Without it, as above, the same
    // setting has no effect.
    EXPECT_FALSE(ConfereSupervisor(7, "a;b", "SUPDEBBLOQ=N"));
}

TEST_F(Usuarios, RightsAreADenyListOfWholeNames)
{
    // Must precede the login, because the session receives a copy built from the stored rights.
    direitos.proibe("nCadEstCad");
    SessaoAtual().usuario = AutenticaUsuario(7, "a;b");

    // NCADEST is only the beginning of the barred name, so it stays allowed; case is ignored.
    EXPECT_TRUE(UsuarioTemAcesso("NCADEST") && PermiteCadastroCliente());
    EXPECT_FALSE(PermiteCadastroEstoque());
    EXPECT_FALSE(UsuarioTemAcesso("NCADEST", 8));
    const auto recusa = [this](int usuario = 0) { return falhaDe([&] { VerificaAcesso("NCADESTCAD", usuario); }); };
    EXPECT_THAT(recusa(), Contem("Área Restrita"));
    const QString comoSeguir = "\nQuem tem acesso pode fazê-lo: Caixa, Trocar Operador.";
    EXPECT_THAT(recusa(), testing::Not(Contem(comoSeguir))) << "nobody takes over a sale";
    SessaoAtual().naRetaguarda = true;
    EXPECT_THAT(recusa(), Contem(comoSeguir));
    EXPECT_THAT(recusa(8), testing::Not(Contem(comoSeguir))) << "a supervisor's right";
}
