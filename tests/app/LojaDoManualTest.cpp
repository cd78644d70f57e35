#include "app/mes/UmMes.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/forms/FormIdentificacao.h"
#include "fiscal_files/forms/FormFisco_SpedFisco.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCT.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "products/forms/precos/FormEstPrecificacaoManual.h"
#include "stock/CodbarGradeCor.h"
#include "till_state/forms/FormLiberacaoSupervisorECF.h"

using testing::ElementsAre;

namespace {

/// Products of docs/examples/loja.
const Mercadoria meia{.codigo = 3, .codBarras = "7899900000035", .preco = 12.90_rs};
const Mercadoria cinto{.codigo = 4, .codBarras = "7899900000042", .preco = 69.90_rs};

/// Two stores set up from an empty server by the commands of docs/setup.md, with the files of docs/examples. Only the
/// server, the folders and the simulators' addresses are the test's own.
class LojaDoManual : public UmMes {
protected:
    static constexpr int primeira = 1, segunda = 2;

    QString compartilhada(int loja) const { return pasta + QString("compartilhada%1").arg(loja); }

    /// A section's shell commands, each on one line.
    static QStringList comandos(const QString& secao)
    {
        const QString texto = QString::fromUtf8(LeArquivo(DoManual("setup.md")));
        const QString trecho = texto.section("\n## " + secao, 1).section("\n## ", 0, 0);
        QStringList lidos;
        for (const QString& bloco : trecho.split("```sh\n").mid(1))
            lidos << bloco.section("```", 0, 0).replace("\\\n", " ").split(u'\n', Qt::SkipEmptyParts);
        return lidos;
    }

    /// Runs them in a folder, by default the store's program folder. Each password asked for is the shop's.
    void roda(int loja, const QStringList& comandos, const QString& onde = {})
    {
        ASSERT_FALSE(comandos.isEmpty());
        const QString servidor = cabo.endereco().servidor;
        QString roteiro = comandos.join(u'\n');
        roteiro.replace("--host 192.168.0.10", "--host " + servidor + " --database " + endereco.nome)
            .replace("-h 192.168.0.10 -U pdv", "-h " + servidor + " -U pdv")
            .replace(QRegularExpression(R"(\bpdv(?=$| -c))", QRegularExpression::MultilineOption), endereco.nome)
            .replace("/mnt/pdv", compartilhada(loja))
            .replace("127.0.0.1:8443", QUrl(sefaz.endereco()).authority());
        usaPasta(loja);
        const QString inicio = QString(R"(
            exec </dev/null
            pdv-admin() { if [ -p /dev/stdin ]; then '%1' "$@"; else '%1' "$@" <<<'%2'; fi; }
            cd '%3'
            )")
                                   .arg(ProgramaNosso("pdv-admin"), senhaDaLoja, onde.isEmpty() ? pastaDo(loja) : onde);
        const Execucao execucao =
            Executa("bash", {"-euo", "pipefail", "-c", inicio + roteiro.replace("./pdv-admin", "pdv-admin")});
        ASSERT_EQ(execucao.codigo, 0) << roteiro.toStdString() << '\n' << execucao.erros.toStdString();
        tConfig::Carrega();
    }

    /// The program folder of a store's only till, with the example's own settings but no receipt printer.
    void preparaPasta(int loja)
    {
        CriaPasta(pastaDo(loja));
        CriaPasta(compartilhada(loja));
        GravaArquivo(pastaDo(loja) + "prn_conf.ini",
                     LeArquivo(DoManual("examples/prn_conf.ini")).replace("ECF_SPOOL=LPT1", "ECF_SPOOL=recibos.txt"));
        QFile::link(sefaz.arquivo("."), pastaDo(loja) + "sefaz");
    }

    void preparaNotas(int loja)
    {
        const QStringList daNota = comandos("6. The NFC-e");
        roda(loja, comandos("5. The shared folder").filter("config.ini"));
        roda(loja, daNota.filter("--file").filter(QRegularExpression("FABRICANTE|Homologacao")));
        roda(loja, daNota.filter("8443").filter("config") + daNota.filter("cat sefaz"));
        roda(loja, comandos("8. Publish and sell").filter("publish"));
    }

    void montaAPrimeira()
    {
        banco.executaRoteiro("SET client_min_messages = warning; DROP SCHEMA public CASCADE; CREATE SCHEMA public");
        preparaPasta(primeira);
        roda(primeira, comandos("2. The first till").filter("./pdv-admin"));
        banco.reconecta();
        roda(primeira, comandos("3. Products and other registries").filter("loja.sql"), DoManual("examples/loja"));
        roda(primeira, comandos("4. Before you open").filter("./pdv-admin config"));
        roda(primeira, comandos("The accountant's files").filter("CONTABIL").replaceInStrings("PDV_DIR=/mnt/pdv ", ""));
        carregaDoManual("The accountant's files");
        m_transmissor.emplace().liga();
        preparaNotas(primeira);
    }

    void montaASegunda()
    {
        preparaPasta(segunda);
        GravaArquivo(pastaDo(segunda) + "loja1.ini", LeArquivo(compartilhada(primeira) + "/config.ini"));
        const QStringList passos = comandos("10. More tills and stores");
        roda(segunda, passos.mid(passos.indexOf(QRegularExpression("^sed .*"))));
        preparaNotas(segunda);
    }

    void vendas();
    void dav();
    void precoNovo();
};

void LojaDoManual::vendas()
{
    tela::digita("2*" + QString(meia.codBarras) + '\n');
    vendeEmDinheiro({});

    tela::digita(est_MontaCodBarGradeCor({.codigo = 1, .grade = 2, .cor = 2}) + '\n');
    paga({}, {[] {
             tela::aoAbrir<TFormPagtoCT>([](auto&) { tela::digita("\n1\nA123\n3\n\n"); });
             tela::digita("5");
         }});

    tela::digita(QString(cinto.codBarras) + '\n');
    tela::aoAbrir<TFormPlanoVenda>([&](auto&) {
        tela::preenche("edtCliente", "1\n");
        tela::preenche("edtCondicao", "2");
        tela::preenche("edtParcelas", "3\n");
        pagara({especie<TFormPagtoCC>("6")});
        tela::tecla(Qt::Key_F7);
    });
    tela::tecla(Qt::Key_F7);

    confirmara<TFormDevolucVnd>("2\n1\n"); // The first sale, and one of its item.
    menu("mDevolucao");
    viu({});
}

void LojaDoManual::dav()
{
    emiteDav([] {
        tela::digita("2\n2\n\n");
        tela::preenche("edtCodProd", "3\n\n\n\n\n\n");
    });
    tela::aoAbrir<TFormPreVendaSelect>([](auto&) { tela::digita("1\n"); });
    menu("mDav");
    vendeEmDinheiro({});
    EXPECT_THAT(linhas("SELECT posicao, nvenda > 0 FROM davpre"), ElementsAre("F|t"));
}

/// The owner changes it in the first store.
void LojaDoManual::precoNovo()
{
    tela::aoAbrir<TFormLogin>([](auto&) { tela::digita("1\n" + senhaDaLoja + "\n"); });
    menu("mTrocaOperador");
    em<TFormEstPrecificacaoManual>("mPrecificacaoAvulsa", [&] {
        preenche({{"edtNome", "MEIA"}});
        tela::tecla(Qt::Key_F6);
        preenche({{"edtVenda", "14,90"}});
        tela::tecla(Qt::Key_F7);
    });
}

} // namespace

INSTANTIATE_TEST_SUITE_P(Loja, LojaDoManual, testing::Values(Regime::Simples), [](const auto&) { return "NoSimples"; });

TEST_P(LojaDoManual, TwoStoresSetUpFromThePageTradeFromTheFirstDay)
{
    tela::aoAbrir<TFormLiberacaoSupervisorECF>(
        [](auto&) {
            tela::digita("1\n" + senhaDaLoja);
            tela::tecla(Qt::Key_F7);
        },
        tela::Vezes::Todas);
    ASSERT_NO_FATAL_FAILURE(montaAPrimeira());
    ASSERT_NO_FATAL_FAILURE(liga(primeira));
    confirmara<TFormAbertura>("100");
    menu("mAbertura");
    vendas();
    dav();
    em<TFormAt_PedConsulta>("mPedidosVenda", [&] {
        lancaPedido({{cinto, 2}}, "0");
        faturaOsPedidos();
    });
    EXPECT_EQ(m_transmissor->autorizadas().size(), 1);
    fechaOCaixa(100 + 3 * meia.preco - meia.preco);

    precoNovo();
    em<TFormFisco_SpedFisco>("mSped", [&] {
        const QDate hoje = Hoje();
        preenche({{"edtDt1", FormataData(hoje.addDays(1 - hoje.day()))},
                  {"edtDt2", FormataData(hoje)},
                  {"edtCaminho", pasta + "sped.txt"}});
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_THAT(LeLinhas(pasta + "sped.txt").filter(QRegularExpression(R"(^\|C100\|)")), testing::SizeIs(5));

    ASSERT_NO_FATAL_FAILURE(montaASegunda());
    ASSERT_NO_FATAL_FAILURE(liga(segunda));
    EXPECT_EQ(DadosEmpresa().fantasia, "MERCADO EXEMPLO 2");
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    vendeEmDinheiro("3\n");
    cabo.fica(CaboDeRede::Estado::Cortado);
    vendeEmDinheiro("3\n");
    cabo.fica(CaboDeRede::Estado::Ligado);
    menu("menuOffLine");
    menu("mExportar");
    EXPECT_THAT(linhas("SELECT valor FROM venda WHERE codfil = 2 ORDER BY codigo"), ElementsAre("14.9", "14.9"));
    EXPECT_EQ(sefaz.notas().size(), 6);
}
