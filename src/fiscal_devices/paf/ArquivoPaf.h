#pragma once

#include "fiscal_devices/paf/RegistroPaf.h"
#include "till_state/Caixa.h"

// What the product, stock and DAV files share.

/// Whether a product was inserted or deleted outside the program.
bool ProdutosAlteradosPaf(Banco& banco);

/// The type and the taxpayer's CNPJ, with which most records begin.
RegistroPaf RegistroComCnpj(const QString& tipo);
/// The taxpayer, marked when products were tampered with.
RegistroPaf RegistroInicial(Banco& banco, const QString& tipo);
/// The taxpayer and how many records the file has.
RegistroPaf RegistroFinal(const QString& tipo, qsizetype registros);

/// The printer in use: serial number, a blank, type, make and model.
QString CamposDoEcf(Caixa& caixa, bool marcado = false);

/// A record for each product, with the progress in the status window, then the closing record. The letter is the
/// file's.
QStringList RegistrosDeProdutos(QChar letra, const Resultado& produtos,
                                const std::function<void(RegistroPaf&, const Linha&)>& completa);

/// Replaces a file by these records and signs it, or else shows why not. A failure while
/// writing is shown under the title and passed on.
bool GravaArquivoPaf(const QString& arquivo, const QString& titulo, const std::function<QStringList()>& registros);
