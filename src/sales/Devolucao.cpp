/*
 * Takes back goods from a sale, or without one, and undoes such returns. A return is loaded from
 * the sale's ledger rows, gets its quantities through RegistraItemDevolucao, and is written by
 * FinalizaDevolucao, which posts the stock, adjusts pending orders and creates the customer's
 * credit in one transaction. What was returned is not stored on the sale: it is summed from the
 * "DV" ledger rows of returns at position 'F', so moving a return to 'C' is enough to make its
 * quantities available again. The remaining functions tell other code what is left of a sale and
 * how much was refunded.
 */
#include "sales/Devolucao.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/VersaoDeDocumento.h"
#include "core/fiscal/Rateio.h"
#include "finance/Credito.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Razao.h"
#include "sales/dav/Entrega.h"
#include "stock/Lancamento.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/Produtos.h"

namespace {

// Joins equal ledger rows of the sale into one line, known by the lowest `chavepri` of its group.
// Returns cite that same key, so a change in the grouping could move the key and hide what was
// already returned. Price, place, package code and order are part of the group, so lines that
// differ in them stay apart. An order is reported only while its status is 'P'.
Resultado linhasVendidas(Banco& banco, int venda)
{
    return banco.AbreSQL(Sql(R"(
        WITH vendido AS (
            SELECT $1::integer AS venda, min(r.chavepri) AS movimento, r.codigo, r.grade, r.cor, r.lote, r.tipo, r.fatorve,
                   d.locdep, b.eanemb,
                   max(n.codigo) FILTER (WHERE n.status = 'P') AS encomenda,
                   sum(r.quant) AS quant, sum(r.liquido) AS valor
            FROM linhas_da_venda($1) r
            LEFT JOIN razalocdep d ON d.chavepri = r.chavepri
            LEFT JOIN razaloja_emb b ON b.razaloja = r.chavepri
            LEFT JOIN estencomenda n ON n.razaloja = r.chavepri AND n.processo = $1
            LEFT JOIN razaloja_dav x ON x.razaloja = r.chavepri
            WHERE r.quant > 0
            GROUP BY r.codigo, r.grade, r.cor, r.lote, r.tipo, r.fatorve, r.unitario, d.locdep, b.eanemb, n.codigo,
                     x.davpre)
        SELECT v.*, e.nome, e.un, e.multiplo, s.qntint, g.nome AS nomegrade, k.nome AS nomecor, l.nome AS nomelote,)",
                             {venda})
                         + DevolvidoDoMovimento("v.venda", "v.movimento") + R"(AS devolvida
        FROM vendido v JOIN estoque e ON e.codigo = v.codigo
        LEFT JOIN subgrupo s ON s.codigo = e.subgrupo
        LEFT JOIN grade g ON g.codigo = v.grade
        LEFT JOIN cor k ON k.codigo = v.cor
        LEFT JOIN estlote l ON l.codigo = v.lote
        ORDER BY v.movimento)");
}

t_ItensDev itemDe(const Linha& linha)
{
    const QString variante = (linha["nomegrade"].texto() + ' ' + linha["nomecor"].texto()).trimmed();
    return {.codProd = linha["codigo"].inteiro(),
            .grade = linha["grade"].inteiro(),
            .cor = linha["cor"].inteiro(),
            .lote = linha["lote"].inteiro(),
            .encomenda = linha["encomenda"].inteiro(),
            .nome = (linha["nome"].texto() + ' ' + variante).trimmed(),
            .un = linha["un"].texto(),
            .nomeLote = linha["nomelote"].texto(),
            .local = LugarDoMovimento(linha),
            .ean = linha["eanemb"].texto(),
            .fator = FatorDaEmbalagem(linha["fatorve"].valor()),
            .inteiro = est_VendidoInteiro(linha["un"].texto(), linha["qntint"].logico()),
            .multiplo = linha["multiplo"].valor(),
            .movimento = linha["movimento"].inteiroLongo(),
            .qtVendida = linha["quant"].valor(),
            .qtDevolvida = linha["devolvida"].valor(),
            .valorDaLinha = linha["valor"].valor()};
}

// Zero passes, since a line may be left out of the return. With 10 sold and 4 returned, 6 is
// accepted and 7 ends the operation.
void confereQuantidade(const QString& produto, Currency vendida, Currency devolvida, Currency solicitada)
{
    if (solicitada < 0 || vendida < devolvida + solicitada) {
        AbortaComMsg(QString("Quantidade solicitada ultrapassa ao disponível.\n%1\n\n   Qt.Vendida: %2\n"
                             "   Qt.Devolvida: %3\n   Qt.Solicitada: %4")
                         .arg(produto, fCurrStr(3, vendida), fCurrStr(3, devolvida), fCurrStr(3, solicitada)));
    }
}

[[noreturn]] void itemNaoVendido(int produto)
{
    AbortaComMsg("Item não encontrado no registro de venda.\nNão é possível efetuar o registro do item selecionado.\n"
                 "Código: "
                 + QString::number(produto));
}

/// Locks the sale, so that its returns and its cancellation take turns, and checks the list against it as it is now.
void confereComAVenda(Banco& banco, int venda, QList<t_ItensDev>& itens)
{
    banco.ExecutaSQL("SELECT 1 FROM venda WHERE codigo = $1 FOR UPDATE", {venda});
    // Read again after the lock, because another return may have been recorded since the screen
    // was loaded. Loading also ends the operation if the sale was cancelled meanwhile.
    const QList<t_ItensDev> atuais = CarregaItensVendaDevolucao(banco, venda).itens;
    for (t_ItensDev& item : itens) {
        const auto atual = std::ranges::find(atuais, item.movimento, &t_ItensDev::movimento);
        if (atual == atuais.end())
            itemNaoVendido(item.codProd);
        confereQuantidade(item.nome, atual->qtVendida, atual->qtDevolvida, item.quant);
        // The order may have left status 'P' since the list was loaded. It then comes back as 0,
        // and the return no longer touches it.
        item.encomenda = atual->encomenda;
    }
}

/// Goods that were never handed over are in the store already: their order shrinks, and gives its reserve back.
void ajustaEncomenda(Banco& banco, int encomenda, LancamentoEstoque devolvido)
{
    // The CASE sees the quantity from before the update: an order of 5 that gets 2 back stays at
    // 'P' with 3, and one that gets 5 back ends at 'C' with 0. A negative quantity, from a
    // cancelled return, makes it grow and puts it at 'P' again.
    banco.ExecutaSQL(R"(UPDATE estencomenda SET quant = quant - $2, dtstatus = $3, useratu = $4,
                                                status = CASE WHEN quant > $2 THEN 'P' ELSE 'C' END
                        WHERE codigo = $1)",
                     {encomenda, devolvido.quant, Agora(), devolvido.codUser});
    devolvido.movto = devolvido.quant > 0 ? MovtoDoEstorno(MovtoEstoque::encomenda) : MovtoEstoque::encomenda;
    devolvido.docto = QString::number(encomenda);
    // The opposite sign offsets what the return itself posted: 2 units enter by the return and -2
    // are posted for the order. When a return is cancelled both signs are turned around.
    devolvido.quant = -devolvido.quant;
    est_LancaEstoque(banco, devolvido);
}

void devolveAoEstoque(Banco& banco, int devolucao, const QList<t_ItensDev>& itens, const QDateTime& emissao)
{
    QList<int> produtos;
    for (const t_ItensDev& item : itens)
        produtos << item.codProd;
    // The whole list is handed over before the first posting; keep it ahead of the loop.
    est_TravaProdutos(banco, produtos);
    // A cashier who chooses an earlier day leaves its hour to chance, so it lasts all day.
    if (emissao.date() < Hoje())
        est_OcorreuEm(banco, QDateTime(emissao.date(), QTime(23, 59, 59)));
    for (const t_ItensDev& item : itens) {
        // `info` ties the entry to the sale's ledger row, and DevolvidoDoMovimento finds it by
        // that text. Without it the units would still count as available for return. Goods
        // returned without a sale have no movement and leave it empty.
        const LancamentoEstoque entrada{.codigo = item.codProd,
                                        .movto = MovtoEstoque::devolucao,
                                        .docto = QString::number(devolucao),
                                        .quant = item.quant,
                                        .grade = item.grade,
                                        .cor = item.cor,
                                        .lote = item.lote,
                                        .unitario = item.unitario,
                                        .descAcres = item.descAcres,
                                        .tipo = item.local,
                                        .info = item.movimento > 0 ? QString::number(item.movimento) : QString(),
                                        .jaOcorreu = item.movimento > 0};
        const qint64 chave = est_LancaEstoque(banco, entrada);
        if (item.encomenda > 0) {
            // Kept on the ledger row so that retiraDoEstoque knows which order to enlarge if the
            // return is cancelled. By then the list of items is gone.
            banco.atualiza("razaloja", {{"encomenda", item.encomenda}}, {"chavepri = $1", {chave}});
            ajustaEncomenda(banco, item.encomenda, entrada);
        }
    }
}

void retiraDoEstoque(Banco& banco, int devolucao)
{
    const Resultado linhas = banco.AbreSQL(R"(
        SELECT r.*, d.locdep FROM razaloja r LEFT JOIN razalocdep d ON d.chavepri = r.chavepri
        WHERE r.processo = $1 AND r.movto = 'DV' ORDER BY r.chavepri)",
                                           {QString::number(devolucao)});
    QList<int> produtos;
    for (const Linha& linha : linhas)
        produtos << linha["codigo"].inteiro();
    est_TravaProdutos(banco, produtos);
    for (const Linha& linha : linhas) {
        // The return's rows stay in the ledger and are answered by a reversal. They stop counting
        // as returned because the callers have already moved the return to 'C'.
        const LancamentoEstoque saida = EstornoDe(linha, MovtoDoEstorno(MovtoEstoque::devolucao));
        est_LancaEstoque(banco, saida);
        if (const int encomenda = linha["encomenda"].inteiro())
            ajustaEncomenda(banco, encomenda, saida);
    }
}

QString processoDoCredito(int devolucao)
{
    // The only link between a return and its credit: return 42 gives "DV-000042". Creating,
    // finding and cancelling the credit all build the key here, so another format would lose touch
    // with the credits already stored.
    return "DV-" + ComZeros(6, devolucao);
}

/// What returns took off the amount to pay when an order was closed, which the customer therefore never paid.
Currency abatidoNoFechamento(Banco& banco, int venda)
{
    // A sale of 100.00 with a down payment of 20.00 and payments of 50.00 gives 30.00. Payments
    // above the sale's value give 0, and a sale whose order isn't at 'F' yields no row.
    return banco
        .escalar(R"(SELECT greatest(0, v.valor - p.entrada
                                           - coalesce((SELECT sum(valor) FROM at_pedpg WHERE codigo = v.codigo), 0))
                    FROM venda v JOIN at_pedido p ON p.codigo = v.codigo AND p.posicao = 'F' WHERE v.codigo = $1)",
                 {venda})
        .valor();
}

void cancelaCredito(Banco& banco, int devolucao)
{
    // Touches credits at 'AB' alone. A return paid in cash has no credit, and then nothing is
    // updated.
    banco.ExecutaSQL("UPDATE credito SET posicao = 'CA', dtstatus = $2 WHERE processo = $1 AND posicao = 'AB'",
                     {processoDoCredito(devolucao), Agora()});
}

/// Its deliveries follow, and an invoice that somebody is entering for it no longer states what the customer keeps.
void mudouAVenda(Banco& banco, int venda)
{
    // A return made without a sale has 0 here and nothing to bring up to date.
    if (venda == 0)
        return;
    AcertaEntregasDaVenda(banco, venda);
    AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
}

/// What makes two lines equal to a return.
auto mercadoria(const tve_Itens& linha)
{
    // The tuple holds references into the line, so compare it at once and don't keep it longer
    // than the line lives.
    return std::tie(linha.codProd, linha.grade, linha.cor, linha.lote, linha.unitario);
}

} // namespace

Devolucao CarregaItensVendaDevolucao(Banco& banco, int venda)
{
    // The left join lets a sale without an order through, so the seller may be missing but the
    // return is still possible.
    const auto cabecalho = banco.linha(R"(SELECT v.resp, v.descacres, v.cancelado, p.funario
                                          FROM venda v LEFT JOIN at_pedido p ON p.codigo = v.codigo WHERE v.codigo = $1)",
                                       {venda});
    if (cabecalho && !(*cabecalho)["cancelado"].nulo())
        AbortaComMsg("Não é possível devolver itens de uma venda cancelada.");
    const Resultado linhas = linhasVendidas(banco, venda);
    if (!cabecalho || linhas.vazio())
        AbortaComMsg("Itens em registro de venda não encontrado.");
    Devolucao devolucao{
        .venda = venda, .cliente = (*cabecalho)["resp"].inteiro(), .vendedor = (*cabecalho)["funario"].inteiro()};
    for (const Linha& linha : linhas)
        devolucao.itens << itemDe(linha);
    RateiaDescAcres(devolucao, (*cabecalho)["descacres"].valor());
    return devolucao;
}

void RateiaDescAcres(Devolucao& devolucao, Currency descAcres)
{
    QList<Currency> valores;
    for (const t_ItensDev& item : std::as_const(devolucao.itens))
        valores << item.valorDaLinha;
    // One part for each line, in the order of the lines, which is why they are taken from the
    // front. A line of 60.00 for 3 units whose part is -6.00 was sold for 54.00, at 18.00 a unit.
    QList<Currency> partes = RateiaPeloAcumulado(descAcres, valores);
    for (t_ItensDev& item : devolucao.itens) {
        item.valorVendido = item.valorDaLinha + partes.takeFirst();
        item.unitario = item.valorVendido / item.qtVendida;
        // Quantities chosen before are registered again, because the cents in their `descAcres`
        // were worked out from the former value.
        if (item.quant > 0)
            RegistraItemDevolucao(item, item.quant);
    }
}

void ConfirmaForaDoMultiplo(const t_ItensDev& produto, Currency quant, const QString& acao)
{
    if (est_ValidaQuantMultipla({.multiplo = produto.multiplo, .quant = quant}))
        return;
    // Whole-unit products and fractional ones are written differently, and the question must show
    // both numbers in the same manner.
    const auto escreve = [&](Currency valor) { return produto.inteiro ? fCurrStr(3, valor) : CurrToStr2(valor, 3); };
    QString pergunta = escreve(quant) + " " + produto.un.trimmed() + " não é múltiplo de " + escreve(produto.multiplo)
        + ". " + acao + " assim mesmo?";
    // For a whole number the question also shows the quantity as a count of multiples: 3 with a
    // multiple of 12 adds "3 x 12 = 36", in case packages were typed in place of units.
    if (quant == TruncToCurr(0, quant)) {
        pergunta += QString("\n\n%1 x %2 = %3")
                        .arg(fCurrStr(3, quant), escreve(produto.multiplo), escreve(produto.multiplo * quant));
    }
    if (!PerguntaDefNao(pergunta))
        throw Abortado();
}

void ConfereMultiploDevolvido(const QList<t_ItensDev>& linhas, Currency quant)
{
    Currency resta;
    for (const t_ItensDev& linha : linhas) {
        // Giving back all that is left of a line, or of all lines together, needs no question,
        // whatever the multiple. With 5 and 7 left, the quantities 5, 7 and 12 pass without one,
        // while 6 is checked.
        if (linha.disponivel() == quant)
            return;
        resta += linha.disponivel();
    }
    // More than is left is refused anyway.
    if (quant < resta)
        ConfirmaForaDoMultiplo(linhas.first(), quant);
}

void RegistraItemDevolucao(t_ItensDev& item, Currency quant)
{
    confereQuantidade(item.nome, item.qtVendida, item.qtDevolvida, quant);
    const auto valorDe = [&](Currency unidades) {
        return RoundToCurr(2, item.valorVendido * unidades / item.qtVendida);
    };
    item.quant = quant;
    // Values are rounded on the running total and then subtracted, so that successive returns add
    // up to exactly what was paid. For 3 units sold at 10.00 in all, the running values are 3.33,
    // 6.67 and 10.00, so single returns are worth 3.33, 3.34 and 3.33. `descAcres` holds the cent
    // by which the second differs from quantity times unit price.
    item.descAcres =
        valorDe(item.qtDevolvida + quant) - valorDe(item.qtDevolvida) - RoundToCurr(2, quant * item.unitario);
}

int RegistraItemDevolucao(Devolucao& devolucao, const ItemDevolvido& devolvido)
{
    QList<int> indices;
    Currency vendida, devolvida;
    for (int i = 0; i < devolucao.itens.size(); ++i) {
        const t_ItensDev& item = devolucao.itens.at(i);
        // A lot, package code or place that wasn't given matches any. The price isn't compared, so
        // one request may spread over lines sold at different prices.
        if (item.codProd == devolvido.codProd && item.grade == devolvido.grade && item.cor == devolvido.cor
            && item.lote == devolvido.lote.value_or(item.lote) && (devolvido.ean.isEmpty() || item.ean == devolvido.ean)
            && (devolvido.local.isEmpty() || item.local == devolvido.local)) {
            indices << i;
            vendida += item.qtVendida;
            devolvida += item.qtDevolvida;
        }
    }
    if (indices.isEmpty())
        itemNaoVendido(devolvido.codProd);
    // Checked against the sum of the matching lines before any of them changes, so a refusal
    // leaves the list as it was.
    confereQuantidade(devolucao.itens.at(indices.first()).nome, vendida, devolvida, devolvido.quant);
    Currency resta = devolvido.quant;
    for (const int i : indices) {
        t_ItensDev& item = devolucao.itens[i];
        // Fills the lines in order: with 2 and 5 available, a return of 4 becomes 2 and 2.
        // Quantities are set, not added, so a second request for the same goods replaces the
        // first, and lines that get nothing go back to zero.
        RegistraItemDevolucao(item, std::min(resta, item.disponivel()));
        resta -= item.quant;
    }
    return indices.first();
}

Sql DevolvidoDoMovimento(const char* venda, const char* movimento)
{
    // A "DV" row of the ledger names, in `info`, the sale's row that it takes back.
    return Sql(QString(R"((SELECT coalesce(sum(x.quant), 0)
                           FROM devoluc o JOIN razaloja x ON x.processo = o.codigo::text AND x.movto = 'DV'
                           WHERE o.nvenda = %1 AND o.posicao = 'F' AND x.info = (%2)::text))")
                   .arg(venda, movimento));
}

QList<Currency> QuantidadesNaoDevolvidas(Banco& banco, int venda, const QList<tve_Itens>& linhas)
{
    QList<Currency> unidades;
    // Counted in base units, as the ledger does; the end of the function divides by the factor
    // again. With a factor of 12, 6 units left become a quantity of 0.5.
    for (const tve_Itens& linha : linhas)
        unidades << linha.quantBase();
    for (const Linha& movimento :
         banco.AbreSQL("SELECT * FROM (SELECT r.chavepri," + DevolvidoDoMovimento("$1", "r.chavepri")
                       + Sql("AS quant FROM linhas_da_venda($1) r) d WHERE quant > 0 ORDER BY chavepri", {venda}))) {
        // One row stands for all equal lines of the sale, so what it cannot hold comes off the others.
        const auto citada = std::ranges::find(linhas, movimento["chavepri"].inteiroLongo(), &tve_Itens::chavePri);
        Currency devolvida = movimento["quant"].valor();
        // Starts at the first equal line, not at the cited one. Two equal lines of 2 and 3 units
        // with 4 returned end up with 0 and 1. A ledger row that matches none of the given lines
        // takes nothing off.
        for (qsizetype i = 0; i < linhas.size() && citada != linhas.end(); ++i) {
            if (mercadoria(linhas[i]) != mercadoria(*citada))
                continue;
            const Currency desta = std::min(devolvida, unidades[i]);
            unidades[i] -= desta;
            devolvida -= desta;
        }
    }
    QList<Currency> quantidades;
    for (qsizetype i = 0; i < linhas.size(); ++i)
        quantidades << unidades[i] / linhas[i].fator;
    return quantidades;
}

QList<Currency> ValoresNaoDevolvidos(const QList<tve_Itens>& linhas, const QList<Currency>& quantidades,
                                     const QList<Currency>& valores)
{
    QList<Currency> restantes = valores;
    // The three lists run in parallel, and `quantidades` must be in the unit of `linhas[].quant`,
    // as QuantidadesNaoDevolvidas gives it.
    for (qsizetype i = 0; i < linhas.size(); ++i) {
        Currency vendida, resta, valor;
        for (qsizetype j = 0; j < linhas.size(); ++j) {
            if (mercadoria(linhas[j]) != mercadoria(linhas[i]))
                continue;
            vendida += linhas[j].quant;
            resta += quantidades[j];
            valor += valores[j];
        }
        // The value of equal lines is pooled and shared by what each keeps. Two lines of 2 units
        // worth 10.00 and 9.00, with 1 unit returned from the first, give 19.00 x 1 / 4 = 4.75 and
        // 19.00 x 2 / 4 = 9.50. Where nothing was returned the original values stay, untouched by
        // rounding.
        if (resta != vendida)
            restantes[i] = RoundToCurr(2, valor * quantidades[i] / vendida);
    }
    return restantes;
}

Currency TotalItensDevolucao(const Devolucao& devolucao)
{
    Currency total;
    for (const t_ItensDev& item : devolucao.itens)
        total += item.total();
    return total;
}

int FinalizaDevolucao(Banco& banco, const Devolucao& devolucao, const AcordoDeDevolucao& acordo)
{
    // A copy, because the check against the sale refreshes the order of each item while the
    // caller's list stays as it is.
    QList<t_ItensDev> itens = devolucao.itens;
    itens.removeIf([](const t_ItensDev& item) { return item.quant <= 0; });
    if (itens.isEmpty())
        AbortaComMsg("Ocorrência de devolução nos itens da venda não encontrado.");
    const Currency valor = TotalItensDevolucao(devolucao) + acordo.descAcres;
    // Must agree to the cent: a return of 57.00 may be settled as 40.00 in cash and 17.00 in
    // credit, but not as 40.00 and 16.99.
    if (valor != acordo.dinheiro + acordo.credito) {
        AbortaComMsg("O valor do acordo estabelecido não confere com o valor da devolução.\n"
                     "       Valor da Devolução: "
                     + CurrToStr2(valor) + "\n       Valor do Acordo: " + CurrToStr2(acordo.dinheiro + acordo.credito));
    }

    // Opened before the sale is locked, since the lock lasts only as long as the transaction.
    // Stock, sale and credit are then confirmed together.
    Transacao transacao(banco);
    if (devolucao.venda > 0)
        confereComAVenda(banco, devolucao.venda, itens);
    const int codigo = PegaProximoNumero(banco, "DEVOLUC");
    banco.insere("devoluc",
                 {{"codigo", codigo},
                  {"emissao", acordo.emissao},
                  {"resp", devolucao.cliente},
                  {"nvenda", devolucao.venda},
                  {"valor", valor},
                  {"dinheiro", acordo.dinheiro},
                  {"credito", acordo.credito},
                  {"posicao", "F"},
                  {"coduser", CodUsuarioLogado()},
                  {"codfil", CodFilialAtual()},
                  {"ncaixa", acordo.ncaixa}});
    devolveAoEstoque(banco, codigo, itens, acordo.emissao);
    // After the stock entries, because what the customer keeps is worked out from them.
    mudouAVenda(banco, devolucao.venda);
    if (acordo.credito > 0) {
        NovoCreditoCliente(banco,
                           {.cliente = devolucao.cliente,
                            .codUser = CodUsuarioLogado(),
                            .processo = processoDoCredito(codigo),
                            .valor = acordo.credito,
                            .refcia = "Devolução de mercadoria"});
    }
    transacao.confirma();
    return codigo;
}

int CreditoDaDevolucao(Banco& banco, int devolucao)
{
    return banco.escalar("SELECT max(codigo) FROM credito WHERE processo = $1", {processoDoCredito(devolucao)})
        .inteiro();
}

bool CreditoDaDevolucaoUsado(Banco& banco, int devolucao)
{
    // True once part of the credit was spent, as with 30.00 open out of 50.00. The row stays
    // locked until the transaction ends, so within CancelaDevolucao the credit can't be spent
    // between this check and its cancellation.
    return banco
        .escalar("SELECT valorab < valor FROM credito WHERE processo = $1 AND posicao <> 'CA' FOR UPDATE",
                 {processoDoCredito(devolucao)})
        .logico();
}

bool CancelaDevolucao(Banco& banco, int devolucao)
{
    Transacao transacao(banco);
    // The condition on 'F' makes this both the check and the change: a second cancellation finds
    // no row and answers false, even if both start together.
    const auto cancelada = banco.linha(
        "UPDATE devoluc SET posicao = 'C' WHERE codigo = $1 AND posicao = 'F' RETURNING nvenda", {devolucao});
    if (!cancelada)
        return false;
    // The return is already at 'C' here, but the exception leaves before `confirma`, so that
    // change isn't confirmed.
    if (CreditoDaDevolucaoUsado(banco, devolucao))
        throw Erro("O crédito gerado pela devolução já foi utilizado.\nNão é possível cancelá-la.");
    cancelaCredito(banco, devolucao);
    retiraDoEstoque(banco, devolucao);
    mudouAVenda(banco, (*cancelada)["nvenda"].inteiro());
    transacao.confirma();
    return true;
}

Currency ReembolsoDado(Banco& banco, int venda)
{
    const Currency devolvido =
        banco.escalar("SELECT sum(dinheiro + credito) FROM devoluc WHERE nvenda = $1 AND posicao = 'F'", {venda})
            .valor();
    // What was taken off at closing was never paid, so it is no refund: returns of 50.00 with
    // 30.00 taken off count as 20.00.
    return std::max<Currency>(0, devolvido - abatidoNoFechamento(banco, venda));
}

Currency ReembolsoJaRecebido(Banco& banco, int venda)
{
    // Starts below zero by what was never paid, then adds the cash and the spent part of each
    // credit. With 30.00 taken off, 20.00 in cash and a credit of 40.00 with 15.00 still open, the
    // answer is -30 + 20 + 25 = 15.00. ReembolsoDado would count the credit in full.
    Currency recebido = -abatidoNoFechamento(banco, venda);
    for (const Linha& devolucao :
         banco.AbreSQL("SELECT codigo, dinheiro FROM devoluc WHERE nvenda = $1 AND posicao = 'F'", {venda})) {
        recebido += devolucao["dinheiro"].valor()
            + banco
                  .escalar("SELECT sum(valor - valorab) FROM credito WHERE processo = $1",
                           {processoDoCredito(devolucao["codigo"].inteiro())})
                  .valor();
    }
    return std::max<Currency>(0, recebido);
}

void AnulaDevolucoesDaVenda(Banco& banco, int venda)
{
    // Opens no transaction of its own, so the caller's must cover the whole loop. Unlike
    // CancelaDevolucao, it doesn't stop at a credit that was already used.
    for (const Linha& devolucao : banco.AbreSQL(
             "UPDATE devoluc SET posicao = 'C' WHERE nvenda = $1 AND posicao = 'F' RETURNING codigo", {venda})) {
        cancelaCredito(banco, devolucao["codigo"].inteiro());
        retiraDoEstoque(banco, devolucao["codigo"].inteiro());
    }
}

void ExigeVendaSemDevolucao(Banco& banco, int venda)
{
    if (venda > 0 && banco.linha("SELECT 1 FROM devoluc WHERE nvenda = $1 AND posicao = 'F'", {venda}))
        AbortaComMsg("Esta venda tem itens devolvidos e não pode ser cancelada.\n"
                     "O que ainda não voltou, receba no caixa, em "
                     + Caminho::devolucao + '.');
}
