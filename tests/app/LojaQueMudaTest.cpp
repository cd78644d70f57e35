/*
 * Takes commands out of the manual's sections, runs them against a shop with a database of its
 * own, and checks what they left in tables, files and settings. A test picks its commands by
 * section title and by a piece of their text, so a change to the manual's wording can break it as
 * much as a change to the program. Where a command names a folder, a database or a server of the
 * manual's shop, the test may first put its own in that place. The spreadsheet tests also feed
 * wrong files, and check the complaints and that the data stayed as it was.
 */
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Filial.h"
#include "nfce/ConfiguracaoNFCe.h"
#include "platform/Arquivos.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "products/cadastro/CodigosDeBarras.h"

#include <QDate>

using testing::ElementsAre;

namespace {

/// A shop that trades already, and its technician, who gives the manual's commands as they stand there.
class LojaQueMuda : public TesteNoBalcao {
protected:
    void SetUp() override
    {
        // The folder must be there and in use before init runs. The host comes from cabo, so that
        // a test can cut the connection later on.
        CriaPasta(pastaDo(1));
        usaPasta(1);
        admin({"init", "--host", cabo.endereco().servidor, "--database", endereco.nome, "--store", "1"});
    }

    // An empty list fails here, for a filter that no longer matches the manual would otherwise
    // pass without running anything. A failed assertion leaves roda alone: the test that called it
    // goes on.
    void roda(const QStringList& comandos)
    {
        ASSERT_FALSE(comandos.isEmpty());
        const Execucao execucao = executaDoManual(comandos, pasta);
        ASSERT_EQ(execucao.codigo, 0) << execucao.erros.toStdString();
    }

    /// What a section has `cron` run.
    static QStringList agendado(const QString& secao)
    {
        // Matches a minute, an hour field such as "8-20", three asterisks and then two spaces; the
        // rest of the line is the command.
        static const QRegularExpression linha(R"(\n *\d+ [\d*-]+ \* \* \*  (.+))");
        QStringList lidos;
        for (const auto& achado : linha.globalMatch(SecaoDoManual(secao)))
            lidos << achado.captured(1).replace("\\%", "%");
        return lidos;
    }
};

} // namespace

TEST_F(LojaQueMuda, ANewRateAndANewAddressReachTheNotes)
{
    const QStringList mudancas = comandos("Quando a loja muda");
    roda(mudancas.filter(QRegularExpression("aliquota|ufdestino")));
    // Three values of estado are asked for and MG alone may still be at 18, so the new rate has to
    // reach the other two and spare that one.
    EXPECT_THAT(linhas("SELECT estado FROM aliquota WHERE valor = 18 AND estado IN ('', 'SP', 'MG')"),
                ElementsAre("MG"));
    EXPECT_THAT(linhas("SELECT ufdestino FROM sys_icmsinteruf WHERE uforigem = 'SP' AND aliquota = 20"),
                ElementsAre("SP"));

    roda(mudancas.filter("MERCADO MODELO"));
    const auto loja = CarregaFilial(banco, 1);
    EXPECT_EQ(loja->nome, "MERCADO MODELO LTDA");
    EXPECT_EQ(loja->endereco, "RUA DAS ACACIAS");
    EXPECT_EQ(loja->cidade.nome, "CAMPINAS");

    roda(mudancas.filter(QRegularExpression("enquadfisco|cst1")));
    // Loaded afresh, because loja was filled before these commands ran.
    EXPECT_EQ(CarregaFilial(banco, 1)->enquadFisco, 3);
}

TEST_F(LojaQueMuda, InTheNormalRegimeRiceGoesOutAtTheRateThatThePageGivesIt)
{
    // A rate that the page's command has to replace: the note must show 1.74, which is 7% of
    // 24.90, whereas 35% would give about 8.7.
    banco.executaRoteiro("UPDATE estoque SET venda = 24.90, aliquota = 35 WHERE codncm LIKE '1006%'");
    roda(comandos("3. Produtos, clientes e cadastros").filter("natrecpiscof"));
    instalaComNFCe(1, Operadora::Discado);
    // Without a running till the steps below would have nothing to type into, so a fatal failure
    // in liga ends the test too.
    ASSERT_NO_FATAL_FAILURE(liga(1));
    confirmara<TFormAbertura>("100");
    menu("mAbertura");
    vendeEmDinheiro(linhas("SELECT min(codigo) FROM estoque WHERE codncm LIKE '1006%'").first() + '\n');
    EXPECT_THAT(sefaz.notas().value(0).xml, testing::AllOf(Contem("<CST>00</CST>"), Contem("<vICMS>1.74</vICMS>")));
}

TEST_F(LojaQueMuda, TheTableOfApproximateTaxesIsLoadedFromItsFile)
{
    GravaArquivo(pasta + "ibpt.sql", LeArquivo(DoManual("manual/loja/ibpt.sql")));
    // Written in Latin-1, byte by byte. Some literals are cut right after an escape because the
    // next letter, "a" or "c", is a hexadecimal digit and would be read as part of it. The rows
    // also try an unpaired quote in a description, decimal commas, an exception (ex 01) and the
    // types 1 and 2.
    GravaArquivo(pasta + "IBPTax.csv",
                 "codigo;ex;tipo;descricao;nacionalfederal;importadosfederal;estadual;municipal;vigenciainicio\r\n"
                 "01012100;;0;Cavalos 1/2\" de ra\xe7"
                 "a pura;13.45;15.45;18.00;0.00;01/01/2027\r\n"
                 "01012100;01;0;Exce\xe7\xe3o;1.00;2.00;18.00;0.00;01/01/2027\r\n"
                 "22030000;;0;Cervejas de malte;36,20;44,10;25.00;0.00;01/01/2027\r\n"
                 "0107;;2;Suporte t\xe9"
                 "cnico;13.45;15.45;0.00;4.00;01/01/2027\r\n"
                 "101011000;;1;Servi\xe7os de constru\xe7\xe3o;13.45;15.45;0.00;3.00;01/01/2027\r\n");
    const QStringList carga = comandos("9. Publicar e vender").filter("ibpt.sql");
    const auto carregada = [&] { return linhas("SELECT * FROM ibpt_ncm ORDER BY ncm"); };
    // The federal rate plus the state and municipal ones: 13.45 + 18.00 + 0.00 = 31.45 for
    // national goods and 15.45 + 18.00 = 33.45 for imported ones. The exception and the rows of
    // types 1 and 2 stay out.
    const auto taxas =
        ElementsAre("01012100|Cavalos 1/2\" de raça pura|31.45|33.45", "22030000|Cervejas de malte|61.2|69.1");
    roda(carga);
    EXPECT_THAT(carregada(), taxas);

    // A web page saved under the name of the table must be refused, and the rates loaded before
    // must survive it.
    GravaArquivo(pasta + "IBPTax.csv", "<html>\r\n");
    EXPECT_THAT(executaDoManual(carga, pasta).erros, Contem("nada foi carregado"));
    EXPECT_THAT(carregada(), taxas);
}

TEST_F(LojaQueMuda, LaterProductsAreLoadedByThemselves)
{
    for (const char* arquivo : {"ler.sql", "planilhas.sql", "produtos.sql"})
        GravaArquivo(pasta + arquivo, LeArquivo(DoManual("manual/loja/") + arquivo));
    // The manual's own title line, so that the bad rows further down follow the columns as the
    // manual gives them.
    const QString titulos = LeLinhas(DoManual("manual/loja/produtos.csv")).first();
    const QStringList carga = comandos("Planilhas de depois").filter("produtos.sql");
    const auto produtos = [&] { return linhas("SELECT codigo, nome, venda FROM estoque WHERE codigo > 9000"); };
    // GravaLinhas writes as Windows does.
    GravaLinhas(pasta + "produtos.csv", {"NOME;Código; Venda ;NCM;Icms;PIS/COFINS", "CALÇA;9001;69,90;61091000;T;2"});
    roda(carga);
    EXPECT_THAT(produtos(), ElementsAre("9001|CALÇA|69.9"));

    // Each row breaks at least one rule, and the second 9002 C breaks two besides repeating the
    // code: its subgroup and its barcode. A name of one space counts as blank, just as an empty
    // one does.
    GravaLinhas(pasta + "produtos.csv",
                {titulos, "9001;A;UN;1;1;2;61091000;;T;;2;", "9002;B;UN;1;1;2;61091000;;T;;2;",
                 "9002;C;UN;99;1;2;61091000;;T;;2;F000KE0P06", ";D;UN;0;1;2;61091000;;T;;2;",
                 "9003; ;UN;1;1;2;61091000;;T;;2;", "9004;;UN;1;1;2;61091000;;T;;2;"});
    const Execucao recusada = executaDoManual(carga, pasta);
    EXPECT_NE(recusada.codigo, 0);
    for (const char* queixa : {"9001 A: já há um produto com este codigo", "9002 B: outra linha tem o mesmo codigo",
                               "9002 C: não há o subgrupo 99", "9002 C: não é código de barras: F000KE0P06",
                               "D: codigo está em branco", "9003: nome está em branco", "9004: nome está em branco"})
        EXPECT_THAT(recusada.erros, Contem(queixa));
    // Still the one product of the first load: nothing from the refused sheet got in.
    EXPECT_THAT(produtos(), testing::SizeIs(1));
}

TEST_F(LojaQueMuda, ANewPriceComesFromTheColumnThatIsCalledSo)
{
    for (const char* arquivo : {"ler.sql", "planilhas.sql", "precos.sql"})
        GravaArquivo(pasta + arquivo, LeArquivo(DoManual("manual/loja/") + arquivo));
    const QStringList carga = comandos("Planilhas de depois").filter("precos.sql");
    // The sheets that pass have titles in any order, quoted fields, a blank line on top, or no
    // titles but the full twelve columns. "preco" passes for the price where ncm is the seventh
    // column, as in the sheet without titles, and is refused where margem pushes ncm to the
    // eighth. An unquoted 10,90 between commas splits in two, which leaves 90 without a column.
    const struct {
        QByteArray arquivo;
        QString queixa = ""; ///< Empty where the price becomes 10,90.
    } casos[] = {
        {"codigo;venda\n1;10,90\n"},
        {"codigo;nome;unidade;custo;venda;margem\n1;CAFE;UN;7,00;10,90;55\n"},
        {"\xef\xbb\xbf\"VENDA\",\"C\xc3\x93"
         "DIGO\"\r\n\"10,90\",\"1\"\r\n"},
        {";;\r\nCodigo ;Venda;\r\n1;10.90;\r\n"},
        {"1;CAFE;UN;1;7,00;10,90;09012100;;T;;2;\n"},
        {"codigo;produto;un;grupo;compra;preco;ncm;cest;icms;aliquota;piscofins;ean\n1;CAFE;UN;1;7,00;10,90;;;T;;2;\n"},
        {"codigo;preco\n1;10,90\n", "Tem 2 coluna(s). Faltam: venda. Desconhecidas: preco"},
        {"codigo;nome;un;grupo;custo;margem;preco;ncm;cest;icms;aliquota;ean\n1;CAFE;UN;1;7,00;55;10,90;;;T;;\n",
         "Desconhecidas: un, grupo, margem, preco, ean"},
        {"codigo;nome;unidade;subgrupo;custo;margem;ncm;cest;icms;aliquota;piscofins;codigo_de_barras;preco\n"
         "1;CAFE;UN;1;7,00;55;;;T;;2;;10,90\n",
         "Faltam: venda. Desconhecidas: margem, preco"},
        {"codigo;nome\n1;10,90\n", "Tem 2 coluna(s). Faltam: venda\n"},
        {"codigo;venda;Venda\n1;10,90;55\n", "Repetidas: venda"},
        {"codigo,venda\n1,10,90\n", "1: não há coluna para 90"},
        {"1;10,90\n", "Tem 2 coluna(s) de 12, e nenhum título. Dê os títulos na primeira linha: codigo, nome, unidade"},
        {"1;CAFE;UN;7,00;10,90;55\n", "Tem 6 coluna(s) de 12"},
    };
    const char* produto = "SELECT custo, nome, venda FROM estoque WHERE codigo = 1";
    for (const auto& [arquivo, queixa] : casos) {
        SCOPED_TRACE(arquivo.constData());
        // Put back before each case, so that a price left by one cannot make the next one pass.
        banco.ExecutaSQL("UPDATE estoque SET custo = 6.5, nome = 'CAFE TORRADO', venda = 12 WHERE codigo = 1");
        GravaArquivo(pasta + "produtos.csv", arquivo);
        const Execucao execucao = executaDoManual(carga, pasta);
        // The exit code must agree with the table: zero where no complaint is expected, anything
        // else where one is.
        EXPECT_EQ(execucao.codigo == 0, queixa.isEmpty()) << execucao.erros.toStdString();
        EXPECT_THAT(execucao.erros, Contem(queixa));
        // Cost and name stay at 6.5 and CAFE TORRADO even where the sheet brings 7,00 and CAFE:
        // this load touches the price alone. A refused sheet leaves the price at 12.
        EXPECT_THAT(linhas(produto), ElementsAre(queixa.isEmpty() ? "6.5|CAFE TORRADO|10.9" : "6.5|CAFE TORRADO|12"));
    }
}

TEST_F(LojaQueMuda, EachMonthHasItsRateOfIcmsCredit)
{
    const QStringList taxa = comandos("3. Produtos, clientes e cadastros").filter("fc_paramsimples");
    roda(taxa);
    // replaceInStrings changes the list in place, hence the copy. The second run must take the
    // place of the first, since one row is expected, with 1.36.
    roda(QStringList(taxa).replaceInStrings("1.25", "1.36"));
    EXPECT_THAT(linhas("SELECT * FROM fc_paramsimples"), ElementsAre("1|1.36"));
}

TEST_F(LojaQueMuda, TheSameLineGivesEachTillASeriesOfItsOwn)
{
    const QStringList producao =
        comandos("6. A NFC-e").filter("Producao") + comandos("Mais um caixa").filter("Producao");
    // One command from each section. The six series expected at the end count on it.
    ASSERT_EQ(producao.size(), 2);
    QStringList series;
    // The series is 10 plus the number of the till: 11, 18 and 20. The zeros in front are there on
    // purpose: read as octal, 08 would be no number at all and 010 would be 8, which would give
    // two tills series 18.
    for (const QByteArray caixa : {"1", "08", "010"}) {
        const QString pastaDele = pastaDo(caixa.toInt());
        CriaPasta(pastaDele);
        usaPasta(caixa.toInt());
        GravaArquivo(pastaDele + "prn_conf.ini",
                     LeArquivo(DoManual("manual/loja/prn_conf.ini")).replace("NCAIXA=1", "NCAIXA=" + caixa));
        // Run one at a time, so that the series is read after each and both commands are seen to
        // give the same one.
        for (const QString& comando : producao) {
            EXPECT_EQ(executaDoManual({comando}, pastaDele).codigo, 0);
            series << LeNfceIni("Serie");
        }
    }
    EXPECT_THAT(series, ElementsAre("11", "11", "18", "18", "20", "20"));
}

TEST_F(LojaQueMuda, ABackupThatFindsNoServerLeavesTheLastOne)
{
    roda((agendado("9. Publicar e vender") + agendado("Uma segunda loja"))
             .replaceInStrings("/home/caixa/pdv", pastaDo(1)));

    const QString secao = "O backup de cada hora";
    const QStringList agenda = agendado(secao).replaceInStrings("/mnt/pdv", pastaDo(1));
    // The first scheduled line makes the copy over the network; the others wait until further
    // down.
    const QStringList copia = agenda.mid(0, 1);
    roda(comandos(secao).filter("mkdir"));
    roda(copia);
    const QStringList copias = ListaArquivos(pasta + "copias", "*");
    // One file for each day of the week, from 1 on Monday to 7 on Sunday, so a new copy takes the
    // place of last week's.
    ASSERT_THAT(copias, ElementsAre(Contem(QString("pdv-%1.backup").arg(QDate::currentDate().dayOfWeek()))));
    const QByteArray boa = LeArquivo(copias.first());
    EXPECT_FALSE(boa.isEmpty());

    // With the cable cut the command must fail and yet leave the good copy as it was, byte for
    // byte.
    cabo.fica(CaboDeRede::Estado::Cortado);
    EXPECT_NE(executaDoManual(copia, pasta).codigo, 0);
    EXPECT_EQ(LeArquivo(copias.first()), boa);
    EXPECT_THAT(executaDoManual(comandos(secao).filter("ls -lt"), pasta).saida,
                Contem(copias.first().section(u'/', -1)));
    cabo.fica(CaboDeRede::Estado::Ligado);

    // A shop of one machine, and the notes.
    deleteFile2(copias.first());
    roda(agenda.mid(1)
             .replaceInStrings("/media/caixa/COPIAS", pasta + "copias")
             .replaceInStrings("localhost", "192.168.0.10"));
    EXPECT_THAT(ListaArquivos(pasta + "copias", "*", Subpastas::Sim),
                testing::AllOf(testing::Contains(copias.first()), testing::Contains(Contem("/config.ini"))));

    // Made beforehand for the clean-up that follows, as roda takes a nonzero exit code for a
    // failure.
    for (const char* antiga : {"NFC-e/Log", "NFC-e/XmlDestinatario/transferidos"})
        CriaPasta(pasta + antiga);
    roda(comandos(secao).filter("-delete"));

    // It fills an empty database, and no other.
    const QString nova = endereco.nome + "_nova";
    // template0 holds none of the objects that may have been added to template1, so the restore
    // starts from an empty database.
    banco.executaRoteiro("CREATE DATABASE " + nova + " TEMPLATE template0");
    const QStringList volta =
        comandos("Carregar um backup")
            .filter("pg_restore")
            .replaceInStrings("--dbname pdv pdv-1.backup", "--dbname " + nova + u' ' + copias.first());
    roda(volta);
    // The same command again, now that the database is filled: it has to fail, and the count below
    // shows that the barcodes were not doubled.
    EXPECT_NE(executaDoManual(volta, pasta).codigo, 0);
    const Sql codigosDeBarras("SELECT count(*) FROM estcod");
    EXPECT_EQ(Banco({.nome = nova}).escalar(codigosDeBarras).inteiro(), banco.escalar(codigosDeBarras).inteiro());
    // FORCE ends sessions that are still connected, which would otherwise keep the database from
    // being dropped.
    banco.executaRoteiro("DROP DATABASE " + nova + " (FORCE)");
}

TEST_F(LojaQueMuda, ARestoredServerGivesOutNoNumberThatWasUsed)
{
    // Taken before the restore steps, as the number that must not come out again.
    const int dav = PegaProximoNumero(banco, "DAVPRE");
    const QStringList passos = comandos("Carregar um backup");
    // Given an expression, indexOf wants the whole string to match, hence the ".*". The slice runs
    // from the first psql through publish: with indexes 3 and 6 it takes 6 + 1 - 3 = 4 commands.
    const qsizetype primeiro = passos.indexOf(QRegularExpression("^psql .*"));
    const QStringList ultimos = passos.mid(primeiro, passos.indexOf("./pdv-admin publish") + 1 - primeiro);
    roda(ultimos);
    EXPECT_EQ(PegaProximoNumero(banco, "NF_1"), 1235);
    // The next number would have been dav + 1, so the steps skip 500 that may have been used after
    // the backup was made.
    EXPECT_EQ(PegaProximoNumero(banco, "DAVPRE"), dav + 501);

    // Nor when its technician forgot that he had given them.
    roda(ultimos);
    // The command that sets the first number is given once more. The counter must go on to 1236,
    // for going back would hand out 1235 twice.
    roda(comandos("3. Produtos, clientes e cadastros").filter("NF_1"));
    EXPECT_EQ(PegaProximoNumero(banco, "NF_1"), 1236);
}

TEST_F(LojaQueMuda, TheServerIsToldToNameTheMachineOfEachFailure)
{
    roda(comandos("1. O servidor")
             .filter("log_line_prefix")
             .replaceInStrings("sudo -u postgres psql", "psql -h 192.168.0.10 -U pdv " + endereco.nome));
    // pg_file_settings shows what the configuration files say, without a reload. The escaped
    // percent sign makes LIKE look for a literal "%h", the client's host, and the nothing after
    // the bar means that the server found no error in the line.
    EXPECT_THAT(linhas("SELECT setting LIKE '%\\%h%', error FROM pg_file_settings WHERE name = 'log_line_prefix'"),
                ElementsAre("t|"));
    // ALTER SYSTEM writes to the whole server's configuration, which outlives this test's
    // database.
    banco.ExecutaSQL("ALTER SYSTEM RESET log_line_prefix");
}

TEST_F(LojaQueMuda, WhatTheAccountantCorrectedAndAFurtherBarcodeComeFromTheirFiles)
{
    for (const char* arquivo : {"ler.sql", "planilhas.sql", "tributos.sql", "codigos.sql"})
        GravaArquivo(pasta + arquivo, LeArquivo(DoManual("manual/loja/") + arquivo));
    // Writes the sheet, runs the load and hands back its error output, which is empty when nothing
    // was refused. The parameter linhas hides the method of that name inside.
    const auto carrega = [&](const char* planilha, const QByteArray& linhas, const char* roteiro) {
        GravaArquivo(pasta + planilha, linhas);
        return executaDoManual(comandos("Planilhas de depois").filter(roteiro), pasta).erros;
    };
    const QByteArray titulos = "codigo;nome;ncm;cest;icms;piscofins;descricao\n";
    // Product 9999 collects four complaints at once, while the good row of CAFE must not be
    // mentioned.
    EXPECT_THAT(carrega("produtos.csv", titulos + "1;CAFE;9012100;;T;2;\n9999;X;1;1;X;;\n", "tributos.sql"),
                testing::AllOf(Contem("9999 X: produto não cadastrado"), Contem("9999 X: ncm sem 8"),
                               Contem("9999 X: icms"), Contem("9999 X: a tabela"), testing::Not(Contem("CAFE"))));
    // The ncm has seven digits, as when a spreadsheet drops the zero in front: 9012100 must be
    // stored as 09012100, and the small f as F.
    EXPECT_EQ(carrega("produtos.csv", titulos + "1;CAFE;9012100;1709600;f;4;MONOFASICO\n", "tributos.sql"), "");
    EXPECT_THAT(linhas("SELECT codncm, codcest, icms_sai, piscof FROM estoque WHERE codigo = 1"),
                ElementsAre("09012100|1709600|F|4"));

    // Six rows, one fault in each: unknown product, repeated barcode, invalid barcode, unit
    // without a factor, no barcode, factor without a unit.
    EXPECT_THAT(carrega("codigos.csv",
                        "codigo;codigo_de_barras;unidade;fator;referencia\n9999;;;;A1\n1;7899900000035;;;\n1;12;;;\n"
                        "1;17899900000094;CX;;\n1;;CX;12;\n1;17899900000995;;12;\n",
                        "codigos.sql"),
                testing::AllOf(Contem("9999 A1: produto não"), Contem("7899900000035: código de barras repetido"),
                               Contem("1 12: código de barras inválido"), Contem("17899900000094: fator"),
                               Contem("1: falta o código de barras"), Contem("17899900000995: falta a unidade")));
    EXPECT_EQ(carrega("codigos.csv",
                      "codigo;codigo_de_barras;unidade;fator;referencia\n1;17899900000995;cx;12;40.421-702\n",
                      "codigos.sql"),
              "");
    EXPECT_THAT(
        linhas(
            "SELECT estcod.un, fator, codaux1, codaux2 FROM estcod JOIN estoque USING (codigo) WHERE ean LIKE '%0995'"),
        ElementsAre("CX|12|40.421-702|40421702"));
}

TEST_F(LojaQueMuda, EachStatementOfThePagesRunsAndWrongPricesComeBack)
{
    // The right-hand sides of an UPDATE see the old row, so ultvenda receives the price from
    // before the 10. One of the page's statements has to bring it back.
    banco.executaRoteiro(
        "UPDATE estoque SET ultvenda = venda, venda = 10, dtultvnd = '2027-03-03 14:05:31' WHERE codigo = 1");
    const QStringList certo = linhas("SELECT ultvenda FROM estoque WHERE codigo = 1");
    int comandos = 0;
    // The piece before the first fence is dropped, and each of the others is cut at its closing
    // fence. The blocks run in the page's order on the same database.
    for (const QString& bloco : QString::fromUtf8(LeArquivo(DoManual("manual/cuidar.md"))).split("```sql\n").mid(1)) {
        GravaArquivo(pasta + "bloco.sql", bloco.section("```", 0, 0).toUtf8());
        // Without ON_ERROR_STOP psql goes on after a failed statement of a file and still ends
        // with zero, so the check below would see nothing.
        const Execucao execucao =
            executaDoManual({"psql -h 192.168.0.10 -U pdv -v ON_ERROR_STOP=1 -f bloco.sql pdv"}, pasta);
        EXPECT_EQ(execucao.codigo, 0) << bloco.toStdString() << execucao.erros.toStdString();
        ++comandos;
    }
    // Guards against a loop that finds no blocks, or few, and passes for that reason.
    EXPECT_GT(comandos, 15);
    EXPECT_EQ(linhas("SELECT venda FROM estoque WHERE codigo = 1"), certo);
}

TEST_F(LojaQueMuda, EachCommandOfThePagesRuns)
{
    // Commands that start with pdv-admin or psql, with or without PDV_DIR set in front; other
    // shell lines are left out.
    static const QRegularExpression daLoja(R"(^(PDV_DIR=\S+ )?(\./pdv-admin|psql) )");
    // They have tests of their own, with the files, the store or the server that they need.
    static const QRegularExpression aParte(R"(init |certificate |\.sql|<<|BancoServidor|IdEstabelecimento)");
    GravaArquivo(pastaDo(1) + "prn_conf.ini", LeArquivo(DoManual("manual/loja/prn_conf.ini")));
    QStringList dados;
    for (const QString& pagina : ListaArquivos(DoManual("manual"), "*.md", Subpastas::Sim)) {
        for (const QString& secao : QString::fromUtf8(LeArquivo(pagina)).split("\n## ").mid(1)) {
            if (secao.contains("```sh"))
                dados << comandos(secao.section(u'\n', 0, 0)).filter(daLoja);
        }
    }
    dados.removeIf([](const QString& comando) { return comando.contains(aParte); });
    EXPECT_GT(dados.size(), 30);
    const QStringList etiquetas = comandos("3. Produtos, clientes e cadastros").filter("layouts");
    // Run from the manual's root instead of the till's folder, unlike the commands in the loop.
    EXPECT_EQ(executaDoManual(etiquetas, DoManual("")).codigo, 0);
    // One call for each command, so that a failure names its own. What one changes stays in place
    // for those after it.
    for (const QString& comando : dados.replaceInStrings("/mnt/pdv", pastaDo(1))) {
        const Execucao execucao = executaDoManual({comando}, pastaDo(1));
        EXPECT_EQ(execucao.codigo, 0) << comando.toStdString() << '\n' << execucao.erros.toStdString();
    }
    EXPECT_THAT(linhas("SELECT impressora FROM etiq_cad WHERE codigo = 4"), ElementsAre("LPT2"));
}

TEST_F(LojaQueMuda, GoodsWithoutABarcodeGetOneOfTheShopsOwn)
{
    GravaArquivo(pasta + "planilhas.sql", LeArquivo(DoManual("manual/loja/planilhas.sql")));
    // The barcodes of the other products, read before and after, to show that the command fills
    // the gap and leaves them as they were.
    const auto codigos = [&] { return linhas("SELECT codigo, ean FROM estcod WHERE codigo <> 1 ORDER BY ean"); };
    const QStringList dosOutros = codigos();
    banco.ExecutaSQL("DELETE FROM estcod WHERE codigo = 1");
    roda(comandos("Códigos de barras próprios"));
    EXPECT_THAT(linhas("SELECT ean FROM estcod WHERE codigo = 1"), ElementsAre(EanInterno(1)));
    EXPECT_EQ(codigos(), dosOutros);
}

TEST_F(LojaQueMuda, TheCashierHasAnIconAndASecondTillFindsTheServer)
{
    // HOME is moved into the test's folder, so that the icon does not land in the home of whoever
    // runs the tests. The export goes in the same call as the page's command, which has to see it.
    roda(QStringList{"export HOME='" + pasta + "'; cd '" + pastaDo(1) + "'"}
         + comandos("9. Publicar e vender").filter("applications"));
    EXPECT_THAT(QString(LeArquivo(pasta + ".local/share/applications/pdv.desktop")),
                Contem("\nExec=" + pastaDo(1) + "pdv\n"));
    roda(comandos("Mais um caixa").filter("BancoServidor"));
    EXPECT_EQ(LerConfig("BancoServidor"), "192.168.0.10");
    roda(comandos("Mudar um ajuste").replaceInStrings("/mnt/pdv", pastaDo(1)));
    // The setting was written by a command of its own, so it is loaded again before it is read.
    tConfig::Carrega();
    EXPECT_EQ(LerConfig("PdvDescMaxVnd"), "15");
}
