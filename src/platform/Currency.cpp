/*
 * Does exact decimal arithmetic: a `Currency` is a 64-bit count of ten-thousandths, and a `Fracao`
 * is a fraction of two 128-bit integers. Sums and products run in 128 bits and are checked when
 * they narrow to 64, so a result out of range throws, or gives no value in `deTexto`. Rounding
 * lies in `divideArredondando` alone. The private constructor of `Fracao` reduces the fraction and
 * makes its denominator positive, which rounding and comparison rely on.
 */
#include "platform/Currency.h"

#include "platform/Erro.h"

#include <algorithm>
#include <limits>
#include <numeric>

namespace {

using Largo = __int128;

[[noreturn]] void estouro()
{
    throw Erro("Valor numérico fora dos limites.");
}

Largo produto(Largo a, Largo b)
{
    Largo resultado;
    if (__builtin_mul_overflow(a, b, &resultado))
        estouro();
    return resultado;
}

Largo soma(Largo a, Largo b)
{
    Largo resultado;
    if (__builtin_add_overflow(a, b, &resultado))
        estouro();
    return resultado;
}

bool cabe(Largo valor)
{
    // The range is symmetric and leaves out the lowest 64-bit value, so a checked value can be
    // negated or given to `std::abs` without overflow.
    constexpr Largo limite = std::numeric_limits<std::int64_t>::max();
    return valor >= -limite && valor <= limite;
}

std::int64_t estreita(Largo valor)
{
    if (!cabe(valor))
        estouro();
    return static_cast<std::int64_t>(valor);
}

Largo potenciaDeDez(int expoente)
{
    // A negative exponent gives 1; from 10^39 on the product throws.
    Largo potencia = 1;
    while (expoente-- > 0)
        potencia = produto(potencia, 10);
    return potencia;
}

Largo divideArredondando(Largo numerador, Largo denominador)
{
    // The denominator must be positive. Division cuts towards zero, so the size of the remainder
    // decides the step away from it. Comparing with `denominador - resto` finds a half without
    // doubling, which could overflow. For -25 over 10 the remainder is 5, and -2 becomes -3.
    const Largo resto = numerador < 0 ? -(numerador % denominador) : numerador % denominador;
    const int ajuste = resto >= denominador - resto ? 1 : 0;
    return numerador / denominador + (numerador < 0 ? -ajuste : ajuste);
}

} // namespace

Currency Currency::deInteiro(std::int64_t digitos, int decimais)
{
    // Scaling comes before dividing, so digits past the fourth decimal round: (123456, 5) gives
    // 12346 ten-thousandths.
    return deBruto(estreita(divideArredondando(produto(digitos, escala), potenciaDeDez(decimais))));
}

std::optional<Currency> Currency::deTexto(QStringView texto)
{
    texto = texto.trimmed();
    const bool negativo = texto.startsWith(u'-');
    if (negativo || texto.startsWith(u'+'))
        texto = texto.mid(1);

    // A fifth decimal is all that rounding needs.
    constexpr int decimaisLidos = 5;
    Largo digitos = 0;
    int decimais = 0;
    bool temPonto = false;
    for (const QChar letra : texto) {
        if (letra == u'.' && !temPonto) {
            temPonto = true;
        } else if (letra < u'0' || letra > u'9' || !cabe(digitos / 10)) {
            // Testing `digitos` before it grows keeps it far below the 128-bit limit however long
            // the text is. Decimals past the fifth are still checked to be digits, then dropped.
            return std::nullopt;
        } else if (decimais < decimaisLidos) {
            digitos = digitos * 10 + (letra.unicode() - u'0');
            decimais += temPonto;
        }
    }
    // Brings the digits to five decimals and rounds the fifth away: "12.3" is 123 * 10^4 / 10 =
    // 123000, and "12.34567" is 1234567 / 10, rounded to 123457.
    const Largo bruto = divideArredondando(digitos * potenciaDeDez(decimaisLidos - decimais), 10);
    // Refuses a text without digits: empty, a sign alone or a point alone.
    if (texto.size() == (temPonto ? 1 : 0) || !cabe(bruto))
        return std::nullopt;
    return deBruto(static_cast<std::int64_t>(negativo ? -bruto : bruto));
}

std::int64_t Currency::paraInteiro(int decimais) const
{
    return estreita(divideArredondando(produto(m_bruto, potenciaDeDez(decimais)), escala));
}

QString Currency::texto(int decimais) const
{
    const int guardados = std::clamp(decimais, 0, 4);
    const std::int64_t digitos = paraInteiro(guardados);
    // The padding keeps a zero before the point: 0.05 with 2 decimals has the digits "5", padded
    // to "005" and then "0.05". Decimals past the fourth are zeros added at the end.
    QString texto = QString::number(std::abs(digitos)).rightJustified(guardados + 1, u'0');
    if (guardados > 0)
        texto.insert(texto.size() - guardados, u'.').append(QString(decimais - guardados, u'0'));
    // The sign comes from the rounded digits, so -0.001 with 2 decimals is "0.00" without a minus.
    return digitos < 0 ? texto.prepend(u'-') : texto;
}

Currency& Currency::operator+=(Currency outro)
{
    m_bruto = estreita(Largo(m_bruto) + outro.m_bruto);
    return *this;
}

Currency& Currency::operator-=(Currency outro)
{
    m_bruto = estreita(Largo(m_bruto) - outro.m_bruto);
    return *this;
}

Fracao::Fracao(Currency valor)
    : Fracao(valor.bruto(), Currency::escala)
{
}

Fracao::Fracao(Largo numerador, Largo denominador)
{
    if (denominador == 0)
        throw Erro("Divisão por zero.");
    // The divisor takes the denominator's sign: 6 over -4 is divided by -2 and becomes -3 over 2.
    const Largo comum = std::gcd(numerador, denominador) * (denominador < 0 ? -1 : 1);
    m_numerador = numerador / comum;
    m_denominador = denominador / comum;
}

Currency Fracao::arredonda(int decimais) const
{
    decimais = std::clamp(decimais, 0, 4);
    const Largo digitos = divideArredondando(produto(m_numerador, potenciaDeDez(decimais)), m_denominador);
    return Currency::deInteiro(estreita(digitos), decimais);
}

Currency Fracao::trunca(int decimais) const
{
    decimais = std::clamp(decimais, 0, 4);
    return Currency::deInteiro(estreita(produto(m_numerador, potenciaDeDez(decimais)) / m_denominador), decimais);
}

Fracao Fracao::mais(const Fracao& outra) const
{
    // The least common denominator keeps the products small, which puts off overflow: 1/4 + 1/6 is
    // (1 * 3 + 1 * 2) / (2 * 6) = 5/12.
    const Largo comum = std::gcd(m_denominador, outra.m_denominador);
    return {soma(produto(m_numerador, outra.m_denominador / comum), produto(outra.m_numerador, m_denominador / comum)),
            produto(m_denominador / comum, outra.m_denominador)};
}

Fracao Fracao::vezes(const Fracao& outra) const
{
    return {produto(m_numerador, outra.m_numerador), produto(m_denominador, outra.m_denominador)};
}

Fracao Fracao::sobre(const Fracao& outra) const
{
    // Dividing by zero puts a zero in the denominator, and the constructor throws.
    return {produto(m_numerador, outra.m_denominador), produto(m_denominador, outra.m_numerador)};
}

std::strong_ordering Fracao::compara(const Fracao& outra) const
{
    // With a positive denominator, the sign of the difference is the order. The subtraction can
    // overflow, so a comparison may throw.
    return mais(-outra).m_numerador <=> 0;
}
