/*
 * Plays a whole day of trade in a shop with two tills, one issuing NFC-e and one with a fiscal
 * printer, through the same keys and dialogs an operator uses. The steps share one database and
 * each till's drawer, so they must run in the written order, and every amount they move is part of
 * the sum counted at the closing. Afterwards the records of both tills are reconciled, and the
 * manual's questions are asked about the same day. Two shorter tests cover a printer file that was
 * altered and a coupon left open by a restart.
 */
#include "app/support/Conciliacao.h"
#include "app/support/TesteNoBalcao.h"
#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"
#include "fiscal_devices/forms/FormPaf_Periodo.h"
#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormFechamento.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCH.h"
#include "pos/forms/pagamento/FormPagtoCR.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "support/Perguntas.h"

#include <filesystem>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

class UmDia : public TesteNoBalcao {
protected:
    // Does nothing unless PDV_TOUR_DIR names a folder. An old copy is removed first because the
    // recursive copy, with no option to overwrite, fails on a file that exists.
    void guardaOsCaixas()
    {
        const QString destino = qEnvironmentVariable("PDV_TOUR_DIR");
        for (int caixa = 1; caixa <= 2 && !destino.isEmpty(); ++caixa) {
            const QString copia = QString("%1/tills/caixa%2").arg(destino).arg(caixa);
            QDir(copia).removeRecursively();
            CriaPasta(copia);
            std::filesystem::copy(pastaDo(caixa).toStdString(), copia.toStdString(),
                                  std::filesystem::copy_options::recursive);
        }
        if (destino.isEmpty())
            return;
        GravaArquivo(destino + "/prints/dia-recibos-do-caixa-1.txt", LeArquivo(pastaDo(1) + "recibos.txt"));
        GravaArquivo(destino + "/prints/dia-fita-do-caixa-2.txt", LeArquivo(pastaDo(2) + "simuladores/ecf/fita.txt"));
    }

    // The argument must be the exact sum the day has left in the drawer, since the difference has
    // to be zero before F7 confirms. The export comes after the closing so that it carries it too.
    void fechaOCaixa(const QString& dinheiroNaGaveta)
    {
        tela::aoAbrir<TFormFechamento>([=](auto&) {
            tela::digita(dinheiroNaGaveta + '\n');
            EXPECT_EQ(tela::texto("lblDiferenca"), "0,00");
            tela::tecla(Qt::Key_F7);
        });
        menu("mFechamento");
        menu("mExportar");
        viu({"exportação concluído"});
    }

    // The day

    void manhaNoCaixaDeNFCe();
    void orcamentoNoBalcao();
    void vendasAPrazo();
    void devolucaoRecebimentoECancelamento();
    void horaSemServidor();
    void horaSemSefaz();
    void diaNoCaixaComEcf();
    void reducaoZEArquivosAssinados();
    void fraudeNumItem();
    void perguntasDaManhaSeguinte();
};

/// Leaves 100.00 + 57.14 + 23.20 in the drawer.
void UmDia::manhaNoCaixaDeNFCe()
{
    confirmara<TFormAbertura>("100");
    menu("mAbertura");

    tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("0,355\n"); }); // The cheese is weighed apart.
    // The third item, 90.00, is cancelled by its number through F3. What remains is 10.00, 14.16
    // of cheese, 20.00 and 12.98, which makes 57.14. Each handler serves one dialog, so the number
    // dialog is prepared again before F3.
    tela::digita("7899900000011\n6\n3*7899900000035\n7899900000028\n2*11\n");
    tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("3\n"); });
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(tela::texto("edtTot1"), "57,14");
    vendeEmDinheiro({}, "100");

    // The sale is 43.20: tickets cover 20.00, and of the 50.00 in cash only 23.20 stays in the
    // drawer.
    tela::digita("17899900000087\n");
    paga({}, {especie<TFormPagtoTK>("2", "20"), especie<TFormPagtoDN>("1", "50")});

    // 80.00 by means 5, which opens no dialog on this till and leaves the drawer as it was.
    tela::digita("2*5\n");
    paga({}, {[] { tela::digita("5"); }});
    viu({});
}

/// A DAV of 2 x 10.00 with a tenth off, printed on A4, for a customer who isn't registered.
void UmDia::orcamentoNoBalcao()
{
    emiteDav([] {
        tela::digita("2\n\n\n1\n"); // Operation, customer, note, plan.
        tela::digita("2*1\n\n\n\n\n\n");
        // Two steps back from where the item entry ends reach the discount, and 10 there turns
        // 20.00 into 18.00.
        tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
        tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
        tela::digita("10\n");
        EXPECT_EQ(tela::texto("edtTotalPlano"), "18,00");
    });
    viu({"Selecione a tabela", "", "concluído com êxito", "Selecione a tabela"});
}

void UmDia::vendasAPrazo()
{
    // 90.00 on account in three boletos of 30.00, one of which is paid at the till later on.
    tela::digita("3*3\n");
    paga({.cliente = 1, .plano = 3, .boleto = true}, {especie<TFormPagtoCC>("6")});

    tela::digita("19\n");
    paga({.cliente = 2, .plano = 2}, {[] {
             tela::aoAbrir<TFormPagtoCH>([](auto&) { tela::digita("1\n1234\n5678\n9\n101\n\n\n52998224725\n\n"); });
             tela::digita("4");
         }});

    // The DAV must exist before the selection can offer it. Its 18.00 in cash goes into the
    // drawer, and its record ends closed and tied to a sale.
    orcamentoNoBalcao();
    tela::aoAbrir<TFormPreVendaSelect>([](auto&) { tela::digita("1\n"); });
    menu("mDav");
    paga({}, {especie<TFormPagtoDN>("1")});
    EXPECT_THAT(linhas("SELECT posicao, nvenda > 0 FROM davpre"), ElementsAre("F|t"));
    viu({});
}

/// Takes 10.00 out for a return and puts 30.00 in for an instalment.
void UmDia::devolucaoRecebimentoECancelamento()
{
    confirmara<TFormDevolucVnd>("2\n1\n");
    menu("mDevolucao");

    // Unlike the first return, paid out in cash, this one is refunded by choice 2 as a credit of
    // 30.00. The next sale, 3 x 10.00 for customer 1, uses it up, so neither touches the drawer.
    tela::aoAbrir<TFormDevolucVnd>([](auto&) {
        tela::digita("5\n1\n");
        tela::preenche("edtReembolso", "2");
        tela::tecla(Qt::Key_F7);
    });
    menu("mDevolucao");
    tela::digita("3*1\n");
    paga({.cliente = 1}, {especie<TFormPagtoCR>("3", "1\n\n")});

    // Paying the instalment at the till makes its boleto void, hence the first of the messages
    // checked below.
    tela::aoAbrir<TFormRecebimento>([](auto&) {
        tela::digita("1\n\n");
        pagara({especie<TFormPagtoDN>("1")});
        tela::tecla(Qt::Key_F7);
    });
    menu("mRecebimento");

    // The 12.00 goes in and comes out again with the cancellation.
    vendeEmDinheiro("4\n");
    cancelaAUltimaNFCe();
    viu({"Boletos cancelados", "Cancelamento de venda confirmado."});
}

/// Puts 10.00 and 20.00 in the drawer, and takes 50.00 out.
void UmDia::horaSemServidor()
{
    // The connection is lost twice in different ways: during a sale, and at a start that never
    // finds the server. Each has a message of its own. The till does not return on-line by itself
    // when the cable is back; the menu entry does that.
    cabo.fica(CaboDeRede::Estado::Cortado);
    vendeEmDinheiro("1\n");
    EXPECT_TRUE(tela::controle("imgOffLine").isVisible());
    liga(1);
    vendeEmDinheiro("2\n");
    confirmara<TFormSangria>("50\nCofre");
    menu("mSangria");

    cabo.fica(CaboDeRede::Estado::Ligado);
    menu("menuOffLine");
    EXPECT_TRUE(tela::controle("imgOnLine").isVisible());
    viu({"passou ao modo Off-Line", "vai trabalhar em modo Off-Line"});
}

/// Puts 12.00 and 30.00 in the drawer.
void UmDia::horaSemSefaz()
{
    // Both sales are made in contingency. The count is taken before the service returns, so the
    // two added afterwards can only be the ones that were waiting.
    sefaz.foraDoAr();
    vendeEmDinheiro("4\n");
    vendeEmDinheiro("3\n");
    EXPECT_TRUE(tela::controle("pnlInContingencia").isVisible());
    const qsizetype autorizadas = sefaz.notas().size();

    sefaz.normal();
    enviaNotasPendentes();
    EXPECT_EQ(sefaz.notas().size(), autorizadas + 2);
    viu({"2 NFC-e autorizadas."});
}

/// Leaves 50.00 + 50.00 + 20.00 in the drawer.
void UmDia::diaNoCaixaComEcf()
{
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    // 40.00 + 20.00 + 15.00, less the second item, is 55.00. Then means 7 takes off 5.00 and the
    // other 50.00 is cash.
    tela::digita("5\n2\n5*12\n");
    tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("2\n"); });
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(tela::texto("edtTot1"), "55,00");
    paga({}, {especie<TFormPagtoDesc>("7", "\n5"), especie<TFormPagtoDN>("1")});

    // 52.00 by card, so nothing for the drawer. The 59.90 sold next is cancelled.
    tela::digita("5\n4\n");
    paga({}, {especie<TFormTefFormaPagto>("5", "1")});

    vendeEmDinheiro("19\n");
    menu("mCancelaUltimaVenda");
    confirmara<TFormSuprimento>("20\nMoedas");
    menu("mSuprimento");
    viu({"Cancelamento de venda confirmado."});
}

void UmDia::reducaoZEArquivosAssinados()
{
    menu("mReducaoZ");
    tela::aoAbrir<TFormPaf_MenuFiscal>([](auto&) { tela::digita("e"); });
    tela::tecla(Qt::Key_F1);

    // One closed day makes one file of movement.
    const QStringList movimento = ListaArquivos(pastaDo(2) + "Registros PAF-ECF", "*.txt");
    ASSERT_EQ(movimento.size(), 1);
    for (const QString& arquivo : {movimento.first(), pastaDo(2) + "RequisitoIX.txt", pastaDo(2) + "tabprod.txt"})
        EXPECT_TRUE(EadConfere(arquivo));
    // Nothing has been changed from outside yet, so no record may carry the question mark.
    EXPECT_THAT(LeLinhas(movimento.first()).filter("?"), IsEmpty());
    // One R04 for each coupon: the two that were paid and the cancelled one.
    EXPECT_EQ(LeLinhas(movimento.first()).filter(QRegularExpression("^R04")).size(), 3);
}

void UmDia::fraudeNumItem()
{
    // Five were sold. Changing the row behind the program's back must mark that item, and no other
    // record, in a file made later.
    banco.ExecutaSQL("UPDATE vendai SET quant = 4 WHERE codprod = 12");
    // The fiscal menu's dialogs work only with the register open, and the printer is blocked until tomorrow.
    const QString dia = FormataData(Hoje());
    // The day of trade was put into dia before this, because Hoje() moves on with the clock.
    AjustaRelogio(Agora().addDays(1));
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    tela::aoAbrir<TFormPaf_MenuFiscal>([&](auto&) {
        confirmara<TFormPAF_MovimentoPorEcf>(dia);
        tela::digita("g");
    });
    tela::tecla(Qt::Key_F1);
    const QString arquivo = ListaArquivos(pastaDo(2), "*MovimentoPorEcf.txt").value(0);
    EXPECT_THAT(LeLinhas(arquivo).filter("?"), ElementsAre(testing::AllOf(Contem("R05"), Contem("AGUA MINERAL"))));
}

/// What the office asks on the next morning, with the manual's files.
void UmDia::perguntasDaManhaSeguinte()
{
    const auto resposta = [this](const char* pergunta, const QStringList& parametros = {}) {
        return Pergunta(endereco, pergunta, parametros).linhas;
    };
    // For the questions this is still the day of trade: they do not follow the clock that was
    // moved forward for the program.
    const QStringList hoje{"de=hoje"};
    // The last number really used, as it is given after a restore: its boleto stands.
    banco.ExecutaSQL("INSERT INTO recbo (codrec, banco, nossonum, posicao) VALUES (0, 1, '5678', 'C')");
    EXPECT_THAT(resposta("boletos-cancelados"), ElementsAre(Contem("|1|MARIA APARECIDA SOUZA|30.00")));

    // The sales column adds up to 552.24 and leaves out the cancelled ones. Cash is 170.34 from
    // till 1 and 50.00 from till 2. Refunds are 10.00 in cash and 30.00 in credit.
    EXPECT_THAT(resposta("formas-de-pagamento", hoje),
                ElementsAre("1|CARTAO E PIX|132.00||", "1|CHEQUE|59.90||", "1|CREDITO DADO|||-30.00",
                            "1|CREDITO USADO|30.00||", "1|DINHEIRO|220.34|30.00|-10.00", "1|FIADO|90.00||",
                            "1|TICKET|20.00||", "1|TOTAL|552.24|30.00|-40.00"));
    banco.ExecutaSQL(
        "UPDATE at_pedido SET funario = 2 FROM devoluc d WHERE d.nvenda = at_pedido.codigo AND d.valor = 30");
    // Net sales are 552.24 - 40.00 = 512.24, the figure that the next questions must reach by
    // their own ways.
    EXPECT_THAT(resposta("vendas", hoje),
                ElementsAre("1|0|SEM VENDEDOR|462.24|0.00|10.00|452.24", "1|2|BEATRIZ ROCHA|90.00|0.00|30.00|60.00",
                            "1||TOTAL|552.24|0.00|40.00|512.24"));
    // The three groups add up to the same 512.24, and their profits to 182.80.
    EXPECT_THAT(resposta("lucro", hoje),
                ElementsAre("1|CASA E CUIDADOS|5|216.26|78.82||512.24|182.80",
                            "1|ALIMENTOS|12.355|149.14|52.79||512.24|182.80",
                            "1|BEBIDAS|20|146.84|51.19||512.24|182.80"));
    EXPECT_THAT(resposta("lucro", {"de=ontem"}), IsEmpty());
    EXPECT_THAT(resposta("simples", hoje), testing::Each(Contem("|512.24")));
    EXPECT_THAT(resposta("devolucoes", hoje), ElementsAre(Contem("|10.00|35"), Contem("|40.00")));

    EXPECT_THAT(resposta("fechamentos"), ElementsAre(Contem("|240.34|240.34|0.00"), Contem("|120.00|120.00|0.00")));
    // Ten less in the count must show as a shortage of ten, with the expected sum unchanged.
    banco.ExecutaSQL("UPDATE movpdv SET valor = valor - 10 WHERE movto = 'FE' AND especie = 'DN' AND ncaixa = 1");
    EXPECT_THAT(resposta("fechamentos"), testing::Contains(Contem("|240.34|230.34|-10.00")));
    EXPECT_THAT(resposta("sangrias", hoje),
                ElementsAre(Contem("|SANGRIA|MARCOS CAIXA|HELENA GERENTE|-50.00|Cofre"),
                            Contem("|SUPRIMENTO|MARCOS CAIXA|HELENA GERENTE|20.00|Moedas")));
    // 230.34 and 120 counted, and 50 taken out, less 100 and 50 of the morning and the coins.
    EXPECT_THAT(resposta("cofre", hoje), ElementsAre(Contem("|230.34")));
    // The two items cancelled with F3 during the day, 90.00 at till 1 and 20.00 at till 2.
    EXPECT_THAT(resposta("itens-cancelados", hoje), ElementsAre("1|MARCOS CAIXA|HELENA GERENTE|2|110.00"));

    // The cheque of 59.90, and 90.00 on account less the 30.00 received.
    EXPECT_THAT(resposta("devedores"), ElementsAre(Contem("|59.90|||119.90"), Contem("|60.00|||119.90")));
    // Bills due yesterday, in seven days, in eight, and one already paid. Only the first two may
    // appear, with the 20 still open and not the original 50.
    banco.executaRoteiro("INSERT INTO pagar (codigo, docto, resp, vencto, valor, valorab, posicao) "
                         "SELECT 900 + dias, 'NF-' || dias, 7, current_date + dias, 50, 20, posicao "
                         "FROM (VALUES (-1, 'AB'), (7, 'AB'), (8, 'AB'), (1, 'PG')) titulo (dias, posicao)");
    EXPECT_THAT(resposta("contas"), ElementsAre(Contem("|NF--1|20.00"), Contem("|NF-7|20.00")));

    // Products 3 and 17 get the same high minimum, but only 3 is to be bought.
    banco.ExecutaSQL("UPDATE estoque SET quantm = CASE codigo WHEN 3 THEN 5000 WHEN 17 THEN 5000 ELSE 0 END");
    EXPECT_THAT(resposta("comprar"), ElementsAre(testing::AllOf(Contem("1|3|"), Contem("|5000"))));

    // The added card row of 7.00 is in position C and must not raise the 52.00. The machine's fee
    // of 1.30 leaves 50.70.
    banco.executaRoteiro(
        "UPDATE receber SET vencto = current_date + 1 FROM icartao i WHERE i.codreceber = receber.codigo;"
        "INSERT INTO icartao (seq, codreceber, valor, posicao) "
        "SELECT 900, min(codreceber), 7, 'C' FROM icartao");
    EXPECT_THAT(resposta("cartoes", hoje), ElementsAre(Contem("|PAGAFACIL CREDITO|700001|1|52.00|52.00|52.00")));
    EXPECT_THAT(resposta("maquininha"), ElementsAre(Contem("|PAGAFACIL CREDITO|700001|52.00|50.70|50.70")));

    // The shop's own lots are moved 99 days away. Of the new ones, the lot expired yesterday and
    // the one with 60 days left are listed; 61 days is too far, and the lot with 5 days has no
    // stock.
    banco.executaRoteiro(
        "UPDATE estlote SET dtvalid = current_date + 99;"
        "INSERT INTO estlote (codigo, nome, dtvalid) "
        "SELECT 900 + dias, 'L' || dias, current_date + dias FROM unnest('{-1, 60, 61, 5}'::int[]) dias;"
        "INSERT INTO estqt (codprod, codfil, lote, qtl, qtd) "
        "VALUES (3, 1, 899, 2, 1), (3, 1, 960, 4, 0), (3, 1, 961, 4, 0), (3, 1, 905, 0, 0)");
    EXPECT_THAT(resposta("validade"), ElementsAre(Contem("|L-1|"), Contem("|L60|")));

    // Two units leave with a movement of type 5 and one comes in with type 6, at 10.00. Goods out
    // on approval are no sale, but the unit that came in lowers the sales, so the three questions
    // below go from 512.24 to 502.24.
    banco.executaRoteiro(
        "INSERT INTO movintc (codigo, movint, resp, codfil) VALUES (905, 5, 1, 1), (906, 6, 1, 1);"
        "SELECT usp_AtuEstoque(3, localtimestamp, 'MI', codigo::text, quant, 10, 0, 'L', 1, 1, '', 0, 0, 0, 0, false) "
        "FROM (VALUES (905, -2), (906, 1)) movimento (codigo, quant)");
    EXPECT_THAT(resposta("condicional"), ElementsAre(Contem("|2")));
    for (const char* pergunta : {"vendas", "lucro", "simples"})
        EXPECT_THAT(resposta(pergunta, hoje), testing::Contains(Contem("|502.24"))) << pergunta;

    banco.executaRoteiro("INSERT INTO grade (codigo, nome) VALUES (901, 'P'), (902, 'M');"
                         "INSERT INTO estqt (codprod, codfil, grade, qtl) VALUES (3, 1, 901, 2), (3, 1, 902, 3)");
    EXPECT_THAT(resposta("tamanhos"), ElementsAre(Contem("|P||2")));

    // Both people are put on every line of the sales with a discount, 18.00 and 50.00. They share
    // them equally: 68.00 / 2 = 34.00.
    banco.executaRoteiro("INSERT INTO razaloja_fu SELECT i.chavepri, funario FROM venda v "
                         "CROSS JOIN linhas_da_venda(v.codigo) i CROSS JOIN unnest('{1, 2}'::integer[]) funario "
                         "WHERE v.descacres <> 0 AND v.cancelado IS NULL");
    EXPECT_THAT(resposta("servicos", hoje).filter("BEATRIZ"), testing::Each(Contem("|34.00")));

    // The total at the end of the first row must match a sum made directly from the stock.
    EXPECT_EQ(
        resposta("inventario", hoje).first().section(u'|', -1),
        linhas("SELECT round(sum((qtl + qtd) * custo), 2)::text FROM estqt JOIN estoque ON codigo = codprod").value(0));
}

} // namespace

TEST_F(UmDia, TwoTillsTradeAllDayAndEveryRecordAgrees)
{
    instalaComNFCe(1, Operadora::Discado);
    instala(2, Operadora::Cappta);
    // The printer must be registered for till 2 before that till starts.
    admin({"ecf", "register", "--virtual", "--serial", serieDoEcfDeTeste, "--till", "2"});

    ASSERT_NO_FATAL_FAILURE(liga(1));
    manhaNoCaixaDeNFCe();
    vendasAPrazo();
    devolucaoRecebimentoECancelamento();
    horaSemServidor();
    horaSemSefaz();
    fechaOCaixa("240,34");

    ASSERT_NO_FATAL_FAILURE(liga(2));
    diaNoCaixaComEcf();
    fechaOCaixa("120");
    reducaoZEArquivosAssinados();
    fraudeNumItem();
    // The program is closed first, so that the tills' files are complete when they are compared
    // and copied.
    programa.reset();

    ConciliaLoja(banco, {pastaDo(1), pastaDo(2)}, sefaz);
    EXPECT_THAT(linhas("SELECT DISTINCT especie FROM movpdv WHERE movto = 'VE' ORDER BY 1"),
                ElementsAre("CC", "CH", "CR", "CT", "DN", "TK"));
    // A sale needs either an NFC-e number or a printer operation. The condition codvnd > 0 also
    // drops nulls, with which NOT IN would match no sale and the count would be zero regardless.
    EXPECT_THAT(
        linhas(
            "SELECT count(*) FROM venda WHERE cancelado IS NULL AND nfce_num IS NULL AND codigo NOT IN (SELECT codvnd FROM fc_ecfops WHERE codvnd > 0)"),
        ElementsAre("0"))
        << "every sale has its document";
    EXPECT_THAT(linhas("SELECT (SELECT count(*) FROM recbo), (SELECT sum(valor) FROM icartao)"), ElementsAre("3|52"));
    // Runs after the checks above because it inserts and changes rows, a boleto and a card payment
    // among them.
    perguntasDaManhaSeguinte();
    guardaOsCaixas();
}

TEST_F(UmDia, AnotherPrinterOrOffLineAnotherGrandTotalBlocksTheFirstItem)
{
    int caixa = 0;
    // Each pass uses a new till with its own printer, so the file altered in the first cannot
    // influence the second.
    for (const QString troca : {"NSERIE=OUTRA", "GT=123"}) {
        programa.reset();
        instala(++caixa, Operadora::Cappta);
        admin(
            {"ecf", "register", "--virtual", "--serial", QString("VT%1").arg(caixa), "--till", QString::number(caixa)});
        ASSERT_NO_FATAL_FAILURE(liga(caixa));
        confirmara<TFormAbertura>("50");
        menu("mAbertura");
        menu("menuOffLine");
        vendeEmDinheiro("1\n");
        viu({});

        // The sale before this shows that the till worked off-line with the file as it was. With
        // the cable cut at the restart, the till has to judge the altered file alone.
        admin({"config", "--file", "ecf_uso.ini", troca});
        cabo.fica(CaboDeRede::Estado::Cortado);
        ASSERT_NO_FATAL_FAILURE(liga(caixa)) << "a restart must not make the file good";
        tela::digita("1\n");
        cabo.fica(CaboDeRede::Estado::Ligado);
        EXPECT_EQ(programa->pdv().caixa.dmECF.itens.todas().size(), 1u);
        // Takes the messages away as it checks them, so the second pass starts with none.
        EXPECT_THAT(std::exchange(balconista.mensagens, {}), testing::Contains(Contem("dados irregulares")));
    }
}

TEST_F(UmDia, ACouponLeftOpenIsCancelledAndItsSaleRestoredOnANewOne)
{
    instala(1, Operadora::Cappta);
    admin({"ecf", "register", "--virtual", "--serial", serieDoEcfDeTeste, "--till", "1"});
    ASSERT_NO_FATAL_FAILURE(liga(1));
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    tela::digita("1\n2\n0,355*6\n");
    // The second item is cancelled before the restart and must stay so in the restored sale.
    tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("2\n"); });
    tela::tecla(Qt::Key_F3);

    // The question comes up during the start, so its answer has to be ready before it.
    balconista.responde("Deseja restaurar", true);
    ASSERT_NO_FATAL_FAILURE(liga(1));
    vendeEmDinheiro({});
    // 50.00 from the opening, plus 10.00 and 14.16 of cheese. The interrupted coupon adds no
    // money; it leaves only the row checked at the end.
    fechaOCaixa("74,16");
    menu("mReducaoZ");
    menu("mExportar");
    programa.reset();
    ConciliaLoja(banco, {pastaDo(1)}, sefaz);
    EXPECT_THAT(linhas("SELECT movto, motivo FROM movpdv WHERE especie = 'NN'"),
                ElementsAre("VE-|Venda Interrompida!"));
}
