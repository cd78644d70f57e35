/*
 * Gathers the rows of the off-line movement table into transactions and prints their receipts
 * again. One operation may have several rows, so they are merged by `codigo`, and the merged
 * record then decides which receipts exist: a valid sale can have any of the kinds, another
 * finished operation just its own. Some receipts go to the ECF when one is in use, and some ask
 * the server for what the till doesn't hold.
 */
#include "pos/caixa/Transacoes.h"

#include "core/Campos.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/fiscal/CStat.h"
#include "finance/Credito.h"
#include "fiscal_devices/ecf/ComprovantesEcf.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "fiscal_devices/recibos/ComprovantesVenda.h"
#include "pos/caixa/DevolucaoNoCaixa.h"
#include "pos/caixa/RelatorioDeFechamento.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/pagamento/ComprovantesDoFechamento.h"
#include "pos/pagamento/Especies.h"
#include "till_state/Modo.h"

namespace {

/// The office may have corrected it since the sale.
std::optional<EntregaDbf> entregaNoServidor(Caixa& caixa, int venda)
{
    // A sale not exported yet, a missing delivery row and a lost connection, which also takes the
    // till off-line, all end in nothing, and the caller goes on to print the slip.
    try {
        const int exportada = VendaExportada(caixa, venda);
        const auto entrega =
            exportada == 0 ? std::nullopt : caixa.banco.linha("SELECT * FROM venda_ent WHERE nvenda = $1", {exportada});
        if (!entrega)
            return std::nullopt;
        const Linha& e = *entrega;
        // The row is found by the server's sale number but is given the till's, which `venda`
        // holds.
        return EntregaDbf{.nvenda = venda,
                          .dtstatus = e["dtstatus"].dataHora(),
                          .resp = e["resp"].inteiro(),
                          .endereco = e["endereco"].texto(),
                          .bairro = e["bairro"].texto(),
                          .referencia = e["referencia"].texto(),
                          .refcia = e["refcia"].texto(),
                          .obs = e["obs"].texto(),
                          .tel1 = e["tel1"].texto(),
                          .tel2 = e["tel2"].texto(),
                          .complemento = e["complemento"].texto()};
    } catch (const ConexaoPerdida&) {
        PassaAoModoOffLine(caixa);
        return std::nullopt;
    }
}

void reimprimeVenda(Caixa& caixa, int venda, Reimpressao qual)
{
    const bool noEcf = !caixa.ecf.EcfDesligado;
    // The debt is read from the server only if the receipt calls for it.
    const auto debito = [&](int cliente) { return ChecaCreditoCliente(caixa.banco, cliente).aberto(); };
    switch (qual) {
    case Reimpressao::Comprovante:
        return noEcf ? void(ImprimeComprovanteVendaEcf(caixa, venda)) : ImprimeOrcamentoVenda(caixa, venda, debito);
    case Reimpressao::Troca:
        return noEcf ? void(ImprimeComprovanteTrocaEcf(caixa, venda)) : ImprimeComprovanteTroca(caixa, venda);
    case Reimpressao::Entrega:
        return ImprimeComprovanteEntrega(caixa, venda, entregaNoServidor(caixa, venda));
    case Reimpressao::Cozinha:
        return ImprimeComprovanteCozinha(caixa, venda);
    }
}

void reimprimeRecebimento(Caixa& caixa, const MovpdvDbf& origem)
{
    ExigeServidor(caixa);
    if (!caixa.ecf.EcfDesligado) {
        // `codop` is the receipt's code in the central `recop`, where the paying customer is
        // found. The debt passed on is that of now, not of the day of the receipt.
        const int cliente = caixa.banco.escalar("SELECT resp FROM recop WHERE codigo = $1", {origem.codop}).inteiro();
        return ImprimeComprovantePagamentoEcf(caixa, origem.codop, ChecaCreditoCliente(caixa.banco, cliente).aberto());
    }
    ImprimeQuitacao(caixa, origem.codigo, origem.codop);
}

} // namespace

QString TransacaoDoCaixa::tipo() const
{
    return finalizada ? TextoDoCodigo("movpdv", "movto", origem.movto) : "Não finalizada";
}

QString TransacaoDoCaixa::nomesDasEspecies() const
{
    QStringList nomes;
    for (const QString& especie : especies)
        nomes << NomeNoCaixa(especie);
    return nomes.join(", ");
}

QString TransacaoDoCaixa::situacaoDaNFCe() const
{
    if (venda.nfce_num == 0)
        return {};
    const QString& cStat = venda.nfce_cstat;
    // The first match wins. A status that none of the tests claims is shown as a rejection, with
    // its code as it came.
    const QString situacao = CStatAutorizado(cStat) ? "Autorizada"
        : CStatCancelado(cStat)                     ? "Cancelada"
        : CStatInutilizado(cStat)                   ? "Inutilizada"
        : cStat == cStatContingencia                ? "Contingência"
        : cStat.isEmpty()                           ? "Não emitida"
                                                    : "Rejeição " + cStat;
    return QString::number(venda.nfce_num) + ' ' + situacao;
}

std::vector<TransacaoDoCaixa> TransacoesDoCaixa(Caixa& caixa, int controle)
{
    BaseOffLine& dmECF = caixa.dmECF;
    std::map<int, TransacaoDoCaixa, std::greater<>> porCodigo;
    for (const MovpdvDbf& linha :
         controle > 0 ? dmECF.movpdv.onde(&MovpdvDbf::controle, controle) : dmECF.movpdv.todas()) {
        // Rows of one operation share an entry. The first one met becomes `origem` and looks up
        // the sale; later ones only add to it.
        const auto [lugar, nova] = porCodigo.try_emplace(linha.codigo, TransacaoDoCaixa{.origem = linha});
        TransacaoDoCaixa& transacao = lugar->second;
        if (nova)
            transacao.venda = dmECF.venda.localiza(&VendaDbf::codigo, linha.codigo).value_or(VendaDbf());
        // One row still to export is enough to make the whole transaction count as not exported.
        transacao.exportada &= !PorExportar(caixa, linha);
        // Rows of 50.00 in cash and 30.00 by card give 80.00 and two species. A row of the
        // unfinished species adds no value and marks the transaction as unfinished, except for a
        // drawer opening, which stays finished though it has that species.
        if (linha.especie != Especie::naoFinalizada) {
            transacao.valor += linha.valor;
            transacao.especies << linha.especie;
        } else if (linha.movto != MovtoCaixa::gaveta) {
            transacao.finalizada = false;
        }
    }
    const auto transacoes = std::views::values(porCodigo);
    return {transacoes.begin(), transacoes.end()};
}

void ReimprimeTransacao(Caixa& caixa, const TransacaoDoCaixa& transacao, Reimpressao qual)
{
    const MovpdvDbf& origem = transacao.origem;
    const bool paraFazer = qual == Reimpressao::Entrega || qual == Reimpressao::Cozinha;
    // Held by name so that it lasts until the print below ends. Delivery and kitchen slips may not
    // have been printed at the sale, hence the weaker mark.
    const ComoReimpressao reimpressao(origem.dtstatus, paraFazer ? JaImpresso::Talvez : JaImpresso::Sim);
    if (transacao.vendaValida())
        return reimprimeVenda(caixa, origem.codigo, qual);
    // What gets here is not a valid sale, so only the plain receipt of a finished operation is
    // left to print.
    if (qual != Reimpressao::Comprovante || !transacao.finalizada)
        AbortaComMsg("Este comprovante existe apenas para vendas finalizadas e não canceladas.");
    if (origem.movto == MovtoCaixa::devolucao)
        ImprimeDevolucao(caixa, origem.codigo);
    else if (origem.movto == MovtoCaixa::recebimento)
        reimprimeRecebimento(caixa, origem);
    else if (origem.movto == MovtoCaixa::fechamento)
        ImprimeRelatorioDeFechamento(caixa, origem.codigo);
    else
        ImprimeComprovanteMovimento(caixa, origem.codigo);
}
