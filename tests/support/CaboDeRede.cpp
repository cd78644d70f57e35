#include "support/CaboDeRede.h"

#include <QtEndian>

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

} // namespace

CaboDeRede::CaboDeRede(const EnderecoBanco& servidor)
    : m_servidor(servidor)
{
    const int tomada = abreSoquete(m_pasta.path(), bind);
    listen(tomada, 64);
    m_transporte = std::jthread([this, tomada](const std::stop_token& parada) { transporta(parada, tomada); });
}

void CaboDeRede::transporta(const std::stop_token& parada, int tomada)
{
    // The listening socket, then each till's end followed by the server's.
    std::vector<pollfd> pontas = {{.fd = tomada, .events = POLLIN}};
    while (!parada.stop_requested()) {
        poll(pontas.data(), pontas.size(), 10);
        if (m_estado == Estado::Mudo) {
            std::this_thread::sleep_for(10ms);
            continue;
        }
        if (pontas[0].revents) {
            pontas.push_back({.fd = accept4(tomada, nullptr, nullptr, SOCK_CLOEXEC), .events = POLLIN});
            // The start-up message has no type letter; it is given that of a query.
            m_incompletas[pontas.back().fd] = "Q";
            pontas.push_back({.fd = abreSoquete(m_servidor.servidor, connect), .events = POLLIN});
        }
        for (size_t fim = pontas.size(); fim > 1; fim -= 2) {
            const pollfd caixa = pontas[fim - 2];
            const pollfd servidor = pontas[fim - 1];
            if (m_estado != Estado::Cortado && (!caixa.revents || repassa(caixa.fd, servidor.fd, false))
                && (!servidor.revents || repassa(servidor.fd, caixa.fd, true)))
                continue;
            close(caixa.fd);
            close(servidor.fd);
            pontas.erase(pontas.begin() + fim - 2, pontas.begin() + fim);
        }
    }
    for (const pollfd& ponta : pontas)
        close(ponta.fd);
}

bool CaboDeRede::repassa(int origem, int destino, bool vemDoServidor)
{
    if (vemDoServidor && m_estado == Estado::PerdeResposta) {
        m_estado = Estado::Cortado;
        return false;
    }
    char bytes[65536];
    const ssize_t lidos = read(origem, bytes, sizeof bytes);
    if (lidos > 0 && !vemDoServidor)
        contaPedidos(origem, {bytes, lidos});
    return lidos > 0 && send(destino, bytes, lidos, MSG_NOSIGNAL) == lidos;
}

void CaboDeRede::contaPedidos(int caixa, QByteArrayView bytes)
{
    // A message is a letter and a length. The server answers after a query ("Q") or the end of a batch ("S").
    QByteArray& resto = m_incompletas[caixa].append(bytes);
    while (resto.size() >= 5 && resto.size() > qFromBigEndian<qint32>(resto.constData() + 1)) {
        if (resto[0] == 'Q' || resto[0] == 'S') {
            ++m_idasEVoltas;
            std::this_thread::sleep_for(m_atraso.load());
        }
        resto.remove(0, 1 + qFromBigEndian<qint32>(resto.constData() + 1));
    }
}
