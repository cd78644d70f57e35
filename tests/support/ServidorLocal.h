#pragma once

#include <QProcess>
#include <QTemporaryDir>

/// A Python server on loopback for the length of a test. Its script runs in a folder of its own, which holds a
/// self-signed certificate for 127.0.0.1 (certificado.pem, chave.pem), and prints its port when it is ready.
class ServidorLocal {
public:
    explicit ServidorLocal(const QString& roteiro, const QStringList& argumentos = {});
    ~ServidorLocal() { para(); }

    void para();
    QString endereco() const { return "127.0.0.1:" + m_porta; }
    QString arquivo(const QString& nome) const { return m_pasta.filePath(nome); }

private:
    QTemporaryDir m_pasta;
    QProcess m_processo;
    QString m_porta;
};

/// A real FTP server, which the program's configuration is pointed at as the support server and as proof of internet.
class ServidorFtp : public ServidorLocal {
public:
    enum class Tls { Exigido, Ausente };

    explicit ServidorFtp(Tls tls = Tls::Exigido);
    ~ServidorFtp();

    /// Where a path under the support root is on disk.
    QString remoto(const QString& caminho) const { return arquivo("conta/suporte/" + caminho); }
};
