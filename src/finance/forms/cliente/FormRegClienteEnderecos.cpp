/*
 * Keeps a customer's active addresses in one grid and the cancelled ones in another. A row with
 * code 0 exists only in the grid: it is added by inclui, survives each reload in AtualizaConsulta,
 * and is inserted by processaF7. Rows with a code are already in the database, and defineAtivo
 * moves them between the two lists at once, without waiting for F7.
 */
#include "finance/forms/cliente/FormRegClienteEnderecos.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "finance/Pessoa.h"

namespace {

QString descricao(const EnderecoCliente& endereco)
{
    return endereco.tipo + " - " + endereco.endereco;
}

} // namespace

TFormRegClienteEnderecos::TFormRegClienteEnderecos(int cliente)
    : TFormRegLancto("Endereços", true)
    , m_cliente(cliente)
{
    using E = EnderecoCliente;
    // Both grids get the same columns, so an address looks the same whether active or cancelled.
    for (auto* grade : {grid, gridCancelados})
        grade->DefineColunas({{"Tipo", &E::tipo, 9},
                              {"Logradouro", &E::endereco},
                              {"Número", &E::numero, 6},
                              {"Complemento", &E::compto, 10},
                              {"Bairro", &E::bairro, 11},
                              {"Cidade", &E::municipio, 7},
                              {"Descrição", &E::cidade, 11},
                              {"UF", &E::uf, 2},
                              {"CEP", &E::cep, 9}});
    monta({
        EmLinha({{"Tipo:", edtTipo},
                 {"Logradouro:", edtEndereco},
                 {"Número:", edtNumero, 7},
                 {"Complemento:", edtCompto, 20}}),
        EmLinha({{"Bairro:", edtBairro},
                 {"Cidade:", edtMunicipio},
                 {"Descrição:", edtCidade},
                 {"UF:", edtUf, 3},
                 {"CEP:", edtCep},
                 criaBotao(
                     "btnInc", "Incluir", [this] { inclui(); }, Qt::Key_F5)}),
        grid,
        {"Registros Cancelados", gridCancelados},
    });
    DefinePapel(edtEndereco, "item");
    // The city's name and state come from the lookup made on leaving its code; the user can't type
    // them.
    aoSair(edtMunicipio, [this] {
        SQL_Browser(Dados::tCidades, {{"codigo", edtMunicipio}, {"nome", edtCidade}, {"uf", edtUf}});
    });
    btnF3->SetRotulo("Cancelar");
    // They act on the list that has the focus, which a click must not take away.
    for (TBotao* acao : {btnF3, btnReativar})
        acao->setFocusPolicy(Qt::NoFocus);
    SetTamanho(1010, 640);
}

void TFormRegClienteEnderecos::FormShow()
{
    const tPessoa pessoa(BancoCentral(), m_cliente);
    SetTitulo(windowTitle(), QString("%1   %2   %3").arg(QString::number(m_cliente), pessoa.cpfCgc, pessoa.nome));
    AtualizaConsulta();
    // Taken after the lists are loaded, so that the loading itself doesn't count as a change.
    guardaRetrato();
}

// Reads both lists again without losing the addresses not saved yet. With two saved rows and one
// new, cancelling a saved one leaves one saved and the new one here, and puts the other among the
// cancelled.
void TFormRegClienteEnderecos::AtualizaConsulta()
{
    QList<EnderecoCliente> ativos = CarregaEnderecosCliente(BancoCentral(), m_cliente, true);
    // Must come before DefineLinhas, which replaces the rows being copied.
    std::ranges::copy_if(grid->linhas(), std::back_inserter(ativos),
                         [](const auto& linha) { return linha.codigo == 0; });
    grid->DefineLinhas(ativos);
    gridCancelados->DefineLinhas(CarregaEnderecosCliente(BancoCentral(), m_cliente, false));
    AcessarVisible({gridCancelados, btnReativar}, !gridCancelados->Vazia());
}

void TFormRegClienteEnderecos::limparGets()
{
    LimparCampos();
    edtTipo->setCurrentIndex(0);
}

void TFormRegClienteEnderecos::inclui()
{
    // F5 can be pressed with the cursor still in a field, so that field is validated before its
    // value is read. The focus then goes to the type, ready for the next address.
    validaCampoEmEdicao();
    Foca(edtTipo);
    VerificaEdits({edtEndereco, edtMunicipio});
    // The code isn't given: the row is new, and stays in the grid until F7.
    grid->AdicionaLinha({
        .tipo = edtTipo->currentText(),
        .endereco = edtEndereco->texto(),
        .numero = edtNumero->inteiro(),
        .compto = edtCompto->texto(),
        .bairro = edtBairro->texto(),
        .municipio = edtMunicipio->inteiro(),
        .cidade = edtCidade->text(),
        .uf = edtUf->text(),
        .cep = edtCep->texto(),
    });
    limparGets();
}

void TFormRegClienteEnderecos::btnF3Click()
{
    if (!VerificaFoco({grid}))
        AbortaComMsg("Favor selecionar o endereço a ser cancelado.");
    if (grid->Vazia()
        || !PerguntaSimNao("Confirma cancelamento do endereço selecionado?\n" + descricao(*grid->atual())))
        return;
    // A row never saved has nothing to cancel in the database, so it just leaves the grid.
    if (grid->atual()->codigo == 0)
        grid->ExcluiLinha();
    else
        defineAtivo(grid->atual()->codigo, false);
}

void TFormRegClienteEnderecos::reativa()
{
    if (!VerificaFoco({gridCancelados}) || gridCancelados->Vazia())
        AbortaComMsg("Favor selecionar o endereço a ser re-ativado.");
    if (PerguntaSimNao("Confirma re-ativação do endereço selecionado?\n" + descricao(*gridCancelados->atual())))
        defineAtivo(gridCancelados->atual()->codigo, true);
}

void TFormRegClienteEnderecos::defineAtivo(int codigo, bool ativo)
{
    const StatusEmCurso status("Aguarde...");
    // Asked before the reload. The new state is taken as the starting point only if nothing was
    // pending; otherwise addresses still waiting for F7 would stop counting as changes.
    const bool intacto = !alterado();
    AtivaEnderecoCliente(BancoCentral(), codigo, ativo);
    AtualizaConsulta();
    if (intacto)
        guardaRetrato();
    Foca(grid);
}

// Inserts only the rows with code 0; cancelled and reactivated addresses were written when the
// user confirmed them.
void TFormRegClienteEnderecos::processaF7()
{
    for (const EnderecoCliente& endereco : grid->linhas()) {
        if (endereco.codigo == 0)
            IncluiEnderecoCliente(BancoCentral(), m_cliente, endereco);
    }
}
