/*
 * Works out what an invoice row still lacks, joins rows that differ only in their amounts, checks
 * the rows and sums them into totals. New rows enter through cadGrade, which completes a copy and
 * then adds it to a like row or appends it, so verificaInfoGrid and TotalizaItens can count on
 * whole CFOPs and finished bases. The two lists of member pointers decide which fields are summed
 * when rows are joined. An amount left out of them keeps apart two rows that differ in it.
 */
#include "nfe/nota/ItemFaturado.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/Totais.h"
#include "platform/Percentual.h"
#include "platform/Texto.h"
#include "sales/Razao.h"

namespace {

// The message in cadGrade repeats this number in its text, and must change with it.
constexpr int maximoDeItens = 900;

/// The sums of money of a row, which add up when two rows become one.
constexpr Currency ItemFaturado::*valoresDoItem[] = {
    &ItemFaturado::descto,         &ItemFaturado::seguro,     &ItemFaturado::frete,
    &ItemFaturado::outros,         &ItemFaturado::baseIcms,   &ItemFaturado::valorDiferimento,
    &ItemFaturado::valorIcmsDeson, &ItemFaturado::baseSt,     &ItemFaturado::valorSt,
    &ItemFaturado::icmsStDest,     &ItemFaturado::baseFcp,    &ItemFaturado::valorFcp,
    &ItemFaturado::baseFcpSt,      &ItemFaturado::valorFcpSt, &ItemFaturado::baseFcpStRet,
    &ItemFaturado::valorFcpStRet,  &ItemFaturado::valorIpi};
/// These add up too, and may be quantities.
constexpr Currency ItemFaturado::*medidasDoItem[] = {&ItemFaturado::quant, &ItemFaturado::baseIpi,
                                                     &ItemFaturado::basePis};

// Situation 03 charges by quantity: basePis then holds a quantity, and the rates are money for
// each unit instead of percentages.
bool pisPorUnidade(const ItemFaturado& item)
{
    return item.cstPis == "03";
}

// Under situation 03, 10 units at 0.15 give 1.50. Otherwise a base of 200.00 at 1.65 per cent
// gives 3.30.
Currency contribuicao(const ItemFaturado& item, Currency aliquota)
{
    return pisPorUnidade(item) ? RoundToCurr(2, item.basePis * aliquota) : Percentual(item.basePis, aliquota);
}

// Situations 01 and 02, and the credit ones from 50 to 66 outside the Simples, take the value of
// the operation plus charged substitution and IPI. Situation 03 takes the quantity, and the rest
// get 0. The codes have two digits, so comparing them as text orders them as numbers.
Currency baseDoPis(const ItemFaturado& item, bool simples)
{
    // What was withheld earlier is not charged here.
    const Currency st = item.stRetido(simples) ? 0 : item.valorSt;
    // A return that gives credit states what the sale did.
    const bool credita = !simples && item.cstPis >= "50" && item.cstPis <= "66";
    if (item.cstPis == "01" || item.cstPis == "02" || credita)
        return item.valorDaOperacao() + st + item.valorIpi;
    return pisPorUnidade(item) ? item.quant : 0;
}

// Accepts a bare operation or a whole CFOP. On an exit, 102 becomes 5102 in the state and 6102
// outside it; on an entry, 1102 or 2102. A whole CFOP stays as it came, except for the pair 404
// and 405, which follows the buyer's state: 5405 becomes 6404 for a buyer elsewhere. Zero or less
// gives 0, which recusaDoCfop later refuses.
int cfopCompleto(int cfop, const PartesDaNota& partes)
{
    if (cfop <= 0)
        return 0;
    const bool fora = partes.interestadual();
    // A sale of substituted goods is 5405 in the state and 6404 outside it.
    const int final = cfop % 1000 == 404 || cfop % 1000 == 405 ? (fora ? 404 : 405) : cfop % 1000;
    if (cfop >= 1000 && final == cfop % 1000)
        return cfop;
    // A whole CFOP tells its own direction, entries being below 5000; a bare one takes the
    // invoice's.
    const bool entrada = cfop >= 1000 ? cfop < 5000 : partes.entrada;
    return (entrada ? 1000 : 5000) + (fora ? 1000 : 0) + final;
}

/// Between a store and a consumer of another state, the fund is in the states' own sharing, and the issuer's has none.
/// What he returns had none either.
bool semFcp(const ItemFaturado& item, const PartesDaNota& partes)
{
    if (!partes.interestadual() || partes.pessoa.situacao.contribuinte())
        return false;
    // Both tests read the item's CFOP, so CompletaItem must have made it whole before.
    return partes.entrada ? CfopsDeDevolucao().contains(item.cfop)
                          : ItemComPartilha(item.cfop, item.cst, partes.simples());
}

/// In the Simples Nacional, a buyer who pays no ICMS gets neither a credit nor substitution.
void vendeSemCreditoNemSt(ItemFaturado& item)
{
    if (!item.tributo(true).tem(Icms::SoContribuinte) || !(CfopDeVenda(item.cfop) || item.deCupom()))
        return;
    // 102 grants no credit, so the rate, the base and the substitution go with the old code. Left
    // behind, they would still be summed into the totals.
    item.cst = "102";
    item.aliqIcms = item.reducBC = item.baseIcms = 0;
    item.mvaSt = item.pSt = item.baseSt = item.valorSt = 0;
    item.baseFcpSt = item.aliqFcpSt = item.valorFcpSt = 0;
    // The CFOP must leave the substitution group too: 5401 becomes 5101, and 5403 becomes 5102.
    if (const int operacao = item.cfop % 1000; CfopDeSubstituicao(operacao))
        item.cfop += (operacao == 401 || operacao == 402 ? 101 : 102) - operacao;
}

// Fields outside the two lists, such as price, codes and rates, stay those of the first row.
// podemSeJuntar relies on this.
ItemFaturado somado(ItemFaturado item, const ItemFaturado& outro)
{
    for (const auto valor : valoresDoItem)
        item.*valor += outro.*valor;
    for (const auto medida : medidasDoItem)
        item.*medida += outro.*medida;
    return item;
}

// Summed either way, the amounts are the same while the other fields come from different rows, so
// the sums are equal just when nothing else differs. As for the rounding, at 3.33 a kilo two rows
// of 0.200 are 0.67 each, 1.34 together, while 0.400 comes to 1.33: those stay apart.
bool podemSeJuntar(const ItemFaturado& a, const ItemFaturado& b)
{
    // Two weighings may round to a cent more or less than their sum does, and the total must not move.
    return a.codigo == b.codigo && somado(a, b) == somado(b, a) && somado(a, b).bruto() == a.bruto() + b.bruto();
}

// An empty answer means accepted. Once the invoice has a return, each of its rows must be one, and
// that is tested before the first digit and the direction.
QString recusaDoCfop(int cfop, bool devolucao, bool entrada)
{
    if (devolucao && !CfopsDeDevolucao().contains(cfop))
        return AvisoDeDevolucaoMista();
    if (!QList{1, 2, 5, 6}.contains(cfop / 1000))
        return "CFOP informado é inválido.";
    // True when both agree: an entry below 5000, or an exit from 5000 on.
    if (entrada == (cfop < 5000))
        return {};
    return entrada ? R"(Para operações de Entrada, o CFOP deve iniciar com "1" ou "2".)"
                   : R"(Para operações de Saída, o CFOP deve iniciar com "5" ou "6".)";
}

// The hundreds digit tells the group of the CFOP: for 5102, 5102 / 100 % 10 is 1.
bool cstContradizCfop(const ItemFaturado& item, bool simples)
{
    const CodTributario& tributo = item.tributo(simples);
    return CfopDeSubstituicao(item.cfop) ? tributo.tem(Icms::ForaDoCfop4)
                                         : item.cfop / 100 % 10 == 1 && tributo.tem(Icms::ForaDoCfop1);
}

QString recusaDoItem(const ItemFaturado& item, const PartesDaNota& partes, bool devolucao)
{
    if (const QString recusa = recusaDoCfop(item.cfop, devolucao, partes.entrada); !recusa.isEmpty())
        return recusa;
    // Three digits fit both kinds of code: an origin digit with a two-digit CST, or a CSOSN.
    if (soNumero(item.cst).size() != 3)
        return "CST informado é inválido.";
    if (item.subtotal() <= 0)
        return "Subtotal do item é inválido.";
    if (cstContradizCfop(item, partes.simples()))
        return QString("Operação com CFOP/CST informado é inválido.\n    CFOP: %1\n    CST: %2")
            .arg(item.cfop)
            .arg(item.cst);
    // IPI situations below 50 belong to entries and the others to exits: "03" passes on an entry,
    // "53" on an exit.
    if (partes.entrada != (item.cstIpi.toInt() < 50))
        return QString("CST declarado no IPI é inválido para a operação de ")
            + (partes.entrada ? "Entrada." : "Saída.");
    return {};
}

} // namespace

// naoContribuinte just repeats the registry's flag, while situacao is worked out from that flag,
// the tax number, the state registration and the state. The left join keeps a person whose city is
// not found.
PessoaDaNota CarregaPessoaDaNota(Banco& banco, int codigo)
{
    const auto linha =
        banco.linha("SELECT c.nome, c.endereco, c.bairro, m.uf, c.cpfcgc, c.inscestrg, c.naocontribuinte "
                    "FROM cliente c LEFT JOIN cidades m ON m.codigo = c.municipio WHERE c.codigo = $1",
                    {codigo});
    if (!linha)
        return {};
    const DadosDoComprador dados{.cpfCnpj = (*linha)["cpfcgc"].texto(),
                                 .inscEst = (*linha)["inscestrg"].texto(),
                                 .uf = (*linha)["uf"].texto().trimmed(),
                                 .naoContribuinte = (*linha)["naocontribuinte"].logico()};
    return {.codigo = codigo,
            .nome = (*linha)["nome"].texto(),
            .uf = dados.uf,
            .endereco = (*linha)["endereco"].texto(),
            .bairro = (*linha)["bairro"].texto(),
            .cpfCgc = dados.cpfCnpj,
            .naoContribuinte = dados.naoContribuinte,
            .situacao = fisco_SituacaoDoComprador(dados)};
}

bool PartesDaNota::interestadual() const
{
    // A person with no state on record counts as being elsewhere; VerificaPessoaDaNota refuses
    // that gap.
    return pessoa.uf.compare(filial.cidade.uf.trimmed(), Qt::CaseInsensitive) != 0;
}

// A discount larger than the rest gives 0 instead of a negative base. An operation of 100.00 with
// reducBC at 20 gives 80.00.
Currency ItemFaturado::baseReduzida() const
{
    const Currency valor = std::max(RoundToCurr(2, valorDaOperacao()), Currency());
    return valor - Percentual(valor, reducBC);
}

// Charges what is left after deferral: 1000.00 at 18 per cent is 180.00, and with 60.00 deferred
// 120.00 remains. With no ICMS to defer nothing is taken off, so a base of 0 does not turn
// negative.
Currency ItemFaturado::valorIcms() const
{
    const Currency daOperacao = Percentual(baseIcms, aliqIcms);
    return diferido() && daOperacao > 0 ? daOperacao - valorDiferimento : daOperacao;
}

Currency ItemFaturado::valorPis() const
{
    return contribuicao(*this, aliqPis);
}

Currency ItemFaturado::valorCofins() const
{
    return contribuicao(*this, aliqCofins);
}

// Overwrites the description, so whatever is appended to it must come afterwards.
void CopiaCadastro(ItemFaturado& item, const Linha& produto)
{
    item.descricao = produto["nome"].texto().trimmed();
    item.ncm = produto["codncm"].texto().trimmed();
    item.cest = produto["codcest"].texto().trimmed();
    item.lote = produto["lote"].logico();
}

void DefinePisCofins(ItemFaturado& item, const PisCofinsDoItem& daClasse, const PartesDaNota& partes)
{
    const PisCofinsDoItem doItem = fisco_PisCofinsDoItem(daClasse, partes.simples() && !partes.entrada);
    item.cstPis = item.cstCofins = doItem.cst;
    item.aliqPis = doItem.aliqPis;
    item.aliqCofins = doItem.aliqCofins;
}

// Works on a copy, in an order that matters. Amounts are rounded first, so that what is derived
// starts from cents; the CFOP is made whole before the tests that read it; the PIS base comes
// last, when situations and substitution are final.
ItemFaturado CompletaItem(ItemFaturado item, const PartesDaNota& partes)
{
    // medidasDoItem is left out, as two decimals would change a weighed quantity such as 0.125.
    for (const auto valor : valoresDoItem)
        item.*valor = RoundToCurr(2, item.*valor);
    item.cfop = cfopCompleto(item.cfop, partes);
    if (partes.simples() && partes.paraNaoContribuinte())
        vendeSemCreditoNemSt(item);
    // A deferred amount that was given stands. Otherwise 1000.00 at 18 per cent with 33.33 per
    // cent deferred gives 180.00, and then 59.99.
    if (item.diferido() && item.valorDiferimento == 0)
        item.valorDiferimento = Percentual(Percentual(item.baseIcms, item.aliqIcms), item.percDiferimento);
    // The rate is cleared too, or the next step would work the fund out again.
    if (semFcp(item, partes))
        item.aliqFcp = item.baseFcp = item.valorFcp = 0;
    if (item.aliqFcp > 0 && item.baseIcms > 0) {
        item.baseFcp = item.baseIcms;
        item.valorFcp = Percentual(item.baseIcms, item.aliqFcp);
    }
    // baseSt may also hold what was withheld earlier, so the margin is what shows that this row
    // has substitution of its own.
    if (item.mvaSt > 0 && item.aliqFcpSt > 0 && item.baseSt > 0) {
        item.baseFcpSt = item.baseSt;
        item.valorFcpSt = Percentual(item.baseSt, item.aliqFcpSt);
    }
    // Cleared only now, because the deferral and the FCP above are worked out from this base.
    if (item.tributo(partes.simples()).tem(Icms::SoSt))
        item.baseIcms = 0;
    // baseDoPis gives 0 for both 70 and 07, so with the rates cleared these rows carry neither
    // contribution.
    if (Escrit_SemPisCofins(item.cfop, !partes.entrada, partes.filial)
        || (partes.entrada && !Escrit_EntradaPropriaDaCredito(item.cfop, partes.pessoa.cpfCgc))) {
        item.cstPis = item.cstCofins = partes.entrada ? "70" : "07";
        item.aliqPis = item.aliqCofins = 0;
    }
    item.basePis = baseDoPis(item, partes.simples());
    return item;
}

// Rows are compared once completed, since completing may change the CFOP, the code and the
// amounts. Goods kept by lot are not joined. Others are, unless AtPedItemDuplicadoGrid is on, and
// that setting has no effect while PedeLocalDeBaixa() holds.
int cadGrade(ItensDaNota& itens, const ItemFaturado& item, const PartesDaNota& partes)
{
    const ItemFaturado novo = CompletaItem(item, partes);
    if (!novo.lote && (!ConfigLigada("AtPedItemDuplicadoGrid") || PedeLocalDeBaixa())) {
        const auto igual =
            std::ranges::find_if(itens, [&](const ItemFaturado& outro) { return podemSeJuntar(outro, novo); });
        // Comes before the limit, because joining adds no row: a full list still takes more of
        // what it has.
        if (igual != itens.end()) {
            *igual = somado(*igual, novo);
            return static_cast<int>(igual - itens.begin());
        }
    }
    if (std::ssize(itens) >= maximoDeItens)
        AbortaComMsg("Não pode ser lançado mais que 900 itens em Nota Fiscal.");
    itens.push_back(novo);
    return static_cast<int>(itens.size()) - 1;
}

// Goes over the rows twice: a single return changes what the others may be, and recusaDoItem has
// to know of it from the first row on.
std::optional<ItemRecusado> verificaInfoGrid(const ItensDaNota& itens, const PartesDaNota& partes, bool comFrete)
{
    const auto recusado = [&](int indice, const QString& motivo) {
        const ItemFaturado& item = itens[indice];
        return ItemRecusado{indice, QString::number(item.codigo) + u'.' + item.descricao + ": " + motivo};
    };
    bool devolucao = false;
    for (int indice = 0; indice < std::ssize(itens) && !devolucao; ++indice) {
        devolucao = CfopsDeDevolucao().contains(itens[indice].cfop);
        if (!devolucao && !comFrete && CfopDeCombustivel(itens[indice].cfop))
            return recusado(
                indice, "Existe(m) CFOP(s) de Combustivel na NF-e. \né obrigatório definir uma modalidade de Frete.");
    }
    for (int indice = 0; indice < std::ssize(itens); ++indice) {
        if (const QString motivo = recusaDoItem(itens[indice], partes, devolucao); !motivo.isEmpty())
            return recusado(indice, motivo);
    }
    return std::nullopt;
}

TotaisDaNota TotalizaItens(const ItensDaNota& itens, bool simples)
{
    TotaisDaNota totais;
    for (const ItemFaturado& item : itens) {
        totais.itens += item.bruto();
        totais.desconto += item.descto;
        totais.frete += item.frete;
        totais.seguro += item.seguro;
        totais.outros += item.outros;
        // What was withheld earlier stays out of the ICMS and substitution totals, as this invoice
        // does not charge it. A code that only gives the buyer a credit leaves out the ICMS but
        // keeps the substitution.
        if (!item.stRetido(simples)) {
            totais.baseSt += item.baseSt;
            totais.st += item.valorSt;
            if (!fisco_SoCreditoDoComprador(item.cst, simples)) {
                totais.baseIcms += item.baseIcms;
                totais.icms += item.valorIcms();
            }
        }
        totais.icmsDeson += item.valorIcmsDeson;
        totais.ipi += item.valorIpi;
        totais.pis += item.valorPis();
        totais.cofins += item.valorCofins();
        totais.fcp += item.valorFcp;
        totais.fcpSt += item.valorFcpSt;
        totais.fcpStRet += item.valorFcpStRet;
        // The row holds the weight of one unit: 10 boxes with a fator of 12 at 0.5 a unit weigh
        // 60.
        totais.pesoB += item.pesoTotal(item.pesoB);
        totais.pesoL += item.pesoTotal(item.pesoL);
    }
    return totais;
}
