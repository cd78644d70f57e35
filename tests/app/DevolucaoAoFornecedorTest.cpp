/*
 * Returns goods to the supplier through the internal-movement screen and checks the fiscal note
 * that comes of it. A purchase is put straight into the tables, the return is typed against it,
 * and the note's lines are read back to see that CFOP, CST and ICMS follow the purchase's line and
 * not the product's present record. The first test also transmits the note and searches the XML
 * that was sent.
 */
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/interna/NotaMovInterna.h"
#include "movements/support/TesteComMovInterna.h"
#include "nfe/envio/Envio.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "nfe/forms/RegistroDeTelas.h"
#include "nfe/support/TransmissorDeTeste.h"
#include "platform/Arquivos.h"
#include "support/Tela.h"

namespace {

class DevolucaoAoFornecedor : public TesteComMovInterna {
protected:
    DevolucaoAoFornecedor() { RegistraTelasDeNotasFiscais(); }

    /// By the keys of the shop's own type, which gives taxed goods that code. Of the olive oils and olives that the
    /// search finds, the purchase has only one.
    void devolve(const char* cst, int quant)
    {
        // The typed 2 is the code of this movint row, so its cst1 has to be in place before the
        // screen reads it. The 7 and the 4 are the supplier and the purchase that both tests
        // insert.
        banco.ExecutaSQL("UPDATE movint SET cst1 = $1 WHERE codigo = 2", {cst});
        TFormEstMovInterna form;
        tela::mostra(form);
        tela::digita(QString("7\n2\n4\nAZEIT\n%1\n\n\n").arg(quant));
        operador.responde("Deseja gerar Nota Fiscal", true);
        fechaANota();
        tela::tecla(Qt::Key_F7);
    }

    // Sets up the answer and the handler without opening anything. They take effect later, inside
    // the F7 of devolve or inside GeraNotaMovInterna, so this must be called before either.
    void fechaANota()
    {
        operador.responde("Deseja processar a NF-e", false);
        tela::aoAbrir<TFormFisco_NfReg>([](auto&) {
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
    }
};

TEST_F(DevolucaoAoFornecedor, ItsNFeRefersToThePurchasesKeyAndKeepsItsTaxes)
{
    TransmissorDeTeste transmissor;
    transmissor.liga();
    // The key carries the model, series and number of the supplier's note: 55, 001 and 000000456,
    // in agreement with the refcia and serie inserted below.
    const QString chave = "31260333444555000181550010000004561123456780";
    banco.executaRoteiro(
        "INSERT INTO compra (codigo, refcia, serie, chavenfe, fornec, posicao) VALUES (4, '55-000000456', '1', '"
        + chave
        + "', 7, 'F');"
          "INSERT INTO icompra (codigo, codprod, quant, unitario, icms, reduc_icms) VALUES (4, 2, 10, 12.5, 12, 25)");
    devolve("020", 3);

    EXPECT_THAT(linhas("SELECT codprod, cfop, quant, aicms, reducbc FROM fc_nfi"),
                testing::ElementsAre("2|6202|3|12|25"));
    ASSERT_TRUE(ProcessaNFe(banco, 1)) << operador.mensagens.join(u'\n').toStdString();
    QString enviado;
    for (const QString& xml : ListaArquivos(transmissor.arquivo(""), "*.xml", Subpastas::Sim))
        enviado += LeArquivo(xml);
    EXPECT_THAT(enviado, Contem("<refNFe>" + chave + "</refNFe>"));
    // A movement that already has its note is refused a second one, which is why the loop below
    // empties fc_nfref before it generates again.
    EXPECT_THAT(falhaDe([&] { GeraNotaMovInterna(banco, 1); }), Contem("já vinculada"));

    // The purchase's line holds also where it has no ICMS, and though its product has come under substitution since.
    const std::pair<const char*, const char*> compras[] = {
        {"icms = 0, reduc_icms = 0, cfop = 6102", "6202|000|0|0"},
        {"icms = 12, reduc_icms = 0, cfop = 6102", "6202|000|12|0"},
        {"icms = 12, reduc_icms = 25, cfop = 6102", "6202|020|12|25"},
        {"icms = 12, reduc_icms = 0, cfop = 6403", "6411|060|0|0"},
        {"icms = 0, cfop = 6910, cst = '060'", "6411|060|0|0"},
    };
    banco.executaRoteiro("UPDATE estoque SET icms_sai = 'F' WHERE codigo = 2");
    for (const auto& [compra, esperado] : compras) {
        // The updates build on one another: the last row does not set reduc_icms and relies on the
        // 0 left by the row before it, so the order of the table matters.
        banco.executaRoteiro(QString("DELETE FROM fc_nfref; UPDATE icompra SET %1").arg(compra));
        fechaANota();
        GeraNotaMovInterna(banco, 1);
        EXPECT_EQ(linhas("SELECT cfop, cst, aicms, reducbc FROM fc_nfi ORDER BY id DESC LIMIT 1").value(0), esperado);
    }

    TFormEstMovInterna salva(1);
    tela::mostra(salva);
    EXPECT_EQ(tela::texto("edtNumVinculado") + " " + tela::texto("edtNomeNf"), "4 DISTRIBUIDORA VALE VERDE LTDA");
}

/// Goods for 45,00 that came with 12% of ICMS.
TEST_F(DevolucaoAoFornecedor, InTheSimplesItAlsoStatesWhatThePurchaseHad)
{
    banco.executaRoteiro(
        "UPDATE filiais SET enquadfisco = 1;"
        "INSERT INTO compra (codigo, refcia, serie, fornec, posicao) VALUES (4, '55-000000456', '1', 7, 'F');"
        "INSERT INTO icompra (codigo, codprod, quant, unitario, icms, cfop, cst) "
        "VALUES (4, 2, 10, 4.5, 12, 6102, '000')");
    CarregaFilialAtual(banco);
    devolve("900", 10);
    // The base is 10 x 4.50 = 45, and 12% of it gives the 5.4 in the note's total.
    EXPECT_THAT(linhas("SELECT cst, i.bicms, i.aicms, n.vicms FROM fc_nfi i JOIN fc_nf n USING (codigo)"),
                testing::ElementsAre("900|45|12|5.4"));
}

} // namespace
