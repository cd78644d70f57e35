/*
 * Takes the server back to an earlier copy of its database while the till keeps its own files,
 * then checks that the till sends again what the server lost. The order is fixed: export, note the
 * sale count in antesDeReenviar, copia, more work, export, situacao, volta and reenvia. The
 * snapshots from situacao before and after must be equal.
 */
#include "app/support/Conciliacao.h"
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "finance/support/Titulos.h"
#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCR.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/pagamento/TotaisFechamento.h"
#include "support/SoTeclaEnter.h"

namespace {

/// A till whose server is taken back to the morning's backup, after it has exported its day.
class CopiaDeSeguranca : public TesteNoBalcao {
protected:
    ~CopiaDeSeguranca() override
    {
        // Connects to the postgres database because PostgreSQL cannot drop the one in use by the
        // session. FORCE ends sessions still open on the copy.
        Banco({.nome = "postgres"}).executaRoteiro("DROP DATABASE IF EXISTS " + backup + " (FORCE)");
    }

    void abre()
    {
        GravaConfig("Ecf_ExportarAuto", "TRUE");
        ASSERT_NO_FATAL_FAILURE(liga(1));
        confirmara<TFormAbertura>("50");
        menu("mAbertura");
    }

    // Replaces destino with a copy of origem. PostgreSQL refuses a template that has other
    // sessions, so the program and the test's own connection are closed first. CREATE DATABASE
    // cannot run inside a transaction, hence its own call. The till is running again on return.
    void clona(const QString& origem, const QString& destino)
    {
        programa.reset();
        banco.fecha();
        Banco servidor({.nome = "postgres"});
        servidor.executaRoteiro("DROP DATABASE IF EXISTS " + destino + " (FORCE)");
        servidor.executaRoteiro("CREATE DATABASE " + destino + " TEMPLATE " + origem);
        banco.conecta(endereco);
        liga(1);
    }

    void copia() { clona(endereco.nome, backup); }
    void volta() { clona(backup, endereco.nome); }

    void exporta()
    {
        menu("mExportar");
        menu("mExportar");
    }

    // Needs antesDeReenviar to hold the count at the time of the copy. The first export answers
    // the question with Enter and must change nothing; the second agrees and sends.
    void reenvia()
    {
        SoTeclaEnter enter;
        {
            const UsaOperador usa(enter);
            menu("mExportar");
        }
        EXPECT_THAT(enter.perguntas, testing::Contains(Contem("O servidor não tem mais ")));
        EXPECT_EQ(linhas(vendas), antesDeReenviar) << "Enter leaves the server as it is";
        balconista.responde("O servidor não tem mais ", true);
        exporta();
    }

    /// All that sales leave on the server, without the keys that it draws and the days that it notes.
    QStringList situacao()
    {
        QStringList tudo;
        for (const char* consulta : {
                 "SELECT codoff, valor, descacres, cancelado IS NULL, resp, nfce_num FROM venda ORDER BY codoff",
                 "SELECT codoff, movto, especie, valor FROM movpdv WHERE movto LIKE 'VE%' ORDER BY 1, 2, 3, 4",
                 "SELECT docto, parcela, resp, posicao, valorab FROM receber ORDER BY 1, 2, 3",
                 "SELECT autorizacao, valor, posicao FROM icartao ORDER BY 1, 2",
                 "SELECT codigo, posicao, valorab FROM credito ORDER BY 1",
                 "SELECT codigo, posicao, valor FROM creditopg ORDER BY 1, 2, 3",
                 "SELECT codprod, qtl FROM estqt WHERE qtl <> 100 ORDER BY 1",
                 "SELECT especie, numero, posicao, vcontabil FROM fc_regs ORDER BY 1, 2",
                 "SELECT coo, flagop, codvnd > 0 FROM fc_ecfops ORDER BY 1, 2",
             })
            tudo << linhas(consulta) << "--";
        return tudo;
    }

    const QString backup = endereco.nome + "_copia";
    const Sql vendas{"SELECT count(*) FROM venda"};
    QStringList antesDeReenviar;
};

TEST_F(CopiaDeSeguranca, TheTillSendsAgainWhatTheServerLostAndNamesWhatItCannot)
{
    instalaComNFCe(1, Operadora::Cappta);
    abre();
    banco.ExecutaSQL("INSERT INTO credito (codigo, resp, valor, valorab, codfil) VALUES (1, 1, 20, 20, 1)");
    LancaTitulo(banco, {.valor = 100_rs, .resp = 2});
    vendeEmDinheiro("1\n");
    vendeEmDinheiro("4\n");
    exporta();
    antesDeReenviar = linhas(vendas);
    copia();

    // The sale of item 4 is in the copy but its cancellation is not, so a sale that the server
    // still has must be updated too.
    cancelaAUltimaNFCe();
    tela::digita("3*3\n");
    paga({.cliente = 1, .plano = 3}, {especie<TFormPagtoCC>("6")});
    tela::digita("2*5\n");
    paga({}, {especie<TFormTefFormaPagto>("5", "1")});
    tela::digita("2\n");
    paga({.cliente = 1}, {especie<TFormPagtoCR>("3", "1\n\n")});
    exporta();
    const QStringList antes = situacao();
    EXPECT_THAT(antes, testing::Contains(Contem("|80|F"))) << "the card's receivable";
    volta();
    reenvia();
    EXPECT_EQ(situacao(), antes);
    // The program is closed before the records are compared, and started again for the second
    // half.
    programa.reset();
    ConciliaLoja(banco, {pastaDo(1)}, sefaz);
    ConciliaVendaAVenda(banco, {pastaDo(1)}, sefaz);

    liga(1);
    tela::aoAbrir<TFormRecebimento>([](auto&) {
        tela::digita("2\n\n");
        pagara({especie<TFormPagtoDN>("1")});
        tela::tecla(Qt::Key_F7);
    });
    menu("mRecebimento");
    confirmara<TFormDevolucVnd>("2\n1\n");
    menu("mDevolucao");
    exporta();
    // Looks up programa on each call, because volta replaces it with a new one.
    const auto gaveta = [&] { return CalculaTotaisFechamento(programa->pdv().caixa).especies.DN; };
    const Currency naGaveta = gaveta();
    // Goes back to the same morning copy, so the sales sent again above are lost once more, along
    // with the receipt and the return.
    volta();
    balconista.mensagens.clear();
    reenvia();
    viu({"O recebimento de 100,00 de 2.", "A devolução de 10,00 de ", "exportação concluído", "exportação concluído"});
    // Equal to the state before the receipt and the return: those two are named to the operator
    // and not redone on the server, while the till's cash still counts them.
    EXPECT_EQ(situacao(), antes);
    EXPECT_EQ(gaveta(), naGaveta);
}

TEST_F(CopiaDeSeguranca, ThePrintersDocumentsComeBackWithTheirSales)
{
    instalaComEcf(1, Operadora::Discado);
    abre();
    // The copy is made before any sale, so both sales, the cancellation and the printer's records
    // must all come from the till.
    exporta();
    antesDeReenviar = linhas(vendas);
    copia();
    vendeEmDinheiro("1\n");
    vendeEmDinheiro("4\n");
    menu("mCancelaUltimaVenda");
    exporta();
    const QStringList antes = situacao();
    volta();
    reenvia();
    EXPECT_EQ(situacao(), antes);
}

} // namespace
