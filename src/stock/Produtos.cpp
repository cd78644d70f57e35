/*
 * Looks products up by code or barcode and applies the settings and rules on multiples, whole
 * units, plan prices and the default tax rate. The single lookups leave the query to the batch
 * functions of `ProdutosLidos` and add the messages to the operator. A product that is not found
 * comes back as an empty optional or 0, whereas a wrong multiple with `avisa` set, or a missing
 * tax rate, ends the operation.
 */
#include "stock/Produtos.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "stock/PrecoDeVenda.h"
#include "stock/ProdutosLidos.h"
#include "stock/TelasDeEstoque.h"

#include <QFileInfo>

CodificacaoItem est_CodificacaoItem()
{
    // Any setting other than 1 or 2 counts as `Ambos`.
    const int modo = ConfigInteira("EcfCodificacaoItem");
    return modo == 1 || modo == 2 ? CodificacaoItem(modo) : CodificacaoItem::Ambos;
}

bool est_MarcaDeDescontoAtiva()
{
    return tConfig::PdvDescMaxVnd() > 0 && tConfig::PdvDescMaxItem() > 0;
}

bool est_MultiploAtivo()
{
    return ConfigLigada("Est_FatorMultiplo") && !ConfigLigada("Est_NoFatorMultiploVnd");
}

std::optional<ProdutoLocalizado> est_PegaProduto(Banco& banco, const CodigoDeProduto& procura)
{
    const QString codBarras = procura.codBarras.trimmed().toUpper();
    // With nothing to look for it answers none without a warning, even when `avisa` is set.
    if (codBarras.isEmpty() && procura.codigo == 0)
        return std::nullopt;
    const auto produto = est_PegaProdutos(banco, {procura}).front();
    if (!produto && procura.avisa) {
        MsgAtencao("Não há mercadoria registrada com o código '"
                   + (codBarras.isEmpty() ? QString::number(procura.codigo) : codBarras) + "'.");
    }
    return produto;
}

int est_LocalizaPorCodBarras(Banco& banco, const QString& codBarras)
{
    // Closing the screen without an answer gives 0 silently; a blank answer is warned about below.
    const std::optional<QString> texto = codBarras.trimmed().isEmpty() ? AbreTela(TelaCodigoDeBarras{}) : codBarras;
    if (!texto)
        return 0;
    if (texto->trimmed().isEmpty()) {
        MsgAtencao("Código de Barras não informado ou inválido.");
        return 0;
    }
    const auto produto = est_ProdutoLido(banco, {.codBarras = *texto, .avisa = true});
    return produto ? produto->codigo : 0;
}

Currency est_PegaPrecoTabela(Banco& banco, int produto, int plano)
{
    if (!tConfig::ModoAtacado())
        return 0;
    return PrecoDoProduto(banco, produto, LeTabela(banco, plano));
}

bool est_ValidaQuantMultipla(const QuantMultipla& item)
{
    // The zero test must precede the remainder, which would divide by it. Raw values are integers,
    // so the remainder is exact: 7.5 passes for a multiple of 2.5, and 7 does not. A quantity of 0
    // passes too.
    if (!est_MultiploAtivo() || item.multiplo == 0 || item.quant.bruto() % item.multiplo.bruto() == 0)
        return true;
    if (!item.avisa)
        return false;

    const bool inteiro = item.multiplo == TruncToCurr(0, item.multiplo);
    const auto escreve = [&](Currency valor) { return inteiro ? fCurrStr(3, valor) : CurrToStr2(valor, 3); };
    QString texto =
        "O item só poderá ser movimentado pela quantidade múltipla estabelecida no cadastro.\nExemplos:\n\n";
    const auto exemplo = [&](qint64 n) {
        return QString("    %1  x  %2  =  Qtd.:  %3\n").arg(n).arg(escreve(item.multiplo), escreve(item.multiplo * n));
    };
    constexpr int exemplos = 10;
    for (int n = 1; n <= exemplos; ++n) {
        texto += exemplo(n);
        if (n % 4 == 0)
            texto += "    --\n";
    }
    // Adds the first multiple above the quantity when the ten examples stop short of it: for 31 in
    // multiples of 2.5, 12 fit, so 13 x 2.5 = 32.5 is shown.
    if (const qint64 seguinte = item.quant.abs().bruto() / item.multiplo.bruto() + 1; seguinte > exemplos)
        texto += exemplo(seguinte);
    AbortaComMsg(texto);
}

int est_CasasDecimaisUnidade(const QString& unidade)
{
    // "UN" may stand anywhere in the unit, in either case: "Unid" gives 0, "KG" gives 3.
    return unidade.contains("UN", Qt::CaseInsensitive) ? 0 : 3;
}

bool est_VendidoInteiro(const QString& unidade, bool qntInt)
{
    return qntInt || est_CasasDecimaisUnidade(unidade) == 0;
}

QSet<int> est_VendidosInteiros(Banco& banco, const QList<int>& produtos)
{
    QSet<int> inteiros;
    // The LEFT JOIN keeps products without a subgroup, whose unit alone can still make them whole.
    for (const Linha& produto : banco.AbreSQL("SELECT e.codigo, e.un, s.qntint FROM estoque e "
                                              "LEFT JOIN subgrupo s ON s.codigo = e.subgrupo WHERE e.codigo = ANY($1)",
                                              {produtos})) {
        if (est_VendidoInteiro(produto["un"].texto(), produto["qntint"].logico()))
            inteiros << produto["codigo"].inteiro();
    }
    return inteiros;
}

QString est_PegaObsCodBarras(Banco& banco, const QString& codBarras)
{
    // When several rows share the barcode, the one with the lowest code answers.
    return banco.escalar("SELECT obs FROM estcod WHERE ean = $1 ORDER BY codigo", {codBarras}).texto();
}

QString est_PegaArquivoImagem(int produto)
{
    for (const char* extensao : {"jpg", "jpeg", "ico"}) {
        const QString arquivo = tConfig::PastaImagens() + "ITEM_" + QString::number(produto) + "." + extensao;
        if (QFileInfo::exists(arquivo))
            return arquivo;
    }
    return {};
}

int est_PegaAliquotaPadrao(Banco& banco)
{
    // False sorts before true, so rates of the store's own state come first, then the lowest code.
    // For SP, with 1 of RJ, 4 of SP and 6 of SP, the answer is 4.
    const int aliquota = banco
                             .escalar("SELECT codigo FROM aliquota WHERE valor > 0 AND codigo > 0 "
                                      "ORDER BY estado IS DISTINCT FROM $1, codigo",
                                      {PegaFilialAtual().cidade.uf})
                             .inteiro();
    if (aliquota == 0)
        AbortaComMsg("Tabela de alíquotas de ICMS não configurada, ou inválida.");
    return aliquota;
}
