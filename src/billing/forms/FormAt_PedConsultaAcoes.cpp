// What the order list does with the rows found.

#include "billing/AcoesDoPedido.h"
#include "billing/NFeDoPedido.h"
#include "billing/PedidosExternos.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "billing/forms/FormsDeFaturamento.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/MenuDeOpcoes.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "finance/Duplicata.h"
#include "sales/TelasDeVendas.h"
#include "sales/pedido/Impressos.h"
#include "sales_list/forms/FormVndAlteraCliVendor.h"

void TFormAt_PedConsulta::montaAcoes()
{
    Banco& banco = BancoCentral();
    // botaoDaLinha hands over a row, which is dropped here: the actions ask the grid for the
    // selection themselves, through selecionados or pedidoSelecionado, and so share the same
    // messages.
    const auto acao = [this](const char* nome, const char* rotulo, QKeyCombination tecla, const char* dica, Acao faz) {
        TBotao* novo = botaoDaLinha(
            nome, rotulo, [faz](const Linha&) { faz(); }, tecla);
        novo->setToolTip(dica);
        return novo;
    };
    // The lambdas outlive this method. They may capture banco with [&] because it is itself a
    // reference to the object that BancoCentral returns; a local copy would be gone when the
    // button is pressed.
    poeNoTitulo(acao("btnEtiq", "Etiquetas", Qt::CTRL | Qt::Key_E, "",
                     [&] { AbreTela(TelaEtiquetasDeProdutos{EtiquetasDoPedido(banco, vendaSelecionada())}); }));
    if (MultiLojas())
        poeNoTitulo(botao("btnCtrlL", "Filial", TelaIndisponivel));

    // One action serves both the F6 button and the choice of a row in the grid, so the two open
    // the order and refresh the list in the same way.
    const Acao visualiza = atualizando([this] { btnF6Click(); });
    acao("btnCancelar", "Cancelar", Qt::Key_F3, "", atualizando([&] { CancelaPedido(banco, vendaSelecionada()); }));
    acao("btnOperacoes", "Operações", Qt::Key_F4, "Faturamento, pedidos externos, natureza e entrega.",
         [this] { btnOperacoesClick(); });
    // Entering a new order needs no row, so this button is made by botao and not by acao.
    botao("btnF5", "Incluir", atualizando([&] { AvisaFechadosSemNFe(banco, AbreTela(TelaLancamentoPedido{})); }));
    acao("btnF6", "Visualizar", Qt::Key_F6, "", visualiza);
    aoEscolher(dbGrid, visualiza);
    acao("btnEmit", "Imprimir Pedido", Qt::Key_F7, "Emitir pedido selecionado.", [this] { btnEmitClick(); });
    acao("mFechto", "Fechamento", Qt::Key_F8, "Fechamento do Pedido.",
         atualizando([&] { AbreFechamentoDoPedido(banco, vendaSelecionada()); }));
    // When the setting is off the button is not even created, so this method ties nothing to F9.
    if (tConfig::AtAlterVendPed())
        acao("btnTrocaCliVnd", "Cliente/Vendedor", Qt::Key_F9, "Troca Cliente/Vendedor",
             atualizando([this] { btnTrocaCliVndClick(); }));
    acao("btnPrintBoleto", "Boletos", Qt::CTRL | Qt::Key_B, "Imprimir Boletos",
         [&] { ImprimeBoletosDoPedido(banco, vendaSelecionada()); });
    acao("btnNfe", "NF-e", Qt::CTRL | Qt::Key_N, "Vincular Pedido a Nota Fiscal.",
         atualizando([this] { btnNfeClick(); }));

    // The print button is not created in this class, so it is looked up by its object name. It
    // must already exist under that name, since the next line uses it at once.
    QWidget* btnPrint = findChild<QWidget*>("btnPrint");
    btnPrint->setToolTip("Imprime a consulta efetuada.");
    if (!UsuarioTemAcesso("nPrintPermPedidosAtacado"))
        btnPrint->hide();
}

QList<int> TFormAt_PedConsulta::selecionados() const
{
    QList<int> vendas;
    for (const Linha& pedido : dbGrid->selecionadas())
        vendas << pedido["codpk"].inteiro();
    // An empty selection ends in a message and not in an empty list, so callers such as
    // pedidoSelecionado can take the first row without testing.
    if (vendas.isEmpty())
        AbortaComMsg("Selecione pelo menos um pedido da lista.");
    return vendas;
}

Linha TFormAt_PedConsulta::pedidoSelecionado() const
{
    // The call to selecionados also covers the case of no row at all; only the excess is left to
    // test here.
    if (selecionados().size() > 1)
        AbortaComMsg("Para esta função selecione apenas um pedido.");
    return dbGrid->selecionadas().front();
}

// Goes over every row of the grid, whatever the selection. An empty list of positions means no
// restriction, and the result may be empty, which the caller has to handle.
QList<int> TFormAt_PedConsulta::listados(const QStringList& posicoes) const
{
    QList<int> vendas;
    for (const Linha& pedido : dbGrid->linhas()) {
        if (posicoes.isEmpty() || posicoes.contains(pedido["posicao"].texto()))
            vendas << pedido["codpk"].inteiro();
    }
    return vendas;
}

TFormPadrao::Acao TFormAt_PedConsulta::atualizando(Acao trabalho)
{
    // The work is moved into the closure, because the action returned is run long after this call
    // has ended.
    return [this, trabalho = std::move(trabalho)] {
        Protege(trabalho);
        // The refresh needs the database, so it is skipped when the work ended with the connection
        // lost.
        if (BancoCentral().conectado())
            refreshInterno();
    };
}

void TFormAt_PedConsulta::btnF6Click()
{
    const Linha pedido = pedidoSelecionado();
    // The object needs its name: a temporary would be destroyed at the end of this line, before
    // the screen opens. As it stands, it lasts until AvisaFechadosSemNFe returns.
    const NaFilialDoPedido naFilial(BancoCentral(), pedido["codfil"].inteiro());
    AvisaFechadosSemNFe(BancoCentral(), AbreTela(TelaLancamentoPedido{pedido["codpk"].inteiro()}));
}

void TFormAt_PedConsulta::btnEmitClick()
{
    Banco& banco = BancoCentral();
    const Acao visualizaSelecionados = [&] {
        for (const int venda : selecionados())
            ImprimePedido(banco, venda, true);
    };
    AbreMenuDeOpcoes("Imprimir",
                     {{"Pedido(s) Selecionado(s)", visualizaSelecionados},
                      {"Todos Listados", [&] { ImprimePedidosListados(banco, listados()); }},
                      {"Carnê", [&] { VisualizaCarneDoPedido(banco, vendaSelecionada()); }, tConfig::EcfEmitirCarne()},
                      {"Duplicata", [&] { ImprimeDuplicataVenda(banco, vendaSelecionada(), true); },
                       tConfig::EcfEmitirDuplicata()}});
}

void TFormAt_PedConsulta::btnOperacoesClick()
{
    using namespace PosicaoPedido;
    Banco& banco = BancoCentral();
    // This is a copy of the current row, so its values do not depend on the grid, whose rows a
    // refresh may replace.
    const Linha atual = *dbGrid->atual();
    std::vector<OpcaoDeMenu> opcoes{
        {"Faturamento", [&] { mFaturamentoClick(); }},
        {"Fechamento Em Lote", [&] { TFormAt_PedFechtoEmLote(listados({faturado})).exibe(); },
         ConfigLigada("AtFechamentoEmLote")},
        {"Checar Restrição de Vendas Externas", [&] { ConfirmaExternos(banco, listados({externo}), true); }},
        {"Confirmar Pedidos de Vendas Externas", [&] { ConfirmaExternos(banco, listados({externo}), false); }},
        {"Alterar Filial de Pedido Externo", [&] { mAlteraFilialPedExternoClick(); }},
        {"Exporta Pedido para Movimentação Interna",
         [&] { ExportaPedido(banco, pedidoSelecionado()["codigo"].inteiro()); }},
        {"Alterar Natureza", [&] { AlteraNatureza(banco, vendaSelecionada(), atual["natureza"].texto()); }},
        {"Atualizar status de Entrega",
         [&] { AtualizaStatusDeEntrega(banco, selecionados(), atual["entrega"].texto()); },
         UsuarioTemAcesso("nOutAtAtuEntregaPed")},
        {"Reajustar Data de Entrega", [&] { TFormAt_PedDataEntrega(vendaSelecionada()).exibe(); },
         atual["posicao"].texto() == aberto},
    };
    // Each option is wrapped here, and the button that opens this menu is not. Leaving the menu
    // without a choice therefore costs no new search.
    for (OpcaoDeMenu& opcao : opcoes)
        opcao.acao = atualizando(opcao.acao);
    AbreMenuDeOpcoes("Operações", opcoes);
}

void TFormAt_PedConsulta::btnNfeClick()
{
    if (pedidoSelecionado()["posicao"].texto() == PosicaoPedido::cancelado)
        AbortaComMsg("Não é possível vincular pedido cancelado!");
    GerarNfe(BancoCentral(), vendaSelecionada(), true);
}

void TFormAt_PedConsulta::btnTrocaCliVndClick()
{
    // The result is not tested, so a refusal can only arrive as an exception, which leaves this
    // method before the form is built.
    LiberaTrocaDeClienteOuVendedor(BancoCentral(), vendaSelecionada());
    TFormVndAlteraCliVendor(vendaSelecionada()).exibe();
}

void TFormAt_PedConsulta::mFaturamentoClick()
{
    // Billing takes the rows listed, not the ones selected. External, closed and cancelled orders
    // stay out.
    const QList<int> vendas = listados({PosicaoPedido::aberto, PosicaoPedido::faturado});
    if (vendas.isEmpty())
        AbortaComMsg("Não há registro de Pedido em Aberto para Faturamento.");
    // Fewer codes than rows means that some were left out. With 10 rows of which 7 are open or
    // billed, the operator is told so and the form opens with the 7.
    if (vendas.size() < dbGrid->quantidade()) {
        Alo("Há registro de Pedidos sem ser em posição Aberto na consulta.\n"
            "Somente os Pedidos em Posição Aberto podem ser faturados.");
    }
    TFormAt_PedFaturamento(vendas).exibe();
}

void TFormAt_PedConsulta::mAlteraFilialPedExternoClick()
{
    if (pedidoSelecionado()["posicao"].texto() != PosicaoPedido::externo)
        AbortaComMsg("Alteração de filial esté disponível somente a Pedido Externo.");
    // Leaving the choice without a store gives an empty result, and the order stays as it is.
    if (const auto filial = EscolheRegistro(Dados::tFiliais, {.filtro = FiliaisDePedido()}))
        AlteraFilialPedExterno(BancoCentral(), vendaSelecionada(), (*filial)["codigo"].inteiro());
}

TFormAt_PedDataEntrega::TFormAt_PedDataEntrega(int venda)
    : TFormConfRelat2("Atualização da Data de Entrega")
    , m_venda(venda)
{
    setWindowTitle("Pedido");
    monta({EmLinha({{"Data:", edtDt}, ItemDeTela::folga()})});
}

void TFormAt_PedDataEntrega::ProcessarRelat()
{
    VerificaEdits({{edtDt, "Data de Entrega"}});
    // If this throws, conclui is not reached, so the form does not finish as though the date had
    // been changed.
    ReajustaDataDeEntrega(BancoCentral(), m_venda, edtDt->Data());
    conclui();
}
