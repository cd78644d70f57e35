/*
 * Sends a stored invoice to the tax authority through the transmitter's folders and records each
 * answer as it comes: key, lot, receipt, then protocol. `envia` reserves the invoice, checks it
 * and hands the file to one `Envio`, whose `executa` first asks about any earlier attempt, so that
 * a note the authority already has isn't sent twice. Each stage needs what the one before it
 * obtained, because that names the next answer file. What is saved along the way lets a later
 * attempt pick up after an interruption.
 */
#include "nfe/envio/Envio.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/AmbienteNFe.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/fiscal/SituacaoNFe.h"
#include "finance/boleto/Boletos.h"
#include "fiscal_files/LeitorXmlFiscal.h"
#include "nfce/GuardaNotas.h"
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/envio/Danfe.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "nfe/envio/Situacao.h"
#include "nfe/envio/VendasDaNota.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

constexpr int digitosDaChave = 44;
constexpr int digitosDeLoteERecibo = 15;

/// The key in the transmitter's answer to a text file; empty when it refused the file.
QString chaveDaResposta(const QString& resposta)
{
    const QString texto = resposta.toUpper();
    // Takes what follows the first marker, drops everything but digits and keeps the first 44.
    // With fewer digits, or without the acceptance code, the result is empty.
    const QString chave = soNumero(texto.section("CHAVENFE", 1)).left(digitosDaChave);
    return texto.contains("CSTAT=01") && chave.size() == digitosDaChave ? chave : QString();
}

// An unavailable service is left out because it passes no judgement on the note, which must not be
// marked as rejected for it.
bool ehRejeicao(const QString& cStat)
{
    return StrToInt2(cStat) >= 200 && !CStatIndisponivel(cStat);
}

/// What becomes of an invoice that the authority rejected.
QString depoisDaRejeicao(const QString& cStat)
{
    // A typed return can't name the invoice of what comes back.
    const QString devolucaoSemOriginal = "321";
    if (cStat == devolucaoSemOriginal)
        return "\nInutilize-a em " + Caminho::notasFiscais + " (F7) e faça a devolução em "
            + Caminho::movimentacaoInterna + ", com a nota original em NF.Vinculado.";
    return "\nCorrija o cadastro e processe-a de novo em " + Caminho::notasFiscais
        + " (F7), ou inutilize-a ali e gere outra.";
}

/// One attempt to have an invoice authorised. Its caller holds the invoice's `NotaEmEnvio`.
class Envio {
public:
    // `m_antes` is read before this attempt overwrites anything, so the earlier lot and receipt
    // stay at hand for clearing their files. The row must exist, which `envia` has checked by
    // then. `m_emissao` and `m_nome` are built from members declared above them, so the order of
    // declaration matters. Invoice 123 gets a name that starts with "000123_" and ends in a dot,
    // ready for "txt" or "err".
    Envio(Banco& banco, int nota, PastasDoTransmissor pastas)
        : m_banco(banco)
        , m_nota(nota)
        , m_pastas(std::move(pastas))
        , m_antes(banco.AbreSQL("SELECT numero, emissao, nfe_key, nfe_lot, nfe_rec FROM fc_nf WHERE codigo = $1",
                                {nota})[0])
        , m_emissao(m_antes["emissao"].dataHora().date())
        , m_nome(ComZeros(6, nota) + u'_' + soNumero(EmitenteDaNota(banco, nota).dados.cnpj) + "_001_"
                 + m_emissao.toString("dd_MM_yyyy") + "-nfe.")
    {
    }

    bool executa(const QByteArray& arquivo);
    /// The DANFE and the archive's copy, when the note was authorised.
    void entregaDocumentos(bool imprimeDanfe) const;
    /// Why the transmitter or the authority did nothing about the note; empty when they did.
    const QString& semServico() const { return m_semServico; }

private:
    // The request and its good answer bear the same name and differ only in folder. The name
    // depends on the invoice alone, so a later attempt can still find the answer to an earlier
    // one.
    Respostas daChave() const { return {m_pastas.retorno + m_nome + "txt", {m_pastas.retorno + m_nome + "err"}}; }
    Respostas doLote(const QString& chave) const
    {
        return {m_pastas.retorno + chave + "-num-lot.xml", {m_pastas.retorno + chave + "-nfe.err"}};
    }
    // Pads the number to 15 digits: lot 77 is awaited as thirteen zeros, 77 and "-rec.xml", or
    // ".err" on failure.
    Respostas numeradas(qint64 numero, const char* sufixo) const
    {
        const QString base = m_pastas.retorno + ComZeros(digitosDeLoteERecibo, numero) + sufixo;
        return {base + "xml", {base + "err"}};
    }
    Respostas doRecibo(qint64 lote) const { return numeradas(lote, "-rec."); }
    Respostas doProtocolo(const QString& recibo) const { return numeradas(recibo.toLongLong(), "-pro-rec."); }

    bool podeIrDeNovo();
    bool naoConsta(const QString& chave);
    void reabreRejeitada();
    void ficouAqui();
    bool AguardaChaveNFe();
    qint64 AguardaLoteNFe();
    QString AguardaReciboNFe(qint64 lote);
    Parecer AguardaProtocoloNFe(const QString& recibo);
    void conclui(const Parecer& protocolo);
    void grava(const Parecer& parecer);

    void AtualizaChaveNFe(const QString& chave)
    {
        m_chave = chave;
        m_banco.ExecutaSQL("SELECT usp_AtuNf_Chave($1, $2)", {m_nota, chave});
    }
    void AtualizaLoteNFe(qint64 lote) { m_banco.ExecutaSQL("SELECT usp_AtuNf_Lote($1, $2)", {m_nota, lote}); }
    void AtualizaReciboNFe(const QString& recibo)
    {
        m_banco.ExecutaSQL("SELECT usp_AtuNf_Recibo($1, $2)", {m_nota, recibo});
    }

    Banco& m_banco;
    const int m_nota;
    const PastasDoTransmissor m_pastas;
    const Linha m_antes; ///< What earlier attempts left in the invoice.
    const QDate m_emissao;
    const QString m_nome; ///< The request's, less its extension.
    // The key this attempt works with: the stored one at first, then a late or new answer's, or an
    // earlier one that the authority names in its refusal.
    QString m_chave;
    // Keys already asked about in this attempt. They serve to clear their old lot answers and to
    // recognise an earlier note in the text of a refusal.
    QStringList m_chavesAnteriores;
    bool m_autorizada = false;
    QString m_semServico;
};

// True means that the exchange reached its end, even with a rejection. When the authority already
// had something on the note, nothing is sent and the answer is whether it is authorised.
bool Envio::executa(const QByteArray& arquivo)
{
    if (!podeIrDeNovo())
        return m_autorizada;
    reabreRejeitada();
    MsgStatus("Enviando NF-e...");
    try {
        // If the request can't be delivered, the marks made by `reabreRejeitada` are taken back
        // before the error goes on to the caller.
        EntregaPedido({m_pastas.envio + m_nome + "txt", arquivo}, daChave());
    } catch (const Erro&) {
        ficouAqui();
        throw;
    }
    try {
        // Zero stands for a failure of either step. Both mean that the transmitter made no lot of
        // the note, so it is released for correction.
        const qint64 lote = AguardaChaveNFe() ? AguardaLoteNFe() : 0;
        if (!lote) {
            ficouAqui();
            return false;
        }
        // Saved before the next wait, so that if the program stops there, the following attempt
        // knows which receipt answer to clear.
        AtualizaLoteNFe(lote);
        const QString recibo = AguardaReciboNFe(lote);
        // Unlike above, the invoice isn't released: a lot exists, and it may have reached the
        // authority.
        if (recibo.isEmpty())
            return false;
        MsgStatus("Obtendo Número do Recibo da NF-e (webService)...");
        AtualizaReciboNFe(recibo);
        conclui(AguardaProtocoloNFe(recibo));
        return true;
    } catch (const SemResposta& silencio) {
        // Silence alone leaves environment and lot in place, since the note may still be on its
        // way; only `retirado` allows its release.
        m_semServico = silencio.mensagem();
        if (silencio.retirado)
            ficouAqui();
        MsgAtencao(silencio.mensagem());
        return false;
    }
}

// Clears the way for a new sending, or answers false when the authority must be believed instead.
// The pending request goes first, so that the transmitter doesn't take it up while the authority
// is being asked.
bool Envio::podeIrDeNovo()
{
    deleteFile2(m_pastas.envio + m_nome + "txt");
    m_chave = m_antes["nfe_key"].texto().trimmed();
    if (!m_chave.isEmpty() && !naoConsta(m_chave))
        return false;
    // The transmitter may have answered after an earlier attempt gave up waiting. Such a key is
    // stored and asked about like the known one, as a note may have gone out under it.
    const QString tardia = chaveDaResposta(LeArquivoRetornoNFe(daChave().sucesso, false));
    if (!tardia.isEmpty() && tardia != m_chave) {
        AtualizaChaveNFe(tardia);
        if (!naoConsta(tardia))
            return false;
    }
    // Left in place, these old answers could be taken for those of the new attempt, whose waits
    // look for files by the same naming.
    for (const QString& chave : m_chavesAnteriores)
        doLote(chave).apaga();
    doRecibo(m_antes["nfe_lot"].inteiroLongo()).apaga();
    doProtocolo(m_antes["nfe_rec"].texto()).apaga();
    return true;
}

/// Records the note when the authority has it, and tells the operator why it does not go again.
bool Envio::naoConsta(const QString& chave)
{
    const SituacaoDaChave resposta = PerguntaSituacaoNFe(m_pastas, chave);
    m_semServico = resposta.semServico();
    m_chavesAnteriores << chave;
    // Nothing but the plain statement that the key is unknown lets the note go again. Any other
    // answer, an unavailable service included, holds it back.
    if (resposta.parecer.cStat == cStatNaoConsta)
        return true;
    grava(resposta.parecer);
    if (!m_autorizada)
        MostraSituacaoNFe(chave, resposta);
    return false;
}

/// From here on the authority may hold it, whether or not we hear so: what it documents must get no other invoice.
void Envio::reabreRejeitada()
{
    // The wait for the authority may have been long, so the invoice is checked again under the
    // lock, right before it is marked. The check must precede the update: it looks for another
    // invoice of the same sales only while the note still stands as rejected.
    Transacao transacao(m_banco);
    m_banco.ExecutaSQL("SELECT usp_TravaSequencia('nfe')"); // No invoice is saved meanwhile.
    ExigeNotaEnviavel(m_banco, m_nota);
    m_banco.ExecutaSQL("UPDATE fc_nf SET nfe_sit = NULL, posicao = 'F' WHERE codigo = $1 AND nfe_sit = $2",
                       {m_nota, SituacaoNFe::rejeitada});
    m_banco.ExecutaSQL("UPDATE fc_nf SET ambiente = $2 WHERE codigo = $1",
                       {m_nota, NfeEmProducao() ? AmbienteGravado::producao : AmbienteGravado::homologacao});
    transacao.confirma();
}

/// The transmitter refused the invoice, or never took it, and the authority has none of an earlier attempt: it can be
/// corrected.
void Envio::ficouAqui()
{
    // The key stays, so the next attempt will still ask the authority about it first.
    m_banco.ExecutaSQL("UPDATE fc_nf SET ambiente = NULL, nfe_lot = NULL WHERE codigo = $1", {m_nota});
}

bool Envio::AguardaChaveNFe()
{
    MsgStatus("Aguardando retorno da Chave da NF-e...");
    const Respostas respostas = daChave();
    const bool aceito = AguardaResposta(respostas, {.pedido = m_pastas.envio + m_nome + "txt"});
    const QString arquivo = aceito ? respostas.sucesso : respostas.erros.first();
    // The file may exist before the transmitter has finished with it.
    for (int restantes = 10; restantes >= 0 && QFileInfo(arquivo).size() == 0; --restantes) {
        // Counting from 10 down to 0 gives an empty file up to eleven waits of a second. If it is
        // still empty then, no key is found and the attempt fails with a message.
        MsgStatus(QString("Obtendo Chave da NF-e:  %1.").arg(restantes));
        Aguarda(std::chrono::seconds(1));
    }
    const QString texto = LeArquivoRetornoNFe(arquivo, false);
    MsgStatus("Tratando obtenção de informações de Chave NF-e...");
    const QString chave = chaveDaResposta(texto);
    MsgStatus("Obtendo Chave da NF-e...");
    // Stored before its file goes, so that a stop of the program never loses the key of a note on its way.
    if (!chave.isEmpty())
        AtualizaChaveNFe(chave);
    respostas.apaga();
    if (chave.isEmpty())
        MsgAtencao("Falha na obtenção da Chave da NF-e.\nDetalhes: \n\n" + texto);
    return !chave.isEmpty();
}

// Needs `m_chave` from `AguardaChaveNFe`, as the transmitter names this answer by the key.
qint64 Envio::AguardaLoteNFe()
{
    MsgStatus("Aguardando retorno do Número do Lote da NF-e...");
    const Respostas respostas = doLote(m_chave);
    const bool aceito = AguardaResposta(respostas);
    MsgStatus("Obtendo Número do Lote da NF-e...");
    // A missing or non-numeric tag also converts to 0, which is the sign of failure for the
    // caller.
    const qint64 lote = aceito ? LerTagXML(respostas.sucesso, "NumeroLoteGerado").toLongLong() : 0;
    if (!lote) {
        MsgAtencao("Falha na obtenção do Número de Lote da NF-e.\nSegue os detalhes: \n\n"
                   + (aceito ? LeArquivoRetornoNFe(respostas.sucesso, false) : respostas.leErro()));
    }
    // Only now, because the message above still reads the files.
    respostas.apaga();
    return lote;
}

QString Envio::AguardaReciboNFe(qint64 lote)
{
    MsgStatus("Aguardando retorno do Número do Recibo da NF-e (webService)...");
    const Respostas respostas = doRecibo(lote);
    const bool aceito = AguardaResposta(respostas);
    MsgStatus("Obtendo Recibo da NF-e...");
    const QString recibo = aceito ? LerTagXML(respostas.sucesso, "nRec").trimmed() : QString();
    if (recibo.isEmpty()) {
        const Parecer parecer = aceito ? ParecerDoPedido(respostas.sucesso) : Parecer();
        const QString detalhes = aceito ? parecer.texto() : LeArquivoRetornoNFe(respostas.erros.first(), false);
        // Tells a service that is down from a refusal of this lot. Just the former is reported as
        // `semServico`, since a refusal says nothing about the next note.
        if (!aceito || CStatIndisponivel(parecer.cStat))
            m_semServico = "A NF-e não chegou à SEFAZ.\n" + detalhes;
        MsgAtencao("Falha ao receber número do Recibo da NF-e.\nSegue os detalhes: \n\n" + detalhes);
    }
    return recibo;
}

/// With no cStat when the transmitter failed.
Parecer Envio::AguardaProtocoloNFe(const QString& recibo)
{
    MsgStatus("Aguardando retorno do Número do Protocolo da NF-e (webService)...");
    const Respostas respostas = doProtocolo(recibo);
    const auto mostraRestante = [](int segundos) {
        MsgStatus(QString("Aguardando retorno da situação da NF-e no SEFAZ (webService) :: %1 ...").arg(segundos));
    };
    // Silence is caught here rather than in `executa`, so that `conclui` still runs and can ask
    // for the note by its key.
    try {
        const bool aceito = AguardaResposta(respostas, {.mostraRestante = mostraRestante});
        MsgStatus("Obtendo Protocolo da NF-e...");
        if (aceito)
            return ParecerDoDocumento(respostas.sucesso);
        MsgAtencao("Falha ao receber número do Protocolo da NF-e.\nSegue os detalhes: \n\n"
                   + LeArquivoRetornoNFe(respostas.erros.first(), false));
    } catch (const SemResposta& silencio) {
        MsgAtencao(silencio.mensagem());
    }
    return {};
}

// Settles the outcome when the protocol alone doesn't. Say a resend is refused with a text that
// quotes an earlier key: that key is taken back, the query finds it authorised, and the note is
// recorded as such without a failure message.
void Envio::conclui(const Parecer& protocolo)
{
    MsgStatus("Finalizando situação da NF-e junto ao SEFAZ (webService)...");
    if (CStatAutorizado(protocolo.cStat))
        return grava(protocolo);
    // An earlier attempt may have reached the authority just ahead of this one, which it then names.
    for (const QString& anterior : m_chavesAnteriores) {
        if (protocolo.motivo.contains(anterior))
            AtualizaChaveNFe(anterior);
    }
    const SituacaoDaChave consulta = PerguntaSituacaoNFe(m_pastas, m_chave);
    m_semServico = CStatIndisponivel(protocolo.cStat) ? protocolo.texto() : consulta.semServico();
    // Takes both: a rejection in the protocol and a query that doesn't find the key. If the query
    // fails or finds something, the query's own answer goes to `grava` instead.
    const bool rejeitada = consulta.parecer.cStat == cStatNaoConsta && ehRejeicao(protocolo.cStat);
    // It may have refused only what it has already.
    if (!protocolo.cStat.isEmpty() && !CStatAutorizado(consulta.parecer.cStat)) {
        MsgAtencao("Falha na emissão da NF-e.\n" + protocolo.texto()
                   + (rejeitada ? depoisDaRejeicao(protocolo.cStat) : QString()));
    }
    if (rejeitada)
        GravaSituacaoNFe(m_banco, m_nota, SituacaoNFe::rejeitada);
    else
        grava(consulta.parecer);
}

// A code that maps to no situation leaves the row untouched, so a failed query doesn't erase what
// is known; `m_autorizada` is set anew each time.
void Envio::grava(const Parecer& parecer)
{
    const QString situacao = SituacaoDoCStat(parecer.cStat);
    if (!situacao.isEmpty())
        GravaSituacaoNFe(m_banco, m_nota, situacao, parecer.protocolo);
    m_autorizada = situacao == SituacaoNFe::autorizada;
}

void Envio::entregaDocumentos(bool imprimeDanfe) const
{
    if (!m_autorizada)
        return;
    // The note is issued: a failure of either is shown, and keeps neither the other nor the caller from going on.
    if (imprimeDanfe) {
        Alo("NF-e nº " + m_antes["numero"].texto() + " autorizada.");
        Protege([&] { EmitirDANFE(m_banco, m_chave); });
    }
    if (tConfig::GuardaNotasNFe()) {
        MsgStatus("Enviando XMl para o ambiente Guarda de Notas");
        Protege([&] { MsgStatus(EnviaGuardaNotas(m_pastas.xmlAutorizado(m_chave, m_emissao))); });
    }
}

/// `leArquivo` runs once the invoice is ours and may be sent.
bool envia(Banco& banco, int nota, const OpcoesDeEnvio& opcoes, const std::function<QByteArray()>& leArquivo)
{
    const PastasDoTransmissor pastas = ConfiguraUniNFe(banco, nota);
    const StatusEmCurso status("Aguarde...");
    // The reservation comes before the check and before `Envio` reads the row, and lasts until the
    // documents are out.
    const NotaEmEnvio reserva(banco, nota);
    ExigeNotaEnviavel(banco, nota);
    Envio envio(banco, nota, pastas);
    // The argument is evaluated first, so the file is read or generated even when `executa` then
    // finds that the note need not go.
    const bool concluido = envio.executa(leArquivo());
    envio.entregaDocumentos(opcoes.imprimeDanfe);
    // Reported last, once this note's own documents are dealt with.
    if (!envio.semServico().isEmpty() && opcoes.semServico)
        opcoes.semServico(envio.semServico());
    return concluido;
}

// Takes the file out of its folder; from here on its content lives only in memory.
QByteArray retira(const QString& arquivo)
{
    const QByteArray conteudo = LeArquivo(arquivo);
    deleteFile2(arquivo);
    return conteudo;
}

} // namespace

// Lets through a note without a situation or a rejected one. The sales check applies to both, the
// search for another invoice only to the rejected.
void ExigeNotaEnviavel(Banco& banco, int nota)
{
    const auto linha = banco.linha("SELECT nfe_sit FROM fc_nf WHERE codigo = $1", {nota});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    const QString situacao = (*linha)["nfe_sit"].texto().trimmed();
    if (!situacao.isEmpty() && situacao != SituacaoNFe::rejeitada)
        AbortaComMsg("NF-e já em uso.\nEla já foi autorizada, cancelada, inutilizada ou denegada.");
    ExigeVendasDaNota(banco, nota);
    if (situacao.isEmpty())
        return;
    // A rejected invoice counts as cancelled, so what it documents may have got another one since.
    QList<tCodAnexo> documentadas;
    for (const Linha& referencia : banco.AbreSQL("SELECT codvnd, tipo FROM fc_nfref WHERE codnf = $1", {nota}))
        documentadas << tCodAnexo{referencia["codvnd"].inteiro(), referencia["tipo"].texto()};
    fisco_ChecaNfVinculada(banco, documentadas);
}

bool EnviaNFeUniNFe(Banco& banco, int nota, const QString& arquivo, const OpcoesDeEnvio& opcoes)
{
    return envia(banco, nota, opcoes, [&] { return retira(arquivo); });
}

bool ProcessaNFe(Banco& banco, int nota, const OpcoesDeEnvio& opcoes)
{
    // Lives outside the lambda because generating the file fills it through a pointer and the
    // printing comes after the exchange. That printing follows whatever `envia` answers, and is
    // skipped only by an exception.
    tBoletos boletos(banco);
    const bool concluido = envia(banco, nota, opcoes, [&] {
        const QString arquivo = PastaTemp() + "nfe.txt";
        GeraArquivoNFeTxt(banco, nota, arquivo, {.boletos = &boletos});
        return retira(arquivo);
    });
    boletos.ImprimeBoletos(opcoes.visualizaBoletos);
    return concluido;
}
