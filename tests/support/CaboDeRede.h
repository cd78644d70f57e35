#pragma once

#include "platform/Banco.h"

#include <QTemporaryDir>

#include <atomic>
#include <map>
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
    /// How many times the tills have waited for the server: each new connection, script and batch of statements.
    int idasEVoltas() const { return m_idasEVoltas; }
    /// Makes each of those take that much longer, as with a distant server.
    void atrasa(std::chrono::milliseconds atraso) { m_atraso = atraso; }

private:
    void transporta(const std::stop_token& parada, int tomada);
    bool repassa(int origem, int destino, bool vemDoServidor);
    void contaPedidos(int caixa, QByteArrayView bytes);

    const EnderecoBanco m_servidor;
    const QTemporaryDir m_pasta{"/tmp/pdv-cabo-XXXXXX"};
    std::atomic<Estado> m_estado = Estado::Ligado;
    std::atomic<int> m_idasEVoltas = 0;
    std::atomic<std::chrono::milliseconds> m_atraso{};
    std::map<int, QByteArray> m_incompletas; ///< By socket, the start of a message whose end has not come yet.
    std::jthread m_transporte;
};
