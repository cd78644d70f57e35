/*
 * Writes the dates, times, amounts and check digit of an electronic invoice as text, and tells
 * whether a key carries a given CNPJ.
 */
#include "core/fiscal/TextosNFe.h"

#include "core/Documentos.h"
#include "platform/Erro.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

QString CalculaDigitoChaveNFe(const QString& digitos)
{
    return soNumero(digitos) == digitos ? QString::number(DigitoModulo11(digitos)) : "X";
}

bool ChaveNFeSemCnpj(const QString& cnpj, const QString& chave)
{
    const QString digitos = soNumero(cnpj);
    // A CNPJ without digits matches no key, so it answers true.
    return digitos.isEmpty() || !chave.contains(digitos);
}

QString DataHoraNFe(const QDateTime& momento)
{
    const QDateTime local = momento.toLocalTime();
    // Midnight of 1900-01-01 stands for a date left empty.
    const bool dataVazia = local.date() == QDate(1900, 1, 1) && local.time() == QTime(0, 0);
    if (!local.isValid() || dataVazia)
        return {};
    const int fuso = local.offsetFromUtc();
    // The sign is written apart, so an offset of -10800 seconds becomes "-" and "03:00".
    return DataNFe(local.date()) + u'T' + HoraNFe(local.time()) + (fuso < 0 ? u'-' : u'+')
        + QTime(0, 0).addSecs(std::abs(fuso)).toString("HH:mm");
}

QString HoraNFe(QTime hora)
{
    return FormataHora(hora);
}

QString DataNFe(QDate data)
{
    return data.toString(Qt::ISODate);
}

QString DataAtualNFe()
{
    return DataNFe(Hoje());
}

QString ValorNFe(int decimais, Currency valor)
{
    // Rounding comes before the test of the sign: -0.004 with two decimals becomes 0 and is
    // accepted.
    const Currency arredondado = RoundToCurr(decimais, valor);
    if (arredondado < 0)
        throw Erro("Valor negativo não é aceito no documento fiscal: " + CurrToStr2(valor, decimais) + ".");
    return arredondado.texto(decimais);
}
