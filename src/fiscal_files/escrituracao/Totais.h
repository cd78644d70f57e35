#pragma once

#include "fiscal_files/escrituracao/Registro.h"

/// Completes the items, sums them and makes the book lines; once for each loaded document. When the lines do not add
/// up to the declared total it throws, or, given a list, adds the failure to it so that a whole period can be checked.
void Escrit_TotalizaRegistro(tEscrit_Registro& registro, QStringList* listaErros = nullptr);

/// Whether an operation brings no revenue, and so no PIS or COFINS.
bool Escrit_SemPisCofins(int cfop, bool saida, const tMdlFilial& filial);

/// NAT_BC_CRED of an entry; empty for one that gives no credit of PIS and COFINS.
QString Escrit_NaturezaDoCredito(int cfop);
/// Whether an entry that the store invoices itself gives that credit. From a person with a CPF only a return does.
bool Escrit_EntradaPropriaDaCredito(int cfop, const QString& cpfCnpj);

/// The PIS or the COFINS. By unit, the base is a quantity and the rate an amount.
Currency ValorDaContribuicao(Currency base, Currency aliquota, bool porUnidade);
