#pragma once

#include "simulators/card_manager/RedeDeCartoes.h"

#include <QDir>
#include <QMap>

/// A card manager that answers a till through its request and reply folders. Beside the ledger, `pedidos.txt` keeps
/// every request it got.
class GerenciadorSimulado {
public:
    GerenciadorSimulado(const QString& requisicoes, const QString& respostas, const QString& pastaDaRede);

    /// Serves the request that is waiting, if any.
    void atende();

private:
    using Campos = QMap<QString, QString>;

    void transaciona(const Campos& pedido, Desfecho desfecho);
    void reimprime(const Campos& pedido);
    void responde(const Campos& pedido, Campos resposta, bool aosPoucos = false);

    QDir m_requisicoes;
    QDir m_respostas;
    QString m_historico;
    RedeDeCartoes m_rede;
    std::optional<Campos> m_travado; ///< Approved at last when the next request comes.
};
