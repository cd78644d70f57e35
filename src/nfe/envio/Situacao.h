#pragma once

#include "nfe/envio/Ambiente.h"
#include "nfe/envio/Troca.h"

// What the authority knows, and bringing an invoice into line with it.

/// Whether the transmitter brought an answer about the state's service.
bool ConsultaStatusServicoNFe(Banco& banco, const QString& uf, bool mostrar);

/// Asks about the key and records the answer in its invoice; an empty key is asked of the operator.
/// Answers the cStat, or -1 when the transmitter failed.
int ConsultaSituacaoNFe(Banco& banco, const QString& chave, bool mostrar, const PerguntaDeTexto& pergunta = {});

/// The invoice that has the key; with none the operation ends.
int NotaDaChave(Banco& banco, const QString& chave);

struct SituacaoDaChave {
    Parecer parecer; ///< With no cStat when the transmitter failed.
    int codigoUF = 0;
    QString falha;

    /// Why nothing was heard of the note, when the next one would fare no better: neither the transmitter nor the
    /// authority is at work. Empty once the authority has spoken of it.
    QString semServico() const;
};
/// Only asks.
SituacaoDaChave PerguntaSituacaoNFe(const PastasDoTransmissor& pastas, const QString& chave);
void MostraSituacaoNFe(const QString& chave, const SituacaoDaChave& situacao);

/// How to get rid of a note that must not be sent, as a line to end a refusal with, still without its full stop.
QString ComoDescartarNota(Banco& banco, int nota);

/// The letter of `SituacaoNFe` for a note that the authority has; empty for any other answer.
QString SituacaoDoCStat(const QString& cStat);

/// Records the situation, and books an authorised invoice. A failed booking is shown and undoes nothing.
/// "Rejected" is recorded only in an invoice that has no situation, and a cancelled one stays cancelled.
void GravaSituacaoNFe(Banco& banco, int nota, const QString& situacao, const QString& protocolo = {});
