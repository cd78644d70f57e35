#pragma once

#include "offline/TabelasMovimento.h"

// The check codes of the off-line rows: at most 39 characters that follow from what the row says.

QString EmbaralhaAssinatura(const QStringList& campos);

QString AssinaturaMovpdv(const MovpdvDbf& movimento);
QString AssinaturaVenda(const VendaDbf& venda);
QString AssinaturaReceber(const ReceberDbf& parcela);
