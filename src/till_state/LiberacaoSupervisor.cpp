/*
 * Asks a supervisor to release something and records who did. Every request but that for
 * instalments goes through `solicita`, which leaves the supervisor in the sale; the public
 * functions differ in whether a refusal is returned or aborts.
 */
#include "till_state/LiberacaoSupervisor.h"

#include "core/Operador.h"

namespace {

std::optional<Liberacao> solicita(Caixa& caixa, PedidoLiberacao pedido)
{
    if (pedido.mensagem.trimmed().isEmpty())
        pedido.mensagem = "Insira o código de liberação do Supervisor.";
    // Cleared before asking, so that a refusal, or a till with no `pedeLiberacao`, does not leave
    // the previous supervisor in the sale.
    caixa.venda.supervisor = 0;
    const auto liberacao = caixa.pedeLiberacao ? caixa.pedeLiberacao(pedido) : std::nullopt;
    if (liberacao)
        caixa.venda.supervisor = liberacao->supervisor;
    return liberacao;
}

} // namespace

bool LiberacaoSupervisor(Caixa& caixa, const QString& mensagem, const QString& impedimento)
{
    return solicita(caixa, {.mensagem = mensagem, .impedimento = impedimento}).has_value();
}

void ExigeLiberacao(Caixa& caixa, const QString& mensagem)
{
    if (!LiberacaoSupervisor(caixa, mensagem))
        AbortaComMsg("Não foi possível atender a solicitação.");
}

bool LiberacaoSupervisorVenda(Caixa& caixa, const QString& mensagem)
{
    if (!LiberacaoSupervisor(caixa, mensagem))
        return false;
    // Kept apart because the next request overwrites `venda.supervisor`.
    caixa.venda.liberacaoSupervisor = caixa.venda.supervisor;
    return true;
}

int VerificaParcelasPlano(Caixa& caixa, int parcelas, const QString& comoSeguir)
{
    EstadoVenda& venda = caixa.venda;
    // With limits of 6 and, for a supervisor, 10: 4 passes at once, 8 needs a release and 12
    // aborts. Zero or less returns 0.
    if (parcelas <= 0 || parcelas <= venda.maxParcelas)
        return std::max(parcelas, 0);
    if (parcelas > venda.maxParcelasSupervisor)
        AbortaComMsg(QString("Número de parcelas excede ao permitido.\nO máximo é %1.")
                         .arg(std::max({1, venda.maxParcelas, venda.maxParcelasSupervisor}))
                     + comoSeguir);
    // Assigned before the check, so a refusal also drops an earlier release.
    venda.liberacaoSupervisor =
        SolicitaLiberacaoSupervisor("Parcelamento acima do que está definido no Plano de Venda.");
    if (venda.liberacaoSupervisor == 0)
        AbortaComMsg("Solicitação não confirmada.");
    return parcelas;
}

std::optional<Currency> LiberacaoSupervisorComValor(Caixa& caixa, const QString& mensagem)
{
    const auto liberacao = solicita(caixa, {.mensagem = mensagem, .pedeValor = true});
    return liberacao ? std::optional(liberacao->valor) : std::nullopt;
}
