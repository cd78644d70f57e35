#pragma once

#include "platform/Banco.h"
#include "platform/Certificado.h"

/// Keeps the PKCS#12 file and its password on this machine alone, and names it as the store's certificate. One that has
/// expired, or that belongs to another company, is refused.
Certificado InstalaCertificadoDaLoja(Banco& banco, int filial, const QByteArray& pkcs12, const QString& senha);

/// Stores the security code (CSC) that the state gave the store, and its id.
void GravaCodigoDeSeguranca(Banco& banco, int filial, int id, const QString& codigo);
