/*
 * Times the reading of an item at the till's form, from Enter until the events are processed, with
 * the catalogue on the till and with the products on the server. The fixtures open the till, show
 * the form and feed barcodes to passaItem, which fails if the sale did not gain an item. Sales are
 * discarded outside the timing. Small and large catalogues, and early and late items of a sale,
 * are compared as ratios.
 */
#include "core/Documentos.h"
#include "offline/support/MuitosProdutos.h"
#include "platform/Texto.h"
#include "pos/Reinicio.h"
#include "pos/forms/FormPrin.h"
#include "pos/itens/Cancelamentos.h"
#include "support/Medicao.h"
#include "support/Tela.h"
#include "till_state/support/TesteComCaixa.h"

#include <QApplication>
#include <QTest>

#include <unistd.h>

namespace {

/// From Enter until the line is on disk and nothing is left to paint.
void passaItem(const Caixa& caixa, const QString& codigoDeBarras, Tempos& tempos)
{
    auto& codigo = tela::controle<QLineEdit>("edtCodigo");
    codigo.setText(codigoDeBarras);
    // Handles what setText caused before the clock starts, so only the reading itself is timed.
    QApplication::processEvents();
    const int item = caixa.venda.proximoItem;
    tempos.mede([&] {
        QTest::keyPress(&codigo, Qt::Key_Return);
        QApplication::processEvents();
    });
    ASSERT_EQ(caixa.venda.proximoItem, item + 1);
}

class LeituraDeItens : public TesteComCaixaSemBanco {
protected:
    LeituraDeItens()
    {
        abreCaixa();
        tela::mostra(form);
    }

    void comProdutos(int quantos)
    {
        // The tables are closed before the catalogue is replaced, and the PDV restarts on the new
        // one; m_produtos also sets the range passaItem draws from, 1 to quantos.
        base.FechaTabelasDbf();
        CadastraProdutosOffLine(base, m_produtos = quantos);
        ReiniciaPDV(pdv);
    }

    void passaItem(Tempos& tempos)
    {
        ::passaItem(caixa, CodigoDeBarrasDeTeste(1 + m_sorteio.bounded(m_produtos)), tempos);
    }

    /// Sales of twenty items, the first of each included.
    Tempos vendasComuns()
    {
        Tempos tempos;
        for (int venda = 0; venda < 50; ++venda) {
            for (int item = 0; item < 20; ++item)
                passaItem(tempos);
            DescartaVendaAberta(pdv, "Medição");
        }
        return tempos;
    }

    Pdv pdv{caixa};
    TFormPrin form{pdv};

private:
    int m_produtos = 0;
    QRandomGenerator m_sorteio{1};
};

TEST_F(LeituraDeItens, FromEnterToPaintedAndOnDisk)
{
    comProdutos(1'000);
    const double comPoucos = vendasComuns().mediana();
    comProdutos(200'000);
    const Tempos tempos = vendasComuns();
    QFile arquivo(pasta + "piso");
    // Unbuffered, so that each write reaches the system before fdatasync is asked to put it on
    // disk.
    ASSERT_TRUE(arquivo.open(QIODevice::Append | QIODevice::Unbuffered));
    const Tempos gravacoes(500, [&](int) {
        arquivo.write(QByteArray(512, 'x'));
        fdatasync(arquivo.handle());
    });
    Figura("floor.synced_write_median", gravacoes.mediana(), "ms");
    Figura("floor.synced_write_p99", gravacoes.percentil(99), "ms");
    Figura("pos.item_median_200k", tempos.mediana(), "ms");
    FiguraAte("pos.item_p99_200k", tempos.percentil(99), "ms", 16);
    FiguraAte("pos.item_200k_over_1k", tempos.mediana() / comPoucos, "x", 1.5);
}

TEST_F(LeituraDeItens, ALongSale)
{
    comProdutos(200'000);
    Tempos inicio, fim, outros;
    for (int venda = 0; venda < 4; ++venda) {
        // Items 2 to 8 go to inicio and 497 to 503 to fim, seven of each per sale, so 28 samples
        // each over four sales.
        for (int item = 1; item <= 503; ++item)
            passaItem(std::abs(item - 5) <= 3 ? inicio : std::abs(item - 500) <= 3 ? fim : outros);
        DescartaVendaAberta(pdv, "Medição");
    }
    FiguraAte("pos.item_500_over_item_5", fim.mediana() / inicio.mediana(), "x", 1.5);
}

/// With EcfUsoOffLine off, the server is asked for each item.
class LeituraNoServidor : public TesteComCaixa {
protected:
    static constexpr int produtos = 200'000;

    LeituraNoServidor()
        : TesteComCaixa(produtos)
    {
        banco.ExecutaSQL("VACUUM ANALYZE");
        abreCaixa();
        tela::mostra(form);
    }

    Pdv pdv{caixa};
    TFormPrin form{pdv};
};

TEST_F(LeituraNoServidor, FromEnterToPaintedAndOnDisk)
{
    Tempos tempos;
    for (int venda = 0; venda < 25; ++venda) {
        for (int item = 0; item < 20; ++item) {
            // Steps of 7919 spread the 500 readings over the catalogue without repeating a
            // product, within 21 to 199999: reading 1 takes 7940, and reading 26 wraps to 205894 -
            // 199979 + 21 = 5936.
            const int produto = 21 + (venda * 20 + item) * 7919 % (produtos - 21);
            passaItem(caixa, CompletaDigitoEan("789990" + ComZeros(6, produto)), tempos);
        }
        DescartaVendaAberta(pdv, "Medição");
    }
    Figura("pos.item_online_median_200k", tempos.mediana(), "ms");
    FiguraAte("pos.item_online_p99_200k", tempos.percentil(99), "ms", 16);
}

} // namespace
