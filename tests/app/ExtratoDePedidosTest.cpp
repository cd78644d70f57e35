/*
 * Closes an order of 60,00 in cash, adds an open instalment of 10 to it, and follows each from the
 * customer's statement back to the form it came from.
 */
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "finance/support/Titulos.h"
#include "sales/forms/pedido/FormAt_PedFinal.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/support/TesteDePedidos.h"
#include "sales_list/forms/RegistroDeTelas.h"
#include "support/Tela.h"

#include <QTabWidget>

using ExtratoDePedidos = TesteDePedidos;

TEST_F(ExtratoDePedidos, AnInstalmentLeadsToItsOrderAndACashPaymentToTheClosing)
{
    RegistraTelasDaListaDeVendas();
    const int venda = gravaPedido({ItemDe(2, 3, 20)});
    TFormAt_PedFinal fechamento(venda);
    tela::mostra(fechamento);
    tela::preenche("edtDN", "60\n");
    operador.responde("Dados OK?", true);
    tela::tecla(Qt::Key_F7);
    // processo carries the order's number, the link by which F10 finds the order from the
    // instalment.
    LancaTitulo(banco, {.valor = 10, .resp = 4, .processo = venda});

    TFormFinancExtrato extrato(TipoFinanc::Receber, 4);
    tela::mostra(extrato);
    // Three units at 20 make the 60,00 paid in cash.
    EXPECT_THAT(tela::texto("pnlAvista"), Contem("A vista: 60,00"));
    QStringList vistos;
    tela::aoAbrir<TFormAt_PedLancto>([&](auto&) {
        vistos << tela::linhas("grid");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F10);
    // The same F10 acts on the tab in front, so changing the tab makes it open the closing instead
    // of the order's entry.
    tela::controle<QTabWidget>("pgControl").setCurrentIndex(5);
    tela::aoAbrir<TFormAt_PedFinal>([&](auto&) {
        vistos << tela::texto("edtTotalGeral");
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F10);
    EXPECT_THAT(vistos, testing::ElementsAre(Contem("AZEITE"), "60,00"));
}
