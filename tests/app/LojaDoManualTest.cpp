/*
 * Runs the commands printed in the manual against an emptied database and then trades in two
 * stores through the real forms, so that the pages and the program are checked together. Commands
 * are picked from a section by comandos and filter, adapted by text replacement and run by roda.
 * montaOServidor comes first, then montaAPrimeira's loading and settings, then montaASegunda,
 * which needs the first store's configuration. The trading steps share one database, so later
 * totals rest on what earlier steps sold, returned or repriced. Further tests load faulty
 * spreadsheets, repeat commands, and compare the example's settings with their index.
 */
#include "app/mes/UmMes.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "finance/forms/extrato/FormFinancQuitacaoLtReg.h"
#include "fiscal_files/forms/FormFisco_SpedFisco.h"
#include "labels/forms/FormEtiq_Avulso.h"
#include "movements/forms/interna/DialogosMovInterna.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "purchasing/forms/FormCompraPrecificacao.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"
#include "purchasing/support/NotaDeFornecedor.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "sales/forms/pedido/FormAt_PedFinal.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "stock/CodbarGradeCor.h"
#include "support/Perguntas.h"

#include <QFileDialog>

using testing::AllOf;
using testing::ElementsAre;
using testing::Not;

namespace {

/// Products and people of manual/loja.
const Mercadoria meia{.codigo = 3, .codBarras = "7899900000035", .preco = 12.90_rs};
const Mercadoria cinto{.codigo = 4, .codBarras = "7899900000042", .preco = 69.90_rs};
constexpr Currency camiseta = 49.90_rs;
// 2.350 times 6.99 is 16.4265, rounded to cents.
constexpr Currency pesado = 16.43_rs; ///< 2,350 kg of bananas at 6,99.
constexpr int maria = 101, joao = 102, escola = 103, fornecedor = 104;

/// Two stores set up from an empty server by the manual's commands, with the files of manual/loja. Only the
/// server, the folders and the simulators' addresses are the test's own.
class LojaDoManual : public UmMes {
protected:
    static constexpr int primeira = 1, segunda = 2;

    QString compartilhada(int loja) const { return pasta + QString("compartilhada%1").arg(loja); }

    /// Runs them in a folder, by default the store's program folder.
    Execucao executa(int loja, QStringList comandos, const QString& onde = {})
    {
        usaPasta(loja);
        // The list is a copy, so the caller's commands keep the manual's wording. authority()
        // yields host and port without the scheme, which is the form of the text it replaces.
        comandos.replaceInStrings("/mnt/pdv", compartilhada(loja))
            .replaceInStrings("127.0.0.1:8443", QUrl(sefaz.endereco()).authority());
        return executaDoManual(comandos, onde.isEmpty() ? pastaDo(loja) : onde);
    }

    void roda(int loja, const QStringList& comandos, const QString& onde = {})
    {
        // An empty list means that a filter no longer finds its command in the manual. Without
        // this check the step would pass without running anything.
        ASSERT_FALSE(comandos.isEmpty());
        const Execucao execucao = executa(loja, comandos, onde);
        ASSERT_EQ(execucao.codigo, 0) << comandos.join(u'\n').toStdString() << '\n' << execucao.erros.toStdString();
        // The commands ran in another process and may have changed the settings, so this process
        // reads them again.
        tConfig::Carrega();
    }

    /// A copy of the example's folder, to be edited as an owner would.
    QString copiaDaLoja()
    {
        // Every call writes to the same folder and restores the example's files, discarding edits
        // made to them after an earlier call.
        const QString copia = pasta + "planilhas/";
        for (const QString& arquivo : ListaArquivos(DoManual("manual/loja"), "*"))
            GravaArquivo(copia + QFileInfo(arquivo).fileName(), LeArquivo(arquivo));
        return copia;
    }

    /// The example's, as people write and other programs export them.
    QString planilhasExportadas()
    {
        const QString copia = copiaDaLoja();
        // Applies the replacements to one file, then appends the extra rows and two empty ones.
        // The replacements come first, so they never touch the added rows.
        const auto edita = [&](const QString& nome, std::initializer_list<std::pair<const char*, QString>> trocas,
                               const QByteArray& novas = {}) {
            QByteArray texto = LeArquivo(copia + nome);
            for (const auto& [antes, depois] : trocas) {
                // A replacement that finds nothing would leave the file ordinary, and the load
                // would no longer meet the odd spelling.
                EXPECT_TRUE(texto.contains(antes)) << antes;
                texto.replace(antes, depois.toUtf8());
            }
            // An empty row has as many separators as the heading, the way a spreadsheet exports
            // blank rows. In dividas.csv the semicolons are already tabs by now, so the count is 0
            // and the rows are blank lines.
            const QByteArray vazia(texto.left(texto.indexOf('\n')).count(';'), ';');
            GravaArquivo(copia + nome, texto + novas + vazia + '\n' + vazia + '\n');
        };
        // montaAPrimeira checks how these arrive: "120 A" splits into number 120 and complement A,
        // "S/N" becomes an empty number, "R$ 5.000,00" becomes 5000, and the non-breaking space in
        // the name becomes a plain one. Company 108 gets back the leading zero missing from its
        // registration.
        edita("pessoas.csv",
              {{"33.444.555/0001-81;0623079040081", "33444555000181;ISENTO"},
               {"3106200;30.640-000", "3509502;13010000"},
               {"01.415-000", "1415000"},
               {";MARIA APARECIDA SOUZA;", ";MARIA APARECIDA\u00a0SOUZA ;"},
               {"RUA DAS ACACIAS;120;", "RUA DAS ACACIAS;120 A;"},
               {"RUA DA QUITANDA;88;", "RUA DA QUITANDA;S/N;"},
               {";5000\n", ";R$ 5.000,00\n"}},
              "108;F;FIACAO DA SERRA LTDA;66777888000181;623079040081;;;;3106200;;;\n");
        // These rows vary units, codes and barcodes. "Quilo" must load as KG, 8039000 as 08039000,
        // "SEM GTIN" as no barcode, and a barcode written with spaces or as a ="..." formula as
        // its digits alone. The inch marks in the names must survive.
        edita("produtos.csv", {},
              "5;BANANA PRATA;Quilo;5;3,50;6,99;8039000;;I;;2;SEM GTIN\n"
              "6;CAFE TORRADO 250G;und;3;;9,90;0901.21.00;;T;18%;2; 7 899900 000066 \n"
              "7;AJUSTE DE BARRA;se;;;25,00;00000000;;N;;2\n"
              "8;FITA 1/2\" AZUL;un;3;;9,90;58063200;;T;;2;=7899900000080\n"
              "9;FITA 3/4\" AZUL;un;3;;9,90;58063200;;T;;2;=\"7899900000097\"\n\x1a");
        // Due dates count from today, because recebeDividaAntiga needs a debt exactly ten days
        // late whenever the test runs.
        const auto em = [](int dias) { return Hoje().addDays(dias).toString("dd/MM/yy"); };
        edita("dividas.csv", {{"10/02/2027", em(20)}, {"10/03/2027", em(50)}, {"20/02/2027", em(-10)}, {";", "\t"}});
        return copia;
    }

    /// The command that loads the shop, or only one of its files.
    QStringList carga(const QString& arquivo = "loja.sql")
    {
        // The manual's command is kept as it stands except for the script's name, so estoque.sql
        // runs with the same options as loja.sql.
        return comandos("3. Produtos, clientes e cadastros").filter("loja.sql").replaceInStrings("loja.sql", arquivo);
    }

    /// The program folder of a store's only till, with the example's own settings but no receipt printer.
    void preparaPasta(int loja)
    {
        CriaPasta(pastaDo(loja));
        CriaPasta(compartilhada(loja));
        GravaArquivo(
            pastaDo(loja) + "prn_conf.ini",
            LeArquivo(DoManual("manual/loja/prn_conf.ini")).replace("ECF_SPOOL=LPT1", "ECF_SPOOL=recibos.txt"));
        // The manual's commands name the simulator's files by the relative path sefaz, which this
        // link provides inside the program folder.
        QFile::link(sefaz.arquivo("."), pastaDo(loja) + "sefaz");
    }

    void preparaNotas(int loja)
    {
        const QStringList daNota = comandos("6. A NFC-e");
        roda(loja, comandos("5. A pasta compartilhada").filter("config.ini"));
        // As the section on a second store has it.
        const char* serie = loja == segunda ? "Serie=20 " : "Serie=1 ";
        roda(loja,
             daNota.filter("--file")
                 .filter(QRegularExpression("FABRICANTE|Homologacao"))
                 .replaceInStrings("Serie=1 ", serie));
        // The page rehearses without a shared folder, where a simulator's address would reach every till.
        const QStringList doEnsaio = comandos("Ensaiar antes de abrir");
        const QStringList doSimulador = doEnsaio.filter("8443").filter("config");
        EXPECT_THAT(doEnsaio, testing::Each(Not(Contem("PDV_DIR"))));
        // Run with PDV_DIR, the command writes to the shared folder that roda substitutes for
        // /mnt/pdv.
        roda(loja, QStringList(doSimulador).replaceInStrings("./pdv-admin", "PDV_DIR=/mnt/pdv ./pdv-admin"));
        roda(loja, doEnsaio.filter("cat sefaz"));
        // Publishing comes last, so that it takes in the settings made by the steps above.
        roda(loja, comandos("9. Publicar e vender").filter("publish"));
    }

    void copiaAjustes(int loja)
    {
        GravaArquivo(pastaDo(loja) + "ajustes.txt", LeArquivo(DoManual("manual/loja/ajustes.txt")));
    }

    // Points the manual's command at another block of ajustes.txt: with "roupas", "[loja" becomes
    // "[roupas". The file must already be in the program folder, where copiaAjustes puts it.
    void daAjustes(int loja, const QString& bloco)
    {
        roda(loja,
             comandos("4. Os ajustes e os usuários").filter("ajustes.txt").replaceInStrings("[loja", "[" + bloco));
    }

    void montaOServidor()
    {
        // Drops all that the fixture had created in the schema, so that the manual's init starts
        // from nothing. The raised message level keeps the cascade from printing a notice for each
        // object.
        banco.executaRoteiro("SET client_min_messages = warning; DROP SCHEMA public CASCADE; CREATE SCHEMA public");
        preparaPasta(primeira);
        roda(primeira, comandos("2. O primeiro caixa").filter("./pdv-admin"));
        // A fresh session also ends the raised message level, which was set for the old one only.
        banco.reconecta();
    }

    // Loads the products and people before the stock that refers to them, and checks the odd
    // spellings as soon as they are in. The fiscal settings follow at the end, once the simulator
    // behind m_transmissor is running.
    void montaAPrimeira()
    {
        montaOServidor();
        const QString planilhas = planilhasExportadas();
        roda(primeira, carga(), planilhas);
        roda(primeira, carga("estoque.sql"), planilhas);
        EXPECT_THAT(
            linhas("SELECT e.nome, e.un, tipo, balanca, codncm, aliquota, ean FROM estoque e "
                   "LEFT JOIN estcod USING (codigo) WHERE codigo > 4 ORDER BY codigo"),
            ElementsAre("BANANA PRATA|KG|00|1|08039000|35|", "CAFE TORRADO 250G|UN|00|0|09012100|35|7899900000066",
                        "AJUSTE DE BARRA|SE|09|0|00000000|35|", "FITA 1/2\" AZUL|UN|00|0|58063200|35|7899900000080",
                        "FITA 3/4\" AZUL|UN|00|0|58063200|35|7899900000097"));
        EXPECT_THAT(
            linhas("SELECT nome, numero, complem, inscestrg, limite FROM cliente WHERE codigo IN (101, 103, 108) "
                   "ORDER BY codigo"),
            ElementsAre("MARIA APARECIDA SOUZA|120|A||1000", "ESCOLA CAMINHO DO SABER LTDA|||ISENTO|5000",
                        "FIACAO DA SERRA LTDA|||0623079040081|0"));
        copiaAjustes(primeira);
        daAjustes(primeira, "loja");
        daAjustes(primeira, "roupas");
        roda(primeira, comandos("4. Os ajustes e os usuários").filter("user rights 1"));
        // PDV_DIR is taken out because the shared folder's configuration is only written later, in
        // preparaNotas.
        roda(primeira,
             comandos("Preparar os arquivos do contador").filter("CONTABIL").replaceInStrings("PDV_DIR=/mnt/pdv ", ""));
        carregaDoManual("Preparar os arquivos do contador");
        carregaDoManual("Preparar os arquivos do contador"); // By a technician who forgot that he had.
        // The section was loaded twice, yet each account is there once.
        EXPECT_THAT(linhas("SELECT codigo FROM fisco_planocontacontabil ORDER BY codigo"), ElementsAre("1101", "3101"));
        m_transmissor.emplace().liga();
        preparaNotas(primeira);
    }

    // Needs montaAPrimeira to have run, since it copies the configuration that the first store
    // keeps in its shared folder.
    void montaASegunda()
    {
        preparaPasta(segunda);
        GravaArquivo(pastaDo(segunda) + "loja1.ini", LeArquivo(compartilhada(primeira) + "/config.ini"));
        const QStringList passos = comandos("Uma segunda loja");
        // indexOf with a regular expression has to match the whole entry, hence the trailing ".*".
        const qsizetype primeiro = passos.indexOf(QRegularExpression("^sed .*"));
        // Until the store is there, the folder is no other store's.
        const QStringList comEngano =
            passos.mid(primeiro, 3).replaceInStrings("--ie 110042505117", "--ie 110042505118");
        // The last digit of the registration is altered, so init must refuse it. The publish that
        // follows must also fail, because the store does not exist yet.
        EXPECT_THAT(executa(segunda, comEngano).erros, Contem("--ie não é uma inscrição"));
        EXPECT_THAT(executa(segunda, {"./pdv-admin publish"}).erros, Contem("ainda não foi instalada"));
        // Starts at the third command, since the first two already did their work in the refused
        // attempt.
        roda(segunda, passos.mid(primeiro + 2));
        const QString planilhas = copiaDaLoja();
        // The second store starts with nothing but 40 pairs of socks, the figure from which the
        // main test later expects 38.
        GravaArquivo(planilhas + "estoque.csv", "produto;loja;tamanho;cor;quantidade\n3;2;0;0;40\n");
        roda(segunda, carga("estoque.sql"), planilhas);
        preparaNotas(segunda);
    }

    void vendas();
    void vendePelaEtiqueta();
    void dav();
    void recebeDividaAntiga();
    void compraEDevolve();
    void encomenda();
    void remete();
    void recebeRemessa();
    void precoNovo();
};

// Makes four sales: two pairs of socks in cash, weighed bananas in cash, a shirt by card and a
// belt in instalments. One pair of socks is then returned. The cash expected at closing and the
// sales reported per store both depend on these amounts.
void LojaDoManual::vendas()
{
    // The prefix "2*" sets the quantity for the code that follows.
    tela::digita("2*" + QString(meia.codBarras) + '\n');
    vendeEmDinheiro({});

    // The product is sold by weight, so typing its code opens a form for the quantity. The handler
    // has to be in place before that.
    tela::aoAbrir<TFormPedeNumero>([](auto&) { tela::digita("2,350\n"); });
    tela::digita("5\n");
    EXPECT_EQ(tela::texto("edtTot1"), CurrToStr2(pesado));
    vendeEmDinheiro({});

    tela::digita(est_MontaCodBarGradeCor({.codigo = 1, .grade = 2, .cor = 2}) + '\n');
    pagaNoCartao(3);

    tela::digita(QString(cinto.codBarras) + '\n');
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        tela::digita("1\n"); // Meant for what comes next.
        EXPECT_EQ(tela::texto("edtNomeCliente"), "VENDA A VISTA");
        // exchange empties the list as it reads it, so this expected complaint does not reach the
        // check at the end of the method.
        EXPECT_THAT(std::exchange(balconista.mensagens, {}), ElementsAre("Cliente não encontrado."));
        tela::preenche("edtCliente", QString("%1\n").arg(maria));
        tela::preenche("edtCondicao", "2");
        tela::preenche("edtParcelas", "3\n");
        pagara({especie<TFormPagtoCC>("6")});
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F7);

    confirmara<TFormDevolucVnd>("2\n1\n"); // The first sale, and one of its item.
    menu("mDevolucao");
    viu({});
}

/// A black shirt of size P, by the label that the office has printed for it.
void LojaDoManual::vendePelaEtiqueta()
{
    banco.executaRoteiro(QString::fromUtf8(LeArquivo(":/layouts/roupas.sql")));
    balconista.escolhera("Etiquetas", OpcaoEscolhida{0});
    em<TFormEtiq_Avulso>("mEtiquetas", [&] {
        preenche({{"boxEtiq", "11"}});
        tela::preenche("edtCodigo", est_MontaCodBarGradeCor({.codigo = 1, .grade = 1, .cor = 2}) + "\n1\n");
        tela::tecla(Qt::Key_F7);
        balconista.responde("ainda não foram impressas", true);
    });
    EXPECT_THAT(impressos.texto(), AllOf(Contem("CAMISETA"), Contem("P  PRETO"), Contem("49,90")));
    // What gets typed is the code read from the printed picture, so a label that cannot be scanned
    // fails here, even if its text is right.
    tela::digita(LeCodigosDeBarras(impressos.imagem(0, 300)).join(u' ') + '\n');
    vendeEmDinheiro({});
    // The ledger books a sale as a negative quantity, here under size 1 and colour 2, as on the
    // label.
    EXPECT_THAT(linhas("SELECT codigo, grade, cor, quant FROM razaloja ORDER BY chavepri DESC LIMIT 1"),
                ElementsAre("1|1|2|-1"));
}

// Runs after recebeDividaAntiga, because the check for codsup 0 needs João to have no late debt
// left.
void LojaDoManual::dav()
{
    emiteDav([] {
        tela::digita(QString("2\n%1\n\n").arg(joao));
        tela::preenche("edtCodProd", "3\n\n\n\n\n\n");
    });
    tela::aoAbrir<TFormPreVendaSelect>([](auto&) { tela::digita("1\n"); });
    menu("mDav");
    paga({}, {especie<TFormPagtoDN>("1")});
    // The document must be closed and carry the number of the sale that it became.
    EXPECT_THAT(linhas("SELECT posicao, nvenda > 0 FROM davpre"), ElementsAre("F|t"));
    EXPECT_THAT(linhas("SELECT resp, codsup FROM venda ORDER BY codigo DESC LIMIT 1"),
                ElementsAre(QString("%1|0").arg(joao)))
        << "he owes nothing that a supervisor has to release";
}

/// What he has owed from before, ten days late. The shop waives the surcharge.
void LojaDoManual::recebeDividaAntiga()
{
    em<TFormFinancQuitacaoLtReg>("mQuitacaoReceber", [&] {
        tela::digita(QString("%1\n%2\n\n").arg(joao).arg(FormataData(Hoje())));
        tela::tecla(Qt::Key_F6);
        preenche({{"edtDinheiro", "49,90"}});
        // The debt with its surcharge comes to 51,06, so 49,90 leaves 1,16 open. The question is
        // answered no, the surcharge is set to 0 and the second F7 settles the debt in full.
        balconista.responde("Ficarão em aberto R$ 1,16.\nPara dispensá-los", false);
        tela::tecla(Qt::Key_F7);
        preenche({{"edtDescAcres", "0"}});
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_THAT(linhas("SELECT posicao FROM receber WHERE docto = 'CC-000990'"), ElementsAre("PG"));
}

/// Socks, by the invoice of a supplier whom the shop knows. Ten go back to him, and nobody types a tax code.
void LojaDoManual::compraEDevolve()
{
    // The figures have to agree among themselves: 30 at 4.20 make 126.00, and 18% of that is
    // 22.68.
    const QString xml =
        NotaDeFornecedor{.itens = {{.cEan = meia.codBarras,
                                    .quant = 30,
                                    .unitario = "4.20",
                                    .vProd = 126,
                                    .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=126.00 pICMS=18.00 vICMS=22.68",
                                    .ncm = "61159500"}},
                         .emitente = "33444555000181"}
            .grava(pasta + "nota.xml");
    em<TFormCompraRecebimento>("mRecebimentoCompras", [&] {
        // Each handler is registered before the key that opens its form: F11 opens the XML form,
        // and F2 inside it the file dialog.
        tela::aoAbrir<TFormCompraRecebimentoXML>([&](auto&) {
            tela::aoAbrir<QFileDialog>([&](auto&) { tela::digita(xml + '\n'); });
            tela::tecla(Qt::Key_F2);
            EXPECT_THAT(tela::texto("lblStatus"), Not(Contem("desconhecido")));
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F11);
        tela::tecla(Qt::Key_Return);
        confirmara<TFormCompraPrecificacao>();
        tela::tecla(Qt::Key_F7);
    });
    devolve(fornecedor, 1, {meia, 10});
    EXPECT_THAT(linhas("SELECT quant, cst FROM fc_nfi"), ElementsAre("10|900"));
    // This return is the first invoice authorised. The billed order makes it two in the main test.
    EXPECT_EQ(m_transmissor->autorizadas().size(), 1);
}

/// Five hems for 120,00, with 40,00 down, as the page on the till has it.
void LojaDoManual::encomenda()
{
    em<TFormAt_PedConsulta>("mPedidosVenda", [&] {
        tela::aoAbrir<TFormAt_PedLancto>([&](auto&) {
            tela::digita(QString("%1\n1\n5\n\n").arg(maria));
            tela::digita("7\n");
            tela::preenche("edtQuantProd", "5\n\n\n\n");
            tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
                // Walks the focus backwards until the down payment has it, so the number of fields
                // in between does not matter.
                while (tela::foco() != "edtEntrada")
                    tela::tecla(Qt::SHIFT | Qt::Key_Backtab);
                tela::digita("40\n");
                // Five at 25,00 make 125,00, less 5 is 120,00. With 40 already paid, the closing
                // below shows 80,00.
                preenche({{"edtDescAcres", "-5"}, {"edtDtEntrega", FormataData(Hoje())}});
                tela::tecla(Qt::Key_F7);
            });
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::CTRL | Qt::Key_F);
        tela::tecla(Qt::Key_Down);
        tela::aoAbrir<TFormAt_PedFinal>([&](auto&) {
            EXPECT_EQ(tela::texto("edtDN"), "80,00");
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F8);
    });
    EXPECT_THAT(linhas("SELECT especie, valor FROM at_pedpg ORDER BY codigo DESC LIMIT 1"), ElementsAre("DN|80"));
}

// Sends three belts from the first store to the second and leaves the movement in position T, by
// which recebeRemessa finds it.
void LojaDoManual::remete()
{
    em<TFormEstMovInterna>("mMovInterna", [&] {
        tela::digita(QString("%1\n3\n").arg(escola));
        preenche({{"edtFilOp", "2"}});
        tela::preenche("edtCodigo", "4\n3\n\n\n");
        tela::tecla(Qt::Key_F7);
    });
}

void LojaDoManual::recebeRemessa()
{
    // value(0) gives an empty string if no shipment is waiting, and the import then has no number
    // to work with.
    const QString remessa = linhas("SELECT codigo FROM movintc WHERE posicao = 'T'").value(0);
    em<TFormEstMovInterna>("mMovInterna", [&] {
        balconista.escolhera("modelo utilizado", OpcaoEscolhida{1});
        tela::aoAbrir<TFormEstMovInterna_Import>([&](auto&) { tela::digita(remessa + "\n\n"); });
        tela::digita(QString("%1\n4\n").arg(escola));
        tela::tecla(Qt::Key_F7);
    });
    // The second store had no belts, so its 3 are the shipment. The first store's 9 are what
    // remains after its own sales and the three sent.
    EXPECT_THAT(linhas("SELECT codfil, qtl FROM estqt WHERE codprod = 4 ORDER BY codfil"), ElementsAre("1|9", "2|3"));
}

/// The owner changes it in the first store.
void LojaDoManual::precoNovo()
{
    entraOSupervisor();
    precifica("MEIA", {{"edtCusto", "4,50"}, {"edtVenda", "14,90"}});
    EXPECT_THAT(linhas("SELECT custo, venda FROM estoque WHERE codigo = 3"), ElementsAre("4.5|14.9"));
}

} // namespace

// The fixture takes a tax regime as its parameter, and the manual's shop is run under Simples
// only. The lambda puts that in the test's name.
INSTANTIATE_TEST_SUITE_P(Loja, LojaDoManual, testing::Values(Regime::Simples), [](const auto&) { return "NoSimples"; });

// Follows both stores from installation to the reports. The order matters: the new price is set
// after the first store's sales and before the second store is set up, so 12,90 counts in one and
// 14,90 in the other.
TEST_P(LojaDoManual, TwoStoresSetUpFromThePageTradeFromTheFirstDay)
{
    // A failed ASSERT inside a helper only leaves that helper. This wrapper is what stops the test
    // as well, instead of letting it trade in a half-built store.
    ASSERT_NO_FATAL_FAILURE(montaAPrimeira());
    ASSERT_NO_FATAL_FAILURE(liga(primeira));
    confirmara<TFormAbertura>("100");
    menu("mAbertura");
    vendas();
    vendePelaEtiqueta();
    recebeDividaAntiga();
    dav();
    compraEDevolve();
    em<TFormAt_PedConsulta>("mPedidosVenda", [&] {
        lancaPedido({{cinto, 2}}, "0", escola);
        corrigeOPedido({meia, 1});
        faturaOsPedidos();
    });
    // Newest first: the pair of socks added by the correction, then the two belts of the original
    // order.
    EXPECT_THAT(linhas("SELECT codprod, quant FROM fc_nfi ORDER BY id DESC LIMIT 2"), ElementsAre("3|1", "4|2"));
    EXPECT_EQ(m_transmissor->autorizadas().size(), 2);
    encomenda();
    // Three pairs of socks were sold for cash, two in vendas and one in dav, and one was returned.
    // With the opening 100, the bananas and the labelled shirt this makes 192.13.
    fechaOCaixa(100 + 3 * meia.preco - meia.preco + pesado + camiseta);

    precoNovo();
    emprestaEPegaDeVolta(maria, est_MontaCodBarGradeCor({.codigo = 1, .grade = 3, .cor = 1}));
    em<TFormFisco_SpedFisco>("mSped", [&] {
        const QDate hoje = Hoje();
        // Goes back to the first of the month: on the 17th it adds 1 - 17, or -16 days.
        preenche({{"edtDt1", FormataData(hoje.addDays(1 - hoje.day()))},
                  {"edtDt2", FormataData(hoje)},
                  {"edtCaminho", pasta + "sped.txt"}});
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_THAT(LeLinhas(pasta + "sped.txt").filter(QRegularExpression(R"(^\|C100\|)")), testing::SizeIs(9));

    ASSERT_NO_FATAL_FAILURE(montaASegunda());
    ASSERT_NO_FATAL_FAILURE(liga(primeira));
    remete();
    ASSERT_NO_FATAL_FAILURE(liga(segunda));
    EXPECT_EQ(DadosEmpresa().fantasia, "MERCADO EXEMPLO 2");
    recebeRemessa();
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    vendeEmDinheiro("3\n");
    // With the cable cut the second sale stays on the till until it is exported below. Both must
    // then appear in the database at the same price.
    cabo.fica(CaboDeRede::Estado::Cortado);
    vendeEmDinheiro("3\n");
    cabo.fica(CaboDeRede::Estado::Ligado);
    menu("menuOffLine");
    menu("mExportar");
    EXPECT_THAT(linhas("SELECT valor FROM venda WHERE codfil = 2 ORDER BY codigo"), ElementsAre("14.9", "14.9"));
    // In the first store the socks moved by -2, +1, -1, +30, -10 and -1, a gain of 17. The second
    // store sold two of its 40.
    EXPECT_THAT(linhas("SELECT codfil, qtl FROM estqt WHERE codprod = 3 ORDER BY codfil"), ElementsAre("1|77", "2|38"));
    // Four sales in vendas, one by label, one from the dav and two in the second store.
    EXPECT_EQ(sefaz.notas().size(), 8);
    roda(primeira, comandos("Usuários"));
    carregaDoManual("Maquininha nova");
    // The manual's queries name no database, so the exported variable directs them to the one
    // under test.
    roda(primeira, QStringList("export PGDATABASE=" + endereco.nome) + comandos("Como perguntar"), DoManual("manual"));
    // The first store's 484.63 is 162.03 from vendas less the 12.90 returned, 49.90 by label,
    // 12.90 from the dav, 152.70 for the school's order and 120.00 for the hems. The second sold
    // two pairs at 14.90. All three reports must agree on these figures.
    for (const char* pergunta : {"vendas", "lucro", "simples"}) {
        const QStringList porLoja = Pergunta(endereco, pergunta, {"de=hoje"}).linhas;
        EXPECT_THAT(porLoja.filter(QRegularExpression("^1")), testing::Contains(Contem("|484.63"))) << pergunta;
        EXPECT_THAT(porLoja.filter(QRegularExpression("^2")), testing::Contains(Contem("|29.80"))) << pergunta;
    }
}

TEST_P(LojaDoManual, ADoubtfulSpreadsheetIsRefusedWithItsLinesNamedAndLeavesNothingBehind)
{
    ASSERT_NO_FATAL_FAILURE(montaOServidor());
    // Appends faulty rows to a fresh copy of one file and expects the load to fail and name every
    // complaint. Since the other files are good, the refusal can only come from those rows.
    const auto recusa = [&](const QString& arquivo, const QByteArray& linhas, const QStringList& queixas,
                            const QString& roteiro = "loja.sql") {
        const QString copia = copiaDaLoja();
        GravaArquivo(copia + arquivo, LeArquivo(copia + arquivo) + linhas);
        const Execucao execucao = executa(primeira, carga(roteiro), copia);
        EXPECT_NE(execucao.codigo, 0) << linhas.constData();
        for (const QString& queixa : queixas)
            EXPECT_THAT(execucao.erros, Contem(queixa));
    };
    // "1,23E+13" is what a spreadsheet makes of a long number, whose digits are then lost, so it
    // must be refused rather than guessed. Code 999999 is already taken in a newly installed
    // database.
    recusa("pessoas.csv",
           "201;J;A;1,23E+13;6,23079E+11;;;;35;123;;1.500\n202;C;B;11111111111;;;;;;;;\n"
           "203;C;C;12345670916;;;;;;;;\n203;C;D;;;;;;;;;\n;C;E;;;;;;;;;\n999999;C;F;;;;;;;;;\n204;C;;;;;;;;;;\n"
           "205;C;G;;;;;;;;(11) 3000-1001 / 99999-1234;-1\nA6;C;"
               + QByteArray(61, 'A') + ";;;;;;;;;\n",
           {"203 C: outra linha tem o mesmo codigo", "E: codigo está em branco", "999999 F: já há alguém",
            "204: nome está em branco", "201 A: tipo", "201 A: cpf_cnpj",
            "inscricao deixa dúvida: 6,23079E+11. Na planilha", "201 A: cidade", "201 A: cep", "201 A: limite",
            "202 B: cpf_cnpj", "203 C: outra pessoa", "101 MARIA APARECIDA SOUZA: outra pessoa",
            "205 G: telefone passa de 20 letras: (11)", "205 G: limite", "codigo deixa dúvida: A6; nome passa de"});
    recusa("cartoes.csv", "9;A;999;C;1;1;1\n1;B;105;C;1;1;1\n;C;105;C;1;1;1\n8;;105;C;;1;1\n",
           {"9 A: administradora", "1 B: outra linha tem o mesmo codigo", "C: codigo está em branco",
            "8: nome está em branco", "8: dias está em branco"});
    // 31/02/27 has the form of a date but is no day of the calendar. The last row repeats a debt
    // already in the example's file.
    recusa("dividas.csv",
           "999;CC-1;1;15/03/27;5\n101;CC-2;1;15/03/27;\n101;;;15/03/27;5\n101;CC-1;1;31/02/27;5\n"
           "101;CC-000981;1;10/02/27;89.9\n",
           {"999 CC-1: cliente", "101 CC-2: valor", "101: documento está em branco", "101: parcela está em branco",
            "101 CC-1: vencimento deixa dúvida: 31/02/27", "101 CC-000981: outra linha é igual"});
    // "1.500" could mean 1500 or 1.5, so it counts as doubtful. The code 07899900000035 is that of
    // the socks with a zero in front, and both products are named. 7899900000012 fails by its
    // check digit, which would have to be 1.
    recusa(
        "produtos.csv",
        "8;A;KG;1;1.500;1,500.00;901;12;X;13;77;7,8999E+12\n9;B;UN;3;1;1;;;T;;2;07899900000035\n"
        "10;C;UN;3;-1;1;00000000;;T;;2;789990000001\n11;D;UN;3;1;1;;;T;;2;7899900000012\n12;\"E\r\nF\";UN;3;1;1;;;T;;2;\n"
        "13;MA\x80\x8e;UN;3;1;1;;;T;;2;\n",
        {"8 A: o subgrupo", "8 A: custo", "8 A: venda", "8 A: ncm", "8 A: cest", "8 A: icms",
         "8 A: a tabela \"aliquota\"", "8 A: a tabela \"piscof\"",
         "8 A: codigo_de_barras deixa dúvida: 7,8999E+12. Na planilha",
         "9 B: outro produto tem o mesmo código de barras",
         "3 MEIA CANO CURTO PAR: outro produto tem o mesmo código de barras", "10 C: custo", "10 C: ncm 00000000",
         "10 C: codigo_de_barras inválido", "11 D: codigo_de_barras inválido", "12: nome deixa dúvida: \"E",
         "Os acentos se perderam"});
    recusa("estoque.csv",
           "999;1;0;0;5\n3;9;0;0;5\n1;1;7;8;5\n2;1;0;0;5\n4;1;0;0;1.500\n4;1;0;0;\n4;1;0;0;-5\nA1;1;1;1;5\n",
           {"999: produto", "não há a loja 9", "não há o tamanho 7", "não há a cor 8",
            "2 CALCA JEANS RETA: tem tamanhos", "quantidade deixa dúvida: 1.500", "quantidade deixa dúvida: \n",
            "quantidade deixa dúvida: -5", "produto deixa dúvida: A1"});
    // Each refused load must undo itself entirely. Only customer 999999, who was there beforehand,
    // is left out of the count.
    EXPECT_THAT(linhas("SELECT codigo FROM grupo UNION ALL SELECT codigo FROM cliente WHERE codigo <> 999999 "
                       "UNION ALL SELECT codigo FROM estoque"),
                testing::IsEmpty());
    recusa("produtos.csv", "1000000;A;UN;3;1;1;;;T;;2;\n", {"1000000 A: codigo tem mais de seis dígitos"});

    const QString semPessoas = copiaDaLoja();
    // Keeps just the heading of each file. A shop without people, cards or debts must still load,
    // and its first customer gets number 101.
    for (const char* arquivo : {"pessoas.csv", "cartoes.csv", "dividas.csv"})
        GravaArquivo(semPessoas + arquivo, LeArquivo(semPessoas + arquivo).split('\n').first() + '\n');
    roda(primeira, carga(), semPessoas);
    EXPECT_THAT(linhas("SELECT usp_PegaNumero('CLIENTE')"), ElementsAre("101"));
    // Makes two products unfit for a plain count: one has a balance under a size without a colour,
    // the other is controlled by batch. The spreadsheet itself is left correct.
    banco.executaRoteiro("INSERT INTO estqt (codprod, codfil, grade, cor, qtl) VALUES (1, 1, 1, 0, 2);"
                         "UPDATE estoque SET lote = '1' WHERE codigo = 3");
    recusa("estoque.csv", {},
           {"1 CAMISETA BASICA DE ALGODAO: a loja 1 tem 2 do tamanho 1, cor 0",
            "3 MEIA CANO CURTO PAR: é controlado por lote"},
           "estoque.sql");
}

// Runs the manual's repeatable commands, compares dumps of the data before and after a second run,
// and ends with a refused price list that must change nothing either.
TEST_P(LojaDoManual, ACommandGivenTwiceChangesNothingMore)
{
    ASSERT_NO_FATAL_FAILURE(montaOServidor());
    const QString planilhas = planilhasExportadas();
    roda(primeira, carga(), planilhas);
    // Changed after the first load, so the price list has something to do: the shirt must end at
    // 54.9.
    GravaArquivo(planilhas + "produtos.csv", LeArquivo(planilhas + "produtos.csv").replace("49,90", "54,90"));
    // Puts in values that the commands must respect, such as the minimum of 3 for product 4, and
    // rows for the manual's statements to work on.
    banco.executaRoteiro("UPDATE estoque SET codncm = '10063021', subgrupo = 1, quantm = 3 WHERE codigo = 4;"
                         "INSERT INTO fisco_planocontacontabil (codigo, operacaoref) VALUES (3101, '52');"
                         "INSERT INTO compra (codigo) VALUES (2);"
                         "INSERT INTO fc_rege (codigo, codvinculado) VALUES (1, 2)");
    const QStringList daCarga = comandos("3. Produtos, clientes e cadastros").filter("natrecpiscof")
        + comandos("Planilhas de depois").filter("precos.sql");
    const auto daTodos = [&] {
        roda(primeira, daCarga, planilhas);
        roda(primeira, comandos("4. Os ajustes e os usuários").filter("user rights"));
        QStringList dasPerguntas{"export PGDATABASE=" + endereco.nome};
        for (const char* pergunta : {"comprar", "simples", "pedidos-de-compra"})
            dasPerguntas << Pergunta(endereco, pergunta).comandos();
        roda(primeira, dasPerguntas);
        // Each text occurs inside one of the manual's statements and serves to find its page and
        // its place there.
        for (const char* trecho : {"'VENDAS DE MERCADORIAS'", "codvinculado = 2", "usp_NovoCreditoCliente",
                                   "SET vencto", "alterarcusto = '1'", "INTO esticmsinteruf", "SET chkfunariovnd"}) {
            const QString texto = PaginaDoManual(trecho);
            const qsizetype lugar = texto.indexOf(trecho);
            // The statement lies between the nearest backticks on either side. In a fenced block
            // the text then begins with "sql" and a line break, which is removed below. The
            // placeholders "…" and "4711" become 1, a code that exists here.
            const qsizetype inicio = texto.lastIndexOf(u'`', lugar) + 1;
            banco.executaRoteiro(texto.mid(inicio, texto.indexOf(u'`', lugar) - inicio)
                                     .remove(QRegularExpression("^sql\n"))
                                     .replace("…", "1")
                                     .replace("4711", "1"));
        }
    };
    const auto retrato = [&] {
        QStringList dados = Executa("pg_dump", {"--data-only", endereco.nome}).saida.split(u'\n');
        dados.removeIf([](const QString& linha) { return linha.startsWith(u'\\'); }); // Each dump has a key of its own.
        // An update can move a row within its table and so change the dump's order. Sorting leaves
        // only real differences.
        dados.sort();
        return dados;
    };
    daTodos();
    EXPECT_THAT(linhas("SELECT codigo, venda, quantm, aliquota, chkfunariovnd FROM estoque WHERE codigo IN (1, 4, 7) "
                       "ORDER BY codigo"),
                ElementsAre("1|54.9|10|35|0", "4|69.9|3|3|0", "7|25|0|35|1"));
    EXPECT_THAT(linhas("SELECT (SELECT vencto FROM receber WHERE codigo = 1), (SELECT alterarcusto FROM movint WHERE "
                       "codigo = 4), c.posicao, l.posicao FROM compra c, fc_rege l"),
                ElementsAre("2027-02-18|1|C|C"));
    // The account entered by hand as 3101 with 52 stays beside the one that the manual's command
    // adds with 50.
    EXPECT_THAT(linhas("SELECT codigo, operacaoref FROM fisco_planocontacontabil ORDER BY 2"),
                ElementsAre("1101|01", "3101|50", "3101|52"));
    const QStringList depois = retrato();
    // Two failed dumps would both be empty and compare as equal, so the first must be of a
    // plausible size.
    EXPECT_GT(depois.size(), 1000);
    daTodos();
    EXPECT_EQ(retrato(), depois);

    // One doubtful price, one valid change and one unknown product. The valid change must not get
    // through either, which the last comparison with depois confirms.
    GravaArquivo(planilhas + "produtos.csv",
                 LeArquivo(planilhas + "produtos.csv").replace("54,90", "51.900").replace("159,90", "169,90")
                     + "44;;;;;1;;;;;;\n");
    const Execucao recusada = executa(primeira, daCarga.filter("precos.sql"), planilhas);
    EXPECT_NE(recusada.codigo, 0);
    EXPECT_THAT(
        recusada.erros,
        Contem("Corrija\n1 CAMISETA BASICA DE ALGODAO: venda deixa dúvida: 51.900\n44: produto não cadastrado\n"));
    EXPECT_EQ(retrato(), depois);
}

// Collects the names that stand at the start of a line before an equals sign and looks for each in
// the index, between backticks. Block headings and remarks do not match the pattern.
TEST(AjustesDoManual, TheIndexOfSettingsHasEachOfThem)
{
    const QString indice = QString::fromUtf8(LeArquivo(DoManual("manual/detalhes/ajustes.md")));
    static const QRegularExpression chave("^([A-Za-z]\\w*)=");
    int chaves = 0;
    for (const QString& linha : QString::fromUtf8(LeArquivo(DoManual("manual/loja/ajustes.txt"))).split(u'\n')) {
        if (const auto achada = chave.match(linha); achada.hasMatch()) {
            ++chaves;
            EXPECT_THAT(indice, Contem("`" + achada.captured(1) + "`"));
        }
    }
    // Without a minimum, an empty or reshaped settings file would pass with nothing compared.
    EXPECT_GT(chaves, 50);
}
