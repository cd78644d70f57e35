#include "app/caixa_automatico/Pane.h"
#include "app/support/Conciliacao.h"
#include "app/support/TesteComPrograma.h"
#include "offline/RotinasCaixa.h"
#include "platform/Relogio.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"

using testing::IsEmpty;

namespace {

/// A sale's points are dealt out among this many tests, which run side by side.
constexpr int fatias = 4;

/// The real `pdv` program, as an NFC-e till with a card manager, and the cashier of caixa_automatico/ at its keys.
class Panes : public TesteComPrograma, public testing::WithParamInterface<int> {
protected:
    Panes()
    {
        instalaComNFCe(1, Operadora::Discado);
        Caixa caixa(banco);
        StatusCaixaAberto(caixa, caixa.dmECF.ProximoNumeroUltreg("CONTROLE"));
    }

    /// One sale for each point, each in a new run of the program that first deals with what the last one left. Ends
    /// with a sale that outlasts the points, the status pass and the reconciliation.
    void vendeComPaneEmCadaPonto(Pane pane)
    {
        int panes = 0;
        while (executaPdv(pane, 1 + GetParam() + panes * fatias, panes + 1).contains("pane") && !HasFailure())
            ++panes;
        RecordProperty("pontos", panes);
        EXPECT_GT(panes, 5);
        // An export is confirmed by the next one.
        executaPdv(Pane::Nenhuma, 0, 0);

        tManutencaoNFCe(banco).AtuStatusNFCe(
            ListaDeVendas(banco, {.inicio = Hoje().addDays(-1), .fim = Hoje().addDays(1)}));
        ConciliaLoja(banco, {pastaDo(1)}, sefaz);
        EXPECT_THAT(linhas("SELECT valor FROM venda WHERE cancelado IS NULL AND nfce_num IS NULL"), IsEmpty())
            << "sales without a note";
        EXPECT_THAT(linhas(R"(SELECT i.quant FROM vendai i JOIN venda v ON v.codigo = i.nvenda
                              WHERE v.cancelado IS NULL AND i.codprod = 1 GROUP BY 1 HAVING count(*) > 1)"),
                    IsEmpty())
            << "customers served twice";
        EXPECT_THAT(totaisValidos(), testing::IsSupersetOf(encerradas)) << "sales that the cashier saw closed";
    }

    void TearDown() override
    {
        if (HasFailure())
            std::cout << relato.join('\n').toStdString() << '\n';
    }

    /// Each sale has a total of its own.
    QStringList totaisValidos()
    {
        return linhas("SELECT round(valor)::int || ',00' FROM venda WHERE cancelado IS NULL");
    }

    std::set<QString> cobradas; ///< The totals whose payment was begun.
    std::set<QString> encerradas;

private:
    /// Runs the program to its end, and gives what the cashier reported.
    QStringList executaPdv(Pane pane, int ponto, int quantidade)
    {
        QProcessEnvironment ambiente = QProcessEnvironment::systemEnvironment();
        ambiente.insert("LD_PRELOAD", ProgramaNosso("libcaixa_automatico.so"));
        ambiente.insert("ASAN_OPTIONS", "verify_asan_link_order=0");
        ambiente.insert("PDV_TESTE_PANE", QString::number(int(pane)));
        ambiente.insert("PDV_TESTE_PONTO", QString::number(ponto));
        ambiente.insert("PDV_TESTE_QUANTIDADE", QString::number(quantidade));
        QProcess pdv;
        pdv.setProcessEnvironment(ambiente);
        pdv.start(ProgramaNosso("pdv"), QStringList());
        EXPECT_TRUE(pdv.waitForFinished(60'000)) << "the till hangs";

        const QStringList visto = QString(pdv.readAllStandardOutput()).split('\n', Qt::SkipEmptyParts);
        relato << QString("== point %1, %2 units").arg(ponto).arg(quantidade) << visto;
        const QStringList finais = pane == Pane::Morte ? QStringList{"pane", "fim"}
            : pane == Pane::DiscoCheio                 ? QStringList{"desistiu", "fim"}
                                                       : QStringList{"fim"};
        EXPECT_THAT(finais, testing::Contains(visto.value(visto.size() - 1))) << pdv.readAllStandardError().constData();
        for (const QString& linha : visto) {
            if (linha.startsWith("pagando "))
                cobradas.insert(ultimoTotal = linha.section(' ', 1).remove('.'));
            else if (linha == "encerrada")
                encerradas.insert(ultimoTotal);
        }
        return visto;
    }

    QStringList relato;
    QString ultimoTotal;
};

INSTANTIATE_TEST_SUITE_P(Fatia, Panes, testing::Range(0, fatias));

} // namespace

TEST_P(Panes, ATillKilledAtAnyPointFinishesTheSaleOnce)
{
    vendeComPaneEmCadaPonto(Pane::Morte);
    EXPECT_THAT(totaisValidos(), testing::IsSupersetOf(cobradas));
}

TEST_P(Panes, ASaleIsClosedWheneverTheDatabaseDies)
{
    vendeComPaneEmCadaPonto(Pane::SemServidor);
    EXPECT_EQ(encerradas, cobradas);
}

TEST_P(Panes, ADiskThatFillsUpLosesNoClosedSale)
{
    vendeComPaneEmCadaPonto(Pane::DiscoCheio);
}

TEST_P(Panes, TheTillGoesOnOnceRoomIsMadeOnItsDisk)
{
    vendeComPaneEmCadaPonto(Pane::DiscoCheioAteOAviso);
}

TEST_P(Panes, TheNextCustomerUndoesNothingThatAFullDiskLeftUnfinished)
{
    vendeComPaneEmCadaPonto(Pane::DiscoCheioAteOProximo);
}
