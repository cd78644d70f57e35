#pragma once

#include "core/Filial.h"
#include "core/fiscal/CStat.h"
#include "nfce/ConfiguracaoNFCe.h"
#include "nfce/EventoNFCe.h"

class TDfeNFCe;
class TDfeNFCeDataSets;
struct DadosDaNota;

/// The certificate that the issuer signs with. All empty when it has none.
struct tDadosCertificado {
    QString RazaoSocial;
    QString Tipo;
    QString Certificado;
    QDateTime Vencimento;
};

/// An authorised note to cancel.
struct CancelamentoNFCe {
    int venda = 0;
    QString chave;
    QString protocolo;     ///< Of its authorisation; when empty, the one that the authority reports.
    QString justificativa; ///< At least 15 characters.
};

/// Numbers to void. A key, when there is one, gives the series and the number.
struct InutilizacaoNFCe {
    int venda = 0;
    QString chave;
    int serie = 0;
    int numeroInicial = 0;
    int numeroFinal = 0;
    QString justificativa; ///< At least 15 characters.
};

/// The layer between a sale and the tax authority: `tNFCeDbf` for the till's sales, `tNFCeDao` for those of the central
/// database. Creating one does nothing and never fails; it sets itself up at the first operation that needs it.
/// Failures throw `Erro`, unless an operation says otherwise.
class tNFCe {
public:
    virtual ~tNFCe();
    tNFCe(const tNFCe&) = delete;
    tNFCe& operator=(const tNFCe&) = delete;

    /// Makes the folders and opens the certificate now, so that the first sale does not wait and the operator hears at
    /// once of a missing certificate. Without an environment it ends the operation with a message.
    void Inicializa();
    /// Closes the certificate and the connection; the next operation sets up again.
    void LiberaComponentes();

    static QString VersaoComponente();
    static bool EmHomologacao() { return TpAmbConfigurado() == "2"; }
    static bool EmProducao() { return TpAmbConfigurado() == "1"; }
    /// Throws for a note of the environment in which this machine does not issue: its authority knows no such note, and
    /// may have another under the same number.
    static void ExigeMesmoAmbiente(bool homologacao);

    tDadosCertificado GetDadosCertificado();
    /// Warns, once a day, when the certificate has expired or will within a month: from then on no note can be issued.
    void avisaDoVencimento();
    QStringList ListaCertificados();
    /// The name as it is listed; empty when none matches. Case and quotes are ignored. Without that name, one of the
    /// same CNPJ serves: a company that changed its name has it in the certificate renewed on one till alone.
    QString NomeCertificadoInstalado(const QString& nome);

    /// Whether the authority is in service; it also sets our clock. Never throws.
    bool AtualizaStatusServico() { return consultaStatus() == Servico::EmOperacao; }
    /// Whether nobody would act on a request now: there is no internet, or the authority is out of reach or paused.
    bool SefazForaDoAr();

    /// The authority's status of a key, or "217" when it has no such note; empty for a blank key.
    QString ConsultaCStat(const QString& chave);
    /// Gives the reply, which is left in Status.xml too; empty for a blank key.
    QString ConsultaNFCe(const QString& chave);
    /// The day the authority received the note; invalid when it knows none.
    QDate DataAutorizacao(const QString& chave);

    /// Cancels the note, or voids its number when it was never authorised, and records the outcome. True when the
    /// authority agreed or already shows it cancelled; a refusal is shown and answers false.
    [[nodiscard]] bool CancelaPorChave(const CancelamentoNFCe& pedido);
    /// Voids the numbers, answering in the same way. An excluded series answers false in silence, and an authorised key
    /// throws: only `CancelaPorChave` undoes an authorisation. An earlier note of the sale, authorised without our
    /// knowing, is cancelled.
    [[nodiscard]] bool CancelaNFCe(const InutilizacaoNFCe& pedido);

    /// Each takes an access key or the path of an XML file. A note that is not found is only reported.
    void ImprimeDanfce(const QString& chave, int copias = 1) { DanfceNFCe(chave, true, copias); }
    void VisualizaDanfce(const QString& chave) { DanfceNFCe(chave, false, 1); }

    /// Whether a copy of the note kept in contingency lies in this till or in the shared archive.
    static bool ExisteXmlContingencia(const QString& chave);
    /// Moves this till's XML files to the shared archive; nothing happens while the shared folder is out of reach.
    /// Years of them may wait, so only whoever exports by the menu waits for all.
    static bool TransfereXmls(bool todos = false);

protected:
    tNFCe();

    /// A signed note, ready to be sent or kept.
    struct Nota {
        QString chave;
        QString xml;
        bool emContingencia = false; ///< To be kept and sent later.
        bool guardada = false;       ///< It was kept before, so that copies of it may lie about.
    };

    virtual QString nomeDaClasse() const = 0;
    /// The store that issues. Throws when it is not known.
    virtual tMdlFilial filialEmissora() = 0;
    /// The sale's note: the one kept for it (`notaGuardada`), or else a new one (`preencheNota`).
    virtual QString CarregaDataSet(int venda, bool emContingencia) = 0;
    virtual void GravarDadosEvento(const EventoNFCe& evento) = 0;
    /// The status recorded for the sale; empty when none.
    virtual QString cStatGravado(int venda) = 0;
    virtual bool vendaCancelada(int venda) = 0;
    /// Whether the authorised note that holds the sale's number was made for some other sale, here or elsewhere.
    virtual bool notaDeOutraVenda(const EventoNFCe& nota) = 0;
    /// When the sale was made; an authorised note is recorded under its own time of issue, where that is known.
    virtual QDateTime momentoDaVenda(int venda) = 0;
    /// Clears away what was kept of a sale whose note has been authorised, under the key sent or another.
    virtual void apagaCopias(const Nota& enviada, const QString& autorizada) = 0;
    /// What more to say of a refusal than the authority's reason.
    virtual QString comoSeguir(const QString& /*cStat*/) const { return {}; }

    TDfeNFCe& Componente();
    /// Sets up, and throws when the store has no certificate installed here.
    void exigeCertificado();

    enum class Servico { EmOperacao, Incerto, Paralisado, ForaDeAlcance, SemInternet };
    /// Waits for the answer no longer than `maximoMs`, nor than for any other reply.
    Servico consultaStatus(int maximoMs = std::numeric_limits<int>::max());

    /// Whether a note was authorised before a sale was made. The clocks may be some minutes apart.
    static bool anteriorAVenda(const EventoNFCe& nota, const QDateTime& venda);

    /// Whether the sale's note needs no sending; throws when it was cancelled or voided.
    static bool jaAutorizada(const QString& cStat);

    /// What the authority made of a note.
    struct Veredito {
        EventoNFCe evento;      ///< With the key of the note that stands for the sale, which may be an earlier one.
        bool rejeitada = false; ///< The note itself was read and refused.
    };

    /// Fills and signs the sale's note; an excluded series makes it a contingency note too.
    Nota PreparaNFCe(int venda, bool emContingencia);
    /// The signed note kept under that key; empty when there is none.
    static QString notaGuardada(const QString& chave);
    QString preencheNota(DadosDaNota nota, bool emContingencia);
    /// Keeps the note to be sent later, and records the sale as pending.
    void guardaEmContingencia(int venda, const Nota& nota);

    /// Sends the note and gives the authority's verdict. Throws when there is none.
    Veredito EnviaNFCe(int venda, const Nota& nota);
    /// Records the verdict and shows a refusal; true when the sale has an authorised note.
    bool concluiEnvio(const Nota& nota, const Veredito& veredito);
    /// Asks about a key. Of an authorised note, the recipient's file is written where it is missing.
    QString consultaChave(const QString& chave);
    /// The same for whoever waits for it, who is told in plain words when the authority is away.
    QString consultaComAviso(const QString& chave);
    void SalvarEvento(EventoNFCe evento);

    /// Hands the authorised note to the archive service and gives its answer. A failure is told once, and the service
    /// is then left alone for some minutes.
    QString entregaAGuardaNotas(const QString& chave);

    /// The time of issue that an authorised note states, or one of the same month.
    QDateTime emissaoDa(const EventoNFCe& nota);

    /// What the customer handed over for the note last issued, for its DANFCE alone.
    struct Recebimento {
        QString chave;
        Currency troco;
        Currency recebido;
    };
    Recebimento m_recebimento;

private:
    void criaComponentes();
    bool configuraEmitente(const tMdlFilial& filial);
    QString transmite(int venda, const QString& nota);
    EventoNFCe resolveDuplicidade(const EventoNFCe& rejeicao);
    void completaXmlDestinatario(const QString& chave, const QString& resposta);
    bool CancelaOuInutiliza(InutilizacaoNFCe pedido, const std::optional<QString>& protocolo);
    /// After a refused voiding: the sale's own note that holds the number, sent before the one kept in contingency,
    /// when its reply was lost. It is then recorded as the sale's.
    std::optional<EventoNFCe> notaQueOcupaONumero(const InutilizacaoNFCe& pedido, const QString& recusa);
    QString cancela(const InutilizacaoNFCe& pedido, const QString& protocolo);
    QString inutiliza(const InutilizacaoNFCe& pedido, bool cnpjDaChave);
    bool concluiCancelamento(const InutilizacaoNFCe& pedido, const QString& resposta);
    QString localizaXml(const QString& chave);
    void DanfceNFCe(const QString& chave, bool imprimir, int copias);

    std::unique_ptr<TDfeNFCe> m_componente;
    std::unique_ptr<TDfeNFCeDataSets> m_dataSets;
    tDadosCertificado m_dadosCertificado;
    QDate m_avisoDoVencimento; ///< The day that it was last warned of.

    /// The note last sent.
    struct Envio {
        QString chave;
        QDateTime emissao;
    };
    Envio m_envio;

    QDateTime m_guardaNotasParadaAte; ///< Invalid while the archive service answers.
};
