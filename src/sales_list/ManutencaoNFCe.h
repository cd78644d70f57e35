#pragma once

#include "nfce/NFCeDao.h"

/// The back office's care of the NFC-e of exported sales: it sends those left in contingency, learns what the authority
/// holds, cancels and voids, and keeps the exit book in step. A sale without an NFC-e is left alone.
/// Call it outside any transaction: what the authority did cannot be undone.
class tManutencaoNFCe {
public:
    explicit tManutencaoNFCe(Banco& banco)
        : m_banco(banco)
        , m_nfce(banco)
    {
    }

    /// Records and books a final reply; otherwise sends the note, or voids its number when it can no longer be sent.
    void AtuStatusNFCe(int venda);
    /// The status pass: does that for each row of the sales list that is not authorised. A sale that fails is reported
    /// at the end and does not hold the others back; an authority out of reach ends the pass.
    void AtuStatusNFCe(const std::vector<Linha>& vendas);

    /// Cancels the note alone, leaving the sale in force. One that the authority does not have is only reported.
    /// True when the note stands cancelled or voided.
    bool CancelarNFCe(int venda);
    /// Voids the number of a note that was never authorised; true when it did. It throws for one that was, or was
    /// denied.
    bool InutilizarNFCe(int venda);
    /// Cancels the note or voids its number, whichever applies. True when nothing keeps the sale from being cancelled.
    [[nodiscard]] bool DesfazNFCe(int venda);

    /// Books again each row of the sales list whose note is recorded as authorised or cancelled, consulting nothing.
    void RefazLivroSaida(const std::vector<Linha>& vendas);

    void VisualizaDanfce(const QString& chave);

private:
    struct Nota;
    struct Resultado;

    Nota le(int venda);
    QString consulta(const Nota& nota);
    EventoNFCe eventoAtual(int venda);
    Resultado processa(const Nota& nota);
    /// These answer what the customer's paper has come to, for whoever hands them out; empty when it holds.
    QString atualiza(const Nota& nota);
    QString envia(const Nota& nota);
    void exigeNFe(const Nota& nota);
    void escritura(const Nota& nota);
    bool desfaz(const Nota& nota);
    bool cancela(const Nota& nota);
    bool inutiliza(const Nota& nota, const QString& justificativa);
    bool eEscritura(const Nota& nota, const std::function<bool()>& pedido);
    void cancelaNoLivro(const Nota& nota);

    Banco& m_banco;
    tNFCeDao m_nfce;
};
