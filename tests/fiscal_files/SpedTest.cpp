/*
 * Exercises the writer of the monthly tax files end to end: each test books documents in a store
 * database, runs the writer, and reads the result back by record and field name. The fixture holds
 * the two things the steps share, the run's options and the date that new documents take, so the
 * month has to be chosen before documents are booked. Its helpers insert a document and then book
 * it, and scripts afterwards bend single columns into the case under test. Expected amounts can be
 * worked out by hand from the helpers' fixed prices and rates. Later tests cover the forms, the
 * checks that hold a file back, the report of missing numbers, and tills writing during a run.
 */
#include "fiscal_files/sped/Sped.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "fiscal_files/Escrituracao.h"
#include "fiscal_files/NotasPendentes.h"
#include "fiscal_files/escrituracao/TributosGravados.h"
#include "fiscal_files/forms/FormFisco_Sintegra.h"
#include "fiscal_files/forms/FormFisco_SpedFisco.h"
#include "fiscal_files/forms/RegistroDeTelas.h"
#include "fiscal_files/sped/Conferencias.h"
#include "fiscal_files/support/LeitorSped.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "support/ProdutosDaLoja.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using namespace ProdutosDaLoja;
using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// One line of a sale. The quantity is fixed at 1, so valor serves as unit price, subtotal and tax
// base at once.
struct Item {
    int produto;
    Currency valor;
};

/// Documents are dated `dia`, in the period of `opcoes`.
class Sped : public TesteComLoja {
protected:
    // The settings are written first and the period defaults to March 2019, so a test that needs
    // no other month can book documents at once.
    Sped()
    {
        GravaConfig(ParametrosDaDemonstracao());
        noMes(2019, 3);
    }

    // Moves the period and the date together. Documents already booked keep their old date, which
    // lets a test spread them over several months by calling this between bookings.
    void noMes(int ano, int mes)
    {
        opcoes.inicio = QDate(ano, mes, 1);
        // One month on and one day back gives the last day whatever the month's length: 1 March
        // becomes 1 April, then 31 March.
        opcoes.fim = opcoes.inicio.addMonths(1).addDays(-1);
        // Documents fall on the last day at 15:00, so nine more hours put an event in the next
        // month. Tests on the period's edge rely on this.
        dia = QDateTime(opcoes.fim, QTime(15, 0));
    }

    // Runs a script after putting the current date in place of each :dia. The doubled quotes in
    // the Qt format yield one literal quote, so March gives '2019-03-31', ready for SQL and
    // without the time of day that the bound parameters carry.
    void roda(const QString& roteiro)
    {
        banco.executaRoteiro(QString(roteiro).replace(":dia", dia.toString("''yyyy-MM-dd''")));
    }

    // Inserts a sale and its lines without booking it. The connection is a parameter so that a
    // second one can play a till.
    void venda(Banco& onde, int codigo, const QList<Item>& itens)
    {
        // The sale starts without a value, and the loop below raises it by each line, so total and
        // lines agree until a script changes one of them.
        onde.ExecutaSQL("INSERT INTO venda (codigo, data, resp, codfil) VALUES ($1, $2, 999999, 1)", {codigo, dia});
        // PostgreSQL runs an UPDATE inside WITH even though nothing reads it, so one statement
        // adds the line and raises the total. The tax code comes from the product's row, where a
        // 'T' becomes 'T1800'. A product missing from estoque would raise the total and add no
        // line.
        for (int seq = 0; const Item& item : itens)
            onde.ExecutaSQL(R"(
                WITH total AS (UPDATE venda SET valor = valor + $4 WHERE codigo = $1)
                INSERT INTO vendai (nvenda, seq, codprod, quant, unitario, subtotal, basenfce, cst, aliqicm, aliquota)
                SELECT $1, $2, codigo, 1, $4, $4, $4, icms_sai, 18, replace(icms_sai, 'T', 'T1800') FROM estoque WHERE codigo = $3)",
                            {codigo, ++seq, item.produto, item.valor});
    }

    // Sells and issues in one go, with the sale's code doubling as the note's number. That is why
    // later scripts can find a note by either one. The defaults give a note that the file
    // declares; other values of cStat and ambiente make it pending, cancelled, voided or a trial.
    void nfce(Banco& onde, int numero, const QList<Item>& itens, const char* cStat = "100", const char* ambiente = "P")
    {
        venda(onde, numero, itens);
        // One statement puts the number on the sale, records the movement and adds the event, so
        // the booking call that follows finds the three in place.
        onde.ExecutaSQL(R"(
            WITH nota AS (UPDATE venda SET nfce_num = $1, nfce_ser = 1, nfce_chv = lpad($1::text, 44, '3') WHERE codigo = $1),
            saida AS (INSERT INTO razaloja (codigo, codfil, data, movto, processo) VALUES (1, 1, $3, 'VE', $1))
            INSERT INTO eventos_nfce (codvnd, codfil, numero, serie, ambiente, datahora, cstat) VALUES ($1::integer, 1, $1, 1, $2, $3, $4))",
                        {numero, ambiente, dia, cStat});
        Escrit_EscrituraNFCe(onde, numero);
    }

    void nfce(int numero, const QList<Item>& itens, const char* cStat = "100", const char* ambiente = "P")
    {
        nfce(banco, numero, itens, cStat, ambiente);
    }

    /// To customer 4: five olive oils for 100,00, at 18%.
    void nota(int numero, const char* modelo = "55", std::optional<QString> situacao = "A", int cfop = 5102)
    {
        // An empty situacao is stored as NULL, as the tests do for paper models. The direction
        // follows the CFOP: 1202 is below 5000 and gives 'EN', 5102 gives 'SA'.
        banco.ExecutaSQL(
            "INSERT INTO fc_nf (codigo, modelo, serie, numero, emissao, resp, totnf, nfe_sit, operacao, codfil)"
            " VALUES ($1, $2, '1', $1, $3, 4, 100, $4, $5, 1)",
            {numero, modelo, dia, situacao, cfop < 5000 ? "EN" : "SA"});
        // Five units at 20,00 make the 100,00 of the header; at 18% the tax is 18,00. A script
        // that changes one side has to change the other, or the totals part.
        banco.ExecutaSQL("INSERT INTO fc_nfi (codigo, codprod, quant, unitario, cfop, cst, bicms, aicms)"
                         " VALUES ($1, 2, 5, 20, $2, '000', 100, 18)",
                         {numero, cfop});
        Escrit_EscrituraNFe(banco, numero);
    }

    /// Ten boxes of twelve olive oils at 50,00 a box, from another state, at 12%.
    void compra(int codigo, const QString& modelo = "55")
    {
        // The reference is the model, a dash and the number padded to nine digits: code 1 with the
        // default model gives 55-000000001. A code of nine digits fills the field with no padding.
        banco.ExecutaSQL(
            "INSERT INTO compra (codigo, refcia, serie, fornec, crt, emissao, dtentrada, posicao, valortot, codfil)"
            " VALUES ($1, $2, '1', 7, '3', $3, $3, 'F', 500, 1)",
            {codigo, modelo + QString("-%1").arg(codigo, 9, 10, QChar(u'0')), dia});
        // Ten boxes with a factor of 12 are declared as 120 units, and 10 x 50,00 is the 500,00 of
        // the header. The 12% gives a credit of 60,00, a figure that returns in many expected
        // balances. The CFOP is the supplier's, so 6102 appears in the file as 2102.
        banco.ExecutaSQL("INSERT INTO icompra (codigo, seq, codprod, quant, fator, unitario, cfop, cst, basecalc, icms)"
                         " VALUES ($1, 1, 2, 10, 12, 50, 6102, '000', 500, 12)",
                         {codigo});
        Escrit_EscrituraEntrada(banco, codigo);
    }

    /// Of that printer on `dia`, with so much sold at 18%.
    void reducao(int codigo, int ecf, Currency tributado)
    {
        // ON CONFLICT lets several reductions share a printer, since only the first one has to
        // create it. The tax is 18% of the base, and gross sales equal the base, so a test that
        // adds a discount must raise vndbruta as well.
        banco.ExecutaSQL(R"(
            WITH e AS (INSERT INTO fc_ecf (codigo, serial, modelo, ncaixa) VALUES ($2::integer, 'ECF' || $2, 'MP', $2) ON CONFLICT DO NOTHING),
            r AS (INSERT INTO fc_regs (codigo, especie, serie, numero, codfil) VALUES ($1, '2D', 'ECF', $1, 1)),
            z AS (INSERT INTO fc_regsecf (codigo, codecf, ecfdtmovto, ecfcrz, vndbruta) VALUES ($1, $2, $3, $1, $4))
            INSERT INTO fc_regsi (codigo, codfisco, tipoop, tipoaliq, indicealiq, basecalc, aliq, tributado)
            VALUES ($1, 5102, '1', 'I', 1, $4, 18, $4 * 0.18))",
                         {codigo, ecf, dia.date(), tributado});
    }

    void cupom(int coo, const QList<Item>& itens, int horasAtePagar = 0)
    {
        // The coupon's number is also the sale's code, and the printer is fixed as 1. A reduction
        // of printer 2 therefore finds no coupons of its own.
        venda(banco, coo, itens);
        // Only the closing time moves with horasAtePagar; the sale keeps its date. Ten hours after
        // 15:00 on 31 March is 01:00 on 1 April.
        banco.ExecutaSQL("INSERT INTO fc_ecfops (ecfcod, coo, codvnd, dthorafinal) VALUES (1, $1, $1, $2)",
                         {coo, dia.addSecs(3600 * horasAtePagar)});
    }

    /// A freight of two lines and a telephone bill.
    void servicos(int codigo)
    {
        // Takes two codes, the given one and the next, so callers must leave room between calls.
        // Each freight line is 0,25 at 18%, or 0,045, chosen to fall on half a cent. The bill has
        // 40,00 taxed at 25% and 40,00 outside the base.
        roda(QString(R"(
            INSERT INTO fc_rege (codigo, especie, serie, numero, dtemissao, dtentrada, resp, vcontabil, codfil)
            VALUES (%1, '57', '1', 44, :dia, :dia, 9, 0.5, 1), (%1 + 1, '22', '', 45, :dia, :dia, 10, 80, 1);
            INSERT INTO fc_regei (codigo, codfisco, basecalc, aliq, outros)
            VALUES (%1, 1353, 0.25, 18, 0), (%1, 1353, 0.25, 18, 0), (%1 + 1, 1303, 40, 25, 0), (%1 + 1, 1303, 0, 0, 40))")
                 .arg(codigo));
    }

    // The month that several tests share. Debits are 180,00 on the sales of 1000,00 plus 18,00 on
    // the invoice, and the purchase credits 60,00. The script adds 38,00 brought forward from
    // February, two reversals of credit that make 30,00, and 5,00 of PIS credit.
    void mesDoAzeite()
    {
        nfce(1, {{azeite, 600}});
        nfce(2, {{azeite, 400}});
        nota(900);
        compra(1);
        roda(R"(INSERT INTO icartao (seq, nvenda, admc, valor) VALUES (1, 1, 1, 600), (2, 2, 2, 400);
                INSERT INTO fc_credant (codfil, ano, mes, credito) VALUES (1, 2019, 2, 38);
                INSERT INTO fc_estornocreditodebito VALUES (1, 2019, 3, 'C', 20), (1, 2019, 3, 'C', 10);
                INSERT INTO fc_credant_i (codfil, ano, mes, cod, pis) VALUES (1, 2019, 2, '101', 5))");
    }

    void regime(int enquadramento)
    {
        // The row is changed first and the current store reloaded after it; in the other order the
        // session would load the old regime.
        banco.ExecutaSQL("UPDATE filiais SET enquadfisco = $1", {enquadramento});
        CarregaFilialAtual(banco);
    }

    // Writes the file and reads it back, expecting no complaints. The choice of file stays in the
    // options afterwards, and both kinds go to the same path, so each run replaces the file of the
    // one before.
    LeitorSped gera(bool deContribuicoes)
    {
        opcoes.Contribuicoes = deContribuicoes;
        EXPECT_THAT(GeraSped(banco, opcoes), IsEmpty());
        return LeitorSped(opcoes.arquivo);
    }

    LeitorSped icms() { return gera(false); }
    LeitorSped contribuicoes() { return gera(true); }

    void aciona(Qt::Key tecla)
    {
        // The answer has to be queued before the key is pressed, because the question comes up
        // while the key is being handled.
        operador.responde("Dados OK?", true);
        tela::tecla(tecla);
    }

    // Types the same month that the constructor chooses, so documents booked with the default date
    // fall inside the form's period. The field names serve both forms used here.
    static void digitaMarco()
    {
        tela::preenche("edtDt1", "01032019\n");
        tela::preenche("edtDt2", "31032019\n");
    }

    // The path is built from the folder of the base class, which is constructed before this
    // member.
    OpcoesSped opcoes{.arquivo = pasta + "SPED Fiscal.TXT"};
    QDateTime dia;
};

TEST_F(Sped, TheFormWritesBothFilesOfAMonth)
{
    mesDoAzeite();
    TFormFisco_SpedFisco form;
    tela::mostra(form);
    digitaMarco();
    aciona(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens,
                ElementsAre("Processo concluído com êxito.\nO arquivo está localizado em \"" + opcoes.arquivo + "\"."));
    const LeitorSped fiscal(opcoes.arquivo);
    EXPECT_THAT(fiscal.campos("0000", "versao cnpj uf municipio perfil"),
                ElementsAre("013|11222333000181|SP|3550308|A"));
    EXPECT_THAT(fiscal.campos("0100", "nome crc municipio"), ElementsAre("CELIA CONTADORA|1SP123456|3550308"));
    EXPECT_THAT(fiscal.campos("C100", "oper modelo serie numero total"),
                ElementsAre("0|55|001|1|500,00", "1|55|001|900|100,00", "1|65|001|1|600,00", "1|65|001|2|400,00"));
    EXPECT_THAT(fiscal.campos("C170", "quant un valor cfop conta"), ElementsAre("120,00000|UN|500,00|2102|1101"));
    // 198,00 less 60,00 and the 38,00 brought forward is 100,00; the 30,00 of reversed credit goes
    // back on top, which makes 130,00. The next check finds those 30,00 as one adjustment, summed
    // from 20,00 and 10,00.
    EXPECT_THAT(fiscal.campos("E110", "debitos creditos recolher"), ElementsAre("198,00|60,00|130,00"));
    EXPECT_THAT(fiscal.campos("E111", "codigo valor"), ElementsAre("SP019999|30,00"));
    EXPECT_THAT(fiscal.campos("E116", "vencimento receita mes"), ElementsAre("10042019||032019"));
    EXPECT_THAT(fiscal.campos("1600", "part credito debito"), ElementsAre("77888999000181|600,00|400,00"));

    // F2 writes over the same path, so the earlier reader's checks come first. This file leaves
    // out the February credit and the reversals: 198,00 less 60,00 is 138,00.
    aciona(Qt::Key_F2);
    const LeitorSped modelo(opcoes.arquivo);
    EXPECT_THAT(modelo.campos("E110", "debitos creditos recolher"), ElementsAre("198,00|60,00|138,00"));
    EXPECT_THAT(modelo.campos("1010", "cartao"), ElementsAre("N"));

    // Ticking this box switches the form to the other file, which gets its own name in the same
    // folder and has no inventory to ask for.
    tela::clica("boxPis");
    EXPECT_TRUE(EstaOculto(&tela::controle("boxInventario")));
    aciona(Qt::Key_F7);
    const LeitorSped federal(pasta + "EFD Contribuições.TXT");
    // Sales of 1100,00 at 1,65% owe 18,15, the purchase of 500,00 credits 8,25, and the 5,00
    // brought forward leaves 4,90. The next line is the same sum at 7,6% with nothing brought
    // forward: 83,60 less 38,00 is 45,60.
    EXPECT_THAT(federal.campos("M200", "nc creditos anteriores recolher"), ElementsAre("18,15|8,25|5,00|4,90"));
    EXPECT_THAT(federal.campos("M600", "nc creditos anteriores recolher"), ElementsAre("83,60|38,00|0,00|45,60"));
    EXPECT_THAT(federal.campos("M205", "campo receita"), ElementsAre("08|691201"));
}

// Tests the reader itself, since the other tests lean on it to notice a malformed file. Each case
// spoils one thing in a good file and expects a defect that names it.
TEST_F(Sped, TheReaderRefusesADamagedFile)
{
    mesDoAzeite();
    // The text in certo must occur in the generated file, or the replacement changes nothing and
    // the case fails for want of a defect. The amounts are therefore those of the shared month,
    // such as 108,00, which is 18% of 600,00.
    const struct {
        bool contribuicoes;
        const char *certo, *errado, *defeito;
    } danos[] = {
        {false, "|0190|UN|UNIDADE|", "|0190|UN|UNIDADE||", "number of fields"},
        {false, "|0190|UN|", "|0190|CX|", "is not declared"},
        {false, "|0190|UN|UNIDADE|\r\n", "", "linhas is"},
        {false, "|D001|1|", "|D001|0|", "IND_MOV"},
        {false, "|E100|01032019|31032019|\r\n", "", "under its parent"},
        {false, "|65|00|001|2|", "|65|00|001|1|", "repeats the key"},
        {false, "|65|00|001|2|", "|65|02|001|2|", "is cancelled"},
        {false, "|600,00|108,00|0,00", "|600,00|108,01|0,00", "debitos is"},
        {false, "|600,00|400,00|", "|600,00|-400,00|", "not an amount"},
        {true, "|M105|01|50|", "|M105|01|51|", "block M misses"},
        {true, "|691201|4,90|", "|691201|4,91|", "recolher is"},
        {true, "|3101|VENDAS", "|3102|VENDAS", "not in 0500"},
    };
    for (const auto& dano : danos) {
        gera(dano.contribuicoes);
        // The damage is done to the text in memory, and the file is generated anew for each case,
        // so damages do not add up.
        EXPECT_THAT(LeitorSped::defeitos(LeArquivo(opcoes.arquivo).replace(dano.certo, dano.errado)),
                    Contains(Contem(dano.defeito)))
            << dano.certo;
    }
}

TEST_F(Sped, EachPeriodGetsItsOwnLayoutAndALaterOneAWarning)
{
    // A reason given here makes the inventory appear in each period, whether or not the month
    // calls for one.
    opcoes.motivoDoInventario = 5;
    const QList<QPair<int, int>> meses{{2010, 5}, {2011, 1}, {2012, 6}, {2012, 7}, {2013, 6}, {2013, 7},  {2014, 12},
                                       {2015, 1}, {2016, 1}, {2017, 1}, {2018, 5}, {2018, 6}, {2019, 12}, {2026, 1}};
    // Leaves stock for products 1 and 2 alone, hence the two inventory items expected in every
    // turn.
    roda("DELETE FROM estqt WHERE codprod > 2; DELETE FROM razaloja");
    // The step of two matches the two codes that servicos takes: the first turn uses 1100 and
    // 1101, the second 1102 and 1103. The documents of earlier turns stay in the database and must
    // not show up in later periods.
    for (int n = 100; const auto& [ano, mes] : meses) {
        SCOPED_TRACE(ano * 100 + mes);
        noMes(ano, mes);
        nfce(n, {{azeite, 10}});
        compra(n);
        servicos(n + 1000);
        n += 2;
        EXPECT_EQ(icms().campos("H010", "item").size(), 2);
        if (ano >= 2012)
            contribuicoes();
        // 2026 is the one year past 2019, and it stands last, so no later turn can meet a warning
        // left behind by it.
        EXPECT_EQ(operador.viu("O arquivo segue o leiaute de 2019; o validador o recusará para este período."),
                  ano > 2019);
    }
}

TEST_F(Sped, AnalyticRecordsSumTheirItemsCents)
{
    // Each line's tax is 0,045, which rounds to 0,05, and three of them make 0,15. Rounding the
    // sum instead would give 0,135 and then 0,14, so the expected value tells the two ways apart.
    nfce(1, {{azeite, 0.25_rs}, {azeite, 0.25_rs}, {azeite, 0.25_rs}});
    servicos(90);
    const LeitorSped lido = icms();
    EXPECT_THAT(lido.campos("C190", "base icms"), ElementsAre("0,75|0,15"));
    // Here too the cents are rounded by line: twice 0,05 is 0,10, where 18% of 0,50 would be 0,09.
    EXPECT_THAT(lido.campos("D100", "serie tipocte servico icms origem"), ElementsAre("001|0|0,50|0,10|3550308"));
    EXPECT_THAT(lido.campos("D500", "serie desconto servico icms"), ElementsAre("0|0,00|80,00|10,00"));
    // The credit joins the freight's 0,10 to the telephone bill's 10,00; less the debit of 0,15,
    // it leaves 9,95 to carry over.
    EXPECT_THAT(lido.campos("E110", "debitos creditos transportar"), ElementsAre("0,15|10,10|9,95"));
    EXPECT_THAT(contribuicoes().campos("D101", "valor cst conta"), ElementsAre("0,50|70|"));
}

TEST_F(Sped, EachKindOfInvoiceTakesItsOwnRecords)
{
    compra(1, "NF");
    compra(2);
    compra(3, "06");
    nota(10, "01", std::nullopt);
    nota(11, "55", "C");
    nota(12, "55", "I");
    nota(13, "55", "D");
    nota(14, "55", "R");
    nota(15, "02", std::nullopt);
    nota(30, "02", std::nullopt);
    nfce(1, {{cafe, 10}}, "135");
    nfce(2, {{cafe, 10}}, "102");
    // The event dates move into April while the sales stay in March, and both notes must still be
    // declared in March. The key given to purchase 2 carries the CNPJ that the next setting names,
    // which is what turns its situation into 08. Product 5 goes on notes 11 to 13 only, so its
    // absence from the product list shows that their items are not declared.
    roda(R"(UPDATE eventos_nfce SET datahora = datahora + interval '2 days';
            UPDATE compra SET fornec = 8, chavenfe = '41190344555666000181550010000000021000000000' WHERE codigo = 2;
            UPDATE cliente SET cpfcgc = '33.444.555/0001-81' WHERE codigo = 8;
            UPDATE fc_nfi SET cst = '020', bicms = 60, un = 'CX' WHERE codigo = 10;
            UPDATE fc_nfi SET codprod = 5 WHERE codigo IN (11, 12, 13);
            UPDATE estoque SET nome = E' AZEITE|#1\nAÇORIANO', un = '' WHERE codigo = 2)");
    GravaConfig({{"SpedCnpjRegimeEspecial", "44.555.666/0001-81"}});

    const LeitorSped fiscal = icms();
    EXPECT_THAT(fiscal.campos("C100", "modelo sit serie numero"),
                ElementsAre("01|00|1|1", "55|08|001|2", "01|00|1|10", "55|02|001|11", "55|05|001|12", "55|04|001|13",
                            "65|02|001|1", "65|05|001|2"));
    EXPECT_THAT(fiscal.campos("0150", "codigo"), ElementsAre("33444555000181", "22333444000181"));
    // The bar separates fields in the file, so it cannot stay in a name, and neither can the line
    // break. An empty unit is declared as UN.
    EXPECT_THAT(fiscal.campos("0200", "nome un ncm genero aliq"),
                ElementsAre("AZEITE 1 AÇORIANO|UN|15092000|15|18,00"));
    EXPECT_THAT(fiscal.campos("C190", "cst base reducao"), Contains("020|60,00|40,00"));
    EXPECT_THAT(fiscal.campos("C390", "valor icms"), ElementsAre("100,00|18,00", "100,00|18,00"));
    EXPECT_THAT(fiscal.campos("C500", "modelo total icms"), ElementsAre("06|500,00|60,00"));

    const LeitorSped federal = contribuicoes();
    // The two notes of model 02 become one record with the first and last number and the sum of
    // both.
    EXPECT_THAT(federal.campos("C380", "primeiro ultimo total"), ElementsAre("15|30|200,00"));
    EXPECT_THAT(federal.campos("M105", "natureza base"), ElementsAre("01|1000,00", "04|500,00"));
    // The credit is 1,65% of 1500,00, or 24,75. Of it 4,95 is used, the tax on three invoices of
    // 100,00, and 19,80 stays as balance.
    EXPECT_THAT(federal.campos("M100", "credito parcial descontado saldo"), ElementsAre("24,75|1|4,95|19,80"));
}

TEST_F(Sped, AnInvoicesLinesComeToWhatItChargesAfterItsRelief)
{
    nota(10);
    roda(
        "UPDATE fc_nf SET totnf = 93, vl_icmsdeson = 7; UPDATE fc_nfi SET cst = '020', bicms = 60, valor_icmsdeson = 7");
    // The line's value is the 93,00 charged, but the reduction is still counted from the 100,00
    // before the relief: 100,00 less 60,00 gives 40,00, not 33,00.
    EXPECT_THAT(icms().campos("C190", "valor base reducao"), ElementsAre("93,00|60,00|40,00"));
}

TEST_F(Sped, AMonthWorkedOutByHand)
{
    // Three at 13,45, less 2,02; bought with 12,00 of substitution and 2,00 of its FCP, or with a third of 90,00
    // deferred.
    nfce(1, {{azeite, 38.33_rs}});
    compra(1);
    compra(2);
    roda(R"(UPDATE vendai SET quant = 3, unitario = 13.45;
            UPDATE icompra SET cfop = 6403, cst = '010', basest = 600, aliqst = 2, valorfcp = 2 WHERE codigo = 1;
            UPDATE compra SET valortot = 514 WHERE codigo = 1;
            UPDATE icompra SET cst = '051', icms = 18, valordiferimento = 30 WHERE codigo = 2)");
    // The purchases were booked before the script changed them, so they are booked again for the
    // balance to see the new figures. The credit expected below is 60,00, which shows that the
    // second booking replaces the first.
    for (const int codigo : {1, 2})
        Escrit_EscrituraEntrada(banco, codigo);
    const LeitorSped lido = icms();
    // Purchase 1 is 500,00 plus 12,00 and 2,00 and gives no credit. Purchase 2 has 90,00 of tax
    // less the 30,00 deferred. The sale is 3 x 13,45 = 40,35, less 2,02, and 18% of 38,33 rounds
    // to 6,90.
    EXPECT_THAT(
        lido.campos("C100", "total mercadoria desconto outros icms"),
        ElementsAre("514,00|500,00|0,00|14,00|0,00", "500,00|500,00|0,00|0,00|60,00", "38,33|40,35|2,02|0,00|6,90"));
    EXPECT_THAT(lido.campos("E110", "debitos creditos transportar"), ElementsAre("6,90|60,00|53,10"));
    EXPECT_THAT(contribuicoes().campos("C175", "valor desconto basepis"), ElementsAre("40,35|2,02|38,33"));
}

TEST_F(Sped, TheLinesOfAPowerBillThatGiveNoCreditAreDeclaredTogether)
{
    compra(1, "06");
    // Adds lines of 30,00 and 12,00 for products of different classes and raises the total to
    // 542,00, so that the bill still adds up. Both give no credit, so they are expected as a
    // single record of 42,00.
    roda(R"(INSERT INTO icompra (codigo, seq, codprod, quant, unitario, cfop, cst)
            VALUES (1, 2, 1, 1, 30, 6102, '040'), (1, 3, 5, 1, 12, 6102, '040');
            UPDATE estoque SET piscof = 8 WHERE codigo = 5;
            UPDATE compra SET valortot = 542)");
    EXPECT_THAT(contribuicoes().campos("C501", "cst valor base"), ElementsAre("50|500,00|500,00", "70|42,00|0,00"));
}

TEST_F(Sped, APurchaseHasACstWhateverItsSuppliersRegime)
{
    for (const int codigo : {1, 2, 3})
        compra(codigo);
    roda(R"(UPDATE compra SET crt = '1' WHERE codigo < 3;
            UPDATE icompra SET cst = '101', icms = 2.5 WHERE codigo = 1;
            UPDATE icompra SET cst = '500', codre = '3', codre_auto = '1' WHERE codigo > 1)");
    // The first purchase keeps its supplier's 2,5%: 12,50 on 500,00, under 000. The other two
    // differ in crt alone, and their lines still come out apart, one as 060 and the other as 500.
    EXPECT_THAT(icms().campos("C190", "cst icms"), ElementsAre("000|12,50", "060|0,00", "500|0,00"));
}

TEST_F(Sped, ATelephoneBillKeepsItsWholeNumber)
{
    // Nine digits fill the reference completely, so a reader that cut or misread the padding would
    // lose part of this number.
    compra(123456789, "22");
    EXPECT_THAT(icms().campos("D500", "numero"), ElementsAre("123456789"));
}

TEST_F(Sped, AReductionsTotalsAreAccountedForByItsCouponsOrByOneMoreItem)
{
    reducao(50, 1, 100);
    cupom(41, {{azeite, 60}});
    cupom(42, {{cafe, 30}});
    // The coupons come to 90,00 against the 100,00 of the reduction. The missing 10,00 needs
    // product 999999 to carry it, and while that product does not exist the run must fail and say
    // so.
    falhaDe([&] { icms(); });
    EXPECT_TRUE(operador.viu("inclusão do item de Código 999999 no Bloco 0200."));

    roda("INSERT INTO estoque (codigo, nome, un, piscof, situacao) VALUES (999999, 'DIFERENCA', 'UN', 2, 'I')");
    // With the product in place, the difference of 10,00 appears as one more item.
    EXPECT_THAT(icms().campos("C470", "item valor"), ElementsAre("2|60,00", "1|30,00", "999999|10,00"));
    EXPECT_THAT(contribuicoes().campos("M410", "natureza valor conta"), ElementsAre("121|30,00|3101"));

    cupom(43, {{azeite, 4}, {azeite, 4}, {azeite, 4}}, 10);
    // Three lines of 4,00 less 2,00 of discount come to 10,00, which closes the gap, so item
    // 999999 disappears from the next file. Gross sales become 102,00 to hold the discount as
    // well.
    roda(
        "UPDATE venda SET valor = 10, descacres = -2 WHERE codigo = 43; UPDATE fc_regsecf SET desc_icm = 2, vndbruta = 102");
    const LeitorSped lido = icms();
    // The 10,00 is split over three equal lines, and the last one takes the odd cent: 3,33, 3,33
    // and 3,34.
    EXPECT_THAT(lido.campos("C470", "valor"), ElementsAre("60,00", "30,00", "3,33", "3,33", "3,34"));
    // The coupon was paid at 01:00 on 1 April and is dated so, yet it stays in the reduction of 31
    // March.
    EXPECT_THAT(lido.campos("C460", "coo emissao"), Contains("43|01042019"));
    EXPECT_THAT(lido.campos("C420", "codigo valor indice"), ElementsAre("DT|2,00|", "T1800|100,00|1"));

    // Now the coupons exceed the reduction. Against 70,00 the first keeps its 60,00, the second is
    // cut to 10,00 and the third drops out. Printer 2 has no coupons at all, so its 5,00 is put in
    // a coupon made up for it.
    roda("UPDATE fc_regsi SET basecalc = 70; UPDATE fc_regsecf SET vndbruta = 72");
    reducao(60, 2, 5);
    EXPECT_THAT(icms().campos("C460", "coo total"), ElementsAre("41|60,00", "42|10,00", "58|5,00"));
}

TEST_F(Sped, TheFiscalMenusFileListsOnePrinterAndOwesForTheWholeStore)
{
    // The screens must be registered before AbreTela can open one by its request.
    RegistraTelasDosArquivosFiscais();
    reducao(50, 1, 100);
    cupom(41, {{azeite, 100}});
    reducao(60, 2, 500);
    compra(3, "06");
    // The last value is the serial of the printer to list. The documents are narrowed to it, while
    // the balance is still drawn from the whole store.
    AbreTela(TelaSpedDoPaf{opcoes.inicio, opcoes.fim, opcoes.arquivo, "ECF1"});
    EXPECT_THAT(operador.mensagens, IsEmpty());
    const LeitorSped lido(opcoes.arquivo, LeitorSped::Origem::MenuFiscal);
    EXPECT_THAT(lido.campos("C400", "serial"), ElementsAre("ECF1"));
    EXPECT_THAT(lido.campos("C500", "total"), IsEmpty());
    // The debits count both printers, 18% of 600,00, and the credit comes from the power bill,
    // although neither printer 2 nor the bill is listed.
    EXPECT_THAT(lido.campos("E110", "debitos creditos"), ElementsAre("108,00|60,00"));
    EXPECT_THAT(lido.campos("H005", "data motivo"), ElementsAre("31122018|01"));
}

TEST_F(Sped, AnotherStoresCnpjInTheSettingsBringsNoneOfItsDocuments)
{
    roda("INSERT INTO filiais (codigo, nome, cnpj, cidade) VALUES (2, 'FILIAL', '11.222.333/0002-62', 3550308)");
    nota(10);
    // The settings now name store 2, but the session's store is still the one loaded before. The
    // file has to follow the session, both in its heading and in its documents.
    GravaConfig({{"CNPJ", "11.222.333/0002-62"}, {"RazaoSocial", "FILIAL"}});
    const LeitorSped lido = icms();
    EXPECT_THAT(lido.campos("0000", "nome cnpj"),
                ElementsAre(PegaFilialAtual().nome + u'|' + soNumero(PegaFilialAtual().cnpj)));
    EXPECT_THAT(lido.campos("C100", "numero"), ElementsAre("10"));
}

TEST_F(Sped, TheFecpAndTheReversalsReachTheBalance)
{
    nfce(1, {{azeite, 1000}});
    // The sale owes 180,00, and a FECP of 2% is 20,00. With 170,00 reversed only 10,00 remains, so
    // the deduction of 20,00 leaves nothing to pay and 10,00 to carry. With 200,00 reversed there
    // is no balance to deduct from, and the carried 20,00 is the excess of the reversal.
    const struct {
        const char *estado, *fecp;
        int estornoDeDebitos;
        const char* apuracao;
        QStringList ajustes;
    } casos[] = {
        {"SP", "2", 0, "180,00|20,00|160,00|0,00", {"SP049999"}},
        {"RJ", "2", 170, "10,00|20,00|0,00|10,00", {"RJ040010", "RJ039999"}},
        {"RJ", "2", 200, "0,00|0,00|0,00|20,00", {"RJ039999"}},
        {"ES", "", 0, "180,00|0,00|180,00|0,00", {}},
    };
    for (const auto& caso : casos) {
        GravaConfig({{"Estado", caso.estado}, {"fiscoFecp", caso.fecp}});
        // The state is changed in the settings, in the cities and then in the reloaded store, so
        // that the three agree when the file is written.
        banco.ExecutaSQL("UPDATE cidades SET uf = $1", {caso.estado});
        CarregaFilialAtual(banco);
        roda(
            QString(
                "DELETE FROM fc_estornocreditodebito; INSERT INTO fc_estornocreditodebito VALUES (1, 2019, 3, 'D', %1)")
                .arg(caso.estornoDeDebitos));
        const LeitorSped lido = icms();
        EXPECT_THAT(lido.campos("E110", "saldo deducoes recolher transportar"), ElementsAre(caso.apuracao));
        EXPECT_EQ(lido.campos("E111", "codigo"), caso.ajustes);
    }
    // Relies on the last case of the loop: the state is still ES here, and it is that state's
    // revenue code that is expected.
    EXPECT_THAT(icms().campos("E116", "receita"), ElementsAre("121-0"));
}

TEST_F(Sped, TheStockOfBlocksHAndKIsDeclaredInBlockZero)
{
    // Each product tests one rule. Product 2 has negative stock, product 4 a type that the stock
    // record leaves out, and product 1 has 50 units in another store that must not be added.
    roda(R"(UPDATE filiais SET blocok = '1';
            DELETE FROM razaloja; DELETE FROM estqt WHERE codprod > 4;
            UPDATE estqt SET qtl = -3 WHERE codprod = 2;
            UPDATE estoque SET tipo = '06' WHERE codigo = 3;
            UPDATE estoque SET tipo = '99' WHERE codigo = 4;
            INSERT INTO estqt (codprod, codfil, qtl) VALUES (1, 2, 50))");
    // These flags let the session look at several stores; the stock declared must still be that of
    // store 1.
    SessaoAtual().multiLojas = SessaoAtual().multiAnalise = true;
    // The negative stock is declared as zero, and product 4 is missing because of its type.
    EXPECT_THAT(icms().campos("K200", "item quant"), ElementsAre("1|100,000", "2|0,000", "3|100,000"));

    opcoes.motivoDoInventario = 2;
    QString limite;
    // The hook runs for each statement on this connection and captures a local by reference, so it
    // is removed right after the run. It notes the time limit in force while the inventory is
    // computed; in PostgreSQL 0 means no limit.
    banco.aoExecutar = [&](const QString& instrucao) {
        if (instrucao.contains("usp_Inventario"))
            limite = banco.escalar("SHOW statement_timeout").texto();
    };
    const LeitorSped lido = icms();
    banco.aoExecutar = {};
    EXPECT_EQ(limite, "0");
    // 100 units each at 6,25, 18,75 and 7,50 make 625,00, 1875,00 and 750,00, or 3250,00 in all.
    // Product 4 counts here despite its type, and product 2, with nothing in stock, is left out.
    EXPECT_THAT(lido.campos("H005", "data total motivo"), ElementsAre("31032019|3250,00|02"));
    EXPECT_THAT(lido.campos("H010", "item unitario"), ElementsAre("1|6,250000", "3|18,750000", "4|7,500000"));
    EXPECT_THAT(lido.campos("0200", "codigo aliq cest"), Contains("3|0,00|0302100"));
}

TEST_F(Sped, BlockMFollowsEveryLineOfEveryStore)
{
    nfce(1, {{cafe, 10}, {ovos, 12}, {cerveja, 30}, {azeite, 100}});
    compra(1);
    nota(10);
    // Store 2 shares the first eight digits of the CNPJ with store 1 and belongs in the file;
    // store 3 does not. The invoice moves to store 2, so its 100,00 reaches the total only if that
    // store is read. Doubling the purchase makes a credit base of 1000,00.
    roda(R"(INSERT INTO filiais (codigo, nome, cnpj, cidade) VALUES (2, 'FILIAL', '11.222.333/0002-62', 3550308),
                                                                    (3, 'OUTRA', '99.222.333/0001-00', 3550308);
            UPDATE fc_nf SET codfil = 2;
            INSERT INTO piscof VALUES (20, 'PRESUMIDO', '60', '49', 1, 5);
            UPDATE estoque SET piscof = 20 WHERE codigo = 5;
            INSERT INTO fc_f100 (codfil, dt_oper, tipoop, resp, item, vl_oper)
            VALUES (1, :dia, 'D', 4, 1, 7), (1, :dia, 'D', 4, 2, 100), (1, :dia, 'C', 4, 5, 10), (1, :dia, 'D', 4, 5, 99);
            UPDATE icompra SET quant = 20; UPDATE compra SET valortot = 1000)");
    opcoes.RelPisCof = true;
    opcoes.ArquivoRelPisCof = pasta + "resumo.txt";
    const LeitorSped lido = contribuicoes();
    // The run goes through two stores, and the session must end it in the store where it began.
    EXPECT_EQ(CodFilialAtual(), 1);
    EXPECT_THAT(lido.campos("0140", "codigo"), ElementsAre("1", "2"));
    // 100,00 each from the sale, the invoice of store 2 and the separate entry for product 2 make
    // 300,00, and 1,65% of that is 4,95.
    EXPECT_THAT(lido.campos("M210", "codigo base imposto"), ElementsAre("01|300,00|4,95"));
    EXPECT_THAT(lido.campos("M410", "natureza valor"), ElementsAre("121|17,00", "999|12,00", "423|30,00"));
    EXPECT_THAT(lido.campos("M105", "natureza cst descricao"), ElementsAre("01|50|", "13|60|CREDITO"));
    // The presumed credit is 1% of 10,00, or 0,10, and is used up first. The ordinary credit of
    // 16,50 covers the other 4,85 and keeps 11,65.
    EXPECT_THAT(lido.campos("M100", "codigo descontado saldo"), ElementsAre("101|4,85|11,65", "107|0,10|0,00"));
    // The totals line holds both taxes: 300,00 owes 4,95 and 22,80, and the credits are 16,50 +
    // 0,10 and 76,00 + 0,50.
    EXPECT_THAT(LeLinhas(opcoes.ArquivoRelPisCof),
                testing::IsSupersetOf({"5102|01|200|200|200|3,3|15,2|", "BLOCOM_TOT|4,95|22,8|16,6|76,5|"}));

    // At 1% the entry now gives 20,00, enough for the whole 4,95. The ordinary credit stays
    // untouched at 16,50 and the presumed one keeps 15,05.
    roda("UPDATE fc_f100 SET vl_oper = 2000 WHERE tipoop = 'C'");
    EXPECT_THAT(contribuicoes().campos("M100", "descontado saldo"), ElementsAre("0,00|16,50", "4,95|15,05"));
}

TEST_F(Sped, AProductSoldBeforeItHadAPisCofinsClassIsDeclaredByTheOneItHasNow)
{
    // The right classes are set aside before being cleared, so that the sales are recorded while
    // the products have none. The temporary table lives as long as this connection.
    roda("CREATE TEMP TABLE classes AS SELECT codigo, piscof FROM estoque; UPDATE estoque SET piscof = 0");
    nfce(1, {{azeite, 100}, {cerveja, 30}});
    reducao(50, 1, 20);
    cupom(41, {{azeite, 20}});
    for (const int venda : {1, 41})
        GravaTributosDaVenda(banco, venda);
    opcoes.Contribuicoes = true;
    const QString como = " sem PIS/COFINS: informe-o em Retaguarda, Produtos, Cadastro de Produtos (F4, Tributação).";
    EXPECT_THAT(GeraSped(banco, opcoes), ElementsAre("Produto 2.AZEITE DE OLIVA BOM SABOR 250ML" + como, Contem(como)));

    // Giving the classes back is enough: the sales recorded without one now follow the product,
    // and 1,65% of 120,00 is 1,98.
    roda("UPDATE estoque e SET piscof = c.piscof FROM classes c WHERE c.codigo = e.codigo");
    const LeitorSped lido = contribuicoes();
    EXPECT_THAT(lido.campos("M210", "codigo base imposto"), ElementsAre("01|120,00|1,98"));
    EXPECT_THAT(lido.campos("M410", "natureza valor"), ElementsAre("423|30,00"));

    // Sale 1 is recorded again while its product has the right class, and sale 41 is not. When the
    // class changes next, sale 1 keeps what it recorded and sale 41 follows the product, so the
    // base falls from 120,00 to 100,00.
    GravaTributosDaVenda(banco, 1);
    roda("UPDATE estoque SET piscof = 2");
    EXPECT_THAT(contribuicoes().campos("M210", "codigo base"), ElementsAre("01|100,00")) << "as its note was made";
}

TEST_F(Sped, TheCumulativeRegimeTakesNoCreditAndDeductsReturns)
{
    regime(2);
    roda("UPDATE estoque SET piscof = 3 WHERE codigo = 2");
    nfce(1, {{azeite, 1000}});
    compra(1);
    compra(2, "06");
    nota(10, "55", "A", 1202);
    nota(11, "55", "A", 1411);
    nota(12, "55", "C", 1202);
    const LeitorSped lido = contribuicoes();
    EXPECT_THAT(lido.campos("0110", "incidencia metodo tipo regime"), ElementsAre("2|2|1|9"));
    EXPECT_THAT(lido.campos("C100", "modelo"), ElementsAre("65"));
    EXPECT_THAT(lido.campos("C501", "cst valor base"), ElementsAre("70|500,00|0,00"));
    // The two returns in force make 200,00, which at 0,65% and 3% gives 1,30 and 6,00; the
    // cancelled one does not count. The next check takes the 6,00 from the 30,00 owed on 1000,00,
    // leaving 24,00.
    EXPECT_THAT(lido.campos("F700", "pis cofins base cnpj"), ElementsAre("1,30|6,00|200,00|22333444000181"));
    EXPECT_THAT(lido.campos("M605", "campo receita valor"), ElementsAre("12|217208|24,00"));
    EXPECT_THAT(icms().campos("C170", "cstpis basepis"), ElementsAre("70|0,00"));
}

TEST_F(Sped, AProductionInvoiceTakesTheTrialOnesOutToo)
{
    nfce(1, {{azeite, 100}}, "100", "H");
    nota(11);
    // Has no condition, so it must run before invoice 12 exists; otherwise both would become
    // trials.
    roda("UPDATE fc_nf SET ambiente = 'H'");
    nota(12);
    // An invoice with no environment recorded counts as a production one, just like 'P'.
    for (const char* ambiente : {"NULL", "'P'"}) {
        roda(QString("UPDATE fc_nf SET ambiente = %1 WHERE numero = 12").arg(ambiente));
        EXPECT_THAT(icms().campos("C100", "numero"), ElementsAre("12"));
    }
}

TEST_F(Sped, PisAndCofinsByUnitAreDeclaredAsTheInvoiceStatesThem)
{
    nota(10);
    roda(
        "UPDATE fc_nfi SET cstpis = '03', cstcofins = '03', basepis = 5, basecofins = 5, aliqpis = 0.1, aliqcofins = 0.45");
    const LeitorSped lido = contribuicoes();
    // Tax by unit leaves the base and the percentage empty and fills the quantity and the rate per
    // unit: 5 x 0,10 is 0,50 and 5 x 0,45 is 2,25.
    EXPECT_THAT(lido.campos("C170", "basepis aliqpis qpis aqpis pis qcofins cofins"),
                ElementsAre("||5,000|0,1000|0,50|5,000|2,25"));
    EXPECT_THAT(lido.campos("M210", "codigo base aliq q aq imposto"), ElementsAre("03|||5,000|0,1000|0,50"));
}

TEST_F(Sped, TillsThatHaveNotExportedSinceTheMonthEndedAreNamed)
{
    // The four tills sold in March. Till 1 exported on 1 April and till 2 has a movement of that
    // day, which proves as much. Till 3 last exported on 31 March, before the period was over, and
    // till 4 has no export at all.
    roda(R"(INSERT INTO movpdv (movto, data, ncaixa, codfil) SELECT 'VE', :dia, n, 1 FROM generate_series(1, 4) n;
            INSERT INTO movpdv (movto, data, ncaixa, codfil) VALUES ('VE', '2019-04-01 08:00', 2, 1);
            INSERT INTO sys_pdvlog (codfil, ncaixa, tipo, datahora) VALUES (1, 1, true, '2019-04-01'), (1, 3, true, '2019-03-31'))");
    icms();
    EXPECT_THAT(operador.mensagens, Contains(Contem("fim do período: caixas 3, 4.")));

    operador.mensagens.clear();
    RegistraTelasDosArquivosFiscais();
    AbreTela(TelaSintegraDoPaf{opcoes.inicio, opcoes.fim, pasta + "paf.txt", ""});
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("fim do período: caixas 3, 4.")));
}

TEST_F(Sped, PurchasesLeftOpenAreNamedByBothFilesOnceTheMonthIsOver)
{
    // Only the first two belong in the warning, and they are expected in order of reference. The
    // others fall out by model, by position, by a date after the month and by store.
    roda(R"(INSERT INTO compra (codigo, refcia, dtentrada, posicao, codfil) VALUES
                (901, '55-000012345', :dia, 'A', 1), (902, '01-000000002', '2019-03-01', 'I', 1),
                (903, '99-000000003', :dia, 'A', 1), (904, '55-000000004', :dia, 'C', 1),
                (905, '55-000000005', '2019-04-01', 'A', 1), (906, '55-000000006', :dia, 'A', 2))");
    const QString aviso = "Compras em Aberto, que não estarão no arquivo: 01-000000002, 55-000012345.";
    {
        // The block destroys the first form before the second is shown, because the typing helpers
        // find fields by name and both forms use the same names.
        TFormFisco_SpedFisco form;
        tela::mostra(form);
        digitaMarco();
        aciona(Qt::Key_F7);
        EXPECT_THAT(operador.mensagens, ElementsAre(aviso, Contem("concluído com êxito")));
    }
    operador.mensagens.clear();
    TFormFisco_Sintegra form;
    tela::mostra(form);
    digitaMarco();
    aciona(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens, ElementsAre("Arquivo gerado com pendências:\n\n" + aviso));
    EXPECT_EQ(fisco_PendenciasDoPeriodo(banco, {1}, QDate(2019, 4, 1), Hoje()).semExportar, "");
}

TEST_F(Sped, SintegraIsWrittenAndEndsWithWhatKeepsSpedFromBeing)
{
    nfce(1, {{cafe, 10}});
    nfce(2, {{cafe, 20}}, "000");
    roda("INSERT INTO movpdv (movto, data, ncaixa, codfil) VALUES ('VE', :dia, 7, 1), ('VE', :dia, 8, 2)");
    // One pending note is enough to refuse this file, while the other form below writes its own
    // and gives the same reason at the end. Till 8 belongs to store 2 and is not named.
    falhaDe([&] { icms(); });
    const QString motivo =
        "Existem 1 NFC-e pendentes de processamento. Envie com F5 em Retaguarda, Vendas, Consulta de Vendas.";
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("para gerar o SPED: \n" + motivo)));

    operador.mensagens.clear();
    TFormFisco_Sintegra form;
    tela::mostra(form);
    digitaMarco();
    aciona(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens,
                ElementsAre("Arquivo gerado com pendências:\n\n" + motivo
                            + "\n\nSem exportar desde o fim do período: caixa 7.\n"
                              "O que ainda estiver só ali não estará no arquivo.\n"
                              "Para incluí-lo, exporte ali (menu Off-Line, Exportar) e gere o arquivo de "
                              "novo."));
    EXPECT_TRUE(QFileInfo::exists(pasta + "SINTEGRA.TXT"));
}

TEST_F(Sped, TheYearsInventoryIsThatOfTheLast31DecemberThatThePeriodReaches)
{
    opcoes.motivoDoInventario = 1;
    // November 2018 does not reach its year's end and takes 2017. December includes the 31st and
    // takes 2018, as does the February after it.
    const std::tuple<int, int, const char*> casos[] = {
        {2018, 11, "31122017|01"}, {2018, 12, "31122018|01"}, {2019, 2, "31122018|01"}};
    for (const auto& [ano, mes, inventario] : casos) {
        noMes(ano, mes);
        EXPECT_THAT(icms().campos("H005", "data motivo"), ElementsAre(inventario));
    }
}

TEST_F(Sped, TheGapReportComparesEachNumberWithTheOneBeforeItWheneverThatWas)
{
    nota(1);
    nota(4);
    nfce(20, {{cafe, 10}});
    nfce(21, {{cafe, 10}});
    nfce(23, {{cafe, 10}});
    noMes(2019, 4);
    nota(7);
    nota(8, "55", "I");
    nota(9, "55", "D");
    nota(10);
    nfce(22, {{cafe, 10}}, "135");
    nfce(24, {{cafe, 10}}, "102");
    nfce(25, {{cafe, 10}});
    // Number 24 was voided and now has no entry in the books, so only its event can show that it
    // was used.
    roda("DELETE FROM fc_regsi; DELETE FROM fc_regs WHERE numero = 24");
    // Reads the period from the options at each call, so the same lambda serves both months once
    // noMes has run.
    const auto faltam = [&] {
        QStringList numeros;
        for (const auto& linha : QuebrasDeSequencia(banco, opcoes.inicio, opcoes.fim).linhas)
            numeros << std::get<QString>(linha[0]) + " " + std::get<QString>(linha[2]);
        return numeros;
    };
    // The gap opens after number 4, which is from March, and is reported in the month of number 7,
    // which closes it. Numbers 8 and 9 were voided and denied, so they count as used.
    EXPECT_THAT(faltam(), ElementsAre("55 5/6"));
    noMes(2019, 3);
    // Number 22 is not missing in March, although 23 was issued then and 22 only in April.
    EXPECT_THAT(faltam(), ElementsAre("55 2/3"));
}

TEST_F(Sped, TheGapReportListsMissingNumbersByModelAndSeries)
{
    // Leaves 3 and 6 to 8 missing. The invoice numbered 3 is of another model and the 7 inserted
    // below belongs to another store, so neither fills a gap.
    for (const int numero : {1, 2, 4, 5, 9})
        nfce(numero, {{cafe, 10}});
    nota(3);
    roda("INSERT INTO fc_regs (codigo, especie, serie, numero, dtemissao, codfil) VALUES (90, '65', '1', 7, :dia, 2)");
    TFormFisco_SpedFisco form;
    tela::mostra(form);
    digitaMarco();
    tela::tecla(Qt::Key_F3);
    EXPECT_THAT(impressos.texto().simplified(), Contem("Modelo Série Números faltantes 65 1 3 65 1 6/8 2 Registro"));
}

TEST_F(Sped, TheGapReportLeavesOutNotesThatAreToBeSentAndSaysHowMany)
{
    for (const int numero : {1, 6})
        nfce(numero, {{cafe, 10}});
    for (const int numero : {2, 3, 4, 5})
        nfce(numero, {{cafe, 10}}, "000");
    // Without entries in the books, the four pending notes look like missing numbers. Three of
    // them only wait to be sent; the sale of number 4 is cancelled, so that one stays in the list.
    roda("DELETE FROM fc_regsi WHERE codigo IN (SELECT codigo FROM fc_regs WHERE numero BETWEEN 2 AND 5);"
         "DELETE FROM fc_regs WHERE numero BETWEEN 2 AND 5; UPDATE venda SET cancelado = data WHERE nfce_num = 4");
    const ListagemDeQuebras quebras = QuebrasDeSequencia(banco, opcoes.inicio, opcoes.fim);
    // Stops the test if there is no line, since the next check indexes the first one.
    ASSERT_EQ(quebras.linhas.size(), 1);
    EXPECT_EQ(std::get<QString>(quebras.linhas[0][2]), "4") << "its sale was cancelled: the number is to be voided";
    EXPECT_EQ(quebras.porEnviar, 3);

    TFormFisco_SpedFisco form;
    tela::mostra(form);
    digitaMarco();
    tela::tecla(Qt::Key_F3);
    EXPECT_THAT(impressos.texto().simplified(), Contem("Período: 01/03/2019 a 31/03/2019"));
    EXPECT_THAT(impressos.texto().simplified(),
                Contem("por enviar em Retaguarda, Vendas, Consulta de Vendas (F5): 3 NFC-e."));
}

TEST_F(Sped, OneProductionNoteTakesTheTrialOnesOutOfEverything)
{
    GravaConfig({{"fiscoFecp", "2.0"}});
    nfce(1, {{azeite, 100}}, "100", "H");
    nota(11);
    roda("UPDATE fc_nf SET ambiente = 'H'");
    // With trials alone in the shop, they are declared like any other note. The first production
    // note, booked below, changes that.
    EXPECT_THAT(icms().campos("C100", "numero"), ElementsAre("11", "1"));
    nfce(3, {{azeite, 100}}, "000", "H");
    nfce(5, {{azeite, 100}}, "100", "H");
    nfce(7, {{azeite, 50}}, "100", "P");
    // Gives trial 5 the number of production note 7, so the two can be told apart by environment
    // only. The card payment belongs to trial 1 and must vanish along with it.
    roda(R"(INSERT INTO icartao (seq, nvenda, admc, valor) VALUES (1, 1, 1, 100);
            DELETE FROM fc_regsi WHERE codigo IN (SELECT codigo FROM fc_regs WHERE numero = 5);
            DELETE FROM fc_regs WHERE numero = 5;
            UPDATE venda SET nfce_num = 7 WHERE codigo = 5; UPDATE eventos_nfce SET numero = 7 WHERE codvnd = 5)");
    const LeitorSped lido = icms();
    EXPECT_THAT(lido.campos("C100", "numero total"), ElementsAre("7|50,00"));
    // Only the 50,00 of note 7 counts: 18% is 9,00 and the FECP of 2% is 1,00.
    EXPECT_THAT(lido.campos("E110", "debitos deducoes"), ElementsAre("9,00|1,00"));
    EXPECT_THAT(lido.campos("1600", "credito"), IsEmpty());
    EXPECT_EQ(contribuicoes().soma("M210", "base"), 50);
    EXPECT_THAT(QuebrasDeSequencia(banco, opcoes.inicio, opcoes.fim).linhas, IsEmpty());
}

TEST_F(Sped, WhatCannotBeDeclaredIsToldAndLeavesNoFile)
{
    roda("UPDATE estoque SET piscof = 3 WHERE codigo = 2");
    opcoes.Contribuicoes = true;
    // In the second turn the invoice of the first is still there, so both documents carry the same
    // product, and a single message is expected for it.
    for (const auto& vende : std::vector<std::function<void()>>{[&] { nota(16); }, [&] { nfce(1, {{azeite, 100}}); }}) {
        vende();
        EXPECT_THAT(GeraSped(banco, opcoes),
                    ElementsAre(Contem("AZEITE DE OLIVA BOM SABOR 250ML com PIS/COFINS de outro")));
    }
    roda("UPDATE estoque SET piscof = 1 WHERE codigo = 2");
    compra(1);
    nota(15, "02", std::nullopt);
    reducao(50, 1, 10);
    cupom(41, {{cafe, 10}});

    // Each case breaks the data, expects the message, and repairs it. Where reparo is empty the
    // damage stays for the cases after it, so their order matters: the 99 left in the class is
    // overwritten by the next case, whose repair restores 01.
    const struct {
        const char *dano, *reparo, *mensagem;
    } casos[] = {
        {"UPDATE eventos_nfce SET cstat = '000'", "UPDATE eventos_nfce SET cstat = '100'", "Existem 1 NFC-e pendentes"},
        {"UPDATE eventos_nfce SET xmotivo = 'REJEIÇÃO: NCM'", "UPDATE eventos_nfce SET xmotivo = ''",
         "Existem 1 NFC-e"},
        {"UPDATE fc_nf SET nfe_sit = NULL WHERE codigo = 16", "UPDATE fc_nf SET nfe_sit = 'A' WHERE codigo = 16",
         "NF-e não enviadas ou sem resposta da SEFAZ: 16. Em Retaguarda, Fiscal, Notas Fiscais, F7 as"},
        {"INSERT INTO sys_pdvlog VALUES (1, 4, 'EXPORTACAO', false, '2019-03-31 22:00')", "DELETE FROM sys_pdvlog",
         "EXPORTACAO | Série:  4"},
        {"INSERT INTO sys_pdvlog (codfil, serie, descricao, datahora, pendente) "
         "VALUES (1, 5, 'EXPORTACAO', '2019-06-02', '2019-03-31 22:00')",
         "DELETE FROM sys_pdvlog", "EXPORTACAO | Série:  5"},
        {"UPDATE compra SET valortot = 501", "UPDATE compra SET valortot = 500", "Falha ao totalizar"},
        {"UPDATE compra SET fornec = 999999", "UPDATE compra SET fornec = 7",
         "CPF/CNPJ de 'CONSUMIDOR FINAL' não informado."},
        {"UPDATE compra SET fornec = 77", "UPDATE compra SET fornec = 7", "Pessoa de código 77 não encontrado!"},
        {"UPDATE compra SET refcia = '28-9'", "UPDATE compra SET refcia = '55-1'",
         "CFOP não identificado para o documento 28-9."},
        {"UPDATE piscof SET entrada = '53' WHERE codigo = 1", "UPDATE piscof SET entrada = '50' WHERE codigo = 1",
         "Bloco M100.\nCST: '53'"},
        {"UPDATE piscof SET saida = '99' WHERE codigo = 1", "", "(C100).\n   CST: '99'"},
        {"UPDATE piscof SET saida = '49' WHERE codigo = 1", "UPDATE piscof SET saida = '01' WHERE codigo = 1",
         "(C300).\nCST: '49'"},
        {"UPDATE vendai SET aliquota = 'T0700'", "", "desconhecido na Redução Z"},
        {"UPDATE vendai SET aliquota = 'S0500'; UPDATE fc_regsi SET tipoaliq = 'S'", "",
         "cupom fiscal desconhecido: 'S0500'"},
        {"UPDATE fc_regsi SET tipoop = '9'", "UPDATE fc_regs SET posicao = 'C'", "Tipo Operação:  '9'"},
        {"INSERT INTO fc_f100 (codfil, dt_oper, resp, item) VALUES (1, :dia, 4, 0)", "",
         "CST inválido em registro F100."},
        {"UPDATE filiais SET cnpj = ''", "", "Nenhuma filial"},
    };
    for (const auto& [dano, reparo, mensagem] : casos) {
        roda(dano);
        operador.mensagens.clear();
        EXPECT_THAT(falhaDe([&] { contribuicoes(); }), Contem(mensagem));
        // A refused run must leave no file behind, not even a partial one.
        EXPECT_THAT(ListaArquivos(pasta, "SPED*"), IsEmpty()) << mensagem;
        if (*reparo)
            roda(reparo);
    }
    opcoes.arquivo = pasta + "falta/SPED.TXT";
    EXPECT_THAT(falhaDe([&] { icms(); }), Contem("Não foi possível gerar o arquivo"));
    opcoes.arquivo = pasta + "movpdv.dbf";
    EXPECT_THAT(falhaDe([&] { icms(); }), Contem("deve terminar em \".TXT\""));
    opcoes.inicio = Hoje().addDays(1);
    EXPECT_THAT(falhaDe([&] { icms(); }), Contem("maior que data atual"));
}

TEST_F(Sped, ARefusedNoteWaitsAtOnceAndHoldsTheFileBackAfterTwoDays)
{
    // The date is set directly, because waiting is measured against today and not against a fixed
    // month.
    dia = Agora().addDays(-3);
    nfce(1, {{azeite, 100}}, "000");
    dia = Agora();
    nfce(2, {{azeite, 100}}, "778");
    nfce(3, {{azeite, 100}});
    roda("UPDATE eventos_nfce SET xmotivo = 'Rejeição: NCM inexistente' WHERE codvnd = 2");
    const QString desde = FormataData(Hoje().addDays(-3));
    // Both the unsent note and the one refused today are pending here. The next call sets aside
    // recent refusals, which leaves only the older note.
    EXPECT_EQ(nfcePendentes(banco, {.filiais = {1}}).texto(), "2 NFC-e pendentes desde " + desde + '.');
    EXPECT_EQ(nfcePendentes(banco, {.filiais = {1}, .recusadasRecentes = false}).texto(),
              "1 NFC-e pendente desde " + desde + '.');
    // Starting from today drops the older note and leaves the refused one.
    EXPECT_EQ(nfcePendentes(banco, {.filiais = {1}, .inicio = Hoje()}).quantas, 1);
    EXPECT_EQ(nfcePendentes(banco, {.filiais = {1}, .serie = 2}).texto(), "");

    roda("UPDATE eventos_nfce SET ambiente = 'H' WHERE codvnd = 1");
    EXPECT_EQ(nfcePendentes(banco, {.filiais = {1}}).quantas, 1) << "the shop has left its trials behind";
}

TEST_F(Sped, PendingNotesOfEveryStoreOfTheFileCountUntilTheirSalesNeedNone)
{
    nfce(1, {{azeite, 100}}, "539");
    roda(R"(INSERT INTO filiais (codigo, nome, cnpj, cidade) VALUES (2, 'FILIAL', '11.222.333/0002-62', 3550308);
            UPDATE eventos_nfce SET codfil = 2, xmotivo = 'Rejeição: Duplicidade de NF-e';
            UPDATE venda SET codfil = 2)");
    // The file of store 1 alone ignores the pending note of store 2. The other file covers both
    // stores and is held back by it.
    EXPECT_THAT(icms().campos("C100", "numero"), IsEmpty());
    EXPECT_THAT(falhaDe([&] { contribuicoes(); }), Contem("Existem 1 NFC-e pendentes"));

    // A cancelled sale needs no note, so the run must pass. Further down the sale is valid again,
    // but an invoice that refers to it stands in for the note.
    roda("UPDATE venda SET cancelado = data");
    contribuicoes();
    nota(10);
    roda("UPDATE venda SET cancelado = NULL; INSERT INTO fc_nfref (codnf, codvnd, tipo) VALUES (10, 1, 'V')");
    contribuicoes();
}

TEST_F(Sped, ADocumentsFreightIsPaidByWhoeverItNames)
{
    nota(10);
    nota(11);
    compra(1);
    compra(2);
    roda("UPDATE fc_nf SET transport_mode = '0' WHERE codigo = 10; UPDATE compra SET modofrete = '2' WHERE codigo = 1");
    // A document that says nothing about its freight is declared with 9; the others keep the value
    // they state.
    EXPECT_THAT(icms().campos("C100", "numero indfrete"), ElementsAre("1|2", "2|9", "10|0", "11|9"));
}

TEST_F(Sped, ThePreCheckCanBeWaivedForASeriesOrAltogether)
{
    nfce(1, {{azeite, 100}}, "");
    GravaConfig({{"FiscalDesabVerificacaoSPED", "TRUE"}});
    EXPECT_THAT(icms().campos("C100", "numero"), IsEmpty());
    // Clears the general waiver while naming series 1, so the second run passes because of the
    // series alone.
    GravaConfig({{"FiscalDesabVerificacaoSPED", ""}, {"SeriesForaNFCe", "1;8"}});
    icms();
    EXPECT_EQ(banco.escalar("SELECT cstat FROM eventos_nfce").texto(), "000");
}

TEST_F(Sped, NotesThatDoNotAddUpAreShownTogetherAndLeaveNoFileToSign)
{
    RegistraTelasDosArquivosFiscais();
    nfce(1, {{azeite, 100}, {cafe, 10}});
    nfce(2, {{azeite, 100}, {cafe, 10}});
    icms();
    // The second line of both notes loses its base, so there are two failures to collect and not
    // just the first.
    roda("UPDATE vendai SET basenfce = 0 WHERE seq = 2");
    // The handler is set before the screen is opened, since the error form appears during that
    // call and has to be closed from within it.
    tela::aoAbrir<TFormErrosSped>([](auto&) {
        EXPECT_EQ(tela::texto("edtErros").count("Falha ao totalizar"), 2);
        tela::tecla(Qt::Key_Escape);
    });
    AbreTela(TelaSpedDoPaf{opcoes.inicio, opcoes.fim, opcoes.arquivo, "ECF1"});
    EXPECT_THAT(operador.mensagens, ElementsAre("Ocorreram erros no processamento do arquivo " + opcoes.arquivo));
    // The file of the successful run above had this same name, so it must be gone as well. The
    // error report does not match the pattern, since its name begins differently.
    EXPECT_THAT(ListaArquivos(pasta, "SPED*"), IsEmpty());
    EXPECT_THAT(LeLinhas(pasta + "errosSPED.txt"), Contains("   Nº Documento:  2"));
}

TEST_F(Sped, TillsExportDuringARunWithoutWaitingAndStayOutOfIt)
{
    mesDoAzeite();
    Banco caixa(endereco);
    // Without a unit PostgreSQL reads milliseconds. If the run held a lock that a till needs, the
    // till's statement would fail after a tenth of a second instead of hanging the test.
    caixa.ExecutaSQL("SET lock_timeout = 100");
    int numero = 100;
    // Before queries of the run's transaction, a till books one more note on its own connection,
    // along with a change of cost and a card payment. The hook is set on the run's connection
    // only, so the till's statements do not set it off again.
    banco.aoExecutar = [&](const QString& instrucao) {
        if (!banco.emTransacao() || !instrucao.contains("FROM") || instrucao.contains("FROM filiais"))
            return;
        nfce(caixa, ++numero, {{cafe, 10}});
        caixa.ExecutaSQL("UPDATE estoque SET custo = custo + 1 WHERE codigo = 2");
        caixa.ExecutaSQL("INSERT INTO icartao (seq, nvenda, admc, valor) VALUES ($1, $1, 1, 10)", {numero});
    };
    const LeitorSped lido = icms();
    banco.aoExecutar = {};
    // Proves that the hook fired more than ten times; without it the sums below could hold simply
    // because no till had written.
    EXPECT_GT(numero, 110);
    // 500,00 + 100,00 + 600,00 + 400,00 of the shared month, with none of the notes of 10,00 that
    // were added meanwhile.
    EXPECT_EQ(lido.soma("C100", "total"), 1600);
    EXPECT_EQ(lido.soma("1600", "credito"), 600);
}

} // namespace
