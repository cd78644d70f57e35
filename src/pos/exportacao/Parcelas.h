#pragma once

#include "offline/TabelasMovimento.h"
#include "platform/Banco.h"

/// The `processo` of a receivable that was copied ahead of its sale, until the export links the two.
inline constexpr int processoPorExportar = -1;

/// What the instalments of one sale have in common.
struct OrigemDasParcelas {
    int cliente = 0;
    QDateTime emissao;
    int processo = processoPorExportar;
    int codUser = 0;
    int filial = 0;
    int vendedor = 0;
};

/// Opens the central receivables of a sale's cheques and on-account instalments, inside the caller's transaction. Those
/// that were copied ahead of the sale are only linked to it.
void GravaParcelasCentrais(Banco& banco, const std::vector<ReceberDbf>& parcelas, const OrigemDasParcelas& origem);
