#include "fiscal_files/sped/Conferencias.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

constexpr int digitosDaRaiz = 8, digitosDoCnpj = 14;

/// Those never sent, and those rejected more than two days ago. A number that another note has asks for nothing more
/// once its sale is cancelled or documented by an NF-e.
int nfcePendentes(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    const Sql consulta(
        R"(
        SELECT count(DISTINCT v.codigo)
        FROM venda v JOIN eventos_nfce e ON e.codvnd = v.codigo
        WHERE v.flagvnd = 'CF' AND v.codfil = ANY ($1) AND v.data >= $2 AND v.data < $3 AND e.serie <> ALL ($4)
          AND (coalesce(e.cstat, '') IN ('', '000') OR e.xmotivo ~* '^rejei[cçÇ][aãÃ]o' AND v.data < $5)
          AND EXISTS (SELECT FROM razaloja r WHERE r.processo = v.codigo::text AND r.movto = 'VE')
          AND NOT EXISTS (SELECT FROM fc_ecfops o WHERE o.codvnd = v.codigo)
          AND NOT EXISTS (SELECT FROM eventos_nfce depois
                          WHERE depois.numero = e.numero AND depois.serie = e.serie AND depois.codfil IN (0, v.codfil)
                            AND depois.datahora > e.datahora)
          AND NOT (e.cstat = $6 AND (v.cancelado IS NOT NULL
                                     OR EXISTS (SELECT FROM fc_nfref r JOIN fc_nf n ON n.codigo = r.codnf
                                                WHERE r.tipo = 'V' AND r.codvnd = v.codigo AND n.nfe_sit = 'A')))
          AND NOT EXISTS (SELECT FROM usp_VendasDeEnsaio(v.codfil) t WHERE t.codvnd = v.codigo))",
        {filiais, inicio, fim.addDays(1), tConfig::SeriesForaNFCe(), Agora().addDays(-2), cStatNumeroDeOutraNota});
    return banco.escalar(consulta).inteiro();
}

} // namespace

QList<int> FiliaisDoSped(Banco& banco, bool contribuicoes)
{
    QList<int> filiais;
    for (const Linha& filial :
         banco.AbreSQL(R"(
            SELECT codigo FROM filiais, regexp_replace(cnpj, '\D', '', 'g') digitos
            WHERE length(digitos) = 14 AND left(digitos, $2) = left($1, $2) ORDER BY digitos, codigo)",
                       {soNumero(DadosEmpresa().cnpj), contribuicoes ? digitosDaRaiz : digitosDoCnpj}))
        filiais << filial[0].inteiro();
    return filiais;
}

void VerificaSerieExclusa(Banco& banco, QDate inicio, QDate fim)
{
    if (const QList<int> series = tConfig::SeriesForaNFCe(); !series.isEmpty())
        banco.ExecutaSQL("UPDATE eventos_nfce SET cstat = '000'"
                         " WHERE serie = ANY ($1) AND datahora >= $2 AND datahora < $3 AND cstat = ''",
                         {series, inicio, fim.addDays(1)});
}

void fisco_ChecaPendenciasSped(Banco& banco, const QList<int>& filiais, QDate inicio, QDate fim)
{
    QString pendencias;
    for (const Linha& log : banco.AbreSQL(
             "SELECT descricao, serie FROM sys_pdvlog "
             "WHERE codfil = ANY ($1) AND coalesce(pendente, datahora) < $2 AND NOT tipo ORDER BY codfil, serie",
             {filiais, fim.addDays(1)}))
        pendencias += "\n" + log["descricao"].texto() + " | Série:  " + log["serie"].texto() + "\n";
    if (const int notas = nfcePendentes(banco, filiais, inicio, fim))
        pendencias += QString("\nExistem %1 NFC-e pendentes de processamento.\n").arg(notas);
    if (!pendencias.isEmpty())
        AbortaComMsg("Existem pendências para gerar o SPED: " + pendencias);
}

Listagem QuebrasDeSequencia(Banco& banco, QDate inicio, QDate fim)
{
    const Sql consulta(R"(
        SELECT especie, serie, concat_ws('/', anterior + 1, nullif(numero - 1, anterior + 1))
        FROM (SELECT r.especie, r.serie, r.numero,
                     lag(r.numero) OVER (PARTITION BY r.especie, r.serie ORDER BY r.numero) AS anterior
              FROM fc_regs r
              WHERE r.especie IN ('55', '65') AND r.codfil = $1 AND r.dtemissao >= $2 AND r.dtemissao < $3
                AND NOT EXISTS (SELECT FROM usp_NfceDeEnsaio($1) e
                                WHERE r.especie = '65' AND e.serie::text = r.serie AND e.numero = r.numero)) nota
        WHERE numero > anterior + 1
        ORDER BY especie, lpad(serie, 3), numero)",
                       {CodFilialAtual(), inicio, fim.addDays(1)});
    Listagem quebras{.colunas = {{"Modelo"}, {"Série"}, {"Número"}}};
    for (const Linha& quebra : banco.AbreSQL(consulta))
        quebras.linhas.append({quebra[0].texto(), quebra[1].texto(), quebra[2].texto()});
    return quebras;
}
