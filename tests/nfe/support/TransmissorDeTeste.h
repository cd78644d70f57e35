#pragma once

#include <QProcess>
#include <QTemporaryDir>

/// The NF-e transmitter's folders for the length of a test, and the settings that name them and the DANFE program's
/// stand-in. Make it a member of a fixture that has a program folder, and call `liga` to have requests answered.
class TransmissorDeTeste {
public:
    TransmissorDeTeste();
    ~TransmissorDeTeste();

    /// Starts the simulator, or restarts it.
    void liga();
    /// One of the modes of docs/simulators.md, such as "reject 778" or "silent key". It is in force on return.
    void modo(const QString& nome);
    void normal() { modo("normal"); }

    /// The keys that the authority has authorised, oldest first, cancelled ones included.
    QStringList autorizadas() const { return assentos("authorised"); }
    /// The keys of the authority's entries of a kind: "cancelled", "corrected", "denied", "voided".
    QStringList assentos(const QString& tipo) const;
    /// The DANFE program's calls once there are that many: each is "ok" or its failure, and then the arguments.
    QList<QStringList> danfes(int esperados) const;

    QString envio() const { return m_pasta.filePath("envio/"); }
    QString retorno() const { return m_pasta.filePath("retorno/"); }
    QString backup() const { return m_pasta.filePath("backup/"); }
    /// Any other file of its folder, such as "sefaz/autoridade.pem".
    QString arquivo(const QString& nome) const { return m_pasta.filePath(nome); }

private:
    void desliga();

    QTemporaryDir m_pasta;
    QProcess m_processo;
};
