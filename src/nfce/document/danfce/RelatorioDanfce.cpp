/*
 * Turns serialized note data into a printable DANFE and sends it to a printer, a file or a
 * preview. Printing and previewing both go through MontaDanfce, which reads the rows back from
 * JSON, loads the paper model, applies the logo and column overrides, and gathers the pages of
 * every note into one Impresso. Bad model measures or an empty set of notes throw before anything
 * is output.
 */
#include "nfce/document/danfce/RelatorioDanfce.h"

#include "core/Impressao.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/Parametros.h"
#include "nfce/document/danfce/CupomDanfce.h"
#include "platform/Ini.h"

#include <QBuffer>
#include <QPainter>

namespace {

constexpr double pontosDaBobina = 203;

ModeloDeDanfce leModelo(const QString& arquivo)
{
    const Ini ini(arquivo);
    // A comma is accepted as the decimal separator, so "72,5" reads as 72.5. Text that is not a
    // number converts to 0, which lies below each minimum used here and is therefore refused.
    const auto medida = [&](const QString& chave, double minimo, double maximo) {
        const double valor = ini.le("Papel", chave).replace(',', '.').toDouble();
        if (!(valor >= minimo && valor <= maximo))
            throw EDfeNFCeReportException(QString("Valor de %1 inválido no modelo \"%2\".").arg(chave, arquivo));
        return valor;
    };
    // The authority asks for paper of at least 56 mm, margins of 2 mm and a QR code of 25 mm.
    return {.largura = medida("Largura", 56, 210),
            .margem = medida("Margem", 2, 10),
            .fonte = medida("Fonte", 5, 14),
            .ladoDoQrCode = medida("QRCode", 25, 50),
            .blocos = ini.le("Blocos", "Ordem").remove(' ').toLower().split(',')};
}

QByteArray comoPng(const Impresso& impresso)
{
    // The pages become one continuous strip: heights add up, while the width is that of the last
    // page. Two pages of 400 and 300 pixels in height give a strip of 700.
    QSize tamanho(0, 0);
    for (const PaginaImpressa& pagina : impresso.paginas)
        tamanho = {pagina.pixels(pontosDaBobina).width(), tamanho.height() + pagina.pixels(pontosDaBobina).height()};
    QImage fita(tamanho, QImage::Format_RGB32);
    QPainter pintor(&fita);
    for (const PaginaImpressa& pagina : impresso.paginas) {
        const QImage imagem = pagina.imagem(pontosDaBobina);
        pintor.drawImage(0, 0, imagem);
        // Moving the origin down by the height just drawn puts the next page directly below.
        pintor.translate(0, imagem.height());
    }
    pintor.end();

    QBuffer png;
    fita.save(&png, "PNG");
    return png.data();
}

QByteArray exporta(const Impresso& impresso, FormatoExportacao formato)
{
    if (formato == FormatoExportacao::Png)
        return comoPng(impresso);
    return formato == FormatoExportacao::Texto ? impresso.texto().toUtf8() : impresso.pdf();
}

} // namespace

Impresso MontaDanfce(const TPrintSettings& ajustes)
{
    const QList<LinhaDoRelatorio> notas = LinhasDoJson(ajustes.ReportData);
    if (notas.isEmpty())
        throw EDfeNFCeReportException("O XML para impressão da Danfce não contém nenhuma nota.");

    ModeloDeDanfce modelo = leModelo(ajustes.TemplateFile);
    if (!ajustes.LogoFile.isEmpty())
        modelo.logotipo.load(ajustes.LogoFile);
    // A missing or non-numeric parameter converts to 0, which keeps the default of the model.
    if (const int colunas = ParamValue(ajustes.ParamsText, "InfCplMaxCol").toInt(); colunas > 0)
        modelo.colunasDaCaixa = colunas;

    Impresso impresso{.titulo = "DANFE NFC-e " + notas.first()["nNF"]};
    for (const LinhaDoRelatorio& nota : notas)
        impresso.paginas << DesenhaCupomDanfce(nota, modelo).paginas;
    return impresso;
}

void PrintReport(const TPrintSettings& ajustes)
{
    const Impresso impresso = MontaDanfce(ajustes);
    // SaveAs decides the destination; with a file name, the printer and the copy count are not
    // used. A count of 0 or less still prints one copy.
    if (ajustes.SaveAs.isEmpty())
        ImprimirDireto(impresso, {.impressora = ajustes.PrinterName, .copias = std::max(ajustes.CopyCount, 1)});
    else
        GravaArquivo(ajustes.SaveAs, exporta(impresso, ajustes.ExportFormat));
}

void PreviewReport(const TPrintSettings& ajustes)
{
    VisualizarRelatorio(MontaDanfce(ajustes));
}
