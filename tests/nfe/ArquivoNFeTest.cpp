/*
 * Checks the text file that an invoice becomes, and then that the simulated authority accepts what
 * is made from it. The first fixture saves invoices, changes the rows around them and compares the
 * lines written, including what writing does to receivables and boletos. The second sends whole
 * invoices, and where the official schemas are at hand has xmllint and xmlsec1 read the stored
 * XML. Writing the lines can change the database, so many tests call `LinhasDaNFe` for that effect
 * alone, and the order of the calls matters.
 */
#include "nfe/envio/ArquivoNFe.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/fiscal/TextosNFe.h"
#include "nfe/envio/Ambiente.h"
#include "nfe/envio/Cancelamento.h"
#include "nfe/envio/CartaDeCorrecao.h"
#include "nfe/forms/RegistroDeTelas.h"
#include "nfe/support/TesteDeEnvio.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The fixed part has 42 digits and the given one is the 43rd, so the check digit completes a key
// of 44. Different digits give different keys, each with a matching check digit.
QString chaveTerminadaEm(char digito)
{
    const QString inicio = "352601334445550001815500100001234511234567" + QString(digito);
    return inicio + CalculaDigitoChaveNFe(inicio);
}

// The tags are alternatives of a regular expression, such as "Y02|Y07". The anchor and the closing
// bar make "N" match the line "N|" and not "N02|".
QStringList comTag(const QStringList& linhas, const QString& tags)
{
    return linhas.filter(QRegularExpression("^(" + tags + ")\\|"));
}

// Joins the columns of two groups, so that a case can be put together from parts. A column present
// in both would appear twice.
Atribuicoes operator+(Atribuicoes a, const Atribuicoes& b)
{
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

class ArquivoDaNFe : public TesteComLoja {
protected:
    /// An invoice of 100,00 for order 7, which has those receivables: instalment, days to go, amount, open, position.
    int notaDePedido(const char* parcelas, const Atribuicoes& cabecalho = {})
    {
        const int nota = GravaNotaParaEnvio(banco, {{}}, cabecalho);
        // The receivables are rebuilt at each call, so a test may ask for several invoices in
        // turn. Row 99 also has process 7 but is marked 'F' and is no instalment of the order; the
        // tests that list the table expect its 5 to stay as it is.
        banco.executaRoteiro(QString(R"(
            DELETE FROM receber;
            INSERT INTO at_pedido (codigo) VALUES (7) ON CONFLICT DO NOTHING;
            INSERT INTO receber (codigo, docto, processo, fprocesso, vencto, valor, valorab)
            VALUES (99, 'CH-000001', 7, 'F', current_date, 5, 5);
            INSERT INTO receber (codigo, docto, processo, parcela, vencto, valor, valorab, posicao)
            SELECT n, 'CC-000007', 7, n, current_date + dias, valor, aberto, posicao
            FROM (VALUES %1) p (n, dias, valor, aberto, posicao))")
                                 .arg(parcelas));
        // This link is what leads from the invoice to order 7 and its receivables.
        banco.insere("fc_nfref", {{"codnf", nota}, {"codvnd", 7}});
        return nota;
    }
};

TEST_F(ArquivoDaNFe, APlainSaleIsWrittenLineByLine)
{
    // The default item is 10 units at 10.00. The empty nature of operation comes out as "Saida",
    // and the remark tries the characters that would upset the format: the bar turns into a space,
    // the line break into one space, and the accents go.
    const int nota = GravaNotaParaEnvio(banco, {{}}, {{"natureza", ""}, {"obsc", "Água | luz\r\ne gás"}});
    GeraArquivoNFeTxt(banco, nota, pasta + "nf.txt");
    const QString emissao = DataHoraNFe(Hoje().startOfDay());
    // The file is read as Windows-1252 with CRLF line ends. The empty string at the end of the
    // list stands for the line break that closes the last line.
    EXPECT_EQ(
        De1252(LeArquivo(pasta + "nf.txt")).split("\r\n"),
        (QStringList{
            "NOTA FISCAL|1|",
            "A|4.00|NFe|",
            "B|35||Saida|55|1|1|" + emissao + "||1|1|3550308|1|1||2|1|1|0|0|9.6|||",
            "C|MERCADO BOA COMPRA LTDA|MERCADO BOA COMPRA|110042490114||||3|",
            "C02|11222333000181|",
            "C05|RUA DAS PALMEIRAS|0100||CENTRO|3550308|SAO PAULO|SP|01226010|1058|BRASIL|1130001000|",
            "E|NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL|9|||||",
            "E03|12345670916|",
            "E05|RUA DAS ACACIAS|0120||JARDIM PAULISTA|3550308|SAO PAULO|SP|01415000|1058|BRASIL|1130001001|",
            "H|1|       |",
            "I|1|7899900000011|CAFE TORRADO SERRA AZUL 250G|09012100|||||||5102|UN|10.0000|10.0000|100.00|7899900000011|UN|10.0000|10.0000|||||1||||",
            "M|13.45|",
            "N|",
            "N02|0|00|0|100.00|18.00|18.00|0.00|0.00|",
            "Q|",
            "Q04|06|",
            "S|",
            "S04|06|",
            "W|",
            "W02|100.00|18.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|0.00|100.00|0.00|0.00|0.00|0.00|0.00|0|0.00|0.00|0.00|100.00|13.45|",
            "X|9|",
            "Y|",
            "YA|01|100.00|",
            "Z||Agua   luz e gas|",
            ""}));
}

TEST_F(ArquivoDaNFe, WhatTheLayoutCannotExpressStopsTheFileAndLeavesNone)
{
    // Customer 2 loses the CPF, customer 6 keeps only blanks for street and district, and branch 2
    // has little more than a name. The cases below refer to them by these codes.
    banco.executaRoteiro("UPDATE cliente SET cpfcgc = NULL WHERE codigo = 2;"
                         "UPDATE cliente SET endereco = '', bairro = ' ' WHERE codigo = 6;"
                         "INSERT INTO filiais (codigo, nome, cidade) VALUES (2, 'SEM DADOS', 3550308)");
    // Each case gives the items, the header and a part of the message expected. Where the fault
    // lies in an item, the message has to name the product, and the last case expects both
    // products in one message.
    const struct {
        std::vector<Atribuicoes> itens;
        Atribuicoes cabecalho;
        const char* mensagem;
    } casos[]{
        {{{}, {{"cfop", 5202}}}, {}, "somente os CFOPs serão aceitos: \n1201,1202,"},
        {{{}}, {{"modelo", "01"}}, "não é de modelo 55"},
        {{{}}, {{"resp", 2}}, "CPF/CNPJ do Destinatário não informado."},
        {{{}}, {{"resp", 6}}, "O cadastro de 6.CLARA NOGUEIRA DIAS não tem o endereço, nem o bairro."},
        {{{}}, {{"codfil", 2}}, "não está completo"},
        {{{{"cst", "030"}}}, {}, "CST: '030'\nProduto: 1.CAFE"},
        {{{{"cst", "203"}}}, {{"crt", "1"}}, "CSOSN: '203'\nProduto: 1.CAFE"},
        {{{{"cstpis", "05"}}}, {}, "CST do PIS não tratado: '05'.\nProduto: 1.CAFE"},
        {{{{"ipitribut", "50"}}}, {}, "Cálculo de IPI do item está inválido: ''.\nProduto: 1.CAFE"},
        {{{{"cfop", 6102}}, {{"cfop", 6102}, {"codprod", 2}}},
         {{"resp", 5}},
         " | 1.CAFE TORRADO SERRA AZUL 250G\n | 2.AZEITE"},
    };
    for (const auto& caso : casos) {
        const int nota = GravaNotaParaEnvio(banco, caso.itens, caso.cabecalho);
        // An older file is put in place first, so that its absence afterwards proves that a failed
        // run removes it. Otherwise a stale file could be taken for the new invoice.
        GravaArquivo(pasta + "nf.txt", "an older file");
        EXPECT_THAT(falhaDe([&] { GeraArquivoNFeTxt(banco, nota, pasta + "nf.txt"); }), Contem(caso.mensagem));
        EXPECT_FALSE(QFileInfo::exists(pasta + "nf.txt"));
    }

    // The delivery address hangs on the invoice through `procend`, which needs the invoice's code,
    // so this case cannot stand in the table above.
    const int entregue = GravaNotaParaEnvio(banco);
    banco.ExecutaSQL("INSERT INTO cliend (codigo, resp, endereco) VALUES (1, 1, 'RUA A')");
    banco.ExecutaSQL("INSERT INTO procend (tipo, codigo, codend) VALUES ('N', $1, 1)", {entregue});
    EXPECT_THAT(falhaDe([&] { GeraArquivoNFeTxt(banco, entregue, pasta + "nf.txt"); }),
                Contem("O endereço de entrega da nota não tem o bairro."));
}

TEST_F(ArquivoDaNFe, TheRecipientsRegistrationCountsOnlyWhenItIsOne)
{
    // In homologation the recipient's name is replaced by a fixed text, as the first test shows.
    // Environment 1 lets the real name through, in which "&" is expected as "E".
    GravaConfig("nfeAmbiente", "1");
    // The first number belongs to a person's identity card, so the line says 9 and leaves it out.
    // A real registration is written as bare digits after a 1. The e-mail is put in lower case,
    // and one of 62 characters is dropped.
    const struct {
        int cliente;
        const char* inscricao;
        QString email;
        const char* fim;
    } casos[]{{1, "12.345.678-9", "Maria@Casa.example", "|9||||maria@casa.example|"},
              {1, "110.042.490.114", QString(60, u'a') + "@b", "|1|110042490114||||"},
              {4, "123", "", "|1|123||||"},
              // São Paulo knows no exempt contributors, and Paraná does.
              {4, "ISENTO", "", "|9|||||"},
              {8, "ISENTO", "", "|2|||||"}};
    for (const auto& caso : casos) {
        banco.atualiza("cliente", {{"nome", "JOÃO & CIA"}, {"inscestrg", caso.inscricao}, {"email", caso.email}},
                       {"codigo = $1", {caso.cliente}});
        EXPECT_THAT(LinhasDaNFe(banco, GravaNotaParaEnvio(banco, {{}}, {{"resp", caso.cliente}})),
                    Contains(QString("E|JOAO E CIA") + caso.fim));
    }
}

TEST_F(ArquivoDaNFe, InstalmentsAreStatedOnlyWhenTheAuthorityWouldTakeThem)
{
    const auto em = [](int dias) { return DataNFe(Hoje().addDays(dias)); };
    // The cancelled 9 does not count, and 70 + 30 makes the invoice's 100. The lines are sorted by
    // due date and numbered anew, so the third instalment, due today, becomes 001.
    const char* certas = "(1, 60, 70, 70, 'AB'), (2, 10, 9, 9, 'CA'), (3, 0, 30, 30, 'AB')";
    EXPECT_THAT(comTag(LinhasDaNFe(banco, notaDePedido(certas)), "Y02|Y07|YA"),
                ElementsAre("Y02|000007|100.00|0.00|100.00|", "Y07|001|" + em(0) + "|30.00|",
                            "Y07|002|" + em(60) + "|70.00|", "YA|01|100.00|"));
    EXPECT_THAT(comTag(LinhasDaNFe(banco, notaDePedido(certas, {{"flag_ocultarfatura", "1"}})), "Y02|Y07"), IsEmpty());
    // The first set is a cent short of the total. The second adds up to 100 but has an instalment
    // that fell due yesterday. In both cases the invoice goes without instalments and still states
    // its payment.
    for (const char* parcelas : {"(1, 30, 99.99, 99.99, 'AB')", "(1, -1, 50, 50, 'AB'), (2, 30, 50, 50, 'AB')"})
        EXPECT_THAT(comTag(LinhasDaNFe(banco, notaDePedido(parcelas)), "Y02|Y07|YA"), ElementsAre("YA|01|100.00|"));
}

TEST_F(ArquivoDaNFe, ThePaymentOfAnOrderPaidInOneWayIsStated)
{
    const int nota = notaDePedido("(1, 30, 100, 100, 'AB')");
    // One flag alone gives its own code. Two flags, a down payment beside the flag, or an order
    // with no position fall back to 01.
    const std::pair<const char*, const char*> casos[]{
        {"pagtobo = '1'", "15"},
        {"pagtocc = '1'", "05"},
        {"pagtoch = '1'", "02"},
        {"pagtobo = '1', pagtoch = '1'", "01"},
        {"pagtobo = '1', entrada = 10", "01"},
        {"pagtobo = '1', posicao = NULL", "01"},
    };
    const auto meio = [&] { return comTag(LinhasDaNFe(banco, nota), "YA").value(0); };
    for (const auto& [pedido, esperado] : casos) {
        // The order is made anew for each case, or the flags of the one before would still be set
        // and look like a second way of paying.
        banco.executaRoteiro("DELETE FROM at_pedido; INSERT INTO at_pedido (codigo, posicao) VALUES (7, 'V')");
        banco.executaRoteiro(QString("UPDATE at_pedido SET ") + pedido);
        EXPECT_EQ(meio(), QString("YA|%1|100.00|").arg(esperado)) << pedido;
    }
    // With the order at 'F' the kind in `at_pedpg` decides: CC gives 15 and DN gives 01, although
    // `pagtobo` is still set from the last case.
    banco.executaRoteiro("UPDATE at_pedido SET posicao = 'F'; INSERT INTO at_pedpg VALUES (7, 'CC', 100)");
    EXPECT_EQ(meio(), "YA|15|100.00|");
    banco.executaRoteiro("UPDATE at_pedpg SET especie = 'DN'");
    EXPECT_EQ(meio(), "YA|01|100.00|");
}

TEST_F(ArquivoDaNFe, ThePaymentOfATillSaleIsStatedAsItsTillRecordedIt)
{
    const int nota = notaDePedido("(1, 30, 50, 50, 'AB'), (2, 60, 50, 50, 'AB')");
    // The middle value is the position of the sale's boletos, and an empty one makes none. CC
    // becomes 15 only with boletos at 'A'; cancelled ones leave it at 05. In the cheque case 60 +
    // 50 - 10 of change is 100, and the change does not count as a second way of paying.
    const std::tuple<const char*, const char*, const char*> casos[]{
        {"('CC', 100)", "", "05"},
        {"('CC', 100)", "C", "05"},
        {"('CC', 100)", "A", "15"},
        {"('CC', 60), ('DN', 40)", "A", "01"},
        {"('CH', 60), ('CH', 50), ('TR', -10)", "", "02"},
        {"('CT', 100)", "", "01"},
    };
    for (const auto& [pago, boletos, esperado] : casos) {
        // The 'RE' row is a cash movement of the same number that is not the sale. Were it
        // counted, each case would have cash mixed in.
        banco.executaRoteiro(
            QString("DELETE FROM movpdv; DELETE FROM recbo; INSERT INTO movpdv (movto, processo, especie, "
                    "valor) SELECT 'VE', 7, e, v FROM (VALUES %1) p (e, v);"
                    "INSERT INTO movpdv (movto, processo, especie, valor) VALUES ('RE', 7, 'DN', 9);"
                    "INSERT INTO recbo (codrec, posicao) SELECT n, '%2' FROM generate_series(1, 2) n "
                    "WHERE '%2' <> ''")
                .arg(pago, boletos));
        EXPECT_THAT(comTag(LinhasDaNFe(banco, nota), "YA"), ElementsAre(QString("YA|%1|100.00|").arg(esperado)))
            << pago << boletos;
    }
}

TEST_F(ArquivoDaNFe, ACarriersDriverHasNoRegistrationAndAVehicleIsNamedOnlyInTheState)
{
    // The carrier is turned into a person: a CPF, and an identity card where the registration
    // would be. The X03 line must leave that number out, and X05 must carry the CPF.
    banco.executaRoteiro("UPDATE cliente SET cpfcgc = '123.456.709-16', inscestrg = '12.345.678-9' WHERE codigo = 9;"
                         "INSERT INTO esticmsinteruf (codigo, uf) VALUES (1, 'BA')");
    const auto transporte = [&](int cliente) {
        const Atribuicoes cabecalho{
            {"resp", cliente}, {"transport_mode", "0"}, {"transport", 9}, {"transportplaca", "ABC1D23"}};
        return comTag(LinhasDaNFe(banco, GravaNotaParaEnvio(banco, {{}}, cabecalho)), "X03|X05|X18");
    };
    const QString motorista = "X03|TRANSPORTES ROTA CERTA LTDA||AVENIDA MARGINAL 4100|SAO PAULO|SP|";
    // Both customers get the same carrier and plate. Customer 5 is in another state, so the
    // vehicle's X18 line is left out there.
    EXPECT_THAT(transporte(1), ElementsAre(motorista, "X05|12345670916|", "X18|ABC1D23|||"));
    EXPECT_THAT(transporte(5), ElementsAre(motorista, "X05|12345670916|"));
}

TEST_F(ArquivoDaNFe, EveningOutTouchesOnlyTheSalesUnpaidInstalments)
{
    GravaConfig("NFLumarel", "TRUE");
    // The lines are written only for their effect on the receivables, which are then read back as
    // amount and open balance. The last row is the foreign one of 5.
    const auto depoisDe = [&](const char* parcelas) {
        LinhasDaNFe(banco, notaDePedido(parcelas));
        return linhas("SELECT valor, valorab FROM receber ORDER BY codigo");
    };
    // The open instalments add up to 90 of 100. They are levelled to whole amounts with the
    // remainder on the first, 34 + 33 + 33, and the cancelled 7 stays out of it.
    EXPECT_THAT(depoisDe("(1, 5, 7, 0, 'CA'), (2, 30, 30, 30, 'AB'), (3, 60, 30, 30, 'AB'), (4, 90, 30, 30, 'AB')"),
                ElementsAre("7|0", "34|34", "33|33", "33|33", "5|5"));
    // One instalment is partly paid, 40 open of 45, so none is touched, although together they
    // fall short of the invoice.
    EXPECT_THAT(depoisDe("(1, 30, 45, 40, 'AB'), (2, 60, 45, 45, 'AB')"), ElementsAre("45|40", "45|45", "5|5"));
    // Relief from ICMS lowers the invoice to 100 - 18 = 82, and the single instalment has to come
    // down with it.
    const int desonerada = notaDePedido("(1, 30, 100, 100, 'AB')");
    banco.ExecutaSQL("UPDATE fc_nf SET vl_icmsdeson = 18, totnf = 82 WHERE codigo = $1", {desonerada});
    LinhasDaNFe(banco, desonerada);
    EXPECT_THAT(linhas("SELECT valor FROM receber WHERE processo = 7 AND codigo = 1"), ElementsAre("82"));
}

TEST_F(ArquivoDaNFe, EveningOutNeverChargesAgainWhatWasPaidOnTheSpot)
{
    GravaConfig("NFLumarel", "TRUE");
    // The instalments make 60 of an invoice of 100, and each case records the rest as settled in a
    // different place, so 60 must remain. In the last case the sale has only the 60 on CC, and the
    // cash under 'RE' is not part of it, so the instalments are raised to 100.
    const std::pair<const char*, const char*> casos[]{
        {"UPDATE at_pedido SET entrada = 40", "60"},
        {"UPDATE at_pedido SET pagtodn = '1'", "60"},
        {"INSERT INTO at_pedpg (codigo, especie, valor) VALUES (7, 'CR', 40)", "60"},
        {"INSERT INTO devoluc (codigo, nvenda, dinheiro, posicao) VALUES (1, 7, 40, 'F')", "60"},
        {"UPDATE receber SET docto = 'CH-000007' WHERE codigo = 1", "60"},
        {"UPDATE receber SET posicao = 'CA', codsup = 1 WHERE codigo = 1", "60"},
        {"INSERT INTO movpdv (movto, processo, especie, valor) VALUES ('VE', 7, 'DN', 40)", "60"},
        {"INSERT INTO movpdv (movto, processo, especie, valor) VALUES ('VE', 7, 'CC', 60), ('RE', 7, 'DN', 9)", "100"}};
    for (const auto& [pagamento, cobrado] : casos) {
        banco.executaRoteiro("DELETE FROM at_pedido; DELETE FROM movpdv; DELETE FROM at_pedpg; DELETE FROM devoluc");
        const int nota = notaDePedido("(1, 30, 30, 30, 'AB'), (2, 60, 30, 30, 'AB')");
        // The payment is recorded after the invoice is saved, because `notaDePedido` creates the
        // order and the receivables that some of these statements update.
        banco.executaRoteiro(pagamento);
        LinhasDaNFe(banco, nota);
        // The limit of 99 keeps the foreign receivable of 5 out of the sum.
        EXPECT_THAT(linhas("SELECT sum(valorab) FROM receber WHERE codigo < 99"), ElementsAre(cobrado)) << pagamento;
    }
}

TEST_F(ArquivoDaNFe, EveningOutReplacesTheBoletoOfAnInstalmentThatChanges)
{
    GravaConfig("ATIVABANCOPREF", "TRUE");
    const int nota = notaDePedido("(1, 30, 50, 50, 'AB'), (2, 60, 40, 40, 'AB')");
    // Boletos need all of this: an order paid by boleto, receivables with a customer and a branch,
    // and a customer assigned to a bank.
    banco.executaRoteiro("UPDATE at_pedido SET pagtobo = '1'; UPDATE receber SET resp = 1, codfil = 1;"
                         "UPDATE cliente SET at_banco = 1");
    // The first writing issues boletos of 50 and 40 before evening out is switched on. The second
    // raises 40 to 50, cancels that boleto and issues another. The third finds nothing to change,
    // so the operator is told only once.
    LinhasDaNFe(banco, nota);
    GravaConfig("NFLumarel", "TRUE");
    LinhasDaNFe(banco, nota);
    LinhasDaNFe(banco, nota);
    // The amount is read from the bar code, ten digits in cents from position 10: 0000005000 is
    // 50.
    EXPECT_THAT(linhas("SELECT codrec, substr(barras, 10, 10)::integer / 100, posicao FROM recbo ORDER BY 1, 2"),
                ElementsAre("1|50|A", "2|40|C", "2|50|A"));
    EXPECT_THAT(operador.mensagens, ElementsAre(AllOf(Contem("Boletos cancelados"), Contem("entregue novos boletos"))));
}

TEST_F(ArquivoDaNFe, AnOrdersBoletosAreRegisteredOnceHoweverOftenItIsWritten)
{
    GravaConfig("ATIVABANCOPREF", "TRUE");
    const int nota = notaDePedido("(1, 30, 50, 50, 'AB'), (2, 60, 50, 50, 'AB')");
    banco.executaRoteiro("UPDATE at_pedido SET pagtobo = '1'; UPDATE receber SET resp = 1, codfil = 1;"
                         "UPDATE cliente SET at_banco = 1");
    // The invoice is written here once and again by `ProcessaNFe`, yet each receivable must end
    // with a single boleto.
    LinhasDaNFe(banco, nota);
    TransmissorDeTeste transmissor;
    transmissor.liga();
    EXPECT_TRUE(ProcessaNFe(banco, nota));
    EXPECT_THAT(linhas("SELECT codrec FROM recbo ORDER BY 1"), ElementsAre("1", "2"));
    EXPECT_TRUE(impressos.registros.size() == 1 && impressos.registros[0].destino);
}

TEST_F(ArquivoDaNFe, RatesAndTextsAreThoseOfTheInvoicesBranch)
{
    GravaConfig({{"CompraCustoPorFilial", "TRUE"}, {"NfeAlterarCodigo", "TRUE"}, {"NfeSelecCodAuxiliar", "2"}});
    // Branches 1 and 2 get different rates, 9 against 2.56 for the Simples and 2 against 1 for the
    // poverty fund, so that a value taken from the wrong branch would show in the lines.
    banco.executaRoteiro(R"(
        INSERT INTO filiais (codigo, nome, fantasia, cnpj, inscest, endereco, bairro, cidade, cep, fone, enquadfisco)
        VALUES (2, 'FILIAL', 'FILIAL', '11.222.333/0002-62', '1', 'RUA', 'CENTRO', 3205309, '29000000', '2730001000', 1);
        INSERT INTO fc_paramsimples VALUES (1, 9), (2, 2.56);
        UPDATE estoque SET codaux2 = 'CF-1', origem = '2' WHERE codigo = 1;
        UPDATE cliente SET inscestrg = '110042490114' WHERE codigo = 4;
        INSERT INTO esticmsinteruf (codigo, uf, codfil, aliqfcp) VALUES (1, 'BA', 1, 2), (1, 'BA', 2, 1))");
    const QStringList normal = LinhasDaNFe(
        banco,
        GravaNotaParaEnvio(banco, {{{"cst", "020"}, {"cfop", 6102}}}, {{"codfil", 2}, {"resp", 5}, {"crt", "2"}}));
    EXPECT_THAT(normal, Contains("C|FILIAL|FILIAL|1||||2|"));
    // The fund's 1.00 is that of branch 2, and 20.50 - 12.00 leaves the difference of 8.50.
    EXPECT_THAT(normal, Contains("NA|100.00|100.00|1.00|20.50|12.00|100.00|1.00|8.50|0.00|"));
    EXPECT_THAT(normal.last(), Contem("\"REDUCAO BASE DE CALCULO, CONFORME ART 534"));

    // With the header's regime empty, the 1 at the end of line C comes from the branch. The item's
    // own rate of 2 gives the credit of 2.00, while the sentence quotes the branch's 2.56%. The
    // product goes by its auxiliary code.
    const QStringList simples = LinhasDaNFe(
        banco, GravaNotaParaEnvio(banco, {{{"cst", "101"}, {"aicms", 2}}}, {{"codfil", 2}, {"resp", 4}, {"crt", ""}}));
    EXPECT_THAT(comTag(simples, "C|N10c"), ElementsAre("C|FILIAL|FILIAL|1||||1|", "N10c|2|101|2.00|2.00|"));
    EXPECT_THAT(comTag(simples, "I").value(0), Contem("I|CF-1|"));
    EXPECT_THAT(simples.last(), Contem("NO VALOR DE R$ 2,00; CORRESPONDENTE A ALIQUOTA DE 2,56%,NOS TERMOS"));
}

// Sends invoices through to the authority. `preparaLoja` has to run before the invoices of `casos`
// are saved, as they rely on its records.
class NFeAutorizada : public TesteDeEnvio {
protected:
    // Each group of assignments is one item. The lines listed need only be among those written, in
    // no given order.
    struct Caso {
        const char* nome;
        std::vector<Atribuicoes> itens;
        Atribuicoes cabecalho;
        QStringList linhas;
        const char* vinculos = nullptr; ///< Run with the invoice's code as $1.
    };

    void preparaLoja()
    {
        GravaConfig("DescComplProd", "TRUE");
        // Names and addresses are given bars, ampersands, angle brackets, quotes and a line break,
        // which mean something in the text file or in XML. The rest are the documents that
        // invoices refer to, among them a repeated key, an empty key and a return whose sale is 0.
        // The two instalments of 45 fit an invoice of 100 with 10 off.
        banco.executaRoteiro(QString(R"(
            UPDATE filiais SET nome = 'MERCADO | BOA & BARATA', complem = E'LOJA\n2';
            UPDATE cliente SET endereco = 'RUA <A> & B | C', email = 'a&b@casa.example';
            UPDATE cliente SET nome = 'ROTA | CERTA & CIA' WHERE codigo = 9;
            UPDATE cliente SET inscestrg = '110042490114' WHERE codigo IN (4, 9);
            UPDATE estoque SET nome = 'CAFÉ | FORTE & “BOM”' WHERE codigo = 1;
            UPDATE estoque SET codanp = '320102001', descanp = 'GASOLINA C & | COMUM' WHERE codigo = 3;
            INSERT INTO fc_paramsimples VALUES (1, 2.56);
            INSERT INTO esticmsinteruf (codigo, uf, aliqicms, aliqfcp) VALUES (1, 'BA', 7, 2);
            INSERT INTO cliend (codigo, resp, endereco, numero, bairro, municipio) VALUES (1, 1, 'RUA | DOIS', 2, 'SÉ', 3550308);
            INSERT INTO fc_ecf (codigo, ncaixa) VALUES (1, 2);
            INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 123, 11), (1, 124, 13);
            INSERT INTO eventos_nfce (codvnd, chave) VALUES (12, '%1'), (15, '%1'), (14, ''), (0, '%2');
            INSERT INTO devoluc (codigo, nvenda) VALUES (1, 13), (2, 12), (3, 0), (4, 15);
            INSERT INTO compra (codigo, refcia, serie, chavenfe, fornec, emissao)
            VALUES (1, '01-000012345', '001', '', 7, '2026-03-05'), (2, '55-000000009', '1', '%2', 7, '2026-03-05');
            INSERT INTO compradv VALUES (1, 2);
            INSERT INTO movint (codigo, cfoptribe, cfoptribi, cfopste, cfopsti)
            VALUES (901, 5202, 6202, 5411, 6411), (902, 1202, 2202, 1411, 2411);
            INSERT INTO movintc (codigo, movint, nfvinculado, nferefavulsas, ufrefnf, emissaoanonf, emissaomesnf, cpfcgcnf, serienf, numerorefnf)
            VALUES (1, 901, 1, '%1;;', 'SP', '26', '2', '22.333.444/0001-81', '002', 77), (2, 902, 1, '', '', '', '', '', '', 0);
            INSERT INTO at_pedido (codigo) VALUES (7);
            INSERT INTO receber (codigo, docto, processo, parcela, vencto, valor)
            VALUES (1, 'CC-000007', 7, 1, current_date + 60, 45), (2, 'CC-000007', 7, 2, current_date + 30, 45))")
                                 .arg(chaveTerminadaEm('1'), chaveTerminadaEm('2')));
    }

    static std::vector<Caso> casos()
    {
        // Figures for an item of 100.00 at 18%. The base is 100 + 40% = 140, and 18% of that is
        // 25.20, less the 18.00 of the item's own tax, or 7.20. The fund takes 2% of 140, or 2.80.
        const Atribuicoes st{{"mvast", 40},       {"bst", 140},      {"vst", 7.20_rs},
                             {"base_fcpst", 140}, {"aliq_fcpst", 2}, {"vl_fcpst", 2.80_rs}};
        const Atribuicoes fcp{{"base_fcp", 100}, {"aliq_fcp", 2}, {"vl_fcp", 2}};
        const Atribuicoes retido{{"pst", 20}, {"base_fcpstret", 50}, {"aliq_fcpstret", 2}, {"vl_fcpstret", 1}};
        // Half the base gives a tax of 9.00, and the other 9.00 is stated as relieved.
        const Atribuicoes reduzido{{"reducbc", 50}, {"bicms", 50}, {"valor_icmsdeson", 9}, {"motivo_deson", "9"}};
        const auto cst = [](const char* codigo) { return Atribuicoes{{"cst", codigo}}; };
        // Gives PIS and COFINS the same code, base and rate. The rate is a percentage for 01, so
        // 100 at 1.65 gives 1.65, but an amount per unit for 03, so 100 times 0.0125 gives 1.25.
        const auto pis = [](const char* codigo, Currency aliquota) {
            return Atribuicoes{{"cstpis", codigo},    {"basepis", 100},    {"aliqpis", aliquota},
                               {"cstcofins", codigo}, {"basecofins", 100}, {"aliqcofins", aliquota}};
        };
        const QString comSt = "|40.00||140.00|18.00|7.20|140.00|2.00|2.80|";
        // The authority checks sums and references, so the figures within a case must agree: in
        // another state, 20.50 - 7.00 = 13.50. Returns refer to their source by key where one is
        // recorded. Otherwise they spell it out, as purchase 1 does with 2603 for March 2026,
        // series 1 and number 12345, or give the till and coupon, as "002" and "000124" do. They
        // state payment 90 with 0.00.
        return {
            {"normal regime",
             {fcp
                  + Atribuicoes{{"desccomp", "lote | 1 & <2>"},
                                {"descto", 1.50_rs},
                                {"frete", 2},
                                {"seguro", 3},
                                {"outros", 4}},
              cst("010") + fcp + st, cst("020") + reduzido, cst("040") + fcp, cst("041"), cst("050"),
              cst("051") + Atribuicoes{{"percdiferimento", 50}, {"valordiferimento", 9}},
              cst("060") + retido + Atribuicoes{{"bst", 50}, {"vst", 10}}, cst("070") + reduzido + st, cst("190") + st},
             {{"obsf", QString(2000, u'f')}},
             {"N02|0|00|0|100.00|18.00|18.00|2.00|2.00|", "N03|0|10|0|100.00|18.00|18.00|100.00|2.00|2.00|4" + comSt,
              "N04|0|20|0|50.00|50.00|18.00|9.00|0.00|0.00|0.00|9.00|9|", "N06|0|41|0.00||",
              "N07|0|51|0|0.00|100.00|18.00|18.00|50.00|9.00|9.00|0.00|0.00|0.00|",
              "N08|0|60|50.00|20.00||10.00|50.00|2.00|1.00|",
              "N10|1|90|1|100.00|0.00|18.00|18.00|0.00|0.00|0.00|0" + comSt + "0.00||",
              "H|1|lote   1 & <2>Base FCP: 100,00  Alíq. FCP(%): 2,00  Valor FCP: 2,00      |"}},
            {"Simples Nacional",
             {cst("101"), cst("102"), cst("103"), cst("300"), cst("400"), cst("201") + st, cst("202") + st,
              cst("500") + retido + Atribuicoes{{"bstant", 50}, {"vstant", 10}}, cst("900") + st},
             {{"resp", 4}, {"crt", "1"}, {"flag_ocultar_tributos", "1"}},
             {"N10d|0|400|", "N10g|0|500|50.00|20.00||10.00|50.00|2.00|1.00|",
              "N10h|0|900|0|100.00|0.00|18.00|18.00|4" + comSt + "2.56|2.56|"}},
            {"IPI, PIS and COFINS",
             {pis("01", 1.65_rs)
                  + Atribuicoes{{"ipitribut", "50"}, {"calcipi", "P"}, {"baseipi", 100}, {"aliqipi", 5}, {"vipi", 5}},
              pis("03", 0.0125_rs)
                  + Atribuicoes{{"ipitribut", "99"},
                                {"calcipi", "V"},
                                {"baseipi", 10},
                                {"aliqipi", 0.25_rs},
                                {"vipi", 2.50_rs}},
              pis("99", 1.65_rs) + Atribuicoes{{"ipitribut", "53"}}, pis("49", 0) + Atribuicoes{{"ipitribut", "55"}}},
             {},
             {"O||||999|", "O10|100.00|5.00|", "O11|10.0000|0.2500|", "O08|53|", "Q02|01|100.00|1.65|1.65",
              "S03|03|100.0000|0.0125|1.25", "Q05|99|1.65|", "Q07|100.00|1.65|"}},
            {"fuel",
             {cst("060") + retido
              + Atribuicoes{{"codprod", 3}, {"cfop", 5656}, {"bst", 50}, {"vst", 10}, {"icmsstdest", 3}}},
             {},
             {"LA|320102001|GASOLINA C &   COMUM|0.0000|0.0000|0.0000|0.00|||SP|",
              "N10b|0|60|50.00|10.00|50.00|3.00|"}},
            {"consumer in another state",
             {fcp + Atribuicoes{{"cfop", 6102}, {"aicms", 7}},
              cst("040") + Atribuicoes{{"cfop", 6102}, {"codprod", 4}}},
             {{"resp", 5}},
             {"N02|0|00|0|100.00|7.00|7.00|0.00|0.00|", "NA|100.00|100.00|2.00|20.50|7.00|100.00|2.00|13.50|0.00|"}},
            {"the same from the Simples, also of goods without taxes for that state",
             {cst("102") + Atribuicoes{{"cfop", 6102}, {"codprod", 2}}},
             {{"resp", 5}, {"crt", "1"}},
             {"NA|0.00|0.00|2.00|18.00|7.00|100.00|0.00|0.00|0.00"}},
            {"delivery and carrier",
             {{}},
             {{"transport_mode", "1"},
              {"transport", 9},
              {"transportplaca", "abc-1234"},
              {"transportuf", "SP"},
              {"nfe_vol", 2},
              {"nfe_esp", "CAIXA"},
              {"pesol", 1.5_rs},
              {"dtsaida", Agora()}},
             {"G|RUA   DOIS|2||SE|3550308|SAO PAULO|SP|", "G02a|12345670916", "X04|55666777000181|", "X18|ABC1234|SP||",
              "X26|2|CAIXA|||1.500|0.000|"},
             "INSERT INTO procend VALUES ('N', $1, 1)"},
            {"freight with no carrier",
             {{}},
             {{"transport_mode", "0"}, {"transportuf", "SP"}, {"nfe_vol", std::nullopt}},
             {"X03||||||", "X26|||||0.000|0.000|"}},
            {"instalments",
             {{{"descto", 10}}},
             {},
             {"Y02|000007|100.00|10.00|90.00|"},
             "INSERT INTO fc_nfref VALUES ($1, 7, 'V')"},
            {"sales",
             {{{"cfop", 5929}}},
             {},
             {"BA20|2D|002|000123|", "BA02|" + chaveTerminadaEm('1') + "|"},
             "INSERT INTO fc_nfref VALUES ($1, 11, 'V'), ($1, 12, 'V'), ($1, 14, 'V')"},
            {"entry of returned goods",
             {{{"cfop", 1202}, {"ipitribut", "04"}}},
             {{"operacao", "EN"}},
             {"B20j|2D|002|000124|", "B13|" + chaveTerminadaEm('1') + "|", "YA|90|0.00|"},
             "INSERT INTO fc_nfref VALUES ($1, 1, 'D'), ($1, 2, 'D'), ($1, 3, 'D'), ($1, 4, 'D'), ($1, 2, 'M')"},
            {"return to a supplier",
             {{{"cfop", 6202}}},
             {{"resp", 7}},
             {"B13|" + chaveTerminadaEm('2') + "|", "B14|31|2603|33444555000181|01|1|12345|",
              "B14|35|2602|22333444000181|01|2|77|", "YA|90|0.00|"},
             "INSERT INTO fc_nfref VALUES ($1, 1, 'F'), ($1, 1, 'M')"},
        };
    }

    // The signature is checked against the simulator's own authority as the trusted root.
    // `assinado` names the element whose Id the signature points to, infNFe in an invoice and
    // infEvento in an event, as xmlsec1 cannot tell that by itself.
    void confereComLeitoresDeFora(const QString& arquivo, const QString& esquema, const QString& assinado)
    {
        const Execucao assinatura = Executa("xmlsec1",
                                            {"--verify", "--trusted-pem", transmissor.arquivo("sefaz/autoridade.pem"),
                                             "--id-attr:Id", assinado, arquivo});
        EXPECT_EQ(assinatura.codigo, 0) << assinatura.erros.toStdString();
        const Execucao leitura =
            Executa("xmllint", {"--noout", "--schema", qEnvironmentVariable("NFE_ESQUEMAS") + u'/' + esquema, arquivo});
        EXPECT_EQ(leitura.codigo, 0) << leitura.erros.toStdString();
    }
};

TEST_F(NFeAutorizada, EveryKindOfLineIsAuthorisedAndSatisfiesOutsideReaders)
{
    preparaLoja();
    for (const Caso& caso : casos()) {
        SCOPED_TRACE(caso.nome);
        const int nota = GravaNotaParaEnvio(banco, caso.itens, caso.cabecalho);
        // Links are added once the invoice is saved, because they need its code, and before the
        // lines are written, because those are read from them.
        if (caso.vinculos)
            banco.ExecutaSQL(caso.vinculos, {nota});
        const QStringList escritas = LinhasDaNFe(banco, nota);
        for (const QString& linha : caso.linhas)
            EXPECT_THAT(escritas, Contains(linha));
        // Earlier messages are cleared so that a refusal is reported with those of its own case
        // only.
        operador.mensagens.clear();
        ProcessaNFe(banco, nota);
        EXPECT_EQ(coluna(nota, "nfe_sit"), "A") << operador.mensagens.join(u'\n').toStdString();
    }
    // The correction letter is sent while the invoice still stands, and the cancellation follows.
    // Both texts carry characters that XML has to escape.
    EXPECT_TRUE(EnviaCCe(banco, 1, "Peso | bruto\né <10> & não 12"));
    EXPECT_TRUE(CancelaNFe(banco, coluna(1, "nfe_key"), coluna(1, "nfe_protid"), [](auto) { return "a <b> & c | ç"; }));

    // The skip comes only here, so the authorisations above are checked even on a machine without
    // the schemas.
    if (qEnvironmentVariableIsEmpty("NFE_ESQUEMAS"))
        GTEST_SKIP() << "NFE_ESQUEMAS does not name the official schemas.";
    const auto guardados = [&](const char* mascara) {
        return ListaArquivos(transmissor.backup(), mascara, Subpastas::Sim);
    };
    // One stored invoice for each case shows that none was left out or overwrote another. Events
    // are filed under their type, 110110 for the letter and 110111 for the cancellation.
    EXPECT_EQ(guardados("*-procNFe.xml").size(), std::ssize(casos()));
    for (const QString& nota : guardados("*-procNFe.xml"))
        confereComLeitoresDeFora(nota, "procNFe_v4.00.xsd", "infNFe");
    confereComLeitoresDeFora(guardados("*_110110_*").value(0), "procCCeNFe_v1.00.xsd", "infEvento");
    confereComLeitoresDeFora(guardados("*_110111_*").value(0), "procEventoCancNFe_v1.00.xsd", "infEvento");
}

TEST_F(NFeAutorizada, WhatTheInvoiceFormWorksOutIsAuthorised)
{
    RegistraTelasDeNotasFiscais();
    banco.executaRoteiro("INSERT INTO esticmsinteruf (codigo, uf, aliqicms, aliqfcp) SELECT n, 'BA', 7, 2 "
                         "FROM generate_series(1, 6) n; INSERT INTO fc_paramsimples VALUES (1, 2.56);"
                         "UPDATE estoque SET origem = '1' WHERE codigo = 2;"
                         "UPDATE cliente SET inscestrg = '0623079040081' WHERE codigo = 7");
    // Two tax regimes and four customers make eight invoices of six products. The branch is loaded
    // again after the update, so that the session works with the new regime.
    for (const int regime : {3, 1}) {
        banco.ExecutaSQL("UPDATE filiais SET enquadfisco = $1", {regime});
        CarregaFilialAtual(banco);
        for (const int cliente : {1, 4, 5, 7}) {
            tNfeNota pedida{.natureza = "VENDA", .resp = cliente, .modelo = "55"};
            // The figures are chosen not to come out even: 1.355 times 39.99 is 54.18645, less
            // 0.07. The form has to round items and totals so that the authority finds them in
            // agreement. Product 3 alone goes under operation 405.
            for (int produto = 1; produto <= 6; ++produto)
                fisco_AdicionaItemNfe(pedida,
                                      {.codigo = produto,
                                       .cfop = produto == 3 ? 405 : 102,
                                       .quant = 1.355_rs,
                                       .unitario = 39.99_rs,
                                       .descto = 0.07_rs});
            operador.mensagens.clear();
            // The form works the invoice out without being shown and returns its code; there is
            // nothing to send unless that is above zero.
            const int nota = AbreTela(TelaNotaFiscal{.geracao = pedida, .exibir = false});
            ASSERT_GT(nota, 0);
            ProcessaNFe(banco, nota);
            EXPECT_EQ(estado(nota), "A|F|F")
                << regime << ' ' << cliente << operador.mensagens.join(u'\n').toStdString();
        }
    }
}

TEST_F(NFeAutorizada, ADamagedFileIsRefused)
{
    const int nota = GravaNotaParaEnvio(banco);
    const QString integro = LinhasDaNFe(banco, nota).join(u'\n');
    // An instalment due in 2020, long before the date of issue. It takes the place of the Y line,
    // and the line break searched for with it keeps the match to the start of a line.
    const QString vencida = "Y|\nY02|1|100.00|0.00|100.00|\nY07|001|2020-01-01|100.00|";
    // Each case changes one thing: a field dropped from N02, a tag misspelt, two lines swapped, a
    // required field emptied, or a figure that no longer agrees. A rate of 17.00, for one, does
    // not give 18.00 on 100.00.
    const struct {
        QString de, para, mensagem;
    } casos[]{
        {"N02|0|00|0|", "N02|0|00|", "N02 tem 8 campos, e não 7."},
        {"M|13.45|", "MM|13.45|", "tag desconhecida 'MM'"},
        {"M|13.45|\nN|", "N|\nM|13.45|", "'M' fora de ordem"},
        {"|09012100|", "||", "Campo obrigatório não informado: NCM."},
        {"|1||2|1|1|", "|1||1|1|1|", "só atende o ambiente de homologação"},
        {"W02|100.00|18.00|", "W02|100.00|18.01|", "532 - "},
        {"|100.00|13.45|", "|99.99|13.45|", "610 - "},
        {"|18.00|18.00|", "|17.00|18.00|", "528 - "},
        {"Q|\n", "O||||999|\nO08|04|\nQ|\n", "388 - "},
        {"\nY|", u'\n' + vencida, "898 - "},
    };
    for (const auto& caso : casos) {
        // The change is made on a copy of the intact text, so the damage of one case does not
        // carry over to the next.
        GravaLinhas(pasta + "nfe.txt", QString(integro).replace(caso.de, caso.para).split(u'\n'));
        EnviaNFeUniNFe(banco, nota, pasta + "nfe.txt");
        EXPECT_THAT(operador.mensagens.last(), Contem(caso.mensagem));
    }
    EXPECT_THAT(transmissor.autorizadas(), IsEmpty());
}

} // namespace
