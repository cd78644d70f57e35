/*
 * Sells with the tax authority unreachable and checks that each note later arrives once, under the
 * key already printed, and is booked. vende builds a sale and issues it from the till's tables,
 * ExportaMovimento takes it to the server, and atualizaStatus sends what is pending from there.
 */
#include "nfce/NFCeDbf.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfce/support/VendaDeTeste.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"
#include "till_state/support/TesteComCaixa.h"

class Contingencia : public TesteComCaixa {
protected:
    Contingencia()
    {
        sefaz.configuraCaixa(banco);
        publica();
        abreCaixa();
    }

    /// Gives the key that its DANFCE carries.
    QString vende(int numero)
    {
        VendaDeTeste().grava(base, numero);
        for (MovpdvDbf pagamento : base.movpdv.onde(&MovpdvDbf::codigo, numero)) {
            pagamento.dtstatus = Agora();
            base.movpdv.grava(pagamento);
        }
        EXPECT_TRUE(emissor.EmiteNFCe({.venda = numero}));
        const VendaDbf venda = base.venda.localiza(&VendaDbf::codigo, numero).value();
        // Status 000 is a note issued without an answer; the later query looks for 100,
        // authorised.
        EXPECT_EQ(venda.nfce_cstat, "000");
        return venda.nfce_chave;
    }

    void atualizaStatus()
    {
        // Starting yesterday keeps the sales in range if the test runs past midnight.
        tManutencaoNFCe(banco).AtuStatusNFCe(ListaDeVendas(banco, {.inicio = Hoje().addDays(-1), .fim = Hoje()}));
    }

    SefazDeTeste sefaz;
    tNFCeDbf emissor{caixa};
};

TEST_F(Contingencia, SalesMadeWithTheAuthorityDownAreSentOnceUnderTheirPrintedKeysAndBooked)
{
    sefaz.foraDoAr();
    const QStringList impressas{vende(11), vende(12), vende(13)};
    ExportaMovimento(caixa, false);
    // Exported but not authorised, the sales must not reach the fiscal books yet.
    EXPECT_EQ(banco.escalar("SELECT count(*) FROM fc_regs").inteiro(), 0);

    sefaz.normal();
    // No export follows, so this pass has to send, record and book the notes by itself.
    atualizaStatus();
    QStringList recebidas, escrituradas;
    for (const NotaNaSefaz& nota : sefaz.notas())
        recebidas << nota.chave;
    for (const Linha& venda : banco.AbreSQL(R"(
             SELECT v.nfce_chv FROM venda v
             JOIN eventos_nfce e ON e.codvnd = v.codigo AND e.chave = v.nfce_chv AND e.cstat = '100'
             JOIN fc_regs l ON l.numero = v.nfce_num AND l.posicao = 'F' AND l.vcontabil = 45
             ORDER BY v.nfce_num)"))
        escrituradas << venda["nfce_chv"].texto();
    // Comparing whole lists also catches a note sent twice or under a new key.
    EXPECT_EQ(recebidas, impressas);
    EXPECT_EQ(escrituradas, impressas);

    // Any request would now fail the pass.
    sefaz.foraDoAr();
    ExportaMovimento(caixa, false);
    atualizaStatus();
    EXPECT_THAT(operador.mensagens, testing::ElementsAre("3 NFC-e autorizadas."));
}
