/*
 * Adds document items to the lines that SPED records are written from. AnaliticoDe finds or opens
 * the ICMS line for an item and its soma adds to it; LinhasPisCof does the same for PIS and
 * COFINS. Base and ICMS are rounded per item before they are added.
 */
#include "fiscal_files/sped/Registros.h"

#include "core/fiscal/CodigosDaNota.h"
#include "fiscal_files/sped/Escritor.h"
#include "platform/Percentual.h"

void tAnalitico::soma(const tEscrit_Itens& item)
{
    // Relieved ICMS is in the prices and not in what the document charges.
    VL_OPR += item.vTotal - item.vIcmsDeson;
    VL_BC_ICMS += BaseDoIcms(item);
    VL_ICMS += IcmsDe(item);
    VL_IPI += item.vIpi;
    // A total of 110.00 with 10.00 of IPI and a base of 60.00 adds 40.00.
    semBase += item.vTotal - item.vSt - item.vFcp - item.vIpi - BaseDoIcms(item);
}

void tAnalitico::somaNaBase(Currency valor, Currency base)
{
    VL_OPR += valor;
    VL_BC_ICMS += base;
    // Replaces the tax instead of adding to it, so calling this after soma on one line discards
    // the items' own taxes.
    VL_ICMS = Percentual(VL_BC_ICMS, ALIQ_ICMS);
}

tAnalitico& AnaliticoDe(Analiticos& linhas, const tEscrit_Itens& item)
{
    return linhas.linhaDe({.CST_ICMS = item.cst, .CFOP = item.cfop, .ALIQ_ICMS = item.aliqIcms});
}

void LinhasPisCof::soma(const tEscrit_Itens& item, Currency valor, int produto)
{
    const auto em = [&](Agrupados<tLinhaPisCof>& linhas, const QString& cst, Currency aliquota, Currency base) {
        tLinhaPisCof& linha =
            linhas.linhaDe({.CST = cst, .ALIQ = aliquota, .COD_ITEM = produto, .COD_CTA = item.contaContabil});
        linha.VL_ITEM += valor;
        linha.VL_BC += base;
    };
    em(pis, item.cstPis, item.aliqPis, item.vBcPis);
    em(cofins, item.cstCofins, item.aliqCofins, item.vBcCofins);
}

QString CadastrosCitados::IncUnidade(const QString& unidade)
{
    const QString limpa = fStr(unidade);
    const QString escrita = limpa.isEmpty() ? "UN" : limpa;
    unidades.inclui(escrita);
    return escrita;
}

QString SerieNoSped(const QString& modelo, const QString& serie)
{
    const bool eletronico = modelo == modeloNFe || modelo == "57" || modelo == modeloNFCe;
    // "1" becomes "001" in an electronic model; an empty series becomes "0" in the others.
    return serie.trimmed().rightJustified(eletronico ? 3 : 1, u'0');
}

Currency BaseDoIcms(const tEscrit_Itens& item)
{
    return RoundToCurr(2, item.vBcIcms);
}

Currency IcmsDe(const tEscrit_Itens& item)
{
    return std::max(RoundToCurr(2, item.vIcms), Currency());
}
