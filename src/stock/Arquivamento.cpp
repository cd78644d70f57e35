#include "stock/Arquivamento.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"

namespace {

void substituiArquivado(Banco& banco, int produto, const Sql& anterior, Atribuicoes valores)
{
    valores.insert(valores.end(), {{"codprod", produto}, {"coduser", CodUsuarioLogado()}});
    Transacao transacao(banco);
    banco.ExecutaSQL(Sql("DELETE FROM estarq WHERE codprod = $1 AND", {produto}) + anterior);
    banco.insere("estarq", valores);
    transacao.confirma();
}

} // namespace

void est_ArquivaProcesso(Banco& banco, const ProcessoArquivado& processo)
{
    if (processo.valor == 0)
        AbortaComMsg("Valor não informado na solicitação para arquivamento do processo.\nNão é possível continuar.");
    const bool promocao = processo.flagOp == "P";
    substituiArquivado(banco, processo.codigo,
                       Sql("coduser = $1 AND flagop = $2", {CodUsuarioLogado(), processo.flagOp}),
                       {{"flagop", processo.flagOp},
                        {"valor", processo.valor},
                        {"dt1", promocao ? processo.dt1 : QDateTime()},
                        {"dt2", promocao ? processo.dt2 : QDateTime()}});
}

void est_ArquivaCampo(Banco& banco, int produto, const Atribuicao& campo)
{
    substituiArquivado(banco, produto, Sql("lower(campo) = lower($1)", {campo.coluna}),
                       {{"flagop", "O"}, {"campo", campo.coluna}, {"valorcampo", campo.valor}});
}

void est_GravaLogCad(Banco& banco, const MudancaDeCadastro& mudanca)
{
    est_GravaLogsCad(banco, {mudanca});
}

void est_GravaLogsCad(Banco& banco, const QList<MudancaDeCadastro>& mudancas)
{
    QList<int> chaves;
    QStringList tabelas, campos, anteriores, novos;
    for (const MudancaDeCadastro& mudanca : mudancas) {
        chaves << mudanca.pk;
        tabelas << mudanca.tabela;
        campos << mudanca.campo;
        anteriores << mudanca.valorAnterior;
        novos << mudanca.valorNovo;
    }
    banco.ExecutaSQL("SELECT usp_IncluiLogCad(tabela, campo, pk, anterior, novo, $6) "
                     "FROM unnest($1::text[], $2::text[], $3::integer[], $4::text[], $5::text[]) "
                     "  m (tabela, campo, pk, anterior, novo)",
                     {tabelas, campos, chaves, anteriores, novos, CodUsuarioLogado()});
}

void est_RenovaAssinatura(Banco& banco, const QList<int>& produtos)
{
    Transacao transacao(banco);
    QList<int> codigos;
    QStringList assinaturas;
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
    banco.ExecutaSQL("UPDATE estoque e SET assinatura = n.assinatura "
                     "FROM unnest($1::integer[], $2::text[]) n (codigo, assinatura) "
                     "WHERE n.codigo = e.codigo AND e.assinatura IS DISTINCT FROM n.assinatura",
                     {codigos, assinaturas});
    transacao.confirma();
}

void est_RenovaAssinatura(Banco& banco, int produto)
{
    est_RenovaAssinatura(banco, QList<int>{produto});
}

void est_GravaDataBalanco(Banco& banco, int produto)
{
    banco.ExecutaSQL("UPDATE estoque SET dtultbalanco = $2 WHERE codigo = $1", {produto, Agora()});
}

void est_GravaEstOut(Banco& banco, int produto, const Atribuicoes& valores)
{
    banco.ExecutaSQL("INSERT INTO estout (codigo) VALUES ($1) ON CONFLICT DO NOTHING", {produto});
    banco.atualiza("estout", valores, Sql("codigo = $1", {produto}));
}

bool est_EmbalagemMovimentada(Banco& banco, const QString& ean)
{
    return banco.linha("SELECT 1 FROM razaloja_emb WHERE eanemb = $1 LIMIT 1", {ean}).has_value();
}
