/*
 * Plays a day of mistakes and outages at one till by pressing its keys, then reconciles the
 * server's database with the till's folder and the test authority's notes. The fixture's steps
 * share one database, one running till and one authority, so their order decides the final list of
 * sale values. The answers to a form are armed before the key or menu that opens it.
 */
#include "app/support/Conciliacao.h"
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "platform/Xml.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/cliente/FormClienteVenda.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormPagtoCR.h"
#include "pos/forms/pagamento/FormPagtoValor.h"

using testing::ElementsAre;

namespace {

/// An afternoon at one till, by its keys.
class Balcao : public TesteNoBalcao {
protected:
    void oClienteEscolhidoAntesTemODescontoDoSegmento()
    {
        tela::aoAbrir<TFormClienteVenda>([](auto&) {
            tela::preenche("edtCliente", "4\n");
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F5);
        vendeEmDinheiro("10*2\n");
        EXPECT_EQ(DocumentoXml(sefaz.notas().value(0).xml).raiz().busca("vNF").texto(), "190.00");
        viu({});
    }

    void orca(const QString& item, const QString& total)
    {
        emiteDav([&] {
            tela::digita("2\n1\n\n1\n" + item + "\n\n\n\n\n\n");
            tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
            tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
            // The 10 works as a percentage: 2*1 is 20,00 less 10% = 18,00, and item 3 is 30,00
            // less 10% = 27,00.
            tela::digita("10\n");
            EXPECT_EQ(tela::texto("edtTotalPlano"), total);
        });
        // Drops the messages of issuing the DAV, so that a later viu({}) judges what the till says
        // afterwards.
        balconista.mensagens.clear();
    }

    void importa(const char* dav)
    {
        tela::aoAbrir<TFormPreVendaSelect>([=](auto&) { tela::digita(QString(dav) + "\n"); });
        menu("mDav");
    }

    void umDavPegoPorEnganoVoltaDepoisDeUmaQueda()
    {
        orca("2*1", "18,00");
        orca("3", "27,00");
        importa("1");
        importa("2");
        EXPECT_EQ(tela::texto("edtTot1"), "45,00");
        tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("1\n"); });
        // Takes DAV 1 back out of the sale: 45,00 - 18,00 leaves 27,00, which must still be the
        // total after the restart.
        tela::tecla(Qt::Key_F3);
        balconista.responde("Deseja restaurar", true);
        liga(1);
        EXPECT_EQ(tela::texto("edtTot1"), "27,00");
        paga({}, {especie<TFormPagtoDN>("1")});
        importa("1");
        EXPECT_EQ(tela::texto("edtTot1"), "18,00");
        paga({}, {especie<TFormPagtoDN>("1")});
        EXPECT_THAT(linhas("SELECT posicao FROM davpre"), ElementsAre("F", "F"));
        viu({});
    }

    void umaVendaEmContingenciaCaiComASefazPelaMetade()
    {
        sefaz.foraDoAr();
        vendeEmDinheiro("4\n");
        sefaz.modo("status-only");
        cancelaAUltimaNFCe();
        viu({"Cancelamento de venda confirmado."});
        // The authority has to answer again before encerraODia sends the pending notes.
        sefaz.normal();
    }

    /// Also in a shop that exports by itself only at the register's closing.
    void oCreditoVoltaAssimQueAVendaSeAnula()
    {
        banco.ExecutaSQL("INSERT INTO credito (codigo, resp, valor, valorab, codfil) VALUES (1, 1, 20, 20, 1)");
        const auto vende = [] {
            tela::digita("3\n");
            paga({.cliente = 1}, {especie<TFormPagtoCR>("3", "1\n\n"), [] { tela::digita("5"); }});
        };
        // The rejected try must hand back the 20 of credit 1, or the second try could not spend
        // it. The card then pays 30 - 20 = 10 over both tries, not 20.
        sefaz.rejeita(778);
        vende();
        viu({"778", "Cancelada a Transação TEF", "o cliente não será cobrado"});
        sefaz.normal();
        vende();
        viu({});
        EXPECT_EQ(cartoes.front().cobrado(), 10_rs);
    }

    void encerraODia()
    {
        // The second export runs after the pending notes have gone out, and the program is closed
        // before the records are compared.
        menu("mExportar");
        enviaNotasPendentes();
        menu("mExportar");
        programa.reset();
    }
};

} // namespace

TEST_F(Balcao, AnAfternoonOfMistakesAndOutagesChargesEachCustomerWhatHeOwes)
{
    instalaComNFCe(1, Operadora::Discado);
    GravaConfig("Ecf_ExportarAuto", "FALSE");
    ASSERT_NO_FATAL_FAILURE(liga(1));
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    oClienteEscolhidoAntesTemODescontoDoSegmento();
    umDavPegoPorEnganoVoltaDepoisDeUmaQueda();
    oCreditoVoltaAssimQueAVendaSeAnula();
    umaVendaEmContingenciaCaiComASefazPelaMetade();
    encerraODia();
    ConciliaLoja(banco, {pastaDo(1)}, sefaz);
    ConciliaVendaAVenda(banco, {pastaDo(1)}, sefaz);
    // DAV 2 was paid before DAV 1, hence 27 before 18. The contingency sale and the rejected
    // credit sale must not appear.
    EXPECT_THAT(linhas("SELECT valor FROM venda WHERE cancelado IS NULL ORDER BY codigo"),
                ElementsAre("190", "27", "18", "30"));
}
