/*
 * Adds, cancels and reprices the lines of a sale in memory. `vnd_CheckItem` validates a new item,
 * turns a typed price into a discount or surcharge and hands it to `vnd_IncluiItem`. Both adding
 * and cancelling clear the closing values, except on an order. A nonzero `precoAntes` marks a line
 * priced by quantity: the product's marked lines are summed to find the price, so cancelling one
 * of them reprices the rest. `ve_RetomaPrecosPorQuantidade` puts that mark back on lines that lack
 * it.
 */
#include "sales/Itens.h"

#include "core/Configuracao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/TelasDeVendas.h"
#include "stock/LinhasDeProduto.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

/// An order keeps what was agreed for it, and its finalisation checks that anew.
void limpaFechamento(tve_Venda& venda)
{
    if (venda.operacao != OperacaoVenda::pedido)
        venda.descAcres = venda.total = venda.entrada = 0;
}

// Has to run before `convertePrecoDigitado`, which overwrites `unitario` with the table price and
// would hide a typed price of 0.
void confereCadastro(const NovoItem& item)
{
    const QString codigo = QString::number(item.codProd), produto = codigo + u'.' + item.nome.trimmed();
    if (item.nome.trimmed().isEmpty())
        AbortaComMsg("Item com descrição não informado.\nVerifique o cadastro.\nCódigo: " + codigo);
    if (item.un.trimmed().isEmpty())
        AbortaComMsg("Item com unidade não informada.\nVerifique o cadastro.\n" + produto);
    if (item.unitarioTab == 0 || item.unitario == 0)
        AbortaComMsg("Mercadoria sem preço definido.\nFavor verificar o cadastro.\n" + produto);
}

// With a table price of 10.00, a typed 9.50 and a quantity of 3, `descAcres` becomes -1.50 and
// `unitario` goes back to 10.00. The discount limits thus apply to a typed price too.
void convertePrecoDigitado(NovoItem& item)
{
    if (item.unitario == item.unitarioTab)
        return;
    // The difference in price takes the place of `descAcres`, so one entered beside it would be
    // lost.
    if (item.descAcres.valor != 0)
        AbortaComMsg("Não é permitido alterar o valor unitário e aplicar desconto/acréscimo simultaneamente.");
    item.descAcres = {RoundToCurr(2, (item.unitario - item.unitarioTab) * item.quant)};
    item.unitario = item.unitarioTab;
}

void confereDescAcres(tve_Venda& venda, const NovoItem& item)
{
    const Currency valor = item.descAcres.valor;
    const Currency bruto = RoundToCurr(2, item.unitarioTab * item.quant);
    const Currency liquido = item.descAcres.aplicadoA(bruto);
    // This frees surcharges alone; a discount is checked whatever the operation. Where the limit
    // applies, a line of 10.00 may reach 19.99 and is refused at 20.00.
    const bool acrescimoLivre =
        venda.operacao == OperacaoVenda::dav || venda.operacao == OperacaoVenda::pedido || !vnd_AplicaRestricoes(venda);
    if (valor < 0)
        ConfereDescontoDoItem(venda, bruto, liquido, item.limDescSubgrupo);
    else if (valor > 0 && !acrescimoLivre && liquido >= 2 * bruto)
        AbortaComMsg("Acréscimo informado atinge ou ultrapassa o dobro do valor unitário.");
}

bool contaPorQuantidade(const tve_Itens& item, int produto)
{
    return item.codProd == produto && item.precoAntes != 0 && !item.cancelado;
}

// The sum is of `quant` as sold, over the marked lines that still stand; 0 also tells that there
// are none.
Currency quantPorQuantidade(const tve_Venda& venda, int produto)
{
    Currency quant;
    for (const tve_Itens& item : venda.itens)
        quant += contaPorQuantidade(item, produto) ? item.quant : 0;
    return quant;
}

/// Neither a package nor a packaged finished product.
bool porUnidade(const tve_Itens& item)
{
    return !item.cancelado && item.fator == 1 && item.embalagem == 0;
}

bool ve_ItemComEntrega(Banco& banco, int dav, int produto)
{
    return banco
        .linha("SELECT 1 FROM entrega e JOIN entrega_i i ON i.codigo = e.codigo "
               "WHERE e.davpre = $1 AND e.posicao IN ('B', 'N') AND i.codprod = $2 LIMIT 1",
               {dav, produto})
        .has_value();
}

} // namespace

// The item is a copy because the price conversion rewrites it. That conversion comes before the
// check of discounts, which reads its result. Answers the index of the new line, not its `seq`.
int vnd_CheckItem(tve_Venda& venda, NovoItem item)
{
    if (venda.operacao == OperacaoVenda::dav && venda.davOp.codigo == 0)
        AbortaComMsg("Operação do DAV não informado.");
    if (tConfig::AtTabPreco() && venda.plano.codigo == 0)
        AbortaComMsg("Plano de Venda para tabelamento não informado.");
    limpaFechamento(venda);
    confereCadastro(item);
    convertePrecoDigitado(item);
    confereDescAcres(venda, item);
    return vnd_IncluiItem(venda, item);
}

// The lot comes from `listas.LoteAtual`, which must already hold the one chosen for this item.
// Cancelled lines stay in the list, so size + 1 gives a `seq` not yet used. The sale is not
// totalled here.
int vnd_IncluiItem(tve_Venda& venda, const NovoItem& item)
{
    limpaFechamento(venda);
    const b_LoteItem& lote = venda.listas.LoteAtual;
    tve_Itens linha{.seq = static_cast<int>(venda.itens.size()) + 1,
                    .codProd = item.codProd,
                    .grade = item.grade,
                    .cor = item.cor,
                    .embalagem = item.embalagem,
                    .lote = lote.lote,
                    .nome = item.nome.trimmed(),
                    .un = item.un.trimmed(),
                    .icmsSai = item.icmsSai.trimmed(),
                    .info = item.info.trimmed(),
                    .loteDesc = lote.nome,
                    .loteValid = FormataData(lote.dtValid),
                    .quant = item.quant,
                    .fator = FatorDaEmbalagem(item.fator),
                    .unitarioTab = item.unitarioTab,
                    .unitario = item.unitario,
                    .precoAntes = item.precoAntes,
                    .descPlano = item.descPlano};
    // Worked out once the line exists, since `bruto()` needs its quantity and price. A gross of
    // 30.00 with -1.50 gives a total of 28.50.
    linha.descAcres = item.descAcres.sobre(linha.bruto());
    linha.total = linha.bruto() + linha.descAcres;
    venda.itens << linha;
    return linha.seq - 1;
}

// False means that the line was not found or that the operator declined; a line already cancelled
// ends the operation. The line is kept and marked, so the numbers of the others do not change.
bool vnd_CancelaItem(Banco& banco, tve_Venda& venda, int seq, bool pergunta)
{
    const QString numero = ComZeros(3, seq);
    const auto item = std::ranges::find(venda.itens, seq, &tve_Itens::seq);
    if (item == venda.itens.end()) {
        MsgAtencao("Item da seqüência " + numero + " não encontrado.");
        return false;
    }
    if (item->cancelado)
        AbortaComMsg("O item nº " + numero + " já se encontra cancelado.");
    // An order's number may also be some DAV's.
    if (venda.codigo > 0 && venda.operacao != OperacaoVenda::pedido
        && ve_ItemComEntrega(banco, venda.codigo, item->codProd)) {
        MsgAtencao(" Há um registro de entrega vinculada ao item. "
                   "Se confirmar o cancelamento a entrega do item será cancelada.");
    }
    if (pergunta
        && !PerguntaSimNao("Confirma cancelamento do item nº " + numero + " ?\n\n     " + item->descricao()
                           + "\n     ( R$ " + CurrToStr2(item->total) + " )")) {
        return false;
    }
    // Set before the repricing below, which must no longer count this line's quantity.
    item->cancelado = true;
    // A stored line's goods come back to their lot when the document is saved, so that it may take them again.
    if (item->chavePri != 0)
        est_AcumulaLoteItem(venda.listas, {item->codProd, item->lote, -item->quantBase()});
    else
        est_RetiraLoteItem(venda.listas, {item->codProd, item->lote, item->quantBase()});
    // The product's other lines may lose the price that the larger quantity gave them, so this
    // comes before the sale is totalled.
    if (item->precoAntes != 0)
        ve_ReprecificaPorQuantidade(banco, venda, item->codProd, MudancaDeQuantidade::Reducao);
    limpaFechamento(venda);
    vnd_TotalizaVenda(venda);
    return true;
}

// `indice` is a position in the list, such as `vnd_IncluiItem` answers, and not a `seq`.
void vnd_FuncionariosItem(Banco& banco, tve_Venda& venda, int indice)
{
    if (!tConfig::Servico())
        return;
    tve_Itens& item = venda.itens[indice];
    // The type is read on first need, because `servico()` depends on it.
    if (item.tipoProd.isEmpty())
        item.tipoProd = banco.escalar("SELECT tipo FROM estoque WHERE codigo = $1", {item.codProd}).texto();
    if (!item.servico())
        return;
    // Without an answer from the screen the line keeps the employees it had.
    if (const auto funcionarios = AbreTela(TelaFuncionariosDoItem{item}))
        item.funcionarios = *funcionarios;
}

// The new quantity is priced together with what the sale already has: 4 in marked lines and 6 now
// are priced as 10. A negative quantity counts by its size.
Currency ve_PrecoPorQuantidade(Banco& banco, const tve_Venda& venda, const b_CheckCadEstoque& produto, Currency quant)
{
    if (!produto.porQuantidade())
        return produto.venda;
    return PrecoNaQuantidade(FaixasDePreco(banco, produto.codigo),
                             quant.abs() + quantPorQuantidade(venda, produto.codigo), produto.venda);
}

// Gives the product's marked lines the price for their joint quantity. The caller has to total the
// sale afterwards, as `vnd_CancelaItem` does.
void ve_ReprecificaPorQuantidade(Banco& banco, tve_Venda& venda, int produto, MudancaDeQuantidade mudanca)
{
    const Currency quant = quantPorQuantidade(venda, produto);
    if (quant == 0)
        return;
    const QList<FaixaDePreco> faixas = FaixasDePreco(banco, produto);
    for (tve_Itens& item : venda.itens) {
        if (!contaPorQuantidade(item, produto))
            continue;
        const Currency preco = PrecoDaLinha{item.unitario, item.precoAntes}.na(faixas, quant, mudanca);
        // A line whose discount would swallow the new price stays as it was agreed.
        const Currency total = RoundToCurr(2, item.quant * preco) + item.descAcres;
        if (total > 0) {
            item.unitarioTab = item.unitario = preco;
            item.total = total;
        }
    }
}

// Infers which lines were priced by quantity by comparing prices. If 10 or more cost 9.00 instead
// of 10.00, lines of 5 and 7 at 9.00 both get a `precoAntes` of 10.00, while one at 9.50 counts in
// the sum but stays unmarked.
void ve_RetomaPrecosPorQuantidade(Banco& banco, tve_Venda& venda)
{
    QMap<int, Currency> quantidades;
    for (const tve_Itens& item : std::as_const(venda.itens)) {
        if (porUnidade(item))
            quantidades[item.codProd] += item.quant;
    }
    // When selling by quantity is off, the empty list matches no product and the loop below does
    // nothing.
    const Resultado comFaixas =
        banco.AbreSQL("SELECT DISTINCT codprod FROM est_precoporquant WHERE codprod = ANY($1) ORDER BY codprod",
                      {VendePorQuantidade() ? quantidades.keys() : QList<int>()});
    for (const Linha& linha : comFaixas) {
        const int codigo = linha[0].inteiro();
        const b_CheckCadEstoque produto =
            ProdutoDaLinha(LinhaDoProduto(banco, {codigo}, venda.limitesPdv.PlanoTabelaPreco).value());
        if (!produto.porQuantidade())
            continue;
        const Currency preco = PrecoNaQuantidade(FaixasDePreco(banco, codigo), quantidades[codigo], produto.venda);
        for (tve_Itens& item : venda.itens) {
            // A line at the base price is marked too when that is the price for the quantity, so
            // it takes part in later repricing.
            if (item.codProd == codigo && porUnidade(item) && item.unitario == preco)
                item.precoAntes = produto.venda;
        }
    }
}

// Answers which of these products are controlled by lot; an empty list is answered without a
// query.
QSet<int> ve_ProdutosComLote(Banco& banco, const QList<int>& produtos)
{
    QSet<int> comLote;
    if (produtos.isEmpty())
        return comLote;
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo FROM estoque WHERE codigo = ANY($1) AND lote = '1'", {produtos}))
        comLote << produto[0].inteiro();
    return comLote;
}
