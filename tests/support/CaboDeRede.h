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
        Pisca,         ///< Connections are dropped, and then it works again, as with a server that restarted.
        Mudo,          ///< Nothing is answered and nothing is closed, as with a pulled cable.
        PerdeResposta, ///< The next statement reaches the server, its answer does not, and the cable is then cut.
    };

    /// Over TCP, a pulled cable loses packets as a real one does, and the till's system finds out by itself.
    enum class Meio { Soquete, Tcp };

    explicit CaboDeRede(const EnderecoBanco& servidor, Meio meio = Meio::Soquete);

    /// The same database, reached through this cable.
    const EnderecoBanco& endereco() const { return m_endereco; }
    void fica(Estado estado)
    {
        m_estado = estado;
        m_estado.wait(Estado::Pisca);
    }
    /// How many times the tills have waited for the server: each new connection, script and batch of statements. A
    /// changed lock limit travels with the batch behind it.
    int idasEVoltas() const { return m_idasEVoltas; }
    /// Makes each of those take that much longer, as with a distant server.
    void atrasa(std::chrono::milliseconds atraso) { m_atraso = atraso; }
    /// How many connections the tills have begun to open, also those that were refused.
    int ligacoes() const { return m_ligacoes; }

private:
    /// What a till has sent of its next message, and whether the batch under way only changes the lock limit.
    struct Envio {
        QByteArray resto;
        bool soLimite = false;
    };

    void transporta(const std::stop_token& parada, int tomada);
    bool repassa(int origem, int destino, bool vemDoServidor);
    void contaPedidos(int caixa, QByteArrayView bytes);

    const EnderecoBanco m_servidor;
    const QTemporaryDir m_pasta{"/tmp/pdv-cabo-XXXXXX"};
    EnderecoBanco m_endereco;
    std::atomic<Estado> m_estado = Estado::Ligado;
    std::atomic<int> m_idasEVoltas = 0;
    std::atomic<int> m_ligacoes = 0;
    std::atomic<std::chrono::milliseconds> m_atraso{};
    std::map<int, Envio> m_envios; ///< By socket.
    std::jthread m_transporte;
};
