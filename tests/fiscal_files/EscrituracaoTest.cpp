/*
 * Checks how NFC-e sales, invoices and purchases become entries in the fiscal books, on a real
 * database. A test writes documents with SQL or the criaVenda, criaNota and criaCompra helpers,
 * calls a booking, cancelling or loading function, and compares rows as text joined by "|".
 * Outgoing documents go to fc_regs and fc_regsi, incoming ones to fc_rege and fc_regei. The
 * helpers' documents add up, so a change that affects the total has to be made in the header too,
 * or the booking is refused. The concurrency tests use a second connection.
 */
#include "fiscal_files/Escrituracao.h"

#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/escrituracao/ContasContabeis.h"
#include "support/IdasEVoltas.h"
#include "support/TesteComLoja.h"

#include <future>

namespace {

class Escrituracao : public TesteComLoja {
protected:
    void roda(const QString& roteiro) { banco.executaRoteiro(roteiro); }

    /// Sale 1 is NFC-e 77 of series 2: two coffees and a beer, with 5,00 off 50,00.
    void criaVenda()
    {
        // 5,00 off 50,00 is 10%, so the bases are 18,00 and 27,00, which add up to the sale's
        // 45,00. Item 2 is inserted first, so reading the items in order depends on seq.
        roda(
            "INSERT INTO venda (codigo, resp, valor, descacres, nfce_num, nfce_ser, codfil) VALUES (1, 1, 45, -5, 77, 2, 1);"
            "INSERT INTO vendai (nvenda, seq, codprod, quant, subtotal, basenfce, cst, aliqicm)"
            " VALUES (1, 2, 3, 1, 30, 27, 'F', 18), (1, 1, 1, 2, 20, 18, 'T', 18);"
            "INSERT INTO eventos_nfce (codvnd, datahora, cstat, registro) VALUES (1, '2026-03-10 15:30', '100', 'V')");
    }

    /// Invoice 5 has 200,00 of olive oil whose base is cut to 120,00, with 10,00 of freight and 8,00 of IPI.
    void criaNota()
    {
        // 10 x 20,00 + 10,00 + 8,00 = 218,00, the declared total. When booked, 120,00 x 18% gives
        // 21,60 of ICMS, and the 210,00 of goods and freight less the base leaves 90,00 in the
        // "outros" column.
        roda(
            "INSERT INTO fc_nf (codigo, serie, numero, emissao, resp, totnf, nfe_sit, codfil) VALUES (5, '1', 900, '2026-03-31 18:00', 4, 218, 'A', 1);"
            "INSERT INTO fc_nfi (codigo, codprod, quant, unitario, frete, vipi, cfop, cst, bicms, aicms)"
            " VALUES (5, 2, 10, 20, 10, 8, 5102, '020', 120, 18)");
    }

    /// Purchase 9 comes from Minas Gerais: 100,00 of olive oil at 12%.
    void criaCompra()
    {
        // Removes the shop's existing purchases, because the tests update compra and icompra
        // without a WHERE.
        roda(
            "DELETE FROM icompra; DELETE FROM compra;"
            "INSERT INTO compra (codigo, refcia, serie, fornec, crt, emissao, dtentrada, posicao, valortot, codfil)"
            " VALUES (9, '55-001234567', '001', 7, '3', '2026-03-01', '2026-03-03 09:00', 'F', 100, 1);"
            "INSERT INTO icompra (codigo, seq, codprod, quant, unitario, cfop, cst, basecalc, icms) VALUES (9, 1, 2, 10, 10, 6102, '000', 100, 12)");
    }

    QStringList saidas()
    {
        return linhas(
            "SELECT codigo, especie, serie, numero, dtemissao, resp, vcontabil, posicao, codvinculado, codfil FROM fc_regs ORDER BY 1");
    }
    // Ordering by id gives the lines in the order they were written, so the tests check that order
    // too.
    QStringList linhasDe(const QString& tabela)
    {
        return linhas(
            Sql("SELECT codfisco, basecalc, aliq, tributado, isento, outros, ipi FROM " + tabela + " ORDER BY id"));
    }
    QStringList posicoes() { return linhas("SELECT posicao FROM fc_regs ORDER BY codigo"); }
};

} // namespace

TEST_F(Escrituracao, AtADistanceABookingWaitsForTheServerNoMoreForItsLines)
{
    criaVenda();
    criaNota();
    CaboDeRede cabo(endereco);
    const auto idas = [&] {
        return std::tuple(ContaIdasEVoltas(banco, cabo, [&] { Escrit_EscrituraNFCe(banco, 1); }).todas,
                          ContaIdasEVoltas(banco, cabo, [&] { Escrit_EscrituraNFe(banco, 5); }).todas);
    };
    // The document with all that it names, the place in the book, and the end.
    EXPECT_EQ(idas(), std::tuple(3, 3));
    // Eighteen more items over three CFOPs. They are worth zero, so the note still adds up, and a
    // query made per item would show in the count.
    roda("INSERT INTO vendai (nvenda, seq, codprod, quant, subtotal, basenfce, cst, aliqicm, cfop)"
         " SELECT 1, n, n, 1, 0, 0, 'T', 18, 5101 + n % 3 FROM generate_series(3, 20) n");
    EXPECT_EQ(idas(), std::tuple(3, 3));
}

TEST_F(Escrituracao, AnNfceGivesALineForEachCfopAndBookingAgainReplacesThem)
{
    criaVenda();
    Escrit_EscrituraNFCe(banco, 1);
    EXPECT_EQ(linhasDe("fc_regsi"), (QStringList{"5102|18|18|3.24|0|0|0", "5405|0|0|0|0|27|0"}));

    // The base falls by 25%, from 18,00 to 13,50, and the 4,50 goes to "outros". The 2% of FCP is
    // added to the rate: 13,50 x 20% = 2,70.
    roda("UPDATE vendai SET aliqfcp = 2, reducaobasecalculo = 25 WHERE seq = 1");
    Escrit_EscrituraNFCe(banco, 1);
    EXPECT_EQ(saidas(), QStringList{"1|65|2|77|2026-03-10 00:00:00|1|45|F|0|1"});
    // Cancelled after midnight, it stays on its sale's day.
    roda("UPDATE venda SET data = '2026-03-09 23:50'; UPDATE eventos_nfce SET cstat = '135'");
    Escrit_EscrituraNFCe(banco, 1);
    EXPECT_EQ(saidas(), QStringList{"1|65|2|77|2026-03-09 00:00:00|1|45|C|0|1"});
    roda("UPDATE eventos_nfce SET cstat = '100'");
    Escrit_EscrituraNFCe(banco, 1);
    EXPECT_EQ(linhasDe("fc_regsi"), (QStringList{"5102|13.5|20|2.7|0|4.5|0", "5405|0|0|0|0|27|0"}));

    roda("UPDATE filiais SET enquadfisco = 1");
    // In this regime the beer gets a Simples Nacional code. Its discount is its share of the
    // sale's, 10% of 30,00.
    const tEscrit_Itens cerveja = Escrit_CarregaNfce(banco, 1)->itens[1];
    EXPECT_EQ(cerveja.cst, "500");
    EXPECT_EQ(cerveja.desconto, 3_rs);
}

TEST_F(Escrituracao, TheBookRepeatsWhatTheNfceSaidWhateverBecameOfTheProduct)
{
    criaVenda();
    const auto itens = [&] {
        QStringList textos;
        const auto nota = Escrit_CarregaNfce(banco, 1);
        for (const tEscrit_Itens& item : nota->itens)
            textos << QString("%1 %2 %3 %4 %5 %6")
                          .arg(item.cst)
                          .arg(item.cfop)
                          .arg(item.vBcIcms.texto(2), item.vIcms.texto(2), item.cstPis, item.aliqPis.texto(2));
        return textos;
    };
    // The product and the store's regime change as well and must not matter, since the values
    // stored with the item win. The base of 18,00 cut by 33,33% is 12,00, and 18% of that is 2,16.
    roda(
        "UPDATE vendai SET codtrib = '020', cfop = '5101', reducaobasecalculo = 33.33, cst_piscofins = '01', aliqpis = 0.65,"
        " aliqcofins = 3 WHERE seq = 1;"
        "UPDATE vendai SET codtrib = '260', cfop = '5405', cst_piscofins = '04', aliqpis = 0, aliqcofins = 0 WHERE seq = 2;"
        "UPDATE estoque SET tipo = '09', icms_sai = 'N', origem = '1', piscof = 2; UPDATE filiais SET enquadfisco = 1");
    EXPECT_EQ(itens(), (QStringList{"020 5101 12.00 2.16 01 0.65", "260 5405 0.00 0.00 04 0.00"}));

    // Sold by a store that was in the Simples Nacional, with a service.
    roda("UPDATE vendai SET codtrib = '102' WHERE seq = 1; UPDATE vendai SET codtrib = '', cfop = '' WHERE seq = 2;"
         "UPDATE filiais SET enquadfisco = 3; UPDATE estoque SET tipo = '00'");
    // The item with an empty codtrib, the service, is left out, and code 102 carries no ICMS.
    EXPECT_EQ(itens(), QStringList{"102 5101 0.00 0.00 01 0.65"});

    // From before it was stored: the shared rule, and today's origin and PIS/COFINS.
    roda("UPDATE vendai SET codtrib = NULL, cst_piscofins = NULL, aliqpis = NULL");
    // A null codtrib makes the whole item be derived again: the stored CFOP 5101 gives way to
    // 5102, and the product's origin 1 goes in front of 20 and 60.
    EXPECT_EQ(itens(), (QStringList{"120 5102 12.00 2.16 49 0.00", "160 5405 0.00 0.00 49 0.00"}));
}

TEST_F(Escrituracao, AnNfceIsInForceOnlyByTheAuthoritysCode)
{
    criaVenda();
    for (const auto& [cstat, situacao] :
         {std::pair{"150", "V"}, {"135", "C"}, {"102", "I"}, {"000", ""}, {"539", ""}}) {
        banco.ExecutaSQL("UPDATE eventos_nfce SET cstat = $1", {cstat});
        Escrit_EscrituraNFCe(banco, 1);
        EXPECT_EQ(Escrit_CarregaNfce(banco, 1)->nfeSit, situacao);
        // A note that is not in force keeps its row in the book, as "C". For an empty situacao the
        // first character is the terminator, which is not 'V'.
        EXPECT_EQ(posicoes(), QStringList{*situacao == 'V' ? "F" : "C"});
    }
    // With no event at all the booking throws instead of writing "C".
    roda("DELETE FROM eventos_nfce");
    EXPECT_EQ(falhaDe([&] { Escrit_EscrituraNFCe(banco, 1); }), "Falha ao escriturar NFC-e Código 1.");
}

TEST_F(Escrituracao, OddLinesOfAnAuthorisedNoteDoNotBlockIt)
{
    criaVenda();
    // A service, no quantity, a weighed item whose price does not divide, and a bag that the discount took whole.
    roda(
        "INSERT INTO vendai (nvenda, seq, codprod, quant, subtotal, basenfce, cst, aliqicm) VALUES (1, 3, 16, 1, 15, 0, 'N', 0),"
        " (1, 4, 1, 0, 0, 0, 'T', 18), (1, 5, 6, 7, 10, 10, 'T', 12), (1, 6, 1, 1, 0.01, 0, 'T', 18);"
        "UPDATE venda SET descacres = -5.01");
    Escrit_EscrituraNFCe(banco, 1);

    // The 10,00 at 12% gets its own line although its CFOP is also 5102, because lines are split
    // by rate too. It stays at 10,00 even though 10 / 7 has no exact unit price.
    EXPECT_EQ(linhasDe("fc_regsi"),
              (QStringList{"5102|18|18|3.24|0|0|0", "5405|0|0|0|0|27|0", "5102|10|12|1.2|0|0|0"}));
    // Six items less the service: the one without quantity and the one discounted to zero are
    // kept.
    EXPECT_EQ(Escrit_CarregaNfce(banco, 1)->itens.size(), 5);
}

TEST_F(Escrituracao, ADocumentThatDoesNotAddUpIsRefusedWithNothingWritten)
{
    criaVenda();
    criaCompra();
    Escrit_EscrituraNFCe(banco, 1);
    const QStringList antes = linhasDe("fc_regsi");
    // With the beer's base at 0 the note declares 18,00, while its items give 18,00 + 30,00 =
    // 48,00. The purchase declares 1.100,01 for 100,00 of goods.
    roda("UPDATE vendai SET basenfce = 0 WHERE seq = 2; UPDATE compra SET valortot = 1100.01");

    EXPECT_THAT(falhaDe([&] { Escrit_EscrituraNFCe(banco, 1); }), Contem("Calculado:  48\n   Declarado:  18"));
    EXPECT_EQ(
        falhaDe([&] { Escrit_EscrituraEntrada(banco, 9); }),
        "Falha ao totalizar o lançamento do Registro Contábil.\n\n   Chave Primaria: 9\n   Tipo (SA/EN) : E\n"
        "   Nº Documento:  1234567\n   Emissão:  01/03/2026\n   Valor:  1.100,01\n   --\n   Calculado:  100\n   Declarado:  1100,01");
    // The entry booked earlier is untouched, and the refused purchase leaves neither an entry nor
    // a cfop_dest on its item.
    EXPECT_EQ(linhasDe("fc_regsi"), antes);
    EXPECT_EQ(linhas("SELECT cfop_dest, (SELECT count(*) FROM fc_rege) FROM icompra"), QStringList{"0|0"});

    // Given a list, the loader puts the mismatch there and still returns the note.
    QStringList erros;
    EXPECT_TRUE(Escrit_CarregaNfce(banco, 1, &erros));
    EXPECT_EQ(erros.size(), 1);
}

TEST_F(Escrituracao, TwoMachinesBookingOneNoteLeaveOneBooking)
{
    criaVenda();
    Banco outro(endereco);
    // Must be declared before the transaction. If an ASSERT leaves the test early, the transaction
    // is then destroyed first and releases its lock, and the future's destructor, which waits for
    // the thread, can finish. In the other order it would wait forever.
    std::future<void> segunda;
    Transacao primeira(banco);
    Escrit_EscrituraNFCe(banco, 1);
    segunda = std::async(std::launch::async, [&] { Escrit_EscrituraNFCe(outro, 1); });
    // Loops until the server reports a session blocked by this one. If the second booking ends in
    // the meantime, it did not wait for the first, and the ASSERT stops the test.
    while (!banco.linha("SELECT FROM pg_locks WHERE pg_backend_pid() = ANY (pg_blocking_pids(pid))"))
        ASSERT_EQ(segunda.wait_for(std::chrono::milliseconds(5)), std::future_status::timeout);
    primeira.confirma();
    // Also rethrows here whatever the second booking threw.
    segunda.get();

    EXPECT_EQ(saidas().size(), 1);
    EXPECT_EQ(linhasDe("fc_regsi").size(), 2);
}

TEST_F(Escrituracao, AnInvoicesBookLines)
{
    // Relief of 16,20 comes off "outros" (90,00 - 16,20 = 73,80), which turns negative when the
    // base already takes all 210,00; with CST 040 it comes off the exempt column, leaving 193,80.
    // A deferral lowers the tax: 21,60 - 7,20 = 14,40. In the 070 case 11,00 of ST and 1,00 of its
    // FCP offset the 12,00 of discount, so the total stays at 218,00.
    const std::pair<QString, QString> casos[] = {
        {"SELECT", "5102|120|18|21.6|0|90|8"},
        {"UPDATE fc_nf SET vl_icmsdeson = 16.2, totnf = 201.8", "5102|120|18|21.6|0|73.8|8"},
        {"UPDATE fc_nfi SET bicms = 210; UPDATE fc_nf SET vl_icmsdeson = 16.2, totnf = 201.8",
         "5102|210|18|37.8|0|-16.2|8"},
        {"UPDATE fc_nfi SET cst = '040', bicms = 0, aicms = 0, valor_icmsdeson = 16.2;"
         "UPDATE fc_nf SET vl_icmsdeson = 16.2, totnf = 201.8",
         "5102|0|0|0|193.8|0|8"},
        {"UPDATE fc_nfi SET cst = '051', valordiferimento = 7.2", "5102|120|18|14.4|0|90|8"},
        {"UPDATE fc_nfi SET cst = '070', aliq_fcp = 2, vst = 11, vl_fcpst = 1, descto = 12", "5102|120|20|24|0|90|8"},
        {"UPDATE fc_nfi SET bicms = 10.27, aliq_fcp = 2", "5102|10.27|20|2.06|0|199.73|8"},
        {"UPDATE fc_nf SET crt = '1'; UPDATE fc_nfi SET cst = '202', cfop = 5403, bicms = 0", "5403|0|0|0|0|210|8"},
        {"UPDATE fc_nf SET crt = '1'; UPDATE fc_nfi SET cst = '900', cfop = 5403, bicms = 0", "5403|0|0|0|0|210|8"},
        {"UPDATE fc_nfi SET cst = '260', cfop = 5405, bicms = 0, aicms = 0, vst = 11", "5405|0|0|0|0|210|8"},
        {"UPDATE fc_nfi SET cfop = 5929", "5929|0|0|0|0|0|0"},
    };
    // The case with a base of 10,27 shows that ICMS and FCP are rounded separately: 1,85 + 0,21 =
    // 2,06, where 20% in one step would give 2,05.
    for (const auto& [mudanca, linha] : casos) {
        // The invoice is made afresh because a change would otherwise carry over to the next case.
        roda("DELETE FROM fc_nfi; DELETE FROM fc_nf");
        criaNota();
        roda(mudanca);
        Escrit_EscrituraNFe(banco, 5);
        EXPECT_EQ(linhasDe("fc_regsi"), QStringList{linha}) << qPrintable(mudanca);
    }
    // Eleven bookings leave one entry for invoice 5. Its value is 0 because the last case, CFOP
    // 5929, books zeros.
    EXPECT_EQ(saidas(), QStringList{"1|55|1|900|2026-03-31 00:00:00|4|0|F|5|1"});
}

TEST_F(Escrituracao, AnInvoiceIsBookedOnlyWhileItIsAFiscalDocument)
{
    criaNota();
    // The order matters: the two cases that expect nothing come right after a booked one, so they
    // also prove that an existing entry is removed.
    const std::tuple<const char*, const char*, int> casos[] = {
        {"55", "A", 1}, {"55", "R", 0}, {"01", "", 1}, {"00", "A", 0}};
    for (const auto& [modelo, situacao, registros] : casos) {
        banco.ExecutaSQL("UPDATE fc_nf SET modelo = $1, nfe_sit = $2", {modelo, situacao});
        Escrit_EscrituraNFe(banco, 5);
        EXPECT_EQ(saidas().size(), registros);
        EXPECT_EQ(linhasDe("fc_regsi").size(), registros);
    }
    EXPECT_THAT(falhaDe([&] { Escrit_EscrituraNFe(banco, 6); }), Contem("não encontrado.\nCódigo do Documento: 6"));
}

TEST_F(Escrituracao, AnInvoiceCancelledWhileItIsBookedAgainStaysInTheBookAsCancelled)
{
    Banco outro(endereco);
    for (const char* modelo : {"55", "01"}) {
        roda("DELETE FROM fc_nfi; DELETE FROM fc_nf");
        criaNota();
        banco.ExecutaSQL("UPDATE fc_nf SET modelo = $1", {modelo});
        Escrit_EscrituraNFe(banco, 5);

        // Declared before the transaction, so that leaving early releases the lock before the
        // future waits for its thread.
        std::future<void> recomposicao;
        Transacao cancelamento(banco);
        CancelaEscritNFe(banco, 5);
        // Starts while the cancellation is not yet committed. It must wait and then see the
        // invoice as cancelled, or it would put the entry back in force.
        recomposicao = std::async(std::launch::async, [&] { Escrit_EscrituraNFe(outro, 5); });
        while (!banco.linha("SELECT FROM pg_locks WHERE pg_backend_pid() = ANY (pg_blocking_pids(pid))"))
            ASSERT_EQ(recomposicao.wait_for(std::chrono::milliseconds(5)), std::future_status::timeout);
        cancelamento.confirma();
        recomposicao.get();
        EXPECT_EQ(posicoes(), QStringList{"C"}) << modelo;
    }
}

TEST_F(Escrituracao, PisCofinsAndTheAccountFollowTheOperation)
{
    criaNota();
    // The accounts have a store of their own or serve all, with codfil NULL or 0. Store 1 gets its
    // own 31 rather than the general 30, and store 3, which has none, falls back to 30. The answer
    // is 0 when no account fits.
    roda(
        "INSERT INTO fisco_planocontacontabil (codigo, operacaoref, codfil) VALUES (30, '50', NULL), (31, '50', 1), (32, '50', 2), (40, '01', 0)");
    const tEscrit_Registro venda = Escrit_CarregaNfe(banco, 5);
    // The base is the whole 218,00: 1,65% is 3,597 and 7,6% is 16,568, each rounded to cents.
    EXPECT_EQ(venda.vPis, 3.60_rs);
    EXPECT_EQ(venda.vCofins, 16.57_rs);
    EXPECT_EQ(venda.itens[0].contaContabil, 31);
    EXPECT_EQ(Escrit_GrupoCfop(banco, 6107, 3), 30);
    EXPECT_EQ(Escrit_GrupoCfop(banco, 1407, 1), 40);
    EXPECT_EQ(Escrit_GrupoCfop(banco, 5107, 1), 0);

    // CST 07 goes with a base of zero and 01 with the full 218,00. CFOP 5411 shows that the regime
    // counts as well: 01 under 3, but 07 under 2.
    const std::tuple<int, int, QString> casos[] = {{5910, 3, "07"}, {5927, 3, "07"}, {5915, 3, "07"}, {6916, 3, "07"},
                                                   {5922, 3, "01"}, {5411, 3, "01"}, {5411, 2, "07"}};
    for (const auto& [cfop, regime, cst] : casos) {
        roda(QString("UPDATE fc_nfi SET cfop = %1; UPDATE filiais SET enquadfisco = %2").arg(cfop).arg(regime));
        const tEscrit_Registro nota = Escrit_CarregaNfe(banco, 5);
        EXPECT_EQ(nota.itens[0].cstCofins, cst);
        EXPECT_EQ(nota.vBcPis, cst == "07" ? 0 : 218);
    }
}

TEST_F(Escrituracao, AnInterstatePurchaseIsBookedUnderOurOwnCfops)
{
    criaCompra();
    // Beer under substitution, exempt eggs with 10% off, and more olive oil as a bonus.
    roda(
        "INSERT INTO icompra (codigo, seq, codprod, quant, unitario, desconto, cfop, cst, basecalc, icms, basest, aliqst, vipi) VALUES"
        " (9, 2, 3, 10, 20, 0, 6403, '010', 200, 12, 280, 9.43, 12), (9, 3, 4, 5, 10, 10, 6102, '040', 0, 0, 0, 0, 0),"
        " (9, 4, 2, 1, 10, 0, 6910, '090', 10, 12, 0, 0, 0);"
        "INSERT INTO fc_rege (codigo) VALUES (50); INSERT INTO fc_regei (codigo, outros) VALUES (50, 30);"
        "UPDATE icompra SET valor_icmsdeson = 3 WHERE seq = 3;"
        "UPDATE compra SET valortot = 390.4, vl_icmsdeson = 3, fc_regfrete = 50");
    // The total adds up as 100,00 + 200,00 of beer + 12,00 of IPI + 26,40 of ST (280,00 x 9,43%) +
    // 45,00 of eggs - 3,00 of relief + 10,00 of bonus = 390,40. The second booking must replace
    // the first.
    Escrit_EscrituraEntrada(banco, 9);
    Escrit_EscrituraEntrada(banco, 9);

    // The reference 55-001234567 is taken apart: 55 becomes the especie, and the number keeps its
    // last six digits.
    EXPECT_EQ(
        linhas(
            "SELECT codigo, especie, serie, numero, dtentrada, resp, vcontabil, useratu FROM fc_rege WHERE codvinculado = 9"),
        QStringList{"1|55|1|234567|2026-03-03|7|390.4|2"});
    // The first line is the freight from entry 50, which is not part of the 390,40. The beer's
    // 226,40 is goods plus ST, with IPI in its own column, and the eggs' 42,00 is 45,00 less 3,00.
    EXPECT_EQ(linhasDe("fc_regei"),
              (QStringList{"2353|0|0|0|0|30|0", "2102|100|12|12|0|0|0", "2403|0|0|0|0|226.4|12", "2102|0|0|0|42|0|0",
                           "2910|0|0|0|0|10|0"}));
    EXPECT_EQ(linhas("SELECT cfop_dest, codre FROM icompra ORDER BY seq"),
              (QStringList{"2102|1", "2403|3", "2102|2", "2910|3"}));

    // One item of tipo 01 moves the freight from 2353 to 2352. The number now comes from chavenfe,
    // where it is written as 000000432.
    roda(
        "UPDATE estoque SET tipo = '01' WHERE codigo = 4; UPDATE compra SET chavenfe = '31260333444555000181550010000004321000000017'");
    Escrit_EscrituraEntrada(banco, 9);
    EXPECT_EQ(linhasDe("fc_regei").first(), "2352|0|0|0|0|30|0");
    EXPECT_EQ(linhas("SELECT numero FROM fc_rege WHERE codvinculado = 9"), QStringList{"432"});
}

TEST_F(Escrituracao, HowAPurchasedItemIsTreated)
{
    criaCompra();
    const QString doSimples = "UPDATE compra SET crt = '1'; ";
    // Without a change the purchase is treated as "2102 1 000 12.00 50", so a difference comes
    // from mudanca. With CST 051, deferring the full 12,00 of tax puts the item in column 3, while
    // deferring 4,00 leaves 8,00 in column 1. A codre on the item is ignored unless codre_auto is
    // '1'.
    const struct {
        QString mudanca;
        QString tratamento; ///< CFOP, column, CST, ICMS and PIS CST.
        GerandoSped sped = GerandoSped::Nao;
    } casos[] = {
        {"UPDATE compra SET fornec = 9", "1102 1 000 12.00 50"},
        {"UPDATE compra SET fornec = 1", "1102 1 000 12.00 70"},
        {"UPDATE estoque SET tipo = '01'", "2101 1 000 12.00 50"},
        {"UPDATE estoque SET tipo = '01'; UPDATE icompra SET cfop = 6404, cst = '260'", "2401 3 060 0.00 50"},
        {"UPDATE estoque SET tipo = '07'", "2556 3 000 0.00 70"},
        {"UPDATE estoque SET tipo = '07'; UPDATE icompra SET cfop = 6403", "2407 3 000 0.00 50"},
        {"UPDATE estoque SET tipo = '07'; UPDATE icompra SET cfop = 6253", "2253 3 000 0.00 50"},
        {"UPDATE estoque SET tipo = '99'; UPDATE icompra SET cfop = 6303", "2303 3 000 0.00 50"},
        {"UPDATE estoque SET tipo = '09'; UPDATE icompra SET cfop = 6353", "2353 3 000 0.00 50"},
        {"UPDATE estoque SET tipo = '07'; UPDATE icompra SET cfop = 6251", "2556 3 000 0.00 70"},
        {"UPDATE filiais SET enquadfisco = 1", "2102 3 000 0.00 50"},
        {"UPDATE filiais SET enquadfisco = 1; UPDATE icompra SET cst = '500'", "2102 3 500 0.00 50", GerandoSped::Sim},
        {"UPDATE icompra SET cst = '220'", "2102 1 020 12.00 50"},
        {"UPDATE icompra SET cst = '051', valordiferimento = 12", "2102 3 051 0.00 50"},
        {"UPDATE icompra SET cst = '051', valordiferimento = 4", "2102 1 000 8.00 50"},
        {"UPDATE icompra SET codre = '2'", "2102 1 000 12.00 50"},
        {"UPDATE icompra SET codre = '2', codre_auto = '1'", "2102 2 040 0.00 50"},
        {doSimples + "UPDATE icompra SET cst = '101', icms = 2.5", "2102 1 101 2.50 50"},
        {doSimples + "UPDATE icompra SET cst = '102'", "2102 3 102 0.00 50"},
        {doSimples + "UPDATE icompra SET cst = '500'", "2102 3 060 0.00 50", GerandoSped::Sim},
        {"UPDATE icompra SET codre = '1'; UPDATE estoque SET icms_sai = 'F'", "2102 1 000 12.00 50", GerandoSped::Sim},
    };
    for (const auto& caso : casos) {
        // Undone at the end of the pass, so each case starts from the same purchase.
        const Transacao desfeita(banco);
        roda(caso.mudanca);
        const tEscrit_Itens item = Escrit_CarregaCompra(banco, 9, caso.sped).itens[0];
        EXPECT_EQ(QString("%1 %2 %3 %4 %5")
                      .arg(item.cfop)
                      .arg(int(item.codre))
                      .arg(item.cst, item.vIcms.texto(2), item.cstPis),
                  caso.tratamento)
            << qPrintable(caso.mudanca);
    }

    const std::pair<QString, QString> recusas[] = {
        {"UPDATE icompra SET cfop = 6999", "Não é possível definir o CFOP nº 6999 no Registro de Regras."},
        {"UPDATE estoque SET tipo = '55'", "Não foi possível encontrar o Registro de Tipos para o Tipo '55'."},
        {"UPDATE compra SET posicao = 'A'", "Posição do documento fiscal inválido: A."},
    };
    // Unlike the cases above, these changes stay, so their order counts: the unknown tipo is
    // reported while CFOP 6999 is still there, and the invalid posicao ahead of both.
    for (const auto& [mudanca, mensagem] : recusas) {
        roda(mudanca);
        EXPECT_EQ(falhaDe([&] { Escrit_EscrituraEntrada(banco, 9); }), mensagem);
    }
}

TEST_F(Escrituracao, APeriodIsBookedAgainOnlyWhereOlderRulesBookedIt)
{
    criaNota();
    criaCompra();
    Escrit_EscrituraNFe(banco, 5);
    Escrit_EscrituraEntrada(banco, 9);
    // Zeroes the value of the entries and books the period again: a value back at 100 or 218 shows
    // that the entry was redone, and 0 that it was skipped. The one arg fills both places of %1.
    const auto refeitos = [&](const QString& mudanca, int primeiroDia, int ultimoDia) {
        const Transacao desfeita(banco);
        roda(QString("UPDATE fc_rege SET vcontabil = 0, %1; UPDATE fc_regs SET vcontabil = 0, %1").arg(mudanca));
        Escrit_ReescrituraPeriodo(banco, {2026, 3, primeiroDia}, {2026, 3, ultimoDia});
        return linhas("SELECT e.vcontabil, s.vcontabil FROM fc_rege e, fc_regs s").join("");
    };

    // Both limits are included: the invoice is from the 31st at 18:00, and the purchase counts by
    // its entry on the 3rd, not its issue on the 1st.
    EXPECT_EQ(refeitos("veratu = '00'", 3, 31), "100|218");
    EXPECT_EQ(refeitos("veratu = '00'", 4, 30), "0|0");
    // The series ECF keeps an outgoing entry from being booked again, but not an incoming one.
    EXPECT_EQ(refeitos("veratu = '00', serie = 'ECF'", 1, 31), "100|0");
    for (const char* mudanca :
         {"veratu = '01'", "veratu = NULL", "veratu = '00', codfil = 2", "veratu = '00', posicao = 'C'"})
        EXPECT_EQ(refeitos(mudanca, 1, 31), "0|0") << mudanca;
}

TEST_F(Escrituracao, CancellingTouchesOnlyThatDocumentAndFollowsTheCallersTransaction)
{
    criaVenda();
    criaNota();
    Escrit_EscrituraNFCe(banco, 1);
    Escrit_EscrituraNFe(banco, 5);
    {
        // The cancellation joins this transaction and is undone with it at the end of the block.
        const Transacao desfeita(banco);
        CancelaEscritNFe(banco, 5);
    }
    // Neither call finds a document: the code is 0, and the note is of series 2, not 1.
    CancelaEscritNFe(banco, 0);
    CancelaEscritNFCe(banco, {.numero = 77, .serie = 1, .filial = 1});
    EXPECT_EQ(posicoes(), (QStringList{"F", "F"}));

    CancelaEscritNFCe(banco, {.numero = 77, .serie = 2, .filial = 1});
    // Makes the update of fc_nf fail, to show that the book entry is not cancelled without its
    // invoice: it is still "F" afterwards.
    roda("ALTER TABLE fc_nf ADD CONSTRAINT travada CHECK (posicao = 'F')");
    EXPECT_THAT(falhaDe([&] { CancelaEscritNFe(banco, 5); }), Contem("Falha no processamento da transação atual."));
    EXPECT_EQ(posicoes(), (QStringList{"C", "F"}));

    roda("ALTER TABLE fc_nf DROP CONSTRAINT travada");
    CancelaEscritNFe(banco, 5);
    // A completed cancellation reaches the entry, the invoice's posicao and its nfe_sit together,
    // and records the user.
    EXPECT_EQ(
        linhas("SELECT r.posicao, n.posicao, nfe_sit, coduser FROM fc_nf n JOIN fc_regs r ON codvinculado = n.codigo"),
        QStringList{"C|C|C|2"});
}
