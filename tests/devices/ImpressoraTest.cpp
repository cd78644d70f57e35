/*
 * Runs the receipt printer and the scale against test doubles. A receipt is composed with
 * AbreComprovante, EscreveLinhaComprovante and FechaComprovante and then printed, and the checks
 * read the bytes that reached a paper file, a pseudo-terminal or the recorded jobs of the system
 * printer. Settings are INI keys of the till: the printer takes them up in
 * ConfiguraImpressoraComprovante, the scale in ConfiguraBalanca, so a changed key counts after
 * that call. Questions put to the operator are answered beforehand with operador.responde.
 */
#include "core/Configuracao.h"
#include "core/IniPDV.h"
#include "core/Sessao.h"
#include "devices/Balanca.h"
#include "devices/Comprovante.h"
#include "devices/support/BobinaDeTeste.h"
#include "devices/support/PortaSerialDeTeste.h"
#include "platform/Arquivos.h"
#include "support/Teste.h"

#include <QElapsedTimer>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class Impressora : public Teste {
protected:
    // The receipt names its operator as code, dot and name, so this session is what yields
    // "2.CAIXA" in the first test.
    Impressora() { SessaoAtual().usuario = {.codigo = 2, .nome = "CAIXA"}; }

    void usa(const QString& modo, const QString& modelo, const QString& saida)
    {
        LeGravaIniPDV("MODOIMP", modo);
        LeGravaIniPDV("Ecf_Modelo", modelo);
        // In mode W the output is the name of a system printer; the other modes take a path or
        // port, kept under another key.
        LeGravaIniPDV(modo == "W" ? "ECF_IMPRESSORA" : "ECF_SPOOL", saida);
        ConfiguraImpressoraComprovante();
    }

    void compoe(const QString& texto)
    {
        AbreComprovante("SANGRIA", Cabecalho::Nenhum);
        EscreveLinhaComprovante(texto);
        FechaComprovante();
    }

    BobinaDeTeste bobina;
};

TEST_F(Impressora, TextIsCentredWrappedAndStrippedOfAccentsAndCommands)
{
    // A line holds 47 columns, so 100 letters become 47 + 47 + 6. The control bytes 1B and 1D come
    // out as spaces, so a text cannot smuggle a command to the printer, and the blank line is sent
    // as one space.
    compoe(QString(100, 'x') + "\n\n  Ação & avô\r\nNome\x1B\x70\x1D\x56");
    ASSERT_TRUE(ImprimeComprovante());
    CortaPapel();

    const QStringList linhas = bobina.linhas();
    // Centred in 47 columns, the 7 letters of the title get (47 - 7) / 2 = 20 spaces before them.
    EXPECT_EQ(linhas[1], QString(20, ' ') + "SANGRIA");
    EXPECT_THAT(linhas.mid(4, 6),
                ElementsAre(QString(47, 'x'), QString(47, 'x'), "xxxxxx", " ", "  Acao & avo", "Nome p V"));
    EXPECT_THAT(bobina.texto(), Contem("Operador: 2.CAIXA"));
    EXPECT_TRUE(bobina.bytes().endsWith(bobina.corte + "\r\n"));
}

TEST_F(Impressora, AReceiptThatCannotBeComposedSaysWhy)
{
    AbreComprovante("SANGRIA", Cabecalho::Nenhum);
    // A folder with something in it, under the receipt's file name, can be neither written nor
    // deleted as a file. Closing therefore fails to write and the next opening fails to delete,
    // each with its own message.
    CriaPasta(PastaTemp() + "print.txt/ocupada");
    FechaComprovante();
    AbreComprovante("SANGRIA", Cabecalho::Nenhum);
    QDir(PastaTemp() + "print.txt").removeRecursively();
    EXPECT_THAT(operador.mensagens,
                ElementsAre(Contem("Rodapé do comprovante.\nNão foi possível gravar"),
                            Contem("abertura do comprovante.\nNão foi possível apagar")));
}

TEST_F(Impressora, AFailureOffersAnotherTryAndCopiesAreAskedOnce)
{
    // /dev/full opens normally and fails on each write, unlike the missing device further down,
    // which fails on opening.
    usa("G", "ELGIN", "/dev/full");
    compoe("Valor");
    // Printing is tried twice, yet one answer is queued for each copy: the number of copies is
    // settled once and kept for the next try.
    operador.responde("2ª via", true);
    operador.responde("3ª via", false);
    operador.responde("tentar novamente", true);
    operador.responde("tentar novamente", false);
    EXPECT_FALSE(ImprimeComprovante(3));

    usa("M", "ELGIN", "/dev/usb/desligada");
    operador.responde("tentar novamente", false);
    EXPECT_FALSE(ImprimeComprovante());
    EXPECT_TRUE(operador.viu("[AbrirPorta()] - Porta de comunicacao: [/dev/usb/desligada]"));

    // The receipt composed above is printed again without composing it anew. A bare file name is
    // looked for in the program folder, where bobina reads it.
    usa("G", "ELGIN", "bobina.prn");
    operador.responde("2ª via", true);
    operador.responde("3ª via", false);
    EXPECT_TRUE(ImprimeComprovante(3));
    EXPECT_EQ(bobina.texto().count("Valor"), 2);
    // Two copies have one cut mark, since it stands between them.
    EXPECT_EQ(bobina.texto().count("corte aqui."), 1);
}

TEST_F(Impressora, SerialPrintersGetTheirModelsBytesUntranslated)
{
    // `linha` is what printing "V" (56) sends, and `fim` is the cut followed by the drawer
    // command. Line ends must arrive as 0A and not 0D 0A, and a byte above 7F such as 8C must
    // arrive unchanged, so neither the terminal nor a character conversion may touch the stream.
    const struct {
        QString modo, modelo;
        QByteArray linha, fim;
    } casos[] = {
        {"M", "SWEDA", "0F 0F 56 0A", "0F 1B 77 0A 0F 1B 26 30 0C 30 0A"},
        {"M", "EPSON TM-SERIES", "1B 21 01 56 0A", "1B 69 1B 71 0A 1B 21 01 1B 70 00 96 96 0A"},
        {"G", "MP4200-TH", "0A 1B 0F 56 0A", "0A 1B 6D 1B 76 8C"},
        {"B", "BEMATECH", "1B 0F 56 0A", "0A 1B 77 1B 76 8C"},
    };
    for (const auto& caso : casos) {
        // Each case has a new port, so bytes of one model cannot satisfy the check of the next.
        PortaSerialDeTeste serial;
        usa(caso.modo, caso.modelo, serial.caminho());
        compoe("V");
        ImprimeComprovante();
        CortaPapel();
        AbreGavetaDaImpressora();
        EXPECT_TRUE(serial.recebidos().contains(QByteArray::fromHex(caso.linha))) << caso.modelo.toStdString();
        EXPECT_TRUE(serial.recebidos().endsWith(QByteArray::fromHex(caso.fim))) << caso.modelo.toStdString();
    }
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

TEST_F(Impressora, OneThatIsOffHoldsUpAReceiptOrTheDrawerForFiveSecondsAndIsNamed)
{
    PortaSerialDeTeste serial;
    usa("M", "ELGIN", serial.caminho());
    compoe("Valor");
    // Stopped only after the port is configured and the receipt composed, so that the wait falls
    // within the timed job.
    serial.desliga();
    const std::function<void()> trabalhos[] = {AbreGavetaDaImpressora, [] { EXPECT_FALSE(ImprimeComprovante()); }};
    operador.responde("tentar novamente", false);
    for (const auto& trabalho : trabalhos) {
        operador.mensagens.clear();
        QElapsedTimer relogio;
        relogio.start();
        trabalho();
        // The write has to give up by itself; the limit leaves one second above the five expected.
        EXPECT_LT(relogio.elapsed(), 6000);
        EXPECT_TRUE(operador.viu("[EscreverPorta()] - Porta de comunicacao: [" + serial.caminho() + "]"));
    }
}

TEST_F(Impressora, ASystemPrinterGetsPagesCopiesCutAndDrawer)
{
    usa("W", "ELGIN", "bobina");
    compoe(QString("item\n").repeated(150));
    operador.responde("2ª via", true);
    ImprimeComprovante(2);
    CortaPapel();
    AbreGavetaDaImpressora();

    // The setting says "bobina" and the printer is "Bobina": names match whatever their case.
    EXPECT_EQ(impressos.registros.last().destino->impressora, "Bobina");
    EXPECT_GT(impressos.ultimo().paginas.size(), 2);
    // 150 items in two copies make 300.
    EXPECT_EQ(TextoDoPdf(impressos.ultimo().pdf()).count("item"), 300);
    // Cut and drawer go to the system printer as raw commands, apart from the pages.
    EXPECT_THAT(impressos.comandos, ElementsAre(bobina.corte, bobina.gaveta));

    impressos.comandos.clear();
    usa("W", "MP4200-TH", "bobina");
    CortaPapel();
    AbreGavetaDaImpressora();
    EXPECT_THAT(impressos.comandos, ElementsAre(QByteArray::fromHex("1B 6D"), QByteArray::fromHex("1B 76 8C")));
}

TEST_F(Impressora, UnknownSettingsAreReportedAndSafeOnesTaken)
{
    // The mode is read in capitals, hence 'X' in the message. An unknown mode becomes Spool and an
    // empty output becomes the parallel port.
    usa("x", "OUTRA", "");
    EXPECT_TRUE(operador.viu("ModoImp desconhecido: 'X'"));
    EXPECT_TRUE(operador.viu("Impressora paralela configurada é inválida."));
    EXPECT_EQ(ImpressoraAtual().modo, ModoImpressao::Spool);
    EXPECT_THAT(CaminhoDaPorta(ImpressoraAtual().saida), Contem("/lp0"));
    // COM ports count from 1 and ttyS devices from 0, so com3 is ttyS2.
    EXPECT_EQ(CaminhoDaPorta("com3"), "/dev/ttyS2");
}

using Balanca = Teste;

TEST_F(Balanca, OnlyAStableAnswerGivesAWeight)
{
    PortaSerialDeTeste serial;
    serial.configuraComoBalanca();
    const ConfigBalanca balanca = ConfiguraBalanca().value();
    // Three decimals turn 00355 into 0.355. The second answer is a cut-short frame, "7", followed
    // by a whole one, and the reading must take the latter; its literal is split because \x02
    // would otherwise swallow the digits after it. Cases without a weight expect zero.
    const struct {
        QByteArray resposta;
        SituacaoPeso situacao;
        Currency peso;
    } casos[] = {
        {"00355", SituacaoPeso::Estavel, 0.355_rs},
        {"7\x03\x02"
         "12500",
         SituacaoPeso::Estavel, 12.5_rs},
        {"IIIII", SituacaoPeso::Instavel},
        {"NNNNN", SituacaoPeso::Negativo},
        {"SSSSS", SituacaoPeso::Excedido},
        {"0#355", SituacaoPeso::SemResposta},
        {"", SituacaoPeso::SemResposta},
    };
    for (const auto& caso : casos) {
        serial.pesa(caso.resposta);
        const LeituraBalanca leitura = LePeso(balanca);
        EXPECT_EQ(leitura.situacao, caso.situacao) << caso.resposta.toStdString();
        EXPECT_EQ(leitura.peso, caso.peso);
        EXPECT_EQ(leitura.problema().isEmpty(), caso.peso > 0);
    }
}

TEST_F(Balanca, WithoutItsDecimalsEachScaleIsTakenToSendGrams)
{
    PortaSerialDeTeste serial;
    serial.configuraComoBalanca();
    // With the number of decimals blank, 00355 is 355 g, that is 0.355 kg, for each of these
    // models.
    LeGravaIniPDV("NDecimaisBalanca", "");
    for (const char* modelo : {"P05", "URANO (US)", "FILIZOLA (CS)"}) {
        LeGravaIniPDV("BALANCADLL", modelo);
        serial.pesa("00355");
        EXPECT_EQ(LePeso(ConfiguraBalanca().value()).peso, 0.355_rs) << modelo;
    }
}

TEST_F(Balanca, ItIsTurnedOnAsPeopleWriteIt)
{
    // The port is gone at the end of this statement and only its keys stay, which is enough
    // because no weight is read here.
    PortaSerialDeTeste().configuraComoBalanca();
    GravaConfig("CALCBALANCA", "1 ; o peso");
    // Words and remarks after a semicolon are accepted too: "Serial" counts as yes, "Não tem" as
    // no, and blank as no.
    const std::pair<const char*, bool> casos[] = {
        {"S", true},  {"S ; na COM1", true}, {"Serial", true},   {"TRUE", true},
        {"N", false}, {"FALSE", false},      {"Não tem", false}, {"", false}};
    for (const auto& [valor, emUso] : casos) {
        LeGravaIniPDV("balanca", valor);
        EXPECT_EQ(ConfiguraBalanca().value().emUso, emUso) << valor;
    }
}

TEST_F(Balanca, BadSettingsAreReported)
{
    PortaSerialDeTeste().configuraComoBalanca();
    LeGravaIniPDV("BitsSegundoBalanca", "300");
    LeGravaIniPDV("PortaBalanca", "COM99");
    const ConfigBalanca balanca = ConfiguraBalanca().value();
    // An unsupported speed is reported and replaced, while a port that does not exist shows up
    // only when a weight is read.
    EXPECT_TRUE(operador.viu("'300'.\nFoi adotado a configuração de 4800."));
    EXPECT_THAT(falhaDe([&] { LePeso(balanca); }), Contem("[COM99]"));

    LeGravaIniPDV("NDecimaisBalanca", "três");
    EXPECT_FALSE(ConfiguraBalanca());
    EXPECT_TRUE(operador.viu("configurar a balança.\n\"TRÊS\" não é um número"));
    // The value "2" turns the scale off although the till's own key still says "S"; the bad number
    // of decimals then no longer prevents a configuration.
    GravaConfig({{"CALCBALANCA", "2"}});
    EXPECT_FALSE(ConfiguraBalanca().value().emUso);
}

} // namespace
