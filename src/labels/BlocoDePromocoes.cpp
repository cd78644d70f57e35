/*
 * Selects the promotions that apply to a DAV and draws them as bands. promocoesDoDav chooses
 * between the price table's promotions, the store's, or both, and composes them into one query;
 * BlocoDePromocoes turns each record into a frame and puts the heading before them. The drawing
 * helpers take positions in pixels and convert them to millimetres.
 */
#include "labels/BlocoDePromocoes.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "labels/Expressao.h"
#include "labels/Layout.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "stock/PrecoDeVenda.h"

namespace {

// The table's price and dates count only while the product also has a flagged row in ipromoc.
Sql promocoesDaTabela(int tabela)
{
    return Sql(R"(
        SELECT p.codprod, p.promocv, p.promocdt2 FROM at_preco p
        WHERE p.planove = $1
          AND promocao_em_curso(p.promocv, p.promocdt1, p.promocdt2, $2) IS NOT NULL
          AND EXISTS (SELECT FROM ipromoc ip WHERE ip.codprod = p.codprod AND ip.flag_promo = 1))",
               {tabela, Agora()});
}

/// Those that a sale under the plan is charged; 0 stands for none. A promotion has a row for each store.
Sql promocoesDaLoja(int plano)
{
    // With $1 at 0 the rows of every store qualify, and DISTINCT merges the equal ones. The join
    // keeps just the row that promocao_da_loja picks for the product; a null in any of the three
    // compared columns drops the row.
    return Sql(R"(
        SELECT DISTINCT i.codprod, i.promocv, i.data2 AS promocdt2 FROM ipromoc i
        JOIN LATERAL promocao_da_loja(i.codprod, $1, $2, $3) p
          ON (p.promocv, p.data1, p.data2) = (i.promocv, i.data1, i.data2)
        WHERE i.flag_promo = 1 AND $1 IN (0, i.codfil)
          AND promocao_em_curso(i.promocv, i.data1, i.data2, $2) IS NOT NULL)",
               {tConfig::CompraCustoPorFilial() ? CodFilialAtual() : 0, Agora(), plano});
}

/// Those that the DAV's prices follow.
Sql promocoesDoDav(Banco& banco, int dav)
{
    const tTabela tabela =
        TabelaEmVigor(banco, banco.escalar("SELECT planove FROM davpre WHERE codigo = $1", {dav}).inteiro());
    if (tabela.codigo == 0)
        return promocoesDaLoja(0);
    const Sql proprias = promocoesDaTabela(tabela.codigo);
    if (!tabela.comPromocoesDaLoja)
        return proprias;
    // For a product promoted in both places the table's promotion wins. NOT IN would reject every
    // row if the list held a null codprod, but the EXISTS in promocoesDaTabela lets none through.
    return proprias + "UNION ALL SELECT * FROM (" + promocoesDaLoja(tabela.codigo)
        + ") l WHERE codprod NOT IN (SELECT codprod FROM (" + proprias + ") p)";
}

/// Letters whose lines are that many pixels high.
EstiloTexto letra(int pixels, bool negrito = false)
{
    EstiloTexto estilo{.pontos = 1, .negrito = negrito};
    // The style starts at one point so that its line height gives the scale: if that were 0.4 mm,
    // a line of 4 mm would need 10 points.
    estilo.pontos = pixels * mmPorPixel / estilo.alturaLinha();
    return estilo;
}

void escreve(Banda& banda, const QRectF& pixels, const QString& texto, const EstiloTexto& estilo)
{
    // Lines beyond the height are dropped: a name in 30 pixels with 13-pixel letters keeps 2. The
    // 0.01 guards against rounding, as a price in 15 pixels with 15-pixel letters might come to
    // 0.9999 and lose its only line.
    const int linhas = int(pixels.height() * mmPorPixel / estilo.alturaLinha() + 0.01);
    // A width of 0 means as wide as the text, which then needs no wrapping.
    const double largura = pixels.width() > 0 ? pixels.width() * mmPorPixel : estilo.largura(texto);
    banda.texto(pixels.x() * mmPorPixel, pixels.y() * mmPorPixel, largura,
                estilo.quebra(texto, largura).mid(0, linhas).join(u'\n'), estilo);
}

Banda titulo()
{
    Banda banda(115 * mmPorPixel);
    EstiloTexto estilo = letra(33, true);
    estilo.alinhamento = Qt::AlignHCenter;
    escreve(banda, {5, 10, 270, 100}, "APROVEITE\nNOSSAS\nPROMOÇÕES!", estilo);
    return banda;
}

Banda quadro(const Linha& promocao)
{
    Banda banda;
    banda.caixa({mmPorPixel, 0, 300 * mmPorPixel, 85 * mmPorPixel});
    escreve(banda, {5, 5, 240, 30}, promocao["nome"].texto(), letra(13));
    escreve(banda, {180, 35, 0, 15}, "DE R$ " + CurrToStr2(promocao["venda"].valor()), letra(15));
    escreve(banda, {150, 50, 0, 20}, "POR R$ " + CurrToStr2(promocao["promocv"].valor()), letra(20, true));
    escreve(banda, {10, 70, 0, 10}, "PREÇO VÁLIDO ATÉ " + TextoDoCampo(promocao, "promocdt2"), letra(10));
    return banda;
}

} // namespace

QList<Banda> BlocoDePromocoes(Banco& banco, int dav)
{
    if (!ConfigLigada("Dav_ImpressaoDePromocaoBobina"))
        return {};
    QList<Banda> bloco;
    // Promotions that end first come first; the price settles the order when one product has
    // several.
    for (const Linha& promocao : banco.AbreSQL("SELECT e.nome, e.venda, p.promocv, p.promocdt2 FROM ("
                                               + promocoesDoDav(banco, dav) + ") p JOIN" + SqlTabelaEstoqueFilial()
                                               + "e ON e.codigo = p.codprod ORDER BY p.promocdt2, e.busca, p.promocv"))
        bloco << quadro(promocao);
    if (!bloco.isEmpty())
        bloco.prepend(titulo());
    return bloco;
}
