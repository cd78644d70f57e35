/*
 * Generates the Sintegra file from a test database and reads it back field by field. A test
 * inserts purchases, invoices or consumer notes and books them through the Escrit_ functions; the
 * generator then works from the booked entries and their source rows. Booking therefore has to
 * follow the inserts, and an invoice whose rows change is booked again before the next run. The
 * options and the output folder are shared by the fixture, so each run within a test writes over
 * the file of the one before.
 */
#include "fiscal_files/sintegra/Sintegra.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "fiscal_files/Escrituracao.h"
#include "fiscal_files/forms/FormFisco_Sintegra.h"
#include "fiscal_files/support/LeitorSintegra.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;

namespace {

class Sintegra : public TesteComLoja {
protected:
    /// Ten boxes of twelve olive oils at 50,00 a box, from another state.
    static void compra(Banco& onde, int codigo)
    {
        // The code doubles as the series, which tells two purchases with the same number apart.
        // Quantities are in boxes: 10 with a factor of 12 are declared as 120 units, written
        // 120000 with three decimals.
        onde.ExecutaSQL(
            "INSERT INTO compra (codigo, refcia, serie, fornec, crt, emissao, dtentrada, posicao, valortot, codfil)"
            " VALUES ($1, '55-001234567', $1::integer, 7, '3', $2, $2, 'F', 500, 1)",
            {codigo, Agora()});
        onde.ExecutaSQL(
            "INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario, cfop, cfop_dest, cst, codre, basecalc, icms)"
            " VALUES ($1, 1, 2, 10, 12, 50, 6102, 2102, '000', '1', 500, 12)",
            {codigo});
        // Booked on the connection it was given, so a second connection can finish a purchase
        // while the first is generating.
        Escrit_EscrituraEntrada(onde, codigo);
    }

    /// Two coffees and a beer, with 5,00 off.
    void nfce(int numero, const char* ambiente, const char* cStat = "100")
    {
        // The items add up to 20 + 30 = 50, and the 5,00 off is already spread over their bases:
        // 18 + 27 = 45.
        banco.ExecutaSQL("INSERT INTO venda (codigo, resp, valor, descacres, nfce_num, nfce_ser, codfil)"
                         " VALUES ($1, 1, 45, -5, $1, 1, 1)",
                         {numero});
        banco.ExecutaSQL("INSERT INTO vendai (nvenda, seq, codprod, quant, subtotal, basenfce, cst, aliqicm)"
                         " VALUES ($1, 1, 1, 2, 20, 18, 'T', 18), ($1, 2, 3, 1, 30, 27, 'F', 18)",
                         {numero});
        banco.ExecutaSQL("INSERT INTO eventos_nfce (codvnd, codfil, numero, serie, ambiente, datahora, cstat)"
                         " VALUES ($1, 1, $1, 1, $2, $3, $4)",
                         {numero, ambiente, Agora(), cStat});
        Escrit_EscrituraNFCe(banco, numero);
    }

    LeitorSintegra gera()
    {
        GeraSintegra(banco, opcoes);
        return LeitorSintegra(opcoes.arquivo);
    }

    // Rows are dated at the moment of the test, so a period from yesterday to today takes them in.
    OpcoesSintegra opcoes{.arquivo = pasta + "SINTEGRA.TXT", .inicio = Hoje().addDays(-1), .fim = Hoje()};
    const QString terceiros = pasta + "Prosoft_Terceiros.txt";
    const QString hoje = Hoje().toString("yyyyMMdd");
};

TEST_F(Sintegra, TheFormWritesPurchasesInvoicesFreightAndTheStoresInventory)
{
    compra(banco, 1);
    compra(banco, 2);
    // Purchase 2 is altered after its booking: record 50 keeps its total of 500,00, while record
    // 54 shows the new 500,01, the 0,01 off and an IPI of 10% on 500,00, written 5000. The line
    // break in the product's name has to become a space, as a break would split the record in two.
    banco.executaRoteiro(R"(
        UPDATE icompra SET ipi = 10, vprod_nf = 500.01, vdesc_nf = 0.01 WHERE codigo = 2;
        UPDATE estoque SET nome = E'AZEITE\nDE OLIVA AÇORIANO' WHERE codigo = 2;
        INSERT INTO fc_nf (codigo, serie, numero, emissao, resp, totnf, nfe_sit, codfil) VALUES (5, '1', 900, now(), 4, 105, 'A', 1);
        INSERT INTO fc_nfi (codigo, codprod, quant, unitario, vipi, cfop, cst, bicms, aicms) VALUES (5, 2, 5, 20, 5, 5102, '000', 100, 18);
        INSERT INTO fc_rege (codigo, especie, serie, numero, dtentrada, resp, codfil) VALUES (90, '57', '1', 44, now(), 9, 1);
        INSERT INTO fc_regei (codigo, codfisco, basecalc, tributado, outros) VALUES (90, 1353, 45, 5.4, -5);
        INSERT INTO estqt (codprod, codfil, qtl) VALUES (1, 2, 50);
        UPDATE filiais SET numero = 0, fone = '3000-1000')");
    CarregaFilialAtual(banco);
    Escrit_EscrituraNFe(banco, 5);
    GravaConfig(ParametrosDaDemonstracao());
    // A house number that is not numeric has to come out as 0 in record 11.
    GravaConfig("NUMERO", "S/N");
    SessaoAtual().multiLojas = SessaoAtual().multiAnalise = true;

    TFormFisco_Sintegra form;
    tela::mostra(form);
    tela::digita(Hoje().toString("01MMyyyy\n") + Hoje().toString("ddMMyyyy\n"));
    tela::clica("box74");
    // The answer is laid down before F7, because the question comes up while the key is being
    // handled.
    operador.responde("Dados OK?", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens, ElementsAre("Processo concluído com êxito."));

    // The form was never told this path; it has to arrive at the same file by itself.
    const LeitorSintegra lido(opcoes.arquivo);
    EXPECT_THAT(lido.campos("10", "cnpj fax fim codigos"), ElementsAre("11222333000181|30001000|" + hoje + "|331"));
    EXPECT_THAT(lido.campos("11", "numero contato fone"), ElementsAre("0|CELIA CONTADORA|1130002000"));
    EXPECT_THAT(lido.campos("50", "serie numero cfop emitente total base icms"),
                ElementsAre("1|234567|2102|T|50000|50000|6000", "2|234567|2102|T|50000|50000|6000",
                            "1|900|5102|P|10500|10000|1800"));
    EXPECT_THAT(lido.campos("54", "item cst quant valor desconto ipi"),
                ElementsAre("1|000|120000|50000|0|0", "1|000|120000|50001|1|5000", "1|000|5000|10000|0|500"));
    // The total is 45 - 5 = 40,00, but the negative amount of others is declared as 0.
    EXPECT_THAT(lido.campos("70", "numero cfop total icms outros"), ElementsAre("44|1353|4000|540|0"));
    EXPECT_EQ(lido.campos("74", "data produto quant valor").value(0), hoje + "|1|100000|62500");
    EXPECT_THAT(lido.campos("75", "nome"), testing::Contains("AZEITE DE OLIVA AÇORIANO"));
    EXPECT_THAT(LeLinhas(terceiros), ElementsAre(testing::SizeIs(624), testing::SizeIs(624)));
}

TEST_F(Sintegra, AnInvoicesItemHasTheRateOfItsRecord50WithThePovertyFund)
{
    banco.executaRoteiro(R"(
        INSERT INTO fc_nf (codigo, serie, numero, emissao, resp, totnf, nfe_sit, codfil) VALUES (5, '1', 900, now(), 4, 100, 'A', 1);
        INSERT INTO fc_nfi (codigo, codprod, quant, unitario, cfop, cst, bicms, aicms, aliq_fcp) VALUES (5, 2, 5, 20, 5102, '000', 100, 18, 2))");
    Escrit_EscrituraNFe(banco, 5);
    const LeitorSintegra lido = gera();
    // The fund's 2% is added to the 18%: 20,00 on a base of 100,00, at a rate of 20%. Record 54
    // must show the same rate as record 50.
    EXPECT_THAT(lido.campos("50", "icms aliquota"), ElementsAre("2000|2000"));
    EXPECT_THAT(lido.campos("54", "base aliquota"), ElementsAre("10000|2000"));

    GravaConfig("CompraCustoPorFilial", "TRUE");
    // The column holds the code of a rate, not its percentage. LIMIT 1 keeps the insert to one row
    // where several rates are worth 12.
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, aliquota) "
                     "SELECT 2, 1, codigo FROM aliquota WHERE valor = 12 ORDER BY codigo LIMIT 1");
    EXPECT_THAT(gera().campos("75", "produto aliquota"), ElementsAre("2|1200")) << "the store's own rate";

    // The buyer's state is that of the sale, wherever he has moved; and a trial is left out beside a real one.
    banco.executaRoteiro(R"(
        UPDATE fc_nf SET uf = 'SP'; UPDATE cliente SET municipio = 3106200 WHERE codigo = 4;
        INSERT INTO fc_nf (codigo, serie, numero, emissao, resp, totnf, nfe_sit, ambiente, codfil) VALUES (6, '1', 899, now(), 4, 100, 'A', 'H', 1);
        INSERT INTO fc_nfi (codigo, codprod, quant, unitario, cfop, cst, bicms, aicms) VALUES (6, 2, 5, 20, 5102, '000', 100, 18))");
    Escrit_EscrituraNFe(banco, 6);
    EXPECT_THAT(gera().campos("50", "numero uf"), ElementsAre("900|SP"));
    EXPECT_EQ(gera().campos("54", "base").size(), 1);

    // Issued while the store was in the Simples Nacional.
    banco.executaRoteiro("UPDATE fc_nf SET crt = '1'; UPDATE fc_nfi SET cst = '102'");
    // Booking the invoice again takes the place of its former booking: record 54 still has a
    // single line below.
    Escrit_EscrituraNFe(banco, 5);
    EXPECT_THAT(gera().campos("54", "cst base aliquota"), ElementsAre("102|0|0"));

    // With only its substitution charged.
    banco.executaRoteiro("UPDATE fc_nfi SET cst = '900', bicms = 0");
    Escrit_EscrituraNFe(banco, 5);
    EXPECT_THAT(gera().campos("54", "cst base aliquota"), ElementsAre("900|0|0"));

    // The store's own for a farmer's goods, a third of whose ICMS was deferred.
    banco.executaRoteiro("UPDATE fc_nf SET crt = '3', operacao = 'EN'; UPDATE fc_nfi SET cfop = 1102, cst = '051',"
                         " bicms = 100, aliq_fcp = 0, valordiferimento = 6");
    Escrit_EscrituraNFe(banco, 5);
    // The tax is 18,00 less the 6,00 deferred, 12,00 in all, yet the rate stays 18% and is not
    // worked back from the reduced tax.
    EXPECT_THAT(gera().campos("50", "base icms aliquota"), ElementsAre("10000|1200|1800"));
    EXPECT_THAT(gera().campos("54", "cst base aliquota"), ElementsAre("051|10000|1800"));
    EXPECT_FALSE(operador.viu("CST inválido"));
}

TEST_F(Sintegra, AnExemptInvoiceInPackagesIsDeclaredAsExemptAndInUnits)
{
    // The three items of 100,00 less the 10,00 of exempted ICMS make the 290,00 declared as
    // exempt. Each sells 2, but the first has a factor of 12 on the item and the second finds it
    // through its barcode, so both give 24 units; the third has neither and stays at 2.
    banco.executaRoteiro(R"(
        INSERT INTO estcod (codigo, ean, fator) VALUES (2, '17899900000012', 12);
        INSERT INTO fc_nf (codigo, serie, numero, emissao, resp, totnf, vl_icmsdeson, nfe_sit, codfil) VALUES (5, '1', 900, now(), 4, 290, 10, 'A', 1);
        INSERT INTO fc_nfi (codigo, codprod, quant, unitario, cfop, cst, eannf, fatorean) VALUES
            (5, 2, 2, 50, 5102, '040', '', 12), (5, 2, 2, 50, 5102, '040', '17899900000012', NULL), (5, 2, 2, 50, 5102, '040', '', NULL))");
    Escrit_EscrituraNFe(banco, 5);
    const LeitorSintegra lido = gera();
    EXPECT_THAT(lido.campos("50", "total base isento outros"), ElementsAre("29000|0|29000|0"));
    EXPECT_THAT(lido.campos("54", "quant"), ElementsAre("24000", "24000", "2000"));
}

TEST_F(Sintegra, ConsumerNotesAreSummedByDayAndTrialOnesLastOnlyUntilTheFirstRealOne)
{
    nfce(1, "H");
    nfce(2, "H");
    // Answered with 135 instead of 100, this note stays out of both the range and the sums: the
    // base is 2 x 18 = 36,00, not 54,00.
    nfce(3, "H", "135");
    const QString campos = "modelo primeiro ultimo base icms outros";
    EXPECT_THAT(gera().campos("61", campos), ElementsAre("65|1|2|3600|648|0", "65|1|2|0|0|5400"));

    // One real note is enough to drop the trial ones of the day, so the range becomes 4 to 4.
    nfce(4, "P");
    banco.executaRoteiro(R"(
        INSERT INTO fc_regs (codigo, especie, serie, numero, dtemissao, codfil) VALUES (90, '02', 'D', 1000007, now(), 1);
        INSERT INTO fc_regsi (codigo, basecalc, aliq, tributado) VALUES (90, 20, 18, 3.6);
        INSERT INTO venda (codigo, flagvnd, condicao, codfil) VALUES (90, '02', 'D', 1);
        INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario, info)
        VALUES (1, 1, now(), 'VE', '90', -2, 10, 'T1800'))");
    const LeitorSintegra lido = gera();
    // The receipt's number 1000007 is declared as 7, on a line of its own beside the consumer
    // notes.
    EXPECT_THAT(lido.campos("61", campos), ElementsAre("65|4|4|1800|324|0", "65|4|4|0|0|2700", "2|7|7|2000|360|0"));
    // Stock leaves as -2 but is declared as a positive 2, worth 2 x 10 = 20,00, and T1800 supplies
    // the rate.
    EXPECT_THAT(lido.campos("61R", "produto quant valor aliquota"), ElementsAre("1|2000|2000|1800"));
}

TEST_F(Sintegra, APurchaseKeepsItsTreatmentWhenTheStoreEntersTheSimples)
{
    compra(banco, 1);
    // The change comes after the booking, so the base of 500,00 and the 12% must come from what
    // was booked, not from the store's present regime.
    banco.ExecutaSQL("UPDATE filiais SET enquadfisco = 1");
    EXPECT_THAT(gera().campos("50", "base"), ElementsAre("50000"));
    EXPECT_THAT(gera().campos("54", "base aliquota"), ElementsAre("50000|1200"));
}

TEST_F(Sintegra, TheInventoryMayTakeLongerThanAScreen)
{
    opcoes.r74 = true;
    QString limite;
    // The limit is read on the same connection and at the moment the inventory runs, since a
    // setting of the session could be back to its usual value afterwards. In PostgreSQL 0 means no
    // limit.
    banco.aoExecutar = [&](const QString& instrucao) {
        if (instrucao.contains("usp_Inventario"))
            limite = banco.escalar("SHOW statement_timeout").texto();
    };
    gera();
    EXPECT_EQ(limite, "0");
}

TEST_F(Sintegra, APurchaseFinishedDuringTheRunIsInNoRecord)
{
    compra(banco, 1);
    Banco outro(endereco);
    // The hook fires as the run reads the purchase items. The flag lets it insert only once, or
    // the second run would insert code 2 again; the insert itself goes through the other
    // connection, which has no hook.
    banco.aoExecutar = [&, feita = false](const QString& instrucao) mutable {
        if (instrucao.contains("cfop_dest") && !std::exchange(feita, true))
            compra(outro, 2);
    };
    EXPECT_THAT(gera().campos("54", "serie"), ElementsAre("1"));
    // The second run lists both, which proves that the late purchase really was stored during the
    // first.
    EXPECT_THAT(gera().campos("54", "serie"), ElementsAre("1", "2"));
}

TEST_F(Sintegra, TheStoresOwnRecordNamesItAndTheReceiptsKeysOnlyWhatItLacks)
{
    banco.ExecutaSQL("UPDATE filiais SET nome = 'MERCADO NOVO LTDA', fone = ''");
    CarregaFilialAtual(banco);
    // Name and state registration are filled in on the store, so these keys must lose to it; only
    // the phone, emptied above, is taken from them.
    GravaConfig({{"RazaoSocial", "MERCADO VELHO LTDA"}, {"InscEst", "999"}, {"Fone", "1930001002"}});
    const LeitorSintegra lido = gera();
    EXPECT_THAT(lido.campos("10", "nome fax"), ElementsAre("MERCADO NOVO LTDA|1930001002"));
    EXPECT_THAT(lido.campos("90", "ie"), ElementsAre(soNumero(PegaFilialAtual().inscEst)));
    EXPECT_EQ(DadosEmpresa().razaoSocial, "MERCADO VELHO LTDA");
}

TEST_F(Sintegra, AFailureIsToldAndLeavesNoFile)
{
    compra(banco, 1);
    const struct {
        std::function<void()> prepara;
        const char* mensagem;
    } casos[] = {
        {[&] { opcoes.arquivo = pasta + "falta/SINTEGRA.TXT"; }, "não existe ou é inválido"},
        {[&] { opcoes.fim = Hoje().addDays(1); }, "maior que data atual"},
        {[&] { opcoes.inicio = Hoje().addDays(1); }, "Data inicial não pode"},
        {[&] { opcoes.arquivo = pasta + QString(300, u'x') + ".txt"; }, "Ocorrência de falha"},
        {[&] { banco.ExecutaSQL("UPDATE icompra SET quant = 99999999"); }, "registro 54"},
        {[&] { banco.ExecutaSQL("UPDATE icompra SET codre = '7'"); }, "(Cód.RE) desconhecido.\nDocumento: "},
    };
    for (const auto& [prepara, mensagem] : casos) {
        // Only the options are put back after each case. Changes to the database stay, which is
        // why the cases that make them come last.
        const QScopedValueRollback anteriores(opcoes);
        prepara();
        // Cleared so that a message from an earlier case cannot satisfy this one.
        operador.mensagens.clear();
        falhaDe([&] { GeraSintegra(banco, opcoes); });
        EXPECT_TRUE(operador.viu(mensagem)) << mensagem;
        EXPECT_FALSE(QFileInfo::exists(opcoes.arquivo) || QFileInfo::exists(terceiros)) << mensagem;
    }

    opcoes.arquivo = pasta + "movpdv.dbf";
    // The ending has to be refused before the file is opened for writing, or its contents would
    // already be gone.
    GravaArquivo(opcoes.arquivo, "the only copy of a day");
    EXPECT_THAT(falhaDe([&] { GeraSintegra(banco, opcoes); }), Contem("deve terminar em \".TXT\""));
    EXPECT_EQ(LeArquivo(opcoes.arquivo), "the only copy of a day");
}

} // namespace
