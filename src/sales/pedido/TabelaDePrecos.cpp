/*
 * Lists products with one price column for each price table, for a grid and for a grouped printed
 * report. Both go through the same query builder, which starts from the active products, adds a
 * column and a join per table, and applies the filter. The report also passes a grouping, which
 * decides the sort order and, by supplier, can repeat a product. The columns are found again by a
 * name made from the table's code, so builder, grid description and report must all take that name
 * from the same helper.
 */
#include "sales/pedido/TabelaDePrecos.h"

#include "core/Busca.h"
#include "core/Configuracao.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "stock/PrecoDeVenda.h"

namespace {

QString colunaDe(const tTabela& tabela)
{
    // A table with code 3 gives "plvnd_3". The query creates the column under this name, and the
    // grid and the report look it up by it.
    return "plvnd_" + QString::number(tabela.codigo);
}

QString rotuloDe(const tTabela& tabela)
{
    return QString::number(tabela.codigo) + "." + tabela.nome;
}

Sql condicaoDe(const FiltroDaTabela& filtro)
{
    // The aliases e, s and q used in these conditions belong to the joins in `consulta`; renaming
    // one there breaks the filter here.
    Sql condicao("e.situacao = 'A'");
    switch (filtro.por) {
        using enum FiltroDaTabela::Por;
    case Nenhum:
        break;
    case Grupo:
        condicao.e({"s.grupo = $1", {filtro.codigo}});
        break;
    case Subgrupo:
        condicao.e({"e.subgrupo = $1", {filtro.codigo}});
        break;
    case Codigo:
        condicao.e({"e.codigo = $1", {filtro.codigo}});
        break;
    case Descricao:
        condicao.e(NomeComecandoCom("e.busca", filtro.descricao));
        break;
    case Fornecedor:
        // The chosen company matches as supplier or as maker.
        condicao.e({"$1 IN (e.fornec, e.fabric)", {filtro.codigo}});
        break;
    }
    // A balance of exactly zero falls under Negativo.
    if (filtro.saldo != FiltroDaTabela::Saldo::Geral)
        condicao.e(filtro.saldo == FiltroDaTabela::Saldo::Positivo ? "q.saldo > 0" : "q.saldo <= 0");
    // A price of zero in a table doesn't count as a price of its own, so it doesn't mark the
    // product as altered.
    if (filtro.alterados)
        condicao.e("EXISTS (SELECT FROM at_preco p WHERE p.codprod = e.codigo AND p.venda > 0 AND p.venda <> e.venda)");
    return condicao;
}

Resultado consulta(Banco& banco, const FiltroDaTabela& filtro, std::optional<GrupoDaTabela> grupo)
{
    const bool porFornecedor = grupo == GrupoDaTabela::Fornecedor;
    Sql colunas(
        "SELECT e.codigo, e.nome, e.un, s.nome AS subgrupo, g.nome AS grupo, e.venda, e.codaux1, e.codaux2, e.codaux3");
    // The balance is summed by product in a subquery before the join. Joining the stock rows
    // directly would repeat the product once for each of them.
    Sql juncoes = "FROM" + SqlTabelaEstoqueFilial()
        + Sql(R"(e
        LEFT JOIN subgrupo s ON s.codigo = e.subgrupo
        LEFT JOIN grupo g ON g.codigo = s.grupo
        LEFT JOIN (SELECT codprod, sum(qtl + qtd) AS saldo FROM estqt WHERE codfil = $1 GROUP BY codprod) q ON q.codprod = e.codigo)",
              {CodFilialAtual()});
    if (porFornecedor) {
        colunas += ", f.nome AS fornec";
        // A product supplied by 12 and made by 30 matches two companies and gives two rows, one
        // under each; if both codes are 12 it gives one. When the filter is by supplier 12, $1 is
        // 12 and the row under 30 is left out; otherwise $1 is 0 and lets both through. The LEFT
        // JOIN keeps products that have neither.
        juncoes += Sql("LEFT JOIN cliente f ON f.codigo IN (e.fornec, e.fabric) AND $1 IN (0, f.codigo)",
                       {filtro.por == FiltroDaTabela::Por::Fornecedor ? filtro.codigo : 0});
    }
    for (const tTabela& tabela : TabelasPreco(banco)) {
        // The price expression and its join belong together: the column refers to what the join
        // brings in.
        const SqlDoPreco preco = SqlPrecoEmVigor(tabela);
        colunas += "," + preco.unitario + Sql("AS " + Identificador(colunaDe(tabela)));
        juncoes += preco.juncao;
    }
    // The balance is joined even when it isn't shown, because the filter may test it.
    if (filtro.comSaldo)
        colunas += ", coalesce(q.saldo, 0) AS saldo";
    // The group's key sorts first so that the rows of a group come together, as the report needs.
    // The product code at the end settles equal names.
    const Sql ordem = !grupo ? "" : porFornecedor ? "f.busca," : "sem_acento(s.nome),";
    return banco.AbreSQL(colunas + juncoes + condicaoDe(filtro).comoWhere() + "ORDER BY" + ordem + "e.busca, e.codigo");
}

} // namespace

Resultado TabelaDePrecos(Banco& banco, const FiltroDaTabela& filtro)
{
    return consulta(banco, filtro, std::nullopt);
}

void DescreveTabelaDePrecos(Banco& banco, DescricoesDeCampos& campos)
{
    const QList<tTabela> tabelas = TabelasPreco(banco);
    for (DescricaoCampo& campo : campos) {
        // The description is replaced whole, so whatever else it held goes back to its defaults.
        // The width fits the label but is at least 10: "3.Varejo" has 8 characters and gets 10.
        if (const auto tabela = std::ranges::find(tabelas, campo.nome, colunaDe); tabela != tabelas.end())
            campo = {.nome = campo.nome,
                     .rotulo = rotuloDe(*tabela),
                     .largura = std::max(10, int(rotuloDe(*tabela).size()))};
        else if (campo.nome == "saldo")
            campo = {.nome = campo.nome, .rotulo = "Saldo", .largura = 9, .decimais = 3};
        else if (campo.nome == "grupo" || campo.nome == "subgrupo")
            campo.visivel = false;
        else if (campo.nome.startsWith("codaux"))
            campo.visivel = tConfig::EstCodAux();
    }
}

Sql FornecedoresEFabricantes()
{
    return "cliente.tpcad IN ('F', 'B')";
}

void RelatTabelaDePrecos(Banco& banco, const FiltroDaTabela& filtro, GrupoDaTabela grupo, const QString& titulo)
{
    using enum TipoColuna;
    const bool porFornecedor = grupo == GrupoDaTabela::Fornecedor;
    // `campos` and `listagem.colunas` run in parallel: the name at one position fills the column
    // at the same position. Whatever is added to one must be added to the other in the same place.
    QStringList campos{porFornecedor ? "fornec" : "subgrupo", "codigo", "nome", "un"};
    Listagem listagem{.colunas = {{.titulo = porFornecedor ? "Fornecedor/Fabricante" : "Subgrupo", .agrupa = true},
                                  {"Código", Inteiro},
                                  {"Descrição"},
                                  {"Un."}}};
    for (const tTabela& tabela : TabelasPreco(banco)) {
        campos << colunaDe(tabela);
        listagem.colunas << ColunaListagem{rotuloDe(tabela), Decimal};
    }
    if (filtro.comSaldo) {
        campos << "saldo";
        listagem.colunas << ColunaListagem{"Saldo", Decimal, 3};
    }
    // With a name the text counts one group, such as "12 Registro(s) em Bebidas"; without one it
    // is just the number and the word.
    listagem.contagem = [](qsizetype registros, const std::optional<QString>& nome, const QString&) {
        return QString::number(registros) + (nome ? " Registro(s) em " + *nome : QString(" Registro(s)"));
    };
    for (const Linha& produto : consulta(banco, filtro, grupo)) {
        QList<ValorListagem>& celulas = listagem.linhas.emplace_back();
        for (const QString& campo : campos)
            celulas << ValorDaCelula(produto[campo], produto.tipo(campo));
        // The LEFT JOINs leave the first field empty for a product without subgroup or supplier.
        // The text gives such products a group heading; as they share one empty key in the sort,
        // they come together.
        if (produto[campos.first()].texto().isEmpty())
            celulas.first() = QString("NÃO INFORMADO");
    }
    RelatorioDataSet(titulo, listagem, LojaNoTitulo::Atual);
}
