/*
 * Checks a till whose link to the server fails between two steps of the cashier. The fixture leads
 * the central connection through a simulated cable, and both tests run the same three steps, item,
 * payment and export, in that order, since each builds on the one before.
 */
#include "core/Dados.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/support/TesteComPagamento.h"
#include "support/CaboDeRede.h"

using testing::ElementsAre;

namespace {

/// A till whose server goes away while nobody presses a key.
class ServidorQueVolta : public TesteComPagamento {
protected:
    ServidorQueVolta() { banco.conecta(cabo.endereco()); }

    void paga()
    {
        abreVenda({});
        // Read once the sale is open, so that the cash covers it exactly.
        pago.ValorDN = venda.total;
        fecha();
    }

    CaboDeRede cabo{endereco};
    /// What a cashier does between two pauses.
    const std::vector<std::function<void()>> passos{
        [this] { vende({"1"}); },
        [this] { paga(); },
        [this] { ExportaMovimento(caixa, true); },
    };
};

TEST_F(ServidorQueVolta, NobodyNoticesThatItWasAwayBetweenTwoKeys)
{
    for (const auto& passo : passos) {
        // The link is disturbed before each step, and the step itself has to mend it without a
        // word.
        cabo.fica(CaboDeRede::Estado::Pisca);
        passo();
        EXPECT_TRUE(EstaOnLine());
    }
    EXPECT_THAT(operador.mensagens, ElementsAre());
    EXPECT_THAT(linhas("SELECT (SELECT count(*) FROM venda), (SELECT count(*) FROM vendai), count(*) FROM movpdv"),
                ElementsAre("1|1|1"));
}

TEST_F(ServidorQueVolta, WhileItIsStillAwayTheCashierWaitsOnceAndIsToldOnce)
{
    for (const auto& passo : passos) {
        cabo.fica(CaboDeRede::Estado::Pisca);
        cabo.fica(CaboDeRede::Estado::Cortado);
        operador.mensagens.clear();
        // Counted after the cable is cut, so the difference holds just the attempts that the step
        // makes.
        const int antes = cabo.ligacoes();
        Protege(passo);
        EXPECT_FALSE(EstaOnLine());
        EXPECT_EQ(cabo.ligacoes() - antes, 1) << "each may take three seconds";
        EXPECT_EQ(operador.mensagens.size(), 1) << operador.mensagens.join('\n').toStdString();

        cabo.fica(CaboDeRede::Estado::Ligado);
        // The next round has to start from a live connection and an on-line till again.
        ASSERT_TRUE(banco.reconecta());
        DefineStatusConexao(Conexao::OnLine);
    }
}

} // namespace
