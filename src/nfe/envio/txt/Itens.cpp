/*
 * Turns each item row of one invoice into tagged lines of a text request and adds its taxes to the
 * running totals in `txt.somas`. `NfeTxtItens` reads the interstate rates once, then takes the
 * rows in id order through a fixed chain of writers: information, product, approximate taxes,
 * ICMS, IPI, PIS, COFINS and, where two states share the tax, the split. The writers append to the
 * same `txt`, so the order of the calls is the order of the lines. A code that no writer knows
 * stops the request, while items without a rate for the destination are gathered and refused
 * together at the end.
 */
#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TextosNFe.h"
#include "nfe/envio/txt/Grupos.h"
#include "nfe/envio/txt/Textos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

// Codes that carry an amount. A code in neither this list nor the next one is still written, but
// as the code alone.
const QStringList ipiTributado{"00", "49", "50", "99"};
/// Exempt, immune and suspended IPI would need a legal framing code, which the shop does not keep.
const QStringList ipiOmitido{"", "02", "04", "05", "52", "54", "55"};
// Percentage on a base. Code "03" stands in none of these three lists because it has a branch of
// its own in `escreveContribuicao`.
const QStringList contribuicaoPorAliquota{"01", "02"};
// The tax is zero for these, whatever base and rate the item holds.
const QStringList contribuicaoNaoTributada{"04", "06", "07", "08", "09"};
// Taxed like the percentage codes, but written over two lines.
const QStringList contribuicaoOutras{"49", "50", "51", "52", "53", "54", "55", "56", "60", "61", "62", "63",
                                     "64", "65", "66", "67", "70", "71", "72", "73", "74", "75", "98", "99"};

// Lets one function write both PIS and COFINS, whose columns and lines differ only by these two
// strings.
struct Contribuicao {
    QString nome; ///< Also ends the names of its columns.
    // Start of the tags of the group: "Q" gives "Q02", "Q03", "Q04", "Q05" and "Q07".
    QString tag;
};

/// The ICMS rates of the way from the issuer's state to the recipient's.
struct AliquotasDoDestino {
    Currency interestadual;
    // Empty when no rate is found, which is kept apart from a rate of zero so that `NfeTxtItens`
    // can refuse it.
    std::optional<Currency> interna;
};

// Codes are compared with exact lists, so blanks around a stored value would make it miss its
// branch.
QString aparado(const Linha& item, const QString& coluna)
{
    return item[coluna].texto().trimmed();
}

QString comQuatroCasas(const Celula& valor)
{
    return ValorNFe(4, valor.valor());
}

// An optional amount of zero leaves its field empty instead of writing zeros.
QString vazioSeZero(const Celula& valor)
{
    return valor.valor() == 0 ? QString() : CampoNFe(valor);
}

// One row per item, even when the product or its NCM is no longer found, thanks to the left joins.
// With packaging per item on, `eans` holds only the codes of rows without a unit. For `fcpdestino`
// the row of the issuer's branch comes first, then the one without a branch; rows of other
// branches count only when costs are not kept per branch. It is null when the product has no row
// for the recipient's state, which `NfeTxtItens` takes as missing rates.
Resultado leItens(const NfeTxt& txt)
{
    return txt.banco.AbreSQL(
        R"(SELECT i.*, e.nome, e.codncm, e.codcest, e.codaux1, e.codaux2, e.codaux3, e.origem,
                  e.codanp, e.descanp, e.pglp, e.pgnn, e.pgni, e.vlpart, aliquota_aproximada(n, e.origem) AS ibpt,
                  (SELECT obs FROM estcod WHERE ean = i.eannf ORDER BY codigo LIMIT 1) AS obsean,
                  (SELECT string_agg(ean, ';' ORDER BY un NULLS FIRST, ean) FROM estcod
                   WHERE codigo = i.codprod AND ean ~ '^[0-9]+$' AND (un IS NULL OR NOT $2)) AS eans,
                  (SELECT aliqfcp FROM esticmsinteruf
                   WHERE codigo = i.codprod AND uf = $3 AND (codfil = $4 OR codfil IS NULL OR NOT $5)
                   ORDER BY codfil IS DISTINCT FROM $4, codfil NULLS FIRST LIMIT 1) AS fcpdestino
           FROM fc_nfi i LEFT JOIN estoque e ON e.codigo = i.codprod LEFT JOIN ibpt_ncm n ON n.ncm = e.codncm
           WHERE i.codigo = $1 ORDER BY i.id)",
        {txt.codigo, tConfig::EstEmbalagemPorItem(), txt.ufDestinatario, txt.emitente.dados.filial,
         tConfig::CompraCustoPorFilial()});
}

AliquotasDoDestino leAliquotas(const NfeTxt& txt)
{
    const auto saindoDe = [&](const QString& uf) {
        return txt.banco.escalar("SELECT aliquota FROM sys_icmsinteruf WHERE uforigem = $1 AND ufdestino = $2",
                                 {uf, txt.ufDestinatario});
    };
    // A state's internal rate is stored as the way from the state to itself: for a sale from SP to
    // BA, this reads BA to BA and the next line SP to BA.
    const Celula interna = saindoDe(txt.ufDestinatario);
    return {saindoDe(txt.emitente.dados.uf).valor(), interna.nulo() ? std::nullopt : std::optional(interna.valor())};
}

/// An interstate sale to a final consumer who pays no ICMS: the two states share the tax.
bool temPartilha(const NfeTxt& txt, const Linha& item)
{
    // Incoming invoices and buyers who are ICMS taxpayers are out whatever the item; only then do
    // the item's CFOP and CST decide.
    return txt.interestadual() && !txt.entrada && !txt.comprador.contribuinte()
        && ItemComPartilha(item["cfop"].inteiro(), aparado(item, "cst"), txt.simples);
}

/// The destination's percentage, which grew year by year.
Currency parteDoDestino()
{
    const int ano = Hoje().year();
    // 2016 gives 40, 2017 gives 60, 2018 gives 80, and from 2019 on the cap holds it at 100. The
    // year is that of the day the request is written.
    return ano < 2016 ? 0 : std::min(100, 40 + 20 * (ano - 2016));
}

// Adds the item's base and value to the invoice's total and hands back the item's own figures for
// its text. `tipo` ends the column names: "fcp" reads `base_fcp`, `vl_fcp` and `aliq_fcp`.
FcpDescrito somaFcp(BaseEValor& soma, const Linha& item, const QString& tipo)
{
    const BaseEValor doItem{item["base_" + tipo].valor(), item["vl_" + tipo].valor()};
    soma.base += doItem.base;
    soma.valor += doItem.valor;
    return {doItem, item["aliq_" + tipo].valor()};
}

void escreveInformacoes(NfeTxt& txt, const Linha& item, int numero)
{
    // The setting governs only the product's own description; the FCP and the exempted ICMS are
    // added either way.
    QString texto = ConfigLigada("DescComplProd") ? aparado(item, "desccomp") : QString();
    // These calls also feed the invoice totals, so they must run exactly once per item, even if
    // the text were not wanted. Each one has a total of its own, so the order in which the
    // arguments are evaluated does not matter.
    texto += TextoDoFcp(somaFcp(txt.somas.fcp, item, "fcp"), somaFcp(txt.somas.fcpSt, item, "fcpst"),
                        somaFcp(txt.somas.fcpStRet, item, "fcpstret"));
    if (const Currency desonerado = item["valor_icmsdeson"].valor(); desonerado > 0)
        texto += "  Valor ICMS Desonerado: " + CurrToStr2(desonerado) + " ";
    // Blanks are kept because the pieces above are set apart by them. The cut at 500 takes from
    // the end, so a long description pushes out the tax text first.
    txt.escreve({"H", QString::number(numero), TextoNFeComBrancos(texto, 500)});
}

QString gtinDe(const Linha& item)
{
    const QString daEmbalagem = aparado(item, "eannf");
    // With packaging per item on, the code stored on the item is the sole candidate: if it is
    // invalid the answer is "SEM GTIN", not another code of the product. Otherwise the first valid
    // code of the list wins, in the order the query gave.
    const QStringList candidatos = tConfig::EstEmbalagemPorItem() && !daEmbalagem.isEmpty()
        ? QStringList{daEmbalagem}
        : item["eans"].texto().split(u';');
    const auto valido = std::ranges::find_if(candidatos, ValidaEan);
    return valido == candidatos.end() ? "SEM GTIN" : *valido;
}

// An auxiliary code replaces the product's code only with the setting on, regime 1 and a choice
// from 1 to 3. An empty auxiliary code falls back to `codprod`, so the field does not go out blank
// for lack of one.
QString codigoDoProduto(const NfeTxt& txt, const Linha& item)
{
    QString auxiliar;
    if (ConfigLigada("NfeAlterarCodigo") && txt.emitente.regime == 1) {
        if (const int qual = StrToIntEstrito(LerConfig("NfeSelecCodAuxiliar").trimmed()); qual >= 1 && qual <= 3)
            auxiliar = TextoNFe(item["codaux" + QString::number(qual)].texto(), 60);
    }
    return auxiliar.isEmpty() ? item["codprod"].texto() : auxiliar;
}

void escreveProduto(NfeTxt& txt, const Linha& item)
{
    const QString gtin = gtinDe(item);
    const QString cest = TextoNFe(item["codcest"].texto(), 7);
    const QString quantidade = comQuatroCasas(item["quant"]);
    const QString unitario = comQuatroCasas(item["unitario"]);
    // Fields go by position, so the empty strings hold places and must not be dropped. Barcode,
    // unit, quantity and unit price appear twice, from the same columns. The total is rounded from
    // the columns' own values, not from the four-decimal texts beside it. The "S" goes out only
    // together with a CEST.
    txt.escreve(QStringList{"I", codigoDoProduto(txt, item), gtin,
                            TextoNFeSemAcentos(item["nome"].texto() + u' ' + item["obsean"].texto(), 120)}
                << TextoNFe(item["codncm"].texto(), 8) << "" << cest << (cest.isEmpty() ? "" : "S") << ""
                << ""
                << "" << item["cfop"].texto() << TextoNFeSemAcentos(item["un"].texto(), 6) << quantidade << unitario
                << ValorNFe(2, RoundToCurr(2, item["quant"].valor() * item["unitario"].valor())) << gtin
                << TextoNFe(item["un"].texto(), 6) << quantidade << unitario << vazioSeZero(item["frete"])
                << vazioSeZero(item["seguro"]) << vazioSeZero(item["descto"]) << vazioSeZero(item["outros"]) << "1"
                << ""
                << ""
                << "");
    // Fuel data follows the product line directly and belongs to it; the state given is the
    // recipient's.
    if (CfopDeCombustivel(item["cfop"].inteiro())) {
        txt.escreve({"LA", TextoNFe(item["codanp"].texto(), 9), TextoNFe(item["descanp"].texto(), 95),
                     comQuatroCasas(item["pglp"]), comQuatroCasas(item["pgnn"]), comQuatroCasas(item["pgni"]),
                     CampoNFe(item["vlpart"]), "", "", txt.ufDestinatario});
    }
}

void escreveTributosAproximados(NfeTxt& txt, const Linha& item)
{
    // The discount comes off before the percentage: 2 at 50.00 less 10.00 is 90.00, and at 20%
    // gives 18.00.
    const Fracao liquido = item["unitario"].valor() * item["quant"].valor() - item["descto"].valor();
    // A line given away whole may have its discount rounded to a little more than its price.
    const Currency valor = std::max<Currency>(0, RoundToCurr(2, liquido * item["ibpt"].valor() / 100));
    // Counted even when the flag below hides the item's line, so the invoice total stays complete.
    txt.somas.tributos += valor;
    if (!txt.nota["flag_ocultar_tributos"].logico())
        txt.escreve({"M", ValorNFe(2, valor)});
}

// Ends in one of three ways: nothing for the omitted codes, the code alone, or the code with its
// amount and the way it was calculated.
void escreveIpi(NfeTxt& txt, const Linha& item)
{
    const QString cst = aparado(item, "ipitribut");
    if (ipiOmitido.contains(cst))
        return;
    txt.escreve({"O", "", "", "", "999"});
    if (!ipiTributado.contains(cst)) {
        txt.escreve({"O08", cst});
        return;
    }
    txt.escreve({"O07", cst, CampoNFe(item["vipi"])});
    // Decides how base and rate are written: a percentage with two decimals, an amount per unit
    // with four. Any other value refuses the request and names the product.
    const QString calculo = aparado(item, "calcipi");
    if (calculo == CalculoIpi::percentual)
        txt.escreve({"O10", CampoNFe(item["baseipi"]), CampoNFe(item["aliqipi"])});
    else if (calculo == CalculoIpi::porUnidade)
        txt.escreve({"O11", comQuatroCasas(item["baseipi"]), comQuatroCasas(item["aliqipi"])});
    else
        AbortaComMsg("Cálculo de IPI do item está inválido: '" + calculo + "'.\nProduto: " + ProdutoDoItem(item));
}

/// Answers the tax.
Currency escreveContribuicao(NfeTxt& txt, const Linha& item, const Contribuicao& contribuicao)
{
    const QString& tag = contribuicao.tag;
    const QString cst = aparado(item, "cst" + contribuicao.nome);
    const Currency base = item["base" + contribuicao.nome].valor();
    const Currency aliquota = item["aliq" + contribuicao.nome].valor();
    // Percentage by default: a base of 200.00 at 1.65 gives 3.30. The branches below replace it
    // where the code calls for something else.
    Currency valor = RoundToCurr(2, base * aliquota / 100);
    txt.escreve({tag});
    if (contribuicaoPorAliquota.contains(cst)) {
        txt.escreveAberta({tag + "02", cst, ValorNFe(2, base), ValorNFe(2, aliquota), ValorNFe(2, valor)});
    } else if (cst == "03") {
        // Here the base is a quantity and the rate an amount per unit, so there is no division by
        // 100: 10 units at 0.15 give 1.50. Four decimals keep such small rates from being cut.
        valor = RoundToCurr(2, base * aliquota);
        txt.escreveAberta({tag + "03", cst, ValorNFe(4, base), ValorNFe(4, aliquota), ValorNFe(2, valor)});
    } else if (contribuicaoNaoTributada.contains(cst)) {
        // The caller adds the answer to the invoice total, so an untaxed item must answer zero
        // even if its columns hold a base and a rate.
        valor = 0;
        txt.escreve({tag + "04", cst});
    } else if (contribuicaoOutras.contains(cst)) {
        // The value goes first, and the base and rate behind it follow in a line of their own.
        txt.escreve({tag + "05", cst, ValorNFe(2, valor)});
        txt.escreve({tag + "07", ValorNFe(2, base), ValorNFe(2, aliquota)});
    } else {
        AbortaComMsg(
            QString("CST do %1 não tratado: '%2'.\nProduto: %3").arg(contribuicao.nome, cst, ProdutoDoItem(item)));
    }
    return valor;
}

void escrevePartilha(NfeTxt& txt, const Linha& item, const AliquotasDoDestino& aliquotas)
{
    const Currency parte = parteDoDestino();
    // Fixed and zero amounts that leave the totals alone. Returning here also matters because
    // `aliquotas.interna` may be empty for these issuers; `NfeTxtItens` checks it only for the
    // others.
    if (txt.simples) {
        txt.escreveAberta({"NA", "0.00", CampoNFe(item["bst"]), "2.00", "18.00", ValorNFe(2, aliquotas.interestadual),
                           ValorNFe(2, parte), "0.00", "0.00", "0.00"});
        return;
    }
    const Currency base = item["bicms"].valor();
    const Currency aliquotaFcp = item["fcpdestino"].valor();
    // The rate depends on the item's CST as well as on the table of states.
    const Currency interestadual = AliquotaInterestadual(aliquotas.interestadual, aparado(item, "cst"));
    // Base 1000.00, internal rate 18 and interstate rate 12 leave 60.00 to share. With a part of
    // 60 the destination gets 36.00 and the origin 24.00; with 100 the origin gets nothing. The
    // FCP is apart from this and goes by the whole base: 2% gives 20.00.
    const Fracao diferenca = base * (*aliquotas.interna - interestadual) / 100;
    const Currency fcp = RoundToCurr(2, base * aliquotaFcp / 100);
    const Currency doDestino = RoundToCurr(2, diferenca * parte / 100);
    const Currency daOrigem = RoundToCurr(2, diferenca * (100 - parte) / 100);
    // The totals add the rounded amounts, so they match the sum of the item lines.
    txt.somas.fcpUFDest += fcp;
    txt.somas.icmsUFDest += doDestino;
    txt.somas.icmsUFRemet += daOrigem;
    QStringList campos{"NA"};
    // The order is that of the fields. The base goes twice because the tax and the FCP each have a
    // field for it.
    for (const Currency valor :
         {base, base, aliquotaFcp, *aliquotas.interna, interestadual, parte, fcp, doDestino, daOrigem})
        campos << ValorNFe(2, valor);
    txt.escreve(campos);
}

// `fecho` is appended only when there is a value to describe; the rate is left out when none is
// given.
QString descreveFcp(const FcpDescrito& fcp, const QString& nome, const QString& fecho = {})
{
    if (fcp.total.valor <= 0)
        return " ";
    QString texto = QString("Base %1: %2  ").arg(nome, CurrToStr2(fcp.total.base));
    if (fcp.aliquota)
        texto += QString("Alíq. %1(%): %2  ").arg(nome, CurrToStr2(*fcp.aliquota));
    return texto + QString("Valor %1: %2").arg(nome, CurrToStr2(fcp.total.valor)) + fecho;
}

} // namespace

// With no FCP at all the result is seven blanks, not an empty string: one for each part and two
// after each of the first two.
QString TextoDoFcp(const FcpDescrito& proprio, const FcpDescrito& st, const FcpDescrito& retido)
{
    return descreveFcp(proprio, "FCP") + "  " + descreveFcp(st, "FCP S.T.") + "  "
        + descreveFcp(retido, "FCP S.T. Ret.", "  ");
}

void NfeTxtItens(NfeTxt& txt)
{
    const AliquotasDoDestino aliquotas = leAliquotas(txt);
    // Collects the products without a rate, so that the user can register all of them after a
    // single attempt.
    QString semAliquotas;
    int numero = 0;
    for (const Linha& item : leItens(txt)) {
        const bool partilha = temPartilha(txt, item);
        // From the Simples Nacional no note states them.
        const bool temAliquotas = txt.simples || !item["fcpdestino"].nulo();
        // This does not look at `partilha`: a product with a rate for the recipient's state is
        // enough to demand the internal rate. It must come before `escrevePartilha`, which reads
        // that rate unchecked.
        if (temAliquotas && !txt.simples && !aliquotas.interna)
            AbortaComMsg("Alíquota de ICMS padrão não cadastrada.\nFavor solicitar o suporte.");

        // Opens the item, numbered from 1; the lines that follow belong to it until the next one.
        escreveInformacoes(txt, item, ++numero);
        escreveProduto(txt, item);
        escreveTributosAproximados(txt, item);
        NfeTxtIcms(txt, item, partilha);
        escreveIpi(txt, item);
        txt.somas.pis += escreveContribuicao(txt, item, {"PIS", "Q"});
        txt.somas.cofins += escreveContribuicao(txt, item, {"COFINS", "S"});
        // Comes after COFINS and only for shared items. A missing rate does not stop the loop, but
        // the message below still refuses the whole request.
        if (partilha && temAliquotas)
            escrevePartilha(txt, item, aliquotas);
        else if (partilha)
            semAliquotas += " | " + ProdutoDoItem(item) + "\n";
    }
    if (!semAliquotas.isEmpty()) {
        AbortaComMsg("Os seguintes produtos não tem valor de imposto cadastrado para esta operação interestadual.\n"
                     + semAliquotas + "Informe-o em " + Caminho::cadastroDeProdutos + ", Ctrl+J, para a UF "
                     + txt.ufDestinatario + '.');
    }
}
