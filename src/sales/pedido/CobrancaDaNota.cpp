/*
 * Compares what orders charge with what their invoice declares, in both directions: charges beyond
 * it, and taxes in it that nobody charged. leNotas loads, for each sale asked about, its invoice
 * together with the orders on it; somaDe adds up their shares and the rounding slack, and alemDe
 * and impostosForaDe judge the result. Some public functions first replace the sale's value, to
 * test a charge before it is made. MercadoriaForaDaNota works apart from these, on quantities.
 */
#include "sales/pedido/CobrancaDaNota.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/fiscal/TributosDoItem.h"
#include "platform/Erro.h"
#include "platform/Formatos.h"
#include "sales/Devolucao.h"

namespace {

/// What an order charges, and how much of its lines an invoice states.
struct Cobranca {
    Currency valor;
    // linhas is the net value of the order's lines; naNota leaves out what was returned and the
    // services that the invoice does not carry.
    Currency linhas, naNota;
    int quantas = 0;

    // While both are equal the charge is taken as it stands, with no rounding and no slack.
    bool inteira() const { return linhas == naNota; }
    // Otherwise the charge is shared out in proportion: 90.00 charged for lines of 100.00, of
    // which the invoice states 80.00, counts as 72.00. An order whose lines come to 0 keeps its
    // full value, which avoids a division by zero.
    Currency daNota() const { return inteira() || linhas == 0 ? valor : RoundToCurr(2, valor * naNota / linhas); }
    /// An invoice rounds each line's part by itself.
    Currency folga() const { return inteira() ? Currency() : Currency(0.01_rs * quantas); }
};

struct Nota {
    // Without the freight, so freight charged with an order shows up as an excess.
    Currency declarado;
    Currency impostos; ///< Those that it adds to the goods.
    std::map<int, Cobranca> pedidos;
};

/// Until its closing, an order whose receivables were evened out to the invoice is worth those.
std::map<int, Nota> leNotas(Banco& banco, const QList<int>& vendas, const QString& quais = "n.nfe_sit = 'A'")
{
    // The key is the sale asked about, and one without an invoice that meets the condition gets no
    // entry. quais goes into the SQL text as a join condition on k and n. The query gives several
    // rows for each order, split by item type and unit. ficou is the part not returned: 10 units
    // worth 100.00, with 3 returned, leave 70.00. Groups whose quantities add up to 0 are dropped,
    // as they would divide by zero.
    std::map<int, Nota> notas;
    for (const Linha& linha : banco.AbreSQL(Sql(R"(
        SELECT k.codigo, n.totnf - n.frete AS declarado, n.ipi + n.vsubst + n.vl_fcpst AS impostos, v.codigo AS venda,
               e.tipo, coalesce(nullif(r.unemb, ''), e.un) AS un,
               CASE WHEN p.tipo = 'B' THEN 0
                    WHEN $1 AND p.posicao IN ('A', 'V') AND p.entrada = 0 THEN
                        coalesce((SELECT sum(x.valor) FROM receber x
                                  WHERE x.processo = v.codigo AND titulo_de_venda(x) AND x.posicao <> 'CA'), v.valor)
                    ELSE v.valor END AS valor,
               sum(r.linhas) AS linhas, sum(r.liquido) AS liquido,
               sum(r.liquido * (r.quant - r.devolvida) / r.quant) AS ficou)",
                                                {tConfig::ParcelasSeguemNFe()})
                                            + Sql(R"(
        FROM unnest($1::integer[]) k (codigo)
        JOIN LATERAL usp_NfVinculada(k.codigo) n ON )" + quais
                                                      + R"(
        JOIN fc_nfref f ON f.codnf = n.codigo AND f.tipo = 'V'
        JOIN venda v ON v.codigo = f.codvnd AND v.cancelado IS NULL
        LEFT JOIN at_pedido p ON p.codigo = v.codigo
        -- A return names one row for all equal lines.
        CROSS JOIN LATERAL (SELECT l.codigo, l.unemb, count(*) AS linhas, sum(l.liquido) AS liquido,
                                   sum(l.quant) AS quant, sum()",
                                                  {vendas})
                                            + DevolvidoDoMovimento("v.codigo", "l.chavepri") + R"() AS devolvida
                            FROM linhas_da_venda(v.codigo) l
                            GROUP BY l.codigo, l.unemb, l.fatorve, l.grade, l.cor, l.lote, l.unitario
                            HAVING sum(l.quant) <> 0) r
        JOIN estoque e ON e.codigo = r.codigo
        GROUP BY 1, 2, 3, v.codigo, p.codigo, e.tipo, 6)")) {
        // The invoice's figures and the order's value repeat on each row and are simply assigned;
        // the lines' figures differ from row to row and must be added.
        Nota& nota = notas[linha["codigo"].inteiro()];
        nota.impostos = linha["impostos"].valor();
        nota.declarado = linha["declarado"].valor();
        Cobranca& pedido = nota.pedidos[linha["venda"].inteiro()];
        pedido.valor = linha["valor"].valor();
        pedido.linhas += linha["liquido"].valor();
        pedido.quantas += linha["linhas"].inteiro();
        // linhas has already taken in the service, so the order is no longer whole and daNota
        // charges only a share.
        if (!ServicoForaDaNota(linha["tipo"].texto(), linha["un"].texto()))
            pedido.naNota += linha["ficou"].valor();
    }
    return notas;
}

struct Soma {
    Currency cobrado, folga;
};

// Taken over all the orders together, because the invoice declares a single total for them.
Soma somaDe(const Nota& nota)
{
    Soma soma;
    for (const auto& [venda, pedido] : nota.pedidos) {
        soma.cobrado += pedido.daNota();
        soma.folga += pedido.folga();
    }
    return soma;
}

/// 0 for a charge that the invoice covers.
Currency alemDe(const Nota& nota)
{
    // The slack only decides whether there is an excess, and is not deducted from it. Against
    // 100.00 declared with a slack of 0.02, a charge of 100.02 gives 0 and one of 100.05 gives
    // 0.05.
    const auto [cobrado, folga] = somaDe(nota);
    return cobrado > nota.declarado + folga ? cobrado - nota.declarado : Currency();
}

/// That order's share of the taxes; 0 for a charge that takes them in, and for a bonus, which is never charged.
Currency impostosForaDe(const Nota& nota, const Cobranca& pedido)
{
    const auto [cobrado, folga] = somaDe(nota);
    const Currency falta = nota.declarado - cobrado;
    // A shortfall within the slack is mere rounding. The test for zero also protects the division
    // below.
    if (cobrado == 0 || falta <= folga)
        return 0;
    // Never more than the invoice's taxes, since a larger shortfall has other causes. With 110.00
    // declared, 10.00 of it taxes, and 100.00 charged, an order of 60.00 bears 6.00; if only 4.00
    // were lacking, it would bear 2.40.
    return RoundToCurr(2, (falta + folga >= nota.impostos ? nota.impostos : falta) * pedido.daNota() / cobrado);
}

} // namespace

QMap<int, Currency> CobradoAlemDaNota(Banco& banco, const QList<int>& vendas)
{
    // Sending an invoice evens the instalments out to it, so only an order that was changed since charges more.
    const QString mudouDepois = " AND (n.nfe_sit = 'A' OR EXISTS (SELECT FROM docversao WHERE tipo = 'PEDIDO' "
                                "AND codigo = k.codigo AND dtstatus > n.dtstatus))";
    QMap<int, Currency> excessos;
    // The extra condition applies only when the instalments follow the invoice; otherwise
    // notaDoFaturamento alone selects.
    for (const auto& [venda, nota] :
         leNotas(banco, vendas, notaDoFaturamento + (tConfig::ParcelasSeguemNFe() ? mudouDepois : QString()))) {
        // A sale without an excess is absent from the map.
        if (const Currency excesso = alemDe(nota); excesso > 0)
            excessos[venda] = excesso;
    }
    return excessos;
}

Currency CobradoAlemDaNota(Banco& banco, int venda, Currency valor)
{
    std::map<int, Nota> notas = leNotas(banco, {venda});
    // Without an authorised invoice there is no limit to exceed.
    if (notas.empty())
        return 0;
    // Only this sale's value is replaced; other orders on the same invoice keep theirs.
    notas[venda].pedidos[venda].valor = valor;
    return alemDe(notas[venda]);
}

bool CobraTodaANota(Banco& banco, int venda, Currency valor, Currency foraDela)
{
    std::map<int, Nota> notas = leNotas(banco, {venda});
    // With no authorised invoice the answer is false, as there is nothing to cover.
    if (notas.empty())
        return false;
    Nota& nota = notas[venda];
    nota.pedidos[venda].valor = valor;
    // Lowers this order's share: with 100.00 charged for lines of 100.00, a foraDela of 20.00
    // leaves 80.00 to count.
    nota.pedidos[venda].naNota -= foraDela;
    const auto [cobrado, folga] = somaDe(nota);
    // Here the slack favours the charge, so a few cents lost to rounding still cover the invoice.
    return cobrado + folga >= nota.declarado;
}

/// An invoice may be of several orders, and its items in packages.
QMap<int, DiferencasDaNota> MercadoriaForaDaNota(Banco& banco, const QList<int>& vendas)
{
    QMap<int, DiferencasDaNota> pedidos;
    // Sums what was sold, less closed returns, less what the invoice states in stock units. With
    // 10 sold, 2 returned and one package of 6 invoiced, 2 are left over. UNION ALL is needed, as
    // a plain UNION would merge equal rows and lose their quantities. A negative result, where the
    // invoice states more than the orders, is kept only while the invoice is not authorised; IS
    // DISTINCT FROM lets a null status count as that.
    for (const Linha& linha : banco.AbreSQL(Sql(R"(
        SELECT k.codigo, m.codigo AS produto, max(e.tipo) AS tipo, max(e.un) AS un, sum(m.quant) AS quant
        FROM unnest($1::integer[]) k (codigo)
        JOIN LATERAL usp_NfVinculada(k.codigo) n ON )"
                                                    + notaDoFaturamento + R"(
        CROSS JOIN LATERAL (
            SELECT r.codigo, r.quant
            FROM fc_nfref f CROSS JOIN linhas_da_venda(f.codvnd) r
            WHERE f.codnf = n.codigo AND f.tipo = 'V'
            UNION ALL
            SELECT r.codigo, -r.quant
            FROM fc_nfref f JOIN devoluc d ON d.nvenda = f.codvnd AND d.posicao = 'F'
            JOIN razaloja r ON r.processo = d.codigo::text AND r.movto = 'DV'
            WHERE f.codnf = n.codigo AND f.tipo = 'V'
            UNION ALL
            SELECT i.codprod, -i.quant * f.fator
            FROM fc_nfi i CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f WHERE i.codigo = n.codigo) m
        JOIN estoque e ON e.codigo = m.codigo
        GROUP BY k.codigo, m.codigo
        HAVING sum(m.quant) > 0 OR sum(m.quant) < 0 AND bool_and(n.nfe_sit IS DISTINCT FROM 'A'))",
                                                {vendas}))) {
        if (!ServicoForaDaNota(linha["tipo"].texto(), linha["un"].texto()))
            pedidos[linha["codigo"].inteiro()][linha["produto"].inteiro()] = linha["quant"].valor();
    }
    return pedidos;
}

QMap<int, Currency> ImpostosNaoCobrados(Banco& banco, const QList<int>& vendas)
{
    QMap<int, Currency> impostos;
    // Selects by model and not by status, so an invoice that is not yet authorised counts too.
    for (const auto& [venda, nota] : leNotas(banco, vendas, "n.modelo = '55'")) {
        // The invoice may list other orders while this sale has no rows of its own, so the entry
        // is looked up and not created.
        const auto pedido = nota.pedidos.find(venda);
        if (const Currency valor = pedido == nota.pedidos.end() ? 0 : impostosForaDe(nota, pedido->second); valor > 0)
            impostos[venda] = valor;
    }
    return impostos;
}

void RecusaCobrancaAlemDaNota(Banco& banco, int venda, bool faturado, std::optional<Currency> valor, Currency acrescimo)
{
    // With a value the charge is tested as if it were already made; without one, the stored charge
    // is tested. If there is no invoice, the indexing creates an empty Nota, whose excess is 0.
    const Currency excesso = valor ? CobradoAlemDaNota(banco, venda, *valor) : alemDe(leNotas(banco, {venda})[venda]);
    if (excesso <= 0)
        return;
    // Can be dereferenced because an excess above 0 implies a linked invoice.
    const Linha nota = *banco.linha("SELECT numero, frete FROM usp_NfVinculada($1)", {venda});
    const QString numero = nota["numero"].texto();
    // Freight is taken as the cause only when the excess fits in both the surcharge and the
    // freight. With a surcharge of 30.00 and freight of 25.00, an excess of 25.00 gets this
    // message and one of 28.00 gets the general one.
    if (const Currency frete = nota["frete"].valor(); excesso <= std::min(acrescimo, frete)) {
        throw Erro("A NF-e nº " + numero + " tem R$ " + CurrToStr2(frete)
                   + " de frete, que o fechamento não cobra.\nRetire o acréscimo, e cobre o frete em "
                   + Caminho::lancamentoAvulsoAReceber + ".");
    }
    // The way out depends on faturado: a billed order already has a debit to cancel, while one
    // still being closed can change its surcharge or discount.
    throw Erro("A NF-e nº " + numero + " do pedido já foi autorizada.\nNão é possível cobrar mais do que ela declara: "
               + (faturado ? "cancele o débito do pedido no extrato do cliente e feche-o pelo valor dela."
                           : "retire o acréscimo, ou reponha o desconto.")
               + "\nO valor cobrado passa dela em R$ " + CurrToStr2(excesso) + "."
               + (faturado ? ""
                           : "\nSe falta entregar mercadoria, devolva-a com F4 no fechamento, e lance outro pedido "
                             "para ela.\nNão gere crédito dela: baixe o valor a receber."));
}
