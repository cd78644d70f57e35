/*
 * Checks the digests against known values and the zip and gzip code against outside programs as
 * well as against itself. Python unpacks what CompactaZip writes and the gzip command what
 * CompactaGzip writes, so an error shared by our writer and reader would still show.
 */
#include "platform/Zip.h"

#include "platform/Arquivos.h"
#include "platform/Digest.h"
#include "support/Teste.h"

using Zip = Teste;

TEST(Digest, GivesThePublishedValues)
{
    EXPECT_EQ(Md5("abc").toHex(), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Sha1("abc").toHex(), "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(Sha256({}).toHex(), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
}

TEST_F(Zip, AnOutsideReaderOpensOursAndOnlyTheNamedFilesComeOut)
{
    const ConteudoZip arquivos{{"MOV.TXT", QByteArray(200'000, 'x')}, {"ação/b.txt", "b"}, {"vazio", ""}};
    GravaArquivo(pasta + "a.zip", CompactaZip(arquivos));

    EXPECT_EQ(Executa("/usr/bin/python3", {"-m", "zipfile", "-e", pasta + "a.zip", pasta + "fora"}).codigo, 0);
    EXPECT_EQ(LeArquivo(pasta + "fora/ação/b.txt"), "b");
    EXPECT_EQ(LeZip(LeArquivo(pasta + "a.zip")), arquivos);
    EXPECT_TRUE(LeZip(CompactaZip({})).isEmpty());

    // The names are matched without regard to case and the file takes the name asked for, here
    // mov.txt; an absent one is passed over.
    ExtraiZip(pasta + "a.zip", pasta + "um", {"mov.txt", "ausente"});
    EXPECT_EQ(ListaArquivos(pasta + "um", "*", Subpastas::Sim), QStringList{pasta + "um/mov.txt"});
}

TEST_F(Zip, AnEscapingOrDamagedArchiveWritesNothing)
{
    QByteArray danificado = CompactaZip({{"a", "a"}, {"b", "conteudo"}});
    // PK\1\2 opens the zip's central directory, so the flipped bit lies just before it, behind a
    // sound first entry.
    danificado[danificado.indexOf("PK\1\2") - 3] ^= 1;
    const QByteArray pacotes[] = {CompactaZip({{"-a", "a"}, {"../fuga", "x"}}),
                                  CompactaZip({{"a", "a"}, {"b\\..\\..\\fuga", "x"}}),
                                  CompactaZip({{pasta + "fuga", "x"}}),
                                  danificado,
                                  "<html>",
                                  ""};
    for (const QByteArray& pacote : pacotes) {
        GravaArquivo(pasta + "a.zip", pacote);
        EXPECT_THROW(ExtraiZip(pasta + "a.zip", pasta + "saida"), Erro);
        // The listing takes in subfolders, so a harmless entry written before the bad one was
        // noticed would show here.
        EXPECT_EQ(ListaArquivos(pasta, "*", Subpastas::Sim), QStringList{pasta + "a.zip"});
    }
}

TEST_F(Zip, GzipRoundTripsAndNoticesATruncatedStream)
{
    for (const int tamanho : {0, 10, 1 << 16, 200'000}) {
        const QByteArray dados(tamanho, 'x');
        const QByteArray gzip = CompactaGzip(dados);
        EXPECT_EQ(Executa("gzip", {"-d"}, gzip).saida.size(), tamanho);
        EXPECT_EQ(DescompactaGzip(gzip), dados);
        // Gzip ends in eight bytes of checksum and length. Cutting three leaves the data whole, so
        // the trailer itself has to be checked.
        EXPECT_THROW(DescompactaGzip(gzip.chopped(3)), Erro);
    }
}
