/*
 * Adds products to an order, changes their lines and imports them from a requisition file.
 * IncluiItemNoPedido checks quantity and price, asks for grade and lot, checks balance and
 * repetition, and works on a copy that replaces the order when all has passed.
 * ImportaItemDaRequisicao takes a shorter way, straight on the order. Both end by repricing the
 * product, because prices can follow the quantity. Items are counted in packages and balances in
 * base units, with `fatorEan` converting between them.
 */
#include "sales/pedido/ItensDoPedido.h"

#include "core/Configuracao.h"
#include "core/FtpSuporte.h"
#include "core/Operador.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/Razao.h"
#include "sales/pedido/Pedidos.h"
#include "stock/Estoque.h"
#include "stock/GradeCor.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Locais.h"
#include "stock/Lotes.h"
#include "stock/Produtos.h"
#include "stock/ProdutosComGrades.h"
#include "stock/Saldos.h"

namespace {

const QString loja = "Loja", deposito = "Depósito";

// A place numbered 0 counts as the shop, save "Depósito", which is told by its name.
bool saiDaLoja(const ItemDoPedido& item)
{
    return item.local != deposito && NumeroDoLocal(item.local) == 0;
}

// The cost is compared per base unit, so a box of 12 at 60 sets 5 against it. The ceiling is
// compared per package: with a sale price of 10, 20 passes and 20.01 asks. The quantity must not
// be zero, which ExigeQuantidade ensures beforehand.
void conferePreco(const b_CheckCadEstoque& produto, const ItemDoPedido& item)
{
    const Currency porUnidade = item.total() / item.quant / produto.fatorEan;
    if (!tConfig::AtPermiteItemCustoMaiorVenda() && produto.custo > porUnidade)
        AbortaComMsg("Produto com valor de custo maior que o valor venda.");
    if (item.total() / item.quant > 2 * produto.venda
        && !PerguntaSimNao("Valor unitário do ítem ultrapassa 100% do valor de venda. \n Deseja continuar operação?")) {
        throw Abortado();
    }
}

// When no place is asked for, all lines count as being in the same one. Otherwise the numbers are
// compared, not the texts.
bool noMesmoLocal(const tve_Itens& outro, const ItemDoPedido& item)
{
    return !PedeLocalDeBaixa() || NumeroDoLocal(outro.localDep) == NumeroDoLocal(item.local);
}

/// An order may have the same product in another lot, place or package, but not the same line twice. Answers the `seq`
/// of the one that it has already, or 0.
int jaLancado(const tve_Venda& pedido, const b_CheckCadEstoque& produto, const ItemDoPedido& item)
{
    // With lot 0 the lot is not compared, so a line in whatever lot counts as the same.
    const int lote = pedido.listas.LoteAtual.lote;
    const auto achado = std::ranges::find_if(pedido.itens, [&](const tve_Itens& outro) {
        return !outro.cancelado && outro.codProd == produto.codigo && outro.grade == produto.grade
            && outro.cor == produto.cor && (lote == 0 || outro.lote == lote) && noMesmoLocal(outro, item)
            && (!tConfig::EstEmbalagemPorItem() || outro.eanEmb == produto.ean);
    });
    return achado == pedido.itens.end() ? 0 : achado->seq;
}

/// What the order's other lines take of a balance. Stored ones have taken it already, and those that were taken off
/// give it back when the order is saved.
Currency quantNasOutras(const tve_Venda& pedido, const b_CheckCadEstoque& produto, const ItemDoPedido& item)
{
    // The same line twice is refused as such.
    const bool repetido = jaLancado(pedido, produto, item) != 0;
    Currency quant;
    for (const tve_Itens& outro : pedido.itens) {
        // Grade and colour narrow the sum only when the product has a grade; otherwise its lines
        // of all grades count.
        if (outro.codProd != produto.codigo || !noMesmoLocal(outro, item)
            || (produto.grade != 0 && (outro.grade != produto.grade || outro.cor != produto.cor)))
            continue;
        // A stored line of 5 that was taken off and a new one of 3 give -2, which leaves 2 more to
        // sell than the balance says.
        if (outro.chavePri != 0)
            quant -= outro.cancelado ? outro.quantBase() : 0;
        else if (!outro.cancelado && !repetido)
            quant += outro.quantBase();
    }
    return quant;
}

void confereSaldo(Banco& banco, const tve_Venda& pedido, const b_CheckCadEstoque& produto, const ItemDoPedido& item)
{
    // Services are not checked. Where a place is asked for, the check holds even for an order to
    // which the restrictions don't apply.
    if (produto.tipo == TipoDeItem::servico || (!PedeLocalDeBaixa() && !vnd_AplicaRestricoes(pedido)))
        return;
    const Currency saldo = PedeLocalDeBaixa()
        ? est_PegaSaldoEstoque(banco, produto.codigo, saiDaLoja(item) ? Estoque::loja : CodigoDoLocal(item.local))
        : est_SaldoItemAtual(produto, !tConfig::AtPedDep(), true);
    // Both sides are in base units: 2 boxes of 12 plus 6 in other lines need 30, and a balance of
    // exactly 30 is enough.
    if (item.quant * produto.fatorEan + quantNasOutras(pedido, produto, item) <= saldo)
        return;
    const QString falta = "Saldo em estoque insuficiente para a operação.";
    if (tConfig::AtImpedirVndEstNeg())
        AbortaComMsg(falta);
    if (!PerguntaSimNao(falta + "\nDeseja continuar?"))
        throw Abortado();
}

NovoItem novoItem(const b_CheckCadEstoque& produto, const ItemDoPedido& item)
{
    // A table price of zero counts as absent and falls back to the product's sale price.
    return {.codProd = produto.codigo,
            .nome = produto.nome,
            .un = produto.un,
            .icmsSai = produto.icmsSai,
            .quant = item.quant,
            .fator = produto.fatorEan,
            .unitarioTab = item.tabelado != 0 ? item.tabelado : produto.venda,
            .unitario = item.unitario,
            .precoAntes = produto.porQuantidade() ? produto.venda : 0,
            .descAcres = item.descAcres,
            .descPlano = produto.descPlano,
            .info = item.volume,
            .embalagem = produto.codEmbalagem,
            .limDescSubgrupo = produto.limDescItemSubgrupo()};
}

void copiaGradeECor(tve_Itens& linha, const b_CheckCadEstoque& produto)
{
    linha.grade = produto.grade;
    linha.cor = produto.cor;
    linha.nomeGrade = produto.descGrade;
    linha.nomeCor = produto.descCor;
}

int lanca(tve_Venda& pedido, const b_CheckCadEstoque& produto, const ItemDoPedido& item)
{
    // Type, grade and colour are not part of NovoItem, so they are written to the line once its
    // index is known.
    const int indice = vnd_CheckItem(pedido, novoItem(produto, item));
    tve_Itens& linha = pedido.itens[indice];
    linha.tipoProd = produto.tipo;
    copiaGradeECor(linha, produto);
    return indice;
}

void escolheGradeECor(Banco& banco, tve_Venda& pedido, b_CheckCadEstoque& produto, Currency quantBase)
{
    // The choice comes back in `produto`, so the caller must still carry it to the line, through
    // lanca() or copiaGradeECor().
    if (!est_SolicitaGradeCorReferencia(banco, pedido.listas, produto, 0, quantBase))
        AbortaComMsg("Operação não confirmada.");
}

/// A point is refused: it would be read as a thousands mark, and "2.5" as 25.
Currency quantidadeRequisitada(const QString& texto, const b_CheckCadEstoque& produto)
{
    static const QRegularExpression numero(R"(^\d{1,9}(,\d{1,4})?$)");
    const Currency quant = numero.match(texto).hasMatch() ? StrToCurr2(texto) : 0;
    // Text in another format has become 0 and is refused here too. Truncating catches decimals
    // that the unit does not admit: "2,5" of a unit without decimals gives 2, which differs.
    if (quant <= 0 || quant != TruncToCurr(est_CasasDecimaisUnidade(produto.un), quant))
        AbortaComMsg(QString("Quantidade inválida para o item %1 %2: \"%3\".")
                         .arg(QString::number(produto.codigo), produto.nome, texto));
    return quant;
}

} // namespace

Currency ItemDoPedido::total() const
{
    // AlteraItemDoPedido rounds the gross in the same way, so the adjustment it derives fits this
    // total.
    const Currency bruto = RoundToCurr(2, unitario * quant);
    return bruto + descAcres.sobre(bruto);
}

void ItemDoPedido::voltaAoPreco(Currency preco)
{
    if (unitario == preco)
        return;
    // Turns the price difference into the adjustment, replacing an earlier one. 5 at 9 against a
    // price of 10 become 5 at 10 with -5, still 45. It must be worked out before the unit price is
    // overwritten.
    descAcres = {RoundToCurr(2, (unitario - preco) * quant)};
    unitario = preco;
}

QStringList LocaisDeBaixa(Banco& banco)
{
    return PedeLocalDeBaixa() ? est_CarregaLocaisEstoque(banco) : QStringList{loja, deposito};
}

QString CodigoDoLocal(const QString& local)
{
    // "3. Nome" gives "3". Where no place is asked for, "Loja" gives "L" and "Depósito" gives "D".
    return PedeLocalDeBaixa() ? local.section(u'.', 0, 0).trimmed() : local.trimmed().left(1);
}

QString NomeDoLocal(const QStringList& locais, const QString& local)
{
    const auto achado = std::ranges::find(locais, NumeroDoLocal(local), NumeroDoLocal);
    return achado == locais.end() ? local : *achado;
}

ItemDoPedido CalculaItemDoPedido(Banco& banco, const tve_Venda& pedido, const b_CheckCadEstoque& produto,
                                 ItemDoPedido item)
{
    // Unless another price was typed, it follows the quantity.
    const Currency preco = ve_PrecoPorQuantidade(banco, pedido, produto, item.quant);
    // std::exchange stores the new table price and answers the old one. An item still at the old
    // 10 moves to a new 9, while a typed 8 stays and becomes a discount below.
    if (item.unitario == std::exchange(item.tabelado, preco))
        item.unitario = preco;
    // Must come before voltaAoPreco(), which overwrites the unit price. With a sale price of 10, a
    // unit price of 8 gives -20; a sale price of zero gives 0 instead of a division by zero.
    item.variacao = produto.venda == 0 ? Currency() : Currency((item.unitario - produto.venda) / produto.venda * 100);
    item.voltaAoPreco(preco);
    return item;
}

void ExigeQuantidade(Currency quant)
{
    if (quant <= 0)
        AbortaComMsg("A quantidade deve ser maior que zero.");
}

int IncluiItemNoPedido(Banco& banco, tve_Venda& pedido, b_CheckCadEstoque produto, const ItemDoPedido& item,
                       const std::function<void(int seq)>& aoRepetir)
{
    ExigeQuantidade(item.quant);
    // The multiple is checked in base units, not in packages.
    if (est_MultiploAtivo())
        est_ValidaQuantMultipla({.multiplo = produto.multiplo, .quant = item.quant * produto.fatorEan, .avisa = true});
    conferePreco(produto, item);

    // The lot is counted as taken once it is chosen, so a later refusal must not keep it.
    tve_Venda novo = pedido;
    const Currency quantBase = item.quant * produto.fatorEan;
    escolheGradeECor(banco, novo, produto, quantBase);
    if (!est_SolicitaLote(
            banco, novo.listas, produto,
            {.flagQt = saiDaLoja(item) ? Estoque::loja : Estoque::deposito, .quant = -quantBase, .vende = true}))
        AbortaComMsg("Operação não confirmada.");
    confereSaldo(banco, novo, produto, item);
    if (const b_LoteItem& lote = novo.listas.LoteAtual; produto.lote && lote.lote == 0 && quantBase > lote.saldo)
        AbortaComMsg("Saldo do lote insuficiente para a operação.");
    // Grade, colour and lot are known only by now, so a repeated line can't be told earlier. The
    // callback gets its `seq` before the operation ends.
    if (const int seq = jaLancado(novo, produto, item)) {
        if (aoRepetir)
            aoRepetir(seq);
        AbortaComMsg(
            "Item já lançado.\nPara mudar a quantidade, apague-o (F3) e lance-o de novo: ele volta ao preço de hoje, "
            "sem o desconto.");
    }

    const int indice = lanca(novo, produto, item);
    // jaLancado() compares this code under the same setting, so the line must carry it.
    if (tConfig::EstEmbalagemPorItem())
        novo.itens[indice].eanEmb = produto.ean;
    if (tConfig::EstEstoqueDeposito() && ConfigLigada("AtPedirEstoqueDeBaixa"))
        novo.itens[indice].localDep = item.local.trimmed();
    ve_ReprecificaPorQuantidade(banco, novo, produto.codigo, MudancaDeQuantidade::Aumento);
    // Until here the caller's order is untouched, and a refusal above just discards the copy.
    pedido = std::move(novo);
    return indice;
}

QList<int> ItensSemGrade(Banco& banco, const tve_Venda& pedido)
{
    const auto falta = [](const tve_Itens& item) { return !item.cancelado && item.chavePri == 0 && item.grade == 0; };
    QList<int> produtos;
    for (const tve_Itens& item : pedido.itens) {
        if (falta(item))
            produtos << item.codProd;
    }
    // The candidates are gathered first so that one lookup serves them all. The second pass
    // answers positions in `pedido.itens`, which hold while that list isn't reordered.
    const QSet<int> comGrades = est_ProdutosComGrades(banco, produtos);
    QList<int> indices;
    for (int i = 0; i < pedido.itens.size(); ++i) {
        if (falta(pedido.itens[i]) && comGrades.contains(pedido.itens[i].codProd))
            indices << i;
    }
    return indices;
}

void PedeGradesQueFaltam(Banco& banco, tve_Venda& pedido)
{
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    for (const int indice : ItensSemGrade(banco, pedido)) {
        tve_Itens& item = pedido.itens[indice];
        b_CheckCadEstoque produto = ProdutoDaLinha(LinhaDoProduto(banco, {item.codProd}).value());
        // Only `pedido.listas` is handed on in there, so the reference to the line stays valid.
        // Lines answered before a refusal keep their choice.
        escolheGradeECor(banco, pedido, produto, item.quantBase());
        copiaGradeECor(item, produto);
    }
}

void AlteraItemDoPedido(tve_Venda& pedido, int seq, const ItemDoPedido& item)
{
    ExigeQuantidade(item.quant);
    // `seq` must belong to a line of the order, as the result of the search is used directly.
    tve_Itens& linha = *std::ranges::find(pedido.itens, seq, &tve_Itens::seq);
    linha.quant = item.quant;
    linha.unitario = item.unitario;
    linha.total = item.total();
    // Kept as an amount: 2 at 10 with a total of 18 give -2.
    linha.descAcres = linha.total - RoundToCurr(2, item.quant * item.unitario);
}

QMap<int, Currency> SaldosDoPedido(Banco& banco, const tve_Venda& pedido)
{
    // A product without balance rows in the order's store is absent from the map, not zero. `qtl`
    // is left out of the sum when AtPedDep is on.
    QMap<int, Currency> saldos;
    for (const Linha& linha :
         banco.AbreSQL(R"(SELECT codprod, sum(qtd + CASE WHEN $3 THEN 0 ELSE qtl END) AS saldo FROM estqt
                                               WHERE codprod = ANY($1) AND codfil = $2 GROUP BY codprod)",
                       {ProdutosDaVenda(pedido), pedido.codFil, tConfig::AtPedDep()}))
        saldos[linha["codprod"].inteiro()] = linha["saldo"].valor();
    return saldos;
}

QString PastaDeRequisicoes()
{
    const QString origem = soNumero(LerConfig("QuorCgcOrigem"));
    if (origem.isEmpty())
        AbortaComMsg("Não foi encontrada configuração do CNPJ de integração do FTP.\nPor favor contacte o suporte.");
    return PastaFTPCliente(origem);
}

QStringList RecebeRequisicao(const tve_Pessoa& cliente, const QString& numero)
{
    if (soNumero(numero).isEmpty())
        AbortaComMsg("Número do pedido não informado!");
    const StatusEmCurso status("Aguarde...");
    // Set before connecting, so that it runs on every way out, a failed connection included.
    const auto desconecta = qScopeGuard(DesconectaFTP);
    if (!ConectaFTP())
        AbortaComMsg("Sem comunicação.\nVerifique a conexão com a internet e tente novamente");
    // The customer's document is reduced to digits, but the number goes in as given: "15" makes a
    // name that ends in "_15.REQ".
    const QString arquivo = "pedcompra" + soNumero(cliente.cpfCgc) + "_" + numero + ".REQ";
    if (!RecebeArquivosFTP({arquivo}, PastaDeRequisicoes()))
        AbortaComMsg("Houve um erro no recebimento.\nTente novamente.");
    QStringList linhas = LeLinhas(PastaTemp() + arquivo);
    linhas.removeIf([](const QString& linha) { return linha.trimmed().isEmpty(); });
    return linhas;
}

int ImportaItemDaRequisicao(Banco& banco, tve_Venda& pedido, const QString& linha)
{
    // The fields used are the product code, a text for the message and the quantity. value()
    // answers empty text for a missing field, so a line without a quantity is refused below.
    const QStringList campos = QuebraTexto(linha, ";");
    const auto cadastro = LinhaDoProduto(banco, {StrToInt2(campos.value(0))}, pedido.limitesPdv.PlanoTabelaPreco);
    if (!cadastro || (*cadastro)["situacao"].texto() != SituacaoProduto::ativo)
        AbortaComMsg("Item não encontrado.\n" + campos.value(0) + " " + campos.value(1));
    b_CheckCadEstoque produto = ProdutoDaLinha(*cadastro);
    // Both prices start equal, so CalculaItemDoPedido takes the price as not typed and lets it
    // follow the quantity.
    const ItemDoPedido item{.quant = quantidadeRequisitada(campos.value(2).trimmed(), produto),
                            .unitario = produto.venda,
                            .tabelado = produto.venda};
    escolheGradeECor(banco, pedido, produto, item.quant);
    // No lot is asked for here, so one left by an earlier item must not pass to this line.
    pedido.listas.LoteAtual = {};
    const int indice = lanca(pedido, produto, CalculaItemDoPedido(banco, pedido, produto, item));
    ve_ReprecificaPorQuantidade(banco, pedido, produto.codigo, MudancaDeQuantidade::Aumento);
    return indice;
}
