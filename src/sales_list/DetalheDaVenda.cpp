/*
 * Gathers what a screen shows about one stored sale: a header row, its lines, its cancelled lines,
 * its instalments and its payments. The header is loaded first, because it proves that the sale
 * exists and because its fiscal numbers and cancellation date decide how the cancelled lines are
 * queried. The small methods of the loaded structure then work on those fields without going back
 * to the sale's tables. Apart from that, the user's choice of optional item columns is read and
 * rewritten as a whole list.
 */
#include "sales_list/DetalheDaVenda.h"

#include "core/Configuracao.h"
#include "core/Especie.h"
#include "core/Motivo.h"
#include "core/Operador.h"
#include "core/Preferencias.h"
#include "platform/Texto.h"
#include "sales/Venda.h"
#include "sales_list/ListaDeVendas.h"

namespace {

// Reading and saving the optional columns must use this same key, or a saved choice would not be
// found again.
const QString guardaDasColunas = "ViewVendaItem";

DetalheDaVenda cabecalho(Banco& banco, int codigo)
{
    // The left joins keep a sale that lacks a customer, order or receipt. One with several
    // receipts would give several rows, so the lowest coo is taken. The bracketed part becomes
    // null, and then empty, when no item was served; with code 7, model "Gol", colour "Prata" and
    // plate "ABC1234" it reads "  [7 - Gol Prata - ABC1234]", and an empty colour or plate drops
    // out along with its separator.
    const auto linha = banco.linha(R"(
        SELECT v.*, coalesce(nullif(v.nfce_chv, ''), ev.chave) AS chave, d.nome AS dependente, p.funario, f.nome AS vendedor,
               concat_ws('.', v.resp, c.nome)
                   || coalesce('  [' || i.codigo || ' - ' || concat(i.modelo, ' ' || nullif(i.cor, ''),
                                                                    ' - ' || nullif(i.placa, '')) || ']', '') AS cliente,
               s.codigo || '.' || s.nome AS supervisor, o.coo, ecf.ncaixa, ecf.serial
        FROM venda v
        LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN usuario s ON s.codigo = v.codsup
        LEFT JOIN clidep d ON d.codigo = v.clidep
        LEFT JOIN fc_ecfops o ON o.codvnd = v.codigo
        LEFT JOIN fc_ecf ecf ON ecf.codigo = o.ecfcod
        LEFT JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN itemse i ON i.codigo = p.itemse
        LEFT JOIN at_funario f ON f.codigo = p.funario
        LEFT JOIN eventos_nfce ev ON ev.codvnd = v.codigo
        WHERE v.codigo = $1 ORDER BY o.coo LIMIT 1)",
                                   {codigo});
    if (!linha)
        throw Erro("Registro não encontrado.");
    const Linha& venda = *linha;
    return {.codigo = codigo,
            .codOff = venda["codoff"].inteiro(),
            .data = venda["data"].dataHora(),
            .cliente = venda["cliente"].texto(),
            .dependente = venda["dependente"].texto(),
            .supervisor = venda["supervisor"].texto(),
            .vendedor = venda["vendedor"].nulo()
                ? QString()
                : ComZeros(4, venda["funario"].inteiro()) + "-" + venda["vendedor"].texto(),
            .condicao = TextoDaCondicao(venda["condicao"].texto()),
            .obs = venda["obs"].texto().trimmed(),
            .nfceNumero = venda["nfce_num"].inteiro(),
            .nfceSerie = venda["nfce_ser"].inteiro(),
            .nfceChave = venda["chave"].texto(),
            .coo = venda["coo"].inteiro(),
            .dadosEcf = " " + ComZeros(2, venda["ncaixa"].inteiro()) + " | " + venda["serial"].texto(),
            .cancelado = venda["cancelado"].dataHora(),
            .motivo = PegaMotivo(banco, codigo, "VENDA"),
            .descAcres = venda["descacres"].valor(),
            .total = venda["valor"].valor()};
}

QList<ItemVendido> itensVendidos(Banco& banco, int venda)
{
    QList<ItemVendido> itens;
    // Quantities come out positive whatever their sign in the ledger. Cancelled lines are filtered
    // out before numbering, so ordem runs 1, 2, 3 without gaps, taken from the list's size before
    // each append. Size and colour join the name only when the shop keeps them and the line has at
    // least one.
    for (const Linha& item : banco.AbreSQL(R"(
             SELECT r.chavepri, r.codigo, abs(r.quant) AS quant, r.unitario, r.descacres, e.situacao, e.un, e.codaux1,
                    e.codaux2, e.codaux3, l.nome AS lote,
                    concat(e.nome, CASE WHEN $2 AND (g.codigo > 0 OR c.codigo > 0)
                                        THEN concat(' [', g.nome, '/', c.nome, ']') END) AS nome
             FROM linhas_da_venda($1) r
             LEFT JOIN estoque e ON e.codigo = r.codigo
             LEFT JOIN grade g ON g.codigo = r.grade
             LEFT JOIN cor c ON c.codigo = r.cor
             LEFT JOIN estlote l ON l.codigo = r.lote
             WHERE r.info <> 'ITEMCANC' ORDER BY r.chavepri)",
                                           {venda, tConfig::EstGradeCor()})) {
        itens << ItemVendido{.chavePri = item["chavepri"].inteiroLongo(),
                             .ordem = static_cast<int>(itens.size()) + 1,
                             .produto = item["codigo"].inteiro(),
                             .nome = item["nome"].texto(),
                             .situacao = TextoDoCodigo("estoque", "situacao", item["situacao"].texto()),
                             .un = item["un"].texto(),
                             .codAux1 = item["codaux1"].texto(),
                             .codAux2 = item["codaux2"].texto(),
                             .codAux3 = item["codaux3"].texto(),
                             .lote = item["lote"].texto(),
                             .quant = item["quant"].valor(),
                             .unitario = item["unitario"].valor(),
                             .descAcres = item["descacres"].valor()};
    }
    return itens;
}

// The dtstatus column exists in the result only when comData is true, so a reader must test the
// same condition before asking for it.
Resultado itensCancelados(Banco& banco, int venda, bool comData)
{
    return banco.AbreSQL(
        Sql("SELECT p.codigo, e.nome, p.quant, p.unitario, p.descacres, s.codigo || '.' || s.nome AS supervisor")
        + (comData ? ", p.dtstatus" : "")
        + Sql("FROM prodcave p LEFT JOIN estoque e ON e.codigo = p.codigo LEFT JOIN usuario s ON s.codigo = p.codsup "
              "WHERE p.nvenda = $1 ORDER BY e.busca, p.dtstatus",
              {venda}));
}

} // namespace

// Discounts and surcharges add up with their signs. With a total of 95, -3 on the sale and -2 on
// its lines, totalItens gives 95 + 3 + 2 = 100.
Currency DetalheDaVenda::descAcresItens() const
{
    Currency soma;
    for (const ItemVendido& item : itens)
        soma += item.descAcres;
    return soma;
}

bool DetalheDaVenda::pagaComCartao() const
{
    return std::any_of(pagamentos.begin(), pagamentos.end(),
                       [](const Linha& pagamento) { return pagamento["especie"].texto() == Especie::cartao; });
}

// Depends only on header fields and the configuration, so it can already be called while the item
// lists are still empty, as the loading below does.
bool DetalheDaVenda::permiteSubstituirItem() const
{
    return nfceNumero == 0 && coo == 0 && !cancelado.isValid() && ConfigLigada("PermitirSubstItemVnd");
}

DetalheDaVenda CarregaDetalheDaVenda(Banco& banco, int venda)
{
    const StatusEmCurso status("Aguarde, acessando o Banco de Dados...");
    DetalheDaVenda detalhe = cabecalho(banco, venda);
    MsgStatus("Acessando os itens...");
    detalhe.itens = itensVendidos(banco, venda);
    MsgStatus("Acessando itens cancelados...");
    detalhe.itensCancelados = itensCancelados(banco, venda, detalhe.permiteSubstituirItem());
    MsgStatus("Acessando Contas a Receber ...");
    detalhe.parcelas = banco.AbreSQL("SELECT docto, parcela, vencto, posicao, valor, valorab FROM receber "
                                     "WHERE processo = $1 AND titulo_de_venda(receber) ORDER BY vencto, parcela",
                                     {venda});
    MsgStatus("Acessando Formas de Pagamento ...");
    detalhe.pagamentos = banco.AbreSQL(R"(
        SELECT m.especie, m.valor, m.motivo, concat_ws('.', m.coduser, u.nome) AS operador
        FROM movpdv m LEFT JOIN usuario u ON u.codigo = m.coduser
        WHERE m.processo = $1 AND m.movto IN ('VE', 'VE-') ORDER BY m.chavepri)",
                                       {venda});
    // The reason recorded for the sale itself wins; the one on the first payment row only fills in
    // when that is blank. The emptiness test must precede the access to row 0.
    if (detalhe.motivo.isEmpty() && !detalhe.pagamentos.vazio())
        detalhe.motivo = detalhe.pagamentos[0]["motivo"].texto().trimmed();
    return detalhe;
}

Resultado CartoesDaVenda(Banco& banco, int venda)
{
    // Each icartao row counts as one instalment, so three rows with the same operator and
    // authorisation become a single line with parcelas 3. Lines follow the order in which their
    // first row was entered, and an op other than 'C' reads as debit.
    return banco.AbreSQL(R"(
        SELECT CASE a.op WHEN 'C' THEN 'Crédito' ELSE 'Débito' END AS modalidade, a.nome AS operadora, i.autorizacao,
               count(*) AS parcelas
        FROM icartao i LEFT JOIN admc a ON a.codigo = i.admc
        WHERE i.nvenda = $1 GROUP BY a.codigo, i.autorizacao ORDER BY min(i.seq))",
                         {venda});
}

bool VendaEhPedido(Banco& banco, int venda)
{
    return banco.escalar("SELECT flagvnd FROM venda WHERE codigo = $1", {venda}).texto().trimmed()
        == OperacaoVenda::pedido;
}

QStringList ColunasOpcionaisDosItens(Banco& banco)
{
    QStringList campos;
    for (const ColunaSalva& coluna : LeColunasSalvas(banco, DonoDasColunas::Tabela, guardaDasColunas))
        campos << coluna.campo;
    return campos;
}

void GravaColunaOpcionalDosItens(Banco& banco, const QString& campo, bool visivel)
{
    QList<ColunaSalva> colunas = LeColunasSalvas(banco, DonoDasColunas::Tabela, guardaDasColunas);
    // Removing the column first prevents a duplicate when it is already shown, and showing it
    // again moves it to the end. The comparison is case-sensitive, so campo must be spelled as it
    // was saved.
    colunas.removeIf([&](const ColunaSalva& coluna) { return coluna.campo == campo; });
    if (visivel)
        colunas.append({campo, 0});
    GravaColunasSalvas(banco, DonoDasColunas::Tabela, guardaDasColunas, colunas);
}
