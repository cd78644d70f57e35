/*
 * Checks which of several offers for one product sets its price on a given day. oferece sets the
 * clock, reads the offer now shown, asks for the alert and stores the new offer; precos then walks
 * the clock through eight days and lists the prices, 8 being the normal one. The cases clear the
 * offers first, because they share one product and its stored rows.
 */
#include "products/precos/Promocoes.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "support/TesteComLoja.h"

namespace {

class Promocoes : public TesteComLoja {
protected:
    Promocoes()
    {
        banco.executaRoteiro(
            "DELETE FROM ipromoc; UPDATE estoque SET promocv = 0, promocdt1 = NULL, promocdt2 = NULL;");
    }

    /// Types an offer at ten in the morning, and gives what the operator was told of the others.
    QString oferece(int hoje, const Promocao& promocao)
    {
        AjustaRelogio(QDateTime({2027, 1, hoje}, {10, 0}));
        // The offer now shown is read before saving, since both the alert and the save are given
        // it. A price of 0 ends an offer and asks for no alert.
        const PromocaoDoItem lida = CarregaPromocaoDoItem(banco, azeite);
        const QString alerta = promocao.preco > 0 ? AlertaDoQueTermina(promocao, lida) : QString();
        // Two offers of a case may be typed at the same set hour, so the stored dtlancto is moved
        // back after each save to keep them in order.
        GravaPromocaoDoItem(banco, azeite, lida, {.promocao = promocao});
        // The next one is typed later.
        banco.ExecutaSQL("UPDATE ipromoc SET dtlancto = dtlancto - interval '1 minute'");
        return alerta;
    }

    /// What the product costs on each day from the 8th on.
    QString precos()
    {
        QStringList precos;
        for (int dia = 8; dia <= 15; ++dia) {
            AjustaRelogio(QDateTime({2027, 1, dia}, {11, 0}));
            precos << CurrToStr(PrecoDoProduto(banco, azeite));
        }
        return precos.join(u' ');
    }

    static constexpr int azeite = 11;
};

Promocao oferta(Currency preco, int de, int ate)
{
    return {preco, QDateTime({2027, 1, de}, {0, 0}), QDateTime({2027, 1, ate}, {23, 59})};
}

TEST_F(Promocoes, EachOfTwoOffersHoldsOnItsOwnDaysAndOneThatIsLostIsNamed)
{
    const QString acaba = "A promoção em curso, de R$ 6,00, acaba agora, e não volta depois desta.";
    const auto substitui = [](const QString& preco, const QString& dia) {
        return "Esta promoção substitui a de R$ " + preco + ", que começaria em " + dia + "/01/2027 00:00:00.";
    };
    // The same price has two outcomes. 6 from the 8th to the 13th, retyped as from the 10th to the
    // 13th, moves the start, so the 8th and 9th go back to 8. 6 from the 8th to the 10th, retyped
    // as from the 10th to the 13th, ends later and prolongs it, so the 8th and 9th keep 6.
    const struct {
        const char* caso;
        Promocao primeira, segunda;
        QString precos, alerta;
    } casos[] = {
        {"apart", oferta(6, 8, 9), oferta(5, 11, 12), "6 6 8 5 5 8 8 8", ""},
        {"apart, the later one first", oferta(5, 11, 12), oferta(6, 8, 9), "6 6 8 8 8 8 8 8", substitui("5,00", "11")},
        {"they overlap", oferta(6, 8, 11), oferta(5, 10, 13), "6 6 5 5 5 5 8 8", ""},
        {"Sunday's within the leaflet's", oferta(6, 8, 13), oferta(5, 10, 10), "6 6 5 6 6 6 8 8", ""},
        {"today's within the leaflet's", oferta(6, 8, 13), oferta(5, 8, 8), "5 8 8 8 8 8 8 8", acaba},
        {"the leaflet's over Sunday's", oferta(5, 10, 10), oferta(6, 8, 13), "6 6 6 6 6 6 8 8",
         substitui("5,00", "10")},
        {"its price put right", oferta(6, 8, 13), oferta(5, 8, 13), "5 5 5 5 5 5 8 8", ""},
        {"its start put right", oferta(6, 8, 13), oferta(6, 10, 13), "8 8 6 6 6 6 8 8", ""},
        {"days put right before it begins", oferta(6, 10, 13), oferta(6, 11, 14), "8 8 8 6 6 6 6 8", ""},
        {"prolonged", oferta(6, 8, 10), oferta(6, 10, 13), "6 6 6 6 6 6 8 8", ""},
    };
    for (const auto& [caso, primeira, segunda, esperado, alerta] : casos) {
        SCOPED_TRACE(caso);
        banco.executaRoteiro("DELETE FROM ipromoc; UPDATE estoque SET promocv = 0");
        oferece(8, primeira);
        EXPECT_EQ(oferece(8, segunda), alerta);
        EXPECT_EQ(precos(), esperado);
    }
}

TEST_F(Promocoes, AThirdOfferReplacesTheOneThatHasNotBegunAndLeavesTheLeaflets)
{
    // Sunday's offer is replaced as long as it hasn't begun. On the 10th it has, so an offer of 4
    // for the 12th leaves 5 on the 10th, and the leaflet's 6 fills the 11th and the 13th.
    const struct {
        const char* caso;
        int dia;
        Promocao terceira;
        QString precos;
    } casos[] = {
        {"another day in place of Sunday", 9, oferta(4, 12, 12), "6 6 6 6 4 6 8 8"},
        {"Sunday at the leaflet's price after all", 9, oferta(6, 10, 10), "6 6 6 6 6 6 8 8"},
        {"on Sunday, a better price", 10, oferta(4, 10, 10), "6 6 4 6 6 6 8 8"},
        {"on Sunday, one for later", 10, oferta(4, 12, 12), "6 6 5 6 4 6 8 8"},
    };
    for (const auto& [caso, dia, terceira, esperado] : casos) {
        SCOPED_TRACE(caso);
        banco.executaRoteiro("DELETE FROM ipromoc; UPDATE estoque SET promocv = 0");
        oferece(8, oferta(6, 8, 13));
        oferece(8, oferta(5, 10, 10));
        oferece(dia, terceira);
        EXPECT_EQ(precos(), esperado);
    }
}

TEST_F(Promocoes, OnceSundaysOfferIsOverTheLeafletsIsShownAgainAndCanBeEnded)
{
    const struct {
        int dia;
        Promocao mostrada;
        QString depois; ///< Of ending what is shown.
    } casos[] = {
        {8, oferta(5, 10, 10), "6 6 6 6 6 6 8 8"},
        {10, oferta(5, 10, 10), "6 6 6 6 6 6 8 8"},
        {11, oferta(6, 8, 13), "6 6 5 8 8 8 8 8"},
    };
    for (const auto& [dia, mostrada, depois] : casos) {
        SCOPED_TRACE(dia);
        banco.executaRoteiro("DELETE FROM ipromoc; UPDATE estoque SET promocv = 0");
        oferece(8, oferta(6, 8, 13));
        oferece(8, oferta(5, 10, 10));
        AjustaRelogio(QDateTime({2027, 1, dia}, {10, 0}));
        EXPECT_EQ(CarregaPromocaoDoItem(banco, azeite).promocao, mostrada);
        // A price of 0 ends the offer that is shown. On the 10th this counts from 10:00, so the
        // price read at 11:00 is already the leaflet's 6. On the 11th it is the leaflet's that
        // ends, and the past days keep 6, 6 and 5.
        oferece(dia, {0, mostrada.inicio, mostrada.fim});
        EXPECT_EQ(precos(), depois);
    }
}

} // namespace
