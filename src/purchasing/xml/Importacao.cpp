/*
 * Turns a supplier's invoice, with its items already linked to products, into a purchase receipt.
 * The header comes first, since it sets the supplier that the factor proposals need and the
 * declared totals that the tax steps correct. Each item then becomes a line, takes its name and
 * package from the register where it has a product, and is taxed by the issuer's regime. The cost
 * functions reuse the same line conversion without touching the database.
 */
#include "purchasing/xml/Importacao.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "purchasing/recebimento/Item.h"
#include "purchasing/xml/Fornecedor.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

constexpr int crtExcesso = 2, crtNormal = 3;

QString serieDe(const NotaDoFornecedor& nota)
{
    // Going through an integer drops leading zeros, so "001" becomes "1". A series with no
    // readable number only warns the operator, and the receipt goes on with an empty one.
    bool lida = false;
    const int serie = soNumero(nota.serie).toInt(&lida);
    if (lida)
        return QString::number(serie);
    Alo("Falha ao identificar a Série do documento fiscal.");
    return {};
}

/// For the items that do not say so themselves: whether the total only adds up with their relief taken off.
bool totalDeduzDesoneracao(const NotaDoFornecedor& nota)
{
    TotaisDaCompra totais = nota.totais;
    for (const ItemDoFornecedor& item : nota.itens) {
        // Items that say their relief is not deducted are taken out of the sum first. An empty
        // deduzDeson is not equal to false, so the relief of the undecided items stays in and the
        // comparison below decides for them.
        if (item.icms.deduzDeson == false)
            totais.icmsDeson -= item.icms.vICMSDeson;
    }
    return totais.totalDasPartes() + nota.semCampo == totais.total;
}

ItemDeCompra linhaDe(const ItemDoFornecedor& item)
{
    // The discount becomes a percentage: vDesc 10 on vProd 200 gives 5. The taxed factor starts
    // from the ratio of the quantities, so 10 boxes taxed as 120 pieces give 12. Both divisions
    // are guarded against zero. The ICMS amounts start at zero and are filled in by the copy
    // functions below.
    return {.un = item.uCom.left(6),
            .quant = item.qCom,
            .unitario = item.vUnCom,
            .desconto = item.vProd == 0 ? Currency() : Currency(item.vDesc * 100 / item.vProd),
            .fatorTributado = item.qCom == 0 ? 1 : FatorDaEmbalagem(item.qTrib / item.qCom),
            .unTributada = item.uTrib,
            .outros = item.vOutro,
            .frete = item.vFrete,
            .seguro = item.vSeg,
            .cfop = item.cfop,
            .aliqIpi = item.pIpi,
            .vIpi = item.vIpi,
            .vPis = item.vPis,
            .vCofins = item.vCofins,
            .daNota = {.vProd = item.vProd, .vDesc = item.vDesc, .vIcms = Currency(), .vSt = Currency()}};
}

void copiaIcmsProprio(ItemDeCompra& linha, const IcmsDaNota& icms)
{
    linha.baseIcms = icms.vBC;
    linha.aliqIcms = icms.pICMS;
    linha.daNota.vIcms = icms.vICMS;
}

void copiaSubstituicao(ItemDeCompra& linha, const ItemDoFornecedor& item)
{
    const IcmsDaNota& icms = item.icms;
    linha.reducSt = icms.pRedBCST;
    linha.mvaSt = icms.pMVAST;
    linha.baseSt = icms.vBCST;
    linha.daNota.vSt = icms.vICMSST;
    // The rate is worked back from the amounts instead of read: 18 of tax on a base of 120 gives
    // 15. With no base it keeps its default.
    if (icms.vBCST > 0)
        linha.aliqSt = icms.vICMSST * 100 / icms.vBCST;
    // A written vFCPST wins, even when it is 0. Only when the field is absent is the amount
    // estimated on what the base adds to the product value: base 150, vProd 100 and 2% give 1.00.
    linha.fcpSt = icms.vFCPST.value_or(RoundToCurr(2, (icms.vBCST - item.vProd) * icms.pFCPST / 100));
}

/// Invoiced ahead of its delivery, which has an invoice of its own.
bool faturadoAntes(const ItemDeCompra& linha)
{
    return linha.cfop == "5922" || linha.cfop == "6922";
}

class ImportacaoDaNota {
public:
    ImportacaoDaNota(Banco& banco, const NotaDoFornecedor& nota)
        : m_banco(banco)
        , m_nota(nota)
    {
    }

    Recebimento executa(const ItensAssociados& itens, const QString& local)
    {
        // Must run before the items: the tax steps below change m_compra.declarado, which this
        // fills from the invoice, and propoeFatores reads the supplier.
        preencheCabecalho();
        QHash<int, std::optional<Linha>> cadastros;
        // Products and packages are fetched in one query or call for the whole invoice, not item
        // by item.
        for (const Linha& produto : m_banco.AbreSQL("SELECT codigo, nome, un FROM estoque WHERE codigo = ANY($1)",
                                                    {ProdutosAssociados(itens)}))
            cadastros[produto["codigo"].inteiro()] = produto;
        QStringList eans;
        for (const ItemAssociado& item : itens)
            eans << item.codigosDeBarras();
        const auto embalagens = FatoresDeEmbalagem(m_banco, eans);

        for (const ItemAssociado& item : itens) {
            if (item.cProd.isEmpty())
                continue;
            // A code that is not in the register yields an empty optional. Such an item still goes
            // in, under the invoice's own description, provided that it has a barcode.
            const std::optional<Linha> produto = cadastros.value(item.produto);
            if (!produto && item.cEan.isEmpty())
                AbortaComMsg("Associação de produto não realizada ou sem código de barras!\n" + item.xProd);
            ItemDeCompra& linha = m_compra.itens.emplace_back(linhaDe(item));
            linha.nome = item.xProd;
            linha.local = local.trimmed();
            if (produto) {
                copiaCadastro(linha, *produto);
                // The package is looked up only when the invoice's unit does not already measure
                // the product as the register does.
                if (!NaMedidaDoProduto(linha.un, (*produto)["un"].texto()))
                    copiaEmbalagem(linha, item, embalagens);
            }
            // An item of a normal-regime issuer that has no CST keeps the amounts from linhaDe and
            // gets no ICMS data.
            if (m_nota.crt == crtSimples)
                tributaNoSimples(linha, item);
            else if ((m_nota.crt == crtExcesso || m_nota.crt == crtNormal) && !item.icms.cst.isEmpty())
                tributaNoRegimeNormal(linha, item);
        }
        propoeFatores();
        // The emptiness test matters because all_of is true for an empty list, which would turn
        // off the stock update of a receipt with no lines.
        if (!m_compra.itens.empty() && std::ranges::all_of(m_compra.itens, faturadoAntes))
            m_compra.naoAtualizaEstoque = true;
        return m_compra;
    }

private:
    void preencheCabecalho()
    {
        if (m_nota.modelo == modeloNFe || m_nota.modelo == modeloNFCe)
            m_compra.modelo = m_nota.modelo;
        m_compra.chave = m_nota.chave;
        m_compra.notasReferidas = m_nota.referidas.join(u';');
        m_compra.numero = m_nota.numero;
        m_compra.emissao = m_nota.emissao;
        m_compra.serie = serieDe(m_nota);
        m_compra.dtEntrada = m_compra.entradaProposta = Hoje();
        const int fornecedor = FornecedorDaNota(m_banco, m_nota.emitente);
        if (fornecedor == 0)
            AbortaComMsg("Fornecedor não cadastrado.");
        m_compra.fornecedor = tPessoa(m_banco, fornecedor);
        m_compra.crt = m_nota.crt;
        m_compra.pagto = m_nota.aPrazo ? PagtoCompra::prazo : PagtoCompra::vista;
        // From here on this may differ from the invoice's totals: Simples credits are added to it
        // and relief that is not deducted is taken out.
        m_compra.declarado = m_nota.totais;
        m_compra.semCampo = m_nota.semCampo;
        m_compra.modoFrete = m_nota.modoFrete;
        m_compra.xml = m_nota.xml;
    }

    void propoeFatores()
    {
        const auto fatores = FatoresPropostos(m_banco, m_compra.fornecedor.codigo, m_compra.itens);
        for (qsizetype i = 0; i < fatores.size(); ++i) {
            // A factor that came from a registered barcode package is kept; the proposal only
            // fills in the other lines. The factors are matched to the lines by position.
            if (ItemDeCompra& linha = m_compra.itens[i]; linha.eanEmb.isEmpty())
                linha.fator = linha.fatorProposto = fatores[i];
        }
    }

    static void copiaCadastro(ItemDeCompra& linha, const Linha& produto)
    {
        linha.codprod = produto["codigo"].inteiro();
        linha.nome = produto["nome"].texto().trimmed();
    }

    static void copiaEmbalagem(ItemDeCompra& linha, const ItemAssociado& item,
                               const QMap<std::pair<int, QString>, Currency>& embalagens)
    {
        // The first of the item's barcodes that is registered for this very product decides. The
        // key holds the product as well, so the same barcode under another product does not count.
        for (const QString& ean : item.codigosDeBarras()) {
            if (const auto embalagem = embalagens.find({item.produto, ean}); embalagem != embalagens.end()) {
                linha.fator = linha.fatorProposto = *embalagem;
                linha.eanEmb = ean;
                return;
            }
        }
    }

    void tributaNoRegimeNormal(ItemDeCompra& linha, const ItemDoFornecedor& item)
    {
        const IcmsDaNota& icms = item.icms;
        linha.cst = icms.orig + icms.cst;
        // This CST is taken as substituted without asking letraDe.
        const QString letra = icms.cst == cstMonofasicoCobrado ? SituacaoTributaria::substituida : letraDe(linha.cst);
        const CodTributario& tributo = fisco_Cst(icms.cst);
        // A deferral that still leaves some ICMS to pay is classed with the taxed items; a full
        // one, with vICMS 0, follows its letter.
        const bool diferidoEmParte = tributo.tem(Icms::Diferido) && icms.vICMS > 0;
        if (letra == SituacaoTributaria::tributada || diferidoEmParte)
            linha.codre = tributo.tem(Icms::Outros) ? DestinoFiscal::outros : DestinoFiscal::tributado;
        else
            linha.codre = letra == SituacaoTributaria::substituida ? DestinoFiscal::outros : DestinoFiscal::isento;

        linha.reducIcms = icms.pRedBC;
        copiaIcmsProprio(linha, icms);
        linha.percDiferimento = icms.pDif;
        linha.valorDiferimento = icms.vICMSDif;
        linha.motivoDeson = icms.motDesICMS;
        // The item's own indication goes first, then what the totals showed. Relief that is not
        // deducted stays off the line and leaves the declared sum too, so that both agree: 30
        // declared, with 10 of it not deducted, leaves 20.
        if (icms.deduzDeson.value_or(m_totalDeduz))
            linha.icmsDeson = icms.vICMSDeson;
        else
            m_compra.declarado.icmsDeson -= icms.vICMSDeson;
        copiaSubstituicao(linha, item);
        linha.fcpSt = linha.fcpSt.abs();
    }

    void tributaNoSimples(ItemDeCompra& linha, const ItemDoFornecedor& item)
    {
        using namespace DestinoFiscal;
        static const QMap<QString, QString> destinos{{"101", tributado}, {"102", isento}, {"103", isento},
                                                     {"202", outros},    {"203", isento}, {"300", isento},
                                                     {"400", isento},    {"500", outros}};
        const IcmsDaNota& icms = item.icms;
        const CodTributario& tributo = fisco_CodTributario(icms.csosn, true);
        linha.cst = icms.cst == cstMonofasicoCobrado ? icms.orig + icms.cst : icms.csosn;
        // A CSOSN outside the table gives an empty codre.
        linha.codre = destinos.value(icms.csosn);

        linha.reducIcms = icms.pRedBC;
        // The credit is tested first, so a code that has both flags takes its ICMS from the credit
        // fields and not from vBC and vICMS.
        if (tributo.tem(Icms::SoCredito))
            tomaCredito(linha, item);
        else if (tributo.tem(Icms::Outros))
            copiaIcmsProprio(linha, icms);
        copiaSubstituicao(linha, item);
    }

    /// The invoice's ICMS totals leave this credit out, and the receipt's must hold it.
    void tomaCredito(ItemDeCompra& linha, const ItemDoFornecedor& item)
    {
        // The base is the product value less the discount: vProd 1000 and vDesc 50 give 950. The
        // same base and credit go into the declared totals, so the lines and the totals move
        // together.
        linha.baseIcms = item.vProd - item.vDesc;
        linha.aliqIcms = RoundToCurr(2, item.icms.pCredSN);
        linha.daNota.vIcms = item.icms.vCredICMSSN;
        m_compra.declarado.baseIcms += linha.baseIcms;
        m_compra.declarado.valorIcms += item.icms.vCredICMSSN;
    }

    /// An unknown code warns once, however many items have it.
    QString letraDe(const QString& cst)
    {
        if (!m_letras.contains(cst))
            m_letras[cst] = fisco_CstTributacao(cst, {.operacao = OperacaoFiscal::Entrada, .regime = m_nota.crt});
        return m_letras[cst];
    }

    Banco& m_banco;
    // Held by reference, so the invoice must outlive this object.
    const NotaDoFornecedor& m_nota;
    // Members are initialised in the order of their declaration, so this has to stay below m_nota,
    // which it reads.
    const bool m_totalDeduz = totalDeduzDesoneracao(m_nota);
    Recebimento m_compra = NovoRecebimento();
    QHash<QString, QString> m_letras;
};

} // namespace

Currency CustoDoItem(const ItemDoFornecedor& item)
{
    // Substitution is copied because linhaDe leaves it out; the item's own ICMS and its relief are
    // not filled in here.
    ItemDeCompra linha = linhaDe(item);
    copiaSubstituicao(linha, item);
    return linha.custoTotal();
}

Currency CustoDaEmbalagem(const ItemDoFornecedor& item)
{
    // An item with no quantity has a unit cost of zero instead of a division by zero.
    return item.qCom == 0 ? Currency() : Currency(CustoDoItem(item) / item.qCom);
}

Recebimento RecebimentoDaNota(Banco& banco, const NotaDoFornecedor& nota, const ItensAssociados& itens,
                              const QString& local)
{
    // A new object for each receipt, because executa appends its lines to the one that it holds.
    return ImportacaoDaNota(banco, nota).executa(itens, local);
}
