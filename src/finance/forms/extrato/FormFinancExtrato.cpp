/*
 * Builds the statement window of a customer or supplier, loads it and keeps pages, totals and
 * buttons in step. The constructor lays everything out; FormShow then clears the form and loads
 * the given person, or leaves the operator to type a code, which edtRespExit looks up. Loading has
 * two steps in a fixed order: exibeCabecalho stores the person's row in m_cabecalho, and carrega,
 * which reads that row, fills m_extrato and sets m_carregado. exibePaginas redraws from these
 * three, whether just filled or just emptied by Novo.
 */
#include "finance/forms/extrato/FormFinancExtrato.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "finance/extrato/AcoesDoExtrato.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "platform/Formatos.h"

TFormFinancExtrato::TFormFinancExtrato(TipoFinanc tipo, int pessoa)
    : TFormPadrao("Administração Financeira")
    , m_tipo(tipo)
    , m_pessoaInicial(pessoa)
{
    montaCabecalho();
    montaPaginas();
    monta({pnlTop, pgControl});
    montaBotoes();
    montaNavegador();
    aoSair(edtResp, [this] { edtRespExit(); });
    // Attached after the pages and buttons exist: adding the first page to a QTabWidget already
    // changes its current page, and ajustaBotoes should not run on a half-built form.
    aoMudar(pgControl, [this] { ajustaBotoes(); });
    SetTamanho(1016, 730);
}

void TFormFinancExtrato::montaCabecalho()
{
    // Fields created here without a member of their own are not written one by one later;
    // exibeCabecalho passes the whole row to PreencheFormulario.
    const auto texto = [this](const char* nome) { return cria<TVisor>(nome); };
    const auto valor = [this](const char* nome) { return cria<TVisor>(nome, Qt::AlignRight); };
    TVisor* edtMoraFornec = valor("edtMoraFornec");
    QWidget* pnlCliente = Bloco({
        EmLinha({{"Limite:", edtLimite, 9},
                 {"Disponível:", edtDisp, 9},
                 {"Crédito:", edtCredDisp, 8},
                 {"Renda:", valor("edtRenda"), 9},
                 {"Posição:", edtPosicao, 9},
                 {"SPC:", texto("edtDataSPC"), 10},
                 {"Cadastro:", texto("edtCadastro"), 10},
                 {"Vendedor:", texto("edtVendedor")}}),
    });
    TVisor* edtContato = texto("edtContato");
    TVisor* edtEmprego = texto("edtEmprego");
    pnlTop = Bloco({
        EmLinha({{cliente() ? "Cliente:" : "Fornecedor:", edtResp},
                 {"Nome:", texto("edtNome"), 28},
                 {"Fantasia:", texto("edtFantasia")},
                 {"CPF/CNPJ:", texto("edtCpfCgc"), 16},
                 {"Contato:", edtContato},
                 {"Emprego:", edtEmprego},
                 {"Mora:", edtMoraFornec, 8}}),
        EmLinha({{"Endereço:", texto("edtEndereco"), 20},
                 {"Nº:", texto("edtNumero"), 4},
                 {"Bairro:", texto("edtBairro")},
                 {"Cidade:", texto("edtCidade")},
                 {"UF:", texto("edtEstado"), 2},
                 {"Telefone:", edtFone1, 11},
                 {"Telefone 2:", edtFone2, 11},
                 {"Fax:", edtFone3, 10}}),
        pnlCliente,
    });
    pnlTop->layout()->setSpacing(4);
    // The limit block, contact and employer are for customers; the Mora field takes their place
    // for suppliers.
    AcessarVisible({pnlCliente, edtContato, edtEmprego}, cliente());
    edtMoraFornec->setVisible(!cliente());
}

void TFormFinancExtrato::montaPaginas()
{
    const auto rotulo = [](const char* texto) { return new TRotulo(texto); };
    for (TRotulo* total :
         {edtVencido, edtQuitado, edtVencer, edtVBrutoAB, edtJurosAb, edtTotalAB, pnlPG, pnlCA, pnlAvista})
        DefinePapel(total, "soma");
    DefinePapel(lblObs, "dica");
    DefinePapel(lblGrafico, "soma");
    // Pages added with an empty title get it from exibePaginas, which also puts the row count
    // there.
    tabAB = AdicionaAba(pgControl, {},
                        {gridAB,
                         EmLinha({rotulo("Vencido:"), edtVencido, rotulo("| Quitado:"), edtQuitado, rotulo("| Vencer:"),
                                  edtVencer, rotulo("| Valor Bruto:"), edtVBrutoAB, rotulo("| Juros:"), edtJurosAb,
                                  rotulo("| Subtotal:"), edtTotalAB}),
                         EmLinha({lblObs, edtObsText})});
    tabPG = AdicionaAba(pgControl, {}, {gridPG, pnlPG});
    tabCA = AdicionaAba(pgControl, {}, {gridCA, pnlCA});
    tabDependente = AdicionaAba(pgControl, {}, {gridDep});
    tabObs = AdicionaAba(pgControl, "Observação", {memoObs});
    tabPedidos = AdicionaAba(pgControl, {}, {gridAVista, pnlAvista});
    tabVnd = AdicionaAba(pgControl, "Proporção de Venda", {EmLinha({gridVnd, EmColuna({lblGrafico, grafico})})});
    gridVnd->setFixedWidth(276);
    memoObs->setReadOnly(true);
}

void TFormFinancExtrato::montaBotoes()
{
    using Clique = void (TFormFinancExtrato::*)();
    // Creates a button only if it is permitted and otherwise returns null, so callers that keep
    // the pointer must test it. Each button created also joins m_botoesDaPessoa, which
    // ajustaBotoes enables and disables as a group.
    const auto oferece = [this](bool permitido, const char* nome, const char* rotulo, QKeyCombination tecla,
                                Clique clique) -> TBotao* {
        if (!permitido)
            return nullptr;
        // The member pointer is captured by value, because the click comes long after this method
        // has returned.
        TBotao* novo = botao(
            nome, rotulo, [=, this] { (this->*clique)(); }, tecla);
        m_botoesDaPessoa << novo;
        return novo;
    };
    using Form = TFormFinancExtrato;
    // The bar has no room for these two, and lays out its rows without them.
    for (TBotao* noTitulo :
         {oferece(cliente() && PermiteCadastroCliente(), "btnEditCli", "Editar Cliente", Qt::Key_F2,
                  &Form::btnEditCliClick),
          oferece(UsuarioTemAcesso(cliente() ? "nPrintPermExtratoReceber" : "nPrintPermExtratoPagar"), "btnPrint",
                  "Imprimir", Qt::CTRL | Qt::Key_P, &Form::btnPrintClick)}) {
        if (noTitulo) {
            // Clicking it leaves the focus where it was, such as on the marked row of a grid.
            noTitulo->setFocusPolicy(Qt::NoFocus);
            pnlTitulo->layout()->addWidget(noTitulo);
        }
    }

    btnF3 = oferece(UsuarioTemAcesso(cliente() ? "nFinancCancelReceber" : "nFinancCancelPagar"), "btnF3", "Cancelar",
                    Qt::Key_F3, &Form::btnF3Click);
    oferece(true, "btnF4", "Histórico Pagto.", Qt::Key_F4, &Form::btnF4Click);
    oferece(PermiteCadastroCliente(), "btnRegAvulso", "Lançamento", Qt::Key_F5, &Form::btnRegAvulsoClick);
    oferece(true, "btnFiltraExtrato", "Filtrar", Qt::Key_F6, &Form::btnFiltraExtratoClick);
    oferece(true, "btnBoleto", "Boletos", Qt::Key_F8, &Form::btnBoletoClick);
    oferece(cliente() && UsuarioTemAcesso("nFinancAlterarPortadorReceberQuitado"), "btnAltPortador", "Alt. Portador",
            Qt::Key_F9, &Form::btnAltPortadorClick);
    oferece(cliente(), "btnVenda", "Visualizar Venda", Qt::Key_F10, &Form::btnVendaClick);
    btnVisualizaNF = oferece(cliente(), "btnVisualizaNF", "Visualizar", Qt::Key_F11, &Form::btnVisualizaNFClick);
    oferece(!cliente() && PodeDeletarPessoa(BancoCentral()), "btnDel", "Deletar", Qt::CTRL | Qt::Key_D,
            &Form::btnDelClick);
    // Made outside oferece, so it stays usable while no statement is loaded.
    botaoFechar("btnEsc");
}

void TFormFinancExtrato::montaNavegador()
{
    const struct {
        const char *nome, *seta, *dica;
        void (GradeBase::*passo)();
    } passos[] = {{"btnGridFirst", "«", "Primeiro", &GradeBase::Primeiro},
                  {"btnGridPrior", "‹", "Anterior", &GradeBase::Anterior},
                  {"btnGridNext", "›", "Próximo", &GradeBase::Proximo},
                  {"btnGridLast", "»", "Último", &GradeBase::Ultimo}};
    for (const auto& [nome, seta, dica, passo] : passos) {
        // Copies the step out of the local table, which is gone by the time of a click. The grid
        // is looked up at each click, since it depends on the current page, and a page without
        // one, such as the notes, does nothing.
        TBotao* novo = criaBotao(nome, seta, [this, passo = passo] {
            if (GradeBase* grade = gradeAtual())
                (grade->*passo)();
        });
        novo->setToolTip(dica);
        novo->setFocusPolicy(Qt::NoFocus);
        pnlTitulo->layout()->addWidget(novo);
    }
}

void TFormFinancExtrato::FormShow()
{
    // Clears first in both cases, so the form starts from the same state with or without a person.
    Novo();
    if (m_pessoaInicial > 0) {
        exibeCabecalho(m_pessoaInicial);
        carrega();
    }
}

bool TFormFinancExtrato::FormCloseQuery()
{
    // With typed codes, closing a loaded statement only clears it for the next code, and a second
    // close leaves the window. A form opened for a given person closes at once.
    if (m_pessoaInicial > 0 || !m_carregado)
        return true;
    Novo();
    return false;
}

void TFormFinancExtrato::Novo()
{
    // The flag and the data are reset before exibePaginas, which draws from them; with the flag
    // still set it would read the row that has just been discarded.
    m_carregado = false;
    m_cabecalho.reset();
    m_extrato = {};
    LimparCampos();
    edtObsText->hide();
    SetTitulo(m_titulo);
    exibePaginas();
    // Must follow exibePaginas, which enables the code field again; a disabled field cannot take
    // the focus.
    Foca(edtResp);
}

void TFormFinancExtrato::edtRespExit()
{
    // A failed lookup clears the form and aborts, so nothing of an earlier person stays beside the
    // new code.
    if (!SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}},
                     {.cadastro = TFormRegCliente::CheckForm(CadastroDe(m_tipo))})) {
        Novo();
        throw Abortado();
    }
    // The header is shown before the question, so the operator can see whose code was typed.
    // Answering no aborts before the statement is loaded, and m_carregado stays false.
    exibeCabecalho(edtResp->inteiro());
    if (m_pessoaInicial == 0 && !PerguntaSimNao("Dados OK?"))
        throw Abortado();
    carrega();
}

void TFormFinancExtrato::exibeCabecalho(int codigo)
{
    // Kept beyond this method: pessoa(), carrega and the actions read the same row later.
    m_cabecalho = CabecalhoDoExtrato(BancoCentral(), codigo);
    const Linha& cabecalho = *m_cabecalho;
    PreencheFormulario(cabecalho);
    // An empty one leaves its room to the district and the city.
    for (TVisor* fone : {edtFone1, edtFone2, edtFone3})
        AcessarVisible({fone}, !fone->text().trimmed().isEmpty());
    // The rest is for customers only.
    if (!cliente())
        return;
    SetTitulo(m_titulo + "  -  Segmento:  " + cabecalho["segtonome"].texto());
    // A limit of 0 means that none is set: the text replaces the figure already filled in, and the
    // available amount is hidden because it would have nothing to be measured against.
    const bool comLimite = cabecalho["limite"].valor() != 0;
    if (!comLimite)
        edtLimite->setText("Sem limite");
    AcessarVisible({edtDisp}, comLimite);
    edtPosicao->setText(TextoDoCodigo("cliente", "posicao", cabecalho["posicao"].texto()));
    memoObs->setPlainText(cabecalho["obstext"].texto());
    // The same note appears twice: in full on its page, and here with line breaks and repeated
    // spaces folded so that it fits one line. Without text the line is hidden.
    edtObsText->setText(cabecalho["obstext"].texto().simplified());
    edtObsText->setVisible(!edtObsText->text().isEmpty());
}

void TFormFinancExtrato::carrega(const FiltroDoExtrato& filtro)
{
    // Needs m_cabecalho filled, as pessoa() reads the code from it and the available amount below
    // uses its limit.
    m_extrato = CarregaExtrato(BancoCentral(), m_tipo, pessoa(), filtro);
    // Set before exibePaginas, which takes titles, visible pages and the lock on the code field
    // from it.
    m_carregado = true;
    exibePaginas();
    edtDisp->setText(CurrToStr2(m_extrato.disponivel((*m_cabecalho)["limite"].valor())));
    edtCredDisp->setText(CurrToStr2(m_extrato.credito));
    Foca(gridAB);
}

void TFormFinancExtrato::exibePaginas()
{
    // The grids are filled on every call, also after Novo, when the empty statement is what clears
    // them.
    ExibeAbertas(*gridAB, m_tipo, m_extrato.abertas);
    ExibeQuitadas(*gridPG, m_tipo, m_extrato.quitadas);
    ExibeOutras(*gridCA, m_tipo, m_extrato.outras);
    ExibeDependentes(*gridDep, m_extrato.dependentes);
    ExibeVendasAVista(*gridAVista, m_extrato.aVista);
    ExibeVendasPorMes(*gridVnd, m_extrato.vendasPorMes);
    QList<TGraficoDeBarras::Barra> barras;
    // A bar is labelled with the first three letters of the month's name and a two-digit year:
    // "Março" of 2024 becomes "Mar/24".
    for (const auto& [mes, valor] : std::as_const(m_extrato.vendasPorMes))
        barras.push_back({RetornarMes(mes.month()).left(3) + mes.toString("/yy"), valor});
    grafico->DefineBarras(barras);

    // Before loading, a page shows its plain title; after it, the loaded title with the number of
    // rows. Twelve paid instalments turn "Quitado" into "Quitados (12)".
    const auto nomeia = [this](QWidget* pagina, const QString& vazia, const QString& carregada, qsizetype linhas) {
        pgControl->setTabText(pgControl->indexOf(pagina),
                              m_carregado ? QString("%1 (%2)").arg(carregada).arg(linhas) : vazia);
    };
    nomeia(tabAB, "Aberto", "Aberto", m_extrato.abertas.size());
    nomeia(tabPG, "Quitado", "Quitados", m_extrato.quitadas.size());
    nomeia(tabCA, "Outros", "Outros", m_extrato.outras.size());
    nomeia(tabDependente, "Dependentes", "Dependentes", m_extrato.dependentes.size());
    nomeia(tabPedidos, "Vendas no Dinheiro", "Vendas a vista", m_extrato.aVista.size());

    // Pages passed through here are hidden for suppliers whatever the second argument says, which
    // leaves them the open, paid and other pages.
    const auto mostra = [this](QWidget* pagina, bool visivel) {
        pgControl->setTabVisible(pgControl->indexOf(pagina), cliente() && visivel);
    };
    mostra(tabDependente, m_carregado);
    // The order of the test matters: after Novo there is no header row, and m_carregado being
    // false keeps it from being read.
    mostra(tabObs, m_carregado && (*m_cabecalho)["obs"].inteiro() != 0);
    mostra(tabPedidos, true);
    mostra(tabVnd, true);
    pgControl->setCurrentWidget(tabAB);
    // The code is locked while a statement is on the screen, so the field and the loaded person
    // cannot drift apart; Novo unlocks it.
    edtResp->setEnabled(!m_carregado);
    exibeTotais();
    // Called outright because selecting the first page signals no change when it was already
    // current, while m_carregado may have changed.
    ajustaBotoes();
}

void TFormFinancExtrato::exibeTotais()
{
    const TotaisDoExtrato& totais = m_extrato.totais;
    edtVencido->setText(CurrToStr2(totais.vencido));
    edtQuitado->setText(CurrToStr2(totais.quitado));
    edtVencer->setText(CurrToStr2(totais.aVencer));
    edtVBrutoAB->setText(CurrToStr2(totais.bruto()));
    edtJurosAb->setText(CurrToStr2(totais.juros));
    edtTotalAB->setText(CurrToStr2(totais.total()));
    lblGrafico->setText(m_extrato.tituloDasVendas());

    // These summaries go blank while nothing is loaded, whereas the figures above are written from
    // the empty statement as they are.
    const auto escreve = [this](TRotulo* painel, const QString& texto) { painel->setText(m_carregado ? texto : ""); };
    escreve(lblObs, cliente() ? m_extrato.resumoDosCheques() : QString());
    escreve(pnlPG, m_extrato.resumoDosQuitados());
    escreve(pnlCA, "Outros: " + CurrToStr2(totais.outros) + " | " + m_extrato.resumo());
    escreve(pnlAvista, "A vista: " + CurrToStr2(totais.aVista) + " | " + m_extrato.resumo());
}

void TFormFinancExtrato::ajustaBotoes()
{
    // The group comes first, since it also covers btnF3 and would otherwise undo the narrower rule
    // below.
    AcessarEnabled(m_botoesDaPessoa, m_carregado);
    // Cancelling needs the SUPVND parameter as well as the permission checked when the button was
    // created.
    if (btnF3)
        btnF3->setEnabled(m_carregado && PegaParametroUsuario("SUPVND") == "S");
    // Hidden rather than disabled on pages whose rows lead to no fiscal note. A page change calls
    // this method again.
    if (btnVisualizaNF)
        btnVisualizaNF->setVisible(m_carregado && (naPagina(tabAB) || naPagina(tabPG) || naPagina(tabPedidos)));
}
