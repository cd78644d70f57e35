/*
 * Three dialogs that gather what the posting of a settlement to the management ledger needs. The
 * first marks one open day file and sets its starting account. The second works on its own
 * BaixaGerencial, fills in each instalment's account and cost centre, and opens the third for one
 * row at a time to split off a discount, or interest and a fine. Each dialog does its final checks
 * in ProcessarRelat, where a failed check aborts before conclui. The caller reads the result
 * through escolhido() or baixa() after confirmation.
 */
#include "finance/forms/gerencial/DialogosDaBaixa.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"

TFormFinacQuitacaoGrBaixa::TFormFinacQuitacaoGrBaixa(const QList<MovimentoGerencial>& abertos)
    : TFormConfRelat2("Movimento(s) do dia", "Selecione o movimento para baixa:")
{
    using Movimento = MovimentoGerencial;
    // The cell gets a movement and not its row, so the mark is recognised by the file's code. The
    // test of m_marcado must come first: while it is -1, escolhido() would index the rows with -1.
    const auto marca = [this](const Movimento& movimento) {
        return QString(m_marcado >= 0 && escolhido().codigo == movimento.codigo ? "*" : "");
    };
    grid->DefineColunas({{"Código", &Movimento::codigo, 6},
                         {"Conta Inicial", [](const Movimento& m) { return m.contaInicial.conta; }, 13},
                         {"Dt. Diário", &Movimento::diario, 10},
                         {"Conta Nome", [](const Movimento& m) { return m.contaInicial.nome; }},
                         {"Observação", &Movimento::obs},
                         {"Selecione", marca, 5}});
    grid->DefineLinhas(abertos);
    auto* lblDica = cria<TRotulo>(
        "lblDica", "Selecione o movimento clicando duas vezes no registro,  e informe a conta clicando no botão.");
    monta({grid, lblDica});
    aoEscolher(grid, [this] { alternaMarca(); });
    botao(
        "btnConta", "Conta", [this] { btnContaClick(); }, Qt::Key_F2);
    SetTamanho(860, 420);
}

// One mark at most. With row 2 marked, a double click on row 2 takes the mark off (-1), and one on
// row 0 is refused until then.
void TFormFinacQuitacaoGrBaixa::alternaMarca()
{
    if (m_marcado >= 0 && m_marcado != grid->indiceAtual())
        AbortaComMsg("Já existe movimento selecionado!");
    m_marcado = m_marcado < 0 ? grid->indiceAtual() : -1;
    // The mark lives in m_marcado and not in the row's data, so the grid has to be told to draw
    // the column again.
    grid->viewport()->update();
}

// The account goes into the current row, whether or not it is the marked one. Only the grid's copy
// of the movement changes here, and escolhido() reads that copy.
void TFormFinacQuitacaoGrBaixa::btnContaClick()
{
    if (grid->Vazia())
        AbortaComMsg("Movimento não selecionado!");
    const auto conta = EscolheRegistro(Dados::tPlanoDeContas, {.filtro = ContasIniciais()});
    if (!conta)
        return;
    MovimentoGerencial movimento = *grid->atual();
    movimento.contaInicial = ContaGerencial::de(*conta);
    // Checked before the row is replaced, so a refused account leaves the row as it was.
    ExigeContaAnalitica(BancoCentral(), movimento.contaInicial.conta);
    grid->SubstituiLinha(grid->indiceAtual(), movimento);
}

// The order matters: escolhido() can be read only once a row is known to be marked, and the
// account's movement is worth checking only once there is an account.
void TFormFinacQuitacaoGrBaixa::ProcessarRelat()
{
    if (m_marcado < 0)
        AbortaComMsg("Selecione algum movimento!");
    if (escolhido().contaInicial.conta.isEmpty())
        AbortaComMsg("Selecione uma conta para o movimento selecionado!");
    ExigeContaComMovimento(escolhido());
    conclui();
}

// m_baixa holds the state and the grid only shows its rows. A change is therefore made in m_baixa
// first and then shown with exibeLinha, and with exibeSaldo when amounts changed.
TFormFinancGrSelecionaConta::TFormFinancGrSelecionaConta(BaixaGerencial baixa)
    : TFormConfRelat2("Confirmação de Conta", "Selecione as contas para os documentos")
    , m_baixa(std::move(baixa))
{
    using Parcela = ContasDaParcela;
    // Zero stands for no cost centre and leaves the cell blank; confere() later refuses such a
    // row.
    const auto centro = [](const Parcela& p) {
        return p.centroDeCusto == 0 ? QString() : QString::number(p.centroDeCusto) + "." + p.nomeDoCentro;
    };
    std::vector<tGrade<Parcela>::Coluna> colunas{{"Documento", &Parcela::docto, 9},
                                                 {"SubTotal", &Parcela::aberto, 7},
                                                 {"Conta", [](const Parcela& p) { return p.conta.conta; }, 11},
                                                 {"Nome Conta", [](const Parcela& p) { return p.conta.nome; }},
                                                 {"Centro de Custo", centro, 10}};
    // A settlement has a discount, a surcharge or neither, so the grid gets one extra column, two,
    // or none.
    if (m_baixa.comDesconto()) {
        colunas.push_back({"Desconto", [](const Parcela& p) { return p.desconto.texto(); }, 22});
    } else if (m_baixa.descAcres > 0) {
        colunas.push_back({"Juros", [](const Parcela& p) { return p.juros.texto(); }, 18});
        colunas.push_back({"Multa", [](const Parcela& p) { return p.multa.texto(); }, 18});
    }
    grid->DefineColunas(colunas);
    grid->DefineLinhas(m_baixa.parcelas);
    monta({grid, lblTotalDescAcres});
    DefinePapel(lblTotalDescAcres, "destaque");
    // With nothing to spread, neither the button nor the balance is offered.
    AcessarVisible({btnDescAcres, lblTotalDescAcres}, m_baixa.descAcres != 0);
    exibeSaldo();
    SetTamanho(1016, 460);
}

// The index serves both the grid and m_baixa.parcelas, so the two must keep the same order. On an
// empty grid it aborts, before any lookup opens.
int TFormFinancGrSelecionaConta::linhaAtual() const
{
    if (grid->Vazia())
        AbortaComMsg("registro não selecionado!");
    return grid->indiceAtual();
}

void TFormFinancGrSelecionaConta::exibeLinha(int indice)
{
    grid->SubstituiLinha(indice, m_baixa.parcelas[indice]);
}

// Shows what is still to be spread, without a sign: of a discount of 10 with 4 already placed, 6
// remain. It has to be called after each allocation.
void TFormFinancGrSelecionaConta::exibeSaldo()
{
    lblTotalDescAcres->setText((m_baixa.comDesconto() ? "Desconto: " : "Acréscimo: ") + CurrToStr2(m_baixa.aAlocar())
                               + " a lançar");
}

void TFormFinancGrSelecionaConta::btnContaClick()
{
    const int indice = linhaAtual();
    if (const auto conta = EscolheRegistro(Dados::tPlanoDeContas, {.filtro = ContasAtivas()})) {
        m_baixa.parcelas[indice].conta = ContaGerencial::de(*conta);
        exibeLinha(indice);
        // The cost centre is the next thing that the row needs, so the keyboard can go straight on
        // to it.
        btnCentroCusto->setFocus();
    }
}

// Sets the centre's code and name together, as the cell shows both. On the last of three rows
// indice is 2, and 2 + 1 is not below 3, so the focus goes to the OK button.
void TFormFinancGrSelecionaConta::btnCentroCustoClick()
{
    const int indice = linhaAtual();
    if (const auto centro = EscolheRegistro(Dados::tCentroDeCusto)) {
        m_baixa.parcelas[indice].centroDeCusto = (*centro)["codigo"].inteiro();
        m_baixa.parcelas[indice].nomeDoCentro = (*centro)["nome"].texto();
        exibeLinha(indice);
        // While rows remain, the arrows must still reach them.
        Foca(indice + 1 < grid->quantidade() ? static_cast<QWidget*>(grid) : btnOK);
    }
}

void TFormFinancGrSelecionaConta::btnDescAcresClick()
{
    const int indice = linhaAtual();
    // The dialog gets the most that this row may take, and refuses a larger sum itself.
    TFormFinancGrSelecionaContaAcrescimoDesconto form(m_baixa.comDesconto(), m_baixa.disponivelPara(indice));
    if (!form.exibe())
        return;
    // This replaces what the row had before, so opening the dialog again corrects an allocation
    // and does not add to it. With a discount, aloca ignores the fine.
    m_baixa.aloca(indice, form.jurosOuDesconto(), form.multa());
    exibeLinha(indice);
    exibeSaldo();
}

void TFormFinancGrSelecionaConta::ProcessarRelat()
{
    // Aborts at the first row that lacks something, or while part of the amount is not yet spread.
    m_baixa.confere();
    conclui();
}

// The m_juros group serves for the discount as well as for the interest; only its labels change.
// The fine's group is created in both cases but hidden for a discount, where it stays empty and so
// passes the checks.
TFormFinancGrSelecionaContaAcrescimoDesconto::TFormFinancGrSelecionaContaAcrescimoDesconto(bool desconto,
                                                                                           Currency disponivel)
    : TFormConfRelat2("Selecione a conta Desconto/Acréscimos", "A lançar: R$ " + CurrToStr2(disponivel))
    , m_disponivel(disponivel)
{
    const auto linha = [](const Grupo& grupo, const QString& nome) {
        return Bloco({EmLinha({{"Atalho:", grupo.atalho, 8},
                               {"Conta " + nome + ": ", grupo.conta},
                               {"Nome:", grupo.nome, 28},
                               {"Valor " + nome + ": ", grupo.valor}})});
    };
    QWidget* pnlMulta = linha(m_multa, "Multa");
    monta({linha(m_juros, desconto ? "Desconto" : "Juros"), pnlMulta});
    pnlMulta->setVisible(!desconto);
}

// Runs from the member initialisers, before the constructor's body lays the fields out. The number
// only forms names: 3 gives edtAtalho3, edtConta3, edtNomeConta3 and edtCodConta1, while 4 ends in
// edtCodConta2.
TFormFinancGrSelecionaContaAcrescimoDesconto::Grupo
TFormFinancGrSelecionaContaAcrescimoDesconto::criaGrupo(int numero, TEditNum* valor)
{
    const QString sufixo = QString::number(numero);
    const Grupo grupo{.atalho = cria<TAlignEdit>("edtAtalho" + sufixo, {.maximo = 20, .maiusculas = true}),
                      .conta = cria<TEditConta>("edtConta" + sufixo),
                      .nome = cria<TVisor>("edtNomeConta" + sufixo),
                      .codigo = cria<TRotulo>("edtCodConta" + QString::number(numero - 2)),
                      .valor = valor};
    // Never seen by the user: it carries the account's code from the lookup to lido().
    grupo.codigo->hide();
    const DestinosDeBusca porConta{{"conta", grupo.conta}, {"nome", grupo.nome}, {"codigo", grupo.codigo}};
    DestinosDeBusca porAtalho = porConta;
    porAtalho.insert(porAtalho.begin(), {"atalho", grupo.atalho});
    // The handlers copy the group, which is only a set of pointers. A reference to this local
    // would dangle once the function returns.
    aoSair(grupo.conta, [=] { SQL_Browser(Dados::tPlanoDeContas, porConta, grupo.conta->busca(ContasAtivas())); });
    aoSair(grupo.atalho, [=] {
        // Leaving an empty shortcut must not start a search, since the account may be given by
        // number or name instead.
        if (!grupo.atalho->texto().isEmpty())
            SQL_Browser(Dados::tPlanoDeContas, porAtalho, {.filtro = ContasAtivas()});
    });
    return grupo;
}

ValorEmConta TFormFinancGrSelecionaContaAcrescimoDesconto::Grupo::lido() const
{
    return {{.codigo = StrToInt2(codigo->text()), .conta = conta->texto(), .nome = nome->text()}, valor->Valor()};
}

// Only the first group is compulsory. The fine is optional, and ConfereAlocacao sees to it that
// its account and its value come together.
void TFormFinancGrSelecionaContaAcrescimoDesconto::ProcessarRelat()
{
    VerificaEdits({{m_juros.conta, "Conta"}, {m_juros.valor, "Juros/Acréscimo"}});
    ConfereAlocacao(BancoCentral(), jurosOuDesconto(), multa(), m_disponivel);
    conclui();
}
