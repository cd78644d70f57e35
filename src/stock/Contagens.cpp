#include "stock/Contagens.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "stock/Locais.h"
#include "stock/NomesDeProdutos.h"

namespace {

LugarDeContagem lugarComLocais(const QString& tipo, bool exigeLocal)
{
    if (tipo == Estoque::deposito && exigeLocal)
        AbortaComMsg("Informação do local de estoque depósito não informado.");
    if (tipo == Estoque::loja || tipo == Estoque::deposito)
        return {tipo};
    const int local = NumeroDoLocal(tipo);
    return {local == 0 ? Estoque::loja : Estoque::deposito, local};
}

struct ColunasDeLugares {
    QList<int> codigos;
    QStringList tipos;
    QList<int> locais;
};

ColunasDeLugares colunasDe(const QList<ProdutoNoLugar>& produtos)
{
    ColunasDeLugares colunas;
    for (const ProdutoNoLugar& produto : produtos) {
        const LugarDeContagem lugar = est_LugarDeContagem(produto.tipo, false);
        colunas.codigos << produto.codigo;
        colunas.tipos << lugar.tipo;
        colunas.locais << lugar.local;
    }
    return colunas;
}

} // namespace

LugarDeContagem est_LugarDeContagem(const QString& texto, bool exigeLocal)
{
    const QString tipo = texto.trimmed();
    if (tipo.isEmpty())
        AbortaComMsg("Tipo para lançamento em estoque não informado.");
    if (tConfig::EstQuantLoc())
        return lugarComLocais(tipo, exigeLocal);
    const QString letra = tipo.startsWith(u'0') ? Estoque::loja : tipo.left(1);
    if (letra != Estoque::loja && letra != Estoque::deposito)
        AbortaComMsg("Tipo para lançamento em estoque inválido: '" + letra + "'.");
    return {letra};
}

UltimasContagens est_ContadosDesde(Banco& banco, const QList<ProdutoNoLugar>& produtos, const QDateTime& momento,
                                   int filial)
{
    const auto [codigos, tipos, locais] = colunasDe(produtos);
    UltimasContagens contados;
    for (const Linha& produto : banco.AbreSQL(R"(
             SELECT p.codigo, max(r.data)
             FROM unnest($1::integer[], $2::text[], $3::integer[]) p (codigo, tipo, local)
             JOIN razaloja r ON r.codigo = p.codigo AND r.codfil = $4 AND r.movto = 'BL' AND r.data > $5 AND r.data <= $6
             WHERE usp_PrimeiraContagem(p.codigo, $4, p.tipo, p.local, r.data - interval '1 second', r.data) IS NOT NULL
             GROUP BY p.codigo)",
                                              {codigos, tipos, locais, filial, momento, Agora()}))
        contados[produto[0].inteiro()] = produto[1].dataHora();
    return contados;
}

bool est_ContadosDeMenos(Banco& banco, const QList<ProdutoNoLugar>& chegados, const UltimasContagens& contados,
                         const QDateTime& momento)
{
    QList<ProdutoNoLugar> produtos;
    QStringList quants, contagens;
    for (const ProdutoNoLugar& produto : chegados) {
        if (!contados.contains(produto.codigo))
            continue;
        produtos << produto;
        quants << produto.quant.texto();
        contagens << contados[produto.codigo].toString(Qt::ISODate);
    }
    const auto [codigos, tipos, locais] = colunasDe(produtos);
    // What was found is today's balance less what moved since, as a count writes no row for a lot or size that was
    // right.
    return banco
        .escalar(R"(
             SELECT EXISTS (
                 SELECT FROM (SELECT codigo, tipo, local, contado, sum(quant) AS quant
                              FROM unnest($1::integer[], $2::text[], $3::integer[], $4::timestamp[], $5::numeric[])
                                  c (codigo, tipo, local, contado, quant)
                              GROUP BY 1, 2, 3, 4) c
                 CROSS JOIN LATERAL (
                     SELECT CASE WHEN c.local > 0
                                 THEN (SELECT sum(quantd) FROM estlocqt
                                       WHERE codprod = c.codigo AND codfil = $6 AND codloc = c.local)
                                 ELSE (SELECT sum(CASE c.tipo WHEN 'D' THEN qtd ELSE qtl END) FROM estqt
                                       WHERE codprod = c.codigo AND codfil = $6) END AS quant) hoje
                 CROSS JOIN LATERAL (
                     SELECT sum(r.quant) FILTER (WHERE r.data > c.contado) AS depois,
                            sum(r.quant) FILTER (WHERE r.quant < 0 AND r.movto <> 'BL'
                                                   AND coalesce(r.ocorrido, r.data) BETWEEN $7 AND c.contado) AS saiu
                     FROM razaloja r LEFT JOIN razalocdep d USING (chavepri)
                     WHERE r.codigo = c.codigo AND r.codfil = $6 AND r.tipo = c.tipo AND r.data >= $7
                       AND coalesce(d.locdep, 0) = greatest(c.local, 0)) razao
                 WHERE c.quant > coalesce(hoje.quant, 0) - coalesce(razao.depois, 0) - coalesce(razao.saiu, 0)))",
                 {codigos, tipos, locais, contagens, quants, CodFilialAtual(), momento})
        .logico();
}

QString est_NomesComContagem(Banco& banco, const UltimasContagens& contados)
{
    QHash<int, QString> contagens;
    for (const auto& [produto, ultima] : contados.asKeyValueRange())
        contagens[produto] = "contado em " + FormataData(ultima.date()) + " às " + ultima.toString("HH:mm");
    return est_NomesDeProdutos(banco, contados.keys(), contagens);
}

bool est_ContagensJaViram(Banco& banco, const UltimasContagens& contados, const MovimentoJaContado& movimento)
{
    if (contados.isEmpty())
        return true;
    QString pergunta = "Houve balanço destes produtos desde " + movimento.nome + ", em " + FormataData(movimento.dia)
        + ":" + est_NomesComContagem(banco, contados) + "\n\n" + movimento.pergunta;
    if (contados.size() > 1)
        pergunta += "\n" + movimento.seAlgumas + ", responda Não e conte essas de novo.";
    const bool incerto = movimento.chegadaIncerta
        || std::ranges::any_of(contados, [&](const QDateTime& contagem) { return contagem.date() == movimento.dia; });
    return incerto ? PerguntaDefNao(pergunta) : PerguntaSimNao(pergunta);
}

void est_ForaDasContagens(Banco& banco)
{
    banco.enfileira("SELECT set_config('pdv.fora_das_contagens', '1', true)");
}
