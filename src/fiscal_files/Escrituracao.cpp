/*
 * Keeps the fiscal books, where a document is one header row plus its tax lines, in a pair of
 * tables for exits and another for entries. Booking loads the document, locks it, deletes any
 * earlier booking and inserts the new one under the same code, all in one transaction. Cancelling
 * an exit keeps the rows and only changes the header. Rebooking a period finds the bookings whose
 * `veratu` is not the present one and sends each through the ordinary booking routines.
 */
#include "fiscal_files/Escrituracao.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoNFe.h"
#include "core/fiscal/TipoDeItem.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "platform/TransacaoDesfeita.h"

namespace {

/// Marks the bookings made under the present rules.
const QString versaoAtual = "01";

// Both books have the same layout, so one set of routines serves them. Only the table names and
// the name of the tax column differ.
struct Livro {
    QString tabela;
    QString tabelaDeLinhas;
    QString colunaDoImposto;
};

const Livro saidas{"fc_regs", "fc_regsi", "tipoaliq"};
const Livro entradas{"fc_rege", "fc_regei", "tpimposto"};

// An NFC-e is found by number, series and store, because its booking has 0 in `codvinculado`.
// Booking and cancelling must both use this condition, since its parameters also form the lock's
// key.
Sql daNFCe(const NFCeEscriturada& nfce)
{
    return {"especie = '65' AND numero = $1 AND serie = $2 AND codfil = $3", {nfce.numero, nfce.serie, nfce.filial}};
}

/// NFC-e and Z reductions are linked to 0, and must never be taken for a document of that code.
Sql vinculadoA(int documento)
{
    return {"codvinculado = $1 AND codvinculado > 0", {documento}};
}

/// Makes whoever books or cancels the same document on another machine wait for the end of our transaction.
void reserva(Banco& banco, const Livro& livro, const Sql& documento)
{
    // The key is the book's table and the document's parameters in order: invoice 57 gives
    // "fc_regs|57", and NFC-e 12 of series 1 in store 3 gives "fc_regs|12|1|3". Two routines wait
    // for each other only if they describe the document by the same condition.
    QString chave = livro.tabela;
    for (const Parametro& parametro : documento.parametros())
        chave += u'|' + QString(parametro.dados());
    // PostgreSQL frees this lock when the transaction ends, so `reserva` must run inside one. Two
    // documents whose keys share a hash would merely wait for each other without need.
    banco.enfileira("SELECT pg_advisory_xact_lock(hashtextextended($1, 0))", {chave});
}

/// Takes the document's booking out. The select that follows finds its code in `removido`.
Sql SqlRemocao(const Livro& livro, const Sql& documento)
{
    // PostgreSQL runs a DELETE inside WITH to its end even when the main query never mentions it,
    // so the lines go although nothing selects from `linhas`. The caller must add a final SELECT
    // to complete the statement.
    return Sql("WITH removido AS (DELETE FROM " + livro.tabela) + documento.comoWhere()
        + Sql("RETURNING codigo), linhas AS (DELETE FROM " + livro.tabelaDeLinhas
              + " WHERE codigo = ANY (ARRAY(SELECT codigo FROM removido)))");
}

void gravaLinha(Banco& banco, const Livro& livro, int codigo, const tEscrit_Totalizadores& linha)
{
    banco.enfileira(SqlInsere(livro.tabelaDeLinhas,
                              {{"codigo", codigo},
                               {"codfisco", linha.codfisco},
                               {livro.colunaDoImposto, linha.tipoAliq},
                               {"basecalc", linha.baseCalc},
                               {"aliq", linha.aliq},
                               {"tributado", linha.tributado},
                               {"isento", linha.isento},
                               {"outros", linha.outros},
                               {"ipi", linha.ipi}}));
}

/// `colunas` are those of the header that differ by kind of document.
void substitui(Banco& banco, const Livro& livro, const Sql& documento, const tEscrit_Registro& registro,
               Atribuicoes colunas)
{
    // The lock comes before the removal. Otherwise two machines could both find no booking and
    // each insert one.
    reserva(banco, livro, documento);
    // The booking keeps the code it had, and a new number is drawn only when nothing was removed.
    // If bookings 12 and 15 both matched, both go and the new one takes 12.
    const int codigo =
        banco
            .escalar(SqlRemocao(livro, documento)
                     + Sql("SELECT coalesce(min(codigo), usp_PegaNumero($1)) FROM removido", {livro.tabela}))
            .inteiro();
    // The caller gives the columns that depend on the kind of document, and those common to all
    // are added here. `veratu` is what later keeps this booking out of `desatualizados`.
    colunas.insert(colunas.end(),
                   {{"codigo", codigo},
                    {"especie", registro.especie},
                    {"serie", registro.serie},
                    {"dtemissao", registro.dtEmissao.date()},
                    {"resp", registro.resp.codigo},
                    {"vcontabil", registro.vContabil},
                    {"useratu", CodUsuarioLogado()},
                    {"codfil", registro.filial.codigo},
                    {"veratu", versaoAtual}});
    banco.enfileira(SqlInsere(livro.tabela, colunas));
    for (const tEscrit_Totalizadores& linha : registro.totalizadores)
        gravaLinha(banco, livro, codigo, linha);
}

/// Freight is an industry's when the purchase has raw material, and a trader's otherwise.
void classificaFrete(Banco& banco, const tEscrit_Registro& compra)
{
    // Zero or less means that the purchase has no freight booking to classify.
    const int frete = banco.escalar("SELECT fc_regfrete FROM compra WHERE codigo = $1", {compra.codigo}).inteiro();
    if (frete <= 0)
        return;
    // Only an item worth more than zero counts: raw material with quantity 0 leaves the freight as
    // a trader's.
    const bool temMateriaPrima = std::ranges::any_of(compra.itens, [](const tEscrit_Itens& item) {
        return item.tipo == TipoDeItem::materiaPrima && item.quant * item.unitario > 0;
    });
    banco.atualiza("fc_regei", {{"codfisco", compra.cfopDeEntrada(temMateriaPrima ? 352 : 353)}},
                   {"codigo = $1", {frete}});
}

Resultado desatualizados(Banco& banco, const Livro& livro, const Sql& periodo)
{
    // Cancelled bookings stay out because their position is not 'F'. NFC-e stay out because they
    // are linked to 0, which gives no code to load a document by.
    Sql condicao("posicao = 'F' AND codvinculado > 0 AND codfil = $1 AND veratu <> $2",
                 {CodFilialAtual(), versaoAtual});
    return banco.AbreSQL(Sql("SELECT codvinculado FROM " + livro.tabela) + condicao.e(periodo).comoWhere()
                         + "ORDER BY codigo");
}

void cancelaSaida(Banco& banco, const Sql& documento, const Sql& naOrigem = {})
{
    // This must be asked before `Transacao` is created, as afterwards there is a transaction in
    // either case.
    const bool transacaoPropria = !banco.emTransacao();
    try {
        Transacao transacao(banco);
        // The document before its booking, in the order of whoever saves it.
        if (!naOrigem.vazio())
            banco.ExecutaSQL(naOrigem);
        reserva(banco, saidas, documento);
        // The header alone changes, and the tax lines stay. When no booking matches, the update
        // touches no row and the cancellation still goes through.
        banco.ExecutaSQL(
            Sql("UPDATE fc_regs SET posicao = 'C', dtstatus = localtimestamp, useratu = $1", {CodUsuarioLogado()})
            + documento.comoWhere());
        transacao.confirma();
    } catch (const ErroSQL& erro) {
        // The failure is reported here only when the transaction began here. Inside a caller's
        // transaction the report is left to the caller, and the error is thrown on in both cases.
        if (transacaoPropria)
            RelataTransacaoDesfeita(erro);
        throw;
    }
}

} // namespace

void Escrit_EscrituraNFCe(Banco& banco, int venda)
{
    Transacao transacao(banco);
    const auto nfce = Escrit_CarregaNfce(banco, venda);
    if (!nfce)
        throw Erro(QString("Falha ao escriturar NFC-e Código %1.").arg(venda));
    // The series is turned into a number so that the condition and the lock's key match those that
    // `CancelaEscritNFCe` builds. The position comes from the loaded record instead of being fixed
    // at 'F', so a cancelled NFC-e is booked as cancelled.
    substitui(banco, saidas, daNFCe({nfce->numero, nfce->serie.toInt(), nfce->filial.codigo}), *nfce,
              {{"numero", nfce->numero}, {"posicao", nfce->posicao}, {"codvinculado", 0}});
    transacao.confirma();
}

void Escrit_EscrituraNFe(Banco& banco, int nota)
{
    Transacao transacao(banco);
    // Another machine may be cancelling it: what it leaves is what must be read.
    reserva(banco, saidas, vinculadoA(nota));
    const tEscrit_Registro registro = Escrit_CarregaNfe(banco, nota);
    // Going on would put the booking's position back to 'F' and undo the cancellation.
    if (registro.nfeSit == SituacaoNFe::cancelada)
        return;
    // The authorisation is required of NF-e only; other models except "00" are booked whatever
    // their `nfeSit`. In the first case the old booking is removed with nothing in its place. In
    // the second, `substitui` asks for the same lock again, which PostgreSQL grants at once to the
    // session that holds it.
    if (registro.especie == "00" || (registro.especie == modeloNFe && registro.nfeSit != SituacaoNFe::autorizada))
        banco.enfileira(SqlRemocao(saidas, vinculadoA(nota)) + "SELECT FROM removido");
    else
        substitui(banco, saidas, vinculadoA(nota), registro,
                  {{"numero", registro.numero}, {"posicao", "F"}, {"codvinculado", nota}});
    transacao.confirma();
}

void Escrit_EscrituraEntrada(Banco& banco, int compra)
{
    Escrit_EscrituraEntrada(banco, compra, Escrit_CarregaRegras(banco));
}

void Escrit_EscrituraEntrada(Banco& banco, int compra, const RegrasFiscais& regras)
{
    Transacao transacao(banco);
    const tEscrit_Registro registro = Escrit_CarregaCompra(banco, compra, regras);
    // Only the last six digits of the number are booked: 1234567 becomes 234567. The entry is
    // still found by the purchase's code, so the shortened number need not be unique.
    substitui(banco, entradas, vinculadoA(compra), registro,
              {{"numero", registro.numero % 1'000'000},
               {"posicao", "F"},
               {"codvinculado", compra},
               {"dtentrada", registro.dtEntrada.date()}});
    // The freight is classified in the same transaction, so a failure here also undoes the
    // purchase's booking.
    classificaFrete(banco, registro);
    transacao.confirma();
}

void Escrit_ReescrituraPeriodo(Banco& banco, QDate dataIni, QDate dataFim)
{
    // The end is the day after the last one, and is itself excluded. For 1 to 31 January the limit
    // is "before 1 February", which keeps whatever happened during the 31st.
    const Parametros periodo{dataIni, dataFim.addDays(1)};
    for (const Linha& linha : desatualizados(banco, entradas, {"dtentrada >= $1 AND dtentrada < $2", periodo}))
        Escrit_EscrituraEntrada(banco, linha[0].inteiro());
    // Exits are chosen by the date of issue, entries by the date they came in. Each document is
    // booked in its own transaction unless the caller has one open.
    for (const Linha& linha :
         desatualizados(banco, saidas, {"dtemissao >= $1 AND dtemissao < $2 AND serie <> 'ECF'", periodo}))
        Escrit_EscrituraNFe(banco, linha[0].inteiro());
}

void CancelaEscritNFe(Banco& banco, int nota)
{
    // The invoice and its booking change in one transaction, so neither can be left cancelled
    // alone.
    cancelaSaida(
        banco, vinculadoA(nota),
        {"UPDATE fc_nf SET posicao = 'C', nfe_sit = 'C', coduser = $1, dtstatus = localtimestamp WHERE codigo = $2",
         {CodUsuarioLogado(), nota}});
}

void CancelaEscritNFCe(Banco& banco, const NFCeEscriturada& nfce)
{
    // No statement for the source document is passed, so only the booking is marked here.
    cancelaSaida(banco, daNFCe(nfce));
}
