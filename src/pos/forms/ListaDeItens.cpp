#include "pos/forms/ListaDeItens.h"

#include "core/forms/Estilo.h"

#include <QHeaderView>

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

} // namespace

ListaDeItens::ListaDeItens()
{
    setFocusPolicy(Qt::NoFocus);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    corDaLinha = [](const ItemDbf& item) { return item.cancelado() ? Cores::vermelho : QColor(); };
}

void ListaDeItens::acrescentaItem(const ItemDbf& item)
{
    mostraDescontoDe(item);
    AdicionaLinha(item);
}

void ListaDeItens::atualizaItem(const ItemDbf& item)
{
    const auto linha =
        std::ranges::find(linhas(), std::abs(item.item), [](const ItemDbf& i) { return std::abs(i.item); });
    if (linha != linhas().end())
        SubstituiLinha(int(linha - linhas().begin()), item);
}

void ListaDeItens::Limpa()
{
    tGrade::Limpa();
    if (std::exchange(m_comDesconto, false))
        ajusta();
}

int ListaDeItens::vendidos() const
{
    return int(std::ranges::count_if(linhas(), [](const ItemDbf& item) { return item.item > 0; }));
}

void ListaDeItens::mostraDescontoDe(const ItemDbf& item)
{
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
    colunas.push_back({"Unitário", doItem(&ItemDbf::venda), 6});
    if (m_comDesconto)
        colunas.push_back({"Desc.", doItem(&ItemDbf::descto), 5});
    colunas.push_back({"Total", doItem(&ItemDbf::subtotal), 7});
    DefineColunas(colunas);
    verticalHeader()->setDefaultSectionSize(fontMetrics().height() * 17 / 10);
    Ultimo();
}
