// The virtual printer's coupons, linked receipts, management reports and non-fiscal receipts.

#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "simulators/devices/ecf/EcfVirtual.h"

namespace {

constexpr int maximoDeItens = 999;
constexpr int maximoDeAliquotas = 30;
const QString naoEhFiscal = FitaEcf::centro("NÃO É DOCUMENTO FISCAL");

/// Empty for a tax code that no printer takes.
QString totalizadorDe(const tItemEcf& item)
{
    // The rate goes in as hundredths in four digits: goods at 18% give T1800 and a service at 5%
    // gives S0500. Rates of 100 or more would need a fifth digit.
    if (item.cst == "T" && item.aliquota > 0 && item.aliquota < 100)
        return (item.servico ? 'S' : 'T') + ComZeros(4, item.aliquota.paraInteiro(2));
    return QStringList{"I", "F", "N"}.contains(item.cst) ? item.cst : QString();
}

QString linhaDeAjuste(const QString& deQue, Currency descAcres)
{
    return FitaEcf::par((descAcres < 0 ? "DESCONTO " : "ACRÉSCIMO ") + deQue, descAcres);
}

} // namespace

bool EcfVirtual::ecf_AbreCupom()
{
    if (!podeAbrirDocumento())
        return false;
    iniciaMovimento();
    abreDocumento("CUPOM FISCAL", "CCF:" + ComZeros(6, ++m_memoria.ccf));
    m_memoria.fase = FaseEcf::Itens;
    // Taken after abreDocumento, which has just advanced the COO. It also discards the previous
    // coupon and its items.
    m_memoria.cupom = {.coo = m_memoria.coo};
    // The customer's number and the ICMS must therefore be set after the coupon opens.
    m_cpfCliente.clear();
    m_icmsDoCupom = 0;
    return imprime(
        {"ITEM CÓDIGO DESCRIÇÃO", FitaEcf::par("    QTD. UN x VL UNIT(R$) ST", "VL ITEM(R$)"), FitaEcf::regua()});
}

bool EcfVirtual::ecf_VendeItem(const tItemEcf& item)
{
    const Fracao exato = item.quant * item.unitario;
    const ItemVirtual vendido{.totalizador = totalizadorDe(item),
                              .bruto =
                                  item.arredonda && !m_sempreAMenor ? RoundToCurr(2, exato) : TruncToCurr(2, exato),
                              .descAcres = item.descAcres};
    const bool novaAliquota = item.cst == "T" && !m_memoria.aliquotas.contains(vendido.totalizador);
    if (!podeImprimir(FaseEcf::Itens) || vendido.totalizador.isEmpty() || item.codigo.isEmpty() || item.quant <= 0
        || vendido.bruto <= 0 || vendido.liquido() <= 0 || m_memoria.cupom.itens.size() == maximoDeItens
        || (novaAliquota && m_memoria.aliquotas.size() == maximoDeAliquotas))
        return false;

    if (novaAliquota)
        m_memoria.aliquotas << vendido.totalizador;
    m_memoria.cupom.itens << vendido;
    // The grand total takes the gross value and surcharges but ignores discounts: 10.00 less 2.00
    // adds 10.00, while 10.00 plus 1.00 adds 11.00. Cancelling does not bring it down.
    m_memoria.gt += vendido.bruto + std::max(item.descAcres, Currency());

    const QString numero = ComZeros(3, m_memoria.cupom.itens.size());
    QStringList linhas{
        numero + ' ' + item.codigo + ' ' + item.nome,
        FitaEcf::par(QString("    %1 %2 x %3 %4")
                         .arg(fCurrStr(3, item.quant), item.un, CurrToStr2(item.unitario), vendido.totalizador),
                     vendido.bruto)};
    if (item.descAcres != 0)
        linhas << linhaDeAjuste("ITEM " + numero, item.descAcres);
    return imprime(linhas);
}

Currency EcfVirtual::ecf_SubtotalCupom()
{
    const bool emCupom = m_memoria.fase == FaseEcf::Itens || m_memoria.fase == FaseEcf::Pagamento;
    return ecf_Ligado() && emCupom ? m_memoria.cupom.total() : Currency();
}

bool EcfVirtual::ecf_CancelaItemGenerico(int item)
{
    QList<ItemVirtual>& itens = m_memoria.cupom.itens;
    if (!podeImprimir(FaseEcf::Itens) || item < 1 || item > itens.size() || itens[item - 1].cancelado)
        return false;
    const Currency valor = itens[item - 1].liquido();
    // The item stays in the list, marked, so the numbers of those after it do not shift and a
    // second cancellation is refused.
    itens[item - 1].cancelado = true;
    return imprime({FitaEcf::par("CANCELAMENTO ITEM " + ComZeros(3, item), -valor)});
}

bool EcfVirtual::ecf_IniciaFechamentoCupom(AjusteDoCupom tipo, Currency valor)
{
    CupomVirtual& cupom = m_memoria.cupom;
    const Currency ajuste = tipo == AjusteDoCupom::Desconto ? -valor : valor;
    if (!podeImprimir(FaseEcf::Itens) || valor < 0 || cupom.subtotal() <= 0 || cupom.subtotal() + ajuste <= 0)
        return false;
    cupom.descAcres = ajuste;
    m_memoria.gt += std::max(ajuste, Currency());
    m_memoria.fase = FaseEcf::Pagamento;
    QStringList linhas{FitaEcf::regua()};
    if (ajuste != 0)
        linhas << FitaEcf::par("SUBTOTAL R$", cupom.subtotal()) << linhaDeAjuste("R$", ajuste);
    return imprime(linhas << FitaEcf::par("TOTAL R$", cupom.total()));
}

bool EcfVirtual::ecf_EfetuaFormaPagto(const QString& forma, Currency valor)
{
    if (!podeImprimir(FaseEcf::Pagamento) || forma.isEmpty() || valor <= 0)
        return false;
    // Payments in the same form add up, and may exceed the total; the difference is printed as
    // change when the coupon ends.
    m_memoria.cupom.pagamentos[forma] += valor;
    return imprime({FitaEcf::par(forma, valor)});
}

bool EcfVirtual::ecf_TerminaFechamentoCupom(const QString& mensagem)
{
    const CupomVirtual& cupom = m_memoria.cupom;
    if (!podeImprimir(FaseEcf::Pagamento) || cupom.pago() < cupom.total())
        return false;
    // A sold coupon reaches the day's totals here, not item by item. What is noted next serves
    // ecf_CancelaCupom and the linked receipts until abreDocumento clears it.
    m_memoria.soma(cupom.totais());
    m_memoria.cupomCancelavel = true;
    m_memoria.cooVinculavel = cupom.coo;
    m_memoria.vinculaveis = cupom.pagamentos;

    QStringList linhas;
    if (cupom.pago() > cupom.total())
        linhas << FitaEcf::par("TROCO R$", cupom.pago() - cupom.total());
    if (!m_cpfCliente.isEmpty())
        linhas << "CPF/CNPJ consumidor: " + m_cpfCliente;
    linhas << "MD-5:" + m_md5;
    if (m_concessaoDF)
        linhas << "NOTA LEGAL: ICMS = " + CurrToStr2(m_icmsDoCupom);
    if (!mensagem.isEmpty())
        linhas << mensagem;
    return encerraDocumento(linhas);
}

// An open coupon is ended on its own paper. A closed one needs a new document, and only while
// cupomCancelavel holds; abreDocumento then clears it, so the coupon cannot be cancelled twice.
bool EcfVirtual::ecf_CancelaCupom()
{
    CupomVirtual& cupom = m_memoria.cupom;
    const bool aberto = m_memoria.fase == FaseEcf::Itens || m_memoria.fase == FaseEcf::Pagamento;
    if (!(aberto ? podeImprimir(m_memoria.fase) : m_memoria.cupomCancelavel && podeAbrirDocumento()))
        return false;
    QStringList linhas{FitaEcf::centro("CUPOM FISCAL CANCELADO")};
    if (!aberto) {
        // Takes out what ecf_TerminaFechamentoCupom added, so it must run before cancelado is set;
        // the sum at the end then adds the coupon again as cancelled.
        m_memoria.soma(cupom.totais(), -1);
        abreDocumento(linhas.takeFirst().trimmed(), "CCF:" + ComZeros(6, ++m_memoria.ccf));
        linhas << FitaEcf::par("COO do cupom cancelado:", ComZeros(6, cupom.coo))
               << FitaEcf::par("Valor total R$", cupom.total());
    }
    cupom.cancelado = true;
    m_memoria.soma(cupom.totais());
    return encerraDocumento(linhas);
}

bool EcfVirtual::ecf_CupomEncerrado(int coo)
{
    const bool aberto = m_memoria.fase == FaseEcf::Itens || m_memoria.fase == FaseEcf::Pagamento;
    return ecf_Ligado() && m_memoria.cupom.coo == coo && !aberto && !m_memoria.cupom.cancelado;
}

bool EcfVirtual::ecf_AbreComprovanteNaoFiscalVinculado(const QString& forma, Currency valor, int coo)
{
    // Checks the phase but not the day, so a receipt for a coupon ended before midnight can still
    // come out after it. An unknown form has nothing available and is refused.
    if (!podeImprimir(FaseEcf::Livre) || coo == 0 || coo != m_memoria.cooVinculavel || valor <= 0
        || valor > m_memoria.vinculaveis.value(forma))
        return false;
    // abreDocumento clears these marks, yet a linked receipt leaves the coupon cancellable and
    // open to more receipts. Of 100.00 paid in a form, a receipt for 60.00 leaves 40.00 for the
    // next.
    const bool cancelavel = m_memoria.cupomCancelavel;
    abreDocumento("COMPROVANTE CRÉDITO OU DÉBITO", "GNF:" + ComZeros(6, ++m_memoria.gnf));
    m_memoria.cupomCancelavel = cancelavel;
    m_memoria.cooVinculavel = coo;
    m_memoria.vinculaveis[forma] -= valor;
    m_memoria.fase = FaseEcf::Vinculado;
    return imprime(
        {naoEhFiscal,
         FitaEcf::par("COO do documento vinculado: " + ComZeros(6, coo), "CDC:" + ComZeros(4, ++m_memoria.cdc)),
         FitaEcf::par(forma, valor), FitaEcf::regua()});
}

bool EcfVirtual::ecf_UsaComprovanteNaoFiscalVinculado(const QString& texto)
{
    return podeImprimir(FaseEcf::Vinculado) && imprime({texto});
}

bool EcfVirtual::ecf_RelatorioGerencial(const QString& texto, const QString& titulo)
{
    // ecf_Ligado comes before the phase because it may end the report after an outage; the text
    // then starts a new one. While a report is open, titulo is ignored.
    if (ecf_Ligado() && m_memoria.fase == FaseEcf::Gerencial)
        return podeImprimir(FaseEcf::Gerencial) && imprime({texto});
    if (!podeAbrirDocumento())
        return false;
    abreDocumento("RELATÓRIO GERENCIAL", "GNF:" + ComZeros(6, ++m_memoria.gnf));
    m_memoria.fase = FaseEcf::Gerencial;
    return imprime({naoEhFiscal, FitaEcf::par(titulo, "GRG:" + ComZeros(6, ++m_memoria.grg)), texto});
}

bool EcfVirtual::fechaTexto(FaseEcf fase)
{
    return podeImprimir(fase) && encerraDocumento({});
}

bool EcfVirtual::ecf_DestravaImpressora()
{
    // Closes a report or linked receipt; an open coupon is left as it is and still counts as
    // success.
    return ecf_Ligado() && (!emTexto() || fechaTexto(m_memoria.fase));
}

bool EcfVirtual::ecf_RecebimentoNaoFiscal(const QString& descricao, Currency valor, const QString& forma)
{
    return !forma.isEmpty() && comprovanteNaoFiscal(descricao, valor, forma);
}

bool EcfVirtual::comprovanteNaoFiscal(const QString& operacao, Currency valor, const QString& forma)
{
    if (valor <= 0 || !podeAbrirDocumento())
        return false;
    iniciaMovimento();
    abreDocumento("COMPROVANTE NÃO-FISCAL", "GNF:" + ComZeros(6, ++m_memoria.gnf));
    m_memoria.totais[naoFiscal + operacao] += valor;
    QStringList linhas{naoEhFiscal, FitaEcf::par(operacao, valor)};
    // Without a form, as in ecf_Sangria, nothing enters the means of payment and no linked receipt
    // can follow.
    if (!forma.isEmpty()) {
        m_memoria.totais[meioDePagamento + forma] += valor;
        m_memoria.cooVinculavel = m_memoria.coo;
        m_memoria.vinculaveis = {{forma, valor}};
        linhas << FitaEcf::par(forma, valor);
    }
    return encerraDocumento(linhas);
}
