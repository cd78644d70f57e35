#include "pos/itens/Cancelamentos.h"

#include "core/Operador.h"
#include "platform/Formatos.h"
#include "pos/Reinicio.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/itens/Catalogo.h"
#include "pos/itens/CupomDaVenda.h"
#include "pos/itens/DavsLancados.h"
#include "pos/itens/Liberacoes.h"
#include "pos/itens/PrecoPorQuantidade.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/RotinasCaixa.h"

#include <QScopedValueRollback>

namespace {

ItemDbf itemDaVenda(Caixa& caixa, int numero)
{
    for (const ItemDbf& item : caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero)) {
        if (std::abs(item.item) != numero)
            continue;
        if (item.cancelado())
            AbortaComMsg(QString("O item %1 já está cancelado.").arg(numero));
        return item;
    }
    AbortaComMsg(QString("A venda não tem o item %1.").arg(numero));
}

std::vector<ItemDbf> reprecificadosSem(Caixa& caixa, const ItemDbf& cancelado)
{
    if (cancelado.precoantes == 0)
        return {};
    std::vector<ItemDbf> restantes = ItensPorQuantidade(caixa, cancelado.codigo);
    std::erase_if(restantes, [&](const ItemDbf& item) { return item.item == cancelado.item; });
    if (restantes.empty())
        return {};
    const auto produto = CarregaProduto(caixa, cancelado.codigo, {}, Inativos::Incluidos);
    return AplicaPrecoPorQuantidade(caixa, restantes, FaixasDoCaixa(caixa, cancelado.codigo),
                                    {QuantidadeDe(restantes), MudancaDeQuantidade::Reducao},
                                    produto ? produto->cadastro.ibpt : 0);
}

std::vector<ItemDbf> itensSem(std::vector<ItemDbf> itens, const ItemDbf& cancelado)
{
    std::erase_if(itens, [&](const ItemDbf& item) { return item.item == cancelado.item; });
    return itens;
}

} // namespace

void ExigeItemNaVenda(Caixa& caixa, int numero)
{
    itemDaVenda(caixa, numero);
}

void CancelaItem(Pdv& pdv, int numero)
{
    Caixa& caixa = pdv.caixa;
    ItemDbf item = itemDaVenda(caixa, numero);
    item.codsup = SupervisorDoCancelamento(
        caixa,
        {.mensagem = QString("CANCELAMENTO DE ITEM: %1, R$ %2.").arg(item.nome.trimmed(), CurrToStr2(item.subtotal)),
         .direito = "nSuperCancelarItem",
         .semDireito = "Supervisor não autorizado cancelar o item."});
    const int cliente = caixa.venda.cliente.codigo;
    {
        QScopedValueRollback venda(caixa.venda);
        QScopedValueRollback documento(pdv.registroVenda);
        QScopedValueRollback davs(pdv.davs);
        const std::vector<ItemDbf> itens = caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero);
        AcertaDavs(pdv, itens, itensSem(itens, item));
        RegistraCancelamentoDeItem(pdv, item, reprecificadosSem(caixa, item));
        venda.commit();
        documento.commit();
        davs.commit();
    }
    if (caixa.venda.cliente.codigo != cliente) {
        EsqueceTrazidoPor(pdv, cliente);
        GravaCabecalhoProvisorio(pdv);
    }
    MostraPartesDaVenda(caixa);
}

QString AvisoDoRecebimentoNaoSalvo(const Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    if (!venda.modoRecebimento || (venda.falhasGravacao == 0 && venda.recebidoSemSalvar == 0))
        return {};
    // A receipt given up undoes its approved cards by itself.
    if (venda.recebidoSemSalvar == 0)
        return "O recebimento não foi salvo, e o cliente continua devendo.\n";
    return "O recebimento de R$ " + CurrToStr2(venda.recebidoSemSalvar)
        + " não foi salvo, e o cliente continua devendo.\nSe desistir dele, devolva o que foi pago.\n";
}

void CancelaVendaAberta(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const QString operacao = caixa.venda.modoRecebimento ? "do recebimento"
        : caixa.venda.modoDevolucao                      ? "da devolução"
                                                         : "da venda";
    if (!PerguntaDefNao(AvisoDoRecebimentoNaoSalvo(caixa) + "Confirma o cancelamento " + operacao + '?'))
        return;
    const int supervisor = SupervisorDoCancelamento(
        caixa,
        {.mensagem = "CANCELAMENTO " + operacao.toUpper() + ".\nTotal: R$ " + CurrToStr2(TotalNaTela(caixa.venda)),
         .direito = "nSuperCancelarVenda",
         .semDireito = "Supervisor não autorizado cancelar a venda."});
    const QString motivo = MotivoDoCancelamento(caixa, "Venda Cancelada");
    caixa.venda.supervisor = supervisor;
    DescartaVendaAberta(pdv, motivo);
}

void DescartaVendaAberta(Pdv& pdv, const QString& motivo)
{
    Caixa& caixa = pdv.caixa;
    CancelaCupomDaVenda(pdv);
    if (caixa.venda.numero != 0) {
        MarcaVendaAbandonada(caixa, caixa.venda.numero, caixa.venda.supervisor, motivo);
        pdv.restauraUltVenda.LimpaPonto();
    }
    ReiniciaPDV(pdv);
}

void MarcaVendaAbandonada(Caixa& caixa, int venda, int supervisor, const QString& motivo)
{
    BaseOffLine& base = caixa.dmECF;
    const Currency subtotal = SubtotalGravado(base, venda);
    GrupoDeGravacao grupo(base);
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda, [&](MovpdvDbf& marca) {
        marca.codsup = supervisor;
        marca.motivo = motivo.left(MovpdvDbf::tamanhoMotivo);
    });
    base.venda.alteraOnde(&VendaDbf::codigo, venda, [&](VendaDbf& cabecalho) {
        cabecalho.codsup = supervisor;
        cabecalho.valor = subtotal + cabecalho.descacres;
    });
    grupo.confirma();
}
