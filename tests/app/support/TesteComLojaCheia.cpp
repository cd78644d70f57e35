/*
 * Loads one central database from several processes at once: tills that sell without pause, and
 * two workstations that buy, invoice, reprice and write SPED files. Files in the test's folders
 * coordinate them: a till's "esperas" tells the office that it may begin, and "fim" tells the
 * tills to stop. Each child finishes in encerraProcesso, and trabalham checks the exit statuses
 * and gathers the tills' waiting times.
 */
#include "app/support/TesteComLojaCheia.h"

#include "app/forms/Retaguarda.h"
#include "billing/Faturamento.h"
#include "core/Configuracao.h"
#include "fiscal_files/sped/Sped.h"
#include "platform/Arquivos.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "products/precos/Reajuste.h"
#include "purchasing/support/TesteDeCompras.h"
#include "sales/support/TesteDePedidos.h"
#include "support/OutroProcesso.h"
#include "till_state/Modo.h"

#include <QElapsedTimer>
#include <QThread>

#include <numeric>
#include <sys/prctl.h>

#include <csignal>

using testing::IsEmpty;

namespace {

constexpr int pausaEntreClientesMs = 200;

} // namespace

TesteComLojaCheia::TesteComLojaCheia()
    : TesteNoBalcao(reajustados)
    , m_escritorio(PastaSistema())
{
    transmissor.liga();
    GravaConfig("NfeTimeOut", "200000");
    for (int caixa = 1; caixa <= caixas; ++caixa) {
        instala(caixa, Operadora::Cappta);
        sefaz.configuraCaixa(banco, caixa);
        admin({"config", "--file", "ecf_uso.ini", "FABRICANTE=NFCE"});
        ConfiguraInstalacao(endereco, LojaDemonstracao::filial);
    }
    // A till gives a lock up after half a second: a deadlock has to be seen before that.
    banco.executaRoteiro("ALTER DATABASE " + Identificador(endereco.nome) + " SET deadlock_timeout = '20ms'");
    // Gives the query planner statistics on the tables now, without waiting for autovacuum to
    // collect them.
    banco.ExecutaSQL("ANALYZE");
}

void TesteComLojaCheia::trabalham(int rodadas)
{
    std::vector<pid_t> frente;
    for (int caixa = 1; caixa <= caixas; ++caixa)
        frente.push_back(noCaixa(caixa));
    // The workstations started below take over this folder and configuration. Each till sets its
    // own folder inside its own process.
    qputenv("PDV_DIR", m_escritorio.toUtf8());
    tConfig::Carrega();
    const pid_t estacoes[] = {noEscritorio(rodadas,
                                           [&](int rodada) {
                                               compra(rodada);
                                               faturaPedidos();
                                           }),
                              noEscritorio(rodadas, [&](int) {
                                  reajusta();
                                  escreveSped();
                              })};
    for (const pid_t estacao : estacoes)
        EXPECT_EQ(SaidaDe(estacao), 0) << "a workstation";
    // Written only once both workstations have ended, so the tills keep selling through all of the
    // office's rounds.
    GravaArquivo(pasta + "fim", {});
    for (int caixa = 1; caixa <= caixas; ++caixa) {
        EXPECT_EQ(SaidaDe(frente[caixa - 1]), 0) << "till " << caixa;
        // One number per sale, in milliseconds: "180 95 " adds two sales and raises the longest
        // wait to at least 180.
        for (const QString& espera : QString(LeArquivo(pastaDo(caixa) + "esperas")).split(u' ', Qt::SkipEmptyParts)) {
            ++vendas;
            maiorEsperaMs = std::max(maiorEsperaMs, espera.toDouble());
        }
    }
}

pid_t TesteComLojaCheia::noCaixa(int caixa)
{
    return EmOutroProcesso([=, this] {
        // The kernel kills the till if its parent dies; otherwise it would go on selling, waiting
        // for a "fim" that nobody writes.
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        Protege([&] { vendeAteOFim(caixa); });
        // Even a till that failed lets the office begin.
        AcrescentaArquivo(pastaDo(caixa) + "esperas", {});
        // On a busy machine the authority may be too slow for a note.
        balconista.mensagens.removeIf([](const QString& texto) { return texto.contains("ontingência"); });
        encerraProcesso();
    });
}

void TesteComLojaCheia::vendeAteOFim(int caixa)
{
    qputenv("PDV_DIR", pastaDo(caixa).toUtf8());
    admin({"publish"});
    liga(caixa);
    confirmara<TFormAbertura>("100");
    menu("mAbertura");
    // The test comes last, so a till makes at least one sale even if "fim" is already there.
    do {
        // Odd and even tills enter the same two products in opposite order, the pattern in which
        // transactions can deadlock over shared rows.
        tela::digita(caixa % 2 ? "1\n2\n" : "2\n1\n");
        // Starts after the products are typed, so the time covers only closing the sale in cash.
        QElapsedTimer espera;
        espera.start();
        vendeEmDinheiro({});
        AcrescentaArquivo(pastaDo(caixa) + "esperas", QByteArray::number(espera.elapsed()) + ' ');
        QThread::msleep(pausaEntreClientesMs);
    } while (!QFileInfo::exists(pasta + "fim") && !HasFailure());

    Caixa& estado = programa->pdv().caixa;
    // Sales may still be pending when "fim" appears. They are exported until none is left, or
    // until the till goes off line.
    while (EstaOnLine() && !estado.dmECF.processosPendentes().isEmpty())
        SeServidorLivre(banco, [&] { ExportaMovimento(estado, true); });
    // The program goes before encerraProcesso closes the database.
    programa.reset();
}

pid_t TesteComLojaCheia::noEscritorio(int rodadas, const std::function<void(int)>& trabalho)
{
    return EmOutroProcesso([&] {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        for (int caixa = 1; caixa <= caixas; ++caixa) {
            // The file appears after a till's first sale, or once the till has failed, so the
            // office's load meets tills already at work.
            while (!QFileInfo::exists(pastaDo(caixa) + "esperas"))
                QThread::msleep(20);
        }
        Protege([&] {
            // A session opened here comes after the constructor's ALTER DATABASE, and so takes its
            // deadlock_timeout.
            banco.conecta(endereco);
            entraComo(LojaDemonstracao::supervisor);
            RegistraTodasAsTelas();
            for (int rodada = 1; rodada <= rodadas; ++rodada)
                trabalho(rodada);
        });
        const QRegularExpression habituais("^Concluído|leiaute de 2019|HOMOLOGAÇÃO");
        balconista.mensagens.removeIf([&](const QString& texto) { return texto.contains(habituais); });
        encerraProcesso();
    });
}

void TesteComLojaCheia::encerraProcesso()
{
    // Callers first remove the messages they expect; whatever remains is a failure.
    EXPECT_THAT(balconista.mensagens, IsEmpty());
    banco.fecha();
    std::fflush(stdout);
    // Failures recorded in this process are unknown to the parent, which looks at the exit status,
    // so they have to leave as an exception.
    if (HasFailure())
        throw Abortado();
}

/// Ten of each, the tills' two products last.
void TesteComLojaCheia::compra(int numero)
{
    // The round serves as the note's number, so one supplier's notes differ within a run.
    Recebimento nota{.fornecedor = tPessoa(banco, 7),
                     .modelo = "01",
                     .numero = numero,
                     .serie = "1",
                     .emissao = Hoje(),
                     .dtEntrada = Hoje()};
    for (int linha = itensDaCompra; linha > 0; --linha) {
        nota.itens.push_back(
            {.codprod = linha <= 2 ? linha : 10 * linha, .quant = 10, .unitario = 5, .cfop = "6102", .cst = "102"});
    }
    // Needs the lines in place, as the sums come from them.
    nota.declaraSomas();
    GravaRecebimento(banco, nota, ModoDeSalvar::Finalizar);
}

/// Each for 30,00, by boleto.
void TesteComLojaCheia::faturaPedidos()
{
    QList<int> pedidos;
    while (pedidos.size() < pedidosPorRodada) {
        tve_Venda pedido = NovoPedido(banco);
        vnd_CarregaCliente(banco, pedido, 4);
        vnd_CarregaVendedor(banco, pedido, 1);
        vnd_CarregaPlano(banco, pedido, 3);
        vnd_IncluiItem(pedido, ItemDe(2, 1, 20));
        vnd_IncluiItem(pedido, ItemDe(1, 1, 10));
        // Whatever the steps above left in pagtoDn moves to pagtoBo before the order is totalled
        // and saved.
        std::swap(pedido.pagtoDn, pedido.pagtoBo);
        vnd_TotalizaVenda(pedido);
        pedidos << vnd_GravaPedido(banco, pedido);
    }
    FaturaPedidos(banco, pedidos);
}

void TesteComLojaCheia::reajusta()
{
    // The parentheses matter: they size the list, where braces would make a list of one number.
    // iota then fills it with the codes from 1 to reajustados.
    QList<int> codigos(reajustados);
    std::iota(codigos.begin(), codigos.end(), 1);
    AplicaReajuste(banco, ListaProdutos(banco, codigos), {.percentual = true, .venda = 10});
}

void TesteComLojaCheia::escreveSped()
{
    for (const bool contribuicoes : {false, true}) {
        // The period runs from the first of this month: on the 17th, adding 1 - 17 = -16 days
        // gives day 1. Both kinds use the same path, one after the other.
        const OpcoesSped opcoes{.arquivo = pasta + "sped.txt",
                                .inicio = Hoje().addDays(1 - Hoje().day()),
                                .fim = Hoje(),
                                .Contribuicoes = contribuicoes};
        EXPECT_THAT(GeraSped(banco, opcoes), IsEmpty());
    }
}
