/*
 * Lists the lines of a sale in a grid whose columns depend on the width and on the discounts seen.
 * A new line first passes through mostraDescontoDe, which may rebuild the columns through ajusta,
 * and is then added; an update replaces the line with the same number. The number's sign and zero
 * carry meaning: above zero the item stands, and zero is a line of text. A delegate draws the
 * cells from a cache of laid-out texts.
 */
#include "pos/forms/ListaDeItens.h"

#include "core/PrecoUnitario.h"
#include "core/forms/Estilo.h"

#include <QCache>
#include <QHeaderView>
#include <QPainter>
#include <QStaticText>
#include <QStyledItemDelegate>

namespace {

/// With room for fewer characters than this, the product's code gives way to its name.
constexpr int caracteresParaOCodigo = 74;

/// A column that stays blank on a line of text.
auto doItem(std::function<ValorExibido(const ItemDbf&)> valor)
{
    return [valor](const ItemDbf& item) { return item.item == 0 ? ValorExibido(QString()) : valor(item); };
}

QString descricao(const ItemDbf& item)
{
    return item.cancelado() ? "CANCELADO · " + item.nome : item.nome;
}

/// Also a line of text may have one, such as a payment's.
ValorExibido total(const ItemDbf& item)
{
    // A line of text with an amount shows it, while one with zero stays blank. A numbered item
    // shows its total even when that is zero.
    return item.item == 0 && item.subtotal == 0 ? ValorExibido(QString()) : item.subtotal;
}

/// Each item that is entered paints the whole list again, most of which is working out how its texts are drawn. Here
/// that is done once for each text.
class DesenhoDeItens : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* pintor, const QStyleOptionViewItem& opcao, const QModelIndex& celula) const override
    {
        QStyleOptionViewItem aparencia = opcao;
        initStyleOption(&aparencia, celula);
        // The text is taken out of the option so that the style draws the rest of the cell without
        // it; the prepared text is then drawn on top.
        const QString texto = std::exchange(aparencia.text, {});
        const QStyle& estilo = *aparencia.widget->style();
        estilo.drawControl(QStyle::CE_ItemViewItem, &aparencia, pintor, aparencia.widget);

        const QRect lugar = estilo.subElementRect(QStyle::SE_ItemViewItemText, &aparencia, aparencia.widget)
                                .adjusted(margem, 0, -margem, 0);
        const QStaticText& pronto = preparado(texto, aparencia.font, lugar.width());
        const QSize tamanho = pronto.size().toSize();
        pintor->setFont(aparencia.font);
        pintor->setPen(aparencia.palette.color(QPalette::Text));
        pintor->drawStaticText(
            QStyle::alignedRect(Qt::LeftToRight, aparencia.displayAlignment, tamanho, lugar).topLeft(), pronto);
    }

private:
    static constexpr int margem = 3;

    const QStaticText& preparado(const QString& texto, const QFont& letra, int largura) const
    {
        // The shortened text depends on the font size and the column width as well as on the
        // words, so after a resize the old entries no longer match.
        const auto chave = std::pair(texto, std::pair(letra.pixelSize(), largura));
        if (const QStaticText* pronto = m_prontos.object(chave))
            return *pronto;
        // The cache owns this object once it is inserted. The reference returned lasts until a
        // later insert evicts or replaces the entry, so paint must use it at once and not keep it.
        auto* novo = new QStaticText(QFontMetrics(letra).elidedText(texto, Qt::ElideMiddle, largura));
        // Otherwise a name with something like a tag in it could be taken for rich text.
        novo->setTextFormat(Qt::PlainText);
        novo->prepare({}, letra);
        m_prontos.insert(chave, novo);
        return *novo;
    }

    mutable QCache<std::pair<QString, std::pair<int, int>>, QStaticText> m_prontos{500};
};

} // namespace

ListaDeItens::ListaDeItens()
{
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setItemDelegate(new DesenhoDeItens(this));
    corDaLinha = [](const ItemDbf& item) { return item.cancelado() ? Cores::vermelho : QColor(); };
}

void ListaDeItens::acrescentaItem(const ItemDbf& item)
{
    mostraDescontoDe(item);
    AdicionaLinha(item);
}

void ListaDeItens::atualizaItem(const ItemDbf& item)
{
    // The sign is left out of the comparison, so an item that comes back as -3 still finds the
    // line that was added as 3. When no line matches, nothing changes.
    const auto linha =
        std::ranges::find(linhas(), std::abs(item.item), [](const ItemDbf& i) { return std::abs(i.item); });
    if (linha != linhas().end())
        SubstituiLinha(int(linha - linhas().begin()), item);
}

void ListaDeItens::Limpa()
{
    tGrade::Limpa();
    // The columns are rebuilt just when the discount column was showing, and the next sale starts
    // without it.
    if (std::exchange(m_comDesconto, false))
        ajusta();
}

int ListaDeItens::vendidos() const
{
    return int(std::ranges::count_if(linhas(), [](const ItemDbf& item) { return item.item > 0; }));
}

void ListaDeItens::mostraDescontoDe(const ItemDbf& item)
{
    // The first test guards the exchange: an item without discount leaves the flag alone. The
    // first one with a discount sets it and rebuilds the columns, and later ones find it set.
    if (item.descto != 0 && !std::exchange(m_comDesconto, true))
        ajusta();
}

void ListaDeItens::ajusta()
{
    std::vector<Coluna> colunas{{"Item", doItem([](const ItemDbf& item) { return std::abs(item.item); }), 2}};
    if (width() > LarguraDe(this, caracteresParaOCodigo))
        colunas.push_back({"Código", doItem(&ItemDbf::codigo), 6});
    colunas.push_back({"Descrição", descricao});
    colunas.push_back({"Quant.", doItem(&ItemDbf::quant), 5, decimaisDeQuantidade});
    colunas.push_back({"Unitário", doItem(&ItemDbf::venda), 6, decimaisDeUnitario});
    if (m_comDesconto)
        colunas.push_back({"Desc.", doItem(&ItemDbf::descto), 6});
    colunas.push_back({"Total", total, 7});
    DefineColunas(colunas);
    // Rows are 1.7 times the height of the text: 20 px of font height gives 34 px.
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() * 17 / 10);
    Ultimo();
}
