#pragma once

/// Offers the invoice form.
void RegistraTelasDeNotasFiscais();
