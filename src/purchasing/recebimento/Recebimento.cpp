/*
 * Holds the arithmetic of a purchase and the rules for changing it. A line's amounts come from the
 * invoice when it gave them and are calculated otherwise, and `ItemRevisado` drops an invoice
 * figure once what it rests on changes. The lines' sums feed the declared totals, where `proposto`
 * remembers what was filled in, so that typed values survive. The remaining functions describe the
 * purchase's state, write its parts as JSON and put an import in the place of an archived
 * purchase.
 */
#include "purchasing/recebimento/Recebimento.h"

#include "core/Configuracao.h"
#include "core/fiscal/Cfop.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

/// The totals that can be filled in from the lines.
constexpr auto dosItens = {&TotaisDaCompra::itens, &TotaisDaCompra::ipi, &TotaisDaCompra::fcp};

// The tax is rounded before the deferred share is taken: a base of 1000,00 at 18% gives 180,00,
// and 50% of that defers 90,00.
void atualizaDiferimento(ItemDeCompra& item)
{
    const Currency icms = RoundToCurr(2, item.baseIcms * item.aliqIcms / 100);
    item.valorDiferimento = RoundToCurr(2, icms * item.percDiferimento / 100);
}

} // namespace

Currency ItemDeCompra::valorDesconto() const
{
    return daNota.vDesc.value_or(RoundToCurr(2, valorProdutos() * desconto / 100));
}

// Without the invoice's discount the result is cut, not rounded: 9,99 less 50% is 4,995 and gives
// 4,99.
Currency ItemDeCompra::subtotal() const
{
    if (daNota.vDesc)
        return valorProdutos() - *daNota.vDesc;
    return TruncToCurr(2, Currency(bruto() * (1 - desconto / 100)));
}

// The deferred amount comes off just for a line whose taxation defers: 180,00 with 90,00 deferred
// leaves 90,00.
Currency ItemDeCompra::valorIcms() const
{
    return daNota.vIcms.value_or(RoundToCurr(2, baseIcms * aliqIcms / 100 - (diferido() ? valorDiferimento : 0)));
}

Currency ItemDeCompra::valorSt() const
{
    return daNota.vSt.value_or(RoundToCurr(2, baseSt * aliqSt / 100));
}

Currency ItemDeCompra::custoTotal() const
{
    return subtotal() + valorSt() + vIpi + outros + seguro + frete + fcpSt;
}

// The remainder drops the CFOP's first digit, so 1202 and 2202 are both looked up as 202.
bool ItemDeCompra::devolvido() const
{
    return CfopsDeCompraDevolvida().contains(cfop.toInt() % 1000);
}

// The "+" marks a column of the book that was chosen by hand. An unknown code shows no name.
QString ItemDeCompra::tributacao() const
{
    static const QMap<QString, QString> nomes{
        {DestinoFiscal::tributado, "Tributado"}, {DestinoFiscal::isento, "Isento"}, {DestinoFiscal::outros, "Outros"}};
    return nomes.value(codre) + (codreManual ? "+" : "");
}

Currency TotaisDaCompra::totalDasPartes() const
{
    return itens + ipi + fcp + seguro + outros + valorSubst + frete - desconto - icmsDeson;
}

// `CarregaRecebimento` cuts this text by position, so the model must have two characters.
QString Recebimento::refcia() const
{
    return modelo + "-" + ComZeros(9, numero);
}

bool Recebimento::editavel() const
{
    return codigo == 0 || posicao == PosicaoCompra::arquivada || posicao == PosicaoCompra::travada;
}

// Today's date, or the one proposed with the invoice's file, may simply never have been confirmed.
bool Recebimento::chegadaIncerta() const
{
    return dtEntrada == Hoje() || (!xml.conteudo.isEmpty() && dtEntrada == entradaProposta);
}

// Each product once, in no particular order.
QList<int> Recebimento::produtos() const
{
    QSet<int> codigos;
    for (const ItemDeCompra& item : itens)
        codigos << item.codprod;
    return codigos.values();
}

TotaisDaCompra Recebimento::somas() const
{
    TotaisDaCompra soma;
    for (const ItemDeCompra& item : itens) {
        soma.baseIcms += item.baseIcms;
        soma.valorIcms += item.valorIcms();
        soma.baseSubst += item.baseSt;
        soma.valorSubst += item.valorSt();
        soma.itens += item.valorProdutos();
        soma.frete += item.frete;
        soma.seguro += item.seguro;
        soma.outros += item.outros;
        soma.ipi += item.vIpi;
        soma.desconto += item.valorDesconto();
        soma.fcp += item.fcpSt;
        soma.pis += item.vPis;
        soma.cofins += item.vCofins;
        soma.icmsDeson += item.icmsDeson;
    }
    // The total is not made of the lines alone: goods, IPI and FCP come from them, the other parts
    // from what was declared. Lines of 100,00 with a declared freight of 10,00 give 110,00, even
    // before the freight is shared.
    TotaisDaCompra documento = declarado;
    documento.itens = soma.itens;
    documento.ipi = soma.ipi;
    documento.fcp = soma.fcp;
    soma.total = documento.totalDasPartes();
    return soma;
}

void Recebimento::declaraSomas()
{
    // What was typed from the paper shows a line that wasn't.
    const auto propoe = [this](Currency TotaisDaCompra::*campo, Currency valor) {
        // Fills a total that is empty or still as last proposed. If 100,00 was proposed and the
        // lines now give 130,00, it becomes 130,00, but a typed 120,00 stays.
        if (declarado.*campo == 0 || declarado.*campo == proposto.*campo)
            declarado.*campo = proposto.*campo = valor;
    };
    const TotaisDaCompra soma = somas();
    for (const auto campo : dosItens)
        propoe(campo, soma.*campo);
    // Comes last, because it adds up the parts that the loop has just filled in.
    propoe(&TotaisDaCompra::total, declarado.totalDasPartes());
}

// Totals that were never filled in from the lines are not started here by a mere change of a line.
void Recebimento::acompanhaItens()
{
    if (std::ranges::any_of(dosItens, [this](const auto campo) { return proposto.*campo != 0; }))
        declaraSomas();
}

// Loading does not bring back `proposto`, so it is inferred: a declared total that equals the
// lines' sum is taken as filled in and goes on following them. A purchase with imported lines
// keeps the invoice's totals.
void Recebimento::retomaTotais()
{
    if (std::ranges::any_of(itens, &ItemDeCompra::importado))
        return;
    const TotaisDaCompra soma = somas();
    for (const auto campo : dosItens) {
        if (declarado.*campo == soma.*campo)
            proposto.*campo = soma.*campo;
    }
    if (declarado.total == declarado.totalDasPartes())
        proposto.total = declarado.total;
    if (declarado.itens == 0 || declarado.total == 0)
        declaraSomas();
}

Recebimento NovoRecebimento()
{
    return {.modelo = modeloNFe,
            .estoque = tConfig::EstEstoqueDeposito() ? Estoque::deposito : Estoque::loja,
            .naoAtualizaCusto = tConfig::CompraOpAtuCusto()};
}

// `partesDosItens` reads this back, so the key names must match its column list. No parts give
// "[]".
QString TextoDasPartes(const b_ItensLancSeq& partes)
{
    QStringList textos;
    for (const b_LoteItem& lote : partes.lotes)
        textos << QString(R"({"lote": %1, "quant": %2})").arg(lote.lote).arg(lote.quant.texto());
    for (const b_GradesCorItem& parte : partes.gradesCor) {
        textos << QString(R"({"grade": %1, "cor": %2, "quant": %3})")
                      .arg(parte.grade)
                      .arg(parte.cor)
                      .arg(parte.quant.texto());
    }
    return "[" + textos.join(", ") + "]";
}

// To be called with the line before and after an edit. Each invoice figure is dropped when one of
// its own factors changes: a new price clears the goods' value and the discount, but leaves the
// ST.
ItemDeCompra ItemRevisado(const ItemDeCompra& antes, ItemDeCompra depois)
{
    const auto mudou = [&](auto... campos) { return ((antes.*campos != depois.*campos) || ...); };
    if (mudou(&ItemDeCompra::quant, &ItemDeCompra::unitario))
        depois.daNota.vProd.reset();
    if (mudou(&ItemDeCompra::quant, &ItemDeCompra::unitario, &ItemDeCompra::desconto))
        depois.daNota.vDesc.reset();
    if (mudou(&ItemDeCompra::baseSt, &ItemDeCompra::aliqSt))
        depois.daNota.vSt.reset();

    const bool mudouDiferimento =
        antes.diferido() != depois.diferido() || (depois.diferido() && mudou(&ItemDeCompra::percDiferimento));
    if (mudouDiferimento || mudou(&ItemDeCompra::baseIcms, &ItemDeCompra::aliqIcms)) {
        depois.daNota.vIcms.reset();
        atualizaDiferimento(depois);
    }
    // Must follow the recalculation above, which writes a deferred amount whatever the tax code.
    if (!depois.diferido())
        depois.percDiferimento = depois.valorDiferimento = 0;
    // A new factor means another package, so the barcode and the mark of stock units no longer
    // hold.
    if (mudou(&ItemDeCompra::fator)) {
        depois.emUnidades = false;
        depois.eanEmb.clear();
    }
    return depois;
}

// The base follows the line's full value if it was equal to it before, the line was not imported
// and the edit itself left the base alone. A reduced or typed base is thus kept.
ItemDeCompra ComBaseAtualizada(const ItemDeCompra& antes, ItemDeCompra depois)
{
    const bool seguia = antes.baseIcms > 0 && antes.baseIcms == antes.baseCheia() && !antes.importado();
    if (seguia && depois.baseIcms == antes.baseIcms) {
        depois.baseIcms = depois.baseCheia();
        atualizaDiferimento(depois);
    }
    return depois;
}

// Code, version and state stay those of the archived purchase, so saving replaces it. What the
// user decided there is carried over, while lines, supplier and declared totals are the import's.
Recebimento NoLugarDe(const Recebimento& arquivada, Recebimento importada)
{
    importada.codigo = arquivada.codigo;
    importada.versao = arquivada.versao;
    importada.posicao = arquivada.posicao;
    // Both dates go together, since `chegadaIncerta()` compares one with the other.
    if (arquivada.dtEntrada.isValid()) {
        importada.dtEntrada = arquivada.dtEntrada;
        importada.entradaProposta = arquivada.entradaProposta;
    }
    if (arquivada.pedido != 0)
        importada.pedido = arquivada.pedido;
    importada.supervisorFornec = arquivada.supervisorFornec;
    // Payment at sight is taken as no choice made, so the import's own stands.
    if (arquivada.pagto != PagtoCompra::vista)
        importada.pagto = arquivada.pagto;
    importada.estoque = arquivada.estoque;
    importada.obs = arquivada.obs;
    importada.icmsRet = arquivada.icmsRet;
    importada.freteC = arquivada.freteC;
    importada.outrosCustos = arquivada.outrosCustos;
    importada.rateioFrete = arquivada.rateioFrete;
    importada.naoAtualizaCusto = arquivada.naoAtualizaCusto;
    // Either of the two is enough to hold back the stock update.
    importada.naoAtualizaEstoque |= arquivada.naoAtualizaEstoque;
    return importada;
}
