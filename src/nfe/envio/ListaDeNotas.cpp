/*
 * Lists invoices through one query put together from fragments, and offers two operations on them:
 * rebuilding their entries in the outgoing register and changing the exit date. `FiltrosDasNotas`
 * supplies the filters to choose from, `condicaoDe` joins the chosen one with the fixed criteria,
 * and `ListaDeNotas` appends the result to its query. The fragments refer to the invoice as `n`,
 * so that alias must stay the same throughout.
 */
#include "nfe/envio/ListaDeNotas.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/VersaoDeDocumento.h"
#include "core/fiscal/SituacaoNFe.h"
#include "fiscal_files/Escrituracao.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "platform/Formatos.h"
#include "platform/TransacaoDesfeita.h"

namespace {

/// The orders that a finished invoice `n` documents, as `p`, with their sellers, as `v`.
const Sql pedidosDaNota = R"(FROM fc_nfref r JOIN at_pedido p ON p.codigo = r.codvnd
                             LEFT JOIN at_funario v ON v.codigo = p.funario
                             WHERE r.codnf = n.codigo AND r.tipo = 'V' AND n.posicao = 'F')";

// Each fragment counts its parameters from $1 and brings its own values, so criteria can be added
// or dropped without renumbering the others.
Sql condicaoDe(const FiltroDeNotas& filtro)
{
    // The end is exclusive and one day later, because `emissao` holds a time too: with the 10th as
    // last day, a note of 23:59 on the 10th is in and one of midnight on the 11th is out.
    Sql condicao("n.emissao >= $1 AND n.emissao < $2", {filtro.inicio, filtro.fim.addDays(1)});
    if (FiltrarPorFilial())
        condicao.e({"n.codfil = $1", {CodFilialAtual()}});
    if (!filtro.posicao.isEmpty())
        condicao.e({"n.posicao = $1", {filtro.posicao}});
    // Unset means any situation, whereas a set but empty text finds the notes that have none, null
    // included.
    if (filtro.situacao)
        condicao.e({"coalesce(n.nfe_sit, '') = $1", {*filtro.situacao}});
    return condicao.e(filtro.escolhido.condicao());
}

} // namespace

FiltrosDeLista FiltrosDasNotas()
{
    using enum FiltroDeLista::Pede;
    FiltrosDeLista filtros{
        {"Nenhum"},
        {"Número", Codigo, "n.numero = $1"},
        {"Cliente", Codigo, "n.resp = $1", Dados::tPessoa, "cliente.codigo IN (SELECT resp FROM fc_nf)"},
        {"Faixa Valores Itens", Valores, "n.totitens BETWEEN $1 AND $2"},
        {"Faixa Valores Total", Valores, "n.totnf BETWEEN $1 AND $2"},
        {"Nat. de Operação", Texto, "strpos(sem_acento(n.natureza), sem_acento($1)) > 0"},
    };
    // `pedidosDaNota` opens with FROM, leaving the EXISTS an empty select list, which PostgreSQL
    // accepts. It also limits this filter to finished invoices.
    if (tConfig::ModoAtacado())
        filtros.push_back({"Vendedor", Codigo, Sql("EXISTS (SELECT") + pedidosDaNota + "AND p.funario = $1)",
                           Dados::tFunario, "at_funario.codigo IN (SELECT funario FROM at_pedido)"});
    filtros.push_back({"Mercadoria", Codigo,
                       "EXISTS (SELECT FROM fc_nfi i WHERE i.codigo = n.codigo AND i.codprod = $1)", Dados::tEstoque});
    return filtros;
}

Resultado ListaDeNotas(Banco& banco, const FiltroDeNotas& filtro)
{
    if (filtro.inicio > filtro.fim)
        AbortaComMsg("Data inicial não pode ser maior que final.");
    if (filtro.escolhido.valorInicial > filtro.escolhido.valorFinal)
        AbortaComMsg("Faixa de valor inicial não pode ser maior que final.");

    Sql consulta(R"(
        SELECT n.codigo, n.modelo, n.numero AS numeronf, n.operacao, n.emissao::date, n.resp || '.' || c.nome AS pessoa,
               n.totnf,)"
                 + SituacaoNFe::naLista + R"(AS nfe_sit, n.posicao, n.natureza, n.dtsaida, c.cpfcgc, c.inscestrg, n.uf,
               n.totitens, n.nfe_key, n.nfe_lot, n.nfe_rec, n.nfe_protid, n.dtstatus,
               n.coduser || '.' || u.nome AS operador,
               (SELECT max(codmdfe) FROM fc_mdfe_nfs WHERE codnf = n.codigo) AS mdfe,)");
    // An invoice may cover orders of several sellers; `max` keeps the subquery to one value, the
    // last in text order.
    if (tConfig::ModoAtacado())
        consulta += Sql("(SELECT max(v.codigo || '.' || v.nome)") + pedidosDaNota + ") AS vendedor,";
    // The weights are an aggregate without GROUP BY, which yields exactly one row, so the cross
    // join neither repeats an invoice nor loses one without items; its weights are null. Three
    // boxes of factor 12 at 0.5 each weigh 18.
    consulta += R"(f.codigo || '.' || f.nome AS filial, pesos.pesobruto, pesos.pesoliq
        FROM fc_nf n
        LEFT JOIN cliente c ON c.codigo = n.resp
        LEFT JOIN usuario u ON u.codigo = n.coduser
        LEFT JOIN filiais f ON f.codigo = n.codfil
        CROSS JOIN LATERAL (SELECT round(sum(i.quant * f.fator * e.pesob), 4) AS pesobruto,
                                   round(sum(i.quant * f.fator * e.pesol), 4) AS pesoliq
                            FROM fc_nfi i JOIN estoque e ON e.codigo = i.codprod
                            CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f
                            WHERE i.codigo = n.codigo) pesos)";
    return banco.AbreSQL(consulta + condicaoDe(filtro).comoWhere() + "ORDER BY n.numero, n.codigo");
}

void RecompoeRegistroDeSaida(Banco& banco, const QList<int>& notas)
{
    const StatusEmCurso status("Aguarde...");
    // Notes that meet neither condition are passed over without a message.
    for (const Linha& nota : banco.AbreSQL("SELECT codigo FROM fc_nf WHERE codigo = ANY($1) "
                                           "AND (posicao = 'F' OR nfe_sit = 'A') ORDER BY numero, codigo",
                                           {notas})) {
        try {
            Escrit_EscrituraNFe(banco, nota["codigo"].inteiro());
        } catch (const Erro& erro) {
            // Caught for each note, so one failure is reported and the remaining ones are still
            // processed.
            RelataTransacaoDesfeita(erro);
        }
    }
}

void AtualizaDataDeSaida(Banco& banco, int nota, const QDateTime& saida)
{
    const StatusEmCurso status("Atualizando o registro...");
    Transacao transacao(banco);
    // Inside the transaction, so the check and the change it permits belong together.
    ExigeNotaForaDeEnvio(banco, nota);
    const QDateTime emissao = banco.escalar("SELECT emissao FROM fc_nf WHERE codigo = $1", {nota}).dataHora();
    // Compares the time as well, though the message shows just the date: an exit at 9:00 is
    // refused for a note issued at 10:00 the same day.
    if (saida < emissao)
        AbortaComMsg("Data de Saída não pode ser inferior a Emissão (" + FormataData(emissao.date()) + ").");
    banco.atualiza("fc_nf", {{"dtsaida", saida}}, {"codigo = $1", {nota}});
    // Confirmed together with the new date, so neither is stored without the other.
    AvancaVersao(banco, TipoDeDocumento::NotaFiscal, {nota});
    transacao.confirma();
}
