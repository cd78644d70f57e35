#pragma once

#include "platform/CodigoBarras.h"

#include <QColor>
#include <QLineF>

#include <variant>
#include <vector>

// Everything on paper is measured in millimetres, and letters in points.

struct EstiloTexto {
    double pontos = 9;
    bool negrito = false;
    bool italico = false;
    bool monoespacado = false;
    Qt::AlignmentFlag alinhamento = Qt::AlignLeft; ///< Left, `Qt::AlignHCenter` or right.
    QColor cor = Qt::black;
    QString fonte; ///< A font's name; empty for the usual one.

    double alturaLinha() const;
    double largura(const QString& texto) const;
    /// The lines that the text takes in that width.
    QStringList quebra(const QString& texto, double largura) const;
};

struct EstiloTraco {
    double espessura = 0.2;
    bool tracejado = false;
    QColor cor = Qt::black;
};

/// A strip of a report, or a whole form: things placed from its top left corner. It grows to hold them.
class Banda {
public:
    explicit Banda(double alturaMinima = 0)
        : m_altura(alturaMinima)
    {
    }

    double altura() const { return m_altura; }
    /// Blank room below what is there.
    void espaco(double altura) { m_altura += altura; }

    /// Text that wraps in the width; gives where it ends.
    double texto(double x, double y, double largura, const QString& texto, const EstiloTexto& estilo = {});
    /// One line centred in the area's height. What is too long is set smaller, and at last cut with "…".
    void rotulo(const QRectF& area, const QString& texto, const EstiloTexto& estilo = {});
    /// A form's box, with a small caption at the top and the value below it.
    void campo(const QRectF& area, const QString& legenda, const QString& valor, const EstiloTexto& estilo = {});
    void linha(const QLineF& linha, const EstiloTraco& traco = {});
    void caixa(const QRectF& area, const EstiloTraco& traco = {});
    void fundo(const QRectF& area, const QColor& cor = QColor(232, 232, 232));
    /// Keeps its proportions, centred in the area.
    void imagem(const QRectF& area, const QImage& imagem);
    /// Fills the area; leave the quiet zone free around it.
    void barras(const QRectF& area, const CodigoBarras& codigo);
    /// Another band with its corner at that point, such as a stub beside its coupon.
    void inclui(const Banda& outra, QPointF canto);

    /// The texts in the order they were placed: those side by side on one line, the others one a line.
    QString textoCorrido() const;
    void desenha(QPainter& pintor) const;

private:
    struct Texto {
        QString texto;
        QStringList linhas;
        EstiloTexto estilo;
    };
    struct Traco {
        EstiloTraco estilo;
        bool contorno; ///< Around the area, instead of across it.
    };
    struct Elemento {
        QRectF area;
        std::variant<Texto, Traco, QColor, QImage, CodigoBarras> conteudo;
    };
    struct Desenhista;

    void poe(Elemento elemento);

    double m_altura;
    std::vector<Elemento> m_elementos;
};
