/*
 * Checks labels printed through a text template in the printer's own language.
 * etiq_InterpretaLinha fills one template line from a record, and etiq_ImprimeEtiquetas builds the
 * whole job and writes it to the layout's printer, here a file, a FIFO or a device. The fixture
 * writes the template into the test folder, prints, and reads back the bytes. Two further tests
 * cover a printer that stops taking data halfway and failures that must leave nothing written.
 */
#include "labels/LinguagemDeImpressora.h"

#include "labels/support/TesteDeEtiquetas.h"
#include "platform/Relogio.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

namespace {

/// A label printer that takes one page of bytes, and the rest only after that long.
class ImpressoraLenta {
public:
    // Opening without blocking lets the constructor return before there is a writer; the flag is
    // then cleared so that read() waits for data. The pipe is cut to 4096 bytes so that a longer
    // job fills it and the writer stalls. The printing code must open the FIFO before the pause
    // ends, because a read with no writer returns 0 and ends the thread.
    ImpressoraLenta(const QString& caminho, std::chrono::seconds pausa)
    {
        const QByteArray nome = QFile::encodeName(caminho);
        mkfifo(nome, 0600);
        const int ponta = open(nome, O_RDONLY | O_NONBLOCK);
        fcntl(ponta, F_SETPIPE_SZ, 4096);
        fcntl(ponta, F_SETFL, 0);
        m_leitura = std::jthread([this, ponta, pausa] {
            std::this_thread::sleep_for(pausa);
            char bytes[1024];
            for (ssize_t lidos = 0; (lidos = read(ponta, bytes, sizeof bytes)) > 0;)
                m_recebidos.append(bytes, lidos);
            close(ponta);
        });
    }

    /// Once the port was closed.
    QByteArray recebidos()
    {
        // Joining first means that the bytes are no longer being appended when they are returned.
        // It can be called only once, since a second join() throws.
        m_leitura.join();
        return m_recebidos;
    }

private:
    // Declared before the thread so that it is destroyed after it: the thread's destructor joins
    // while this buffer still exists.
    QByteArray m_recebidos;
    std::jthread m_leitura;
};

class ImpressoraDeEtiquetas : public TesteDeEtiquetas {
protected:
    ImpressoraDeEtiquetas() { banco.ExecutaSQL("UPDATE etiq_cad SET impressora = 'etiquetas.prn'"); }

    /// What the printer holds after a print with that template.
    QByteArray enviado(const QByteArray& modelo, const QList<RegistroDeEtiqueta>& registros, const QString& fonte = "P")
    {
        // Each call replaces the template, and the expected texts show that a print also replaces
        // the previous output file.
        GravaArquivo(pasta + "termica.txt", modelo);
        etiq_ImprimeEtiquetas(banco, {LayoutDeExemplo::termica, fonte, registros});
        return LeArquivo(pasta + "etiquetas.prn");
    }

    void consulta(const QString& texto)
    {
        banco.ExecutaSQL("UPDATE etiq_cad SET flagsqlperso = '1', sqlperso = $1", {texto});
    }
};

TEST_F(ImpressoraDeEtiquetas, ALineGetsItsRecordsValues)
{
    // Puts the clock inside the promotion of 1 to 6 March, so that ESTOQUE.PRECOATU.VND gives the
    // promotional price, and fixes the date and time words.
    AjustaRelogio({{2026, 3, 5}, {8, 7}});
    const auto produto = [&](const char* promocao) {
        return *banco.linha(
            "SELECT 'CAFE' AS nome, 'JOELHO 1/2\"' AS tubo, 'A^FS^PQ99^FD~' AS comando, E'A\r\nB' AS linhas, 'COPY(ruim,1,14)' AS ruim, 1234.5 AS venda, $1::numeric AS promocv, "
            "timestamp '2026-03-01' AS promocdt1, timestamp '2026-03-06' AS promocdt2",
            {promocao});
    };
    // Text is padded or cut to the asked width, numbers are padded on the left to the mask's width
    // but never cut. A quote inside a quoted field becomes two apostrophes before the cut, so
    // width 11 keeps only one of them. Between ^FD and ^FS the characters ^ and ~ become blanks,
    // as they would start a command. A value that itself looks like COPY(...) is not interpreted
    // again, and an unclosed call stays as written.
    const std::pair<const char*, const char*> casos[] = {
        {"a copy(no me,1,10)|COPY(nome, 3, 2) b", "a CAFE      |FE b"},
        {"A10,\"COPY(tubo,1,12)\"", "A10,\"JOELHO 1/2''\""},
        {"A10,\"COPY(tubo,1,11)\"", "A10,\"JOELHO 1/2'\""},
        {"COPY(tubo,1,12)", "JOELHO 1/2\" "},
        {"^FDCOPY(comando,1,13)^FS", "^FDA FS PQ99 FD ^FS"},
        {"COPY(comando,1,13)|COPY(linhas,1,4)", "A^FS^PQ99^FD~|A  B"},
        {"FORMATNUMERIC(#0.00,venda)|formatnumeric(####0.00,12,5)", "1.234,50|   12,50"},
        {"FORMATNUMERIC('#0.000',promocv)|FORMATNUMERIC(#####,1)", " 6,490| 1,00"},
        {"(estoque.precoatu.vnd) FORMATNUMERIC(#0.00,(ESTOQUE.PRECOATU.VND))", "6,49  6,49"},
        {"(DayOf)/(MONTHOF)/(YEAROF) (HOUROF):(MINUTEOF)", "05/03/26 08:07"},
        {"EXTENSO( promocv )", "SEIS REAIS E QUARENTA E NOVE CENTAVOS."},
        {"COPY(ruim,1,15) COPY(nome,1", "COPY(ruim,1,14) COPY(nome,1"},
    };
    for (const auto& [linha, esperada] : casos)
        EXPECT_EQ(etiq_InterpretaLinha(linha, produto("6.49")), esperada);
    // A promotional price of 0 counts as none, so the normal price is used.
    EXPECT_EQ(etiq_InterpretaLinha("(ESTOQUE.PRECOATU.VND)", produto("0")), "1234,5");
}

TEST_F(ImpressoraDeEtiquetas, ThePrinterGetsOnePassForEachLineOfLabels)
{
    banco.ExecutaSQL("UPDATE estoque SET nome = 'PÃO' WHERE codigo = 14");
    EXPECT_THAT(enviado(LeArquivo(":/layouts/termica.txt"), {{11}}), Contem("R$    6,49"));
    // Template bytes such as \x02 and \xC7 pass unchanged, line ends become CR LF, and the
    // accented letter is sent as one byte, which keeps the field 10 wide.
    EXPECT_EQ(enviado("\x02L \xC7\nCOPY(nome,1,10)|FORMATNUMERIC(####0.00,venda)\n", {{14}, {1}}),
              QByteArray("\x02L \xC7\r\nP\xC3O       |   16,90\r\n\x02L \xC7\r\nCAFE TORRA|   10,00\r\n"));
    // "->next;" prints nothing and moves on to the next record within the same pass. The third
    // record has no successor, so its second field shows 2 again.
    EXPECT_EQ(enviado("[COPY(codigo,1,1)\r\n ->next; \r\nCOPY(codigo,1,1)]\r\n", {{3}, {1}, {2}}),
              QByteArray("[3\r\n1]\r\n[2\r\n2]\r\n"));
    // Five labels in three columns need two passes, 5 / 3 rounded up.
    banco.ExecutaSQL("UPDATE etiq_cad SET pcolumns = 3");
    EXPECT_EQ(enviado("COPY(nome,1,4)", {{1, 5}}), QByteArray("CAFE\r\nCAFE\r\n"));

    // The layout's own query reads the labels from netiq, and its order decides the print order.
    // The $1 inside the text, the trailing comment and the semicolon must not upset it. The
    // lower-cased name of product 14 is skipped by mid(3), since lowering an accented letter
    // depends on the database's locale.
    consulta("SELECT lower(nome) || ' R$1' AS texto FROM netiq ORDER BY ordem_etiq DESC -- the last first\n;");
    EXPECT_EQ(enviado("COPY(texto,1,7)", {{1}, {14}}).mid(3), QByteArray(" R$1\r\ncafe to\r\n"));
    EXPECT_THAT(impressos.registros, testing::IsEmpty());
}

TEST_F(ImpressoraDeEtiquetas, OneThatRanOutOfLabelsGoesOnWithTheNextByte)
{
    // A label takes 155 bytes: 40 + 100 + 13 and the line end. At one label for each pass, 120 of
    // them make 18,600 bytes, far more than the pipe holds.
    const QByteArray modelo = "COPY(nome,1,40)" + QByteArray(100, '-') + "COPY(ean,1,13)";
    const QList<RegistroDeEtiqueta> registros{{1, 60}, {2, 60}};
    const QByteArray inteiro = enviado(modelo, registros);
    const auto imprimeEm = [&](const QString& impressora) {
        banco.ExecutaSQL("UPDATE etiq_cad SET impressora = $1", {impressora});
        etiq_ImprimeEtiquetas(banco, {LayoutDeExemplo::termica, "P", registros});
    };

    // The pause has to outlast the time that the printing code waits before it asks the operator.
    // After "yes" the job must arrive whole, with no byte lost or sent twice.
    ImpressoraLenta semPapel(pasta + "lenta", 6s);
    operador.responde("Confira o papel, a tampa", true);
    imprimeEm("lenta");
    EXPECT_TRUE(semPapel.recebidos() == inteiro);

    // After "no" the print fails with advice to switch the printer off and on, and what arrived is
    // an exact beginning of the job.
    ImpressoraLenta parada(pasta + "parada", 6s);
    operador.responde("Confira o papel, a tampa", false);
    EXPECT_THAT(falhaDe([&] { imprimeEm("parada"); }), Contem("desligue-a e ligue-a novamente"));
    EXPECT_TRUE(inteiro.startsWith(parada.recebidos()));
}

TEST_F(ImpressoraDeEtiquetas, AFailureIsToldAndSendsNothing)
{
    const auto imprimeCafe = [&] { etiq_ImprimeEtiquetas(banco, {LayoutDeExemplo::termica, "P", {{1}}}); };
    const auto falhaCom = [&](const char* modelo) { return falhaDe([&] { enviado(modelo, {{1}}); }); };
    // Has to come first, while no template exists in the folder yet; the later checks write one.
    EXPECT_EQ(falhaDe(imprimeCafe), "Arquivo de configuração não encontrado.\n" + pasta + "termica.txt");
    EXPECT_THAT(falhaCom("L\nCOPY(apelido,1,5)"), Contem("\"apelido\""));
    EXPECT_THAT(falhaCom("L\nFORMATNUMERIC(#0.00,apelido)"), Contem("Falha na conversão de tipos decimais"));
    // A layout's query may only read. These name an unknown column, delete rows, close the
    // surrounding bracket to add statements, or call a function that writes. The template is a
    // valid "L", so the error can only come from the query.
    for (const char* texto : {"SELECT apelido FROM netiq", "DELETE FROM estcod RETURNING *",
                              "SELECT 1) a; DELETE FROM estcod; SELECT * FROM (SELECT 1",
                              "SELECT usp_AtuVendaEstoque(codigo, 1, 0, 1) FROM netiq"}) {
        consulta(texto);
        GravaArquivo(pasta + "termica.txt", "L");
        EXPECT_THROW(imprimeCafe(), ErroSQL) << texto;
    }
    // None of the failures above created the output, so the job is complete before the printer is
    // opened.
    EXPECT_FALSE(QFile::exists(pasta + "etiquetas.prn"));

    consulta("");
    EXPECT_EQ(enviado("COPY(ean,1,13) COPY(venda,1,2)", {{1}}), QByteArray("7899900000011 10\r\n"));
    // Writing to /dev/full fails for lack of space, and the message must name the printer.
    banco.ExecutaSQL("UPDATE etiq_cad SET impressora = '/dev/full'");
    EXPECT_THAT(falhaDe(imprimeCafe), Contem("/dev/full"));
}

} // namespace
