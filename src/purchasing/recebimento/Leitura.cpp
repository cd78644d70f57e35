/*
 * Rebuilds a stored purchase in memory from its header row, its lines, their lots and sizes, and
 * the invoice file kept beside it. `CarregaRecebimento` drives the reading inside one snapshot
 * transaction, and the helpers turn rows into fields. The lines must be read before their parts,
 * which find their line through `seq`. The open-purchases condition at the end stands apart and is
 * meant to be joined into other queries.
 */
#include "purchasing/recebimento/Leitura.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "purchasing/recebimento/Colunas.h"
#include "stock/Locais.h"

namespace {

// Keeps a null cell apart from a stored zero. `valorIcms()` and its like take the invoice's figure
// when there is one, even if it is 0, and calculate when there is none.
std::optional<Currency> valorSeHouver(const Celula& celula)
{
    return celula.nulo() ? std::nullopt : std::optional(celula.valor());
}

// Expects a row of the lines' query, with the joined names `nome`, `nomegrade` and `nomecor`
// besides the line's own columns.
ItemDeCompra leItem(const Linha& linha, const QStringList& locais)
{
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
    // A stored CFOP of 0 means none and becomes an empty text, so that no line shows "0" as its
    // code.
    ItemDeCompra item{.codprod = linha["codprod"].inteiro(),
                      .nome = texto("nome"),
                      .un = texto("un"),
                      .emUnidades = linha["emunidades"].logico(),
                      .eanEmb = texto("eanemb"),
                      .cfop = linha["cfop"].inteiro() == 0 ? QString() : texto("cfop"),
                      .cst = texto("cst"),
                      .motivoDeson = texto("motivo_deson"),
                      .codre = texto("codre"),
                      .codreManual = linha["codre_auto"].logico(),
                      .cstVenda = texto("cstprod"),
                      .aliqVenda = linha["icmprod"].inteiro(),
                      .descComp = texto("desc_comp")};
    // The tables in `ColunasDaCompra` pair a column with a member, so an amount added there is
    // read here without further code.
    for (const auto& [coluna, campo] : ColunasDaCompra::doItem)
        item.*campo = linha[coluna].valor();
    // The stored factor counts as the proposed one, so a line just loaded does not look as if its
    // factor had been changed.
    item.fatorProposto = item.fator;
    for (const auto& [coluna, campo] : ColunasDaCompra::daNota)
        item.daNota.*campo = valorSeHouver(linha[coluna]);
    // The row has the location's number, while the line keeps the text of the list. A number that
    // is not in the list sets no location.
    for (const QString& local : locais) {
        if (NumeroDoLocal(local) == linha["localdep"].inteiro())
            item.local = local;
    }
    // A line that has a size in its own columns becomes one part with the line's whole quantity in
    // stock units, and its name gains the size and colour, as in "Camisa [M/Azul]".
    if (linha["grade"].inteiro() > 0) {
        item.nome += " [" + texto("nomegrade") + "/" + texto("nomecor") + "]";
        item.partes.gradesCor = {
            {linha["grade"].inteiro(), linha["cor"].inteiro(), texto("nomegrade"), texto("nomecor"), item.unidades()}};
    }
    return item;
}

/// The lots and sizes of an archived purchase's lines, by their `seq`. Those deleted since are left out.
Sql partesDosItens(int compra)
{
    // `WITH ORDINALITY` numbers the entries of the JSON array, so the parts come back in the order
    // they were written. An entry has either a lot or a size, hence the null tests, and a colour
    // of 0 or null means none and needs no record. A line with an empty array gives no rows.
    return {R"(
        SELECT i.seq, p.* FROM icompra i
        CROSS JOIN LATERAL ROWS FROM (
            jsonb_to_recordset(i.partes) AS (lote integer, grade integer, cor integer, quant numeric)
        ) WITH ORDINALITY p (lote, grade, cor, quant, ordem)
        WHERE i.codigo = $1 AND (p.lote IS NULL OR EXISTS (SELECT FROM estlote WHERE codigo = p.lote))
          AND (p.grade IS NULL OR EXISTS (SELECT FROM grade WHERE codigo = p.grade))
          AND (coalesce(p.cor, 0) = 0 OR EXISTS (SELECT FROM cor WHERE codigo = p.cor))
        ORDER BY i.seq, p.ordem)",
            {compra}};
}

// Older references begin with letters: "NT" becomes "99" and "NF" becomes "01". Other prefixes are
// the model already, so "55-000000123" gives "55".
QString modeloDe(const QString& refcia)
{
    static const QMap<QString, QString> antigos{{"NT", "99"}, {"NF", "01"}};
    return antigos.value(refcia.left(2), refcia.left(2));
}

// Does nothing for a purchase without a file. The bytes travel as hexadecimal text and are decoded
// here. Where no entry date was proposed, the day of the last status stands in for it, and
// `chegadaIncerta()` compares the entry date with that.
void leXml(Banco& banco, Recebimento& lido)
{
    const auto xml =
        banco.linha("SELECT x.nome, encode(x.conteudo, 'hex'), coalesce(x.entradaproposta, c.dtstatus::date) "
                    "FROM compraxml x JOIN compra c USING (codigo) WHERE codigo = $1",
                    {lido.codigo});
    if (!xml)
        return;
    lido.xml = {(*xml)[0].texto(), QByteArray::fromHex((*xml)[1].texto().toLatin1())};
    lido.entradaProposta = (*xml)[2].data();
}

} // namespace

Recebimento CarregaRecebimento(Banco& banco, int compra)
{
    const auto versao = std::make_shared<VersaoDeDocumento>(banco, TipoDeDocumento::Compra, compra);
    // The header and the lines of one moment, should another workstation be saving it.
    Transacao retrato(banco, Transacao::Modo::Retrato);
    const auto achada = banco.linha("SELECT * FROM compra WHERE codigo = $1", {compra});
    if (!achada)
        AbortaComMsg("Registro não encontrado.");
    const Linha& linha = *achada;
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };

    // The reference is cut by position: in "55-000000123" the number starts at offset 3 and has
    // nine digits, giving 123. A stock other than the shop's is read as the deposit, and the two
    // flags against updating are set by "0" alone, so an empty column leaves the updates on.
    Recebimento lido{.codigo = compra,
                     .versao = versao,
                     .posicao = texto("posicao"),
                     .pedido = linha["npedido"].inteiro(),
                     .supervisorFornec = linha["supfornecped"].inteiro(),
                     .modelo = modeloDe(texto("refcia")),
                     .numero = StrToInt2(texto("refcia").mid(3, 9)),
                     .serie = texto("serie"),
                     .emissao = linha["emissao"].data(),
                     .dtEntrada = linha["dtentrada"].data(),
                     .crt = StrToInt2(texto("crt")),
                     .chave = texto("chavenfe"),
                     .notasReferidas = texto("nferef"),
                     .estoque = texto("estoque") == Estoque::loja ? Estoque::loja : Estoque::deposito,
                     .obs = texto("obs"),
                     .semCampo = linha["semcampo"].valor(),
                     .icmsRet = linha["icmsret"].valor(),
                     .freteC = linha["fretec"].valor(),
                     .outrosCustos = linha["outroscustos"].valor(),
                     .modoFrete = texto("modofrete"),
                     .naoAtualizaCusto = texto("atucustoitem") == "0",
                     .naoAtualizaEstoque = texto("atuestoque") == "0"};
    leXml(banco, lido);
    // A payment or freight mode other than these leaves the field at its default instead of
    // carrying an unknown code along.
    if (QStringList{PagtoCompra::prazo, PagtoCompra::bonificado}.contains(texto("pagto")))
        lido.pagto = texto("pagto");
    if (QStringList{RateioFrete::peso, RateioFrete::quantidade}.contains(texto("ratfretec")))
        lido.rateioFrete = texto("ratfretec");
    for (const auto& [coluna, campo] : ColunasDaCompra::dosTotais)
        lido.declarado.*campo = linha[coluna].valor();
    // The supplier may have been deleted since. The purchase still loads then, with the supplier
    // left blank.
    if (banco.linha("SELECT FROM cliente WHERE codigo = $1", {linha["fornec"].inteiro()}))
        lido.fornecedor.Seek(banco, linha["fornec"].inteiro());

    const QStringList locais = est_CarregaLocaisEstoque(banco);
    // The left joins keep a line whose product, size or colour no longer exists; inner joins would
    // drop it, and its amounts would be missing from the sums.
    const std::vector<Resultado> itens =
        banco.AbreVarias({Sql("SELECT i.*, e.nome, g.nome AS nomegrade, c.nome AS nomecor FROM icompra i "
                              "LEFT JOIN estoque e ON e.codigo = i.codprod LEFT JOIN grade g ON g.codigo = i.grade "
                              "LEFT JOIN cor c ON c.codigo = i.cor WHERE i.codigo = $1 ORDER BY i.seq",
                              {compra}),
                          partesDosItens(compra)});
    // `seq` need not match a position in the vector, so the place of each line is noted as it is
    // added.
    QHash<int, size_t> indices;
    for (const Linha& item : itens[0]) {
        indices[item["seq"].inteiro()] = lido.itens.size();
        lido.itens.push_back(leItem(item, locais));
    }
    // Both results come from the same snapshot, so the line of each part is in `indices`. An
    // unknown `seq` would read as 0 there and put the part on the first line.
    for (const Linha& parte : itens[1]) {
        b_ItensLancSeq& partes = lido.itens[indices[parte["seq"].inteiro()]].partes;
        if (parte["lote"].nulo())
            partes.gradesCor << b_GradesCorItem{
                .grade = parte["grade"].inteiro(), .cor = parte["cor"].inteiro(), .quant = parte["quant"].valor()};
        else
            partes.lotes << b_LoteItem{.lote = parte["lote"].inteiro(), .quant = parte["quant"].valor()};
    }
    return lido;
}

// The text names the table `compra` and takes `$1`, so the query it joins must not give that table
// an alias.
Sql ComprasEmAberto()
{
    return {"compra.posicao IN ('A', 'I') AND compra.codfil = $1", {CodFilialAtual()}};
}
