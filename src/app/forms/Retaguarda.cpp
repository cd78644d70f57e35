/*
 * Builds the back-office menus of the main form and registers the screens they open. Each entry
 * carries a request for a screen, and the request is looked up in the register rather than tied to
 * the module that draws it. An entry whose screen is not registered gets an empty action and is
 * removed before the menu reaches the form. Registration must therefore come first. Some entries
 * also carry a condition, passed as a function, on which they are offered.
 */
#include "app/forms/Retaguarda.h"

#include "billing/forms/RegistroDeTelas.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "finance/Telas.h"
#include "finance/TelasDoMenu.h"
#include "fiscal_files/forms/RegistroDeTelas.h"
#include "labels/forms/RegistroDeTelas.h"
#include "movements/forms/RegistroDeTelas.h"
#include "nfe/forms/RegistroDeTelas.h"
#include "pos/forms/FormPrin.h"
#include "pos/forms/TelasDoPdv.h"
#include "products/forms/RegistroDeTelas.h"
#include "purchasing/forms/RegistroDeTelas.h"
#include "sales/TelasDeVendas.h"
#include "sales_list/forms/RegistroDeTelas.h"
#include "stock/ProdutoAtual.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeEstoque.h"
#include "stock/TelasDeEtiquetas.h"
#include "stock/TelasDeMovimentacao.h"
#include "stock/TelasDeProdutos.h"

namespace {

using Entrada = TFormPrin::EntradaDaRetaguarda;
using Acao = std::function<void()>;

// One drop-down of the menu: its object name, its visible caption and its entries in the order
// shown.
struct Submenu {
    QString nome;
    QString legenda;
    std::vector<Entrada> entradas;
};

/// Nothing while nobody has registered the screen.
template <class Pedido>
Acao abre(Pedido pedido = {})
{
    // The empty action is the mark by which MontaRetaguarda removes the entry. The test runs while
    // the menu is built, so a screen registered later does not bring its entry back. The request
    // is captured by copy and opened anew at each click.
    return TelaRegistrada<Pedido>() ? Acao([pedido] { AbreTela(pedido); }) : Acao();
}

// Opens the product search just for looking, without the button to select. As a plain function it
// is never empty, so this entry stays whatever screens are registered.
void consultaEstoque()
{
    est_PesquisaProduto(BancoCentral(), {.mostraSelecionar = false});
}

// Passed to the entries as a function and not as a value, so the setting is read when the
// condition is asked for.
bool comServicos()
{
    return tConfig::ServCtrl() != 0;
}

/// The letter after "&" is the entry's key, and is its own within the submenu.
std::vector<Submenu> submenus()
{
    using enum TipoFinanc;
    // The configured name goes into captions where "&" marks the shortcut key, so it is doubled:
    // "Corte & Costura" becomes "Corte && Costura", which is shown with a single "&" and takes no
    // key. The replacement works on a copy. The name is read when the menu is built, and so is the
    // store's code in the item history entry below.
    const QString itensSe = QString(tConfig::NomeItensSe()).replace("&", "&&");
    // One condition shared by the whole finance submenu.
    const auto financeiro = PermiteCadastroCliente;
    // clang-format off
    return {
        {"menuProdutos", "&Produtos", {
            {"mCadastroProdutos", "Cadastro de &Produtos", abre<TelaCadastroProduto>()},
            {"mPrecificacaoAvulsa", "Precificação &Avulsa", abre<TelaPrecificacaoAvulsa>()},
            {"mEtiquetas", "&Etiquetas", abre<TelaMenuEtiquetas>()},
            {"mHistoricoItem", "&Histórico do Item", abre(TelaHistoricoEstoque{.filial = CodFilialAtual()})},
            {"mEstatisticaItem", "E&statística do Item", abre<TelaEstatisticaItem>()},
        }},
        {"menuEstoque", "&Estoque", {
            {"mProdutos", "Consulta de &Estoque", consultaEstoque},
            {"mMovInterna", "&Movimentação Interna", abre<TelaMovInterna>()},
            {"mAbrirMovInterna", "&Abrir Movimentação Interna", abre<TelaAbreMovInterna>()},
            {"mBalanco", "&Balanço", abre<TelaBalanco>(), PermiteCadastroEstoque},
            {"mOrdemProducao", "&Ordem de Produção", abre<TelaOrdemProducao>()},
            {"mConsignacao", "&Consignação", abre<TelaConsignacao>()},
            {"mTransferencia", "&Transferência de Estoque", abre<TelaTransferencia>(), tConfig::EstEstoqueDeposito},
        }},
        {"menuCompras", "&Compras", {
            {"mRecebimentoCompras", "&Recebimento de Compras", abre<TelaRecebimentoCompra>()},
            {"mComprasEmAberto", "Compras em &Aberto", abre<TelaComprasEmAberto>()},
            {"mHistoricoCustos", "&Histórico de Custos", abre<TelaHistoricoCustos>()},
        }},
        {"menuVendas", "&Vendas", {
            {"mClientes", "&Clientes", abre<TelaCadastroCliente>()},
            {"mConsultaVendas", "Consulta de &Vendas", abre<TelaConsultaVendas>()},
            {"mPedidosVenda", "&Pedidos de Venda", abre<TelaConsultaPedidos>()},
            {"mConsultaDav", "&DAV", abre<TelaConsultaDav>()},
            {"mItensSe", "C&adastro de " + itensSe, abre<TelaCadastroItemSe>(), comServicos},
            {"mTiposItemSe", "&Tipos de " + itensSe, abre<TelaCadastroItemSeTipo>(), comServicos},
        }},
        {"menuFinanceiro", "&Financeiro", {
            {"mExtratoReceber", "&Extrato a Receber", abre(TelaExtratoPorCodigo{Receber}), financeiro},
            {"mQuitacaoReceber", "Quitação a &Receber", abre(TelaQuitacaoEmLote{Receber}), financeiro},
            {"mAvulsoReceber", "&Lançamento Avulso a Receber", abre(TelaLancamentoAvulso{Receber}), financeiro},
            {"mExtratoPagar", "E&xtrato a Pagar", abre(TelaExtratoPorCodigo{Pagar}), financeiro},
            {"mQuitacaoPagar", "Quitação a &Pagar", abre(TelaQuitacaoEmLote{Pagar}), financeiro},
            {"mAvulsoPagar", "Lançamento &Avulso a Pagar", abre(TelaLancamentoAvulso{Pagar}), financeiro},
            {"mArquivosGerenciais", "Arquivos &Gerenciais", abre<TelaArquivosGerenciais>(), financeiro},
        }},
        {"menuFiscal", "F&iscal", {
            {"mNotasFiscais", "&Notas Fiscais", abre<TelaConsultaNotasFiscais>()},
            {"mSintegra", "S&integra", abre<TelaSintegra>()},
            {"mSped", "&SPED", abre<TelaSped>()},
        }},
    };
    // clang-format on
}

// A switch rather than a screen: each click inverts multiAnalise in the session, and the mark
// reads that same field, so the two cannot disagree. It is offered only when there are several
// stores and the logged-in user has the right, which is what "--all-stores" of the admin program
// sets.
Entrada multiAnalises()
{
    return {.nome = "mMultiAnalises",
            .legenda = "&Multi-Análises",
            .acao = [] { SessaoAtual().multiAnalise = !SessaoAtual().multiAnalise; },
            .oferecida = [] { return MultiLojas() && SessaoAtual().usuario.multiAnalise; },
            .marcada = [] { return SessaoAtual().multiAnalise; }};
}

} // namespace

// Call it once at start-up, before MontaRetaguarda, which tests the register while it builds the
// entries.
void RegistraTodasAsTelas()
{
    RegistraTelasDoPdv();
    RegistraTelasDaListaDeVendas();
    RegistraTelasDeProdutos();
    RegistraTelasDeEtiquetas();
    RegistraTelasDosArquivosFiscais();
    RegistraTelasDeNotasFiscais();
    RegistraTelasDeCompras();
    RegistraTelasDeMovimentacao();
    RegistraTelasDeFaturamento();
}

void MontaRetaguarda(TFormPrin& formPrin)
{
    // The list is a temporary that lives as long as the loop, so its entries can be bound by
    // reference and cut in place.
    for (auto& [nome, legenda, entradas] : submenus()) {
        // For example, with no screen registered for SPED, "Fiscal" keeps the other two entries,
        // in their order.
        std::erase_if(entradas, [](const Entrada& entrada) { return !entrada.acao; });
        // The submenu is handed over even if no entry was left in it.
        formPrin.acrescentaRetaguarda(nome, legenda, entradas);
    }
    // Added last and by itself, outside the submenus, so it does not pass through the filter
    // above; its action is always set.
    formPrin.acrescentaRetaguarda(multiAnalises());
}
