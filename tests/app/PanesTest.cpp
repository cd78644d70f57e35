#include "app/support/Conciliacao.h"
#include "app/support/PdvComPane.h"
#include "app/support/TesteComPrograma.h"
#include "core/Configuracao.h"
#include "platform/Relogio.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"
#include "till_state/RotinasCaixa.h"

using testing::IsEmpty;

namespace {

/// What a till issues, and its card client.
struct Montagem {
    const char* nome;
    bool comEcf;
    Operadora operadora;
};

constexpr Montagem nfceDiscado{"NFCeDiscado", false, Operadora::Discado};
constexpr Montagem nfceCappta{"NFCeCappta", false, Operadora::Cappta};
constexpr Montagem nfceScope{"NFCeScope", false, Operadora::Scope};
constexpr Montagem ecfDiscado{"EcfDiscado", true, Operadora::Discado};
constexpr Montagem ecfCappta{"EcfCappta", true, Operadora::Cappta};
constexpr Montagem ecfScope{"EcfScope", true, Operadora::Scope};

/// Which of a sale's points are played on a till.
struct Plano {
    Montagem montagem;
    int primeiro;
    int passo;
    Pane pane = Pane::Morte; ///< For the test that has no fault of its own.
    int passoDaRetomada = 0;
};

void PrintTo(const Plano& plano, std::ostream* saida)
{
    *saida << plano.montagem.nome << '_' << plano.primeiro;
}

/// `PDV_PASSO_DAS_PANES=N` asks for every Nth point on every till, in place of the usual plans.
std::vector<Plano> planos(const std::vector<Plano>& habituais)
{
    const int passo = qEnvironmentVariableIntValue("PDV_PASSO_DAS_PANES");
    if (passo < 1)
        return habituais;
    std::vector<Plano> todos;
    for (const Montagem& montagem : {nfceDiscado, nfceCappta, nfceScope, ecfDiscado, ecfCappta, ecfScope})
        todos.push_back({montagem, 1, passo, Pane::Morte, passo});
    return todos;
}

/// The real `pdv` program, with the cashier of caixa_automatico/ at its keys.
class Panes : public TesteComPrograma, public testing::WithParamInterface<Plano> {
protected:
    Panes()
    {
        comEcf ? instalaComEcf(1, plano.montagem.operadora) : instalaComNFCe(1, plano.montagem.operadora);
        ajusta({"producao"});
        banco.insere("prodcad", {{"codigo", 4}, {"codmat", 15}, {"quant", 1}});
        Caixa caixa(banco);
        StatusCaixaAberto(caixa, caixa.dmECF.ProximoNumeroUltreg("CONTROLE"));
    }

    /// One sale for each point, each in a new run of the program that first deals with what the last one left. Ends
    /// with a sale that outlasts the points, and the reconciliation.
    void vendeComPaneEmCadaPonto(Pane pane)
    {
        int panes = 0;
        for (int ponto = plano.primeiro; vendeComPane(pane, ponto); ponto += plano.passo)
            ++panes;
        concilia(panes);
        if (pane == Pane::Morte) {
            EXPECT_THAT(totaisValidos(), testing::IsSupersetOf(cobradas));
        } else if (pane == Pane::SemServidor) {
            EXPECT_EQ(encerradas, cobradas);
        }
    }

    /// False when the sale ended before that point.
    bool vendeComPane(Pane pane, int ponto) { return executaPdv(pane, ponto, ++clientes); }
    bool retomaComMorte(int ponto) { return executaPdv(Pane::Morte, ponto, 0); }

    void concilia(int panes)
    {
        RecordProperty("pontos", panes);
        EXPECT_GT(panes, 1);
        // An export is confirmed by the next one.
        executaPdv(Pane::Nenhuma, 0, 0);
        comEcf ? reduz() : enviaNotasPendentes();
        ConciliaLoja(banco, {pastaDo(1)}, sefaz);
        EXPECT_THAT(linhas(R"(SELECT valor FROM venda v WHERE cancelado IS NULL AND nfce_num IS NULL AND NOT EXISTS (
                                  SELECT 1 FROM fc_ecfops WHERE codvnd = v.codigo AND flagop = 'RV'))"),
                    IsEmpty())
            << "sales without a fiscal document";
        EXPECT_THAT(linhas(R"(SELECT i.quant FROM vendai i JOIN venda v ON v.codigo = i.nvenda
                              WHERE v.cancelado IS NULL AND i.codprod = 1 GROUP BY 1 HAVING count(*) > 1)"),
                    IsEmpty())
            << "customers served twice";
        EXPECT_THAT(totaisValidos(), testing::IsSupersetOf(encerradas)) << "sales that the cashier saw closed";
        EXPECT_THAT(linhas("SELECT sum(qtl) FROM estqt WHERE codprod = 4"), testing::ElementsAre("100"))
            << "as many are made as are sold";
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

    const Plano plano = GetParam();
    const bool comEcf = plano.montagem.comEcf;
    /// The totals whose payment was begun, but for those whose coupon the cashier was told to be cancelled.
    std::set<QString> cobradas;
    std::set<QString> encerradas;

private:
    void reduz()
    {
        ASSERT_NO_FATAL_FAILURE(liga(1));
        menu("mReducaoZ");
        menu("mExportar");
        programa.reset();
    }

    void enviaNotasPendentes()
    {
        tManutencaoNFCe(banco).AtuStatusNFCe(
            ListaDeVendas(banco, {.inicio = Hoje().addDays(-1), .fim = Hoje().addDays(1)}));
    }

    /// Runs the program to its end; true when the fault struck, and all is well so far.
    bool executaPdv(Pane pane, int ponto, int quantidade)
    {
        const QStringList visto = ExecutaPdvComPane(pane, ponto, "PDV_TESTE_QUANTIDADE", QString::number(quantidade));
        relato << QString("== point %1, %2 units").arg(ponto).arg(quantidade) << visto;
        const QStringList finais = pane == Pane::Morte ? QStringList{"pane", "fim"}
            : pane == Pane::DiscoCheio                 ? QStringList{"desistiu", "fim"}
                                                       : QStringList{"fim"};
        EXPECT_THAT(finais, testing::Contains(visto.value(visto.size() - 1)));
        for (const QString& linha : visto) {
            if (linha.startsWith("pagando "))
                cobradas.insert(ultimoTotal = linha.section(' ', 1).remove('.'));
            else if (linha == "encerrada")
                encerradas.insert(ultimoTotal);
            else if (comEcf && linha.contains("foi cancelada"))
                cobradas.erase(ultimoTotal);
        }
        const qsizetype cliente = visto.lastIndexOf("cliente");
        EXPECT_TRUE(cliente <= visto.indexOf("pane") || visto.lastIndexOf("encerrada") > cliente)
            << "the till no longer sells";
        return visto.contains("pane") && !HasFailure();
    }

    QStringList relato;
    QString ultimoTotal;
    int clientes = 0;
};

class PanesEscolhidas : public Panes {};
class PanesSeguidas : public Panes {};

// One till has all its points played, dealt out among tests that run side by side.
const std::vector<Plano> fatias{{nfceDiscado, 1, 4}, {nfceDiscado, 2, 4}, {nfceDiscado, 3, 4}, {nfceDiscado, 4, 4}};
INSTANTIATE_TEST_SUITE_P(Caixa, Panes, testing::ValuesIn(planos(fatias)));

const Plano escolhidas[] = {
    {ecfDiscado, 1, 7, Pane::Morte},
    {ecfDiscado, 2, 5, Pane::DiscoCheioAteOProximo},
    {ecfCappta, 2, 4, Pane::Morte},
    {ecfCappta, 3, 4, Pane::DiscoCheioAteOAviso},
    {ecfScope, 1, 4, Pane::DiscoCheio},
    {ecfScope, 5, 13, Pane::SemServidor},
    {nfceCappta, 4, 10, Pane::DiscoCheioAteOAviso},
    {nfceScope, 9, 9, Pane::Morte},
};
INSTANTIATE_TEST_SUITE_P(Caixa, PanesEscolhidas, testing::ValuesIn(escolhidas));

const std::vector<Plano> seguidas{{ecfCappta, 16, 13, Pane::Morte, 9}, {nfceDiscado, 25, 25, Pane::Morte, 17}};
INSTANTIATE_TEST_SUITE_P(Caixa, PanesSeguidas, testing::ValuesIn(planos(seguidas)));

} // namespace

TEST_P(Panes, ATillKilledAtAnyPointFinishesTheSaleOnce)
{
    vendeComPaneEmCadaPonto(Pane::Morte);
}

TEST_P(Panes, ASaleIsClosedWheneverTheDatabaseDies)
{
    vendeComPaneEmCadaPonto(Pane::SemServidor);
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

TEST_P(PanesEscolhidas, OtherPrintersAndCardClientsLoseAndDoubleNothing)
{
    vendeComPaneEmCadaPonto(plano.pane);
}

TEST_P(PanesSeguidas, ASecondKillDuringTheRecoveryLosesAndDoublesNothing)
{
    const int salto = plano.passoDaRetomada;
    int pares = 0;
    for (int ponto = plano.primeiro; vendeComPane(Pane::Morte, ponto); ponto += plano.passo) {
        for (int segundo = 1 + ponto % salto; retomaComMorte(segundo) && vendeComPane(Pane::Morte, ponto);
             segundo += salto)
            ++pares;
    }
    concilia(pares);
    // The second kill may come before the cashier is told that a coupon was cancelled.
    if (!comEcf) {
        EXPECT_THAT(totaisValidos(), testing::IsSupersetOf(cobradas));
    }
}
