/*
 * Runs the FTP client and the download links against a local server. Each ServidorFtp supplies
 * working settings, which a test then spoils one at a time to see which failure is reported.
 * Transfers are judged by the files on both sides, not only by the returned flag.
 */
#include "core/FtpSuporte.h"

#include "core/Configuracao.h"
#include "core/Internet.h"
#include "platform/Arquivos.h"
#include "support/ServidorLocal.h"
#include "support/Teste.h"

using FtpSuporte = Teste;

TEST_F(FtpSuporte, SendsAndReceivesWithAndWithoutTls)
{
    // The space, # and % would be misread in a URL unless they are escaped.
    const QString nome = "pedido #1 100%.REQ";
    // The explicit length of 7 keeps the NUL byte, where a plain literal would end. Any newline
    // translation or text handling would alter the 210,000 bytes.
    const QByteArray conteudo = QByteArray("1;a\r\n\0\n", 7).repeated(30'000);
    GravaArquivo(pasta + nome, conteudo);
    for (const auto tls : {ServidorFtp::Tls::Exigido, ServidorFtp::Tls::Ausente}) {
        const ServidorFtp servidor(tls);
        const QString remota = PastaFTPCliente("11.222.333/0001-81") + "/movint";
        ASSERT_TRUE(ConectaFTP()) << qPrintable(UltimaFalhaFTP());
        EXPECT_TRUE(CriaPastaFTP("syserros"));
        EXPECT_TRUE(EnviaArquivosFTP({pasta + nome}, remota)) << qPrintable(UltimaFalhaFTP());
        EXPECT_TRUE(RecebeArquivosFTP({nome}, remota)) << qPrintable(UltimaFalhaFTP());

        EXPECT_TRUE(QFileInfo(servidor.remoto("syserros")).isDir());
        EXPECT_TRUE(LeArquivo(servidor.remoto("clientes/11222333000181/movint/" + nome)) == conteudo);
        EXPECT_TRUE(LeArquivo(PastaTemp() + nome) == conteudo);

        EXPECT_FALSE(EnviaArquivosFTP({pasta + nome}, ".."));
        EXPECT_FALSE(RecebeArquivosFTP({nome}, "syserros"));
        // The earlier download of the same name is gone after the failed one, so a stale file
        // cannot pass for a fresh one.
        EXPECT_FALSE(QFile::exists(PastaTemp() + nome));
    }
}

TEST_F(FtpSuporte, DoesNotConnectUnlessSetTrustedAndLetIn)
{
    EXPECT_FALSE(ConectaFTP());
    const ServidorFtp seguro;
    GravaConfig("FtpSenha", "errada");
    EXPECT_FALSE(ConectaFTP());
    EXPECT_THAT(UltimaFalhaFTP(), Contem("recusada"));
    // The password is corrected in the same step, leaving the emptied FtpArquivoCA as the cause of
    // the failure.
    GravaConfig({{"FtpSenha", "segredo"}, {"FtpArquivoCA", ""}});
    EXPECT_FALSE(ConectaFTP());
    EXPECT_THAT(UltimaFalhaFTP(), Contem("conexão segura"));

    const ServidorFtp aberto(ServidorFtp::Tls::Ausente);
    GravaConfig("FtpSemTls", "");
    EXPECT_FALSE(ConectaFTP());
}

TEST_F(FtpSuporte, ADownloadLinkNeedsTheServerTheKeyAndAWebAddress)
{
    ServidorFtp servidor;
    GravaLinhas(servidor.remoto("info.ini"), {"[DOWNLOAD]", "JVM=file:///bin/sh"});
    EXPECT_TRUE(TemInternet());
    EXPECT_EQ(falhaDe([] { AbreLinkDownload("Sintegra"); }), "Link para download não configurado.");
    // The lower-case name finds the JVM entry, whose file: address is then refused.
    EXPECT_THAT(falhaDe([] { AbreLinkDownload("jvm"); }), Contem("Endereço de site inválido"));

    servidor.para();
    EXPECT_FALSE(TemInternet());
    EXPECT_THAT(falhaDe([] { AbreLinkDownload("JVM"); }), Contem("Não foi possível acessar as informações on-line."));
    GravaConfig("FtpServidor", "");
    EXPECT_EQ(falhaDe([] { AbreLinkDownload("JVM"); }), "Link para download não configurado.");
}
