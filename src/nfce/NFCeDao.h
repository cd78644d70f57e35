#pragma once

#include "nfce/NFCe.h"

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

private:
    QString nomeDaClasse() const override { return "tNFCeDao"; }
    tMdlFilial filialEmissora() override;
    QString CarregaDataSet(int venda, bool emContingencia) override;
    void GravarDadosEvento(const EventoNFCe& evento) override;
    QString cStatGravado(int venda) override;
    bool notaDeOutraVenda(const EventoNFCe& nota) override;
    QDateTime momentoDaVenda(int venda) override;

    Banco& m_banco;
};
