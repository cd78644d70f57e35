/*
 * Imports text files from a data collector and checks the codes and quantities read, the refusals
 * and the number of trips to the server. importa writes the lines to a file, reads it back through
 * est_ImportaArquivoColetor and gives each item as "code x quantity". Codes not found open a text
 * form and then a question, so those tests must prepare the answers before importing.
 */
#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "stock/CodbarGradeCor.h"
#include "stock/forms/FormArquivoDeTexto.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/IdasEVoltas.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

#include <QFile>

namespace {

class Coletor : public TesteComLoja {
protected:
    Coletor() { RegistraTelasDeEstoque(); }

    // The separator must match the file: one that doesn't occur in a line leaves the line whole.
    QStringList importa(const QStringList& conteudo, QChar separador = u',')
    {
        GravaLinhas(pasta + "coleta.txt", conteudo);
        QStringList itens;
        for (const tEst_ItensColetor& item : est_ImportaArquivoColetor(banco, pasta + "coleta.txt", separador))
            itens << QString::number(item.codigo) + " x " + CurrToStr(item.quant);
        return itens;
    }

    // Must be called before the import, which shows the form and asks the question while it runs.
    // The form is closed with Escape, and continua decides whether the rest is imported.
    void mostraEResponde(const QString& codigos, bool continua)
    {
        tela::aoAbrir<TFormArquivoDeTexto>([=](auto&) {
            EXPECT_EQ(tela::texto("edtTexto"), "Registro de Itens não encontrado:\n" + codigos);
            tela::tecla(Qt::Key_Escape);
        });
        operador.responde("ignorar os itens", continua);
    }
};

TEST_F(Coletor, EachLayoutGivesCodeAndQuantity)
{
    // Without a separator, the first 13 digits are the barcode and the others the quantity.
    // Otherwise only the first comma separates, so "6,2,5" is 2.5 of product 6. A missing quantity
    // or 0 counts as 1, and blank lines are skipped.
    EXPECT_EQ(importa({"7899900000011000005", "6,2,5", "6,2.500", "", "6", "7899900000035,0"}),
              (QStringList{"1 x 5", "6 x 2,5", "6 x 2,5", "6 x 1", "3 x 1"}));
    // In this layout the quantity is the third field, and the code is the second when the first is
    // empty.
    EXPECT_EQ(importa({";7899900000011;3;", "6;BANANA;1.5;", "5;5;15;"}, u';'),
              (QStringList{"1 x 3", "6 x 1,5", "5 x 15"}));
    // The file may be any: its text is never shown.
    const QString recusa = "Quantidade inválida no arquivo do coletor, na linha %1.";
    EXPECT_EQ(falhaDe([&] { importa({"5;LIVRO;muitos;"}, u';'); }), recusa.arg(1));
    // The blank line counts, so the bad line is number 3. The cases include a wrong separator, a
    // negative, a fraction of a product sold whole, and a barcode where the quantity should be.
    for (const QString linha : {"7899900000011;5", "6,dois", "6,1.2.3", "6,-1", "1,2.5", "6,7899900000011"})
        EXPECT_EQ(falhaDe([&] { importa({"2,4", "", linha}); }), recusa.arg(3));
    EXPECT_THAT(falhaDe([&] { est_ImportaArquivoColetor(banco, pasta + "nenhum"); }), Contem("não encontrado"));
}

TEST_F(Coletor, AFileMarkedAsUtf8AndABarcodeWithoutItsZerosAreRead)
{
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (4, '0049000028904')");
    // The three bytes in front are the UTF-8 mark. Left in place, they would become part of the
    // first code, which would then not be found.
    GravaArquivo(pasta + "coleta.txt",
                 "\xEF\xBB\xBF"
                 "049000028904,2\n7899900000011,3\n");
    const auto itens = est_ImportaArquivoColetor(banco, pasta + "coleta.txt");
    ASSERT_EQ(itens.size(), 2);
    EXPECT_EQ(itens[0].codigo, 4);
    EXPECT_EQ(itens[1].codigo, 1);
}

TEST_F(Coletor, UnknownCodesAreShownAndMayBeIgnored)
{
    // Six digits are read as a product code, so 654321 is reported as unknown although a barcode
    // has that number.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (1, '654321')");
    mostraEResponde("654321\n7890000000000", true);
    EXPECT_EQ(importa({"654321,1", "2,4", "7890000000000,1"}), QStringList{"2 x 4"});
    // A code that isn't a number is shown by its line and not by its text. Refusing to go on
    // aborts the whole import, including the good line.
    mostraEResponde("linha 2", false);
    EXPECT_THROW(importa({"2,4", "X,1"}), Abortado);

    // An import without unknown codes must also remove the list left by the earlier ones.
    importa({"2,4"});
    EXPECT_FALSE(QFile::exists(pasta + "ItensNaoEncontrado.txt"));
}

TEST_F(Coletor, WithGridsOnOrdinaryBarcodesAreStillFound)
{
    // Without a prefix set, an ordinary barcode could also be cut into product, size and colour,
    // so it has to be looked up as a whole too.
    GravaConfig({{"Est_GradeCor", "TRUE"},
                 {"Grd_Item1", "1"},
                 {"Grd_Item2", "6"},
                 {"Grd_Grade1", "7"},
                 {"Grd_Grade2", "3"},
                 {"Grd_Cor1", "10"},
                 {"Grd_Cor2", "3"}});
    // Colour 9 doesn't exist for this product, so the barcode is reported as unknown instead of
    // being taken as product 10.
    const QString semCor = est_MontaCodBarGradeCor({10, 2, 9});
    mostraEResponde(semCor, true);
    EXPECT_EQ(importa({est_MontaCodBarGradeCor({10, 2, 1}) + ",2", "7899900000011,3", semCor + ",1"}),
              (QStringList{"10 x 2", "1 x 3"}));
}

TEST_F(Coletor, AHundredCodesWaitForTheServerNoMoreThanOne)
{
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) SELECT 1 + n % 6, 7890000000000 + n "
                     "FROM generate_series(1, 100) n");
    // The connection goes through a counted cable, so the test compares trips to the server and
    // not time. One query for each line would make a hundred codes cost more than one.
    CaboDeRede cabo(endereco);
    const auto idas = [&](int codigos) {
        QStringList linhas;
        for (int n = 1; n <= codigos; ++n)
            linhas << QString::number(7'890'000'000'000 + n) + ",1";
        return ContaIdasEVoltas(banco, cabo, [&] { EXPECT_EQ(importa(linhas).size(), codigos); });
    };
    EXPECT_EQ(idas(100), idas(1));
}

} // namespace
