/*
 * Brings a purchase into stock, with its costs, sale taxes and carcass yields, and asks or warns
 * about what looks doubtful. ConfirmaChegada settles on which day the goods came and whether stock
 * counts already had them; DaEntradaNaCompra takes that answer to an EntradaDaCompra, which works
 * out the costs before it posts movements and updates the products. FatoresDuvidosos compares the
 * receipt's costs with those on record and so belongs before the entry. AvisaDosPrecosARever reads
 * the marks that the entry leaves on the purchase's lines and so belongs after it.
 */
#include "purchasing/recebimento/Entrada.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "purchasing/recebimento/Item.h"
#include "stock/Abate.h"
#include "stock/Arquivamento.h"
#include "stock/Contagens.h"
#include "stock/Lancamento.h"
#include "stock/Locais.h"
#include "stock/NomesDeProdutos.h"
#include "stock/Precificacao.h"
#include "stock/Precos.h"

#include <set>
#include <span>

namespace {

const QString cfopDeTransferencia = "5152";
const QString cfopDeRemessaAoDeposito = "5905";

/// Shares the movement so that each part has one lot and one size, pairing the two lists in their order.
QList<LancamentoEstoque> reparte(LancamentoEstoque movimento, b_ItensLancSeq partes)
{
    // A missing list becomes one part with the whole quantity, so the loop below can pair it with
    // the other. Without that, a line with lots but no sizes would give no movement.
    if (partes.lotes.isEmpty())
        partes.lotes = {{.quant = movimento.quant}};
    if (partes.gradesCor.isEmpty())
        partes.gradesCor = {{.quant = movimento.quant}};

    QList<LancamentoEstoque> movimentos;
    auto lote = partes.lotes.begin();
    auto grade = partes.gradesCor.begin();
    // Lots of 6 and 4 with sizes of 5 and 5 give movements of 5, 1 and 4. Both lists must add up
    // to the same quantity, which falhaDasPartes checks before a receipt is finished, because the
    // loop stops when either runs out.
    while (lote != partes.lotes.end() && grade != partes.gradesCor.end()) {
        movimento.lote = lote->lote;
        movimento.grade = grade->grade;
        movimento.cor = grade->cor;
        movimento.quant = std::min(lote->quant, grade->quant);
        movimentos << movimento;
        // Uses up the quantities in the function's own copy of the parts; the item keeps its
        // lists. When lot and size run out together, both move on.
        if ((lote->quant -= movimento.quant) == 0)
            ++lote;
        if ((grade->quant -= movimento.quant) == 0)
            ++grade;
    }
    return movimentos;
}

using Itens = std::span<const ItemDeCompra>;

// Whether this receipt may change the products' costs at all. The entry, the carcass yields and
// the warning about factors share this rule, so a change here reaches all three.
bool daCusto(const Recebimento& compra)
{
    return !compra.naoAtualizaEstoque && !compra.naoAtualizaCusto && compra.pagto != PagtoCompra::bonificado;
}

DatasDaCompra datasDe(const Recebimento& compra)
{
    return {.emissao = compra.emissao, .entrada = compra.dtEntrada};
}

/// The products of the lines that say what theirs cost. A cent does only of what costs no more, such as a nail.
QList<int> custeados(Banco& banco, Itens itens)
{
    QList<int> produtos, aUmCentavo;
    for (const ItemDeCompra& item : itens) {
        // Transfers, returns and free lines say nothing of a cost. Gifts go to a separate list,
        // which has to pass the query below.
        if (item.cfop != cfopDeTransferencia && !item.devolvido() && !item.gratuito())
            (item.brinde() ? aUmCentavo : produtos) << item.codprod;
    }
    // Spares the query when there are no gifts. A product on several lines appears several times
    // in the result, so callers must not count on single entries.
    if (aUmCentavo.isEmpty())
        return produtos;
    // A gift priced at one cent would otherwise pull a real cost down to it, so its product is
    // taken when the cost on record is no higher than that.
    for (const Linha& produto : banco.AbreSQL("SELECT codigo FROM" + SqlTabelaEstoqueFilial()
                                              + Sql("e WHERE codigo = ANY($1) AND custo <= 0.01", {aUmCentavo})))
        produtos << produto[0].inteiro();
    return produtos;
}

// Holds one purchase while it is entered. The receipt is kept by reference and must outlive the
// object; quantities returned, earlier product values and the moment are copied. The first three
// arguments are enough to ask for contados, whereas executa needs the code of the saved purchase
// and the products as they were before.
class EntradaDaCompra {
public:
    EntradaDaCompra(Banco& banco, const Recebimento& compra, const QuantNaGrade& jaVoltou, int codigo = 0,
                    const ProdutosAntes& antes = {}, const QDateTime& momento = {})
        : m_banco(banco)
        , m_compra(compra)
        , m_jaVoltou(jaVoltou)
        , m_codigo(codigo)
        , m_antes(antes)
        , m_momento(momento)
    {
    }

    /// What has been counted, where it comes in, since that day began.
    UltimasContagens contados(QDate dia) const
    {
        // With this setting on, lancaAbates also brings in the parts cut from a carcass, so a
        // count of a part matters as much as one of the carcass.
        const bool abate = ConfigLigada("EstRendimentoBovino");
        QList<ProdutoNoLugar> produtos;
        // Goes through entradas, so goods that are back in stock in full are not looked up.
        for (const LancamentoEstoque& entrada : entradas(m_compra.itens)) {
            produtos << ProdutoNoLugar{entrada.codigo, entrada.tipo};
            for (const int parte : abate ? est_PartesDoAbate(m_banco, {entrada.codigo}) : QList<int>())
                produtos << ProdutoNoLugar{parte, entrada.tipo};
        }
        return est_ContadosDesde(m_banco, produtos, dia.startOfDay());
    }

    void executa(const ChegadaDasMercadorias& chegada)
    {
        // Has to come first, because gravaCustos and lancaAbates read m_custos. When the stock is
        // not updated the table stays empty; daCusto is false then too, so nothing takes a cost
        // from it.
        if (!m_compra.naoAtualizaEstoque)
            calculaCustos();
        // The day and the exclusion from counts are set before the first movement is posted, as
        // they concern the movements that follow.
        est_OcorreuEm(m_banco, chegada.dia.startOfDay());
        if (!chegada.contadas)
            est_ForaDasContagens(m_banco);
        lancaOuApontaFalha();
        if (!ConfigLigada("Compra_InativarAplicVnd"))
            gravaTributosDeVenda();
        if (ConfigLigada("EstRendimentoBovino"))
            lancaAbates();
    }

private:
    void calculaCustos()
    {
        // Reads the costs by the purchase's code, so the purchase must have been saved by now.
        m_custos = est_CustosDaCompra(m_banco, m_codigo);
        QList<int> produtos = m_compra.produtos();
        QStringList custos;
        // One cost for each product in the same order, because unnest pairs the two arrays by
        // position. All lines of a product receive the same cost.
        for (const int produto : std::as_const(produtos))
            custos << m_custos.value(produto).custo.texto();
        m_banco.enfileira("UPDATE icompra i SET custo = n.custo FROM unnest($2::integer[], $3::numeric[]) "
                          "n (codprod, custo) WHERE i.codigo = $1 AND i.codprod = n.codprod",
                          {m_codigo, produtos, custos});
    }

    /// All lines go at once. Only when the server refuses are they tried in turn, to name the one at fault.
    void lancaOuApontaFalha()
    {
        try {
            lanca(m_compra.itens);
        } catch (const ErroSQL& erro) {
            // A conflict with another session or a busy server is no line's fault. Trying the
            // lines in turn would blame one at random, so the error goes up as it is.
            if (erro.conflito() || erro.ocupado())
                throw;
            for (const ItemDeCompra& item : m_compra.itens) {
                try {
                    // Posts a span of one line. The first one refused is named to the user, and
                    // its own error goes up.
                    lanca({&item, 1});
                } catch (const ErroSQL&) {
                    Alo("Falha a atualizar o estoque ou custo de " + item.identificacao() + ".");
                    throw;
                }
            }
            // The lines may all pass singly and fail together. The trial serves to find the
            // culprit and not to complete the entry, so the first error goes up even then.
            throw;
        }
    }

    void lanca(Itens itens)
    {
        // Stock and costs are confirmed together. An exception from either leaves before confirma,
        // so one is not confirmed without the other.
        Transacao transacao(m_banco);
        est_LancaEstoqueEmLote(m_banco, entradas(itens));
        gravaCustos(itens);
        transacao.confirma();
    }

    bool entraNoEstoque(const ItemDeCompra& item) const
    {
        // With the closed deposit under control the CFOP decides and naoAtualizaEstoque is not
        // consulted. The codes listed stay out of stock, and other lines come in even on a receipt
        // that does not update it.
        if (m_depositoFechado)
            return !QStringList{"5906", "5923", "6923"}.contains(item.cfop);
        return !m_compra.naoAtualizaEstoque;
    }

    QString lugarDe(const ItemDeCompra& item) const
    {
        // With stock kept by location, the movement's type is the number of the line's location.
        // Otherwise it is the stock chosen for the whole receipt.
        return tConfig::EstQuantLoc() ? QString::number(NumeroDoLocal(item.local)) : m_compra.estoque;
    }

    QList<LancamentoEstoque> movimentosDe(const ItemDeCompra& item) const
    {
        LancamentoEstoque movimento{.codigo = item.codprod,
                                    .movto = MovtoEstoque::compra,
                                    .docto = m_compra.refcia(),
                                    .data = m_momento,
                                    .quant = item.unidades(),
                                    .unitario = item.CustoUnitarioItem(),
                                    .tipo = lugarDe(item),
                                    .info = QString::number(m_codigo)};
        // Other lines are split by lot and size. This one is posted whole, with the line's own
        // quantity instead of its units and under the lowest lot code, so parts entered on it are
        // not used.
        if (!m_depositoFechado || item.cfop != cfopDeRemessaAoDeposito)
            return reparte(movimento, item.partes);
        movimento.quant = item.quant;
        movimento.lote = m_banco.escalar("SELECT min(codigo) FROM estlote").inteiro();
        return {movimento};
    }

    /// Less what is in stock already.
    QList<LancamentoEstoque> entradas(Itens itens) const
    {
        QList<LancamentoEstoque> movimentos;
        for (const ItemDeCompra& item : itens) {
            if (entraNoEstoque(item))
                movimentos += movimentosDe(item);
        }
        // Works on a copy, because the quantities are used up below. The method runs again when
        // lines are tried in turn, and must start from the full amounts each time.
        QuantNaGrade jaVoltou = m_jaVoltou;
        for (LancamentoEstoque& movimento : movimentos) {
            // The key has product, size and colour but no lot, so what came back is taken from the
            // first movements that match, whatever their lot. A key that is missing is added with
            // zero and takes nothing off.
            Currency& voltou = jaVoltou[{movimento.codigo, movimento.grade, movimento.cor}];
            // If 8 are back in stock and movements of 6 and 4 follow, the first drops to 0 and the
            // second to 2. The minimum keeps a movement from going negative.
            const Currency fora = std::min(voltou, movimento.quant);
            voltou -= fora;
            movimento.quant -= fora;
        }
        // Movements taken up in full would post nothing, so they are dropped.
        movimentos.removeIf([](const LancamentoEstoque& movimento) { return movimento.quant == 0; });
        return movimentos;
    }

    void gravaCustos(Itens itens)
    {
        if (!daCusto(m_compra))
            return;
        const QList<int> produtos = custeados(m_banco, itens);
        // These products already have a cost from a more recent purchase, so this one must not
        // replace it. They are still marked below.
        const QList<int> comMaisNovo = est_ComCustoMaisNovo(m_banco, datasDe(m_compra), produtos);
        QList<NovoCusto> custos;
        QList<MudancaDeCadastro> log;
        // The set removes the repeats that several lines of one product cause, so each product
        // gets one new cost and at most one log entry.
        for (const int produto : std::set<int>(produtos.cbegin(), produtos.cend())) {
            if (comMaisNovo.contains(produto))
                continue;
            const NovoCusto novo{produto, m_custos.value(produto).custo};
            custos << novo;
            // Compares with the value read before the entry, not with the record, and logs nothing
            // when the cost stays the same.
            if (const Currency anterior = m_antes[produto].custo; anterior != novo.custo)
                log << MudancaDeCadastro{novo.codigo, "ESTOQUE", "custo", est_TextoDoCusto(anterior),
                                         est_TextoDoCusto(novo.custo)};
        }
        est_AtualizaCustos(m_banco, custos);
        est_GravaLogsCad(m_banco, log);
        // A product with a newer cost is in both lists, so '2' has to be tested before '1'. '1'
        // marks a cost given by this purchase, '2' one held back by a newer cost, and '0' a line
        // that gave none. AvisaDosPrecosARever looks for '1'.
        m_banco.enfileira(
            "UPDATE icompra SET deucusto = CASE WHEN codprod = ANY($3) THEN '2' WHEN codprod = ANY($2) THEN '1' "
            "ELSE '0' END WHERE codigo = $1",
            {m_codigo, produtos, comMaisNovo});
    }

    void gravaTributosDeVenda()
    {
        using Tributos = std::pair<QString, int>;
        // Gathers one request for each product before anything is written, since several lines may
        // ask for different taxes.
        QHash<int, Tributos> pedidos;
        for (const ItemDeCompra& item : m_compra.itens) {
            if (item.cstVenda.isEmpty())
                continue;
            Tributos& tributos = pedidos[item.codprod];
            // The last line with a sale tax code wins, but a rate of 0 counts as not given. Lines
            // with 18 and then 0 keep the second code with the rate of 18.
            tributos = {item.cstVenda, item.aliqVenda != 0 ? item.aliqVenda : tributos.second};
        }
        // Products that end up with the same pair share one update.
        std::map<Tributos, QList<int>> mudancas;
        for (const auto& [produto, pedido] : pedidos.asKeyValueRange()) {
            const Tributos atuais{m_antes[produto].icmsSai, m_antes[produto].aliquota};
            Tributos novos = pedido;
            // No line gave a rate, so the current one stays. Filling it in before the comparison
            // keeps an unchanged product out of the updates.
            if (novos.second == 0)
                novos.second = atuais.second;
            if (novos != atuais)
                mudancas[novos] << produto;
        }
        for (const auto& [tributos, produtos] : mudancas)
            est_AtualizaCampos(m_banco, produtos, {{"icms_sai", tributos.first}, {"aliquota", tributos.second}});
    }

    void lancaAbates()
    {
        // Has to follow the same rule as gravaCustos, so that a carcass and its parts agree on
        // whether this purchase gives a cost.
        const QList<int> comCusto = daCusto(m_compra) ? custeados(m_banco, m_compra.itens) : QList<int>();
        QList<CarcacaComprada> carcacas;
        for (const ItemDeCompra& item : m_compra.itens) {
            if (!entraNoEstoque(item))
                continue;
            const bool deuCusto = comCusto.contains(item.codprod);
            // One entry for each line that comes into stock, not for each product. If the product
            // takes its cost from this purchase, the carcass carries the cost worked out for the
            // whole purchase, otherwise that of its own line.
            carcacas << CarcacaComprada{.codigo = item.codprod,
                                        .tipo = lugarDe(item),
                                        .fornecedor = m_compra.fornecedor.codigo,
                                        .custo =
                                            deuCusto ? m_custos.value(item.codprod).custo : item.CustoUnitarioItem(),
                                        .daCusto = deuCusto,
                                        .processo = m_codigo,
                                        .datas = datasDe(m_compra),
                                        .quant = item.unidades()};
        }
        est_LancaRendimentosAbate(m_banco, carcacas, comCusto);
    }

    Banco& m_banco;
    const Recebimento& m_compra;
    const QuantNaGrade m_jaVoltou;
    const int m_codigo;
    const ProdutosAntes m_antes;
    const QDateTime m_momento;
    // Read once, so all lines of an entry are judged by the same setting.
    const bool m_depositoFechado = ConfigLigada("ControleDepFechado");
    // Filled by calculaCustos; empty until then.
    QHash<int, tCompra> m_custos;
};

} // namespace

ChegadaDasMercadorias ConfirmaChegada(Banco& banco, const Recebimento& compra, const QuantNaGrade& jaVoltou)
{
    const bool incerta = compra.chegadaIncerta();
    // When the arrival is uncertain the goods may have been there at any time since the issue, so
    // counts are sought from that day. Otherwise the entry date is enough.
    const QDate desde = incerta ? compra.emissao : compra.dtEntrada;
    const UltimasContagens contados = EntradaDaCompra(banco, compra, jaVoltou).contados(desde);
    // No count can have included the goods, so there is nothing to ask and nothing to keep out of
    // counts. The minimum taken next also needs at least one value.
    if (contados.isEmpty())
        return {compra.dtEntrada, true, jaVoltou};
    // The day of the earliest count limits how far back the goods are placed. With the issue on
    // the 3rd, a count on the 10th and the entry on the 15th, a yes gives the 10th. With the first
    // count on the 20th it gives the 15th, as the arrival is not moved past the entry.
    const QDate contada = std::ranges::min(contados.values()).date();
    const bool tinham = est_ContagensJaViram(banco, contados,
                                             {.nome = incerta ? "a emissão" : "a entrada",
                                              .dia = desde,
                                              .pergunta = "As mercadorias desta nota já estavam nessas contagens?",
                                              .seAlgumas = "Se só algumas estavam",
                                              .chegadaIncerta = incerta && contada <= compra.dtEntrada});
    // No earlier than needed: what a count had may have come long after the issue, in another month.
    return {tinham ? std::min(contada, compra.dtEntrada) : compra.dtEntrada, tinham, jaVoltou};
}

// Returns the warnings as one text, empty when nothing is doubtful. It changes nothing and leaves
// the decision to the caller.
QString FatoresDuvidosos(Banco& banco, const Recebimento& compra)
{
    // Hardly any price falls or rises so far at once, while a box has as many pieces.
    constexpr int saltoDuvidoso = 3;
    // A receipt that gives no cost leaves this list empty, and then no line is examined.
    const QList<int> produtos = daCusto(compra) ? custeados(banco, compra.itens) : QList<int>();
    struct Custos {
        Currency maior;
        std::optional<Currency> menor; ///< None of gifts alone.
    };
    QHash<int, Custos> custos;
    for (const ItemDeCompra& item : compra.itens) {
        if (item.unidades() <= 0 || !produtos.contains(item.codprod))
            continue;
        auto& [maior, menor] = custos[item.codprod];
        const Currency custo = item.CustoUnitarioItem();
        // A gift counts towards the highest cost but not the lowest, where its price of a cent
        // would look like a steep fall.
        maior = std::max(maior, custo);
        if (!item.brinde())
            menor = std::min(menor.value_or(custo), custo);
    }
    // Of a week's files the older ones give no cost, but a wrong factor of theirs would do as much harm.
    const DatasDaCompra comoNova{.emissao = compra.dtEntrada, .entrada = compra.dtEntrada};
    for (const int produto : est_ComCustoMaisNovo(banco, comoNova, custos.keys()))
        custos.remove(produto);
    QHash<int, QString> altos, maisCaros, baixos;
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, " + SqlCustoEsperado() + " FROM" + SqlTabelaEstoqueFilial()
                       + Sql("e WHERE codigo = ANY($1)", {custos.keys()}))) {
        const int codigo = produto["codigo"].inteiro();
        const Currency atual = produto["custo"].valor(), venda = produto["venda"].valor();
        // With gifts alone there is no lowest cost, so the highest stands in for it.
        const Currency maior = custos[codigo].maior, menor = custos[codigo].menor.value_or(maior);
        const auto antes = [&](Currency custo) {
            return "custo " + est_TextoDoCusto(custo) + ", antes " + est_TextoDoCusto(atual) + ". Confira o Fator.";
        };
        const CustoEsperado esperado = LeCustoEsperado(produto);
        // The tests run from the plainest sign to the weakest, and a product lands in one group at
        // most. A box of 12 for 60.00 entered as one unit costs 60.00 against a price of 8.00 and
        // is caught here. Without a sale price, an expected cost of 5.00 makes 15.00 or more
        // doubtful as a rise, and 1.60 as a fall, since three times that is 4.80.
        if (venda > 0 && maior > venda)
            altos[codigo] = "custo " + est_TextoDoCusto(maior) + ", venda " + CurrToStr2(venda) + ". Confira o Fator.";
        else if (atual > 0 && maior >= esperado.maior * saltoDuvidoso)
            maisCaros[codigo] = antes(maior);
        else if (menor > 0 && menor < atual && menor * saltoDuvidoso <= esperado.menor)
            baixos[codigo] = antes(menor);
    }
    QStringList duvidas;
    if (!altos.isEmpty())
        duvidas << "Uma unidade custaria mais do que seu preço:" + est_NomesDeProdutos(banco, altos.keys(), altos);
    if (!maisCaros.isEmpty())
        duvidas << "Uma unidade custaria muito mais do que antes:"
                + est_NomesDeProdutos(banco, maisCaros.keys(), maisCaros);
    if (!baixos.isEmpty())
        duvidas << "Uma unidade custaria muito menos do que antes:" + est_NomesDeProdutos(banco, baixos.keys(), baixos);
    return duvidas.join("\n\n");
}

void AvisaDosPrecosARever(Banco& banco, int compra)
{
    QHash<int, QString> semPreco, mudados;
    // Grouping by product gives one row even if it is on several lines, and one line marked '1' is
    // enough. A product counts as changed when this purchase gave its cost and that differs from
    // the previous one.
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, tipo, custoant, custo, venda, i.deucusto AND custo <> custoant AS mudou FROM"
                       + SqlTabelaEstoqueFilial()
                       + Sql("e JOIN (SELECT codprod, bool_or(deucusto = '1') AS deucusto FROM icompra "
                             "WHERE codigo = $1 GROUP BY codprod) i ON i.codprod = e.codigo",
                             {compra}))) {
        const int codigo = produto["codigo"].inteiro();
        const QString custo = est_TextoDoCusto(produto["custo"].valor()), tipo = produto["tipo"].texto();
        const Currency venda = produto["venda"].valor();
        // A missing price matters for goods that are sold, so other types are passed over here. A
        // product without a price is listed once, under that heading, even if its cost changed
        // too.
        if (venda == 0 && (tipo == TipoDeItem::revenda || tipo == TipoDeItem::produtoAcabado))
            semPreco[codigo] = "custo " + custo;
        else if (produto["mudou"].logico())
            mudados[codigo] = "de " + est_TextoDoCusto(produto["custoant"].valor()) + " para " + custo + ", venda "
                + CurrToStr2(venda);
    }
    if (!semPreco.isEmpty()) {
        Alo("Estes produtos estão sem preço de venda:" + est_NomesDeProdutos(banco, semPreco.keys(), semPreco)
            + "\n\nDefina seus preços em " + Caminho::precificacaoAvulsa + '.');
    }
    if (!mudados.isEmpty()) {
        Alo("O custo destes produtos mudou:" + est_NomesDeProdutos(banco, mudados.keys(), mudados)
            + "\n\nReveja seus preços em " + Caminho::precificacaoAvulsa + '.');
    }
}

// Runs on a purchase that is already saved under this code. The product values must have been read
// before the entry, because changes of cost and sale taxes are found by comparing with them.
void DaEntradaNaCompra(Banco& banco, const Recebimento& compra, int codigo, const ProdutosAntes& produtos,
                       const QDateTime& momento, const ChegadaDasMercadorias& chegada)
{
    EntradaDaCompra(banco, compra, chegada.jaVoltou, codigo, produtos, momento).executa(chegada);
}
