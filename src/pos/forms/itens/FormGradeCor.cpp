/*
 * Two ways to settle the size and colour of an item: picking from the references that the database
 * gives for the product, or typing both codes, which are looked up in the tables of the off-line
 * base.
 */
#include "pos/forms/itens/FormGradeCor.h"

#include "offline/forms/ConsultaDbf.h"
#include "pos/itens/Identificacao.h"
#include "stock/CodbarGradeCor.h"

TFormSelectGradeCor::TFormSelectGradeCor(const TelaSelectGradeCor& pedido)
    : TFormPadraoECF("REFERÊNCIAS", "Selecione a Referência")
{
    // The product is copied into the function because the grid may call it after the request is
    // gone.
    const auto referencia = [produto = pedido.produto](const GradeCorDoItem& item) {
        return est_MontaCodBarGradeCor({produto, item.grade, item.cor});
    };
    monta({grid});
    grid->DefineColunas(
        {{"Grade", &GradeCorDoItem::nomeGrade, 14}, {"Cor", &GradeCorDoItem::nomeCor}, {"Referência", referencia, 15}});
    grid->DefineLinhas(ReferenciasDoProduto(pedido.caixa.banco, pedido.produto));
    aoEscolher(grid, [this] { btnF7->click(); });
    SetTamanho(660, 460);
}

void TFormSelectGradeCor::btnF7Click()
{
    // resposta() dereferences the current row, so the dialog must not conclude without one.
    if (grid->atual())
        conclui();
}

TFormInfoGradeCor::TFormInfoGradeCor(const TelaInfoGradeCor& pedido)
    : TFormPadraoECF("GRADE/COR", "Informe a Grade/Cor")
{
    monta({EmLinha({{"Grade:", edtGrade, 6}, {"Nome:", edtGradeNome, 28}}),
           EmLinha({{"Cor:", edtCor, 6}, {"Nome:", edtCorNome, 28}})});
    BaseOffLine& base = pedido.caixa.dmECF;
    const auto liga = [this](TabelaDbf<CodigoNomeDbf>& tabela, TAlignEdit* codigo, TVisor* nome) {
        aoSair(codigo, [&tabela, codigo, nome] {
            // A failed search empties the code as well as the name, so that F7 finds the field
            // unfilled.
            if (!PesquisaDbf(tabela, codigo->texto(), {{"CODIGO", codigo}, {"NOME", nome}})) {
                codigo->clear();
                nome->clear();
            }
        });
    };
    liga(base.grade, edtGrade, edtGradeNome);
    liga(base.cor, edtCor, edtCorNome);
}

GradeCorDoItem TFormInfoGradeCor::resposta() const
{
    return {edtGrade->inteiro(), edtCor->inteiro(), edtGradeNome->text(), edtCorNome->text()};
}

void TFormInfoGradeCor::btnF7Click()
{
    VerificaEdits({{edtGrade, "Grade"}, {edtCor, "Cor"}});
    conclui();
}
