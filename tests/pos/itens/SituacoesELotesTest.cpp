/*
 * Covers two windows that step in between a product and its sale: the choice of an item's
 * condition, which changes its price, and the check of lots, which stops a document that takes
 * more than the balance.
 */
#include "pos/forms/itens/FormEcf_EstoqueSituacoes.h"
#include "pos/forms/itens/FormEstVerificaLotesItens.h"
#include "pos/support/TesteComPdv.h"
#include "support/Tela.h"
#include "till_state/Modo.h"

using SituacoesELotes = TesteComPdv;

// Product 1 costs 10.00. F7 takes the first condition listed, 10.00 less 15% = 8.50, once on-line
// and once off-line; Esc keeps 10.00, so the three lines make 27.00.
TEST_F(SituacoesELotes, AConditionRepricesItsLineOnLineAndOffLineAndEscKeepsThePrice)
{
    banco.ExecutaSQL("INSERT INTO estsit (codigo, nome, fatorvnd) VALUES (1, 'PRESENTE', 5), (1, 'AMASSADO', -15)");
    publica();
    for (const Qt::Key tecla : {Qt::Key_F7, Qt::Key_F7, Qt::Key_Escape}) {
        tela::aoAbrir<TFormEcf_EstoqueSituacoes>([=](auto&) {
            EXPECT_EQ(tela::linhas("listSituacoes"), QStringList({"AMASSADO|8,50", "PRESENTE|10,50"}));
            tela::tecla(tecla);
        });
        vende({"1"});
        AtivaModoOffLine(caixa);
    }
    EXPECT_EQ(caixa.venda.subtotal, 27_rs);
}

TEST_F(SituacoesELotes, LinesOfOneLotAreAddedUpAgainstItsBalance)
{
    configura("EST_LOTE", "TRUE");
    const Linha saldo = *banco.linha("SELECT codprod, lote, qtl FROM estqt WHERE lote > 0 AND qtl > 0 ORDER BY lote");
    const tve_Itens item{
        .codProd = saldo["codprod"].inteiro(), .lote = saldo["lote"].inteiro(), .quant = saldo["qtl"].valor()};
    ConfereLotesDoDocumento(banco, {.itens = {item}});

    tela::aoAbrir<TFormEstVerificaLotesItens>([](auto&) {
        EXPECT_EQ(tela::linhas("grid").size(), 1);
        tela::tecla(Qt::Key_Escape);
    });
    // One line takes the whole balance and passed above; the same line twice asks for double.
    EXPECT_THROW(ConfereLotesDoDocumento(banco, {.itens = {item, item}}), Abortado);
}
