#pragma once

#include <QImage>
#include <QList>
#include <QRect>

class QPainter;

/// The dark and light modules of a symbol, without its quiet zone. A text that it cannot hold throws `Erro`.
class CodigoBarras {
public:
    /// 12 digits, or 13 with the right check digit.
    static CodigoBarras ean13(const QString& digitos);
    /// The boleto's symbol, with wide bars of three modules.
    static CodigoBarras intercalado25(const QString& digitos);
    static CodigoBarras code128(const QString& texto);
    /// With error correction M, which the NFC-e asks for.
    static CodigoBarras qr(const QString& texto);

    /// In modules; a linear symbol is one module high.
    QSize tamanho() const { return m_tamanho; }
    /// Each run of dark modules.
    const QList<QRect>& barras() const { return m_barras; }

    /// Stretches the symbol over the area, in black.
    void desenha(QPainter& pintor, const QRectF& area) const;
    /// Black on white with the quiet zone. `altura`, in pixels, is for linear symbols.
    QImage imagem(int pixelsPorModulo, int altura = 60) const;

private:
    CodigoBarras(int simbologia, const QString& texto);

    QSize m_tamanho;
    QList<QRect> m_barras;
};

/// The bars with their digits below, over what is already there: 115 by 70 pixels from the painter's origin.
void DesenhaEan13(const QString& digitos, QPainter& pintor);
