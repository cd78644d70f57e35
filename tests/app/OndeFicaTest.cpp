#include "app/support/TesteComPrograma.h"
#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "pos/forms/FormPrin.h"
#include "pos/forms/caixa/FormsDeCaixa.h"

namespace {

QList<QStringList> caminhosEm(const QString& texto, const QRegularExpression& caminho)
{
    QList<QStringList> caminhos;
    for (const auto& achado : caminho.globalMatch(texto))
        caminhos << achado.captured(1).split(", ");
    return caminhos;
}

/// The menu paths that tell where something is, each as its titles.
QList<QStringList> caminhosDoManual()
{
    QString texto = SecaoDoManual("Where is it?") + SecaoDoManual("What the accountant gets each month");
    for (const QString& pagina : ListaArquivos(DoManual("manual"), "*.md", Subpastas::Sim))
        texto += QString::fromUtf8(LeArquivo(pagina));
    static const QRegularExpression comando("```.*?```|`[^`]*`", QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression quebra(R"(\n *(?=\S))");
    static const QRegularExpression caminho(R"((?<!\*)\*(?=\S)([^*,|\n]+(, [^*,|\n]+)+)\*(?!\*))");
    QList<QStringList> caminhos = caminhosEm(texto.remove(comando).replace(quebra, " "), caminho);
    std::ranges::sort(caminhos);
    caminhos.erase(std::ranges::unique(caminhos).begin(), caminhos.end());
    return caminhos;
}

/// Those that messages name.
QList<QStringList> caminhosDasMensagens()
{
    static const QRegularExpression caminho(R"re("([^"\n]+, [^"\n]+)")re");
    return caminhosEm(QString::fromUtf8(LeArquivo(DoManual("src/core/Caminhos.h"))), caminho);
}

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
        banco.executaRoteiro("INSERT INTO filiais (codigo, nome) VALUES (2, 'OUTRA LOJA')");
        admin({"user", "rights", "2", "--all-stores", "yes"});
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
    ASSERT_GT(caminhos.size(), 15);
    for (const QStringList& caminho : caminhos) {
        // Only an off-line till offers the way back.
        if (caminho.last() == "Modo On-Line")
            menu("menuOffLine");
        EXPECT_TRUE(entrada(caminho)) << caminho.join(", ").toStdString();
    }
}

TEST_F(OndeFica, EveryPathOfTheManualsTableOpensItsScreen)
{
    int telas = 0;
    tela::aoAbrir<TFormPadrao>(
        [&](TFormPadrao& form) {
            ++telas;
            for (int vez = 0; vez < 3 && form.isVisible(); ++vez)
                tela::tecla(Qt::Key_Escape);
        },
        tela::Vezes::Todas);
    const QList<QStringList> caminhos = caminhosDoManual();
    ASSERT_GT(caminhos.size(), 20);
    for (const QStringList& caminho : caminhos) {
        SCOPED_TRACE(caminho.join(", ").toStdString());
        if (caminho.last() == "Abertura")
            continue;
        if (caminho.last() == "Etiquetas")
            balconista.escolhera("Etiquetas", OpcaoEscolhida{2});
        if (caminho.last() == "Modo On-Line")
            menu("menuOffLine");
        QAction* escolhida = entrada(caminho);
        ASSERT_TRUE(escolhida);
        balconista.mensagens.clear();
        const int antes = telas;
        escolhida->trigger();
        static const QStringList semTela{"Modo On-Line", "Multi-Análises"};
        EXPECT_TRUE(telas > antes || !balconista.mensagens.isEmpty() || semTela.contains(caminho.last()));
    }
}
