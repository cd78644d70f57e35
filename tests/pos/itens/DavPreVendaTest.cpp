/*
 * Brings DAVs, pre-sales and return documents into the sale at the till, then checks the sale, the
 * screen total, the database and the offline base. A test writes documents with cria, queues
 * keystrokes and operator answers, and then calls the till routine that uses them up, so the
 * queuing has to come first. Several tests restart the till midway, because the sale must come
 * back as it stood. The ComEcf tests add a virtual fiscal printer, whose coupon has to agree with
 * the sale.
 */
#include "pos/itens/DavPreVenda.h"

#include "devices/support/BobinaDeTeste.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/Comandos.h"
#include "pos/Reinicio.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/Operacoes.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/LancaProduto.h"
#include "pos/itens/Restauracao.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/support/TesteComPdv.h"
#include "support/Tela.h"
#include "till_state/RotinasCaixa.h"

#include <QScopedValueRollback>

namespace {

class Documentos : public TesteComPdv {
protected:
    /// Two coffees at 9,00, which is not the shelf price, and a cancelled olive oil; 3,00 off the whole.
    void cria(int codigo, const QString& operacao, int cliente = 1)
    {
        // The total is 2 x 9 - 3 = 15, as the cancelled olive oil does not count.
        banco.insere("davpre",
                     {{"codigo", codigo},
                      {"codoff", codigo},
                      {"operacao", operacao},
                      {"davop", operacao == "DAV" ? std::optional(2) : std::nullopt},
                      {"resp", cliente},
                      {"vendor", 2},
                      {"codfil", 1},
                      {"descacres", -3},
                      {"total", 15}});
        banco.ExecutaSQL("INSERT INTO davpre_i (codigo, seq, codprod, posicao, quant, unitario) "
                         "VALUES ($1, 1, 1, 'A', 2, 9), ($1, 2, 2, 'C', 1, 20)",
                         {codigo});
    }

    // Call it before the routine that opens the form: it only registers what to type once the form
    // appears. The lambda copies its captures because it runs after this method has returned.
    void escolhe(const QString& teclas, bool confirma = false)
    {
        tela::aoAbrir<TFormPreVendaSelect>([=](auto&) {
            tela::digita(teclas);
            if (confirma)
                tela::tecla(Qt::Key_F7);
        });
    }

    void importa(int codigo)
    {
        escolhe(QString::number(codigo) + '\n');
        ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    }

    // Acts out a power cut: the restart clears the sale in memory and the restoration rebuilds it.
    // The answer must be queued before the question comes.
    void religa()
    {
        ReiniciaPDV(pdv);
        operador.responde("Deseja restaurar", true);
        OfereceRestauracao(pdv);
    }

    /// Who buys and sells, what is served, on which terms, and who released it.
    QList<int> partes()
    {
        // The expected lists in the tests rely on this order.
        const EstadoVenda& venda = caixa.venda;
        return {venda.cliente.codigo,  venda.vendedor,           venda.representante,
                venda.itemSe,          venda.tabelaPreco.codigo, venda.liberacaoSupervisor,
                PrazoAtual(pdv).plano, pdv.registroVenda.codigo};
    }

    QString posicao(int codigo)
    {
        return banco.escalar("SELECT posicao FROM davpre WHERE codigo = $1", {codigo}).texto();
    }
};

using ComEcf = Documentos;

} // namespace

TEST_F(Documentos, ADavIsRungUpOnceAsItStandsAndItsDiscountStaysADiscount)
{
    cria(12, "DAV");
    cria(2, "DAV");
    // The second import of the same number must add nothing: two lines, not four.
    for (const char* numero : {"12\n", "12\n"}) {
        escolhe(numero);
        ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    }
    ASSERT_EQ(itensDaVenda().size(), 2u);
    // A cancelled line still takes up a number and is kept with it negated, so the olive oil is
    // item -2.
    EXPECT_EQ(itensDaVenda()[1].item, -2);
    EXPECT_EQ(itensDaVenda()[0].ncm.size(), 8);
    EXPECT_EQ(tela.total, 15_rs);
    EXPECT_EQ(std::pair(caixa.venda.cliente.codigo, caixa.venda.vendedor), std::pair(1, 2));

    escolhe("2\n");
    ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    ZeraTotaisEspecies(caixa);
    EXPECT_EQ(caixa.venda.total, 30_rs);

    ReiniciaPDV(pdv);
    EXPECT_EQ(pdv.registroVenda.codigo, 0);
    operador.responde("Deseja restaurar", true);
    OfereceRestauracao(pdv);
    EXPECT_EQ(caixa.venda.davPre, QList<int>({12, 2}));
    EXPECT_EQ(tela.total, 30_rs);
}

TEST_F(Documentos, ACancelledLineTakesItsShareOfTheDavsDiscountWithIt)
{
    cria(1, "DAV");
    banco.ExecutaSQL("UPDATE davpre_i SET posicao = 'A', unitario = 2 WHERE seq = 2");
    escolhe("1\n");
    ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    vende({"3", "4"});
    CancelaItem(pdv, 4);
    EXPECT_EQ(tela.total, 47_rs);
    // Item 1 takes 3 x 18 / 20 = 2,70 of the discount with it, so 15,30 leaves the total: 47 -
    // 15,30 = 31,70. The other 0,30 stays with item 2 until that is cancelled too.
    CancelaItem(pdv, 1);
    EXPECT_EQ(tela.total, 31.70_rs);

    ReiniciaPDV(pdv);
    operador.responde("Deseja restaurar", true);
    OfereceRestauracao(pdv);
    EXPECT_EQ(tela.total, 31.70_rs);
    CancelaItem(pdv, 2);
    EXPECT_EQ(tela.total, 30_rs);
}

TEST_F(Documentos, EachKeepsItsOwnDiscountAlsoAfterAPowerCut)
{
    cria(1, "DAV");
    cria(2, "DAV");
    banco.ExecutaSQL("UPDATE davpre SET descacres = 0, total = 18 WHERE codigo = 2");
    importa(1);
    importa(2);
    EXPECT_EQ(tela.total, 33_rs);
    religa();
    // Document 1 used numbers 1 and 2, so item 3 is the coffee of document 2. Its 18,00 goes and
    // the 3,00 off document 1 stays.
    CancelaItem(pdv, 3);
    EXPECT_EQ(tela.total, 15_rs);
    // With no live line left, document 2 may come in again. Cancelling item 1 then takes 15,00 off
    // 33,00.
    importa(2);
    CancelaItem(pdv, 1);
    EXPECT_EQ(tela.total, 18_rs);
}

TEST_F(Documentos, WithTheLastOfItsLinesItTakesAwayAllThatItBrought)
{
    configura("AtTabPreco", "TRUE");
    cria(1, "DAV");
    banco.ExecutaSQL("INSERT INTO itemse (codigo, pessoa) VALUES (7, 1)");
    banco.ExecutaSQL("UPDATE davpre SET reptante = 10, itemse = 7, planove = 4, codsup = 1");
    const QList<int> ocioso = partes();
    importa(1);
    EXPECT_EQ(partes(), QList<int>({1, 2, 10, 7, 4, 1, 4, 1}));
    CancelaItem(pdv, 1);
    EXPECT_EQ(partes(), ocioso);
    EXPECT_FALSE(tela.clienteVisivel);

    importa(1);
    religa();
    // Cancelled lines keep their numbers, so the second import got 3 and 4.
    CancelaItem(pdv, 3);
    EXPECT_EQ(partes(), ocioso) << "a power cut makes no difference";

    banco.ExecutaSQL("UPDATE davpre SET vendor = 0");
    banco.ExecutaSQL("UPDATE cliente SET at_funario = 1 WHERE codigo = 1");
    importa(1);
    caixa.venda.vendedor = 1;
    // The import took the last two numbers, so the next number less 2 is the coffee. It is the
    // only live line, and cancelling it empties the document.
    CancelaItem(pdv, caixa.venda.proximoItem - 2);
    EXPECT_EQ(partes(), ocioso) << "F7 had proposed the customer's own seller";

    // Chosen before the import, the cashier's customer gives way to the document's and comes back
    // when that is cancelled. Chosen after it, the customer is simply left in place.
    for (const bool antes : {false, true}) {
        if (antes)
            DefineClienteDaVenda(caixa, {.cliente = 2});
        importa(1);
        EXPECT_EQ(caixa.venda.cliente.codigo, 1);
        if (!antes)
            DefineClienteDaVenda(caixa, {.cliente = 2});
        CancelaItem(pdv, caixa.venda.proximoItem - 2);
        EXPECT_EQ(caixa.venda.cliente.codigo, 2) << "the cashier's own choice stays";
    }
}

TEST_F(Documentos, OneTooOldForTheListIsFoundByItsNumber)
{
    cria(1, "DAV");
    // Adds as many documents as the list can hold, numbered from 2. The list ends at 2, so number
    // 1 drops off it, yet typing 1 must still find it.
    banco.ExecutaSQL("INSERT INTO davpre (codigo, codoff, operacao, codfil) "
                     "SELECT n, n, 'DAV', 1 FROM generate_series(2, $1 + 1) n",
                     {maximoDeDocumentosListados});
    EXPECT_EQ(DocumentosEmAberto(caixa, TipoDavPre::Dav).back().codigo, 2);
    importa(1);
    EXPECT_EQ(tela.total, 15_rs);
}

TEST_F(Documentos, OneForNobodyInParticularIsListedByItsRemark)
{
    for (const int dav : {1, 2, 3})
        cria(dav, "DAV", dav == 3 ? 1 : 999999);
    banco.ExecutaSQL("UPDATE davpre SET obs = E'JOSE DA\\nESQUINA' WHERE codigo > 1");
    QStringList nomes;
    for (const DocumentoEmAberto& dav : DocumentosEmAberto(caixa, TipoDavPre::Dav))
        nomes << dav.nomeCliente;
    // Document 3 shows its customer's name although it has a remark. Document 2 has no such
    // customer and shows the remark, with its line break turned into a space. Document 1 has
    // neither and falls back to the general name.
    EXPECT_THAT(nomes, testing::ElementsAre(Contem("MARIA"), "JOSE DA ESQUINA", "CONSUMIDOR FINAL"));
}

TEST_F(Documentos, OneOfAnotherCustomerWaitsForItsOwnSale)
{
    cria(1, "DAV");
    cria(2, "DAV", 2);
    importa(1);
    // The refusal holds while document 1 has a live line; once item 1 is cancelled, document 2 may
    // bring its own customer.
    EXPECT_THAT(falhaDe([&] { importa(2); }), Contem("outro cliente"));
    EXPECT_EQ(caixa.venda.cliente.codigo, 1);
    CancelaItem(pdv, 1);
    importa(2);
    EXPECT_EQ(caixa.venda.cliente.codigo, 2);
}

TEST_F(Documentos, OnePastItsValidityIsAskedAbout)
{
    cria(1, "DAV");
    const auto vale = [&](QDate ate) { banco.ExecutaSQL("UPDATE davpre SET dtvalid = $1", {ate}); };
    vale(Hoje().addDays(-1));
    operador.responde("terminou em " + FormataData(Hoje().addDays(-1))
                          + ".\nDeseja vendê-lo nas mesmas condições?\nPara os preços de hoje, responda \"Não\" e, em "
                            "Retaguarda, Vendas, DAV, ",
                      false);
    EXPECT_THROW(importa(1), Abortado);
    EXPECT_FALSE(OperacaoEmAndamento(caixa));
    // The last day still counts as valid, so this import needs no answer.
    vale(Hoje());
    importa(1);
}

TEST_F(Documentos, ItsDiscountLeavesTheCustomerThatMuchOfTheLimit)
{
    cria(1, "DAV", 2);
    importa(1);
    DefineClienteDaVenda(caixa, {.cliente = 2});
    // The document counts net of its discount: 200 - 15 = 185, where 18,00 would leave 182. The
    // product repriced to 185,00 then uses up the limit exactly.
    EXPECT_EQ(tela.limiteCliente, "Limite:  200,00 | Disponível:  185,00");
    banco.ExecutaSQL("UPDATE estoque SET venda = 185 WHERE codigo = 2");
    vende({"2"});
    EXPECT_EQ(tela.limiteCliente, "Limite:  200,00 | Disponível:  0,00");
}

TEST_F(Documentos, WhatIsMadeAsItIsSoldIsNeverShort)
{
    configura("Ecf_SupOpEstInsuficiente", "TRUE");
    configura("Ecf_ProdAuto", "TRUE");
    banco.ExecutaSQL("UPDATE estqt SET qtl = 0 WHERE codprod = 14");
    cria(1, "DAV");
    banco.ExecutaSQL("UPDATE davpre_i SET codprod = 14 WHERE seq = 1");
    importa(1);
    vende({"2*14"});
    EXPECT_EQ(itensDaVenda().size(), 3u);
}

TEST_F(Documentos, ItsCustomerInheritsNoReleaseFromTheOneBefore)
{
    cria(1, "DAV");
    banco.ExecutaSQL("UPDATE cliente SET posicao = 'B' WHERE codigo IN (1, 2)");
    supervisor.libera("Solicite liberação");
    // Customer 2 is blocked and enters by this release. The import swaps in customer 1, also
    // blocked, and must drop both the dependent and the release, so that choosing customer 1 asks
    // again.
    DefineClienteDaVenda(caixa, {.cliente = 2, .dependente = 7});
    escolhe("1\n");
    ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    EXPECT_EQ(caixa.venda.dependente, 0);
    supervisor.recusa("Solicite liberação");
    falhaDe([&] { DefineClienteDaVenda(caixa, {.cliente = 1}); });
}

TEST_F(Documentos, OneThatFailsIsNotRecordedAndLeavesTheSaleAlone)
{
    configura("Servico", "TRUE");
    cria(1, "PRE");
    banco.ExecutaSQL("UPDATE estoque SET chkfunariovnd = '1' WHERE codigo = 16");
    banco.ExecutaSQL("UPDATE davpre_i SET codprod = 16 WHERE seq = 1");
    vende({"3"});
    escolhe("1\n");
    falhaDe([&] { ImportaDavPreVenda(pdv, TipoDavPre::PreVenda); });
    // The document fails on its first line, after product 3 was already sold. Neither its number
    // nor its lines may remain: 30,00 is product 3 alone.
    EXPECT_TRUE(operador.viu("vínculo de funcionário") && operador.viu("Falha na solicitação nº 1"));
    EXPECT_TRUE(caixa.venda.davPre.isEmpty());
    EXPECT_EQ(tela.total, 30_rs);
}

TEST_F(Documentos, OneThatDoesNotFitLeavesTheOpenSaleAlone)
{
    cria(1, "DAV");
    vende({"3"});
    const auto recusa = [&](const char* motivo) {
        escolhe("1\n");
        falhaDe([&] { ImportaDavPreVenda(pdv, TipoDavPre::Dav); });
        EXPECT_TRUE(operador.viu(motivo));
        EXPECT_EQ(tela.total, 30_rs);
    };
    // With 990 next, 989 numbers are used and two more would make 991. The document's cancelled
    // line counts, as it takes a number too.
    caixa.venda.proximoItem = 990;
    recusa("Itens: 989 na venda e 2 no documento, mas cabem 990.");
    caixa.venda.proximoItem = 2;
    // Adds 998 lines to the two already there, too many even for an empty sale.
    banco.ExecutaSQL("INSERT INTO davpre_i (codigo, seq, codprod, posicao, quant, unitario) "
                     "SELECT 1, s, 1, 'A', 1, 9 FROM generate_series(3, 1000) s");
    recusa("O documento tem 1000 itens, mas cabem 990 em uma venda.\nDivida-o em dois.");
    const QScopedValueRollback reunidos(caixa.venda.davPre, QList<int>(28, 99));
    recusa("A venda já reúne 28 documentos.");
}

TEST_F(Documentos, APowerCutWhileOneIsRungUpLeavesNoneOfItsLines)
{
    /// Looks, at each line shown, at what a restart would find.
    struct Vigia : TelaCaixa {
        // Reads a copy of the files, because only what is on disk outlives a power cut. No item
        // may be there at any line shown, so the document's lines must not be saved one by one as
        // they appear. A new folder for each line is needed because QFile::copy does not
        // overwrite.
        void acrescentaItem(const ItemDbf&) override
        {
            const QString copia = PastaSistema() + QString("copia%1/").arg(++linhas);
            QDir().mkpath(copia);
            for (const QString& arquivo : QDir(PastaOffLine()).entryList(QDir::Files))
                QFile::copy(PastaOffLine() + arquivo, copia + arquivo);
            EXPECT_TRUE(BaseOffLine(copia).itens.todas().empty());
        }
        int linhas = 0;
    } vigia;
    cria(1, "DAV");
    escolhe("1\n");
    caixa.usaTela(&vigia);
    ImportaDavPreVenda(pdv, TipoDavPre::Dav);
    caixa.usaTela(&tela);
    EXPECT_EQ(vigia.linhas, 2);
    EXPECT_EQ(itensDaVenda().size(), 2u);
}

TEST_F(Documentos, OneSoldElsewhereWhileTheListWasOpenIsRefused)
{
    cria(1, "DAV");
    // The document is finalised after the list was filled but before the choice, so the import has
    // to check its state again.
    tela::aoAbrir<TFormPreVendaSelect>([&](auto&) {
        banco.ExecutaSQL("UPDATE davpre SET posicao = 'F'");
        tela::digita("1\n");
    });
    EXPECT_THAT(falhaDe([&] { ImportaDavPreVenda(pdv, TipoDavPre::Dav); }), Contem("já foi finalizado"));
    EXPECT_FALSE(OperacaoEmAndamento(caixa));
}

TEST_F(Documentos, OneChangedSinceItWasRungUpIsPaidOnceItIsBroughtInAgain)
{
    cria(1, "DAV");
    importa(1);
    // Only the database changes, so payment finds that the sale no longer matches the document.
    // The new import works from the lines, 3 x 9 - 3 = 24, and not from the stored total of 15.
    banco.ExecutaSQL("UPDATE davpre_i SET quant = 3 WHERE seq = 1");
    EXPECT_THAT(falhaDe([&] { IniciaPagamento(pdv); }), Contem("(F3) e importe-o de novo pelo menu Venda."));
    CancelaItem(pdv, 1);
    importa(1);
    IniciaPagamento(pdv);
    EXPECT_EQ(caixa.venda.total, 24);
}

TEST_F(Documentos, AReturnDavIsPaidBackLessItsDiscountAndJoinsNoSale)
{
    configura("DevSemCupom", "TRUE");
    const BobinaDeTeste bobina;
    cria(1, "DD");
    cria(2, "DAV");
    for (const char* numero : {"1\n", "2\n"}) {
        escolhe(numero);
        Protege([&] { ImportaDavPreVenda(pdv, TipoDavPre::Dav); });
    }
    EXPECT_TRUE(operador.viu("reunir uma venda e uma devolução"));
    tela::aoAbrir<TFormDevolucVnd>([](auto&) { tela::tecla(Qt::Key_F7); });
    operador.responde("devolução de R$ 15,00 em dinheiro", true);
    FinalizaOperacao(pdv);
    // The return is finalised, while the DAV refused beside it stays open.
    EXPECT_EQ(posicao(1) + posicao(2), "FA");
    ASSERT_EQ(base.movpdv.todas().size(), 1u);
    EXPECT_EQ(base.movpdv.ultima()->valor, -15_rs);
}

TEST_F(Documentos, PreSalesOfOneCustomerMerge)
{
    cria(1, "PRE");
    cria(2, "PRE");
    cria(3, "PRE", 2);
    escolhe("1\n3\n", true);
    EXPECT_THAT(falhaDe([&] { MesclaPreVendas(pdv); }), Contem("clientes diferentes"));
    escolhe("1\n2\n", true);
    MesclaPreVendas(pdv);
    EXPECT_EQ(caixa.venda.davPre, QList<int>({1, 2}));
    EXPECT_EQ(tela.total, 30_rs);
}

TEST_F(ComEcf, ACancelledPreSalePassesThroughACancelledCoupon)
{
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    cria(7, "PRE");
    banco.ExecutaSQL("UPDATE davpre SET comanda = 12");
    escolhe("7\n");
    operador.responde("Confirma o cancelamento da pré-venda nº 7, comanda 12, de R$ 15,00?", true);
    SolicitaCancelamentoPreVenda(pdv);
    EXPECT_EQ(posicao(7), "C");
    EXPECT_GT(banco.escalar("SELECT ecfcoo FROM davpre").inteiro(), 0);
    EXPECT_THAT(ecf.fita().texto(), testing::AllOf(Contem("PV0000000007"), Contem("CANCELADO")));
    EXPECT_FALSE(OperacaoEmAndamento(caixa) || !pdv.restauraUltVenda.SemVendaPendente());
}

TEST_F(ComEcf, TheCouponAndTheSaleAgreeWhateverIsRefusedOrCancelled)
{
    configura("ECFPRECODIFERENCIADO", "TRUE");
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    vende({"0,355*6", "3*12", "3*12", "2"});
    CancelaItem(pdv, 4);
    // The printer fails while product 1 is rung up, so that line must be absent from the sale, the
    // coupon and the offline base alike. The four lines left include the cancelled one.
    ecf.provocaPassageira(FalhaEcf::SemPapel);
    falhaDe([&] { LancaProduto(pdv, "1"); });
    EXPECT_EQ(itensDaVenda().size(), 4u);
    EXPECT_EQ(caixa.venda.subtotal, 31.26_rs);
    EXPECT_EQ(ecf.ecf_SubtotalCupom(), caixa.venda.subtotal);
    EXPECT_EQ(base.itensDoDocumento(1, caixa.ecf.CooDocumentoAtual).size(), 4u);

    // Discarding the sale must end its coupon too, or the next one would start from 31,26 instead
    // of zero.
    DescartaVendaAberta(pdv, "Teste");
    EXPECT_EQ(caixa.ecf.CooDocumentoAtual, 0);
    vende({"1"});
    EXPECT_EQ(ecf.ecf_SubtotalCupom(), 10_rs);
}

TEST_F(ComEcf, APriceInFractionsOfACentComesToTheSameOnTheCoupon)
{
    // 10 x 5,899 = 58,99 and 100 x 0,124 = 12,40, together 71,39. Rounding the unit prices to
    // cents first would give 59,00 + 12,00 = 71,00.
    banco.ExecutaSQL("UPDATE estoque SET venda = CASE codigo WHEN 1 THEN 5.899 ELSE 0.124 END WHERE codigo IN (1, 2)");
    EcfVirtual& ecf = LigaEcfVirtual(caixa);
    vende({"10*1", "100*2"});
    EXPECT_EQ(caixa.venda.subtotal, 71.39_rs);
    EXPECT_EQ(ecf.ecf_SubtotalCupom(), 71.39_rs);
}

TEST_F(ComEcf, TheZReductionExpiresOldPreSalesAndBlocksTheTill)
{
    LigaEcfVirtual(caixa);
    cria(1, "PRE");
    cria(2, "PRE");
    // Each document is as many days old as its number: 1 dates from yesterday and stays open, 2 is
    // a day older and gets cancelled.
    banco.ExecutaSQL("UPDATE davpre SET emissao = $1::timestamp - codigo * interval '1 day'", {Agora()});
    operador.responde("Confirma emissão da Redução Z", true);
    ReducaoZ(pdv);
    EXPECT_EQ(posicao(1) + posicao(2), "AC");
    EXPECT_THAT(tela.letreiros.last(), Contem("APENAS PARA CONSULTA"));
    falhaDe([&] { LancaProduto(pdv, "1"); });
    EXPECT_FALSE(OperacaoEmAndamento(caixa));
}

TEST_F(ComEcf, APrinterThatFailsToStartDoesNotCutTheResetShort)
{
    LigaEcfVirtual(caixa);
    // The leftover subtotal makes an operation look open, so the reset has something to clear. It
    // must finish that even though the printer is switched off, and mark the printer unavailable.
    caixa.ecf.CodigoEcf = 0;
    caixa.venda.subtotal = 10;
    EcfVirtual::provoca(FalhaEcf::Desligada);
    ReiniciaPDV(pdv);
    EXPECT_FALSE(OperacaoEmAndamento(caixa) || caixa.ecf.EcfDisponivel);
}
