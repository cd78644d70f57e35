#pragma once

#include <QString>

#include <chrono>
#include <functional>

enum class Paridade { Nenhuma, Par, Impar, Espaco };

struct LinhaSerial {
    int velocidade = 0; ///< 0 leaves the port as it is.
    int bits = 8;
    Paridade paridade = Paridade::Nenhuma;
    bool controleDeFluxo = false; ///< RTS/CTS.
};

/// The file behind a configured port: "LPT1" is the first USB or parallel printer, "COM1" is /dev/ttyS0, and anything
/// else is a path, from the program folder when relative.
QString CaminhoDaPorta(const QString& nome);

/// An open printer or scale port. A device that stops answering never holds the till for long: failures throw `Erro`.
class Porta {
public:
    /// A plain file is created when missing and written at its end.
    static Porta paraEscrita(const QString& nome, const LinhaSerial& linha = {});
    /// A serial port, emptied of what it had received.
    static Porta paraConversa(const QString& nome, const LinhaSerial& linha);
    /// Asked when the device has stopped taking anything: whether to go on with the next byte.
    using Insistencia = std::function<bool()>;
    /// Sends one whole job and closes the port; answers false when it was given up. A plain file then holds only that
    /// job.
    [[nodiscard]] static bool enviaTrabalho(const QString& nome, QByteArrayView bytes, const Insistencia& insiste);

    ~Porta();
    Porta(const Porta&) = delete;
    Porta& operator=(const Porta&) = delete;

    /// Returns once the device has it all. The screen stays alive meanwhile.
    void escreve(QByteArrayView bytes);
    /// What has arrived, waiting that long for the first byte; empty when nothing came.
    QByteArray le(std::chrono::milliseconds espera);

private:
    Porta(const QString& nome, int modo, const LinhaSerial& linha);

    bool envia(QByteArrayView bytes, const Insistencia& insiste);
    qsizetype escrevePedaco(QByteArrayView pedaco) const;
    bool faltaPapel(int erro) const;
    int aCaminho() const;
    bool aguarda(short evento, std::chrono::milliseconds espera) const;

    QString m_nome;
    int m_descritor;
};
