/*
 * Finds the stock ledger rows that a sale wrote and builds the opposite entries that undo them. A
 * shared query selects the rows and each becomes an entry with its quantity negated, which is
 * either handed back to the caller or posted here. Goods on order have a query of their own,
 * because their reserve is undone under the order's code and not the sale's.
 */
#include "sales/Razao.h"

#include "core/Configuracao.h"

namespace {

// The condition may name `r` and `d`. It follows an AND, so an OR inside it needs its own
// parentheses. ORDER BY comes last so that a caller can append a lock clause.
Sql linhasDeVenda(const Sql& condicao)
{
    return "SELECT r.*, d.locdep FROM razaloja r LEFT JOIN razalocdep d ON d.chavepri = r.chavepri "
           "WHERE linha_de_venda(r) AND"
        + condicao + "ORDER BY r.chavepri";
}

} // namespace

bool PedeLocalDeBaixa()
{
    return tConfig::ModoAtacado() && tConfig::EstQuantLoc() && ConfigLigada("AtPedirEstoqueDeBaixa");
}

QString LugarDoMovimento(const Linha& linha)
{
    // With locations in use, a row with `locdep` 3 and `tipo` L goes to location 3; with them off,
    // the same row goes to L.
    return linha[tConfig::EstQuantLoc() && linha["locdep"].inteiro() > 0 ? "locdep" : "tipo"].texto();
}

LancamentoEstoque EstornoDe(const Linha& linha, const QString& movto)
{
    // Only the quantity changes sign: a sale row of -2 gives an entry of 2. Price and discount
    // keep theirs.
    return {.codigo = linha["codigo"].inteiro(),
            .movto = movto,
            .docto = linha["processo"].texto(),
            .quant = -linha["quant"].valor(),
            .grade = linha["grade"].inteiro(),
            .cor = linha["cor"].inteiro(),
            .lote = linha["lote"].inteiro(),
            .unitario = linha["unitario"].valor(),
            .descAcres = linha["descacres"].valor(),
            .tipo = LugarDoMovimento(linha),
            .filial = linha["codfil"].inteiro()};
}

QList<LancamentoEstoque> EstornosDe(Banco& banco, const Sql& condicao)
{
    // Nothing is posted or locked here; the caller has to post the list.
    QList<LancamentoEstoque> estornos;
    for (const Linha& linha : banco.AbreSQL(linhasDeVenda(condicao)))
        estornos << EstornoDe(linha, MovtoDoEstorno(MovtoEstoque::venda));
    return estornos;
}

int CancelaEncomendas(Banco& banco, const Sql& condicao, int supervisor)
{
    // The status test makes a second call find nothing to cancel, and the lock holds the orders
    // until their new status is written.
    const Resultado encomendas =
        banco.AbreSQL(Sql("SELECT n.codigo, n.codprod, n.quant, r.unitario, r.grade, r.cor, r.lote, r.codfil, r.tipo, "
                          "d.locdep FROM estencomenda n JOIN razaloja r ON r.chavepri = n.razaloja "
                          "LEFT JOIN razalocdep d ON d.chavepri = r.chavepri WHERE n.status = 'P' AND")
                      + condicao + "ORDER BY n.codigo FOR UPDATE OF n");
    for (const Linha& encomenda : encomendas) {
        banco.ExecutaSQL("UPDATE estencomenda SET status = 'C', dtstatus = $2, useratu = $3 WHERE codigo = $1",
                         {encomenda["codigo"].inteiro(), Agora(), supervisor});
        // Size, colour, lot and place come from the sale's ledger row, so that the reserve is
        // released where it was made.
        est_LancaEstoque(banco,
                         {.codigo = encomenda["codprod"].inteiro(),
                          .movto = MovtoDoEstorno(MovtoEstoque::encomenda),
                          .docto = encomenda["codigo"].texto(),
                          .quant = -encomenda["quant"].valor(),
                          .grade = encomenda["grade"].inteiro(),
                          .cor = encomenda["cor"].inteiro(),
                          .lote = encomenda["lote"].inteiro(),
                          .unitario = encomenda["unitario"].valor(),
                          .tipo = LugarDoMovimento(encomenda),
                          .codUser = supervisor,
                          .filial = encomenda["codfil"].inteiro()});
    }
    return encomendas.tamanho();
}

void RetiraItensDaVenda(Banco& banco, const QList<qint64>& chavesPri, int codUser)
{
    if (chavesPri.isEmpty())
        return;
    QStringList chaves;
    for (const qint64 chave : chavesPri)
        chaves << QString::number(chave);
    QStringList retiradas;
    QList<LancamentoEstoque> estornos;
    for (const Linha& linha :
         banco.AbreSQL(linhasDeVenda({"r.chavepri = ANY($1::bigint[])", {chaves}}) + "FOR NO KEY UPDATE OF r")) {
        retiradas << linha["chavepri"].texto();
        estornos << EstornoDe(linha, MovtoDoEstorno(MovtoEstoque::venda));
        estornos.last().codUser = codUser;
        estornos.last().info = "RET";
    }
    // Only the keys that the query returned are marked, not all those asked for, so the marks
    // match the entries posted.
    banco.enfileira("UPDATE razaloja SET info = 'RET', movto = 'VE-' WHERE chavepri = ANY($1::bigint[])", {retiradas});
    est_LancaEstoqueEmLote(banco, estornos);
}
