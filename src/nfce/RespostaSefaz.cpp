/*
 * Turns the authority's XML replies into an `EventoNFCe`. `EventoDaResposta` has
 * `parteDoResultado` pick the section that holds the outcome, reads the fields there, and lets
 * `ComChave` complete the event from the reply's key. A text that is not XML gives empty fields
 * and no error, so the caller must check the code itself.
 */
#include "nfce/RespostaSefaz.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "nfce/TextosNFCe.h"
#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/TextosXml.h"
#include "platform/Formatos.h"
#include "platform/Rede.h"

namespace {

void rastreia(const QString& rotulo, const QString& texto)
{
    if (CodUsuarioLogado() == 1 && ConfigLigada("DEBUG"))
        MsgAtencao(rotulo + texto);
}

QString dataDe(NoXml parte)
{
    // The order matters: the first date that is filled in wins, and the issue date is the last
    // resort.
    for (const char* tag : {"dhRegEvento", "dhRecbto", "dhEmi"}) {
        if (const QString data = parte.filho(tag).texto(); !data.isEmpty())
            return data;
    }
    return {};
}

NoXml parteDoResultado(NoXml resposta)
{
    const NoXml status = resposta.busca("cStat");
    // The consultation of a cancelled note still quotes its authorisation.
    const bool cancelada = CStatCancelado(status.texto());
    NoXml cancelamento;
    // For a cancelled note only the cancellation event, 110111, will do; otherwise the last event
    // in the reply is taken.
    for (const NoXml retorno : resposta.buscaTodos("retEvento")) {
        if (!cancelada || retorno.valor("tpEvento") == "110111")
            cancelamento = retorno.filho("infEvento");
    }
    int tentativa = 0;
    // The first section present wins. A cancelled note skips `infProt`, whose authorisation would
    // otherwise be taken as the outcome. The parent of `cStat` serves a reply with none of the
    // sections, such as a lot refused whole.
    for (const NoXml parte :
         {cancelada ? NoXml() : resposta.busca("infProt"), cancelamento, resposta.busca("infInut"), status.pai()}) {
        ++tentativa;
        if (parte) {
            rastreia(QString("XML%1: ").arg(tentativa), parte.xml());
            rastreia(QString("DH%1: ").arg(tentativa), dataDe(parte));
            return parte;
        }
    }
    return {};
}

} // namespace

EventoNFCe EventoDaResposta(const QString& resposta, int venda)
{
    const auto documento = LeXmlAvulso(resposta);
    const NoXml raiz = documento ? documento->raiz() : NoXml();
    const NoXml parte = parteDoResultado(raiz);
    const auto campo = [&](const char* tag) { return parte.filho(tag).texto().trimmed(); };
    // `serie` and `nNFIni` matter only when the reply has no full key, since `ComChave` replaces
    // both.
    const EventoNFCe evento{.venda = venda,
                            .registro = RegistroDoCStat(campo("cStat"), campo("xMotivo")),
                            .homologacao = campo("tpAmb") == "2",
                            .nProt = campo("nProt"),
                            .cStat = campo("cStat"),
                            .xMotivo = campo("xMotivo"),
                            .serie = campo("serie").toInt(),
                            .numero = campo("nNFIni").toInt(),
                            .dataHora = LeDataHoraXml(dataDe(parte))};
    rastreia("XML Final: ", parte.xml());
    rastreia("DH Final: ", dataDe(parte));
    rastreia("DH Usado: ", FormataDataHora(evento.dataHora));
    return ComChave(evento, raiz.valor("chNFe").trimmed());
}

EventoNFCe ComChave(EventoNFCe evento, const QString& chave)
{
    // Any other length leaves the event as it came, with its own series and number.
    if (chave.size() == 44) {
        const TDfeDecodeChaveNFCe partes = DecodificaChave(chave);
        evento.chave = chave;
        evento.serie = partes.serie.toInt();
        evento.numero = partes.nNF.toInt();
    }
    return evento;
}

void ExigeSefazDisponivel(const EventoNFCe& evento)
{
    if (CStatIndisponivel(evento.cStat))
        throw ErroRede(FalhaRede::Inacessivel, evento.xMotivo + " (cStat " + evento.cStat + ").");
}
