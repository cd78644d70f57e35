#pragma once

#include "nfce/document/IDfeServidor.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/TDfeNFCeDanfce.h"
#include "nfce/document/XmlDestinatario.h"
#include "platform/Ini.h"

struct ServicoSefaz;

struct PedidoCancelarNF {
    QString chave;
    QString protocolo;
    QString justificativa;
    QString dataHora; ///< Empty is now.
    int sequencia = 1;
    QString fuso; ///< "-03:00" when empty.
    QString lote;
};

struct PedidoInutilizarNF {
    QString id;
    QString ano; ///< Two digits.
    QString cnpj;
    QString modelo;
    QString serie;
    QString numeroInicial;
    QString numeroFinal;
    QString justificativa;
};

/// Every exchange with the state's tax authority: it builds the request from templates, signs, validates and logs it,
/// and keeps the files that the shop must hold. A refusal is a reply like any other; only a failure throws.
/// Relative folders are under the program folder.
class TDfeNFCe {
public:
    TDfeNFCe();
    TDfeNFCe(const TDfeNFCe&) = delete;
    TDfeNFCe& operator=(const TDfeNFCe&) = delete;

    static QString Versao() { return "7.1.48.8681"; }

    // The issuer
    TAmbienteKind Ambiente = akHomologacao;
    QString CNPJ;
    const QString& UF() const { return m_uf; }
    void SetUF(const QString& sigla);
    TVersaoManual VersaoManual() const { return m_versao; }
    void SetVersaoManual(TVersaoManual versao);
    QString IdCSRT, CSRT; ///< The technical responsible's code, for a note that has infRespTec.

    // The certificate
    TDfeCertStringNFCe NomeCertificado; ///< Setting a name opens that certificate.
    TCertificadoKind TipoCertificado = ckFile;
    QString CaminhoCertificado, SenhaCertificado; ///< A file to use instead of an installed one.
    TOnCheckCertificateEventNFCe OnCheckCertificate;

    // The connection, which always checks the server's certificate
    QString ArquivoCA;
    int TimeOut = 0; ///< Milliseconds.
    QString Proxy, Usuario, Senha;
    QString ArquivoServidoresHom, ArquivoServidoresProd;
    bool AtualizarArquivoServidores = true;
    QString EnderecoAtualizacao; ///< The HTTPS folder that the address files are refreshed from; empty for never.
    QString ServidorSimulado;    ///< When set, it answers for every service.
    TDfeIntegrador Integrador;

    // Folders
    QString DiretorioTemplates = "Templates/";
    QString DiretorioEsquemas = "Esquemas/";
    QString DiretorioLog = "Log/";
    QString DiretorioXmlDestinatario = "XmlDestinatario/";
    const QString& DiretorioLogErro() const { return m_logErro; }
    void SetDiretorioLogErro(const QString& pasta);

    bool ValidarEsquemaAntesEnvio = false;
    int MaxSizeLoteEnvio = 500; ///< In KB; a larger lot goes zipped.
    QString CaracteresRemoverAcentos = "áéíóúàèìòùâêîôûäëïöüãõñçÁÉÍÓÚÀÈÌÒÙÂÊÎÔÛÄËÏÖÜÃÕÑÇºª";
    TDanfceSettings DanfceSettings;
    TDfeEmailSettings EmailSettings;
    QStringList ErrosValidador; ///< Of the last failed validation.

    TOnLogEventNFCe OnLog;
    TOnXmlDestinatarioEvent OnXmlDestinatario;
    TOnXmlCanDestinatarioEvent OnXmlCanDestinatario;
    /// A file about a reply could not be written. The authority has acted, so the reply is returned all the same.
    std::function<void(const Erro&)> OnFalhaAoGuardar;
    /// Writes such a file. After a failure it tries once more, because whoever was told may have made room.
    void GuardaSemPerderResposta(const std::function<void()>& gravacao) const;

    /// The folder of this manual version under a root such as "Templates/".
    QString PastaVersao(const QString& caminho) const;
    QString PastaTemplatesUF() const;
    /// A file's text: by its path, else the state's own template, else the one for all states, else the shipped one.
    QString LoadTemplate(const QString& nome) const;
    /// Downloads both address files when either is four hours old. On any failure both stay as they were.
    void UpdateIniServidores();

    /// Each infNFe of the text as a signed NFe with its QR code.
    QString AssinarNota(const QString& xml);
    /// The lot of a signed note. Its size is checked apart: an oversize lot is not refused, but zipped.
    QString ValidarLoteParaEnvio(const QString& numeroLote, const QString& nota);
    void ValidarTamanhoArquivoEnvio(const QString& nota) const;
    QString CalcularHashCSRT(const QString& chave, const QString& csrt) const;

    /// An authorisation leaves "<key>-nfce.xml" among the recipient files.
    QString EnviarNFSincrono(const QString& numeroLote, const QString& xml, bool compactar = false);
    /// An accepted one leaves "<key>-caneve.xml".
    QString CancelarNF(PedidoCancelarNF pedido);
    /// An accepted one leaves "<id>-inut.xml".
    QString InutilizarNF(const PedidoInutilizarNF& pedido);
    /// Also writes the recipient file of a note whose own reply never came.
    QString ConsultarNF(const QString& chave);
    QString StatusDoServico();

    bool ValidarArquivoXmlDestinatario(const QString& xml, QStringList* mensagens = nullptr);
    QString GerarXMLEnvioDestinatario(const QString& chave, const QString& logEnvio, const QString& logRetorno,
                                      const QString& arquivoDestino);

    QString GetLinkQRCode(const QString& xml);
    /// The note as text or as a file, alone or with its cancellation; two files are separated by a comma.
    void ImprimirDanfce(const QString& xml, const QString& modelo, const QString& impressora);
    void VisualizarDanfce(const QString& xml, const QString& modelo = {});
    /// The "name=value" lines that the DANFCE reads.
    QStringList MontarParametrosDanfce(const QString& modelo = {});

    QStringList ListarCertificados();
    QDateTime GetVencimentoCertificado();
    QString HashCertificado() { return servidor().GetCertificateHash(); }
    void SetHashCertificado(const QString& hash) { servidor().SetCertificateHash(hash); }

private:
    /// One request on its way to a service.
    struct Troca {
        const ServicoSefaz& servico;
        QString pedido;
        QString id;                ///< What its logs are named after: the access key, as a rule.
        QString corpo;             ///< What the envelope carries, when that is not the request itself.
        bool jaRegistrada = false; ///< The caller has written the request's log.
    };
    struct ServidoresLidos {
        QByteArray conteudo;
        Ini ini;
    };

    template <class Excecao>
    [[noreturn]] void falha(const QString& mensagem) const
    {
        throw Excecao(mensagem, m_logErro);
    }

    /// Runs the operation, and passes any failure on as that kind.
    template <class Excecao>
    auto comoFalhaDe(const auto& operacao, const QString& prefixo = {}) const
    {
        try {
            return operacao();
        } catch (const Erro& erro) {
            falha<Excecao>(prefixo + erro.mensagem());
        }
    }

    IDfeServidor& servidor();
    QString pastaLog() const;
    QString pastaXmlDestinatario() const;
    QString pastaEsquemas() const;
    QString arquivoServidores() const;
    const Ini& servidores(const QString& arquivo);
    QString preenche(const QString& modelo, const QStringList& valores) const;
    QString semAcentos(const QString& texto) const;
    void exige(bool condicao, const QString& mensagem) const;
    void exigeSemAcento(const QString& valor, const QString& mensagem) const;

    void ValidarParametros() const;
    void PrepararCertificado();
    void preparaConsulta();
    QString ParametroSoap(const QString& chave, const QString& padrao);
    QString UrlServico(const ServicoSefaz& servico);
    QString xsdDoComando(const QString& comando) const;
    void ValidarEsquema(const QString& xml, const QString& comando);
    QString assina(const QString& xml, const QString& elemento);
    QString envelope(const Troca& troca);
    QString executa(const Troca& troca);
    void guardaLog(const QString& conteudo, const Troca& troca, bool resposta);

    QString pedidoAoIntegrador(const Troca& troca);

    QString assinaUmaNota(const QString& infNFe, const QString& suplemento);
    void confereTipoDeEmissao(const QString& nota) const;
    QString comResponsavelTecnico(QString nota, const QString& chave) const;
    QString grupoSuplementar(const QString& assinada, QString conteudo);
    TDfeNFCeXmlDestinatario geradorDoDestinatario(const QString& chave) const;
    void GravarIndicesEnvio(const QString& logEnvio);
    void GravarXmlDestinatario(const QString& chave, const QString& cStat, const QString& resposta);

    void confereCancelamento(const PedidoCancelarNF& pedido) const;
    QString AssinarEventos(const QString& xml);
    void gravaCancelamento(const PedidoCancelarNF& pedido, const QString& lote, const QString& resposta);
    void confereInutilizacao(const PedidoInutilizarNF& pedido) const;

    QString urlQrCode(const QString& arquivo, const QString& padrao);
    QString modeloDoFormato() const;
    TDfeNFCeDanfce& preparaDanfce(const QString& xml, const QString& modelo, const QStringList& outros);

    QString m_uf;
    TVersaoManual m_versao = vm50;
    QString m_logErro;
    IDfeServidor m_servidor;
    IDfeUtilitarios m_utilitarios;
    std::map<QString, ServidoresLidos> m_servidores;
    QDateTime m_ultimaAtualizacao;
    std::optional<TDfeNFCeDanfce> m_danfce;
};
