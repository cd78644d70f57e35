#pragma once

#include <QTemporaryDir>

/// The NF-e transmitter's folders for the length of a test, and the settings that name them. Make it a member of a
/// fixture that has a program folder.
class TransmissorDeTeste {
public:
    TransmissorDeTeste();

    QString envio() const { return m_pasta.filePath("envio/"); }
    QString retorno() const { return m_pasta.filePath("retorno/"); }
    QString backup() const { return m_pasta.filePath("backup/"); }

private:
    QTemporaryDir m_pasta;
};
