/*
 * Cancels authorised invoices and voids the numbers of unused ones through files exchanged with
 * the transmitter. Both paths settle the folders, warn about what the operation leaves undone, ask
 * for a reason, write a request and wait for its answer. The invoice's situation is recorded only
 * after a favourable answer, except for trial notes, which are cancelled locally. A NotaEmEnvio is
 * held on the invoice during each exchange. The batch form voids numbers without asking for a
 * reason.
 */
#include "nfe/envio/Cancelamento.h"

#include "core/Caminhos.h"
#include "core/Internet.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/AmbienteNFe.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/Estados.h"
#include "core/fiscal/SituacaoNFe.h"
#include "core/fiscal/TextosNFe.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "nfe/envio/Situacao.h"
#include "nfe/envio/VendasDaNota.h"
#include "nfe/envio/txt/Textos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/Xml.h"

namespace {

constexpr int menorJustificativa = 15;
constexpr int maiorJustificativa = 255;

QString motivoInformado(const PerguntaDeTexto& pergunta, const QString& rotulo, const QString& semMotivo)
{
    // A dismissed question and a blank answer end alike, with the operation aborted.
    const QString motivo = pergunta(rotulo).value_or("").trimmed();
    if (motivo.isEmpty())
        AbortaComMsg(semMotivo);
    return motivo;
}

struct PedidoDeCancelamento {
    int nota;
    QString chave;
    QString protocolo;
    QString motivo;
};

QByteArray eventoDeCancelamento(Banco& banco, const PedidoDeCancelamento& pedido)
{
    const tContribuinte emitente = EmitenteDaNota(banco, pedido.nota).dados;
    // Read as a 64-bit value because the lot is sent with 15 digits, more than an int holds.
    const qint64 lote = banco.escalar("SELECT nfe_lot FROM fc_nf WHERE codigo = $1", {pedido.nota}).inteiroLongo();
    // The user's name goes in front and counts towards the limits. A short text is filled up with
    // X: "CAIXA - ERRO" has 12 characters and becomes "CAIXA - ERROXXX". Longer text is not
    // changed by the padding.
    const QString justificativa = TextoNFeSemAcentos(NomeUsuarioLogado() + " - " + pedido.motivo, maiorJustificativa)
                                      .leftJustified(menorJustificativa, u'X');
    // The event's Id joins "ID", the event type 110111, the note's key and the two-digit sequence,
    // so it has to agree with chNFe, tpEvento and nSeqEvento below. All the values go in through a
    // single arg call: a "%5" typed in the reason stays as typed, whereas chained calls could
    // replace it.
    return QString(R"(<?xml version="1.0" encoding="UTF-8"?>
<envEvento xmlns="http://www.portalfiscal.inf.br/nfe" versao="1.00">
<idLote>%1</idLote>
<evento versao="1.00">
<infEvento Id="ID110111%5%9">
<cOrgao>%2</cOrgao>
<tpAmb>%3</tpAmb>
<CNPJ>%4</CNPJ>
<chNFe>%5</chNFe>
<dhEvento>%6</dhEvento>
<tpEvento>110111</tpEvento>
<nSeqEvento>1</nSeqEvento>
<verEvento>1.00</verEvento>
<detEvento versao="1.00">
<descEvento>Cancelamento</descEvento>
<nProt>%7</nProt>
<xJust>%8</xJust>
</detEvento>
</infEvento>
</evento>
</envEvento>
)")
        .arg(ComZeros(15, lote), QString::number(CodigoIbgeUF(emitente.uf)), QString::number(NfeTipoAmbiente()),
             soNumero(emitente.cnpj), EscapaXml(pedido.chave), DataHoraNFe(Agora()), EscapaXml(pedido.protocolo),
             EscapaXml(justificativa), "01")
        .toUtf8();
}

/// The reason of a refusal is the fourth piece of the text that may come with the answer, or else the answer's own.
QString motivoDaRecusa(const Respostas& respostas, const Parecer& parecer)
{
    const QString doTexto = LeArquivoRetornoNFe(respostas.anexos.first(), true).section(u';', 3, 3);
    // A text with fewer than four pieces yields an empty one here, which also falls back to the
    // answer's own words.
    return doTexto.startsWith("Rejeicao") ? doTexto : parecer.texto();
}

/// The operator may still give up at the question that follows.
void mostraAvisos(const QStringList& avisos)
{
    if (!avisos.isEmpty())
        MsgAtencao(avisos.join("\n\n"));
}

QStringList avisosDosMovimentos(Banco& banco, int nota)
{
    QStringList avisos;
    for (const MovimentoDaNota& movimento : MovimentosDaNota(banco, nota)) {
        // A movement already reversed needs no warning, as its stock effect has been undone.
        if (!movimento.estornado) {
            avisos << QString("Esta NF-e é da Movimentação Interna nº %1. Cancelá-la não desfaz a movimentação: o "
                              "estoque fica como está. Em %2, gere outra NF-e ou, respondendo Não, estorne os itens "
                              "com F3.")
                          .arg(movimento.numero)
                          .arg(Caminho::abrirMovimentacaoInterna);
        }
    }
    return avisos;
}

void avisaVendasDaNota(Banco& banco, int nota)
{
    QStringList faturados, fechados, semDocumento;
    for (const VendaDaNota& venda : VendasDaNota(banco, nota)) {
        // Cancelled sales are passed over, and so are sales that are not orders and have another
        // document. Of the rest, fechado is tested first: a closed order goes to the closed group,
        // an open one to the invoiced group, and what is neither closed nor an order would be left
        // without a document.
        if (!venda.cancelada && (venda.pedido || venda.semOutroDocumento))
            (venda.fechado ? fechados : venda.pedido ? faturados : semDocumento) << venda.nome();
    }
    QStringList avisos;
    // Adds one notice for each group that has sales, naming them all, so an invoice covering
    // several orders does not raise a message for each.
    const auto avisa = [&](const char* artigo, const QStringList& vendas, const QString& texto) {
        if (!vendas.isEmpty())
            avisos << "Esta NF-e é " + QString(artigo) + " " + vendas.join(", ") + ".\n" + texto;
    };
    const QString seJaSaiu =
        "\nSe a mercadoria já saiu, não a cancele: faça a devolução em " + Caminho::movimentacaoInterna + ".";
    avisa("do", faturados,
          "Cancelá-la não cancela o pedido: ele continua faturado, e receberá outra NF-e no próximo faturamento."
              + seJaSaiu);
    avisa("do", fechados,
          "Cancelá-la não cancela o pedido: ele continua fechado e cobrado. Em " + Caminho::pedidosDeVenda
              + ", Ctrl+N gera outra NF-e." + seJaSaiu);
    avisa("da", semDocumento,
          "Cancelá-la não cancela a venda, que ficará sem documento fiscal. Em " + Caminho::consultaDeVendas
              + ", Ctrl+N gera outra NF-e.");
    mostraAvisos(avisos + avisosDosMovimentos(banco, nota));
}

/// What is left to do when the time for cancelling a sale's invoice is over.
QString comoDevolver(Banco& banco, int nota, const QString& cStat)
{
    const QString foraDoPrazo = "501";
    // Other refusals can be dealt with in other ways, and the advice on returning goods only makes
    // sense when the invoice belongs to a sale.
    if (cStat != foraDoPrazo || VendasDaNota(banco, nota).isEmpty())
        return {};
    return "\nA mercadoria volta pela NF-e da devolução: a do cliente entra em Compras, a da loja se faz em "
        + Caminho::movimentacaoInterna + ", DEVOLUCAO DE VENDA.";
}

// Sends the request, then asks for the key's situation, and succeeds if either answer says
// cancelled. It returns false when no answer comes or when both deny it, and then the recorded
// situation is left as it was.
bool cancela(Banco& banco, const PastasDoTransmissor& pastas, const PedidoDeCancelamento& pedido)
{
    // Lives until the function returns, so it spans the wait, the second question and the
    // recording.
    const NotaEmEnvio reserva(banco, pedido.nota);
    const QString base = pastas.retorno + pedido.chave + "-ret-env-canc.";
    const Respostas respostas{base + "xml", {base + "err"}, {base + "txt"}};
    // User 1 also sees the path where the answer is expected.
    MsgStatus("Aguardando retorno do WebService para Cancelamento..." + (CodUsuarioLogado() == 1 ? "\n" + base : ""));
    if (!PedeAoTransmissor({pastas.envio + pedido.chave + "-env-canc.xml", eventoDeCancelamento(banco, pedido)},
                           respostas)) {
        MsgAtencao("Falha no processo de Cancelamento da NF-e.\n" + respostas.leErro());
        return false;
    }
    const Parecer parecer = ParecerDoDocumento(respostas.sucesso);
    const QString recusa = motivoDaRecusa(respostas, parecer);
    const bool aceito = CStatCancelado(parecer.cStat);
    // Recorded before the next question goes out, so that an acceptance does not depend on a
    // second answer.
    if (aceito)
        GravaSituacaoNFe(banco, pedido.nota, SituacaoNFe::cancelada);

    // The refusal may be of a repetition, when the answer to an earlier request was lost.
    const SituacaoDaChave situacao = PerguntaSituacaoNFe(pastas, pedido.chave);
    // Both have to deny the cancellation for it to fail. When the request is refused but the key
    // is already cancelled, the function goes on as for a success.
    if (!aceito && !CStatCancelado(situacao.parecer.cStat)) {
        MsgAtencao(recusa + "\nProtocolo: " + pedido.protocolo + comoDevolver(banco, pedido.nota, parecer.cStat));
        return false;
    }
    // Needed for the case where only the key's situation shows the cancellation; after an
    // acceptance it repeats what was recorded above.
    GravaSituacaoNFe(banco, pedido.nota, SituacaoNFe::cancelada);
    // The service may have gone since, or not know of its own answer yet.
    if (CStatCancelado(situacao.parecer.cStat))
        MostraSituacaoNFe(pedido.chave, situacao);
    else
        Alo("A NF-e foi cancelada na SEFAZ.");
    return true;
}

QStringList pedidoDeInutilizacao(Banco& banco, const Linha& nota, const QString& motivo)
{
    const tContribuinte emitente = EmitenteDaNota(banco, nota["codigo"].inteiro()).dados;
    // The filler adds 100 characters, so even a brief reason clears the minimum length: "7.CAIXA -
    // ERRO" has 14 and grows to 114. It stands at the end, so the cut at 255 takes filler before
    // it takes the reason.
    const QString justificativa =
        QString::number(CodUsuarioLogado()) + "." + NomeUsuarioLogado() + " - " + motivo + QString(" x").repeated(50);
    // First and last number are the same, so one request voids exactly one number. The year is
    // that of the invoice's issue, not the current one, and the series goes as a plain number,
    // "001" as 1.
    return {"tpAmb|" + QString::number(NfeTipoAmbiente()),
            "cUF|" + QString::number(CodigoIbgeUF(emitente.uf)),
            "ano|" + nota["emissao"].dataHora().date().toString("yy"),
            "CNPJ|" + soNumero(emitente.cnpj),
            "mod|55",
            "serie|" + QString::number(StrToInt2(nota["serie"].texto().trimmed())),
            "nNFIni|" + nota["numero"].texto(),
            "nNFFin|" + nota["numero"].texto(),
            "xJust|" + TextoNFe(justificativa, maiorJustificativa),
            "versao|4.00"};
}

/// The authority's words when it agreed.
std::optional<QString> inutiliza(Banco& banco, const PastasDoTransmissor& pastas, int codigo, const QString& motivo)
{
    const NotaEmEnvio reserva(banco, codigo);
    MsgStatus("Aguarde, acessando base de dados...");
    // The model is part of the query, so an unknown invoice and one of another model both end with
    // the message below.
    const auto nota =
        banco.linha("SELECT codigo, numero, emissao, serie FROM fc_nf WHERE codigo = $1 AND modelo = '55'", {codigo});
    if (!nota)
        AbortaComMsg("Disponível somente para documentos Modelo \"55\" (NF-e).");

    // The files are named by the invoice's internal code, not by its key, so a number whose
    // invoice has no key can be voided too.
    const QString prefixo = QString::number(codigo);
    const QString base = pastas.retorno + prefixo + "-inu.";
    const Respostas respostas{base + "xml", {base + "err"}, {base + "txt"}};
    MsgStatus("Aguardando retorno do WebService...");
    const QString falha = "Falha no processo de Inutilização da NF-e.\n";
    if (!PedeAoTransmissor(
            PedidoEmTexto(pastas.envio + prefixo + "-ped-inu.txt", pedidoDeInutilizacao(banco, *nota, motivo)),
            respostas)) {
        MsgAtencao(falha + respostas.leErro());
        return std::nullopt;
    }
    const Parecer parecer = ParecerDoPedido(respostas.sucesso);
    // Leaving here keeps both the environment and the situation of the invoice unchanged.
    if (!CStatInutilizado(parecer.cStat)) {
        MsgAtencao(falha + "Número " + (*nota)["numero"].texto() + ": " + parecer.texto());
        return std::nullopt;
    }
    // A note that was never sent has no environment yet, and a rejected one may have a trial's.
    banco.ExecutaSQL("UPDATE fc_nf SET ambiente = $2 WHERE codigo = $1",
                     {codigo, NfeEmProducao() ? AmbienteGravado::producao : AmbienteGravado::homologacao});
    GravaSituacaoNFe(banco, codigo, SituacaoNFe::inutilizada, parecer.protocolo);
    // This text may be empty and still mean success; only nullopt means failure.
    return parecer.motivo;
}

} // namespace

bool NotaDeEnsaio(Banco& banco, int nota)
{
    // True only while the program runs in production and the invoice was recorded under the trial
    // environment. In the trial environment itself such invoices take the normal path.
    return NfeEmProducao() && banco.escalar("SELECT ambiente = 'H' FROM fc_nf WHERE codigo = $1", {nota}).logico();
}

// Changes only the local record; nothing is sent to the authority.
void CancelaNotaDeEnsaio(Banco& banco, int nota)
{
    const NotaEmEnvio reserva(banco, nota);
    GravaSituacaoNFe(banco, nota, SituacaoNFe::cancelada);
}

bool CancelaNFe(Banco& banco, const QString& chave, const QString& protocolo, const PerguntaDeTexto& pergunta)
{
    // A blank key gives 0 without a search, and 0 stands for no invoice in the tests that follow.
    const int nota = chave.trimmed().isEmpty() ? 0 : NotaDaChave(banco, chave.trimmed());
    // Tested before the protocol, so a trial note can be discarded without one, and without
    // folders, warnings or a reason.
    if (nota != 0 && NotaDeEnsaio(banco, nota)) {
        CancelaNotaDeEnsaio(banco, nota);
        return true;
    }
    // Comes before the test of the key, so when both are missing the operator hears about the
    // protocol. The code of the invoice may therefore still be 0 here.
    if (protocolo.trimmed().isEmpty())
        AbortaComMsg("Protocolo da NF-e para cancelamento não informado." + ComoDescartarNota(banco, nota) + ".");
    if (nota == 0)
        AbortaComMsg("Chave da NF-e não informado ou inválido.");

    const StatusEmCurso status("Aguarde...");
    MsgStatus("Inicializando servico NF-e...");
    // The folders are settled before the operator is asked anything, so a bad configuration does
    // not waste a typed reason.
    const PastasDoTransmissor pastas = ConfiguraUniNFe(banco, nota);
    MsgStatus({});
    // The warnings have to come before the question for the reason, since leaving that blank is
    // the way to give up.
    avisaVendasDaNota(banco, nota);
    const QString motivo = motivoInformado(
        pergunta, "Motivo do Cancelamento:", "Não é possível efetivar o cancelamento.\nMotivo não informado.");
    MsgStatus("Enviando o cancelamento da NF-e...");
    return cancela(banco, pastas, {nota, chave.trimmed(), protocolo.trimmed(), motivo});
}

bool InutilizaNumeracaoNFe(Banco& banco, int nota, const PerguntaDeTexto& pergunta)
{
    const PastasDoTransmissor pastas = ConfiguraUniNFe(banco, nota);
    mostraAvisos(avisosDosMovimentos(banco, nota));
    const QString motivo = motivoInformado(
        pergunta, "Motivo da Inutilização:", "Não é possível efetivar a Inutilização.\nMotivo não informado.");
    const StatusEmCurso status("Coletando dados...");
    const std::optional<QString> resposta = inutiliza(banco, pastas, nota, motivo);
    if (resposta && !resposta->isEmpty())
        MsgAtencao(*resposta);
    // Tests for the presence of an answer, not for its text, so an agreement without words still
    // returns true.
    return resposta.has_value();
}

QList<int> NFePorProcessar(Banco& banco, const QList<int>& notas)
{
    QList<int> pendentes;
    // The coalesce keeps invoices with no situation yet: NULL NOT IN (...) is not true in SQL, and
    // they would drop out of the list. The order by number makes a batch run through the numbers
    // in sequence.
    for (const Linha& nota : banco.AbreSQL("SELECT codigo FROM fc_nf WHERE codigo = ANY($1) AND modelo = '55' "
                                           "AND coalesce(trim(nfe_sit), '') NOT IN ('A', 'D', 'C', 'I') "
                                           "ORDER BY numero, codigo",
                                           {notas}))
        pendentes << nota["codigo"].inteiro();
    return pendentes;
}

void InutilizaNFeEmLote(Banco& banco, const QList<int>& notas)
{
    // Checked once for the whole batch, before the list is read.
    if (!TemInternet())
        AbortaComMsg("Sem conexão com Internet.");
    const StatusEmCurso status("Aguarde...");
    const QList<int> pendentes = NFePorProcessar(banco, notas);
    for (int i = 0; i < pendentes.size(); ++i) {
        MsgStatus(QString("Processando %1 de %2...").arg(i + 1).arg(pendentes.size()));
        // The folders are settled again for each invoice because the list may mix branches with
        // different CNPJs. The result is not used: a refused number shows its message and the loop
        // goes on to the next. A missing folder, however, ends the operation there, after the
        // earlier invoices have been dealt with.
        inutiliza(banco, ConfiguraUniNFe(banco, pendentes[i]), pendentes[i], "Inutilização em lote");
    }
    MsgStatus("Finalizando...");
}
