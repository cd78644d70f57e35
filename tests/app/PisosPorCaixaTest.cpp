/*
 * Sells and moves floor tiles whose stock unit is the square metre but which leave the shop in
 * whole boxes. One test scans a box's bar code at the till, with the server and then off-line, and
 * the other books internal movements straight through the database. Both change product 2 of the
 * demonstration shop into a tile first.
 */
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "products/cadastro/CodigosDeBarras.h"

using PisosPorCaixa = TesteNoBalcao;

/// Tiles are kept and priced by the square metre, and sold by the box of 2,32.
TEST_F(PisosPorCaixa, AScannedBoxSellsItsSquareMetresAlsoWithoutTheServer)
{
    constexpr int piso = 2;
    const QString caixa = "7891000000007";
    banco.ExecutaSQL(
        "UPDATE estoque SET nome = 'PISO CERAMICO', un = 'M2', venda = 59.90, multiplo = 2.32 WHERE codigo = $1",
        {piso});
    IncluiCodBarras(banco, piso, caixa, {});
    const CodigoDoProduto lido = CodigoExistente(banco, piso, caixa);
    // The packaging is saved by passing the code as it was read and as it should become, so the
    // code must exist before this copy is made.
    CodigoDoProduto embalagem = lido;
    embalagem.un = "CX";
    embalagem.fator = 2.32_rs;
    GravaEmbalagem(banco, piso, lido, embalagem);
    instalaComNFCe(1, Operadora::Discado);
    ajusta({"construcao"});
    ASSERT_NO_FATAL_FAILURE(liga(1));
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    // Returns all the lines of the open sale, not just the two it adds. The second call therefore
    // finds four: going off-line neither ends nor changes the sale.
    const auto vendidos = [&] {
        tela::digita(caixa + "\n3*" + caixa + '\n');
        QStringList quantidades;
        for (const ItemDbf& item : programa->pdv().caixa.dmECF.itens.todas())
            quantidades << item.un + ' ' + item.quant.texto(3) + ' ' + item.subtotal.texto(2);
        return quantidades;
    };
    // Three boxes cost three times one.
    const QStringList esperados{"M2 2.320 138.97", "M2 6.960 416.91"};
    EXPECT_EQ(vendidos(), esperados);
    menu("menuOffLine");
    EXPECT_EQ(vendidos(), esperados + esperados);
    EXPECT_TRUE(balconista.mensagens.isEmpty()) << balconista.mensagens.join('\n').toStdString();
}

/// By the shop's own types of movement.
TEST_F(PisosPorCaixa, TenBoxesDoNotLeaveAsTenSquareMetresButATileMayBreak)
{
    constexpr int piso = 2, perda = 1, aoFornecedor = 2, remessa = 3, condicional = 5;
    GravaConfig("Est_FatorMultiplo", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET un = 'M2', multiplo = 2.32 WHERE codigo = $1", {piso});
    const auto sai = [&](int tipo, Currency quant) {
        MovInterna movimento{.tipo = CarregaTipoMovInterna(banco, tipo), .resp = 1};
        const b_CheckCadEstoque produto = est_PesquisaProduto(banco, PedidoDeProdutoDe(movimento, "2")).value();
        IncluiItemMovInterna(banco, movimento, {.produto = produto, .quant = quant});
    };
    // 10 is no multiple of 2.32, while 23.2 is exactly ten boxes. A loss is exempt, as the last
    // line shows with 0.1.
    for (const int tipo : {aoFornecedor, remessa, condicional}) {
        EXPECT_THROW(sai(tipo, 10), Abortado) << tipo;
        EXPECT_NO_THROW(sai(tipo, 23.2_rs)) << tipo;
    }
    EXPECT_NO_THROW(sai(perda, 0.1_rs));
}
