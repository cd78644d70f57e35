// The filters and the grid.

#include "billing/forms/FormAt_PedConsulta.h"

#include "core/Relatorios.h"
#include "core/forms/SelecaoEmNegrito.h"
#include "platform/Formatos.h"
#include "sales/StatusDeEntrega.h"
#include "sales/pedido/Pedidos.h"

namespace {

// The hash gives a default QColor, which is an invalid one, for a position missing from the table.
// That is the case of fechado, so a closed order has no colour of its own here.
QColor corDoPedido(const Linha& pedido)
{
    static const QHash<QString, QColor> cores{{PosicaoPedido::aberto, Cores::azul},
                                              {PosicaoPedido::externo, Cores::verde},
                                              {PosicaoPedido::faturado, QColor(0x7a, 0x2e, 0xb0)},
                                              {PosicaoPedido::cancelado, Cores::vermelho}};
    return cores.value(pedido["posicao"].texto());
}

/// "Geral", which stands for no letter, and then the options.
void oferece(QComboBox* combo, std::initializer_list<std::pair<const char*, QString>> opcoes)
{
    // "Geral" is added without item data, so currentData().toString() gives an empty string for it
    // when btnPesquisarClick reads the combo.
    combo->addItem("Geral");
    for (const auto& [texto, letra] : opcoes)
        combo->addItem(texto, letra);
}

} // namespace

TFormAt_PedConsulta::TFormAt_PedConsulta(int cliente)
    : TFormConsultaFiltrada("Pedidos de Venda", "at_pedido")
{
    montaPesquisa();
    montaAcoes();
    dbGrid->corDaLinha = corDoPedido;
    dbGrid->setItemDelegate(new SelecaoEmNegrito(dbGrid));
    camposTotalizados = {"descacres", "valor", "at_pesol", "at_pesob", "total_itens"};
    camposAgrupados = {"codfil", "filial"};

    // Zero is the constructor's default and means no customer; the filters then stay as
    // montaPesquisa left them.
    if (cliente != 0)
        filtraCliente(cliente);
}

void TFormAt_PedConsulta::montaPesquisa()
{
    using namespace PosicaoPedido;
    oferece(boxPosicao,
            {{"Aberto", aberto},
             {"Externo", externo},
             {"Fechado", fechado},
             {"Faturado", faturado},
             {"Cancelado", cancelado}});
    oferece(boxEntrega,
            {{"A Entregar", StatusDeEntrega::aEntregar},
             {"Não Entregar", StatusDeEntrega::naoEntregar},
             {"Realizado", StatusDeEntrega::efetuada},
             {"Vazio", FiltroDePedidos::entregaVazia}});
    oferece(BoxNatureza,
            {{"Faturamento", TipoPedido::faturamento},
             {"Bonificação", TipoPedido::bonificacao},
             {"Outros", TipoPedido::outros}});
    oferece(BoxModalidade, {{"Vista", Modalidade::aVista}, {"Prazo", Modalidade::aPrazo}});

    for (TEditDataDoPeriodo* data : {edtDt1, edtDt2}) {
        // Index 1 is "Entrega", by the order in which the header fills boxPeriodo.
        // btnPesquisarClick tests the same index for pelaEntrega, so reordering the texts means
        // changing both places.
        data->aVir = [this] { return boxPeriodo->currentIndex() == 1; };
        // A date already typed is checked again when the period changes, since aVir may now answer
        // otherwise. The pointer is captured by copy because the loop variable is gone by the time
        // the combo changes.
        aoMudar(boxPeriodo, [data] { data->valida(); });
    }
    montaFiltros({
        EmLinha({{"Data Inicial:", edtDt1},
                 {"Data Final:", edtDt2},
                 {"Período:", boxPeriodo},
                 {"Posição:", boxPosicao},
                 {"Entrega:", boxEntrega},
                 {"Natureza:", BoxNatureza}}),
        EmLinha({{"Modalidade:", BoxModalidade, 10},
                 {"Filtro:", boxFiltro, 18},
                 {"Código:", edtCodigo},
                 {"Nome:", edtCodNome, 30},
                 {"Descrição:", edtDescricao, 34},
                 {"Valor Inicial:", edtV1},
                 {"Valor Final:", edtV2},
                 ItemDeTela::folga()}),
    });
    monta({lblDica});
    DefinePapel(lblDica, "dica");
    ofereceFiltros(FiltrosDosPedidos(), edtCodigo, edtCodNome, {{FiltroDeLista::Pede::Texto, edtDescricao}});
}

void TFormAt_PedConsulta::btnPesquisarClick()
{
    VerificaEdits({edtDt1, edtDt2, {edtCodigo, "Código"}, {edtDescricao, "Descrição"}});
    // The title is fixed at the moment of the search, so the printed heading goes on describing
    // the rows found even if the operator touches the filters afterwards.
    tituloRelatorio = tituloDaListagem();
    m_porItem = filtroEscolhido().filtro.porItem;
    // This comes after m_porItem is set, because tQryAfterOpen reads it to choose the hint for the
    // rows of this search.
    ConsultaSQL(ConsultaDePedidos({.inicio = edtDt1->Data(),
                                   .fim = edtDt2->Data(),
                                   .pelaEntrega = boxPeriodo->currentIndex() == 1,
                                   .posicao = boxPosicao->currentData().toString(),
                                   .entrega = boxEntrega->currentData().toString(),
                                   .natureza = BoxNatureza->currentData().toString(),
                                   .modalidade = BoxModalidade->currentData().toString(),
                                   .escolhido = filtroEscolhido()}));
}

void TFormAt_PedConsulta::tQryAfterOpen()
{
    mostraTotalDe("valor",
                  m_porItem ? "São os pedidos inteiros, com os outros itens."
                            : "Bonificações e devoluções não foram descontadas.");
}

QString TFormAt_PedConsulta::tituloDaListagem() const
{
    // Empty parts are dropped before the join, so no stray separator is printed: code 12, a name
    // and no description give "12 - " and the name. With nothing left, the " :: " goes too.
    QStringList alvo{edtCodigo->texto(), edtCodNome->text().trimmed(), edtDescricao->texto()};
    // The range is added only for a filter that asks for values. Its " a " keeps the text from
    // ever being empty, so removeAll could not drop it for the other filters.
    if (filtroEscolhido().filtro.pede == FiltroDeLista::Pede::Valores)
        alvo << CurrToStr2(edtV1->Valor()) + " a " + CurrToStr2(edtV2->Valor());
    alvo.removeAll(QString());
    return "Listagem de Pedidos entre " + edtDt1->text() + " e " + edtDt2->text()
        + " - Posição: " + boxPosicao->currentText() + " - Natureza: " + BoxNatureza->currentText()
        + "\nFiltro: " + boxFiltro->currentText() + (alvo.isEmpty() ? QString() : " :: " + alvo.join(" - "));
}

bool TFormAt_PedConsulta::cancelada(const Linha& pedido) const
{
    return pedido["posicao"].texto() == PosicaoPedido::cancelado;
}

/// A page cannot hold every column: besides the totals and the store, it takes the first ones on the screen.
void TFormAt_PedConsulta::btnPrintClick()
{
    const StatusEmCurso status("Aguarde, gerando relatório...");
    Listagem listagem = listagemImpressa();
    int vagas = 9;
    for (int coluna = 0; coluna < listagem.colunas.size();) {
        const ColunaListagem& definicao = listagem.colunas[coluna];
        // The order of the tests matters: columns that total, group or separate stop the
        // evaluation before vagas is decremented, so they take none of the nine places. With 12
        // ordinary columns, the first 9 stay and the last 3 go.
        if (definicao.totaliza || definicao.agrupa || definicao.separa || vagas-- > 0) {
            ++coluna;
            continue;
        }
        // The cell must leave every row together with its definition, or the values would slide
        // under the wrong headings. The index does not advance, because the next column has moved
        // into this position. The reference definicao must not be used from here on, as the list
        // has changed under it.
        listagem.colunas.removeAt(coluna);
        for (QList<ValorListagem>& linha : listagem.linhas)
            linha.removeAt(coluna);
    }
    // The stores share one numbering, so their orders come mixed.
    const qsizetype filial = std::ranges::find_if(listagem.colunas, &ColunaListagem::agrupa) - listagem.colunas.begin();
    // With no grouping column, find_if stops at the end, filial equals the size and the rows keep
    // their order. The position is looked up after the removals, so that it matches the shortened
    // rows. The sort is stable, which keeps the order of the search within each store.
    if (filial < listagem.colunas.size())
        std::ranges::stable_sort(listagem.linhas, std::less(), [filial](const auto& linha) { return linha[filial]; });
    RelatorioDataSet(tituloRelatorio, listagem);
}
