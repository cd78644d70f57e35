/*
 * Checks the sales list query that qryPesq builds from a FiltroDeVendas by running it against the
 * test database. The tests write sales with gravaVenda, bend their rows with SQL and read the
 * answer back through codigos, as sale codes, or tabela, as one string per row with its columns
 * joined by '|'. Configuration is part of the input too: it changes which filters FiltrosDasVendas
 * offers and what the query returns, so it is written before the call it should affect.
 */
#include "core/Configuracao.h"
#include "core/Pesquisa.h"
#include "platform/Relogio.h"
#include "sales_list/support/TesteComVendas.h"

using testing::ElementsAre;

using VendasListadas = TesteComVendas;

TEST_F(VendasListadas, EachFilterFindsItsSaleOnceWithItsOwnTotals)
{
    gravaVenda(1);
    gravaVenda(2);
    gravaVenda(3);
    // Sale 1 has two of everything that could repeat its row; sale 3 has no goods.
    banco.executaRoteiro(R"(
        DELETE FROM razaloja WHERE processo = '3' OR (processo = '2' AND codigo = 3);
        UPDATE venda SET resp = 1, clidep = 1, nfce_num = 71, nfce_ser = 4 WHERE codigo = 1;
        UPDATE venda SET valor = 15 WHERE codigo = 2;
        UPDATE cliente SET segto = codigo + 30;
        INSERT INTO at_pedido (codigo, funario, planove, reptante, itemse) VALUES (1, 3, 2, 10, 6);
        INSERT INTO movpdv (movto, processo, especie, valor, ncaixa, coduser)
        VALUES ('VE', 1, 'CT', 50, 7, 1), ('RE', 1, 'DN', 90, 8, 2);
        INSERT INTO davpre (codigo, codoff, nvenda, itemse) VALUES (1, 21, 1, 5), (2, 22, 1, 6);
        INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (5, 900, 1), (5, 901, 1);
        INSERT INTO fc_nf (codigo, numero, posicao) VALUES (1, 11, 'F'), (2, 12, 'F'), (3, 13, 'C');
        INSERT INTO fc_nfref (codnf, codvnd) VALUES (1, 1), (2, 1), (3, 1))");
    // Sale 3 drops out because a sale without rows in razaloja is not listed.
    EXPECT_THAT(codigos(deHoje()), ElementsAre(1, 2));

    for (const char* chave : {"Ecf_Vendor", "Ecf_PlanoVeAtivo", "AtPedInfoRep", "Servico"})
        GravaConfig(chave, "TRUE");
    GravaConfig("ServCtrl", "1");
    // Built after the configuration above, since filters such as Vendedor are offered only when it
    // enables them.
    const FiltrosDeLista filtros = FiltrosDasVendas();
    // Sale 1 answers to four numbers: its code 1, its own 501, the coupon's 900 and the NFC-e's
    // 71. The value range runs from 20 to 45 and includes its upper end: sale 1 charged 45, sale 2
    // only 15.
    const std::pair<QString, int> casos[] = {{"Cliente", 1},
                                             {"Dependente", 1},
                                             {"Nº Venda", 1},
                                             {"Nº Venda", 501},
                                             {"Nº Venda", 900},
                                             {"Nº Venda", 71},
                                             {"Faixa de Valores", 0},
                                             {"Operador", 1},
                                             {"Mercadoria", 3},
                                             {"ECF", 5},
                                             {"Caixa", 7},
                                             {"Dav", 22},
                                             {"Vendedor", 3},
                                             {"Plano de Venda", 2},
                                             {"Representante", 10},
                                             {"Veículos", 6},
                                             {"Veículos", 5},
                                             {"Série", 4},
                                             {"Segmento", 31},
                                             {"Segmento(Representante)", 40}};
    for (const auto& [titulo, codigo] : casos) {
        const FiltroEscolhido escolhido{
            *std::ranges::find(filtros, titulo, &FiltroDeLista::titulo), codigo, {}, 20, 45};
        const FiltroDeVendas filtro{.inicio = Hoje(), .fim = Hoje(), .escolhido = escolhido};
        // Goods are 2 x 10 + 30 = 50, less 5 is 45; a join that repeated the sale for its second
        // coupon or note would spoil these sums or give two rows. CT is shown though the 'RE'
        // movement has 90 in DN, and 12 is the higher of the two notes in position 'F'.
        EXPECT_THAT(tabela("SELECT codoff, modelo, especie, nf, valor, descacres::int, valortot::int FROM ("
                           + qryPesq(filtro) + ") l"),
                    ElementsAre("900|2D|CT|12|50.00|-5|45"))
            << titulo.toStdString();
    }

    // Item 4 is on no sale, so the filter's restriction leaves 5 and 6 to choose from.
    banco.ExecutaSQL("INSERT INTO itemse (codigo) VALUES (4), (5), (6)");
    const FiltroDeLista& deVeiculo = *std::ranges::find(filtros, "Veículos", &FiltroDeLista::titulo);
    EXPECT_EQ(ConsultaDaTabela(banco, *deVeiculo.tabela, deVeiculo.restricao).pagina({}, 0, 9).size(), 2)
        << "only those that were served";

    // With this on, the sale's own 501 replaces the coupon's 900.
    GravaConfig("EcfInformarNumInterno", "TRUE");
    EXPECT_THAT(tabela("SELECT codoff FROM (" + qryPesq(deHoje()) + ") l ORDER BY 1"), ElementsAre("501", "502"));
}

TEST_F(VendasListadas, TheValueAddsUpTheCentsOfEachLine)
{
    // Half a kilo at 1,33 is 0,67.
    gravaVenda(1);
    // Goods sold have a negative quant. Both lines round 0.665 up to 0.67 before they are added,
    // giving 1.34; adding first would give 1.33.
    banco.ExecutaSQL("UPDATE razaloja SET quant = -0.5, unitario = 1.33, descacres = 0");
    EXPECT_THAT(tabela("SELECT valor FROM (" + qryPesq(deHoje()) + ") l"), ElementsAre("1.34"));
}

TEST_F(VendasListadas, ASaleIsNamedAfterItsLargestPayment)
{
    gravaVenda(1);
    // Payments of one kind are summed before they are compared: CC 20 + 20 beats DN 30. A negative
    // TR is set against DN, so 30 - 30 leaves CT 10 as the largest, and a tie of 30 to 30 goes to
    // DN.
    const std::pair<const char*, const char*> casos[] = {
        {"('CT', 25), ('DN', 5)", "CT"},
        {"('CH', 50), ('TR', -20)", "CH"},
        {"('CT', 10), ('DN', 30), ('TR', -30)", "CT"},
        {"('CC', 20), ('CC', 20), ('DN', 30)", "CC"},
        {"('CT', 30), ('DN', 30)", "DN"},
        {"('NN', 0)", "NN"},
    };
    for (const auto& [linhas, especie] : casos) {
        banco.ExecutaSQL("DELETE FROM movpdv");
        banco.ExecutaSQL(Sql(QString("INSERT INTO movpdv (movto, processo, especie, valor) "
                                     "SELECT 'VE', 1, * FROM (VALUES %1) paga")
                                 .arg(linhas)));
        EXPECT_THAT(tabela("SELECT especie FROM (" + qryPesq(deHoje()) + ") l"), ElementsAre(especie)) << linhas;
    }
}

TEST_F(VendasListadas, PositionsFollowTheSaleAndItsNote)
{
    for (int venda = 1; venda <= 7; ++venda)
        gravaVenda(venda, venda == 7 ? 0 : venda);
    banco.executaRoteiro(R"(
        UPDATE venda SET cancelado = data WHERE codigo = 3;
        UPDATE venda SET nfce_ser = 9 WHERE codigo = 6;
        INSERT INTO eventos_nfce (codvnd, registro, cstat, datahora)
        VALUES (1, 'V', '000', '2020-01-31 23:59:59'), (2, 'V', '150', '2020-02-01'), (3, 'C', '135', NULL),
               (4, 'I', '563', NULL), (6, 'V', '000', NULL))");
    GravaConfig("SeriesForaNFCe", "9");

    using enum PosicaoDaNFCe;
    const QDate hoje = Hoje();
    // Sale 6 is in a series kept out of NFC-e, so the true flag and AProcessar both leave it out,
    // though EmContingencia finds it. Sale 5 has a number but no event and is still to process;
    // sale 7 has no number and is not. The last case goes by the event's time: 23:59:59 is still
    // inside the day, midnight of 1 February is not.
    const std::pair<FiltroDeVendas, QList<int>> casos[] = {
        {{hoje, hoje, {}, PosicaoDaVenda::Canceladas}, {3}},
        {{hoje, hoje, {}, PosicaoDaVenda::Confirmadas, Geral, true}, {1, 2, 4, 5, 7}},
        {{hoje, hoje, {}, {}, EmContingencia}, {1, 6}},
        {{hoje, hoje, {}, {}, Autorizada}, {2}},
        {{hoje, hoje, {}, {}, Cancelada}, {3}},
        {{hoje, hoje, {}, {}, Inutilizada}, {4}},
        {{hoje, hoje, {}, {}, AProcessar}, {1, 5}},
        {{{2020, 1, 31}, {2020, 1, 31}, BaseDoPeriodo::ProcessamentoNFCe}, {1}},
    };
    for (const auto& [filtro, vendas] : casos)
        EXPECT_EQ(codigos(filtro), vendas);
}
