/*
 * Holds both ends of a pseudo-terminal: the code under test opens the slave by its path, while a
 * thread reads the master, keeps the bytes and answers as a scale. m_trava guards the answer and
 * the bytes, which that thread shares with the test.
 */
#include "devices/support/PortaSerialDeTeste.h"

#include "core/Configuracao.h"
#include "core/IniPDV.h"

#include <poll.h>
#include <pty.h>
#include <termios.h>
#include <unistd.h>

PortaSerialDeTeste::PortaSerialDeTeste()
{
    if (openpty(&m_mestre, &m_escravo, nullptr, nullptr, nullptr) != 0)
        throw std::runtime_error("No pseudo-terminal is available.");
    m_caminho = ttyname(m_escravo);
    m_atendente = std::jthread([this](std::stop_token parada) {
        while (!parada.stop_requested())
            atende(5);
    });
}

PortaSerialDeTeste::~PortaSerialDeTeste()
{
    // Assigning an empty jthread asks the old one to stop and joins it, so the descriptors are
    // closed only when nothing polls them.
    m_atendente = {};
    close(m_escravo);
    close(m_mestre);
}

void PortaSerialDeTeste::configuraComoBalanca()
{
    GravaConfig("CALCBALANCA", "0");
    const std::pair<QString, QString> chaves[] = {
        {"balanca", "S"},
        {"BALANCADLL", "P05"},
        {"PortaBalanca", m_caminho},
        {"BitsSegundoBalanca", "9600"},
        {"BitsDadosBalanca", "8"},
        {"ParidadeBalanca", "NONE"},
        {"NDecimaisBalanca", "3"},
    };
    for (const auto& [chave, valor] : chaves)
        LeGravaIniPDV(chave, valor);
}

void PortaSerialDeTeste::pesa(const QByteArray& resposta)
{
    const std::lock_guard guarda(m_trava);
    m_resposta = resposta;
}

QByteArray PortaSerialDeTeste::recebidos()
{
    // Collects what already waits at the master before copying.
    atende(0);
    const std::lock_guard guarda(m_trava);
    return m_recebidos;
}

void PortaSerialDeTeste::desliga()
{
    // Suspends output on the terminal: writers then wait instead of failing.
    tcflow(m_escravo, TCOOFF);
}

void PortaSerialDeTeste::atende(int espera)
{
    pollfd vigiado{.fd = m_mestre, .events = POLLIN};
    poll(&vigiado, 1, espera);
    const std::lock_guard guarda(m_trava);
    char byte = 0;
    while (poll(&vigiado, 1, 0) > 0 && read(m_mestre, &byte, 1) == 1) {
        m_recebidos += byte;
        const QByteArray quadro = '\x02' + m_resposta + '\x03';
        // Byte 05 is the request for a weight; each one gets a whole frame.
        if (byte == '\x05' && !m_resposta.isEmpty() && write(m_mestre, quadro.data(), quadro.size()) < 0)
            return;
    }
}
