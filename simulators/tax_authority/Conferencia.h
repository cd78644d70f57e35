#pragma once

#include "platform/Currency.h"
#include "platform/Xml.h"
#include "simulators/tax_authority/Cadastro.h"

/// Thrown to refuse a request.
struct Rejeicao {
    int cStat;
    QString motivo; ///< Without the word "Rejeição".
};

void Exige(bool condicao, int cStat, const QString& motivo);

/// The element must be signed with a certificate that this authority issued to that company.
void ConfereAssinatura(NoXml assinado, const QString& cnpj, const Cadastro& cadastro);

bool DigitoDaChaveConfere(const QString& chave);

/// The rules on an NFe element's own content, as an NFC-e (model 65) and as an NF-e (model 55).
void ConfereNota(NoXml nfe, const Cadastro& cadastro);
void ConfereNotaModelo55(NoXml nfe, const Cadastro& cadastro);

// What the two models share.

/// The amount of the first element of that name; 0 when there is none.
Currency Quantia(NoXml grupo, const char* tag);
bool AUmCentavo(Currency declarado, Currency calculado);
/// Seconds since that moment.
qint64 IdadeDe(const QString& momento);

/// The signature, the key, the moment of issue, the recipient's name in homologation and the items' numbers.
void ConfereDocumento(NoXml infNFe, const Cadastro& cadastro);
/// An item's value, its kind of tax code, and its ICMS and FCP against their bases and rates.
void ConfereValoresDoItem(NoXml det, bool simples);

/// A total that must be the sum of a field of the items.
struct Soma {
    const char* grupo;
    const char* tag;
    int cStat;
    const char* total = tag;
};
void ConfereSomas(NoXml infNFe, std::initializer_list<Soma> somas);
