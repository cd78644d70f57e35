/*
 * Plays scripted back-office jobs in the real program and breaks each run at a later point than
 * the one before. A clean run first gives the picture of the database that the job should leave;
 * then every fault is judged against the pictures from before and after. Work left half way is
 * taken up by a second, clean run of the same script, which must reach the same end. A template
 * copy of the database and the removal of the transmitter's files bring the shop back between
 * points. The points end when a run finishes before its fault could strike.
 */
#include "app/support/PdvComPane.h"
#include "app/support/TesteComPrograma.h"
#include "core/Configuracao.h"
#include "nfe/support/NotaParaEnvio.h"
#include "nfe/support/TransmissorDeTeste.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "schema/Roteiros.h"

#include <QThread>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A job of the back office.
struct Trabalho {
    // Also picks the extra data that the fixture's constructor adds for some jobs.
    const char* nome;
    // One line for each window, in the order in which they come up. HOJE stands for the current
    // date, and resultadosSemOfertas leaves out lines from the end.
    const char* roteiro; ///< For caixa_automatico/EscriturarioAutomatico.cpp.
    // Has to give a single row, "t"; it is asked only after the clean run.
    const char* feito;   ///< Answers true once it is done.
    // With 13, the points played are 13, 26, 39 and so on, until the job ends first.
    int passo;           ///< The suite plays one point in that many.
    bool comNFe = false; ///< The invoice, unlike the rest, is written a step at a time.
    // With 2, the job may end as if its last window had been refused, or its last two.
    int ofertas = 0;     ///< How many of the last windows are offered only once: cut short, it may lack what they do.
};

// The scripts lean on data that the constructor puts in: Quitacao, for one, receives the 100 of
// CR-000900. Figures within a script must agree too: in CompraNova, 10 of product 1 at 4 make the
// 40 typed in edtValorItens.
const Trabalho trabalhos[] = {
    {"Compra",
     "TFormPrin !mComprasEmAberto\n"
     "TFormConsulta ; ;\n"
     "TFormCompraRecebimento * <F7>",
     "SELECT posicao = 'F' FROM compra WHERE codigo = 500", 13},
    {"CompraNova",
     "TFormPrin !mRecebimentoCompras\n"
     "TFormCompraRecebimento @edtFornec 7; @edtTipoNota 99 @edtNumero 4712;1;HOJE;HOJE; @boxFormaPagto P <F5> "
     "@edtValorItens 40; @edtTotalNota ; * <F7>\n"
     "TFormCompraRecebtoEditarItens @edtCodigo 10*1; @edtUnitario 4; @edtCFOPItem 6102; @edtCST 102; <F7>\n"
     "TFormCompraRecebtoPagar @edtParcela 1;31122030; <F5> <F7>\n"
     "TFormCompraPrecificacao <F8> <F7>",
     "SELECT precificdt IS NOT NULL AND EXISTS (SELECT FROM pagar WHERE processo = c.codigo) FROM compra c "
     "WHERE refcia LIKE '99%'",
     17, false, 2},
    {"Movimentacao",
     "TFormPrin !mMovInterna\n"
     "TFormEstMovInterna 1;1; @edtCodigo 1;3;;; @edtCodigo 2;1;;; * <F7>",
     "SELECT sum(qtl) = 146 FROM estqt WHERE codprod IN (1, 2)", 5},
    {"Fechamento",
     "TFormPrin !mPedidosVenda\n"
     "TFormAt_PedConsulta <Ctrl+F> <F8>\n"
     "TFormAt_PedFinal * <F7>\n"
     "TFormAt_PedPagtoCC @edtBanco 1; <F7>",
     "SELECT p.posicao = 'F' AND v.produc > 0 FROM at_pedido p JOIN venda v USING (codigo)", 9},
    {"Faturamento",
     "TFormPrin !mPedidosVenda\n"
     "TFormAt_PedConsulta <Ctrl+F> <F4>\n"
     "TFormEscolheOpcao ;\n"
     "TFormAt_PedFaturamento * <F7>",
     "SELECT p.posicao = 'V' AND n.nfe_sit = 'A' FROM at_pedido p, fc_nf n", 29, true},
    {"Quitacao",
     "TFormPrin !mQuitacaoReceber\n"
     "TFormFinancQuitacaoLtReg 4;HOJE;; <F6> @edtDinheiro 100; * <F7>\n"
     "TFormEscolheOpcao ;\n"
     "TFormFinancGrSelecionaConta <F7>",
     "SELECT posicao = 'PG' AND EXISTS (SELECT FROM gr_arqi) FROM receber WHERE docto = 'CR-000900'", 4},
    {"QuitacaoAPagar",
     "TFormPrin !mQuitacaoPagar\n"
     "TFormFinancQuitacaoLtReg 7;HOJE;; <F6> * <F7>\n"
     "TFormEscolheOpcao ;\n"
     "TFormFinancGrSelecionaConta <F7>",
     "SELECT count(*) = 1 AND EXISTS (SELECT FROM gr_arqi) FROM pagar WHERE posicao = 'PG'", 6},
    {"Envio",
     "TFormPrin !mNotasFiscais\n"
     "TFormFisco_NfCon <Ctrl+F> * !GerarArquivoNFe1",
     "SELECT nfe_sit = 'A' FROM fc_nf", 14, true},
};

// GoogleTest finds this by the argument's type and names the job in its messages, where it would
// otherwise dump the struct's bytes. It has to stay in the namespace of Trabalho.
void PrintTo(const Trabalho& trabalho, std::ostream* saida)
{
    *saida << trabalho.nome;
}

/// Writes the query that gives each table's rows, less what differs from one run to another: amounts and letters are
/// whole, and of numbers, times and longer texts there is only whether they are filled in. An NF-e that a second
/// attempt finds authorised has no batch or receipt.
constexpr const char* consultaDoRetrato = R"(
    SELECT string_agg(format('SELECT %L, count(*) || '' rows '' || coalesce(md5(string_agg(r, '';'' ORDER BY r)), '''')
                              FROM (SELECT ROW(%s)::text AS r FROM %I) t', tabela, colunas, tabela), ' UNION ALL ')
    FROM (SELECT c.relname AS tabela, string_agg(format(CASE
              WHEN atttypid IN ('numeric'::regtype, 'boolean'::regtype) OR atttypmod BETWEEN 5 AND 7 THEN '%I'
              ELSE 'coalesce(%I::text, '''') IN ('''', ''0'')' END, attname), ', ' ORDER BY attnum) AS colunas
          FROM pg_class c JOIN pg_attribute ON attrelid = c.oid AND attnum > 0 AND NOT attisdropped
          WHERE relkind = 'r' AND relnamespace = 'public'::regnamespace AND relname !~ '^(sys_pdvlog|sequencia|flagdb)$'
            AND attname NOT IN ('nfe_lot', 'nfe_rec')
          GROUP BY 1) tabelas)";

/// The real `pdv`, with the clerk of caixa_automatico/ at its keys. Each point starts from the same shop, and must end
/// in the one that the job leaves when nothing goes wrong.
class PanesNoEscritorio : public TesteComPrograma, public testing::WithParamInterface<Trabalho> {
protected:
    // All the data must be in place before the last two statements: m_copia is the state to which
    // each point returns.
    PanesNoEscritorio()
    {
        instalaComNFCe(1, Operadora::Cappta);
        ConfiguraInstalacao(endereco, LojaDemonstracao::filial);
        ajusta({"gerencial", "producao"});
        banco.executaRoteiro(LeRoteiro("loja/gerencial.sql").texto);
        const QDir exemplos(QCoreApplication::applicationDirPath() + "/../../../scripts/demo");
        for (const char* arquivo : {"40_financeiro.sql", "60_faturamento.sql"})
            banco.executaRoteiro(QString::fromUtf8(LeArquivo(exemplos.filePath(arquivo))));
        // An order and its sale share their codigo, so the codes of the deleted orders tell which
        // sales go with them.
        banco.executaRoteiro(R"(
            DELETE FROM at_pedidoi;
            WITH externos AS (DELETE FROM at_pedido WHERE posicao = 'X' RETURNING codigo)
            DELETE FROM venda WHERE codigo IN (TABLE externos);
            INSERT INTO receber (codigo, docto, parcela, resp, emissao, vencto, valor, valorab, portador, grconta,
                                 grcentrocusto, codfil)
            VALUES (usp_PegaNumero('RECEBER'), 'CR-000900', 1, 4, current_date, current_date + 1, 100, 100, 1, 6, 1, 1))");
        // Gives the closing something to produce: product 2 gets a component and starts at ten
        // below zero, and the job's query wants v.produc above zero. The QString makes this
        // compare text, not pointers.
        if (trabalho.nome == QString("Fechamento"))
            banco.executaRoteiro("INSERT INTO prodcad (codigo, codmat, quant) VALUES (2, 15, 1);"
                                 "UPDATE estqt SET qtl = -10 WHERE codprod = 2");
        if (trabalho.nome == QString("Envio"))
            GravaNotaParaEnvio(banco);
        m_transmissor.emplace();
        // The first query only writes a second one, from the catalogue's tables and columns. That
        // text is kept and run for each picture, so all pictures cover the same columns.
        m_retrato = banco.escalar(consultaDoRetrato).texto();
        copiaBanco(endereco.nome, m_copia);
    }

    void TearDown() override
    {
        // Goes through m_servidor, whose connection is to another database.
        m_servidor.executaRoteiro("DROP DATABASE " + Identificador(m_copia));
        if (HasFailure())
            std::cout << m_relato.join('\n').toStdString() << '\n';
    }

    // Each point ends in one of four ways: nothing done, all done, done but for offers that come
    // only once, or half way. Only the last needs the second run.
    void trabalhaComPaneEmCadaPonto(Pane pane)
    {
        if (trabalho.comNFe)
            m_transmissor->liga();
        const QStringList antes = retrato();
        executaPdv(Pane::Nenhuma, 0);
        // Stops here if the script did not do its job, since every later comparison would be with
        // a wrong picture.
        ASSERT_THAT(linhas(trabalho.feito), ElementsAre("t"));
        const QStringList depois = retrato();
        // This restores the shop for each of its own runs and leaves it changed, hence the
        // restaura() before the loop.
        const std::vector<QStringList> semOfertas = resultadosSemOfertas();

        // PDV_PASSO_DAS_PANES replaces the job's step and PDV_PRIMEIRA_PANE its first point.
        // Unset, or not a number, either reads as 0 and the job's step serves for both.
        const int pedido = qEnvironmentVariableIntValue("PDV_PASSO_DAS_PANES");
        const int passo = pedido > 0 ? pedido : trabalho.passo;
        const int primeiro = qEnvironmentVariableIntValue("PDV_PRIMEIRA_PANE");
        int panes = 0;
        restaura();
        for (int ponto = primeiro > 0 ? primeiro : passo; !HasFailure(); ponto += passo) {
            SCOPED_TRACE(testing::Message() << "point " << ponto);
            // The loop stops at the first failure, so TearDown prints the runs of the failing
            // point alone.
            m_relato.clear();
            const bool houvePane = executaPdv(pane, ponto);
            const QStringList parcial = retrato();
            panes += houvePane;
            // With nothing done, the next point's run is the new attempt.
            if (houvePane && parcial == antes && arquivosDoTransmissor().isEmpty())
                continue;
            // Such an end is accepted as it stands. A second run would not be offered those
            // windows again, so it is neither made nor compared.
            const bool semOferta = houvePane && std::ranges::find(semOfertas, parcial) != semOfertas.end();
            // The second run starts from what the fault left, without a restore: it has to finish
            // the work and not double it.
            if (houvePane && parcial != depois && !semOferta) {
                confereTudoOuNada(parcial, antes, depois);
                executaPdv(Pane::Nenhuma, 0);
            }
            if (!semOferta) {
                EXPECT_THAT(diferencas(parcial == depois ? parcial : retrato(), depois), IsEmpty()) << "in the end";
            }
            // Holds for every job: a note authorised twice under different keys, or authorised and
            // missing from fc_nf, would make the lists differ.
            EXPECT_EQ(m_transmissor->autorizadas(), linhas("SELECT nfe_key FROM fc_nf"));
            // The job ended before this point, so later ones would not strike either. This last
            // run has still been compared with the clean one.
            if (!houvePane)
                break;
            restaura();
        }
        std::cout << trabalho.nome << ": " << panes << " points\n";
        // A step longer than the whole job would otherwise pass without a single fault.
        EXPECT_GT(panes, 0);
    }

private:
    // Looks one way only. That is enough because each table has its line even when empty, with its
    // count and digest, so any change gives a line that esperadas lacks.
    static QStringList diferencas(QStringList tabelas, const QStringList& esperadas)
    {
        tabelas.removeIf([&](const QString& tabela) { return esperadas.contains(tabela); });
        return tabelas;
    }

    /// What the job leaves when its last windows are refused, for one more of them each time.
    std::vector<QStringList> resultadosSemOfertas()
    {
        std::vector<QStringList> resultados;
        // One refusal leaves out the last window and two the last two, each from a fresh shop.
        // With no offers the result is empty, and no shortened end is accepted.
        for (int recusadas = 1; recusadas <= trabalho.ofertas; ++recusadas) {
            restaura();
            executaPdv(Pane::Nenhuma, 0, recusadas);
            resultados.push_back(retrato());
        }
        return resultados;
    }

    // Other tables must all be as before or all as after; a mixture fails. For a job with an NF-e
    // the fc_ tables are left out of this, being written step by step, and the query below holds
    // them to a rule of their own.
    void confereTudoOuNada(QStringList parcial, const QStringList& antes, const QStringList& depois)
    {
        if (trabalho.comNFe)
            parcial = parcial.filter(QRegularExpression("^(?!fc_)"));
        if (!diferencas(parcial, antes).isEmpty()) {
            EXPECT_THAT(diferencas(parcial, depois), IsEmpty()) << "left half done";
        }
        // Finds notes where only one of two things is true: authorised, or booked in fc_regs with
        // 'F'. IS NOT DISTINCT FROM turns a null nfe_sit into false; a plain = would give null and
        // hide the row.
        EXPECT_THAT(linhas(R"(SELECT codigo FROM fc_nf n WHERE (nfe_sit IS NOT DISTINCT FROM 'A')
                                  <> EXISTS (SELECT FROM fc_regs WHERE codvinculado = n.codigo AND posicao = 'F'))"),
                    IsEmpty())
            << "authorised and not booked, or the reverse";
    }

    QStringList retrato()
    {
        QStringList tabelas = linhas(Sql(m_retrato));
        // Sorted, because the pictures are also compared whole with ==, where order counts.
        tabelas.sort();
        return tabelas;
    }

    void copiaBanco(const QString& origem, const QString& destino)
    {
        // PostgreSQL copies a template only while nobody else is connected to it, and the test's
        // own connection counts. It is opened again on endereco, whichever way the copy went.
        banco.fecha();
        m_servidor.executaRoteiro("DROP DATABASE IF EXISTS " + Identificador(destino) + " (FORCE)");
        m_servidor.executaRoteiro("CREATE DATABASE " + Identificador(destino) + " TEMPLATE " + Identificador(origem));
        banco.conecta(endereco);
    }

    void restaura()
    {
        // The files must go back along with the database, or the authority's book would still hold
        // notes that the restored shop has never issued.
        copiaBanco(m_copia, endereco.nome);
        for (const QString& arquivo : arquivosDoTransmissor())
            QFile::remove(arquivo);
        if (trabalho.comNFe)
            m_transmissor->liga();
    }

    /// What it was asked and has answered, and its authority's book.
    QStringList arquivosDoTransmissor() const
    {
        QStringList arquivos = ListaArquivos(m_transmissor->arquivo("sefaz/"), "livro.tsv");
        for (const QString& pasta : {m_transmissor->envio(), m_transmissor->retorno(), m_transmissor->backup()})
            arquivos << ListaArquivos(pasta, "*", Subpastas::Sim);
        return arquivos;
    }

    /// Runs the program to its end; true when the fault struck.
    bool executaPdv(Pane pane, int ponto, int recusadas = 0)
    {
        const QString roteiro = QString(trabalho.roteiro).replace("HOJE", Hoje().toString("ddMMyyyy"));
        // A negative end counts from the last line: -1 keeps all of them, and with two refusals -3
        // keeps the first three of CompraNova's five.
        const QStringList visto =
            ExecutaPdvComPane(pane, ponto, "PDV_TESTE_ROTEIRO", roteiro.section(u'\n', 0, -1 - recusadas));
        m_relato << QString("== point %1").arg(ponto) << visto;
        // Only a killed program may end on "pane"; one that loses its server must still come to
        // its own "fim". With no output at all, value() gives an empty string and the check fails.
        EXPECT_EQ(visto.value(visto.size() - 1),
                  pane == Pane::MorteACadaEscrita && visto.contains("pane") ? "pane" : "fim");
        EXPECT_THAT(visto.filter("Instrução SQL"), IsEmpty());
        // The server still carries out what it had been sent.
        while (banco.linha(R"(SELECT FROM pg_stat_activity WHERE datname = current_database()
                              AND backend_type = 'client backend' AND pid <> pg_backend_pid())"))
            QThread::msleep(5);
        return visto.contains("pane");
    }

    const Trabalho trabalho = GetParam();
    const QString m_copia = endereco.nome + "_antes";
    // PostgreSQL cannot drop the database one is connected to, so copies are made and dropped from
    // this one.
    Banco m_servidor{{.nome = "postgres"}};
    // Built in the constructor's body, after the shop is installed.
    std::optional<TransmissorDeTeste> m_transmissor;
    // The text of the query, not its result.
    QString m_retrato;
    QStringList m_relato;
};

INSTANTIATE_TEST_SUITE_P(Retaguarda, PanesNoEscritorio, testing::ValuesIn(trabalhos));

} // namespace

// The program dies at the point itself, so the second attempt is always a new process.
TEST_P(PanesNoEscritorio, AJobKilledAtAnyWriteIsDoneOnceOrNotAtAll)
{
    trabalhaComPaneEmCadaPonto(Pane::MorteACadaEscrita);
}

// Here the program outlives its database and has to close by itself, with no SQL error shown to
// the clerk.
TEST_P(PanesNoEscritorio, AJobWhoseDatabaseDiesIsDoneOnceOrNotAtAll)
{
    trabalhaComPaneEmCadaPonto(Pane::SemServidor);
}
