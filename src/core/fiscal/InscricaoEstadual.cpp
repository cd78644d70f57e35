/*
 * Checks a state registration against a table whose rows pair a state and a pattern with the
 * function for its check digits. `fisco_ValidaInscEstadual` cleans the number and accepts it when
 * one row of the state fits in both respects. The check functions read digits at fixed positions
 * without testing the length, so they rely on the pattern having matched first.
 */
#include "core/fiscal/InscricaoEstadual.h"

#include "core/Documentos.h"
#include "platform/Texto.h"

namespace {

using Digitos = QStringView;

int digito(Digitos ie, qsizetype posicao)
{
    return ie[posicao].digitValue();
}

int ultimo(Digitos ie)
{
    return ie.last().digitValue();
}

/// The leading digits, each times its weight.
int soma(Digitos ie, std::span<const int> pesos)
{
    int total = 0;
    for (size_t i = 0; i < pesos.size(); ++i)
        total += digito(ie, i) * pesos[i];
    return total;
}

int complementoDe10(int total)
{
    // The outer remainder turns a 10 into 0: a total of 43 gives 7, and one of 40 gives 0.
    return (10 - total % 10) % 10;
}

/// Where 11 less the remainder gives 10 or 11, these states keep its last digit.
int digitoSemDezena(int resto)
{
    // A remainder of 0 gives 11 and so 1; a remainder of 1 gives 10 and so 0.
    return (11 - resto) % 10;
}

template <int maiorPeso = 9>
bool umDigito(Digitos ie)
{
    return ultimo(ie) == DigitoModulo11(ie.chopped(1), maiorPeso);
}

template <int maiorPeso = 9>
bool doisDigitos(Digitos ie)
{
    // The first check digit covers what precedes it, and the second covers that first one too.
    return umDigito<maiorPeso>(ie.chopped(1)) && umDigito<maiorPeso>(ie);
}

bool amapa(Digitos ie)
{
    const int numero = ie.chopped(1).toInt();
    const bool segundaFaixa = numero > 3'017'000 && numero <= 3'019'022;
    // `numero` decides what is added to the remainder, and whether a final 0 asks for 1 or 0. In
    // the middle range a remainder of 2 becomes (2 + 9) % 11 = 0 and asks for 1; in the lowest, 6
    // becomes (6 + 5) % 11 = 0 and asks for 0.
    const int parcela = numero <= 3'017'000 ? 5 : segundaFaixa ? 9 : 0;
    const int resto = (RestoModulo11(ie.chopped(1)) + parcela) % 11;
    return ultimo(ie) == (resto == 0 && segundaFaixa ? 1 : resto < 2 ? 0 : 11 - resto);
}

/// The last digit is worked out first, and takes part in the one before it.
bool bahia(Digitos ie)
{
    // The eighth digit from the right is the first of an eight-digit number and the second of a
    // nine-digit one.
    const bool modulo11 = QStringView(u"679").contains(ie[ie.size() - 8]);
    const auto verificador = [&](const QString& base) {
        static constexpr int pesos[] = {9, 8, 7, 6, 5, 4, 3, 2};
        // The weights are aligned to the right, ending in 2: six digits take 7 to 2, and eight
        // take 9 to 2. There are eight weights, so `base` may not be longer.
        return modulo11 ? DigitoModulo11(base) : complementoDe10(soma(base, std::span(pesos).last(base.size())));
    };
    const QString base = ie.chopped(2).toString();
    return ultimo(ie) == verificador(base) && ultimo(ie.chopped(1)) == verificador(base + ie.last());
}

bool goias(Digitos ie)
{
    const int numero = ie.chopped(1).toInt();
    // This one number may end in 0 or in 1.
    if (numero == 11'094'402)
        return ultimo(ie) <= 1;
    if (numero >= 10'103'105 && numero <= 10'119'997 && RestoModulo11(ie.chopped(1)) == 1)
        return ultimo(ie) == 1;
    return umDigito(ie);
}

bool minasGerais(Digitos ie)
{
    // The inserted 0 makes twelve digits and shifts the weights of those after the city's three.
    // It serves only this first check digit; the second is worked out on the number as given.
    const QString base = ie.first(11).toString().insert(3, u'0');
    int total = 0;
    for (int i = 0; i < base.size(); ++i) {
        const int produto = digito(base, i) * (1 + i % 2);
        // A product of two digits counts as their sum: 8 * 2 = 16 adds 7.
        total += produto / 10 + produto % 10;
    }
    return digito(ie, 11) == complementoDe10(total) && umDigito<11>(ie);
}

bool pernambucoAntiga(Digitos ie)
{
    return ultimo(ie) == digitoSemDezena(soma(ie, std::array{5, 4, 3, 2, 1, 9, 8, 7, 6, 5, 4, 3, 2}) % 11);
}

bool rondonia(Digitos ie)
{
    return ultimo(ie) == digitoSemDezena(RestoModulo11(ie.chopped(1)));
}

/// Its first three digits, the city's, are not counted.
bool rondoniaAntiga(Digitos ie)
{
    return rondonia(ie.sliced(3));
}

bool roraima(Digitos ie)
{
    // The remainder is itself the digit, never a 9: 24000000 gives 2 * 1 + 4 * 2 = 10, so the last
    // digit is 1.
    return ultimo(ie) == soma(ie, std::array{1, 2, 3, 4, 5, 6, 7, 8}) % 9;
}

bool saoPauloRural(Digitos ie)
{
    // The check digit is the ninth, and what follows it is not tested here. The digits 01000000
    // give 3, so P010000003000 passes; a remainder of 10 counts as 0.
    return digito(ie, 8) == soma(ie, std::array{1, 3, 4, 5, 6, 7, 8, 10}) % 11 % 10;
}

bool saoPaulo(Digitos ie)
{
    return saoPauloRural(ie) && ultimo(ie) == RestoModulo11(ie.chopped(1), 10) % 10;
}

/// The third and fourth digits, the kind of company, are not counted.
bool tocantinsAntiga(Digitos ie)
{
    return umDigito(ie.toString().remove(2, 2));
}

struct Formato {
    const char* uf;
    const char* padrao; ///< A regular expression for the whole number.
    bool (*confere)(Digitos);
};

// A state with several formats has a row for each, and fitting one is enough. A new row's pattern
// must fix the lengths that its function can read.
const Formato formatos[] = {
    {"AC", R"(01\d{11})", doisDigitos},
    {"AL", R"(24\d{7})", umDigito},
    {"AM", R"(\d{9})", umDigito},
    {"AP", R"(03\d{7})", amapa},
    {"BA", R"(\d{8,9})", bahia},
    {"CE", R"(\d{9})", umDigito},
    {"DF", R"(0[78]\d{11})", doisDigitos},
    {"ES", R"(\d{9})", umDigito},
    {"GO", R"((1[015]|2\d)\d{7})", goias},
    {"MA", R"(12\d{7})", umDigito},
    {"MG", R"(\d{13})", minasGerais},
    {"MS", R"((28|50)\d{7})", umDigito},
    {"MT", R"(\d{9,11})", umDigito},
    {"PA", R"((15|7[5-9])\d{7})", umDigito},
    {"PB", R"(\d{9})", umDigito},
    {"PE", R"(\d{9})", doisDigitos},
    {"PE", R"(\d{14})", pernambucoAntiga},
    {"PI", R"(\d{9})", umDigito},
    {"PR", R"(\d{10})", doisDigitos<7>},
    {"RJ", R"(\d{8})", umDigito<7>},
    {"RN", R"(20\d{7,8})", umDigito<10>},
    {"RO", R"(\d{14})", rondonia},
    {"RO", R"(\d{9})", rondoniaAntiga},
    {"RR", R"(24\d{7})", roraima},
    {"RS", R"(\d{10})", umDigito},
    {"SC", R"(\d{9})", umDigito},
    {"SE", R"(\d{9})", umDigito},
    {"SP", R"(\d{12})", saoPaulo},
    {"SP", R"(P0\d{11})", saoPauloRural},
    {"TO", R"(\d{9})", umDigito},
    {"TO", R"(\d\d(0[123]|99)\d{7})", tocantinsAntiga},
};

} // namespace

bool fisco_ValidaInscEstadual(const QString& inscricao, const QString& uf)
{
    if (inscricao.trimmed().toUpper() == "ISENTO")
        return true;
    // Letters stay in `numero`, because a pattern may ask for the P of São Paulo; the sums use
    // `digitos`.
    const QString numero = inscricao.toUpper().remove(QRegularExpression(R"([\s./-])"));
    const QString digitos = soNumero(numero);
    // Also refuses an empty number, where both counts are 0. Zeros alone would otherwise satisfy
    // sums such as the one in `saoPauloRural`.
    if (digitos.count(u'0') == digitos.size())
        return false;
    return std::ranges::any_of(formatos, [&](const Formato& formato) {
        return uf.trimmed().toUpper() == formato.uf
            && QRegularExpression(QRegularExpression::anchoredPattern(QString(formato.padrao))).match(numero).hasMatch()
            && formato.confere(digitos);
    });
}
