#pragma once

#include "platform/Currency.h"

#include <QStringList>

enum class SituacaoCartao { Aprovada, Confirmada, Desfeita, Estornada };

struct TransacaoCartao {
    int nsu = 0;  ///< Also its control number.
    QString tipo; ///< CREDITO, DEBITO or CHEQUE.
    Currency valor;
    int parcelas = 1;
    SituacaoCartao situacao = SituacaoCartao::Aprovada;

    QString controle() const;
    QString autorizacao() const { return QString::number(700'000 + nsu); }
    /// The receipt, ending in the given line.
    QStringList comprovante(const QString& via) const;
};

/// How the next transaction goes.
enum class Desfecho {
    Aprova,
    Recusa,
    Falha,    ///< The network is down.
    Trava,    ///< No answer comes until the till gives up.
    Cancela,  ///< Someone presses the PIN pad's red key.
    Pergunta, ///< The cashier is asked for the card's number first.
    Desconto, ///< File exchange: approved with a tenth off.
    AosPoucos ///< File exchange: the reply is written in two halves.
};

/// The card network behind every simulated provider. All it knows is in its folder, so it outlasts the till and is seen
/// from any process: `livro.txt` is its ledger, and `roteiro.txt` holds the outcomes ordered for the next transactions.
class RedeDeCartoes {
public:
    static constexpr Currency limite = 10'000; ///< Of every card.
    static constexpr int bandeira = 1;
    static constexpr auto nomeDaBandeira = "VISA";

    explicit RedeDeCartoes(const QString& pasta);

    QList<TransacaoCartao> livro() const;
    std::optional<TransacaoCartao> transacao(int nsu) const;
    Currency total(SituacaoCartao situacao) const;

    void roteiriza(const QList<Desfecho>& desfechos);
    /// Takes the next outcome ordered; with none, only an amount that no card pays is refused.
    Desfecho proximoDesfecho(Currency valor);

    TransacaoCartao aprova(const QString& tipo, Currency valor, int parcelas = 1);
    /// Settles an approval; false when that one is not pending.
    bool encerra(int nsu, bool confirmar);
    /// Answers how many were pending.
    int encerraPendentes(bool confirmar);
    /// False unless it had been confirmed.
    bool estorna(int nsu);

private:
    bool muda(int nsu, SituacaoCartao de, SituacaoCartao para);
    void grava(const QList<TransacaoCartao>& transacoes);

    QString m_livro;
    QString m_roteiro;
};
