/*
 * Loads a product into a `tEstoque` as the current store sees it. One joined query brings the
 * product with the names it points to, and the copia functions move that row into the struct, a
 * group of fields at a time. Two more queries then bring the PIS/COFINS class and the balances. A
 * missing product ends the load, while a missing class or name does not.
 */
#include "stock/Estoque.h"

#include "core/Operador.h"
#include "core/Sessao.h"

namespace {

void copiaCadastro(const Linha& linha, tEstoque& produto)
{
    produto.codigo = linha["codigo"].inteiro();
    // Anything but "A" counts as inactive, a blank included.
    produto.ativo = linha["situacao"].texto() == SituacaoProduto::ativo;
    produto.nome = linha["nome"].texto().trimmed();
    produto.descComp = linha["desccomp"].texto().trimmed();
    produto.un = linha["un"].texto().trimmed();
    produto.tipo = linha["tipo"].texto().trimmed();
    produto.codAux1 = linha["codaux1"].texto().trimmed();
    produto.cadastro = linha["cadastro"].dataHora();
    produto.alterado = linha["alterado"].dataHora();
    produto.userAtu = linha["useratu"].inteiro();
    produto.quantM = linha["quantm"].valor();
    produto.quantMax = linha["quantmax"].valor();
    produto.multiplo = linha["multiplo"].valor();
    produto.fatorC = linha["fatorc"].valor();
    produto.pesoL = linha["pesol"].valor();
    produto.pesoB = linha["pesob"].valor();
    produto.balanca = linha["balanca"].logico();
    produto.balancaVal = linha["balancaval"].inteiro();
}

// The promotion is copied as stored: `venda` is not swapped for `promocV`, and the dates are not
// compared with today. Whoever needs the price in force must do both.
void copiaPrecos(const Linha& linha, tEstoque& produto)
{
    produto.custo = linha["custo"].valor();
    produto.custoAnt = linha["custoant"].valor();
    produto.custoFixo = linha["custofixo"].valor();
    produto.lucro = linha["lucro"].valor();
    produto.comissao = linha["comissao"].valor();
    produto.venda = linha["venda"].valor();
    produto.ultVenda = linha["ultvenda"].valor();
    produto.usrUltVnd = linha["usrultvnd"].inteiro();
    produto.dtUltVnd = linha["dtultvnd"].dataHora();
    produto.descItem = linha["descitem"].logico();
    produto.descPlano = linha["descplano"].logico();
    produto.promocV = linha["promocv"].valor();
    produto.promocDt1 = linha["promocdt1"].dataHora();
    produto.promocDt2 = linha["promocdt2"].dataHora();
    produto.promocSinc = linha["promocsinc"].logico();
}

void copiaTributos(const Linha& linha, tEstoque& produto)
{
    produto.aliquota = linha["aliquota"].inteiro();
    // The product holds just the code of its rate; the percentage comes from the joined `aliquota`
    // row, under the alias vicms.
    produto.vIcms = linha["vicms"].valor();
    produto.icmsSai = linha["icms_sai"].texto().trimmed();
    produto.codNcm = linha["codncm"].texto().trimmed();
    produto.ippt = linha["ippt"].texto().trimmed();
    produto.iat = linha["iat"].texto().trimmed();
    produto.estGen = linha["estgen"].inteiro();
}

void copiaClassificacao(const Linha& linha, tEstoque& produto)
{
    produto.fornecedor = {linha["fornec"].inteiro(), linha["fornecnome"].texto().trimmed()};
    produto.fabricante = {linha["fabric"].inteiro(), linha["fabricnome"].texto().trimmed()};
    produto.subgrupo = linha["subgrupo"].inteiro();
    // The query reaches the group through the subgroup, so a product without a valid subgroup has
    // no group name either.
    produto.grupo = linha["grupo"].inteiro();
    produto.artigo = linha["artigo"].inteiro();
    produto.linha = linha["linha"].inteiro();
    produto.colecao = linha["colecao"].inteiro();
    produto.descSubgrupo = linha["descsubgrupo"].texto().trimmed();
    produto.descGrupo = linha["descgrupo"].texto().trimmed();
    produto.descArtigo = linha["descartigo"].texto().trimmed();
    produto.descLinha = linha["desclinha"].texto().trimmed();
    produto.descColecao = linha["desccolecao"].texto().trimmed();
}

// Gives one entry for each `estqt` row, at whatever store. Two lots of the same size and colour,
// with 3 and 4 pieces, come as two entries that look alike but for their figures, so a total by
// size has to add them up.
QList<tSaldo> saldosDe(Banco& banco, int produto)
{
    QList<tSaldo> saldos;
    // The left joins keep balances that have no size or colour, which an inner join would drop.
    for (const Linha& saldo :
         banco.AbreSQL("SELECT q.*, g.nome AS descgrade, c.nome AS desccor FROM estqt q "
                       "LEFT JOIN grade g ON g.codigo = q.grade LEFT JOIN cor c ON c.codigo = q.cor "
                       "WHERE q.codprod = $1 ORDER BY q.codfil, q.grade, q.cor, q.lote",
                       {produto})) {
        saldos << tSaldo{.codfil = saldo["codfil"].inteiro(),
                         .qtl = saldo["qtl"].valor(),
                         .qtd = saldo["qtd"].valor(),
                         .dt = saldo["dt"].dataHora(),
                         .grade = saldo["grade"].inteiro(),
                         .descGrade = saldo["descgrade"].texto().trimmed(),
                         .cor = saldo["cor"].inteiro(),
                         .descCor = saldo["desccor"].texto().trimmed()};
    }
    return saldos;
}

} // namespace

// Gives nothing for an unknown code and leaves it to the caller to decide whether that matters.
// The two CST texts are passed on untrimmed, unlike the description.
std::optional<tPisCof> CarregaPisCof(Banco& banco, int codigo)
{
    const auto linha = banco.linha("SELECT * FROM piscof WHERE codigo = $1", {codigo});
    if (!linha)
        return std::nullopt;
    return tPisCof{.codigo = codigo,
                   .descricao = (*linha)["descricao"].texto().trimmed(),
                   .entrada = (*linha)["entrada"].texto(),
                   .saida = (*linha)["saida"].texto(),
                   .aliqPis = (*linha)["aliqpis"].valor(),
                   .aliqCofins = (*linha)["aliqcofins"].valor()};
}

tEstoque CarregaEstoque(Banco& banco, int codigo)
{
    // Left joins throughout, because a product with no supplier, collection or other reference
    // must still load; an inner join would make it look nonexistent. The joined names carry
    // aliases to stay apart from the product's own `nome`.
    const auto linha = banco.linha(
        "SELECT e.*, al.valor AS vicms, s.grupo, s.nome AS descsubgrupo, g.nome AS descgrupo, a.nome AS descartigo, "
        "  l.nome AS desclinha, c.nome AS desccolecao, fo.nome AS fornecnome, fa.nome AS fabricnome FROM"
        + SqlTabelaEstoqueFilial()
        + Sql("e LEFT JOIN artigo a ON a.codigo = e.artigo LEFT JOIN linha l ON l.codigo = e.linha "
              "LEFT JOIN colecao c ON c.codigo = e.colecao LEFT JOIN subgrupo s ON s.codigo = e.subgrupo "
              "LEFT JOIN grupo g ON g.codigo = s.grupo LEFT JOIN aliquota al ON al.codigo = e.aliquota "
              "LEFT JOIN cliente fo ON fo.codigo = e.fornec LEFT JOIN cliente fa ON fa.codigo = e.fabric "
              "WHERE e.codigo = $1",
              {codigo}));
    // The copies below dereference the row, so this test has to come before them.
    if (!linha)
        AbortaComMsg(QString("Registro de estoque cód. %1 não encontrado.").arg(codigo));

    tEstoque produto;
    copiaCadastro(*linha, produto);
    copiaPrecos(*linha, produto);
    copiaTributos(*linha, produto);
    copiaClassificacao(*linha, produto);
    // A class that is not found becomes an empty one with code 0; the code that the product
    // pointed to is not kept.
    produto.pisCof = CarregaPisCof(banco, (*linha)["piscof"].inteiro()).value_or(tPisCof());
    // Balances have their own query because a product may have many, and joining them above would
    // repeat the product's row for each.
    produto.saldos = saldosDe(banco, codigo);
    return produto;
}
