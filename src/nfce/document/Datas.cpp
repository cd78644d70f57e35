/*
 * Converts dates and times between the XML form, the Brazilian form and Qt's types. XML texts are
 * read by fixed position, with the year at 0, the month at 5, the day at 8 and the time at 11, and
 * their length tells a date (10 characters) from a date and time with its offset (25). Brazilian
 * texts go through Qt's parser instead. The readers by position share one helper that throws when
 * digits are missing, and the conversions to a moment rely on the hour reader to demand an offset.
 */
#include "nfce/document/Datas.h"

#include "nfce/document/Excecoes.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

const char* const dataInvalida = "Erro na conversão de datas: data inválida";
const char* const horaInvalida = "Erro na conversão de horas: hora inválida";
constexpr int tamanhoDaData = 10;
constexpr int tamanhoComFuso = 25;

QString digitosEm(const QString& texto, int inicio, int tamanho, const char* mensagem)
{
    // mid() answers a shorter text when the input ends early, so the size test catches truncated
    // dates.
    const QString digitos = texto.mid(inicio, tamanho);
    if (digitos.size() != tamanho || !SoTemDigitos(digitos))
        throw EDfeNFCeConvertDateException(mensagem);
    return digitos;
}

QDateTime leDataHoraBrasileira(const QString& texto)
{
    // Qt needs the whole text to match, so the formats are tried in turn. A date alone gives
    // midnight, and single digits such as 1/2/2026 are accepted.
    for (const char* formato : {"d/M/yyyy h:m:s", "d/M/yyyy h:m", "d/M/yyyy"}) {
        if (const QDateTime momento = QDateTime::fromString(texto.simplified(), formato); momento.isValid())
            return momento;
    }
    return {};
}

} // namespace

bool ConfereMascara(const QString& texto, const QString& mascara)
{
    // Ranges of different lengths are unequal, so the mask also fixes the length of the text.
    return std::ranges::equal(texto, mascara, [](QChar letra, QChar molde) {
        switch (molde.unicode()) {
        case '#':
            return letra >= '0' && letra <= '9';
        case '&':
            return letra >= 'a' && letra <= 'z';
        case '@':
            return letra >= 'A' && letra <= 'Z';
        default:
            return letra == molde;
        }
    });
}

bool DataHoraNoFormatoXml(const QString& texto)
{
    // Tests the shape alone: a month 13 passes.
    return ConfereMascara(texto, "####-##-##T##:##:##") || ConfereMascara(texto, "####-##-##T##:##:##-##:##")
        || ConfereMascara(texto, "####-##-##T##:##:##+##:##");
}

bool DataHoraValida(const QString& texto)
{
    const QString aparado = texto.trimmed();
    return aparado.isEmpty() || DataHoraNoFormatoXml(aparado) || leDataHoraBrasileira(aparado).isValid();
}

QString FormataDataHoraXml(const QString& texto)
{
    // A text already in XML form comes back untouched, with its offset if it has one.
    if (DataHoraNoFormatoXml(texto))
        return texto;
    const QDateTime momento = texto.isEmpty() ? Agora() : leDataHoraBrasileira(texto);
    if (!momento.isValid())
        throw EDfeNFCeConvertDateException(dataInvalida);
    return momento.toString("yyyy-MM-dd'T'hh:mm:ss");
}

int AnoDaData(const QString& data)
{
    return digitosEm(data, 0, 4, "Erro na conversão de datas: ano inválido").toInt();
}

int MesDaData(const QString& data)
{
    return digitosEm(data, 5, 2, "Erro na conversão de datas: mês inválido").toInt();
}

int DiaDaData(const QString& data)
{
    return digitosEm(data, 8, 2, "Erro na conversão de datas: dia inválido").toInt();
}

QDate ConverteData(const QString& data)
{
    // QDate refuses days that the calendar lacks, such as 2026-02-30, which the digit readers let
    // through.
    const QDate dia{AnoDaData(data), MesDaData(data), DiaDaData(data)};
    if (!dia.isValid())
        throw EDfeNFCeConvertDateException(dataInvalida);
    return dia;
}

QDateTime InstanteXml(const QString& dataHora)
{
    const QDateTime instante = QDateTime::fromString(dataHora.trimmed(), Qt::ISODate);
    // Qt would read a time without an offset as local time. HoraXmlParaTexto prevents that by
    // throwing unless there are 25 characters, and its empty answer for a blank text is refused
    // here.
    if (HoraXmlParaTexto(dataHora).isEmpty() || !instante.isValid())
        throw EDfeNFCeConvertDateException(horaInvalida);
    return instante;
}

QString NoFusoDe(const QString& dataHora, const QString& outra)
{
    if (outra.size() != tamanhoComFuso)
        return dataHora;
    // With -04:00 in the other text, 2026-12-31T23:59:59-03:00 becomes 2026-12-31T22:59:59-04:00.
    // The offset is copied as text from the other's last six characters.
    const QDateTime momento = InstanteXml(dataHora).toOffsetFromUtc(InstanteXml(outra).offsetFromUtc());
    return momento.toString("yyyy-MM-dd'T'hh:mm:ss") + outra.right(6);
}

QString DataXmlParaTexto(const QString& data)
{
    const QString texto = data.trimmed();
    if (texto.isEmpty())
        return {};
    if (texto.size() != tamanhoDaData && texto.size() != tamanhoComFuso)
        throw EDfeNFCeConvertDateException(dataInvalida);
    const int ano = AnoDaData(texto);
    const int mes = MesDaData(texto);
    const QString dia = ComZeros(2, DiaDaData(texto)) + '/' + ComZeros(2, mes) + '/' + ComZeros(4, ano);
    return texto.size() == tamanhoDaData ? dia : dia + ' ' + texto.mid(11, 8);
}

QString HoraXmlParaTexto(const QString& dataHora)
{
    const QString texto = dataHora.trimmed();
    if (texto.isEmpty())
        return {};
    if (texto.size() != tamanhoComFuso)
        throw EDfeNFCeConvertDateException(horaInvalida);
    return QStringList{digitosEm(texto, 11, 2, "Erro na conversão de horas: Hora inválida"),
                       digitosEm(texto, 14, 2, "Erro na conversão de horas: minuto inválido"),
                       digitosEm(texto, 17, 2, "Erro na conversão de horas: segundo inválido")}
        .join(':');
}

QString DataDoAAMM(const QString& aamm)
{
    // The century is fixed at 20, and the digits are taken unchecked.
    return "20" + aamm.left(2) + '-' + aamm.mid(2, 2) + "-01";
}
