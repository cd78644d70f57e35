#pragma once

#include "nfce/NFCe.h"

/// The authority took a contingency note for too old: nothing makes its customer's print good any more.
inline const QString cStatForaDoPrazo = "776";

/// The back office's issuer, made for one task. It reads sales from the central database and records each outcome in
/// `eventos_nfce`. Call it outside any transaction that may be undone: what the authority did cannot be.
class tNFCeDao : public tNFCe {
public:
    explicit tNFCeDao(Banco& banco)
        : m_banco(banco)
    {
    }

    /// Sends the note that the sale has in contingency, or else a new one. True when it is authorised, now or before,
    /// or kept in contingency. A refusal is shown and answers false; a failure throws and leaves a pending note
    /// pending.
    [[nodiscard]] bool EmiteNFCe(int venda);

    /// Records, for the sale, what the authority says of the key.
    void ConsultaESalvaEvento(const QString& chave, int venda);

    /// Whether the note that a sale has in contingency may still be sent: its file is here or in the archive, or where
    /// this machine does not look.
    bool NotaPodeExistir(int venda);

private:
    QString nomeDaClasse() const override { return "tNFCeDao"; }
    tMdlFilial filialEmissora() override;
    QString CarregaDataSet(int venda, bool emContingencia) override;
    void GravarDadosEvento(const EventoNFCe& evento) override;
    QString cStatGravado(int venda) override;
    bool vendaCancelada(int venda) override;
    bool notaDeOutraVenda(const EventoNFCe& nota) override;
    QDateTime momentoDaVenda(int venda) override;
    void apagaCopias(const Nota& enviada, const QString& autorizada) override;
    QString comoSeguir(const QString& cStat) const override;

    Banco& m_banco;
};
