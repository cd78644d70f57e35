#pragma once

#include "app/forms/Aplicacao.h"
#include "fiscal_devices/support/CartoesDeTeste.h"
#include "nfce/support/SefazDeTeste.h"
#include "support/CaboDeRede.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

#include <list>

/// A cashier who says yes to every confirmation and to every print offered. Other questions need the script.
class Balconista : public OperadorRoteirizado {
public:
    bool pergunta(const QString& texto, bool padrao) override;
};

/// A file of the source tree, such as "manual/loja/ajustes.txt".
QString DoManual(const QString& arquivo);
/// The page of manual/ or docs/ that has this text. The test fails if none has it, or two.
QString PaginaDoManual(const QString& trecho);
/// What stands below that `##` heading, in the page that has it.
QString SecaoDoManual(const QString& titulo);

/// The whole program, on tills of the demonstration shop that are set up as a technician would.
class TesteComPrograma : public TesteComLoja {
protected:
    explicit TesteComPrograma(int produtos = LojaDemonstracao().produtos);
    /// A supervisor comes to the till whenever one is called.
    void SetUp() override;

    QString pastaDo(int caixa) const { return pasta + QString("caixa%1/").arg(caixa); }
    /// Makes that till's the current program folder.
    void usaPasta(int caixa);
    /// The blocks of settings that the next till gets.
    QStringList blocos{"loja", "mercado", "farmacia", "embalagens", "planos", "tabelas", "carne", "boletos"};
    /// A till with a receipt printer and cards, but no fiscal document yet. It becomes the current program folder.
    void instala(int caixa, Operadora operadora);
    void instalaComNFCe(int caixa, Operadora operadora);
    void instalaComEcf(int caixa, Operadora operadora);
    /// Gives the current program folder those blocks of the settings that the set-up page has owners give.
    static void ajusta(const QStringList& blocos);
    /// Runs pdv-admin on the current program folder.
    static void admin(const QStringList& argumentos);
    /// The commands of a section of the manual, each on one line.
    static QStringList comandos(const QString& secao);
    /// Runs them as they stand there, but on this test's server. Each password asked for is the shop's.
    Execucao executaDoManual(const QStringList& comandos, const QString& onde) const;

    /// Ends the program that is running, starts that till's, and logs the cashier in.
    void liga(int caixa);

    /// Presses Alt and the letters underlined in the menu and in its item.
    void menu(const QString& nome);

    /// In the next dialog of that type, types the keys and presses F7.
    template <class Form>
    static void confirmara(const QString& teclas = {})
    {
        tela::aoAbrir<Form>([=](auto&) {
            tela::digita(teclas);
            tela::tecla(Qt::Key_F7);
        });
    }

    Balconista balconista;
    UsaOperador emUso{balconista};
    SefazDeTeste sefaz;
    CaboDeRede cabo{endereco};
    std::list<CartoesDeTeste> cartoes;
    std::optional<Aplicacao> programa;
};
