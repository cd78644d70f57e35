/*
 * Prepares the payment step: which species to propose, who may give a discount, and what a receipt
 * may be closed for. Checks that fail abort with a message before the sale is changed. A partial
 * receipt works by lowering the total to what was paid, so that PagamentoCompleto then holds.
 */
#include "pos/pagamento/FormaDePagamento.h"

#include "core/Configuracao.h"
#include "platform/Formatos.h"
#include "pos/PlanoDaVenda.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/itens/Liberacoes.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/Telas.h"
#include "sales/Descontos.h"
#include "till_state/RotinasCaixa.h"

namespace {

void exigeSupervisorDoDesconto(Caixa& caixa, const QString& mensagem)
{
    ExigeSupervisor(caixa,
                    {.mensagem = mensagem,
                     .direito = "nSuperPermiteDescAcimaPlano",
                     .semDireito = "Supervisor não autorizado a dar desconto \n acima do permitido pelo Plano."});
}

/// A receipt's discount or surcharge may take a supervisor before anything is typed, who is then not called again.
bool liberadoAoPedir(const EstadoVenda& venda)
{
    return venda.modoRecebimento && tConfig::EcfSolicitarSupDescAcresRecebimento();
}

/// Of the bills chosen for a receipt.
Currency devidoAntesDoUltimo(const Pdv& pdv)
{
    tCtrlFinanc controle = pdv.ControleRecebimento;
    controle.RateiaDescAcres(pdv.caixa.venda.descAcres);
    const QList<tFinanc> titulos = controle.selecionadas();
    Currency devido;
    // Stops short of the last bill: for 50.00, 30.00 and 20.00 the result is 80.00. With a single
    // bill it is zero.
    for (qsizetype i = 0; i + 1 < titulos.size(); ++i)
        devido += titulos[i].valorAb + titulos[i].descAcres;
    return devido;
}

} // namespace

void IniciaPagamento(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    ConfereDavsDaVenda(caixa);
    ZeraTotaisEspecies(caixa);
    const Currency aprovado = AprovadoNoTef(caixa).cartao;
    if (aprovado == 0 || Protege([&] { ConfereTrocoDoCartao(caixa, aprovado, caixa.venda.total, false); }))
        return;
    const auto letreiro = DevolveLetreiro(caixa);
    pdv.dispositivos.tef->desfaz();
    MsgAtencao("O cartão já aprovado excedia o total da venda e foi desfeito.\nPasse-o novamente.");
}

bool PagamentoCompleto(const Caixa& caixa)
{
    return ValorRestante(caixa) <= 0;
}

PorEspecie<bool> EspeciesDoDav(const Pdv& pdv)
{
    // Without a source document no species is marked, and EspecieProposta falls back on its usual
    // order.
    if (!OperacaoDavPre(pdv))
        return {};
    const tve_Venda& dav = pdv.registroVenda;
    // Every new document is marked as cash, which nobody agreed to when it is on terms, or the sale has come to be.
    const bool aPrazo = dav.aPrazo() || pdv.caixa.venda.condicao == CondicaoPagto::APrazo;
    // The flags go by position: cash, TK, CR, cheque, card, CC.
    return PorEspecie<bool>::completo(dav.pagtoDn && !aPrazo, dav.pagtoTk, dav.pagtoCr, dav.pagtoCh, dav.pagtoCt,
                                      dav.pagtoCc);
}

QString EspecieProposta(const Pdv& pdv)
{
    // The document's species come first, then the usual ones, each only if the sale accepts it
    // now.
    const PorEspecie<bool> previstas = EspeciesDoDav(pdv);
    for (const QString& especie : Especie::dePagamento) {
        if (*previstas.de(especie) && EspecieDisponivel(pdv.caixa, especie))
            return especie;
    }
    // On terms somebody is to owe it; a plan may refuse cash too.
    const QStringList usuais{Especie::carteira, Especie::dinheiro, Especie::cartao, Especie::cheque};
    const auto usual =
        std::ranges::find_if(usuais, [&](const QString& especie) { return EspecieDisponivel(pdv.caixa, especie); });
    // Cash is returned even when nothing is available; InformaEspecie then tells the cashier why
    // it is refused.
    return usual == usuais.end() ? Especie::dinheiro : *usual;
}

int ParcelasDoPrimeiroCartao(const Pdv& pdv)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    const int doDav = OperacaoDavPre(pdv) ? pdv.registroVenda.nParcelas : 1;
    // On terms the sale's own number wins over the document's. Zero in either becomes one.
    return std::max(venda.condicao == CondicaoPagto::APrazo ? venda.nParcelas : doDav, 1);
}

void DefineTefManual(Caixa& caixa, bool manual)
{
    caixa.pagamento.TefManual = manual;
    if (manual)
        MostraMensagemPDV(caixa, "TEF Desabilitado.", "O lançamento do cartão será manual.");
    else
        MostraMensagemPDV(caixa, "TEF Habilitado.", "Possibilidade disponível.");
}

void ExigeDescontoPermitido(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (caixa.venda.modoRecebimento && tConfig::PdvDescMaxVnd() == 0)
        AbortaComMsg("Não é permitido a efetivação de desconto em Recebimento.");
    // A limit of zero forbids discounts; it does not mean unlimited. The prohibitions come before
    // the supervisor, who is not called for a discount that could not be given anyway.
    if (pdv.registroVenda.limitesPdv.LimiteDescVndPdv == 0)
        AbortaComMsg("Desconto não permitido.");
    if (tConfig::EcfSupOp() && !liberadoAoPedir(caixa.venda))
        exigeSupervisorDoDesconto(caixa, "SOLICITAÇÃO PARA APLICAÇÃO DE DESCONTO.");
}

void SolicitaDescontoOuAcrescimo(Pdv& pdv, bool acrescimo)
{
    Caixa& caixa = pdv.caixa;
    if (liberadoAoPedir(caixa.venda))
        exigeSupervisorDoDesconto(caixa, "Solicitação para Alterar Desc./Acrés. no recebimento.");
    // A surcharge passes by the discount limits and needs only the release above, where that
    // applies.
    if (!acrescimo)
        ExigeDescontoPermitido(pdv);
    AbreTela(TelaDescontoDoPagamento{pdv, acrescimo});
}

void AceitaRecebimentoParcial(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    const Currency pago = TotalEspeciesPagto(caixa.pagamento);
    if (pago <= 0)
        AbortaComMsg("Favor informar o valor a ser quitado.");
    // Paying more than is due does not raise the receipt: 120.00 for a total of 100.00 settles
    // 100.00.
    const Currency aQuitar = std::min(pago, venda.total);
    // Charges of 10.00 with a discount of 5.00, stored as -5.00, forgive 15.00. A surcharge that
    // equals or exceeds the charges forgives nothing and skips the limit.
    if (const Currency perdoado = venda.encargos - venda.descAcres; perdoado > 0) {
        const Currency maximo = LimitesDescontoDaLoja().LimiteDescVndPdv;
        if (maximo == 0)
            AbortaComMsg("Não é permitido atribuição de desconto em recebimento.");
        // The maximum follows the amount being settled, not the full debt. If it comes to 12.00
        // and the charges are 10.00, the message offers a discount of up to 2.00, since the
        // charges use up the rest; it does not go below zero.
        if (const Currency permitido = DescontoMaximo(aQuitar, maximo); perdoado > permitido) {
            // A discount forgives the fine and interest too.
            AbortaComMsg(QString("Desconto atribuído ultrapassa o máximo permitido.\n"
                                 "Recebendo R$ %1, ele vai até R$ %2.")
                             .arg(CurrToStr2(aQuitar), CurrToStr2(std::max<Currency>(permitido - venda.encargos, 0))));
        }
    }
    // The payment must reach into the last bill. With 80.00 due on the ones before it, exactly
    // 80.00 is refused, as the last would get nothing.
    if (aQuitar <= devidoAntesDoUltimo(pdv)) {
        AbortaComMsg("Valor informado para pagamento é insuficiente para baixa do(s) registro(s) selecionado(s).\n"
                     "Receba mais, ou tecle Esc, abra de novo Recebimento de Títulos e marque menos títulos.");
    }
    venda.total = aQuitar;
    SomaSubtotalVenda(caixa, 0);
}

bool EsquecePagamentoDigitado(const Caixa& caixa)
{
    const AprovadoTef aprovado = AprovadoNoTef(caixa);
    // Approvals are not lost on leaving, so they are not counted. Cards of 80.00 with 50.00
    // approved and typed cheques of 20.00 give 50.00 to type again. Cash alone does not raise the
    // question.
    const Currency digitado = caixa.pagamento.ValorCT - aprovado.cartao + caixa.pagamento.ValorCH - aprovado.cheque;
    return digitado <= 0
        || PerguntaDefNao("R$ " + CurrToStr2(digitado)
                          + " em cartão ou cheque terão de ser digitados de novo.\nDeseja sair do pagamento?");
}

bool DesfazSessaoDeCartoes(Pdv& pdv)
{
    if (!PerguntaDefNao("Confirma o cancelamento das transações desta venda?"))
        return false;
    const auto letreiro = DevolveLetreiro(pdv.caixa);
    pdv.dispositivos.tef->desfaz();
    return true;
}
