/*
 * Drives the program by keystrokes through a purchase, a label, a sale at the till, an invoice and
 * the tax file, and compares the new prices with README's sentence. The steps share one shop and
 * must keep their order, since the tax file at the end has to hold what the purchase, the sale and
 * the invoice left behind. The handler for a screen is set before the key that opens it. The shop
 * is then closed and opened again to see that its data stayed.
 */
#include "app/support/TesteComLojaDoRun.h"
#include "app/support/TesteComPrograma.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "billing/forms/FormsDeFaturamento.h"
#include "fiscal_files/forms/FormFisco_SpedFisco.h"
#include "labels/forms/FormEtiq_Avulso.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "purchasing/forms/FormCompraPrecificacao.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"
#include "stock/forms/FormFuncoesEstPesquisa.h"
#include "support/ComVisualizacao.h"
#include "support/SoTeclaEnter.h"

#include <QFileDialog>

using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

/// A newcomer who follows README's six steps, with Enter for whatever they don't name.
class LojaDoRun : public TesteComLojaDoRun {
protected:
    void compra();
    void etiqueta();
    void venda();
    void notaFiscal();
    QStringList sped();

    SoTeclaEnter visitante;
    // Refers to visitante, so it must stay declared after it: members are initialised in the order
    // of their declaration.
    UsaOperador emUso{visitante};

private:
    /// Opens a screen by the letters underlined in the menus, works it, and leaves it with Esc.
    template <class Form>
    static void naRetaguarda(const QString& letras, const std::function<void()>& trabalho)
    {
        // Set before the keys below, because the screen opens while they are being typed.
        tela::aoAbrir<Form>([&](auto& form) {
            trabalho();
            // The second Esc goes out only if the first left the form visible.
            for (int vez = 0; vez < 2 && form.isVisible(); ++vez)
                tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::ALT | Qt::Key_R);
        tela::digita(letras);
    }
};

/// Steps 1 and 2, for the prices are asked as the purchase ends.
void LojaDoRun::compra()
{
    // Reads from the inside out: F11, further down, opens the XML screen whose handler stands
    // above it. In there F2 brings the file dialog and F6 the product search. The last F7 brings
    // the prices.
    naRetaguarda<TFormCompraRecebimento>("cr", [&] {
        tela::aoAbrir<TFormCompraRecebimentoXML>([&](auto&) {
            tela::aoAbrir<QFileDialog>([](auto&) { tela::digita("nota_campinas.xml\n"); });
            tela::tecla(Qt::Key_F2);
            tela::tecla(Qt::Key_Down);
            visitante.escolhera("Opções:", OpcaoEscolhida{1});
            tela::aoAbrir<TFormFuncoesEstPesquisa>([](auto&) { tela::digita("CERVEJA\n\n"); });
            tela::tecla(Qt::Key_F6);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F11);
        tela::tecla(Qt::Key_Return);
        tela::fotografa(tela::atual(), "README-back-office");
        tela::aoAbrir<TFormCompraPrecificacao>([](auto&) {
            tela::tecla(Qt::Key_F8);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
    });
}

void LojaDoRun::etiqueta()
{
    // Declared before the guard that refers to it, so that it outlives the guard.
    ComVisualizacao saida;
    const UsaSaidaDeImpressos comVisualizacao(saida);
    visitante.escolhera("Etiquetas", OpcaoEscolhida{0});
    naRetaguarda<TFormEtiq_Avulso>("pe", [&] {
        tela::digita("1\n\n\n3\n10\n");
        tela::aoAbrir<TFormVisualizaRelatorio>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F7);
        EXPECT_THAT(saida.texto(), Contem("7899900000035"));
        // The question on leaving needs a yes, so operador answers here in place of visitante, for
        // as long as comS lives.
        operador.responde("ainda não foram impressas", true);
        const UsaOperador comS(operador);
        tela::tecla(Qt::Key_Escape);
    });
}

void LojaDoRun::venda()
{
    tela::aoAbrir<TFormAbertura>([](auto&) { tela::tecla(Qt::Key_F7); });
    tela::tecla(Qt::Key_F10);
    tela::digita("a");
    // One item by its barcode, then three of product 1 and 0,355 of product 6: the quantity goes
    // before the asterisk.
    tela::digita("7899900000035\n3*1\n0,355*6\n");
    tela::fotografa(tela::atual(), "README-till");
    tela::aoAbrir<TFormPagtoDN>([](auto&) { tela::tecla(Qt::Key_F7); });
    tela::aoAbrir<TFormEcf_PressioneOK>([](auto&) { tela::digita("\n"); });
    tela::tecla(Qt::Key_F8);
}

void LojaDoRun::notaFiscal()
{
    naRetaguarda<TFormAt_PedConsulta>("vp", [&] {
        tela::tecla(Qt::CTRL | Qt::Key_F);
        visitante.escolhera("Operações", OpcaoEscolhida{0});
        tela::aoAbrir<TFormAt_PedFaturamento>([](auto&) {
            tela::tecla(Qt::Key_F7);
            // A single matcher asks for exactly one row, so a second note fails as surely as one
            // that was not authorised.
            EXPECT_THAT(tela::linhas("grid"), ElementsAre(Contem("|Autorizada")));
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F4);
    });
}

/// The documents in the file that it writes, each as "0" or "1", for an entry or an exit, and its model.
QStringList LojaDoRun::sped()
{
    QString arquivo;
    naRetaguarda<TFormFisco_SpedFisco>("is", [&] {
        // The first and the last day of the current month: in February 2027 it types 01022027 and
        // 28022027.
        const QDate dia1(Hoje().year(), Hoje().month(), 1);
        tela::digita('\n' + dia1.toString("ddMMyyyy") + '\n' + dia1.addMonths(1).addDays(-1).toString("ddMMyyyy")
                     + '\n');
        arquivo = tela::texto("edtCaminho");
        tela::tecla(Qt::Key_F7);
    });
    QStringList documentos;
    // Splitting at the line break together with the bar takes the bar off the front of a record.
    // "|C100|0|1|7|55|" becomes "C100|0|1|7|55|", whose fields 1 and 4 give "0 55".
    for (const QString& linha :
         QString::fromLatin1(LeArquivo(arquivo)).split("\n|").filter(QRegularExpression("^C100")))
        documentos << linha.section(u'|', 1, 1) + ' ' + linha.section(u'|', 4, 4);
    return documentos;
}

} // namespace

TEST_F(LojaDoRun, ReadmesSixStepsWorkWithEnterAndTheShopIsKept)
{
    // Descending, because README names the beer, product 3, before the coffee, product 1.
    const Sql precos = "SELECT venda FROM estoque WHERE codigo IN (1, 3) ORDER BY codigo DESC";
    compra();
    const QStringList novos = linhas(precos);
    const QString leiame = QString::fromUtf8(LeArquivo(DoManual("README.md"))).simplified();
    // simplified() has undone the line wraps, so the sentence is found whole. Rows 4.99 and 18.9
    // would have to read "4,99 and the coffee 18,9" there.
    EXPECT_EQ(leiame.section("the beer is now ", 1).section(". ", 0, 0),
              novos.join(" and the coffee ").replace(u'.', u','));
    etiqueta();
    venda();
    notaFiscal();
    // The purchase is the entry of model 55, the invoice the exit of model 55 and the sale at the
    // till the exit of model 65.
    EXPECT_THAT(sped(), UnorderedElementsAre("0 55", "1 55", "1 65"));

    // Counted before the shop closes, so that opening it again can neither lose people nor add
    // them twice.
    const QStringList pessoas = linhas("SELECT count(*) FROM cliente");
    fechaALoja();
    const Execucao guardada = Executa("env", abrindoALoja({"pdv-admin", "config", "NFCeSimulador"}));
    ASSERT_EQ(guardada.codigo, 0) << guardada.erros.toStdString();
    EXPECT_THAT(guardada.saida, Contem("7899900000011"));
    EXPECT_THAT(guardada.saida, Contem(QString(LeArquivo(pastaDoCaixa + "simuladores/sefaz/endereco")).trimmed()));
    EXPECT_EQ(linhas(precos), novos);
    EXPECT_EQ(linhas("SELECT count(*) FROM cidades"), QStringList{"5571"});
    EXPECT_EQ(linhas("SELECT count(*) FROM cliente"), pessoas);
}
