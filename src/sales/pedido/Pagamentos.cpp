/*
 * Collects, for each way of paying an order, the entries made against a fixed amount, and turns
 * cheques, credits and cards into records. `inclui` refuses an entry that doesn't fit, `restante`
 * is worked out anew from the list each time, and `confere` or `conclui` must pass before anything
 * is written. The ways differ in going beyond the amount: instalments and cards may not, cheques
 * may and leave change, and credits may because only the part needed is used. The writing methods
 * don't repeat these checks, so the order of calls matters.
 */
#include "sales/pedido/Pagamentos.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/ProximosNumeros.h"
#include "core/Sessao.h"
#include "finance/Credito.h"
#include "finance/Financ.h"
#include "finance/boleto/ContaCobranca.h"
#include "platform/Formatos.h"

namespace {

// Takes the member named by `valorDe` of each entry off the amount. The answer goes below zero
// when more was entered: 100 against entries of 70 and 50 gives -20, which the cheques read as
// change.
Currency oQueFalta(Currency valor, const auto& lancados, auto valorDe)
{
    for (const auto& lancado : lancados)
        valor -= std::invoke(valorDe, lancado);
    return valor;
}

/// Whoever was to pay cash agreed to no due date, unless the plan has one. One at sight, or with money down, has none.
bool dizQuandoVence(const tve_Venda& pedido)
{
    const tve_Plano& plano = pedido.plano;
    return pedido.pagtoCc || pedido.pagtoBo || plano.diasPrazo != 0 || (plano.aPrazo() && plano.cc);
}

/// The document with the due date that was typed, at the value typed.
tParcelaCarteira documentoCom(const tParcelaCarteira& digitada, const ParcelasCarteira& retirados)
{
    // Only documents taken off the list can be chosen, and by their exact due date. With two on
    // the same date the first is taken; the other is found once that one is back on the list.
    const auto achado = std::ranges::find(retirados, digitada.Vencto, &tParcelaCarteira::Vencto);
    if (achado == retirados.end())
        AbortaComMsg("O acerto mantém os vencimentos do pedido.\nInforme o de um documento que saiu da lista.");
    // The typed entry gives only its value. Date, holder and receivable's code stay the
    // document's, so that the settlement still points to the same receivable.
    return {achado->Vencto, digitada.Valor, achado->Portador, achado->receber};
}

} // namespace

PagamentoEmCarteira CarteiraProposta(const tve_Venda& pedido, Currency valor, const QList<ReceberDoPedido>& acertados)
{
    PagamentoEmCarteira carteira{.condicoes = ParcelamentoDoPedido(pedido)};
    // As billing counts them: goods that went out long ago are not overdue on the day they are charged.
    carteira.condicoes.base = std::max(Hoje(), carteira.condicoes.base);
    // Without agreed dates the configured number of days applies, and instalments lie 30 days
    // apart unless the plan has an interval of its own.
    if (!dizQuandoVence(pedido)) {
        carteira.condicoes.diasPrazo = tConfig::PdvNDias();
        if (carteira.condicoes.nDiasParc == 0)
            carteira.condicoes.nDiasParc = 30;
    }
    // Only open receivables held on account can be rearranged here. They enter with value 0,
    // because their amounts come from the split below.
    for (const ReceberDoPedido& receber : acertados) {
        if (receber.aberto && receber.emCarteira())
            carteira.documentos << tParcelaCarteira{receber.vencto, 0, receber.portador, receber.codigo};
    }
    carteira.condicoes.valor = valor;
    // The documents decide the number of instalments, whatever the plan says. It must be set
    // before the split, so that each document finds its share at its own index below.
    if (!carteira.documentos.isEmpty())
        carteira.condicoes.parcelas = int(carteira.documentos.size());
    carteira.parcelas = DivideEmParcelas(carteira.condicoes);
    for (qsizetype i = 0; i < carteira.documentos.size(); ++i) {
        // Keeps the share from the split while the rest of the instalment is replaced by the
        // document, with its date, holder and code.
        const Currency parte = carteira.parcelas[i].Valor;
        carteira.parcelas[i] = carteira.documentos[i];
        carteira.parcelas[i].Valor = parte;
    }
    return carteira;
}

Currency PagamentoEmCarteira::restante() const
{
    return oQueFalta(condicoes.valor, parcelas, &tParcelaCarteira::Valor);
}

ParcelasCarteira PagamentoEmCarteira::retirados() const
{
    // Starts from all documents and drops those whose receivable is still among the instalments.
    // Erasing an instalment is thus enough to offer its document again.
    ParcelasCarteira fora = documentos;
    fora.removeIf([&](const tParcelaCarteira& documento) {
        return std::ranges::count(parcelas, documento.receber, &tParcelaCarteira::receber) > 0;
    });
    return fora;
}

void PagamentoEmCarteira::inclui(tParcelaCarteira parcela)
{
    // An instalment equal to what is left passes. When nothing is left, the message tells how to
    // replace one, since any further value would be refused.
    if (parcela.Valor > restante())
        AbortaComMsg(QString("Valor lançado supera ao informado.")
                     + (restante() == 0 ? "\nPara trocar uma parcela, escolha-a na lista e apague-a (F3)." : ""));
    // When receivables are being settled, a new instalment must stand for one that was taken off
    // the list.
    if (!documentos.isEmpty())
        parcela = documentoCom(parcela, retirados());
    // The first instalment is let in whatever the limit, so a plan with 0 instalments still takes
    // one.
    if (!parcelas.isEmpty() && parcelas.size() >= condicoes.parcelas)
        AbortaComMsg(QString("Lançamento supera número de parcelas permitido (%1).").arg(condicoes.parcelas));
    parcelas << parcela;
    // Keeps the list in order of due date; those on the same date stay in the order in which they
    // were entered.
    std::ranges::stable_sort(parcelas, {}, &tParcelaCarteira::Vencto);
}

bool PagamentoEmCarteira::faltaBanco(Banco& base) const
{
    // Matters only for a boleto. A bank without a billing account is judged like one whose account
    // is blank.
    return emitirBoleto && !CarregaContaCobranca(base, banco).value_or(ContaCobranca()).completa();
}

void PagamentoEmCarteira::confere(Banco& base) const
{
    // The added sentence tells a bank that has an account with data lacking from one that has no
    // account at all.
    if (faltaBanco(base))
        AbortaComMsg(
            QString("Por favor informe o banco referente ao boleto.")
            + (CarregaContaCobranca(base, banco) ? "\nO informado está sem os dados de cobrança: escolha outro." : ""));
    // Instalments must match the amount exactly, unlike cheques and credits, which may go beyond
    // it.
    if (restante() != 0)
        AbortaComMsg("As parcelas devem somar R$ " + CurrToStr2(condicoes.valor) + ".\nFalta lançar R$ "
                     + CurrToStr2(restante()) + ".");
}

Currency PagamentoEmCheque::restante() const
{
    return oQueFalta(valor, cheques, &tCheque::valor);
}

void PagamentoEmCheque::inclui(Banco& banco, const ChequeDoPedido& cheque)
{
    // Asks only whether something is still due, not whether the cheque fits: with 100 due and 80
    // entered, one of 50 is accepted and leaves -30.
    if (restante() <= 0)
        AbortaComMsg("Os valores lançados em cheque já competem ao total informado.");
    // The stored cheques are looked up first; one that was cancelled doesn't stop the same cheque
    // from being entered again. The list in memory needs its own test below, as it isn't stored
    // yet.
    if (std::ranges::any_of(ListaCheque(banco, cheque),
                            [](const ChequeRecebido& outro) { return outro.posicao != PosicaoFinanc::cancelada; }))
        AbortaComMsg("Cheque já cadastrado na base de dados.");
    if (std::ranges::any_of(cheques, [&](const tCheque& outro) { return MesmoCheque(banco, outro, cheque); }))
        AbortaComMsg("Cheque já lançado.");
    cheques << cheque;
}

void PagamentoEmCheque::conclui()
{
    if (restante() > 0)
        AbortaComMsg("Os lançamentos em cheque devem atingir o valor mínimo de R$ " + CurrToStr2(valor) + ".");
    if (!PerguntaSimNao("Confirma lançamento do(s) cheque(s) ?"))
        throw Abortado();
    // Cleared first, so that a choice made in an earlier attempt doesn't remain when the cheques
    // now match the amount exactly.
    trocoEmCredito = false;
    if (restante() == 0)
        return;
    const auto troco = EscolheOpcao({.titulo = "Disponibilidade do Troco", .opcoes = {"&1.Dinheiro", "&2.Crédito"}});
    if (!troco)
        throw Abortado();
    // The index counts from 0, so 1 is the second option, credit. Leaving the question unanswered
    // ends the operation.
    trocoEmCredito = troco->indice == 1;
}

void PagamentoEmCheque::grava(Banco& banco, const tve_Venda& pedido) const
{
    // One code is fetched per cheque, all at once. Each is used twice, as the key in `receber` and
    // as `codreceber` in `chrec`, which ties the cheque's data to its receivable.
    QList<int> novos = PegaProximosNumeros(banco, "RECEBER", cheques.size());
    int parcela = 0;
    for (const ChequeDoPedido& cheque : cheques) {
        const int codigo = novos.takeFirst();
        // The cheque is recorded at its full value, open in full, even when part of it is change;
        // `gravaTroco` deals with that part. Instalments are numbered from 1 in the order of the
        // list.
        banco.enfileira(SqlInsere("receber",
                                  {{"codigo", codigo},
                                   {"docto", cheque.docto()},
                                   {"resp", pedido.pessoa.codigo},
                                   {"refcia", ReferenciaDoPedido(pedido.codOff)},
                                   {"parcela", ++parcela},
                                   {"emissao", Hoje()},
                                   {"vencto", cheque.vencto},
                                   {"valor", cheque.valor},
                                   {"valorab", cheque.valor},
                                   {"processo", pedido.codigo},
                                   {"portador", cheque.portador != 0 ? cheque.portador : tConfig::PortadorDoCheque()},
                                   {"useratu", CodUsuarioLogado()},
                                   {"codfil", pedido.codFil},
                                   {"vendor", pedido.vendor.codigo},
                                   {"grconta", ContaGerencialDoCaixa()}}));
        banco.enfileira(SqlInsere("chrec",
                                  {{"codreceber", codigo},
                                   {"banco", cheque.banco},
                                   {"agencia", cheque.agencia},
                                   {"conta", cheque.conta},
                                   {"cpfcgc", cheque.cpfCgc}}));
    }
}

void PagamentoEmCheque::gravaTroco(Banco& banco, const tve_Venda& pedido) const
{
    // Set only by `conclui`, and only when the cheques go beyond the amount. `restante` is then
    // negative: cheques of 130 for 100 give -30, saved as a credit of 30.
    if (!trocoEmCredito)
        return;
    const QString referencia = ReferenciaDoPedido(pedido.codOff);
    NovoCreditoCliente(banco,
                       {.cliente = pedido.pessoa.codigo,
                        .codUser = CodUsuarioLogado(),
                        .processo = referencia,
                        .valor = -restante(),
                        .refcia = referencia});
}

Sql PagamentoEmCredito::disponiveis() const
{
    // Besides the customer's own credits it offers those kept under the unregistered consumer.
    // `inclui` accepts the same two holders, so both must change together.
    return {"credito.posicao = 'AB' AND credito.resp IN ($1, $2)", {cliente, consumidorSemCadastro}};
}

Currency PagamentoEmCredito::restante() const
{
    return oQueFalta(valor, creditos, &CreditoDoPedido::aberto);
}

void PagamentoEmCredito::inclui(Banco& banco, int credito)
{
    if (restante() <= 0)
        AbortaComMsg("Não é possível efetivar o lançamento em crédito.\nTotal lançado confere com valor final.");
    // The left join keeps a credit whose holder has no customer record; its name is then just
    // empty.
    const auto linha = banco.linha(
        "SELECT r.*, c.nome FROM credito r LEFT JOIN cliente c ON c.codigo = r.resp WHERE r.codigo = $1", {credito});
    if (linha && !QList{cliente, consumidorSemCadastro}.contains((*linha)["resp"].inteiro()))
        AbortaComMsg("Crédito indisponível - pertencente a outro titular.");
    // A code that doesn't exist passes the test of the holder above and is refused here, together
    // with credits closed or used up.
    if (!linha || (*linha)["posicao"].texto() != PosicaoFinanc::aberta || (*linha)["valorab"].valor() <= 0)
        AbortaComMsg("Crédito informado está inválido.");
    if (std::ranges::count(creditos, credito, &CreditoDoPedido::codigo) > 0)
        AbortaComMsg("Crédito já lançado.");
    // The whole open balance is entered, even when less is due; `grava` takes only the part
    // needed.
    creditos << CreditoDoPedido{credito, (*linha)["data"].dataHora().date(), (*linha)["processo"].texto(),
                                (*linha)["valorab"].valor(), (*linha)["nome"].texto()};
}

void PagamentoEmCredito::confere() const
{
    if (restante() > 0)
        AbortaComMsg("Total lançado não confere com valor informado.");
}

void PagamentoEmCredito::grava(Banco& banco, int venda) const
{
    // Locked in code order, so that two closings never wait for each other.
    std::map<int, Currency> saldos;
    for (const CreditoDoPedido& credito : creditos)
        saldos[credito.codigo] = 0;
    // The balance is read again under the lock, because another operation may have used the credit
    // since it was entered.
    for (auto& [codigo, saldo] : saldos)
        saldo = TravaCreditoCliente(banco, codigo);

    Currency resta = valor;
    // Used up in the order of entry: for 100 with credits of 70 and 50, the first gives 70 and the
    // second 30, keeping 20.
    for (const CreditoDoPedido& credito : creditos) {
        if (const Currency uso = std::min(resta, saldos[credito.codigo]); uso > 0) {
            QuitaCreditoCliente(banco, credito.codigo, QString::number(venda), uso);
            resta -= uso;
        }
    }
    // Reached when the balances shrank in the meantime: if that second credit now has 10, 20 are
    // missing. Uses were recorded by then, so this must run in a transaction that the exception
    // undoes.
    if (resta > 0)
        throw Erro("O crédito informado foi utilizado em outra operação.\nFaltam R$ " + CurrToStr2(resta) + ".");
}

Currency PagamentoEmCartao::restante() const
{
    return oQueFalta(valor, cartoes, &VendaCartao::total);
}

void PagamentoEmCartao::confereValor(Currency lancado) const
{
    // With 60 of 100 entered, 40 passes and 41 is refused: a card gives no change.
    if (lancado > restante())
        AbortaComMsg(" Valor lançado ultrapassa o valor restante de R$ " + CurrToStr2(restante()));
}

void PagamentoEmCartao::inclui(const CartaoDoPedido& cartao)
{
    confereValor(cartao.total);
    if (cartao.parcelas > maximoDeParcelas)
        AbortaComMsg(QString("Número de parcelas não deve exceder a %1.").arg(maximoDeParcelas)
                     + (trocaDePlano ? "\nPara mais, feche esta janela e troque o plano do pedido (F1, F6)." : ""));
    // The authorisation tells one card sale from another; it is compared only with those in this
    // list.
    if (std::ranges::count(cartoes, cartao.autorizacao, &VendaCartao::autorizacao) > 0)
        AbortaComMsg("Registro de Autorização já lançado.");
    cartoes << cartao;
}

void PagamentoEmCartao::confere() const
{
    // Only a shortage needs testing, as `inclui` has kept the total from going beyond the amount.
    if (restante() > 0)
        AbortaComMsg(" Valor lançado é menor que o valor total.");
}

void PagamentoEmCartao::grava(Banco& banco, int venda) const
{
    // Works on a copy of each card, so the sale's code, the user and the condition go to the
    // record and not to the list. The condition is at sight even for a card in instalments.
    for (VendaCartao cartao : cartoes) {
        cartao.numero = venda;
        cartao.condicao = Modalidade::aVista;
        cartao.codUser = CodUsuarioLogado();
        LancaVendaCartao(banco, cartao);
    }
}

Sql AdministradorasDaLoja()
{
    // An administrator with no store, whether null or 0, serves all of them; the others show only
    // in their own.
    return {"coalesce(admc.codfil, 0) IN (0, $1)", {CodFilialAtual()}};
}
