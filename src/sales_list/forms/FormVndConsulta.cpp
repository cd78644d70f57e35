// The filters and the grid.

#include "sales_list/forms/FormVndConsulta.h"

#include "core/forms/SelecaoEmNegrito.h"
#include "platform/Formatos.h"

namespace {

// Cancellation is tested first, so a cancelled sale whose cstat is still pending shows red, not
// dark cyan. Other sales get a default QColor, which is invalid and so names no colour.
QColor corDaVenda(const Linha& venda)
{
    if (!venda["cancelado"].nulo())
        return Cores::vermelho;
    return CStatPendente(venda["cstat"].texto()) ? QColor(Qt::darkCyan) : QColor();
}

} // namespace

// m_usaNFCe is settled from the existence of the folder before the body runs, because
// montaPesquisa, montaAcoes and mostraPendentes all depend on it. The virtual novo() is called
// here since the base constructor could not reach this class's override. A cliente of zero means
// no customer filter.
TFormVndConsulta::TFormVndConsulta(int cliente)
    : TFormConsultaFiltrada("Vendas", "venda")
    , m_usaNFCe(QFileInfo(PastaNFCe()).isDir())
{
    montaPesquisa();
    montaAcoes();
    dbGrid->corDaLinha = corDaVenda;
    dbGrid->setItemDelegate(new SelecaoEmNegrito(dbGrid));
    camposTotalizados = {"valor", "descacres", "valortot"};

    monta({lblPendentes, EmLinha({cbSelecionarTodos, ItemDeTela::folga(), lblDica})});
    DefinePapel(lblPendentes, "alerta");
    DefinePapel(lblDica, "dica");
    mostraPendentes();
    // clicked comes from the user alone, not from setChecked, so clearing the box in novo() or
    // tQryAfterOpen() leaves the grid's selection untouched.
    aoSinal(cbSelecionarTodos, &QCheckBox::clicked,
            [this] { cbSelecionarTodos->isChecked() ? dbGrid->selectAll() : dbGrid->clearSelection(); });
    novo();

    if (cliente != 0)
        filtraCliente(cliente);
}

void TFormVndConsulta::montaPesquisa()
{
    montaFiltros({
        EmLinha({{"Data Inicial:", edtDt1},
                 {"Data Final:", edtDt2},
                 {"Período:", boxPeriodo},
                 {"Posição:", boxPosicao},
                 {"Posição NFC-e:", boxPosicaoNFCe}}),
        EmLinha({{"Filtro:", boxFiltro, 20},
                 {"Código:", edtResp},
                 {"Nome:", edtNome, 24},
                 {"Valor Inicial:", edtV1},
                 {"Valor Final:", edtV2},
                 {"Série:", boxSeries, 8},
                 ItemDeTela::folga(),
                 {" ", cbFiltraDesasociado}}),
    });
    // The search casts this box's index to BaseDoPeriodo, so an entry may be dropped only from the
    // end; removing an earlier one would shift the meaning of those after it.
    if (!m_usaNFCe)
        boxPeriodo->removeItem(int(BaseDoPeriodo::ProcessamentoNFCe));
    ofereceFiltros(FiltrosDasVendas(), edtResp, edtNome, {{FiltroDeLista::Pede::Opcao, boxSeries}});
    // Not before it is needed: it reads every note ever issued.
    aoMudar(boxFiltro, [this] {
        // An empty box counts as not yet read: the list is read once, or again at later filter
        // changes for as long as no series is found.
        if (!boxSeries->isHidden() && boxSeries->count() == 0)
            PreencheBoxSeries();
    });
    aoMudar(boxPosicao, [this] { boxPosicaoClick(); });
    aoMudar(boxPosicaoNFCe, [this] { boxPosicaoNFCeClick(); });
}

// The two positions are not combined: the NFC-e position can be chosen only while the sale
// position is Geral. Any other choice first resets it to Geral, so that a disabled box cannot go
// on filtering unseen.
void TFormVndConsulta::boxPosicaoClick()
{
    const bool geral = PosicaoDaVenda(boxPosicao->currentIndex()) == PosicaoDaVenda::Geral;
    if (!geral)
        boxPosicaoNFCe->setCurrentIndex(int(PosicaoDaNFCe::Geral));
    boxPosicaoNFCe->setEnabled(geral);
}

// Widens the period so that waiting notes are not left out of the search. With the oldest pending
// note from 3 March and a start date of 10 March, the start becomes 3 March; a start of 1 March
// stays. It is not moved forward again when another position is chosen.
void TFormVndConsulta::boxPosicaoNFCeClick()
{
    const PosicaoDaNFCe posicao = PosicaoDaNFCe(boxPosicaoNFCe->currentIndex());
    const bool asQueEsperam = posicao == PosicaoDaNFCe::EmContingencia || posicao == PosicaoDaNFCe::AProcessar;
    if (asQueEsperam && m_pendentes.quantas > 0 && m_pendentes.desde < edtDt1->Data())
        edtDt1->SetData(m_pendentes.desde);
}

// Without NFC-e a default NotasPendentes stands in and the database is not asked. Runs at opening
// and again after each job in executaEAtualiza, since a job may change what is pending.
void TFormVndConsulta::mostraPendentes()
{
    m_pendentes = m_usaNFCe ? PendentesDaLista(BancoCentral()) : NotasPendentes();
    lblPendentes->setText(m_pendentes.texto() + " Pesquise a posição \"A Processar\" e tecle F5.");
    lblPendentes->setVisible(m_pendentes.quantas > 0);
}

void TFormVndConsulta::PreencheBoxSeries()
{
    for (const QString& serie : SeriesDeNFCe(BancoCentral()))
        boxSeries->addItem(serie, serie);
}

// The filters are checked, then copied to m_pesquisado, and the query is started last, because
// alvoDoFiltro and tQryAfterOpen read that copy.
void TFormVndConsulta::btnPesquisarClick()
{
    VerificaEdits({edtDt1, edtDt2, edtResp, boxSeries});
    // Three box indexes are cast straight to enums, so the entries of each box must keep the order
    // of its enumerators.
    m_pesquisado = {.inicio = edtDt1->Data(),
                    .fim = edtDt2->Data(),
                    .base = BaseDoPeriodo(boxPeriodo->currentIndex()),
                    .posicao = PosicaoDaVenda(boxPosicao->currentIndex()),
                    .posicaoNFCe = PosicaoDaNFCe(boxPosicaoNFCe->currentIndex()),
                    .semSeriesExcluidas = cbFiltraDesasociado->isChecked(),
                    .escolhido = filtroEscolhido()};
    tituloRelatorio = "Relação de Vendas entre " + edtDt1->text() + " e " + edtDt2->text()
        + " - Posição das Vendas: " + boxPosicao->currentText() + "\nFiltro: " + boxFiltro->currentText();
    if (const QString alvo = alvoDoFiltro(" - "); !alvo.isEmpty())
        tituloRelatorio += " :: " + alvo;
    ConsultaSQL(qryPesq(m_pesquisado));
}

// Describes what the filter was aimed at, for titles. Code 42 with the name Ana gives "42 - Ana"
// with the separator " - " and "42.Ana" with "."; without a name only "42" is left.
QString TFormVndConsulta::alvoDoFiltro(const QString& separador) const
{
    using enum FiltroDeLista::Pede;
    const FiltroEscolhido& escolhido = m_pesquisado.escolhido;
    if (escolhido.filtro.pede == Nada)
        return {};
    if (escolhido.filtro.pede == Valores)
        return CurrToStr2(escolhido.valorInicial) + " a " + CurrToStr2(escolhido.valorFinal);
    return QString::number(escolhido.codigo) + (edtNome->text().isEmpty() ? QString() : separador + edtNome->text());
}

// The note beside the total depends on the filter: one by item still adds up whole sales, so the
// total exceeds what that item alone sold for whenever a sale has other goods.
void TFormVndConsulta::tQryAfterOpen()
{
    mostraTotalDe("valortot",
                  m_pesquisado.escolhido.filtro.porItem ? "São as vendas inteiras, com as outras mercadorias."
                                                        : "As devoluções não foram descontadas.");
    cbSelecionarTodos->setChecked(false);
    cbSelecionarTodos->setEnabled(true);
}

void TFormVndConsulta::novo()
{
    cbSelecionarTodos->setChecked(false);
    cbSelecionarTodos->setEnabled(false);
}
