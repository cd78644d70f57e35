/*
 * Lists DAVs by period, position and filter, and opens the operations on them. The constructor
 * builds the search fields first and then the buttons. A search composes its query from the fields
 * and keeps it in m_consulta, which the printed report uses again; once a result is open, the
 * status bar gets its sums. Buttons made with acao() take the code of the current row, do their
 * work and read the list again, while Incluir and Replicar are plain buttons that refresh it
 * themselves. The end date follows the calendar until the operator changes it.
 */
#include "sales/forms/FormDavCon.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/dav/Dav.h"
#include "sales/dav/EmissaoDav.h"
#include "sales/dav/RelatoriosDeDavs.h"
#include "sales/forms/FormDavReg.h"
#include "sales/forms/FormVndEntregaReg.h"

namespace {

// Compared with the hour by less than: at 05:59 the list still starts from the day before, at
// 06:00 from today.
constexpr int fimDaNoite = 6;

QColor corDoDav(const Linha& dav)
{
    // Positions without an entry here, such as aberto and pendente, get the default QColor, which
    // is an invalid colour. The map is static because the function runs for rows of the grid.
    static const QMap<QString, QColor> cores{{PosicaoDav::emitido, Cores::vermelho},
                                             {PosicaoDav::finalizado, Cores::azul},
                                             {PosicaoDav::substituido, Cores::verde},
                                             {PosicaoDav::cancelado, QColor(0x7a, 0x2e, 0x9e)}};
    return cores.value(dav["posicao"].texto());
}

QString textoDaPosicao(const QString& posicao)
{
    return TextoDoCodigo("davpre", "posicao", posicao);
}

} // namespace

TFormDavCon::TFormDavCon()
    : TFormConsultaFiltrada("Processos Auxiliares (DAV)", "davpre")
    , m_edita(DavEmitidoAlteravel())
{
    if (VendedorUsuarioLogado() > 0)
        SetTitulo(windowTitle(),
                  "Só os DAV do seu vendedor. Os outros estão no caixa, em " + Caminho::importarDav + '.');
    montaPesquisa();
    montaAcoes();
    dbGrid->corDaLinha = corDoDav;
    // A bar's tables of last night are still to be paid.
    if (Agora().time().hour() < fimDaNoite)
        edtDt1->SetData(Hoje().addDays(-1));
    // From this change on acompanhaODia() returns at once and leaves the end date alone.
    aoMudar(edtDt2, [this] { m_fimProposto = {}; });
}

void TFormDavCon::montaPesquisa()
{
    montaFiltros({
        EmLinha({{"Data Inicial:", edtDt1},
                 {"Data Final:", edtDt2},
                 {"Posição:", boxPosicao},
                 {"Filtro:", boxFiltro},
                 {"Informe:", edtCodFiltro, 8},
                 {"Nome:", edtNomeFiltro},
                 {"Valor Inicial:", edtV1},
                 {"Valor Final:", edtV2}}),
    });
    // Each entry shows the text of a position and carries its code as data, which the search reads
    // back with currentData(). Geral carries no code.
    boxPosicao->addItem("Geral", QString());
    for (const QString& posicao :
         {PosicaoDav::aberto, PosicaoDav::emitido, PosicaoDav::finalizado, PosicaoDav::substituido,
          PosicaoDav::devolvido, PosicaoDav::pendente, PosicaoDav::cancelado})
        boxPosicao->addItem(textoDaPosicao(posicao), posicao);

    ofereceFiltros(FiltrosDosDavs(), edtCodFiltro, edtNomeFiltro);
    // The limit depends on the filter chosen, so it is set again whenever that changes: 6 where
    // the filter has a table, 10 otherwise.
    aoMudar(boxFiltro, [this] { edtCodFiltro->SetMaximo(filtroEscolhido().filtro.tabela ? 6 : 10); });
}

void TFormDavCon::montaAcoes()
{
    // The form object outlives exibe() because ultimoGravado() is read from it afterwards. The
    // refresh comes first, so that a DAV just saved is among the rows searched. If none was saved
    // the code is 0.
    botao("btnF5", "Incluir", [this] {
        TFormDavReg entrada;
        entrada.exibe();
        refreshInterno();
        dbGrid->Localiza([&](const Linha& dav) { return dav["codigo"].inteiro() == entrada.ultimoGravado(); });
    });
    acao("btnF6", "Visualizar", Qt::Key_F6, [](int dav) { TFormDavReg(ModoDav::Consulta, dav).exibe(); });
    // The same button has two roles. Editing needs a current row and so goes through acao();
    // Replicar is a plain button because it also works on an empty list, by asking for a number.
    btnF7 = m_edita ? acao("btnF7", "Editar", Qt::Key_F7,
                           [](int dav) {
                               // A DAV that can just be replicated is turned over to replication,
                               // after the permission for it. For the others ExigeDavAlteravel()
                               // runs before the form opens.
                               if (SomenteReplica(BancoCentral(), dav)) {
                                   AutorizaReplicacao();
                                   replicaDav(dav);
                               } else {
                                   ExigeDavAlteravel(BancoCentral(), dav);
                                   TFormDavReg(ModoDav::Edicao, dav).exibe();
                               }
                           })
                    : botao("btnF7", "Replicar", [this] { replica(); });
    // Gives btnF7 its initial visibility. It has to follow the creation of the button, which
    // novo() dereferences.
    novo();
    acao("btnEmit", "Imprimir DAV", Qt::Key_F8, [this](int) {
        // The emission needs the whole row, not the code that acao() hands over, so the argument
        // is ignored.
        EmiteDavDaLista(BancoCentral(), Linha(*dbGrid->atual()));
    })->setToolTip("Emite o DAV vinculado ao registro selecionado.");
    acao("btnSituacao", "Situação", Qt::Key_F9, [this](int dav) {
        mudaSituacao(dav);
    })->setToolTip("Alterar Situação.");
    acao("btnCancelar", "Cancelar Dav", Qt::Key_F3, [](int dav) { SolicitaCancelamentoDoDav(BancoCentral(), dav); });
    if (ConfigLigada("Dav_Entrega")) {
        acao("btnCtrlE", "Entrega", Qt::CTRL | Qt::Key_E,
             [](int dav) { TFormVndEntregaReg(EntregaDoDav(BancoCentral(), dav)).exibe(); });
    }
    if (PodeVerCustosDoDav()) {
        acao("btnRelatdeCustos", "Custos", Qt::Key_F10, [](int dav) {
            RelatComparativoCusto(BancoCentral(), dav);
        })->setToolTip("Relatório de Comparativo de Custo do DAV.");
    }
}

TBotao* TFormDavCon::acao(const QString& nome, const QString& rotulo, QKeyCombination tecla,
                          std::function<void(int)> faz)
{
    // The refresh comes last, so the list shows what the action changed. An exception from faz
    // skips both the focus and the refresh. The function is moved into the lambda, which keeps it
    // for as long as the button may call it.
    return botaoDaLinha(
        nome, rotulo,
        [this, faz = std::move(faz)](const Linha& dav) {
            faz(dav["codigo"].inteiro());
            dbGrid->setFocus();
            refreshInterno();
        },
        tecla);
}

void TFormDavCon::novo()
{
    // Editing stays hidden until btnPesquisarClick() has run a search. Replicar remains visible,
    // since it needs no row.
    if (m_edita)
        btnF7->hide();
}

void TFormDavCon::btnPesquisarClick()
{
    VerificaEdits({edtDt1, edtDt2, edtCodFiltro, edtV1, edtV2});
    ConsultaSQL([this] {
        // Must run before the query is composed, because it may move the end date that is read
        // just below.
        acompanhaODia();
        m_consulta = ConsultaDeDavs({.inicio = edtDt1->Data(),
                                     .fim = edtDt2->Data(),
                                     .posicao = boxPosicao->currentData().toString(),
                                     .filtro = filtroEscolhido()});
        return BancoCentral().AbreSQL(m_consulta);
    });
    btnF7->show();
}

void TFormDavCon::acompanhaODia()
{
    // Example: opened on the 10th, the end is the 10th; a search on the 11th at 00:30 moves it to
    // the 11th. The start date stays.
    if (!m_fimProposto.isValid() || m_fimProposto == Hoje())
        return;
    // The date is set before m_fimProposto, so the new value stands even if SetData() sets off the
    // handler that clears it.
    edtDt2->SetData(Hoje());
    m_fimProposto = Hoje();
}

void TFormDavCon::descreveCampos(DescricoesDeCampos& campos)
{
    static const QHash<QString, Aspecto> aspectos{
        {"nfce_num", {"Nº Venda", 7}},           {"nfce_ser", {"Série", 3}},   {"codoff", {"Número", 7}},
        {"desc_operacao", {"Operação", 11}},     {"nome", {"Nome", 24}},       {"posicao", {"Posição", 9}},
        {"codse", {"Cód.Serviço", 7}},           {"servico", {"Serviço", 20}}, {"reptante", {"Cód.Representante", 7}},
        {"reptantenome", {"Representante", 20}}, {"ecfcoo", {"COO", 6}},       {"ecf", {"ECF", 6}},
        {"vendedorfinal", {"Encerrado por", 12}}};
    DefineAspectos(campos, aspectos, {"codigo", "condicao", "codse", "servico"});
}

void TFormDavCon::tQryAfterOpen()
{
    // The empty key stands for the ordinary DAVs. It is there from the start, so an empty list
    // still shows a total of 0, and it sorts before the other keys.
    std::map<QString, std::pair<int, Currency>> somas{{{}, {}}};
    for (const Linha& dav : dbGrid->linhas()) {
        // Each DAV counts in one group. With ordinary ones of 10 and 20 and one of 5 set apart,
        // Total says 2 records and 30, and the 5 appears under its own label.
        auto& [registros, total] = somas[DavsApartados(dav["posicao"].texto())];
        ++registros;
        total += dav["total"].valor();
    }
    QString status;
    for (const auto& [apartados, soma] : somas)
        status += QString(" %1 em %2 registro(s):  %3  ")
                      .arg(apartados.isEmpty() ? "Total" : apartados)
                      .arg(soma.first)
                      .arg(CurrToStr2(soma.second));
    Status(status);
}

void TFormDavCon::btnPrintClick()
{
    QString titulo = "Listagem de Operações em DAV entre " + edtDt1->text() + " e " + edtDt2->text()
        + " - Posição: " + boxPosicao->currentText();
    // Index 0 is the choice without a filter. The trim drops the space left over when code or name
    // is blank.
    if (boxFiltro->currentIndex() > 0)
        titulo += " - Filtro: " + boxFiltro->currentText() + " - "
            + (edtCodFiltro->texto() + " " + edtNomeFiltro->text()).trimmed();
    if (edtV1->Valor() > 0)
        titulo += CurrToStr2(edtV1->Valor()) + " a " + CurrToStr2(edtV2->Valor());
    RelatDavConAnalitico(BancoCentral(), m_consulta, titulo);
}

void TFormDavCon::replica()
{
    // Permission comes before anything is asked. Both callers of replicaDav() do this themselves,
    // as it does not.
    AutorizaReplicacao();
    // 0 marks that there is no row to take the code from, which leads to the question below.
    // Cancelling that question ends the method without a refresh.
    int dav = dbGrid->Vazia() ? 0 : (*dbGrid->atual())["codigo"].inteiro();
    if (dav == 0) {
        const auto digitado = PedeTexto("Informe o Número do DAV a ser replicado:");
        if (!digitado)
            return;
        const int numero = StrToInt2(digitado->trimmed());
        if (numero <= 0)
            AbortaComMsg("Número do DAV não informado ou inválido.");
        // The operator types the number of the DAV, while the forms work with its code.
        dav = DavDoNumero(BancoCentral(), numero);
    }
    replicaDav(dav);
    refreshInterno();
}

void TFormDavCon::replicaDav(int dav)
{
    // Runs before the form is built, so an exception from it leaves nothing opened.
    ConfirmaReplicacao(BancoCentral(), dav);
    TFormDavReg(ModoDav::Replicacao, dav).exibe();
}

void TFormDavCon::mudaSituacao(int dav)
{
    // The options are added in this order, and the index of the choice is looked up in this same
    // list: the second option has index 1 and gives pendente.
    const QStringList posicoes{PosicaoDav::aberto, PosicaoDav::pendente, PosicaoDav::devolvido};
    Escolha escolha{.titulo = "Alterar Situação."};
    for (const QString& posicao : posicoes)
        escolha.opcoes << textoDaPosicao(posicao);
    // Without a choice the position stays as it is, though acao() still refreshes the list.
    if (const auto escolhida = EscolheOpcao(escolha))
        MudaPosicaoDoDav(BancoCentral(), dav, posicoes[escolhida->indice]);
}
