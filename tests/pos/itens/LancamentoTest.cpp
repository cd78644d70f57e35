/*
 * Tests what happens between typing or scanning a product and its row in the sale: finding it,
 * pricing, discounts, weights, sizes, lots, supervisor releases, cancelling and restoring. Entries
 * go through vende when they should succeed and through LancaProduto when the result or the
 * failure matters; the rows are then read back with linhas() or itensDaVenda(). Windows, answers
 * and supervisor decisions are scripted before the call that needs them. Changes to the server's
 * tables reach the off-line store through publica(), so a test calls it before expecting the
 * off-line till to see them. Several tests repeat their entries after AtivaModoOffLine to demand
 * the same result without the server.
 */
#include "pos/itens/LancaProduto.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Documentos.h"
#include "devices/support/PortaSerialDeTeste.h"
#include "offline/forms/FormConDbf.h"
#include "platform/Formatos.h"
#include "pos/Reinicio.h"
#include "pos/forms/itens/FormDescontoItem.h"
#include "pos/forms/itens/FormGradeCor.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/Restauracao.h"
#include "pos/support/TesteComPdv.h"
#include "sales/forms/FormVendaItem_Funcionario.h"
#include "stock/CodbarGradeCor.h"
#include "stock/TelasDeEstoque.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/CaboDeRede.h"
#include "support/EtiquetasDeTamanho.h"
#include "support/Tela.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

#include <QFileInfo>

namespace {

class Itens : public TesteComPdv {
protected:
    /// Each line as "item|product|quantity|price|discount|subtotal".
    QStringList linhas()
    {
        QStringList textos;
        for (const ItemDbf& i : itensDaVenda()) {
            textos << QString("%1|%2|%3|%4|%5|%6")
                          .arg(i.item)
                          .arg(i.codigo)
                          .arg(CurrToStr(i.quant), CurrToStr(i.venda), CurrToStr(i.descto), CurrToStr(i.subtotal));
        }
        return textos;
    }

    void permiteDescontos()
    {
        configura("PdvDescMaxVnd", "10");
        configura("PdvDescMaxItem", "10");
    }

    // Prepares the answer for one discount window, so it is called once before each entry that
    // opens one. The handler runs later, after the arguments are gone, which is why it captures by
    // copy.
    void digitaNoDesconto(const QString& campo, const QString& texto)
    {
        tela::aoAbrir<TFormDescontoItem>([=](auto&) {
            tela::preenche(campo, texto);
            tela::tecla(Qt::Key_F7);
        });
    }

    // The file is the trace a restoration starts from: it must exist once the first item is in,
    // and be gone when a sale is cancelled or abandoned.
    bool temPonto() const { return QFileInfo::exists(pasta + "UltVenda.ini"); }
};

} // namespace

TEST_F(Itens, TheFirstItemStartsTheSaleOnDisk)
{
    // The existing rates are replaced by a single one for the class of product 2, so its
    // approximate tax can be worked out: 2 x 20 is 40, and 12.5% of that is 5.
    banco.ExecutaSQL("DELETE FROM ibpt_ncm");
    banco.ExecutaSQL(
        "INSERT INTO ibpt_ncm (ncm, aliqnac, aliqimp) SELECT codncm, 12.5, 20 FROM estoque WHERE codigo = 2");
    vende({"2*7899900000028", "1"});

    const auto marcas = base.movpdv.todas();
    ASSERT_EQ(marcas.size(), 1u);
    EXPECT_EQ(marcas[0].movto + marcas[0].especie, "VENN");
    // The mark keeps the 40 of the first item, although the second brings the total on screen to
    // 50.
    EXPECT_EQ(marcas[0].valor, 40_rs);
    EXPECT_TRUE(base.venda.existe(&VendaDbf::codigo, caixa.venda.numero));
    EXPECT_TRUE(temPonto());
    const auto itens = base.itensDoDocumento(0, marcas[0].coo);
    ASSERT_EQ(itens.size(), 2u);
    EXPECT_EQ(itens[0].ibpt_aprox, 5_rs);
    EXPECT_EQ(itens[0].icms, 18_rs);
    EXPECT_EQ(itens[0].ncm.size(), 8);
    EXPECT_GT(itens[0].aliqcofins, 0_rs);
    EXPECT_EQ(tela.total, 50_rs);
}

TEST_F(Itens, PricesAndTaxesAreTheSameOnLineAndOffLine)
{
    configura("EstEmbalagemPorItem", "TRUE");
    configura("AtTabPreco", "TRUE");
    configura("ECFPRECODIFERENCIADO", "TRUE");
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, un, fator) VALUES (6, '7899900000066', 'PC', 0.5)");
    publica();
    // Runs the same entries on-line and off-line. Restarting first empties the sale, so item
    // numbers begin at 1 both times and the two results can be compared whole.
    const auto vendeDeTudo = [this] {
        ReiniciaPDV(pdv);
        // Covers a code, a package, a weight, a quantity price and a name. The package holds 12
        // units, so two of them make 24 at 3.60, or 86.40; 0.355 kg at 39.90 is 14.1645, stored as
        // 14.16.
        vende({"1", "11", "2*17899900000087", "0.355*6", "6*12", "AZEITE"});
        // The price table changes in the middle of the sale: products 1 and 2, entered at 10 and
        // 20, must now cost 11 and 21, while the rows already entered keep their prices.
        DefineTabelaPrecoPDV(caixa, 4);
        vende({"1", "2", "11"});
        QStringList fiscais;
        for (const ItemDbf& i : itensDaVenda()) {
            fiscais << i.nome << i.ean << i.un << i.cst << i.ncm << i.cest << i.origem << i.cstsaida << i.tipo
                    << i.icms.texto() << i.aliqpis.texto() << i.ibpt_aprox.texto() << QString::number(i.descitem);
            EXPECT_NE(i.ean, "7899900000066") << "half a kilo's barcode isn't the kilo's";
        }
        return std::pair(linhas(), fiscais);
    };
    const auto onLine = vendeDeTudo();
    EXPECT_EQ(
        onLine.first,
        QStringList({"1|1|1|10|0|10", "2|11|1|6,49|0|6,49", "3|8|24|3,6|0|86,4", "4|6|0,355|39,9|0|14,16",
                     "5|12|6|2,7|0|16,2", "6|2|1|20|0|20", "7|1|1|11|0|11", "8|2|1|21|0|21", "9|11|1|8,8|0|8,8"}));
    AtivaModoOffLine(caixa);
    EXPECT_EQ(vendeDeTudo(), onLine);
}

TEST_F(Itens, ANameThatTwoProductsHaveIsNeverSoldForBeingWrittenAsOneOfThem)
{
    configura("AtivaPesqRapidaConsModular", "TRUE");
    // The names differ in spacing and hyphens, so "fanta 2l" must offer both "2L" and "2 L", and
    // "coca-cola" both spellings. "racao 5kg" must offer nothing, since the 5 in "15 KG" is part
    // of another number.
    banco.executaRoteiro("UPDATE estoque SET nome = 'FANTA UVA 2L' WHERE codigo = 1;"
                         "UPDATE estoque SET nome = 'FANTA LARANJA 2 L' WHERE codigo = 2;"
                         "UPDATE estoque SET nome = 'COCA COLA LATA 350ML' WHERE codigo = 3;"
                         "UPDATE estoque SET nome = 'COCA-COLA 2L' WHERE codigo = 4;"
                         "UPDATE estoque SET nome = 'RACAO CAES 15 KG' WHERE codigo = 8");
    publica();
    QList<int> oferecidos;
    // Both list screens note what they were offered and choose nothing, so LancaProduto returns
    // false and the sale stays empty between cases.
    RegistraTela<TelaPesquisaProduto>([&](const TelaPesquisaProduto& lista) {
        for (int i = 0; i < lista.pesquisa.tamanho(); ++i)
            oferecidos << lista.pesquisa.linha(i)["codigo"].inteiro();
        return std::nullopt;
    });
    RegistraTela<TelaEscolheProdutoOffLine>([&](const TelaEscolheProdutoOffLine& lista) {
        std::ranges::transform(lista.produtos, std::back_inserter(oferecidos), &EstcodDbf::codigo);
        return std::nullopt;
    });
    for (const bool offLine : {false, true}) {
        if (offLine)
            AtivaModoOffLine(caixa);
        for (const auto& [digitado, produtos] :
             {std::pair("fanta 2l", QList{1, 2}), {"coca-cola", {3, 4}}, {"racao 5kg", {}}}) {
            oferecidos.clear();
            EXPECT_FALSE(LancaProduto(pdv, digitado));
            EXPECT_THAT(oferecidos, testing::UnorderedElementsAreArray(produtos)) << digitado << offLine;
        }
    }
}

TEST_F(Itens, AScanAsksTheServerOnlyForWhatTheOffLineStoreLacks)
{
    configura("EcfUsoOffLine", "TRUE");
    configura("ECFPRECODIFERENCIADO", "TRUE");
    // Changed without publica(), so the off-line store still lacks product 17 and that scan has to
    // go to the server. The two entries before it must be answered with no instruction at all.
    banco.ExecutaSQL("UPDATE estoque SET situacao = 'A' WHERE codigo = 17");
    int instrucoes = 0;
    caixa.banco.aoExecutar = [&](const QString&) { ++instrucoes; };
    vende({"7899900000011", "6*12"});
    EXPECT_EQ(instrucoes, 0);
    vende({"17"});
    // The hook refers to a local counter, while the till belongs to the fixture and outlives it,
    // so the hook is removed before the test ends.
    caixa.banco.aoExecutar = nullptr;
    EXPECT_EQ(tela.total, 49.10_rs);
}

TEST_F(Itens, TheItemIsEnteredWhenTheServerGoesAwayUnderIt)
{
    // The till reaches the server through this relay. It is cut only after connecting, so the loss
    // shows up during the entry itself, which must still succeed in off-line mode.
    CaboDeRede cabo(banco.endereco());
    caixa.banco.conecta(cabo.endereco());
    cabo.fica(CaboDeRede::Estado::Cortado);
    vende({"1"});
    EXPECT_TRUE(tela.offLine);
    EXPECT_EQ(linhas(), QStringList{"1|1|1|10|0|10"});
}

TEST_F(Itens, APackageIsLeftOutOfTheTillOnlyByTheTillsOwnSwitch)
{
    configura("EstEmbalagemPorItem", "TRUE");
    configura("EcfUsoOffLine", "TRUE");
    banco.ExecutaSQL("UPDATE estcod SET inativo = '1' WHERE fator = 12");
    publica();
    vende({"17899900000087"});
    // The inativo flag alone left the package on sale, 12 units at 3.60. With this second flag it
    // is no longer found, yet the single unit still sells at 4.
    banco.ExecutaSQL("UPDATE estcod SET emb_inativarcaixa = '1' WHERE fator = 12");
    publica();
    EXPECT_FALSE(LancaProduto(pdv, "17899900000087"));
    EXPECT_THAT(std::exchange(operador.mensagens, {}), testing::ElementsAre(Contem("não encontrado")));
    vende({"8"});
    EXPECT_EQ(linhas(), QStringList({"1|8|12|3,6|0|43,2", "2|8|1|4|0|4"}));
}

TEST_F(Itens, ABarcodeIsFoundWhateverZerosTheScannerPutsInFront)
{
    // The stored codes and the scans differ in leading zeros in both directions: two are stored
    // with one zero more than is read, one with a zero fewer, and one with six more. Each must
    // lead to the same product, first from the server and then from the off-line store.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (1, '0049000028904'), (4, '07891000100103'), "
                     "(2, '76174123456'), (3, '00000078938816')");
    const QStringList lidos{"049000028904", "7891000100103", "076174123456", "78938816"};
    vende(lidos);
    publica();
    AtivaModoOffLine(caixa);
    vende(lidos);
    QList<int> vendidos;
    for (const ItemDbf& item : itensDaVenda())
        vendidos << item.codigo;
    EXPECT_EQ(vendidos, QList({1, 4, 2, 3, 1, 4, 2, 3}));
}

TEST_F(Itens, BadInputGetsAMessageAndChangesNothing)
{
    configura("EstCodAux", "TRUE");
    // Product 6 is elsewhere sold by weight. Making its subgroup accept whole numbers alone lets
    // "1,5*6" fail because of the subgroup, and "1,5*1" because of the product.
    banco.ExecutaSQL("UPDATE subgrupo SET qntint = '1' WHERE codigo = (SELECT subgrupo FROM estoque WHERE codigo = 6)");
    publica();
    // "10.000" is refused as a quantity, although a dot is accepted as the decimal sign in
    // "0.355*6". A barcode typed before the asterisk is refused too, and so is a number too long
    // to be a quantity.
    const std::pair<const char*, const char*> casos[] = {
        {"7899999999999",
         "Item do Código \"7899999999999\" não encontrado.\n"
         "Se é a referência do fabricante, tecle F2 antes de digitá-la."},
        {"1,5*6", "quantidade fracionada.\nO subgrupo dele só aceita inteiros"},
        {"17", "O produto 17 - PANETONE"},
        {"0*1", "Quantidade inválida"},
        {"-2*1", "Quantidade inválida"},
        {"X*1", "Quantidade inválida"},
        {"7899900000011*1", "Quantidade inválida"},
        {"99999999999999999999*1", "Quantidade inválida"},
        {"1,5*1", "quantidade fracionada"},
        {"10.000*1", "Quantidade inválida"},
        {"0,0001*6", "Quantidade inválida"},
    };
    for (const auto& [digitado, mensagem] : casos) {
        operador.mensagens.clear();
        Protege([&] { LancaProduto(pdv, digitado); });
        EXPECT_TRUE(operador.viu(mensagem)) << digitado;
    }
    StatusCaixaAberto(caixa, 0);
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "1"); }), Contem("Caixa não se encontra aberto."));
    // Checked after every case, so one refused entry that had opened a sale or written a row would
    // show up here.
    EXPECT_TRUE(base.movpdv.todas().empty() && base.itens.todas().empty());
    EXPECT_FALSE(temPonto() || OperacaoEmAndamento(caixa));
}

TEST_F(Itens, QuantityPricesKeepDiscountsSkipCancelledLinesAndComeBack)
{
    permiteDescontos();
    configura("ECFPRECODIFERENCIADO", "TRUE");
    digitaNoDesconto("edtValor", "0,5");
    vende({"3*D12", "2*12"});
    CancelaItem(pdv, 2);
    // The quantity price counts the live rows of the product: 3 + 3 makes 6 and brings 2.70, while
    // the cancelled row stays at 3. The first row keeps its discount, 8.10 - 0.50 = 7.60, and 7.60
    // + 8.10 gives the total of 15.70.
    vende({"3*12"});
    EXPECT_EQ(linhas(), QStringList({"1|12|3|2,7|-0,5|7,6", "-2|12|2|3|0|6", "3|12|3|2,7|0|8,1"}));
    EXPECT_EQ(tela.total, 15.70_rs);
    EXPECT_EQ(tela.itens[0].subtotal, 7.60_rs);

    // Three units are left, too few for the quantity price, so the first row goes back to 3: 9.00
    // - 0.50 = 8.50.
    CancelaItem(pdv, 3);
    EXPECT_EQ(linhas().first(), "1|12|3|3|-0,5|8,5");
    EXPECT_EQ(tela.total, 8.50_rs);
    EXPECT_THAT(falhaDe([&] { CancelaItem(pdv, 3); }), Contem("já está cancelado"));
}

TEST_F(Itens, ADiscountStaysWithinTheLimit)
{
    permiteDescontos();
    digitaNoDesconto("edtPercentual", "10");
    digitaNoDesconto("edtUnitario", "22");
    vende({"D1", "2*A2"});
    // A unit price of 8 on 10 is a discount of 20%, over the limit of 10%, so the row must not be
    // entered.
    digitaNoDesconto("edtUnitario", "8");
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "D1"); }),
                testing::AllOf(Contem("ultrapassa o permitido"),
                               Contem("O desconto vai até R$ 1,00 (10%). O item não foi lançado.\nLance-o sem \"D\"")));
    // The sign of the discount column tells the direction: -1 for the 10% off, and 4 for two units
    // raised from 20 to 22.
    EXPECT_EQ(linhas(), QStringList({"1|1|1|10|-1|9", "2|2|2|20|4|44"}));

    GravaConfig("EstEmbalagemPorItem", "TRUE");
    // Checks unit prices below one cent. 0.02 less 25.5% is 0.0149, so 500 units cost 7.45; at the
    // typed 0.0140 they cost 7.00, a discount of 0.45 that stays within the limit.
    banco.executaRoteiro("UPDATE estoque SET venda = 0.02 WHERE codigo = 8;"
                         "UPDATE estcod SET fator = 500, difvenda = -25.5 WHERE ean = '17899900000087'");
    digitaNoDesconto("edtUnitario", "0,0140");
    vende({"D17899900000087"});
    EXPECT_EQ(linhas().last(), "3|8|500|0,0149|-0,45|7");
}

TEST_F(Itens, AScaleLabelGivesTheAmountOrTheWeight)
{
    // The setting decides how the label's figures are read. As an amount, 10.01 divided by 39.90
    // gives 0.251 kg; as a weight, 1.250 kg at 6.99 gives 8.74.
    pdv.dispositivos.balanca.CALCBALANCA = "0";
    vende({CompletaDigitoEan("200060001001")});
    pdv.dispositivos.balanca.CALCBALANCA = "1";
    vende({CompletaDigitoEan("200070001250")});
    EXPECT_EQ(linhas(), QStringList({"1|6|0,251|39,9|0|10,01", "2|7|1,25|6,99|0|8,74"}));
    EXPECT_FALSE(LancaProduto(pdv, CompletaDigitoEan("200010001250"))) << "coffee is not weighed";
}

TEST_F(Itens, WeightIsTypedWithoutAScaleAndComparedWithOne)
{
    tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("0,5\n"); });
    vende({"6"});

    PortaSerialDeTeste balanca;
    balanca.configuraComoBalanca();
    balanca.pesa("01000");
    pdv.dispositivos.balanca = *ConfiguraBalanca();
    // Each unit should weigh 0.5 kg and the scale shows 1 kg. Two units agree with it and are
    // entered, while one gives 0.500 against 1.000 and needs a supervisor, who refuses.
    banco.ExecutaSQL("UPDATE estoque SET flag_comparapeso = '1', pesob = 0.5 WHERE codigo = 1");
    vende({"2*1"});
    supervisor.recusa("Peso divergente: 0,500 kg informado, 1,000 kg na balança.");
    falhaDe([&] { LancaProduto(pdv, "1"); });
    EXPECT_EQ(linhas(), QStringList({"1|6|0,5|39,9|0|19,95", "2|1|2|10|0|20"}));
}

TEST_F(Itens, TheScaleIsAskedUntilItSettles)
{
    PortaSerialDeTeste balanca;
    balanca.configuraComoBalanca();
    pdv.dispositivos.balanca = *ConfiguraBalanca();
    balanca.pesa("IIIII");
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "6"); }), Contem("Peso instável"));
    // The entry waits on the scale in this thread, so the steady weight has to come from another
    // one. The thread is declared after balanca and joins when destroyed, so it has finished
    // before the port goes away.
    const std::jthread cliente([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        balanca.pesa("01000");
    });
    vende({"6"});
    EXPECT_EQ(linhas(), QStringList{"1|6|1|39,9|0|39,9"});
}

TEST_F(Itens, WithTheScaleOffItsGoodsAreSoldAsTheRefusalSays)
{
    PortaSerialDeTeste balanca;
    balanca.configuraComoBalanca();
    pdv.dispositivos.balanca = *ConfiguraBalanca();
    balanca.pesa("");
    const QString semCabo = pasta + "ttyUSB0";
    // Two ways of having no scale: a port that opens but sends nothing, and a port that does not
    // exist. In both the message must suggest an entry that works, which the next line proves by
    // typing it.
    for (const QString& porta : {pdv.dispositivos.balanca.porta, semCabo}) {
        pdv.dispositivos.balanca.porta = porta;
        EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "QUEIJO"); }), Contem("digite o peso antes do código: 0,350*6"));
        vende({"0,350*6"});
    }
    configura("EcfCodificacaoItem", "2");
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "QUEIJO"); }), Contem("0,350*QUEIJO MUSSARELA KG"))
        << "it has no barcode";
    vende({"0,350*QUEIJO MUSSARELA KG"});
    // A typed weight would now have to be compared with the same silent scale, so the message must
    // not suggest typing one.
    banco.ExecutaSQL("UPDATE estoque SET flag_comparapeso = '1' WHERE codigo = 6");
    EXPECT_FALSE(falhaDe([&] { LancaProduto(pdv, "QUEIJO"); }).contains("digite o peso"));
}

TEST_F(Itens, AServiceGetsItsEmployeeOnLineAndOffLineAndKeepsItWhenRestored)
{
    configura("Servico", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET chkfunariovnd = '1' WHERE codigo = 16");
    publica();
    tela::aoAbrir<TFormVendaItem_Funcionario>([](auto&) {
        tela::digita("2\n");
        tela::tecla(Qt::Key_F7);
    });
    vende({"16"});

    AtivaModoOffLine(caixa);
    // Off-line the employee comes from a list: leaving it with Escape refuses the service, while
    // Enter takes the first row.
    tela::aoAbrir<TFormConDbf>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "16"); }), Contem("exige o vínculo"));
    tela::aoAbrir<TFormConDbf>([](auto&) { tela::digita("\n"); });
    vende({"16"});

    ReiniciaPDV(pdv);
    operador.responde("Deseja restaurar", true);
    OfereceRestauracao(pdv);
    QStringList partes;
    // Looked up by the number of the restored sale, which is a new one, so the rows are found only
    // if the restoration carried the employees over: employee 2 for item 1 and 1 for item 2.
    for (const ItemFuncionarioDbf& parte : base.itens_fu.onde(&ItemFuncionarioDbf::codigo, caixa.venda.numero))
        partes << QString("%1|%2").arg(parte.seq).arg(parte.funario);
    EXPECT_EQ(partes, QStringList({"1|2", "2|1"}));
}

TEST_F(Itens, ReleasesForQuantityPriceAndShortStock)
{
    configura("Ecf_SupOpInformarQuant", "TRUE");
    configura("Ecf_SupOpEstInsuficiente", "TRUE");
    banco.ExecutaSQL("UPDATE estoque SET venda = 0 WHERE codigo = 5");
    supervisor.recusa("quantidade");
    falhaDe([&] { LancaProduto(pdv, "2*1"); });
    supervisor.recusa("Estoque insuficiente");
    EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, "18"); }), Contem("O item não foi lançado."));
    // The first item was refused for quantity and then for stock, and neither refusal may leave a
    // sale open.
    EXPECT_FALSE(OperacaoEmAndamento(caixa));

    supervisor.libera("quantidade");
    supervisor.libera("Estoque insuficiente");
    // Product 5 has no price, so the release also supplies one, 35, which enters the total.
    supervisor.libera("sem preço", LojaDemonstracao::supervisor, 35_rs);
    vende({"2*1", "18", "5", "16"});
    EXPECT_EQ(tela.total, 94.50_rs);
}

TEST_F(Itens, EachSizeAndLotHasOnlyItsOwnStock)
{
    LigaEtiquetasDeTamanho();
    configura("EST_LOTE", "TRUE");
    configura("Est_LoteNegativo", "TRUE");
    configura("Ecf_SupOpEstInsuficiente", "TRUE");
    int lote = 0;
    // Puts the whole quantity in the lot chosen by the variable lote. It is captured by reference,
    // so changing it later redirects the next entry to the other lot.
    RegistraTela<TelaInformaLote>([&](const TelaInformaLote& pedido) {
        pedido.lotes.selecionado = lote;
        pedido.lotes.lotes[lote].quant = pedido.lotes.quant();
        pedido.lotes.finaliza();
        return true;
    });
    // There are 5 shirts of each size and colour, and 10 and 20 of the lots.
    const QString azul = est_MontaCodBarGradeCor({10, 2, 1}), branca = est_MontaCodBarGradeCor({10, 2, 2});
    vende({"5*" + azul, "5*" + branca, "10*9"});
    // The balance named is still the stored one, 5 or 10, because an open sale does not lower it.
    // The refusal therefore depends on counting the units already entered in this sale.
    const auto falta = [&](const QString& digitado, const QString& saldo) {
        supervisor.recusa("Estoque insuficiente. Saldo do item: " + saldo);
        EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, digitado); }), Contem("O item não foi lançado."));
    };
    falta(azul, "5.");
    falta("9", "10.");
    lote = 1;
    vende({"20*9"});
    EXPECT_EQ(itensDaVenda().size(), 4);
}

TEST_F(Itens, TwoEntersDoNotSellTheExpiredLotThatAloneHasStockLeft)
{
    RegistraTelasDeEstoque();
    configura("EST_LOTE", "TRUE");
    configura("EstLoteVencidoBloquear", "TRUE");
    banco.ExecutaSQL("UPDATE estlote SET dtvalid = current_date - 1 WHERE codigo = 1");
    operador.responde("Dados OK?", true);
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n"); });
    LancaProduto(pdv, "9");
    EXPECT_EQ(itensDaVenda().at(0).lote, 2);

    // Now the expired lot 1 is the one with stock left. Pressing Enter must no longer be enough to
    // sell it; a supervisor has to release it.
    banco.ExecutaSQL("UPDATE estqt SET qtl = 0 WHERE lote = 2");
    const auto vendeComEnter = [&](int supervisor) {
        operador.responde("Dados OK?", true);
        operador.liberara("Lote vencido em", supervisor);
        tela::aoAbrir<TFormEstInformaLote>([=](auto&) {
            tela::digita("\n");
            // Without a release the lot window stays open, and Escape is what ends the entry with
            // Abortado.
            if (supervisor == 0)
                tela::tecla(Qt::Key_Escape);
        });
        LancaProduto(pdv, "9");
    };
    EXPECT_THROW(vendeComEnter(0), Abortado);
    EXPECT_EQ(itensDaVenda().size(), 1);
    vendeComEnter(LojaDemonstracao::supervisor);
    EXPECT_EQ(itensDaVenda().at(1).lote, 1);
}

TEST_F(Itens, TwoEntersSellTheStoresOwnLotAndNotAnotherStoresThatExpiresEarlier)
{
    RegistraTelasDeEstoque();
    configura("EST_LOTE", "TRUE");
    configura("Est_exibeQuantConAuxTotFil", "TRUE");
    // Lot 1 now belongs to store 2 but may still be listed, because the setting above shows other
    // stores' quantities. Enter must pass over it and take lot 2.
    banco.ExecutaSQL("UPDATE estqt SET codfil = 2 WHERE lote = 1");
    operador.responde("Dados OK?", true);
    tela::aoAbrir<TFormEstInformaLote>([](auto&) { tela::digita("\n"); });
    LancaProduto(pdv, "9");
    EXPECT_EQ(itensDaVenda().at(0).lote, 2);
}

TEST_F(Itens, SizesColoursAndLotsGoIntoTheRow)
{
    configura("Est_GradeCor", "TRUE");
    configura("EST_LOTE", "TRUE");
    tela::aoAbrir<TFormSelectGradeCor>([](auto&) {
        tela::tecla(Qt::Key_End);
        tela::tecla(Qt::Key_Down);
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
    });
    RegistraTela<TelaInformaLote>([](const TelaInformaLote& pedido) {
        pedido.lotes.lotes[0].quant = pedido.lotes.quant();
        pedido.lotes.finaliza();
        return true;
    });
    vende({"10", "4*9"});
    EXPECT_EQ(itensDaVenda()[0].grade, 2);
    EXPECT_EQ(itensDaVenda()[1].lote, 1);
    EXPECT_EQ(pdv.registroVenda.listas.ListaLotesProduto[9][1], 4_rs);
    CancelaItem(pdv, 2);
    // The quantity set aside by lot, indexed by product and then lot, must return to 0 on
    // cancelling, or later checks would count units that are no longer sold.
    EXPECT_EQ(pdv.registroVenda.listas.ListaLotesProduto[9][1], 0_rs);

    AtivaModoOffLine(caixa);
    tela::aoAbrir<TFormInfoGradeCor>([](auto&) {
        tela::digita("3\n2\n");
        tela::tecla(Qt::Key_F7);
    });
    vende({"10"});
    // Index 2, because the cancelled row of product 9 stays in the list.
    EXPECT_EQ(std::pair(itensDaVenda()[2].grade, itensDaVenda()[2].cor), std::pair(3, 2));
}

TEST_F(Itens, AGridBarcodeCarriesSizeAndColourAndLeavesOtherBarcodesAlone)
{
    LigaEtiquetasDeTamanho();
    const QString doFornecedor = est_MontaCodBarGradeCor({10, 2, 1});
    // The same digits are the size label of product 10 and a registered barcode of product 5. The
    // registered barcode must win.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (5, $1)", {doFornecedor});
    // The first pass runs on-line and ends by going off-line for the second, which is why the
    // message about an unknown colour differs between them.
    for (const char* semCor : {"Cor informada não encontrada.", "não encontrado na base off-line."}) {
        ReiniciaPDV(pdv);
        vende({"2*" + est_MontaCodBarGradeCor({10, 3, 2}), "7899900000011"});
        const ItemDbf item = itensDaVenda().at(0);
        EXPECT_EQ(std::tuple(item.codigo, item.grade, item.cor, item.quant), std::tuple(10, 3, 2, 2_rs));
        EXPECT_THAT(falhaDe([&] { LancaProduto(pdv, est_MontaCodBarGradeCor({10, 3, 99})); }), Contem(semCor));
        EXPECT_FALSE(LancaProduto(pdv, est_MontaCodBarGradeCor({999'998, 3, 2})));
        EXPECT_EQ(itensDaVenda().size(), 2u);
        vende({doFornecedor});
        EXPECT_EQ(itensDaVenda().back().codigo, 5);
        if (EstaOnLine()) // Until here only the server knows that barcode.
            publica();
        AtivaModoOffLine(caixa);
    }
}

TEST_F(Itens, TheSizeAndColourScannedInTheProductListAreSold)
{
    LigaEtiquetasDeTamanho();
    const QString etiqueta = est_MontaCodBarGradeCor({10, 3, 2});
    // The row chosen in the list must carry the size and colour of the label searched for, so the
    // sale gets the same item as when the label is scanned directly.
    RegistraTela<TelaPesquisaProduto>([=](const TelaPesquisaProduto& lista) {
        lista.pesquisa.procura(etiqueta);
        return lista.pesquisa.linha(0);
    });
    vende({"", etiqueta});
    const ItemDbf naLista = itensDaVenda().at(0), lida = itensDaVenda().at(1);
    EXPECT_EQ(std::tuple(naLista.grade, naLista.cor), std::tuple(3, 2));
    EXPECT_EQ(naLista.nome, lida.nome);
}

TEST_F(Itens, ACodeThatIsAlsoAnotherProductsBarcodeIsSettledInTheList)
{
    // Now "1" is both the code of product 1 and a barcode of product 2. The till must not choose
    // by itself: Escape sells nothing, and the second row sells product 2.
    banco.ExecutaSQL("UPDATE estcod SET ean = '1' WHERE ean = '7899900000028'");
    publica();
    AtivaModoOffLine(caixa);
    tela::aoAbrir<TFormConDbf>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_FALSE(LancaProduto(pdv, "1"));
    tela::aoAbrir<TFormConDbf>([](auto&) {
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
    });
    vende({"1"});
    EXPECT_EQ(linhas(), QStringList{"1|2|1|20|0|20"});
}

TEST_F(Itens, ACancelledSaleKeepsItsMarkWithSupervisorAndReason)
{
    configura("Ecf_SupOpVnd", "TRUE");
    configura("Ecf_SolicitarMotivoCancelamento", "TRUE");
    vende({"1", "2"});
    // A refused cancellation must leave the total at 30. "da venda" comes last, so modoDevolucao
    // is false again for the cancellation that goes through below.
    for (const QString operacao : {"da devolução", "da venda"}) {
        caixa.venda.modoDevolucao = operacao == "da devolução";
        operador.responde("Confirma o cancelamento " + operacao + '?', true);
        supervisor.recusa("CANCELAMENTO " + operacao.toUpper() + '.');
        falhaDe([&] { CancelaVendaAberta(pdv); });
        EXPECT_EQ(tela.total, 30_rs);
    }

    operador.responde("Confirma o cancelamento", true);
    supervisor.libera("CANCELAMENTO DA VENDA.\nTotal: R$ 30,00");
    operador.motivara("Cliente desistiu");
    CancelaVendaAberta(pdv);
    const MovpdvDbf marca = *base.movpdv.ultima();
    EXPECT_EQ(marca.especie + marca.motivo, "NNCliente desistiu");
    EXPECT_EQ(marca.codsup, LojaDemonstracao::supervisor);
    EXPECT_EQ(base.venda.ultima()->valor, 30_rs);
    EXPECT_FALSE(temPonto() || OperacaoEmAndamento(caixa));
}

TEST_F(Itens, ACancelledItemNamesItsOwnSupervisorAndLeavesTheSalesAlone)
{
    constexpr int doDesconto = 9;
    vende({"1", "2", "3"});
    // The sale already carries the supervisor who released a discount. Cancelling items must
    // record its supervisor in the row, 0 when none was needed, and leave this one as it is.
    caixa.venda.supervisor = doDesconto;
    CancelaItem(pdv, 1);
    configura("Ecf_SupOpVnd", "TRUE");
    supervisor.libera("CANCELAMENTO DE ITEM: AZEITE DE OLIVA BOM SABOR 250ML, R$ 20,00.");
    CancelaItem(pdv, 2);
    supervisor.recusa("CANCELAMENTO DE ITEM");
    falhaDe([&] { CancelaItem(pdv, 3); });
    EXPECT_EQ(caixa.venda.supervisor, doDesconto);
    EXPECT_EQ(std::pair(itensDaVenda()[0].codsup, itensDaVenda()[1].codsup),
              std::pair(0, LojaDemonstracao::supervisor));
}

TEST_F(Itens, AnInterruptedSaleComesBackAsItStoodUnderANewNumber)
{
    permiteDescontos();
    digitaNoDesconto("edtPercentual", "10");
    vende({"D1", "2", "2,5*7"});
    CancelaItem(pdv, 2);
    const QStringList antes = linhas();
    const int interrompida = caixa.venda.numero;
    ReiniciaPDV(pdv);
    // The prices change after the interruption, so a restoration that priced the items again would
    // not match the rows saved in antes.
    banco.ExecutaSQL("UPDATE estoque SET venda = 99");

    operador.responde("Deseja restaurar o lançamento?", true);
    OfereceRestauracao(pdv);
    EXPECT_EQ(linhas(), antes);
    // The live rows are 10 less 10%, or 9.00, and 2.5 kg at 6.99, or 17.48; the cancelled row
    // comes back cancelled and adds nothing.
    EXPECT_EQ(tela.total, 26.48_rs);
    EXPECT_GT(caixa.venda.numero, interrompida);
    EXPECT_EQ(base.movpdv.localiza(&MovpdvDbf::codigo, interrompida)->motivo, "Venda Interrompida!");
    EXPECT_FALSE(pdv.restauraUltVenda.SemVendaPendente());
    EXPECT_EQ(base.movpdv.ultima()->codigo, caixa.venda.numero);
}

TEST_F(Itens, OnlyASupervisorWithAReasonAbandonsAnInterruptedSale)
{
    vende({"1"});
    configura("Ecf_ExportarAuto", "TRUE");
    ReiniciaPDV(pdv);
    // A second row copies the till's data but has another key and reason. The update of the
    // abandoned sale must not touch it, as the last query checks.
    banco.ExecutaSQL("INSERT INTO movpdv (chavepri, processo, movto, especie, ncaixa, codfil, controle, motivo) "
                     "SELECT 99, processo, 'DV', 'NN', ncaixa, codfil, controle, 'Alheio' FROM movpdv");
    // Three attempts are queued: the supervisor refuses, then releases but no reason is given,
    // then releases with a reason. Until the third succeeds the question must come back, giving
    // the three messages in that order.
    supervisor.recusa("Abandono");
    supervisor.libera("Abandono");
    supervisor.libera("Abandono");
    operador.responde("Deseja restaurar", false);
    operador.responde("Deseja restaurar", false);
    operador.motivara(std::nullopt);
    operador.responde("Deseja restaurar", false);
    operador.motivara("Faltou energia");
    OfereceRestauracao(pdv);
    EXPECT_EQ(operador.mensagens,
              QStringList({"Não é possível abandonar a venda sem o Supervisor.\nPara restaurá-la, responda \"Sim\".",
                           "Cancelamento não confirmado.", "Cancelamento confirmado!"}));
    EXPECT_EQ(base.movpdv.ultima()->motivo, "Faltou energia");
    // The base class is named because linhas() of this fixture, which takes no query, hides its
    // function of the same name.
    EXPECT_EQ(TesteComPdv::linhas("SELECT motivo FROM movpdv ORDER BY chavepri"),
              QStringList({"Faltou energia", "Alheio"}));
    EXPECT_FALSE(temPonto());
}
