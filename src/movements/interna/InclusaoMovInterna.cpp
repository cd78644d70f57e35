/*
 * Adds typed or imported lines to an internal movement and finds the lots for them.
 * `IncluiItemMovInterna` takes one product through sizes, package conversion, lot choice, merging,
 * repricing and the stock check. It works on a copy of the lines and puts it into the movement as
 * its last step, so a refusal on the way leaves the movement as it was. Imported lines skip the
 * lot choice there, and `CompletaLotes` asks for their lots later. The price functions propose
 * what a product costs here, and a line's `precoAntes` ties it to the prices by quantity.
 */
#include "movements/interna/InclusaoMovInterna.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/TipoDeItem.h"
#include "movements/interna/SaldosMovInterna.h"
#include "stock/GradeCor.h"
#include "stock/Lotes.h"
#include "stock/Precificacao.h"
#include "stock/Produtos.h"

namespace {

// What makes two lines the same: product, places, size, colour, lot and package code. Price and
// quantity stay out of the key, so the same goods typed at another price still meet the line that
// is already there.
bool mesmaLinha(const ItemMovInterna& a, const ItemMovInterna& b)
{
    const auto chave = [](const ItemMovInterna& i) {
        return std::tie(i.codigo, i.local, i.destino, i.grade, i.cor, i.lote, i.ean);
    };
    return chave(a) == chave(b);
}

/// The lines that the inclusion makes, still without their lot.
ItensMovInterna linhasDe(Banco& banco, const InclusaoMovInterna& inclusao, const QList<b_GradesCorItem>& grades)
{
    // The product as found may be a package with its own name and unit; this row brings the base
    // name and unit to compare with and to fall back on. `unemb` is the package's unit, or the
    // product's when the package has none.
    const b_CheckCadEstoque& produto = inclusao.produto;
    const Linha cadastro = banco.AbreSQL(
        "SELECT trim(e.nome) AS nome, trim(e.un) AS un, coalesce(nullif(trim(s.un), ''), trim(e.un)) AS unemb "
        "FROM estoque e LEFT JOIN estcod s ON s.codigo = e.codigo AND s.ean = $2 WHERE e.codigo = $1",
        {produto.codigo, produto.ean})[0];
    // A package may hold a single unit and still count as one, when its unit differs from the
    // product's. A line that is no package carries no `ean`, so its factor is 1.
    const bool embalado = produto.fatorEan != 1 || produto.un != cadastro["un"].texto();
    ItemMovInterna item{.codigo = produto.codigo,
                        .ean = embalado ? produto.ean : QString(),
                        .nome = produto.nome,
                        .un = embalado ? cadastro["unemb"].texto() : produto.un,
                        .quant = inclusao.quant,
                        .unitario = inclusao.unitario,
                        .fator = produto.fatorEan,
                        .grade = produto.grade,
                        .cor = produto.cor,
                        .nomeGrade = produto.grade > 0 ? produto.descGrade : QString(),
                        .nomeCor = produto.cor > 0 ? produto.descCor : QString(),
                        .local = inclusao.local,
                        .destino = inclusao.destino,
                        .importado = inclusao.importada};
    // Finished products and goods split by size are kept in base units. With a factor of 12, 2
    // boxes at 24.00 become 24 units at 2.00. The split needs this because its quantities come
    // from `est_SolicitaGradeCorComposto`, which was asked in units. Name and unit must change
    // along, since `emUnidades` leaves those of the package.
    if (embalado && (produto.tipo == TipoDeItem::produtoAcabado || !grades.isEmpty())) {
        item = item.emUnidades();
        item.nome = cadastro["nome"].texto();
        item.un = cadastro["un"].texto();
    }
    if (grades.isEmpty())
        return {item};

    ItensMovInterna linhas;
    // Each part overwrites the size, colour and quantity of the same `item`; price, places and the
    // rest are common to all the parts.
    for (const b_GradesCorItem& parte : grades) {
        item.grade = parte.grade;
        item.nomeGrade = parte.descGrade;
        item.cor = parte.cor;
        item.nomeCor = parte.descCor;
        item.quant = parte.quant;
        linhas << item;
    }
    return linhas;
}

/// What the movement's lines take of each lot and the balances do not show yet. A line that `novo` would replace, were
/// its lot chosen, takes nothing.
QMap<int, Currency> tomadoDosLotes(Banco& banco, const MovInterna& movimento, ItemMovInterna novo)
{
    // `novo` comes by value because the loop gives it each line's lot in turn, to ask whether
    // `mescla` would replace that line if this lot were chosen. Such a line is about to vanish, so
    // its quantity must not count against the lot.
    const QString lugar = lugarDe(movimento, novo);
    QMap<int, Currency> tomado;
    for (const ItemMovInterna& item : movimento.itens) {
        novo.lote = item.lote;
        const bool substituido = movimento.tipo.substItem && mesmaLinha(item, novo);
        if (item.codigo == novo.codigo && lugarDe(movimento, item) == lugar && !substituido)
            tomado[item.lote] += item.unidades();
    }
    // What the ledger already took is in the balances, and counting it again would shrink the lot
    // twice. With 10 units in the lines and 6 of them posted, 4 remain to be taken.
    const QMap<int, Currency> baixado = BaixadoDosLotes(banco, movimento, novo.codigo, lugar);
    for (const auto& [lote, quant] : baixado.asKeyValueRange())
        tomado[lote] -= quant;
    return tomado;
}

/// The lots of the sales behind the invoice that goods come back for, while the movement lacks any of theirs.
QList<int> lotesVendidos(Banco& banco, const MovInterna& movimento, const ItemMovInterna& item)
{
    // Applies to entries linked to an invoice, other than returns of purchases; elsewhere the list
    // is empty.
    const TipoMovInterna& tipo = movimento.tipo;
    if (!tipo.entrada() || tipo.devolveCompra() || movimento.referencias.vinculado == 0)
        return {};
    QMap<int, Currency> lancado;
    for (const ItemMovInterna& outro : movimento.itens) {
        if (std::tie(outro.codigo, outro.grade, outro.cor) == std::tie(item.codigo, item.grade, item.cor))
            lancado[outro.lote] += outro.unidades();
    }
    // Lots whose sold quantity is not yet all in the movement go to `lotes`, the others to
    // `completos`. If the sale took 5 of lot 3 and 2 of lot 8, and the movement has 5 of lot 3,
    // only lot 8 is offered. Once both are filled, both are offered again, so the list is empty
    // only if the sale had no lot.
    QList<int> lotes, completos;
    for (const Linha& vendido :
         banco.AbreSQL("SELECT r.lote, sum(r.quant) AS quant FROM fc_nfref f CROSS JOIN linhas_da_venda(f.codvnd) r "
                       "WHERE f.codnf = $1 AND f.tipo = 'V' AND r.codigo = $2 AND r.lote > 0 "
                       "  AND (coalesce(r.grade, 0), coalesce(r.cor, 0)) = ($3, $4) GROUP BY r.lote ORDER BY r.lote",
                       {movimento.referencias.vinculado, item.codigo, item.grade, item.cor})) {
        const int lote = vendido["lote"].inteiro();
        (lancado.value(lote) < vendido["quant"].valor() ? lotes : completos) << lote;
    }
    return lotes.isEmpty() ? completos : lotes;
}

// One lot serves all the lines of the inclusion, so a single question is asked, for their whole
// quantity in base units and with the sign of the movement's direction. The lot of the movement's
// last line is what the question starts from.
void escolheLote(Banco& banco, const MovInterna& movimento, const InclusaoMovInterna& inclusao, ItensMovInterna& linhas)
{
    // What is read in one go may lie in several lots: `CompletaLotes` shares it.
    if (!inclusao.produto.lote || inclusao.importada)
        return;
    ListasDeLancamento listas;
    listas.LoteAtual.lote = movimento.itens.isEmpty() ? 0 : movimento.itens.last().lote;
    listas.ListaLotesProduto[inclusao.produto.codigo] = tomadoDosLotes(banco, movimento, linhas.first());
    const PedidoDeLote pedido{.flagQt = lugarDe(movimento, linhas.first()),
                              .quant = inclusao.quant * inclusao.produto.fatorEan * movimento.tipo.sinal(),
                              .baixa = movimento.tipo.levaVencidos(),
                              .vendidos = lotesVendidos(banco, movimento, linhas.first())};
    // Giving up here ends the operation while the lines are still apart from the movement.
    if (!est_SolicitaLote(banco, listas, inclusao.produto, pedido))
        AbortaComMsg("Operação não confirmada.");
    for (ItemMovInterna& linha : linhas) {
        linha.lote = listas.LoteAtual.lote;
        linha.nomeLote = listas.LoteAtual.nome;
        linha.validade = listas.LoteAtual.dtValid;
    }
}

// The new line goes to the end, even when it takes the place of an equal one further up;
// `exigeSaldo` counts on that. Adding 2 to a line of 3 gives 5 at the new line's price, and with
// `substitui` it gives 2. What is needed from the old line must be read before `erase`, which
// invalidates the iterator.
void mescla(ItensMovInterna& itens, ItemMovInterna novo, bool substitui)
{
    const auto igual = std::ranges::find_if(itens, [&](const ItemMovInterna& item) { return mesmaLinha(item, novo); });
    if (igual != itens.end()) {
        novo.quant += substitui ? 0 : igual->quant;
        // What is in the ledger stays on its day.
        if (igual->chave != 0)
            novo.data = igual->data;
        itens.erase(igual);
    }
    itens << novo;
}

// A `precoAntes` other than zero marks the lines that follow the prices by quantity. Lines with an
// agreed price have zero there and do not help to reach a cheaper band.
Currency quantPorQuantidade(const ItensMovInterna& itens, int produto)
{
    Currency quant;
    for (const ItemMovInterna& item : itens)
        quant += item.codigo == produto && item.precoAntes != 0 ? item.quant : 0;
    return quant;
}

/// The new lines are the last `novas`; an older one that is short does not stand in their way.
void exigeSaldo(Banco& banco, const MovInterna& movimento, ItensMovInterna itens, qsizetype novas)
{
    // `mescla` left the new lines at the end and they are all of one product, so the last line
    // tells which. The list is cut to that product, and the indices of the shortages refer to the
    // cut list. With 5 lines left and 2 new ones, shortages at 0 to 2 are dropped and those at 3
    // and 4 refuse the inclusion.
    const int produto = itens.last().codigo;
    itens.removeIf([produto](const ItemMovInterna& item) { return item.codigo != produto; });
    QList<ItemSemSaldo> faltas = ItensSemSaldo(banco, movimento, itens);
    faltas.removeIf([&](const ItemSemSaldo& falta) { return falta.indice < itens.size() - novas; });
    RecusaSemSaldo(movimento, faltas);
}

} // namespace

PedidoDeProduto PedidoDeProdutoDe(const MovInterna& movimento, const QString& texto)
{
    const TipoMovInterna& tipo = movimento.tipo;
    PedidoDeProduto pedido{.texto = texto,
                           .embalagem = tipo.comEmbalagens() ? EscolhaDeEmbalagem::Todas : EscolhaDeEmbalagem::Nenhuma,
                           .inativos = tipo.inativos};
    // A linked document narrows the lookup to its own products: the lines of the purchase when
    // goods go back to the supplier, those of the invoice otherwise.
    if (const int documento = movimento.referencias.vinculado; documento > 0) {
        pedido.condicaoAuxiliar = tipo.devolveCompra()
            ? Sql("e.codigo IN (SELECT codprod FROM icompra WHERE codigo = $1)", {documento})
            : Sql("e.codigo IN (SELECT codprod FROM fc_nfi WHERE codigo = $1)", {documento});
    }
    return pedido;
}

QHash<int, Currency> PrecosDaCompra(Banco& banco, int compra, int produto)
{
    QHash<int, Currency> precos;
    for (const LinhaCustada& linha : est_CustosDasLinhas(banco, {compra}, produto)) {
        const tCompra& item = linha.custo;
        Currency& preco = precos[linha.produto];
        // The discount belongs to the whole line, so it comes off before the division by the
        // units. For 2 boxes of 12 at 30.00 with 6.00 off, (60 - 6) / 24 gives 2.25. A product's
        // first line competes with the zero that the hash creates.
        preco = std::max<Currency>(preco, (item.quant * item.unitario - item.desconto) / (item.quant * item.fator));
    }
    return precos;
}

Currency PrecoProposto(Banco& banco, const MovInterna& movimento, const b_CheckCadEstoque& produto)
{
    const TipoMovInterna& tipo = movimento.tipo;
    // Types that go by neither cost nor sale propose zero. The sale price is taken as the product
    // brings it, without the factor.
    if (tipo.preco != TipoMovInterna::Preco::Custo)
        return tipo.preco == TipoMovInterna::Preco::Venda ? produto.venda : 0;
    QHash<int, Currency> cobrados;
    if (const int compra = movimento.referencias.vinculado; compra > 0 && produto.codigo > 0 && tipo.devolveCompra())
        cobrados = PrecosDaCompra(banco, compra, produto.codigo);
    // Costs are per base unit, hence the factor: 2.25 for a unit proposes 27.00 for a box of 12. A
    // product that the purchase lacks falls back to its own cost.
    return cobrados.value(produto.codigo, produto.custo) * produto.fatorEan;
}

std::optional<Currency> PrecoPorQuantidade(Banco& banco, const MovInterna& movimento, const b_CheckCadEstoque& produto,
                                           Currency quant)
{
    if (movimento.tipo.preco != TipoMovInterna::Preco::Venda || !produto.porQuantidade())
        return std::nullopt;
    // The band is chosen by the quantity that the movement will have: 4 more on top of 8 is priced
    // as 12. When new lines replace old ones, only the new quantity counts.
    const Currency lancada = movimento.tipo.substItem ? 0 : quantPorQuantidade(movimento.itens, produto.codigo);
    return PrecoNaQuantidade(FaixasDePreco(banco, produto.codigo), quant + lancada, produto.venda);
}

void ReprecificaPorQuantidade(Banco& banco, ItensMovInterna& itens, int produto, MudancaDeQuantidade mudanca)
{
    // The lines share one band, chosen by their sum, so a change in one may reprice the others. A
    // zero sum means that there is nothing to reprice, and the bands are not read.
    const Currency quant = quantPorQuantidade(itens, produto);
    if (quant == 0)
        return;
    const QList<FaixaDePreco> faixas = FaixasDePreco(banco, produto);
    for (ItemMovInterna& item : itens) {
        if (item.codigo == produto && item.precoAntes != 0)
            item.unitario = PrecoDaLinha{item.unitario, item.precoAntes}.na(faixas, quant, mudanca);
    }
}

Currency QuantidadeConvertida(const b_CheckCadEstoque& produto, Currency digitada)
{
    // With 25 units to the purchase unit, 3 typed become 75. The setting can turn this off, and a
    // package found by its code keeps the typed number because its own factor applies later.
    const bool emUnidadesDeCompra = !tConfig::NaoCalcQuantTipo01() && produto.tipo == TipoDeItem::materiaPrima
        && produto.fatorC > 0 && produto.fatorEan == 1;
    return emUnidadesDeCompra ? Currency(digitada * produto.fatorC) : digitada;
}

void IncluiItemMovInterna(Banco& banco, MovInterna& movimento, const InclusaoMovInterna& inclusao)
{
    const TipoMovInterna& tipo = movimento.tipo;
    const Currency unidades = inclusao.quant * inclusao.produto.fatorEan;
    if (unidades <= 0)
        AbortaComMsg("Favor informar o campo \"Quantidade\".");
    ConferePontosDaTransferencia(tipo, inclusao.local, inclusao.destino, inclusao.produto.nome);
    if (tipo.multiplo)
        est_ValidaQuantMultipla({.multiplo = inclusao.produto.multiplo, .quant = unidades, .avisa = true});
    // An empty result means that the operator gave up; a result without sizes is an answer too,
    // and makes a single line.
    const auto grades = est_SolicitaGradeCorComposto(banco, inclusao.produto, unidades);
    if (!grades)
        AbortaComMsg("Operação não confirmada.");
    ItensMovInterna linhas = linhasDe(banco, inclusao, grades->ListaGradesCorItem);
    escolheLote(banco, movimento, inclusao, linhas);

    // A price typed over the product's was agreed, whatever the quantity.
    const auto porQuantidade = PrecoPorQuantidade(banco, movimento, inclusao.produto, inclusao.quant);
    // The typed price follows the table if it is the sale price or the one for this quantity. A
    // product without prices by quantity has an empty `porQuantidade`, which equals no price.
    const bool tabelado = inclusao.unitario == inclusao.produto.venda || inclusao.unitario == porQuantidade;
    ItensMovInterna itens = movimento.itens;
    for (ItemMovInterna& linha : linhas) {
        linha.precoAntes = porQuantidade && tabelado ? inclusao.produto.venda : 0;
        mescla(itens, linha, tipo.substItem);
    }
    // Runs after all the lines are merged, because the band depends on their sum. A replacement
    // may lower that sum, so it is handled as a reduction.
    ReprecificaPorQuantidade(banco, itens, inclusao.produto.codigo,
                             tipo.substItem ? MudancaDeQuantidade::Reducao : MudancaDeQuantidade::Aumento);
    // The check needs the merged lines, with the new ones at the end, and must come before the
    // movement receives them.
    exigeSaldo(banco, movimento, itens, linhas.size());
    movimento.itens = std::move(itens);
}

bool CompletaLotes(Banco& banco, MovInterna& movimento)
{
    const QSet<qsizetype> faltando = movimento.importado ? ItensComLoteFaltando(banco, movimento) : QSet<qsizetype>();
    if (faltando.isEmpty())
        return false;

    constexpr int seq = 1;
    // `completo` holds the lines whose lots are settled, and each lot chosen below joins it. The
    // next question thus sees what the earlier answers took, and two lines of one product do not
    // share out the same goods.
    MovInterna completo = movimento;
    // No line takes another's place here.
    completo.tipo.substItem = false;
    completo.itens.clear();
    for (qsizetype i = 0; i < movimento.itens.size(); ++i) {
        if (!faltando.contains(i))
            completo.itens << movimento.itens[i];
    }
    // The result is rebuilt in the order of the original lines; one that spans several lots
    // becomes neighbouring parts in its place.
    ItensMovInterna itens;
    for (qsizetype i = 0; i < movimento.itens.size(); ++i) {
        const ItemMovInterna item = movimento.itens[i];
        if (!faltando.contains(i)) {
            itens << item;
            continue;
        }
        const b_CheckCadEstoque produto{.codigo = item.codigo,
                                        .grade = item.grade,
                                        .cor = item.cor,
                                        .nome = item.nome,
                                        .un = item.un,
                                        .lote = true};
        ListasDeLancamento listas;
        listas.ListaLotesProduto[item.codigo] = tomadoDosLotes(banco, completo, item);
        if (!est_SolicitaLote(banco, listas, produto,
                              {.flagQt = lugarDe(movimento, item),
                               .seq = seq,
                               .quant = item.unidades() * movimento.tipo.sinal(),
                               .baixa = movimento.tipo.levaVencidos(),
                               .vendidos = lotesVendidos(banco, completo, item)})) {
            // Giving up at the fourth line keeps the results of the first three, and `mid(3)` adds
            // that line and the rest untouched. It must be stored before the abort, which leaves
            // the function.
            movimento.itens = itens + movimento.itens.mid(i);
            AbortaComMsg("Operação não confirmada.");
        }
        const QList<b_LoteItem> lotes = listas.ListaItensLancSeq.value(seq).lotes;
        ItensMovInterna modelo{item};
        // A single lot keeps the box: 12 units divided by a factor of 12 are 1 box again. When 12
        // units split into 5 and 7, the parts go in base units, and `NomeiaItens` then replaces
        // the name and unit of the package.
        if (item.fator != 1 && lotes.size() > 1) {
            // A twelfth of a box has no exact decimals.
            modelo = {item.emUnidades()};
            NomeiaItens(banco, modelo);
        }
        for (const b_LoteItem& lote : lotes) {
            ItemMovInterna parte = modelo.first();
            parte.quant = lote.quant / parte.fator;
            parte.lote = lote.lote;
            parte.nomeLote = lote.nome;
            parte.validade = lote.dtValid;
            itens << parte;
            completo.itens << parte;
        }
    }
    movimento.itens = std::move(itens);
    return true;
}
