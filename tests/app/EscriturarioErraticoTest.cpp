/*
 * Sets a clerk who acts at random loose on the back office's screens and checks that the books
 * still add up. One test triggers the visible menu entries in a drawn order and looks for new
 * divergences after each. The other opens five kinds of document, lets a colleague change the
 * document on a second connection while its screen is up, and expects the colleague's lines to
 * stand. The seed is the test's parameter and feeds the clerk's choices.
 */
#include "app/support/EscriturarioErratico.h"

#include "app/support/TesteComLojaDoRun.h"
#include "core/Configuracao.h"
#include "movements/interna/GravacaoMovInterna.h"
#include "nfe/nota/NotaFiscal.h"
#include "pos/forms/FormPrin.h"
#include "purchasing/recebimento/Gravacao.h"
#include "purchasing/recebimento/Leitura.h"
#include "sales/Pedido.h"
#include "sales/TelasDeVendas.h"
#include "sales/dav/Dav.h"
#include "sales/forms/FormDavReg.h"
#include "sales/pedido/Pedidos.h"
#include "sales/support/TesteDeVendas.h"
#include "stock/TelasDeCompras.h"
#include "stock/TelasDeMovimentacao.h"
#include "support/Tela.h"

namespace {

/// Each row is something that does not add up. The sample rows may start with some, which must not grow.
constexpr const char* divergencias = R"(
    SELECT 'balance of product ' || codigo, sum(quant) FROM (
        SELECT codigo, quant FROM razaloja UNION ALL SELECT codprod, -qtl - qtd FROM estqt) m
    WHERE codigo IN (SELECT codigo FROM estoque WHERE tipo NOT IN ('07', '08', '09')) AND -codigo NOT IN (SELECT codprod FROM estqt)
    GROUP BY codigo HAVING sum(quant) <> 0
    UNION ALL SELECT 'open value of receivable ' || codigo, valorab FROM receber
    WHERE valorab < 0 OR posicao = 'PG' AND valorab <> 0
    UNION ALL SELECT 'open value of payable ' || codigo, valorab FROM pagar
    WHERE valorab < 0 OR posicao = 'PG' AND valorab <> 0
    UNION ALL SELECT 'goods of cancelled sale ' || v.codigo, sum(r.quant)
    FROM venda v JOIN razaloja r ON r.processo = v.codigo::text AND r.movto IN ('VE', 'VE-')
    WHERE v.cancelado IS NOT NULL AND NOT EXISTS (SELECT FROM razaloja WHERE movto = 'DV')
    GROUP BY v.codigo HAVING sum(r.quant) <> 0
    UNION ALL SELECT 'payments of closed order ' || v.codigo, v.valor - sum(g.valor)
    FROM venda v JOIN at_pedpg g USING (codigo) GROUP BY v.codigo HAVING v.valor < sum(g.valor)
    UNION ALL SELECT 'bookings of NF-e ' || n.codigo, count(l.codigo)
    FROM fc_nf n LEFT JOIN fc_regs l ON l.codvinculado = n.codigo AND l.posicao = 'F'
    WHERE n.modelo = '55' GROUP BY n.codigo HAVING count(l.codigo) <> (n.nfe_sit IS NOT DISTINCT FROM 'A')::integer
    UNION ALL SELECT 'booking of purchase ' || c.codigo, 1
    FROM compra c JOIN fc_rege l ON l.codvinculado = c.codigo AND l.posicao = 'F' WHERE c.posicao <> 'F')";

/// A document that two people work on at once.
struct DocumentoDisputado {
    std::function<void()> abre;              ///< Its screen, for the clerk.
    // It has to alter what the query in linhas returns, or the test could not tell the colleague's
    // version from the clerk's.
    std::function<void(Banco& colega)> muda; ///< What a colleague does at another workstation.
    Sql linhas;                              ///< Its lines, as stored.
};

class UmEscritorioErratico : public TesteComLojaDoRun, public testing::WithParamInterface<int> {
protected:
    void SetUp() override
    {
        // Has to come before the base's SetUp, so that the variable is already gone when the store
        // is started.
        qunsetenv("PDV_TOUR_DIR"); // The tour keeps the other tests' pictures, which make sense.
        TesteComLojaDoRun::SetUp();
    }

    DocumentoDisputado dav();
    DocumentoDisputado pedido();
    DocumentoDisputado movimento();
    DocumentoDisputado compra();
    DocumentoDisputado nota();

    // Declared before emUso, which is built from it. Members are made in this order and destroyed
    // in the reverse, so the clerk outlives his use.
    EscriturarioErratico escriturario{GetParam()};
    UsaOperador emUso{escriturario};
};

DocumentoDisputado UmEscritorioErratico::dav()
{
    tve_Venda novo = vnd_NovaVenda(banco);
    novo.operacao = "DAV";
    vnd_CarregaCliente(banco, novo, 1);
    vnd_CarregaDavOp(banco, novo, 2);
    vnd_IncluiItem(novo, ItemDe(1, 2, 10));
    vnd_TotalizaVenda(novo);
    vnd_GravaDav(banco, novo);
    // The functions run after this method has returned, so they take the number by copy and refer
    // to nothing local.
    return {.abre = [dav = novo.codigo] { TFormDavReg(ModoDav::Edicao, dav).exibe(); },
            .muda =
                [dav = novo.codigo](Banco& colega) {
                    tve_Venda aberto = vnd_CarregaDavPre(colega, dav);
                    // The version goes along with the save, which stores the colleague's lines
                    // while the clerk still has the earlier ones on his screen.
                    const VersaoDeDocumento versao(colega, TipoDeDocumento::Dav, dav);
                    vnd_IncluiItem(aberto, ItemDe(2, 1, 20));
                    vnd_TotalizaVenda(aberto);
                    vnd_GravaDav(colega, aberto, versao);
                },
            .linhas = {"SELECT codprod, quant, posicao FROM davpre_i WHERE codigo = $1 ORDER BY seq", {novo.codigo}}};
}

DocumentoDisputado UmEscritorioErratico::pedido()
{
    // Takes the first open order of the sample data instead of making one, so the data must hold
    // at least one in position A.
    const int venda = banco.escalar("SELECT min(codigo) FROM at_pedido WHERE posicao = 'A'").inteiro();
    return {.abre = [venda] { AbreTela(TelaLancamentoPedido{venda}); },
            .muda =
                [venda](Banco& colega) {
                    tve_Venda aberto = vnd_CarregaVenda(colega, venda);
                    vnd_IncluiItem(aberto, ItemDe(2, 1, 20));
                    vnd_TotalizaVenda(aberto);
                    vnd_GravaPedido(colega, aberto);
                },
            .linhas = {"SELECT codigo, quant FROM razaloja WHERE processo = $1 AND movto = 'VE' ORDER BY chavepri",
                       {QString::number(venda)}}};
}

DocumentoDisputado UmEscritorioErratico::movimento()
{
    // Looked up by name, so the sample data must have this type. Without such a row
    // value(0).toInt() gives 0.
    const int pendente = linhas("SELECT codigo FROM movint WHERE nome = 'SAIDA PENDENTE'").value(0).toInt();
    const int numero = GravaMovInterna(
        banco, {.tipo = CarregaTipoMovInterna(banco, pendente), .resp = 1, .itens = {{.codigo = 1, .quant = 5}}});
    return {.abre = [numero] { AbreTela(TelaMovInterna{numero}); },
            .muda =
                [numero](Banco& colega) {
                    MovInterna aberto = CarregaMovInterna(colega, numero).value();
                    aberto.itens << ItemMovInterna{.codigo = 2, .quant = 3};
                    GravaMovInterna(colega, aberto);
                },
            .linhas = {"SELECT codigo, quant FROM razaloja WHERE processo = $1 AND movto = 'MI' ORDER BY chavepri",
                       {QString::number(numero)}}};
}

DocumentoDisputado UmEscritorioErratico::compra()
{
    // A const int with a constant value can be used in the functions below without being captured.
    // A number found at run time would have to be captured by copy, as in the other documents.
    const int arquivada = 500;
    return {.abre = [] { AbreTela(TelaRecebimentoCompra{arquivada}); },
            .muda =
                [](Banco& colega) {
                    Recebimento aberta = CarregaRecebimento(colega, arquivada);
                    // Repeating the first line is enough of a change: the query then returns one
                    // row more.
                    aberta.itens.push_back(aberta.itens.front());
                    GravaRecebimento(colega, aberta, ModoDeSalvar::Arquivar);
                },
            .linhas = {"SELECT codprod, quant FROM icompra WHERE codigo = $1 ORDER BY seq", {arquivada}}};
}

DocumentoDisputado UmEscritorioErratico::nota()
{
    // Made without its screen and not sent, so that it can still be edited when the clerk and the
    // colleague open it.
    const int naoEnviada = AbreTela(TelaNotaFiscal{
        .geracao = {.natureza = "VENDA", .resp = 4, .itens = {{.codigo = 2, .cfop = 102, .quant = 5, .unitario = 20}}},
        .exibir = false});
    return {.abre = [naoEnviada] { AbreTela(TelaNotaFiscal{.codigo = naoEnviada}); },
            .muda =
                [naoEnviada](Banco& colega) {
                    VersaoDeDocumento versao(colega, TipoDeDocumento::NotaFiscal, naoEnviada);
                    ItensDaNota itens = CarregaItensDaNota(colega, naoEnviada);
                    itens.push_back(itens.front());
                    GravaNota(colega, CarregaNota(colega, naoEnviada), itens, versao);
                },
            .linhas = {"SELECT codprod, quant FROM fc_nfi WHERE codigo = $1 ORDER BY id", {naoEnviada}}};
}

/// PDV_SEMENTE plays any other seed, and prints the clerk's diary.
std::vector<int> sementes()
{
    // A value that is not a number plays seed 0, as qEnvironmentVariableIntValue returns 0 for it.
    // When the variable is set, the usual two seeds are left out.
    if (qEnvironmentVariableIsSet("PDV_SEMENTE"))
        return {qEnvironmentVariableIntValue("PDV_SEMENTE")};
    return {1, 2};
}

INSTANTIATE_TEST_SUITE_P(Semente, UmEscritorioErratico, testing::ValuesIn(sementes()));

} // namespace

TEST_P(UmEscritorioErratico, NoKeyOrInputBreaksAScreenOrTheBooks)
{
    // The divergences that the sample data starts with. A later row must equal one of these, so a
    // known divergence may vanish, but one whose amount changes counts as new.
    const QStringList antes = linhas(divergencias);
    // Stays in force for the whole test and takes QDialog itself, so a dialog that opens out of
    // another is handed to the clerk as well.
    tela::aoAbrir<QDialog>([&](QDialog& dialogo) { escriturario.trabalha(dialogo, 100); }, tela::Vezes::Todas);

    QList<QAction*> entradas;
    // findChildren goes down through the levels, so the entries of nested submenus are collected
    // too.
    for (const QMenu* submenu : programa.formPrin().findChild<QMenu*>("menuRetaguarda")->findChildren<QMenu*>())
        entradas << submenu->actions();
    entradas.removeIf(std::not_fn(&QAction::isVisible));
    // With an empty list the loop below would pass without having tried anything.
    ASSERT_GT(entradas.size(), 25);
    while (!entradas.isEmpty()) {
        // Taking the entry out of the list makes it come up once, and the index drawn must lie
        // within what is left.
        QAction* entrada = entradas.takeAt(escriturario.sorteia(entradas.size()));
        SCOPED_TRACE(entrada->text().toStdString());
        entrada->trigger();
        // Ends the test when the connection is lost, because the entries after it would no longer
        // work on the server's books.
        ASSERT_TRUE(EstaOnLine());
        EXPECT_THAT(linhas(divergencias), testing::IsSubsetOf(antes));
    }
    EXPECT_GT(escriturario.telasVistas.size(), 30);
}

TEST_P(UmEscritorioErratico, WhatAColleagueDidToTheOpenDocumentStands)
{
    GravaConfig("AtAlterPed", "TRUE");
    Banco colega(endereco);
    const QStringList antes = linhas(divergencias);
    // Null while the documents are being made, so that a dialog opened at that time would not set
    // the colleague off.
    const DocumentoDisputado* aberto = nullptr;
    QStringList doColega;
    tela::aoAbrir<QDialog>(
        [&](QDialog& dialogo) {
            // The colleague acts on the first dialog of an opening and not on those that follow,
            // since doColega then holds his lines. The F7 right after him is the clerk's attempt
            // to save over the change.
            if (aberto && doColega.isEmpty()) {
                aberto->muda(colega);
                doColega = linhas(aberto->linhas);
                tela::tecla(Qt::Key_F7);
            }
            escriturario.trabalha(dialogo, 60);
        },
        tela::Vezes::Todas);
    // The list is built in full before the first pass and lives as long as the loop, so the
    // pointer kept in aberto stays valid while a document is open.
    for (const auto& documento : {dav(), pedido(), movimento(), compra(), nota()}) {
        aberto = &documento;
        SCOPED_TRACE(documento.linhas.texto().toStdString());
        escriturario.mensagens.clear();
        // He may answer a question in such a way that he saves nothing, and then opens it again.
        for (int vez = 0; vez < 20 && !escriturario.viu("foi alterado por"); ++vez) {
            // Emptying the list lets the colleague act again on the next opening, so he changes
            // the document once more on each try.
            doColega.clear();
            documento.abre();
            // For the note, the row 2|5 has become two such rows after the first opening and three
            // after a second. Fewer would mean that the clerk's older copy was stored over them.
            EXPECT_EQ(linhas(documento.linhas), doColega);
            EXPECT_THAT(linhas(divergencias), testing::IsSubsetOf(antes));
        }
        // Fails if the openings allowed above went by without the clerk being told of the
        // colleague's change.
        EXPECT_TRUE(escriturario.viu("foi alterado por"));
    }
}
