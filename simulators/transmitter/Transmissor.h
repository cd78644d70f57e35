#pragma once

#include "simulators/tax_authority/Sefaz.h"

/// An NF-e transmitter with a tax authority of its own behind it, all in one folder:
///
///     envio/, retorno/    requests and answers
///     backup/             text files in Textos/; signed notes in Assinados/; authorised notes and events in
///                         Autorizados/yyyymm/
///     sefaz/              the authority's certificates and its memory
///     modo                how to fail; docs/simulators.md lists the modes
///     pronto              the mode in force, written once the transmitter works by it
class Transmissor {
public:
    Transmissor(const QString& pasta, const Cadastro& cadastro, const QString& pastaDeEsquemas);

    /// Serves the requests that are waiting.
    void atende();

private:
    /// One answer of an exchange: the name that the modes know it by, and its files in the return folder.
    struct Passo {
        QString nome;
        QString sucesso;
        QString erro;
    };

    void leModo();
    bool modoE(const char* modo, const Passo& passo) const { return m_modo == QStringList{modo, passo.nome}; }
    /// Does the work and answers with its result, or with the error that it threw. False ends the exchange.
    bool cumpre(const Passo& passo, const std::function<QString()>& trabalho);
    void responde(const QString& nome, const QString& texto);
    QString chamaSefaz(const QString& pedido);

    // Each takes the request's name less its suffix, and its content.
    void emite(const QString& nome, const QByteArray& pedido);
    void informaStatus(const QString& nome, const QByteArray& pedido);
    void consulta(const QString& nome, const QByteArray& pedido);
    void cancela(const QString& nome, const QByteArray& pedido);
    void corrige(const QString& nome, const QByteArray& pedido);
    void inutiliza(const QString& nome, const QByteArray& pedido);

    QString proximoLote();
    QString enviaEvento(const QString& lote);
    /// Keeps the note with its protocol when the reply shows it authorised, and hands the reply on.
    QString guardaSeAutorizada(const QString& chave, const QString& resposta);
    void guarda(const QString& chave, const QString& sufixo, const QString& xml);

    const QString m_pasta;
    const Credencial m_credencial;
    Sefaz m_sefaz;
    QStringList m_modo;
    bool m_calado = false;                        ///< For the rest of the request being served.
    QList<std::pair<QString, QString>> m_retidas; ///< Answers that come when the mode changes.
};
