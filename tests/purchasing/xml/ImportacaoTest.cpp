/*
 * Takes suppliers' NF-e through the import and checks what reaches the database. A test describes
 * a note, `arquivoDe` writes it and checks it against the schema, and `importa` reads the file,
 * registers the supplier, links the lines to products and builds the receipt. `finaliza` then
 * checks and posts that receipt, and the test reads back the ledger, the product records or the
 * barcode links. Registering comes before linking, because a line can be found by a key that holds
 * the supplier's code. Tests that need control of one of these steps call the functions themselves
 * instead of `importa`.
 */
#include "platform/Arquivos.h"
#include "purchasing/recebimento/Entrada.h"
#include "purchasing/support/TesteDeXml.h"
#include "sales/Devolucao.h"
#include "stock/Lancamento.h"
#include "stock/Precificacao.h"

#include <future>

using testing::ElementsAre;

namespace {

using ImportacaoDeXml = TesteDeXml;

// These tails are appended after the CST or CSOSN, hence the leading space, and are worked out on
// a line of 100.00. Here 18% of 100.00 is 18.00.
const QString proprio = " modBC=3 vBC=100.00 pICMS=18.00 vICMS=18.00";
// A reduction of 33.33% leaves a base of 66.67, and 18% of that rounds to 12.00.
const QString reduzido = " modBC=3 pRedBC=33.33 vBC=66.67 pICMS=18.00 vICMS=12.00";
// 100.00 plus a 40% margin is 140.00; 18% of it is 25.20, less the 18.00 of `proprio` gives 7.20.
// The figure stays 7.20 in rows that join it to `reduzido` or have no ICMS of their own, so the
// receipt must keep what the note declares, not recalculate it.
const QString st = " modBCST=4 pMVAST=40.00 vBCST=140.00 pICMSST=18.00 vICMSST=7.20";
const QString credito = " pCredSN=2.56 vCredICMSSN=2.56";

// Each group is imported and finished with no message to the operator, and the stored row must
// carry the note's own figures.
TEST_F(ImportacaoDeXml, EveryIcmsGroupFinishesAtTheInvoicesOwnTotals)
{
    // The last figure is what the line costs in all. The first row gives 100 + 3 + 2 + 1 + 5 of
    // IPI = 111. The first ICMS10 row gives 100 + 7.20 + 2.80 of FCP = 110, although its
    // substitution column shows 7.2 alone.
    const struct {
        ItemDeFornecedor item;
        // The column is empty for CSOSN 201 and 900, where the import is expected to leave it
        // undecided.
        QString gravado; ///< CST, column as imported, ICMS base, ICMS, substitution, relief, total.
        int crt = 3;
        // Whether the note takes the relieved ICMS off its total: the same ICMS20 line comes to 94
        // when it does and to 100 when it does not. In the ICMS40 rows `indDeduzDeson` settles it
        // line by line, with 100 for 0 and 82 for 1.
        bool deduz = true;
    } casos[] = {
        {{.encargos = "vFrete=3.00 vSeg=2.00 vOutro=1.00", .ipi = "vBC=100.00 pIPI=5.00 vIPI=5.00"},
         "000|1|100|18|0|0|111"},
        {{.ipi = "qUnid=1.0000 vUnid=0.3000 vIPI=0.30"}, "000|1|100|18|0|0|100.3", 2},
        {{.unitario = "30000.00",
          .vProd = 30000,
          .encargos = "vDesc=100.00",
          .icms = "ICMS00 orig=1 CST=00 modBC=3 vBC=29900.00 pICMS=18.00 vICMS=5382.00"},
         "100|1|29900|5382|0|0|29900"},
        {{.unitario = "100.14",
          .vProd = 100.14_rs,
          .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=100.14 pICMS=18.00 vICMS=18.02"},
         "000|1|100.14|18.02|0|0|100.14"},
        {{.unitario = "0.02", .vProd = 0.02_rs, .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=0.02 pICMS=18.00 vICMS=0.00"},
         "000|1|0.02|0|0|0|0.02"},
        {{.cfop = "5401", .icms = "ICMS10 orig=0 CST=10" + proprio + st + " vBCFCPST=140.00 pFCPST=2.00 vFCPST=2.80"},
         "010|3|100|18|7.2|0|110"},
        {{.icms = "ICMS20 orig=0 CST=20" + reduzido + " vICMSDeson=6.00 motDesICMS=9"}, "020|1|66.67|12|0|6|94"},
        {{.icms = "ICMS20 orig=0 CST=20" + reduzido + " vICMSDeson=6.00 motDesICMS=9"},
         "020|1|66.67|12|0|0|100",
         3,
         false},
        {{.cfop = "5401", .icms = "ICMS30 orig=0 CST=30" + st}, "030|3|0|0|7.2|0|107.2"},
        {{.icms = "ICMS40 orig=0 CST=40 vICMSDeson=18.00 motDesICMS=9 indDeduzDeson=0"}, "040|2|0|0|0|0|100"},
        {{.icms = "ICMS40 orig=0 CST=41 vICMSDeson=18.00 motDesICMS=9 indDeduzDeson=1"}, "041|2|0|0|0|18|82"},
        {{.icms = "ICMS40 orig=0 CST=50"}, "050|2|0|0|0|0|100"},
        {{.icms =
              "ICMS51 orig=0 CST=51 modBC=3 vBC=100.00 pICMS=18.00 vICMSOp=18.00 pDif=33.33 vICMSDif=6.00 vICMS=12.00"},
         "051|1|100|12|0|0|100"},
        {{.icms = "ICMS51 orig=0 CST=51"}, "051|2|0|0|0|0|100"},
        {{.cfop = "5405", .icms = "ICMS60 orig=0 CST=60 vBCSTRet=140.00 pST=18.00 vICMSSTRet=7.20"},
         "060|3|0|0|0|0|100"},
        {{.cfop = "5401", .icms = "ICMS70 orig=0 CST=70" + reduzido + st}, "070|3|66.67|12|7.2|0|107.2"},
        {{.icms = "ICMS90 orig=0 CST=90" + proprio}, "090|3|100|18|0|0|100"},
        {{.cfop = "5401", .icms = "ICMSPart orig=0 CST=10" + proprio + st + " pBCOp=100.00 UFST=SP"},
         "010|3|100|18|7.2|0|107.2"},
        {{.icms = "ICMSST orig=0 CST=41 vBCSTRet=140.00 vICMSSTRet=7.20 vBCSTDest=140.00 vICMSSTDest=7.20"},
         "041|2|0|0|0|0|100"},
        {{.icms = "ICMSSN101 orig=0 CSOSN=101" + credito}, "101|1|100|2.56|0|0|100", 1},
        {{.unitario = "1000.00",
          .vProd = 1000,
          .encargos = "vDesc=100.00",
          .icms = "ICMSSN101 orig=0 CSOSN=101 pCredSN=3.00 vCredICMSSN=27.00"},
         "101|1|900|27|0|0|900",
         1},
        {{.icms = "ICMSSN102 orig=0 CSOSN=102"}, "102|2|0|0|0|0|100", 4},
        {{.icms = "ICMSSN102 orig=0 CSOSN=400"}, "400|2|0|0|0|0|100", 1},
        {{.cfop = "5401", .icms = "ICMSSN201 orig=0 CSOSN=201" + st + credito}, "201||100|2.56|7.2|0|107.2", 1},
        {{.cfop = "5401", .icms = "ICMSSN202 orig=0 CSOSN=202" + st}, "202|3|0|0|7.2|0|107.2", 1},
        {{.cfop = "5401", .icms = "ICMSSN202 orig=0 CSOSN=203" + st}, "203|2|0|0|7.2|0|107.2", 1},
        {{.cfop = "5405", .icms = "ICMSSN500 orig=0 CSOSN=500"}, "500|3|0|0|0|0|100", 1},
        {{.icms = "ICMSSN900 orig=0 CSOSN=900" + proprio + st}, "900||100|18|7.2|0|107.2", 1},
    };
    // The running number gives each case a note and a key of its own, since `finaliza` looks for
    // duplicates and the earlier receipts stay in the database.
    for (int numero = 0; const auto& caso : casos) {
        SCOPED_TRACE(caso.item.icms.toStdString());
        const NotaDeFornecedor nota{
            .itens = {caso.item}, .numero = ++numero, .serie = 0, .crt = caso.crt, .deduzDesoneracao = caso.deduz};
        // Kept apart from the finished copy, because the column that the import proposed is
        // compared further down.
        const Recebimento importada = importa(arquivoDe(nota));
        int compra = 0;
        Protege([&] { compra = finaliza(importada); });
        EXPECT_EQ(novasMensagens(), "");
        // The second value is not read from the table: the query echoes `codre` from the imported
        // receipt, so that one string holds both the proposal and what was stored.
        EXPECT_THAT(linhas({"SELECT cst, $2::text, basecalc, vicms_nf, vst_nf, valor_icmsdeson, valortot FROM compra "
                            "JOIN icompra USING (codigo) WHERE codigo = $1 AND serie = '0'",
                            {compra, importada.itens[0].codre}}),
                    ElementsAre(caso.gravado));
    }
    // Finishing must also have left rows in `fc_regei` for as many receipts as there are cases.
    EXPECT_EQ(linhas("SELECT count(DISTINCT codigo) FROM fc_regei")[0].toInt(), std::ssize(casos));
}

// A line can be free in two ways, by a zero price or by a discount equal to its value, and both
// must enter stock at zero without pulling down the product's cost.
TEST_F(ImportacaoDeXml, AFreeItemIsPostedAndItsProductKeepsItsCost)
{
    // Read before the import, to be compared with the same query after finishing.
    const QStringList antes = linhas("SELECT custo FROM estoque WHERE codigo IN (2, 3) ORDER BY codigo");
    const QString semIcms = "ICMS00 orig=0 CST=00 modBC=3 vBC=0.00 pICMS=18.00 vICMS=0.00";
    // The second line is free by its price. The third has 100.00 less 100.00 of discount, and with
    // neither barcode nor link it becomes product 3 in `importa`. The first is an ordinary paid
    // line beside them.
    finaliza(importa(arquivoDe({.itens = {{},
                                          {.cEan = "7899900000028", .unitario = "0.00", .vProd = 0, .icms = semIcms},
                                          {.cEan = "", .encargos = "vDesc=100.00", .icms = semIcms}},
                                .emitente = "52998224725"})));
    EXPECT_THAT(entradas(), ElementsAre("1|1|100", "2|1|0", "3|1|0"));
    EXPECT_EQ(linhas("SELECT custo FROM estoque WHERE codigo IN (2, 3) ORDER BY codigo"), antes);
}

// Stock is held back when all the lines are CFOP 5922; a single 5102 among them is enough for the
// receipt to update stock.
TEST_F(ImportacaoDeXml, WhatIsInvoicedAheadOfItsDeliveryIsNotPutInStock)
{
    const ItemDeFornecedor antes{.cfop = "5922"}, agora{.cfop = "5102"};
    EXPECT_TRUE(importa(arquivoDe({.itens = {antes, antes}})).naoAtualizaEstoque);
    EXPECT_FALSE(importa(arquivoDe({.itens = {antes, agora}})).naoAtualizaEstoque);
    // This receipt comes from a plain 5102 note and plays the one typed by hand. The flag must
    // come from the imported note that takes its place.
    Recebimento digitada = importa(arquivoDe({}));
    EXPECT_TRUE(NoLugarDe(digitada, importa(arquivoDe({.itens = {antes}}))).naoAtualizaEstoque);
}

// The message must name the code that suits the supplier's regime, 060 for `crt` 3 and 500 for 1,
// and following it must be enough to finish.
TEST_F(ImportacaoDeXml, OfBottledGasOnlyTheCodeToTakeIsTold)
{
    for (const auto& [crt, codigo] : {std::pair{3, "060"}, {1, "500"}}) {
        // 13.0000 at 1.4100 gives the 18.33 of tax withheld earlier.
        const ItemDeFornecedor gas{
            .cfop = "5656", .icms = "ICMS61 orig=0 CST=61 qBCMonoRet=13.0000 adRemICMSRet=1.4100 vICMSMonoRet=18.33"};
        Recebimento compra = importa(arquivoDe({.itens = {gas}, .numero = crt, .crt = crt}));
        // `finaliza` takes the receipt by value, so the refused attempt leaves `compra` as
        // imported, ready for the second one.
        falhaDe([&] { finaliza(compra); });
        // One matcher in `ElementsAre` also demands that there be no other message.
        EXPECT_THAT(operador.mensagens, ElementsAre(Contem(QString("entram como %1, se").arg(codigo))));
        operador.mensagens.clear();
        compra.itens[0].cst = codigo;
        finaliza(compra);
    }
    // One entry for each regime: the refused attempts posted nothing.
    EXPECT_EQ(entradas().size(), 2);
}

// With this setting on, the factor comes from the package's barcode, 12, and not from the
// product's record. With it left alone the same barcode gives the product's 6, as the barcode test
// further down shows.
TEST_F(ImportacaoDeXml, APackagesBarcodeBringsItsOwnFactorAndLeavesTheProducts)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    // Set to 6 so that the two factors can be told apart, and so that a change to the product's
    // record would show.
    banco.ExecutaSQL("UPDATE estoque SET fatorc = 6 WHERE codigo = 8");
    const Recebimento importada = importa(arquivoDe({.itens = {{.cEan = "17899900000087"}}}));
    EXPECT_EQ(importada.itens[0].fator, 12);
    const int compra = finaliza(importada);
    // One package of 100.00 enters as 12 units at 100 / 12 = 8.3333.
    EXPECT_THAT(entradas(), ElementsAre("8|12|8.3333"));
    EXPECT_THAT(linhas("SELECT fatorc FROM estoque WHERE codigo = 8"), ElementsAre("6"));
    EXPECT_EQ(CarregaRecebimento(banco, compra).itens[0].eanEmb, "17899900000087");
}

// Checks how many stock units each line becomes, from the product's record, the supplier's last
// purchase and the note's own units. For `cola`, 20 FD at 15.00 taxed as 120 UN enter as 120: six
// to a pack makes 2.50 each, its cost, while the registered factor of 12 would give 240. Yet 10 UN
// at 30.00 also enter as 120, since 30.00 / 12 is 2.50.
TEST_F(ImportacaoDeXml, EnterBringsInWhatAShopkeeperWouldCount)
{
    const QString cola = "UN 2.50 4.00 12";
    const struct {
        QString produto; ///< Its unit, cost, price and factor.
        QString ultima;  ///< The unit and the factor that this supplier last sold it by.
        // Five fields, "quantity unit price pieces taxed-unit", where the pieces are those of the
        // whole line; lines are parted by a comma and a space.
        QString nota;    ///< Each line's quantity, unit and price, and what it is taxed as.
        // What the ledger must receive for each line, in the note's order and in the product's
        // unit.
        QString entram;
        QString cfop = "5102";
        // How the warning must end, or empty when there must be none.
        QString duvida = "";
        // In the row that uses it, 10 boxes at 42.10 less 100.00 come to 321.00. That is 32.10 a
        // box, the registered cost, and 2.68 for each of 120 units, so the warning must work from
        // the discounted price.
        QString encargos = "";
    } casos[] = {
        {cola, "", "20 FD 15.00 120 UN", "120"},
        {cola, "", "10 CX 45.00 180 UN", "180"},
        {cola, "CX 12", "10 CX 60.00 240 UN", "240"},
        {cola, "CX 12", "10 CX 27.50 100 UN", "100"},
        {cola, "", "120 UN 2.50 120 UN", "120"},
        {cola, "", "10 UN 30.00 10 UN", "120"},
        {cola, "", "10 CX 30.00 120 UN, 5 UN 2.50 5 UN, 6 UN 0.01 6 UN", "120 5 6"},
        {cola, "", "20 FD 15.00 120 UN, 1 FD 0.00 6 UN, 1 FD 0.01 6 UN", "120 6 6"},
        {cola, "CX 12", "2 CX 48.00 24 UN, 3 UN 4.00 3 UN", "24 3", "5202"},
        {"UN 15.00 22.00 1", "", "10 PCT 15.00 60 UN", "10"},
        {"UN 10.00 16.00 12", "", "10 CX 120.00 240 UN", "120"},
        {"UN 10.00 16.00 1", "", "50 CT 11.50 100 UN", "50"},
        {"UN 2.50 4.00 2", "FD 2", "30 PC 3.25 30 PC, 30 FD 6.50 30 FD", "30 60"},
        {"UN 0.08 0.20 1", "", "5 CT 8.00 500 UN", "500"},
        {"UN 6.00 9.50 1", "PCT 2", "10 PCT 8.00 10 PCT", "20"},
        {"DZ 7.50 12.00 30", "", "20 DZ 7.50 20 DZ", "20"},
        {"UN 5.00 7.50 20", "", "10 CX 100.00 180 L", "200"},
        {"LT 250.00 390.00 1", "", "5 LT 250.00 90 L", "5"},
        {"LT 30.00 48.00 1", "", "10 LT 30.00 9 L", "10"},
        {"L 2.00 4.00 1", "", "10 BB 100.00 500 L", "500"},
        {"KG 30.00 49.90 1", "PC 2.53", "10 PC 74.40 24.8 KG, 1 PC 0.00 2.61 KG", "24.8 2.61"},
        {"KG 4.00 6.50 25", "SC 25", "10 SC 80.00 200 KG, 25 QUILOS 4.00 25 KG", "200 25"},
        {"SC 32.00 42.00 1", "", "100 SC 32.00 5000 KG", "100"},
        {"M2 40.00 72.00 1.44", "", "40 CX 51.00 40 CX", "57.6"},
        {"M2 39.90 59.90 2.32", "CX 2.32", "40 CX 59.85 60 M2, 10.5 MT2 39.90 10.5 M2", "60 10.5"},
        // Registered by two letters of "MT2".
        {"MT 39.90 59.90 1", "", "40 CX 59.85 60 MT2, 10.5 MT2 39.90 10.5 MT2", "60 10.5"},
        {"MT 40.00 70.00 1", "MT2 0.5", "100 MT2 22.00 100 MT2", "50"},
        {"UN 0 4.00 12", "", "20 FD 15.00 120 UN", "120"},
        {"KG 0 0 1", "", "10 SC 100.00 250 KG", "250"},
        {"UN 0 0 1", "", "10 PCT 15.00 60 UN", "10"},
        {"UN 0 0 1", "", "10 CX 30.00 120 UN", "120"},
        // Nails, and costs that are years old.
        {"UN 0.0045 0.02 1000", "", "5000 PC 0.0050 5000 PC", "5000"},
        {"UN 1.25 4.00 12", "", "20 FD 15.00 120 UN", "120"},
        {"UN 6.00 22.00 1", "", "10 PCT 15.00 60 UN", "10"},
        // After a gift at a cent.
        {"UN 0.01 5.00 12", "UN 1", "24 UN 3.00 24 UN, 2 CX 36.00 2 CX", "24 24"},
        {"UN 0.01 5.00 12", "CX 12", "24 PC 3.00 24 PC", "24"},
        {"UN 0.01 0.25 100", "CX 100", "100 UN 0.12 100 UN", "100"},
        // Registered at the box's price, or else at the can's.
        {"UN 30.00 4.00 12", "", "10 CX 31.00 10 CX", "120"},
        {"UN 30.00 0 12", "", "10 CX 30.00 10 CX", "120", "5102", "custo 2,50, antes 30,00. Confira o Fator."},
        {"UN 32.10 0 12", "", "10 CX 42.10 10 CX", "120", "5102", "custo 2,68, antes 32,10. Confira o Fator.",
         "vDesc=100.00"},
        {"UN 2.50 0 12", "", "120 LT 2.50 120 LT", "1440", "5102", "custo 0,21, antes 2,50. Confira o Fator."},
        {"UN 4.50 5.99 1", "", "10 CX 54.00 120 L", "10", "5102", "custo 54,00, venda 5,99. Confira o Fator."},
    };
    // Each case has a product to itself, from 101 on, so that one case's purchases do not weigh on
    // the next.
    for (int numero = 0, produto = 100; const auto& caso : casos) {
        SCOPED_TRACE((caso.produto + ": " + caso.nota).toStdString());
        const auto valor = [](const QString& texto) { return *Currency::deTexto(texto); };
        // The capture raises `produto` once, when the lambda is made, so both calls in a case use
        // the same product. `numero` is held by reference and rises at each call, which gives the
        // earlier purchase and the tested one different notes.
        const auto importaDoProduto = [&, codigo = ++produto](std::vector<ItemDeFornecedor> linhas) {
            const NotaDoFornecedor nota =
                LeNotaDoFornecedor(arquivoDe({.itens = std::move(linhas), .numero = ++numero, .crt = 1}));
            // `importa` is bypassed to choose the product directly, so the supplier has to be
            // registered here, before the receipt is built.
            CadastraFornec(banco, nota.emitente);
            ItensAssociados itens = ItensParaAssociar(nota);
            for (ItemAssociado& item : itens)
                item.produto = codigo;
            return RecebimentoDaNota(banco, nota, itens);
        };
        const ItemDeFornecedor base{
            .cEan = "", .cfop = caso.cfop, .encargos = caso.encargos, .icms = "ICMSSN102 orig=0 CSOSN=102"};
        // Makes the supplier's earlier purchase, with CFOP 5102 even where the case itself is a
        // return. Its factor is imposed, both as used and as proposed, in place of what the import
        // worked out.
        if (!caso.ultima.isEmpty()) {
            ItemDeFornecedor linha = base;
            linha.cfop = "5102";
            linha.uCom = caso.ultima.section(u' ', 0, 0);
            Recebimento compra = importaDoProduto({linha});
            compra.itens[0].fator = compra.itens[0].fatorProposto = valor(caso.ultima.section(u' ', 1));
            finaliza(compra);
        }
        const QStringList cadastro = caso.produto.split(u' ');
        // Written after the earlier purchase, so that whatever finishing it did to these columns
        // is overwritten and the case starts from the stated record.
        banco.ExecutaSQL("UPDATE estoque SET un = $2, custo = $3::numeric, venda = $4::numeric, fatorc = $5::numeric "
                         "WHERE codigo = $1",
                         {produto, cadastro[0], cadastro[1], cadastro[2], cadastro[3]});

        std::vector<ItemDeFornecedor> linhasDaNota;
        for (const QString& texto : caso.nota.split(", ")) {
            const QStringList campos = texto.split(u' ');
            ItemDeFornecedor& linha = linhasDaNota.emplace_back(base);
            linha.quant = valor(campos[0]);
            linha.uCom = campos[1];
            linha.unitario = campos[2];
            linha.vProd = RoundToCurr(2, linha.quant * valor(campos[2]));
            // `pecas` is per commercial unit while the text gives the line's whole: 120 pieces in
            // 20 packs make 6.
            linha.pecas = valor(campos[3]) / linha.quant;
            linha.uTrib = campos[4];
        }
        const Recebimento compra = importaDoProduto(linhasDaNota);
        // Asked before finishing, while the product still has the cost and price set above.
        const QString duvida = FatoresDuvidosos(banco, compra);
        EXPECT_TRUE(caso.duvida.isEmpty() ? duvida.isEmpty() : duvida.endsWith(caso.duvida)) << duvida.toStdString();
        // `finaliza` runs while the query's arguments are built, so the entries exist when it is
        // sent; `info` holds the receipt's code.
        EXPECT_EQ(linhas({"SELECT quant FROM razaloja WHERE info = $1 ORDER BY chavepri",
                          {QString::number(finaliza(compra))}})
                      .join(u' '),
                  caso.entram);
    }
}

// The goods came back to stock with the sale's return, and then the customer's own NF-e arrives.
// The form must ask before posting them again, and a No must still finish the receipt.
TEST_F(ImportacaoDeXml, WhatACustomerReturnsStaysAsItIsWhereTheOrderHasTakenItBack)
{
    // The key has only to be the same in `fc_nf` and in the note's references, since that is how
    // the sale is reached.
    const QString nossa = chaveDe(57);
    banco.ExecutaSQL("INSERT INTO fc_nf (codigo, numero, nfe_sit, nfe_key) VALUES (902, 57, 'A', $1)", {nossa});
    banco.executaRoteiro("INSERT INTO venda (codigo, codoff, resp, codfil) VALUES (70, 7, 1, 1);"
                         "INSERT INTO fc_nfref VALUES (902, 70, 'V');"
                         "INSERT INTO fc_nfi (codigo, codprod, quant) VALUES (902, 1, 20)");
    // The sale must leave stock before the return of 4 brings part of it back; the later question
    // depends on that return.
    est_LancaEstoque(banco, {.codigo = 1, .movto = MovtoEstoque::venda, .docto = "70", .quant = -20});
    Devolucao devolucao = CarregaItensVendaDevolucao(banco, 70);
    RegistraItemDevolucao(devolucao, {.codProd = 1, .quant = 4});
    FinalizaDevolucao(banco, devolucao, {.dinheiro = TotalItensDevolucao(devolucao)});

    // 4 at 25.00 keep the line's value at the default 100.00, so the default ICMS group still
    // fits.
    const ItemDeFornecedor devolvidas{.cfop = "5202", .quant = 4, .unitario = "25.00"};
    // The receipt is archived first because the form opens it by its code.
    TFormCompraRecebimento form(GravaRecebimento(
        banco, importa(arquivoDe({.itens = {devolvidas}, .referidas = {nossa}})), ModoDeSalvar::Arquivar));
    tela::mostra(form);
    // The answers are lined up before F7, because the questions appear while the key is being
    // handled.
    operador.responde("Confirma finalização", true);
    operador.responde("Esta mercadoria já voltou ao estoque com o pedido ou a venda da nota:\n"
                      "   1.CAFE TORRADO SERRA AZUL 250G: 4\n\n"
                      "A NF-e da devolução não depende da resposta.\n"
                      "Lançar a mercadoria outra vez no estoque? Se ela só voltou agora, responda Sim.",
                      false);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT posicao FROM compra ORDER BY codigo DESC LIMIT 1"), ElementsAre("F"));
    // No purchase entry at all: the operator's No kept the 4 units from being counted twice.
    EXPECT_THAT(entradas(), ElementsAre());
}

// Ten returned units enter as 10, not as 120 by the registered factor, and neither the cost of 10
// nor the factor of 12 moves.
TEST_F(ImportacaoDeXml, WhatACustomerReturnsComesInPiecesAndSaysNothingOfHowItIsBought)
{
    banco.ExecutaSQL("UPDATE estoque SET fatorc = 12, custo = 10 WHERE codigo = 1");
    const ItemDeFornecedor devolvidas{.cfop = "5202",
                                      .quant = 10,
                                      .unitario = "15.00",
                                      .vProd = 150,
                                      .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=150.00 pICMS=18.00 vICMS=27.00"};
    const Recebimento devolucao = importa(arquivoDe({.itens = {devolvidas}}));
    EXPECT_EQ(FatoresDuvidosos(banco, devolucao), "");
    const int compra = finaliza(devolucao);
    EXPECT_THAT(entradas(), ElementsAre("1|10|15"));
    EXPECT_THAT(linhas({"SELECT e.custo, e.fatorc, i.cfop_dest FROM icompra i, estoque e "
                        "WHERE e.codigo = 1 AND i.codigo = $1",
                        {compra}}),
                ElementsAre("10|12|1202"));
    // The return's 15.00 must not pass for a last purchase cost.
    EXPECT_FALSE(est_UltimosCustos(banco, {1}).contains(1));

    const QString fornecedor = "52998224725";
    // The factor of 1 used for the return must not carry over to a real purchase in the same unit.
    EXPECT_EQ(importa(arquivoDe({.emitente = fornecedor})).itens[0].fator, 12) << "his first, in the same unit";
}

// The import keeps what it was given, with at most a warning, and the refusal comes from
// `finaliza`.
TEST_F(ImportacaoDeXml, WhatAReceiptCannotHoldIsImportedAsItIsAndRefusedOnFinishing)
{
    // Two equal lines, while the expected text holds the warning once: it must not be repeated for
    // each line.
    const auto combustivel = [](const QString& cst, const QString& campos) {
        const ItemDeFornecedor item{.icms = QString("ICMS%1 orig=0 CST=%1 ").arg(cst) + campos};
        return NotaDeFornecedor{.itens = {item, item}};
    };
    const QString servico =
        "ISSQN vBC=100.00 vAliq=5.00 vISSQN=5.00 cMunFG=3509502 cListServ=14.01 indISS=1 indIncentivo=2";
    const QString mono = "adRemICMS=1.2200 vICMSMono=1.22";
    const struct {
        NotaDeFornecedor nota;
        QString aviso, recusa;
    } casos[] = {
        {combustivel("02", mono), "Parâmetro de CST inválido:  '02'", "\"02\""},
        {combustivel("15", mono + " adRemICMSReten=1.2200 vICMSMonoReten=1.22"), "Parâmetro de CST inválido:  '15'",
         "\"15\""},
        {combustivel("53", ""), "Parâmetro de CST inválido:  '53'", "\"53\""},
        {combustivel("61", "adRemICMSRet=1.2200 vICMSMonoRet=1.22"), "", "\"61\""},
        {{.itens = {{.cfop = "5405"}}}, "", "inválida para o CFOP"},
        {{.itens = {{.quant = 0}}}, "", "subtotal não confirmado"},
        {{.vII = 12}, "", "12,00 de imposto de importação"},
        {{.vIPIDevol = 5}, "", "IPI devolvido"},
        {{.itens = {{}, {.cfop = "5933", .icms = servico}}}, "", "CST/CSOSN informado no item é desconhecido"},
        {{.itens = {{}, {.noTotal = false}}}, "", "Valor total de itens não confere"},
    };
    for (const auto& caso : casos) {
        // The cases share the default number, which does no harm because none of them gets
        // finished.
        const Recebimento compra = importa(arquivoDe(caso.nota));
        EXPECT_EQ(novasMensagens(), caso.aviso);
        EXPECT_THAT(falhaDe([&] { finaliza(compra); }), Contem(caso.recusa));
        // Drops what the refusal may have told the operator, so that the next case sees the
        // messages of its own import.
        novasMensagens();
    }
    EXPECT_THAT(entradas(), testing::IsEmpty());
}

// Version, namespace prefix, layout, encoding and an extra tax group may change, but the receipt
// must come out the same in all that `retrato` lists.
TEST_F(ImportacaoDeXml, EachFormOfTheFileGivesTheSameReceipt)
{
    NotaDeFornecedor nota = NotaDeCampinas();
    const QStringList esperado = retrato(importa(arquivoDe(nota)));
    const QString xml = nota.xml();
    const auto declarado = [](const QByteArray& codificacao) {
        return "<?xml version=\"1.0\" encoding=\"" + codificacao + "\"?>\r\n";
    };
    // It has a CST and a vBC of its own and is put ahead of the ICMS group, so a reader that took
    // the first match would get 000 and 1.00.
    const QString ibs = "<IBSCBS><CST>000</CST><gIBSCBS><vBC>1.00</vBC></gIBSCBS></IBSCBS>";
    // Changed only after `xml` was taken: the first form is 3.10, and the others are variations on
    // the 4.00 text.
    nota.versao = "3.10";
    // The last but one of these encodings declares UTF-8 over Latin-1 bytes, so the declaration
    // cannot be relied on alone. The prefix is added only where a word character follows the
    // bracket, to opening and closing tags alike.
    const QByteArray formas[] = {
        LeArquivo(arquivoDe(nota)),
        QString(xml).replace(QRegularExpression("<(/?)(?=\\w)"), "<\\1n:").replace("xmlns=", "xmlns:n=").toUtf8(),
        Executa("xmllint", {"--format", "--encode", "UTF-8", "-"}, xml.toUtf8()).saida.toUtf8(),
        "\xEF\xBB\xBF" + declarado("utf-8") + xml.toUtf8(),
        declarado("ISO-8859-1") + xml.toLatin1(),
        declarado("UTF-8") + xml.toLatin1(),
        QString(xml).replace("<imposto>", "<imposto>" + ibs).toUtf8(),
    };
    for (const QByteArray& forma : formas) {
        SCOPED_TRACE(forma.left(120).toStdString());
        GravaArquivo(pasta + "forma.xml", forma);
        // The accents in the name show whether the bytes were decoded properly.
        EXPECT_EQ(LeNotaDoFornecedor(pasta + "forma.xml").emitente.nome, "ARMAZÉM SÃO JOÃO LTDA");
        EXPECT_EQ(retrato(importa(pasta + "forma.xml")), esperado);
    }
}

// 990 is the most items that the NF-e layout allows.
TEST_F(ImportacaoDeXml, AllOf990ItemsAreRead)
{
    const Recebimento compra = importa(arquivoDe({.itens = std::vector<ItemDeFornecedor>(990)}));
    EXPECT_EQ(compra.itens.size(), 990U);
    EXPECT_EQ(compra.somas().total, compra.declarado.total);
}

// The order of search is the barcode as written, then without its leading zeros, then the
// supplier's key.
TEST_F(ImportacaoDeXml, ABarcodeIsFoundWithItsZerosOrWithoutAndBeforeTheSuppliersKey)
{
    // "00012345" must find 4 and not 5, its form without zeros, while "00054321" has just the
    // short form to match, 6. All the lines carry the code P1, so F7|P1 would give 7 for each if
    // it were tried first; only the line without a barcode may reach it.
    banco.ExecutaSQL(
        "INSERT INTO estcod (codigo, ean) VALUES (4, '00012345'), (5, '12345'), (6, '54321'), (7, 'F7|P1')");
    banco.ExecutaSQL("UPDATE estoque SET fatorc = 6 WHERE codigo = 8");
    const QString arquivo =
        arquivoDe({.itens = {{.cEan = "00012345"}, {.cEan = "00054321"}, {.cEan = ""}, {.cEan = "17899900000087"}},
                   .emitente = "33444555000181"});
    ItensAssociados itens = ItensParaAssociar(LeNotaDoFornecedor(arquivo));
    ClassificaItens(banco, itens, 7);
    EXPECT_THAT(ProdutosAssociados(itens), ElementsAre(4, 6, 7, 8));
    EXPECT_EQ(importa(arquivo).itens[3].fator, 6);

    // Linking the barcode to the product it already has must keep the package's factor and price
    // difference.
    GravaVinculo(banco, itens[3], 7, ChaveDoVinculo::CodBarras);
    EXPECT_THAT(linhas("SELECT codigo, fator, difvenda FROM estcod WHERE ean = '17899900000087'"),
                ElementsAre("8|12|-10"));
    // Moved to another product, the barcode must lose both, as they described product 8's package:
    // 12 and -10 become 1 and 0.
    itens[3].produto = 9;
    GravaVinculo(banco, itens[3], 7, ChaveDoVinculo::CodBarras);
    EXPECT_THAT(linhas("SELECT codigo, fator, difvenda FROM estcod WHERE ean = '17899900000087'"),
                ElementsAre("9|1|0"));
}

// Both workstations start without the supplier, the city or the link, and must end with one of
// each and the same supplier code.
TEST_F(ImportacaoDeXml, TwoWorkstationsMakeOneSupplierWithItsCityAndOneLink)
{
    banco.ExecutaSQL("DELETE FROM cidades WHERE ibge = 3509502");
    // The pause after each insert keeps its transaction open for 0.3 s. Without it one station
    // could be done before the other began, and the test would pass with no overlap.
    banco.executaRoteiro(R"(
        CREATE FUNCTION demora() RETURNS trigger LANGUAGE plpgsql AS $$ BEGIN PERFORM pg_sleep(0.3); RETURN NEW; END $$;
        CREATE TRIGGER demora AFTER INSERT ON cliente FOR EACH ROW EXECUTE FUNCTION demora();
        CREATE TRIGGER demora AFTER INSERT ON estcod FOR EACH ROW EXECUTE FUNCTION demora())");
    const NotaDoFornecedor nota = LeNotaDoFornecedor(arquivoDe(NotaDeCampinas()));
    const auto estacao = [&](int produto) {
        // Each station opens its own connection, as they run on different threads and must be
        // separate sessions to compete.
        Banco proprio(endereco);
        const int fornecedor = CadastraFornec(proprio, nota.emitente);
        // The stations choose different products for the same supplier's code, so they contend for
        // one key; which of them prevails is not checked.
        GravaVinculo(proprio, {nota.itens[1], produto}, fornecedor, ChaveDoVinculo::Fornecedor);
        return fornecedor;
    };
    auto outra = std::async(std::launch::async, estacao, 4);
    const int fornecedor = estacao(3);
    // `get` waits for the other thread, so the queries below see both stations' work.
    EXPECT_EQ(outra.get(), fornecedor);
    EXPECT_THAT(
        linhas("SELECT p.nome, tpcad, endereco, numero, bairro, cep, inscestrg, c.nome, uf FROM cliente p "
               "JOIN cidades c ON c.codigo = municipio WHERE cpfcgc = '88.999.000/0001-98'"),
        ElementsAre(
            "ARMAZÉM SÃO JOÃO LTDA|F|AVENIDA DAS AMOREIRAS|1200|SÃO BERNARDO|13.030-405|110042490114|CAMPINAS|SP"));
    EXPECT_THAT(linhas("SELECT count(*) FROM estcod WHERE ean LIKE 'F%|AB-100'"), ElementsAre("1"));
}

// A CEST already registered is kept, as 0302100 is against the note's 0302200, and a missing one
// is filled in. The NCM changes only with the setting on, and an NCM of zeros does not replace a
// real one even then.
TEST_F(ImportacaoDeXml, AMissingCestIsFilledInAndTheNcmOnlyWhenAskedFor)
{
    const NotaDoFornecedor nota =
        LeNotaDoFornecedor(arquivoDe({.itens = {{.ncm = "21011110", .cest = "1709600"},
                                                {.cEan = "7899900000035", .ncm = "00000000", .cest = "0302200"}}}));
    ItensAssociados itens = ItensParaAssociar(nota);
    ClassificaItens(banco, itens, 0);
    const char* consulta = "SELECT codncm, codcest FROM estoque WHERE codigo IN (1, 3) ORDER BY codigo";
    GravaVinculosDaNota(banco, nota.chave, itens);
    EXPECT_THAT(linhas(consulta), ElementsAre("09012100|1709600", "22030000|0302100"));
    liga({"Compra_AtualizarNCM"});
    GravaVinculosDaNota(banco, nota.chave, itens);
    EXPECT_THAT(linhas(consulta), ElementsAre("21011110|1709600", "22030000|0302100"));
    // `estgen` follows the new NCM, taking its first two digits.
    EXPECT_THAT(linhas("SELECT estgen FROM estoque WHERE codigo = 1"), ElementsAre("21"));
    // The same note was recorded twice, yet there is one row for each line: the second call must
    // not add to the first.
    EXPECT_THAT(linhas("SELECT seq, codprodfornec, eanprodfornec, codprodsys FROM sys_refprodcompra ORDER BY seq"),
                ElementsAre("1|P1|7899900000011|1", "2|P1|7899900000035|3"));
}

// Keeps the embedded sample equal, byte for byte, to what the test support writes, so a change to
// either has to be made in both.
TEST_F(ImportacaoDeXml, TheSampleInvoiceIsTheCampinasOne)
{
    NotaDeFornecedor nota = NotaDeCampinas();
    // Fixed because a note is otherwise dated today, which would change the key and the text from
    // day to day.
    nota.emissao = QDate(2025, 3, 10);
    EXPECT_EQ(LeArquivo(":/exemplos/nota_campinas.xml"), LeArquivo(arquivoDe(nota)));
}

} // namespace
