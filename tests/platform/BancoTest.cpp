/*
 * Runs Banco against a PostgreSQL server and checks values, nested transactions, queued writes and
 * the handling of lost connections. Nested scopes share one transaction, so tests look through a
 * second connection to see what was really committed. CaboDeRede stands between banco and the
 * server and is switched to cut, mute or drop the traffic at a chosen moment. After a loss, the
 * tests follow the order that a caller goes through: the error, then novaTentativa or reconecta,
 * then new work.
 */
#include "platform/Arquivos.h"
#include "platform/MesmaConexao.h"
#include "support/IdasEVoltas.h"
#include "support/ServidorLocal.h"
#include "support/TesteComBanco.h"

#include <QThread>

using testing::ElementsAre;

class BancoDeDados : public TesteComBanco {
protected:
    BancoDeDados()
    {
        // The primary key gives the tests a simple way to make a write fail: inserting the same n
        // twice.
        banco.ExecutaSQL("CREATE TABLE t (n int PRIMARY KEY, nome text, valor numeric(18,4), em timestamp)");
    }

    void insere(int n) { banco.insere("t", {{"n", n}}); }
    // Uses a connection of its own, which sees only committed rows. With no rows string_agg gives
    // null, which ends up as an empty list.
    QStringList vistosPorOutroCaixa()
    {
        return Banco(endereco)
            .escalar("SELECT string_agg(n::text, ' ' ORDER BY n) FROM t")
            .texto()
            .split(u' ', Qt::SkipEmptyParts);
    }
};

TEST_F(BancoDeDados, ValuesComeBackExactly)
{
    const QString nome = "D'Ávila \"100%\"; DROP TABLE t --\\";
    const QDateTime meiaNoite({2026, 3, 1}, {0, 0});
    banco.insere("t", {{"n", 1}, {"nome", nome}, {"valor", 12345678901234.5678_rs}, {"em", meiaNoite}});
    // A null QString must be stored as empty text, but an invalid QDateTime as NULL.
    banco.insere("t", {{"n", 2}, {"nome", QString()}, {"em", QDateTime()}});

    const Resultado lidos = banco.AbreSQL("SELECT * FROM t ORDER BY n");
    EXPECT_EQ(lidos[0]["NOME"].texto(), nome);
    EXPECT_EQ(lidos[0]["valor"].valor(), 12345678901234.5678_rs);
    EXPECT_EQ(lidos[0]["em"].dataHora(), meiaNoite);
    EXPECT_TRUE(lidos[1]["em"].nulo() && !lidos[1]["nome"].nulo());
    // 03:00 UTC is midnight three hours west of it. The server makes the conversion here and the
    // client makes it on the next line, and both must agree.
    EXPECT_EQ(banco.escalar("SELECT '2026-03-01 03:00:00+00'::timestamptz::timestamp").dataHora(), meiaNoite);
    EXPECT_EQ(banco.escalar("SELECT '2026-03-01 03:00:00+00'::timestamptz").dataHora(), meiaNoite);
    // The day after 9999-12-31 has a year of five digits and must still reach the server as a
    // date.
    EXPECT_EQ(banco.escalar("SELECT $1::date - '9999-12-31'", {QDate(9999, 12, 31).addDays(1)}).inteiro(), 1);

    Sql filtro;
    // Each condition numbers its parameters from $1, so joining them must renumber them, yet leave
    // the quoted '$1' alone. The OR needs parentheses as well: without them row 2 would match by
    // its number alone.
    filtro.e({"n = $1 OR n = ANY($2)", {2, QList<int>{1}}})
        .e({"nome <> '$1' AND nome ILIKE $1", {Contendo("ávila \"100%")}});
    filtro.e({"nome = ANY($1)", {QStringList{nome}}});
    EXPECT_THAT(linhas("SELECT n FROM t" + filtro.comoWhere()), ElementsAre("1"));
}

TEST_F(BancoDeDados, OnlyTheOutermostScopeCommits)
{
    Transacao externa(banco);
    {
        Transacao interna(banco);
        insere(1);
        interna.confirma();
    }
    // The repeated 1 fails and takes the 2 of the same scope with it, while the outer transaction
    // stays usable for the 3.
    EXPECT_THROW(
        {
            Transacao falha(banco);
            insere(2);
            insere(1);
        },
        ErroSQL);
    insere(3);
    EXPECT_THAT(vistosPorOutroCaixa(), ElementsAre());
    externa.confirma();
    EXPECT_THAT(vistosPorOutroCaixa(), ElementsAre("1", "3"));
}

TEST_F(BancoDeDados, QueuedWritesKeepTheirOrderAndFallWithTheirScope)
{
    // ordem records the order of arrival, which n can't show because the test inserts 3 before 1.
    banco.ExecutaSQL("CREATE TABLE fila (n integer PRIMARY KEY, ordem serial)");
    const auto inclui = [&](int n) { banco.enfileira("INSERT INTO fila (n) VALUES ($1)", {n}); };
    {
        Transacao externa(banco);
        inclui(3);
        {
            // Ends without a confirma, so its queued 4 must be dropped and not travel with a later
            // statement.
            const Transacao nuncaEnviada(banco);
            inclui(4);
        }
        {
            Transacao recusada(banco);
            inclui(5);
            inclui(3);
            // The queue is sent at the latest here, so this is where the repeated 3 shows; the 5
            // queued before it is undone too.
            EXPECT_THROW(recusada.confirma(), ErroSQL);
        }
        Transacao interna(banco);
        inclui(1);
        // Leaves the sending to the outer scope, whose confirma must then carry the 1.
        interna.confirmaComAExterna();
        externa.confirma();
    }
    {
        Transacao externa(banco);
        inclui(7);
        inclui(1);
        // This scope wrote nothing itself: confirming it sends what the outer one had queued, and
        // the repeated 1 fails there.
        EXPECT_THROW(Transacao(banco).confirma(), ErroSQL);
        EXPECT_THROW(externa.confirma(), Erro) << "the failed write was the outer scope's";
    }
    EXPECT_EQ(linhas("SELECT n FROM fila ORDER BY ordem"), (QStringList{"3", "1"}));
}

TEST_F(BancoDeDados, ASaveWaitsOnlyForItsAnswersAndItsCommit)
{
    CaboDeRede cabo(endereco);
    banco.reabreAoTentar = true;
    const IdasEVoltas idas = ContaIdasEVoltas(banco, cabo, [&] {
        Transacao externa(banco);
        {
            Transacao interna(banco);
            insere(1);
            interna.confirma();
        }
        insere(2);
        externa.confirma();
    });
    // Opening the transaction and marking the inner scope must therefore travel with other
    // statements and cost no wait of their own.
    EXPECT_EQ(idas, (IdasEVoltas{.todas = 3, .comTravas = 2})) << "two writes and the commit";
    EXPECT_THAT(vistosPorOutroCaixa(), ElementsAre("1", "2"));
}

TEST_F(BancoDeDados, ASwallowedFailureIsNotCommittedAsSuccess)
{
    Transacao transacao(banco);
    insere(1);
    EXPECT_THROW(banco.insere("t", {{"n", 1}, {"nome", "segredo"}}), ErroSQL);
    // PostgreSQL answers COMMIT in a failed transaction with a rollback and no error, so confirma
    // has to find out by itself.
    EXPECT_THROW(transacao.confirma(), Erro);

    // The log must hold the statement but not the values sent with it, which may be private.
    const QString registro = LeArquivo(PastaTemp() + "sql.err");
    EXPECT_THAT(registro, testing::AllOf(Contem("INSERT INTO"), testing::Not(Contem("segredo"))));
}

TEST_F(BancoDeDados, ASlowServerIsWaitedForAndADeadOneIsNot)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    // Slow but alive: no time limit may take this for a dead connection.
    banco.ExecutaSQL("SELECT pg_sleep(3.5)");

    for (const auto estado :
         {CaboDeRede::Estado::Cortado, CaboDeRede::Estado::Mudo, CaboDeRede::Estado::PerdeResposta}) {
        {
            Transacao transacao(banco);
            insere(1);
            cabo.fica(estado);
            try {
                insere(2);
                ADD_FAILURE();
            } catch (const ConexaoPerdida& erro) {
                // libpq indents its hints with a tab, so one here would mean that its raw text had
                // reached the operator.
                EXPECT_THAT(erro.mensagem(), testing::Not(Contem("\t")));
            }
            cabo.fica(CaboDeRede::Estado::Ligado);
            EXPECT_FALSE(banco.reconecta()) << "the rest of the work would run outside its transaction";
        }
        ASSERT_TRUE(banco.reconecta());
        EXPECT_THAT(linhas("SELECT n FROM t"), ElementsAre());
    }
}

TEST_F(BancoDeDados, ALostConnectionIsOpenedAgainByANewAttemptWhichHearsOfACommitThatWasCarriedOut)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    banco.reabreAoTentar = true;
    // Each round uses two numbers. The 1 is lost because its COMMIT never arrives; 3 and 5 are
    // stored though their answers get lost; 2, 4 and 6 are the inserts that close the rounds.
    int n = 0;
    for (const auto& [estado, sozinha] : {std::pair(CaboDeRede::Estado::Cortado, false),
                                          {CaboDeRede::Estado::PerdeResposta, false},
                                          {CaboDeRede::Estado::PerdeResposta, true}}) {
        banco.aoExecutar = [&, estado = estado](const QString& instrucao) {
            if (instrucao == "COMMIT")
                cabo.fica(estado);
        };
        if (sozinha) {
            EXPECT_THROW(insere(++n), ConexaoPerdida);
        } else {
            Transacao transacao(banco);
            insere(++n);
            EXPECT_THROW(transacao.confirma(), ConexaoPerdida);
        }
        banco.aoExecutar = nullptr;
        cabo.fica(CaboDeRede::Estado::Ligado);
        EXPECT_THROW(insere(9), ConexaoPerdida) << "it is still the same attempt";
        banco.novaTentativa();
        if (estado == CaboDeRede::Estado::PerdeResposta) {
            ASSERT_TRUE(banco.reconecta()) << "many a form does so before it saves";
            {
                // An empty transaction made in between, with reopening switched off, must not use
                // up the warning that is expected next.
                const QScopedValueRollback noCaixa(banco.reabreAoTentar, false);
                Transacao daVenda(banco);
                daVenda.confirma();
            }
            // Row n is already stored, so a blind repetition has to be stopped with the warning.
            // It is given once, and the insert after it goes through.
            EXPECT_THAT(falhaDe([&] { insere(n); }), Contem("Confira antes de repetir"));
        }
        insere(++n);
    }
    EXPECT_THAT(linhas("SELECT n FROM t ORDER BY n"), ElementsAre("2", "3", "4", "5", "6"));
}

TEST_F(BancoDeDados, ACommitInDoubtIsRememberedAlsoWhenItsFirstWriteTravelledWithAFailure)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    banco.reabreAoTentar = true;
    {
        Transacao transacao(banco);
        // Only queued, so it travels with the next statement, the one that fails. The inner
        // scope's rollback must not make banco forget that the outer one has written something.
        banco.enfileira("INSERT INTO t (n) VALUES (1)");
        try {
            Transacao parte(banco);
            banco.ExecutaSQL("SELECT 1 / 0");
        } catch (const ErroSQL&) {
        }
        banco.aoExecutar = [&](const QString& instrucao) {
            if (instrucao == "COMMIT")
                cabo.fica(CaboDeRede::Estado::PerdeResposta);
        };
        EXPECT_THROW(transacao.confirma(), ConexaoPerdida);
    }
    banco.aoExecutar = nullptr;
    cabo.fica(CaboDeRede::Estado::Ligado);
    banco.novaTentativa();
    EXPECT_THAT(falhaDe([&] { insere(1); }), Contem("Confira antes de repetir"));
}

TEST_F(BancoDeDados, AConnectionThatDiedUnusedIsOpenedAgainUnlessItHeldSomething)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    // The connection drops while nothing depends on it, so the next insert may reopen it
    // unnoticed. The same goes for a transaction that has yet to send its first write.
    cabo.fica(CaboDeRede::Estado::Pisca);
    insere(1);
    cabo.fica(CaboDeRede::Estado::Pisca);
    {
        Transacao transacao(banco);
        insere(2);
        transacao.confirma();
    }
    {
        Transacao transacao(banco);
        insere(3);
        // Row 3 was written in the transaction that is now gone; reopening quietly would store the
        // 4 without it.
        cabo.fica(CaboDeRede::Estado::Pisca);
        EXPECT_THROW(insere(4), ConexaoPerdida);
    }
    EXPECT_THROW(insere(5), ConexaoPerdida) << "it was lost in use, and its user is still to be told";

    banco.reabreAoTentar = true;
    ASSERT_TRUE(banco.reconecta());
    {
        // While this object lives, neither a new attempt nor reconecta may open another
        // connection, since what was held on the old one would be lost.
        const MesmaConexao trava(banco);
        cabo.fica(CaboDeRede::Estado::Pisca);
        for (int vezes = 0; vezes < 2; ++vezes) {
            EXPECT_THROW(insere(6), ConexaoPerdida);
            banco.novaTentativa();
        }
        EXPECT_FALSE(banco.reconecta());
    }
    insere(7);
    EXPECT_THAT(linhas("SELECT n FROM t ORDER BY n"), ElementsAre("1", "2", "7"));
}

TEST_F(BancoDeDados, ACableThatWasPulledMeanwhileIsNoticedAndCostsOneTryAtMost)
{
    CaboDeRede cabo(endereco, CaboDeRede::Meio::Tcp);
    banco.conecta(cabo.endereco());
    cabo.fica(CaboDeRede::Estado::Mudo);
    QThread::msleep(6000);
    cabo.fica(CaboDeRede::Estado::Ligado);
    insere(1);

    // The old connection is dead and the way is closed, so reconecta must give up after a single
    // try.
    cabo.fica(CaboDeRede::Estado::Pisca);
    cabo.fica(CaboDeRede::Estado::Cortado);
    const int antes = cabo.ligacoes();
    EXPECT_FALSE(banco.reconecta());
    EXPECT_EQ(cabo.ligacoes() - antes, 1);
    cabo.fica(CaboDeRede::Estado::Ligado);
    EXPECT_TRUE(banco.reconecta());
    EXPECT_THAT(linhas("SELECT n FROM t"), ElementsAre("1"));
}

TEST_F(BancoDeDados, AFailureOfTheServerItselfIsToldInTheShopsWordsAndLoggedInItsOwn)
{
    // These are PostgreSQL's codes for a full disk, a deadlock and a cancelled statement.
    for (const auto& [estado, texto] :
         {std::pair("53100", "O disco do servidor está cheio.\nLibere espaço nele e tente novamente."),
          {"40P01", "Outra estação gravava os mesmos registros.\nTente novamente."},
          {"57014", "O servidor demorou demais.\nTente novamente."}}) {
        const QString falha = QString("DO $$BEGIN RAISE 'motivo %1' USING ERRCODE = '%1'; END$$").arg(estado);
        EXPECT_EQ(falhaDe([&] { banco.executaRoteiro(falha); }), texto);
        EXPECT_THAT(QString(LeArquivo(PastaTemp() + "sql.err")), Contem(QString("motivo %1\n--\nDO").arg(estado)));
    }
}

TEST_F(BancoDeDados, AMachineThatPosesAsTheServerIsNotSentThePassword)
{
    // Plays a server that refuses encryption and asks for a clear-text password; the file senha
    // appears once it receives any answer to that.
    const ServidorLocal falso(R"(
import socket, struct
servidor = socket.create_server(('127.0.0.2', 0))
print(servidor.getsockname()[1], flush=True)
while True:
    caixa = servidor.accept()[0]
    # It declines encryption, and then asks for the password in the clear.
    while len(caixa.recv(4096)) == 8: caixa.sendall(b'N')
    caixa.sendall(struct.pack('!cii', b'R', 8, 3))
    if caixa.recv(4096): open('senha', 'w').close()
    caixa.close()
)");
    const auto recebeASenha = [&] {
        EXPECT_THROW(
            Banco(
                {.servidor = "127.0.0.2", .porta = falso.endereco().section(u':', 1), .nome = "pdv", .usuario = "pdv"}),
            ConexaoPerdida);
        return QFileInfo::exists(falso.arquivo("senha"));
    };
    qputenv("PGPASSWORD", "segredo");
    EXPECT_FALSE(recebeASenha());
    // With the looser setting the password does arrive, which proves that the check above could
    // have failed.
    qputenv("PGCHANNELBINDING", "prefer");
    EXPECT_TRUE(recebeASenha()) << "the shop's own setting goes first";
    // The environment belongs to the whole process, and later tests would inherit both variables.
    qunsetenv("PGCHANNELBINDING");
    qunsetenv("PGPASSWORD");
}

// reset_val is the value a session started with, so an empty list means that no tcp setting was
// left at 0.
TEST_F(BancoDeDados, TheServerIsToldToDropADeadTillInSeconds)
{
    // As asked for, since the tests' socket is not TCP and shows them all as 0.
    EXPECT_THAT(linhas("SELECT name FROM pg_settings WHERE name LIKE 'tcp%' AND reset_val = '0'"), ElementsAre());
}
