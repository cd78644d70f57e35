#include "app/support/EscriturarioErratico.h"

#include "app/forms/Aplicacao.h"
#include "app/support/TesteComLojaDoRun.h"
#include "core/Configuracao.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "pos/forms/FormPrin.h"
#include "support/Tela.h"

namespace {

/// Each row is something that does not add up. The sample rows may start with some, which must not grow.
constexpr const char* divergencias = R"(
    SELECT 'balance of product ' || codigo, sum(quant) FROM (
        SELECT codigo, quant FROM razaloja UNION ALL SELECT codprod, -qtl - qtd FROM estqt) m
    WHERE codigo IN (SELECT codigo FROM estoque WHERE tipo NOT IN ('07', '08', '09')) AND -codigo NOT IN (SELECT codprod FROM estqt)
    GROUP BY codigo HAVING sum(quant) <> 0
    UNION ALL SELECT 'open value of receivable ' || codigo, valorab FROM receber
    WHERE valorab < 0 OR posicao = 'PG' AND valorab <> 0
    UNION ALL SELECT 'open value of payable ' || codigo, valorab FROM pagar
    WHERE valorab < 0 OR posicao = 'PG' AND valorab <> 0
    UNION ALL SELECT 'goods of cancelled sale ' || v.codigo, sum(r.quant)
    FROM venda v JOIN razaloja r ON r.processo = v.codigo::text AND r.movto IN ('VE', 'VE-')
    WHERE v.cancelado IS NOT NULL AND NOT EXISTS (SELECT FROM razaloja WHERE movto = 'DV')
    GROUP BY v.codigo HAVING sum(r.quant) <> 0
    UNION ALL SELECT 'payments of closed order ' || v.codigo, v.valor - sum(g.valor)
    FROM venda v JOIN at_pedpg g USING (codigo) GROUP BY v.codigo HAVING v.valor < sum(g.valor)
    UNION ALL SELECT 'bookings of NF-e ' || n.codigo, count(l.codigo)
    FROM fc_nf n LEFT JOIN fc_regs l ON l.codvinculado = n.codigo AND l.posicao = 'F'
    WHERE n.modelo = '55' GROUP BY n.codigo HAVING count(l.codigo) <> (n.nfe_sit IS NOT DISTINCT FROM 'A')::integer
    UNION ALL SELECT 'booking of purchase ' || c.codigo, 1
    FROM compra c JOIN fc_rege l ON l.codvinculado = c.codigo AND l.posicao = 'F' WHERE c.posicao <> 'F')";

class UmEscritorioErratico : public TesteComLojaDoRun, public testing::WithParamInterface<int> {
protected:
    void SetUp() override
    {
        qunsetenv("PDV_TOUR_DIR"); // The tour keeps the other tests' pictures, which make sense.
        // The shop, and so its simulators, stay until the command's input ends.
        m_loja.start("env", abrindoALoja({"sh", "-c", "echo SHOP-OPEN; cat"}));
        for (QByteArray saida; !saida.contains("SHOP-OPEN"); saida += m_loja.readAllStandardOutput())
            ASSERT_TRUE(m_loja.waitForReadyRead(200'000)) << m_loja.readAllStandardError().toStdString();
        qputenv("PDV_DIR", pastaDoCaixa.toUtf8());
        QDir::setCurrent(pastaDoCaixa);
        tConfig::Carrega();
        tela::aoAbrir<TFormLoginPaf>([](auto&) { tela::digita("1\n1234\n"); });
        ASSERT_TRUE(programa.parte());
    }

    void TearDown() override
    {
        m_loja.closeWriteChannel();
        m_loja.waitForFinished();
    }

    EscriturarioErratico escriturario{GetParam()};
    UsaOperador emUso{escriturario};
    Aplicacao programa;

private:
    QProcess m_loja;
};

/// PDV_SEMENTE plays any other seed, and prints the clerk's diary.
std::vector<int> sementes()
{
    if (qEnvironmentVariableIsSet("PDV_SEMENTE"))
        return {qEnvironmentVariableIntValue("PDV_SEMENTE")};
    return {1, 2};
}

INSTANTIATE_TEST_SUITE_P(Semente, UmEscritorioErratico, testing::ValuesIn(sementes()));

} // namespace

TEST_P(UmEscritorioErratico, NoKeyOrInputBreaksAScreenOrTheBooks)
{
    const QStringList antes = linhas(divergencias);
    tela::aoAbrir<QDialog>([&](QDialog& dialogo) { escriturario.trabalha(dialogo, 100); }, tela::Vezes::Todas);

    QList<QAction*> entradas;
    for (const QMenu* submenu : programa.formPrin().findChild<QMenu*>("menuRetaguarda")->findChildren<QMenu*>())
        entradas << submenu->actions();
    entradas.removeIf(std::not_fn(&QAction::isVisible));
    ASSERT_GT(entradas.size(), 25);
    while (!entradas.isEmpty()) {
        QAction* entrada = entradas.takeAt(escriturario.sorteia(entradas.size()));
        SCOPED_TRACE(entrada->text().toStdString());
        entrada->trigger();
        ASSERT_TRUE(EstaOnLine());
        EXPECT_THAT(linhas(divergencias), testing::IsSubsetOf(antes));
    }
    EXPECT_GT(escriturario.telasVistas.size(), 30);
}
