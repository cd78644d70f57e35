/*
 * Builds the fiscal menu as a column of buttons and runs what they stand for. Each button pairs
 * what it needs, the printer or the server, with an action that answers whether the menu closes;
 * the helpers below make the common kinds of action. The printer is checked once, when the form is
 * shown, and the server at each click that needs it.
 */
#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"

#include "core/Configuracao.h"
#include "core/forms/Estilo.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/forms/FormPaf_Estoque.h"
#include "fiscal_devices/forms/FormPaf_ParametrosComando.h"
#include "fiscal_devices/paf/ArquivosDeProdutos.h"
#include "fiscal_devices/paf/RelatoriosPaf.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

#include <QApplication>

namespace {

using Opcao = std::function<bool()>;

// The menu closes whether the user confirms or declines. A failed print ends the operation in
// `ExigeImpresso`, before the answer is reached.
Opcao imprime(Caixa& caixa, const QString& pergunta, bool (*documento)(Caixa&))
{
    // The action outlives this call, so the question is copied, while the till is held by
    // reference and must outlive the menu.
    return [=, &caixa] {
        if (PerguntaSimNao(pergunta))
            ExigeImpresso(documento(caixa));
        return true;
    };
}

Opcao le(Caixa& caixa, ComandoFiscal comando)
{
    return [=, &caixa] {
        AbreParametrosComando(caixa, comando);
        return true;
    };
}

// Whether the menu closes is settled when the button is made, not by how the dialog ended.
template <class Dialogo>
Opcao abre(Caixa& caixa, bool fechaOMenu = true)
{
    return [=, &caixa] {
        Dialogo{caixa}.exibe();
        return fechaOMenu;
    };
}

bool avisaDoIndiceTecnico()
{
    MsgAtencao(
        "Este PAF-ECF não executa funções de baixa de estoque com base em índices técnicos de produção, não podendo ser utilizado por estabelecimento que necessite deste recurso.");
    return false;
}

} // namespace

TFormPaf_MenuFiscal::TFormPaf_MenuFiscal(Caixa& caixa, Origem origem)
    : TFormPadrao("PAF - Menu Fiscal")
    , m_caixa(caixa)
    , m_origem(origem)
{
    m_opcoes->setSpacing(4);
    criaOpcoes();
    DefinePapel(lblFabricante, "dica");
    DefinePapel(lblSerial, "dica");
    monta({EmLinha({lblFabricante, ItemDeTela::folga(), lblSerial}), m_opcoes});
    botaoFechar();
    setMinimumWidth(360);
}

// The order of the calls sets the shortcut letters as well as the layout, so an option put in the
// middle shifts the letters of those after it.
void TFormPaf_MenuFiscal::criaOpcoes()
{
    const QString identificacao = "Confirma emissão da Identificação do PAF-ECF ?";
    opcao("btnLX", "LX", Impressora, imprime(m_caixa, "Confirma emissão da \"Leitura X\" ?", LeituraXEcf))
        ->setToolTip("Leitura X");
    opcao("btnLMFC", "LMFC", Impressora, le(m_caixa, ComandoFiscal::LMFC))
        ->setToolTip("Leitura Memória Fiscal Completa");
    opcao("btnEspelhoMFD", "Espelho MFD", Impressora, le(m_caixa, ComandoFiscal::EspelhoMFD));
    opcao("btnArqMFD", "Arq. MFD", Impressora, le(m_caixa, ComandoFiscal::ArqMFD));
    // Declining answers false and leaves the menu open, unlike the options made by `imprime`.
    opcao("btnTabProd", "Tab. Prod.", Servidor, [this] {
        return PerguntaSimNao("Confirma geração do arquivo eletrônico de Tabela de Mercadoria e Serviços?")
            && GeraArquivoTabProd(m_caixa.banco);
    });
    opcao("btnEstoque", "Estoque", Servidor, abre<TFormPaf_Estoque>(m_caixa));
    opcao("btnMovtoEcf", "Movimento por Ecf", Servidor, abre<TFormPAF_MovimentoPorEcf>(m_caixa));
    opcao("btnMeiosPagto", "Meios de Pagto.", Impressora | Servidor, abre<TFormPaf_MeiosPagto>(m_caixa));
    opcao("btnIdPafEcf", "Identificação do PAF-ECF", Impressora,
          imprime(m_caixa, identificacao, ImprimeIdentificacaoPaf));
    opcao("btnLMFS", "LMFS", Impressora, le(m_caixa, ComandoFiscal::LMFS))
        ->setToolTip("Leitura Memória Fiscal Simplificada");
    opcao("btnVendaPorPeriodo", "Vendas por Período", Servidor, abre<TFormPaf_VendasPorPeriodo>(m_caixa, false));
    opcao("btnIndiceTecProd", "Tab. Índice Técnico de Produção", Nada, avisaDoIndiceTecnico);
    // Without this button the configuration parameters move up from the letter N to M.
    if (ConfigLigada("DavAtiv"))
        opcao("btnDavEmitidos", "DAV Emitidos", Servidor, abre<TFormPaf_DavEmitidos>(m_caixa));
    opcao("btnParamConfig", "Parâmetros de Configuração", Impressora,
          imprime(m_caixa, identificacao, ImprimeParametrosConfiguracao));
}

// The two needs are met at different times: the server is connected on the click, and a failure
// there skips the action and keeps the menu open, whereas printer buttons are gathered for
// `FormShow` to enable or disable.
TBotao* TFormPaf_MenuFiscal::opcao(const QString& nome, const QString& rotulo, int precisa, std::function<bool()> acao)
{
    const auto executa = [=, this] {
        if ((!(precisa & Servidor) || ConectaServidor(m_caixa)) && acao())
            conclui();
    };
    // Counted before the button joins the layout: the first gets 0 and the letter A, the second 1
    // and B.
    TBotao* botao = criaBotao(nome, rotulo, executa, Qt::Key(Qt::Key_A + m_opcoes->count()));
    DefinePapel(botao, "menu");
    botao->setFocusPolicy(Qt::StrongFocus);
    m_opcoes->addWidget(botao);
    if (precisa & Impressora)
        m_daImpressora << botao;
    return botao;
}

void TFormPaf_MenuFiscal::FormShow()
{
    // The files can be asked for even when the printer fails to start.
    const Letreiro anterior = m_caixa.letreiro;
    // Stays false if the check is cut short inside `Protege`, which leaves the printer's buttons
    // disabled.
    bool emOrdem = false;
    Protege([&] { emOrdem = VerificaArquivoAuxiliarEcf(m_caixa, true); });
    // A till that sells without the printer goes on selling, whatever became of it.
    if (m_caixa.ecf.EcfDesligado)
        MostraLetreiro(m_caixa, anterior);
    // From the login they stay disabled even with the printer in order.
    AcessarEnabled(m_daImpressora, emOrdem && m_origem == Origem::Caixa);
    if (Ecf(m_caixa).ecf_Modelo())
        lblFabricante->setText(LeRetornoEcf(m_caixa, "MARCA") + ' ' + LeRetornoEcf(m_caixa, "MODELO"));
    lblSerial->setText(m_caixa.ecf.NumeroSerieEcf);
}

void TFormPaf_MenuFiscal::FormActivate()
{
    const QWidgetList opcoes = ControlesEmOrdem(pnlCorpo);
    // There is a button to find even without the printer, since those that need the server or
    // nothing are not in `m_daImpressora`.
    Foca(*std::ranges::find_if(opcoes, &QWidget::isEnabled));

    constexpr int margem = 10;
    for (const QWidget* janela : QApplication::topLevelWidgets()) {
        // Only the till's own window is large enough to hold the menu.
        const QRect fundo = janela->geometry().adjusted(0, 0, -margem, -margem);
        // With a menu 360 wide, a window of 1000 leaves 990, more than 720, and qualifies; one of
        // 700 does not. The menu cannot match itself, being narrower than twice its own width. The
        // move brings its bottom right corner to the window's, 10 pixels in.
        if (janela->isVisible() && fundo.width() > 2 * width() && fundo.height() >= frameGeometry().height())
            move(pos() + fundo.bottomRight() - frameGeometry().bottomRight());
    }
}

void AbreMenuFiscal(Caixa& caixa)
{
    // Compared with zero, so a negative subtotal blocks the menu too.
    if (caixa.venda.subtotal != 0)
        AbortaComMsg("Não é possível acessar o Menu Fiscal estando em movimento.");
    TFormPaf_MenuFiscal{caixa}.exibe();
}
