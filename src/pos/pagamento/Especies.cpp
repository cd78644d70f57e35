/*
 * Decides whether a species may pay the sale or receipt, takes its amount and works out the
 * remainder, the change and the instalments. InformaEspecie starts it: impedimentoDe gives the
 * reason for a refusal, and without one a dialog opens or the card client is called. Cheques,
 * credits and cards are checked while still in a list of their own; the Recebe functions then
 * write them to `caixa.pagamento`, from which ValorRestante and the other sums are worked out
 * afresh. What the card client approved stays in `aprovadoTef` and goes back in front whenever
 * cheques or cards are replaced.
 */
#include "pos/pagamento/Especies.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "finance/Cheque.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/PlanoDaVenda.h"
#include "pos/itens/Liberacoes.h"
#include "pos/pagamento/Telas.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

QString nomesDe(const QStringList& especies)
{
    QStringList nomes;
    for (const QString& especie : especies)
        nomes << NomeNoPagamento(especie);
    return nomes.join(" - ");
}

/// Nothing in the payment's windows changes the customer or the plan.
const QString comoVoltarAVenda = "volte à venda com Esc e tecle F7.";
const QString comoVenderAPrazo = "\nPara informar o cliente e o prazo, " + comoVoltarAVenda;

/// How to pay in a way that the sale's plan refuses; empty without a plan.
QString comoTrocarOPlano(const EstadoVenda& venda)
{
    return venda.plano.nome.isEmpty() ? QString()
                                      : "\nO plano é " + venda.plano.nome + ". Para trocá-lo, " + comoVoltarAVenda;
}

QString foraDoPlano(const EstadoVenda& venda)
{
    // The customer's segment may refuse more than the plan does.
    QStringList aceitas = venda.especiesPermitidas;
    // Blocked species come off first, so the message does not offer one that impedimentoDe would
    // refuse next.
    aceitas.removeIf([&](const QString& especie) { return *venda.especiesBloqueadas.de(especie); });
    return (aceitas.isEmpty() ? QString("Forma de Pagamento indisponível.")
                              : "Forma de Pagamento disponível para:  " + nomesDe(aceitas) + '.')
        + comoTrocarOPlano(venda);
}

/// Why the species cannot be used; empty when it can.
QString impedimentoDe(const Caixa& caixa, const QString& especie)
{
    // The first test that applies gives the message, so the order decides what the cashier reads.
    // EspecieDisponivel runs the same tests, which therefore must neither ask nor change anything.
    const EstadoVenda& venda = caixa.venda;
    if (especie == Especie::carteira && !EstaOnLine() && ConfigLigada("ECF_BloqCarteiraVndOffLine"))
        return "Forma de Pagamento indisponível em modo Off-Line.\n" + comoVoltarOnLine;
    // An empty list means that the plan sets no limit, not that it refuses everything.
    if (!venda.especiesPermitidas.isEmpty() && !venda.especiesPermitidas.contains(especie))
        return foraDoPlano(venda);
    // An unknown code has no flag and passes here; InformaEspecie turns it down later. When the
    // plan itself does not block the species, the block is put down to the customer's segment, and
    // the advice changes from another plan to another customer.
    if (!venda.modoRecebimento && venda.especiesBloqueadas.de(especie).value_or(false))
        return "Forma de Pagamento indisponível."
            + (*venda.plano.bloqueadas.de(especie)
                   ? comoTrocarOPlano(venda)
                   : "\nO segmento do cliente não a aceita: para informar outro cliente, " + comoVoltarAVenda);
    if (venda.modoRecebimento && (especie == Especie::ticket || especie == Especie::carteira))
        return "Forma de Pagamento indisponível para Recebimento de Título.";
    if (especie == Especie::credito && !EstaOnLine())
        return "Não é possível efetuar transações de Crédito no modo off-line.\n" + comoVoltarOnLine;
    // Only a sale already set to cash is refused; one whose condition is still undefined goes on
    // to the customer test.
    if (especie == Especie::carteira && venda.condicao == CondicaoPagto::AVista)
        return "Forma de Pagamento disponível apenas a Prazo." + comoVenderAPrazo;
    if (especie == Especie::carteira && (venda.cliente.codigo == consumidorSemCadastro || venda.cliente.codigo == 0))
        return "Código de cliente inválido para pagamento em carteira." + comoVenderAPrazo;
    return {};
}

// The account is split at its first hyphen: "12345-6" gives account "12345" and digit "6". Without
// a hyphen the whole text is the account and the digit stays empty.
ChequeTef paraOTef(const ChequeVenda& cheque)
{
    return {.cpfcgc = soNumero(cheque.cpfcgc),
            .banco = cheque.banco,
            .agencia = cheque.agencia.trimmed(),
            .conta = cheque.conta.section('-', 0, 0).trimmed(),
            .digitoConta = cheque.conta.section('-', 1).trimmed(),
            .numero = cheque.numero};
}

// The dialog records the cheque first and the card client is asked afterwards. A refusal throws,
// which ends the operation.
void pagaEmCheque(Pdv& pdv)
{
    AbreTela(TelaPagamentoEmEspecie{pdv, Especie::cheque});
    // ValorCH includes the cheques approved earlier, so it must exceed their sum for there to be a
    // new one: with 50.00 approved and still 50.00 after the dialog, nothing is sent.
    // ChequeAprovadoPorTef also ensures that `tef` is not null below.
    if (!ChequeAprovadoPorTef(pdv) || pdv.caixa.pagamento.ValorCH <= AprovadoNoTef(pdv.caixa).cheque)
        return;
    const QList<ChequeVenda>& cheques = pdv.caixa.pagamento.ChequesVenda;
    const auto letreiro = DevolveLetreiro(pdv.caixa);
    const StatusEmCurso status("ACESSANDO O TEF...");
    // RecebeCheques puts new cheques after the approved ones, so the last is the one awaiting
    // approval. The list may be empty when only the amount was typed, and then a blank ChequeTef
    // goes.
    if (!pdv.dispositivos.tef->aprovaCheque(cheques.isEmpty() ? ChequeTef() : paraOTef(cheques.last())))
        throw Abortado();
}

void pagaEmCartao(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const auto letreiro = DevolveLetreiro(caixa);
    ClienteTef* tef = pdv.dispositivos.tef.get();
    const bool manual = !caixa.config.TEF || caixa.pagamento.TefManual;
    if (!manual && !tef)
        AbortaComMsg("Forma de pagamento indisponível.");
    // The order of the operands matters: in manual mode `tef` may be null and must not be reached.
    // The card client can also answer that this card is to be typed by hand, which leads to the
    // same dialog.
    if (manual || tef->pagaCartao(ValorRestante(caixa)) == PagamentoTef::Manual)
        AbreTela(TelaPagamentoEmEspecie{pdv, Especie::cartao});
}

Currency pagoSemDinheiroNemCredito(const EstadoPagamento& pago)
{
    return TotalEspeciesPagto(pago) - pago.ValorDN - pago.ValorCR;
}

// DescontoAVista gives a percentage, applied to the whole total and rounded to cents: 5 percent of
// 199.90 is 9.995, so the result is kept to two places. The rate is asked for with the cash
// recorded on the sale, so ValorDN must be up to date before the call.
Currency descontoEmDinheiro(const Caixa& caixa)
{
    return RoundToCurr(2, caixa.venda.total * DescontoAVista(caixa, caixa.pagamento.ValorDN) / 100);
}

Prazos prazosDaVenda(const Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    const int parcelas = std::max(venda.nParcelas, 1);
    // Without the plan only the first due date follows `diasEntreParcelas`; the interval keeps its
    // default of 30 days. With 15 days and three instalments they fall due after 15, 45 and 75
    // days.
    if (!tConfig::EcfPlanoVeAtivo())
        return {.primeiro = Hoje().addDays(venda.diasEntreParcelas), .parcelas = parcelas};
    return {Hoje().addDays(venda.plano.diasPrazo), venda.plano.nDiasParc, parcelas};
}

void confereVencimento(const Caixa& caixa, QDate vencimento)
{
    if (vencimento < Hoje())
        AbortaComMsg("O vencimento não pode ser menor que data atual.");
    // A limit of zero means no limit. With 30, a cheque due in exactly 30 days passes and one due
    // in 31 is refused.
    const int dias = caixa.config.PdvMaxNDias;
    if (dias > 0 && vencimento > Hoje().addDays(dias))
        AbortaComMsg(QString("O vencimento não pode exceder a %1 dia(s).\nPrazo máximo disponível até %2.")
                         .arg(dias)
                         .arg(FormataData(Hoje().addDays(dias))));
}

void imprimeChequeDoCliente(Pdv& pdv, const ChequeVenda& cheque)
{
    // The cashier is asked about the result only when the printing itself succeeded. Giving up
    // throws, so a cheque that was not filled in does not get accepted.
    while (!ImprimirCheque(pdv.dispositivos.impressoraCheque.get(), cheque)
           || !PerguntaSimNao("Cheque impresso corretamente?")) {
        if (!PerguntaSimNao("Deseja tentar novamente?"))
            throw Abortado();
    }
}

void escolheAdministradora(tParcelasCt& cartao, const std::vector<AdmcDbf>& administradoras)
{
    Escolha escolha{.titulo = "Administradora do cartão de R$ " + CurrToStr2(cartao.valor)};
    for (const AdmcDbf& administradora : administradoras)
        escolha.opcoes << administradora.nome;
    // The options are in the order of `administradoras`, so the chosen index serves both lists.
    const auto escolhida = EscolheOpcao(escolha);
    if (!escolhida)
        AbortaComMsg("Informe a administradora do cartão para finalizar.");
    cartao.administradora = administradoras[escolhida->indice].codigo;
    cartao.nomeAdministradora = administradoras[escolhida->indice].nome;
}

} // namespace

// Cheque and card have their own paths because the card client may take part. For the others,
// having a flag in `especiesBloqueadas` at all, set or not, marks the code as known. An unknown
// code is an error, except in a return, where it is ignored.
void InformaEspecie(Pdv& pdv, const QString& especie)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    if (const QString impedimento = impedimentoDe(pdv.caixa, especie); !impedimento.isEmpty())
        AbortaComMsg(impedimento);
    if (especie == Especie::cheque)
        pagaEmCheque(pdv);
    else if (especie == Especie::cartao)
        pagaEmCartao(pdv);
    else if (venda.especiesBloqueadas.de(especie).has_value())
        AbreTela(TelaPagamentoEmEspecie{pdv, especie});
    else if (!venda.modoDevolucao)
        AbortaComMsg("Forma de Pagamento em '" + especie + "' indisponível.");
}

bool EspecieDisponivel(const Caixa& caixa, const QString& especie)
{
    return impedimentoDe(caixa, especie).isEmpty();
}

Currency ValorRestante(const Caixa& caixa)
{
    return caixa.venda.total - TotalEspeciesPagto(caixa.pagamento);
}

// The discount is taken off what remains: with a total of 100.00, 60.00 paid and a discount of
// 5.00, 35.00 closes the sale.
Currency FaltaEmDinheiro(const Caixa& caixa)
{
    return ValorRestante(caixa) - descontoEmDinheiro(caixa);
}

// Cash is left out on purpose, so credits are spent before it. With a total of 100.00, a card of
// 70.00 and credits of 50.00, 30.00 is used. If the other species already cover the total, the
// result is zero, not negative.
Currency CreditoUtilizado(const Caixa& caixa)
{
    const Currency emAberto = caixa.venda.total - pagoSemDinheiroNemCredito(caixa.pagamento);
    return std::min(caixa.pagamento.ValorCR, std::max<Currency>(emAberto, 0));
}

Currency TrocoCom(const Caixa& caixa, Currency dinheiro)
{
    // Only the used part of the credits counts, so their surplus does not come back as change.
    // With a total of 100.00, a card of 70.00, credits of 50.00 and 10.00 in cash, 10 + 70 + 30
    // gives 10.00 of change where there is no discount.
    const Currency pago = dinheiro + pagoSemDinheiroNemCredito(caixa.pagamento) + CreditoUtilizado(caixa);
    return std::max<Currency>(pago - caixa.venda.total + descontoEmDinheiro(caixa), 0);
}

// Without approvals the result is an empty one, so callers can add it without testing.
AprovadoTef AprovadoNoTef(const Caixa& caixa)
{
    return caixa.pagamento.aprovadoTef.value_or(AprovadoTef());
}

Currency IniciaDinheiro(Caixa& caixa)
{
    // The cash is cleared before the sum below, or it would count as another species and lower
    // what is proposed.
    const Currency anterior = std::exchange(caixa.pagamento.ValorDN, 0);
    if (TotalEspeciesPagto(caixa.pagamento) == 0)
        return caixa.venda.total - descontoEmDinheiro(caixa);
    // With a total of 100.00 and a card of 60.00, cash of 50.00 entered before is proposed again;
    // if there was none, 40.00 is.
    return anterior != 0 ? anterior : ValorRestante(caixa);
}

void RecebeDinheiro(Caixa& caixa, Currency dinheiro)
{
    // Stored first because the discount rate is asked for with this amount.
    caixa.pagamento.ValorDN = dinheiro;
    const Currency desconto = descontoEmDinheiro(caixa);
    // The cash alone must cover the discounted total. With 100.00 and a discount of 5.00, 95.00
    // earns it and the total becomes 95.00; 94.99 does not, whatever other species add.
    if (desconto > 0 && dinheiro >= caixa.venda.total - desconto) {
        caixa.venda.descAcres = -desconto;
        caixa.venda.total -= desconto;
    }
}

Currency ValorParcela(const Caixa& caixa, int parcelas, int n)
{
    parcelas = std::max(parcelas, 1);
    const Currency restante = ValorRestante(caixa);
    const Currency base = RoundToCurr(2, restante / parcelas);
    // 100.00 in three gives 33.33 twice, then 100.00 - 66.66 = 33.34, so the instalments add up
    // exactly. An `n` past the end is treated as the last.
    return n < parcelas ? base : RoundToCurr(2, restante - base * (parcelas - 1));
}

Prazos PrazosDosCheques(const Caixa& caixa)
{
    Prazos prazos = prazosDaVenda(caixa);
    // A sale without a number of instalments of its own takes the plan's for cheques.
    // ParcelasPropostas makes no such exception and proposes one.
    if (tConfig::EcfPlanoVeAtivo() && caixa.venda.nParcelas == 0)
        prazos.parcelas = std::max(caixa.venda.plano.nParcelas, 1);
    return prazos;
}

QList<ParcelaCarteira> ParcelasPropostas(const Caixa& caixa)
{
    const Prazos prazos = prazosDaVenda(caixa);
    QList<ParcelaCarteira> parcelas;
    for (int n = 1; n <= prazos.parcelas; ++n)
        parcelas << ParcelaCarteira{prazos.primeiro.addDays((n - 1) * prazos.intervalo),
                                    ValorParcela(caixa, prazos.parcelas, n)};
    return parcelas;
}

bool RecebeEmCarteira(Caixa& caixa, const QList<ParcelaCarteira>& parcelas)
{
    EstadoPagamento& pago = caixa.pagamento;
    const bool algumaNegativa = std::ranges::any_of(parcelas, [](const auto& parcela) { return parcela.valor < 0; });
    // The new instalments replace the old ones, so the old sum is added back to what remains. With
    // a total of 100.00, 40.00 in cash and 60.00 already in instalments, nothing remains, yet up
    // to 60.00 is accepted. Negatives are refused one by one because the sum could hide them. A
    // refusal leaves the payment as it was.
    if (algumaNegativa || SomaValores(parcelas) > ValorRestante(caixa) + pago.ValorCC) {
        Alo("O valor das parcelas não confere com o total da venda!");
        return false;
    }
    pago.ParcelasCarteira = parcelas;
    // An instalment set to zero is how one is dropped; the sum is unaffected.
    pago.ParcelasCarteira.removeIf([](const ParcelaCarteira& parcela) { return parcela.valor == 0; });
    pago.ValorCC = SomaValores(parcelas);
    return true;
}

bool ChequeComDados(const Caixa& caixa)
{
    return RegistraCadaCheque() && !caixa.venda.modoRecebimento;
}

bool ChequeAprovadoPorTef(const Pdv& pdv)
{
    return pdv.dispositivos.tef && pdv.dispositivos.tef->aprovaCheques();
}

bool AbandonaDigitados()
{
    return PerguntaDefNao("Se abandonar o lançamento realizado será apagado.\nDeseja continuar?\n\n"
                          "Obs.: Para sair sem perder os dados informados, finalize o lançamento com \"F7\".");
}

// Expects `jaInformados` to be cheques not yet recorded in ValorCH, or they would be deducted
// twice.
Currency ValorDoProximoCheque(const Caixa& caixa, const QList<ChequeVenda>& jaInformados)
{
    const int parcelas = PrazosDosCheques(caixa).parcelas;
    const int proximo = int(jaInformados.size()) + 1;
    const Currency falta = FaltaApos(caixa, jaInformados);
    // The equal share is capped by what is left: for 100.00 in three, after a first cheque of
    // 80.00 the second is proposed at 20.00, not 33.33.
    return proximo < parcelas ? std::min(ValorParcela(caixa, parcelas, proximo), falta) : falta;
}

// The printing comes last, so that the customer's paper is filled in only after every check has
// passed. The search for returned cheques needs the central database and is skipped off-line.
void AceitaCheque(Pdv& pdv, const ChequeVenda& cheque)
{
    Caixa& caixa = pdv.caixa;
    confereVencimento(caixa, cheque.vencimento);
    if (EstaOnLine() && QtdeChequeDevolvidoCpfCgc(caixa.banco, cheque.cpfcgc) > 0) {
        const QString porque = "\nEste CPF/CNPJ tem cheque devolvido.";
        ExigeSupervisor(caixa,
                        {.mensagem = "Liberação de Cheque" + porque,
                         .direito = "nSuperLiberarCheque",
                         .semDireito = "Supervisor não autorizado a liberar o cheque.",
                         .recusada = "Não foi possível efetuar o lançamento." + porque});
    }
    // pagaEmCheque sends a single cheque for approval, so that one must pay the whole remainder.
    // Two of 50.00 for 100.00 would leave the first without approval.
    if (ChequeAprovadoPorTef(pdv) && cheque.valor != ValorRestante(caixa))
        AbortaComMsg("Valor da transação em cheque deve ser de " + CurrToStr2(ValorRestante(caixa)) + '.');
    if (TemImpressoraCheque())
        imprimeChequeDoCliente(pdv, cheque);
}

// An empty list takes away only the cheques without approval. The approved ones stay in front,
// which pagaEmCheque counts on when it sends the last.
void RecebeCheques(Caixa& caixa, const QList<ChequeVenda>& cheques)
{
    const AprovadoTef aprovado = AprovadoNoTef(caixa);
    caixa.pagamento.ChequesVenda = aprovado.cheques + cheques;
    caixa.pagamento.ValorCH = aprovado.cheque + SomaValores(cheques);
}

Sql FiltroDeCreditos(const Caixa& caixa)
{
    // Credits issued to the consumer without registration may be spent by whoever the sale is for;
    // ConfereCredito applies the same rule to the chosen credit.
    return {"posicao = 'AB' AND resp IN ($1, $2)", {caixa.venda.cliente.codigo, consumidorSemCadastro}};
}

void ExigeOnLineParaCredito()
{
    if (!EstaOnLine())
        AbortaComMsg("Não é possível processar transações em crédito.\nSistema operando em modo Off-Line.\n"
                     + comoVoltarOnLine);
}

void ConfereCredito(const Caixa& caixa, const CreditoVenda& credito, const QList<CreditoVenda>& jaInformados)
{
    if (std::ranges::count(jaInformados, credito.numero, &CreditoVenda::numero) > 0)
        AbortaComMsg("Crédito já informado.");
    if (credito.cliente != consumidorSemCadastro && credito.cliente != caixa.venda.cliente.codigo)
        AbortaComMsg("Crédito selecionado não pertence ao cliente.");
}

void RecebeCreditos(Caixa& caixa, const QList<CreditoVenda>& creditos)
{
    // The connection is checked again here, as it may have dropped since the dialog opened. Both
    // demands come before the assignments, which replace the credits taken earlier.
    ExigeOnLineParaCredito();
    if (ConfigLigada("Ecf_SupRecebimentoCredito"))
        ExigeLiberacao(caixa, "Solicitação para recebimento em crédito.");
    caixa.pagamento.CreditosVenda = creditos;
    caixa.pagamento.ValorCR = SomaValores(creditos);
}

Sql FiltroDeAdministradoras()
{
    // No branch, or branch zero, means that the administrator serves them all.
    // AdministradorasOffLine must keep to the same rule.
    return {"coalesce(codfil, 0) IN (0, $1)", {CodFilialAtual()}};
}

std::vector<AdmcDbf> AdministradorasOffLine(Caixa& caixa)
{
    return caixa.dmECF.admc.emQue(&AdmcDbf::codfil,
                                  [](int filial) { return filial == 0 || filial == CodFilialAtual(); });
}

void ConfereTrocoDoCartao(Caixa& caixa, Currency valor, Currency restante)
{
    if (valor <= restante)
        return;
    if (!ConfigLigada("Ecf_TrocoCartao"))
        AbortaComMsg("Solicitação não autorizada. \nNão é permitido dar troco na forma de pagamento Cartão.");
    // Two settings act in turn: the first allows change on cards at all, the second makes each
    // case depend on a supervisor.
    if (ConfigLigada("Ecf_SupTrocoCartao")
        && !LiberacaoSupervisor(caixa, "Solicitação de troco em pagamento no cartão."))
        AbortaComMsg("Solicitação não autorizada.");
}

void ConfereCartao(Caixa& caixa, const tParcelasCt& cartao, const QList<tParcelasCt>& jaInformados)
{
    if (cartao.parcelas > 1)
        VerificaParcelasPlano(caixa, cartao.parcelas, comoTrocarOPlano(caixa.venda));
    if (std::ranges::count(jaInformados, cartao.autorizacao, &tParcelasCt::autorizacao) > 0)
        AbortaComMsg("Registro de Autorização já lançado.");
    // The cards typed so far are not in ValorCT yet, so they are deducted here. With 100.00
    // remaining and one card of 70.00 in the list, a second above 30.00 counts as change.
    ConfereTrocoDoCartao(caixa, cartao.valor, ValorRestante(caixa) - SomaValores(jaInformados));
}

void RecebeCartoes(Caixa& caixa, const QList<tParcelasCt>& cartoes)
{
    const AprovadoTef aprovado = AprovadoNoTef(caixa);
    // The approved cards must come first: CompletaAdministradoras relies on equal positions in
    // both lists.
    caixa.pagamento.ParcelasCt = aprovado.cartoes + cartoes;
    caixa.pagamento.ValorCT = aprovado.cartao + SomaValores(cartoes);
}

void CompletaAdministradoras(Caixa& caixa)
{
    EstadoPagamento& pago = caixa.pagamento;
    for (qsizetype indice = 0; indice < pago.ParcelasCt.size(); ++indice) {
        tParcelasCt& cartao = pago.ParcelasCt[indice];
        if (cartao.administradora != 0)
            continue;
        const std::vector<AdmcDbf> administradoras = AdministradorasOffLine(caixa);
        // This does not stop the closing; the remaining cards simply stay without an
        // administrator.
        if (administradoras.empty())
            return MsgAtencao("Não há administradora de cartão cadastrada.\nO cartão não irá para o Contas a Receber.");
        escolheAdministradora(cartao, administradoras);
        // Only the leading positions are approved cards. The choice is copied to them as well, or
        // the next rebuild from `aprovadoTef` would lose it and the cashier would be asked again.
        if (pago.aprovadoTef && indice < pago.aprovadoTef->cartoes.size())
            pago.aprovadoTef->cartoes[indice] = cartao;
    }
}
