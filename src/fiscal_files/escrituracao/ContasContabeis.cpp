/*
 * Finds the accountant's account for a CFOP in two steps: a fixed table turns the CFOP into a
 * group reference such as "50", and fisco_planocontacontabil gives the account set for that
 * reference. One query and one reader serve both the single lookups and callers that load a
 * store's accounts once and then ask for many CFOPs. When no account is found the answer is 0.
 */
#include "fiscal_files/escrituracao/ContasContabeis.h"

namespace {

// Ties the reference used in the chart of accounts to the CFOPs that are booked under it.
struct Grupo {
    const char* operacaoRef;
    // One space between entries and four digits in each code: contem cuts by position and does not
    // check the format.
    const char* cfops; ///< Single codes and closed ranges.

    bool contem(int cfop) const
    {
        // The first and the last four characters are the limits, so "1100-1102" gives 1100 and
        // 1102, while the single "1111" gives 1111 for both and matches only itself.
        return std::ranges::any_of(QByteArray(cfops).split(' '), [cfop](const QByteArray& faixa) {
            return cfop >= faixa.first(4).toInt() && cfop <= faixa.last(4).toInt();
        });
    }
};

// The search stops at the first group that contains the CFOP, so a code listed twice would go to
// the upper one. References 01 to 23 hold CFOPs that begin with 1 to 3, and 50 to 74 those that
// begin with 5 to 7.
constexpr Grupo grupos[] = {
    {"01",
     "1100-1102 1111 1113 1116-1118 1120-1122 1124-1126 1128 1400-1401 1403 1406-1411 1414-1415 2100-2102 "
     "2111 2113 2116-2118 2120-2122 2124-2126 2400-2401 2403 2406-2411 2414-2415 3100-3102 3126-3127 3500 "
     "3503 3900 3930"},
    {"02", "1150-1154 2150-2154"},
    {"03", "1200-1209 2200-2209 3200-3202 3205-3207 3211"},
    {"04", "1250-1257 2250-2257 3250-3251"},
    {"05", "1300-1306 2300-2306 2351-2356 3300-3301"},
    {"06", "1350-1356 1360 3350-3356"},
    {"07", "1450-1452"},
    {"08", "1500-1501 1503-1506 2500-2501 2503-2506"},
    {"09", "1550-1557 1653 2550-2557 2653 3550-3551 3553 3556 3651-3653"},
    {"10", "1600-1605 1652 1658-1664 2600 2603 2651-2652 2658-2664"},
    {"11", "1903 2903"},
    {"12", "1904 2904"},
    {"13", "1905-1907 2905-2907"},
    {"14", "1908-1909 2908-2909"},
    {"15", "1910 2910"},
    {"16", "1911 2911"},
    {"17", "1912-1913 2912-2913"},
    {"18", "1914 2914"},
    {"19", "1916 2916"},
    {"20", "1917-1919 2917-2919"},
    {"21", "1920-1921 2920-2921"},
    {"22", "1901-1902 1915 1922-1926 1931-1933 1949 2901-2902 2915 2922-2926 2931-2933 2949"},
    {"23", "3949"},
    {"50",
     "5100-5106 5109-5120 5122-5125 5400-5403 5405 5408-5415 6100-6120 6122-6125 6400-6404 6408-6415 "
     "7100-7102 7105-7106 7127 7900 7930"},
    {"51", "5150-5153 5155-5156 6150-6153 6155-6156"},
    {"52", "5200-5202 5205-5210 6200-6202 6205-6210 7200-7202 7205-7207 7210-7211"},
    {"53", "5250-5258 6250-6258 7250-7251"},
    {"54", "5300-5307 6300-6307 7300-7301"},
    {"55", "5350-5357 5359-5360 6350-6357 6359 7350 7358"},
    {"56", "5450-5451 6450-6451"},
    {"57", "5500-5505 6500-6505"},
    {"58", "5550-5557 6550-6557 7550-7551 7553 7556 7651 7654"},
    {"59", "5600-5603 5605-5606 5651-5666 6600 6603 6651-6666"},
    {"60", "7500-7501"},
    {"61", "5902-5903 6902-6903"},
    {"62", "5904 6904"},
    {"63", "5905 6905"},
    {"64", "5906-5907 6906-6907"},
    {"65", "5908-5909 6908-6909"},
    {"66", "5910 6910"},
    {"67", "5911 6911"},
    {"68", "5912-5913 6912-6913"},
    {"69", "5914 6914"},
    {"70", "5916 6916"},
    {"71", "5917-5919 6917-6919"},
    {"72", "5920-5921 6920-6921"},
    {"73", "5901 5915 5922-5929 5931-5933 5949 6901 6915 6922-6929 6931-6933 6949"},
    {"74", "7949"},
};

/// The reference of the group that a CFOP belongs to; null when it is in none.
const char* grupoDo(int cfop)
{
    // A fiscal file asks for each of a year's items.
    static QHash<int, const char*> conhecidos;
    // A CFOP in no group is remembered as null, so the test is whether the key exists and not what
    // it holds.
    if (const auto conhecido = conhecidos.constFind(cfop); conhecido != conhecidos.constEnd())
        return *conhecido;
    const auto* grupo = std::ranges::find_if(grupos, [cfop](const Grupo& g) { return g.contem(cfop); });
    // The pointer leads to a literal of the table, which lasts as long as the program, so the
    // cache can hold it without a copy.
    return conhecidos[cfop] = grupo == std::end(grupos) ? nullptr : grupo->operacaoRef;
}

} // namespace

// Reads every group of the store to pick one, which keeps the choice between the store's account
// and the general one in a single query. For many CFOPs, load the accounts once and use the
// overload that takes them.
int Escrit_ContaContabil(Banco& banco, const QString& operacaoRef, int filial)
{
    return LeContasDosGrupos(banco.AbreSQL(SqlContasDosGrupos({"$1", {filial}}))).value(operacaoRef);
}

int Escrit_GrupoCfop(Banco& banco, int cfop, int filial)
{
    const char* grupo = grupoDo(cfop);
    return grupo ? Escrit_ContaContabil(banco, grupo, filial) : 0;
}

// DISTINCT ON keeps the first row of each operacaoref, so the ORDER BY makes the choice: the
// store's own row comes before the general one, whose codfil is null or 0, and the lowest codigo
// settles a tie. For store 3, a "50" with account 10 under codfil 0 and account 27 under codfil 3
// yields 27. PostgreSQL needs operacaoref to lead the ordering.
Sql SqlContasDosGrupos(const Sql& filial)
{
    return "SELECT DISTINCT ON (operacaoref) operacaoref, codigo FROM fisco_planocontacontabil "
           "WHERE operacaoref <> '' AND coalesce(codfil, 0) IN (0,"
        + filial + ") ORDER BY operacaoref, coalesce(codfil, 0) DESC, codigo";
}

ContasDosGrupos LeContasDosGrupos(const Resultado& contas)
{
    ContasDosGrupos porGrupo;
    // Counts on one row for each group, as the query gives; with repeated ones, insert would let
    // the last replace the others.
    for (const Linha& conta : contas)
        porGrupo.insert(conta["operacaoref"].texto(), conta["codigo"].inteiro());
    return porGrupo;
}

int Escrit_GrupoCfop(const ContasDosGrupos& contas, int cfop)
{
    // value() gives 0 for a key that is not in the hash, so a group without an account needs no
    // test.
    return contas.value(grupoDo(cfop));
}
