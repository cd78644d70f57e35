/*
 * Shows a product's identification and its balance in each location, with the total below. The
 * constructor only lays out the controls; both queries run in FormShow(), by the product code kept
 * in m_produto. Choosing a row acts as the OK button, and the caller then reads the location
 * through local().
 */
#include "stock/forms/FormRegEstoqueSaldoDep.h"

#include "core/Dados.h"
#include "platform/Formatos.h"

TFormRegEstoqueSaldoDep::TFormRegEstoqueSaldoDep(int produto)
    : TFormConfRelat2("Visualização do Saldo em Estoque.", "Saldos atualizados disponíveis em cada setor.")
    , m_produto(produto)
{
    setWindowTitle("Estoque");
    grid->DefineColunas({{"Estoque", &SaldoDoLocal::local}, {"Saldo", &SaldoDoLocal::saldo, 14, 3}});
    DefinePapel(edtEstoque, "destaque");
    monta({
        {"Descrição:", edtNome},
        EmLinha({{"Grupo:", edtGrupo}, {"Gênero:", edtGenero}}),
        grid,
        EmLinha({ItemDeTela::folga(), lblEstoque, edtEstoque}),
    });
    SetTamanho(680, 560);
    aoEscolher(grid, [this] { btnOkClick(); });
}

void TFormRegEstoqueSaldoDep::FormShow()
{
    const ResumoDoProduto produto = CarregaResumoDoProduto(BancoCentral(), m_produto);
    edtNome->setText(QString::number(produto.codigo) + "." + produto.nome);
    edtGrupo->setText(produto.grupo);
    edtGenero->setText(produto.genero);

    // The rows and the total come from the same load, so the figure at the foot belongs to the
    // list above it. The label takes its unit from the product loaded earlier.
    const SaldosPorLocal saldos = CarregaSaldosPorLocal(BancoCentral(), m_produto);
    grid->DefineLinhas(saldos.locais);
    lblEstoque->setText("Saldo [ " + produto.un + " ] :");
    edtEstoque->setText(CurrToStr2(saldos.total, 3));
}
