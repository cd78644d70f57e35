/*
 * Prints labels and documents from layouts stored in the test database and checks what reaches the
 * paper: text, bars read back from the rendered page, page sizes, copies and cuts. A test changes
 * layout or product rows by SQL, prints through the fixture, and then examines the result and the
 * prints gathered in impressos. Those prints accumulate within a test, so the helpers that look at
 * the latest one must run before the next print. The last test leaves the printer out and
 * evaluates label expressions directly over one database row.
 */
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "devices/support/BobinaDeTeste.h"
#include "labels/Expressao.h"
#include "labels/support/TesteDeEtiquetas.h"
#include "platform/Formatos.h"
#include "sales/ClienteDaVenda.h"
#include "sales/dav/Dav.h"

namespace {

using namespace LayoutDeExemplo;
using testing::AllOf;
using testing::ElementsAre;
using testing::Not;

class Folha : public TesteDeEtiquetas {
protected:
    /// A place of the shelf-label sheet, as an outside reader draws the PDF at 300 dpi.
    QImage lugar(int pagina, int coluna, int linha)
    {
        const auto pontos = [](double mm) { return QString::number(qRound(mm * 300 / 25.4)); };
        // The PDF is written again on each call, so the place comes from the latest print.
        GravaArquivo(pasta + "folha.pdf", impressos.ultimo().pdf());
        Executa("pdftoppm",
                {"-r", "300", "-png", "-singlefile", "-f", QString::number(pagina), "-x",
                 pontos(5 + 102 * (coluna - 1)), "-y", pontos(13.5 + 27 * (linha - 1)), "-W", pontos(98), "-H",
                 pontos(27), pasta + "folha.pdf", pasta + "lugar"});
        return QImage(pasta + "lugar.png");
    }

    // A null image would equal its own filled copy, so it is refused first; otherwise a failed
    // rendering would pass as an empty place.
    static bool emBranco(const QImage& imagem)
    {
        QImage branca = imagem;
        branca.fill(Qt::white);
        return !imagem.isNull() && imagem == branca;
    }

    int davDe(const QList<NovoItem>& itens)
    {
        tve_Venda venda = documento("DAV", itens);
        vnd_GravaDav(banco, venda);
        return venda.codigo;
    }
};

TEST_F(Folha, LabelsFillTheColumnsFromThePlaceAskedEachWithItsOwnPriceAndBars)
{
    imprime({.layout = gondola, .fonte = "P", .registros = {{1, 8}, {6, 1}, {11, 0}}, .coluna = 2, .linha = 3});
    const QStringList paginas = TextoDoPdf(impressos.ultimo().pdf()).split(u'\f', Qt::SkipEmptyParts);
    ASSERT_EQ(paginas.size(), 2);
    EXPECT_EQ(paginas[0].count("R$ 10,00"), 8);
    EXPECT_THAT(paginas[1].simplified().toStdString(), testing::ContainsRegex("QUEIJO.*39,90.*CHOCOLATE.*6,49"));

    EXPECT_TRUE(emBranco(lugar(1, 1, 10)));
    EXPECT_TRUE(emBranco(lugar(1, 2, 2)));
    EXPECT_THAT(LeCodigosDeBarras(lugar(1, 2, 3)), ElementsAre("7899900000011"));
    EXPECT_THAT(LeCodigosDeBarras(lugar(1, 2, 10)), ElementsAre("7899900000011"));
    // Product 6 has no bars to read here, though its name and price are printed.
    EXPECT_THAT(LeCodigosDeBarras(lugar(2, 1, 1)), ElementsAre());
    EXPECT_THAT(LeCodigosDeBarras(lugar(2, 1, 2)), ElementsAre("7899900000110"));
}

TEST_F(Folha, AShelfLabelHasItsPriceHoweverLargeItIs)
{
    for (const QString preco : {"12.345,67", "1.234.567,89"}) {
        banco.ExecutaSQL("UPDATE estoque SET venda = $1 WHERE codigo = 1", {StrToCurr2(preco)});
        // The line breaks around the price require it whole on a line of its own, neither cut nor
        // wrapped.
        EXPECT_THAT(imprime({.layout = gondola, .fonte = "P", .registros = {{1}}}), Contem("\nR$ " + preco + "\n"));
    }
}

TEST_F(Folha, BarsAreTheCustomersCardOrTheUnitsCodeAndOnlyAValidOneIsDrawn)
{
    EXPECT_THAT(imprime({cartao, "C", {{1}}}), Contem("MARIA APARECIDA SOUZA"));
    EXPECT_THAT(LeCodigosDeBarras(impressos.imagem(0, 300)), ElementsAre(CodBarrasCliente("1")));

    // Product 8 gains three more codes, none of which may displace 7899900000080. Product 6 gets a
    // number with a wrong check digit: padded to 13 digits, 2 + 3 x 6 = 20 calls for 0, not 1.
    // Product 7 gets only letters.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, fator, emb_inativarcaixa) VALUES (8, '7899999999995', 6, '0'), "
                     "(8, '7899999999988', 1, '1'), (8, 'F123', 1, '0'), (6, '2000061', 1, '0'), (7, 'ABC', 1, '0')");
    // The number of product 6 is printed as text without bars, so the two labels give a single
    // readable code.
    EXPECT_THAT(imprime({gondola, "P", {{6}, {8}}}), Contem("0000002000061"));
    EXPECT_THAT(LeCodigosDeBarras(impressos.imagem(0, 300)), ElementsAre("7899900000080"));
    // A code that cannot be a number refuses the print and is named in the message.
    EXPECT_THAT(falhaDe([&] { imprime({gondola, "P", {{7}}}); }), Contem("ABC"));
}

TEST_F(Folha, QuantityPricesAndSituationsPrintAloneOrTogether)
{
    GravaConfig("ECFPRECODIFERENCIADO", "TRUE");
    banco.ExecutaSQL("INSERT INTO estsit (codigo, nome, fatorvnd) VALUES (12, 'GELADA NA GELADEIRA', 15)");
    const auto precos = AllOf(Contem("de 6: R$ 2,70"), Contem("de 12: R$ 2,40"));
    // The factor is a percentage added to the price: 3,45 is 3,00 plus 15%.
    const auto situacao = Contem("GELADA NA GELADEIRA: R$ 3,45");
    EXPECT_THAT(imprime({porQuantidade, "P", {{12}, {1}}}), precos);
    // Both lines belong to product 12; product 1 has no quantity prices and prints none.
    EXPECT_EQ(impressos.texto().count("A partir"), 2);
    EXPECT_THAT(imprime({porSituacao, "B", {{12}}}), situacao);
    for (const int layout : {gondola, porQuantidade, porSituacao})
        EXPECT_THAT(imprime({layout, "P", {{11}}}), Contem(", de R$ 8,00")) << "an offer says what it is";
    // Moves the situation component into the quantity layout, so that one label must show both
    // kinds of price.
    banco.ExecutaSQL("UPDATE etiq_comp SET codigo = 2, cleft = 0 WHERE comando LIKE '%situacaoProduto1%'");
    EXPECT_THAT(imprime({porQuantidade, "B", {{12}}}), AllOf(precos, situacao));
}

TEST_F(Folha, ARefusedPrintPrintsNothingAndLeavesTheNextAsItWas)
{
    banco.executaRoteiro(R"(
        INSERT INTO etiq_cad (codigo, tabela) VALUES (20, 'D'), (21, 'P'), (22, 'P');
        INSERT INTO etiq_comp (codigo, comp, comando) VALUES (20, '1', 'obs'), (21, '1', 'if(nome'), (22, '4', 'barras'))");
    const std::pair<PedidoDeEtiquetas, const char*> casos[] = {
        {{gondola, "P", {{1}}, 1, 11}, "Linha informada está inválida."},
        {{gondola, "P", {{1}}, 3, 1}, "Coluna informada está inválida."},
        {{gondola, "P", {}}, "Não há registro selecionado"},
        {{gondola, "X", {{1}}}, "label desconhecido: 'X'."},
        {{dav, "D", {{999}}}, "Registro não encontrado."},
        {{99, "P", {{1}}}, "99 não encontrado"},
        {{20, "D", {{1}}}, "Banda desconhecida"},
        {{21, "P", {{1}}}, "if(nome"},
        {{22, "P", {{1}}}, "\"barras\""},
    };
    for (const auto& caso : casos) {
        EXPECT_THAT(falhaDe([&] { etiq_ImprimeEtiquetas(banco, caso.first); }), Contem(caso.second));
        // A refusal must leave neither an open transaction nor a locked keyboard behind.
        EXPECT_FALSE(banco.emTransacao() || operador.tecladoTravado);
    }
    EXPECT_THAT(impressos.registros, testing::IsEmpty());
    EXPECT_THAT(imprime({fornecedor, "F", {{7}}}), Contem("RODOVIA DOS TROPEIROS, 1500"));
}

TEST_F(Folha, ADirectPrintIsCutAfterEachCopyOnTheLayoutsPrinter)
{
    const BobinaDeTeste bobina;
    // The name differs from "Bobina" in case and has a trailing space, yet must match it, and it
    // wins over the "Laser" of the request.
    banco.ExecutaSQL("UPDATE etiq_cad SET impressora = 'BOBINA ', flagbloqpreview = '1' WHERE codigo = 1");
    imprime({.layout = gondola, .fonte = "P", .registros = {{1}}, .copias = 2, .impressora = "Laser"});
    // A direct print sends each copy separately, which allows a cut after each one.
    ASSERT_EQ(impressos.registros.size(), 2);
    EXPECT_EQ(impressos.registros[1].destino->impressora, "Bobina");
    EXPECT_EQ(bobina.cortes(), 2);

    banco.ExecutaSQL("UPDATE etiq_cad SET impressora = 'Outra', flagbloqpreview = '0' WHERE codigo = 1");
    imprime({.layout = gondola, .fonte = "P", .registros = {{1}}, .copias = 3});
    EXPECT_TRUE(operador.viu("Impressora configurada não encontrada (Outra)."));
    // Without its printer the print has no destination: it is kept once, with 3 as its number of
    // copies, and nothing more is cut.
    EXPECT_FALSE(impressos.registros.last().destino);
    EXPECT_EQ(impressos.ultimo().vias, 3);
    EXPECT_EQ(bobina.cortes(), 2);
}

TEST_F(Folha, ComponentsKeepToTheirLinesUnlessTheyMayGrow)
{
    QImage logo(20, 20, QImage::Format_RGB32);
    logo.fill(Qt::red);
    logo.save(pasta + "logo.png");
    banco.executaRoteiro(R"(
        INSERT INTO etiq_cad (codigo, tabela, pwidth, plength, qsizeheight, porientation) VALUES (20, 'P', 12, 80, 6, 'P');
        INSERT INTO etiq_comp (codigo, comp, cleft, cwidth, cheight, comando) VALUES
            (20, '1', 0, 110, 1, 'nome'), (20, '1', 150, 0, 0, 'naoExiste'), (20, '3', 280, 20, 20, 'logo.png'),
            (20, '3', 0, 20, 20, 'ausente.png'), (20, '5', 0, 20, 20, 'nome'))");
    const PedidoDeEtiquetas pedido{.layout = 20, .fonte = "P", .registros = {{1}}, .linha = 2};
    EXPECT_EQ(imprime(pedido), "CAFE TORRADO\n");
    EXPECT_EQ(impressos.ultimo().paginas[0].tamanho, QSizeF(80, 12));
    // The logo spans 280 to 300 across, so this pixel is its middle, within the skipped first
    // label.
    EXPECT_EQ(impressos.imagem(0, 96).pixelColor(290, 10), QColor(Qt::red)) << "a blank label has its pictures";

    entraComo(1);
    banco.ExecutaSQL("UPDATE etiq_comp SET autostretch = '1'");
    // Once components may grow, the whole name and the unknown field appear, and the label passes
    // to a second page.
    EXPECT_EQ(imprime(pedido), "\n\fCAFE TORRADO SERRA AZUL 250G UNKNOWN: naoExiste\n");
}

TEST_F(Folha, ALongDocumentRepeatsItsHeaderAndAPageFooterCountsTheLinesSoFar)
{
    const PedidoDeEtiquetas pedido{dav, "D", {{davDe(QList<NovoItem>(60, ItemDe(1, 1, 10)))}}};
    QString texto = imprime(pedido);
    EXPECT_EQ(texto.count("MARIA APARECIDA"), 2);
    EXPECT_EQ(texto.count("CAFE TORRADO"), 60);
    EXPECT_EQ(texto.count("Itens:"), 1);
    EXPECT_THAT(texto, Contem("60 item(ns) Itens: 600,00"));

    banco.ExecutaSQL("UPDATE etiq_cad SET sumario = '0', relatcabec = '1'");
    texto = imprime(pedido);
    EXPECT_EQ(texto.count("MARIA APARECIDA"), 1);
    EXPECT_EQ(texto.section(u'\f', 0, 0).count("CAFE TORRADO"), 43);
    // The footer count runs on across pages: the second says 60, not the 17 lines it holds.
    EXPECT_THAT(texto, AllOf(Contem("43 item(ns)"), Contem("60 item(ns)")));
}

TEST_F(Folha, TheSampleDavSaysUntilWhenItHoldsAndWhetherAnotherTookItsPlace)
{
    const PedidoDeEtiquetas pedido{dav, "D", {{davDe({ItemDe(1, 1, 10)})}}};
    EXPECT_THAT(imprime(pedido), AllOf(Contem("DAV Nº"), Not(Contem("Válido"))));
    banco.ExecutaSQL("UPDATE davpre SET posicao = 'L', dtvalid = '2027-01-05'");
    EXPECT_THAT(imprime(pedido), AllOf(Contem("SUBSTITUÍDO Nº"), Contem("Válido até 05/01/2027")));
}

TEST_F(Folha, ADavAdvertisesEachRunningPromotionOfItsOwnPriceTableOnce)
{
    const PedidoDeEtiquetas pedido{dav, "D", {{davDe({ItemDe(1, 1, 10)})}}};
    GravaConfig("Dav_ImpressaoDePromocaoBobina", "TRUE");
    // The setting alone is not enough: no promotion is flagged for advertising yet.
    EXPECT_THAT(imprime(pedido), Not(Contem("APROVEITE")));

    // Each promotion is copied to branch 2, which would show the product twice if branches were
    // not merged. Product 11 also gets a price of 7,25 in table 4, the table of this DAV.
    banco.executaRoteiro(R"(
        UPDATE ipromoc SET flag_promo = 1;
        INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2, flag_promo)
        SELECT codprod, 2, promocv, data1, data2, 1 FROM ipromoc;
        INSERT INTO at_preco (codprod, planove, promocv, promocdt1, promocdt2)
        VALUES (11, 4, 7.25, current_date - 1, current_date + 2);
        UPDATE davpre SET planove = 4)");
    for (const char* sumario : {"1", "0"}) {
        banco.ExecutaSQL("UPDATE etiq_cad SET sumario = $1", {sumario});
        // Taking only the text after the total proves that the promotions come below it, with
        // either setting of sumario.
        EXPECT_THAT(imprime(pedido).section("Total: 10,00", 1),
                    AllOf(Contem("PROMOÇÕES!"), Contem("DE R$ 8,00"), Contem("POR R$ 6,49")));
        EXPECT_EQ(impressos.texto().count("CHOCOLATE"), 1);
    }
    GravaConfig("AtTabPreco", "TRUE");
    // With price tables on, the table's 7,25 replaces the general 6,49 instead of joining it.
    EXPECT_THAT(imprime(pedido), AllOf(Contem("POR R$ 7,25"), Not(Contem("6,49"))));
    EXPECT_EQ(impressos.texto().count("CHOCOLATE"), 1);
    banco.ExecutaSQL("UPDATE davpre SET planove = 1");
    EXPECT_THAT(imprime(pedido), AllOf(Contem("POR R$ 6,49"), Not(Contem("7,25")))) << "under a plan that is no table";
    banco.executaRoteiro("INSERT INTO ipromoc (codprod, cod_atpreco, promocv, data1, data2, flag_promo)"
                         "VALUES (1, 1, 9, current_date - 1, current_date + 2, 1); UPDATE davpre SET planove = 2");
    EXPECT_THAT(imprime(pedido), AllOf(Contem("POR R$ 6,49"), Not(Contem("POR R$ 9,00")))) << "which is plan 1's";
    GravaConfig("Dav_ImpressaoDePromocaoBobina", "FALSE");
    EXPECT_THAT(imprime(pedido), Not(Contem("APROVEITE")));
}

using Expressoes = TesteComBanco;

TEST_F(Expressoes, AreReadWithTheirPrecedenceAndPrintedTheBrazilianWay)
{
    // The null column and the two dates serve the edge cases below. As text, 05/03/2026 would sort
    // before 31/12/2025, so the comparison must be by time.
    const Linha registro = *banco.linha("SELECT 'CAFE' AS nome, 1234.5 AS venda, 3 AS quant, NULL::numeric AS nada, "
                                        "date '2026-03-05' AS dia, timestamp '2025-12-31 08:30' AS momento");
    // A null adds nothing to a text and counts as zero beside a number. The branch of an if that
    // is not chosen is not evaluated, or 1 / 0 would fail. An unknown name replaces the whole
    // text.
    const std::pair<const char*, const char*> casos[] = {
        {"NOME + ' d''agua ' + Quant", "CAFE d'agua 3"},
        {"1 + quant * 2 - -0.5", "7,5"},
        {"10 / quant * (1 + 2)", "10"},
        {"if(quant >= 3 and not nome = 'X' or 1 > 2, 'sim', 1 / 0)", "sim"},
        {"if(dia > momento, dia + ' ' + momento, '')", "05/03/2026 31/12/2025 08:30:00"},
        {"COPY(nome, 3, 9) + '|'", "FE|"},
        {"FormatNumeric('###,##0.00', -venda * 1000)", "-1.234.500,00"},
        {"FORMATNUMERIC('0000', quant) + FORMATNUMERIC('0.00', nada) + nada", "0003"},
        {"nada + 1", "1"},
        {"'Valor: ' + extenso(quant)", "TRÊS REAIS."},
        {"SUM(quant * 2) + ' em ' + COUNT", "12 em 2"},
        {"'x' + outro * 2", "UNKNOWN: outro"},
        {"SUM(outro) + 1", "UNKNOWN: outro"},
        {"UPPER(nome)", "UNKNOWN: UPPER"},
        {"", ""},
    };
    for (const auto& [texto, esperado] : casos) {
        Expressao expressao(texto);
        // Accumulating the same row twice gives SUM(quant * 2) = 6 + 6 = 12 and COUNT = 2.
        expressao.acumula(registro);
        expressao.acumula(registro);
        EXPECT_EQ(expressao.texto(registro), esperado) << texto;
    }
    // Reading and evaluating share one statement, so the error may come from either. An unknown
    // name inside EXTENSO throws, unlike one inside SUM.
    for (const char* texto : {"'aberto", "nome nome", "1 +", "COPY(nome)", "nome * 2", "quant / 0", "EXTENSO(outro)"})
        EXPECT_THROW(Expressao(texto).texto(registro), Erro) << texto;
}

} // namespace
