/*
 * Translates between a state's two letters and its IBGE code by searching one table in either
 * direction.
 */
#include "core/fiscal/Estados.h"

#include "core/Operador.h"

namespace {

// Each abbreviation and each code occurs once, so the order of the rows affects neither search.
constexpr std::pair<QStringView, int> estados[] = {
    {u"AC", 12}, {u"AL", 27}, {u"AM", 13}, {u"AP", 16}, {u"BA", 29}, {u"CE", 23}, {u"DF", 53}, {u"ES", 32}, {u"GO", 52},
    {u"MA", 21}, {u"MT", 51}, {u"MS", 50}, {u"MG", 31}, {u"PA", 15}, {u"PB", 25}, {u"PR", 41}, {u"PE", 26}, {u"PI", 22},
    {u"RN", 24}, {u"RS", 43}, {u"RJ", 33}, {u"RO", 11}, {u"RR", 14}, {u"SC", 42}, {u"SE", 28}, {u"SP", 35}, {u"TO", 17},
};

} // namespace

int CodigoIbgeUF(const QString& uf)
{
    for (const auto& [sigla, codigo] : estados) {
        // Spaces around the abbreviation are ignored but case is not: " SP " gives 35, while "sp"
        // gives the warning and 0.
        if (sigla == uf.trimmed())
            return codigo;
    }
    MsgAtencao("Estado desconhecido na tabela interna do IBGE: '" + uf + "'.");
    return 0;
}

QString UFDoCodigoIbge(int codigo)
{
    for (const auto& [sigla, ibge] : estados) {
        if (ibge == codigo)
            return sigla.toString();
    }
    MsgAtencao(QString("Estado desconhecido na tabela interna do IBGE com código %1.").arg(codigo));
    return {};
}
