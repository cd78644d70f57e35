/*
 * Keeps the traces that changes to products leave: archived values and fields, the change log,
 * check codes, registration and count dates. Functions that take one item pass a list of one to
 * those that take many, which send arrays to the database so that one statement covers many rows.
 * Archiving replaces earlier rows, while the log is handed to the connection's queue. Check codes
 * are computed from the stored rows, so the product must be written first.
 */
#include "stock/Arquivamento.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"

void est_ArquivaProcesso(Banco& banco, const ProcessoArquivado& processo)
{
    est_ArquivaProcessos(banco, {processo});
}

// The five lists run in parallel, one position for each entry, and unnest puts them back together
// as rows. The list should hold a product and kind once, since the delete removes rows stored
// earlier and not repeats within the list.
void est_ArquivaProcessos(Banco& banco, const QList<ProcessoArquivado>& processos)
{
    QList<int> codigos;
    QStringList tipos, valores, inicios, fins;
    for (const ProcessoArquivado& processo : processos) {
        // The whole list is checked before any SQL runs, so one missing value stops the operation
        // with nothing archived.
        if (processo.valor == 0)
            AbortaComMsg(
                "Valor não informado na solicitação para arquivamento do processo.\nNão é possível continuar.");
        const bool promocao = processo.flagOp == "P";
        codigos << processo.codigo;
        tipos << processo.flagOp;
        valores << processo.valor.texto();
        // Just promotions have a period. For the other kinds an empty text holds the place in the
        // array, and nullif turns it into a null date.
        inicios << (promocao ? processo.dt1.toString(Qt::ISODate) : QString());
        fins << (promocao ? processo.dt2.toString(Qt::ISODate) : QString());
    }
    // PostgreSQL runs the delete although the insert does not refer to it, so old values are
    // replaced in one statement. The match includes the logged user, which leaves other users'
    // values for the same product alone.
    banco.ExecutaSQL(R"(
        WITH n (codprod, flagop, valor, dt1, dt2) AS (
            SELECT * FROM unnest($1::integer[], $2::text[], $3::numeric[], $4::text[], $5::text[])),
        anteriores AS (DELETE FROM estarq a USING n WHERE a.codprod = n.codprod AND a.flagop = n.flagop AND a.coduser = $6)
        INSERT INTO estarq (codprod, flagop, valor, dt1, dt2, coduser)
        SELECT codprod, flagop, valor, nullif(dt1, '')::timestamp, nullif(dt2, '')::timestamp, $6 FROM n)",
                     {codigos, tipos, valores, inicios, fins, CodUsuarioLogado()});
}

void est_ArquivaCampo(Banco& banco, int produto, const Atribuicao& campo)
{
    est_ArquivaCampos(banco, {produto}, {campo});
}

// Unlike est_ArquivaProcessos, the delete ignores the user, so the newest value replaces whoever's
// came before. The column name is compared without regard to case, so "Venda" replaces "venda".
void est_ArquivaCampos(Banco& banco, const QList<int>& produtos, const Atribuicoes& campos)
{
    for (const Atribuicao& campo : campos) {
        banco.ExecutaSQL(R"(
            WITH anteriores AS (DELETE FROM estarq WHERE codprod = ANY($1) AND lower(campo) = lower($2))
            INSERT INTO estarq (codprod, flagop, campo, valorcampo, coduser) SELECT unnest($1::integer[]), 'O', $2, $3, $4)",
                         {produtos, campo.coluna, campo.valor, CodUsuarioLogado()});
    }
}

void est_GravaLogCad(Banco& banco, const MudancaDeCadastro& mudanca)
{
    est_GravaLogsCad(banco, {mudanca});
}

// An empty list queues nothing. Otherwise one queued command calls the logging function once for
// each change, under the logged user.
void est_GravaLogsCad(Banco& banco, const QList<MudancaDeCadastro>& mudancas)
{
    if (mudancas.isEmpty())
        return;
    QList<int> chaves;
    QStringList tabelas, campos, anteriores, novos;
    for (const MudancaDeCadastro& mudanca : mudancas) {
        chaves << mudanca.pk;
        tabelas << mudanca.tabela;
        campos << mudanca.campo;
        anteriores << mudanca.valorAnterior;
        novos << mudanca.valorNovo;
    }
    banco.enfileira("SELECT usp_IncluiLogCad(tabela, campo, pk, anterior, novo, $6) "
                    "FROM unnest($1::text[], $2::text[], $3::integer[], $4::text[], $5::text[]) "
                    "  m (tabela, campo, pk, anterior, novo)",
                    {tabelas, campos, chaves, anteriores, novos, CodUsuarioLogado()});
}

void est_RenovaAssinatura(Banco& banco, const QList<int>& produtos)
{
    Transacao transacao(banco);
    QList<int> codigos;
    QStringList assinaturas;
    // The rows stay locked from reading to writing, so the code cannot be computed from a name or
    // price that changes meanwhile. Reading in code order makes concurrent callers lock in the
    // same sequence, which avoids deadlocks between them. The lock names just the product table,
    // because PostgreSQL refuses to lock the optional side of an outer join.
    for (const Linha& produto : banco.AbreSQL("SELECT e.codigo, e.nome, e.icms_sai, e.venda, a.valor FROM estoque e "
                                              "LEFT JOIN aliquota a ON a.codigo = e.aliquota WHERE e.codigo = ANY($1) "
                                              "ORDER BY e.codigo FOR NO KEY UPDATE OF e",
                                              {produtos})) {
        codigos << produto["codigo"].inteiro();
        assinaturas << est_GeraAssinatura({.codigo = codigos.last(),
                                           .nome = produto["nome"].texto(),
                                           .icmsSai = produto["icms_sai"].texto(),
                                           .venda = produto["venda"].valor(),
                                           .aliquota = produto["valor"].valor()});
    }
    // Rows whose code is already right are not rewritten. IS DISTINCT FROM also counts a null as
    // different, so a product without a code receives one.
    banco.enfileira("UPDATE estoque e SET assinatura = n.assinatura "
                    "FROM unnest($1::integer[], $2::text[]) n (codigo, assinatura) "
                    "WHERE n.codigo = e.codigo AND e.assinatura IS DISTINCT FROM n.assinatura",
                    {codigos, assinaturas});
    transacao.confirmaComAExterna();
}

void est_RenovaAssinatura(Banco& banco, int produto)
{
    est_RenovaAssinatura(banco, QList<int>{produto});
}

// A product qualifies when it lacks both the check code and the registration; having either one
// leaves it out.
void est_RegistraProdutosCarregados(Banco& banco)
{
    QList<int> carregados;
    for (const Linha& produto : banco.AbreSQL(R"(
            SELECT codigo FROM estoque e
            WHERE coalesce(assinatura, '') = '' AND NOT EXISTS (SELECT FROM estinc i WHERE i.codigo = e.codigo)
            ORDER BY codigo)"))
        carregados << produto["codigo"].inteiro();
    if (carregados.isEmpty())
        return;
    est_RenovaAssinatura(banco, carregados);
    banco.ExecutaSQL("INSERT INTO estinc (codigo, coduser) SELECT unnest($1::integer[]), $2",
                     {carregados, CodUsuarioLogado()});
}

void est_GravaDataBalanco(Banco& banco, int produto)
{
    banco.ExecutaSQL("UPDATE estoque SET dtultbalanco = $2 WHERE codigo = $1", {produto, Agora()});
}

void est_GravaEstOut(Banco& banco, int produto, const Atribuicoes& valores)
{
    // Creates the product's row if it has none, because the update that follows would otherwise
    // match nothing. An existing row is kept as it is.
    banco.ExecutaSQL("INSERT INTO estout (codigo) VALUES ($1) ON CONFLICT DO NOTHING", {produto});
    banco.atualiza("estout", valores, Sql("codigo = $1", {produto}));
}

bool est_EmbalagemMovimentada(Banco& banco, const QString& ean)
{
    return banco.linha("SELECT 1 FROM razaloja_emb WHERE eanemb = $1 LIMIT 1", {ean}).has_value();
}
