// The filters and the grid.

#include "sales_list/forms/FormVndConsulta.h"

#include "core/Configuracao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/SelecaoEmNegrito.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Buscas.h"

namespace {

QColor corDaVenda(const Linha& venda)
{
    if (!venda["cancelado"].nulo())
        return Cores::vermelho;
    return CStatPendente(venda["cstat"].texto()) ? QColor(Qt::darkCyan) : QColor();
}

} // namespace

TFormVndConsulta::TFormVndConsulta(int cliente)
    : TFormConsultaModulos("Vendas", "venda")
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
    aoSinal(cbSelecionarTodos, &QCheckBox::clicked,
            [this] { cbSelecionarTodos->isChecked() ? dbGrid->selectAll() : dbGrid->clearSelection(); });
    novo();

    if (cliente != 0) {
        DesativarUltDados();
        ComboBoxLocate(boxFiltro, "Cliente");
        edtResp->SetInteiro(cliente);
        PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNome}});
    }
}

std::vector<TFormVndConsulta::Filtro> TFormVndConsulta::filtrosOferecidos()
{
    using enum TipoDeFiltro;
    const TabelaDeDados ecfs{.nome = "fc_ecf", .titulo = "ECF", .colunas = {"codigo", "serial", "marca", "modelo"}};
    std::vector<Filtro> filtros{{.titulo = "Nenhum", .tipo = Nenhum, .pede = Pede::Nada},
                                {"Cliente", Cliente, Dados::tPessoa, CadastrosComVenda(Cliente)},
                                {"Dependente", Dependente, Dados::tClidep},
                                {"Nº Venda", NumeroVenda},
                                {.titulo = "Faixa de Valores", .tipo = FaixaDeValores, .pede = Pede::Valores},
                                {"Operador", TipoDeFiltro::Operador, Dados::tUsers},
                                {"Mercadoria", Mercadoria, Dados::tEstoque},
                                {"ECF", TipoDeFiltro::Ecf, ecfs, {}, "serial"},
                                {"Caixa", TipoDeFiltro::Caixa},
                                {"Dav", Dav}};
    if (tConfig::EcfVendor())
        filtros.push_back({"Vendedor", Vendedor, Dados::tFunario});
    if (UsaPlanoDeVenda())
        filtros.push_back({"Plano de Venda", PlanoDeVenda, Dados::tPlanove});
    if (tConfig::AtPedInfoRep())
        filtros.push_back({"Representante", Representante, Dados::tPessoa, CadastrosComVenda(Representante)});
    if (tConfig::ServCtrl() != 0)
        filtros.push_back({tConfig::NomeItensSe(), ItemSe, TabelaDeItensSe(), CadastrosComVenda(ItemSe), "modelo"});
    filtros.push_back({.titulo = "Série", .tipo = Serie, .pede = Pede::Serie});
    filtros.push_back({"Segmento", Segmento, Dados::tCliSegto});
    filtros.push_back({"Segmento(Representante)", SegmentoDoRepresentante, Dados::tCliSegto});
    return filtros;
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
    edtDt1->SetData(Hoje());
    edtDt2->SetData(Hoje());
    if (!m_usaNFCe)
        boxPeriodo->removeItem(int(BaseDoPeriodo::ProcessamentoNFCe));
    for (const Filtro& filtro : m_filtros)
        boxFiltro->addItem(filtro.titulo, int(filtro.tipo));
    boxFiltro->setMaxVisibleItems(boxFiltro->count());
    boxFiltroClick();
    aoMudar(boxFiltro, [this] { boxFiltroClick(); });
    aoMudar(boxPosicao, [this] { boxPosicaoClick(); });
    aoMudar(boxPosicaoNFCe, [this] { boxPosicaoNFCeClick(); });
    aoSair(edtResp, [this] { edtRespExit(); });
}

void TFormVndConsulta::boxFiltroClick()
{
    const Filtro& filtro = filtroEscolhido();
    RotuloDe(edtResp)->setText(filtro.titulo + ":");
    for (QWidget* controle : QWidgetList{edtResp, edtNome, edtV1, edtV2})
        LimpaControle(controle);
    edtResp->setVisible(filtro.pede == Pede::Codigo);
    edtNome->setVisible(filtro.tabela.has_value());
    AcessarVisible({edtV1, edtV2}, filtro.pede == Pede::Valores);
    boxSeries->setVisible(filtro.pede == Pede::Serie);
    // Not before it is needed: it reads every note ever issued.
    if (filtro.pede == Pede::Serie && boxSeries->count() == 0)
        PreencheBoxSeries();
}

void TFormVndConsulta::boxPosicaoClick()
{
    const bool geral = PosicaoDaVenda(boxPosicao->currentIndex()) == PosicaoDaVenda::Geral;
    if (!geral)
        boxPosicaoNFCe->setCurrentIndex(int(PosicaoDaNFCe::Geral));
    boxPosicaoNFCe->setEnabled(geral);
}

void TFormVndConsulta::boxPosicaoNFCeClick()
{
    const PosicaoDaNFCe posicao = PosicaoDaNFCe(boxPosicaoNFCe->currentIndex());
    const bool asQueEsperam = posicao == PosicaoDaNFCe::EmContingencia || posicao == PosicaoDaNFCe::AProcessar;
    if (asQueEsperam && m_pendentes.quantas > 0 && m_pendentes.desde < edtDt1->Data())
        edtDt1->SetData(m_pendentes.desde);
}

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

void TFormVndConsulta::edtRespExit()
{
    if (const Filtro& filtro = filtroEscolhido(); filtro.tabela)
        SQL_Browser(*filtro.tabela, {{"codigo", edtResp}, {filtro.colunaDoNome, edtNome}},
                    {.filtro = filtro.restricao});
}

void TFormVndConsulta::btnPesquisarClick()
{
    VerificaEdits({edtDt1, edtDt2, edtResp, boxSeries});
    const Filtro& filtro = filtroEscolhido();
    m_pesquisado = {.inicio = edtDt1->Data(),
                    .fim = edtDt2->Data(),
                    .base = BaseDoPeriodo(boxPeriodo->currentIndex()),
                    .posicao = PosicaoDaVenda(boxPosicao->currentIndex()),
                    .posicaoNFCe = PosicaoDaNFCe(boxPosicaoNFCe->currentIndex()),
                    .semSeriesExcluidas = cbFiltraDesasociado->isChecked(),
                    .tipo = filtro.tipo,
                    .codigo = filtro.pede == Pede::Serie ? boxSeries->currentText().toInt() : edtResp->inteiro(),
                    .valorInicial = edtV1->Valor(),
                    .valorFinal = edtV2->Valor()};
    tituloRelatorio = "Relação de Vendas entre " + edtDt1->text() + " e " + edtDt2->text()
        + " - Posição das Vendas: " + boxPosicao->currentText() + "\nFiltro: " + boxFiltro->currentText();
    if (filtro.pede != Pede::Nada)
        tituloRelatorio += " :: " + alvoDoFiltro(" - ");
    ConsultaSQL(qryPesq(m_pesquisado));
}

QString TFormVndConsulta::alvoDoFiltro(const QString& separador) const
{
    const Pede pede = std::ranges::find(m_filtros, m_pesquisado.tipo, &Filtro::tipo)->pede;
    if (pede == Pede::Nada)
        return {};
    if (pede == Pede::Valores)
        return CurrToStr2(m_pesquisado.valorInicial) + " a " + CurrToStr2(m_pesquisado.valorFinal);
    return QString::number(m_pesquisado.codigo) + (edtNome->text().isEmpty() ? QString() : separador + edtNome->text());
}

void TFormVndConsulta::tQryAfterOpen()
{
    cbSelecionarTodos->setChecked(false);
    cbSelecionarTodos->setEnabled(true);
}

void TFormVndConsulta::novo()
{
    cbSelecionarTodos->setChecked(false);
    cbSelecionarTodos->setEnabled(false);
}
