/*
 * Takes an operator through cancelling a stored sale, or only its NFC-e. The supervisor checks
 * share one routine, which ends the operation unless the release comes from somebody with the
 * right to cancel sales. The full cancellation asks its questions first, then undoes the NFC-e,
 * and only then changes the database in a single transaction, so a refusal at an earlier step
 * leaves the sale's record untouched.
 */
#include "sales_list/CancelamentoNaRetaguarda.h"

#include "core/EmTransacao.h"
#include "core/Motivo.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/GeracaoNfe.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/Formatos.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"

namespace {

/// "Venda nº 72 - MARIA - R$ 45,00"
QString identificacao(Banco& banco, int venda)
{
    const Linha linha = *banco.linha(
        "SELECT c.nome, v.valor FROM venda v LEFT JOIN cliente c ON c.codigo = v.resp WHERE v.codigo = $1", {venda});
    return QString("Venda nº %1 - ").arg(DocumentoDaVenda(banco, venda).numero) + linha["nome"].texto().trimmed()
        + " - R$ " + CurrToStr2(linha["valor"].valor());
}

int exigeSupervisor(const QString& detalhe)
{
    const int supervisor = SolicitaLiberacaoSupervisor("Cancelamento de Venda." + detalhe);
    if (supervisor == 0)
        AbortaComMsg("Acesso de supervisão não liberado.");
    // A release alone is not enough: the supervisor who gave it must also hold this specific
    // right.
    if (!UsuarioTemAcesso("nSuperCancelarVenda", supervisor))
        AbortaComMsg("Supervisor não autorizado a cancelar venda");
    return supervisor;
}

} // namespace

int ExigeSupervisorDoCancelamento(Banco& banco, std::optional<int> venda)
{
    return exigeSupervisor(venda ? "|" + identificacao(banco, *venda) : QString());
}

int ExigeSupervisorDoCancelamentoDaNFCe(Banco& banco, int venda)
{
    return exigeSupervisor("|" + identificacao(banco, venda) + "\nSó a sua NFC-e é cancelada: a venda fica como está.");
}

void ConfirmaInutilizacaoDaNFCe(Banco& banco, int venda)
{
    // A cancelled sale matches no row here, so its number reads as 0 and nothing is asked.
    const int nota =
        banco.escalar("SELECT nfce_num FROM venda WHERE codigo = $1 AND cancelado IS NULL", {venda}).inteiro();
    const QString cStat = EventoDaVenda(banco, venda).value_or(EventoNFCe()).cStat;
    if (nota == 0 || CStatAutorizado(cStat) || CStatSemEfeito(cStat) || fisco_NfVinculada(banco, {venda}) != 0)
        return;
    if (!PerguntaDefNao("A NFC-e nº " + QString::number(nota)
                        + " será inutilizada, e a sua venda continua valendo, sem documento fiscal:\n"
                        + identificacao(banco, venda)
                        + "\nPara enviar a nota, use \"Processar NFC-e\".\n\nDeseja inutilizar a NFC-e?"))
        throw Abortado();
}

void CancelaVendaNaRetaguarda(Banco& banco, tManutencaoNFCe& nfce, int venda)
{
    ExigeVendaSemDevolucao(banco, venda);
    ConfirmaCancelamentoApesarDaNfe(banco, venda);
    const int supervisor = ExigeSupervisorDoCancelamento(banco, venda);
    const Motivo motivo = SolicitaMotivo(venda, "VENDA");
    // A rollback in the database cannot take this step back, so it waits until the questions above
    // are answered and runs before the transaction opens.
    if (!nfce.DesfazNFCe(venda))
        AbortaComMsg("A venda não foi cancelada, pois a SEFAZ não aceitou o cancelamento da NFC-e.");

    const StatusEmCurso status("Aguarde...");
    bool jaCancelada = false;
    ValoresAEstornar valores;
    EmTransacao(banco, [&] {
        // The row lock makes a second cancellation of the same sale wait here and then find
        // cancelado filled. The return leaves only the lambda, so the flag carries the outcome to
        // the message, which is shown once the transaction is over.
        jaCancelada = !banco.escalar("SELECT cancelado FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {venda}).nulo();
        if (jaCancelada)
            return;
        GravaMotivo(banco, motivo);
        valores = CancelaVenda(banco, venda, supervisor, {});
        SelaVendaEcf(banco, venda);
    });
    if (jaCancelada)
        AbortaComMsg("Registro de venda já cancelado.");
    AvisaValoresAEstornar(DocumentoDaVenda(banco, venda), valores);
}
