/*
 * Runs the order entry screen around one working order, m_pedido: leaving a header field loads the
 * choice into it, and the exibe methods write it back to the fields. Opening either starts a blank
 * order or loads a stored one, whose state then decides what stays editable. A new customer brings
 * a seller, a plan and payment kinds, and has to be released before the order goes on. Finishing
 * checks the header again, passes the order through the totals dialog and the release, stores it,
 * and then prints it or goes on to the closing. m_clienteLiberado, m_doCliente and
 * m_descontoLiberado remember what was already released or brought in, so they have to be reset
 * along with the order.
 */
#include "sales/forms/pedido/FormAt_PedLancto.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "finance/Telas.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Buscas.h"
#include "sales/Carga.h"
#include "sales/Pedido.h"
#include "sales/TelasDeVendas.h"
#include "sales/TrocaDePlano.h"
#include "sales/forms/pedido/DialogosDoPedido.h"

// A venda of 0 starts a new order and a positive one opens that stored order. The header is built
// before the pages because monta receives the rows in that order, and the actions come last
// because they add to the title bar and to the corner of the tabs.
TFormAt_PedLancto::TFormAt_PedLancto(int venda)
    : TFormRegLancto("Pedido", venda > 0)
    , m_origem(venda)
    , m_comFrete(PedidoComFrete())
    , m_locais(LocaisDeBaixa(BancoCentral()))
{
    montaCabecalho();
    montaPaginas();
    montaAcoes();
    defineColunas();
    SetModePrint();
    SetTamanho(1010, 730);
}

void TFormAt_PedLancto::montaCabecalho()
{
    edtDemonstrativo->setToolTip("Demonstrativo do Cliente - Análise do Crédito");
    for (QWidget* visor : {edtDemonstrativo, edtTrat})
        DefinePapel(visor, "valores");
    // Without focus, the hide button is no stop on the way from the customer to the seller. The
    // panel comes back whenever exibeCliente runs for a customer with a note.
    TBotao* imgEsc = criaBotao("imgEsc", "Ocultar", [this] { pnlObsCli->hide(); });
    imgEsc->setFocusPolicy(Qt::NoFocus);
    pnlObsCli = Bloco({EmLinha({new TRotulo("Observação do Cliente:"), edtMemoCli, imgEsc})});
    pnlObsCli->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
    monta({
        EmLinha({{"Cliente:", edtResp},
                 {" ", edtNomeResp},
                 {"CPF/CNPJ:", edtCpfCgc, 17},
                 {"Segmento:", edtSegtoNome, 12},
                 {"Número:", edtCodoff, 7},
                 {"Emissão:", edtData, 17}}),
        edtDemonstrativo,
        pnlObsCli,
        EmLinha({{"Vendedor:", edtFunario},
                 {" ", edtNomeFunario},
                 {"Representante:", edtReptante},
                 {" ", edtReptanteNome},
                 {"Plano de Venda:", edtPlanove},
                 {" ", edtPlanoveNome},
                 {"Natureza:", boxTipo, 14}}),
    });
    AcessarVisible({edtReptante, edtReptanteNome}, tConfig::AtPedInfoRep());
    // Enabled and read-only are separate locks. The setting disables the field, and liberaVendedor
    // may enable it again; a user who is a seller gets it read-only, which edtFunarioExit and
    // trazVendedor test for themselves.
    edtFunario->setEnabled(!ConfigLigada("AtAlterPedFunario"));
    edtFunario->setReadOnly(VendedorUsuarioLogado() > 0);
    aoSair(edtResp, [this] { edtRespExit(); });
    aoSair(edtFunario, [this] { edtFunarioExit(); });
    aoSair(edtReptante, [this] { edtReptanteExit(); });
    aoSair(edtPlanove, [this] { edtPlanoveExit(); });
}

void TFormAt_PedLancto::montaPaginas()
{
    pnlProd = montaItem();
    abas->setFocusPolicy(Qt::NoFocus);
    AdicionaAba(abas, "Itens", {pnlProd, grid});
    AdicionaAba(abas, "Observações",
                {EmLinha({{"Observações Gerais:", edtMemo1}, {"Observações p/ Emissão na Nota Fiscal:", edtMemo2}})});
    // The freight page is built even where orders carry no freight, and only its tab is hidden, so
    // exibeFrete can be called without testing m_comFrete.
    abas->setTabVisible(abas->indexOf(montaFrete()), m_comFrete);

    DefinePapel(edtTotal, "destaque");
    DefinePapel(lblVendaCancelada, "alerta");
    lblVendaCancelada->setWordWrap(true);
    monta({abas,
           EmLinha({{"Disponibilidade:", edtTrat},
                    {"Total de Itens:", edtTotalItens, 11},
                    {"D./A. Itens:", edtDescAcresItens, 9},
                    {" ", edtDescAcresItensPer, 9},
                    {"Desc./Acrés.:", edtDescAcres, 10},
                    {"Total:", edtTotal, 11}}),
           lblVendaCancelada});
}

void TFormAt_PedLancto::montaAcoes()
{
    const auto comDica = [](TBotao* novo, const QString& dica) {
        novo->setToolTip(dica);
        return novo;
    };
    // A click on a button that takes no focus leaves the cursor where it was, so a customer code
    // just typed may not have gone through its exit yet. This is why the actions of these buttons
    // go through clienteExigido, which runs that exit itself.
    const auto noTitulo = [this](TBotao* novo) {
        novo->setFocusPolicy(Qt::NoFocus);
        pnlTitulo->layout()->addWidget(novo);
        return novo;
    };
    pnlTitulo->layout()->addWidget(edtNomeSupervisor);
    btnPedidosAbertos = noTitulo(criaBotao(
        "btnPedidosAbertos", "Pedidos em Aberto", [this] { RelatPedidosAbertos(BancoCentral(), clienteExigido()); },
        Qt::Key_F9));
    noTitulo(criaBotao(
        "btnExtratoCli", "Extrato de Cliente",
        [this] { AbreExtratoFinanceiro(TipoFinanc::Receber, clienteExigido().codigo); }, Qt::Key_F8));

    btnF4 = botaoDeSaida("btnF4", "Alterar Item", [this] { btnF4Click(); });
    btnImportaGrid = comDica(botao(
                                 "btnImportaGrid", "Importar", [this] { btnImportaGridClick(); }, Qt::Key_F5),
                             "Importa itens de Pedido de Compra");
    btnAlteraPlanoVe = comDica(botao(
                                   "btnAlteraPlanoVe", "Plano", [this] { btnAlteraPlanoVeClick(); }, Qt::Key_F6),
                               "Alterar o Plano de Venda");
    btnCtrlO = botao("btnCtrlO", "Orçamento", [this] { btnCtrlOClick(); });
    QWidget* consultas = Bloco({EmLinha({
        comDica(criaBotao("btnCtrlE", "Últimos Preços", [this] { btnCtrlEClick(); }),
                "Preço de Item em Últimos Pedidos"),
        criaBotao("btnCtrlT", "Tabela de Preços", [this] { btnCtrlTClick(); }),
        comDica(criaBotao("btnCtrlV", "Itens Vendidos", [this] { btnCtrlVClick(); }), "Visualizar Itens Vendidos"),
    })});
    for (QWidget* consulta : consultas->findChildren<QPushButton*>())
        consulta->setFocusPolicy(Qt::NoFocus);
    DefinePapel(consultas, "atalhos");
    abas->setCornerWidget(consultas);
    btnF2 = botaoDeSaida("btnF2", "Fechamento", [this] { AbreTela(TelaFechamentoPedido{m_origem}); });
    // These start hidden and only limitaAlteracao or carrega shows them, so a new order has
    // neither the closing button nor the item change button.
    AcessarVisible({btnF2, btnF4, lblVendaCancelada}, false);
}

// The stock location is chosen before loading because carrega does not choose one; limitaAlteracao
// only decides whether it can be changed.
void TFormAt_PedLancto::FormShow()
{
    escolheLocalPadrao();
    if (m_origem == 0)
        novo();
    else
        carrega();
}

// Picks by position, not by code, so it depends on the order in which LocaisDeBaixa lists the
// locations.
void TFormAt_PedLancto::escolheLocalPadrao()
{
    edtEstoque->setCurrentIndex(tConfig::AtPedDep() ? 1 : 0);
}

// Clears what was remembered about the previous order. A m_clienteLiberado of 0 makes the first
// customer go through the release, and an empty m_doCliente keeps trazVendedor and trazPlano from
// taking a leftover seller or plan for one the last customer brought.
void TFormAt_PedLancto::ProcAfterNovo()
{
    escolheLocalPadrao();
    m_pedido = NovoPedido(BancoCentral());
    m_clienteLiberado = 0;
    m_doCliente = {};
    // The plan a new order starts with is kept apart because trazPlano goes back to it when the
    // customer changes and no item was entered. The table is asked for only if there is no such
    // plan, so the exibeCabecalho below cannot use up the flag.
    m_planoPadrao = m_pedido.plano.codigo;
    m_pedeTabela = tConfig::AtTabPreco() && m_planoPadrao == 0;
    m_descontoLiberado = 0;
    edtFunario->setEnabled(!ConfigLigada("AtAlterPedFunario"));
    exibeCabecalho();
    // The default price table must not stand in the way of the customer's usual plan.
    edtPlanove->setText({});
    edtPlanoveNome->clear();
    exibeFrete({});
    LimparGets();
    RefazLanctoGrade();
    // Loading a quote hides these buttons and may lock the representative, so a new order has to
    // undo both.
    AcessarVisible({btnCtrlO, btnImportaGrid}, true);
    edtReptante->setEnabled(true);
    Foca(edtResp);
}

// Loads a stored order and sets the screen to what may still be done with it. Its customer counts
// as released from the start, so leaving the customer field unchanged asks for no supervisor.
void TFormAt_PedLancto::carrega()
{
    Banco& banco = BancoCentral();
    m_pedido = vnd_CarregaVenda(banco, m_origem);
    m_alteravel = PedidoAlteravel(banco, m_pedido);
    m_clienteLiberado = m_pedido.pessoa.codigo;

    const auto filial = MultiLojas() ? CarregaFilial(banco, m_pedido.codFil) : std::nullopt;
    const QString titulo = "Pedido nº " + ComZeros(6, m_pedido.codOff);
    const QString daFilial = filial ? "Filial: " + filial->nome + "  [" + filial->cnpj + "]" : QString();
    SetTitulo(titulo, daFilial);
    setWindowTitle(filial ? titulo + " - " + daFilial : titulo);
    lblVendaCancelada->setVisible(!m_pedido.cancelado.isEmpty());
    lblVendaCancelada->setText("Venda Cancelada em " + m_pedido.cancelado + ".  Motivo: "
                               + (m_pedido.motivo.trimmed().isEmpty() ? "NÃO INFORMADO." : m_pedido.motivo));
    exibeCabecalho();
    // Cleared only after exibeCabecalho, so the screen still names the supervisor who released the
    // order before, while a changed order no longer carries that release and
    // liberaDescontoDosItens will ask again if needed.
    if (m_alteravel)
        m_pedido.codSup = 0;
    // What an external order charges was agreed elsewhere.
    if (m_alteravel && m_pedido.posicao != PosicaoPedido::externo)
        ve_RetomaPrecosPorQuantidade(banco, m_pedido);
    // The grid is rebuilt after the prices were worked out again, so it shows the new ones.
    LimparGets();
    RefazLanctoGrade();
    exibeFrete(carregaTransportadorPedido(banco, m_origem));
    liberaVendedor();
    limitaAlteracao();
    guardaRetrato();
}

// Three cases are told apart. An external order that may be altered also lets the customer and its
// items be changed, but not the stock location; another alterable order keeps its customer; one
// that may not be altered is locked for reading. The closing button depends on the order's
// position alone.
void TFormAt_PedLancto::limitaAlteracao()
{
    const bool externo = m_pedido.posicao == PosicaoPedido::externo;
    AcessarVisible({btnCtrlO, btnImportaGrid}, false);
    AcessarVisible({pnlProd, btnF3, btnPedidosAbertos}, m_alteravel);
    btnF4->setVisible(externo && m_alteravel);
    btnF2->setVisible(m_pedido.posicao == PosicaoPedido::fechado);
    edtResp->setEnabled(externo && m_alteravel);
    edtEstoque->setEnabled(!externo);
    if (m_alteravel)
        return Foca(edtCodprod);
    AcessarEnabled({edtFunario, edtReptante, boxTipo, pnlTransporte}, false);
    edtMemo1->setReadOnly(true);
    edtMemo2->setReadOnly(true);
    // On a locked order this button still opens the totals dialog, as procSubProcesso skips the
    // checks and passes on that nothing may be altered.
    btnF7->SetRotulo("Totais");
    grid->setFocus();
}

void TFormAt_PedLancto::exibeCabecalho()
{
    edtCodoff->setText(m_pedido.codOff == 0 ? QString() : QString::number(m_pedido.codOff));
    edtData->setText(FormataDataHora(m_pedido.data));
    SetCodigoDoCombo(boxTipo, m_pedido.tipo);
    edtFunario->SetInteiro(m_pedido.vendor.codigo);
    edtNomeFunario->setText(m_pedido.vendor.nome);
    edtReptante->SetInteiro(m_pedido.reptante.codigo);
    edtReptanteNome->setText(m_pedido.reptante.nome);
    edtMemo1->setPlainText(m_pedido.obs);
    edtMemo2->setPlainText(m_pedido.obsNf);
    exibeCliente();
    exibePlano();
    exibeSupervisor();
}

// Analyses the customer's credit again and keeps the result in m_cliente, which the plan lookup
// and the release use later. It therefore has to run after a change of m_pedido.pessoa, or those
// would work with the previous customer's limits and plans.
void TFormAt_PedLancto::exibeCliente()
{
    const tve_Pessoa& pessoa = m_pedido.pessoa;
    m_cliente = AnalisaCliente(BancoCentral(), pessoa);
    const CreditoCliente& debitos = m_cliente.debitos;
    edtResp->SetInteiro(pessoa.codigo);
    edtNomeResp->setText(pessoa.nome);
    edtCpfCgc->setText(pessoa.cpfCgc);
    edtSegtoNome->setText(pessoa.segtoNome);
    const std::pair<QString, Currency> valores[] = {
        {"Limite", debitos.limite},        {"Vencido", debitos.vencido},   {"A Vencer", debitos.aVencer},
        {"Débito Tot.", debitos.aberto()}, {"Crédito", m_cliente.credito}, {"Disponível", m_cliente.disponivel()}};
    QStringList analise{TextoDoCodigo("cliente", "posicao", debitos.posicao)};
    for (const auto& [nome, valor] : valores)
        analise << nome + ": " + CurrToStr2(valor);
    edtDemonstrativo->setText(pessoa.codigo == 0 ? edtDemonstrativo->toolTip() : analise.join(" | "));
    // One reason is enough for the warning: a blocked customer, something overdue, or a negative
    // balance. With nothing overdue and -0.01 available, it is already shown.
    DefineEstado(edtDemonstrativo, "sinal",
                 pessoa.bloqueado || debitos.vencido > 0 || m_cliente.disponivel() < 0 ? "negativo" : "");
    const PedidosAbertos& abertos = m_cliente.pedidos;
    btnPedidosAbertos->SetRotulo("Pedidos em Aberto: " + CurrToStr2(abertos.valor) + " em "
                                 + QString::number(abertos.quantidade));
    DefineEstado(btnPedidosAbertos, "sinal", abertos.quantidade != 0 ? "negativo" : "");
    // The field has one line, so line breaks and repeated spaces are collapsed in it, while the
    // tooltip keeps the note as it was written.
    edtMemoCli->setText(m_cliente.obs.simplified());
    edtMemoCli->setToolTip(m_cliente.obs);
    pnlObsCli->setVisible(!m_cliente.obs.isEmpty());
}

void TFormAt_PedLancto::exibePlano()
{
    // The flag is tested and cleared in one step, and only once there is a plan, so the
    // notification is emptied once and a call without a plan leaves the request standing.
    if (m_pedido.plano.codigo > 0 && std::exchange(m_pedeTabela, false))
        MostraNotificacao({});
    edtPlanove->SetInteiro(m_pedido.plano.codigo);
    edtPlanoveNome->setText(m_pedido.plano.nome);
    edtTrat->setText(CondicoesDoPlano(m_pedido.plano));
}

void TFormAt_PedLancto::exibeSupervisor()
{
    edtNomeSupervisor->setText(
        m_pedido.codSup > 0 ? "Pedido liberado por: " + NomeDoSupervisor(BancoCentral(), m_pedido.codSup) : QString());
}

// Accepts the customer typed or looked up. A customer already released stops after the display; a
// different one brings seller, plan and payment kinds and then has to pass the restrictions.
void TFormAt_PedLancto::edtRespExit()
{
    Banco& banco = BancoCentral();
    SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}}, {.cadastro = TFormRegCliente::CheckForm()});
    // Has to be worked out before vnd_CarregaCliente replaces the customer, as it compares the
    // typed code with the one the quote brought.
    const bool doOrcamento = m_pedido.vinculado != 0 && m_pedido.pessoa.codigo == edtResp->inteiro();
    vnd_CarregaCliente(banco, m_pedido, edtResp->inteiro());
    exibeCliente();
    const tve_Pessoa& pessoa = m_pedido.pessoa;
    if (pessoa.codigo == 0 || pessoa.codigo == m_clienteLiberado)
        return;

    trazVendedor(doOrcamento);
    trazPlano();
    // The plan is read from the field because trazPlano may have filled only that, with
    // m_pedido.plano following later in edtPlanoveExit.
    SugereEspecies(banco, m_pedido, edtPlanove->inteiro());

    // The old release is dropped before asking, so after a refusal the customer still counts as
    // not released and confereCabecalho asks again.
    m_pedido.codSup = m_clienteLiberado = 0;
    m_descontoLiberado = 0;
    // A supervisor is called only if the restrictions apply, since the second test is skipped
    // otherwise.
    const bool liberado = !vnd_AplicaRestricoes(m_pedido) || CheckSupervisorDeb(m_pedido, m_cliente);
    exibeSupervisor();
    if (!liberado)
        recusa(edtResp, "Não é possível continuar sem a Liberação de um Supervisor.");
    m_clienteLiberado = pessoa.codigo;
    avisaPlanoDoCliente();
}

void TFormAt_PedLancto::trazVendedor(bool doOrcamento)
{
    const bool fixo = ConfigLigada("AtAlterPedFunario");
    const int doCliente = m_pedido.pessoa.atFunario;
    const int atual = m_pedido.vendor.codigo;
    // The seller the order had before a customer brought one. If seller 3 was replaced by a
    // customer's 7, and the next customer has none, the current 7 equals m_doCliente.vendedor, so
    // 3 is taken up again. A seller who was typed over the 7 is kept instead.
    const int proprio = atual == m_doCliente.vendedor ? m_doCliente.vendedorAntes : atual;
    const auto nomeia = [&](int vendedor) {
        vnd_CarregaVendedor(BancoCentral(), m_pedido, vendedor);
        // Only a stored order keeps a seller who has left, and only its own.
        if (m_pedido.vendor.inativo && (m_pedido.codigo == 0 || vendedor != proprio))
            m_pedido.vendor = {};
        return m_pedido.vendor.codigo != 0;
    };
    m_doCliente.vendedor = m_doCliente.vendedorAntes = 0;
    // Where the seller cannot be typed, each customer comes with their own, but for a quote's, which names its seller.
    const bool cede = proprio == 0 || (fixo && !edtFunario->isReadOnly() && !doOrcamento);
    // nomeia both loads the seller and tells whether one remained. If the customer's seller is
    // dropped as inactive, the order falls back to its own, which the other branch loads again.
    if (cede && doCliente > 0 && nomeia(doCliente)) {
        m_doCliente.vendedor = doCliente;
        m_doCliente.vendedorAntes = proprio;
    } else {
        nomeia(proprio);
    }
    edtFunario->SetInteiro(m_pedido.vendor.codigo);
    edtNomeFunario->setText(m_pedido.vendor.nome);
    liberaVendedor();
}

/// Where a customer's own seller cannot be typed over, one is still typed, and put right, for whoever has none.
void TFormAt_PedLancto::liberaVendedor()
{
    // True for a new order that came from no quote and whose seller no customer brought. With the
    // setting on, a customer's seller 7 locks the field, while a seller typed for a customer
    // without one can still be corrected.
    const bool digitado = m_pedido.codigo == 0 && m_pedido.vinculado == 0 && m_doCliente.vendedor == 0;
    edtFunario->setEnabled(!ConfigLigada("AtAlterPedFunario") || m_pedido.vendor.codigo == 0 || digitado);
}

void TFormAt_PedLancto::trazPlano()
{
    // Without items, a plan still equal to the one the last customer brought was not chosen by
    // hand, so it gives way. With 5 from the first customer and 8 for the next, the field goes
    // from 5 to 0 and then to 8; a typed 6 differs from 5 and stays. Once there are items the plan
    // is kept, and avisaPlanoDoCliente tells the user.
    if (grid->Vazia() && edtPlanove->inteiro() == m_doCliente.plano) {
        vnd_CarregaPlano(BancoCentral(), m_pedido, m_planoPadrao);
        edtPlanove->SetInteiro(0);
    }
    if (edtPlanove->inteiro() != 0)
        return;
    // A customer without a plan of their own gets the order's, and this too is remembered as
    // brought in, so the next customer can replace it.
    m_doCliente.plano = m_pedido.pessoa.planove > 0 ? m_pedido.pessoa.planove : m_pedido.plano.codigo;
    edtPlanove->SetInteiro(m_doCliente.plano);
    PreencheBusca(Dados::tPlanove, {{"codigo", edtPlanove}, {"nome", edtPlanoveNome}});
}

void TFormAt_PedLancto::avisaPlanoDoCliente()
{
    const int atual = m_pedido.plano.codigo, doCliente = m_pedido.pessoa.planove;
    // Warns only if the items were entered under the previous customer's plan and the new customer
    // has another: with 5 kept and 8 on the customer it speaks, with a plan chosen by hand it
    // stays silent.
    if (grid->Vazia() || atual == 0 || atual != m_doCliente.plano || doCliente == 0 || doCliente == atual)
        return;
    // A scratch order receives the customer's plan just to get its name, so m_pedido keeps its
    // own.
    tve_Venda comOPlano;
    vnd_CarregaPlano(BancoCentral(), comOPlano, doCliente);
    Alo(QString("O pedido continua com o plano de venda do cliente anterior: %1.%2.\n"
                "O deste cliente é %3.%4. Para usá-lo, tecle F6.")
            .arg(QString::number(atual), m_pedido.plano.nome, QString::number(doCliente), comOPlano.plano.nome));
}

void TFormAt_PedLancto::edtFunarioExit()
{
    // New orders are offered active sellers only; a stored one is not filtered. If the lookup
    // fails or the field is read-only, the lines below put the order's seller back over what was
    // typed.
    if (!edtFunario->isReadOnly()
        && SQL_Browser(Dados::tFunario, {{"codigo", edtFunario}},
                       {.filtro = m_origem == 0 ? VendedoresAtivos() : Sql()})) {
        vnd_CarregaVendedor(BancoCentral(), m_pedido, edtFunario->inteiro());
    }
    edtFunario->SetInteiro(m_pedido.vendor.codigo);
    edtNomeFunario->setText(m_pedido.vendor.nome);
}

void TFormAt_PedLancto::edtReptanteExit()
{
    // A typed 0 skips the lookup and goes on as code 0, so the user can leave the representative
    // out without being asked to pick one.
    if (edtReptante->texto() != "0")
        SQL_Browser(Dados::tPessoa, {{"codigo", edtReptante}}, {.filtro = Representantes()});
    vnd_CarregaReptante(BancoCentral(), m_pedido, edtReptante->inteiro());
    edtReptanteNome->setText(m_pedido.reptante.nome);
}

// Loads the plan only if the lookup succeeded and the code differs, so leaving the field untouched
// does not replace the payment kinds with fresh suggestions. In the other cases exibePlano writes
// the order's plan back over the typed code.
void TFormAt_PedLancto::edtPlanoveExit()
{
    const bool escolhido =
        SQL_Browser(Dados::tPlanove, {{"codigo", edtPlanove}}, {.filtro = m_cliente.planos}).has_value();
    if (escolhido && edtPlanove->inteiro() != m_pedido.plano.codigo) {
        vnd_CarregaPlano(BancoCentral(), m_pedido, edtPlanove->inteiro());
        SugereEspecies(BancoCentral(), m_pedido, m_pedido.plano.codigo);
        LimparGets();
    }
    exibePlano();
}

// Gives the customer for actions that may start before the field was left. The reference points
// into m_pedido, so its content changes when another customer or order is loaded.
const tve_Pessoa& TFormAt_PedLancto::clienteExigido()
{
    if (edtResp->inteiro() != m_pedido.pessoa.codigo)
        edtRespExit();
    VerificaEdits({edtResp});
    return m_pedido.pessoa;
}

// Brings the order in line with the fields before finishing, whatever exits did not run. A
// customer whose release was refused is put through it again here.
void TFormAt_PedLancto::confereCabecalho()
{
    if (clienteExigido().codigo != m_clienteLiberado)
        edtRespExit();
    VerificaEdits({edtPlanove});
    if (grid->Vazia() || edtPlanove->inteiro() != m_pedido.plano.codigo)
        edtPlanoveExit();
    // Checked a second time because edtPlanoveExit may have written another code into the field.
    VerificaEdits({edtPlanove});
}

// Sends a new order whose plan the customer may not use to the plan change. It needs m_cliente to
// belong to the current customer.
void TFormAt_PedLancto::exigePlanoPermitido()
{
    // A stored order keeps what was agreed, whatever its customer is offered by now.
    const int plano = m_pedido.plano.codigo;
    if (m_pedido.codigo != 0 || plano == 0 || PlanoPermitido(BancoCentral(), m_cliente, plano))
        return;
    Alo(QString("O plano de venda %1.%2 não é permitido ao segmento do cliente.\nEscolha outro.")
            .arg(QString::number(plano), m_pedido.plano.nome));
    btnAlteraPlanoVeClick();
}

void TFormAt_PedLancto::liberaDescontoDosItens()
{
    // An earlier release covers a percentage no lower than the one released: after -10, a -8
    // passes and a -12 asks again. Without a supervisor on the order it asks in any case, so
    // clearing codSup cancels the release.
    const bool jaLiberado = m_pedido.codSup != 0 && m_pedido.percDescItens >= m_descontoLiberado;
    if (!jaLiberado && LiberaDescontoDosItens(m_pedido))
        m_descontoLiberado = m_pedido.percDescItens;
}

// Changes the plan of an order that may already have items, so the grid is rebuilt as well, unlike
// on leaving the plan field. Kinds are suggested again only if the plan really changed, which
// keeps the current ones when the user gives up.
void TFormAt_PedLancto::btnAlteraPlanoVeClick()
{
    const int antes = m_pedido.plano.codigo;
    vnd_AlteraPlano(BancoCentral(), m_pedido, false, m_cliente.planos);
    if (m_pedido.plano.codigo != antes) {
        SugereEspecies(BancoCentral(), m_pedido, m_pedido.plano.codigo);
        // Also a stored order's, which was agreed for another plan.
        TrocaSomenteDinheiro(BancoCentral(), m_pedido, m_pedido.plano.codigo);
    }
    exibePlano();
    LimparGets();
    RefazLanctoGrade();
}

void TFormAt_PedLancto::btnCtrlOClick()
{
    if (!grid->Vazia())
        AbortaComMsg("Não é possível solicitar processamento de orçamento com itens já informado.");
    TFormAt_PedConfirmaOrc confirmacao;
    if (!confirmacao.exibe())
        AbortaComMsg("Orçamento não selecionado.");

    // The quote is prepared in a local order because novo resets m_pedido. If the stock check then
    // fails, the screen is left with a blank order and nothing of the quote.
    tve_Venda pedido = PedidoDoOrcamento(BancoCentral(), confirmacao.orcamento(), confirmacao.filial());
    PedeGradesQueFaltam(BancoCentral(), pedido);
    const StatusEmCurso status("Aguarde, processando...");
    novo();
    if (!checkEstoque(BancoCentral(), pedido))
        return;
    m_pedido = std::move(pedido);
    ajustaCarga({});
    exibeCabecalho();
    RefazLanctoGrade();
    AcessarVisible({btnCtrlO, btnImportaGrid}, false);
    edtReptante->setEnabled(m_pedido.reptante.codigo == 0);
    // The quote's customer has not been released on this screen yet, so the exit is run as if it
    // had been typed. It may also fill in the customer's plan where the quote had none, and the
    // comparison below then loads that into the order.
    edtRespExit();
    if (edtPlanove->inteiro() != m_pedido.plano.codigo)
        edtPlanoveExit();
    Foca(edtCodprod);
    exigePlanoPermitido();
}

// Only the position is put back; other changes made to m_pedido on the way remain. Cancelling the
// totals dialog also comes through here, as it throws Abortado.
void TFormAt_PedLancto::btnF7Click()
{
    const QString posicao = m_pedido.posicao;
    try {
        TFormRegLancto::btnF7Click();
    } catch (...) {
        // An external order that was not saved is still to be confirmed.
        m_pedido.posicao = posicao;
        throw;
    }
}

// Checks the order, has it totalled and gets it released. The checks come before the dialog
// because it works on the order handed to it, so a plan or seller changed later would not be in
// its totals.
void TFormAt_PedLancto::procSubProcesso()
{
    if (m_alteravel) {
        confereCabecalho();
        exigePlanoPermitido();
        if (m_pedido.vendor.codigo == 0)
            recusa(edtFunario, "Favor informar o Vendedor.");
        m_pedido.tipo = CodigoDoCombo(boxTipo);
        if (m_pedido.tipo.isEmpty())
            recusa(boxTipo, "Natureza da operação desconhecida: " + boxTipo->currentText());
        m_pedido.tipo = NaturezaAGravar(m_pedido);
        liberaDescontoDosItens();
    }
    TFormAt_PedFechto finalizacao(m_pedido, {.alteravel = m_alteravel, .fechaEmSeguida = m_fechaEmSeguida});
    if (!finalizacao.exibe())
        throw Abortado();
    m_fechaEmSeguida = finalizacao.fechaEmSeguida();
    m_pedido = finalizacao.pedido();
    // Notes and stock location are taken from the screen after the dialog's order has replaced
    // m_pedido, otherwise that assignment would overwrite them.
    m_pedido.obs = edtMemo1->toPlainText();
    m_pedido.obsNf = edtMemo2->toPlainText();
    m_pedido.estoque = CodigoDoLocal(edtEstoque->currentText());
    if (m_pedido.posicao == PosicaoPedido::aberto)
        PedeGradesQueFaltam(BancoCentral(), m_pedido);
    // Kept to see whether the release cut quantities. If 10 units became 8, the load and grid are
    // adjusted from the old items and the whole step runs again, since the totals were agreed for
    // 10. It ends when a release leaves the quantity as it was, or stops if no items remain.
    const tve_Venda finalizado = m_pedido;
    LiberaPedido(BancoCentral(), m_pedido, m_cliente);
    exibeSupervisor();
    if (m_pedido.qtdTotal != finalizado.qtdTotal) {
        ajustaCarga(finalizado.itens);
        RefazLanctoGrade();
        if (grid->Vazia())
            AbortaComMsg("Não é possível finalizar.\nO pedido ficou sem itens.");
        procSubProcesso();
    }
}

void TFormAt_PedLancto::processaF7()
{
    // Freight is passed only where orders carry it; otherwise an empty optional goes along in
    // place of the hidden page's values.
    m_gravado = GravaLancamento(BancoCentral(), m_pedido,
                                m_comFrete ? std::optional(pnlTransporte->Valor()) : std::nullopt, m_fechaEmSeguida);
}

/// What was paid belongs on the paper, so the closing comes first.
void TFormAt_PedLancto::ImprimirRelatorio()
{
    if (!m_fechaEmSeguida)
        AbreTela(TelaImprimePedido{m_gravado});
}

// Takes over the printing when the order is closed right away. The order is already stored by now
// and is noted in m_levadosAoFechamento before the closing is tried; the printing stands outside
// the Protege call, after it.
void TFormAt_PedLancto::procPosFinalizacao()
{
    if (!m_fechaEmSeguida)
        return;
    m_levadosAoFechamento << m_gravado;
    Protege([this] { fecharPed(m_gravado, false); });
    AbreTela(TelaImprimePedido{m_gravado});
}
