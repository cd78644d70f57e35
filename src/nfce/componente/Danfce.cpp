// The QR-code link and the printed DANFCE.

#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/QrCode.h"

namespace {

bool ehNota(const QString& xml)
{
    return xml.contains("<ide>") && xml.contains("<emit>");
}

bool ehCancelamento(const QString& xml)
{
    return IDfeUtilitarios::TagValue("tpEvento", xml, "evento") == "110111";
}

/// The text of a note's file and its cancellation's, named with a comma between them.
std::optional<QString> lePar(const QString& nomes)
{
    const QString um = nomes.section(u',', 0, 0).trimmed();
    const QString outro = nomes.section(u',', 1).trimmed();
    if (!nomes.contains(".xml") || !QFileInfo(um).isFile() || !QFileInfo(outro).isFile())
        return std::nullopt;
    const QString xml = IDfeUtilitarios::ReadTextFile(um) + "\r\n" + IDfeUtilitarios::ReadTextFile(outro);
    if (!ehNota(xml) || !ehCancelamento(xml))
        throw Erro("Não foi informado um XML de autorização ou cancelamento válido.");
    return xml;
}

QString CarregarXmlImpressao(const QString& origem)
{
    if (const auto par = lePar(origem))
        return *par;
    const QString xml =
        QFileInfo(origem).isFile() ? IDfeUtilitarios::ReadTextFile(origem) : IDfeUtilitarios::LoadXmlText(origem);
    if (!ehNota(xml))
        throw Erro("Não foi informado um XML de autorização válido.");
    if (xml.contains("</procEventoNFe>") && !xml.contains("<tpEvento>110111</tpEvento>"))
        throw Erro("Não foi informado um XML de cancelamento autorizado válido.");
    return xml;
}

} // namespace

QString TDfeNFCe::urlQrCode(const QString& arquivo, const QString& padrao)
{
    const Ini& ini = servidores(arquivo);
    const QString daVersao = ini.le("URLQRCODE", m_uf + u'_' + VersaoManualParaTexto(m_versao));
    return daVersao.isEmpty() ? ini.le("URLQRCODE", m_uf, padrao) : daVersao;
}

QStringList TDfeNFCe::MontarParametrosDanfce(const QString& modelo)
{
    const TDanfceSettings& danfce = DanfceSettings;
    const QString versao = VersaoManualParaTexto(m_versao);
    return {"QtdeCopias=" + QString::number(danfce.QtdeCopias),
            "Versao=" + versao,
            "LogotipoEmitente=" + danfce.LogotipoEmitente,
            "FraseContingencia=" + danfce.FraseContingencia,
            "FraseHomologacao=" + danfce.FraseHomologacao,
            "VersaoManual=" + versao,
            "LineDelimiter=" + danfce.LineDelimiter,
            "InfCplMaxCol=" + QString::number(danfce.InfCplMaxCol()),
            "InfCplMaxRow=" + QString::number(danfce.InfCplMaxRow),
            "ModeloDanfce=" + (modelo.isEmpty() ? danfce.ModeloDanfce : modelo),
            "ModeloDanfceMensagemEletronica=" + (modelo.isEmpty() ? danfce.ModeloDanfceMensagemEletronica : modelo),
            "URLSefazProd=" + urlQrCode(ArquivoServidoresProd, {}),
            "URLSefazHom=" + urlQrCode(ArquivoServidoresHom, m_uf),
            "ExibirDetalhamento=" + QString::number(danfce.ExibirDetalhamento ? -1 : 0),
            "TokenNFCe=" + danfce.TokenNFCe,
            "IdTokenNFCe=" + danfce.IdTokenNFCe,
            "ParamsAvancados=" + danfce.ParamsAvancados};
}

QString TDfeNFCe::GetLinkQRCode(const QString& xml)
{
    if (xml.isEmpty())
        falha<EDfeNFCeGetLinkQRCodeException>("Arquivo xml informado vazio");
    const ConfiguracaoQRCode configuracao{.urlProducao = urlQrCode(ArquivoServidoresProd, {}),
                                          .urlHomologacao = urlQrCode(ArquivoServidoresHom, m_uf),
                                          .idToken = DanfceSettings.IdTokenNFCe,
                                          .token = DanfceSettings.TokenNFCe};
    return comoFalhaDe<EDfeNFCeGetLinkQRCodeException>(
        [&] {
            return GerarLinkQRCode(DocumentoXml(xml).raiz(),
                                   EscolheVersaoQRCode(m_versao, DanfceSettings.ParamsAvancados), configuracao);
        },
        "Ocorreu um erro na geração do link do QRCode com a seguinte mensagem: ");
}

QString TDfeNFCe::modeloDoFormato() const
{
    switch (DanfceSettings.FormatoDanfce) {
    case fdNormal:
        return DanfceSettings.ModeloDanfce;
    case fdMensagemEletronica:
        return DanfceSettings.ModeloDanfceMensagemEletronica;
    }
    falha<EDfeNFCeFormatoDanfceInvalidoException>("Formato do DANFCE inválido para NFCe. ");
}

TDfeNFCeDanfce& TDfeNFCe::preparaDanfce(const QString& xml, const QString& modelo, const QStringList& outros)
{
    QStringList parametros = MontarParametrosDanfce(modelo.isEmpty() ? modeloDoFormato() : modelo) + outros;
    QString nota = comoFalhaDe<EDfeNFCeCarregarLoteNotasImpressaoException>(
        [&] { return CarregarXmlImpressao(xml); }, "Problema ao carregar lote de notas para impressão: ");
    if (ehCancelamento(nota)) {
        const QString cancelada = IDfeUtilitarios::TagValue("chNFe", nota, "evento");
        nota = TrechosXml(nota, "nfeProc").value(0);
        if (GetChaveDoId(nota) != cancelada)
            falha<EDfeNFCeReportException>("Os XMLs de envio e cancelamento informados não pertencem a mesma NFC-e");
        parametros << "ImprimirTarjaCancelada=1";
    }
    // A new one each time, so that nothing of the last print is left in it.
    m_danfce.emplace(m_versao);
    m_danfce->DiretorioLogErro = m_logErro;
    m_danfce->Params = parametros.join(u'\n');
    m_danfce->XML = nota;
    return *m_danfce;
}

void TDfeNFCe::ImprimirDanfce(const QString& xml, const QString& modelo, const QString& impressora)
{
    preparaDanfce(xml, modelo, {"Impressora=" + impressora}).Imprimir();
}

void TDfeNFCe::VisualizarDanfce(const QString& xml, const QString& modelo)
{
    preparaDanfce(xml, modelo, {}).Visualizar();
}
