/*
 * Drives the fiscal menu and the files and reports behind it through scripted dialogs. A test
 * registers with tela::aoAbrir what to do in a form, or with operador.responde what to answer, and
 * then calls the code that opens the form or asks the question. Results are read back from the
 * files in pasta, whose signature EadConfere checks, from the printer's tape and from
 * operador.mensagens. Till, database and clock are shared within a test, so the order of sales,
 * clock changes and menu calls decides what the reports hold.
 */
#include "core/AssinaturaDeProduto.h"
#include "core/Configuracao.h"
#include "core/Telas.h"
#include "fiscal_devices/ecf/ComprovantesEcf.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "fiscal_devices/forms/FormPaf_Estoque.h"
#include "fiscal_devices/forms/FormPaf_MenuFiscal.h"
#include "fiscal_devices/forms/FormPaf_ParametrosComando.h"
#include "fiscal_devices/paf/ArquivosDeProdutos.h"
#include "fiscal_devices/paf/DavEmitidos.h"
#include "fiscal_devices/paf/DiaFiscal.h"
#include "fiscal_devices/paf/Ead.h"
#include "fiscal_devices/paf/RequisitoIX.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "support/Tela.h"
#include "till_state/RotinasCaixa.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::Not;

namespace {

class MenuFiscal : public DiaFiscal {
protected:
    /// Chooses an option, after which the menu must have closed.
    void escolhe(const QString& botao)
    {
        // The script must be in place before AbreMenuFiscal, since the form opens, and the click
        // happens, inside that call.
        tela::aoAbrir<TFormPaf_MenuFiscal>([&](auto&) { tela::clica(botao); });
        AbreMenuFiscal(caixa);
    }

    template <class Dialogo>
    void escolhe(const QString& botao, const std::function<void()>& roteiro)
    {
        // Scripts nest in the order the forms open: the dialog's is registered from within the
        // menu's, just before the click that opens the dialog. A roteiro therefore runs with the
        // dialog on screen.
        tela::aoAbrir<TFormPaf_MenuFiscal>([&](auto&) {
            tela::aoAbrir<Dialogo>([&](auto&) { roteiro(); });
            tela::clica(botao);
        });
        AbreMenuFiscal(caixa);
    }

    void confirma(const QString& pergunta)
    {
        // Registered first, because F7 raises the question while the key is being handled.
        operador.responde(pergunta, true);
        tela::tecla(Qt::Key_F7);
    }

    // Chooses by position, so reordering a combo's items changes what the tests ask for.
    static void seleciona(const QString& combo, int indice)
    {
        tela::controle<QComboBox>(combo).setCurrentIndex(indice);
    }

    // Sales and reduction stay on 10/03/2026 while the clock moves on to the 11th, so a report for
    // today and one for the day of the movement differ.
    void noDiaSeguinteAReducao()
    {
        vendeEReduz();
        AjustaRelogio(Agora().addDays(1));
    }
};

TEST_F(MenuFiscal, FromTheLoginOnlyFilesAreOfferedAndInASaleNothing)
{
    TFormLoginPaf login(caixa);
    tela::mostra(login);
    tela::aoAbrir<TFormPaf_MenuFiscal>([](TFormPaf_MenuFiscal& menu) {
        QStringList habilitados;
        for (const QPushButton* botao : menu.findChild<QWidget*>("pnlCorpo")->findChildren<QPushButton*>()) {
            if (botao->isEnabled())
                habilitados << botao->objectName();
        }
        EXPECT_THAT(habilitados,
                    ElementsAre("btnTabProd", "btnEstoque", "btnMovtoEcf", "btnVendaPorPeriodo", "btnIndiceTecProd"));
        EXPECT_EQ(tela::texto("lblSerial"), serieDoEcfDeTeste);
        EXPECT_EQ(tela::foco(), "btnTabProd");
        tela::tecla(Qt::Key_Down);
        EXPECT_EQ(tela::foco(), "btnEstoque");
        tela::aoAbrir<TFormPaf_Estoque>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::digita("al\n");
    });
    tela::tecla(Qt::Key_F1);
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("índices técnicos")));

    // One item leaves a coupon open, and in that state AbreMenuFiscal must throw.
    vendeNoEcf({.quant = 1, .unitario = 1});
    EXPECT_THAT(falhaDe([&] { AbreMenuFiscal(caixa); }), Contem("estando em movimento"));
}

TEST_F(MenuFiscal, ATillThatSellsWithoutThePrinterKeepsItsTitle)
{
    caixa.ecf.EcfDesligado = true;
    MostraMensagemPDV(caixa, "Caixa Disponível");
    EcfVirtual::provoca(FalhaEcf::Desligada);
    tela::aoAbrir<TFormPaf_MenuFiscal>([](auto&) { tela::tecla(Qt::Key_Escape); });
    AbreMenuFiscal(caixa);
    EXPECT_EQ(caixa.letreiro.unica, "Caixa Disponível");
}

TEST_F(MenuFiscal, EachReadingGoesToItsOwnSignedFileAndAFailedOneToNone)
{
    noDiaSeguinteAReducao();
    // opcao and metodo are positions in the dialog's two combos. opcao also decides how the range
    // is given: 1 uses codes, 0 uses dates.
    const struct {
        QString botao;
        int opcao, metodo;
        QString arquivo, trecho;
    } casos[] = {{"btnLMFC", 0, 1, "LMFC.txt", "01T18,00%"},
                 {"btnLMFC", 1, 2, "AtoCotepe1704.txt", "E12000001000004"},
                 {"btnLMFS", 1, 1, "LMFS.txt", "95,00"},
                 {"btnEspelhoMFD", 0, 0, "espelhoMFD.txt", "REDUÇÃO Z"},
                 {"btnArqMFD", 1, 0, "arqMFD.txt", "CANCELAMENTO ITEM 002"}};
    for (const auto& caso : casos) {
        // Makes one request, over a range with movement or one without. By codes that is 1 to 1
        // against 90 to 99; by dates, 10/03/2026 against the dates the dialog opens with.
        const auto pede = [&](bool comMovimento) {
            escolhe<TFormPaf_ParametrosComando>(caso.botao, [&] {
                seleciona("boxOpcao", caso.opcao);
                seleciona("boxMetodo", caso.metodo);
                if (caso.opcao == 1)
                    tela::preenche("edtCodIni", comMovimento ? "1\n1" : "90\n99");
                else if (comMovimento)
                    tela::preenche("edtDataIni", "10032026\n");
                confirma("Confirma solicitação do Menu Fiscal ?");
            });
        };
        pede(true);
        EXPECT_TRUE(EadConfere(pasta + caso.arquivo));
        EXPECT_THAT(LeLinhas(pasta + caso.arquivo).join('\n'), Contem(caso.trecho));

        // Leaves an old reading where the printer writes its output, so that a failed request that
        // picked it up would be noticed. The signed file of the successful request has the same
        // name and must go too.
        GravaArquivo(caixa.ecf.ArquivoSaidaEcf, "UMA LEITURA ANTIGA");
        pede(false);
        EXPECT_THAT(operador.mensagens.last(), Contem("Falha na leitura"));
        EXPECT_FALSE(QFile::exists(pasta + caso.arquivo));
    }
    EXPECT_THAT(falhaDe([] { ValidaLeituraFiscal({.porNumero = true, .primeiro = 5, .ultimo = 3}); }),
                Contem("Código inicial"));
}

TEST_F(MenuFiscal, ReportsArePrintedAndLeaveNoDocumentOpen)
{
    noDiaSeguinteAReducao();
    GravaConfig({{"ESTADO", "RJ"}, {"DavAtiv", "TRUE"}});
    banco.executaRoteiro(
        "INSERT INTO davpre (codigo, codoff, emissao, total, codfil) VALUES (42, 7, '2026-03-11 08:00', 1234.5, 1)");
    ASSERT_TRUE(GeraArquivoRequisitoIX());
    EXPECT_TRUE(EadConfere(ArquivoRequisitoIX()));

    for (const char* botao : {"btnLX", "btnIdPafEcf", "btnParamConfig"}) {
        operador.responde("Confirma emissão", true);
        escolhe(botao);
    }
    escolhe<TFormPaf_MeiosPagto>("btnMeiosPagto", [&] {
        tela::preenche("edtDataIni", "10032026\n");
        confirma("Dados OK?");
    });
    escolhe<TFormPaf_DavEmitidos>("btnDavEmitidos", [&] {
        tela::preenche("edtDataIni", "11032026\n");
        confirma("Dados OK?");
    });

    // md5sum prints the digest before the file name, so the first 32 characters are the digest of
    // the running test program, which the identification report must also print.
    const QString md5 = Executa("md5sum", {QCoreApplication::applicationFilePath()}).saida.left(32);
    // Line breaks are taken out of the tape because a long text may be split over two printed
    // lines. The amounts add up: 50,00 of cash sales and 9,00 of a non-fiscal receipt make 59,00,
    // and with 20,00 on card the day's 79,00.
    for (const QString& impresso :
         QStringList{"LEITURA X", "FISCAL_DEVICES_TESTS" + md5, "PostgreSQL",
                     "CUPOM MANIA.......................................:SIM", "0000000000007 11/03/2026",
                     "10/03/2026 - Dinheiro - Comp. Não Fiscal - 9,00", "SOMA DO DIA 10/03/2026 = 79,00",
                     "Dinheiro - 59,00", "COO DAV: N.E.  COO VIN: N.C.           1.234,50"})
        EXPECT_TRUE(fita().remove('\n').contains(impresso)) << impresso.toStdString();
    EXPECT_TRUE(base.ecfop.emQue(&EcfOpDbf::data, [](const QDateTime& data) { return !data.isValid(); }).empty());
    EXPECT_TRUE(vendeNoEcf({.quant = 1, .unitario = 1}));
}

TEST_F(MenuFiscal, TheProductTableMarksWhatWasTamperedWith)
{
    const QString arquivo = pasta + "tabprod.txt";
    // The blank after the code keeps product 1 from matching 10. Without a match, value(0) gives
    // an empty text and the comparison fails.
    const auto produto = [&](int codigo) {
        return Registros(arquivo, QString(R"(P2\d{14}%1 )").arg(codigo)).value(0).mid(80);
    };
    const QString nome = banco.escalar("SELECT nome FROM estoque WHERE codigo = 1").texto();
    // Signs product 1 again with the values it should hold, so its record comes out unmarked,
    // while product 3 keeps the signature it had.
    banco.ExecutaSQL("UPDATE estoque SET assinatura = $1 WHERE codigo = 1",
                     {est_GeraAssinatura({.codigo = 1, .nome = nome, .icmsSai = "T", .venda = 10, .aliquota = 18})});
    operador.responde("Tabela de Mercadoria", true);
    escolhe("btnTabProd");

    EXPECT_TRUE(EadConfere(arquivo));
    EXPECT_EQ(produto(1).remove(6, 2), "UN    T1800000000001000");
    EXPECT_EQ(produto(3).remove(6, 2), "UN????F0000000000003000");
    EXPECT_EQ(Registros(arquivo, "P9").value(0).right(6).toInt(), Registros(arquivo, "P2").size());
    EXPECT_THAT(Registros(arquivo, "P1"), ElementsAre(Not(Contem("?"))));

    // A deleted row has no record to carry a mark, so the mark goes into P1. Without the key the
    // call fails, yet the file is written again: the earlier P1 had no question mark.
    banco.ExecutaSQL("DELETE FROM estinc WHERE codigo = 2");
    QFile::remove(ArquivoDaChaveEAD());
    EXPECT_FALSE(GeraArquivoTabProd(banco));
    EXPECT_EQ(operador.mensagens.last(), "Falha ao gerar Registro EAD.");
    EXPECT_THAT(Registros(arquivo, "P1"), ElementsAre(Contem("???")));
}

TEST_F(MenuFiscal, TheStockIsThatOfBeforeTheDaysFirstDocument)
{
    vendeNoEcf({.quant = 1, .unitario = 1});
    fechaNoEcf();
    // Two sizes in the store and one in the deposit; another store's goods, and what came in after the first coupon.
    banco.executaRoteiro(R"(
        DELETE FROM razaloja WHERE codigo = 18;
        DELETE FROM estqt WHERE codprod = 18;
        SELECT usp_AtuEstoque(18, m.data::timestamp, 'BL', '', quant, 0, 0, tipo, 1, codfil, '', 0, 0, grade, 0, false)
        FROM (VALUES ('2026-03-08', -7, 'L', 1, 1), ('2026-03-09', 3, 'L', 1, 2), ('2026-03-09', 1.5, 'D', 1, 1),
                     ('2026-03-09', 50, 'L', 2, 1), ('2026-03-10 12:00', 60, 'L', 1, 1)) m (data, quant, tipo, codfil, grade))");
    escolhe<TFormPaf_Estoque>("btnEstoque", [&] {
        // Confirming with an empty list gives "Item não lançado.", and the second 2 below gives
        // "Item já lançado.". F6 then removes product 2, which leaves 18 as the one E2 record.
        seleciona("boxOpcao", 1);
        confirma("Arquivo Eletrônico de Estoque");
        for (const char* codigo : {"2\n", "18\n", "2\n"}) {
            tela::preenche("edtCodigo", codigo);
            tela::tecla(Qt::Key_F5);
        }
        operador.responde("Excluir?", true);
        tela::tecla(Qt::Key_F6);
        confirma("Arquivo Eletrônico de Estoque");
    });

    EXPECT_THAT(operador.mensagens, ElementsAre("Item não lançado.", "Item já lançado.", Contem("gerado com sucesso")));
    EXPECT_TRUE(EadConfere(pasta + "Estoque.txt"));
    EXPECT_THAT(Registros(pasta + "Estoque.txt", "E1"), ElementsAre(Contem("ECF VIRTUAL         202603100900")));
    // Three decimals: -7 + 3 + 1.5 = -2.5 is written as -000002500. The 50 of store 2 and the 60
    // that came in at 12:00, after the 09:00 coupon, are left out.
    EXPECT_THAT(Registros(pasta + "Estoque.txt", "E2"), ElementsAre(Contem("UN    -000002500")));
}

TEST_F(MenuFiscal, DavRecordsKeepTheirWidthWhateverTheyHold)
{
    // Two of the four DAVs belong in the file: 44 is from the next day and 45 from another store.
    // Product 4's name holds a line break followed by EAD, which must not start a new line in the
    // file.
    banco.executaRoteiro(R"(
        INSERT INTO davpre (codigo, codoff, emissao, resp, total, codfil)
        VALUES (42, 7, '2026-03-10 23:00', 1, 18.5, 1), (43, 8, '2026-03-10', 0, 12345678, 1), (44, 9, '2026-03-11', 0, 1, 1),
               (45, 10, '2026-03-10', 0, 7, 2);
        INSERT INTO davpre_i (codigo, seq, codprod, quant, unitario, descacres, posicao) VALUES (42, 1, 1, 2, 10, -1.5, 'F'), (42, 2, 4, 1, 12, 0, 'C'),
            (42, 3, 8, 500, 0.0149, 0, 'F');
        UPDATE estoque SET nome = E'OVOS\nEAD' WHERE codigo = 4)");
    ASSERT_TRUE(GeraArquivoDavEmitidos(caixa, {Hoje(), Hoje()}));

    const QString arquivo = pasta + "Dav_Emitidos.txt";
    EXPECT_TRUE(EadConfere(arquivo));
    // The first item is 2 x 10,00 - 1,50 = 18,50. The third is 500 x 0,0149 = 7,45, but its price
    // field holds cents: 500 x 0,01 = 5,00, and the missing 2,45 goes in as a surcharge. S marks
    // the item whose posicao is C.
    EXPECT_THAT(Registros(arquivo, "D3"),
                ElementsAre(Contem("00001000"
                                   "00000150"
                                   "00000000"
                                   "00000000001850T1800N"),
                            Contem("1200I1   S"),
                            Contem("00000001"
                                   "00000000"
                                   "00000245"
                                   "00000000000745")));
    EXPECT_EQ(Registros(arquivo, "D3").value(0).left(15), "D30000000000007");
    EXPECT_EQ(Registros(arquivo, "D2").value(0).size(), Registros(arquivo, "D2").value(1).size());
    EXPECT_THAT(Registros(arquivo, "D9"), ElementsAre(Contem("000002000003")));

    // With this setting the store's row in estoque_aux wins over the product's own tax, and T1800
    // becomes F1.
    GravaConfig("CompraCustoPorFilial", "TRUE");
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil, icms_sai) VALUES (1, 1, 'F')");
    ASSERT_TRUE(GeraArquivoDavEmitidos(caixa, {Hoje(), Hoje()}));
    EXPECT_THAT(Registros(arquivo, "D3").value(0), Contem("1850F1   N")) << "the store's own tax";
}

TEST_F(MenuFiscal, TheMovementAndTheSalesOfAPeriodAreSigned)
{
    noDiaSeguinteAReducao();
    escolhe<TFormPAF_MovimentoPorEcf>("btnMovtoEcf", [&] {
        // The first confirmation keeps the dialog's own dates, which have no reduction, and is
        // refused; the second covers 01 to 11/03/2026.
        confirma("Registros de 01 a 07");
        tela::preenche("edtDataIni", "01032026\n");
        tela::preenche("edtDataFim", "11032026\n");
        confirma("Registros de 01 a 07");
    });
    EXPECT_TRUE(operador.viu("Não há Redução Z"));
    EXPECT_TRUE(EadConfere(pasta + "990101" + serieDoEcfDeTeste.right(14) + "0103202611032026MovimentoPorEcf.txt"));

    QString arquivo;
    // Stands in for the generator of the SPED file and keeps the path it was asked for, so that
    // the signing done afterwards can be checked.
    RegistraTela<TelaSpedDoPaf>(
        [&](const TelaSpedDoPaf& pedido) { GravaArquivo(arquivo = pedido.arquivo, "|0000|\n|9999|"); });
    tela::aoAbrir<TFormPaf_VendasPorPeriodo>([&](auto&) {
        seleciona("boxModelo", 1);
        confirma("Confirma geração do arquivo?");
    });
    TFormPaf_VendasPorPeriodo(caixa).exibe();
    EXPECT_TRUE(EadConfere(arquivo));
}

TEST_F(MenuFiscal, PreparingAFileAgainLeavesOneSignatureAndItsInnerBlankLines)
{
    const QString arquivo = pasta + "leitura.txt";
    // The escape character and the closing "fim" with the blank line above it must go, and the
    // blank line between the texts must stay. The second round also has to drop the EAD line of
    // the first before signing.
    GravaArquivo(arquivo, "PRIMEIRA\x1b LINHA\n\nSEGUNDA LINHA\n\nfim\n");
    for (int vez = 0; vez < 2; ++vez)
        ASSERT_TRUE(PreparaArquivoEAD(arquivo) && AplicaRegistroEAD(arquivo));
    EXPECT_THAT(LeLinhas(arquivo), ElementsAre("PRIMEIRA LINHA", "", "SEGUNDA LINHA", Contem("EAD")));
    EXPECT_TRUE(EadConfere(arquivo));
    // A file that does not exist gives the MD5 of empty input.
    EXPECT_EQ(MD5Arquivo(pasta + "nenhum"), "d41d8cd98f00b204e9800998ecf8427e");
}

using ReciboEcf = TesteComEcf;

TEST_F(ReciboEcf, ASettlementPrintsItsFirstCopyWithoutAsking)
{
    banco.executaRoteiro(
        R"(INSERT INTO receber (codigo, docto, resp, vencto, valor) VALUES (901, 'VE-000012', 1, '2026-03-01', 100);
                            INSERT INTO recebido (codigo, codop, valor, descacres, dtquitado) VALUES (901, 8, 100, 2.5, '2026-03-10'))");
    base.movpdv.inclui({.codigo = 1, .movto = "RE", .especie = "DN", .valor = 102.5_rs, .codop = 8});
    base.movpdv.inclui({.codigo = 2, .movto = "DV", .especie = "CR", .valor = 77, .codop = 8});
    base.movpdv.inclui({.codigo = 1, .movto = "RE", .especie = "TC", .valor = -5, .codop = 8});
    banco.ExecutaSQL("INSERT INTO receber (codigo, docto, resp, valorab) VALUES (902, 'CH-000002', 1, 40)");
    GravaConfig("Ecf_NViasRecebimento", "3");
    // Of three copies the first is printed unasked, the second accepted and the third refused, so
    // the heading appears twice.
    operador.responde("2ª via", true);
    operador.responde("3ª via", false);
    ImprimeComprovantePagamentoEcf(caixa, 8, 40);

    EXPECT_EQ(fita().count("COMPROVANTE DE PAGAMENTO Nº 00000008"), 2);
    EXPECT_THAT(fita().simplified(),
                AllOf(Contem("VE-000012/1 01/03/2026 100,00"), Contem("TOTAL QUITADO: 102,50 Dinheiro 102,50 "),
                      Contem(" -5,00 Crédito da loja, para compras: 5,00 ---"),
                      Contem("(Não corrigido) Inclui cheques a compensar: 40,00 ")));
    // The tape keeps the earlier copies, so a count still at 2 means that the new receipt left the
    // line out.
    GravaConfig("Ecf_NViasRecebimento", "1");
    ImprimeComprovantePagamentoEcf(caixa, 8, 0);
    EXPECT_EQ(fita().count("Inclui cheques"), 2) << "nobody owes nothing with cheques in it";
}

} // namespace
