/*
 * Draws a product's photo scaled to its widget, and offers a window that shows it at its natural
 * size. CarregaImagem() finds the file and CarregaArquivo() replaces the pixmap and asks for a
 * repaint, which paintEvent() serves.
 */
#include "stock/forms/FormRegEstoque_Imagem.h"

#include "stock/Produtos.h"

#include <QPainter>

bool TFotoDoProduto::CarregaImagem(int produto)
{
    const QString arquivo = est_PegaArquivoImagem(produto);
    CarregaArquivo(arquivo);
    return !arquivo.isEmpty();
}

void TFotoDoProduto::CarregaArquivo(const QString& arquivo)
{
    m_foto = arquivo.isEmpty() ? QPixmap() : QPixmap(arquivo);
    update();
}

void TFotoDoProduto::paintEvent(QPaintEvent*)
{
    if (m_foto.isNull())
        return;
    // An 800 x 600 photo in a 400 x 400 widget is drawn at 400 x 300, with 50 pixels free above
    // and below.
    QRect moldura({}, m_foto.size().scaled(size(), Qt::KeepAspectRatio));
    moldura.moveCenter(rect().center());
    QPainter pintor(this);
    pintor.setRenderHint(QPainter::SmoothPixmapTransform);
    pintor.drawPixmap(moldura, m_foto);
}

TFormRegEstoque_Imagem::TFormRegEstoque_Imagem(int produto)
{
    setWindowTitle("Visualizador de Imagem");
    auto* imgProd = cria<TFotoDoProduto>("imgProd");
    imgProd->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    imgProd->CarregaImagem(produto);
    monta({imgProd});
    botaoFechar();
    // The photo must be loaded by now, since its size decides the window's. With no photo the
    // natural size is 0 x 0, and only the margin and the footer count.
    const QSize tamanho = imgProd->tamanhoNatural() + QSize(40, 40 + pnlRodape->sizeHint().height());
    SetTamanho(tamanho.width(), tamanho.height());
}
