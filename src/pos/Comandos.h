#pragma once

#include "pos/Pdv.h"

#include <QElapsedTimer>

#include <future>

// The till's set-up, and the commands of its menus and timer that have no dialog of their own.

/// Decides which fiscal document the till issues. Given "0" and `EcfOFF`, it starts without its fiscal printer.
void ConfiguraCaixa(Pdv& pdv, const QString& primeiroArgumento = {});

/// Whether Ctrl+P may switch the fiscal printer on or off now.
bool PodeAlternarEcf(const Caixa& caixa);
void AlternaEcf(Pdv& pdv);

/// Closes the fiscal day, after the release and the question, and lets the old pre-sales expire.
void ReducaoZ(Pdv& pdv);

/// The card provider's own menu; where it has none, switches between typing cards in and sending them to it.
void FuncoesTef(Pdv& pdv);
/// Ends the operation unless a supervisor releases a card reversal.
void LiberaEstornoTef(Caixa& caixa);

/// The menu's export, after asking.
void SolicitaExportacao(Pdv& pdv);

/// Since when sales are in no other place than this till, and how to send them, for whoever is about to leave it; empty
/// when there are none.
QString AvisoDasVendasSoAqui(Caixa& caixa);

/// How many of this till's notes the tax authority still lacks, and how to send them; empty when there are none, and
/// off-line.
QString AvisoDasNotasPendentes(Caixa& caixa);

/// Whether the till has stood unused for long enough to export by itself, and has something to send.
bool HoraDeExportar(Caixa& caixa, std::chrono::seconds ocioso);
/// Sends as much as after a sale, since a customer may come at any moment. True when the rest may follow at once; false
/// when there is none, or it failed and is better left for a while.
bool ExportaNaOciosidade(Pdv& pdv);

/// Asks whether the server answers without keeping the cashier waiting: one that is off takes seconds to be found so.
/// The till's own connection is left alone, and opened again by the next key.
class SondaDoServidor {
public:
    /// Nothing while it is not known; ask again in a moment.
    std::optional<bool> atende(const EnderecoBanco& endereco);

private:
    std::future<bool> m_resposta;
    QElapsedTimer m_desde;
};

/// Starts the command of key `SuporteRemoto`, after a supervisor's release.
void AbreSuporteRemoto(Caixa& caixa);

/// What a simulator stands in for at this till, for the screen to say; empty in a real shop.
QStringList SimuladosNoCaixa(const Caixa& caixa);
