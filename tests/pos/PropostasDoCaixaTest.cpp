/*
 * Plays a cashier at the sale window by simulated keys and checks what the plan, payment, card,
 * discount and customer dialogs propose when little more than Enter is pressed. The fixture writes
 * the shop's settings, reads them into the till, shows the main form and resets the till. A test
 * registers a handler for a dialog with tela::aoAbrir before it sends the key that opens that
 * dialog, and nests handlers where one dialog opens another. Outcomes are read from the booked
 * payment lines, the central tables, the printed roll and the texts of the controls.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "pos/Reinicio.h"
#include "pos/forms/FormPrin.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCT.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/support/TesteComPagamento.h"
#include "support/Tela.h"

using testing::ElementsAre;

namespace {

/// A new shop's till, with the settings of manual/loja/ajustes.txt and somebody who takes all that it proposes.
class PropostasDoCaixa : public TesteComPagamento {
protected:
    PropostasDoCaixa()
    {
        GravaConfig({{"Ecf_ExportarAuto", "TRUE"},
                     {"PdvNDias", "30"},
                     {"PdvNMaxParcela", "10"},
                     {"PDVMSGCC", "RECONHECO E PAGAREI A ESTA LOJA O VALOR ACIMA, NOS SEUS VENCIMENTOS."},
                     {"PdvDescMaxVnd", "10"},
                     {"PdvDescMaxItem", "10"},
                     {"ECF_SUPOP", "TRUE"},
                     {"Ecf_InformarAdm", "TRUE"}});
        // Read back after the write, so that the window and the reset below already run on these
        // settings.
        caixa.config = LeConfiguracaoCaixa();
        tela::mostra(form);
        ReiniciaPDV(pdv);
    }

    /// Enter until the dialog ends.
    template <class Form>
    static void soEnter()
    {
        // This just registers the handler; it runs when a dialog of that class opens later. The
        // limit of 15 ends the loop even if a field keeps refusing Enter, and isVisible() stops it
        // early, so that no Enter is left over for the window beneath.
        tela::aoAbrir<Form>([](Form& dialogo) {
            for (int vez = 0; vez < 15 && dialogo.isVisible(); ++vez)
                tela::digita("\n");
        });
    }

    /// F7 on 7 units of product 1, at 10,00. The terms are typed, and then it is Enter alone.
    void vende(const std::function<void()>& condicoes)
    {
        tela::digita("7*1\n");
        // condicoes runs inside the plan dialog, so whatever it types lands there. The Enters that
        // follow accept the rest as proposed.
        tela::aoAbrir<TFormPlanoVenda>([&](TFormPlanoVenda& plano) {
            condicoes();
            for (int vez = 0; vez < 15 && plano.isVisible(); ++vez)
                tela::digita("\n");
        });
        operador.responde("Confirma emissão do comprovante?", true);
        tela::tecla(Qt::Key_F7);
        // Expects exactly one sale closed, so a test that sells twice has to set encerradas back
        // to 0 in between.
        EXPECT_EQ(encerradas, 1);
    }

    // The handler comes before F2, because the search opens on that key.
    static void achaJoao()
    {
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("joao\n"); });
        tela::tecla(Qt::Key_F2);
    }

    // parcelas is typed without an Enter of its own; the loop in vende supplies it.
    static void joaoAPrazo(const QString& parcelas)
    {
        achaJoao();
        tela::digita("2\n" + parcelas);
    }

    // Constructed before the body of the constructor runs, hence before the settings are written.
    // It is shown after they have been read.
    TFormPrin form{pdv};
};

} // namespace

TEST_F(PropostasDoCaixa, ASaleOnTermsIsOwedWholeByWhoWasChosenOnThePapersDates)
{
    soEnter<TFormFormaPagto>();
    soEnter<TFormPagtoCC>();
    vende([] { joaoAPrazo("3"); });
    EXPECT_THAT(linhasDe(1), ElementsAre("CC 70,00"));
    // 70,00 in three gives 23,33 twice, and the last instalment takes the remaining 23,34, so that
    // the debt adds up to the sale. Code 2 is the customer found as joao.
    EXPECT_THAT(linhas("SELECT resp, valor, vencto - current_date FROM receber WHERE emissao::date = current_date "
                       "ORDER BY parcela"),
                ElementsAre("2|23.33|30", "2|23.33|60", "2|23.34|90"));
    for (const int dias : {30, 60, 90})
        EXPECT_THAT(bobina.texto(), Contem(FormataData(Hoje().addDays(dias))));
}

TEST_F(PropostasDoCaixa, TheTotalWithTheShopsSurchargeIsShownBeforeF8AsksForMoney)
{
    GravaConfig("PdvAcresAuto", "10");
    tela::digita("7*1\n");
    tela::aoAbrir<TFormPagtoDN>([&](auto&) {
        // The texts of two labels are joined: 77,00 for the total and 7,00 for the surcharge,
        // which is 10 per cent of 70,00. The check sits in the handler of the cash dialog, so the
        // window has to show both by the time that dialog opens.
        EXPECT_EQ(form.findChild<QLabel*>("edtTot1")->text() + form.findChild<QLabel*>("lblAjuste")->text(),
                  "77,007,00");
        tela::tecla(Qt::Key_F7);
    });
    // Declining the receipt does not undo the sale; its cash line is expected all the same.
    operador.responde("Confirma emissão do comprovante?", false);
    tela::tecla(Qt::Key_F8);
    EXPECT_THAT(linhasDe(1), ElementsAre("DN 77,00"));
}

TEST_F(PropostasDoCaixa, TheSameKeysAtSightBookCash)
{
    soEnter<TFormFormaPagto>();
    soEnter<TFormPagtoDN>();
    // No terms are typed here, so the plan stays as proposed, and the same Enters have to end in
    // the cash dialog.
    vende([] {});
    EXPECT_THAT(linhasDe(1), ElementsAre("DN 70,00"));
}

TEST_F(PropostasDoCaixa, ThePaymentStartsOnWhatTheDavForeseesIfTheSaleStillTakesIt)
{
    // Each row holds the terms, the customer, the kind of payment foreseen and the kind expected.
    // CC at sight gives way to DN, and DN on terms gives way to CC, while CT at sight and CH on
    // terms are kept.
    const std::tuple<CondicaoPagto, int, QString, QString> casos[] = {
        {CondicaoPagto::AVista, consumidorSemCadastro, "CT", "CT"},
        {CondicaoPagto::AVista, 1, "CC", "DN"}, // The terms were given up.
        {CondicaoPagto::APrazo, 1, "DN", "CC"}, // They were agreed only at the till.
        {CondicaoPagto::APrazo, 1, "CH", "CH"},
    };
    for (const auto& [condicao, cliente, prevista, proposta] : casos) {
        // The record is replaced whole in each round, so no flag of the row before survives and
        // just one of the four is set.
        pdv.registroVenda = {.codigo = 1, .operacao = OperacaoVenda::dav};
        pdv.registroVenda.pagtoDn = prevista == "DN";
        pdv.registroVenda.pagtoCt = prevista == "CT";
        pdv.registroVenda.pagtoCh = prevista == "CH";
        pdv.registroVenda.pagtoCc = prevista == "CC";
        venda.condicao = condicao;
        venda.cliente.codigo = cliente;
        EXPECT_EQ(EspecieProposta(pdv), proposta) << prevista.toStdString();
    }
    pdv.registroVenda = {};
    venda.condicao = CondicaoPagto::AVista;
    venda.especiesPermitidas = {"CH", "CT"};
    EXPECT_EQ(EspecieProposta(pdv), "CT") << "a plan that refuses cash";
}

TEST_F(PropostasDoCaixa, TheFirstCardTakesTheSalesInstalmentsUnlessItIsADebitCard)
{
    for (const auto& [cartao, parcelas] : {std::pair("1", 6), std::pair("2", 1)}) {
        // vende expects a count of exactly 1, also in the second round.
        encerradas = 0;
        // The card dialog's handler is registered inside the payment dialog, ahead of the 5 that
        // opens it.
        tela::aoAbrir<TFormFormaPagto>([&](auto&) {
            tela::aoAbrir<TFormPagtoCT>([&](auto&) { tela::digita(QString("\n%1\nA1\n\n\n").arg(cartao)); });
            tela::digita("5");
        });
        operador.responde("Valor total da venda atingido.", true);
        vende([] { joaoAPrazo("6"); });
        EXPECT_EQ(base.rec_ct.ultima()->parcela, parcelas);
    }
}

TEST_F(PropostasDoCaixa, ADebitCardTakesNoInstalmentsWithoutTheServerEither)
{
    abreVenda({60});
    aPrazo(6);
    // The field starts on the sale's 6 instalments and has to fall to 1 once card 2 is entered.
    // Escape then leaves without paying, so the same sale serves the second run.
    const auto confere = [&] {
        tela::aoAbrir<TFormPagtoCT>([](auto&) {
            EXPECT_EQ(tela::texto("edtParc"), "6");
            tela::digita("\n2\n");
            EXPECT_EQ(tela::texto("edtParc"), "1");
            tela::tecla(Qt::Key_Escape);
        });
        TFormPagtoCT(pdv).exibe();
    };
    DefineStatusConexao(Conexao::OffLine);
    confere();

    // Nor with a copy from before the upgrade, while the server can be asked.
    DefineStatusConexao(Conexao::OnLine);
    GravaConfig("EcfUsoOffLine", "TRUE");
    // op is emptied in the till's own table alone, and the outcome has to stay the same.
    base.admc.alteraOnde(&AdmcDbf::codigo, 2, [](AdmcDbf& cartao) { cartao.op.clear(); });
    confere();
}

TEST_F(PropostasDoCaixa, ADiscountStaysOnASaleThatTheCashierGoesBackToUntilAnItemIsAdded)
{
    // Goes through the plan to the payment by F7 twice, checks the total, runs the script and
    // leaves by Escape, so that the sale stays open for the next call.
    const auto noPagamento = [](const QString& total, const std::function<void()>& roteiro) {
        tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
            tela::aoAbrir<TFormFormaPagto>([=](auto&) {
                EXPECT_EQ(tela::texto("getTotal1"), total);
                roteiro();
                tela::tecla(Qt::Key_Escape);
            });
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
    };
    tela::digita("7*1\n");
    noPagamento("70,00", [&] {
        supervisor.libera("APLICAÇÃO DE DESCONTO");
        tela::aoAbrir<TFormPagtoDesc>([](auto&) { tela::preenche("edtValor", "7\n"); });
        tela::digita("7");
    });
    // 70,00 less 7,00 is still 63,00 after leaving and coming back. One more unit makes eight, and
    // the total is the full 80,00 because the new item drops the discount.
    noPagamento("63,00", [] {});
    tela::digita("1\n");
    noPagamento("80,00", [] {});
}

TEST_F(PropostasDoCaixa, TheNextDigitReplacesTheCodeOfWhoWasFoundAndAMissingCpfIsSaid)
{
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '000.000.000-00' WHERE codigo = 2");
    tela::aoAbrir<TFormClienteVenda>([](auto&) {
        achaJoao();
        const auto& cpf = tela::controle<QLineEdit>("edtCpfCgc");
        // Text and placeholder are joined, so a leftover in either would fail the check. A CPF of
        // zeros counts as none.
        EXPECT_EQ(cpf.text() + cpf.placeholderText(), "Sem CPF no cadastro");
        tela::fotografa(tela::atual(), "TFormClienteVenda-semCpf");
        // Were the digit added to the code 2 already there, another customer than 1 would be
        // looked up.
        tela::digita("1\n");
        EXPECT_EQ(tela::texto("edtNomeCliente") + cpf.placeholderText(), "MARIA APARECIDA SOUZA");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
}

TEST_F(PropostasDoCaixa, WithoutAPlanTheLargestDiscountIsTheSupervisorsToo)
{
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        supervisor.libera("APLICAÇÃO DE DESCONTO");
        tela::aoAbrir<TFormPagtoDesc>([&](auto&) {
            // Ten per cent of 70,00 is 7,00. The release is registered first because even a
            // discount within that limit needs the supervisor here.
            EXPECT_EQ(tela::texto("BarraStatus"), "Desconto máximo: R$ 7,00.");
            tela::preenche("edtValor", "7\n");
        });
        tela::digita("7");
        soEnter<TFormPagtoDN>();
        tela::digita("\n");
    });
    vende([] {});
    EXPECT_THAT(linhasDe(1), ElementsAre("DN 63,00"));
}
