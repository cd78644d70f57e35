/*
 * Lists the items that lack stock and lets the user delete them, apply the balance or ask for
 * supervision. The changes are made by the ItensSemEstoque object, which is held by reference and
 * must outlive the form. The grid only pictures m_itens.linhas(), so an action either redraws it
 * through atualiza or ends the form. The options decide which buttons appear: supervisor shows F7,
 * acoes shows F3 and adds F4 to F6.
 */
#include "sales/forms/FormItensSemEstoque.h"

#include "core/Configuracao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

TFormItensSemEstoque::TFormItensSemEstoque(ItensSemEstoque& itens, OpcoesDeLiberacao opcoes)
    : TFormRegLancto("Atenção", true)
    , m_itens(itens)
{
    SetTitulo("Atenção", "Itens com saldo em Estoque Insuficiente");
    monta({EmLinha({{"Emissão:", edtEmissao, 12}, {"Cliente:", edtCliente}}), grid});
    edtEmissao->setText(FormataData(itens.venda().data.date()));
    edtCliente->setText(ComZeros(6, itens.venda().pessoa.codigo) + "  " + itens.venda().pessoa.nome);
    defineColunas();
    atualiza();

    btnF7->SetRotulo("Solicitar Supervisão");
    btnF7->setToolTip("F7 - Libera a movimentação dos itens, com base na Supervisão.");
    btnF7->setVisible(opcoes.supervisor);
    btnF3->setVisible(opcoes.acoes);
    if (opcoes.acoes)
        montaAcoes();
    SetTamanho(980, 460);
}

void TFormItensSemEstoque::defineColunas()
{
    using Falta = const ItemEmFalta&;
    grid->DefineColunas({{"Seq.", [](Falta f) { return ComZeros(3, f.item.seq); }, 4},
                         {"Código", [](Falta f) { return f.item.codProd; }, 7},
                         {"Descrição", &ItemEmFalta::nome},
                         {"Un.", &ItemEmFalta::un, 4},
                         {"Quantidade", [](Falta f) { return f.item.quantBase(); }, 9, decimaisDeQuantidade},
                         {"Loja", &ItemEmFalta::loja, 8, decimaisDeQuantidade},
                         {"Depósito", &ItemEmFalta::deposito, 8, decimaisDeQuantidade},
                         {"Saldo", &ItemEmFalta::saldo, 8, decimaisDeQuantidade},
                         {"Aplicar Saldo", &ItemEmFalta::saldoAplicado, 8}});
    for (const char* coluna : {"Loja", "Depósito"})
        grid->setColumnHidden(grid->colunaChamada(coluna), !tConfig::EstEstoqueDeposito());
}

void TFormItensSemEstoque::montaAcoes()
{
    botao("btnF4", "Apagar Tudo", [this] {
        m_itens.apagaTudo();
        atualiza();
    })->setToolTip("Apaga todos os registros no lançamento.");
    // Works on the current row alone; on an empty grid there is no valid index to pass, so only
    // the redraw happens.
    botao("btnF5", "Aplicar o Saldo", [this] {
        if (!grid->Vazia())
            m_itens.aplicaSaldo(grid->indiceAtual());
        atualiza();
    })->setToolTip("Aplicar saldo do produto a quantidade vendida.");
    botao("btnF6", "Finalizar", [this] {
        m_itens.finaliza();
        conclui();
    });
}

// The position is read before DefineLinhas replaces the rows, then restored. It is kept as an
// index, not as an item, so after a deletion the cursor may stand on a different item.
void TFormItensSemEstoque::atualiza()
{
    const int atual = grid->indiceAtual();
    grid->DefineLinhas(m_itens.linhas());
    grid->vaiPara(atual);
}
