/*
 * Turns what an operator types into one chosen product with its prices, balances and quantity.
 * `est_PesquisaProduto` splits off the quantity and the mark, has `escolheLinha` search for the
 * rest or open the list, and copies the chosen row through `ProdutoDaLinha`. Only then are
 * quantity and mark applied, since the product decides which reading of the quantity counts and
 * whether a discount mark holds. The package comes last and can still replace the unit.
 */
#include "stock/ProdutoAtual.h"

#include "core/Configuracao.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Texto.h"
#include "stock/CodBarras.h"
#include "stock/PrecoDeVenda.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/Produtos.h"
#include "stock/TelasDeEstoque.h"

namespace {

ItemDigitado semMarca(const QString& texto)
{
    ItemDigitado digitado{.texto = texto.trimmed()};
    // Only the first "*" splits: "3*D12" gives the quantity 3 and the text "D12", while "2*3*X"
    // leaves "3*X" as the text.
    if (const qsizetype vezes = digitado.texto.indexOf(u'*'); vezes >= 0) {
        const QString numero = digitado.texto.left(vezes);
        // Both readings are kept because the product, which decides whether it is sold whole, is
        // not known yet.
        digitado.quant = StrToCurr2(ComVirgula(numero, 3));
        digitado.quantInteira = StrToCurr2(ComVirgula(numero, 0));
        digitado.comQuant = true;
        digitado.texto = digitado.texto.mid(vezes + 1).trimmed();
    }
    return digitado;
}

} // namespace

ItemDigitado est_InterpretaDigitado(const QString& texto)
{
    ItemDigitado digitado = semMarca(texto);
    const QString resto = digitado.texto.mid(1);
    const bool comMarca = digitado.texto.startsWith(u'A') || digitado.texto.startsWith(u'D');
    // A name may begin with these letters too, so the mark counts only alone or before digits:
    // "D12" becomes the mark D and the text "12", while "DA12" stays whole. Small letters are no
    // marks.
    if (est_MarcaDeDescontoAtiva() && comMarca && (resto.isEmpty() || SoTemDigitos(resto))) {
        digitado.marca = digitado.texto.front();
        digitado.texto = resto;
    }
    return digitado;
}

namespace {

struct LinhaEscolhida {
    Linha linha;
    bool naLista = false; ///< The operator picked it himself.
};

std::optional<LinhaEscolhida> escolheLinha(Banco& banco, const PedidoDeProduto& pedido, const QString& texto)
{
    // An empty text repeats the remembered search at its old position.
    const UltimaPesquisa ultima = texto.isEmpty() ? MemoriaDaPesquisaAtual().ultima : UltimaPesquisa{texto};
    PesquisaDeProdutos pesquisa(banco, pedido);
    if (!ultima.texto.isEmpty())
        pesquisa.procuraSemTela(ultima.texto);
    // One hit is taken without the screen only for a typed text. After an empty one the list opens
    // even if the remembered search finds a single product.
    if (!texto.isEmpty() && pesquisa.tamanho() == 1)
        return LinhaEscolhida{pesquisa.linha(0)};
    const auto linha = AbreTela(TelaPesquisaProduto{.pesquisa = pesquisa,
                                                    .texto = ultima.texto,
                                                    .posicao = ultima.posicao,
                                                    .mostraSelecionar = pedido.mostraSelecionar});
    return linha ? std::optional(LinhaEscolhida{*linha, true}) : std::nullopt;
}

void copiaCadastro(const Linha& linha, b_CheckCadEstoque& produto)
{
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
    produto.codigo = linha["codigo"].inteiro();
    produto.nome = texto("nome");
    produto.un = texto("un");
    // Reads `produto.un`, so the unit must be copied first.
    produto.inteiro = est_VendidoInteiro(produto.un, linha["qntint"].logico());
    produto.embLink = texto("emblink");
    produto.codAux1 = texto("codaux1");
    produto.codAux2 = texto("codaux2");
    produto.codAux3 = texto("codaux3");
    produto.localNome = texto("localnome");
    produto.icmsSai = texto("icms_sai");
    produto.tipo = texto("tipo");
    produto.aliqIcm = linha["aliqicm"].valor();
    produto.balanca = linha["balanca"].logico();
    produto.pesoB = linha["pesob"].valor();
    produto.pesoL = linha["pesol"].valor();
    produto.fatorC = linha["fatorc"].valor();
    if (ConfigLigada("SELINK"))
        produto.seLink = linha["selink"].inteiro();
    if (linha.tem("ean"))
        produto.ean = texto("ean");
    // Reads `ean`, so it must follow the optional column above. A product without a barcode falls
    // back to its code whatever the setting.
    const bool peloEan = est_CodificacaoItem() != CodificacaoItem::Codigo && !produto.ean.isEmpty();
    produto.codigoImpressao = peloEan ? produto.ean : QString::number(produto.codigo);
}

void copiaPrecos(const Linha& linha, b_CheckCadEstoque& produto)
{
    produto.venda = linha["venda"].valor();
    produto.vendaPadrao = linha["vendapadrao"].valor();
    produto.custo = linha["custo"].valor();
    produto.custoAnt = linha["custoant"].valor();
    produto.promocao = linha["flagpromocao"].logico();
    produto.promocDt2 = linha[linha["promocdt2"].nulo() ? "promocdt2_1" : "promocdt2"].dataHora();
    // Reads `promocao`, which must be set by now: a product in promotion accepts neither discount,
    // and its `descMaxItem` then stays 0.
    produto.descItem = linha["descitem"].logico() && !produto.promocao;
    produto.descPlano = linha["descplano"].logico() && !produto.promocao;
    if (produto.descItem && tConfig::EstDescMaxItemSubgrupo() && tConfig::PdvDescMaxItem() > 0)
        produto.descMaxItem = linha["descmaxitem"].valor();
    if (tConfig::EstIndexador()) {
        produto.codIndexador = linha["indexador"].inteiro();
        produto.nomeIndexador = linha["indexadornome"].texto().trimmed();
        produto.valorIndexador = linha["indexadorvalor"].valor();
    }
}

void copiaEstoque(const Linha& linha, b_CheckCadEstoque& produto)
{
    produto.qtl = linha["qtl"].valor();
    produto.qtd = linha["qtd"].valor();
    produto.quantM = linha["quantm"].valor();
    produto.lote = tConfig::EstLote() && linha["lote"].logico();
    if (est_MultiploAtivo())
        produto.multiplo = linha["multiplo"].valor();
    // A row may come without the package or grid columns; the defaults then stand, a factor of 1
    // and "--" for both names.
    if (linha.tem("fatorean"))
        produto.fatorEan = FatorDaEmbalagem(linha["fatorean"].valor());
    if (linha.tem("grade")) {
        produto.grade = linha["grade"].inteiro();
        produto.descGrade = NomeDeGradeOuCor(linha["descgrade"].texto());
        produto.cor = linha["cor"].inteiro();
        produto.descCor = NomeDeGradeOuCor(linha["desccor"].texto());
    }
}

} // namespace

QString NomeDeGradeOuCor(const QString& nome)
{
    return nome.trimmed().isEmpty() ? "--" : nome.trimmed();
}

bool b_CheckCadEstoque::porQuantidade() const
{
    // A finished product with a chosen package is refused even when the package's factor is 1.
    return VendePorQuantidade() && !promocao && fatorEan == 1
        && (tipo != TipoDeItem::produtoAcabado || codEmbalagem == 0);
}

b_CheckCadEstoque ProdutoDaLinha(const Linha& linha)
{
    b_CheckCadEstoque produto;
    copiaCadastro(linha, produto);
    copiaPrecos(linha, produto);
    copiaEstoque(linha, produto);
    return produto;
}

std::optional<b_CheckCadEstoque> est_PesquisaProduto(Banco& banco, const PedidoDeProduto& pedido)
{
    // Compared with the whole text, so "3*0" still goes on to the search.
    if (pedido.texto.trimmed() == "0")
        throw Abortado();
    ItemDigitado digitado = pedido.comMarca ? est_InterpretaDigitado(pedido.texto) : semMarca(pedido.texto);
    digitado.texto = est_CodBarrasRegistrado(banco, digitado.texto);
    const auto escolhida = escolheLinha(banco, pedido, digitado.texto);
    if (!escolhida || escolhida->linha["codigo"].nulo())
        return std::nullopt;

    b_CheckCadEstoque produto = ProdutoDaLinha(escolhida->linha);
    produto.quant = produto.inteiro ? digitado.quantInteira : digitado.quant;
    // D is dropped when the product takes no item discount; A is kept for any product.
    produto.marcaD = digitado.marca == u'D' && produto.descItem;
    produto.marcaA = digitado.marca == u'A';
    // Goes by the product's own unit, so it must run before the package's unit replaces that
    // below. For "UN", 1.5 truncates to 1, differs and is refused; goods that are whole only by
    // their subgroup are not tested here.
    if (est_CasasDecimaisUnidade(produto.un) == 0 && produto.quant != TruncToCurr(0, produto.quant)) {
        MsgAtencao("Item de unidade inteiro.\nNão é possível operar com quantidade fracionada.");
        return std::nullopt;
    }

    if (pedido.embalagem == EscolhaDeEmbalagem::Todas && produto.fatorEan != 1) {
        if (const QString un = escolhida->linha["unean"].texto().trimmed(); !un.isEmpty())
            produto.un = un;
    }
    // Finished products choose a package in both modes, resale ones only under `Todas`. For these
    // the typed text serves as the barcode, but a product picked from the list may have been found
    // by name, so the row's barcode is used instead.
    if (tConfig::EstEmbalagemPorItem() && pedido.embalagem != EscolhaDeEmbalagem::Nenhuma) {
        if (produto.tipo == TipoDeItem::produtoAcabado)
            EscolheEmbalagemDoAcabado(banco, produto);
        else if (produto.tipo == TipoDeItem::revenda && pedido.embalagem == EscolhaDeEmbalagem::Todas)
            EscolheEmbalagemPorCodBarras(banco, produto, escolhida->naLista ? produto.ean : digitado.texto,
                                         pedido.tabelaPreco);
    }
    return produto;
}

Currency est_SaldoItemAtual(const b_CheckCadEstoque& produto, bool loja, bool deposito)
{
    // A negative balance counts as 0 instead of lowering the other: 5 in the store and -2 in the
    // deposit give 5.
    return (loja && produto.qtl > 0 ? produto.qtl : 0) + (deposito && produto.qtd > 0 ? produto.qtd : 0);
}
