/*
 * Checks that the menu paths written in the manual and in the program's messages exist in the
 * running program. Regular expressions pull the paths out of the text, and each is split into
 * titles that are followed from the menu bar down to an entry. The fixture first brings the
 * program up with its optional entries switched on. One test only looks the entries up; the other
 * also triggers them.
 */
#include "app/support/TesteComPrograma.h"
#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "pos/forms/FormPrin.h"
#include "pos/forms/caixa/FormsDeCaixa.h"

namespace {

/// The ways through the menus that the pattern finds, each once, as its titles.
QList<QStringList> caminhosEm(const QString& texto, const QRegularExpression& caminho)
{
    QStringList caminhos;
    for (const auto& achado : caminho.globalMatch(texto))
        caminhos << achado.captured(1);
    // Repeats go first, then whatever has no ", ", such as a single emphasised word. "Retaguarda,
    // Vendas, Consulta de Vendas" becomes three titles.
    caminhos.removeDuplicates();
    QList<QStringList> titulos;
    for (const QString& achado : caminhos.filter(", "))
        titulos << achado.split(", ");
    return titulos;
}

/// Those of the manual, which writes them between asterisks.
QList<QStringList> caminhosDoManual()
{
    static const QRegularExpression exemplo("```.*?```|`[^`]*`", QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression caminho(R"(\*([^*|]+)\*)");
    QString paginas;
    // Code samples are removed because asterisks in them mark no path, and "**" so that bold text
    // is not taken for one. simplified() joins a path that is broken over two lines.
    for (const QString& arquivo : ListaArquivos(DoManual("manual"), "*.md", Subpastas::Sim))
        paginas += QString::fromUtf8(LeArquivo(arquivo)).remove(exemplo).remove("**").simplified();
    return caminhosEm(paginas, caminho);
}

/// Those that messages name.
QList<QStringList> caminhosDasMensagens()
{
    // The delimiter `re` is needed because the pattern itself contains a parenthesis followed by a
    // quote, which would end a plain raw string.
    static const QRegularExpression caminho(R"re("([^"\n]+, [^"\n]+)")re");
    return caminhosEm(QString::fromUtf8(LeArquivo(DoManual("src/core/Caminhos.h"))), caminho);
}

// Turns "&Vendas\tCtrl+V" into "Vendas".
QString semAtalho(QString texto)
{
    return texto.remove(u'&').section(u'\t', 0, 0);
}

/// The entry that the titles lead to, as an operator reads them.
QAction* entradaDe(QList<QAction*> menus, const QStringList& titulos)
{
    QAction* achada = nullptr;
    for (const QString& titulo : titulos) {
        const auto item = std::ranges::find_if(
            menus, [&](const QAction* acao) { return acao->isVisible() && semAtalho(acao->text()) == titulo; });
        if (item == menus.end())
            return nullptr;
        achada = *item;
        // An entry without a submenu leaves an empty list, so a path with a title too many finds
        // nothing.
        menus = achada->menu() ? achada->menu()->actions() : QList<QAction*>();
    }
    return achada;
}

} // namespace

class OndeFica : public TesteComPrograma {
protected:
    void SetUp() override
    {
        TesteComPrograma::SetUp();
        instalaComNFCe(1, Operadora::Discado);
        GravaConfig("EST_ESTOQUEDEPOSITO", "TRUE"); // offers the transfer too
        GravaConfig("AtTabPreco", "TRUE");          // and the price tables
        banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'OUTRA LOJA')");
        admin({"user", "rights", "2", "--all-stores", "yes"});
        // The settings and rights above are written before the program starts. If the start fails,
        // SetUp ends here and the test body does not run.
        ASSERT_NO_FATAL_FAILURE(liga(1));
        confirmara<TFormAbertura>("100");
        menu("mAbertura");
    }

    QAction* entrada(const QStringList& caminho)
    {
        return entradaDe(programa->formPrin().findChild<QMenuBar*>()->actions(), caminho);
    }
};

TEST_F(OndeFica, EveryPathThatAMessageNamesIsInTheMenus)
{
    const QList<QStringList> caminhos = caminhosDasMensagens();
    // Guards against a pattern that finds nothing, with which the loop would pass unnoticed.
    ASSERT_GT(caminhos.size(), 15);
    for (const QStringList& caminho : caminhos) {
        // Only an off-line till offers the way back.
        if (caminho.last() == "Modo On-Line")
            menu("menuOffLine");
        EXPECT_TRUE(entrada(caminho)) << caminho.join(", ").toStdString();
    }
}

TEST_F(OndeFica, EveryPathOfTheManualOpensItsScreen)
{
    int telas = 0;
    tela::aoAbrir<TFormPadrao>(
        [&](TFormPadrao& form) {
            ++telas;
            // One Escape may not be enough to close a form, so up to three are tried while it is
            // visible.
            for (int vez = 0; vez < 3 && form.isVisible(); ++vez)
                tela::tecla(Qt::Key_Escape);
        },
        tela::Vezes::Todas);
    const QList<QStringList> caminhos = caminhosDoManual();
    ASSERT_GT(caminhos.size(), 20);
    for (const QStringList& caminho : caminhos) {
        SCOPED_TRACE(caminho.join(", ").toStdString());
        // The register is open, and on-line.
        if (caminho.last() == "Abertura" || caminho.last() == "Modo On-Line")
            continue;
        if (caminho.last() == "Etiquetas")
            balconista.escolhera("Etiquetas", OpcaoEscolhida{2});
        if (caminho.last() == "Tabela de Preço")
            balconista.escolhera("Tabela de Preço", std::nullopt);
        if (caminho.last() == "Modo On-Line")
            menu("menuOffLine");
        QAction* escolhida = entrada(caminho);
        ASSERT_TRUE(escolhida);
        // Cleared so that a message counts only if this entry caused it.
        balconista.mensagens.clear();
        const int antes = telas;
        escolhida->trigger();
        static const QStringList semTela{"Tabela de Preço", "Importar", "Modo On-Line", "Multi-Análises"};
        // An entry passes if it opened a screen, showed a message, or is listed as having no
        // screen.
        EXPECT_TRUE(telas > antes || !balconista.mensagens.isEmpty() || semTela.contains(caminho.last()));
    }
}
