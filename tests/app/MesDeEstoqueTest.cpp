#include "core/Configuracao.h"
#include "movements/Balanco.h"
#include "movements/Transferencia.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/support/VendaGravada.h"
#include "purchasing/recebimento/Gravacao.h"
#include "sales/Devolucao.h"
#include "stock/Inventario.h"
#include "till_state/support/TesteComCaixa.h"

#include <random>

using testing::IsEmpty;

namespace {

constexpr int dias = 30;
const QList<int> produtos{1, 2, 11, 15};

/// The shop's goods as they truly are, beside what its books are told of them.
struct Mercadoria {
    Currency naPrateleira = 100;
    Currency aParte;  ///< Come in, and kept out of the counts until the invoice is typed.
    Currency sumiram; ///< Lost since the last count, which nobody knows yet.
    QDateTime contada;

    Currency nosLivros() const { return naPrateleira + aParte + sumiram; }
};

/// A month of a shop whose papers come late, with one deposit or with one in locations. PDV_SEMENTE plays any other.
class MesDeEstoque : public TesteComCaixa, public testing::WithParamInterface<bool> {
protected:
    /// A product in a place, written as its count has it.
    using Lugar = std::pair<int, QString>;
    using Estoque = std::map<Lugar, Mercadoria>;

    struct Venda {
        int numero = 0;
        Lugar lugar;
        Currency quant;
    };

    struct Nota {
        int numero = 0;
        QDate chegada;
        bool aParte = false;
        QString lugar;
        std::map<int, Currency> itens;
    };

    MesDeEstoque()
    {
        GravaConfig({{"EST_ESTOQUEDEPOSITO", "TRUE"}, {"Dav_AtuEstDep", "TRUE"}});
        if (m_comLocais) {
            GravaConfig("EST_QUANTLOC", "TRUE");
            banco.ExecutaSQL("INSERT INTO estloc VALUES (3, 'GALPAO', 1), (12, 'CAMARA FRIA', 1)");
        }
        abreCaixa();
        m_lugares = LugaresDoEstoque(banco);
        for (const int produto : produtos) {
            for (const QString& lugar : m_lugares)
                m_estoque[{produto, lugar}] = {.naPrateleira = naLoja(lugar) ? 100 : 0};
        }
    }

    int sorteia(int quantos) { return int(m_acaso() % quantos); }
    int umProduto() { return produtos[sorteia(int(produtos.size()))]; }
    Lugar umLugar() { return {umProduto(), m_lugares[sorteia(2) ? 0 : sorteia(int(m_lugares.size()))]}; }
    bool naLoja(const QString& lugar) const { return lugar == m_lugares[0]; }

    /// What can leave that place, if anything.
    Currency umaParte(const Lugar& lugar)
    {
        const int saldo = m_estoque[lugar].naPrateleira.paraInteiro(0);
        return saldo > 0 ? 1 + sorteia(std::min(saldo, 12)) : 0;
    }

    void exportaSePuder()
    {
        if (!m_semServidor)
            ExportaMovimento(caixa, true);
    }

    void vende()
    {
        const Lugar lugar = umLugar();
        const Currency quant = umaParte(lugar);
        if (quant == 0 || (m_comLocais && !naLoja(lugar.second)))
            return;
        const int numero =
            GravaVendaOffLine(caixa, {.itens = {{lugar.first, quant, 10_rs}}, .pagamentos = {{"DN", quant * 10}}});
        base.itens.alteraOnde(&ItemDbf::nvenda, numero,
                              [&](ItemDbf& item) { item.davpre = !naLoja(lugar.second); });
        m_estoque[lugar].naPrateleira -= quant;
        m_vendas.push_back({numero, lugar, quant});
        exportaSePuder();
    }

    std::optional<Venda> tiraUmaVenda()
    {
        if (m_vendas.empty())
            return {};
        const auto escolhida = m_vendas.begin() + sorteia(int(m_vendas.size()));
        const Venda venda = *escolhida;
        m_vendas.erase(escolhida);
        return venda;
    }

    void cancela()
    {
        const auto venda = tiraUmaVenda();
        if (!venda || base.venda.onde(&VendaDbf::codigo, venda->numero).empty())
            return;
        base.venda.alteraOnde(&VendaDbf::codigo, venda->numero, [](VendaDbf& linha) { linha.cancelado = Agora(); });
        base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda->numero, [](MovpdvDbf& linha) {
            linha.chavepri = MovpdvDbf::pendente;
            linha.movto = "VE-";
        });
        m_estoque[venda->lugar].naPrateleira += venda->quant;
        exportaSePuder();
    }

    void devolve()
    {
        if (m_semServidor)
            return;
        const auto venda = tiraUmaVenda();
        if (!venda)
            return;
        const int central =
            banco.escalar("SELECT processo FROM movpdv WHERE codoff = $1 AND movto = 'VE'", {venda->numero}).inteiro();
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, central);
        const Currency quant = 1 + sorteia(venda->quant.paraInteiro(0));
        RegistraItemDevolucao(devolucao.itens[0], quant);
        FinalizaDevolucao(banco, devolucao, {.dinheiro = TotalItensDevolucao(devolucao)});
        m_estoque[venda->lugar].naPrateleira += quant;
    }

    void transfere()
    {
        const Lugar origem = umLugar(), destino{origem.first, umLugar().second};
        const Currency quant = umaParte(origem);
        if (quant == 0 || origem == destino)
            return;
        Transacao transacao(banco);
        GravaTransferencia(
            banco,
            {.itens = {{.origem = origem.second, .destino = destino.second, .codigo = origem.first, .quant = quant}}});
        transacao.confirma();
        m_estoque[origem].naPrateleira -= quant;
        m_estoque[destino].naPrateleira += quant;
    }

    void some()
    {
        Mercadoria& mercadoria = m_estoque[umLugar()];
        if (mercadoria.naPrateleira > 0) {
            mercadoria.naPrateleira -= 1;
            mercadoria.sumiram += 1;
        }
    }

    void conta(const Lugar& lugar)
    {
        Mercadoria& mercadoria = m_estoque[lugar];
        LancaBalanco(banco, {.produto = lugar.first, .lugar = lugar.second, .quant = mercadoria.naPrateleira});
        mercadoria.sumiram = 0;
        mercadoria.contada = Agora();
    }

    void recebeMercadoria()
    {
        Nota nota{.numero = ++m_notas, .chegada = Hoje(), .aParte = sorteia(3) == 0, .lugar = umLugar().second};
        for (int i = 0; i < 2; ++i)
            nota.itens[umProduto()] = 10 + sorteia(20);
        for (const auto& [produto, quant] : nota.itens) {
            Mercadoria& mercadoria = m_estoque[{produto, nota.lugar}];
            (nota.aParte ? mercadoria.aParte : mercadoria.naPrateleira) += quant;
        }
        m_aDigitar.push_back(nota);
    }

    void digitaUmaNota()
    {
        if (m_aDigitar.empty())
            return;
        const Nota nota = m_aDigitar.front();
        m_aDigitar.pop_front();
        Recebimento compra{.fornecedor = tPessoa(banco, 7),
                           .numero = nota.numero,
                           .serie = "1",
                           .emissao = nota.chegada,
                           .dtEntrada = nota.chegada,
                           .estoque = naLoja(nota.lugar) ? "L" : "D"};
        bool contada = false;
        for (const auto& [produto, quant] : nota.itens) {
            compra.itens.push_back(
                {.codprod = produto, .quant = quant, .unitario = 5, .cfop = "6102", .cst = "102", .local = nota.lugar});
            Mercadoria& mercadoria = m_estoque[{produto, nota.lugar}];
            contada = contada || mercadoria.contada >= nota.chegada.startOfDay();
            if (nota.aParte) {
                mercadoria.aParte -= quant;
                mercadoria.naPrateleira += quant;
            }
        }
        compra.declaraSomas();
        if (contada)
            operador.responde("já estavam nessas contagens?", !nota.aParte);
        GravaRecebimento(banco, compra, ModoDeSalvar::Finalizar);
    }

    void fazAlgo()
    {
        const int oQue = sorteia(100);
        if (oQue < 55)
            vende();
        else if (oQue < 60)
            cancela();
        else if (oQue < 66)
            devolve();
        else if (oQue < 74)
            transfere();
        else if (oQue < 78)
            some();
        else if (oQue < 88)
            conta(umLugar());
        else if (oQue < 94)
            digitaUmaNota();
        else
            m_semServidor = !m_semServidor;
    }

    /// Goods come in before the shop opens, so each count of that day has met them.
    void trabalhaUmDia(QDate dia)
    {
        AjustaRelogio({dia, QTime(7, 0)});
        if (sorteia(3) == 0)
            recebeMercadoria();
        for (int minutos = 60; minutos < 12 * 60; minutos += 10 + sorteia(60)) {
            AjustaRelogio({dia, QTime(7, 0).addSecs(60 * minutos)});
            fazAlgo();
        }
        m_porDia[dia] = m_estoque;
    }

    /// Everything typed and exported.
    void poeEmDia()
    {
        m_semServidor = false;
        exportaSePuder();
        while (!m_aDigitar.empty())
            digitaUmaNota();
    }

    void confereSaldos()
    {
        for (const auto& [lugar, mercadoria] : m_estoque) {
            EXPECT_EQ(SaldoNoLugar(banco, lugar.first, lugar.second), mercadoria.nosLivros())
                << "product " << lugar.first << " in " << lugar.second.toStdString();
        }
        EXPECT_THAT(linhas(R"(SELECT codigo, tipo FROM (
                                  SELECT codprod AS codigo, 'L' AS tipo, lote, grade, cor, qtl AS quant FROM estqt
                                  UNION ALL SELECT codprod, 'D', lote, grade, cor, qtd FROM estqt
                                  UNION ALL SELECT codigo, tipo, lote, grade, cor, -quant FROM razaloja) r
                              GROUP BY codigo, tipo, lote, grade, cor HAVING sum(quant) <> 0)"),
                    IsEmpty())
            << "balances that differ from their ledger";
    }

    /// A loss is only known from the count that finds it.
    void confereInventarios()
    {
        using Saldos = std::pair<Currency, Currency>;
        for (const auto& [dia, estoque] : m_porDia) {
            std::map<int, Saldos> esperado, inventario;
            for (const auto& [lugar, mercadoria] : estoque) {
                auto& [loja, deposito] = esperado[lugar.first];
                (naLoja(lugar.second) ? loja : deposito) += mercadoria.nosLivros();
            }
            for (const tEst_Inventario& linha : est_GeraInventario(banco, {.data = dia, .incluiNaoPositivos = true})) {
                if (esperado.contains(linha.codigo))
                    inventario[linha.codigo] = {linha.qtl, linha.qtd};
            }
            EXPECT_EQ(inventario, esperado) << dia.toString("dd/MM").toStdString();
        }
    }

    Estoque m_estoque;

private:
    const bool m_comLocais = GetParam();
    QStringList m_lugares;
    std::mt19937 m_acaso{
        uint(qEnvironmentVariableIsSet("PDV_SEMENTE") ? qEnvironmentVariableIntValue("PDV_SEMENTE") : 1)};
    bool m_semServidor = false;
    int m_notas = 0;
    std::vector<Venda> m_vendas;
    std::deque<Nota> m_aDigitar;
    std::map<QDate, Estoque> m_porDia;
};

TEST_P(MesDeEstoque, LedgerBalanceAndShelfAgreeHoweverLateThePapersCome)
{
    const QDate inicio = Hoje().addDays(1);
    for (int dia = 0; dia < dias; ++dia)
        trabalhaUmDia(inicio.addDays(dia));
    poeEmDia();
    confereSaldos();
    confereInventarios();

    for (const auto& [lugar, mercadoria] : Estoque(m_estoque))
        conta(lugar);
    confereSaldos();
}

INSTANTIATE_TEST_SUITE_P(Deposito, MesDeEstoque, testing::Bool(),
                         [](const auto& caso) { return std::string(caso.param ? "EmLocais" : "Unico"); });

} // namespace
