#include "app/support/CaixaErratico.h"

#include "app/support/Conciliacao.h"
#include "support/Perguntas.h"

namespace {

class UmDiaErratico : public testing::WithParamInterface<int>, public CaixaErratico {
protected:
    UmDiaErratico()
        : CaixaErratico(GetParam())
    {
    }
};

/// Six seeds in a row are each fiscal document with each card client. PDV_SEMENTE plays a longer day, and prints its
/// diary.
std::vector<int> sementes()
{
    if (qEnvironmentVariableIsSet("PDV_SEMENTE"))
        return {qEnvironmentVariableIntValue("PDV_SEMENTE")};
    return {0, 1, 2, 3, 4, 5};
}

/// The manual's questions count the day by its sales, by their goods, by their taxes and by the tills' cash.
void conciliaPerguntas(const EnderecoBanco& loja)
{
    const auto total = [&](const char* pergunta, int coluna) {
        const QStringList linhas = Pergunta(loja, pergunta, {"de=hoje"}).linhas;
        return linhas.isEmpty() ? QString() : linhas.last().section(u'|', coluna, coluna);
    };
    EXPECT_EQ(total("formas-de-pagamento", 2), total("vendas", 3));
    EXPECT_EQ(total("lucro", 6), total("vendas", 6));
    EXPECT_EQ(total("simples", 7), total("vendas", 6));
}

INSTANTIATE_TEST_SUITE_P(Semente, UmDiaErratico, testing::ValuesIn(sementes()));

} // namespace

TEST_P(UmDiaErratico, WhateverTheOrderOfTheKeysEveryRecordAgrees)
{
    ASSERT_NO_FATAL_FAILURE(abreALoja());
    trabalha(qEnvironmentVariableIsSet("PDV_SEMENTE") ? 150 : 50);
    ASSERT_NO_FATAL_FAILURE(encerraODia());
    ConciliaLoja(banco, {pastaDo(1)}, sefaz);
    ConciliaVendaAVenda(banco, {pastaDo(1)}, sefaz);
    conciliaPerguntas(endereco);
    EXPECT_THAT(Pergunta(endereco, "fechamentos").linhas, testing::Each(Contem("|0.00")));
}

class DoisCaixasErraticos : public CaixaErratico {
protected:
    DoisCaixasErraticos()
        : CaixaErratico(qEnvironmentVariableIntValue("PDV_SEMENTE"), 2)
    {
    }
};

/// They share customers, DAVs and store credit, and the office cancels and corrects the sales of both.
TEST_F(DoisCaixasErraticos, WhatTheOfficeAndTheOtherTillDoAgreesToo)
{
    ASSERT_NO_FATAL_FAILURE(abreALoja());
    trabalha(qEnvironmentVariableIsSet("PDV_SEMENTE") ? 150 : 40);
    ASSERT_NO_FATAL_FAILURE(encerraODia());
    ConciliaLoja(banco, pastas(), sefaz, escritorio);
    ConciliaVendaAVenda(banco, pastas(), sefaz, escritorio);
    conciliaPerguntas(endereco);
}
