/*
 * Proposes the instalments for what is left of the sale and records them as payment on account.
 * FormShow fills the grid, F6 lets one row be changed, and F7 hands all rows to RecebeEmCarteira.
 * Until then the changes exist only in the grid.
 */
#include "pos/forms/pagamento/FormPagtoCC.h"

#include "core/Configuracao.h"
#include "core/forms/Dialogos.h"
#include "platform/Formatos.h"
#include "pos/pagamento/Especies.h"

TFormPagtoCC::TFormPagtoCC(Caixa& caixa)
    : TFormPadraoECF("CARTEIRA", caixa.venda.cliente.nome)
    , m_caixa(caixa)
{
    grid->DefineColunas(
        {{"Parc.", &Parcela::numero, 6}, {"Vencimento", &Parcela::vencimento}, {"Valor", &Parcela::valor, 14}});
    DefinePapel(lblOutroTitle, "dica");
    monta({grid, lblOutroTitle, EmLinha({{"A receber:", lblreceber}, {"Diferença:", lblFaltaValor}})});

    const bool podeAlterar = ConfigLigada("Ecf_AlterarVencto");
    lblOutroTitle->setVisible(podeAlterar);
    botao("btnF6", "Alterar", [this] { acerta(); })->setVisible(podeAlterar);
    aoEscolher(grid, [this] { Foca(btnF7); });
    SetTamanho(560, 480);
}

void TFormPagtoCC::FormShow()
{
    // Recording an empty list first takes out instalments from an earlier visit, so the proposal
    // and the remainder are worked out without them.
    RecebeEmCarteira(m_caixa, {});
    // The row count before adding gives the number: the first row gets 0 + 1.
    for (const ParcelaCarteira& parcela : ParcelasPropostas(m_caixa))
        grid->AdicionaLinha({parcela, grid->quantidade() + 1});
    grid->Primeiro();
    lblreceber->setText(CurrToStr2(ValorRestante(m_caixa)));
    mostraDiferenca();
}

void TFormPagtoCC::btnF7Click()
{
    // The window stays open when the instalments are not accepted.
    if (RecebeEmCarteira(m_caixa, {grid->linhas().begin(), grid->linhas().end()}))
        conclui();
}

void TFormPagtoCC::acerta()
{
    const Parcela atual = *grid->atual();
    TFormAcertaParcelas acerto(atual.vencimento, atual.valor);
    if (!acerto.exibe())
        return;
    // The row keeps its place and number; only date and amount are replaced.
    grid->SubstituiLinha(grid->indiceAtual(), {{acerto.vencimento(), acerto.valor()}, atual.numero});
    mostraDiferenca();
}

void TFormPagtoCC::mostraDiferenca()
{
    // With 100 to receive, rows adding up to 90 show 10 as positive, and rows adding up to 110
    // show -10 as negative.
    const Currency diferenca = ValorRestante(m_caixa) - SomaValores(grid->linhas());
    lblFaltaValor->setText(CurrToStr2(diferenca));
    DefineEstado(lblFaltaValor, "sinal", diferenca < 0 ? "negativo" : "positivo");
}
