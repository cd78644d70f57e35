/*
 * Turns an order's total into dated instalments, stores them as rows of receber, and later reads,
 * adjusts or cancels those rows. The order's terms go through ParcelamentoDoPedido and
 * DivideEmParcelas into a list, which GravaReceberPedido queues for insertion. Changes to existing
 * rows start in travaEmCarteira, which locks them and refuses if something was paid; then the
 * boletos are dealt with, and last the updates are queued. The lock holds only within the caller's
 * transaction, so the whole sequence must run in one.
 */
#include "sales/pedido/Carteira.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/ProximosNumeros.h"
#include "core/Sessao.h"
#include "finance/Financ.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "sales/pedido/Pedidos.h"

namespace {

/// On `at_pedido p`: whether any of its receivables has a boleto, or had one that was cancelled.
const Sql teveBoleto = "EXISTS (SELECT FROM receber r JOIN recbo b ON b.codrec = r.codigo "
                       "WHERE r.processo = p.codigo AND titulo_de_venda(r))";

// The lock clause is appended after the ORDER BY, so it must be empty or something that may stand
// there. The order by instalment matters to valoresDoAcerto, which hands out the first free
// receivable.
QList<ReceberDoPedido> leRecebiveis(Banco& banco, int venda, const Sql& trava)
{
    QList<ReceberDoPedido> recebiveis;
    // The bearer's name comes from a subquery and not from a join, so a receivable whose bearer is
    // not found is still read, and FOR UPDATE locks only rows of receber.
    for (const Linha& linha :
         banco.AbreSQL(Sql(R"(SELECT *, (SELECT nome FROM portador p WHERE p.codigo = receber.portador)
                                                                 AS nomeportador
                                                   FROM receber
                                                   WHERE processo = $1 AND titulo_de_venda(receber) AND posicao <> 'CA'
                                                   ORDER BY parcela, codigo)",
                           {venda})
                       + trava)) {
        // Any position other than the open one leaves aberto false, which teveBaixa then takes as
        // paid.
        recebiveis << ReceberDoPedido{.codigo = linha["codigo"].inteiro(),
                                      .docto = linha["docto"].texto(),
                                      .parcela = linha["parcela"].inteiro(),
                                      .vencto = linha["vencto"].data(),
                                      .valor = linha["valor"].valor(),
                                      .valorAb = linha["valorab"].valor(),
                                      .aberto = linha["posicao"].texto() == PosicaoFinanc::aberta,
                                      .codFil = linha["codfil"].inteiro(),
                                      .portador = linha["portador"].inteiro(),
                                      .nomePortador = linha["nomeportador"].texto()};
    }
    return recebiveis;
}

/// Those on account, locked. Throws when something of the order was already paid.
QList<ReceberDoPedido> travaEmCarteira(Banco& banco, int venda)
{
    // The check for payments runs before the filter, so a paid receivable of another species also
    // stops the operation. A partial payment counts: a valor of 100 with a valorAb of 60 is
    // enough.
    QList<ReceberDoPedido> abertos = leRecebiveis(banco, venda, "FOR UPDATE");
    if (std::ranges::any_of(abertos, &ReceberDoPedido::teveBaixa))
        throw Erro("Operação indisponível. Existe documentos que já foram quitados.");
    abertos.removeIf([](const ReceberDoPedido& receber) { return !receber.emCarteira(); });
    return abertos;
}

/// By the receivable that takes each. An instalment that names none takes the first one left.
QMap<int, Currency> valoresDoAcerto(const QList<ReceberDoPedido>& abertos, const ParcelasCarteira& parcelas)
{
    // Two passes, so that an instalment without a receivable cannot take one that a later
    // instalment names. With 10, 11 and 12 open, and a list of 50 for none and 70 for 10, the
    // result is 10 with 70 and 11 with 50. The missing 12 is what the caller cancels.
    QMap<int, Currency> valores;
    for (const tParcelaCarteira& parcela : parcelas) {
        if (parcela.receber != 0)
            valores[parcela.receber] = parcela.Valor;
    }
    for (const tParcelaCarteira& parcela : parcelas) {
        // Searched again for each instalment, because the previous one may have just taken a
        // receivable.
        const auto livre = std::ranges::find_if(
            abertos, [&](const ReceberDoPedido& receber) { return !valores.contains(receber.codigo); });
        if (parcela.receber == 0 && livre != abertos.end())
            valores[livre->codigo] = parcela.Valor;
    }
    return valores;
}

} // namespace

ParcelasCarteira DivideEmParcelas(const Parcelamento& parcelamento)
{
    // Keeps the division below from dividing by zero, and makes sure that there is a last
    // instalment.
    const int quantas = std::max(1, parcelamento.parcelas);
    const Currency prestacao = RoundToCurr(2, parcelamento.valor / quantas);
    ParcelasCarteira parcelas;
    for (int i = 0; i < quantas; ++i) {
        // Plain days, not calendar months: from 1 March, with 30 days to the first and 30 between
        // them, they fall due on 31 March, 30 April and 30 May.
        parcelas << tParcelaCarteira{parcelamento.base.addDays(parcelamento.diasPrazo + i * parcelamento.nDiasParc),
                                     prestacao, tConfig::PortadorDaCarteira()};
    }
    // Makes the sum exact. 100.00 in three gives 33.33, 33.33 and 33.34; 200.00 in three gives
    // 66.67, 66.67 and 66.66.
    parcelas.last().Valor = parcelamento.valor - prestacao * (quantas - 1);
    return parcelas;
}

ParcelasCarteira GeraParcelasCarteira(const tve_Venda& pedido)
{
    // Must be tested here, since ParcelamentoDoPedido turns a zero into one instalment.
    if (pedido.nParcelas <= 0)
        AbortaComMsg("Número de parcelas para aplicação em Carteira não informado.");
    Parcelamento parcelamento = ParcelamentoDoPedido(pedido);
    // Counting from a past delivery date could create instalments that are already overdue.
    parcelamento.base = std::max(Hoje(), parcelamento.base);
    return DivideEmParcelas(parcelamento);
}

Parcelamento ParcelamentoDoPedido(const tve_Venda& pedido)
{
    // The plan decides only the intervals; the number of instalments comes from the order either
    // way.
    const bool comPlano = pedido.plano.codigo > 0;
    return {.valor = pedido.total,
            .parcelas = std::max(1, pedido.nParcelas),
            .base = pedido.dtEntrega.isValid() ? pedido.dtEntrega : pedido.data.date(),
            .diasPrazo = comPlano ? pedido.plano.diasPrazo : tConfig::PdvNDias(),
            .nDiasParc = comPlano ? pedido.plano.nDiasParc : 30};
}

// Always with PE and without a hyphen, unlike the docto of a receivable, which may carry the
// plan's prefix.
QString ReferenciaDoPedido(int numero)
{
    return "PE" + ComZeros(6, numero);
}

bool CobraAoFaturar(const tve_Venda& pedido)
{
    // When both pagtoCc and pagtoBo are set, pagtoCc decides, and the configuration gives the
    // answer.
    return pedido.tipo != TipoPedido::bonificacao && pedido.pessoa.codigo != consumidorSemCadastro
        && (pedido.pagtoCc ? tConfig::EcfEmitirCarne() : pedido.pagtoBo);
}

QList<ReceberDoPedido> RecebiveisDoPedido(Banco& banco, int venda)
{
    // Reads without a lock, so a change to these rows must not rely on this result.
    return leRecebiveis(banco, venda, {});
}

Currency DiferencaParaANota(Banco& banco, const tve_Venda& pedido)
{
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(banco, pedido.codigo);
    // Each of these cases gives the sum another reason to differ from the total. The test for an
    // empty list is needed because all_of is true for one, and the result would be the whole
    // total, negative.
    if (!tConfig::ParcelasSeguemNFe() || pedido.entrada != 0 || recebiveis.isEmpty()
        || !std::ranges::all_of(recebiveis, &ReceberDoPedido::emCarteira)
        || ParcelaCanceladaNoExtrato(banco, pedido.codigo))
        return 0;
    // Positive when the receivables exceed the total: 50.00 and 50.02 against 100.00 give 0.02.
    Currency diferenca = -pedido.total;
    for (const ReceberDoPedido& receber : recebiveis)
        diferenca += receber.valor;
    return diferenca;
}

Currency CanceladoNoExtrato(Banco& banco, int venda, const QString& especie)
{
    // Only the statement names the supervisor who released a cancellation.
    return banco
        .escalar(R"(SELECT sum(valor) FROM receber
                    WHERE processo = $1 AND titulo_de_venda(receber) AND codsup > 0
                      AND $2 IN ('', especie_do_titulo(receber)))",
                 {venda, especie})
        .valor();
}

bool ParcelaCanceladaNoExtrato(Banco& banco, int venda)
{
    return CanceladoNoExtrato(banco, venda) > 0;
}

bool DebitoCanceladoNoExtrato(Banco& banco, int venda)
{
    return banco.escalar("SELECT" + SqlDebitoCancelado() + Sql("FROM at_pedido p WHERE p.codigo = $1", {venda}))
        .logico();
}

Sql SqlDebitoCancelado()
{
    // Over no rows bool_and gives null, which coalesce turns into false: an order that was never
    // charged does not count as cancelled. One row with a supervisor is enough, provided that all
    // are cancelled.
    return R"(coalesce((SELECT bool_and(r.posicao = 'CA') AND max(r.codsup) > 0 FROM receber r
                        WHERE r.processo = p.codigo AND titulo_de_venda(r)), false))";
}

bool TeveBoleto(Banco& banco, int venda)
{
    return banco.escalar("SELECT" + teveBoleto + Sql("FROM at_pedido p WHERE p.codigo = $1", {venda})).logico();
}

bool BoletoImpedido(Banco& banco, const tve_Venda& pedido)
{
    // The query comes last, so it runs only for an order whose nature keeps it from a boleto.
    return pedido.pagtoBo && NaturezaImpedeBoleto(pedido) && !TeveBoleto(banco, pedido.codigo);
}

Sql SqlFaltaBoleto()
{
    // An instalment whose boletos were all cancelled counts as lacking one. The final alternative
    // mirrors BoletoImpedido: a nature that excludes boletos does not matter once the order has
    // had one.
    return Sql(R"((p.pagtobo = '1' AND p.tipo <> 'B'
                   AND EXISTS (SELECT FROM receber r
                               WHERE r.processo = p.codigo AND titulo_de_venda(r) AND r.posicao = 'AB'
                                 AND especie_do_titulo(r) = 'CC'
                                 AND NOT EXISTS (SELECT FROM recbo WHERE codrec = r.codigo AND posicao <> 'C'))
                   AND (p.tipo <> ALL ($1) OR)",
               {NaturezasSemBoleto()})
        + teveBoleto + "))";
}

void GravaReceberPedido(Banco& banco, const tve_Venda& pedido, const ParcelasCarteira& parcelas)
{
    // A prefix of any other length gives way to PE, as in PE-000123. ReceberDoPedido derives the
    // species from this docto, so a change of its form also affects emCarteira.
    const QString prefixo = pedido.plano.prefixoRec.size() == 2 ? pedido.plano.prefixoRec : "PE";
    // One number for each instalment, taken in list order by the loop.
    QList<int> novos = PegaProximosNumeros(banco, "RECEBER", parcelas.size());
    int numero = 0;
    // valorab starts equal to valor; teveBaixa later takes a difference between them as a payment.
    for (const tParcelaCarteira& parcela : parcelas) {
        banco.enfileira(SqlInsere("receber",
                                  {{"codigo", novos.takeFirst()},
                                   {"docto", QString(prefixo + "-" + ComZeros(6, pedido.codOff))},
                                   {"resp", pedido.pessoa.codigo},
                                   {"parcela", ++numero},
                                   {"emissao", Hoje()},
                                   {"vencto", parcela.Vencto},
                                   {"valor", parcela.Valor},
                                   {"valorab", parcela.Valor},
                                   {"portador", parcela.Portador},
                                   {"processo", pedido.codigo},
                                   {"useratu", CodUsuarioLogado()},
                                   {"refcia", ReferenciaDoPedido(pedido.codOff)},
                                   {"codfil", pedido.codFil},
                                   {"vendor", pedido.vendor.codigo},
                                   {"grconta", ContaGerencialDoCaixa()}}));
    }
}

void AjustaReceberDevolucao(Banco& banco, int venda, const ParcelasCarteira& parcelas, bool emitirBoleto)
{
    const QList<ReceberDoPedido> abertos = travaEmCarteira(banco, venda);
    // An adjustment creates no receivables, so extra instalments would have nowhere to go. A
    // shorter list is accepted.
    if (parcelas.size() > abertos.size())
        throw Erro(QString("O acerto não pode ter mais parcelas que as %1 em aberto no pedido.").arg(abertos.size()));

    const QMap<int, Currency> valores = valoresDoAcerto(abertos, parcelas);
    QList<int> alterados;
    // A receivable left out of the adjustment compares as 0, so its boleto is included too.
    for (const ReceberDoPedido& receber : abertos) {
        if (emitirBoleto || valores.value(receber.codigo, 0) != receber.valor)
            alterados << receber.codigo;
    }
    // Done before the updates are queued, while the receivables still have their old values. An
    // empty list matches no row.
    BoletoReceberAlterado(banco, {"codigo = ANY ($1)", {alterados}});

    const QString pedido = banco.escalar("SELECT codoff FROM venda WHERE codigo = $1", {venda}).texto();
    for (const ReceberDoPedido& receber : abertos) {
        // One that is left over keeps its old value in the row and only changes position; the zero
        // appears just in the note.
        const bool sobra = !valores.contains(receber.codigo);
        const Currency valor = valores.value(receber.codigo, receber.valor);
        const QString nota = QString("Valor de %1 para %2. Motivo: devolução no pedido %3")
                                 .arg(CurrToStr2(receber.valor), CurrToStr2(sobra ? 0 : valor), pedido);
        // valorab can be set to the full new value because travaEmCarteira let through only
        // receivables without payments. concat treats a null obs as empty, where the || operator
        // would lose the note, and the cast gives the parameter a type that concat does not
        // supply.
        banco.enfileira(R"(UPDATE receber SET obs = concat(obs, $2::text), valor = $3, valorab = $3, posicao = $4,
                                              dtstatus = $5, useratu = $6
                           WHERE codigo = $1)",
                        {receber.codigo, nota, valor, sobra ? PosicaoFinanc::cancelada : PosicaoFinanc::aberta, Agora(),
                         CodUsuarioLogado()});
    }
}

void CancelaReceberPedido(Banco& banco, int venda, const QString& motivo)
{
    // Receivables of other species are left as they are, though a payment on one of them still
    // prevents the cancellation.
    const QList<ReceberDoPedido> abertos = travaEmCarteira(banco, venda);
    QList<int> codigos;
    for (const ReceberDoPedido& receber : abertos)
        codigos << receber.codigo;
    BoletoReceberAlterado(banco, {"codigo = ANY ($1)", {codigos}});
    // The values are not touched, so the cancelled rows still tell what had been charged.
    for (const ReceberDoPedido& receber : abertos) {
        banco.enfileira(R"(UPDATE receber SET obs = concat(obs, $2::text), posicao = 'CA', dtstatus = $3, useratu = $4
                           WHERE codigo = $1)",
                        {receber.codigo, QString("Cancelado. Motivo: " + motivo), Agora(), CodUsuarioLogado()});
    }
}
