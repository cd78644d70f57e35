#pragma once

#include "core/forms/FormPadrao.h"

/// A product's photo, as large as fits without changing its shape.
class TFotoDoProduto : public QWidget {
public:
    /// Answers whether the product has a photo file. One that cannot be read shows nothing.
    bool CarregaImagem(int produto);
    /// An empty path shows nothing.
    void CarregaArquivo(const QString& arquivo);
    QSize tamanhoNatural() const { return m_foto.size(); }

protected:
    void paintEvent(QPaintEvent*) override;

private:
    QPixmap m_foto;
};

class TFormRegEstoque_Imagem : public TFormPadrao {
public:
    explicit TFormRegEstoque_Imagem(int produto);
};
