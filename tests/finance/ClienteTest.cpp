/*
 * Checks how a person is loaded, which dependants the till offers and how the purchase password is
 * changed. Refusals are told by exceptions, whose messages are compared.
 */
#include "finance/Pessoa.h"
#include "finance/cliente/Dependentes.h"
#include "finance/cliente/SenhaCliente.h"
#include "support/TesteComLoja.h"

namespace {

using Cliente = TesteComLoja;

TEST_F(Cliente, APersonLoadsWithSegmentAndCityAndLeavesNothingOfTheLastOne)
{
    banco.ExecutaSQL("UPDATE cliente SET email = 'Sabor@Terra.example ' WHERE codigo = 4");
    tPessoa pessoa(banco, 4);
    EXPECT_EQ(std::tuple(pessoa.uf, pessoa.email, pessoa.descVnd, pessoa.permiteCC),
              std::tuple("SP", "sabor@terra.example", 5_rs, true));

    // The same object is loaded again, so old values would show. The code of the unregistered
    // gives blanks without failing; an unknown code fails and leaves codigo at 0.
    pessoa.Seek(banco, 999999);
    EXPECT_EQ(std::tuple(pessoa.uf, pessoa.email, pessoa.descVnd, pessoa.permiteCC), std::tuple("", "", 0_rs, false));

    EXPECT_EQ(falhaDe([&] { pessoa.Seek(banco, 404); }), "Registro de Pessoa Código 404 não encontrado.");
    EXPECT_EQ(pessoa.codigo, 0);
}

TEST_F(Cliente, TheTillIsOfferedTheReleasedDependantsByNameAccentsIgnored)
{
    // ANA is not released and stays out; ÍRIS is sorted as IRIS, before LUCAS.
    banco.executaRoteiro("INSERT INTO clidep (codigo, resp, nome, liberado) "
                         "VALUES (2, 1, 'ZILDA', 'S'), (3, 1, 'ÍRIS', 'S'), (4, 1, 'ANA', 'N')");
    QStringList nomes;
    for (const Dependente& dependente : CarregaDependentesCliente(banco, 1, true))
        nomes << dependente.nome;
    EXPECT_THAT(nomes, testing::ElementsAre("ÍRIS", "LUCAS SOUZA", "ZILDA"));
}

TEST_F(Cliente, ThePurchasePasswordIsSaltedAndChangedOnlyByWhoKnowsIt)
{
    const QString guardada = CodificaSenhaCliente("4321");
    // The salt makes two encodings of one password differ, so they cannot be compared as text.
    EXPECT_NE(guardada, CodificaSenhaCliente("4321"));
    EXPECT_EQ(CodificaSenhaCliente("  "), "");

    const std::pair<TrocaDeSenha, QString> recusas[] = {
        {{"4321", "12a4", "12a4"}, "deve ser numérica"},    {{"", "1234", "1234"}, "Senha atual inválida."},
        {{"4321", "4321", "4321"}, "não pode ser igual"},   {{"4321", "123", "123"}, "mínimo 4 dígitos"},
        {{"4321", "1234", "1235"}, "confirmação inválida"},
    };
    for (const auto& recusa : recusas)
        EXPECT_THAT(falhaDe([&] { ConfereTrocaDeSenha(recusa.first, guardada); }), Contem(recusa.second));
    ConfereTrocaDeSenha({"4321", "1234", "1234"}, guardada);
    // Without a stored password, the current one may be left blank.
    ConfereTrocaDeSenha({"", "1234", "1234"}, "");
}

} // namespace
