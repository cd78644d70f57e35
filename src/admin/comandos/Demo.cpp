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
    const LojaDemonstracao loja{.senha = PedeSenha("Password of the demonstration users"), .produtos = produtos};

    Banco& banco = AbreOuCriaBanco(endereco);
    Transacao transacao(banco);
    AtualizaBancoDados(banco);
    CriaLojaDemonstracao(banco, loja);
    assinaProdutos(banco);
    ConfiguraInstalacao(endereco, loja.filial);
    transacao.confirma();

    GaranteChaveEAD();
    GravaConfig(ParametrosDaDemonstracao());
    PublicaPacoteOffLine(banco, loja.filial);
    Escreve(QString("Ready: a demonstration shop with %1 products in database %2.").arg(produtos).arg(endereco.nome));
    Escreve(QString("Log in as user %1 (cashier) or %2 (supervisor).").arg(loja.caixa).arg(loja.supervisor));
}

} // namespace

Comando ComandoDemo()
{
    const QString padrao = QString::number(LojaDemonstracao().produtos);
    return {.nome = "demo",
            .resumo = "Fills an empty database with an invented shop; sets this till up.",
            .opcoes = OpcoesDeConexao() << QCommandLineOption(
                          "products", "How many products; " + padrao + " by default.", "number", padrao),
            .executa = demo};
}
