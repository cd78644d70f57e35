/*
 * Kills a till in the middle of a closing or a cancellation, at one disk sync after another, then
 * restarts it and checks that sale, fiscal document, card charge and store credit agree. fsync and
 * fdatasync are replaced so that a countdown can raise SIGKILL before the sync is done. The
 * countdown is set inside the process started by EmOutroProcesso, so the test's own syncs go
 * through. What that process left behind is then recovered by reinicia. Two tests build one
 * interrupted state by hand instead of using the kill loop.
 */
#include "app/dispositivos/CriaDispositivos.h"
#include "core/Configuracao.h"
#include "finance/Credito.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Relogio.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/pagamento/CancelamentoVenda.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "pos/support/TesteComPagamento.h"
#include "support/OutroProcesso.h"
#include "till_state/FechamentoEmCurso.h"

#include <csignal>
#include <sys/syscall.h>
#include <unistd.h>

using testing::ElementsAre;

namespace {

// Zero turns the kill off. With 3, two syncs go through and the process dies at the third.
int gravacoesAteMorrer = 0;

int sincronizaOuMorre(long chamada, int descritor)
{
    if (gravacoesAteMorrer > 0 && --gravacoesAteMorrer == 0)
        raise(SIGKILL);
    // The kernel is called directly, since calling fsync or fdatasync here would come straight
    // back.
    return int(syscall(chamada, descritor));
}

class CaixaQueDizNao : public OperadorRoteirizado {
    bool pergunta(const QString&, bool) override { return false; }
};

} // namespace

extern "C" int fsync(int descritor)
{
    return sincronizaOuMorre(SYS_fsync, descritor);
}

extern "C" int fdatasync(int descritor)
{
    return sincronizaOuMorre(SYS_fdatasync, descritor);
}

/// Each operation is of 100.00, paid with 30.00 of store credit and 70.00 by card.
class QuedaNoFechamento : public TesteComPagamento {
protected:
    /// Kills the closing at each of its writes in turn. After the restart and an export, `confere` is told how many
    /// operations stand so far.
    void mataEmCadaGravacao(const std::function<void()>& abre, const std::function<void(int validas)>& confere)
    {
        int validas = 0;
        // An exit code of 0 means that the closing ran to its end before the countdown did, so
        // there is no later write to try. saida starts at 1 just to enter the loop.
        for (int ponto = 1, saida = 1; saida != 0 && !HasFailure(); ++ponto) {
            SCOPED_TRACE(ponto);
            pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
            abre();
            pago.CreditosVenda = {{.numero = NovoCreditoCliente(banco, {.cliente = 1, .valor = 30}), .valor = 30}};
            pago.ValorCR = 30;
            FinalizaVendaPDV(pdv, "CT");
            const int numero = venda.numero;
            // The tables are let go before the other process works on them; reinicia opens them
            // again.
            base.FechaTabelasDbf();
            pdv.NFCeCaixa.LiberaComponentes();
            saida = SaidaDe(EmOutroProcesso([&] {
                // A server connection cannot be shared by two processes. The countdown starts
                // after it, so that reconnecting uses up none of it.
                banco.reconecta();
                gravacoesAteMorrer = ponto;
                FinalizaVendaPDV(pdv);
            }));

            reinicia();
            const bool vale = linhasDe(numero) == QStringList{"CT 70,00", "CR 30,00"};
            // A killed closing may end either way, but one that finished has to stand.
            EXPECT_TRUE(vale || saida != 0);
            validas += vale;
            // With 3 operations standing the cards must show 210 charged and nothing pending, and
            // the credits 90 used.
            EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(70 * validas, 0));
            EXPECT_EQ(banco.escalar("SELECT sum(valor - valorab) FROM credito").valor(), 30 * validas);
            confere(validas);
        }
        // The undisturbed last round gives one; a second means that a killed closing stood after
        // the restart.
        EXPECT_GT(validas, 1);
    }

    void reinicia()
    {
        // Rebuilt at the same address, the base drops what it held in memory while references to
        // it go on working.
        std::destroy_at(&base);
        std::construct_at(&base);
        caixa.limpaVenda();
        caixa.ecf.CooDocumentoAtual = 0;
        pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
        ConcluiFechamentoInterrompido(pdv);
        if (!caixa.ecf.EcfDesligado) {
            LigaEcfVirtual(caixa);
            ConcluiCancelamentoInterrompido(caixa);
            OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
        }
        // The interrupted closing is settled before the pending card, whose callback cancels the
        // sale that lost its payment. The export comes last, so that the server gets the outcome.
        pdv.dispositivos.tef->recuperaPendencia([&](int numero) { CancelaVendaSemPagamento(pdv, numero); });
        ExportaMovimento(caixa, true);
    }

    int conta(const char* consulta) { return banco.escalar(consulta).inteiro(); }

    CaixaQueDizNao caixaDaVez;
    UsaOperador usa{caixaDaVez};
    CartoesDeTeste cartoes{caixa, Operadora::Discado};
    DialogosTefDeTeste dialogos;
};

TEST_F(QuedaNoFechamento, ASavedSaleEndsWithOneNoteAndOneCharge)
{
    SefazDeTeste sefaz;
    sefaz.configuraCaixa(banco);
    publica();
    configura("EcfTipoEmissaoFiscal", "4");
    caixa.ModoNFCe = true;
    caixa.serieNFCe = 1;
    mataEmCadaGravacao([&] { abreVenda({100}); },
                       [&](int validas) {
                           EXPECT_EQ(sefaz.notas().size(), validas);
                           EXPECT_EQ(conta("SELECT count(*) FROM venda WHERE cancelado IS NULL"), validas);
                           QStringList chaves;
                           for (const NotaNaSefaz& nota : sefaz.notas())
                               chaves << nota.chave;
                           EXPECT_EQ(linhas("SELECT chave FROM eventos_nfce WHERE cstat = '100' ORDER BY numero"),
                                     chaves);
                       });
}

TEST_F(QuedaNoFechamento, ASaleStandsOnlyWithItsCouponClosed)
{
    LigaEcfVirtual(caixa);
    mataEmCadaGravacao([&] { abreVenda({100}); },
                       [&](int validas) {
                           EXPECT_EQ(conta("SELECT count(*) FROM venda WHERE cancelado IS NULL"), validas);
                           EXPECT_EQ(conta("SELECT count(*) FROM fc_ecfops WHERE flagop = 'RV'"), validas);
                       });
}

TEST_F(QuedaNoFechamento, ACardWaitsWithItsSaleForAPrinterThatIsOffAtTheRestart)
{
    LigaEcfVirtual(caixa);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    const int numero = abreVenda({70});
    FinalizaVendaPDV(pdv, "CT");
    GravaFechamento(pdv);
    ASSERT_TRUE(OperacaoCupomEcf(caixa, OperacaoEcf::FechaCupom));
    // The coupon is closed at the printer while the local row goes back to having no date, as
    // after a fall between the two.
    base.ecfop.alteraOnde(&EcfOpDbf::coo, venda.coo, [](EcfOpDbf& cupom) { cupom.data = {}; });

    EcfVirtual::provoca(FalhaEcf::SemComunicacao);
    caixa.limpaVenda();
    // With the printer silent the closing cannot be settled, so the card must be neither confirmed
    // nor undone: its 70 stay pending.
    EXPECT_THROW(ConcluiFechamentoInterrompido(pdv), Abortado);
    ReiniciaPDV(pdv);
    pdv.dispositivos.tef->administra();
    EXPECT_EQ(cartoes.pendente(), 70);

    EcfVirtual::provoca(FalhaEcf::Nenhuma);
    ReiniciaPDV(pdv);
    AjustaRelogio(Agora().addDays(1));
    reinicia();
    EXPECT_THAT(linhasDe(numero), ElementsAre("CT 70,00"));
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(70, 0));
}

TEST_F(QuedaNoFechamento, ASaleWhoseCardIsUndoneAtTheReturnToIdleGivesItsCreditBackAtOnce)
{
    // Were the export automatic, it might be what gives the credit back, not the return to idle.
    ASSERT_FALSE(caixa.config.Ecf_ExportarAuto);
    pdv.dispositivos.tef = CriaClienteTef(caixa, dialogos);
    abreVenda({100});
    pago.CreditosVenda = {{.numero = NovoCreditoCliente(banco, {.cliente = 1, .valor = 30}), .valor = 30}};
    pago.ValorCR = 30;
    FinalizaVendaPDV(pdv, "CT");
    GravaFechamento(pdv);
    // With the closing's record gone there is nothing left to conclude, and the card still pending
    // is undone with its sale.
    EncerraFechamentoEmCurso(base);
    EXPECT_THAT(linhas("SELECT valorab FROM credito"), ElementsAre("0"));
    ReiniciaPDV(pdv);
    EXPECT_EQ(std::tuple(cartoes.cobrado(), cartoes.pendente()), std::tuple(0, 0));
    EXPECT_THAT(linhas("SELECT valorab FROM credito"), ElementsAre("30"));
    EXPECT_THAT(linhas("SELECT cancelado IS NULL FROM venda"), ElementsAre("f"));
}

TEST_F(QuedaNoFechamento, ASaleBeingCancelledFallsWithItsCouponOrNotAtAll)
{
    LigaEcfVirtual(caixa);
    for (int ponto = 1, saida = 1; saida != 0 && !HasFailure(); ++ponto) {
        SCOPED_TRACE(ponto);
        abreVenda({100});
        pago.ValorDN = 100;
        const int numero = venda.numero;
        FinalizaVendaPDV(pdv);
        base.FechaTabelasDbf();
        saida = SaidaDe(EmOutroProcesso([&] {
            banco.reconecta();
            gravacoesAteMorrer = ponto;
            CancelaUltimaVenda(pdv);
        }));

        reinicia();
        const bool cancelada = base.venda.localiza(&VendaDbf::codigo, numero)->cancelado.isValid();
        // Killed at whatever point, sale and coupon must be both cancelled or both standing.
        EXPECT_EQ(cancelada, LigaEcfVirtual(caixa).memoria().cupom.cancelado);
        EXPECT_TRUE(cancelada || saida != 0);
    }
}

TEST_F(QuedaNoFechamento, AReceiptStandsOnlyWhenTheServerSettledIt)
{
    mataEmCadaGravacao(
        [&] {
            abreRecebimento(100);
            banco.ExecutaSQL(
                "INSERT INTO recbo (codrec, banco, nossonum) SELECT max(codigo), 1, max(codigo) FROM receber");
        },
        [&](int validas) {
            EXPECT_EQ(conta("SELECT count(*) FROM receber WHERE resp = 1 AND posicao = 'PG'"), validas);
            // Two rows for one receipt: the card's and the credit's.
            EXPECT_EQ(conta("SELECT count(*) FROM movpdv"), 2 * validas);
            EXPECT_EQ(conta("SELECT count(*) FROM recbo WHERE posicao = 'C'"), validas);
        });
}
