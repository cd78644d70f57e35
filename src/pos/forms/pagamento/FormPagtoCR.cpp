/*
 * Collects the customer's credits in a grid and records them as payment on F7, or by itself once
 * they cover the sale. FormShow takes earlier credits out of the payment state, so the remainder
 * is worked out without them while the grid is being changed. Each credit is looked up in the
 * database by buscaCredito, which fills the fields and also returns the row.
 */
#include "pos/forms/pagamento/FormPagtoCR.h"

#include "core/forms/FormConsulta.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/pagamento/Especies.h"

TFormPagtoCR::TFormPagtoCR(Caixa& caixa)
    : TFormPadraoECF("CRÉDITO",
                     ClienteCadastrado(caixa.venda.cliente.codigo)
                         ? "Tecle Enter no número em branco para ver os créditos do cliente."
                         : "Para usar o crédito de um cliente, volte à venda com Esc e informe-o em F7.")
    , m_caixa(caixa)
{
    grid->DefineColunas({{"Número", &CreditoVenda::numero, 8},
                         {"Cliente", &CreditoVenda::cliente, 8},
                         {"Nome", &CreditoVenda::nomeCliente},
                         {"Valor", &CreditoVenda::valor, 11}});
    monta({
        EmLinha({{"Número:", edtNumero},
                 {"Cliente:", edtResp, 7},
                 {"Nome:", edtNome},
                 {"Valor:", edtValor, 10},
                 criaBotao("btnIncluir", "Incluir", [this] { inclui(); })}),
        grid,
    });
    // Leaving the number shows the credit at once; the value returned is not needed here.
    aoSair(edtNumero, [this] { buscaCredito(); });
    SetTamanho(820, 440);
}

void TFormPagtoCR::FormShow()
{
    // exchange hands the credits to the grid and empties the list in one step. ValorCR goes to
    // zero with it, so list and amount keep agreeing.
    grid->DefineLinhas(std::exchange(m_caixa.pagamento.CreditosVenda, {}));
    m_caixa.pagamento.ValorCR = 0;
}

bool TFormPagtoCR::FormCloseQuery()
{
    return grid->Vazia() || PerguntaDefNao("Deseja abortar o(s) lançamento(s) efetuado(s) nesta espécie?");
}

void TFormPagtoCR::btnF7Click()
{
    // A number that is already in the grid does not stop the confirmation, only one that was
    // chosen and not added.
    if (edtNumero->inteiro() > 0
        && std::ranges::count(grid->linhas(), edtNumero->inteiro(), &CreditoVenda::numero) == 0)
        AbortaComMsg("Tecle Enter em \"Incluir\" para usar o crédito escolhido, ou apague o seu número.");
    RecebeCreditos(m_caixa, informados());
    conclui();
}

std::optional<CreditoVenda> TFormPagtoCR::buscaCredito()
{
    // The fields double as input and output: the number typed guides the search, and the row found
    // is written to all four.
    const auto linha = SQL_Browser(
        Dados::tCredito, {{"codigo", edtNumero}, {"resp", edtResp}, {"nomeresp", edtNome}, {"valorab", edtValor}},
        {.filtro = FiltroDeCreditos(m_caixa)});
    if (!linha)
        return std::nullopt;
    return CreditoVenda{.numero = (*linha)["codigo"].inteiro(),
                        .cliente = (*linha)["resp"].inteiro(),
                        .nomeCliente = (*linha)["nomeresp"].texto(),
                        .valor = (*linha)["valorab"].valor()};
}

void TFormPagtoCR::inclui()
{
    ExigeOnLineParaCredito();
    VerificaEdits({edtNumero});
    // Looked up again rather than read from the fields, so the credit added is the one the
    // database gives now.
    const auto credito = buscaCredito();
    if (!credito)
        return;
    // Checked against the rows already there, before its own is added, so it is not compared with
    // itself.
    ConfereCredito(m_caixa, *credito, informados());
    if (!PerguntaSimNao("Dados OK?"))
        return;
    grid->AdicionaLinha(*credito);
    // Empties the number as well, which lets btnF7Click pass its own test below.
    LimparCampos();
    Foca(edtNumero);
    if (FaltaApos(m_caixa, grid->linhas()) == 0)
        btnF7Click();
}
