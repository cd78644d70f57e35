/*
 * Runs a settlement window in two modes, chosen by m_operacao. A positive number shows a recorded
 * operation for reading only. Otherwise the operator searches a person's open documents, marks
 * some, adjusts the amounts and saves. In that mode m_lote holds the documents and their
 * selection; the grid is a copy, redrawn by exibeLinhas after a change, and m_selecionado keeps
 * the selected sum for the totals line.
 */
#include "finance/forms/extrato/FormFinancQuitacaoLtReg.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "finance/extrato/AcoesDoExtrato.h"
#include "finance/forms/gerencial/DialogosDaBaixa.h"
#include "finance/forms/gerencial/FormGr_MovtoArqReg.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

TFormFinancQuitacaoLtReg::TFormFinancQuitacaoLtReg(TipoFinanc tipo, int operacao)
    : TFormRegLancto(QString(tipo == TipoFinanc::Receber ? "Contas a Receber" : "Contas a Pagar")
                         + " - Quitação de Documentos",
                     operacao > 0)
    , m_tipo(tipo)
    , m_operacao(operacao)
    , m_lote(BancoCentral(), tipo)
{
    montaTela();
    SetNoTransaction();
    SetSalvarComGridVazio();
    btnF3->hide();
    // A recorded operation gets none of the handlers below, so filling its fields cannot start a
    // lookup or recalculate a total.
    if (m_operacao > 0)
        return;

    botao("btnF6", "Selecionar (Sim/Não) Documento.", [this] { btnF6Click(); });
    botao(
        "btnSelectTodos", "Selecionar Todos",
        [this] {
            m_lote.selecionaTodas();
            exibeSelecao();
        },
        Qt::Key_F8);
    botao(
        "btnPortador", "Alterar portador.", [this] { btnPortadorClick(); }, Qt::Key_F9);
    aoEscolher(grid, [this] { btnF6Click(); });
    aoSair(edtResp, [this] {
        SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}, {"cpfcgc", edtCpfResp}},
                    {.filtro = PessoasComTitulos(m_tipo)});
    });
    dica(edtDinheiro, dinheiroNaGaveta);
    // A figure typed as an amount makes no sense as a percentage, nor the reverse, so changing the
    // unit starts again from 0.
    aoMudar(boxDescAcres, [this] { edtDescAcres->SetValor(0); });
    aoMudar(edtDescAcres, [this] { AtuTotal(); });
}

void TFormFinancQuitacaoLtReg::montaTela()
{
    using Transferido = DocumentoTransferido;
    gridTransf->DefineColunas(
        {{"Documento", &Transferido::documento},
         {"Vencimento", &Transferido::vencto, 10},
         {"Posição", [](const Transferido& t) { return TextoDoCodigo("receber", "posicao", t.posicao); }, 10},
         {"Valor", &Transferido::valor, 11},
         {"Vl. Aberto", &Transferido::aberto, 11}});
    pnlTransf = Quadro("Documentos Transferidos", {gridTransf});
    pnlDebito = Bloco({EmLinha({ItemDeTela::folga(),
                                {"Em aberto:", pnlValorDeb, 13},
                                {"Juros/Multa:", pnlAcres, 13},
                                {"Total devido:", pnlValorTotal, 13}})});
    DefinePapel(edtValorTot, "destaque");
    monta({
        EmLinha({{"Pessoa:", edtResp},
                 {"Nome:", edtNomeResp},
                 {"CPF/CNPJ:", edtCpfResp, 18},
                 {"Dt. Quitação:", edtData},
                 btnPesquisar}),
        pnlDebito,
        grid,
        pnlTransf,
        EmLinha({{"Selecionado:", edtVSelect, 12},
                 {"Em:", boxDescAcres, 5},
                 {"Desc. (-) / Acrésc.:", edtDescAcres, 13},
                 {"Total:", edtValorTot, 13},
                 {"Dinheiro:", edtDinheiro, 12},
                 {"Cheque:", edtCheque, 12},
                 {"Outros:", edtOutros, 12}}),
        {"Observação:", edtObs},
    });
    edtObs->parentWidget()->setMaximumHeight(84);
    // Cash and cheque are asked for only when money is received.
    AcessarVisible({edtDinheiro, edtCheque}, m_tipo == TipoFinanc::Receber);
    // Hidden by default; exibeOperacao shows them when the recorded operation has something to put
    // there.
    AcessarVisible({edtOutros, pnlTransf}, false);
    SetTamanho(1016, 720);
}

void TFormFinancQuitacaoLtReg::defineColunas()
{
    using Parcela = LinhaDeQuitacao;
    std::vector<tGrade<Parcela>::Coluna> colunas;
    // Adds a column only if its condition holds, so the calls below also fix the order from left
    // to right.
    const auto mostra = [&](bool visivel, tGrade<Parcela>::Coluna coluna) {
        if (visivel)
            colunas.push_back(std::move(coluna));
    };
    // Tells whether at least one row differs from a default-made row in the given field. It looks
    // at the rows now in the grid, so the columns have to be defined after the rows; with no rows
    // the optional columns stay out.
    const auto algumaTem = [this](auto campo) {
        return std::ranges::any_of(grid->linhas(), [&](const Parcela& p) { return p.*campo != Parcela().*campo; });
    };
    const bool consulta = m_operacao > 0;
    mostra(!consulta, {"Pos.", [](const Parcela& p) { return QString(p.selecionado ? "*" : ""); }, 2});
    mostra(true, {"Documento", &Parcela::documento, 11});
    mostra(true, {"Emissão", &Parcela::emissao, 9});
    mostra(consulta, {"Nome", &Parcela::nome});
    mostra(true, {"Vencimento", &Parcela::vencto, 9});
    mostra(true, {"Data Quitação", &Parcela::dtQuitado, 10});
    mostra(algumaTem(&Parcela::nossoNum), {"Nosso Número", &Parcela::nossoNum, 17});
    mostra(algumaTem(&Parcela::numeroNf), {"Nota Fiscal", &Parcela::numeroNf, 7});
    mostra(true, {"Valor", &Parcela::valor, 8});
    mostra(consulta, {"Quitado", &Parcela::quitado, 9});
    mostra(consulta, {"Transf.", &Parcela::transferido, 9});
    mostra(!consulta, {"Aberto", &Parcela::aberto, 8});
    mostra(!consulta, {"Juros/Multa", &Parcela::juros, 8});
    // Computed for display: 100.00 open with 3.50 of interest shows 103.50.
    mostra(!consulta, {"Subtotal", [](const Parcela& p) { return p.aberto + p.juros; }, 8});
    mostra(!consulta, {"Última Quitação", &Parcela::ultimaQuitacao, 10});
    mostra(!consulta, {"Portador", &Parcela::nomePortador, 14});
    mostra(!consulta, {"Observação", &Parcela::obs, 45});
    grid->DefineColunas(std::move(colunas));
    // An invalid QColor, as the default constructor gives, stands for no colour of its own.
    grid->corDaLinha = [](const Parcela& p) { return p.selecionado ? Cores::azul : QColor(); };
}

void TFormFinancQuitacaoLtReg::FormShow()
{
    if (m_operacao > 0)
        exibeOperacao();
    else
        novo();
}

void TFormFinancQuitacaoLtReg::ProcAfterNovo()
{
    // Emptied first, because exibeSelecao below takes rows and totals from it.
    m_lote.Limpa();
    defineColunas();
    DispComando(true);
    LimparCampos();
    for (TVisor* painel : {pnlValorDeb, pnlAcres, pnlValorTotal})
        painel->setText(CurrToStr2(0));
    exibeSelecao();
    Foca(edtResp);
}

void TFormFinancQuitacaoLtReg::DispComando(bool disponivel)
{
    // Person and date are locked once documents are listed, so what is saved belongs to the search
    // that was made.
    AcessarEnabled({edtResp, edtData, btnPesquisar}, disponivel);
}

void TFormFinancQuitacaoLtReg::btnPesquisarClick()
{
    // The search may be started with the cursor still in a field whose content has not been
    // validated.
    validaCampoEmEdicao();
    VerificaEdits({{edtResp, "Pessoa"}, {edtData, "Dt. Quitação"}});
    const StatusEmCurso status("Aguarde, pesquisando...");
    m_lote.Carrega(edtResp->inteiro(), edtData->Data());
    // Runs before the emptiness check, so a search without results also removes the rows of the
    // previous one.
    exibeParcelas();
    // Aborting here leaves person and date enabled, ready for another try.
    if (m_lote.quantidade() == 0)
        AbortaComMsg("Registro não encontrado.");
    // The focus goes to the grid before the search fields are disabled; otherwise Qt would move it
    // away from a disabled field by itself.
    Foca(grid);
    DispComando(false);
}

void TFormFinancQuitacaoLtReg::exibeParcelas()
{
    const tCtrlFinanc& controle = m_lote.controle();
    // These panels are written on loading and reloading and zeroed by ProcAfterNovo. Marking rows
    // afterwards changes the totals line below the grid, not these.
    pnlValorDeb->setText(CurrToStr2(controle.GetTotalSelecionado()));
    pnlAcres->setText(CurrToStr2(controle.GetTotalDescAcres()));
    pnlValorTotal->setText(CurrToStr2(controle.GetTotalQuitar()));
    // Blank rows set the count first, as exibeLinhas only replaces rows that already exist.
    grid->DefineLinhas(std::vector<LinhaDeQuitacao>(m_lote.quantidade()));
    exibeLinhas();
    defineColunas();
}

/// After a refusal: what is listed may be no longer so.
void TFormFinancQuitacaoLtReg::recarrega()
{
    // Without a connection the reload would fail too, and its error would replace the one that
    // processaF7 is about to pass on.
    if (!BancoCentral().conectado())
        return;
    m_lote.Recarrega();
    exibeParcelas();
    // The old selection does not survive the reload, so the sum and the adjustment return to 0
    // with it.
    m_selecionado = 0;
    edtDescAcres->SetValor(0);
    AtuTotal();
    // Person and date open again only when nothing is left to settle.
    DispComando(m_lote.quantidade() == 0);
}

void TFormFinancQuitacaoLtReg::exibeLinhas()
{
    for (int indice = 0; indice < grid->quantidade(); ++indice)
        grid->SubstituiLinha(indice, m_lote.linha(indice));
}

void TFormFinancQuitacaoLtReg::exibeSelecao()
{
    exibeLinhas();
    m_selecionado = m_lote.controle().GetTotalSelecionado();
    // The order matters: changing the unit triggers a handler that sets the adjustment to 0, so
    // the real value is written after it.
    boxDescAcres->setCurrentIndex(0);
    edtDescAcres->SetValor(m_lote.controle().GetTotalDescAcres());
    // Also needed when the adjustment keeps its value and no change is signalled, since the
    // selected sum may still be different.
    AtuTotal();
}

Currency TFormFinancQuitacaoLtReg::descAcres() const
{
    // The typed figure is read as a percentage or as an amount, according to the unit box.
    return DescAcresDoLote(m_selecionado, edtDescAcres->Valor(), boxDescAcres->currentText() == "%");
}

void TFormFinancQuitacaoLtReg::AtuTotal()
{
    edtVSelect->setText(CurrToStr2(m_selecionado));
    // The adjustment is added with its sign: 200.00 selected and -10.00 give 190.00.
    edtValorTot->setText(CurrToStr2(m_selecionado + descAcres()));
}

void TFormFinancQuitacaoLtReg::btnF6Click()
{
    // There is no row to mark, and indiceAtual() would point to nothing.
    if (grid->Vazia())
        return;
    // Goes by position, which works because row i of the grid is always drawn from line i of
    // m_lote.
    m_lote.alternaSelecao(grid->indiceAtual());
    exibeSelecao();
}

void TFormFinancQuitacaoLtReg::btnPortadorClick()
{
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    const auto portador = EscolheRegistro(Dados::tPort, {.filtro = OutrosPortadores(grid->atual()->portador)});
    if (!portador)
        AbortaComMsg("Portador não selecionado");
    // Answering no does not cancel: the change is then meant for the marked row instead of the
    // selected ones.
    const bool todos = PerguntaSimNao("Deseja aplicar alteração para todos os documentos SELECIONADOS?");
    m_lote.trocaPortador(grid->indiceAtual(), (*portador)["codigo"].inteiro(), todos);
    // Redrawing the rows is enough, as a new holder changes no amount.
    exibeLinhas();
}

void TFormFinancQuitacaoLtReg::processaF7()
{
    VerificaEdits({{edtData, "Data de Quitação"}});
    // Declared outside the try block because the messages after it need the text.
    QString gravada;
    try {
        // descAcres() is passed as computed, so the batch receives an amount and not a percentage.
        const int operacao = m_lote.finaliza({.descAcres = descAcres(),
                                              .dinheiro = edtDinheiro->Valor(),
                                              .cheque = edtCheque->Valor(),
                                              .obs = edtObs->toPlainText().trimmed()},
                                             *this);
        gravada = "Quitação nº " + ComZeros(4, operacao) + " gravada para " + edtNomeResp->text() + ".";
    } catch (const Erro&) {
        // Another user may have settled or changed a document meanwhile, so the list is refreshed
        // before the same error goes on to the caller.
        recarrega();
        throw;
    }
    // Shown before the boleto check, so the operator learns that the settlement was recorded even
    // if that check fails.
    Status(gravada);
    Protege([&] {
        if (m_lote.temBoleto())
            Status(gravada + " Se o boleto não foi pago no banco, cancele-o lá.");
    });
}

void TFormFinancQuitacaoLtReg::abreArquivosGerenciais()
{
    TFormGr_MovtoArqReg().exibe();
}

std::optional<MovimentoGerencial>
TFormFinancQuitacaoLtReg::selecionarMovimentoGerencial(const QList<MovimentoGerencial>& abertos)
{
    TFormFinacQuitacaoGrBaixa form(abertos);
    // Closing the dialog without a choice gives an empty optional.
    return form.exibe() ? std::optional(form.escolhido()) : std::nullopt;
}

bool TFormFinancQuitacaoLtReg::selecionarContaReceber(BaixaGerencial& baixa)
{
    TFormFinancGrSelecionaConta form(baixa);
    if (!form.exibe())
        return false;
    // Assigned only after confirmation; on refusal the method returns false before reaching this.
    baixa = form.baixa();
    return true;
}

void TFormFinancQuitacaoLtReg::exibeOperacao()
{
    const OperacaoDeQuitacao operacao = CarregaOperacaoDeQuitacao(BancoCentral(), m_tipo, m_operacao);
    setWindowTitle("Quitação de Documentos nº " + ComZeros(4, m_operacao)
                   + " :: " + NomeOrigemQuitacao(operacao.origem));
    SetTitulo(windowTitle());
    edtResp->SetInteiro(operacao.resp);
    // Fills name and CPF/CNPJ from the code set just above, which must therefore come first.
    PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}, {"cpfcgc", edtCpfResp}});
    edtData->SetData(operacao.data);
    edtObs->setPlainText(operacao.obs);
    grid->DefineLinhas(operacao.parcelas);
    // Follows the rows, because the optional columns depend on their content.
    defineColunas();
    gridTransf->DefineLinhas(operacao.transferidos);

    // The figures come from the record itself. AtuTotal is not used, as m_selecionado belongs to a
    // new settlement and is not set in this mode.
    edtVSelect->setText(CurrToStr2(operacao.valor));
    edtDescAcres->SetValor(operacao.descAcres);
    edtDinheiro->SetValor(operacao.dinheiro);
    edtCheque->SetValor(operacao.cheque);
    edtOutros->setText(CurrToStr2(operacao.outros));
    edtValorTot->setText(CurrToStr2(operacao.total()));

    pnlTransf->setVisible(!gridTransf->Vazia());
    edtOutros->setVisible(operacao.outros != 0);
    // Leaves nothing to search or save with, and the fields are disabled below for the same
    // reason.
    AcessarVisible({btnF7, btnPesquisar, pnlDebito}, false);
    AcessarEnabled({edtResp, edtData, boxDescAcres, edtDescAcres, edtDinheiro, edtCheque}, false);
    // Read-only instead of disabled, so a long note can still be scrolled and copied.
    edtObs->setReadOnly(true);
}
