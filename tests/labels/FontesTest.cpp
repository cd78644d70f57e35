/*
 * Checks the rows that DadosDoLayout builds for a label or document from each source letter. The
 * fixture seeds a linked set of records around sale 1 (its order, payments, receivables, DAV and
 * deliveries) beside stock movements, a quotation, a purchase order and a consignment, and mixes
 * in rows that must not show up. Each test changes settings or columns, reads a source again
 * through dados() or DadosDoLayout, and compares chosen columns as joined text. Changes pile up
 * within a test, so the order of its steps matters. The last test sends the same records through
 * the sample layouts and looks at the printed text.
 */
#include "core/Configuracao.h"
#include "labels/Expressao.h"
#include "labels/support/TesteDeEtiquetas.h"
#include "sales/pedido/TabelaDePrecos.h"
#include "stock/PesquisaDeProdutos.h"

namespace {

using testing::AllOf;
using testing::ElementsAre;

/// A record number 1 of each source.
class Fontes : public TesteDeEtiquetas {
protected:
    // The codes are shared on purpose, since the expected values depend on the links: sale 1 has
    // document 900, receipt 77 and DAV 1, whose own number is 55. That is why the invoice source
    // shows 900 while the DAV and delivery sources show 55 and 77.
    Fontes()
    {
        // Several rows are there to be left out or not to multiply others: a second receipt (78)
        // and a second employee on DAV item 1, cancelled items with posicao 'C', a second delivery
        // with its own 9 pieces, the 'TRANSF' and 'RET' stock rows, and a receivable with
        // fprocesso 'F'. Removing one of them weakens a test without making it fail.
        banco.executaRoteiro(R"(
            UPDATE estcod SET obs = 'C/12' WHERE fator = 12;
            INSERT INTO credito (codigo, resp, valor, valorab, codfil) VALUES (1, 1, 20, 12.5, 1);
            INSERT INTO venda (codigo, codoff, data, resp, valor, codfil) VALUES (1, 900, '2026-01-10 15:00', 1, 100, 1);
            INSERT INTO at_pedido (codigo, funario, planove, parcela, entrada) VALUES (1, 2, 3, 3, 10);
            INSERT INTO at_pedpg (codigo, especie, valor) VALUES (1, 'DN', 10), (1, 'CC', 80), (1, 'TK', 10);
            INSERT INTO fc_ecfops (ecfcod, coo, codvnd) VALUES (1, 77, 1), (1, 78, 1);
            INSERT INTO receber (codigo, parcela, resp, vencto, valor, processo, fprocesso, vendor) VALUES
                (1, 1, 1, '2026-02-09', 45, 1, '', 1), (2, 2, 1, '2026-03-11', 35, 1, '', 1),
                (3, 1, 1, '2026-05-01', 7, 1, 'F', 1);
            INSERT INTO davpre (codigo, operacao, codoff, resp, nvenda, ecfcod, ecfcoo, obs, codfil)
            VALUES (1, 'DAV', 55, 1, 1, 1, 77, 'FRAGIL', 1);
            INSERT INTO davpre_i (codigo, seq, codprod, posicao, encomenda) VALUES (1, 1, 1, 'F', 'S'), (1, 2, 2, 'C', '');
            INSERT INTO davpre_if (codigo, seq, funario) VALUES (1, 1, 1), (1, 1, 2);
            INSERT INTO entrega (codigo, davpre, resp, bairro, codfil) VALUES (1, 1, 1, 'LAPA', 1), (2, 1, 1, 'SE', 1);
            INSERT INTO entrega_i (codigo, seq, codprod, grade, cor, lote, qtfonte, qtentregar, qtdevolvida)
            VALUES (1, 1, 1, 2, 2, 1, 10, 2, 1), (1, 2, 2, 0, 0, 0, 10, 0, 0);
            INSERT INTO entrega_p (codigo, seq, qt, posicao) VALUES (1, 1, 3, 'F'), (1, 1, 1, 'A'), (1, 2, 10, 'F'),
                                                                    (2, 1, 9, 'F');
            INSERT INTO movint (codigo, nome) VALUES (901, 'PERDA');
            INSERT INTO movintc (codigo, movint, posicao, vendor, coduser, codfil)
            VALUES (1, 901, 'P', 3, 1, 1), (2, 901, 'A', 3, 1, 1);
            INSERT INTO movint_tmp (codigo, codprod, quant, unitario) VALUES (1, 8, 2, 43.2), (2, 1, 3, 10);
            INSERT INTO at_orcped (codigo, resp, codfil) VALUES (1, 1, 1);
            INSERT INTO at_orcpedi (codigo, seq, codprod, eanemb, unemb, posicao)
            VALUES (1, 1, 8, '17899900000087', 'CX', ''), (1, 2, 2, '', '', ''), (1, 3, 1, '', '', 'C');
            INSERT INTO pedido (codigo, fornec, codfil) VALUES (1, 7, 1);
            INSERT INTO ipedido (codigo, codprod, quant) VALUES (1, 1, 4);
            INSERT INTO at_consig (codigo, resp, codfil) VALUES (1, 1, 1);
            INSERT INTO razaloja (codigo, codfil, movto, processo, quant, unitario, info, unemb, fatorve) VALUES
                (8, 1, 'MI', '1', -24, 3.6, '', 'CX', 12), (8, 1, 'MI', '1', 24, 3.6, 'TRANSF', 'CX', 12),
                (1, 1, 'CS', '1', -2, 10, '', NULL, NULL), (1, 1, 'CS', '1', -3, 10, '', NULL, NULL),
                (8, 1, 'VE', '1', -20, 5, '', 'CX', 10), (2, 1, 'VE', '1', -1, 20, 'RET', NULL, NULL);
            INSERT INTO razaloja_emb (razaloja, eanemb) SELECT chavepri, '17899900000087' FROM razaloja WHERE unemb = 'CX')");
    }

    // Reads a single record; the default layout has no price table and is not in printer language,
    // so a test names only the option it cares about.
    Resultado dados(const QString& fonte, const RegistroDeEtiqueta& registro, const Layout& layout = {})
    {
        return DadosDoLayout(banco, layout, fonte, {registro});
    }

    /// Each row as those columns joined by "|".
    static QStringList valores(const Resultado& dados, const QString& colunas)
    {
        // Columns come out in the order asked for, not in the order of the source, and an empty
        // field still leaves its separator: a product without size and colour gives "21||".
        QStringList linhas;
        for (const Linha& linha : dados) {
            QStringList campos;
            for (const QString& coluna : colunas.split(u' '))
                campos << TextoDoCampo(linha, coluna);
            linhas << campos.join(u'|');
        }
        return linhas;
    }
};

// Stored layouts refer to columns by name, so renaming or dropping one in a source breaks them.
// The test fixes both the names and some values for each source.
TEST_F(Fontes, EverySourceHasTheColumnsThatStoredLayoutsName)
{
    // colunas only has to exist, while conferidas is compared with esperadas, one string for each
    // expected row. A column may be in conferidas alone, as estado is for source C.
    struct Caso {
        QString fonte;
        int codigo;
        QString colunas;
        QString conferidas;
        QStringList esperadas;
    };
    // Shared by the sources that carry the shop's own data. The space at the end matters, because
    // the next names are appended straight to it.
    const QString loja = "estab cnpjEstab enderecoEstab comptoEstab bairroEstab cidadeEstab ufEstab cepEstab foneEstab "
                         "emailEstab inscestEstab fantasiaEstab inscmEstab ";
    const QString produto =
        "codigo nome venda promocv promocdt1 promocdt2 "
        "grade cor eanSistema vendaPromo Fabric_Nome Fornec_Nome Subgrupo_Nome Grupo Grupo_Nome EAN "
        "DESC_LOCAL descArtigo descLinha descColecao DataAtual IndexadorNome IndexadorValor IndexadorPesoL ";
    const Caso casos[] = {
        {"P", 11, produto, "vendapromo ean grupo_nome", {"6,49|7899900000110|ALIMENTOS"}},
        {"B", 1, produto + "situacaoProduto1 valorSituacaoProduto1", "situacaoProduto4 valorSituacaoProduto4", {"0|0"}},
        {"C", 5, "codigo nome endereco cidade", "estado", {"BA"}},
        {"F", 7, "codigo nome endereco estado", "cpfcgc cidade", {"33.444.555/0001-81|BELO HORIZONTE"}},
        {"R",
         2,
         "docto vencto cidade estado",
         "codigo valor nome vendorNome",
         {"2|35|MARIA APARECIDA SOUZA|CARLOS MENDES"}},
        {"W",
         1,
         "codigo data posicao resp nomecli valor Valor_Aberto obs processo coduser nomeUser dtStatus codfil "
         "nomeFil refcia fantasia ",
         "nomecli valor_aberto",
         {"MARIA APARECIDA SOUZA|12,5"}},
        {"I",
         1,
         loja
             + "codigo data resp endereco bairro cidade uf cep obs fone Cliente cpfcgc fone1 complemento referencia "
               "fone2 Rota pagtoDn pagtoTk pagtoCh pagtoCt pagtoCc CodVendor NomeVendor PlanoVenda CodItem "
               "DescricaoItem UnItem multiplo Local PesoBruto qtFonte qtEntregar qtEntregue qtProgramada qtDevolvida "
               "Fabricante LoteItem CodVenda ",
         "coditem qtentregue qtprogramada codvenda nomevendor",
         {"1|3|1|77|BEATRIZ ROCHA", "2|10|0|77|BEATRIZ ROCHA"}},
        {"1",
         1,
         loja
             + "codigo data resp nome fone endereco Complemento Referencia bairro cidade uf cep pagtoDn pagtoTk "
               "pagtoCh pagtoCt pagtoCc multiplo LoteItem Operacao obs dtStatus posicao davpre CodVendedor Vendedor "
               "codprod Item un Quant qtEntregar qtDevolvida qtEntregue Local Fabricante Fornecedor PesoBruto "
               "planovenda ",
         "item quant davpre",
         {"CAFE TORRADO SERRA AZUL 250G [M/PRETO]  [Lote: L001]|4|55"}},
        {"M",
         1,
         loja
             + "codigo movint descMovint dtStatus posicao tipo obs resp respNome respEndereco respNumero respComplem "
               "respCep respBairro Referencia respCidade respUf respFone1 respCpfcgc respIE_RG vendor vendorNome "
               "reptante ReptanteNome custo venda usuario filOp filOpNome codprod descProd descResumo unProd codaux1 "
               "codaux2 codaux3 varCompra fatorcusto quant unitario CodLocal LocalEstoque Lote DescricaoLote "
               "venctoLote ean ",
         "descprod quant unitario unprod ean vendornome",
         {"GUARANA PRIMAVERA LATA 350ML C/12|-2|43,2|CX|17899900000087|DIEGO TAVARES"}},
        {"D",
         1,
         loja
             + "codigo emissao previsto planove operacao pos_op descPlano comanda dtPrevEntrega dtValid resp "
               "respNome endereco EnderecoNum compto bairro Referencia cidade uf cep fone1 fone2 email cpfcgc "
               "inscestrg vendor vendorNome posicao davOp DavOpDesc obs condicao pagtoDn pagtoTk pagtoCh pagtoCt "
               "pagtoCc nParcelas ecfCoo ecfCcf descAcres Total seq codprod descItem descricaoAux descResumo un "
               "local codaux1 codaux2 codaux3 varCompra funario_Item descLocal posicItem quant unitario "
               "descAcres_Item grade descGrade cor descCor lote descLote ValidLote codUser NomeUser endereco_entrega "
               "bairro_entrega cidade_entrega uf_entrega cep_entrega obs_entrega CodRepresentante Representante "
               "ItemServico fabricServico CorServico PlacaServico ChassiServico AnoServico NascimentoAnimal "
               "IdadeAnimal obsServico ",
         "codigo descitem funario_item bairro_entrega enderecoestab",
         {"55|CAFE TORRADO SERRA AZUL 250G ( ENCOMENDA ) |1|LAPA|RUA DAS PALMEIRAS 100"}},
        {"O",
         1,
         loja
             + "codigo emissao dtValid planove descPlano resp respNome endereco EnderecoNum bairro Referencia cidade "
               "uf cep fone1 fone2 email cpfcgc inscestrg compto funario vendorNome obs nPedido descAcres Total "
               "descItem codprod ean descResumo un local codaux1 codaux2 codaux3 varCompra descLocal quant unitario "
               "descAcres_Item userAtu NomeUser ",
         "descitem un",
         {"AZEITE DE OLIVA BOM SABOR 250ML|UN", "GUARANA PRIMAVERA LATA 350ML C/12|CX"}},
        {"S",
         1,
         loja
             + "codigo emissao fornec fornecNome entrega total obs codprod descricaoItem descResumo un codaux1 "
               "codaux2 codaux3 quant custo fator CodFabric Fabricante ",
         "fornecnome quant fabricante",
         {"DISTRIBUIDORA VALE VERDE LTDA|4|ALIMENTOS SERRA AZUL S.A."}},
        {"E",
         1,
         loja
             + "codigo data valor posicao cliente nome fantasia cpfcgc inscestrg endereco bairro cep complem cidade "
               "uf dtUltVnd fone1 fone2 fax email rota obs_rota obs_consig vendedor codprod descricao descResumo un "
               "unitario quant ",
         "codprod quant endereco",
         {"1|5|RUA DAS ACACIAS 120"}},
        {"V",
         1,
         loja
             + "codigo dtEntrega natureza codRota NomeRota cliente nome fantasia davObs endereco Complemento "
               "Referencia bairro cidade estado cep inscestRg cpfcgc fone1 fone2 fax email ordEmbarque reptante "
               "reptante_nome vendedor VendedorNome loteNome loteDtValid data valor descAcres PlanoVenda parcela "
               "diasPrazo nParcelas nDiasParc entrada codprod codaux1 codaux2 codaux3 varCompra DescricaoItem un "
               "pesol pesob quant CustoMov custo unitario descAcresItem volume Obs obsNf pagtoDn pagtoCh pagtoCc "
               "pagtoBo pagtoCt pagtoCr Local valorDN valorCH valorCC valorBO valorCT valorCR ",
         "codigo quant unitario un davobs valordn valorch",
         {"900|2|50|CX|FRAGIL|10|"}},
    };
    // The same names and values are expected with the four switches off and on: a switch may add
    // columns, but must not remove or alter the ones checked here.
    for (const char* ligado : {"FALSE", "TRUE"}) {
        for (const char* chave : {"AtTabPreco", "Est_GradeCor", "EstEmbalagemPorItem", "CompraCustoPorFilial"})
            GravaConfig(chave, ligado);
        for (const Caso& caso : casos) {
            // Names the source and the switch state in a failure, which the shared loop body could
            // not tell apart otherwise.
            SCOPED_TRACE((caso.fonte + " " + ligado).toStdString());
            const Resultado lidos = dados(caso.fonte, {caso.codigo});
            // The result holds its column names in lower case, so the mixed-case names of the
            // layouts are lowered before the search.
            for (const QString& coluna : caso.colunas.split(u' ', Qt::SkipEmptyParts))
                EXPECT_TRUE(lidos.colunas().contains(coluna.toLower())) << coluna.toStdString();
            EXPECT_EQ(valores(lidos, caso.conferidas), caso.esperadas);
            // The printer-language variant of each source must also deliver a first row with its
            // codigo.
            EXPECT_TRUE(dados(caso.fonte, {caso.codigo}, {.linguagemDeImpressora = true})[0].tem("codigo"));
        }
    }
}

TEST_F(Fontes, SwitchesAddTheirColumns)
{
    GravaConfig({{"AtTabPreco", "TRUE"},
                 {"Est_GradeCor", "TRUE"},
                 {"EstEmbalagemPorItem", "TRUE"},
                 {"ECFPRECODIFERENCIADO", "TRUE"},
                 {"AtOdernarItensOrcamento", "TRUE"}});
    // The second number of a record is its count of labels and repeats the row: {10, 2, 3, 1} is
    // product 10, two labels, size 3 and colour 1, hence two equal rows with G and BRANCO.
    EXPECT_THAT(valores(DadosDoLayout(banco, {}, "P", {{2}, {10, 2, 3, 1}}), "vendatab_4 descGrade descCor"),
                ElementsAre("21||", "54,89|G|BRANCO", "54,89|G|BRANCO"));
    // A quantity price fills the first slots, and slots without one read 0 instead of being
    // absent, so a layout can test them.
    EXPECT_THAT(valores(dados("P", {12}, {.tabela = "A"}), "quant1 valorPorQt2 percDesc2 quant6 valorPorQt6 percDesc6"),
                ElementsAre("6|2,4|20|0|0|0"));
    // Once the sale's stock row has a size and colour, the description gains "[M/PRETO]". The
    // pack's barcode comes through the razaloja_emb row that the fixture linked to it.
    banco.ExecutaSQL("UPDATE razaloja SET grade = 2, cor = 2 WHERE movto = 'VE'");
    EXPECT_THAT(valores(dados("V", {1}), "descricaoItem eanEmb"),
                ElementsAre("GUARANA PRIMAVERA LATA 350ML C/12 [M/PRETO]|17899900000087"));
    // With AtOdernarItensOrcamento on, the quotation keeps its seq order, 8 then 2, where the
    // earlier test expects them by description. Item 3 stays out because its posicao is 'C'.
    EXPECT_THAT(valores(dados("O", {1}), "codprod"), ElementsAre("8", "2"));
}

// Four places work out a price for table 4, and they must agree, or the shelf shows one price and
// the till charges another.
TEST_F(Fontes, LabelsThePriceListAndTheSearchShowWhatTheTillsCharge)
{
    GravaConfig(
        {{"AtTabPreco", "TRUE"}, {"ECFPRECODIFERENCIADO", "TRUE"}, {"PdvDescMaxVnd", "1"}, {"PdvDescMaxItem", "1"}});
    // Each statement prepares a different rule: plan 4 takes 20% off, product 1 is exempted by
    // descplano '0' and stays at 10, and product 11 gets a table price of 5, valid from yesterday
    // to tomorrow. The quantity price for 11 is used only by the last check.
    banco.executaRoteiro("UPDATE at_planove SET descacresi = -20 WHERE codigo = 4;"
                         "UPDATE estoque SET descplano = '0' WHERE codigo = 1;"
                         "INSERT INTO at_preco VALUES (11, 4, 0, 5, current_date - 1, current_date + 1);"
                         "INSERT INTO est_precoporquant VALUES (11, 3, 7.60, 5)");
    const std::pair<int, Currency> precos[] = {{1, 10}, {2, 21}, {11, 5}, {12, 2.40_rs}};
    for (const auto& [produto, preco] : precos) {
        const Resultado lista = TabelaDePrecos(banco, {.por = FiltroDaTabela::Por::Codigo, .codigo = produto});
        const Linha etiqueta = dados("P", {produto})[0];
        PesquisaDeProdutos pesquisa(banco, {.tabelaPreco = 4});
        pesquisa.procuraSemTela(QString::number(produto));
        const Linha achado = pesquisa.linha(0);
        // Comparing tuples shows all four prices at once when one differs: the price list, the
        // label, the search's column for table 4, and the search's venda, which must be the table
        // price because the search was opened with tabelaPreco 4.
        EXPECT_EQ(std::tuple(lista[0]["plvnd_4"].valor(), etiqueta["vendatab_4"].valor(),
                             achado["preco_tabela_4"].valor(), achado["venda"].valor()),
                  std::tuple(preco, preco, preco, preco))
            << produto;
    }
    // Product 11 has a quantity price of 7.60 from 3 pieces, yet its label keeps zeros in that
    // slot beside the promotional 6,49.
    EXPECT_THAT(valores(dados("P", {11}, {.tabela = "A"}), "venda vendaPromo quant1 valorPorQt1"),
                ElementsAre("8|6,49|0|0"));
}

TEST_F(Fontes, ALabelShowsWhatItsBarcodeWillCharge)
{
    // Product 8 is left with only its pack's barcode, and the barcodes of 1, 10 and 11 take 10%
    // off.
    banco.executaRoteiro("DELETE FROM estcod WHERE codigo = 8 AND fator = 1;"
                         "UPDATE estcod SET difvenda = -10 WHERE codigo IN (1, 10, 11)");
    const QString colunas = "ean eanSistema venda vendaPromo";
    EXPECT_THAT(valores(dados("P", {8}), colunas), ElementsAre("17899900000087||4|4"));
    // These settings give the start and length of each part in a barcode made by the system: item
    // at 1 for 6 digits, size at 7 for 3, colour at 10 for 3. Product 10, size 3, colour 1 gives
    // 000010 003 001 and the check digit 3.
    GravaConfig({{"EstEmbalagemPorItem", "TRUE"},
                 {"Est_GradeCor", "TRUE"},
                 {"Grd_Item1", "1"},
                 {"Grd_Item2", "6"},
                 {"Grd_Grade1", "7"},
                 {"Grd_Grade2", "3"},
                 {"Grd_Cor1", "10"},
                 {"Grd_Cor2", "3"}});
    // With packs handled per item, product 8's pack barcode no longer goes on the piece's label.
    // The 10% applies to both prices: product 11 goes from 8 to 7,2 and from 6,49 to 5,84 (5.841
    // rounded).
    EXPECT_THAT(valores(DadosDoLayout(banco, {}, "P", {{8}, {1}, {11}, {10, 1, 3, 1}}), colunas),
                ElementsAre("||4|4", "7899900000011|7899900000011|9|9", "7899900000110|7899900000110|7,2|5,84",
                            "7899900000103|0000100030013|49,9|49,9"));
}

// The product's own promotion columns hold a future offer here, while another one is already
// running at 6,49.
TEST_F(Fontes, ALabelTellsThePromotionThatRunsNotTheNextOne)
{
    banco.ExecutaSQL("UPDATE estoque SET promocv = 7, promocdt1 = current_date + 400, promocdt2 = current_date + 430 "
                     "WHERE codigo = 11");
    EXPECT_THAT(valores(dados("P", {11}), "vendaPromo promocv"), ElementsAre("6,49|6,49"));
    // Seen from 60 days ago no promotion runs, so vendaPromo falls back to the normal 8 and
    // promocv tells the next one, 7.
    EXPECT_THAT(valores(DadosDoLayout(banco, {}, "P", {{11}}, Agora().addDays(-60)), "vendaPromo promocv"),
                ElementsAre("8|7"));
    // The factor of a situation applies on top of the running promotion: 6.49 plus 10% is 7.139,
    // rounded to 7,14.
    banco.ExecutaSQL("INSERT INTO estsit (codigo, nome, fatorvnd) VALUES (11, 'GELADO', 10)");
    EXPECT_THAT(valores(dados("B", {11}), "valorSituacaoProduto1"), ElementsAre("7,14")) << "as the till charges it";
}

// The plan columns are worked out from the order, while parcela2, vencto2 and valor2 come from the
// stored receivables, which is why valor_plano2 and valor2 may differ.
TEST_F(Fontes, AnOrdersInstalmentsAddUpToWhatIsLeftAfterTheDownPayment)
{
    // The changes add up from one case to the next. After the down payment, (100 - 10) / 3 is 30;
    // with no down payment, 100 / 3 leaves a cent that goes to the last instalment, 33,34. Zero
    // instalments means a single one of 100, tipo 'B' has none, and tipo 'F' still has the 4 set
    // just before, 25 each. The third falls due 90 days after the sale of 10 January.
    const std::pair<const char*, const char*> casos[] = {
        {"parcela = 3", "30|30|30|10/04/2026"},
        {"entrada = 0", "33,33|33,33|33,34|10/04/2026"},
        {"parcela = 2", "50|50||"},
        {"parcela = 0", "100|||"},
        {"parcela = 4, tipo = 'B'", "|||"},
        {"tipo = 'F'", "25|25|25|10/04/2026"},
    };
    for (const auto& [mudanca, esperado] : casos) {
        banco.ExecutaSQL("UPDATE at_pedido SET" + Sql(mudanca));
        EXPECT_THAT(valores(dados("V", {1}), "valor_plano1 valor_plano2 valor_plano3 vencto_plano3"),
                    ElementsAre(esperado));
    }
    const Resultado pedido = dados("V", {1});
    // The order still has 4 instalments from the last case, so a fourth plan slot exists.
    // Receivable 3 has fprocesso 'F' and gets no slot of its own.
    EXPECT_THAT(valores(pedido, "parcela_plano4 parcela2 vencto2 valor2"), ElementsAre("4|2|11/03/2026|35"));
    EXPECT_FALSE(pedido[0].tem("valor3")) << "a settlement's receivable";
    // A receivable with posicao 'CA' also drops out of the document.
    banco.ExecutaSQL("UPDATE receber SET posicao = 'CA' WHERE codigo = 2");
    EXPECT_FALSE(dados("V", {1})[0].tem("valor2"));
}

// An instalment takes the date of its receivable when there is one; otherwise the days are counted
// from the delivery, or from the sale when no delivery date is set.
TEST_F(Fontes, AnOrdersInstalmentsFallDueWithItsReceivablesOrElseFromTheDelivery)
{
    const auto vencimentos = [&] { return valores(dados("V", {1}), "vencto_plano1 vencto_plano3"); };
    banco.ExecutaSQL("UPDATE at_pedido SET dtentrega = '2026-02-02'");
    // The first date is receivable 1's. The third has no receivable of its own, so it is 90 days
    // after the delivery of 2 February: 3 May.
    EXPECT_THAT(vencimentos(), ElementsAre("09/02/2026|03/05/2026"));
    banco.ExecutaSQL("DELETE FROM receber");
    // Without receivables the first date is counted too: 2 February plus 30 days is 4 March.
    EXPECT_THAT(vencimentos(), ElementsAre("04/03/2026|03/05/2026"));
}

TEST_F(Fontes, TheSampleDocumentsPrint)
{
    using namespace LayoutDeExemplo;
    entraComo(1);
    // Movement 1 takes its line from the stock ledger and prints its quantity without the minus
    // sign, 2 x 43,20 = 86,40. Movement 2 has posicao 'A' and no ledger rows, so its line comes
    // from movint_tmp. The consignment's total is 5 x 10, and the DAV number is padded to ten
    // digits.
    const std::tuple<int, const char*, int, const char*> casos[] = {
        {pedido, "V", 1, "3 x 30,00, a primeira em 09/02/2026 Total: 100,00"},
        {consignacao, "E", 1, "Total: 50,00"},
        {movimentacao, "M", 1, "2 CX 43,20 86,40"},
        {movimentacao, "M", 2, "3 UN 10,00 30,00"},
        {dav, "D", 1, "DAV Nº 0000000055"},
    };
    for (const auto& [layout, fonte, codigo, trecho] : casos)
        EXPECT_THAT(imprime({layout, fonte, {{codigo}}}), AllOf(Contem(trecho), testing::Not(Contem("UNKNOW"))));
}

} // namespace
