/*
 * Imports CSV files of 500 and 5,000 lines through the movement form, finishes the movements and
 * compares the times, then times the reopening of a short one. The tables start with 1.8 million
 * sale rows, so the work is measured against a long history. Movements are numbered in order of
 * import, and the test relies on that.
 */
#include "movements/forms/interna/DialogosMovInterna.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/support/TesteComMovInterna.h"
#include "platform/Arquivos.h"
#include "support/Medicao.h"
#include "support/Tela.h"

class MovInternaBench : public TesteComMovInterna {
protected:
    MovInternaBench()
        : TesteComMovInterna(200'000)
    {
        // Gives each of the 200,000 products nine sale rows, with five rows to a sale number.
        banco.executaRoteiro(R"(
            INSERT INTO razaloja (codigo, codfil, movto, processo)
            SELECT n % 200000 + 1, 1, 'VE', (n / 5)::text FROM generate_series(1, 1800000) n;
            ANALYZE razaloja)");
        entraComo(1);
    }

    void TearDown() override {}

    /// Imports and finishes a file of that many lines, print included, and answers how long it took.
    double importaEFinaliza(int linhas)
    {
        QStringList csv{"codigo;quant;valor"};
        // Steps of 37 give each line its own product: 5,000 lines run from code 21 to 184,984,
        // inside the catalogue.
        for (int i = 0; i < linhas; ++i)
            csv << QString::number(21 + i * 37) + ";2;9,90";
        GravaLinhas(pasta + "itens.csv", csv);
        TFormEstMovInterna form;
        tela::mostra(form);
        tela::digita(QString("1\n%1\n").arg(criaTipo({{"bloqsemest", "1"}, {"importprecocadastro", "1"}})));
        // Both the handler and the answer to the question are set up before the keys that call for
        // them.
        tela::aoAbrir<TFormEstMovInterna_ImportCSV>([this](auto&) {
            tela::controle<QLineEdit>("edtArq").setText(pasta + "itens.csv");
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        // Just the two keys are timed; writing the file and opening the form are already done.
        return Tempos(1,
                      [](int) {
                          tela::tecla(Qt::Key_F6);
                          tela::tecla(Qt::Key_F7);
                      })
            .mediana();
    }
};

TEST_F(MovInternaBench, ALongImportCostsTheSameForEachLineAndAMovementReopensAtOnce)
{
    // Takes the costs of first use out of the comparison and leaves movement 1, with 50 lines, to
    // be reopened below. The next two imports become movements 2 and 3.
    importaEFinaliza(50);
    const double curto = importaEFinaliza(500), longo = importaEFinaliza(5000);
    ASSERT_EQ(razao(3).size(), 5000);
    FiguraAte("movement_csv_5000_lines", longo, "ms", 30'000);
    FiguraAte("movement_csv_5000_over_500_lines", longo / curto, "x", 15);

    const Tempos reabertura(5, [](int) {
        TFormEstMovInterna form(1);
        tela::mostra(form);
    });
    FiguraAte("movement_reopen_50_lines", reabertura.mediana(), "ms", 300);
}
