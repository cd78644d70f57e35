/*
 * Joins a signed note with its protocol, and a cancellation event with its reply, by filling a
 * template with elements taken from the logs. For notes, an index file named by key or receipt
 * leads to the request log, the reply gives the status, and the status decides whether and under
 * which name the file is written. The index is deleted only after the result is written, so its
 * presence marks work still to be done. For cancellations both logs must be set before the XML is
 * asked for, and they are checked against each other first.
 */
#include "nfce/document/XmlDestinatario.h"

#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/Parametros.h"
#include "nfce/document/XmlLogs.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

// These two lists decide the outcome: the first leads to "-nfce.xml", the second to "-den.xml",
// and a status in neither produces no file.
const QList<int> autorizados{100, 150};
const QList<int> denegados{110, 301, 302};
constexpr int tamanhoDoRecibo = 15;
constexpr int tamanhoDaChave = 44;

int cStatDe(const QString& protocolo)
{
    // A missing or non-numeric status gives 0, which is in neither status list.
    return IDfeUtilitarios::TagValue("cStat", protocolo).toInt();
}

QString exigeElemento(const QString& xml, const QString& tag, const QString& seAusente)
{
    const QString elemento = ElementosIntactos(xml, tag).value(0);
    if (elemento.isEmpty())
        throw EDfeNFCeXmlDestinatarioException(seAusente);
    return elemento;
}

} // namespace

QString TDfeNFCeXmlDestinatario::GerarXmlDestinatario()
{
    const QString nota = TDfeNFCeXMLLogs::GetNotaDoLog(Chave, LogEnvio, DiretorioLog);
    // This also fills in `ArquivoDestino` when it is empty, so it must run before the destination
    // is tested or used below.
    const QString protocolo = GetProtocolo();
    if (protocolo.isEmpty())
        return {};
    // The protocol may answer another text sent under the same key. Joining the two would give a
    // file whose digests disagree.
    if (!DigestConfere(nota, protocolo)) {
        registraDigestDiferente(nota, protocolo);
        return {};
    }

    const QString xml = PreencheModelo(Template, {nota, protocolo}).trimmed();
    // With `SalvarArquivo` off the caller still gets the XML, but no event is raised and the index
    // stays.
    if (xml.isEmpty() || !SalvarArquivo || ArquivoDestino.isEmpty())
        return xml;
    IDfeUtilitarios::SaveXmlFile(xml, ArquivoDestino);
    if (OnXmlDestinatario)
        OnXmlDestinatario(ArquivoDestino);
    // Last on purpose: when saving or the event handler throws, the index is still there for
    // another attempt.
    deleteFile2(naPasta(Chave));
    return xml;
}

void TDfeNFCeXmlDestinatario::GerarPorReciboOuChave(const QString& numero)
{
    // The length tells the two kinds of number apart, 15 for a receipt and 44 for a key, so
    // nothing else may pass.
    if ((numero.size() != tamanhoDoRecibo && numero.size() != tamanhoDaChave) || !SoTemDigitos(numero)) {
        throw EDfeNFCeXmlDestinatarioException(
            QString("O Número informado: %1 não se refere nem a um Recibo e nem a uma Chave de NFce").arg(numero));
    }
    LogEnvio = LogEnvioDoIndice(numero);
    if (LogEnvio.isEmpty())
        return;
    if (numero.size() == tamanhoDoRecibo)
        return geraDoRecibo(numero);

    Chave = numero;
    // Set anew for each call, because `GetProtocolo` fills in only an empty destination and would
    // keep the one of an earlier key.
    ArquivoDestino = destinoPara(cStatDe(TDfeNFCeXMLLogs::GetProtocoloDoLog(Chave, LogRetorno, DiretorioLog)));
    GerarXmlDestinatario();
}

void TDfeNFCeXmlDestinatario::geraDoRecibo(const QString& recibo)
{
    int notas = 0;
    int gravadas = 0;
    // The keys are asked for status by status. Rejected notes are never listed, so they neither
    // count nor keep the receipt's index alive.
    for (const int cStat : autorizados + denegados) {
        for (const QString& chave : TDfeNFCeXMLLogs::ChavesPorCStat(LogConsultaRecibo, cStat, DiretorioLog)) {
            Chave = chave;
            ArquivoDestino = destinoPara(cStat);
            ++notas;
            // A comparison adds 1 or 0: an empty result means that this note was not joined.
            gravadas += !GerarXmlDestinatario().isEmpty();
        }
    }
    // The receipt's index goes only when each listed note was joined. With three notes and one
    // differing digest, 2 is not 3 and it stays. The test for more than zero keeps it also when
    // the log lists none, where 0 would equal 0.
    if (SalvarArquivo && notas > 0 && gravadas == notas)
        deleteFile2(naPasta(recibo));
}

QString TDfeNFCeXmlDestinatario::GetProtocolo()
{
    const bool doRecibo = !LogConsultaRecibo.isEmpty();
    const QString log = doRecibo ? LogConsultaRecibo : LogRetorno;
    // A lot's reply holds protocols of several notes, so the key must pick one. From the other log
    // the first protocol is taken, whatever its key.
    const QString protocolo = doRecibo ? TDfeNFCeXMLLogs::GetInfProtDoLog(Chave, log, DiretorioLog)
                                       : TDfeNFCeXMLLogs::GetProtocoloDoLog(Chave, log, DiretorioLog);
    if (protocolo.isEmpty())
        throw EDfeNFCeXmlDestinatarioException(QString("NFce Id: %1 não encontrada no Log : %2 ").arg(Chave, log));

    const int cStat = cStatDe(protocolo);
    // A rejection is an ordinary outcome and gives empty, while a protocol that cannot be found
    // throws above.
    if (!autorizados.contains(cStat) && !denegados.contains(cStat))
        return {};
    if (ArquivoDestino.isEmpty())
        ArquivoDestino = destinoPara(cStat);
    return protocolo;
}

QString TDfeNFCeXmlDestinatario::LogEnvioDoIndice(const QString& numero) const
{
    const QString indice = naPasta(numero);
    if (!QFileInfo(indice).isFile())
        return {};
    const QString log = ParamValue(IDfeUtilitarios::ReadTextFile(indice), "env-lot").trimmed();
    // Only the file name from the "env-lot" entry is used, under the current `DiretorioLog`, so
    // the folder recorded in the index does not matter.
    return log.isEmpty() ? QString() : IncluiBarraFinal(DiretorioLog) + QFileInfo(log).fileName();
}

QString TDfeNFCeXmlDestinatario::naPasta(const QString& nome) const
{
    return IncluiBarraFinal(DiretorioXmlDestinatario) + nome;
}

QString TDfeNFCeXmlDestinatario::destinoPara(int cStat) const
{
    return naPasta(Chave + (autorizados.contains(cStat) ? "-nfce.xml" : "-den.xml"));
}

void TDfeNFCeXmlDestinatario::registraDigestDiferente(const QString& nota, const QString& protocolo)
{
    const QString mensagem =
        QString("O digVal encontrado no Xml de Envio %1 difere do digVal de processamento %2 ")
            .arg(IDfeUtilitarios::TagValue("DigestValue", nota), IDfeUtilitarios::TagValue("digVal", protocolo));
    // Logged without throwing, so that `geraDoRecibo` goes on with the remaining notes of the lot.
    RegistraSemLancar<EDfeNFCeXmlDestinatarioException>(mensagem);
    ArquivoDestino = naPasta("Erro-" + Chave);
    if (SalvarArquivo)
        IDfeUtilitarios::WriteTextFile(mensagem.trimmed(), ArquivoDestino);
}

void TDfeNFCeEventoXmlCancelamentoDestinatario::SetLogPedido(const QString& conteudo)
{
    // Lower case lets the tag match however it is capitalised. The code must directly follow the
    // tag, with no blanks between.
    const QString minusculo = conteudo.toLower();
    const bool cancela =
        minusculo.contains("<tpevento>110111</tpevento>") || minusculo.contains("<tpevento>110112</tpevento>");
    if (!conteudo.contains("infEvento") || !cancela)
        throw EDfeNFCeXmlDestinatarioException("O conteúdo do Log de pedido de Cancelamento é inválido.");
    m_pedido = conteudo;
}

void TDfeNFCeEventoXmlCancelamentoDestinatario::SetLogRetornoEvento(const QString& conteudo)
{
    if (!conteudo.contains("retEvento"))
        throw EDfeNFCeXmlDestinatarioException("O conteúdo do Log de Retorno de Cancelamento é inválido.");
    m_retorno = conteudo;
}

QString TDfeNFCeEventoXmlCancelamentoDestinatario::GerarXmlCancelamentoDestinatario() const
{
    // The checks come first, so events that do not belong together are never joined.
    confereHomologado();
    if (Template.isEmpty())
        throw EDfeNFCeXmlDestinatarioException("O arquivo de template não foi configurado.");
    // The values go in the order of the template's two "%s": the event, then the reply.
    return PreencheModelo(
        Template,
        {exigeElemento(m_pedido, "evento", "Não foi encontrado evento de NF-e no envio do cancelamento."),
         exigeElemento(m_retorno, "retEvento",
                       "Não foi encontrado retorno do evento de NF-e no retorno do cancelamento.")});
}

void TDfeNFCeEventoXmlCancelamentoDestinatario::confereHomologado() const
{
    ExigeChaveSemPrefixo<EDfeNFCeCheckParamsException>(IdEvento);
    // The Id attribute of the event starts with "ID", so a bare "123" is sought as "ID123", while
    // "ID123" is sought as given. Only the log's first event is looked at.
    if (!GetInfEvento(m_pedido, 0).contains(IdEvento.contains("ID") ? IdEvento : "ID" + IdEvento))
        throw EDfeNFCeCheckParamsException("ID informado não confere com a chave do log de pedido de cancelamento.");
    if (IDfeUtilitarios::TagValue("chNFe", m_pedido) != IDfeUtilitarios::TagValue("chNFe", m_retorno)) {
        throw EDfeNFCeCheckParamsException(
            "A chave do log de pedido de cancelamento não confere com a chave do log de retorno de cancelamento.");
    }
    // The status is asked for under `retEvento`, because the reply to a lot of events also carries
    // a status of its own outside it.
    if (!QStringList{"135", "136", "155"}.contains(IDfeUtilitarios::TagValue("cStat", m_retorno, "retEvento")))
        throw EDfeNFCeCheckParamsException("Não se trata de cancelamento de NF-e homologado.");
}
