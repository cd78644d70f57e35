/*
 * Lets the user choose between the whole stock and a list of products, then hands the chosen codes
 * to `GeraArquivoEstoque`. The list is built one product at a time, from a lookup by code or name.
 */
#include "fiscal_devices/forms/FormPaf_Estoque.h"

#include "core/forms/FormConsulta.h"
#include "fiscal_devices/paf/ArquivosDeProdutos.h"

TFormPaf_Estoque::TFormPaf_Estoque(Caixa& caixa)
    : TFormPadraoECF("ESTOQUE")
    , m_caixa(caixa)
{
    paf_DesativaMenuFiscal();
    grid->DefineColunas({{"Código", &Produto::codigo, 9}, {"Descrição", &Produto::nome}});
    btnExcluir->setToolTip("Apagar item lançado.");
    QWidget* lista = Bloco({EmLinha({{"Código", edtCodigo}, {"Descrição", edtNome}, btnIncluir, btnExcluir}), grid});
    monta({EmLinha({{"Opção", boxOpcao}, ItemDeTela::folga()}), lista});
    SetTamanho(820, 520);
    // The first option is the whole stock, so the list starts out disabled and follows the combo
    // from then on.
    lista->setEnabled(false);
    aoMudar(boxOpcao, [this, lista] { lista->setEnabled(parcial()); });
    aoSair(edtCodigo, [this] { buscaProduto(); });
}

bool TFormPaf_Estoque::buscaProduto()
{
    return SQL_Browser(Dados::tEstoque, {{"codigo", edtCodigo}, {"nome", edtNome}}).has_value();
}

void TFormPaf_Estoque::inclui()
{
    // Looked up again on inclusion, so that the code and name read below come from a product that
    // was found.
    if (!buscaProduto())
        return;
    const int codigo = edtCodigo->inteiro();
    if (grid->Localiza([codigo](const Produto& produto) { return produto.codigo == codigo; }))
        recusa(edtCodigo, "Item já lançado.");
    grid->AdicionaLinha({codigo, edtNome->text()});
    LimparCampos();
    Foca(edtCodigo);
}

void TFormPaf_Estoque::exclui()
{
    if (!grid->Vazia() && PerguntaSimNao("Excluir?"))
        grid->ExcluiLinha();
}

void TFormPaf_Estoque::btnF7Click()
{
    if (!PerguntaSimNao("Confirma geração do Arquivo Eletrônico de Estoque?"))
        return;
    // Left empty for the whole stock, which is why a partial request with an empty grid has to be
    // stopped below.
    QList<int> produtos;
    if (parcial()) {
        if (grid->Vazia())
            AbortaComMsg("Item não lançado.");
        for (const Produto& produto : grid->linhas())
            produtos << produto.codigo;
    }
    GeraArquivoEstoque(m_caixa, produtos);
    conclui();
}
