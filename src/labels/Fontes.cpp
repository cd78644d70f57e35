#include "labels/Fontes.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "labels/FontesDeDocumentos.h"
#include "platform/Relogio.h"
#include "stock/CodbarGradeCor.h"
#include "stock/PrecoDeVenda.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/TelasDeEtiquetas.h"

namespace {

constexpr int precosPorQuantidade = 6;
constexpr int situacoes = 4;

/// One print's data.
struct Selecao {
    const Layout& layout;
    const QString& fonte;
    const QList<RegistroDeEtiqueta>& registros;
    const QDateTime& momento; ///< Of the promotions.

    bool deProdutos() const { return fonte == FonteDoLayout::produto || comSituacoes(); }
    bool comSituacoes() const { return fonte == FonteDoLayout::situacao; }
    bool comQuantidades() const { return layout.tabela == FonteDoLayout::precoPorQuantidade && VendePorQuantidade(); }
};

QString tabelaDaFonte(const QString& fonte)
{
    using namespace FonteDoLayout;
    static const QHash<QString, QString> tabelas{
        {credito, "credito"},    {cliente, "cliente"},       {dav, "davpre"},           {consignacao, "at_consig"},
        {fornecedor, "cliente"}, {entrega, "entrega"},       {movimentacao, "movintc"}, {produto, "estoque"},
        {receber, "receber"},    {pedidoDeCompra, "pedido"}, {venda, "venda"},          {orcamento, "at_orcped"},
        {expedicao, "entrega"},  {situacao, "estoque"}};
    return tabelas.value(fonte);
}

/// A label printer prints a whole line of labels from one row.
int linhasDe(const Selecao& selecao, const RegistroDeEtiqueta& registro)
{
    if (selecao.fonte == FonteDoLayout::dav || selecao.fonte == FonteDoLayout::venda)
        return 1;
    const int porLinha = selecao.layout.linguagemDeImpressora ? selecao.layout.colunas : 1;
    return (std::max(1, registro.quant) + porLinha - 1) / porLinha;
}

/// The rows `t`, one for each label.
Sql etiquetasDe(const Selecao& selecao)
{
    QList<int> codigos, grades, cores;
    QStringList barras;
    for (const RegistroDeEtiqueta& registro : selecao.registros) {
        const QString ean =
            registro.grade > 0 ? est_MontaCodBarGradeCor({registro.codigo, registro.grade, registro.cor}) : QString();
        for (int falta = linhasDe(selecao, registro); falta > 0; --falta) {
            codigos << registro.codigo;
            grades << registro.grade;
            cores << registro.cor;
            barras << ean;
        }
    }
    return Sql("unnest($1::integer[], $2::integer[], $3::integer[], $4::text[]) WITH ORDINALITY "
               "AS t (codigo, grade, cor, eansistema, ordem_etiq)",
               {codigos, grades, cores, barras});
}

/// The piece once for each number from 1 on, which stands for its "%1".
Sql repetido(int vezes, const QString& trecho)
{
    Sql colunas;
    for (int i = 1; i <= vezes; ++i)
        colunas += Sql(trecho.arg(i));
    return colunas;
}

/// The rows `e` of the selection: `estoque` as the store has it or, where a barcode may have a price of its own, with
/// the price of the one on the label. A size's barcode has none.
Sql produtosDasEtiquetas()
{
    if (!tConfig::EstEmbalagemPorItem())
        return SqlTabelaEstoqueFilial() + "e ON e.codigo = t.codigo";
    return SqlTabelaEstoqueFilial() + "p ON p.codigo = t.codigo"
        + SqlJuncaoDoCodBarras("p.codigo", "CASE t.grade WHEN 0 THEN" + SqlEanDoProduto("p.codigo") + "END")
        + "CROSS JOIN LATERAL jsonb_populate_record(p, jsonb_build_object('venda',"
        + SqlPrecoDoCodBarras(SqlPadraoDoCodBarras("p.venda")) + ")) e";
}

/// The price of the label's barcode in a table, or in none.
SqlDoPreco precoNaEtiqueta(const tTabela& tabela, const QDateTime& momento)
{
    SqlDoPreco preco = SqlPrecoEmVigor(
        tabela, tConfig::EstEmbalagemPorItem() ? SqlPadraoDoCodBarras("p.venda") : Sql("e.venda"), momento);
    preco.unitario = SqlPrecoDoCodBarras(preco.unitario);
    return preco;
}

/// The product's prices as the tills charge them, and those in each price table.
void comPrecos(Banco& banco, const Selecao& selecao, Sql& colunas, Sql& origem)
{
    const SqlDoPreco emVigor = precoNaEtiqueta({}, selecao.momento);
    colunas +=
        "," + emVigor.unitario + "AS vendapromo, ip.promocv AS emcurso, ip.data1 AS emcurso1, ip.data2 AS emcurso2";
    origem += emVigor.juncao;
    if (selecao.comQuantidades()) {
        colunas += repetido(precosPorQuantidade,
                            ", coalesce(q.quant[%1], 0) AS quant%1, coalesce(q.valor[%1], 0) AS valorporqt%1"
                            ", coalesce(round(q.percdesc[%1], 2), 0) AS percdesc%1");
        origem += R"(CROSS JOIN LATERAL (
            SELECT array_agg(quant) AS quant, array_agg(valor) AS valor, array_agg(percdesc) AS percdesc
            FROM (SELECT quant, percdesc,
                         round(min(preco_por_quantidade(e.venda, valor, percdesc)) OVER (ORDER BY quant), 2) AS valor
                  FROM est_precoporquant WHERE codprod = e.codigo AND ip.promocv IS NULL ORDER BY quant) faixas
            WHERE valor < e.venda) q)";
    } else if (tConfig::AtTabPreco() && !selecao.comSituacoes()) {
        for (const tTabela& tabela : TabelasPreco(banco)) {
            const SqlDoPreco naTabela = precoNaEtiqueta(tabela, selecao.momento);
            colunas +=
                "," + naTabela.unitario + Sql("AS " + Identificador("vendatab_" + QString::number(tabela.codigo)));
            origem += naTabela.juncao;
        }
    }
}

/// Defines `netiq`: the source table's row once for each label, with its place in `ordem_etiq`.
Sql comNetiq(Banco& banco, const Selecao& selecao)
{
    Sql colunas = "e.*, t.ordem_etiq";
    Sql origem = etiquetasDe(selecao) + "JOIN"
        + (selecao.deProdutos() ? produtosDasEtiquetas()
                                : Sql(Identificador(tabelaDaFonte(selecao.fonte))) + "e ON e.codigo = t.codigo");
    if (selecao.deProdutos()) {
        colunas += ", t.grade, t.cor,";
        // Only a size has a code made up by the system.
        colunas += tConfig::EstGradeCor()
            ? "CASE t.grade WHEN 0 THEN" + SqlEanDoProduto("e.codigo") + "ELSE t.eansistema END AS eansistema"
            : Sql("t.eansistema");
        comPrecos(banco, selecao, colunas, origem);
    }
    if (selecao.comSituacoes()) {
        colunas += repetido(situacoes,
                            ", coalesce(u.nome[%1], '0') AS situacaoproduto%1"
                            ", coalesce(round(v.preco * (1 + u.fator[%1] / 100), 2), 0) AS valorsituacaoproduto%1");
        origem += R"(CROSS JOIN LATERAL (
            SELECT array_agg(nome) AS nome, array_agg(fatorvnd) AS fator
            FROM (SELECT * FROM estsit WHERE codigo = e.codigo ORDER BY nome) situacoes) u)";
        // The till reckons them from what it charges, also during a promotion.
        origem += "CROSS JOIN LATERAL (SELECT" + precoNaEtiqueta({}, selecao.momento).unitario + "AS preco) v";
    }
    return "WITH netiq AS MATERIALIZED (SELECT" + colunas + "FROM" + origem + "ORDER BY t.ordem_etiq)";
}

Sql produtos()
{
    // Of two columns with one name, layouts get the first. The registry may already have the next promotion.
    Sql consulta(R"(
        SELECT coalesce(x.emcurso, x.promocv) AS promocv, coalesce(x.emcurso1, x.promocdt1) AS promocdt1,
               coalesce(x.emcurso2, x.promocdt2) AS promocdt2, x.*, b.nome AS fabric_nome, f.nome AS fornec_nome, s.nome AS subgrupo_nome, s.grupo,
               g.nome AS grupo_nome, l.nome AS desc_local, a.nome AS descartigo, n.nome AS desclinha,
               c.nome AS desccolecao, $1::timestamp AS dataatual, i.nome AS indexadornome, i.valor AS indexadorvalor,
               i.pesol AS indexadorpesol,)",
                 {Agora()});
    consulta += SqlEanDoProduto("x.codigo") + "AS ean";
    if (tConfig::EstGradeCor()) {
        consulta += ", (SELECT nome FROM cor WHERE codigo = x.cor) AS desccor"
                    ", (SELECT nome FROM grade WHERE codigo = x.grade) AS descgrade";
    }
    return consulta + R"(
        FROM netiq x
        LEFT JOIN cliente b ON b.codigo = x.fabric
        LEFT JOIN cliente f ON f.codigo = x.fornec
        LEFT JOIN subgrupo s ON s.codigo = x.subgrupo
        LEFT JOIN grupo g ON g.codigo = s.grupo
        LEFT JOIN artigo a ON a.codigo = x.artigo
        LEFT JOIN linha n ON n.codigo = x.linha
        LEFT JOIN colecao c ON c.codigo = x.colecao
        LEFT JOIN indexador i ON i.codigo = x.indexador
        LEFT JOIN locais l ON l.codigo = x.local
        ORDER BY x.ordem_etiq)";
}

const char* const clientes = R"(
    SELECT cit.nome AS cidade, cit.uf AS estado, x.*
    FROM netiq x LEFT JOIN cidades cit ON cit.codigo = x.municipio
    ORDER BY x.ordem_etiq)";

const char* const creditos = R"(
    SELECT x.codigo, x.data, x.posicao, x.resp, cli.nome AS nomecli, x.valor, x.valorab AS valor_aberto, x.obs,
           x.processo, x.coduser, us.nome AS nomeuser, x.dtstatus, x.codfil, fil.nome AS nomefil, x.refcia, cli.fantasia
    FROM netiq x
    LEFT JOIN cliente cli ON cli.codigo = x.resp
    LEFT JOIN usuario us ON us.codigo = x.coduser
    LEFT JOIN filiais fil ON fil.codigo = x.codfil
    ORDER BY x.ordem_etiq)";

// Of two columns with one name, layouts get the first.
const char* const titulos = R"(
    SELECT n.*, c.*, cit.nome AS cidade, cit.uf AS estado, v.nome AS vendornome
    FROM netiq n
    JOIN cliente c ON c.codigo = n.resp
    LEFT JOIN cidades cit ON cit.codigo = c.municipio
    LEFT JOIN at_funario v ON v.codigo = n.vendor
    ORDER BY n.ordem_etiq)";

/// In parentheses it can be nothing but one query.
Sql consultaPropria(QString texto)
{
    static const QRegularExpression terminador("[;\\s]+$");
    return Sql("SELECT * FROM (\n" + texto.remove(terminador) + "\n) propria");
}

/// The query over `netiq`.
Sql etiq_MontaSQL(Banco& banco, const Selecao& selecao)
{
    if (selecao.deProdutos())
        return produtos();
    if (selecao.fonte == FonteDoLayout::cliente)
        return clientes;
    if (selecao.layout.linguagemDeImpressora)
        return Sql("SELECT *, $1::timestamp AS dataatual FROM netiq ORDER BY ordem_etiq", {Agora()});
    if (selecao.fonte == FonteDoLayout::fornecedor)
        return clientes;
    if (selecao.fonte == FonteDoLayout::credito)
        return creditos;
    if (selecao.fonte == FonteDoLayout::receber)
        return titulos;
    return ConsultaDoDocumento(banco, selecao.fonte, selecao.registros.first().codigo);
}

} // namespace

void ConfereFonte(const QString& fonte)
{
    if (tabelaDaFonte(fonte).isEmpty())
        AbortaComMsg("Tipo para emissão de label desconhecido: '" + fonte + "'.");
}

Resultado DadosDoLayout(Banco& banco, const Layout& layout, const QString& fonte,
                        const QList<RegistroDeEtiqueta>& registros, const QDateTime& momento)
{
    const Selecao selecao{layout, fonte, registros, momento};
    // Whatever a layout's own query calls, it cannot write.
    const Transacao leitura(banco, Transacao::Modo::Retrato);
    const Sql netiq = comNetiq(banco, selecao);
    if (layout.consultaPropria.isEmpty())
        return banco.AbreSQL(netiq + etiq_MontaSQL(banco, selecao));
    // Joined as text, since adding it as a piece would renumber what looks like a parameter in it: 'R$1'.
    return banco.AbreSQL(Sql(netiq.texto() + consultaPropria(layout.consultaPropria).texto(), netiq.parametros()));
}

Sql SqlEanDoProduto(const char* produto)
{
    // Codes that begin with "F" are the suppliers' own. A package's would sell the unit at the price of all in it.
    return "(SELECT ean FROM estcod WHERE codigo =" + Sql(produto)
        + (tConfig::EstEmbalagemPorItem() ? "AND fator_da_embalagem(fator) = 1" : "") + R"(AND ean NOT ILIKE 'F%'
        ORDER BY (emb_inativarcaixa IS DISTINCT FROM '1' AND fator_da_embalagem(fator) = 1) DESC, ean COLLATE "C" DESC LIMIT 1))";
}
