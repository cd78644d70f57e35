/*
 * Drives the form for loose labels by keyboard, the way an operator does, and checks its grid and
 * what gets printed. peloMenu() or abre() opens the form and runs a script inside it, then Esc
 * closes it. The form and its questions block their caller, so handlers and answers are queued
 * before the key that triggers them. Further tests cover the lists by period, invoice and
 * promotion, rows handed in by other screens, the choice of layout and the issuing of a DAV.
 */
#include "labels/forms/FormEtiq_Avulso.h"

#include "core/Configuracao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "labels/forms/RegistroDeTelas.h"
#include "labels/support/TesteDeEtiquetas.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "sales/dav/Dav.h"
#include "sales/forms/FormDavCon.h"
#include "stock/forms/FormEstInformaGradeCor.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/ComVisualizacao.h"
#include "support/Tela.h"

#include <QFileDialog>

namespace {

using testing::AllOf;
using testing::ElementsAre;

// The start of a grid row, code and name; a test appends the expected number of labels.
const QString cafe = "1|CAFE TORRADO SERRA AZUL 250G|";
const QString azeite = "2|AZEITE DE OLIVA BOM SABOR 250ML|";
const QString camiseta = "10|CAMISETA BASICA DE ALGODAO [M/PRETO]|";

class TelasDeEtiquetas : public TesteDeEtiquetas {
protected:
    TelasDeEtiquetas()
    {
        // Must run before the first AbreTela, which opens screens by their request type.
        RegistraTelasDeEstoque();
        RegistraTelasDeEtiquetas();
    }

    /// Opens the form by a request, works it, and closes it.
    void abre(const auto& pedido, const std::function<void()>& roteiro)
    {
        // The handler is set first because AbreTela returns only after the form has closed. The
        // closing Esc fails to close a form with typed lines unless the script has queued the
        // answer with saiSemImprimir().
        tela::aoAbrir<TFormEtiq_Avulso>([&](auto& form) {
            roteiro();
            EXPECT_LE(form.width(), 1024);
            tela::tecla(Qt::Key_Escape);
        });
        AbreTela(pedido);
    }

    void peloMenu(int opcao, const std::function<void()>& roteiro)
    {
        // Menu options are numbered from 1 as on the screen, while the chosen index counts from 0.
        operador.escolhera("Etiquetas", OpcaoEscolhida{opcao - 1});
        abre(TelaMenuEtiquetas{}, roteiro);
    }

    void processa()
    {
        // The answer is queued before F7, since the question appears while the key is being
        // handled.
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    }

    /// What was typed and only previewed is asked about as the form closes.
    void saiSemImprimir() { operador.responde("ainda não foram impressas", true); }
};

TEST_F(TelasDeEtiquetas, ProductsAreScannedChangedAndPrintedByKeyboard)
{
    peloMenu(1, [&] {
        processa();
        EXPECT_TRUE(
            operador.viu("Não há registro para emissão das etiquetas.\nTecle Enter em \"Incluir\" para listar."));
        // "3*" before the barcode asks for three labels. Product 11, typed last, is the row that
        // F3 removes.
        tela::preenche("edtCodigo", "3*7899900000011\n\n2\n\n11\n0\n");
        operador.responde("Confirma exclusão", true);
        tela::tecla(Qt::Key_F3);
        // Neither "x" nor 0 is accepted as a count and the row keeps its value; 4 replaces it.
        for (const char* quant : {"x\n", "0\n", "4\n"}) {
            tela::aoAbrir<TFormPedeTexto>([quant](auto&) { tela::digita(quant); });
            tela::tecla(Qt::Key_F2);
        }
        EXPECT_TRUE(operador.viu("Valor informado inválido."));
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe + "3", azeite + "4"));
        // Printing is refused until a layout is chosen, and then again while the starting row, 11,
        // does not exist on the sheet.
        processa();
        EXPECT_TRUE(operador.viu("Etiqueta não selecionada"));

        tela::digita("1\n\n11");
        processa();
        EXPECT_TRUE(operador.viu("Linha informada está inválida."));
        tela::controle<QLineEdit>("edtLinha").clear();
        processa();
        tela::fotografa(tela::atual(), "etiquetas-de-produtos");
        saiSemImprimir();
    });
    // Counted after the form has closed: one price for each label, 3 of café and 4 of azeite.
    EXPECT_EQ(impressos.texto().count("R$ 10,00"), 3);
    EXPECT_EQ(impressos.texto().count("R$ 20,00"), 4);
}

TEST_F(TelasDeEtiquetas, AScannedPackIsListedAsThePieceWhoseLabelIsPrinted)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    peloMenu(1, [&] {
        // The pack's barcode leads to the piece: the name has no "C/12", and the count is 1, not
        // 12.
        tela::preenche("edtCodigo", "17899900000087\n\n");
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("8|GUARANA PRIMAVERA LATA 350ML|1"));
        saiSemImprimir();
    });
}

TEST_F(TelasDeEtiquetas, OneEscTooManyLosesNoTypedOrChangedLine)
{
    peloMenu(1, [&] {
        tela::preenche("edtCodigo", "1\n\n");
        // Answering no keeps the form open with its lines, as the grid check after Esc shows.
        operador.responde("ainda não foram impressas", false);
        tela::tecla(Qt::Key_Escape);
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe + "1"));
        tela::controle<TCombo>("boxEtiq").setCurrentIndex(0);
        processa();
        // The print just made was only a preview, so the question comes again.
        operador.responde("ainda não foram impressas", false);
        tela::tecla(Qt::Key_Escape);

        // Swaps the output for the preview window until the end of the script. Saving from there
        // with F5 counts as printed, so the final Esc needs no answer.
        ComVisualizacao saida;
        const UsaSaidaDeImpressos emUso(saida);
        tela::aoAbrir<TFormVisualizaRelatorio>([&](auto&) {
            tela::aoAbrir<QFileDialog>([&](auto&) {
                tela::controle<QLineEdit>("fileNameEdit").setText(pasta + "etiquetas");
                tela::digita("\n");
            });
            tela::tecla(Qt::Key_F5);
            tela::tecla(Qt::Key_Escape);
        });
        processa();
    });
    // The line was put there by the request, but changing its count is enough for the question to
    // be asked.
    abre(TelaEtiquetaDoProduto{1}, [&] {
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("4\n"); });
        tela::tecla(Qt::Key_F2);
        saiSemImprimir();
    });
}

TEST_F(TelasDeEtiquetas, ProductsComeFromTheListOrTheCollector)
{
    // Each line of the collector's file is a product code or barcode, a comma and a count.
    GravaArquivo(pasta + "coleta.txt", "2,2\r\n7899900000011,1\r\n2,3\r\n");
    peloMenu(1, [&] {
        // Choosing the same product twice from the list leaves one row with one label.
        for (int vez = 0; vez < 2; ++vez) {
            tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("CAFE TORRADO\n"); });
            operador.responde("Confirma inclusão de 1 item(ns)?", true);
            tela::tecla(Qt::Key_F5);
        }
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe + "1"));
        tela::aoAbrir<QFileDialog>([&](auto&) {
            tela::controle<QLineEdit>("fileNameEdit").setText(pasta + "coleta.txt");
            tela::digita("\n");
        });
        tela::tecla(Qt::Key_F1);
        // The two lines for product 2 add up, 2 + 3 = 5, while café stays at 1. No answer is
        // queued for the closing, as nothing was typed.
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(azeite + "5", cafe + "1"));
    });
}

TEST_F(TelasDeEtiquetas, ASizeAndColourGoFromTheListToTheLabel)
{
    GravaConfig({{"Est_GradeCor", "TRUE"}, {"Est_SitVnd", "TRUE"}, {"ECFPRECODIFERENCIADO", "TRUE"}});
    // Replaces the name on the label with size and colour, so that the printed text shows which
    // variant each label is for.
    banco.ExecutaSQL("UPDATE etiq_comp SET comando = $1 WHERE comando = 'nome'", {"descGrade + '-' + descCor"});
    TelaEtiquetasDeProdutos pedido;
    // The quantity is negative, as for goods going out, and is listed as 2.
    etiq_AdicionaRegistroPre(pedido.registros,
                             {.codigo = 10, .quant = -2, .nome = "CAMISETA BASICA DE ALGODAO ", .grade = 2, .cor = 2});
    abre(pedido, [&] {
        EXPECT_EQ(tela::controle<TCombo>("boxEtiq").count(), 4);
        tela::digita("1\n\n\n");
        // A product with sizes asks for one before it is listed; Esc there gives up the inclusion
        // and leaves the grid as it was.
        tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::digita("10\n\n");
        EXPECT_TRUE(operador.viu("Operação não confirmada."));
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(camiseta + "2"));
        // F7 accepts the size and colour that the form offers, and the new row gets one label.
        tela::aoAbrir<TFormEstInformaGradeCor_Refcia>([](auto&) { tela::tecla(Qt::Key_F7); });
        tela::clica("btnIncluir");
        EXPECT_THAT(tela::linhas("grid").value(1), Contem("[G/BRANCO]|1"));
        processa();
        saiSemImprimir();
    });
    EXPECT_EQ(impressos.texto().count("M-PRETO"), 2);
    EXPECT_EQ(impressos.texto().count("G-BRANCO"), 1);
}

TEST_F(TelasDeEtiquetas, CustomersAndSuppliersHaveTheirOwnLayouts)
{
    // Option 7 lists customers and option 8 suppliers, each by its code.
    for (const auto& [opcao, codigo] : {std::pair{7, "1\n\n"}, {8, "7\n\n"}}) {
        peloMenu(opcao, [&, codigo = codigo] {
            tela::digita(codigo);
            processa();
            saiSemImprimir();
        });
    }
    ASSERT_EQ(impressos.registros.size(), 2);
    EXPECT_THAT(impressos.registros[0].impresso.texto(), Contem("CARTÃO DO CLIENTE\nMARIA"));
    EXPECT_THAT(impressos.texto(), Contem("DISTRIBUIDORA VALE VERDE"));
}

TEST_F(TelasDeEtiquetas, EachPeriodAndInvoiceListsItsProducts)
{
    // Only purchase 1 fits today's list: 2 came yesterday, 3 has posicao 'C' and 4 belongs to
    // branch 2. The sale row of product 5 carries info '1' as well, so movto must be checked too.
    // Product 2 changes at 23:59:30 to prove that the last minute of the day is included.
    banco.executaRoteiro(R"(
        UPDATE estoque SET alterado = current_date - 9, dtultvnd = NULL;
        SELECT usp_AtuVendaEstoque(codigo, 11, 0, 1) FROM estoque WHERE codigo IN (1, 17);
        UPDATE estoque SET alterado = current_date + time '23:59:30', useratu = 2 WHERE codigo = 2;
        INSERT INTO compra (codigo, refcia, fornec, dtentrada, posicao, codfil) VALUES
            (1, '55-001234567', 7, current_date + time '22:00', 'F', 1), (2, '55-000124', 7, current_date - 1, 'F', 1),
            (3, '01-001234567', 7, current_date, 'C', 1), (4, '55-000125', 7, current_date, 'F', 2);
        INSERT INTO razaloja (codigo, codfil, movto, info, quant, grade, cor) VALUES
            (10, 1, 'CO', '1', 5, 2, 2), (1, 1, 'CO', '1', 5, 0, 0), (2, 1, 'CO', '2', 5, 0, 0), (3, 1, 'CO', '3', 5, 0, 0),
            (4, 2, 'CO', '4', 5, 0, 0), (5, 1, 'VE', '1', -1, 0, 0))");
    const QString hoje = soNumero(FormataData(Hoje()));
    // The typed text after the dates is the user: 0 means any, 2 lists only what user 2 changed.
    // Purchases give one label for each product, whatever the quantity of 5 received.
    const std::tuple<int, const char*, QStringList> casos[] = {
        {2, "0\n", {azeite + "1", cafe + "1"}},
        {2, "2\n", {azeite + "1"}},
        {3, "", {cafe + "1"}},
        {4, "", {"11|CHOCOLATE AO LEITE BOM SABOR 90G|1"}},
        {5, "", {cafe + "1", camiseta + "1"}},
    };
    for (const auto& caso : casos) {
        peloMenu(std::get<0>(caso), [&] {
            // The empty entries after each date skip the time fields.
            tela::preenche("edtDt1", hoje + "\n\n" + hoje + "\n\n" + std::get<1>(caso) + "\n");
            EXPECT_EQ(tela::linhas("grid"), std::get<2>(caso));
            tela::fotografa(tela::atual(), QString("etiquetas-%1").arg(std::get<0>(caso)));
        });
    }
    peloMenu(3, [&] {
        // A period that ends before it starts is refused; moving the end to 3 January makes it
        // valid, though empty.
        tela::preenche("edtDt1", "02012020\n\n01012020\n\n\n");
        EXPECT_TRUE(operador.viu("não pode ser maior que final"));
        tela::preenche("edtDt2", "03012020\n\n\n");
        EXPECT_TRUE(operador.viu("Registro não encontrado."));
    });
    peloMenu(4, [&] {
        tela::preenche("edtDt1", "02012020\n\n02012020\n\n\n");
        EXPECT_TRUE(operador.viu("Informe o horário da promoção."));
    });
    peloMenu(6, [&] {
        // The number is typed without series and leading zeros and fits two invoices, but the one
        // with posicao 'C' is not offered.
        tela::aoAbrir<TFormConsulta>([](auto&) {
            EXPECT_EQ(tela::linhas("dbGrid").size(), 1);
            tela::digita("\n");
        });
        tela::preenche("edtDocto", "1234567\n");
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe + "1", camiseta + "1"));
    });
}

TEST_F(TelasDeEtiquetas, TomorrowsPromotionIsLabelledTheEveningBefore)
{
    // Café has two promotions: the one from tomorrow, at 7, and a later one in its own columns, at
    // 5, which must not reach the label. The row for product 11 is deleted so that only café is
    // listed.
    banco.executaRoteiro("INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2) VALUES"
                         "  (1, 1, 7, current_date + 1, current_date + interval '3 days 23:59');"
                         "UPDATE estoque SET promocv = 5, promocdt1 = current_date + 30, promocdt2 = current_date + 40 "
                         "WHERE codigo = 1;"
                         "DELETE FROM ipromoc WHERE codprod = 11");
    const QString amanha = soNumero(FormataData(Hoje().addDays(1)));
    peloMenu(4, [&] {
        tela::preenche("edtDt1", amanha + "\n\n" + amanha + "\n\n\n");
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe + "1"));
        tela::controle<TCombo>("boxEtiq").setCurrentIndex(0);
        processa();
    });
    // Printed today, the label already shows tomorrow's price and the last day of that promotion.
    EXPECT_THAT(impressos.texto(),
                Contem("\nR$ 7,00\nOFERTA até " + Hoje().addDays(3).toString("dd/MM") + ", de R$ 10,00"));

    GravaConfig("AtTabPreco", "TRUE");
    banco.executaRoteiro("INSERT INTO at_preco VALUES"
                         "  (3, 4, 0, 25, current_date + 1, current_date + interval '1 day 23:59')");
    // With price tables on, a table price that starts tomorrow is listed beside the promotions.
    peloMenu(4, [&] {
        tela::preenche("edtDt1", amanha + "\n\n" + amanha + "\n\n\n");
        EXPECT_THAT(tela::linhas("grid"), testing::UnorderedElementsAre(cafe + "1", Contem("3|")))
            << "a price table's too";
    });
}

TEST_F(TelasDeEtiquetas, OnMondayTheWeekendsPromotionIsAmongTheChangedPrices)
{
    // 15 June 2026 is a Monday, and the fixed dates below are set around it. Clearing dtultvnd
    // keeps ordinary price changes out of the list.
    AjustaRelogio(QDateTime({2026, 6, 15}, {8, 0}));
    banco.executaRoteiro("DELETE FROM ipromoc;"
                         "UPDATE estoque SET dtultvnd = NULL;"
                         "INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2) VALUES"
                         "  (1, 1, 3.29, '2026-06-13', '2026-06-14 23:59'),"
                         "  (2, 1, 9, '2026-06-01', '2026-06-15 23:59');"
                         "INSERT INTO ipromoc (codprod, cod_atpreco, promocv, data1, data2) VALUES"
                         "  (3, 4, 25, '2026-06-13', '2026-06-14 23:59')");
    const auto alterados = [&](const QString& dia) {
        QStringList itens;
        peloMenu(3, [&] {
            tela::preenche("edtDt1", dia + "\n\n" + dia + "\n\n\n");
            itens = tela::linhas("grid");
        });
        return itens;
    };
    // A promotion that ended on Sunday at 23:59 changes the price on Monday, so products 1 and 3
    // are listed on the 15th. Product 2 still runs that day and stays out.
    EXPECT_THAT(alterados("15062026"), testing::UnorderedElementsAre(cafe + "1", Contem("3|")))
        << "a price table's too, but not what still runs today";
    // On Sunday itself the price has not gone back yet.
    EXPECT_THAT(alterados("14062026"), testing::IsEmpty());
}

TEST_F(TelasDeEtiquetas, RowsHandedInAddUpWhileTheProductIsTheSame)
{
    using enum TelaEtiquetasDeLinhas::Origem;
    // Counts for a transfer ignore the sign and drop the fraction: 1, 2.5 and -3 make 6. The last
    // row of product 7 stays apart because 8 comes between, which keeps the order of the document.
    TelaEtiquetasDeLinhas linhas{.origem = TransferenciaDeEstoque,
                                 .itens = {{7, "A", 1}, {7, "A", 2.5_rs}, {7, "A", -3}, {8, "B", 1}, {7, "A", 2}},
                                 .numero = 12};
    abre(linhas, [] {
        EXPECT_EQ(tela::texto("lblTitle2"), "Transferência de Estoque nº 0012");
        EXPECT_THAT(tela::linhas("grid"), ElementsAre("7|A|6", "8|B|1", "7|A|2"));
    });
    // For sold items each row counts as one label whatever its quantity, so the first three rows
    // give 3.
    linhas.origem = Vendidos;
    abre(linhas, [] { EXPECT_THAT(tela::linhas("grid"), ElementsAre("7|A|3", "8|B|1", "7|A|1")); });
    abre(TelaEtiquetaDoProduto{1}, [] { EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe + "1")); });
}

TEST_F(TelasDeEtiquetas, ADocumentsLayoutIsChosenOnlyAmongSeveral)
{
    // With a single layout for the source its code comes back without a question; 0 means none
    // chosen, either by Esc or because none exists.
    const TelaEscolheLayout escolha{FonteDoLayout::venda, "do Pedido"};
    EXPECT_EQ(AbreTela(escolha), LayoutDeExemplo::pedido);
    banco.ExecutaSQL("INSERT INTO etiq_cad (codigo, nome, tabela) VALUES (20, 'OUTRO', 'V')");
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("OUTRO\n"); });
    EXPECT_EQ(AbreTela(escolha), 20);
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_EQ(AbreTela(escolha), 0);
    banco.ExecutaSQL("DELETE FROM etiq_cad");
    EXPECT_EQ(AbreTela(escolha), 0);
    EXPECT_TRUE(operador.viu("emissão personalizada do Pedido.\n"));
}

TEST_F(TelasDeEtiquetas, ADavOfTheListIsIssuedOnlyWhenItsLayoutPrinted)
{
    GravaConfig("OpPrintDav", "4");
    tve_Venda dav = documento("DAV", {ItemDe(1, 2, 10), ItemDe(2, 1, 20)});
    vnd_GravaDav(banco, dav);
    TFormDavCon lista;
    tela::mostra(lista);
    tela::tecla(Qt::CTRL | Qt::Key_F);
    const auto emite = [&] {
        // Picks the first option and types 2 copies, which is why one successful issue leaves two
        // print records.
        operador.escolhera("de R$ 40,00", OpcaoEscolhida{0, "2"});
        tela::tecla(Qt::Key_F8);
        return linhas("SELECT posicao FROM davpre");
    };
    // With no printer installed the print fails and the DAV must keep posicao 'A'; once the
    // printers are back, the same steps turn it into 'E'.
    const QStringList instaladas = std::exchange(impressos.instaladas, {});
    EXPECT_THAT(emite(), ElementsAre("A"));
    impressos.instaladas = instaladas;
    EXPECT_THAT(emite(), ElementsAre("E"));
    EXPECT_EQ(impressos.registros.size(), 2);
    // simplified() turns line breaks and runs of blanks into single spaces, so a row of the table
    // can be matched as one phrase. The total is 2 x 10 + 1 x 20.
    EXPECT_THAT(TextoDoPdf(impressos.ultimo().pdf()).simplified(),
                AllOf(Contem("Cliente: MARIA"), Contem("250G 2 UN 10,00 20,00"), Contem("250ML 1 UN 20,00 20,00"),
                      Contem("Itens: 40,00")));
}

} // namespace
