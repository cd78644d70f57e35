/*
 * Checks that the data of the demonstration shop, built here with 500 products, is consistent
 * enough to sell from. Documents and barcodes go through the program's own validators, products
 * through a query that looks for offenders, and the two users through the login functions.
 */
#include "core/Documentos.h"
#include "core/Sessao.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Demonstracao : public TesteComLoja {
protected:
    /// Past the point where the articles start to repeat.
    Demonstracao()
        : TesteComLoja(500)
    {
    }
};

} // namespace

TEST_F(Demonstracao, EveryBarcodeAndDocumentIsValid)
{
    for (const QString& ean : linhas("SELECT ean FROM estcod"))
        EXPECT_TRUE(ValidaEan(ean)) << ean.toStdString();
    // UNION drops duplicates, so a document shared by several rows is checked once.
    for (const QString& documento : linhas("SELECT cnpj FROM filiais UNION SELECT cpf FROM clidep "
                                           "UNION SELECT cpfcgc FROM cliente WHERE codigo <> 999999"))
        EXPECT_TRUE(ValidaCPFCNPJ(documento)) << documento.toStdString();
}

TEST_F(Demonstracao, EveryProductCanBeSoldAndItsBalanceEqualsItsLedger)
{
    EXPECT_THAT(linhas("SELECT count(*), count(DISTINCT nome), count(DISTINCT icms_sai) FROM estoque"),
                ElementsAre("500|500|4"));
    // The query lists offending products, so no rows means success. IS DISTINCT FROM treats null
    // as a value: a product without a matching aliquota is listed, while one with neither balance
    // nor ledger passes.
    EXPECT_THAT(linhas(R"(
        SELECT e.codigo FROM estoque e
        LEFT JOIN aliquota a ON a.codigo = e.aliquota
        WHERE e.venda <= e.custo OR e.codncm !~ '^\d{8}$' OR e.piscof NOT IN (SELECT codigo FROM piscof)
           OR (e.icms_sai = 'T') IS DISTINCT FROM (a.valor > 0) OR (e.icms_sai = 'F') <> (e.codcest <> '')
           OR (SELECT sum(qtl) FROM estqt WHERE codprod = e.codigo)
              IS DISTINCT FROM (SELECT sum(quant) FROM razaloja WHERE codigo = e.codigo))"),
                IsEmpty());
}

TEST_F(Demonstracao, OnlyTheSupervisorReleases)
{
    EXPECT_EQ(AutenticaUsuario(LojaDemonstracao::caixa, senhaDaLoja).codigo, CodUsuarioLogado());
    // The line above accepts this same password, so the refusal is due to the user and not to a
    // mistyped password.
    EXPECT_FALSE(ConfereSupervisor(LojaDemonstracao::caixa, senhaDaLoja));
    EXPECT_TRUE(ConfereSupervisor(LojaDemonstracao::supervisor, senhaDaLoja));
}
