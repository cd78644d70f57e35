/*
 * Plays the cashier by keys alone. Since a dialog holds up the key press that opened it, each
 * method first registers what to do in the coming dialog and then presses the key, and nested
 * dialogs are registered from inside the outer one. The messages shown meanwhile collect in
 * balconista until viu compares them.
 */
#include "app/support/TesteNoBalcao.h"

#include "core/forms/FormIdentificacao.h"
#include "core/forms/FormPedeTexto.h"
#include "pos/forms/caixa/FormTransacoes.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "sales/forms/FormDavCon.h"
#include "sales/forms/FormDavReg.h"
#include "sales_list/forms/FormVndConsulta.h"

void TesteNoBalcao::paga(const Condicoes& condicoes, const std::vector<Passo>& especies)
{
    // The arguments are captured by reference, so the F7 at the end has to open this dialog before
    // the method returns.
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        if (condicoes.cliente > 0)
            tela::preenche("edtCliente", QString::number(condicoes.cliente) + '\n');
        if (condicoes.plano > 0)
            tela::preenche("edtPlano", QString::number(condicoes.plano));
        if (condicoes.boleto)
            tela::preenche("edtBoleto", " ");
        pagara(especies);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F7);
}

void TesteNoBalcao::pagara(const std::vector<Passo>& especies)
{
    // The steps are copied, because the payment form may open after the caller's list is gone.
    tela::aoAbrir<TFormFormaPagto>([especies](auto&) {
        for (const Passo& passo : especies)
            passo();
    });
}

void TesteNoBalcao::vendeEmDinheiro(const QString& itens, const QString& entregue)
{
    tela::digita(itens);
    confirmara<TFormPagtoDN>(entregue);
    tela::tecla(Qt::Key_F8);
}

void TesteNoBalcao::cancelaAUltimaNFCe()
{
    tela::aoAbrir<TFormTransacoes>([](auto&) {
        confirmara<TFormPedeTexto>("Cliente desistiu da compra");
        tela::tecla(Qt::Key_F9);
        tela::tecla(Qt::Key_Escape);
    });
    menu("mTransacoes");
}

void TesteNoBalcao::enviaNotasPendentes()
{
    tela::aoAbrir<TFormLogin>([](auto&) { tela::digita("1\n" + senhaDaLoja + "\n"); });
    menu("mTrocaOperador");
    tela::aoAbrir<TFormVndConsulta>([&](auto&) {
        tela::tecla(Qt::CTRL | Qt::Key_F);
        balconista.responde("atualiza o Status", true);
        tela::tecla(Qt::Key_F5);
        // Escape is pressed only while a dialog is open, so that none reaches the main form.
        for (int vez = 0; vez < 2 && QApplication::activeModalWidget(); ++vez)
            tela::tecla(Qt::Key_Escape);
    });
    menu("mConsultaVendas");
}

void TesteNoBalcao::emiteDav(const Passo& digitacao)
{
    tela::aoAbrir<TFormDavCon>([&](auto&) {
        tela::aoAbrir<TFormDavReg>([&](auto&) {
            digitacao();
            balconista.escolhera("DAV nº", OpcaoEscolhida{1});
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::Key_Escape);
    });
    menu("mConsultaDav");
}

void TesteNoBalcao::viu(const QStringList& trechos)
{
    std::vector<testing::Matcher<QString>> esperadas;
    for (const QString& trecho : trechos)
        esperadas.push_back(Contem(trecho));
    // The exchange empties the list, so each check sees only the messages since the last one. They
    // must match in number and order.
    EXPECT_THAT(std::exchange(balconista.mensagens, {}), testing::ElementsAreArray(esperadas));
    EXPECT_FALSE(OperacaoEmAndamento(programa->pdv().caixa));
}
