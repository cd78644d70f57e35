/*
 * Shows one sale, loaded once into a constant m_venda, from top to bottom: header, items, tabs and
 * totals, with the buttons beside them. The data is not reloaded, so replacing an item ends the
 * form instead of refreshing it. The choice of item columns is stored in the database for later
 * openings. AbreVendaOuPedido decides whether a code opens here or in the order entry.
 */
#include "sales_list/forms/FormVndVenda.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "sales/RelatoriosDeVenda.h"
#include "sales/TelasDeVendas.h"
#include "sales_list/AlteracaoDaVenda.h"

#include <QHeaderView>

TFormVndVenda::TFormVndVenda(int venda)
    : TFormPadrao("Venda")
    , m_venda(CarregaDetalheDaVenda(BancoCentral(), venda))
{
    // An NFC-e takes the title even when there is a seller; with neither, the title given to the
    // base stays.
    if (m_venda.nfceNumero > 0)
        SetTitulo("Venda Cupom Eletrônico - Chave " + m_venda.nfceChave);
    else if (!m_venda.vendedor.isEmpty())
        SetTitulo("Venda de " + m_venda.vendedor);
    // Copies the title just chosen, so it has to come after the choice.
    setWindowTitle(lblTitle1->text());
    // Each of these adds its part to the form in turn, so the order of the calls is the order on
    // the screen.
    montaCabecalho();
    montaItens();
    montaAbas();
    montaTotais();
    montaBotoes();
    SetTamanho(980, 720);
    gridItens->setFocus();
}

QWidget* TFormVndVenda::visor(const QString& nome, const QString& texto, Qt::Alignment alinhamento)
{
    auto* novo = cria<TVisor>(nome, alinhamento);
    novo->setText(texto);
    return novo;
}

void TFormVndVenda::montaCabecalho()
{
    // A valid cancellation date is what marks the sale as cancelled. The notice goes in before the
    // fields so that it stands above them.
    if (m_venda.cancelado.isValid()) {
        auto* aviso = cria<TRotulo>("lblCancelada",
                                    "Venda Cancelada em " + FormataDataHora(m_venda.cancelado) + "."
                                        + (m_venda.motivo.isEmpty() ? QString() : "  Motivo: " + m_venda.motivo));
        aviso->setWordWrap(true);
        DefinePapel(aviso, "alerta");
        monta({aviso});
    }
    monta({
        EmLinha({{"Cliente:", visor("edtCliente", m_venda.cliente)},
                 {"Dependente:", visor("edtDependente", m_venda.dependente), 22},
                 {"Supervisor:", visor("edtSupervisor", m_venda.supervisor), 18}}),
        EmLinha({{"Código:", visor("edtCodigo", QString::number(m_venda.codigo)), 9},
                 {"Data:", visor("edtData", FormataDataHora(m_venda.data)), 18},
                 {"Condição:", visor("edtCondicao", m_venda.condicao), 9},
                 painelDoDocumento(),
                 ItemDeTela::folga()}),
    });
}

// Shows the one number that identifies the sale, in order of preference: NFC-e, then COO, then
// codOff. A sale with nfceNumero 0 and coo 1234 shows COO 1234 with its ECF data; with both at 0
// it shows codOff.
QBoxLayout* TFormVndVenda::painelDoDocumento()
{
    const auto numero = [this](const QString& rotulo, int valor) {
        return ItemDeTela(rotulo, visor("edtNumero", QString::number(valor)), 9);
    };
    if (m_venda.nfceNumero > 0)
        return EmLinha({numero("Número:", m_venda.nfceNumero),
                        {"Série:", visor("edtSerie", QString::number(m_venda.nfceSerie)), 4}});
    if (m_venda.coo > 0)
        return EmLinha({numero("COO:", m_venda.coo), {"Dados ECF:", visor("edtDadosEcf", m_venda.dadosEcf), 28}});
    return EmLinha({numero("Nº da venda:", m_venda.codOff)});
}

void TFormVndVenda::montaItens()
{
    // The headings of the auxiliary codes come from the description of the stock fields, so they
    // match the labels used there.
    const auto auxiliar = [](const QString& campo) { return DescreveCampo("estoque", campo).rotulo; };
    gridItens->DefineColunas({{"Item", &ItemVendido::ordem, 3},
                              {"Código", &ItemVendido::produto, 7},
                              {"Descrição", &ItemVendido::nome},
                              {"Situação", &ItemVendido::situacao, 7},
                              {"Unidade", &ItemVendido::un, 4},
                              {auxiliar("codaux1"), &ItemVendido::codAux1, 12},
                              {auxiliar("codaux2"), &ItemVendido::codAux2, 12},
                              {auxiliar("codaux3"), &ItemVendido::codAux3, 12},
                              {"Quantidade", &ItemVendido::quant, 9, decimaisDeQuantidade},
                              {"Descrição Lote", &ItemVendido::lote, 12},
                              {"Unitário", &ItemVendido::unitario, 9, decimaisDeUnitario},
                              {"Desc./Acrés.", &ItemVendido::descAcres, 9},
                              {"Total", &ItemVendido::total, 10}});
    gridItens->DefineLinhas(m_venda.itens);
    // The lot column is hidden when no item has a lot. That includes a sale without items, as
    // all_of is true for an empty list.
    gridItens->setColumnHidden(gridItens->colunaChamada("Descrição Lote"),
                               std::ranges::all_of(m_venda.itens, &QString::isEmpty, &ItemVendido::lote));

    // The code and the name are added to the stored choice, so they are shown at each opening
    // whatever was stored.
    const QStringList visiveis = ColunasOpcionaisDosItens(BancoCentral()) << "CODIGO"
                                                                          << "NOME";
    // Only the first column is looked up; the rest are counted from it. With Código at 1, UN falls
    // on 4 and CODAUX3 on 7, so these seven columns must stay adjacent and in this order in
    // DefineColunas above.
    int coluna = gridItens->colunaChamada("Código");
    for (const QString campo : {"CODIGO", "NOME", "SITUACAO", "UN", "CODAUX1", "CODAUX2", "CODAUX3"})
        ofereceColuna(campo, coluna++, visiveis.contains(campo));
    const Acao abreMenu = [this] {
        if (gridItens->Vazia())
            return;
        // Opens at the top left corner of the rows, with the first option active so that the
        // keyboard can be used at once.
        popCampos->popup(gridItens->viewport()->mapToGlobal(QPoint()));
        popCampos->setActiveAction(popCampos->actions().first());
    };
    // The header sends sectionClicked only while its sections are clickable, and that signal opens
    // the menu.
    gridItens->horizontalHeader()->setSectionsClickable(true);
    aoSinal(gridItens->horizontalHeader(), &QHeaderView::sectionClicked, abreMenu);
    botao("btnCtrlK", "Campos", abreMenu);
    monta({gridItens});
}

// Adds one column to the menu and puts it in its initial state. The caller must pass the column's
// position in the grid, which also gives the option its title.
void TFormVndVenda::ofereceColuna(const QString& campo, int coluna, bool visivel)
{
    const auto mostra = [this, coluna](bool mostrar) {
        gridItens->setColumnHidden(coluna, !mostrar);
        gridItens->SetColunasVisiveis(gridItens->colunasVisiveis());
    };
    QAction* opcao = popCampos->addAction(gridItens->formatos()[coluna].titulo);
    opcao->setObjectName("mField" + campo);
    opcao->setCheckable(true);
    opcao->setChecked(visivel);
    mostra(visivel);
    // triggered is not sent by setChecked, so the initial state is not written back to the
    // database. The capture is by value because campo refers to a string of the caller's loop,
    // gone by the time the user clicks.
    aoSinal(opcao, &QAction::triggered, [=] {
        mostra(opcao->isChecked());
        GravaColunaOpcionalDosItens(BancoCentral(), campo, opcao->isChecked());
    });
}

// Payments and receivables always have a tab, even when empty; cancelled items and the note get
// one only when there is something to show.
void TFormVndVenda::montaAbas()
{
    adicionaAba("gridPagamentos", "Formas de Pagamento", m_venda.pagamentos, "movpdv");
    adicionaAba("gridReceber", "Contas a Receber", m_venda.parcelas, "receber");
    if (!m_venda.itensCancelados.vazio())
        adicionaAba("gridCancelados", "Itens Cancelados", m_venda.itensCancelados, "prodcave");
    if (!m_venda.obs.isEmpty()) {
        auto* edtObs = cria<TEditMemo>("edtObs");
        edtObs->setPlainText(m_venda.obs);
        edtObs->setReadOnly(true);
        AdicionaAba(abas, "Observação", {edtObs});
    }
    // Limits the tabs to ten text lines, 160 pixels for a font 16 high, which leaves the remaining
    // height to the items.
    abas->setMaximumHeight(fontMetrics().height() * 10);
    monta({abas});
}

void TFormVndVenda::adicionaAba(const QString& nome, const QString& titulo, const Resultado& linhas,
                                const QString& tabela)
{
    auto* grade = cria<TGradeConsulta>(nome);
    DescricoesDeCampos campos = DescreveCampos(linhas, tabela);
    for (DescricaoCampo& campo : campos) {
        // The widths have to be set before DefineCampos, which takes the list over by move.
        if (campo.nome == "motivo" || campo.nome == "operador" || campo.nome == "docto")
            campo.largura = 0;
    }
    grade->DefineCampos(std::move(campos));
    grade->DefineLinhas(linhas);
    AdicionaAba(abas, titulo, {grade});
}

// The item sums are worked out by m_venda and not from the grid, so hidden columns have no effect
// on them.
void TFormVndVenda::montaTotais()
{
    const auto valor = [this](const QString& nome, Currency quanto) {
        return visor(nome, CurrToStr2(quanto), Qt::AlignRight);
    };
    QWidget* total = valor("edtTotal", m_venda.total);
    DefinePapel(total, "destaque");
    monta({EmLinha({ItemDeTela::folga(),
                    {"Total Itens:", valor("edtTotalItens", m_venda.totalItens()), 14},
                    {"Desc./Acrés. Itens:", valor("edtDescAcresItens", m_venda.descAcresItens()), 14},
                    {"Desc./Acrés.:", valor("edtDescAcres", m_venda.descAcres), 14},
                    {"Total:", total, 14}})});
}

void TFormVndVenda::montaBotoes()
{
    if (m_venda.permiteSubstituirItem()) {
        botao("btnF3", "Substituir ítem", [this] {
            // The current row is tested before it is dereferenced, as the grid may have none.
            // After a replacement the form ends, since m_venda still holds the old item; opened
            // from the sales list, it then returns to executaEAtualiza, which reloads the grid.
            if (gridItens->atual() && SolicitaSubstituicaoDeItem(BancoCentral(), m_venda.codigo, *gridItens->atual()))
                conclui();
        });
    }
    if (m_venda.pagaComCartao()) {
        botao(
            "btnCartao", "Detalhes Cartão",
            [this] {
                MostraConsultaPequena(CartoesDaVenda(BancoCentral(), m_venda.codigo), "Detalhes de vendas em Cartão.");
            },
            Qt::Key_F4);
    }
    botaoDeSaida("btnPrint", "Imprimir", [this] { ImprimeImagemVenda(BancoCentral(), m_venda.codigo); });
    botaoFechar();
}

// Takes any sale code, so callers need not know which kind it is. Both the sales list and the
// registered TelaVendaOuPedido request come through here.
void AbreVendaOuPedido(int venda)
{
    if (VendaEhPedido(BancoCentral(), venda))
        AbreTela(TelaLancamentoPedido{venda});
    else
        TFormVndVenda(venda).exibe();
}
