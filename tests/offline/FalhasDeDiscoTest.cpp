/*
 * Puts the off-line tables through killed writers, power cuts, a full disk and damaged files, and
 * checks what can be read afterwards. prepara builds the starting rows, salva changes them as one
 * group, and resumo flattens the tables into a line that is compared with antes or depois. Files
 * are carried between folders by fotografa and novaPasta, and reaberta opens a folder as the next
 * start would, recovery included. DiscoVigiado picks the moment of failure, since its callback
 * runs at the calls to the disk.
 */
#include "offline/BaseOffLine.h"
#include "offline/DiscoVigiado.h"
#include "platform/Arquivos.h"
#include "support/Teste.h"

#include <csignal>
#include <sys/wait.h>
#include <unistd.h>

using testing::AnyOf;

namespace {

using Arquivos = QMap<QString, QByteArray>;

// The two lines that resumo may give: after prepara alone, and after salva too. They change with
// any of those three functions.
const QString antes = "venda 1=10 2=0 | movpdv 1DN 2NN | itens 0 0 0 | receber 0 | NVENDA 2";
const QString depois = "venda 1=10 2=45 | movpdv 1DN 2DN 2CC | itens 0 9 9 | receber 2 | NVENDA 3";

/// A finished sale and one being rung up.
void prepara(BaseOffLine& base)
{
    base.receber.abre();
    base.venda.inclui({.codigo = 1, .valor = 10_rs});
    base.movpdv.inclui({.codigo = 1, .especie = "DN"});
    base.venda.inclui({.codigo = 2});
    base.movpdv.inclui({.codigo = 2, .especie = "NN"});
    for (const int venda : {1, 2, 2})
        base.itens.inclui({.nvenda = venda});
    base.GravaUltreg("NVENDA", 2);
}

void salva(BaseOffLine& base)
{
    // The group must exist before the first change and be confirmed after the last, because the
    // tests accept all of these changes or none.
    GrupoDeGravacao grupo(base);
    base.venda.alteraOnde(&VendaDbf::codigo, 2, [](VendaDbf& venda) { venda.valor = 45_rs; });
    base.itens.alteraOnde(&ItemDbf::nvenda, 2, [](ItemDbf& item) { item.basenfce = 9_rs; });
    // Only sale 2 has an NN row, so the finished sale keeps its DN.
    base.movpdv.apagaOnde(&MovpdvDbf::especie, "NN");
    for (const char* especie : {"DN", "CC"}) {
        base.movpdv.inclui({.codigo = 2, .especie = especie});
        base.receber.inclui({.codigo = 2});
    }
    base.ProximoNumeroUltreg("NVENDA");
    grupo.confirma();
}

QString resumo(BaseOffLine& base)
{
    QString texto = "venda";
    for (const auto& venda : base.venda.todas())
        texto += QString(" %1=%2").arg(venda.codigo).arg(venda.valor.texto(0));
    texto += " | movpdv";
    for (const auto& linha : base.movpdv.todas())
        texto += ' ' + QString::number(linha.codigo) + linha.especie;
    texto += " | itens";
    for (const auto& item : base.itens.todas())
        texto += ' ' + item.basenfce.texto(0);
    return texto
        + QString(" | receber %1 | NVENDA %2")
              .arg(base.receber.onde(&ReceberDbf::codigo, 2).size())
              .arg(base.LeUltreg("NVENDA"));
}

// Keyed by bare file name, so that novaPasta can write the same contents into another folder.
Arquivos fotografa(const QString& pasta)
{
    Arquivos arquivos;
    for (const QString& arquivo : ListaArquivos(pasta, "*"))
        arquivos[QFileInfo(arquivo).fileName()] = LeArquivo(arquivo);
    return arquivos;
}

class FalhasDeDisco : public Teste {
protected:
    QString novaPasta(const Arquivos& arquivos = {})
    {
        const QString nova = pasta + QString::number(++m_pastas) + '/';
        CriaPasta(nova);
        for (auto arquivo = arquivos.begin(); arquivo != arquivos.end(); ++arquivo) {
            QFile copia(nova + arquivo.key());
            copia.open(QIODevice::WriteOnly);
            copia.write(arquivo.value());
        }
        return nova;
    }

    static QString reaberta(const QString& off)
    {
        BaseOffLine base(off);
        return resumo(base);
    }

    /// Runs the work in a process that is killed at that call to the disk; false when it ended before.
    static bool morreNaChamada(int chamada, const std::function<void()>& trabalho)
    {
        // The child gets copies of the open base and of the counter, while the files on disk are
        // shared with the parent.
        const pid_t filho = fork();
        if (filho == 0) {
            // With chamada 3, two calls pass and the third kills. SIGKILL runs no destructor, and
            // a write is by then half done, so a torn write stays on disk.
            const DiscoVigiado disco([&](const auto&) { return --chamada == 0 ? raise(SIGKILL) : 0; });
            trabalho();
            // Returning instead would let the child go on with the remaining tests as a second
            // test program.
            _exit(0);
        }
        int fim = 0;
        waitpid(filho, &fim, 0);
        // A child that exits with an error code has a WTERMSIG of 0 and fails here, so it can't
        // pass for a run that ended well.
        EXPECT_TRUE(fim == 0 || WTERMSIG(fim) == SIGKILL);
        return WIFSIGNALED(fim);
    }

private:
    int m_pastas = 0;
};

TEST_F(FalhasDeDisco, AWriterKilledAtAnyCallLeavesTheWholeSaleOrNone)
{
    QStringList achados;
    // Kills one call later in each round, until a child gets through all its calls; that last
    // round is kept as well.
    for (int chamada = 1, morreu = true; morreu; ++chamada) {
        const QString off = novaPasta();
        BaseOffLine base(off);
        prepara(base);
        morreu = morreNaChamada(chamada, [&] {
            salva(base);
            base.FechaTabelasDbf();
        });
        // The next start is killed as well, while it recovers.
        morreNaChamada(chamada, [&] { reaberta(off); });
        achados << reaberta(off);
    }
    EXPECT_GT(achados.size(), 15);
    // unique joins only equal neighbours, so the result also proves the order: antes, antes,
    // depois gives two entries, but antes, depois, antes would give three and fail.
    achados.erase(std::unique(achados.begin(), achados.end()), achados.end());
    EXPECT_THAT(achados, testing::ElementsAre(antes, depois));
}

TEST_F(FalhasDeDisco, APowerCutLosesNoSaleThatWasReportedSaved)
{
    const QString off = novaPasta();
    BaseOffLine base(off);
    prepara(base);
    base.GravaTabelasDbf();

    // At a cut, each file is either as it was last synced or as it was last written.
    Arquivos sincronizados = fotografa(off);
    std::vector<std::pair<Arquivos, bool>> cortes;
    bool salvou = false;
    // The fixed seed makes a failing mixture come back on the next run.
    QRandomGenerator sorteio(1);
    const auto corta = [&] {
        cortes.emplace_back(sincronizados, salvou);
        for (int vez = 0; vez < 4; ++vez) {
            Arquivos mistura = fotografa(off);
            for (const QString& nome : mistura.keys()) {
                // A file that was never synced has no entry in sincronizados and comes out empty.
                if (sorteio.bounded(2))
                    mistura[nome] = sincronizados[nome];
            }
            cortes.emplace_back(mistura, salvou);
        }
    };
    {
        const DiscoVigiado disco([&](const DiscoVigiado::Chamada& chamada) {
            // The cut comes before the sync is recorded, so the state in which that sync never
            // happened is tried too.
            corta();
            if (chamada.sincroniza)
                sincronizados[QFileInfo(chamada.arquivo).fileName()] = LeArquivo(chamada.arquivo);
            return 0;
        });
        salva(base);
        // From here on the sale counts as reported, and a cut that brings back antes is a failure.
        salvou = true;
        corta();
        base.FechaTabelasDbf();
        corta();
    }
    for (const auto& [arquivos, jaSalva] : cortes)
        EXPECT_THAT(reaberta(novaPasta(arquivos)), AnyOf(depois, jaSalva ? depois : antes));
}

TEST_F(FalhasDeDisco, AFullDiskIsAnErrorThatLeavesTheEarlierRows)
{
    int recusadas = 0;
    for (int chamada = 1; chamada <= 20; ++chamada) {
        SCOPED_TRACE(chamada);
        const QString off = novaPasta();
        BaseOffLine base(off);
        prepara(base);
        bool salvou = false;
        {
            // Just one call fails: the counter then goes below zero, so whatever salva does to
            // undo its work finds room again.
            const DiscoVigiado disco([faltam = chamada](const auto&) mutable { return --faltam == 0 ? ENOSPC : 0; });
            salvou = Protege([&] { salva(base); });
        }
        // The files and the open base are checked apart, since rows kept in memory could differ
        // from those on disk.
        EXPECT_EQ(reaberta(novaPasta(fotografa(off))), salvou ? depois : antes);
        EXPECT_EQ(resumo(base), salvou ? depois : antes);
        if (!salvou) {
            ++recusadas;
            EXPECT_THAT(operador.mensagens.last(), Contem("o disco está cheio"));
            // The same base must accept the sale again after the refusal, without leaving anything
            // twice.
            salva(base);
            EXPECT_EQ(reaberta(off), depois);
        }
    }
    EXPECT_GE(recusadas, 4);
}

TEST_F(FalhasDeDisco, ATornEndOrAWrongCountIsRepairedAndWorseIsLeftAlone)
{
    BaseOffLine modelo(novaPasta());
    prepara(modelo);
    modelo.FechaTabelasDbf();
    const QByteArray inteiro = LeArquivo(modelo.caminho() + "itens.dbf");
    // A DBF header holds its own length in bytes 8 and 9, low byte first; the first row starts
    // there.
    const int cabecalho = qFromLittleEndian<quint16>(inteiro.data() + 8);
    const auto com = [&](int posicao, char byte) { return QByteArray(inteiro).replace(posicao, 1, &byte, 1); };

    // Each file comes with the number of its three rows that must survive. Bytes 4 to 7 are the
    // row count, so com(4, 1) claims one row and com(7, '\x7F') over two thousand million, yet all
    // three must be found.
    const std::pair<QByteArray, int> reparaveis[] = {
        {inteiro.chopped(1), 3},
        {inteiro.chopped(50), 2},
        {com(4, 1), 3},
        {com(7, '\x7F'), 3},
        {inteiro + QByteArray(5000, '\0'), 3},
        {inteiro.left(cabecalho), 0},
        {com(28, 1), 3},
    };
    for (const auto& [bytes, linhas] : reparaveis) {
        BaseOffLine base(novaPasta({{"itens.dbf", bytes}}));
        // The new row must land right after the surviving ones, hence linhas + 1 below.
        base.itens.inclui({.nvenda = 7});
        EXPECT_EQ(base.itens.todas().size(), linhas + 1);
        const QByteArray reparado = LeArquivo(base.caminho() + "itens.dbf");
        EXPECT_NO_THROW(FormatoDbf::confere("itens", ItemDbf::colunas(), reparado));
        EXPECT_EQ(reparado[28], 0);
    }

    // Here the layout itself is in doubt: no header, a short file, another row length (byte 10),
    // another type for the first column (byte 43), or a first row whose deletion mark is neither a
    // space nor an asterisk. The file must then stay as it was, byte for byte.
    for (const QByteArray& bytes : {QByteArray(), inteiro.left(100), com(10, 1), com(43, 'C'), com(cabecalho, '\0')}) {
        BaseOffLine base(novaPasta({{"itens.dbf", bytes}}));
        EXPECT_THAT(falhaDe([&] { base.itens.inclui({}); }), Contem("\"itens.dbf\" está danificada"));
        EXPECT_EQ(LeArquivo(base.caminho() + "itens.dbf"), bytes);
    }
}

TEST_F(FalhasDeDisco, NoTruncatedOrGarbledFileCrashesIt)
{
    BaseOffLine modelo(novaPasta());
    prepara(modelo);
    const Arquivos comDiario = fotografa(modelo.caminho());
    QRandomGenerator sorteio(1);
    for (int vez = 0; vez < 200; ++vez) {
        Arquivos arquivos = comDiario;
        // Three rounds in four empty the journal, so that the damage is met in the tables without
        // its help.
        if (vez % 4 != 0)
            arquivos["diario.jnl"].clear();
        const QString nome = arquivos.keys().at(sorteio.bounded(arquivos.size()));
        QByteArray& bytes = arquivos[nome];
        if (vez % 3 == 0)
            bytes.truncate(sorteio.bounded(bytes.size() + 1));
        // The rounds go in threes: one only truncates, one changes two bytes and one changes four.
        // The last byte changed falls within the first 64, where a table has its header.
        for (int i = vez % 3 * 2; i > 0 && !bytes.isEmpty(); --i)
            bytes[sorteio.bounded(i == 1 ? std::min<qsizetype>(64, bytes.size()) : bytes.size())] =
                char(sorteio.generate());
        // TabelaDanificada is the one accepted way to fail; another exception fails the test.
        try {
            BaseOffLine base(novaPasta(arquivos));
            resumo(base);
            salva(base);
            base.movpdv.compacta();
            FormatoDbf::confere("itens", ItemDbf::colunas(), bytes);
        } catch (const TabelaDanificada&) {
        }
    }
}

} // namespace
