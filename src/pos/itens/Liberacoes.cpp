/*
 * Asks for a supervisor's release or a reason and aborts the operation when it is denied, so
 * callers go on only with consent.
 */
#include "pos/itens/Liberacoes.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "till_state/LiberacaoSupervisor.h"

#include <QScopedValueRollback>

void ExigeLiberacaoDaVenda(Caixa& caixa, const QString& mensagem)
{
    if (!LiberacaoSupervisorVenda(caixa, mensagem))
        AbortaComMsg("Não foi possível atender a solicitação.");
}

void ExigeLiberacaoDoItem(Caixa& caixa, const QString& mensagem)
{
    if (!LiberacaoSupervisorVenda(caixa, mensagem))
        AbortaComMsg("Não foi possível atender a solicitação.\n" + itemNaoLancado);
}

int ExigeSupervisor(Caixa& caixa, const LiberacaoComDireito& liberacao)
{
    if (!LiberacaoSupervisor(caixa, liberacao.mensagem))
        AbortaComMsg(liberacao.recusada);
    // The release leaves the supervisor's code in the sale; one without the needed right is
    // cleared before aborting.
    if (!UsuarioTemAcesso(liberacao.direito, caixa.venda.supervisor)) {
        caixa.venda.supervisor = 0;
        AbortaComMsg(liberacao.semDireito);
    }
    return caixa.venda.supervisor;
}

int SupervisorDoCancelamento(Caixa& caixa, const LiberacaoComDireito& liberacao)
{
    // The sale's own supervisor is put back on leaving, also by exception, so the one who releases
    // a cancellation is only returned. 0 means that no release was required.
    const QScopedValueRollback daVenda(caixa.venda.supervisor);
    return ConfigLigada("Ecf_SupOpVnd") ? ExigeSupervisor(caixa, liberacao) : 0;
}

QString ExigeMotivo()
{
    // Giving up and typing only blanks both end as an empty reason, which is refused.
    const QString motivo = PedeMotivo(MovpdvDbf::tamanhoMotivo).value_or(QString()).trimmed();
    if (motivo.isEmpty())
        AbortaComMsg("Cancelamento não confirmado.");
    return motivo;
}

QString MotivoDoCancelamento(const Caixa& caixa, const QString& usual)
{
    return caixa.config.Ecf_SolicitarMotivoCancelamento ? ExigeMotivo() : usual;
}
