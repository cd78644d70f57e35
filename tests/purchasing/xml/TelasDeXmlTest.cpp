/*
 * Drives the supplier invoice screens with simulated keys and checks what they leave in the grids,
 * the database, the archive folder and the messages. A test writes an invoice file, loads it
 * inside naImportacao, which runs its steps in the import screen over an open purchase form, and
 * then finishes or archives the purchase from that form. Answers and handlers are queued before
 * the key that needs them: operador.responde and operador.escolhera for questions, tela::aoAbrir
 * for a screen about to open. Reading novasMensagens also consumes what it returns, so a later
 * check sees just the newer messages. PortalDaNfe adds a local server process, from which invoices
 * are fetched by key instead of read from disk.
 */
#include "core/forms/FormPedeTexto.h"
#include "platform/Arquivos.h"
#include "products/forms/RegistroDeTelas.h"
#include "products/forms/cadastro/FormRegEstoque.h"
#include "purchasing/forms/recebimento/FormCompraRecebtoEditarItens.h"
#include "purchasing/forms/xml/FormEstAssociaCodProd.h"
#include "purchasing/forms/xml/FormFisco_nfeSiteSefaz.h"
#include "purchasing/support/TesteDeXml.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "stock/Inventario.h"
#include "stock/Lancamento.h"
#include "support/ServidorLocal.h"
#include "support/SoTeclaEnter.h"

#include <csignal>
#include <sys/prctl.h>

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

// A grid row as the import screen shows it: line number, supplier's code, barcode, description,
// unit, linked product and how the link was found. This one is linked by its barcode from the
// start.
const QString cafe = "001|CF-250|7899900000011|CAFÉ TORRADO|UN|1.CAFE TORRADO SERRA AZUL 250G|EAN";
// Ends after an empty product column, so a test completes it: with "|" for a line not linked yet,
// or as cervejaLigada does for a line linked by hand.
const QString cerveja = "002|AB-100||CERVEJA ARTESANAL 1L|UN|";
const QString cervejaLigada = cerveja + "3.CERVEJA ARTESANAL SERRA AZUL 1L|Manual";

class TelasDeXml : public TesteDeXml {
protected:
    // Leaves the purchase form holding both lines of the invoice, its supplier registered and the
    // beer linked to product 3. It expects a supplier not yet known, so it can run once per
    // database.
    void importaCampinas()
    {
        naImportacao([&] {
            carrega(campinas);
            EXPECT_THAT(tela::texto("lblStatus"), Contem("Fornecedor desconhecido"));
            EXPECT_EQ(tela::texto("edtValor"), "2.206,54");
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe, cerveja + "|"));
            // Tried too early on purpose: with one line unlinked, F7 must refuse, name that line
            // and keep the import screen open for the steps that follow.
            tela::tecla(Qt::Key_F7);
            EXPECT_EQ(novasMensagens(),
                      "Item não cadastrado ou não referenciado.\nCERVEJA ARTESANAL 1L\n"
                      "Tecle F6 para cadastrá-lo ou anexá-lo a um produto.");
            // Declining the supplier's registration must change nothing, which is why the same
            // question can be asked again and accepted just below.
            operador.responde("Confirma cadastramento?", false);
            tela::tecla(Qt::Key_F6);
            operador.responde("Confirma cadastramento?", true);
            // Links the row at index 1, the beer, to product 3. The supplier's confirmation is
            // queued before it because the question comes up along the way.
            anexa(1, 3);
            EXPECT_EQ(tela::texto("lblStatus"), "Nota Fiscal não cadastrada.");
            tela::tecla(Qt::Key_F7);
        });
    }

    // Finishes the purchase that importaCampinas left in the form and checks stock and tax books.
    // Shared by several tests, so that each way of getting there has to end in the same figures.
    void finalizaNaTela()
    {
        operador.responde("Confirma finalização", true);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(novasMensagens(), "");
        // Unit costs are the line totals over the quantities: 1990.00 / 300 = 6.6333 and 216.54 /
        // 10 = 21.654. The two totals add up to the 2.206,54 shown at import.
        EXPECT_THAT(entradas(), ElementsAre("1|300|6.6333", "3|10|21.654"));
        // The coffee is taxed in full, 18% of 1990 being 358.20. The beer has no base, and its
        // whole value goes to the column for other amounts.
        EXPECT_THAT(
            linhas("SELECT codfisco, basecalc, round(basecalc * aliq / 100, 2), outros FROM fc_regei ORDER BY 1"),
            ElementsAre("1102|1990|358.2|0", "1403|0|0|216.54"));
    }

    // Looks through the subfolders too, so a test needn't know in which one a purchase's file is
    // kept.
    QStringList arquivados() const { return ListaArquivos(pasta + "XmlsCompras/", "*", Subpastas::Sim); }

    // Written when the fixture is built, before a test body runs. The unusual case of the
    // extension matters: the file dialog is later expected to list this very name.
    const QString campinas = arquivoDe(NotaDeCampinas(), "campinas.Xml");
};

// Covers the whole path of a first invoice, then loads the same file again to show what was
// remembered: the supplier, the link made by hand and the invoice itself.
TEST_F(TelasDeXml, ANewSuppliersInvoiceIsLinkedFinishedAndArchivedAndThenKnown)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    importaCampinas();
    finalizaNaTela();
    // An ASSERT, because the next line indexes the list and must not run on an empty one.
    ASSERT_EQ(arquivados().size(), 1);
    EXPECT_EQ(LeArquivo(arquivados()[0]), LeArquivo(campinas));

    naImportacao([&] {
        carrega(campinas);
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(cafe, cervejaLigada));
        EXPECT_THAT(tela::texto("lblStatus"), Contem("Nota Fiscal já cadastrada  ::  Posição:  F"));
        tela::tecla(Qt::Key_Escape);
    });
    // Finishing had emptied the form, and leaving the second import by Escape must not put
    // anything back into it.
    EXPECT_EQ(form.recebimento().xml.conteudo, "");
    EXPECT_THAT(tela::linhas("gridItens"), IsEmpty());
}

// Archives the purchase, reopens it from the database and confirms both lines unchanged. The final
// figures must be those of a purchase finished straight after import.
TEST_F(TelasDeXml, ItFinishesAsImportedAfterBeingArchivedReopenedAndItsLinesConfirmed)
{
    {
        TFormCompraRecebimento form;
        tela::mostra(form);
        importaCampinas();
        // The block's end destroys this form, so what the next one shows can come from the
        // database alone.
        operador.responde("Deseja arquivar", true);
        tela::tecla(Qt::Key_F6);
    }
    // 501 is the code that the first purchase saved here receives. The open order, 500, comes just
    // before it.
    TFormCompraRecebimento form(501);
    tela::mostra(form);
    // Confirming a line must not recompute its total from the rounded unit cost: 300 x 6.6333 is
    // 1989.99, while the tax books are still expected to show a base of 1990.
    for (const int linha : {0, 1}) {
        tela::controle<GradeBase>("gridItens").vaiPara(linha);
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F4);
    }
    finalizaNaTela();
}

// The archived purchase was typed from paper with another product and model. The file must correct
// what it states, and leave alone the entry date, order, remarks and stock choice, on which it is
// silent.
TEST_F(TelasDeXml, AnArchivedPurchaseGivesWayToItsInvoicesFileAndKeepsWhatTheFileDoesNotSay)
{
    const NotaDeFornecedor nota{.emissao = Hoje().addDays(-40), .vencimento = Hoje().addDays(30)};
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe(nota)).emitente);
    // Starts from the file's own data, so that supplier and number agree with it, and then changes
    // what a person would have typed differently.
    Recebimento digitada = importa(arquivoDe(nota));
    digitada.itens = {item(2, 1, 1)};
    // Without the XML the archived purchase looks like one that never had a file.
    digitada.xml = {};
    digitada.modelo = "01";
    digitada.dtEntrada = Hoje().addDays(-35);
    digitada.pedido = pedidoAberto;
    digitada.obs = "FALTA UMA CAIXA";
    digitada.naoAtualizaEstoque = true;
    // Its code is kept, since the purchase has to remain the same record after the file replaces
    // its contents.
    const int codigo = GravaRecebimento(banco, digitada, ModoDeSalvar::Arquivar);

    TFormCompraRecebimento form;
    tela::mostra(form);
    // Refusing comes first and must leave the form's grid empty; accepting then brings in the one
    // line of the file. The order matters, as accepting changes the form.
    for (const bool substitui : {false, true}) {
        operador.responde("Esta nota já está no lançamento arquivado nº 501", substitui);
        naImportacao([&] {
            carrega(arquivoDe(nota));
            EXPECT_THAT(tela::texto("lblStatus"), Contem("já cadastrada  ::  Posição:  A"));
            tela::tecla(Qt::Key_F7);
        });
        EXPECT_EQ(tela::linhas("gridItens").size(), substitui ? 1 : 0);
    }
    // Joined into one string to check both at once: the remarks, and 500, the code of the open
    // order.
    EXPECT_EQ(tela::texto("edtObs") + tela::texto("edtPedido"), "FALTA UMA CAIXA500");
    EXPECT_EQ(tela::texto("boxFormaPagto"), "Prazo");
    EXPECT_EQ(form.recebimento().dtEntrada, digitada.dtEntrada);
    // The box that says whether stock is updated stays visible, as this purchase carries a choice
    // that differs from the usual one.
    EXPECT_FALSE(EstaOculto(&tela::controle("boxAtuEstoque")));
    operador.responde("Deseja arquivar", true);
    tela::tecla(Qt::Key_F6);
    // Three facts in one row: still archived, product 1 from the file instead of the typed product
    // 2, and just one purchase under the model 55 number. A second record for the same invoice
    // would raise the count.
    EXPECT_THAT(linhas({"SELECT posicao, codprod, (SELECT count(*) FROM compra WHERE refcia = '55-000004321') "
                        "FROM compra JOIN icompra USING (codigo) WHERE codigo = $1",
                        {codigo}}),
                ElementsAre("A|1|1"));

    // The file itself may be gone by now.
    const Recebimento reaberta = CarregaRecebimento(banco, codigo);
    // Finishing and archiving must work from the XML content that was loaded with the purchase, as
    // its path no longer leads anywhere.
    QFile::remove(pasta + "nota.xml");
    finaliza(reaberta);
    ArquivaXmlCompra(reaberta);
    // Empty because the choice not to update stock, typed before the file came, still holds.
    EXPECT_THAT(entradas(), IsEmpty());
    EXPECT_EQ(arquivados().size(), 1);
}

// Goods may have been counted on the shelf before their invoice was entered, and adding them then
// would count them twice. The cases cross the user's answer with the day the goods came in,
// relative to the count.
TEST_F(TelasDeXml, GoodsCountedBeforeTheirFileCameInAreNotAddedToThatCountByMistake)
{
    const QDate emissao = Hoje().addDays(-6);
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    const QDate contagem = emissao.addDays(2);
    // The count falls two days after the issue date and raises product 1 from 100 to 124. The
    // invoices below each bring 24 more.
    est_LancaEstoque(banco, {.codigo = 1, .movto = "BL", .data = contagem.startOfDay().addSecs(3600), .quant = 24});
    const QString desdeAEmissao = "desde a emissão, em " + FormataData(emissao) + ":\n   1.CAFE";
    // The cases share one database, so balances carry over. Starting at 124: yes leaves 124; Enter
    // adds 24, giving 148; the next three find the goods already counted and stay at 148.
    // Reordering or inserting a case changes the balances expected after it.
    const struct {
        QString entrada;     ///< Typed; empty takes the day proposed.
        int importadaHa = 0; ///< Days since it was imported and archived. It was archived again today.
        // Part of the question expected at finishing. It says from which day counts are looked
        // for: the issue date if the proposed entry day was kept, the entry day if one was typed.
        QString pergunta;
        std::optional<bool> resposta; ///< None is Enter.
        // Balance of product 1 after the case, and the day given to its newest purchase movement.
        // When the user says the goods were counted, that is the day of the count rather than
        // today.
        QString saldo, ocorrido;
    } casos[] = {
        {.pergunta = desdeAEmissao, .resposta = true, .saldo = "124", .ocorrido = FormataData(contagem)},
        {.pergunta = desdeAEmissao, .saldo = "148", .ocorrido = FormataData(Hoje())},
        {.importadaHa = 1,
         .pergunta = desdeAEmissao,
         .resposta = true,
         .saldo = "148",
         .ocorrido = FormataData(contagem)},
        // Counted after it came in: Enter does not add it a second time.
        {.importadaHa = 5, .pergunta = desdeAEmissao, .saldo = "148", .ocorrido = FormataData(Hoje().addDays(-5))},
        {.entrada = emissao.addDays(1).toString("ddMMyyyy"),
         .pergunta = "desde a entrada",
         .saldo = "148",
         .ocorrido = FormataData(emissao.addDays(1))},
    };
    // The counter doubles as the invoice number, so no case meets the purchase of an earlier one
    // and gets asked about it.
    for (int numero = 0; const auto& caso : casos) {
        SCOPED_TRACE(++numero);
        // Held by pointer because a case that archives must go on in a new form, opened on the
        // saved purchase.
        auto form = std::make_unique<TFormCompraRecebimento>();
        tela::mostra(*form);
        naImportacao([&] {
            // The amounts must agree with each other: 24 x 6.00 = 144.00, of which 18% is 25.92.
            carrega(arquivoDe({.itens = {{.quant = 24,
                                          .unitario = "6.00",
                                          .vProd = 144,
                                          .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=144.00 pICMS=18.00 vICMS=25.92"}},
                               .numero = numero,
                               .emissao = emissao}));
            tela::tecla(Qt::Key_F7);
        });
        if (!caso.entrada.isEmpty())
            tela::preenche("edtDtEntrada", caso.entrada + "\n");
        // For 5, the list is {5, 0}: the purchase is archived and moved five days back, then
        // reopened and archived again with no shift. So it was last saved today, though it came in
        // five days ago. For 0 the list is empty and nothing is archived.
        for (const int dias : caso.importadaHa > 0 ? QList{caso.importadaHa, 0} : QList<int>()) {
            operador.responde("Deseja arquivar", true);
            tela::tecla(Qt::Key_F6);
            // Finds a single row, as the purchases of earlier cases have been finished and are no
            // longer in position A.
            const int codigo =
                banco.escalar("SELECT codigo FROM compra WHERE posicao = 'A' AND codigo > 500").inteiro();
            // Moves the saved dates back in place of waiting for days to pass. The next form reads
            // them when it opens.
            banco.ExecutaSQL("UPDATE compra SET dtentrada = dtentrada - make_interval(days => $2), "
                             "dtstatus = dtstatus - make_interval(days => $2) WHERE codigo = $1",
                             {codigo, dias});
            // Yesterday's was archived by a version that did not keep the day.
            banco.ExecutaSQL("UPDATE compraxml SET entradaproposta = CASE WHEN $2 <> 1 THEN "
                             "entradaproposta - make_interval(days => $2) END WHERE codigo = $1",
                             {codigo, dias});
            form = std::make_unique<TFormCompraRecebimento>(codigo);
            tela::mostra(*form);
        }
        if (caso.resposta) {
            operador.responde("Confirma finalização", true);
            operador.responde(caso.pergunta, *caso.resposta);
            tela::tecla(Qt::Key_F7);
        } else {
            // Stands in for a buyer who just presses Enter, so what is checked is the default of
            // each question. It lasts until the end of this block, when the usual operator
            // returns.
            SoTeclaEnter comprador;
            const UsaOperador aoTeclado(comprador);
            tela::tecla(Qt::Key_F7);
            // Index 1 because the first question is the confirmation of finishing. value() gives
            // an empty string if there was no second one, so the check fails instead of crashing.
            EXPECT_THAT(comprador.perguntas.value(1), Contem(caso.pergunta));
        }
        // The highest key among the purchase movements is the one just written.
        EXPECT_THAT(linhas("SELECT q.qtl, to_char(r.ocorrido, 'DD/MM/YYYY') FROM estqt q, razaloja r "
                           "WHERE q.codprod = 1 AND r.movto = 'CO' ORDER BY r.chavepri DESC LIMIT 1"),
                    ElementsAre(caso.saldo + "|" + caso.ocorrido));
    }
}

// The invoice is issued before the count and finished after it. The inventory of the day before
// the count must still show 100, even though an invoice of an earlier date has come in since.
TEST_F(TelasDeXml, GoodsThatALaterCountHadAreNotInTheInventoryOfTheMonthOfTheirInvoice)
{
    // fimDoMes is simply the day before the count, whatever the calendar says. The invoice is
    // dated two days earlier still.
    const QDate contagem = Hoje().addDays(-3), fimDoMes = contagem.addDays(-1);
    est_LancaEstoque(banco, {.codigo = 1, .movto = "BL", .data = contagem.startOfDay().addSecs(3600), .quant = 24});
    // Takes the inventory on three days: before the count, on its day and today.
    const auto saldos = [&] {
        QList<Currency> lidos;
        for (const QDate dia : {fimDoMes, contagem, Hoje()}) {
            const auto inventario = est_GeraInventario(banco, {.data = dia});
            lidos << std::ranges::find(inventario, 1, &tEst_Inventario::codigo)->qtl;
        }
        return lidos;
    };
    operador.responde("desde a emissão", true);
    finaliza(importa(arquivoDe({.emissao = fimDoMes.addDays(-2)})));
    // From the count onwards it is 124 and stays there: the goods were part of what was counted,
    // so the purchase adds nothing.
    EXPECT_THAT(saldos(), ElementsAre(100, 124, 124));
}

// Sizes and colours are typed by hand and are not in the invoice, so replacing the purchase by its
// file would lose them. Enter alone must therefore mean no, wherever the import starts.
TEST_F(TelasDeXml, EnterAloneKeepsTheSizesTypedInAnArchivedPurchase)
{
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    Recebimento compra = importa(arquivoDe({}));
    compra.itens[0].partes.gradesCor = {{.grade = 1, .cor = 1, .quant = 1}};
    const int codigo = GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar);
    // Kept as an object to run the same query before and after, the second time once the purchase
    // has been through all the imports.
    const Sql gravado("SELECT partes FROM icompra WHERE codigo = $1", {codigo});
    const QStringList digitado = linhas(gravado);
    SoTeclaEnter comprador;
    const UsaOperador aoTeclado(comprador);
    // First from an empty form, then from the form that has the archived purchase open.
    for (const bool naTela : {false, true}) {
        TFormCompraRecebimento form(naTela ? codigo : 0);
        tela::mostra(form);
        naImportacao([&] {
            carrega(arquivoDe({}));
            tela::tecla(Qt::Key_F7);
        });
        EXPECT_THAT(comprador.perguntas.last(), Contem("Esta nota já está no lançamento arquivado nº 501"));
        // Directions to the archived purchase make sense just when it isn't the one already on
        // screen.
        EXPECT_EQ(comprador.perguntas.last().contains("abra-o em Retaguarda, Compras, Compras em Aberto."), !naTela);
        EXPECT_EQ(tela::linhas("gridItens").size(), naTela ? 1 : 0);
        // Pressed with the purchase open, so that leaving through the archive key is also covered
        // by the comparison at the end.
        if (naTela)
            tela::tecla(Qt::Key_F6);
    }
    // Moved to another shop, the purchase can't be found in this one's list, so the directions
    // must name shop 2.
    banco.ExecutaSQL("UPDATE compra SET codfil = 2 WHERE codigo = $1", {codigo});
    TFormCompraRecebimento form;
    tela::mostra(form);
    naImportacao([&] {
        carrega(arquivoDe({}));
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_THAT(comprador.perguntas.last(), Contem("abra-o em Retaguarda, Compras, Compras em Aberto da loja 2."));
    EXPECT_EQ(linhas(gravado), digitado);
}

// The supplier is found by CNPJ and no registration is confirmed, as nothing is queued for that
// question. Blank fields are filled from the invoice, and what the shop had already entered stays.
TEST_F(TelasDeXml, AKnownSupplierGetsTheAddressAndRegistrationThatHeLacksAndIsReceivedAtOnce)
{
    // Has a town but no street, postcode or state registration, and a shorter name than the
    // invoice gives.
    banco.ExecutaSQL("INSERT INTO cliente (codigo, nome, cpfcgc, municipio, tpcad) "
                     "VALUES (900, 'ARMAZEM', '88.999.000/0001-98', 3106200, 'F')");
    const Sql endereco =
        "SELECT endereco, numero, bairro, municipio, cep, nome, inscestrg FROM cliente WHERE codigo = 900";
    // Each invoice adds one stock entry, so the number passed must be 1, 2, 3 in turn: it also
    // serves as the expected count of entries.
    const auto recebe = [&](int numero) {
        TFormCompraRecebimento form;
        tela::mostra(form);
        naImportacao([&] {
            carrega(arquivoDe({.numero = numero}));
            tela::tecla(Qt::Key_F7);
        });
        operador.responde("Confirma finalização", true);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(novasMensagens(), "");
        EXPECT_EQ(entradas().size(), numero);
    };
    recebe(1);
    // The street was missing, so the address comes in as a whole, and its town replaces the old
    // one. The name is not a gap and stays ARMAZEM.
    EXPECT_THAT(linhas(endereco),
                ElementsAre("AVENIDA DAS AMOREIRAS|1200|SÃO BERNARDO|3509502|13.030-405|ARMAZEM|110042490114"));
    // A registration of one space counts as blank and is filled again, while the street and number
    // typed by the shop are kept.
    banco.ExecutaSQL("UPDATE cliente SET endereco = 'RUA NOVA', numero = 5, inscestrg = ' ' WHERE codigo = 900");
    recebe(2);
    EXPECT_THAT(linhas(endereco), ElementsAre(AllOf(Contem("RUA NOVA|5|"), Contem("|110042490114"))));
    // The reverse: ISENTO is a real answer and stays, but town 0 means none and is filled, even
    // though the street is already there.
    banco.ExecutaSQL("UPDATE cliente SET inscestrg = 'ISENTO', municipio = 0 WHERE codigo = 900");
    recebe(3);
    EXPECT_THAT(linhas(endereco), ElementsAre(AllOf(Contem("RUA NOVA|5|"), Contem("|3509502|"), Contem("|ISENTO"))));
}

// Both products have a factor on record for a package, yet the invoice bills them in their own
// unit. The factor must not be applied, however the line was linked.
TEST_F(TelasDeXml, GoodsBilledByTheirOwnMeasureAreNotTakenForTheirBoxes)
{
    // Has to be on for a barcode to carry a factor of its own.
    liga({"EstEmbalagemPorItem"});
    // One has its box's barcode. The other was last bought by the sack, from somebody else.
    banco.executaRoteiro("UPDATE estoque SET un = 'M2', venda = 59.9, custo = 39.9 WHERE codigo = 8;"
                         "UPDATE estcod SET fator = 2.32 WHERE ean = '17899900000087';"
                         "UPDATE estoque SET fatorc = 25, custo = 4 WHERE codigo = 7;"
                         "INSERT INTO estcod (codigo, ean) VALUES (7, '7891000000014')");
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    TFormCompraRecebimento form;
    tela::mostra(form);
    naImportacao([&] {
        // The tiles are billed as 102.08 m2, which is 44 boxes of 2.32. Multiplying by the factor
        // again would give some 236.83. In the same way, 25 kilos taken for sacks of 25 would come
        // in as 625.
        carrega(arquivoDe(
            {.itens = {{.cEan = "17899900000087",
                        .quant = 102.08_rs,
                        .unitario = "39.90",
                        .vProd = 4072.99_rs,
                        .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=4072.99 pICMS=18.00 vICMS=733.14",
                        .uCom = "M2",
                        .uTrib = "M2"},
                       {.cEan = "7891000000014", .quant = 25, .unitario = "4.00", .uCom = "QUILOS", .uTrib = "KG"}}}));
        tela::tecla(Qt::Key_F7);
    });
    operador.responde("Confirma finalização", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(novasMensagens(), "");
    // Quantities and costs exactly as billed, for both the tiles and the kilos.
    EXPECT_THAT(entradas(), ElementsAre("8|102.08|39.9", "7|25|4"));
}

// One product is billed in square metres by its first invoice and in boxes by its second. Stock
// has to be in square metres both times.
TEST_F(TelasDeXml, NewTilesComeInAsBilledAndTheirFirstBoxesByTheSquareMetresTheyAreTaxedBy)
{
    // F6 opens the product registration further down, so its screens have to be registered and a
    // user signed in first.
    RegistraTelasDeProdutos();
    entraComo(1);
    const auto icms = [](const QString& valor, const QString& imposto) {
        return "ICMS00 orig=0 CST=00 modBC=3 vBC=" + valor + " pICMS=18.00 vICMS=" + imposto;
    };
    // With no barcode, the supplier's code is what can link the second invoice to the product
    // registered from the first.
    const ItemDeFornecedor metros{.cEan = "",
                                  .xProd = "Piso 45x45",
                                  .quant = 102.08_rs,
                                  .unitario = "39.90",
                                  .vProd = 4072.99_rs,
                                  .icms = icms("4072.99", "733.14"),
                                  .uCom = "MT2",
                                  .uTrib = "M2"};
    // Copies the line and changes how it is billed: 40 boxes at 34.50 make 1380.00, and 1.5 taxed
    // units in each make 60 m2.
    ItemDeFornecedor caixas = metros;
    caixas.quant = 40;
    caixas.unitario = "34.50";
    caixas.vProd = 1380;
    caixas.icms = icms("1380.00", "248.40");
    caixas.uCom = "CX";
    caixas.pecas = 1.5_rs;
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    TFormCompraRecebimento form;
    tela::mostra(form);
    for (const ItemDeFornecedor& item : {metros, caixas}) {
        naImportacao([&] {
            carrega(arquivoDe({.itens = {item}, .numero = item.uCom == "CX" ? 2 : 1}));
            // Just the first invoice needs a registration. The second must find its line linked
            // already, or F7 would refuse it.
            if (item.uCom == "MT2") {
                // Option 0 registers a new product, and the form for it opens next. The unit
                // arrives there as M2 although the invoice says MT2.
                operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
                tela::aoAbrir<TFormRegEstoque>([&](auto&) {
                    EXPECT_EQ(tela::texto("edtUN"), "M2");
                    operador.responde("Confirma operação", true);
                    tela::tecla(Qt::Key_F7);
                });
                tela::tecla(Qt::Key_F6);
            }
            tela::tecla(Qt::Key_F7);
        });
        operador.responde("Confirma finalização", true);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(novasMensagens(), "");
    }
    // The boxes enter as 40 x 1.5 = 60 m2, at 34.50 / 1.5 = 23 each.
    EXPECT_THAT(entradas(), ElementsAre("201|102.08|39.9", "201|60|23"));
}

// Here the archived purchase is the one open, with remarks typed but not saved. They must come
// from the form and not from the stored record, which lacks them.
TEST_F(TelasDeXml, AnOpenPurchaseThatGivesWayToItsFileKeepsWhatWasJustTyped)
{
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    TFormCompraRecebimento form(GravaRecebimento(banco, importa(arquivoDe({})), ModoDeSalvar::Arquivar));
    tela::mostra(form);
    tela::preenche("edtObs", "CAIXA AMASSADA\n");
    operador.responde("Esta nota já está no lançamento arquivado nº 501", true);
    naImportacao([&] {
        carrega(arquivoDe({}));
        tela::tecla(Qt::Key_F7);
    });
    operador.responde("Deseja arquivar", true);
    tela::tecla(Qt::Key_F6);
    // The range would also show a second purchase, so a single row proves that the open one was
    // updated.
    EXPECT_THAT(linhas("SELECT obs FROM compra WHERE codigo >= 501"), ElementsAre("CAIXA AMASSADA"));
}

// Two invoices go through one form: the first was already finished from paper as model 01, and the
// second is new but contains a product no longer active.
TEST_F(TelasDeXml, AnInvoiceFinishedFromPaperIsKnownAndAnInactiveProductIsNamed)
{
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    Recebimento dePapel = importa(arquivoDe({}));
    dePapel.modelo = "01";
    finaliza(dePapel);
    banco.ExecutaSQL("UPDATE estoque SET situacao = 'I' WHERE codigo = 1");

    TFormCompraRecebimento form;
    tela::mostra(form);
    for (const int numero : {4321, 4322}) {
        // The refused first invoice leaves its line in the form, so importing the next asks before
        // replacing it.
        if (numero == 4322)
            operador.responde("Itens já lançados nesta tela: 1.", true);
        naImportacao([&] {
            carrega(arquivoDe({.numero = numero}));
            EXPECT_THAT(tela::texto("lblStatus"),
                        Contem(numero == 4321 ? "já cadastrada  ::  Posição:  F" : "não cadastrada"));
            tela::tecla(Qt::Key_F7);
        });
        // For 4321 the refusal comes at finishing, where the message gives the earlier purchase
        // under its paper number. For 4322 finishing works, and the message warns that the
        // cashiers can't sell the product.
        operador.responde("Confirma finalização", true);
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(novasMensagens(),
                    Contem(numero == 4321 ? "já cadastrado.\nEle está no lançamento nº 501, como 01-000004321."
                                          : "inativos, e os caixas não os vendem:\n   1.CAFE"));
    }
    // One entry from the paper purchase and one from 4322; the refused one adds nothing.
    EXPECT_EQ(entradas().size(), 2);
}

// The question depends on whether the form holds unsaved work. Lines just read from the database
// are replaced without asking, because they can still be read back.
TEST_F(TelasDeXml, TypedLinesGiveWayToAnInvoiceOnlyWhenTheBuyerSaysSo)
{
    CadastraFornec(banco, LeNotaDoFornecedor(arquivoDe({})).emitente);
    // Returns how many lines the form has afterwards: 2 means the typed ones stayed, 1 that the
    // invoice's line took their place.
    const auto importaAqui = [&] {
        naImportacao([&] {
            carrega(arquivoDe({}));
            tela::tecla(Qt::Key_F7);
        });
        return tela::linhas("gridItens").size();
    };
    const int codigo = GravaRecebimento(banco, nota({item(1, 1, 5), item(2, 1, 5)}), ModoDeSalvar::Arquivar);
    {
        TFormCompraRecebimento form(codigo);
        tela::mostra(form);
        EXPECT_EQ(importaAqui(), 1) << "what is stored is not lost";
    }
    TFormCompraRecebimento form(codigo);
    tela::mostra(form);
    // Typing in one field is enough for the form to count as changed.
    tela::preenche("edtObs", "CONFERIR\n");
    {
        SoTeclaEnter comprador;
        const UsaOperador aoTeclado(comprador);
        EXPECT_EQ(importaAqui(), 2);
        // Matches the whole list, so it also proves that nothing else was asked.
        EXPECT_THAT(comprador.perguntas, ElementsAre(Contem("Itens já lançados nesta tela: 2.")));
    }
    operador.responde("Itens já lançados nesta tela: 2.", true);
    EXPECT_EQ(importaAqui(), 1);
}

// The line's barcode belongs to product 1 and the buyer links the line to product 4. Whether the
// barcode moves along is a separate decision, and the link must not depend on it.
TEST_F(TelasDeXml, ABarcodeIsTakenFromAnotherProductOnlyWhenTheBuyerSaysSo)
{
    TFormCompraRecebimento form;
    tela::mostra(form);
    naImportacao([&] {
        carrega(arquivoDe({.emitente = "33444555000181"}));
        for (const bool passa : {false, true}) {
            // The third argument agrees to register the barcode, the fourth to take it from the
            // product that has it. Refusal goes first, since after a yes there would be nothing
            // left to take.
            anexa(0, 4, true, passa);
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|4.")));
            EXPECT_THAT(linhas("SELECT codigo FROM estcod WHERE ean = '7899900000011'"),
                        ElementsAre(passa ? "4" : "1"));
            // The supplier's own code is stored in the same table as barcodes, as F, the
            // supplier's code, a bar and the code on the invoice. It is saved with either answer.
            EXPECT_THAT(linhas("SELECT codigo FROM estcod WHERE ean = 'F7|P1'"), ElementsAre("4"));
        }
        tela::tecla(Qt::Key_Escape);
    });
}

// Environment 1 is the real one in the NF-e standard, and the invoices built here are trial ones
// unless told otherwise.
TEST_F(TelasDeXml, AShopThatIssuesRealInvoicesRefusesATrialOne)
{
    GravaConfig("nfeAmbiente", "1");
    EXPECT_THAT(falhaDe([&] { LeNotaDoFornecedor(arquivoDe({})); }),
                Contem("nº 4321, de ARMAZÉM SÃO JOÃO LTDA, é um teste"));
    EXPECT_EQ(LeNotaDoFornecedor(arquivoDe({.tpAmb = 1})).numero, 4321);
}

// Import tax has no place in the purchase, so finishing is refused. The check must still work when
// the purchase comes back from the archive rather than straight from the file.
TEST_F(TelasDeXml, WhatAReceiptCannotHoldIsNotForgottenByArchivingIt)
{
    const Recebimento compra = importa(arquivoDe({.vII = 12}));
    TFormCompraRecebimento form(GravaRecebimento(banco, compra, ModoDeSalvar::Arquivar));
    tela::mostra(form);
    // 112,00 is the goods' 100,00 plus the 12,00 of import tax, so the total does keep the tax.
    EXPECT_EQ(tela::texto("edtTotalNota"), "112,00");
    operador.responde("Confirma finalização", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(novasMensagens(), Contem("Esta nota tem 12,00 de imposto de importação"));
    EXPECT_THAT(entradas(), IsEmpty());
}

// F6 serves the supplier and the product, in that order. Once the supplier is registered it must
// go on to a product only if some line is still unlinked.
TEST_F(TelasDeXml, AfterItsSupplierF6RegistersOnlyAProductThatIsNewToo)
{
    RegistraTelasDeProdutos();
    entraComo(1);
    TFormCompraRecebimentoXML form;
    tela::mostra(form);
    carrega(arquivoDe(NotaDeFornecedor()));
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(novasMensagens(), Contem("Tecle F6 para cadastrá-lo com os dados do XML."));
    // No product screen is expected here: the single line is already linked by its barcode.
    operador.responde("Confirma cadastramento?", true);
    tela::tecla(Qt::Key_F6);
    EXPECT_EQ(tela::texto("lblStatus"), "Nota Fiscal não cadastrada.");

    // The supplier is new again, but now the second line has neither a barcode nor a known code.
    // One press of F6 has to deal with both.
    carrega(arquivoDe({.itens = {{}, {.cProd = "B", .cEan = "", .xProd = "Couve"}}, .emitente = "55666777000161"}));
    operador.responde("Confirma cadastramento?", true);
    operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
    tela::aoAbrir<TFormRegEstoque>([&](auto&) {
        EXPECT_EQ(tela::texto("edtNome"), "COUVE") << "the first line's is there already";
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
}

// The row is not moved between presses, so the screen itself has to pass on to the next unlinked
// line.
TEST_F(TelasDeXml, PressingF6AgainRegistersTheNextNewProductAndNotTheSameOneTwice)
{
    RegistraTelasDeProdutos();
    entraComo(1);
    TFormCompraRecebimentoXML form;
    tela::mostra(form);
    carrega(arquivoDe(
        {.itens = {{.cProd = "A", .cEan = "", .xProd = "Alface"}, {.cProd = "B", .cEan = "", .xProd = "Couve"}},
         .emitente = "33444555000181"}));
    for (int vez = 0; vez < 2; ++vez) {
        operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            operador.responde("Confirma operação", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F6);
    }
    // Two different products, 201 and 202. Had F6 stayed on the first line, the second would still
    // be without one.
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|201.ALFACE|"), Contem("|202.COUVE|")));
}

// The same form takes the bad files one after another, each followed by a check for its message
// and an empty grid. Afterwards the other keys and a good file must still work.
TEST_F(TelasDeXml, ABadFileGetsItsMessageWritesNothingAndLeavesTheFormUsable)
{
    const QByteArray inteiro = LeArquivo(campinas);
    const NotaDeFornecedor denegada{.cStat = 302, .xMotivo = "Uso Denegado"};
    // Most cases are the valid file with one change, so that the message can come from that change
    // alone. They range from a truncated document to other document types, a missing or refused
    // authorization, and a well-formed file made too long by trailing spaces.
    const std::pair<QByteArray, QString> casos[] = {
        {"", "XML inválido"},
        {inteiro.left(inteiro.size() / 2), "XML inválido"},
        {"<procEventoNFe><evento/><retEvento/></procEventoNFe>", "não é o XML de uma NF-e"},
        {"<cteProc><CTe><infCte><infDoc><infNFe><chave>1</chave></infNFe></infDoc></infCte></CTe></cteProc>",
         "não é o XML de uma NF-e"},
        {NotaDeCampinas().nfe().toUtf8(),
         "Xml não possui protocolo.\nA nota nº 4321, de ARMAZÉM SÃO JOÃO LTDA, ainda não tem no arquivo a autorização"},
        {QByteArray(inteiro).replace("chNFe>", "outra>"), "não está protocolada"},
        {LeArquivo(arquivoDe(denegada)), "302 - USO DENEGADO"},
        {QByteArray(inteiro).replace("<qCom>10.0000", "<qCom>dez"), "campo qCom"},
        {QByteArray(inteiro).replace("emit>", "outro>"), "incompleto"},
        {"<!DOCTYPE a [<!ENTITY e SYSTEM 'file:///etc/passwd'>]><a>&e;</a>", "XML inválido"},
        {"<!DOCTYPE a [<!ENTITY a 'aaaa'><!ENTITY b '&a;&a;&a;'><!ENTITY c '&b;&b;&b;'>]><a>&c;</a>", "XML inválido"},
        {inteiro + QByteArray(10 << 20, ' '), "mais de 10 MB"},
    };
    TFormCompraRecebimentoXML form;
    tela::mostra(form);
    for (const auto& [conteudo, mensagem] : casos) {
        GravaArquivo(pasta + "ruim.xml", conteudo);
        carrega(pasta + "ruim.xml");
        EXPECT_THAT(novasMensagens(), Contem(mensagem));
        EXPECT_THAT(tela::linhas("grid"), IsEmpty());
    }
    // With nothing loaded, each of these keys must answer with a message of its own.
    tela::tecla(Qt::Key_F1);
    tela::tecla(Qt::Key_F6);
    tela::tecla(Qt::Key_F7);
    // Compares the whole list, which works because the messages of the bad files were consumed in
    // the loop.
    EXPECT_THAT(
        operador.mensagens,
        ElementsAre(Contem("não está configurada"), "Registro de Item não encontrado.", "Registro não selecionado."));
    // Neither a link to a supplier's code nor the supplier itself may have been saved from a
    // rejected file.
    EXPECT_THAT(linhas("SELECT 1 FROM sys_refprodcompra UNION SELECT 1 FROM cliente WHERE cpfcgc LIKE '88.%'"),
                IsEmpty());

    tela::aoAbrir<QFileDialog>([&](auto&) {
        // The dialog fills its list in the background, so the test waits for the file to appear
        // before closing. This also shows that the filter accepts the extension .Xml.
        tela::espera([] {
            const QListView& lista = tela::controle<QListView>("listView");
            return !lista.model()
                        ->match(lista.model()->index(0, 0, lista.rootIndex()), Qt::DisplayRole, "campinas.Xml")
                        .isEmpty();
        });
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F2);
    EXPECT_TRUE(operador.viu("Procedimento não confirmado pelo usuário."));

    // An invoice made out to another company brings up a message with contact details but still
    // loads. F7 then stops at the unregistered supplier.
    carrega(arquivoDe({.destinatario = "22333444000181"}));
    EXPECT_TRUE(operador.viu("CNPJ:  22.333.444/0001-81\n   UF:  SP\n   Fone:  1130001000\n   E-Mail:  contato@"));
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("Fornecedor não cadastrado na base de dados."));
}

// Goes through the ways a line gets its product in one invoice: by hand with or without its
// barcode, by a code linked a few lines earlier, by a barcode with a leading zero, or by a new
// registration.
TEST_F(TelasDeXml, AnItemIsLinkedByItsBarcodeOrItsCodeOrBecomesANewProduct)
{
    RegistraTelasDeProdutos();
    entraComo(1);
    // With stock kept by location, the import has to ask where the goods go before it can end.
    liga({"EST_ESTOQUEDEPOSITO", "EST_QUANTLOC"});
    const QString arquivo =
        arquivoDe({.itens = {{.cProd = "A", .cEan = "7891000000014"},
                             {.cProd = "B", .cEan = "7891000000021"},
                             {.cProd = "C", .cEan = "7891000000038"},
                             {.cProd = "D",
                              .cEan = "7891000000045",
                              .unitario = "1.25",
                              .icms = "ICMS00 orig=1 CST=00 modBC=3 vBC=100.00 pICMS=18.00 vICMS=18.00",
                              .uCom = "SET"},
                             {.cProd = "B", .cEan = ""},
                             {.cProd = "E", .cEan = ""},
                             {.cProd = "F", .cEan = "049000028904"}},
                   .emitente = "33444555000181"});
    // The invoice has the 12-digit form of this code. The line must match even though the stored
    // one has a zero in front.
    banco.ExecutaSQL("INSERT INTO estcod (codigo, ean) VALUES (7, '0049000028904')");
    TFormCompraRecebimento form;
    tela::mostra(form);
    // Typed before the import, the order number must survive it, as is checked further down.
    tela::preenche("edtPedido", "500\n");
    naImportacao([&] {
        carrega(arquivo);
        anexa(0, 4, true);
        // Refusing the barcode leaves the supplier's code as the link. The fifth line has the same
        // code B and no barcode, and gets product 5 from it.
        anexa(1, 5, false);
        // Switches off the registering of barcodes, so the next line is linked by the supplier's
        // code without that question. The choice is saved, as the last check shows.
        tela::clica("boxVinculaCodbar");
        anexa(2, 6);
        operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            EXPECT_EQ(tela::texto("edtNome"), "CAFÉ TORRADO");
            EXPECT_EQ(tela::texto("edtCodNcm") + tela::texto("edtUN"), "09012100UN");
            // The unit SET arrived as UN, so the cost is taken per unit as billed.
            EXPECT_EQ(StrToCurr2(tela::texto("edtCusto")), 1.25_rs);
            operador.responde("Confirma operação", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F6);
        tela::clica("btnLast");
        EXPECT_THAT(tela::linhas("grid").last(), Contem("|7."));
        // F6 acts from the current row. The last line is already linked, so the test steps back to
        // E, the one left without a product.
        tela::clica("btnPrior");
        operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            operador.responde("Confirma operação", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F6);
        EXPECT_EQ(tela::linhas("grid")[5], "006|E||CAFÉ TORRADO|UN|202.CAFÉ TORRADO|Manual");
        // Closing the list of locations without choosing must stop the import, not pick a location
        // by itself.
        operador.escolhera("Ponto de Estoque Destino", std::nullopt);
        tela::tecla(Qt::Key_F7);
        EXPECT_EQ(novasMensagens(), "Ponto de Estoque não selecionado ou inválido.");
        operador.escolhera("Ponto de Estoque Destino", OpcaoEscolhida{0, {}});
        tela::tecla(Qt::Key_F7);
    });
    const Recebimento compra = form.recebimento();
    EXPECT_EQ(compra.pedido, pedidoAberto);
    EXPECT_EQ(compra.itens.at(4).local, "00.INTERNO");
    // In invoice order, A to F with B twice: both of its lines give product 5, and the new ones
    // are 201 and 202.
    EXPECT_THAT(linhas("SELECT codprodsys FROM sys_refprodcompra ORDER BY seq"),
                ElementsAre("4", "5", "6", "201", "5", "202", "7"));
    // Origin 1 on the invoice means imported directly by the issuer. For this shop it becomes 2,
    // foreign goods bought on the domestic market, while 0 stays 0.
    EXPECT_THAT(linhas("SELECT origem FROM estoque WHERE codigo IN (201, 202) ORDER BY codigo"), ElementsAre("2", "0"))
        << "what the supplier imported was bought here";
    // Leaves out the barcodes that the products had before. Product 4 gained the barcode, while 5
    // and 6 gained the supplier's code.
    EXPECT_THAT(linhas("SELECT ean FROM estcod WHERE codigo BETWEEN 4 AND 6 AND ean NOT LIKE '78999%' ORDER BY codigo"),
                ElementsAre("7891000000014", "F7|B", "F7|C"));
    EXPECT_EQ(AcessaFlagDB(banco, "VinculaCodbarCompra"), "0");
}

// Every line is linked to product 3, and what varies is whether its barcode is registered too. A
// box's code on a single piece would sell a box at the price of a piece, so Enter must decline
// where a box is certain or likely.
TEST_F(TelasDeXml, EnterAloneRegistersTheCodeOfAPieceButNotThatOfItsBox)
{
    // Replaces the product search with one that answers product 3 at once, so no search screen
    // opens.
    RegistraTela<TelaPesquisaProduto>([this](const auto&) { return LinhaDoProduto(banco, {3}); });
    TFormCompraRecebimentoXML form;
    tela::mostra(form);
    SoTeclaEnter comprador;
    const UsaOperador aoTeclado(comprador);
    carrega(arquivoDe(
        {.itens = {{.cProd = "CX12", .cEan = "17899900000032"},
                   {.cProd = "UN", .cEan = "7891000000014"},
                   {.cProd = "SORO", .cEan = "7891000000021", .uCom = "CX", .pecas = 12, .eanPeca = "7891000000038"},
                   {.cProd = "UN12", .cEan = "7891000000045", .uCom = "CX", .pecas = 12},
                   {.cProd = "QUEIJO", .cEan = "97891000000017", .uCom = "KG", .uTrib = "KG"},
                   {.cProd = "BRIE", .cEan = "97891000000024", .uCom = "CX", .pecas = 12, .uTrib = "KG"},
                   // One costs more than a piece sells for, and the other doesn't.
                   {.cProd = "FARDO", .cEan = "7891000000052", .unitario = "66.00", .vProd = 66, .uCom = "FD"},
                   {.cProd = "REMEDIO", .cEan = "7891000000069", .unitario = "20.00", .vProd = 20, .uCom = "CX"},
                   {.cProd = "PACOTE", .cEan = "7891000000076", .unitario = "66.00", .vProd = 66, .uCom = "PCT"},
                   {.cProd = "CARO", .cEan = "7891000000083", .unitario = "66.00", .vProd = 66, .uCom = "UND"},
                   {.cProd = "PISO", .cEan = "7891000000090", .unitario = "5.00", .vProd = 5, .uCom = "M2"}}}));
    for (int linha = 0; linha < 11; ++linha) {
        tela::controle<GradeBase>("grid").vaiPara(linha);
        // Option 1 links to an existing product, unlike option 0, which registers a new one.
        comprador.escolhera("Opções:", OpcaoEscolhida{1, {}});
        tela::tecla(Qt::Key_F6);
        // Certain for rows 0, 4 and 5, whose codes have 14 digits, and for row 2, which gives a
        // different code for the piece inside.
        EXPECT_EQ(comprador.perguntas.last().contains("Este código é o de uma caixa"),
                  (QList{0, 2, 4, 5}.contains(linha)));
        // Just a possibility when the unit is a pack and the price is high: FARDO and PACOTE at
        // 66.00 are asked about. REMEDIO at 20.00 isn't, nor is CARO, at 66.00 but billed by the
        // unit.
        EXPECT_EQ(comprador.perguntas.last().contains("Este código pode ser o de uma caixa"),
                  (QList{6, 8}.contains(linha)));
        EXPECT_EQ(comprador.perguntas.last().contains("pode ser o de um rolo"), linha == 10);
    }
    // The eleven lines give four barcodes and seven supplier's codes. The supplier's number after
    // the F is cut out so that the list doesn't depend on it.
    EXPECT_THAT(linhas("SELECT regexp_replace(ean, '^F[0-9]+', 'F') FROM estcod WHERE codigo = 3 "
                       "AND ean NOT LIKE '78999%' ORDER BY 1"),
                UnorderedElementsAre("7891000000014", "7891000000045", "7891000000069", "7891000000083", "F|BRIE",
                                     "F|CX12", "F|FARDO", "F|PACOTE", "F|PISO", "F|QUEIJO", "F|SORO"));
}

// Checks what the registration form proposes from a line: barcode, unit, cost and pieces per
// package. The product should be the thing its barcode is on, so a box is split into pieces when
// the invoice says how many it holds.
TEST_F(TelasDeXml, ANewProductIsWhatItsBarcodeIsOn)
{
    RegistraTelasDeProdutos();
    entraComo(1);
    const QString peca = "7891000000014", pacote = "7891000000021", caixa = "17891000000011", aPeso = "97891000000017",
                  doCafe = "7899900000011";
    // Always 40 commercial units, so the total follows from the price. pecas is how many taxed
    // units go into each: 12 with CX and UN means boxes of twelve.
    const auto item = [](const QString& cEan, const QString& eanPeca, const QString& uCom, const QString& unitario,
                         const QString& uTrib, Currency pecas) {
        return ItemDeFornecedor{.cEan = cEan,
                                .quant = 40,
                                .unitario = unitario,
                                .vProd = *Currency::deTexto(unitario) * 40,
                                .uCom = uCom,
                                .pecas = pecas,
                                .eanPeca = eanPeca,
                                .uTrib = uTrib};
    };
    // The discount is for the whole line and lowers the unit cost: 60.00 x 40 - 240.00 = 2160.00,
    // over 480 pieces, is 4.50. One that takes off everything, 360.00 on 40 x 9.00, leaves the
    // cost at 9.00.
    const auto comDesconto = [](ItemDeFornecedor item, const QString& valor) {
        item.encargos = "vDesc=" + valor;
        return item;
    };
    // Tax charged by substitution is part of the cost: (3.50 x 40 + 36.00) / 40 = 4.40.
    const auto comSt = [](ItemDeFornecedor item, const QString& valor) {
        item.icms = "ICMS10 orig=0 CST=10 modBC=3 vBC=140.00 pICMS=18.00 vICMS=25.20 modBCST=4 vBCST=340.00 "
                    "pICMSST=18.00 vICMSST="
            + valor;
        return item;
    };
    // Changes the NCM to that of medicines, to check that they follow the same rules: 117.60 for a
    // box of twelve gives 9.80 each.
    const auto remedio = [](ItemDeFornecedor item) {
        item.ncm = "30049099";
        return item;
    };
    // Both notices are for lines that don't say how many pieces a package holds. The cost is then
    // proposed as 0,00, to be filled in by hand, rather than as the price of a whole package.
    const QString semPecas = "não diz quantas unidades há em cada uma.\nInforme no cadastro o ",
                  codigo = "O código 7891000000014, que a nota traz, pode ser o da caixa.";
    const struct {
        ItemDeFornecedor item;
        // The four fields of the form joined by spaces. It begins with a space when no barcode is
        // proposed, as for codes of goods sold by weight.
        QString cadastro;
        // Parts of the messages expected. An empty list demands silence, so a notice shown for no
        // reason also fails.
        QStringList avisos;
    } casos[] = {
        {item(caixa, peca, "CX", "60.00", "UN", 12), peca + " UN 5,00 12,000"},
        {item(peca, peca, "CX", "60.00", "UN", 12), peca + " UN 5,00 12,000"},
        {item("", "", "CX", "150.00", "DZ", 30), " DZ 5,00 30,000"},
        {item("", "", "CT", "8.00", "UN", 100), " UN 0,08 100,000"},
        {item(pacote, peca, "PCT", "15.00", "UN", 6), peca + " UN 2,50 6,000"},
        {item("", peca, "PCT", "15.00", "UN", 6), peca + " UN 2,50 6,000"},
        {item(peca, peca, "UN", "15.00", "UN", 12), peca + " UN 15,00 1,000"}, // Toilet paper.
        {item(peca, peca, "KG", "30.00", "UN", 2), peca + " UN 15,00 2,000"},  // Coffee.
        {remedio(comDesconto(item(peca, peca, "CX", "42.10", "CX", 1), "1292.00")), peca + " CX 9,80 1,000"},
        {comSt(item(peca, peca, "UN", "3.50", "UN", 1), "36.00"), peca + " UN 4,40 1,000"},
        {remedio(item(peca, peca, "CX", "117.60", "UN", 12)), peca + " UN 9,80 12,000"},
        {remedio(item(caixa, peca, "CX", "117.60", "CX", 1)), peca + " UN 0,00 1,000", {semPecas + "custo"}},
        {remedio(item(peca, peca, "FD", "117.60", "FD", 1)),
         peca + " UN 0,00 1,000",
         {semPecas + "código de barras", codigo}},
        {comDesconto(item(peca, peca, "CX", "60.00", "UN", 12), "240.00"), peca + " UN 4,50 12,000"},
        {comDesconto(item(peca, peca, "UN", "9.00", "UN", 1), "360.00"), peca + " UN 9,00 1,000"}, // A gift.
        {item(caixa, peca, "FD", "36.00", "FD", 1), peca + " UN 0,00 1,000", {semPecas + "custo"}},
        {item(caixa, doCafe, "FD", "36.00", "FD", 1), doCafe + " UN 0,00 1,000", {"já cadastrado no item 1.CAFE"}},
        {item(peca, peca, "FD", "36.00", "FD", 1), peca + " UN 0,00 1,000", {semPecas + "código de barras", codigo}},
        {item(caixa, peca, "CX", "48.00", "L", 12),
         peca + " UN 0,00 1,000",
         {"40 CX, tributadas como 480 L.\nSe o vende por L, informe"}},
        {item(aPeso, aPeso, "PC", "74.40", "KG", 2.48_rs), " UN 0,00 1,000", {"tributadas como 99,2 KG"}},
        {item(aPeso, aPeso, "KG", "32.90", "KG", 1), " KG 32,90 1,000"},
        {item(caixa, caixa, "MT2", "39.90", "M2", 1), " M2 39,90 1,000"},
        {item(peca, peca, "LT", "250.00", "L", 18), peca + " LT 250,00 1,000"},
        {item(peca, peca, "PCT", "20.00", "KG", 5), peca + " PC 20,00 1,000"},
        {item(peca, peca, "SC", "100.00", "KG", 25), peca + " SC 100,00 1,000", {codigo}},
    };
    TFormCompraRecebimentoXML form;
    tela::mostra(form);
    for (const auto& caso : casos) {
        carrega(arquivoDe({.itens = {caso.item}, .emitente = "33444555000181"}));
        operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
        tela::aoAbrir<TFormRegEstoque>([&](auto&) {
            EXPECT_EQ(QStringList({tela::texto("getCodbar"), tela::texto("edtUN"), tela::texto("edtCusto"),
                                   tela::texto("edtFatorc")})
                          .join(u' '),
                      caso.cadastro);
            // The box for goods sold by weight must be ticked just for the line proposed in KG
            // without a barcode.
            EXPECT_EQ(tela::controle<QCheckBox>("edtBalanca").isChecked(), caso.cadastro.startsWith(" KG"));
            // Leaves the form without the key that registers. The same barcodes are thus new again
            // in the next case.
            tela::tecla(Qt::Key_F6);
        });
        tela::tecla(Qt::Key_F6);
        const QString dito = novasMensagens();
        EXPECT_EQ(dito.isEmpty(), caso.avisos.isEmpty()) << dito.toStdString();
        // Checked in both directions, so the warning about the barcode can't turn up in a case
        // that doesn't list it.
        EXPECT_EQ(dito.contains(codigo), caso.avisos.contains(codigo)) << caso.cadastro.toStdString();
        for (const QString& aviso : caso.avisos)
            EXPECT_THAT(dito, Contem(aviso));
    }
}

// Cutting the invoice's unit to two letters would make MT, metres, of MT2, square metres. The
// known spellings must be turned into M2 and KG first, while MT and PCT stay as they are.
TEST_F(TelasDeXml, ANewProductsUnitIsTheMeasureThatTwoLettersOfItsInvoicesWouldNotBe)
{
    for (const auto& [un, cadastro] :
         {std::pair{"MT2", "M2"}, {"METRO2", "M2"}, {"M 2", "M2"}, {"QUILOS", "KG"}, {"MT", "MT"}, {"PCT", "PCT"}})
        EXPECT_EQ(ConsomeCadastroInicial(GravaCadastroInicial({.uCom = un}))->un, cadastro);

    // Registered before by those two letters.
    banco.ExecutaSQL("UPDATE estoque SET un = 'MT', fatorc = 2.32 WHERE codigo = 1");
    // This product was stored as MT with a factor of 2.32. A line in MT2 is its own measure and
    // gets 1, while one in CX still gets 2.32.
    EXPECT_THAT(FatoresPropostos(banco, 7, {{.codprod = 1, .un = "MT2"}, {.codprod = 1, .un = "CX"}}),
                ElementsAre(1, 2.32_rs));
}

// Proposes F for the codes that mean the tax was charged by substitution or earlier in the chain,
// and leaves the field empty for the others, including 90 and 900, which don't settle it by
// themselves.
TEST_F(TelasDeXml, ANewProductIsSoldUnderSubstitutionWhenItsInvoiceChargedIt)
{
    // An invoice line has a CST or a CSOSN, depending on the supplier's regime, so each list fills
    // one and leaves the other empty.
    const auto proposta = [](const IcmsDaNota& icms) {
        return ConsomeCadastroInicial(GravaCadastroInicial({.uCom = "UN", .icms = icms}))->icmsSai;
    };
    for (const char* cst : {"10", "30", "60", "61", "70"})
        EXPECT_EQ(proposta({.cst = cst}), "F") << cst;
    for (const char* csosn : {"201", "202", "203", "500"})
        EXPECT_EQ(proposta({.csosn = csosn}), "F") << csosn;
    for (const char* cst : {"", "00", "40", "90"})
        EXPECT_EQ(proposta({.cst = cst}), "") << cst;
    for (const char* csosn : {"102", "900"})
        EXPECT_EQ(proposta({.csosn = csosn}), "") << csosn;
}

// The warning needs both the exemption and a shop in the normal regime, 3. The same CST 40 in
// regime 1 says nothing, nor does a taxed line in regime 3.
TEST_F(TelasDeXml, OfANewProductThatItsInvoiceExemptsTheAccountantIsToBeAskedInTheNormalRegime)
{
    for (const auto& [regime, cst, aviso] :
         {std::tuple{3, "40", "Na nota, este item não paga ICMS (CST 040). Confira a Tributação com o contador."},
          {3, "41", "Na nota, este item não paga ICMS (CST 041). Confira a Tributação com o contador."},
          {3, "00", ""},
          {1, "40", ""}}) {
        // Changes the session itself, so it has to be set before the proposal is saved, which is
        // when the message comes up.
        SessaoAtual().filial.enquadFisco = regime;
        GravaCadastroInicial({.uCom = "UN", .icms = {.orig = "0", .cst = cst}});
        EXPECT_EQ(novasMensagens(), aviso);
    }
}

// A part from another state without substitution brings a note about the payment guide. Two such
// lines in one invoice must give it once, and loading an invoice again must give it once more.
TEST_F(TelasDeXml, OfPartsFromAnotherStateWithoutSubstitutionTheGuideIsNamedOnceForEachInvoice)
{
    // Stands in for the product form and answers 0, no product. Both lines thus stay unlinked, and
    // F6 can be pressed on each.
    RegistraTela<TelaCadastroProduto>([](const auto&) { return 0; });
    TFormCompraRecebimentoXML form;
    tela::mostra(form);
    const auto avisos = [&](const QString& cfop, const QString& cest) {
        const ItemDeFornecedor peca{.cEan = "", .cfop = cfop, .ncm = "87088000", .cest = cest};
        carrega(arquivoDe({.itens = {peca, peca}, .emitente = "33444555000181"}));
        for (const int linha : {0, 1}) {
            tela::controle<GradeBase>("grid").vaiPara(linha);
            operador.escolhera("Opções:", OpcaoEscolhida{0, {}});
            tela::tecla(Qt::Key_F6);
        }
        return novasMensagens().count("Se a loja a paga por guia");
    };
    for (int nota = 0; nota < 2; ++nota)
        EXPECT_EQ(avisos("6102", "0107500"), 1);
    // No note when the CFOP starts with 5, a sale within the state, or when the line has no CEST.
    EXPECT_EQ(avisos("5102", "0107500") + avisos("6102", ""), 0);
}

// Turns lines of code;description;quantity;price into lines with the shop's own codes. Translation
// works for an unknown partner too, but remembering needs a partner and a code short enough to
// store.
TEST_F(TelasDeXml, APartnersCodesAreTranslatedAndRememberedWhenTheyCanBe)
{
    banco.ExecutaSQL("UPDATE estoque SET nome = 'PARAFUSO 3MM; ZINCADO' WHERE codigo = 4");
    // The blank line takes no row in the grid, so the third string is row 1. Its code of 78
    // characters is the one too long to keep.
    const QStringList pedido{"A-77;PARAFUSO;10;0,50", "", QString(78, u'X') + ";LONGO;2;1"};
    // The semicolon in the product's name becomes a comma, or it would split the line into one
    // field too many.
    const QStringList traduzido{"4;PARAFUSO 3MM, ZINCADO;10;0,50", "2;AZEITE DE OLIVA BOM SABOR 250ML;2;1"};
    // Partner 0 must go first: nothing can be saved for it, so partner 8 still finds the lines
    // unlinked.
    for (const auto& [parceiro, aviso] : {std::pair(0, "com fornecedor desconhecido"), {8, "ultrapassa o limite"}}) {
        tela::aoAbrir<TFormEstAssociaCodProd>([&](auto&) {
            anexa(0, 4);
            tela::tecla(Qt::Key_F7);
            EXPECT_TRUE(operador.viu("Item não cadastrado ou não referenciado."));
            anexa(1, 2);
            tela::tecla(Qt::Key_F7);
        });
        EXPECT_EQ(AbreTela(TelaAssociaProdutos{parceiro, pedido}), traduzido);
        EXPECT_THAT(novasMensagens(), Contem(aviso));
    }
    // One row for all that was linked: the short code of partner 8.
    EXPECT_THAT(linhas("SELECT codigo, ean FROM estcod WHERE ean LIKE 'F%'"), ElementsAre("4|F8|A-77"));

    tela::aoAbrir<TFormEstAssociaCodProd>([&](auto&) {
        EXPECT_EQ(tela::linhas("grid")[0], "001|A-77||PARAFUSO|4.PARAFUSO 3MM; ZINCADO|Manual");
        tela::tecla(Qt::Key_Escape);
    });
    // Escape gives no result at all, which the caller can tell from an empty translation.
    EXPECT_EQ(AbreTela(TelaAssociaProdutos{8, pedido}), std::nullopt);
}

// Reads a customer's request from an FTP server and, once its code is linked, puts the product and
// quantity into an order.
TEST_F(TelasDeXml, ACustomersRequestBecomesAnOrderOnceItsCodesAreLinked)
{
    const ServidorFtp servidor;
    GravaConfig("QuorCgcOrigem", "11.222.333/0001-81");
    // The folder is the shop's CNPJ in digits alone, though the setting has punctuation. The
    // file's name joins the customer's CNPJ and the request number, the 77 typed below.
    GravaLinhas(servidor.remoto("clientes/11222333000181/pedcompra22333444000181_77.REQ"), {"A-1;CAFE;3;UN"});
    TFormAt_PedLancto form(0);
    tela::mostra(form);
    tela::digita("4\n1\n3\n\n");
    // F5 opens two screens in turn, so both handlers must be waiting before the key is pressed.
    tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("77\n"); });
    tela::aoAbrir<TFormEstAssociaCodProd>([&](auto&) {
        anexa(0, 1);
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F5);
    EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("1|CAFE TORRADO SERRA AZUL 250G|UN|3|")));
}

// Runs the portal as a separate program with its own folder. The tests steer it through files
// there: they write modo and read the expected answer from captcha.
class PortalDaNfe : public TelasDeXml {
protected:
    // The invoices are written before the program starts, and the settings after it, since the
    // address is known just when it reports one.
    PortalDaNfe()
    {
        NotaDeCampinas().grava(portal + "notas/campinas.xml");
        outra.grava(portal + "notas/outra.xml");
        // Runs in the child before the program takes over. If the test process dies without
        // reaching the destructor, Linux kills the child as well.
        m_processo.setChildProcessModifier([] { prctl(PR_SET_PDEATHSIG, SIGKILL); });
        m_processo.start(ProgramaNosso("pdv-invoice-portal"), {portal});
        // The first output doubles as the sign that the server is ready, and its line is the
        // address read next. The wait ends after two minutes with an error, instead of letting the
        // tests run without a portal.
        if (!m_processo.waitForReadyRead(120'000))
            throw Erro("pdv-invoice-portal did not start: " + m_processo.errorString());
        GravaConfig("PortalNFeHost", m_processo.readLine().trimmed());
        GravaConfig("PortalNFeConteudo", "completo");
        // The portal is reached over https, and this certificate is what lets the connection be
        // accepted. Another test empties the setting to see the refusal.
        GravaConfig("PortalNFeArquivoCA", portal + "certificado.pem");
    }

    // Waits after the kill so that the process has ended before QProcess is destroyed. If the
    // constructor throws, this doesn't run, and the destructor of m_processo ends the child
    // instead.
    ~PortalDaNfe() override
    {
        m_processo.kill();
        m_processo.waitForFinished();
    }

    QString captcha() const { return LeArquivo(portal + "captcha"); }
    // An image on screen means that an answer can still be given; without one a new consultation
    // has to be started.
    static bool temImagem() { return !tela::controle<QLabel>("Image2").pixmap().isNull(); }

    void processa(const QString& chave, const QString& resposta)
    {
        tela::preenche("edtChaveNFe", chave);
        tela::preenche("edtCaptcha", resposta);
        operador.responde("Dados OK?", true);
        tela::tecla(Qt::Key_F7);
    }

    // The mode is written before F5, because the new consultation must already meet it. It stays
    // in force until changed, so returning to normal takes another call.
    void recomeca(const QByteArray& modo = "normal")
    {
        GravaArquivo(portal + "modo", modo);
        operador.responde("Deseja efetivar nova consulta?", true);
        tela::tecla(Qt::Key_F5);
    }

    // The answer is read inside the handler, once the screen has opened, because it belongs to the
    // image that was just requested.
    void busca(const QString& chave)
    {
        tela::aoAbrir<TFormFisco_nfeSiteSefaz>([&](auto&) { processa(chave, captcha()); });
        tela::tecla(Qt::Key_F1);
    }

    const QString portal = pasta + "portal/";
    const QString chave = NotaDeCampinas().chave();
    // Braces, an ampersand and angle brackets have a meaning in templates, HTML and XML, so this
    // description shows whether the text survives the way through the page.
    const NotaDeFornecedor outra{.itens = {{.xProd = "Porta documentos {A4} & <cia>"}}, .numero = 9};

private:
    QProcess m_processo;
};

// The invoice built from the portal's page must give the same purchase as the supplier's file,
// down to finishing and archiving.
TEST_F(PortalDaNfe, AnInvoiceFetchedByItsKeyGivesTheSameReceiptAsItsFile)
{
    const QStringList doArquivo = retrato(importa(campinas));
    TFormCompraRecebimento form;
    tela::mostra(form);
    naImportacao([&] {
        // The key is typed with a space and a dot in it, as people copy it, and must still be
        // accepted.
        busca(chave.left(4) + " " + chave.mid(4, 4) + "." + chave.mid(8));
        anexa(1, 3);
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_EQ(retrato(form.recebimento()), doArquivo);

    // From here on the portal serves another layout of the page, which has to be read just as
    // well.
    GravaArquivo(portal + "modo", "print-view");
    naImportacao([&] {
        busca(outra.chave());
        EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|PORTA DOCUMENTOS {A4} & <CIA>|")));
        // Leaving this import must not disturb the receipt already in the form, which is the one
        // finished next.
        tela::tecla(Qt::Key_Escape);
    });
    finalizaNaTela();

    naImportacao([&] {
        busca(outra.chave());
        tela::tecla(Qt::Key_F7);
    });
    operador.responde("Confirma finalização", true);
    tela::tecla(Qt::Key_F7);
    // An ASSERT, since the second file is opened by index. It must hold the key of the first
    // invoice fetched.
    ASSERT_THAT(arquivados(), ElementsAre(Contem("/" + outra.chave() + ".xml"), Contem("/nf.xml")));
    EXPECT_EQ(LeNotaDoFornecedor(arquivados()[1]).chave, chave);
}

// Keeps one screen open through every failure and ends with a successful fetch, so each step also
// proves that the one before left the screen working.
TEST_F(PortalDaNfe, EachFailureGetsAMessageAndAllowsANewTry)
{
    TFormFisco_nfeSiteSefaz form;
    tela::mostra(form);
    const QString primeiro = captcha();
    // Changes just the check digit, adding 1 and turning 9 into 0. The mistake can be found
    // without the portal, and so the image and its answer must remain the same.
    processa(chave.chopped(1) + QString::number((chave.right(1).toInt() + 1) % 10), primeiro);
    EXPECT_EQ(novasMensagens(), "Chave inválida.");
    EXPECT_EQ(captcha(), primeiro);
    // A wrong answer brings an image for another try, so the next call reads the captcha file
    // again.
    processa(chave, primeiro.toUpper());
    EXPECT_THAT(novasMensagens(), Contem("não foi aceito"));
    EXPECT_TRUE(temImagem());
    // A correct key that the portal doesn't have. This ends the consultation: the image goes, and
    // the next attempt is told to start over.
    processa(NotaDeFornecedor{.numero = 77}.chave(), captcha());
    EXPECT_THAT(novasMensagens(), Contem("Não foi encontrado ocorrência da NF-e"));
    EXPECT_FALSE(temImagem());
    processa(chave, "x");
    EXPECT_THAT(novasMensagens(), Contem("Inicie uma nova consulta"));

    // These modes fail when the key is sent, so the loop has to go through processa. The ones
    // after it fail while the consultation is opening, and F5 alone brings the message.
    const std::pair<QByteArray, QString> aoConsultar[] = {{"changed-invoice", "não traz os dados"},
                                                          {"other-invoice", "não traz os dados"},
                                                          {"maintenance", "Falha ao carregar: https://127.0.0.1"}};
    for (const auto& [modo, mensagem] : aoConsultar) {
        recomeca(modo);
        processa(chave, captcha());
        EXPECT_THAT(novasMensagens(), Contem(mensagem));
    }
    recomeca("changed-form");
    EXPECT_THAT(novasMensagens(), Contem("não tem os campos esperados"));
    recomeca("no-image");
    EXPECT_THAT(novasMensagens(), Contem("captcha.aspx"));
    GravaConfig("PortalNFeArquivoCA", "");
    recomeca();
    EXPECT_THAT(novasMensagens(), Contem("conexão segura"));
    GravaConfig("PortalNFeArquivoCA", portal + "certificado.pem");
    // A short limit, so that the silent portal ends in a message soon.
    GravaConfig("PortalNFeTimeOut", "500");
    recomeca("silent");
    EXPECT_THAT(novasMensagens(), Contem("Falha na obtenção das informações no site da sefaz."));
    // After all the failures there must be no file to import.
    EXPECT_EQ(form.arquivo(), "");

    // Clears the short limit, which would otherwise still apply to the fetch that has to succeed.
    GravaConfig("PortalNFeTimeOut", "");
    recomeca();
    processa(chave, captcha());
    EXPECT_EQ(LeNotaDoFornecedor(form.arquivo()).chave, chave);
}

} // namespace
