#pragma once

#include "platform/Erro.h"

// Requests and answers as files in the transmitter's folders.

/// The transmitter gave no answer within the time of key `NfeTimeOut`.
class SemResposta : public Erro {
public:
    explicit SemResposta(bool pedidoRetirado);

    const bool retirado; ///< The request was still there, and was taken back.
};

/// The files with which the transmitter may answer one step.
struct Respostas {
    QString sucesso;
    QStringList erros;
    QStringList anexos; ///< Texts that may come with either.

    void apaga() const;
    /// The error files' text; they are deleted.
    QString leErro() const;
};

struct PedidoAoTransmissor {
    QString arquivo; ///< Its final name in the send folder.
    QByteArray conteudo;
};

/// A request of lines of text.
PedidoAoTransmissor PedidoEmTexto(const QString& arquivo, const QStringList& linhas);

/// Deletes old answers, then puts the request in the send folder, where the transmitter never sees it half written.
void EntregaPedido(const PedidoAoTransmissor& pedido, const Respostas& respostas);

struct Espera {
    QString pedido;                                   ///< Withdrawn if it is still there when the time is up.
    std::function<void(int segundos)> mostraRestante; ///< Told once a second.
};
/// True for the answer of success, false for an error file; throws `SemResposta`.
bool AguardaResposta(const Respostas& respostas, const Espera& espera = {});

/// Hands the request over and waits for its answer.
bool PedeAoTransmissor(const PedidoAoTransmissor& pedido, const Respostas& respostas);

/// An answer's text, each line followed by a line feed; empty when the file does not exist or stays unreadable.
QString LeArquivoRetornoNFe(const QString& arquivo, bool apagar);

/// What the authority said.
struct Parecer {
    QString cStat;
    QString motivo;
    QString protocolo;

    QString texto() const { return cStat + " - " + motivo; }
};
/// Of the request as a whole.
Parecer ParecerDoPedido(const QString& arquivo);
/// Of the one note or event in a batch; of the batch itself when it was turned away whole.
Parecer ParecerDoDocumento(const QString& arquivo);

/// Asks the operator for a line of text; nothing when the question is given up.
using PerguntaDeTexto = std::function<std::optional<QString>(const QString& pergunta)>;
