/*
 * Saves stock movements from several processes at once and checks that none fails and that the
 * balances still match the ledger. One child saves production orders, two save transfers of the
 * same four products listed in opposite orders, and one saves purchases, while the test process
 * exports sales recorded offline. Each child works through repete, so every save runs twenty
 * times, each in its own transaction. The sales must be queued before the children start, and the
 * tables are read only once each child's exit status is in.
 */
#include "core/Configuracao.h"
#include "movements/OrdemDeProducao.h"
#include "movements/Transferencia.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "purchasing/recebimento/Gravacao.h"
#include "support/OutroProcesso.h"
#include "support/ProdutosDaLoja.h"
#include "till_state/Modo.h"
#include "till_state/support/TesteComCaixa.h"

using namespace ProdutosDaLoja;
using testing::ElementsAre;

namespace {

constexpr int vezes = 20;

class EstoqueConcorrente : public TesteComCaixa {
protected:
    pid_t repete(const std::function<void()>& gravacao)
    {
        return EmOutroProcesso([&] {
            // A connection inherited from the parent cannot serve two processes, so the child
            // opens its own before its first transaction.
            banco.reconecta();
            for (int vez = 0; vez < vezes; ++vez) {
                // Row locks last until confirma, so two transfers with reversed item lists can
                // each hold a row that the other wants.
                Transacao transacao(banco);
                gravacao();
                transacao.confirma();
            }
        });
    }

    pid_t transfere(const QList<int>& produtos)
    {
        Transferencia transferencia;
        for (const int produto : produtos)
            transferencia.itens.push_back({.origem = "Loja", .destino = "Depósito", .codigo = produto, .quant = 1});
        return repete([&] { GravaTransferencia(banco, transferencia); });
    }

    pid_t recebe(const QList<int>& produtos)
    {
        Recebimento compra{.fornecedor = tPessoa(banco, 7), .serie = "1", .emissao = Hoje(), .dtEntrada = Hoje()};
        for (const int produto : produtos)
            compra.itens.push_back({.codprod = produto, .quant = 1, .unitario = 5, .cfop = "6102", .cst = "102"});
        compra.declaraSomas();
        return repete([&] {
            // The number rises before each save, which keeps the twenty purchases from one
            // supplier distinct.
            ++compra.numero;
            GravaRecebimento(banco, compra, ModoDeSalvar::Finalizar);
        });
    }
};

TEST_F(EstoqueConcorrente, OrdersTransfersPurchasesAndAnExportNeverDeadlock)
{
    GravaConfig("EST_ESTOQUEDEPOSITO", "TRUE");
    caixa.config.Ecf_ProdAuto = true;
    abreCaixa();
    for (int vez = 0; vez < vezes; ++vez)
        GravaVendaOffLine(caixa, {.itens = {{pao, 1, 10_rs}, {cafe, 1, 10_rs}}, .pagamentos = {{"DN", 20_rs}}});
    const OrdemDeProducao ordem{.resp = 4, .itens = {est_CalculaMateriaPrima(banco, {.codigo = pao, .quant = 1})}};

    const pid_t estacoes[] = {repete([&] { GravaOrdemDeProducao(banco, ordem); }),
                              transfere({cafe, azeite, pao, farinha}), transfere({farinha, pao, azeite, cafe}),
                              recebe({farinha, azeite, cafe})};
    // The export is tried again until SeServidorLivre reports that it ran.
    while (!SeServidorLivre(banco, [&] { ExportaMovimento(caixa, true); })) {
    }
    for (const pid_t estacao : estacoes)
        EXPECT_EQ(SaidaDe(estacao), 0);

    // Twenty orders come from the child's loop, and twenty more match the exported sales, with
    // Ecf_ProdAuto on.
    EXPECT_THAT(linhas("SELECT count(*) FROM producao"), ElementsAre("40"));
    // A transfer moves one unit from qtl to qtd and leaves their sum alone. The second column
    // compares both balances with the ledger's sums by type.
    EXPECT_THAT(linhas(R"(SELECT qtl + qtd, (qtl, qtd) = (SELECT sum(quant) FILTER (WHERE tipo = 'L'),
                                                                 sum(quant) FILTER (WHERE tipo = 'D')
                                                          FROM razaloja WHERE codigo = codprod)
                          FROM estqt WHERE codprod IN (1, 2, 14, 15) ORDER BY codprod)"),
                ElementsAre("100|t", "120|t", "120|t", "88|t"));
}

} // namespace
