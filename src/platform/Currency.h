#pragma once

#include <QString>

#include <compare>
#include <concepts>
#include <cstdint>
#include <optional>

/// An amount or a quantity, exact to four decimals. Overflow and division by zero throw `Erro`.
///
/// A product or quotient is an exact `Fracao` until it is stored or rounded, so a formula is rounded once, at its end:
/// `RoundToCurr(2, valor * desconto / total)`.
class Currency {
public:
    static constexpr std::int64_t escala = 10'000;

    constexpr Currency() = default;
    constexpr Currency(int unidades)
        : m_bruto(unidades * escala)
    {
    }
    Currency(std::floating_point auto) = delete;

    /// From a count of ten-thousandths.
    static constexpr Currency deBruto(std::int64_t bruto)
    {
        Currency valor;
        valor.m_bruto = bruto;
        return valor;
    }

    /// From digits with an implied point, as fiscal files and devices write them: (1234, 2) is 12.34.
    static Currency deInteiro(std::int64_t digitos, int decimais);

    /// Reads "-1234.56", as SQL, XML and dBASE write it; decimals past the fourth are rounded.
    static std::optional<Currency> deTexto(QStringView texto);

    constexpr std::int64_t bruto() const { return m_bruto; }

    /// The whole units, cut towards zero.
    constexpr std::int64_t inteiro() const { return m_bruto / escala; }

    /// The rounded digits without the point: 12.345 with 2 decimals is 1235.
    std::int64_t paraInteiro(int decimais) const;

    /// "-1234.56": rounded to the decimals, with a point and no thousands mark.
    QString texto(int decimais = 4) const;

    Currency abs() const { return m_bruto < 0 ? -*this : *this; }
    Currency operator-() const { return Currency() - *this; }
    Currency& operator+=(Currency outro);
    Currency& operator-=(Currency outro);
    friend Currency operator+(Currency a, Currency b) { return a += b; }
    friend Currency operator-(Currency a, Currency b) { return a -= b; }
    friend constexpr auto operator<=>(Currency, Currency) = default;

private:
    std::int64_t m_bruto = 0;
};

/// The exact value of a formula under way. It becomes a `Currency` by rounding to four decimals.
class Fracao {
public:
    explicit Fracao(Currency valor);
    explicit Fracao(std::integral auto unidades)
        : m_numerador(unidades)
    {
    }

    /// Halves go away from zero.
    Currency arredonda(int decimais) const;
    Currency trunca(int decimais) const;
    operator Currency() const { return arredonda(4); }

    Fracao operator-() const { return {-m_numerador, m_denominador}; }
    Fracao mais(const Fracao& outra) const;
    Fracao vezes(const Fracao& outra) const;
    Fracao sobre(const Fracao& outra) const;
    std::strong_ordering compara(const Fracao& outra) const;

private:
    Fracao(__int128 numerador, __int128 denominador);

    __int128 m_numerador;
    __int128 m_denominador = 1;
};

template <class T>
concept Exato = std::same_as<T, Currency> || std::same_as<T, Fracao>;
template <class T>
concept Operando = Exato<T> || std::integral<T>;
template <class A, class B>
concept ComFracao = std::same_as<A, Fracao> || std::same_as<B, Fracao>;

template <Operando A, Operando B>
Fracao operator*(const A& a, const B& b)
{
    return Fracao(a).vezes(Fracao(b));
}

template <Operando A, Operando B>
Fracao operator/(const A& a, const B& b)
{
    return Fracao(a).sobre(Fracao(b));
}

template <Operando A, Operando B>
Fracao operator+(const A& a, const B& b) requires ComFracao<A, B>
{
    return Fracao(a).mais(Fracao(b));
}

template <Operando A, Operando B>
Fracao operator-(const A& a, const B& b) requires ComFracao<A, B>
{
    return Fracao(a).mais(-Fracao(b));
}

template <Operando B>
std::strong_ordering operator<=>(const Fracao& a, const B& b)
{
    return a.compara(Fracao(b));
}

template <Operando B>
bool operator==(const Fracao& a, const B& b)
{
    return a.compara(Fracao(b)) == 0;
}

/// Rounds to 0 to 4 decimals, halves away from zero.
Currency RoundToCurr(int decimais, const Exato auto& valor)
{
    return Fracao(valor).arredonda(decimais);
}

/// Drops what lies past the decimals.
Currency TruncToCurr(int decimais, const Exato auto& valor)
{
    return Fracao(valor).trunca(decimais);
}

/// An exact amount in the code: `39.90_rs`.
consteval Currency operator""_rs(const char* digitos)
{
    std::int64_t bruto = 0;
    std::int64_t peso = Currency::escala;
    bool nosDecimais = false;
    for (; *digitos; ++digitos) {
        if (*digitos == '.') {
            nosDecimais = true;
        } else if (*digitos != '\'') {
            bruto = bruto * 10 + (*digitos - '0');
            peso /= nosDecimais ? 10 : 1;
        }
    }
    if (peso == 0)
        throw "a Currency has at most four decimals";
    return Currency::deBruto(bruto * peso);
}
