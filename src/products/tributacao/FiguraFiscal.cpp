/*
 * Asks the tax-classification provider and turns its answer into tProdutoFiguraFiscal records.
 * Consulta clears the last result and then takes one of two paths. A web query builds the address,
 * saves the raw reply and reads its XML into Resultado and Resultados; an exchange of files leaves
 * a file for another program, waits, and shows what came back. An error that the provider words
 * itself ends up in Resultado.Erro, while a failed connection or a reply that can't be read
 * throws.
 */
#include "products/tributacao/FiguraFiscal.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/RespostaAguardada.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "platform/Xml.h"

#include <QFileInfo>
#include <QUrl>

using namespace std::chrono_literals;

namespace {

constexpr auto esperaPeloPrograma = 5000ms;

QString pastaDeTrabalho()
{
    const int tipo = tConfig::TipoIntegracaoFiscal();
    return PastaSistema()
        + (tipo == integracaoPorArquivo ? "getTributacao/"
               : tipo == 2              ? "taxpertise/"
                                        : "alertafiscal/");
}

QString codificado(const QString& valor)
{
    return QUrl::toPercentEncoding(valor);
}

QString token()
{
    return LerConfig("figfiscaltoken").toLower();
}

/// The address asked, token and all, may come back inside the provider's words or the network's.
QString semToken(QString texto)
{
    // An empty token would match between all the characters and fill the text with asterisks.
    if (token().isEmpty())
        return texto;
    // The token may come back encoded or plain: "a+b" travels as "a%2Bb".
    return texto.replace(codificado(token()), "***", Qt::CaseInsensitive).replace(token(), "***", Qt::CaseInsensitive);
}

QString urlDe(ConsultaFiscal tipo, const QString& valor)
{
    using enum ConsultaFiscal;
    // CodTribut and CodInterno have no parameter; ConsultaTributacaoDoProduto uses them only for
    // the exchange of files.
    static const QMap<ConsultaFiscal, QString> parametros{
        {CodBarras, "ean="}, {Ncm, "ncm="}, {Data, "dtfiltro="}, {Cest, "codcest="}, {Natureza, "piscofinsNatRec="}};
    const QString servico = LerConfig("figfiscalUrlWebservice").trimmed().toLower();
    if (servico.isEmpty())
        throw Erro("O endereço do Serviço Fiscal não está configurado (figfiscalUrlWebservice).");
    return servico + "?idCliente=" + codificado(LerConfig("figfiscalcodcliente")) + "&token=" + codificado(token())
        + u'&' + (parametros.contains(tipo) ? parametros[tipo] + codificado(valor) : QString());
}

tProdutoFiguraFiscal leSegmento(const NoXml& segmento)
{
    const auto le = [&](const char* grupo, const char* campo) {
        return segmento.filho(grupo).filho(campo).texto().trimmed();
    };
    return {.Ncm = soNumero(le("detalhes", "ncm")),
            .NomeSegmento = le("detalhes", "nomeSegmento"),
            .DescricaoNcm = le("detalhes", "descricaoNcm"),
            .IcmsSaida = StrToCurr2(le("saida", "icmsSaida")),
            .IcmsCstSaida = le("saida", "icmsCstSaida"),
            .Ipi = StrToCurr2(le("saida", "ipi")),
            .CodCest = le("saida", "codCest"),
            .IcmsSituacao = le("saida", "icmsSituacao"),
            .PisCofinsCstEntrada = le("federal", "piscofinsCstEntrada"),
            .PisCofinsCstSaida = le("federal", "piscofinsCstSaida"),
            .PisEntrada = StrToCurr2(le("federal", "pisEntrada")),
            .CofinsEntrada = StrToCurr2(le("federal", "cofinsEntrada")),
            .NaturezaReceita = StrToInt2(soNumero(le("federal", "piscofinsNatRec")))};
}

// Gives nothing instead of an exception, so that LerXml can look at the HTTP status before it
// blames the text.
std::optional<DocumentoXml> documentoDe(const QByteArray& corpo)
{
    try {
        return DocumentoXml(corpo);
    } catch (const ErroXml&) {
        return std::nullopt;
    }
}

void trocaArquivos(const QString& valor)
{
    // The value becomes a file name, so it can't be empty, start with a dot or hold a slash:
    // "789-1" passes and "../789" doesn't.
    static const QRegularExpression nomeSimples(R"(\A[\w-][\w .-]*\z)");
    if (!valor.contains(nomeSimples))
        throw Erro("O código \"" + valor + "\" não pode ser consultado: ele não serve de nome de arquivo.");
    const QString arquivo = pastaDeTrabalho() + valor + ".txt";
    // A file that is already there keeps its contents, so an answer waiting in it can still be
    // read.
    if (!QFileInfo::exists(arquivo))
        AcrescentaArquivo(arquivo, "");
    Aguarda(esperaPeloPrograma);

    QString resposta;
    try {
        resposta = LeLinhas(arquivo).join(u'\n').trimmed();
    } catch (const Erro&) {
        AbortaComMsg("Erro na abertura do arquivo !!!");
    }
    MsgAtencao(resposta.isEmpty() ? "Produto em análise, logo será atualizado!" : resposta);
    deleteFile2(arquivo);
}

} // namespace

const tProdutoFiguraFiscal& tCtrlFiguraFiscal::Consulta(ConsultaFiscal tipo, const QString& valor)
{
    // Resultados isn't cleared: it keeps what earlier queries on this object found.
    Resultado = {};
    if (tConfig::TipoIntegracaoFiscal() == integracaoPorArquivo) {
        trocaArquivos(valor);
    } else {
        const RespostaHttp resposta = RequisicaoGet(urlDe(tipo, valor));
        // Saved before it is read, so the reply is on disk even when LerXml throws.
        GravaArquivo(pastaDeTrabalho() + "xmlfigura.xml", resposta.corpo, Leitores::SoODono);
        LerXml(resposta);
    }
    return Resultado;
}

RespostaHttp tCtrlFiguraFiscal::RequisicaoGet(const QString& url)
{
    try {
        return RespostaAguardada([&] { return m_http.get(url); });
    } catch (const ErroRede& erro) {
        throw Erro("Não foi possível consultar o Serviço Fiscal.\n" + semToken(erro.mensagem()));
    }
}

void tCtrlFiguraFiscal::LerXml(const RespostaHttp& resposta)
{
    const std::optional<DocumentoXml> documento = documentoDe(resposta.corpo);
    // The provider's own words come first, whatever the HTTP status: a 500 with an erro element
    // sets Erro, and one without it throws.
    if (const NoXml erro = documento ? documento->raiz().filho("erro") : NoXml()) {
        Resultado.Erro = semToken(erro.texto().trimmed());
    } else if (!resposta.sucesso()) {
        throw Erro(QString("O Serviço Fiscal recusou a consulta (HTTP %1).").arg(resposta.status));
    } else if (!documento) {
        throw Erro("A resposta do Serviço Fiscal não pôde ser lida.");
    } else if (const std::vector<NoXml> segmentos = documento->raiz().filhos("segmento"); !segmentos.empty()) {
        for (const NoXml& segmento : segmentos)
            Resultados << leSegmento(segmento);
        Resultado = Resultados.last();
        return;
    }
    // Reached with an erro element that is empty, or with neither erro nor segmento. Erro must not
    // stay empty here, as callers take that for a classification.
    if (Resultado.Erro.isEmpty())
        Resultado.Erro = "O Serviço Fiscal não informou nenhuma tributação.";
}
