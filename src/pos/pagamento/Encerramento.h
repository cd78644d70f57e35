#pragma once

#include "pos/Pdv.h"

/// All that follows the save of a sale or a receipt, up to the return to idle. The operation is safe on disk, so a
/// failure here is shown and the rest goes on. It is cancelled only when its coupon does not close, or when a card
/// payment that is still pending has no document or no receipt to go with it.
class Encerramento {
public:
    enum class Ocasiao {
        Normal,
        Retomada, ///< After the program stopped: the card's receipts may be gone, and are no reason to undo it.
    };

    explicit Encerramento(Pdv& pdv, Ocasiao ocasiao = Ocasiao::Normal)
        : m_pdv(pdv)
        , m_ocasiao(ocasiao)
    {
    }

    /// `aviso` is told to the cashier while the customer is still there, unless the sale falls.
    void executa(const QString& aviso = {});

    /// For a sale that the program stopped in and whose document already decides: confirms it with its card, or
    /// cancels both. It needs no fiscal printer.
    void acertaSemImprimir(bool vale);

private:
    /// These answer whether the operation stands.
    bool encerraVenda();
    bool encerraRecebimento();
    bool encerraTef(bool documentado);
    bool anula();

    /// Takes off the marks that would have the closing resumed.
    void concluiNoDisco(bool vale);

    /// Whether the sale has the fiscal document that was wanted for it, if any.
    bool emiteDocumento(const QString& infCpl);

    Pdv& m_pdv;
    const Ocasiao m_ocasiao;
    Caixa& m_caixa = m_pdv.caixa;
    ClienteTef* const m_tef = m_pdv.dispositivos.tef.get();
    bool m_querNota = false; ///< The sale was to get an NFC-e.
    bool m_notaInterrompida = false;
};
