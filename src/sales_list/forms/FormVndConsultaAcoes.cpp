// What the sales list does with the rows found.

#include "core/Configuracao.h"
#include "core/MenuDeOpcoes.h"
#include "core/Sessao.h"
#include "finance/Duplicata.h"
#include "sales/RelatoriosDeVenda.h"
#include "sales/TelasDeVendas.h"
#include "sales/dav/RelatoriosDeDavs.h"
#include "sales_list/CancelamentoNaRetaguarda.h"
#include "sales_list/NFeDeVendas.h"
#include "sales_list/RelatoriosDaLista.h"
#include "sales_list/forms/FormVndAlteraCliVendor.h"
#include "sales_list/forms/FormVndConsulta.h"
#include "sales_list/forms/FormVndEntregaEcf.h"
#include "sales_list/forms/FormVndVenda.h"

#include <QClipboard>
#include <QGuiApplication>

// Buttons are made once, according to the user's permissions and the settings at that moment, so a
// permission granted later shows only when the form is opened again.
void TFormVndConsulta::montaAcoes()
{
    const Acao visualiza = [this] {
        // The code is read outside executaEAtualiza, so a selection that is refused ends the
        // action before any work or reload. The other actions on a single sale keep the same
        // order.
        const int venda = codigoSelecionado();
        executaEAtualiza([&] { AbreVendaOuPedido(venda); });
    };
    acao("btnF6", "Visualizar", Qt::Key_F6, {}, visualiza);
    aoEscolher(dbGrid, visualiza);
    acao("btnImprimir", "Reimprimir", Qt::Key_F7, "Comprovantes/Reimpressão", [this] { btnImprimirClick(); });
    acao("btnCancelar", "Cancelar", Qt::Key_F3, {}, [this] {
        const int venda = codigoSelecionado();
        executaEAtualiza([&] { CancelaVendaNaRetaguarda(BancoCentral(), m_nfce, venda); });
    });
    montaAcoesDeNFCe();
    if (UsuarioTemAcesso("nPrintPermListAnaliticaVendas"))
        acao("btnAnalitico", "Analítico", Qt::Key_F8, "Listagem analítica das vendas.",
             [this] { btnAnaliticoClick(); });
    if (UsuarioTemAcesso("nOutTrocaVendorVnd")) {
        acao("btnTrocaCli", "Cliente/Vendedor", Qt::Key_F9, "Permite o ajuste do Cliente/Vendedor.", [this] {
            // The grid is reloaded however the dialog was closed, saved or not.
            TFormVndAlteraCliVendor(codigoSelecionado()).exibe();
            refreshInterno();
        });
    }
    if (PodeVerCustosDoDav()) {
        // Uses the grid's current row and not the selection, so having several rows selected does
        // not stop this report.
        acao("btnRelatdeCustos", "Custos", Qt::Key_F10, "Relatório de Comparativo de Custo da Venda.",
             [this] { RelatCustosDaVenda(BancoCentral(), (*dbGrid->atual())["codigo"].inteiro()); });
    }
    // Needs both the setting and the permission; either one missing leaves the button out.
    if (ConfigLigada("Ecf_Entrega") && UsuarioTemAcesso("nVndEntregasPdv"))
        poeNoTitulo(acao("btnEntrega", "Entrega", Qt::CTRL | Qt::Key_E, "Visualização dos dados para entrega.",
                         [this] { btnEntregaClick(); }));
    if (CodUsuarioLogado() == 1) {
        // Works on every row the grid holds, selected or not, so the last search decides how much
        // is rebuilt.
        poeNoTitulo(acao("btnRefazLivroSaida", "Livro de Saída", Qt::CTRL | Qt::Key_L,
                         "Recompor Livro de Saída dos registros NFC-e (Sem verificação do Status).",
                         [this] { executaEAtualiza([this] { m_nfce.RefazLivroSaida(dbGrid->linhas()); }); }));
    }
    poeNoTitulo(
        acao("btnNfe", "NF-e", Qt::CTRL | Qt::Key_N, "Vincular venda a Nota Fiscal.", [this] { btnNfeClick(); }));
    // This form does not create the button, so it is looked up by object name. The name here must
    // match, because findChild gives null when nothing is found.
    if (!UsuarioTemAcesso("nPrintPermConsultaVenda"))
        findChild<QWidget*>("btnPrint")->hide();
}

void TFormVndConsulta::montaAcoesDeNFCe()
{
    if (!m_usaNFCe)
        return;
    acao("btnOperacoesNFCe", "NFC-e", Qt::Key_F4, "Operações destinadas a NFC-e.", [this] { btnOperacoesNFCeClick(); });
    acao("btnAtuStatusNFCe", "Atualizar Status", Qt::Key_F5, "Atualiza o Status dos registros NFC-e",
         [this] { btnAtuStatusNFCeClick(); });
}

// Drops the row that botaoDaLinha hands over, because the actions read the selection themselves
// and several may be selected. The button is returned so that the caller can move it to the title
// with poeNoTitulo.
TBotao* TFormVndConsulta::acao(const QString& nome, const QString& rotulo, QKeyCombination tecla, const QString& dica,
                               Acao faz)
{
    TBotao* novoBotao = botaoDaLinha(
        nome, rotulo, [faz = std::move(faz)](const Linha&) { faz(); }, tecla);
    novoBotao->setToolTip(dica);
    return novoBotao;
}

std::vector<Linha> TFormVndConsulta::vendasSelecionadas() const
{
    std::vector<Linha> vendas = dbGrid->selecionadas();
    if (vendas.empty())
        AbortaComMsg("Selecione pelo menos uma venda da lista.");
    return vendas;
}

Linha TFormVndConsulta::vendaSelecionada() const
{
    // vendasSelecionadas has already refused an empty selection, which is what makes front() below
    // valid.
    const std::vector<Linha> vendas = vendasSelecionadas();
    if (vendas.size() > 1)
        AbortaComMsg("Para esta função selecione apenas uma venda.");
    return vendas.front();
}

void TFormVndConsulta::executaEAtualiza(const Acao& trabalho)
{
    Protege(trabalho);
    // The reload needs the database; after a job that failed by losing the connection it would
    // only fail in its turn.
    if (BancoCentral().conectado()) {
        refreshInterno();
        mostraPendentes();
    }
}

// Each option reads the selection when it is chosen, so the menu opens even with nothing selected.
// The last two options depend on their settings.
void TFormVndConsulta::btnImprimirClick()
{
    Banco& banco = BancoCentral();
    AbreMenuDeOpcoes("Comprovantes/Reimpressão",
                     {{"Venda", [&] { ImprimeImagemVenda(banco, codigoSelecionado()); }},
                      {"DANFE NFC-e", [&] { m_nfce.VisualizaDanfce(vendaSelecionada()["chv_nfe"].texto()); }},
                      {"Carnê", [&] { ImprimeCarneDaVenda(banco, codigoSelecionado()); }, tConfig::EcfEmitirCarne()},
                      {"Duplicata", [&] { ImprimeDuplicataVenda(banco, codigoSelecionado(), true); },
                       tConfig::EcfEmitirDuplicata()}});
}

void TFormVndConsulta::btnAnaliticoClick()
{
    // The rows follow m_pesquisado, so filters changed since the last search do not alter which
    // sales are listed.
    RelatAnaliticoDeVendas(BancoCentral(), m_pesquisado,
                           "Listagem Analítica de Vendas entre " + edtDt1->text() + " e " + edtDt2->text() + " - Sit. "
                               + boxPosicao->currentText() + " - Filtro: " + boxFiltro->currentText() + " "
                               + alvoDoFiltro("."));
}

void TFormVndConsulta::btnEntregaClick()
{
    const Linha venda = vendaSelecionada();
    // A cancelled sale is refused before the dialog opens, although the dialog itself could show
    // one read-only.
    if (!venda["cancelado"].nulo())
        AbortaComMsg("A venda está cancelada!");
    TFormVndEntregaEcf(venda["codigo"].inteiro()).exibe();
    refreshInterno();
}

void TFormVndConsulta::btnNfeClick()
{
    // All the codes are gathered first, so an empty selection stops here. The request then goes
    // through AbreTela to the handler registered for TelaNFeDeVendas, which issues the NF-e for
    // these sales together.
    TelaNFeDeVendas pedido;
    for (const Linha& venda : vendasSelecionadas())
        pedido.vendas << venda["codigo"].inteiro();
    executaEAtualiza([&] { AbreTela(pedido); });
}

// The options on a note need exactly one selected sale. The CSV needs no selection, as it takes
// the period of the last search.
void TFormVndConsulta::btnOperacoesNFCeClick()
{
    AbreMenuDeOpcoes(
        "Operações destinadas a NFC-e.",
        {{"Copiar chave NFC-e",
          [this] { QGuiApplication::clipboard()->setText(vendaSelecionada()["chv_nfe"].texto()); }},
         {"Processar NFC-e", [this] { popUpProcessarNFCe(codigoSelecionado()); }},
         {"Inutilização de venda", [this] { popUpInutilizarNFCe(codigoSelecionado()); }},
         {"Cancelamento NFC-e", [this] { popUpCancelarNFCe(codigoSelecionado()); }},
         {"Gerar CSV de XML", [this] { GeraCsvDeXmls(BancoCentral(), m_pesquisado.inicio, m_pesquisado.fim); }}});
}

// Covers all the rows in the grid, not just the selected ones; popUpProcessarNFCe does the same
// for a single sale.
void TFormVndConsulta::btnAtuStatusNFCeClick()
{
    if (PerguntaSimNao("Este comando atualiza o Status dos registros NFC-e em consulta.\nDeseja continuar?"))
        executaEAtualiza([this] { m_nfce.AtuStatusNFCe(dbGrid->linhas()); });
}

// The caller has already resolved the selection to a code, so the question is asked only when
// there is one sale to process.
void TFormVndConsulta::popUpProcessarNFCe(int venda)
{
    if (PerguntaSimNao("Este comando processará a NFC-e selecionada.\nDeseja continuar?"))
        executaEAtualiza([&] { m_nfce.AtuStatusNFCe(venda); });
}

// The supervisor is demanded outside executaEAtualiza, so a refusal ends here without reloading
// the list. The warning about a sale without a document is given only when CancelarNFCe reports
// success, since only then has the sale lost its note.
void TFormVndConsulta::popUpCancelarNFCe(int venda)
{
    ExigeSupervisorDoCancelamentoDaNFCe(BancoCentral(), venda);
    executaEAtualiza([&] {
        if (m_nfce.CancelarNFCe(venda))
            AvisaVendasSemDocumento(BancoCentral(), {venda});
    });
}

// Follows the pattern of popUpCancelarNFCe: confirmation comes before the protected job, and the
// warning comes only if the number was really voided.
void TFormVndConsulta::popUpInutilizarNFCe(int venda)
{
    ConfirmaInutilizacaoDaNFCe(BancoCentral(), venda);
    executaEAtualiza([&] {
        if (m_nfce.InutilizarNFCe(venda))
            AvisaVendasSemDocumento(BancoCentral(), {venda});
    });
}
