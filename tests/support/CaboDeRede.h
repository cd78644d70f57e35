#pragma once

#include "platform/Banco.h"

#include <QTemporaryDir>

#include <atomic>
#include <thread>

/// Stands between a till and the database server, so that a test can take the server away from that till alone.
class CaboDeRede {
public:
    enum class Estado {
        Ligado,
        Cortado,       ///< Connections are dropped and refused, as by a stopped server.
        Mudo,          ///< Nothing is answered and nothing is closed, as with a pulled cable.
        PerdeResposta, ///< The next statement reaches the server, its answer does not, and the cable is then cut.
    };

    explicit CaboDeRede(const EnderecoBanco& servidor);

    /// The same database, reached through this cable.
    EnderecoBanco endereco() const { return {.servidor = m_pasta.path(), .nome = m_servidor.nome}; }
    void fica(Estado estado) { m_estado = estado; }

private:
    void transporta(const std::stop_token& parada, int tomada);
    bool repassa(int origem, int destino, bool vemDoServidor);

    const EnderecoBanco m_servidor;
    const QTemporaryDir m_pasta{"/tmp/pdv-cabo-XXXXXX"};
    std::atomic<Estado> m_estado = Estado::Ligado;
    std::jthread m_transporte;
};
