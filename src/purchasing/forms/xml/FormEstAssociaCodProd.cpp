#include "purchasing/forms/xml/FormEstAssociaCodProd.h"

#include "core/Dados.h"

TFormEstAssociaCodProd::TFormEstAssociaCodProd(const TelaAssociaProdutos& pedido)
    : m_linhas(pedido.linhas.filter(QRegularExpression("\\S")))
{
    SetTitulo("Associação de Produtos Importados");
    setWindowTitle("Associação de Produtos Importados");
    AcessarVisible({pnlNota, btnF1, btnF2}, false);
    grid->setColumnHidden(grid->colunaChamada("Un."), true);
    m_fornecedor = pedido.parceiro;
    CarregaItens();
}

void TFormEstAssociaCodProd::CarregaItens()
{
    if (m_fornecedor < 1)
        status("Fornecedor desconhecido.", Cores::vermelho);
    else
        status("Fornecedor cadastrado na base de dados.");
    classifica(ItensDasLinhas(m_linhas));
}

void TFormEstAssociaCodProd::btnF7Click()
{
    exigeVinculos();
    m_associadas = LinhasAssociadas(BancoCentral(), m_linhas, grid->linhas());
    conclui();
}
