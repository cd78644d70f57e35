/*
 * Lets the operator replace the customer or the seller of one sale, with the log of earlier
 * changes in tabs. The constructor reads the present values once into m_antes, which decides
 * whether the seller appears and, on confirmation, which of the two is sent to be changed.
 */
#include "sales_list/forms/FormVndAlteraCliVendor.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"

TFormVndAlteraCliVendor::TFormVndAlteraCliVendor(int venda)
    : TFormConfRelat2("Alteração de Vendedor/Cliente.")
    , m_venda(venda)
    , m_antes(ClienteEVendedorDaVenda(BancoCentral(), venda))
{
    setWindowTitle("Atenção");
    monta({EmLinha({{"Cliente:", edtCliente}, {"Nome:", edtNomeCliente}}),
           EmLinha({{"Vendedor:", edtVendor}, {"Nome:", edtNomeVendor}}), abas});
    AcessarVisible({edtVendor, edtNomeVendor}, m_antes.vendedor > 0);
    adicionaLog("gridClientes", "Log de Clientes", RegistroAlterado::Cliente);
    if (m_antes.vendedor > 0)
        adicionaLog("gridVendedores", "Log de Vendedores", RegistroAlterado::Vendedor);

    // The table and the destinations are captured by copy because the search runs when the field
    // loses focus, long after the constructor has ended.
    const auto liga = [this](const TabelaDeDados& tabela, int atual, TEditCodigo* codigo, TVisor* nome) {
        const DestinosDeBusca destinos{{"codigo", codigo}, {"nome", nome}};
        codigo->SetInteiro(atual);
        PreencheBusca(tabela, destinos);
        aoSair(codigo, [tabela, destinos] { SQL_Browser(tabela, destinos); });
    };
    liga(Dados::tPessoa, m_antes.cliente, edtCliente, edtNomeCliente);
    // Done even when the seller is hidden: the field must hold the original value, or the
    // comparison on confirmation would see a change.
    liga(Dados::tFunario, m_antes.vendedor, edtVendor, edtNomeVendor);
}

void TFormVndAlteraCliVendor::adicionaLog(const QString& nome, const QString& titulo, RegistroAlterado registro)
{
    auto* grade = cria<TGradeConsulta>(nome);
    grade->DefineCampos(
        {{"dthora", "Data/Hora", 18}, {"anterior", "De", 7}, {"atual", "Para", 7}, {"usuario", "Usuário"}});
    grade->DefineLinhas(LogDaVenda(BancoCentral(), m_venda, registro));
    grade->setFocusPolicy(Qt::ClickFocus);
    AdicionaAba(abas, titulo, {grade});
}

void TFormVndAlteraCliVendor::ProcessarRelat()
{
    VerificaEdits({edtCliente, edtVendor});
    // An unchanged code becomes nothing: 5 and 5 give nullopt, 5 and 8 give 8.
    const auto seMudou = [](int antes, int agora) { return agora == antes ? std::nullopt : std::optional(agora); };
    const int boletosCancelados = AlteraClienteEVendedor(BancoCentral(), m_venda,
                                                         {.cliente = seMudou(m_antes.cliente, edtCliente->inteiro()),
                                                          .vendedor = seMudou(m_antes.vendedor, edtVendor->inteiro())});
    // The change is already made here, so answering no only leaves the cancelled boletos without
    // replacements.
    if (boletosCancelados > 0
        && PerguntaSimNao("Os boletos cancelados estavam em nome do cliente anterior.\n"
                          "Deseja gerar e imprimir os novos?"))
        Protege([&] { EmiteBoletosQueFaltam(BancoCentral(), m_venda); });
    conclui();
}
