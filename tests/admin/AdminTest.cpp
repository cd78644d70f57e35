/*
 * Tests `pdv-admin` from outside: the real program runs with arguments and standard input, and the
 * tests look at its exit code, its messages and what it left in the database and files. Many then
 * read the result through the till's own classes, to show that both sides agree. `Instalacao` is
 * for commands that build a store, `Administracao` for those that work on one already there. One
 * test runs no program and reads the source tree instead.
 */
#include "admin/Interruptores.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "nfce/NFCeDbf.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfce/support/VendaDeTeste.h"
#include "platform/Arquivos.h"
#include "platform/Certificado.h"
#include "platform/Zip.h"
#include "schema/Atualizacao.h"
#include "simulators/devices/ecf/EcfVirtual.h"
#include "stock/Arquivamento.h"
#include "support/ServidorLocal.h"
#include "support/TesteComLoja.h"

using testing::ElementsAre;
using testing::Not;

namespace {

// A complete, valid store. Cases append an option a second time to spoil one value, which relies
// on the later one winning.
const QStringList loja = {"--name",     "PADARIA D'OESTE LTDA",
                          "--cnpj",     "11222333000181",
                          "--ie",       "12345663",
                          "--street",   "RUA A",
                          "--district", "CENTRO",
                          "--cep",      "44001000",
                          "--regime",   "1",
                          "--city",     "2910800"};
// Kept apart so that a case can leave out the city's name.
const QStringList cidade = {"--city-name", "FEIRA DE SANTANA"};

/// Runs the real pdv-admin on this test's program folder, and takes up the configuration it left.
Execucao admin(const QStringList& argumentos, const QByteArray& entrada = {})
{
    const Execucao execucao = Executa(ProgramaNosso("pdv-admin"), argumentos, entrada);
    tConfig::Carrega();
    return execucao;
}

MATCHER(Feito, "")
{
    *result_listener << arg.erros.toStdString();
    return arg.codigo == 0;
}

// Checks the exit code and a piece of the message. In these tests 2 goes with arguments that
// cannot be accepted, 1 with a command that the data or the surroundings stop, and 3 with a failed
// connection.
MATCHER_P2(Recusado, codigo, trecho, "")
{
    *result_listener << "exit " << arg.codigo << ": " << arg.erros.toStdString();
    return arg.codigo == codigo && arg.erros.contains(trecho);
}

// The database has no schema yet, as the version 0 expected after the refused runs shows.
class Instalacao : public TesteComBanco {
protected:
    const QStringList init = {"init", "--database", endereco.nome};
    const QStringList demo = {"demo", "--database", endereco.nome};
};

using Administracao = TesteComLoja;

} // namespace

TEST_F(Instalacao, InitCreatesTheDatabaseAndASecondTillJoinsIt)
{
    // The space and the quotation marks make sure that the database name is quoted wherever it is
    // used.
    const QStringList novo = {"init", "--database", endereco.nome + " \"novo\""};
    ASSERT_THAT(admin(novo + loja + cidade, "s3gredo\n"), Feito());
    // Without its configuration this machine counts as a second till. It joins with the database
    // name alone, as the store's data and the first user are there already.
    deleteFile2(ArquivoDeConfiguracao());
    ASSERT_THAT(admin(novo), Feito());

    // Connects by the address in the configuration that the second run wrote, which proves that
    // file too.
    banco.conecta(EnderecoDoBancoCentral());
    CarregaFilialAtual(banco);
    EXPECT_EQ(VerificaEsquema(banco), EstadoDoBanco::Atual);
    // Typed as digits only, stored with its punctuation. The state was not typed either: it
    // follows from the city code, whose first two digits, 29, stand for BA.
    EXPECT_EQ(PegaFilialAtual().cnpj, "11.222.333/0001-81");
    EXPECT_EQ(PegaFilialAtual().cidade.uf, "BA");
    EXPECT_EQ(ConfigInteira("CADCIDADE"), PegaFilialAtual().cidade.codigo);
    EXPECT_TRUE(AutenticaUsuario(1, "s3gredo").direitos.supervisor());
    EXPECT_THAT(linhas("SELECT interuf FROM aliquota WHERE estado = 'PE'"), ElementsAre("12"));

    // Store data for a store that exists is refused rather than ignored.
    EXPECT_THAT(admin(novo + loja + cidade), Recusado(1, "informe só --store 1"));
    // The configuration now names the new database, while `demo` asks for the fixture's.
    EXPECT_THAT(admin(demo, "1234\n"), Recusado(1, "outro banco de dados"));
}

TEST_F(Instalacao, ARefusedInitLeavesNothingBehind)
{
    // Each case has one fault. The changed CNPJ differs in its last check digit only. City 9910800
    // begins with no state's code, while 2999999 has a valid state but needs a name. The test
    // folder, given as host, has no server behind it.
    const struct {
        QStringList argumentos;
        QByteArray senha;
        int codigo;
        QString mensagem;
    } casos[] = {
        {{}, "x\n", 2, "não há a loja 1"},
        {{"--name", "LOJA"}, "x\n", 2, "--cnpj é obrigatório"},
        {loja + cidade + QStringList{"--cnpj", "11222333000182"}, "x\n", 2, "não é um CNPJ válido"},
        {loja + cidade + QStringList{"--city", "9910800"}, "x\n", 2, "cidade no IBGE"},
        {loja + QStringList{"--city", "2999999"}, "x\n", 2, "--city-name"},
        {loja + cidade + QStringList{"--ie", "123"}, "x\n", 2, "--ie não é uma inscrição estadual válida de BA"},
        {loja + cidade + QStringList{"--regime", "simples"}, "x\n", 2, "--regime tem de ser um número de 1 a 3"},
        {loja + cidade, "", 1, "nada foi informado"},
        {loja + cidade + QStringList{"--password", "x"}, "x\n", 2, "Opção desconhecida: password"},
        {loja + cidade + QStringList{"--host", pasta}, "x\n", 3, "Falha na conexão"},
    };
    for (const auto& caso : casos)
        EXPECT_THAT(admin(init + caso.argumentos, caso.senha), Recusado(caso.codigo, caso.mensagem));
    // A folder in the place of the file makes writing the configuration fail, and the commands
    // have to notice.
    QDir().mkdir(ArquivoDeConfiguracao());
    for (const QStringList& comando : {init + loja + cidade, demo})
        EXPECT_THAT(admin(comando, "x\n"), Recusado(1, "config.ini"));
    QDir().rmdir(ArquivoDeConfiguracao());

    // Looked at once, after all the refusals: had any of them left a table or a file, it would
    // show here.
    EXPECT_EQ(VersaoDoBanco(banco), 0);
    EXPECT_FALSE(QFileInfo::exists(ArquivoDeConfiguracao()));
    EXPECT_THAT(admin({"user", "list"}), Recusado(1, "pdv-admin init"));
}

TEST_F(Instalacao, DemoFillsAnEmptyDatabaseOnly)
{
    ASSERT_THAT(admin(demo + QStringList{"--products", "30"}, "abc\n"), Feito());
    EXPECT_THAT(admin(demo, "outra\n"), Recusado(1, "vazia"));

    EXPECT_EQ(EnderecoDoBancoCentral().nome, endereco.nome);
    EXPECT_THAT(linhas("SELECT count(*) FROM estoque"), ElementsAre("30"));
    // The signature is worked out again from the expected fields, so a product row that differs
    // from them in a signed field fails too.
    EXPECT_EQ(banco.escalar("SELECT assinatura FROM estoque WHERE codigo = 6").texto(),
              est_GeraAssinatura(
                  {.codigo = 6, .nome = "QUEIJO MUSSARELA KG", .icmsSai = "T", .venda = 39.90_rs, .aliquota = 12}));
    EXPECT_EQ(AutenticaUsuario(LojaDemonstracao::caixa, "abc").nome, "MARCOS CAIXA");
}

TEST_F(Administracao, ANewStoreHasThePromotionsThatTheOthersHave)
{
    // This promotion ended yesterday and must not be copied. Only the one for product 11, which
    // store 1 already has, may reach store 2.
    banco.executaRoteiro("INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2) "
                         "VALUES (1, 1, 8, current_date - 9, current_date - 1)");
    ASSERT_THAT(admin(QStringList{"init", "--store", "2"} + loja + cidade), Feito());
    EXPECT_THAT(linhas("SELECT codprod, promocv FROM ipromoc WHERE codfil = 2"), ElementsAre("11|6.49"));
}

TEST_F(Administracao, AnOlderDatabaseIsLeftAloneUntilInitUpgradesIt)
{
    // Makes the database look older than the program.
    AcessaFlagDB(banco, "VERSAO", "0");
    EXPECT_THAT(admin({"user", "list"}), Recusado(1, "mais antigo"));

    EXPECT_THAT(admin({"init"}).saida, Contem("as outras máquinas só voltam a abrir"));
    EXPECT_THAT(admin({"user", "list"}).saida, Contem("HELENA GERENTE"));

    // The version number is right again by now, but the schema's mark differs, and that alone must
    // stop the command.
    AcessaFlagDB(banco, "ESQUEMA", "another build's");
    EXPECT_THAT(admin({"publish"}), Recusado(1, "copie os dois programas"));
}

TEST_F(Administracao, AMachineThatIsAddedUpgradesTheShopOnlyWhenAskedTo)
{
    // An older schema again, this time met by a machine that is being added and not by one at
    // work.
    AcessaFlagDB(banco, "VERSAO", "1");
    const QStringList novaLoja = QStringList{"init", "--store", "2"} + loja + cidade;
    EXPECT_THAT(admin(novaLoja), Recusado(1, "Copie os dois programas de outro caixa"));
    const QStringList novoCaixa{"init", "--host", endereco.servidor, "--database", endereco.nome};
    // The same question from a new till, which knows the server only from its arguments.
    deleteFile2(ArquivoDeConfiguracao());
    EXPECT_THAT(admin(novoCaixa), Recusado(1, "acrescente --upgrade"));
    // The refusals must neither upgrade the database nor leave a configuration behind.
    EXPECT_EQ(VersaoDoBanco(banco), 1);
    EXPECT_FALSE(QFileInfo::exists(ArquivoDeConfiguracao()));

    EXPECT_THAT(admin(novoCaixa + QStringList{"--upgrade"}).saida, Contem("Pronto: loja 1"));
    EXPECT_EQ(VerificaEsquema(banco), EstadoDoBanco::Atual);
}

TEST_F(Administracao, ConfigWritesWhatTheTillReads)
{
    // The value holds an equals sign, a semicolon and accents: only the first equals sign
    // separates key from value. Reading it back as `MSGCUPOM1` shows that the case of a key does
    // not matter.
    ASSERT_THAT(admin({"config", "MsgCupom1=Você = nº 1; volte!", "Ecf_Vendor=TRUE"}), Feito());
    ASSERT_THAT(admin({"config", "--file", "nfce.ini", "Ambiente=Homologacao"}), Feito());
    ASSERT_THAT(admin({"config", "--file", "ecf_uso.ini", "NSERIE=XY0123", "NomeCom=PDV"}), Feito());

    EXPECT_EQ(LerConfig("MSGCUPOM1"), "Você = nº 1; volte!");
    EXPECT_EQ(admin({"config", "ecf_vendor"}).saida, "TRUE\n");
    EXPECT_EQ(NfceIni().le("ambiente"), "Homologacao");
    EXPECT_EQ(EcfUsoIni(DadosEmpresa().cnpj).le("NSERIE"), "XY0123");
    // The serial number comes back only under the company's own CNPJ; with another it reads as
    // empty.
    EXPECT_EQ(EcfUsoIni("22.333.444/0001-81").le("NSERIE"), "");
    EXPECT_EQ(LerGravarIni(pasta + "ecf_uso.ini", "ECF", "NOMECOM"), "PDV");

    // Switches are brought to TRUE or FALSE whatever the spelling, spaces or remark after a
    // semicolon. `PdvMsgTroca` is a text, so its "Não" has to stay as typed.
    ASSERT_THAT(admin({"config", "ECF_SUPOP=Sim", "Ecf_SupOpVnd= sim ; todos", "PdvMsgTroca=Não; só com etiqueta"}),
                Feito());
    EXPECT_EQ(LerConfig("ECF_SUPOP"), "TRUE");
    EXPECT_EQ(LerConfig("Ecf_SupOpVnd"), "TRUE");
    EXPECT_EQ(LerConfig("PdvMsgTroca"), "Não; só com etiqueta");
    ASSERT_THAT(admin({"config", "ECF_SUPOP=n", "ecf_supopvnd=S; todos", "FtpUsuario=s", "PdvMsgTroca=Sim"}), Feito());
    EXPECT_EQ(LerConfig("ECF_SUPOP"), "FALSE");
    EXPECT_EQ(LerConfig("Ecf_SupOpVnd"), "TRUE");
    EXPECT_EQ(LerConfig("FtpUsuario") + LerConfig("PdvMsgTroca"), "sSim") << "no switches";

    // The first pair is valid, but the second argument is not, so nothing may be written. The last
    // line of the test sees `Ecf_Vendor` still on.
    EXPECT_THAT(admin({"config", "Ecf_Vendor=FALSE", "Solto"}), Recusado(2, "CHAVE=VALOR"));
    EXPECT_THAT(admin({"config", "MsgCupom1=☺"}), Recusado(2, "não guardam"));
    EXPECT_THAT(admin({"config", "Ausente"}), Recusado(1, "não está definida"));
    EXPECT_TRUE(tConfig::EcfVendor());
}

TEST(Interruptores, EachThatTheProgramReadsIsKnownAsOne)
{
    // Finds the calls that name their key as a literal.
    static const QRegularExpression leitura(R"re(ConfigLigada\("(\w+)"\))re");
    // The source tree is reached from the folder of the test program, three levels up.
    const QString fontes = QCoreApplication::applicationDirPath() + "/../../../src";
    int lidos = 0;
    for (const QString& arquivo : ListaArquivos(fontes, "*", Subpastas::Sim)) {
        for (const auto& achado : leitura.globalMatch(QString::fromUtf8(LeArquivo(arquivo)))) {
            EXPECT_TRUE(EhInterruptor(achado.captured(1))) << qPrintable(achado.captured(1));
            ++lidos;
        }
    }
    // Without this the test would pass on a wrong path, where no file is read at all.
    EXPECT_GT(lidos, 100);
}

TEST_F(Administracao, ASecretIsNeitherAnArgumentNorShown)
{
    // As an argument the value is refused, and the message points to `--secret`, which reads it
    // from standard input.
    EXPECT_THAT(admin({"config", "SenhaGuardaNotas=abacaxi"}), Recusado(2, "--secret"));
    ASSERT_THAT(admin({"config", "--secret", "SenhaGuardaNotas"}, "abacaxi\n"), Feito());

    EXPECT_EQ(tConfig::SenhaGuardaNotas(), "abacaxi");
    // Neither the whole listing nor a question for that very key may print it.
    EXPECT_THAT(admin({"config"}).saida + admin({"config", "SenhaGuardaNotas"}).saida, Not(Contem("abacaxi")));
    EXPECT_THAT(admin({"user", "list"}).saida, Not(Contem("SENHA")));
    EXPECT_THAT(admin({"user", "rights", "2", "--set", "senha=abacaxi"}), Recusado(2, "user password"));
}

TEST_F(Administracao, AUserIsCreatedRestrictedAndRetired)
{
    ASSERT_THAT(admin({"user", "create", "JOANA"}, "um\n"), Feito());
    // Both rights are denied and the next command gives back only the first, in lower case.
    // `NCADCLI` begins with the same letters, so it shows whether rights are compared whole.
    ASSERT_THAT(admin({"user", "rights", "3", "--deny", "NCAD", "--deny", "NCADCLI", "--set", "VENDOR=2"}), Feito());
    ASSERT_THAT(admin({"user", "rights", "3", "--allow", "ncad", "--supervisor", "yes"}), Feito());
    ASSERT_THAT(admin({"user", "password", "3"}, "dois\n"), Feito());

    const Direitos direitos = AutenticaUsuario(3, "dois").direitos;
    // The new password replaces the old one, and the rights set before it are still there.
    EXPECT_FALSE(direitos.confereSenha("um"));
    EXPECT_TRUE(direitos.permite("NCAD") && direitos.supervisor());
    EXPECT_FALSE(direitos.permite("NCADCLI"));
    EXPECT_EQ(direitos.parametro("VENDOR"), "2");

    ASSERT_THAT(admin({"user", "rights", "3", "--active", "no"}), Feito());
    // The password is right, so it is the inactive mark alone that bars the user.
    EXPECT_THAT(falhaDe([] { AutenticaUsuario(3, "dois"); }), Contem("inativo"));
    EXPECT_THAT(admin({"user", "password", "4"}, "x\n"), Recusado(1, "Não há o usuário 4"));
    EXPECT_THAT(admin({"user", "password", "3", "segredo"}), Recusado(2, "Uso"));
}

TEST_F(Administracao, PublishWritesThePackageOnlyToASharedFolderThatIsThere)
{
    // Names a folder that does not exist yet; it is created further down.
    qputenv("PATHSERVIDOR", (pasta + "servidor").toUtf8());
    EXPECT_THAT(admin({"publish"}), Recusado(1, "não foi encontrada"));

    QDir(pasta).mkdir("servidor");
    EXPECT_THAT(admin({"publish"}), Recusado(1, "não foi encontrada")) << "a mount point with nothing on it";

    // A copy of the till's configuration is what makes the folder count as the shared one.
    ConfigIni(pasta + "servidor/").grava(ConfigIni(pasta).todos());
    ASSERT_THAT(admin({"publish"}), Feito());
    EXPECT_THAT(QDir(pasta + "servidor/off").entryList(QDir::Files), ElementsAre("off.bkp", "offlib.ini"));

    // The shared folder now belongs to store 2 and the till to store 1. Both commands refuse, and
    // the till's own number stays.
    ConfigIni(pasta + "servidor/").grava("IdEstabelecimento", "2");
    EXPECT_THAT(admin({"publish"}), Recusado(1, "é da loja 2"));
    EXPECT_THAT(admin({"init"}), Recusado(1, "é da loja 2"));
    EXPECT_EQ(tConfig::IdEstabelecimento(), 1);
}

TEST_F(Administracao, TheSharedFoldersSettingsAreTheOnesThatCount)
{
    const QString servidor = pasta + "servidor/";
    ConfigIni(servidor).grava(ConfigIni(pasta).todos());
    // Set in the shared file only, so the till can have it from nowhere else.
    ConfigIni(servidor).grava("CompraCustoPorFilial", "TRUE");
    qputenv("PATHSERVIDOR", servidor.toUtf8());
    // The shared settings prevail over the local ones, so the program says which folder to name to
    // change them there.
    EXPECT_THAT(admin({"config", "Ecf_Vendor=TRUE"}).erros, Contem("PDV_DIR=" + servidor));

    ASSERT_THAT(admin({"publish"}), Feito());
    EXPECT_TRUE(tConfig::CompraCustoPorFilial());

    // With the shared folder as the program folder there is nothing left to warn about.
    qputenv("PDV_DIR", servidor.toUtf8());
    EXPECT_EQ(admin({"config", "Ecf_Vendor=TRUE"}).erros, "");

    deleteFile2(servidor + "config.ini");
    // Only the first write after the file disappeared warns; the next one is silent.
    EXPECT_THAT(admin({"config", "RecMulta=3"}).erros, Contem("ela não está montada: apague o arquivo"));
    EXPECT_EQ(admin({"config", "RecMulta=2"}).erros, "");
}

TEST_F(Administracao, TaxTablesFetchesBothTablesAndSaysWhenItCould)
{
    ServidorFtp servidor;
    // Only one of the two tables is on the server, so the command must not report success.
    GravaLinhas(servidor.remoto("util/IBPTax.csv"), {"22030000;;0;Cerveja;40.1;50"});
    EXPECT_THAT(admin({"tax-tables"}), Recusado(1, "on-line"));

    const auto regra = [](const char* linha) { return EmbaralhaTexto(linha).toLatin1() + "\r\n"; };
    GravaArquivo(servidor.remoto("util/Regras_w.zip"),
                 CompactaZip({{"Regra_w1.ini", regra("00301020403")}, {"Regra_w2.ini", regra("51021102")}}));
    EXPECT_THAT(admin({"tax-tables"}), Feito());
    EXPECT_THAT(linhas("SELECT ncm, aliqnac, aliqimp FROM ibpt_ncm"), ElementsAre("22030000|40.1|50"));
    // UNION ALL matters: a plain UNION would merge the two equal counts into one row.
    EXPECT_THAT(linhas("SELECT count(*) FROM fc_regraw1 UNION ALL SELECT count(*) FROM fc_regraw2"),
                ElementsAre("1", "1"));
}

TEST_F(Administracao, ARegisteredVirtualPrinterStartsAndCanBeMadeToFail)
{
    const QStringList registra = {"ecf", "register", "--serial", "VT0001", "--payment", "CT=Cartoes"};
    EXPECT_THAT(admin(registra), Recusado(2, "--virtual"));
    ASSERT_THAT(admin(registra + QStringList{"--virtual"}), Feito());
    // Registering the same printer again is accepted and adds no second row, while another serial
    // number is refused below with the name of the first.
    ASSERT_THAT(admin(registra + QStringList{"--virtual"}), Feito());
    EXPECT_THAT(admin({"ecf", "register", "--virtual", "--serial", "VT0002"}), Recusado(1, "VT0001"));
    EXPECT_EQ(banco.escalar("SELECT count(*) FROM fc_ecf").inteiro(), 1);
    // Only the owner may read the file.
    EXPECT_FALSE(QFile::permissions(pasta + "ead.pem") & (QFile::ReadGroup | QFile::ReadOther));

    Caixa caixa(banco);
    UsaImpressoraFiscal(caixa, std::make_shared<EcfVirtual>());
    EXPECT_TRUE(VerificaArquivoAuxiliarEcf(caixa, true));
    EXPECT_EQ(caixa.ecf.NomesEspeciesEcf.CT, "Cartoes");
    // The fault is set by another process and still has to reach the printer object that this test
    // holds.
    ASSERT_THAT(admin({"ecf", "fault", "paper"}), Feito());
    EXPECT_FALSE(Ecf(caixa).ecf_LeituraX());
}

TEST_F(Administracao, CertificateSetsATillUpToIssueAndKeepsThePasswordOnThisMachine)
{
    const SefazDeTeste sefaz;
    const QStringList certificate{"certificate", sefaz.arquivo("loja.pfx"), "--csc-id", "1"};
    // The program reads the password first and then the CSC, one line each, so the two are joined
    // in that order below.
    const QByteArray senha = LeArquivo(sefaz.arquivo("loja.senha"));
    const QByteArray csc = LeArquivo(sefaz.arquivo("csc"));
    // A valid certificate with the right password, but issued to another company.
    GravaArquivo(pasta + "outra.pfx", Credencial::emite({.titular = "OUTRA LTDA:99888777000100"}).pkcs12("x"));
    EXPECT_THAT(admin({"certificate", pasta + "outra.pfx"}, "x\n"), Recusado(1, "não é da empresa"));
    EXPECT_THAT(admin(certificate, "errada\n" + csc), Recusado(1, "enha"));
    // After both refusals the store still has no token, so nothing was saved halfway.
    EXPECT_EQ(CarregaFilial(banco, 1)->tokenNFCe, "");

    ASSERT_THAT(admin(certificate, senha + csc), Feito());
    // Searches the whole program folder for the password. It may stand only in the certificates'
    // folder, in a file that group and others cannot read.
    for (const QString& arquivo : ListaArquivos(pasta, "*", Subpastas::Sim)) {
        if (LeArquivo(arquivo).contains(senha.trimmed())) {
            EXPECT_THAT(arquivo, Contem("NFC-e/Certificados/"));
            EXPECT_FALSE(QFileInfo(arquivo).permissions() & (QFile::ReadGroup | QFile::ReadOther));
        }
    }

    // Points the till at the simulator and its certificate authority before a note is issued.
    admin({"config", "--file", "nfce.ini", "Ambiente=Homologacao"});
    admin({"config", "NFCeSimulador=" + sefaz.endereco(), "NFCeArquivoCA=" + sefaz.arquivo("autoridade.pem"),
           "InternetServidores=" + QUrl(sefaz.endereco()).authority()});
    Caixa caixa(banco);
    VendaDeTeste().grava(caixa.dmECF, 1);
    // Issuing a real sale shows that certificate, password and token work together; the simulator
    // must then hold exactly one note.
    EXPECT_TRUE(tNFCeDbf(caixa).EmiteNFCe({.venda = 1}));
    EXPECT_EQ(sefaz.notas().size(), 1);
}
