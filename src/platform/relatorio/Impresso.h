#pragma once

#include "platform/relatorio/Banda.h"

class QPagedPaintDevice;

struct PaginaImpressa {
    QSizeF tamanho; ///< In millimetres.
    Banda conteudo;

    /// Paints it from the painter's origin.
    void desenha(QPainter& pintor, double pontosPorPolegada) const;
    QSize pixels(double pontosPorPolegada) const;
    QImage imagem(double pontosPorPolegada = 150) const;
};

/// A finished document, ready to be shown, printed or kept.
struct Impresso {
    QString titulo;
    QList<PaginaImpressa> paginas;
    int vias = 1;       ///< The copies that its preview proposes to print.
    QString impressora; ///< The printer that its preview proposes; empty for the default one.

    /// What is written on it, with a form feed between pages.
    QString texto() const;
    QByteArray pdf() const;
    /// Paints every page on a printer or a PDF writer; throws `Erro` when it refuses.
    void desenha(QPagedPaintDevice& destino) const;
};
