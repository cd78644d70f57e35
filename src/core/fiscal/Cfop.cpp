/*
 * Classifies CFOPs, the codes of fiscal operations, and ANP fuel codes, by fixed lists or by their
 * last digits. `CfopDeVenda` works by exclusion: a code found in none of its four lists counts as
 * a sale, so a code left out of them changes what is taken for one. `ItemComPartilha` builds on
 * that answer. The lists are searched by value, so neither their order nor a code repeated in
 * another list affects the tests.
 */
#include "core/fiscal/Cfop.h"

#include "core/fiscal/SituacaoTributaria.h"

namespace {

// These codes are not sales, and they are also the ones shown in `AvisoDeDevolucaoMista`, in this
// order. `CfopSemPagamento` does not read this list: 5202 is a return yet not without payment,
// while 1202 is both, as it also stands in `outrasSemPagamento`.
const QList<int> devolucoes{1201, 1202, 1203, 1204, 1208, 1209, 1410, 1411, 1503, 1504, 1505, 1506, 1553, 1660, 1661,
                            1662, 1903, 1918, 1919, 2201, 2202, 2203, 2204, 2208, 2209, 2410, 2411, 2503, 2504, 2505,
                            2506, 2553, 2660, 2661, 2662, 2903, 2918, 2919, 3201, 3202, 3211, 3503, 3553, 5201, 5202,
                            5208, 5209, 5210, 5410, 5411, 5412, 5413, 5503, 5553, 5555, 5556, 5660, 5661, 5662, 5918,
                            5919, 5921, 6201, 6202, 6208, 6209, 6210, 6410, 6411, 6412, 6413, 6503, 6553, 6555, 6556,
                            6660, 6661, 6662, 6918, 6919, 6921, 7201, 7202, 7210, 7211, 7553, 7556};

const QList<int> retornos{1414, 1415, 1451, 1452, 1554, 1664, 1902, 1903, 1904, 1906, 1907, 1909, 1913,
                          1914, 1916, 1921, 1925, 2414, 2415, 2554, 2664, 2902, 2903, 2904, 2906, 2907,
                          2909, 2913, 2914, 2916, 2921, 2925, 5664, 5665, 5902, 5903, 5906, 5907, 5909};

// Read by both `CfopSemPagamento` and `CfopDeVenda`, so a code added here stops being a sale and
// needs no payment either.
const QList<int> remessas{5414, 5415, 5451, 5501, 5502, 5504, 5505, 5554, 5657, 5663, 5666, 5901, 5904,
                          5905, 5908, 5910, 5911, 5912, 5914, 5915, 5917, 5920, 5923, 5924, 5934, 6414,
                          6415, 6501, 6502, 6504, 6505, 6554, 6657, 6663, 6666, 6901, 6904, 6905, 6908,
                          6910, 6911, 6912, 6914, 6915, 6917, 6920, 6923, 6924, 6934, 5152};

/// Gifts, purchases, services taken and returns of sales.
const QList<int> outrasSemPagamento{1101, 1102, 1111, 1113, 1116, 1117, 1118, 1120, 1121, 1122, 1124, 1125, 1126,
                                    1128, 1201, 1202, 1203, 1204, 1251, 1401, 1403, 1407, 1410, 1411, 1556, 1651,
                                    1652, 1653, 1660, 1661, 1662, 1910, 1922, 1933, 2101, 2102, 2111, 2113, 2116,
                                    2117, 2118, 2120, 2121, 2122, 2124, 2125, 2126, 2128, 2201, 2202, 2251, 2401,
                                    2403, 2407, 2410, 2411, 2556, 2651, 2652, 2653, 2660, 2661, 2662, 2910, 2922,
                                    2933, 3101, 3102, 3126, 3128, 3251, 3556, 3651, 3652, 3653, 5910, 6910};

// Only `CfopDeVenda` reads these: they are no sales, yet `CfopSemPagamento` answers false for
// them.
const QList<int> semPartilha{6552, 6922, 6929};

const QList<int> combustiveis{1651, 1652, 1653, 1658, 1659, 1660, 1661, 1662, 1663, 1664, 2651, 2652, 2653, 2658, 2659,
                              2660, 2661, 2662, 2663, 2664, 3651, 3652, 3653, 5651, 5652, 5653, 5654, 5655, 5656, 5657,
                              5658, 5659, 5660, 5661, 5662, 5663, 5664, 5665, 5666, 5667, 6651, 6652, 6653, 6654, 6655,
                              6656, 6657, 6658, 6659, 6660, 6661, 6662, 6663, 6664, 6665, 6666, 6667, 7651, 7654, 7667};

const QList<int> anpComRepasse{210203001, 320101001, 320101002, 320102002, 320102001, 320102003, 820101032, 820101027,
                               820101004, 820101005, 820101022, 820101031, 820101030, 820101018, 820101020, 820101021,
                               420105001, 420101005, 420101004, 420102005, 820101003, 820101012, 420106002, 830101001,
                               420301004, 420202001, 420301001, 510101002, 510102002, 510201001, 510201003, 510301003,
                               510103001, 510301001, 820101026, 320102005, 320201001, 320103001, 220102001, 320301001,
                               320103002, 820101019, 820101014, 820101006, 820101016, 820101015, 820101025, 820101017,
                               820101013, 420102004, 420104001, 820101033, 820101034, 420106001, 820101011, 510102001,
                               420301002, 410103001, 410101001, 410102001, 430101004, 51010100};

} // namespace

bool CfopDeSubstituicao(int cfop)
{
    // Takes the hundreds digit, whatever the group in front: 5405 gives 54, then 4, and is
    // accepted; 5102 gives 1.
    return cfop / 100 % 10 == 4;
}

bool CfopDevolveMercadoria(int cfop)
{
    // Only the last three digits count, so 1202, 5202 and 6202 all pass.
    return cfop % 1000 == 202 || cfop % 1000 == 411;
}

const QList<int>& CfopsDeDevolucao()
{
    return devolucoes;
}

const QList<int>& CfopsDeCompraDevolvida()
{
    // These are endings without the group digit, so a full code must be reduced before it is
    // sought here: 5202 % 1000 gives 202.
    static const QList<int> finais{201, 202, 410, 411};
    return finais;
}

QString AvisoDeDevolucaoMista()
{
    // Built from the list itself, so that the message names the same codes as `CfopsDeDevolucao`.
    QStringList aceitos;
    for (const int cfop : devolucoes)
        aceitos << QString::number(cfop);
    return "Foi encontrado item em operação de Devolução/Retorno no lançamento da Nota.\n\n"
           "Para Devolução/Retorno somente os CFOPs serão aceitos: \n"
        + aceitos.join(u',') + ".";
}

bool CfopSemPagamento(int cfop)
{
    // Needs the full four digits: 5901 is found among `remessas`, but 901 is in no list.
    return retornos.contains(cfop) || remessas.contains(cfop) || outrasSemPagamento.contains(cfop);
}

bool CfopDeVenda(int cfop)
{
    const auto outra = [](int inteiro) {
        return devolucoes.contains(inteiro) || retornos.contains(inteiro) || remessas.contains(inteiro)
            || semPartilha.contains(inteiro);
    };
    if (cfop >= 1000)
        return !outra(cfop);
    // A code below 1000 came without its group digit, so it is tried in each group and is a sale
    // only if none of them excludes it. 102 passes in all six; 202 fails at 1202. 929 fails
    // because of 6929, although 5929 in full counts as a sale.
    return std::ranges::none_of(std::array{1, 2, 3, 5, 6, 7}, [&](int grupo) { return outra(grupo * 1000 + cfop); });
}

bool ItemComPartilha(int cfop, const QString& cst, bool simples)
{
    // Both conditions must hold: an item under 5202 fails the first whatever its CST, and an
    // exempt one under 5102 fails the second.
    return CfopDeVenda(cfop) && !fisco_IsentoDeIcms(cst, simples);
}

bool CfopDeCombustivel(int cfop)
{
    return combustiveis.contains(cfop);
}

bool CombustivelComRepasse(const QString& codigoAnp)
{
    // A text that is empty or not a number converts to 0, which is not in the list, so the answer
    // is false. The nine-digit codes fit in an int.
    return anpComRepasse.contains(codigoAnp.toInt());
}
