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
    banco.ExecutaSQL(
        "SELECT usp_IncluiLogCad($1, $2, $3, $4, $5, $6)",
        {mudanca.tabela, mudanca.campo, mudanca.pk, mudanca.valorAnterior, mudanca.valorNovo, CodUsuarioLogado()});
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
