/*
 * Turns the note's XML and the "name=value" parameters into print settings and report data, and
 * hands them to the printer or the preview. `executa` fixes the order: parameters first, then the
 * data with one QR code link per note, then the output. The settings live in members between
 * calls, so some parameters left out keep their earlier value. The `Erro` exceptions raised on the
 * way leave as `EDfeException`.
 */
#include "nfce/document/TDfeNFCeDanfce.h"

#include "nfce/document/Caminhos.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/Parametros.h"
#include "nfce/document/QrCode.h"
#include "nfce/document/TextosXml.h"
#include "nfce/document/danfce/Serializador.h"
#include "platform/Formatos.h"

#include <QFileInfo>

void TDfeNFCeDanfce::SetVersao(TVersaoManual versao)
{
    m_versao = versao;
    // Rebuilds the data object in place, so whatever was set through `Dados()` is lost.
    m_dados.emplace(versao);
}

void TDfeNFCeDanfce::Imprimir()
{
    executa(PrintReport);
}

void TDfeNFCeDanfce::Visualizar()
{
    executa(PreviewReport);
}

void TDfeNFCeDanfce::executa(void (*saida)(const TPrintSettings&))
{
    try {
        AplicarParametros();
        PrepararRelatorio();
        saida(m_impressao);
        // Reached only after the output succeeded; a failure leaves the rows in place.
        m_dados->Dados.limpa();
    } catch (const Erro& erro) {
        throw EDfeException(erro.mensagem(), DiretorioLogErro);
    }
}

void TDfeNFCeDanfce::AplicarParametros()
{
    // Must come first: `SetVersao` recreates the data object and would wipe the settings that
    // `aplicaAosDados` stores.
    if (const QString manual = parametro("VersaoManual"); !manual.isEmpty())
        SetVersao(TextoParaVersaoManual(manual));
    aplicaAosDados();

    const int formato = StrToInt2(parametro("FormatoExportacao"));
    // Only 2 and 3 are taken from the parameter; other values, or none, mean PDF.
    m_impressao.ExportFormat = formato == 2 || formato == 3 ? FormatoExportacao(formato) : FormatoExportacao::Pdf;
    m_impressao.LogoFile = ResolveCaminhoCompleto(parametro("LogotipoEmitente"));
    m_impressao.PrinterName = parametro("Impressora");
    m_impressao.SaveAs = parametro("SalvarComo");
    // Without the parameter the copy count stays as it was, whereas the texts above are
    // overwritten, with an empty text when absent.
    leSeHouver("QtdeCopias", m_impressao.CopyCount);
    m_impressao.TemplateFile = escolheModelo();
}

void TDfeNFCeDanfce::aplicaAosDados()
{
    TDfeNFCeDanfceDados& dados = *m_dados;
    dados.FraseContingencia = parametro("FraseContingencia");
    dados.FraseHomologacao = parametro("FraseHomologacao");
    dados.ProtocoloEPEC = parametro("ProtocoloEPEC");
    dados.DataHoraEPEC = parametro("DataHoraEPEC");
    dados.LineDelimiter = parametro("LineDelimiter");
    // Takes only "1" as on and is switched off when absent. The settings read by `leSeHouver`
    // below keep their value instead, so a caller can preset them through `Dados()`.
    dados.ImprimirTarjaCancelada = parametro("ImprimirTarjaCancelada") == "1";
    leSeHouver("ExibirDetalhamento", dados.ExibirDetalhamento);
    leSeHouver("ImprimirVolume", dados.ImprimirVolume);
    leSeHouver("InfCplMaxCol", dados.InfCplMaxCol);
    leSeHouver("InfCplMaxRow", dados.InfCplMaxRow);
    leSeHouver("ValidarRegrasNegocio", dados.ValidarRegrasNegocio);
}

QString TDfeNFCeDanfce::escolheModelo() const
{
    const int formato = StrToInt2(GetValorTag("tpImp", XML));
    // 0 is accepted and prints with `ModeloDanfce`, like 4; only 5 takes the electronic message
    // template.
    if (formato != 0 && formato != 4 && formato != 5) {
        throw EDfeNFCeReportException(
            "Formato de DANFCE desconhecido [Utilizar: 4 - Normal ou 5 - Mensagem Eletrônica]", DiretorioLogErro);
    }
    const QString modelo =
        ResolveCaminhoCompleto(parametro(formato == 5 ? "ModeloDanfceMensagemEletronica" : "ModeloDanfce"));
    // `isFile` also refuses a path that leads to a folder.
    if (!QFileInfo(modelo).isFile())
        throw EDfeNFCeReportException(QString("Arquivo \"%1\" não encontrado.").arg(modelo), DiretorioLogErro);
    return modelo;
}

void TDfeNFCeDanfce::PrepararRelatorio()
{
    if (XML.isEmpty())
        throw EDfeNFCeReportException("XML para impressão da Danfce está vazio.", DiretorioLogErro);
    m_dados->Xml = XML;
    m_dados->CarregarNotas(Params);

    QString link;
    // Row n of the data must belong to note n, since the link is stored by position.
    for (qsizetype linha = 0; const NoXml nota : m_dados->notas()) {
        link = GerarUrlQrCode(nota);
        m_dados->Dados.altera(linha++, "URLQRCode", link);
    }
    // Each row has its own link in URLQRCode, while these two parameters carry the last note's.
    // They must be added before `Params` is copied into the print settings.
    Params += "\r\nBarcode=" + link + "\r\nBarcode2=" + link;
    m_impressao.ParamsText = Params;
    m_impressao.ReportData = DataSetsParaJson({&m_dados->Dados});
}

QString TDfeNFCeDanfce::GerarUrlQrCode(NoXml nota) const
{
    // The link that was authorised holds, whatever security code the shop has now.
    if (const QString daNota = nota.filho("infNFeSupl").valor("qrCode").simplified(); !daNota.isEmpty())
        return daNota;
    // Reached when the note carries no link of its own; the link is then built from the addresses
    // and the token in the parameters.
    return GerarLinkQRCode(nota, EscolheVersaoQRCode(m_versao, parametro("ParamsAvancados")),
                           {.urlProducao = parametro("URLSefazProd"),
                            .urlHomologacao = parametro("URLSefazHom"),
                            .idToken = parametro("IdTokenNFCe"),
                            .token = parametro("TokenNFCe")});
}

QString TDfeNFCeDanfce::parametro(const QString& nome) const
{
    return ParamValue(Params, nome);
}

void TDfeNFCeDanfce::leSeHouver(const QString& nome, int& numero) const
{
    if (const QString texto = parametro(nome); !texto.isEmpty())
        numero = StrToIntEstrito(texto);
}

void TDfeNFCeDanfce::leSeHouver(const QString& nome, bool& ligado) const
{
    // "true" and "false" are recognised in any case before the number conversion sees the text.
    // Otherwise a number other than 0 means on: "1" is on, "0" is off.
    if (const QString texto = parametro(nome).toLower(); !texto.isEmpty())
        ligado = texto == "true" || (texto != "false" && StrToIntEstrito(texto) != 0);
}
