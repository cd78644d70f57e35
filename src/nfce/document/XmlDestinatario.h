#pragma once

#include "nfce/document/Configuracoes.h"

/// Builds, from the logs, the file that the shop must keep and the consumer may ask for: the signed note joined with
/// its protocol, "<key>-nfce.xml", or "<key>-den.xml" when its use was denied.
///
/// Until that file is written, an index file named by the key alone says in which request log the note lies.
class TDfeNFCeXmlDestinatario {
public:
    QString Chave;
    QString DiretorioLog;
    QString DiretorioXmlDestinatario;
    QString LogEnvio;
    QString LogRetorno;        ///< The reply to a synchronous send or to a consultation.
    QString LogConsultaRecibo; ///< The reply about a whole lot; when set, it is used instead.
    QString ArquivoDestino;    ///< Chosen by the protocol's status when empty.
    QString Template;          ///< Two "%s": the note and its infProt.
    bool SalvarArquivo = true;
    TOnXmlDestinatarioEvent OnXmlDestinatario;

    /// The nfeProc of `Chave`. Empty for a rejected note, and for a protocol that is about another text of the note:
    /// that is logged and written to "Erro-<key>", and the index stays.
    QString GerarXmlDestinatario();

    /// Writes the file of a 44-digit key, or those of a 15-digit receipt; does nothing without an index file.
    void GerarPorReciboOuChave(const QString& numero);

private:
    QString GetProtocolo();
    QString LogEnvioDoIndice(const QString& numero) const;
    QString naPasta(const QString& nome) const;
    QString destinoPara(int cStat) const;
    void geraDoRecibo(const QString& recibo);
    void registraDigestDiferente(const QString& nota, const QString& protocolo);
};

/// Joins a cancellation event with the authority's acceptance of it, for "<key>-caneve.xml".
class TDfeNFCeEventoXmlCancelamentoDestinatario {
public:
    QString IdEvento;
    QString Template; ///< Two "%s": the evento and the retEvento.

    /// Each takes the log's content, and refuses one that is not about a cancellation.
    void SetLogPedido(const QString& conteudo);
    void SetLogRetornoEvento(const QString& conteudo);

    QString GerarXmlCancelamentoDestinatario() const;

private:
    void confereHomologado() const;

    QString m_pedido;
    QString m_retorno;
};
