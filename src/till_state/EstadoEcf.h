#pragma once

#include "core/Especie.h"

#include <functional>
#include <memory>
#include <optional>

class ImpressoraFiscal;

/// What the till knows of its fiscal printer.
struct EstadoEcf {
    bool EcfDesligado = true;   ///< No fiscal printer is used for sales.
    bool EcfDisponivel = false; ///< It is started and takes documents; otherwise the terminal is for queries only.
    QString MsgSituacaoEcf;     ///< Why the terminal is for queries only.
    QString NumeroSerieEcf;
    int CodigoEcf = 0; ///< Its code in the shop; 0 while it is not recognised.
    QString CodigoModeloFiscalEcf;
    int CooDocumentoAtual = 0; ///< Of the document now open; 0 when none is.
    Currency GtEcf;            ///< The grand total, as last known.
    /// A grand total of our own making that the disk refused.
    std::optional<Currency> gtPorGravar;
    /// The payment methods as the printer names them.
    PorEspecie<QString> NomesEspeciesEcf =
        PorEspecie<QString>::completo("Dinheiro", "Ticket", "Credito", "Cheque", "Cartao", "Carteira");
    QString ArquivoRetornoEcf;
    QString ArquivoSaidaEcf;

    /// Null without a driver. Reach it through `Ecf(caixa)`, in fiscal_devices/ecf/Ecf.h.
    std::shared_ptr<ImpressoraFiscal> impressora;
    /// Returns the till to idle (`ReiniciaPDV`) once the printer has started.
    std::function<void()> reiniciaPDV;
    /// Exports the off-line movement without asking (`ExportaMovimento`), for the movement file that needs it.
    std::function<void()> exportaMovimento;
};
