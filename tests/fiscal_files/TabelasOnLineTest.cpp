/*
 * Runs the refresh of the fiscal rules and the tax table against a local FTP server and a test
 * database. The fixture publishes a good set of files before each test. One test applies it and
 * reads back what was stored; the other publishes one bad file after another and at the end
 * compares the three tables with a copy taken after a good load.
 */
#include "fiscal_files/TabelasOnLine.h"

#include "core/Configuracao.h"
#include "fiscal_files/RegrasFiscais.h"
#include "platform/Arquivos.h"
#include "platform/Zip.h"
#include "support/ServidorLocal.h"
#include "support/TesteComLoja.h"

namespace {

QByteArray regras(const QStringList& linhas)
{
    QByteArray arquivo;
    for (const QString& linha : linhas)
        arquivo += EmbaralhaTexto(linha).toLatin1() + "\r\n";
    return arquivo;
}

class TabelasOnLine : public TesteComEsquema {
protected:
    TabelasOnLine()
    {
        // Capitals in a name, an empty line and fields padded with blanks must all be accepted,
        // while the script must not reach the temporary folder.
        publicaRegras({{"REGRA_W1.INI", regras({"00301020403", "", "99200000000"})},
                       {"Regra_w2.ini", regras({"51021949", " 102 102", "54051403 "})},
                       {"intruso.sh", "x"}});
        // NCM 1012100 comes twice and the later row must win, stored as 01012100 with its
        // description cut from 80 to 50 characters. The row with 1 in its third field is left out,
        // and an empty last rate becomes 0.
        publicaIbpt({"codigo;ex;tabela;descricao;nac;imp", "1012100;;0;antiga;1;1", "101011000;;1;serviço;9;9", "",
                     "1012100;;0;" + QString(80, u'ç') + ";26.75;31.4;extra", "22030000;;0;\"Cerveja\", d'água;40.1;"});
    }

    void publicaRegras(const ConteudoZip& arquivos)
    {
        GravaArquivo(servidor.remoto("util/Regras_w.zip"), CompactaZip(arquivos));
    }
    void publicaIbpt(const QStringList& registros) { GravaLinhas(servidor.remoto("util/IBPTax.csv"), registros); }

    QStringList tabelas()
    {
        return linhas("SELECT * FROM ibpt_ncm ORDER BY 1") + linhas("SELECT * FROM fc_regraw1 ORDER BY 1")
            + linhas("SELECT * FROM fc_regraw2 ORDER BY 1");
    }

    ServidorFtp servidor;
};

} // namespace

TEST_F(TabelasOnLine, TheRefreshReplacesTheBuiltInRulesAndTheTaxTable)
{
    EXPECT_EQ(Escrit_CarregaRegras(banco).tipos.PegaRegistro("10").Tributo, 1);
    AtualizaTabelasOnLine(banco);

    EXPECT_TRUE(operador.mensagens.isEmpty());
    EXPECT_EQ(linhas("SELECT * FROM ibpt_ncm ORDER BY 1"),
              (QStringList{"01012100|" + QString(50, u'ç') + "|26.75|31.4", "22030000|\"Cerveja\", d'água|40.1|0"}));
    const RegrasFiscais recebidas = Escrit_CarregaRegras(banco);
    EXPECT_EQ(recebidas.tipos.PegaRegistro("00").CfopOutros, 403);
    // The row for 102 answers here, ahead of the one that sends 5102 to 1949.
    EXPECT_EQ(recebidas.cfops.PegaRegistro(5102).CfopDestino, 102);
    EXPECT_EQ(recebidas.cfops.PegaRegistro(5405).CfopDestino, 1403);
    EXPECT_THROW(recebidas.cfops.PegaRegistro(6405), Abortado);
    // Type 10 was there before the refresh, so the received rules replace the old ones and are not
    // merged with them.
    EXPECT_THROW(recebidas.tipos.PegaRegistro("10"), Abortado);
    EXPECT_FALSE(QFile::exists(PastaTemp() + "intruso.sh"));
}

TEST_F(TabelasOnLine, ABadDownloadIsReportedAndChangesNothing)
{
    AtualizaRegrasFiscais(banco);
    AtualizaTabelaIbpt(banco);
    const QStringList antes = tabelas();
    const auto falhaDasRegras = [&] { return falhaDe([&] { AtualizaRegrasFiscais(banco); }); };
    const auto falhaDoIbpt = [&] { return falhaDe([&] { AtualizaTabelaIbpt(banco); }); };

    const std::tuple<QString, QString, QString> casos[] = {
        {"20400990000", "01020102", "campo(s):\n   Tipo\n   Tributo\n   CFOP Tributado"},
        {"00100000000", "    0102", "    CFOP Origem: 0\n    CFOP Destino: 102\n--"},
        {"00100000000", "", "Regra_w2.ini recebido é inválido"},
        {"001ABCD0000", "01020102", "ABCD"},
    };
    for (const auto& [tipo, cfop, mensagem] : casos) {
        publicaRegras({{"Regra_w1.ini", regras({tipo})}, {"Regra_w2.ini", regras({cfop})}});
        EXPECT_THAT(falhaDasRegras(), Contem(mensagem));
    }
    publicaRegras({{"Regra_w1.ini", regras({"00100000000"})}, {"Regra_w2.ini", regras({"09990999"})}});
    // NOT VALID lets the constraint in despite the rows already stored, but new rows are refused,
    // so this failure comes while the rules are being written and must undo fc_regraw1 too.
    banco.ExecutaSQL("ALTER TABLE fc_regraw2 ADD CHECK (false) NOT VALID");
    EXPECT_THAT(falhaDasRegras(), Contem("fc_regraw2"));

    publicaIbpt({"<html>"});
    EXPECT_THAT(falhaDoIbpt(), Contem("nenhum NCM"));
    publicaIbpt({"1;;0;inteira;1;1", "2;;0;corta"});
    EXPECT_THAT(falhaDoIbpt(), Contem("NCM 00000002"));
    deleteFile2(servidor.remoto("util/IBPTax.csv"));
    EXPECT_THAT(falhaDoIbpt(), Contem("Falha ao receber conteúdo on-line."));
    servidor.para();
    operador.mensagens.clear();
    AtualizaTabelasOnLine(banco);
    // Failures are told to the operator here, not thrown: one message for each of the two
    // downloads.
    EXPECT_EQ(operador.mensagens.filter("Não foi possível acessar conteúdo on-line.").size(), 2);

    EXPECT_EQ(tabelas(), antes);
}
