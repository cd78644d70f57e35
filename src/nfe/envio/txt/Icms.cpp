/*
 * Writes the ICMS of one item and adds its amounts to the invoice's sums along the way. After a
 * bare "N" comes a single line, whose tag and fields depend on the item's code and on whether the
 * issuer is in the Simples Nacional. That line is joined from small pieces, each giving fields
 * that stand together in the layout. Several pieces change `txt.somas`, so an item must pass here
 * once, and before the totals are written. A code without a branch ends the operation and names
 * the product.
 */
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/TextosNFe.h"
#include "core/fiscal/TributosDoItem.h"
#include "nfe/envio/txt/Grupos.h"
#include "nfe/envio/txt/Textos.h"

namespace {

/// One item's ICMS line. A field that has a total is added to it as it is written.
class LinhaDeIcms {
public:
    /// Where the states share the tax, the FCP is the destination's, and goes in the line of that sharing.
    LinhaDeIcms(NfeTxt& txt, const Linha& item, bool partilha)
        : m_txt(txt)
        , m_somas(txt.somas)
        , m_item(item)
        , m_codigo(item["cst"].texto().trimmed())
        , m_partilha(partilha)
    {
    }

    QStringList doSimples();
    QStringList doRegimeNormal();

private:
    Currency valor(const char* coluna) const { return m_item[coluna].valor(); }
    QString campo(const char* coluna) const { return CampoNFe(m_item[coluna]); }
    // Left unrounded, so that each caller chooses when to round.
    Fracao sobreABase(Currency aliquota) const { return valor("bicms") * aliquota / 100; }
    // Worked out from base and rate: 199.99 at 17% is 33.9983, hence 34.00.
    Currency imposto() const { return RoundToCurr(2, sobreABase(valor("aicms"))); }

    // The total takes the rounded amount, to agree with the fields as printed: two amounts of
    // 10.004 are written as 10.00 each and add up to 20.00, where the exact sum would show 20.01.
    static QString somado(Currency& total, Currency parcela)
    {
        total += RoundToCurr(2, parcela);
        return ValorNFe(2, parcela);
    }

    QString vBC() { return somado(m_somas.vBC, valor("bicms")); }
    // With sharing, zero is both written and added, or the fund would be stated twice.
    QString vFCP() { return somado(m_somas.vFCP, m_partilha ? 0 : valor("vl_fcp")); }
    QString pFCP() const { return m_partilha ? "0.00" : campo("aliq_fcp"); }
    QStringList aliquotaEValor() { return {campo("aicms"), somado(m_somas.vICMS, imposto())}; }
    QStringList fcp() { return {m_partilha ? "0.00" : campo("base_fcp"), pFCP(), vFCP()}; }
    QStringList desoneracao() const { return {campo("valor_icmsdeson"), TextoNFe(m_item["motivo_deson"].texto(), 2)}; }

    // Only the base is accumulated here; the totals group takes the tax and its FCP from the
    // invoice's row.
    QStringList substituicao(const QString& modalidade, const QString& reducao = {})
    {
        return {modalidade, campo("mvast"), reducao, somado(m_somas.vBCST, valor("bst")),
                // An older row has the operation's own rate here too.
                campo(valor("pst") > 0 ? "pst" : "aicms"), campo("vst"), campo("base_fcpst"), campo("aliq_fcpst"),
                campo("vl_fcpst")};
    }

    // The columns are parameters because CSOSN 500 keeps the tax withheld earlier in `bstant` and
    // `vstant`, while CST 60 keeps it in `bst` and `vst`.
    QStringList retido(const char* base, const char* imposto)
    {
        return {campo(base),
                campo("pst"),
                "",
                campo(imposto),
                campo("base_fcpstret"),
                campo("aliq_fcpstret"),
                somado(m_somas.vFCPSTRet, valor("vl_fcpstret"))};
    }

    // The sum takes the exact credit and only the field is rounded. Three items of 33.33 at 1.25%
    // print 0.42 each, but the additional information states 1.25, not 1.26.
    QStringList credito(Currency aliquota)
    {
        m_somas.creditoSimples += sobreABase(aliquota);
        return {ValorNFe(2, aliquota), ValorNFe(2, RoundToCurr(2, sobreABase(aliquota)))};
    }

    // States the full tax, the deferred share and what is left, and only the last counts in the
    // total: 180.00 with 60.00 deferred adds 120.00. The deferred amount is the stored one, not
    // worked out from the percentage.
    QStringList diferimento()
    {
        return {ValorNFe(2, imposto()), campo("percdiferimento"), campo("valordiferimento"),
                somado(m_somas.vICMS, imposto() - valor("valordiferimento"))};
    }

    const NfeTxt& m_txt;
    // The way to change the sums, as `m_txt` is read-only here.
    SomasDosItens& m_somas;
    const Linha& m_item;
    const QString m_codigo;
    const bool m_partilha;
};

// The whole code is the CSOSN here, so the origin comes from its own column.
QStringList LinhaDeIcms::doSimples()
{
    const auto linha = [this](const char* tag) {
        return QStringList{tag, fisco_Origem(m_item["origem"].texto()), m_codigo};
    };
    if (m_codigo == "101")
        return linha("N10c") << credito(valor("aicms"));
    if (QStringList{"102", "103", "300", "400"}.contains(m_codigo))
        return linha("N10d");
    if (m_codigo == "201")
        return linha("N10e") << substituicao("4", campo("reducbc")) << credito(valor("aicms"));
    if (m_codigo == "202")
        return linha("N10f") << substituicao("4", campo("reducbc"));
    if (m_codigo == "500")
        return linha("N10g") << retido("bstant", "vstant");
    if (m_codigo == "900") {
        // The credit uses the invoice's rate here, because `aicms` is the rate of the item's own
        // tax; codes 101 and 201 take the credit's rate from `aicms`.
        return linha("N10h") << "0" << vBC() << campo("reducbc") << aliquotaEValor() << substituicao("4")
                             << credito(m_txt.aliquotaDeCredito);
    }
    AbortaComMsg("Código de Regime Tributário não tratado para transmissão da NF-e.\nCSOSN: '" + m_codigo
                 + "'\nProduto: " + ProdutoDoItem(m_item));
}

QStringList LinhaDeIcms::doRegimeNormal()
{
    // The first digit is the origin and the other two are the CST: "060" splits into "0" and "60".
    const QString cst = m_codigo.mid(1, 2);
    const auto linha = [&](const char* tag) { return QStringList{tag, m_codigo.left(1), cst}; };
    if (cst == "00")
        return linha("N02") << "0" << vBC() << aliquotaEValor() << pFCP() << vFCP();
    if (cst == "10")
        return linha("N03") << "0" << vBC() << aliquotaEValor() << fcp() << substituicao("4");
    if (cst == "20")
        return linha("N04") << "0" << campo("reducbc") << vBC() << aliquotaEValor() << fcp() << desoneracao();
    if (cst == "40" || cst == "41" || cst == "50")
        return linha("N06") << desoneracao();
    if (cst == "51")
        return linha("N07") << "0" << campo("reducbc") << vBC() << campo("aicms") << diferimento() << fcp();
    // Must stay ahead of the plain "60" below, which would otherwise take these fuels too.
    if (cst == "60" && CombustivelComRepasse(m_item["codanp"].texto()))
        return linha("N10b") << campo("bst") << campo("vst") << campo("bst") << campo("icmsstdest");
    if (cst == "60")
        return linha("N08") << retido("bst", "vst");
    if (cst == "70") {
        return linha("N09") << "0" << campo("reducbc") << vBC() << aliquotaEValor() << fcp() << substituicao("4")
                            << desoneracao();
    }
    if (cst == "90") {
        // In this group the base comes before its reduction, the reverse of CST 20 and 70.
        return linha("N10") << "1" << vBC() << campo("reducbc") << aliquotaEValor() << fcp() << substituicao("0")
                            << desoneracao();
    }
    AbortaComMsg("Código de Situação Tributária não tratada no procedimento.\nCST: '" + m_codigo
                 + "'\nProduto: " + ProdutoDoItem(m_item));
}

} // namespace

void NfeTxtIcms(NfeTxt& txt, const Linha& item, bool partilha)
{
    // Compares origin and CST together, so "120" does not count. The mark lasts for the whole
    // invoice once an item sets it, and the additional information reads it.
    txt.somas.temCst020 |= item["cst"].texto().trimmed() == "020";
    LinhaDeIcms linha(txt, item, partilha);
    txt.escreve({"N"});
    txt.escreve(txt.simples ? linha.doSimples() : linha.doRegimeNormal());
}
