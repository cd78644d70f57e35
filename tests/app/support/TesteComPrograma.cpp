/*
 * Installs tills with the commands and settings of the manual itself, and runs the program on
 * them. The functions share one current program folder, named by the PDV_DIR variable of the whole
 * process: usaPasta selects it, instala fills it through pdv-admin, and liga starts the program
 * there. A till must therefore be installed before liga is called for it. Dialogs are answered by
 * handlers that have to be registered before the key that opens them.
 */
#include "app/support/TesteComPrograma.h"

#include "core/Configuracao.h"
#include "fiscal_devices/forms/FormLoginPaf.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "platform/Arquivos.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "till_state/forms/FormLiberacaoSupervisorECF.h"

#include <QMenu>

QString DoManual(const QString& arquivo)
{
    return QCoreApplication::applicationDirPath() + "/../../../" + arquivo;
}

QString PaginaDoManual(const QString& trecho)
{
    QStringList paginas;
    for (const char* pasta : {"manual", "docs"}) {
        for (const QString& arquivo : ListaArquivos(DoManual(pasta), "*.md", Subpastas::Sim)) {
            if (const QString pagina = QString::fromUtf8(LeArquivo(arquivo)); pagina.contains(trecho))
                paginas << pagina;
        }
    }
    // EXPECT, because ASSERT cannot be used in a function that returns a value. When no page was
    // found, the caller goes on with an empty string.
    EXPECT_EQ(paginas.size(), 1) << "pages with " << trecho.toStdString();
    return paginas.value(0);
}

QString SecaoDoManual(const QString& titulo)
{
    // The line breaks on both sides make only a whole heading match. The section then runs to the
    // next "## ", so headings of a deeper level stay inside it.
    const QString linha = "\n## " + titulo + '\n';
    return PaginaDoManual(linha).section(linha, 1).section("\n## ", 0, 0);
}

bool Balconista::pergunta(const QString& texto, bool padrao)
{
    static const QRegularExpression habituais("Confirma|Dados OK|atingido|Deseja imprimir");
    return texto.contains(habituais) || OperadorRoteirizado::pergunta(texto, padrao);
}

TesteComPrograma::TesteComPrograma(int produtos)
    : TesteComLoja(produtos)
{
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) { tela::digita("\n"); }, tela::Vezes::Todas);
}

void TesteComPrograma::SetUp()
{
    tela::aoAbrir<TFormLiberacaoSupervisorECF>(
        [](auto&) {
            tela::digita("1\n" + senhaDaLoja);
            tela::tecla(Qt::Key_F7);
        },
        tela::Vezes::Todas);
}

void TesteComPrograma::usaPasta(int caixa)
{
    qputenv("PDV_DIR", pastaDo(caixa).toUtf8());
    tConfig::Carrega();
}

void TesteComPrograma::admin(const QStringList& argumentos)
{
    const Execucao execucao = Executa(ProgramaNosso("pdv-admin"), argumentos);
    ASSERT_EQ(execucao.codigo, 0) << execucao.erros.toStdString();
    // pdv-admin is another process and may have changed the files, so the settings are read again.
    // A failed assertion above leaves only this function, and its caller goes on.
    tConfig::Carrega();
}

QStringList TesteComPrograma::comandos(const QString& secao)
{
    // A block inside a list is indented, as its fence is.
    static const QRegularExpression bloco(R"(\n( *)```sh\n(.*?)\n *```)",
                                          QRegularExpression::DotMatchesEverythingOption);
    QStringList lidos;
    for (const auto& achado : bloco.globalMatch(SecaoDoManual(secao))) {
        // The added line break lets the first line lose its indentation like the others. Lines
        // that end in a backslash are then joined to the next, and empty ones dropped.
        QString texto = '\n' + achado.captured(2);
        lidos << texto.replace('\n' + achado.captured(1), "\n").replace("\\\n", " ").split(u'\n', Qt::SkipEmptyParts);
    }
    return lidos;
}

Execucao TesteComPrograma::executaDoManual(const QStringList& comandos, const QString& onde) const
{
    const QString servidor = cabo.endereco().servidor;
    QString roteiro = comandos.join(u'\n');
    // The name pdv is replaced only where a command ends or continues after it, so pdv-admin keeps
    // its name. It loses its "./" so that the shell function below takes the call.
    roteiro.replace("--host 192.168.0.10", "--host " + servidor + " --database " + endereco.nome)
        .replace("-h 192.168.0.10 -U pdv", "-h " + servidor + " -U pdv")
        .replace(QRegularExpression(R"(\bpdv(?=$| +-c| <<| &&))", QRegularExpression::MultilineOption), endereco.nome)
        .replace("./pdv-admin", "pdv-admin");
    // Input that is piped in reaches pdv-admin untouched; otherwise it reads the password. Other
    // commands find an empty input and cannot wait for a keyboard.
    const QString inicio = QString(R"(
        exec </dev/null
        pdv-admin() { if [ -p /dev/stdin ]; then '%1' "$@"; else '%1' "$@" <<<'%2'; fi; }
        cd '%3'
        )")
                               .arg(ProgramaNosso("pdv-admin"), senhaDaLoja, onde);
    return Executa("bash", {"-euo", "pipefail", "-c", inicio + roteiro});
}

void TesteComPrograma::ajusta(const QStringList& blocos)
{
    const QString ajustes = QString::fromUtf8(LeArquivo(DoManual("manual/loja/ajustes.txt")));
    QStringList chaves;
    for (const QString& bloco : blocos) {
        // A block ends at the next line that starts with a bracket. Only lines that begin with a
        // letter are settings.
        const QString linhas = ajustes.section("\n[" + bloco + "]\n", 1).section("\n[", 0, 0);
        ASSERT_FALSE(linhas.isEmpty()) << bloco.toStdString();
        chaves << linhas.split(u'\n').filter(QRegularExpression("^[A-Za-z]"));
    }
    admin(QStringList{"config"} + chaves);
}

void TesteComPrograma::instala(int caixa, Operadora operadora)
{
    usaPasta(caixa);
    GravaLinhas(pastaDo(caixa) + "prn_conf.ini",
                {"[PDV]", QString("NCAIXA=%1").arg(caixa), "MODOIMP=G", "ECF_SPOOL=recibos.txt", "Ecf_Modelo=NENHUM"});
    admin({"init", "--host", cabo.endereco().servidor, "--database", endereco.nome, "--store", "1"});
    ajusta(blocos);
    Caixa provisorio(banco);
    cartoes.emplace_back(provisorio, operadora);
}

void TesteComPrograma::instalaComNFCe(int caixa, Operadora operadora)
{
    instala(caixa, operadora);
    sefaz.configuraCaixa(banco, caixa);
    admin({"config", "--file", "ecf_uso.ini", "FABRICANTE=NFCE"});
    admin({"publish"});
}

void TesteComPrograma::instalaComEcf(int caixa, Operadora operadora)
{
    instala(caixa, operadora);
    admin({"ecf", "register", "--virtual", "--serial", serieDoEcfDeTeste, "--till", QString::number(caixa)});
}

void TesteComPrograma::liga(int caixa)
{
    // The old program must end while its own folder is still current; emplace alone would end it
    // after the switch.
    programa.reset();
    usaPasta(caixa);
    tela::aoAbrir<TFormLoginPaf>([](auto&) { tela::digita("2\n" + senhaDaLoja + "\n"); });
    ASSERT_TRUE(programa.emplace().parte());
}

void TesteComPrograma::menu(const QString& nome)
{
    const auto* item = programa->formPrin().findChild<QAction*>(nome);
    // The letter is the one after the ampersand, so every caption on the way needs one: "&Vendas"
    // gives V.
    const auto letraDe = [](const QString& legenda) { return legenda.section(u'&', 1).at(0); };
    const auto* dono = static_cast<QMenu*>(item->parent());
    const auto* acima = qobject_cast<QMenu*>(dono->parent());
    tela::tecla(Qt::ALT | Qt::Key(letraDe((acima ? acima : dono)->title()).toUpper().unicode()));
    if (acima)
        tela::digita(letraDe(dono->title()));
    tela::digita(letraDe(item->text()));
}
