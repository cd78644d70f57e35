/*
 * Offers the price queries opened during an order: the price table, a customer's latest prices for
 * one product and the items already sold to a customer. In the price table the controls are the
 * only state of the search: filtro() turns them into a FiltroDaTabela for both the listing and the
 * grouped reports. The two functions that open a list return the chosen product's code, with 0 for
 * none. BuscaProduto is the shared way to turn a typed code or barcode into a product.
 */
#include "sales/forms/pedido/ConsultasDePreco.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "sales/pedido/Pedidos.h"
#include "stock/Produtos.h"
#include "stock/TelasDeProdutos.h"

namespace {

using Por = FiltroDaTabela::Por;

// The field must be present in campos, since the search result is dereferenced directly.
DescricaoCampo& campoChamado(DescricoesDeCampos& campos, const QString& nome)
{
    return *std::ranges::find(campos, nome, &DescricaoCampo::nome);
}

} // namespace

TFormAt_TabelaPreco::TFormAt_TabelaPreco(int produto)
    : TFormConsultaModulos("Tabela de Preços")
{
    setWindowTitle("Consulta");
    posicaoCampos.setId("AT_PRECO");
    DesativarUltDados();
    // filtro() casts the index of boxOp to Por, so the options must stand in the order of that
    // enum. This one is optional and is added at the end, where its absence shifts no other.
    if (tConfig::EstInfoFabricItem())
        boxOp->addItem("Fornec./Fabric.");
    montaFiltros({
        EmLinha({{"Estoque:", boxEstoque, 11},
                 {"Opções de Filtro:", boxOp, 17},
                 {"Código:", edtCodigo},
                 {" ", edtNome},
                 {"Descrição:", edtDescricao}}),
        EmLinha({boxAlterados, boxSaldo}),
    });
    botaoDaLinha(
        "btnEditar", "Editar Produto",
        [this](const Linha& linha) {
            AbreTela(TelaCadastroProduto{linha["codigo"].inteiro()});
            // Queries again so that the list shows what was changed in the product's form.
            refreshInterno();
        },
        Qt::Key_F4)
        ->setToolTip("Editar cadastro do produto.");
    // Whoever may not register products may not price them either.
    if (PermiteCadastroEstoque()) {
        botaoDaLinha(
            "btnTabPreco", "Tabela de Preço",
            [this](const Linha& linha) {
                AbreTela(TelaPrecosPorTabela{linha["codigo"].inteiro()});
                refreshInterno();
            },
            Qt::Key_F5)
            ->setToolTip("Alterar Tabela de Preço do produto.");
    }
    aoMudar(boxOp, [this] { boxOpClick(); });
    aoSair(edtCodigo, [this] { edtCodigoExit(); });

    boxOp->setCurrentIndex(int(produto > 0 ? Por::Codigo : Por::Nenhum));
    // Called directly because setCurrentIndex signals nothing when the index is already the one
    // asked for. The code is set afterwards, as this call clears the fields.
    boxOpClick();
    edtCodigo->SetInteiro(produto);
    if (produto > 0)
        PreencheBusca(Dados::tEstoque, {{"codigo", edtCodigo}, {"nome", edtNome}});
}

// Reads the controls anew at each call. Both combo boxes are cast by index, so their options must
// follow the order of the enums.
FiltroDaTabela TFormAt_TabelaPreco::filtro() const
{
    return {.por = Por(boxOp->currentIndex()),
            .codigo = edtCodigo->inteiro(),
            .descricao = edtDescricao->texto(),
            .saldo = FiltroDaTabela::Saldo(boxEstoque->currentIndex()),
            .alterados = boxAlterados->isChecked(),
            .comSaldo = boxSaldo->isChecked()};
}

// One code field serves several filters, so it takes the chosen option as its label. It is hidden
// when there is no filter or when the search is by description.
void TFormAt_TabelaPreco::boxOpClick()
{
    const Por por = filtro().por;
    LimparCampos();
    RotuloDe(edtCodigo)->setText(boxOp->currentText() + ":");
    AcessarVisible({edtCodigo, edtNome}, por != Por::Nenhum && por != Por::Descricao);
    edtDescricao->setVisible(por == Por::Descricao);
}

// The chosen filter decides which table the code belongs to. Suppliers are people narrowed by a
// filter; what is neither supplier, group nor subgroup is looked up as a product.
void TFormAt_TabelaPreco::edtCodigoExit()
{
    const Por por = filtro().por;
    const DestinosDeBusca destinos{{"codigo", edtCodigo}, {"nome", edtNome}};
    if (por == Por::Fornecedor)
        SQL_Browser(Dados::tPessoa, destinos, {.filtro = FornecedoresEFabricantes()});
    else
        SQL_Browser(por == Por::Grupo          ? Dados::tGrupo
                        : por == Por::Subgrupo ? Dados::tSubgrupo
                                               : Dados::tEstoque,
                    destinos);
}

void TFormAt_TabelaPreco::btnPesquisarClick()
{
    VerificaEdits({{edtCodigo, "Código"}, edtDescricao});
    // The filter is read inside the lambda, so each run uses the fields as they stand then. An
    // empty result is refused only if no result is on screen yet; otherwise it replaces the list,
    // as may happen on a refresh.
    ConsultaSQL([this] {
        const Resultado precos = TabelaDePrecos(BancoCentral(), filtro());
        if (precos.vazio() && !exibindoResultado())
            AbortaComMsg("Registro não encontrado!");
        return precos;
    });
}

void TFormAt_TabelaPreco::descreveCampos(DescricoesDeCampos& campos)
{
    DescreveTabelaDePrecos(BancoCentral(), campos);
}

// With no current row the choice is 0.
void TFormAt_TabelaPreco::novo()
{
    m_escolhido = dbGrid->atual() ? (*dbGrid->atual())["codigo"].inteiro() : 0;
}

// The first option prints the listing on screen, while the others run a grouped report with the
// current filter. The supplier option exists only when the setting is on, and it must stay last
// because the code compares positions.
void TFormAt_TabelaPreco::btnPrintClick()
{
    QStringList opcoes{"1. Nenhum", "2. Agrupado por Subgrupo"};
    if (tConfig::EstInfoFabricItem())
        opcoes << "3. Agrupado por Fornecedor/Fabricante";
    const auto opcao = EscolheOpcao({.titulo = "Opções para Emissão da Tabela de Preços", .opcoes = opcoes});
    if (!opcao)
        AbortaComMsg("Solicitação cancelada pelo usuário.");
    // Blank fields leave extra spaces when joined, and simplified() removes them. With code 12 and
    // no name or description, the text would otherwise end in two spaces.
    tituloRelatorio = QStringList{"Tabela de Preços - Filtro: " + boxOp->currentText(), edtCodigo->texto(),
                                  edtNome->text(), edtDescricao->texto()}
                          .join(u' ')
                          .simplified();
    const StatusEmCurso status("Aguarde, gerando relatório...");
    if (opcao->indice == 0)
        return RelatorioDataSet(tituloRelatorio, listagemImpressa(), LojaNoTitulo::Atual);
    RelatTabelaDePrecos(BancoCentral(), filtro(),
                        opcao->indice == 1 ? GrupoDaTabela::Subgrupo : GrupoDaTabela::Fornecedor, tituloRelatorio);
}

TFormAt_ConsultaUltPrecoItem::TFormAt_ConsultaUltPrecoItem(const tve_Pessoa& cliente, int produto)
    : TFormPadrao("Últimas Negociações por Item", cliente.nome)
    , m_cliente(cliente)
{
    monta({EmLinha({{"Código:", edtCodProd, 15},
                    {"Descrição:", edtNomeProd},
                    criaBotao(
                        "btnPesquisar", "Pesquisar", [this] { btnPesquisarClick(); }, Qt::CTRL | Qt::Key_F)}),
           dbGrid});
    botaoDeSaida(
        "btnOK", "Imprimir", [this] { btnOKClick(); }, Qt::CTRL | Qt::Key_P);
    botaoFechar();
    aoSair(edtCodProd, [this] { BuscaProduto(edtCodProd, edtNomeProd); });
    edtCodProd->SetInteiro(produto);
    if (produto > 0)
        PreencheBusca(Dados::tEstoque, {{"codigo", edtCodProd}, {"nome", edtNomeProd}});
    SetTamanho(780, 500);
}

// The field being edited is validated first, because the shortcut can start the search without the
// focus leaving it.
void TFormAt_ConsultaUltPrecoItem::btnPesquisarClick()
{
    validaCampoEmEdicao();
    Foca(edtCodProd);
    VerificaEdits({edtCodProd});
    const StatusEmCurso status("Aguarde...");
    const Resultado precos = UltimosPrecosDoItem(BancoCentral(), m_cliente.codigo, edtCodProd->inteiro());
    dbGrid->DefineCampos({{"codigo", "Pedido", 8},
                          {"data", "Data", 18},
                          {"vendedor", "Vendedor"},
                          {"quant", "Quantidade", 11, 3},
                          {"unitario", "Unitário", 11}});
    // The grid is filled before the test for an empty result, so the rows of an earlier product do
    // not remain under the new code.
    dbGrid->DefineLinhas(precos);
    if (precos.vazio())
        AbortaComMsg("Registro não encontrado.");
    // Kept for the report's title, since the code may be changed after the search and the title
    // must name the product listed.
    m_produtoListado = edtCodProd->texto() + "." + edtNomeProd->text();
    dbGrid->setFocus();
}

void TFormAt_ConsultaUltPrecoItem::btnOKClick()
{
    if (!dbGrid->Vazia())
        RelatorioDataSet("Últimos Preços de " + m_produtoListado + "\n" + m_cliente.nome, ListagemDaGrade(*dbGrid),
                         LojaNoTitulo::Nenhuma);
}

int ConsultaTabelaPreco(int produto)
{
    TFormAt_TabelaPreco tabela(produto);
    tabela.exibe();
    return tabela.produto();
}

// Returns the code of the item chosen from the list, or 0 if none was. The customer without a
// registration is turned away before the query.
int ItensVendidosCliente(const tve_Pessoa& cliente)
{
    // His are all the sales ever made without a customer.
    if (cliente.codigo == consumidorSemCadastro)
        AbortaComMsg("Registro não encontrado.");
    const Resultado itens = ConsultaItensVendidos(BancoCentral(), cliente.codigo);
    DescricoesDeCampos campos = DescreveCampos(itens, "razaloja");
    campoChamado(campos, "ultvenda").rotulo = "Última Venda";
    campoChamado(campos, "ultimo_custo").rotulo = "Último Custo";
    // So that the last column stays inside the window.
    for (const auto& [campo, largura] : {std::pair{"codigo", 5}, {"data", 15}, {"quant", 8}, {"unitario", 8}})
        campoChamado(campos, campo).largura = largura;
    const auto escolhido = MostraConsulta(itens, "Relação de Itens Vendidos a:  " + cliente.nome, std::move(campos));
    return escolhido ? (*escolhido)["codigo"].inteiro() : 0;
}

// Text of more than six characters is taken for a barcode: 1234567 is replaced by the code of the
// product found, or by 0, while 123456 is used as a code. The search below runs in both cases and
// brings the name.
void BuscaProduto(TAlignEdit* codigo, TVisor* nome)
{
    if (codigo->texto().size() > 6) {
        const auto produto = est_PegaProduto(BancoCentral(), {.codBarras = codigo->texto()});
        codigo->SetInteiro(produto ? produto->codigo : 0);
    }
    SQL_Browser(Dados::tEstoque, {{"codigo", codigo}, {"nome", nome}});
}
