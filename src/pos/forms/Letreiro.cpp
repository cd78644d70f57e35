/*
 * Draws one line of text, shrinking the font in proportion when the text is wider than the widget.
 */
#include "pos/forms/Letreiro.h"

#include <QPainter>

TLetreiro::TLetreiro(Qt::Alignment alinhamento)
{
    setAlignment(alinhamento | Qt::AlignVCenter);
}

void TLetreiro::paintEvent(QPaintEvent*)
{
    QFont fonte = font();
    // With a 40 px font, a text measuring 600 in a width of 300 is set at 19 px, as 97% keeps it a
    // little under the full width.
    if (const int largura = fontMetrics().horizontalAdvance(text()); largura > width())
        fonte.setPixelSize(std::max(1, fontInfo().pixelSize() * width() * 97 / (largura * 100)));
    QPainter pintor(this);
    pintor.setFont(fonte);
    pintor.setPen(palette().color(foregroundRole()));
    pintor.drawText(rect(), int(alignment()), text());
}
