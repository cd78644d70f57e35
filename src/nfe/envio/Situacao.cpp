/*
 * Asks the authority about its service or about one invoice, through the transmitter's files, and
 * brings the stored invoice into line with the answer. ConsultaSituacaoNFe goes the whole way: it
 * finds the invoice by its key, reserves it with NotaEmEnvio, asks, turns the cStat into a letter
 * of SituacaoNFe, records that and shows the answer. Recording locks the invoice's row, and then
 * books an authorised invoice or cancels the booking of one in another situation. Asking,
 * recording and showing are separate functions, so a caller can use one without the others.
 */
#include "nfe/envio/Situacao.h"

#include "core/Operador.h"
#include "core/ParteDaTransacao.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/Estados.h"
#include "core/fiscal/SituacaoNFe.h"
#include "fiscal_files/Escrituracao.h"
#include "fiscal_files/LeitorXmlFiscal.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/TransacaoDesfeita.h"

namespace {

// False covers both an unknown state, for which no request is sent, and an error file from the
// transmitter. Silence comes out as the SemResposta thrown by PedeAoTransmissor.
bool pedeStatus(const PastasDoTransmissor& pastas, const QString& uf, bool mostrar)
{
    const int codigoUF = CodigoIbgeUF(uf);
    if (!codigoUF)
        return false;
    // The same stamp names the request and the answers expected for it, which is how the two are
    // paired.
    const QString carimbo = Agora().toString("yyyyMMdd'T'HHmmss");
    const Respostas respostas{pastas.retorno + carimbo + "-sta.xml", {pastas.retorno + carimbo + "-ped-sta.err"}};
    // Runs on every way out, an exception included, so that no request file stays behind in the
    // send folder.
    const auto limpa = qScopeGuard([&] {
        for (const char* extensao : {"tmp", "txt", "xml"})
            QFile::remove(pastas.envio + carimbo + "-ped-sta." + extensao);
    });
    MsgStatus("Aguardando retorno da disponibilidade do serviço de NF-e/" + uf + "...");
    const PedidoAoTransmissor pedido =
        PedidoEmTexto(pastas.envio + carimbo + "-ped-sta.txt",
                      {"tpEmis|" + QString::number(NfeTipoEmissao()), "tpAmb|" + QString::number(NfeTipoAmbiente()),
                       "cUF|" + QString::number(codigoUF)});
    if (!PedeAoTransmissor(pedido, respostas)) {
        MsgAtencao("Serviço para '" + uf + "' indisponível.\n" + respostas.leErro());
        return false;
    }
    // Both values have to be read before apaga deletes the answer.
    const QString motivo = ParecerDoPedido(respostas.sucesso).motivo;
    const QString versao = LerTagXML(respostas.sucesso, "verAplic");
    respostas.apaga();
    if (mostrar)
        MsgAtencao("Posição da situação do serviço da NF-e: \n\n    Status:  " + motivo + "\n    Versão:  " + versao);
    return true;
}

// Expects the caller's transaction, with the invoice's row already locked. An empty protocol keeps
// the stored one, since nullif turns it into null and coalesce falls back to the column.
void gravaAutorizacao(Banco& banco, int nota, const QString& protocolo)
{
    banco.ExecutaSQL("UPDATE fc_nf SET nfe_sit = 'A', posicao = 'F', coduser = $1, "
                     "nfe_protid = coalesce(nullif($2, ''), nfe_protid) WHERE codigo = $3",
                     {CodUsuarioLogado(), protocolo, nota});
    banco.ExecutaSQL(
        "UPDATE fc_regs SET dtstatus = localtimestamp, posicao = 'F', useratu = $1 WHERE codvinculado = $2",
        {CodUsuarioLogado(), nota});
}

/// Answers whether anything was recorded.
bool gravaSituacao(Banco& banco, int nota, const QString& situacao, const QString& protocolo)
{
    Transacao transacao(banco);
    // The lock keeps the situation tested below from changing before the update.
    const QString atual = banco.escalar("SELECT nfe_sit FROM fc_nf WHERE codigo = $1 FOR UPDATE", {nota}).texto();
    // An invoice already authorised and now reported as rejected stops here: nothing is written,
    // and the false answer also keeps GravaSituacaoNFe from booking it.
    if (atual == SituacaoNFe::cancelada || (situacao == SituacaoNFe::rejeitada && !atual.isEmpty()))
        return false;
    if (situacao == SituacaoNFe::autorizada) {
        gravaAutorizacao(banco, nota, protocolo);
    } else {
        // Whatever is not an authorisation must leave no booking behind, so it is cancelled in the
        // same transaction as the change of situation.
        CancelaEscritNFe(banco, nota);
        banco.ExecutaSQL(
            "UPDATE fc_nf SET nfe_sit = $1, nfe_protid = coalesce(nullif($2, ''), nfe_protid) WHERE codigo = $3",
            {situacao, protocolo, nota});
    }
    transacao.confirma();
    return true;
}

} // namespace

bool ConsultaStatusServicoNFe(Banco& banco, const QString& uf, bool mostrar)
{
    const StatusEmCurso status("Verificando disponibilidade do serviço de NF-e/" + uf + "...");
    bool respondeu = false;
    // The flag is set only when pedeStatus returns, so a request cut short by an error does not
    // count as answered. The 0 stands where ConsultaSituacaoNFe passes its invoice.
    Protege([&] { respondeu = pedeStatus(ConfiguraUniNFe(banco, 0), uf, mostrar); });
    return respondeu;
}

int ConsultaSituacaoNFe(Banco& banco, const QString& informada, bool mostrar, const PerguntaDeTexto& pergunta)
{
    QString chave = informada.trimmed();
    // A typed key is reduced to its digits, while a given one is only trimmed. A dismissed
    // question becomes an empty text and ends in the refusal below.
    if (chave.isEmpty() && pergunta)
        chave = soNumero(pergunta("Informe a Chave de Acesso:").value_or(""));
    if (chave.isEmpty())
        AbortaComMsg("Chave não informada ou inválida.");

    const StatusEmCurso status("Efetivando a solicitação...");
    const int nota = NotaDaChave(banco, chave);
    const PastasDoTransmissor pastas = ConfiguraUniNFe(banco, nota);
    SituacaoDaChave resposta;
    // A reference into resposta, so it shows the new opinion once the answer is assigned inside
    // the block.
    const Parecer& parecer = resposta.parecer;
    {
        // A note that is on its way from another workstation would be taken for a rejected one.
        const NotaEmEnvio reserva(banco, nota);
        resposta = PerguntaSituacaoNFe(pastas, chave);
        // An answer that the note is unknown counts as a rejection. Other answers go through
        // SituacaoDoCStat, and an empty result, as for a service out of work, records nothing.
        const QString situacao =
            parecer.cStat == cStatNaoConsta ? SituacaoNFe::rejeitada : SituacaoDoCStat(parecer.cStat);
        // A database failure is shown but does not lose the answer, which is still displayed and
        // returned.
        try {
            if (!situacao.isEmpty())
                GravaSituacaoNFe(banco, nota, situacao, parecer.protocolo);
        } catch (const ErroSQL&) {
            MsgAtencao(TextoDaTransacaoDesfeita("Falha ao atualizar a situação da NF-e na base de dados."));
        }
    }
    // The reservation made here has ended with the block, so it does not last while the operator
    // reads the message.
    if (mostrar)
        MostraSituacaoNFe(chave, resposta);
    return parecer.cStat.isEmpty() ? -1 : StrToInt2(parecer.cStat);
}

int NotaDaChave(Banco& banco, const QString& chave)
{
    // If several invoices share the key, the lowest code is taken.
    const int nota = banco.escalar("SELECT min(codigo) FROM fc_nf WHERE nfe_key = $1", {chave}).inteiro();
    if (!nota)
        AbortaComMsg("Registro de Nota Fiscal de chave '" + chave + "' não encontrado.");
    return nota;
}

// The key names the files of the request and its answers. Only the "-ped-sit.err" file ends the
// wait as an error; the two "-sit" texts are attachments, read with the error and deleted with the
// rest.
SituacaoDaChave PerguntaSituacaoNFe(const PastasDoTransmissor& pastas, const QString& chave)
{
    const QString pedido = pastas.envio + chave + "-ped-sit.";
    const QString resposta = pastas.retorno + chave + "-sit.";
    const Respostas respostas{
        resposta + "xml", {pastas.retorno + chave + "-ped-sit.err"}, {resposta + "err", resposta + "txt"}};
    MsgStatus("Aguardando retorno do WebService de Consulta..."
              + (CodUsuarioLogado() == 1 ? "\n   >> " + resposta + "\n   >> " + pedido : QString()));
    const QStringList linhas{"tpAmb|" + QString::number(NfeTipoAmbiente()), "xServ|CONSULTAR", "chNFe|" + chave,
                             "versao|4.00"};
    try {
        const bool respondeu = PedeAoTransmissor(PedidoEmTexto(pedido + "txt", linhas), respostas);
        MsgStatus("Processando retorno do WebService de Consulta...");
        if (!respondeu)
            return {.falha = respostas.leErro()};
    } catch (const SemResposta& silencio) {
        // Silence is returned as a failure with no cStat, like an error file, so callers have one
        // case to test. A request that could not be delivered still throws.
        return {.falha = silencio.mensagem()};
    }
    const SituacaoDaChave situacao{ParecerDoPedido(respostas.sucesso),
                                   StrToInt2(LerTagXML(respostas.sucesso, "cUF").trimmed())};
    respostas.apaga();
    return situacao;
}

QString SituacaoDaChave::semServico() const
{
    if (parecer.cStat.isEmpty())
        return "Falha ao consultar a situação da NF-e.\n" + falha;
    // An authority out of service did answer, so its own words are given. Any other cStat is an
    // answer about the note and yields an empty text.
    return CStatIndisponivel(parecer.cStat) ? parecer.texto() : QString();
}

void MostraSituacaoNFe(const QString& chave, const SituacaoDaChave& situacao)
{
    if (situacao.parecer.cStat.isEmpty())
        return MsgAtencao(situacao.semServico());
    MsgAtencao("Resultado da Pesquisa da NF-e Chave: \n" + chave
               + "\n\n    Estado: " + UFDoCodigoIbge(situacao.codigoUF) + "\n    Motivo: " + situacao.parecer.cStat
               + "." + situacao.parecer.motivo);
}

QString ComoDescartarNota(Banco& banco, int nota)
{
    // SituacaoNFe::enviada is a piece of SQL, not a letter. The coalesce makes a missing situation
    // differ from "rejected", so a note sent without a known outcome counts as possibly
    // authorised.
    const bool talvezAutorizada = banco
                                      .escalar(Sql("SELECT " + SituacaoNFe::enviada
                                                       + " AND coalesce(trim(nfe_sit), '') <> $2 "
                                                         "FROM fc_nf n WHERE codigo = $1",
                                                   {nota, SituacaoNFe::rejeitada}))
                                      .logico();
    return talvezAutorizada ? "\nVerifique a situação da NF-e e, se ela não foi autorizada, inutilize o seu número"
                            : "\nInutilize o número da NF-e";
}

QString SituacaoDoCStat(const QString& cStat)
{
    if (CStatAutorizado(cStat))
        return SituacaoNFe::autorizada;
    if (CStatCancelado(cStat))
        return SituacaoNFe::cancelada;
    if (CStatInutilizado(cStat))
        return SituacaoNFe::inutilizada;
    return CStatDenegado(cStat) ? SituacaoNFe::denegada : QString();
}

void GravaSituacaoNFe(Banco& banco, int nota, const QString& situacao, const QString& protocolo)
{
    Transacao transacao(banco);
    // gravaSituacao has to come first in the condition: it must run for every situation, and the
    // comparison only decides about the booking.
    const bool autorizou = gravaSituacao(banco, nota, situacao, protocolo) && situacao == SituacaoNFe::autorizada;
    const bool faltaEscriturar = autorizou && !TentaNaTransacao(banco, [&] { Escrit_EscrituraNFe(banco, nota); });
    transacao.confirma();
    // Shown after the commit, so that the row's lock is not held while the message is open.
    if (faltaEscriturar)
        MsgAtencao(
            "A NF-e está autorizada, mas não foi escriturada.\nCorrija a falha e recomponha o Registro de Saída.");
}
