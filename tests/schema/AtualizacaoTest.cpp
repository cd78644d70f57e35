/*
 * Checks that AtualizaBancoDados brings older and empty databases to the current schema without
 * losing rows, and refuses newer ones. Most tests age the demonstration shop by hand with SQL or a
 * stamp in flagdb, run the upgrade and then look at the stamps, the rows, a full dump or a sorted
 * listing of the structure. Others run it against a second connection, under a role without
 * rights, or from several threads at once, each with its own connection.
 */
#include "schema/Atualizacao.h"
#include "platform/Versao.h"
#include "support/TesteComLoja.h"

#include <QVersionNumber>

#include <future>

using testing::ElementsAre;

namespace {

/// Every table, routine and row, as PostgreSQL's own backup tool writes them.
QString copiaDe(const EnderecoBanco& endereco)
{
    // pg_dump opens its own connection and sees committed rows only, so changes still in an open
    // transaction would be absent from the copy.
    const Execucao copia = Executa("pg_dump", {endereco.nome});
    EXPECT_EQ(copia.codigo, 0) << copia.erros.toStdString();
    // Recent versions fence each dump with a random key.
    return QString(copia.saida).remove(QRegularExpression(R"(\\(un)?restrict \w+)"));
}

class Atualizacao : public TesteComLoja {
protected:
    /// Columns, keys, indexes and routines, whatever their order.
    QStringList estrutura()
    {
        // concat_ws skips nulls, where || would turn the whole line into null. ORDER BY 1 sorts
        // the entire union, and column positions are not selected, so a column dropped and added
        // again at the end of its table still compares equal. Routines are listed by name only: a
        // changed body does not show here.
        return linhas(R"(
            SELECT concat_ws(' ', table_name, column_name, data_type, character_maximum_length, column_default,
                             is_nullable, is_identity, generation_expression)
            FROM information_schema.columns WHERE table_schema = 'public'
            UNION ALL SELECT indexdef FROM pg_indexes WHERE schemaname = 'public'
            UNION ALL SELECT conname || pg_get_constraintdef(oid) FROM pg_constraint
            UNION ALL SELECT proname::text FROM pg_proc WHERE pronamespace = 'public'::regnamespace
            ORDER BY 1)");
    }
};

using BancoVazio = TesteComBanco;

} // namespace

TEST_F(Atualizacao, ASecondRunChangesNothingNotEvenEditedReferenceRows)
{
    // A renamed customer, a changed rate and a deleted row are what reloading the reference rows
    // would overwrite or bring back, and then the two dumps would differ.
    banco.executaRoteiro("UPDATE cliente SET nome = 'BALCAO' WHERE codigo = 999999;"
                         "UPDATE aliquota SET valor = 17.5 WHERE codigo = 1; DELETE FROM piscof WHERE codigo = 5");
    const QString antes = copiaDe(endereco);

    AtualizaBancoDados(banco);

    EXPECT_TRUE(copiaDe(endereco) == antes);
}

TEST_F(Atualizacao, AnOlderDatabaseGetsWhatItLacksAndKeepsItsRows)
{
    const QStringList atual = estrutura();
    // Tables, columns, an index, an extension and routines go missing, and some columns become too
    // narrow. The substitute promocao_da_loja returns 0, so the 6.49 expected below can only come
    // from a real one that answers the same timestamp argument. The schema da_loja and the column
    // apelido are additions of the shop's own, which the upgrade has to tolerate.
    banco.executaRoteiro(R"(
        DROP TABLE venda CASCADE;
        DROP TABLE fc_nfi;
        DROP FUNCTION usp_PegaNumero, promocao_da_loja;
        CREATE FUNCTION promocao_da_loja(p_produto integer, p_codfil integer, p_agora timestamp)
        RETURNS TABLE (promocv numeric, data1 timestamp, data2 timestamp) LANGUAGE sql AS 'SELECT 0, p_agora, p_agora';
        DROP INDEX razaloja_sem_vendas_idx;
        ALTER TABLE estoque DROP COLUMN descitem, DROP COLUMN "similar", DROP COLUMN busca;
        ALTER TABLE cliente DROP COLUMN busca;
        DROP FUNCTION sem_acento;
        DROP EXTENSION unaccent;
        ALTER TABLE razaloja DROP COLUMN chavepri, DROP COLUMN ocorrido;
        ALTER TABLE icompra DROP COLUMN deucusto;
        ALTER TABLE grade ALTER COLUMN nome TYPE varchar(5);
        ALTER TABLE venda_ent ALTER complemento TYPE varchar(30), ALTER tel1 TYPE varchar(15), ALTER tel2 TYPE varchar(15);
        INSERT INTO venda_ent (nvenda, complemento, tel1) VALUES (7, 'AP 12', '3333-4444');
        CREATE SCHEMA da_loja CREATE TABLE anotacao (texto text);
        ALTER TABLE cliente ADD COLUMN apelido text DEFAULT 'ZE';
        UPDATE flagdb SET valor = '0' WHERE nome = 'VERSAO')");
    ASSERT_EQ(VerificaEsquema(banco), EstadoDoBanco::Antigo);

    AtualizaBancoDados(banco);

    EXPECT_EQ(VerificaEsquema(banco), EstadoDoBanco::Atual);
    EXPECT_THAT(linhas("SELECT count(*), min(descitem), sum(venda) > 0 FROM function_estoque_auxiliar(1)"),
                ElementsAre("200|1|t"));
    // count(DISTINCT) skips nulls, so the two counts agree only when every row has received a
    // chavepri and no two share one. The first condition keeps an empty table from passing.
    EXPECT_THAT(linhas("SELECT count(*) > 0 AND count(*) = count(DISTINCT chavepri) FROM razaloja"), ElementsAre("t"));
    EXPECT_THAT(linhas("SELECT apelido FROM cliente WHERE codigo = 1"), ElementsAre("ZE"));
    EXPECT_THAT(linhas("SELECT busca FROM cliente WHERE codigo = 1"), ElementsAre("MARIA APARECIDA SOUZA"));
    EXPECT_THAT(linhas("SELECT complemento, tel1 FROM venda_ent"), ElementsAre("AP 12|3333-4444"));
    EXPECT_THAT(linhas("SELECT promocv FROM promocao_da_loja(11, 0, localtimestamp::timestamp)"), ElementsAre("6.49"))
        << "a till left open calls it as before";
    // The 200 products counted above make 201 the next code, although usp_PegaNumero had been
    // dropped and had to be created again.
    EXPECT_EQ(PegaProximoNumero(banco, "ESTOQUE"), 201);
    // The added column outlives the upgrade, so it has to go before the structure can equal the
    // one recorded at the start.
    banco.executaRoteiro("ALTER TABLE cliente DROP COLUMN apelido");
    EXPECT_TRUE(estrutura() == atual);
}

TEST_F(Atualizacao, PostingsThatACountHadSeenGoOnCountingFromTheirOwnDayAsBeforeRelease4)
{
    // Both sales happened on the 3rd and were posted on the 5th. Product 1 has a BL posting on the
    // 4th, between the two dates, so the upgrade clears its ocorrido and the sale goes on counting
    // from data. Product 2 has no such posting and keeps its ocorrido.
    banco.executaRoteiro(R"(
        INSERT INTO razaloja (codigo, codfil, data, movto, quant, ocorrido) VALUES
            (1, 1, '2026-01-04 12:00', 'BL', -30, NULL),
            (1, 1, '2026-01-05 09:00', 'VE', -30, '2026-01-03 10:00'),
            (2, 1, '2026-01-05 09:00', 'VE', -30, '2026-01-03 10:00');
        UPDATE flagdb SET valor = '3' WHERE nome = 'VERSAO')");
    AtualizaBancoDados(banco);
    EXPECT_THAT(linhas("SELECT codigo FROM razaloja WHERE ocorrido IS NOT NULL"), ElementsAre("2"));
}

TEST_F(Atualizacao, AFailingStepLeavesTheOldVersionAndNoTrace)
{
    // The column comes back before the key is tried, and the key cannot: two sizes share a code.
    banco.executaRoteiro("ALTER TABLE cor DROP COLUMN nome; ALTER TABLE grade DROP CONSTRAINT grade_pkey;"
                         "INSERT INTO grade VALUES (1, 'PP'); UPDATE flagdb SET valor = '0' WHERE nome = 'VERSAO'");
    const QString antes = copiaDe(endereco);

    EXPECT_THAT(falhaDe([&] { AtualizaBancoDados(banco); }), Contem("grade_pkey"));

    EXPECT_EQ(VersaoDoBanco(banco), 0);
    // The earlier dump lacks the column nome in cor, so equality shows that the step which
    // succeeded was rolled back with the one that failed.
    EXPECT_TRUE(copiaDe(endereco) == antes);
}

TEST_F(Atualizacao, TheStampsTellAnOlderDatabaseFromANewerOne)
{
    // VERSAO and VERPAF can lie on either side of the program's own values. A differing ESQUEMA
    // has no order to go by and counts as older.
    const struct {
        QString flag, valor;
        EstadoDoBanco estado;
    } casos[] = {
        {"VERSAO", QString::number(versaoEsquema - 1), EstadoDoBanco::Antigo},
        {"VERPAF", "0.9.0", EstadoDoBanco::Antigo},
        {"ESQUEMA", "other files", EstadoDoBanco::Antigo},
        {"VERSAO", QString::number(versaoEsquema + 1), EstadoDoBanco::MaisNovo},
        {"VERPAF", "100.0.0", EstadoDoBanco::MaisNovo},
    };
    for (const auto& [flag, valor, estado] : casos) {
        SCOPED_TRACE((flag + u'=' + valor).toStdString());
        // Never confirmed, so each stamp is undone at the end of its pass and the next case starts
        // from a current database.
        const Transacao desfeita(banco);
        AcessaFlagDB(banco, flag, valor);
        EXPECT_EQ(VerificaEsquema(banco), estado);
        if (estado == EstadoDoBanco::MaisNovo) {
            EXPECT_THAT([&] { AtualizaBancoDados(banco); },
                        testing::ThrowsMessage<Erro>(testing::HasSubstr("versão mais nova")));
            EXPECT_EQ(AcessaFlagDB(banco, flag), valor);
        }
    }
}

TEST_F(Atualizacao, WhoeverMayNotCreateAnExtensionIsToldWhoCan)
{
    const auto atualizaSemDireitos = [&] {
        // The rollback also removes the role, which would otherwise outlive the test because roles
        // belong to the whole server, and it ends SET LOCAL ROLE.
        const Transacao desfeita(banco);
        // The drops go without CASCADE, so whatever depends on the function or the extension must
        // be dropped first. The new role can read the stamps in flagdb.
        banco.executaRoteiro("ALTER TABLE estoque DROP COLUMN busca; ALTER TABLE cliente DROP COLUMN busca;"
                             "DROP FUNCTION sem_acento; DROP EXTENSION unaccent;"
                             "CREATE ROLE sem_direitos; GRANT SELECT ON flagdb TO sem_direitos;"
                             "SET LOCAL ROLE sem_direitos");
        AtualizaBancoDados(banco);
    };
    EXPECT_THAT(falhaDe(atualizaSemDireitos), Contem("CREATE EXTENSION unaccent SCHEMA public"));
}

TEST_F(Atualizacao, ATillWaitsForAnothersUpgradeBeyondTheUsualTimeLimit)
{
    Banco outroCaixa(endereco);
    // Held in an optional so that reset can end the transaction halfway through the test. The
    // advisory lock belongs to the transaction and is released with it.
    auto emCurso = std::make_optional<Transacao>(outroCaixa);
    outroCaixa.ExecutaSQL("SELECT pg_advisory_xact_lock(hashtext('pdv: atualizacao'))");
    banco.ExecutaSQL("SET statement_timeout = '300ms'");
    auto atualizacao = std::async(std::launch::async, [&] { AtualizaBancoDados(banco); });
    // After 700 ms a limit of 300 ms would have cancelled the waiting statement, so a future still
    // pending shows that the limit does not apply to this wait. The last check wants the caller's
    // own limit back afterwards.
    EXPECT_EQ(atualizacao.wait_for(std::chrono::milliseconds(700)), std::future_status::timeout);
    emCurso.reset();

    EXPECT_NO_THROW(atualizacao.get());
    EXPECT_THAT(linhas("SHOW statement_timeout"), ElementsAre("300ms"));
}

TEST_F(Atualizacao, TheProgramsVersionRisesWithTheSchema)
{
    // With versaoEsquema at 7 the middle part of the program's version must be 7, so raising one
    // means raising the other.
    EXPECT_EQ(QVersionNumber::fromString(VersaoPrograma()).minorVersion(), versaoEsquema);
}

TEST_F(BancoVazio, SeveralTillsMayUpgradeItAtOnce)
{
    ASSERT_EQ(VerificaEsquema(banco), EstadoDoBanco::Antigo);
    std::vector<std::future<void>> caixas;
    for (int i = 0; i < 3; ++i) {
        caixas.push_back(std::async(std::launch::async, [this] {
            // Each thread needs a connection of its own, since the tills have to compete for the
            // upgrade as separate sessions.
            Banco proprio(endereco);
            AtualizaBancoDados(proprio);
        }));
    }
    // get rethrows what a till's upgrade threw, so a failure in one of them fails the test.
    for (auto& caixa : caixas)
        caixa.get();

    EXPECT_EQ(VerificaEsquema(banco), EstadoDoBanco::Atual);
    EXPECT_EQ(AcessaFlagDB(banco, "VERPAF"), VersaoPrograma());
    EXPECT_THAT(linhas("SELECT count(*), count(DISTINCT estado) FROM aliquota WHERE estado <> ''"),
                ElementsAre("27|27"));
    // The order of the states matters: goods from SP to BA pay 7, from BA to SP 12. A state paired
    // with itself gives its internal rate.
    EXPECT_THAT(linhas("SELECT uforigem, ufdestino, aliquota FROM sys_icmsinteruf "
                       "WHERE uforigem IN ('BA', 'SP') AND ufdestino IN ('BA', 'SP') ORDER BY 1, 2"),
                ElementsAre("BA|BA|20.5", "BA|SP|12", "SP|BA|7", "SP|SP|18"));
    EXPECT_THAT(linhas("SELECT aliquota FROM sys_icmsinteruf WHERE uforigem = 'AL' AND ufdestino = 'AL'"),
                ElementsAre("20.5"));
}
