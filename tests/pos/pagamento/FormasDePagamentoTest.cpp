/*
 * Drives the till's payment dialogs with simulated keys, then checks both what the cashier reads
 * and what gets recorded. A callback given to tela::aoAbrir handles the next dialog of its type,
 * so it has to be registered before the key or call that opens that dialog; a dialog opened from
 * within another is handled by a nested callback. Answers to questions are queued the same way,
 * with operador.responde ahead of the step that asks. The tests work on one open sale (venda) and
 * the amounts paid so far (pago), then read the closed sale back as lines of species and value.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Usuarios.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormConsulta.h"
#include "finance/Credito.h"
#include "finance/forms/CtrlChequeReg.h"
#include "finance/support/Titulos.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCH.h"
#include "pos/forms/pagamento/FormPagtoCR.h"
#include "pos/forms/pagamento/FormPagtoCT.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "pos/forms/pagamento/TelasDePagamento.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/support/TesteComPagamento.h"
#include "sales/Descontos.h"
#include "support/SoTeclaEnter.h"
#include "support/Tela.h"
#include "till_state/Modo.h"

using testing::AllOf;
using testing::ElementsAre;

// Adds two dialog helpers to the payment fixture. One prepares the handling of a dialog that has
// yet to open, the other acts at once on the dialog that is open now.
class FormasDePagamento : public TesteComPagamento {
protected:
    // Call this before the step that opens Form, since it does no more than register the callback.
    // With digitado left empty nothing is typed, so F7 confirms the proposed value as it stands.
    template <class Form>
    void confirmaValor(const QString& proposto, const QString& digitado = {})
    {
        // The captures are copies because the callback runs after confirmaValor has returned, when
        // references to its parameters would dangle.
        tela::aoAbrir<Form>([=](auto&) {
            EXPECT_EQ(tela::texto("edtValor"), proposto);
            tela::digita(digitado);
            tela::tecla(Qt::Key_F7);
        });
    }

    /// Loses nothing typed.
    static void escEEnter(const char* pergunta)
    {
        // Declared before the object that puts it to use, so it is destroyed after it and is still
        // alive while the substitution lasts.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        // Taken before Esc, so the visibility checked below is that of the dialog that received
        // the key, whatever window is current afterwards.
        const QWidget& janela = tela::atual();
        tela::tecla(Qt::Key_Escape);
        // ElementsAre with one matcher demands exactly one question: a second prompt fails the
        // test just as a missing one does.
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem(pergunta)));
        EXPECT_TRUE(janela.isVisible());
    }
};

// An amount entered again for the same species is a new total, not an addition: 5 followed by 7
// leaves 7,00, not 12,00. The title is empty on the first entry and names the earlier amount on
// the second.
TEST_F(FormasDePagamento, ASecondAmountReplacesTheFirstAndItsDialogSaysSo)
{
    const int numero = abreVenda({50});
    const auto informa = [](const QString& tecla, const QString& valor, const QString& aviso) {
        tela::aoAbrir<TFormPagtoValor>([=](auto&) {
            EXPECT_EQ(tela::texto("lblTitle2"), aviso);
            tela::digita(valor);
            tela::tecla(Qt::Key_F7);
        });
        tela::digita(tecla);
    };
    // Each row holds the key that picks the species, the control showing what it has been paid,
    // and the species' name as the title writes it.
    const std::tuple<QString, QString, QString> casos[] = {
        {"1", "getDN", "dinheiro"}, {"2", "getTK", "ticket"}, {"4", "getCH", "cheque"}, {"5", "getCT", "cartão"}};
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        for (const auto& [tecla, pago, especie] : casos) {
            informa(tecla, "5", "");
            informa(tecla, "7", "Já informado: 5,00. Digite o total em " + especie + '.');
            EXPECT_EQ(tela::texto(pago), "7,00");
        }
        // Four species at 7,00 make 28,00 of the 50,00. Raising the cheque to 29 gives 29 + 3 × 7
        // = 50, which completes the payment, so the answer about the receipt must be queued before
        // this last entry.
        operador.responde("Confirma emissão do comprovante?", false);
        informa("4", "29", "Já informado: 7,00. Digite o total em cheque.");
    });
    MostraFormaPagto(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 7,00", "CH 29,00", "TK 7,00", "DN 7,00"));
}

// Follows 73,50 down to zero: 20,00 in ticket leaves 53,50, 30,00 on the card leaves 23,50, and
// 50,00 in cash pays that with 26,50 of change.
TEST_F(FormasDePagamento, ASaleIsPaidInThreeSpeciesByKeysAlone)
{
    RegistraTelasDePagamento();
    const int numero = abreVenda({73.50_rs});
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        tela::digita("6");
        EXPECT_TRUE(operador.viu("Forma de Pagamento disponível apenas a Prazo."));
        confirmaValor<TFormPagtoTK>("73,50", "20");
        tela::digita("2");
        // 60 is more than the 53,50 still due, and a card gives no change, so F7 is refused and
        // the dialog stays open for the amount to be replaced by 30.
        tela::aoAbrir<TFormPagtoCTSimples>([&](auto&) {
            tela::digita("60");
            tela::tecla(Qt::Key_F7);
            EXPECT_TRUE(
                operador.viu("Não é permitido dar troco na forma de pagamento Cartão.\nSe o cliente paga a taxa"));
            tela::preenche("edtValor", "30\n\n");
        });
        // The keypad's 5 arrives with a modifier that the main row's 5 lacks, and it has to open
        // the card dialog all the same.
        tela::tecla(Qt::KeypadModifier | Qt::Key_5);
        EXPECT_EQ(tela::texto("getTotal1"), "23,50");
        tela::aoAbrir<TFormPagtoDN>([&](auto&) {
            tela::digita("50\n");
            EXPECT_EQ(tela::texto("lblTroco"), "26,50");
            // This tela is an object, while tela:: names the namespace. A name before :: is looked
            // up only among namespaces and types, so the two can coexist.
            EXPECT_TRUE(tela.viu("TROCO:  R$ 26,50"));
            tela::digita("\n");
        });
        tela::digita("1");
    });
    operador.responde("Confirma emissão do comprovante?", true);
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) {
        EXPECT_EQ(tela::texto("lblTroco"), "26,50");
        EXPECT_EQ(tela::texto("lblTransacaoEncerrada"), "Transação encerrada (nº 0001).");
        tela::digita("\n");
    });
    MostraFormaPagto(pdv);
    // Cash is recorded net of change: 50,00 handed over less 26,50 returned gives 23,50, and the
    // three lines add up to the sale's 73,50.
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 30,00", "TK 20,00", "DN 23,50"));
    EXPECT_EQ(venda.numero, 0);
}

// Runs each refusal from a cleared sale. No dialog callback is registered, because
// FinalizaVendaPDV has to throw Abortado before it opens any, leaving its reason as the last
// message.
TEST_F(FormasDePagamento, ARefusedSpeciesSaysWhyAndOpensNothing)
{
    const QString comF7 = "volte à venda com Esc e tecle F7.";
    const std::tuple<QString, std::function<void()>, QString> casos[] = {
        {"CH", [&] { venda.especiesBloqueadas.CH = true; },
         "Forma de Pagamento indisponível.\n"
         "O segmento do cliente não a aceita: para informar outro cliente, "
             + comF7},
        {"TK", [&] { venda.modoRecebimento = true; }, "Forma de Pagamento indisponível para Recebimento de Título."},
        {"CT",
         [&] {
             // The plan allows cash, cheque and ticket, while the customer's segment blocks card
             // and ticket. What the message offers is the difference between the two, so ticket
             // drops out and cash and cheque remain.
             venda.plano.nome = "A VISTA";
             venda.especiesPermitidas = {"DN", "CH", "TK"};
             venda.especiesBloqueadas.CT = venda.especiesBloqueadas.TK = true;
         },
         "Forma de Pagamento disponível para:  Dinheiro - Cheque.\n"
         "O plano é A VISTA. Para trocá-lo, "
             + comF7},
        {"CC", [&] { venda.cliente.codigo = consumidorSemCadastro; },
         "Código de cliente inválido para pagamento em carteira.\nPara informar o cliente e o prazo, " + comF7},
        {" px", [] {}, "Forma de Pagamento em 'PX' indisponível."},
        {"CR", [] { DefineStatusConexao(Conexao::OffLine); },
         "Não é possível efetuar transações de Crédito no modo off-line.\n" + comoVoltarOnLine},
        {"CC", [&] { configura("ECF_BloqCarteiraVndOffLine", "TRUE"); },
         "Forma de Pagamento indisponível em modo Off-Line.\n" + comoVoltarOnLine},
    };
    for (const auto& [especie, prepara, aviso] : casos) {
        caixa.limpaVenda();
        prepara();
        EXPECT_THROW(FinalizaVendaPDV(pdv, especie), Abortado);
        EXPECT_EQ(operador.mensagens.last(), aviso);
    }
    caixa.limpaVenda();
    venda.plano.nome = "A VISTA";
    venda.maxParcelas = venda.maxParcelasSupervisor = 1;
    // Both limits are 1, so a supervisor could not grant the 3 instalments either. The message
    // also names the plan, since that is where the limit can be changed.
    EXPECT_EQ(falhaDe([&] { ConfereCartao(caixa, {.parcelas = 3}, {}); }),
              "Número de parcelas excede ao permitido.\nO máximo é 1.\nO plano é A VISTA. Para trocá-lo, " + comF7);
}

// Opening a species that is already paid and leaving with Esc keeps its amount, whereas typing 0
// takes it back. Closing the whole payment asks for confirmation while card or cheque amounts
// would be lost.
TEST_F(FormasDePagamento, AKeyPressedByMistakeForgetsNoCardOrCheque)
{
    abreVenda({80});
    const auto informa = [&](const char* tecla, const char* valor) {
        tela::aoAbrir<TFormPagtoValor>([=](auto&) {
            tela::digita(valor);
            // An empty valor means the key was pressed by mistake, so the dialog is left with Esc.
            // Otherwise F7 confirms what was typed, "0" included.
            tela::tecla(*valor ? Qt::Key_F7 : Qt::Key_Escape);
        });
        tela::digita(tecla);
    };
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        informa("5", "50");
        informa("4", "10");
        informa("5", "");
        informa("4", "");
        // 80 less 50 on card and 10 in cheque leaves 20,00, which shows that the two Esc passes
        // changed nothing.
        EXPECT_EQ(tela::texto("getTotal1"), "20,00");
        escEEnter("R$ 60,00 em cartão ou cheque terão de ser digitados de novo.");
        informa("5", "0");
        EXPECT_EQ(tela::texto("getTotal1"), "70,00") << "a card that wasn't charged is taken back";
        informa("4", "0");
        // Both amounts are back to zero, so this Esc has nothing to lose and closes the dialog
        // without a question being answered here.
        tela::tecla(Qt::Key_Escape);
    });
    MostraFormaPagto(pdv);
}

// The right is checked on the supervisor called for this very operation. The sale already carries
// a supervisor without either right, and that alone must not stop a cheque or a discount that
// calls for nobody.
TEST_F(FormasDePagamento, OnlyWhoeverIsCalledForAChequeOrADiscountNeedsTheRightToIt)
{
    Usuario semDireito = NovoUsuario(8, "FISCAL", "1", true);
    for (const char* direito : {"nSuperLiberarCheque", "nSuperPermiteDescAcimaPlano"})
        semDireito.direitos.proibe(direito);
    GravaUsuario(banco, semDireito);
    configura("PdvDescMaxVnd", "10");
    pdv.registroVenda.limitesPdv = LimitesDescontoDaLoja();
    abreVenda({100});
    venda.supervisor = semDireito.codigo; // Who released an old debt.

    const ChequeVenda cheque{.valor = 80, .vencimento = Hoje(), .cpfcgc = "12345670916"};
    // Opens the discount dialog for a negative valor and the surcharge dialog for a positive one.
    // The amount is typed without its sign, because the direction comes from the second argument.
    const auto concede = [&](Currency valor) {
        tela::aoAbrir<TFormPagtoDesc>([=](auto&) { tela::preenche("edtValor", CurrToStr2(valor.abs()) + '\n'); });
        SolicitaDescontoOuAcrescimo(pdv, valor > 0);
        return venda.total;
    };
    AceitaCheque(pdv, cheque);
    EXPECT_EQ(concede(1), 101);
    // The discount replaces the surcharge given just before: 100 − 1 = 99. Had the two been added
    // up, the total would be back at 100.
    EXPECT_EQ(concede(-1), 99);

    // A returned cheque under the same CPF turns the cheque accepted above into one that needs a
    // release. From here on a supervisor is called.
    banco.insere("chrec",
                 {{"codreceber", LancaTitulo(banco, {.valor = 70})}, {"cpfcgc", cheque.cpfcgc}, {"devoluc", "S"}});
    const QString porque = "\nEste CPF/CNPJ tem cheque devolvido.";
    supervisor.libera("Liberação de Cheque" + porque, semDireito.codigo);
    // Two different failures: here somebody does authorise but lacks the right; below, the release
    // itself is refused and the message gives the reason for asking.
    EXPECT_EQ(falhaDe([&] { AceitaCheque(pdv, cheque); }), "Supervisor não autorizado a liberar o cheque.");
    supervisor.recusa("Liberação de Cheque");
    EXPECT_EQ(falhaDe([&] { AceitaCheque(pdv, cheque); }), "Não foi possível efetuar o lançamento." + porque);
    // With this setting on, a discount calls for a supervisor even within the 10% limit, so the
    // same person's missing right now matters.
    configura("ECF_SUPOP", "TRUE");
    supervisor.libera("APLICAÇÃO DE DESCONTO", semDireito.codigo);
    EXPECT_THAT(falhaDe([&] { SolicitaDescontoOuAcrescimo(pdv, false); }), Contem("não autorizado a dar desconto"));
}

// The dialog proposes 100 less 5%, that is 95,00. Typing 90 does not cover it, so the discount is
// withdrawn and the total must return to 100.
TEST_F(FormasDePagamento, TheCashDiscountIsGivenOnlyWhenCashPaysItAll)
{
    configura("PdvDescVista", "5");
    const int numero = abreVenda({100});
    confirmaValor<TFormPagtoDN>("95,00", "90");
    VendaRapidaEmDinheiro(pdv);
    EXPECT_EQ(venda.total, 100);

    // 100 handed over covers the 95,00, so the discount holds. The sale is stored with 95,00 in
    // cash, −5 of discount and 5 of change.
    confirmaValor<TFormPagtoDN>("95,00", "100");
    operador.responde("Confirma emissão do comprovante?", false);
    VendaRapidaEmDinheiro(pdv);
    EXPECT_THAT(linhasDe(numero), ElementsAre("DN 95,00"));
    const VendaDbf gravada = *base.venda.ultima();
    EXPECT_EQ(std::tuple(gravada.descacres, gravada.troco), std::tuple(-5, 5));
}

// 100 in three instalments gives 33,33 twice and 33,34 for the last, so the cheques add up to the
// exact total.
TEST_F(FormasDePagamento, ChequesAreProposedByInstalmentAndTheLastTakesTheRounding)
{
    GravaConfig("PdvMaxNDias", "120");
    configura("Ecf_DadosCheque", "TRUE");
    abreVenda({100});
    aPrazo(3);
    tela::aoAbrir<TFormPagtoCH>([&](auto&) {
        EXPECT_THAT(tela::texto("lblTitle2"), Contem("Cheque à vista: digite a data de hoje"));
        // The fields go in order: bank, agency, account, its digit, cheque number, value, due date
        // and CPF. An empty Enter accepts what the field proposes. The date is 121 days ahead, one
        // past the limit of 120, so the cheque is held back until edtVencto is corrected.
        tela::digita("1\n1234\n5678\n9\n101\n\n" + Hoje().addDays(121).toString("ddMMyyyy") + "\n52998224725\n\n");
        EXPECT_TRUE(operador.viu("O vencimento não pode exceder a 120 dia(s)."));
        tela::preenche("edtVencto", Hoje().toString("ddMMyyyy") + "\n\n\n");
        // Just the number is typed for the second cheque; the remaining fields are confirmed with
        // Enter. The last cheque's account, checked below, shows that the bank details carry over
        // from the first.
        tela::digita("102\n\n\n\n\n");
        escEEnter("Se abandonar");
        operador.responde("Valor total atingido.", true);
        tela::digita("103\n");
        // A cheque that has been typed but not yet entered blocks F7, which would otherwise close
        // the dialog without it.
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("para lançar o cheque digitado"));
        tela::digita("\n\n\n\n");
    });
    FinalizaVendaPDV(pdv, "CH");
    ASSERT_EQ(pago.ChequesVenda.size(), 3);
    const ChequeVenda ultimo = pago.ChequesVenda.last();
    // The first cheque is dated today and the third falls 60 days later. Account and digit are
    // stored together, joined by a hyphen.
    EXPECT_EQ(std::tuple(ultimo.valor, ultimo.conta, ultimo.vencimento),
              std::tuple(33.34_rs, "5678-9", Hoje().addDays(60)));
    EXPECT_EQ(pago.ValorCH, 100);
}

// The account has 14 digits plus a 2-digit check, 17 characters with the hyphen. Seek compares the
// key as stored, so if any column cut it short, the same cheque coming back would not be found.
TEST_F(FormasDePagamento, AChequeWithTheLongestAccountIsKnownWhenItComesAgain)
{
    configura("Ecf_DadosCheque", "TRUE");
    abreVenda({100});
    aPrazo(1);
    tela::aoAbrir<TFormPagtoCH>([&](auto&) {
        operador.responde("Valor total atingido.", true);
        tela::digita("1\n123456\n12345678901234\n56\n101\n\n\n52998224725\n\n");
    });
    FinalizaVendaPDV(pdv, "CH");
    fecha();
    const tCheque deNovo{.banco = 1, .agencia = "123456", .conta = "12345678901234-56", .numero = 101};
    EXPECT_TRUE(deNovo.Seek(banco));
}

// With 30 of the 130 already in cash, the instalments share the remaining 100: 33,33, 33,33 and
// 33,34, the last one due in 90 days.
TEST_F(FormasDePagamento, InstalmentsMayNotExceedWhatRemains)
{
    configura("Ecf_AlterarVencto", "TRUE");
    abreVenda({130});
    aPrazo(3);
    pago.ValorDN = 30;
    const auto altera = [](const QString& valor) {
        tela::aoAbrir<TFormAcertaParcelas>([=](auto&) {
            tela::preenche("edtValor", valor);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F6);
    };
    tela::aoAbrir<TFormPagtoCC>([&](auto&) {
        EXPECT_EQ(tela::linhas("grid").last(), "3|" + FormataData(Hoje().addDays(90)) + "|33,34");
        tela::aoAbrir<TFormAcertaParcelas>([&](auto&) {
            // A date in the past raises a question. Answering no means the change is not taken,
            // and Esc then leaves the instalment as it was.
            tela::preenche("edtData", Hoje().addDays(-1).toString("ddMMyyyy") + '\n');
            operador.responde("já passou", false);
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F6);
        altera("50");
        // One instalment of 33,33 became 50, so the sum is 116,67 and the missing amount shows as
        // −16,67. F7 is refused until the three add up to 100 again.
        EXPECT_EQ(tela::texto("lblFaltaValor"), "-16,67");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("O valor das parcelas não confere"));
        altera("33,33");
        tela::tecla(Qt::Key_F7);
    });
    FinalizaVendaPDV(pdv, "CC");
    EXPECT_EQ(pago.ValorCC, 100);
}

// Pays 100 with a store credit of 30 and cards of 40 and 30. In both dialogs an item has to be
// entered with Enter before F7 may finish, and the same item cannot be entered twice.
TEST_F(FormasDePagamento, CreditsAndCardsAreEnteredOneByOne)
{
    configura("Ecf_InformarAdm", "TRUE");
    NovoCreditoCliente(banco, {.cliente = 1, .valor = 30});
    const int numero = abreVenda({100});
    tela::aoAbrir<TFormPagtoCR>([](auto&) {
        EXPECT_THAT(tela::texto("lblTitle2"), Contem("informe-o em F7")) << "nobody has named the customer";
        tela::tecla(Qt::Key_Escape);
    });
    FinalizaVendaPDV(pdv, "CR");
    aPrazo(1);
    venda.maxParcelas = 3;
    tela::aoAbrir<TFormPagtoCR>([&](auto&) {
        operador.responde("Dados OK?", true);
        tela::digita("1\n");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("para usar o crédito escolhido"));
        // The first Enter uses the chosen credit; typing 1 again then picks the same credit, which
        // is turned down.
        tela::digita("\n1\n\n");
        EXPECT_TRUE(operador.viu("Crédito já informado."));
        escEEnter("Deseja abortar");
        tela::tecla(Qt::Key_F7);
    });
    FinalizaVendaPDV(pdv, "CR");
    tela::aoAbrir<TFormPagtoCT>([&](auto&) {
        // Value, administrator, authorisation and number of instalments, in that order. The 3
        // instalments fit because maxParcelas was raised to 3 above.
        tela::digita("40\n1\nA1\n3\n");
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("para lançar o cartão digitado"));
        tela::digita("\n");
        escEEnter("Se abandonar");
        // The empty Enter accepts the 30 still due. The authorisation A1 is refused as a repeat
        // even though the administrator is now 2 rather than 1.
        tela::digita("\n2\nA1\n\n\n");
        EXPECT_TRUE(operador.viu("Registro de Autorização já lançado."));
        tela::preenche("edtAutorizacao", "B2");
        // The same warning was already given for the first card. Clearing the messages ensures
        // that the check below sees a new one.
        operador.mensagens.clear();
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("para lançar o cartão digitado")) << "the first card alone would stay";
        operador.responde("Valor total da venda atingido.", true);
        tela::digita("\n\n\n");
    });
    FinalizaVendaPDV(pdv, "CT");
    fecha();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 70,00", "CR 30,00"));
    const auto cartoes = base.rec_ct.todas();
    ASSERT_EQ(cartoes.size(), 2);
    EXPECT_EQ(std::tuple(cartoes[0].parcela, cartoes[1].adm, cartoes[1].valor), std::tuple(3, 2, 30));
}

// Receives a title of 100 with 10 of discount, so 90,00 is due. A cheque of 120 leaves 30 of
// change, which is turned into credit for the customer instead of being handed over.
TEST_F(FormasDePagamento, AReceiptTakesADiscountAndAChequeWhoseChangeBecomesCredit)
{
    GravaConfig({{"PdvDescMaxVnd", "10"}, {"ECF_TROCOCREDITO", "TRUE"}});
    pdv.registroVenda.limitesPdv.LimiteDescVndPdv = 10;
    abreRecebimento(100);
    tela::aoAbrir<TFormFormaPagto>([&](auto&) {
        tela::aoAbrir<TFormPagtoDesc>([](auto&) { tela::preenche("edtValor", "10\n"); });
        tela::digita("7");
        confirmaValor<TFormPagtoCHSimples>("90,00", "120");
        tela::digita("4");
    });
    operador.escolhera("Aplicação do Troco", OpcaoEscolhida{1});
    // The cheque's details are asked in a separate registration form when the payment closes,
    // after the amount has been given in the payment dialog.
    tela::aoAbrir<Tf_CtrlChequeReg>([&](auto&) {
        operador.responde("Deseja finalizar", true);
        tela::digita("341\n123\n4567\n8\n77\n\n31122099\n\n12345670916\n\n\n\n");
    });
    RegistraTelasDePagamento();
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) {
        // No cash goes back to the customer, so the final screen must not show any change.
        EXPECT_FALSE(tela::controle("lblTroco").isVisible());
        tela::digita("\n");
    });
    MostraFormaPagto(pdv);
    EXPECT_THAT(linhasDe(1), ElementsAre("CH 120,00", "TC -30,00"));
    EXPECT_THAT(bobina.texto().simplified(), Contem("TOTAL QUITADO: 90,00 Cheque: 120,00 Troco Credito: -30,00"));
    // The title received is settled with nothing open, and the cheque becomes a new open title for
    // its full 120, not for the 90 that was due.
    EXPECT_THAT(linhas("SELECT posicao, valorab FROM receber ORDER BY codigo"), ElementsAre("PG|0", "AB|120"));
    EXPECT_THAT(linhas("SELECT resp, valorab FROM credito"), ElementsAre("1|30"));
}

// Closing passes through the observation form and then the delivery form, both reached from one
// FinalizaVendaPDV call because the cash already covers the sale.
TEST_F(FormasDePagamento, TheClosingAsksForTheObservationAndTheDelivery)
{
    GravaConfig("Ecf_ObsFinalVnd", "TRUE");
    configura("Ecf_Entrega", "TRUE");
    abreVenda({10});
    aPrazo(1);
    venda.observacao = "Sem sacola";
    pago.ValorDN = 10;
    tela::aoAbrir<TFormObsVnd>([](auto&) {
        // Esc discards the x just typed: the sale must be stored with the observation it had
        // before the form opened.
        tela::digita("x");
        tela::tecla(Qt::Key_Escape);
    });
    banco.ExecutaSQL("UPDATE cliente SET endereco = 'AVENIDA PRESIDENTE CASTELO BRANCO', numero = 1550");
    tela::aoAbrir<TFormEntregaPorEcf>([&](auto&) {
        // A name in place of a code opens the customer search, where Enter takes the selected row.
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
        tela::preenche("edtResp", "joao\n");
        EXPECT_THAT(tela::texto("edtNomeResp"), Contem("JOAO"));
        tela::preenche("edtResp", "1\n");
        tela::preenche("edtReferencia", "Casa #azul");
        tela::preenche("edtRefcia", "Doca #2");
        tela::controle<QPlainTextEdit>("edtObs").setPlainText("Dia 12/08 às 14:30, 1/2 carga");
        // Entering the customer again, after the other fields are filled in, must not wipe the
        // references and the observation already typed.
        tela::preenche("edtResp", "1\n");
        escEEnter("Deseja concluir a venda sem entrega?");
        tela::fotografa(tela::atual(), "entrega");
        operador.responde("Dados OK?", true);
        operador.responde("Confirma emissão do comprovante?", false);
        operador.responde("Serviço de Entrega", true);
        tela::tecla(Qt::Key_F7);
    });
    FinalizaVendaPDV(pdv);
    const VendaDbf gravada = *base.venda.ultima();
    EXPECT_TRUE(gravada.entrega);
    EXPECT_EQ(gravada.obs, "Sem sacola");
    const EntregaDbf entrega = *base.entrega.ultima();
    // The two reference fields are treated differently: the '#' is dropped from edtReferencia and
    // kept in edtRefcia.
    EXPECT_EQ(entrega.referencia + '|' + entrega.refcia, "Casa azul|Doca #2");
    // Street and number share 40 characters. " N. 1550" takes 8, so the 33-letter street is cut to
    // 32 and loses its final O, while the number stays whole.
    EXPECT_EQ(entrega.endereco, "AVENIDA PRESIDENTE CASTELO BRANC N. 1550");
    EXPECT_EQ(entrega.obs, "Dia 12/08 às 14:30, 1/2 carga");
    EXPECT_TRUE(bobina.texto().contains("Casa azul"));
}

// Checks that long texts keep the part that matters on paper: the apartment at the end of the
// address complement, and the end of two dish names that differ only there.
TEST_F(FormasDePagamento, TheDriverReadsTheApartmentAndTheCookWhichDishItIs)
{
    GravaConfig("BarRestCompCozinha", "TRUE");
    configura("Ecf_Entrega", "TRUE");
    configuraPDV("ECF_SPOOL2", "cozinha.prn");
    banco.executaRoteiro(R"(
        UPDATE cliente SET complem = 'ED. SOLAR DAS PALMEIRAS AP 1204', fone1 = '(011) 98765-4321' WHERE codigo = 1;
        UPDATE estoque SET nome = 'PORCAO DE BATATA FRITA COM CHEDDAR' WHERE codigo = 1;
        UPDATE estoque SET nome = 'PORCAO DE BATATA FRITA COM CHARQUE' WHERE codigo = 2)");
    publica();
    vende({"1", "2"});
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
    tela::aoAbrir<TFormEntregaPorEcf>([&](auto&) {
        tela::preenche("edtResp", "1\n");
        tela::preenche("edtRefcia", "LOJA");
        tela::fotografa(tela::atual(), "entrega_em_apartamento");
        operador.responde("Dados OK?", true);
        operador.responde("Confirma emissão do comprovante?", false);
        operador.responde("Serviço de Entrega", true);
        operador.responde("ozinha", true);
        tela::tecla(Qt::Key_F7);
    });
    FinalizaEmDinheiro(pdv);
    EXPECT_THAT(bobina.texto(), AllOf(Contem("AP 1204"), Contem("(011) 98765-4321")));
    // The control sequence contains NUL bytes, so its length is passed explicitly; without it the
    // array would end at the first NUL and nothing would be removed.
    const QString cozinha = LeArquivo(pasta + "cozinha.prn").replace(QByteArray("\0\x1B!\0", 4), "");
    // The names are equal in their first 29 characters and differ from there on. The rest must
    // wrap to a second line, or the cook would read two identical dishes.
    EXPECT_THAT(cozinha,
                AllOf(Contem("PORCAO DE BATATA FRITA COM CH\r\nEDDAR\r\n"),
                      Contem("PORCAO DE BATATA FRITA COM CH\r\nARQUE\r\n")));
}

// The registration button exists in the customer search only for a user with the right to
// register. The permitted round runs first because the right is taken away and never given back.
TEST_F(FormasDePagamento, ADeliveryOffersToRegisterItsCustomerOnlyToWhoeverMay)
{
    configura("Ecf_Entrega", "TRUE");
    configura("Ecf_HabilitarCadCli", "TRUE");
    abreVenda({10});
    for (const bool permite : {true, false}) {
        if (!permite)
            SessaoAtual().usuario.direitos.proibe("NCADCLI");
        tela::aoAbrir<TFormEntregaPorEcf>([=](auto&) {
            tela::aoAbrir<TFormConsulta>([=](TFormConsulta& lista) {
                EXPECT_EQ(lista.findChild<QWidget*>("btnF5") != nullptr, permite);
                tela::tecla(Qt::Key_Escape);
            });
            tela::preenche("edtResp", "\n");
            tela::tecla(Qt::Key_Escape);
        });
        TFormEntregaPorEcf(caixa).exibe();
    }
}

// An empty delivery form, or one with nothing beyond the customer's code, holds no typing worth
// protecting. Esc leaves it without a question, and the sale closes with no delivery recorded.
TEST_F(FormasDePagamento, ADeliveryWithOnlyTheCustomersOwnAddressIsGivenUpUnasked)
{
    configura("Ecf_Entrega", "TRUE");
    for (const char* teclas : {"", "1\n"}) {
        abreVenda({10});
        pago.ValorDN = 10;
        tela::aoAbrir<TFormEntregaPorEcf>([&](auto&) {
            tela::digita(teclas);
            tela::tecla(Qt::Key_Escape);
        });
        fecha();
    }
    EXPECT_TRUE(base.entrega.todas().empty());
}
