/*
 * Loads a label layout from the database and works out where labels fall on its sheet.
 * `CarregaLayout` reads the layout's row and its components, and the helpers above it turn stored
 * sizes, codes and colours into millimetres and Qt values, with defaults for unusable ones. The
 * finished `Layout` then answers questions from its own fields alone, without the database. Its
 * count of labels in a column is the base for turning a column and row into a number of places to
 * skip.
 */
#include "labels/Layout.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "stock/TelasDeEtiquetas.h"

#include <QDir>

namespace {

// Text size for a component stored with zero or a negative one.
constexpr double pontosUsuais = 10;

// The conversion to double comes before the division, so fractions of a millimetre are kept.
double milimetros(const Celula& medida)
{
    return double(medida.valor().bruto()) / Currency::escala;
}

/// Stored in tens of pixels.
double alturaDeBanda(const Celula& medida)
{
    // A stored 12 is 120 pixels, and 120 * 25.4 / 96 gives 31.75 mm.
    return 10 * medida.inteiro() * mmPorPixel;
}

// A width or height of zero or less gives an A4 page. In this column "P" means landscape, and the
// page is turned only if it is taller than wide: 210 x 297 becomes 297 x 210, while a page stored
// as 297 x 210 stays as it is.
QSizeF paginaDe(const Linha& layout)
{
    QSizeF pagina(milimetros(layout["pwidth"]), milimetros(layout["plength"]));
    if (pagina.isEmpty())
        pagina = {210, 297};
    const bool paisagem = layout["porientation"].texto() == "P";
    return paisagem && pagina.height() > pagina.width() ? pagina.transposed() : pagina;
}

// The style code "2" is bold, "3" italic and "4" both; other codes are plain. An alignment other
// than "D" or "C" falls to the left, and a colour that Qt can't read becomes black.
EstiloTexto estiloDe(const Linha& componente)
{
    const QString estilo = componente["estilo"].texto();
    const QString alinhamento = componente["alinhamento"].texto();
    const int pontos = componente["tamanho"].inteiro();
    const QColor cor(componente["cor"].texto().trimmed());
    return {.pontos = pontos > 0 ? pontos : pontosUsuais,
            .negrito = estilo == "2" || estilo == "4",
            .italico = estilo == "3" || estilo == "4",
            .alinhamento =
                alinhamento == "D" ? Qt::AlignRight : (alinhamento == "C" ? Qt::AlignHCenter : Qt::AlignLeft),
            .cor = cor.isValid() ? cor : QColor(Qt::black),
            .fonte = componente["fonte"].texto().trimmed()};
}

ComponenteDoLayout componenteDe(const Linha& linha)
{
    return {.tipo = linha["comp"].texto(),
            .posicao = linha["posicao"].texto(),
            .area = {linha["cleft"].inteiro(), linha["ctop"].inteiro(), linha["cwidth"].inteiro(),
                     linha["cheight"].inteiro()},
            .estilo = estiloDe(linha),
            .comando = linha["comando"].texto().trimmed(),
            .cresce = linha["autostretch"].logico()};
}

} // namespace

bool Layout::documento() const
{
    using namespace FonteDoLayout;
    // `CarregaLayout` reads header and footer heights only for these sources, so a source added
    // here also starts to use those columns.
    return QStringList{venda, consignacao, pedidoDeCompra, movimentacao, dav, orcamento, entrega, expedicao}.contains(
        tabela);
}

int Layout::etiquetasPorColuna() const
{
    const double util = pagina.height() - margens.top() - margens.bottom();
    // The small addition makes up for rounding in the division: 2.9999999999999996 counts as 3
    // labels, not 2. Margins larger than the page give 0, and so does a label without a height.
    return alturaDaEtiqueta > 0 ? std::max(0, int(util / alturaDaEtiqueta + 1e-9)) : 0;
}

int Layout::lugaresAntesDe(int coluna, int linha) const
{
    // 0 means that the labels in a column are unknown. The row then has no upper limit, and
    // columns add nothing to the result.
    const int porColuna = etiquetasPorColuna();
    if (porColuna > 0 && linha > porColuna)
        AbortaComMsg("Linha informada está inválida.");
    if (coluna > colunas)
        AbortaComMsg("Coluna informada está inválida.");
    // Places are counted down each column before going to the next. With 10 labels in a column,
    // column 2 and row 3 give 2 + 10 * 1 = 12 places to skip. A column or row below 1 counts as 1.
    return std::max(1, linha) - 1 + porColuna * (std::max(1, coluna) - 1);
}

Layout CarregaLayout(Banco& banco, int codigo)
{
    // Components have no key: they come in the order they were stored.
    const std::vector<Resultado> lidos =
        banco.AbreVarias({{"SELECT * FROM etiq_cad WHERE codigo = $1", {codigo}},
                          {"SELECT * FROM etiq_comp WHERE codigo = $1 ORDER BY ctid", {codigo}}});
    if (lidos[0].vazio())
        AbortaComMsg(QString("Layout nº %1 não encontrado.").arg(codigo));
    const Linha linha = lidos[0][0];
    // At least one column is kept, so that `lugaresAntesDe` accepts column 1 even when none is
    // stored.
    Layout layout{.codigo = codigo,
                  .nome = linha["nome"].texto().trimmed(),
                  .tabela = linha["tabela"].texto().trimmed(),
                  .linguagemDeImpressora = linha["trat"].texto() == "E",
                  .impressora = linha["impressora"].texto().trimmed(),
                  .pagina = paginaDe(linha),
                  .margens = {milimetros(linha["pleftmargin"]), milimetros(linha["ptopmargin"]),
                              milimetros(linha["prightmargin"]), milimetros(linha["pbottonmargin"])},
                  .colunas = std::max(1, linha["pcolumns"].inteiro()),
                  .entreColunas = milimetros(linha["pcolumnspace"]),
                  .alturaDaEtiqueta = milimetros(linha["qsizeheight"]),
                  .cabecalhoSoNoInicio = linha["relatcabec"].logico(),
                  .rodapeSoNoFim = linha["sumario"].logico(),
                  .semVisualizar = linha["flagbloqpreview"].logico()};
    // For other sources both heights stay 0, whatever the row holds.
    if (layout.documento()) {
        layout.alturaDoCabecalho = alturaDeBanda(linha["cabecalho"]);
        layout.alturaDoRodape = alturaDeBanda(linha["rodape"]);
    }
    // The layout's own query needs both the template kind and its flag; a drawn layout ignores
    // stored text.
    if (layout.linguagemDeImpressora && linha["flagsqlperso"].logico())
        layout.consultaPropria = linha["sqlperso"].texto().trimmed();
    for (const Linha& componente : lidos[1])
        layout.componentes << componenteDe(componente);
    return layout;
}

Resultado LayoutsDasFontes(Banco& banco, const QStringList& fontes)
{
    return banco.AbreSQL("SELECT codigo, nome FROM etiq_cad WHERE tabela = ANY($1) ORDER BY codigo", {fontes});
}

QString ArquivoDoLayout(const QString& caminho)
{
    return QDir(PastaSistema()).filePath(caminho);
}
