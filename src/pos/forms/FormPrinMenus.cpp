/*
 * Builds the menus and decides when a command may be used and how it runs. acrescenta turns an
 * entry into a QAction and keeps both in m_comandos, where FormKeyDown finds it by its key and
 * montaTeclas by its function key. The menu click, the key and the button all end in executa,
 * which checks the conditions again, runs the action under Protege and refreshes the screen.
 * atualizaComandos shows the same conditions on the menus and buttons beforehand. They rest on
 * m_caixaAberto, set by limpaVenda, and on whether an operation is under way.
 */
#include "pos/forms/FormPrin.h"

#include "core/Configuracao.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "core/forms/FormCalculadora.h"
#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"
#include "fiscal_devices/forms/FormTefEstorno.h"
#include "fiscal_devices/forms/FormTefReimpressao.h"
#include "nfce/forms/FormNFCe_DadosCertificado.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/itens/FormConsultaPreco.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/DavPreVenda.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "till_state/Manutencao.h"
#include "till_state/Modo.h"

#include <QApplication>
#include <QScopedValueRollback>

using namespace std::chrono_literals;

void TFormPrin::montaMenuCaixa()
{
    QMenu* menu = novoMenu("menuCaixa", "&Caixa");
    // Opening and closing are one action behind two entries, offered on opposite values of
    // m_caixaAberto, so that one of them shows at a time.
    const auto abreOuFecha = [this] { AbreOuFechaCaixa(m_pdv); };
    acrescenta(menu, {"mAbertura", "&Abertura", Quando::Livre, abreOuFecha, [this] { return !m_caixaAberto; }});
    acrescenta(menu, {"mFechamento", "Fec&hamento", Quando::Livre, abreOuFecha, [this] { return m_caixaAberto; }});
    acrescenta(menu, {"mSuprimento", "S&uprimento", Quando::AbertoELivre, [this] { SolicitaSuprimento(m_pdv); }});
    acrescenta(menu, {"mSangria", "&Sangria", Quando::AbertoELivre, [this] { SolicitaSangria(m_pdv); }});
    acrescenta(menu, {"mGaveta", "Abrir &Gaveta", Quando::Aberto, [this] { SolicitaAberturaDaGaveta(m_pdv); }});
    menu->addSeparator();
    acrescenta(menu,
               {"mReducaoZ", "Redução &Z", Quando::Livre, [this] { ReducaoZ(m_pdv); },
                [this] { return !m_caixa.ecf.EcfDesligado; }});
    acrescenta(menu,
               {"mMenuFiscal", "Menu &Fiscal", Quando::Sempre, [this] { AbreMenuFiscal(m_caixa); }, {}, Qt::Key_F1});
    menu->addSeparator();
    acrescenta(menu,
               {"mDataMovto", "&Data do Movimento", Quando::Livre, [this] { AlteraDataMovimento(m_pdv); },
                [this] { return m_caixa.config.AlterarDataMovto; }});
    acrescenta(menu, {"mTrocaOperador", "Trocar &Operador", Quando::Livre, [this] { TrocaOperador(m_pdv); }});
    acrescenta(menu, {"mBloquear", "&Bloquear", Quando::Livre, [this] { BloqueiaCaixa(m_pdv); }});
    // Leaving does not go through acrescenta: executa would hold m_operacoes at 1, and
    // FormCloseQuery refuses to close above zero.
    aoSinal(menu->addAction("Sa&ir"), &QAction::triggered, [this] { fecha(); });
}

void TFormPrin::montaMenuVenda()
{
    QMenu* menu = novoMenu("menuVenda", "&Venda");
    // F2 skips LancaProduto, which returns on an empty field, so here the search also starts with
    // nothing typed.
    acrescenta(menu, {"mVF2", "Pes&quisar Produto", Quando::Aberto, [this] { pesquisaProduto(); }, {}, Qt::Key_F2});
    acrescenta(menu, {"mVF3", "Cancelar &Item", Quando::EmVenda, [this] { cancelaItem(); }, {}, Qt::Key_F3});
    acrescenta(menu,
               {"mVF4", "C&ancelar Venda", Quando::EmVenda, [this] { CancelaVendaAberta(m_pdv); }, {}, Qt::Key_F4});
    acrescenta(menu, {"mVF5", "&Cliente", Quando::Aberto, [this] { InformaCliente(m_pdv); }, {}, Qt::Key_F5});
    // Makes an action out of a closing function, with the check of the code field put before it.
    // The check runs when the key is pressed, not when the menu is built.
    const auto comTudoLancado = [this](void (*finaliza)(Pdv&)) {
        return [this, finaliza] {
            exigeCodigoLancado();
            finaliza(m_pdv);
        };
    };
    acrescenta(menu, {"mVF7", "&Finalizar", Quando::EmVenda, comTudoLancado(FinalizaOperacao), {}, Qt::Key_F7});
    acrescenta(menu, {"mVF8", "Din&heiro", Quando::EmVenda, comTudoLancado(FinalizaEmDinheiro), {}, Qt::Key_F8});
    menu->addSeparator();
    acrescenta(menu,
               {"mConsultaPreco",
                "Consultar &Preço",
                Quando::Sempre,
                [this] { TFormConsultaPreco(m_pdv).exibe(); },
                {},
                Qt::Key_F6});
    acrescenta(menu,
               {"mTabelaPreco", "Ta&bela de Preço", Quando::AbertoELivre, [this] { EscolheTabelaDePreco(m_pdv); },
                tConfig::AtTabPreco});
    menu->addSeparator();
    acrescenta(menu, {"mDav", "Importar &DAV", Quando::Aberto, [this] { ImportaDavPreVenda(m_pdv, TipoDavPre::Dav); }});
    acrescenta(menu, {"mPreVenda", "Importar Pré-V&enda", Quando::Aberto, [this] {
                          ImportaDavPreVenda(m_pdv, TipoDavPre::PreVenda);
                      }});
    acrescenta(menu,
               {"mMesclaPreVendas", "&Mesclar Pré-Vendas", Quando::AbertoELivre, [this] { MesclaPreVendas(m_pdv); }});
    acrescenta(menu, {"mCancelaPreVenda", "Ca&ncelar Pré-Venda", Quando::AbertoELivre, [this] {
                          SolicitaCancelamentoPreVenda(m_pdv);
                      }});
    menu->addSeparator();
    acrescenta(menu, {"mDevolucao", "Dev&olução", Quando::AbertoELivre, [this] { SolicitaDevolucao(m_pdv); }});
    acrescenta(menu,
               {"mRecebimento", "&Recebimento de Títulos", Quando::AbertoELivre, [this] { RecebeTitulos(m_pdv); }});
    acrescenta(menu, {"mTransacoes", "&Transações", Quando::Livre, [this] { MostraTransacoes(m_pdv); }});
    acrescenta(menu, {"mCancelaUltimaVenda", "Cancelar Última &Venda", Quando::AbertoELivre, [this] {
                          SolicitaCancelamentoUltimaVenda(m_pdv);
                      }});
}

void TFormPrin::montaMenuOffLine()
{
    QMenu* menu = novoMenu("menuOff1", "&Off-Line");
    // It gets no caption here, since mostraModo writes it. The constructor has the mode shown
    // after the menus are built.
    menuOffLine = acrescenta(menu, {"menuOffLine", {}, Quando::Sempre, [this] { AlternaModoOffLine(m_caixa); }});
    acrescenta(menu, {"menuAtuOffLine", "&Importar", Quando::Livre, [this] {
                          const EsperaPastaCompartilhada pedida;
                          AtualizaBaseOffLine(m_caixa, true);
                          ReiniciaPDV(m_pdv);
                      }});
    acrescenta(menu, {"mExportar", "E&xportar", Quando::Livre, [this] { SolicitaExportacao(m_pdv); }});
}

void TFormPrin::montaMenuUtilitarios()
{
    QMenu* menu = novoMenu("menuUtilitarios", "&Utilitários");
    // Asked again at each refresh, so the TEF entries follow the setting without the menu being
    // built anew.
    const auto comTef = [this] { return m_caixa.config.TEF; };
    // The release comes before the dialog, and the restart follows whatever the dialog ended with.
    // A reprint, below, only has the state of the register shown again.
    const auto estorna = [this] {
        LiberaEstornoTef(m_caixa);
        TFormTefEstorno(m_pdv.dispositivos.tef.get()).exibe();
        Aguarda(1s);
        ReiniciaPDV(m_pdv);
    };
    const auto reimprime = [this] {
        TFormTefReimpressao(m_pdv.dispositivos.tef.get()).exibe();
        MostraSituacaoDoCaixa(m_pdv);
    };
    acrescenta(menu, {"menuFuncTef", "&TEF - Funções", Quando::Livre, [this] { FuncoesTef(m_pdv); }, comTef});
    acrescenta(menu, {"mTefEstorno", "TEF - &Estorno", Quando::Livre, estorna, comTef});
    acrescenta(menu, {"mTefReimpressao", "TEF - &Reimpressão", Quando::Livre, reimprime, comTef});
    acrescenta(menu,
               {"mCertificadoNFCe", "&Certificado NFC-e", Quando::Livre,
                [this] { TFormNFCe_DadosCertificado(m_pdv.NFCeCaixa).exibe(); }, [this] { return m_caixa.ModoNFCe; }});
    menu->addSeparator();
    acrescenta(menu,
               {"mCalculadora", "Ca&lculadora", Quando::Sempre, [] { TFormCalculadora().exibe(); }, {}, Qt::Key_F12});
    acrescenta(menu, {"mSuporteRemoto", "&Suporte Remoto", Quando::Livre, [this] { AbreSuporteRemoto(m_caixa); }});
}

// Call it after the constructor's montaTela, as aplicaEscala works on panels made there.
void TFormPrin::acrescentaRetaguarda(const QString& nome, const QString& legenda,
                                     const std::vector<EntradaDaRetaguarda>& entradas)
{
    QMenu* submenu = comLetra(16, m_retaguarda->addMenu(legenda));
    submenu->setObjectName(nome);
    for (const EntradaDaRetaguarda& entrada : entradas)
        acrescentaEntrada(submenu, entrada);
    // The window has not changed size, so without this zero aplicaEscala would find the same scale
    // and return before styling the submenu.
    m_escala = 0; // The new submenu has no type size yet.
    aplicaEscala();
}

void TFormPrin::acrescentaEntrada(QMenu* menu, const EntradaDaRetaguarda& entrada)
{
    // Wraps the action of a back-office entry. The server is asked for at the click, so the entry
    // stays enabled while there is none. The two flags hold just while the action runs and go back
    // to their former values even if it throws.
    const auto comServidor = [this, acao = entrada.acao] {
        ExigeServidor(m_caixa);
        const QScopedValueRollback naRetaguarda(SessaoAtual().naRetaguarda, true);
        // Here nobody queues while a lost server is looked for.
        const QScopedValueRollback reabre(m_caixa.banco.reabreAoTentar, true);
        acao();
    };
    acrescenta(menu,
               {entrada.nome, entrada.legenda, Quando::Livre, comServidor, entrada.oferecida, {}, entrada.marcada});
}

QMenu* TFormPrin::novoMenu(const QString& nome, const QString& legenda)
{
    QMenu* menu = comLetra(16, barraDeMenus->addMenu(legenda));
    menu->setObjectName(nome);
    // A sale may have started or ended since the last refresh, so the states are worked out again
    // just before the menu is seen.
    aoSinal(menu, &QMenu::aboutToShow, [this] { atualizaComandos(); });
    // After Esc Qt leaves the keyboard to the menu bar, where the next codes scanned would be lost.
    const auto devolveTeclado = [this] {
        if (barraDeMenus->hasFocus() && !QApplication::activePopupWidget())
            edtCodigo->setFocus();
    };
    // Queued, because the menu still counts as the active popup while it announces that it will
    // hide. By the time this runs it is gone, and a popup found then is the neighbouring menu the
    // operator moved to, which keeps the keyboard.
    connect(menu, &QMenu::aboutToHide, this, devolveTeclado, Qt::QueuedConnection);
    return menu;
}

QAction* TFormPrin::acrescenta(QMenu* menu, ItemDeMenu item)
{
    // The key is only written beside the item: as a shortcut it would jump ahead of keys that are still waiting.
    const bool comTecla = item.tecla.key() != Qt::Key_unknown;
    // Qt shows what follows the tab in the column for shortcuts: “Cancelar &Item”, a tab and “F3”.
    QAction* acao =
        menu->addAction(item.legenda + (comTecla ? u'\t' + QKeySequence(item.tecla).toString() : QString()));
    acao->setObjectName(item.nome);
    acao->setCheckable(item.marcado != nullptr);
    // The lambda takes its own copy of the item, and has to do so before the next statement moves
    // it into m_comandos. A reference into that vector would not outlive its growth.
    aoSinal(acao, &QAction::triggered, [this, item] { executa(item); });
    m_comandos.emplace_back(acao, std::move(item));
    return acao;
}

// Tells whether the state of the till admits a command. With the register open and no sale, Livre,
// Aberto and AbertoELivre pass and EmVenda does not; once a sale starts, Aberto and EmVenda pass
// and the two free ones do not.
bool TFormPrin::cabe(Quando quando) const
{
    const bool emVenda = OperacaoEmAndamento(m_caixa);
    switch (quando) {
    case Quando::Sempre:
        return true;
    case Quando::Livre:
        return !emVenda;
    case Quando::Aberto:
        return m_caixaAberto;
    case Quando::AbertoELivre:
        return m_caixaAberto && !emVenda;
    case Quando::EmVenda:
        return emVenda;
    }
    return false;
}

void TFormPrin::executa(const ItemDeMenu& item)
{
    // Keys arrive here without passing an enabled menu item, so the conditions are tested again. A
    // refused command goes without a message.
    if (m_operacoes > 0 || !cabe(item.quando) || (item.oferecido && !item.oferecido()))
        return;
    {
        const QScopedValueRollback ocupada(m_operacoes, 1);
        // A closing that was interrupted is finished before a command that depends on the state of
        // the sale. It has its own Protege, apart from that of the action. The entries marked
        // Sempre, such as the calculator, leave it alone.
        if (item.quando != Quando::Sempre)
            Protege([&] { ConcluiFechamentoInterrompido(m_pdv); });
        Protege(item.acao);
    }
    // This part runs after a failed action too, as Protege stands between them. The focus goes
    // back to the code field so that the next scan lands there.
    mostraIdentificacao();
    atualizaComandos();
    edtCodigo->setFocus();
}

void TFormPrin::atualizaComandos()
{
    for (const auto& [acao, item] : m_comandos) {
        acao->setVisible(!item.oferecido || item.oferecido());
        // A hidden entry is disabled as well, and the last loop copies that to its button: a
        // function key whose entry is not offered turns grey.
        acao->setEnabled(acao->isVisible() && cabe(item.quando));
        // Qt flips a checkable item at the click, and this sets it back to what marcado answers.
        acao->setChecked(item.marcado && item.marcado());
    }
    // It reads the visibility the loop above has just set, so it must come after it. Entries
    // placed directly in the menu have no submenu and are passed over.
    for (const QAction* acao : m_retaguarda->actions())
        if (const QMenu* submenu = acao->menu())
            submenu->menuAction()->setVisible(std::ranges::any_of(submenu->actions(), &QAction::isVisible));
    for (const auto& [botao, acao] : m_teclas)
        botao->setEnabled(acao->isEnabled());
}
