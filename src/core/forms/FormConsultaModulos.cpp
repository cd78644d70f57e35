/*
 * Runs a query and moves the screen between two states, told apart by whether `pnlTop` is enabled:
 * filters open, or rows on show. `pesquisa` checks the field being typed, may store the filters
 * and calls the derived `btnPesquisarClick`, which is to reach `ConsultaSQL`. That keeps the query
 * in `m_consulta`, so that `refreshInterno` can run it again, and both hand their rows to
 * `mostra`. `voltaAosFiltros` leads back. `atualizaBotoes` must follow each change of state, as
 * the buttons do not watch the panel.
 */
#include "core/forms/FormConsultaModulos.h"

#include "core/Dados.h"
#include "core/Relatorios.h"
#include "core/forms/MemoriaDeCampos.h"
#include "platform/Formatos.h"

#include <QHeaderView>

TFormConsultaModulos::TFormConsultaModulos(const QString& titulo, const QString& tabela)
    : TFormPadrao(titulo)
    , tituloRelatorio(titulo)
    , m_tabela(tabela)
{
    auto* filtros = new QHBoxLayout(pnlTop);
    filtros->setContentsMargins(12, 10, 12, 12);
    filtros->setSpacing(10);
    filtros->addLayout(m_filtros, 1);
    filtros->addWidget(btnPesquisar, 0, Qt::AlignBottom);
    DefinePapel(btnPesquisar, "principal");
    monta({pnlTop, dbGrid});
    dbGrid->SetMultiSelecao();
    dbGrid->SetIndexar(true);

    // Kept out of `m_botoesDoResultado` because it is enabled in the opposite state, while the
    // filters are open.
    btnUltDados = botaoDoTitulo(
        "btnUltDados", "Últimos filtros", [this] { RecuperarDadosInfo(pnlTop, nomeDaClasse()); }, Qt::CTRL | Qt::Key_U);
    m_botoesDoResultado << botaoDoTitulo(
        "btnRefresh", "Atualizar", [this] { refreshInterno(); }, Qt::CTRL | Qt::Key_R);
    if (PodeEscolherColunas())
        m_botoesDoResultado << botaoDoTitulo(
            "btnCampos", "Campos", [this] { posicaoCampos.escolheCampos(); }, Qt::CTRL | Qt::Key_K);
    m_botoesDoResultado << botaoDeSaida("btnPrint", "Imprimir", [this] { btnPrintClick(); });
    botaoFechar();
    SetTamanho(1000, 700);
}

void TFormConsultaModulos::aposFormShow()
{
    atualizaBotoes();
}

void TFormConsultaModulos::btnPrintClick()
{
    const StatusEmCurso status("Aguarde, gerando relatório...");
    RelatorioDataSet(tituloRelatorio, listagemImpressa());
}

// Rows of 10 and 20 with a cancelled one of 5 give a total of 30 in 2 records, then 5 in 1
// cancelled.
void TFormConsultaModulos::mostraTotalDe(const QString& coluna, const QString& ressalva)
{
    Currency total, cancelado;
    int cancelados = 0;
    for (const Linha& linha : dbGrid->linhas()) {
        (cancelada(linha) ? cancelado : total) += linha[coluna].valor();
        cancelados += cancelada(linha);
    }
    const auto soma = [](Currency valor, int registros) {
        return CurrToStr2(valor) + " em " + QString::number(registros) + " Registro(s).";
    };
    Status(" Total de " + soma(total, dbGrid->quantidade() - cancelados)
           + (cancelados > 0 ? " Cancelados: " + soma(cancelado, cancelados) : QString())
           + (ressalva.isEmpty() ? QString() : " " + ressalva));
}

Listagem TFormConsultaModulos::listagemImpressa() const
{
    Listagem listagem = ListagemDaGrade(*dbGrid, camposTotalizados, camposAgrupados);
    listagem.colunas << ColunaListagem{.separa = true};
    // Pairs line `i` of the listing with row `i` of the grid, so both must keep the same order and
    // count. Each line gets a cell for the column added above, even when it is empty.
    for (int i = 0; i < dbGrid->quantidade(); ++i)
        listagem.linhas[i] << QString(cancelada(dbGrid->linhas()[i]) ? "Cancelados" : "");
    return listagem;
}

bool TFormConsultaModulos::FormCloseQuery()
{
    // With rows on show, the first request to close only returns to the filters, and the false
    // makes `reject` leave the form open. The next request finds the filters unlocked and closes
    // it.
    if (!exibindoResultado())
        return true;
    voltaAosFiltros();
    return false;
}

void TFormConsultaModulos::montaFiltros(ItensDeTela itens)
{
    for (const ItemDeTela& item : itens)
        item.entraEm(m_filtros);
}

TBotao* TFormConsultaModulos::botaoDaLinha(const QString& nome, const QString& rotulo,
                                           std::function<void(const Linha&)> acao, QKeyCombination tecla)
{
    // A copy of the row, as the action may well read the rows again.
    TBotao* novoBotao = botao(
        nome, rotulo,
        [this, acao = std::move(acao)] {
            if (dbGrid->atual())
                acao(Linha(*dbGrid->atual()));
        },
        tecla);
    m_botoesDoResultado << novoBotao;
    return novoBotao;
}

void TFormConsultaModulos::poeNoTitulo(TBotao* botao)
{
    // A click on the title then leaves the focus in the field being typed, where the handler made
    // by `criaBotao` looks for a name still to be resolved.
    botao->setFocusPolicy(Qt::NoFocus);
    pnlTitulo->layout()->addWidget(botao);
}

void TFormConsultaModulos::ConsultaSQL(const Sql& consulta)
{
    // Captured by value, as the lambda stays in `m_consulta` long after this call.
    ConsultaSQL([consulta] { return BancoCentral().AbreSQL(consulta); });
}

void TFormConsultaModulos::ConsultaSQL(std::function<Resultado()> consulta)
{
    const StatusEmCurso status("Aguarde...");
    const Resultado resultado = consulta();
    // Stops before anything is changed, so an empty search leaves the filters open.
    if (resultado.vazio())
        AbortaComMsg(semRegistros());
    m_consulta = std::move(consulta);

    DescricoesDeCampos campos = DescreveCampos(resultado, m_tabela);
    descreveCampos(campos);
    dbGrid->DefineCampos(std::move(campos));
    if (!m_tabela.isEmpty() && !dbGrid->corDaLinha)
        dbGrid->usaCoresDe(m_tabela);
    // The default id is set here and not in the constructor, where `typeid` would still name this
    // base class.
    if (posicaoCampos.id().isEmpty())
        posicaoCampos.setId(nomeDaClasse());
    posicaoCampos.Carregar();

    // The focus leaves the filters before they are disabled, or Qt would pick its next place by
    // itself.
    dbGrid->setFocus();
    pnlTop->setEnabled(false);
    mostra(resultado);
}

void TFormConsultaModulos::refreshInterno(const QString& chave)
{
    if (!exibindoResultado())
        return;
    const auto valorChave = [&chave](const Linha& linha) {
        return (chave.isEmpty() ? linha[0] : linha[chave]).texto();
    };
    // Value and position are read before `mostra` replaces the rows.
    const QString procurado = valorChave(*dbGrid->atual());
    const int lugar = dbGrid->indiceAtual();
    const Resultado resultado = m_consulta();
    if (resultado.vazio()) {
        voltaAosFiltros();
    } else {
        mostra(resultado);
        // Found again, the row needs no notice. Otherwise the cursor is sent to the position it
        // had, and the notice below is shown.
        if (dbGrid->Localiza([&](const Linha& linha) { return valorChave(linha) == procurado; }))
            return;
        dbGrid->vaiPara(lugar);
    }
    // The usual cause is what was just done to the row: no reason to stop for a box.
    MostraNotificacao("O registro saiu da lista: já não atende à pesquisa.");
}

void TFormConsultaModulos::voltaAosFiltros()
{
    novo();
    // Must come before `atualizaBotoes`, which reads this state, and before `FocusPrin`, which
    // passes over disabled fields.
    pnlTop->setEnabled(true);
    dbGrid->Limpa();
    Status({});
    atualizaBotoes();
    FocusPrin();
    posicaoCampos.salvaSeMudou();
}

TBotao* TFormConsultaModulos::botaoDoTitulo(const QString& nome, const QString& rotulo, Acao acao,
                                            QKeyCombination tecla)
{
    TBotao* novoBotao = criaBotao(nome, rotulo, std::move(acao), tecla);
    poeNoTitulo(novoBotao);
    return novoBotao;
}

void TFormConsultaModulos::pesquisa()
{
    validaCampoEmEdicao();
    // `isHidden` tells whether `DesativarUltDados` was called. Storing before the search keeps the
    // filters even when no row is found.
    if (!btnUltDados->isHidden())
        GuardarDadosInfo(pnlTop, nomeDaClasse());
    btnPesquisarClick();
}

void TFormConsultaModulos::mostra(const Resultado& resultado)
{
    dbGrid->DefineLinhas(resultado);
    const QHeaderView* titulos = dbGrid->horizontalHeader();
    // New rows come in the query's order, so the user's sorting is applied again. The column is
    // checked because another search may bring fewer columns than the one that was sorted.
    if (const int coluna = titulos->sortIndicatorSection(); coluna >= 0 && coluna < titulos->count())
        dbGrid->Ordena(coluna, titulos->sortIndicatorOrder());
    Status(QString::number(resultado.tamanho()) + " Registro(s).");
    atualizaBotoes();
    // Runs last, so that a total shown by the override replaces the plain count.
    tQryAfterOpen();
}

void TFormConsultaModulos::atualizaBotoes()
{
    AcessarEnabled(m_botoesDoResultado, exibindoResultado());
    btnUltDados->setEnabled(!exibindoResultado());
}
