/*
 * Checks the movement file that a Z reduction produces, record by record, against the printer's
 * tape and the database. vendeEReduz makes the day's sales and reduces, which leaves the signed
 * file at arquivoDoDia, and the tests then read it or make it again. Rows changed behind the
 * program's back must show up as question marks in the records they feed. The last tests follow
 * the file over later days and through failures to sign or to write it.
 */
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/paf/DiaFiscal.h"
#include "fiscal_devices/paf/MovimentoPorEcf.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class MovimentoEcf : public DiaFiscal {
protected:
    /// What follows the printer's identification in each record of a type, with runs of blanks as one.
    QStringList campos(const QString& tipo)
    {
        QStringList lidos;
        for (const QString& linha : Registros(arquivoDoDia(), tipo))
            lidos << linha.mid(46).simplified();
        return lidos;
    }

    /// The types of the records marked in a file made afresh.
    QString marcados()
    {
        // Generating again overwrites the day's file, so campos called afterwards reads the new
        // one.
        EXPECT_TRUE(GeraMovimentoPorEcf(caixa, 1, arquivoDoDia(), {Hoje(), Hoje()}));
        QStringList tipos;
        for (const QString& linha : LeLinhas(arquivoDoDia()).filter("?"))
            tipos << linha.left(3);
        // A type appears once for each marked record, and the text is empty when nothing is
        // marked.
        return tipos.join(' ');
    }
};

TEST_F(MovimentoEcf, TheTapeThePrintersTotalsAndTheSignedFileAgree)
{
    vendeEReduz();

    EXPECT_THAT(operador.mensagens, IsEmpty());
    EXPECT_TRUE(EadConfere(arquivoDoDia()));
    // The totals are tied together: 95,00 gross less 20,00 cancelled and 5,00 of discount is 70,00
    // net, which is also 22,73 + 27,27 + the 20,00 exempt in R03.
    for (const char* impresso : {"VENDA BRUTA DIÁRIA 95,00", "VENDA LÍQUIDA 70,00", "01T18,00% 22,73",
                                 "F1 SUBSTITUIÇÃO 27,27", "CANCELAMENTO ICMS 20,00"})
        EXPECT_THAT(fita().simplified(), Contem(impresso));
    EXPECT_TRUE(campos("R02").value(0).contains(
        QRegularExpression(R"(^0000010000040000012026031020260310\d{6}00000000009500N$)")));
    EXPECT_THAT(campos("R03"),
                ElementsAre("00000101T18000000000002273", "000001I 0000000002000", "000001F 0000000002727",
                            "000001DT 0000000000500", "000001DS 0000000000000", "000001AT 0000000000200",
                            "000001AS 0000000000000", "000001Can-T 0000000002000", "000001Can-S 0000000000000"));
    // Subtotal 55,00, discount 5,00, surcharge 0 and net 50,00, each amount in cents.
    EXPECT_THAT(campos("R04").value(0),
                Contem("00000100000120260310"
                       "00000000005500"
                       "0000000000500V"
                       "0000000000000V"
                       "00000000005000N"));
    EXPECT_THAT(campos("R05").value(0), Contem("0000000000250001T1800N"));
    // The quantity 0001500 checked below is 1.5, so 1.5 x 12,00 + 2,00 of surcharge = 20,00.
    EXPECT_THAT(campos("R05").value(2),
                Contem(" 00001200"
                       "00000000"
                       "00000200"
                       "00000000002000I0 N"));
    EXPECT_THAT(campos("R05").value(2), Contem(" 0001500"));
    EXPECT_THAT(campos("R06"), ElementsAre(Contem("0000030000000000010000RG20260310")));
    EXPECT_THAT(campos("R07"),
                ElementsAre("000001000001000000Dinheiro 0000000005000N0000000000000",
                            "000002000002000000Cartao 0000000002000N0000000000000"));

    // An unknown type gets width 0 from the map and fails as well. EAD is 3 characters plus 256 of
    // signature.
    const QMap<QString, int> larguras{{"R01", 310}, {"R02", 101}, {"R03", 72},  {"R04", 191},
                                      {"R05", 268}, {"R06", 84},  {"R07", 106}, {"EAD", 259}};
    for (const QString& linha : LeLinhas(arquivoDoDia()))
        EXPECT_EQ(linha.size(), larguras[linha.left(3)]) << linha.toStdString();
    EXPECT_EQ(marcados(), "");
}

TEST_F(MovimentoEcf, ARowChangedOutsideTheProgramMarksOnlyItsRecords)
{
    vendeEReduz();
    // A changed row marks its own record, and a changed ccf marks the three types that carry it. A
    // deleted or added row is marked in R01 instead. Changing the product afterwards marks
    // nothing.
    const std::pair<const char*, QString> casos[] = {
        {"UPDATE vendai SET quant = 2 WHERE seq = 3", "R05"},
        {"UPDATE venda SET valor = 1 WHERE codigo = 72", "R04"},
        {"UPDATE movpdv SET coduser = 0 WHERE processo = 72", "R07"},
        {"UPDATE fc_ecfops SET ccf = 9 WHERE coo = 2", "R04 R05 R07"},
        {"UPDATE fc_regsecf SET vndbruta = 1", "R02"},
        {"UPDATE fc_regsi SET aliq = 7 WHERE tipoop = '1'", "R03"},
        {"DELETE FROM vendai WHERE seq = 3", "R01"},
        {"INSERT INTO movpdv (movto, processo, data, especie, valor, coduser) VALUES ('VE', 71, '2026-03-10', 'DN', 1, 2)",
         "R01"},
        {"UPDATE estoque SET un = 'CX', nome = 'OUTRO'", ""},
    };
    for (const auto& [alteracao, esperado] : casos) {
        // Goes out of scope unconfirmed, so the change is undone before the next case.
        const Transacao desfeita(banco);
        banco.ExecutaSQL(alteracao);
        EXPECT_EQ(marcados(), esperado) << alteracao;
    }

    // Cancels the sales and also alters one item's quantity. Sealing the sales again accepts the
    // cancellation, but the altered item stays marked.
    banco.executaRoteiro(
        "UPDATE venda SET cancelado = data; UPDATE movpdv SET movto = 'VE-' WHERE movto = 'VE'; UPDATE vendai SET quant = 2 WHERE seq = 3");
    SelaVendaEcf(banco, 71);
    SelaVendaEcf(banco, 72);
    EXPECT_EQ(marcados(), "R05") << "a cancellation is no tampering, and hides none";
    banco.ExecutaSQL("UPDATE fc_ecf SET ncaixa = 2");
    EXPECT_EQ(marcados().split(' ').size(), Registros(arquivoDoDia(), "R").size());
}

TEST_F(MovimentoEcf, OnlyTheLatestReductionFileStaysAndVouchesForTheGrandTotal)
{
    vendeEReduz();
    // The old file gets a name that sorts after the new one, so that keeping the last name would
    // keep the wrong file.
    QFile::rename(ArquivosDeReducaoZ().first(), pasta + "reduc_zzz.txt");
    AjustaRelogio(Agora().addDays(1));
    EmiteReducaoZ(caixa);
    EXPECT_THAT(ArquivosDeReducaoZ(), ElementsAre(pasta + "reduc_001_0002.txt"));
    EXPECT_EQ(ListaArquivos(pasta + "Registros PAF-ECF", "*.txt").size(), 2);

    AjustaRelogio(Agora().addDays(1));
    // Spoils the stored grand total; the check restores the 95,00 from the reduction file.
    LeGravaIniUsoEcf("GT", "1");
    EXPECT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true));
    EXPECT_EQ(LeGravaIniUsoEcf("GT"), "95");
    EXPECT_FALSE(GeraMovimentoPorEcf(caixa, 1, pasta + "hoje.txt", {Hoje(), Hoje()}));
}

TEST_F(MovimentoEcf, AFileThatCouldNotBeSignedIsMadeAgainByTheNextRun)
{
    QFile::rename(pasta + "ead.pem", pasta + "guardada");
    vendeEReduz();
    EXPECT_TRUE(operador.viu("Falha na geração do registro EAD no documento."));
    EXPECT_FALSE(QFile::exists(arquivoDoDia()));

    QFile::rename(pasta + "guardada", pasta + "ead.pem");
    const QString registros = pasta + "Registros PAF-ECF";
    QDir(registros).removeRecursively();
    // With a plain file in the folder's place, the movement file cannot be written and the
    // operator is told. Once it is removed, the same call makes and signs the file.
    GravaArquivo(registros, "a file where the folder should be");
    ProcessaUltimaReducaoZ(caixa);
    EXPECT_THAT(operador.mensagens.last(), Contem("dados da última Redução Z.\nNão foi possível"));

    QFile::remove(registros);
    ProcessaUltimaReducaoZ(caixa);
    EXPECT_TRUE(EadConfere(arquivoDoDia()));
}

} // namespace
