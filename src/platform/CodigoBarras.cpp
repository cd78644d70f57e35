/*
 * Turns a text into bar code geometry with the Zint library and paints it. The constructor encodes
 * once and keeps only the size and the runs of dark modules, in module units, so painting needs no
 * Zint symbol. `desenha` stretches those runs over an area, and `imagem` builds on it with a quiet
 * zone around. `DesenhaEan13` paints by itself at one pixel a module, with longer guard bars and
 * the digits below.
 */
#include "platform/CodigoBarras.h"

#include "platform/Erro.h"
#include "platform/Texto.h"

#include <QPainter>
#include <QPainterPath>

#include <zint.h>

namespace {

constexpr int correcaoM = 2;

[[noreturn]] void recusa(const QString& texto)
{
    throw Erro(QString("Não é possível gerar o código de barras de \"%1\".").arg(texto));
}

bool escuro(const zint_symbol& simbolo, int x, int y)
{
    // Zint packs eight modules to a byte, lowest bit first: module 10 is bit 2 of byte 1. The
    // width test comes first, so a run that reaches the right edge ends there.
    return x < simbolo.width && (simbolo.encoded_data[y][x / 8] >> (x % 8) & 1);
}

} // namespace

CodigoBarras::CodigoBarras(int simbologia, const QString& texto)
{
    const std::unique_ptr<zint_symbol, decltype(&ZBarcode_Delete)> simbolo(ZBarcode_Create(), ZBarcode_Delete);
    simbolo->symbology = simbologia;
    simbolo->input_mode = UNICODE_MODE;
    if (simbologia == BARCODE_QRCODE)
        simbolo->option_1 = correcaoM;
    const QByteArray dados = texto.toUtf8();
    // Codes below ZINT_ERROR are warnings, which still leave a symbol to read.
    if (ZBarcode_Encode(simbolo.get(), reinterpret_cast<const unsigned char*>(dados.constData()), dados.size())
        >= ZINT_ERROR)
        recusa(texto);

    m_tamanho = {simbolo->width, simbolo->rows};
    for (int y = 0; y < simbolo->rows; ++y) {
        for (int x = 0; x < simbolo->width; ++x) {
            const int inicio = x;
            // Runs to the first light module, which the outer `++x` then skips. Dark, dark, light,
            // dark gives a run of 2 at 0 and one of 1 at 3.
            while (escuro(*simbolo, x, y))
                ++x;
            if (x > inicio)
                m_barras << QRect(inicio, y, x - inicio, 1);
        }
    }
}

CodigoBarras CodigoBarras::ean13(const QString& digitos)
{
    // BARCODE_EANX also covers the shorter EAN codes, so fewer than 12 digits would give a symbol
    // of another kind.
    if (!SoTemDigitos(digitos) || digitos.size() < 12)
        recusa(digitos);
    return {BARCODE_EANX, digitos};
}

CodigoBarras CodigoBarras::intercalado25(const QString& digitos)
{
    return {BARCODE_C25INTER, digitos};
}

CodigoBarras CodigoBarras::code128(const QString& texto)
{
    return {BARCODE_CODE128, texto};
}

CodigoBarras CodigoBarras::qr(const QString& texto)
{
    return {BARCODE_QRCODE, texto};
}

void CodigoBarras::desenha(QPainter& pintor, const QRectF& area) const
{
    // One path, so that no seam shows between the rows.
    QPainterPath forma;
    for (const QRect& barra : m_barras)
        forma.addRect(barra);
    pintor.save();
    pintor.translate(area.topLeft());
    // From here one unit is one module, so the path fills the area exactly.
    pintor.scale(area.width() / m_tamanho.width(), area.height() / m_tamanho.height());
    pintor.fillPath(forma, Qt::black);
    pintor.restore();
}

QImage CodigoBarras::imagem(int pixelsPorModulo, int altura) const
{
    const bool linear = m_tamanho.height() == 1;
    const QSize simbolo = linear ? QSize(m_tamanho.width() * pixelsPorModulo, altura) : m_tamanho * pixelsPorModulo;
    // The quiet zone is 11 modules at each side of a linear symbol and 4 all around a square one.
    // An EAN-13 of 95 modules at 2 pixels each is 190 + 2 * 22 = 234 pixels wide.
    const QSize margem = (linear ? QSize(11, 0) : QSize(4, 4)) * pixelsPorModulo;
    QImage figura(simbolo + 2 * margem, QImage::Format_RGB32);
    figura.fill(Qt::white);
    QPainter pintor(&figura);
    desenha(pintor, QRect(QPoint(margem.width(), margem.height()), simbolo));
    return figura;
}

void DesenhaEan13(const QString& digitos, QPainter& pintor)
{
    constexpr int margem = 11;
    constexpr int modulosPorDigito = 7;
    // The digits are painted from this text, so with 12 the check digit would be missing below the
    // bars.
    if (digitos.size() != 13)
        recusa(digitos);
    const CodigoBarras codigo = CodigoBarras::ean13(digitos);
    for (const QRect& barra : codigo.barras()) {
        // The guards take modules 0 to 2, 45 to 49 and 92 to 94. Module 45 is light, so the bars
        // of the middle one start at 46 and 48.
        const bool guarda = barra.x() < 3 || (barra.x() > 45 && barra.x() < 50) || barra.x() > 91;
        pintor.fillRect(margem + barra.x(), 0, barra.width(), guarda ? 55 : 50, Qt::black);
    }

    QFont fonte("Liberation Sans");
    fonte.setPixelSize(13);
    pintor.save();
    pintor.setFont(fonte);
    pintor.setPen(Qt::black);
    for (int i = 0; i < 13; ++i) {
        // The first digit has no bars of its own and stands in the left margin. The others lie
        // under their seven modules, past the left guard of 3 and, from the eighth digit on, the
        // middle one of 5: `i` = 7 starts at 11 + 8 + 42 = 61.
        const int x = i == 0 ? 2 : margem + (i < 7 ? 3 : 8) + (i - 1) * modulosPorDigito;
        pintor.drawText(x, 63, digitos.mid(i, 1));
    }
    pintor.restore();
}
