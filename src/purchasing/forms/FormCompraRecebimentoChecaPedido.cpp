/*
 * Shows how a delivery differs from its order and prints that list. Everything comes ready in the
 * request and is copied once, in the constructor, into the heading fields and the grid.
 */
#include "purchasing/forms/FormCompraRecebimentoChecaPedido.h"

#include "core/Relatorios.h"
#include "core/forms/GradeConsulta.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

TFormCompraRecebimentoChecaPedido::TFormCompraRecebimentoChecaPedido(const TelaChecaPedido& tela)
    : TFormRegLancto("Recebimento de Compras - Verificação do Pedido", true)
{
    monta({
        EmLinha({{"Número:", GetNumero, 8},
                 {"Fornecedor:", GetFornecedor},
                 {"Emissão:", GetEmissao, 11},
                 {"Valor:", GetValor, 13}}),
        grid,
    });
    SetTamanho(1000, 480);
    // Nothing is edited or recorded here, so the inherited buttons for it are hidden.
    AcessarVisible({btnF3, btnF7}, false);
    const auto imprime = [this] {
        // The heading is read from the fields when the button is pressed, by which time the lines
        // below have filled them.
        RelatorioGrade("Listagem de Verificação de Pedido\nPedido nº " + GetNumero->text() + " de " + GetEmissao->text()
                           + " - " + GetFornecedor->text(),
                       ListagemDaGrade(*grid));
    };
    botao("btnImprimir", "Imprimir", imprime, Qt::CTRL | Qt::Key_P)->setToolTip("Imprime Relatório");

    // The number is filled with zeros to six digits: 123 shows as "000123".
    GetNumero->setText(ComZeros(6, tela.pedido.codigo));
    GetFornecedor->setText(tela.pedido.fornecedor.nome);
    GetEmissao->setText(FormataData(tela.pedido.emissao));
    GetValor->setText(CurrToStr2(tela.pedido.cesta.GetTotal()));
    grid->DefineColunas({{"Código", &RestricaoDoPedido::codigo, 7},
                         {"Descrição", &RestricaoDoPedido::descricao, 36},
                         {"Restrição", &RestricaoDoPedido::restricao}});
    grid->DefineLinhas(tela.restricoes);
}
