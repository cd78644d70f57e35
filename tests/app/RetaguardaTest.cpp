/*
 * Drives the back-office menu of the running program: its layout, the option to see all stores,
 * the way to the invoice list and the recovery of a lost connection. Each test starts the program
 * for till 1, and starting it again stands for a new login.
 */
#include "app/support/TesteComPrograma.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "nfe/forms/FormFisco_NfCon.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "pos/forms/FormPrin.h"

class Retaguarda : public TesteComPrograma {
protected:
    Retaguarda() { instalaComNFCe(1, Operadora::Discado); }

    template <class T = QAction>
    T& item(const QString& nome)
    {
        // The name must belong to an existing child of type T, since the pointer is used at once.
        return *programa->formPrin().findChild<T*>(nome);
    }
};

TEST_F(Retaguarda, EachEntryHasItsOwnLetterAndEachSubmenuFitsTheSmallestScreen)
{
    liga(1);
    QMenu& retaguarda = item<QMenu>("menuRetaguarda");
    // findChildren returns the submenus at any depth but not the menu itself, which is therefore
    // added.
    for (const QMenu* menu : retaguarda.findChildren<QMenu*>() + QList{&retaguarda}) {
        QSet<QChar> letras;
        // The letter is the one after the first ampersand, in upper case because the keys ignore
        // case: "No&tas" gives T. An entry must have one.
        for (const QAction* entrada : menu->actions())
            letras << entrada->text().section(u'&', 1).toUpper().at(0);
        EXPECT_EQ(letras.size(), menu->actions().size()) << menu->title().toStdString();
        // A submenu opens beside the main menu, so that menu's width is taken off the 1024.
        EXPECT_TRUE(QRect(0, 0, 1024 - retaguarda.sizeHint().width(), 700).contains(QRect({}, menu->sizeHint())));
    }
}

TEST_F(Retaguarda, AllStoresAreOfferedToWhoMaySeeThemAndAreOffAtEachLogin)
{
    banco.ExecutaSQL("UPDATE usuario SET multianalise = '1'");
    liga(1);
    EXPECT_FALSE(item("mMultiAnalises").isVisible()) << "with one store";

    banco.ExecutaSQL("INSERT INTO filiais (codigo, nome) VALUES (2, 'FILIAL')");
    liga(1);
    menu("mMultiAnalises");
    EXPECT_TRUE(item("mMultiAnalises").isChecked() && !FiltrarPorFilial());
    liga(1);
    EXPECT_TRUE(!item("mMultiAnalises").isChecked() && FiltrarPorFilial());

    banco.ExecutaSQL("UPDATE usuario SET multianalise = '0'");
    liga(1);
    EXPECT_FALSE(item("mMultiAnalises").isVisible());
}

TEST_F(Retaguarda, TheInvoiceListOpensFromTheMenuAndLeadsToTheInvoiceForm)
{
    liga(1);
    bool abriu = false;
    tela::aoAbrir<TFormFisco_NfCon>([&](auto&) {
        // The inner dialog is prepared before F5 opens it. Its Escape returns to the list, which
        // the second Escape closes.
        tela::aoAbrir<TFormFisco_NfReg>([&](auto&) {
            abriu = true;
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F5);
        tela::tecla(Qt::Key_Escape);
    });
    menu("mNotasFiscais");
    EXPECT_TRUE(abriu);
}

TEST_F(Retaguarda, TheNextKeyFindsALostServerAgain)
{
    liga(1);
    tela::aoAbrir<TFormFisco_NfCon>([&](auto&) {
        const auto pesquisa = [] { tela::tecla(Qt::CTRL | Qt::Key_F); };
        cabo.fica(CaboDeRede::Estado::Cortado);
        pesquisa();
        EXPECT_TRUE(balconista.viu("Falha na conexão com a Base de Dados."));
        cabo.fica(CaboDeRede::Estado::Ligado);
        pesquisa();
        // No record found is the good answer here: the search reached the server.
        EXPECT_THAT(balconista.mensagens.last(), Contem("Registro não encontrado."));

        balconista.mensagens.clear();
        cabo.fica(CaboDeRede::Estado::Pisca);
        pesquisa();
        // After a brief drop the search must succeed without the operator seeing a failure.
        EXPECT_THAT(balconista.mensagens, testing::ElementsAre(Contem("Registro não encontrado.")));
        tela::tecla(Qt::Key_Escape);
    });
    menu("mNotasFiscais");
    // Shows that the dialog did open, as the checks inside it would otherwise be skipped in
    // silence.
    EXPECT_FALSE(balconista.mensagens.isEmpty());
}
