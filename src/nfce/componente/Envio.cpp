// Signing a note and asking for its authorisation.

#include "nfce/componente/Servicos.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/Listas.h"
#include "nfce/document/XmlDestinatario.h"
#include "nfce/document/XmlLogs.h"
#include "platform/Formatos.h"

namespace {

constexpr int maximoDeNotas = 50;
constexpr int tamanhoDoCsrt = 36;

/// The group with that element holding the value, added at the end when it had none.
QString comElemento(QString grupo, const QString& tag, const QString& valor)
{
    const QString novo = QString("<%1>%2</%1>").arg(tag, valor);
    const QString antigo = TrechosXml(grupo, tag).value(0);
    return antigo.isEmpty() ? grupo + novo : grupo.replace(antigo, novo);
}

} // namespace

QString TDfeNFCe::AssinarNota(const QString& xml)
{
    const QString texto = semAcentos(xml);
    PrepararCertificado();
    const QStringList notas = TrechosXml(texto, "infNFe");
    if (notas.isEmpty())
        falha<EDfeNFCeException>("Não foi possível encontrar notas fiscais no arquivo");
    if (notas.size() > maximoDeNotas)
        falha<EDfeNFCeMaxSizeException>("O Lote não pode possuir mais de 50 notas.");

    // A QR code names one note, so the one that came in is of no use to the others.
    const QString suplemento = GetValorTag("infNFeSupl", texto);
    QString assinadas;
    for (const QString& nota : notas)
        assinadas +=
            assinaUmaNota(nota, notas.size() == 1 || suplemento.contains(GetChaveDoId(nota)) ? suplemento : "");
    return assinadas;
}

QString TDfeNFCe::assinaUmaNota(const QString& infNFe, const QString& suplemento)
{
    const QString nota = preenche("assinar_nota.xml", {IDfeUtilitarios::CompactXml(infNFe).replace(u'º', u'o'), {}});
    confereTipoDeEmissao(nota);
    const QString chave = GetChaveDoId(nota);
    if (chave.isEmpty())
        return NormalizarAssinatura(nota);
    return comoFalhaDe<EDfeNFCeSignatureException>([&] {
        QString assinada = assina(comResponsavelTecnico(nota, chave), "infNFe");
        const QString fim = "</infNFe>";
        const QString grupo = m_versao >= vm50b ? grupoSuplementar(assinada, suplemento) : QString();
        return QString(assinada.insert(assinada.indexOf(fim) + fim.size(), grupo));
    });
}

void TDfeNFCe::confereTipoDeEmissao(const QString& nota) const
{
    const auto recusa = [&](const QString& mensagem) { falha<EDfeNFCeRegraDeNegocioException>(mensagem); };
    const QString tipo = GetValorTag("tpEmis", nota);
    const bool justificada = nota.contains("<xJust>") || nota.contains("<dhCont>");
    if (!EstaEntre(tipo, "1 2 3 4 5 6 7 9"))
        recusa(QString("Tipo de Emissão %1 é inválido. Utilize (1,2,3,4,5,6,7 e 9)").arg(tipo));
    if (tipo == "1" && justificada)
        recusa(
            "556 - Rejeição: Justificativa de entrada em contingência não deve ser informada para tipo de emissão normal");
    if (tipo != "1" && !justificada)
        recusa("557 - Rejeição: A Justificativa de entrada em contingência deve ser informada");
    if (tipo != "1" && GetValorTag("xJust", nota).size() < 15)
        recusa("A justificativa para entrada em contingência deve ter no mínimo 15 dígitos.");
}

QString TDfeNFCe::comResponsavelTecnico(QString nota, const QString& chave) const
{
    const QString grupo = GetValorTag("infRespTec", nota);
    if (IdCSRT.isEmpty() || CSRT.isEmpty() || grupo.isEmpty())
        return nota;
    return nota.replace(grupo,
                        comElemento(comElemento(grupo, "idCSRT", IdCSRT), "hashCSRT", CalcularHashCSRT(chave, CSRT)));
}

QString TDfeNFCe::CalcularHashCSRT(const QString& chave, const QString& csrt) const
{
    if (csrt.size() != tamanhoDoCsrt)
        falha<EDfeNFCeCheckParamsException>("aCSRT inválida para gerar a HashCSRT.");
    return IDfeUtilitarios::HashCsrt(csrt + chave);
}

QString TDfeNFCe::grupoSuplementar(const QString& assinada, QString conteudo)
{
    if (!conteudo.contains("<qrCode>", Qt::CaseInsensitive)) {
        const QString modelo = LoadTemplate("qrcode.xml");
        const QString link = GetLinkQRCode(assinada);
        conteudo.prepend(PreencheModelo(modelo, {modelo.contains("<![CDATA[%s]]>") ? link : EscapaXml(link)}));
    }
    if (m_versao == vm60 && !conteudo.contains("urlChave", Qt::CaseInsensitive))
        conteudo +=
            "<urlChave>" + EscapaXml(servidores(arquivoServidores()).le("URLCONSULTACHAVE", m_uf)) + "</urlChave>";
    return "<infNFeSupl>" + conteudo + "</infNFeSupl>";
}

QString TDfeNFCe::ValidarLoteParaEnvio(const QString& numeroLote, const QString& nota)
{
    const QString lote = preenche("pedido_enviarnota.xml", {numeroLote, nota, {}});
    PrepararCertificado();
    exigeSemAcento(numeroLote, "Numero do Lote não pode conter acento: %1");
    if (!XmlAssinado(nota))
        falha<EDfeSignatureException>("A nota não possui assinatura");
    if (ValidarEsquemaAntesEnvio)
        ValidarEsquema(lote, "ENVIO");
    return lote;
}

void TDfeNFCe::ValidarTamanhoArquivoEnvio(const QString& nota) const
{
    if (nota.size() > qsizetype(MaxSizeLoteEnvio) * 1000) {
        falha<EDfeNFCeMaxSizeException>(QString("O Lote de NFCes possui %1 KB ultrapassando o limite de %2 KB.")
                                            .arg(CurrToStr(Currency::deInteiro(nota.size(), 3)))
                                            .arg(MaxSizeLoteEnvio));
    }
}

QString TDfeNFCe::EnviarNFSincrono(const QString& numeroLote, const QString& xml, bool compactar)
{
    ValidarParametros();
    UpdateIniServidores();
    if (xml.count("<infNFe ") > 1) {
        falha<EDfeNFCeQuantidadeNotasEnviarSincronoException>(
            "O lote de notas para envio síncrono deve conter somente uma NFCe");
    }
    const QString lote = ValidarLoteParaEnvio(numeroLote, xml)
                             .replace("<indSinc>0</indSinc>", "<indSinc>1</indSinc>", Qt::CaseInsensitive);
    try {
        ValidarTamanhoArquivoEnvio(xml);
    } catch (const EDfeNFCeMaxSizeException&) {
        compactar = true;
    }
    const QString chave = GetChaveDoId(xml);
    const QString tipoDeLog = servicoAutorizacao.logs.pedido;
    GravarIndicesEnvio(m_utilitarios.SaveLog(lote, tipoDeLog, pastaLog(), {}, chave));

    const bool zipado = !Integrador.Ativar && compactar;
    const QString resposta =
        executa({.servico = zipado ? servicoAutorizacaoZip : servicoAutorizacao,
                 .pedido = lote,
                 .id = chave,
                 .corpo = zipado ? IDfeUtilitarios::Base64Encode(IDfeUtilitarios::Compress(lote)) : QString(),
                 .jaRegistrada = true});
    GravarXmlDestinatario(chave, IDfeUtilitarios::TagValue("cStat", resposta, "infProt"), resposta);
    return resposta;
}

void TDfeNFCe::GravarIndicesEnvio(const QString& logEnvio)
{
    for (const QString& chave : TDfeNFCeXMLLogs::ChavesDoLog(logEnvio, pastaLog())) {
        if (IDfeUtilitarios::IsNumeric(chave))
            IDfeUtilitarios::WriteTextFile("env-lot=" + QFileInfo(logEnvio).fileName(), pastaXmlDestinatario() + chave);
    }
}

TDfeNFCeXmlDestinatario TDfeNFCe::geradorDoDestinatario(const QString& chave) const
{
    TDfeNFCeXmlDestinatario gerador;
    gerador.Chave = chave;
    gerador.Template = LoadTemplate("envioxml_dest.xml");
    gerador.DiretorioLog = pastaLog();
    gerador.DiretorioXmlDestinatario = pastaXmlDestinatario();
    gerador.OnXmlDestinatario = OnXmlDestinatario;
    return gerador;
}

void TDfeNFCe::GravarXmlDestinatario(const QString& chave, const QString& cStat, const QString& resposta)
{
    if (!EstaEntre(cStat, "100 110 150 301 302"))
        return;
    GuardaSemPerderResposta([&] {
        TDfeNFCeXmlDestinatario gerador = geradorDoDestinatario(chave);
        gerador.LogRetorno = resposta;
        gerador.GerarPorReciboOuChave(chave);
    });
}

QString TDfeNFCe::GerarXMLEnvioDestinatario(const QString& chave, const QString& logEnvio, const QString& logRetorno,
                                            const QString& arquivoDestino)
{
    if (logRetorno.isEmpty())
        falha<EDfeNFCeCheckParamsException>("Log de consulta de Recibo não informado");
    const QString retorno = TDfeNFCeXMLLogs::LerLog(logRetorno, pastaLog());
    const auto tem = [&](const char* trecho) { return retorno.contains(trecho, Qt::CaseInsensitive); };

    TDfeNFCeXmlDestinatario gerador = geradorDoDestinatario(chave);
    gerador.LogEnvio = TDfeNFCeXMLLogs::LerLog(logEnvio, pastaLog());
    gerador.ArquivoDestino = arquivoDestino;
    if (tem("RETCONSRECINFE"))
        gerador.LogConsultaRecibo = retorno;
    else if (tem("RETENVINFE") || tem("RETCONSSITNFE"))
        gerador.LogRetorno = retorno;
    return gerador.GerarXmlDestinatario();
}

bool TDfeNFCe::ValidarArquivoXmlDestinatario(const QString& xml, QStringList* mensagens)
{
    if (xml.isEmpty())
        falha<EDfeNFCeValidarArquivoXmlDestinatarioException>("Xml sem conteúdo, informar um xml válido.");
    QStringList erros;
    try {
        m_utilitarios.ValidateByXsd(xml, NamespaceNFe, xsdDoComando("XMLDESTINATARIO"));
    } catch (const Erro& erro) {
        erros << erro.mensagem();
    }
    if (!DigestConfere(xml, xml))
        erros << "O DigestValue da nota assinada, difere do digVal do protocolo processado";
    if (mensagens)
        *mensagens = erros;
    return erros.isEmpty();
}
