/*
 * Fills a database with an invented store and sets this till up for it. The options and the
 * password are read before the database is touched. The schema, the store, the product codes and
 * the installation settings then go under one transaction, and the key, the demonstration's
 * parameters and the package follow its commit.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Configuracao.h"
#include "fiscal_devices/paf/Ead.h"
#include "offline/Publicacao.h"
#include "schema/Atualizacao.h"
#include "schema/Demonstracao.h"
#include "stock/Arquivamento.h"

namespace {

/// Without their check codes the fiscal files would mark every product as tampered with.
void assinaProdutos(Banco& banco)
{
    QList<int> codigos;
    for (const Linha& produto : banco.AbreSQL("SELECT codigo FROM estoque ORDER BY codigo"))
        codigos << produto["codigo"].inteiro();
    est_RenovaAssinatura(banco, codigos);
}

void demo(const Argumentos& argumentos)
{
    const int produtos =
        argumentos.inteiro("products", LojaDemonstracao::menosProdutos, LojaDemonstracao::maisProdutos);
    const EnderecoBanco endereco = EnderecoPedido(argumentos);
    const LojaDemonstracao loja{.senha = PedeSenha("Senha dos usuários da demonstração"), .produtos = produtos};

    Banco& banco = AbreOuCriaBanco(endereco);
    Transacao transacao(banco);
    AtualizaBancoDados(banco);
    CriaLojaDemonstracao(banco, loja);
    // Needs the products that CriaLojaDemonstracao has just inserted, so it cannot come earlier.
    assinaProdutos(banco);
    // Set before the commit, so a failure here leaves the store unconfirmed.
    ConfiguraInstalacao(endereco, loja.filial);
    transacao.confirma();

    GaranteChaveEAD();
    GravaConfig(ParametrosDaDemonstracao());
    PublicaPacoteOffLine(banco, loja.filial);
    Escreve(QString("Pronto: loja de demonstração com %1 produtos, no banco %2.").arg(produtos).arg(endereco.nome));
    Escreve(QString("Entre como usuário %1 (caixa) ou %2 (supervisor).").arg(loja.caixa).arg(loja.supervisor));
}

} // namespace

Comando ComandoDemo()
{
    // The same default feeds the help text and the option, so demo() reads it as if it had been
    // typed.
    const QString padrao = QString::number(LojaDemonstracao().produtos);
    return {.nome = "demo",
            .resumo = "Enche um banco vazio com uma loja inventada, e instala este caixa.",
            .opcoes = OpcoesDeConexao() << QCommandLineOption(
                          "products", "Quantos produtos; " + padrao + ", se não for dito.", "número", padrao),
            .executa = demo};
}
