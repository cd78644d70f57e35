/*
 * Plays March's sales through the real screens: two days' worth of cash, card and credit sales at
 * the tills, then two orders billed from the office. Each sale is typed on the screen and also
 * entered in the notebook, whose total is what the screen, the drawer and later the
 * reconciliations must match. Documents take their day from the clock, so it has to be set before
 * a step begins. Dialog scripts and answers are registered before the key or menu item that calls
 * for them. The order that is closed must come before the one that is undone, since the checks on
 * invoices count from the first authorised one.
 */
#include "app/mes/UmMes.h"
#include "billing/forms/FormAt_PedConsulta.h"
#include "billing/forms/FormsDeFaturamento.h"
#include "core/forms/FormPedeTexto.h"
#include "nfe/forms/DialogosDaLista.h"
#include "nfe/forms/FormFisco_NfCon.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormFechamento.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCT.h"
#include "sales/forms/pedido/DialogosDoPedido.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "schema/Roteiros.h"

namespace {

constexpr int planoEm3Vezes = 3;
constexpr int operacaoFaturamento = 0, operacaoFechamentoEmLote = 1;

// One line for each product, quantity first: seven coffees become 7*, the bar code and Enter.
QString bipes(const Cesta& cesta)
{
    QString teclas;
    for (const auto& [mercadoria, quant] : cesta)
        teclas += QString("%1*%2\n").arg(quant).arg(mercadoria.codBarras);
    return teclas;
}

DocumentoAnotado nfce(int numero)
{
    return {.modelo = "65", .serie = 1, .numero = numero, .dia = Hoje().day()};
}

DocumentoAnotado nfe(int numero)
{
    return {.modelo = "55", .serie = 1, .numero = numero, .dia = Hoje().day()};
}

DocumentoAnotado cupom()
{
    return {.modelo = "2D", .dia = Hoje().day()};
}

// Works on its own copy. The flag makes vende answer 0, so a sale about to be cancelled adds
// nothing to the drawer.
DocumentoAnotado cancelado(DocumentoAnotado documento)
{
    documento.cancelado = true;
    return documento;
}

} // namespace

/// In cash; answers what stays in the drawer.
Currency UmMes::vende(DocumentoAnotado documento, const Cesta& cesta)
{
    // The notebook works out the total first, so the screen is checked against a figure that the
    // till did not supply.
    documento = caderno.vende(documento, cesta);
    tela::digita(bipes(cesta));
    EXPECT_EQ(tela::texto("edtTot1"), CurrToStr2(documento.total));
    vendeEmDinheiro({});
    return documento.cancelado ? 0 : documento.total;
}

Currency UmMes::vendeSemServidor(const DocumentoAnotado& documento, const Cesta& cesta)
{
    // The cable is cut before the first item, so the whole sale happens without the server. It has
    // to be back before the menu item, which is expected to bring the till on line again.
    cabo.fica(CaboDeRede::Estado::Cortado);
    const Currency valor = vende(documento, cesta);
    EXPECT_TRUE(tela::controle("imgOffLine").isVisible());
    cabo.fica(CaboDeRede::Estado::Ligado);
    menu("menuOffLine");
    EXPECT_TRUE(tela::controle("imgOnLine").isVisible());
    viu({"O caixa passou ao modo Off-Line."});
    return valor;
}

void UmMes::fechaOCaixa(Currency naGaveta)
{
    // The difference must read zero before F7 confirms, so a wrong sum in naGaveta shows up here.
    tela::aoAbrir<TFormFechamento>([=](auto&) {
        tela::digita(ComVirgula(naGaveta) + '\n');
        EXPECT_EQ(tela::texto("lblDiferenca"), "0,00");
        tela::tecla(Qt::Key_F7);
    });
    menu("mFechamento");
}

// The drawer ends at 349.79: 100 to open, 84.69 and 176.00 from the two cash sales that stand,
// less 10.90 for the returned coffee.
void UmMes::diaNoCaixaDeNFCe()
{
    Currency gaveta = 100;
    confirmara<TFormAbertura>("100");
    menu("mAbertura");

    Currency total;
    // Scans the labels printed earlier and adds up the prices they show, so both the bar code and
    // the price on each label are tested. The notebook then expects one of each of the five
    // products.
    for (const auto& [codBarras, preco] : m_etiquetas) {
        tela::digita(codBarras + '\n');
        total += StrToCurr2(preco);
        EXPECT_EQ(tela::texto("edtTot1"), CurrToStr2(total)) << "after the label " << codBarras.toStdString();
    }
    vendeEmDinheiro({});
    gaveta += caderno.vende(nfce(1), {{cafe, 1}, {cerveja, 1}, {ovos, 1}, {farinha, 1}, {bolo, 1}}).total;

    const Cesta fiado{{cafe, 3}, {cerveja, 2}, {farinha, 7}};
    // Sold on credit, 137.93 in all, so it goes to what Maria owes and not to the drawer.
    tela::digita(bipes(fiado));
    paga({.cliente = Pessoa::maria, .plano = planoEm3Vezes}, {especie<TFormPagtoCC>("6")});
    caderno.cobrado[Pessoa::maria] += caderno.vende(nfce(2), fiado).total;

    // The cancelled sale still uses up number 3, which is why the next one is nfce(4).
    vende(cancelado(nfce(3)), {{bolo, 2}, {cafe, 1}});
    cancelaAUltimaNFCe();
    viu({"Cancelamento de venda confirmado."});

    confirmara<TFormDevolucVnd>("2\n1\n"); // The first sale, and one of its first item.
    menu("mDevolucao");
    // The coffee goes back into stock in the notebook, and its full price leaves the drawer.
    caderno.entra({{cafe, 1}});
    gaveta -= cafe.preco;

    gaveta += vendeSemServidor(nfce(4), {{cafe, 7}, {ovos, 2}, {bolo, 3}});
    fechaOCaixa(gaveta);
    menu("mExportar");
    viu({"exportação concluído"});
}

void UmMes::diaNoCaixaComEcf()
{
    // Closes with 401.57: 50 to open, 253.37 from the first sale and 98.20 from the one made
    // without the server. The cancelled sale counts for nothing.
    Currency gaveta = 50;
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    gaveta += vende(cupom(), {{cafe, 5}, {cerveja, 6}, {farinha, 3}});
    vende(cancelado(cupom()), {{bolo, 1}, {ovos, 4}});
    menu("mCancelaUltimaVenda");
    viu({"Cancelamento de venda confirmado."});
    gaveta += vendeSemServidor(cupom(), {{ovos, 3}, {bolo, 2}, {cafe, 1}});
    fechaOCaixa(gaveta);
    menu("mReducaoZ");
    menu("mExportar");
    viu({"exportação concluído"});
}

void UmMes::pagaNoCartao(int parcelas)
{
    paga({}, {[=] {
             // The card dialog opens on the 5 typed in the next line, so its script has to be
             // waiting by then.
             tela::aoAbrir<TFormPagtoCT>([=](auto&) { tela::digita(QString("\n1\nA123\n%1\n\n").arg(parcelas)); });
             tela::digita("5");
         }});
}

void UmMes::vendeNoCartao(const DocumentoAnotado& documento, const Cesta& cesta)
{
    // The card is registered with the distribuidora's code, and the notebook charges the sale to
    // that same person, not to the buyer.
    banco.executaRoteiro(
        LeRoteiro("loja/planilhas.sql").texto
        + QString("INSERT INTO cartao VALUES (1, 'CREDITO', %1, 'C', 30, 0, 0);").arg(Pessoa::distribuidora)
        + LeRoteiro("loja/pessoas.sql").texto);
    tela::digita(bipes(cesta));
    pagaNoCartao(1);
    caderno.cobrado[Pessoa::distribuidora] += caderno.vende(documento, cesta).total;
    caderno.recebido[Pessoa::distribuidora] = 0;
}

void UmMes::outroDiaNoCaixaComEcf()
{
    confirmara<TFormAbertura>("50");
    menu("mAbertura");
    vendeNoCartao(cupom(), {{cafe, 2}, {bolo, 1}});
    // The argument makes the cash sale before the closing screen is asked for. Only 156.51 joins
    // the opening 50, because the card sale puts no money in the drawer.
    fechaOCaixa(50 + vende(cupom(), {{cafe, 9}, {farinha, 9}}));
    menu("mReducaoZ");
    menu("mExportar");
    viu({"exportação concluído"});
}

/// From the order list: an order in three boletos.
void UmMes::lancaPedido(const Cesta& cesta, const QString& desconto, int cliente)
{
    // A script inside a script: F5 below opens the order, and the F7 after the items opens its
    // closing dialog.
    tela::aoAbrir<TFormAt_PedLancto>([&](auto&) {
        tela::digita(QString("%1\n1\n%2\n\n").arg(cliente).arg(planoEm3Vezes));
        for (const auto& [mercadoria, quant] : cesta) {
            tela::digita(QString("%1\n").arg(mercadoria.codigo));
            tela::preenche("edtQuantProd", QString("%1\n\n\n\n").arg(quant));
        }
        tela::aoAbrir<TFormAt_PedFechto>([&](auto&) {
            preenche({{"edtDescAcres", desconto}, {"edtDtEntrega", FormataData(Hoje())}});
            for (const QString especie : {"boxDn", "boxBo"}) {
                // Space toggles a box, so it is pressed only where the state is wrong: boxBo has
                // to end up ticked and boxDn clear.
                if (tela::controle<QCheckBox>(especie).isChecked() != (especie == "boxBo"))
                    tela::preenche(especie, " ");
            }
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F5);
    tela::tecla(Qt::CTRL | Qt::Key_F);
}

void UmMes::corrigeOPedido(const Porcao& porcao)
{
    tela::aoAbrir<TFormAt_PedLancto>([&](auto& form) {
        tela::preenche("edtCodprod", QString("%1\n").arg(porcao.mercadoria.codigo));
        tela::preenche("edtQuantProd", QString("%1\n\n\n\n").arg(porcao.quant));
        confirmara<TFormAt_PedFechto>();
        tela::tecla(Qt::Key_F7);
        // If F7 has already closed the order, a further Esc would reach the list behind it.
        if (form.isVisible())
            tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F6);
}

/// From the order list: bills what it shows, and prints the boletos.
void UmMes::faturaOsPedidos()
{
    balconista.escolhera("Operações", OpcaoEscolhida{operacaoFaturamento});
    tela::aoAbrir<TFormAt_PedFaturamento>([&](auto&) {
        balconista.responde("O procedimento vincula os Pedidos", true);
        tela::tecla(Qt::Key_F7);
        // Exactly one order may be on the list, and it must come back authorised.
        EXPECT_THAT(tela::linhas("grid"), testing::ElementsAre(Contem("|Autorizada")));
        balconista.escolhera("Opções para Impressão", OpcaoEscolhida{2});
        balconista.escolhera("Impressora", OpcaoEscolhida{1});
        tela::tecla(Qt::CTRL | Qt::Key_P);
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F4);
}

void UmMes::pedidoFaturadoEFechado()
{
    const Cesta cesta{{cafe, 30}, {cerveja, 10}, {bolo, 4}};
    em<TFormAt_PedConsulta>("mPedidosVenda", [&] {
        lancaPedido(cesta, "-36,28");
        faturaOsPedidos();
        // The goods come to 725.60 and 36.28 is 5% of it, leaving 689.32. In three parts that is
        // 229.77 twice and 229.78 once, due 30 days apart.
        for (const char* boleto : {"229,77", "229,78", "09/04/2026", "09/05/2026", "08/06/2026"})
            EXPECT_THAT(impressos.texto(), Contem(boleto));

        balconista.escolhera("Operações", OpcaoEscolhida{operacaoFechamentoEmLote});
        tela::aoAbrir<TFormAt_PedFechtoEmLote>([&](auto&) {
            tela::tecla(Qt::Key_F6);
            balconista.responde("O procedimento fechará os Pedidos", true);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F4);
        EXPECT_THAT(tela::linhas("dbGrid"), testing::ElementsAre(Contem("|Fechado|")));
    });
    caderno.cobrado[Pessoa::restaurante] += caderno.vende(nfe(1), cesta, 5).total;

    em<TFormFisco_NfCon>("mNotasFiscais", [] {
        tela::tecla(Qt::CTRL | Qt::Key_F);
        confirmara<TFormFisco_NfCCe>("Entrega pela porta dos fundos.");
        tela::tecla(Qt::Key_F7);
        tela::digita("r");
    });
    EXPECT_EQ(m_transmissor->assentos("corrected"), QStringList{m_transmissor->autorizadas().value(0) + "-01"});
    viu({"concluído com êxito", "HOMOLOGAÇÃO", "Concluído.", "Concluído.", "Concluído.", "Concluído com sucesso."});
}

void UmMes::pedidoFaturadoEDesfeito()
{
    const Cesta cesta{{cafe, 12}, {ovos, 10}};
    em<TFormAt_PedConsulta>("mPedidosVenda", [&] {
        // Only the coffee is ordered at first. The eggs come in by the correction, so the invoice
        // has to show the order as corrected.
        lancaPedido({cesta.front()}, "0");
        corrigeOPedido(cesta.back());
        faturaOsPedidos();
        balconista.responde("continuará valendo", true);
        balconista.liberara("Cancelamento de Pedido", 1);
        balconista.motivara("Cliente desistiu do pedido");
        tela::tecla(Qt::Key_F3);
    });
    em<TFormFisco_NfCon>("mNotasFiscais", [&] {
        tela::tecla(Qt::CTRL | Qt::Key_F);
        balconista.responde("deve ser cancelado junto a SEFAZ", true);
        confirmara<TFormPedeTexto>("Cliente desistiu do pedido");
        tela::tecla(Qt::Key_F8);
    });
    caderno.vende(cancelado(nfe(2)), cesta);
    // Skips the first authorised invoice, the one for the closed order, which must still stand.
    EXPECT_EQ(m_transmissor->assentos("cancelled"), m_transmissor->autorizadas().mid(1));
    viu({"concluído com êxito", "concluído com êxito", "Concluído.", "Concluído.", "Boletos cancelados",
         "Cancelamento de NF-e homologado"});
}
