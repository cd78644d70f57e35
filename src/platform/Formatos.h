#pragma once

#include "platform/Currency.h"

#include <QDateTime>
#include <QString>

// Brazilian formats, whatever the machine's locale.

/// "1.234,56". Zero decimals means the currency's two; `truncar` cuts instead of rounding.
QString CurrToStr2(Currency valor, int decimais = 0, bool truncar = false);

/// As `CurrToStr2`, but a whole value has no decimals: "3", "0,355".
QString fCurrStr(int decimais, Currency valor);

/// "12,5": as few decimals as the value needs, and no thousands mark.
QString CurrToStr(Currency valor);

/// Reads "1.234,56" or "10%"; a text that is no number gives 0.
Currency StrToCurr2(const QString& texto);

/// As `StrToCurr2`, but tells a text that is no number from zero.
std::optional<Currency> TentaStrToCurr(const QString& texto);

/// A text that is no number gives 0.
int StrToInt2(QStringView texto);

/// A blank text gives 0; any other that is no number throws.
int StrToIntEstrito(QStringView texto);

QString FormataData(QDate data);                   ///< "31/12/2026"; empty for no date.
QString FormataHora(QTime hora);                   ///< "23:59:59"
QString FormataDataHora(const QDateTime& momento); ///< "31/12/2026 23:59:59"

/// Reads "31/12/2026"; anything else gives an invalid date.
QDate LeData(const QString& texto);

QString RetornarMes(int mes);    ///< 1 is "Janeiro".
QString RetornarSemana(int dia); ///< 1 is "Domingo".
