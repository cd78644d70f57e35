/*
 * Turns a loaded document into book figures: the items' totals, their PIS and COFINS, one line for
 * each CFOP and ICMS rate, and the document's sums. Escrit_TotalizaRegistro goes through the items
 * twice, because relief stated only for the whole document is shared out by item totals that must
 * all exist first. The second pass taxes, books and sums each item, and the lines are then checked
 * against the declared total. Sums are added to what the record already holds, so a second run on
 * the same record would count them twice. The CFOP rules for revenue and credit also serve callers
 * outside.
 */
#include "fiscal_files/escrituracao/Totais.h"

#include "core/fiscal/Cfop.h"
#include "core/fiscal/Rateio.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"
#include "platform/Texto.h"

namespace {

/// An invoice for a sale that a fiscal coupon has already taken to the books.
bool jaRegistradoEmCupom(const tEscrit_Itens& item)
{
    return item.cfop == 5929 || item.cfop == 6929;
}

// The CFOP stays, so the item still gets its line in the book. Clearing the rate as well puts all
// such items of one CFOP on a single line. PIS and COFINS need nothing here, since
// Escrit_SemPisCofins includes operation 929 and calculaPisCofins then takes their rates to 0.
void zeraValores(tEscrit_Itens& item)
{
    item.vProduto = item.vTotal = item.unitario = item.desconto = 0;
    item.vBcIcms = item.aliqIcms = item.vIcms = item.vIcmsDif = item.vIcmsDeson = 0;
    item.mvaSt = item.vBcSt = item.vSt = item.vIpi = item.vFcp = 0;
}

/// Losses, samples, loans, repairs, crates and the like.
bool saidaSemReceita(int cfop)
{
    static const QList<int> outrasComReceita{922, 931, 932, 933};
    const int operacao = cfop % 1000;
    // Only the last three digits count: 5910 gives 910, above 900 and not in the list, so it
    // brings no revenue, while 5933 gives 933 and does, unless CfopSemPagamento says otherwise.
    return (operacao > 900 && !outrasComReceita.contains(operacao)) || CfopSemPagamento(cfop);
}

// Needs vTotal, and must come before acumula, which sums the results.
void calculaPisCofins(const tEscrit_Registro& registro, tEscrit_Itens& item)
{
    // Only entries that the store invoices itself have to pass the credit test; a third party's go
    // straight to the general rule.
    const bool entradaSemCredito = registro.entrada() && registro.emitente == "P"
        && !Escrit_EntradaPropriaDaCredito(item.cfop, registro.resp.cpfcgc);
    if (entradaSemCredito || Escrit_SemPisCofins(item.cfop, !registro.entrada(), registro.filial)) {
        const char *semContribuicao = "07", *semCredito = "70";
        item.cstPis = item.cstCofins = registro.entrada() ? semCredito : semContribuicao;
        item.aliqPis = item.aliqCofins = 0;
        item.naturezaPis = "999";
    }
    // Without a rate the base is 0 too, even if the invoice states one. Otherwise the stated base
    // takes the place of the item's total, and under CST 03 it is a quantity.
    item.vBcPis = item.aliqPis > 0 ? item.basePisDaNota.value_or(item.vTotal) : 0;
    item.vPis = ValorDaContribuicao(item.vBcPis, item.aliqPis, item.pisPorUnidade());
    item.vBcCofins = item.aliqCofins > 0 ? item.basePisDaNota.value_or(item.vTotal) : 0;
    item.vCofins = ValorDaContribuicao(item.vBcCofins, item.aliqCofins, item.pisPorUnidade());
}

// Finds the line of the item's CFOP and rate or appends it, so lines keep the order in which their
// first items came. The reference points into the list and a later append may invalidate it: use
// it before asking for another.
tEscrit_Totalizadores& linhaDe(QList<tEscrit_Totalizadores>& linhas, const tEscrit_Itens& item)
{
    for (tEscrit_Totalizadores& linha : linhas) {
        if (linha.codfisco == item.cfop && linha.aliq == item.aliqIcms)
            return linha;
    }
    linhas.append({.codfisco = item.cfop, .aliq = item.aliqIcms});
    return linhas.last();
}

void lanca(tEscrit_Totalizadores& linha, const tEscrit_Itens& item)
{
    // Relieved ICMS is in the prices and not in what the document charges.
    Currency resto = item.vTotal - item.vIpi - item.vIcmsDeson;
    if (item.codre == Codre::Isento) {
        // The exchange leaves 0 behind, so nothing of an exempt item reaches outros below.
        linha.isento += std::exchange(resto, 0);
    } else if (item.codre != Codre::Outros) {
        // An item still NaoDecidido is treated as taxed; with no ICMS base, its whole remainder
        // ends in outros.
        linha.baseCalc += item.vBcIcms;
        // The document adds up its items' amounts, each rounded on its own.
        linha.tributado += item.vIcms;
        resto -= item.vBcIcms;
    }
    linha.outros += resto;
    linha.ipi += item.vIpi;
}

/// An older or a typed document may give its relief only as a whole. It is of what bears no ICMS.
void reparteDesoneracao(tEscrit_Registro& registro)
{
    Currency dosItens;
    QList<Currency> totais, semIcms;
    for (const tEscrit_Itens& item : std::as_const(registro.itens)) {
        dosItens += item.vIcmsDeson;
        totais << item.vTotal;
        // The weight is the part of the item outside the ICMS base, never below 0. Of two items of
        // 100.00 without IPI, one with a base of 100.00 and the other with none, the weights are 0
        // and 100.00, so the second takes all the relief.
        semIcms << std::max(item.vTotal - item.vIpi - item.vBcIcms, Currency());
    }
    // Items that already add up to the document's relief keep their own amounts; on any
    // difference, all of them are replaced.
    if (dosItens == registro.vIcmsDeson)
        return;
    // If every weight is 0 there is nothing to share by, and the item totals are used instead.
    const bool tudoTributado = semIcms.count(Currency()) == semIcms.size();
    const QList<Currency> partes = RateiaPeloAcumulado(registro.vIcmsDeson, tudoTributado ? totais : semIcms);
    for (qsizetype i = 0; i < partes.size(); ++i)
        registro.itens[i].vIcmsDeson = partes[i];
}

void acumula(tEscrit_Registro& registro, const tEscrit_Itens& item)
{
    registro.vMercadoria += item.vProduto;
    registro.vBcIcms += item.vBcIcms;
    // A deferral larger than the item's ICMS leaves it negative; it counts as 0 here, so that it
    // does not reduce the ICMS of other items.
    registro.vIcms += std::max(item.vIcms, Currency());
    registro.vBcSt += item.vBcSt;
    registro.vSt += item.vSt + item.vFcp;
    registro.vIpi += item.vIpi;
    registro.vDesconto += item.desconto;
    registro.vOutros += item.outros;
    registro.vFrete += item.frete;
    registro.vSeguro += item.seguro;
    registro.vBcPis += item.vBcPis;
    registro.vPis += item.vPis;
    registro.vBcCofins += item.vBcCofins;
    registro.vCofins += item.vCofins;
}

void confere(const tEscrit_Registro& registro, QStringList* listaErros)
{
    Currency calculado;
    // The ICMS in tributado is left out because it is already within the base. The comparison that
    // follows is exact, without tolerance for a cent.
    for (const tEscrit_Totalizadores& linha : registro.totalizadores)
        calculado += linha.baseCalc + linha.isento + linha.outros + linha.ipi;
    if (registro.vContabil == calculado)
        return;

    const QString falha = QString("Falha ao totalizar o lançamento do Registro Contábil.\n\n   Chave Primaria: %1\n"
                                  "   Tipo (SA/EN) : %2\n   Nº Documento:  %3\n   Emissão:  %4\n   Valor:  %5\n   --\n"
                                  "   Calculado:  %6\n   Declarado:  %7")
                              .arg(QString::number(registro.codigo), registro.operacao,
                                   QString::number(registro.numero), FormataData(registro.dtEmissao.date()),
                                   CurrToStr2(registro.vContabil), CurrToStr(calculado), CurrToStr(registro.vContabil));
    if (!listaErros)
        throw Erro(falha);
    *listaErros << falha + "\n======================\n";
}

} // namespace

bool Escrit_SemPisCofins(int cfop, bool saida, const tMdlFilial& filial)
{
    // These hold for entries and exits alike, by the last three digits: 1556 and 5556 get the same
    // answer. The tests after the list apply to exits only.
    static const QList<int> semReceita{151, 152, 408, 409, 551, 552, 556, 557, 905, 906, 907, 910, 929, 949};
    return semReceita.contains(cfop % 1000)
        || (saida && (saidaSemReceita(cfop) || (CfopDevolveMercadoria(cfop) && filial.isSimplesExcesso())));
}

// Compares all four digits, so each CFOP that gives credit must be listed: 1102 gives "01", 1124
// gives "03" and 1910 gives nothing.
QString Escrit_NaturezaDoCredito(int cfop)
{
    static const std::pair<QString, QList<int>> naturezas[] = {
        {"01",
         {1102, 1113, 1117, 1118, 1121, 1251, 1403, 1652, 2102, 2113, 2117, 2118, 2121, 2251, 2403, 2652, 3102, 3251,
          3652}},
        {"02", {1101, 1111, 1116, 1120, 1122, 1126, 1128, 1401, 1407, 1556, 1651, 1653, 2101, 2111, 2116,
                2120, 2122, 2126, 2128, 2401, 2407, 2556, 2651, 2653, 3101, 3126, 3128, 3556, 3651, 3653}},
        {"03", {1124, 1125, 1933, 2124, 2125, 2933}},
        {"12", {1201, 1202, 1203, 1204, 1410, 1411, 1660, 1661, 1662, 2201, 2202, 2410, 2411, 2660, 2661, 2662}},
        {"13", {1922, 2922}},
    };
    for (const auto& [natureza, cfops] : naturezas) {
        if (cfops.contains(cfop))
            return natureza;
    }
    return {};
}

bool Escrit_EntradaPropriaDaCredito(int cfop, const QString& cpfCnpj)
{
    constexpr int digitosDoCpf = 11;
    // The document is told by its count of digits, after punctuation is dropped. Anything but 11
    // digits, an empty document included, passes on the CFOP alone.
    return !Escrit_NaturezaDoCredito(cfop).isEmpty()
        && (soNumero(cpfCnpj).size() != digitosDoCpf || CfopsDeDevolucao().contains(cfop));
}

Currency ValorDaContribuicao(Currency base, Currency aliquota, bool porUnidade)
{
    // By unit, 200 units at 0.05 give 10.00; otherwise a base of 200.00 at 1.65% gives 3.30.
    return porUnidade ? RoundToCurr(2, base * aliquota) : Percentual(base, aliquota);
}

void Escrit_TotalizaRegistro(tEscrit_Registro& registro, QStringList* listaErros)
{
    for (tEscrit_Itens& item : registro.itens) {
        item.vProduto = item.valorDosProdutos();
        item.vTotal = RoundToCurr(2,
                                  item.vProduto - item.desconto + item.seguro + item.frete + item.outros + item.vSt
                                      + item.vIpi + item.vFcp);
    }
    reparteDesoneracao(registro);
    for (tEscrit_Itens& item : registro.itens) {
        if (jaRegistradoEmCupom(item)) {
            // The coupon has already booked this amount, so it leaves the declared total too, by
            // just what lanca would have booked. It must be taken before zeraValores clears both
            // values, or confere would find a difference.
            registro.vContabil -= item.vTotal - item.vIcmsDeson;
            zeraValores(item);
        }
        calculaPisCofins(registro, item);
        lanca(linhaDe(registro.totalizadores, item), item);
        acumula(registro, item);
    }
    confere(registro, listaErros);
}
