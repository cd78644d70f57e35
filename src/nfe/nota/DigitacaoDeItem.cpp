/*
 * Keeps one invoice item consistent while its fields are typed. Choosing a product loads its
 * rates, and applying a tax code decides which fields count and proposes their values. Amounts
 * then flow from calculaBase through calculaIcms to calculaSubstituicao, which calculaIpi also
 * ends in, because the substitution's base includes the IPI. Markers of what was last proposed or
 * computed let typed values survive a recalculation. The baseline in m_lido serves gravaNoProduto,
 * which writes back to the product only what differs from it.
 */
#include "nfe/nota/DigitacaoDeItem.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Formatos.h"
#include "stock/Arquivamento.h"

using Recusa = CampoDoItemRecusado;

namespace {

bool entre(const QString& codigo, const QStringList& codigos)
{
    return codigos.contains(codigo);
}

void exigeQuatroDigitos(int cfop)
{
    if (cfop < 1000)
        throw Recusa(Recusa::Cfop, "CFOP informado é inválido.");
}

} // namespace

// Only cfop1 is looked at: 1102 and 2102 are entries, 5102 is not, and neither is an unset 0.
bool OperacaoDeEntrada(const tNfe_Operacoes& operacao)
{
    return operacao.cfop1 >= 1000 && operacao.cfop1 < 5000;
}

DigitacaoDeItem::DigitacaoDeItem(Banco& banco, PedidoDeItem pedido)
    : m_banco(banco)
    , m_pedido(std::move(pedido))
{
    if (m_pedido.item) {
        item = *m_pedido.item;
        desconto = item.descto;
        // These starting points keep the first calculaSubtotal from replacing a base that was
        // typed in the row, as long as nothing it depends on has changed.
        m_subtotal = subtotal();
        m_valorDaBase = valorDaOperacao();
        m_stPeloMva = item.mvaSt > 0;
        // The row keeps its own values here; only the product's rates are loaded. This must
        // precede camposDoCst, which reads m_codigoAnp, and the comparisons with reducaoDoCodigo
        // and mvaDoCodigo.
        carregaProduto(item.codigo, false);
        // A row whose code fails this test keeps the default fields and an empty m_cstAplicado, so
        // saiuDoCst will still apply the code when the field is left.
        if (fisco_CodTributarioValido(item.cst, m_pedido.partes.filial.enquadFisco)) {
            m_campos = camposDoCst();
            m_cstAplicado = item.cst;
            // What the product proposed gives way to another code's, also in a row that was closed meanwhile.
            m_reducaoProposta = item.reducBC == reducaoDoCodigo() ? item.reducBC : Currency();
            // A stored margin of 35 where the code gives 40 was typed, so the marker becomes 0;
            // propoeTributos then finds 35 different from it and leaves it alone.
            m_mvaProposta = item.mvaSt == mvaDoCodigo() ? item.mvaSt : Currency();
        }
    } else {
        item.cstIpi = m_pedido.partes.entrada ? "04" : "";
        item.cfop = m_pedido.cfopReferenciado;
    }
    if (item.calcIpi != CalculoIpi::porUnidade)
        item.calcIpi = CalculoIpi::percentual;
    // Taken after the IPI calculation mode is normalised, so that this correction does not pass
    // for a change by the operator in gravaNoProduto.
    m_lido = item;
}

QStringList DigitacaoDeItem::situacoesDoIpi() const
{
    if (m_pedido.partes.entrada) {
        return {"00.Entrada tributada c/ recup. crédito",
                "01.Entrada tributada c/ alíquota zero",
                "02.Entrada Isenta",
                "03.Entrada Não Tributada",
                "04.Entrada imune",
                "05.Entrada com Suspensão"};
    }
    return {"50.Saída Tributada", "51.Saída Tributada com Alíquota Zero",
            "52.Saída Isenta",    "53.Saída Não Tributada",
            "54.Saída Imune",     "55.Saída com Suspensão"};
}

QString DigitacaoDeItem::textoDoPeso() const
{
    if (item.quant == 0 || (item.pesoB == 0 && item.pesoL == 0))
        return "*** Peso por Unidade ***  ";
    return "Peso Total: " + CurrToStr2(item.pesoTotal(item.pesoB), 3)
        + "(B) :: " + CurrToStr2(item.pesoTotal(item.pesoL), 3) + "(L)";
}

void DigitacaoDeItem::carregaProduto(int codigo, bool propoeValores)
{
    const PartesDaNota& partes = m_pedido.partes;
    const auto linha = m_banco.linha(
        "SELECT e.*, o.icmreduc AS reducao, o.aliqipi FROM" + SqlTabelaEstoqueDoEmitente(partes.filial.codigo)
        + Sql("e LEFT JOIN estout o ON o.codigo = e.codigo WHERE e.codigo = $1", {codigo}));
    if (!linha)
        return;
    const Linha& produto = *linha;
    m_aliquotas = AliquotasDosItens(m_banco, {codigo}, partes).first();
    m_codigoAnp = produto["codanp"].texto().trimmed();
    m_reducao = produto["icmreduc"].valor();
    m_mva = produto["mrgsubst"].valor();
    const Currency ipi = produto["ipi"].valor();
    m_ipi = ipi > 0 ? ipi : produto["aliqipi"].valor();
    // This replaces only the reduction that came with the rate. The product's own m_reducao still
    // goes first in reducaoDoCodigo.
    if (const Currency confirmada = produto["reducao"].valor(); confirmada > 0)
        m_aliquotas.reducao = confirmada;
    // Everything below overwrites the item, which a row opened for editing must not suffer.
    if (!propoeValores)
        return;
    item.codigo = codigo;
    CopiaCadastro(item, produto);
    item.unEmb = produto["un"].texto().trimmed();
    item.unitario = comVariacao(produto["venda"].valor());
    item.reducBC = m_reducaoProposta = m_reducao;
    item.aliqIcms = m_aliquotas.icms;
    item.aliqIpi = m_ipi;
    item.mvaSt = m_mvaProposta = m_mva;
    item.pesoB = produto["pesob"].valor();
    item.pesoL = produto["pesol"].valor();
    item.codPisCof = produto["piscof"].inteiro();
    if (ConfigLigada("DescComplProd"))
        item.descComp = produto["desccomp"].texto().trimmed();
}

// Clearing both the code and m_cstAplicado makes saiuDoCst apply the next code even if it is the
// same one, since its proposals depend on the product.
void DigitacaoDeItem::escolheProduto(const b_CheckCadEstoque& produto)
{
    m_campos = {};
    item.cst.clear();
    m_cstAplicado.clear();
    item.baseIcms = 0;
    // Amounts that came from the former product's margin go; amounts typed without one stay.
    if (std::exchange(m_stPeloMva, false))
        item.baseSt = item.valorSt = 0;
    carregaProduto(produto.codigo, true);
    item.fator = produto.fatorEan;
    item.eanEmb.clear();
    // A factor other than 1 means a package. This has to follow carregaProduto, which has just
    // filled in the description, unit and price of the single product.
    if (item.fator != 1) {
        item.descricao = produto.nome;
        item.unEmb = produto.un;
        item.eanEmb = produto.ean;
        item.unitario = comVariacao(produto.venda);
    }
    m_lido = item;
    // These are typed, whatever the dialog starts them with.
    m_lido.cfop = 0;
    // Blank in the baseline, the CFOP and the IPI situation count as changed in gravaNoProduto
    // once they are filled in, even when the operator just accepts what was offered.
    m_lido.cstIpi.clear();
    calculaSubtotal();
}

void DigitacaoDeItem::calculaSubtotal()
{
    // A discount of 10 on 4 units at 25 takes off 10 as a percentage of 100, and also 10 as an
    // amount. The cap keeps it from exceeding the item's gross value.
    item.descto =
        std::min(descontoPercentual ? Percentual(item.quant * item.unitario, desconto) : desconto, item.bruto());
    // std::exchange stores the new subtotal and answers the old one, so this both detects the
    // change and records it for the next call.
    const bool mudouPreco = std::exchange(m_subtotal, subtotal()) != subtotal();
    // The base is worked out again only if the operation's value moved, because calculaBase
    // overwrites a typed base. Without an applied code there is nothing to work it out by.
    if (std::exchange(m_valorDaBase, valorDaOperacao()) != valorDaOperacao() && !m_cstAplicado.isEmpty())
        calculaBase();
    if (mudouPreco && ipiTributado())
        mudouCalculoDoIpi();
}

void DigitacaoDeItem::saiuDoCfop()
{
    if (item.cfop == 0)
        return;
    exigeQuatroDigitos(item.cfop);
    if (item.deCupom()) {
        item.baseIcms = item.baseSt = item.valorSt = 0;
        // The baseline is zeroed along with the item, so that gravaNoProduto does not carry these
        // zeros over to the product.
        for (const auto campo : {&ItemFaturado::reducBC, &ItemFaturado::aliqIcms, &ItemFaturado::mvaSt})
            item.*campo = m_lido.*campo = 0;
    }

    const PartesDaNota& partes = m_pedido.partes;
    const bool fora = partes.interestadual();
    // The first digit must match the route: 5102 passes within the state and is refused between
    // states, where 6102 passes.
    if ((fora ? QList{2, 6} : QList{1, 5}).contains(item.cfop / 1000))
        return;
    const QString regra = fora
        ? R"(CFOP informado fora do estado deve começar com "2" para entrada ou "6" para saída.)"
        : R"(CFOP informado dentro do estado deve começar com "1" para entrada ou "5" para saída.)";
    throw Recusa(Recusa::Cfop,
                 regra
                     + QString("\n\n    UF Pessoa:  '%1'\n    UF Estabelecimento:  '%2'\n    CFOP:  '%3'")
                           .arg(partes.pessoa.uf, partes.filial.cidade.uf, QString::number(item.cfop)));
}

CamposDoCst DigitacaoDeItem::camposDoCst() const
{
    const PartesDaNota& partes = m_pedido.partes;
    const bool simples = partes.simples();
    const QString letra =
        fisco_CstTributacao(item.cst,
                            {.operacao = partes.entrada ? OperacaoFiscal::Entrada : OperacaoFiscal::Saida,
                             .regime = partes.filial.enquadFisco});
    if (letra.isEmpty())
        throw Abortado();
    const CodTributario& tributo = item.tributo(simples);
    const bool retido = tributo.tem(Icms::Retido);
    return {.retido = retido,
            .soSubstituicao = tributo.tem(Icms::SoSt),
            .tributado = !retido && entre(letra, {SituacaoTributaria::tributada, SituacaoTributaria::substituida}),
            .substituicao = retido || tributo.cobraSt(),
            .stDestino = !simples && retido && CombustivelComRepasse(m_codigoAnp),
            .diferimento = tributo.tem(Icms::Diferido),
            .motivoDeson = !tributo.motivosDeson.isEmpty(),
            .valorDeson = !tributo.motivosDeson.isEmpty() && !tributo.desoneraPelaReducao(),
            .baseFcp = tributo.tem(Icms::ComFcp) && !tributo.tem(Icms::Integral),
            .aliqFcp = tributo.tem(Icms::ComFcp),
            .fcpSt = tributo.cobraSt(),
            .fcpStRet = retido};
}

void DigitacaoDeItem::saiuDoCst()
{
    // Only passing through the field must not wipe what was typed under the same code.
    if (!item.cst.isEmpty() && item.cst != m_cstAplicado)
        aplicaCst();
}

void DigitacaoDeItem::aplicaCst()
{
    // This may throw, so it comes before any change: a refused code leaves the previous fields and
    // m_cstAplicado as they were.
    m_campos = camposDoCst();
    m_cstAplicado = item.cst;
    if (m_pedido.operacao && m_pedido.cfopReferenciado % 1000 != cfopDeCupom)
        item.cfop = cfopDaOperacao();
    // Follows the CFOP, since the proposals depend on whether the item is deCupom().
    propoeTributos();
    if (!m_campos.diferimento)
        item.percDiferimento = 0;
    item.motivoDeson.clear();
    item.valorIcmsDeson = item.icmsStDest = 0;
    // The FCP rate is cleared before calculaBase runs, so the FCP stays at zero under the new code
    // until its rate is entered.
    item.baseFcp = item.aliqFcp = item.valorFcp = 0;
    item.baseFcpSt = item.aliqFcpSt = item.valorFcpSt = 0;
    item.baseFcpStRet = item.aliqFcpStRet = item.valorFcpStRet = 0;
    calculaBase();
}

// With no reduction of the product's own and 33.33 in m_aliquotas, a code with Icms::Reduzido gets
// 33.33 and another gets 0. A reduction of the product's own applies under either.
Currency DigitacaoDeItem::reducaoDoCodigo() const
{
    const bool reduzido = item.tributo(m_pedido.partes.simples()).tem(Icms::Reduzido);
    return m_reducao > 0 || !reduzido ? m_reducao : m_aliquotas.reducao;
}

Currency DigitacaoDeItem::mvaDoCodigo() const
{
    const bool comSt = item.tributo(m_pedido.partes.simples()).tem(Icms::ComSt);
    return m_mva > 0 || !comSt ? m_mva : m_aliquotas.mva;
}

/// What the product has under the present code. A reduction or a margin that was typed stays.
void DigitacaoDeItem::propoeTributos()
{
    // If 40 was proposed and still stands, a new proposal of 50 replaces it; if 35 was typed, 35
    // stays and only the marker moves to 50. Writing m_lido too keeps a proposal from counting as
    // the operator's change.
    const auto propoe = [&](Currency ItemFaturado::*campo, Currency& anterior, Currency proposta) {
        if (item.*campo == std::exchange(anterior, proposta))
            item.*campo = m_lido.*campo = proposta;
    };
    const bool semTributo = item.deCupom() || !m_campos.tributado;
    // Unlike the reduction and the margin, the rate is replaced whenever a code is applied, even
    // if it was typed.
    item.aliqIcms = m_lido.aliqIcms = semTributo ? 0 : m_aliquotas.doCodigo(item.cst, m_pedido.partes);
    if (semTributo)
        item.reducBC = m_lido.reducBC = m_reducaoProposta = 0;
    else
        propoe(&ItemFaturado::reducBC, m_reducaoProposta, reducaoDoCodigo());
    if (item.deCupom() || !m_campos.mva())
        item.mvaSt = m_lido.mvaSt = m_mvaProposta = 0;
    else
        propoe(&ItemFaturado::mvaSt, m_mvaProposta, mvaDoCodigo());
}

int DigitacaoDeItem::cfopDaOperacao() const
{
    const bool simples = m_pedido.partes.simples();
    const bool fora = m_pedido.partes.interestadual();
    int cfop = 0;
    // The loop runs to the end, so the last entry that matches the code decides. Without a match,
    // or with a CFOP of 0 in it, the operation's general CFOP serves.
    for (const tNfe_OpTributos& tributo : m_pedido.operacao->tributos) {
        if (simples ? tributo.csosn.contains(item.cst) : tributo.cst.contains(item.situacao()))
            cfop = fora ? tributo.cfop2 : tributo.cfop1;
    }
    return cfop != 0 ? cfop : fora ? m_pedido.operacao->cfop2 : m_pedido.operacao->cfop1;
}

void DigitacaoDeItem::limpaBaseSemAliquota()
{
    if (item.aliqIcms == 0 && item.cst == "000")
        item.baseIcms = 0;
}

void DigitacaoDeItem::calculaBase()
{
    item.baseIcms = item.deCupom() ? 0 : item.baseReduzida();
    calculaIcms();
}

void DigitacaoDeItem::saiuDaBase()
{
    limpaBaseSemAliquota();
    if (item.tributo(m_pedido.partes.simples()).tem(Icms::Integral))
        item.baseFcp = item.baseIcms;
}

void DigitacaoDeItem::saiuDaAliquota()
{
    // Under this code the base is wiped for as long as there is no rate, and an item generated without one has none.
    const bool ganhouAliquota = m_lido.aliqIcms == 0 && item.aliqIcms > 0;
    // A base other than zero is kept, as it may have been typed. Under code 000, going from no
    // rate to 18 brings back the base that limpaBaseSemAliquota had wiped.
    if (item.baseIcms == 0 && (item.cst == "000" || ganhouAliquota))
        calculaBase();
    else
        calculaIcms();
}

// Fields the code does not use are cleared first, so that no leftover enters the amounts below.
// The base itself is not worked out here, which lets a typed one stand.
void DigitacaoDeItem::calculaIcms()
{
    if (!m_campos.tributado)
        item.reducBC = item.aliqIcms = 0;
    if (!m_campos.tributado || !m_campos.base())
        item.baseIcms = 0;
    if (!m_campos.mva())
        item.mvaSt = 0;
    if (!m_campos.substituicao)
        item.baseSt = item.valorSt = 0;
    // For substitution withheld earlier, the rate in the item is left as it is.
    if (!m_campos.retido)
        item.pSt = m_campos.substituicao ? AliquotaDaSt(item, m_aliquotas, m_pedido.partes) : 0;
    limpaBaseSemAliquota();

    // A base of 1000 at 18 gives 180, of which a deferral of 50 percent puts off 90.
    item.valorDiferimento =
        item.diferido() ? Percentual(Percentual(item.baseIcms, item.aliqIcms), item.percDiferimento) : 0;
    item.baseFcp = item.aliqFcp > 0 ? item.baseIcms : 0;
    item.valorFcp = Percentual(item.baseFcp, item.aliqFcp);
    if (item.desoneraPelaReducao())
        item.valorIcmsDeson = item.icmsDaReducao();
    // Comes last because CalculaSt deducts the operation's own ICMS, which needs the base and rate
    // settled above.
    calculaSubstituicao();
}

void DigitacaoDeItem::calculaSubstituicao()
{
    if (item.mvaSt > 0) {
        CalculaSt(item, m_aliquotas, m_pedido.partes);
        m_stPeloMva = true;
    } else if (std::exchange(m_stPeloMva, false)) {
        // Amounts typed without a margin stay, such as those withheld earlier.
        item.baseSt = item.valorSt = item.baseFcpSt = item.valorFcpSt = 0;
    }
}

void DigitacaoDeItem::saiuDoMotivoDeson()
{
    // Where the reduction itself gives the exempted amount, the field stays closed and calculaIcms
    // fills it in. That is why such a code needs both a rate and a reduction below.
    m_campos.valorDeson = m_campos.motivoDeson && !item.motivoDeson.isEmpty() && !item.desoneraPelaReducao();
    if (!m_campos.valorDeson)
        item.valorIcmsDeson = 0;
    if (!item.desoneraPelaReducao())
        return;
    if (item.aliqIcms == 0)
        throw Recusa(Recusa::Aliquota, "Alíquota de ICMS deve ser mairo que 0.");
    if (item.reducBC == 0)
        throw Recusa(Recusa::Reducao, "Redução de base de Cálculo deve ser mairo que 0.");
    calculaIcms();
}

void DigitacaoDeItem::saiuDaBaseFcp()
{
    // Must run before the base is set, because calculaIcms zeroes baseFcp while there is no FCP
    // rate.
    calculaIcms();
    // The rate comes next, and is refused without a base.
    item.baseFcp = item.baseIcms;
}

void DigitacaoDeItem::entrouNaAliqFcp()
{
    // A row being edited keeps the rate it was saved with.
    if (!m_pedido.item)
        item.aliqFcp = m_aliquotas.fcp;
}

void DigitacaoDeItem::saiuDaAliqFcp()
{
    // Codes with Icms::Integral offer no separate FCP base, so the ICMS base is taken. For the
    // others, a rate without a base is dropped.
    if (item.tributo(m_pedido.partes.simples()).tem(Icms::Integral))
        item.baseFcp = item.baseIcms;
    else if (item.baseFcp == 0)
        item.aliqFcp = 0;
    item.valorFcp = Percentual(item.baseFcp, item.aliqFcp);
}

void DigitacaoDeItem::saiuDaAliqFcpSt()
{
    if (item.baseFcpSt == 0)
        item.aliqFcpSt = 0;
    item.valorFcpSt = Percentual(item.baseFcpSt, item.aliqFcpSt);
}

void DigitacaoDeItem::mudouSituacaoDoIpi()
{
    if (ipiTributado()) {
        // m_ipi is a percentage, so it is proposed only in that mode, and only where no rate was
        // typed.
        if (item.aliqIpi == 0 && item.calcIpi == CalculoIpi::percentual)
            item.aliqIpi = m_lido.aliqIpi = m_ipi;
        return mudouCalculoDoIpi();
    }
    item.baseIpi = item.aliqIpi = 0;
    // Even an untaxed item goes through here, so that the substitution is worked out again without
    // the IPI.
    calculaIpi();
}

void DigitacaoDeItem::mudouCalculoDoIpi()
{
    // Per unit, 10 units at 0.25 give 2.50; by percentage, a subtotal of 200 at 5 gives 10.
    item.baseIpi = item.calcIpi == CalculoIpi::porUnidade ? item.quant : subtotal();
    calculaIpi();
}

void DigitacaoDeItem::calculaIpi()
{
    item.valorIpi = item.calcIpi == CalculoIpi::porUnidade ? RoundToCurr(2, item.baseIpi * item.aliqIpi)
                                                           : Percentual(item.baseIpi, item.aliqIpi);
    calculaSubstituicao();
}

QString DigitacaoDeItem::lePisCofins()
{
    const auto tabela = m_banco.linha("SELECT * FROM piscof WHERE codigo = $1", {item.codPisCof});
    // Without a row in the table each column reads as an empty cell, so DefinePisCofins still runs
    // and replaces what the former code had set.
    const auto campo = [&](const char* coluna) { return tabela ? (*tabela)[coluna] : Celula(); };
    item.codPisCof = campo("codigo").inteiro();
    const bool entrada = m_pedido.partes.entrada;
    DefinePisCofins(item,
                    {.cst = campo(entrada ? "entrada" : "saida").texto().trimmed(),
                     .aliqPis = campo("aliqpis").valor(),
                     .aliqCofins = campo("aliqcofins").valor()},
                    m_pedido.partes);
    return campo("descricao").texto();
}

void DigitacaoDeItem::verificaCodigos() const
{
    exigeQuatroDigitos(item.cfop);
    if (item.ncm.size() != 8)
        throw Recusa(Recusa::Ncm, "Código NCM informado no item é inválido.\nDeve possuir 8 dígitos.");
    if (item.cstIpi.isEmpty())
        throw Recusa(Recusa::CstIpi, R"(Verificar o campo "CST IPI".)");
    if (!item.deCupom())
        return;
    const PartesDaNota& partes = m_pedido.partes;
    // The "Outros" codes are not demanded for a recipient marked naoContribuinte, nor when
    // simples() and paraNaoContribuinte() both hold. The zero amounts further down are required
    // either way.
    const bool comoOutros = !partes.pessoa.naoContribuinte && !(partes.simples() && partes.paraNaoContribuinte());
    if (comoOutros && !entre(item.cst, {"900", "090", "190", "290"}))
        throw Recusa(Recusa::Primeiro, R"(CFOP com final "929" deve ter o CST/CSOSN como "Outros".)");
    for (const Currency valor : {item.reducBC, item.baseIcms, item.aliqIcms, item.mvaSt, item.baseSt, item.valorSt}) {
        if (valor != 0)
            throw Recusa(Recusa::Primeiro,
                         R"(Não é possível haver tributação de ICMS quando CFOP informado termina com "929".)");
    }
}

void DigitacaoDeItem::recalcula()
{
    saiuDoMotivoDeson();
    // Repeated because saiuDoMotivoDeson returns early for codes that are not exempted by the
    // reduction.
    calculaIcms();
    if (!ipiTributado())
        item.baseIpi = item.aliqIpi = 0;
    // Uses the IPI base as it stands, so a typed one survives, and redoes the substitution with
    // the fresh IPI value.
    calculaIpi();
    // Follows the substitution, which may have cleared baseFcpSt; the rate then has to go as well.
    saiuDaAliqFcpSt();
    saiuDaAliqFcpStRet();
}

void DigitacaoDeItem::gravaNoProduto() const
{
    using I = ItemFaturado;
    // True if at least one of the given members differs from the baseline.
    const auto mudou = [&](auto... campos) { return ((item.*campos != m_lido.*campos) || ...); };
    Atribuicoes codigos, tributos;
    if (mudou(&I::ncm))
        codigos.push_back({"codncm", item.ncm});
    if (temCest() && !item.cest.isEmpty() && mudou(&I::cest))
        codigos.push_back({"codcest", item.cest});
    if (mudou(&I::cstIpi, &I::calcIpi, &I::aliqIpi)) {
        tributos = {{"cstipi", item.cstIpi}, {"calcipi", item.calcIpi}};
        // An untaxed situation has no rate to keep.
        if (ipiTributado())
            tributos.push_back({"aliqipi", item.calcIpi == CalculoIpi::percentual ? item.aliqIpi : 0});
    }
    for (const auto& [coluna, campo] :
         {std::pair("icmreduc", &I::reducBC), {"icmaliq", &I::aliqIcms}, {"mvast", &I::mvaSt}}) {
        if (mudou(campo))
            tributos.push_back({coluna, item.*campo});
    }
    // Only the last three digits are kept, so 5102 and 1102 both store 102; the column tells
    // operations within the state from those between states.
    if (mudou(&I::cfop))
        tributos.push_back({m_pedido.partes.interestadual() ? "cfop" : "cfop_uf", item.cfop % 1000});

    Transacao transacao(m_banco);
    // Locks the product's row until the transaction ends, so that concurrent saves of one product
    // take turns. If the product no longer exists, nothing is written.
    if (!m_banco.linha("SELECT FROM estoque WHERE codigo = $1 FOR NO KEY UPDATE", {item.codigo}))
        return;
    if (!codigos.empty())
        m_banco.atualiza("estoque", codigos, {"codigo = $1", {item.codigo}});
    if (!tributos.empty())
        est_GravaEstOut(m_banco, item.codigo, tributos);
    transacao.confirma();
}
