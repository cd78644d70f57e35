#pragma once

#include "platform/Currency.h"

#include <QDateTime>

// Access keys, dates and amounts as electronic invoices write them.

/// The digit that ends an access key, from its first 43; "X" when they are not all digits.
QString CalculaDigitoChaveNFe(const QString& digitos);

/// Whether the key is of some other issuer than this CNPJ.
bool ChaveNFeSemCnpj(const QString& cnpj, const QString& chave);

/// "2026-07-26T14:05:09-03:00", with the machine's offset at that moment; empty for no date.
QString DataHoraNFe(const QDateTime& momento);
QString HoraNFe(QTime hora); ///< "14:05:09"
QString DataNFe(QDate data); ///< "2026-07-26"
QString DataAtualNFe();

/// "1234.50". A negative amount throws: the layouts have no sign.
QString ValorNFe(int decimais, Currency valor);
