/*
 * Drives an entry form by its keys and checks in the database that F7 writes the gathered lines as
 * one whole. Enter moves a typed name into the grid, processaF7 inserts one row per grid line, and
 * ImprimirRelatorio throws. The tests then read the table back to see what a failure, a refused
 * question or a lost connection left there.
 */
#include "core/forms/FormRegLancto.h"

#include "support/CaboDeRede.h"
#include "support/Tela.h"
#include "support/TesteComLoja.h"

namespace {

class TFormLanctoDeTeste : public TFormRegLancto<QString> {
public:
    TFormLanctoDeTeste()
        : TFormRegLancto("Novas Cores")
    {
        monta({{"Cor:", edtNome}, grid});
        grid->DefineColunas({{"Cor", [](const QString& nome) { return nome; }}});
        aoTeclar(edtNome, Qt::Key_Return, [this] {
            grid->AdicionaLinha(edtNome->texto());
            edtNome->clear();
        });
        DefinePapel(edtNome, "item");
        SetModePrint();
    }

private:
    void processaF7() override
    {
        // The code comes from the length of the name: azul and roxo both give 104 and verde gives
        // 105, so the three together collide while azul and verde alone do not. Codes above 100
        // also let the queries pick out these rows.
        for (const QString& nome : grid->linhas())
            BancoCentral().insere("cor", {{"codigo", 100 + nome.size()}, {"nome", nome}});
    }

    void ImprimirRelatorio() override { throw Erro("Sem papel."); }

    TAlignEdit* edtNome = cria<TAlignEdit>("edtNome");
};

using FormRegLancto = TesteComLoja;

TEST_F(FormRegLancto, AnEntryIsSavedWholeOrNotAtAllAndNeverTwice)
{
    const Sql gravadas = "SELECT nome FROM cor WHERE codigo > 100 ORDER BY codigo";
    TFormLanctoDeTeste form;
    tela::mostra(form);
    tela::digita("azul\nverde\nroxo\n");
    tela::tecla(Qt::Key_F7);
    EXPECT_TRUE(operador.viu("Falha no processamento da transação atual."));
    EXPECT_TRUE(linhas(gravadas).isEmpty());

    operador.responde("abandonar o lançamento?", false);
    tela::tecla(Qt::Key_Escape);
    // F3 takes roxo, the last line, off the grid, and the repeated code 104 goes with it.
    operador.responde("Confirma exclusão?", true);
    tela::tecla(Qt::Key_F3);
    operador.mensagens.clear();
    // The first F7 saves although the printing throws; the second finds nothing left to save.
    tela::tecla(Qt::Key_F7);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(operador.mensagens,
                testing::ElementsAre("Sem papel.", "Processo de finalização concluído com êxito.",
                                     "Não é possível finalizar.\nRegistro não encontrado."));
    EXPECT_THAT(linhas(gravadas), testing::ElementsAre("azul", "verde"));
}

TEST_F(FormRegLancto, ALineThatWasTypedAndNotAddedIsNotLeftOutUnasked)
{
    TFormLanctoDeTeste form;
    tela::mostra(form);
    tela::digita("azul\nverde");
    operador.responde("O item verde foi digitado e não foi incluído.", false);
    tela::tecla(Qt::Key_F7);
    EXPECT_EQ(tela::foco(), "edtNome");
    // Typing replaces verde instead of adding to it, or the next question would not name roxo.
    tela::digita("roxo");
    operador.responde("O item roxo", true);
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(linhas("SELECT nome FROM cor WHERE codigo > 100"), testing::ElementsAre("azul"));
}

TEST_F(FormRegLancto, AfterAConnectionLostAtTheCommitTheNextF7SavesOnlyWhatWasNotSaved)
{
    CaboDeRede cabo(endereco);
    banco.conecta(cabo.endereco());
    banco.reabreAoTentar = true;
    TFormLanctoDeTeste form;
    tela::mostra(form);
    for (const auto& [cor, pane] :
         {std::pair("azul\n", CaboDeRede::Estado::Cortado), {"verde\n", CaboDeRede::Estado::PerdeResposta}}) {
        tela::digita(cor);
        banco.aoExecutar = [&, pane = pane](const QString& instrucao) {
            if (instrucao == "COMMIT")
                cabo.fica(pane);
        };
        tela::tecla(Qt::Key_F7);
        EXPECT_TRUE(operador.viu("Falha na conexão"));
        banco.aoExecutar = nullptr;
        cabo.fica(CaboDeRede::Estado::Ligado);
        tela::tecla(Qt::Key_F7);
        // Only with the lost reply had the COMMIT taken effect, so only then is the second F7 to
        // report the line as already saved.
        EXPECT_EQ(operador.viu("já havia sido gravado"), pane == CaboDeRede::Estado::PerdeResposta);
        EXPECT_FALSE(operador.viu("Confira antes de repetir"));
        EXPECT_TRUE(tela::linhas("grid").isEmpty());
    }
    EXPECT_THAT(linhas("SELECT nome FROM cor WHERE codigo > 100 ORDER BY codigo"),
                testing::ElementsAre("azul", "verde"));
}

} // namespace
