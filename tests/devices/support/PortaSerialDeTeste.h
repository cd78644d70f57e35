#pragma once

#include <QString>

#include <mutex>
#include <thread>

/// The far end of a serial cable, on a pseudo-terminal: it keeps what it is sent, and may answer as a scale.
class PortaSerialDeTeste {
public:
    PortaSerialDeTeste();
    ~PortaSerialDeTeste();

    /// For `ECF_SPOOL` or `PortaBalanca`.
    const QString& caminho() const { return m_caminho; }
    /// Sets this till's keys so that it has a scale here.
    void configuraComoBalanca();

    /// What each ENQ gets between STX and ETX from now on, such as "00355" or "IIIII"; empty for silence.
    void pesa(const QByteArray& resposta);
    QByteArray recebidos();
    /// Takes nothing from now on, as a printer that is off.
    void desliga();

private:
    void atende(int espera);

    int m_mestre = -1;
    int m_escravo = -1;
    QString m_caminho;
    std::mutex m_trava;
    QByteArray m_resposta;
    QByteArray m_recebidos;
    std::jthread m_atendente;
};
