#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Banco.h"

#include <QProcess>
#include <QTemporaryDir>

/// A note as the authority holds it.
struct NotaNaSefaz {
    QString chave;
    int serie = 0;
    int numero = 0;
    QString protocolo;
    bool cancelada = false;
    QString xml; ///< The NFe element that it received.
};

/// The tax-authority simulator for the length of a test. Make it a member of any fixture:
///
///     SefazDeTeste sefaz;
///     sefaz.configuraCaixa(banco);   // the store, the certificate and the settings
///     publica();                     // the till reads the store from its package
///
/// The till then issues in homologation, series 1, from number 1. `TemInternet` answers whether this simulator runs.
class SefazDeTeste {
public:
    SefazDeTeste();
    ~SefazDeTeste();

    /// Sets the current program folder up, and the configured store in the central database. It may be called again for
    /// another till's folder, with another series.
    void configuraCaixa(Banco& banco, int serie = 1);
    /// For a till with no database: writes the demonstration store into its off-line tables.
    void configuraCaixa(BaseOffLine& base, int serie = 1);

    void normal() { modo("normal"); }
    void foraDoAr() { modo("down"); }
    /// Each request is carried out at once and answered after the delay. The key `NFCeTimeOut` is how long a till
    /// waits.
    void lenta(int milissegundos) { modo("slow " + QString::number(milissegundos)); }
    /// Carries out the next authorisation, cancellation or voiding, and loses its reply.
    void perdeResposta() { modo("drop"); }
    /// The same, and is down from then on.
    void perdeRespostaECai() { modo("drop-then-down"); }
    /// Refuses every note with that code; 501 refuses cancellations too.
    void rejeita(int cStat) { modo("reject " + QString::number(cStat)); }
    void respondeLixo() { modo("garbage"); }
    void modo(const QString& nome);
    /// Takes the till's internet away, or gives it back.
    void internet(bool ligada);

    /// The notes authorised, oldest first, cancelled ones included.
    QList<NotaNaSefaz> notas() const;
    QList<int> numerosInutilizados() const;

    QString endereco() const { return m_endereco; }
    /// A file of its folder, such as "loja.pfx" or "autoridade.pem".
    QString arquivo(const QString& nome) const { return m_pasta.filePath(nome); }
    QString linhaDe(const QString& nome) const;

private:
    void configuraPasta(int serie);
    QList<QStringList> assentos(const QString& tipo) const;

    QTemporaryDir m_pasta;
    QProcess m_processo;
    QString m_endereco;
};
