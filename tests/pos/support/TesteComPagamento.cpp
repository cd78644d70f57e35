/*
 * Prepares sales and receipts up to the point of payment, closes them and reads back their
 * movement rows. The constructor registers the payment screens, and the notice that ends a sale is
 * answered by counting it. abreVenda leaves a cash sale, which aPrazo can turn into a term sale
 * before fecha closes it; abreRecebimento starts a receipt instead.
 */
#include "pos/support/TesteComPagamento.h"

#include "finance/support/Titulos.h"
#include "platform/Formatos.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/Telas.h"
#include "till_state/RotinasCaixa.h"

TesteComPagamento::TesteComPagamento()
{
    RegistraTelasDePagamento();
    RegistraTela<TelaVendaEncerrada>([this](const auto&) { ++encerradas; });
}

int TesteComPagamento::abreVenda(const QList<Currency>& itens)
{
    for (const Currency valor : itens) {
        RegistraItem(pdv,
                     {.linha = {.codigo = 1,
                                .nome = "ARROZ",
                                .un = "UN",
                                .quant = 1,
                                .venda = valor,
                                .subtotal = valor,
                                .cst = "T",
                                .icms = 18,
                                .descitem = true,
                                .ibpt_aprox = RoundToCurr(2, valor / 10),
                                .ncm = "10063021",
                                .origem = "0",
                                .cstsaida = "06"}});
    }
    venda.condicao = CondicaoPagto::AVista;
    venda.cliente = {.codigo = consumidorSemCadastro, .nome = "VENDA A VISTA"};
    ZeraTotaisEspecies(caixa);
    return venda.numero;
}

void TesteComPagamento::aPrazo(int parcelas)
{
    // Customer 1 has to be in the till's local base, or there is nothing to dereference.
    const ClienteDbf cliente = *base.cliente.localiza(&ClienteDbf::codigo, 1);
    venda.cliente = {.codigo = cliente.codigo, .nome = cliente.nome, .cpfcgc = cliente.cpfcgc};
    venda.condicao = CondicaoPagto::APrazo;
    venda.nParcelas = parcelas;
    venda.diasEntreParcelas = 30;
}

void TesteComPagamento::fecha()
{
    // The answer is queued first, because the closing asks for it.
    operador.responde("Confirma emissão do comprovante?", false);
    FinalizaVendaPDV(pdv);
}

QStringList TesteComPagamento::linhasDe(int numero)
{
    QStringList linhas;
    // A VE- row gets a minus in front, so one of DN 45.00 reads -DN 45,00.
    for (const MovpdvDbf& linha : base.movpdv.onde(&MovpdvDbf::codigo, numero))
        linhas << (linha.movto == "VE-" ? "-" : "") + linha.especie + ' ' + CurrToStr2(linha.valor);
    return linhas;
}

void TesteComPagamento::abreRecebimento(Currency divida)
{
    const int titulo = LancaTitulo(banco, {.valor = divida});
    pdv.ControleRecebimento.Extrato(1, "AB", Hoje());
    // The statement has to be loaded before the new instalment can be picked in it.
    pdv.ControleRecebimento.SelecionaItem(titulo, true);
    venda.modoRecebimento = true;
    venda.cliente = {.codigo = 1, .nome = "MARIA"};
    venda.subtotal = venda.total = divida;
}
