/*
 * Drives the card payment forms with simulated keystrokes against simulated card networks. A test
 * first registers, with tela::aoAbrir, what to do when a form opens, and then makes the call that
 * opens it; handlers for the same form serve its openings in the order they were registered. The
 * outcome is read from the returned status, the network's book and the payment totals kept by the
 * till.
 */
#include "app/dispositivos/CriaDispositivos.h"
#include "fiscal_devices/forms/DialogosTefNaTela.h"
#include "fiscal_devices/forms/FormTefEstorno.h"
#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "fiscal_devices/forms/FormTefFormaParcelamento.h"
#include "fiscal_devices/forms/FormTefPergunta.h"
#include "fiscal_devices/forms/FormTefReimpressao.h"
#include "fiscal_devices/forms/FormTefScopeInteracao.h"
#include "fiscal_devices/support/TesteComTef.h"
#include "fiscal_devices/tef/scope/ColetaScope.h"
#include "simulators/devices/CapptaSimulado.h"
#include "simulators/devices/ScopeSimulado.h"
#include "support/Tela.h"

namespace {

template <Operadora operadora>
struct NaTela : TesteComTef {
    NaTela()
        : TesteComTef(operadora)
    {
        // Replaces the client made by the base class, whose dialogues are scripted, with one that
        // opens the real forms.
        tef = CriaClienteTef(caixa, DialogosTefNaTela());
    }

    // Call it before the payment, as it just registers the keys to press: 1 picks debit and F7
    // confirms.
    static void escolheDebito()
    {
        tela::aoAbrir<TFormTefFormaPagto>([](auto&) {
            tela::digita("1");
            tela::tecla(Qt::Key_F7);
        });
    }
};

using TelasCappta = NaTela<Operadora::Cappta>;
using TelasScope = NaTela<Operadora::Scope>;

// A refused entry leaves the form open, so a single handler can try several values on it before
// one is accepted.
TEST_F(TelasCappta, TheAmountAndTheInstalmentsAreCheckedAndKept)
{
    tela::aoAbrir<TFormTefFormaPagto>([&](auto&) {
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Selecione se a transação é Débito ou Crédito."));
        tela::digita("2");
        // One cent above the 100.00 asked is refused and the field goes back to 100,00. Zero is
        // refused too, and then 80 is accepted as a part payment.
        tela::preenche("edtTefPagValor", "100,01");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Valor superior ao permitido"));
        EXPECT_EQ(tela::texto("edtTefPagValor"), "100,00");
        tela::preenche("edtTefPagValor", "0");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Informe o valor ou cancele"));
        tela::preenche("edtTefPagValor", "80");
        tela::tecla(Qt::Key_F7);
    });
    tela::aoAbrir<TFormTefFormaParcelamento>([&](auto&) {
        // Both are out of range: 7 passes the configured maximum of 6, and 0 is no instalment at
        // all.
        for (const char* recusado : {"7", "0"}) {
            tela::preenche("edtTefPagParcelas", recusado);
            tela::tecla(Qt::Key_F7);
        }
        EXPECT_TRUE(operador.viu("maior do que o configurado(6)!"));
        // What follows the line break must not be joined to the number: the network's book has to
        // show 3, not 32.
        tela::preenche("edtTefPagParcelas", "3\n2");
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_EQ(tef->pagaCartao(100), PagamentoTef::Aprovado);
    EXPECT_EQ(cartoes.pendente(), 80_rs);
    EXPECT_EQ(cartoes.rede.livro().last().parcelas, 3);

    // The remaining 20.00 meets a question from the network. Escape gives it up, and the 80.00
    // already approved must stay.
    cartoes.rede.roteiriza({Desfecho::Pergunta});
    escolheDebito();
    tela::aoAbrir<TFormTefPergunta>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_EQ(tef->pagaCartao(20), PagamentoTef::NaoAprovado);
    EXPECT_EQ(pago.ValorCT, 80_rs);
}

TEST_F(TelasCappta, APaymentIsReprintedAndThenReversedFromTheList)
{
    escolheDebito();
    tef->pagaCartao(100);
    tef->vendaGravada();
    // Starts afresh with number 0, so that ValorCT can show at the end that the reversal added
    // nothing.
    novaVenda(0);
    // Drops the receipts of the payment, so that the text checked below comes from the reprint
    // alone.
    bobina.limpa();

    tela::aoAbrir<TFormTefReimpressao>([&](auto&) {
        // Two choices and then control number 9, which the network does not know. The form stays
        // open for the right number.
        tela::digita("2\n2\n9");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Não foi possível reimprimir o cupom!"));
        tela::preenche("edtNumControle", "1");
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormTefReimpressao(tef.get()).exibe());
    EXPECT_THAT(bobina.texto(), testing::AllOf(Contem("VIA DO CLIENTE"), testing::Not(Contem("VIA DA LOJA"))));

    tela::aoAbrir<TFormTefEstorno>([&](auto&) {
        EXPECT_FALSE(tela::controle("edtValor").isVisible());
        EXPECT_EQ(tela::controle<QLineEdit>("edtSenhaAdmCancelamento").echoMode(), QLineEdit::Password);
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("não pode ser vazia"));
        tela::preenche("edtSenhaAdmCancelamento", CapptaSimulado::senhaAdministrativa);
        // Registered from inside the other handler, because the question opens during the F7
        // below.
        tela::aoAbrir<TFormTefPergunta>([](auto&) {
            EXPECT_THAT(tela::texto("memoPergunta"), Contem("Número de Controle: 000001"));
            tela::digita("1\n");
        });
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_TRUE(TFormTefEstorno(tef.get()).exibe());
    EXPECT_EQ(cartoes.cobrado(), 0_rs);
    EXPECT_EQ(pago.ValorCT, 0_rs);
}

TEST_F(TelasScope, TheCashierTypesTheCardBesideThePinPadOrCancels)
{
    // One outcome for each of the three payments: the first question is answered, the second is
    // given up with Escape, and the stall is left with F5.
    cartoes.rede.roteiriza({Desfecho::Pergunta, Desfecho::Pergunta, Desfecho::Trava});
    escolheDebito();
    // The first payment opens the form twice, for the card number and then for the password, which
    // has to be masked.
    tela::aoAbrir<TFormTefScopeInteracao>([](auto&) { tela::digita("4111111111111111\n"); });
    tela::aoAbrir<TFormTefScopeInteracao>([](auto&) {
        EXPECT_EQ(tela::controle<QLineEdit>("edtColeta").echoMode(), QLineEdit::Password);
        tela::digita("1234\n");
    });
    EXPECT_EQ(tef->pagaCartao(100), PagamentoTef::Aprovado);
    tef->vendaGravada();

    for (const Qt::Key tecla : {Qt::Key_Escape, Qt::Key_F5}) {
        novaVenda(8);
        escolheDebito();
        tela::aoAbrir<TFormTefScopeInteracao>([=](auto&) { tela::tecla(tecla); });
        EXPECT_EQ(tef->pagaCartao(50), PagamentoTef::NaoAprovado);
        EXPECT_THAT(tela.letreiros.last(), Contem("Transacao cancelada"));
    }
    // Charged or still pending, the first 100.00 is the one amount left; the two cancelled
    // payments of 50.00 may appear in neither sum.
    EXPECT_EQ(cartoes.cobrado() + cartoes.pendente(), 100_rs);
}

/// A network that asks for a cheque to be read and a top-up to be chosen.
struct ScopeComRecarga : ScopeSimulado {
    using ScopeSimulado::ScopeSimulado;

    // The number of answers so far picks the state: cheque, then operator, then amount. After the
    // third answer value() finds no entry and returns scope::sucesso, which ends the dialogue.
    int ScopeStatus() override { return estados.value(respostas.size(), scope::sucesso); }
    int ScopeResumeParam(int, const QString& dados, AcaoScope) override
    {
        respostas << dados;
        return 0;
    }
    // Fills in the data and still returns erro, so a test can have the query fail although the
    // data is there.
    int ScopeGetCheque(scope::Cheque& cheque) override
    {
        cheque = {.banco = "341", .numero = "456", .valor = "80,00"};
        return erro;
    }
    int ScopeRecuperaOperadorasRecCel(int, QList<scope::OperadoraRecarga>& operadoras) override
    {
        operadoras = {{7, "NORTE"}, {8, "SUL"}};
        return erro;
    }
    int ScopeRecuperaValoresRecCel(int, scope::ValoresRecarga& valores) override
    {
        // Fixed values and a range are both given, so the text of the page tells which of the two
        // was used.
        valores = {.tipo = u'F', .valores = {{"20,00", "2,00", "19,00"}}, .faixas = {{"5,00", "15,00"}}};
        return erro;
    }
    int ScopeObtemHandle(int) override { return 0x10000; }
    QString ScopeObtemCampoExt(int, scope::Campo) override { return codigoDaRede; }

    const QList<int> estados{scope::imprimeCheque, scope::operadoraDaRecarga, scope::valorDaRecarga};
    QStringList respostas;
    QString codigoDaRede;
    int erro = 0;
};

TEST_F(TelasScope, ChequeAndTopUpPagesAreShownAndAnswered)
{
    // Runs the whole dialogue once and returns the text of its three pages. The same three answers
    // are expected even when the queries fail.
    const auto paginas = [&](const QString& rede, int erro) {
        ScopeComRecarga biblioteca(cartoes.rede);
        biblioteca.codigoDaRede = rede;
        biblioteca.erro = erro;
        QStringList lidas;
        for (const char* teclas : {"\n", "8\n", "2000\n"}) {
            // teclas is copied, because the handler runs after the loop has moved on.
            tela::aoAbrir<TFormTefScopeInteracao>([&lidas, teclas](auto&) {
                lidas << tela::controle<QPlainTextEdit>("memoMensagem").toPlainText();
                tela::digita(teclas);
            });
        }
        ColetaScope(caixa, biblioteca, DialogosTefNaTela(), {}).executa();
        EXPECT_THAT(biblioteca.respostas, testing::ElementsAre("", "8", "2000"));
        return lidas;
    };
    EXPECT_THAT(
        paginas("1", 0),
        testing::ElementsAre(Contem("Numero do cheque = 456\nValor = 80,00"), Contem("[8] -> Nome = [SUL]"),
                             testing::AllOf(Contem("Valor: 20,00 Bonus: 2,00"), testing::Not(Contem("15,00")))));
    // With 90 as the network's code the same data shows the range, 5,00 to 15,00, instead of the
    // fixed value.
    EXPECT_THAT(paginas("90", 0).value(2), Contem("5,00 Valor Maximo: 15,00"));
    EXPECT_THAT(paginas("1", 5), testing::Each(Contem("Erro Scope")));
}

} // namespace
