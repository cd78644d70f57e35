/*
 * Checks how INI files are read and rewritten in place, including damaged ones and ones of mixed
 * encoding, and how files keep their permissions or refuse to be deleted.
 */
#include "platform/Ini.h"
#include "support/Teste.h"

#include <QFileInfo>

using Arquivos = Teste;

TEST_F(Arquivos, RewritingAnIniKeepsWhatItDidNotTouch)
{
    const QString arquivo = pasta + "prn_conf.ini";
    GravaArquivo(arquivo, "; caixa 1\n[Pdv]\nNCaixa = 1\nlixo\n\n[OUTROS]\nNCAIXA=7");

    LerGravarIni(arquivo, "pdv", "ncaixa", "2");
    // The line break must become a space, or "[logo]" would start a section of its own.
    LerGravarIni(arquivo, "pdv", "msg", "Até\n[logo]");
    LerGravarIni(arquivo, "nova", "a", "b=c");

    EXPECT_EQ(
        LeArquivo(arquivo),
        "; caixa 1\r\n[Pdv]\r\nNCaixa=2\r\nlixo\r\nMSG=At\xE9 [logo]\r\n\r\n[OUTROS]\r\nNCAIXA=7\r\n[NOVA]\r\nA=b=c\r\n");
    EXPECT_EQ(LerGravarIni(arquivo, "Nova", "a"), "b=c");
    EXPECT_EQ(LerGravarIni(pasta + "ausente.ini", "PDV", "NCAIXA"), "");
}

TEST_F(Arquivos, AnIniLineTypedInUtf8KeepsItsAccents)
{
    const QString arquivo = pasta + "config.ini";
    // The encoding has to be judged line by line: \xC3 followed by O is not valid UTF-8, so Loja
    // is Latin-1, while the path below it is UTF-8.
    GravaArquivo(arquivo, "[OUTROS]\r\nLoja=S\xC3O JO\xC3O\r\nPathOnLine=/mnt/Público\n");
    LerGravarIni(arquivo, "OUTROS", "A", "1");

    EXPECT_EQ(LerGravarIni(arquivo, "OUTROS", "PathOnLine"), "/mnt/Público");
    EXPECT_EQ(LerGravarIni(arquivo, "OUTROS", "Loja"), "SÃO JOÃO");
}

TEST_F(Arquivos, AGarbledIniStillKeepsWhatIsWrittenToIt)
{
    const QString arquivo = pasta + "prn_conf.ini";
    // The length is given because the list contains a zero byte, at which a plain C string would
    // end.
    const QByteArray sinais("[]=;\r\n \0\x81\xff", 10);
    QRandomGenerator sorteio(1);
    for (int vez = 0; vez < 100; ++vez) {
        QByteArray bytes = "[PDV]\r\nNCAIXA=1\r\nTEF=TRUE\r\n[NFCE]\r\nCOO=7\r\n";
        for (int dano = 0; dano < 4; ++dano)
            bytes[sorteio.bounded(bytes.size())] = sinais[sorteio.bounded(sinais.size())];
        GravaArquivo(arquivo, bytes.left(vez % 2 ? bytes.size() : sorteio.bounded(bytes.size())));
        // Damage may already have changed or emptied this value; what counts is that writing COO
        // leaves it as it was read.
        const QString caixa = LerGravarIni(arquivo, "PDV", "NCAIXA");

        LerGravarIni(arquivo, "NFCE", "COO", "8");
        EXPECT_EQ(LerGravarIni(arquivo, "NFCE", "COO"), "8") << vez;
        EXPECT_EQ(LerGravarIni(arquivo, "PDV", "NCAIXA"), caixa) << vez;
    }
}

TEST_F(Arquivos, ASecretStaysPrivateWhenRewritten)
{
    GravaArquivo(pasta + "senha", "a", Leitores::SoODono);
    // No readers are named this time, so the restriction must come from the file being replaced.
    GravaArquivo(pasta + "senha", "b");
    EXPECT_FALSE(QFileInfo(pasta + "senha").permissions() & (QFile::ReadGroup | QFile::ReadOther));
}

TEST_F(Arquivos, DeletingGivesUpAndSaysSo)
{
    deleteFile2(pasta + "ausente");
    // A folder that isn't empty can't be deleted as a file, whatever the rights of the user
    // running the tests.
    CriaPasta(pasta + "teimoso/dentro");
    EXPECT_THAT(falhaDe([&] { deleteFile2(pasta + "teimoso"); }), Contem("teimoso"));
}
