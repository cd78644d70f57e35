/*
 * Drives a till by keystrokes to measure the wait between the last payment key and the DANFE
 * question, and the growth in memory over 5,000 sales. vende() starts the clock inside the payment
 * window, and the operator it has installed reads it when the question comes. Both share one
 * Cronometrista, which gathers the waits of the whole test.
 */
#include "app/support/TesteComPrograma.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "support/Medicao.h"

#include <QElapsedTimer>

namespace {

/// Declines each DANFE, and notes how long after the last payment key it was offered.
class Cronometrista : public Balconista {
public:
    bool pergunta(const QString& texto, bool) override
    {
        // Nanoseconds over 1e6 give fractions of a millisecond. Other questions are declined too,
        // but leave no wait behind.
        if (texto.contains("DANFE"))
            esperas.push_back(double(desdeAUltimaTecla.nsecsElapsed()) / 1e6);
        return false;
    }
    void status(const Andamento&) override {}

    QElapsedTimer desdeAUltimaTecla;
    std::vector<double> esperas;
};

class VendasSeguidas : public TesteComPrograma {
protected:
    void SetUp() override
    {
        instalaComNFCe(1, Operadora::Cappta);
        liga(1);
        confirmara<TFormAbertura>("100");
        menu("mAbertura");
    }

    void vende(int vendas, int itens)
    {
        const UsaOperador cronometrando(cronometrista);
        for (int venda = 0; venda < vendas; ++venda) {
            tela::digita(QString("1\n").repeated(itens));
            // Must be registered before F8, which brings up the payment window. The clock starts
            // just before F7, so handling that key counts in the wait.
            tela::aoAbrir<TFormPagtoDN>([&](auto&) {
                cronometrista.desdeAUltimaTecla.start();
                tela::tecla(Qt::Key_F7);
            });
            tela::tecla(Qt::Key_F8);
            // The program's own event loop does this between keys.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
        EXPECT_THAT(cronometrista.mensagens, testing::IsEmpty());
    }

    Cronometrista cronometrista;
};

} // namespace

TEST_F(VendasSeguidas, FromTheLastPaymentKeyToTheDanfeQuestion)
{
    vende(31, 20);
    ASSERT_EQ(sefaz.notas().size(), 31);
    std::ranges::sort(cronometrista.esperas);
    // Of 31 sorted waits, index 15 is the median, with fifteen on either side.
    FiguraAte("app.last_key_to_danfe_20_items", cronometrista.esperas.at(15), "ms", 100);
}

TEST_F(VendasSeguidas, MemoryDoesNotGrowThroughALongDay)
{
    vende(100, 1);
    // The baseline is taken after 100 sales, so that what the program loads once is not mistaken
    // for growth.
    const double aposCem = MemoriaResidenteMB();
    vende(4'900, 1);
    Figura("app.memory_after_100_sales", aposCem, "MB");
    FiguraAte("app.memory_5000_over_100_sales", MemoriaResidenteMB() / aposCem, "times", 1.1);
}
