/*
 * Turns the amounts in `caixa.pagamento` into the operation's cash movement rows, with what some
 * means of payment leave besides. `CalculaTroco` comes first, as it sets the credit used and the
 * change; `AplicaTroco` may then choose where the change goes, and `EfetivaPagamento` writes the
 * rows. It also moves the change from `TrocoVenda` to `TrocoEfetivado`, where `TrocoEmDinheiro`
 * looks for it.
 */
#include "pos/pagamento/Efetivacao.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/Credito.h"
#include "platform/Formatos.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/RotinasCaixa.h"

namespace {

void EfetivaCreditoCliente(Caixa& caixa)
{
    EstadoPagamento& pago = caixa.pagamento;
    // Locked in code order, so that two tills never wait for each other.
    std::map<int, Currency> abertos;
    // The map sorts the codes and holds each one once, which gives the locking order.
    for (const CreditoVenda& credito : std::as_const(pago.CreditosVenda))
        abertos[credito.numero] = 0;
    for (auto& [numero, aberto] : abertos)
        aberto = TravaCreditoCliente(caixa.banco, numero);

    // Credits are spent in the order they were given. With 70 to use and credits of 50 and 40, the
    // first gives 50 and the second 20, which leaves 20 in `saldoCredito`.
    Currency aUsar = pago.ValorCR;
    for (const CreditoVenda& credito : std::as_const(pago.CreditosVenda)) {
        const Currency uso = std::min(aUsar, abertos[credito.numero]);
        // Passes over a credit with nothing left, and those after the amount is covered.
        if (uso <= 0)
            continue;
        aUsar -= uso;
        QuitaCreditoCliente(caixa.banco, credito.numero, DocumentoDoCaixa(caixa.config.NCAIXA, caixa.venda.numero),
                            uso);
        caixa.dmECF.credito.inclui({.ncaixa = caixa.config.NCAIXA,
                                    .controle = caixa.controle(),
                                    .nvenda = caixa.venda.numero,
                                    .coduser = CodUsuarioLogado(),
                                    .codcredito = credito.numero,
                                    .valor = uso});
        // Overwritten by each credit used, so the last one stays. Only that one can have a
        // balance, as those before it were used up.
        pago.saldoCredito = credito;
        pago.saldoCredito.valor = abertos[credito.numero] - uso;
    }
    // The balances read under lock no longer cover the amount. Rows may have been written by now,
    // so the caller's group and transaction must not be committed.
    if (aUsar > 0)
        throw Erro("O crédito informado já foi utilizado em outra operação.");
}

/// What a means of payment leaves beside its cash movement.
void gravaComplemento(Caixa& caixa, const QString& especie)
{
    using Gravacao = void (*)(Caixa&);
    constexpr Gravacao nada = [](Caixa&) {};
    static const auto gravacoes = PorEspecie<Gravacao>::completo(nada, nada, EfetivaCreditoCliente, GravaChequesReceber,
                                                                 nada, GravaParcelasCarteira);
    // An `especie` without an entry in the table, such as a change row, leaves only its cash
    // movement.
    gravacoes.de(especie).value_or(nada)(caixa);
}

void EfetivaPagamentoEspecie(Caixa& caixa, const QString& especie, Currency valor)
{
    // Only zero is skipped. Negative values must pass, because change is recorded as a negative
    // amount.
    if (valor == 0)
        return;
    MsgStatus("EFETIVANDO PAGAMENTO EM " + (especie == Especie::trocoCredito ? especie : NomeEspecie(especie).toUpper())
              + "...");
    // Must come before the credit for change is created, since `CreditoDoTroco` takes its data
    // from the last movement row, the one written here.
    GravaMovimentoCaixa(caixa, MovimentoDaOperacao(caixa.venda), especie, valor);
    gravaComplemento(caixa, especie);
    if (especie == Especie::trocoCredito)
        NovoCreditoCliente(
            caixa.banco,
            CreditoDoTroco(*caixa.dmECF.movpdv.ultima(), caixa.venda.cliente.codigo, caixa.venda.numeroInterno));
}

/// Change that the cash handed over covers just lessens the cash.
bool trocoTemLinhaPropria(const EstadoPagamento& pago)
{
    // With 50 in cash and change of 20, the cash row becomes 30 and there is no change row. With a
    // cheque of 100 for a sale of 80 and no cash, the change gets its own row of -20. Change equal
    // to the cash also gets one, so the cash row does not vanish.
    return pago.TrocoVenda > 0 && pago.TrocoVenda >= pago.ValorDN;
}

} // namespace

void CalculaTroco(Caixa& caixa)
{
    EstadoPagamento& pago = caixa.pagamento;
    pago.ValorCR = CreditoUtilizado(caixa);
    // An overpayment is a negative remainder: -20 left to pay is 20 of change.
    pago.TrocoVenda = -ValorRestante(caixa);
    MostraMensagemPDV(caixa, pago.TrocoVenda > 0 ? "TROCO:  R$ " + CurrToStr2(pago.TrocoVenda) : "Finalizando...");
}

DestinoDoTroco AplicaTroco(const Caixa& caixa)
{
    const EstadoPagamento& pago = caixa.pagamento;
    // Change that merely lessens the cash row has no row to turn into credit, and the new credit
    // is created in the central database, hence the need to be on line.
    if (!trocoTemLinhaPropria(pago) || pago.ValorCH <= 0 || !ConfigLigada("ECF_TROCOCREDITO") || !EstaOnLine())
        return DestinoDoTroco::Dinheiro;
    const auto opcao = EscolheOpcao({.titulo = "Aplicação do Troco", .opcoes = {"&1.Dinheiro", "&2.Crédito"}});
    // Leaving the question unanswered means cash. Index 1 is the second option, counted from zero.
    return opcao && opcao->indice == 1 ? DestinoDoTroco::Credito : DestinoDoTroco::Dinheiro;
}

void EfetivaPagamento(Caixa& caixa, DestinoDoTroco troco)
{
    MsgStatus("EFETIVANDO PAGAMENTO...");
    EstadoPagamento& pago = caixa.pagamento;
    // Comes before any new row, or a repeated attempt would count the payment twice.
    ApagaPagamentoGravado(caixa.dmECF, caixa.venda.numero);
    const bool linhaDeTroco = trocoTemLinhaPropria(pago);
    for (const QString& especie : Especie::todas(Especie::carteira, Especie::cartao, Especie::cheque, Especie::ticket,
                                                 Especie::credito, Especie::dinheiro)) {
        // Change is taken off in one place only: here from the cash, or below as a row of its own.
        const bool menosTroco = especie == Especie::dinheiro && !linhaDeTroco;
        EfetivaPagamentoEspecie(caixa, especie, ValorPago(pago, especie) - (menosTroco ? pago.TrocoVenda : 0));
    }
    if (linhaDeTroco)
        EfetivaPagamentoEspecie(caixa, troco == DestinoDoTroco::Credito ? Especie::trocoCredito : Especie::troco,
                                -pago.TrocoVenda);
    // Zeroed so that the change is not pending any more, while the receipts and the note still
    // find its amount.
    pago.TrocoEfetivado = std::exchange(pago.TrocoVenda, 0);
}

Currency TrocoEmDinheiro(Caixa& caixa)
{
    const std::vector<MovpdvDbf> linhas = caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, caixa.venda.numero);
    // The saved rows tell whether the change became credit, so the choice made earlier need not be
    // passed on.
    return std::ranges::count(linhas, Especie::trocoCredito, &MovpdvDbf::especie) > 0 ? 0
                                                                                      : caixa.pagamento.TrocoEfetivado;
}
