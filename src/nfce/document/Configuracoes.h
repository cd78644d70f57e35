#pragma once

#include "nfce/document/Caminhos.h"
#include "nfce/document/Versoes.h"

#include <functional>

enum TFormatoDanfce { fdNormal, fdMensagemEletronica };
enum TCertificadoKind { ckMemory, ckLocalMachine, ckFile, ckActiveDiretory, ckSmartCard };
enum TEntregaXML { exEmail, exGuardaNotas };

using TOnLogEventNFCe = std::function<void(const QString& aNome, const QString& aID, const QString& aFileName)>;
using TOnCheckCertificateEventNFCe = std::function<void(QString& CertificateName)>;
using TOnXmlDestinatarioEvent = std::function<void(const QString& aFileName)>;
using TOnXmlCanDestinatarioEvent = std::function<void(const QString& aFileName)>;

/// How the DANFCE, the consumer's printed summary of a note, looks.
class TDanfceSettings {
public:
    QString FraseContingencia = "Danfce em contingência - Impresso em decorrência de problemas técnicos";
    QString FraseHomologacao = "SEM VALOR FISCAL";
    int QtdeCopias = 1;
    QString LogotipoEmitente;    ///< An image file.
    QString LineDelimiter = "|"; ///< Stands for a line break in descriptions and additional information.
    int InfCplMaxRow = 7;
    QString ModeloDanfce = ResolveCaminhoCompleto("Templates/vm60/Danfce/retrato.rtm");
    QString ModeloDanfceMensagemEletronica = ModeloDanfce;
    TFormatoDanfce FormatoDanfce = fdNormal;
    bool ExibirDetalhamento = false; ///< Whether the items are listed.
    QString TokenNFCe;               ///< The security code (CSC): a secret.
    QString IdTokenNFCe;
    QString ParamsAvancados; ///< "name=value;name=value"

    int InfCplMaxCol() const { return m_infCplMaxCol; }

    /// Refuses fewer than 50 columns.
    void SetInfCplMaxCol(int colunas);

private:
    int m_infCplMaxCol = 68;
};

struct TDfeEmailSettings {
    QString EmailRemetente;
    QString EmailDestinatario;
    QString ServidorSmtp;
    QString Usuario;
    QString Senha;
    QString Assunto;
    QString Mensagem;
    int Porta = 0;
    bool Autenticacao = false;
    QString CCo;
    QString CC;
    int TimeOut = 0;
    bool AnexarDanfcePDF = true;
    bool ConteudoHtml = false;
};

/// The name of the certificate in use, with a listener for its changes.
class TDfeCertStringNFCe {
public:
    std::function<void(const QString& texto)> OnTextoAlterado;

    const QString& Text() const { return m_texto; }
    void SetText(const QString& texto);

private:
    QString m_texto;
};

/// The program through whose two folders a shop in Ceará exchanges its requests with the authority.
class TDfeIntegrador {
public:
    bool Ativar = false;
    int NumeroSessao = 0;
    int TimeOut = 0;

    const QString& DiretorioEntrada() const { return m_entrada; }
    const QString& DiretorioSaida() const { return m_saida; }

    /// While `Ativar` is set, each folder must exist and differ from the other.
    void SetDiretorioEntrada(const QString& pasta);
    void SetDiretorioSaida(const QString& pasta);

private:
    void confere(const QString& pasta, const QString& outra, const QString& seInexistente) const;

    QString m_entrada;
    QString m_saida;
};
