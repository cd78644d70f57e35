/*
 * Holds the constants that tell the authority's services apart: the key names for the address
 * file, the SOAP names to fall back on, the envelope, the log names and the Integrador's settings.
 * ServicoSefaz::padrao picks between the two sets of SOAP names, atual for vm60 and antigo for the
 * earlier manuals. The two functions at the end work on plain text and keep no state: one takes
 * the result out of a SOAP reply, the other tidies a signed text.
 */
#include "nfce/componente/Servicos.h"

#include "nfce/document/TextosXml.h"

// The designated initialisers must follow the order of the members in ServicoSefaz, or this does
// not compile. With vm60 the fallback result tag is "nfeAutorizacaoLoteResult4"; with vm50b it is
// "nfeAutorizacaoLoteResult".
const ServicoSefaz servicoAutorizacao{.chave = "NfeRecepcao",
                                      .sufixoSoap = "EnviarSincrono",
                                      .envelope = "pedido_enviarnfe.soap",
                                      .atual = {"NfeAutorizacao4", "nfeAutorizacaoLote", "nfeAutorizacaoLoteResult4"},
                                      .antigo = {"NfeAutorizacao", "nfeAutorizacaoLote", "nfeAutorizacaoLoteResult"},
                                      .logs = {"env-sinc-lot", "rec-sinc"},
                                      .metodoIntegrador = "NfeAutorizacaoLote12",
                                      .pedidoIntegrador = PedidoIntegrador::ComChave,
                                      .logsIntegrador = {"env", "rec"}};

// Copies the plain authorisation, so the address key, the log names and the Integrador's settings
// stay shared. It must remain below servicoAutorizacao in the same source file: these objects are
// initialised from top to bottom, and an earlier copy would take empty strings.
const ServicoSefaz servicoAutorizacaoZip = [] {
    ServicoSefaz servico = servicoAutorizacao;
    servico.sufixoSoap = "EnviarSincronoZip";
    servico.envelope = "pedido_enviarnfezip.soap";
    servico.atual = {"NfeAutorizacao4", "nfeAutorizacaoLoteZip", "nfeAutorizacaoLoteZipResult4"};
    servico.antigo = {"NfeAutorizacao", "nfeAutorizacaoLoteZip", "nfeAutorizacaoLoteZipResult"};
    return servico;
}();

// Both sets of SOAP names are equal, so the manual version makes no difference to this fallback.
const ServicoSefaz servicoEvento{.chave = "nfeRecepcaoEvento",
                                 .sufixoSoap = "Evento",
                                 .envelope = "envio.soap",
                                 .atual = {"RecepcaoEvento", "nfeRecepcaoEvento", "nfeRecepcaoEventoResult"},
                                 .antigo = {"RecepcaoEvento", "nfeRecepcaoEvento", "nfeRecepcaoEventoResult"},
                                 .logs = {"caneve-env", "caneve-ret"},
                                 .metodoIntegrador = "nfceCancelamentoSefaz",
                                 .pedidoIntegrador = PedidoIntegrador::Evento,
                                 .logsIntegrador = {"caneve-env", "caneve-ret"}};

const ServicoSefaz servicoConsulta{.chave = "NfeConsulta",
                                   .sufixoSoap = "Consulta",
                                   .envelope = "pedido_consultanf.soap",
                                   .atual = {"NfeConsulta4", "nfceConsultaNF4", "nfeConsultaNF4Result"},
                                   .antigo = {"NfeConsulta2", "nfceConsultaNF2", "nfeConsultaNF2Result"},
                                   .logs = {"ped-sit", "sit"},
                                   .metodoIntegrador = "NfeConsulta2Soap12",
                                   .pedidoIntegrador = PedidoIntegrador::SemChave,
                                   .logsIntegrador = {"ped-sit", "sit"}};

// The Integrador's reply is logged as "ret-inu", while a direct reply is logged as "inu".
const ServicoSefaz servicoInutilizacao{.chave = "NfeInutilizacao",
                                       .sufixoSoap = "Inutiliza",
                                       .envelope = "pedido_inutilizarnf.soap",
                                       .atual = {"NfeInutilizacao4", "nfeInutilizacaoNF4", "nfeInutilizacaoNF4Result"},
                                       .antigo = {"NfeInutilizacao2", "nfeInutilizacaoNF2", "nfeInutilizacaoNF2Result"},
                                       .logs = {"ped-inu", "inu"},
                                       .metodoIntegrador = "NfeInutilizacao2Soap12",
                                       .pedidoIntegrador = PedidoIntegrador::ComChave,
                                       .logsIntegrador = {"ped-inu", "ret-inu"}};

const ServicoSefaz servicoStatus{.chave = "NfeStatusServico",
                                 .sufixoSoap = "Status",
                                 .envelope = "pedido_status.soap",
                                 .atual = {"NfeStatusServico4", "nfeStatusServicoNF4", "nfeStatusServicoNF4Result"},
                                 .antigo = {"NfeStatusServico2", "nfeStatusServicoNF2", "nfeStatusServicoNF2Result"},
                                 .logs = {"ped-sta", "sta"},
                                 .metodoIntegrador = "NfeStatusServico2Soap12",
                                 .pedidoIntegrador = PedidoIntegrador::SemChave,
                                 .logsIntegrador = {"ped-sta", "sta"}};

QString ExtrairRetorno(const QString& resposta)
{
    // Trimmed because an XML declaration may stand only at the very start of a text. The fallbacks
    // below return the untrimmed reply.
    const auto documento = DocumentoXml::tenta(resposta.trimmed());
    if (!documento)
        return resposta;
    if (const NoXml inutilizacao = documento->raiz().busca("retInutNFe"))
        return inutilizacao.xml();
    // The result element's name changes with the service and the manual version, so none is given
    // here.
    const NoXml resultado = documento->raiz().filho("Body").filho(nullptr);
    return resultado ? resultado.xml() : resposta;
}

QString NormalizarAssinatura(QString xml)
{
    for (const char* tag : {"KeyInfo", "SignatureValue"}) {
        const QString texto = GetValorTag(tag, xml);
        // This test also keeps out an empty text, which replace would match at every position.
        // Spaces go in pairs: a run of four disappears, a run of three leaves one. Base64 ignores
        // white space, so the encoded values stay the same.
        if (texto.contains("  "))
            xml.replace(texto, QString(texto).remove("  "));
    }
    return SemDeclaracoesXml(xml).remove("\r\n");
}
