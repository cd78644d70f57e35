// Preparing a note, sending it, and recording what the authority said.

#include "core/Internet.h"
#include "core/Operador.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/DadosDaNota.h"
#include "nfce/GuardaNotas.h"
#include "nfce/NFCe.h"
#include "nfce/RespostaSefaz.h"
#include "nfce/TextosNFCe.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Codigos.h"
#include "platform/Rede.h"
#include "platform/Relogio.h"

#include <QScopedValueRollback>

namespace {

/// The authority gives whole seconds, and its reply takes a while to come.
constexpr int toleranciaDoRelogio = 2;
/// Between the till's clock when it saved a sale and the authority's.
constexpr int folgaEntreRelogios = 10 * 60;
constexpr int segundosSemGuardaNotas = 5 * 60;
// Below this, a code that neither authorises nor denies is no verdict on the note.
constexpr int primeiraRejeicao = 200;
const QString cStatFalhaDeEsquema = "225";

void acertaRelogio(const QDateTime& daSefaz)
{
    // An unreadable date has year 0 and so never moves the clock, nor does one from another year.
    // A difference of two seconds is left alone; three are corrected.
    if (daSefaz.date().year() == Hoje().year() && std::abs(daSefaz.secsTo(Agora())) > toleranciaDoRelogio)
        AjustaRelogio(daSefaz);
}

void deixaGatilho(const QString& nome, int venda)
{
    GravaLinhas(PastaNFCe() + nome, {QString::number(venda)});
}

/// Throws unless the reply judges this very note.
void exigeVeredito(const EventoNFCe& evento, const QString& chave)
{
    // Comes first, so that an authority out of service is reported as a network failure and not as
    // a strange reply.
    ExigeSefazDisponivel(evento);
    const bool julgada = CStatAutorizado(evento.cStat) || CStatDenegado(evento.cStat);
    // An authorisation or denial must name this key. A refusal may name none, so its code is
    // enough: "225" passes, while an empty `cStat` reads as 0 and throws.
    if (julgada ? evento.chave != chave : evento.cStat.toInt() < primeiraRejeicao)
        throw ErroRespostaSoap("A resposta da SEFAZ não traz o resultado desta NFC-e. " + evento.xMotivo);
}

/// A lot may be turned away for the certificate or the envelope, with the note in it unread; a schema fault is the
/// note's own.
bool notaRejeitada(const EventoNFCe& veredito, const QString& resposta)
{
    // A `cStat` inside `infProt` shows that the note itself was read. `concluiEnvio` deletes a
    // kept note on this answer, so a doubtful refusal must give false.
    const bool lida = !IDfeUtilitarios::TagValue("cStat", resposta, "infProt").isEmpty();
    return MotivoDeRejeicao(veredito.xMotivo) && (lida || veredito.cStat == cStatFalhaDeEsquema);
}

/// This store's certificate speaks only for its own company, and its addresses lead only to its own state.
void exigeNotaDaEmpresa(const QString& chave, const TDfeNFCe& componente)
{
    const TDfeDecodeChaveNFCe nota = DecodificaChave(chave);
    // The first eight digits of a CNPJ identify the company and the rest the branch, so a note
    // from another branch in the same state passes.
    if (nota.cUF != CodigoUF(componente.UF()) || nota.CNPJ.left(8) != componente.CNPJ.left(8))
        throw Erro("Esta NFC-e é de outro estado ou empresa e só pode ser enviada na filial que fez a venda.");
}

} // namespace

tNFCe::Servico tNFCe::consultaStatus(int maximoMs)
{
    if (!TemInternet())
        return Servico::SemInternet;
    try {
        // The limit is put on the component's own setting and taken off on leaving the block, also
        // by an exception. It can only shorten the wait: 30000 with a limit of 3000 becomes 3000,
        // but 2000 stays 2000.
        int& espera = Componente().TimeOut;
        const QScopedValueRollback limite(espera, std::min(espera, maximoMs));
        const QString resposta = Componente().StatusDoServico();
        acertaRelogio(LeDataHoraXml(IDfeUtilitarios::TagValue("dhRecbto", resposta)));
        const QString cStat = IDfeUtilitarios::TagValue("cStat", resposta).trimmed();
        // 107 is the code for a service in operation. A code that is neither this nor one of
        // unavailability proves nothing, and is left as doubt.
        return cStat == "107" ? Servico::EmOperacao : CStatIndisponivel(cStat) ? Servico::Paralisado : Servico::Incerto;
    } catch (const ErroRede& erro) {
        // Only silence counts as out of reach. An untrusted or refused connection is a doubt, and
        // so does not make `emite` start contingency.
        const bool muda = erro.falha() == FalhaRede::Inacessivel || erro.falha() == FalhaRede::TempoEsgotado;
        return muda ? Servico::ForaDeAlcance : Servico::Incerto;
    } catch (const ErroRespostaSoap&) {
        // Its front server is up, and has nothing but an error page to give.
        return Servico::Paralisado;
    } catch (const std::exception&) {
        return Servico::Incerto;
    }
}

bool tNFCe::SefazForaDoAr()
{
    Servico servico = consultaStatus();
    // A connection left open since an earlier request only breaks now, which says nothing yet.
    if (servico == Servico::Incerto)
        servico = consultaStatus();
    // Two doubtful answers in a row do not count as off the air; a paralysed service does.
    return servico != Servico::EmOperacao && servico != Servico::Incerto;
}

bool tNFCe::anteriorAVenda(const EventoNFCe& nota, const QDateTime& venda)
{
    // With ten minutes of slack, a note of 10:00 is earlier than a sale of 10:11 but not than one
    // of 10:09. A missing time on either side answers false.
    return nota.dataHora.isValid() && venda.isValid() && nota.dataHora.addSecs(folgaEntreRelogios) < venda;
}

bool tNFCe::jaAutorizada(const QString& cStat)
{
    // Throws instead of answering false, which the caller would take as leave to issue the note.
    if (CStatDesfeito(cStat))
        throw Erro("A NFC-e desta venda já foi cancelada ou inutilizada.");
    return CStatAutorizado(cStat);
}

tNFCe::Nota tNFCe::PreparaNFCe(int venda, bool emContingencia)
{
    const QString preenchida = CarregaDataSet(venda, emContingencia);
    const QString chave = GetChaveDoId(preenchida);
    // Checked before signing, so a note of another company or state gets neither signed nor sent.
    exigeNotaDaEmpresa(chave, Componente());
    // A text that already has a signature can only have come from a kept copy, which is how
    // `guardada` is known. The series in the key may impose contingency even when the caller did
    // not ask for it.
    return {.chave = chave,
            .xml = Componente().AssinarNota(preenchida),
            .emContingencia = emContingencia || SerieForaDaNFCe(ComChave({}, chave).serie),
            .guardada = preenchida.contains("<Signature")};
}

QString tNFCe::notaGuardada(const QString& chave)
{
    const QString arquivo = ArquivoDeContingencia(chave);
    const QString nota = arquivo.isEmpty() ? QString() : IDfeUtilitarios::ReadTextFile(arquivo);
    // A copy in which no key can be read counts as none, and the caller then builds the note
    // again.
    return GetChaveDoXml(nota).isEmpty() ? QString() : nota;
}

QString tNFCe::preencheNota(DadosDaNota nota, bool emContingencia)
{
    nota.homologacao = !EmProducao();
    // The same series test is made in `PreparaNFCe` from the key, so the text and the `Nota` agree
    // on contingency.
    nota.contingencia = nota.contingencia || emContingencia || SerieForaDaNFCe(nota.serie);
    return MontaNota(*m_dataSets, nota);
}

void tNFCe::guardaEmContingencia(int venda, const Nota& nota)
{
    // The file comes before the record: if it cannot be written, the sale is not marked as having
    // a note in contingency.
    GuardaNotaAssinada(nota.chave, nota.xml);
    GravarDadosEvento(ComChave({.venda = venda,
                                .registro = RegistroDoCStat(cStatContingencia),
                                .homologacao = !EmProducao(),
                                .cStat = cStatContingencia,
                                .dataHora = LeDataHoraXml(GetValorTag("dhEmi", nota.xml))},
                               nota.chave));
}

tNFCe::Veredito tNFCe::EnviaNFCe(int venda, const Nota& nota)
{
    // The last reply goes first; should this sending fail, no old `Resp.xml` is left beside the
    // new `Req.xml`.
    deleteFile2(PastaNFCe() + "Resp.xml");
    IDfeUtilitarios::WriteTextFile(nota.xml, PastaNFCe() + "Req.xml");
    if (nota.xml.trimmed().isEmpty())
        deixaGatilho("gatilhoKiv.txt", venda);
    // Remembered for `emissaoDa`, which takes the time of issue from here when the authorised key
    // is this one.
    m_envio = {nota.chave, LeDataHoraXml(GetValorTag("dhEmi", nota.xml))};
    const QString resposta = transmite(venda, nota.xml);
    // Kept before the checks below, which may throw and would otherwise lose the reply.
    GuardaResposta(resposta);

    const EventoNFCe lido = EventoDaResposta(resposta, venda);
    exigeVeredito(lido, nota.chave);
    // A refusal may name no key. It gets the sent one here, and `resolveDuplicidade` relies on
    // that to consult the note.
    EventoNFCe evento = ComChave(lido, nota.chave);
    // Set from this installation because a reply without `tpAmb` would read as production.
    evento.homologacao = !EmProducao();
    const bool duplicada = evento.cStat == cStatNotaDuplicada || evento.cStat == cStatNumeroDeOutraNota;
    // `rejeitada` is judged from the reply to the sending, even when the duplicate is then
    // resolved to an authorised note.
    return {.evento = duplicada ? resolveDuplicidade(evento) : evento, .rejeitada = notaRejeitada(evento, resposta)};
}

QString tNFCe::transmite(int venda, const QString& nota)
{
    try {
        return Componente().EnviarNFSincrono("1", nota);
    } catch (const Erro& erro) {
        const auto* deRede = dynamic_cast<const ErroRede*>(&erro);
        if (deRede && deRede->falha() == FalhaRede::Interrompida)
            deixaGatilho("gatilhoNFCe.txt", venda);
        // Without trust or internet a second attempt is pointless. After any other failure the
        // same text goes again, under the same key: if the first did arrive, the reply is a
        // duplicate, which `EnviaNFCe` resolves. A second failure goes to the caller.
        if ((deRede && deRede->falha() == FalhaRede::NaoConfiavel) || !TemInternet())
            throw;
    }
    const StatusEmCurso status("PROCESSANDO NFC-e (2)...");
    return Componente().EnviarNFSincrono("1", nota);
}

EventoNFCe tNFCe::resolveDuplicidade(const EventoNFCe& rejeicao)
{
    static const QRegularExpression umaChave(R"(\d{44})");
    const bool mesmaNota = rejeicao.cStat == cStatNotaDuplicada;
    // When the number belongs to a different note, its key is taken from the refusal's message, as
    // the first run of 44 digits. With none there, the refusal stands.
    const QString chave = mesmaNota ? rejeicao.chave : umaChave.match(rejeicao.xMotivo).captured();
    if (chave.isEmpty())
        return rejeicao;
    const EventoNFCe situacao = ComChave(EventoDaResposta(consultaChave(chave), rejeicao.venda), chave);
    // Without this, an authority that is out of service would be read as a note not authorised.
    ExigeSefazDisponivel(situacao);
    // An authorised note with the same key is surely this one. One with another key must first be
    // shown not to belong to another sale.
    const bool daVenda = CStatAutorizado(situacao.cStat) && (mesmaNota || !notaDeOutraVenda(situacao));
    return daVenda ? situacao : rejeicao;
}

QString tNFCe::consultaChave(const QString& chave)
{
    const QString resposta = Componente().ConsultarNF(chave);
    if (CStatAutorizado(IDfeUtilitarios::TagValue("cStat", resposta, "infProt")))
        completaXmlDestinatario(chave, resposta);
    return resposta;
}

void tNFCe::completaXmlDestinatario(const QString& chave, const QString& resposta)
{
    // The component has done it for a note that was sent from here. Another machine's is joined from its signed copy.
    const QString copia = ArquivoDeContingencia(chave);
    // Without the signed copy there is nothing to join to the reply, and a file already made is
    // not written over.
    if (copia.isEmpty() || TemXmlDoDestinatario(chave))
        return;
    Componente().GuardaSemPerderResposta([&] {
        Componente().GerarXMLEnvioDestinatario(chave, copia, resposta, PastaXmlDestinatario() + chave + "-nfce.xml");
    });
}

bool tNFCe::concluiEnvio(const Nota& nota, const Veredito& veredito)
{
    const EventoNFCe& evento = veredito.evento;
    const bool autorizada = CStatAutorizado(evento.cStat);
    // The record comes before any copy is deleted: if it throws, the signed note is still there. A
    // refusal that is not of the note itself also leaves the copies.
    SalvarEvento(evento);
    if (autorizada)
        apagaCopias(nota, evento.chave);
    else if (veredito.rejeitada && nota.guardada)
        ApagaCopiasDeContingencia(nota.chave);
    if (evento.cStat == cStatFalhaDeEsquema)
        MsgAtencao("Rejeição 225: Falha no Schema do Lote NFC-e.");
    else if (!autorizada)
        Alo("Não foi possível confirmar a NFC-e.\n" + evento.xMotivo + " (cStat" + evento.cStat + ")."
            + comoSeguir(evento.cStat));
    return autorizada;
}

QDateTime tNFCe::emissaoDa(const EventoNFCe& nota)
{
    if (nota.chave == m_envio.chave && m_envio.emissao.isValid())
        return m_envio.emissao;
    // The authority's answer has no time of issue, but the key has its month, which is the one that it is booked in.
    const QString mes = MesDaChave(nota.chave);
    const QDateTime venda = momentoDaVenda(nota.venda);
    // The sale's moment is preferred to the authority's. For a key of January, a sale at 23:58 on
    // the 31st and an authorisation on 1 February, the sale's is taken.
    for (const QDateTime& momento : {venda, nota.dataHora}) {
        if (momento.toString("yyyy-MM") == mes)
            return momento;
    }
    // With neither moment in the key's month, the first day of that month still books it rightly.
    // An unreadable month leaves the sale's moment.
    const QDate primeiroDia = QDate::fromString(mes + "-01", Qt::ISODate);
    return primeiroDia.isValid() ? primeiroDia.startOfDay() : venda;
}

void tNFCe::SalvarEvento(EventoNFCe evento)
{
    try {
        // An authorised note is recorded with its time of issue. Other outcomes keep the
        // authority's time, or the present one if it gave none.
        if (CStatAutorizado(evento.cStat))
            evento.dataHora = emissaoDa(evento);
        if (!evento.dataHora.isValid())
            evento.dataHora = Agora();
        GravarDadosEvento(evento);
    } catch (const ConexaoPerdida&) {
        // Passed on unchanged, so that a caller can still tell a lost connection from other
        // failures.
        throw;
    } catch (const Erro& erro) {
        throw Erro("tNFCe.SalvarEvento.\n" + erro.mensagem() + u'\n' + evento.xMotivo);
    }
}

QString tNFCe::entregaAGuardaNotas(const QString& chave)
{
    // Stays true after the pause has run out, until a delivery succeeds. A failure at 10:00 is
    // shown, a note at 10:03 is skipped, and one at 10:06 is tried; if that fails too, the pause
    // starts again without another message.
    const bool parada = m_guardaNotasParadaAte.isValid();
    if (parada && Agora() < m_guardaNotasParadaAte)
        return {};
    try {
        const QString resposta = EnviaGuardaNotas(PastaXmlDestinatario() + chave + "-nfce.xml");
        m_guardaNotasParadaAte = {};
        return resposta;
    } catch (const Erro& erro) {
        m_guardaNotasParadaAte = Agora().addSecs(segundosSemGuardaNotas);
        const bool deRede = dynamic_cast<const ErroRede*>(&erro);
        if (!parada)
            MsgAtencao(
                (deRede ? "A Guarda de Notas não está atendendo." : erro.mensagem())
                + "\nAs NFC-e são autorizadas normalmente, mas as emitidas até que isso se resolva não serão guardadas lá.");
        return {};
    }
}
