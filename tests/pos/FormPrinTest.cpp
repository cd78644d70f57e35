/*
 * Drives the till's main window by keys as a cashier would, and checks what the screen, the sale
 * in memory and the bases then hold. Handlers for windows are registered with tela::aoAbrir, and
 * answers to questions with operador, before the key that brings them up. The tests of the distant
 * till connect it to the server through a slowed cable, move the clock forward and fire the form's
 * timer by hand, then count the sales on the server over a second connection that does not use
 * that cable.
 */
#include "pos/forms/FormPrin.h"

#include "core/Configuracao.h"
#include "core/forms/OperadorGrafico.h"
#include "devices/support/PortaSerialDeTeste.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "nfce/ArquivosNFCe.h"
#include "platform/Relogio.h"
#include "pos/Reinicio.h"
#include "pos/forms/itens/FormConsultaPreco.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/RodapeDoCupom.h"
#include "pos/support/TesteComPdv.h"
#include "pos/support/VendaGravada.h"
#include "stock/forms/FormFuncoesEstPesquisa.h"
#include "support/CaboDeRede.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

#include <QFile>
#include <QTest>

using namespace std::chrono_literals;

namespace {

// Shows the window before resetting the till, so that each test starts from an idle screen that
// can take keys.
class TelaDoCaixa : public TesteComPdv {
protected:
    TelaDoCaixa()
    {
        tela::mostra(form);
        ReiniciaPDV(pdv);
    }

    /// The window at the smallest and the largest size that it is made for.
    void fotografa(const QString& nome)
    {
        for (const QSize tamanho : {QSize(1920, 1080), QSize(1024, 768)}) {
            form.resize(tamanho);
            QApplication::processEvents();
            // boundedTo takes the smaller of each dimension, so the sizes match only if both fit.
            // A minimum of 1000x800 on 1024x768 would become 1000x768 and fail.
            const QSize minimo = form.layout()->totalMinimumSize();
            EXPECT_EQ(minimo.boundedTo(tamanho), minimo) << "it does not fit";
            tela::fotografa(form, QString("TFormPrin-%1-%2").arg(nome).arg(tamanho.width()));
        }
    }

    // A member of the derived fixture, so it is destroyed before the pdv that it was built on.
    TFormPrin form{pdv};
};

// Answers a menu with the option set beforehand and keeps the options offered, so a test can check
// what the list held as well as what choosing from it does.
class EscolheNoMenu : public OperadorRoteirizado {
public:
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override
    {
        oferecidas = escolha.opcoes;
        return OpcaoEscolhida{opcao, {}};
    }

    int opcao = 0;
    QStringList oferecidas;
};

} // namespace

TEST_F(TelaDoCaixa, ScannedWeighedAndSearchedItemsByKeysAlone)
{
    fotografa("livre");
    // The scale must be configured and have its weight waiting before ConfiguraBalanca, whose
    // result is copied into the till's devices.
    PortaSerialDeTeste balanca;
    balanca.configuraComoBalanca();
    balanca.pesa("00355");
    pdv.dispositivos.balanca = *ConfiguraBalanca();

    // A barcode, an item whose quantity comes from the scale, and a barcode with a typed quantity.
    // The weight 00355 is read as 0,355, and 0,355 x 39,90 gives 14,16.
    tela::digita("7899900000011\n6\n3*7899900000035\n");
    tela::aoAbrir<TFormFuncoesEstPesquisa>([](auto&) {
        tela::digita("azeite\n");
        // The search may still be open with its result to be picked. A second Enter sent without
        // this check could land in the code field instead.
        if (QApplication::activeModalWidget())
            tela::digita("\n");
    });
    tela::tecla(Qt::Key_F2);
    tela::aoAbrir<TFormPedeNumero>([&](auto&) {
        EXPECT_EQ(tela::texto("lblTitle2"), "Informe o número do item na lista.");
        // A number that the sale does not have is refused with the window still open, which is why
        // the 3 can follow in it.
        tela::digita("9\n");
        EXPECT_TRUE(operador.viu("A venda não tem o item 9."));
        tela::digita("3\n");
    });
    tela::tecla(Qt::Key_F3);
    tela::digita("2*chocolate\n");

    EXPECT_THAT(tela::linhas("listItems"),
                testing::ElementsAre(Contem("|1|10,00|10,00"), Contem("|0,355|39,90|14,16"), Contem("3|CANCELADO"),
                                     Contem("AZEITE"), Contem("|2|6,49|12,98")));
    // The cancelled line stays in the list but counts in neither the total nor the number of
    // items: 10,00 + 14,16 + 20,00 + 12,98 = 57,14 over 4 items.
    EXPECT_EQ(tela::texto("edtTot1"), "57,14");
    EXPECT_EQ(tela::texto("lblItens"), "4");
    EXPECT_EQ(tela::texto("lblTitle2_1"), "2 UN x 6,49 = 12,98");
    EXPECT_EQ(tela::foco(), "edtCodigo");
    fotografa("venda");

    // A sale that came from a DAV makes the same window add a warning. The mark is set by hand
    // here and cleared after the window closes, so the rest of the test is a plain sale again.
    caixa.venda.davPre = {1};
    tela::aoAbrir<TFormPedeNumero>([&](auto&) {
        EXPECT_THAT(tela::texto("lblTitle2"),
                    Contem("Vendida só uma parte do DAV, o resto não fica para outra venda."));
        tela::digita("3\n");
        EXPECT_TRUE(operador.viu("O item 3 já está cancelado."));
        tela::fotografa(tela::atual(), "TFormPedeNumero-DAV");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F3);
    caixa.venda.davPre.clear();

    tela::tecla(Qt::Key_Escape);
    // Closing the window is refused while a sale is under way, and Esc just before it must not
    // have ended the sale either.
    form.close();
    EXPECT_TRUE(form.isVisible() && operador.viu("operação em andamento"));
    operador.responde("Confirma o cancelamento da venda", true);
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(tela::texto("edtTot1") + tela::texto("lblTitleGeral1"), "0,00Caixa Disponível");
}

TEST_F(TelaDoCaixa, ASaleWaitsForACodeThatWasTypedAndNotEntered)
{
    // The 1 is entered, while the 4 stays in the code field without its Enter. Neither F7 nor F8
    // may go on to payment and leave it out unnoticed.
    tela::digita("1\n4");
    for (const Qt::Key tecla : {Qt::Key_F7, Qt::Key_F8}) {
        operador.mensagens.clear();
        tela::tecla(tecla);
        // Comparing the whole list shows that nothing else was said, hence the clearing before
        // each key.
        EXPECT_EQ(operador.mensagens, QStringList{"“4” não foi lançado. Enter lança, Esc apaga."});
    }
    tela::digita("\n");
    EXPECT_EQ(itensDaVenda().size(), 2u);
    operador.responde("Confirma o cancelamento da venda", true);
    tela::tecla(Qt::Key_F4);
}

TEST_F(TelaDoCaixa, TheChangeCanBeReadUntilTheNextSalesSecondItem)
{
    // Sells what is on the screen for cash. Both windows and the answer about the receipt are
    // prepared first, because F8 runs the whole closing before it returns.
    const auto vende = [&](const QString& entregue) {
        tela::aoAbrir<TFormPagtoDN>([=](auto&) {
            tela::digita(entregue);
            tela::tecla(Qt::Key_F7);
        });
        tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) { tela::digita("\n"); });
        operador.responde("Confirma emissão do comprovante?", false);
        tela::tecla(Qt::Key_F8);
    };
    const QWidget& troco = tela::controle("lblTrocoAnterior");
    tela::digita("1\n");
    vende("97,10");
    tela::digita("2\n");
    EXPECT_TRUE(troco.isVisible());
    // 97,10 handed over for 10,00. The change outlives the first item of the next sale, and the
    // second item hides it.
    EXPECT_EQ(tela::texto("lblTrocoAnterior"), "Troco anterior: 87,10");
    fotografa("troco");
    tela::digita("3\n");
    EXPECT_FALSE(troco.isVisible());
    vende("100");
    EXPECT_TRUE(troco.isVisible());
    tela::digita("1\n");
    // Nothing typed leaves the amount as proposed, so there is no change, and the one from the
    // sale before must not come back.
    vende("");
    EXPECT_FALSE(troco.isVisible()) << "the last customer got none";
    tela::digita("1\n");
    vende("100");
    EXPECT_TRUE(troco.isVisible());
    EXPECT_TRUE(CancelaVendaOffLine(pdv, UltimoMovimento(base)->codigo, "desistiu"));
    EXPECT_FALSE(troco.isVisible()) << "a cancelled sale gives back all of its money";
}

TEST_F(TelaDoCaixa, WhatIsLeftOfAnInstalmentIsNoDiscount)
{
    // The state of an instalment paid in part is set by hand: 40 less 15 leaves 25, which the
    // screen must label as missing and not as a discount.
    caixa.venda.modoRecebimento = true;
    caixa.venda.subtotal = 40;
    caixa.venda.total = 15;
    SomaSubtotalVenda(caixa, 0);
    EXPECT_EQ(tela::texto("edtTot1") + tela::texto("lblTipoAjuste") + tela::texto("lblAjuste"), "15,00Falta25,00");
    ReiniciaPDV(pdv);
}

TEST_F(TelaDoCaixa, TheTotalsOfAFinishedSaleStandUnderThoseOfItsItems)
{
    tela::digita("12\n");
    // The item costs 3,00, so a total of 2,50 set by hand has to be listed as a discount of 0,50.
    caixa.venda.total = 2.5_rs;
    caixa.pagamento.ValorDN = 10;
    caixa.pagamento.ValorCR = 1;
    ListaTotaisDaVenda(caixa);
    fotografa("totais");
    EXPECT_THAT(tela::linhas("listItems"),
                testing::ElementsAre(Contem("|3,00|3,00"), "||||", "|--|||", "|Desconto|||0,50", "|Total R$|||2,50",
                                     "|Dinheiro|||10,00", "|Crédito loja|||1,00"));
    ReiniciaPDV(pdv);
}

TEST_F(TelaDoCaixa, AClosedRegisterChecksPricesAndSellsNothing)
{
    StatusCaixaAberto(caixa, 0);
    configura("ECFPRECODIFERENCIADO", "TRUE");
    configuraPDV("Simuladores", "TEF");
    AtivaModoOffLine(caixa);
    pdv.NFCeCaixa.atuStatContingencia(true);
    // The reset comes after the settings, so that the screen is drawn from the closed, off-line
    // and contingency state set above.
    ReiniciaPDV(pdv);
    fotografa("fechado");

    // The code is typed twice in this test: here it must be refused as a sale, and in the price
    // window below it is answered.
    tela::digita("7899900000011\n");
    EXPECT_TRUE(operador.viu("Caixa não se encontra aberto."));
    tela::aoAbrir<TFormConsultaPreco>([](auto&) {
        tela::digita("12\n");
        EXPECT_EQ(tela::texto("lblPreco"), "R$ 3,00 / UN");
        EXPECT_THAT(tela::texto("lblDetalhe"), Contem("A partir de 6: R$ 2,70"));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
    EXPECT_TRUE(base.itens.todas().empty());
    for (const char* marca : {"imgOffLine", "pnlInContingencia", "lblSimulador"})
        EXPECT_TRUE(tela::controle(marca).isVisible()) << marca;
}

TEST_F(TelaDoCaixa, TheMenusWorkFromTheKeyboard)
{
    tela::tecla(Qt::Key_F10);
    tela::tecla(Qt::Key_Right);
    tela::fotografa(tela::atual(), "TFormPrin-menu");
    tela::tecla(Qt::Key_Escape);
    tela::tecla(Qt::Key_Escape);
    // Opens the menu by its letter, picks the entry and answers whether the off-line mark then
    // shows.
    const auto alternaModo = [] {
        tela::tecla(Qt::ALT | Qt::Key_O);
        tela::digita("m");
        return tela::controle("imgOffLine").isVisible();
    };
    {
        // This operator is in use for the inner scope alone; the question after it goes to the
        // scripted one again.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        EXPECT_FALSE(alternaModo()) << "a colleague had brought the till back already";
    }
    operador.responde("Modelo Off-Line", true);
    EXPECT_TRUE(alternaModo());
    tela::digita("1\n");
    EXPECT_EQ(tela::texto("edtTot1"), "10,00");

    // Leaving the menu must give the keyboard back to the code field, or the next code would be
    // lost. The second item brings the total to 20,00.
    tela::tecla(Qt::Key_F10);
    tela::tecla(Qt::Key_Escape);
    tela::digita("1\n");
    EXPECT_EQ(tela::texto("edtTot1"), "20,00") << "a code scanned after a look at a menu";
}

TEST_F(TelaDoCaixa, AChosenPriceTableLastsOneSaleAndRemoteSupportNeedsASupervisor)
{
    const auto menu = [](Qt::Key letra, const char* item) {
        tela::tecla(Qt::ALT | letra);
        tela::digita(item);
    };
    configura("AtTabPreco", "TRUE");
    // The configured command leaves a file behind as proof that it ran. It runs on its own, so the
    // test waits for the file.
    configuraPDV("SuporteRemoto", "touch chamado");
    supervisor.recusa("Suporte Remoto");
    menu(Qt::Key_U, "s");
    EXPECT_TRUE(operador.viu("Não foi possível atender"));
    supervisor.libera("Suporte Remoto");
    menu(Qt::Key_U, "s");
    tela::espera([&] { return QFile::exists(pasta + "chamado"); });
    // The supervisor's release was for the support call and must not stay with the sale that
    // follows.
    EXPECT_EQ(caixa.venda.liberacaoSupervisor, 0);

    operador.escolhera("Tabela de Preço", OpcaoEscolhida{0});
    menu(Qt::Key_V, "b");
    tela::digita("1\n");
    // The item costs 11,00 by the chosen table and 10,00 by the normal one, to which the till
    // returns once this sale is cancelled.
    EXPECT_EQ(tela::texto("edtTot1"), "11,00");
    operador.responde("Confirma o cancelamento da venda", true);
    tela::tecla(Qt::Key_F4);
    tela::digita("1\n");
    EXPECT_EQ(tela::texto("edtTot1"), "10,00");
}

TEST_F(TelaDoCaixa, APriceTableChosenByMistakeIsTakenBack)
{
    configura("AtTabPreco", "TRUE");
    EscolheNoMenu operadorDoMenu;
    const UsaOperador usa(operadorDoMenu);
    const auto& tabelaNaTela = tela::controle<QWidget>("lblDescTabPreco");
    // Returns the options that were offered, not the one taken.
    const auto escolhe = [&](int opcao) {
        operadorDoMenu.opcao = opcao;
        EscolheTabelaDePreco(pdv);
        return operadorDoMenu.oferecidas;
    };
    EXPECT_THAT(escolhe(0), testing::ElementsAre("4.TABELA A PRAZO"));
    EXPECT_TRUE(tabelaNaTela.isVisible());
    // With a table in force the list gains a way back to the normal price, in second place, hence
    // option 1.
    EXPECT_THAT(escolhe(1), testing::ElementsAre("4.TABELA A PRAZO", "0.PREÇO NORMAL"));
    EXPECT_FALSE(tabelaNaTela.isVisible());
    tela::digita("1\n");
    EXPECT_EQ(tela::texto("edtTot1"), "10,00");
}

TEST_F(TelaDoCaixa, KeysScannedWhileTheTillIsBusyKeepTheirOrder)
{
    OperadorGrafico grafico;
    const UsaOperador comOperador(grafico);
    // The zero timer waits until events are processed, so the keys come in from inside the work
    // below and not before it.
    QTimer::singleShot(0, [this] {
        for (const QChar letra : QString("2\n3*1\n4\n")) {
            const bool enter = letra == u'\n';
            // Goes in where the platform delivers its keys, so they pass through Qt's queue of
            // window events like those of a real keyboard.
            qt_handleKeyEvent(form.windowHandle(), QEvent::KeyPress, enter ? Qt::Key_Return : int(letra.unicode()), {},
                              enter ? QString() : QString(letra));
        }
    });
    // The return to idle, which also empties the code field.
    ReiniciaPDV(pdv);
    // The next item being the fourth means that three were entered. Their order in the list shows
    // that no key overtook another, and 3*1 that the quantity stayed with its code.
    tela::espera([&] { return caixa.venda.proximoItem == 4; });
    EXPECT_THAT(tela::linhas("listItems"),
                testing::ElementsAre(Contem("|1|20,00|"), Contem("|3|10,00|"), Contem("|1|12,00|")));
}

/// A till that exports while idle, with its server 40 ms away.
class TelaDoCaixaDistante : public TelaDoCaixa {
protected:
    TelaDoCaixaDistante()
    {
        // Five minutes of idleness: the tests below expect nothing after 60 seconds and a first
        // sale after 300.
        configura("PdvTempoOciosoTransfOffLine", "00:05");
        banco.conecta(cabo.endereco());
        cabo.atrasa(40ms);
    }

    void gravaVendas(int quantas)
    {
        for (int venda = 0; venda < quantas; ++venda)
            GravaVendaOffLine(caixa, {.itens = {{1, 1, 10_rs}}, .pagamentos = {{"DN", 10_rs}}});
    }

    /// The timer's next tick after that many seconds; answers how many sales the server then has.
    int exportadasApos(int segundos)
    {
        // The steps add up, since each one starts from the time already set. The timer's signal is
        // then raised directly, so no real time has to pass.
        AjustaRelogio(Agora().addSecs(segundos));
        QMetaObject::invokeMethod(form.findChild<QTimer*>("Timer1"), "timeout");
        return exportadas();
    }

    /// Before it begins to export, the till asks whether the server answers. On a busy machine that may take longer
    /// than one tick, and it asks again at the next.
    int exportadasAposSondar(int segundos, const std::function<bool()>& comecou)
    {
        int quantas = exportadasApos(segundos);
        // Each further try moves the clock by the same step again. After 50 the loop gives up and
        // the caller's check fails, instead of the test hanging.
        for (int vez = 1; vez < 50 && !comecou(); ++vez)
            quantas = exportadasApos(segundos);
        return quantas;
    }
    int exportadasAposSondar(int segundos)
    {
        // The count is taken when the lambda is made, before the first tick, so the wait ends at
        // the first new sale on the server.
        return exportadasAposSondar(segundos, [this, antes = exportadas()] { return exportadas() > antes; });
    }

    int exportadas() { return escritorio.escalar("SELECT count(*) FROM venda").inteiro(); }

    CaboDeRede cabo{endereco};
    // Connected straight to the server, so counting adds no traffic to the cable and works while
    // that is cut.
    Banco escritorio{endereco};
};

TEST_F(TelaDoCaixaDistante, SalesThatWaitLeaveTheIdleTillOneAfterTheOtherUntilAKeyIsPressed)
{
    gravaVendas(4);
    // Below the idle time nothing leaves. Once it is reached one sale goes with each tick, and
    // even a step of one second is then enough.
    EXPECT_EQ(exportadasApos(60), 0);
    EXPECT_EQ(exportadasAposSondar(300), 1);
    EXPECT_EQ(exportadasApos(1), 2);
    // A key starts the idle time over, so the count stays at 2 until it has run out again.
    tela::tecla(Qt::Key_Escape);
    EXPECT_EQ(exportadasApos(1), 2);
    operador.responde("Confirma o cancelamento da venda", true);
    tela::digita("1\n");
    EXPECT_EQ(exportadasApos(600), 2) << "a sale is under way";
    tela::tecla(Qt::Key_F4);
    EXPECT_EQ(exportadasAposSondar(301), 3);
    EXPECT_EQ(exportadasApos(1), 4);
    // The cancelled sale is exported too, which makes five out of the four recorded above.
    EXPECT_EQ(exportadasApos(1), 5) << "the one given up";
    EXPECT_EQ(tela::texto("lblTitleGeral1"), "Caixa Disponível");
    // Counts the round trips on the cable, to show that an idle till with nothing to send does not
    // even ask.
    const int antes = cabo.idasEVoltas();
    exportadasApos(1);
    EXPECT_EQ(cabo.idasEVoltas(), antes) << "nothing is left to send";
}

TEST_F(TelaDoCaixaDistante, TheIdleTillAlsoSettlesWhatIsInDoubtAndDeliversTheNotesKeptInContingency)
{
    for (const char* duvida : {"DUVIDA_DEVOL", "DUVIDA_RECEB"}) {
        // A value other than zero marks something in doubt; the idle till must settle it and write
        // the zero back.
        base.GravaUltreg(duvida, 9);
        exportadasAposSondar(301, [&] { return base.LeUltreg(duvida) == 0; });
        EXPECT_EQ(base.LeUltreg(duvida), 0) << duvida;
    }

    const QString rede = pasta + "rede/";
    // A second folder with the same settings plays the server's, so a note found there can only
    // have been delivered.
    ConfigIni(rede).grava(ConfigIni(pasta).todos());
    qputenv("PATHSERVIDOR", rede.toUtf8());
    caixa.ModoNFCe = true;
    GravaArquivo(PastaContingencia() + "1.xml", "<NFe/>");
    const auto entregue = [&] { return QFile::exists(rede + "nfce_bak/Contingencia/1.xml"); };
    exportadasAposSondar(301, entregue);
    EXPECT_TRUE(entregue());
}

TEST_F(TelaDoCaixaDistante, AServerThatIsOffAtNightFindsTheTillOnLineInTheMorning)
{
    gravaVendas(1);
    cabo.fica(CaboDeRede::Estado::Cortado);
    // Two ticks an hour apart with the cable cut. Neither may leave the till marked as off line.
    exportadasApos(3600);
    exportadasApos(3600);
    EXPECT_TRUE(EstaOnLine());
    cabo.fica(CaboDeRede::Estado::Ligado);
    // The first command after the cable is back must work by itself, with no error for the cashier
    // to deal with.
    EXPECT_NO_THROW(banco.ExecutaSQL("SELECT 1")) << "as the next key does";
    EXPECT_EQ(exportadasAposSondar(3600), 1);
    EXPECT_THAT(operador.mensagens, testing::IsEmpty());
}

TEST_F(TelaDoCaixaDistante, ADeadNetworkHoldsNoCustomerUp)
{
    gravaVendas(1);
    cabo.fica(CaboDeRede::Estado::Mudo);
    QElapsedTimer desde;
    desde.start();
    exportadasApos(3600);
    // The tick must return quickly although the server stays silent, because the same thread
    // serves the keyboard.
    EXPECT_LT(desde.elapsed(), 1500);
    // Gives the unanswered question to the server time to run out before the next tick looks at
    // it.
    QThread::msleep(3500);
    exportadasApos(1);
    cabo.fica(CaboDeRede::Estado::Ligado);
    // After a failure the till waits before it tries again: 60 seconds are too few, another 301
    // are enough.
    EXPECT_EQ(exportadasApos(60), 0) << "it is left alone for a while";
    EXPECT_EQ(exportadasAposSondar(301), 1);
    EXPECT_TRUE(EstaOnLine());
}

TEST_F(TelaDoCaixa, AnIdleTillTakesANewPriceBeforeTheNextSale)
{
    const QString rede = pasta + "rede/";
    configura("EcfUsoOffLine", "TRUE");
    ConfigIni(rede).grava(ConfigIni(pasta).todos());
    qputenv("PATHSERVIDOR", rede.toUtf8());
    // The price changes in the database and is published after the till has started. The total of
    // 12,00 shows that the idle tick picked it up without a restart.
    banco.ExecutaSQL("UPDATE estoque SET venda = 12 WHERE codigo = 1");
    publica();
    AjustaRelogio(Agora().addSecs(60));
    QMetaObject::invokeMethod(form.findChild<QTimer*>("Timer1"), "timeout");
    tela::digita("1\n");
    EXPECT_EQ(tela::texto("edtTot1"), "12,00");
}

TEST_F(TelaDoCaixa, CtrlPSwitchesTheFiscalPrinterOnlyBetweenSalesAndOnlyOnToOneThatAnswers)
{
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    const auto alterna = [this] {
        operador.responde("Deseja alternar o modelo?", true);
        tela::tecla(Qt::CTRL | Qt::Key_P);
    };
    // Pressed before EcfOFF is set and with no answer prepared. The printer must stay in use,
    // since the item below has to fail on it.
    tela::tecla(Qt::CTRL | Qt::Key_P);
    configura("EcfOFF", "TRUE");
    base.GravaUltreg("NVENDA", 50);
    // The printer opens a coupon and then refuses its item.
    banco.ExecutaSQL("UPDATE estoque SET icms_sai = '' WHERE codigo = 2");
    tela::digita("2\n");
    ASSERT_TRUE(operador.viu("Falha no lançamento do item no ECF."));
    alterna();
    EXPECT_THAT(tela::texto("lblCaixa"), Contem("Sem ECF"));

    tela::digita("1\n");
    // With an item entered, the same key must change nothing, and the document still has its one
    // item.
    tela::tecla(Qt::CTRL | Qt::Key_P);
    EXPECT_EQ(base.itensDoDocumento(0, base.movpdv.ultima()->coo).size(), 1u);
    operador.responde("Confirma o cancelamento da venda", true);
    tela::tecla(Qt::Key_F4);

    // The printer is turned off first, so switching back to it must fail, leave the till idle and
    // keep it working without the printer.
    EcfVirtual::provoca(FalhaEcf::Desligada);
    alterna();
    EXPECT_EQ(tela::texto("lblTitleGeral1"), "Caixa Disponível");
    EXPECT_TRUE(caixa.ecf.EcfDesligado);
    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    alterna();
    tela::digita("3\n");
    // The coupon's subtotal is that of the last item alone, so nothing of the sale refused earlier
    // remains on it.
    EXPECT_EQ(ecf.ecf_SubtotalCupom(), 30_rs);
}
