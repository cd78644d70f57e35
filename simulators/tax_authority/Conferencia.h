#pragma once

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

/// The rules on an NFe element's own content.
void ConfereNota(NoXml nfe, const Cadastro& cadastro);
