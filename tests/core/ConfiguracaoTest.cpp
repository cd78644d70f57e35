/*
 * Checks how parameters are scrambled on disk, read back as typed values and replaced from a
 * folder shared between tills. Tests write raw text and read it through tConfig or the IniPDV
 * functions, so they fix how tolerant the readers are. The shared-folder tests use directories
 * under pasta and move the clock by hand, because a failed look at the folder is remembered
 * between calls.
 */
#include "core/Configuracao.h"

#include "core/IniPDV.h"
#include "core/PastaCompartilhada.h"
#include "platform/Arquivos.h"
#include "platform/Ini.h"
#include "platform/Relogio.h"
#include "support/Teste.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using Configuracao = Teste;

TEST_F(Configuracao, AScrambledPieceIsFoundInAScrambledWhole)
{
    // Finding a piece works only if a character's scrambling does not depend on its position:
    // SENHA=s1 starts at the sixth character here, yet its own scrambled form must occur inside
    // the whole.
    const QString texto = "nCad;SENHA=s1$0a9F; São João [1] ~?";
    for (const int deslocamento : {0, 7, 11222333, -3}) {
        const QString embaralhado = EmbaralhaTexto(texto, deslocamento);
        EXPECT_NE(embaralhado, texto);
        EXPECT_EQ(DesembaralhaTexto(embaralhado, deslocamento), texto);
        EXPECT_THAT(embaralhado, Contem(EmbaralhaTexto("SENHA=s1", deslocamento)));
    }
}

TEST_F(Configuracao, ParametersAreStoredScrambledAndReadTyped)
{
    // A flag is on only as upper-case TRUE, so AtTabPreco stays off. Comma and dot both serve as
    // decimal mark, and text after the number is dropped: 10.000% gives 10, 5 dias gives 5, and
    // NFC-e, having no number, gives 0.
    GravaConfig({{" est_lote", "TRUE"},
                 {"AtTabPreco", "true"},
                 {"RecJuros", "0,33"},
                 {"RecMulta", "2.5"},
                 {"PdvDescMaxItem", "10.000%"},
                 {"PdvNDias", "30,00"},
                 {"RecCarencia", "5 dias"},
                 {"EcfTipoEmissaoFiscal", "NFC-e"},
                 {"SeriesForaNFCe", "7;;12"}});

    EXPECT_TRUE(tConfig::EstLote());
    EXPECT_FALSE(tConfig::AtTabPreco());
    EXPECT_EQ(tConfig::RecJuros(), 0.33_rs);
    EXPECT_EQ(tConfig::RecMulta(), 2.5_rs);
    EXPECT_EQ(tConfig::PdvDescMaxItem(), 10_rs) << "no percentage is a thousand";
    EXPECT_EQ(std::tuple(tConfig::PdvNDias(), tConfig::RecCarencia(), tConfig::EcfTipoEmissaoFiscal()),
              std::tuple(30, 5, 0));
    EXPECT_THAT(tConfig::SeriesForaNFCe(), testing::ElementsAre(7, 12));
    EXPECT_THAT(QString(LeArquivo(ArquivoDeConfiguracao())), testing::Not(Contem("TRUE")));

    const QByteArray gravado = LeArquivo(ArquivoDeConfiguracao());
    tConfig::SetDevSemCupom(true);
    EXPECT_TRUE(tConfig::DevSemCupom());
    EXPECT_EQ(LeArquivo(ArquivoDeConfiguracao()), gravado) << "an override lasts for the run only";
}

TEST_F(Configuracao, ThisMachinesFileTakesAnyYesAndTheFirstNumber)
{
    const auto ligada = [](const char* valor) {
        LeGravaIniPDV("TEF", valor);
        return IniPDVLigada("TEF");
    };
    for (const char* sim : {"TRUE", "true", "SIM", "Sim", "S", "s", "TRUE ; PIN pad", "S;PIN pad", "Sim - na COM1"})
        EXPECT_TRUE(ligada(sim)) << sim;
    // The first word must be a complete yes: SEM TEF starts with S and still means no, and the S
    // after the semicolon is only a remark.
    for (const char* nao : {"FALSE", "NÃO", "N", "N ; S liga", "0", "", "SEM TEF", "S/N"})
        EXPECT_FALSE(ligada(nao)) << nao;
    // The first run of digits counts wherever it stands, and the hyphen in CAIXA-3 is no minus
    // sign.
    for (const char* numero : {"3", "03", "3 ; frente", "3 - FRENTE", "Caixa 3", "CAIXA-3", "Cx.3"}) {
        LeGravaIniPDV("NCAIXA", numero);
        EXPECT_EQ(IniPDVInteira("NCAIXA"), 3) << numero;
    }
}

TEST_F(Configuracao, ASeriesWithoutANumberStaysTheShopsOwn)
{
    for (const auto& [escrita, serie] : {std::pair("", "1"), {"002", "002"}, {"3 - matriz", "3"}, {"U", "U"}}) {
        GravaConfig("NfeSerie", escrita);
        EXPECT_EQ(tConfig::NfeSerie(), serie);
    }
}

TEST_F(Configuracao, TheSharedFileReplacesTheParametersUnlessDamaged)
{
    const QString compartilhado = pasta + "servidor/config.ini";
    // The shared copy must be taken while PdvNDias is 45, before the local file gets 30 and
    // Antiga. Afterwards 45 shows that the shared value won, and the empty Antiga that parameters
    // are replaced, not merged.
    GravaConfig({{"IdEstabelecimento", "2"}, {"PdvNDias", "45"}});
    GravaArquivo(compartilhado, LeArquivo(ArquivoDeConfiguracao()));
    GravaConfig({{"PdvNDias", "30"}, {"Antiga", "x"}});
    LerGravarIni(ArquivoDeConfiguracao(), "OUTROS", "PathOnLine", pasta + "servidor");

    AtualizaConfigDaPastaOnLine();
    EXPECT_EQ(tConfig::PdvNDias(), 45);
    EXPECT_EQ(LerConfig("Antiga"), "");
    EXPECT_EQ(PegaPathOnLine(), pasta + "servidor/");

    GravaArquivo(compartilhado, "[CONFIG]\n\x01\x02=lixo");
    EXPECT_THAT(falhaDe(AtualizaConfigDaPastaOnLine), Contem("danificado"));
    EXPECT_EQ(tConfig::PdvNDias(), 45);
}

TEST_F(Configuracao, AnotherStoresFolderCountsAsAbsent)
{
    const QString rede = pasta + "rede/";
    qputenv("PATHSERVIDOR", rede.toUtf8());
    // Returns why the folder is refused, or empty text if it is usable. The
    // EsperaPastaCompartilhada object makes each call look again instead of repeating an earlier
    // refusal.
    const auto ficaComALoja = [&](const QString& nossa, const QString& deles) {
        GravaConfig("IdEstabelecimento", nossa);
        ConfigIni(rede).substitui({{"IDESTABELECIMENTO", deles}, {"PDVNDIAS", "45"}});
        const EsperaPastaCompartilhada pedida;
        if (!deles.isEmpty())
            AtualizaConfigDaPastaOnLine();
        return FaltaDaPastaCompartilhada();
    };
    EXPECT_THAT(ficaComALoja("2", "1"), Contem("é da loja 1"));
    EXPECT_EQ(PastaCompartilhadaPresente(), "");
    EXPECT_EQ(std::tuple(tConfig::IdEstabelecimento(), tConfig::PdvNDias()), std::tuple(2, 0));

    EXPECT_EQ(ficaComALoja("2", ""), "");
    EXPECT_EQ(ficaComALoja("", "3"), "") << "a new till takes its store from the folder";
    EXPECT_EQ(tConfig::IdEstabelecimento(), 3);
}

TEST_F(Configuracao, AFolderThatTookOverASecondToAnswerIsLeftAloneForAWhile)
{
    const QString rede = pasta + "rede/";
    const QString config = rede + "config.ini";
    qputenv("PATHSERVIDOR", rede.toUtf8());
    CriaPasta(rede);
    // Whoever reads it waits for its writer.
    ASSERT_EQ(mkfifo(qPrintable(config), 0600), 0);
    // Opening a FIFO to read blocks until a writer opens it, so the check below takes about 1.1
    // seconds. The writer also waits for a reader, so joining before the check would hang.
    std::jthread servidor([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        close(open(qPrintable(config), O_WRONLY));
    });
    EXPECT_EQ(PastaCompartilhadaPresente(), "");
    servidor.join();
    // An ordinary file would answer at once, so the complaint that follows can come only from the
    // remembered delay.
    QFile::remove(config);
    GravaArquivo(config, "");
    EXPECT_THAT(FaltaDaPastaCompartilhada(), Contem("demora a responder"));
    AjustaRelogio(Agora().addSecs(300));
    EXPECT_EQ(PastaCompartilhadaPresente(), rede);
}

TEST_F(Configuracao, AFolderThatWasAwayIsLeftAloneForAWhileUnlessSomebodyAsksForIt)
{
    const QString rede = pasta + "rede/";
    qputenv("PATHSERVIDOR", rede.toUtf8());
    const auto some = [&] { QFile::remove(rede + "config.ini"); };
    const auto volta = [&] { GravaArquivo(rede + "config.ini", ""); };
    EXPECT_THAT(FaltaDaPastaCompartilhada(), Contem("não foi encontrada"));
    volta();
    EXPECT_EQ(PastaCompartilhadaPresente(), "");
    AjustaRelogio(Agora().addSecs(300));
    EXPECT_EQ(PastaCompartilhadaPresente(), rede);

    some();
    EXPECT_EQ(PastaCompartilhadaPresente(), "");
    volta();
    {
        // While this object lives, the waiting time is ignored.
        const EsperaPastaCompartilhada pedida;
        EXPECT_EQ(PastaCompartilhadaPresente(), rede);
    }
    DeixaPastaCompartilhada();
    EXPECT_EQ(PastaCompartilhadaPresente(), "");
    // With the clock set back, the hold would end years ahead; it must lapse instead.
    AjustaRelogio(Agora().addYears(-3));
    EXPECT_EQ(PastaCompartilhadaPresente(), rede) << "the clock was put right";
}
