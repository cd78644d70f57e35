/*
 * Scans barcodes into the till at awkward moments, such as during payment, at a notice or while a
 * dialog is open, and checks that no product is lost, sold twice or taken for a shortcut.
 * LeitorDeMesa sends a code key by key from a timer, so the keys arrive while the window under
 * test is running its own event loop. The handlers given to tela::aoAbrir start the scans and wait
 * for them, and esperaItens then checks how many items the sale has. Four rhythms, from 2 to 20 ms
 * per key, cover fast and slow readers.
 */
#include "app/dispositivos/CriaDispositivos.h"
#include "core/forms/OperadorGrafico.h"
#include "devices/support/BobinaDeTeste.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "nfce/support/SefazDeTeste.h"
#include "pos/Reinicio.h"
#include "pos/forms/FormPrin.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/itens/FormGradeCor.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "pos/support/TesteComPdv.h"
#include "sales/forms/FormVendaItem_Funcionario.h"
#include "support/Tela.h"

#include <QElapsedTimer>
#include <QTest>
#include <QTimer>

using namespace std::chrono_literals;

namespace {

/// Declines what is offered, and answers no message box by a key.
class Caixista : public OperadorGrafico {
public:
    void atencao(const QString& texto) override { avisos << texto; }
    void notifica(const QString& texto) override { avisos << texto; }
    bool pergunta(const QString&, bool) override { return false; }

    QStringList avisos;
};

/// Sends each key at its own time to the window that then has the keyboard, whatever the till is doing.
class LeitorDeMesa : public QObject {
public:
    LeitorDeMesa()
    {
        m_relogio.start();
        // Precise, because the rhythms go down to 2 ms.
        m_ritmo.setTimerType(Qt::PreciseTimer);
        connect(&m_ritmo, &QTimer::timeout, this, [this] { envia(); });
    }

    // Returns at once; the keys go out as events are processed. A new code replaces what is left
    // of the old one, so call espera between two codes.
    void le(const QString& codigo, std::chrono::milliseconds porTecla)
    {
        m_fila = codigo + '\n';
        m_hora = m_relogio.elapsed();
        m_ritmo.start(porTecla);
    }

    /// Once the till has dealt with the last key.
    void espera()
    {
        tela::espera([this] { return m_fila.isEmpty(); });
        // An empty queue means that the last key was posted, not that it was handled, so the
        // events still waiting are processed too.
        QApplication::processEvents();
    }

private:
    void envia()
    {
        const QChar letra = m_fila.front();
        m_fila.remove(0, 1);
        // Stops with the last letter, before another tick could ask an empty queue for its front.
        if (m_fila.isEmpty())
            m_ritmo.stop();
        // Allocated because postEvent takes ownership of the event and deletes it after delivery.
        auto* tecla =
            new QKeyEvent(QEvent::KeyPress, letra == u'\n' ? int(Qt::Key_Return) : letra.unicode(), {}, letra);
        // As the desktop stamps it, however late a busy machine is with it.
        tecla->setTimestamp(m_hora += m_ritmo.interval());
        // The window is looked up for each key, so one code can begin in one window and end in
        // another that has opened or closed meanwhile.
        QApplication::postEvent(JanelaDaVez()->windowHandle(), tecla);
    }

    QString m_fila;
    QTimer m_ritmo;
    QElapsedTimer m_relogio;
    // The stamp of the last key sent. It grows by exactly the interval, so at 5 ms per key the
    // stamps stay 5 ms apart even if the timer is late.
    quint64 m_hora = 0;
};

class LeiturasNoCaixa : public TesteComPdv {
protected:
    LeiturasNoCaixa()
    {
        tela::mostra(form);
        ReiniciaPDV(pdv);
    }

    void esperaItens(int quantos)
    {
        // The next item's number is one more than the items entered: for 3 items it waits for 4.
        tela::espera([&] { return caixa.venda.proximoItem == quantos + 1; });
        EXPECT_EQ(caixa.venda.proximoItem, quantos + 1);
    }

    const std::array<std::chrono::milliseconds, 4> ritmos{2ms, 5ms, 10ms, 20ms};
    const QString arroz = "7899900000011";
    Caixista caixista;
    // Declared before the form, so this operator is in use while the form is built and until it is
    // gone.
    UsaOperador emUso{caixista};
    LeitorDeMesa leitor;
    TFormPrin form{pdv};
};

} // namespace

TEST_F(LeiturasNoCaixa, FiftyPlainSalesEachScannedAtTheLastOnesNoticeLoseNothing)
{
    constexpr int vendas = 50;
    int feitas = 0;
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); }, tela::Vezes::Todas);
    tela::aoAbrir<TFormEcf_PressioneOK>(
        [&](TFormEcf_PressioneOK& aviso) {
            // The next sale's product is scanned while this sale's notice is still open. The count
            // picks the rhythm: the first sale gives 5 ms, and the fourth comes round to 2 ms.
            leitor.le(arroz, ritmos[++feitas % ritmos.size()]);
            // The handler presses nothing itself; the scan has to make the notice close.
            tela::espera([&] { return !aviso.isVisible(); });
        },
        tela::Vezes::Todas);
    leitor.le(arroz, 2ms);
    // A failed check ends the loop, so one lost scan is not followed by the rest of the fifty
    // sales.
    while (feitas < vendas && !HasFailure()) {
        esperaItens(1);
        tela::tecla(Qt::Key_F8);
    }
    esperaItens(1);
    // Fifty sales and the scan made at the last notice, which opened one more: 51 items.
    EXPECT_EQ(base.itens.onde(&ItemDbf::codigo, 1).size(), vendas + 1u);
}

TEST_F(LeiturasNoCaixa, WhileTheAuthorityIsSlowTheScreenLivesAndAScanWaitsForTheNextSale)
{
    SefazDeTeste sefaz;
    sefaz.configuraCaixa(banco);
    publica();
    configura("EcfTipoEmissaoFiscal", "4");
    caixa.ModoNFCe = true;
    caixa.serieNFCe = 1;
    sefaz.lenta(3000);

    QElapsedTimer desde;
    // The longest time between two ticks of a 50 ms timer, which is how long the event loop stood
    // still and the screen with it.
    qint64 maiorParada = 0;
    QTimer volta;
    QObject::connect(&volta, &QTimer::timeout, [&] { maiorParada = std::max(maiorParada, desde.restart()); });
    tela::aoAbrir<TFormPagtoDN>([&](auto&) {
        desde.start();
        volta.start(50ms);
        // Half way through the three seconds that the answer takes, so the code arrives while the
        // sale is still being authorised.
        QTimer::singleShot(1500ms, &volta, [&] { leitor.le(arroz, 5ms); });
        tela::tecla(Qt::Key_F7);
    });
    tela::aoAbrir<TFormEcf_PressioneOK>(
        [](TFormEcf_PressioneOK& aviso) { tela::espera([&] { return !aviso.isVisible(); }); });
    tela::digita("2\n");
    tela::tecla(Qt::Key_F8);
    esperaItens(1);
    volta.stop();
    EXPECT_LT(maiorParada, 2800) << "a second, and what a busy machine adds";
    ASSERT_EQ(sefaz.notas().size(), 1);
    // One product in the note, and one item in the new sale, show that the scan went to the next
    // sale and not into the one being authorised.
    EXPECT_EQ(sefaz.notas()[0].xml.count("<det "), 1);
    ASSERT_EQ(itensDaVenda().size(), 1u);
    EXPECT_EQ(itensDaVenda()[0].codigo, 1);
}

TEST_F(LeiturasNoCaixa, WhatIsTypedAtTheNoticeGoesOnToTheItem)
{
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
    tela::aoAbrir<TFormEcf_PressioneOK>([](TFormEcf_PressioneOK& aviso) {
        tela::digita("3");
        // The digit itself must close the notice, and then appear in the code field rather than be
        // swallowed.
        tela::espera([&] { return !aviso.isVisible(); });
    });
    tela::digita("1\n");
    tela::tecla(Qt::Key_F8);
    tela::espera([] { return tela::texto("edtCodigo") == "3"; });
    // Completes what the notice passed on, giving 3*1, three units at 10,00.
    tela::digita("*1\n");
    EXPECT_EQ(tela::texto("edtTot1"), "30,00");
}

TEST_F(LeiturasNoCaixa, AScanDuringPaymentChangesNothing)
{
    const EstadoPagamento& pago = caixa.pagamento;
    QString digitado;
    bool porToque = false;
    const auto toca = [](const QString& nome) {
        const QWidget& botao = tela::controle(nome);
        QTest::mouseClick(botao.window()->windowHandle(), Qt::LeftButton, {},
                          botao.mapTo(botao.window(), botao.rect().center()));
    };
    // Serves each payment window according to how it was opened: by touch it enters 5, by a typed
    // key it enters the prepared value, and otherwise a scan opened it, and the window must go
    // away by itself.
    const auto naEspecie = [&](TFormPadrao& especie) {
        if (porToque) {
            tela::controle<TEditNum>("edtValor").SetValor(5);
            return toca("btnF7");
        }
        if (!digitado.isEmpty()) {
            // Emptied as it is used, so the windows that follow count as opened by a scan.
            tela::digita(std::exchange(digitado, {}));
            return tela::tecla(Qt::Key_F7);
        }
        leitor.espera();
        tela::espera([&] { return !especie.isVisible(); });
    };
    tela::aoAbrir<TFormPlanoVenda>([](auto&) { tela::tecla(Qt::Key_F7); });
    tela::aoAbrir<TFormFormaPagto>([&](TFormFormaPagto& pagamento) {
        tela::aoAbrir<TFormPadrao>(naEspecie, tela::Vezes::Todas);
        digitado = "4";
        tela::digita("2");
        // 4 of the 10,00 are paid this way on purpose, so that a scan which altered or removed a
        // payment would show in the 6,00 left.
        ASSERT_EQ(pago.ValorTK, 4);
        // Codes beginning with each digit from 1 to 8, since a single digit is also a key that
        // picks a way to pay, as the 2 did above.
        for (int digito = 1; digito <= 8; ++digito) {
            caixista.avisos.clear();
            leitor.le(QString::number(digito) + "991234567895", ritmos[digito % ritmos.size()]);
            leitor.espera();
            ASSERT_TRUE(pagamento.isVisible()) << digito;
            EXPECT_EQ(&tela::atual(), &pagamento) << digito;
            EXPECT_EQ(tela::texto("getTotal1") + '|' + tela::texto("getTK"), "6,00|4,00") << digito;
            EXPECT_TRUE(caixista.avisos.join("").contains("Volte com Esc e passe o produto novamente.")) << digito;
        }
        // From here on the handler takes the window as opened by touch. The scans before must not
        // have left the form rejecting real payments.
        porToque = true;
        toca("btnTK");
        EXPECT_EQ(tela::texto("getTK"), "5,00") << "a payment made by touch after a scan stands";
        tela::tecla(Qt::Key_Escape);
    });
    tela::digita("1\n");
    tela::tecla(Qt::Key_F7);
    // The eight scans told the cashier to pass the product again, so none of them may have entered
    // an item as well.
    EXPECT_EQ(itensDaVenda().size(), 1u);
}

TEST_F(LeiturasNoCaixa, ACodeThatBeginsWithTheCardsKeyChargesNoCard)
{
    BobinaDeTeste bobina;
    CartoesDeTeste cartoes(caixa, Operadora::Cappta);
    DialogosTefDeTeste dialogos;
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    tela::aoAbrir<TFormPlanoVenda>([](auto&) { tela::tecla(Qt::Key_F7); });
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) { tela::tecla(Qt::Key_Return); });
    tela::aoAbrir<TFormFormaPagto>([&](TFormFormaPagto& pagamento) {
        for (const auto ritmo : ritmos) {
            leitor.le("5909090909090", ritmo);
            leitor.espera();
            ASSERT_TRUE(pagamento.isVisible());
            // Counts pending charges along with settled ones, so a card charge begun and then
            // abandoned would be noticed.
            EXPECT_EQ(cartoes.pendente() + cartoes.cobrado(), 0);
        }
        // The same digit that begins the code, now pressed alone, must still charge the card, for
        // the full 10,00.
        tela::digita("5");
    });
    tela::digita("1\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(cartoes.cobrado(), 10);
}

TEST_F(LeiturasNoCaixa, TheCashHandedOverIsNeverABarcode)
{
    tela::aoAbrir<TFormPagtoDN>([&](TFormPagtoDN& dinheiro) {
        for (const auto ritmo : ritmos) {
            leitor.le(arroz, ritmo);
            leitor.espera();
            ASSERT_TRUE(dinheiro.isVisible());
            // The value and the change are joined: 10,00 and 0,00, as they stood before the scan.
            EXPECT_EQ(tela::texto("edtValor") + tela::texto("lblTroco"), "10,000,00");
        }
        // Typing still works after the scans: 50 for a sale of 10,00 gives 40,00 of change.
        tela::digita("50");
        EXPECT_EQ(tela::texto("lblTroco"), "40,00");
        tela::tecla(Qt::Key_Escape);
    });
    tela::digita("1\n");
    tela::tecla(Qt::Key_F8);
}

TEST_F(LeiturasNoCaixa, WhileASizeIsChosenTheNextScanWaitsForIt)
{
    configura("Est_GradeCor", "TRUE");
    tela::aoAbrir<TFormSelectGradeCor>([&](TFormSelectGradeCor& tamanhos) {
        tela::tecla(Qt::Key_Down);
        // Noted after moving off the first line, so a scan that reset the choice would show as
        // clearly as one that moved it.
        const int escolhido = tela::controle<GradeBase>("grid").indiceAtual();
        for (const auto ritmo : {2ms, 20ms}) {
            leitor.le(arroz, ritmo);
            leitor.espera();
        }
        ASSERT_TRUE(tamanhos.isVisible());
        EXPECT_EQ(tela::controle<GradeBase>("grid").indiceAtual(), escolhido);
        tela::digita("\n");
    });
    tela::digita("10\n");
    // The item with its size and the two scans, which were held back and entered after it.
    esperaItens(3);
    EXPECT_GT(itensDaVenda()[0].grade, 0);
    EXPECT_EQ(itensDaVenda()[2].codigo, 1);
}

TEST_F(LeiturasNoCaixa, GoodsScannedWhileAServiceGetsItsEmployeeFollowIt)
{
    configura("Servico", "TRUE");
    tela::aoAbrir<TFormVendaItem_Funcionario>([&](auto&) {
        // A code is scanned in each of the two fields and must leave it empty for the real entry.
        // The two scans then follow the service, which makes three items.
        for (const char* campo : {"edtFunario", "edtFracao"}) {
            EXPECT_EQ(tela::foco(), campo);
            leitor.le(arroz, 5ms);
            leitor.espera();
            EXPECT_EQ(tela::texto(campo), "");
            tela::digita("2\n");
        }
        tela::tecla(Qt::Key_F7);
    });
    tela::digita("16\n");
    esperaItens(3);
    EXPECT_EQ(itensDaVenda()[2].codigo, 1);
}

TEST_F(LeiturasNoCaixa, GoodsScannedWhileADeliveryIsTypedAreNoPartOfIt)
{
    tela::aoAbrir<TFormEntregaPorEcf>([&](TFormEntregaPorEcf& entrega) {
        // The text was already there, so neither the digits nor the Enter of the scan may change
        // it or move on to the next field.
        for (const char* campo : {"edtEndereco", "edtRefcia", "edtObs"}) {
            tela::preenche(campo, "Rua 7, casa 12");
            leitor.le(arroz, 5ms);
            leitor.espera();
            EXPECT_EQ(tela::texto(campo), "Rua 7, casa 12");
            EXPECT_EQ(tela::foco(), campo);
        }
        entrega.conclui();
    });
    // Opened directly, without a sale. The handler above runs while it is shown, and conclui
    // closes it.
    TFormEntregaPorEcf(caixa).exibe();
}
