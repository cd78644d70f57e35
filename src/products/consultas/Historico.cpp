/*
 * Lists the latest stock postings of a product in a period and opens the document behind one of
 * them. The list is built from a condition assembled filter by filter and is cut at a fixed size;
 * when older postings are left out, `desde` tells how far back it reaches. Opening a document
 * starts from a row with the `movto`, `processo` and `info` columns that the list provides, and
 * picks the screen by the first and the number from one of the others.
 */
#include "products/consultas/Historico.h"

#include "core/Configuracao.h"
#include "platform/Formatos.h"
#include "stock/Lancamento.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeMovimentacao.h"

namespace {

// Gives every screen type the same plain function signature, so that they fit in one map. The type
// must be constructible from a number in braces.
template <class Tela>
void abre(int numero)
{
    AbreTela(Tela{numero});
}

/// The purchase that a posting names; 0 when it is gone.
int compraDe(Banco& banco, const Linha& lancamento)
{
    const StatusEmCurso status("Aguarde, processando...");
    return banco
        .escalar("SELECT codigo FROM compra WHERE codigo = $1", {StrToInt2(lancamento["info"].texto().trimmed())})
        .inteiro();
}

bool ehPedido(Banco& banco, int venda)
{
    return banco.linha("SELECT 1 FROM venda WHERE codigo = $1 AND flagvnd = 'PE'", {venda}).has_value();
}

} // namespace

LancamentosDoProduto HistoricoDoProduto(Banco& banco, const FiltroDoHistorico& filtro)
{
    constexpr int maximo = 800;
    // Each piece of SQL numbers its own parameters from $1, here and in the filters added below.
    // The end date goes up to the start of the next day, so postings at any hour of the last day
    // are included.
    Sql condicao("r.codigo = $1 AND r.codfil = $2 AND r.data >= $3 AND r.data < $4::date + 1 AND r.tipo = $5",
                 {filtro.produto, filtro.filial, filtro.inicio, filtro.fim, filtro.tipo});
    for (const auto& [coluna, codigo] :
         {std::pair{"r.grade = $1", filtro.grade}, {"r.cor = $1", filtro.cor}, {"r.lote = $1", filtro.lote}}) {
        // Zero means that the filter is not in use.
        if (codigo > 0)
            condicao.e(Sql(coluna, {codigo}));
    }
    // Whole codes, not their beginning: the planner then takes a best-seller's few purchases, the latest first, from
    // the index that leaves out its sales.
    if (!filtro.movto.isEmpty())
        condicao.e(Sql("r.movto = ANY ($1)", {QStringList{filtro.movto, MovtoDoEstorno(filtro.movto)}}));
    // Shared by the list and by the query for its limit, which must agree on the order. `chavepri`
    // settles ties between postings of the same date, so an offset falls on the same row in both.
    const Sql osUltimos = Sql("FROM razaloja r") + condicao.comoWhere() + "ORDER BY r.data DESC, r.chavepri DESC";

    LancamentosDoProduto historico;
    // The limit is applied in the inner query, so names are looked up only for the rows kept.
    // `descacres` belongs to the whole posting: with a unit price of 10, a quantity of -4 and 2 of
    // addition, `unitario` is 10 + 2/4 = 10.5 and `valortot` is -40 - 2 = -42. `nullif` avoids a
    // division by zero quantity. The kept rows are then sorted by `chavepri` alone, unless a size
    // or colour was chosen.
    historico.linhas = banco.AbreSQL(Sql("SELECT r.chavepri, r.data, r.movto, r.processo, r.quant, r.saldo,")
                                     + (tConfig::EstGradeCor() ? "gr.nome AS grade, cr.nome AS cor," : "") + R"(
               round(r.unitario + coalesce(r.descacres / nullif(abs(r.quant), 0), 0), 4) AS unitario,
               round(r.unitario * r.quant + r.descacres * sign(r.quant), 4) AS valortot,
               r.lote, r.coduser || '.' || u.nome AS usuario, r.codfil, r.info
        FROM (SELECT r.*)" + osUltimos
                                     + Sql("LIMIT $1) r", {maximo}) + R"(
        LEFT JOIN grade gr ON gr.codigo = r.grade
        LEFT JOIN cor cr ON cr.codigo = r.cor
        LEFT JOIN usuario u ON u.codigo = r.coduser)"
                                     + (filtro.grade == 0 && filtro.cor == 0 ? "ORDER BY" : "ORDER BY r.data DESC,")
                                     + "r.chavepri DESC");
    // A full list may be complete or cut. Skipping 799 rows and asking for two brings the 800th
    // and, if there is one, the 801st. Two rows mean that something was left out, and `desde` gets
    // the date of the 800th; with exactly 800 postings it is not set.
    if (historico.linhas.tamanho() == maximo) {
        const Resultado limite =
            banco.AbreSQL(Sql("SELECT r.data") + osUltimos + Sql("OFFSET $1 LIMIT 2", {maximo - 1}));
        if (limite.tamanho() == 2)
            historico.desde = limite[0]["data"].dataHora();
    }
    return historico;
}

void AbreDocumentoDoLancamento(Banco& banco, const Linha& lancamento)
{
    using namespace MovtoEstoque;
    static const QString vendaDesfeita = MovtoDoEstorno(venda);
    static const QMap<QString, void (*)(int)> telas{{venda, abre<TelaVendaOuPedido>},
                                                    {vendaDesfeita, abre<TelaVendaOuPedido>},
                                                    {MovtoInterno::desfeito, abre<TelaVendaOuPedido>},
                                                    {MovtoInterno::lancado, abre<TelaMovInterna>},
                                                    {carcaca, abre<TelaMovAbate>},
                                                    {parteDaCarcaca, abre<TelaMovAbate>},
                                                    {consignacao, abre<TelaConsignacao>},
                                                    {producao, abre<TelaOrdemProducao>},
                                                    {transferencia, abre<TelaTransferencia>},
                                                    {compra, abre<TelaRecebimentoCompra>}};
    const QString movto = lancamento["movto"].texto().trimmed();
    // A purchase is numbered in `info` and is looked up first, so one that is gone gives 0 and is
    // refused below. The others use `processo` as it stands.
    const int numero =
        movto == compra ? compraDe(banco, lancamento) : StrToInt2(lancamento["processo"].texto().trimmed());
    // With no number those screens would start a new document.
    if (!telas.contains(movto) || numero <= 0 || (movto == vendaDesfeita && ehPedido(banco, numero)))
        AbortaComMsg("Não é possível visualizar o processo do registro selecionado.");
    // The check above must come first: for a missing key the map would return a null function
    // pointer.
    telas[movto](numero);
}
