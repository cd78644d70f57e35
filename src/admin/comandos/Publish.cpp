#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Sessao.h"
#include "offline/Publicacao.h"

Comando ComandoPublish()
{
    return {.nome = "publish",
            .resumo = "Publishes the products, prices, customers and users that tills sell from off-line.",
            .executa = [](const Argumentos&) {
                Banco& banco = AbreInstalacao();
                Escreve("Published in " + PublicaPacoteOffLine(banco, CodFilialAtual()));
            }};
}
