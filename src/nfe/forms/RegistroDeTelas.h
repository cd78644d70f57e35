#pragma once

/// Offers the invoice form and the invoice list.
void RegistraTelasDeNotasFiscais();
