/*
 * Issues a hundred recorded sales of twenty items to a test SEFAZ, limiting the median to 100 ms
 * and reporting the 99th percentile.
 */
#include "nfce/NFCeDbf.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfce/support/VendaDeTeste.h"
#include "support/Medicao.h"
#include "till_state/support/TesteComCaixa.h"

TEST_F(TesteComCaixa, IssuingTwentyItemsOverLoopback)
{
    constexpr int vendas = 100;
    SefazDeTeste sefaz;
    sefaz.configuraCaixa(banco);
    publica();
    // Twenty items at 10 match the payment of 200.
    const VendaDeTeste venda{.itens = std::vector(20, VendaDeTeste::cafe(1, 10)), .pagamentos = {{"DN", 200}}};
    for (int codigo = 1; codigo <= vendas; ++codigo)
        venda.grava(base, codigo);

    tNFCeDbf emissor(caixa);
    // Timed apart, so setup does not weigh on the first note.
    Figura("nfce_issuer_setup", Tempos(1, [&](int) { emissor.Inicializa(); }).mediana(), "ms");
    const Tempos emissao(vendas, [&](int vez) { EXPECT_TRUE(emissor.EmiteNFCe({.venda = vez + 1})); });
    EXPECT_EQ(sefaz.notas().size(), vendas);
    FiguraAte("nfce_issue_20_items", emissao.mediana(), "ms", 100);
    Figura("nfce_issue_20_items_p99", emissao.percentil(99), "ms");
}
