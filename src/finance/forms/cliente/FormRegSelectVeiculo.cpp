/*
 * Edits the list of a carrier's vehicles in memory and hands the change to the database on
 * confirmation. FormShow fills the grid and keeps its codes as a baseline, inclui and the delete
 * button then touch the grid alone, and ProcessarRelat compares the grid's codes with that
 * baseline.
 */
#include "finance/forms/cliente/FormRegSelectVeiculo.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"

TFormRegSelectVeiculo::TFormRegSelectVeiculo(int transportadora)
    : TFormConfRelat2("Seleção de Veículos")
    , m_transportadora(transportadora)
{
    grid->DefineColunas({{"Código", &Veiculo::codigo, 7},
                         {"Modelo", &Veiculo::modelo},
                         {"Placa", &Veiculo::placa, 9},
                         {"RNTRC", &Veiculo::rntrc, 11},
                         {"Nome", &Veiculo::nome},
                         {"CPF/CNPJ", &Veiculo::cpfCnpj, 17}});
    monta({
        EmLinha({{"Código:", edtCodigo}, {"Modelo:", edtModelo}, {"Placa:", edtPlaca, 10}, {"RNTRC:", edtRntrc, 14}}),
        EmLinha({{"Nome:", edtNome},
                 {"CPF/CNPJ:", edtCpfCnpj, 18},
                 criaBotao(
                     "btnInc", "Incluir", [this] { inclui(); }, Qt::Key_F5)}),
        grid,
    });
    DefinePapel(edtCodigo, "item");
    aoSair(edtCodigo, [this] {
        SQL_Browser(
            {.nome = "veiculotransporte", .titulo = "Veículos", .colunas = {"codigo", "modelo", "placaveiculo"}},
            {{"codigo", edtCodigo},
             {"modelo", edtModelo},
             {"placaveiculo", edtPlaca},
             {"rntrcveiculo", edtRntrc},
             {"nomenaopropveiculo", edtNome},
             {"cpfcnpjnaopropveiculo", edtCpfCnpj}});
    });
    botao("btnF3", "Excluir", [this] { grid->ExcluiLinha(); });
    btnOK->SetRotulo("OK");
    SetTamanho(940, 500);
}

void TFormRegSelectVeiculo::FormShow()
{
    grid->DefineLinhas(VeiculosDaTransportadora(BancoCentral(), m_transportadora));
    // Taken right after loading and before any edit; a later snapshot would hide changes from the
    // comparison.
    m_gravados = codigos();
}

void TFormRegSelectVeiculo::inclui()
{
    // F5 can arrive while the cursor is still in the code field, before leaving it has filled
    // model, plate and the rest.
    validaCampoEmEdicao();
    VerificaEdits({edtCodigo});
    const int codigo = edtCodigo->inteiro();
    // A code may stand in the grid only once.
    if (grid->Localiza([codigo](const Veiculo& veiculo) { return veiculo.codigo == codigo; }))
        recusa(edtCodigo, " Registro já informado!");
    grid->AdicionaLinha(
        {codigo, edtModelo->text(), edtPlaca->text(), edtRntrc->text(), edtNome->text(), edtCpfCnpj->text()});
    LimparCampos();
    Foca(edtCodigo);
}

void TFormRegSelectVeiculo::ProcessarRelat()
{
    // With 3 and 5 loaded, 3 removed and 8 added, the comparison gets {3, 5} and {5, 8}.
    VinculaVeiculos(BancoCentral(), m_transportadora, MudancaDeVinculos::entre(m_gravados, codigos()));
    conclui();
}

QList<int> TFormRegSelectVeiculo::codigos() const
{
    QList<int> veiculos;
    std::ranges::transform(grid->linhas(), std::back_inserter(veiculos), &Veiculo::codigo);
    return veiculos;
}
