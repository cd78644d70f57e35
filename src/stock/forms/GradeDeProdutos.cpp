/*
 * Feeds a product search to the grid by row number: colours and cell texts are looked up in the
 * search whenever the grid asks, so the search must outlive the grid.
 */
#include "stock/forms/GradeDeProdutos.h"

#include "core/Dados.h"
#include "core/Preferencias.h"
#include "stock/ColunasDaPesquisa.h"

TGradeDeProdutos::TGradeDeProdutos(const PesquisaDeProdutos& pesquisa)
    : m_pesquisa(pesquisa)
{
    corDaLinha = [this, regras = CarregaCorCondicional(BancoCentral(), "ESTOQUE")](int indice) {
        return AplicaCorCondicional(regras, m_pesquisa.linha(indice));
    };
}

void TGradeDeProdutos::atualiza()
{
    Limpa();
    m_campos = ColunasDaPesquisa(BancoCentral(), m_pesquisa);
    std::vector<Coluna> colunas;
    QList<int> visiveis;
    for (const DescricaoCampo& campo : m_campos) {
        // The index is noted before the column is added; hidden fields still get a column, which
        // keeps positions equal to those in `m_campos`.
        if (campo.visivel)
            visiveis << int(colunas.size());
        const auto valor = [this, campo](int indice) { return campo.valor(m_pesquisa.linha(indice)); };
        colunas.push_back({campo.rotulo, valor, campo.largura, campo.decimais});
    }
    DefineColunas(std::move(colunas));
    SetColunasVisiveis(visiveis);
    DefineLinhas(std::views::iota(0, m_pesquisa.tamanho()));
}
