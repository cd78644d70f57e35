/*
 * Works out an item's tax code, CFOP, ICMS and PIS/COFINS from its product's data.
 * `fisco_TributosDaVenda` joins all but the ICMS amounts for a till's line; those come from
 * `fisco_IcmsDoItem`. `simples` switches to the rules of the Simples Nacional.
 */
#include "core/fiscal/TributosDoItem.h"

#include "core/Configuracao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Percentual.h"

#include <QMap>

QString fisco_Origem(const QString& cadastrada)
{
    const QString origem = cadastrada.trimmed();
    // The length is tested too because texts compare by character: "10" would lie between "0" and
    // "8".
    return origem.size() == 1 && origem >= "0" && origem <= "8" ? origem : "0";
}

QString fisco_CodigoDoItem(const IcmsDoProduto& produto, bool simples)
{
    static const QMap<QString, QString> csosn{{SituacaoTributaria::tributada, "102"},
                                              {SituacaoTributaria::isenta, "300"},
                                              {SituacaoTributaria::substituida, "500"}};
    static const QMap<QString, QString> semImposto{{SituacaoTributaria::isenta, "40"},
                                                   {SituacaoTributaria::substituida, "60"}};
    const QString letra = produto.letra.trimmed();
    // A letter that is not in the map gets 400 here, and CST 41 below.
    if (simples)
        return csosn.value(letra, "400");
    // A taxed product of origin 1 gives "120" with a reduced base and "100" without.
    return fisco_Origem(produto.origem)
        + (letra == SituacaoTributaria::tributada ? produto.reducao > 0 ? "20" : "00" : semImposto.value(letra, "41"));
}

IcmsDoItem fisco_IcmsDoItem(const IcmsDoProduto& produto, Currency valor, bool simples)
{
    if (simples || produto.letra.trimmed() != SituacaoTributaria::tributada)
        return {};
    // For 200 with a reduction of 10 and a rate of 18, the base is 180 and the ICMS 32.40. The
    // taxes are taken from this base before it is rounded to cents.
    const Currency base = produto.reducao > 0 ? Currency(valor * (100 - produto.reducao) / 100) : valor;
    return {.base = RoundToCurr(2, base),
            .icms = Percentual(base, produto.aliquota),
            .fcp = Percentual(base, std::max(produto.aliqFcp, Currency()))};
}

int fisco_CfopDoBalcao(const QString& letra)
{
    return letra.trimmed() == SituacaoTributaria::substituida ? 5405 : tConfig::Industria() ? 5101 : 5102;
}

PisCofinsDoItem fisco_PisCofinsDoItem(const PisCofinsDoItem& doProduto, bool simples)
{
    return simples ? PisCofinsDoItem{.cst = "49"} : doProduto;
}

bool ServicoForaDaNota(const QString& tipo, const QString& un, Currency base)
{
    return tipo.trimmed() == TipoDeItem::servico || (un.trimmed() == "SE" && base == 0);
}

TributosDaVenda fisco_TributosDaVenda(const ItemATributar& item, bool simples)
{
    TributosDaVenda tributos{.pisCofins = fisco_PisCofinsDoItem(item.pisCofins, simples)};
    // A service keeps a CFOP of 0 and an empty code, by which `servico()` knows it; its PIS and
    // COFINS are set all the same.
    if (!ServicoForaDaNota(item.tipo, item.un, item.base)) {
        tributos.codigo = fisco_CodigoDoItem(item.icms, simples);
        tributos.cfop = fisco_CfopDoBalcao(item.icms.letra);
    }
    return tributos;
}
