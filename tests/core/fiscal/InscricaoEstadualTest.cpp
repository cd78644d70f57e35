/*
 * Checks state registration numbers against each state's own check digit rule. Every valid sample
 * is also tried too long and with single digits changed, so a validator that accepts too much
 * fails as well.
 */
#include "core/fiscal/InscricaoEstadual.h"

#include "support/Teste.h"

TEST(InscricaoEstadual, EachStatesNumberPassesAndFailsWithOneDigitChanged)
{
    // States appear more than once where they use several lengths or rules. For SC, weights 9 down
    // to 2 over 25104085 give 119, which leaves 9 when divided by 11, so the last digit is 2.
    const std::pair<QString, QString> validas[] = {
        {"AC", "01.004.823/001-12"}, {"AL", "240000048"},       {"AM", "04.293.368-4"}, {"AP", "030123459"},
        {"BA", "123456-63"},         {"BA", "612345-57"},       {"BA", "1000003-06"},   {"CE", "06000001-5"},
        {"DF", "07.300001.001-09"},  {"ES", "999999990"},       {"GO", "10.987.654-7"}, {"MA", "120000385"},
        {"MG", "062.307.904/0081"},  {"MS", "283115947"},       {"MT", "0013000001-9"}, {"MT", "13000001-9"},
        {"PA", "15-999999-5"},       {"PB", "06000001-5"},      {"PE", "0321418-40"},   {"PE", "18.1.001.0000004-9"},
        {"PI", "012345679"},         {"PR", "123.45678-50"},    {"RJ", "99.999.99-3"},  {"RN", "20.040.040-1"},
        {"RN", "20.0.040.040-0"},    {"RO", "0000000062521-3"}, {"RO", "101.62521-3"},  {"RR", "24006628-1"},
        {"RS", "224/3658792"},       {"SC", "251.040.852"},     {"SE", "27123456-3"},   {"SP", "110.042.490.114"},
        {"TO", "29010227836"},       {"TO", "290227836"},
    };
    for (const auto& [uf, inscricao] : validas) {
        EXPECT_TRUE(fisco_ValidaInscEstadual(inscricao, uf)) << qPrintable(uf + inscricao);
        EXPECT_FALSE(fisco_ValidaInscEstadual(inscricao + "000", uf)) << qPrintable(uf + inscricao);
        const QString digitos = QString(inscricao).remove(QRegularExpression("\\D"));
        // The fourth digit from the end is included because SP has its first check digit there.
        for (const qsizetype posicao : {digitos.size() - 1, digitos.size() - 2, digitos.size() - 4}) {
            QString errada = digitos;
            errada[posicao] = QChar(u'0' + (errada[posicao].digitValue() + 1) % 10);
            EXPECT_FALSE(fisco_ValidaInscEstadual(errada, uf)) << qPrintable(uf + errada);
        }
    }
}

TEST(InscricaoEstadual, SpecialNumbers)
{
    // GO accepts both 0 and 1 after 11094402. For 10103105 the weighted sum is 45, which leaves 1
    // and would call for a digit of 10; 1 is accepted instead. All zeros satisfy the arithmetic
    // and are still refused.
    const std::tuple<QString, QString, bool> casos[] = {
        {" isento ", "", true},      {"P-01100424.3/002", " sp ", true}, {"P-01100424.4/002", "SP", false},
        {"110944020", "GO", true},   {"110944021", "GO", true},          {"101031051", "GO", true},
        {"030170011", "AP", true},   {"000000000", "SC", false},         {"", "SP", false},
        {"251x040852", "SC", false}, {"251040852", "XX", false},         {"251040852", "MA", false},
    };
    for (const auto& [inscricao, uf, valida] : casos)
        EXPECT_EQ(fisco_ValidaInscEstadual(inscricao, uf), valida) << qPrintable(uf + inscricao);
}
