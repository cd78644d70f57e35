/*
 * Checks the package of tables that lets a till sell off-line: what it carries, how a till takes a
 * newly published one, and what happens when the package, the shared folder or a local table is
 * damaged. Most tests change a price on the server, publish, let the till check for news and then
 * read the price in its local base. The price of product 1 thus tells which package the till
 * holds, 10 being the one it starts with.
 */
#include "offline/Pacote.h"
#include "core/Configuracao.h"
#include "core/IniEmbaralhado.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "offline/FilialOffLine.h"
#include "offline/TabelasDoPacote.h"
#include "till_state/CadastrosDoCaixa.h"
#include "till_state/Manutencao.h"
#include "till_state/support/TesteComCaixa.h"

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

using testing::ElementsAre;

namespace {

/// Which of the looks for the shared folder's settings comes to nothing; 0 for none.
int olhadaPerdida = 0;

} // namespace

// Takes the place of the C library's function within the test program, so that one chosen look at
// the shared settings can fail. With olhadaPerdida at 3, the first two looks succeed, the third
// reports a missing file, and the counter is then 0, so later looks succeed again.
extern "C" int access(const char* caminho, int modo) noexcept
{
    // The order of the conditions matters: the counter goes down only for the settings' path, not
    // for other files.
    if (olhadaPerdida > 0 && std::string_view(caminho).ends_with("servidor/config.ini") && --olhadaPerdida == 0) {
        errno = ENOENT;
        return -1;
    }
    // Goes straight to the kernel, since calling access here would call this function again.
    return int(syscall(SYS_faccessat, AT_FDCWD, caminho, modo));
}

namespace {

class Pacote : public TesteComCaixa {
protected:
    // Gives the shared folder the till's own settings and makes it known through PATHSERVIDOR. The
    // variable outlives the test, but the constructor of Teste clears it for the next one.
    void compartilha()
    {
        ConfigIni(servidor).grava(ConfigIni(pasta).todos());
        qputenv("PATHSERVIDOR", servidor.toUtf8());
    }

    void publicaCafePor(Currency preco)
    {
        banco.ExecutaSQL("UPDATE estoque SET venda = $1 WHERE codigo = 1", {preco});
        publica();
    }

    // Reads the local base, not the server; value() throws if the package brought no such row.
    Currency precoDoCafe() { return base.estcod.localiza(&EstcodDbf::ean, "7899900000011").value().venda; }

    /// The unit's and the packages' rows, as "barcode x factor".
    QStringList codigosDe(int produto)
    {
        QStringList codigos;
        for (const auto& linha : base.estcod.onde(&EstcodDbf::codigo, produto))
            codigos << linha.ean + 'x' + linha.fatorean.texto(0);
        return codigos;
    }

    // Beside the program folder, inside the test's temporary folder, so it disappears along with
    // it.
    const QString servidor = pasta + "../servidor/";
    const QString publicado = servidor + "off/off.bkp";
};

TEST_F(Pacote, CarriesWhatSellingOffLineNeeds)
{
    // The token is set before store 2 is inserted, so that the two stores end with different ones.
    banco.executaRoteiro("INSERT INTO fc_ecf (codigo, serial) VALUES (7, 'ab123');"
                         "UPDATE cliente SET senha = repeat('h', 200) WHERE codigo = 1;"
                         "UPDATE filiais SET token_nfce = 'nosso';"
                         "INSERT INTO filiais (codigo, token_nfce) VALUES (2, 'alheio');"
                         "INSERT INTO estcod (codigo, ean, fator) VALUES (16, '555', 6), (1, 'F99', 1)");
    publica();

    const EstcodDbf azeite = base.estcod.localiza(&EstcodDbf::ean, "7899900000028").value();
    EXPECT_EQ(std::tuple(azeite.codigo, azeite.venda, azeite.cst, azeite.icms), std::tuple(2, 20_rs, "T", 18_rs));
    EXPECT_TRUE(azeite.ncm.size() == 8 && azeite.aliqpis > 0 && azeite.ibpt > 0 && azeite.descitem);
    // The code F99 was inserted for product 1 too, but it is not carried.
    EXPECT_THAT(codigosDe(1), ElementsAre("7899900000011x1"));
    EXPECT_THAT(codigosDe(8), ElementsAre("7899900000080x1", "17899900000087x12"));
    // Product 16 has no barcode for the unit, whose row is still carried with an empty one, as a
    // package of 6 exists.
    EXPECT_THAT(codigosDe(16), ElementsAre("x1", "555x6"));
    EXPECT_THAT(codigosDe(17), ElementsAre());
    EXPECT_EQ(base.ipromoc.localiza(&IpromocDbf::codprod, 11).value().promocv, 6.49_rs);
    // The 200 characters must arrive whole: a shortened hash would match no password.
    EXPECT_EQ(base.cliente.localiza(&ClienteDbf::codigo, 1).value().senha, QString(200, 'h'));
    // The last row is store 2, whose token must not reach this till; its own store's token is
    // checked below.
    EXPECT_EQ(base.filiais.ultima()->token_nfce, "");
    EXPECT_EQ(LerGravarOffLib2("ECF_ab123"), "7");
    for (const auto& tabela : TabelasDoPacote())
        EXPECT_EQ(std::ranges::count(base.tabelas(), tabela.nome, &ArquivoDbf::nome), 1) << qPrintable(tabela.nome);

    const tMdlFilial central = PegaFilialAtual();
    // From here on the store and the login come from the package, and they must equal what the
    // server gave.
    AtivaModoOffLine(caixa);
    const tMdlFilial loja = CarregaFilialOffLine(base, central.codigo).value();
    EXPECT_EQ(std::tuple(loja.cnpj, loja.cidade.ibge, loja.cidade.uf, loja.tokenNFCe),
              std::tuple(central.cnpj, central.cidade.ibge, central.cidade.uf, "nosso"));
    EXPECT_EQ(AutenticaUsuario(LojaDemonstracao::caixa, senhaDaLoja).nome, NomeUsuarioLogado());
    // The table holds the store's token, so other users of the machine may not read it.
    EXPECT_FALSE(QFileInfo(pasta + "off/filiais.dbf").permission(QFile::ReadOther));
}

TEST_F(Pacote, TheTillReadsTheSameRowsFromTheServerAsFromItsCopy)
{
    banco.executaRoteiro("INSERT INTO estsit VALUES (1, 'PRESENTE', 5), (2, 'AMASSADO', -5), (1, 'AMASSADO', -15);"
                         "UPDATE at_funario SET inativo = '1' WHERE codigo = 2");
    publica();
    const auto confere = [&](auto& copia, int codigo, size_t quantas) {
        // Sets the mode on each call, so the two readings in one EXPECT_EQ may run in either
        // order.
        const auto le = [&](Conexao modo, std::optional<int> so) {
            DefineStatusConexao(modo);
            QList<QByteArrayList> linhas;
            for (const auto& linha : LinhasDoCadastro(caixa, copia, so)) {
                linhas.emplace_back();
                // Values are compared as the bytes that the table would store, so differences of
                // type or padding between the two sources do not count.
                for (const ColunaDbf& coluna : copia.colunas())
                    linhas.last() << coluna.codifica(coluna.de(linha));
            }
            return linhas;
        };
        // Two empty readings would be equal as well, so the table must have more than one row.
        EXPECT_GT(le(Conexao::OnLine, {}).size(), 1) << qPrintable(copia.nome());
        EXPECT_EQ(le(Conexao::OnLine, {}), le(Conexao::OffLine, {})) << qPrintable(copia.nome());
        EXPECT_EQ(le(Conexao::OnLine, codigo).size(), quantas) << qPrintable(copia.nome());
        EXPECT_EQ(le(Conexao::OnLine, codigo), le(Conexao::OffLine, codigo)) << qPrintable(copia.nome());
    };
    confere(base.planove, 3, 1);
    // Employee 2 was made inactive above, so neither source may give the row.
    confere(base.funario, 2, 0);
    confere(base.clisegto, 1, 1);
    confere(base.estsit, 1, 2);
}

TEST_F(Pacote, TheIdleTillTakesEachPublishedPackageOnce)
{
    compartilha();
    publicaCafePor(11_rs);
    // Publishing alone does not change the till; it takes the package at its next check.
    EXPECT_EQ(precoDoCafe(), 10_rs);
    VerificaAtualizacaoOffLine(caixa);
    EXPECT_EQ(precoDoCafe(), 11_rs);
    EXPECT_EQ(LeVersaoOffLineLocal(), LeVersaoOffLineServidor());

    // With the earlier progress messages cleared, an empty list shows that the same package is not
    // loaded again.
    operador.andamentos.clear();
    VerificaAtualizacaoOffLine(caixa);
    EXPECT_THAT(operador.andamentos, ElementsAre());

    // One that arrives from the head office is passed on to the shop's other tills.
    const QByteArray pacoteAntigo = LeArquivo(publicado), versaoAntiga = LeArquivo(servidor + "off/offlib.ini");
    CriaPasta(servidor + "exportSrv/Dropbox");
    publicaCafePor(12_rs);
    GravaArquivo(publicado, pacoteAntigo);
    GravaArquivo(servidor + "off/offlib.ini", versaoAntiga);
    VerificaAtualizacaoOffLine(caixa);
    EXPECT_EQ(precoDoCafe(), 12_rs);
    EXPECT_EQ(LeArquivo(publicado), LeArquivo(servidor + "exportSrv/Dropbox/off.bkp"));
    EXPECT_THAT(operador.mensagens, ElementsAre());
}

TEST_F(Pacote, AFolderLostForAMomentDoesNotGetTheTillsOldPackage)
{
    compartilha();
    // Each pass loses a different look at the settings, the first in pass 1 and the twelfth in
    // pass 12, with prices from 11 to 22 to tell the packages apart.
    for (int olhada = 1; olhada <= 12; ++olhada) {
        SCOPED_TRACE(olhada);
        publicaCafePor(10 + olhada);
        const QByteArray novo = LeArquivo(publicado);
        olhadaPerdida = olhada;
        VerificaAtualizacaoOffLine(caixa);
        // The check may look fewer times than olhada; without this reset, the loss would fall on a
        // later step.
        olhadaPerdida = 0;
        // A till that takes the folder for a new one might publish its own old package over the
        // new one.
        EXPECT_TRUE(LeArquivo(publicado) == novo);
        const EsperaPastaCompartilhada pedida;
        VerificaAtualizacaoOffLine(caixa);
        EXPECT_EQ(precoDoCafe(), 10 + olhada);
    }
}

TEST_F(Pacote, NeverReplacesTheTillsOwnTables)
{
    base.movpdv.abre();
    // Read before the row is added, so these bytes are a valid but empty table. If one replaced
    // the till's own, the row would be lost.
    const QByteArray semMovimento = LeArquivo(pasta + "off/movpdv.dbf");
    base.movpdv.inclui({.codigo = 1, .valor = 50_rs});
    compartilha();
    publicaCafePor(11_rs);
    ConteudoZip arquivos = LeZip(LeArquivo(publicado));
    // The name is tried in capitals and in small letters, and the same bytes also go in under a
    // subfolder.
    arquivos["MOVPDV.DBF"] = arquivos["movpdv.dbf"] = arquivos["x/cor.dbf"] = semMovimento;
    GravaArquivo(publicado, CompactaZip(arquivos));

    AtualizaBaseOffLine(caixa, false);
    // The new price shows that the rest of the package was taken, so the sale row was not kept
    // merely by refusing everything.
    EXPECT_EQ(precoDoCafe(), 11_rs);
    EXPECT_EQ(base.movpdv.quantidade(), 1);
}

TEST_F(Pacote, ADamagedOneChangesNothingAndIsReportedOnce)
{
    compartilha();
    publicaCafePor(11_rs);
    const QString versao = LeVersaoOffLineLocal();
    const QByteArray bom = LeArquivo(publicado);
    // Repacks the good package with one entry changed. The index creates an entry that is not
    // there, which is how the path outside the folder gets in.
    const auto com = [&](const QString& nome, const std::function<void(QByteArray&)>& estraga) {
        ConteudoZip arquivos = LeZip(bom);
        estraga(arquivos[nome]);
        return CompactaZip(arquivos);
    };
    // In order: an empty file, half a package, an archive without entries, an entry that points
    // outside the folder, a table 100 bytes short, and a table with one wrong byte near its end.
    const QByteArray estragados[] = {
        {},
        bom.left(bom.size() / 2),
        CompactaZip({}),
        com("../config.ini", [](QByteArray& bytes) { bytes = "x"; }),
        com("usuario.dbf", [](QByteArray& bytes) { bytes.chop(100); }),
        com("planove.dbf", [](QByteArray& bytes) { bytes[bytes.size() - 3] = 'x'; }),
    };
    for (const QByteArray& estragado : estragados) {
        GravaArquivo(publicado, estragado);
        operador.mensagens.clear();
        VerificaAtualizacaoOffLine(caixa);
        // The second check meets the same damaged package and must stay silent, so exactly one
        // message is expected.
        VerificaAtualizacaoOffLine(caixa);
        EXPECT_THAT(operador.mensagens, ElementsAre(Contem("Não foi possível atualizar")));
        EXPECT_EQ(precoDoCafe(), 10_rs);
        EXPECT_EQ(LeVersaoOffLineLocal(), versao);
    }

    // The fixed seed makes each run damage the same bytes, so a failure can be repeated.
    QRandomGenerator sorteio(1);
    for (int vez = 0; vez < 100; ++vez) {
        QByteArray estragado = bom;
        // Odd rounds hit the last 1200 bytes, where a zip keeps its directory, and even rounds hit
        // any byte. The package must therefore be at least 1200 bytes long.
        estragado[bom.size() - 1 - sorteio.bounded(vez % 2 ? 1200 : int(bom.size()))] = char(sorteio.generate());
        // Nothing is expected of the result: an altered byte may or may not be noticed, but
        // reading must end normally or with an error that Protege handles.
        Protege([&] { TabelasConferidas(estragado); });
    }

    // The refused packages must not keep the till from taking a good one afterwards.
    GravaArquivo(publicado, bom);
    VerificaAtualizacaoOffLine(caixa);
    EXPECT_EQ(precoDoCafe(), 11_rs);
}

TEST_F(Pacote, SuppliesADamagedReferenceTableButNoOtherIsOverwritten)
{
    GravaArquivo(pasta + "off/estcod.dbf", "lixo");
    GravaArquivo(pasta + "off/venda.dbf", "lixo");
    QFile::remove(pasta + "off/cor.dbf");
    // The removed table opens as an empty one, which by itself would look like a table without
    // rows.
    EXPECT_TRUE(base.cor.vazia());

    AtualizaBaseOffLine(caixa, true);
    // Reference tables can be supplied again from a package, while venda exists only on this till:
    // it is reported and its bytes are left as they are.
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("cor.dbf, estcod.dbf"), Contem("\"venda.dbf\" está danificada")));
    EXPECT_EQ(precoDoCafe(), 10_rs);
    EXPECT_FALSE(base.cor.vazia());
    EXPECT_EQ(LeArquivo(pasta + "off/venda.dbf"), "lixo");
}

} // namespace
