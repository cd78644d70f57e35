#pragma once

#include "platform/Certificado.h"
#include "platform/Xml.h"

// Enveloped XML signatures in the one profile that the tax authority takes: C14N, SHA-1, RSA, the signer's
// certificate alone, and the Signature element as the last sibling of the element it signs.

/// The text with the signature of the element with that tag and Id added. No other character changes.
QString AssinaXml(const QString& xml, const QString& tag, const QString& id, const Credencial& credencial);

/// The certificate that signed the element, or nothing when the signature is missing, broken or about something else.
/// Whether that certificate deserves trust is for the caller to decide.
std::optional<Certificado> ConfereAssinaturaXml(NoXml assinado);
