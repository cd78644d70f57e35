/*
 * Answers the questions that the order screens share, from the database and the store's settings,
 * and produces a few lists of what a customer ordered or bought. The functions keep nothing
 * between calls: they take the connection, run a query and hand back its rows or a small value.
 * The exception is the store guard, which changes the session's current store and puts it back at
 * the end of its scope. The rules on boletos and on price tables come in pairs of functions that
 * read the same settings, so a change to one half has to be carried to the other.
 */
#include "sales/pedido/Pedidos.h"

#include "core/Configuracao.h"
#include "core/Especie.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "core/fiscal/TributosDoItem.h"
#include "finance/Telas.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Devolucao.h"

// The former store is saved in the initializer, before the body can replace it, as the destructor
// has nothing else to restore from.
NaFilialDoPedido::NaFilialDoPedido(Banco& banco, int filial)
    : m_anterior(PegaFilialAtual())
{
    // An order of the current store costs no query. When no store is found for the code, the
    // current one simply stays, with no error.
    if (filial != m_anterior.codigo)
        SessaoAtual().filial = CarregaFilial(banco, filial).value_or(m_anterior);
}

NaFilialDoPedido::~NaFilialDoPedido()
{
    // This also runs when an exception leaves the scope, so a failed operation doesn't strand the
    // session in the order's store.
    SessaoAtual().filial = m_anterior;
}

void fecharPed(int venda, bool comMensagem)
{
    if (comMensagem)
        VerificaAcesso(direitoDeFecharPedidos);
    // The right is tested here in both modes, so the screen doesn't depend on the check above,
    // which is skipped when `comMensagem` is false.
    if (UsuarioTemAcesso(direitoDeFecharPedidos))
        AbreTela(TelaFechamentoPedido{venda});
}

bool PedidoEmRomaneio(Banco& banco, int venda)
{
    // A romaneio with `posicao` 'C' doesn't hold the order, so the order counts as free once its
    // last other one reaches that state.
    return banco
        .linha("SELECT 1 FROM at_rneioi i JOIN at_rneio r ON r.codigo = i.codigo AND r.posicao <> 'C' "
               "WHERE i.pedido = $1 AND i.tipo = 'P' LIMIT 1",
               {venda})
        .has_value();
}

QMap<int, ConteudoDoPedido> ConteudoDosPedidos(Banco& banco, const QList<int>& vendas)
{
    // A sale enters the map only through a row of the query. One whose lines were all returned, or
    // that has none, is absent rather than present with both flags false. The sum is taken by
    // product and unit: 5 sold and 5 returned give 0 and drop out, while 5 sold and 3 returned
    // leave 2 and count.
    QMap<int, ConteudoDoPedido> conteudos;
    for (const Linha& linha : banco.AbreSQL(Sql(R"(
        SELECT k.codigo, e.tipo, coalesce(nullif(r.unemb, ''), e.un) AS un
        FROM unnest($1::integer[]) k (codigo)
        CROSS JOIN linhas_da_venda(k.codigo) r
        JOIN estoque e ON e.codigo = r.codigo
        GROUP BY k.codigo, e.codigo, e.tipo, 3 HAVING sum(r.quant -)",
                                                {vendas})
                                            + DevolvidoDoMovimento("k.codigo", "r.chavepri") + ") > 0")) {
        // The first row of a sale creates its entry with both flags false. Each row then sets one
        // flag, so a mixed order ends with both true.
        ConteudoDoPedido& conteudo = conteudos[linha["codigo"].inteiro()];
        (ServicoForaDaNota(linha["tipo"].texto(), linha["un"].texto()) ? conteudo.servicos : conteudo.mercadorias) =
            true;
    }
    return conteudos;
}

QStringList NaturezasSemBoleto()
{
    QStringList naturezas{TipoPedido::bonificacao};
    if (ConfigLigada("NaoPermiteBoletoPedOutros"))
        naturezas << TipoPedido::outros;
    return naturezas;
}

bool NaturezaImpedeBoleto(const tve_Venda& pedido)
{
    // A bonificação answers false here although the list above contains it. False therefore
    // doesn't mean that a boleto may be made; for that, ask NaturezasSemBoleto.
    return pedido.tipo != TipoPedido::bonificacao && NaturezasSemBoleto().contains(pedido.tipo);
}

bool ExigeValorMinimo(const QString& especie)
{
    const bool aPrazo = especie == Especie::boleto || especie == Especie::carteira;
    // Boleto and carteira both read "AtAtivarValorMinBOCC". Any other species appends its own code
    // to the prefix and so has a setting of its own.
    return ConfigLigada("AtAtivarValorMin" + (aPrazo ? "BOCC" : especie));
}

bool ParcelaAtinge(Currency minimo, Currency total, int parcelas)
{
    // The floor of 1 keeps a count of zero from dividing by zero. With a minimum of 30, a total of
    // 100 passes in 3 instalments (about 33.33) and fails in 4 (25).
    return total / std::max(1, parcelas) >= minimo;
}

int ContaTabelasSegmento(Banco& banco, int segmento)
{
    // This test must stay the same as the one in FiltroTabelasSegmento, or the count and the
    // condition would disagree on whether the segment is restricted.
    if (!tConfig::AtTabPreco() || segmento <= 0)
        return 0;
    return banco.escalar("SELECT count(*) FROM clisegto_tab WHERE clisegto = $1", {segmento}).inteiro();
}

Sql FiltroTabelasSegmento(int segmento)
{
    // An empty condition leaves the price tables unrestricted. For a segment with no rows in
    // `clisegto_tab` the condition below would match no table, while the count is 0, which stands
    // for no restriction; so apply it when ContaTabelasSegmento is above 0.
    if (!tConfig::AtTabPreco() || segmento <= 0)
        return {};
    return {"at_planove.codigo IN (SELECT tabela FROM clisegto_tab WHERE clisegto = $1)", {segmento}};
}

PedidosAbertos PedidosAbertosCliente(Banco& banco, int cliente)
{
    // Without a customer the answer is zero, and no query runs.
    if (cliente <= 0)
        return {};
    const Linha abertos = banco.AbreSQL("SELECT * FROM usp_At_NPedidoAbResp($1, $2)", {cliente, Hoje()})[0];
    return {abertos["nvalor"].valor(), abertos["nreg"].inteiro()};
}

void RelatPedidosAbertos(Banco& banco, const tve_Pessoa& cliente)
{
    const StatusEmCurso status("Aguarde...");
    const Resultado pedidos = banco.AbreSQL(R"(
        SELECT v.codoff, v.data, l.codigo || '.' || l.nome AS planovnd, v.descacres, v.valor,
               f.codigo || '.' || f.nome AS vendedor
        FROM pedidos_por_pagar($1, $2) k
        JOIN venda v ON v.codigo = k.codigo
        JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN at_planove l ON l.codigo = p.planove
        LEFT JOIN at_funario f ON f.codigo = p.funario ORDER BY p.codigo)",
                                            {cliente.codigo, Hoje()});
    if (pedidos.vazio())
        AbortaComMsg("Registro não encontrado.");
    using enum TipoColuna;
    // The columns follow the order of the SELECT above, because the cells are copied by position.
    // Adding or moving a field in one requires the same in the other.
    Listagem listagem{.colunas = {{"Nº Pedido", Inteiro},
                                  {"Data", DataHora},
                                  {"Plano de Venda"},
                                  {"Desc./Acrés.", Decimal, 2, true},
                                  {"Valor", Decimal, 2, true},
                                  {"Vendedor"}}};
    for (const Linha& pedido : pedidos) {
        QList<ValorListagem>& celulas = listagem.linhas.emplace_back();
        for (int coluna = 0; coluna < listagem.colunas.size(); ++coluna)
            celulas << ValorDaCelula(pedido[coluna], pedidos.tipo(coluna));
    }
    RelatorioDataSet("Relação de Pedidos em Aberto de " + cliente.nome, listagem, LojaNoTitulo::Nenhuma);
}

Resultado ConsultaItensVendidos(Banco& banco, int cliente)
{
    // Stock lines of a sale carry a negative quantity, hence `-r.quant` and the minus sign in the
    // net price. With quant -2, unitario 10 and descacres -4 the price is 10 - (-4 / -2) = 8. The
    // window takes it from the product's latest sale and repeats it on all of its lines. A zero
    // quantity gives a null price instead of a division error.
    return banco.AbreSQL(R"(
        SELECT r.codigo, e.nome, e.un,
               first_value(round(r.unitario - r.descacres / nullif(r.quant, 0), 4))
                   OVER (PARTITION BY r.codigo ORDER BY v.codigo DESC, r.chavepri DESC) AS ultvenda,
               v.data, -r.quant AS quant, r.unitario, r.custo AS ultimo_custo
        FROM venda v
        JOIN razaloja r ON r.processo = v.codigo::text AND linha_de_venda(r)
        JOIN estoque e ON e.codigo = r.codigo
        WHERE v.resp = $1 AND v.cancelado IS NULL ORDER BY r.data DESC, e.busca, r.chavepri)",
                         {cliente});
}

Resultado UltimosPrecosDoItem(Banco& banco, int cliente, int produto)
{
    // Here the quantity comes from `linhas_da_venda` with a positive sign, so the adjustment is
    // added: 10 + (-4 / 2) = 8, the same net price that ConsultaItensVendidos gets by subtracting.
    return banco.AbreSQL(R"(
        SELECT v.codoff AS codigo, v.data, p.funario || '.' || f.nome AS vendedor, r.quant,
               round(r.unitario + r.descacres / nullif(r.quant, 0), 4) AS unitario
        FROM venda v
        JOIN at_pedido p ON p.codigo = v.codigo AND p.posicao = 'F'
        JOIN linhas_da_venda(v.codigo) r ON r.codigo = $2
        LEFT JOIN at_funario f ON f.codigo = p.funario
        WHERE v.resp = $1 AND v.flagvnd = 'PE' AND v.cancelado IS NULL ORDER BY v.codigo DESC, r.chavepri)",
                         {cliente, produto});
}

int GravaArquivoPedidoREQ(Banco& banco, const QString& arquivo, int numero)
{
    QStringList linhas;
    for (const Linha& item : banco.AbreSQL(R"(
        SELECT r.codigo, e.nome, r.quant, r.unitario
        FROM venda v
        CROSS JOIN linhas_da_venda(v.codigo) r
        JOIN estoque e ON e.codigo = r.codigo
        WHERE v.flagvnd = 'PE' AND v.codoff = $1 ORDER BY r.chavepri)",
                                           {numero})) {
        // A semicolon inside the name would add a field to the line, so it becomes a comma.
        linhas << QStringList{item["codigo"].texto(), item["nome"].texto().replace(u';', u','),
                              CurrToStr(item["quant"].valor()), CurrToStr(item["unitario"].valor())}
                      .join(u';');
    }
    // An unknown number or an order without lines still gets here with an empty list, and the
    // answer is then 0.
    GravaLinhas(arquivo, linhas);
    return int(linhas.size());
}
