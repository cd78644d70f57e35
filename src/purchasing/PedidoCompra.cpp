/*
 * Loads and saves purchase orders, and works out from finished purchases and internal movements
 * how much of each has arrived. Loading an order and setting its position both start from leItens
 * and recebido: the first spreads the arrivals over the lines, the second compares totals to
 * choose open, partial or received. They share one kind of map, in which a product's total stands
 * under size and colour 0, beside the entries of its sizes. Saving and repositioning each write
 * inside a Transacao.
 */
#include "purchasing/PedidoCompra.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Telas.h"
#include "platform/Formatos.h"
#include "purchasing/Vinculos.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

/// A product, or one size and colour of it.
struct Variacao {
    int produto = 0;
    int grade = 0;
    int cor = 0;

    // Gives std::map its key order: product, then size, then colour.
    auto operator<=>(const Variacao&) const = default;
};

/// Stock units. Under a product alone stand all of its units, whatever their size.
using Quantidades = std::map<Variacao, Currency>;

// A colour counts only together with a size. Product 7 with size 0 and colour 3 becomes {7, 0, 0},
// the key of the product's total.
Variacao variacaoDe(const tItemDeCesta_PedidoCo& item)
{
    return {item.produto, item.grade, item.grade > 0 ? item.cor : 0};
}

// Sized units are counted under two keys, so the entries must not be added together. Ten units of
// product 7, four of them in size 2 and colour 1, give {7, 0, 0} = 10 and {7, 2, 1} = 4. The map
// is empty when nothing has arrived, which AtualizaPosicaoPedidoCompra relies on.
Quantidades recebido(Banco& banco, int pedido, EntregasDoPedido entregas)
{
    // A purchase's lines have no size: only its ledger rows tell.
    const Resultado linhas = banco.AbreSQL(R"(
        WITH comprado AS (SELECT codigo, refcia FROM compra WHERE npedido = $1 AND posicao = 'F'),
             movido AS (SELECT r.* FROM movintc m JOIN razaloja r ON r.processo = m.codigo::text AND r.movto = 'MI'
                        WHERE $2 AND m.npedido = $1 AND m.posicao = 'F')
        SELECT i.codprod, 0 AS grade, 0 AS cor, i.quant * fator_da_embalagem(i.fator) AS quant
        FROM comprado c JOIN icompra i ON i.codigo = c.codigo
        UNION ALL
        SELECT r.codigo, r.grade, r.cor, r.quant
        FROM comprado c JOIN razaloja r ON r.processo = c.refcia AND r.movto = 'CO' AND r.info = c.codigo::text
        WHERE r.grade > 0
        UNION ALL SELECT codigo, 0, 0, quant FROM movido
        UNION ALL SELECT codigo, grade, cor, quant FROM movido WHERE grade > 0)",
                                           {pedido, entregas == EntregasDoPedido::ComprasEMovimentos});
    Quantidades somas;
    for (const Linha& linha : linhas)
        somas[{linha["codprod"].inteiro(), linha["grade"].inteiro(), linha["cor"].inteiro()}] += linha["quant"].valor();
    return somas;
}

QList<tItemDeCesta_PedidoCo> leItens(Banco& banco, int pedido)
{
    QList<tItemDeCesta_PedidoCo> itens;
    // The order matters beyond display: distribuiEntregas fills the lines of a product in this
    // sequence, and the id makes it the same at each reading. The LEFT JOINs keep lines whose
    // product, size or colour is gone.
    for (const Linha& linha :
         banco.AbreSQL("SELECT i.*, e.nome, e.un, g.nome AS gnome, c.nome AS cnome FROM ipedido i "
                       "LEFT JOIN estoque e ON e.codigo = i.codprod LEFT JOIN grade g ON g.codigo = i.grade "
                       "LEFT JOIN cor c ON c.codigo = i.cor WHERE i.codigo = $1 ORDER BY e.busca, i.codprod, i.id",
                       {pedido})) {
        itens << tItemDeCesta_PedidoCo{.produto = linha["codprod"].inteiro(),
                                       .nome = linha["nome"].texto().trimmed(),
                                       .un = linha["un"].texto().trimmed(),
                                       .grade = linha["grade"].inteiro(),
                                       .cor = linha["cor"].inteiro(),
                                       .nomeGrade = linha["gnome"].texto().trimmed(),
                                       .nomeCor = linha["cnome"].texto().trimmed(),
                                       .quant = linha["quant"].valor(),
                                       .fator = FatorDaEmbalagem(linha["fator"].valor()),
                                       .custo = linha["custo"].valor(),
                                       .valorDescAcres = linha["valordescacres"].valor()};
    }
    return itens;
}

// Takes sobra by value and uses it up as the lines are filled. With two lines of 6 units for one
// product, 10 arrived give 6 and 4, and 15 give 6 and 9.
void distribuiEntregas(QList<tItemDeCesta_PedidoCo>& itens, Quantidades sobra)
{
    const auto chaveDe = [](const tItemDeCesta_PedidoCo& item) {
        return tConfig::EstGradeCor() ? variacaoDe(item) : Variacao{item.produto};
    };
    // Counts the lines still to be filled for each key, which is how the last one is recognised.
    std::map<Variacao, int> linhasRestantes;
    for (const auto& item : std::as_const(itens))
        ++linhasRestantes[chaveDe(item)];
    // Lines with a size go first: those without take what they leave of the product.
    for (const bool comGrade : {true, false}) {
        for (auto& item : itens) {
            const Variacao chave = chaveDe(item);
            // Each line is handled in just one of the two passes. With grids off every key has
            // size 0, so the first pass does nothing.
            if ((chave.grade > 0) != comGrade)
                continue;
            // The last line of a key takes all that is left, even beyond what it ordered, so no
            // arrival of an ordered key is lost.
            item.quantEntregue = --linhasRestantes[chave] == 0 ? sobra[chave] : std::min(sobra[chave], item.unidades());
            sobra[chave] -= item.quantEntregue;
            // The product's total includes its sized units, so they leave it too. Of 10 arrived,
            // if a sized line takes 4, the lines without a size have 6 to share. Otherwise those 4
            // would be delivered twice.
            if (comGrade)
                sobra[{item.produto}] -= item.quantEntregue;
        }
    }
}

} // namespace

// Each line is rounded to cents before it is added: three lines of one unit at 0.333 make 0.99,
// not 1.00. Discounts and surcharges are left out and have their own total below.
Currency tCestaDeItens::GetTotal() const
{
    Currency total;
    for (const auto& item : itens)
        total += item.excluido ? 0 : item.GetTotal();
    return total;
}

Currency tCestaDeItens::GetTotalDescAcres() const
{
    Currency total;
    for (const auto& item : itens)
        total += item.excluido ? 0 : item.valorDescAcres;
    return total;
}

bool tPedidoCoDao::Carrega(Banco& banco, int numero, const LeituraDePedido& leitura)
{
    Limpa();
    const auto linha = banco.linha("SELECT * FROM pedido WHERE codigo = $1", {numero});
    if (!linha)
        return false;
    // Built aside and moved in only when complete, so an unknown supplier leaves this object
    // cleared and not half filled. A user or store that no longer exists becomes an empty one. A
    // copy differs only in its code.
    tPedidoCoDao lido{.codigo = leitura.comoCopia ? 0 : numero,
                      .emissao = (*linha)["emissao"].data(),
                      .entrega = (*linha)["entrega"].data(),
                      .posicao = (*linha)["posicao"].texto().trimmed(),
                      .observacao = (*linha)["observ"].texto(),
                      .fornecedor = tPessoa(banco, (*linha)["fornec"].inteiro()),
                      .usuario = CarregaUsuario(banco, (*linha)["coduser"].inteiro()).value_or(Usuario()),
                      .filial = CarregaFilial(banco, (*linha)["codfil"].inteiro()).value_or(tMdlFilial()),
                      .cesta = {leItens(banco, numero)}};
    distribuiEntregas(lido.cesta.itens, recebido(banco, numero, leitura.entregas));
    *this = std::move(lido);
    return true;
}

int tPedidoCoDao::Grava(Banco& banco)
{
    if (fornecedor.codigo == 0)
        AbortaComMsg("Fornecedor para Pedido de Compra não informado.");
    // Emptied only after the supplier check, so that refusal leaves the basket as it was. From
    // here on the lines are in gravada alone.
    const tCestaDeItens gravada = std::exchange(cesta, {});

    Transacao transacao(banco);
    const int numero = codigo ? codigo : PegaProximoNumero(banco, "PEDIDO");
    // Saving replaces the order and its lines whole. The deletes must be queued before the
    // inserts, or they would remove the new rows. A column of pedido that is not in the insert
    // below does not keep its value across a save.
    banco.enfileira("DELETE FROM pedido WHERE codigo = $1", {codigo});
    banco.enfileira("DELETE FROM ipedido WHERE codigo = $1", {codigo});
    const QString registro = "Status do Recebimento alterado para Não Autorizado por "
        + QString::number(CodUsuarioLogado()) + "." + NomeUsuarioLogado() + " em " + FormataDataHora(Agora()) + ".";
    // The store written is the session's current one, not the filial field. Every save puts the
    // authorisation back to N and leaves the log with this single entry.
    banco.enfileira(SqlInsere("pedido",
                              {{"codigo", numero},
                               {"emissao", emissao},
                               {"posicao", posicao},
                               {"fornec", fornecedor.codigo},
                               {"entrega", entrega},
                               {"total", gravada.GetTotal()},
                               {"coduser", usuario.codigo},
                               {"observ", observacao},
                               {"codfil", CodFilialAtual()},
                               {"status_autoriz", "N"},
                               {"log_status", registro},
                               {"totaldescacres", gravada.GetTotalDescAcres()}}));
    for (const auto& item : gravada.itens) {
        if (item.excluido)
            continue;
        banco.enfileira(SqlInsere("ipedido",
                                  {{"codigo", numero},
                                   {"codprod", item.produto},
                                   {"quant", item.quant},
                                   {"custo", item.custo},
                                   {"fator", item.fator},
                                   {"grade", NuloSeZero(item.grade)},
                                   {"cor", NuloSeZero(item.cor)},
                                   {"valordescacres", item.valorDescAcres}}));
    }
    transacao.confirma();
    // The codigo field is not updated, so the number of a new order is known only from this
    // answer.
    return numero;
}

void AtualizaPosicaoPedidoCompra(Banco& banco, int pedido, EntregasDoPedido entregas)
{
    Transacao transacao(banco);
    // Of two deliveries at once, the second waits here and then counts the first.
    banco.ExecutaSQL("SELECT FROM pedido WHERE codigo = $1 FOR NO KEY UPDATE", {pedido});

    // Sizes are compared only when both conditions hold. Otherwise the product totals decide
    // alone.
    const bool porGrade = entregas == EntregasDoPedido::ComprasEMovimentos && tConfig::EstGradeCor();
    Quantidades pedidas;
    for (const auto& item : leItens(banco, pedido)) {
        // Built like the map of recebido, so that the keys match: a line of 6 in size 2 and one of
        // 4 without a size give 10 for the product and 6 for the size.
        pedidas[{item.produto}] += item.unidades();
        if (porGrade && item.grade > 0)
            pedidas[variacaoDe(item)] += item.unidades();
    }
    Quantidades recebidas = recebido(banco, pedido, entregas);
    QString posicao = PosicaoPedidoCompra::aberto;
    if (!recebidas.empty()) {
        // A key that never arrived reads as 0. An excess of one product does not make up for
        // another: with 10 and 5 ordered, 12 and 0 received is still partial.
        const bool falta = std::ranges::any_of(pedidas, [&](const auto& p) { return recebidas[p.first] < p.second; });
        posicao = falta ? PosicaoPedidoCompra::parcial : PosicaoPedidoCompra::recebido;
    }
    banco.ExecutaSQL("UPDATE pedido SET posicao = $2 WHERE codigo = $1 AND posicao <> 'C'", {pedido, posicao});
    transacao.confirma();
}

void ConfirmaRestricoesDoPedido(const tPedidoCoDao& pedido, const QList<RestricaoDoPedido>& restricoes)
{
    if (restricoes.isEmpty())
        return;
    AbreTela(TelaChecaPedido{pedido, restricoes});
    if (!PerguntaSimNao("Deseja continuar?"))
        throw Abortado();
}

// The table name is spelled out, so a query using this condition must have pedido under that name
// and not an alias.
Sql PedidosPendentes()
{
    return "pedido.posicao NOT IN ('F', 'C')";
}

Resultado PedidosEmAberto(Banco& banco, const BuscaDePedidos& busca)
{
    if (busca.inicio > busca.fim)
        AbortaComMsg("Data inicial não pode ser maior que final.");
    // Both dates are included. Supplier 0 makes the IN true for every order that has a supplier
    // code.
    const Resultado pedidos =
        banco.AbreSQL("SELECT pedido.codigo, emissao, f.nome AS nomefornec, total FROM pedido "
                      "LEFT JOIN cliente f ON f.codigo = fornec WHERE"
                      + PedidosPendentes()
                      + Sql("AND emissao BETWEEN $1 AND $2 AND $3 IN (0, fornec) ORDER BY emissao, f.busca, codigo",
                            {busca.inicio, busca.fim, busca.fornecedor}));
    if (pedidos.vazio())
        AbortaComMsg("Registro não encontrado.");
    return pedidos;
}

Resultado ItensDoPedido(Banco& banco, int pedido)
{
    // Ten boxes of 12 at 30.00 a box are answered as 120 units at 2.5000.
    return banco.AbreSQL("SELECT i.codprod, e.nome, i.quant * fator_da_embalagem(i.fator) AS quant, "
                         "  round(i.custo / fator_da_embalagem(i.fator), 4) AS custo FROM ipedido i "
                         "LEFT JOIN estoque e ON e.codigo = i.codprod WHERE i.codigo = $1 ORDER BY e.busca, i.id",
                         {pedido});
}
