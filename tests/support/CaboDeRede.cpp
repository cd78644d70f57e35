/*
 * Relays bytes between the tills and a PostgreSQL server's socket, and can cut, silence or delay
 * them on demand. The constructor opens a listening socket and starts one thread, which accepts
 * each till, opens a matching connection to the server and copies in both directions. The test's
 * thread talks to it only through atomics: it sets the state and the delay, and reads the
 * counters. What the tills send is also split into protocol messages, so that waits for the server
 * can be counted.
 */
#include "support/CaboDeRede.h"

#include <QtEndian>

#include <linux/filter.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// A socket at PostgreSQL's name in the folder, either bound or connected.
int abreSoquete(const QString& pasta, int (*liga)(int, const sockaddr*, socklen_t))
{
    sockaddr_un endereco{.sun_family = AF_UNIX};
    qstrncpy(endereco.sun_path, qPrintable(pasta + "/.s.PGSQL.5432"), sizeof endereco.sun_path);
    const int soquete = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (liga(soquete, reinterpret_cast<const sockaddr*>(&endereco), sizeof endereco) != 0)
        throw Erro("cannot open a socket in " + pasta);
    return soquete;
}

/// A socket bound to a free port of this machine.
std::pair<int, QString> abrePorta()
{
    sockaddr_in endereco{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    // The port is left at zero, so the system picks a free one on bind, and getsockname then reads
    // back which.
    socklen_t tamanho = sizeof endereco;
    auto* generico = reinterpret_cast<sockaddr*>(&endereco);
    const int soquete = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(soquete, generico, tamanho) != 0 || getsockname(soquete, generico, &tamanho) != 0)
        throw Erro("cannot open a port");
    return {soquete, QString::number(ntohs(endereco.sin_port))};
}

/// Whether the system drops each packet that arrives there, before TCP sees it.
void perdePacotes(int soquete, bool perde)
{
    // A filter of one instruction that keeps 0 bytes of each packet, which makes the system
    // discard it.
    sock_filter nenhum = BPF_STMT(BPF_RET | BPF_K, 0);
    const sock_fprog filtro{.len = 1, .filter = &nenhum};
    setsockopt(soquete, SOL_SOCKET, perde ? SO_ATTACH_FILTER : SO_DETACH_FILTER, &filtro, sizeof filtro);
}

} // namespace

// The folder is declared before the address, so its path is ready here. The thread is declared
// last: it starts when all else exists, and on destruction is stopped and joined before the rest
// goes.
CaboDeRede::CaboDeRede(const EnderecoBanco& servidor, Meio meio)
    : m_servidor(servidor)
    , m_endereco{.servidor = m_pasta.path(), .nome = servidor.nome}
{
    int tomada = 0;
    if (meio == Meio::Tcp) {
        m_endereco.servidor = "127.0.0.1";
        std::tie(tomada, m_endereco.porta) = abrePorta();
    } else {
        tomada = abreSoquete(m_pasta.path(), bind);
    }
    // Listening starts before the constructor returns, so a till may connect at once and wait in
    // the queue until the thread accepts it.
    listen(tomada, 64);
    m_transporte = std::jthread([this, tomada](const std::stop_token& parada) { transporta(parada, tomada); });
}

void CaboDeRede::transporta(const std::stop_token& parada, int tomada)
{
    // The listening socket, then each till's end followed by the server's.
    std::vector<pollfd> pontas = {{.fd = tomada, .events = POLLIN}};
    bool estavaMudo = false;
    while (!parada.stop_requested()) {
        // The timeout bounds how long a change of state or a request to stop goes unnoticed when
        // no bytes arrive: about 10 ms.
        poll(pontas.data(), pontas.size(), 10);
        const bool mudo = m_estado == Estado::Mudo;
        // Filters change only when silence begins or ends. The tills' ends are at the odd
        // positions: 1, 3, 5.
        if (std::exchange(estavaMudo, mudo) != mudo) {
            perdePacotes(tomada, mudo);
            for (size_t caixa = 1; caixa < pontas.size(); caixa += 2)
                perdePacotes(pontas[caixa].fd, mudo);
        }
        if (mudo) {
            // Unread bytes make poll return at once, so without this pause the loop would spin for
            // as long as the silence lasts.
            std::this_thread::sleep_for(10ms);
            continue;
        }
        // Read once per pass, so that all connections are dropped in the same pass before the
        // state returns to Ligado.
        const bool pisca = m_estado == Estado::Pisca;
        if (pontas[0].revents) {
            const int caixa = accept4(tomada, nullptr, nullptr, SOCK_CLOEXEC);
            ++m_ligacoes;
            const int semDemora = 1;
            setsockopt(caixa, IPPROTO_TCP, TCP_NODELAY, &semDemora, sizeof semDemora);
            // The system reuses socket numbers, so what an earlier connection left under this one
            // must be cleared.
            m_envios[caixa] = {};
            pontas.push_back({.fd = caixa, .events = POLLIN});
            pontas.push_back({.fd = abreSoquete(m_servidor.servidor, connect), .events = POLLIN});
        }
        // Goes backwards so that erasing a pair does not move those still to be visited. With two
        // tills there are 5 entries, handled as 3 and 4, then 1 and 2.
        for (size_t fim = pontas.size(); fim > 1; fim -= 2) {
            const pollfd caixa = pontas[fim - 2];
            const pollfd servidor = pontas[fim - 1];
            if (!pisca && m_estado != Estado::Cortado && (!caixa.revents || repassa(caixa.fd, servidor.fd, false))
                && (!servidor.revents || repassa(servidor.fd, caixa.fd, true)))
                continue;
            close(caixa.fd);
            close(servidor.fd);
            pontas.erase(pontas.begin() + fim - 2, pontas.begin() + fim);
        }
        if (pisca) {
            m_estado = Estado::Ligado;
            // Wakes fica, which waits while the state is Pisca and so returns only once the old
            // connections are closed.
            m_estado.notify_all();
        }
    }
    for (const pollfd& ponta : pontas)
        close(ponta.fd);
}

bool CaboDeRede::repassa(int origem, int destino, bool vemDoServidor)
{
    // The answer is left unread and the state becomes Cortado, so the connections visited after
    // this one are dropped as well.
    if (vemDoServidor && m_estado == Estado::PerdeResposta) {
        m_estado = Estado::Cortado;
        return false;
    }
    char bytes[65536];
    const ssize_t lidos = read(origem, bytes, sizeof bytes);
    // Counting comes before sending, so the delay it adds passes before the server receives the
    // request.
    if (lidos > 0 && !vemDoServidor)
        contaPedidos(origem, {bytes, lidos});
    return lidos > 0 && send(destino, bytes, lidos, MSG_NOSIGNAL) == lidos;
}

void CaboDeRede::contaPedidos(int caixa, QByteArrayView bytes)
{
    auto& [resto, soLimite] = m_envios[caixa];
    resto.append(bytes);
    for (;;) {
        // A message is a letter and a length. Those that open a connection have no letter, and get that of a query.
        if (resto.startsWith('\0'))
            resto.prepend('Q');
        // The length counts itself but not the letter, so a message has one byte more. An "S" of
        // length 4 is complete with 5 bytes; anything shorter waits for the next read.
        if (resto.size() < 5 || resto.size() <= qFromBigEndian<qint32>(resto.constData() + 1))
            return;
        const QByteArray mensagem = resto.left(1 + qFromBigEndian<qint32>(resto.constData() + 1));
        resto.remove(0, mensagem.size());
        soLimite |= mensagem.startsWith('P') && mensagem.contains("set_config('lock_timeout'");
        // The server answers after a query ("Q") or the end of a batch ("S").
        if (mensagem[0] != 'Q' && (mensagem[0] != 'S' || std::exchange(soLimite, false)))
            continue;
        ++m_idasEVoltas;
        std::this_thread::sleep_for(m_atraso.load());
    }
}
