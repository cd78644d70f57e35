/*
 * Proposes and checks the values of a purchase line: its factor, price, discount, taxes, CFOP,
 * sizes and lots. The largest part is FatoresPropostos, which reads the products and their last
 * purchases in one query and lets fatorProvavel weigh the possible factors against the cost that
 * LeCustoEsperado expects. Functions that check stop with AbortaComMsg, while ComDesconto and
 * ComSubtotal work on a copy of the line and return it. GravaTributosDeVenda stands apart, as it
 * writes to the product registry.
 */
#include "purchasing/recebimento/Item.h"

#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/InscricaoEstadual.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "purchasing/recebimento/Conferencia.h"
#include "stock/GradeCor.h"
#include "stock/Lancamento.h"
#include "stock/Lotes.h"
#include "stock/Precos.h"

namespace {

// Judges by the last two digits, so "060" is looked up as "60". Full taxation needs a rate and a
// base no smaller than the line: a subtotal of 100.00 with a base of 90.00 is refused. Other codes
// need both values unless they are marked CompraSemIcms.
void confereCst(const ItemDeCompra& item)
{
    const CodTributario& tributo = fisco_Cst(item.cst.right(2));
    if (tributo.tem(Icms::Integral) && item.subtotal() > item.baseIcms) {
        AbortaComMsg("Quando as últimas 2 casas do CST do item é \"00\", a Base de Cálculo do ICMS não deve ser menor "
                     "à soma do valor do item ou maior que operação.");
    }
    if (tributo.tem(Icms::Integral) && item.aliqIcms == 0)
        AbortaComMsg("Quando as últimas 2 casas do CST do item é \"00\", a Alíquota do ICMS deve ser informada.");
    if (!tributo.tem(Icms::CompraSemIcms) && (item.baseIcms == 0 || item.aliqIcms == 0))
        AbortaComMsg("A Base de Cálculo e Alíquota de ICMS devem ser informados.");
}

// Only the codes that give the buyer a credit need base and rate; the others pass with both at
// zero.
void confereCsosn(const ItemDeCompra& item)
{
    if (fisco_SoCreditoDoComprador(item.cst, true) && (item.baseIcms == 0 || item.aliqIcms == 0)) {
        AbortaComMsg("O CSOSN 101 ou 201, quando informado, deve vir acompanhado pela Base de Cálculo e Alíquota do "
                     "ICMS para liberação do crédito.\nA base é o Subtotal, e a alíquota está nas Informações "
                     "Complementares da nota.");
    }
}

bool doMesmoEstado(const QString& ufDoFornecedor)
{
    return ufDoFornecedor.trimmed() == DadosEmpresa().uf.trimmed().toUpper();
}

/// Whether an invoice's unit is the product's own, which has two letters and may be what the registry took of it.
bool naUnidadeDoProduto(const QString& unDaNota, const QString& unDoProduto)
{
    // "UNID" is cut to "UN" and so matches a product in "UN". The second trim serves units such as
    // "L X", whose first two characters end in a space. An empty unit matches nothing.
    const QString cortada = unDaNota.trimmed().left(2).trimmed();
    return !cortada.isEmpty() && cortada.compare(unDoProduto.trimmed(), Qt::CaseInsensitive) == 0;
}

/// What a unit of the product should cost on this line.
CustoEsperado custoNaLinha(const ItemDeCompra& item, const Linha& produto, Currency custoDaEmbalagem)
{
    const Currency custo = produto["custo"].valor(), venda = produto["venda"].valor();
    // A customer gives goods back at the shop's price.
    if (item.devolvido() && venda > 0)
        return {venda, venda};
    // A new product may have been registered at the price of this box.
    const bool registradoPorEla =
        custo == item.unitario || (custo >= 0.10_rs && (custo - custoDaEmbalagem).abs() < 0.01_rs);
    // With no sale price and no purchase that gave the cost, a cost equal to this box's price says
    // nothing about a unit: comparing 60.00 with 60.00 would make factor 1 look perfect. The empty
    // answer makes fatorProvavel go by the doubts alone.
    if (venda == 0 && registradoPorEla && !produto["custocomprado"].logico())
        return {};
    return LeCustoEsperado(produto);
}

/// By how many times one amount is more or less than another.
Fracao vezes(const Fracao& um, const Fracao& outro)
{
    // The same in either direction and at least 1: 2 against 8 and 8 against 2 both give 4.
    // Neither amount may be zero.
    return um > outro ? um / outro : outro / um;
}

/// The factor by which a unit would cost the nearest to what it should: by how many times it is off, times a doubt.
/// Where no cost can be compared, the least doubtful. The doubts are weighed on a table of ordinary lines, which tests
/// keep.
Currency fatorProvavel(const ItemDeCompra& item, const Linha& produto, Currency custoDaEmbalagem)
{
    struct Hipotese {
        Currency fator, duvida;
    };
    const QString un = produto["un"].texto(), medida = MedidaDaUnidade(un);
    // Also true when neither unit is a known measure, as with "UN" and "PC", which both give an
    // empty text. That is why the first case below also asks for a measure, and the second lets
    // such pairs through.
    const bool mesmaMedida = medida == MedidaDaUnidade(item.unTributada);
    const auto [menor, maior] = custoNaLinha(item, produto, custoDaEmbalagem);
    // Without a paid price for the package or an expected cost, only the doubts decide.
    const bool comparavel = custoDaEmbalagem > 0 && menor > 0;
    const Currency comprado = produto["comprado"].valor();
    QList<Hipotese> hipoteses;
    // The taxed quantity in the product's own measure is the strongest hint: a box taxed as 20 KG,
    // of a product sold by KG, proposes 20 with a doubt of only 0.5.
    if (mesmaMedida && !medida.isEmpty()) {
        // "LT" is a can as often.
        hipoteses << Hipotese{item.fatorTributado, medida == "L" ? 1.4_rs : 0.5_rs};
    } else if ((comparavel || UnidadeDeCaixa(item.un)) && item.fatorTributado != 1
               && (mesmaMedida || naUnidadeDoProduto(item.unTributada, un))) {
        // A pack that is taxed by its pieces may be sold whole, the more so where it is bought by ones.
        hipoteses << Hipotese{item.fatorTributado, comprado == 1 ? 1.2_rs : 0.85_rs};
    }
    // The last purchase came from this supplier in the same unit, or in none. A customer's return
    // doesn't follow the supplier's boxes, so there this hypothesis becomes 1.
    const bool habitual = produto["habitual"].logico() && !item.devolvido();
    if (habitual || item.devolvido() || naUnidadeDoProduto(item.un, un))
        hipoteses << Hipotese{habitual ? comprado : 1, 1};
    // Weaker guesses: the factor of the last purchase, whoever sold it, and the one in the
    // registry.
    for (const Currency fator : {comprado, produto["doproduto"].valor()})
        hipoteses << Hipotese{fator, 1.4_rs};
    // Loose pieces are ordinary, a box of one isn't.
    hipoteses << Hipotese{1, UnidadeDeCaixa(item.un) ? 1.7_rs : 1.4_rs};
    // The smaller, the better. For a box at 60.00 and an expected cost from 4.50 to 6.00, factor
    // 12 gives 5.00, which is inside the range and scores 1 times its doubt. Factor 1 gives 60.00,
    // ten times the upper limit, and with a doubt of 1.7 scores 17.
    const auto distancia = [&](const Hipotese& hipotese) -> Currency {
        if (!comparavel)
            return hipotese.duvida;
        const Fracao custo = custoDaEmbalagem / hipotese.fator;
        return vezes(custo, std::clamp(custo, Fracao(menor), Fracao(maior))) * hipotese.duvida;
    };
    // On a tie the hypothesis added first wins, so the order above matters. The list can't be
    // empty, since factor 1 is added without a condition.
    return std::ranges::min(hipoteses, {}, distancia).fator;
}

} // namespace

void ConfereFornecedorParaItens(const tMdlPessoa& fornecedor)
{
    // The state is needed first: the state registration is validated by it, and so is the CFOP of
    // each line.
    if (fornecedor.uf.trimmed().isEmpty()) {
        AbortaComMsg("Estado informado no cadastro do fornecedor é desconhecido.\nVerifique o cadastro e tente "
                     "novamente.\nInforme o Município em "
                     + fichaDoFornecedor + '.');
    }
    // A company must have a state registration or say that it is exempt, while a person may go
    // without. Only a filled one is validated here; a company's missing one is passed on to
    // ConfereEmitente by name.
    const bool empresa = EhCnpj(fornecedor.cpfCgc), inscrito = !fornecedor.inscEstRg.trimmed().isEmpty();
    if (empresa && inscrito && !fisco_ValidaInscEstadual(fornecedor.inscEstRg, fornecedor.uf))
        AbortaComMsg("Inscrição Estadual informada é inválida.\nFornecedor: " + fornecedor.nome.trimmed()
                     + "\nCorrija em " + fichaDoFornecedor + '.');
    ConfereEmitente(fornecedor, empresa && !inscrito ? "Inscrição Estadual (se não tiver, ISENTO)" : "");
}

// Starts a new line from those already typed: the CFOP comes from the last line, and the CST, rate
// and place from the current one. If there are lines, atual must be a valid index, as at() throws
// otherwise.
ItemDeCompra ItemProposto(const Recebimento& compra, int atual)
{
    ItemDeCompra item;
    if (!compra.itens.empty()) {
        item.cfop = compra.itens.back().cfop;
        item.cst = compra.itens.at(atual).cst;
        item.aliqIcms = compra.itens.at(atual).aliqIcms;
        item.local = compra.itens.at(atual).local;
    }
    if (item.cst.isEmpty() && compra.crt != crtSimples)
        item.cst = "060";
    // A slip from the market has no tax codes, and nothing books them.
    if (compra.modelo == modeloOutros) {
        if (item.cfop.isEmpty())
            item.cfop = doMesmoEstado(compra.fornecedor.uf) ? "5102" : "6102";
        // Reached with an empty CST only when the supplier is crtSimples; for the others "060" was
        // filled in above.
        if (item.cst.isEmpty())
            item.cst = "102";
    }
    return item;
}

std::optional<b_CheckCadEstoque> PesquisaProdutoDeCompra(Banco& banco, const QString& texto)
{
    return est_PesquisaProduto(banco, {.texto = texto, .condicaoAuxiliar = "e.situacaocompra <> 'I'"});
}

// Brings the spellings of a measure to one name and answers an empty text for anything else, such
// as "UN" or "CX". Callers must treat empty as unknown, not as a measure that two units share.
QString MedidaDaUnidade(const QString& un)
{
    static const QMap<QString, QString> medidas{
        {"KG", "KG"},   {"QUILO", "KG"}, {"KILO", "KG"}, {"G", "G"},        {"GR", "G"},
        {"GRAMA", "G"}, {"T", "T"},      {"TON", "T"},   {"TONELADA", "T"}, {"L", "L"},
        {"LT", "L"},    {"LITRO", "L"},  {"ML", "ML"},   {"M", "M"},        {"MT", "M"},
        {"METRO", "M"}, {"M2", "M2"},    {"MT2", "M2"},  {"MTS2", "M2"},    {"METRO2", "M2"},
        {"M3", "M3"},   {"MT3", "M3"},   {"MTS3", "M3"}, {"METRO3", "M3"},  {"CM", "CM"}};
    // "Litros" becomes "LITRO" and then "L", and "mts ²" becomes "MTS2" and then "M2". The size
    // test keeps a lone "S" from becoming empty.
    QString singular = un.toUpper().remove(u' ').replace(u'²', u'2').replace(u'³', u'3');
    if (singular.size() > 1 && singular.endsWith(u'S'))
        singular.chop(1);
    return medidas.value(singular);
}

bool UnidadeDeCaixa(const QString& un)
{
    static const QRegularExpression caixa("^(CX|CAIXA|FD|FARDO)", QRegularExpression::CaseInsensitiveOption);
    // Only the beginning counts, so "CX12" and "fardo" are boxes too.
    return caixa.match(un).hasMatch();
}

bool NaMedidaDoProduto(const QString& unDaNota, const QString& unDoProduto)
{
    // The second comparison is for a registry that cut the name: "QUILO" is a measure and "QU"
    // isn't, yet the first two letters agree.
    const QString medida = MedidaDaUnidade(unDaNota);
    return !medida.isEmpty() && (medida == MedidaDaUnidade(unDoProduto) || naUnidadeDoProduto(unDaNota, unDoProduto));
}

Sql SqlCustoEsperado()
{
    // Fits only into a query that calls the product table e. It yields the three columns that
    // LeCustoEsperado reads by name, so the two must change together.
    return "custo, venda, EXISTS (SELECT FROM compra c JOIN icompra i ON i.codigo = c.codigo WHERE i.codprod = e.codigo "
           "AND c.posicao = 'F' AND deu_custo(c, i)) AS custocomprado";
}

// Answers the range in which a unit's cost should lie. It is a single value when there is no sale
// price, or when a finished purchase gave a cost above one cent.
CustoEsperado LeCustoEsperado(const Linha& produto)
{
    const Currency custo = produto["custo"].valor(), venda = produto["venda"].valor();
    // Goods given away at a cent leave that as the cost.
    if (venda == 0 || (custo > 0.01_rs && produto["custocomprado"].logico()))
        return {custo, custo};
    // Otherwise two thirds of the price is the guide, and the cost joins it only if it can be a
    // piece's: below the price and above a hundredth of it. At a price of 9.00, a cost of 5.00
    // gives 5.00 to 6.00, while 60.00 (a box) or 0.05 is ignored and leaves 6.00 for both ends.
    // The lower end never passes the upper one, which std::clamp in fatorProvavel requires.
    const Currency peloPreco = venda * 2 / 3, daPeca = custo < venda && venda < custo * 100 ? custo : 0;
    return {daPeca > 0 ? daPeca : peloPreco, std::max(daPeca, peloPreco)};
}

// Answers one factor for each line, in the order of itens. The lines are read and not changed.
QList<Currency> FatoresPropostos(Banco& banco, int fornecedor, const std::vector<ItemDeCompra>& itens)
{
    QList<int> produtos;
    QStringList unidades;
    // A gift tells nothing by its price, but came in the same boxes as what was paid. A typed line's price comes later.
    std::map<std::tuple<int, QString, Currency>, Currency> custos;
    // Lines with the same product, unit and taxed factor share one package price. A key not seen
    // before starts at zero, which fatorProvavel takes as nothing to compare.
    const auto custoDaEmbalagem = [&](const ItemDeCompra& item) -> Currency& {
        return custos[{item.codprod, item.un, item.fatorTributado}];
    };
    for (const ItemDeCompra& item : itens) {
        produtos << item.codprod;
        unidades << item.un;
        // Unit cost times factor gives the package back: 5.00 by 12 is 60.00. The dearest paid
        // line counts, and a gift in the same box is then judged by that price.
        if (!item.un.isEmpty() && item.unidades() > 0 && !item.brinde())
            custoDaEmbalagem(item) =
                std::max(custoDaEmbalagem(item), Currency(item.CustoUnitarioItem() * FatorDaEmbalagem(item.fator)));
    }
    // The registry logs its changes under the column's name in capitals, and a purchase in small letters.
    const Sql comprados(
        R"(
        e JOIN unnest($2::integer[], $3::text[]) WITH ORDINALITY p (codigo, un, linha) ON p.codigo = e.codigo
        LEFT JOIN LATERAL (
            SELECT nullif(i.fator, 0) AS fator, c.fornec = $1 AND i.un IN ('', p.un) AS habitual, c.dtstatus
            FROM icompra i JOIN compra c ON c.codigo = i.codigo
            WHERE i.codprod = p.codigo AND (c.fornec = $1 OR p.un <> '' AND i.un = p.un) AND c.posicao = 'F'
              AND i.emunidades = '0' AND coalesce(i.eanemb, '') = '' AND coalesce(i.cfop, 0) % 1000 <> ALL($4::integer[])
            ORDER BY c.fornec = $1 DESC, p.un <> '' AND i.un = p.un DESC, chegada_da_compra(c.emissao, c.dtentrada) DESC,
                     c.codigo DESC, i.seq DESC
            LIMIT 1) u ON NOT EXISTS (SELECT FROM logcad l WHERE l.tabela = 'ESTOQUE' AND l.pk = e.codigo
                                        AND l.campo = 'FATORC' AND l.dtstatus > coalesce(u.dtstatus, '-infinity'))
        CROSS JOIN LATERAL (SELECT fator_da_embalagem(e.fatorc) AS doproduto) cadastro)",
        {fornecedor, produtos, unidades, CfopsDeCompraDevolvida()});
    // With the setting on, the registry's factor stands for most supplier lines. Customer returns
    // and lines in the product's own measure are still weighed, as their quantity may be in units
    // already.
    const bool soDoCadastro = ConfigLigada("BloqueiaAlteFatProd");
    // A product that the query doesn't find keeps factor 1.
    QList<Currency> fatores(std::ssize(itens), 1);
    // The purchase joined to each line is this supplier's if there is one, then one in the same
    // unit, then the latest. It is left out if the registry's factor was changed after it, and
    // coalesce then falls back to doproduto.
    for (const Linha& linha :
         banco.AbreSQL("SELECT p.linha, e.un, doproduto, coalesce(u.fator, doproduto) AS comprado, habitual, "
                       + SqlCustoEsperado() + " FROM" + SqlTabelaEstoqueFilial() + comprados)) {
        // WITH ORDINALITY counts from 1, and the vector from 0.
        const int indice = linha["linha"].inteiro() - 1;
        const ItemDeCompra& item = itens[indice];
        fatores[indice] = soDoCadastro && !item.devolvido() && !NaMedidaDoProduto(item.un, linha["un"].texto())
            ? linha["doproduto"].valor()
            : fatorProvavel(item, linha, custoDaEmbalagem(item));
    }
    return fatores;
}

ItemDeCompra ComDesconto(ItemDeCompra item, Currency valor)
{
    if (valor > item.valorProdutos())
        AbortaComMsg("Desconto informado é inválido.");
    // Dividing by the larger of the two keeps the percentage within 100. A discount of 10.00 on
    // 80.00 gives 12.5.
    item.desconto = valor == 0 ? Currency() : Currency(valor * 100 / std::max(valor, item.bruto()));
    // Cleared first, so that the comparison below tests what the new percentage gives and not the
    // invoice's earlier amount. The amount is set again only if the percentage can't reproduce it,
    // as may happen with 33.3333 for 10.00 off 30.00.
    item.daNota.vDesc.reset();
    const Currency emCentavos = RoundToCurr(2, valor);
    // The subtotal is cut, and may fall a cent short.
    if (item.valorDesconto() != emCentavos || (emCentavos > 0 && item.subtotal() != item.valorProdutos() - emCentavos))
        item.daNota.vDesc = emCentavos;
    return item;
}

void ConfereDesconto(const ItemDeCompra& item)
{
    // A discount of the whole line is accepted, as it leaves exactly zero.
    if (item.subtotal() < 0)
        AbortaComMsg("Desconto informado é inválido.");
}

// Finds the unit price that gives the typed subtotal, keeping quantity and percentage of discount.
// With no quantity, or with 100% off, no price can be derived and the line comes back unchanged.
ItemDeCompra ComSubtotal(ItemDeCompra item, Currency subtotal)
{
    const Fracao parteAPagar = 1 - item.desconto / 100;
    if (item.quant <= 0 || parteAPagar <= 0)
        return item;
    item.daNota.vProd.reset();
    item.daNota.vDesc.reset();
    // For 10.00 over 3 units the price is 3.3333, whose total of 9.9999 is cut to 9.99. The second
    // try, 3.3334, gives 10.0002 and so 10.00.
    const Currency arredondado = subtotal / (item.quant * parteAPagar);
    // The subtotal is cut, so a price that was rounded down falls a cent short.
    for (const Currency preco : {arredondado, arredondado + 0.0001_rs}) {
        item.unitario = preco;
        if (item.subtotal() == subtotal)
            return item;
    }
    // Large quantities may have no fitting price: 10.01 over 1000 units falls between 0.0100,
    // which gives 10.00, and 0.0101, which gives 10.10. The amounts are then fixed on the line,
    // the discount being the difference, so that they meet the subtotal exactly.
    item.unitario = arredondado;
    item.daNota.vProd = RoundToCurr(2, subtotal / parteAPagar);
    item.daNota.vDesc = *item.daNota.vProd - subtotal;
    return item;
}

// A base already typed is kept. Only a zero base with full taxation gets the full one; "060" with
// zero stays at zero.
Currency BaseIcmsProposta(const ItemDeCompra& item)
{
    const bool tributado = QStringList{"000", "100", "200"}.contains(item.cst);
    return item.baseIcms == 0 && tributado ? item.baseCheia() : item.baseIcms;
}

Currency FatorDigitado(const QString& texto)
{
    // Zero passes this check, and FatorDaEmbalagem settles what it becomes.
    const auto fator = TentaStrToCurr(ComVirgula(texto, 4));
    if (!fator || *fator < 0)
        AbortaComMsg("Fator não informado ou inválido.");
    return FatorDaEmbalagem(*fator);
}

void ConfereCfopDoFornecedor(const QString& cfop, const QString& ufDoFornecedor)
{
    const bool mesmoEstado = doMesmoEstado(ufDoFornecedor);
    // The accountant names the entry's: of own use or a fixed asset, the latter also under substitution.
    static const QStringList deEntrada{"1551", "1556", "1406", "1407", "2551", "2556", "2406", "2407"};
    // Tested before the state, so that an entry CFOP gets the message that explains it: 1556
    // suggests 5102, and 2556 suggests 6102.
    if (deEntrada.contains(cfop)) {
        AbortaComMsg("O CFOP " + cfop + " é o de entrada. Informe aqui o da nota, como "
                     + (cfop.startsWith(u'1') ? "5102" : "6102")
                     + ".\nO de entrada vem do \"Tipo do Item\" no Cadastro de Produtos: 07 é uso e consumo, 08 é "
                       "imobilizado.");
    }
    // A first digit of 5 is for a supplier in our state and 6 for one outside it. Other first
    // digits aren't compared with the state.
    if (cfop.startsWith(u'5') && !mesmoEstado) {
        AbortaComMsg("CFOP disponível para fornecedores do mesmo estado do estabelecimento ("
                     + DadosEmpresa().uf.trimmed().toUpper() + ").");
    }
    if (cfop.startsWith(u'6') && mesmoEstado)
        AbortaComMsg("CFOP disponível para fornecedores fora do estado do estabelecimento.");
}

bool ExigeLotes(const ItemDeCompra& item)
{
    // Lots are waived only if the setting is on and the CFOP is one of these four.
    return !ConfigLigada("ControleDepFechado") || !QStringList{"5905", "5906", "5923", "6923"}.contains(item.cfop);
}

// Asks for the split into sizes and lots and returns it; the line itself stays as it was, so the
// caller has to store the answer.
b_ItensLancSeq SolicitaLotesEGrades(Banco& banco, const ItemDeCompra& item, b_CheckCadEstoque produto)
{
    constexpr int seq = 1;
    ListasDeLancamento listas{.ListaItensLancSeq = {{seq, item.partes}}};
    // A product found by its size and colour starts with all units there, replacing the line's
    // earlier split.
    if (produto.grade > 0) {
        listas.ListaItensLancSeq[seq].gradesCor = {
            {produto.grade, produto.cor, produto.descGrade, produto.descCor, item.unidades()}};
    }
    // The list opens for a product without sizes too, since it can be given some there.
    if (!est_SolicitaGradeCorReferencia(banco, listas, produto, seq, item.unidades())
        && est_ProdutoTemGrades(banco, produto.codigo))
        AbortaComMsg("Operação não confirmada.");

    // Lots left from an earlier split are dropped when the product or the CFOP doesn't call for
    // them.
    if (!produto.lote || !ExigeLotes(item))
        listas.ListaItensLancSeq[seq].lotes.clear();
    else if (!est_SolicitaLote(banco, listas, produto, {.seq = seq, .quant = item.unidades(), .compra = true}))
        AbortaComMsg("Operação não confirmada.");
    return listas.ListaItensLancSeq[seq];
}

void ConfereImpostosDoItem(const ItemDeCompra& item, bool csosn)
{
    // A line given for free skips the ICMS rules, but not the IPI rule below.
    if (!item.gratuito())
        csosn ? confereCsosn(item) : confereCst(item);
    if (item.vIpi > 0 && item.aliqIpi <= 0)
        AbortaComMsg(" Informe o valor da aliquota do IPI.");
}

void GravaTributosDeVenda(Banco& banco, const TributosDeVenda& lidos, const TributosDeVenda& tributos)
{
    Atribuicoes valores;
    // Code and rate belong together, so a change in either writes the code again. A rate without a
    // value leaves the stored one alone.
    if (tributos.icmsSai != lidos.icmsSai || tributos.aliquota != lidos.aliquota) {
        valores.push_back({"icms_sai", tributos.icmsSai});
        if (tributos.aliquota)
            valores.push_back({"aliquota", *tributos.aliquota});
    }
    if (tributos.pisCof != lidos.pisCof)
        valores.push_back({"piscof", tributos.pisCof});
    // Without a change, no product is locked and no transaction is needed.
    if (valores.empty())
        return;
    EmTransacao(banco, [&] {
        // The lock comes before the update and holds until the transaction ends.
        est_TravaProdutos(banco, {tributos.produto});
        est_AtualizaCampos(banco, {tributos.produto}, valores);
    });
}

// Clears the sale taxes on every line of the current line's product, not just on that one, while
// destino applies to the current line alone. An empty destino removes the manual mark but leaves
// codre as it was.
void AplicaTributos(std::vector<ItemDeCompra>& itens, int atual, const QString& destino)
{
    for (ItemDeCompra& item : itens) {
        if (item.codprod == itens.at(atual).codprod) {
            item.cstVenda.clear();
            item.aliqVenda = 0;
        }
    }
    itens.at(atual).codreManual = !destino.isEmpty();
    if (!destino.isEmpty())
        itens.at(atual).codre = destino;
}
