/*
 * Unwraps a SOAP request, hands its content to `Sefaz` and wraps the reply. The path picks a row
 * of the table, and the message's name, namespace, action and inner root must all agree with that
 * row before `Sefaz` sees anything. Every mismatch throws `Erro`, which the caller can turn into a
 * reply with `FalhaSoap`.
 */
#include "simulators/tax_authority/Soap.h"

#include "platform/Zip.h"

namespace {

const QString espacoSoap12 = "http://www.w3.org/2003/05/soap-envelope";
const QString espacoWsdl = "http://www.portalfiscal.inf.br/nfe/wsdl/";

struct Servico {
    QString pedido;
    QString wsdl;
    QString operacao;
};

// Keyed by path, and case counts: the event service's path starts with a small "n".
const QMap<QString, Servico> servicos{
    {"/NfeRecepcao4", {"enviNFe", "NFeAutorizacao4", "nfeAutorizacaoLote"}},
    {"/NfeConsulta4", {"consSitNFe", "NFeConsultaProtocolo4", "nfeConsultaNF"}},
    {"/NfeInutilizacao4", {"inutNFe", "NFeInutilizacao4", "nfeInutilizacaoNF"}},
    {"/NfeStatusServico4", {"consStatServ", "NFeStatusServico4", "nfeStatusServicoNF"}},
    {"/nfeRecepcaoEvento4", {"envEvento", "NFeRecepcaoEvento4", "nfeRecepcaoEvento"}},
};

} // namespace

QString AtendeSoap(Sefaz& sefaz, const QString& caminho, const std::optional<QString>& acao, const QByteArray& envelope)
{
    if (!servicos.contains(caminho))
        throw Erro("No service at " + caminho);
    const Servico servico = servicos[caminho];
    const DocumentoXml documento(envelope);
    if (documento.raiz().nome() != "Envelope" || documento.raiz().espacoDeNomes() != espacoSoap12)
        throw Erro("Not a SOAP 1.2 envelope.");

    const NoXml mensagem = documento.raiz().filho("Body").filho(nullptr);
    const QString espaco = mensagem.espacoDeNomes();
    const bool zipada = mensagem.nome() == "nfeDadosMsgZip" && servico.pedido == "enviNFe";
    // Goiás and Paraná publish the event service without its "4".
    const bool semVersao = servico.pedido == "envEvento" && espaco + u'4' == espacoWsdl + servico.wsdl;
    // The compressed form is accepted only for sending notes, and the namespace without its "4"
    // only for events.
    if ((!zipada && mensagem.nome() != "nfeDadosMsg") || (espaco != espacoWsdl + servico.wsdl && !semVersao))
        throw Erro("Unknown message {" + espaco + u'}' + mensagem.nome());
    // The expected action is built from the namespace as received, such as one ending in
    // "NFeAutorizacao4/nfeAutorizacaoLote", plus "Zip" when compressed. Only a null `acao` skips
    // this; an empty string is compared and refused.
    if (acao && *acao != espaco + u'/' + servico.operacao + (zipada ? "Zip" : ""))
        throw Erro("Unknown action " + *acao);

    // A compressed message holds the request as Base64 of gzip, a plain one as a child element.
    // Either way it is parsed as a document of its own, so the checks below are the same for both.
    const DocumentoXml pedido(zipada ? DescompactaGzip(QByteArray::fromBase64(mensagem.texto().toLatin1()))
                                     : mensagem.filho(nullptr).xml().toUtf8());
    if (pedido.raiz().nome() != servico.pedido)
        throw Erro("This service takes " + servico.pedido);
    return EnvelopeSoap("<nfeResultMsg xmlns=\"" + espaco + "\">" + sefaz.atende(pedido.raiz()) + "</nfeResultMsg>");
}

// The body goes in as it is, so callers must escape any plain text, as `FalhaSoap` does.
QString EnvelopeSoap(const QString& corpo)
{
    return R"(<?xml version="1.0" encoding="utf-8"?><soap:Envelope xmlns:soap=")" + espacoSoap12 + "\"><soap:Body>"
        + corpo + "</soap:Body></soap:Envelope>";
}

QString FalhaSoap(const QString& motivo)
{
    return EnvelopeSoap(
        "<soap:Fault><soap:Code><soap:Value>soap:Sender</soap:Value></soap:Code><soap:Reason><soap:Text>"
        + EscapaXml(motivo) + "</soap:Text></soap:Reason></soap:Fault>");
}
