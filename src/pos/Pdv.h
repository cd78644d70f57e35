#pragma once

#include "finance/CtrlFinanc.h"
#include "fiscal_devices/Dispositivos.h"
#include "nfce/NFCeDbf.h"
#include "pos/RestauraUltVenda.h"
#include "sales/Venda.h"
#include "till_state/Caixa.h"

/// A DAV or pre-sale as it was picked up, with the price table that it left in force.
struct DavLancado {
    tve_Venda documento;
    TabelaPrecoPDV tabela;
};

/// The point of sale: the till, the devices around it, and what the other areas keep for the operation under way.
/// There is one, for the whole run.
class Pdv {
public:
    /// Starts with no device; the till's set-up adds them.
    explicit Pdv(Caixa& caixa);
    Pdv(const Pdv&) = delete;
    Pdv& operator=(const Pdv&) = delete;

    Caixa& caixa;
    Dispositivos dispositivos;
    tNFCeDbf NFCeCaixa{caixa};
    tRestauraUltVenda restauraUltVenda{caixa.dmECF};

    /// The DAV or pre-sale picked up last, else an empty document. Either way it has the lots that the sale has taken
    /// and its discount limits. The lines rung up are not here but in the off-line table `itens`.
    tve_Venda registroVenda = vnd_NovaVenda();
    /// Those that the sale has lines of, in the order of their pick-up, and how it was before the first.
    QList<DavLancado> davs;
    EstadoVenda semDavs;
    /// The instalments being received.
    tCtrlFinanc ControleRecebimento{caixa.banco};
};

/// Whether a sale, return or receipt has been started and not yet finished or given up.
bool OperacaoEmAndamento(const Caixa& caixa);
