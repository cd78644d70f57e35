/*
 * Reads a product's balances and shapes them for the balance screens, from estqt with its store
 * and deposit quantities, or from estlocqt by location. SaldosPorFilial turns the sorted rows of
 * consultaSaldos into one row per size, colour or lot, with a column for each store given. A row
 * so made can go back to InformaLojaEDeposito, together with the same QuebraDoSaldo, since its key
 * means nothing without it. CarregaSaldosPorLocal starts from est_PegaSaldoEstoque, because the
 * store counts as location 0.
 */
#include "stock/Saldos.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "stock/Locais.h"
#include "stock/TelasDeEstoque.h"

namespace {

// The word goes straight into the SQL text as a column of estqt and, for sizes and colours, also
// as the name of their table, so it must stay a fixed identifier and never come from input.
QString colunaDa(QuebraDoSaldo quebra)
{
    return quebra == QuebraDoSaldo::Lote ? "lote" : quebra == QuebraDoSaldo::Grade ? "grade" : "cor";
}

// The order is part of the contract: SaldosPorFilial needs the rows of one code side by side. The
// final g.codigo keeps apart two lots of the same name and validity. With MultiLojas() on,
// inactive stores are left out; with it off, they count too.
Resultado consultaSaldos(Banco& banco, int produto, QuebraDoSaldo quebra)
{
    const bool porLote = quebra == QuebraDoSaldo::Lote;
    return banco.AbreSQL(
        Sql(QString("SELECT g.codigo, g.nome, %3 AS dtvalid, q.codfil, sum(q.qtl + q.qtd) AS saldo FROM estqt q "
                    "LEFT JOIN %1 g ON g.codigo = q.%2 LEFT JOIN filiais f ON f.codigo = q.codfil "
                    "WHERE q.codprod = $1 AND (NOT $2 OR f.inativo = '0') "
                    "GROUP BY g.codigo, q.codfil ORDER BY sem_acento(g.nome) NULLS FIRST, 3 NULLS FIRST, g.codigo")
                .arg(porLote ? "estlote" : colunaDa(quebra), colunaDa(quebra), porLote ? "g.dtvalid" : "NULL::date"),
            {produto, MultiLojas()}));
}

QString descricaoDe(const Linha& saldo)
{
    // For sizes and colours the query gives a null date, so the name stands alone.
    const QString nome = saldo["nome"].texto().trimmed();
    return saldo["dtvalid"].nulo() ? nome : nome + " (" + FormataData(saldo["dtvalid"].data()) + ")";
}

} // namespace

Currency est_PegaSaldoEstoque(Banco& banco, int produto, const QString& local)
{
    if (local == Estoque::loja || local == Estoque::deposito) {
        return banco
            .escalar("SELECT sum(CASE WHEN $3 THEN qtl ELSE qtd END) FROM estqt WHERE codprod = $1 AND codfil = $2",
                     {produto, CodFilialAtual(), local == Estoque::loja})
            .valor();
    }
    if (!tConfig::EstQuantLoc())
        AbortaComMsg("Parâmetro inválido ao verificar saldo em estoque: '" + local + "'.");
    // Location 0 is the store itself, whose balance is read from estqt; the call ends in the first
    // branch.
    if (NumeroDoLocal(local) == 0)
        return est_PegaSaldoEstoque(banco, produto, Estoque::loja);
    return banco
        .escalar("SELECT quantd FROM estlocqt WHERE codprod = $1 AND codfil = $2 AND codloc = $3",
                 {produto, CodFilialAtual(), NumeroDoLocal(local)})
        .valor();
}

QString est_SeAMercadoriaEstaAi()
{
    return tConfig::EstEstoqueDeposito()
        ? QString()
        : "\nSe a mercadoria está aí, finalize a compra dela, ou conte-a em " + Caminho::balanco + ".";
}

void est_ExibeSaldos(int produto)
{
    if (produto <= 0)
        AbortaComMsg("Registro para consulta de saldos em estoque não selecionado.");
    if (tConfig::EstQuantLoc())
        AbreTela(TelaSaldoPorLocal{produto});
    else
        AbreTela(TelaSaldoGradeCor{produto});
}

ResumoDoProduto CarregaResumoDoProduto(Banco& banco, int produto)
{
    const auto linha =
        banco.linha("SELECT e.nome, e.un, e.lote, concat_ws(' :: ', g.nome, s.nome) AS grupo, "
                    "  gen.codigo || '.' || gen.nome AS genero FROM estoque e "
                    "LEFT JOIN subgrupo s ON s.codigo = e.subgrupo LEFT JOIN grupo g ON g.codigo = s.grupo "
                    "LEFT JOIN estgen gen ON gen.codigo = e.estgen WHERE e.codigo = $1",
                    {produto});
    // An unknown code is no failure: the summary comes back with the code alone.
    if (!linha)
        return {.codigo = produto};
    return {.codigo = produto,
            .nome = (*linha)["nome"].texto().trimmed(),
            .un = (*linha)["un"].texto().trimmed(),
            .lote = tConfig::EstLote() && (*linha)["lote"].logico(),
            .grupo = (*linha)["grupo"].texto(),
            .genero = (*linha)["genero"].texto()};
}

QList<FilialAtiva> FiliaisAtivas(Banco& banco)
{
    QList<FilialAtiva> filiais;
    for (const Linha& f : banco.AbreSQL("SELECT codigo, sigla, nome FROM filiais WHERE inativo = '0' ORDER BY codigo"))
        filiais << FilialAtiva{f["codigo"].inteiro(), f["sigla"].texto().trimmed(), f["nome"].texto().trimmed()};
    return filiais;
}

// With stores 1 and 3, the rows (lot 7, store 1, 5), (lot 7, store 3, 2) and (lot 9, store 3, 4)
// give lot 7 a total of 7 in [5, 2], lot 9 a total of 4 in [0, 4], and a last row of 11 in [5, 6].
QList<SaldoPorFilial> SaldosPorFilial(Banco& banco, int produto, QuebraDoSaldo quebra,
                                      const QList<FilialAtiva>& filiais)
{
    const StatusEmCurso status("Aguarde...");
    const QList<Currency> zeros(filiais.size());
    QList<SaldoPorFilial> saldos;
    SaldoPorFilial totais{.descricao = "Total", .porFilial = zeros};
    for (const Linha& linha : consultaSaldos(banco, produto, quebra)) {
        const int chave = linha["codigo"].inteiro();
        // Only the last key is compared, which is enough because the query keeps equal keys
        // together.
        if (saldos.isEmpty() || saldos.last().chave != chave)
            saldos << SaldoPorFilial{.chave = chave, .descricao = descricaoDe(linha), .porFilial = zeros};
        const auto filial = std::ranges::find(filiais, linha["codfil"].inteiro(), &FilialAtiva::codigo);
        // An empty list of stores means that no columns are wanted, so an unknown store is no
        // error then and only the totals are summed.
        if (filial == filiais.end() && !filiais.isEmpty()) {
            MsgAtencao("Registro de Filial não encontrado.\nCódigo: " + linha["codfil"].texto());
            break;
        }
        for (SaldoPorFilial* soma : {&saldos.last(), &totais}) {
            soma->total += linha["saldo"].valor();
            if (filial != filiais.end())
                soma->porFilial[filial - filiais.begin()] += linha["saldo"].valor();
        }
    }
    // A single row would only be repeated by its totals.
    if (saldos.size() > 1)
        saldos << totais;
    return saldos;
}

void InformaLojaEDeposito(Banco& banco, int produto, QuebraDoSaldo quebra, const SaldoPorFilial& saldo, int filial)
{
    Sql consulta("SELECT sum(qtl) AS qtl, sum(qtd) AS qtd FROM estqt WHERE codprod = $1 AND codfil = $2",
                 {produto, filial});
    // Key 0 adds no condition, so the row of totals shows the product's whole quantity at that
    // store.
    if (saldo.chave != 0)
        consulta += Sql("AND " + colunaDa(quebra) + " = $1", {saldo.chave});
    // A sum without GROUP BY gives exactly one row even when nothing matches, so the first one is
    // there to take.
    const Linha soma = banco.AbreSQL(consulta)[0];
    Alo("Local de Estoque\n" + (saldo.descricao.isEmpty() ? QString() : "Descrição:  " + saldo.descricao + "\n")
        + "\n    Loja:  " + fCurrStr(3, soma["qtl"].valor()) + "\n    Depósito:  " + fCurrStr(3, soma["qtd"].valor()));
}

SaldosPorLocal CarregaSaldosPorLocal(Banco& banco, int produto)
{
    QMap<int, Currency> porLocal{{0, est_PegaSaldoEstoque(banco, produto, Estoque::loja)}};
    for (const Linha& linha : banco.AbreSQL("SELECT codloc, quantd FROM estlocqt WHERE codprod = $1 AND codfil = $2",
                                            {produto, CodFilialAtual()}))
        porLocal[linha["codloc"].inteiro()] += linha["quantd"].valor();

    // The total comes from the map and not from the list below, which only has registered
    // locations. With 5 in location 0, 2 in 3 and 1 in an unregistered 8, it is 8 while the rows
    // add up to 7.
    SaldosPorLocal saldos{.total = std::accumulate(porLocal.begin(), porLocal.end(), Currency())};
    for (const QString& local : est_CarregaLocaisEstoque(banco))
        saldos.locais << SaldoDoLocal{local, porLocal.value(NumeroDoLocal(local))};
    return saldos;
}
