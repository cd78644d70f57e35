/*
 * Defines the command that registers the loaded products inside a transaction and, after
 * confirming it, publishes the off-line package of the current store, printing what the
 * publication returns.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Sessao.h"
#include "offline/Publicacao.h"
#include "stock/Arquivamento.h"

Comando ComandoPublish()
{
    return {.nome = "publish",
            .resumo = "Publica os produtos, preços, clientes e usuários com que os caixas vendem sem o servidor.",
            .executa = [](const Argumentos&) {
                Banco& banco = AbreInstalacao();
                Transacao transacao(banco);
                est_RegistraProdutosCarregados(banco);
                // Confirmed before publishing, so the package is made from registrations already
                // committed.
                transacao.confirma();
                Escreve("Publicado em " + PublicaPacoteOffLine(banco, CodFilialAtual()));
            }};
}
