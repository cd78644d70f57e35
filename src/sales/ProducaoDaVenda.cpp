/*
 * Makes the composed products that a sale took beyond their balance, and ties that production to
 * the sale through `venda.produc`. ProduzOQueFalta groups a posted order's lines by the place they
 * left and produces each shortage there. The remaining functions follow the same link to list,
 * reverse or amend the production, and 0 in it means that there is none. Shortages are read from
 * current balances, so the sale's postings have to come first.
 */
#include "sales/ProducaoDaVenda.h"

#include "core/Configuracao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Razao.h"
#include "sales/pedido/Pedidos.h"
#include "stock/Saldos.h"

namespace {

int producaoDaVenda(Banco& banco, int venda)
{
    return banco.escalar("SELECT produc FROM venda WHERE codigo = $1", {venda}).inteiro();
}

// Makes a single item for a sale already stored, whatever the balance. It joins the sale's
// production if there is one and begins another otherwise. The sale must exist, as its row is used
// without a test.
void produz(Banco& banco, int venda, const ItemAProduzir& item)
{
    if (FeitosNaVenda(banco, {item.codigo}).isEmpty())
        return;
    const auto origem = banco.linha("SELECT resp, data, codfil FROM venda WHERE codigo = $1", {venda});
    const NaFilialDoPedido naFilial(banco, (*origem)["codfil"].inteiro());
    tEst_AProduzir aProduzir = est_CalculaMateriaPrima(banco, item);
    aProduzir.jaOcorreu = true;
    int producao = producaoDaVenda(banco, venda);
    if (producao == 0)
        producao = IniciaProducaoDaVenda(
            banco, {.codigo = venda, .cliente = (*origem)["resp"].inteiro(), .emissao = (*origem)["data"].dataHora()},
            Agora());
    est_LancaProducao(banco, {aProduzir}, producao);
}

/// Where the goods of each ledger row of the sale left from.
QMap<qint64, QString> lugaresDaVenda(Banco& banco, int venda)
{
    QMap<qint64, QString> lugares;
    for (const Linha& linha : banco.AbreSQL("SELECT r.chavepri, r.tipo, d.locdep FROM linhas_da_venda($1) r "
                                            "LEFT JOIN razalocdep d ON d.chavepri = r.chavepri",
                                            {venda}))
        lugares[linha["chavepri"].inteiroLongo()] = LugarDoMovimento(linha);
    return lugares;
}

/// How far below zero that place's balance of a line's goods is.
Currency faltaEm(Banco& banco, const QString& lugar, const tve_Itens& item)
{
    // A location's balance is asked by product alone, without size or lot.
    if (NumeroDoLocal(lugar) > 0)
        return -est_PegaSaldoEstoque(banco, item.codProd, lugar);
    // The sign is turned: a balance of -3 is a shortage of 3, and one of 5 gives -5, which the
    // caller ignores. Lot 0 and `grade` 0 take in all lots and sizes. Expired lots are left out
    // only for products kept by lot, and a lot without a date counts.
    return -banco
                .escalar(R"(SELECT sum(CASE WHEN $8 THEN q.qtd ELSE q.qtl END)
                            FROM estqt q JOIN estoque e ON e.codigo = q.codprod
                            LEFT JOIN estlote l ON l.codigo = q.lote
                            WHERE q.codprod = $1 AND q.codfil = $2 AND $3 IN (0, q.lote)
                              AND ($4 = 0 OR (q.grade, q.cor) = ($4, $5))
                              AND (NOT $6 OR e.lote <> '1' OR coalesce(l.dtvalid > $7, true)))",
                         {item.codProd, CodFilialAtual(), item.lote, item.grade, item.cor,
                          tConfig::EstLoteVencidoBloquear(), Hoje(), lugar == Estoque::deposito})
                .valor();
}

/// What has to be made for those lines, which all left that place.
ListaAProduzir aProduzirEm(Banco& banco, const QString& lugar, const QList<tve_Itens>& itens)
{
    ListaAProduzir lista;
    std::set<std::array<int, 4>> vistos;
    for (const tve_Itens& item : itens) {
        const bool porLocal = NumeroDoLocal(lugar) > 0;
        // The shortage is that of the goods, not of the line. If two lines of the same product
        // leave the balance at -4, the first already asks for 4, and without this key the second
        // would ask for 4 more. In a location the product alone is the key, to match the balance
        // read there.
        const std::array<int, 4> mercadoria{item.codProd, item.grade, item.cor, item.lote};
        if (!vistos.insert(porLocal ? std::array{item.codProd, 0, 0, 0} : mercadoria).second)
            continue;
        if (const Currency falta = faltaEm(banco, lugar, item); falta > 0)
            lista << est_CalculaMateriaPrima(banco,
                                             {.codigo = item.codProd,
                                              .embalagem = item.embalagem,
                                              .quant = falta,
                                              .grade = item.grade,
                                              .cor = item.cor});
    }
    return lista;
}

} // namespace

// Empty also when the configuration turns automatic production off, so callers need no test of
// their own.
QSet<int> FeitosNaVenda(Banco& banco, const QList<int>& produtos)
{
    return ConfigLigada("Ecf_ProdAuto") ? est_ComComposicao(banco, produtos) : QSet<int>();
}

// Writing the number to `venda.produc` is what lets the other functions find this production
// again.
int IniciaProducaoDaVenda(Banco& banco, const VendaQueProduz& venda, const QDateTime& data)
{
    const int producao = est_ProximoCodProducao(banco);
    est_GravaProducao(banco,
                      {.codigo = producao,
                       .resp = venda.cliente,
                       .obs = QString("Venda nº %1 em %2.").arg(venda.codigo).arg(FormataDataHora(venda.emissao)),
                       .data = data});
    banco.enfileira("UPDATE venda SET produc = $1 WHERE codigo = $2", {producao, venda.codigo});
    return producao;
}

// Keeps the lines' order and repeats a product that has several; cancelled lines are included.
QList<int> ProdutosDaVenda(const tve_Venda& venda)
{
    QList<int> produtos;
    for (const tve_Itens& item : venda.itens)
        produtos << item.codProd;
    return produtos;
}

void ProduzOQueFalta(Banco& banco, const tve_Venda& pedido)
{
    const QSet<int> compostos = est_ComComposicao(banco, ProdutosDaVenda(pedido));
    if (compostos.isEmpty())
        return;

    // faltaEm reads the current branch, so the guard has to be in place before the loop.
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    const QMap<qint64, QString> lugares = lugaresDaVenda(banco, pedido.codigo);
    std::map<QString, QList<tve_Itens>> porLugar;
    for (const tve_Itens& item : pedido.itens) {
        // A line whose ledger row isn't among the sale's is taken to have left the store.
        if (!item.servico() && compostos.contains(item.codProd))
            porLugar[lugares.value(item.chavePri, Estoque::loja)] << item;
    }
    int producao = 0;
    for (const auto& [lugar, itens] : porLugar) {
        // Each place in its turn, as the second finds only the raw materials that the first has left.
        const ListaAProduzir lista = aProduzirEm(banco, lugar, itens);
        if (lista.isEmpty())
            continue;
        // Begun at the first shortage, so an order with none leaves no empty production, and
        // shared by the places that follow.
        if (producao == 0)
            producao = IniciaProducaoDaVenda(
                banco, {.codigo = pedido.codigo, .cliente = pedido.pessoa.codigo, .emissao = pedido.data}, pedido.data);
        est_LancaProducao(banco, lista, producao, lugar);
    }
}

QList<int> ProdutosDaProducaoDaVenda(Banco& banco, int venda)
{
    const int producao = producaoDaVenda(banco, venda);
    return producao > 0 ? est_ProdutosDaProducao(banco, producao) : QList<int>();
}

void EstornaProducaoDaVenda(Banco& banco, int venda)
{
    if (const int producao = producaoDaVenda(banco, venda); producao > 0)
        est_EstornaProducao(banco, producao);
}

// Takes the goods of the ledger row `retirado` out of the production and then makes the new item.
// The row is read here, so it must still exist; otherwise only the second half happens.
void SubstituiNaProducao(Banco& banco, int venda, qint64 retirado, const ItemAProduzir& incluido)
{
    const int producao = producaoDaVenda(banco, venda);
    const auto linha =
        banco.linha("SELECT codigo, quant, tipo, grade, cor FROM razaloja WHERE chavepri = $1", {retirado});
    if (producao > 0 && linha) {
        // The ledger holds the outgoing quantity as negative, so -2 is taken out of the production
        // as 2, at the place where the row was posted.
        est_RetiraDaProducao(banco, producao,
                             {.codigo = (*linha)["codigo"].inteiro(),
                              .quant = -(*linha)["quant"].valor(),
                              .grade = (*linha)["grade"].inteiro(),
                              .cor = (*linha)["cor"].inteiro()},
                             (*linha)["tipo"].texto());
    }
    produz(banco, venda, incluido);
}
