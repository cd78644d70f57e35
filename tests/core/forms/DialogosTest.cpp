/*
 * Drives modal dialogs by keyboard as an operator would: the instalment form with its calculator,
 * the note editor and the file choosers. A dialog blocks its caller, so a handler is first given
 * to aoAbrir, then the blocking call is made, and the handler types and checks while the dialog is
 * up. What the call returns is compared afterwards.
 */
#include "core/forms/Dialogos.h"

#include "core/forms/FormCalculadora.h"
#include "platform/Arquivos.h"
#include "support/Tela.h"
#include "support/Teste.h"

#include <QFileDialog>

namespace {

using Dialogos = Teste;

TEST_F(Dialogos, AnInstalmentNeedsItsDateAndAmountAndF12IsTheCalculator)
{
    TFormAcertaParcelas form({}, 50);
    tela::mostra(form);
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("Favor informar o campo \"Data\"."));

    tela::aoAbrir<TFormCalculadora>([&](auto&) {
        // Worked from left to right: 100 - 20.5 = 79.5, times 2 = 159. Dividing by 0 brings the
        // second message but keeps the 159 pending, so the 3 typed next gives 159 / 3 = 53.
        tela::digita("100+-20,5*2/0\n");
        EXPECT_EQ(operador.mensagens.size(), 2);
        tela::preenche("edtValor", "3\n");
        EXPECT_EQ(tela::texto("edtValor"), "53,0000");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F12);

    tela::digita("10012099\n53\n\n");
    EXPECT_EQ(form.result(), QDialog::Accepted);
    EXPECT_EQ(form.vencimento(), QDate(2099, 1, 10));
    EXPECT_EQ(form.valor(), 53);
}

TEST_F(Dialogos, ANoteStopsAtItsLimitAndComesBackUnchangedOnlyWhenItIsMeantToBeGivenUp)
{
    // Two characters short of the limit: of "abc" only "ab" still fits, which makes 8000.
    const QString longa(7998, u'x');
    for (const Qt::Key fim : {Qt::Key_F7, Qt::Key_Escape}) {
        tela::aoAbrir<TFormPadrao>([&](auto&) {
            tela::digita("abc");
            if (fim == Qt::Key_Escape) {
                // Answering No keeps the dialog open, so the Escape after this block is the second
                // one and gets the Yes.
                operador.responde("abandonar a observação digitada?", false);
                tela::tecla(fim);
                operador.responde("abandonar a observação digitada?", true);
            }
            tela::tecla(fim);
        });
        EXPECT_EQ(InformaObsAuxiliar(longa), fim == Qt::Key_F7 ? longa + "ab" : longa);
    }
}

TEST_F(Dialogos, AFileIsChosenByTypingItsPathWhateverItsEnding)
{
    const QString arquivo = pasta + "coleta.txt";
    GravaArquivo(arquivo, "1;2");
    const auto digitaCaminho = [&](auto&) {
        tela::controle<QLineEdit>("fileNameEdit").setText(arquivo);
        tela::digita("\n");
    };
    tela::aoAbrir<QFileDialog>(digitaCaminho);
    EXPECT_EQ(SelectArq("Importar", {"csv"}), arquivo);

    tela::aoAbrir<QFileDialog>(digitaCaminho);
    QFileDialog dialogo(nullptr, "Importar", pasta, "CSV (*.csv)");
    dialogo.setFileMode(QFileDialog::ExistingFile);
    // The default suffix must not be added to a name that already has an ending, so coleta.txt
    // comes back as typed.
    dialogo.setDefaultSuffix("csv");
    EXPECT_EQ(EscolheArquivo(dialogo), arquivo);
}

TEST_F(Dialogos, AReportReplacesNoFileThatIsNotOneAndItsDialogDeletesNone)
{
    const auto salva = [&](const QString& nome) {
        tela::aoAbrir<QFileDialog>([&](QFileDialog& dialogo) {
            EXPECT_TRUE(dialogo.testOption(QFileDialog::ReadOnly));
            tela::controle<QLineEdit>("fileNameEdit").setText(pasta + nome);
            tela::digita("\n");
        });
        QFileDialog dialogo(nullptr, "Salvar PDF", pasta);
        dialogo.setAcceptMode(QFileDialog::AcceptSave);
        dialogo.setDefaultSuffix("pdf");
        return EscolheArquivo(dialogo).remove(pasta);
    };
    EXPECT_EQ(salva("vendas"), "vendas.pdf");
    EXPECT_EQ(salva("vendas.PDF"), "vendas.PDF");
    // An ending other than pdf is kept as part of the name, so a data file is never the one
    // replaced. In the same way "12.2026" below still receives its .pdf.
    EXPECT_EQ(salva("movpdv.dbf"), "movpdv.dbf.pdf");
    GravaArquivo(pasta + "vendas 12.2026.pdf", "de ontem");
    operador.responde("vendas 12.2026.pdf já existe", false);
    EXPECT_EQ(salva("vendas 12.2026"), "");
}

} // namespace
