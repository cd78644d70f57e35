/*
 * Describes the tables that the program looks up and edits, and builds the query that reads any of
 * them. Each description gives the table's name, its title and, where needed, the columns to show
 * and extra ones fetched through its links. SQL_CODIGO joins the table's own columns and these
 * extras under the table's name, so a list may show or filter either kind alike. The extras are
 * plain SQL text that calls the table t, an alias which SQL_CODIGO must go on giving it.
 */
#include "core/Tabelas.h"

#include "core/Sessao.h"

namespace {

/// A column of the row that one of the table's links points to.
QString buscaDe(const char* coluna, const char* tabela, const char* vinculo, const char* apelido)
{
    // A subquery instead of a join keeps the row when its link is empty or points to nothing: the
    // column is then null. It must find one row at most, so codigo has to be unique in the table
    // looked up, or the server refuses the query.
    return QString("(SELECT x.%1 FROM %2 x WHERE x.codigo = t.%3) AS %4").arg(coluna, tabela, vinculo, apelido);
}

// Gives two columns from one link: the city's name under the alias asked for, and its state, whose
// alias is fixed as "estado". Using it twice in one table would give two columns called estado.
QString cidadeDe(const char* vinculo, const char* apelido)
{
    return buscaDe("nome", "cidades", vinculo, apelido) + ", " + buscaDe("uf", "cidades", vinculo, "estado");
}

// These texts must stay above the tables of Dados: globals of one source file are initialised from
// top to bottom, and a table placed earlier would copy a string not yet built.
const QString nomeDaPessoa = buscaDe("nome", "cliente", "resp", "nomeresp");
const QString nomeDoFornecedor = buscaDe("nome", "cliente", "fornec", "nomefornec");
// Expects the columns subgrupo and aliquota in whatever SQL_CODIGO reads as t, be it the table
// estoque or the store's function.
const QString extrasDoProduto = buscaDe("nome", "subgrupo", "subgrupo", "nomesubgrupo") + ", "
    + buscaDe("valor", "aliquota", "aliquota", "valoraliq");

} // namespace

// For tSubgrupo it gives SELECT * FROM (SELECT t.*, (SELECT x.nome FROM grupo x WHERE x.codigo =
// t.grupo) AS nomegrupo FROM subgrupo t) AS subgrupo. The outer SELECT is what lets a condition
// added after it use nomegrupo, since a WHERE can't see the aliases of its own SELECT.
Sql SQL_CODIGO(const TabelaDeDados& tabela)
{
    const QString nome = Identificador(tabela.nome);
    const QString colunas = tabela.extras.isEmpty() ? "t.*" : "t.*, " + tabela.extras;
    // A table marked porFilial is read from SqlTabelaEstoqueFilial, chosen anew at each call by
    // the configuration and the current store. The outer alias remains the table's name, so
    // conditions written as estoque.nome work with either source.
    return Sql("SELECT * FROM (SELECT " + colunas + " FROM") + (tabela.porFilial ? SqlTabelaEstoqueFilial() : Sql(nome))
        + Sql("t) AS " + nome);
}

namespace Dados {

// The cidade in colunas is the name that cidadeDe finds through municipio. The state comes along
// as estado and can be filtered by, though it isn't among the columns listed.
const TabelaDeDados tPessoa{.nome = "cliente",
                            .titulo = "Pessoas",
                            .colunas = {"codigo", "nome", "fantasia", "cpfcgc", "cidade"},
                            .extras = cidadeDe("municipio", "cidade"),
                            .obrigatorios = {"nome"},
                            .cadastroDaMatriz = "PESSOAS"};
const TabelaDeDados tClidep{.nome = "clidep", .titulo = "Dependentes", .colunas = {"codigo", "nome", "cpf", "resp"}};
// Reaches its city as tPessoa does, through its own municipio, so an address may lie in another
// city than its person.
const TabelaDeDados tCliEnd{.nome = "cliend",
                            .titulo = "Endereços",
                            .colunas = {"codigo", "endereco", "numero", "bairro", "cidade", "cep"},
                            .extras = cidadeDe("municipio", "cidade")};
const TabelaDeDados tCliSegto{.nome = "clisegto", .titulo = "Segmentos"};
const TabelaDeDados tCidades{.nome = "cidades", .titulo = "Cidades", .colunas = {"codigo", "nome", "uf", "ibge"}};
// Here the link itself is called cidade and already comes with t.*, so the city's name needs
// another alias, citnome; a second cidade would make any mention of it ambiguous. The same link
// also brings the city's ibge.
const TabelaDeDados tFiliais{.nome = "filiais",
                             .titulo = "Filiais",
                             .colunas = {"codigo", "nome", "fantasia", "cnpj", "citnome"},
                             .extras =
                                 cidadeDe("cidade", "citnome") + ", " + buscaDe("ibge", "cidades", "cidade", "ibge")};
const TabelaDeDados tUsers{.nome = "usuario", .titulo = "Usuários"};
const TabelaDeDados tFunario{.nome = "at_funario", .titulo = "Vendedores", .colunas = {"codigo", "nome", "inativo"}};
const TabelaDeDados tRota{.nome = "at_rota", .titulo = "Rotas"};

// The one table here marked porFilial: its rows may come from a function with the current store's
// values instead of the plain table. A query built by SQL_CODIGO keeps the store it was built for,
// so it should be built again after the store changes.
const TabelaDeDados tEstoque{.nome = "estoque",
                             .titulo = "Produtos",
                             .colunas = {"codigo", "nome", "un", "venda", "codaux1", "situacao"},
                             .extras = extrasDoProduto,
                             .obrigatorios = {"nome"},
                             .cadastroDaMatriz = "ESTOQUE",
                             .porFilial = true};
const TabelaDeDados tGrupo{.nome = "grupo", .titulo = "Grupos"};
// nomegrupo exists only through extras, so the column listed and the alias given there must be
// changed together.
const TabelaDeDados tSubgrupo{.nome = "subgrupo",
                              .titulo = "Subgrupos",
                              .colunas = {"codigo", "nome", "nomegrupo"},
                              .extras = buscaDe("nome", "grupo", "grupo", "nomegrupo")};
const TabelaDeDados tArtigo{.nome = "artigo", .titulo = "Artigos"};
const TabelaDeDados tLinha{.nome = "linha", .titulo = "Linhas"};
const TabelaDeDados tColecao{.nome = "colecao", .titulo = "Coleções"};
const TabelaDeDados tLocais{.nome = "locais", .titulo = "Locais"};
const TabelaDeDados tSimilar{.nome = "similar", .titulo = "Similares"};
// The table is called grade, unlike the constant: SQL written against this query must name its
// columns by grade.
const TabelaDeDados tTamanho{.nome = "grade", .titulo = "Grades"};
const TabelaDeDados tCor{.nome = "cor", .titulo = "Cores"};
const TabelaDeDados tIndexador{.nome = "indexador", .titulo = "Indexadores", .colunas = {"codigo", "nome", "valor"}};
const TabelaDeDados tEmbalagem{.nome = "embalagem", .titulo = "Embalagens", .colunas = {"codigo", "nome", "quant"}};
const TabelaDeDados tEstLote{.nome = "estlote", .titulo = "Lotes", .colunas = {"codigo", "nome", "dtvalid"}};
const TabelaDeDados tEstLoc{.nome = "estloc", .titulo = "Locais de Estoque", .colunas = {"codigo", "nome", "codfil"}};
const TabelaDeDados tEtiq_Cad{.nome = "etiq_cad", .titulo = "Etiquetas"};
const TabelaDeDados tMovint{
    .nome = "movint", .titulo = "Tipos de Movimentação", .colunas = {"codigo", "nome", "movto"}};
// Two links are resolved: resp gives the person's name and movint the name of the movement's type.
// In the latter, movint is both the table searched and the column that holds the code.
const TabelaDeDados tMovintc{.nome = "movintc",
                             .titulo = "Movimentações Internas",
                             .colunas = {"codigo", "nomeresp", "emissao", "movintnome", "posicao"},
                             .extras = nomeDaPessoa + ", " + buscaDe("nome", "movint", "movint", "movintnome")};
const TabelaDeDados tTransest{
    .nome = "transest", .titulo = "Transferências", .colunas = {"codigo", "emissao", "requerente", "posicao", "obs"}};
// nomeresp in the list is the alias set by nomeDaPessoa, which needs a column resp in the table.
// The same holds for each table below that uses it.
const TabelaDeDados tProducao{.nome = "producao",
                              .titulo = "Ordens de Produção",
                              .colunas = {"codigo", "nomeresp", "data", "posicao"},
                              .extras = nomeDaPessoa};
const TabelaDeDados tConsig{.nome = "at_consig",
                            .titulo = "Consignações",
                            .colunas = {"codigo", "nomeresp", "data", "valor", "posicao"},
                            .extras = nomeDaPessoa};

// Its valor is also what the products show as valoraliq, found through their aliquota.
const TabelaDeDados tAliquota{.nome = "aliquota",
                              .titulo = "Alíquotas de ICMS",
                              .colunas = {"codigo", "valor", "aliq_fcp", "reducaobasecalculo", "estado"}};
const TabelaDeDados tPisCof{.nome = "piscof",
                            .titulo = "PIS/COFINS",
                            .colunas = {"codigo", "descricao", "entrada", "saida", "aliqpis", "aliqcofins"}};
// Its list begins with codnatrec and has no codigo, so code that goes through tables shouldn't
// take codigo for granted as the first column.
const TabelaDeDados tEstNatRecPisCof{
    .nome = "estnatrecpiscof", .titulo = "Naturezas da Receita", .colunas = {"codnatrec", "descricao", "cst"}};
const TabelaDeDados tEstGen{.nome = "estgen", .titulo = "Gêneros"};
const TabelaDeDados tPlanoContaContabil{.nome = "fisco_planocontacontabil", .titulo = "Plano de Contas Contábil"};

const TabelaDeDados tPlanove{.nome = "at_planove",
                             .titulo = "Planos de Venda",
                             .colunas = {"codigo", "nome", "modalidade", "diasprazo", "nparcelas"}};
const TabelaDeDados tVenda{
    .nome = "venda", .titulo = "Vendas", .colunas = {"codigo", "nomeresp", "data", "valor"}, .extras = nomeDaPessoa};
// This table has no link of its own to follow for the name: the order shares its codigo with a
// sale, and the sale's resp leads to the person. buscaDe follows one link only, hence the subquery
// written out with a join. An order without a sale, or whose sale has no person, stays in the list
// with a null nomeresp.
const TabelaDeDados tAtPedido{
    .nome = "at_pedido",
    .titulo = "Pedidos",
    .colunas = {"codigo", "nomeresp", "posicao", "dtentrega"},
    .extras = "(SELECT c.nome FROM venda v JOIN cliente c ON c.codigo = v.resp WHERE v.codigo = t.codigo) AS nomeresp"};
const TabelaDeDados tOrcPed{.nome = "at_orcped",
                            .titulo = "Orçamentos",
                            .colunas = {"codigo", "nomeresp", "emissao", "dtvalid", "total", "posicao"},
                            .extras = nomeDaPessoa};
const TabelaDeDados tDavpre{.nome = "davpre",
                            .titulo = "DAV e Pré-vendas",
                            .colunas = {"codigo", "nomeresp", "operacao", "emissao", "total", "posicao"},
                            .extras = nomeDaPessoa};
const TabelaDeDados tDavOp{.nome = "davop", .titulo = "Operações de DAV"};
const TabelaDeDados tAt_Romaneio{
    .nome = "at_rneio", .titulo = "Romaneios", .colunas = {"codigo", "posicao", "valor", "rota"}};
const TabelaDeDados tItemSeTipo{.nome = "itemsetipo", .titulo = "Tipos", .obrigatorios = {"nome"}};

const TabelaDeDados tReceber{.nome = "receber",
                             .titulo = "Contas a Receber",
                             .colunas = {"codigo", "nomeresp", "docto", "parcela", "vencto", "valor", "posicao"},
                             .extras = nomeDaPessoa};
// The person to pay is found through resp, as in tReceber, and not through fornec as in the
// purchase tables.
const TabelaDeDados tPagar{.nome = "pagar",
                           .titulo = "Contas a Pagar",
                           .colunas = {"codigo", "nomeresp", "docto", "parcela", "vencto", "valor", "posicao"},
                           .extras = nomeDaPessoa};
const TabelaDeDados tCredito{.nome = "credito",
                             .titulo = "Créditos",
                             .colunas = {"codigo", "nomeresp", "data", "valor", "valorab", "posicao"},
                             .extras = nomeDaPessoa};
const TabelaDeDados tPort{.nome = "portador", .titulo = "Portadores"};
const TabelaDeDados tAdmc{
    .nome = "admc", .titulo = "Administradoras de Cartão", .colunas = {"codigo", "nome", "ndias", "taxa"}};
const TabelaDeDados tChPagB{
    .nome = "chpagb", .titulo = "Contas Bancárias", .colunas = {"codigo", "nome", "nbanco", "agencia", "conta"}};
// Lists conta first and codigo last, so the position of a column doesn't tell which one is the
// key.
const TabelaDeDados tPlanoDeContas{
    .nome = "gr_placon", .titulo = "Plano de Contas", .colunas = {"conta", "nome", "atalho", "codigo"}};
const TabelaDeDados tCentroDeCusto{.nome = "gr_cntcusto", .titulo = "Centros de Custo"};

// Purchases name their supplier through fornec, as nomefornec; a search or saved column that asks
// for nomeresp finds none among these extras. This is the table pedido, apart from at_pedido,
// which tAtPedido reads.
const TabelaDeDados tPedido{.nome = "pedido",
                            .titulo = "Pedidos de Compra",
                            .colunas = {"codigo", "nomefornec", "emissao", "total", "posicao"},
                            .extras = nomeDoFornecedor};
const TabelaDeDados tCompra{.nome = "compra",
                            .titulo = "Compras",
                            .colunas = {"codigo", "nomefornec", "refcia", "dtentrada", "valortot", "posicao"},
                            .extras = nomeDoFornecedor};
const TabelaDeDados tNf{.nome = "fc_nf",
                        .titulo = "Notas Fiscais",
                        .colunas = {"codigo", "nomeresp", "numero", "serie", "emissao", "totnf", "posicao"},
                        .extras = nomeDaPessoa};

} // namespace Dados
