// Consulting a key, cancelling a note and voiding a number.

#include "core/Caminhos.h"
#include "core/Operador.h"
#include "core/fiscal/CodigosDaNota.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/NFCe.h"
#include "nfce/RespostaSefaz.h"
#include "nfce/TextosNFCe.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/ChaveAcesso.h"
#include "platform/Rede.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

/// The authority voids no number that a note already has.
const QString cStatNumeroJaUsado = "241";
// Refusal of a cancellation that came too late; concluiCancelamento adds the advice of foraDoPrazo
// to this one alone.
const QString cStatPrazoDeCancelamento = "501";

/// What is left to do about a note that can no longer be cancelled.
QString foraDoPrazo(bool vendaCancelada)
{
    return vendaCancelada
        ? "\nA nota continua valendo, mas a sua venda foi cancelada. Peça ao contador a nota de devolução."
        : "\nAs mercadorias voltam no caixa, em " + Caminho::devolucao + u'.';
}

TDfeDecodeChaveNFCe DecompoeChave(const QString& chave)
{
    // The size is checked first, so that DecodificaChave never gets a key of another length.
    if (chave.size() != 44)
        throw Erro("Falha ao determinar parâmetros de Chave NFC-e.\n" + chave);
    return DecodificaChave(chave);
}

QString primeiroCStat(const QString& resposta)
{
    return IDfeUtilitarios::TagValue("cStat", resposta).trimmed();
}

/// The network library's own words tell a shop nothing; the authority's, and those about a certificate, do.
QString motivoDe(const ErroRede& erro)
{
    const QString mensagem = erro.mensagem();
    // These failures keep their whole message; another is cut at its first line break, so that
    // "Sem resposta\nsocket 10060" becomes "Sem resposta".
    const bool util =
        erro.falha() == FalhaRede::NaoConfiavel || erro.falha() == FalhaRede::Recusada || mensagem.contains("cStat");
    return util ? mensagem : mensagem.section(u'\n', 0, 0);
}

/// A request that got no answer may have been carried out, which leaves a standing sale without its note.
QString enviaPedido(const std::function<QString()>& envio)
{
    try {
        return envio();
    } catch (const ErroRede& erro) {
        // Only a network failure leaves the outcome in doubt, so other exceptions pass through
        // unchanged.
        throw Erro(
            motivoDe(erro)
            + "\n\nA SEFAZ pode ter atendido o pedido, e a NFC-e já não valer.\nRepita a operação até que seja confirmada.");
    }
}

} // namespace

void tNFCe::ExigeMesmoAmbiente(bool homologacao)
{
    // When neither environment is configured both tests are false, and the note is let through.
    if (homologacao ? EmProducao() : EmHomologacao()) {
        throw Erro(homologacao ? "Esta NFC-e é de homologação, e este computador emite em produção."
                               : "Esta NFC-e é de produção, e este computador emite em homologação.");
    }
}

QString tNFCe::consultaComAviso(const QString& chave)
{
    try {
        return consultaChave(chave);
    } catch (const Erro&) {
        // The service is asked about only after a failure, so a consultation that works costs no
        // second request. When the service is up, the original error goes on unchanged.
        if (SefazForaDoAr())
            throw Erro("A SEFAZ não respondeu.");
        throw;
    }
}

QString tNFCe::ConsultaNFCe(const QString& chave)
{
    const QString arquivo = PastaNFCe() + "Status.xml";
    // Deleted before the blank-key test and the request, so that neither a blank key nor a failure
    // leaves the reply about another note in Status.xml.
    deleteFile2(arquivo);
    if (chave.trimmed().isEmpty())
        return {};
    exigeCertificado();
    const QString resposta = consultaComAviso(chave.trimmed());
    IDfeUtilitarios::WriteTextFile(resposta, arquivo);
    return resposta;
}

QString tNFCe::ConsultaCStat(const QString& chave)
{
    return primeiroCStat(ConsultaNFCe(chave));
}

QDate tNFCe::DataAutorizacao(const QString& chave)
{
    const QString resposta = ConsultaNFCe(chave);
    // The first date found wins, and the protocol of authorisation comes before the events: a note
    // received on the 5th and cancelled on the 7th gives the 5th.
    for (const QString& data :
         {IDfeUtilitarios::TagValue("dhRecbto", resposta, "infProt"),
          IDfeUtilitarios::TagValue("dhRegEvento", resposta), IDfeUtilitarios::TagValue("dhEvento", resposta)}) {
        if (!data.isEmpty())
            return LeDataHoraXml(data).date();
    }
    return {};
}

bool tNFCe::CancelaNFCe(const InutilizacaoNFCe& pedido)
{
    // The series is tested as the caller gave it, before the key is decoded, and an excluded one
    // sends nothing. The absent protocol differs from an empty one: it never lets the reported
    // protocol be used.
    return !SerieForaDaNFCe(pedido.serie) && CancelaOuInutiliza(pedido, std::nullopt);
}

bool tNFCe::CancelaPorChave(const CancelamentoNFCe& pedido)
{
    if (pedido.chave.trimmed().size() != 44)
        throw Erro("Chave para cancelamento de NFC-e não informada ou inválida.");
    // The protocol is passed even when empty, which asks for the one in the authority's reply. The
    // size test above means that there is always a key to consult first.
    return CancelaOuInutiliza({.venda = pedido.venda, .chave = pedido.chave, .justificativa = pedido.justificativa},
                              pedido.protocolo.trimmed());
}

// The status of the key picks the request: "100" leads to cancela, "217" to inutiliza, and "101"
// sends nothing more, so that the reply to the consultation is itself what gets recorded. Without
// a key there is no consultation, and the numbers go straight to voiding.
bool tNFCe::CancelaOuInutiliza(InutilizacaoNFCe pedido, const std::optional<QString>& protocolo)
{
    exigeCertificado();
    deleteFile2(PastaNFCe() + "Req.xml");
    deleteFile2(PastaNFCe() + "Resp.xml");
    pedido.chave = pedido.chave.trimmed();
    if (!pedido.chave.isEmpty()) {
        // The key overrides whatever series and numbers the caller filled in, and stands for a
        // single number: series 001 and number 000000123 give 1, and 123 for both ends.
        const TDfeDecodeChaveNFCe partes = DecompoeChave(pedido.chave);
        pedido.serie = partes.serie.toInt();
        pedido.numeroInicial = pedido.numeroFinal = partes.nNF.toInt();
    }
    // The answer is ignored; what counts is the clock that it sets, because cancela stamps the
    // event with Agora().
    AtualizaStatusServico();

    QString resposta;
    if (!pedido.chave.isEmpty()) {
        try {
            resposta = consultaComAviso(pedido.chave);
        } catch (const Erro& erro) {
            // Without a status there is no telling whether to cancel or to void, so the operation
            // stops before either is sent.
            throw Erro(erro.mensagem() + "\n\nA operação da NFC-e não está confirmada.\nTente novamente.");
        }
        GuardaResposta(resposta);
    }
    const QString situacao = primeiroCStat(resposta);
    if (CStatAutorizado(situacao)) {
        const QString informado = IDfeUtilitarios::TagValue("nProt", resposta, "infProt");
        resposta = enviaPedido([&] {
            // Three cases: no protocol at all passes an empty one, an empty one takes the nProt
            // just reported, and a filled one is used as given.
            return cancela(pedido, !protocolo ? QString() : protocolo->isEmpty() ? informado : *protocolo);
        });
    } else if (!CStatCancelado(situacao) && !CStatIndisponivel(situacao)) {
        // A status other than "217" means that the authority knows the key, and the CNPJ and model
        // are then taken from it; otherwise they are the issuer's own.
        resposta = enviaPedido([&] { return inutiliza(pedido, !situacao.isEmpty() && situacao != cStatNaoConsta); });
        if (const auto nota = notaQueOcupaONumero(pedido, resposta)) {
            // The key is replaced as well, so that the cancellation and the clean-up after it
            // concern the note that really holds the number.
            pedido.chave = nota->chave;
            resposta = enviaPedido([&] { return cancela(pedido, nota->nProt); });
        }
    }
    GuardaResposta(resposta);
    return concluiCancelamento(pedido, resposta);
}

std::optional<EventoNFCe> tNFCe::notaQueOcupaONumero(const InutilizacaoNFCe& pedido, const QString& recusa)
{
    const Nota nota{.chave = pedido.chave, .xml = notaGuardada(pedido.chave), .guardada = true};
    // Only the refusal for a number in use, with a signed copy still kept, justifies sending the
    // note again.
    if (primeiroCStat(recusa) != cStatNumeroJaUsado || nota.xml.isEmpty())
        return std::nullopt;
    // A number in use cannot be authorised again, and the refusal names the note that has it.
    const Veredito veredito = EnviaNFCe(pedido.venda, nota);
    // The order matters: concluiEnvio runs only for an authorised note, so another verdict is
    // neither recorded nor shown here.
    return CStatAutorizado(veredito.evento.cStat) && concluiEnvio(nota, veredito) ? std::optional(veredito.evento)
                                                                                  : std::nullopt;
}

QString tNFCe::cancela(const InutilizacaoNFCe& pedido, const QString& protocolo)
{
    // The clock is read once and then split, so both parts belong to the same instant:
    // "2024-05-10T14:30:00-03:00" gives "2024-05-10T14:30:00" and "-03:00".
    const QString agora = DataHoraXml(Agora());
    return Componente().CancelarNF({.chave = pedido.chave,
                                    .protocolo = protocolo,
                                    .justificativa = pedido.justificativa,
                                    .dataHora = agora.chopped(6),
                                    .fuso = agora.right(6)});
}

QString tNFCe::inutiliza(const InutilizacaoNFCe& pedido, bool cnpjDaChave)
{
    // The year is that of today, in two digits, not that of the key. Decoding the key is possible
    // whenever cnpjDaChave is true, since a status exists only after a key was consulted.
    return Componente().InutilizarNF({.id = pedido.chave,
                                      .ano = ComZeros(2, Hoje().year() % 100),
                                      .cnpj = cnpjDaChave ? DecompoeChave(pedido.chave).CNPJ : Componente().CNPJ,
                                      .modelo = cnpjDaChave ? DecompoeChave(pedido.chave).mod : modeloNFCe,
                                      .serie = QString::number(pedido.serie),
                                      .numeroInicial = QString::number(pedido.numeroInicial),
                                      .numeroFinal = QString::number(pedido.numeroFinal),
                                      .justificativa = pedido.justificativa});
}

bool tNFCe::concluiCancelamento(const InutilizacaoNFCe& pedido, const QString& resposta)
{
    EventoNFCe evento = EventoDaResposta(resposta, pedido.venda);
    const bool cancelada = CStatCancelado(evento.cStat);
    const bool inutilizada = CStatInutilizado(evento.cStat) && cStatGravado(pedido.venda) != "102";
    if (!cancelada && !inutilizada) {
        Alo("Não foi possível confirmar o processamento da NFC-e.\n" + evento.xMotivo + " (cStat " + evento.cStat + ")."
            + (evento.cStat == cStatPrazoDeCancelamento ? foraDoPrazo(vendaCancelada(pedido.venda)) : ""));
        return false;
    }
    // The series and number come from the request, and of a range only the first is recorded: 10
    // to 15 is stored as 10.
    evento.serie = pedido.serie;
    evento.numero = pedido.numeroInicial;
    // Recorded before any copy is deleted, so that a failure to record leaves the files in place.
    SalvarEvento(evento);
    if (inutilizada)
        ApagaCopiasDeContingencia(pedido.chave);
    apagaCopias({.chave = pedido.chave, .guardada = true}, pedido.chave);
    if (cancelada)
        ArquivaCancelamento(pedido.chave, MesDaChave(pedido.chave));
    return true;
}
