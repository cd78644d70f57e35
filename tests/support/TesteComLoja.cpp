/*
 * Builds on the cloned database in two steps: one fixture has the schema alone, the other has the
 * demonstration shop, the installation configured for it and a cashier in the session.
 */
#include "support/TesteComLoja.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "schema/Atualizacao.h"

namespace {

ModeloDeBanco modeloDaLoja(const LojaDemonstracao& loja)
{
    // The product count is part of the name, so shops of different sizes do not share a model. The
    // lambda copies loja because it runs after this function has returned.
    return {.nome = QString("loja_%1").arg(loja.produtos), .prepara = [loja](Banco& banco) {
                AtualizaBancoDados(banco);
                CriaLojaDemonstracao(banco, loja);
            }};
}

} // namespace

TesteComEsquema::TesteComEsquema()
    : TesteComBanco({.nome = "esquema", .prepara = [](Banco& banco) { AtualizaBancoDados(banco); }})
{
}

TesteComLoja::TesteComLoja(int produtos)
    : TesteComBanco(modeloDaLoja({.senha = senhaDaLoja, .produtos = produtos}))
{
    ConfiguraInstalacao(endereco, LojaDemonstracao::filial);
    CarregaFilialAtual(banco);
    entraComo(LojaDemonstracao::caixa);
}

void TesteComLoja::entraComo(int usuario)
{
    // value() throws for a user that does not exist, so the test stops here and does not go on
    // without a login.
    SessaoAtual().usuario = CarregaUsuario(banco, usuario).value();
}
