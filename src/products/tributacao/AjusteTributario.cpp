/*
 * Asks a tax-classification provider about one product and brings the product's fiscal columns
 * into line with the answer. Barcodes are tried first and the NCM after them, and the
 * classification that comes out goes to ajustarTributoAlertaFiscal. There it is translated into
 * the shop's own codes, reduced to the columns that differ, shown to the operator and written.
 * Translation comes before the write, so a code that the shop's tables lack ends the operation
 * with the product untouched. With the exchange of files, nothing is corrected.
 */
#include "products/tributacao/AjusteTributario.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "products/cadastro/CodigosDeBarras.h"

namespace {

constexpr int naturezaOutras = 999;
constexpr Currency aliquotaDeReserva = 19;

/// A column of the product and what the classification makes of it.
struct Correcao {
    QString coluna;
    QString valor;
    QString rotulo;
    // What the operator is shown. It differs from valor only for icms_sai, where the provider's
    // CST is shown and the product's letter is written.
    QString valorInformado = valor;
};

// Shows the reason and unwinds by Abortado. As it doesn't return, callers may dereference their
// query's row right after the check.
[[noreturn]] void recusa(const QString& motivo)
{
    Alo(motivo);
    throw Abortado();
}

Linha cadastroDe(Banco& banco, int produto)
{
    const auto linha = LeDoCadastro(banco, Dados::tEstoque, PassoNoCadastro::Mesmo, produto);
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    return *linha;
}

int classeDePisCofins(Banco& banco, const tProdutoFiguraFiscal& figura, int atual)
{
    // Several classes may share a pair of CSTs. False sorts before true, so the product's present
    // class wins if it is among them, and then the lowest code; otherwise a product that is
    // already right could be listed for correction.
    const auto classe =
        banco.linha("SELECT codigo FROM piscof WHERE entrada = $1 AND saida = $2 ORDER BY codigo <> $3, codigo",
                    {figura.PisCofinsCstEntrada, figura.PisCofinsCstSaida, atual});
    if (!classe)
        recusa("CST do PIS/COFINS de entrada: " + figura.PisCofinsCstEntrada
               + " e de saída: " + figura.PisCofinsCstSaida + " não estão cadastrados no sistema.");
    return (*classe)["codigo"].inteiro();
}

QString letraDoCst(const QString& cst)
{
    const QString codigo = cst.trimmed();
    if (SituacaoTributaria::todas.contains(codigo))
        return codigo;
    // The provider gives the CSTs of national goods, which begin with 0 as no CSOSN does.
    const QString letra = codigo.startsWith(u'0') ? fisco_Cst(codigo.mid(1)).letraDoProduto
                                                  : fisco_CodTributario(codigo, true).letraDoProduto;
    if (letra.isEmpty())
        recusa("ICMS inválido!");
    return letra;
}

int codigoDaAliquota(Banco& banco, Currency valor, const QString& letra, int atual)
{
    // The exact rate comes first, then the product's present code, then the lowest one. Under
    // substitution, an 18% that isn't registered falls back on the row of 19%; with any other
    // letter it ends the operation.
    const auto aliquota = banco.linha("SELECT codigo FROM aliquota WHERE valor = $1 OR ($2 AND valor = $3) "
                                      "ORDER BY valor <> $1, codigo <> $4, codigo",
                                      {valor, letra == SituacaoTributaria::substituida, aliquotaDeReserva, atual});
    if (!aliquota)
        recusa("Aliquota de " + CurrToStr2(valor) + "% não cadastrada.");
    return (*aliquota)["codigo"].inteiro();
}

QList<Correcao> traduz(Banco& banco, const Linha& cadastro, const tProdutoFiguraFiscal& figura)
{
    const int pisCof = classeDePisCofins(banco, figura, cadastro["piscof"].inteiro());
    const QString letra = letraDoCst(figura.IcmsCstSaida);
    const int aliquota = codigoDaAliquota(banco, figura.AliquotaIcms(), letra, cadastro["aliquota"].inteiro());
    // A CEST of fewer than two characters, such as "0", counts as none, and the product's own is
    // emptied.
    const QString cest = figura.CodCest.trimmed().size() < 2 ? QString() : soNumero(figura.CodCest);
    // Without an NCM the product could not go on a tax document.
    const QString ncm = figura.Ncm.isEmpty() ? cadastro["codncm"].texto().trimmed() : figura.Ncm;
    return {{"codncm", ncm, "- NCM"},
            {"icms_sai", letra, "- Tributação ICMS", figura.IcmsCstSaida},
            {"piscof", QString::number(pisCof), "- Tributação PIS/COFINS"},
            {"aliquota", QString::number(aliquota), "- Alíquota ICMS"},
            {"codcest", cest, "- Código CEST"}};
}

QString textoDasCorrecoes(const QList<Correcao>& correcoes, int natureza)
{
    const bool comValores = ConfigLigada("DEBUG") && CodUsuarioLogado() == 1;
    QString texto = "O(s) campo(s) abaixo serão corrigidos:\n";
    for (const Correcao& correcao : correcoes)
        texto += correcao.rotulo + (comValores ? " - " + correcao.valorInformado : QString()) + u'\n';
    return comValores ? texto + "- Natureza - " + QString::number(natureza) + u'\n' : texto;
}

void grava(Banco& banco, int produto, const QList<Correcao>& correcoes, int natureza)
{
    AlteraProduto(banco, produto, [&] {
        FichaDeCadastro ficha(banco, Dados::tEstoque, cadastroDe(banco, produto));
        for (const Correcao& correcao : correcoes)
            ficha.define(correcao.coluna, correcao.valor);
        // The provider's nature wins; without one, the product keeps its own, and gets
        // naturezaOutras only if it has none. So 0 over 305 leaves 305, and 0 over 0 writes 999.
        if (natureza != 0 || ficha["natrecpiscof"].inteiro() == 0)
            ficha.define("natrecpiscof", natureza != 0 ? natureza : naturezaOutras);
        ficha.grava();
        if (!correcoes.isEmpty())
            GravaFilhosDoProduto(banco, ficha, {});
    });
}

} // namespace

void ConsultaTributacaoDoProduto(Banco& banco, tCtrlFiguraFiscal& provedor, int produto,
                                 const EscolheTributacao& escolhe)
{
    const StatusEmCurso status("Aguarde, acessando Serviço Fiscal...");
    const Linha cadastro = cadastroDe(banco, produto);
    QStringList barras;
    for (const CodigoDoProduto& codigo : CodigosDoProduto(banco, produto)) {
        if (codigo.ean.size() > 4 && !codigo.doFornecedor())
            barras << codigo.ean;
    }

    // A single query goes out here, by the first key the product has. Its answer is just shown,
    // and Resultado stays blank with an empty Erro, so going on would take that blank for a
    // classification.
    if (tConfig::TipoIntegracaoFiscal() == integracaoPorArquivo) {
        if (const QString tribut = cadastro["codigotribut"].texto().trimmed(); !tribut.isEmpty())
            provedor.Consulta(ConsultaFiscal::CodTribut, tribut);
        else if (!barras.isEmpty())
            provedor.Consulta(ConsultaFiscal::CodBarras, barras.first());
        else
            provedor.Consulta(ConsultaFiscal::CodInterno, QString::number(produto));
        return;
    }

    const QString ncm = cadastro["codncm"].texto().trimmed();
    if (barras.isEmpty() && ncm.isEmpty())
        recusa("Não existem parâmetros de Código de barras ou NCM para realizar a pesquisa fiscal.");
    for (const QString& codigo : std::as_const(barras)) {
        if (provedor.Consulta(ConsultaFiscal::CodBarras, codigo).Erro.isEmpty())
            return ajustarTributoAlertaFiscal(banco, produto, provedor.Resultado);
    }
    if (!ncm.isEmpty())
        provedor.Consulta(ConsultaFiscal::Ncm, ncm);
    MsgStatus({});
    // With no list, Resultado carries the last query's error, which ajustarTributoAlertaFiscal
    // shows before it stops. The choice is tested for presence, so index 0 counts, and no choice
    // changes nothing.
    if (provedor.Resultados.isEmpty())
        ajustarTributoAlertaFiscal(banco, produto, provedor.Resultado);
    else if (const auto escolhida = escolhe(provedor.Resultados))
        ajustarTributoAlertaFiscal(banco, produto, provedor.Resultados.at(*escolhida));
}

void ajustarTributoAlertaFiscal(Banco& banco, int produto, const tProdutoFiguraFiscal& figura)
{
    if (!figura.Erro.isEmpty())
        return Alo(figura.Erro);
    const Linha cadastro = cadastroDe(banco, produto);
    QList<Correcao> correcoes = traduz(banco, cadastro, figura);
    // Only the columns that differ are left. An empty list still goes to grava, since the nature
    // of revenue isn't in it.
    correcoes.removeIf(
        [&](const Correcao& correcao) { return cadastro[correcao.coluna].texto().trimmed() == correcao.valor; });
    if (!correcoes.isEmpty())
        Alo(textoDasCorrecoes(correcoes, figura.NaturezaReceita));
    grava(banco, produto, correcoes, figura.NaturezaReceita);
    Alo(correcoes.isEmpty() ? "Todos os dados fiscais estão corretos. Parabéns!"
                            : "As correções fiscais foram realizadas com sucesso!");
}
