/*
 * Checks whether a period is ready for its SPED file, chooses the stores the file covers and lists
 * gaps in the numbering of invoices. The checks build two texts, one of problems that prevent the
 * file and one of data that would merely be missing from it, and an empty text means nothing was
 * found. fisco_ChecaPendenciasSped stops on the first and only warns about the second. Callers
 * give the last day of the period as inclusive, so the queries compare with less than the day
 * after it.
 */
#include "fiscal_files/sped/Conferencias.h"

#include "core/Caminhos.h"
#include "core/CodigosDaCompra.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_files/NotasPendentes.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

constexpr int digitosDaRaiz = 8, digitosDoCnpj = 14;

/// Finished, and never answered by the authority: it may have them, so the file can neither state nor omit them.
/// Today's may still be on their way.
QStringList nfeSemResposta(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    QStringList numeros;
    // The limit is exclusive, which is how today's invoices stay out. With a period ending on 31
    // May, on 20 May the last day examined is the 19th, and on 5 June it is 31 May. IS DISTINCT
    // FROM also keeps invoices with a null ambiente.
    for (const Linha& nota : banco.AbreSQL("SELECT numero FROM fc_nf WHERE codfil = ANY ($1) AND emissao >= $2 "
                                           "AND emissao < $3 AND modelo = '55' AND posicao = 'F' "
                                           "AND coalesce(trim(nfe_sit), '') = '' AND ambiente IS DISTINCT FROM 'H' "
                                           "ORDER BY codfil, numero",
                                           {filiais, inicio, std::min(fim.addDays(1), Hoje())}))
        numeros << nota[0].texto();
    return numeros;
}

// Joins three sources into one message: till logs, pending NFC-e and unanswered NF-e. The log
// query has no start date, so something left pending in an earlier month still blocks this one.
QString impedimentos(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    QString pendencias;
    for (
        const Linha& log : banco.AbreSQL(
            "SELECT descricao, serie, ncaixa FROM sys_pdvlog "
            "WHERE codfil = ANY ($1) AND coalesce(pendente, datahora) < $2 AND NOT tipo ORDER BY codfil, serie, ncaixa",
            {filiais, fim.addDays(1)})) {
        pendencias += "\n" + log["descricao"].texto() + " | Série:  " + log["serie"].texto();
        if (log["ncaixa"].inteiro() > 0)
            pendencias += " | Caixa:  " + log["ncaixa"].texto();
        pendencias += " | No caixa, use o menu " + Caminho::exportar + ".\n";
    }
    const NotasPendentes nfce =
        nfcePendentes(banco, {.filiais = filiais, .inicio = inicio, .fim = fim, .recusadasRecentes = false});
    if (nfce.quantas > 0)
        pendencias += QString("\nExistem %1 NFC-e pendentes de processamento. Envie com F5 em %2.\n")
                          .arg(nfce.quantas)
                          .arg(Caminho::consultaDeVendas);
    if (const QStringList notas = nfeSemResposta(banco, filiais, inicio, fim); !notas.isEmpty())
        pendencias += "\nNF-e não enviadas ou sem resposta da SEFAZ: " + notas.join(", ") + ". Em "
            + Caminho::notasFiscais + ", F7 as processa ou, se não valem, as inutiliza.\n";
    return pendencias;
}

/// Of a file that covers several stores.
QString comALoja(const QList<int>& filiais, const Linha& linha)
{
    return filiais.size() > 1 ? " (loja " + linha["codfil"].texto() + ")" : QString();
}

/// What they still hold is not in the file.
QString caixasSemExportar(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    // A till that sold later has exported too, though an older version did not log which till it was.
    QStringList caixas;
    // $3 is the day after the period. For May, a till that sold on the 20th is cleared by a log or
    // a movement from 1 June on, but not by a log from the evening of 31 May, since it could have
    // sold again after that.
    for (const Linha& caixa : banco.AbreSQL(R"(
            SELECT codfil, ncaixa
            FROM (SELECT DISTINCT codfil, ncaixa FROM movpdv
                  WHERE codfil = ANY ($1) AND data >= $2 AND data < $3 AND movto = 'VE' AND ncaixa > 0) vendeu
            WHERE NOT EXISTS (SELECT FROM sys_pdvlog l
                              WHERE l.codfil = vendeu.codfil AND l.ncaixa = vendeu.ncaixa AND l.datahora >= $3)
              AND NOT EXISTS (SELECT FROM movpdv m
                              WHERE m.codfil = vendeu.codfil AND m.ncaixa = vendeu.ncaixa AND m.data >= $3)
            ORDER BY codfil, ncaixa)",
                                            {filiais, inicio, fim.addDays(1)}))
        caixas << caixa["ncaixa"].texto() + comALoja(filiais, caixa);
    return caixas.isEmpty() ? QString()
                            : "Sem exportar desde o fim do período: "
            + QString(caixas.size() == 1 ? "caixa " : "caixas ") + caixas.join(", ")
            + ".\nO que ainda estiver só ali não estará no arquivo."
              "\nPara incluí-lo, exporte ali (menu "
            + Caminho::exportar + ") e gere o arquivo de novo.";
}

QString comprasEmAberto(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    QStringList compras;
    // Only purchases in the two positions given count as open, and those whose reference starts
    // with a model kept out of the entry book are ignored, as they would not be in the file
    // anyway.
    for (const Linha& compra :
         banco.AbreSQL("SELECT refcia, codfil FROM compra WHERE codfil = ANY ($1) AND dtentrada >= $2 "
                       "AND dtentrada < $3 AND posicao IN ($4, $5) AND left(refcia, 2) <> ALL ($6) "
                       "ORDER BY codfil, dtentrada, refcia",
                       {filiais, inicio, fim.addDays(1), PosicaoCompra::arquivada, PosicaoCompra::travada,
                        modelosForaDoLivroDeEntradas}))
        compras << compra["refcia"].texto().trimmed() + comALoja(filiais, compra);
    return compras.isEmpty() ? QString() : "Compras em Aberto, que não estarão no arquivo: " + compras.join(", ") + ".";
}

/// During the period both are as they should be.
QString semExportar(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    if (fim >= Hoje())
        return {};
    // Either part may be empty. Trimming removes the separator left at the edge, and with both
    // empty it leaves an empty text, which the caller takes as nothing to warn about.
    return (caixasSemExportar(banco, filiais, inicio, fim) + "\n\n" + comprasEmAberto(banco, filiais, inicio, fim))
        .trimmed();
}

} // namespace

QList<int> FiliaisDoSped(Banco& banco, bool contribuicoes)
{
    // The contributions file covers the whole company, so stores match on the first eight digits
    // of the CNPJ; otherwise all fourteen must be equal, which still brings together stores
    // registered under the same CNPJ. Stores without a complete CNPJ are never chosen.
    const QString cnpj = soNumero(ContribuinteNoFisco(PegaFilialAtual()).cnpj);
    QList<int> filiais;
    for (const Linha& filial : banco.AbreSQL(R"(
            SELECT codigo FROM filiais, regexp_replace(cnpj, '\D', '', 'g') digitos
            WHERE length(digitos) = 14 AND left(digitos, $2) = left($1, $2) ORDER BY digitos, codigo)",
                                             {cnpj, contribuicoes ? digitosDaRaiz : digitosDoCnpj}))
        filiais << filial[0].inteiro();
    return filiais;
}

// Marks the events of the configured series that have no cstat yet. It changes the database, so
// the order in which it and the queries that read eventos_nfce run matters. Without configured
// series it does nothing.
void VerificaSerieExclusa(Banco& banco, QDate inicio, QDate fim)
{
    if (const QList<int> series = tConfig::SeriesForaNFCe(); !series.isEmpty())
        banco.ExecutaSQL("UPDATE eventos_nfce SET cstat = '000'"
                         " WHERE serie = ANY ($1) AND datahora >= $2 AND datahora < $3 AND cstat = ''",
                         {series, inicio, fim.addDays(1)});
}

PendenciasFiscais fisco_PendenciasDoPeriodo(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    return {.impedimentos = impedimentos(banco, filiais, inicio, fim),
            .semExportar = semExportar(banco, filiais, inicio, fim)};
}

void fisco_ChecaPendenciasSped(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    const PendenciasFiscais pendencias = fisco_PendenciasDoPeriodo(banco, filiais, inicio, fim);
    // The problems come first: when the file cannot be generated, a warning about what it would
    // lack is of no use.
    if (!pendencias.impedimentos.isEmpty())
        AbortaComMsg("Existem pendências para gerar o SPED: " + pendencias.impedimentos);
    if (!pendencias.semExportar.isEmpty())
        MsgAtencao(pendencias.semExportar);
}

ListagemDeQuebras QuebrasDeSequencia(Banco& banco, QDate inicio, QDate fim)
{
    const Sql consulta = "WITH pendente AS MATERIALIZED (" + SqlNfcePendentes({.filiais = {CodFilialAtual()}})
        + Sql(R"(),
        ensaio AS MATERIALIZED (
            SELECT '65' AS especie, serie::text AS serie, numero FROM usp_NfceDeEnsaio($1)
            UNION ALL
            SELECT '55', coalesce(trim(n.serie), ''), n.numero FROM usp_NfeDeEnsaio($1) JOIN fc_nf n USING (codigo)),
        nota AS (
            SELECT especie, serie, numero, lag(numero) OVER (PARTITION BY especie, serie ORDER BY numero) AS noperiodo
            FROM fc_regs
            WHERE especie IN ('55', '65') AND codfil = $1 AND dtemissao >= $2 AND dtemissao < $3
              AND (especie, serie, numero) NOT IN (SELECT * FROM ensaio)),
        -- The one before it may be of another month, or have been cancelled in one.
        falta AS (
            SELECT nota.especie, nota.serie, anterior.numero AS inicio, nota.numero AS fim
            FROM nota CROSS JOIN LATERAL (
                SELECT r.numero FROM fc_regs r
                WHERE r.especie = nota.especie AND r.serie = nota.serie AND r.codfil = $1 AND r.numero < nota.numero
                  AND (r.especie, r.serie, r.numero) NOT IN (SELECT * FROM ensaio)
                ORDER BY r.numero DESC LIMIT 1) anterior
            WHERE (noperiodo IS NULL OR noperiodo < nota.numero - 1) AND anterior.numero < nota.numero - 1),
        por_enviar AS (
            SELECT DISTINCT f.especie, f.serie, f.fim, p.numero
            FROM falta f JOIN pendente p ON p.numero > f.inicio AND p.numero < f.fim AND p.serie::text = f.serie
            WHERE f.especie = '65' AND p.cancelado IS NULL),
        conhecido AS (
            SELECT especie, serie, fim, inicio AS numero FROM falta
            UNION SELECT especie, serie, fim, fim FROM falta
            UNION SELECT f.especie, f.serie, f.fim, n.numero
                  FROM falta f JOIN fc_nf n ON n.numero > f.inicio AND n.numero < f.fim AND trim(n.serie) = f.serie
                  WHERE f.especie = '55' AND n.modelo = '55' AND n.codfil = $1 AND n.nfe_sit IN ('I', 'D')
            UNION SELECT f.especie, f.serie, f.fim, e.numero
                  FROM falta f JOIN eventos_nfce e ON e.numero > f.inicio AND e.numero < f.fim AND e.serie::text = f.serie
                  WHERE f.especie = '65' AND e.codfil = $1 AND fisco_ClasseDoCStat(e.cstat) IN ('I', 'D')
            UNION SELECT * FROM por_enviar)
        SELECT especie, serie, concat_ws('/', anterior + 1, nullif(numero - 1, anterior + 1)), quantas
        FROM (SELECT count(*) AS quantas FROM por_enviar) e
        LEFT JOIN (SELECT *, lag(numero) OVER (PARTITION BY especie, serie, fim ORDER BY numero) AS anterior
                   FROM conhecido) c ON numero > anterior + 1
        ORDER BY especie, lpad(serie, 3), numero)",
              {CodFilialAtual(), inicio, fim.addDays(1)});
    ListagemDeQuebras quebras{{.colunas = {{"Modelo"}, {"Série"}, {"Números faltantes"}}}};
    // The count of NFC-e to be sent is on the left of the outer join, so one row comes back even
    // without gaps, and rows with gaps all repeat the same count.
    for (const Linha& quebra : banco.AbreSQL(consulta)) {
        quebras.porEnviar = quebra["quantas"].inteiro();
        // A null especie marks that lone row, which carries the count but no gap to list.
        if (!quebra["especie"].nulo())
            quebras.linhas.append({quebra[0].texto(), quebra[1].texto(), quebra[2].texto()});
    }
    return quebras;
}
