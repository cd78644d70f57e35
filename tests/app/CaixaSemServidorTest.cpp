/*
 * Works a till through a lost server connection, a wrong database name and a clock that is years
 * behind, checking that the messages lead back on-line and that money is recorded once. The cable
 * object cuts and restores the line, while menuOffLine is the step that brings the till back.
 * Messages are taken out of the clerk's list as they are checked, so each expectation sees those
 * since the last one.
 */
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "finance/support/Titulos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "support/SoTeclaEnter.h"
#include "till_state/Modo.h"

using testing::AllOf;
using testing::ElementsAre;

namespace {

/// A till whose line comes and goes, worked by somebody who does what the messages say.
class CaixaSemServidor : public TesteNoBalcao {
protected:
    void abreOCaixa()
    {
        instalaComNFCe(1, Operadora::Discado);
        ASSERT_NO_FATAL_FAILURE(liga(1));
        confirmara<TFormAbertura>("50");
        menu("mAbertura");
    }

    // The line is cut before the start, so the till has to come up off-line. Returns the messages
    // of that start and leaves the list empty.
    QStringList ligaSemServidor()
    {
        cabo.fica(CaboDeRede::Estado::Cortado);
        liga(1);
        return std::exchange(balconista.mensagens, {});
    }
};

TEST_F(CaixaSemServidor, ItsStartNamesTheWayBackAndAClockThatIsYearsBehind)
{
    abreOCaixa();
    vendeEmDinheiro("1\n");
    // Kept before the clock is moved, because the warning must quote the real day of the last
    // operation.
    const QDate hoje = Hoje();
    EXPECT_THAT(ligaSemServidor(),
                ElementsAre(AllOf(Contem("modo Off-Line.\nO servidor ou a rede talvez ainda estejam iniciando."),
                                  Contem(comoVoltarOnLine), testing::Not(Contem("relógio")))));

    // This local is the configured database name and hides the fixture's connection. It is put
    // back before the line is used again.
    const QString banco = LerConfig("BancoNome");
    GravaConfig("BancoNome", "outra");
    cabo.fica(CaboDeRede::Estado::Ligado);
    liga(1);
    EXPECT_THAT(std::exchange(balconista.mensagens, {}),
                ElementsAre(AllOf(Contem("\"outra\" does not exist"), Contem("modo Off-Line.\n" + comoVoltarOnLine))));
    GravaConfig("BancoNome", banco);

    AjustaRelogio({QDate(2020, 1, 1), QTime(8, 0)});
    EXPECT_THAT(ligaSemServidor(),
                ElementsAre(AllOf(Contem("marca 01/01/2020 08:00"),
                                  Contem("a última operação deste caixa é de " + FormataData(hoje)),
                                  Contem(comoVoltarOnLine))));
    cabo.fica(CaboDeRede::Estado::Ligado);
    menu("menuOffLine");
    vendeEmDinheiro("1\n");
    viu({});
    // current_date is the server's, so a count of 2 shows that the sale made with the till's clock
    // in 2020 was dated today as well.
    EXPECT_THAT(linhas("SELECT count(*) FROM venda WHERE data::date = current_date"), ElementsAre("2"));
}

TEST_F(CaixaSemServidor, AnInstalmentPaidAsTheLineDropsIsSavedOnceByWhoeverFollowsTheMessage)
{
    abreOCaixa();
    // Leaves a single receivable, so the closing query gives one row.
    banco.ExecutaSQL("DELETE FROM receber");
    LancaTitulo(banco, {.valor = 51.11_rs, .resp = 2});
    const auto dinheiro = especie<TFormPagtoDN>("1");
    tela::aoAbrir<TFormRecebimento>([&](auto&) {
        tela::digita("2\n\n");
        pagara({[&] {
            // The line drops while the payment is being made, so the instalment was read on-line
            // but F7 cannot save it.
            cabo.fica(CaboDeRede::Estado::Cortado);
            dinheiro();
        }});
        tela::tecla(Qt::Key_F7);
    });
    menu("mRecebimento");
    const auto oQueFazer =
        ElementsAre(AllOf(Contem(comoVoltarOnLine), Contem("Depois, tecle F7"), Contem("não desligue o computador")));
    EXPECT_THAT(std::exchange(balconista.mensagens, {}), oQueFazer);
    cabo.fica(CaboDeRede::Estado::Ligado);
    pagara({dinheiro});
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(std::exchange(balconista.mensagens, {}), oQueFazer) << "the line alone does not bring the till back";
    {
        // F7 before the menu, and back by Esc: the money is in the drawer already.
        SoTeclaEnter enter;
        // Within this block the questions go to an operator who just presses Enter, and the
        // payment must stay unsaved but not lost.
        const UsaOperador emUso(enter);
        pagara({[] { tela::tecla(Qt::Key_Escape); }});
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(enter.perguntas, ElementsAre(Contem("R$ 51,11 não foi salvo")));
    }

    menu("menuOffLine");
    pagara({dinheiro});
    tela::tecla(Qt::Key_F7);
    viu({});
    // The repeated F7 must leave one receipt: 51.11 in movpdv, not a multiple of it, and nothing
    // open.
    EXPECT_THAT(linhas("SELECT posicao, valorab, (SELECT sum(valor) FROM movpdv WHERE movto = 'RE') FROM receber"),
                ElementsAre("PG|0|51.11"));
}

} // namespace
