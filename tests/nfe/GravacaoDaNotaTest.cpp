/*
 * Saves invoices against a real database and reads the stored rows back. A request goes through
 * the invoice screen without showing it, or a loaded or built invoice goes straight to GravaNota
 * with the version it was opened at. What the screen refuses is read from the operator's messages,
 * and what GravaNota refuses from the failure it raises. Second connections play the other
 * workstation, so several tests depend on which connection saves first and which version each one
 * holds.
 */
#include "core/Configuracao.h"
#include "core/Telas.h"
#include "fiscal_files/sped/Sped.h"
#include "fiscal_files/support/LeitorSped.h"
#include "nfe/envio/ListaDeNotas.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "nfe/nota/Incorporacao.h"
#include "nfe/support/TesteComNotas.h"
#include "platform/Relogio.h"

#include <thread>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class GravacaoDaNota : public TesteComNotas {
protected:
    // The result is the code of the stored invoice, or 0 when the save was refused and a message
    // was left for the operator.
    static int finaliza(const tNfeNota& geracao)
    {
        return AbreTela(TelaNotaFiscal{.geracao = geracao, .exibir = false});
    }

    // Does the same save without the screen, on a connection of the caller's choice. The
    // transaction stays with the caller, so aoMesmoTempo can leave this invoice written but
    // uncommitted.
    int grava(Banco& conexao, const tNfeNota& geracao)
    {
        const NotaFiscal nota = NotaDaGeracao(conexao, geracao);
        VersaoDeDocumento nova;
        return GravaNota(conexao, nota, IncorporaItens(conexao, geracao.itens, nota.partes), nova);
    }

    /// Saves `segunda` here while another workstation has saved `primeira` and not yet committed.
    void aoMesmoTempo(const tNfeNota& primeira, const tNfeNota& segunda)
    {
        // The order of these declarations matters: the thread is joined first on the way out,
        // while the transaction and the connection it uses still exist.
        Banco outra(endereco);
        Transacao transacao(outra);
        grava(outra, primeira);
        // Commits only once the server reports a session waiting on a lock held by this
        // connection. That proves the two saves overlap without relying on a delay, but it also
        // means the second save must come to wait on the first, because nothing else ends the
        // loop.
        const std::jthread confirma([&] {
            while (
                outra
                    .escalar(
                        "SELECT count(*) FROM pg_locks WHERE NOT granted AND pg_backend_pid() = ANY (pg_blocking_pids(pid))")
                    .inteiro()
                == 0)
                std::this_thread::yield();
            transacao.confirma();
        });
        finaliza(segunda);
    }
};

TEST_F(GravacaoDaNota, AnInvoiceFinishedUnseenTakesWhatWasHandedOverAndLinksItsSale)
{
    banco.executaRoteiro("UPDATE cliente SET trans_placa = 'ABC1D23', trans_uf = 'SP' WHERE codigo = 9;"
                         "UPDATE ibpt_ncm SET aliqnac = 10, aliqimp = 20; SELECT usp_wflagdb('ESP_NF', '01')");
    tNfeNota pedido = venda();
    pedido.modelo = "55";
    // Five at 20 and five at 10 make the total of 150. The approximate taxes of 20,00 are 10% of
    // the first line's 100 plus 20% of the second line's 50, and 20 of 150 is 13,33%.
    pedido.itens = {{.codigo = 2, .cfop = 102, .quant = 5, .unitario = 20},
                    {.codigo = 20, .cfop = 102, .quant = 5, .unitario = 10}};
    pedido.transporte = {.modo = "0", .transportador = 9, .volumes = 2};
    // Longer than the 2000 characters expected in obsf. The typed text is what gets cut, and the
    // tax sentence after it must survive whole.
    pedido.obsF = QString(3000, u'x');
    pedido.obsC = "Pedido 10.";
    pedido.vlrAproxIbpt = pedido.ocultarTributos = true;

    EXPECT_EQ(finaliza(pedido), 1);
    EXPECT_THAT(operador.mensagens, IsEmpty());
    EXPECT_THAT(linhas("SELECT modelo, numero, totnf, transportplaca, nfe_vol, flag_ocultar_tributos, length(obsf), "
                       "ltrim(obsf, 'x'), obsc ~ '^MD5: [0-9A-F]{32} Pedido 10.$' FROM fc_nf"),
                ElementsAre("55|1|150|ABC1D23|2|1|2000| Valor Aproximado dos Tributos 20,00 (13,33%) Fonte: IBPT.|t"));
    // The link is found by kind of document as well as by code: the same 10 taken as an internal
    // movement has no invoice.
    EXPECT_EQ(fisco_NfVinculada(banco, {10}), 1);
    EXPECT_EQ(fisco_NfVinculada(banco, {10, TipoDeAnexo::movimentoInterno}), 0);

    // The same sale again. It is refused while its invoice stands, and accepted once posicao is C,
    // with a new code and the next number.
    EXPECT_EQ(finaliza(venda()), 0);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("já vinculada a esta transação.\n\n     Número: 000001\n")));
    banco.ExecutaSQL("UPDATE fc_nf SET posicao = 'C'");
    EXPECT_EQ(finaliza(venda()), 2);
    EXPECT_THAT(linhas("SELECT numero, flag_ocultar_tributos, obsf FROM fc_nf WHERE codigo = 2"), ElementsAre("2|0|"));
}

TEST_F(GravacaoDaNota, TheTaxFileTakesTheCreditThatTheStoresOwnEntryStates)
{
    GravaConfig(ParametrosDaDemonstracao());
    const int empresa = 4, consumidor = 1;
    // The supplier and the CFOP decide the credit together. The same 1102 gives 50 from a company
    // and 70 from a consumer, while the consumer's return under 1202 does give credit and 1916
    // from a company does not.
    for (const auto& [cfop, pessoa] :
         {std::pair(1102, empresa), {1102, consumidor}, {1202, consumidor}, {1916, empresa}}) {
        ASSERT_GT(finaliza({.operacao = "E",
                            .resp = pessoa,
                            .modelo = "55",
                            .itens = {{.codigo = 2, .cfop = cfop, .quant = 2, .unitario = 20}}}),
                  0);
    }
    EXPECT_THAT(linhas("SELECT cstpis, basepis, aliqpis, aliqcofins FROM fc_nfi ORDER BY codigo"),
                ElementsAre("50|40|1.65|7.6", "70|0|0|0", "50|40|1.65|7.6", "70|0|0|0"));

    // The entries are dated inside the month that the file is asked for.
    banco.ExecutaSQL("UPDATE fc_nf SET nfe_sit = 'A', emissao = '2019-03-15'");
    const OpcoesSped marco{
        .arquivo = pasta + "SPED.TXT", .inicio = QDate(2019, 3, 1), .fim = QDate(2019, 3, 31), .Contribuicoes = true};
    ASSERT_THAT(GeraSped(banco, marco), IsEmpty());
    // Each credited row has a base of 2 x 20 = 40, hence 0,66 at 1.65% and 3,04 at 7.6%. The file
    // must repeat the codes stored with the entries.
    EXPECT_THAT(LeitorSped(marco.arquivo).campos("C170", "cstpis basepis pis cofins"),
                ElementsAre("50|40,00|0,66|3,04", "70|0,00|0,00|0,00", "50|40,00|0,66|3,04", "70|0,00|0,00|0,00"));
}

TEST_F(GravacaoDaNota, ASaleChangedOrCancelledWhileItsInvoiceWasOpenGetsNone)
{
    // The code and codoff differ on purpose: the message has to name 77, the number the operator
    // knows, and not 10.
    banco.ExecutaSQL("INSERT INTO venda (codigo, codoff, codfil) VALUES (10, 77, 1)");
    // Each call takes the version of the sale at that moment. The first request is therefore stale
    // after AvancaVersao, while the later ones are up to date and can be refused only for the
    // cancellation.
    const auto aberta = [this] {
        tNfeNota pedido = venda();
        pedido.versoes = {VersaoDeDocumento(banco, TipoDeDocumento::Pedido, 10)};
        return pedido;
    };
    const tNfeNota anterior = aberta();
    AvancaVersao(banco, TipoDeDocumento::Pedido, {10});
    EXPECT_EQ(finaliza(anterior), 0);
    banco.ExecutaSQL("UPDATE venda SET cancelado = data");
    EXPECT_EQ(finaliza(aberta()), 0);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("foi alterado por"), Contem("venda nº 77 foi cancelada")));
    banco.ExecutaSQL("UPDATE venda SET cancelado = NULL");
    EXPECT_EQ(finaliza(aberta()), 1);
}

TEST_F(GravacaoDaNota, ThePersonsOwnBranchIssuesNumbersAndKeepsTheInvoice)
{
    abreFilialNaBahia();
    GravaConfig("NfObsFiscoSimples", "OPTANTE");
    // The branch set for the person wins over the branch 1 that the request asks for. Branch 2
    // counts for itself, so the second invoice stored is again number 1.
    banco.ExecutaSQL("UPDATE cliente SET codfilnf = 2 WHERE codigo = 5");
    tNfeNota pedido = venda(11);
    pedido.resp = 5;
    pedido.filial = 1;
    finaliza(venda());
    finaliza(pedido);

    NotaFiscal nota = CarregaNota(banco, 2);
    ItensDaNota itens = CarregaItensDaNota(banco, 2);
    // Under 500 the substitution was withheld earlier: it is stored in bstant and vstant, leaves
    // bst and vst at 0 and adds nothing to the total of 40. Loading must put it back in the same
    // fields.
    itens[0].cfop = 5405;
    itens[0].cst = "500";
    itens[0].baseSt = 50;
    itens[0].valorSt = 9;
    // Changed after the invoice was loaded. Saving must neither move it to another branch nor
    // overwrite the key with the blank one in memory.
    banco.executaRoteiro("UPDATE cliente SET codfilnf = 0; UPDATE fc_nf SET nfe_key = '29'");
    VersaoDeDocumento aberta(banco, TipoDeDocumento::NotaFiscal, 2);
    EXPECT_EQ(GravaNota(banco, nota, itens, aberta), 2);
    EXPECT_THAT(linhas("SELECT codfil, crt, numero, obsf, nfe_key, totnf, bst, vst, bstant, vstant FROM fc_nf "
                       "JOIN fc_nfi USING (codigo) WHERE codigo = 2"),
                ElementsAre("2|1|1|OPTANTE|29|40|0|0|50|9"));
    EXPECT_EQ(CarregaItensDaNota(banco, 2), itens);
}

TEST_F(GravacaoDaNota, AStoredInvoiceIsNotSavedOnceTheAuthorityMayHoldIt)
{
    finaliza(venda());
    NotaFiscal nota = CarregaNota(banco, 1);
    nota.natureza = "OUTRA";
    VersaoDeDocumento aberta(banco, TipoDeDocumento::NotaFiscal, 1);
    const auto regrava = [&] { GravaNota(banco, nota, CarregaItensDaNota(banco, 1), aberta); };
    {
        // The mark of an invoice being sent is held by another connection and lasts as long as
        // this object, so the block has to end before the next cases.
        Banco outra(endereco);
        const NotaEmEnvio emEnvio(outra, 1);
        EXPECT_THAT(falhaDe(regrava), Contem("sendo enviada"));
    }
    // Each statement clears the mark of the one before, so that every mark is shown to be enough
    // by itself.
    for (const char* envio : {"UPDATE fc_nf SET nfe_lot = 7", "UPDATE fc_nf SET nfe_lot = NULL, ambiente = 'P'",
                              "UPDATE fc_nf SET ambiente = NULL, nfe_sit = 'R'"}) {
        banco.ExecutaSQL(envio);
        EXPECT_THAT(falhaDe(regrava), Contem("já foi enviada"));
    }
    EXPECT_THAT(linhas("SELECT natureza FROM fc_nf"), ElementsAre("VENDA"));
}

TEST_F(GravacaoDaNota, WhoeverSavesAnInvoiceThatChangedSinceItWasOpenedIsToldByWhom)
{
    finaliza(venda());
    Banco outra(endereco);
    NotaFiscal nota = CarregaNota(banco, 1);
    const ItensDaNota itens = CarregaItensDaNota(banco, 1);
    const auto altera = [&](Banco& conexao, const QString& natureza, VersaoDeDocumento& aberta) {
        nota.natureza = natureza;
        GravaNota(conexao, nota, itens, aberta);
    };
    // Both are opened at the same version. A save moves the version passed to it forward, which is
    // why the second save through la succeeds while aqui stays behind.
    VersaoDeDocumento aqui(banco, TipoDeDocumento::NotaFiscal, 1), la(outra, TipoDeDocumento::NotaFiscal, 1);
    altera(outra, "DE LA", la);
    EXPECT_THAT(falhaDe([&] { altera(banco, "DAQUI", aqui); }), Contem("foi alterado por"));
    altera(outra, "DE LA TAMBEM", la);

    // Setting the departure date advances the version too, so even the workstation that saved last
    // has to open the invoice again.
    AtualizaDataDeSaida(banco, 1, Agora());
    EXPECT_THAT(falhaDe([&] { altera(outra, "OUTRA", la); }), Contem("foi alterado por"));
    EXPECT_THAT(linhas("SELECT natureza, dtsaida IS NOT NULL FROM fc_nf"), ElementsAre("DE LA TAMBEM|t"));
}

TEST_F(GravacaoDaNota, APackageKeepsItsWholeBarcodeAndItsUnits)
{
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    // Sixteen characters with letters, longer than any GTIN, so a column or conversion made for
    // numeric barcodes would spoil it.
    const QString codigo = "CX-PARAFUSO-0012";
    banco.ExecutaSQL("UPDATE estcod SET ean = $1 WHERE un = 'CX'", {codigo});
    tNfeNota pedido = venda();
    pedido.itens = {
        {.codigo = 8, .cfop = 405, .quant = 2, .unitario = 20, .unEmb = "CX", .eanEmb = codigo, .fator = 12}};
    EXPECT_EQ(finaliza(pedido), 1);
    EXPECT_THAT(linhas("SELECT eannf, quant * fatorean FROM fc_nfi"), ElementsAre(codigo + "|24"));
    // With the stored factor gone it has to be found again by barcode. Product 1 now has the same
    // barcode with 50, so the lookup must go by product too.
    banco.ExecutaSQL("UPDATE fc_nfi SET fatorean = NULL");
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean, fator) VALUES (1, $1, 50)", {codigo});
    EXPECT_EQ(CarregaItensDaNota(banco, 1).at(0).fator, 12) << "not another product's";
}

TEST_F(GravacaoDaNota, TwoWorkstationsMakeOneInvoiceOfASaleAndConsecutiveNumbersOfTwo)
{
    // The second save waits for the first and then finds the sale linked. It uses up no number:
    // the next two sales get 2 and 3.
    aoMesmoTempo(venda(10), venda(10));
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("já vinculada")));
    aoMesmoTempo(venda(11), venda(12));
    EXPECT_THAT(linhas("SELECT numero, codvnd FROM fc_nf JOIN fc_nfref ON codnf = codigo ORDER BY numero"),
                ElementsAre("1|10", "2|11", "3|12"));
}

} // namespace
