/*
 * Checks text conversions at their edges: bytes, accents, numbers and long literals.
 */
#include "platform/Texto.h"

#include "platform/Formatos.h"
#include "support/Teste.h"

TEST(Texto, EveryWindows1252ByteSurvivesTheRoundTrip)
{
    QByteArray todos;
    for (int byte = 0; byte < 256; ++byte)
        todos += static_cast<char>(byte);
    EXPECT_EQ(Para1252(De1252(todos)), todos);
    // The first three letters have a byte in the code page; the last has none and becomes a
    // question mark.
    EXPECT_EQ(Para1252(u"€Ÿç漢"), "\x80\x9F\xE7?");
}

TEST(Texto, AccentsBecomePlainLetters)
{
    // The ampersand becomes E, and the tab and the space after it leave one space.
    EXPECT_EQ(RetiraAcentos("Pão & Açúcar\t nº 1ª"), "Pao E Acucar no 1a");
}

TEST(Texto, OnlyTheStrictReaderRefusesWhatIsNoNumber)
{
    EXPECT_EQ(StrToInt2(u"12a"), 0);
    EXPECT_EQ(StrToIntEstrito(u" "), 0);
    EXPECT_EQ(StrToIntEstrito(u" -12 "), -12);
    EXPECT_THROW(StrToIntEstrito(u"12a"), Erro);
}

TEST(Texto, ALongAccentedTextEqualsItsLiteral)
{
    EXPECT_TRUE(QString("UM MILHÃO E CINCO REAIS.") == "UM MILHÃO E CINCO REAIS.");
    EXPECT_FALSE(QString("UM MILHÃO E CINCO REAIS.") == "UM MILHÕO E CINCO REAIS.");
}
