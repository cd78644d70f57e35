/*
 * Draws a bar chart, scaled to the largest amount, over the whole widget; new bars ask for a
 * repaint, which works everything out again from the current size.
 */
#include "core/forms/GraficoDeBarras.h"

#include "core/forms/Estilo.h"
#include "platform/Formatos.h"

#include <QPainter>

void TGraficoDeBarras::DefineBarras(const QList<Barra>& barras)
{
    m_barras = barras;
    update();
}

void TGraficoDeBarras::paintEvent(QPaintEvent*)
{
    if (m_barras.isEmpty())
        return;
    QPainter pintor(this);
    QFont letra = font();
    letra.setPixelSize(11);
    pintor.setFont(letra);

    constexpr int legenda = 18;
    const int base = height() - legenda;
    // Four bars in 300 pixels get 75 each: a bar of 50, with 12 to its left.
    const int passo = width() / m_barras.size();
    const int largura = std::min(passo * 2 / 3, 70);
    const Currency maior = std::ranges::max(m_barras, {}, &Barra::valor).valor;
    for (int i = 0; i < m_barras.size(); ++i) {
        const auto& [nome, valor] = m_barras.at(i);
        // With 200 pixels of room, 50 out of a largest 100 gives 100. Zero and negative amounts
        // get no bar, which also keeps `maior` above zero in the division.
        const int altura = valor > 0 ? RoundToCurr(0, valor * (base - legenda) / maior).inteiro() : 0;
        pintor.fillRect(i * passo + (passo - largura) / 2, base - altura, largura, altura, Cores::azul);
        const int centrado = Qt::AlignCenter | Qt::TextDontClip;
        pintor.drawText(QRect(i * passo, base - altura - legenda, passo, legenda), centrado, CurrToStr2(valor));
        pintor.drawText(QRect(i * passo, base, passo, legenda), centrado, nome);
    }
    pintor.setPen(Cores::cinza);
    pintor.drawLine(0, base, width(), base);
}
