#pragma once

#include <QString>

/// The models of the invoices that have an access key, on a purchase as on what we issue.
inline const QString modeloNFe = "55", modeloNFCe = "65";

/// `fc_nf.operacao`.
namespace OperacaoDaNota {
inline const QString entrada = "EN", saida = "SA";
}

/// `calcipi` of an invoice's item, and of a product.
namespace CalculoIpi {
inline const QString percentual = "P", porUnidade = "V";
}
