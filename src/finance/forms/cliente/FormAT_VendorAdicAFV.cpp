/*
 * Maintains the additional sellers of one customer in a grid loaded when the form is shown.
 * m_gravados holds the codes known to be in the database, while the grid holds what the operator
 * sees. An inclusion changes the grid alone until the form is confirmed; a deletion goes to the
 * database first and then to both lists. On confirming, the difference between the two tells what
 * to insert.
 */
#include "finance/forms/cliente/FormAT_VendorAdicAFV.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"

TFormAT_VendorAdicAFV::TFormAT_VendorAdicAFV(int cliente, int vendedorPrincipal)
    : TFormConfRelat2("Vendedores do Cliente")
    , m_cliente(cliente)
{
    setWindowTitle("Formulário Vendedores Adicionais AFV");
    grid->DefineColunas({{"Código", &VendedorAdicional::codigo, 7}, {"Vendedor", &VendedorAdicional::nome}});
    monta({
        EmLinha({{"Código:", edtVendor},
                 {"Vendedor:", edtNome},
                 criaBotao(
                     "btnInc", "Incluir", [this] { inclui(); }, Qt::Key_F5)}),
        grid,
    });
    DefinePapel(edtVendor, "item");
    // The usual seller is filtered out of the lookup. Its code is captured by value because the
    // handler runs long after the constructor's parameter is gone.
    aoSair(edtVendor, [this, vendedorPrincipal] {
        SQL_Browser(Dados::tFunario, {{"codigo", edtVendor}, {"nome", edtNome}},
                    {.filtro = VendedoresExceto(vendedorPrincipal)});
    });
    botao("btnF3", "Excluir", [this] { exclui(); });
    btnOK->SetRotulo("OK");
    SetTamanho(620, 440);
}

void TFormAT_VendorAdicAFV::FormShow()
{
    grid->DefineLinhas(VendedoresAdicionais(BancoCentral(), m_cliente));
    m_gravados = codigos();
}

void TFormAT_VendorAdicAFV::inclui()
{
    validaCampoEmEdicao();
    Foca(edtVendor);
    VerificaEdits({{edtVendor, "Codigo Vendedor"}});
    const VendedorAdicional novo{edtVendor->inteiro(), edtNome->text()};
    // Duplicates are recognised by code, whatever the name. The fields are cleared in either case.
    if (grid->Localiza([&](const VendedorAdicional& vendedor) { return vendedor.codigo == novo.codigo; }))
        Alo("Registro já lançado.");
    else
        grid->AdicionaLinha(novo);
    LimparCampos();
}

void TFormAT_VendorAdicAFV::exclui()
{
    if (grid->Vazia() || !PerguntaSimNao("Confirma a exclusão."))
        return;
    // The grid row goes last, since the code is read from it until then. If the database deletion
    // throws, row and m_gravados stay as they were.
    ExcluiVendedorAdicional(BancoCentral(), m_cliente, grid->atual()->codigo);
    // Chosen again, it must be written again.
    m_gravados.removeAll(grid->atual()->codigo);
    grid->ExcluiLinha();
}

void TFormAT_VendorAdicAFV::ProcessarRelat()
{
    if (grid->Vazia())
        recusa(edtVendor, "Informe ao menos um vendedor.");
    // With 3 and 5 stored and 3, 5 and 8 in the grid, 8 alone is written. Removals need no
    // handling here, as exclui has already saved them.
    IncluiVendedoresAdicionais(BancoCentral(), m_cliente, MudancaDeVinculos::entre(m_gravados, codigos()).incluidos);
    conclui();
}

QList<int> TFormAT_VendorAdicAFV::codigos() const
{
    QList<int> vendedores;
    std::ranges::transform(grid->linhas(), std::back_inserter(vendedores), &VendedorAdicional::codigo);
    return vendedores;
}
