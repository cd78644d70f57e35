#pragma once

#include "platform/Currency.h"

#include <QDateTime>

/// What stands between the first opening tag and its closing tag, both given without ">" and found in any case:
/// `ExtraiTag(xml, "<cStat", "</cStat")`.
QString ExtraiTag(const QString& texto, const QString& abertura, const QString& fecho);

/// Letters without their accents, digits, blanks and "-./_"; all else is dropped.
QString RemoveCaracteresInvalidos(const QString& texto);

/// A product's name, which also keeps ",+%*:()" and writes "½" as "1/2".
QString NomeDoProdutoNaNota(const QString& nome);

/// A text on one line, without the characters that the layout refuses.
QString TextoDaNota(const QString& texto);

/// "1234.50"; zero decimals means two.
QString FormataDecimalXml(int decimais, Currency valor);

/// The eight digits of an access key that are made from the time of day.
QString GeraCodigoNumerico(QTime hora);

/// "2026-12-31T23:59:59-03:00": the local time with this machine's UTC offset.
QString DataHoraXml(const QDateTime& momento);

/// The local time of such a text; invalid when it is none.
QDateTime LeDataHoraXml(const QString& texto);
