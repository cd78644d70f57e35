/*
 * Runs the SQL questions of the manual against a shop with known data and compares their rows,
 * fields joined by a bar, with expected text. A fixed clock makes words such as "hoje" and the
 * periods taken without dates come out the same on every run. Two tests read the manual's own
 * pages, so that a question, the period the page promises for it and the places that cite it
 * cannot drift apart. The others insert a small story by script and then ask several questions
 * about it, each row being there to be counted by one question or left out by another.
 */
#include "support/Perguntas.h"
#include "app/support/TesteComPrograma.h"
#include "platform/Arquivos.h"

namespace {

/// The demonstration shop on Friday, 5 March 2027, by the one clock that the questions may ask.
class Perguntas : public TesteComLoja {
protected:
    Perguntas()
    {
        // PostgreSQL searches pg_catalog first unless the path names it, so it is named last to
        // let relogio.clock_timestamp() win. The setting of a database reaches only sessions
        // opened afterwards: the questions, which connect on their own, see the fixed time, while
        // the connection that runs this script keeps its old path. EXECUTE with format is needed
        // because ALTER DATABASE takes a name and no expression.
        banco.executaRoteiro(R"(
            CREATE SCHEMA relogio;
            CREATE FUNCTION relogio.clock_timestamp() RETURNS timestamptz LANGUAGE sql RETURN timestamptz '2027-03-05 10:00';
            DO $$ BEGIN
                EXECUTE format('ALTER DATABASE %I SET search_path = public, relogio, pg_catalog', current_database());
            END $$)");
    }

    // One question with its parameters and the rows it must give, in order.
    struct Caso {
        const char* pergunta;
        QStringList parametros;
        QStringList linhas;
        // Zero takes the main answer, and n takes the nth of those that follow it, so 1 reads
        // abaixo at index 0.
        int qual = 0; ///< Of the file's answers.
    };

    // Asks anew for each case, so the cases must not depend on one another. A failure prints the
    // question and its parameters, since all cases share one line of code.
    void confere(const std::vector<Caso>& casos)
    {
        for (const Caso& caso : casos) {
            const Resposta resposta = Pergunta(endereco, caso.pergunta, caso.parametros);
            EXPECT_EQ(caso.qual == 0 ? resposta.linhas : resposta.abaixo.value(caso.qual - 1), caso.linhas)
                << caso.pergunta << ' ' << caso.parametros.join(u' ').toStdString();
        }
    }
};

} // namespace

TEST_F(Perguntas, TakeTheirDatesAsPeopleGiveThem)
{
    // Today is 5 March 2027. Without dates the period is the whole month before; a start alone
    // means that single day; an end alone begins on the first of its own month, so 15/12/2026
    // gives 1 to 15 December. Dates given in the wrong order are swapped, and a day may have one
    // digit.
    const std::pair<QStringList, const char*> casos[] = {
        {{}, "01/02/2027 a 28/02/2027"},
        {{"de=ontem"}, "04/03/2027 a 04/03/2027"},
        {{"de=ontem", "ate=hoje"}, "04/03/2027 a 05/03/2027"},
        {{"ate=hoje"}, "01/03/2027 a 05/03/2027"},
        {{"ate=15/12/2026"}, "01/12/2026 a 15/12/2026"},
        {{"de=31/12/2026", "ate=1/12/2026"}, "01/12/2026 a 31/12/2026"},
    };
    for (const auto& [parametros, periodo] : casos)
        EXPECT_EQ(Pergunta(endereco, "sangrias", parametros).textos.section(u'\n', 0, 0), periodo);
    // November has no 31st, and 1/12 lacks its year. Neither may be bent into some nearby date.
    for (const char* engano : {"31/11/2026", "1/12"}) {
        // psql is run directly here because the exit code and the error output matter: a refused
        // date must end the script with a single line that quotes what was typed, and not with a
        // trail of errors from later statements.
        const Execucao recusada = Executa(
            "psql", {"-v", QString("de=") + engano, "-f", DoManual("manual/perguntas/vendas.sql"), endereco.nome});
        EXPECT_NE(recusada.codigo, 0);
        EXPECT_EQ(recusada.erros.count(u'\n'), 1);
        EXPECT_THAT(recusada.erros, Contem(engano + QString("\" não é um dia.")));
    }
}

TEST_F(Perguntas, AnswerWithoutDatesForThePeriodThatThePageNames)
{
    // The page's wording for the period, and the dates it must mean on 5 March. Counted periods
    // include today: 7 dias runs from 27 February, two days of February and five of March, and 30
    // dias from 4 February, 25 and five. The last working day is Thursday the 4th, as the 5th is a
    // Friday.
    const std::map<QString, const char*> periodos{{"mês passado", "01/02/2027 a 28/02/2027"},
                                                  {"o fim do mês passado", "01/02/2027 a 28/02/2027"},
                                                  {"7 dias", "27/02/2027 a 05/03/2027"},
                                                  {"as vendas de 30 dias", "04/02/2027 a 05/03/2027"},
                                                  {"um ano", "06/03/2026 a 05/03/2027"},
                                                  {"amanhã", "06/03/2027 a 06/03/2027"},
                                                  {"desde o último dia útil", "04/03/2027 a 05/03/2027"}};
    // Matches a table row whose link text and target are the same file, which \1 enforces, and
    // takes the question's name and the cell after it.
    static const QRegularExpression linha(R"(\| \[([\w-]+)\.sql\]\(perguntas/\1\.sql\) \| ([^|]+) \|)");
    static const QRegularExpression periodo(R"(^\d\d/\d\d/\d{4} a )");
    // Starts with every question and loses each one found in the table. What is left at the end
    // has no row on the page.
    QStringList faltam = PerguntasDoManual();
    faltam.removeOne("nao-conta"); // It stands below others.
    for (const auto& achada : linha.globalMatch(QString::fromUtf8(LeArquivo(DoManual("manual/perguntas.md"))))) {
        const QString pergunta = achada.captured(1), semDatas = achada.captured(2);
        faltam.removeOne(pergunta);
        // Every question gets both parameters, as some cannot answer without a supplier or a
        // customer.
        const QString textos = Pergunta(endereco, pergunta, {"fornecedor=7", "cliente=1"}).textos;
        // A question about the present has no period, so its text must not begin with one. For the
        // rest, contains() comes first so that wording unknown to the map fails the check instead
        // of making at() throw.
        if (semDatas.startsWith("agora"))
            EXPECT_FALSE(textos.contains(periodo)) << pergunta.toStdString();
        else
            EXPECT_TRUE(periodos.contains(semDatas) && textos.startsWith(periodos.at(semDatas)))
                << pergunta.toStdString();
    }
    EXPECT_THAT(faltam, testing::IsEmpty());
}

TEST(PerguntasDoManual, EachThatAnotherPageNamesIsThere)
{
    // Finds a link to the page followed by quoted names, as in: perguntas.md) "vendas", "lucro" e
    // "simples". A repeated group keeps only its last capture, so the names are taken from the
    // whole match by the second expression.
    static const QRegularExpression citacao(R"re(perguntas\.md\)\s+"[\w-]+"(, "[\w-]+")*(\s+e\s+"[\w-]+")?)re");
    static const QRegularExpression nome(R"re("([\w-]+)")re");
    int citadas = 0;
    for (const QString& pagina : ListaArquivos(DoManual("manual"), "*.md", Subpastas::Sim)) {
        for (const auto& citada : citacao.globalMatch(QString::fromUtf8(LeArquivo(pagina)))) {
            for (const auto& pergunta : nome.globalMatch(citada.captured())) {
                EXPECT_THAT(PerguntasDoManual(), testing::Contains(pergunta.captured(1))) << pagina.toStdString();
                ++citadas;
            }
        }
    }
    // Without this floor the test would pass with nothing checked if the pages changed their way
    // of citing.
    EXPECT_GT(citadas, 20);
}

/// Five orders of February: one open, one billed whose NF-e is of March, one late, a gift, and one that was closed
/// before its delivery. Of the billed one a company sends half back, with an NF-e of its own.
TEST_F(Perguntas, AnOrderCountsOnceAndWhatIsMissingIsNamed)
{
    // The temporary table feeds the sale, the order and the stock movement of each order, so the
    // three agree. Their values are 100, 60, 20, 40 and 30, being quantity times price. Only the
    // first row needs the word date, since the strings below take the type of its column. Order 72
    // is billed, with its NF-e dated 1 March; 73 was due on the 4th; 75 was closed and paid on the
    // 4th, though its delivery is on the 6th. Purchase 601 is the customer's return of one of the
    // two units of 72.
    banco.executaRoteiro(R"(
        CREATE TEMP TABLE p (codigo, dia, posicao, tipo, entrega, entrada, status, produto, quant, unitario, custo) AS VALUES
            (71, date '2027-02-20', 'A', 'F', date '2027-03-06', 40, date '2027-02-20', 1, 10, 10, 6.25),
            (72,      '2027-02-25', 'V', 'F',      '2027-03-01', 0,       '2027-03-01', 3, 2,  30, 18.75),
            (73,      '2027-02-26', 'A', 'F',      '2027-03-04', 0,       '2027-02-26', 2, 1,  20, 12.50),
            (74,      '2027-02-28', 'F', 'B',      '2027-02-28', 0,       '2027-02-28', 1, 4,  10, 6.25),
            (75,      '2027-02-28', 'F', 'F',      '2027-03-06', 0,       '2027-03-04', 1, 3,  10, 6.25);
        INSERT INTO venda (codigo, codoff, flagvnd, data, resp, valor, codfil)
        SELECT codigo, codigo, 'PE', dia + time '18:30', 4, quant * unitario, 1 FROM p;
        INSERT INTO at_pedido (codigo, posicao, tipo, dtentrega, entrada, dtstatus, funario)
        SELECT codigo, posicao, tipo, entrega, entrada, status, 1 FROM p;
        INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario, custo)
        SELECT produto, 1, dia, 'VE', codigo::text, -quant, unitario, custo FROM p;
        INSERT INTO at_pedpg VALUES (75, 'DN', 30);
        INSERT INTO fc_nf (codigo, numero, emissao) VALUES (1, 1, '2027-03-01 09:00');
        INSERT INTO fc_nfref VALUES (1, 72);
        INSERT INTO compra (codigo, fornec, dtentrada, posicao, pagto, valortot, codfil)
        VALUES (601, 4, '2027-03-02 15:00', 'F', 'V', 30, 1);
        INSERT INTO icompra (codigo, codprod, quant, cfop) VALUES (601, 3, 1, 5411);
        INSERT INTO razaloja (codigo, codfil, data, movto, info, quant, unitario, custo)
        VALUES (3, 1, '2027-03-02 15:00', 'CO', '601', 1, 30, 18.75))");
    // February's sales are 72 and 75, 60 + 30 = 90; the open 71 and 73 make the separate 120, and
    // the gift shows only at cost, 4 x 6.25 = 25. "simples" goes by the NF-e instead, so the 60
    // falls in March, less 30 returned. The return is marked as paid at sight, yet is no bill
    // paid. The second answer of "inventario" holds goods sold but not handed over by the end of
    // February: 10 + 3 of coffee, which are also tomorrow's delivery. Order 71 is not yet due, so
    // it does not lack its charge.
    confere({
        {"vendas", {}, {"1|1|CARLOS MENDES|90.00|0.00|0.00|90.00", "1||TOTAL|90.00|0.00|0.00|90.00"}},
        {"vendas", {}, {"1|2|120.00"}, 1},
        {"vendas", {"ate=hoje"}, {"1|0|SEM VENDEDOR|0.00|0.00|30.00|-30.00", "1||TOTAL|0.00|0.00|30.00|-30.00"}},
        {"lucro", {"ate=hoje"}, {"1|BEBIDAS|-1|-30.00|-11.25||-30.00|-11.25"}},
        {"lucro", {}, {"1|BEBIDAS|2|60.00|22.50||90.00|33.75", "1|ALIMENTOS|3|30.00|11.25||90.00|33.75"}},
        {"lucro", {}, {"1|BRINDES|25.00"}, 1},
        {"simples", {}, {"1|REVENDA|TRIBUTADO|TRIBUTADO|30.00|0.00|30.00|30.00"}},
        {"simples", {"ate=hoje"}, {"1|REVENDA|COM ST|MONOFASICO|60.00|30.00|30.00|30.00"}},
        {"contas-pagas", {"ate=hoje"}, {}, 1},
        {"inventario",
         {},
         {"1|2|AZEITE DE OLIVA BOM SABOR 250ML|1|12.50", "1|1|CAFE TORRADO SERRA AZUL 250G|13|81.25",
          "1|3|CERVEJA ARTESANAL SERRA AZUL 1L|2|37.50"},
         1},
        {"entregas", {}, {"2027-03-06|1|CAFE TORRADO SERRA AZUL 250G|13|2"}},
        {"dinheiro-de-pedidos", {}, {"2027-03-04|1|75|RESTAURANTE SABOR DA TERRA LTDA||FECHAMENTO|30.00"}},
        {"dinheiro-de-pedidos", {"de=20/02/2027"}, {"2027-02-20|1|71|RESTAURANTE SABOR DA TERRA LTDA||ENTRADA|40.00"}},
        {"pedidos-sem-cobranca",
         {},
         {"1|2027-02-25|72|RESTAURANTE SABOR DA TERRA LTDA|FATURADO|60.00",
          "1|2027-02-26|73|RESTAURANTE SABOR DA TERRA LTDA|ABERTO|20.00"}},
        {"clientes", {}, {"4|RESTAURANTE SABOR DA TERRA LTDA|1130001004|2|90.00|2027-02-28"}},
    });
}

TEST_F(Perguntas, OnGoodsTellWhatToBuyAndWhatToMend)
{
    // The shop's own purchase orders are put in position C first, so that only order 12 is
    // pending. Purchases 502 and 503 are both marked V, but 503 also has a bill in pagar; that
    // bill must keep it from being taken as paid on entry. The cut of 100 into 95 loses 5.
    // Products 5 and 10 change price in the same second, which makes them one act of repricing.
    banco.executaRoteiro(R"(
        UPDATE pedido SET posicao = 'C';
        INSERT INTO pedido (codigo, fornec, posicao, codfil) VALUES (12, 7, 'P', 1);
        INSERT INTO ipedido (codigo, codprod, quant, fator) VALUES (12, 2, 5, 12);
        INSERT INTO compra (codigo, fornec, refcia, emissao, dtentrada, posicao, pagto, npedido, valortot, codfil) VALUES
            (501, 7, '55-000000777', '2027-02-24', '2027-03-02 15:00', 'F', 'P', 12, 300, 1),
            (502, 8, '55-000000042', '2027-02-10', '2027-02-28 18:00', 'F', 'V', 0, 126, 1),
            (503, 8, '55-000000043', '2027-02-10', '2027-02-10', 'F', 'V', 0, 50, 1);
        INSERT INTO icompra (codigo, codprod, quant, fator) VALUES (501, 2, 2, 12);
        INSERT INTO pagar (codigo, resp, processo, vencto, valor, valorab) VALUES (1, 8, 503, '2027-04-10', 50, 50);
        -- Five sold on 27 February, and exported two days later. One came back in March.
        INSERT INTO razaloja (codigo, codfil, data, ocorrido, movto, quant, custo) VALUES
            (2, 1, '2027-03-01', '2027-02-27 11:00', 'VE', -5, 12.50), (2, 1, '2027-03-02', NULL, 'DV', 1, 12.50);

        INSERT INTO est_mov_abate (codigo, data, perda, codfil) VALUES (1, '2027-02-15', 5, 1);
        INSERT INTO razaloja (codigo, codfil, data, movto, processo, quant, unitario) VALUES
            (6, 1, '2027-02-15', 'PA', '1', -100, 20), (7, 1, '2027-02-15', 'RA', '1', 95, 20);

        UPDATE estoque SET codncm = '' WHERE codigo = 2;
        UPDATE estoque SET un = 'M2' WHERE codigo = 20;
        UPDATE estoque SET ultvenda = 40, venda = 27, dtultvnd = '2027-03-03 14:05:31', usrultvnd = 1 WHERE codigo IN (5, 10);
        UPDATE ipromoc SET promocv = 5.40, data1 = '2027-03-01', data2 = '2027-03-31 23:59:59' WHERE codprod = 11)");
    // Order 12 asked for 5 x 12 = 60 and received 2 x 12 = 24, so 36 are missing. The supplier's
    // sales are 5 - 1 = 4, but the consignment of February stays at 5: it goes by the day of the
    // sale, not by that of the export, and the return is of March. The loss is 5 x 20 = 100. The
    // two repriced products share one row with the count 2. Margins are on cost: 27.00 over 25
    // gives 8.0, and 27.00 over 31.19 gives -13.4.
    confere({
        {"pedidos-de-compra", {}, {"1|12|DISTRIBUIDORA VALE VERDE LTDA|AZEITE DE OLIVA BOM SABOR 250ML|36"}},
        {"fornecedor", {"fornecedor=7"}, {"1|2|AZEITE DE OLIVA BOM SABOR 250ML|12.50|100|4"}},
        {"consignados", {"fornecedor=7"}, {"2|AZEITE DE OLIVA BOM SABOR 250ML|5|62.50|62.50"}},
        {"notas-recebidas",
         {},
         {"1|2027-02-28|2027-02-10|ALIMENTOS SERRA AZUL S.A.|55-000000042|126.00|126.00|A VISTA|||",
          "1|2027-03-02|2027-02-24|DISTRIBUIDORA VALE VERDE LTDA|55-000000777|300.00|300.00|A PRAZO||2|"}},
        {"contas-pagas", {}, {"1|ALIMENTOS SERRA AZUL S.A.|126.00|126.00"}, 1},
        {"perdas", {}, {"1|QUEIJO MUSSARELA KG|5|100.00"}, 1},
        {"cadastro",
         {},
         {"Múltiplo|20|AZEITONA VERDE IMPORTADA 200G|20057000|01", "NCM|2|AZEITE DE OLIVA BOM SABOR 250ML||01"}},
        {"precos-mudados",
         {},
         {"2027-03-03 14:05:31|HELENA GERENTE|2|CAMISETA BASICA DE ALGODAO, de 40.00 para 27.00"}},
        {"margem",
         {},
         {"10|CAMISETA BASICA DE ALGODAO|31.19|27.00||-13.4",
          "11|CHOCOLATE AO LEITE BOM SABOR 90G|5|5.40|2027-03-31|8.0", "5|LIVRO RECEITAS DA FAZENDA|25|27.00||8.0"}},
        {"leve-mais",
         {},
         {"12|AGUA MINERAL SERRA AZUL 1,5L|1.88|3.00|6|2.70", "12|AGUA MINERAL SERRA AZUL 1,5L|1.88|3.00|12|2.40"}},
    });
    // Left without its supplier, the question answers with how to give one.
    EXPECT_THAT(Pergunta(endereco, "fornecedor").textos, Contem("-v fornecedor="));
}

TEST_F(Perguntas, OnPeopleTellWhoOwesWhat)
{
    // Each table gets rows on both sides of a limit: cheques due today, tomorrow and already
    // returned; a bill paid on the last day of February, one on 1 March and one not paid; a
    // posting in position A and one in C. Customer 2 was born on 29 February, a day that 2027 does
    // not have. Receivable 6 belongs to 11, who is not among the customers expected to owe.
    banco.executaRoteiro(R"(
        UPDATE cliente SET nascimento = '1990-03-07' WHERE codigo = 1;
        UPDATE cliente SET nascimento = '1988-02-29' WHERE codigo = 2;
        INSERT INTO venda (codigo, data, resp, clidep, valor, codfil) VALUES (91, '2027-02-28 20:00', 1, 1, 30, 1);
        INSERT INTO receber (codigo, docto, resp, emissao, vencto, valor, valorab, processo, codfil) VALUES
            (1, 'CC-000001', 1, '2027-02-28 20:00', '2027-03-04', 30, 30, 91, 1),
            (2, 'AV-000002', 1, '2027-02-10', '2027-04-10', 50, 50, NULL, 1),
            (3, 'CH-000101', 2, '2027-02-10', '2027-03-05', 70, 70, NULL, 1),
            (4, 'CH-000102', 2, '2027-02-10', '2027-03-06', 75, 75, NULL, 1),
            (5, 'CH-000103', 2, '2027-01-10', '2027-02-10', 80, 80, NULL, 1),
            (6, 'CT-000001', 11, '2027-02-10', '2027-03-12', 90, 90, NULL, 1);
        INSERT INTO chrec (codreceber, banco, devoluc) VALUES (3, 341, 'N'), (4, 341, 'N'), (5, 341, 'S');
        INSERT INTO credito (codigo, resp, valor, valorab) VALUES (1, 2, 20, 12.50), (2, 2, 7.50, 7.50);
        INSERT INTO movpdv (movto, data, ncaixa, codfil) VALUES
            ('VE', '2027-03-04 20:00', 1, 1), ('VE', '2027-03-02 14:00', 3, 1);
        INSERT INTO sys_pdvlog (codfil, ncaixa, pendente) VALUES (1, 3, '2027-03-02 15:00');
        INSERT INTO pagar (codigo, docto, resp) VALUES (7, 'NF-000007', 7), (8, 'NF-000008', 7), (9, 'NF-000009', 7);
        INSERT INTO pago (codigo, valor, descacres, dtquitado) VALUES
            (7, 30, -1, '2027-02-28'), (8, 30, 0, '2027-03-01'), (9, 30, 0, NULL);
        INSERT INTO gr_placon (codigo, conta, nome) VALUES (6, '3.01.00.00.00', 'VENDAS');
        INSERT INTO gr_arq (codigo, diario, posicao) VALUES (1, '2027-02-28', 'A'), (2, '2027-02-28', 'C');
        INSERT INTO gr_arqi (codigo, conta2, movto, valor) VALUES (1, 6, 'C', 50), (1, 6, 'D', 20), (2, 6, 'C', 7))");
    // Customer 2 owes 70 + 75 + 80 = 225, of which only the 80 is late, because a cheque due today
    // is not. With customer 1's 30 + 50 the total is 305, repeated on each row. Looking one day
    // ahead, "a-receber" stops at 6 March: 80 + 30 + 70 + 75 = 255. The credits left are 12.50 +
    // 7.50, not the amounts first given. The bill of 30 was paid with 1 off, hence 29, and the
    // account shows 50 - 20, without the 7 of the entry in position C.
    confere({
        {"aniversarios", {}, {"07/03|MARIA APARECIDA SOUZA|1130001001"}},
        {"devedores",
         {},
         {"2|JOAO CARLOS PEREIRA|1130001002|225.00|80.00|2027-02-10|305.00",
          "1|MARIA APARECIDA SOUZA|1130001001|80.00|30.00|2027-03-04|305.00"}},
        {"convenio", {"cliente=1"}, {"LUCAS SOUZA|30.00|80.00", "SEM NOME|50.00|80.00"}},
        {"cheques", {}, {"1|2027-03-05|CH-000101|341|||JOAO CARLOS PEREIRA|70.00|70.00"}},
        {"creditos", {}, {"2|JOAO CARLOS PEREIRA|20.00|20.00"}},
        {"a-receber",
         {"dias=1"},
         {"2027-02-10|JOAO CARLOS PEREIRA|CH-000103|80.00|255.00",
          "2027-03-04|MARIA APARECIDA SOUZA|CC-000001|30.00|255.00",
          "2027-03-05|JOAO CARLOS PEREIRA|CH-000101|70.00|255.00",
          "2027-03-06|JOAO CARLOS PEREIRA|CH-000102|75.00|255.00"}},
        {"contas-pagas", {}, {"2027-02-28|DISTRIBUIDORA VALE VERDE LTDA|NF-000007|1|29.00|29.00"}},
        {"contas-gerenciais", {}, {"3.01.00.00.00|VENDAS|30.00"}},
        {"caixas", {}, {"1|1|2027-03-04 20:00:00|", "1|3|2027-03-02 14:00:00|2027-03-02 15:00:00"}},
    });
}
