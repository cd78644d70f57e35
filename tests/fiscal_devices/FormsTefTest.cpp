#include "app/dispositivos/CriaDispositivos.h"
#include "fiscal_devices/forms/DialogosTefNaTela.h"
#include "fiscal_devices/forms/FormTefEstorno.h"
#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "fiscal_devices/forms/FormTefFormaParcelamento.h"
#include "fiscal_devices/forms/FormTefPergunta.h"
#include "fiscal_devices/forms/FormTefReimpressao.h"
#include "fiscal_devices/forms/FormTefScopeInteracao.h"
#include "fiscal_devices/support/TesteComTef.h"
#include "simulators/devices/CapptaSimulado.h"
#include "support/Tela.h"

namespace {

template <Operadora operadora>
struct NaTela : TesteComTef {
    NaTela()
        : TesteComTef(operadora)
    {
        tef = CriaClienteTef(caixa, DialogosTefNaTela());
    }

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

TEST_F(TelasCappta, TheAmountAndTheInstalmentsAreCheckedAndKept)
{
    tela::aoAbrir<TFormTefFormaPagto>([&](auto&) {
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Selecione se a transação é Débito ou Crédito."));
        tela::digita("2");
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
        for (const char* recusado : {"7", "0"}) {
            tela::preenche("edtTefPagParcelas", recusado);
            tela::tecla(Qt::Key_F7);
        }
        EXPECT_TRUE(operador.viu("maior do que o configurado(6)!"));
        tela::preenche("edtTefPagParcelas", "3\n2");
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_EQ(tef->pagaCartao(100), PagamentoTef::Aprovado);
    EXPECT_EQ(cartoes.pendente(), 80_rs);
    EXPECT_EQ(cartoes.rede.livro().last().parcelas, 3);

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
    novaVenda(0);
    bobina.limpa();

    tela::aoAbrir<TFormTefReimpressao>([&](auto&) {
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
    cartoes.rede.roteiriza({Desfecho::Pergunta, Desfecho::Pergunta, Desfecho::Trava});
    escolheDebito();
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
    EXPECT_EQ(cartoes.cobrado() + cartoes.pendente(), 100_rs);
}

} // namespace
