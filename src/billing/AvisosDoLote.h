#pragma once

#include "billing/PedidosEmLote.h"

#include <functional>

/// What is said of each order of a run, kept for its end: no message holds up the orders that follow.
class AvisosDoLote {
public:
    /// Works on an order as `Protege` does, keeping its messages. Questions are asked all the same.
    bool acompanha(const PedidoDoLote& pedido, const std::function<void()>& trabalho);

    bool vazio() const { return m_avisos.isEmpty(); }
    /// The number and customer of the last order of which anything was said, and what that was.
    QString ultimo() const { return m_avisos.isEmpty() ? QString() : m_avisos.last().texto(); }

    /// The same of the order at which the run had to stop, which is then told first and not again.
    QString retira(const PedidoDoLote& pedido);

    /// Ends the run by telling what was left undone, or else "Concluído.", then what else matters, and what was kept.
    /// From ten orders on that is in a text file, which opens last. Empty texts are passed over.
    void encerra(QStringList pendencias, QStringList observacoes = {}) const;

private:
    struct Aviso {
        QString titulo;
        QStringList linhas;

        QString texto() const { return (QStringList{titulo} << linhas).join(u'\n'); }
    };

    QList<Aviso> m_avisos;
};

/// Where `encerra` writes.
QString ArquivoDeAvisos();
