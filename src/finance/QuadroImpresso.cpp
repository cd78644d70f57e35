/*
 * Lays out rows of captioned boxes and sends a finished document to preview or printer.
 */
#include "finance/QuadroImpresso.h"

#include "core/Impressao.h"

void AdicionaCampos(Banda& banda, double altura, const QList<CampoImpresso>& campos)
{
    // The top is read once, so the boxes align; widths 50 and 30 start them at 0 and 50.
    QPointF canto(0, banda.altura());
    for (const CampoImpresso& campo : campos) {
        banda.campo({canto, QSizeF(campo.largura, altura)}, campo.legenda, campo.valor, campo.estilo);
        canto.rx() += campo.largura;
    }
}

void VisualizaOuImprime(const Impresso& impresso, bool visualizar, const DestinoImpressao& destino)
{
    if (visualizar)
        VisualizarRelatorio(impresso);
    else
        ImprimirDireto(impresso, destino);
}
