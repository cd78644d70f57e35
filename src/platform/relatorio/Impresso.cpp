/*
 * Paints pages laid out in millimetres on images, printers and PDF files. Each of these outputs
 * goes through the page's own painting, which scales millimetres to the device's dots. The PDF is
 * the printing routine aimed at a memory buffer, so both share the choice of paper and the
 * handling of failures.
 */
#include "platform/relatorio/Impresso.h"

#include "platform/Erro.h"

#include <QPainter>
#include <QPdfWriter>

namespace {

constexpr double mmPorPolegada = 25.4;

void ajustaPapel(QPagedPaintDevice& destino, QSizeF tamanho)
{
    // Wide paper is named by its upright size and turned: 297 x 210 becomes A4 in landscape. A
    // wide label with no such standard size stays a custom page, unturned.
    const bool paisagem = tamanho.width() > tamanho.height()
        && QPageSize::id(tamanho.transposed(), QPageSize::Millimeter) != QPageSize::Custom;
    destino.setPageSize(QPageSize(paisagem ? tamanho.transposed() : tamanho, QPageSize::Millimeter));
    destino.setPageOrientation(paisagem ? QPageLayout::Landscape : QPageLayout::Portrait);
    destino.setPageMargins({});
}

} // namespace

void PaginaImpressa::desenha(QPainter& pintor, double pontosPorPolegada) const
{
    pintor.save();
    pintor.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    pintor.scale(pontosPorPolegada / mmPorPolegada, pontosPorPolegada / mmPorPolegada);
    conteudo.desenha(pintor);
    pintor.restore();
}

QSize PaginaImpressa::pixels(double pontosPorPolegada) const
{
    return (tamanho * pontosPorPolegada / mmPorPolegada).toSize();
}

QImage PaginaImpressa::imagem(double pontosPorPolegada) const
{
    QImage figura(pixels(pontosPorPolegada), QImage::Format_RGB32);
    figura.fill(Qt::white);
    QPainter pintor(&figura);
    desenha(pintor, pontosPorPolegada);
    return figura;
}

QString Impresso::texto() const
{
    QStringList textos;
    for (const PaginaImpressa& pagina : paginas)
        textos << pagina.conteudo.textoCorrido() + u'\n';
    return textos.join(u'\f');
}

QByteArray Impresso::pdf() const
{
    QBuffer saida;
    saida.open(QIODevice::WriteOnly);
    QPdfWriter escritor(&saida);
    escritor.setTitle(titulo);
    desenha(escritor);
    return saida.data();
}

void Impresso::desenha(QPagedPaintDevice& destino) const
{
    QPainter pintor;
    bool aceito = true;
    for (const PaginaImpressa& pagina : paginas) {
        // The paper has to be set before begin or newPage starts the page that uses it. A document
        // without pages never starts the painter, and does not throw.
        ajustaPapel(destino, pagina.tamanho);
        aceito = pintor.isActive() ? destino.newPage() : pintor.begin(&destino);
        if (!aceito)
            break;
        pagina.desenha(pintor, destino.logicalDpiX());
    }
    if (!aceito || (pintor.isActive() && !pintor.end()))
        throw Erro(QString("Não foi possível imprimir \"%1\".").arg(titulo));
}
