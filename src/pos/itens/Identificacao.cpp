/*
 * Turns what was typed or scanned into one product, with the size and colour or the scale's
 * measure that its barcode carries. The text is first decoded as a grid barcode or a label, then
 * looked up as a code or barcode, in the off-line store (when that is in use) before the server.
 * Text that is not a number is searched by name at the end. A size or colour that a barcode names
 * but no table has aborts the operation. CompletaGradeCor works on the result, for a product whose
 * size is still open.
 */
#include "pos/itens/Identificacao.h"

#include "core/Busca.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/CodBarras.h"
#include "stock/CodbarGradeCor.h"
#include "stock/ProdutoAtual.h"
#include "stock/Produtos.h"
#include "till_state/CadastrosDoCaixa.h"

namespace {

constexpr int digitosDoCodigoInterno = 6;

/// The text as an internal code and as a barcode, as far as the shop's item coding takes each.
CodigoDeProduto chavesDe(const QString& texto)
{
    const CodificacaoItem codificacao = est_CodificacaoItem();
    const bool interno =
        codificacao != CodificacaoItem::Barras && SoTemDigitos(texto) && texto.size() <= digitosDoCodigoInterno;
    // Both keys may be set: "123456" is tried as code 123456 and as a barcode, unless the shop's
    // coding rules one of them out. With seven digits the code stays 0.
    return {.codBarras = codificacao == CodificacaoItem::Codigo ? QString() : texto,
            .codigo = interno ? StrToInt2(texto) : 0};
}

std::vector<EstcodDbf> linhasDoCodBarras(BaseOffLine& base, const QString& codBarras)
{
    std::vector<EstcodDbf> linhas;
    for (const QString& ean : CodBarrasEquivalentes(codBarras)) {
        // The first equivalent form that finds rows ends the search. An empty one is skipped, as
        // it would match the products that have no barcode.
        if (linhas.empty() && !ean.isEmpty())
            linhas = base.estcod.onde(&EstcodDbf::ean, ean);
    }
    return linhas;
}

std::vector<EstcodDbf> candidatosOffLine(BaseOffLine& base, const CodigoDeProduto& chaves)
{
    std::vector<EstcodDbf> linhas = linhasDoCodBarras(base, chaves.codBarras);
    if (const auto unidade =
            chaves.codigo > 0 ? base.estcod.localiza(&EstcodDbf::codigo, chaves.codigo) : std::nullopt) {
        // The row found by code replaces those of the same product found by barcode and goes
        // first, so no product is offered twice on its account. Rows of other products stay, and
        // the cashier then chooses.
        std::erase_if(linhas, [&](const EstcodDbf& linha) { return linha.codigo == chaves.codigo; });
        linhas.insert(linhas.begin(), *unidade);
    }
    return linhas;
}

std::optional<ItemIdentificado> escolheEntre(Caixa& caixa, const std::vector<EstcodDbf>& linhas)
{
    // A single candidate is taken without asking. Callers make sure that the list is not empty.
    const auto escolhida = linhas.size() == 1 ? linhas.front() : AbreTela(TelaEscolheProdutoOffLine{caixa, linhas});
    return escolhida ? std::optional(ItemIdentificado{.produto = ProdutoDaBaseOffLine(caixa, *escolhida)})
                     : std::nullopt;
}

// Returning nullopt_t lets a caller warn and give up in one return, whatever optional it returns.
std::nullopt_t naoEncontrado(const QString& texto, const QString& comoAchar = {})
{
    MsgAtencao("Item do Código \"" + texto + "\" não encontrado." + comoAchar);
    return std::nullopt;
}

/// Those of the label scanned in the product list, if any.
GradeCorDoItem lidosNaLista(const b_CheckCadEstoque& achado)
{
    if (achado.grade == 0)
        return {};
    return {achado.grade, achado.cor, achado.descGrade, achado.cor > 0 ? achado.descCor : QString()};
}

std::optional<ItemIdentificado> pesquisaPorNome(Caixa& caixa, const QString& texto)
{
    if (EstaOnLine()) {
        const auto achado = est_PesquisaProduto(
            caixa.banco, {.texto = texto, .comMarca = true, .tabelaPreco = caixa.venda.tabelaPreco.codigo});
        if (!achado)
            return std::nullopt;
        // The list gives only the code and barcode; the product is loaded afresh and may still
        // fail to load, which is reported by its code.
        const auto produto = CarregaProduto(caixa, achado->codigo, achado->ean);
        return produto ? std::optional(ItemIdentificado{.produto = *produto, .gradeCor = lidosNaLista(*achado)})
                       : naoEncontrado(QString::number(achado->codigo));
    }
    const PalavrasProcuradas palavras(texto);
    const auto linhas =
        caixa.dmECF.estcod.emQue(&EstcodDbf::nome, [&](const QString& nome) { return palavras.estaoEm(nome); });
    return linhas.empty() ? naoEncontrado(texto) : escolheEntre(caixa, linhas);
}

/// A barcode that the off-line store leaves out, and the server must not sell in its place.
bool desligadoNoCaixa(Banco& banco, const QString& ean)
{
    // A product found without a barcode passes. The query selects no columns because only the
    // existence of a row matters.
    return !ean.isEmpty() && tConfig::EstEmbalagemPorItem()
        && banco.linha("SELECT FROM estcod WHERE ean = $1 AND emb_inativarcaixa = '1'", {ean});
}

/// Digits are taken for a code or a barcode, and only the list finds a product by another number.
std::nullopt_t numeroNaoEncontrado(const QString& texto, const QString& teclaDaLista)
{
    const bool temReferencias = tConfig::EstCodAux() && EstaOnLine();
    return naoEncontrado(texto,
                         temReferencias
                             ? "\nSe é a referência do fabricante, tecle " + teclaDaLista + " antes de digitá-la."
                             : QString());
}

// Tries the off-line store, then the server, then the name. An inactive product ends the search
// with its own warning, while one whose barcode is switched off for the till counts as not found.
std::optional<ItemIdentificado> procura(Caixa& caixa, const QString& texto, const QString& teclaDaLista)
{
    const CodigoDeProduto chaves = chavesDe(texto);
    if (UsaBaseOffLine()) {
        if (const auto linhas = candidatosOffLine(caixa.dmECF, chaves); !linhas.empty())
            return escolheEntre(caixa, linhas);
    }
    if (const auto achado = EstaOnLine() ? est_PegaProduto(caixa.banco, chaves) : std::nullopt;
        achado && !desligadoNoCaixa(caixa.banco, achado->ean)) {
        if (const auto produto = ProdutoDoServidor(caixa, achado->codigo, achado->ean))
            return ItemIdentificado{.produto = *produto};
        MsgAtencao(QString("O produto %1 - %2 está inativo.").arg(achado->codigo).arg(achado->nome));
        return std::nullopt;
    }
    return SoTemDigitos(texto) ? numeroNaoEncontrado(texto, teclaDaLista) : pesquisaPorNome(caixa, texto);
}

GradeCorDoItem comNomes(Caixa& caixa, const tEst_CodbarGradeCor& lido)
{
    const auto grade = LinhaDoCadastro(caixa, caixa.dmECF.grade, lido.grade);
    const auto cor = LinhaDoCadastro(caixa, caixa.dmECF.cor, lido.cor);
    // Colour 0 means a size without colour and is accepted; only a colour that was named and has
    // no row is an error.
    const bool faltaCor = !cor && lido.cor != 0;
    if (UsaBaseOffLine() && (!grade || faltaCor))
        AbortaComMsg(QString("Grade/Cor informado não encontrado na base off-line.")
                     + (EstaOnLine() ? "\nDigite o código ou o nome do produto e escolha na lista." : ""));
    if (!grade)
        AbortaComMsg("Grade informada não encontrada.");
    if (faltaCor)
        AbortaComMsg("Cor informada não encontrada.");
    return {lido.grade, lido.cor, grade->nome.trimmed(), cor ? cor->nome.trimmed() : QString()};
}

/// A grid barcode and a scale's label carry the product's code inside them. A supplier's barcode may look like either.
std::optional<ItemIdentificado> decodifica(Pdv& pdv, const QString& texto)
{
    Caixa& caixa = pdv.caixa;
    // True when the barcode is registered to a product other than the decoded one. That
    // registration wins, so the decoding is dropped and the text goes on to the ordinary lookup.
    const auto deOutro = [&](int produto) {
        if (!UsaBaseOffLine()) {
            const auto dono = est_PegaProduto(caixa.banco, {.codBarras = texto});
            return dono && dono->codigo != produto;
        }
        return std::ranges::any_of(linhasDoCodBarras(caixa.dmECF, texto),
                                   [=](const EstcodDbf& linha) { return linha.codigo != produto; });
    };
    if (const auto lido = est_DecodificaCodBarGradeCor(texto); lido.codigo > 0 && !deOutro(lido.codigo)) {
        if (const auto produto = CarregaProduto(caixa, lido.codigo))
            return ItemIdentificado{.produto = *produto, .gradeCor = comNomes(caixa, lido)};
    }
    const auto etiqueta = LeEtiquetaDeBalanca(pdv.dispositivos.balanca, texto);
    if (!etiqueta || deOutro(etiqueta->produto))
        return std::nullopt;
    const auto produto = CarregaProduto(caixa, etiqueta->produto);
    // The product must also be marked as sold by scale, or digits that merely look like a label
    // would be taken for one.
    if (!produto || !produto->cadastro.balanca)
        return std::nullopt;
    return ItemIdentificado{.produto = *produto, .etiqueta = etiqueta};
}

} // namespace

std::optional<ItemIdentificado> IdentificaItemPDV(Pdv& pdv, const QString& texto, const QString& teclaDaLista)
{
    const QString codigo = texto.trimmed();
    auto item = decodifica(pdv, codigo);
    // Decoding has to come first: procura would look the whole number up as a plain barcode and
    // miss the product inside it.
    return item ? item : procura(pdv.caixa, codigo, teclaDaLista);
}

bool CompletaGradeCor(Caixa& caixa, ItemIdentificado& item)
{
    if (!tConfig::EstGradeCor() || !item.produto.cadastro.gradecor || item.gradeCor.grade > 0)
        return true;
    // On-line the choice is made for this product; the off-line screen is not given the product at
    // all.
    const auto escolha = EstaOnLine() ? AbreTela(TelaSelectGradeCor{caixa, item.produto.cadastro.codigo})
                                      : AbreTela(TelaInfoGradeCor{caixa});
    if (escolha)
        item.gradeCor = *escolha;
    else
        MsgAtencao("Seleção de Grade/Cor não confirmada.");
    return escolha.has_value();
}

QList<GradeCorDoItem> ReferenciasDoProduto(Banco& banco, int produto)
{
    QList<GradeCorDoItem> referencias;
    // The grouping merges stock rows that repeat a size and colour. Sizes without a colour are
    // kept by the LEFT JOIN, while rows whose size is not registered drop out.
    for (const Linha& linha :
         banco.AbreSQL("SELECT q.grade, q.cor, g.nome AS gradenome, c.nome AS cornome FROM estqt q "
                       "JOIN grade g ON g.codigo = q.grade LEFT JOIN cor c ON c.codigo = q.cor "
                       "WHERE q.codprod = $1 AND q.grade > 0 GROUP BY 1, 2, 3, 4 ORDER BY 1, sem_acento(c.nome)",
                       {produto})) {
        referencias << GradeCorDoItem{linha["grade"].inteiro(), linha["cor"].inteiro(),
                                      linha["gradenome"].texto().trimmed(), linha["cornome"].texto().trimmed()};
    }
    return referencias;
}
