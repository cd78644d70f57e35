/*
 * Checks how records are listed, searched and chosen, against a test database and against rows
 * already fetched. A FonteDeConsulta, built from a table or from a query result, answers page
 * requests made of a column, a text and an order; the list windows and the code fields are
 * exercised on top of the same kind of search. Tests of a window register a handler with aoAbrir
 * before the call that opens it, since that call returns only once the window closes. Two small
 * forms declared here supply the fields and buttons that the lookup and query screen tests need.
 */
#include "core/forms/FormConsulta.h"

#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormConsultaModulos.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;

namespace {

using Consulta = TesteComLoja;

TEST_F(Consulta, EveryDescribedTableCanBeListedAndSearched)
{
    using namespace Dados;
    for (const TabelaDeDados* tabela : {&tPessoa,
                                        &tClidep,
                                        &tCliEnd,
                                        &tCliSegto,
                                        &tCidades,
                                        &tFiliais,
                                        &tUsers,
                                        &tFunario,
                                        &tRota,
                                        &tEstoque,
                                        &tGrupo,
                                        &tSubgrupo,
                                        &tArtigo,
                                        &tLinha,
                                        &tColecao,
                                        &tLocais,
                                        &tSimilar,
                                        &tTamanho,
                                        &tCor,
                                        &tIndexador,
                                        &tEmbalagem,
                                        &tEstLote,
                                        &tEstLoc,
                                        &tEtiq_Cad,
                                        &tMovint,
                                        &tMovintc,
                                        &tTransest,
                                        &tProducao,
                                        &tConsig,
                                        &tAliquota,
                                        &tPisCof,
                                        &tEstNatRecPisCof,
                                        &tEstGen,
                                        &tPlanoContaContabil,
                                        &tPlanove,
                                        &tVenda,
                                        &tAtPedido,
                                        &tOrcPed,
                                        &tDavpre,
                                        &tDavOp,
                                        &tAt_Romaneio,
                                        &tItemSeTipo,
                                        &tReceber,
                                        &tPagar,
                                        &tCredito,
                                        &tPort,
                                        &tAdmc,
                                        &tChPagB,
                                        &tPlanoDeContas,
                                        &tCentroDeCusto,
                                        &tPedido,
                                        &tCompra,
                                        &tNf}) {
        const FonteDeConsulta fonte = ConsultaDaTabela(banco, *tabela);
        // A source may carry more fields than the table describes, but those extra ones have to be
        // hidden, so the visible count must equal the described columns.
        EXPECT_EQ(std::ranges::count(fonte.campos, true, &DescricaoCampo::visivel), tabela->colunas.size())
            << tabela->nome.toStdString();
        for (const DescricaoCampo& campo : fonte.campos) {
            EXPECT_FALSE(CampoSecreto(campo.nome) || campo.nome == "busca");
            // The text holds a quote and an SQL comment mark, which would break the statement if
            // it were pasted into it. The rows don't matter: the search on each visible column
            // only has to run, whatever the column's type.
            if (campo.visivel)
                fonte.pagina({.coluna = campo.nome, .texto = "1'; --"}, 0, 1);
        }
    }
}

TEST_F(Consulta, AccentsAndPunctuationNeitherHideARowNorMoveItInTheList)
{
    // The stored values get the accents and punctuation, while the searches below are mostly typed
    // without them, so both sides have to be reduced to the same form before they are compared.
    banco.executaRoteiro("UPDATE cliente SET nome = 'ÁUREA JOÃO' WHERE codigo = 3;"
                         "UPDATE cliente SET fone1 = '(11) 3000.1001' WHERE codigo = 4;"
                         "UPDATE at_funario SET nome = 'ÂNGELA' WHERE codigo = 3");
    const auto achados = [&](const TabelaDeDados& tabela, const PedidoDeBusca& pedido) {
        QList<int> codigos;
        for (const Linha& linha : ConsultaDaTabela(banco, tabela).pagina(pedido, 0, 99))
            codigos << linha["codigo"].inteiro();
        return codigos;
    };
    using namespace Dados;
    // The words are matched one by one and in any order: "joao aurea" finds ÁUREA JOÃO.
    EXPECT_EQ(achados(tPessoa, {.coluna = "nome", .texto = "joao aurea"}), QList{3});
    EXPECT_EQ(achados(tPessoa, {.coluna = "cidade", .texto = "sao pau"}).contains(1), true);
    for (const char* fone : {"3000-1001", "11 3000 1001", "(11)30001001"})
        EXPECT_EQ(achados(tPessoa, {.coluna = "fone1", .texto = fone}).contains(4), true) << fone;
    EXPECT_EQ(achados(tFunario, {.coluna = "nome", .texto = "angela"}), QList{3});
    banco.ExecutaSQL("INSERT INTO venda (codigo, data, valor) VALUES (7, '2026-12-30 10:00', 1234.5)");
    // The sale is stored with a time of day, so a typed day has to match the whole day and not
    // midnight. The year may be left out or given with two or four digits, and the slashes may be
    // missing.
    for (const char* data : {"30/12", "3012", "30/12/26", "30/12/2026"})
        EXPECT_EQ(achados(tVenda, {.coluna = "data", .texto = data}), QList{7}) << data;
    // The same amount is understood with a decimal point, with a decimal comma, and with a point
    // for the thousands.
    for (const char* valor : {"1234.50", "1.234,50", "1234,5"})
        EXPECT_EQ(achados(tVenda, {.coluna = "valor", .texto = valor}), QList{7}) << valor;
    // With no text the rows come sorted by name, and ÂNGELA must sort as ANGELA. A plain byte
    // order would put the accented letter after Z.
    EXPECT_EQ(achados(tFunario, {.coluna = "nome"}).first(), 3);
    for (const char* ordem : {"", "nome"})
        EXPECT_LT(achados(tPessoa, {.coluna = "nome", .ordem = ordem}).indexOf(3), 2) << ordem;
}

TEST_F(Consulta, WhoeverHasExactlyTheNameTypedComesFirst)
{
    // 107 and 110 are the same name once accents are ignored. 108 has a word in between and 109
    // one in front, so those two contain the words typed without being exactly that name.
    banco.executaRoteiro("INSERT INTO cliente (codigo, nome) VALUES (107, 'MARIA JOSÉ SILVA'),"
                         "(108, 'MARIA JOSE DA SILVA'), (109, 'ANA MARIA JOSE SILVA'), (110, 'MARIA JOSE SILVA')");
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
    // The accent and the doubled space in the search must not stop 107 from counting as an exact
    // match, which is why a bare Enter takes it.
    EXPECT_EQ(EscolheRegistro(Dados::tPessoa, {.pesquisa = "maria josé  silva"}).value()["codigo"].inteiro(), 107);

    const auto lidos = [&](PedidoDeBusca pedido, int porPagina) {
        pedido.texto = "maria jose silva";
        QList<int> codigos;
        const auto fonte = ConsultaDaTabela(banco, Dados::tPessoa, "codigo > 100");
        // The next page starts at the number of rows read so far, and an empty page ends the loop.
        // This gives each row once only if the order is total: rows that tie could otherwise
        // change places between two queries and be repeated or lost.
        for (std::vector<Linha> pagina; !(pagina = fonte.pagina(pedido, int(codigos.size()), porPagina)).empty();)
            for (const Linha& linha : pagina)
                codigos << linha["codigo"].inteiro();
        return codigos;
    };
    // Exact names come first (107, 110), the others follow by name (109 ANA, 108 MARIA JOSE DA).
    // The page size must not alter that, from one row at a time up to the largest int, which asks
    // for everything at once.
    for (const int porPagina : {1, 3, std::numeric_limits<int>::max()})
        EXPECT_THAT(lidos({.coluna = "nome"}, porPagina), ElementsAre(107, 110, 109, 108)) << porPagina;
    // An order asked for explicitly replaces the ranking, so the rows are purely alphabetical and
    // the exact names fall to the end.
    EXPECT_THAT(lidos({.coluna = "nome", .ordem = "nome"}, 3), ElementsAre(109, 108, 107, 110));
}

TEST_F(Consulta, EnterRightAfterTypingTakesTheOnlyRowAndOtherwiseShowsThem)
{
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("pereira\n"); });
    EXPECT_EQ(EscolheRegistro(Dados::tPessoa).value()["codigo"].inteiro(), 2);

    tela::aoAbrir<TFormConsulta>([](auto&) {
        // Several products match, so this Enter only shows them. Down then moves from the first
        // row to the second, and the next Enter takes it, which is why the expected name is read
        // with OFFSET 1.
        tela::digita("serra\n");
        EXPECT_GT(tela::linhas("dbGrid").size(), 1);
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
    });
    EXPECT_EQ(
        EscolheRegistro(Dados::tEstoque).value()["nome"].texto(),
        linhas("SELECT nome FROM estoque WHERE nome LIKE '%SERRA%' ORDER BY nome, codigo OFFSET 1 LIMIT 1").first());
}

TEST_F(Consulta, ATypedCodeIsTakenOnlyWithinTheFilterAndOtherwiseTheListOpens)
{
    TAlignEdit codigo;
    TVisor relacao;
    const auto busca = [&](const QString& digitado) {
        codigo.setText(digitado);
        // The keys name the columns and the values the fields that receive them. TPCAD goes to a
        // display field, so what comes back is its description (Fornecedor) and not the stored
        // letter.
        SQL_Browser(Dados::tPessoa, {{"CODIGO", &codigo}, {"TPCAD", &relacao}},
                    {.filtro = Sql("cliente.tpcad IN ($1, $2)", {"F", "B"}), .cadastro = [] { return 8; }});
        return codigo.text() + u'|' + relacao.text();
    };
    EXPECT_EQ(busca("7"), "7|Fornecedor");

    // In turn: a code that exists but lies outside the filter, nothing, a text that merely starts
    // with a valid code, and a number too large for a 32-bit int. None may be taken directly. The
    // display still holds "Fornecedor" from the call above, so "|" also proves that giving up
    // empties both fields.
    for (const char* desconhecido : {"1", "", "7 OR true", "99999999999"}) {
        tela::aoAbrir<TFormConsulta>([](auto&) {
            // Both rows that pass the filter are listed, so the text that was refused as a code is
            // not used to narrow the list.
            EXPECT_EQ(tela::linhas("dbGrid").size(), 2);
            tela::tecla(Qt::Key_Escape);
        });
        EXPECT_EQ(busca(desconhecido), "|");
    }

    // F5 runs the cadastro callback, and the code it returns, 8, is then loaded as if it had been
    // chosen from the list.
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_F5); });
    EXPECT_EQ(busca(""), "8|Fabricante");
}

// Has one code field for each way of being left: edtResp is looked up whenever it is left,
// edtOpcional only when it holds a positive number, and edtPedido has no lookup. The member
// initialisers run before the constructor's body, so the fields exist by the time the layout uses
// them.
class TFormDoCliente : public TFormConfRelat2 {
public:
    TFormDoCliente()
        : TFormConfRelat2("Débito")
    {
        monta({EmLinha({{"Cliente:", edtResp}, {"Filial:", edtOpcional}, {"Pedido:", edtPedido}})});
        aoSair(edtResp, [this] { SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}}); });
        aoSair(edtOpcional, [this] {
            if (edtOpcional->inteiro() > 0)
                SQL_Browser(Dados::tFiliais, {{"codigo", edtOpcional}});
        });
        botao("btnF5", "Incluir", [this] { incluido = edtResp->inteiro(); });
    }

    // Stays at -1 until F5 runs, which tells "never pressed" from "pressed with an empty field".
    int incluido = -1;

private:
    void ProcessarRelat() override { conclui(); }

    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TEditCodigo* edtOpcional = cria<TEditCodigo>("edtOpcional");
    TEditCodigo* edtPedido = cria<TEditCodigo>("edtPedido");
};

TEST_F(Consulta, ANameTypedForACodeFindsWhoWasMeantAndNobodyElse)
{
    TFormDoCliente form;
    tela::mostra(form);
    const auto naLista = [](const QStringList& achados, const QString& teclas) {
        // Captured by value, because the handler runs after naLista has returned and its arguments
        // are gone.
        tela::aoAbrir<TFormConsulta>([=](auto&) {
            EXPECT_EQ(tela::linhas("dbGrid").size(), achados.size());
            for (const QString& nome : achados)
                EXPECT_THAT(tela::linhas("dbGrid"), testing::Contains(Contem(nome)));
            tela::digita(teclas);
            // On an empty list the Enters choose nothing and leave the window open, so Escape has
            // to close it.
            if (achados.isEmpty())
                tela::tecla(Qt::Key_Escape);
        });
    };
    naLista({"MARIA APARECIDA SOUZA"}, "\n");
    tela::digita("maria aparecida\n");
    // Joins the code filled in with the focused field's name: client 1 was found and the focus
    // moved on.
    EXPECT_EQ(tela::texto("edtResp") + tela::foco(), "1edtOpcional");

    // The keys that confirm look it up first, whoever stood there before.
    naLista({"JOAO CARLOS PEREIRA"}, "\n");
    tela::preenche("edtResp", "pereira");
    // F5 is pressed while the name is still being typed. Its handler reads 2 only if the field is
    // looked up first; the earlier 1 or a 0 would mean that the button ran too soon.
    tela::tecla(Qt::Key_F5);
    EXPECT_EQ(form.incluido, 2);

    // Neither Enter takes anybody from a list without rows.
    for (const char* desconhecido : {"ninguem\n", "4711\n", "1 1/2\n"}) {
        naLista({}, "\n\n");
        tela::preenche("edtResp", desconhecido);
        EXPECT_EQ(tela::texto("edtResp"), "") << desconhecido;
    }

    // A name counts as 0 here, so the exit handler skips its lookup. The text must not stay behind
    // as if it were a code: the field asks for one and keeps the focus.
    tela::preenche("edtOpcional", "matriz\n");
    EXPECT_TRUE(operador.viu("Informe o código."));
    EXPECT_EQ(tela::foco(), "edtOpcional");
    // The refused text is cleared first, since with it in place the field would not let the focus
    // go to edtPedido.
    tela::preenche("edtOpcional", "");
    tela::preenche("edtPedido", "12");
    tela::digita("abc");
    EXPECT_EQ(tela::texto("edtPedido"), "12") << "nothing looks it up";
}

TEST_F(Consulta, ATradeNameTypedForACodeIsFoundWithTheKeyThatTheEmptyListNames)
{
    banco.ExecutaSQL("UPDATE cliente SET fantasia = 'PADARIA CENTRAL' WHERE codigo = 4");
    TFormDoCliente form;
    tela::mostra(form);
    tela::aoAbrir<TFormConsulta>([](TFormConsulta& lista) {
        // The list opens on Nome, where nothing matches, and the bar names the keys that widen the
        // search. F2 below changes the column and keeps the typed text, so the trade name is found
        // and Enter takes it.
        EXPECT_EQ(tela::texto("BarraStatus"),
                  "Registro não encontrado em Nome. F2 muda o campo. F4 acrescenta outros.");
        tela::fotografa(lista, "lista-sem-registros");
        tela::tecla(Qt::Key_F2);
        tela::digita("\n");
    });
    tela::preenche("edtResp", "padaria central\n");
    EXPECT_EQ(tela::texto("edtResp"), "4");

    tela::aoAbrir<TFormConsulta>([](auto&) {
        // The filter itself admits no row, so no other column could help and the message leaves
        // the keys out.
        EXPECT_EQ(tela::texto("BarraStatus"), "Registro não encontrado.");
        tela::tecla(Qt::Key_Escape);
    });
    EXPECT_FALSE(EscolheRegistro(Dados::tPessoa, {.filtro = "false"}));
}

TEST_F(Consulta, ADayTypedInAListOfSalesFindsNoOther)
{
    const Resultado vendas = banco.AbreSQL("SELECT unnest(ARRAY['2027-01-05 16:20', '2026-12-05 10:00',"
                                           " '2026-12-31 12:40']::timestamp[]) AS data");
    const FonteDeConsulta fonte = ConsultaDoResultado(vendas, DescreveCampos(vendas, "venda"));
    // Each text is paired with the days it must find. "5/1" is 5 January and not 5 December;
    // "26/12" finds nothing although 2026-12 contains those digits; "5/1/26" fails because that
    // row is from 2027. "12/26" is read as month and year, and "16:2" matches the start of 16:20.
    const std::pair<const char*, QString> casos[] = {
        {"5/1", "05/01"},        {"05/01/27", "05/01"},    {"0512", "05/12"},  {"26/12", ""},    {"5/1/26", ""},
        {"2026", "05/12 31/12"}, {"12/26", "05/12 31/12"}, {"10:00", "05/12"}, {"16:2", "05/01"}};
    for (const auto& [digitado, dias] : casos) {
        QStringList achados;
        for (const Linha& linha : fonte.pagina({.coluna = "data", .texto = digitado}, 0, 9))
            achados << linha["data"].dataHora().toString("dd/MM");
        EXPECT_EQ(achados.join(u' '), dias) << digitado;
    }
}

TEST_F(Consulta, ASaleWhoseWholeNumberWasTypedIsListedBeforeThoseThatOnlyHaveItsDigits)
{
    const Resultado vendas = banco.AbreSQL("SELECT unnest(ARRAY[11205, 2120, NULL, 1205, 120]) AS codoff");
    const FonteDeConsulta fonte = ConsultaDoResultado(vendas, DescreveCampos(vendas));
    // Only the first pair is written out, as it fixes the element type that the braces after it
    // convert to. "120" finds 120 and then 1205, but not 11205 or 2120, where the digits come
    // later; the longer "1205" does reach 11205, listed after the exact number. An empty text
    // keeps the query's own order, and the NULL reads as 0.
    for (const auto& [digitado, achadas] : {std::pair("120", QList{120, 1205}),
                                            {"1205", {1205, 11205}},
                                            {"2120", {2120}},
                                            {"", {11205, 2120, 0, 1205, 120}}}) {
        QList<int> numeros;
        for (const Linha& linha : fonte.pagina({.coluna = "codoff", .texto = digitado}, 0, 9))
            numeros << linha["codoff"].inteiro();
        EXPECT_EQ(numeros, achadas) << digitado;
    }
}

TEST_F(Consulta, AListWhoseSecondColumnIsALetterIsSearchedByItsNumber)
{
    // Both rows have the same letter, so only a search by number can tell 5 from 4.
    banco.ExecutaSQL("INSERT INTO at_rneio (codigo, posicao) VALUES (4, 'A'), (5, 'A')");
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("5\n"); });
    EXPECT_EQ(EscolheRegistro(Dados::tAt_Romaneio).value()["codigo"].inteiro(), 5);
}

TEST_F(Consulta, AListIsOpenedOnAColumnEvenWhereItDoesNotShow)
{
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("\n"); });
    // The phone column is not among those the list shows, yet the search must still run on it and
    // find client 2.
    EXPECT_EQ(
        EscolheRegistro(Dados::tPessoa, {.pesquisa = "(11) 3000-1002", .coluna = "fone1"}).value()["codigo"].inteiro(),
        2);
}

TEST_F(Consulta, ALongListIsReadAsTheOperatorGoesDownIt)
{
    // Adds 500 rows, coded 100 to 599. With three digits in each name, sorting by name and by code
    // gives the same order, so 599 is the last row.
    banco.ExecutaSQL(
        "INSERT INTO artigo SELECT n, 'ARTIGO ' || lpad(n::text, 3, '0') FROM generate_series(100, 599) n");
    const Sql novos = "codigo >= 100";
    tela::aoAbrir<TFormConsulta>([](auto&) {
        // Only the first 200 rows are read on opening. Sixty page keys pass the end as long as
        // each moves nine rows or more, and reaching 599 proves that the later pages were loaded
        // on the way.
        EXPECT_EQ(tela::linhas("dbGrid").size(), 200);
        for (int vez = 0; vez < 60; ++vez)
            tela::tecla(Qt::Key_PageDown);
        tela::digita("\n");
    });
    EXPECT_EQ(EscolheRegistro(Dados::tArtigo, {.filtro = novos}).value()["codigo"].inteiro(), 599);

    // F8 takes the whole result and not just the rows read so far: 500 come back although the grid
    // starts with 200.
    tela::aoAbrir<TFormConsulta>([](auto&) { tela::tecla(Qt::Key_F8); });
    EXPECT_EQ(EscolheRegistros(Dados::tArtigo, novos).size(), 500U);
}

TEST_F(Consulta, EachUserKeepsTheirColumnsAndRowsTakeTheFirstColourRuleTheyMeet)
{
    // The rules are tried in order of seq: a price of 30,00 or more gives red, otherwise a unit
    // other than kg gives green. Product 7 meets neither and so gets an invalid colour, meaning
    // none.
    banco.ExecutaSQL(R"(INSERT INTO confcor (tabela, seq, campo, operador, valor, cor)
        VALUES ('ESTOQUE', 1, 'venda', '>=', '30,00', '#b42318'), ('ESTOQUE', 2, 'un', '<>', 'kg', '#067647'))");
    const auto cor = [&](const char* produto) {
        return AplicaCorCondicional(CarregaCorCondicional(banco, "estoque"),
                                    *PesquisaRegistro(banco, Dados::tEstoque, "codigo", produto));
    };
    EXPECT_EQ(cor("3"), Cores::vermelho);
    EXPECT_EQ(cor("1"), Cores::verde);
    EXPECT_FALSE(cor("7").isValid());

    const auto colunas = [] {
        // The handler fills this in while EscolheRegistro blocks, so it is set by the time it is
        // returned. Escape closes the list without a choice.
        qsizetype quantas = 0;
        tela::aoAbrir<TFormConsulta>([&](auto&) {
            quantas = tela::controle<GradeBase>("dbGrid").colunasVisiveis().size();
            tela::tecla(Qt::Key_Escape);
        });
        EscolheRegistro(Dados::tEstoque);
        return quantas;
    };
    tela::aoAbrir<TFormConsulta>([](auto&) {
        // Registered inside the outer handler and before F4, because the column window opens on
        // top of the list. The space unticks the first column and F7 keeps the change.
        tela::aoAbrir<TFormConsultaDispFields>([](auto&) {
            tela::digita(" ");
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F4);
        tela::tecla(Qt::Key_Escape);
    });
    EscolheRegistro(Dados::tEstoque);
    EXPECT_EQ(colunas(), 5);
    // The first user is left with 5 columns. Another user must still see all 6, so the choice is
    // stored per user.
    entraComo(1);
    EXPECT_EQ(colunas(), 6);
}

TEST_F(Consulta, TheRowsOfAQueryAreSearchedAsTheyShow)
{
    const Resultado movimentos = banco.AbreSQL(
        "SELECT * FROM (VALUES (1, 'BL'), (2, 'VE-'), (3, 'EN-'), (4, 'VED'), (5, 'QQ-')) AS m(codigo, movto)");
    tela::aoAbrir<TFormConsulta>([](auto&) {
        // The grid shows a description for each movement code. A trailing "-" marks a
        // cancellation, except that EN- has a wording of its own, and an unknown code such as QQ-
        // still comes out readable.
        EXPECT_THAT(tela::linhas("dbGrid"),
                    ElementsAre("1|Balanço", "2|Cnc. Venda", "3|Baixa de Encomenda", "4|Dev.Venda", "5|Cnc. QQ"));
        tela::tecla(Qt::Key_Down);
        tela::digita("\n");
    });
    // The row handed back keeps the stored code; only the grid shows the description.
    EXPECT_EQ(MostraConsulta(movimentos, "Movimentos", "razaloja").value()["movto"].texto(), "VE-");

    tela::aoAbrir<TFormConsulta>([](auto&) { tela::digita("pao\n"); });
    EXPECT_EQ(MostraConsulta(banco.AbreSQL("SELECT * FROM (VALUES (1, 'ÓLEO'), (2, 'PÃO')) AS p(codigo, nome)"))
                  .value()["codigo"]
                  .inteiro(),
              2);

    const Resultado vendas = banco.AbreSQL("SELECT timestamp '2026-12-30 10:00' AS data");
    const FonteDeConsulta fonte = ConsultaDoResultado(vendas, DescreveCampos(vendas, "venda"));
    for (const char* data : {"30/12", "30/12/26", "30/12/2026"})
        EXPECT_EQ(fonte.pagina({.coluna = "data", .texto = data}, 0, 9).size(), 1) << data;
    EXPECT_TRUE(fonte.pagina({.coluna = "data", .texto = "30/12/25"}, 0, 9).empty());

    // The small variant opens as a plain TFormPadrao, so the handler is registered for that type.
    // Escape returns no row.
    tela::aoAbrir<TFormPadrao>([](auto&) { tela::tecla(Qt::Key_Escape); });
    EXPECT_FALSE(MostraConsultaPequena(movimentos));
}

// A query screen with two filters, a total on the price column and a button that works on the
// current row. The button raises that row's price by 100 and runs the query again; since the query
// sorts by price, the row changes its place, which is what the refresh test relies on.
class TFormConsultaDeTeste : public TFormConsultaModulos {
public:
    TFormConsultaDeTeste()
        : TFormConsultaModulos("Consulta de Produtos", "estoque")
    {
        montaFiltros({EmLinha({{"Até o código:", edtAte}, {"Descrição:", cria<TAlignEdit>("edtNome")}})});
        camposTotalizados = {"VENDA"};
        botaoDaLinha("btnF4", "Reajustar", [this](const Linha& linha) {
            BancoCentral().ExecutaSQL("UPDATE estoque SET venda = venda + 100 WHERE codigo = $1",
                                      {linha["codigo"].inteiro()});
            refreshInterno();
        });
    }

private:
    void btnPesquisarClick() override
    {
        ConsultaSQL({"SELECT codigo, nome, situacao, venda FROM estoque WHERE codigo <= $1 ORDER BY venda",
                     {edtAte->inteiro()}});
    }

    TEditCodigo* edtAte = cria<TEditCodigo>("edtAte");
};

TEST_F(Consulta, AQueryScreenRefreshesOnTheSameRowPrintsAndGoesBackToItsFilters)
{
    TFormConsultaDeTeste form;
    tela::mostra(form);
    // The code filter is still empty and counts as 0, so no product qualifies.
    tela::tecla(Qt::CTRL | Qt::Key_F);
    EXPECT_TRUE(operador.viu("Registro não encontrado."));

    // The first two Enters pass through the two filters and the third runs the search.
    tela::digita("3\n\n\n");
    EXPECT_EQ(tela::texto("BarraStatus"), "3 Registro(s).");
    tela::tecla(Qt::Key_F4);
    // The raised product was the cheapest, so it moves from the first row to the last. The cursor
    // follows the record and not the position: index 2, with its price gone from 10,00 to 110,00.
    EXPECT_EQ(tela::controle<GradeBase>("dbGrid").indiceAtual(), 2);
    EXPECT_THAT(tela::linhas("dbGrid").last(), Contem("|Ativo|110,00"));

    tela::tecla(Qt::CTRL | Qt::Key_P);
    // The printed total is 160,00: the raised 110,00 plus 50,00 for the other two.
    EXPECT_THAT(impressos.texto(), Contem("160,00"));
    tela::fotografa(form, "TFormConsultaModulos");

    // The first Escape only returns to the filters. Ctrl+U then replaces the 9 just typed with the
    // 3 of the last search, and the next Escape closes the screen.
    tela::tecla(Qt::Key_Escape);
    tela::digita("9");
    tela::tecla(Qt::CTRL | Qt::Key_U);
    EXPECT_EQ(tela::texto("edtAte"), "3");
    tela::tecla(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());
}

} // namespace
