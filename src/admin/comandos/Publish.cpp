#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Sessao.h"
#include "offline/Publicacao.h"
#include "stock/Arquivamento.h"

Comando ComandoPublish()
{
    return {.nome = "publish",
            .resumo = "Publishes the products, prices, customers and users that tills sell from off-line.",
            .executa = [](const Argumentos&) {
                Banco& banco = AbreInstalacao();
                Transacao transacao(banco);
                est_RegistraProdutosCarregados(banco);
                transacao.confirma();
                Escreve("Published in " + PublicaPacoteOffLine(banco, CodFilialAtual()));
            }};
}
