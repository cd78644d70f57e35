#include "pos/itens/RegistroDeItem.h"

#include "core/Operador.h"
#include "core/PrecoUnitario.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/itens/CupomDaVenda.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/RotinasCaixa.h"

namespace {

void iniciaVenda(Pdv& pdv, Currency primeiroValor)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    AtualizaDataHoraMovimento(caixa);
    venda.numero = ProximoNumeroVenda(caixa);
    venda.inicio = caixa.dataHoraMovimento;
    venda.coo = VendaNoEcf(caixa) ? caixa.ecf.CooDocumentoAtual : venda.numero;
    venda.motivo = venda.cliente.nome;
    GravaMovimentoCaixa(caixa, MovimentoDaOperacao(venda), Especie::naoFinalizada, primeiroValor);
    GravaCabecalhoProvisorio(pdv);
}

void contabiliza(EstadoVenda& venda, const ItemDbf& item)
{
    if (item.cancelado())
        return;
    venda.subtotal += item.subtotal;
    if (item.descitem)
        venda.subtotalDescontavel += item.subtotal;
    if (item.cst == SituacaoTributaria::tributada)
        venda.icms += RoundToCurr(2, item.subtotal * item.icms / 100);
}

void retotaliza(Caixa& caixa)
{
    EstadoVenda& venda = caixa.venda;
    venda.subtotal = venda.subtotalDescontavel = venda.icms = 0;
    for (const ItemDbf& item : caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero))
        contabiliza(venda, item);
}

/// What was worked out for a payment that the cashier backed out of no longer holds.
void mostraNovoSubtotal(Caixa& caixa)
{
    caixa.venda.total = 0;
    caixa.venda.descAcres = -caixa.venda.descontoDav;
    SomaSubtotalVenda(caixa, 0);
}

void gravaItem(Pdv& pdv, tLanctoItem& item)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    BaseOffLine& base = caixa.dmECF;
    GrupoDeGravacao grupo(base);
    if (venda.numero == 0)
        iniciaVenda(pdv, item.linha.subtotal);
    item.linha.nvenda = venda.numero;
    item.linha.ecfcod = caixa.ecf.CodigoEcf;
    item.linha.ecfcoo = venda.coo;
    base.itens.inclui(item.linha);
    for (ItemFuncionarioDbf parte : item.funcionarios) {
        parte.codigo = venda.numero;
        parte.seq = item.linha.item;
        base.itens_fu.inclui(parte);
    }
    for (ItemDbf& anterior : item.reprecificados)
        base.itens.grava(anterior);
    grupo.confirma();
}

QString contaDe(const ItemDbf& item)
{
    return QString("%1 %2 x %3 = %4")
        .arg(fCurrStr(3, item.quant), item.un, TextoDoUnitario(item.venda), CurrToStr2(item.subtotal));
}

} // namespace

std::vector<ItemFuncionarioDbf> FuncionariosDoItem(const QList<tve_ItensFunc>& partes)
{
    std::vector<ItemFuncionarioDbf> linhas;
    for (const tve_ItensFunc& parte : partes)
        linhas.push_back({.funario = parte.funario, .funario2 = parte.funario2});
    return linhas;
}

void ExigeCaixaParaItem(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (caixa.controle() == 0)
        AbortaComMsg("Não é possível processar a solicitação.\nCaixa não se encontra aberto.");
    if (caixa.venda.finalizando || caixa.venda.modoRecebimento)
        AbortaComMsg("Há um pagamento em andamento.\nConclua-o ou cancele-o antes de lançar itens.");
    if (caixa.venda.proximoItem > maximoDeItens)
        AbortaComMsg(QString("A venda atingiu o limite de %1 itens.\nFinalize-a e inicie outra.").arg(maximoDeItens));
    ConfereEcfParaItem(pdv);
}

void RegistraItem(Pdv& pdv, tLanctoItem item)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    const bool primeiro = venda.numero == 0;
    item.linha.item = venda.proximoItem;
    VendeItemNoEcf(pdv, item.linha);
    try {
        gravaItem(pdv, item);
    } catch (const Erro&) {
        if (primeiro)
            venda.numero = 0;
        // The coupon has spent that number, and must not charge what the sale does not have.
        if (VendaNoEcf(caixa))
            CancelaItemNoEcf(pdv, venda.proximoItem++);
        throw;
    }

    ++venda.proximoItem;
    if (item.reprecificados.empty())
        contabiliza(venda, item.linha);
    else
        retotaliza(caixa);
    for (const ItemDbf& anterior : item.reprecificados)
        caixa.tela().atualizaItem(anterior);
    caixa.tela().acrescentaItem(item.linha);
    mostraNovoSubtotal(caixa);
    MostraMensagemPDV(caixa, item.linha.nome, contaDe(item.linha));
    if (primeiro)
        pdv.restauraUltVenda.GravaPonto();
}

void RegistraCancelamentoDeItem(Pdv& pdv, ItemDbf item, std::vector<ItemDbf> reprecificados)
{
    Caixa& caixa = pdv.caixa;
    const int numero = item.item;
    CancelaItemNoEcf(pdv, numero);
    item.item = -numero;
    reprecificados.push_back(item);
    GrupoDeGravacao grupo(caixa.dmECF);
    for (ItemDbf& alterado : reprecificados)
        caixa.dmECF.itens.grava(alterado);
    if (item.davpre)
        GravaCabecalhoProvisorio(pdv);
    grupo.confirma();

    if (item.lote != 0)
        est_RetiraLoteItem(pdv.registroVenda.listas, {item.codigo, item.lote, item.quant});
    retotaliza(caixa);
    for (const ItemDbf& alterado : reprecificados)
        caixa.tela().atualizaItem(alterado);
    mostraNovoSubtotal(caixa);
    MostraMensagemPDV(caixa, "ITEM " + ComZeros(3, numero) + " CANCELADO", item.nome);
}

void GravaCabecalhoProvisorio(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const EstadoVenda& venda = caixa.venda;
    const PrazoDaVenda prazo = PrazoAtual(pdv);
    VendaDbf cabecalho = CabecalhoDaVenda(caixa);
    cabecalho.descacres = -venda.descontoDav;
    cabecalho.valor = venda.subtotal + cabecalho.descacres;
    cabecalho.tabpreco = venda.tabelaPreco.codigo;
    cabecalho.codsup = SupervisorDosDavs(venda);
    cabecalho.resumosdav.clear();
    cabecalho.desctosdav.clear();
    cabecalho.itemsesdav.clear();
    for (const int dav : venda.davPre) {
        const TrazidoPeloDav trazido = venda.trazidos.value(dav);
        cabecalho.resumosdav << trazido.resumo;
        cabecalho.desctosdav << int(trazido.desconto.paraInteiro(2));
        cabecalho.itemsesdav << trazido.itemSe;
    }
    cabecalho.condicao = prazo.condicao == CondicaoPagto::Indefinida ? "" : QString::number(int(prazo.condicao));
    cabecalho.planove = prazo.plano;
    cabecalho.nparcelas = prazo.parcelas;
    caixa.dmECF.venda.grava(cabecalho);
}

void RelancaItem(Pdv& pdv, const tLanctoItem& item)
{
    ExigeCaixaParaItem(pdv);
    RegistraItem(pdv, item);
    if (item.linha.lote != 0)
        est_AcumulaLoteItem(pdv.registroVenda.listas, {item.linha.codigo, item.linha.lote, item.linha.quant});
    if (item.linha.cancelado())
        RegistraCancelamentoDeItem(pdv, *pdv.caixa.dmECF.itens.ultima());
}

void MostraUltimoItem(Caixa& caixa)
{
    if (!OperacaoEmAndamento(caixa))
        return;
    const std::vector<ItemDbf> itens = ItensValidos(caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero));
    if (!itens.empty())
        MostraMensagemPDV(caixa, itens.back().nome, contaDe(itens.back()));
}
