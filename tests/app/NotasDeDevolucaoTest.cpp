/*
 * Makes return invoices out of internal stock movements, to a supplier and from a customer, and
 * checks that they take over the taxes and the key of the document they refer to. A test stores
 * the purchase or the sale's NF-e, types the movement into its form, and lets F7 lead to the
 * question and then to the invoice form. ProcessaNFe afterwards sends the stored note to a test
 * transmitter, whose XML files can be searched. Answers and form callbacks have to be ready before
 * the key that needs them.
 */
#include "core/forms/FormPedeTexto.h"
#include "movements/forms/RegistroDeTelas.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/interna/NotaMovInterna.h"
#include "nfe/envio/Envio.h"
#include "nfe/forms/FormFisco_NfCon.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "nfe/forms/FormFisco_NfRegItem.h"
#include "nfe/forms/RegistroDeTelas.h"
#include "nfe/support/NotaParaEnvio.h"
#include "nfe/support/TransmissorDeTeste.h"
#include "platform/Arquivos.h"
#include "stock/forms/RegistroDeTelas.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

namespace {

/// Made with the shop's own types of movement.
class NotasDeDevolucao : public TesteComLoja {
protected:
    using Roteiro = std::function<void()>;

    NotasDeDevolucao()
    {
        RegistraTelasDeEstoque();
        RegistraTelasDeMovimentacao();
        RegistraTelasDeNotasFiscais();
    }

    /// The type gives taxed goods that code. Of the olive oils and olives that the search finds, the purchase has only
    /// one.
    void devolve(const char* cst, int quant)
    {
        // Type 2 is the one typed below, so the code has to be set before the form is filled in.
        banco.ExecutaSQL("UPDATE movint SET cst1 = $1 WHERE codigo = 2", {cst});
        // In order: supplier 7, movement type 2, purchase 4, the search text and the quantity.
        digita(QString("7\n2\n4\nAZEIT\n%1\n\n\n").arg(quant));
    }

    /// `naNota` is what is done in the invoice before it is saved.
    void digita(const QString& movimento, const Roteiro& naNota = {})
    {
        TFormEstMovInterna form;
        tela::mostra(form);
        tela::digita(movimento);
        operador.responde("Deseja gerar Nota Fiscal", true);
        // The question and the invoice form both come up during the F7 below, so they are prepared
        // first.
        fechaANota(naNota);
        tela::tecla(Qt::Key_F7);
    }

    void fechaANota(const Roteiro& antes = {})
    {
        // The callback runs after this method has returned, so it holds its own copy of `antes`.
        // An empty one has to be skipped, as calling an empty std::function throws.
        tela::aoAbrir<TFormFisco_NfReg>([antes, this](auto&) {
            if (antes)
                antes();
            operador.responde("Deseja processar a NF-e", false);
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
    }
};

TEST_F(NotasDeDevolucao, ThatToASupplierRefersToThePurchasesKeyAndKeepsItsTaxes)
{
    TransmissorDeTeste transmissor;
    transmissor.liga();
    const QString chave = "31260333444555000181550010000004561123456780";
    banco.executaRoteiro(
        "INSERT INTO compra (codigo, refcia, serie, chavenfe, fornec, posicao) VALUES (4, '55-000000456', '1', '"
        + chave
        + "', 7, 'F');"
          "INSERT INTO icompra (codigo, codprod, quant, unitario, icms, reduc_icms) VALUES (4, 2, 10, 12.5, 12, 25)");
    devolve("020", 3);

    // Three of the ten units bought go back, with the purchase's rate of 12% and reduction of 25%.
    EXPECT_THAT(linhas("SELECT codprod, cfop, quant, aicms, reducbc FROM fc_nfi"),
                testing::ElementsAre("2|6202|3|12|25"));
    ASSERT_TRUE(ProcessaNFe(banco, 1)) << operador.mensagens.join(u'\n').toStdString();
    QString enviado;
    for (const QString& xml : ListaArquivos(transmissor.arquivo(""), "*.xml", Subpastas::Sim))
        enviado += LeArquivo(xml);
    EXPECT_THAT(enviado, Contem("<refNFe>" + chave + "</refNFe>"));
    EXPECT_THAT(falhaDe([&] { GeraNotaMovInterna(banco, 1); }), Contem("já vinculada"));

    // The purchase's line holds also where it has no ICMS, and though its product has come under substitution since.
    const std::pair<const char*, const char*> compras[] = {
        {"icms = 0, reduc_icms = 0, cfop = 6102", "6202|000|0|0|0"},
        {"icms = 12, reduc_icms = 0, cfop = 6102", "6202|000|12|0|0"},
        {"icms = 12, reduc_icms = 25, cfop = 6102", "6202|020|12|25|0"},
        {"icms = 18, reduc_icms = 0, cfop = 6102, cst = '051', percdiferimento = 33.33", "6202|051|18|0|2.25"},
        {"icms = 12, reduc_icms = 0, percdiferimento = 0, cfop = 6403", "6411|060|0|0|0"},
        {"icms = 0, cfop = 6910, cst = '060'", "6411|060|0|0|0"},
    };
    banco.executaRoteiro("UPDATE estoque SET icms_sai = 'F' WHERE codigo = 2");
    for (const auto& [compra, esperado] : compras) {
        // A movement whose note is linked is refused, as checked above, so the link is removed
        // before each new note.
        banco.executaRoteiro(QString("DELETE FROM fc_nfref; UPDATE icompra SET %1").arg(compra));
        fechaANota();
        GeraNotaMovInterna(banco, 1);
        // The earlier notes remain, so only the newest line is compared.
        EXPECT_EQ(
            linhas("SELECT cfop, cst, aicms, reducbc, valordiferimento FROM fc_nfi ORDER BY id DESC LIMIT 1").value(0),
            esperado);
    }

    // Opened again, the saved movement must still show purchase 4 and the supplier.
    TFormEstMovInterna salva(1);
    tela::mostra(salva);
    EXPECT_EQ(tela::texto("edtNumVinculado") + " " + tela::texto("edtNomeNf"), "4 DISTRIBUIDORA VALE VERDE LTDA");
}

TEST_F(NotasDeDevolucao, WhoeverCancelsOneIsToldThatTheGoodsStayOutAndHowTheyComeBack)
{
    TransmissorDeTeste transmissor;
    transmissor.liga();
    banco.executaRoteiro("INSERT INTO compra (codigo, refcia, serie, fornec, posicao, emissao) "
                         "VALUES (4, '01-000000456', '1', 7, 'F', current_date);"
                         "INSERT INTO icompra (codigo, codprod, quant, unitario, icms) VALUES (4, 2, 10, 12.5, 12);"
                         "INSERT INTO movintu (codigo, coduser) VALUES (2, 2)");
    const auto saldo = [&] { return banco.escalar("SELECT sum(qtl) FROM estqt WHERE codprod = 2").valor(); };
    // Taken before the return, as both later comparisons start from it.
    const Currency antes = saldo();
    devolve("000", 3);

    // Authorises the note, then cancels it from the list of notes, where it is the last row. A
    // failed ASSERT in here leaves only the lambda, not the test.
    const auto cancela = [&](int nota) {
        ASSERT_TRUE(ProcessaNFe(banco, nota)) << operador.mensagens.join(u'\n').toStdString();
        // Drops what the sending said, so that the messages checked later come from the
        // cancellation.
        operador.mensagens.clear();
        TFormFisco_NfCon notas;
        tela::mostra(notas);
        tela::tecla(Qt::CTRL | Qt::Key_F);
        tela::controle<GradeBase>("dbGrid").Ultimo();
        operador.responde("deve ser cancelado junto a SEFAZ", true);
        // The NF-e standard asks for a reason of at least 15 characters; this one has 20.
        tela::aoAbrir<TFormPedeTexto>([](auto&) { tela::digita("Era outra quantidade\n"); });
        tela::tecla(Qt::Key_F8);
        EXPECT_EQ(linhas({"SELECT nfe_sit FROM fc_nf WHERE codigo = $1", {nota}}).value(0), "C");
    };
    cancela(1);
    EXPECT_TRUE(operador.viu(
        "Esta NF-e é da Movimentação Interna nº 1. Cancelá-la não desfaz a movimentação: o estoque fica como está. Em "
        "Retaguarda, Estoque, Abrir Movimentação Interna, gere outra NF-e ou, respondendo Não, estorne os itens com F3."));
    // The cancelled note does not bring the 3 units back.
    EXPECT_EQ(saldo(), antes - 3);

    {
        TFormEstMovInterna movimento(1);
        // Showing a movement whose note was cancelled raises this question again, so the answers
        // are ready before mostra(). The wait lets the second note be stored before the form is
        // destroyed.
        operador.responde("Deseja gerar Nota Fiscal", true);
        fechaANota();
        tela::mostra(movimento);
        tela::espera([&] { return banco.escalar("SELECT count(*) FROM fc_nf").inteiro() == 2; });
    }
    cancela(2);

    TFormEstMovInterna movimento(1);
    // The other way out: with No the movement stays open, and F3 reverses its item, which restores
    // the balance.
    operador.responde("Deseja gerar Nota Fiscal", false);
    tela::mostra(movimento);
    operador.responde("Confirma estorno de item?", true);
    tela::tecla(Qt::Key_F3);
    EXPECT_EQ(saldo(), antes);
}

/// Goods for 45,00 that came with 12% of ICMS.
TEST_F(NotasDeDevolucao, InTheSimplesThatToASupplierAlsoStatesWhatThePurchaseHad)
{
    banco.executaRoteiro(
        "UPDATE filiais SET enquadfisco = 1;"
        "INSERT INTO compra (codigo, refcia, serie, fornec, posicao) VALUES (4, '55-000000456', '1', 7, 'F');"
        "INSERT INTO icompra (codigo, codprod, quant, unitario, icms, cfop, cst) "
        "VALUES (4, 2, 10, 4.5, 12, 6102, '000')");
    // Reads the branch again, now that its tax regime has changed in the table.
    CarregaFilialAtual(banco);
    devolve("900", 10);
    // All 10 units at 4.50 make a base of 45, and 12% of it is 5.40. Both the line and the note
    // state it, although the code is 900.
    EXPECT_THAT(linhas("SELECT cst, i.bicms, i.aicms, n.vicms FROM fc_nfi i JOIN fc_nf n USING (codigo)"),
                testing::ElementsAre("900|45|12|5.4"));
}

/// The authority takes no cancellation after 24 hours, so the goods come back by the shop's own type of movement.
TEST_F(NotasDeDevolucao, ThatOfASaleRefersToItsNFeAndGivesBackWhatIcmsItHadInEitherRegime)
{
    TransmissorDeTeste transmissor;
    transmissor.liga();
    const QString tipo = banco.escalar("SELECT codigo FROM movint WHERE nome = 'DEVOLUCAO DE VENDA'").texto();
    // One case for each regime: the codes for the movement types, the changes to the note that was
    // sold, and what the return must hold. In regime 3 the base of 100 at 18% gives back 18; in
    // regime 1 the sale had no ICMS, so the return has none.
    const struct {
        int regime;
        const char* codigos;
        Atribuicoes vendido;
        const char* devolvido;
    } casos[] = {
        {3, "cst1 = '000', cst2 = '060', cst3 = '040', cst4 = '041'", {{"cst", "000"}}, "EN|A|1202|000|50|100|10|18"},
        {1,
         "cst1 = '900', cst2 = '500', cst3 = '300', cst4 = '400'",
         {{"cst", "102"}, {"bicms", 0}, {"aicms", 0}},
         "EN|A|1202|900|50|0|10|0"}};
    for (const auto& caso : casos) {
        SCOPED_TRACE(caso.regime);
        banco.executaRoteiro(QString("UPDATE filiais SET enquadfisco = %1; UPDATE movint SET %2 WHERE cst1 <> '';"
                                     "UPDATE estoque SET custo = 6.25, piscof = 1 WHERE codigo = 1")
                                 .arg(caso.regime)
                                 .arg(caso.codigos));
        CarregaFilialAtual(banco);
        // Gives each round its own number, 903 and then 901, by which the movement form finds the
        // sale.
        const int numero = 900 + caso.regime;
        const int primeira = GravaNotaParaEnvio(banco, {caso.vendido}, {{"crt", caso.regime}, {"numero", numero}});
        ASSERT_TRUE(ProcessaNFe(banco, primeira)) << operador.mensagens.join(u'\n').toStdString();
        const QString chave = linhas({"SELECT nfe_key FROM fc_nf WHERE codigo = $1", {primeira}}).value(0);

        // In order: customer 1, the type of movement, the number of the sale's NF-e, product 1 and
        // 10 units.
        digita(QString("1\n%1\n%2\n1\n10\n\n\n").arg(tipo).arg(numero));

        // The return is the newest note, as it was made after the sale's.
        const int devolucao = banco.escalar("SELECT max(codigo) FROM fc_nf").inteiro();
        ASSERT_TRUE(ProcessaNFe(banco, devolucao)) << operador.mensagens.join(u'\n').toStdString();
        EXPECT_THAT(linhas({"SELECT n.operacao, n.nfe_sit, i.cfop, i.cst, i.cstpis, i.basepis, i.quant, n.vicms "
                            "FROM fc_nf n JOIN fc_nfi i USING (codigo) WHERE codigo = $1",
                            {devolucao}}),
                    testing::ElementsAre(caso.devolvido));
        QString enviado;
        for (const QString& xml : ListaArquivos(transmissor.arquivo(""), "*.xml", Subpastas::Sim))
            enviado += LeArquivo(xml);
        // The folder also holds the files of earlier rounds, so the check looks for this round's
        // key.
        EXPECT_THAT(enviado, Contem("<refNFe>" + chave + "</refNFe>"));
        // Goods that come back at the sale's price must not change the cost.
        EXPECT_THAT(linhas("SELECT custo FROM estoque WHERE codigo = 1"), testing::ElementsAre("6.25"));
    }
    EXPECT_THAT(linhas("SELECT qtl FROM estqt WHERE codprod = 1"), testing::ElementsAre("120"));
}

TEST_F(NotasDeDevolucao, ThatOfASaleGivesBackSubstitutionOnceItsItemHasTheCodeTheMarginAndTheCfop)
{
    TransmissorDeTeste transmissor;
    transmissor.liga();
    ASSERT_TRUE(ProcessaNFe(banco, GravaNotaParaEnvio(banco, {{}}, {{"numero", 901}})));
    // The script runs inside the invoice form, before F7 saves it. F4 opens the item, whose own
    // callback has to be set first.
    digita("1\n6\n901\n1\n10\n\n\n", [&] {
        tela::aoAbrir<TFormFisco_NfRegItem>([&](auto&) {
            for (const auto& [campo, texto] :
                 {std::pair{"edtCFOP", "1411\n"}, {"edtCST", "010\n"}, {"edtMvaSt", "40\n"}})
                tela::preenche(campo, texto);
            operador.responde("Dados OK?", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F4);
    });
    const int devolucao = banco.escalar("SELECT max(codigo) FROM fc_nf").inteiro();
    ASSERT_TRUE(ProcessaNFe(banco, devolucao)) << operador.mensagens.join(u'\n').toStdString();
    // The margin raises the base of 100 to 140. At 18% that is 25.20, less the 18 of the note's
    // own ICMS, so 7.20 of substitution and a total of 107.20.
    EXPECT_THAT(linhas({"SELECT n.nfe_sit, i.cfop, i.cst, n.totitens, n.vicms, n.vsubst, n.totnf "
                        "FROM fc_nf n JOIN fc_nfi i USING (codigo) WHERE codigo = $1",
                        {devolucao}}),
                testing::ElementsAre("A|1411|010|100|18|7.2|107.2"));
}

} // namespace
