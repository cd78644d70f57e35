#pragma once

#include <QString>

/// Hands an XML file to the shop's account at the Guarda de Notas archive service, and gives the service's message.
/// A missing account or file is answered with a message too; a failure to reach the service throws.
QString EnviaGuardaNotas(const QString& arquivo);

/// Tells which settings keep the shop's notes from being archived, where it wants them to be.
void AvisaGuardaNotasIncompleta();
