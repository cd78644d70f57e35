#pragma once

#include "core/Impressao.h"

/// Remembers what was previewed or printed. With `PDV_TOUR_DIR` set it also keeps each as a PDF in its prints/.
class GravadorDeImpressos : public SaidaDeImpressos {
public:
    struct Registro {
        Impresso impresso;
        std::optional<DestinoImpressao> destino; ///< None for a preview.
    };

    /// The latest document; fails the test when there is none.
    Impresso ultimo() const;
    QString texto() const { return ultimo().texto(); }
    QImage imagem(int pagina = 0, double pontosPorPolegada = 200) const;

    QList<Registro> registros;
    QList<QByteArray> comandos; ///< Sent past the driver.
    /// Printing to any other name fails, and so does printing at all when it is empty.
    QStringList instaladas{"Laser", "Bobina"};

    void visualiza(const Impresso& impresso) override { guarda({impresso, std::nullopt}); }
    void imprime(const Impresso& impresso, const DestinoImpressao& destino) override;
    void enviaBytes(const QByteArray& bytes, const QString&) override { comandos << bytes; }
    QStringList impressoras() override { return instaladas; }

private:
    void guarda(const Registro& registro);
};

/// What a scanner reads on the image: the text of each barcode.
QStringList LeCodigosDeBarras(const QImage& imagem);

/// A PDF's text as an outside reader lays it out, with a form feed after each page.
QString TextoDoPdf(const QByteArray& pdf);
