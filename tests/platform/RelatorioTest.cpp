/*
 * Checks how report bands are spread over pages and whether the drawn barcodes can be read back.
 * Text is compared page by page, with a form feed between pages, and barcodes are decoded from the
 * rendered image.
 */
#include "platform/relatorio/Relatorio.h"

#include "support/Teste.h"

#include <QPainter>

using testing::UnorderedElementsAre;
using Impressao = Teste;

namespace {

Banda bandaCom(const QString& texto, double altura)
{
    Banda banda(altura);
    banda.texto(0, 0, 50, texto);
    return banda;
}

} // namespace

TEST_F(Impressao, AGroupHeaderStaysWithItsFirstRowAndIsRepeated)
{
    // Margins leave 40 of the 50. The opening takes 25, so the group header would fit but not its
    // first row, and both move on. Header and three rows then fill page two exactly, and row 4
    // goes under a repeated header.
    Relatorio relatorio("Grupos", {.largura = 100, .altura = 50, .margem = 5});
    relatorio.adiciona(bandaCom("abertura", 25));
    relatorio.abreGrupo(bandaCom("grupo", 10));
    for (const char* linha : {"1", "2", "3", "4"})
        relatorio.adiciona(bandaCom(linha, 10));
    relatorio.fechaGrupo(bandaCom("total", 10));
    relatorio.novaPagina();
    relatorio.adiciona(bandaCom("fim", 10));
    // With nothing added after it, this must not produce an empty last page.
    relatorio.novaPagina();

    EXPECT_EQ(relatorio.conclui().texto(), "abertura\n\fgrupo\n1\n2\n3\n\fgrupo\n4\ntotal\n\ffim\n");
}

TEST_F(Impressao, ARollIsAsLongAsItsContentAndItsBarcodesScan)
{
    const QString boleto = "00193373700000001000500940144816060680935031";
    const QString consulta = "https://exemplo.test/qrcode?p=" + boleto + "|2|2|1|ABCDEF";
    Banda codigos;
    // Twelve digits go in and the check digit 3 is added, as the reading below shows.
    codigos.barras({15, 0, 38, 15}, CodigoBarras::ean13("789100010010"));
    codigos.barras({5, 20, 60, 15}, CodigoBarras::code128("Venda 12"));
    // This code draws digits in pairs, so their number must be even: 20 here and 44 for the whole
    // boleto.
    codigos.barras({5, 40, 60, 15}, CodigoBarras::intercalado25(boleto.left(20)));
    codigos.barras({20, 60, 30, 30}, CodigoBarras::qr(consulta));
    Relatorio relatorio("Cupom", Papel::bobina());
    relatorio.espaco(400);
    relatorio.adiciona(codigos);
    const Impresso cupom = relatorio.conclui();

    ASSERT_EQ(cupom.paginas.size(), 1);
    // The space of 400 and the codes, which end at 90, leave 8 of the length for the margins. In
    // points, 80 by 498 mm is about 227 by 1412.
    EXPECT_EQ(cupom.paginas[0].tamanho, QSizeF(80, 498));
    EXPECT_THAT(Executa("pdfinfo", {"-"}, cupom.pdf()).saida, Contem("227 x 1412 pts"));
    EXPECT_THAT(LeCodigosDeBarras(cupom.paginas[0].imagem(203)),
                UnorderedElementsAre("7891000100103", "Venda 12", boleto.left(20), consulta));
    EXPECT_EQ(LeCodigosDeBarras(CodigoBarras::intercalado25(boleto).imagem(2)), QStringList{boleto});
}

TEST_F(Impressao, AnEan13IsDrawnOnlyWithItsRightCheckDigit)
{
    QImage tela(240, 150, QImage::Format_RGB32);
    tela.fill(Qt::white);
    QPainter pintor(&tela);
    pintor.scale(2, 2);
    DesenhaEan13("0000000001236", pintor);

    EXPECT_EQ(LeCodigosDeBarras(tela), QStringList{"0000000001236"});
    // A wrong check digit (4 for 3), too few digits, and a letter in the last place.
    for (const char* errado : {"7891000100104", "123", "789100010010X"})
        EXPECT_THROW(DesenhaEan13(errado, pintor), Erro);
}
