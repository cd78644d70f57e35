#pragma once

#include <QDateTime>

// Dates and times as the notes write them: "2026-12-31" and "2026-12-31T23:59:59-03:00".
// A text that does not convert throws `EDfeNFCeConvertDateException`.

/// In the mask "#" is a digit, "&" a small letter, "@" a capital, and any other character itself.
bool ConfereMascara(const QString& texto, const QString& mascara);

bool DataHoraNoFormatoXml(const QString& texto);

/// Blank, in XML form, or in Brazilian form.
bool DataHoraValida(const QString& texto);

/// The XML form, less the UTC offset, of a Brazilian date and time, or of now for an empty text.
QString FormataDataHoraXml(const QString& texto);

int AnoDaData(const QString& data);
int MesDaData(const QString& data);
int DiaDaData(const QString& data);
QDate ConverteData(const QString& data);

/// The moment that a date and time with its UTC offset stands for.
QDateTime InstanteXml(const QString& dataHora);

/// The same moment, written with the UTC offset that the other text has; unchanged when that has none.
QString NoFusoDe(const QString& dataHora, const QString& outra);

QString DataXmlParaTexto(const QString& data);     ///< "31/12/2026" or "31/12/2026 23:59:59"; blank stays empty.
QString HoraXmlParaTexto(const QString& dataHora); ///< "23:59:59"; blank stays empty.
QString DataDoAAMM(const QString& aamm);           ///< "2612" gives "2026-12-01".
