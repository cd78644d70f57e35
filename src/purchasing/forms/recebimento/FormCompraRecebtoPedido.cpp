#include "purchasing/forms/recebimento/FormCompraRecebtoPedido.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "purchasing/PedidoCompra.h"

TFormCompraRecebtoPedido::TFormCompraRecebtoPedido()
    : TFormConfRelat2("Consulta de Pedidos em Aberto")
{
    setWindowTitle("Recebimento de Compra");
    TBotao* pesquisar = criaBotao(
        "btnPesquisar", "Pesquisar", [this] { btnPesquisarClick(); }, Qt::CTRL | Qt::Key_F);
    monta({
        EmLinha({{"Fornecedor (0 - Geral):", edtFornec, 17},
                 {" ", edtNomeFornec},
                 {"Data Inicial/Final:", edtDt1, 13},
                 {" ", edtDt2},
                 {" ", pesquisar}}),
        Grid,
    });
    SetTamanho(900, 500);
    aoSair(edtFornec, [this] { edtFornecExit(); });
    aoEscolher(Grid, [this] { btnOkClick(); });
    botao("btnF6", "Visualizar Itens", [this] {
        if (!Grid->Vazia())
            MostraConsulta(ItensDoPedido(BancoCentral(), pedido()), QString("Itens do Pedido %1").arg(pedido()));
    });
}

void TFormCompraRecebtoPedido::edtFornecExit()
{
    if (edtFornec->texto() == "0")
        edtNomeFornec->setText("Geral");
    else
        SQL_Browser(Dados::tPessoa, {{"codigo", edtFornec}, {"nome", edtNomeFornec}});
}

void TFormCompraRecebtoPedido::btnPesquisarClick()
{
    validaCampoEmEdicao();
    Foca(edtDt1);
    VerificaEdits({{edtDt1, "Data Inicial"}, {edtDt2, "Data Final"}, {edtFornec, "Fornecedor"}});
    Grid->Limpa();
    Grid->exibe(PedidosEmAberto(BancoCentral(), {edtDt1->Data(), edtDt2->Data(), edtFornec->inteiro()}), "pedido");
    Foca(Grid);
}

void TFormCompraRecebtoPedido::ProcessarRelat()
{
    if (Grid->Vazia())
        AbortaComMsg("Pesquise e selecione um pedido.");
    conclui();
}
