/*
 * Turns the open sale held in memory into rows of the off-line store: its header, the tax base of
 * its lines and the titles to be received. It also undoes the payment rows of a failed closing and
 * logs the failure. SalvaVenda builds on the row from CabecalhoDaVenda, which starts from the
 * stored one, so a field that neither sets survives a rewrite. Titles go through incluiReceber,
 * which ties them to the sale's number, and ApagaPagamentoGravado finds them again by it. So the
 * sale must be numbered before anything here is written.
 */
#include "pos/pagamento/RegistroVenda.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Rateio.h"
#include "devices/Comprovante.h"
#include "finance/Cheque.h"
#include "finance/Credito.h"
#include "offline/FilialOffLine.h"
#include "offline/TributosDoCaixa.h"
#include "platform/Arquivos.h"
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/pagamento/Assinaturas.h"
#include "pos/pagamento/MovimentoCaixa.h"

namespace {

void incluiReceber(Caixa& caixa, ReceberDbf parcela)
{
    parcela.codigo = caixa.venda.numero;
    // Signed after `codigo` is set, so that the signature is taken from the row exactly as it is
    // stored.
    parcela.assinatura = AssinaturaReceber(parcela);
    caixa.dmECF.receber.inclui(parcela);
}

// The reference is the internal number, or else the sale's number with the fiscal printer off and
// the operation's COO with it on. Plan prefix "AB" and internal number 123 give "AB-000123"; a
// prefix that is not exactly two characters long gives "00-000123".
QString documentoDaCarteira(const Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    const QString prefixo = venda.plano.prefixoRec.trimmed();
    const int referencia = venda.numeroInterno > 0 ? venda.numeroInterno
        : caixa.ecf.EcfDesligado                   ? venda.numero
                                                   : CooDaOperacao(caixa);
    return (prefixo.size() == 2 ? prefixo : "00") + '-' + ComZeros(6, referencia);
}

QString textoDoLetreiro(const Letreiro& letreiro)
{
    return letreiro.unica.isEmpty() ? "(S): " + letreiro.superior + "   (I): " + letreiro.inferior : letreiro.unica;
}

/// The tax regime that the sale's note will have.
bool lojaNoSimples(Caixa& caixa)
{
    // The till's stored copy of the branch comes first; the session's branch serves only when
    // there is no copy.
    return CarregaFilialOffLine(caixa.dmECF, CodFilialAtual()).value_or(PegaFilialAtual()).isSimplesNacional();
}

} // namespace

VendaDbf CabecalhoDaVenda(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    VendaDbf linha = caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda.numero).value_or(VendaDbf());
    linha.codigo = venda.numero;
    linha.resp = venda.cliente.codigo > 0 ? venda.cliente.codigo : consumidorSemCadastro;
    // The row carries a tax id only for the unregistered consumer. ClienteGravado depends on this:
    // for anyone else it reads the id from the customer's own row.
    linha.cpfcgc = linha.resp == consumidorSemCadastro ? venda.cliente.cpfcgc : QString();
    linha.clidep = venda.dependente;
    linha.vendor = venda.vendedor;
    linha.reptante = venda.representante;
    linha.itemse = venda.itemSe;
    linha.davpre = venda.davPre.value(0);
    linha.davpres = venda.davPre;
    return linha;
}

tConsumidorFinal ClienteGravado(BaseOffLine& dmECF, const VendaDbf& venda)
{
    // A customer missing from the off-line table still answers with the code, but with an empty
    // name.
    const ClienteDbf cliente = dmECF.cliente.localiza(&ClienteDbf::codigo, venda.resp).value_or(ClienteDbf());
    return {.codigo = venda.resp,
            .nome = cliente.nome,
            .cpfcgc = soNumero(venda.resp == consumidorSemCadastro ? venda.cpfcgc : cliente.cpfcgc)};
}

Currency SubtotalGravado(BaseOffLine& dmECF, int venda)
{
    Currency subtotal;
    for (const ItemDbf& item : dmECF.itens.onde(&ItemDbf::nvenda, venda))
        subtotal += item.cancelado() ? 0 : item.subtotal;
    return subtotal;
}

void SalvaVenda(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    VendaDbf linha = CabecalhoDaVenda(caixa);
    linha.valor = venda.total;
    linha.descacres = venda.descAcres;
    linha.condicao = QString::number(int(venda.condicao));
    linha.codsup = venda.supervisor > 0 ? venda.supervisor : SupervisorDosDavs(venda);
    // Without a price table the plan's code is stored, and a negative one becomes 0.
    linha.tabpreco = venda.tabelaPreco.codigo > 0 ? venda.tabelaPreco.codigo : std::max(venda.plano.codigo, 0);
    linha.cancelado = {};
    linha.codinterno = venda.numeroInterno;
    // Replaces the list that CabecalhoDaVenda took from memory; `davpre` repeats its first entry
    // and must be set again with it.
    linha.davpres = DavsDaVendaAberta(caixa);
    linha.davpre = linha.davpres.value(0);
    linha.obs = venda.observacao.trimmed();
    linha.entrega = caixa.dmECF.entrega.existe(&EntregaDbf::nvenda, venda.numero);
    linha.troco = caixa.pagamento.TrocoVenda;
    // Must stay the last assignment: a field changed after it would no longer match the signature.
    linha.assinatura = AssinaturaVenda(linha);
    caixa.dmECF.venda.grava(linha);
}

void RateiaDescontoItensNFCe(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    const bool simples = lojaNoSimples(caixa);
    GrupoDeGravacao grupo(caixa.dmECF);
    std::vector<ItemDbf> produtos;
    for (ItemDbf& item : caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero)) {
        // Services are written at once with base 0. A line that is no service and whose `item` is
        // not positive is left as stored.
        if (item.un == "SE") {
            item.basenfce = 0;
            TributaItem(item, simples);
            caixa.dmECF.itens.grava(item);
        } else if (item.item > 0) {
            produtos.push_back(item);
        }
    }
    // Services keep their share.
    const QList<Currency> valores = CampoDeCada(produtos, &ItemDbf::subtotal);
    const Currency soma = std::accumulate(valores.begin(), valores.end(), Currency());
    // With products of 30.00 and 50.00, a service of 20.00 and a discount of -10.00, the products
    // take 80 * -10 / 100 = -8.00, and the service's -2.00 is not passed on to them. A zero
    // subtotal shares nothing, which avoids the division.
    const Currency dosProdutos =
        venda.subtotal == 0 ? Currency() : RoundToCurr(2, soma * venda.descAcres / venda.subtotal);
    QList<Currency> partes = RateiaPeloAcumulado(dosProdutos, valores);
    for (ItemDbf& item : produtos) {
        // The shares are taken off in the order in which `valores` was built, so `produtos` must
        // not be reordered in between.
        item.basenfce = RoundToCurr(2, item.subtotal + partes.takeFirst());
        TributaItem(item, simples);
        caixa.dmECF.itens.grava(item);
    }
    grupo.confirma();
}

void GravaChequesReceber(Caixa& caixa)
{
    int parcela = 0;
    for (const ChequeVenda& cheque : std::as_const(caixa.pagamento.ChequesVenda)) {
        // `docto` comes from tCheque because the species of a title is told from it:
        // DeclaracaoDeDebito leaves cheques out that way.
        incluiReceber(caixa,
                      {.docto = tCheque{.numero = cheque.numero}.docto(),
                       .parcela = ++parcela,
                       .vencto = cheque.vencimento,
                       .valor = cheque.valor,
                       .chbanco = cheque.banco,
                       .chagencia = cheque.agencia,
                       .chconta = cheque.conta.trimmed(),
                       .chcpfcgc = cheque.cpfcgc});
    }
}

void GravaParcelasCarteira(Caixa& caixa)
{
    // All the instalments share one document and are told apart by `parcela`, counted from 1.
    const QString docto = documentoDaCarteira(caixa);
    int numero = 0;
    for (const ParcelaCarteira& parcela : std::as_const(caixa.pagamento.ParcelasCarteira))
        incluiReceber(caixa,
                      {.docto = docto, .parcela = ++numero, .vencto = parcela.vencimento, .valor = parcela.valor});
}

void ApagaPagamentoGravado(BaseOffLine& dmECF, int venda)
{
    std::vector<MovpdvDbf> especies = dmECF.movpdv.onde(&MovpdvDbf::codigo, venda);
    // The "NN" row marks the sale as not finished, and the closing totals count it by that row, so
    // it is taken off the list of rows to delete.
    std::erase_if(especies, [](const MovpdvDbf& linha) { return linha.especie == Especie::naoFinalizada; });

    GrupoDeGravacao grupo(dmECF);
    dmECF.movpdv.apaga(especies);
    dmECF.receber.apagaOnde(&ReceberDbf::codigo, venda);
    dmECF.rec_ct.apagaOnde(&RecCtDbf::codigo, venda);
    dmECF.credito.apagaOnde(&CreditoDbf::nvenda, venda);
    grupo.confirma();
}

void GravaLogFalhaVenda(const Caixa& caixa, const QString& notificacao)
{
    const EstadoVenda& venda = caixa.venda;
    const QDateTime agora = Agora();
    QStringList pagamento;
    for (const QString& especie : Especie::dePagamento)
        pagamento << especie + '=' + CurrToStr(ValorPago(caixa.pagamento, especie));
    try {
        // The failure count follows the time in the name: a third failure at 14:07:09 ends in
        // "140709_03.txt".
        GravaLinhas(PastaSistema() + "log/log" + agora.toString("yyMMddHHmmss") + '_'
                        + ComZeros(2, venda.falhasGravacao) + ".txt",
                    {
                        "Ocorrência: " + FormataDataHora(agora) + " | " + OperadorDoComprovante(),
                        "--",
                        "Nº Venda: " + DocumentoDoCaixa(caixa.config.NCAIXA, venda.numero),
                        "Data/Hora do registro: " + FormataDataHora(caixa.dataHoraMovimento),
                        "Valor: " + CurrToStr(venda.subtotal),
                        pagamento.join(';'),
                        "--",
                        "Número de Tentativas para Gravar Processo: " + QString::number(venda.falhasGravacao) + 'F',
                        "Letreiro: " + textoDoLetreiro(caixa.letreiro),
                        "Notificação: " + notificacao,
                    });
    } catch (const Erro& erro) {
        MsgAtencao("Falha na geração do registro de log.\n" + erro.mensagem());
    }
}
