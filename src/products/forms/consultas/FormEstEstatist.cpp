/*
 * Shows a product's stock movement in one year, month by month, and leads from a cell to the
 * screens that explain it. The form has two states, told apart by whether `btnOk` is enabled.
 * While it is, the operator gives the product and the year; `btnOkClick` then calculates, fills
 * the grid and locks those fields. `Novo` empties the results and goes back to the first state,
 * which is also where `FormShow` begins. The detail screens and the printout take the product and
 * the year from the locked fields, so these still match the rows shown.
 */
#include "products/forms/consultas/FormEstEstatist.h"

#include "core/Dados.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "core/forms/GradeConsulta.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeEstoque.h"

#include <QHeaderView>

namespace {

// Positions in the list of `defineColunas`, counted from 0 at the month: two entry columns put the
// purchases at 3, and two exit columns after them put the sales at 6. A column added or moved
// there must be followed here, or a double click opens the wrong detail.
constexpr int colCompras = 3;
constexpr int colVendas = 6;

} // namespace

TFormEstEstatist::TFormEstEstatist(int produto)
    : TFormPadrao("Estatística do Estoque")
    , m_produto(produto)
{
    setWindowTitle("Estatística");
    DefinePapel(btnOk, "principal");
    auto* lblDica =
        new TRotulo("Enter ou duplo clique nas Compras mostra os custos do mês;\nnas Vendas, quem mais comprou.\n"
                    "Balanço, produção e consignação não entram.");
    DefinePapel(lblDica, "dica");
    monta({EmLinha({{"Código:", edtCodigo}, {"Descrição:", edtNome}, {"Ano:", edtAno}, btnOk}), grid,
           EmLinha({lblDica,
                    ItemDeTela::folga(),
                    {"Qt. Loja:", edtQuantl, 12},
                    {"Qt. Depósito:", edtQuantd, 12},
                    {"Estoque:", edtEstoque, 12}})});
    defineColunas();
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    aoEscolher(grid, [this] { detalha(); });
    // The callback takes no section number, so the column is worked out from where the mouse is,
    // translated to the header's own coordinates. Before processing there is no locked product and
    // year to ask about, hence the first test.
    aoSinal(grid->horizontalHeader(), &QHeaderView::sectionDoubleClicked, [this] {
        const QHeaderView* titulos = grid->horizontalHeader();
        if (processada() && titulos->logicalIndexAt(titulos->mapFromGlobal(QCursor::pos())) == colVendas)
            mostraConsumidores(0);
    });
    if (MultiLojas())
        botao("btnCtrlL", "Filiais", TelaIndisponivel)->setToolTip("Ctrl+L - Alternar entre Filiais");
    botaoFechar();
    SetTamanho(980, 700);
}

void TFormEstEstatist::defineColunas()
{
    using Mes = MovimentoDoMes;
    // A row whose month is 0 holds the total of the year, so it gets a word in place of a month's
    // name, and its own colour below.
    grid->DefineColunas({{"Mês", [](const Mes& mes) { return mes.mes > 0 ? RetornarMes(mes.mes) : "Total"; }},
                         {"Entradas\nAquisição", &Mes::entradaAquisicao, 11, 3},
                         {"Entradas\nOperacional", &Mes::entradaOperacional, 11, 3},
                         {"Compras", &Mes::compras, 11, 3},
                         {"Saídas\nAquisição", &Mes::saidaAquisicao, 11, 3},
                         {"Saídas\nOperacional", &Mes::saidaOperacional, 11, 3},
                         {"Vendas", &Mes::vendas, 11, 3},
                         {"Total", &Mes::total, 11, 3}});
    grid->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    // Single cells are selected, not rows, because `detalha` decides by the current column.
    grid->setSelectionBehavior(QAbstractItemView::SelectItems);
    grid->corDaLinha = [](const Mes& mes) { return mes.mes == 0 ? Cores::azul : QColor(); };
}

void TFormEstEstatist::FormShow()
{
    edtAno->SetInteiro(Hoje().year());
    // `Novo` enables and focuses the code, so a fixed product can be filled in and locked only
    // after it. It leaves the year alone, which lets the one set above stand.
    Novo();
    if (m_produto > 0) {
        edtCodigo->SetInteiro(m_produto);
        edtCodigoExit();
        edtCodigo->setEnabled(false);
        Foca(edtAno);
    }
}

void TFormEstEstatist::Novo()
{
    // An empty result clears the grid and the balances. The code, the name and the year stay for
    // the next search.
    mostra({});
    AcessarEnabled({edtCodigo, edtAno, btnOk}, true);
    btnPrint->setEnabled(false);
    Foca(edtCodigo);
}

void TFormEstEstatist::edtCodigoExit()
{
    const QString texto = edtCodigo->texto();
    // Text made of digits alone is looked up as a code and not as part of a description. Inactive
    // products are accepted too, since their past movement can still be consulted.
    const auto produto =
        est_PesquisaProduto(BancoCentral(), {.texto = texto, .soCodigo = SoTemDigitos(texto), .inativos = true});
    // When nothing is found, 0 and a blank name replace what was there, so a code can't stand
    // beside the name of another product.
    edtCodigo->SetInteiro(produto ? produto->codigo : 0);
    edtNome->setText(produto ? produto->nome.trimmed() : QString());
}

void TFormEstEstatist::mostra(const EstatisticaDoProduto& estatistica)
{
    grid->DefineLinhas(estatistica.meses);
    edtQuantl->SetValor(estatistica.qtl);
    edtQuantd->SetValor(estatistica.qtd);
    edtEstoque->SetValor(estatistica.qtl + estatistica.qtd);
}

void TFormEstEstatist::btnOkClick()
{
    // F7 can come while the cursor is still in a field whose exit handler hasn't run, so that
    // field is validated before its value is read.
    validaCampoEmEdicao();
    VerificaEdits({edtCodigo, edtAno});
    mostra(CalculaEstatistica(BancoCentral(), edtCodigo->inteiro(), edtAno->inteiro()));
    // The grid takes the focus before the fields are disabled, because Qt moves the focus away
    // from a widget that gets disabled.
    grid->setFocus();
    // Rows count from 0 and months from 1, so in May the cursor goes to row 4, in the sales
    // column. It is today's month even when another year is shown.
    grid->setCurrentIndex(grid->model()->index(Hoje().month() - 1, colVendas));
    AcessarEnabled({edtCodigo, edtAno, btnOk}, false);
    btnPrint->setEnabled(true);
}

void TFormEstEstatist::detalha()
{
    const MovimentoDoMes mes = *grid->atual();
    const int coluna = grid->currentIndex().column();
    // The cost history needs a real month to build its date, so the total row is left out. Sales
    // accept that row, as month 0 stands for the whole year in `mostraConsumidores`.
    if (coluna == colCompras && mes.mes > 0 && mes.compras != 0)
        AbreTela(TelaHistoricoCustos{.produto = edtCodigo->inteiro(), .mes = QDate(edtAno->inteiro(), mes.mes, 1)});
    else if (coluna == colVendas && mes.vendas != 0)
        mostraConsumidores(mes.mes);
}

/// Of the whole year with month 0.
void TFormEstEstatist::mostraConsumidores(int mes)
{
    // Month 2 of 2024 gives 1 February, plus one month less one day, 29 February. Month 0 starts
    // in January and adds twelve months, which ends on 31 December.
    const QDate inicio(edtAno->inteiro(), std::max(mes, 1), 1);
    AbreTela(TelaMaioresConsumidores{
        .produto = edtCodigo->inteiro(), .inicio = inicio, .fim = inicio.addMonths(mes > 0 ? 1 : 12).addDays(-1)});
}

void TFormEstEstatist::btnPrintClick()
{
    Listagem listagem = ListagemDaGrade(*grid);
    listagem.contaRegistros = false;
    // The line breaks that fold the titles in the grid's header become spaces on paper, as in
    // "Entradas Aquisição".
    for (ColunaListagem& coluna : listagem.colunas)
        coluna.titulo.replace(u'\n', u' ');
    RelatorioGrade("Estatística do Estoque de " + edtAno->texto() + " - " + edtCodigo->texto() + u'.' + edtNome->text(),
                   listagem);
}

bool TFormEstEstatist::FormCloseQuery()
{
    // A form opened for a fixed product closes at once. Otherwise the first request to close after
    // processing just returns to the choice of product, and the next one closes.
    if (m_produto > 0 || !processada())
        return true;
    Novo();
    return false;
}
