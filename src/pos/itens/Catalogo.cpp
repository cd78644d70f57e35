#include "pos/itens/Catalogo.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "sales/ProducaoDaVenda.h"
#include "stock/GradeCor.h"
#include "stock/LinhasDeProduto.h"
#include "stock/PrecoDoCodBarras.h"
#include "till_state/Modo.h"

namespace {

BasesDoPreco basesNaTabela(BaseOffLine& base, const EstcodDbf& produto, const TabelaPrecoPDV& tabela)
{
    BasesDoPreco bases{.taxa = produto.descplano ? TaxaDaTabela(tabela.descAcres) : 0, .padrao = produto.venda};
    for (const TabPrecoDbf& preco : base.tabpreco.onde(&TabPrecoDbf::codprod, produto.codigo)) {
        if (preco.planove != tabela.codigo)
            continue;
        bases.proprio = preco.venda;
        if (PromocaoEmCurso(preco.promocv, preco.promocdt1, preco.promocdt2))
            bases.promocao = preco.promocv;
    }
    return bases;
}

BasesDoPreco basesDoPreco(Caixa& caixa, const EstcodDbf& produto)
{
    BaseOffLine& base = caixa.dmECF;
    const TabelaPrecoPDV& tabela = caixa.venda.tabelaPreco;
    BasesDoPreco bases{.padrao = produto.venda};
    std::optional<PlanoveDbf> plano;
    const bool sobPlano = tConfig::AtTabPreco() && tabela.codigo > 0;
    if (sobPlano) {
        bases = basesNaTabela(base, produto, tabela);
        plano = base.planove.localiza(&PlanoveDbf::codigo, tabela.codigo);
    }
    if (bases.promocao > 0 || (plano && plano->tabpreco))
        return bases;
    for (const IpromocDbf& promocao : base.ipromoc.onde(&IpromocDbf::codprod, produto.codigo)) {
        if ((promocao.planove == 0 || !sobPlano) && PromocaoEmCurso(promocao.promocv, promocao.data1, promocao.data2)) {
            bases.promocao = promocao.promocv;
            break;
        }
    }
    return bases;
}

Currency fatorDe(const EstcodDbf& cadastro)
{
    return tConfig::EstEmbalagemPorItem() ? FatorDaEmbalagem(cadastro.fatorean) : 1;
}

/// The barcode of the unit itself. By its code a product may cost something else, and then has a row without one.
QString eanDaUnidade(BaseOffLine& base, int produto)
{
    for (const EstcodDbf& linha : base.estcod.onde(&EstcodDbf::codigo, produto)) {
        if (FatorDaEmbalagem(linha.fatorean) == 1 && !linha.ean.isEmpty())
            return linha.ean;
    }
    return {};
}

EstcodDbf cadastroCentral(const Linha& linha, const Linha& resto)
{
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
    const bool comEmbalagem = linha.tem("fatorean");
    return {.codigo = linha["codigo"].inteiro(),
            .nome = resto["nome"].texto().trimmed(),
            .un = texto("un"),
            .ean = texto("ean"),
            .fatorean = comEmbalagem ? linha["fatorean"].valor() : 1,
            .unean = comEmbalagem ? texto("unean") : QString(),
            .tipo = texto("tipo"),
            .balanca = linha["balanca"].logico(),
            .compeso = linha["flag_comparapeso"].logico(),
            .pesob = linha["pesob"].valor(),
            .qntint = linha["qntint"].logico(),
            .multiplo = linha["multiplo"].valor(),
            .descitem = linha["descitem"].logico(),
            .descplano = linha["descplano"].logico(),
            .descmaxit = linha["descmaxitem"].valor(),
            .lote = linha["lote"].logico(),
            .chkfunario = linha["chkfunariovnd"].logico(),
            .iat = texto("iat"),
            .cst = texto("icms_sai"),
            .icms = linha["aliqicm"].valor(),
            .aliqfcp = linha["aliq_fcp"].valor(),
            .reducaobasecalculo = linha["reducaobase"].valor(),
            .cest = texto("codcest"),
            .ncm = texto("codncm"),
            .origem = texto("origem"),
            .aliqpis = linha["aliq_pis"].valor(),
            .aliqcofins = linha["aliq_cofins"].valor(),
            .cstsaida = texto("cst_piscofins"),
            .ibpt = resto["ibpt"].valor()};
}

} // namespace

QString ProdutoDoCaixa::nome() const
{
    return fator == 1 ? cadastro.nome : QString("%1 (%2/%3)").arg(cadastro.nome, cadastro.unean, CurrToStr(fator));
}

ProdutoDoCaixa ProdutoDaBaseOffLine(Caixa& caixa, const EstcodDbf& linha)
{
    const BasesDoPreco bases = basesDoPreco(caixa, linha);
    ProdutoDoCaixa produto{.cadastro = linha,
                           .fator = fatorDe(linha),
                           .preco = PrecoEmVigor(bases),
                           .promocao = bases.promocao > 0,
                           .eanDaUnidade = linha.ean};
    if (tConfig::EstEmbalagemPorItem())
        produto.preco = PrecoDaEmbalagem(produto.preco, linha.difvenda, produto.fator);
    if (produto.fator != 1 || linha.ean.isEmpty())
        produto.eanDaUnidade = eanDaUnidade(caixa.dmECF, linha.codigo);
    return produto;
}

std::optional<ProdutoDoCaixa> ProdutoDoServidor(Caixa& caixa, int codigo, const QString& ean, Inativos inativos)
{
    const auto resto = caixa.banco.linha(
        "SELECT e.nome, aliquota_aproximada(i, e.origem) AS ibpt, "
        "  (SELECT ean FROM estcod WHERE codigo = e.codigo AND fator_da_embalagem(fator) = 1 AND ean <> '' "
        "     AND ean NOT LIKE 'F%' AND NOT ($3 AND emb_inativarcaixa = '1') ORDER BY ean LIMIT 1) AS ean "
        "FROM estoque e LEFT JOIN ibpt_ncm i ON i.ncm = e.codncm WHERE e.codigo = $1 AND (e.situacao = 'A' OR $2)",
        {codigo, inativos == Inativos::Incluidos, tConfig::EstEmbalagemPorItem()});
    if (!resto)
        return std::nullopt;
    // The price of the unit's own barcode is for those who scan it.
    const auto linha = LinhaDoProduto(caixa.banco, {codigo, ean}, caixa.venda.tabelaPreco.codigo);
    if (!linha)
        return std::nullopt;
    ProdutoDoCaixa produto{.cadastro = cadastroCentral(*linha, *resto),
                           .preco = (*linha)["venda"].valor(),
                           .promocao = (*linha)["flagpromocao"].logico()};
    produto.cadastro.gradecor = est_ProdutoTemGrades(caixa.banco, codigo);
    produto.fator = fatorDe(produto.cadastro);
    produto.eanDaUnidade = produto.fator == 1 && !ean.isEmpty() ? ean : (*resto)["ean"].texto();
    return produto;
}

std::optional<ProdutoDoCaixa> CarregaProduto(Caixa& caixa, int codigo, const QString& ean, Inativos inativos)
{
    if (UsaBaseOffLine()) {
        for (const EstcodDbf& linha : caixa.dmECF.estcod.onde(&EstcodDbf::codigo, codigo)) {
            if (ean.isEmpty() || linha.ean == ean)
                return ProdutoDaBaseOffLine(caixa, linha);
        }
    }
    return EstaOnLine() ? ProdutoDoServidor(caixa, codigo, ean, inativos) : std::nullopt;
}

bool FeitoNaVenda(Caixa& caixa, int produto)
{
    return !FeitosNaVenda(caixa.banco, {produto}).isEmpty();
}

QString LugarDaSaida(const ItemDbf& linha)
{
    return linha.davpre && tConfig::DavAtuEstDep() ? Estoque::deposito : Estoque::loja;
}

ItemDbf LinhaDoItem(const ProdutoDoCaixa& produto)
{
    const EstcodDbf& cadastro = produto.cadastro;
    // A package is sold as the units in it, so its line carries the unit's own barcode.
    return {.codigo = cadastro.codigo,
            .ean = produto.eanDaUnidade,
            .nome = produto.nome(),
            .un = cadastro.un,
            .cst = cadastro.cst,
            .icms = cadastro.icms,
            .coduser = CodUsuarioLogado(),
            .descitem = produto.aceitaDesconto(),
            .aliqfcp = cadastro.aliqfcp,
            .reducaobasecalculo = cadastro.reducaobasecalculo,
            .tipo = cadastro.tipo,
            .cest = cadastro.cest,
            .ncm = cadastro.ncm,
            .origem = cadastro.origem,
            .aliqpis = cadastro.aliqpis,
            .aliqcofins = cadastro.aliqcofins,
            .cstsaida = cadastro.cstsaida};
}
