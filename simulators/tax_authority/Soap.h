#pragma once

#include "simulators/tax_authority/Sefaz.h"

/// Answers a SOAP 1.2 envelope with another. A wrong envelope, namespace or action throws `Erro`; the action is not
/// checked when there is none, as for what comes through the Integrador.
QString AtendeSoap(Sefaz& sefaz, const QString& caminho, const std::optional<QString>& acao,
                   const QByteArray& envelope);

QString EnvelopeSoap(const QString& corpo);
QString FalhaSoap(const QString& motivo);
