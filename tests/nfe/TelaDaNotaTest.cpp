/*
 * Works the invoice entry form and its item, spreading and coupon dialogs through simulated keys,
 * then compares the screen, the messages and the database rows. Most tests go through one helper
 * that opens the form, runs the given steps inside it and returns the form's answer. Further
 * helpers add rows, finalise with F7 and read messages, which are emptied as they are read. Dialog
 * callbacks and answers have to be in place before the key that needs them, and many steps rely on
 * the focus left by the previous one. The checks cover amounts, saving and reopening, price
 * limits, validation, sending and read-only notes.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/Usuarios.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "nfe/forms/DialogosDaNota.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "nfe/forms/FormFisco_NfRegItem.h"
#include "nfe/support/TesteComNotas.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "support/Tela.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class TelaDaNota : public TesteComNotas {
protected:
    using Passos = std::function<void()>;

    /// Opens the form, works it and leaves it; gives its answer.
    int abre(const TelaNotaFiscal& pedido, const Passos& passos)
    {
        // The callback has to be registered first, because AbreTela does not return until the form
        // is left. When several typed invoices are saved in one visit the answer is the code of
        // the last one, and when nothing is saved it is 0.
        tela::aoAbrir<TFormFisco_NfReg>([&](TFormFisco_NfReg& form) {
            passos();
            // The steps may already have closed the form, for instance with Esc, so it is rejected
            // only while it is still showing.
            if (form.isVisible())
                form.done(QDialog::Rejected);
        });
        return AbreTela(pedido);
    }

    /// That product, quantity, price, CFOP and tax code, in the item dialog.
    static void digitaItem(const QString& produto, const QString& quant, const QString& cfop, const QString& cst)
    {
        // The price is always 10, so a row is worth ten times its quantity before taxes. CFOP and
        // tax code are then filled by field name, which does not depend on how many fields lie
        // between.
        tela::digita(produto + "\n" + quant + "\n10\n");
        tela::preenche("edtCFOP", cfop + "\n");
        tela::preenche("edtCST", cst + "\n");
    }

    void confirma()
    {
        // The answer is prepared before the key because the question is asked while F7 is being
        // handled.
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    }

    /// F5, one item, and Esc in the dialog that follows it.
    void inclui(const Passos& passos)
    {
        tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
            passos();
            // Saving an item opens an empty dialog for the next one. This second callback must be
            // in place before the confirmation, or nothing would close that dialog. It is
            // registered after the steps, so that it cannot be taken by the first dialog.
            tela::aoAbrir<TFormFisco_NfRegItem>([](auto&) { tela::tecla(Qt::Key_Escape); });
            confirma();
        });
        tela::tecla(Qt::Key_F5);
    }

    // Adds a row with CFOP 5102 and tax code 000. With the tests' 18% rate, 5 units give a base of
    // 50,00 and a tax of 9,00.
    void incluiTributado(const QString& produto, const QString& quant)
    {
        inclui([&] {
            digitaItem(produto, quant, "5102", "000");
            escolhe("boxTipoIPI", "53");
        });
    }

    static void escolhe(const QString& combo, const QString& inicio)
    {
        // The start of the entry is enough: "01" selects "01 - Nota Fiscal".
        ComboBoxLocate(&tela::controle<QComboBox>(combo), inicio);
    }

    static QString textos(const QStringList& nomes)
    {
        // Joining the values lets one comparison cover several fields, and a failure shows them
        // all together.
        QStringList lidos;
        for (const QString& nome : nomes)
            lidos << tela::texto(nome);
        return lidos.join(u'|');
    }

    /// Everything that the form shows.
    static QStringList retrato()
    {
        // Collects the grid rows and each field whose name starts with "edt" as name=value. The
        // sort makes two pictures comparable whatever order the controls are found in.
        QStringList campos = tela::linhas("grid");
        for (const QWidget* controle : tela::atual().findChildren<QWidget*>(QRegularExpression("^edt")))
            campos << controle->objectName() + "=" + ValorDoControle(controle).texto();
        campos.sort();
        return campos;
    }

    /// The messages since the last call.
    QString disse() { return std::exchange(operador.mensagens, {}).join(u'\n'); }

    // Returns what was said since messages were last read, not just what this F7 caused. An exact
    // comparison therefore needs earlier messages to have been read already.
    QString f7()
    {
        tela::tecla(Qt::Key_F7);
        return disse();
    }

    // The keys go first to the discount field, and a line break leads on to the surcharge. F7 as
    // the last key applies the spread and Esc gives it up.
    void rateia(const QString& teclas, Qt::Key fim)
    {
        tela::aoAbrir<TFormFiscoNFRateioDescAcres>([&](auto&) {
            tela::digita(teclas);
            tela::tecla(fim);
        });
        tela::tecla(Qt::Key_F8);
    }

    // The pointer to member picks the amount, so one function reads any Currency field of the
    // rows. Values come from the grid's items and not from formatted text, so they are compared
    // exactly.
    static QList<Currency> coluna(Currency ItemFaturado::*campo)
    {
        QList<Currency> valores;
        for (const ItemFaturado& item : tela::controle<tGrade<ItemFaturado>>("grid").linhas())
            valores << item.*campo;
        return valores;
    }

    const QString exito = "Processo de finalização concluído com êxito.";
    // Must stay below exito, since members are initialised in the order of their declaration. F7
    // gives this longer text for an NF-e that was typed or reopened and remains unsent. Paper
    // notes, and handed-over ones whose sending is declined, give the short one.
    const QString porEnviar = exito
        + "\nA NF-e ainda não foi enviada à SEFAZ: na lista de notas, Ctrl+F a mostra, e F7, Processar NF-e, a envia.";
};

// Two paper notes are typed and saved, then reopened and saved again. Neither the screen, the
// stored items nor the number of bookings may change on the way, even though the defaults are
// altered in between.
TEST_F(TelaDaNota, TypedPaperInvoicesAreBookedAndReopenAsSaved)
{
    // The house number 0 has to appear as S/N in the delivery address, and the plate of client 9
    // has to follow when that client is chosen as carrier.
    banco.executaRoteiro("UPDATE cliente SET trans_placa = 'ABC1D23', trans_uf = 'SP' WHERE codigo = 9;"
                         "INSERT INTO cliend (codigo, resp, endereco, numero, bairro, municipio, posicao) "
                         "VALUES (1, 4, 'RUA DO CAIS', 0, 'LAPA', 3550308, 'F')");
    GravaConfig({{"NfNaturezaSaida", "VENDA"}, {"NfObsFisco", "REGIME NORMAL"}});
    QStringList retratos[2];
    const int ultima = abre({}, [&] {
        EXPECT_EQ(textos({"edtModelo", "edtNumero", "edtNatureza", "edtObsF"}),
                  "55 - NF-e|INCLUSÃO|VENDA|REGIME NORMAL");
        escolhe("edtModelo", "01");
        tela::preenche("edtNumero", "71\n4\n\n" + FormataData(Hoje()) + "\n0930\n2");
        tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Return); });
        tela::tecla(Qt::Key_F10);
        EXPECT_THAT(tela::texto("edtEnderecoEntrega"), Contem(" RUA DO CAIS S/N - LAPA - S"));
        inclui([&] {
            digitaItem("2", "10", "5401", "010");
            tela::preenche("edtFrete", "10\n");
            tela::preenche("edtCodCest", "1706700\n");
            tela::preenche("edtMvaSt", "40\n");
            escolhe("boxTipoIPI", "50");
            tela::preenche("edtIpiItem", "5\n");
            tela::preenche("edtPesoB", "0,3\n0,25\nSAFRA NOVA");
            // The base is (100,00 + 10,00 freight + 5,00 IPI) x 1,40 = 161,00. At 18% that is
            // 28,98, less the 19,80 due on 110,00, which leaves 9,18. The weights are 10 x 0,3 and
            // 10 x 0,25.
            EXPECT_EQ(textos({"edtBaseSt", "edtValorSt", "lblTotalPeso"}),
                      "161,00|9,18|Peso Total: 3,000(B) :: 2,500(L)");
            tela::fotografa(tela::atual(), "ItemComSubstituicao");
        });
        tela::fotografa(tela::atual(), "NotaDigitada");
        tela::preenche("edtTransport_MODE", "1\n9\n\n\n123\n3\nCAIXAS\n");
        tela::preenche("edtObsC", "ENTREGAR CEDO\n");
        tela::fotografa(tela::atual(), "NotaOutros");
        // The total is 100,00 + 10,00 + 5,00 + 9,18 = 124,18.
        EXPECT_EQ(textos({"edtTotalNota", "edtTransportPlaca", "edtPesoB", "lblNCaracteresObsC"}),
                  "124,18|ABC1D23|3,000|13 Caracteres.");
        // The picture must be taken before F7, because a successful F7 clears the form for the
        // next note and keeps only the model.
        retratos[0] = retrato();
        EXPECT_EQ(f7(), exito);

        EXPECT_EQ(textos({"edtModelo", "edtResp", "edtTransport", "edtEnderecoEntrega", "edtTotalNota"}),
                  "01 - Nota Fiscal ||||0,00");
        tela::preenche("edtNumero", "72\n4\n");
        inclui([&] {
            digitaItem("2", "10", "5102", "020");
            tela::digita("50\n");
            escolhe("boxTipoIPI", "53");
            tela::preenche("edtMotivoDeson", "9\n");
        });
        // Half of 100,00 is taxed: 18% of 50,00 is 9,00. The full tax would be 18,00, so the
        // relief is also 9,00 and comes off the total, leaving 91,00.
        EXPECT_EQ(textos({"edtValorICM", "edtValorIcmsDeson", "edtTotalNota"}), "9,00|9,00|91,00");
        retratos[1] = retrato();
        EXPECT_EQ(f7(), exito);
    });
    EXPECT_EQ(ultima, 2);
    EXPECT_THAT(linhas("SELECT numero, vcontabil FROM fc_regs ORDER BY numero"), ElementsAre("71|124.18", "72|91"));
    // Saving also teaches the product register. The CEST comes from the first note, the reduction
    // from the second, and CFOP 5102 is kept without its first digit.
    EXPECT_THAT(
        linhas("SELECT codcest, cfop_uf, estout.icmreduc FROM estoque JOIN estout USING (codigo) WHERE codigo = 2"),
        ElementsAre("1706700|102|50"));

    // The default remark is changed before reopening, so a form that showed the current default in
    // place of the saved text would differ from the picture.
    GravaConfig({{"NfeCadOp", "TRUE"}, {"NfObsFisco", "OUTRO TEXTO"}});
    banco.ExecutaSQL("INSERT INTO fc_nfop VALUES (1, 'REMESSA', 5949, 6949)");
    for (const int codigo : {1, 2}) {
        const ItensDaNota gravados = CarregaItensDaNota(banco, codigo);
        const auto reabre = [&] {
            QStringList agora = retrato();
            // The operation field is blanked before comparing, since the setting NfeCadOp was
            // turned on only after the pictures were taken.
            agora.replaceInStrings(QRegularExpression("^edtOp=.*"), "edtOp=");
            EXPECT_EQ(agora, retratos[codigo - 1]);
            tela::aoAbrir<TFormFisco_NfRegItem>([&](TFormFisco_NfRegItem& dialogo) {
                // Enter is pressed through each field up to the OK button, because leaving a field
                // may trigger a calculation. Passing over saved values must not alter them.
                while (dialogo.focusWidget()->objectName() != "btnOK")
                    tela::tecla(Qt::Key_Return);
                confirma();
            });
            tela::tecla(Qt::Key_F4);
            EXPECT_EQ(f7(), exito);
        };
        EXPECT_EQ(abre({.codigo = codigo}, reabre), codigo);
        EXPECT_EQ(CarregaItensDaNota(banco, codigo), gravados);
    }
    // Both notes keep their nature, and the booking table still has 2 rows: saving again replaces
    // a booking and does not add one.
    EXPECT_THAT(linhas("SELECT natureza, (SELECT count(*) FROM fc_regs) FROM fc_nf"), testing::Each("VENDA|2"));
}

// Covers what happens to rows already in the grid: the same product is added up, F4 changes the
// current row, and F3 removes it after a confirmation.
TEST_F(TelaDaNota, RowsAreMergedEditedInPlaceAndDeleted)
{
    abre({}, [&] {
        tela::tecla(Qt::Key_F4);
        EXPECT_EQ(disse(), "Registro não selecionado.");
        tela::preenche("edtResp", "1\n");
        // Two equal rows of 2 and 3 units must become one of 5, worth 50,00 with 9,00 of tax.
        incluiTributado("1", "2");
        incluiTributado("1", "3");
        EXPECT_EQ(textos({"edtTotalItens", "edtValorICM"}), "50,00|9,00");

        tela::aoAbrir<TFormFisco_NfRegItem>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F4);
        incluiTributado("2", "1");
        // The row just added is the current one, so the 4 replaces its quantity of 1 and the base
        // must follow to 40,00.
        tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
            tela::digita("4");
            confirma();
        });
        tela::tecla(Qt::Key_F4);
        EXPECT_THAT(coluna(&ItemFaturado::quant), ElementsAre(5, 4));
        EXPECT_THAT(coluna(&ItemFaturado::baseIcms), ElementsAre(50, 40));

        // While there are items the person cannot be exchanged, so the field must return to 1.
        tela::preenche("edtResp", "2\n");
        EXPECT_EQ(tela::texto("edtResp"), "1");
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
        EXPECT_EQ(tela::texto("edtTotalNota"), "50,00");

        // A text that is no number and an empty answer each give a message. Only the 10 takes
        // effect, and it lowers the prices of items added later by 10%.
        for (const char* resposta : {"x", "", "10"}) {
            tela::aoAbrir<TFormPedeTexto>([&](auto&) { tela::digita(resposta + QString("\n")); });
            tela::tecla(Qt::Key_F9);
        }
        EXPECT_EQ(disse(), "Dados informado é inválido.\nNão informado.");
        tela::aoAbrir<TFormFisco_NfRegItem>([](auto&) {
            tela::digita("2\n3\n");
            // The register price of 20,00 less 10% gives 18,0000. The tax code stays empty for the
            // user to fill.
            EXPECT_EQ(textos({"edtUnitario", "edtCST"}), "18,0000|");
            // The percent sign makes the next number a percentage and not an amount: 3 x 1,3333 is
            // 3,9999, and 10% off leaves 3,60 after rounding.
            tela::digita("1,3333\n%\n10\n");
            EXPECT_EQ(tela::texto("edtSubtotal"), "3,60");
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
    });
}

// A pack holds 12 cans of 5,50, so scanning its barcode must give the unit CX at 66,0000, while
// the product code or the can's own barcode gives UN at 5,5000.
TEST_F(TelaDaNota, ScannedPacksAreInvoicedAsPacksAndNothingElseIs)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    banco.executaRoteiro("UPDATE estoque SET venda = 5.5 WHERE codigo = 8; UPDATE estcod SET difvenda = 0");
    const QString caixa = "17899900000087";
    // No price is typed here, unlike in digitaItem, so the row shows the price that the dialog
    // found for the scanned code.
    const auto confirmaDe = [&](const QString& produto) {
        tela::digita(produto + "\n10\n");
        tela::preenche("edtCFOP", "5102\n");
        tela::preenche("edtCST", "000\n");
        escolhe("boxTipoIPI", "53");
    };
    const int nota = abre({}, [&] {
        tela::preenche("edtResp", "1\n");
        inclui([&] {
            confirmaDe(caixa);
            tela::fotografa(tela::atual(), "ItemEmCaixas");
        });
        // Whoever sees the mistake scans again in the same field.
        inclui([&] {
            // Going back and pressing Enter on the same barcode must leave 66,0000 and not
            // multiply by 12 again. Code 8 then turns the row into single cans. A typed price
            // survives when the same product is confirmed, but clearing the code and scanning anew
            // brings back 5,5000.
            tela::digita(caixa + "\n");
            tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
            tela::digita("\n");
            EXPECT_EQ(textos({"edtUn", "edtUnitario"}), "CX|66,0000");
            tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
            tela::digita("8\n");
            EXPECT_EQ(textos({"edtUn", "edtUnitario"}), "UN|5,5000");
            tela::preenche("edtUnitario", "5\n");
            tela::preenche("edtCodigo", "8\n");
            EXPECT_EQ(tela::texto("edtUnitario"), "5,0000") << "the same can";
            tela::preenche("edtCodigo", "");
            confirmaDe("7899900000080");
        });
        // The 10% applies to rows added from here on: 66,00 becomes 59,40, while the first two
        // rows keep their prices.
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("10\n"); });
        tela::tecla(Qt::Key_F9);
        inclui([&] {
            // An inactive pack must be refused with the focus kept on the code. It is made active
            // again within the same dialog, and the field is cleared so that the next scan starts
            // afresh.
            banco.ExecutaSQL("UPDATE estcod SET inativo = '1' WHERE fator = 12");
            tela::digita(caixa + "\n");
            EXPECT_THAT(disse(), Contem("inativa para pedido"));
            EXPECT_EQ(tela::foco(), "edtCodigo");
            banco.ExecutaSQL("UPDATE estcod SET inativo = '0' WHERE fator = 12");
            tela::preenche("edtCodigo", "");
            confirmaDe(caixa);
        });
        EXPECT_THAT(tela::linhas("grid"),
                    ElementsAre(Contem("|CX|10,000|66,0000|0,00|660,00|"), Contem("|UN|10,000|5,5000|0,00|55,00|"),
                                Contem("|CX|10,000|59,4000|0,00|594,00|")));
        EXPECT_EQ(f7(), porEnviar);
    });
    // The pack's barcode and its factor 12 are stored with the row. A row in single units stores
    // no barcode and factor 1, even though it was scanned.
    EXPECT_THAT(linhas("SELECT un, eannf, fatorean FROM fc_nfi ORDER BY id"),
                ElementsAre("CX|" + caixa + "|12", "UN||1", "CX|" + caixa + "|12"));
    abre({.codigo = nota}, [&] {
        tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
            // After reopening, the quantity still counts packs: 2,5 x 66,00 = 165,00.
            tela::preenche("edtQuant", "2,5\n");
            confirma();
        });
        tela::tecla(Qt::Key_F4);
        EXPECT_THAT(tela::linhas("grid").value(0), Contem("|CX|2,500|66,0000|0,00|165,00|"));
    });
}

// Three rows of 31,00 with 1,00 off are worth 30,00 each, 90,00 in all. A spread replaces what the
// rows held before, and Esc leaves them alone.
TEST_F(TelaDaNota, AnAmountIsSpreadOverTheRowsAndCancellingChangesNothing)
{
    tNfeNota pedido = venda();
    pedido.itens.clear();
    for (const int produto : {1, 2, 11})
        fisco_AdicionaItemNfe(pedido, {.codigo = produto, .cfop = 102, .quant = 1, .unitario = 31, .descto = -1});
    abre({.geracao = pedido}, [&] {
        rateia("5", Qt::Key_Escape);
        // A discount equal to the whole 90,00 is already too much, so the limit itself is refused.
        rateia("90", Qt::Key_F7);
        EXPECT_THAT(disse(), Contem("não pode ser maior do que o total dos itens"));
        tela::aoAbrir<TFormFiscoNFRateioDescAcres>([&](auto&) {
            tela::digita("1\n10");
            EXPECT_EQ(f7(), "Favor informar somente um valor para o rateio.");
            tela::preenche("edtDesc", "0");
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F8);
        // 10,00 over three equal rows gives 3,33 each, and the last row takes the missing cent so
        // that the sum is exact.
        EXPECT_THAT(coluna(&ItemFaturado::outros), ElementsAre(3.33_rs, 3.33_rs, 3.34_rs));

        operador.responde("Rateio já foi utilizado.", true);
        // Agreeing to spread again must not undo the first spread by itself: after Esc the total
        // is still 90,00 + 10,00.
        rateia({}, Qt::Key_Escape);
        EXPECT_EQ(tela::texto("edtTotalNota"), "100,00");
        operador.responde("Rateio já foi utilizado.", true);
        rateia("6", Qt::Key_F7);
        // The new discount of 6,00 takes the place of both the 10,00 surcharge and the original
        // 3,00 off: 93,00 - 6,00 = 87,00.
        EXPECT_EQ(textos({"edtDesconto", "edtOutros", "edtBaseICM", "edtTotalNota"}), "6,00|0,00|87,00|87,00");
    });
}

// The limit of 10% binds invoices of orders in position 'A'. On goods of 80,00 a discount of 8
// passes, 60 needs somebody's release, and the same 60 passes without one when the order is in
// position 'F'.
TEST_F(TelaDaNota, TheInvoiceOfAnOpenOrderLowersItsPricesNoMoreThanItsPlanOrTheShopAllows)
{
    GravaConfig("PdvDescMaxVnd", "10");
    const struct {
        QString posicao, desconto;
        bool libera;
    } casos[] = {{"A", "8"}, {"A", "60", true}, {"F", "60"}};
    // The order row is inserted under the current number before venda(pedido++) moves on, so each
    // case has an order of its own: 10, 11 and 12.
    for (int pedido = 10; const auto& caso : casos) {
        SCOPED_TRACE((caso.posicao + " " + caso.desconto).toStdString());
        banco.ExecutaSQL("INSERT INTO at_pedido (codigo, posicao, tipo) VALUES ($1, $2, 'F')", {pedido, caso.posicao});
        tNfeNota nota = venda(pedido++);
        fisco_AdicionaItemNfe(nota, {.codigo = 1, .cfop = 102, .quant = 4, .unitario = 10});
        fisco_AdicionaItemNfe(nota, {.codigo = 3, .cfop = 102, .quant = 1, .unitario = 500});
        abre({.geracao = nota}, [&] {
            // What is delivered later lowers no price.
            tela::controle<GradeBase>("grid").vaiPara(2);
            operador.responde("Confirma exclusão?", true);
            tela::tecla(Qt::Key_F3);
            rateia(caso.desconto, Qt::Key_F7);
            if (caso.libera) {
                const QString aviso = "NF-e de R$ 20,00 para mercadoria de R$ 80,00.";
                // A release by 0 stands for nobody agreeing, which must stop the F7 and keep the
                // form usable. The same F7 then goes through when user 1 releases it.
                operador.liberara(aviso, 0);
                EXPECT_EQ(f7(), "Solicitação não confirmada.");
                operador.liberara(aviso, 1);
            }
            operador.responde("Deseja processar a NF-e", false);
            EXPECT_EQ(f7(), exito);
        });
    }
    abre({.codigo = 1}, [&] {
        // It has all that the shop allows already.
        rateia("1", Qt::Key_F7);
        // Note 1 was saved at 72,00, already 10% below 80,00. One more real off has to ask again,
        // and the question compares 71,00 with the 72,00 last saved.
        operador.liberara("NF-e de R$ 71,00 para mercadoria de R$ 72,00.", 0);
        EXPECT_EQ(f7(), "Solicitação não confirmada.");
    });

    // The order's plan allows less than the shop, and not everybody may go beyond it.
    Usuario semAlcada = NovoUsuario(7, "JOSE", "1", true);
    semAlcada.direitos.proibe("nSuperPermiteDescAcimaPlano");
    GravaUsuario(banco, semAlcada);
    banco.executaRoteiro("UPDATE at_planove SET descmaxp = 5 WHERE codigo = 3;"
                         "UPDATE at_pedido SET planove = 3 WHERE codigo = 10");
    abre({.codigo = 1}, [&] {
        // The plan of order 10 now allows 5%. User 7 answers the request but lacks the right to go
        // beyond a plan, so the release is turned down.
        rateia("6", Qt::Key_F7);
        operador.liberara("NF-e de R$ 66,00 para mercadoria de R$ 72,00.", 7);
        EXPECT_THAT(f7(), Contem("Supervisor não autorizado"));
    });
}

// The limit is measured from the order's price and not from the last saved one. From 10,00 it ends
// at 9,00, whether reached at once or through 9,50. Measured from the saved 9,00 it would end at
// 8,10, and the 8,90 tried here would pass.
TEST_F(TelaDaNota, PricesLoweredABitAtATimeGoNoFurtherThanAtOnce)
{
    GravaConfig("PdvDescMaxVnd", "10");
    banco.executaRoteiro(
        "INSERT INTO at_pedido (codigo, posicao, tipo) VALUES (10, 'A', 'F');"
        "INSERT INTO razaloja (codigo, movto, processo, quant, unitario) VALUES (1, 'VE', '10', -10, 10)");
    tNfeNota nota = venda(10);
    nota.itens.clear();
    fisco_AdicionaItemNfe(nota, {.codigo = 1, .cfop = 102, .quant = 10, .unitario = 10});
    // Changes the unit price of the current row through the item dialog, so the lowering comes
    // from typing and not from a spread.
    const auto baixaPara = [&](const QString& unitario) {
        tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
            tela::preenche("edtUnitario", unitario + "\n");
            confirma();
        });
        tela::tecla(Qt::Key_F4);
    };
    const int gravada = abre({.geracao = nota}, [&] {
        baixaPara("9,5");
        operador.responde("Deseja processar a NF-e", false);
        EXPECT_EQ(f7(), exito);
    });
    abre({.codigo = gravada}, [&] {
        baixaPara("9");
        EXPECT_EQ(f7(), porEnviar);
    });
    abre({.codigo = gravada}, [&] {
        baixaPara("8,9");
        operador.liberara("NF-e de R$ 89,00 para mercadoria de R$ 90,00.", 0);
        EXPECT_EQ(f7(), "Solicitação não confirmada.");
    });

    // What was taken off the invoice comes back to it no cheaper either.
    banco.ExecutaSQL("INSERT INTO razaloja (codigo, movto, processo, quant, unitario) VALUES (2, 'VE', '10', -1, 20)");
    abre({.codigo = gravada}, [&] {
        incluiTributado("2", "1");
        // The 8,90 was never saved, so the note still holds 90,00. Product 2 costs 20,00 in the
        // order but is typed at 10,00, hence 100,00 against 110,00.
        operador.liberara("NF-e de R$ 100,00 para mercadoria de R$ 110,00.", 0);
        EXPECT_EQ(f7(), "Solicitação não confirmada.");
    });
}

// Coupons can be found by date or by their number, and their items become rows of the note. Sale 1
// has one ordinary row, one cancelled row and one of a product of type '09'; only the first may
// reach the invoice. Number 12 exists on two machines, and number 13 belongs to a cancelled sale.
TEST_F(TelaDaNota, CouponsAreFoundReferencedAndBookedWithNoValue)
{
    banco.executaRoteiro(R"(
        INSERT INTO fc_ecf (codigo, serial) VALUES (1, 'ECF0001'), (2, 'ECF0002');
        UPDATE estoque SET tipo = '09' WHERE codigo = 5;
        INSERT INTO venda (codigo, data, resp, valor, descacres, codfil, cancelado) VALUES
            (1, localtimestamp, 4, 50.02, 0.02, 1, NULL), (2, localtimestamp, 999999, 20, 0, 1, NULL),
            (3, localtimestamp, 4, 10, 0, 1, localtimestamp), (4, localtimestamp, 999999, 5, 0, 1, NULL);
        INSERT INTO vendai (nvenda, codprod, quant, unitario, subtotal, aliquota) VALUES
            (1, 1, 3, 10, 30, 'T'), (1, 2, 1, 20, 20, 'CANC'), (1, 5, 1, 20, 20, 'S0500'), (2, 2, 1, 20, 20, 'T');
        INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 11, 1), (1, 15, 1), (1, 12, 2), (1, 13, 3), (2, 12, 4))");
    abre({}, [&] {
        tela::tecla(Qt::Key_F6);
        EXPECT_THAT(disse(), Contem("\"Cliente\""));
        escolhe("edtModelo", "01");
        tela::preenche("edtNumero", "5\n4\n");
        tela::aoAbrir<TFormFisco_nfRegReferenciada>([&](auto&) {
            const auto pesquisa = [&](const QString& campo, const QString& teclas) {
                tela::preenche(campo, teclas);
                tela::tecla(Qt::Key_F2);
                return disse();
            };
            // Confirming with an empty list must be refused and must leave the dialog open for the
            // searches below.
            confirma();
            EXPECT_EQ(disse(), "Registro não selecionado.");
            EXPECT_EQ(pesquisa("edtDt1", "02012020\n01012020"), "Data inicial maior que final.");
            EXPECT_THAT(pesquisa("edtDt1", "01012020"), Contem("Vendas com NFC-e não entram aqui."));
            // With tomorrow as the last date, sale 1 is found and listed. That is why number 11 is
            // reported as already entered further down.
            EXPECT_EQ(pesquisa("edtDt2", FormataData(Hoje().addDays(1))), "");
            tela::clica("boxOp2");
            EXPECT_THAT(pesquisa("edtCOO", ""), Contem("pelo menos um numero"));
            EXPECT_EQ(pesquisa("edtCOO", "11"), "Cupom Fiscal já lançado.");
            EXPECT_EQ(pesquisa("edtCOO", "13"), "Cupom Fiscal não encontrado.");
            // Two machines have a coupon 12, so a choice is offered and Enter takes the first. The
            // total shows which one it was: 50,02 + 20,00 = 70,02.
            tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Return); });
            pesquisa("edtCOO", "12");
            EXPECT_EQ(tela::texto("lblTot"), "Total de 70,02 em 2");
            operador.responde("Confirma exclusão do cupom", true);
            tela::tecla(Qt::Key_F3);
            confirma();
        });
        tela::tecla(Qt::Key_F6);
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|3,000|10,0000|0,00|30,00|5929|090|")));
        // The sale's surcharge of 0,02 is shared out by value: 30,00 of 50,00 gives 0,012, which
        // is rounded to 0,01.
        EXPECT_EQ(textos({"edtOutros", "edtTotalNota"}), "0,01|30,01");
        // Coupons can be fetched only into a note without items, so a second F6 is refused.
        tela::tecla(Qt::Key_F6);
        EXPECT_THAT(disse(), Contem("com item já lançado"));
        EXPECT_EQ(f7(), exito);
    });
    // The query joins the two tables without a condition, so a single result row proves that each
    // holds exactly one. The booking is made with value 0.
    EXPECT_THAT(linhas("SELECT codvnd, vcontabil FROM fc_nfref, fc_regs"), ElementsAre("1|0"));
    EXPECT_TRUE(CuponsDoCoo(banco, 4, 11).vazio());

    // Coupons whose items were deleted again are not in the invoice.
    abre({}, [&] {
        escolhe("edtModelo", "01");
        tela::preenche("edtNumero", "6\n4\n");
        tela::aoAbrir<TFormFisco_nfRegReferenciada>([&](auto&) {
            tela::clica("boxOp2");
            tela::preenche("edtCOO", "12");
            tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Return); });
            tela::tecla(Qt::Key_F2);
            confirma();
        });
        tela::tecla(Qt::Key_F6);
        operador.responde("Confirma exclusão?", true);
        tela::tecla(Qt::Key_F3);
        incluiTributado("1", "1");
        EXPECT_EQ(f7(), exito);
    });
    // The second note was saved after its coupon row had been deleted, so the reference table
    // still holds only the first note's link.
    EXPECT_THAT(linhas("SELECT codnf, codvnd FROM fc_nfref"), ElementsAre("1|1"));
    EXPECT_THAT(linhas("SELECT numero FROM fc_nf ORDER BY codigo"), ElementsAre("5", "6"));
}

// Each case enters a wrong value, reads the message of F7 and then puts in a good value, so that
// the next check is the one to fail. The order of the cases therefore matters.
TEST_F(TelaDaNota, EachCheckOfF7GivesItsMessage)
{
    // Number 7 is taken although its series is stored as '001' and typed as 1. Number 8 is free,
    // because its three notes are cancelled, of another branch or of another series.
    banco.ExecutaSQL("INSERT INTO fc_nf (codigo, modelo, numero, posicao, codfil, serie) VALUES "
                     "(90, '01', 7, 'F', 1, '001'), (91, '01', 8, 'C', 1, '1'), (92, '01', 8, 'F', 2, '1'), "
                     "(93, '01', 8, 'F', 1, '2')");
    tNfeNota pedido = venda();
    pedido.modelo = "01";
    abre({.geracao = pedido}, [&] {
        const QString hoje = FormataData(Hoje());
        const struct {
            QString campo, errado, mensagem, certo;
        } casos[] = {
            {"edtSerie", "", "\"Série\"", "1"},
            {"edtEmissao", "", "\"Emissão\"", hoje},
            {"edtEmissao", FormataData(Hoje().addDays(1)), "Emissão não pode ser maior que data atual.", hoje},
            {"edtDtSaida", FormataData(Hoje().addDays(-1)), "Data de Saída não pode ser inferior a Emissão.", hoje},
            {"edtNumero", "", "\"Número\"", ""},
            {"edtNumero", "0", "Favor informar o número da nota.", ""},
            {"edtNumero", "7", "Nota Fiscal já lançada.", "8"},
            {"edtTransportPlaca", "gzo-1234", "Dados da placa informada é inválida.", "gzo1234"},
            {"edtTransportUF", "SP", "Favor informar os dados da Transportadora.", ""},
        };
        escolhe("edtTransport_MODE", "0");
        for (const auto& caso : casos) {
            tela::preenche(caso.campo, caso.errado);
            EXPECT_THAT(f7(), Contem(caso.mensagem));
            tela::preenche(caso.campo, caso.certo);
        }
        escolhe("edtOperacao", "Entrada");
        EXPECT_THAT(f7(), Contem("Para operações de Entrada"));
        escolhe("edtOperacao", "Saída");
        EXPECT_EQ(f7(), exito);
        // The successful F7 before this one cleared the form, so there is nothing left to
        // finalise.
        EXPECT_THAT(f7(), Contem("Não é possível finalizar."));
    });

    banco.executaRoteiro(
        "UPDATE cliente SET cpfcgc = NULL WHERE codigo = 2; UPDATE cliente SET municipio = 0 WHERE codigo = 3");
    abre({.somenteNFe = true}, [&] {
        tela::preenche("edtModelo", "\n");
        EXPECT_THAT(disse(), Contem("somente em NF-e"));
        for (const auto& [pessoa, mensagem] :
             {std::pair("", "\"Pessoa\""), {"2\n", "CPF/CNPJ do destinatário"}, {"3\n", "Estado do cliente"}}) {
            // The first case types no person at all, so that F5 must ask for one. The other two
            // check the person's register before any item dialog opens.
            if (*pessoa)
                tela::preenche("edtResp", pessoa);
            tela::tecla(Qt::Key_F5);
            EXPECT_THAT(disse(), Contem(mensagem));
        }
    });
}

// All that the register lacks is named in one message, for F5 and F6 alike. The demand applies to
// an NF-e being entered, but not to a paper note or to looking at a saved one.
TEST_F(TelaDaNota, WhatAPersonLacksIsNamedAtOnceAndBeforeTheFirstItem)
{
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = NULL, endereco = NULL, bairro = NULL WHERE codigo = 2");
    const auto completa = [&](const char* endereco) {
        banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '12345670916', endereco = $1, bairro = $1 WHERE codigo = 2",
                         {endereco});
    };
    const QString semEndereco = "O cadastro de 2.JOAO CARLOS PEREIRA não tem o endereço, nem o bairro.";
    const int nota = abre({}, [&] {
        tela::preenche("edtResp", "2\n");
        for (const Qt::Key tecla : {Qt::Key_F5, Qt::Key_F6}) {
            tela::tecla(tecla);
            EXPECT_EQ(disse(),
                      "CPF/CNPJ do destinatário não informado ou inválido.\n" + semEndereco
                          + "\nVerifique o cadastro do mesmo.");
        }
        // At another machine.
        completa("RUA DOIS");
        // The person is not typed again, so this row can be added only if F5 reads the register
        // afresh.
        incluiTributado("1", "1");
        EXPECT_EQ(f7(), porEnviar);

        // An empty address is no obstacle here, because the note is changed to model 01 before its
        // item is added.
        completa("");
        escolhe("edtModelo", "01");
        tela::preenche("edtNumero", "7\n2\n");
        incluiTributado("1", "1");
        EXPECT_EQ(f7(), exito);
    });
    EXPECT_EQ(nota, 2);
    abre({.codigo = 1}, [&] {
        tela::aoAbrir<TFormFisco_NfRegItem>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F4);
        EXPECT_EQ(disse(), "") << "what was saved is still shown";
    });
}

// Goes through the item dialog's refusals in the order in which they arise. Most steps type
// without naming a field, because each refusal leaves the focus on the field at fault. Moving one
// step can thus send later text to the wrong place.
TEST_F(TelaDaNota, EachCheckOfTheItemDialogGivesItsMessage)
{
    const auto recusa = [&](const QString& mensagem, const QString& foco = {}) {
        // Some messages come as soon as a field is left. F7 is pressed only when none is waiting,
        // so that the message checked is the one under test.
        if (operador.mensagens.isEmpty())
            confirma();
        EXPECT_THAT(disse(), Contem(mensagem));
        if (!foco.isEmpty()) {
            EXPECT_EQ(tela::foco(), foco);
        }
    };
    tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
        recusa("\"Código\"");
        tela::digita("2\n");
        recusa("\"Quantidade\"");
        tela::digita("5\n");
        recusa("\"CFOP\"");
        tela::digita("510\n");
        recusa("CFOP informado é inválido.", "edtCFOP");
        tela::digita("6102\n");
        recusa("dentro do estado deve começar com \"1\" para entrada ou \"5\" para saída.\n\n    UF Pessoa:  'SP'");
        tela::digita("5929\n");
        recusa("\"CST\"");
        tela::digita("099\n");
        recusa("Parâmetro de CST inválido", "edtCST");
        tela::digita("000\n");
        tela::preenche("edtNCM", "1509\n");
        recusa("Deve possuir 8 dígitos.");
        tela::digita("15092000\n");
        recusa("\"CST IPI\"", "boxTipoIPI");
        escolhe("boxTipoIPI", "50");
        recusa("deve ter o CST/CSOSN como \"Outros\"");
        tela::preenche("edtCST", "090\n5\n");
        recusa("Não é possível haver tributação de ICMS");
        tela::preenche("edtCFOP", "5102\n020\n0\n\n0\n");
        recusa("\"IPI\"");
        tela::preenche("edtMotivoDeson", "9\n");
        recusa("Alíquota de ICMS deve ser mairo que 0.", "edtIcms");
        tela::digita("18\n");
        recusa("Redução de base de Cálculo deve ser mairo que 0.", "edtIcmReduc");
        // Tax code 040 must skip the rate and reduction fields, so the focus lands directly on the
        // IPI box.
        tela::preenche("edtCST", "040\n");
        EXPECT_EQ(tela::foco(), "boxTipoIPI");
        tela::preenche("edtValorDeson", "3\n");
        recusa("\"Motivo Deson. ICMS\"");
        tela::tecla(Qt::Key_Escape);
    });
    // The callback registered above works this dialog and ends with Esc, so exibe() must answer
    // false.
    EXPECT_FALSE(TFormFisco_NfRegItem({partes(1)}).exibe());

    // The second round is an entry, for a branch under regime 1 and a person from another state,
    // which asks for a CFOP starting with 2.
    PartesDaNota simples = partes(5);
    simples.filial.enquadFisco = 1;
    simples.entrada = true;
    tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
        digitaItem("3", "1", "1411", "");
        recusa("fora do estado deve começar com \"2\"");
        tela::preenche("edtCFOP", "2411\n\n202\n\n30\n\n");
        EXPECT_EQ(tela::foco(), "edtIcms");
        // Code 500 needs the amounts retained earlier. Both are demanded in turn, and the dialog
        // accepts the item once they are filled.
        tela::preenche("edtCST", "500\n0\n0\n");
        recusa("\"BC ICMS ST retido anteriormente\"");
        tela::digita("13\n");
        recusa("\"ICMS ST retido anteriormente\"");
        tela::digita("2\n");
        tela::fotografa(tela::atual(), "ItemRetido");
        confirma();
    });
    TFormFisco_NfRegItem dialogo({simples});
    EXPECT_TRUE(dialogo.exibe());
    EXPECT_EQ(dialogo.item().cstIpi + "|" + dialogo.item().cstPis, "04|70");
}

// A failed F7 must leave neither a note nor a reference behind, and must succeed once the cause is
// removed. The data handed over with the first note must not leak into the next one typed on the
// same form.
TEST_F(TelaDaNota, AFileThatCannotBeWrittenSavesNothingAndTheContextServesOneEntry)
{
    GravaConfig("NfeCadOp", "TRUE");
    banco.ExecutaSQL("INSERT INTO fc_nfop VALUES (1, 'DEVOLUCAO DE VENDA', 1202, 2202)");
    tNfeNota pedido = venda();
    pedido.resp = 5;
    pedido.ocultarTributos = true;
    const int gerada = abre({.geracao = pedido, .codEcf = 3}, [&] {
        EXPECT_THAT(f7(), Contem("não tem valor de imposto cadastrado"));
        EXPECT_THAT(linhas("SELECT codigo FROM fc_nf UNION ALL SELECT codnf FROM fc_nfref"), IsEmpty());
        // Adds the missing rate for the other state. The form is still open with the same data, so
        // nothing has to be typed again.
        banco.ExecutaSQL("INSERT INTO esticmsinteruf (codigo, uf, aliqicms) VALUES (2, 'BA', 7)");
        operador.responde("Deseja processar a NF-e junto ao Sefaz", false);
        EXPECT_EQ(f7(), exito);

        tela::preenche("edtResp", "1\n");
        // No CFOP is typed: the registered operation supplies it, and 1202 is the one of its two
        // codes that fits a person in the same state.
        inclui([] {
            tela::digita("2\n1\n");
            tela::preenche("edtCST", "000\n");
        });
        EXPECT_EQ(f7(), porEnviar);
    });
    // Although a second note was typed, the answer is the code of the one that was handed over.
    EXPECT_EQ(gerada, 1);
    EXPECT_THAT(
        linhas("SELECT numero, operacao, natureza, cfop, flag_ocultar_tributos, codecf, "
               "(SELECT count(*) FROM fc_nfref WHERE codnf = codigo) FROM fc_nf JOIN fc_nfi USING (codigo) ORDER BY 1"),
        ElementsAre("1|SA|VENDA|6102|1|3|1", "2|EN|DEVOLUCAO DE VENDA|1202|0|3|0"));
}

// Each regime gets one invoice with a row for each of its tax codes: seven under regime 3 and four
// under regime 1. Both must be authorised just as they were typed.
TEST_F(TelaDaNota, WhatIsTypedUnderEachTaxCodeIsSentAtOnceAndAuthorised)
{
    transmissor.liga();
    const struct {
        int regime;
        QString cfop, cst;
        QList<std::pair<QString, QString>> campos;
    } casos[] = {
        {3, "5102", "000", {{"edtAliqFCP", "2"}}},
        {3, "5401", "010", {{"edtMvaSt", "40"}, {"edtFrete", "10"}}},
        {3, "5102", "020", {{"edtIcmReduc", "33,33"}, {"edtMotivoDeson", "9"}}},
        {3, "5102", "040", {}},
        {3, "5102", "051", {{"edtPercDiferimento", "33,33"}}},
        {3, "5405", "060", {{"edtBaseSt", "50"}, {"edtValorSt", "9"}}},
        {3, "5401", "070", {{"edtIcmReduc", "10"}, {"edtMvaSt", "40"}}},
        {1, "5102", "101", {}},
        {1, "5401", "201", {{"edtMvaSt", "40"}}},
        {1, "5401", "202", {{"edtMvaSt", "40"}}},
        {1, "5405", "500", {{"edtBaseSt", "50"}, {"edtValorSt", "9"}}},
    };
    for (const int regime : {3, 1}) {
        banco.ExecutaSQL("UPDATE filiais SET enquadfisco = $1", {regime});
        abre({.geracao = venda(regime)}, [&] {
            for (const auto& caso : casos) {
                if (caso.regime != regime)
                    continue;
                inclui([&] {
                    // 3,333 x 10 gives 33,33, an amount that makes taxes and the spread discount
                    // need rounding.
                    digitaItem("11", "3,333", caso.cfop, caso.cst);
                    for (const auto& [campo, valor] : caso.campos)
                        tela::preenche(campo, valor + "\n");
                    escolhe("boxTipoIPI", "53");
                });
            }
            rateia("1", Qt::Key_F7);
            operador.responde("Deseja processar a NF-e junto ao Sefaz", true);
            // The key is pressed directly because f7() would empty the messages, and those are
            // counted after both rounds.
            tela::tecla(Qt::Key_F7);
        });
    }
    // The left join keeps a note without a booking in the result, where the comparison would give
    // null and not 't'. A missing booking therefore fails the test.
    EXPECT_THAT(linhas("SELECT nfe_sit, vcontabil = totnf FROM fc_nf n LEFT JOIN fc_regs ON codvinculado = n.codigo"),
                ElementsAre("A|t", "A|t"));
    EXPECT_EQ(transmissor.danfes(2).size(), 2);
    EXPECT_EQ(operador.mensagens.filter("autorizada.").size(), 2);
}

// Without the right to enter invoices the user may still finalise the one handed over by another
// screen. The form must then close by itself and not stay open for another note.
TEST_F(TelaDaNota, WhoeverMayNotEnterInvoicesOnlyMakesTheOneHandedOver)
{
    SessaoAtual().usuario.direitos.proibe("nFiscoIncluirNF");
    tela::aoAbrir<TFormFisco_NfReg>([&](TFormFisco_NfReg& form) {
        operador.responde("Deseja processar a NF-e", false);
        EXPECT_EQ(f7(), exito);
        EXPECT_FALSE(form.isVisible());
    });
    AbreTela(TelaNotaFiscal{.geracao = venda()});
    EXPECT_THAT(linhas("SELECT numero FROM fc_nf"), ElementsAre("1"));
}

TEST_F(TelaDaNota, ASentInvoiceIsOnlyLookedAt)
{
    // With exibir off, the note is made without showing the form. Its situation is then set to
    // rejected, which is enough to make it read-only.
    AbreTela(TelaNotaFiscal{.geracao = venda(), .exibir = false});
    banco.ExecutaSQL("UPDATE fc_nf SET nfe_sit = 'R'");
    const auto olha = [&] {
        // None of the keys that change a note may have any effect here. The item dialog's callback
        // is registered only after this loop, since F4 alone may still open an item.
        for (const Qt::Key tecla : {Qt::Key_F3, Qt::Key_F5, Qt::Key_F7, Qt::Key_F8})
            tela::tecla(tecla);
        tela::aoAbrir<TFormFisco_NfRegItem>([](auto&) {
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F4);
        EXPECT_EQ(textos({"edtNumero", "edtNfe_Sit"}), "1|Rejeitada");
        tela::tecla(Qt::Key_Escape);
    };
    EXPECT_EQ(abre({.codigo = 1}, olha), 0);
    // Nothing in this test reads the messages before this point, so an empty list means that the
    // blocked keys were ignored silently.
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

} // namespace
