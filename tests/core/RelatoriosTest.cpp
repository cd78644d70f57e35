/*
 * Checks reports from the listing to the finished page: layout and totals in the PDF, the preview
 * under keyboard control, and printing. The tests read the text back out of the generated PDFs, so
 * a lost row, a broken number or a wrong total shows as a missing or miscounted string. Dialogs
 * are driven by handlers that must be registered before the call that opens them.
 */
#include "core/Relatorios.h"

#include "core/Sessao.h"
#include "core/forms/FormVisualizaRelatorio.h"
#include "core/forms/SaidaDoSistema.h"
#include "support/Tela.h"
#include "support/Teste.h"

#include <QPrintDialog>
#include <QPrinter>

namespace {

// Provides 120 sales, 70 in Bebidas followed by 50 in Mercearia, each worth 10.05 times its code.
// That makes the totals easy to derive: codes 1 to 70 add up to 2485, and 2485 times 10.05 is
// 24,974.25.
class Relatorios : public Teste {
protected:
    Relatorios()
    {
        SessaoAtual().filial.nome = "Loja Centro";
        SessaoAtual().filial.fantasia = "Mercado Bom Preço";
        SessaoAtual().multiLojas = true;
        for (qint64 i = 1; i <= 120; ++i) {
            vendas.linhas << QList<ValorListagem>{QString(i <= 70 ? "Bebidas" : "Mercearia"), i,
                                                  QString("Produto %1").arg(i), QDate(2026, 3, 1),
                                                  Currency(10.05_rs * i)};
        }
    }

    // This initializer runs before the constructor body, although it stands below it, so the
    // columns exist when the rows are added.
    Listagem vendas{.colunas = {{.titulo = "Grupo", .agrupa = true},
                                {"Código", TipoColuna::Inteiro},
                                {"Descrição"},
                                {"Data", TipoColuna::Data},
                                {.titulo = "Valor", .tipo = TipoColuna::Decimal, .totaliza = true}}};
};

// Replaces the system's printer list with one the test controls, so the outcome does not depend on
// the machine.
struct SaidaComImpressoras : SaidaDoSistema {
    QStringList impressoras() override { return instaladas; }
    QStringList instaladas;
};

} // namespace

TEST_F(Relatorios, AGroupedReportComesOutAsAThreePagePdfWithRightTotals)
{
    RelatorioDataSet("Vendas do grupo\nMarço de 2026", vendas);

    // A form feed ends each page's text, and skipping empty parts drops the piece after the last
    // one.
    const QStringList paginas = TextoDoPdf(impressos.ultimo().pdf()).split(u'\f', Qt::SkipEmptyParts);
    ASSERT_EQ(paginas.size(), 3);
    for (int i = 0; i < 3; ++i) {
        EXPECT_THAT(
            paginas[i].simplified(),
            Contem(
                "Mercado Bom Preço Vendas do grupo por Loja Centro Março de 2026 Código Descrição Data Valor Grupo: "));
        EXPECT_THAT(paginas[i], Contem(QString("Página %1 de 3").arg(i + 1)));
    }
    // Exactly one date per row across all pages shows that page breaks neither lose nor repeat a
    // row.
    EXPECT_EQ(paginas.join("").count("01/03/2026"), 120);
    // The group changes in the middle of page 2, so the subtotal must come before the next group's
    // heading.
    EXPECT_THAT(paginas[1].simplified(),
                Contem("70 Produto 70 01/03/2026 703,50 70 Registro(s) 24.974,25 Grupo: Mercearia"));
    EXPECT_THAT(paginas[2].simplified(), Contem("50 Registro(s) 47.988,75 120 Registro(s) 72.963,00"));
}

TEST_F(Relatorios, AWideGridTurnsThePaperAndKeepsItsAmountsWhole)
{
    Listagem grade{.colunas = {{"Observação"}}, .linhas = {{QString("palavra ").repeated(40)}}};
    for (int i = 0; i < 12; ++i) {
        grade.colunas << ColunaListagem{"Valor do mês", TipoColuna::Decimal};
        grade.linhas[0] << 1'234'567.89_rs;
    }
    RelatorioGrade("Ano", grade);

    const QByteArray pdf = impressos.ultimo().pdf();
    // These are the dimensions of A4 in points, lying on its side.
    EXPECT_THAT(Executa("pdfinfo", {"-"}, pdf).saida, Contem("842 x 595"));
    // An amount split over two lines would not match, so the count of 12 shows that only the long
    // text was wrapped.
    EXPECT_EQ(TextoDoPdf(pdf).count("1.234.567,89"), 12);
    EXPECT_EQ(TextoDoPdf(pdf).count("palavra"), 40);
}

// The 44-digit key, 20 dates and a total are too wide for one line. Two rows give 40 dates, but
// each heading appears once, and the total is 2 times 1,234.56.
TEST_F(Relatorios, ColumnsBeyondThePaperGoBelowTheOthersWithNothingBroken)
{
    const QString chave(44, u'7');
    Listagem notas{.colunas = {{"Chave"}}, .linhas = {{chave}, {chave}}};
    for (int i = 0; i < 20; ++i) {
        notas.colunas << ColunaListagem{"Saída", TipoColuna::Data};
        for (QList<ValorListagem>& nota : notas.linhas)
            nota << QDate(2026, 3, 1);
    }
    notas.colunas << ColunaListagem{.titulo = "Total", .tipo = TipoColuna::Decimal, .totaliza = true};
    for (QList<ValorListagem>& nota : notas.linhas)
        nota << 1'234.56_rs;
    RelatorioGrade("Notas", notas);

    const QString texto = TextoDoPdf(impressos.ultimo().pdf());
    EXPECT_EQ(texto.count(chave), 2);
    EXPECT_EQ(texto.count("01/03/2026"), 40);
    EXPECT_EQ(texto.count("Saída"), 20);
    EXPECT_THAT(texto, Contem("2.469,12"));
}

TEST_F(Relatorios, ThePreviewIsDrivenByKeys)
{
    tela::aoAbrir<TFormVisualizaRelatorio>([&](QWidget& janela) {
        // End goes to page 3, PageDown has nowhere further to go, and PageUp steps back to page 2.
        for (const Qt::Key tecla : {Qt::Key_End, Qt::Key_PageDown, Qt::Key_PageUp, Qt::Key_F3, Qt::Key_F7})
            tela::tecla(tecla);
        EXPECT_EQ(janela.findChild<QLabel*>("lblTitle2")->text(), "Página 2 de 3 · 75%");
        EXPECT_LE(janela.height() + 30, janela.screen()->availableSize().height()) << "no room for its title bar";
        EXPECT_EQ(impressos.ultimo().paginas.size(), 3);

        // The handler must be in place before F5 opens the dialog. The name is typed without an
        // extension, yet the file is read later as vendas.pdf.
        tela::aoAbrir<QFileDialog>([&](QWidget& dialogo) {
            dialogo.findChild<QLineEdit*>()->setText(pasta + "vendas");
            tela::tecla(Qt::Key_Return);
        });
        tela::tecla(Qt::Key_F5);
        for (const Qt::Key tecla : {Qt::Key_F4, Qt::Key_F4, Qt::Key_Down})
            tela::tecla(tecla);
        // The bar can move only if the page is now taller than the view.
        EXPECT_GT(janela.findChild<QScrollArea*>("mesa")->verticalScrollBar()->value(), 0);
        tela::tecla(Qt::Key_Escape);
    });
    SaidaDoSistema().visualiza(MontaListagem("Vendas", vendas));

    EXPECT_THAT(Executa("pdftotext", {pasta + "vendas.pdf", "-"}).saida, Contem("72.963,00"));
}

TEST_F(Relatorios, ThePrinterGetsEachCopyOfTheChosenPages)
{
    SaidaComImpressoras saida;
    // The printer list is captured by reference, so the same call fails while it is empty and
    // works once Laser is added.
    const auto imprime = [&] { saida.imprime(MontaListagem("Vendas", vendas), {.copias = 2, .perguntar = true}); };
    EXPECT_THAT(falhaDe(imprime), Contem("Nenhuma impressora está instalada"));

    saida.instaladas << "Laser";
    tela::aoAbrir<QPrintDialog>([&](QPrintDialog& dialogo) {
        EXPECT_FALSE(dialogo.testOption(QAbstractPrintDialog::PrintToFile)) << "its file dialog deletes a till's files";
        dialogo.printer()->setOutputFileName(pasta + "fila.pdf");
        dialogo.printer()->setFromTo(2, 3);
        dialogo.done(QDialog::Accepted);
    });
    imprime();

    const QString impresso = Executa("pdftotext", {pasta + "fila.pdf", "-"}).saida;
    // Pages 2 and 3 in two copies make four pages, and they keep their numbering from the full
    // report.
    EXPECT_EQ(impresso.count(u'\f'), 4);
    EXPECT_EQ(impresso.count("Página 3 de 3"), 2);
}

TEST_F(Relatorios, AMissingPrinterIsReported)
{
    EXPECT_EQ(falhaDe([&] { SaidaDoSistema().imprime(MontaListagem("Vendas", vendas), {.impressora = "Nenhuma"}); }),
              "A impressora \"Nenhuma\" não está instalada.");
}
