/*
 * Validates and formats Brazilian document numbers and product codes, and works out ages. The CPF
 * and CNPJ tests rest on one modulo-11 routine, which differs between them only in length and
 * greatest weight; product codes use modulo 10. The formatters don't validate: they go by the
 * count of digits alone.
 */
#include "core/Documentos.h"

#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

bool terminaEmDoisDigitos(const QString& texto, int tamanho, int maiorPeso)
{
    const QString digitos = soNumero(texto);
    // The length test comes first, so digitos[0] is never read from an empty text.
    if (digitos.size() != tamanho || digitos.count(digitos[0]) == tamanho)
        return false;
    // The next-to-last digit checks all those before it, and the last one also covers that first
    // check digit. For a CPF these are the first 9 digits, then the first 10.
    return std::ranges::all_of(std::array{tamanho - 2, tamanho - 1}, [&](int posicao) {
        return DigitoModulo11(digitos.left(posicao), maiorPeso) == digitos[posicao].digitValue();
    });
}

/// The text's digits in place of the mask's nines, when they are as many.
QString comMascara(const QString& texto, QString mascara)
{
    const QString digitos = soNumero(texto);
    if (digitos.size() != mascara.count(u'9'))
        return texto;
    auto proximo = digitos.begin();
    for (QChar& letra : mascara) {
        if (letra == u'9')
            letra = *proximo++;
    }
    return mascara;
}

} // namespace

bool ValidaCPF(const QString& texto)
{
    // With a greatest weight of 11, the ten digits at most take weights 2 to 11 and never start
    // again; a CNPJ's weights go back to 2 after 9.
    return terminaEmDoisDigitos(texto, 11, 11);
}

bool ValidaCNPJ(const QString& texto)
{
    return terminaEmDoisDigitos(texto, 14, 9);
}

bool ValidaCPFCNPJ(const QString& texto)
{
    return ValidaCPF(texto) || ValidaCNPJ(texto);
}

QString FormataCPFCNPJ(const QString& texto)
{
    // At most one mask applies: a text formatted as a CPF still has 11 digits, so the outer call,
    // which wants 14, returns it untouched.
    return comMascara(comMascara(texto, "999.999.999-99"), "99.999.999/9999-99");
}

QString FormataCEP(const QString& texto)
{
    return comMascara(texto, "99.999-999");
}

int digitoVerificadorEan(QStringView digitos)
{
    int soma = 0;
    // Weights alternate 3, 1, 3... from the right, so the length doesn't matter. For "7891000" the
    // sum is 1 + 27 + 8 + 21 = 57, and the digit is 3.
    for (qsizetype i = 0; i < digitos.size(); ++i)
        soma += digitos[digitos.size() - 1 - i].digitValue() * (i % 2 == 0 ? 3 : 1);
    // The outer remainder turns 10 into 0 when the sum is a multiple of ten.
    return (10 - soma % 10) % 10;
}

QString CompletaDigitoEan(const QString& digitos)
{
    return digitos + QString::number(digitoVerificadorEan(digitos));
}

bool ValidaEan(const QString& codigo)
{
    if (!SoTemDigitos(codigo) || !QList<qsizetype>{8, 12, 13, 14}.contains(codigo.size()))
        return false;
    // Taking the last 13 digits first skips the leading digit of a 14-digit code, so the country
    // prefix is found in both lengths.
    const QString pais = codigo.right(13).left(3);
    return (codigo.size() < 13 || pais == u"789" || pais == u"790") && CompletaDigitoEan(codigo.chopped(1)) == codigo;
}

int RestoModulo11(QStringView digitos, int maiorPeso)
{
    int soma = 0;
    // The greatest weight must be above 1, as it less one is the divisor here. With 9, the ninth
    // digit from the right has weight 2 again.
    for (int i = 0; i < digitos.size(); ++i)
        soma += digitos[digitos.size() - 1 - i].digitValue() * (2 + i % (maiorPeso - 1));
    return soma % 11;
}

int DigitoModulo11(QStringView digitos, int maiorPeso)
{
    const int resto = RestoModulo11(digitos, maiorPeso);
    return resto < 2 ? 0 : 11 - resto;
}

int CalculaIdade(QDate nascimento)
{
    const QDate hoje = Hoje();
    const int anos = hoje.year() - nascimento.year();
    // One year less until this year's birthday comes. Someone born on 29 February completes the
    // year on the 28th when there is no 29th, as addYears falls back to that day.
    return nascimento.addYears(anos) > hoje ? anos - 1 : anos;
}
