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

/// Opens the central receivable of a cheque or an on-account instalment, inside the caller's transaction.
void InsereParcelaCentral(Banco& banco, const ReceberDbf& parcela, const OrigemDasParcelas& origem);

/// The receivable that was copied ahead of its sale for this instalment; 0 when there is none.
int ParcelaJaCopiada(Banco& banco, const ReceberDbf& parcela, const OrigemDasParcelas& origem);

/// Links the instalment's copy to the sale, or opens the receivable when it was never copied.
void ExportaParcela(Banco& banco, const ReceberDbf& parcela, const OrigemDasParcelas& origem);
