/*
 * Gathers the small steps that the till's operations share: title, running totals, starting
 * discount, movement time, price table and sale numbers. They work on the `Caixa` they are given,
 * mostly changing its state and then telling the screen. The amounts build on one another: items
 * add to the subtotal, a payment reset works out the discount from it, and the total is the sum of
 * both.
 */
#include "till_state/RotinasCaixa.h"

#include "core/AcrescimoAutomatico.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

void escreveNoVisor(VisorTeclado& visor, int linha, const QString& texto)
{
    // Centres the text: 10 characters on 40 columns get (40 - 2 - 10) / 2 = 14 spaces. From 38
    // characters on the margin is 0, and the maximum keeps it from turning negative.
    const qsizetype margem = std::max<qsizetype>(0, (VisorTeclado::colunas - 2 - texto.size()) / 2);
    visor.GoToXY(linha, 1);
    visor.DispStr(rStr(VisorTeclado::colunas, QString(margem, ' ') + texto));
}

QDateTime horaDoEcfOuNossa(const Caixa& caixa)
{
    try {
        // A missing clock, an invalid time and an error all lead to our own time, so the printer
        // cannot hold up a movement.
        const QDateTime doEcf = caixa.relogioEcf ? caixa.relogioEcf() : QDateTime();
        return doEcf.isValid() ? doEcf : Agora();
    } catch (const Erro&) {
        return Agora();
    }
}

} // namespace

void MostraMensagemPDV(Caixa& caixa, const QString& texto1, const QString& texto2)
{
    const QString primeiro = texto1.trimmed();
    const QString segundo = texto2.trimmed();
    caixa.letreiro =
        segundo.isEmpty() ? Letreiro{.unica = primeiro} : Letreiro{.superior = primeiro, .inferior = segundo};
    if (caixa.config.tecladoComVisor && caixa.visor) {
        escreveNoVisor(*caixa.visor, 1, primeiro);
        escreveNoVisor(*caixa.visor, 2, segundo);
    }
    caixa.tela().mostraLetreiro(caixa.letreiro);
}

void MostraLetreiro(Caixa& caixa, const Letreiro& letreiro)
{
    // A title has either `unica` or `superior` filled, so joining them gives the first line in
    // both forms.
    MostraMensagemPDV(caixa, letreiro.unica + letreiro.superior, letreiro.inferior);
}

Currency TotalNaTela(const EstadoVenda& venda)
{
    // A total of 0 counts as not worked out yet: a subtotal of 50.00 with a discount of -5.00 then
    // shows 45.00.
    return venda.total != 0 ? venda.total : venda.subtotal + venda.descAcres;
}

void SomaSubtotalVenda(Caixa& caixa, Currency valor)
{
    caixa.venda.subtotal += RoundToCurr(2, valor);
    caixa.tela().mostraTotal(TotalNaTela(caixa.venda));
}

// Tries three sources in order. A discount already granted returns only while subtotal, customer
// and plan are all unchanged; one more item makes it lapse.
Currency DescAcresInicial(const EstadoVenda& venda)
{
    // Backing out of the payment to look at something must not cost the customer what he was granted.
    if (const auto& dado = venda.descAcresDado; dado && dado->subtotal == venda.subtotal
        && dado->cliente == venda.cliente.codigo && dado->plano == venda.plano.codigo)
        return dado->valor;
    // Kept as a positive amount, while a discount is negative here.
    if (venda.descontoDav != 0)
        return -venda.descontoDav;
    // Surcharge on the whole subtotal, discount only on its discountable part, each rounded by
    // itself. With 100.00 at 2% and 80.00 at 5% the result is 2.00 - 4.00 = -2.00.
    return RoundToCurr(2, AcrescimoAutomatico() * venda.subtotal / 100)
        - RoundToCurr(2, venda.subtotalDescontavel * venda.cliente.desconto / 100);
}

void ZeraTotaisEspecies(Caixa& caixa)
{
    EstadoPagamento& pago = caixa.pagamento;
    const AprovadoTef aprovado = pago.aprovadoTef.value_or(AprovadoTef());
    // Reads as `pago .* (*de(especie))`: the lookup leads to a pointer to member, so each kind
    // listed in `dePagamento` must have one.
    for (const QString& especie : Especie::dePagamento)
        pago.**ValorPagoEm.de(especie) = 0;
    pago.ValorCT = aprovado.cartao;
    pago.ParcelasCt = aprovado.cartoes;
    pago.ValorCH = aprovado.cheque;
    pago.ChequesVenda = aprovado.cheques;
    pago.ParcelasCarteira.clear();
    pago.CreditosVenda.clear();

    EstadoVenda& venda = caixa.venda;
    if (venda.modoRecebimento)
        return;
    // The approved discount comes on top: a subtotal of 100.00, a start of -5.00 and 2.00 approved
    // give -7.00 and a total of 93.00.
    venda.descAcres = DescAcresInicial(venda) - aprovado.desconto;
    venda.total = venda.subtotal + venda.descAcres;
}

void AtualizaDataHoraMovimento(Caixa& caixa)
{
    if (caixa.config.AlterarDataMovto) {
        caixa.dataHoraMovimento = QDateTime(caixa.diaDoMovimento(), Agora().time());
        caixa.tela().mostraDataMovimento(caixa.diaDoMovimento());
    } else {
        caixa.dataHoraMovimento = caixa.ecf.EcfDesligado ? Agora() : horaDoEcfOuNossa(caixa);
    }
}

bool StatusCaixaAberto(Caixa& caixa, int controle)
{
    try {
        // The default of -1 only asks; 0 is stored, and closes the register.
        if (controle != -1)
            caixa.dmECF.GravaUltreg("PROCESSO", controle);
        return caixa.controle() != 0;
    } catch (const Erro&) {
        MsgAtencao("Falha ao obter status de Caixa Aberto/Fechado.");
        // Thrown on after the warning, so that a failure is not taken for a closed register.
        throw;
    }
}

void DefineTabelaPrecoPDV(Caixa& caixa, int codigo)
{
    if (codigo == 0 && tConfig::AtTabPreco())
        codigo = caixa.config.TabPrecoPadrao;
    // A code still at 0, or a negative one, is not looked up and leaves the table in force.
    const auto tabela = codigo > 0 ? caixa.dmECF.planove.localiza(&PlanoveDbf::codigo, codigo) : std::nullopt;
    if (!tabela)
        return;
    caixa.venda.tabelaPreco = {.codigo = codigo, .descAcres = tabela->descacresi, .descMaxItem = tabela->descmaxi};
    caixa.tela().mostraTabelaPreco(QString::number(codigo) + '.' + tabela->nome);
}

void RetiraTabelaPrecoPDV(Caixa& caixa)
{
    caixa.venda.tabelaPreco = {};
    caixa.tela().mostraTabelaPreco({});
}

void ExibeDadosCliente(Caixa& caixa, bool visivel)
{
    if (!visivel) {
        caixa.venda.liberacaoSupervisor = 0;
        caixa.venda.cliente.codigo = 0;
        caixa.venda.limiteExibido = 0;
        caixa.venda.creditoUtilizado.reset();
    }
    caixa.tela().exibeCliente(visivel);
}

void MarcaFinalizacaoVenda(Caixa& caixa, bool finalizando)
{
    caixa.venda.finalizando = finalizando;
}

void TrazTelaPDVFrente(Caixa& caixa)
{
    caixa.tela().trazParaFrente();
}

int ProximoNumeroVenda(Caixa& caixa)
{
    // The counter falls behind when a group that drew a number is undone and the sale is then saved under it.
    BaseOffLine& base = caixa.dmECF;
    // With the counter at 41 and rows numbered 42 and 43, the result is 44, which is also stored.
    // Both tables are asked, since either may hold the number.
    int numero = base.LeUltreg("NVENDA") + 1;
    while (base.movpdv.existe(&MovpdvDbf::codigo, numero) || base.venda.existe(&VendaDbf::codigo, numero))
        ++numero;
    base.GravaUltreg("NVENDA", numero);
    return numero;
}
