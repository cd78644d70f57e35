#pragma once

#include "nfce/DadosDaNota.h"
#include "nfce/NFCe.h"
#include "till_state/Caixa.h"

/// A till sale to issue. Its `venda` row must already carry `nfce_ser` and `nfce_num`.
struct EmissaoNFCe {
    int venda = 0;
    QString infCpl; ///< The note's additional information, ending in " | ".
    Currency troco;
    Currency recebido;
};

/// The till's issuer, kept for the whole run. It reads the sale from the off-line store, and writes each outcome to the
/// `nfce_` columns of the sale's row there: read that row again after any operation.
class tNFCeDbf : public tNFCe {
public:
    explicit tNFCeDbf(Caixa& caixa)
        : m_caixa(caixa)
    {
    }

    /// True when the note is authorised or kept in contingency. Any failure is shown and answers false; the sale stays
    /// saved either way.
    [[nodiscard]] bool EmiteNFCe(const EmissaoNFCe& emissao);

    /// Shows or hides the till's contingency mark. For some minutes after it comes up, notes are kept without trying
    /// the authority.
    void atuStatContingencia(bool ligada);
    /// For the idle till, as often as it likes: in contingency, it asks the authority every few minutes and takes the
    /// mark down once it is in service.
    void sondaSefaz();

private:
    QString nomeDaClasse() const override { return "tNFCeDbf"; }
    tMdlFilial filialEmissora() override;
    QString CarregaDataSet(int venda, bool emContingencia) override;
    void GravarDadosEvento(const EventoNFCe& evento) override;
    QString cStatGravado(int venda) override;
    bool vendaCancelada(int venda) override;
    bool notaDeOutraVenda(const EventoNFCe& nota) override;
    QDateTime momentoDaVenda(int venda) override;
    void apagaCopias(const Nota& enviada, const QString& autorizada) override;

    VendaDbf LocalizaVenda(int codigo);
    DestinatarioDaNota CarregaDestinatario(const VendaDbf& venda, const tMdlFilial& loja);
    // Each gives the key that the sale ends with; empty when its note was refused.
    QString emite(int venda);
    QString envia(int venda, const Nota& nota);
    QString caiEmContingencia(int venda, const Nota& enviada, const Erro& falha);

    Caixa& m_caixa;
    QString m_infCpl;
    QDateTime m_proximaTentativa; ///< Invalid outside contingency.
};
