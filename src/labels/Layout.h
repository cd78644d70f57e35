#pragma once

#include "platform/Banco.h"
#include "platform/relatorio/Banda.h"

/// Components are placed in pixels of 1/96 inch.
inline constexpr double mmPorPixel = 25.4 / 96;

/// `etiq_comp.comp`.
namespace TipoDeComponente {
inline const QString texto = "1", moldura = "2", figura = "3", codigoDeBarras = "4";
}

/// A row of `etiq_comp`.
struct ComponenteDoLayout {
    QString tipo;
    QString posicao; ///< Its band in a document: 1 header, 2 line, 3 footer.
    QRect area;      ///< In pixels from the band's corner; a text's height is in lines.
    EstiloTexto estilo;
    QString comando; ///< A text's expression, a barcode's field, or the file of a picture or a template.
    bool cresce = false;
};

/// A row of `etiq_cad` with its components. Sizes are in millimetres.
struct Layout {
    int codigo = 0;
    QString nome;
    QString tabela;                     ///< A `FonteDoLayout`.
    bool linguagemDeImpressora = false; ///< A template in a label printer's own language, instead of a drawing.
    QString impressora;                 ///< A system printer's name, or a template's device.
    QSizeF pagina;                      ///< As it lies.
    QMarginsF margens;
    int colunas = 1;
    double entreColunas = 0;
    double alturaDaEtiqueta = 0; ///< 0 for the usual one, whose lines are not counted.
    double alturaDoCabecalho = 0;
    double alturaDoRodape = 0;
    bool cabecalhoSoNoInicio = false;
    bool rodapeSoNoFim = false;
    bool semVisualizar = false;
    QString consultaPropria; ///< A template's own SELECT; empty for the source's.
    QList<ComponenteDoLayout> componentes;

    /// Whether it has a header and a footer.
    bool documento() const;
    int etiquetasPorColuna() const;
    /// How many places of the sheet come before that one; ends with a warning when there is no such place.
    int lugaresAntesDe(int coluna, int linha) const;
};

Layout CarregaLayout(Banco& banco, int codigo);

/// The code and name of the layouts written for any of these sources.
Resultado LayoutsDasFontes(Banco& banco, const QStringList& fontes);

/// A file that a layout names: from the program folder when its path is relative.
QString ArquivoDoLayout(const QString& caminho);
