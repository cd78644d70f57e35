/*
 * Checks the shop's Markdown manual against what it talks about. Two sheets must print on one page
 * each, links must reach real files and headings, and the settings and blocks it names must occur
 * in the sources and in the settings file. The SQL it shows is then run in a shop's database. Each
 * test reads its own pages through DoManual and LeArquivo, so the tests share no state and can run
 * in any order.
 */
#include "app/support/TesteComPrograma.h"
#include "platform/Arquivos.h"

#include <QAbstractTextDocumentLayout>
#include <QPdfWriter>
#include <QTextDocument>

TEST(Manual, EachSheetOfTheCashierFitsOneSideOfA4)
{
    for (const char* folha : {"folha-venda.md", "folha-dia.md"}) {
        QTemporaryFile arquivo;
        ASSERT_TRUE(arquivo.open());
        QPdfWriter papel(&arquivo);
        papel.setPageSize(QPageSize(QPageSize::A4));
        QTextDocument documento;
        // The layout has to measure text in the writer's resolution, the one the page size below
        // is given in; otherwise fonts and page would be in different units and the page count
        // would mean nothing.
        documento.documentLayout()->setPaintDevice(&papel);
        documento.setDefaultFont(QFont("Sans", 10));
        documento.setMarkdown(QString::fromUtf8(LeArquivo(DoManual(QString("manual/") + folha))));
        // Without a page size the document is one endless page, and the count would be 1 for a
        // text of any length.
        documento.setPageSize(QSizeF(papel.width(), papel.height()));
        EXPECT_EQ(documento.pageCount(), 1) << folha;
    }
}

TEST(Manual, EachLinkLeadsToAPageAndAHeading)
{
    static const QRegularExpression comando("```.*?```", QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression titulo("^#+ (.*)$", QRegularExpression::MultilineOption);
    // Accented letters count as word characters here and stay: "Dia a dia, à noite" becomes
    // "dia-a-dia-à-noite".
    static const QRegularExpression sinal("[^\\w\\- ]", QRegularExpression::UseUnicodePropertiesOption);
    // In "](a.md#troco)" the captures are "a.md" and "troco"; in "](#troco)" the first is empty,
    // which means the same page.
    static const QRegularExpression link("\\]\\(([^)#]*)#?([^)]*)\\)");
    QStringList paginas{DoManual("README.md")};
    for (const char* pasta : {"manual", "docs"})
        paginas << ListaArquivos(DoManual(pasta), "*.md", Subpastas::Sim);
    QMap<QString, QStringList> titulos;
    const auto texto = [](const QString& pagina) { return QString::fromUtf8(LeArquivo(pagina)).remove(comando); };
    // Headings of all pages are gathered before any link is checked, since a link may point to a
    // page further down the list. Canonical paths make "../" links meet the same key.
    for (const QString& pagina : paginas) {
        for (const auto& achado : titulo.globalMatch(texto(pagina)))
            titulos[QFileInfo(pagina).canonicalFilePath()]
                << achado.captured(1).toLower().remove(sinal).replace(u' ', u'-');
    }
    for (const QString& pagina : paginas) {
        for (const auto& achado : link.globalMatch(texto(pagina))) {
            if (achado.captured(1).startsWith("http"))
                continue;
            const QString alvo =
                achado.captured(1).isEmpty() ? pagina : QFileInfo(pagina).path() + u'/' + achado.captured(1);
            EXPECT_TRUE(QFileInfo::exists(alvo)) << pagina.toStdString() << ' ' << achado.captured().toStdString();
            if (!achado.captured(2).isEmpty()) {
                EXPECT_THAT(titulos[QFileInfo(alvo).canonicalFilePath()], testing::Contains(achado.captured(2)))
                    << pagina.toStdString();
            }
        }
    }
}

TEST(Manual, EachSettingAndBlockThatItNamesExists)
{
    static const QRegularExpression comando("```.*?```", QRegularExpression::DotMatchesEverythingOption);
    // A key has at least four characters and touches its "=". A word after "-v " is an argument of
    // a command, not a setting.
    static const QRegularExpression ajuste("(?:^|`|(?<!-v) )([A-Za-z]\\w{3,})=", QRegularExpression::MultilineOption);
    static const QRegularExpression bloco("bloco `([a-z]+)`");
    static const QRegularExpression doRamo("`([a-z]+)`");
    const auto le = [](const QString& arquivo) { return QString::fromUtf8(LeArquivo(arquivo)); };
    QString fontes;
    for (const QString& arquivo : ListaArquivos(DoManual("src"), "*", Subpastas::Sim))
        fontes += le(arquivo).toUpper();
    const QString ajustes = le(DoManual("manual/loja/ajustes.txt"));
    QString manual = ajustes + le(DoManual("manual/loja/prn_conf.ini"));
    for (const QString& pagina : ListaArquivos(DoManual("manual"), "*.md", Subpastas::Sim))
        manual += le(pagina).remove(comando);

    QSet<QString> chaves, blocos;
    for (const auto& achado : ajuste.globalMatch(manual))
        chaves << achado.captured(1);
    // Guards against a pattern or a path that no longer matches, which would leave the loop below
    // nothing to check.
    EXPECT_GT(chaves.size(), 100);
    for (const QString& chave : std::as_const(chaves)) {
        // The opening quote keeps a key from matching the tail of a longer one. Both sides are in
        // upper case, so the manual may write keys in any case.
        const QString nome = '"' + chave.toUpper();
        EXPECT_TRUE(fontes.contains(nome + '"') || fontes.contains(nome + '=')) << chave.toStdString();
    }
    for (const auto& achado : bloco.globalMatch(manual))
        blocos << achado.captured(1);
    // Only the text before the first second-level heading names blocks in bare backticks.
    for (const auto& achado : doRamo.globalMatch(le(DoManual("manual/ramos.md")).section("\n## ", 0, 0)))
        blocos << achado.captured(1);
    EXPECT_GT(blocos.size(), 25);
    for (const QString& nome : std::as_const(blocos))
        EXPECT_THAT(ajustes, Contem("\n[" + nome + "]\n"));
}

class ComandosSoltos : public TesteComLoja {};

TEST_F(ComandosSoltos, EachRunsInAShopAsItStandsThere)
{
    QStringList blocos;
    // The piece before the first fence is prose, so mid(1) drops it; the rest of each piece is cut
    // at its closing fence below.
    for (const char* pagina : {"manual/ramos.md", "manual/detalhes/dinheiro.md"})
        blocos << QString::fromUtf8(LeArquivo(DoManual(pagina))).split("```sql\n").mid(1);
    ASSERT_GT(blocos.size(), 10);
    // The blocks run in page order on one database, so each meets what the earlier ones left.
    for (const QString& bloco : blocos)
        EXPECT_NO_THROW(banco.executaRoteiro(bloco.section("```", 0, 0))) << bloco.section("```", 0, 0).toStdString();
    EXPECT_THAT(linhas("SELECT codparte, perc_rendimento FROM est_rendimento_abate ORDER BY 1"),
                testing::ElementsAre("301|30", "302|70"));
}
