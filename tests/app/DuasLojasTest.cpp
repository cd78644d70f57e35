/*
 * Runs two stores with four tills on one database and checks that sales, notes and receivables
 * stay with their store when the network, a folder, a till or the server's data goes missing. The
 * fixture gives a till its own folder and a store a shared one. Five scenarios run in a fixed
 * order inside a single test, so the later ones count on the sales and notes left by the earlier.
 * Tills are started through abre, which returns what they said, and pending notes are sent from
 * the office's list of sales.
 */
#include "app/support/TesteNoBalcao.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/forms/FormIdentificacao.h"
#include "finance/support/Titulos.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormFechamento.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "sales_list/forms/FormVndConsulta.h"
#include "till_state/RotinasCaixa.h"

using testing::AllOf;
using testing::ElementsAre;

namespace {

/// Two stores on one database, each with a shared folder and two tills: 1 and 2 in the first, 3 and 4 in the second. A
/// till's series is its own number.
class DuasLojas : public TesteNoBalcao {
protected:
    DuasLojas()
    {
        // The order matters: till 3 brings the registration of the second store, so it has to be
        // set up before till 4.
        for (const int caixa : {1, 2, 3, 4})
            monta(caixa);
        banco.ExecutaSQL("UPDATE usuario SET multianalise = '1' WHERE codigo = 1");
        // They will start without what they have to take now.
        for (const int caixa : {2, 4})
            EXPECT_EQ(abre(caixa), QStringList());
    }

    static int lojaDo(int caixa) { return caixa <= 2 ? 1 : 2; }
    QString compartilhada(int loja) const { return pasta + QString("loja%1/").arg(loja); }

    // Builds a till's folder from nothing. It also serves to replace till 4 after its folder was
    // deleted, and then finds the shared config.ini in place and publishes nothing again.
    void monta(int caixa)
    {
        const QString daLoja = compartilhada(lojaDo(caixa));
        const QString config = pastaDo(caixa) + "config.ini";
        usaPasta(caixa);
        GravaLinhas(
            pastaDo(caixa) + "prn_conf.ini",
            {"[PDV]", QString("NCAIXA=%1").arg(caixa), "MODOIMP=G", "ECF_SPOOL=recibos.txt", "Ecf_Modelo=NENHUM"});
        QStringList loja{"init",        "--host",  cabo.endereco().servidor,      "--database",
                         endereco.nome, "--store", QString::number(lojaDo(caixa))};
        if (caixa == 3) {
            // Split at semicolons, because the values themselves contain spaces.
            loja += QString("--name;MERCADO BOA COMPRA LTDA;--cnpj;11.222.333/0002-62;--ie;110042505117;--regime;1;"
                            "--street;RUA DAS ACACIAS;--number;20;--district;CENTRO;--cep;01226-010;--city;3550308;"
                            "--city-name;SAO PAULO")
                        .split(u';');
        }
        admin(loja);
        GravaConfig("Ecf_ExportarAuto", "TRUE");
        sefaz.configuraCaixa(banco, caixa);
        LeGravaIniUsoEcf("FABRICANTE", "NFCE");
        // The shared copy is taken before PathOnLine is added, so that it does not carry the path
        // that leads to itself. The publishing waits until the till's own file names the folder.
        const bool primeiro = !QFileInfo::exists(daLoja + "config.ini");
        if (primeiro)
            GravaArquivo(daLoja + "config.ini", LeArquivo(config));
        GravaArquivo(config, LeArquivo(config) + "\n[OUTROS]\nPathOnLine=" + daLoja.toUtf8() + '\n');
        if (primeiro)
            admin({"publish"});
    }

    /// Starts a till, and answers what it said.
    QStringList abre(int caixa)
    {
        balconista.mensagens.clear();
        liga(caixa);
        // A till that was opened earlier is still open after a restart, and then no opening dialog
        // would come to use up the confirmation.
        if (!StatusCaixaAberto(programa->pdv().caixa)) {
            confirmara<TFormAbertura>("50");
            menu("mAbertura");
        }
        return std::exchange(balconista.mensagens, {});
    }

    /// The office's keys, by the supervisor.
    QString naListaDeVendas(bool todasAsLojas, const Passo& passo)
    {
        tela::aoAbrir<TFormLogin>([](auto&) { tela::digita("1\n" + senhaDaLoja + "\n"); });
        menu("mTrocaOperador");
        if (todasAsLojas)
            menu("mMultiAnalises");
        // Drops what the change of operator said, so that the result holds the messages of the
        // list alone.
        balconista.mensagens.clear();
        tela::aoAbrir<TFormVndConsulta>([&](auto&) {
            tela::tecla(Qt::CTRL | Qt::Key_F);
            passo();
            // Presses Escape twice at most, and stops as soon as no dialog is left to close.
            for (int vez = 0; vez < 2 && QApplication::activeModalWidget(); ++vez)
                tela::tecla(Qt::Key_Escape);
        });
        menu("mConsultaVendas");
        return std::exchange(balconista.mensagens, {}).join(u'\n');
    }

    QString enviaAsNotas()
    {
        return naListaDeVendas(true, [&] {
            balconista.responde("atualiza o Status", true);
            tela::tecla(Qt::Key_F5);
        });
    }

    // Rows of store, value and the authority's answer, where 100 is an authorised note. The join
    // leaves out a sale without a note event.
    QStringList notasDasVendas()
    {
        return linhas("SELECT v.codfil, v.valor, e.cstat FROM venda v JOIN eventos_nfce e ON e.codvnd = v.codigo "
                      "ORDER BY v.codigo");
    }

    void aNotaFicaNoCaixaQueAImprimiu();
    void umCaixaSePerde();
    void umCaixaTemAPastaDaOutraLoja();
    void umCaixaComecaSemServidor();
    void oServidorVoltaDeUmaCopia();
};

/// Without the authority nor its store's folder.
void DuasLojas::aNotaFicaNoCaixaQueAImprimiu()
{
    abre(3);
    sefaz.foraDoAr();
    ASSERT_TRUE(QDir().rename(compartilhada(2), pasta + "longe"));
    vendeEmDinheiro("1\n");
    // Kept for comparison: the note authorised in the end must be the one that the customer was
    // given, and not another issued in its place.
    const QStringList impressa = linhas("SELECT nfce_chv FROM venda");
    sefaz.normal();

    abre(1);
    // The list is asked from till 1, from till 4 without the folder and from till 4 with it. It
    // says where the note is, or that it is out of reach, and nothing is sent until till 3 itself
    // does it.
    EXPECT_THAT(enviaAsNotas(), Contem("está na loja 2"));
    EXPECT_THAT(abre(4),
                ElementsAre(AllOf(Contem("não foi encontrada"),
                                  Contem("Sem o servidor, valem os preços de " + FormataData(Hoje())))));
    EXPECT_THAT(enviaAsNotas(), Contem("fora de alcance"));
    ASSERT_TRUE(QDir().rename(pasta + "longe", compartilhada(2)));
    EXPECT_THAT(enviaAsNotas(), Contem("está no caixa 3"));
    EXPECT_EQ(sefaz.notas().size(), 0);

    EXPECT_EQ(abre(3), QStringList());
    EXPECT_EQ(enviaAsNotas(), "1 NFC-e autorizada.");
    EXPECT_EQ(QStringList(sefaz.notas().value(0).chave), impressa);
}

/// With a sale that the server never had. The next one must not end with its note.
void DuasLojas::umCaixaSePerde()
{
    abre(4);
    // The authority receives this sale's note while the server does not get the sale, so deleting
    // the folder leaves a used number that nobody at the store knows of.
    cabo.fica(CaboDeRede::Estado::Cortado);
    vendeEmDinheiro("5*1\n");
    EXPECT_EQ(sefaz.notas().size(), 2);
    programa.reset();
    ASSERT_TRUE(QDir(pastaDo(4)).removeRecursively());
    cabo.fica(CaboDeRede::Estado::Ligado);
    banco.conecta(endereco);

    monta(4);
    abre(4);
    vendeEmDinheiro("1\n");
    // The new till counts from the start in the same series and meets the number already used by
    // the lost sale. The authority answers 539, and the sale stays without a note.
    EXPECT_THAT(balconista.mensagens, ElementsAre(Contem("539"), Contem("ficou sem NFC-e")));
    EXPECT_THAT(enviaAsNotas(), AllOf(Contem("é de outra nota (539)"), Contem("Ctrl+N")));
    // As the set-up page says for such a till.
    admin({"config", "--file", "nfce.ini", "Serie=5", "COO=1"});
    vendeEmDinheiro("1\n");
    // In order: the sale of till 3, the one whose number was taken, and the one in series 5. The
    // lost sale of 5 units is absent, as it did not reach the database.
    EXPECT_THAT(notasDasVendas(), ElementsAre("2|10|100", "2|10|539", "2|10|100"));
}

void DuasLojas::umCaixaTemAPastaDaOutraLoja()
{
    const QString config = pastaDo(3) + "config.ini";
    GravaArquivo(config, LeArquivo(config).replace("loja2/", "loja1/"));
    EXPECT_THAT(abre(3), ElementsAre(Contem("é da loja 1, e este computador é da loja 2")));
    // The wrong folder brings a warning but does not stop the till, whose sale must still be
    // booked to store 2.
    vendeEmDinheiro("1\n");
    EXPECT_EQ(notasDasVendas().last(), "2|10|100");
}

void DuasLojas::umCaixaComecaSemServidor()
{
    cabo.fica(CaboDeRede::Estado::Cortado);
    abre(2);
    vendeEmDinheiro("1\n");
    cabo.fica(CaboDeRede::Estado::Ligado);
    menu("menuOffLine");
    menu("mExportar");
    EXPECT_EQ(notasDasVendas().last(), "1|10|100");
    // Store 2 has four sales from the scenarios before, so a list that ignored the store would
    // show more than this one row.
    naListaDeVendas(false, [] { EXPECT_EQ(tela::linhas("dbGrid").size(), 1) << "not the other store's"; });
}

/// Of before a receipt that its till had not exported yet.
void DuasLojas::oServidorVoltaDeUmaCopia()
{
    const auto executa = [](const QString& programa, const QStringList& argumentos) {
        const Execucao execucao = Executa(programa, argumentos);
        ASSERT_EQ(execucao.codigo, 0) << execucao.erros.toStdString();
    };
    const Sql dividas("SELECT posicao, valorab FROM receber");
    banco.ExecutaSQL("DELETE FROM receber");
    LancaTitulo(banco, {.valor = 100_rs});
    // Without the automatic export the receipt stays pending at the till while the server goes
    // back to the copy.
    ConfigIni(compartilhada(1)).grava({{"Ecf_ExportarAuto", "FALSE"}});
    abre(1);
    executa("pg_dump", {"--format", "custom", "--file", pasta + "pdv.backup", endereco.nome});
    tela::aoAbrir<TFormRecebimento>([](auto&) {
        tela::digita("1\n\n");
        pagara({especie<TFormPagtoDN>("1")});
        tela::tecla(Qt::Key_F7);
    });
    menu("mRecebimento");
    EXPECT_THAT(linhas(dividas), ElementsAre("PG|0"));

    programa.reset();
    // The till and the test's own connection are closed before the database is dropped, and the
    // connection is made again once the copy is restored.
    banco.fecha();
    executa("dropdb", {"--force", endereco.nome});
    executa("createdb", {endereco.nome});
    executa("pg_restore", {"--dbname", endereco.nome, pasta + "pdv.backup"});
    banco.conecta(endereco);
    EXPECT_THAT(linhas(dividas), ElementsAre("AB|100"));

    abre(1);
    menu("mExportar");
    // The second export shows that the receipt is reported once and does not come up again.
    menu("mExportar");
    viu({"O recebimento de 100,00 de 1.", "exportação concluído", "exportação concluído"});
    tela::aoAbrir<TFormFechamento>([](auto&) {
        // 50,00 of the opening and 100,00 of the receipt: the money is in the drawer, although the
        // server has the debt open again.
        EXPECT_EQ(tela::texto("lblDN"), "150,00") << "with the opening's 50,00";
        tela::tecla(Qt::Key_Escape);
    });
    menu("mFechamento");
}

} // namespace

TEST_F(DuasLojas, EachSaleKeepsItsStoreAndItsNoteWhateverIsAwayOrReplaced)
{
    aNotaFicaNoCaixaQueAImprimiu();
    umCaixaSePerde();
    umCaixaTemAPastaDaOutraLoja();
    umCaixaComecaSemServidor();
    oServidorVoltaDeUmaCopia();
}
