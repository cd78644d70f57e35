#include "pos/itens/Restauracao.h"

#include "core/Operador.h"
#include "pos/Reinicio.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/CupomDaVenda.h"
#include "pos/itens/Liberacoes.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// Start-up may have exported the sale already, which its row does not tell until the next export confirms it.
void marcaInterrompida(Caixa& caixa, int venda, int supervisor, const QString& motivo)
{
    MarcaVendaAbandonada(caixa, venda, supervisor, motivo);
    // The server's copy is only a remark on a sale that it already has as cancelled.
    Protege(
        [&] { MarcaVendaInterrompidaServidor(caixa.banco, *caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, venda)); });
}

void abandona(Pdv& pdv, int venda)
{
    const int supervisor =
        ExigeSupervisor(pdv.caixa,
                        {.mensagem = "Liberação de Supervisor para Abandono de Restauração de Venda.",
                         .direito = "nSuperAbandonarVenda",
                         .semDireito = "Supervisor não autorizado restaurar a venda.",
                         .recusada = "Não é possível restaurar a venda."});
    marcaInterrompida(pdv.caixa, venda, supervisor, ExigeMotivo());
    pdv.restauraUltVenda.LimpaPonto();
    pdv.caixa.venda.supervisor = 0;
    Alo("Cancelamento confirmado!");
}

/// Without its DAVs the restored sale would leave them open, to be charged again; without its customer and terms, F7
/// would propose a cash sale to nobody.
void retomaCabecalho(Pdv& pdv, const VendaDbf& cabecalho)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    DefineTabelaPrecoPDV(caixa, cabecalho.tabpreco);
    venda.davPre = cabecalho.davpres;
    venda.resumosDav = cabecalho.resumosdav;
    venda.descontoDav = -cabecalho.descacres;
    venda.vendedor = cabecalho.vendor;
    venda.representante = cabecalho.reptante;
    venda.itemSe = cabecalho.itemse;
    venda.cliente = ClienteGravado(caixa.dmECF, cabecalho);
    venda.dependente = cabecalho.clidep;
    if (ClienteCadastrado(cabecalho.resp))
        ExibeDadosCliente(caixa, true);
    tve_Venda& documento = pdv.registroVenda;
    documento.plano.codigo = cabecalho.planove;
    const CondicaoPagto condicao = CondicaoGravada(cabecalho.condicao);
    documento.condicao = condicao == CondicaoPagto::APrazo ? Modalidade::aPrazo
        : condicao == CondicaoPagto::AVista                ? Modalidade::aVista
                                                           : "";
    documento.nParcelas = cabecalho.nparcelas;
}

void relancaItens(Pdv& pdv, int venda)
{
    BaseOffLine& base = pdv.caixa.dmECF;
    const auto funcionarios = base.itens_fu.onde(&ItemFuncionarioDbf::codigo, venda);
    for (const ItemDbf& linha : base.itens.onde(&ItemDbf::nvenda, venda)) {
        tLanctoItem item{.linha = linha};
        std::ranges::copy_if(funcionarios, std::back_inserter(item.funcionarios),
                             [&](const ItemFuncionarioDbf& parte) { return parte.seq == std::abs(linha.item); });
        RelancaItem(pdv, item);
    }
}

} // namespace

void OfereceRestauracao(Pdv& pdv)
{
    // A refused abandonment comes back to the question, so that a cashier alone can still restore the sale.
    while (!pdv.restauraUltVenda.SemVendaPendente()) {
        const int venda = pdv.caixa.dmECF.movpdv.ultima()->codigo;
        if (PerguntaSimNao("Última transação de venda consta como não encerrado.\nDeseja restaurar o lançamento?")) {
            marcaInterrompida(pdv.caixa, venda, pdv.caixa.venda.supervisor, "Venda Interrompida!");
            return Restaura(pdv, venda);
        }
        Protege([&] { abandona(pdv, venda); });
    }
}

void Restaura(Pdv& pdv, int venda)
{
    Caixa& caixa = pdv.caixa;
    ExigeCaixaParaItem(pdv);
    const StatusEmCurso status("AGUARDE...");
    if (const auto cabecalho = caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda))
        retomaCabecalho(pdv, *cabecalho);
    bool gravada = false;
    {
        // One group, so that a second power cut finds the whole sale under one number or the other.
        GrupoDeGravacao grupo(caixa.dmECF);
        Protege([&] { relancaItens(pdv, venda); });
        gravada = Protege([&] { grupo.confirma(); });
    }
    // With no line on disk, the header's DAVs and discount must not pass to the next customer.
    if (!gravada || caixa.venda.numero == 0) {
        CancelaCupomDaVenda(pdv);
        ReiniciaPDV(pdv);
    }
}
